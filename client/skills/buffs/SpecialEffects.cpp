/*
 * Carries out buff rows that act on the spot: summons, pushes, transfers, further skill effects,
 * sounds and announcements. GetSpecialEffects pairs each type with a handler, which gets the buff
 * and its row and reads its parameters from row[1] on. No entry names an ending, so what a handler
 * does here stays done when the buff is over. The handlers keep no state of their own; they pass
 * the work to the carrier, to the services or to the objects that belong to the carrier's battle.
 */
#include "client/actors/Actor.h"
#include "client/actors/body/CircleWalk.h"
#include "client/actors/body/ForcedMotion.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleStars.h"
#include "client/battle/BossCircle.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/FighterBirths.h"
#include "client/battle/Fighters.h"
#include "client/render/camera/MainCameraController.h"
#include "client/services/Audio.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/RowActions.h"
#include "client/skills/buffs/SingleBuff.h"
#include "engine/core/Rounding.h"
#include "engine/scene/Node.h"

/// Rows that reach beyond their carrier, once with each application.
namespace TavGamePlay
{

using Client::BuffEffectType;
using Client::Services;
using Engine::ToInt;

namespace
{

using Row = const EffectRow&;

/// Where the shot has struck; what comes without one happens where the carrier stands.
Engine::Vector3 GetPlace(const SingleBuff& buff)
{
    // A zero vector stands for "nothing struck", so a strike at exactly the origin also falls back
    // to the carrier's position.
    const Engine::Vector3 struck = buff.GetContext().warHeadPos;
    return struck != Engine::Vector3(0) ? struck : buff.Carrier->GetNode().GetPosition();
}

void SummonTeam(SingleBuff& buff, Row row, int, AppliedRow&)
{
    FighterBirths::Of(buff.Carrier->GetBattle())
        .InstantiateSummonTeam(*buff.Attacker, *buff.Carrier, row, GetPlace(buff), buff.GetSkillLevel());
}

void SummonTrap(SingleBuff& buff, Row row, int, AppliedRow&)
{
    FighterBirths::Of(buff.Carrier->GetBattle()).InstantiateSummonTrap(*buff.Attacker, GetPlace(buff), row);
}

void Charge(SingleBuff& buff, Row, int, AppliedRow&)
{
    buff.Carrier->SetActorToCharge(buff.BuffKey);
}

void Teleport(SingleBuff& buff, Row row, int, AppliedRow&)
{
    buff.Carrier->SetActorToTeleSport(static_cast<float>(row[1]), *buff.Attacker);
}

void BeatBack(SingleBuff& buff, Row row, int, AppliedRow&)
{
    buff.Carrier->SetActorBeatBackState(static_cast<float>(row[1]));
}

/// By the caster's skills, or with the flag by the carrier's.
void StartEffect(SingleBuff& buff, Row row, size_t column)
{
    // The flag sits right behind the effect's number and may be left out; the size is tested
    // first, so a short row means the caster. With column 1, a row of two entries uses the
    // attacker, and a third entry other than 0 makes it the carrier.
    const bool isCarriers = row.size() > column + 1 && row[column + 1] != 0;
    StartSkillEffect(buff, ToInt(row[column]), isCarriers ? *buff.Carrier : *buff.Attacker);
}

void TriggerNewEffect(SingleBuff& buff, Row row, int, AppliedRow&)
{
    StartEffect(buff, row, 1);
}

void TriggerNewEffectByType(SingleBuff& buff, Row row, int, AppliedRow&)
{
    // row[1] is the buff type that the carrier's manager must hold, which moves the effect's
    // number to column 2 and the optional flag to column 3.
    if (buff.Manager->CheckHaveBuffType(ToInt(row[1])))
    {
        StartEffect(buff, row, 2);
    }
}

void TriggerStory(SingleBuff&, Row row, int, AppliedRow&)
{
    Services::clientBattleManager->ExcuteStoryLine(ToInt(row[1]), {});
}

void LoseScore(SingleBuff& buff, Row row, int, AppliedRow&)
{
    BattleStars::Of(buff.Carrier->GetBattle()).SubtractScore(static_cast<float>(row[1]));
}

void Speak(SingleBuff&, Row row, int, AppliedRow&)
{
    // There may be no audio service; the row then passes without a sound.
    if (Services::audio)
    {
        Services::audio->PlayActorDubById(ToInt(row[1]));
    }
}

/// He fights on from there, where there is ground: a walk that he was on would never end if this comes often.
void Transfer(Actor& actor, Row row)
{
    // Carry writes its result straight into the node. The old position is therefore kept first,
    // the new one read off and the node set back, so that MoveTo sets out from where the actor
    // really stood. Without the way back the forced motion would begin at its own goal.
    const Engine::Vector3 before = actor.GetNode().GetPosition();
    BossCircle::Of(actor.GetBattle()).Carry(ToInt(row[1]), static_cast<float>(row[2]), actor.GetNode());
    const Engine::Vector3 place = actor.GetNode().GetPosition();
    actor.GetNode().SetPosition(before);
    actor.GetForcedMotion().MoveTo(place);
    actor.TurnOffBattleState(Actor::InCheckPointBattleState::GoToBattlePosition);
    actor.GetCircling().TellAreas();
    actor.ForcetRefreshDefaultAttackTarget();
}

void TransferSingle(SingleBuff& buff, Row row, int, AppliedRow&)
{
    Transfer(*buff.Carrier, row);
    // Only the single transfer leaves the formation; a team that is carried together keeps it.
    buff.Carrier->LeaveTeamFormation();
}

void TransferTeam(SingleBuff& buff, Row row, int, AppliedRow&)
{
    const Battle& battle = buff.Carrier->GetBattle();
    // Taken by value, so the loop doesn't depend on the battle's own list while the transfers run.
    const ActorList team = Fighters::Of(battle).players;
    for (const auto& actor : team)
    {
        // Summons and traps of the players' camp stay where they are, and so do the fallen.
        if (IsLiving(actor) && actor->ActorType == ActorType::Actor)
        {
            Transfer(*actor, row);
        }
    }
    // The centre follows after the members, with the same two numbers, so each Carry above still
    // ran with the centre at its old place. The camera comes last and finds everybody moved.
    const BossCircle& circle = BossCircle::Of(battle);
    if (circle.Centre)
    {
        circle.Carry(ToInt(row[1]), static_cast<float>(row[2]), *circle.Centre);
    }
    if (Services::mainCameraController)
    {
        Services::mainCameraController->UpdateCameraForTransfer();
    }
}

void ExtendBuffs(SingleBuff& buff, Row row, int, AppliedRow&)
{
    namespace EventKeys = TavNotification::EventKeys;
    // No buff is lengthened in this handler. It only announces whose buffs are meant, by how much
    // and of which kind, and leaves the rest to whoever listens.
    TavNotification::NotificationCenter::GetInstance().Announce(
        TavNotification::Events::EXTEND_BUFF_TIME, TavNotification::TavEventArgs()
                                                       .Set(EventKeys::ActorId, buff.Carrier->ActorId)
                                                       .Set(EventKeys::Time, static_cast<float>(row[1]))
                                                       .Set(EventKeys::ExtendType, ToInt(row[2])));
}

} // namespace

std::span<const BuffEffect> GetSpecialEffects()
{
    // The number after the name covers the highest column that a handler reads without testing the
    // size: Transfer reads row[2] and asks for 3, StartEffect tests for its flag and so adds
    // nothing. Raise it together with a handler that reads further. The table is static because
    // the returned span only points to it.
    static constexpr BuffEffect effects[]{
        {BuffEffectType::Summon_Actor, "Summon_Actor", 2, SummonTeam},
        {BuffEffectType::Charge, "Charge", 1, Charge},
        WhenTold({BuffEffectType::Telesport, "Telesport", 2, Teleport}),
        {BuffEffectType::BeatBack, "BeatBack", 2, BeatBack},
        {BuffEffectType::TriggerNewEffect, "TriggerNewEffect", 2, TriggerNewEffect},
        {BuffEffectType::Summon_Trap, "Summon_Trap", 2, SummonTrap},
        {BuffEffectType::TriggerStoryLine, "TriggerStoryLine", 2, TriggerStory},
        {BuffEffectType::ChangeBattleSurvivalScore, "ChangeBattleSurvivalScore", 2, LoseScore},
        WhenTold({BuffEffectType::Play_Audio, "Play_Audio", 2, Speak}),
        WhenTold({BuffEffectType::TransferSingle, "TransferSingle", 3, TransferSingle}),
        WhenTold({BuffEffectType::TransferTeam, "TransferTeam", 3, TransferTeam}),
        {BuffEffectType::ExtendBuffTime, "ExtendBuffTime", 3, ExtendBuffs},
        {BuffEffectType::TriggerNewEffectByType, "TriggerNewEffectByType", 3, TriggerNewEffectByType},
    };
    return effects;
}

} // namespace TavGamePlay
