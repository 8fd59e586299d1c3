/*
 * Lists for the scripts which members of the hero and of its small data structs they can reach,
 * and under which name. Methods are passed as member pointers, computed values as properties with
 * a getter and sometimes a setter, and plain data as fields. A write to a field changes that
 * member alone: layers that depend on it stay as they are until the matching Set, Calculate or
 * Refresh method runs. Small lambdas adapt what does not fit a script call directly.
 */
#include "client/heroes/EnemyHero.h"
#include "client/records/EquipmentRecords.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillEnums.h"
#include "engine/core/Describe.h"

DESCRIBE(Client::EquipData)
{
    Field("Id", &Self::Id);
    Field("Level", &Self::Level);
    // Counts from 1, while Star counts from 0; SumEquipments throws for a number outside the
    // item's lists.
    Field("Quality", &Self::Quality);
    Field("Star", &Self::Star);
    Field("Enchant", &Self::Enchant);
    // Makes SumEquipments take the quality's CriticalAttr instead of its AttrBonus.
    Field("Critical", &Self::Critical);
    // Empty for a slot without equipment, which SumEquipments skips.
    Field("Item", &Self::Item);
}

DESCRIBE(Client::ShieldDataStruct)
{
    Field("ShieldValue", &Self::ShieldValue);
    Field("MaxShieldValue", &Self::MaxShieldValue);
    Field("ShieldType", &Self::ShieldType);
    Field("DamageType", &Self::DamageType);
}

DESCRIBE(Client::ShieldSuckCureStruct)
{
    Field("ShieldValue", &Self::ShieldValue);
    Field("MaxShieldValue", &Self::MaxShieldValue);
}

DESCRIBE(Client::ShieldDataForClick)
{
    Field("ShieldValue", &Self::ShieldValue);
    Field("MaxShieldValue", &Self::MaxShieldValue);
    Field("ClickDamage", &Self::ClickDamage);
    Field("DamageGrow", &Self::DamageGrow);
}

DESCRIBE(Client::CountShieldDataClick)
{
    Field("ShieldValue", &Self::ShieldValue);
    Field("MaxShieldValue", &Self::MaxShieldValue);
    Field("buffDataKey", &Self::buffDataKey);
}

DESCRIBE(Client::DamageShareData)
{
    Field("PercentValue", &Self::PercentValue);
    Field("Attacker", &Self::Attacker);
}

// Only InstanceDataObject is named as a base here. Inherited members such as BattleAttributes and
// ShieldData are therefore listed below as if they were Hero's own.
DESCRIBE(Client::Hero, Client::InstanceDataObject)
{
    Static("new", &Self::Make<Self>);

    Method("SetHeroData", &Self::SetHeroData);
    Method("SetItem", &Self::SetItem);
    // A pointer to a virtual method still calls the override of the object at hand, so a derived
    // hero keeps its own behaviour when a script calls this.
    Method("SetLevel", &Self::SetLevel);
    // Hero has no such method, so a lambda stands in for it; the plus turns it into a plain
    // function pointer.
    Method(
        "SetXP", +[](Self& self, int xp) { self.XP = xp; });
    Property("IsMyHero", &Self::IsMyHero);
    Method("InitHeroInfo", &Self::InitHeroInfo);
    Method("ClearBattleData", &Self::ClearBattleData);
    Method("SetHeroHP", &Self::SetHeroHP);
    Method("ResetHeroHp", &Self::ResetHeroHp);
    Method("InitialHPPercent", &Self::InitialHPPercent);
    // Goes through the accessors instead of the private hp, because GetHP also adjusts the value
    // when the greatest HP has changed.
    Property("HP", &Self::GetHP, &Self::SetHP);
    Method("AnalysisTemporaryData", &Self::AnalysisTemporaryData);

    Method("SetHeroQuality", &Self::SetHeroQuality);
    // The C++ method takes a reference but scripts hold a shared pointer, so the pointer passes
    // through Given before it is dereferenced.
    Method(
        "CalculateQualityAttributes", +[](Self& self, std::shared_ptr<const Client::HeroUpgradeItem> step)
                                      { self.CalculateQualityAttributes(*Client::Given(step)); });
    Method("SetEquips", &Self::SetEquips);
    Method("RefreshEquipmentsAttributes", &Self::RefreshEquipmentsAttributes);
    Method("SetEquipmentsAttributes", &Self::SetEquipmentsAttributes);
    Method("SetTalents", &Self::SetTalents);
    Method("UpgradeTalent", &Self::UpgradeTalent);
    Method("SetFriendship", &Self::SetFriendship);
    Method("ActivateFriendship", &Self::ActivateFriendship);
    Method("SetDivineSoul", &Self::SetDivineSoul);
    Method("CalculateDivineSoulEffect", &Self::CalculateDivineSoulEffect);
    Method("SetHolyPlate", &Self::SetHolyPlate);
    Method("CalculateHolyStoneAttributes", &Self::CalculateHolyStoneAttributes);
    Method("DoFuncEffectJob", &Self::DoFuncEffectJob);
    Method("SetAttributes", &Self::SetAttributes);
    Method("SetBattleAttributes", &Self::SetBattleAttributes);
    Method("ConfigRecommandAttributes", &Self::ConfigRecommandAttributes);
    Method("DoRecommandEffectJob", &Self::DoRecommandEffectJob);
    Method("GetPanelExtraAttributesByType", &Self::GetPanelExtraAttributesByType);
    Method("GetPanelTeamAttribute", &Self::GetPanelTeamAttribute);
    Method("GetTeamAttributesMod", &Self::GetTeamAttributesMod);

// Each row of HeroValues.inc becomes two properties without a setter: a NAME of MaxHP gives
// "PanelMaxHP" and "MaxHP". Hero.h makes the getters from the same list, so a new row there needs
// no edit here. The macro must keep all four parameters, though it uses only NAME.
#define HERO_VALUE(ATTRIBUTE, NAME, BASE, BONUS_FIRST)                                                       \
    Property("Panel" #NAME, &Self::GetPanel##NAME);                                                          \
    Property(#NAME, &Self::Get##NAME);
#include "client/heroes/HeroValues.inc"
#undef HERO_VALUE
// For panel values read by their enumerator instead of a named getter. The enumerator's name is
// also the name scripts see, so renaming one renames the property.
#define PERCENT(NAME)                                                                                        \
    Property(                                                                                                \
        #NAME, +[](Self& self) { return self.GetPanelValue(Client::HeroAttributes::NAME); })
    PERCENT(AttackDamagePercent);
    PERCENT(AbilityPowerPercent);
    PERCENT(ArmorClassPercent);
    PERCENT(SpellResistPercent);
    PERCENT(MaxHPPercent);
#undef PERCENT
    Property("AttackRange", &Self::GetAttackRange);
    Property("AttackInterval", &Self::GetAttackInterval);
    Method("RefreshBattleStartAttributes", &Self::RefreshBattleStartAttributes);
    Method("RefreshHeroAttributes", &Self::RefreshHeroAttributes);
    Method("RefreshFutureAttributes", &Self::RefreshFutureAttributes);
    Method("RefreshHeroBaseAttr", &Self::RefreshHeroBaseAttr);
    Method("HandleMapLevelAttrModEffect", &Self::HandleMapLevelAttrModEffect);
    Method("ConfirmTeamAttributes", &Self::ConfirmTeamAttributes);
    Method("ConfigMapLevelDebuffAttributes", &Self::ConfigMapLevelDebuffAttributes);

    // Only the player's own hero reads back what was written here; for others the getter computes
    // the number from Attributes.
    Property("BattlePoint", &Self::GetBattlePoint, &Self::SetBattlePoint);
    // Reads FutureAttributes as they stand, so one of the CalculateNext methods or
    // RefreshFutureAttributes has to run first.
    Property("FutureBattlePoint", &Self::GetFutureBattlePoint);
    // Reading this property or BattlePointForAlliance refills FutureAttributes, so a preview made
    // before is gone afterwards.
    Property("BaseBattlePoint", &Self::GetBaseBattlePoint);
    Property("BattlePointForAlliance", &Self::GetBattlePointForAlliance);
    Method("GetHolyStoneBattlePoint", &Self::GetHolyStoneBattlePoint);
    Method("CalculateNextLevelAttributes", &Self::CalculateNextLevelAttributes);
    Method("CalculateNextStarAttributes", &Self::CalculateNextStarAttributes);
    Method("CalculateNextQualityAttributes", &Self::CalculateNextQualityAttributes);

    Method("InstantiateSkill", &Self::InstantiateSkill);
    Method("ConfigHeroSkills", &Self::ConfigHeroSkills);
    Method("ConfigInitiativeSkills", &Self::ConfigInitiativeSkills);
    Method("ConfigUnlockSkills", &Self::ConfigUnlockSkills);
    Method("ConfigUsingSkills", &Self::ConfigUsingSkills);
    Method("ConfigUsingSkillsForPveRace", &Self::ConfigUsingSkillsForPveRace);
    Method("GetSkillByID", &Self::GetSkillByID);
    Method("GetSkillByItemId", &Self::GetSkillByItemId);
    Method("GetUsingSkillByItemId", &Self::GetUsingSkillByItemId);
    Method("IntensiveSkill", &Self::IntensiveSkill);
    Static("CheckSkillUnlock", &Self::CheckSkillUnlock);

    Field("Level", &Self::Level);
    Field("XP", &Self::XP);
    using Client::Given;
    // Methods such as GetTeamAttributesMod dereference Item without a test, so what a script
    // assigns passes through Given first.
    Property(
        "Item", +[](Self& self) { return self.Item; },
        +[](Self& self, std::shared_ptr<const Client::HeroItem> item) { self.Item = Given(item); });
    Property(
        "CharacterItem", +[](Self& self) { return self.CharacterItem; },
        +[](Self& self, std::shared_ptr<const Client::HeroCharacterItem> item)
        { self.CharacterItem = Given(item); });
    // Assigning this changes neither Quality nor QualityAttributes; SetHeroQuality sets all three
    // together.
    Field("QualityItem", &Self::QualityItem);
    Field("Quality", &Self::Quality);
    // Assigning replaces only the record of levels. SetTalents also rebuilds the attribute layer,
    // the new skills and the talents' battle points from it; Friendships and HolyPlate have
    // SetFriendship and SetHolyPlate for the same reason.
    Field("Talents", &Self::Talents);
    Field("Friendships", &Self::Friendships);
    Field("HolyPlate", &Self::HolyPlate);
    Field("SuitId", &Self::SuitId);
    // After a direct write, SetEquipmentsAttributes has to run before the layer matches the six
    // slots again.
    Field("Equips", &Self::Equips);
    Field("Skills", &Self::Skills);
    Field("ExtraSkills", &Self::ExtraSkills);
    Field("UsingSkills", &Self::UsingSkills);
    Field("CurrentSmallSkillId", &Self::CurrentSmallSkillId);
    Field("CurrentBigSkillId", &Self::CurrentBigSkillId);
    Field("JobSkillActionDuration", &Self::JobSkillActionDuration);
    Field("QualityAttributes", &Self::QualityAttributes);
    Field("EquipmentsAttributes", &Self::EquipmentsAttributes);
    Field("TalentAttributes", &Self::TalentAttributes);
    Field("FriendshipAttributes", &Self::FriendshipAttributes);
    Field("SuitAttributes", &Self::SuitAttributes);
    Field("HolyStoneAttributes", &Self::HolyStoneAttributes);
    Field("BattleAttributes", &Self::BattleAttributes);
    Field("BattleStartAttributes", &Self::BattleStartAttributes);
    Field("Attributes", &Self::Attributes);
    Field("FutureAttributes", &Self::FutureAttributes);
    Field("Side", &Self::Side);
    Field("ActorId", &Self::ActorId);
    Field("CrusadeIndex", &Self::CrusadeIndex);
    Field("VerifyActorType", &Self::VerifyActorType);
    Field("JobSkillRealDamage", &Self::JobSkillRealDamage);
    Field("DamageRebouncePercent", &Self::DamageRebouncePercent);
    Field("DamageRebounceValue", &Self::DamageRebounceValue);
    Field("DamageTransferPercent", &Self::DamageTransferPercent);
    Field("CKLValue", &Self::CKLValue);
    Field("SummonTrapEffectIds", &Self::SummonTrapEffectIds);
    Field("ShieldData", &Self::ShieldData);
    Field("ShieldSuckCureData", &Self::ShieldSuckCureData);
    Field("ClickShieldData", &Self::ClickShieldData);
    Field("CountShieldData", &Self::CountShieldData);
    Field("DamageShare", &Self::DamageShare);
    Method(
        "DoRefreshAttributesJob", // gives the layer back as it is now
        +[](Self& self, Client::AttributeArray layer)
        {
            // The layer came in by value, so what the refresh writes would be lost with this call;
            // the script has to take the returned array.
            self.DoRefreshAttributesJob(layer);
            return layer;
        });
}
