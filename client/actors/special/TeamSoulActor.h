#pragma once

#include "client/actors/Actor.h"

namespace TavGamePlay
{

/// Stands, without a model, for the player's whole team, goes with it and casts its skills.
class TeamSoulActor : public Actor
{
public:
    void Birth(Client::BattleSide side, int actorId, std::shared_ptr<Client::Hero> hero, Callback callBack);
    /// From now on it goes with the team.
    void AwakenSoul() { isAwakened = true; }
    void StartCheckPointBattle() override;

    /// An artifact works once.
    bool HasSpent(int skillId) const { return spent.contains(skillId); }
    /// Without targets it finds them itself.
    void CastSkill(Client::Skill& skill, const ActorList* targets);
    void ReleaseSkillToChoosedTarget(Actor& target) override;

    Engine::Node& GetActorPartByIndex(int index) const override;

protected:
    void OnEnabled() override {}
    void OnDisabled() override {}
    void Step() override;

private:
    void RefreshSoulPosition();
    void StartUpSkills();
    void Spend(int skillId);

    bool isAwakened = false;
    bool isCheckedBattle = false;
    std::set<int> spent;
};

} // namespace TavGamePlay
