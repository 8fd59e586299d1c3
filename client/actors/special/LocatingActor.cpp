/*
 * Hands out marker actors at a position, as pooled copies of a template if it loads and otherwise
 * as bare nodes with the component added.
 */
#include "client/actors/special/LocatingActor.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/PoolManager.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"

namespace TavGamePlay
{

namespace
{

/// Longer than anything aims at one place.
constexpr float Lifetime = 60;

} // namespace

LocatingActor& LocatingActor::Take(Engine::Vector3 position)
{
    const auto source =
        Client::AssetLoader::LoadAsset<Engine::Template>("TavPrefabs/Avatar/LocatingActorBase.prefab");
    if (!source)
    {
        Engine::Node& node = Engine::Node::Create("LocatingActorBase");
        node.SetPosition(position);
        // This node did not come from the pool, so it is destroyed at the end instead of stored.
        node.Destroy(Lifetime);
        return node.Add<LocatingActor>();
    }
    auto& pool = Client::PoolManager::GetInstance();
    Engine::Node& node = pool.InstantiateTemplate(*source, position, {1, 0, 0, 0});
    node.SetPosition(position);
    pool.Store(&node, Lifetime);
    return *node.Get<LocatingActor>();
}

Engine::Node& LocatingActor::GetActorPartByIndex(int) const
{
    // Every index gives the node itself, so aiming at any body part means aiming at the marker's
    // place.
    return GetNode();
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::LocatingActor, TavGamePlay::Actor) {}
