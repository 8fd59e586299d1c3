/*
 * Checks how described C++ classes look and behave from Lua scripts. The classes at the top exist
 * to be bound: the DESCRIBE blocks register their members under script names, and the fixture
 * hands one object to a script state as the global `unit`. A test changes that object from script
 * text or from C++ and then reads it from the other side, so a conversion that loses something
 * shows up as a wrong value. Misuse is checked by a piece of the error text. Unit and script state
 * are made anew for each test, but the static `count` lives as long as the process.
 */
#include "engine/core/Describe.h"
#include "engine/core/Event.h"
#include "engine/core/Json.h"
#include "engine/scene/World.h"
#include "tests/support/Scripts.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace BindingTest
{

using namespace Engine;
using testing::HasSubstr;

struct Walk
{
    float speed = 0;
    Vector3 goal;
    std::vector<int> stops;
};

class Item
{
public:
    explicit Item(int id) : id(id) {}
    int id;
};

class Unit : public Object
{
public:
    enum class Mood
    {
        Calm,
        // The value 7 differs from the position 1, so a binding that numbered the entries itself
        // would be noticed.
        Wild = 7
    };
    int level = 1;
    Mood mood = Mood::Calm;
    Walk walk;
    // Many expected results below are worked out from exactly these three numbers in this order,
    // for instance 312 for the digits strung together. Changing them means recalculating those
    // tests.
    std::vector<int> skills{3, 1, 2};
    std::map<int, std::string> titles;
    // The keys 9 and 2 stand in descending order, so a detour through a sorted map would turn them
    // round and fail the comparisons.
    std::vector<std::pair<int, std::string>> ranks{{9, "first"}, {2, "second"}}; // a map in order
    std::array<float, 3> sizes{1, 2, 3};
    std::vector<std::shared_ptr<Item>> items;
    Json notes = Json::Object();
    Ref<Unit> target;
    Event<int, std::string> onHit;
    std::function<int(int)> rule;
    // Keeps its value from one test to the next, so a test has to set it first or compare it with
    // itself, not count on 5.
    static inline int count = 5;

    // The three overloads answer with different first words, so the returned text tells which of
    // them the binding picked.
    std::string Name(int n) { return "int " + std::to_string(n); }
    std::string Name(const std::string& s) { return "text " + s; }
    std::string Name(Unit& other) { return "unit " + std::to_string(other.level); }
    // Without the check an empty rule would throw std::bad_function_call; the -1 lets a test see
    // that the rule is unset.
    int Apply(int n) { return rule ? rule(n) : -1; }
    // This is 2^53 + 1, the first whole number a double cannot hold. Passed through an ordinary
    // Lua number it would come back as 9007199254740992.
    int64_t Big() const { return 9007199254740993; }
    // Takes the number in and gives it out again, so one call covers both directions of the 64-bit
    // conversion.
    int64_t Echo(int64_t n) const { return n; }
    void Fail() const { throw std::runtime_error("no luck"); }
};

class Boss : public Unit
{
public:
    int rage = 9;
};

// Objects of this class appear to scripts as Boss, the nearest described base, which is why the
// expected messages name BindingTest.Boss.
class Hidden : public Boss // not described
{
};

} // namespace BindingTest

DESCRIBE(BindingTest::Walk)
{
    // The text is the key that scripts use, also inside a table that stands for a whole Walk. A
    // key that is not registered here, such as `sped`, is refused with an error.
    Field("speed", &Self::speed);
    Field("goal", &Self::goal);
    Field("stops", &Self::stops);
}

DESCRIBE(BindingTest::Item)
{
    // Lets scripts write both Item(3) and Item.new(4). Boss registers no constructor, and calling
    // it is expected to fail with "cannot be made".
    Constructor<int>();
    Field("id", &Self::id);
}

// The second argument names the base. Through such links a Boss reaches level, count and Kind,
// though its own block registers just rage.
DESCRIBE(BindingTest::Unit, Engine::Object)
{
    Field("level", &Self::level);
    Field("mood", &Self::mood);
    Field("walk", &Self::walk);
    Field("skills", &Self::skills);
    Field("titles", &Self::titles);
    Field("ranks", &Self::ranks);
    Field("sizes", &Self::sizes);
    Field("items", &Self::items);
    Field("notes", &Self::notes);
    Field("target", &Self::target);
    Field("rule", &Self::rule);
    Event("onHit", &Self::onHit);
    Static("count", &Self::count);
    // The unary plus turns the lambda, which captures nothing, into a plain function pointer.
    Static(
        "Add", +[](int a, int b) { return a + b; });
    // Name is overloaded, so &Self::Name alone would be ambiguous; the signature in angle brackets
    // selects the one meant. All three are registered under the same name, and the arguments of a
    // call decide between them.
    Method<std::string(int)>("Name", &Self::Name);
    Method<std::string(const std::string&)>("Name", &Self::Name);
    Method<std::string(Self&)>("Name", &Self::Name);
    Method("Apply", &Self::Apply);
    Method("Big", &Self::Big);
    Method("Echo", &Self::Echo);
    Method("Fail", &Self::Fail);
    // A free function whose first parameter is Self& serves as a method. This one hands its
    // argument straight back, which gives the tests a round trip from Lua to a Value and back.
    Method(
        "Return", +[](Self&, const Engine::Value& anything) { return anything; });
    Method(
        "Make", +[](Self&, const Engine::Class* type) { return type->GetName(); });
    Enum<Self::Mood>("Mood", {{"Calm", Self::Mood::Calm}, {"Wild", Self::Mood::Wild}});
    Constant("Kind", "units");
}

DESCRIBE(BindingTest::Boss, BindingTest::Unit)
{
    Field("rage", &Self::rage);
}

namespace BindingTest
{

class Binding : public testing::Test
{
protected:
    // The script state gets a bare pointer and the fixture stays the owner, so a test can destroy
    // the object while scripts still hold it. The state is declared after the unit and is
    // therefore destroyed before it.
    Binding() { scripts.Set("unit", unit.get()); }
    Value Run(std::string_view text) { return scripts.Run(text); }

    // Held as Boss but made as Hidden, so the tests run through the step from an undescribed class
    // to its described base.
    std::unique_ptr<Boss> unit = std::make_unique<Hidden>();
    Testing::Scripts scripts;
};

TEST_F(Binding, ReachesMembersOfTheClassAndItsBases)
{
    Run("unit.level = unit.level + 2; unit.mood = BindingTest.Unit.Mood.Wild; BindingTest.Unit.count = 8");
    EXPECT_EQ(unit->level, 3);
    EXPECT_EQ(unit->mood, Unit::Mood::Wild);
    EXPECT_EQ(Unit::count, 8);
    // Reads a field of Boss itself, then a constant and a static of its base: 9, "units" and the 8
    // just written through Unit.
    EXPECT_EQ(Run("return unit.rage .. BindingTest.Boss.Kind .. BindingTest.Boss.count").AsText(), "9units8");
    EXPECT_EQ(Run("return unit:Make(BindingTest.Boss) .. unit:Make(typeof(unit))").AsText(),
              "BindingTest.BossBindingTest.Boss");
}

TEST_F(Binding, AnObjectHasWhatItsClassHas)
{
    Run("unit.count = unit.count + 2");
    // Compares the two ways of reading instead of a fixed number, because the value depends on
    // which tests ran before.
    EXPECT_EQ(Run("return BindingTest.Unit.count - unit.count").AsInt(), 0);
    // A static function can be called on an object with a colon, without the object becoming an
    // argument, or on the class with a dot: 42 + 420 = 462. With a dot on the object it is
    // refused.
    EXPECT_EQ(Run("return unit:Add(40, 2) + BindingTest.Boss.Add(400, 20)").AsInt(), 462);
    EXPECT_THAT(scripts.ErrorOf("unit.Add(40, 2)"), HasSubstr("with a colon"));
}

TEST_F(Binding, ChoosesTheOverloadByItsArguments)
{
    EXPECT_EQ(Run("return unit:Name(4)").AsText(), "int 4");
    // Lua readily turns '4' into a number, so this makes sure that a text which looks like one
    // still reaches the text overload.
    EXPECT_EQ(Run("return unit:Name('4')").AsText(), "text 4");
    EXPECT_EQ(Run("return unit:Name(unit)").AsText(), "unit 1");
}

TEST_F(Binding, OneObjectIsOneValue)
{
    unit->target = unit.get();
    // The comparison alone could be answered by a metamethod, but a table looks its keys up by raw
    // identity. The entry is found only if both expressions yield the very same Lua value.
    EXPECT_TRUE(
        Run("local known = {[unit] = 1}; return unit.target == unit and known[unit.target] == 1").AsBool());
    const auto item = std::make_shared<Item>(6);
    unit->items = {item, item};
    EXPECT_TRUE(Run("return unit.items[1] == unit.items[2] and unit.items[1] ~= unit").AsBool());
}

TEST_F(Binding, ADestroyedObjectIsAnErrorThatNamesItsClass)
{
    unit->target = unit.get();
    // The views of the list, the map and the event are fetched while the unit lives. Using them
    // later must notice that their owner is gone, just as using the unit itself does.
    Run("list = unit.skills; map = unit.titles; event = unit.onHit; keep = {unit}");
    unit.reset();
    const Hidden next; // may lie at the same address
    for (const char* use : {"return unit.level", "unit.level = 2", "unit:Apply(1)", "return #list",
                            "list:Add(4)", "return map[1]", "event:Add(print)", "return unit.skills",
                            "return unit.onHit", "return BindingTest.Unit.Apply(unit, 1)"})
    {
        EXPECT_THAT(scripts.ErrorOf(use), HasSubstr("BindingTest.Boss")) << use;
        EXPECT_THAT(scripts.ErrorOf(use), HasSubstr("destroyed")) << use;
    }
    // Asking whether the object lives must give an answer, not raise the error that the uses above
    // do.
    EXPECT_FALSE(Run("return IsAlive(unit)").AsBool());
}

TEST_F(Binding, ListsAndMapsAreChangedWhereTheyStand)
{
    // The list goes from {3, 1, 2} to {3, 1, 2, 9}, {5, 1, 2, 9} and {5, 1, 2, 9, 7}. Remove takes
    // a value, not a position, so Remove(2) leaves {5, 1, 9, 7}; taking out position 2 would have
    // left {5, 2, 9, 7}. In ranks a known key keeps its place, a new one goes to the end and nil
    // removes the entry.
    Run(R"(
        local skills = unit.skills
        skills:Add(9)
        skills[1] = 5
        skills[#skills + 1] = 7
        skills:Remove(2)
        unit.titles[4] = "four"
        unit.titles[5] = "five"
        unit.titles[4] = nil
        unit.ranks[9] = "still first"
        unit.ranks[1] = "last"
        unit.ranks[2] = nil
        unit.sizes[2] = 7.5
        unit.items = {BindingTest.Item(3), BindingTest.Item.new(4)}
    )");
    EXPECT_EQ(unit->skills, (std::vector<int>{5, 1, 9, 7}));
    EXPECT_EQ(unit->titles, (std::map<int, std::string>{{5, "five"}}));
    EXPECT_EQ(unit->ranks, (std::vector<std::pair<int, std::string>>{{9, "still first"}, {1, "last"}}));
    EXPECT_EQ(unit->sizes, (std::array<float, 3>{1, 7.5f, 3}));
    EXPECT_THAT(scripts.ErrorOf("unit.sizes:Add(4)"), HasSubstr("keeps its length"));
    EXPECT_EQ(unit->items.at(1)->id, 4);
    // Positions count from 1, so the list gives 15, 21, 39 and 47, and the map adds its key and
    // text as "5five".
    EXPECT_EQ(Run("local s = '' for i, v in ipairs(unit.skills) do s = s .. i .. v end "
                  "for k, v in pairs(unit.titles) do s = s .. k .. v end return s")
                  .AsText(),
              "152139475five");
    EXPECT_THAT(scripts.ErrorOf("unit.skills:RemoveAt(9)"), HasSubstr("no position 9"));
    // Assigning a list copies its entries: the 5 added to `own` afterwards does not reach the
    // unit.
    Run("local own = Collections.IntList(); own:Add(4); unit.skills = own; own:Add(5)");
    EXPECT_EQ(unit->skills, (std::vector<int>{4}));
    EXPECT_THAT(scripts.ErrorOf("Collections.IntList():Add('x')"), HasSubstr("int is wanted"));
    // The list holds one entry here. Reading beside it yields nil, as with a Lua table, whereas
    // RemoveAt with a wrong position is an error.
    EXPECT_TRUE(Run("return unit.skills[0] == nil and unit.skills[2] == nil").AsBool());
}

TEST_F(Binding, TablesWithGapsLoseNothing)
{
    Run("slots = {[1] = 'a', [2] = 'b', [5] = 'e'}; unit.titles = slots; unit.notes = {slots = slots}");
    EXPECT_EQ(unit->titles, (std::map<int, std::string>{{1, "a"}, {2, "b"}, {5, "e"}}));
    // With 3 and 4 absent the table cannot become a JSON list without losing its positions, so it
    // becomes an object whose keys are texts.
    EXPECT_EQ(unit->notes.Write(), R"({"slots":{"1":"a","2":"b","5":"e"}})");
    Run("unit.skills = {7, 8, n = 2}"); // a list is what ipairs finds
    EXPECT_EQ(unit->skills, (std::vector<int>{7, 8}));
    // The table has an entry, but none that ipairs finds. Taking it for an empty list would drop
    // the entry silently, so an error is wanted.
    EXPECT_THAT(scripts.ErrorOf("unit.skills = {n = 2}"), HasSubstr("a list is wanted"));
}

TEST_F(Binding, ATableBringsBackEachKindOfValueThatItTakesAlong)
{
    unit->rule = [](int n) { return n * 2; };
    unit->target = unit.get();
    // Kinds that come back as a new object have a function in `tests` that looks inside them; the
    // others must equal what was sent. The text 'w\0rd' would be cut short by code that stops at a
    // zero byte. As pairs promises no order, `names` is filled along with `list` to tell which
    // kind stands at which position.
    Run(R"(
        kinds = {rule = unit.rule, own = function(n) return n + 1 end, object = unit, class = BindingTest.Boss,
                 item = BindingTest.Item(3), list = {1, 2.5, 'three'}, map = {[5] = 'e', a = {b = true}},
                 whole = 7, part = 2.5, large = unit:Big(), word = 'w\0rd', empty = '', no = false, skills = unit.skills}
        tests = {rule = function(v) return v(21) == 42 end, own = function(v) return v == kinds.own and v(1) == 2 end,
                 item = function(v) return v.id == 3 end, map = function(v) return v[5] == 'e' and v.a.b == true end,
                 list = function(v) return #v == 3 and v[2] == 2.5 and v[3] == 'three' end,
                 skills = function(v) return #v == 3 and v[1] == 3 end}
        -- Alone, as an entry by name, and in a list between others.
        function check(name, value, kept)
            local test = tests[name]
            if test and not test(value) or not test and value ~= kept then wrong = wrong .. name .. ' ' end
        end
        wrong = ''
        local all, list, names = unit:Return(kinds), {}, {}
        for name, kept in pairs(kinds) do
            check(name, unit:Return(kept), kept)
            check(name, all[name], kept)
            names[#names + 1], list[#list + 1] = name, kept
        end
        list = unit:Return(list)
        for i, name in ipairs(names) do check(name, list[i], kinds[name]) end
    )");
    // Holds the names of the kinds that failed, so a failure message says at once which conversion
    // is broken.
    EXPECT_EQ(Run("return wrong").AsText(), "");
}

TEST_F(Binding, ScriptFunctionsServeAsPredicateComparisonAndAction)
{
    // Find gives the entry, not its position: the first number below 3 is 1, which stands at
    // position 2.
    EXPECT_EQ(Run("return unit.skills:Find(function(n) return n < 3 end)").AsInt(), 1);
    EXPECT_TRUE(Run("return unit.skills:Find(function(n) end) == nil").AsBool()); // no answer is a no
    Run("sum = 0; unit.skills:ForEach(function(n) sum = sum * 10 + n end)");
    EXPECT_EQ(Run("return sum").AsInt(), 312);
    // The function answers with a number, as a three-way comparison does: b - a is positive when b
    // is larger, which puts larger numbers first.
    Run("unit.skills:Sort(function(a, b) return b - a end)");
    EXPECT_EQ(unit->skills, (std::vector<int>{3, 2, 1}));
    // A comparison that contradicts itself spoils the order, nothing else.
    Run("for i = 1, 50 do unit.skills:Add(i % 7) end unit.skills:Sort(function(a, b) return 1 end)");
    // The 3 entries from before and the 50 new ones must all be left. Nothing is said about their
    // order, since the answer 1 for any pair allows none.
    EXPECT_EQ(unit->skills.size(), 53u);

    Run("unit.rule = function(n) return n * 2 end");
    EXPECT_EQ(unit->Apply(21), 42);
    // Assigning nil empties the std::function, so Apply falls back to its -1.
    Run("unit.rule = Engine.Rule and nil");
    EXPECT_EQ(unit->Apply(21), -1);
}

TEST_F(Binding, EventsTakeAndGiveBackAFunction)
{
    Run("heard = ''; function hear(n, s) heard = heard .. n .. s end unit.onHit:Add(hear)");
    unit->onHit(4, "a");
    // The function crosses from Lua to C++ a second time here and must still be matched with the
    // one added. A std::function cannot be compared with another, so the match has to rest on the
    // Lua function behind it.
    Run("unit.onHit:Remove(hear)");
    unit->onHit(5, "b");
    EXPECT_EQ(Run("return heard").AsText(), "4a");
}

TEST_F(Binding, AClassOutOfReachShowsItsNearestBase)
{
    ScriptState state;
    // This state knows Unit but neither Boss nor Item, although all of them are described. The
    // unit therefore shows as a Unit, and rage is out of reach.
    state.Expose("Unit", *FindClass<Unit>());
    state.RunText("function take(unit) return unit.level == 1 and typeof(unit) == Unit and pcall(function() "
                  "return unit.rage end) == false end",
                  "test");
    EXPECT_TRUE(state.Find("take").Ask(unit.get()));
    // The last argument of find asks for a plain search; as a Lua pattern the brackets in the
    // message would be read as a capture.
    state.RunText(
        "function take(unit) local _, problem = pcall(function() return unit.rage end) "
        "return problem:find('Unit has no rage (scripts have no name for BindingTest.Boss)', 1, true) "
        "~= nil end",
        "test");
    EXPECT_TRUE(state.Find("take").Ask(unit.get()));
    state.RunText(
        "function take(item) return tostring(item):find('Item') and pcall(function() return item.id "
        "end) == false end",
        "test");
    // Item has no exposed base at all. The value can still be passed and printed, but reading a
    // member of it fails.
    EXPECT_TRUE(state.Find("take").Ask(std::make_shared<Item>(3)));
}

TEST_F(Binding, StructsAreCopiesAndSayWhereAWriteWouldBeLost)
{
    Run("unit.walk = {speed = 2, goal = {1, 2, 3}, stops = {4, 5}}");
    EXPECT_EQ(unit->walk.speed, 2);
    EXPECT_EQ(unit->walk.goal, Vector3(1, 2, 3));
    EXPECT_EQ(unit->walk.stops, (std::vector<int>{4, 5}));
    // Reading unit.walk yields a copy, so this write would vanish without a trace; an error is
    // raised instead. Assigning a whole table, as above, does reach the unit.
    EXPECT_THAT(scripts.ErrorOf("unit.walk.speed = 9"), HasSubstr("copy"));
    EXPECT_THAT(scripts.ErrorOf("unit.walk = {sped = 9}"), HasSubstr("no field sped"));
    EXPECT_TRUE(Run("local v = Vector3(1, 2, 3); v.x = 4; return v == Vector3(4, 2, 3)").AsBool());
    // Worked out: (0, 1, 0) + (1, 0, 0) is (1, 1, 0), doubled (2, 2, 0), less (1, 1, 1) gives (1,
    // 1, -1). A table of three numbers passes for a vector.
    EXPECT_TRUE(Run("return 2 * (Vector3.up + {1, 0, 0}) - Vector3.one == Vector3(1, 1, -1)").AsBool());
    EXPECT_THAT(scripts.ErrorOf("Vector3.zero.x = 1"), HasSubstr("copy"));
    EXPECT_THAT(scripts.ErrorOf("Vector3.Distance()"), HasSubstr("Engine.Vector3 is wanted"));
    EXPECT_EQ(Run("return tostring(Vector3(1, 2.5, -3))").AsText(), "(1, 2.5, -3)");
}

TEST_F(Binding, JsonIsTheSameValueOnBothSides)
{
    // Unlike a struct, the notes are a view: writes through the local variable change the unit's
    // own Json. An empty table turns into an object, not a list, and keys stay in the order in
    // which they were added.
    Run(R"(
        local notes = unit.notes
        notes.list = {1, {a = true}}
        notes.list:Add("x")
        notes.none = {}
        notes["Count"] = 12
    )");
    EXPECT_EQ(unit->notes.Write(), R"({"list":[1,{"a":true},"x"],"none":{},"Count":12})");
    EXPECT_EQ(Run("return unit.notes.list[2].a").AsBool(), true);
    EXPECT_EQ(Run("return unit.notes.Count + #unit.notes.list").AsInt(), 15);
    EXPECT_TRUE(Run("return unit.notes.missing == nil and unit.notes.list:ToTable()[2].a").AsBool());
    Run("local list = unit.notes.list list[1] = 2 list[#list] = 'y' list[#list + 1] = 'z'");
    EXPECT_EQ(unit->notes["list"].Write(), R"([2,{"a":true},"y","z"])");
    // The list has four entries now, so 5 would append. Position 6 would leave a gap and the
    // others are no positions at all.
    for (const char* const place : {"0", "-1", "6", "'a'"})
    {
        EXPECT_FALSE(Run(Concat("return pcall(function() unit.notes.list[", place, "] = 1 end)")).AsBool())
            << place;
    }
}

TEST_F(Binding, PlacesTurnsAndColoursAreCalculatedWith)
{
    // Rounds each number in the text to three decimals, so 0.70710678 reads 0.707 and tiny float
    // errors don't matter. Adding 0.5 before floor also turns a minus zero into 0. The outer
    // brackets in `show` drop the second result of gsub, the count of replacements.
    Run(R"(
        V2, V3, V4, Q, C = Engine.Vector2, Engine.Vector3, Engine.Vector4, Engine.Quaternion, Engine.Color
        function show(value)
            return (tostring(value):gsub('%-?%d[%d.e+-]*', function(n)
                return string.format('%g', math.floor(tonumber(n) * 1000 + 0.5) / 1000)
            end))
        end)");
    // The inputs are chosen so that mixed-up axes show. In the sum of constants, 8, 4, 2 and 1
    // give (12, 10, 9), which tells right, up and forward apart. For the two products of turns,
    // forward turned about y becomes (1, 0, 0), which the turn about x leaves alone; the other way
    // round x comes first and gives (0, -1, 0).
    const std::pair<const char*, const char*> cases[] = {
        {"V2(5, 7) + V2(1, 2)", "(6, 9)"},
        {"V2(5, 7) - V2(1, 2)", "(4, 5)"},
        {"V2(5, 7) * 2", "(10, 14)"},
        {"V2(3, 4).magnitude", "5"},
        {"V2(1, 2) == V2(1, 2)", "true"},
        {"V2(1, 2) == V2(1, 3)", "false"},
        {"V3(5, 7, 9) + V3(1, 2, 3)", "(6, 9, 12)"},
        {"V3(5, 7, 9) - V3(1, 2, 3)", "(4, 5, 6)"},
        {"V3(5, 7, 9) * 2", "(10, 14, 18)"},
        {"2 * V3(5, 7, 9)", "(10, 14, 18)"},
        {"V3(5, 7, 9) / 2", "(2.5, 3.5, 4.5)"},
        {"-V3(5, 7, 9)", "(-5, -7, -9)"},
        {"V3(2, 3, 6).magnitude", "7"},
        {"V3(0, 3, 4).normalized", "(0, 0.6, 0.8)"},
        {"V3.Distance(V3(1, 1, 1), V3(3, 4, 7))", "7"},
        {"V3.Angle(V3.up, V3(0, 1, 1))", "45"},
        {"V3.Lerp(V3(0, 2, 4), V3(4, 2, 0), 0.25)", "(1, 2, 3)"},
        {"V3.MoveTowards(V3(1, 0, 0), V3(9, 0, 0), 2)", "(3, 0, 0)"},
        {"V3.Dot(V3(1, 2, 3), V3(4, 5, 6))", "32"},
        {"V3.Cross(V3(1, 2, 3), V3(4, 5, 6))", "(-3, 6, -3)"},
        {"V3.zero + V3.one * 8 + V3.right * 4 + V3.up * 2 + V3.forward", "(12, 10, 9)"},
        {"V4(1, 2, 3, 4)", "(1, 2, 3, 4)"},
        {"V4(1, 2, 3, 4) == V4(1, 2, 3, 5)", "false"},
        {"Q.identity", "(0, 0, 0, 1)"},
        {"Q.Euler(10, 20, 30).eulerAngles", "(10, 20, 30)"},
        {"Q.Euler(0, 90, 0) * V3(1, 2, 3)", "(3, 2, -1)"},
        // The right one turns first.
        {"Q.Euler(90, 0, 0) * Q.Euler(0, 90, 0) * V3.forward", "(1, 0, 0)"},
        {"Q.Euler(0, 90, 0) * Q.Euler(90, 0, 0) * V3.forward", "(0, -1, 0)"},
        {"Q.AngleAxis(90, V3.up)", "(0, 0.707, 0, 0.707)"},
        {"Q.LookRotation(V3.right) * V3.forward", "(1, 0, 0)"},
        {"Q.LookRotation(V3.forward, V3.right) * V3.up", "(1, 0, 0)"},
        {"C(0.5, 0.25, 0.125)", "(0.5, 0.25, 0.125, 1)"},
        {"C(0.5, 0.25, 0.125, 0)", "(0.5, 0.25, 0.125, 0)"},
        {"C.white", "(1, 1, 1, 1)"},
        {"C.black", "(0, 0, 0, 1)"},
        {"C.clear", "(0, 0, 0, 0)"},
    };
    for (const auto& [expression, result] : cases)
    {
        EXPECT_EQ(Run(Concat("return show(", expression, ")")).AsText(), result) << expression;
    }
}

TEST_F(Binding, ListsAndMapsDoWhatScriptsAskOfThem)
{
    const auto read = [this](const char* script)
    {
        Run(script);
        return unit->skills;
    };
    // Each row starts from what the row before it left, so rows can't be reordered or dropped
    // alone. Insert(7, 8) meets a list of six and thus appends, and RemoveAll takes out 8, 5 and
    // 9.
    const std::pair<const char*, std::vector<int>> lists[]{
        {"unit.skills:AddRange({5, 4})", {3, 1, 2, 5, 4}},
        {"unit.skills:Insert(2, 9)", {3, 9, 1, 2, 5, 4}},
        {"unit.skills:Insert(7, 8)", {3, 9, 1, 2, 5, 4, 8}},
        {"unit.skills:Reverse()", {8, 4, 5, 2, 1, 9, 3}},
        {"removed = unit.skills:RemoveAll(function(n) return n > 4 end)", {4, 2, 1, 3}},
        {"even = unit.skills:FindAll(function(n) return n % 2 == 0 end)", {4, 2, 1, 3}},
        {"unit.skills:RemoveAt(1)", {2, 1, 3}},
        {"unit.skills:Sort(function(a, b) return a - b end)", {1, 2, 3}},
        {"sum = 0 unit.skills:ForEach(function(n) sum = sum + n end)", {1, 2, 3}},
        {"unit.skills:Clear()", {}}};
    for (const auto& [script, left] : lists)
    {
        EXPECT_EQ(read(script), left) << script;
    }
    // Three were removed, two are even, namely 4 and 2, and 1 + 2 + 3 makes 6.
    EXPECT_EQ(Run("return table.concat({removed, #even, even[1], even[2], sum}, ' ')").AsText(), "3 2 4 2 6");

    Run("unit.titles[7] = 'Guard' unit.titles[2] = 'Cook' unit.titles[5] = 'Smith'");
    // table.concat accepts nothing but a real table, so Keys must return one and not a view. The
    // order is that of the std::map, not of the assignments.
    EXPECT_EQ(Run("return table.concat(unit.titles:Keys(), ' ')").AsText(), "2 5 7");
    EXPECT_EQ(Run("return table.concat(unit.titles:Values(), ' ')").AsText(), "Cook Smith Guard");
    EXPECT_EQ(Run("unit.titles:Remove(5) return unit.titles.Count").AsInt(), 2);
    Run("unit.titles:Clear()");
    EXPECT_TRUE(unit->titles.empty());
}

TEST_F(Binding, WholeNumbersKeepAllTheirBits)
{
    // The LL suffix makes a 64-bit literal in LuaJIT; without it the literal itself would be
    // rounded before the comparison.
    EXPECT_TRUE(Run("return unit:Big() == 9007199254740993LL").AsBool());
    EXPECT_EQ(Run("return unit:Echo(-9007199254740993LL)").AsLong(), -9007199254740993);
    EXPECT_EQ(Run("return unit:Echo(unit:Big())").AsLong(), 9007199254740993);
    EXPECT_THAT(scripts.ErrorOf("unit.level = 3e10"), HasSubstr("does not fit"));
}

TEST_F(Binding, NodesRefuseNumbersBeyondTheirRange)
{
    const World world;
    Run("node = Engine.Node.Create('top'); Engine.Node.Create('child').parent = node; node.layer = 40");
    // The layer 40 is not an error but is brought down to 31. Children count from 0 here, unlike
    // the entries of lists.
    EXPECT_EQ(Run("return node.layer").AsInt(), 31);
    EXPECT_TRUE(Run("return node:GetChild(-1) == nil and node:GetChild(0).name == 'child'").AsBool());
}

TEST_F(Binding, ErrorsNameTheirPlace)
{
    // The leading line break in the first row proves that the line is counted, not fixed at 1. The
    // rows share one unit, so a rule set in one row is still there in the next. The rule that
    // calls Apply, which calls the rule, must end in an error before the stack is used up.
    const std::pair<const char*, const char*> cases[] = {
        {"\nunit.level = 'x'", "test:2: BindingTest.Boss.level: an int is wanted, not a text"},
        {"unit.levle = 3", "test:1: BindingTest.Boss has no field levle"},
        {"return unit.levle", "test:1: BindingTest.Boss has no levle"},
        {"unit:Apply(1, 2)", "invalid arguments to method: BindingTest.Boss.Apply: takes 1 arguments, not 2"},
        {"unit.Apply(1)", "with a colon"},
        {"unit:Fail()", "test:1: no luck"},
        {"return BindingTest.Unit.Mood.Angry", "has no Angry"},
        {"unit.walk.goal = 'x'", "copy"},
        {"Engine.Node.Create('n'):GetComponent('Button')", "a class is wanted, not a text"},
        {"Engine.Node.Create('n'):AddComponent(BindingTest.Boss)", "no such class of components"},
        {"Engine.Vector3('x', 2)", "argument 3: a double is wanted, not nothing"},
        {"unit.rule = function() error('deep') end unit:Apply(1)", "test:1: deep"},
        {"unit.rule = function(n) return unit:Apply(n) end unit:Apply(1)", "without end"},
        {"local t = {} t.t = t unit.notes = t", "stands inside itself"},
        {"BindingTest.Boss()", "cannot be made"},
        {"return require('ffi').new('int[3]')", "only 64-bit numbers"},
    };
    for (const auto& [text, expected] : cases)
    {
        EXPECT_THAT(scripts.ErrorOf(text), HasSubstr(expected)) << text;
    }
}

TEST_F(Binding, WorksInsideCoroutinesAndAfterTheStateIsGone)
{
    // The rule is called from C++ inside a coroutine, which must then still be able to yield. The
    // three steps give 2, 3 and 4, hence 234.
    EXPECT_EQ(Run(R"(
        unit.rule = function(n) return n + 1 end
        local steps = coroutine.wrap(function()
            for i = 1, 3 do coroutine.yield(unit:Apply(i)) end
        end)
        return steps() * 100 + steps() * 10 + steps()
    )")
                  .AsInt(),
              234);
    std::function<int(int)> rule = unit->rule;
    {
        Testing::Scripts other;
        other.Set("unit", *unit);
        other.Run("unit.rule = function(n) return 7 end");
        EXPECT_EQ(unit->Apply(1), 7);
        rule = unit->rule;
    }
    // The copied function outlives the script state it came from, which ended with the block
    // above. Calling it must throw instead of reaching into the closed state.
    EXPECT_THROW((void)rule(1), ConversionError);
}

} // namespace BindingTest
