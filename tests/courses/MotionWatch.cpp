/*
 * Turns moving effects or floating words into one line each, told when they vanish. Look runs once
 * a frame: it clears the isThere marks, lets Note set them again through LookAtEffects or
 * LookAtWords, then tells and drops the ways left unmarked. Begin has to come first and goes by
 * the watched subject, so that is chosen before it; End tells the ways still open. Sounds are told
 * as they are heard, under the same subject.
 */
#include "tests/courses/MotionWatch.h"
#include "client/actors/Actor.h"
#include "client/assets/ObjectProperties.h"
#include "client/hud/HUDText.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "engine/animation/Animator.h"
#include "engine/core/Text.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/scene/Node.h"

namespace Testing
{

using namespace Engine;
using Client::ObjectProperties;

namespace
{

std::string Describe(Vector3 place)
{
    return Concat(Course::Round(place.x), " ", Course::Round(place.y), " ", Course::Round(place.z));
}

/// One that hangs on another effect goes its way.
bool IsCarried(const Node& node)
{
    // An effect closer than 0.05 to its parent would only repeat the parent's way. One that hangs
    // on a fighter doesn't count as carried and keeps its own poses.
    const Node* const parent = node.GetParent();
    return parent != nullptr && parent->GetInParents<ObjectProperties>() != nullptr &&
           parent->GetInParents<TavGamePlay::Actor>() == nullptr &&
           Distance(parent->GetPosition(), node.GetPosition()) < 0.05f;
}

} // namespace

void MotionWatch::Begin(const std::string& newSubject)
{
    subject = newSubject;
    ways.clear();
    sounds.Listen();
    NoteAll();
    // These are kept rather than forgotten: without their entries the next Look would take them
    // for new. Being old, they vanish without a line.
    for (Way& way : ways)
    {
        way.isOld = true;
    }
}

void MotionWatch::NoteAll()
{
    if (watched == Subject::Words)
    {
        LookAtWords();
    }
    else
    {
        LookAtEffects();
    }
}

void MotionWatch::Look(const std::string& time)
{
    for (Way& way : ways)
    {
        way.isThere = false;
    }
    NoteAll();
    for (const Way& way : ways)
    {
        if (!way.isThere && !way.isOld)
        {
            Tell(time, way, "");
        }
    }
    std::erase_if(ways, [](const Way& way) { return !way.isThere; });
    if (watched == Subject::Effects)
    {
        for (const std::string& sound : sounds.Listen())
        {
            course.Tell(subject, time, "sound " + sound, "");
        }
    }
}

void MotionWatch::End(const std::string& time)
{
    for (const Way& way : ways)
    {
        if (!way.isOld)
        {
            Tell(time, way, " and on");
        }
    }
}

// The reference holds only until the next call, which may make the vector grow and move its ways.
MotionWatch::Way& MotionWatch::Note(const Component& one, const std::string& name)
{
    // isThere keeps a way from being matched twice in one frame, so a second entry with the same
    // component and name gets its own. A label used again with another text starts a new way.
    auto found = std::ranges::find_if(ways, [&](const Way& way)
                                      { return way.one.Get() == &one && way.name == name && !way.isThere; });
    if (found == ways.end())
    {
        found = ways.insert(ways.end(), {&one, name, {}});
    }
    found->isThere = true;
    ++found->frames;
    return *found;
}

void MotionWatch::LookAtEffects()
{
    for (const auto* effect : Node::FindComponents<ObjectProperties>())
    {
        const Node& node = effect->GetNode();
        // A parked or inactive effect isn't noted, so its way ends there; when it is used again, a
        // new one begins.
        if (effect->isParked || !node.IsActive() || node.Get<TavGamePlay::SkillBehaviour>() != nullptr)
        {
            continue;
        }
        Way& way = Note(*effect, effect->GetKey());
        if (way.isOld || node.GetAllInChildren<Renderer>().empty() || IsCarried(node))
        {
            continue;
        }
        Pose pose{node.GetPosition(), node.GetEuler(), node.GetScale().x};
        if (const auto* line = node.GetInChildren<LineRenderer>())
        {
            pose.line = line->GetPoints();
            for (Vector3& point : pose.line)
            {
                point = line->usesWorldSpace ? point : line->GetNode().ToWorld(point);
            }
        }
        if (const auto* const animator = node.Get<Animator>())
        {
            const auto state = animator->GetCurrentState();
            way.firstState = way.poses.empty() ? state.name : way.firstState;
            // An animator held still is told even in its first state. Otherwise a state is named
            // only when it differs from the first: "fly" gives nothing, a later "burst" gives "
            // burst".
            pose.state = animator->speed == 0
                             ? Concat(" ", state.name, " held at ", Course::Round(state.normalizedTime))
                         : state.name != way.firstState ? " " + state.name
                                                        : "";
        }
        way.poses.push_back(pose);
    }
}

void MotionWatch::LookAtWords()
{
    for (const auto* channel : Node::FindComponents<Client::HUDText>())
    {
        for (const auto& entry : channel->GetEntries())
        {
            const Node& node = entry.label->GetNode();
            Note(*entry.label, Concat("\"", entry.label->GetText(), "\""))
                .poses.push_back(
                    {node.GetLocalPosition(), Vector3(0), node.GetLocalScale().x, entry.label->GetColor().a});
        }
    }
}

std::string MotionWatch::Describe(const Pose& pose) const
{
    // Rounded before it is wrapped, so 357 becomes 360 and then 0, and 354 becomes 350 and then
    // -10.
    const double turn = std::remainder(std::round(pose.turn.y / 10) * 10, 360);
    const double tilt = std::remainder(std::round(pose.turn.x / 10) * 10, 360);
    std::string text = watched == Subject::Words
                           ? Concat(Course::Round(pose.place.x, 0), " ", Course::Round(pose.place.y, 0))
                           : Testing::Describe(pose.place);
    // A tilt alone still shows the turn, as in " 0° 20°", so that the second number can be read as
    // the tilt.
    text += turn != 0 || tilt != 0 ? Concat(" ", Course::Round(turn), "°") : "";
    text += tilt != 0 ? Concat(" ", Course::Round(tilt), "°") : "";
    text += std::abs(pose.size - 1) > 0.05f ? Concat(" size ", Course::Round(pose.size)) : "";
    text += pose.alpha < 0.95f ? Concat(" alpha ", Course::Round(pose.alpha)) : "";
    text += pose.state;
    return text + (pose.line.empty() ? ""
                                     : Concat(" line ", Testing::Describe(pose.line.front()), " to ",
                                              Testing::Describe(pose.line.back())));
}

void MotionWatch::Tell(const std::string& time, const Way& way, const std::string& end)
{
    // A frame counts as 0.02 s, so 50 frames make 1 s.
    std::string text = Concat(Course::Round(way.frames * 0.02, 2), " s", end);
    std::string last;
    const size_t count = way.poses.size();
    for (size_t i = 0; i < 4 && count > 0; ++i)
    {
        // Whole-number division picks start, thirds and end: of 10 poses 0, 3, 6 and 9, of 2 poses
        // 0, 0, 0 and 1. Equal neighbours are told once, and without poses only the time remains.
        const std::string now = Describe(way.poses[(count - 1) * i / 3]);
        if (now != last)
        {
            text += (i == 0 ? ", " : " → ") + now;
        }
        last = now;
    }
    course.Tell(subject, time, way.name, text);
}

} // namespace Testing
