/*
 * Describes the DiskManager functions to scripts: file names, folder and file paths, reading and
 * writing, and the temporary and avatar data. Most entries bind a static member directly, so
 * behaviour and error handling are those of the C++ function. Two differ: WriteFile first turns a
 * JSON value into text, and ClearPersistentData is answered by LocalStart.
 */
#include "client/base/DiskManager.h"
#include "client/update/LocalStart.h"
#include "engine/core/Describe.h"

DESCRIBE(Client::DiskManager)
{
    Constant("TemporaryDataFile_Name", Self::TemporaryDataFile_Name);
    Constant("UserAvatarDataFile_Name", Self::UserAvatarDataFile_Name);
    // These two paths are bound as properties over getters, and no setter is given, unlike the
    // path functions below, which scripts call.
    StaticProperty("TemporaryData_Path", &Self::GetTemporaryDataPath);
    StaticProperty("UserAvatarData_Path", &Self::GetUserAvatarDataPath);
    Static("GetConfigPath", &Self::GetConfigPath);
    Static("GetBinaryPath", &Self::GetBinaryPath);
    Static("GetLocalePath", &Self::GetLocalePath);
    Static("GetDebugTempDataPath", &Self::GetDebugTempDataPath);
    Static("GetAnnouncementPicturePath", &Self::GetAnnouncementPicturePath);
    Static("GetTempImagePath", &Self::GetTempImagePath);
    Static("GetPermanentImagePath", &Self::GetPermanentImagePath);
    Static("GetConfigVersionPath", &Self::GetConfigVersionPath);
    Static("GetLocaleVersionPath", &Self::GetLocaleVersionPath);
    Static("LocalFilePathInPersistent", &Self::LocalFilePathInPersistent);
    Static("StaticConfigZipPathInPersistent", &Self::StaticConfigZipPathInPersistent);
    Static("LocalVersionPathInStreaming", &Self::LocalVersionPathInStreaming);
    Static("LocalFilePathInStreaming", &Self::LocalFilePathInStreaming);
    Static("StaticConfigZipPathInStreaming", &Self::StaticConfigZipPathInStreaming);
    Static("IsFileExists", &Self::IsFileExists);
    // Scripts hand over a JSON value, not text; it is serialised here, and the result of the C++
    // WriteFile is passed back to the script.
    Static(
        "WriteFile", +[](const std::filesystem::path& path, const Engine::Json& value)
                     { return Self::WriteFile(path, value.ToText()); });
    Static("ReadFile", &Self::ReadFile);
    Static("CheckAndCreateFolder", &Self::CheckAndCreateFolder);
    Static("GetFiles", &Self::GetFiles);
    Static("DeleteFile", &Self::DeleteFile);
    Static("WriteTempDataToDisk", &Self::WriteTempDataToDisk);
    Static("ReadTempDataFromDisk", &Self::ReadTempDataFromDisk);
    Static("WriteAvatarDataToDisk", &Self::WriteAvatarDataToDisk);
    Static("ReadAvatarDataFromDisk", &Self::ReadAvatarDataFromDisk);
    Static("ClearAvatarBuffer", &Self::ClearAvatarBuffer);
    // Scripts find this under DiskManager, but a change to what gets cleared belongs in
    // LocalStart.
    Static("ClearPersistentData", &Client::LocalStart::Clear); // with own scripts put aside
    Static("DeCompressFile", &Self::DeCompressFile);
}
