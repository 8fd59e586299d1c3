/*
 * Runs script expressions against the client's Lua bindings and compares the answer, or the error
 * text, with what is expected. BeginFight brings the game into a fight; Ask puts locals from that
 * fight before an expression and hands it to Evaluate, which compiles and calls it and writes the
 * result as JSON. The LuaBinder tests walk the registered classes without a session and look at
 * how arguments are refused. The last fixture makes its calls in forked copies through
 * TrialCopies, so that a crash leaves the test process standing.
 */
#include "client/base/NotificationCenter.h"
#include "client/script/LuaBinder.h"
#include "engine/core/Class.h"
#include "engine/core/Text.h"
#include "tests/battle/LevelSession.h"
#include "tests/script/TrialCopies.h"
#include "tests/support/Scripts.h"

namespace
{

using namespace Engine;
using Client::LuaBinder;
using testing::HasSubstr;

/// What scripts can reach, in a fight of the sample game.
class Reach : public Testing::LevelSession
{
protected:
    // Enter has to come before Begin and is left out when the session is at home already. The
    // method returns void because gtest's ASSERT macros demand it.
    void BeginFight()
    {
        if (!IsAtHome())
        {
            Enter();
        }
        Begin(10001);
        ASSERT_TRUE(StepFor(60, IsFighting));
    }
    /// What the script returns, or what its error says.
    static std::string Evaluate(const std::string& script)
    {
        // Written as JSON, a text comes back in quotes, nil as null and a list in brackets. A
        // failed call throws, and its message becomes the answer, so one comparison serves both.
        try
        {
            const auto compile = Client::CoreBindLua::GetInstance().Find("loadstring").GetFunction();
            return compile->Call(std::array{ToValue(script)}).AsFunction()->Call({}).AsJson().Write();
        }
        catch (const std::exception& error)
        {
            return error.what();
        }
    }
    static std::string Ask(const std::string& expression)
    {
        // The script ends in return, so what follows has to be one expression; cases that need
        // statements wrap them in a function and call it on the spot.
        return Evaluate(
            "local battle = TavDaemon.Daemon.BattleManager local hero = battle.PlayerTeam[1].Hero return " +
            expression);
    }
};

TEST_F(Reach, EachFamilyAnswersInAFightAndNamesAWrongArgument)
{
    BeginFight();
    // Some answers worked out: 309 seconds are 5 * 60 + 9, hence 05:09. A colon passes the object
    // without counting it, so the four values given to GetLMStringFieldAsId are reported as 4
    // against 3. What is written to index 4 of TeamBuffAffectAttributes shows in the next read and
    // lands in fourth place, so the script changes the list itself and counts from 1.
    const std::pair<const char*, const char*> cases[] = {
        // The client's own classes.
        {"battle:GetActorByActorId(battle.PlayerTeam[1].ActorId) == battle.PlayerTeam[1]", "true"},
        {"battle:GetActorByActorId('somebody')",
         "BattleManager.GetActorByActorId: argument 1: an int is wanted, not a text"},
        {"CtrlUtilities.FormatDurationToMinute(309)", "\"05:09\""},
        {"CtrlUtilities.DistanceForActors(battle.PlayerTeam[1])", "DistanceForActors: argument 2: "},
        {"ComponentBaseSingle.Instance == UpdateManager.Instance", "true"},
        {"BattleStage.LoadingStage", "1"},
        {"battle.CurrentBossActor", "null"},
        {"battle.CanRendererAlliance", "true"},
        {"(function() battle.TeamBuffAffectAttributes[4] = 2 return battle.TeamBuffAffectAttributes end)()",
         "[0.0,0.0,0.0,2.0]"},
        // Records, the tables' cells and columns.
        {"hero.Item.ItemID == StaticConfigManager.GetInstance():GetHeroItemByItemID(hero.Item.ItemID).ItemID",
         "true"},
        {"StaticConfigManager.GetInstance():GetHeroItemByItemID({})", "GetHeroItemByItemID: argument 1: "},
        {"BinLoader.Instance:GetLMPolyArrayFieldAsId(Configs.HeroLevel, 1, HeroLevelIndexMapper.xp).length > "
         "0",
         "true"},
        {"BinLoader.Instance:GetLMStringFieldAsId(Configs.HeroBase, 101, 0, 1)", "takes 3 arguments, not 4"},
        {"BinLoader.Instance:GetIntFieldAsId(Configs.HeroLevel, 1, HeroLevelIndexMapper.xp)",
         "hero_level has cells of another kind"},
        {"BinLoader.Instance:LoadBinaryFile('/no/such/folder')", "input directory is not exsit"},
        {"BinLoader.Instance:LoadBinaryFileForLua('/no/such/folder', print)", "input directory is not exsit"},
        // What fields hold.
        {"hero.ShieldData.ShieldValue", "0"},
        {"(function() for _, skill in pairs(battle.PreloadSkillData) do return skill.Count end end)()", "1"},
        // Widgets and the engine.
        {"battle.BattleUI.TimeScaleLabel.text ~= nil", "true"},
        {"Engine.Node.FindActive('daemon'):GetComponent(UpdateManager) == UpdateManager.Instance", "true"},
        {"Engine.Node.FindActive('daemon'):GetComponent('UpdateManager')",
         "GetComponent: argument 1: a class is wanted"},
        {"Vector3(1, 2, 3) + Vector3.up == Vector3(1, 3, 3)", "true"},
        {"(Quaternion.Euler(90, 0, 0) * Vector3(0, 0, 1)).y < -0.99", "true"},
        {"(Quaternion.Euler(0, 90, 0) * Vector3(0, 0, 1)).x > 0.99", "true"},
        // Lists, maps, JSON and delegates.
        {"(function() local l = Collections.ActorList() l:Add(battle.PlayerTeam[1]) return l[1] == "
         "battle.PlayerTeam[1] end)()",
         "true"},
        {"Collections.ActorList():Add(hero)", "Hero"},
        {"Engine.Json.Parse('[1, {\"a\": 2}]')[2].a", "2"},
        {"Action(function(self, x) return self.base + x end, {base = 2})(3)", "5"},
        {"Action('no function')", "function expected"},
        // What scripts change.
        {"(function() local actor = battle.PlayerTeam[1] actor.PlayerAuraAttributes[3] = 5 "
         "return actor.PlayerAuraAttributes[3] == 5 and actor.EnemyAuraAttributes[3] == 0 end)()",
         "true"},
        // Out of reach.
        {"TavGamePlay.BuffManager == nil and ClientActor == nil", "true"},
    };
    for (const auto& [expression, answer] : cases)
    {
        EXPECT_THAT(Ask(expression), HasSubstr(answer)) << expression;
    }
}

TEST_F(Reach, EachKindOfDelegateIsMadeFromAFunction)
{
    Start();
    const auto delegates = LuaBinder::GetDelegates();
    EXPECT_EQ(delegates.size(), 112u);
    for (const std::string& name : delegates)
    {
        // The receiver 2 arrives as self and the argument 3 as x, so the answer is 5 if both get
        // through.
        EXPECT_EQ(Evaluate("return " + name + "(function(self, x) return self + x end, 2)(3)"), "5") << name;
    }
    EXPECT_EQ(Evaluate("return LumoplayChannel.ChannelManager.GetInstance().IsSDKUsed"),
              "false"); // its class is still there
}

/// Whatever the reach of a class is: a call that cannot be made says so, in words that lead to the mistake.
TEST(LuaBinder, EveryFunctionSaysWhichArgumentItCannotTake)
{
    Testing::Scripts scripts;
    scripts.Run("none = coroutine.create(print)"); // no parameter takes that
    size_t tried = 0;
    for (const auto& name : LuaBinder::GetClasses())
    {
        // CreateShared is tried only where Create gives nothing; with neither, self is nil and
        // just static functions are tried. The unique_ptr owns the object for this round, so the
        // script's self is cleared before the round ends.
        std::unique_ptr<Object> object(name.type != nullptr ? name.type->Create() : nullptr);
        const auto shared = name.type != nullptr && !object ? name.type->CreateShared() : nullptr;
        if (name.type == nullptr)
        {
            continue;
        }
        scripts.Set("class", Value::OfClass(name.type));
        scripts.Set("self", object   ? Value::OfObject(object.get())
                            : shared ? Value::OfShared(shared, name.type)
                                     : Value());
        for (const Class::Callable& function : name.type->GetFunctions())
        {
            const bool hasSelf = function.isStatic || object || shared;
            // Passed over are functions with no object to call them on, names that begin with two
            // underscores, and whatever can be called without arguments.
            if (!hasSelf || function.name.starts_with("__") ||
                !name.type->FindFunctions(function.name, 0).empty())
            {
                continue;
            }
            const char* const self = function.isStatic ? "" : "self, ";
            // An object is passed as a plain first value, yet the errors do not count it: none is
            // argument 1 for static and other functions alike.
            const std::string error = scripts.ErrorOf(Concat("class['", function.name, "'](", self, "none)"));
            ++tried;
            EXPECT_THAT(error, HasSubstr(Concat(".", function.name, ": argument 1: "))) << name.name;
        }
        scripts.Run("self = nil");
    }
    // Shows that the skips above have not left the loop with next to nothing to try.
    EXPECT_GT(tried, 900u);
}

TEST(LuaBinder, OnlyListsAndMapsAreHandedOutInTheirPlace)
{
    for (const auto& name : LuaBinder::GetClasses())
    {
        for (const Class::Member& member :
             name.type != nullptr ? name.type->GetMembers() : std::vector<Class::Member>())
        {
            // A member that offers locate needs a type that offers access; one without locate
            // passes as it is.
            EXPECT_TRUE(member.locate == nullptr || member.type->access != nullptr)
                << name.name << "." << member.name;
        }
    }
}

TEST_F(Reach, AnEventThatTellsNothingHarmsNobody)
{
    BeginFight();
    for (const auto& [name, handlers] : TavNotification::Events::EventTable())
    {
        // The event goes out by name alone, so a handler that expects data with it has to cope
        // without.
        Run(Engine::Concat("TavNotification.NotificationCenter.GetInstance():PostNotification('", name,
                           "')"));
    }
    // Frames go by first, so that work a handler has put off runs too; then the script state still
    // has to answer.
    Step(10);
    EXPECT_EQ(Evaluate("return 1"), "1");
}

class ReachOfCopies : public Reach
{
protected:
    // A skip in SetUp keeps gtest from running the test body, so nothing is forked where the macro
    // is defined.
    void SetUp() override
    {
#ifdef __SANITIZE_ADDRESS__
        GTEST_SKIP() << "a copy of this process would wait for the sanitizer's locks";
#endif
    }
    void TryEverything()
    {
        const auto goOn = [this]
        {
            // Three frames of 0.02 seconds; the clock is moved by hand along with the world, so
            // both see the same 0.06 seconds pass.
            for (int i = 0; i < 3; ++i)
            {
                Engine::Clock::Advance(0.02);
                world->Step(0.02f);
            }
        };
        Testing::TrialCopies copies(goOn);
        for (const auto& name : LuaBinder::GetClasses())
        {
            if (name.type != nullptr)
            {
                copies.Add(*name.type);
            }
        }
        // FindCrashes also builds the list of calls, so the count below is 0 until it has run. The
        // lower bound shows that an empty answer does not come from having tried nothing.
        EXPECT_THAT(copies.FindCrashes(), testing::IsEmpty());
        EXPECT_GT(copies.GetCallCount(), 2000u);
    }
};

TEST_F(ReachOfCopies, NoCallAtHomeTakesTheGameDown)
{
    Enter();
    TryEverything();
}

TEST_F(ReachOfCopies, NoCallInAFightTakesTheGameDown)
{
    BeginFight();
    TryEverything();
}

} // namespace
