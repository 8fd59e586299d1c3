#pragma once

#include "client/hud/BuffIconSlots.h"
#include "client/hud/HealthBars.h"
#include "engine/core/Math.h"

namespace TavGamePlay
{
class Actor;
}

namespace Client
{

class BattleMainUI;
class Hero;

/// The boss: his health, his gauge, his buffs, and when he casts.
class BossDisplay
{
public:
    explicit BossDisplay(BattleMainUI& panel) : panel(panel) {}

    void Configure();
    void Show();
    void Refresh();

    void ConfigureButton(); // that introduces him
    void Introduce() const;
    /// Until he casts what has that icon.
    void ShowSkillTime(const std::string& icon, float seconds);
    void ShowCast(TavGamePlay::Actor& boss);
    Engine::Vector3 GetGaugePosition() const;
    static std::string WriteHealth(float health);

    void TakeBuffPlaces();
    void ShowBuff(int key, const std::string& icon, int layers) { buffs.Show(key, icon, layers); }
    void RemoveBuff(int key) { buffs.Remove(key); }
    void RemoveBuffs() { buffs.Clear(); }

private:
    void ChooseBars();
    void TakeBoss(const TavGamePlay::Actor& boss);

    BattleMainUI& panel;
    std::shared_ptr<Hero> hero;
    HealthBars bars;
    BuffIconSlots buffs;
    std::pair<float, float> shownHealth; // and the greatest
    float greatestGauge = 1;
    bool isShown = false;
    std::vector<std::pair<std::string, Engine::Link<Engine::Node>>> skillTimers; // by icon
};

} // namespace Client
