/*
 * Turns the setting name in a shop's unlockLevel cell into its number.
 */
#include "client/records/ShopRecords.h"

#include "client/config/GlobalSetting.h"

namespace Client
{

int ShopBaseItem::SettingOf(const Text& key)
{
    return TavAux::GlobalSetting::GetIntByName(key);
}

} // namespace Client
