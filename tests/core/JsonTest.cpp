#include "engine/core/Json.h"

#include <gtest/gtest.h>

using Engine::Json;
using Engine::JsonError;

TEST(Json, AValueWrittenIntoATreeIsTheValue)
{
    Json hero = Json::Object({{"level", 3}});
    Json tree = Json::Object();
    tree.Set("hero", hero);
    hero.Set("level", 4);
    EXPECT_EQ(tree["hero"]["level"].AsInt(), 4);
    tree["hero"].Set("star", 1);
    EXPECT_EQ(hero["star"].AsInt(), 1);

    Json copy = tree.Clone();
    hero.Set("level", 5);
    EXPECT_EQ(copy["hero"]["level"].AsInt(), 4);
}

TEST(Json, EmptyBecomesWhatIsWrittenAndNullRefuses)
{
    Json object = Json::Empty();
    const Json shared = object;
    object.Set("a", 1);
    EXPECT_TRUE(shared.IsObject());
    Json array = Json::Empty();
    array.Append("x");
    EXPECT_TRUE(array.IsArray());

    Json null;
    EXPECT_TRUE(null["a"]["b"].IsNull());
    EXPECT_THROW(null.Set("a", 1), JsonError);
    EXPECT_THROW(Json(3).Set("a", 1), JsonError);
    EXPECT_THROW(array.Set("a", 1), JsonError);
}

TEST(Json, AValueInsideItselfIsAnErrorToWalkThrough)
{
    Json ring = Json::Object();
    ring.Set("me", ring);
    EXPECT_THROW((void)ring.Write(), JsonError);
    EXPECT_THROW((void)ring.Clone(), JsonError);
    Json other = Json::Object();
    other.Set("me", other);
    EXPECT_THROW((void)(ring == other), JsonError);
    other.Clear();
    ring.Clear(); // or it would keep itself
}

TEST(Json, MembersKeepTheirPlaceAlsoInLargeObjects)
{
    Json object = Json::Object();
    for (int i = 0; i < 100; ++i)
    {
        object.Set("k" + std::to_string(i), i);
    }
    object.Set("k50", "new");
    EXPECT_EQ(object.KeyAt(50), "k50");
    EXPECT_EQ(object.At(50).AsText(), "new");
    EXPECT_TRUE(object.Remove("k10"));
    EXPECT_FALSE(object.Has("k10"));
    EXPECT_EQ(object["k99"].AsInt(), 99);
    EXPECT_EQ(object.KeyAt(10), "k11");
    for (int i = 11; i < 100; ++i)
    {
        object.Remove("k" + std::to_string(i));
    }
    EXPECT_EQ(object.Size(), 10u);
    EXPECT_EQ(object["k9"].AsInt(), 9);
}

/// Whoever knows std::hash makes as many names as he likes for which it is 0, and sends them to a server.
TEST(Json, NobodyCanChooseNamesThatTakeForEver)
{
    constexpr size_t count = 30'000;
    constexpr uint64_t factor = 0xc6a4a7935bd1e995;
    uint64_t inverse = factor;
    for (int i = 0; i < 5; ++i)
    {
        inverse *= 2 - factor * inverse;
    }
    const auto mix = [](uint64_t number) { return number ^ number >> 47; }; // twice is nothing
    std::vector<std::string> names;
    for (uint64_t i = 10'000'000; names.size() < count; ++i)
    {
        std::string name = std::to_string(i) + "12345678";
        uint64_t half = 0;
        std::memcpy(&half, name.data(), sizeof(half));
        half = (0xc70f6907 ^ name.size() * factor ^ mix(half * factor) * factor) * factor;
        half = mix(half * inverse) * inverse;
        std::memcpy(name.data() + sizeof(half), &half, sizeof(half));
        if (std::ranges::none_of(name, [](uint8_t c) { return c < ' ' || c == '"' || c == '\\'; }))
        {
            names.push_back(name);
        }
    }
    ASSERT_EQ(std::hash<std::string>()(names.front()), 0u);
    ASSERT_EQ(std::hash<std::string>()(names.back()), 0u);
    std::string text;
    for (const std::string& name : names)
    {
        text += (text.empty() ? "{\"" : ",\"") + name + "\":1";
    }
    const auto start = std::chrono::steady_clock::now();
    const auto json = Json::Parse(text + "}");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1));
    ASSERT_TRUE(json);
    EXPECT_EQ(json->Size(), count);
    EXPECT_EQ((*json)[names.back()], Json(1));
}

TEST(Json, WhatWasReadGrowsAndShrinksLikeAnyOther)
{
    Json json = *Json::Parse(R"({"a":["x","y","z"],"b":[],"c":{"d":"e"}})");
    Json a = json["a"];
    a.RemoveAt(1);
    a.Insert(0, "w");
    a.Append(1);
    json["b"].Append(json["c"]);
    json["c"].Set("f", "g");
    EXPECT_TRUE(json.Remove("c"));
    json.Set("h", json["b"].At(0)["f"]);
    EXPECT_EQ(json.Write(), R"({"a":["w","x","z",1],"b":[{"d":"e","f":"g"}],"h":"g"})");
    a.Assign(json["b"]);
    json["b"].Clear();
    EXPECT_EQ(json.Write(), R"({"a":[{"d":"e","f":"g"}],"b":[],"h":"g"})");
}

TEST(Json, NothingIsBeyondTheLastItem)
{
    for (Json json : {Json::Array({1, 2}), Json::Object({{"a", 1}, {"b", 2}})})
    {
        const std::string before = json.Write();
        EXPECT_TRUE(json.At(2).IsNull());
        EXPECT_FALSE(json.RemoveAt(2));
        EXPECT_THROW(json.SetAt(2, 3), JsonError);
        EXPECT_THROW(json.Insert(3, 3), JsonError);
        EXPECT_THROW((void)json.KeyAt(2), JsonError);
        EXPECT_EQ(json.Write(), before);
        EXPECT_TRUE(json.RemoveAt(1));
        EXPECT_EQ(json.Size(), 1u);
    }
}

TEST(Json, TypedReadsAreStrict)
{
    const Json json = *Json::Parse(R"({"i": 3, "l": 3000000000, "d": 3.0, "t": "3", "b": true, "n": null})");
    EXPECT_EQ(json["i"].AsInt(), 3);
    EXPECT_EQ(json["i"].AsLong(), 3);
    EXPECT_EQ(json["l"].AsLong(), 3'000'000'000);
    EXPECT_THROW((void)json["l"].AsInt(), JsonError);
    EXPECT_TRUE(json["d"].IsDouble());
    EXPECT_THROW((void)json["d"].AsInt(), JsonError);
    EXPECT_THROW((void)json["t"].AsInt(), JsonError);
    EXPECT_THROW((void)json["missing"].AsBool(), JsonError);
    EXPECT_EQ(json["t"].AsNumber(), 3);
    EXPECT_TRUE(json["n"].IsNull());
    EXPECT_EQ(json["d"].ToText(), "3");
    EXPECT_EQ(json["b"].ToText(), "True");
}

TEST(Json, AMissingMemberIsNamed)
{
    const Json hero = Json::Object({{"id", 5}});
    try
    {
        (void)hero["level"].AsInt();
        FAIL();
    }
    catch (const JsonError& error)
    {
        EXPECT_NE(std::string(error.what()).find("\"level\""), std::string::npos) << error.what();
    }
}

TEST(Json, WrittenTextReadsBackWithTheSameKinds)
{
    const std::string text = R"({"a":[1,2.0,"ü\n\u0001"],"b":{},"c":9007199254740993,"d":null,"e":false})";
    const Json json = *Json::Parse(text);
    EXPECT_EQ(json.Write(), text);
    EXPECT_TRUE(*Json::Parse(json.Write(true)) == json);
}

TEST(Json, NumbersAtTheEndsOfTheirRange)
{
    const std::vector<std::pair<const char*, double>> numbers{
        {"9.999999999999999e-336", 0},
        {"0e55", 0},
        {"-0.0e-99999999999999999999", 0},
        {"1e-99999999999999999999", 0},
        {"0.00012e-321", 0},
        {"4.9e-324", 4.9e-324},
        {"1.7976931348623157e308", 1.7976931348623157e308},
        {"18446744073709551616", 18446744073709551616.0},
        {"0.1", 0.1},
        {"-12.5E+1", -125}};
    for (const auto& [text, value] : numbers)
    {
        const auto json = Json::Parse(text);
        ASSERT_TRUE(json) << text;
        EXPECT_EQ(json->AsDouble(), value) << text;
    }
    EXPECT_FALSE(Json::Parse("[1e309]"));
    EXPECT_FALSE(Json::Parse("[123e99999999999999999999]"));
    EXPECT_EQ(Json::Parse("-2147483648")->AsInt(), std::numeric_limits<int32_t>::min());
    EXPECT_TRUE(Json::Parse("2147483648")->IsLong());
}

TEST(Json, EscapesAreDecodedWhereTheyStand)
{
    const std::vector<std::pair<const char*, const char*>> texts{
        {R"("a\"\\\/\b\f\n\r\tz")", "a\"\\/\b\f\n\r\tz"},
        {R"("\u00e9\u4E2d.")", "\xC3\xA9\xE4\xB8\xAD."},
        {R"("\ud83d\ude00")", "\xF0\x9F\x98\x80"},
        {R"("\ude00!")", "\xEF\xBF\xBD!"}}; // half a letter
    for (const auto& [text, value] : texts)
    {
        const auto json = Json::Parse(text);
        ASSERT_TRUE(json) << text;
        EXPECT_EQ(json->AsText(), value);
    }
    for (const char* text :
         {R"("\x")", R"("\u12")", R"("\u12 4")", R"("\ud83d")", R"("\ud83d\u0041")", R"("\)", "\"\n\""})
    {
        EXPECT_FALSE(Json::Parse(text)) << text;
    }
}

TEST(Json, NumbersWithoutAJsonFormAreWrittenAsNull)
{
    const double infinity = std::numeric_limits<double>::infinity();
    const Json json = Json::Object({{"a", std::nan("")}, {"b", Json::Array({1, -infinity})}});
    EXPECT_EQ(json.Write(), R"({"a":null,"b":[1,null]})");
}

TEST(Json, BrokenTextsSayWhatIsWrong)
{
    for (const char* text : {"", "{", "[1,]", "{\"a\" 1}", "nul", "{} x", "\"\xff"})
    {
        std::string error;
        EXPECT_FALSE(Json::Parse(text, &error)) << text;
        EXPECT_FALSE(error.empty()) << text;
    }
    EXPECT_FALSE(Json::Parse(std::string(100'000, '[')));
}
