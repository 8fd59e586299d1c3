#include "client/records/ShopRecords.h"

#include "client/config/BinLoader.h"
#include "engine/core/Rounding.h"

namespace Client
{

int ShopBaseItem::SettingOf(const Text& key)
{
    return Engine::ToInt(BinLoader::GetInstance().GetGlobalSettingValueById(key));
}

} // namespace Client
