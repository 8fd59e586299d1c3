#pragma once

#include "engine/core/Json.h"
#include "engine/scene/Component.h"

namespace Client
{

struct ActivityMonthCard;
struct VipItem;

// clang-format off
/// What a player has, read from the player's data each time: nothing is kept here.
#define PLAYER_NUMBERS(NUMBER)                                \
    NUMBER(Coin, "player_info&&coin")                         \
    NUMBER(Diamonds, "player_info&&diamond")                  \
    NUMBER(Energy, "player_info&&energy")                     \
    NUMBER(EnergyCTS, "player_info&&energyCTS")               \
    NUMBER(Training, "player_info&&trainingMoney")            \
    NUMBER(Honor, "player_info&&honorMoney")                  \
    NUMBER(Crusade, "player_info&&crusadeMoney")              \
    NUMBER(Alliance, "player_info&&allianceMoney")            \
    NUMBER(AllianceDKP, "player_info&&allianceDkp")           \
    NUMBER(HeroSoul, "player_info&&heroSoul")                 \
    NUMBER(Level, "player_info&&level")                       \
    NUMBER(XP, "player_info&&xp")                             \
    NUMBER(VipPoint, "player_info&&vipPoint")                 \
    NUMBER(VipLevel, "player_info&&vipLevel")                 \
    NUMBER(BattlePower, "player_info&&battlePoint")           \
    NUMBER(KnowledgeLevel, "player_info&&knowledgeLevel")     \
    NUMBER(Avatar, "player_info&&avatar")                     \
    NUMBER(KnowledgeXp, "player_info&&knowledgeXp")           \
    NUMBER(TalentEnergy, "player_info&&talentEnergy")         \
    NUMBER(SuitMoney, "player_info&&suitMoney")
// clang-format on

/// The logged-in player.
class Player : public Engine::Component
{
public:
    using MonthCards = std::vector<std::shared_ptr<const ActivityMonthCard>>;

    /// 0 until the server has sent a number.
#define PLAYER_NUMBER(NAME, PATH)                                                                            \
    int Get##NAME() const                                                                                    \
    {                                                                                                        \
        return ReadInt(PATH);                                                                                \
    }
    PLAYER_NUMBERS(PLAYER_NUMBER)
#undef PLAYER_NUMBER
    std::string GetName() const;
    int GetSkillPoint() const
    {
        return 0;
    }
    std::shared_ptr<const VipItem> GetVipItem() const;

    /// "d1" unless the player has a formation of the name that was set.
    std::string GetCurrentFormationName() const;
    void SetCurrentFormationName(std::string name)
    {
        currentFormationName = std::move(name);
    }
    /// Those that still run.
    const MonthCards& GetMonthCard();

    void SetEnergy(int energy);
    void SetEnergyCTS(int energyCTS);
    void SetSkillPoint(int skillPoint);
    void SortAllHeros();

    int UID = 0;
    /// 0 without a player.
    static int GetOwnUid();
    std::string ZoneName;
    std::vector<int> AllHeros; // server ids, in display order
    std::vector<int> PlayerTeamIds;
    std::function<int(int, int)> OnSort; // below 0: the first comes first
    static inline const std::vector<int> ExpPotion{1001, 1002, 1003, 1004, 1005, 1006};

private:
    static int ReadInt(std::string_view path);

    std::string currentFormationName;
    MonthCards monthCard;
};

} // namespace Client
