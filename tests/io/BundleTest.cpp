/*
 * Builds bundle files in a temporary folder and checks how assets are loaded from them, refer to
 * each other and are released. The fixture makes Bundle::Find the source of assets, so a reference
 * by name is looked up in the bundles loaded at that moment, whichever file it lies in. Speaker
 * holds one reference to a text and one to a template, enough to build links, circles and long
 * chains. Loading exists in a direct and an asynchronous form, and the latter needs Step or
 * Complete to finish. The source is static and is taken back in the destructor.
 */
#include "engine/io/Bundle.h"
#include "engine/core/Describe.h"
#include "engine/io/Files.h"
#include "engine/io/TextAsset.h"
#include "engine/scene/AssetReader.h"
#include "engine/scene/AssetSource.h"
#include "engine/scene/Template.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/TemporaryFolder.h"

#include <fstream>

namespace BundleTest
{

using namespace Engine;

class Speaker : public Component
{
public:
    Held<TextAsset> text;
    Held<Template> next;
};

class Bundles : public Testing::SteppedWorld
{
protected:
    Bundles()
    {
        AssetSource::Set([](const std::string& path, const Class&) { return Bundle::Find(path); });
        // A member is its path, its kind, the paths it refers to, and its content. The second is
        // cut off on purpose, to fail when it is parsed.
        const std::vector<BundleFile::Member> texts = {{"texts/Hello.txt", ".txt", {}, "hello"},
                                                       {"broken", ".prefab", {}, "{"}};
        // a and b refer to each other, and a and the scene also need a text from the other file.
        const std::vector<BundleFile::Member> templates = {
            {"a.prefab", ".prefab", {"texts/Hello.txt", "b.prefab"}, R"({"name": "a", "components": [
                {"type": "BundleTest.Speaker", "text": "texts/Hello.txt", "next": "b.prefab"}]})"},
            {"b.prefab", ".prefab", {"a.prefab"}, R"({"name": "b", "components": [
                {"type": "BundleTest.Speaker", "next": "a.prefab"}]})"},
            {"Level", ".scene", {"texts/Hello.txt"}, R"({"nodes": [{"name": "s", "components": [
                {"type": "BundleTest.Speaker", "text": "texts/Hello.txt"}]}]})"}};
        EXPECT_TRUE(Files::Write(folder / "texts", BundleFile::Build(texts)));
        EXPECT_TRUE(Files::Write(folder / "templates", BundleFile::Build(templates)));
    }
    ~Bundles() override { AssetSource::Set(nullptr); }

    Testing::TemporaryFolder folder;
};

/// What was read for one holds a share in `read`.
class Parcel : public Asset
{
public:
    static inline std::shared_ptr<int> read = std::make_shared<int>();
};

// The decoder returns a maker that holds a share in `read` until it is used or dropped. The share
// count thus tells whether decoded data is still kept.
const AssetReader parcels(
    typeid(Parcel),
    AssetReader::Decoder([](const std::string&, const FileBytes&) -> AssetReader::Maker
                         { return [share = Parcel::read] { return std::make_shared<Parcel>(); }; }),
    {".parcel"});

} // namespace BundleTest

// Descriptions stand outside any namespace, so BundleTest is closed before them and opened again
// afterwards.
DESCRIBE(BundleTest::Parcel, Engine::Asset) {}

DESCRIBE(BundleTest::Speaker, Engine::Component)
{
    // These are the names that the JSON above uses for the fields.
    Field("text", &Self::text);
    Field("next", &Self::next);
}

namespace BundleTest
{

TEST_F(Bundles, AssetsFindWhatTheyReferToInOtherBundles)
{
    const auto texts = Bundle::Load(folder / "texts");
    const auto templates = Bundle::Load(folder / "templates");
    // Names are listed sorted and in small letters. Loading still goes by the exact spelling, as
    // the last check of this test shows.
    EXPECT_THAT(texts->GetAssetNames(), testing::ElementsAre("broken", "texts/hello.txt"));
    const auto asset = std::dynamic_pointer_cast<Template>(templates->LoadAsset("a.prefab"));
    ASSERT_TRUE(asset);
    EXPECT_EQ(asset->GetName(), "a");
    // Asked again, the bundle hands out the same object and does not build a second one.
    EXPECT_EQ(templates->LoadAsset("a.prefab"), asset);
    const auto* speaker = asset->Instantiate().Get<Speaker>();
    EXPECT_EQ(speaker->text->GetText(), "hello");
    EXPECT_EQ(speaker->next->Instantiate().Get<Speaker>()->next.Get(), asset.get()); // a circle

    EXPECT_EQ(texts->LoadAsset("broken"), nullptr);
    EXPECT_TRUE(HasLogged("template broken"));
    EXPECT_EQ(texts->LoadAsset("Texts/hello.txt"), nullptr);
}

TEST_F(Bundles, AnAssetOfAnotherKindThanAFieldTakesIsNamed)
{
    const auto texts = Bundle::Load(folder / "texts");
    const auto sign = Template::Parse("sign", R"({"name": "sign", "components": [
        {"type": "BundleTest.Speaker", "text": "texts/Hello.txt", "next": "texts/Hello.txt"}]})");
    const auto* speaker = sign->Instantiate().Get<Speaker>();
    // Both fields name the same text. It suits the first and not the second, which stays empty and
    // is reported by the type it wanted.
    EXPECT_TRUE(HasLogged("no Engine.Template texts/Hello.txt"));
    EXPECT_TRUE(speaker->text);
    EXPECT_FALSE(speaker->next);
}

TEST_F(Bundles, UnloadingKeepsTheAssetsOrEndsThem)
{
    // Linux lists the files mapped into a process here, so a bundle's path shows up for as long as
    // its file is mapped.
    const auto isInMemory = [this]
    {
        std::ifstream maps("/proc/self/maps");
        const std::string all(std::istreambuf_iterator<char>(maps), {});
        return all.find((folder / "texts").string()) != std::string::npos;
    };
    for (const bool withAssets : {false, true})
    {
        const auto texts = Bundle::Load(folder / "texts");
        Held<Asset> held = texts->LoadAsset("texts/Hello.txt");
        const std::weak_ptr<Asset> memory = held.Share();
        EXPECT_TRUE(isInMemory());
        texts->Unload(withAssets);
        // Unload(true) ends the asset even for those who hold it, and their handle then counts as
        // empty. Unload(false) leaves it usable.
        EXPECT_EQ(bool(held), !withAssets);
        EXPECT_EQ(texts->LoadAsset("texts/Hello.txt"), nullptr);
        held = nullptr;
        // Once the last holder lets go the memory is free in both cases, so the bundle keeps no
        // hidden share.
        EXPECT_TRUE(memory.expired());
    }
    EXPECT_FALSE(isInMemory());
    const auto templates = Bundle::Load(folder / "templates");
    const std::weak_ptr<Asset> circle = templates->LoadAsset("a.prefab");
    const auto readScene = Bundle::FindScene("Level");
    templates->Unload(true);
    // a and b hold each other and would stay alive for good if unloading did not break the circle.
    EXPECT_TRUE(circle.expired());
    // A reader obtained before the unloading still delivers the scene, while a new search finds
    // nothing.
    EXPECT_NE(readScene(), "") << "it was being read";
    EXPECT_FALSE(Bundle::FindScene("Level"));
}

TEST_F(Bundles, LoadOffTheMainThread)
{
    const int opened = BundleFile::CountOpened();
    const auto first = Bundle::LoadAsync(folder / "texts");
    EXPECT_FALSE(first->IsDone());
    // Finishes the loading on the spot. The Step afterwards must neither replace the bundle nor
    // open the file again, hence opened + 1.
    first->Complete(); // somebody cannot wait
    const auto bundle = first->GetBundle();
    ASSERT_TRUE(bundle);
    Step();
    EXPECT_EQ(first->GetBundle(), bundle);
    EXPECT_EQ(BundleFile::CountOpened(), opened + 1);

    const auto templates = Bundle::LoadAsync(folder / "templates");
    Step();
    const auto asset = templates->GetBundle()->LoadAssetAsync("a.prefab");
    EXPECT_FALSE(asset->IsDone());
    Step();
    const auto there = asset->GetAsset();
    EXPECT_TRUE(there);
    // The asset exists by now, so there is nothing left to wait for.
    EXPECT_TRUE(templates->GetBundle()->LoadAssetAsync("a.prefab")->IsDone()); // at once
    EXPECT_EQ(templates->GetBundle()->LoadAssetAsync("none")->GetAsset(), nullptr);

    Scenes::SetSource(&Bundle::FindScene);
    Scenes::LoadAsync("Level");
    Step(2);
    EXPECT_EQ(Node::Find("s")->Get<Speaker>()->text->GetText(), "hello");
}

TEST_F(Bundles, WhatWasDecodedAheadForNobodyComesWhenItIsAskedFor)
{
    const auto texts = Bundle::Load(folder / "texts");
    const auto templates = Bundle::Load(folder / "templates");
    // Reading a scene also decodes what it refers to, before anybody has asked for it.
    EXPECT_NE(Bundle::FindScene("Level")(), ""); // with its text
    Bundle::DropUnasked();
    EXPECT_NE(Bundle::FindScene("Level")(), "");
    // Works with the text decoded ahead, and a.prefab further down works after such data was
    // dropped. Dropping costs time but loses nothing.
    EXPECT_TRUE(texts->LoadAsset("texts/Hello.txt"));
    Bundle::DropUnasked();
    EXPECT_TRUE(templates->LoadAsset("a.prefab"));

    const std::vector<BundleFile::Member> members = {{"a.parcel", ".parcel", {}, "a"},
                                                     {"Post", ".scene", {"a.parcel"}, "{}"}};
    ASSERT_TRUE(Files::Write(folder / "post", BundleFile::Build(members)));
    const auto post = Bundle::Load(folder / "post");
    EXPECT_NE(Bundle::FindScene("Post")(), "");
    // One share belongs to Parcel itself, the other to the maker that waits for somebody to ask.
    EXPECT_EQ(Parcel::read.use_count(), 2);
    Bundle::DropUnasked();
    EXPECT_EQ(Parcel::read.use_count(), 1) << "it keeps memory for nobody";
}

TEST_F(Bundles, AChainOfReferencesWithoutEndIsCut)
{
    std::vector<std::string> texts;
    std::vector<BundleFile::Member> members;
    constexpr int count = 60'000;
    // With the room reserved, the strings stay where they are while more are added.
    texts.reserve(count);
    for (int i = 0; i < count; ++i)
    {
        // Each template names the following one, and the last names 60000.prefab, which does not
        // exist.
        const std::string next = std::to_string(i + 1) + ".prefab";
        texts.push_back(R"({"name": "a", "components": [{"type": "BundleTest.Speaker", "next": ")" + next +
                        "\"}]}");
        members.push_back({std::to_string(i) + ".prefab", ".prefab", {next}, texts.back()});
    }
    ASSERT_TRUE(Files::Write(folder / "chain", BundleFile::Build(members)));
    const auto chain = Bundle::Load(folder / "chain");
    ASSERT_TRUE(chain);
    const auto first = chain->LoadAssetAsync("0.prefab");
    Step();
    // The chain is cut somewhere along its length, but the asset asked for still arrives.
    ASSERT_TRUE(first->GetAsset());
    EXPECT_TRUE(HasLogged("too many assets refer to each other"));
}

TEST_F(Bundles, ADamagedFileIsReported)
{
    const std::string good = *Files::Read(folder / "texts");
    const std::vector<BundleFile::Member> twice = {{"a.txt", ".txt", {}, "1"}, {"a.txt", ".txt", {}, "2"}};
    // In turn: an empty file, one name used twice, a file cut after 10 bytes, one short of its
    // last 3, a wrong first byte, and bytes 8 to 15 overwritten with the largest value at
    // unchanged length.
    for (const std::string& bytes :
         {std::string(), BundleFile::Build(twice), good.substr(0, 10), good.substr(0, good.size() - 3),
          "x" + good.substr(1), good.substr(0, 8) + std::string(8, '\xff') + good.substr(16)})
    {
        ASSERT_TRUE(Files::Write(folder / "damaged", bytes));
        EXPECT_EQ(Bundle::Load(folder / "damaged"), nullptr);
    }
    const auto missing = Bundle::LoadAsync(folder / "missing");
    Step();
    // A file that is not there also finishes, with no bundle, so whoever waits for it does not
    // wait for ever.
    EXPECT_TRUE(missing->IsDone());
    EXPECT_EQ(missing->GetBundle(), nullptr);
}

} // namespace BundleTest
