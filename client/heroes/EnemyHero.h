#pragma once

#include "client/heroes/MonsterHero.h"

namespace Client
{

/// The enemies of a level, and allies that a level gives to the player.
class EnemyHero : public MonsterHero
{
public:
    using MonsterHero::MonsterHero;

    void InitHeroInfo(BattleSide side) override;
    void ConfigRecommandAttributes() override {} // for the player's heroes only
    void ConfigUsingSkills() override;

    /// In the secret area auras give skills to enemies: to all, to common ones and to bosses. For when the
    /// actor, whose tag tells, stands.
    void CheckBigSecretAuraSkills(std::string_view actorTag);

protected:
    void LoadData() override;
    void UseRecordSkills(std::optional<int> level);

private:
    std::vector<int> extraSkills;
};

} // namespace Client
