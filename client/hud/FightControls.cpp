/*
 * Connects the toggle for automatic battle and the speed label to the settings of the current
 * fight. Configure must run before Show and TakeAutomatic, which use the toggle that it finds. The
 * settings decide what is allowed, and the widgets are set to match them afterwards.
 */
#include "client/hud/FightControls.h"
#include "client/battle/FightSettings.h"
#include "client/config/DescriptionFormatter.h"
#include "client/hud/BattleMainUI.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Toggle.h"

namespace Client
{

using TavGamePlay::FightSettings;

namespace
{

void ShowLock(const char* key, const std::string& level)
{
    UIManager::ShowTextTip(DescriptionFormatter::GetInstance().DescFormat(key, level));
}

} // namespace

void FightControls::Configure()
{
    const Engine::Node& box = *panel.AutoBattleContainer->FindChild("Checkbox");
    automatic = box.Get<Engine::Toggle>();
    // The listeners are removed before the value is set, so that the reset isn't taken for a
    // player's choice. It also keeps the panel from being added twice when this runs again.
    automatic->onChange.Clear();
    automatic->SetValue(false);
    automatic->onChange.Add<&BattleMainUI::OnAutoBattleToggleChanged>(panel);
    box.FindChild("Label")->Get<Engine::Label>()->SetText(
        DescriptionFormatter::GetInstance().DescFormat("ui_battleMainUI_autoBattle"));
}

void FightControls::Show()
{
    auto& settings = FightSettings::Of(panel.GetBattle());
    // If the settings aren't taken up, the container and its locks stay as they are.
    if (settings.TakeUp())
    {
        panel.AutoBattleContainer->SetActive(true);
        // Here isOn means that the lock is closed, not that the feature runs.
        panel.AutoBattleContainer->FindChild("Checkbox/Lock")->SetActive(settings.automatic.isOn);
        panel.AutoBattleContainer->FindChild("TimeScale/Lock")->SetActive(settings.speeds.isOn);
        automatic->SetValue(settings.IsAutomatic());
        ShowSpeed();
    }
}

void FightControls::ShowSpeed() const
{
    panel.TimeScaleLabel->SetText(Engine::Concat("x", FightSettings::Of(panel.GetBattle()).GetSpeed()));
}

void FightControls::ChooseNextSpeed()
{
    auto& settings = FightSettings::Of(panel.GetBattle());
    if (!settings.ChooseNextSpeed())
    {
        // A refusal has two causes: the speeds are locked altogether, or the next one is. Each tip
        // names the level that belongs to its own lock.
        if (settings.speeds.isOn)
        {
            ShowLock("time_scale_lock", settings.speeds.level);
        }
        else
        {
            ShowLock("time_scale_unlock_nextLevel", settings.highest.level);
        }
    }
    // The label is written after a refusal too, and then shows the speed that still holds.
    ShowSpeed();
}

void FightControls::TakeAutomatic()
{
    auto& settings = FightSettings::Of(panel.GetBattle());
    const bool isWanted = automatic->GetValue();
    if (isWanted && settings.automatic.isOn)
    {
        ShowLock("auto_battle_lock", settings.automatic.level);
        // The toggle has already flipped by itself, so it is put back, and the settings never hear
        // of the refused wish.
        automatic->SetValue(false);
        return;
    }
    settings.ChooseAutomatic(isWanted);
}

} // namespace Client
