/*
 * Turns JSON text into a checked clip and computes values on its curves. Parse makes the tree and
 * Read fills the clip from it: events, node tracks, field tracks, then the length, which may
 * depend on all of these. Broken content throws JsonError inside Read, which logs it and returns
 * null, so no half-read clip gets out. Evaluate relies on the key order that ReadCurve enforces.
 * The reader at the end links .anim files to Parse.
 */
#include "engine/animation/AnimationClip.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/AssetReader.h"

namespace Engine
{

namespace
{

constexpr double ShortestLength = 0.001;

/// With so many numbers in each key, or 0 for any count from 1 to 4.
AnimationClip::Curve ReadCurve(const Json& keys, size_t numbers)
{
    AnimationClip::Curve curve;
    for (const Json& key : keys.Items())
    {
        AnimationClip::Key read{static_cast<float>(AnimationClip::ReadNumber(key.At(0)))};
        // With numbers at 3 a key needs 4 entries, time included; with 0 it may have 2 to 5. More
        // would write past the four places of value.
        if (key.Size() != numbers + 1 && (numbers != 0 || key.Size() < 2 || key.Size() > 5))
        {
            throw JsonError(Concat("a key has the wrong count of numbers: ", key.Write()));
        }
        for (size_t i = 1; i < key.Size(); ++i)
        {
            read.value[static_cast<int>(i) - 1] = static_cast<float>(AnimationClip::ReadNumber(key.At(i)));
        }
        curve.push_back(read);
        // Equal times are refused too, because Evaluate divides by the differences between key
        // times.
        if (curve.size() > 1 && curve.back().time <= curve[curve.size() - 2].time)
        {
            throw JsonError("the keys of a track must stand in order of time");
        }
    }
    return curve;
}

} // namespace

std::shared_ptr<AnimationClip> AnimationClip::Parse(const std::string& name, std::string_view text)
{
    std::string error;
    const auto tree = Json::Parse(text, &error);
    if (!tree)
    {
        Log::Error(Concat(name, ": ", error));
        return nullptr;
    }
    return Read(*tree, name);
}

std::shared_ptr<AnimationClip> AnimationClip::Read(const Json& tree, const std::string& file)
{
    auto clip = std::make_shared<AnimationClip>();
    clip->SetName(tree.Has("name") ? tree["name"].ToText() : file);
    try
    {
        for (const Json& event : tree["events"].Items())
        {
            clip->events.push_back({ReadNumber(event["time"]), event["call"].AsText(),
                                    event.Has("value") ? event["value"].AsInt() : 0});
            clip->length = std::max(clip->length, clip->events.back().time);
        }
        // Stable, so that events at the same time keep the order of the file.
        std::stable_sort(clip->events.begin(), clip->events.end(),
                         [](const Event& a, const Event& b) { return a.time < b.time; });
        for (const auto& [path, curves] : tree["tracks"].Members())
        {
            clip->tracks.push_back({path, ReadCurve(curves["position"], 3), ReadCurve(curves["rotation"], 3),
                                    ReadCurve(curves["scale"], 3)});
        }
        for (const Json& field : tree["fields"].Items())
        {
            clip->fieldTracks.push_back({field["node"].ToText(), field["type"].AsText(),
                                         field["field"].AsText(), ReadCurve(field["keys"], 0)});
        }
        clip->length = std::max(clip->length, clip->FindLastKey());
        clip->isLooping = tree.Has("loop") && tree["loop"].AsBool();
        // A stated length wins even if it is shorter than the last key; keys beyond it are
        // allowed, events are not.
        clip->length = tree.Has("length") ? ReadNumber(tree["length"]) : clip->length;
        // Written as a negation so that a NaN fails as well.
        if (!(clip->length >= ShortestLength))
        {
            throw JsonError("the clip has no length");
        }
        if (!clip->events.empty() &&
            (clip->events.front().time < 0 || clip->events.back().time > clip->length))
        {
            throw JsonError("an event lies outside of the clip");
        }
    }
    catch (const JsonError& error)
    {
        Log::Error(Concat(file, ": clip ", clip->GetName(), ": ", error.what()));
        return nullptr;
    }
    return clip;
}

double AnimationClip::FindLastKey() const
{
    float last = 0;
    const auto take = [&last](const Curve& curve)
    { last = curve.empty() ? last : std::max(last, curve.back().time); };
    for (const Track& track : tracks)
    {
        take(track.position);
        take(track.rotation);
        take(track.scale);
    }
    for (const FieldTrack& track : fieldTracks)
    {
        take(track.values);
    }
    return static_cast<double>(last);
}

double AnimationClip::ReadNumber(const Json& value)
{
    if (!value.IsNumber())
    {
        throw JsonError(Concat("a number is wanted, not ", value.Write()));
    }
    return value.AsNumber();
}

// A cubic Hermite curve: between two keys the result follows from both values and both slopes. A
// time outside of the keys gives the nearest end, and an empty curve gives zeros.
Vector4 AnimationClip::Evaluate(const Curve& curve, float time, bool isRound)
{
    // Finds the first key later than time, so a time exactly on a key belongs to the span that
    // starts there.
    const auto next = std::upper_bound(curve.begin(), curve.end(), time,
                                       [](float value, const Key& key) { return value < key.time; });
    if (next == curve.begin())
    {
        return curve.empty() ? Vector4(0) : curve.front().value;
    }
    if (next == curve.end())
    {
        return curve.back().value;
    }
    const auto last = std::prev(next);
    // Through each key as its neighbours lead, and level at the ends.
    const auto slope = [&curve, isRound](Curve::const_iterator key)
    {
        if (key == curve.begin() || std::next(key) == curve.end())
        {
            // The end keys get a slope only in a round of three or more keys whose first and last
            // values are equal. The neighbours are then taken across the seam: with keys at 0, 1,
            // 3 and 4 seconds, the second and the second last lie 1 + 1 = 2 seconds apart.
            if (!isRound || curve.size() < 3 || curve.front().value != curve.back().value)
            {
                return Vector4(0);
            }
            const Key& before = curve[curve.size() - 2];
            return (curve[1].value - before.value) /
                   (curve[1].time - curve.front().time + curve.back().time - before.time);
        }
        const auto before = std::prev(key);
        const auto after = std::next(key);
        return (after->value - before->value) / (after->time - before->time);
    };
    const float span = next->time - last->time;
    const float t = (time - last->time) / span;
    const float square = t * t;
    const float cube = square * t;
    // Halfway, at t = 0.5, the values weigh 0.5 each and the slopes 0.125 and -0.125 times the
    // span. Two lone keys of 0 and 10 have level slopes, so a quarter of the way gives 1.5625
    // rather than 2.5.
    return last->value * (2 * cube - 3 * square + 1) + slope(last) * (span * (cube - 2 * square + t)) +
           next->value * (3 * square - 2 * cube) + slope(next) * (span * (cube - square));
}

namespace
{

const AssetReader clipReader(typeid(AnimationClip),
                             [](const std::string& name, std::string_view bytes)
                             { return std::shared_ptr<Asset>(AnimationClip::Parse(name, bytes)); },
                             {".anim"});

} // namespace

} // namespace Engine

DESCRIBE(Engine::AnimationClip, Engine::Asset)
{
    Property(
        "length", +[](Self& self) { return static_cast<float>(self.GetLength()); });
}
