/*
 * Plays what a buff looks like on its carrier: pooled effects on body parts, an icon and floating
 * words told to the carrier, and a line drawn from another fighter. Effects arrive from the pool
 * through a callback, which decides then whether an effect is still wanted or goes straight back.
 * Lasting effects are collected in one list that layer changes, model changes and clearing walk
 * through. The line has a state of its own, whose timer the update counts down until the line is
 * emptied.
 */
#include "client/skills/buffs/BuffShow.h"
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/assets/PoolManager.h"
#include "client/base/Tags.h"
#include "client/heroes/BattleTerms.h"
#include "client/records/SkillRecords.h"
#include "client/render/looks/ParticleScaler.h"
#include "client/skills/buffs/SingleBuff.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::ParticleScaler;
using Client::PoolManager;
using Engine::Node;

namespace
{

constexpr float ShortEffectTime = 2;
constexpr float LinkTime = 0.3f;
constexpr int LinkPart = 2;

/// Onto a part of the model, as large as the model is.
void Attach(Node& effect, const Actor& carrier, int part)
{
    // Also called for an effect that already hangs on a former model: it then gets the parent,
    // place and scale of the new one.
    Node& place = carrier.GetActorPartByIndex(part);
    effect.SetParent(&place);
    effect.SetPosition(place.GetPosition());
    effect.SetRotation(place.GetRotation());
    if (auto* scaler = effect.Get<Client::ParticleScaler>())
    {
        scaler->SetParticleScale(ParticleScaler::GetParticleFxScale(carrier.ActorRadius()));
    }
}

// Children are numbered from 1 in their order, so that a number can be compared with a count of
// layers. A missing parent gives an empty list and switches nothing.
template <class Holds> void SwitchChildren(Node* parent, Holds holds)
{
    int number = 0;
    for (Node* child : parent != nullptr ? parent->GetChildren() : std::vector<Node*>())
    {
        child->SetActive(holds(++number));
    }
}

} // namespace

void BuffShow::PlayBuffParticleFx(const Particles& list, bool isLasting)
{
    for (const auto& pair : list)
    {
        // A missing or unreadable part number skips this entry alone; the rest of the list still
        // plays.
        const auto part = pair.size() > 1 ? Engine::ParseInt(pair[1]) : std::nullopt;
        if (!part)
        {
            Engine::Log::Error(
                Engine::Concat("buff ", buff.Item->ItemID, " has an effect without a body part"));
            continue;
        }
        // The reference reads null when the buff is over, and does not mean the next one.
        const auto arrived =
            [owner = Engine::Ref(buff), carrier = buff.Carrier, part = *part, isLasting](Node* effect)
        {
            // Asked on arrival and not on request, since the carrier may be gone, switched off or
            // out of battle by the time the effect is there.
            const bool isWanted = carrier && carrier->GetNode().IsActive() &&
                                  Client::BattleTerms::Of(carrier->GetBattle()).type != BattleTypes::None;
            if (effect == nullptr)
            {
                return;
            }
            // A short effect still plays for a dead carrier or a finished buff. A lasting one
            // needs a live buff, because it joins that buff's list, which may have been cleared
            // for the last time already.
            if (!isWanted || (isLasting && (!owner || !owner->IsLive() || carrier->IsDead())))
            {
                PoolManager::GetInstance().Store(effect);
                return;
            }
            Attach(*effect, *carrier, part);
            if (isLasting)
            {
                owner->GetShow().Keep(*effect, part);
            }
            else
            {
                PoolManager::GetInstance().Store(effect, ShortEffectTime);
            }
        };
        PoolManager::GetInstance().InstantiateTemplate(arrived, pair[0], Engine::Vector3(0), {1, 0, 0, 0},
                                                       nullptr, buff.Carrier->CanBeRenderer());
    }
}

void BuffShow::Keep(Node& effect, int part)
{
    particleFxs.push_back({effect, part});
    // The effect may arrive after layers were added, so the present count is applied now instead
    // of at the next change.
    if (buff.Item->MaxLayers >= 2)
    {
        PlayParticleByLayerCount(buff.GetLayerCount());
    }
}

void BuffShow::PlayParticleByLayerCount(int count)
{
    for (const Lasting& lasting : particleFxs)
    {
        // Both spellings of the name are looked up. Without either lookup, templates that use that
        // spelling would no longer follow the layers.
        Node* layers = lasting.effect ? lasting.effect->FindChild("EffectWithLayerCout") : nullptr;
        if (layers == nullptr && lasting.effect)
        {
            layers = lasting.effect->FindChild("EffectWithLayerCount");
        }
        if (layers != nullptr)
        {
            // With a count of 3, children 1 to 3 are on under the first node, but only child 3
            // under the second.
            SwitchChildren(layers->FindChild("ShowBeforeLayerCount"),
                           [count](int number) { return count >= number; });
            SwitchChildren(layers->FindChild("ShowAtLayerCount"),
                           [count](int number) { return count == number; });
        }
    }
}

void BuffShow::ChangeHeroCharacter()
{
    for (const Lasting& lasting : particleFxs)
    {
        if (lasting.effect && buff.Carrier)
        {
            Attach(*lasting.effect, *buff.Carrier, lasting.part);
        }
    }
}

void BuffShow::ClearParticleFx(bool isForceClear)
{
    // The list is emptied before the first effect is given back, so nothing that runs during the
    // loop can find an effect there that is already on its way to the pool.
    for (const Lasting& lasting : std::exchange(particleFxs, {}))
    {
        if (isForceClear)
        {
            PoolManager::GetInstance().Store(lasting.effect.Get());
        }
        else
        {
            PoolManager::PlayDispappearedEffect(lasting.effect.Get());
        }
    }
}

void BuffShow::ShowBuffIcon()
{
    if (buff.Item->BuffIcon.empty() || !buff.Carrier)
    {
        return;
    }
    buff.Carrier->Tell(
        News::BuffIcon{buff.Item->ItemID, buff.BuffKey, &buff.Item->BuffIcon, buff.GetLayerCount()});
}

void BuffShow::RemoveBuffIcon()
{
    if (buff.Item->BuffIcon.empty() || !buff.Carrier)
    {
        return;
    }
    // The same message as for showing, with null in place of the icon to tell that it goes.
    buff.Carrier->Tell(News::BuffIcon{buff.Item->ItemID, buff.BuffKey, nullptr, buff.GetLayerCount()});
}

void BuffShow::ShowBuffEffectFloating()
{
    for (const std::string& text : buff.Item->FloatingEffect)
    {
        buff.Carrier->Tell(News::BuffNamed{text});
    }
}

void BuffShow::PlayLinkEffect(Actor& from)
{
    if (buff.Item->ParticleURL2.empty() || buff.Item->ParticleURL2[0].empty())
    {
        // Without a template the timer stays at 0, so the update has nothing to draw.
        link.time = 0;
        return;
    }
    // Ends and time are set before the check for a running load. A second call while the line is
    // loading or up therefore moves it to the new fighter and starts its time again, without
    // asking for another effect.
    link.start = from.GetActorPartByIndex(LinkPart);
    link.end = buff.Carrier->GetActorPartByIndex(LinkPart);
    link.time = LinkTime;
    if (link.isLoading || link.effect)
    {
        return;
    }
    link.isLoading = true;
    const auto arrived = [owner = Engine::Ref(buff)](Node* effect)
    {
        if (owner)
        {
            owner->GetShow().PutUpLink(effect);
        }
        else
        {
            PoolManager::GetInstance().Store(effect);
        }
    };
    PoolManager::GetInstance().InstantiateTemplate(arrived, buff.Item->ParticleURL2[0][0], Engine::Vector3(0),
                                                   {1, 0, 0, 0}, nullptr, buff.Carrier->CanBeRenderer());
}

void BuffShow::PutUpLink(Node* effect)
{
    // Cleared even when nothing has arrived, so that a later PlayLinkEffect may ask again.
    link.isLoading = false;
    if (effect == nullptr)
    {
        return;
    }
    if (!buff.IsLive() || !buff.Carrier || !buff.Carrier->GetNode().IsActive())
    {
        PoolManager::GetInstance().Store(effect);
        return;
    }
    link.effect = effect;
    effect->SetParent(&buff.Carrier->GetNode());
    // The timer also runs while the effect loads, so a line that arrives too late is put up
    // without points.
    DrawLink();
}

void BuffShow::UpdateLinkEffectBetweenTargets()
{
    if (link.time > 0)
    {
        // Held at 0 and drawn once more in the same step: 0.1 left with a step of 0.25 gives 0,
        // and that last drawing empties the line.
        link.time = std::max(link.time - Engine::Time::Delta(), 0.0f);
        DrawLink();
    }
}

void BuffShow::DrawLink()
{
    if (!link.effect)
    {
        return;
    }
    const bool isShown = link.time > 0 && link.start && link.end;
    for (auto* line : link.effect->GetAllInChildren<Engine::LineRenderer>())
    {
        line->SetPoints(isShown ? std::vector{link.start->GetPosition(), link.end->GetPosition()}
                                : std::vector<Engine::Vector3>());
    }
}

void BuffShow::ClearLinkEffect()
{
    link.time = 0;
    // Takes the points away before the effect returns to the pool, so that its next use does not
    // begin with the old line.
    DrawLink();
    PoolManager::GetInstance().Store(link.effect.Get());
    link = {};
}

} // namespace TavGamePlay
