#pragma once

#include "client/heroes/EnemyHero.h"

namespace Client
{

/// A creature or trap that a skill summons. One of the player's fights with its owner's strength and at the
/// level of the skill that summoned it.
class SummonHero : public EnemyHero
{
public:
    using EnemyHero::EnemyHero;

    void RefreshBattleStartAttributes() override;
    void ConfigUsingSkills() override;

    // For whoever summons it to set before InitHeroInfo().
    int SkillLevel = 1;
    int OwnerActorID = 0;

protected:
    void LoadData() override { MonsterHero::LoadData(); }
    bool IsSummoned() const override { return true; }

private:
    /// The owner, if that is one of the player's.
    Hero* GetPlayersOwner() const;
};

} // namespace Client
