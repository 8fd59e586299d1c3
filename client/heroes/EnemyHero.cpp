/*
 * Adapts a monster to the kind of battle it stands in. Loading may replace its level and collect
 * extra skills, which are used after those of its map row. Initialising lets allies on the
 * player's side grow with his heroes. The aura skills come in a separate step, because they depend
 * on the actor's tag.
 */
#include "client/heroes/EnemyHero.h"
#include "client/base/Services.h"
#include "client/heroes/BattleTerms.h"
#include "client/playerdata/BattleAttributeManager.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/Player.h"
#include "client/records/HeroRecords.h"
#include "client/records/LevelRecords.h"

namespace Client
{

using TavGamePlay::BattleModules;

void EnemyHero::LoadData()
{
    // Comes first, so that the levels set below replace what it loads.
    MonsterHero::LoadData();
    const auto& battle = BattleTerms::Get();
    const auto& data = DataCenterManager::GetInstance();
    if (battle.Is(BattleModules::PVE_ProfessionChallenge))
    {
        Level = Services::player ? Services::player->GetLevel() : Level;
    }
    else if (battle.Is(BattleModules::PVE_UltimateChallenge))
    {
        Level = data.GetUserDataByKey("RaceChallengeData&&level").AsInt();
        for (const auto& id : data.GetUserDataByKey("RaceChallengeData&&skill").Items())
        {
            extraSkills.push_back(id.AsInt());
        }
    }
    else if (battle.Is(BattleModules::PVE_Crusade_Monster))
    {
        Level = data.GetUserDataByKey("crusadeData&&monsterLevel").AsInt();
    }
}

void EnemyHero::InitHeroInfo(BattleSide side)
{
    MonsterHero::InitHeroInfo(side);
    // The bonus is for allies that the level itself sends; enemies and summoned creatures keep
    // their own values.
    if (side != BattleSide::Player || !BattleTerms::Get().HasAllies() || IsSummoned())
    {
        return;
    }
    // An ally keeps up with the player's own heroes.
    const auto& bonus = BattleAttributeManager::GetInstance().NPCAttributesBonus;
    // The order has to match NPCAttributesBonus, which is read by position: 0 for attack damage, 1
    // for ability power, 2 for health.
    const std::array raised{HeroAttributes::AttackDamage, HeroAttributes::AbilityPower,
                            HeroAttributes::MaxHp};
    for (size_t i = 0; i < raised.size(); ++i)
    {
        const float* mod =
            FindKey(CharacterItem->TeamAttributesMod, Engine::ToText(static_cast<int>(raised[i])));
        // A bonus of 200 with a mod of 0.5 adds 100. An attribute that the record doesn't list
        // takes the whole bonus.
        At(BattleStartAttributes, raised[i]) += bonus[i] * (mod != nullptr ? *mod : 1);
    }
    // The greatest health may have changed, so the current health is set anew from it.
    SetHeroHP();
}

void EnemyHero::UseRecordSkills(std::optional<int> level)
{
    // Both lists are emptied first, so that a second call doesn't add to the skills of the first.
    Skills.clear();
    UsingSkills.clear();
    for (const auto& row : MapEnemyItem->Skills)
    {
        // A row holds the id and then the level. A given level replaces the row's for all of them,
        // but the extra skills stay at 1.
        UseSkill(row.at(0), level ? *level : row.at(1));
    }
    for (const int id : extraSkills)
    {
        UseSkill(id, 1);
    }
}

void EnemyHero::ConfigUsingSkills()
{
    UseRecordSkills(std::nullopt);
}

void EnemyHero::CheckBigSecretAuraSkills(std::string_view actorTag)
{
    const auto& groups = BattleAttributeManager::GetInstance().EnemyTeamSkills;
    if (!BattleTerms::Get().Is(BattleModules::PVE_BIG_SECRET) || groups.empty())
    {
        return;
    }
    // The own skills are set aside while the auras are added and put back at the end, so the auras
    // stand before them.
    const std::vector<int> own = std::exchange(UsingSkills, {});
    for (const auto& [group, ids] : groups)
    {
        // Group 1 is for any tag. A "Boss" gets groups 1 and 3, an "Enemy" 1 and 2, and another
        // tag group 1 alone.
        if (group == 1 || (group == 2 && actorTag == "Enemy") || (group == 3 && actorTag == "Boss"))
        {
            for (const int id : ids)
            {
                if (std::ranges::find(own, id) == own.end()) // when he fights again he has them
                {
                    UseSkill(id, 1);
                }
            }
        }
    }
    UsingSkills.insert(UsingSkills.end(), own.begin(), own.end());
}

} // namespace Client
