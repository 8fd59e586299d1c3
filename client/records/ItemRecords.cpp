#include "client/records/ItemRecords.h"

#include "engine/core/Describe.h"

namespace Client
{

void ItemItem::Complete(RecordSource&)
{
    switch (Type)
    {
    case 1:
        Icon = "Png/Items/Consumable/" + Icon;
        break;
    case 2:
        Icon = "Png/Items/Equipment/" + Icon;
        break;
    case 3:
        Icon = "Png/Items/Materials/" + Icon;
        break;
    case 5:
        Icon = "Png/Items/Money/" + Icon;
        break;
    case 6:
        Icon = "Png/Items/Other/" + Icon;
        break;
    case 13:
        Icon = "Png/EquipmentIcon/Equipment/" + Icon;
        break;
    default:
        break;
    }
}

} // namespace Client

DESCRIBE_ENUM(Client::ConsumableType, Exp, ItemBox, RecipeProp)
DESCRIBE_ENUM(Client::ItemBoxType, Fixed, Rondom, Choose)
