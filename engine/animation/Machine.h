#pragma once

#include "engine/animation/Animator.h"
#include "engine/animation/Rig.h"
#include "engine/scene/Node.h"

namespace Engine
{

/// The state of one animator: its parameters, and where each layer is. The pose is made when somebody asks
/// where one of its nodes is: most fighters are looked at less often than they move.
class Animator::Machine final : private LateMover
{
public:
    explicit Machine(std::shared_ptr<const AnimatorController> controller);
    ~Machine() { Catch(); }

    const std::shared_ptr<const AnimatorController>& GetController() const { return controller; }
    /// All parameters and states as at the start.
    void Restart();
    /// Goes on from where it stood still.
    void Resume();
    /// The nodes stand as they were built.
    void PutBack();

    /// Null when there is none of that name and type.
    const float* FindParameter(std::string_view name, AnimatorController::ParameterType type) const;
    void SetParameter(std::string_view name, AnimatorController::ParameterType type, float value);
    void ResetParameters();
    void Silence();
    /// By name or by the hash of the full path.
    void Play(std::string_view name, int hash, int layer, float normalizedTime);
    StateInfo GetState(int layer) const;
    float* FindWeight(int layer);

    /// Time goes on in every layer, then come the changes that parameters bring.
    void Advance(double seconds, Playhead::Events& due);
    void Show(Node& root);

private:
    using Transition = AnimatorController::Transition;
    using State = AnimatorController::State;
    struct Layer
    {
        const AnimatorController::Layer* plan;
        float weight;
        const State* state = nullptr;
        Playhead head;
        bool isSilent = false; // until the next state
        Rig::Pose pose;
        Rig::Selection selection; // what it moves

        // The pose that it has left, while that fades.
        Rig::Pose left;
        double fadeTime = 0;
        double fadeLength = 0;

        // What the last frame shows, and whether the pose has yet to be made of it.
        const AnimationClip* shownClip = nullptr;
        float shownTime = 0;
        float shownLeft = 0; // share of the pose that fades
        float shownWeight = 0;
        bool isLate = false;
    };

    void Enter(Layer& layer, const State& state, double time, double blend);
    static void AdvanceHead(Layer& layer, double seconds, Playhead::Events& due);
    void AdvanceLayer(Layer& layer, double seconds, bool hasNews, Playhead::Events& due);
    double GetSpeed(const State& state) const;
    /// Takes the first transition that is open: of those that wait for a time in the clip, which comes within
    /// `seconds`, or of the others. False when there is none.
    bool Change(Layer& layer, bool isTimed, double& seconds, Playhead::Events& due);
    bool IsOpen(const Layer& layer, const Transition& transition, bool isFromAny) const;
    bool IsTrigger(const AnimatorController::Condition& condition) const;
    bool Holds(const AnimatorController::Condition& condition) const;
    static void Note(Layer& layer);
    void MakePose(Layer& layer);
    void Catch() override;

    std::shared_ptr<const AnimatorController> controller;
    std::vector<float> values;  // of the parameters
    bool isSettled = false;     // none has changed since they last led to nothing
    Playhead::Events fromLayer; // kept for its memory
    std::vector<int> usedTriggers;
    size_t usedByOthers = 0; // the first of them, by the layers before this one: they are still set for it
    std::vector<Layer> layers;
    Rig::Pose shown;          // of all layers; kept for its memory
    std::unique_ptr<Rig> rig; // made with the first pose
    bool isLate = false;      // the nodes have yet to take it
};

} // namespace Engine
