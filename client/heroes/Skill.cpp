#include "client/heroes/Skill.h"
#include "client/base/Numbers.h"
#include "client/config/GlobalSetting.h"
#include "client/heroes/Hero.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Rounding.h"

namespace Client
{

namespace
{

enum Kind
{
    EffectIds = 1,
    CoolDown,
    FirstCoolDown,
    EffectCount,
    EffectInterval,
    TargetCount,
    ReplacedEffectId,
    ActionTime,
    SingTime,
    GuideTime
};

int IntAt(const std::vector<double>& row, size_t index)
{
    return Engine::ToInt(ValueAt(row, index));
}

void RemoveFirst(std::vector<int>& ids, int id)
{
    if (const auto found = std::ranges::find(ids, id); found != ids.end())
    {
        ids.erase(found);
    }
}

} // namespace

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
        Apply(enhancement);
    }
    SkillCD = std::max(SkillCD, 0.0f);
    SkillInitCD = std::max(SkillInitCD, 0.0f);
    EffectInterval = std::max(EffectInterval, 0.0f);
}

Skill::Rows* Skill::FindRows(int selector)
{
    return selector == 1   ? &StartEffect
           : selector == 2 ? &CommonEffect
           : selector == 3 ? &WarheadDisEffect
                           : nullptr;
}

void Skill::Apply(const Enhancement& enhancement)
{
    const auto& row = enhancement.row;
    const bool isAdd = enhancement.layers >= 0;
    const float change = static_cast<float>(enhancement.layers) * static_cast<float>(ValueAt(row, 3));
    const int wholeChange = Engine::Saturate<int>(int64_t(enhancement.layers) * IntAt(row, 3));
    Rows* rows = FindRows(IntAt(row, 3));
    switch (IntAt(row, 2))
    {
    case EffectIds:
    {
        if (rows == nullptr)
        {
            return;
        }
        const int id = IntAt(row, 4);
        // Hits may explode several times: there the row says which one it means, counted from 1.
        const size_t place = rows == &CommonEffect ? static_cast<size_t>(std::max(IntAt(row, 5), 1)) - 1 : 0;
        if (place < rows->size())
        {
            auto& ids = (*rows)[place];
            if (isAdd)
            {
                ids.insert(ids.begin(), id);
            }
            else
            {
                RemoveFirst(ids, id);
            }
        }
        else if (isAdd)
        {
            rows->push_back({id});
        }
        return;
    }
    case CoolDown:
        SkillCD += change;
        return;
    case FirstCoolDown:
        SkillInitCD += change;
        return;
    case Kind::EffectCount:
        EffectCount += wholeChange;
        return;
    case Kind::EffectInterval:
        EffectInterval += change;
        return;
    case Kind::TargetCount:
        TargetCount += wholeChange;
        return;
    case ReplacedEffectId:
        if (rows != nullptr)
        {
            const int before = IntAt(row, isAdd ? 4 : 5);
            const int after = IntAt(row, isAdd ? 5 : 4);
            for (auto& ids : *rows)
            {
                std::ranges::replace(ids, before, after);
            }
        }
        return;
    case SingTime:
        SingDuration += change;
        ActionDuration += change;
        return;
    case GuideTime:
        GuideDuration += change;
        ActionDuration += change;
        return;
    case ActionTime:
        ActionDuration += change;
        return;
    default:
        return;
    }
}

bool Skill::IsUnlock() const
{
    return Owner && Owner->Item->StarLevel >= Item->UnlockCon;
}

bool Skill::IsUnlockByNextStarLeve() const
{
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
    return settings.SkillBattlePointQualityMod.at(quality - 1) *
           (settings.SkillBattlePointPosMod.at(position - 1) *
            (mod[0] * (level * level * level) + mod[1] * (level * level) + mod[2] * level + mod[3]));
}

} // namespace Client
