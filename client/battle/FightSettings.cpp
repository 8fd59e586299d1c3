/*
 * Works out at which speed a fight runs and who chooses the skills, from the player's kept
 * choices, his progress and the kind of battle. ReadKept has to come before TakeUp, or the
 * defaults count as his choice. TakeUp settles the mode first, then the locks, and hands the speed
 * to the BattleClock. Later choices take effect at once and are written to the disk, except in the
 * arena.
 */
#include "client/battle/FightSettings.h"
#include "client/base/DiskManager.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/ClientBattleManager.h"
#include "client/config/GlobalConstants.h"
#include "client/config/GlobalSetting.h"
#include "client/heroes/BattleTerms.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/script/CoreBindLua.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"

namespace TavGamePlay
{

using Client::DiskManager;
using Client::Services;
using TavAux::GlobalSetting;

namespace
{

// The setting's number names a map level, and reaching it is enough: with level 30, progress 30
// gives an open lock and 29 a closed one with that level's name. The name stays empty when the
// level has no record.
FightSettings::Lock FindLock(const char* setting)
{
    const int level = GlobalSetting::GetIntByName(setting);
    const int progress = Client::DataCenterManager::GetInstance().GetNumberByKey("user_mission&&progress");
    if (progress >= level)
    {
        return {};
    }
    const auto item = Client::StaticConfigManager::GetInstance().GetMapLevelItemByItemID(level);
    return {true, item ? item->Name : ""};
}

} // namespace

void FightSettings::ReadKept()
{
    const Engine::Json isAuto = DiskManager::ReadSetting("autoBattle");
    isAutomaticKept = isAuto.IsBool() && isAuto.AsBool();
    const double level = DiskManager::ReadSetting("battleTimeScale").AsNumber(1);
    // Anything outside 1 to 3 falls back to the first speed.
    keptSpeed = level >= 1 && level <= 3 ? static_cast<float>(level) : 1;
}

void FightSettings::KeepAutomatic(bool isAutomatic)
{
    // The exchange stores the new value and yields the old one, so the disk is written only on a
    // change.
    if (std::exchange(isAutomaticKept, isAutomatic) != isAutomatic)
    {
        DiskManager::WriteSetting("autoBattle", isAutomatic);
    }
}

void FightSettings::KeepSpeed(float value)
{
    keptSpeed = value;
    DiskManager::WriteSetting("battleTimeScale", Engine::ToText(value));
}

void FightSettings::Restart()
{
    automatic = speeds = highest = {};
    speed = 1;
}

bool FightSettings::HasChoice() const
{
    const auto& terms = Client::BattleTerms::Of(battle);
    const bool isBossLevel = terms.GetLevel().AreaType == 2;
    return terms.IsClientBattle() && terms.HasFightSettings() &&
           !Services::clientBattleManager->IsInTeachGuide &&
           !Client::CoreBindLua::GetInstance().IsInFirstBattleGuide() &&
           !(isBossLevel && GlobalSetting::GetIntByName("is_enable_boss_autobattle") == 0);
}

/// In the arena every fight begins at the first speed, by hand.
bool FightSettings::IsKept() const
{
    return !Client::BattleTerms::Of(battle).Is(BattleModules::PVE_Arena);
}

bool FightSettings::TakeUpMode()
{
    // Cleared before the first return, so that no lock of an earlier fight lingers. When there is
    // no choice, the mode stays as it was.
    automatic = {};
    if (!HasChoice())
    {
        return false;
    }
    if (IsKept())
    {
        automatic = FindLock("unlock_level_autobattle");
    }
    mode =
        IsKept() && isAutomaticKept && !automatic.isOn ? OperationModes::Automatic : OperationModes::Manually;
    return true;
}

bool FightSettings::TakeUp()
{
    speeds = highest = {};
    if (!TakeUpMode())
    {
        return false;
    }
    int stored = 1;
    if (IsKept())
    {
        speeds = FindLock("unlock_level_timescale_2");
        highest = FindLock("unlock_level_timescale_3");
        const float kept = std::round(keptSpeed);
        stored = kept >= 1 && kept <= 3 ? static_cast<int>(kept) : 1; // the file may say anything
    }
    // With only the third speed locked, a stored 3 falls to 1 and not to 2, while a stored 2 is
    // kept.
    ApplySpeed(speeds.isOn || (highest.isOn && stored >= 3) ? 1 : stored);
    return true;
}

void FightSettings::ApplySpeed(int value)
{
    speed = value;
    const auto& scales = TavAux::GlobalConstants::BattleTimeScale;
    // Speed 1 reads entry 0. A speed without an entry runs at scale 1.
    const auto index = static_cast<size_t>(speed) - 1;
    BattleClock::Of(battle).SetTimeScale(index < scales.size() ? scales[index] : 1);
}

bool FightSettings::ChooseNextSpeed()
{
    if (speeds.isOn)
    {
        return false;
    }
    // With the third speed locked, 2 goes back to 1 and the result is false; with all open, 3 also
    // goes back to 1, but the result is true.
    const bool isLocked = highest.isOn && speed >= 2;
    ApplySpeed(isLocked || speed >= 3 ? 1 : speed + 1);
    if (IsKept())
    {
        KeepSpeed(static_cast<float>(speed));
    }
    return !isLocked;
}

void FightSettings::ChooseAutomatic(bool isAutomatic)
{
    if (automatic.isOn)
    {
        return;
    }
    if (IsKept())
    {
        KeepAutomatic(isAutomatic);
    }
    mode = isAutomatic ? OperationModes::Automatic : OperationModes::Manually;
}

bool FightSettings::IsAutomatic() const
{
    return mode == OperationModes::Automatic;
}

} // namespace TavGamePlay
