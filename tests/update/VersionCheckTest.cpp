#include "client/ui/panels/UIManager.h"
#include "client/update/VersionCheckPanel.h"
#include "engine/io/Files.h"
#include "engine/widgets/EventListener.h"
#include "tests/support/Folders.h"
#include "tests/support/PackedContent.h"
#include "tests/support/PanelNotes.h"
#include "tests/support/Tables.h"
#include "tools/server/HttpServer.h"

namespace
{

using Engine::Node;

class VersionCheck : public Testing::PackedContent
{
protected:
    VersionCheck()
    {
        OpenSample();
        Testing::LoadTables({});
        Testing::LoadTexts(Engine::Json::Object());
    }
    void Show(const std::string& pictures, const std::string& address)
    {
        Client::UIManager::ShowVersionCheckPanel(
            {Engine::ToValue("New heroes"), Engine::ToValue(pictures), Engine::ToValue(address)});
        Step(2);
    }
    static void Click(const std::string& name)
    {
        Engine::EventListener::Get(*Node::Find("VersionCheckPanel/" + name)).OnClick();
    }
    static bool IsOn(const std::string& name) { return Node::Find("VersionCheckPanel/" + name) != nullptr; }

    Testing::PanelNotes panels;
};

TEST_F(VersionCheck, LeafsThroughItsPictures)
{
    const std::string picture =
        Engine::Files::Read(Testing::SourceFolder() / "content/pictures/ui/Logo.png").value();
    Tools::HttpServer server(
        [&](const Tools::HttpServer::Request& request) {
            return Tools::HttpServer::Reply{.status = request.path == "/c.png" ? 404 : 200, .body = picture};
        });
    Show(server.GetUrl("/a.png") + "|" + server.GetUrl("/b.png") + "|" + server.GetUrl("/c.png"),
         "file:///bin/sh");
    EXPECT_EQ(Node::Find("VersionCheckPanel/Dots")->GetChildCount(), 4u);
    EXPECT_TRUE(IsOn("Page") && IsOn("Right") && !IsOn("Left") && !IsOn("Picture"));
    Click("Right");
    EXPECT_TRUE(IsOn("Picture") && IsOn("Left") && !IsOn("Page") && IsOn("Dots/1/Sprite") &&
                !IsOn("Dots/0/Sprite"));
    Click("Right");
    Click("Right");
    EXPECT_TRUE(IsOn("Loading") && !IsOn("Right") && !IsOn("Picture")); // it cannot be had
    Click("Update");
    EXPECT_TRUE(HasLogged("no address that the game opens"));
}

TEST_F(VersionCheck, WithoutPicturesThereIsOnePage)
{
    Show("", "https://example.com/new");
    EXPECT_TRUE(IsOn("Page") && !IsOn("Right") && !IsOn("Left"));
    Click("Update");
    EXPECT_TRUE(HasLogged("opens https://example.com/new"));
}

} // namespace
