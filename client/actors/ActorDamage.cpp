/*
 * Takes hits and heals off a fighter's health and leads it through death. GetDamage lets Shields
 * change the amount, gives skills and buffs a last chance before a deadly hit, then sets the
 * health and asks CheckActorDeadState. SetActorToDead marks the death and enters Dying, in which
 * ActorIsDying is called step by step until the model has sunk. ActorIsDead then gives the model
 * back and sets the state to None. The flags in life see to it that the single stages run once for
 * each death.
 */
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/actors/ActorShow.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/assets/AssetLoader.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattleReport.h"
#include "client/battle/BattleStars.h"
#include "client/battle/ClientBattleData.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/config/GlobalConstants.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/records/BuffEnums.h"
#include "client/records/HeroRecords.h"
#include "client/records/LevelRecords.h"
#include "client/records/SkillEnums.h"
#include "client/services/Audio.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/BuffShow.h"
#include "client/skills/buffs/SingleBuff.h"
#include "engine/animation/Animator.h"
#include "engine/animation/PositionTween.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"

/// What a hit leaves after the shields, and the road from there to the grave.
namespace TavGamePlay
{

using Client::BattleStarRuleTypes;
using Client::BuffEffectType;
using Client::DeathModes;
using Client::InterruptBuffType;
using Client::Services;
using Client::SkillTriggerCondition;
namespace EventKeys = TavNotification::EventKeys;

namespace
{

constexpr auto recovering = "recovering"; // the routine that waits for the end of a hit
constexpr float BeHitTime = 0.8f;
constexpr float SinkingSpeed = 0.01f; // a step
constexpr float GraveDepth = -2;
constexpr float Nothing = 0.000001f;

} // namespace

/// The shields of a fighter under one hit. Each of them may end with it, and the buffs that made it then.
class Shields
{
public:
    // Needs a hero: GetDamage asks for one before it builds this.
    explicit Shields(Actor& actor) : actor(actor), hero(*actor.Hero), buffs(*actor.GetBuffManager()) {}

    // At most one shield acts on a hit, and the counting one goes before the one with a value. A
    // negative amount meets only the shield against cures, and only if the effect is a heal.
    void Take(float& damage, const Actor* attacker, BuffEffectType effect)
    {
        const bool isHeal =
            effect == BuffEffectType::Single_Increase_HP || effect == BuffEffectType::AOE_Increase_HP;
        const bool isSpell =
            effect == BuffEffectType::Single_Spell_Damage || effect == BuffEffectType::AOE_Spell_Damage;
        if (damage <= 0)
        {
            if (isHeal && hero.ShieldSuckCureData.ShieldValue > 0)
            {
                TakeHeal(damage, attacker);
            }
        }
        else if (hero.CountShieldData.ShieldValue > 0)
        {
            // Told first, because TakeWhole sets the damage to 0.
            actor.Tell(News::Absorbed{damage, attacker});
            TakeWhole(damage);
        }
        else if (hero.ShieldData.ShieldValue > 0 &&
                 (hero.ShieldData.ShieldType == 1 || (hero.ShieldData.ShieldType == 2 && isSpell)))
        {
            TakeValue(damage, attacker);
        }
    }

private:
    void TakeHeal(float& damage, const Actor* attacker)
    {
        float& shield = hero.ShieldSuckCureData.ShieldValue;
        // The amount is negative here. A shield of 100 and a heal of -30 leave a shield of 70 and
        // no heal; a heal of -150 uses the shield up, and -50 goes on to the fighter.
        const float rest = shield + damage;
        actor.Tell(News::Absorbed{rest > 0 ? damage : shield, attacker});
        damage = rest > 0 ? 0 : rest;
        shield = std::max(rest, 0.0f);
        if (shield == 0)
        {
            buffs.InterruptBuffsByType(InterruptBuffType::Interrupt_By_SuckCure_Shield_Zero);
        }
    }

    void TakeWhole(float& damage)
    {
        damage = 0;
        // A hit costs one charge whatever its size. From 3 charges the buff then shows 2 layers;
        // from 1 charge the buffs that made the shield are interrupted.
        const int left = --hero.CountShieldData.ShieldValue;
        if (left < 1)
        {
            buffs.InterruptBuffsByType(InterruptBuffType::Interrupt_By_Count_Shield_Zero);
        }
        else if (SingleBuff* buff = buffs.FindBuff(hero.CountShieldData.buffDataKey))
        {
            buff->GetShow().PlayParticleByLayerCount(left);
        }
    }

    void TakeValue(float& damage, const Actor* attacker)
    {
        auto& shield = hero.ShieldData;
        const float absorbed = std::min(shield.ShieldValue, damage);
        const bool isWhole = damage < shield.ShieldValue;
        // While the shield holds, every DamageType but 1 turns what it absorbed into a heal; when
        // it breaks, only type 2 does. A shield of 100 under a hit of 30 gives 0 or -30; under a
        // hit of 150 it gives 50 or, with type 2, -50.
        const bool heals = isWhole ? shield.DamageType != 1 : shield.DamageType == 2;
        damage -= absorbed;
        damage -= heals ? absorbed : 0;
        shield.ShieldValue = isWhole ? shield.ShieldValue - absorbed : 0;
        actor.Tell(News::Absorbed{absorbed, attacker});
        actor.Tell(News::HealthChanged{});
        // A hit exactly as large as the shield also breaks it.
        if (!isWhole)
        {
            buffs.InterruptBuffsByType(InterruptBuffType::Interrupt_By_Shield_Zero);
        }
    }

    Actor& actor;
    Client::Hero& hero;
    BuffManager& buffs;
};

void Actor::GetDamage(float& damage, Actor* attacker, DamageResultTypes result, BuffEffectType effect)
{
    // Heals are turned away here too, so a dead fighter cannot be healed back to life.
    if (!Hero || !life.canBeAttack || IsDead())
    {
        return;
    }
    // Kept to tell a hit that the shields ate from one that was 0 from the start.
    const float incoming = damage;
    Shields(*this).Take(damage, attacker, effect);
    if (Hero->GetHP() - damage <= 0)
    {
        constexpr auto beforeDeath = SkillTriggerCondition::Trigger_By_Before_MySelfDead;
        actorSkillManager->ChecSkillByTriggerCondition(beforeDeath);
        buffManager->CheckBuffByTriggerCondition(beforeDeath);
        buffManager->InterruptBuffsByType(InterruptBuffType::Interrupt_By_Actor_Berfore_MySelfDead, ActorId);
        if (IsDead()) // one of them ended it
        {
            return;
        }
    }
    // Worked out again, since the triggers above may have changed the health.
    const float left = Hero->GetHP() - damage;
    // With 40 health and 60 damage, NotDie leaves 1, so the death check below is not reached.
    Hero->SetHP(left <= 0 && buffManager->NotDie() ? 1 : left);
    if (GetNode().GetTag() == Client::Tags::Boss)
    {
        BattleStars::Of(GetBattle()).Count(BattleStarRuleTypes::Boss_HP_Limited);
    }
    Tell(News::HealthChanged{});
    // A hit of 50 that the shields bring down to 0 is not reported as damage; one that came in as
    // 0 is, with its result.
    if (std::abs(incoming) < Nothing || std::abs(damage) > Nothing)
    {
        Tell(News::Damaged{damage, result, attacker});
    }
    if (Hero->GetHP() <= 0)
    {
        CheckActorDeadState();
    }
    else if (damage > 0)
    {
        BeHit();
    }
}

/// Only who rests, and has time for it.
void Actor::BeHit()
{
    // Compared as a whole, not bit by bit: any further state beside the interval rules the
    // animation out.
    const bool onlyRests = battleState == InCheckPointBattleState::InAttackinterval;
    if (GetNode().GetTag() == Client::Tags::Boss || doing.isBeHitting || !onlyRests ||
        Hero->GetAttackInterval() - intervalTime < BeHitTime || ActorAnimator() == nullptr)
    {
        return;
    }
    doing.isBeHitting = true;
    ActorAnimator()->SetTrigger("BeHit");
    // A timer of an earlier hit may still run after isBeHitting was reset elsewhere; it would end
    // this one too soon.
    StopRoutines(recovering);
    CallLater(
        BeHitTime, [this] { doing.isBeHitting = false; }, 0, recovering);
}

void Actor::CheckActorDeadState()
{
    if (state == States::None || state == States::Dying || state == States::Dead || !Hero ||
        !Hero->CharacterItem)
    {
        return;
    }
    // The hero's record lists what can kill it, and one that holds is enough. Without Death_By_HP
    // in the list, a health of 0 does not.
    const auto holds = [this](DeathModes mode)
    {
        switch (mode)
        {
        case DeathModes::Death_By_HP:
            return Hero->GetHP() <= 0;
        case DeathModes::Death_By_CD:
            // A survivalTime of 0 means no limit; without the first test such a fighter would
            // count as expired at once.
            return survivalTime > 0 && leftSurvivalTime <= 0;
        case DeathModes::Death_By_Owner:
            return Owner && Owner->IsDead();
        case DeathModes::Death_By_Battle_End:
            return life.isCurrentBattleEnd;
        default:
            return false;
        }
    };
    const auto& modes = Hero->CharacterItem->DeathMode;
    if (std::any_of(modes.begin(), modes.end(), holds))
    {
        SetActorToDead();
    }
}

void Actor::SetActorToDead()
{
    // Whatever is called below may lead back here; the flag is set before any of it, so the second
    // call returns.
    if (std::exchange(life.isDeathBegun, true))
    {
        return;
    }
    // Runs while IsDead still gives false.
    HandleActorDeadVerification();
    if (isInstantiated && ActorAnimator() != nullptr)
    {
        ActorAnimator()->speed = 1; // a frozen one dies in motion
    }
    // Set before the skill is stopped and the death announced, so whoever hears of it and asks
    // IsDead gets true. GetState still gives the old state until Dying is set below.
    life.isDead = true;
    life.isBirth = false;
    life.isCurrentBattleEnd = false;
    StopSkillAttack();
    TavNotification::NotificationCenter::GetInstance().Announce(
        TavNotification::Events::ACTOR_IS_DEAD, TavNotification::TavEventArgs()
                                                    .Set(EventKeys::ActorId, ActorId)
                                                    .Set(EventKeys::ObjectName, GetNode().GetName())
                                                    .Set(EventKeys::Tag, GetNode().GetTag())
                                                    .Set(EventKeys::ActorType, ActorType));
    SetActorState(States::Dying);
    Tell(News::BarEnded{});
    show->ShowDeath();
    show->PlayDeathAudio();
    LeaveBattle();
    actorSkillManager->DisableAuraSkills();
    Tell(News::Speaking{"", false});
    if (!isInstantiated || ActorAnimator() == nullptr) // no animation will end it
    {
        // The next step then goes straight to ActorIsDead.
        SetActorState(States::Dead);
    }
}

void Actor::LeaveBattle()
{
    auto& data = ClientBattleData::Of(GetBattle());
    const std::string& tag = GetNode().GetTag();
    // Only summoned ones are taken off the lists. Heroes and hostages are counted for the stars,
    // and others leave no trace here.
    if (IsSummoned())
    {
        std::erase_if(data.SummonTeam, [this](const auto& one) { return one == this; });
        Fighters::Of(GetBattle()).Leave(*this);
    }
    else if (ActorType == TavGamePlay::ActorType::Actor && tag == Client::Tags::Player)
    {
        ++data.PlayerHeroDieCount;
        BattleStars::Of(GetBattle()).Count(BattleStarRuleTypes::Hero_Death_Count_Limited);
    }
    else if (ActorType == TavGamePlay::ActorType::Actor && tag == Client::Tags::Hostage)
    {
        BattleStars::Of(GetBattle()).Count(BattleStarRuleTypes::Hostage_Death_Count_Limited);
    }
}

void Actor::HandleActorDeadVerification()
{
    BattleReport::Of(GetBattle()).Add(BattleReport::Kind::Death, ActorId);
}

void Actor::ActorIsDying()
{
    // Called in each step of Dying; this part runs only in the first.
    if (!std::exchange(life.isDying, true))
    {
        StopWalk();
        if (isInstantiated && ActorAnimator() != nullptr)
        {
            ActorAnimator()->SetBool("Isdead", true);
        }
        // The clip tells when he lies. Whoever gets up in mid-fall and is felled again has none that does.
        constexpr float longest = 6;
        const auto end = [this]
        {
            // Does nothing if the clip has already led to the sinking or the fighter is no longer
            // dying.
            if (state == States::Dying && !life.isDissolving)
            {
                OnActorDead();
            }
        };
        // A DeathDuration of 8 makes the wait 9 s; one of 2 leaves it at 6.
        const float expected = Hero && Hero->CharacterItem ? Hero->CharacterItem->DeathDuration + 1 : 0;
        CallLater(std::max(longest, expected), end, 0, sinking);
    }
    // Sink opens this by setting isDissolving. At 0.01 a step, the way from 0 to -2 takes about
    // 200 steps.
    if (life.isDissolving && Avatar)
    {
        Avatar->SetLocalPosition(Avatar->GetLocalPosition() - Engine::Vector3(0, SinkingSpeed, 0));
        if (Avatar->GetLocalPosition().y <= GraveDepth)
        {
            SetActorState(States::Dead);
        }
    }
}

void Actor::OnActorDead()
{
    if (state == States::Dying)
    {
        // A boss does not sink: it is Dead at once and lies where it is.
        if (GetNode().GetTag() == Client::Tags::Boss)
        {
            SetActorState(States::Dead);
        }
        else
        {
            StartRoutine(Sink(), sinking);
        }
    }
    if (Client::BattleTerms::Of(GetBattle()).IsLesson())
    {
        Services::clientBattleManager->OnActorDead();
    }
}

Engine::Routine Actor::Sink()
{
    // He lies still for half a second. The shadow goes a little after the sinking has begun, not
    // with its first step.
    co_await Engine::WaitSeconds(0.5);
    life.isDissolving = true;
    co_await Engine::WaitSeconds(0.3);
    RemoveShadow();
}

/// A boss stays where he fell, but for lessons.
void Actor::ActorIsDead()
{
    if (GetNode().GetTag() != Client::Tags::Boss || Client::BattleTerms::Of(GetBattle()).IsLesson())
    {
        ++modelRequest; // one that is on its way comes too late
        StoreAvatar();
        actorSkillManager->StoreSkillBehavioursToPool();
    }
    Tell(News::NumbersEnded{});
    // Ends the stepping as well, so this cleanup runs once for each death.
    SetActorState(States::None);
}

void Actor::SetActorDrop()
{
    // If death had already begun this changes nothing, but the fall below still plays.
    SetActorToDead();
    if (Avatar)
    {
        Avatar->SetLocalPosition(Engine::Vector3(0));
        // The fall goes to -5, deeper than GraveDepth. Once he is past -2, the first sinking step
        // is enough to make him Dead.
        Engine::PositionTween::Begin(*Avatar, 1, {0, -5, 0}).isScaled = true;
    }
}

} // namespace TavGamePlay
