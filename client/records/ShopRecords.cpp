#include "client/records/ShopRecords.h"

#include "client/config/GlobalSetting.h"
#include "engine/core/Rounding.h"

namespace Client
{

int ShopBaseItem::SettingOf(const Text& key)
{
    return Engine::ToInt(TavAux::GlobalSetting::GetValueByName(key));
}

} // namespace Client
