#include "client/update/UpdateManager.h"
#include "client/assets/IOUtility.h"
#include "client/base/ActionQueue.h"
#include "client/base/lmDebug.h"
#include "client/base/NotificationCenter.h"
#include "client/config/ClientBuildingConfigs.h"
#include "client/script/CoreBindLua.h"
#include "client/update/ContentVersion.h"
#include "client/update/Extraction.h"
#include "client/update/HttpDownload.h"
#include "client/update/PatchInstall.h"
#include "client/update/UpdateNames.h"
#include "engine/core/Background.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/io/Files.h"
#include "engine/io/JsonFile.h"
#include "engine/scene/Time.h"

namespace Client
{

using AssetBundleManagement::ABUtility;
using AssetBundleManagement::IOUtility;
using AssetBundleManagement::StoreLocation;
using Engine::Concat;
using Engine::Files;
using Engine::Json;
using TavNotification::Events;
using TavNotification::NotificationCenter;

UpdateManager::UpdateManager()
    : actionQueue(std::make_shared<ActionQueue>()),
      extractProgress(std::make_shared<std::atomic<float>>(0.0f)), installTurn(std::make_shared<std::mutex>())
{
}

UpdateManager::~UpdateManager() = default;

void UpdateManager::OnCreated()
{
    localAssetBundleDiretory = ABUtility::GetWorkspacePlatformDirectory();
    tempZipDirectory = ABUtility::GetWorkspaceDiretory() / "_temp";
}

void UpdateManager::OnEnabled()
{
    NotificationCenter::GetInstance().AddWhileOn<&UpdateManager::OnClientFixed>(Events::FIX_CLIENT, *this);
}

void UpdateManager::OnStarted()
{
    ConfigClientResVersion();
}

void UpdateManager::OnDisabled()
{
    ClearData();
}

void UpdateManager::OnFrame()
{
    Sample();
    if (const auto action = actionQueue->Take())
    {
        action();
    }
}

/// The player has the client repaired: nothing may write any more into folders that are being emptied.
void UpdateManager::OnClientFixed(Engine::Object*, TavNotification::TavEventArgs*)
{
    ClearData();
    StopAllRoutines();
    transferSpeedHandle = nullptr;
    for (auto* hook : {&transferProgressHandle, &extractFilesProgressHandle})
    {
        *hook = nullptr;
    }
    for (auto* hook : {&startDownloadFileHandle, &completeDownloadFileHandle, &downloadingFileHandle,
                       &extractingFileHandle})
    {
        *hook = nullptr;
    }
    for (auto* hook : {&downloadErrorHandle, &extractErrorHandle})
    {
        *hook = nullptr;
    }
    for (auto* hook :
         {&allFileDownloadCompleteHandle, &allFileExtractCompleteHandle, &writeExtractionCompleteHandle})
    {
        *hook = nullptr;
    }
}

void UpdateManager::ClearData()
{
    nextSpeedSample.reset();
    nextExtractSample.reset();
    actionQueue = std::make_shared<ActionQueue>();
    if (httpDownload)
    {
        httpDownload->CloseAndWait();
        httpDownload = nullptr;
    }
    if (extraction)
    {
        extraction->CancelAndWait();
        extraction = nullptr;
    }
    if (install)
    {
        install->isStopped = true;
        const std::lock_guard lock(*installTurn);
        install = nullptr;
    }
}

/// The speed each second and the progress of unpacking each half of one: through the queue, like all news.
void UpdateManager::Sample()
{
    const double now = Engine::Time::UnscaledNow();
    if (nextSpeedSample && now >= *nextSpeedSample)
    {
        *nextSpeedSample = now + 1;
        const auto tell = [this]
        {
            if (httpDownload)
            {
                const int64_t received = httpDownload->GetBytesReceived();
                transferSpeedHandle(received - std::exchange(lastReceivedBytes, received));
                transferProgressHandle(httpDownload->GetProgress());
            }
        };
        actionQueue->Post(tell);
    }
    if (nextExtractSample && now >= *nextExtractSample)
    {
        *nextExtractSample = now + 0.5;
        const auto tell = [this]
        {
            if (nextExtractSample) // else the installation tells by now
            {
                extractFilesProgressHandle(*extractProgress);
            }
        };
        actionQueue->Post(tell);
    }
}

void UpdateManager::OnApplicationPause(bool isPaused)
{
    Engine::Log::Info(Concat("the update's pause: ", isPaused ? "begins" : "ends"));
    if (state == State::Extract && extraction)
    {
        if (isPaused)
        {
            extraction->Pause();
        }
        else
        {
            extraction->Resume();
        }
    }
    else if (state == State::Download && httpDownload && isPaused)
    {
        httpDownload->Close();
        nextSpeedSample.reset();
    }
    else if (state == State::Download && httpDownload)
    {
        StartTransfer(); // goes on with the partial file
    }
}

// The books

void UpdateManager::Setup()
{
    IOUtility::CheckDirectory(tempZipDirectory);
    IOUtility::CheckDirectory(localAssetBundleDiretory);
}

void UpdateManager::Initialize()
{
    OnCreated();
    Setup();
    ConfigClientResVersion(); // the workspace may have been emptied since the last time
    const Path file = localAssetBundleDiretory / ABUtility::PACKAGE_MANIFEST;
    const Path builtIn = ABUtility::GetStreamingAssetBundlePlatFormPath() / ABUtility::PACKAGE_MANIFEST;
    if (!std::filesystem::exists(file) && std::filesystem::is_regular_file(builtIn))
    {
        Files::Copy(builtIn, file);
    }
    if (const std::string text = Files::Read(file).value_or(""); manifest.Load(file) && !text.empty())
    {
        log += "addon list json : " + text + "addon info list : [ ";
        for (const auto& addon : manifest.GetAddons())
        {
            log += addon.ToText() + "\n";
        }
        log += "] ";
    }
}

Engine::Routine UpdateManager::InitRoutine()
{
    Initialize();
    co_await Engine::NextFrame();
}

void UpdateManager::SetPatchUrl(const std::string& url)
{
    lmDebug::Log("url : " + url);
    patchUrl = url;
}

void UpdateManager::ConfigClientResVersion()
{
    const auto stored = Files::Read(localAssetBundleDiretory / ABUtility::CLIENT_ASSET_VERSION);
    ContentVersion::Resources =
        Engine::ParseInt(Engine::Trim(stored.value_or(""))).value_or(ClientBuildingConfigs::Resourceversion);
    NotificationCenter::GetInstance().Announce(Events::RESOURCE_VERSION_CHANGED);
}

bool UpdateManager::SetClientAssetVersion(int versionNumber)
{
    const Path file = localAssetBundleDiretory / ABUtility::CLIENT_ASSET_VERSION;
    Engine::Log::Info("asset version path = " + file.string());
    log += Concat("resource version : ", versionNumber);
    if (!Files::Write(file, Engine::ToText(versionNumber)))
    {
        return false;
    }
    ContentVersion::Resources = versionNumber;
    NotificationCenter::GetInstance().Announce(Events::RESOURCE_VERSION_CHANGED);
    return true;
}

void UpdateManager::DeleteClientAssetVersion()
{
    IOUtility::DeleteDiretory(ABUtility::GetClientAssetBundleRootDirectory());
}

bool UpdateManager::CheckAddon() const
{
    return !GetAppAddonList().empty() || !GetServerAddonList().empty();
}

UpdateManager::Names UpdateManager::GetAppAddonList() const
{
    return manifest.GetPending(StoreLocation::App_Built_In);
}

UpdateManager::Names UpdateManager::GetServerAddonList() const
{
    return manifest.GetPending(StoreLocation::Server);
}

int UpdateManager::GetDownloadPatchVersion(const std::string& downloadItem)
{
    return UpdateNames::GetPatchVersion(downloadItem);
}

UpdateManager::Names UpdateManager::filterInvalidPatchDownloadItems(const Names& patchList) const
{
    Engine::Log::Info(
        Concat("filterInvalidPatchDownloadItems, client res version = ", ContentVersion::Resources));
    Names newer;
    for (const std::string& name : patchList)
    {
        const int version = GetDownloadPatchVersion(name);
        if (version > 0 && version > ContentVersion::Resources)
        {
            Engine::Log::Info(Concat("download patch version = ", version));
            newer.push_back(name);
        }
    }
    return newer;
}

bool UpdateManager::UpdateInformation()
{
    const Json info = Engine::ReadJson(localAssetBundleDiretory / "extra_info");
    const auto version = Engine::ParseInt(info["res_version"].ToText());
    if (!version)
    {
        return true;
    }
    const bool isSet = SetClientAssetVersion(*version);
    log += Concat("current resources version : ", *version);
    return isSet;
}

void UpdateManager::DeleteTemporaryFiles()
{
    for (const Path& folder : {tempZipDirectory, Engine::Application::persistentFolder / "tempExtract"})
    {
        if (std::filesystem::exists(folder))
        {
            Files::Empty(folder);
        }
    }
}

// For scripts

void UpdateManager::CopyFileByWWW(const std::string& srcPath, const std::string& destPath,
                                  std::function<void(bool)> callBack)
{
    const auto isCopied = std::make_shared<bool>(false);
    Engine::Background::Run([=] { *isCopied = Files::Copy(srcPath, destPath); },
                            [isCopied, callBack = std::move(callBack)]
                            {
                                if (callBack)
                                {
                                    callBack(*isCopied);
                                }
                            });
}

void UpdateManager::ReadFileByWWW(const std::string& filePath, std::function<void(const Json&)> callBack)
{
    const auto text = std::make_shared<std::string>();
    Engine::Background::Run([=] { *text = Files::Read(filePath).value_or(""); },
                            [text, callBack = std::move(callBack)]
                            {
                                if (callBack)
                                {
                                    callBack(Json::Parse(*text).value_or(Json::Empty()));
                                }
                            });
}

} // namespace Client

// Scripts know the base by the one component that they reach through it.
DESCRIBE(Client::ComponentBaseSingle<Client::UpdateManager>, Engine::Component)
{
    StaticProperty(
        "Instance", +[] { return &Self::GetInstance(); });
}

DESCRIBE(Client::UpdateManager, Client::ComponentBaseSingle<Client::UpdateManager>)
{
    Method(
        "InitRoutine", +[](Self& self) { self.StartRoutine(self.InitRoutine()); });
    Method("Initialize", &Self::Initialize);
    Method("Setup", &Self::Setup);
    Method("SetPatchUrl", &Self::SetPatchUrl);
    Method("GetLocalAssetBundleDirectory", &Self::GetLocalAssetBundleDirectory);
    Method("ConfigClientResVersion", &Self::ConfigClientResVersion);
    Method("SetClientAssetVersion", &Self::SetClientAssetVersion);
    Method("DeleteClientAssetVersion", &Self::DeleteClientAssetVersion);
    Method("CheckAddon", &Self::CheckAddon);
    Method("GetAppAddonList", &Self::GetAppAddonList);
    Method("GetServerAddonList", &Self::GetServerAddonList);
    Static("GetDownloadPatchVersion", &Self::GetDownloadPatchVersion);
    Method("filterInvalidPatchDownloadItems", &Self::filterInvalidPatchDownloadItems);
    Method("GetLog", &Self::GetLog);
    Method("ClearLog", &Self::ClearLog);
    Method("StartHttpDownloadFiles", &Self::StartHttpDownloadFiles);
    Method("GetDownloadSize", &Self::GetDownloadSize);
    Method("DoExtractFiles", &Self::DoExtractFiles);
    Method("DisPoseExtractTimer", &Self::DisPoseExtractTimer);
    Method("ReadFileByWWW", &Self::ReadFileByWWW);
    Method("CopyFileByWWW", &Self::CopyFileByWWW);
    Field("transferSpeedHandle", &Self::transferSpeedHandle);
    Field("transferProgressHandle", &Self::transferProgressHandle);
    Field("startDownloadFileHandle", &Self::startDownloadFileHandle);
    Field("completeDownloadFileHandle", &Self::completeDownloadFileHandle);
    Field("downloadingFileHandle", &Self::downloadingFileHandle);
    Field("downloadErrorHandle", &Self::downloadErrorHandle);
    Field("allFileDownloadCompleteHandle", &Self::allFileDownloadCompleteHandle);
    Field("extractingFileHandle", &Self::extractingFileHandle);
    Field("extractFilesProgressHandle", &Self::extractFilesProgressHandle);
    Field("extractErrorHandle", &Self::extractErrorHandle);
    Field("allFileExtractCompleteHandle", &Self::allFileExtractCompleteHandle);
    Field("writeExtractionCompleteHandle", &Self::writeExtractionCompleteHandle);
    Static("ReImportLuaFiles", &Client::CoreBindLua::ReImportLuaFiles);
    Field("isExtractLocalZip", &Self::isExtractLocalZip);
    Field("isExtractObb", &Self::isExtractObb);
    Enum<Self::UpdateMode>("UpdateMode", {{"Addon", Self::UpdateMode::Addon},
                                          {"Patch", Self::UpdateMode::Patch},
                                          {"None", Self::UpdateMode::None}});
    // How its run stands.
#define READ_ONLY(NAME)                                                                                      \
    Property(                                                                                                \
        #NAME, +[](Self& self) { return self.NAME; })
    READ_ONLY(mode);
    READ_ONLY(state);
    READ_ONLY(downloadList);
    READ_ONLY(downloadFileIndex);
    READ_ONLY(extractList);
    READ_ONLY(currentExtractIndex);
    READ_ONLY(patchUrl);
    READ_ONLY(tempZipDirectory);
    READ_ONLY(localAssetBundleDiretory);
#undef READ_ONLY
}
