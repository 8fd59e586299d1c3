#include "client/battle/BattleManager.h"
#include "client/battle/BattleTypes.h"
#include "client/playerdata/BattleContext.h"
#include "client/records/MapLevelItem.h"
#include "engine/core/Describe.h"

DESCRIBE(TavGamePlay::BattleManager, Engine::Component)
{
    using namespace TavGamePlay;
    using Client::BattleContext;
    Property(
        "CurrentBattleType", +[](Self&) { return BattleContext::Current().CurrentBattleType; },
        +[](Self&, BattleTypes value) { BattleContext::Current().CurrentBattleType = value; });
    Property(
        "CurrentBattleModule", +[](Self&) { return BattleContext::Current().CurrentBattleModule; },
        +[](Self&, BattleModules value) { BattleContext::Current().CurrentBattleModule = value; });
    Property(
        "CurrentMapLevelItem", +[](Self&) { return BattleContext::Current().CurrentMapLevelItem; },
        +[](Self&, std::shared_ptr<const MapLevelItem> value)
        { BattleContext::Current().CurrentMapLevelItem = std::move(value); });
    Method(
        "IsClientBattle", +[](Self&) { return BattleContext::Current().IsClientBattle(); });
}
