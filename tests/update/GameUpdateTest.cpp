#include "client/assets/ABUtility.h"
#include "client/assets/AssetLoader.h"
#include "client/base/DiskManager.h"
#include "client/config/DescriptionFormatter.h"
#include "client/config/GlobalSetting.h"
#include "client/startup/Daemon.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "tests/net/GameSession.h"
#include "tests/support/Folders.h"
#include "tools/packer/Packer.h"

namespace
{

using namespace Client;
using Engine::Files;
using TavDaemon::Daemon;

/// The sample game's content some weeks later: another text, another number, another picture and another script.
struct NextContent
{
    NextContent()
    {
        const auto source = folder / "source";
        std::filesystem::copy(Testing::SourceFolder() / "content", source,
                              std::filesystem::copy_options::recursive);
        Change(source / "texts/en_us/client.json", "Looking for news", "Looking for more");
        Change(source / "tables/global_setting.json", R"("userAvatarBufferMaxCount", "value": )",
               R"("userAvatarBufferMaxCount", "value": 1)");
        Change(source / "scripts/Game.lua", "--", "UpdatedScript = true\n--");
        std::filesystem::copy_file(source / "pictures/ui/Logo.png", source / "pictures/ui/NewLogo.png");
        Tools::Packer(source, folder / "packed").Run();
    }
    static void Change(const std::filesystem::path& file, std::string_view what, std::string_view with)
    {
        const std::string text = Files::Read(file).value();
        EXPECT_NE(text.find(what), std::string::npos) << file;
        const size_t place = text.find(what);
        EXPECT_TRUE(Files::Write(file, text.substr(0, place) + std::string(with) +
                                           text.substr(place + what.size())));
    }
    static std::filesystem::path GetPacked()
    {
        static const NextContent content;
        return content.folder / "packed";
    }

    Testing::TemporaryFolder folder;
};

class GameUpdate : public Testing::GameSession
{
protected:
    GameUpdate() : GameSession(NextContent::GetPacked()) {}

    bool IsUpdated() const
    {
        return Daemon::ResourceVersion == 3111 &&
               DescriptionFormatter::GetInstance().DescFormat("ui_checkUpdate_tip") == "Looking for more" &&
               TavAux::GlobalSetting::GetIntByName("userAvatarBufferMaxCount") == 1100 &&
               AssetLoader::HasAsset("pictures/ui/NewLogo.png") &&
               AssetLoader::LoadAsset("pictures/ui/NewLogo.png") != nullptr &&
               Files::Read(folder / "data/Lua/Lua/Game.lua")->starts_with("UpdatedScript");
    }
    /// The program ends and is started again.
    void Restart()
    {
        world.reset();
        CoreBindLua::Shutdown();
        world = std::make_unique<Engine::World>();
        Start();
    }
};

TEST_F(GameUpdate, ComesOnceAndWhole)
{
    Start();
    EXPECT_TRUE(IsUpdated());
    EXPECT_GT(server.filesFetched, 0);
    EXPECT_FALSE(std::filesystem::exists(folder / "data/Binaries/next"));
    server.filesFetched = 0;
    Restart();
    EXPECT_TRUE(IsUpdated());
    EXPECT_EQ(server.filesFetched, 0);
    LogIn();
}

} // namespace
