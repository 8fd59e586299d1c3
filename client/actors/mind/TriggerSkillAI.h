#pragma once

#include "client/records/HeroEnums.h"

namespace Client
{
class Skill;
enum class SkillTriggerCondition;
} // namespace Client

namespace TavGamePlay
{

class Actor;
enum class OperationModes;

/// Which skill a fighter casts by itself, in place of its normal attack, and which of its buff skills go off.
class TriggerSkillAI
{
public:
    /// The ready one of the highest priority whose conditions hold; null for none.
    static Client::Skill* GetTriggerSkill(Actor& actor);
    /// One that waits for nobody to come near, nor for the player.
    static Client::Skill* GetImmediateSkill(Actor& actor);
    /// Adds all that wait for that condition.
    static void GetTriggerBuffSkills(std::vector<Client::Skill*>& found, Actor& actor,
                                     Client::SkillTriggerCondition condition);
    /// Enemies always act by themselves; the player may keep the skills in his own hand.
    static OperationModes GetOperationMode(const Actor& actor);
};

} // namespace TavGamePlay
