#pragma once

#include "engine/core/Object.h"

namespace TavAux
{

/// The game's tunable numbers, from the table global_setting. Scripts have an accessor for most of them; in
/// C++ a setting is read by its key.
class GlobalSetting : public Engine::Object
{
public:
    static GlobalSetting& GetInstance();

    /// A key that the table lacks throws Client::TableError.
    static float GetValueByName(std::string_view name);
    static int GetIntByName(std::string_view name); // without its fraction

    /// Copies the numbers that the formulas of heroes and skills use. Runs after each load of the tables.
    void InitBattleMod();
    /// Those numbers, by their keys. Without one of them in the table no game starts.
    std::vector<std::pair<std::string, float*>> GetBattleMods();

    float SpellResistMod1 = 0;
    float BattlePointAdjustMod = 0;
    float ArmorClassMod1 = 0;
    std::array<float, 5> BattlePointAttrMod{};
    std::array<float, 8> SkillBattlePointPosMod{};
    std::array<float, 6> SkillBattlePointQualityMod{};
    std::array<float, 4> SkillBattlePointMod{};
};

} // namespace TavAux
