#pragma once

#include "client/battle/ActorList.h"
#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace Client
{
class Skill;
}

namespace LumoAI
{
class GuidanceSystem;
}

namespace TavNotification
{
class TavEventArgs;
}

namespace TavGamePlay
{

class AttackBehaviour;

/// What a warhead aims at: somebody, and the place where that one was last seen, which always answers.
struct Aim
{
    Engine::Ref<Actor> actor;
    int part = 2; // of the actor's model
    Engine::Vector3 lastPlace;

    Engine::Vector3 GetPlace();
};

/// A projectile, beam or chain that a skill has let go. Each kind decides by itself when, on whom and how
/// often the skill's effects begin; the end is the same for all: one explosion, one return to the pool.
///
/// A kind has its class and file here, and its row in AttackBehaviour.cpp.
class WarHead : public Engine::Component
{
public:
    /// Once in each use, when the AttackBehaviour beside it has been filled in.
    virtual void Launch();
    /// The one way to end, however it came to that; a second call does nothing. The object goes back after
    /// `delay`.
    void DestoryWarHead(Engine::Vector3 position, bool isNeedDisEffect, float delay);
    /// An effect that it carries has met somebody, and it can be blocked.
    virtual void DestoryObj() {}
    /// The server names whom it goes for next; nobody: there will be no more.
    virtual void ChangeBulletTarget(const std::vector<int>& /*actorIds*/) {}
    bool IsCanBeBlocked() const;

    Actor* GetOwner() const;
    Client::Skill* GetSkill() const;
    int GetExplosionFlag() const { return explosionFlag; }

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnTriggerEnter(Engine::Collider& other) override;

    /// After the delay of the cast.
    virtual void StartFlight();
    /// Everything of its own that a use leaves behind: segments, hit effects. Runs at every end.
    virtual void CleanUp() {}
    virtual void ShowExplosion(Engine::Vector3 position);
    /// The skill's row for this explosion, at that target.
    void Send(Actor* target, int attackCount = 0);
    void SendRow(int row, Actor* target, int attackCount);

    const AttackBehaviour* settings = nullptr; // beside it
    LumoAI::GuidanceSystem* guidance = nullptr;
    Engine::Ref<Actor> owner;
    Engine::Ref<Client::Skill> skill;
    Aim aim;
    int explosionFlag = 0;

private:
    bool isDetonated = false; // in this use
};

} // namespace TavGamePlay
