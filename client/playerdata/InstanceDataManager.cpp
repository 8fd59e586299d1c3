/*
 * Turns the player's server data into Hero and InventoryItem objects and keeps them by id until
 * log-out. Records pass through WithoutUnknown before a hero is built or renewed, so parts without
 * a record in this build are dropped and the rest is used. Own heroes come in through RenewHero
 * for full lists, or MergeHero and UpdateHeroData for single changes; the latter also lists a new
 * hero's id in Services::player. Menu heroes and crusade opponents have maps of their own, because
 * their ids are no keys of the player's heroes.
 */
#include "client/playerdata/InstanceDataManager.h"
#include "client/base/lmDebug.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Numbers.h"
#include "client/base/Services.h"
#include "client/heroes/BattleTerms.h"
#include "client/playerdata/BattleAttributeManager.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/Player.h"
#include "client/records/ArtifactRecords.h"
#include "client/records/HeroRecords.h"
#include "client/records/Record.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Describe.h"
#include "engine/core/GuardOutside.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

namespace Client
{

using Engine::Json;

namespace
{

// Returns the shared pointer by value, or null. The caller's object thus outlives an erase of its
// entry, which DeleteInventoryItem needs.
template <class Map> auto FindIn(const Map& map, int id)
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
    // The result of `find` is not used; only whether it throws counts. The reason goes to the log,
    // and the caller takes the part out.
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

/// The record without the attributes, talents, souls, friendships, stones and steps of quality that this
/// build can't give a hero, each tried on one that nobody has. The same value where there are none.
Json WithoutUnknown(const Json& data, const std::string& hero)
{
    // The setters are tried on this throwaway hero, so a failure half-way does not touch one that
    // is in use.
    const auto probe = InstanceDataObject::Make<Hero>(0);
    Json known = data;
    const auto change = [&](std::string_view part) -> Json
    {
        // Copies on the first change only. Until then `known` is the caller's own value;
        // afterwards it is a clone, so the sent record stays as it was and the loops below can
        // walk `data` while they remove from `known`.
        known = known.IsSame(data) ? data.Clone() : known;
        return known[part];
    };
    const auto dropId = [&](std::string_view part, const auto& apply)
    {
        const int id = IntOf(data[part]);
        // An id of 0 stands for none and is not tried. One that fails is set to 0 in the clone.
        if (id != 0 && !IsKnown(hero, Engine::Concat(part, " ", id), [&] { apply(id); }))
        {
            (void)change(part);
            known.Set(part, 0);
        }
    };
    for (const char* const part : {"talents", "friendshipSkill", "plate"}) // many iterate over them
    {
        const bool isList = part == std::string_view("friendshipSkill");
        // A missing or wrongly typed part becomes an empty list or object, so code that iterates
        // over it needs no check of its own.
        if (isList ? !data[part].IsArray() : !data[part].IsObject())
        {
            (void)change(part);
            known.Set(part, isList ? Json::Array() : Json::Object());
        }
    }
    // Cuts surplus attributes from the end: two more than AttributesCount takes two rounds.
    // `known` is read anew each round, because the first change swaps it for the clone.
    while (known["attrs"].Size() > size_t{BattleAttributeManager::AttributesCount})
    {
        Json attrs = change("attrs");
        attrs.RemoveAt(attrs.Size() - 1);
    }
    dropId("qualityId", [&](int id) { probe->SetHeroQuality(id); });
    dropId("soulId", [&](int id) { probe->SetDivineSoul(id); });
    // Each talent is tried alone, so one unknown id does not cost the hero the others.
    for (const auto& [id, level] : data["talents"].Members())
    {
        Json talent = Json::Object();
        talent.Set(id, level);
        if (!IsKnown(hero, "talent " + id, [&] { probe->SetTalents(talent); }))
        {
            change("talents").Remove(id);
        }
    }
    // Goes from the end, so that removals in `known` don't shift the places still to come. Of [7,
    // 8, 9] with 7 and 9 unknown, 9 goes at 2 and 7 is still at 0. The test before the decrement
    // also ends the loop for an empty list.
    for (size_t i = data["friendshipSkill"].Size(); i-- > 0;)
    {
        const Json id = data["friendshipSkill"].At(i);
        if (!IsKnown(hero, "friendship " + id.ToText(), [&] { probe->SetFriendship(Json::Array({id})); }))
        {
            change("friendshipSkill").RemoveAt(i);
        }
    }
    for (const auto& [slot, id] : data["plate"].Members())
    {
        Json stone = Json::Object();
        stone.Set(slot, id);
        if (!IsKnown(hero, "stone " + id.ToText(), [&] { probe->SetHolyPlate(stone); }))
        {
            change("plate").Remove(slot);
        }
    }
    // Stones that are each known may still fail together, so what is left is tried once more as a
    // whole. If that fails, the plate is emptied.
    if (!IsKnown(hero, "the group of its stones", [&] { probe->SetHolyPlate(known["plate"]); }))
    {
        (void)change("plate");
        known.Set("plate", Json::Object());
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
    // Registered when GetInstance is first called, so log-out empties the maps from then on.
    TavNotification::NotificationCenter::GetInstance().AddEventHandler<&InstanceDataManager::OnLogoutGame>(
        TavNotification::Events::LOG_OUT_GAME, *this);
}

void InstanceDataManager::UpdateHeroData(const Json& data)
{
    const int cid = data["cid"].AsInt();
    // A registered hero gets only his battle point and attributes from here; other members of the
    // record are ignored. A full renewal is RenewHero's work.
    if (const auto hero = FindIn(AllHeros, cid))
    {
        if (data["battlePoint"].IsNumber())
        {
            hero->SetBattlePoint(IntOf(data["battlePoint"]));
        }
        if (data.Has("attrs"))
        {
            hero->SetAttributes(data["attrs"]);
        }
        return;
    }
    // The hero is built before the entry is added, so an exception leaves neither a map entry nor
    // an id in the player's list.
    AllHeros.emplace_back(cid, InstantiateHero(data, true));
    if (Services::player)
    {
        Services::player->AllHeros.push_back(cid);
    }
}

bool InstanceDataManager::MergeHero(const Json& data)
{
    return Engine::GuardOutside("hero " + data["cid"].ToText(), [&] { UpdateHeroData(data); });
}

bool InstanceDataManager::RenewHero(const Json& data)
{
    const auto known = std::ranges::find(AllHeros, IntOf(data["cid"]), &HeroMap::value_type::first);
    // A hero not yet registered, or a record without heroId or attrs, can't replace anything whole
    // and goes the way of single changes.
    if (known == AllHeros.end() || !data.Has("heroId") || !data.Has("attrs"))
    {
        return MergeHero(data);
    }
    const auto renew = [&]
    {
        if (BattleTerms::Get().type == TavGamePlay::BattleTypes::None)
        {
            // Outside battle the same object is refilled, so everyone who holds the pointer sees
            // the new data.
            known->second->SetHeroData(WithoutUnknown(data, Engine::Concat("hero ", known->first)), true);
        }
        else
        {
            known->second = InstantiateHero(data, true); // the old one may be fighting
        }
    };
    Engine::GuardOutside(Engine::Concat("hero ", known->first), renew);
    // True even if the renewal failed, because the hero is still registered with what he had.
    return true;
}

std::shared_ptr<Hero> InstanceDataManager::InstantiateHero(const Json& data, bool isMyHero) const
{
    // Registers nothing: the caller decides which map, if any, gets the hero.
    auto hero = InstanceDataObject::Make<Hero>(data["cid"].AsInt());
    hero->SetHeroData(WithoutUnknown(data, "hero " + data["cid"].ToText()), isMyHero);
    return hero;
}

void InstanceDataManager::RemoveHero(const Json& data)
{
    const int cid = data["cid"].AsInt();
    // The id has to leave both the player's list and the map. Others who hold the shared pointer
    // keep the object.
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
    auto hero = FindIn(AllHeros, instanceId);
    if (!hero)
    {
        lmDebug::Log("Hero is not exist!");
    }
    return hero;
}

std::shared_ptr<Hero> InstanceDataManager::GetHeroByItemId(int itemId)
{
    // Keyed by item id, not by server id, so these heroes are kept apart from AllHeros. Later
    // calls for an item return the same object.
    if (const auto shown = FindIn(panelHeros, itemId))
    {
        return shown;
    }
    auto hero = InstanceDataObject::Make<Hero>(itemId);
    hero->SetItem(itemId);
    hero->ConfigHeroSkills({});
    // Kept only after item and skills are set, so a hero whose setup throws is not handed out by
    // the next call.
    panelHeros.emplace_back(itemId, hero);
    return hero;
}

const InstanceDataManager::HeroMap& InstanceDataManager::AddCrusadeHeros(const Json& list)
{
    crusadeHeros.clear();
    int index = 0;
    for (const Json& data : list.Items())
    {
        // Counted outside the guard: if the second of three opponents fails, the others still have
        // the places 0 and 2.
        const int place = index++; // the server's, whoever is left out
        const auto add = [&]
        {
            const auto hero = InstantiateHero(data, false);
            hero->CrusadeIndex = place;
            AddKey(crusadeHeros, data["cid"].AsInt(), hero);
        };
        Engine::GuardOutside("opponent " + data["cid"].ToText(), add);
    }
    // A reference to the member itself, so the next call or log-out empties what the caller sees.
    return crusadeHeros;
}

std::shared_ptr<Hero> InstanceDataManager::GetCrusadeHeroById(int instanceId) const
{
    auto hero = FindIn(crusadeHeros, instanceId);
    if (!hero)
    {
        lmDebug::LogError("Crusade Hero is not exist!");
    }
    return hero;
}

void InstanceDataManager::AddInventoryItem(int itemId, int count)
{
    if (const auto item = FindIn(Inventory, itemId))
    {
        // Sets the total and keeps the entry even at 0. An item not yet held gets an entry only
        // for a count above 0.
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
    const auto item = FindIn(Inventory, itemId);
    if (!item)
    {
        return;
    }
    // Here `count` is the amount to take away. The subtraction is done in 64 bits so that it can't
    // overflow, then brought back into the range of int. Taking 7 from 5 gives -2, and the item is
    // erased below.
    const int64_t left = int64_t(item->GetCount()) - count;
    // Set before the erase, so that whoever still holds the item sees the new count.
    item->SetCount(Engine::Saturate<int>(left));
    if (item->GetCount() < 1)
    {
        Erase(Inventory, itemId);
    }
}

std::shared_ptr<InventoryItem> InstanceDataManager::GetInventoryByInstanceID(int itemId) const
{
    return FindIn(Inventory, itemId);
}

int InstanceDataManager::GetInventoryCount(int itemId) const
{
    const auto item = FindIn(Inventory, itemId);
    return item ? item->GetCount() : 0;
}

void InstanceDataManager::AddTempNewHero(const Json& data)
{
    TempNewHeros.push_back(data["cid"].AsInt());
}

void InstanceDataManager::OnLogoutGame(Engine::Object*, TavNotification::TavEventArgs*)
{
    // DataCenterManager's tree is not emptied here; it stays until InitGameData forgets it on the
    // next entry.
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

// MergeHero and RenewHero are not offered to scripts, so a script that calls UpdateHeroData does
// so without their guard.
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
