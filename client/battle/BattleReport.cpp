/*
 * Builds the report as one growing string: Add lets Open write the head of a record, appends the
 * values, each after a comma, and closes the bracket. The outer brackets are lacking until End
 * puts them round the string and parses the whole.
 */
#include "client/battle/BattleReport.h"
#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/heroes/SummonHero.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

namespace TavGamePlay
{

using Engine::Json;

void BattleReport::Open(Kind kind)
{
    const float seconds = BattleClock::Of(battle).used;
    records += records.empty() ? "[" : ",[";
    records += Engine::ToText(static_cast<int>(kind));
    Write(Engine::ToInt(seconds * 1000));
}

void BattleReport::Write(int value)
{
    records += ',';
    records += Engine::ToText(value);
}

void BattleReport::Write(const std::string& text)
{
    records += ',';
    records += Json(text).Write();
}

void BattleReport::Write(const std::vector<int>& list)
{
    records += ",[";
    for (size_t i = 0; i < list.size(); ++i)
    {
        records += i > 0 ? "," : "";
        records += Engine::ToText(list[i]);
    }
    records += ']';
}

void BattleReport::AddBirth(const Actor& actor, int ownerId)
{
    using Client::BattleSide;
    constexpr int teamSoul = -4;
    const Client::Hero& hero = *actor.Hero;
    if (actor.Side == BattleSide::Enemy)
    {
        Add(Kind::Birth, 2, hero.InstanceID, actor.ActorId, ownerId);
        return;
    }
    if (actor.Side != BattleSide::Player)
    {
        Add(Kind::Birth, actor.ActorId, ownerId);
        return;
    }
    // On the player's side an owner code of -4 is written as id -1, 0 gives the ItemID, and other
    // owners, such as actor 7, give the InstanceID.
    const int id = ownerId == teamSoul ? -1 : ownerId == 0 ? hero.ItemID : hero.InstanceID;
    const auto* const summoned = ownerId > 0 ? dynamic_cast<const Client::SummonHero*>(&hero) : nullptr;
    if (summoned != nullptr)
    {
        Add(Kind::Birth, 1, id, actor.ActorId, ownerId, summoned->SkillLevel);
    }
    else
    {
        Add(Kind::Birth, 1, id, actor.ActorId, ownerId);
    }
}

void BattleReport::AddAttribute(int actorId, int attribute, float value)
{
    // Goes as text, because a float handed to Write would turn into an int: 0.75 would be written
    // as 0.
    Add(Kind::Attribute, actorId, attribute, Engine::ToText(value));
}

Json BattleReport::End()
{
    // Has to come before isOn is cleared, or Add would drop the record.
    Add(Kind::End);
    isOn = false;
    // The exchange leaves the string empty for the next report. Text that does not parse gives an
    // empty array.
    return Json::Parse("[" + std::exchange(records, {}) + "]").value_or(Json::Array());
}

} // namespace TavGamePlay
