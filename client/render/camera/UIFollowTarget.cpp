/*
 * Projects the target through the scene's camera to the viewport, from there through the interface
 * camera into the world and then into the parent's space, where the widget is put. Place() does
 * all this; Follow() and OnStarted() call it too, so the widget needn't wait for the next late
 * frame. Show() switches the children and not the node itself, so this component keeps running and
 * can bring them back.
 */
#include "client/render/camera/UIFollowTarget.h"
#include "client/base/lmDebug.h"
#include "client/base/Services.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Display.h"
#include "engine/scene/Node.h"

namespace Client
{

void UIFollowTarget::Follow(Engine::Node& newTarget, float offset)
{
    target = &newTarget;
    Offset = offset;
    Place();
}

void UIFollowTarget::RefreshState()
{
    // Claims to be visible first, as Show() does nothing when the state stays the same.
    isVisible = true;
    Show(false);
}

void UIFollowTarget::OnStarted()
{
    if (!target)
    {
        lmDebug::LogError("Expected to have 'target' set to a valid transform");
        SetEnabled(false);
        return;
    }
    Place();
}

void UIFollowTarget::OnLateFrame()
{
    if (Engine::Display::IsOpen()) // nobody sees it lag behind otherwise
    {
        Place();
    }
}

void UIFollowTarget::Place()
{
    const Engine::Camera* scene = gameCamera ? gameCamera.Get() : Services::mainCameraComponent.Get();
    const Engine::Camera* interface = uiCamera ? uiCamera.Get() : Services::uiCameraComponent.Get();
    if (!target || scene == nullptr || interface == nullptr)
    {
        return;
    }
    const Engine::Vector3 place = scene->WorldToViewport(target->GetPosition());
    // Hides the widget even if disableIfInvisible is off, since a perspective camera would mirror
    // a point behind it onto the screen.
    const bool isBehind = place.z <= 0 && !scene->isOrthographic;
    const bool isOutside = place.x <= 0 || place.x >= 1 || place.y <= 0 || place.y >= 1;
    if (isBehind || (disableIfInvisible && isOutside))
    {
        Show(false);
        return;
    }
    Show(true);
    // Set once, and in whole units: what stands still on the screen isn't drawn anew.
    const Engine::Vector3 world = interface->ViewportToWorld({place.x, place.y, 0});
    const Engine::Node* parent = GetNode().GetParent();
    const Engine::Vector3 local = parent != nullptr ? parent->ToLocal(world) : world;
    // Rounded down before the offset is added: 10.7 with an offset of 5 gives 15, and a fractional
    // offset stays one.
    const Engine::Vector3 wanted(std::floor(local.x), std::floor(local.y) + Offset, 0);
    GetNode().SetLocalPosition(findRoom ? findRoom(wanted) : wanted);
}

void UIFollowTarget::Show(bool isSeen)
{
    // Acts on a change only, so a child that others switch meanwhile isn't overruled in every
    // frame.
    if (isSeen != isVisible)
    {
        isVisible = isSeen;
        for (Engine::Node* child : GetNode().GetChildren())
        {
            child->SetActive(isSeen);
        }
    }
}

} // namespace Client

DESCRIBE(Client::UIFollowTarget, Engine::Component)
{
    Field("target", &Self::target);
    Field("gameCamera", &Self::gameCamera);
    Field("uiCamera", &Self::uiCamera);
    Field("disableIfInvisible", &Self::disableIfInvisible);
    Field("Offset", &Self::Offset);
    Method("RefreshState", &Self::RefreshState);
}
