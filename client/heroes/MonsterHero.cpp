/*
 * Makes a fighter out of a map enemy's record. Loading takes level and avatar from it, and
 * InitHeroInfo adds the record's bonus to the equipment attributes before the common setup runs.
 */
#include "client/heroes/MonsterHero.h"
#include "client/records/LevelRecords.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"

namespace Client
{

void MonsterHero::LoadData()
{
    Quality = 1;
    MapEnemyItem = StaticConfigManager::GetInstance().GetMapEnemyItemByItemID(InstanceID);
    // From here the two ids differ: InstanceID stays the monster's record, ItemID names the hero
    // it looks like.
    ItemID = MapEnemyItem->AvatarId;
    Level = MapEnemyItem->Level;
    SetHeroInfo();
}

void MonsterHero::ConfigAttributeBonus()
{
    // One that this build doesn't know costs him his bonus, and not his life.
    Engine::Guard(Engine::Concat("monster ", InstanceID),
                  [this] { AddAttributes(EquipmentsAttributes, MapEnemyItem->AttributeBonus); });
}

void MonsterHero::InitHeroInfo(BattleSide side)
{
    ConfigAttributeBonus();
    Hero::InitHeroInfo(side);
}

float MonsterHero::InitialHPPercent() const
{
    return MapEnemyItem->InitialHPPercent;
}

} // namespace Client
