/*
 * Ties the tracks of a set of clips to the nodes and fields below one root, so that poses can be
 * handled by index. The constructor gives each path one bone, each animated field one entry, and
 * notes for each clip which of them its tracks drive. A pose holds places and values in that same
 * order. Sample fills one from a clip, Blend mixes two, and Apply writes one to the nodes and
 * fields, while Leave hands the nodes to a LateMover instead.
 */
#include "engine/animation/Rig.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"

namespace Engine
{

namespace
{

Node* FindNode(Node& root, const std::string& path)
{
    return path.empty() ? &root : root.FindChild(path);
}

} // namespace

Rig::Rig(Node& root, std::span<const Held<AnimationClip>> clips)
{
    for (const Held<AnimationClip>& clip : clips)
    {
        if (!clip)
        {
            continue; // unloaded with its bundle
        }
        Places& places = placesOfClips[clip.Get()];
        for (const AnimationClip::Track& track : clip->GetTracks())
        {
            places.bones.push_back(FindBone(root, track.path));
        }
        for (const AnimationClip::FieldTrack& track : clip->GetFieldTracks())
        {
            places.fields.push_back(FindField(root, track));
        }
    }
    FindFirst();
}

void Rig::FindFirst()
{
    for (Bone& bone : bones)
    {
        // A bone is first when no other bone's node lies above its own: of "Hips" and "Hips/Spine"
        // only "Hips" is. This needs all bones, so it runs after the clips have been gone through.
        bone.isFirst = std::none_of(bones.begin(), bones.end(),
                                    [&bone](const Bone& other)
                                    {
                                        const Node* node = bone.node.Get();
                                        const Node* above = other.node.Get();
                                        return node != nullptr && above != nullptr && node != above &&
                                               node->IsInside(*above);
                                    });
    }
}

// Clips that move the same path share one bone. A path without a node is warned about once and
// still gets a bone, so that the indices keep matching the tracks; Apply and Leave pass over it.
size_t Rig::FindBone(Node& root, const std::string& path)
{
    for (size_t i = 0; i < bones.size(); ++i)
    {
        if (bones[i].path == path)
        {
            return i;
        }
    }
    Node* node = FindNode(root, path);
    if (node == nullptr)
    {
        Log::Warning(Concat("a clip moves ", path, ", which ", root.GetName(), " does not have"));
    }
    // Taken when the rig is built, so rest means how the nodes stood at that moment.
    const Place rest = node != nullptr
                           ? Place{node->GetLocalPosition(), node->GetLocalRotation(), node->GetLocalScale()}
                           : Place();
    bones.push_back({path, node, rest});
    return bones.size() - 1;
}

size_t Rig::FindField(Node& root, const AnimationClip::FieldTrack& track)
{
    for (size_t i = 0; i < fields.size(); ++i)
    {
        const AnimationClip::FieldTrack& known = *fields[i].track;
        if (known.path == track.path && known.type == track.type && known.field == track.field)
        {
            return i;
        }
    }
    // The track is kept by its address, so the clip that owns it has to outlive the rig's use of
    // it.
    fields.push_back({&track, AnimatedField(FindNode(root, track.path), track.type, track.field)});
    return fields.size() - 1;
}

Rig::Pose Rig::GetRest() const
{
    Pose pose;
    SetToRest(pose);
    return pose;
}

// Sets every entry, so whatever the pose held before is gone. One that already has the right size
// keeps its memory.
void Rig::SetToRest(Pose& pose) const
{
    pose.places.resize(bones.size());
    std::transform(bones.begin(), bones.end(), pose.places.begin(),
                   [](const Bone& bone) { return bone.rest; });
    pose.values.resize(fields.size());
    std::transform(fields.begin(), fields.end(), pose.values.begin(),
                   [](const Field& field) { return field.target.GetRest(); });
}

void Rig::Sample(const AnimationClip& clip, float time, Pose& pose) const
{
    // What the clip doesn't move stands at rest, instead of keeping what an earlier clip left in
    // the pose.
    SetToRest(pose);
    const auto at = [&clip, time](const AnimationClip::Curve& curve)
    { return AnimationClip::Evaluate(curve, time, clip.IsLooping()); };
    // The clip must be one that the rig was built with, as only those have an entry. Entry i
    // belongs to the clip's track i.
    const Places& places = placesOfClips.at(&clip);
    for (size_t i = 0; i < places.bones.size(); ++i)
    {
        const AnimationClip::Track& track = clip.GetTracks()[i];
        Place& place = pose.places[places.bones[i]];
        place.position = track.position.empty() ? place.position : Vector3(at(track.position));
        place.rotation = track.rotation.empty() ? place.rotation : FromEuler(at(track.rotation));
        place.scale = track.scale.empty() ? place.scale : Vector3(at(track.scale));
    }
    for (size_t i = 0; i < places.fields.size(); ++i)
    {
        pose.values[places.fields[i]] = at(clip.GetFieldTracks()[i].values);
    }
}

void Rig::Apply(const Pose& pose) const
{
    for (size_t i = 0; i < bones.size(); ++i)
    {
        if (Node* node = bones[i].node.Get())
        {
            const Place& place = pose.places[i];
            node->SetLocalPlace(place.position, place.rotation, place.scale);
        }
    }
    for (size_t i = 0; i < fields.size(); ++i)
    {
        fields[i].target.Set(pose.values[i]);
    }
}

void Rig::Leave(LateMover& mover) const
{
    for (const Bone& bone : bones)
    {
        if (Node* node = bone.node.Get())
        {
            node->LeaveTo(mover, bone.isFirst);
        }
    }
}

Rig::Selection Rig::Select(const std::vector<std::string>& paths) const
{
    // The slash keeps a name from taking in longer ones: "Arm" covers "Arm" and "Arm/Hand", but
    // not "Armor".
    const auto isInside = [&paths](const std::string& path)
    {
        return paths.empty() || std::any_of(paths.begin(), paths.end(),
                                            [&path](const std::string& top)
                                            { return path == top || path.starts_with(top + "/"); });
    };
    Selection selection;
    std::transform(bones.begin(), bones.end(), std::back_inserter(selection.places),
                   [&](const Bone& bone) { return isInside(bone.path); });
    std::transform(fields.begin(), fields.end(), std::back_inserter(selection.values),
                   [&](const Field& field) { return isInside(field.track->path); });
    return selection;
}

void Rig::Blend(Pose& into, const Pose& other, float share, const Selection* selected)
{
    for (size_t i = 0; i < into.places.size(); ++i)
    {
        if (selected == nullptr || selected->places[i])
        {
            Place& place = into.places[i];
            place.position = Lerp(place.position, other.places[i].position, share);
            place.rotation = Lerp(place.rotation, other.places[i].rotation, share);
            place.scale = Lerp(place.scale, other.places[i].scale, share);
        }
    }
    for (size_t i = 0; i < into.values.size(); ++i)
    {
        if (selected == nullptr || selected->values[i])
        {
            into.values[i] += (other.values[i] - into.values[i]) * share;
        }
    }
}

} // namespace Engine
