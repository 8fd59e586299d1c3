#include "client/startup/LocalStart.h"
#include "client/assets/IOUtility.h"
#include "client/base/DiskManager.h"
#include "client/config/BinLoader.h"
#include "client/config/GlobalSetting.h"
#include "client/config/RegionTextLoader.h"
#include "client/records/StaticConfigManager.h"
#include "client/script/CoreBindLua.h"
#include "client/script/LuaConst.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"

namespace Client
{

using AssetBundleManagement::IOUtility;

namespace
{

constexpr const char* LocaleFile = "en_us.bbb";

} // namespace

void LocalStart::InstallContent()
{
    const auto builtIn = Engine::Application::builtInFolder;
    if (Engine::Files::FilesIn(DiskManager::GetBinaryPath()).empty())
    {
        IOUtility::ExtractZipFile(builtIn / "Configs/StaticConfigs.zip", DiskManager::GetBinaryPath(), true);
    }
    if (const auto texts = DiskManager::GetLocalePath() / LocaleFile; !std::filesystem::exists(texts))
    {
        Engine::Files::Copy(builtIn / "Configs" / LocaleFile, texts);
    }
    if (!std::filesystem::exists(LuaConst::luaResDir()))
    {
        IOUtility::DirectoryCopy(builtIn / "scripts", LuaConst::luaResDir(), true);
    }
}

void LocalStart::LoadContent()
{
    if (!BinLoader::GetInstance().LoadBinaryFile(DiskManager::GetBinaryPath().string()) ||
        !RegionTextLoader::GetInstance().LoadFile((DiskManager::GetLocalePath() / LocaleFile).string()))
    {
        Engine::Log::Error("the data folder's tables or texts are damaged: delete it for a fresh start");
    }
    TavAux::GlobalSetting::GetInstance().InitBattleMod();
    StaticConfigManager::GetInstance().InitConfigData();
}

void LocalStart::OnStarted()
{
    InstallContent();
    LoadContent();
    CoreBindLua::GetInstance().StartUpLua();
}

} // namespace Client

DESCRIBE(Client::LocalStart, Engine::Component) {}
