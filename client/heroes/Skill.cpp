/*
 * Keeps a skill's working values, which are its record's values with a list of enhancements
 * applied. Enhance and TakeBack edit only the list, and Recompute then derives the values again
 * from the record. Unlocking and battle points also need the Owner, which is set after loading.
 */
#include "client/heroes/Skill.h"
#include "client/config/GlobalSetting.h"
#include "client/heroes/Hero.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"

namespace Client
{

void Skill::LoadData()
{
    Item = StaticConfigManager::GetInstance().GetSkillItemByItemID(InstanceID);
    ReadItem();
}

void Skill::ReadItem()
{
    ItemID = InstanceID;
    ItemIDToString = Engine::ToText(InstanceID);
    IsReady = false;
    ReleaseCount = 1;
    InterruptCount = Item->InterruptCount;
    CurrentCD = Item->InitTime;
    Recompute();
}

void Skill::ChangeSkillItem(const std::shared_ptr<const SkillItem>& newItem, bool)
{
    // The object stays the same while its record and id change, so those who hold it see the new
    // skill.
    Item = Given(newItem);
    InstanceID = Item->ItemID;
    enhancements.clear(); // they were the old skill's
    ReadItem();
}

void Skill::CalculateGuideTime()
{
    GuideDuration = Item->GuideDuration;
}

void Skill::CalculateSingTime()
{
    SingDuration = Item->SingDuration;
}

void Skill::CalculateActionDuartion()
{
    ActionDuration = Item->ActionDuration;
}

void Skill::Enhance(const std::vector<double>& row, bool isAdd, int layerCount, Source source)
{
    const int layers = isAdd ? layerCount : -layerCount;
    // Taking back is the same row with negated layers. Adding 2 layers and removing 2 cancels out
    // and drops the entry. Adding 3 and removing 1 finds no exact opposite, so both stay and are
    // applied as 3 and -1. Source must match too, so a battle effect can't cancel one from
    // elsewhere.
    const auto opposite = std::ranges::find_if(
        enhancements, [&](const Enhancement& other)
        { return other.layers == -layers && other.source == source && other.row == row; });
    if (opposite != enhancements.end())
    {
        enhancements.erase(opposite);
    }
    else
    {
        enhancements.push_back({row, layers, source});
    }
    Recompute();
}

void Skill::TakeBack(Source source)
{
    if (std::erase_if(enhancements, [source](const Enhancement& other) { return other.source == source; }) >
        0)
    {
        Recompute();
    }
}

void Skill::Recompute()
{
    // Starting from the record each time means that an enhancement taken back leaves no rounding
    // remainder.
    SkillCD = Item->CDTime;
    SkillInitCD = Item->InitTime;
    SingDuration = Item->SingDuration;
    GuideDuration = Item->GuideDuration;
    ActionDuration = Item->ActionDuration;
    EffectCount = Item->EffectCount;
    EffectInterval = Item->EffectInterval;
    TargetCount = Item->TargetCount;
    StartEffect = Item->StartEffect;
    CommonEffect = Item->CommonEffect;
    WarheadDisEffect = Item->WarheadDisEffect;
    for (const Enhancement& enhancement : enhancements)
    {
        Change(enhancement.row, enhancement.layers);
    }
    // Applied once to the final sum, so that passing a limit halfway through the list cuts nothing
    // off.
    Limit();
}

bool Skill::IsUnlock() const
{
    // A skill without an owner counts as locked.
    return Owner && Owner->Item->StarLevel >= Item->UnlockCon;
}

bool Skill::IsUnlockByNextStarLeve() const
{
    // Widened before adding, so that the largest star level can't overflow.
    return Owner && int64_t(Owner->Item->StarLevel) + 1 >= Item->UnlockCon;
}

float Skill::GetBattlePoint() const
{
    const auto position = static_cast<size_t>(Item->PosType);
    if (position == 0 || !Owner)
    {
        return 0; // the normal attack
    }
    const auto& settings = TavAux::GlobalSetting::GetInstance();
    const auto level = static_cast<float>(Level);
    const auto& mod = settings.SkillBattlePointMod;
    const auto quality = static_cast<size_t>(Owner->CharacterItem->Quality);
    // Position and quality count from 1, the lists from 0; a quality of 0 makes at() throw. The
    // last factor is a cubic in the level: with mod 0, 1, 2, 3 and level 4 it is 0 + 16 + 8 + 3 =
    // 27.
    return settings.SkillBattlePointQualityMod.at(quality - 1) *
           (settings.SkillBattlePointPosMod.at(position - 1) *
            (mod[0] * (level * level * level) + mod[1] * (level * level) + mod[2] * level + mod[3]));
}

} // namespace Client
