/*
 * Turns the chain into a fan of links from the caster and puts an explosion effect on each linked
 * target. The base class still keeps the members and the segments; here the explosions are fitted
 * to the number of segments and moved along with the members.
 */
#include "client/skills/warheads/WarHeadBaseOnSourceScatterChain.h"
#include "client/actors/Actor.h"
#include "client/assets/PoolManager.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"

namespace TavGamePlay
{

using Client::PoolManager;

/// Without a count there is no limit.
bool WarHeadBaseOnSourceScatterChain::CanGrow() const
{
    return settings->ChainCount == 0 || WarHeadBaseOnSourceChain::CanGrow();
}

void WarHeadBaseOnSourceScatterChain::FitSegments()
{
    // The base goes first, since the explosions are counted against the segments it leaves.
    WarHeadBaseOnSourceChain::FitSegments();
    while (explosions.size() > segments.GetCount())
    {
        PoolManager::GetInstance().Store(explosions.back().Get());
        explosions.pop_back();
    }
    const AttackEvent* flight = settings->GetFlight();
    // Without an explosion template none are added, and Draw then has none to place.
    while (flight != nullptr && flight->ExplosionFXTemplate && explosions.size() < segments.GetCount())
    {
        explosions.emplace_back(PoolManager::GetInstance().InstantiateTemplate(
            *flight->ExplosionFXTemplate, Engine::Vector3(0), {1, 0, 0, 0}, nullptr,
            owner && owner->CanBeRenderer()));
    }
}

void WarHeadBaseOnSourceScatterChain::Draw()
{
    WarHeadBaseOnSourceChain::Draw();
    for (size_t i = 0; i < explosions.size() && i + 1 < members.size(); ++i)
    {
        if (explosions[i])
        {
            // The caster is member 0, so explosion 0 belongs to member 1.
            explosions[i]->SetPosition(members[i + 1].GetPlace());
        }
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::WarHeadBaseOnSourceScatterChain, TavGamePlay::WarHeadBaseOnSourceChain) {}
