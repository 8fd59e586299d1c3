/*
 * Reads and writes the player's values by key path through DataCenterManager, so getters see each
 * change without a refresh. Only the chosen formation's name and the buffer of month cards are
 * stored here for such getters. Hero order is different: AllHeros is a plain list that
 * SortAllHeros rearranges on request with the OnSort callback.
 */
#include "client/playerdata/Player.h"
#include "client/base/Numbers.h"
#include "client/base/Services.h"
#include "client/base/TimeManager.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/records/ActivityRecords.h"
#include "client/records/PlayerRecords.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Describe.h"

namespace Client
{

using Engine::Json;

int Player::GetOwnUid()
{
    return Services::player ? Services::player->UID : 0;
}

int Player::ReadInt(std::string_view path)
{
    return IntOf(DataCenterManager::GetInstance().GetUserDataByKey(path));
}

std::string Player::GetName() const
{
    return DataCenterManager::GetInstance().GetUserDataByKey("player_info&&roleName").ToText();
}

std::shared_ptr<const VipItem> Player::GetVipItem() const
{
    const int level = GetVipLevel();
    // Level 0, which is also what an unsent level reads as, asks for id -1; level 3 asks for id 3.
    return StaticConfigManager::GetInstance().GetVipItemByItemID(level != 0 ? level : -1);
}

std::string Player::GetCurrentFormationName() const
{
    // The name is checked on each read, so a formation that disappears later falls back to "d1" by
    // itself. An empty name is ruled out first: by KeyPath's rules "user_formation&&" addresses
    // all of user_formation.
    const bool isHeld =
        !currentFormationName.empty() && !DataCenterManager::GetInstance()
                                              .GetUserDataByKey("user_formation&&" + currentFormationName)
                                              .IsNull();
    return isHeld ? currentFormationName : "d1";
}

const Player::MonthCards& Player::GetMonthCard()
{
    // One buffer serves all calls, so a reference kept from an earlier call shows the new list.
    monthCard.clear();
    const Json cards = DataCenterManager::GetInstance().GetUserDataByKey("user_activity&&158");
    if (cards.IsNull())
    {
        throw Engine::JsonError("the player's data has no month cards");
    }
    for (const auto& [id, card] : cards.Members())
    {
        // A card whose endTime equals the present second has already ended.
        if (TavGamePlay::TimeManager::GetLocalTimeStamp() < card["endTime"].AsLong())
        {
            const auto number = Engine::ParseInt(id);
            if (!number)
            {
                throw Engine::JsonError("a month card has the id \"" + id + "\"");
            }
            monthCard.push_back(StaticConfigManager::GetInstance().GetMonthCardItemByItem(*number));
        }
    }
    return monthCard;
}

void Player::SetEnergy(int energy)
{
    DataCenterManager::GetInstance().UpdateUserDataByKey("player_info&&energy", energy);
}

void Player::SetEnergyCTS(int energyCTS)
{
    DataCenterManager::GetInstance().UpdateUserDataByKey("player_info&&energyCTS", energyCTS);
}

void Player::SetSkillPoint(int skillPoint)
{
    DataCenterManager::GetInstance().UpdateUserDataByKey("player_info&&skillPoint", skillPoint);
}

void Player::SortAllHeros()
{
    if (OnSort)
    {
        // A script's order may contradict itself: a stable insertion ends all the same. It may change both,
        // too.
        const auto order = OnSort;
        std::vector<int> sorted;
        for (const int hero : std::vector(AllHeros))
        {
            auto place = sorted.end();
            // Each hero moves left past those it must precede and stops at a tie, so equals keep
            // their order. With ascending numbers, 3, 1, 2 grows as [3], [1, 3], [1, 2, 3].
            while (place != sorted.begin() && order(hero, *std::prev(place)) < 0)
            {
                --place;
            }
            sorted.insert(place, hero);
        }
        AllHeros = std::move(sorted);
    }
}

} // namespace Client

DESCRIBE(Client::Player, Engine::Component)
{
// One read-only property for each row of PLAYER_NUMBERS: a new row there yields both the getter
// and its property.
#define PLAYER_NUMBER(NAME, PATH) Property(#NAME, &Self::Get##NAME);
    PLAYER_NUMBERS(PLAYER_NUMBER)
#undef PLAYER_NUMBER
    Property("Name", &Self::GetName);
    Property("SkillPoint", &Self::GetSkillPoint);
    Property("VipItem", &Self::GetVipItem);
    Property("CurrentFormationName", &Self::GetCurrentFormationName, &Self::SetCurrentFormationName);
    Property("MonthCard", &Self::GetMonthCard);
    Method("SetEnergy", &Self::SetEnergy);
    Method("SetEnergyCTS", &Self::SetEnergyCTS);
    Method("SetSkillPoint", &Self::SetSkillPoint);
    Method("SortAllHeros", &Self::SortAllHeros);
    Field("UID", &Self::UID);
    Field("ZoneName", &Self::ZoneName);
    Field("AllHeros", &Self::AllHeros);
    Field("PlayerTeamIds", &Self::PlayerTeamIds);
    Field("OnSort", &Self::OnSort);
    Static("ExpPotion", &Self::ExpPotion);
}
