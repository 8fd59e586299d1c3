/*
 * Fetches the static record of a held item by its InstanceID, and describes the item and its base
 * class by member name.
 */
#include "client/playerdata/InventoryItem.h"
#include "client/records/ItemRecords.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Describe.h"

namespace Client
{

void InventoryItem::LoadData()
{
    Item = StaticConfigManager::GetInstance().GetItemItemByItemID(InstanceID);
}

} // namespace Client

DESCRIBE(Client::InstanceDataObject, Engine::Object)
{
    Field("InstanceID", &Self::InstanceID);
    Field("ItemID", &Self::ItemID);
}

DESCRIBE(Client::InventoryItem, Client::InstanceDataObject)
{
    Static("new", &Self::Make<Self>);
    Field("Item", &Self::Item);
    // A negative count is stored as 0: writing -3 here reads back as 0.
    Property("Count", &Self::GetCount, &Self::SetCount);
}
