#pragma once

#include "client/playerdata/Hero.h"

namespace Client
{

struct MapEnemyItem;

/// A hero of a story or of a lesson, made from a monster's record whatever side it fights on.
class PlotHero : public Hero
{
public:
    using Hero::Hero;

    void InitHeroInfo(BattleSide side) override;
    void ConfigUsingSkills() override;
    float InitialHPPercent() const override;

    void SetHeroInfo() { LoadRecords(); }
    void ConfigAttributeBonus();

    std::shared_ptr<const Client::MapEnemyItem> MapEnemyItem;

protected:
    void LoadData() override;
};

} // namespace Client
