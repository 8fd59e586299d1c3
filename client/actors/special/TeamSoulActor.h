#pragma once

#include "client/actors/Actor.h"

namespace TavGamePlay
{

/// Stands, without a model, for the player's whole team: it casts the team's skills, and turns the team round a
/// boss while the player drags a finger across the screen.
class TeamSoulActor : public Actor
{
public:
    void Birth(Client::BattleSide side, int actorId, std::shared_ptr<Client::Hero> hero, Callback callBack);
    /// For that player; the local one's listens to fingers.
    void AwakenSoul(int teamUID);
    /// When the team sets out.
    void AddFingerDragDelegate();
    void StartCheckPointBattle() override;

    /// Without targets it finds them itself.
    void CastSkill(Client::Skill& skill, const ActorList* targets);
    void ReleaseSkillToChoosedTarget(Actor& target) override;
    /// The team goes on turning without a finger.
    bool IsSliding() const { return isSliding && !dragFinger; }

    Engine::Node& GetActorPartByIndex(int index) const override;

    float Speed = 0; // of the team; above 0 it is clockwise

protected:
    void OnEnabled() override {}
    void OnDisabled() override;
    void Step() override;

    virtual bool CanMoveTeamInBattle() const;

private:
    bool IsOwn() const;
    void HandleDragBehaviour();
    void RefreshSoulPosition();
    void StartUpSkills();
    void PostDisabled(int skillId) const;
    float GetSpeed() const; // for the direction of the drag

    void HandleOnDragBegin(int finger, Engine::Vector2 position, Engine::Vector2 start);
    void HandleOnDragMove(int finger, Engine::Vector2 position, Engine::Vector2 delta);
    void HandleOnDragEnd(int finger, Engine::Vector2 position);
    void HandleOnFingerDown(int finger, Engine::Vector2 position);
    void OnRefreshTeamMoveSpeed(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    int teamUID = 0;
    bool isAwakened = false;
    bool isListening = false; // to drags
    bool isSliding = false;
    bool isCheckedBattle = false;
    float oldSpeed = 0;
    int direction = 0; // 1 clockwise, -1 the other way
    float dragStart = 0;
    std::optional<int> dragFinger;
};

} // namespace TavGamePlay
