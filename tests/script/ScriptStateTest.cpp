/*
 * Tries the script state on its own, without the game: where modules come from, the bundled
 * struct, pb, cjson and lpeg modules, and functions that cross between Lua and C++. The fixture
 * answers requests for source from a map in memory, so a test adds a module by writing to files.
 * Most checks run a short script through the Scripts helper and read its value, or ask for the
 * error it raises. Globals set by one script stay for the next in the same test, and several tests
 * build on that.
 */
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Time.h"
#include "tests/support/Scripts.h"

#include <fstream>
#include <gmock/gmock.h>
#include <google/protobuf/descriptor.pb.h>
#include <gtest/gtest.h>

namespace
{

using namespace Engine;
using testing::HasSubstr;

class ScriptStateTest : public testing::Test
{
protected:
    ScriptStateTest()
    {
        // The first function gives the source for a name, or nothing; the second gives the words
        // that a failed require adds to its error. Names arrive with slashes: require('a.b') asks
        // for a/b.
        scripts.state.SetSource({[this](const std::string& name)
                                 {
                                     const auto found = files.find(name);
                                     return found == files.end() ? std::nullopt
                                                                 : std::optional(found->second);
                                 },
                                 [](const std::string& name) { return "\n\tno file '" + name + "'"; }});
        for (const char* module : {"struct", "pb", "lpeg", "cjson", "cjson.safe"})
        {
            scripts.state.OpenModule(module);
        }
    }

    // Declared before scripts, and so destroyed after it, because the source function reads this
    // map through the fixture.
    std::map<std::string, std::string> files;
    Testing::Scripts scripts;
};

TEST_F(ScriptStateTest, ItsSourceIsTheOnlyOne)
{
    files["ui/login"] = "runs = (runs or 0) + 1; return {name = ...}";
    files["broken"] = "\n\nlocal = 3";
    // The chunk counts its runs and returns the name it was given. Two requires run it once, as
    // the second gets the kept table: the name twice, then 1.
    EXPECT_EQ(scripts.Run("return require('ui.login').name .. require('ui.login').name .. runs").AsText(),
              "ui.loginui.login1");
    // Once forgotten, the module runs again, which makes 2. dofile runs the source without looking
    // at what is kept, which makes 3; loadfile gives nil for an unknown name instead of raising.
    scripts.state.Forget("ui.login");
    scripts.state.Require("ui.login");
    EXPECT_EQ(scripts.Run("dofile('ui/login'); return loadfile('none') == nil and runs").AsInt(), 3);
    EXPECT_THAT(scripts.ErrorOf("require('a.b')"), HasSubstr("no file 'a/b'"));
    EXPECT_THAT(scripts.ErrorOf("require('broken')"), HasSubstr("broken.lua:3:"));
    EXPECT_THROW(scripts.state.Run("none"), std::runtime_error);

    const std::string stray = "strayModule"; // in the folder that the program was started in
    // Lua's usual search path includes the working folder, where this file would be found. The
    // stream is a temporary and closes at the end of the statement, so the file is complete before
    // require looks.
    std::ofstream(stray + ".lua") << "return 1";
    EXPECT_THAT(scripts.ErrorOf("require('" + stray + "')"), HasSubstr("not found"));
    std::filesystem::remove(stray + ".lua");
}

TEST_F(ScriptStateTest, StructPacksWhatOthersWrote)
{
    scripts.Run("struct = require('struct')");
    // The order of bytes can change within a format: 258 is 0x0102 and gives 01 02 after >, while
    // -2 gives fe ff ff ff after <. Padding needs a !: with !4 the int after one byte starts at
    // offset 4, without it 'iH' takes just 6 bytes. 2^64 - 2048 is the largest double below 2^64.
    const std::pair<const char*, const char*> cases[] = {
        {"struct.pack('>I2<i4b', 258, -2, -1)", "\\x01\\x02\\xfe\\xff\\xff\\xff\\xff"},
        {"struct.pack('<iH', 1, 2)", "\\x01\\0\\0\\0\\x02\\0"},
        {"struct.pack('!4bi4', 1, 2)", "\\x01\\0\\0\\0\\x02\\0\\0\\0"},
        {"struct.pack('sBc0', 'ab', 2, 'cd')", "ab\\0\\x02cd"},
        {"struct.pack('>l', -2^63)", "\\x80\\0\\0\\0\\0\\0\\0\\0"},
        {"struct.pack('>L', 2^64 - 2048)", "\\xff\\xff\\xff\\xff\\xff\\xff\\xf8\\0"},
        {"struct.pack('>d', 1.5)", "\\x3f\\xf8\\0\\0\\0\\0\\0\\0"},
        {"struct.pack('> f h', -1.5, 3)", "\\xbf\\xc0\\0\\0\\0\\x03"},
    };
    for (const auto& [call, bytes] : cases)
    {
        // The doubled backslashes leave the escapes to Lua, whose \x takes exactly two digits; C++
        // would read \x02cd as one long number.
        EXPECT_TRUE(scripts.Run(std::string("return ") + call + " == '" + bytes + "'").AsBool()) << call;
    }
    // When unpacking, c0 takes its length from the number before it and uses that number up, so
    // the 2 is not among the results. The data has 2 + 3 + 1 + 2 = 8 bytes, so the next position
    // is 9.
    EXPECT_EQ(scripts
                  .Run("local a, b, c, next = struct.unpack('>i2sBc0', '\\xff\\xfeab\\0\\x02cd') "
                       "return a .. b .. c .. next")
                  .AsText(),
              "-2abcd9");
    // One byte, 7 of padding up to the boundary of 8, then 8 for the number: 16.
    EXPECT_EQ(scripts.Run("return struct.size('!8bi8')").AsInt(), 16);
    EXPECT_EQ(scripts
                  .Run("local a, b, c = struct.unpack('<fdL', struct.pack('<fdL', 0.25, -7.5, 9)) "
                       "return a .. ' ' .. b .. ' ' .. tonumber(c)")
                  .AsText(),
              "0.25 -7.5 9");
    // Among these are data that ends too early, numbers and sizes out of range, a missing end of
    // text, an alignment of 3, and sizes that cannot be known without the data. Steps of 2048 are
    // the finest a double has just beyond 2^63, so -2^63 - 2048 is the first value too low.
    for (const char* broken :
         {"struct.unpack('i4', 'abc')", "struct.unpack('s', 'abc')", "struct.unpack('Bc0', '\\xffab')",
          "struct.unpack('i4', 'abcd', 1e300)", "struct.pack('i99', 1)", "struct.pack('i4', 1e300)",
          "struct.pack('L', 2^64)", "struct.pack('l', -2^63 - 2048)", "struct.unpack('', 'ab', 4)",
          "struct.pack('c9', 'a')", "struct.size('Bs')", "struct.size('Bc0')", "struct.size('y')",
          "struct.size('!3i')", "struct.size('i99999999999')"})
    {
        EXPECT_THAT(scripts.ErrorOf(broken), HasSubstr("struct:")) << broken;
    }
}

TEST_F(ScriptStateTest, MessagesOfASchemaGoThereAndBack)
{
    google::protobuf::FileDescriptorSet schema;
    google::protobuf::FileDescriptorProto* file = schema.add_file();
    file->set_name("test.proto");
    file->set_package("test");
    google::protobuf::DescriptorProto* message = file->add_message_type();
    message->set_name("Hero");
    using Field = google::protobuf::FieldDescriptorProto;
    // Fields are numbered in the order of the calls: the new one is already counted in field_size,
    // so the first gets 1.
    const auto add = [&](const char* name, Field::Type type, Field::Label label)
    {
        Field* field = message->add_field();
        field->set_name(name);
        field->set_number(message->field_size());
        field->set_type(type);
        field->set_label(label);
        field->set_type_name(type == Field::TYPE_MESSAGE ? ".test.Hero" : "");
    };
    add("id", Field::TYPE_INT64, Field::LABEL_REQUIRED);
    add("name", Field::TYPE_STRING, Field::LABEL_OPTIONAL);
    add("skills", Field::TYPE_UINT32, Field::LABEL_REPEATED);
    add("team", Field::TYPE_MESSAGE, Field::LABEL_REPEATED);
    // set_type_name marks the name as present whatever it holds, and protobuf refuses one on a
    // scalar field, so it has to be cleared there.
    for (int i = 0; i < message->field_size(); ++i)
    {
        if (message->field(i).type() != Field::TYPE_MESSAGE)
        {
            message->mutable_field(i)->clear_type_name();
        }
    }
    // In a descriptor a map is a repeated message marked as map_entry, with key as field 1 and
    // value as field 2. protobuf wants it nested and named after its field, so ranks needs
    // RanksEntry.
    google::protobuf::DescriptorProto* entry = message->add_nested_type(); // map<int32, string> ranks
    entry->set_name("RanksEntry");
    entry->mutable_options()->set_map_entry(true);
    for (const auto& [name, type] : {std::pair("key", Field::TYPE_INT32), {"value", Field::TYPE_STRING}})
    {
        Field* field = entry->add_field();
        field->set_name(name);
        field->set_number(entry->field_size());
        field->set_type(type);
        field->set_label(Field::LABEL_OPTIONAL);
    }
    add("ranks", Field::TYPE_MESSAGE, Field::LABEL_REPEATED);
    // add names Hero as the type of any message field; here the entry takes its place.
    message->mutable_field(message->field_size() - 1)->set_type_name(".test.Hero.RanksEntry");

    google::protobuf::EnumDescriptorProto* rank = file->add_enum_type();
    rank->set_name("Rank");
    for (const char* name : {"NONE", "KNIGHT"})
    {
        google::protobuf::EnumValueDescriptorProto* value = rank->add_value();
        value->set_name(name);
        // Counted after the value is added, so NONE is 0 and KNIGHT is 1.
        value->set_number(rank->value_size() - 1);
    }
    add("total", Field::TYPE_UINT64, Field::LABEL_OPTIONAL);
    add("share", Field::TYPE_DOUBLE, Field::LABEL_OPTIONAL);
    add("speed", Field::TYPE_FLOAT, Field::LABEL_REPEATED);
    add("isOn", Field::TYPE_BOOL, Field::LABEL_OPTIONAL);
    add("rank", Field::TYPE_ENUM, Field::LABEL_REPEATED);
    // Total to rank are the last five of ten fields, indexes 5 to 9. The enum among them gets its
    // own type name right after.
    for (int i = message->field_size() - 5; i < message->field_size(); ++i)
    {
        message->mutable_field(i)->clear_type_name();
    }
    message->mutable_field(message->field_size() - 1)->set_type_name(".test.Rank");

    scripts.Set("schema", schema.SerializeAsString());
    // An enum value may be given by its name or its number, and decoding gives numbers for both:
    // KNIGHT and 0 come back as 1 and 0.
    EXPECT_EQ(scripts
                  .Run(R"(
        local pb = require("pb")
        pb.load(schema)
        local all = pb.decode("test.Hero", pb.encode("test.Hero",
            {id = 1, total = 77, share = 0.1, speed = {0.5, -2}, isOn = true, rank = {"KNIGHT", 0}}))
        return tonumber(all.total) .. ' ' .. all.share .. ' ' .. all.speed[1] .. ' ' .. all.speed[2] .. ' '
            .. tostring(all.isOn) .. ' ' .. all.rank[1] .. ' ' .. all.rank[2]
    )")
                  .AsText(),
              "77 0.1 0.5 -2 true 1 0");
    // 9007199254740993 is 2^53 + 1, which no double holds, so the id has to stay a 64-bit integer
    // all the way. The unset name has to decode as a text, since joining nil would raise. After
    // the id come the count 2, the second skill 5 and Ann. The global data is cut short by a case
    // further down.
    EXPECT_EQ(scripts
                  .Run(R"(
        local pb = require("pb")
        data = pb.encode("test.Hero", {id = 9007199254740993LL, skills = {4, 5}, team = {{id = 7, name = "Ann"}}})
        local hero = pb.decode("test.Hero", data)
        return tostring(hero.id) .. hero.name .. #hero.skills .. hero.skills[2] .. hero.team[1].name
    )")
                  .AsText(),
              "9007199254740993LL25Ann");
    // A table without gaps is a map too.
    for (const char* ranks : {"{'a', 'b'}", "{[2] = 'b', [7] = 'c'}"})
    {
        // In {'a', 'b'} the keys are 1 and 2, so index 2 gives b for either table.
        EXPECT_EQ(scripts
                      .Run(Concat("local pb = require('pb') return pb.decode('test.Hero', "
                                  "pb.encode('test.Hero', {id = 1, ranks = ",
                                  ranks, "})).ranks[2]"))
                      .AsText(),
                  "b");
    }
    const std::pair<const char*, const char*> cases[] = {
        {"pb.decode('test.Hero', data:sub(1, -3))", "no test.Hero"},
        {"pb.encode('test.Hero', {id = 1, nam = 2})", "no field nam"},
        {"pb.encode('test.Hero', {id = 1, rank = {'KING'}})", "there is no KING"},
        {"pb.encode('test.Hero', {id = 1, skills = {-1}})", "does not fit"},
        {"pb.encode('test.Hero', {})", "lacks id"},
        {"pb.encode('test.None', {})", "test.None"},
        {"pb.load('no schema')", "schema"},
    };
    for (const auto& [call, expected] : cases)
    {
        EXPECT_THAT(scripts.ErrorOf(std::string("local pb = require('pb') ") + call), HasSubstr(expected))
            << call;
    }
}

TEST_F(ScriptStateTest, DelegatesCallWithTheirReceiver)
{
    scripts.state.ExposeDelegate("Panel.ClickHandler");
    // The function gets the panel as self, so 40 + 2 gives 42. Without a receiver, as in the check
    // below, the argument comes first.
    const auto click = FromValue<std::function<int(int)>>(scripts.Run(R"(
        local panel = {base = 40}
        function panel:Click(n) return self.base + n end
        return Panel.ClickHandler(panel.Click, panel)
    )"));
    EXPECT_EQ(click(2), 42);
    EXPECT_EQ(scripts.Run("return Panel.ClickHandler(function(n) return n end)(7)").AsInt(), 7);
}

TEST_F(ScriptStateTest, AFunctionThatNobodyHoldsIsCollectedWithItsReceiver)
{
    scripts.state.ExposeDelegate("Panel.ClickHandler");
    const auto make = [this]
    {
        // The table held has weak values, so it watches the receiver and the captured kept without
        // keeping them alive. It is made once: after the second call it still watches the pair of
        // the first.
        return FromValue<std::function<int(int)>>(scripts.Run(R"(
            local panel, kept = {}, {}
            held = held or setmetatable({panel, kept}, {__mode = 'v'})
            return Panel.ClickHandler(function(self, n) return kept and n end, panel)
        )"));
    };
    const auto countHeld = [this]
    {
        return scripts
            .Run("collectgarbage() collectgarbage() return (held[1] and 1 or 0) + (held[2] and 1 or 0)")
            .AsInt();
    };
    auto click = make();
    EXPECT_EQ(countHeld(), 2);
    click = nullptr;
    // Dropping the function is not all it takes here: the count is read after another one has been
    // made.
    click = make(); // lets go of those before it
    EXPECT_EQ(countHeld(), 0);
}

TEST_F(ScriptStateTest, CallsLeaveNothingOnTheStack)
{
    // Each call adds 1, so the sum equals the number of calls; anything left on the Lua stack by a
    // call would pile up 100,000 times.
    constexpr int more = 100'000; // than it has room for
    const auto add = FromValue<std::function<int(int)>>(scripts.Run("return function(n) return n + 1 end"));
    int sum = 0;
    for (int i = 0; i < more; ++i)
    {
        sum = add(sum);
    }
    EXPECT_EQ(sum, more);
}

TEST_F(ScriptStateTest, TheLogNamesOneThatDoesNotEnd)
{
    std::string said;
    // The handler also ends the loop: the script waits for the time scale to become 2, so without
    // a line in the log Run would not return.
    const int notice = Log::OnLine(
        [&said](const Log::Line& line)
        {
            said = line.message;
            Time::SetScale(2);
        });
    scripts.state.Watch(0.01);
    scripts.Run("local function wait()\n while Engine.Time.timeScale ~= 2 do end\n end\n wait()");
    Log::RemoveNotice(notice);
    // The time scale is not part of the fixture, so it is put back for the tests that follow.
    Time::SetScale(1);
    EXPECT_THAT(said, HasSubstr("test:2: in function 'wait'"));
}

TEST_F(ScriptStateTest, AMissingFunctionDoesNothing)
{
    // Looking up an unknown name does not throw: the result tests as false, calling it has no
    // effect, and Ask answers false.
    const ScriptFunction missing = scripts.state.Find("NoSuchFunction");
    EXPECT_FALSE(missing);
    missing(std::string("x"), 3, Json::Array());
    EXPECT_FALSE(missing.Ask());
    // Both lengths are 2, which shows that the text and the list arrive as Lua values that # can
    // measure.
    scripts.Run("function Answer(text, list) return #text == #list end");
    EXPECT_TRUE(scripts.state.Find("Answer").Ask("ab", Json::Array({1, 2})));
}

TEST_F(ScriptStateTest, JsonModuleIsThere)
{
    // The safe module gives nil for broken JSON where the plain one would raise. The lpeg match
    // below gives the position after the match: two letters a, so 3.
    EXPECT_EQ(
        scripts.Run("return require('cjson').encode({1, 2}) .. tostring(require('cjson.safe').decode('{'))")
            .AsText(),
        "[1,2]nil");
    EXPECT_TRUE(scripts.Run("return require('lpeg').match(require('lpeg').P('a')^1, 'aab') == 3").AsBool());
}

} // namespace
