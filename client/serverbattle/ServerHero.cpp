#include "client/serverbattle/ServerHero.h"
#include "client/records/HeroRecords.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Rounding.h"

namespace Client
{

std::shared_ptr<ServerHero> ServerHero::Create(const ActorBirthData& birth)
{
    auto hero = Make<ServerHero>(birth.ActorId);
    hero->ResetHeroData(birth);
    hero->ConfigServerSkills();
    auto& records = StaticConfigManager::GetInstance();
    for (const int talent : birth.Talents)
    {
        hero->HandleEffects(records.GetTalentItemByItemId(talent)->Effect);
    }
    for (const int friendship : birth.Friendships)
    {
        hero->HandleEffects(records.GetFriendshipSkillItemByItemID(friendship)->Effect);
    }
    return hero;
}

void ServerHero::ResetHeroData(const ActorBirthData& birth)
{
    _heroData = birth;
    ItemID = birth.ItemId;
    if (ItemID != ActorBirthData::TeamSoul)
    {
        LoadRecords();
    }
    MapEnemyItemId = birth.MapEnemyId;
    Level = birth.Level;
    SetHP(birth.HP);
}

float ServerHero::GetBattleValue(HeroAttributes attribute) const
{
    return attribute == HeroAttributes::MaxHp ? _heroData.MaxHP : Hero::GetBattleValue(attribute);
}

void ServerHero::ConfigServerSkills()
{
    Skills.clear();
    UsingSkills.clear();
    for (const std::vector<float>& row : _heroData.UsingSkills)
    {
        const int id = Engine::ToInt(row[0]);
        UsingSkills.push_back(id);
        const std::shared_ptr<Skill> skill = InsertSkillBySkillId(id);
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
    return Skills.emplace_back(id, InstantiateSkill(id, 1)).second;
}

/// All but what changes a skill is in the server's numbers already.
void ServerHero::HandleEffects(const std::vector<std::vector<float>>& rows)
{
    constexpr int ofSkill = 4;
    for (const std::vector<float>& row : rows)
    {
        if (!row.empty() && Engine::ToInt(row[0]) == ofSkill)
        {
            IntensiveSkill(row, true, 1);
        }
    }
}

} // namespace Client
