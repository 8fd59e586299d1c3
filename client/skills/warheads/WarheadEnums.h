#pragma once

namespace TavGamePlay
{

/// When and whom a warhead hits, and thereby its class.
enum class DamageJudgeTypes
{
    None,
    BaseOnCollider,
    BaseOnTime,
    BaseOnCollider_Distance,
    BaseOnCollider_Eject,
    BaseOnRotation,
    BaseOnLink,
    BaseOnPosition,
    BaseOnChain,
    BaseOnSpread,
    BaseOnSourcesChain,
    BaseOnRay,
    BaseOnCollider_EjectEncircle,
    BaseOnSourceScatterChain
};

/// One that disappears ends at the touch of a normal one.
enum class WarHeadColliderType
{
    None,
    CollideNormal,
    CollideDisappear
};

enum class RotationModes
{
    None,
    Revolution,
    SelfRotation,
    RevolutionAndRotation
};

enum class BallisticCurveType
{
    None, // at the target at once
    Linear,
    Parabolic,
    Arc,
    Snake,
    Spiral,
    Bezier,
    BezierPower3
};

} // namespace TavGamePlay
