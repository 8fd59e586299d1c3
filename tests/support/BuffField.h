#pragma once

#include "client/records/SkillRecords.h"
#include "tests/support/Battlefield.h"

namespace TavGamePlay
{
class SingleBuff;
}

namespace Testing
{

/// Two fighters on a field, and buffs that no table has.
class BuffField : public Battlefield
{
protected:
    using Battlefield::Battlefield;

    static constexpr int Bandit = 1000201;

    // Kinds of rows, and an attribute that they change.
    static constexpr double Holy = 105;
    static constexpr double Heal = 107;
    static constexpr double Stun = 301;
    static constexpr double Attribute = 600;
    static constexpr double Armour = 3;

    /// A buff of rows that a test fills further: certain, neither buff nor debuff, up to 3 layers.
    static std::shared_ptr<Client::BuffItem> Make(int id, std::vector<std::vector<double>> rows);
    /// One that lasts, applied once at its start.
    static std::shared_ptr<Client::BuffItem> MakeLasting(int id, std::vector<std::vector<double>> rows,
                                                         float duration = 5);
    /// Null when it was turned away or is over already.
    TavGamePlay::SingleBuff* Give(Actor& carrier, const std::shared_ptr<const Client::BuffItem>& buff,
                                  Actor& by, int targets = 1, int attackCount = 0);
    /// All that buffs leave on a fighter, as a text that shows what differs.
    static std::string Describe(const Actor& actor);
    static float GetHP(const Actor& actor);
    /// Hits always land, nothing is critical or blocked, and nobody is armoured.
    static void MakePlain(Actor& actor);

    Actor& hero = Add(Bandit, Side::Player, {0, 0, 0});
    Actor& foe = Add(Bandit, Side::Enemy, {0, 0, 3});
};

} // namespace Testing
