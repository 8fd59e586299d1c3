#pragma once

#include "client/battle/ActorList.h"

namespace Client
{
class Skill;
}

namespace TavGamePlay
{

class Battle;

/// The player chooses whom a skill hits.
class TargetChoice
{
public:
    explicit TargetChoice(Battle& battle) : battle(battle) {}
    static TargetChoice& Of(const Battle& battle);

    bool isOn = false;
    bool isGuided = false; // the tutorial leads it
    Engine::Ref<Actor> caster;
    Engine::Ref<Client::Skill> skill;

    void Begin(Actor& newCaster, Client::Skill& newSkill);
    void RefreshCandidates();
    void OnFrame();
    /// A tap on the bare ground gives it up. Fighters and widgets answer for themselves.
    void CheckClickArea();
    /// A skill has been cast: the aimed one needs no aim any more.
    void OnCast(int actorId, int skillId);
    /// On a fighter or on his button: he is the target if he may be one.
    static void Tap(Actor* fighter);
    /// Without a target the choice is given up.
    void End(Actor* target);

private:
    bool CanGoOn() const;
    void MarkCandidates(bool canBeChoosed, bool refreshSelectFlag);

    Battle& battle;
    ActorList candidates;
    float timer = 0;
};

} // namespace TavGamePlay
