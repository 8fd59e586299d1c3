#include "engine/animation/Rig.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"

namespace Engine
{

Rig::Rig(Node& root, std::span<const Held<AnimationClip>> clips)
{
    for (const Held<AnimationClip>& clip : clips)
    {
        auto& places = bonesOfTracks[clip.Get()];
        for (const AnimationClip::Track& track : clip->GetTracks())
        {
            places.push_back(FindBone(root, track.path));
        }
    }
}

size_t Rig::FindBone(Node& root, const std::string& path)
{
    for (size_t i = 0; i < bones.size(); ++i)
    {
        if (bones[i].path == path)
        {
            return i;
        }
    }
    Node* node = path.empty() ? &root : root.FindChild(path);
    if (node == nullptr)
    {
        Log::Warning(Concat("a clip moves ", path, ", which ", root.GetName(), " does not have"));
    }
    const Place rest = node != nullptr
                           ? Place{node->GetLocalPosition(), node->GetLocalRotation(), node->GetLocalScale()}
                           : Place();
    bones.push_back({path, node, rest});
    return bones.size() - 1;
}

void Rig::PutBack() const
{
    Pose pose;
    std::transform(bones.begin(), bones.end(), std::back_inserter(pose),
                   [](const Bone& bone) { return bone.rest; });
    Apply(pose);
}

void Rig::Sample(const AnimationClip& clip, float time, Pose& pose) const
{
    pose.resize(bones.size());
    for (size_t i = 0; i < bones.size(); ++i)
    {
        pose[i] = bones[i].rest;
    }
    const auto& places = bonesOfTracks.at(&clip);
    for (size_t i = 0; i < places.size(); ++i)
    {
        const AnimationClip::Track& track = clip.GetTracks()[i];
        Place& place = pose[places[i]];
        if (!track.position.empty())
        {
            place.position = AnimationClip::Evaluate(track.position, time, clip.IsLooping());
        }
        if (!track.rotation.empty())
        {
            place.rotation = FromEuler(AnimationClip::Evaluate(track.rotation, time, clip.IsLooping()));
        }
        if (!track.scale.empty())
        {
            place.scale = AnimationClip::Evaluate(track.scale, time, clip.IsLooping());
        }
    }
}

void Rig::Apply(const Pose& pose) const
{
    for (size_t i = 0; i < bones.size(); ++i)
    {
        if (Node* node = bones[i].node.Get())
        {
            node->SetLocalPosition(pose[i].position);
            node->SetLocalRotation(pose[i].rotation);
            node->SetLocalScale(pose[i].scale);
        }
    }
}

std::vector<bool> Rig::Select(const std::vector<std::string>& paths) const
{
    std::vector<bool> selected;
    for (const Bone& bone : bones)
    {
        selected.push_back(paths.empty() ||
                           std::any_of(paths.begin(), paths.end(),
                                       [&bone](const std::string& path)
                                       { return bone.path == path || bone.path.starts_with(path + "/"); }));
    }
    return selected;
}

void Rig::Blend(Pose& into, const Pose& other, float share, const std::vector<bool>* selected)
{
    for (size_t i = 0; i < into.size(); ++i)
    {
        if (selected == nullptr || (*selected)[i])
        {
            into[i].position = Lerp(into[i].position, other[i].position, share);
            into[i].rotation = Lerp(into[i].rotation, other[i].rotation, share);
            into[i].scale = Lerp(into[i].scale, other[i].scale, share);
        }
    }
}

} // namespace Engine
