#pragma once

#include "engine/animation/AnimatedField.h"
#include "engine/animation/AnimationClip.h"
#include "engine/core/Ref.h"

namespace Engine
{

class LateMover;
class Node;

/// The nodes and fields that some clips move, each as it was when it was built.
class Rig
{
public:
    struct Place
    {
        Vector3 position{0};
        Quaternion rotation{1, 0, 0, 0};
        Vector3 scale{1};
    };
    struct Pose
    {
        std::vector<Place> places;   // of the nodes
        std::vector<Vector4> values; // of the fields
    };
    /// What a layer moves.
    struct Selection
    {
        std::vector<bool> places;
        std::vector<bool> values;
    };

    Rig(Node& root, std::span<const Held<AnimationClip>> clips);

    bool IsEmpty() const { return bones.empty() && fields.empty(); }
    /// The clip must be one of those that it was made for.
    void Sample(const AnimationClip& clip, float time, Pose& pose) const;
    void Apply(const Pose& pose) const;
    /// The mover applies the pose when somebody asks for it. Not for fields: nobody asks before reading them.
    void Leave(LateMover& mover) const;
    bool HasFields() const { return !fields.empty(); }
    Pose GetRest() const;
    /// What lies at or below these paths; all for none.
    Selection Select(const std::vector<std::string>& paths) const;

    static void Blend(Pose& into, const Pose& other, float share, const Selection* selected = nullptr);

private:
    struct Bone
    {
        std::string path;
        Link<Node> node;
        Place rest;
        bool isFirst = true; // none above it is one too
    };
    struct Field
    {
        const AnimationClip::FieldTrack* track; // the first that names it
        AnimatedField target;
    };
    /// Where a clip's tracks lead.
    struct Places
    {
        std::vector<size_t> bones;
        std::vector<size_t> fields;
    };
    size_t FindBone(Node& root, const std::string& path);
    size_t FindField(Node& root, const AnimationClip::FieldTrack& track);
    void SetToRest(Pose& pose) const;
    void FindFirst();

    std::vector<Bone> bones;
    std::vector<Field> fields;
    std::unordered_map<const AnimationClip*, Places> placesOfClips;
};

} // namespace Engine
