/*
 * Answers who takes part in a battle, who can be hit and where the fight stands. The queries read
 * the lists anew at each call, with nothing cached, so a result ages as fighters are born and
 * fall. Targets live in two sets of camps, all who can be hit and those who must be hit first;
 * leaving takes a fighter out of both but not out of the map by id.
 */
#include "client/battle/Fighters.h"
#include "client/actors/Actor.h"
#include "client/base/Tags.h"
#include "client/heroes/Hero.h"
#include "client/records/Record.h"
#include "client/skills/buffs/BuffManager.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Engine::Vector3;

namespace
{

// Pools both lists into one mean, each fighter with equal weight, and gives nothing when no one
// passes, so that there is no division by zero and callers can fall back. The test sees empty
// references too and must reject them, as the position is read right after it.
std::optional<Vector3> GetMean(const ActorList& first, const ActorList& second,
                               bool (*isMeant)(const Engine::Ref<Actor>&))
{
    Vector3 sum{0};
    int count = 0;
    for (const ActorList* team : {&first, &second})
    {
        for (const auto& actor : *team)
        {
            if (isMeant(actor))
            {
                sum += actor->GetNode().GetPosition();
                ++count;
            }
        }
    }
    return count > 0 ? std::optional(sum / static_cast<float>(count)) : std::nullopt;
}

} // namespace

void DamageLinks::Add(int buffKey)
{
    ++Client::GetOrAdd(counts, buffKey);
}

void DamageLinks::Remove(int buffKey)
{
    // A key that was never added is ignored; one that falls to 0 keeps its entry, which Count
    // reports just like a missing one.
    int* const count = Client::FindKey(counts, buffKey);
    if (count != nullptr)
    {
        --*count;
    }
}

int DamageLinks::Count(int buffKey) const
{
    const int* const count = Client::FindKey(counts, buffKey);
    return count != nullptr ? *count : 0;
}

bool Fighters::IsAvatar(const Engine::Node& object)
{
    using Client::Tags;
    return std::ranges::any_of(std::array{Tags::Player, Tags::Enemy, Tags::Boss, Tags::Alliance},
                               [&object](const char* tag) { return object.GetTag() == tag; });
}

Actor* Fighters::Find(int actorId) const
{
    const auto* const actor = Client::FindKey(all, actorId);
    return actor != nullptr ? actor->Get() : nullptr;
}

ActorList Fighters::FindMonsters(int monsterId) const
{
    ActorList found;
    for (const auto& [id, actor] : all)
    {
        if (IsLiving(actor) && actor->Hero && actor->Hero->InstanceID == monsterId)
        {
            found.push_back(actor);
        }
    }
    return found;
}

std::vector<const Client::Hero*> Fighters::GetPlayerHeroes() const
{
    std::vector<const Client::Hero*> heroes;
    for (const auto& actor : players)
    {
        if (actor && actor->Hero)
        {
            heroes.push_back(actor->Hero.get());
        }
    }
    return heroes;
}

bool Fighters::CanPlayersMove() const
{
    return std::ranges::any_of(players, [](const auto& hero)
                               { return IsLiving(hero) && !hero->GetBuffManager()->CanNotMove(); });
}

Vector3 Fighters::GetTeamCentre() const
{
    const auto isThere = [](const Engine::Ref<Actor>& actor) { return static_cast<bool>(actor); };
    const auto living = GetMean(players, {}, IsLiving);
    // With two living heroes at x 2 and x 4 the centre is at x 3; once all have fallen their
    // bodies count, and an empty team gives the origin.
    return living ? *living : GetMean(players, {}, isThere).value_or(Vector3(0));
}

Vector3 Fighters::GetFightCentre() const
{
    const ActorList& enemies = GetEnemies();
    return GetMean(players, enemies, IsLiving).value_or(GetTeamCentre());
}

void Fighters::Leave(const Actor& actor)
{
    camps.Delete(actor);
    first.Delete(actor);
}

void Fighters::AddFirstTarget(Actor& actor)
{
    if (actor.Side != Side::AllSide)
    {
        first.Insert(actor);
        first.Set(first.Get(Side::Player, Side::Player), first.Get(Side::Player, Side::Enemy));
    }
}

const ActorList& Fighters::GetFirstTargets(Side attacker, Side side) const
{
    // An attacker of AllSide gets the player side's own list, whatever side is asked for.
    return attacker == Side::AllSide ? first.Get(Side::Player, Side::Player) : first.Get(attacker, side);
}

} // namespace TavGamePlay
