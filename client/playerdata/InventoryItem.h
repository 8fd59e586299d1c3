#pragma once

#include "client/heroes/InstanceDataObject.h"

namespace Client
{

struct ItemItem;

/// How much the player holds of one item, whose id is its InstanceID.
class InventoryItem : public InstanceDataObject
{
public:
    InventoryItem(Key, int id) : InstanceDataObject(id) {}

    int GetCount() const { return count; }
    void SetCount(int value) { count = std::max(value, 0); }

    std::shared_ptr<const ItemItem> Item;

protected:
    void LoadData() override;

private:
    int count = 0;
};

} // namespace Client
