#pragma once

#include "client/playerdata/Hero.h"

namespace Client
{

struct MapEnemyItem;

/// A fighter made from a monster's record, whose id is its InstanceID: the enemies of a level, and allies
/// that a level gives to the player.
class EnemyHero : public Hero
{
public:
    using Hero::Hero;

    void InitHeroInfo(BattleSide side) override;
    void ConfigRecommandAttributes() override {} // for the player's heroes only
    void ConfigUsingSkills() override;
    float InitialHPPercent() const override;

    void SetHeroInfo() { LoadRecords(); }
    void ConfigAttributeBonus();
    /// In the secret area auras give skills to enemies: to all, to common ones and to bosses. For when the
    /// actor, whose tag tells, stands.
    void CheckBigSecretAuraSkills(std::string_view actorTag);

    std::shared_ptr<const Client::MapEnemyItem> MapEnemyItem;

protected:
    void LoadData() override;
    void LoadMonster();
    void UseRecordSkills(std::optional<int> level);

private:
    std::vector<int> extraSkills;
};

} // namespace Client
