/*
 * Tests the panel that announces a new version and the texts for running downloads. Show opens the
 * panel with a text, picture addresses joined by a bar and an address for the new version. The
 * tests then click its parts by name and look at which of them can be found. A local server
 * delivers the pictures and counts the requests, and opened addresses are read from the log.
 */
#include "client/base/DiskManager.h"
#include "client/ui/panels/UIManager.h"
#include "client/update/TransferTexts.h"
#include "client/update/VersionCheckPanel.h"
#include "engine/io/Files.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Picture.h"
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
    // The panel takes its texts and parts from content, so the sample package, the tables and an
    // empty set of texts are loaded before any test shows it.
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
        // The panel gets two frames to build itself before its parts are looked for.
        Step(2);
    }
    static void Click(const std::string& name)
    {
        // The part must be there, as the result of Find is used without a check.
        Engine::EventListener::Get(*Node::Find("VersionCheckPanel/" + name)).OnClick();
    }
    static bool IsOn(const std::string& name) { return Node::Find("VersionCheckPanel/" + name) != nullptr; }

    Testing::PanelNotes panels;
};

TEST(Transfers, AreToldInTheUnitThatFits)
{
    Testing::LoadTexts(*Engine::Json::Parse(
        R"({"ui_update_downloadSize1": "{1} of {2} MB", "ui_update_downloadSize2": "{1} of {2} KB",
            "ui_update_downloadSpeed": "{1} MB/s", "ui_update_downloadSpeed2": "{1} KB/s",
            "ui_update_downloadSpeed3": "{1} B/s"})"));
    constexpr float kilo = 1024;
    // The total alone chooses the unit, for both numbers. A total of exactly 1024 KB is still told
    // in KB, while 512 KB of 3 MB reads 0.50 of 3.00.
    const struct
    {
        float done, all;
        const char* text;
    } sizes[] = {{0, 0, "0.00 of 0.00 KB"},
                 {512 * kilo, kilo * kilo, "512.00 of 1024.00 KB"},
                 {512 * kilo, 3 * kilo * kilo, "0.50 of 3.00 MB"},
                 {3 * kilo * kilo, 3 * kilo * kilo, "3.00 of 3.00 MB"}};
    for (const auto& [done, all, text] : sizes)
    {
        EXPECT_EQ(Client::TransferTexts::GetTransferProgressString(done, all), text);
    }
    // The unit changes above 1000, not at 1024: 1001 bytes are 1001/1024 = 0.98 KB. The next
    // border lies above 1024 KB, and 2560 KB make 2.50 MB.
    const std::pair<int64_t, const char*> speeds[] = {{0, "0 B/s"},
                                                      {1000, "1000 B/s"},
                                                      {1001, "0.98 KB/s"},
                                                      {1024 * 1024, "1024.00 KB/s"},
                                                      {2560 * 1024, "2.50 MB/s"}};
    for (const auto& [bytes, text] : speeds)
    {
        EXPECT_EQ(Client::TransferTexts::GetTransferSpeedString(bytes), text);
    }
    // Shares are rounded to whole percents with at least two digits: 0.054 is 5.4 and becomes 05,
    // 0.095 becomes 10.
    const std::pair<float, const char*> shares[] = {
        {0, "00%"}, {0.054f, "05%"}, {0.095f, "10%"}, {0.5f, "50%"}, {1, "100%"}};
    for (const auto& [share, text] : shares)
    {
        EXPECT_EQ(Client::TransferTexts::GetPercentage(share), text);
    }
}

TEST_F(VersionCheck, LeafsThroughItsPictures)
{
    const std::string picture =
        Engine::Files::Read(Testing::SourceFolder() / "content/pictures/ui/Logo.png").value();
    Tools::HttpServer server(
        [&](const Tools::HttpServer::Request& request) {
            // The third picture is never delivered, so its page has to stay at the loading sign.
            return Tools::HttpServer::Reply{.status = request.path == "/c.png" ? 404 : 200, .body = picture};
        });
    // A file address is none that the game opens, so the panel must do without its update button
    // and write that to the log.
    Show(server.GetUrl("/a.png") + "|" + server.GetUrl("/b.png") + "|" + server.GetUrl("/c.png"),
         "file:///bin/sh");
    // One dot for the page with the text and one for each of the three pictures.
    EXPECT_EQ(Node::Find("VersionCheckPanel/Dots")->GetChildCount(), 4u);
    EXPECT_TRUE(IsOn("Page") && IsOn("Right") && !IsOn("Left") && !IsOn("Picture"));
    // The clicks walk through the pages 0 to 3: once to 1, twice more to 3, which is the last and
    // has no way right. Then one step back to 2 and two more to 0.
    Click("Right");
    EXPECT_TRUE(IsOn("Picture") && IsOn("Left") && !IsOn("Page") && IsOn("Dots/1/Sprite") &&
                !IsOn("Dots/0/Sprite"));
    Click("Right");
    Click("Right");
    EXPECT_TRUE(IsOn("Loading") && !IsOn("Right") && !IsOn("Picture")); // it cannot be had
    EXPECT_FALSE(IsOn("Update"));
    EXPECT_TRUE(HasLogged("no address that the game opens"));
    Click("Left");
    EXPECT_TRUE(IsOn("Picture") && IsOn("Left") && IsOn("Right") && IsOn("Dots/2/Sprite"));
    Click("Left");
    Click("Left");
    EXPECT_TRUE(IsOn("Page") && !IsOn("Left") && IsOn("Dots/0/Sprite"));
}

TEST_F(VersionCheck, EachVersionShowsItsOwnPictures)
{
    const auto read = [](const char* name)
    { return Engine::Files::Read(Testing::SourceFolder() / "content/pictures/ui" / name).value(); };
    const std::string first = read("Logo.png"), second = read("Numbers.png");
    // Both versions call their picture 1.png and differ only in the folder, so pictures kept by
    // file name alone would be mixed up.
    Tools::HttpServer server(
        [&](const Tools::HttpServer::Request& request)
        { return Tools::HttpServer::Reply{.body = request.path.starts_with("/1/") ? first : second}; });
    // Shows the panel, turns to its picture and gives back the width of the texture, by which the
    // two pictures are told apart. The panel is destroyed and a frame stepped, so the next call
    // finds a new one and not the old.
    const auto measure = [&](const std::string& path)
    {
        Show(server.GetUrl(path), "");
        Click("Right");
        const int width =
            Node::Find("VersionCheckPanel/Picture")->Get<Engine::Picture>()->GetTexture()->GetWidth();
        Node::Find("VersionCheckPanel")->Destroy();
        Step();
        return width;
    };
    const int width = measure("/1/1.png");
    EXPECT_EQ(measure("/1/1.png"), width);
    // The second showing of the same address is served from what was kept.
    EXPECT_EQ(server.CountRequests(), 1);
    EXPECT_NE(measure("/2/1.png"), width);
    // Showing the second version has removed the folder of the first, so kept pictures do not pile
    // up.
    EXPECT_EQ(Engine::Files::FoldersIn(Client::DiskManager::GetTempImagePath() / "Versions").size(), 1u);
}

TEST_F(VersionCheck, WithoutAWayToTheNewVersionOneCanOnlyLeave)
{
    Show("", "");
    EXPECT_TRUE(IsOn("Exit") && !IsOn("Update"));
    // Alone the exit button stands in the middle. Beside the update button it moves to the left,
    // as the last check here shows.
    EXPECT_EQ(Node::Find("VersionCheckPanel/Exit")->GetLocalPosition().x, 0);
    Node::Find("VersionCheckPanel")->Destroy();
    Step();
    Show("", "https://example.com/new");
    EXPECT_TRUE(IsOn("Exit") && IsOn("Update"));
    EXPECT_LT(Node::Find("VersionCheckPanel/Exit")->GetLocalPosition().x, 0);
}

TEST_F(VersionCheck, WithoutPicturesThereIsOnePage)
{
    Show("", "https://example.com/new");
    EXPECT_TRUE(IsOn("Page") && !IsOn("Right") && !IsOn("Left"));
    const auto labels = Node::Find("VersionCheckPanel/Page")->GetAllInChildren<Engine::Label>();
    EXPECT_TRUE(std::ranges::any_of(labels, [](const auto* one) { return one->GetText() == "New heroes"; }));
    Click("Update");
    EXPECT_TRUE(HasLogged("opens https://example.com/new"));

    // Whoever pays for what he loads is asked first.
    Node* const question = Node::Find("VersionCheckPanel")->FindChild("MobileData");
    // The question is put up by hand for each answer, and either answer has to close it. Only OK
    // opens the address.
    for (const auto& [answer, isOpened] : {std::pair("Cancel", false), {"OK", true}})
    {
        question->SetActive(true);
        // The address was already logged by the click above and would make Cancel look as if it
        // had opened it.
        log.clear();
        Click(Engine::Concat("MobileData/", answer));
        EXPECT_FALSE(question->IsActive()) << answer;
        EXPECT_EQ(HasLogged("opens https://example.com/new"), isOpened) << answer;
    }
}

} // namespace
