/*
 * Keeps one clip at a time running on a playhead and poses the nodes through a rig built for the
 * whole list. Play picks the clip and puts the playhead at 0; a Turn then moves the playhead,
 * collects due events, samples the clip and applies the pose. While the playing clip is null,
 * nothing moves.
 */
#include "engine/animation/Animation.h"
#include "engine/animation/Rig.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace Engine
{

Animation::Animation() = default;
Animation::~Animation() = default;

void Animation::SetClips(std::vector<Held<AnimationClip>> value)
{
    clips = std::move(value);
    std::erase(clips, nullptr);
    playing = nullptr;
    // The rig was made from the old list, so the next pose has to build another.
    rig.reset();
}

bool Animation::Play(std::string_view clip)
{
    for (const Held<AnimationClip>& own : clips)
    {
        if (own && (clip.empty() || own->GetName() == clip))
        {
            playing = own;
            head.Start(*playing, 0);
            return true;
        }
    }
    return false;
}

bool Animation::IsPlaying(std::string_view clip) const
{
    return playing && (clip.empty() || playing->GetName() == clip);
}

void Animation::GoOn()
{
    if (playsAutomatically)
    {
        Play();
    }
}

void Animation::Turn(double seconds, Playhead::Events& due)
{
    if (!playing)
    {
        return;
    }
    // With no time to pass, the playhead is left alone, yet the pose is still applied.
    if (seconds != 0)
    {
        head.Advance(head.BeginsNow() ? 0 : seconds, due);
    }
    if (!rig)
    {
        rig = std::make_unique<Rig>(GetNode(), clips);
    }
    Rig::Pose pose;
    rig->Sample(*playing, head.GetPoseTime(), pose);
    rig->Apply(pose);
    // Checked after Apply, so the last pose is still shown before the clip is let go.
    if (!playing->IsLooping() && head.GetTime() >= playing->GetLength())
    {
        playing = nullptr;
    }
}

} // namespace Engine

DESCRIBE(Engine::Animation, Engine::AnimationPlayer)
{
    Stored("clips", &Self::GetClips, &Self::SetClips);
    Field("playAutomatically", &Self::playsAutomatically);
    Property(
        "isPlaying", +[](Self& self) { return self.IsPlaying(); });
    Method("Play", &Self::Play);
    Method(
        "Play", +[](Self& self) { return self.Play(); });
    Method("Stop", &Self::Stop);
    Method("IsPlaying", &Self::IsPlaying);
}
