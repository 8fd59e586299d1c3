/*
 * Runs the loader of JSON tables against files in a temporary folder, a stubbed asset source and
 * values built in place. The loader is a shared instance that remembers what it has read, so the
 * order of asking, writing and deleting matters in the first test.
 */
#include "client/config/JsonLoader.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "engine/io/TextAsset.h"
#include "engine/scene/AssetSource.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

using Client::JsonLoader;
using Engine::Json;

TEST(JsonLoader, ReadsATableOnceAndFindsItsValuesByKeys)
{
    const Testing::TemporaryFolder folder;
    Engine::Application::persistentFolder = folder.GetPath();
    JsonLoader& loader = JsonLoader::GetInstance();
    // A miss must not be remembered, because the same name has to be found once the file exists.
    EXPECT_TRUE(loader.GetConfigByName("heroes").IsNull());

    ASSERT_TRUE(Engine::Files::Write(
        folder / "Configures/heroes.json",
        R"({"content": [["id", "name", "hp"], [1001, "a", 10], [7, "b", 20], [7, "c", 30]]})"));
    // The first row names the fields and the id becomes the key, so the later of the two rows with
    // id 7 replaces the earlier.
    EXPECT_EQ(loader.GetConfigByName("heroes").Write(),
              R"({"1001":{"id":1001,"name":"a","hp":10},"7":{"id":7,"name":"c","hp":30}})");
    ASSERT_TRUE(Engine::Files::Delete(folder / "Configures/heroes.json"));
    EXPECT_EQ(loader.GetConfigByName("heroes&1001&name").AsText(), "a");
    EXPECT_TRUE(loader.GetConfigByName("heroes&1002&name").IsNull());
    EXPECT_TRUE(loader.GetConfigByName("heroes&1001&name&more").IsNull());

    ASSERT_TRUE(Engine::Files::Write(folder / "secret.json", R"({"content": [["id"], [1]]})"));
    // The file exists and is well formed, so null here means that the name was refused, not that
    // nothing was there.
    EXPECT_TRUE(loader.GetConfigByName("../secret").IsNull());
}

TEST(JsonLoader, TakesTheBuiltInTextsFromTheAssets)
{
    Engine::AssetSource::Set(
        [](const std::string& path, const Engine::Class&)
        { return std::make_shared<Engine::TextAsset>(R"({"path": ")" + path + R"("})"); });
    EXPECT_EQ(JsonLoader::GetInstance().GetConfigByName("skill_resource_table&path").AsText(),
              "Config/skill_resource_table");
    Engine::AssetSource::Set(nullptr);
}

TEST(JsonLoader, AnEmptyTableBecomesAnObjectItself)
{
    const Json empty = Json::Array();
    // The conversion works in place: the array passed in turns into an object itself.
    EXPECT_TRUE(JsonLoader::ConvertJson(empty).IsSame(empty));
    EXPECT_TRUE(empty.IsObject());
    EXPECT_EQ(JsonLoader::ConvertJson(*Json::Parse(R"([["id", "name"]])")).Write(), "{}");
}
