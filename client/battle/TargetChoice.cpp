/*
 * Runs the choice of a target from the moment a skill asks for one until a fighter is tapped, the
 * ground is tapped, the skill is cast or the caster can't go on. While it is on, OnFrame gathers
 * the fighters in reach again and again and marks them; Tap relies on those marks. All ways out
 * lead through End, which casts if there is a target, takes the marks away and tells the battle.
 * Begin has to come first, as it sets the caster and the skill that the rest work with.
 */
#include "client/battle/TargetChoice.h"
#include "client/actors/Actor.h"
#include "client/actors/ComponentLocator.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/base/Services.h"
#include "client/battle/BattleNews.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/Fighters.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/render/looks/LumoMaterialConsole.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"
#include "engine/widgets/InterfaceCamera.h"

namespace TavGamePlay
{

using Client::Services;

namespace
{

/// In the colour of whoever aims at it.
void HighLight(const Actor& target, Client::BattleSide side)
{
    using Console = TavRender::LumoMaterialConsole;
    using Looks = Console::LumoMaterialPresets;
    const auto* const locator = target.Avatar ? target.Avatar->Get<Client::ComponentLocator>() : nullptr;
    if (Console* const body = locator != nullptr ? locator->bodyMaterialConsole.Get() : nullptr)
    {
        constexpr float duration = 0.5f;
        body->Flash(side == Client::BattleSide::Player ? Looks::RimBlueFlash : Looks::RimRedFlash, duration);
    }
}

} // namespace

void TargetChoice::MarkCandidates(bool canBeChoosed, bool refreshSelectFlag)
{
    for (const auto& actor : candidates)
    {
        // The dead get no mark, but a mark can still be taken from somebody who has died since he
        // got it.
        if (actor && (!canBeChoosed || !actor->IsDead()))
        {
            actor->SetCanBeChoosedState(canBeChoosed, refreshSelectFlag);
        }
    }
}

void TargetChoice::Begin(Actor& newCaster, Client::Skill& newSkill)
{
    caster = newCaster;
    skill = newSkill;
    isOn = true;
    timer = 0;
    RefreshCandidates();
    Tell(battle, News::TargetWanted{newSkill});
}

void TargetChoice::RefreshCandidates()
{
    // Old marks go without refreshing the select flag. Whoever is still in reach is marked again
    // below, so the flag is refreshed once for him, with his final state; whoever has dropped out
    // gets his refresh in the last loop.
    MarkCandidates(false, false);
    const ActorList before = std::exchange(candidates, {});
    if (caster && skill && caster->GetFindAttackTargetsAI() != nullptr)
    {
        const Client::SkillItem& item = *skill->Item;
        caster->GetFindAttackTargetsAI()->ConfirmCandidates(
            candidates, static_cast<Client::BattleSide>(item.TargetSide), false, item.AttackRange);
    }
    MarkCandidates(true, true);
    for (const auto& actor : before)
    {
        if (actor && !actor->CanBeChoosed) // he has got out of reach
        {
            actor->SetCanBeChoosedState(false, true);
        }
    }
    Tell(battle, News::CandidatesChanged{});
}

/// Somebody is there to cast it, and the fight goes on.
bool TargetChoice::CanGoOn() const
{
    // The phase counts in client battles alone; elsewhere a living caster and a skill are enough.
    return IsLiving(caster) && skill &&
           (!Client::BattleTerms::Of(battle).IsClientBattle() ||
            BattlePhase::Of(battle).GetState() == BattleStates::CheckPointBattle);
}

void TargetChoice::OnFrame()
{
    if (!isOn)
    {
        return;
    }
    if (!CanGoOn())
    {
        End(nullptr);
        return;
    }
    constexpr float interval = 0.1f;
    // Begin has just gathered the candidates, so the first refresh waits. With frames of 0.04 s
    // the timer stands at 0, 0.04, 0.08 and 0.12 when tested, and the fourth frame refreshes.
    if (timer >= interval)
    {
        timer = 0;
        RefreshCandidates();
    }
    timer += Engine::Time::Delta();
    CheckClickArea();
}

void TargetChoice::CheckClickArea()
{
    const auto& camera = Services::mainCameraComponent;
    if (!Engine::Input::WentButtonDown(0) || isGuided || !camera)
    {
        return;
    }
    const Engine::Vector2 point = Engine::Input::GetPointerPosition();
    const auto hit = Engine::Physics::Raycast(camera->ScreenToRay({point.x, point.y, 0}));
    // The ray has to meet a collider: a tap that hits nothing leaves the choice open.
    if (hit && hit->collider && !Fighters::IsAvatar(hit->collider->GetNode()) &&
        !Engine::InterfaceCamera::IsOverWidget(point))
    {
        End(nullptr);
    }
}

void TargetChoice::OnCast(int actorId, int skillId)
{
    if (isOn && skill && skill->InstanceID == skillId && skill->ActorId == actorId)
    {
        End(nullptr);
    }
}

void TargetChoice::Tap(Actor* fighter)
{
    if (fighter != nullptr && fighter->CanBeChoosed)
    {
        Of(fighter->GetBattle()).End(fighter);
    }
}

void TargetChoice::End(Actor* target)
{
    // Switched off before the skill is released: if the release reports its cast through OnCast,
    // that finds nothing to end a second time.
    isOn = false;
    // If the caster can't cast at this moment, nothing is released, yet the choice is over all the
    // same.
    if (target != nullptr && caster && !caster->CanNotCastSkill)
    {
        caster->ReleaseSkillToChoosedTarget(*target);
        HighLight(*target, caster->Side);
    }
    MarkCandidates(false, true);
    Tell(battle, News::TargetSettled{});
}

} // namespace TavGamePlay
