/*
 * Sends the icon of a drop across the interface to the energy balls or to the boss's gauge.
 * FlyToUIByTypeID looks up the item, turns the scene position into one of the interface and picks
 * the route. For an energy ball the component on the fetched node does the work: Move sets up the
 * flight, OnFrame leads three nodes along their curves, and at the end the node goes back to the
 * pool and the ball is lit. On the way to the gauge a position tween carries the icon instead.
 */
#include "client/hud/ItemFlyToUIController.h"
#include "client/assets/PoolManager.h"
#include "client/hud/BattleMainUI.h"
#include "client/hud/HudEffects.h"
#include "client/records/ItemRecords.h"
#include "client/records/StaticConfigManager.h"
#include "engine/animation/PositionTween.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace Client
{

namespace
{

constexpr float Speed = 2.5f;
constexpr Engine::Quaternion Upright{1, 0, 0, 0};

float GetFlightTime(Engine::Vector3 start, Engine::Vector3 end)
{
    // At 2.5 units a second a distance of 3 takes 1.2 seconds; beyond a distance of 5 the limit of
    // 2 seconds holds, and the flight is faster instead.
    constexpr float longest = 2; // who is far away, or behind the camera, starts far outside the picture
    return std::min(longest, glm::distance(start, end) / Speed);
}

} // namespace

void ItemFlyToUIController::FlyToUIByTypeID(int typeId, Engine::Vector3 position)
{
    const auto item =
        StaticConfigManager::GetInstance().Find(&StaticConfigManager::GetFlyToUIItemByItemID, typeId);
    // An unknown item or a missing panel ends it here, which is why FlyToEnergyBall can use the
    // panel unchecked.
    if (!item || !Client::BattleMainUI::current.Get())
    {
        return;
    }
    const Engine::Vector3 start = HudEffects::ToInterface(position);
    if (item->FlyTargetType == ScreenPosType::Boss_BuffBubble)
    {
        FlyToEnergyBall(item->Icon, start);
    }
    else if (item->FlyTargetType == ScreenPosType::Boss_CKL)
    {
        FlyToGauge(item->Icon, start);
    }
}

Engine::Vector3 ItemFlyToUIController::GetTargetScreenPosByType(ScreenPosType type)
{
    const BattleMainUI* battle = Client::BattleMainUI::current.Get();
    return battle == nullptr                        ? Engine::Vector3(0)
           : type == ScreenPosType::Boss_BuffBubble ? battle->energyBalls.GetCurrentPosition()
           : type == ScreenPosType::Boss_CKL        ? battle->boss.GetGaugePosition()
                                                    : Engine::Vector3(0);
}

/// The energy counts from the start of the flight: a second drop aims at the next ball.
void ItemFlyToUIController::FlyToEnergyBall(const std::string& icon, Engine::Vector3 start)
{
    EnergyBalls& balls = BattleMainUI::current->energyBalls;
    // When no flight is possible, the energy is added all the same, just without one.
    if (!balls.CanFlyToCollect())
    {
        balls.Add();
        return;
    }
    // The index travels with the flight, so the arrival lights this ball even if others were added
    // meanwhile.
    const int ball = balls.Add();
    const Engine::Vector3 end = GetTargetScreenPosByType(ScreenPosType::Boss_BuffBubble);
    // Captured by value, because the callback may run after this method has returned.
    const auto arrived = [=](Engine::Node* made)
    {
        if (auto* flight = made != nullptr ? made->Get<ItemFlyToUIController>() : nullptr)
        {
            made->SetLocalScale(Engine::Vector3(1)); // the pool keeps that of the world
            flight->Move(start, end, ball);
        }
    };
    HudEffects::Take(icon, arrived, start);
}

void ItemFlyToUIController::FlyToGauge(const std::string& icon, Engine::Vector3 start)
{
    const auto arrived = [start](Engine::Node* made)
    {
        if (made != nullptr)
        {
            made->SetLocalScale(Engine::Vector3(1));
            // Asked for only when the icon is there, so the flight time fits the gauge's place at
            // that moment.
            const Engine::Vector3 end = GetTargetScreenPosByType(ScreenPosType::Boss_CKL);
            const float seconds = GetFlightTime(start, end);
            Engine::PositionTween::Begin(*made, seconds, end, true).isScaled = true;
            // Slightly longer than the flight, so the tween can finish before the node goes back.
            PoolManager::GetInstance().Store(made, seconds + 0.05f);
        }
    };
    HudEffects::Take(icon, arrived, start);
}

void ItemFlyToUIController::Move(Engine::Vector3 start, Engine::Vector3 end, int energyBall)
{
    startPosition = start;
    endPosition = end;
    energyBallIndex = energyBall;
    totalTime = GetFlightTime(start, end);
    time = 0;
    isMoving = true;
    for (const auto& ball : {Ball1, Ball2, Ball3})
    {
        ball->SetPosition(start); // it may be drawn before it moves, and had another flight before
    }
}

void ItemFlyToUIController::StopMove()
{
    // The node stays for another 0.35 seconds; with the flag cleared, OnFrame does not light the
    // ball a second time.
    isMoving = false;
    PoolManager::GetInstance().Store(&GetNode(), 0.35f);
}

void ItemFlyToUIController::OnFrame()
{
    if (!isMoving)
    {
        return;
    }
    time += Engine::Time::Delta();
    // Grows from 0 to 1 and stays there: 0.3 of 1.2 seconds gives 0.25. A flight without distance
    // has a total time of 0 and counts as finished at once, which avoids the division.
    const float share = totalTime > 0 ? std::min(time / totalTime, 1.0f) : 1;
    const auto place = [&](Engine::Node& ball, const Engine::Curve& x, const Engine::Curve& y)
    {
        // Each axis has a curve of its own, so the path can bend. From x 1 to x 5, a curve value
        // of 0.25 puts the ball at x 2.
        const Engine::Vector3 way = endPosition - startPosition;
        ball.SetPosition(
            {startPosition.x + way.x * x.Evaluate(share), startPosition.y + way.y * y.Evaluate(share), 0});
    };
    place(*Ball1, animationCurveX1, animationCurveY1);
    place(*Ball2, animationCurveX2, animationCurveY2);
    place(*Ball3, animationCurveX3, animationCurveY3);
    if (share >= 1)
    {
        StopMove();
        // The panel may have gone during the flight.
        if (BattleMainUI* battle = Client::BattleMainUI::current.Get())
        {
            battle->energyBalls.Light(energyBallIndex);
        }
    }
}

} // namespace Client

DESCRIBE(Client::ItemFlyToUIController, Engine::Component)
{
    Field("animationCurveX1", &Self::animationCurveX1);
    Field("animationCurveY1", &Self::animationCurveY1);
    Field("animationCurveX2", &Self::animationCurveX2);
    Field("animationCurveY2", &Self::animationCurveY2);
    Field("animationCurveX3", &Self::animationCurveX3);
    Field("animationCurveY3", &Self::animationCurveY3);
    Field("Ball1", &Self::Ball1);
    Field("Ball2", &Self::Ball2);
    Field("Ball3", &Self::Ball3);
}
