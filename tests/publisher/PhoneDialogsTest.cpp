#include "client/publisher/standin/PluginStandIn.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/widgets/Label.h"
#include "tests/support/StartedGame.h"

namespace PhoneDialogsTest
{

using Engine::Value;
using GameOrvani::PluginStandIn;

/// Whom the phone answers.
struct Ear : Engine::Component
{
    // In order of arrival; the test walks through it with a running index.
    std::vector<std::string> heard;
    void Hear(const std::string& answer) { heard.push_back(answer); }
};

class PhoneDialogs : public Testing::StartedGame
{
protected:
    static Value::List Texts(const std::vector<std::string>& texts)
    {
        Value::List values;
        std::ranges::transform(texts, std::back_inserter(values), &Value::OfText);
        return values;
    }
    /// All that can be read at the moment and couldn't before.
    std::vector<std::string> ReadNews()
    {
        std::vector<std::string> news;
        std::set<const Engine::Label*> now;
        for (const auto* label : Engine::Node::FindComponents<Engine::Label>())
        {
            // The insertion stands first so that each label found gets into now, also a known or
            // empty one. A label that is empty now is therefore no news when it gets its text
            // later.
            if (now.insert(label).second && !known.contains(label) && !label->GetText().empty())
            {
                news.push_back(label->GetText());
            }
        }
        // Replaced, not merged: a label that has gone is forgotten, and if the next dialog shows
        // one at the same address it counts as new.
        known = now;
        return news;
    }

    std::set<const Engine::Label*> known;
};

/// Where there is no phone he reads its questions over the game, one after the other.
TEST_F(PhoneDialogs, ThePlayerIsAskedAndHisAnswerReachesWhoeverWantsIt)
{
    PluginStandIn::Forget();
    Start();
    const Ear& ear = Engine::Node::Create("ear").Add<Ear>();
    PluginStandIn::PlayProxy("initPermissionObject", Texts({"ear"}));
    PluginStandIn::PlayProxy("initBannerAndMenuObject", Texts({"ear"}));
    // Hands over the banner's content; it is shown later, by startBanner.
    PluginStandIn::PlayProxy("initBanner", Texts({R"({"message": {"text": "News", "button": "Read"}})"}));
    PluginStandIn::PlayMessage("Init", Texts({"ear"}));
    PluginStandIn::PlayChooser("Init", Texts({"ear"}));
    const struct
    {
        Value (*play)(const std::string&, const Value::List&);
        const char* method;
        std::vector<std::string> arguments;
        std::vector<std::string> words;
        std::vector<const char*> answers; // what is pressed, and what is heard of it, in turn
    } cases[]{
        {&PluginStandIn::PlayProxy,
         "askPermission",
         {"android.permission.CAMERA"},
         {"Allow the game to take pictures?", "Allow", "Deny"},
         {"Deny", "2", "Allow", "1"}},
        {&PluginStandIn::PlayProxy, "startBanner", {}, {"News", "Read"}, {"Read", "seen"}},
        {&PluginStandIn::PlayMessage,
         "ShowAlertDialog",
         {"Title", "Text", "Yes", "No"},
         {"Title\nText", "Yes", "No"},
         {"Yes", "true", "No", "false"}},
        {&PluginStandIn::PlayMessage, "ShowAlert", {"Text", "Well"}, {"Text", "Well"}, {"Well", "true"}},
        {&PluginStandIn::PlayChooser,
         "createChooser",
         {"", "A picture"},
         {"Share this?\nA picture", "Share", "Cancel"},
         {"Cancel", "2", "Share", "0"}},
    };
    // Lets the game settle and takes its own labels, which would otherwise count as words of the
    // first dialog.
    Step(5);
    ReadNews();
    size_t count = 0;
    for (const auto& [play, method, arguments, words, answers] : cases)
    {
        // Two entries make one round: "Deny" is pressed and "2" expected, then the dialog is
        // opened afresh, "Allow" pressed and "1" expected.
        for (size_t i = 0; i < answers.size(); i += 2)
        {
            play(method, Texts(arguments));
            Step(2);
            EXPECT_THAT(ReadNews(), testing::UnorderedElementsAreArray(words)) << method;
            // TapWord's own assertions would merely end TapWord; the wrapper ends this test as
            // well.
            ASSERT_NO_FATAL_FAILURE(TapWord(answers[i]));
            ASSERT_TRUE(StepUntil([&] { return ear.heard.size() > count; })) << method;
            EXPECT_EQ(ear.heard[count++], answers[i + 1]) << method << ", " << answers[i];
            Step(2);
            ReadNews();
        }
    }
    // No answer may have come twice, or after its round was over.
    EXPECT_EQ(ear.heard.size(), count);
}

} // namespace PhoneDialogsTest

DESCRIBE(PhoneDialogsTest::Ear, Engine::Component)
{
    // A name missing here would leave its answer unheard, and the wait in the test would fail.
    Method("AskPermissionFromNative", &Self::Hear);
    Method("OnBannerResult", &Self::Hear);
    Method("OnAlertMessageResult", &Self::Hear);
    Method("OnShareResult", &Self::Hear);
}
