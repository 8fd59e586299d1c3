/*
 * Builds a fighter's data from what the server tells at his birth. The order in Create matters:
 * first the values, then the skills, and last the talents and friendships, whose rows change
 * skills that must exist by then. Later a skill can still be made by its id, when an order names
 * one that he doesn't have.
 */
#include "client/serverbattle/ServerHero.h"
#include "client/records/HeroRecords.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Rounding.h"

namespace Client
{

/// The server's tables may be newer than ours: what we don't know is left out, and he fights without it.
std::shared_ptr<ServerHero> ServerHero::Create(const ActorBirthData& birth)
{
    auto hero = Make<ServerHero>(birth.ActorId);
    hero->ResetHeroData(birth);
    hero->ConfigServerSkills();
    auto& records = StaticConfigManager::GetInstance();
    for (const int talent : birth.Talents)
    {
        if (const auto item = records.Find(&StaticConfigManager::GetTalentItemByItemId, talent))
        {
            hero->HandleEffects(item->Effect);
        }
    }
    for (const int friendship : birth.Friendships)
    {
        if (const auto item = records.Find(&StaticConfigManager::GetFriendshipSkillItemByItemID, friendship))
        {
            hero->HandleEffects(item->Effect);
        }
    }
    return hero;
}

void ServerHero::ResetHeroData(const ActorBirthData& birth)
{
    const bool isSoul = birth.ItemId == ActorBirthData::TeamSoul;
    if (!isSoul) // throws before anything is changed
    {
        StaticConfigManager::GetInstance().GetHeroItemByItemID(birth.ItemId);
    }
    // The whole record is kept, as ConfigServerSkills and GetBattleValue read from it later.
    heroData = birth;
    ItemID = birth.ItemId;
    if (!isSoul)
    {
        LoadRecords();
    }
    MapEnemyItemId = birth.MapEnemyId;
    Level = birth.Level;
    // Comes after heroData is set, so that GetBattleValue already answers with the new MaxHP.
    SetHP(birth.HP);
}

float ServerHero::GetBattleValue(HeroAttributes attribute) const
{
    // Maximum health is the server's number, which SetMaxHP can change during the battle; the
    // other attributes are left to Hero.
    return attribute == HeroAttributes::MaxHp ? heroData.MaxHP : Hero::GetBattleValue(attribute);
}

void ServerHero::ConfigServerSkills()
{
    Skills.clear();
    UsingSkills.clear();
    for (const std::vector<float>& row : heroData.UsingSkills)
    {
        // A row is a skill's id and, if it goes on, the state of its cool-down: {1203, 4.5} sets
        // the timer to 4.5, {1203} leaves it alone.
        const int id = Engine::ToInt(row[0]);
        const std::shared_ptr<Skill> skill = InsertSkillBySkillId(id);
        // A skill that cannot be made is not entered in UsingSkills either, so the list names only
        // skills that exist.
        if (!skill)
        {
            continue;
        }
        UsingSkills.push_back(id);
        if (row.size() > 1)
        {
            skill->SetServerBattleCDTimer(row[1]);
        }
        ConfigInitiativeSkills(*skill);
    }
}

std::shared_ptr<Skill> ServerHero::InsertSkillBySkillId(int id)
{
    if (const auto* own = FindKey(Skills, id))
    {
        return *own;
    }
    const auto skill = InstantiateSkill(id, 1);
    // Nothing is stored on failure, so a later call with the same id tries again.
    return skill ? Skills.emplace_back(id, skill).second : nullptr;
}

std::shared_ptr<Skill> ServerHero::GetReplacedSkill(int itemId, int substitute)
{
    const bool isUsed = std::ranges::find(UsingSkills, itemId) != UsingSkills.end();
    // The order of the tests counts: the skill is made only when it is not in use yet and the
    // substitute is. Otherwise the lookup below answers with what is there.
    if (!isUsed && GetUsingSkillByItemId(substitute) && InsertSkillBySkillId(itemId))
    {
        UsingSkills.push_back(itemId); // it may be replaced again
    }
    return GetUsingSkillByItemId(itemId);
}

/// All but what changes a skill is in the server's numbers already.
void ServerHero::HandleEffects(const std::vector<std::vector<double>>& rows)
{
    constexpr int ofSkill = 4;
    for (const std::vector<double>& row : rows)
    {
        // Emptiness is asked first, as row[0] needs an entry. A row that begins with 4 goes on to
        // IntensiveSkill, one that begins with 1 is passed over.
        if (!row.empty() && Engine::ToInt(row[0]) == ofSkill)
        {
            IntensiveSkill(row, true, 1);
        }
    }
}

} // namespace Client
