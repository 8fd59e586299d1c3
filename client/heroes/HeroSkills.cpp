/*
 * Builds a hero's skills and settles which of them a battle uses. ConfigHeroSkills fills Skills
 * from the hero's record and the saved levels, ConfigUnlockSkills picks the ids open to the hero,
 * and ConfigUsingSkills starts from those, adds what talents, suits and the like bring, and then
 * swaps in replacements. Each of these steps reads what the one before it left, so their order
 * matters. UsingSkills holds bare ids, while the objects lie in Skills or ExtraSkills and are
 * looked up there. Enhancements change those shared objects until they are taken back by source.
 */
#include "client/base/Numbers.h"
#include "client/heroes/Hero.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Rounding.h"

namespace Client
{

/// Null for one that this build doesn't know: the hero fights without it.
std::shared_ptr<Skill> Hero::InstantiateSkill(int id, int level)
{
    // The record is looked up before the object is made, because Make() loads the skill at once
    // and its load step reads the record's fields.
    if (!StaticConfigManager::GetInstance().Find(&StaticConfigManager::GetSkillItemByItemID, id))
    {
        return nullptr;
    }
    auto skill = InstanceDataObject::Make<Skill>(id);
    // Set only after Make(), so the load step of a skill runs without an owner.
    skill->Owner = this;
    skill->Level = level;
    return skill;
}

void Hero::ConfigHeroSkills(const Engine::Json& skillData)
{
    Skills.clear();
    for (const int id : CharacterItem->SkillIds)
    {
        const std::string key = Engine::ToText(id);
        // Saved levels are keyed by the id as text. With {"101": 7}, skill 101 gets level 7, and a
        // skill that the data doesn't name gets 1.
        const auto skill = InstantiateSkill(id, skillData.Has(key) ? IntOf(skillData[key]) : 1);
        if (!skill)
        {
            continue;
        }
        AddKey(Skills, id, skill);
        ConfigInitiativeSkills(*skill);
        if (skill->Item->ReleaseType == SkillReleaseTypes::JobSkill)
        {
            // GetAttackInterval() counts this time as part of the attack cycle.
            JobSkillActionDuration = skill->Item->ActionDuration;
        }
    }
}

// Of several skills with the same release type, the one passed last stays current. Other release
// types leave both ids alone.
void Hero::ConfigInitiativeSkills(const Skill& skill)
{
    if (skill.Item->ReleaseType == SkillReleaseTypes::SmallSkill)
    {
        CurrentSmallSkillId = skill.InstanceID;
    }
    else if (skill.Item->ReleaseType == SkillReleaseTypes::BigSkill)
    {
        CurrentBigSkillId = skill.InstanceID;
    }
}

// Has to run again whenever Skills or the star level changes, since ConfigUsingSkills copies this
// list as it stands.
void Hero::ConfigUnlockSkills()
{
    unlockSkillIds.clear();
    for (const auto& [id, skill] : Skills)
    {
        if (skill->IsUnlock())
        {
            unlockSkillIds.push_back(id);
        }
    }
}

void Hero::ConfigUsingSkills()
{
    ExtraSkills.clear();
    UsingSkills = unlockSkillIds;
    for (const auto& [id, skill] : Skills)
    {
        ConfigInitiativeSkills(*skill); // what replaced them in the last battle may be gone
    }
    for (const auto* ids :
         {&talentNewSkills, &suitNewSkills, &recommandNewSkills, &friendshipNewSkills, &holyStoneNewSkills})
    {
        AddNewExtraSkill(*ids);
    }
    // Replacements come after the additions, so they can also take the place of a skill just
    // added. They chain across lists too: if a talent turns 5 into 6 and friendship turns 6 into
    // 7, the hero fights with 7.
    for (const auto* replacements :
         {&talentIntensiveSkills, &friendshipIntensiveSkills, &holyStoneIntensiveSkills})
    {
        IntensiveExtraSkill(*replacements);
    }
}

void Hero::AddNewExtraSkill(const std::vector<int>& ids)
{
    for (const int id : ids)
    {
        if (FindKey(ExtraSkills, id) == nullptr) // two ways of growing may bring the same skill
        {
            const auto skill = InstantiateSkill(id, 1);
            if (!skill)
            {
                continue;
            }
            ExtraSkills.emplace_back(id, skill);
        }
        UsingSkills.push_back(id);
    }
}

void Hero::IntensiveExtraSkill(const Replacements& replacements)
{
    for (const auto& [base, replacing] : replacements)
    {
        const auto used = std::ranges::find(UsingSkills, base);
        if (used == UsingSkills.end())
        {
            continue;
        }
        const auto replaced = GetSkillByItemId(base);
        auto skill = GetSkillByItemId(replacing);
        if (!skill || FindKey(ExtraSkills, replacing) == nullptr)
        {
            // The replacement takes over the level of the skill it stands in for: one that
            // replaces a level 4 skill starts at 4. Without an object for the base it starts at 1.
            skill = InstantiateSkill(replacing, replaced ? replaced->Level : 1);
            if (!skill)
            {
                continue;
            }
            ExtraSkills.emplace_back(replacing, skill);
        }
        *used = replacing;
        // Otherwise the current big or small skill would still be the one just replaced.
        ConfigInitiativeSkills(*skill);
    }
}

std::shared_ptr<Skill> Hero::GetSkillByID(int id)
{
    if (const auto* own = FindKey(Skills, id))
    {
        return *own;
    }
    // A skill that isn't the hero's own is made anew on each call and stored nowhere, so changes
    // to it last only as long as the caller keeps it.
    auto skill = InstantiateSkill(id, 1);
    if (!skill)
    {
        return nullptr;
    }
    const auto type = skill->Item->ReleaseType;
    if (type == SkillReleaseTypes::BigSkill || type == SkillReleaseTypes::SmallSkill)
    {
        for (const auto& [ownId, own] : Skills)
        {
            // A borrowed big or small skill is as strong as the hero's own of that type: with an
            // own big skill at level 6, a foreign big one comes back at 6.
            skill->Level = own->Item->ReleaseType == type ? own->Level : skill->Level;
        }
    }
    return skill;
}

std::shared_ptr<Skill> Hero::GetSkillByItemId(int itemId) const
{
    for (const SkillMap* skills : {&Skills, &ExtraSkills})
    {
        if (const auto* found = FindKey(*skills, itemId))
        {
            return *found;
        }
    }
    return nullptr;
}

std::shared_ptr<Skill> Hero::GetUsingSkillByItemId(int itemId) const
{
    return std::ranges::find(UsingSkills, itemId) != UsingSkills.end() ? GetSkillByItemId(itemId) : nullptr;
}

void Hero::IntensiveSkill(const std::vector<double>& effect, bool isAdd, int layerCount)
{
    EnhanceSkill(effect, isAdd, layerCount, Skill::Source::Battle);
}

void Hero::EnhanceSkill(const std::vector<double>& effect, bool isAdd, int layerCount, Skill::Source source)
{
    // The second number of the row is the id of the skill to change. A skill that the hero doesn't
    // have is passed over.
    const auto skill = GetSkillByItemId(Engine::ToInt(effect.at(1)));
    if (!skill)
    {
        return;
    }
    skill->Enhance(effect, isAdd, layerCount, source);
    if (skill->Item->ReleaseType == SkillReleaseTypes::JobSkill)
    {
        // Read after Enhance(), which has just worked out the new duration.
        JobSkillActionDuration = skill->ActionDuration;
    }
}

void Hero::TakeBackEnhancements(Skill::Source source)
{
    for (const SkillMap* skills : {&Skills, &ExtraSkills})
    {
        for (const auto& [id, skill] : *skills)
        {
            skill->TakeBack(source);
            if (skill->Item->ReleaseType == SkillReleaseTypes::JobSkill)
            {
                JobSkillActionDuration = skill->ActionDuration;
            }
        }
    }
}

/// For fighters whose skills their record lists: the first entry of a repeated id counts.
void Hero::UseSkill(int id, int level)
{
    if (FindKey(Skills, id) == nullptr)
    {
        const auto skill = InstantiateSkill(id, level);
        if (!skill)
        {
            return;
        }
        ConfigInitiativeSkills(*skill);
        Skills.emplace_back(id, skill);
    }
    UsingSkills.push_back(id);
}

} // namespace Client
