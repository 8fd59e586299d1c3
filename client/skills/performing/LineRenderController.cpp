#include "client/skills/performing/LineRenderController.h"
#include "client/actors/Actor.h"
#include "client/assets/PoolManager.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "engine/core/Describe.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::PoolManager;
using Engine::Vector3;

void LineRenderController::Draw(Actor& attacker, Actor& target, float duration, bool isFriendly)
{
    const auto arrived =
        [from = Engine::Ref(attacker), to = Engine::Ref(target), duration, isFriendly](Engine::Node* made)
    {
        auto* line = made != nullptr ? made->Get<LineRenderController>() : nullptr;
        if (line != nullptr && from && to)
        {
            line->Init(*from, *to, duration, isFriendly);
        }
        else
        {
            PoolManager::GetInstance().Store(made);
        }
    };
    PoolManager::GetInstance().InstantiateTemplate(arrived,
                                                   isFriendly ? "TavPrefabs/Auxiliary/ant_line_green.prefab"
                                                              : "TavPrefabs/Auxiliary/ant_line_red.prefab",
                                                   Vector3(0), {1, 0, 0, 0}, nullptr,
                                                   attacker.CanBeRenderer());
}

void LineRenderController::OnCreated()
{
    for (auto* const line : GetNode().GetAllInChildren<Engine::LineRenderer>(true))
    {
        lines.emplace_back(line);
    }
}

void LineRenderController::OnEnabled()
{
    TavNotification::NotificationCenter::GetInstance().AddWhileOn<&LineRenderController::OnStopSkillAttack>(
        TavNotification::Events::STOP_SKILL_ATTACK, *this);
}

void LineRenderController::Init(Actor& newAttacker, Actor& newTarget, float duration, bool isFriendly)
{
    attacker = newAttacker;
    target = newTarget;
    isShown = true;
    const auto arrived = [self = Engine::Ref(this), use = ++uses](Engine::Node* made)
    {
        if (self && self->isShown && self->uses == use)
        {
            self->circle = made;
        }
        else
        {
            PoolManager::GetInstance().Store(made);
        }
    };
    Engine::Node& ground = newTarget.GetNode();
    PoolManager::GetInstance().InstantiateTemplate(arrived,
                                                   isFriendly ? "TavPrefabs/Auxiliary/ant_circle_green.prefab"
                                                              : "TavPrefabs/Auxiliary/ant_circle_red.prefab",
                                                   ground.GetPosition(), ground.GetRotation(), &ground);
    CallLater(std::max(duration, MIN_DURATION), [this] { DoDestroyJob(); });
    Refresh();
}

void LineRenderController::OnLateFrame()
{
    if (isShown && attacker && target)
    {
        Refresh();
    }
    else if (isShown)
    {
        DoDestroyJob(); // one of the two has left the battle
    }
}

void LineRenderController::Refresh() const
{
    const Vector3 from = attacker->GetNode().GetPosition();
    const Vector3 way = target->GetNode().GetPosition() - from;
    const Vector3 to = from + Engine::Normalized(way) * std::max(Engine::Length(way) - END_OFFSET, 0.0f);
    for (const auto& line : lines)
    {
        if (line)
        {
            line->SetPointCount(2);
            line->SetPoint(0, from);
            line->SetPoint(1, to);
        }
    }
}

void LineRenderController::OnStopSkillAttack(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    if (isShown && attacker && arguments->Data.Get(TavNotification::EventKeys::ActorId) == attacker->ActorId)
    {
        DoDestroyJob();
    }
}

void LineRenderController::DoDestroyJob()
{
    isShown = false;
    StopAllRoutines();
    for (const auto& line : lines)
    {
        if (line)
        {
            line->SetPointCount(0);
        }
    }
    PoolManager::GetInstance().Store(circle.Get());
    PoolManager::GetInstance().Store(&GetNode());
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::LineRenderController, Engine::Component) {}
