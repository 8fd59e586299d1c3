/*
 * Shows the player's amounts in the header, one component for each kind. HeaderAsset has the
 * common path: when enabled it subscribes to the refresh event, lets a subclass add its own
 * subscription in Listen, and writes GetCount into the label if the player's data is there. The
 * subclasses supply the amount and, where they have one, the target of a click. Energy also works
 * out on the device what has grown since the last stamp.
 */
#include "client/ui/widgets/HeaderAssets.h"
#include "client/base/lmDebug.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/TimeManager.h"
#include "client/config/DescriptionFormatter.h"
#include "client/config/GlobalSetting.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/playerdata/Player.h"
#include "client/records/FunctionRecords.h"
#include "client/records/PlayerRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Rounding.h"
#include "engine/widgets/Label.h"

namespace Client
{

using Engine::Concat;
using Engine::ToValue;
using TavNotification::Events;
using TavNotification::NotificationCenter;

namespace
{

/// On a level that this build doesn't know, the player has all that he can have.
int GetEnergyCap()
{
    const auto level = StaticConfigManager::GetInstance().Find(&StaticConfigManager::GetUserLevelItemByItemID,
                                                               Services::player->GetLevel());
    return level ? level->EnergyCap : Services::player->GetEnergy();
}

void ShowTextTip(std::string_view key)
{
    UIManager::ShowTextTip(DescriptionFormatter::GetInstance().DescFormat(key));
}

/// In place of the panel on show, to which the player can go back.
void GoTo(const std::string& panel, int page)
{
    UIManager::CloseUIPanel(false, true);
    UIManager::ShowUIPanel(panel, true, {ToValue(page)});
}

} // namespace

void HeaderAsset::OnEnabled()
{
    NotificationCenter::GetInstance().AddWhileOn<&HeaderAsset::OnRefreshHeaderAssets>(
        Events::REFRESH_HEADER_ASSETS, *this);
    Listen();
    // Refresh reads the player without a test of its own, so the first one depends on this check.
    // The event handler goes straight to Refresh; whoever announces the event must do so with the
    // player in place.
    if (Services::player && DataCenterManager::GetInstance().GetUserDataByKey("player_info"))
    {
        Refresh(); // else the template's own text stays
    }
}

void HeaderAsset::OnRefreshHeaderAssets(Engine::Object*, TavNotification::TavEventArgs*)
{
    Refresh();
}

void HeaderAsset::Refresh()
{
    Label->SetText(Engine::ToText(GetCount()));
}

// The answer of those kinds that do not override it, such as Crusade: a click is only noted in the
// log.
void HeaderAsset::OnButton()
{
    lmDebug::Log("nothing to buy for " + GetNode().GetName());
}

int Coin::GetCount() const
{
    return Services::player->GetCoin();
}

void Coin::OnButton()
{
    const auto welfare = StaticConfigManager::GetInstance().GetModuleListItemByItemID(75);
    const int progress = DataCenterManager::GetInstance().GetUserDataByKey("user_mission&&progress").AsInt();
    // Mission and level must both be reached: if the entry asks for level 10, a player on level 9
    // gets the tip even with the mission done.
    if (progress < welfare->MissionId || Services::player->GetLevel() < welfare->Level)
    {
        ShowTextTip("ui_carnival_functionNoOpen");
        return;
    }
    GoTo("WelfareActivityPanel", 153);
}

void Diamond::OnCreated()
{
    constexpr int gameRechargeToggleId = 56;
    const auto& list = DataCenterManager::GetInstance().FunctionList;
    // Being in the list means that the function is off. It is looked up once, at creation, so a
    // later change of the list does not reach this button.
    isClose = std::find(list.begin(), list.end(), gameRechargeToggleId) != list.end();
}

int Diamond::GetCount() const
{
    return Services::player->GetDiamonds();
}

void Diamond::OnButton()
{
    if (isClose)
    {
        ShowTextTip("ui_generalTipPanel_rechargeFunctoinClose");
    }
    else
    {
        GoTo("ShoppingMallPanel", 9);
    }
}

int Energy::GetCount() const
{
    return Services::player->GetEnergy();
}

void Energy::Listen()
{
    NotificationCenter::GetInstance().AddWhileOn<&Energy::OnRefreshPlayerEnergy>(
        Events::REFRESH_PLAYER_ENERGY, *this);
}

void Energy::Refresh()
{
    const int count = GetCount();
    const int cap = GetEnergyCap();
    // Only a count above the cap is coloured, and the cap itself never is: 130 of 120 gives
    // "[27ed42]130[-]/120", while 120 of 120 gives a plain "120/120".
    Label->SetText(count > cap ? Concat("[27ed42]", count, "[-]/", cap) : Concat(count, "/", cap));
}

void Energy::OnRefreshPlayerEnergy(Engine::Object*, TavNotification::TavEventArgs*)
{
    const int secondsPerPoint = TavAux::GlobalSetting::GetIntByName("energyRegenerationRate");
    // At or above the cap nothing grows with the time. A rate below 1 also ends here, since zero
    // would break the division further down.
    if (GetCount() >= GetEnergyCap() || secondsPerPoint < 1)
    {
        return;
    }
    const int now = Services::timeManager->GetServerTimeStamp();
    // A stamp that lies ahead of the server's time counts as no time passed, so energy is never
    // taken away. The subtraction is done in 64 bits and cannot overflow.
    const int64_t elapsed = std::max(int64_t(now) - Services::player->GetEnergyCTS(), int64_t(0));
    // The division drops fractions of a point: 20 points and 900 seconds at 300 seconds a point
    // make 23. The sum is a 64-bit number and is brought into the range of an int before it is
    // stored.
    Services::player->SetEnergy(Engine::Saturate<int>(GetCount() + elapsed / secondsPerPoint));
    Services::player->SetEnergyCTS(now);
    Refresh();
}

void Energy::OnButton()
{
    UIManager::ShowTipPanel("BuyEnergyPanel");
}

int Alliance::GetCount() const
{
    return Services::player->GetAlliance();
}

void Alliance::OnButton()
{
    UIManager::ShowTipPanel("ItemGetWayPanel", {ToValue(ItemID)});
}

int DKP::GetCount() const
{
    return Services::player->GetAllianceDKP();
}

void DKP::OnButton()
{
    UIManager::ShowTipPanel("ItemGetWayPanel", {ToValue(ItemID)});
}

int Crusade::GetCount() const
{
    return Services::player->GetCrusade();
}

int TalentEnergy::GetCount() const
{
    return Services::player->GetTalentEnergy();
}

int TalentStone::GetCount() const
{
    const auto stones = InstanceDataManager::GetInstance().GetInventoryByInstanceID(ITEM_ID);
    // The count is remembered for the time when the inventory has no entry: after 5 stones were
    // seen it still tells 5, and before the first find it tells 0. This is why a const method
    // writes to the member.
    shownCount = stones ? stones->GetCount() : shownCount;
    return shownCount;
}

} // namespace Client

// GetCount, Refresh and OnButton are virtual, so these entries reach the overrides and the
// subclasses need not repeat them. Only ItemID is added further down, by the two kinds that have
// it.
DESCRIBE(Client::HeaderAsset, Engine::Component)
{
    Field("Label", &Self::Label);
    Property("Count", &Self::GetCount);
    Method("Refresh", &Self::Refresh);
    Method("OnButton", &Self::OnButton);
}
DESCRIBE(Client::Coin, Client::HeaderAsset) {}
DESCRIBE(Client::Diamond, Client::HeaderAsset) {}
DESCRIBE(Client::Energy, Client::HeaderAsset) {}
DESCRIBE(Client::Alliance, Client::HeaderAsset)
{
    Field("ItemID", &Self::ItemID);
}
DESCRIBE(Client::DKP, Client::HeaderAsset)
{
    Field("ItemID", &Self::ItemID);
}
DESCRIBE(Client::Crusade, Client::HeaderAsset) {}
DESCRIBE(Client::TalentEnergy, Client::HeaderAsset) {}
DESCRIBE(Client::TalentStone, Client::HeaderAsset) {}
