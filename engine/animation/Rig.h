#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/core/Ref.h"

namespace Engine
{

class Node;

/// The nodes that some clips move, each with the place that it had when it was built.
class Rig
{
public:
    struct Place
    {
        Vector3 position{0};
        Quaternion rotation{1, 0, 0, 0};
        Vector3 scale{1};
    };
    using Pose = std::vector<Place>; // one for each node

    Rig(Node& root, std::span<const Held<AnimationClip>> clips);

    size_t GetSize() const { return bones.size(); }
    /// The clip must be one of those that it was made for.
    void Sample(const AnimationClip& clip, float time, Pose& pose) const;
    void Apply(const Pose& pose) const;
    void PutBack() const;
    /// Which nodes lie at or below these paths; all for none.
    std::vector<bool> Select(const std::vector<std::string>& paths) const;

    static void Blend(Pose& into, const Pose& other, float share,
                      const std::vector<bool>* selected = nullptr);

private:
    struct Bone
    {
        std::string path;
        Link<Node> node;
        Place rest;
    };
    size_t FindBone(Node& root, const std::string& path);

    std::vector<Bone> bones;
    std::unordered_map<const AnimationClip*, std::vector<size_t>> bonesOfTracks;
};

} // namespace Engine
