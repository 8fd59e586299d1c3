#include "client/playerdata/InstanceDataManager.h"
#include "client/base/lmDebug.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/playerdata/BattleAttributeManager.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/Player.h"
#include "client/records/ArtifactRecords.h"
#include "client/records/HeroRecords.h"
#include "client/records/Record.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

namespace Client
{

using Engine::Json;

namespace
{

template <class Map> auto Find(const Map& map, int id)
{
    const auto* found = FindKey(map, id);
    return found != nullptr ? *found : nullptr;
}

template <class Map> void Erase(Map& map, int id)
{
    std::erase_if(map, [id](const auto& entry) { return entry.first == id; });
}

/// Whether this build has the records: a newer server may name others.
template <class Find> bool IsKnown(const std::string& hero, const std::string& what, const Find& find)
{
    try
    {
        find();
        return true;
    }
    catch (const std::exception& error)
    {
        Engine::Log::Warning(Engine::Concat(hero, ": ", what, " is left out: ", error.what()));
        return false;
    }
}

void FindStone(const Json& id)
{
    const Json stone = DataCenterManager::GetInstance().GetUserDataByKey("user_stone&&" + id.ToText());
    auto& records = StaticConfigManager::GetInstance();
    (void)records.GetHolyStoneUnitItemByItemID(stone["stoneUnitId"].AsInt());
    for (const auto& [key, extra] : stone["extraAttr"].Members())
    {
        (void)records.GetHolyStoneExtraAttributeItemByItemID(extra["id"].AsInt());
    }
}

/// The record without the talents, souls, friendships and stones that are not known. The same value where
/// there are none.
Json WithoutUnknown(const Json& data, const std::string& hero)
{
    auto& records = StaticConfigManager::GetInstance();
    Json known = data;
    const auto change = [&](std::string_view part) -> Json
    {
        known = known.IsSame(data) ? data.Clone() : known;
        return known[part];
    };
    for (const auto& [id, level] : data["talents"].Members())
    {
        if (!IsKnown(hero, "talent " + id,
                     [&, &id = id]
                     { (void)records.GetTalentItemByItemId(Engine::ParseInt(id).value_or(-1)); }))
        {
            change("talents").Remove(id);
        }
    }
    const Json soul = data["soulId"];
    if (soul.IsInt() && soul.AsInt() != 0 &&
        !IsKnown(hero, "soul " + soul.ToText(), [&] { (void)records.GetSoulPartItemByItemID(soul.AsInt()); }))
    {
        (void)change("soulId");
        known.Set("soulId", 0);
    }
    for (size_t i = data["friendshipSkill"].Size(); i-- > 0;)
    {
        const Json id = data["friendshipSkill"].At(i);
        if (!IsKnown(hero, "friendship " + id.ToText(),
                     [&] { (void)records.GetFriendshipSkillItemByItemID(id.AsInt()); }))
        {
            change("friendshipSkill").RemoveAt(i);
        }
    }
    for (const auto& [slot, id] : data["plate"].Members())
    {
        if (!IsKnown(hero, "stone " + id.ToText(), [&, &id = id] { FindStone(id); }))
        {
            change("plate").Remove(slot);
        }
    }
    return known;
}

} // namespace

InstanceDataManager& InstanceDataManager::GetInstance()
{
    static InstanceDataManager instance;
    return instance;
}

InstanceDataManager::InstanceDataManager()
{
    TavNotification::NotificationCenter::GetInstance().AddEventHandler<&InstanceDataManager::OnLogoutGame>(
        TavNotification::Events::LOG_OUT_GAME, *this);
}

void InstanceDataManager::UpdateHeroData(const Json& data)
{
    const int cid = data["cid"].AsInt();
    if (const auto hero = Find(AllHeros, cid))
    {
        if (data.Has("battlePoint"))
        {
            hero->SetBattlePoint(data["battlePoint"].AsInt());
        }
        if (data.Has("attrs"))
        {
            hero->SetAttributes(data["attrs"]);
        }
        return;
    }
    AllHeros.emplace_back(cid, InstantiateHero(data, true));
    if (Services::player)
    {
        Services::player->AllHeros.push_back(cid);
    }
}

bool InstanceDataManager::MergeHero(const Json& data)
{
    const std::string name = "hero " + data["cid"].ToText();
    return Engine::Guard(name, [&] { UpdateHeroData(WithoutUnknown(data, name)); });
}

std::shared_ptr<Hero> InstanceDataManager::InstantiateHero(const Json& data, bool isMyHero) const
{
    auto hero = InstanceDataObject::Make<Hero>(data["cid"].AsInt());
    hero->SetHeroData(data, isMyHero);
    return hero;
}

void InstanceDataManager::RemoveHero(const Json& data)
{
    const int cid = data["cid"].AsInt();
    if (Services::player)
    {
        auto& listed = Services::player->AllHeros;
        if (const auto found = std::ranges::find(listed, cid); found != listed.end())
        {
            listed.erase(found);
        }
    }
    Erase(AllHeros, cid);
}

std::shared_ptr<Hero> InstanceDataManager::GetHeroByInstanceID(int instanceId) const
{
    auto hero = Find(AllHeros, instanceId);
    if (!hero)
    {
        lmDebug::Log("Hero is not exist!");
    }
    return hero;
}

std::shared_ptr<Hero> InstanceDataManager::GetHeroByItemId(int itemId)
{
    if (const auto shown = Find(panelHeros, itemId))
    {
        return shown;
    }
    auto hero = InstanceDataObject::Make<Hero>(itemId);
    hero->SetItem(itemId);
    hero->ConfigHeroSkills({});
    panelHeros.emplace_back(itemId, hero);
    return hero;
}

const InstanceDataManager::HeroMap& InstanceDataManager::AddCrusadeHeros(const Json& list)
{
    crusadeHeros.clear();
    for (const Json& data : list.Items())
    {
        AddKey(crusadeHeros, data["cid"].AsInt(), InstantiateHero(data, false));
    }
    return crusadeHeros;
}

std::shared_ptr<Hero> InstanceDataManager::GetCrusadeHeroById(int instanceId) const
{
    auto hero = Find(crusadeHeros, instanceId);
    if (!hero)
    {
        lmDebug::LogError("Crusade Hero is not exist!");
    }
    return hero;
}

void InstanceDataManager::AddInventoryItem(int itemId, int count)
{
    if (const auto item = Find(Inventory, itemId))
    {
        item->SetCount(count);
    }
    else if (count > 0)
    {
        auto added = InstanceDataObject::Make<InventoryItem>(itemId);
        added->SetCount(count);
        Inventory.emplace_back(itemId, std::move(added));
    }
}

void InstanceDataManager::DeleteInventoryItem(int itemId, int count)
{
    const auto item = Find(Inventory, itemId);
    if (!item)
    {
        return;
    }
    const int64_t left = int64_t(item->GetCount()) - count;
    item->SetCount(Engine::Saturate<int>(left));
    if (item->GetCount() < 1)
    {
        Erase(Inventory, itemId);
    }
}

std::shared_ptr<InventoryItem> InstanceDataManager::GetInventoryByInstanceID(int itemId) const
{
    return Find(Inventory, itemId);
}

int InstanceDataManager::GetInventoryCount(int itemId) const
{
    const auto item = Find(Inventory, itemId);
    return item ? item->GetCount() : 0;
}

void InstanceDataManager::AddTempNewHero(const Json& data)
{
    TempNewHeros.push_back(data["cid"].AsInt());
}

void InstanceDataManager::OnLogoutGame(Engine::Object*, TavNotification::TavEventArgs*)
{
    AllHeros.clear();
    panelHeros.clear();
    Inventory.clear();
    crusadeHeros.clear();
    TempNewHeros.clear();
    // What the scripts have set for this account: the next one's entry comes too late, they may have set its
    // own.
    if (Services::player)
    {
        Services::player->PlayerTeamIds.clear();
    }
    BattleAttributeManager::GetInstance().TrainingTeamAttributes = {};
    DataCenterManager::GetInstance().PlayerInfo = Json::Empty();
}

} // namespace Client

DESCRIBE(Client::InstanceDataManager, Engine::Object)
{
    Static("GetInstance", &Self::GetInstance);
    Method("UpdateHeroData", &Self::UpdateHeroData);
    Method("InstantiateHero", &Self::InstantiateHero);
    Method("RemoveHero", &Self::RemoveHero);
    Method("GetHeroByInstanceID", &Self::GetHeroByInstanceID);
    Method("GetHeroByItemId", &Self::GetHeroByItemId);
    Method("AddCrusadeHeros", &Self::AddCrusadeHeros);
    Method("GetCrusadeHeroById", &Self::GetCrusadeHeroById);
    Method("AddInventoryItem", &Self::AddInventoryItem);
    Method("DeleteInventoryItem", &Self::DeleteInventoryItem);
    Method("GetInventoryByInstanceID", &Self::GetInventoryByInstanceID);
    Method("GetInventoryCount", &Self::GetInventoryCount);
    Method("AddTempNewHero", &Self::AddTempNewHero);
    Field("AllHeros", &Self::AllHeros);
    Field("Inventory", &Self::Inventory);
    Field("TempNewHeros", &Self::TempNewHeros);
}
