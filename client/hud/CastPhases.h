#pragma once

#include "client/heroes/Skill.h"
#include "engine/core/Ref.h"

namespace TavGamePlay
{
class Actor;
}

namespace Client
{

struct SkillItem;

/// How far a cast has come, as a bar shows it: it fills while the caster sings and empties while it guides.
class CastPhases
{
public:
    enum class ProgressMode
    {
        None,
        SingMode,
        OutputMode
    };

    /// The actor's current skill; its record as it is now.
    void Begin(const TavGamePlay::Actor& actor);
    void End() { mode = ProgressMode::None; }
    /// False once the cast has come to its end. It stands still while a story plays.
    bool Advance(float seconds);

    ProgressMode GetMode() const { return mode; }
    float GetValue() const { return value; }
    /// Of the phase that has just begun.
    float GetDuration() const { return duration; }
    int GetActorId() const { return actorId; }
    const SkillItem* GetItem() const { return item.get(); }
    Skill* GetSkill() const { return skill.Get(); }

    /// Has the buttons of skills that answer this one show it.
    void PostOperationHint(bool isStart) const;

private:
    bool StartOutput(float seconds);

    Engine::Ref<Skill> skill;
    std::shared_ptr<const SkillItem> item;
    int actorId = 0;
    ProgressMode mode{};
    float value = 0;
    float duration = 0;
};

} // namespace Client
