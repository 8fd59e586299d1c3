/*
 * Checks the question dialog, the panels of the update and the storage of typed text. Most tests
 * ask through UIManager and call the dialog's click handlers directly; the answers write words
 * into the fixture's shared notes, and taking these notes shows which answers ran and in what
 * order. Questions can wait behind one another, so the dialog is read again after an answer to see
 * which one has come up.
 */
#include "client/base/Services.h"
#include "client/records/BattleTypes.h"
#include "client/ui/panels/CheckUpdatePanel.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "client/update/UpdatePanel.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "engine/widgets/TextInput.h"
#include "tests/support/PackedContent.h"
#include "tests/support/PanelNotes.h"
#include "tests/support/Scripts.h"
#include "tests/support/Tables.h"

namespace
{

using namespace Client;
using Engine::ToValue;
using testing::ElementsAre;

/// The panels that stand in the program's own content.
class CodePanels : public Testing::PackedContent
{
protected:
    // The default labels become "OK" and "No", which lets a test tell them from labels that a
    // caller has given.
    CodePanels()
    {
        OpenSample();
        Testing::LoadTables({});
        Testing::LoadTexts(*Engine::Json::Parse(R"({"ui_button_ok": "OK", "ui_button_cancel": "No"})"));
    }
    // Finds the dialog anew at each call instead of keeping a reference. A panel of another type
    // makes the cast throw and the test fail.
    static ConfirmCancelPanel& Dialog()
    {
        return dynamic_cast<ConfirmCancelPanel&>(*UIManager::GetUI(PanelName::ConfirmCancelPanel));
    }
    static bool IsAsking() { return Dialog().GetNode().IsActive(); }
    // Keeps the pointer and doesn't copy the text, so callers have to pass literals or other text
    // that outlives the answer.
    std::function<void()> Note(const char* text)
    {
        return [this, text] { panels.notes.push_back(text); };
    }

    Testing::PanelNotes panels;
};

TEST_F(CodePanels, AQuestionReadsWhatItIsGiven)
{
    const auto yes = ToValue(Note("yes"));
    struct Case
    {
        // By place: the question, the function for yes, the one for no, the label of yes, the
        // label of no, and whether yes stands alone.
        Engine::Value::List parameters;
        std::string shown;
        bool hasCancel;
    };
    // A value of the wrong type counts as left out: the third case asks 7 and gets an empty
    // question, and its "no function" does nothing when confirmed. That is why four confirmations
    // leave only two notes.
    const Case cases[] = {
        {{ToValue("Go?"), yes}, "Go? OK No", true},
        {{ToValue("Lost"), yes, {}, ToValue("Again"), ToValue(""), ToValue(true)}, "Lost Again No", false},
        {{ToValue(7), ToValue("no function"), ToValue(1), {}, ToValue("Stay")}, " OK Stay", true},
        {{}, " OK No", true}};
    for (const Case& each : cases)
    {
        UIManager::ShowConfirCancelPanel(each.parameters);
        const ConfirmCancelPanel& dialog = Dialog();
        EXPECT_EQ(dialog.PanelInfo->GetText() + " " + dialog.ConfirmLabel->GetText() + " " +
                      dialog.CancelLabel->GetText(),
                  each.shown);
        EXPECT_EQ(dialog.CancelBtn->IsActive(), each.hasCancel);
        // One dialog serves all the cases, so the button that moved to 0 when it stood alone has
        // to be moved back to 200 for the next.
        EXPECT_EQ(dialog.ConfirmBtn->GetLocalPosition().x, each.hasCancel ? 200 : 0);
        Dialog().OnConfirmClicked();
        EXPECT_FALSE(IsAsking());
    }
    EXPECT_THAT(panels.Take(), ElementsAre("yes", "yes"));
}

// The back key does one of three things: it runs the refusal where there is one, closes a mere
// notice, and leaves a question open whose single button has something to do, because closing it
// would lose that answer.
TEST_F(CodePanels, TheBackKeyRefusesWhatCanBeRefused)
{
    UIManager::Ask({.text = "Go?", .confirm = Note("yes"), .cancel = Note("no")});
    UIManager::ClosePanelByDevice();
    EXPECT_FALSE(IsAsking());
    EXPECT_THAT(panels.Take(), ElementsAre("no"));
    UIManager::Ask({.text = "So it is.", .hasOneButton = true});
    UIManager::ClosePanelByDevice();
    EXPECT_FALSE(IsAsking());
    UIManager::Ask({.text = "Lost", .confirm = Note("again"), .hasOneButton = true});
    UIManager::ClosePanelByDevice();
    EXPECT_TRUE(IsAsking());
    EXPECT_THAT(panels.Take(), testing::IsEmpty());
}

TEST_F(CodePanels, WhatIsMissingIsNamedAndNothingOpens)
{
    Testing::Scripts scripts;
    struct Case
    {
        const char* call;
        const char* reason;
    };
    // Places are counted from 1, as in Lua: {'', ''} fills two, so the third is named. In the last
    // call 7 stands where a list belongs, which is refused like a missing value.
    for (const Case& each :
         {Case{"UIManager.ShowUpdatePanel({'', ''})", "parameter 3, the patches' address"},
          {"UIManager.ShowVersionCheckPanel({})", "parameter 1, what is new"},
          {"UIManager.ShowVersionCheckPanel({'New', 7, ''})", "parameter 2, the addresses of pictures"}})
    {
        EXPECT_THAT(scripts.ErrorOf(each.call), testing::HasSubstr(each.reason));
        // A panel that opens a frame late would be missed without this step.
        Step();
        EXPECT_EQ(Client::Services::scenePanels->GetChildCount(), 0u) << each.call;
    }
    // A value that is left out leaves the others where they are.
    EXPECT_EQ(scripts.ErrorOf("UIManager.ShowConfirCancelPanel({'Again?', nil, nil, 'Retry', '', true})"),
              "");
    EXPECT_EQ(Dialog().ConfirmLabel->GetText(), "Retry");
    EXPECT_FALSE(Dialog().CancelBtn->IsActive());
    // A single key of a thousand million would stretch the list to that length, so the call has to
    // refuse it.
    EXPECT_THAT(scripts.ErrorOf("UIManager.ShowConfirCancelPanel({'Again?', [1000000000] = 1})"),
                testing::HasSubstr("at most"));
}

TEST_F(CodePanels, LostRequestsAskOneAfterTheOther)
{
    // One button with something to do behind it: such a question takes the place of an ordinary
    // one, but lines up behind another of its own kind.
    const auto retry = [this](const char* name)
    { UIManager::Ask({.text = name, .confirm = Note(name), .hasOneButton = true}); };
    // Neither of its answers may run: it is dropped when "first" arrives, and no note of it is
    // left at the end.
    UIManager::Ask({.text = "replaced", .confirm = Note("replaced"), .cancel = Note("replaced")});
    retry("first");
    retry("second");
    UIManager::Ask({.text = "other", .cancel = Note("other")});
    EXPECT_EQ(Dialog().PanelInfo->GetText(), "first");
    UIManager::ClearCameraUI(false); // a change of scene loses none of them
    Dialog().OnConfirmClicked();
    Dialog().OnConfirmClicked(); // a double click answers only the one that he has read
    EXPECT_EQ(Dialog().PanelInfo->GetText(), "second");
    // A question that has just moved up ignores presses for a moment. Thirty steps of 0.02 s, 0.6
    // s in all, are enough for it to listen.
    Step(30);
    Dialog().OnConfirmClicked();
    EXPECT_EQ(Dialog().PanelInfo->GetText(), "other");
    Step(30);
    Dialog().OnCancelClicked();
    EXPECT_FALSE(IsAsking());
    EXPECT_THAT(panels.Take(), ElementsAre("first", "second", "other"));
}

/// The player was pressing something else.
TEST_F(CodePanels, AQuestionThatNobodyAskedForIsReadFirst)
{
    // In the first round neither the click nor the back key counts, and the question stays. In the
    // second the click answers at once, and the back key finds no question left to refuse, so
    // "yes" is the only note.
    for (const bool comesUnasked : {true, false})
    {
        UIManager::Ask(
            {.text = "Come?", .confirm = Note("yes"), .cancel = Note("no"), .comesUnasked = comesUnasked});
        Dialog().OnConfirmClicked();
        UIManager::ClosePanelByDevice();
        EXPECT_EQ(IsAsking(), comesUnasked);
    }
    EXPECT_THAT(panels.Take(), ElementsAre("yes"));
}

/// The repair is wanted just when something else is asked.
TEST_F(CodePanels, AQuestionOnTopGivesTheOthersBack)
{
    const auto askOnTop = [this]
    { UIManager::Ask({.text = "Repair?", .confirm = Note("repair"), .isOnTop = true}); };
    UIManager::Ask({.text = "Go on?", .confirm = Note("on"), .cancel = Note("quit")});
    askOnTop();
    askOnTop(); // pressed twice
    UIManager::Ask({.text = "Lost", .confirm = Note("retry"), .hasOneButton = true});
    EXPECT_EQ(Dialog().PanelInfo->GetText(), "Repair?");
    // If the second press had lined up another "Repair?", this refusal would bring that one up
    // instead of "Go on?".
    Dialog().OnCancelClicked();
    EXPECT_EQ(Dialog().PanelInfo->GetText(), "Go on?");
    askOnTop();
    UIManager::WithdrawQuestions();
    EXPECT_FALSE(IsAsking());
    UIManager::Ask({.text = "New"});
    // Anything that had outlived the withdrawal, such as "Lost", would come up when this question
    // closes.
    Dialog().OnConfirmClicked();
    EXPECT_FALSE(IsAsking());
    EXPECT_THAT(panels.Take(), ElementsAre());
}

TEST_F(CodePanels, ABrokenAnswerStillClosesTheDialog)
{
    // The exception must not get out of the click handler, nor leave the dialog standing.
    UIManager::Ask({.text = "Go?", .confirm = [] { throw std::runtime_error("broken"); }});
    Dialog().OnConfirmClicked();
    EXPECT_FALSE(IsAsking());
    // This answer asks a question of its own. The old one has to be taken down before its answer
    // runs, or "Sure?" would be closed along with it.
    UIManager::Ask({.text = "Again?", .confirm = [] { UIManager::Ask({.text = "Sure?"}); }});
    Dialog().OnConfirmClicked();
    EXPECT_TRUE(IsAsking());
    EXPECT_EQ(Dialog().PanelInfo->GetText(), "Sure?");
}

TEST_F(CodePanels, TheSearchForNewsWaitsForItsAnswer)
{
    CheckUpdatePanel& panel = *UIManager::ShowCheckUpdatePanel();
    bool isFull = false;
    panel.onFull = [&isFull] { isFull = true; };
    // Each step of 0.02 s adds 4%, so 22 steps make 88%. There the bar waits until the version is
    // known to be good enough.
    Step(22); // 0.44 s
    EXPECT_EQ(panel.progressText->GetText(), "88.00%");
    Step(80);
    EXPECT_EQ(panel.progressText->GetText(), "88.00%"); // the next frame's would be too much
    EXPECT_FLOAT_EQ(panel.uiProgressBar->GetValue(), 0.88f);
    panel.CanCheckMinClientVersion = true;
    Step(2);
    EXPECT_EQ(panel.progressText->GetText(), "96.00%");
    // One step leads from 96% to 100%, but a sum of many small floats may end just below 1, so a
    // second step is allowed.
    for (int i = 0; i < 2 && panel.progressText->GetText() != "100%"; ++i)
    {
        Step();
    }
    EXPECT_EQ(panel.progressText->GetText(), "100%");
    // The full bar is seen for one frame before the panel reports it and hides.
    EXPECT_FALSE(isFull);
    Step();
    EXPECT_TRUE(isFull && !panel.GetNode().IsActive());
    panel.Show(AssetUnloadMode::Normal, {}); // and once more
    EXPECT_EQ(panel.progressText->GetText(), "0%");
    // Stopping at 88% again shows that Show has also taken back CanCheckMinClientVersion, which
    // was set in the first run.
    Step(80);
    EXPECT_EQ(panel.progressText->GetText(), "88.00%");
}

/// Whatever the part before it has shown.
TEST_F(CodePanels, EachPartOfAnUpdateBeginsWithACleanPanel)
{
    Testing::LoadTexts(*Engine::Json::Parse(R"({"ui_update_downloadSpeed3": "{1} bytes a second",
                                                "ui_update_downloadSpeed": "{1} MB a second"})"));
    Engine::Node& node = Engine::Node::Create("update");
    auto& update = node.Add<UpdatePanel>();
    const auto add = [&node](const char* name) -> Engine::Label&
    { return Engine::Node::Create(name, &node).Add<Engine::Label>(); };
    // The labels are added in the order in which the expected texts below list them.
    update.progressText = add("progress");
    update.descriptionText = add("description");
    update.transferSpeedText = add("speed");
    update.transferSizeText = add("size");
    update.uiProgressBar = Engine::Node::Create("bar", &node).Add<Engine::ProgressBar>();
    // Puts the whole panel into one line: the bar's value, then name and text of each label that
    // is active. Hidden labels are left out, and so is the bar's node, which has no label.
    const auto look = [&]
    {
        std::string shown = Engine::ToText(update.uiProgressBar->GetValue());
        for (const Engine::Node* part : node.GetChildren())
        {
            const auto* const label = part->Get<Engine::Label>();
            shown +=
                label != nullptr && part->IsActive() ? " " + part->GetName() + ":" + label->GetText() : "";
        }
        return shown;
    };
    std::vector<std::string> seen;
    for (int i = 0; i < 2; ++i)
    {
        // Two rounds, so that a download also begins after a wait and not only on a new panel.
        for (const auto begin : {&UpdatePanel::BeginDownload, &UpdatePanel::BeginWaiting})
        {
            (update.*begin)();
            seen.push_back(look());
            update.Describe("texts");
            update.ShowProgress(0.5f, "50%");
            update.ShowSpeed(2'000'000);
            update.ShowSize(1'000'000, 2'000'000);
            // Makes sure that the calls above have really dirtied the panel; otherwise the next
            // beginning would have nothing to clean.
            EXPECT_NE(look(), seen.back());
        }
    }
    const std::string download = "0 progress:0% description: speed:0 bytes a second size:";
    const std::string waiting = "0 description:";
    EXPECT_THAT(seen, ElementsAre(download, waiting, download, waiting));
}

TEST_F(CodePanels, AnUpdateThatStopsSaysWhatHelps)
{
    Testing::LoadTexts(*Engine::Json::Parse(
        R"({"ui_update_noRoom": "Make room.", "ui_update_needTryAgain": "Try again."})"));
    auto& update = Engine::Node::Create("update").Add<UpdatePanel>();
    for (const auto& [isDiskFull, text] : {std::pair(true, "Make room."), std::pair(false, "Try again.")})
    {
        // A full disk changes only the words. The answer is the same one in both cases.
        update.AskAgain(isDiskFull, Note("again"));
        EXPECT_EQ(Dialog().PanelInfo->GetText(), text);
        Dialog().OnConfirmClicked();
    }
    EXPECT_THAT(panels.Take(), ElementsAre("again", "again"));
}

TEST_F(CodePanels, WhatWasTypedIsReadByItsOwnerAlone)
{
    using std::filesystem::perms;
    // The first save creates the file and the second writes over it; after both, nobody but the
    // owner may read or write it.
    for (const char* const name : {"Ann", "Ben"})
    {
        Engine::TextInput::save("name", name);
        EXPECT_EQ(Engine::TextInput::load("name"), name);
        EXPECT_EQ(
            std::filesystem::status(Engine::Application::persistentFolder / "inputs.json").permissions(),
            perms::owner_read | perms::owner_write);
    }
    // What an earlier version has kept of other people's pages goes.
    const auto file = Engine::Application::persistentFolder / "inputs.json";
    ASSERT_TRUE(Engine::Files::Write(file, R"({"page_secret": "river", "name": "Ann"})"));
    EXPECT_EQ(Engine::TextInput::load("name"), "Ann");
    // Loading one name has also rewritten the file: the page's entry is gone and the other is
    // kept.
    EXPECT_EQ(Engine::Json::Parse(*Engine::Files::Read(file))->Write(), R"({"name":"Ann"})");
}

} // namespace
