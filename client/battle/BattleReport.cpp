#include "client/battle/BattleReport.h"
#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/heroes/SummonHero.h"
#include "engine/core/Rounding.h"

namespace TavGamePlay
{

using Engine::Json;

void BattleReport::Add(Kind kind, std::initializer_list<Json> values)
{
    if (!isOn)
    {
        return;
    }
    const float seconds = Client::Services::battleManager->BattleUsedTime;
    Json record = Json::Array({static_cast<int>(kind), Engine::ToInt(seconds * 1000)});
    for (const Json& value : values)
    {
        record.Append(value);
    }
    records.Append(record);
}

void BattleReport::AddBirth(const Actor& actor, int ownerId)
{
    using Client::BattleSide;
    constexpr int teamSoul = -4;
    const Client::Hero& hero = *actor.Hero;
    if (actor.Side == BattleSide::Enemy)
    {
        Add(Kind::Birth, {2, hero.InstanceID, actor.ActorId, ownerId});
        return;
    }
    if (actor.Side != BattleSide::Player)
    {
        Add(Kind::Birth, {actor.ActorId, ownerId});
        return;
    }
    const int id = ownerId == teamSoul ? -1 : ownerId == 0 ? hero.ItemID : hero.InstanceID;
    const auto* const summoned = ownerId > 0 ? dynamic_cast<const Client::SummonHero*>(&hero) : nullptr;
    if (summoned != nullptr)
    {
        Add(Kind::Birth, {1, id, actor.ActorId, ownerId, summoned->SkillLevel});
    }
    else
    {
        Add(Kind::Birth, {1, id, actor.ActorId, ownerId});
    }
}

Json BattleReport::End()
{
    Add(Kind::End, {});
    isOn = false;
    return std::exchange(records, Json::Array());
}

} // namespace TavGamePlay
