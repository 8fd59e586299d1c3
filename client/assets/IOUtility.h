#pragma once

#include "engine/io/Files.h"
#include "engine/net/HttpRequest.h"

namespace AssetBundleManagement
{

/// Files, archives and downloads as the update uses them, from any thread. Where a missing source is an
/// error, it is thrown.
class IOUtility
{
public:
    using Path = std::filesystem::path;

    /// False when the folder had to be made.
    static bool CheckDirectory(const Path& path);
    /// The folder itself remains; false when there is none.
    static bool DeleteAllFiles(const Path& path);
    static bool DeleteDiretory(const Path& path);
    /// At any depth; the folders directly inside come first.
    static std::vector<Path> GetAllDirectoryPaths(const Path& path);
    static std::vector<Path> GetAllFilesInDirectory(const Path& path, std::string_view execptExtention = {});
    static std::string GetRelativePath(const Path& filePath, const Path& relativeDirectoryPath);

    /// Empty for a missing file.
    static std::string GetFileData(const Path& path);
    static bool WriteBytesToFile(std::string_view data, const Path& path, bool isRewrite);
    static bool WriteTextFile(const Path& path, std::string_view content);
    static bool ReplaceFile(const Path& sourceFilePath, const Path& targetFilePath);
    /// The files directly inside, without folders.
    static void CopyDirectory(const Path& sourceDirectory, const Path& targetDirectory);
    /// `overwrite` is about the top folder's own files; further down everything is replaced.
    static void DirectoryCopy(const Path& sourceDirName, const Path& destDirName, bool overwrite);
    static void DirectoryMove(const Path& sourceDirName, const Path& destDirName);

    static std::string GetFileMD5(const Path& filePath);
    static std::string GetFormattedText(std::string_view bytes);
    static bool IsSameFile(const Path& name, const Path& name2);

    /// Throws when the transfer fails.
    static std::string DownloadData(const std::string& uri);
    static bool DownloadFile(const std::string& uri, const Path& path);
    /// The handle runs on the main thread, whatever the outcome.
    static bool DownloadFileAsync(const std::string& uri, const Path& path,
                                  std::function<void(const Engine::HttpReply&)> handle = {});

    static bool ExtractZipFile(std::string_view data, const Path& extractPath);
    /// Without `replace`, files that are there stay.
    static bool ExtractZipFile(const Path& zipPath, const Path& extractPath, bool replace,
                               std::string_view password = {});
    // Archives are called ".jpg"; an ending that differs gets it added.
    static bool CompressZip(const Path& zipPath, const std::vector<Path>& desirePaths);
    static bool CompressDiretoryIntoZip(const Path& zipPath, const Path& sourceDirectory, int level,
                                        const std::string& password = {});
};

} // namespace AssetBundleManagement
