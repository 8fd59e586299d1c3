#pragma once

#include "client/heroes/Hero.h"
#include "client/playerdata/InventoryItem.h"

namespace TavNotification
{
class TavEventArgs;
}

namespace Client
{

/// The objects made from the player's server data: own heroes by their server id, heroes that menus show, the
/// heroes of the running crusade, and the inventory. Log-out empties it.
class InstanceDataManager : public Engine::Object
{
public:
    using HeroMap = std::vector<std::pair<int, std::shared_ptr<Hero>>>; // in order of arrival
    using InventoryMap = std::vector<std::pair<int, std::shared_ptr<InventoryItem>>>;

    static InstanceDataManager& GetInstance();

    /// Refreshes a registered hero's battle point and attributes, or registers a new hero.
    /// For replies: a hero that fails, or a part of it that this build doesn't know, is named in the log and
    /// left out.
    bool MergeHero(const Engine::Json& data);
    /// For the list of all heroes, which come whole: what the client knew of one is forgotten. True if he is
    /// there then.
    bool RenewHero(const Engine::Json& data);
    void UpdateHeroData(const Engine::Json& data);
    std::shared_ptr<Hero> InstantiateHero(const Engine::Json& data, bool isMyHero) const;
    void RemoveHero(const Engine::Json& data);
    std::shared_ptr<Hero> GetHeroByInstanceID(int instanceId) const; // or null
    /// A hero to show, from configuration alone.
    std::shared_ptr<Hero> GetHeroByItemId(int itemId);
    const HeroMap& AddCrusadeHeros(const Engine::Json& list);
    std::shared_ptr<Hero> GetCrusadeHeroById(int instanceId) const;

    /// `count` is what the player holds now.
    void AddInventoryItem(int itemId, int count);
    void DeleteInventoryItem(int itemId, int count);
    std::shared_ptr<InventoryItem> GetInventoryByInstanceID(int itemId) const;
    int GetInventoryCount(int itemId) const;
    void AddTempNewHero(const Engine::Json& data);

    HeroMap AllHeros;
    InventoryMap Inventory;
    std::vector<int> TempNewHeros; // obtained since log-in

private:
    InstanceDataManager();
    void OnLogoutGame(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    HeroMap panelHeros;
    HeroMap crusadeHeros;
};

} // namespace Client
