#pragma once

#include "client/records/HeroEnums.h"
#include "tests/support/PackedContent.h"

namespace Client
{
class Skill;
}

namespace TavGamePlay
{
class Battle;
class ClientActor;
class ClientBattleManager;
} // namespace TavGamePlay

namespace Testing
{

/// Fighters of the sample game on an empty field, in the middle of a battle of the device. They stand where
/// they are put and do nothing by themselves; a test lets them cast.
class Battlefield : public PackedContent
{
protected:
    using Actor = TavGamePlay::ClientActor;
    using Side = Client::BattleSide;

    /// For `additions` see SampleContent.
    explicit Battlefield(const std::string& additions = {});
    ~Battlefield() override;

    /// From a row of map_monster, complete with model and skills.
    Actor& Add(int monsterId, Side side, Engine::Vector3 place);
    /// Any skill of the tables, at once and whatever its cool-down says. Everybody is healthy again.
    Client::Skill& Cast(Actor& caster, int skillId, const std::vector<Actor*>& targets);

    /// What became of somebody's health, and in which millisecond since the last cast.
    struct Change
    {
        int time;
        int actorId;
        float hp; // below 0: lost
    };
    /// Fixed steps of 20 ms, each in a frame of its own.
    void Fight(float seconds);
    std::vector<Change> changes;
    std::vector<int> GetHitTimes(const Actor& target) const;

    TavGamePlay::Battle* battle = nullptr;
    TavGamePlay::ClientBattleManager* clientBattle = nullptr;

private:
    void NoteChanges();

    std::vector<Actor*> fighters;
    std::vector<float> health;
    std::vector<std::shared_ptr<Client::Skill>> skills;
    int castFrame = 0;
};

} // namespace Testing
