#pragma once

#include "client/heroes/AttributeArray.h"

namespace Client
{

struct EquipmentItem;

/// One piece that a hero wears.
struct EquipData
{
    int Id = 0;
    int Level = 0;
    int Quality = 0; // from 1
    int Star = 0;    // from 0
    int Enchant = 0;
    bool Critical = false;
    std::shared_ptr<const EquipmentItem> Item; // none: the slot is empty
};

// What buffs put on a hero for the length of a battle.

struct ShieldDataStruct
{
    float ShieldValue = 0;
    float MaxShieldValue = 0;
    int ShieldType = 0;
    int DamageType = 0; // that it absorbs
};

struct ShieldSuckCureStruct
{
    float ShieldValue = 0;
    float MaxShieldValue = 0;
};

/// Broken by taps.
struct ShieldDataForClick
{
    int ShieldValue = 0;
    int MaxShieldValue = 0;
    float ClickDamage = 0;
    float DamageGrow = 0;
};

/// Counted in hits.
struct CountShieldDataClick
{
    int ShieldValue = 0;
    int MaxShieldValue = 0;
    int buffDataKey = 0;
};

struct DamageShareData
{
    float PercentValue = 0; // of each hit, dealt to that actor instead
    int Attacker = 0;
};

/// What lasts until a fight ends. The hero throws it away as a whole.
struct HeroFightData
{
    AttributeArray BattleAttributes{}; // buffs
    ShieldDataStruct ShieldData;
    ShieldDataForClick ClickShieldData;
    DamageShareData DamageShare;
    float JobSkillRealDamage = 0;
    float DamageRebouncePercent = 0; // dealt back to the attacker
    float DamageRebounceValue = 0;
    float DamageTransferPercent = 0; // sent to the attacker instead
    float CKLValue = 0;              // the special gauge
};

/// What lasts until the next battle begins.
struct HeroBattleData : HeroFightData
{
    ShieldSuckCureStruct ShieldSuckCureData;
    CountShieldDataClick CountShieldData;
    bool isArenaHPCorrected = false;
};

} // namespace Client
