#pragma once

#include "client/heroes/AttributeArray.h"
#include "engine/core/Json.h"
#include "engine/core/Object.h"

namespace Client
{

class Hero;

/// What raises more than one hero: the bonuses of the two sides of a battle, and what the player's account
/// has grown for all own heroes.
class BattleAttributeManager : public Engine::Object
{
public:
    static constexpr int AttributesCount = std::tuple_size_v<AttributeArray>;
    using IntMap = std::vector<std::pair<int, int>>;
    using ArrayMap = std::vector<std::pair<int, AttributeArray>>;

    static BattleAttributeManager& GetInstance();

    // For a battle: clear, then calculate, then make the heroes.
    /// Playing a battle again keeps the sides' bonuses.
    void ClearBattleData(bool isPlayAgain);
    void CalculateBattleTeamAttributes();
    /// How the player's team compares with what the level asks for.
    void CalculateMapLevelAttributes();
    /// Of the battle's clock: a race's buff slows it down.
    static float GetTimingSpeed();
    void CalculateNPCAttributeBonus(const std::vector<std::shared_ptr<Hero>>& playerHeroes);

    // The account. Refresh… also renews the sum in PanelTeamAttributes.
    void CalculatePanelTeamAttributes();
    void RefreshPanelTeamAttributes();
    void RefreshStarSoulAttributes();
    void RefreshHeroSupportAttributes();
    void RefreshMagicAcademyAttributes();
    void CalculateStarSoulAttributes();
    void CalculateAllArtifactAttributes();
    void CalculateHeroSupportAttributes();
    void CalculateHandBookAttributes();
    void CalculateMagicAcademyAttribute();
    void StrengthArtifactAttribute(int artifactId);
    void ActivateSingleHandBook(int oldHeroId, int newHeroId);

    // Previews.
    AttributeArray GetStarSoulByStrengthLevel(int suitPartId, int level, int overLimitLevel) const;
    AttributeArray GetStarSoulByStarLevel(int suitPartId, int starId) const;
    AttributeArray GetNextLevelArtifactAttribute(int artifactId) const;
    AttributeArray GetNextStarArtifactAttribute(int artifactId) const;
    float GetMagicAcademyAttributeById(int id, int level) const;

    // How much of the main formation's battle point a source brings.
    int GetHeroSupportBattlePoint();
    int GetHandBookBattlePoint();
    int GetMagicAcademyBattlePoint();

    int GetHolyStoneLevel(const Engine::Json& userStone) const;

    AttributeArray PlayerTeamAttributes{};
    AttributeArray EnemyTeamAttributes{};
    AttributeArray TrainingTeamAttributes{};   // the scripts'
    std::array<float, 3> NPCAttributesBonus{}; // attack damage, ability power, greatest HP
    std::vector<std::pair<int, std::vector<int>>> EnemyTeamSkills; // by target group
    float MapLevelDebuffAttackPercent = 0;
    float MapLevelDebuffHpPercent = 0;
    float MapLevelEnemyDebuffAttackPercent = 0;
    float MapLevelEnemyDebuffAbilityPercent = 0;
    float MapLevelEnemyDebuffHpPercent = 0;

    AttributeArray StarSoulAttributes{};
    AttributeArray SoulGroupAttributes{};
    IntMap SoulGroupState; // parts set, by suit
    AttributeArray ArtifactAttributes{};
    ArrayMap EachArtifactAttribute; // by artifact
    AttributeArray HeroSupportAttributes{};
    ArrayMap HandBookAttributes; // by profession
    std::array<int, 6> HandBookXP{};
    AttributeArray MagicAcademyAttributes{};
    AttributeArray PanelTeamAttributes{}; // the sum

private:
    BattleAttributeManager();

    /// Auras and buffs change the sides' bonuses during a battle.
    struct Sides
    {
        AttributeArray player{};
        AttributeArray enemy{};
    };
    Sides atStart;

    void CalculateCrusadeTeamAttributes();
    void CalculateSecretTeamAttributes();
    void DoSecretAttributesJob(int auraId);
    void CalculateWorldBossTeamAttributes();
    void CalculateRaceBattleTeamAttributes();

    void CalculateSoulGroupAttributes();
    AttributeArray CalculateArtifact(const Engine::Json& artifact, int starsAhead, int stagesAhead) const;
    void SumArtifacts();
    void AddSuitPart(const Engine::Json& set);
    void AddHeroSupport(const Engine::Json& support);
    void FillHandBook(size_t profession);
    int GetBattlePointOf(const std::vector<const AttributeArray*>& source);
    AttributeArray SumPanelTeamAttributes(const std::vector<const AttributeArray*>& without) const;
};

} // namespace Client
