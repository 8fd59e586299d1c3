#pragma once

#include "engine/core/Curve.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Client
{

enum class ScreenPosType;

/// A drop on its way from where it fell to its counter: an energy ball, whose three parts fly on paths of
/// their own, or the boss's gauge.
class ItemFlyToUIController : public Engine::Component
{
public:
    Engine::Curve animationCurveX1 = Engine::Curve::Line();
    Engine::Curve animationCurveY1 = Engine::Curve::Line();
    Engine::Curve animationCurveX2 = Engine::Curve::Line();
    Engine::Curve animationCurveY2 = Engine::Curve::Line();
    Engine::Curve animationCurveX3 = Engine::Curve::Line();
    Engine::Curve animationCurveY3 = Engine::Curve::Line();
    Engine::Link<Engine::Node> Ball1;
    Engine::Link<Engine::Node> Ball2;
    Engine::Link<Engine::Node> Ball3;

    /// From a place of the scene, by the drop's kind.
    static void FlyToUIByTypeID(int typeId, Engine::Vector3 position);
    static Engine::Vector3 GetTargetScreenPosByType(ScreenPosType type);

    /// Both ends are places of the interface.
    void Move(Engine::Vector3 start, Engine::Vector3 end, int energyBall);
    void StopMove();

private:
    void OnFrame() override;
    static void FlyToEnergyBall(const std::string& icon, Engine::Vector3 start);
    static void FlyToGauge(const std::string& icon, Engine::Vector3 start);

    Engine::Vector3 startPosition{0};
    Engine::Vector3 endPosition{0};
    float time = 0;
    float totalTime = 0;
    int energyBallIndex = 0;
    bool isMoving = false;
};

} // namespace Client
