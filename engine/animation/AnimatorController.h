#pragma once

#include "engine/animation/AnimationClip.h"

namespace Engine
{

/// The state machine that animators run: which clip plays, and what leads from one to the next. Shared by all
/// animators that use it; each has its own state.
///
///     { "parameters": { "Speed": 0.0, "Level": 1, "Isdead": false, "Idle": "trigger" },
///       "clips": [ … as in AnimationClip … ],
///       "layers": [ { "name": "Base", "start": "Idle",
///           "states": [ { "name": "Idle", "clip": "Idle", "speed": 1,
///                         "transitions": [ { "to": "Run", "when": { "Speed": "> 0.1" }, "blend": 0.15 } ] },
///                       { "name": "Attack", "clip": "Attack",
///                         "transitions": [ { "to": "Idle", "after": 1 } ] } ],
///           "any": [ { "to": "Attack", "when": { "Attack": "set" } } ] } ] }
///
/// A transition is taken when all that stands under "when" holds ("> n", "< n", "= n", true, false, or "set"
/// for a trigger, which it uses up) and, with "after", when the clip has played that many times its length.
/// A state's "speedBy" names a number that its speed is multiplied by; below 0 its clip runs backwards.
/// "any" leads out of every state, and is asked first. Further layers have a "weight" and, under "nodes", the
/// paths of the nodes that they move with everything below; without it they move all.
class AnimatorController : public Asset
{
public:
    enum class ParameterType
    {
        Float = 1,
        Int = 3,
        Bool = 4,
        Trigger = 9
    };
    struct Parameter
    {
        std::string name;
        ParameterType type = ParameterType::Float;
        float value = 0; // at the start
    };
    struct Condition
    {
        enum class Test
        {
            Greater,
            Less,
            Equal,
            Set // a bool that is on, or a trigger
        };
        int parameter = 0;
        Test test = Test::Set;
        float value = 0;
    };
    struct Transition
    {
        int to = 0;
        std::vector<Condition> conditions;
        std::optional<double> after; // in lengths of the clip
        float blend = 0;             // seconds
    };
    /// Each kind in the order in which it is asked.
    struct Transitions
    {
        std::vector<Transition> timed; // those with "after"
        std::vector<Transition> untimed;
    };
    struct State
    {
        std::string name;
        int hash = 0; // of "Layer.State"
        Held<AnimationClip> clip;
        double speed = 1;
        std::optional<int> speedBy; // a parameter
        Transitions transitions;
    };
    struct Layer
    {
        std::string name;
        float weight = 1;
        int start = 0;
        std::vector<State> states;
        Transitions any;
        std::vector<std::string> nodes; // none: all
    };

    /// Null, with the reason logged, when the text is broken.
    static std::shared_ptr<AnimatorController> Parse(const std::string& name, std::string_view text);

    const std::vector<Parameter>& GetParameters() const { return parameters; }
    const std::vector<Held<AnimationClip>>& GetClips() const { return clips; }
    const std::vector<Layer>& GetLayers() const { return layers; }

    /// The number that stands for a name or for a state's full path, the same in every run.
    static int Hash(std::string_view name);

private:
    class Reader;

    std::vector<Parameter> parameters;
    std::vector<Held<AnimationClip>> clips;
    std::vector<Layer> layers;
};

} // namespace Engine
