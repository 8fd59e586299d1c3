/*
 * Turns the icon name of an item's row into a path under the folder of its type, and describes two
 * item enums for the engine.
 */
#include "client/records/ItemRecords.h"

#include "engine/core/Describe.h"

namespace Client
{

std::string ItemItem::FindFolder(int type)
{
    switch (type)
    {
    case 1:
        return "Png/Items/Consumable/";
    case 2:
        return "Png/Items/Equipment/";
    case 3:
        return "Png/Items/Materials/";
    case 5:
        return "Png/Items/Money/";
    case 6:
        return "Png/Items/Other/";
    case 13:
        return "Png/EquipmentIcon/Equipment/";
    default:
        return {};
    }
}

void ItemItem::Complete(RecordSource&)
{
    // Needs Type and Icon read first. Icon "a" becomes "Png/Items/Money/a" for type 5 and stays
    // "a" for type 4, which has no folder.
    Icon = FindFolder(Type) + Icon;
}

} // namespace Client

DESCRIBE_ENUM(Client::ConsumableType, Exp, ItemBox, RecipeProp)
DESCRIBE_ENUM(Client::ItemBoxType, Fixed, Rondom, Choose)
