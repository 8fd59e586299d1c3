/*
 * Wraps the engine's file, archive, digest and HTTP calls for the content update, and keeps no
 * state between calls. Work on whole trees lists the files of one folder, then calls itself for
 * each folder inside. Errors take two ways: Fail throws a runtime_error, above all for a missing
 * source, while other failures come back as false or an empty string. Callers therefore need to
 * check results and be ready for exceptions as well.
 */
#include "client/assets/IOUtility.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/ArchiveReader.h"
#include "engine/io/ArchiveWriter.h"
#include "engine/io/Digest.h"
#include "engine/net/Http.h"

namespace AssetBundleManagement
{

using namespace Engine;

namespace
{

using Path = IOUtility::Path;

[[noreturn]] void Fail(const std::string& message)
{
    throw std::runtime_error(message);
}

// The comparison minds upper and lower case: "a.jpg" stays, "a.zip" becomes "a.zip.jpg" and
// "a.JPG" becomes "a.JPG.jpg".
Path NameArchive(const Path& path)
{
    return path.extension() == ".jpg" ? path : Path(path.string() + ".jpg");
}

// Stops with false at the first file that cannot be read or added. Only files are listed, so an
// empty folder leaves no entry, and a tree without files counts as success.
bool AddTree(ArchiveWriter& archive, const Path& folder, const std::string& prefix)
{
    const auto files = IOUtility::GetAllFilesInDirectory(folder);
    return std::all_of(files.begin(), files.end(),
                       [&](const Path& file)
                       {
                           auto data = Files::Read(file);
                           return data && archive.Add(prefix + IOUtility::GetRelativePath(file, folder),
                                                      std::move(*data));
                       });
}

} // namespace

bool IOUtility::CheckDirectory(const Path& path)
{
    // The comma operator makes the folder with its parents and then yields false, so false is no
    // failure. If the folder cannot be made, create_directories throws.
    return std::filesystem::is_directory(path) || (std::filesystem::create_directories(path), false);
}

bool IOUtility::DeleteAllFiles(const Path& path)
{
    if (!std::filesystem::is_directory(path))
    {
        return false;
    }
    // A folder that is there but cannot be emptied throws, so false is left for the missing folder
    // alone.
    if (!Files::Empty(path))
    {
        Fail(Concat("cannot empty ", path.string()));
    }
    return true;
}

bool IOUtility::DeleteDiretory(const Path& path)
{
    // The answer is dropped, so a missing folder gives true as well; only a failed emptying gets
    // out, as an exception.
    DeleteAllFiles(path);
    return true;
}

std::vector<Path> IOUtility::GetAllDirectoryPaths(const Path& path)
{
    std::vector<Path> all = Files::FoldersIn(path);
    // Walks a copy, because inserting into the list may move its memory and break the loop. With
    // folders a and b, and x inside a, the result is a, b, a/x.
    for (const Path& folder : std::vector<Path>(all))
    {
        const auto below = GetAllDirectoryPaths(folder);
        all.insert(all.end(), below.begin(), below.end());
    }
    return all;
}

std::vector<Path> IOUtility::GetAllFilesInDirectory(const Path& path, std::string_view execptExtention)
{
    if (!std::filesystem::is_directory(path))
    {
        Fail(Concat("Directory \"", path.string(), "\" is not exist"));
    }
    std::vector<Path> all = Files::FilesIn(path);
    // The extension is compared with its dot: ".txt" leaves out text files, "txt" leaves out
    // nothing. An empty one keeps all files.
    std::erase_if(all, [&](const Path& file)
                  { return !execptExtention.empty() && file.extension() == execptExtention; });
    for (const Path& folder : Files::FoldersIn(path))
    {
        const auto below = GetAllFilesInDirectory(folder, execptExtention);
        all.insert(all.end(), below.begin(), below.end());
    }
    return all;
}

std::string IOUtility::GetRelativePath(const Path& filePath, const Path& relativeDirectoryPath)
{
    const std::string file = filePath.string();
    // Cuts by length alone and does not compare the names, so the file's path must begin with the
    // folder's, written the same way. "/data/ui/a.png" below "/data" loses 5 characters and gives
    // "/ui/a.png", then "ui/a.png". The min keeps substr from throwing when the file's path is the
    // shorter one.
    const std::string rest = file.substr(std::min(file.size(), relativeDirectoryPath.string().size()));
    // When nothing but slashes is left, the search gives npos; min turns that into the length, and
    // the result is empty.
    return rest.substr(
        std::min(rest.size(), rest.find_first_not_of('/'))); // an archive takes no absolute names
}

std::string IOUtility::GetFileData(const Path& path)
{
    // An empty file gives the same answer, so callers cannot tell the two apart.
    return Files::Read(path).value_or("");
}

bool IOUtility::WriteBytesToFile(std::string_view data, const Path& path, bool isRewrite)
{
    // Only a call without isRewrite looks for an existing file; it then leaves that file as it is.
    if (!isRewrite && std::filesystem::exists(path))
    {
        Log::Error(Concat("file ", path.string(), " has exsited!!!"));
        return false;
    }
    return Files::Write(path, data);
}

bool IOUtility::WriteTextFile(const Path& path, std::string_view content)
{
    return WriteBytesToFile(content, path, true);
}

bool IOUtility::ReplaceFile(const Path& sourceFilePath, const Path& targetFilePath)
{
    // A missing source throws, while a copy that fails is told by the result.
    if (!std::filesystem::exists(sourceFilePath))
    {
        Fail(Concat("replace file exception : source file \"", sourceFilePath.string(), "\" is not exsit"));
    }
    return Files::Copy(sourceFilePath, targetFilePath);
}

void IOUtility::CopyDirectory(const Path& sourceDirectory, const Path& targetDirectory)
{
    if (!std::filesystem::is_directory(sourceDirectory))
    {
        Fail(Concat("CopyDirectory exception : \"", sourceDirectory.string(), "\" is not exsit"));
    }
    CheckDirectory(targetDirectory);
    for (const Path& file : Files::FilesIn(sourceDirectory))
    {
        // Files of the same name are replaced; others in the target folder stay.
        ReplaceFile(file, targetDirectory / file.filename());
    }
}

void IOUtility::DirectoryCopy(const Path& sourceDirName, const Path& destDirName, bool overwrite)
{
    if (!std::filesystem::is_directory(sourceDirName))
    {
        Fail(Concat("there is no folder ", sourceDirName.string()));
    }
    CheckDirectory(destDirName);
    for (const Path& file : Files::FilesIn(sourceDirName))
    {
        const Path target = destDirName / file.filename();
        // Tested file by file, so what was copied before the first clash remains in the target
        // when this throws.
        if (!overwrite && std::filesystem::exists(target))
        {
            Fail(Concat("the file ", target.string(), " already exists"));
        }
        if (!Files::Copy(file, target))
        {
            Fail(Concat("cannot copy to ", target.string()));
        }
    }
    for (const Path& folder : Files::FoldersIn(sourceDirName))
    {
        DirectoryCopy(folder, destDirName / folder.filename(), true);
    }
}

void IOUtility::DirectoryMove(const Path& sourceDirName, const Path& destDirName)
{
    if (!std::filesystem::is_directory(sourceDirName))
    {
        Fail(Concat("there is no folder ", sourceDirName.string()));
    }
    CheckDirectory(destDirName);
    for (const Path& file : Files::FilesIn(sourceDirName))
    {
        const Path target = destDirName / file.filename();
        // With an error code rename does not throw, which leaves room for the second way below. A
        // rename cannot cross file systems; there the file is copied, and the source is deleted
        // only after the copy has succeeded.
        std::error_code code;
        std::filesystem::rename(file, target, code);
        if (code &&
            !(code == std::errc::cross_device_link && Files::Copy(file, target) && Files::Delete(file)))
        {
            Fail(Concat("cannot move ", file.string(), " to ", target.string(), ": ", code.message()));
        }
    }
    // Folders are walked rather than renamed, so they merge into those that the target has
    // already. The emptied source folders remain.
    for (const Path& folder : Files::FoldersIn(sourceDirName))
    {
        DirectoryMove(folder, destDirName / folder.filename());
    }
}

std::string IOUtility::GetFileMD5(const Path& filePath)
{
    return Md5OfFile(filePath);
}

std::string IOUtility::GetFormattedText(std::string_view bytes)
{
    return ToHex(bytes);
}

bool IOUtility::IsSameFile(const Path& name, const Path& name2)
{
    // Compares contents by digest; names and times play no part.
    return GetFileMD5(name) == GetFileMD5(name2);
}

std::string IOUtility::DownloadData(const std::string& uri)
{
    // Blocks the calling thread until the transfer has ended.
    HttpReply reply = Http::SendAndWait({.url = uri});
    if (!reply.IsOk())
    {
        Fail(reply.Describe());
    }
    // A member of a local object is not moved by itself on return; without std::move the whole
    // body would be copied.
    return std::move(reply.body);
}

bool IOUtility::DownloadFile(const std::string& uri, const Path& path)
{
    const HttpReply reply = Http::SendAndWait({.url = uri, .file = path});
    if (!reply.IsOk())
    {
        // Unlike DownloadData, a failed transfer is logged and answered with false instead of
        // thrown.
        Log::Error(reply.Describe());
        return false;
    }
    Log::Info(Concat("file : ", uri, " has been download to ", path.string()));
    return true;
}

bool IOUtility::DownloadFileAsync(const std::string& uri, const Path& path,
                                  std::function<void(const HttpReply&)> handle)
{
    if (!handle)
    {
        // The address and path are captured by value, since the handle may run after this call has
        // returned and its arguments are gone.
        handle = [uri, path](const HttpReply&)
        { Log::Info(Concat("\"", uri, "\" download to \"", path.string(), "\"")); };
    }
    Http::Send({.url = uri, .file = path}, std::move(handle));
    // Says only that the request was handed over; how it ended is known to the handle alone.
    return true;
}

bool IOUtility::ExtractZipFile(std::string_view data, const Path& extractPath)
{
    // Empty data is never opened; it ends in false, like data that is no readable archive.
    const auto archive = data.empty() ? std::nullopt : ArchiveReader::OpenMemory(data);
    return archive && archive->ExtractAll(extractPath);
}

bool IOUtility::ExtractZipFile(const Path& zipPath, const Path& extractPath, bool replace,
                               std::string_view password)
{
    // A missing archive throws; one that cannot be opened or unpacked gives false.
    if (!std::filesystem::exists(zipPath))
    {
        Fail(Concat("zip file : ", zipPath.string(), " is not exsit!!!"));
    }
    const auto archive = ArchiveReader::Open(zipPath, password);
    if (!archive || !archive->ExtractAll(extractPath, replace))
    {
        return false;
    }
    Log::Info(Concat("file \"", zipPath.string(), "\" extract to \"", extractPath.string(), "\" complete"));
    return true;
}

bool IOUtility::CompressZip(const Path& zipPath, const std::vector<Path>& desirePaths)
{
    ArchiveWriter archive(NameArchive(zipPath), 9);
    for (const Path& path : desirePaths)
    {
        if (std::filesystem::is_directory(path))
        {
            // The folder's own name goes in front: b.txt in "/tmp/maps" is stored as "maps/b.txt".
            // The path must not end with a slash, or filename() is empty.
            if (!AddTree(archive, path, path.filename().string() + "/"))
            {
                return false;
            }
        }
        else if (auto data = Files::Read(path);
                 data && !archive.Add(path.filename().string(), std::move(*data)))
        {
            return false;
        }
    }
    // Reached only when no entry was refused.
    return archive.Finish();
}

bool IOUtility::CompressDiretoryIntoZip(const Path& zipPath, const Path& sourceDirectory, int level,
                                        const std::string& password)
{
    const Path target = NameArchive(zipPath);
    if (std::filesystem::exists(target))
    {
        Log::Warning(Concat("Zip Exeption : file \"", target.string(), "\" has been delete !!!"));
    }
    // Tested before the writer is made, so a missing source throws while an older archive is still
    // untouched.
    if (!std::filesystem::is_directory(sourceDirectory))
    {
        Fail(Concat("Zip Exeption : source directory \"", sourceDirectory.string(), "\" is not exist !!!"));
    }
    ArchiveWriter archive(target, level, password);
    // With the empty prefix, entries start below the source folder and do not carry its name,
    // unlike those of CompressZip. Finish runs only if the whole tree was added.
    return AddTree(archive, sourceDirectory, "") && archive.Finish();
}

} // namespace AssetBundleManagement
