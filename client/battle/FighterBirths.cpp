/*
 * Makes the fighters of a battle from templates, enters them in its lists, places them and starts
 * their births. Make creates and registers an actor, Await announces him to the battle's count of
 * expected avatars, and Begin runs the birth under a guard and has Forget undo everything if it
 * fails. BirthAll takes this path for those present from the start; summons, traps and thieves
 * take it during the fight. Await has to follow a successful Make, since a count raised for an
 * actor who does not exist would never be given back.
 */
#include "client/battle/FighterBirths.h"
#include "client/actors/body/CircleWalk.h"
#include "client/actors/special/StratagemActor.h"
#include "client/actors/special/SummonActor.h"
#include "client/actors/special/TeamSoulActor.h"
#include "client/actors/special/ThiefActor.h"
#include "client/assets/PoolManager.h"
#include "client/base/GroundPlane.h"
#include "client/base/Numbers.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattleField.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BattleReport.h"
#include "client/battle/BossCircle.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/Ground.h"
#include "client/battle/HeroRoster.h"
#include "client/battle/WaveDirector.h"
#include "client/battle/WayPoints.h"
#include "client/heroes/EnemyHero.h"
#include "client/heroes/TeamSoulHero.h"
#include "client/playerdata/Player.h"
#include "client/records/HeroRecords.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"

namespace TavGamePlay
{

using Client::GroundPlane;
using Client::Services;
using Client::Tags;
using Client::ValueAt;
using Engine::Vector3;

namespace
{

constexpr auto thieves = "thieves"; // the routine that sends them

/// The report's codes for who belongs to no ordinary team.
enum Owner
{
    Npc = -1,
    Helper = -2,
    TeamMember = -3,
    TeamSoul = -4
};

/// On the ground there, at whatever height a shot strikes or a target soars. Who would be born where there is
/// none begins with the other fighter.
Vector3 FindBirthPlace(Vector3 wanted, const Actor& other)
{
    const Vector3 own = other.GetNode().GetPosition();
    // The search starts from the other fighter's height. With a wanted place of (4, 9, 2), the
    // other at height 1 and ground at 0.5, the result is (4, 0.5, 2).
    const auto ground = FindGround({wanted.x, own.y, wanted.z});
    return ground ? Vector3(wanted.x, *ground, wanted.z) : own;
}

bool IsKnown(int monster)
{
    return Client::StaticConfigManager::GetInstance().Find(
               &Client::StaticConfigManager::GetMapEnemyItemByItemID, monster) != nullptr;
}

/// Of a way, if there is one.
template <class Way> void PlaceAtStart(Engine::Node& node, const Way* way)
{
    // Without a way, a first point or its node, the fighter stays where he is.
    if (way != nullptr && !way->WayPointsList.empty() && way->WayPointsList[0].WPGo)
    {
        node.SetPosition(way->WayPointsList[0].WPGo->GetPosition());
        node.SetRotation(way->WayPointsList[0].WPGo->GetRotation());
    }
}

const char* GetTagOfSummoned(const Actor& owner)
{
    const std::string& tag = owner.GetNode().GetTag();
    // What is returned is the constant and not the owner's string, so the pointer stays valid
    // whatever becomes of the owner.
    for (const char* kept : {Tags::Player, Tags::Enemy, Tags::Alliance, Tags::Hostage, Tags::Npc})
    {
        if (tag == kept)
        {
            return kept;
        }
    }
    return owner.Side == Client::BattleSide::Player ? Tags::Player
                                                    : Tags::Enemy; // the soul has none, and no second boss
}

} // namespace

FighterBirths::FighterBirths(ClientBattleManager& client, BattleManager& battle,
                             const BaseTemplates& templates)
    : client(client), battle(battle), templates(templates)
{
}

template <class T> T* FighterBirths::Make(const std::shared_ptr<Engine::Template>& source, const Part& part)
{
    // The number is spent even if no actor comes of it: when 7 fails, the next one is 8.
    const int id = nextId++;
    T* actor = nullptr;
    if (source)
    {
        // Inactive at first, so that name, tag, id and the entry in the list of all fighters are
        // in place before the node is switched on below.
        Engine::Node& node = source->InstantiateInactive();
        node.SetName(Engine::Concat(part.name, id));
        node.SetTag(part.tag);
        actor = node.Get<T>();
        // A template without the wanted component would otherwise leave a stray node in the scene.
        if (actor == nullptr)
        {
            node.Destroy();
        }
    }
    if (actor == nullptr)
    {
        Engine::Log::Error(
            Engine::Concat("the template of ", part.name, id, " is missing or makes no fighter"));
        return nullptr;
    }
    actor->ActorId = id;
    battle.fighters.all.emplace_back(id, actor);
    actor->GetNode().SetActive(true);
    return actor;
}

/// A battle waits for exactly those who were announced here.
std::function<void(Actor*)> FighterBirths::Await(const Part& part, const Ready& ready)
{
    if (part.isAwaited)
    {
        ++battle.Preload_Avatar_Count;
    }
    // The flag is shared by all copies of this callback. Should a birth report itself ready and
    // then fail, Begin calls it a second time, and the count must still go down only once.
    const auto born = [this, ready, isAwaited = std::make_shared<bool>(part.isAwaited)](Actor* actor)
    {
        // A null actor stands for a failed birth: there is nobody to make ready, but the wait for
        // him has to end all the same.
        if (ready && actor != nullptr)
        {
            ready(*actor);
        }
        if (std::exchange(*isAwaited, false))
        {
            battle.RefreshAvatarLoadedState();
        }
    };
    return battle.phase.InThisBattle(born);
}

// False means that the actor is gone, so a caller must not touch him afterwards. Births for which
// the battle does not wait pass no callback.
bool FighterBirths::Begin(Actor& actor, const std::function<void()>& birth,
                          const std::function<void(Actor*)>& awaited)
{
    if (Engine::Guard(Engine::Concat("the birth of ", actor.GetNode().GetName()), birth))
    {
        return true;
    }
    // Forget comes before the callback, because the callback may end the wait, and by then the
    // failed fighter must not be in the lists any more.
    Forget(actor);
    if (awaited)
    {
        awaited(nullptr);
    }
    return false;
}

// Undoes a birth that stopped at an unknown point. He may have joined his team already or not, so
// the lists are searched without expecting to find him.
void FighterBirths::Forget(Actor& actor)
{
    const auto isMeant = [&actor](const Engine::Ref<Actor>& one) { return one == &actor; };
    for (ActorList* list :
         {&battle.fighters.players, &battle.fighters.allies, &client.HostageTeam, &client.SummonTeam,
          &client.BossBattleHostageTeam, &client.TeachModeNPC, &client.Stratagem})
    {
        std::erase_if(*list, isMeant);
    }
    std::erase_if(battle.fighters.all, [&](const auto& one) { return isMeant(one.second); });
    battle.fighters.Leave(actor);
    // Fetched before DestorySelf, as the actor should not be asked for it afterwards.
    const Engine::Ref<Engine::Node> node = actor.GetNode();
    // Ending a half-born actor can fail as well; under its own guard, the node is still destroyed
    // after that.
    Engine::Guard("the end of a failed birth", [&] { actor.DestorySelf(); });
    if (node)
    {
        node->Destroy();
    }
}

void FighterBirths::Report(const Actor& actor, const Part& part, const Client::Hero& hero)
{
    if (!part.isReported)
    {
        return;
    }
    // A hero of the team is recognised only where the part names no owner: owner 0 with the type
    // TeamMember is reported as -3, owner 0 with another type as 0. An owner that is set, such as
    // -1, goes out unchanged.
    const bool isTeamMember = part.owner == 0 && hero.VerifyActorType == TeamMember;
    client.GetReport().AddBirth(actor, isTeamMember ? static_cast<int>(TeamMember) : part.owner);
}

// Prepare runs before the actor's own birth and ready when that birth calls back, so what the
// birth itself must find belongs into prepare. Null means that there is no fighter, and callers
// who want to place him have to check for it.
ClientActor* FighterBirths::Birth(const Part& part, const std::shared_ptr<Client::Hero>& hero,
                                  const Ready& prepare, const Ready& ready)
{
    auto* const actor = Make<ClientActor>(templates.hero, part);
    if (actor == nullptr)
    {
        return nullptr;
    }
    const auto born = Await(part, ready);
    const auto birth = [&]
    {
        if (prepare)
        {
            prepare(*actor);
        }
        // Only enemy heroes who fight on the enemy's side are checked, and this happens before the
        // birth.
        if (const auto enemy = std::dynamic_pointer_cast<Client::EnemyHero>(hero);
            enemy && part.side == Side::Enemy)
        {
            enemy->CheckBigSecretAuraSkills(part.tag);
        }
        actor->Birth(part.side, actor->ActorId, hero, part.hasParticles, born);
        // Within the guarded step and behind the birth, so that a birth that fails is not
        // reported.
        Report(*actor, part, *hero);
    };
    return Begin(*actor, birth, born) ? actor : nullptr;
}

void FighterBirths::BirthAll()
{
    const HeroRoster& heroes = client.GetHeroes();
    // Without this extra one, a first hero who is ready at once could bring the count down to zero
    // while the others are not announced yet. With two heroes it goes 1, 2, 3, and the refresh at
    // the end of this method gives the extra one back.
    ++battle.Preload_Avatar_Count; // until all are on their way
    for (const auto& hero : heroes.player)
    {
        // Passed as ready, so a hero enters the players' list only once his birth has called back.
        const auto join = [this](Actor& actor)
        {
            actor.IsMyActor = true;
            battle.fighters.players.emplace_back(actor);
        };
        if (hero->VerifyActorType == TeamMember)
        {
            // Counting is switched on before the hero is born, so that nothing he deals or takes
            // is missed.
            client.InsertBattleDamageStatistics(hero->CharacterItem->ItemID);
        }
        Birth({.name = Tags::Player, .tag = Tags::Player, .hasParticles = true, .isAwaited = true}, hero,
              join);
    }
    BirthHelpers();
    if (battle.IsHeroesAgainstHeroes())
    {
        client.GetWaves().PlaceHeroes();
    }
    else
    {
        client.GetWaves().PlaceFirstWaves();
    }
    for (const auto& hero : heroes.hostages)
    {
        Birth({.name = Tags::Hostage, .tag = Tags::Hostage, .isAwaited = true, .owner = Npc}, hero,
              [this](Actor& actor) { client.HostageTeam.emplace_back(actor); });
    }
    BirthBossHelpers();
    BirthEscorted();
    BirthTeamSoul();
    battle.RefreshAvatarLoadedState();
}

/// Hidden until a lesson or a story brings them in.
void FighterBirths::BirthHelpers()
{
    const HeroRoster& heroes = client.GetHeroes();
    for (const auto& hero : heroes.teachers)
    {
        // The node is switched off only when the birth has called back, since Make has activated
        // it and the birth runs on an active node. Nobody here is awaited, so the battle can begin
        // without them.
        const auto wait = [this](Actor& actor)
        {
            client.TeachModeNPC.emplace_back(actor);
            actor.GetNode().SetActive(false);
        };
        // IsMyActor is set in prepare, so the birth already sees it.
        Birth(
            {.name = Tags::Npc, .tag = Tags::Player, .owner = Npc}, hero,
            [](Actor& actor) { actor.IsMyActor = true; }, wait);
    }
    for (const auto& hero : heroes.plot)
    {
        const auto wait = [this](Actor& actor)
        {
            // Entered with the hero's ItemID, so that one of them can be found by his number.
            battle.fighters.waiting.emplace_back(actor.Hero->ItemID, actor);
            actor.GetNode().SetActive(false);
        };
        Birth({.name = Tags::Npc, .tag = "", .owner = Npc}, hero, {}, wait);
    }
}

void FighterBirths::PlaceRoundBoss(Actor& actor, float angle, float distance) const
{
    const auto& boss = battle.circle.boss;
    // Without a boss there is no centre, and the fighter stays where he was born.
    if (!boss)
    {
        return;
    }
    // The angle is measured from the world's z axis and not from where the boss looks. For a boss
    // at (10, 0, 5), angle 0 and distance 4 give (10, 0, 9).
    const Vector3 place =
        boss->GetNode().GetPosition() + Engine::AngleAxis(angle, {0, 1, 0}) * Vector3(0, 0, distance);
    actor.GetNode().SetPosition(place);
    actor.GetNode().SetRotation(GroundPlane::LookRotationForXZ(boss->GetNode().GetPosition(), place));
    // The locator has to move along with the node, and the circling takes its place last, when
    // both stand where they belong.
    if (actor.PositionLocator)
    {
        actor.PositionLocator->SetPosition(place);
        actor.GetCircling().TakePlace(boss->GetNode().GetPosition());
    }
}

void FighterBirths::BirthBossHelpers()
{
    const auto& rows = battle.GetLevel().NpcData;
    const auto& heroes = client.GetHeroes().bossBattle;
    for (size_t i = 0; i < heroes.size(); ++i)
    {
        // Row i belongs to hero i; column 1 is the angle and column 2 the distance. A missing row
        // or column counts as 0, so short level data does not read past the end.
        const auto get = [&](size_t column)
        { return i < rows.size() && column < rows[i].size() ? static_cast<float>(rows[i][column]) : 0; };
        ClientActor* const actor =
            Birth({.name = Tags::Npc, .tag = Tags::Npc, .isAwaited = true, .owner = Npc}, heroes[i],
                  [this](Actor& one) { client.BossBattleHostageTeam.emplace_back(one); });
        if (actor != nullptr)
        {
            PlaceRoundBoss(*actor, get(1), get(2));
        }
    }
}

// These allies are not awaited. Like the boss's helpers they match their rows by index, but their
// distance comes from the hero and not from the row.
void FighterBirths::BirthProfessionAllies()
{
    const auto& rows = battle.GetLevel().ProfessionNPC;
    const auto& heroes = client.GetHeroes().professionNPCs;
    for (size_t i = 0; i < heroes.size(); ++i)
    {
        ClientActor* const actor =
            Birth({.name = Tags::Alliance, .tag = Tags::Alliance, .owner = Helper}, heroes[i],
                  [this](Actor& one) { battle.fighters.allies.emplace_back(one); });
        if (actor != nullptr)
        {
            const float angle = i < rows.size() && rows[i].size() > 1 ? static_cast<float>(rows[i][1]) : 0;
            const float bossRadius = battle.circle.boss ? battle.circle.boss->ActorRadius() : 0;
            // Distance is measured from the boss's centre, so his radius is added to the reach: a
            // range of 3 and a radius of 1.5 place the ally 4.5 away, just able to strike the rim.
            PlaceRoundBoss(*actor, angle, heroes[i]->GetAttackRange() + bossRadius);
        }
    }
}

void FighterBirths::BirthEscorted()
{
    // The escorted are born on the enemy's side although their tag is Npc, and are reported as
    // Helper, -2.
    const Part part{
        .name = Tags::Npc, .tag = Tags::Npc, .side = Side::Enemy, .isAwaited = true, .owner = Helper};
    for (const auto& hero : client.GetHeroes().stratagem)
    {
        auto* const actor = Make<StratagemActor>(templates.stratagem, part);
        if (actor == nullptr)
        {
            continue;
        }
        // Listed and placed before the birth, so that it starts from the beginning of the path.
        // Should it fail, Forget takes the entry out again.
        client.Stratagem.emplace_back(actor);
        PlaceAtStart(actor->GetNode(), client.GetField().GetStratagemPath());
        const auto born = Await(part, {});
        const auto birth = [&]
        {
            actor->BirthStratagemPlayer(part.side, actor->ActorId, hero, born);
            Report(*actor, part, *hero);
        };
        Begin(*actor, birth, born);
    }
}

void FighterBirths::BirthTeamSoul()
{
    const auto& hero = client.GetHeroes().teamSoul;
    const Part part{.name = "TeamSoulActor_", .tag = "", .isAwaited = true, .owner = TeamSoul};
    // A team without a soul is ordinary, so Make is not even called then and logs no error.
    auto* const soul = hero ? Make<TeamSoulActor>(templates.teamSoul, part) : nullptr;
    if (soul == nullptr)
    {
        return;
    }
    client.TeamSoulActor = soul;
    soul->IsMyActor = true;
    const auto born = Await(part, {});
    const auto birth = [&]
    {
        soul->Birth(part.side, soul->ActorId, hero, born);
        // The soul is awakened after its birth and in the same guarded step, so a failure here
        // also removes it and ends the wait.
        soul->AwakenSoul();
        Report(*soul, part, *hero);
    };
    Begin(*soul, birth, born);
}

// During the fight.

/// Whoever is summoned may summon others of his kind, and they do, too.
bool FighterBirths::MaySummon(int monster) const
{
    constexpr size_t most = 50; // at a time
    // Summons of both sides and traps share this list, so they share the limit: with 49 there is
    // room for one more, with 50 there is none.
    const bool hasRoom = client.SummonTeam.size() < most;
    if (!hasRoom)
    {
        Client::StaticConfigManager::GetInstance().TellOnce(
            Engine::Concat("monster ", monster, ", as too many are summoned already"));
    }
    return hasRoom && IsKnown(monster);
}

// A row 0, 501, 2, 0, 10, 1, 0, 0 brings hero 501 for 10 seconds, 2 away from the target at angle
// 0, with his bar shown and on the attacker's side.
void FighterBirths::InstantiateSummonTeam(Actor& attacker, Actor& target, const std::vector<double>& row,
                                          Vector3 position, int skillLevel)
{
    // Kind, hero, distance, angle, seconds, where; and whether its bar is hidden and it joins the other side.
    enum Where
    {
        BesideTarget = 1,
        AtWarhead
    };
    // Asked before anything is made, so a refused summon leaves no node behind and spends no id.
    if (!MaySummon(Engine::ToInt(ValueAt(row, 1))))
    {
        return;
    }
    const int where = Engine::ToInt(ValueAt(row, 5));
    Vector3 place{0};
    if (where == AtWarhead)
    {
        place = FindBirthPlace(position, attacker);
    }
    else if (where == BesideTarget)
    {
        const Engine::Node& node = target.GetNode();
        // The target's rotation is applied last, so the angle counts from where the target faces:
        // at angle 0 the place lies on its own z axis.
        const Vector3 beside = node.GetRotation() *
                               Engine::AngleAxis(static_cast<float>(ValueAt(row, 3)), {0, 1, 0}) *
                               Vector3(0, 0, static_cast<float>(ValueAt(row, 2)));
        place = FindBirthPlace(node.GetPosition() + beside, target);
    }
    auto* const actor =
        Make<SummonActor>(templates.summon, {.name = "Summon_", .tag = GetTagOfSummoned(attacker)});
    if (actor == nullptr)
    {
        return;
    }
    // Place and rotation are set before the birth, so that it already finds them.
    actor->GetNode().SetPosition(place);
    actor->GetNode().SetRotation(attacker.GetNode().GetRotation());
    const auto birth = [&]
    {
        // Listed before the birth, so he already counts towards the limit if the birth itself
        // leads to further summons.
        client.SummonTeam.emplace_back(actor);
        actor->Birth(attacker, Engine::ToInt(ValueAt(row, 1)), actor->ActorId,
                     static_cast<float>(ValueAt(row, 4)), ActorType::Summon, ValueAt(row, 6) == 1, skillLevel,
                     ValueAt(row, 7) == 1);
    };
    if (!Begin(*actor, birth))
    {
        return;
    }
    ShowBirth(*actor);
    // Only when the team circles a boss does a summoned fighter need a place on the circle, too.
    if (battle.phase.mode == BattleModes::BattleMode_B && battle.circle.boss)
    {
        actor->GetCircling().TakePlace(battle.circle.boss->GetNode().GetPosition());
    }
}

// The row is read differently from that of a summoned fighter: column 1 is the hero, column 2 the
// seconds, and everything from column 3 on an effect. A row 0, 620, 8, 31, 32 sets hero 620 for 8
// seconds with the effects 31 and 32.
void FighterBirths::InstantiateSummonTrap(Actor& attacker, Vector3 position, const std::vector<double>& row)
{
    if (!MaySummon(Engine::ToInt(ValueAt(row, 1))))
    {
        return;
    }
    auto* const actor =
        Make<SummonActor>(templates.summon, {.name = "Summon_", .tag = GetTagOfSummoned(attacker)});
    if (actor == nullptr)
    {
        return;
    }
    actor->GetNode().SetPosition(FindBirthPlace(position, attacker));
    actor->GetNode().SetRotation(GroundPlane::LookRotationForXZ(attacker.GetNode().GetPosition(), position));
    const auto birth = [&]
    {
        client.SummonTeam.emplace_back(actor);
        actor->Birth(attacker, Engine::ToInt(ValueAt(row, 1)), actor->ActorId,
                     static_cast<float>(ValueAt(row, 2)), ActorType::Trap, false, 0, false);
    };
    if (!Begin(*actor, birth))
    {
        return;
    }
    // Make gives the actor no hero, so the effects can only be added after the birth. They come
    // before Join, so that the trap is complete when it enters the fight.
    for (size_t i = 3; i < row.size(); ++i)
    {
        actor->Hero->SummonTrapEffectIds.push_back(Engine::ToInt(row[i]));
    }
    battle.fighters.Join(*actor);
    ShowBirth(*actor);
}

void FighterBirths::ShowBirth(const Actor& actor)
{
    const std::string& path = actor.Hero->CharacterItem->BirthParticleFX;
    if (!path.empty())
    {
        // The effect may arrive late or not at all. The callback captures nothing, so it does not
        // matter whether the fighter still exists by then.
        const auto shown = [](Engine::Node* effect)
        {
            if (effect != nullptr)
            {
                Client::PoolManager::GetInstance().Store(effect, 3);
            }
        };
        Client::PoolManager::GetInstance().InstantiateTemplate(shown, path, actor.GetNode().GetPosition(),
                                                               actor.GetNode().GetRotation());
    }
}

void FighterBirths::SendThieves(int row)
{
    // Ends a chain that is still running, since two at once would mix their thieves.
    StopThieves();
    SendThief(row, 0, 0);
}

void FighterBirths::StopThieves()
{
    // Cancels only those who are still to come; thieves already born go on.
    client.StopRoutines(thieves);
}

// Sends one thief and then calls itself for the next, so at most one of a chain is waiting at a
// time. The chain ends where either the heroes or their rows run out, or at once when the level
// has none for this row.
void FighterBirths::SendThief(int row, size_t index, int lastTime)
{
    const HeroRoster& heroes = client.GetHeroes();
    const auto* const gang = Client::FindKey(heroes.thieves, row);
    const auto* const rows = Client::FindKey(heroes.thiefRows, row);
    if (gang == nullptr || rows == nullptr || index >= gang->size() || index >= rows->size())
    {
        return;
    }
    const std::vector<int>& thief = (*rows)[index];
    // Column 2 is the time of arrival and column 3 the path; either counts as 0 when the row is
    // too short.
    const int time = thief.size() > 2 ? thief[2] : 0;
    // Everything is captured by value, because this runs after SendThief has returned.
    const auto arrive = [this, row, index, time, thief, hero = (*gang)[index]]
    {
        const Part part{.name = Tags::Npc, .tag = Tags::Npc, .side = Side::Enemy, .owner = Helper};
        if (auto* const actor = Make<ThiefActor>(templates.thief, part))
        {
            PlaceAtStart(actor->GetNode(), client.GetField().GetThiefPath(thief.size() > 3 ? thief[3] : 0));
            // Runs when the birth calls back: he is reported first, then starts to move, joins the
            // fighters and is announced last. The cast holds because this callback is only given
            // to the ThiefActor made above.
            const auto born = [this, part](Actor& one)
            {
                Report(one, part, *one.Hero);
                static_cast<ThiefActor&>(one).StartMove();
                battle.fighters.Join(one);
                one.AnnounceBirth();
            };
            const auto awaited = Await(part, born);
            Begin(*actor,
                  [&] { actor->BirthThiefPlayer(part.side, actor->ActorId, hero, thief, false, awaited); });
        }
        // Outside the condition, so a thief who could not be made does not hold up those behind
        // him.
        SendThief(row, index + 1, time);
    };
    // Times count from the start of the gang, so each wait is the difference to the one before: 2,
    // 5, 5 gives waits of 2, 3 and 0. A time earlier than its predecessor's would be negative and
    // becomes 0. The routine's name lets StopThieves find it.
    battle.phase.CallLater(client, static_cast<float>(std::max(time - lastTime, 0)), arrive, thieves);
}

} // namespace TavGamePlay
