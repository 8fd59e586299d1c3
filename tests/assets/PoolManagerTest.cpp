/*
 * Sends the node pool, the plain object pools, the list and JSON pools and the atlas counts
 * through a small packed set of assets, frame by frame. The fixture writes and packs the files,
 * gives the pool manager its UI parent and loads the template that most tests take instances from.
 * The usual path is take, store, Step, take again: a stored node or pooled object counts as idle
 * at once but is handed out again from the next frame on, so the Step between is needed. Idle
 * nodes are counted by the template's file name ("Smoke"), not by the node's own name ("smoke").
 */
#include "client/assets/PoolManager.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/ObjectPool.h"
#include "client/assets/ObjectProperties.h"
#include "client/assets/ResourcesLoadManager.h"
#include "client/base/LayersID.h"
#include "engine/core/Describe.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/TrailRenderer.h"
#include "engine/io/Files.h"
#include "engine/scene/Template.h"
#include "engine/widgets/Atlas.h"
#include "tests/support/PackedContent.h"
#include "tests/support/Scripts.h"

namespace PoolTest
{

using namespace Engine;
using Client::AssetLoader;
using Client::LayersID;
using Client::PoolManager;

/// Counts its frames, and the calls of its own routine.
class Spark : public Component
{
public:
    // Has to stand still while the instance is parked.
    int frames = 0;
    // Raised by a timer that a test sets, to show whether timers outlive a return to the pool.
    int calls = 0;

private:
    void OnFrame() override { ++frames; }
};

// The members' initialisers run before the constructor's body, so pools and path are ready there.
// smoke can be loaded only after Pack, hence in the body.
class Pools : public Testing::PackedContent
{
protected:
    Pools()
    {
        // Scale 2 and layer 13 tell apart what the template says and what the pool sets: an
        // instance taken again is expected with layer 13 but with scale 1. The child's Spark is
        // off from the start and has to be off after reuse too.
        AddFile("templates/Effects/Smoke.prefab", R"({"name": "smoke", "layer": 13, "scale": [2, 2, 2],
            "components": [{"type": "PoolTest.Spark"}, {"type": "Engine.TrailRenderer"},
                           {"type": "Engine.ParticleSystem"}],
            "children": [{"name": "off", "components": [{"type": "PoolTest.Spark", "enabled": false}]}]})");
        AddFile("templates/UI/Badge.prefab", R"({"name": "badge", "layer": 8})");
        AddFile("pictures/Atlas/BuffIcon/BuffIcon.png.atlas", R"({"texture": "", "sprites": {}})");
        Pack();
        pools.UIPool = Node::Create("ui pool");
        smoke = AssetLoader::LoadAsset<Template>(path);
        Step();
    }

    // With canBeRenderer false the node stays on the pool's layer although its components run.
    Node& Take(bool canBeRenderer = true)
    {
        return pools.InstantiateTemplate(*smoke, {1, 2, 3}, {1, 0, 0, 0}, nullptr, canBeRenderer);
    }

    PoolManager& pools = Node::Create("pools").Add<PoolManager>();
    const std::string path = "Effects/Smoke.prefab";
    Held<Template> smoke;
};

} // namespace PoolTest

DESCRIBE(PoolTest::Spark, Engine::Component) {}

namespace PoolTest
{

TEST_F(Pools, ScriptsMayGiveBackWhatIsGone)
{
    Testing::Scripts scripts;
    Node& node = Take();
    Node& other = Take();
    scripts.Set("pools", &pools);
    scripts.Set("node", &node);
    scripts.Set("other", &other);
    // The second call finds the node idle already and must not enter it twice, or two users would
    // get the same node.
    scripts.Run("pools:Store(node, 0) pools:Store(node, 0)");
    EXPECT_EQ(pools.CountIdle("Smoke"), 1);
    // The script still holds this node. Once it is gone, storing it, at once or with a delay, has
    // to be as harmless as storing nil.
    other.Destroy();
    Step();
    scripts.Run("pools:Store(other, 0) pools:Store(other, 1) pools:Store(nil, 0)");
    EXPECT_EQ(pools.CountIdle("Smoke"), 1);
    // A number is no node at all, so here the script does get an error.
    EXPECT_NE(scripts.ErrorOf("pools:Store(5, 0)"), "");
}

TEST_F(Pools, AParkedInstanceIsOutOfSightAndAtRest)
{
    Node& node = Take();
    // Stands for one use of the node: it is empty after Store, although the node itself lives on
    // in the pool and can still be read through the plain reference.
    const Ref<Node> user = node;
    auto* spark = node.Get<Spark>();
    // Due again every 0.01 s, so it would go on counting in the pool if Store did not end it.
    spark->CallLater(
        0.01f, [spark] { ++spark->calls; }, 0.01f);
    Step(2);
    EXPECT_EQ(spark->frames, 2);
    const int calls = spark->calls;

    pools.Store(&node);
    pools.Store(&node); // once too often
    EXPECT_EQ(pools.CountIdle("Smoke"), 1u);
    EXPECT_FALSE(user);
    EXPECT_EQ(node.GetPosition(), Vector3(9999));
    EXPECT_EQ(node.GetLayer(), static_cast<int>(LayersID::ObjectPoolLayer));
    EXPECT_FALSE(node.Get<TrailRenderer>()->IsEnabled());
    EXPECT_FALSE(node.Get<ParticleSystem>()->IsPlaying());
    EXPECT_NE(&Take(), &node); // not before this frame is over
    Step(2);
    EXPECT_EQ(spark->frames, 2);
    EXPECT_EQ(spark->calls, calls);

    // The position is the one asked for again, no longer the 9999 of the parked node, and the
    // layer comes back from the template.
    EXPECT_EQ(&Take(), &node);
    EXPECT_EQ(node.GetPosition(), Vector3(1, 2, 3));
    EXPECT_EQ(node.GetLocalScale(), Vector3(1));
    EXPECT_EQ(node.GetLayer(), 13);
    EXPECT_TRUE(node.Get<ParticleSystem>()->IsPlaying());
    EXPECT_FALSE(node.FindChild("off")->Get<Spark>()->IsEnabled()); // its maker left it off
    // Two frames before it was parked and one after make 3; those spent in the pool are not
    // counted.
    Step();
    EXPECT_EQ(spark->frames, 3);
}

/// Each user's end is heard of once, however often the object has been used.
TEST_F(Pools, PlainObjectsServeAgainAndAgain)
{
    struct Thing : Client::PooledObject
    {
    };
    // The argument is how many objects PreloadingBattleData fills a pool up to, as the pool of 15
    // further down shows. Being static, the pool outlives this test.
    static Client::ObjectPool<Thing> things(0); // it is emptied with the others
    const auto thing = things.Take();
    for (int use = 0; use < 3; ++use)
    {
        const Ref<Thing> user = *thing;
        things.Store(thing);
        things.Store(thing); // once too often
        EXPECT_EQ(things.CountIdle(), 1u) << use;
        EXPECT_FALSE(user) << use;
        // The extra object made here is dropped and never stored, so after the Step the pool holds
        // just the one thing and the count falls back to 0.
        EXPECT_NE(things.Take(), thing) << "not before this frame is over";
        Step();
        EXPECT_EQ(things.Take(), thing) << use;
        EXPECT_EQ(things.CountIdle(), 0u) << use;
    }
}

/// A ring that grows, for each user again, also where it was made in advance.
TEST_F(Pools, ATweenBeginsAnewForEachUser)
{
    AddFile("templates/Rings/Ring.prefab", R"({"name": "ring", "components": [{"type": "Engine.ScaleTween",
        "from": [1, 1, 1], "to": [3, 3, 3], "duration": 0.2, "restartsWhenOn": true}]})");
    Pack();
    const auto ring = AssetLoader::LoadAsset<Template>("Rings/Ring.prefab");
    // The first user gets this instance, the later ones the same node after it was stored.
    pools.PreLoadingBattleTemplate(*ring, 1);
    for (int user = 0; user < 3; ++user)
    {
        Node& node = pools.InstantiateTemplate(*ring, {}, {1, 0, 0, 0});
        EXPECT_EQ(node.GetLocalScale().x, 1) << user;
        // Five frames of 0.02 s are half of the 0.2 s, so the scale is about 1 + 2 * 0.5 = 2. The
        // tolerance is a little more than the 0.2 it grows in one frame.
        Step(5);
        EXPECT_NEAR(node.GetLocalScale().x, 2, 0.25f) << user;
        // 0, 10 and 20 more frames: the ring is given back once in the middle of its growth and
        // twice after its end.
        Step(user * 10);
        pools.Store(&node);
        Step();
    }
}

TEST_F(Pools, AnUnseenInstanceLives)
{
    Node& node = Take(false);
    EXPECT_EQ(node.GetLayer(), static_cast<int>(LayersID::ObjectPoolLayer));
    EXPECT_TRUE(node.Get<Spark>()->IsEnabled());
    // The same node out of the pool has to be as a new one was: still on the pool's layer, but
    // with its components on.
    pools.Store(&node);
    Step();
    EXPECT_EQ(&Take(false), &node);
    EXPECT_EQ(node.GetLayer(), static_cast<int>(LayersID::ObjectPoolLayer));
    EXPECT_TRUE(node.Get<Spark>()->IsEnabled());
}

TEST_F(Pools, ADelayedReturnCountsGameTimeAndOnlyForItsUser)
{
    Node& node = Take();
    pools.Store(&node, 0.1f);
    // At scale 0 these 20 frames add nothing to the delay of 0.1 s. The next 4 make 0.08 s, which
    // is too early, and 3 more make 0.14 s.
    Time::SetScale(0);
    Step(20);
    Time::SetScale(1);
    Step(4);
    EXPECT_EQ(pools.CountIdle("Smoke"), 0u);
    Step(3);
    EXPECT_EQ(pools.CountIdle("Smoke"), 1u);

    ASSERT_EQ(&Take(), &node);
    // This delay belongs to the present user, who then gives the node back at once. It must not
    // take the node from the next user when it would run out, within the 10 frames below.
    pools.Store(&node, 0.1f);
    pools.Store(&node);
    Step();
    ASSERT_EQ(&Take(), &node); // the next user's
    Step(10);
    EXPECT_EQ(pools.CountIdle("Smoke"), 0u);

    // A node that came from no pool is left where it is, and null is ignored.
    Node& stranger = Node::Create("stranger");
    pools.Store(&stranger);
    pools.Store(nullptr);
    EXPECT_EQ(stranger.GetParent(), nullptr);
}

TEST_F(Pools, AnswerAtOnceWhenTheyCan)
{
    std::vector<Node*> answers;
    const auto ask = [&] {
        pools.InstantiateTemplate([&](Node* node) { answers.push_back(node); }, path, {}, {1, 0, 0, 0});
    };
    // Nothing is loaded now, so the first answer has to wait for a later frame.
    AssetLoader::UnloadAllLoadedBundles(true, false);
    ask();
    EXPECT_TRUE(answers.empty());
    Step(4);
    ASSERT_EQ(answers.size(), 1u);
    pools.Store(answers[0]);
    Step();
    // With an idle instance there the callback runs before the call returns; answers[1] is read
    // without a Step.
    ask();
    EXPECT_EQ(answers[1], answers[0]);

    pools.Store(answers[0]);
    Step();
    // The pool has this node down as idle. The next request has to get past it and still answer at
    // once.
    answers[0]->Destroy(); // by somebody who should not have
    ask();
    EXPECT_EQ(answers.size(), 3u);
}

TEST_F(Pools, AnswerWithNothingForWhatIsMissing)
{
    // Its bundle is deleted after packing, so the asset map knows the name but loading fails.
    // Effects/None.prefab is not even in the map. These are the two ways to be missing.
    AddFile("pictures/Atlas/Broken/Broken.png.atlas", R"({"texture": "", "sprites": {}})");
    Pack();
    Files::Delete(folder / "content/AssetBundles/Android/AssetBundles/pictures/atlas/broken");
    std::vector<std::string> answers;
    for (const std::string missing : {"Effects/None.prefab", "Atlas/Broken/Broken.png"})
    {
        // Notes the first folder and the kind of request, with " there" added if something came:
        // "Effects instance" means that the callback ran with nothing.
        const auto note = [&answers, missing](const char* what, const auto& result)
        { answers.push_back(missing.substr(0, missing.find('/')) + what + (result ? " there" : "")); };
        pools.InstantiateTemplate([=](Node* node) { note(" instance", node); }, missing, {}, {1, 0, 0, 0});
        // Two are asked for, but a failed load is expected to answer once.
        pools.PreLoadingBattleTemplate(
            missing, 2, [=](Node* node) { note(" preloaded", node); }, Client::AssetUnloadMode::Normal);
        pools.LoadTexture2d([=](const auto& texture) { note(" texture", texture); }, missing,
                            Client::AssetUnloadMode::Normal);
        Step(4);
    }
    EXPECT_THAT(answers, testing::ElementsAre("Effects instance", "Effects preloaded", "Effects texture",
                                              "Atlas instance", "Atlas preloaded", "Atlas texture"));

    // Scripts hear only of what an asset map holds.
    Testing::Scripts scripts;
    scripts.Set("pools", &pools);
    // The first two letters of the path tell the answers apart. None may begin with "Ef", since a
    // script's callback is not run for a path that is in no map.
    scripts.Run(R"(
        answers = ""
        for _, missing in ipairs({"Effects/None.prefab", "Atlas/Broken/Broken.png"}) do
            local function note(what) return function(result) answers = answers .. missing:sub(1, 2) .. what .. tostring(result) .. " " end end
            pools:InstantiateTemplate(note("instance"), missing, Vector3(0, 0, 0), Quaternion.identity, nil, true)
            pools:PreLoadingBattleTemplate(missing, 2, note("preloaded"), AssetUnloadMode.Normal)
            pools:LoadTexture2d(note("texture"), missing, AssetUnloadMode.Normal)
            AssetLoader.LoadAssetAsync(missing, note("asset"), AssetUnloadMode.Normal)
        end)");
    Step(4);
    EXPECT_EQ(scripts.Run("return answers").AsText(),
              "Atinstancenil Atpreloadednil Attexturenil Atassetnil ");
}

/// By its path or as a template. A new one stands where its parent does, one from the pool where it is put.
TEST_F(Pools, ScriptsPutInstancesWhereTheyWant)
{
    Node& parent = Node::Create("parent");
    parent.SetPosition({10, 0, 0});
    parent.SetEuler({0, 45, 0});
    Testing::Scripts scripts;
    scripts.Set("pools", &pools);
    scripts.Set("parent", &parent);
    scripts.Set("smoke", smoke.Get());
    // Both forms leave the node in the global made: the first through this callback, the second as
    // the call's result.
    scripts.Run("function take(node) made = node end");
    for (const char* call : {"pools:InstantiateTemplate(take, 'Effects/Smoke.prefab', ",
                             "made = pools:InstantiateTemplate(smoke, "})
    {
        // Forces the first round to make a new instance; the second round then gets the one that
        // the first has stored.
        pools.ClearPool();
        for (const bool isNew : {true, false})
        {
            scripts.Run(Concat(call, "Vector3(1, 2, 3), Quaternion.Euler(0, 90, 0), parent, ",
                               isNew ? "false)" : "true)"));
            Step(2);
            ASSERT_EQ(parent.GetChildCount(), 1u) << call;
            const Node& made = *parent.GetChild(0);
            // In world space: the pooled instance stands at (1, 2, 3) itself and not at that
            // offset from its parent.
            const Vector3 place = isNew ? Vector3(10, 0, 0) : Vector3(1, 2, 3);
            EXPECT_LT(Distance(made.GetPosition(), place), 1e-4f) << call;
            EXPECT_NEAR(made.GetEuler().y, isNew ? 45 : 90, 0.01) << call;
            EXPECT_EQ(made.GetLayer(), isNew ? static_cast<int>(LayersID::ObjectPoolLayer) : 13) << call;
            scripts.Run("pools:Store(made, 0)");
            Step();
        }
    }
    scripts.Run("made = pools:InstantiateTemplate(nil, Vector3(1, 2, 3), Quaternion.identity, parent, true)");
    EXPECT_TRUE(scripts.Run("return made == nil").AsBool());
    scripts.Run("pools:PreLoadingBattleTemplate(nil, 3, take) pools:Store(nil, 0)");
}

TEST_F(Pools, PreloadingFillsUpToFive)
{
    const Node* first = nullptr;
    // A count of 0 makes nothing and does not call back.
    pools.PreLoadingBattleTemplate(*smoke, 0, [&](Node* node) { first = node; });
    EXPECT_EQ(first, nullptr);
    pools.PreLoadingBattleTemplate(*smoke, 3, [&](Node* node) { first = node; });
    EXPECT_EQ(pools.CountIdle("Smoke"), 3u);
    // Three are idle already, so asking for eight adds two and stops at five.
    pools.PreLoadingBattleTemplate(*smoke, 8);
    EXPECT_EQ(pools.CountIdle("Smoke"), 5u);
    // The callback's last node is the one handed out next, although five are idle.
    EXPECT_EQ(&Take(), first);

    // By its path the template has to be loaded first, so the instances are there some frames
    // later. The callback may be null.
    pools.PreLoadingBattleTemplate("UI/Badge.prefab", 2, nullptr, Client::AssetUnloadMode::Normal);
    Step(4);
    ASSERT_EQ(pools.CountIdle("Badge"), 2u);
    EXPECT_EQ(pools.UIPool->GetChildCount(), 2u);
    // Idle badges are switched off below UIPool, and must be on again by the time a callback sees
    // them.
    EXPECT_FALSE(pools.UIPool->GetChild(0)->IsActive());
    pools.InstantiateTemplate([](Node* node) { EXPECT_TRUE(node->IsActive()); }, "UI/Badge.prefab", {},
                              {1, 0, 0, 0});

    // ClearPool ends what is in use as well as what is idle.
    const Ref<Node> handedOut = Take();
    pools.ClearPool();
    EXPECT_FALSE(handedOut);
    EXPECT_EQ(pools.CountIdle("Smoke"), 0u);
    EXPECT_EQ(pools.UIPool->GetChildCount(), 0u);
}

TEST_F(Pools, TwoHundredEffectsAreMadeOnce)
{
    std::set<int> made[2];
    // None is given back before all 200 are taken, so the first round makes 200 different nodes.
    // The second has to get exactly those, by their ids.
    for (auto& ids : made)
    {
        std::vector<Node*> nodes;
        for (int i = 0; i < 200; ++i)
        {
            nodes.push_back(&Take());
            ids.insert(nodes.back()->GetInstanceId());
        }
        Step();
        // The limit of five is one for preloading: Store keeps all 200.
        for (Node* node : nodes)
        {
            pools.Store(node);
        }
        Step();
    }
    EXPECT_EQ(made[0].size(), 200u);
    EXPECT_EQ(made[0], made[1]);
}

TEST_F(Pools, PlainObjectsComeBackToo)
{
    struct Buff : Client::PooledObject
    {
    };
    static Client::ObjectPool<Buff> buffs(15);
    const auto buff = buffs.Take();
    const Ref<Buff> user = buff.get();
    buffs.Store(buff);
    buffs.Store(buff);
    EXPECT_FALSE(user);
    EXPECT_EQ(buffs.CountIdle(), 1u);
    EXPECT_NE(buffs.Take(), buff);
    Step();
    EXPECT_EQ(buffs.Take(), buff);
    // Fills the pool to the 15 it was made with.
    PoolManager::PreloadingBattleData(true);
    EXPECT_EQ(buffs.CountIdle(), 15u);
    PoolManager::ClearBattleDataPool();
    EXPECT_EQ(buffs.CountIdle(), 0u);

    auto list = PoolManager::GetIntList();
    EXPECT_GE(list.capacity(), 20u);
    list.push_back(1);
    // The same address further down proves that the list's memory is used again: it comes back
    // empty but keeps its room. Moving the list into the pool hands that memory over, where a copy
    // would have its own.
    const int* memory = list.data();
    PoolManager::StoreIntList(std::move(list));
    const auto next = PoolManager::GetIntList();
    EXPECT_TRUE(next.empty());
    EXPECT_EQ(next.data(), memory);

    const Json json = PoolManager::GetJsonData();
    // json is const, so the value is set through a copy that shares its data.
    Json(json).Set("a", 1);
    PoolManager::StoreJsonData(json);
    // Stored twice but handed out once: the second request below must get another value, or two
    // users would write into the same one.
    PoolManager::StoreJsonData(json);
    const Json again = PoolManager::GetJsonData();
    EXPECT_TRUE(again.IsSame(json));
    EXPECT_EQ(again.GetKind(), Json::Kind::Empty);
    EXPECT_FALSE(PoolManager::GetJsonData().IsSame(json));
}

TEST_F(Pools, AnAtlasStaysWhileSomebodyHoldsIt)
{
    auto& atlases = Client::ResourcesLoadManager::GetInstance();
    // Each successful request adds a holder, so there are two after the next check. The first
    // removal leaves one, the second none, and the third, one too many, must not bring the count
    // to -1.
    const auto atlas = atlases.GetAtlasByName("BuffIcon");
    EXPECT_TRUE(atlas);
    EXPECT_EQ(atlases.GetAtlasByName("BuffIcon"), atlas);
    atlases.RemoveAtlasByName("BuffIcon");
    EXPECT_EQ(atlases.CountHolders("BuffIcon"), 1);
    atlases.RemoveAtlasByName("BuffIcon");
    atlases.RemoveAtlasByName("BuffIcon");
    EXPECT_EQ(atlases.CountHolders("BuffIcon"), 0);

    for (const char* missing : {"BorderBox", "CountDownUI"}) // one has no file, the other no path
    {
        // A request that fails must not count as a holder.
        EXPECT_FALSE(atlases.GetAtlasByName(missing));
        EXPECT_EQ(atlases.CountHolders(missing), 0);
    }
}

} // namespace PoolTest
