#pragma once

#include "engine/core/Json.h"

namespace Client
{

/// The folders that the client keeps between runs, and the two key stores in them.
class DiskManager
{
public:
    using Path = std::filesystem::path;

    static constexpr const char* TemporaryDataFile_Name = "TemporaryData.json";
    static constexpr const char* UserAvatarDataFile_Name = "UserAvatarData.json";
    static constexpr const char* BinaryEnding = ".bbb"; // of the game's tables and texts
    static Path GetTemporaryDataPath();
    static Path GetUserAvatarDataPath(); // with a "/" at its end

    // Each creates its folder when it is missing.
    static Path GetConfigPath();
    static Path GetBinaryPath();
    static Path GetLocalePath();
    static Path GetDebugTempDataPath();
    static Path GetAnnouncementPicturePath();
    static Path GetTempImagePath();
    static Path GetPermanentImagePath();

    static Path GetConfigVersionPath();
    static Path GetLocaleVersionPath();
    static Path LocalFilePathInPersistent();
    static Path StaticConfigZipPathInPersistent();
    static Path LocalVersionPathInStreaming();
    static Path LocalFilePathInStreaming();
    static Path StaticConfigZipPathInStreaming();
    static inline std::string OBBDIRECTORY_PATH; // of the store's archive on Android; the device tells

    static bool IsFileExists(const Path& path);
    static bool WriteFile(const Path& path, std::string_view text);
    /// Without its line breaks; nothing when it cannot be read.
    static std::optional<std::string> ReadFile(const Path& path);
    /// False when the folder had to be made.
    static bool CheckAndCreateFolder(const Path& path);
    static std::vector<Path> GetFiles(const Path& folder);
    static bool DeleteFile(const Path& path);

    static bool WriteTempDataToDisk(std::string_view key, const Engine::Json& value);
    static Engine::Json ReadTempDataFromDisk(std::string_view key);
    /// Else a null from there says nothing.
    static bool IsTempDataReadable();
    // The player's choices, which share the key "Settings". Scripts write there too: any may be missing, or
    // of another kind.
    static Engine::Json ReadSetting(std::string_view name);
    static bool WriteSetting(std::string_view name, const Engine::Json& value);
    static bool WriteAvatarDataToDisk(std::string_view key, const Engine::Json& value);
    static Engine::Json ReadAvatarDataFromDisk(std::string_view key);

    /// Forgets every cached avatar, but not how many were fetched today.
    static void ClearAvatarBuffer();
    /// Wipes what was downloaded; settings, pictures and avatars stay. False when something could not go.
    static bool ClearPersistentData();
    /// Packages that were unpacked over the persistent folder are noted in the local key store, and lost with
    /// the workspace: forget them before it goes, and they come again.
    static void ForgetPackages();
    static constexpr const char* Addon_Flag = "addon_flag";
    static constexpr const char* DebugUpdateFilesKey = "DebugUpdateFilesKey";
    /// Unpacks an archive over the persistent folder. A missing one is passed over.
    static bool DeCompressFile(const Path& path);
};

} // namespace Client
