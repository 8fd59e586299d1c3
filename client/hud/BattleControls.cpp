/*
 * Connects the panel's controls to the settings of the fight and shows the player what those
 * settings allow. FightSettings holds the speed, the automatic fighting and their locks; the
 * methods here pass the player's choice on to it and then show what it answers. ListenToControls
 * has to run before ShowAutoBattleContainer and the toggle's handler, because it finds the
 * autoBattle toggle that both of them use.
 */
#include "client/base/Services.h"
#include "client/battle/FightSettings.h"
#include "client/config/DescriptionFormatter.h"
#include "client/hud/BattleMainUI.h"
#include "client/services/Audio.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Toggle.h"

/// What the player sets while he fights: speed, automatic fighting, music.
namespace Client
{

using TavGamePlay::FightSettings;

namespace
{

void ShowTip(const char* key, const std::string& level)
{
    UIManager::ShowTextTip(DescriptionFormatter::GetInstance().DescFormat(key, level));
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
    // Earlier handlers go first, so the reset to off below cannot reach them. The handler is added
    // after the reset for the same reason.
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
    // The flag is turned first and then decides: from false it becomes true, and the music plays.
    isMusicPlaying = !isMusicPlaying;
    isMusicPlaying ? Services::audio->PlayBgMusic() : Services::audio->StopBgMusic();
}

void BattleMainUI::ShowAutoBattleContainer()
{
    auto& settings = FightSettings::Of(GetBattle());
    if (settings.TakeUp())
    {
        AutoBattleContainer->SetActive(true);
        // For both settings isOn means that the lock is on, not that the feature is.
        AutoBattleContainer->FindChild("Checkbox/Lock")->SetActive(settings.automatic.isOn);
        AutoBattleContainer->FindChild("TimeScale/Lock")->SetActive(settings.speeds.isOn);
        autoBattle->SetValue(settings.IsAutomatic());
        ShowSpeed();
    }
}

void BattleMainUI::ShowSpeed() const
{
    TimeScaleLabel->SetText(Engine::Concat("x", FightSettings::Of(GetBattle()).GetSpeed()));
}

void BattleMainUI::OnTimeScaleBtnClicked()
{
    auto& settings = FightSettings::Of(GetBattle());
    if (!settings.ChooseNextSpeed())
    {
        // A refused change has two reasons: speeds are locked altogether, or the highest speed
        // open at this level is reached. Each tip names its own level.
        settings.speeds.isOn ? ShowTip("time_scale_lock", settings.speeds.level)
                             : ShowTip("time_scale_unlock_nextLevel", settings.highest.level);
    }
    ShowSpeed();
}

void BattleMainUI::OnAutoBattleToggleChanged()
{
    auto& settings = FightSettings::Of(GetBattle());
    const bool isAuto = autoBattle->GetValue();
    // Only switching on can be refused. The toggle goes back to off and the settings are not
    // touched. Should SetValue call this handler again, isAuto is false then, so it cannot loop.
    if (isAuto && settings.automatic.isOn)
    {
        ShowTip("auto_battle_lock", settings.automatic.level);
        autoBattle->SetValue(false);
        return;
    }
    settings.ChooseAutomatic(isAuto);
}

} // namespace Client
