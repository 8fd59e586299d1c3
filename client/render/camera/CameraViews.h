#pragma once

namespace TavRender
{

enum class CameraViewType
{
    None,
    Static,
    StaticAimingSingleTarget,
    StaticAimingMultiTargets,
    FollowSingleTarget,
    FollowMultiTargets,
    FollowRangeTarget,
    FollowCameraPathPoint,
    FollowSingleTargetForPlot,
    FollowTeamCenterTarget
};

enum class CameraUpdateMode
{
    None,
    Immediate,
    Interpolated
};

enum class CameraSpecialEffectType
{
    None,
    Shake,
    Floating
};

/// Where the camera hangs, seen from whom it follows: as levels and stories keep it.
struct CameraFollowingParameters
{
    float _distance = 0; // along the view; below 0 is behind
    float _height = 0;
    float _rotationUpAndDwon = 0; // in degrees
    float _rotationLeftAndRight = 0;
};

} // namespace TavRender
