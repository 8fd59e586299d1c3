#pragma once

#include "client/heroes/Hero.h"

namespace Client
{

struct MapEnemyItem;

/// A fighter made from a monster's record, whose id is its InstanceID, whatever side it fights on.
class MonsterHero : public Hero
{
public:
    using Hero::Hero;

    void InitHeroInfo(BattleSide side) override;
    float InitialHPPercent() const override;

    void SetHeroInfo() { LoadRecords(); }
    void ConfigAttributeBonus();

    std::shared_ptr<const Client::MapEnemyItem> MapEnemyItem;

protected:
    void LoadData() override;
};

} // namespace Client
