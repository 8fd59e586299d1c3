#include "client/actors/body/Footing.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Display.h"
#include "engine/physics/CharacterController.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

#include <glm/geometric.hpp>

namespace AILocomotion
{

using Engine::Vector3;

namespace
{

// In lengths of the leg.
constexpr float Low = 0.05f;      // a foot below that stands
constexpr float Longest = 0.45f;  // that the body may go on over a foot that the clip doesn't lift
constexpr float Near = 0.05f;     // a step that short is over
constexpr float Lift = 0.08f;     // of a foot that makes a step of its own
constexpr float Upright = 0.6f;   // a hip below that belongs to one who lies or falls
constexpr float Jump = 2;         // whoever is that far from his foot was put elsewhere
constexpr float Straight = 0.2f;  // radians: a knee bent by less may be drawn either way
constexpr float StepTime = 0.06f; // seconds

Vector3 Flat(Vector3 way)
{
    return {way.x, 0, way.z};
}

} // namespace

void Footing::OnLateFrame()
{
    // At home they are turned by a finger, and don't walk.
    if (!Engine::Display::IsOpen() || GetNode().GetInParents<Engine::CharacterController>() == nullptr)
    {
        return;
    }
    feet.resize(shins.size());
    for (size_t i = 0; i < shins.size() && i < soles.size(); ++i)
    {
        if (shins[i] && shins[i]->GetParent() != nullptr)
        {
            Place(feet[i], *shins[i], soles[i]);
        }
    }
}

void Footing::Place(Foot& foot, Engine::Node& shin, Vector3 sole)
{
    const Vector3 own = shin.ToWorld(sole); // where the clip has it
    const Vector3 hip = shin.GetParent()->GetPosition();
    const float leg = Engine::Length(shin.GetPosition() - hip) + Engine::Length(own - shin.GetPosition());
    const float ground = GetNode().GetPosition().y;
    if (!foot.isKnown || Engine::Length(own - foot.place) > Jump * leg)
    {
        foot = {true, false, own, Vector3(0)};
    }
    const bool isUpright = hip.y - ground > Upright * leg;
    const bool isLow = isUpright && own.y - ground < Low * leg;
    if (foot.isStanding)
    {
        foot.aside = Flat(foot.place - own);
        foot.isStanding =
            isLow && Engine::Length(foot.aside) < Longest * leg && Engine::Length(foot.place - hip) < leg;
    }
    else
    {
        foot.aside *= std::exp(-Engine::Time::Delta() / StepTime);
        foot.isStanding = isLow && Engine::Length(foot.aside) < Near * leg;
    }
    Vector3 goal = own + foot.aside;
    if (isLow && !foot.isStanding)
    {
        goal.y = std::max(goal.y, ground + Lift * leg);
    }
    if (goal != own)
    {
        Reach(foot, shin, sole, goal);
    }
    foot.place = goal;
}

/// The knee opens or closes until the foot is as far from the hip as it has to be; then the leg turns there.
void Footing::Reach(Foot& foot, Engine::Node& shin, Vector3 sole, Vector3 goal)
{
    Engine::Node& thigh = *shin.GetParent();
    const Vector3 hip = thigh.GetPosition();
    const Vector3 knee = shin.GetPosition();
    const Vector3 upper = knee - hip;
    const Vector3 lower = shin.ToWorld(sole) - knee;
    const float a = Engine::Length(upper);
    const float b = Engine::Length(lower);
    if (a <= 0 || b <= 0)
    {
        return;
    }
    const Vector3 hinge = thigh.GetRight();
    const float bent = std::atan2(glm::dot(glm::cross(upper, lower), hinge), glm::dot(upper, lower));
    if (std::abs(bent) > Straight)
    {
        foot.fold = bent > 0 ? 1.0f : -1.0f;
    }
    const float far = std::clamp(Engine::Length(goal - hip), std::abs(a - b) * 1.01f, (a + b) * 0.999f);
    const float wanted = std::acos(std::clamp((far * far - a * a - b * b) / (2 * a * b), -1.0f, 1.0f));
    const float change = (wanted * foot.fold - bent) * Engine::Degrees;
    shin.SetRotation(Engine::AngleAxis(change, hinge) * shin.GetRotation());
    const Vector3 from = Engine::Normalized(shin.ToWorld(sole) - hip);
    thigh.SetRotation(Engine::Quaternion(from, Engine::Normalized(goal - hip)) * thigh.GetRotation());
}

} // namespace AILocomotion

DESCRIBE(AILocomotion::Footing, Engine::Component)
{
    Field("shins", &Self::shins);
    Field("soles", &Self::soles);
}
