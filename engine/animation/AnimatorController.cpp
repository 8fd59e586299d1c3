/*
 * Turns the JSON text of an animator into a controller. Parameters are read first, then clips,
 * then layers, because states look up parameters and clips by name, and transitions look up
 * states, each state or parameter name becoming an index. Any JsonError on the way is caught in
 * Parse, which logs it and returns null, so a half-filled controller doesn't reach the caller. The
 * asset reader at the end sends ".animator" files through the same path.
 */
#include "engine/animation/AnimatorController.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/AssetReader.h"

namespace Engine
{

/// Reads the text's form; throws JsonError with what is wrong.
class AnimatorController::Reader
{
public:
    Reader(AnimatorController& controller, const std::string& file) : controller(controller), file(file) {}

    void Read(const Json& tree)
    {
        for (const auto& [name, start] : tree["parameters"].Members())
        {
            ReadParameter(name, start);
        }
        for (const Json& clip : tree["clips"].Items())
        {
            controller.clips.emplace_back(AnimationClip::Read(clip, file));
            // The empty entry is already in the list when this is found, which does no harm: the
            // throw makes Parse drop the whole controller.
            if (!controller.clips.back())
            {
                throw JsonError("a clip is broken");
            }
        }
        for (const Json& layer : tree["layers"].Items())
        {
            ReadLayer(layer);
        }
        // Animator::Machine takes the first layer as the base of its pose without asking whether
        // there is one.
        if (controller.layers.empty())
        {
            throw JsonError("there is no layer");
        }
    }

private:
    /// The place of a named one in a list.
    template <class List> static int Find(const List& list, const std::string& name, const char* kind)
    {
        // Of two entries with the same name the first is found.
        for (size_t i = 0; i < list.size(); ++i)
        {
            if (list[i].name == name)
            {
                return static_cast<int>(i);
            }
        }
        throw JsonError(Concat("there is no ", kind, " ", name));
    }

    void ReadParameter(const std::string& name, const Json& start)
    {
        Parameter parameter{name};
        // The start value decides the type: "trigger" makes a trigger that begins at 0, true a
        // Bool at 1, and a number an Int or a Float. All are kept as floats.
        if (start.IsText() && start.AsText() == "trigger")
        {
            parameter.type = ParameterType::Trigger;
        }
        else if (start.IsBool())
        {
            parameter.type = ParameterType::Bool;
            parameter.value = start.AsBool() ? 1.0f : 0.0f;
        }
        else
        {
            parameter.type = start.IsInt() ? ParameterType::Int : ParameterType::Float;
            parameter.value = static_cast<float>(AnimationClip::ReadNumber(start));
        }
        controller.parameters.push_back(parameter);
    }

    void ReadLayer(const Json& tree)
    {
        Layer layer;
        layer.name = tree["name"].AsText();
        // The first layer counts in full whatever the text says, as the base that the others are
        // blended onto.
        layer.weight = controller.layers.empty() ? 1 : static_cast<float>(tree["weight"].AsNumber(0));
        for (const Json& node : tree["nodes"].Items())
        {
            layer.nodes.push_back(node.AsText());
        }
        // Two passes, as a transition may lead to a state further down the list: all states must
        // exist before Find can turn "to" into an index. ReadState gives one state for each entry
        // or throws, so both lists keep the same indices.
        const auto states = tree["states"].Items();
        for (const Json& state : states)
        {
            layer.states.push_back(ReadState(state, layer.name));
        }
        for (size_t i = 0; i < states.size(); ++i)
        {
            layer.states[i].transitions = ReadTransitions(states[i]["transitions"], layer);
        }
        layer.any = ReadTransitions(tree["any"], layer);
        // Find throws on an empty list too, so a layer that has been read has at least one state
        // and a start that can be used as an index unchecked.
        layer.start = Find(layer.states, tree["start"].AsText(), "state");
        controller.layers.push_back(std::move(layer));
    }

    State ReadState(const Json& tree, const std::string& layer)
    {
        State state;
        state.name = tree["name"].AsText();
        // State "Run" in layer "Base" gets the hash of "Base.Run", so states of the same name in
        // two layers have different paths.
        state.hash = Hash(Concat(layer, ".", state.name));
        state.speed = tree.Has("speed") ? AnimationClip::ReadNumber(tree["speed"]) : 1;
        // Put as a negation so that NaN is refused as well. Only the state's own speed is checked:
        // "speedBy" can still bring the product to 0 or below while the game runs.
        if (!(state.speed > 0))
        {
            throw JsonError(Concat("the speed of state ", state.name, " is not above 0"));
        }
        if (tree.Has("speedBy"))
        {
            state.speedBy = Find(controller.parameters, tree["speedBy"].AsText(), "parameter");
        }
        const std::string clip = tree["clip"].AsText();
        const auto found = std::find_if(controller.clips.begin(), controller.clips.end(),
                                        [&clip](const auto& other) { return other->GetName() == clip; });
        if (found == controller.clips.end())
        {
            throw JsonError(Concat("there is no clip ", clip));
        }
        state.clip = *found;
        return state;
    }

    Transitions ReadTransitions(const Json& list, const Layer& layer)
    {
        Transitions transitions;
        for (const Json& tree : list.Items())
        {
            Transition transition;
            transition.to = Find(layer.states, tree["to"].AsText(), "state");
            transition.blend = static_cast<float>(tree["blend"].AsNumber(0));
            if (tree.Has("after"))
            {
                transition.after = AnimationClip::ReadNumber(tree["after"]);
            }
            for (const auto& [parameter, test] : tree["when"].Members())
            {
                transition.conditions.push_back(ReadCondition(parameter, test));
            }
            // With no conditions and no time the transition would be open whenever it is asked,
            // since a test of all conditions holds for an empty list.
            if (transition.conditions.empty() && !transition.after)
            {
                throw JsonError(
                    Concat("a transition to ", tree["to"].AsText(), " has neither \"when\" nor \"after\""));
            }
            (transition.after ? transitions.timed : transitions.untimed).push_back(std::move(transition));
        }
        return transitions;
    }

    Condition ReadCondition(const std::string& parameter, const Json& test)
    {
        Condition condition;
        condition.parameter = Find(controller.parameters, parameter, "parameter");
        if (test.IsBool())
        {
            // false becomes a comparison with 0, the value that the condition has by default.
            condition.test = test.AsBool() ? Condition::Test::Set : Condition::Test::Equal;
            return condition;
        }
        const std::string& text = test.AsText();
        // Set is the default test, so the fresh condition is already right.
        if (text == "set")
        {
            return condition;
        }
        // The first character is the operator and the rest the number: "> 0.1" is split into '>'
        // and " 0.1". For an empty text the cut is at 0, because substr(1) would throw
        // std::out_of_range, which Parse doesn't catch.
        const auto value = ParseFloat(std::string_view(text).substr(text.empty() ? 0 : 1));
        if (!value || (text[0] != '>' && text[0] != '<' && text[0] != '='))
        {
            throw JsonError(Concat("no test for ", parameter, ": ", text));
        }
        condition.value = *value;
        condition.test = text[0] == '>'   ? Condition::Test::Greater
                         : text[0] == '<' ? Condition::Test::Less
                                          : Condition::Test::Equal;
        return condition;
    }

    AnimatorController& controller;
    const std::string& file;
};

std::shared_ptr<AnimatorController> AnimatorController::Parse(const std::string& name, std::string_view text)
{
    std::string error;
    const auto tree = Json::Parse(text, &error);
    if (!tree)
    {
        Log::Error(Concat(name, ": ", error));
        return nullptr;
    }
    auto controller = std::make_shared<AnimatorController>();
    controller->SetName(name);
    try
    {
        Reader(*controller, name).Read(*tree);
    }
    catch (const JsonError& failure)
    {
        Log::Error(Concat(name, ": ", failure.what()));
        return nullptr;
    }
    return controller;
}

// 32-bit FNV-1a, wrapping modulo 2^32. The cast to uint8_t keeps bytes from 0x80 up from being
// sign-extended, which would change the result where char is signed. Many results are negative as
// an int: "a" gives 0xE40C292C, which is -468965076.
int AnimatorController::Hash(std::string_view name)
{
    uint32_t hash = 2166136261u;
    for (const char letter : name)
    {
        hash = (hash ^ static_cast<uint8_t>(letter)) * 16777619u;
    }
    return static_cast<int>(hash != 0 ? hash : 1); // 0 stands for no state
}

namespace
{

const AssetReader controllerReader(typeid(AnimatorController),
                                   [](const std::string& name, std::string_view bytes)
                                   { return std::shared_ptr<Asset>(AnimatorController::Parse(name, bytes)); },
                                   {".animator"});

} // namespace

} // namespace Engine

DESCRIBE(Engine::AnimatorController, Engine::Asset)
{
    Property("animationClips", &Self::GetClips);
}
