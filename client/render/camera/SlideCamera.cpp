/*
 * Turns drags into camera movement. The gesture handlers only note where the finger is, and
 * OnLateFrame spends the difference, so several moves within a frame make one step and no stretch
 * is used twice. SlideMode decides whether that step shifts the camera along x or turns it around
 * a node of the scene; both are scaled by the frame's time.
 */
#include "client/render/camera/SlideCamera.h"
#include "client/base/lmDebug.h"
#include "client/render/camera/GameCameras.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Gestures.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace TavRender
{

using Engine::Gestures;
using Engine::Time;
using Engine::Vector2;
using Engine::Vector3;

namespace
{

constexpr float Gain = 15;
constexpr float Smoothness = 3;
constexpr float DegreesPerPixel = 15; // in a second

} // namespace

void SlideCamera::OnCreated()
{
    camera = Get<Engine::Camera>();
    // Looked up just once, here. Without this node the Rotation mode leaves the camera where it
    // is.
    middle = Engine::Node::Find("/GameTerrain/Scene_rotate_flag");
}

void SlideCamera::OnEnabled()
{
    Gestures::DragBegin().Add<&SlideCamera::OnDragBegin>(*this);
    Gestures::DragMove().Add<&SlideCamera::OnDragMove>(*this);
    Gestures::DragEnd().Add<&SlideCamera::OnDragEnd>(*this);
    WhenOff(
        [this]
        {
            Gestures::DragBegin().Remove<&SlideCamera::OnDragBegin>(*this);
            Gestures::DragMove().Remove<&SlideCamera::OnDragMove>(*this);
            Gestures::DragEnd().Remove<&SlideCamera::OnDragEnd>(*this);
            // The end of a drag isn't heard once the handlers are gone, so the flag is cleared
            // here.
            isDragging = false;
        });
}

void SlideCamera::OnDragBegin(int, Vector2 position, Vector2)
{
    if (!GameCameras::IsRaycastOnUI())
    {
        // Both points start together, so the first step is measured from here and not from where
        // the last drag ended.
        oldFinger = newFinger = position;
    }
}

void SlideCamera::OnDragMove(int, Vector2 position, Vector2)
{
    if (!GameCameras::IsRaycastOnUI())
    {
        newFinger = position;
        isDragging = true;
    }
}

void SlideCamera::OnDragEnd(int, Vector2)
{
    isDragging = false;
}

void SlideCamera::OnLateFrame()
{
    if (!isDragging)
    {
        return;
    }
    // Moves the old point up to the new one: going from 100 to 130 counts as 30 once, and a finger
    // that then rests counts as 0.
    const Vector2 from = std::exchange(oldFinger, newFinger);
    if (SlideMode == SlideType::Horizontal)
    {
        Slide(from, newFinger);
    }
    else if (middle)
    {
        const float speed = newFinger.x - from.x;
        Client::lmDebug::Log(Engine::Concat("_rotateFlag is not null _speed : ", speed));
        // A step of 10 pixels in a frame of 0.02 seconds turns the camera by 10 * 15 * 0.02 = 3
        // degrees.
        GetNode().RotateAround(middle->GetPosition(), {0, 1, 0}, speed * DegreesPerPixel * Time::Delta());
    }
}

/// The finger's way is measured as far in front of the camera as its z says: below 0 the scene follows the
/// finger, above it the camera does.
void SlideCamera::Slide(Vector2 from, Vector2 to)
{
    if (camera)
    {
        const Vector3 position = GetNode().GetPosition();
        const float way = camera->ScreenToWorld({to.x, to.y, position.z}).x -
                          camera->ScreenToWorld({from.x, from.y, position.z}).x;
        const Vector3 goal = position + Vector3(way * Gain, 0, 0);
        // With a way of 1 the goal lies 15 units off, and a frame of 0.02 seconds covers 0.06 of
        // that, 0.9 units. The goal isn't stored, so the rest is dropped, not caught up later.
        GetNode().SetPosition(Engine::Lerp(position, goal, Smoothness * Time::Delta()));
    }
}

} // namespace TavRender

DESCRIBE(TavRender::SlideCamera, Engine::Component)
{
    Enum<Self::SlideType>(
        "SlideType", {{"Horizontal", Self::SlideType::Horizontal}, {"Rotation", Self::SlideType::Rotation}});
    Field("SlideMode", &Self::SlideMode);
}
