/*
 * Turns moments of a fight into effects, sounds and, for slow casts, one piece of news. Most
 * effects pass through ShowEffectAt, which asks the pool for an instance, lets the caller touch it
 * and hands it back with a time to live. Whoever waits for an instance does so in a callback that
 * holds the fighter by Engine::Ref and tests it before use. The flash and the click button stay
 * linked in the show, so that later calls can change the layer of the one and return the other.
 */
#include "client/actors/ActorShow.h"
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/actors/ComponentLocator.h"
#include "client/actors/special/LocatingActor.h"
#include "client/actors/special/TeamSoulActor.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/PoolManager.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/config/GlobalConstants.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/BuffEnums.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/services/Audio.h"
#include "client/skills/buffs/ClickButtonSkillBehaviour.h"
#include "client/skills/performing/LineRenderController.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"

namespace TavGamePlay
{

using Client::BattleSide;
using Client::PoolManager;
using Client::Services;
using Client::SkillReleaseTypes;

namespace
{

constexpr const char* FlashPath = "TavPrefabs/Auxiliary/shanguang.prefab";
constexpr const char* LockCirclePath = "TavPrefabs/Auxiliary/lock_target_circle.prefab";
constexpr const char* ClickButtonPath = "TavPrefabs/UI/BattleUI/Boss_Skill_ClickButton.prefab";

bool IsForOwnSide(const Client::Skill& skill)
{
    return skill.Item->TargetSide == static_cast<int>(BattleSide::Player);
}

} // namespace

void ActorShow::ShowEffectAt(const std::string& path, Locators part, float seconds,
                             const std::function<void(Engine::Node&)>& shown)
{
    Engine::Node& place = part == Locators::None ? actor.GetNode() : actor.GetActorPart(part);
    // The time and the function are captured by value, so the callback does not depend on this
    // call's parameters when it runs.
    const auto arrived = [seconds, shown](Engine::Node* effect)
    {
        // A missing effect never reaches the caller's function, which may therefore take a
        // reference.
        if (effect != nullptr && shown)
        {
            shown(*effect);
        }
        PoolManager::GetInstance().Store(effect, seconds);
    };
    // The place comes from the body part but the rotation from the fighter's own node, so a tilted
    // head bone does not set how the effect is turned at its start.
    PoolManager::GetInstance().InstantiateTemplate(
        arrived, path, place.GetPosition(), actor.GetNode().GetRotation(), &place, actor.CanBeRenderer());
}

void ActorShow::Flash()
{
    const auto& terms = Client::BattleTerms::Of(actor.GetBattle());
    const bool isOwn = terms.type == BattleTypes::MPVE && actor.IsMyActor;
    // Client battles and RPVP flash for everyone; in an MPVE that is no client battle, only this
    // player's own fighter does.
    if (!terms.IsClientBattle() && terms.type != BattleTypes::RPVP && !isOwn)
    {
        return;
    }
    // Goes through the fighter instead of capturing this: if he is gone when the flash arrives,
    // the test fails and nothing is written.
    const auto keep = [self = Engine::Ref(actor)](Engine::Node& made)
    {
        if (self)
        {
            self->GetShow().flash = made;
        }
    };
    ShowEffectAt(FlashPath, Locators::Head, 1, keep);
}

void ActorShow::ChangeFlashLayer(int layer)
{
    if (flash)
    {
        PoolManager::GetInstance().ChangeLayers(*flash, layer);
    }
}

// Tells only of casts with a singing or guiding time; one with both at 0 passes silently.
void ActorShow::ShowProgress()
{
    if (actor.CurrentSkill &&
        (actor.CurrentSkill->Item->SingDuration > 0 || actor.CurrentSkill->GuideDuration > 0))
    {
        actor.Tell(News::Casting{});
    }
}

// The node's tag decides who is marked and how: a Boss puts circles at his targets, a Player gets
// a hint at his own feet and lines to his targets. Other tags mark nothing.
void ActorShow::MarkTargets()
{
    if (!actor.CurrentSkill)
    {
        return;
    }
    const std::string& tag = actor.GetNode().GetTag();
    if (tag == Client::Tags::Boss)
    {
        for (const auto& target : actor.GetLockedTargets())
        {
            // The dead, the boss's own side and the two special kinds of actor may be among the
            // locked targets, but get no circle.
            const bool isMarked = target && !target->IsDead() && target->Side != actor.Side &&
                                  dynamic_cast<LocatingActor*>(target.Get()) == nullptr &&
                                  dynamic_cast<TeamSoulActor*>(target.Get()) == nullptr;
            if (isMarked)
            {
                // Called on the target's show, not this one, so the circle hangs on the target and
                // lasts as long as the skill's action.
                target->GetShow().ShowEffectAt(LockCirclePath, Locators::None,
                                               actor.CurrentSkill->ActionDuration);
            }
        }
    }
    const SkillReleaseTypes type = actor.CurrentSkill->Item->ReleaseType;
    if (tag == Client::Tags::Player &&
        (type == SkillReleaseTypes::SmallSkill || type == SkillReleaseTypes::BigSkill))
    {
        const bool isFriendly = IsForOwnSide(*actor.CurrentSkill);
        ShowEffectAt(isFriendly ? "TavPrefabs/Auxiliary/cast_skill_hint_green.prefab"
                                : "TavPrefabs/Auxiliary/cast_skill_hint_red.prefab",
                     Locators::Foot, 1.5f);
        const auto& hits = actor.CurrentSkill->Item->HitPoints;
        for (const auto& target : actor.GetLockedTargets())
        {
            if (target && target != &actor)
            {
                // The caster himself is left out, as a line needs two ends. The first hit point is
                // passed on, or 0 when the skill has none.
                LineRenderController::Draw(actor, *target, hits.empty() ? 0 : hits[0], isFriendly);
            }
        }
    }
}

// True when this player's fighter suffers or deals the damage. Without an attacker only the first
// can hold.
bool ActorShow::CanShowNumbers(const Actor* attacker) const
{
    return actor.IsMyActor || (attacker != nullptr && attacker->IsMyActor);
}

void ActorShow::ShowClickButton(Actor* attacker)
{
    // Clears the old button first, since the callback below refuses a new one while another is
    // linked.
    RemoveClickButton();
    const auto arrived = [self = Engine::Ref(actor), attacker = Engine::Ref(attacker)](Engine::Node* made)
    {
        auto* button = made != nullptr ? made->Get<ClickButtonSkillBehaviour>() : nullptr;
        if (button == nullptr)
        {
            return;
        }
        // Things may have changed between the order and the arrival: the fighter is gone, another
        // call's button came first, or the shield is already used up. The button then goes
        // straight back to the pool.
        if (!self || self->GetShow().clickButton || self->Hero->ClickShieldData.ShieldValue <= 0)
        {
            PoolManager::GetInstance().Store(made);
            return;
        }
        self->GetShow().clickButton = made;
        made->SetLocalScale(Engine::Vector3(1));
        // The attacker is held by reference too, so Init can get null for him.
        button->Init(*self, attacker.Get());
    };
    PoolManager::GetInstance().InstantiateTemplate(arrived, ClickButtonPath, Engine::Vector3(0), {1, 0, 0, 0},
                                                   Services::scenePanels.Get());
}

// Clearing the link makes a second call do nothing and lets ShowClickButton link the next button.
void ActorShow::RemoveClickButton()
{
    if (clickButton)
    {
        PoolManager::GetInstance().Store(clickButton.Get());
        clickButton = nullptr;
    }
}

void ActorShow::ShowDeath()
{
    const std::string& path = actor.Hero->CharacterItem->DeadParticleFX;
    if (path.empty())
    {
        return;
    }
    if (const auto source = Client::AssetLoader::LoadAsset<Engine::Template>(path))
    {
        // This effect is not pooled: it is made from its template, given no parent here, and
        // destroyed after 5. It is placed where the fighter stands now and does not hang on his
        // node.
        Engine::Node& effect = source->Instantiate();
        effect.SetPosition(actor.GetNode().GetPosition());
        effect.SetRotation(actor.GetNode().GetRotation());
        effect.Destroy(5);
    }
}

void ActorShow::DropCoins()
{
    // Only the Enemy tag drops coins; a node tagged Boss does not.
    if (actor.GetNode().GetTag() == Client::Tags::Enemy)
    {
        ShowEffectAt(TavAux::GlobalConstants::CoinDropURL, Locators::Head, 1.5f);
    }
}

void ActorShow::PlayDeathAudio()
{
    Client::Audio::PlayEffect(actor.Hero->CharacterItem->DeathAudio);
}

} // namespace TavGamePlay
