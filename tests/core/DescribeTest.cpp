#include "engine/core/Describe.h"
#include "engine/core/Event.h"
#include "engine/core/Json.h"
#include "engine/core/Math.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace DescribeTest
{

using namespace Engine;

class Animal : public Object
{
public:
    enum class Mood
    {
        Calm,
        Wild = 7
    };
    int legs = 4;
    std::vector<std::string> names;
    Mood mood = Mood::Calm;
    Ref<Animal> friendOf;
    Json notes;

    std::string Speak(int times) const { return std::string(static_cast<size_t>(times), '!'); }
    std::string Speak(const std::string& word) { return word; }
    void Meet(Animal& other) { friendOf = &other; }
    Vector3 GetPlace() const { return place; }
    void SetPlace(Vector3 value) { place = value; }

private:
    DESCRIBED;
    Vector3 place;
    int secret = 5;
};

class Wolf : public Animal
{
public:
    int Count(const std::function<bool(int)>& test) { return test(3) + test(4) * 10; }
};

struct Plan
{
    int steps = 0;
    explicit Plan(int steps) : steps(steps) {}
};

Value Call(const Class& type, void* self, const char* name, std::vector<Value> arguments)
{
    return type.FindFunctions(name, arguments.size()).at(0)->thunk(self, arguments);
}

} // namespace DescribeTest

DESCRIBE(DescribeTest::Animal, Engine::Object)
{
    Field("legs", &Self::legs);
    Field("names", &Self::names);
    Field("mood", &Self::mood);
    Field("friendOf", &Self::friendOf);
    Field("notes", &Self::notes);
    Field("secret", &Self::secret);
    Stored("place", &Self::GetPlace, &Self::SetPlace);
    Method<std::string(int) const>("Speak", &Self::Speak);
    Method<std::string(const std::string&)>("Speak", &Self::Speak);
    Method("Meet", &Self::Meet);
    Method(
        "Double", +[](Self& self, int n) { return self.legs * n; });
    Enum<Self::Mood>("Mood", {{"Calm", Self::Mood::Calm}, {"Wild", Self::Mood::Wild}});
    Constant("Kingdom", "animals");
}

DESCRIBE(DescribeTest::Wolf, DescribeTest::Animal)
{
    Method("Count", &Self::Count);
}

DESCRIBE(DescribeTest::Plan)
{
    Constructor<int>();
    Field("steps", &Self::steps);
}

namespace DescribeTest
{

/// It comes with the class around it, which is only described when somebody wants it.
TEST(ClassesDeathTest, AnEnumerationInsideAClassIsFoundByWhoeverAsksFirst)
{
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // a program of its own, in which nobody has asked yet
    const auto ask = []
    {
        const pid_t other = fork(); // who asks by name; this one asks by type
        const Class* const found =
            other == 0 ? Class::Find("DescribeTest.Animal.Mood") : Class::Find(typeid(Animal::Mood));
        int status = 0;
        std::_Exit(found == nullptr || (other != 0 && waitpid(other, &status, 0) != other) || status != 0);
    };
    EXPECT_EXIT(ask(), testing::ExitedWithCode(0), "");
}

TEST(Describe, FieldsAreReadAndWrittenByName)
{
    Wolf wolf;
    const Class& type = *Class::Find("Wolf");
    EXPECT_EQ(&type, Class::Find("DescribeTest.Wolf"));
    EXPECT_EQ(type.GetName(), "DescribeTest.Wolf");
    const auto set = [&](const char* name, const Value& value)
    { type.FindMember(name)->set(&wolf, std::span(&value, 1)); };
    set("legs", Value::OfDouble(3.7));
    EXPECT_EQ(wolf.legs, 3);
    set("names", Value::OfList({Value::OfText("a"), Value::OfText("b")}));
    EXPECT_EQ(wolf.names, (std::vector<std::string>{"a", "b"}));
    set("place", ToValue(Vector3(1, 2, 3)));
    EXPECT_EQ(wolf.GetPlace(), Vector3(1, 2, 3));
    EXPECT_THROW(set("legs", Value::OfText("3")), ConversionError);
    EXPECT_EQ(type.FindMember("secret")->get(&wolf).AsInt(), 5);
    EXPECT_EQ(Class::Find("DescribeTest.Animal.Mood")->FindEnumerator("Wild"), 7);
}

TEST(Describe, MethodsTakeObjectsAndOverloads)
{
    Wolf wolf;
    Wolf other;
    const Class& type = *FindClass<Wolf>();
    EXPECT_EQ(type.FindFunctions("Speak", 1).size(), 2u);
    EXPECT_EQ(type.FindFunctions("Speak", 1)[0]->thunk(&wolf, std::array{Value::OfInt(2)}).AsText(), "!!");
    Call(type, &wolf, "Meet", {Value::OfObject(&other)});
    EXPECT_EQ(wolf.friendOf, &other);
    EXPECT_THROW(Call(type, &wolf, "Meet", {Value()}), ConversionError);
    EXPECT_EQ(Call(type, &wolf, "Double", {Value::OfInt(5)}).AsInt(), 20);

    // What comes back is the object's own class, whatever the declared one.
    const Value back = type.FindMember("friendOf")->get(&wolf);
    EXPECT_EQ(back.GetClass(), &type);

    const Value plan = Call(*FindClass<Plan>(), nullptr, "new", {Value::OfInt(4)});
    EXPECT_EQ(FromValue<std::shared_ptr<Plan>>(plan)->steps, 4);
    EXPECT_THROW((void)FromValue<Animal*>(plan), ConversionError);
    EXPECT_THROW((void)Value::OfInt(3).AsFunction(), ConversionError);
    EXPECT_THROW((void)Value::OfInt(3).AsList(), ConversionError);
}

TEST(Describe, AFunctionValueIsCalledForItsResult)
{
    Wolf wolf;
    const Value isEven = ToValue(std::function<bool(int)>([](int n) { return n % 2 == 0; }));
    EXPECT_EQ(Call(*FindClass<Wolf>(), &wolf, "Count", {isEven}).AsInt(), 10);
}

TEST(Describe, WhatHoldsNothingStaysEmptyOnItsWay)
{
    using Validate = Delegate<std::string(std::string)>;
    EXPECT_FALSE(FromValue<Validate>(ToValue(Validate()))); // a copy of a part would refuse everything
    EXPECT_EQ(FromValue<std::shared_ptr<Plan>>(ToValue(Json())), nullptr);
}

TEST(Describe, ValuesAreEqualWhenTheyMeanTheSame)
{
    Wolf wolf;
    Wolf other;
    const auto plan = std::make_shared<Plan>(3);
    // Those of a line are equal to each other and to no others.
    const std::vector<std::vector<Value>> lines{
        {Value(), Value()},
        {Value::OfBool(true), Value::OfBool(true)},
        {Value::OfBool(false)},
        {Value::OfInt(1), Value::OfLong(1), Value::OfFloat(1), Value::OfDouble(1)},
        {Value::OfDouble(1.5), Value::OfFloat(1.5f)},
        {Value::OfLong(9007199254740992)},
        {Value::OfLong(9007199254740993)},
        {Value::OfText("1"), Value::OfText("1")},
        {ToValue(std::vector<int>{1, 2}), ToValue(std::vector<double>{1, 2}), ToValue(Json::Array({1, 2}))},
        {ToValue(std::vector<int>{2, 1})},
        {ToValue(std::map<std::string, int>{{"a", 1}}), ToValue(Json::Object({{"a", 1}}))},
        {ToValue(std::map<std::string, int>{{"b", 1}})},
        {ToValue(Vector2(1, 2)), ToValue(Vector2(1, 2))},
        {ToValue(Vector3(1, 2, 3)), ToValue(Vector3(1, 2, 3))},
        {ToValue(Vector3(1, 2, 4))},
        {ToValue(Vector4(1, 2, 3, 4)), ToValue(Vector4(1, 2, 3, 4))},
        {Value::OfObject(&wolf), Value::OfObject(&wolf, FindClass<Animal>())},
        {Value::OfObject(&other)},
        {ToValue(plan), ToValue(plan)},
        {ToValue(std::make_shared<Plan>(3))},
        {Value::OfClass(FindClass<Wolf>()), Value::OfClass(FindClass<Wolf>())},
        {Value::OfClass(FindClass<Animal>())},
    };
    for (size_t i = 0; i < lines.size(); ++i)
    {
        for (size_t j = 0; j < lines.size(); ++j)
        {
            for (const Value& a : lines[i])
            {
                for (const Value& b : lines[j])
                {
                    EXPECT_EQ(a == b, i == j)
                        << a.Describe() << " of line " << i << ", " << b.Describe() << " of line " << j;
                }
            }
        }
    }
}

TEST(Describe, ANumberThatDoesNotFitIsNamed)
{
    try
    {
        (void)Value::OfDouble(3e10).AsInt();
        FAIL();
    }
    catch (const ConversionError& error)
    {
        EXPECT_STREQ(error.what(), "30000000000 does not fit an int");
    }
}

TEST(Ref, SharedObjectsLetGoOnAnotherThreadConfuseNobody)
{
    constexpr size_t count = 20000;
    std::vector<std::shared_ptr<Engine::Object>> given;
    for (size_t i = 0; i < count; ++i)
    {
        given.push_back(std::make_shared<Engine::Object>());
    }
    std::vector<std::unique_ptr<Engine::Object>> own;
    std::thread other([&given] { given.clear(); });
    for (size_t i = 0; i < count; ++i)
    {
        own.push_back(std::make_unique<Engine::Object>());
    }
    other.join();
    for (const auto& object : own)
    {
        ASSERT_EQ(Engine::Ref(*object).Get(), object.get());
    }
}

TEST(Ref, ReadsNullAfterTheObjectIsGone)
{
    auto wolf = std::make_unique<Wolf>();
    const Ref<Animal> ref = wolf.get();
    const Value value = Value::OfObject(wolf.get());
    EXPECT_EQ(ref->legs, 4);
    wolf.reset();
    const Wolf next{}; // takes the same slot
    EXPECT_FALSE(ref);
    EXPECT_TRUE(value.IsGone());
}

class Listener : public Object
{
public:
    void Hear(int n)
    {
        heard.push_back(n);
        if (onHear)
        {
            onHear();
        }
    }
    std::vector<int> heard;
    std::function<void()> onHear;
};

TEST(Event, RunsTheListAsItStoodButNotTheGone)
{
    Event<int> event;
    Listener first;
    Listener removed;
    auto gone = std::make_unique<Listener>();
    event.Add<&Listener::Hear>(first);
    event.Add<&Listener::Hear>(removed);
    event.Add<&Listener::Hear>(*gone);
    first.onHear = [&]
    {
        event.Remove<&Listener::Hear>(removed);
        event.Add<&Listener::Hear>(first);
        gone.reset();
        first.onHear = nullptr;
    };
    event(1);
    EXPECT_EQ(first.heard, (std::vector<int>{1}));
    EXPECT_EQ(removed.heard, (std::vector<int>{1}));
    event(2);
    EXPECT_EQ(first.heard, (std::vector<int>{1, 2, 2}));
    EXPECT_EQ(removed.heard, (std::vector<int>{1}));
}

} // namespace DescribeTest
