/*
 * Draws the nodes that a fixed step has moved somewhere between its start and its end, and puts
 * them back afterwards. Note records where a node stood, EndStep turns that into the way back,
 * Show applies the part of it that is left, and PutBack restores the true place. PutBack has to
 * come before the next BeginStep or Show, because the list holds the only record of the true
 * places.
 */
#include "engine/scene/StepMotion.h"
#include "engine/scene/Node.h"

#include <glm/gtc/quaternion.hpp>

namespace Engine
{

namespace
{

// In one step, and of a body: whatever does more was put there.
constexpr float LongestWay = 1;
constexpr float WidestTurn = 45;

struct Moved
{
    Link<Node> node;
    Vector3 position; // before the step; once it is over, the way back there
    Quaternion rotation;
    Vector3 truePosition{0};
    Quaternion trueRotation{1, 0, 0, 0};
    Vector3 shownPosition{0};
    Quaternion shownRotation{1, 0, 0, 0};
};
std::vector<Moved> moved;
bool isShown = false;

constexpr Quaternion None{1, 0, 0, 0};

} // namespace

void StepMotion::BeginStep()
{
    for (const Moved& one : moved)
    {
        if (one.node)
        {
            one.node->isInMotion = false;
        }
    }
    moved.clear();
    isInStep = true;
}

void StepMotion::EndStep()
{
    isInStep = false;
    for (Moved& one : moved)
    {
        if (one.node)
        {
            // Kept as the offset from the new place to the old: a move from x = 0 to 0.5 gives
            // -0.5, and Show with a share of 0.25 yields 0.5 - 0.5 * 0.75 = 0.125. A jump clears
            // way and turn together, even if only one of them went too far.
            const Vector3 way = one.position - one.node->localPosition;
            const bool isJump =
                Length(way) > LongestWay || Angle(one.rotation, one.node->localRotation) > WidestTurn;
            one.position = isJump ? Vector3(0) : way;
            one.rotation = isJump ? None : glm::conjugate(one.node->localRotation) * one.rotation;
        }
    }
}

void StepMotion::Note(Node& node)
{
    node.isInMotion = true;
    // Earlier entries are not looked for, so a node is to be noted once in a step; its isInMotion
    // tells whether it was.
    moved.push_back({.node = node, .position = node.localPosition, .rotation = node.localRotation});
}

void StepMotion::Jump(Node& node)
{
    if (!node.isInMotion)
    {
        return;
    }
    const auto found = std::ranges::find(moved, &node, [](const Moved& one) { return one.node.Get(); });
    if (found != moved.end())
    {
        // Within the step the start moves to the present place, so that only later moves count;
        // after the step the offset is dropped.
        found->position = isInStep ? node.GetLocalPosition() : Vector3(0);
        found->rotation = isInStep ? node.GetLocalRotation() : None;
    }
}

void StepMotion::Show(float share)
{
    isShown = share < 1;
    for (size_t i = 0; isShown && i < moved.size(); ++i)
    {
        Moved& one = moved[i];
        if (!one.node)
        {
            continue;
        }
        Node& node = *one.node;
        one.truePosition = node.GetLocalPosition();
        one.trueRotation = node.localRotation;
        node.localPosition += one.position * (1 - share);
        node.localRotation = glm::normalize(node.localRotation * Slerp(None, one.rotation, 1 - share));
        one.shownPosition = node.localPosition;
        one.shownRotation = node.localRotation;
        node.PlaceChanged();
    }
}

/// To the last digit. Who was moved meanwhile stays there.
void StepMotion::PutBack()
{
    constexpr float leastWay = 1e-4f;
    constexpr float leastTurn = 0.1f;
    for (size_t i = 0; isShown && i < moved.size(); ++i)
    {
        const Moved& one = moved[i];
        if (!one.node)
        {
            continue;
        }
        Node& node = *one.node;
        // Place and turn are judged apart: if a late update only turned the node, it keeps that
        // turn while its position goes back.
        if (Distance(node.GetLocalPosition(), one.shownPosition) < leastWay)
        {
            node.localPosition = one.truePosition;
        }
        if (Angle(node.localRotation, one.shownRotation) < leastTurn)
        {
            node.localRotation = one.trueRotation;
        }
        node.PlaceChanged();
    }
    isShown = false;
}

} // namespace Engine
