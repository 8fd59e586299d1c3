/*
 * Passes the work on to a Machine, which exists just while a controller is set; without one,
 * changes do nothing and questions about the state get zeros or empty results. Parameters and Play
 * act on the machine between turns, and a Turn first advances it, which may collect events, and
 * then shows the pose on the node.
 */
#include "engine/animation/Animator.h"
#include "engine/animation/Machine.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"

namespace Engine
{

using ParameterType = AnimatorController::ParameterType;

Animator::Animator() = default;
Animator::~Animator() = default;

void Animator::SetController(Held<AnimatorController> value)
{
    // Setting the same controller again must not restart its states.
    if (value == controller)
    {
        return;
    }
    controller = std::move(value);
    if (machine)
    {
        // The old machine has to put back before it is destroyed, and before the new one is made.
        machine->PutBack();
        machine.reset();
    }
    if (controller)
    {
        machine = std::make_unique<Machine>(controller.Share());
    }
}

void Animator::GoOn()
{
    if (machine)
    {
        machine->Resume();
    }
}

void Animator::GoOff()
{
    // Switching off just the component keeps the machine where it stood; an inactive node makes it
    // restart.
    if (machine && !GetNode().IsActive())
    {
        machine->Restart();
    }
}

void Animator::Turn(double seconds, Playhead::Events& due)
{
    if (machine)
    {
        machine->Advance(seconds, due);
        machine->Show(GetNode());
    }
}

std::shared_ptr<const Asset> Animator::GetPlayed() const
{
    // Needs no check: AnimationPlayer asks only when events are due, and without a machine Turn
    // adds none.
    return machine->GetController();
}

void Animator::Set(std::string_view name, ParameterType type, float value)
{
    if (!machine)
    {
        return;
    }
    // Only setting an unknown trigger is logged; clearing one, or setting another type, goes
    // straight on to the machine.
    if (type == ParameterType::Trigger && value != 0 && machine->FindParameter(name, type) == nullptr)
    {
        // Shared by all animators, so a pair of controller and trigger name is logged once,
        // however many nodes use it.
        static std::set<std::pair<std::string, std::string>> told;
        if (told.emplace(controller->GetName(), name).second)
        {
            Log::Warning(Concat("the animator ", controller->GetName(), " of ", GetNode().GetName(),
                                " has no trigger ", name));
        }
        return;
    }
    machine->SetParameter(name, type, value);
}

float Animator::GetValue(std::string_view name, ParameterType type) const
{
    const float* parameter = machine ? machine->FindParameter(name, type) : nullptr;
    return parameter != nullptr ? *parameter : 0;
}

std::span<const AnimatorController::Parameter> Animator::GetParameters() const
{
    return machine ? std::span(machine->GetController()->GetParameters())
                   : std::span<const AnimatorController::Parameter>();
}

void Animator::ResetParameters()
{
    if (machine)
    {
        machine->ResetParameters();
    }
}

void Animator::Silence()
{
    if (machine)
    {
        machine->Silence();
    }
}

void Animator::Play(std::string_view state, int layer, float normalizedTime)
{
    if (machine)
    {
        machine->Play(state, AnimatorController::Hash(state), layer, normalizedTime);
    }
}

void Animator::Play(int fullPathHash, int layer, float normalizedTime)
{
    if (machine)
    {
        machine->Play({}, fullPathHash, layer, normalizedTime);
    }
}

Animator::StateInfo Animator::GetCurrentState(int layer) const
{
    return machine ? machine->GetState(layer) : StateInfo();
}

float Animator::GetLayerWeight(int layer) const
{
    const float* weight = machine ? machine->FindWeight(layer) : nullptr;
    return weight != nullptr ? *weight : 0;
}

void Animator::SetLayerWeight(int layer, float weight)
{
    float* own = machine ? machine->FindWeight(layer) : nullptr;
    // A null pointer means that there is no such layer. A weight of 1.5 is stored as 1.
    if (own != nullptr)
    {
        *own = Clamp01(weight);
    }
}

} // namespace Engine

DESCRIBE(Engine::Animator, Engine::AnimationPlayer)
{
    Stored("controller", &Self::GetController, &Self::SetController);
    Method("SetTrigger", &Self::SetTrigger);
    Method("ResetTrigger", &Self::ResetTrigger);
    Method("SetBool", &Self::SetBool);
    Method("SetInteger", &Self::SetInt);
    Method("SetFloat", &Self::SetFloat);
    Method("GetBool", &Self::GetBool);
    Method("GetInteger", &Self::GetInt);
    Method("GetFloat", &Self::GetFloat);
    // Play is overloaded, so the signature has to be named. The form with the state alone is
    // described apart, as default arguments are not part of a function's type.
    Method<void(std::string_view, int, float)>("Play", &Self::Play);
    Method(
        "Play", +[](Self& self, std::string_view state) { self.Play(state); });
    Method("SetLayerWeight", &Self::SetLayerWeight);
    Method("GetLayerWeight", &Self::GetLayerWeight);
    Method("GetCurrentState", &Self::GetCurrentState);
}

DESCRIBE(Engine::Animator::StateInfo)
{
    Field("fullPathHash", &Self::fullPathHash);
    Field("normalizedTime", &Self::normalizedTime);
    Field("length", &Self::length);
    Field("loop", &Self::isLooping);
    Field("name", &Self::name);
}
