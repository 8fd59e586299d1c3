#pragma once

#include "engine/animation/AnimationPlayer.h"

namespace Engine
{

class Rig;

/// Plays single clips from a list, without a state machine: turning ornaments, opening chests.
class Animation : public AnimationPlayer
{
public:
    Animation();
    ~Animation() override;

    const std::vector<Held<AnimationClip>>& GetClips() const { return clips; }
    void SetClips(std::vector<Held<AnimationClip>> value);
    /// The first clip starts whenever it is switched on.
    bool playsAutomatically = true;

    /// From the start; the first one without a name. False when there is none.
    bool Play(std::string_view clip = {});
    /// Stands as it is.
    void Stop() { playing = nullptr; }
    /// A clip that has come to its end is no longer playing.
    bool IsPlaying(std::string_view clip = {}) const;

protected:
    void Turn(double seconds, Playhead::Events& due) override;
    std::shared_ptr<const Asset> GetPlayed() const override { return playing.Share(); }
    void GoOn() override;

private:
    std::vector<Held<AnimationClip>> clips;
    Held<AnimationClip> playing;
    Playhead head;
    std::unique_ptr<Rig> rig; // made with the first pose
};

} // namespace Engine
