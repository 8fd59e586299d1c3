/*
 * Builds the heroes that a battle needs from the level, the player's data and the server's, sorted
 * into lists by the part each plays. The battle's module decides which sources serve for the
 * player's team and for the waves of enemies. Assemble has to come first: the preload list and the
 * refresh walk the heroes it made, and the preload list also reads the team soul. Refresh resets
 * the same hero objects instead of building them again.
 */
#include "client/battle/HeroRoster.h"
#include "client/base/Numbers.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/EnemyHero.h"
#include "client/heroes/PlotHero.h"
#include "client/heroes/TeamSoulHero.h"
#include "client/playerdata/BattleAttributeManager.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/playerdata/Player.h"
#include "client/records/HeroRecords.h"
#include "client/records/MapLevelItem.h"
#include "engine/core/Guard.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

namespace TavGamePlay
{

using Client::BattleSide;
using Client::InstanceDataManager;
using Client::Services;
using Client::ValueAt;
using Engine::Json;

namespace
{

constexpr int teamMember = -3; // a level's own fighter in the player's team

void Add(HeroRoster::Heroes& list, std::shared_ptr<Client::Hero> hero, BattleSide side)
{
    hero->InitHeroInfo(side);
    list.push_back(std::move(hero));
}

/// `Kind` says from which records the hero is made.
template <class Kind>
void AddNew(HeroRoster::Heroes& list, int id, BattleSide side,
            const std::function<void(Client::Hero&)>& prepare = {})
{
    // Each fighter is made inside a guard of his own, named by his id. The preparation runs before
    // he is set up for his side, and the list is touched last, so a failure on the way leaves no
    // half-made fighter in it.
    Engine::Guard(Engine::Concat("fighter ", id),
                  [&]
                  {
                      auto hero = Client::InstanceDataObject::Make<Kind>(id);
                      if (prepare)
                      {
                          prepare(*hero);
                      }
                      Add(list, std::move(hero), side);
                  });
}

template <class Kind> void AddAll(HeroRoster::Heroes& list, const std::vector<int>& ids, BattleSide side)
{
    for (const int id : ids)
    {
        AddNew<Kind>(list, id, side);
    }
}

void AddOwnTeam(HeroRoster::Heroes& list)
{
    for (const int id : Services::player->PlayerTeamIds)
    {
        // An id of the team without a hero is skipped, so the list can be shorter than the team.
        if (auto hero = InstanceDataManager::GetInstance().GetHeroByInstanceID(id))
        {
            Add(list, std::move(hero), BattleSide::Player);
        }
    }
}

/// Not built when the server keeps it as dead.
bool IsAliveInCrusade(const std::string& scene, int index)
{
    const Json left = Client::DataCenterManager::GetInstance().GetUserDataByKey(
        Engine::Concat(scene, "&&enemyInfo&&", index, "&&HP"));
    // A missing entry counts as alive, so only a stored value of 0 or less keeps an enemy out.
    return left.IsNull() || Client::Numbers::ConvertJsondataToFloat(left) > 0;
}

/// A hero of the player's own as an opponent of his.
std::shared_ptr<Client::Hero> CopyForSimulator(int id)
{
    const auto own = InstanceDataManager::GetInstance().GetHeroByInstanceID(id);
    if (!own)
    {
        return nullptr;
    }
    // Carries over identity, level, quality and battle points, with quality 0 when there is none;
    // attributes, skills, talents and the rest go in empty.
    const Json data = Json::Object({{"cid", id},
                                    {"heroId", own->ItemID},
                                    {"battlePoint", own->GetBattlePoint()},
                                    {"qualityId", own->QualityItem ? own->QualityItem->ItemID : 0},
                                    {"level", own->Level},
                                    {"attrs", Json::Array()},
                                    {"skills", Json::Object()},
                                    {"talents", Json::Object()},
                                    {"soulId", 0},
                                    {"friendshipSkill", Json::Object()},
                                    {"plate", Json::Object()}});
    return InstanceDataManager::GetInstance().InstantiateHero(data, false);
}

} // namespace

// The player's team comes before the others, as the profession bonus is worked out from it. The
// caller's list of experience cards is emptied on the way.
void HeroRoster::Assemble(const ClientBattleManager& settings, std::vector<int>& experienceCards)
{
    AssemblePlayer(experienceCards);
    AssembleEnemies(settings);
    AssembleOthers();
    teamSoul = Client::InstanceDataObject::Make<Client::TeamSoulHero>(Services::player->UID);
}

void HeroRoster::AssemblePlayer(std::vector<int>& experienceCards)
{
    using Client::EnemyHero;
    using Client::PlotHero;
    const MapLevelItem& level = battle.GetLevel();
    const auto join = [](Client::Hero& hero) { hero.VerifyActorType = teamMember; };
    const std::vector<int> cards =
        std::exchange(experienceCards, {}); // of this battle, whether it wants them or not
    switch (battle.module)
    {
    case BattleModules::PVE_Teach:
        AddAll<PlotHero>(player, level.PlayerTeam, BattleSide::Player);
        AddAll<PlotHero>(teachers, level.TeachNpc, BattleSide::Player);
        break;
    case BattleModules::PVE_Guide:
        AddAll<PlotHero>(player, level.PlayerTeam, BattleSide::Player);
        break;
    case BattleModules::PVE_UltimateTraining:
        AddAll<EnemyHero>(player, level.PlayerTeam, BattleSide::Player);
        break;
    case BattleModules::PVE_RaceChallenge:
        AddOwnTeam(player);
        for (const int id : level.NPC)
        {
            AddNew<PlotHero>(player, id, BattleSide::Player, join);
        }
        break;
    case BattleModules::PVP_Simulator:
    case BattleModules::PVE_Arena:
        AddOwnTeam(player);
        break;
    default:
        // Cards stand in for the own team: with even one card none of the player's own heroes
        // join, and without cards AddAll has nothing to do.
        if (cards.empty())
        {
            AddOwnTeam(player);
        }
        AddAll<EnemyHero>(player, cards, BattleSide::Player);
    }
    if (battle.Is(BattleModules::PVE_UltimateChallenge))
    {
        // Worked out while the list holds the team alone; the level's fighters are made and added
        // afterwards.
        Client::BattleAttributeManager::GetInstance().CalculateNPCAttributeBonus(player);
        for (const int id : level.NPC)
        {
            AddNew<EnemyHero>(player, id, BattleSide::Player, join);
        }
    }
}

void HeroRoster::AssembleEnemies(const ClientBattleManager& settings)
{
    // Start of the keys under which both crusade modules find their data; with grid 5 and enemy 2
    // the life is at crusadeData&&sceneInfo&&5&&data&&enemyInfo&&2&&HP.
    const std::string scene = Engine::Concat("crusadeData&&sceneInfo&&", settings.CrusadeGridID, "&&data");
    auto& registry = InstanceDataManager::GetInstance();
    switch (battle.module)
    {
    case BattleModules::PVE_Arena:
    {
        Heroes& team = enemies.emplace_back();
        for (const auto& [id, hero] : registry.AddCrusadeHeros(settings.ArenaEnemyData["heros"]))
        {
            Add(team, hero, BattleSide::Enemy);
        }
        break;
    }
    case BattleModules::PVP_Simulator:
    {
        Heroes& team = enemies.emplace_back();
        for (const int id : settings.PVPSimulatorEnemyIds)
        {
            if (auto hero = CopyForSimulator(id))
            {
                Add(team, std::move(hero), BattleSide::Enemy);
            }
        }
        break;
    }
    case BattleModules::PVE_Crusade_Hero:
    {
        // The wave exists before anybody is checked, so a team that is wholly dead still leaves
        // one empty wave.
        Heroes& team = enemies.emplace_back();
        for (const auto& [id, hero] : registry.AddCrusadeHeros(
                 Client::DataCenterManager::GetInstance().GetUserDataByKey(scene + "&&player&&user_hero")))
        {
            if (IsAliveInCrusade(scene, hero->CrusadeIndex))
            {
                Add(team, hero, BattleSide::Enemy);
            }
        }
        break;
    }
    default:
        for (const std::vector<int>& row : battle.GetLevel().EnemyIds)
        {
            // One wave for each row, even if nobody in it is added, so the waves stay in step with
            // the rows. The reference is used only until the next row, when enemies grows again.
            Heroes& wave = enemies.emplace_back();
            for (size_t i = 0; i < row.size(); ++i)
            {
                // Counts places in the level's row, not in the wave: if the second of three is
                // dead, the others keep 0 and 2, which match the server's keys.
                const int index = static_cast<int>(i);
                if (!battle.Is(BattleModules::PVE_Crusade_Monster) || IsAliveInCrusade(scene, index))
                {
                    AddNew<Client::EnemyHero>(wave, row[i], BattleSide::Enemy,
                                              [index](Client::Hero& hero) { hero.CrusadeIndex = index; });
                }
            }
        }
    }
}

void HeroRoster::AssembleOthers()
{
    using Client::EnemyHero;
    using Client::PlotHero;
    const MapLevelItem& level = battle.GetLevel();
    AddAll<PlotHero>(plot, level.NPCIds, BattleSide::Player);
    if (battle.Is(BattleModules::PVE_ProfessionChallenge))
    {
        Client::BattleAttributeManager::GetInstance().CalculateNPCAttributeBonus(player);
        for (const auto& row : level.ProfessionNPC)
        {
            AddNew<EnemyHero>(professionNPCs, ValueAt(row, 0), BattleSide::Player);
        }
    }

    // First number of a row of OtherIds; rows with another number are passed over. For 1 and 2 the
    // rest of the row is hero ids, so 1, 501, 502 asks for two hostages.
    enum Parts
    {
        Hostages = 1,
        Escorted = 2,
        Thief = 4
    };
    for (const std::vector<int>& row : level.OtherIds)
    {
        const int part = ValueAt(row, 0);
        if (part == Hostages)
        {
            AddAll<PlotHero>(hostages, {row.begin() + 1, row.end()}, BattleSide::Player);
        }
        else if (part == Escorted)
        {
            AddAll<EnemyHero>(stratagem, {row.begin() + 1, row.end()}, BattleSide::Enemy);
        }
        else if (part == Thief)
        {
            // Thief, row of enemies, second of birth, path, hero, and what the thief itself reads.
            Heroes& gang = Client::GetOrAdd(thieves, ValueAt(row, 1));
            // Shows whether AddNew got its thief in. Only then is the row kept, so that entry i of
            // thiefRows belongs to thief i of the same gang.
            const size_t count = gang.size();
            AddNew<PlotHero>(gang, ValueAt(row, 4), BattleSide::Enemy);
            if (gang.size() > count)
            {
                Client::GetOrAdd(thiefRows, ValueAt(row, 1)).push_back(row);
            }
        }
    }
    for (const std::vector<double>& row : level.NpcData)
    {
        AddNew<PlotHero>(bossBattle, Engine::ToInt(ValueAt(row, 0)), BattleSide::Player);
    }
}

// Needs the team soul from Assemble, whose skills are listed apart because ForAll does not visit
// it. The flag passed to Require is true only for heroes of the player's own.
void HeroRoster::ListForPreload(BattlePreparation& preparation) const
{
    for (const auto& [id, skill] : teamSoul->Skills)
    {
        preparation.Require(preparation.PreloadSkillData, id, false);
    }
    for (const auto& [group, ids] : Client::BattleAttributeManager::GetInstance().EnemyTeamSkills)
    {
        for (const int id : ids)
        {
            preparation.Require(preparation.PreloadSkillData, id, false);
        }
    }
    ForAll(
        [&preparation](const Client::Hero& hero)
        {
            preparation.Require(preparation.PreloadAvatarData, hero.Item->ItemCID, hero.IsMyHero());
            for (const int skill : hero.UsingSkills)
            {
                preparation.Require(preparation.PreloadSkillData, skill, hero.IsMyHero());
            }
        });
}

// Const for the lists, not for the heroes they point to, which are reset in place. The player's
// own heroes restart with the level they have now; all others are cleared and configured anew.
void HeroRoster::Refresh() const
{
    const auto refresh = [this](Client::Hero& hero)
    {
        if (hero.IsMyHero())
        {
            const auto own = InstanceDataManager::GetInstance().GetHeroByInstanceID(hero.InstanceID);
            hero.Level = own ? own->Level : hero.Level; // the last fight may have raised him
            hero.Restart(hero.Side);
            return;
        }
        hero.ClearBattleData();
        hero.ConfigRecommandAttributes(); // part of what was just cleared
        // Compared by address, as two fighters may be made from the same record id.
        const bool isEscorted =
            std::ranges::any_of(stratagem, [&hero](const auto& one) { return one.get() == &hero; });
        if (!isEscorted || hero.GetHP() <= 0) // he walks on with his wounds, unless he fell
        {
            hero.ResetHeroHp();
        }
    };
    ForAll(refresh);
}

// Visits the plain lists first, then the thieves, then the waves of enemies. Entries are
// dereferenced unchecked, so no list may hold an empty pointer.
template <class Action> void HeroRoster::ForAll(Action action) const
{
    const auto all = [&action](const Heroes& heroes)
    {
        for (const auto& hero : heroes)
        {
            action(*hero);
        }
    };
    for (const Heroes* heroes :
         {&player, &teachers, &plot, &professionNPCs, &hostages, &bossBattle, &stratagem})
    {
        all(*heroes);
    }
    for (const auto& [row, gang] : thieves)
    {
        all(gang);
    }
    std::ranges::for_each(enemies, all);
}

} // namespace TavGamePlay
