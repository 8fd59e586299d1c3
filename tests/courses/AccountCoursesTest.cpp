#include "client/base/Services.h"
#include "client/base/Settings.h"
#include "client/net/NetWorkConnection.h"
#include "client/playerdata/BattleAttributeManager.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/playerdata/Player.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/TextInput.h"
#include "tests/courses/Course.h"
#include "tests/courses/PlayerState.h"
#include "tests/courses/ScreenWatch.h"
#include "tests/courses/SoundWatch.h"
#include "tests/net/GameSession.h"

#include <regex>

namespace
{

using namespace Client;
using Engine::Concat;
using Engine::Json;
using Testing::Course;

/// What replies of the server and steps of growing change for the player: his data, his heroes' values, what
/// he holds, and what the scripts are told.
class CoursesOfAccounts : public Testing::GameSession
{
protected:
    using State = Testing::PlayerState;

    CoursesOfAccounts() : GameSession({}, Course::Content) {}

    void Settle() override
    {
        GameSession::Settle();
        sounds.Keep();
    }

    static void AddHero(const std::string& name, Hero& hero, State& state)
    {
        const auto add = [&](const char* what, double value)
        {
            if (value != 0)
            {
                state[name + what] = Course::Round(value, 3);
            }
        };
        add("level", hero.Level);
        add("experience", hero.XP);
        add("quality", hero.Quality);
        add("power", hero.GetBattlePoint());
        add("own power", hero.GetBaseBattlePoint());
#define HERO_VALUE(ATTRIBUTE, NAME, BASE, BONUS_FIRST) add(#NAME, hero.GetPanel##NAME());
#include "client/heroes/HeroValues.inc"
#undef HERO_VALUE
        for (const auto& [id, skill] : hero.Skills)
        {
            add(("skill " + Engine::ToText(id)).c_str(), skill->Level);
        }
    }
    /// What he gains for all of his heroes.
    static void AddBonuses(State& state)
    {
        const auto& bonuses = Client::BattleAttributeManager::GetInstance();
        std::vector<std::pair<std::string, AttributeArray>> sources{
            {"star souls", bonuses.StarSoulAttributes},  {"sets of souls", bonuses.SoulGroupAttributes},
            {"artifacts", bonuses.ArtifactAttributes},   {"supporters", bonuses.HeroSupportAttributes},
            {"academy", bonuses.MagicAcademyAttributes}, {"all", bonuses.PanelTeamAttributes}};
        for (const auto& [profession, attributes] : bonuses.HandBookAttributes)
        {
            sources.emplace_back(Concat("handbook ", profession), attributes);
        }
        for (const auto& [name, attributes] : sources)
        {
            for (size_t i = 0; i < attributes.size(); ++i)
            {
                if (attributes[i] != 0)
                {
                    state[Concat("bonus, ", name, ", ", uint64_t(i))] = Course::Round(attributes[i], 3);
                }
            }
        }
    }
    State Read()
    {
        State state;
        for (const char* const part :
             {"player_info", "user_task", "user_formation", "user_artifact", "user_mission", "user_activity",
              "user_stone", "user_suit", "user_camp", "user_alliance", "user_recipe", "user_sns", "user_mail",
              "arena_report", "extra_data", "trials", "chat", "team"})
        {
            if (const Json value = GameSession::Read(part); !value.IsNull())
            {
                Testing::Flatten(part, value, state);
            }
        }
        state.erase("player_info/energyCTS"); // by the server's clock
        const auto& data = DataCenterManager::GetInstance();
        state["arena reports"] = Engine::ToText(data.ArenaReportCount);
        state["dark area is coming"] = Engine::ToText(data.IsDarkAreaComing);
        state["latest stone"] = Engine::ToText(data.LastHolyStoneId);
        state["level is up"] = data.IsPlayerLevelUp ? "yes" : "no";
        Testing::Flatten("functions", Engine::ToValue(data.FunctionList).AsJson(), state);
        for (const auto& [type, names] : data.UserActivity)
        {
            state[Concat("activities of type ", type)] = Engine::ToValue(names).AsJson().Write();
        }
        const auto& registry = InstanceDataManager::GetInstance();
        state["heroes"] = Engine::ToValue(Services::player->AllHeros).AsJson().Write();
        state["new heroes"] = Engine::ToValue(registry.TempNewHeros).AsJson().Write();
        for (const auto& [id, hero] : registry.AllHeros)
        {
            AddHero(Concat("hero ", id, " "), *hero, state);
        }
        for (const auto& [id, item] : registry.Inventory)
        {
            state[Concat("item ", id)] = Engine::ToText(registry.GetInventoryCount(id));
        }
        AddBonuses(state);
        return state;
    }
    /// What stands on a screen, by its place there.
    static void AddFaces(const std::string& place, const Engine::Node& node, State& state)
    {
        for (const Engine::Node* const child : node.GetChildren())
        {
            if (child->IsActive())
            {
                const std::string path = Concat(place, place.empty() ? "" : "/", child->GetName());
                const std::string face = Testing::GetFace(*child);
                if (!face.empty() && face != "unseen")
                {
                    state[path] = Engine::Replace(face, "\n", " / ");
                }
                AddFaces(path, *child, state);
            }
        }
    }
    void Do(const std::string& stage, const std::function<void()>& act)
    {
        if (HasFatalFailure())
        {
            return; // each further one would wait in vain
        }
        const State before = Read();
        notes.clear();
        act();
        Step(5);
        Testing::TellChanges(course, stage, before, Read());
        for (const std::string& note : notes)
        {
            if (!note.starts_with("event 99")) // coming home takes the time that it takes
            {
                course.Tell(stage, "scripts", note.substr(0, 150), "");
            }
        }
    }
    /// What still changes when it is done again: for most, nothing.
    void DoTwice(const std::string& stage, const std::function<void()>& act)
    {
        Do(stage, act);
        Do(stage + ", again", act);
    }
    void Reply(const std::string& stage, const std::string& members)
    {
        Json reply = Json::Parse(members).value();
        reply.Set("code", 200);
        server.SetReply("order", reply);
        DoTwice(stage,
                [&]
                {
                    bool isAnswered = false;
                    connection->Request("order", {}, [&](bool, const Json&) { isAnswered = true; });
                    ASSERT_TRUE(StepUntil([&] { return isAnswered; }));
                });
    }

    /// What they say is told as a whole.
    static constexpr std::array answers{"TextTipsPanel", "ItemGetWayPanel", "ConfirmCancelPanel"};
    struct Press
    {
        const char* name;
        const char* panel;
        const char* parameters;
        std::vector<const char*> buttons;
        int frames = 20;       // until he has seen all of it
        const char* echo = ""; // comes from the server, whenever that is
    };
    /// The village's own panel is there whenever no other one is, and the list of trials lies over the map.
    Engine::Node& Open(const std::string& panel, const std::string& parameters)
    {
        const bool isHome = panel == "MainScenePanel";
        if (panel == "LevelMap")
        {
            const Engine::Node& map = Open("LevelMapPanel", parameters);
            Engine::EventListener::Get(*map.FindChild("Header/List")).OnClick();
        }
        else if (!isHome)
        {
            Run(Concat("UIManager.ShowUIPanel('", panel, "', true, {", parameters, "})"));
        }
        EXPECT_TRUE(StepUntil([&] { return isHome ? Engine::Node::Find(panel) != nullptr : IsShown(panel); }))
            << panel;
        return isHome ? *Engine::Node::Find(panel) : *UIManager::state.InstantiatedPanelDic.at(panel);
    }
    /// By their names; what is written first on each tells which of its kind it is.
    static std::map<std::string, std::string> FindOpenPanels()
    {
        std::map<std::string, std::string> open;
        for (const auto& [name, panel] : UIManager::state.InstantiatedPanelDic)
        {
            if (IsShown(name))
            {
                const std::string words = Testing::GetWords(*panel);
                open[name] = words.substr(0, words.find("\", \"") + 1);
            }
        }
        return open;
    }
    /// Without those of heroes who pass the time in the village.
    std::string TakeSounds()
    {
        static const std::regex quiet("(, |^)[A-Za-z]+ at 0\\.[0-3][0-9]*");
        const std::string heard = std::regex_replace(sounds.Take(), quiet, "");
        return heard.starts_with(", ") ? heard.substr(2) : heard;
    }
    /// What buttons do to the account, and what the player is told of it.
    void TellOf(const std::vector<Press>& presses)
    {
        for (const auto& [name, panel, parameters, buttons, frames, echo] : presses)
        {
            const Engine::Ref<const Engine::Node> screen(Open(panel, parameters));
            Step(30); // a tap at once may be the second half of a double one
            State before;
            AddFaces("", *screen, before);
            const auto press = [&]
            {
                for (const char* const button : buttons)
                {
                    Engine::EventListener::Get(*screen->FindChild(button)).OnClick();
                }
                EXPECT_TRUE(*echo == 0 || StepUntilNoted(echo)) << name;
                Step(frames);
                notes.clear(); // they are those of the replies
            };
            TakeRoutes();
            sounds.Take();
            const auto open = FindOpenPanels();
            Do(name, press);
            if (screen && screen->IsActive())
            {
                State now;
                AddFaces("", *screen, now);
                Testing::TellChanges(course, name, before, now);
            }
            const auto left = FindOpenPanels();
            for (const auto& [one, title] : open)
            {
                if (!left.contains(one))
                {
                    course.Tell(name, "closes:", one, "");
                }
            }
            for (const auto& [one, title] : left)
            {
                if (!open.contains(one) && std::ranges::find(answers, one) == answers.end())
                {
                    course.Tell(name, "opens:", Concat(one, " ", title), "");
                }
            }
            for (const std::string& route : TakeRoutes())
            {
                course.Tell(name, "asked for:", route, "");
            }
            if (const std::string heard = TakeSounds(); !heard.empty())
            {
                course.Tell(name, "heard:", heard, "");
            }
            for (const char* const answer : answers)
            {
                const std::string words =
                    IsShown(answer) ? Testing::GetWords(*UIManager::state.InstantiatedPanelDic[answer]) : "";
                if (!words.empty())
                {
                    course.Tell(name, "answer:", words, "");
                    UIManager::ClosePanelByDevice();
                }
            }
        }
    }
    /// All that hear a tap, by their places; of those in a row the first two.
    static void FindButtons(const Engine::Node& node, const std::string& place,
                            std::vector<std::string>& buttons)
    {
        for (const Engine::Node* const child : node.GetChildren())
        {
            const int number = Engine::ParseInt(child->GetName()).value_or(0);
            if (child->IsActive() && number <= 2)
            {
                const std::string path = Concat(place, place.empty() ? "" : "/", child->GetName());
                const auto* const listener = child->Get<Engine::EventListener>();
                if (listener != nullptr && !listener->onClick.IsEmpty())
                {
                    buttons.push_back(path);
                }
                FindButtons(*child, path, buttons);
            }
        }
    }
    /// Each button of a screen, each time from the village; those that lead into a fight or out of the game
    /// have tests of their own.
    void PressAll(const std::string& screen, const char* panel, const char* parameters = "")
    {
        const Engine::Node& node = Open(panel, parameters);
        Step(20);
        std::vector<std::string> buttons;
        FindButtons(node, "", buttons);
        for (const std::string& button : buttons)
        {
            if (!button.ends_with("Fight") && !button.ends_with("LogOut"))
            {
                GoHome();
                const std::string name = Concat(screen, ", ", button);
                TellOf({{name.c_str(), panel, parameters, {button.c_str()}}});
            }
        }
        GoHome();
    }
    void GoHome()
    {
        UIManager::CloseAllTipPanels();
        UIManager::CloseUIPanel(true, false);
        Step(20);
    }
    void AwaitHome()
    {
        ASSERT_TRUE(
            StepUntil([] { return Engine::Node::Find("MainScenePanel") && !IsShown("LoadingScenePanel"); }));
    }
    void ComeHome(const std::string& name = "Ariane")
    {
        LogIn(name);
        AwaitHome();
    }

    Course course;
    Testing::SoundWatch sounds;
    const Testing::Follower follower;
};

TEST_F(CoursesOfAccounts, Replies)
{
    Start();
    LogIn("Bryn");
    const State first = Read();
    LogOut();
    LogIn();
    // Else heroes are reckoned anew amid these, once he is at home: whenever that is.
    Run("require('ui.Strength').Refresh = function() end");
    Reply(
        "Things and money",
        R"({"items": [{"itemId": 101, "count": 30}, {"itemId": 102, "count": 0}, {"itemId": 103, "count": 4}],
              "player_info": {"coin": 5, "level": 21, "energy": 20}})");
    Reply("Heroes", R"({"heros": [{"cid": 2, "battlePoint": 2000, "attrs": [0, 300, 91]},
              {"cid": 7, "heroId": 601, "level": 3, "xp": 0, "qualityId": 1, "battlePoint": 400, "attrs": [0, 80, 40, 20, 20, 900], "skills": {"6001": 2},
               "talents": {}, "soulId": 0, "friendshipSkill": [], "plate": {}}]})");
    Reply("Parts of the player's data",
          R"({"new_data": {"functionList": [1, 7], "user_recipe": {"4": 1},
              "user_activity": {"a": {"activityType": 3}, "b": {"activityType": 3}, "c": {}},
              "user_msg": [{"type": 2, "createTime": 9, "params": {"isAttack": false}}, {"type": 1}]}})");
    Reply("Tasks", R"({"task": {"1": {"progress": 9, "state": 1}, "77": {"state": 1}}, "dailyScore": 15})");
    Reply("A camp", R"({"new_data": {"user_mission": {"progress": 10006}, "user_camp": {"score": 100}}})");
    Reply("More for the day's tasks", R"({"dailyScore": 40})");
    Reply("Souls and stones",
          R"({"suit": {"delete": {"2": 1}, "update": {"1": {"id": 1, "suitPartId": 501, "quality": 3}}},
              "stone": {"update": {"9": {"id": 9, "stoneUnitId": 11, "xp": 0, "extraAttr": {}}}}})");
    Reply("The alliance, and the dark area",
          R"({"alliance": {"name": "Ash", "level": 2}, "darkAreaTime": 12})");
    Reply("Of values that are none, and the others",
          R"({"player_info": {"coin": null, "level": "twelve", "energy": 21, "diamond": {}},
              "heros": [{"cid": 1, "battlePoint": null, "attrs": [null, 191]}]})");

    LogOut();
    LogIn("Bryn");
    Testing::TellChanges(course, "Left to somebody else", first,
                         Read()); // nothing: the record has no such part
    course.Compare("Replies");
}

TEST_F(CoursesOfAccounts, Growth)
{
    Start();
    LogIn();
    Hero& hero = *InstanceDataManager::GetInstance().GetHeroByInstanceID(1);
    DoTwice("A level", [&] { hero.SetLevel(13); });
    DoTwice("A step of quality", [&] { hero.SetHeroQuality(2); });
    DoTwice("Pieces to wear",
            [&]
            {
                hero.SetEquips(*Json::Parse(R"({"1": {"level": 3, "quality": 2, "star": 1, "critical": 1},
                                         "2": {"level": 1, "quality": 1, "star": 0, "critical": 0}})"));
            });
    Do("A talent", [&] { hero.UpgradeTalent("11", 4); });
    Do("One more level of it", [&] { hero.UpgradeTalent("11", 5); });
    Do("A friendship", [&] { hero.ActivateFriendship(2); });
    DoTwice("Another soul", [&] { hero.SetDivineSoul(402); });
    DoTwice("Fewer stones", [&] { hero.SetHolyPlate(*Json::Parse(R"({"1": 1})")); });
    const auto preview = [&](const std::string& what, const std::function<void()>& calculate)
    {
        const AttributeArray now = hero.Attributes;
        calculate();
        std::string values;
        for (size_t i = 0; i < hero.FutureAttributes.size(); ++i)
        {
            values += hero.FutureAttributes[i] != 0
                          ? Concat(" ", uint64_t(i), ": ", Course::Round(hero.FutureAttributes[i], 3))
                          : "";
        }
        course.Tell("What menus show beforehand", what, Concat("power ", hero.GetFutureBattlePoint(), values),
                    "");
        EXPECT_EQ(hero.Attributes, now);
    };
    preview("level 14:", [&] { hero.CalculateNextLevelAttributes(14); });
    preview("a star:", [&] { hero.CalculateNextStarAttributes(103); });
    preview("quality 3:", [&] { hero.CalculateNextQualityAttributes(3); });
    preview("as it is:", [&] { hero.RefreshFutureAttributes(); });
    course.Compare("Growth");
}

TEST_F(CoursesOfAccounts, Presses)
{
    Start();
    ComeHome();
    TellOf({
        {"A ware for coins", "ShoppingMallPanel", "", {"Wares/1/Buy"}},
        {"One for gems", "ShoppingMallPanel", "", {"Wares/7/Buy"}},
        {"One for a hero who isn't there", "ShoppingMallPanel", "", {"Wares/13/Buy"}},
        {"A draught", "HeroInfoPanelNew", "4", {"Pane/Way0/Go"}},
        {"Too few shards", "HeroInfoPanelNew", "1", {"Pane/Way1/Go"}},
        {"Better gear", "HeroInfoPanelNew", "2", {"Pane/Way2/Go"}},
        {"The hero after him", "HeroInfoPanelNew", "1", {"After", "Pane/Way0/Go"}},
        {"The hero before him", "HeroInfoPanelNew", "1", {"Before", "Pane/Way0/Go"}},
        {"A chest", "LevelMapPanel", "", {"Before", "Chests/2"}},
        {"The same chest", "LevelMapPanel", "", {"Chests/2"}},
        {"A chest that lacks stars", "LevelMapPanel", "", {"Next", "Chests/1"}},
        {"Somebody new", "RecruitPanel", "", {"Bottom/Call"}, 400},
        {"Energy", "BuyEnergyPanel", "", {"Buy"}},
        {"Another team",
         "MapLevelInfoPanel",
         "10002",
         {"Team/2", "Heroes/5", "Heroes/1", "Heroes/1", "Heroes/2", "Fight"}},
    });
    course.Compare("Presses");
}

/// Each button of each screen.
TEST_F(CoursesOfAccounts, Buttons)
{
    Start();
    ComeHome();
    PressAll("Village", "MainScenePanel");
    PressAll("Map", "LevelMapPanel");
    PressAll("Level", "MapLevelInfoPanel", "10002");
    PressAll("Heroes", "HeroDisplayPanel");
    PressAll("Hero", "HeroInfoPanelNew", "1");
    PressAll("Recruit", "RecruitPanel");
    PressAll("Shop", "ShoppingMallPanel");
    PressAll("Ways to shards", "ItemGetWayPanel", "1005");
    PressAll("Ways to iron", "ItemGetWayPanel", "101");
    PressAll("Chat", "ChatPanel", "1, 2");
    constexpr const char* line = "Is anybody there?";
    Open("ChatPanel", "1, 2").FindChild("Field")->Get<Engine::TextInput>()->SetValue(line);
    TellOf({{"A line in the chat", "ChatPanel", "1, 2", {"Send"}, 20, line}});
    GoHome();
    PressAll("Energy", "BuyEnergyPanel");
    PressAll("A level risen", "PlayerLevelUpPanel");
    PressAll("Settings", "BattleSettingPanel");
    PressAll("Cave", "BigSecretMissionMapPanel");

    LogOut();
    ChangeAccount("newPlayer.json",
                  {{"user_mission/progress", "10001"}, {"user_item", R"([["itemId", "count"], [301, 2]])"}});
    ComeHome("Corin");
    PressAll("Beginner's village", "MainScenePanel");
    PressAll("His map", "LevelMapPanel");
    PressAll("His trials", "LevelMap");
    PressAll("His hero", "HeroInfoPanelNew", "1");
    PressAll("His shop", "ShoppingMallPanel");
    PressAll("His ways to iron", "ItemGetWayPanel", "101");
    PressAll("His energy", "BuyEnergyPanel");
    PressAll("He recruits", "RecruitPanel");
    for (const int level : {10003, 10006, 10010, 10013, 10016}) // the map tells what each of them has opened
    {
        DataCenterManager::GetInstance().UpdateUserDataByKey("user_mission&&progress", level);
        const std::string stage = Concat("His map after level ", level);
        TellOf({{stage.c_str(), "LevelMapPanel", "", {}}});
        GoHome();
    }
    PressAll("He falls before the alliance's boss", "AllianceBossPlayerDeadPanel");
    course.Compare("Buttons");
}

/// The same for whom something keeps from what he wants.
TEST_F(CoursesOfAccounts, Refusals)
{
    Start();
    TellOf({{"No name", "LoginPanel", "", {"Bottom/Enter"}}});
    ChangeAccount("enterGame.json",
                  {{"player_info/coin", "700"}, {"player_info/diamond", "40"}, {"player_info/energy", "3"}});
    ComeHome();
    constexpr const char* level = "MapLevelInfoPanel";
    TellOf({
        {"A dear ware", "ShoppingMallPanel", "", {"Wares/1/Buy"}},
        {"Too few coins", "ShoppingMallPanel", "", {"Wares/3/Buy"}},
        {"Too few gems", "ShoppingMallPanel", "", {"Wares/5/Buy"}},
        {"Too few gems for a hero", "RecruitPanel", "", {"Bottom/Call"}},
        {"Too little energy", level, "10002", {"Fight"}},
        {"A sixth hero", level, "10002", {"Heroes/5"}},
        {"Nobody", level, "10002", {"Team/1", "Team/1", "Team/1", "Team/1", "Team/1", "Fight"}},
        {"A closed way to iron", "ItemGetWayPanel", "101", {"Ways/7"}},
        {"A closed place", "LevelMapPanel", "", {"Map/Levels/3"}},
    });
    LogOut();
    ChangeAccount("enterGame.json", {{"user_hero/0/heroId", "105"},
                                     {"user_hero/0/level", "60"},
                                     {"user_hero/0/qualityId", "512"},
                                     {"player_info/level", "60"}});
    ComeHome();
    TellOf({{"The last level, star and quality",
             "HeroInfoPanelNew",
             "1",
             {"Pane/Way0/Go", "Pane/Way1/Go", "Pane/Way2/Go"}}});
    LogOut();
    ChangeAccount("newPlayer.json", {{"user_mission/progress", "10001"},
                                     {"player_info/diamond", "500"},
                                     {"user_item", R"([["itemId", "count"], [101, 9], [102, 9]])"}});
    ComeHome();
    TellOf({{"Gear for a beginner", "HeroInfoPanelNew", "1", {"Pane/Way2/Go"}},
            {"His next level", "MainScenePanel", "", {"Player/Avatar"}},
            {"Somebody new, who finds a place in the team", "RecruitPanel", "", {"Bottom/Call"}, 400},
            {"No draught", "HeroInfoPanelNew", "1", {"Pane/Way0/Go"}},
            {"Where draughts are", "HeroInfoPanelNew", "1", {"Pane/Way0/Frame"}}});
    LogOut();
    ChangeAccount("enterGame.json",
                  {{"player_info/diamond", "200"}, {"trials", R"({"20601": 1, "20602": 1})"}});
    ComeHome();
    TellOf({{"The stair goes on", "LevelMap", "", {"Map_Panel/Grid/Trials/Level_9"}}});
    TellOf({{"Dear in gems, not in coins", "ShoppingMallPanel", "", {"Wares/5/Buy"}},
            {"A quarter of his gems", "ShoppingMallPanel", "", {"Wares/7/Buy"}}});
    course.Compare("Refusals");
}

/// The same for who plays without a server.
TEST_F(CoursesOfAccounts, Alone)
{
    Client::Settings::Use({});
    Start();
    TellOf({{"No name", "LoginPanel", "", {"Bottom/Enter"}}});
    Run("require('ui.Login').Enter('Ann')");
    AwaitHome();
    TellOf({{"The way on", "MainScenePanel", "", {"Player/Ahead"}},
            {"A chest", "LevelMapPanel", "", {"Before", "Chests/1"}},
            {"A race", "LevelMap", "", {"Map_Panel/Grid/Trials/Level_15"}},
            {"A duel", "MapLevelInfoPanel", "40002", {"Fight"}},
            {"Somebody new", "RecruitPanel", "", {"Bottom/Call"}},
            {"A ware", "ShoppingMallPanel", "", {"Wares/1/Buy"}},
            {"More gems", "ShoppingMallPanel", "9", {}},
            {"Energy", "BuyEnergyPanel", "", {"Buy"}},
            {"Experience", "HeroInfoPanelNew", "1", {"Pane/Way0/Go"}},
            {"A line in the chat", "ChatPanel", "1, 2", {"Send"}}});
    course.Compare("Alone");
}

/// What the whole account gains for all heroes.
TEST_F(CoursesOfAccounts, Bonuses)
{
    Start();
    LogIn();
    auto& bonuses = BattleAttributeManager::GetInstance();
    const auto grow = [&](const std::string& stage,
                          const std::vector<std::pair<const char*, const char*>>& changes,
                          const std::function<void()>& refresh)
    {
        Do(stage,
           [&]
           {
               for (const auto& [key, value] : changes)
               {
                   DataCenterManager::GetInstance().UpdateUserDataByKey(key, Json::Parse(value).value());
               }
               refresh();
           });
    };
    const auto tell = [&](const std::string& what, const AttributeArray& attributes)
    {
        std::string values;
        for (size_t i = 0; i < attributes.size(); ++i)
        {
            values +=
                attributes[i] != 0 ? Concat(" ", uint64_t(i), ": ", Course::Round(attributes[i], 3)) : "";
        }
        course.Tell("What menus show beforehand", what, values, "");
    };
    tell("a soul's level 5, 2 beyond the limit:", bonuses.GetStarSoulByStrengthLevel(501, 5, 2));
    tell("its second star:", bonuses.GetStarSoulByStarLevel(501, 2));
    tell("an artifact's next level:", bonuses.GetNextLevelArtifactAttribute(1));
    tell("its next star:", bonuses.GetNextStarArtifactAttribute(1));
    const auto tellPower = [&](const char* stage)
    {
        int all = 0; // as the server would have it by then
        for (const Json& id : GameSession::Read("user_formation&&d1&&heros").Items())
        {
            const auto hero = InstanceDataManager::GetInstance().GetHeroByInstanceID(id.AsInt());
            hero->RefreshFutureAttributes();
            all += hero->GetFutureBattlePoint();
        }
        DataCenterManager::GetInstance().UpdateUserDataByKey("player_info&&battlePoint", all);
        for (const auto& [source, power] : {std::pair("supporters", bonuses.GetHeroSupportBattlePoint()),
                                            {"the handbook", bonuses.GetHandBookBattlePoint()},
                                            {"the academy", bonuses.GetMagicAcademyBattlePoint()}})
        {
            course.Tell(stage, Concat("power by ", source), Engine::ToText(power), "");
        }
    };
    tellPower("What menus show beforehand");
    grow("A soul that is stronger than its limit",
         {{"extra_data&&suitInfo&&3", R"({"id": 3, "level": 11, "star": 2, "overLimitLevel": 1})"}},
         [&] { bonuses.RefreshStarSoulAttributes(); });
    grow("An artifact",
         {{"user_artifact&&1", R"({"artifactId": 1, "star": 2, "level": [4, 3], "evolution": 1})"}},
         [&] { bonuses.StrengthArtifactAttribute(1); });
    const char* const supporter =
        R"({"posId": 2, "cid": 2, "heroData": {"heroId": 202, "qualityId": 2, "level": 9}})";
    grow("A second supporter", {{"user_hero_support&&2", supporter}},
         [&] { bonuses.RefreshHeroSupportAttributes(); });
    grow("The handbook", {}, [&] { bonuses.ActivateSingleHandBook(0, 703); });
    grow("The academy", {{"user_alliance&&magicAcademyAttr&&2", "7"}},
         [&] { bonuses.RefreshMagicAcademyAttributes(); });
    tellPower("What menus show then");
    course.Compare("Bonuses");
}

} // namespace
