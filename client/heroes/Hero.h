#pragma once

#include "client/heroes/HeroParts.h"
#include "client/heroes/Skill.h"
#include "engine/core/Json.h"

namespace Client
{

struct HeroCharacterItem;
struct HeroItem;
struct HeroUpgradeItem;
enum class SkillReleaseTypes;

/// The data of one hero: every fighter of a battle, and every hero that a menu shows.
///
/// Attributes lie in layers, one for each way of growing, so that one can be computed anew without the
/// others. Panel values are what the layers make of the hero's record; battle values start from a snapshot of
/// them and add what buffs and the hero's side give. Both are computed on every read.
class Hero : public InstanceDataObject, public HeroBattleData
{
public:
    using SkillMap = std::vector<std::pair<int, std::shared_ptr<Skill>>>; // by skill id, in order
    using Replacements = std::vector<std::pair<int, int>>;                // skill id to the one in its place

    Hero(Key, int id);
    ~Hero() override;

    // Loading.
    /// From a hero of the server's: one of the player's own, or an opponent's.
    void SetHeroData(const Engine::Json& data, bool isMyHero);
    void SetItem(int heroId);
    /// Tells the scripts when it is one of the player's own; a write to Level does not.
    virtual void SetLevel(int level);
    bool IsMyHero() const { return isMyHero; }

    // Battle.
    virtual void InitHeroInfo(BattleSide side);
    /// Once more in the same battle: others know his skills by now, and so he keeps them.
    void Restart(BattleSide side);
    /// When a fight ends.
    void ClearBattleData();
    void SetHeroHP();
    void ResetHeroHp() { SetHeroHP(); }
    /// Of a fighter that does not start in full health.
    virtual float InitialHPPercent() const { return 1; }
    /// Keeps its share of the greatest HP when that changes.
    float GetHP();
    /// Of the greatest, 0 to 1.
    float GetHPShare();
    void SetHP(float value);
    void AnalysisTemporaryData(SkillReleaseTypes releaseType, float damage);

    // Layers.
    void SetHeroQuality(int id);
    void CalculateQualityAttributes(const HeroUpgradeItem& step);
    void SetEquips(const Engine::Json& equips);
    void RefreshEquipmentsAttributes();
    void SetEquipmentsAttributes();
    void SetTalents(const Engine::Json& data);
    void UpgradeTalent(const std::string& id, int level);
    void SetFriendship(const Engine::Json& data);
    void ActivateFriendship(int id);
    void SetDivineSoul(int soulId);
    void CalculateDivineSoulEffect();
    void SetHolyPlate(const Engine::Json& data);
    void CalculateHolyStoneAttributes();
    /// One effect row of a talent (1), a friendship (2) or holy stones (3).
    void DoFuncEffectJob(int funcType, const std::vector<double>& effect, int level, bool isUpgrade);
    void SetAttributes(const Engine::Json& attrs);
    void SetBattleAttributes(int index, float attrValue);
    virtual void ConfigRecommandAttributes();
    void DoRecommandEffectJob(const std::vector<std::vector<float>>& effect);
    float GetPanelExtraAttributesByType(int attrType) const;
    float GetPanelTeamAttribute(int index) const;
    float GetTeamAttributesMod(int index) const;

    // Values.
#define HERO_VALUE(ATTRIBUTE, NAME, BASE, BONUS_FIRST)                                                       \
    float GetPanel##NAME() const                                                                             \
    {                                                                                                        \
        return GetPanelValue(HeroAttributes::ATTRIBUTE);                                                     \
    }                                                                                                        \
    float Get##NAME() const                                                                                  \
    {                                                                                                        \
        return GetBattleValue(HeroAttributes::ATTRIBUTE);                                                    \
    }
#include "client/heroes/HeroValues.inc"
#undef HERO_VALUE
    float GetPanelValue(HeroAttributes attribute) const;
    virtual float GetBattleValue(HeroAttributes attribute) const;
    float GetAttackRange() const;
    float GetAttackInterval() const;
    virtual void RefreshBattleStartAttributes()
    {
        DoRefreshAttributesJob(BattleStartAttributes);
    }
    virtual void RefreshHeroAttributes()
    {
        DoRefreshAttributesJob(Attributes);
    }
    void RefreshFutureAttributes()
    {
        isCalculateNextStar = false;
        DoRefreshAttributesJob(FutureAttributes);
    }
    void DoRefreshAttributesJob(AttributeArray& attrs);
    void RefreshHeroBaseAttr();
    float HandleMapLevelAttrModEffect(float totalValue, int index) const;
    void ConfirmTeamAttributes();
    void ConfigMapLevelDebuffAttributes();

    // Battle point.
    int GetBattlePoint() const;
    void SetBattlePoint(int value)
    {
        battlePoint = value;
    }
    int GetFutureBattlePoint() const;
    int GetBaseBattlePoint();
    int GetBattlePointForAlliance();
    int GetHolyStoneBattlePoint();
    // Fill FutureAttributes for what is not yet so.
    void CalculateNextLevelAttributes(int currentLevel);
    void CalculateNextStarAttributes(int starItemId);
    void CalculateNextQualityAttributes(int qualityId);

    // Skills.
    std::shared_ptr<Skill> InstantiateSkill(int id, int level);
    void ConfigHeroSkills(const Engine::Json& skillData);
    void ConfigInitiativeSkills(const Skill& skill);
    void ConfigUnlockSkills();
    virtual void ConfigUsingSkills();
    void ConfigUsingSkillsForPveRace()
    {
        ConfigUsingSkills();
    }
    std::shared_ptr<Skill> GetSkillByID(int id);
    std::shared_ptr<Skill> GetSkillByItemId(int itemId) const;
    std::shared_ptr<Skill> GetUsingSkillByItemId(int itemId) const;
    /// What comes back when the one that stood in for it goes.
    virtual std::shared_ptr<Skill> GetReplacedSkill(int itemId, int substitute)
    {
        static_cast<void>(substitute);
        return GetUsingSkillByItemId(itemId);
    }
    void IntensiveSkill(const std::vector<double>& effect, bool isAdd, int layerCount);
    static bool CheckSkillUnlock(int heroQuality, int skillQuality)
    {
        return heroQuality >= skillQuality;
    }

    int Level = 1;
    int XP = 0;
    std::shared_ptr<const HeroItem> Item;
    std::shared_ptr<const HeroCharacterItem> CharacterItem;
    std::shared_ptr<const HeroUpgradeItem> QualityItem;
    int Quality = 0;
    Engine::Json Talents;     // talent id to level; the server's own value
    Engine::Json Friendships; // ids of activated friendship skills
    Engine::Json HolyPlate;   // slot to the id of a holy stone
    int SuitId = 0;           // divine soul
    std::array<EquipData, 6> Equips;

    SkillMap Skills;
    SkillMap ExtraSkills; // of the current battle
    std::vector<int> UsingSkills;
    int CurrentSmallSkillId = 0;
    int CurrentBigSkillId = 0;
    float JobSkillActionDuration = 0;

    AttributeArray QualityAttributes{};
    AttributeArray EquipmentsAttributes{};
    AttributeArray TalentAttributes{};
    AttributeArray FriendshipAttributes{};
    AttributeArray SuitAttributes{};
    AttributeArray HolyStoneAttributes{};
    AttributeArray BattleStartAttributes{}; // the panel's, when the battle began
    AttributeArray Attributes{};            // as the server sent them, or the last refresh
    AttributeArray FutureAttributes{};      // previews

    BattleSide Side = BattleSide::AllSide;
    int ActorId = 0;
    int CrusadeIndex = 0;    // place among the crusade's enemies
    int VerifyActorType = 0; // -3: a level's fighter on the player's side
    std::vector<int> SummonTrapEffectIds;

protected:
    /// Summoned heroes start a battle by rules of their own.
    virtual bool IsSummoned() const
    {
        return false;
    }
    void UseSkill(int id, int level);
    void LoadRecords();

    bool isMyHero = false;

private:
    struct Growth;

    void PostEvent(int event) const;
    Growth GetGrowth(int funcType);
    void TakeBackEnhancements(Skill::Source source);
    void EnhanceSkill(const std::vector<double>& effect, bool isAdd, int layerCount, Skill::Source source);
    void AddNewExtraSkill(const std::vector<int>& ids);
    void IntensiveExtraSkill(const Replacements& replacements);
    int CalculateBattlePoint(const AttributeArray& values, bool isNextStar) const;
    bool IsRaceChallenger() const;

    std::vector<int> talentNewSkills;
    std::vector<int> suitNewSkills;
    std::vector<int> recommandNewSkills;
    std::vector<int> friendshipNewSkills;
    std::vector<int> holyStoneNewSkills;
    Replacements talentIntensiveSkills;
    Replacements friendshipIntensiveSkills;
    Replacements holyStoneIntensiveSkills;
    std::vector<int> unlockSkillIds;

    const AttributeArray* teamAttributes; // the side's own array: later bonuses reach the hero at once
    float levelMapAttackerRatio = 0;
    float levelMapAbilityRatio = 0;
    float levelMapHPRatio = 0;
    std::array<float, 5> raceBases{};

    bool needHolyStoneAttr = true;
    bool isCalculateNextStar = false;
    float talentBattlePoint = 0;
    int battlePoint = 0; // as the server sent it
    float hp = 0;
    float oldMaxHP = 0;
};

} // namespace Client
