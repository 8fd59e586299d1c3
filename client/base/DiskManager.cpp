/*
 * Builds the paths of the client's folders and files, and reads, writes and clears what lies
 * there. Paths start either from the persistent folder, which can be written, or from the built-in
 * one, which is only read here. Small values go through two key stores, one for temporary data and
 * one for avatars, which are opened anew for each call. Settings are one object inside the
 * temporary store, so changing one means reading and writing back the whole object.
 */
#include "client/base/DiskManager.h"
#include "client/base/KeyStore.h"
#include "client/base/Language.h"
#include "client/base/lmDebug.h"
#include "client/base/Numbers.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/io/ArchiveReader.h"
#include "engine/io/Files.h"

namespace Client
{

namespace
{

using Path = DiskManager::Path;

Path InPersistent(std::string_view name)
{
    return Engine::Application::persistentFolder / name;
}

// Makes sure of the folder at each call, so it comes back even after ClearPersistentData has
// removed it. The path is returned even when creating it failed; only the log tells.
Path Folder(std::string_view name)
{
    const Path folder = InPersistent(name);
    DiskManager::CheckAndCreateFolder(folder);
    return folder;
}

Path BuiltInConfig(std::string_view name)
{
    return Engine::Application::builtInFolder / "Configs" / name;
}

// Put together at each call, so the locale paths follow a change of language: a locale "en" gives
// "en.bbb".
std::string LocaleFileName()
{
    return Language::locale + DiskManager::BinaryEnding;
}

KeyStore TemporaryData()
{
    return KeyStore(DiskManager::GetTemporaryDataPath() / DiskManager::TemporaryDataFile_Name);
}

KeyStore AvatarData()
{
    return KeyStore(DiskManager::GetUserAvatarDataPath() / DiskManager::UserAvatarDataFile_Name);
}

} // namespace

// Does not create the folder, unlike the getters built on Folder; WriteTempDataToDisk does that
// before it writes.
Path DiskManager::GetTemporaryDataPath()
{
    return InPersistent("TemporaryData");
}

Path DiskManager::GetUserAvatarDataPath()
{
    return InPersistent("UserAvatar/");
}

Path DiskManager::GetConfigPath()
{
    return Folder("Configures");
}

Path DiskManager::GetBinaryPath()
{
    return Folder("Binaries");
}

Path DiskManager::GetLocalePath()
{
    return Folder("Locales");
}

Path DiskManager::GetDebugTempDataPath()
{
    return Folder("DebugTempData");
}

Path DiskManager::GetAnnouncementPicturePath()
{
    return Folder("AnnouncementPicture");
}

Path DiskManager::GetTempImagePath()
{
    return Folder("TempImage");
}

Path DiskManager::GetPermanentImagePath()
{
    return Folder("PermanentImage");
}

Path DiskManager::GetConfigVersionPath()
{
    return GetConfigPath() / "version.json";
}

Path DiskManager::GetLocaleVersionPath()
{
    return GetConfigPath() / "locale.json";
}

Path DiskManager::LocalFilePathInPersistent()
{
    return GetLocalePath() / LocaleFileName();
}

Path DiskManager::StaticConfigZipPathInPersistent()
{
    return InPersistent("tempExtract/StaticConfigs.zip");
}

Path DiskManager::LocalVersionPathInStreaming()
{
    return BuiltInConfig("locale.json");
}

Path DiskManager::LocalFilePathInStreaming()
{
    return BuiltInConfig(LocaleFileName());
}

Path DiskManager::StaticConfigZipPathInStreaming()
{
    return BuiltInConfig("StaticConfigs.zip");
}

bool DiskManager::IsFileExists(const Path& path)
{
    std::error_code ignored;
    return std::filesystem::is_regular_file(path, ignored);
}

bool DiskManager::WriteFile(const Path& path, std::string_view text)
{
    return Engine::Files::Write(path, text);
}

std::optional<std::string> DiskManager::ReadFile(const Path& path)
{
    auto text = Engine::Files::Read(path);
    if (text)
    {
        // A UTF-8 byte order mark is three bytes long and would otherwise stand before the first
        // character.
        if (text->starts_with("\xEF\xBB\xBF"))
        {
            text->erase(0, 3);
        }
        // Nothing takes the place of a line break, so "a\r\nb" becomes "ab". Text whose lines
        // matter must be read another way.
        std::erase_if(*text, [](char c) { return c == '\n' || c == '\r'; });
    }
    return text;
}

// True only when the folder was already there. False covers both a new folder and a failed
// attempt, which differ in the log alone.
bool DiskManager::CheckAndCreateFolder(const Path& path)
{
    std::error_code code;
    if (std::filesystem::is_directory(path, code))
    {
        return true;
    }
    std::filesystem::create_directories(path, code);
    if (code)
    {
        lmDebug::LogError(Engine::Concat("cannot create the folder ", path.string(), ": ", code.message()));
        return false;
    }
    lmDebug::Log(Engine::Concat("--Create Folder : ", path.string(), "--"));
    return false;
}

std::vector<Path> DiskManager::GetFiles(const Path& folder)
{
    return Engine::Files::FilesIn(folder);
}

// Refuses folders, because Engine::Files::Delete is also what ClearPersistentData uses to remove
// whole folders.
bool DiskManager::DeleteFile(const Path& path)
{
    std::error_code ignored;
    if (std::filesystem::is_directory(path, ignored)) // the file's name is missing
    {
        lmDebug::LogError(Engine::Concat("DeleteFile: ", path.string(), " is a folder"));
        return false;
    }
    return Engine::Files::Delete(path);
}

bool DiskManager::WriteTempDataToDisk(std::string_view key, const Engine::Json& value)
{
    CheckAndCreateFolder(GetTemporaryDataPath());
    return TemporaryData().Write(key, value);
}

Engine::Json DiskManager::ReadTempDataFromDisk(std::string_view key)
{
    return TemporaryData().Read(key);
}

bool DiskManager::IsTempDataReadable()
{
    return TemporaryData().IsReadable();
}

Engine::Json DiskManager::ReadSetting(std::string_view name)
{
    return ReadTempDataFromDisk("Settings")[name];
}

// Reads all settings, changes one and writes all back, so the others are kept.
bool DiskManager::WriteSetting(std::string_view name, const Engine::Json& value)
{
    constexpr auto key = "Settings";
    Engine::Json settings = ReadTempDataFromDisk(key);
    // A value that is no object, such as the null before the first setting is stored, gives way to
    // an empty object.
    if (!settings.IsObject())
    {
        settings = Engine::Json::Object();
    }
    settings.Set(name, value);
    return WriteTempDataToDisk(key, settings);
}

bool DiskManager::WriteAvatarDataToDisk(std::string_view key, const Engine::Json& value)
{
    CheckAndCreateFolder(GetUserAvatarDataPath());
    return AvatarData().Write(key, value);
}

Engine::Json DiskManager::ReadAvatarDataFromDisk(std::string_view key)
{
    return AvatarData().Read(key);
}

void DiskManager::ClearAvatarBuffer()
{
    // Must be read before the folder is emptied, since the key store's own file lies in it. The
    // count is written back below into a new store.
    const int downloads = IntOf(ReadAvatarDataFromDisk("todayDownloadCount"));
    Engine::Files::Empty(GetUserAvatarDataPath());
    WriteAvatarDataToDisk("bufferCount", 0);
    WriteAvatarDataToDisk("todayDownloadCount", downloads);
}

void DiskManager::ForgetPackages()
{
    for (const char* note : {Addon_Flag, DebugUpdateFilesKey})
    {
        // Notes that are not set are left alone, which spares a write and does not create the
        // store's folder for nothing.
        if (!ReadTempDataFromDisk(note).IsNull())
        {
            WriteTempDataToDisk(note, nullptr);
        }
    }
}

bool DiskManager::ClearPersistentData()
{
    // Comes before the folders go: if the run stops halfway, the packages are already forgotten
    // and will be fetched again.
    ForgetPackages();
    bool isCleared = true;
    for (const char* name : {"Configures", "Binaries", "Locales", "DebugTempData", "AssetBundles", "Lua"})
    {
        std::error_code ignored;
        if (std::filesystem::exists(InPersistent(name), ignored))
        {
            // Delete stands first in the condition, so one failure does not keep the remaining
            // folders from being removed, yet the result stays false.
            isCleared = Engine::Files::Delete(InPersistent(name)) && isCleared;
        }
    }
    return isCleared;
}

// True for a missing archive as well as for a full extraction; false when the archive cannot be
// opened or unpacked.
bool DiskManager::DeCompressFile(const Path& path)
{
    if (!IsFileExists(path))
    {
        return true;
    }
    const auto archive = Engine::ArchiveReader::Open(path);
    return archive && archive->ExtractAll(Engine::Application::persistentFolder);
}

} // namespace Client
