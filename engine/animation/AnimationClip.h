#pragma once

#include "engine/core/Asset.h"

namespace Engine
{

class Json;

/// A movement of nodes over time, with the calls that it makes on the way.
///
///     { "name": "Attack", "length": 1.2, "loop": false,
///       "events": [ { "time": 0.4, "call": "OnAttackAnimationEvent" },
///                   { "time": 0.1, "call": "OnActorActionAudio", "value": 1003 } ],
///       "tracks": { "Hips/Spine": { "rotation": [[0, 0, 0, 0], [0.4, 35, 0, 0]], "position": … } },
///       "fields": [ { "node": "Ring", "type": "Engine.Area", "field": "alpha",
///                     "keys": [[0, 1], [0.5, 0]] } ] }
///
/// A track moves the node at that path below the animator's. Its keys are a time and three numbers (degrees
/// for rotations), with smooth ways between them; those of a component's field have as many as that field.
/// What a clip has no track for stands as it was built. Without a length, the clip ends at its last key or
/// event.
class AnimationClip : public Asset
{
public:
    struct Event
    {
        double time = 0;
        std::string call;
        int value = 0;
    };
    struct Key
    {
        float time = 0;
        Vector4 value{0};
    };
    using Curve = std::vector<Key>; // in order of time
    struct Track
    {
        std::string path;
        Curve position;
        Curve rotation;
        Curve scale;
    };
    struct FieldTrack
    {
        std::string path;
        std::string type; // of the component
        std::string field;
        Curve values;
    };

    /// Null, with the reason logged, when the text is broken.
    static std::shared_ptr<AnimationClip> Parse(const std::string& name, std::string_view text);
    /// A part of another file, named in messages.
    static std::shared_ptr<AnimationClip> Read(const Json& tree, const std::string& file);

    /// Any number; throws JsonError for anything else.
    static double ReadNumber(const Json& value);

    double GetLength() const { return length; }
    bool IsLooping() const { return isLooping; }
    const std::vector<Event>& GetEvents() const { return events; } // in order of time
    const std::vector<Track>& GetTracks() const { return tracks; }
    const std::vector<FieldTrack>& GetFieldTracks() const { return fieldTracks; }

    /// The smooth curve at that time; its ends go on unchanged. That of a round has no halt where it closes.
    static Vector4 Evaluate(const Curve& curve, float time, bool isRound);

private:
    double FindLastKey() const;

    double length = 0;
    bool isLooping = false;
    std::vector<Event> events;
    std::vector<Track> tracks;
    std::vector<FieldTrack> fieldTracks;
};

} // namespace Engine
