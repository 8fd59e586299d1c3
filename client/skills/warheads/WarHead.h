#pragma once

#include "client/battle/ActorList.h"
#include "client/skills/warheads/Aim.h"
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
class Battle;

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
    /// The same here and now.
    void End(bool isNeedDisEffect = true);
    /// An effect that it carries has met somebody, and it can be blocked.
    virtual void DestoryObj() {}
    /// The server names whom it goes for next; nobody: there will be no more.
    virtual void ChangeBulletTarget(const std::vector<int>& /*actorIds*/) {}
    bool IsCanBeBlocked() const;

protected:
    /// Seconds after which beams and chains look again whom they hold.
    static constexpr float CheckInterval = 0.1f;

    void OnCreated() override;
    void OnEnabled() override;

    /// After the delay of the cast.
    virtual void StartFlight();
    /// Somebody's body meets it. Kinds that must hear of it for as long as that lasts override OnTriggerStay.
    virtual void OnTouch(Actor& /*actor*/, bool /*isNew*/) {}
    void TouchAgain(const Engine::Collider& body);
    /// Everything of its own that a use leaves behind: segments, hit effects. Runs at every end.
    virtual void CleanUp() {}
    virtual void ShowExplosion(Engine::Vector3 position);
    /// The explosion on the target's body, for as long as a beam holds; its owner gives it back.
    Engine::Node* ShowHitEffect();
    /// Beams and chains that hang on their caster.
    virtual bool EndsWithSkill() const { return false; }

    /// The skill's row for this explosion, at that target.
    void Send(Actor* target, int attackCount = 0) { SendRow(explosionFlag, target, attackCount); }
    void SendRow(int row, Actor* target, int attackCount);
    /// From there to its aim, or to the fixed place of those who do not follow anybody.
    void Fly(Engine::Vector3 from);
    Engine::Vector3 GetLaunchPlace() const;
    /// There is nobody to touch where it goes, or it has missed: it ends without a hit.
    void EndIfLost();
    bool IsEnded() const { return isDetonated; }
    void TurnTo(Engine::Vector3 place);
    Actor* FindActor(int id) const;
    /// The server decides the battle, and says whom it hits.
    bool IsSteered() const;

    AttackBehaviour* settings = nullptr; // beside it
    LumoAI::GuidanceSystem* guidance = nullptr;
    Engine::Ref<Actor> owner;
    Engine::Ref<Client::Skill> skill;
    Aim aim;
    Engine::Vector3 fixedPlace{0};
    int explosionFlag = 0;

private:
    void OnTriggerEnter(Engine::Collider& other) final;

    using Arguments = TavNotification::TavEventArgs;
    bool IsMeant(Arguments& arguments) const;
    void OnStartDetonateWarhead(Engine::Object* sender, Arguments* arguments);
    void OnStopSkillAttack(Engine::Object* sender, Arguments* arguments);
    void OnPlayAgain(Engine::Object*, Arguments*) { End(false); }

    Engine::Ref<Battle> battle; // the owner's
    Engine::Ref<Engine::Node> warning;
    bool isDetonated = true; // in this use; or there is none yet
};

} // namespace TavGamePlay
