/*
 * Tries the client's web requests, uploads and the version check at its start against the sample
 * server, with many of the failures brought about on purpose. Callbacks from Note write each
 * answer into notes, while trouble that the player has to decide on appears as ConfirmCancelPanel,
 * which the tests await and confirm. Changed addresses, faults and fixed replies steer what a
 * request meets. The form's text, the comparison of versions and the order of zones are checked by
 * themselves, without a game.
 */
#include "client/base/Services.h"
#include "client/base/Settings.h"
#include "client/net/LumoHttpRequest.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/StartUpRoad.h"
#include "client/net/UploadBody.h"
#include "client/net/UserAvatarFormData.h"
#include "client/script/CoreBindLua.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Convert.h"
#include "engine/core/Restore.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/input/Input.h"
#include "engine/input/KeyCode.h"
#include "engine/io/Files.h"
#include "engine/net/Http.h"
#include "engine/widgets/Label.h"
#include "tests/net/GameSession.h"

namespace
{

using namespace Client;
using Engine::Json;

class Gateway : public Testing::GameSession
{
protected:
    // Shares its list with the events noted since Start, so a test clears notes before it counts
    // the answers of a new step.
    NetWorkConnection::Callback Note()
    {
        return [this](bool ok, const Json& data)
        { notes.push_back(Engine::Concat(ok ? "ok " : "failed ", data.Write())); };
    }
    bool IsAsked()
    {
        return StepUntil([] { return IsShown("ConfirmCancelPanel"); });
    }
};

TEST_F(Gateway, AsksAgainUntilItIsAnswered)
{
    ExpectErrors({"connect to server"}); // "Couldn't" or "Could not", as libcurl has it
    Start();
    const std::string body(3000, 'x');
    LumoHttpRequest::CreateHttpRequest("api/echo", Json(body).Write(), Note(), 1);
    LumoHttpRequest::CreateHttpRequest("api/echo", "2", Note(), 2);
    ASSERT_TRUE(StepUntil([this] { return notes.size() == 2; }));
    // Both requests are under way together, so either answer may come first.
    EXPECT_THAT(notes, testing::UnorderedElementsAre("ok \"" + body + "\"", "ok 2"));

    notes.clear();
    // The working address is kept, to be put back before the questions are confirmed.
    const std::string way =
        std::exchange(NetWorkConnection::HTTP_URL, "https://127.0.0.1:1/"); // nobody there
    LumoHttpRequest::CreateHttpRequest("api/echo", "3", Note(), 1);
    LumoHttpRequest::CreateHttpRequest("api/echo", "4", Note(), 1); // its question waits behind the other
    ASSERT_TRUE(IsAsked());
    Step(5);
    // While the question is open the request hasn't failed yet, so neither callback may have run.
    EXPECT_TRUE(notes.empty());
    // Put back before Confirm, because the repeated request takes the address anew; with the old
    // one it would fail again.
    NetWorkConnection::HTTP_URL = way;
    Confirm();
    // Once for each request: when the first question is answered, the second one appears in the
    // same panel.
    Confirm();
    ASSERT_TRUE(StepUntil([this] { return notes.size() == 2; }));
    EXPECT_THAT(notes, testing::UnorderedElementsAre("ok 3", "ok 4"));

    notes.clear();
    // Here the server does answer, only with a refusal. The question is shown too, but the
    // callback hears of the failure without anybody confirming.
    LumoHttpRequest::CreateHttpRequest("api/nowhere", "5", Note(), 1);
    ASSERT_TRUE(IsAsked());
    ASSERT_TRUE(StepUntil([this] { return notes.size() == 1; }));
    EXPECT_EQ(notes[0], R"(failed "no route api/nowhere")");
}

TEST_F(Gateway, AServerWithAForeignCertificateGetsNothing)
{
    ExpectErrors({"SSL peer certificate"});
    Start();
    const Testing::TemporaryFolder folder;
    // With a folder of its own it has another certificate than the one in the client's settings,
    // though the pass phrase is the same.
    Tools::GameServer impostor(
        {.folder = folder.GetPath(), .content = folder.GetPath(), .passPhrase = "Sample_phrase_16"});
    NetWorkConnection::HTTP_URL = "https://" + impostor.GetAddress() + ":3001/";
    LumoHttpRequest::CreateHttpRequest("api/init_game", "{}", Note(), 1);
    ASSERT_TRUE(IsAsked());
    // Still 0: the connection ends while certificates are checked, before the request itself is
    // sent.
    EXPECT_EQ(impostor.versionChecks, 0);
}

/// Settings from earlier servers name a file of it.
TEST_F(Gateway, TheCertificateMayLieInAFile)
{
    const Testing::TemporaryFolder folder;
    const std::filesystem::path file = folder / "certificate.pem";
    const Json settings = server.GetClientSettings();
    ASSERT_TRUE(Engine::Files::Write(file, settings["certificates"].AsText()));
    // The temporary shares its content with settings, so this changes settings although it is
    // const.
    Json(settings).Set("certificates", file.string());
    // Replaces what the constructor had set, and has to come before Start for the client to begin
    // with it.
    Settings::Use(Json::Object({{"server", settings}}));
    Start();
    LumoHttpRequest::CreateHttpRequest("api/echo", "1", Note(), 1);
    ASSERT_TRUE(StepUntil([this] { return !notes.empty(); }));
    EXPECT_EQ(notes[0], "ok 1");
}

TEST_F(Gateway, UploadsAFile)
{
    ExpectErrors({"there is no file to upload: no/such/file"});
    Start();
    const auto file = folder / "avatar.png";
    ASSERT_TRUE(Engine::Files::Write(file, "picture"));
    UserAvatarFormData form;
    form.SetItem("zone", Engine::ToValue(3));
    form.SetItem("tag", Engine::ToValue("a"));
    // Keys that differ only in case fall together: "tag" and "Tag" become one field with the value
    // "a,b", as expected below.
    form.SetItem("Tag", Engine::ToValue("b"));
    LumoHttpRequest::HttpPostData("api/echo", "avatar", file.string(), form.data, Note(), 1);
    // A missing file fails without waiting for the server, so its note comes first although it was
    // asked for second.
    LumoHttpRequest::HttpPostData("api/echo", "avatar", "no/such/file", form.data, Note(), 1);
    ASSERT_TRUE(StepUntil([this] { return notes.size() == 2; }));
    EXPECT_EQ(notes[0], "failed null");
    // The echo comes back as JSON, so in these raw strings \r\n are four written characters and
    // not a line break.
    EXPECT_THAT(notes[1], testing::HasSubstr(R"(\r\n\r\npicture\r\n------)"));
    EXPECT_THAT(notes[1], testing::HasSubstr(R"(name=\"tag\"\r\n\r\na,b\r\n------)"));
}

TEST(UploadBody, IsAFormWhateverTheNamesAre)
{
    EXPECT_EQ(UploadBody::Make("B", "k", "/p", "data", {{"a", "1"}, {"b", "2"}}),
              "--B\r\nContent-Disposition: form-data; name=\"k\"; filename=\"/p\"\r\n"
              "Content-Type: application/octet-stream\r\n\r\ndata"
              "\r\n--B\r\nContent-Disposition: form-data; name=\"a\"\r\n\r\n1\r\n"
              "\r\n--B\r\nContent-Disposition: form-data; name=\"b\"\r\n\r\n2\r\n--B--\r\n");
    // A quote or a line break within a name would end the header's value early, so they are
    // written as %22, %0D and %0A. Without further fields the closing boundary follows the file's
    // content directly.
    EXPECT_EQ(UploadBody::Make("B", "k\"\r\nX: y", "p", "data", {}),
              "--B\r\nContent-Disposition: form-data; name=\"k%22%0D%0AX: y\"; filename=\"p\"\r\n"
              "Content-Type: application/octet-stream\r\n\r\ndata\r\n--B--\r\n");
}

TEST(ClientVersion, IsComparedAsNumbers)
{
    // As text, "1.10.0" would come before "1.2.0"; as numbers, 10 is more than 2. A missing part
    // counts as 0, so "1.2" meets "1.2.0" but not "1.2.1". A part that is no number, as in
    // "1.x.0", demands nothing more than 0 would.
    const struct
    {
        const char* own;
        const char* least;
        bool isNewEnough;
    } cases[] = {{"1.10.0", "1.2.0", true}, {"1.2.9", "1.3.0", false}, {"1.2", "1.2.0", true},
                 {"1.2", "1.2.1", false},   {"2", "1.9.9", true},      {"1.0.0", "1.x.0", true}};
    VersionAnswer answer;
    for (const auto& entry : cases)
    {
        const Engine::Restore version(Engine::Application::version, entry.own);
        answer.leastClient = entry.least;
        EXPECT_EQ(answer.IsNewEnough(), entry.isNewEnough) << entry.own << " " << entry.least;
    }
}

TEST(Zones, TheNewestAreRecommendedAndAllStandByRegion)
{
    const Json list =
        *Json::Parse(R"([{"_id": 1, "region": 1}, {"_id": 2, "region": 2}, null, {"_id": 3, "region": 1}])");
    // The count is taken from the end of the list, and the null uses up a place: 3 covers zone 2,
    // the null and zone 3, which leaves two. Zero and less recommend none, and 9 takes what there
    // is.
    const std::pair<int, std::vector<int>> cases[] = {{-1, {}},    {0, {}},        {1, {3}},
                                                      {3, {2, 3}}, {4, {1, 2, 3}}, {9, {1, 2, 3}}};
    for (const auto& [count, ids] : cases)
    {
        VersionAnswer answer;
        answer.recommendedCount = count;
        answer.ArrangeZones(list);
        answer.ArrangeZones(list); // a player who logs in again sees each once
        std::vector<int> recommended;
        for (const auto& [id, zone] : answer.recommendedZones)
        {
            recommended.push_back(id);
        }
        EXPECT_EQ(recommended, ids) << count;
        // The regions 1 and 2 remain. Region 1 holds the zones 1 and 3, so its second entry is
        // zone 3, the last of the list and thus recommended at any count above 0.
        ASSERT_EQ(answer.zones.size(), 2u);
        ASSERT_EQ(answer.zones[1].size(), 2u);
        EXPECT_EQ(answer.zones[1][1]["_id"], Json(3));
        EXPECT_EQ(answer.zones[1][1]["isRecommend"], Json(count > 0 ? 1 : 0));
    }
}

TEST_F(Gateway, TheVersionCheckDecidesWhoGoesOn)
{
    ExpectErrors({"the version check leads nowhere"});
    server.SetFaults({.redirect = server.GetAddress()}); // round in a circle
    // The sample is opened without Start, as the road that is tested here ends before the log-in
    // panel.
    OpenSample();
    Engine::Scenes::Load("Startup");
    ASSERT_TRUE(IsAsked());
    // The first check and five more that follow a redirection. Then the client gives up the circle
    // and asks.
    EXPECT_EQ(server.versionChecks, 6);
    Confirm(); // as far as the first time
    // The old question could still be on the screen right after Confirm, so a seventh check is
    // awaited as well. The second circle is as long as the first, which makes 6 + 6 = 12.
    ASSERT_TRUE(StepUntil([this] { return server.versionChecks >= 7 && IsShown("ConfirmCancelPanel"); }));
    EXPECT_EQ(server.versionChecks, 12);
    // Only a bare host may be named. Here the path and the question mark would swallow what the
    // client puts behind the host, so one check is made, the 13th, and the question comes back.
    server.SetFaults({.redirect = "evil.example/path?"});
    Confirm();
    ASSERT_TRUE(StepUntil([this] { return server.versionChecks == 13 && IsShown("ConfirmCancelPanel"); }));
    server.SetFaults({});
    // Demands a newer client than this one. The start then ends at VersionCheckPanel: the scripts
    // don't begin, and the program quits only after the key is pressed.
    server.SetClientVersion("9.0.0");
    Confirm();
    const auto isTold = [] { return Engine::Node::Find("VersionCheckPanel") != nullptr; };
    ASSERT_TRUE(StepUntil(isTold));
    EXPECT_FALSE(CoreBindLua::GetInstance().IsLuaStartupSuccess);
    EXPECT_FALSE(Engine::World::IsQuitting());
    Step(2); // it can be seen
    Engine::Input::PressKey(Engine::KeyCode::Return);
    // The frame has to pass while the key is down, or nothing would notice that it was pressed.
    Step();
    Engine::Input::ReleaseKey(Engine::KeyCode::Return);
    EXPECT_TRUE(Engine::World::IsQuitting());

    // A plain host is accepted, and the addresses of the gateway and of the avatars both change
    // with it.
    EXPECT_TRUE(Services::netWorkConnection->GetRoad().RedirectGateWayURL("river-2.example"));
    EXPECT_THAT(NetWorkConnection::GATE_WAY_URL, testing::HasSubstr("river-2.example"));
    EXPECT_THAT(NetWorkConnection::AVATAR_URL, testing::HasSubstr("river-2.example"));
}

TEST_F(Gateway, ARefusedVersionCheckIsNotTheLastWord)
{
    server.SetReply("api/init_game", Json::Object({{"code", 500}, {"data", ""}}));
    OpenSample();
    Engine::Scenes::Load("Startup");
    ASSERT_TRUE(IsAsked());
    Step(5); // the panel of the check is closed by then
    // Takes the fixed reply away, so that the check that Confirm starts again gets the server's
    // own answer.
    server.SetReply("api/init_game", nullptr);
    Confirm();
    EXPECT_TRUE(StepUntil([] { return CoreBindLua::GetInstance().IsLuaStartupSuccess; }));
}

TEST_F(Gateway, AFinalRefusalIsTold)
{
    // Unlike the 500 above, this code ends the matter: the server's text is shown with the code
    // behind it, and confirming quits the program instead of asking again.
    server.SetReply("api/init_game", Json::Object({{"code", 1012}, {"data", "Not from here."}}));
    OpenSample();
    Engine::Scenes::Load("Startup");
    ASSERT_TRUE(IsAsked());
    const Engine::Node& panel = *UIManager::state.InstantiatedPanelDic.at("ConfirmCancelPanel");
    EXPECT_EQ(panel.Get<ConfirmCancelPanel>()->PanelInfo->GetText(), "Not from here. (1012)");
    UIManager::ClosePanelByDevice();
    EXPECT_TRUE(IsShown("ConfirmCancelPanel")); // nothing lies behind it
    EXPECT_FALSE(Engine::World::IsQuitting());
    Confirm();
    EXPECT_TRUE(Engine::World::IsQuitting());
}

TEST_F(Gateway, MissingTextsAreFetched)
{
    const std::string text =
        Engine::Files::Read(Testing::SampleContent().folder / "Configs/en_us.bbb").value();
    // Laid into the server's folder, from where it is handed out, before the client loses its own
    // copy.
    ASSERT_TRUE(Engine::Files::Write(serverFolder / "files/get_locale/en_us.bbb", text));
    Start();
    const auto file = folder / "data/Locales/en_us.bbb";
    Engine::Files::Delete(file);
    // The client's record has to say as well that the texts aren't loaded, under the version that
    // is running now.
    ASSERT_TRUE(Engine::Files::Write(
        folder / "data/TemporaryData/TemporaryData.json",
        Json::Object({{"clientVersion", Engine::Application::version}, {"isLanguageDownLoaded", false}})
            .Write()));
    connection->GetRoad().SwitchNetWork();
    // Start brought the first check, so a count of 2 shows that SwitchNetWork has led to another.
    ASSERT_TRUE(StepUntil([this] { return server.versionChecks == 2; }));
    EXPECT_EQ(Engine::Files::Read(file), text);
}

} // namespace
