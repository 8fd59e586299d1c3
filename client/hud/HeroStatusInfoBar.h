#pragma once

#include "client/hud/BuffIconSlots.h"
#include "client/hud/HealthBars.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Label;
class ProgressBar;
class Sprite;
class Widget;
} // namespace Engine

namespace TavNotification
{
class TavEventArgs;
}

namespace TavGamePlay
{

class Actor;

/// The small bar over a fighter: health with its shields, or the time that a summoned one has left; its
/// buffs; and the mark of those whom the player may choose for a skill. A boss has his health on the panel of
/// the battle instead.
class HeroStatusInfoBar : public Engine::Component
{
public:
    enum class StatusBarType
    {
        None,
        HP,
        Time
    };

    Engine::Link<Engine::Widget> Widget;
    Engine::Link<Engine::ProgressBar> PlayerHPBar;
    Engine::Link<Engine::ProgressBar> PlayerSheildBar;
    Engine::Link<Engine::ProgressBar> PlayerSuckCureSheildBar;
    Engine::Link<Engine::ProgressBar> EnemyHPBar;
    Engine::Link<Engine::ProgressBar> EnemySheildBar;
    Engine::Link<Engine::ProgressBar> EnemySuckCureSheildBar;
    Engine::Link<Engine::ProgressBar> SpellSheildBar; // for scripts: the game itself never shows it
    Engine::Link<Engine::Sprite> CanSelectFlag;
    Engine::Link<Engine::Node> BuffIconGrid;
    Engine::Link<Engine::Widget> DifficultEnemyFlag;
    Engine::Link<Engine::Label> TeamNumber;

    void InitStatusBarInfo(Actor& newActor, StatusBarType newType, float seconds);
    void SetHPProgressValue() { SetSheildProgressValue(); }
    void SetSheildProgressValue();
    void HPDisplay(bool isShown);
    /// Of one whose time is counted: the enemies' bar shows it, whatever his side.
    void ConfigTimeProgress();
    void SetTimeProgressValue();
    void SetSelectFlagState(bool isOn);

    void ShowBuffIcon(int buffId, const std::string& path) { buffs.Show(buffId, path); }
    void RemoveBuffIcon(int buffId) { buffs.Remove(buffId); }
    /// Forgets them all, whoever has moved the grid's places.
    void InitBuffIcon();
    void RemoveUsedIconTexture() { buffs.Clear(); }

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnShowBattleUI(Engine::Object*, TavNotification::TavEventArgs*) { HPDisplay(true); }
    void OnHideBattleUI(Engine::Object*, TavNotification::TavEventArgs*) { HPDisplay(false); }
    void OnSelectFlagClicked(Engine::Node& node);
    void ShowTeamNumber() const;
    bool IsBoss() const;

    Engine::Ref<Actor> actor;
    StatusBarType type{};
    Client::HealthBars bars;
    Client::BuffIconSlots buffs;
    float survivalTime = 0;
    float usedTime = 0;
    bool isInterfaceShown = true;
    bool isMarked = false;
};

} // namespace TavGamePlay
