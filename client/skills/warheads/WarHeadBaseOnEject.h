#pragma once

#include "client/skills/warheads/WarHead.h"

namespace TavGamePlay
{

/// Flies from each target that it hits to another one nearby, until it has hit often enough. Where the server
/// decides, it names the next; until then the warhead rides on the last one.
class WarHeadBaseOnEject : public WarHead
{
public:
    void Launch() override;
    void ChangeBulletTarget(const std::vector<int>& actorIds) override;

protected:
    void OnTouch(Actor& actor, bool isNew) override;
    void OnFixedStep() override;

    /// After a hit at `hit`: on to the next, or the end.
    virtual void GoOn(Actor& hit);
    /// The server has no more targets, or as many as there may be are hit.
    virtual void Finish() { End(); }
    virtual int GetServerHits() const;
    Actor* FindNext(const Actor& around, const ActorList* excluded) const;
    void FlyTo(Actor& next);

    int ejectCount = 0;
    ActorList targetActors; // named by the server, the next one first

private:
    /// Its next target may be one that it flies through already.
    void OnTriggerStay(Engine::Collider& other) final { TouchAgain(other); }

    void GoOnByServer();
    void TakeNext();

    Engine::Ref<Actor> oldTarget;
    bool isWaiting = false;
    bool isFinished = false;
};

} // namespace TavGamePlay
