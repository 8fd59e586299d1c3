#pragma once

#include "client/heroes/Hero.h"
#include "client/serverbattle/ServerBattleData.h"

namespace Client
{

/// A fighter's data where a server decides the battle: level, health and skills are what the server has told
/// at its birth. Nothing is computed.
class ServerHero : public Hero
{
public:
    using ActorBirthData = ServerBattleData::ActorBirthData;

    ServerHero(Key key, int actorId) : Hero(key, actorId) {}
    static std::shared_ptr<ServerHero> Create(const ActorBirthData& birth);

    /// It is born again; its skills stay.
    void ResetHeroData(const ActorBirthData& birth);
    void SetMaxHP(float value) { heroData.MaxHP = value; }
    float GetBattleValue(HeroAttributes attribute) const override;
    /// Made, at level 1, when it has none of that id; null for one that this build doesn't know.
    std::shared_ptr<Skill> InsertSkillBySkillId(int id);
    /// He may have been born with the substitute.
    std::shared_ptr<Skill> GetReplacedSkill(int itemId, int substitute) override;

    int MapEnemyItemId = 0; // whose colours it wears; 0 for its own

private:
    void ConfigServerSkills();
    void HandleEffects(const std::vector<std::vector<double>>& rows);

    ActorBirthData heroData;
};

} // namespace Client
