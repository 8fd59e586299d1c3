#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/config/DescriptionFormatter.h"
#include "client/config/GlobalConstants.h"
#include "client/config/GlobalSetting.h"
#include "client/hud/BattleMainUI.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/services/Audio.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Toggle.h"

/// What the player sets while he fights: speed, automatic fighting, music.
namespace Client
{

using TavAux::GlobalSetting;
using TavGamePlay::BattleModules;
using TavGamePlay::OperationModes;

namespace
{

void ShowTip(const char* key, const std::string& level)
{
    UIManager::ShowTipPanel("TextTipsPanel",
                            {Engine::ToValue(DescriptionFormatter::GetInstance().DescFormat(key, level))});
}

/// The level whose completion opens the switch of that setting; nothing once it is open.
std::optional<std::string> GetClosedBy(const char* setting)
{
    const int level = GlobalSetting::GetIntByName(setting);
    const int progress = Engine::ToInt(
        DataCenterManager::GetInstance().GetUserDataByKey("user_mission&&progress").AsNumber(0));
    if (progress >= level)
    {
        return std::nullopt;
    }
    const auto item = StaticConfigManager::GetInstance().GetMapLevelItemByItemID(level);
    return item ? item->Name : "";
}

} // namespace

void BattleMainUI::ListenToControls()
{
    using Engine::EventListener;
    EventListener::Get(*SettingButton).onClick.Set<&BattleMainUI::OpenSettings>(*this);
    EventListener::Get(*MPVEButtonsContainer->FindChild("chat_button"))
        .onClick.Set<&BattleMainUI::OpenChat>(*this);
    EventListener::Get(*BossInfoBtn).onClick.Set<&BattleMainUI::OnBossInfoBtnClicked>(*this);

    Engine::Node& box = *AutoBattleContainer->FindChild("Checkbox");
    autoBattle = box.Get<Engine::Toggle>();
    autoBattle->onChange.Clear();
    autoBattle->SetValue(false);
    autoBattle->onChange.Add<&BattleMainUI::OnAutoBattleToggleChanged>(*this);
    box.FindChild("Label")->Get<Engine::Label>()->SetText(
        DescriptionFormatter::GetInstance().DescFormat("ui_battleMainUI_autoBattle"));
}

void BattleMainUI::OpenSettings(Node&)
{
    UIManager::ShowTipPanel("BattleSettingPanel");
}

void BattleMainUI::OpenChat(Node&)
{
    UIManager::ShowUIPanel("ChatPanel");
}

void BattleMainUI::OnMusicButtonClicked()
{
    isMusicPlaying = !isMusicPlaying;
    isMusicPlaying ? Services::audio->PlayBgMusic() : Services::audio->StopBgMusic();
}

void BattleMainUI::ShowAutoBattleContainer()
{
    auto& battle = *Services::battleManager;
    if (GlobalSetting::GetIntByName("is_enable_boss_autobattle") == 0 && battle.GetLevel().AreaType == 2)
    {
        return;
    }
    autoBattleLock = timeScaleLock = timeScale3Lock = {};
    if (battle.Is(BattleModules::PVE_Arena))
    {
        timeScale = 1;
        autoBattle->SetValue(false);
    }
    else if (battle.Is(BattleModules::PVE_Normal) || battle.Is(BattleModules::PVE_Crusade_Monster) ||
             battle.Is(BattleModules::PVE_Crusade_Hero) || battle.Is(BattleModules::PVE_ENDLESS_CHALLENGE))
    {
        const auto look = [](const char* setting)
        {
            const auto level = GetClosedBy(setting);
            return Lock{level.has_value(), level.value_or("")};
        };
        timeScaleLock = look("unlock_level_timescale_2");
        timeScale3Lock = look("unlock_level_timescale_3");
        const float kept = std::round(battle.TimeScaleBattleOnDisk);
        const float stored = kept >= 1 && kept <= 3 ? kept : 1; // the file may say anything
        timeScale = timeScaleLock.isOn || (timeScale3Lock.isOn && stored >= 3) ? 1 : stored;
        // Whoever may not choose sets it back, but must not store that as his choice.
        const Lock lock = look("unlock_level_autobattle");
        const bool isAuto = battle.AutoBattleOnDisk && !lock.isOn;
        autoBattle->SetValue(isAuto);
        autoBattleLock = lock;
        Services::clientBattleManager->CurrentOperationMode =
            isAuto ? OperationModes::Automatic : OperationModes::Manually;
    }
    else
    {
        return;
    }
    AutoBattleContainer->SetActive(true);
    ShowLocks();
    ApplyTimeScale();
}

void BattleMainUI::ShowLocks()
{
    AutoBattleContainer->FindChild("Checkbox/Lock")->SetActive(autoBattleLock.isOn);
    AutoBattleContainer->FindChild("TimeScale/Lock")->SetActive(timeScaleLock.isOn);
}

void BattleMainUI::ApplyTimeScale()
{
    const auto& scales = TavAux::GlobalConstants::BattleTimeScale;
    const auto index = static_cast<size_t>(timeScale) - 1;
    Services::battleManager->SetBattleTimeScale(index < scales.size() ? scales[index] : 1);
    TimeScaleLabel->SetText(Engine::Concat("x", static_cast<int>(timeScale)));
}

void BattleMainUI::OnTimeScaleBtnClicked()
{
    if (timeScaleLock.isOn)
    {
        ShowTip("time_scale_lock", timeScaleLock.level);
        return;
    }
    timeScale += 1;
    if (timeScale >= 3 && timeScale3Lock.isOn)
    {
        ShowTip("time_scale_unlock_nextLevel", timeScale3Lock.level);
        timeScale = 1;
    }
    else if (timeScale > 3)
    {
        timeScale = 1;
    }
    ApplyTimeScale();
    if (!Services::battleManager->Is(BattleModules::PVE_Arena))
    {
        Services::battleManager->SetTimeScaleStateOnDisk(timeScale);
    }
}

void BattleMainUI::OnAutoBattleToggleChanged()
{
    const bool isAuto = autoBattle->GetValue();
    if (autoBattleLock.isOn)
    {
        if (isAuto)
        {
            ShowTip("auto_battle_lock", autoBattleLock.level);
            autoBattle->SetValue(false);
        }
        return;
    }
    if (!Services::battleManager->Is(BattleModules::PVE_Arena))
    {
        Services::battleManager->SetAutoBattleStateOnDisk(isAuto);
    }
    Services::clientBattleManager->CurrentOperationMode = isAuto ? OperationModes::Automatic : OperationModes::Manually;
}

} // namespace Client
