#pragma once

#include "engine/animation/AnimationPlayer.h"
#include "engine/animation/AnimatorController.h"

namespace Engine
{

/// Plays the clips of a controller on the nodes below its own, and makes their calls: a clip event calls the
/// described method of that name on the components of the animator's node, with its number where the method
/// takes one.
///
/// It moves in the frame's animation turn, headless too, because battles count on its events: one that lies t
/// seconds into a clip comes on the first frame at least t seconds after the state began. A parameter that is
/// set takes effect in the same frame's turn. Names that the controller does not have are ignored. Switched
/// off, it stands still; when its node was inactive, it begins anew.
class Animator : public AnimationPlayer
{
public:
    const Held<AnimatorController>& GetController() const { return controller; }
    /// Begins anew with it.
    void SetController(Held<AnimatorController> value);
    bool HasController() const { return controller != nullptr; }

    void SetTrigger(std::string_view name) { Set(name, Type::Trigger, 1); }
    void ResetTrigger(std::string_view name) { Set(name, Type::Trigger, 0); }
    void SetBool(std::string_view name, bool value) { Set(name, Type::Bool, value ? 1 : 0); }
    void SetInt(std::string_view name, int value) { Set(name, Type::Int, static_cast<float>(value)); }
    void SetFloat(std::string_view name, float value) { Set(name, Type::Float, value); }
    bool GetBool(std::string_view name) const { return GetValue(name, Type::Bool) != 0; }
    int GetInt(std::string_view name) const { return static_cast<int>(GetValue(name, Type::Int)); }
    float GetFloat(std::string_view name) const { return GetValue(name, Type::Float); }
    /// With name and type; none without a controller.
    std::span<const AnimatorController::Parameter> GetParameters() const;
    /// Numbers to 0, bools to false, triggers not set.
    void ResetParameters();
    /// The states that it is in make no further calls. Those that follow do.
    void Silence();

    /// Goes to a state at once, by "State" or "Layer.State", at so many lengths of its clip. A looping clip
    /// shows -0.25 as 0.75, another its start. With speed 0 the pose is held, and triggers wait.
    void Play(std::string_view state, int layer = 0, float normalizedTime = 0);
    /// By the hash of its full path.
    void Play(int fullPathHash, int layer = 0, float normalizedTime = 0);

    struct StateInfo
    {
        int fullPathHash = 0;
        float normalizedTime = 0; // whole numbers count the rounds of a looping clip
        float length = 0;         // seconds at the state's own speed
        bool isLooping = false;
        std::string name;
    };
    /// All zero without a controller or such a layer. A trigger that is set changes it only in the next turn.
    StateInfo GetCurrentState(int layer = 0) const;

    float GetLayerWeight(int layer) const;
    void SetLayerWeight(int layer, float weight);

    Animator();
    ~Animator() override;

protected:
    void Turn(double seconds, Playhead::Events& due) override;
    std::shared_ptr<const Asset> GetPlayed() const override;
    void GoOn() override;
    void GoOff() override;

private:
    using Type = AnimatorController::ParameterType;
    void Set(std::string_view name, Type type, float value);
    float GetValue(std::string_view name, Type type) const;

    class Machine;

    Held<AnimatorController> controller;
    std::unique_ptr<Machine> machine; // made with the controller
};

} // namespace Engine
