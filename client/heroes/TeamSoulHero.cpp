/*
 * Builds the skills and the attributes of the hero who acts for the player's whole team.
 * ConfigSkills, which also runs when the hero's data is loaded, takes the skills of the artifacts
 * in the formation first and then the level's. RefreshAttributes averages the strength of the
 * team's fighters, so they must be there before it is called.
 */
#include "client/heroes/TeamSoulHero.h"
#include "client/base/Numbers.h"
#include "client/heroes/BattleTerms.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/records/ArtifactRecords.h"
#include "client/records/HeroRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/GuardOutside.h"

namespace Client
{

using Engine::Json;

void TeamSoulHero::ConfigSkills()
{
    const auto& data = DataCenterManager::GetInstance();
    const Json artifacts = data.GetUserDataByKey("user_artifact");
    Skills.clear();
    UsingSkills.clear();
    // Without this data the soul gets no skills at all, not even the level's.
    if (artifacts.IsNull())
    {
        return;
    }
    const auto& battle = BattleTerms::Get();
    const auto add = [this](int id, int level)
    {
        if (FindKey(Skills, id) == nullptr) // the first of two artifacts with one skill casts it
        {
            UseSkill(id, level);
        }
    };
    if (battle.CanUseArtifactSkill())
    {
        for (const Json& entry : data.GetUserDataByKey("extra_data&&artifactFormation").Items())
        {
            const int id = IntOf(entry);
            const auto use = [&]
            {
                const Json owned = artifacts[Engine::ToText(id)];
                const auto artifact = StaticConfigManager::GetInstance().GetArtifactItemByItemID(id);
                // The evolution is the index into the artifact's skills, and the star becomes the
                // skill's level. at() throws for an index past the end, which costs the team this
                // one artifact only.
                add(artifact->Skill.at(static_cast<size_t>(owned["evolution"].AsInt())),
                    owned["star"].AsInt());
            };
            if (id != 0)
            {
                Engine::GuardOutside(Engine::Concat("artifact ", id), use); // the team fights without it
            }
        }
    }
    for (const int id : battle.GetLevel().BattleSkills)
    {
        add(id, 1);
    }
}

void TeamSoulHero::RefreshAttributes()
{
    const auto& battle = BattleTerms::Get();
    if (!battle.IsClientBattle())
    {
        return;
    }
    float sum = 0;
    int count = 0;
    for (const Hero* hero : battle.GetPlayerTeamHeroes())
    {
        const auto type = hero->CharacterItem->DamageType;
        // A fighter of another damage type adds 0 but is still counted: 300, 100 and one such
        // fighter give a mean of about 133.
        sum += type == HeroDamageTypes::Spell      ? hero->GetAbilityPower()
               : type == HeroDamageTypes::Physical ? hero->GetAttackDamage()
                                                   : 0;
        ++count;
    }
    const float mean = count == 0 ? 0 : sum / static_cast<float>(count);
    // Both kinds of strength get the same mean, so it makes no difference which of them a skill
    // draws on.
    BattleStartAttributes = {};
    At(BattleStartAttributes, HeroAttributes::AttackDamage) = mean;
    At(BattleStartAttributes, HeroAttributes::AbilityPower) = mean;
    At(BattleStartAttributes, HeroAttributes::HitChancePercent) = 1;
}

} // namespace Client
