/*
 * Loads assets through AssetLoader from packed bundles and checks when the bundles come and go.
 * The fixture packs a small chain of bundles, and the tests mostly read the reference counts that
 * ABManager holds for them. A request counts its bundle and the ones that bundle needs, and an
 * unload takes the same counts back until the last user is gone. Asynchronous requests answer
 * through the callback from Keep, usually after some steps. Other tests cover unload modes,
 * downloaded bundles, a damaged map, scenes and content that needs no bundle.
 */
#include "client/assets/AssetLoader.h"
#include "client/assets/ABManager.h"
#include "client/assets/BuiltInContent.h"
#include "engine/core/Json.h"
#include "engine/io/Files.h"
#include "engine/io/TextAsset.h"
#include "engine/scene/Template.h"
#include "tests/support/PackedContent.h"

namespace
{

using namespace Engine;
using Client::ABManager;
using Client::AssetLoader;
using Client::AssetUnloadMode;
using testing::ElementsAre;

/// The template "Units/Wolf.prefab" needs the bundle of "Parts", which needs the one of "Words".
class Assets : public Testing::PackedContent
{
protected:
    Assets()
    {
        AddFile("templates/Units/Wolf.prefab",
                R"({"name": "wolf", "children": [{"template": "templates/Parts/Head.prefab"}]})");
        AddFile("templates/Parts/Head.prefab", R"({"name": "head", "tag": "data/Words/Name.txt"})");
        AddFile("data/Words/Name.txt", "Fang");
        AddFile("data/Words/Other.txt", "Claw");
        AddFile("scenes/Forest.json",
                R"({"nodes": [{"name": "w", "template": "templates/Units/Wolf.prefab"}]})");
        Pack();
    }

    // Gives 0 both for a bundle that is not loaded and for one without users, so a test that needs
    // to tell them apart must ask ABManager itself.
    static int Count(const char* bundle)
    {
        const auto* record = ABManager::GetLoadedAssetBundle(bundle);
        return record != nullptr ? record->ReferencedCount : 0;
    }
    /// Of the three bundles, the one that needs the others first.
    static std::vector<int> Counts()
    {
        return {Count("templates/units"), Count("templates/parts"), Count("data/words")};
    }
    // The callback holds on to the asset through answers, so an object lives on there even after
    // its bundle is unloaded. It refers to the fixture and must not be called after that is gone.
    AssetLoader::Callback Keep()
    {
        return [this](const std::shared_ptr<Asset>& asset) { answers.push_back(asset); };
    }

    std::vector<std::shared_ptr<Asset>> answers;
    const std::string wolf = "Units/Wolf.prefab";
};

TEST_F(Assets, ComeWithWhatTheyNeedAndGoWithTheLastUser)
{
    auto asset = AssetLoader::LoadAsset<Template>(wolf);
    ASSERT_TRUE(asset);
    EXPECT_NE(asset->Instantiate().FindChild("head"), nullptr);
    EXPECT_EQ(AssetLoader::LoadAsset<Template>(wolf), asset);
    EXPECT_FALSE(AssetLoader::LoadAsset<TextAsset>(wolf)); // of another type, but counted
    // Three requests named the wolf, and each of them also counted the two bundles behind it.
    EXPECT_THAT(Counts(), ElementsAre(3, 3, 3));
    // A user of its own for the last bundle: its count is now 4, so 1 is left when the three
    // wolves are given back.
    AssetLoader::LoadAsset("Words/Name.txt");

    // Watches the memory without keeping it, so that the end of the object can be seen below.
    const std::weak_ptr<Asset> memory = asset.Share();
    AssetLoader::UnloadAssetBundle(wolf, true);
    AssetLoader::UnloadAssetBundle(wolf, true);
    EXPECT_TRUE(asset);
    AssetLoader::UnloadAssetBundle(wolf, true);
    // The handle already counts as empty once the last user has gone, though it may still hold the
    // memory. That is why it is cleared before the weak pointer is checked.
    EXPECT_FALSE(asset);
    asset = nullptr;
    EXPECT_TRUE(memory.expired());
    EXPECT_THAT(Counts(), ElementsAre(0, 0, 1));
    AssetLoader::UnloadAssetBundle(wolf, true); // once too often: takes nothing from others
    EXPECT_THAT(Counts(), ElementsAre(0, 0, 1));
}

/// As panels do with their pictures.
TEST_F(Assets, GivenBackOneByOneGoWithTheLast)
{
    AssetLoader::LoadAsset("Words/Name.txt");
    AssetLoader::LoadAsset("Words/Other.txt");
    ABManager::UnloadAssetBundleByAssetPath("Words/Name.txt");
    // Two assets of one bundle are two users, so the first to go leaves the bundle loaded for the
    // other.
    EXPECT_EQ(Count("data/words"), 1);
    ABManager::UnloadAssetBundleByAssetPath("Words/Other.txt");
    EXPECT_EQ(Count("data/words"), 0);
}

TEST_F(Assets, StayAsLongAsTheirModeSays)
{
    struct Case
    {
        AssetUnloadMode mode;
        bool isBattleResource;
        // This count and the next three are what all three bundles must show after each stage of
        // the loop below, in the order in which the stages run.
        int afterRelease;
        int afterUnloadAll;
        int afterBattle; // and another unloading of everything
        int afterUpdate;
    };
    // NeverUnload has to stay last: its bundles are still loaded when its round ends, and a case
    // after it would not start from nothing.
    const Case cases[] = {{AssetUnloadMode::Normal, false, 0, 0, 0, 0},
                          {AssetUnloadMode::Resident, false, 1, 1, 1, 0},
                          {AssetUnloadMode::Resident, true, 1, 1, 0, 0},
                          {AssetUnloadMode::NeverUnload, false, 1, 1, 1, 1}};
    for (const Case& c : cases)
    {
        SCOPED_TRACE(static_cast<int>(c.mode));
        AssetLoader::DoLoadAssetAsyncJob(wolf, nullptr, c.mode, c.isBattleResource);
        // Gives the chain of three bundles time to load. No callback is passed, so only the counts
        // tell that it has.
        Step(3);
        EXPECT_THAT(Counts(), ElementsAre(1, 1, 1));
        AssetLoader::LoadAssetAsync(wolf, nullptr); // an ordinary request lowers nothing
        // One unload for each of the two requests. A Normal bundle falls to 0 and goes, while the
        // other modes hold the last count.
        AssetLoader::UnloadAssetBundle(wolf, true);
        AssetLoader::UnloadAssetBundle(wolf, true);
        const auto expect = [](int count) { EXPECT_THAT(Counts(), ElementsAre(count, count, count)); };
        expect(c.afterRelease);
        AssetLoader::UnloadAllLoadedBundles(true, false);
        expect(c.afterUnloadAll);
        // Lifts the hold on bundles marked as battle resources only. The Resident case without
        // that mark still has 1 after the unloading that follows.
        ABManager::ResetBattleResourceUnloadState();
        AssetLoader::UnloadAllLoadedBundles(true, false);
        expect(c.afterBattle);
        // The second argument also takes Resident bundles, but not those marked NeverUnload.
        AssetLoader::UnloadAllLoadedBundles(true, true);
        expect(c.afterUpdate);
    }
}

TEST_F(Assets, AnswerLaterOrAtOnceAndReadEachFileOnce)
{
    // The counter is not set back between tests, so only the difference to this value says
    // anything.
    const int opened = BundleFile::CountOpened();
    AssetLoader::LoadAssetAsync(wolf, Keep());
    AssetLoader::LoadAssetAsync(wolf, Keep());
    AssetLoader::LoadAssetAsync("Parts/Head.prefab", Keep());
    EXPECT_TRUE(answers.empty());
    EXPECT_TRUE(AssetLoader::LoadAsset("Words/Name.txt")); // cannot wait for the open request
    Step(4);
    ASSERT_EQ(answers.size(), 3u);
    EXPECT_EQ(answers[0]->GetName(), "Wolf");
    EXPECT_EQ(std::count(answers.begin(), answers.end(), answers[0]), 2);
    // The wolf was asked for twice. The parts add the request for the head, 2 + 1 = 3, and the
    // words add the direct load as well, 3 + 1 = 4.
    EXPECT_THAT(Counts(), ElementsAre(2, 3, 4));
    // Five requests for three bundles opened three files, one for each bundle, although the direct
    // load cut in on open requests.
    EXPECT_EQ(BundleFile::CountOpened(), opened + 3);

    AssetLoader::LoadAssetAsync(wolf, Keep());
    EXPECT_EQ(answers.size(), 4u); // at once
    // Another asset of a bundle that is there: its own load, no file.
    AssetLoader::LoadAssetAsync("Words/Other.txt", Keep());
    AssetLoader::LoadAssetAsync("Words/Other.txt", Keep());
    Step(3);
    EXPECT_EQ(answers.size(), 6u);
    // The second request came while the first was still loading. It joined that load and got the
    // same object.
    EXPECT_EQ(answers[4], answers[5]);
}

TEST_F(Assets, ABundleIsLoadedAheadWithWhatItNeeds)
{
    // Takes the name of a bundle, not the path of an asset. The routine moves on with the steps of
    // the world, so it is still running right after the start.
    const auto loading = AssetLoader::GetInstance().StartRoutine(
        ABManager::LoadBundleAsync("templates/units", AssetUnloadMode::Resident, false));
    EXPECT_TRUE(loading.IsRunning());
    Step(3);
    EXPECT_FALSE(loading.IsRunning());
    EXPECT_TRUE(ABManager::GetLoadedAssetBundle("templates/units")->IsAllDependenciesLoaded);
    EXPECT_THAT(Counts(), ElementsAre(1, 1, 1));
    AssetLoader::UnloadAllLoadedBundles(true, false);
    EXPECT_THAT(Counts(), ElementsAre(1, 1, 1)); // as long as its mode says
}

TEST_F(Assets, ThatNoBundleHasAreNothing)
{
    AssetLoader::LoadAssetAsync("Units/Bear.prefab", Keep());
    EXPECT_EQ(AssetLoader::LoadAsset("Units/Bear.prefab"), nullptr);
    EXPECT_THROW(AssetLoader::LoadGlobalAsset("Units/Bear.prefab"), std::out_of_range);
    // There was no step, so the callback was already called inside LoadAssetAsync: with no bundle
    // to wait for, the answer is null at once.
    EXPECT_THAT(answers, ElementsAre(nullptr));
}

TEST_F(Assets, OfAMissingFileAreNothingForEveryoneWhoWaits)
{
    // Only the file goes. The map still names this bundle for the wolf, so the requests set out
    // and fail on the way.
    Files::Delete(folder / "content/AssetBundles/Android/AssetBundles/templates/units");
    AssetLoader::LoadAssetAsync(wolf, Keep());
    AssetLoader::LoadAssetAsync(wolf, Keep());
    Step(3);
    EXPECT_THAT(answers, ElementsAre(nullptr, nullptr));
    EXPECT_EQ(AssetLoader::LoadAsset(wolf), nullptr);
    // The bundles that the wolf needs were there to be loaded, but a failed request may not leave
    // them counted.
    EXPECT_THAT(Counts(), ElementsAre(0, 0, 0));
}

TEST_F(Assets, UnloadedWhileTheyLoadDoNotComeBack)
{
    // Brings the bundle in first, so that the next request only waits for an asset from an open
    // bundle, and the unloading strikes just then.
    AssetLoader::LoadAsset("Words/Name.txt");
    AssetLoader::LoadAssetAsync("Words/Other.txt", Keep());
    ABManager::UnloadAllLoadedBundles(true, false);
    Step(3);
    // Looked up by the full path in lower case, the form in which ABManager keeps loaded objects.
    EXPECT_EQ(ABManager::FindLoadedObject("assets/aboriginalresources/words/other.txt"), nullptr);
    EXPECT_THAT(Counts(), ElementsAre(0, 0, 0));
    // The broken-off load must not block the asset: a new request loads the bundle again and gets
    // it.
    AssetLoader::LoadAssetAsync("Words/Other.txt", Keep());
    Step(3);
    EXPECT_TRUE(answers.back());

    // Bundles that are still on their way are not thrown out.
    AssetLoader::LoadAssetAsync(wolf, Keep());
    ABManager::UnloadAllLoadedBundles(true, false);
    Step(4);
    EXPECT_TRUE(answers.back());
    EXPECT_EQ(Count("templates/units"), 1);
}

TEST_F(Assets, DownloadedBundlesWinOverBuiltInOnes)
{
    const BundleFile::Member member{"Assets/ABOriginalResources/Words/Name.txt", ".txt", {}, "Downloaded"};
    // Has the same bundle name as the packed one, but lies in the data folder, where downloads go.
    // It is written before the first load, since a bundle already loaded would be used as it is.
    ASSERT_TRUE(Files::Write(folder / "data/AssetBundles/android/AssetBundles/data/words",
                             BundleFile::Build({&member, 1})));
    EXPECT_EQ(AssetLoader::LoadAsset<TextAsset>("Words/Name.txt")->GetText(), "Downloaded");
}

TEST_F(Assets, NothingIsKeptFromBeforeAnUpdate)
{
    AssetLoader::LoadAssetAsync("Words/Name.txt", Keep(), AssetUnloadMode::NeverUnload);
    Step(3);
    const BundleFile::Member member{"Assets/ABOriginalResources/Words/Name.txt", ".txt", {}, "Downloaded"};
    ASSERT_TRUE(Files::Write(folder / "data/AssetBundles/android/AssetBundles/data/words",
                             BundleFile::Build({&member, 1})));
    // Has to come before the unloading, which by itself would leave a NeverUnload bundle in place
    // and give the old text again.
    ABManager::ReleaseKept();
    // With false as the first argument, objects already handed out stay alive. The last check
    // relies on that.
    AssetLoader::UnloadAllLoadedBundles(false, true);
    EXPECT_EQ(AssetLoader::LoadAsset<TextAsset>("Words/Name.txt")->GetText(), "Downloaded");
    EXPECT_EQ(dynamic_cast<const TextAsset&>(*answers.back()).GetText(), "Fang"); // still with its holder
}

TEST_F(Assets, SurviveADamagedMapOfTheWorkspace)
{
    const auto map = folder / "data/AssetBundles/android/main_map";
    const auto version = folder / "data/AssetBundles/android/clientAssetVersion";
    ASSERT_TRUE(Files::Write(version, "3111"));
    // With a sound map nothing is reset, so the version file is still there afterwards. This is
    // the contrast to the second start below.
    AssetLoader::Initialize();
    EXPECT_TRUE(std::filesystem::exists(version));
    ASSERT_TRUE(Files::Write(map, "xx"));
    // The map in memory is static and would still answer for the damaged file.
    AssetLoader::BundleAssetMapper.clear(); // another start
    Client::BuiltInContent::InstallWorkspace();
    AssetLoader::Initialize();
    EXPECT_TRUE(AssetLoader::LoadAsset(wolf));
    // The damaged map had two bytes, so this size shows that a full one has taken its place.
    EXPECT_GT(Files::Read(map)->size(), 100u);
    EXPECT_EQ(Files::Read(folder / "data/trash/maps/main_map"), "xx");
    EXPECT_FALSE(std::filesystem::exists(version)); // what patches have entered there comes again

    ASSERT_TRUE(Files::Write(map.parent_path() / "maps/7_patch", "of a patch"));
    // Takes the folder of the workspace, not its "maps" folder, and moves the maps waiting there
    // to the trash, where they can still be read.
    AssetLoader::MoveAdditionMappersToTemp(map.parent_path());
    EXPECT_TRUE(Files::FilesIn(map.parent_path() / "maps").empty());
    EXPECT_EQ(Files::Read(folder / "data/trash/maps/7_patch"), "of a patch");
}

TEST_F(Assets, ASceneBringsItsBundleAndGivesItBack)
{
    const auto load = AssetLoader::LoadSceneAsync("Forest");
    // Counted as soon as the load is asked for, before the scene is there.
    EXPECT_EQ(Count("scenes/forest"), 1);
    Step(2);
    EXPECT_TRUE(load->IsDone());
    EXPECT_NE(Node::Find("w/head"), nullptr);
    AssetLoader::UnloadSceneBundle("Forest");
    EXPECT_EQ(Count("scenes/forest"), 0);
    // The scene's bundle had drawn in the three others for its wolf, so giving back the scene must
    // release them too.
    EXPECT_THAT(Counts(), ElementsAre(0, 0, 0));

    AssetLoader::LoadScene("Forest");
    Step();
    EXPECT_NE(Node::Find("w/head"), nullptr);
}

TEST_F(Assets, OfTheProgramItselfNeedNoBundle)
{
    AddFile("resources/UI/Window.prefab",
            R"({"name": "window", "children": [{"template": "templates/Parts/Head.prefab"}]})");
    // The fixture has already packed once, so the added file needs a second run.
    Pack();
    AssetLoader::LoadResourcesAsync("UI/Window.prefab", Keep());
    AssetLoader::LoadResourcesAsync("UI/Window", Keep());
    AssetLoader::LoadResourcesAsync("UI/None", Keep());
    // Even the name that does not exist is answered later here, unlike in LoadAssetAsync, which
    // answers for an unknown path at once.
    EXPECT_TRUE(answers.empty());
    Step(2);
    ASSERT_EQ(answers.size(), 3u);
    // The name with its ending and the name without it lead to the same object.
    EXPECT_EQ(answers[0], answers[1]);
    EXPECT_EQ(answers[2], nullptr);
    EXPECT_NE(dynamic_cast<Template&>(*answers[0]).Instantiate().FindChild("head"), nullptr);
    // The head inside the window comes from a template that is also in a bundle, yet no bundle was
    // counted for it.
    EXPECT_THAT(Counts(), ElementsAre(0, 0, 0));
}

} // namespace
