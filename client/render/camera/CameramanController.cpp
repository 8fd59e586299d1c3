/*
 * Moves a node by keyboard and keeps a camera on an orbit around it. Each frame first walks and
 * turns the node, then adds arrow and mouse input to the orbit's angles and distance, then tells
 * the animator whether the node moved. The camera is placed last, from the node's new position and
 * rotation, so it doesn't trail by a frame. The speeds are amounts per frame and aren't scaled by
 * time.
 */
#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Input.h"
#include "engine/scene/Node.h"

namespace Client
{

using Engine::FromEuler;
using Engine::Input;
using Engine::KeyCode;
using Engine::Node;
using Engine::Vector2;
using Engine::Vector3;

/// W, A, S, D walk, Q and E turn, the arrows or the mouse move the camera around whoever walks.
class CameramanController : public Engine::Component
{
public:
    Engine::Ref<Node> Character; // with an animator
    Engine::Ref<Engine::Camera> Camera;
    float Distance = -10;
    float RotationUpAndDwon = 30;
    float RotationLeftAndRight = 0;
    bool EnableMouseControl = false;
    float moveSpeed = 0.1f;
    float rotateSpeed = 1;
    float scrollSpeed = 0.5f;

private:
    static float GetSign(float value) { return value > 0 ? 1.0f : value < 0 ? -1.0f : 0.0f; }
    static float GetAxis(KeyCode less, KeyCode more)
    {
        // Both keys held cancel out to 0.
        return (Input::IsKeyDown(more) ? 1.0f : 0.0f) - (Input::IsKeyDown(less) ? 1.0f : 0.0f);
    }
    // Letter keys are looked up by their lower-case character code.
    static constexpr KeyCode Key(char letter) { return static_cast<KeyCode>(letter); }

    void OnFrame() override
    {
        Node& node = GetNode();
        // The axes add up: with two keys held the node moves 0.1 along each, about 0.14 in all.
        node.Translate(Vector3(GetAxis(Key('a'), Key('d')), 0, GetAxis(Key('s'), Key('w'))) * moveSpeed);
        if (const float turn = GetAxis(Key('q'), Key('e')); turn != 0)
        {
            const Vector3 angles = node.GetEuler();
            node.SetEuler({angles.x, angles.y + turn * rotateSpeed, 0});
        }
        RotationUpAndDwon += GetAxis(KeyCode::UpArrow, KeyCode::DownArrow) * rotateSpeed;
        RotationLeftAndRight += GetAxis(KeyCode::LeftArrow, KeyCode::RightArrow) * rotateSpeed;
        if (EnableMouseControl)
        {
            FollowMouse();
        }
        Engine::Animator* const animator = Character ? Character->Get<Engine::Animator>() : nullptr;
        if (animator != nullptr)
        {
            // Compares with the end of the last frame, so a move made by something other than the
            // keys also counts as walking.
            animator->SetFloat("Speed", node.GetPosition() != lastPosition ? 1.0f : 0.0f);
        }
        lastPosition = node.GetPosition();
        if (Camera)
        {
            // The orbit's angles are relative to the node, so the camera swings round with it. A
            // Distance of -10 puts it 10 units behind, looking at the node.
            const auto view = node.GetRotation() * FromEuler({RotationUpAndDwon, RotationLeftAndRight, 0});
            Camera->GetNode().SetPosition(node.GetPosition() + view * Vector3(0, 0, Distance));
            Camera->GetNode().SetRotation(view);
        }
    }
    void FollowMouse()
    {
        const Vector2 pointer = Input::GetPointerPosition();
        // The last pointer is renewed even with no button held, so a press doesn't begin with a
        // jump.
        const Vector2 way = pointer - std::exchange(lastPointer, pointer);
        // Only the direction counts, not the length: (5, 0) gives one rotateSpeed, while (5, -3)
        // gives one less one, so 0.
        const float turn =
            (way.x > 0 || way.y > 0 ? rotateSpeed : 0) - (way.x < 0 || way.y < 0 ? rotateSpeed : 0);
        RotationUpAndDwon += Input::IsButtonDown(0) ? turn : 0;
        RotationLeftAndRight += Input::IsButtonDown(1) ? turn : 0;
        for (const Input::Happening& happening : Input::GetHappenings())
        {
            if (happening.kind == Input::Happening::Kind::Wheel)
            {
                // One step for each wheel event, whatever its amount: upward, -10 becomes -9.5,
                // which is nearer.
                Distance += GetSign(happening.amount) * scrollSpeed;
            }
        }
    }

    Vector3 lastPosition;
    Vector2 lastPointer;
};

} // namespace Client

DESCRIBE(Client::CameramanController, Engine::Component)
{
    Field("Character", &Self::Character);
    Field("Camera", &Self::Camera);
    Field("Distance", &Self::Distance);
    Field("RotationUpAndDwon", &Self::RotationUpAndDwon);
    Field("RotationLeftAndRight", &Self::RotationLeftAndRight);
    Field("EnableMouseControl", &Self::EnableMouseControl);
    Field("moveSpeed", &Self::moveSpeed);
    Field("rotateSpeed", &Self::rotateSpeed);
    Field("scrollSpeed", &Self::scrollSpeed);
}
