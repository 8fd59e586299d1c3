/*
 * Runs the layers of one animator through their states and makes a pose of them. Advance moves the
 * playheads, takes the transitions that are open and gathers clip events; Show then only notes
 * what each layer displays, and Catch makes and applies the blended pose later, or at once when
 * fields are animated. Entering a state may have to make the noted pose first, since a fade starts
 * from it. All layers share the parameter values, the isSettled flag and the list of used
 * triggers, which lasts for one Advance.
 */
#include "engine/animation/Machine.h"

namespace Engine
{

using ParameterType = AnimatorController::ParameterType;
using Condition = AnimatorController::Condition;

Animator::Machine::Machine(std::shared_ptr<const AnimatorController> newController)
    : controller(std::move(newController))
{
    for (const AnimatorController::Layer& plan : controller->GetLayers())
    {
        // The plan points into the controller, which the machine keeps alive; the weight is a copy
        // that FindWeight lets callers change.
        layers.push_back({&plan, plan.weight});
    }
    Restart();
}

void Animator::Machine::Restart()
{
    Catch();
    values.clear();
    for (const auto& parameter : controller->GetParameters())
    {
        values.push_back(parameter.value);
    }
    for (Layer& layer : layers)
    {
        Enter(layer, layer.plan->states[static_cast<size_t>(layer.plan->start)], 0, 0);
    }
}

void Animator::Machine::Resume()
{
    for (Layer& layer : layers)
    {
        layer.head.Resume();
    }
}

void Animator::Machine::PutBack()
{
    if (rig)
    {
        // Clears isLate as well; otherwise the pose still owed could be applied later, on top of
        // the rest pose.
        Catch();
        rig->Apply(rig->GetRest());
    }
}

const float* Animator::Machine::FindParameter(std::string_view name, ParameterType type) const
{
    const auto& parameters = controller->GetParameters();
    for (size_t i = 0; i < parameters.size(); ++i)
    {
        if (parameters[i].name == name && parameters[i].type == type)
        {
            // The values stand in the order of the controller's parameters. The pointer aims into
            // the vector, so it holds only until Restart fills that again.
            return &values[i];
        }
    }
    return nullptr;
}

void Animator::Machine::SetParameter(std::string_view name, ParameterType type, float value)
{
    const float* found = FindParameter(name, type);
    // Setting the value it already has is no news, so a caller may do so each frame without the
    // untimed transitions being asked again.
    if (found != nullptr && *found != value)
    {
        values[static_cast<size_t>(found - values.data())] = value;
        isSettled = false;
    }
}

// Sets everything to 0, not to the start values as Restart does, and leaves the states as they
// are.
void Animator::Machine::ResetParameters()
{
    isSettled = false;
    std::fill(values.begin(), values.end(), 0.0f);
}

void Animator::Machine::Silence()
{
    for (Layer& layer : layers)
    {
        layer.isSilent = true;
    }
}

/// A silent state's calls come to nothing.
void Animator::Machine::AdvanceHead(Layer& layer, double seconds, Playhead::Events& due)
{
    // The playhead moves on as usual, so its time and next event stay right; only the events are
    // thrown away.
    Playhead::Events unheard;
    layer.head.Advance(seconds, layer.isSilent ? unheard : due);
}

void Animator::Machine::Play(std::string_view name, int hash, int layer, float normalizedTime)
{
    if (layer < 0 || static_cast<size_t>(layer) >= layers.size())
    {
        return;
    }
    Catch();
    Layer& chosen = layers[static_cast<size_t>(layer)];
    for (const State& state : chosen.plan->states)
    {
        // The first state that fits by either wins. Hash never gives 0, so a hash of 0 leaves the
        // choice to the name.
        if (state.hash == hash || state.name == name)
        {
            // The time is in lengths of the clip: 0.5 in a clip of 2 seconds starts at 1 second.
            Enter(chosen, state, static_cast<double>(normalizedTime) * state.clip->GetLength(), 0);
            return;
        }
    }
}

Animator::StateInfo Animator::Machine::GetState(int layer) const
{
    if (layer < 0 || static_cast<size_t>(layer) >= layers.size())
    {
        return {};
    }
    const Layer& chosen = layers[static_cast<size_t>(layer)];
    const AnimationClip& clip = *chosen.state->clip;
    // 3 seconds into a looping clip of 2 seconds gives a time of 1.5. The length is divided by the
    // state's own speed alone, without "speedBy": 2 seconds at speed 2 give 1.
    return {chosen.state->hash, static_cast<float>(chosen.head.GetTime() / clip.GetLength()),
            static_cast<float>(clip.GetLength() / chosen.state->speed), clip.IsLooping(), chosen.state->name};
}

float* Animator::Machine::FindWeight(int layer)
{
    return layer >= 0 && static_cast<size_t>(layer) < layers.size()
               ? &layers[static_cast<size_t>(layer)].weight
               : nullptr;
}

void Animator::Machine::Enter(Layer& layer, const State& state, double time, double blend)
{
    // A new fade needs the present pose as its beginning. A pose noted in the middle of a fade
    // must also be made now, as it mixes in the left pose that is replaced below. Otherwise the
    // noted clip and time are enough to make it later.
    if (blend > 0 || layer.shownLeft > 0)
    {
        MakePose(layer);
    }
    if (blend > 0)
    {
        layer.left = layer.pose;
    }
    else
    {
        layer.left.places.clear();
        layer.left.values.clear();
    }
    // Nobody has asked the new state's untimed transitions yet, so they must be looked at even if
    // no parameter changes.
    isSettled = false;
    layer.state = &state;
    layer.isSilent = false;
    layer.head.Start(*state.clip, time);
    layer.fadeTime = 0;
    layer.fadeLength = blend;
}

void Animator::Machine::Advance(double seconds, Playhead::Events& due)
{
    // The flag is set before the layers run, so that a state they enter can clear it again for the
    // next call.
    const bool hasNews = !std::exchange(isSettled, true);
    for (Layer& layer : layers)
    {
        fromLayer.clear();
        // Marks where this layer's own used triggers begin, for Holds.
        usedByOthers = usedTriggers.size();
        AdvanceLayer(layer, seconds, hasNews, fromLayer);
        // A further layer at weight 0 goes on through its states, but its events are dropped. The
        // first one counts whatever its weight, as in Show.
        if (&layer == &layers.front() || layer.weight > 0)
        {
            due.insert(due.end(), fromLayer.begin(), fromLayer.end());
        }
    }
    // Only after the last layer, so that one trigger can lead on in several layers.
    for (const int trigger : usedTriggers)
    {
        values[static_cast<size_t>(trigger)] = 0;
    }
    usedTriggers.clear();
}

// Timed changes come first and use up part of the frame, the rest goes to the playhead and the
// fade, and at most one untimed change follows. The limit of 16 ends rings of transitions that
// take no time, such as two states that lead to each other with "after" at 0.
void Animator::Machine::AdvanceLayer(Layer& layer, double seconds, bool hasNews, Playhead::Events& due)
{
    if (seconds == 0)
    {
        isSettled = isSettled && !hasNews; // news count in the next frame that takes time
        return;
    }
    // A state begun earlier in this frame shows its first moment. With 0 seconds the timed changes
    // are skipped, but events at the start time still fall due.
    if (layer.head.BeginsNow())
    {
        seconds = 0;
    }
    // A clip that ends within the frame hands over what is left of it, so that the length of frames adds
    // nothing to a chain of clips.
    for (int changes = 0; seconds > 0 && changes < 16 && Change(layer, true, seconds, due); ++changes)
    {
    }
    // The playhead runs in the clip's time and the fade in the game's: 0.1 seconds at speed 2 move
    // the clip by 0.2 and the fade by 0.1.
    AdvanceHead(layer, seconds * GetSpeed(*layer.state), due);
    layer.fadeTime += seconds;
    // A parameter was set now, not at the start of the frame: what it brings begins now.
    double none = 0;
    // Enter clears isSettled, so a state reached just now has its untimed transitions asked
    // without news. After a change here the flag stays false, and a chain of such transitions goes
    // on by one state in each frame that takes time.
    if ((hasNews || !isSettled) && Change(layer, false, none, due))
    {
        // Hands out the events that lie at the very start of the new state.
        AdvanceHead(layer, 0, due);
    }
}

double Animator::Machine::GetSpeed(const State& state) const
{
    return state.speed *
           (state.speedBy ? static_cast<double>(values[static_cast<size_t>(*state.speedBy)]) : 1);
}

bool Animator::Machine::Change(Layer& layer, bool isTimed, double& seconds, Playhead::Events& due)
{
    const AnimatorController::Transitions& any = layer.plan->any;
    const AnimatorController::Transitions& own = layer.state->transitions;
    const std::array lists{isTimed ? &any.timed : &any.untimed, isTimed ? &own.timed : &own.untimed};
    for (const auto* list : lists)
    {
        for (const Transition& transition : *list)
        {
            double left = 0; // of the clip, before the transition is due
            double wait = 0; // the same in the game's time
            if (isTimed)
            {
                // With "after" at 1, a clip of 2 seconds at 1.9 has 0.1 left, which at speed 2 is
                // a wait of 0.05. Once the point has passed this stays 0, so the transition can
                // still open later through its conditions.
                left =
                    std::max(*transition.after * layer.state->clip->GetLength() - layer.head.GetTime(), 0.0);
                const double speed = GetSpeed(*layer.state);
                wait = left > 0 ? left / speed : 0;
                // At speed 0 or below the clip doesn't get to a point that lies ahead.
                if ((left > 0 && speed <= 0) || wait > seconds + Playhead::Slack)
                {
                    continue;
                }
            }
            if (!IsOpen(layer, transition, list == lists[0]))
            {
                continue;
            }
            if (isTimed)
            {
                // Brings the old clip exactly to the point of change, so that its events up to
                // there are handed out before Enter starts the playhead anew. Of a frame of 0.08
                // seconds with a wait of 0.05, 0.03 remain for the next state.
                AdvanceHead(layer, left, due);
                seconds = std::max(seconds - wait, 0.0);
            }
            for (const Condition& condition : transition.conditions)
            {
                if (IsTrigger(condition))
                {
                    usedTriggers.push_back(condition.parameter);
                }
            }
            Enter(layer, layer.plan->states[static_cast<size_t>(transition.to)], 0, transition.blend);
            return true;
        }
    }
    return false;
}

bool Animator::Machine::IsOpen(const Layer& layer, const Transition& transition, bool isFromAny) const
{
    const auto& conditions = transition.conditions;
    // A state doesn't begin again each frame because the bool that led to it is still on.
    const bool isThere = &layer.plan->states[static_cast<size_t>(transition.to)] == layer.state;
    // From "any" into the state that already runs, at least one condition must be a trigger. A
    // state's own transition back to itself has no such limit.
    return std::all_of(conditions.begin(), conditions.end(),
                       [this](const Condition& condition) { return Holds(condition); }) &&
           !(isFromAny && isThere &&
             std::none_of(conditions.begin(), conditions.end(),
                          [this](const Condition& condition) { return IsTrigger(condition); }));
}

bool Animator::Machine::IsTrigger(const Condition& condition) const
{
    return controller->GetParameters()[static_cast<size_t>(condition.parameter)].type ==
           ParameterType::Trigger;
}

bool Animator::Machine::Holds(const Condition& condition) const
{
    const float value = values[static_cast<size_t>(condition.parameter)];
    switch (condition.test)
    {
    case Condition::Test::Greater:
        return value > condition.value;
    case Condition::Test::Less:
        return value < condition.value;
    case Condition::Test::Equal:
        // An exact comparison: ints are kept as floats, which hold whole numbers exactly up to
        // 16777216.
        return value == condition.value;
    case Condition::Test::Set:
        break;
    }
    // A trigger that this layer has used in this Advance no longer counts for it. With
    // usedTriggers {4, 7} and usedByOthers 1, parameter 7 is refused, while 4, used by an earlier
    // layer, still holds.
    return value != 0 && std::find(usedTriggers.begin() + static_cast<ptrdiff_t>(usedByOthers),
                                   usedTriggers.end(), condition.parameter) == usedTriggers.end();
}

void Animator::Machine::Show(Node& root)
{
    // The rig is built for the root of the first call and kept from then on.
    if (!rig)
    {
        rig = std::make_unique<Rig>(root, controller->GetClips());
        for (Layer& layer : layers)
        {
            layer.selection = rig->Select(layer.plan->nodes);
        }
    }
    if (rig->IsEmpty())
    {
        return;
    }
    for (Layer& layer : layers)
    {
        layer.shownWeight = &layer == &layers.front() ? 1 : layer.weight;
        if (layer.shownWeight > 0)
        {
            // Noted anew each frame, even while an older pose is still owed: frames that nobody
            // looks at are never sampled.
            Note(layer);
        }
    }
    if (std::exchange(isLate, true))
    {
        return; // nobody has asked since the last frame: the nodes still wait
    }
    // Leave speaks only to the nodes of bones, so nothing there would call for the pose on behalf
    // of an animated field.
    if (rig->HasFields())
    {
        Catch();
    }
    else
    {
        rig->Leave(*this);
    }
}

void Animator::Machine::Note(Layer& layer)
{
    layer.shownClip = &*layer.state->clip;
    layer.shownTime = layer.head.GetPoseTime();
    // 0.1 seconds into a fade of 0.4 leave a share of 0.75 for the old pose.
    layer.shownLeft =
        layer.fadeTime < layer.fadeLength ? static_cast<float>(1 - layer.fadeTime / layer.fadeLength) : 0;
    layer.isLate = true;
}

void Animator::Machine::MakePose(Layer& layer)
{
    // A second call does nothing, so a pose made early by Enter is used again by Catch.
    if (std::exchange(layer.isLate, false))
    {
        rig->Sample(*layer.shownClip, layer.shownTime, layer.pose);
        if (layer.shownLeft > 0 && layer.left.places.size() == layer.pose.places.size())
        {
            Rig::Blend(layer.pose, layer.left, layer.shownLeft);
        }
    }
}

void Animator::Machine::Catch()
{
    // Cleared before the work, so that a call coming back in while the nodes are moved would
    // return at once.
    if (!std::exchange(isLate, false))
    {
        return;
    }
    MakePose(layers.front());
    // The layers are blended in a copy, because each layer's own pose must stay unmixed for Enter
    // to fade from.
    shown = layers.front().pose;
    for (Layer& layer : std::span(layers).subspan(1))
    {
        if (layer.shownWeight > 0)
        {
            MakePose(layer);
            Rig::Blend(shown, layer.pose, layer.shownWeight, &layer.selection);
        }
    }
    rig->Apply(shown);
}

} // namespace Engine
