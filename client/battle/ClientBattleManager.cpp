/*
 * Leads a battle of the device from preloading to its result, and leaves most of the work to
 * helpers that belong to one attempt. ClearBattleData replaces these helpers as a whole, while the
 * roster and the field outlast a replay. A first fight goes through PreparePreloadResources,
 * SetupBattleField and ReadyToBattle; a replay is set up by SetupBattleFieldPlayAgain instead.
 * During the fight, physics steps, deaths and the end of a boss introduction are passed on to the
 * course, the circling team and the tasks. MissionAccomplished halts everybody and gives the
 * status to the result sender, once in each attempt.
 */
#include "client/battle/ClientBattleManager.h"
#include "client/actors/special/StratagemActor.h"
#include "client/assets/AssetLoader.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleCourse.h"
#include "client/battle/BattleField.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BattleReport.h"
#include "client/battle/BattleStars.h"
#include "client/battle/BossCircle.h"
#include "client/battle/CirclingTeam.h"
#include "client/battle/FighterBirths.h"
#include "client/battle/Fighters.h"
#include "client/battle/HeroRoster.h"
#include "client/battle/MapTasks.h"
#include "client/battle/ResultSender.h"
#include "client/battle/Revivals.h"
#include "client/battle/WaveDirector.h"
#include "client/config/GlobalSetting.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/playerdata/BattleAttributeManager.h"
#include "client/playerdata/Player.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/render/camera/GameCameras.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/story/StoryCommandManager.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/core/WhenAll.h"
#include "engine/scene/Template.h"

namespace TavGamePlay
{

using Client::Services;
using TavNotification::Events;

namespace
{

// Skips empty entries, the dead, and actors of another class. It walks over the list itself, so
// the action must not add to it or remove from it.
template <class Action> void ForStratagem(const ActorList& escorted, Action action)
{
    for (const auto& one : escorted)
    {
        if (auto* actor = IsLiving(one) ? dynamic_cast<StratagemActor*>(one.Get()) : nullptr)
        {
            action(*actor);
        }
    }
}

} // namespace

// The templates belong to the manager and not to an attempt, because the births of each attempt
// hold a reference to them.
ClientBattleManager::ClientBattleManager() : baseTemplates(std::make_unique<BaseTemplates>()) {}
ClientBattleManager::~ClientBattleManager() = default;

void ClientBattleManager::OnCreated()
{
    // Must be set before the reset, which builds the helpers round *battle.
    battle = Services::battleManager;
    ClearBattleData(false);
}

void ClientBattleManager::OnEnabled()
{
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    bus.AddWhileOn<&ClientBattleManager::OnActorIsDead>(Events::ACTOR_IS_DEAD, *this);
    bus.AddWhileOn<&ClientBattleManager::OnBossIntroduceEnd>(Events::BOSS_INTRODUCE_END, *this);
}

// Preparation.

void ClientBattleManager::PreparePreloadResources(std::function<void()> callBackFunc)
{
    auto& bonuses = Client::BattleAttributeManager::GetInstance();
    // The reset comes first: it empties the damage statistics, the attempt and the attribute
    // manager, so whatever the next lines fill in would be lost if it ran after them.
    ClearBattleData(false);
    BeginAttempt();
    bonuses.CalculateBattleTeamAttributes();
    bonuses.CalculateMapLevelAttributes();
    heroes->Assemble(*this, experienceCards);
    heroes->ListForPreload(*battle);
    PreloadActorBaseAsset(std::move(callBackFunc));
}

/// What a first fight and each replay start with.
void ClientBattleManager::BeginAttempt()
{
    IsInTeachGuide = battle->IsTaught();
    TavRender::GameCameras::ResetCameraState();
    Services::battleManager->GetClock().speed = Client::BattleAttributeManager::GetTimingSpeed();
    attempt->report->Begin();
    // Each hero of the player's team gets his entry before the fight, since damage is counted for
    // listed ids alone.
    for (const int id : Services::player->PlayerTeamIds)
    {
        InsertBattleDamageStatistics(id);
    }
    attempt->tasks->Begin();
}

void ClientBattleManager::PreloadActorBaseAsset(std::function<void()> callBack)
{
    // Each path is paired with the member that its template goes to, so one callback serves all
    // rows. A further base needs a row here and a member in BaseTemplates.
    const std::pair<const char*, std::shared_ptr<Engine::Template> BaseTemplates::*> bases[] = {
        {"TavPrefabs/Avatar/HeroBase.prefab", &BaseTemplates::hero},
        {"TavPrefabs/Avatar/ThiefBase.prefab", &BaseTemplates::thief},
        {"TavPrefabs/Avatar/StratagemBase.prefab", &BaseTemplates::stratagem},
        {"TavPrefabs/Avatar/TeamSoulBase.prefab", &BaseTemplates::teamSoul},
        {"TavPrefabs/Avatar/SummonHeroBase.prefab", &BaseTemplates::summon}};
    Engine::WhenAll all(battle->phase.InThisBattle(std::move(callBack)));
    for (const auto& [path, base] : bases)
    {
        // The member pointer is copied into the callback, because the table is gone when this
        // method returns and a load may end later. An asset that is no template leaves a null
        // pointer in its member, and still counts as arrived.
        const auto loaded =
            [this, base = base, arrived = all.Add()](const std::shared_ptr<Engine::Asset>& asset)
        {
            (*baseTemplates).*base = std::dynamic_pointer_cast<Engine::Template>(asset);
            arrived();
        };
        Client::AssetLoader::LoadAssetAsync(path, loaded, Client::AssetUnloadMode::Resident);
    }
}

void ClientBattleManager::SetupBattleField()
{
    battle->phase.Enter(BattleStates::StandBy);
    field->Find();
    battle->ConfigTeamLocator();
    // Registered before the births begin, so that avatars which are there at once do not go
    // unnoticed.
    battle->RegisterAvatarLoadedCallBack([this] { battle->PreloadBattleUI(); });
    GetBirths().BirthAll();
}

// Roster and field are still those of the first fight, so they are refreshed and restarted where
// the first set-up assembles and searches. The births run again in full, and lead to
// ReadyToPlayAgain when the avatars are loaded.
void ClientBattleManager::SetupBattleFieldPlayAgain()
{
    BeginAttempt();
    heroes->Refresh();
    battle->phase.Enter(BattleStates::StandBy);
    field->Restart();
    battle->ConfigTeamLocator();
    battle->RegisterAvatarLoadedCallBack([this] { battle->ReadyToPlayAgain(); });
    GetBirths().BirthAll();
}

void ClientBattleManager::ReadyToBattle()
{
    GetCourse().Begin();
}

void ClientBattleManager::ClearBattleData(bool isPlayAgain)
{
    // Assigns a fresh value to the base part of this object. A new member of ClientBattleData is
    // thus reset by itself, while one of the manager needs its own line below.
    static_cast<ClientBattleData&>(*this) = {};
    if (battle)
    {
        battle->phase.Enter(BattleStates::None);
        battle->phase.isReplay = isPlayAgain;
    }
    status = BattleStatus::None;
    escapedThieves = 0;
    isTeachDefeated = false;
    StopAllRoutines();
    Client::BattleAttributeManager::GetInstance().ClearBattleData(isPlayAgain);
    // A replay keeps the roster and the field.
    if (!isPlayAgain)
    {
        heroes = std::make_unique<HeroRoster>(*battle);
        field = std::make_unique<BattleField>(*battle);
    }
    // The old helpers live on until the next reset, so one that is still at work when a reset is
    // called does not lose its object under its feet.
    lastAttempt = std::move(attempt);
    // The attempt is empty until all helpers are built, so their constructors must not ask the
    // manager for one another. The order in the braces has to follow the members of Attempt.
    attempt = std::make_unique<Attempt>(Attempt{
        std::make_unique<FighterBirths>(*this, *battle, *baseTemplates),
        std::make_unique<WaveDirector>(*this, *battle), std::make_unique<BattleCourse>(*this, *battle),
        std::make_unique<ResultSender>(*this, *battle), std::make_unique<BattleReport>(*battle),
        std::make_unique<CirclingTeam>(*this, *battle), std::make_unique<MapTasks>(*this, *battle)});
}

bool ClientBattleManager::CanTurnTeam() const
{
    // TurnTeam does not test this itself, so it is for the caller to ask first.
    return battle->phase.GetState() == BattleStates::CheckPointBattle;
}

void ClientBattleManager::TurnTeam(float angle)
{
    GetCirclingTeam().Move(angle);
}

void ClientBattleManager::StopTeam()
{
    GetCirclingTeam().Stop();
}

void ClientBattleManager::OnFixedStep()
{
    // Between battles the helpers exist but rest. In a battle the course takes its step before the
    // team does.
    if (battle->type != BattleTypes::None)
    {
        GetCourse().OnFixedStep();
        GetCirclingTeam().OnFixedStep();
    }
}

void ClientBattleManager::EndBattle()
{
    TavRender::GameCameras::ResetCameraState();
    // Leaves new, unused helpers behind rather than none, so that later calls still find them.
    ClearBattleData(false);
    TavRender::LumoplayRenderMasterControlAgent::BlurMainCamera(false);
}

// Course.

void ClientBattleManager::OnActorIsDead(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    if (!battle->IsClientBattle())
    {
        return;
    }
    // An event without an id is looked up as 0. When no fighter is found, the two steps that need
    // one are left out, yet the course and the tasks still hear of the death.
    Actor* const actor =
        battle->fighters.Find(arguments->Data.Get(TavNotification::EventKeys::ActorId).value_or(0));
    if (actor != nullptr)
    {
        battle->fighters.RemoveFirstTarget(*actor);
        battle->GetRevivals().OnFallen(*actor);
    }
    GetCourse().OnActorIsDead(actor);
    GetTasks().CheckEnemyDeaths();
}

void ClientBattleManager::OnBossIntroduceEnd(Engine::Object*, TavNotification::TavEventArgs*)
{
    GetCourse().OnBossIntroduceEnd();
}

void ClientBattleManager::SetCurrentBattleStatus(BattleStatus value)
{
    // The first ending stands: whatever comes after it cannot turn a defeat into a victory.
    if (!attempt->result->HasEnded())
    {
        status = value;
    }
}

void ClientBattleManager::MissionAccomplished(bool isEscape)
{
    // Several causes may end the same fight, such as a time-out and a death. The first one through
    // halts the teams and sends the result, and the rest return here.
    if (attempt->result->HasEnded())
    {
        return;
    }
    SetPlayerTeamStandBy();
    SetEnemyTeamStandBy();
    // The escorted are in neither of the two teams above, so they are stopped and put on stand-by
    // on their own.
    SetStratagemPauseMove();
    ForStratagem(Stratagem, [](StratagemActor& actor) { actor.SetActorState(Actor::States::StandBy); });
    if (const auto& stories = Client::StoryCommandManager::Instance)
    {
        stories->StoryHideAndFinish();
    }
    if (isEscape)
    {
        // An escape is a defeat, whatever the status was until now.
        status = BattleStatus::Lose;
    }
    attempt->result->End(status, isEscape);
}

void ClientBattleManager::EndBattleRequest()
{
    attempt->result->GoOn();
}

void ClientBattleManager::BattleTimeOut()
{
    // Time does not count against the player in a lesson, nor once the course is cleared.
    if (!battle->IsLesson() && !GetCourse().IsCleared())
    {
        Lose();
    }
}

void ClientBattleManager::Lose()
{
    // The status has to be set first, because MissionAccomplished passes it on as it stands.
    SetCurrentBattleStatus(BattleStatus::Lose);
    MissionAccomplished(false);
}

int ClientBattleManager::GetBattleSectionsCount() const
{
    const auto& sections = battle->GetLevel().BattleSections;
    // A level without sections counts as having one.
    return sections.IsNone() ? 1 : static_cast<int>(sections.size());
}

int ClientBattleManager::GetCurrentBattleSection() const
{
    // The course counts from 0, this from 1, and the cap holds once the course has gone past the
    // end: with three sections, 0 gives 1, 2 gives 3, and 3 still gives 3.
    return std::min(GetBattleSectionsCount(), GetCourse().GetSection() + 1);
}

bool ClientBattleManager::IsLastSection() const
{
    // True when the course's index has passed the listed sections: with three of them, false at 2
    // and true at 3.
    return GetCourse().GetSection() >= GetBattleSectionsCount();
}

const ActorList& ClientBattleManager::GetCurrentSectionEnemies() const
{
    // A team of heroes is one list, whatever section it is in.
    const bool isOneList = battle->IsHeroesAgainstHeroes() && !IsLastSection();
    return GetWaves().GetEnemies(isOneList ? 0 : GetCourse().GetSection());
}

const ActorList& ClientBattleManager::GetBossFriends() const
{
    // Static, because the method returns a reference and a local list would be gone.
    static const ActorList nobody;
    const auto& boss = battle->circle.boss;
    const ActorList& enemies = GetCurrentSectionEnemies();
    // The friends are held back while there is a boss who is not among the current enemies.
    // Without a boss the list is returned as it is.
    return boss && std::ranges::find(enemies, boss) == enemies.end() ? nobody : BossBattleHostageTeam;
}

bool ClientBattleManager::PlayerTeamAllDead() const
{
    // An empty team counts as dead too.
    return std::ranges::none_of(battle->fighters.players, IsLiving);
}

bool ClientBattleManager::EnemyAllDead() const
{
    // An empty field is not enough while further waves are to come.
    return EnemyAliveCount() == 0 && !GetWaves().HasFurtherWaves();
}

int ClientBattleManager::PlayerAliveCount() const
{
    // Hostages count along with the heroes, so this can be above 0 although PlayerTeamAllDead is
    // true.
    return static_cast<int>(std::ranges::count_if(battle->fighters.players, IsLiving) +
                            std::ranges::count_if(HostageTeam, IsLiving));
}

int ClientBattleManager::EnemyAliveCount() const
{
    return GetWaves().CountAlive();
}

int ClientBattleManager::EnemyDeathCount() const
{
    return GetWaves().CountDead();
}

int ClientBattleManager::EnemyTotalCount() const
{
    // Counts the ids that the level lists in all its rows, whether their actors have been born or
    // not.
    size_t count = 0;
    for (const auto& row : battle->GetLevel().EnemyIds)
    {
        count += row.size();
    }
    return static_cast<int>(count);
}

int ClientBattleManager::HostageHPpercent() const
{
    float sum = 0;
    for (const auto& hostage : HostageTeam)
    {
        // The dead add nothing but still count in the divisor: one hostage at half health and one
        // dead give 0.5 / 2 * 100, which is 25.
        sum += IsLiving(hostage) ? hostage->Hero->GetHPShare() : 0;
    }
    return HostageTeam.empty() ? 0 : Engine::FloorToInt(sum / static_cast<float>(HostageTeam.size()) * 100);
}

namespace
{

Actor* FindByHero(const ActorList& team, int id)
{
    // Does not ask whether he lives, so the fallen are found as well.
    const auto found = std::ranges::find_if(
        team, [id](const auto& actor) { return actor && actor->Hero && actor->Hero->InstanceID == id; });
    return found != team.end() ? found->Get() : nullptr;
}

} // namespace

Actor* ClientBattleManager::GetPlayerByCId(int id) const
{
    return FindByHero(battle->fighters.players, id);
}

Actor* ClientBattleManager::GetEnemyByMonsterId(int id) const
{
    return FindByHero(GetCurrentSectionEnemies(), id);
}

void ClientBattleManager::SetPlayerTeamStandBy()
{
    battle->phase.Enter(BattleStates::StandBy);
    // Gathered into a list of its own, so that the teams may change while the actors go to
    // stand-by.
    ActorList all;
    for (const ActorList* team : std::initializer_list<const ActorList*>{
             &battle->fighters.players, &HostageTeam, &BossBattleHostageTeam, &SummonTeam,
             &battle->fighters.allies})
    {
        all.insert(all.end(), team->begin(), team->end());
    }
    // Those who wait are kept by id, apart from the team lists.
    for (const auto& [id, actor] : battle->fighters.waiting)
    {
        all.push_back(actor);
    }
    for (const auto& actor : all)
    {
        if (actor)
        {
            actor->StartStandby();
        }
    }
}

void ClientBattleManager::SetEnemyTeamStandBy()
{
    battle->phase.Enter(BattleStates::StandBy);
    for (const auto& actor : ActorList(battle->fighters.GetEnemies()))
    {
        if (actor)
        {
            actor->StartStandby();
        }
    }
}

int ClientBattleManager::GetBattleStarCountByStarLevel(int starLevel)
{
    // The three lowest bits are one star each, and higher bits are masked out: 5 is 101 in binary
    // and gives 2.
    return std::popcount(static_cast<unsigned>(starLevel & 7));
}

std::vector<int> ClientBattleManager::GetBattleStarState(int starLevel)
{
    // Lowest bit first, 1 for a star that was won: 3 gives 1, 1, 0.
    return {starLevel & 1, starLevel >> 1 & 1, starLevel >> 2 & 1};
}

// For stories.

bool ClientBattleManager::HasStoryLine(const std::string& storyKey) const
{
    return Client::FindKey(battle->GetLevel().StoryLine, storyKey) != nullptr;
}

void ClientBattleManager::ExcuteStoryLine(int storyId, std::function<void()> callBack)
{
    SetStratagemPauseMove();
    if (callBack) // a story that nobody waits for leads back into the fight by itself
    {
        callBack = battle->phase.InThisBattle(std::move(callBack));
    }
    if (const auto& stories = Client::StoryCommandManager::Instance)
    {
        stories->StoryBegin(storyId, std::move(callBack));
    }
    else if (callBack)
    {
        // Without a story manager the caller goes on at once, as he would otherwise wait for ever.
        callBack();
    }
}

bool ClientBattleManager::ExcuteStoryLine(const std::string& storyKey, std::function<void()> callBack)
{
    const auto* const story = Client::FindKey(battle->GetLevel().StoryLine, storyKey);
    if (story != nullptr)
    {
        ExcuteStoryLine(*story, std::move(callBack));
    }
    // False means that the level has no such story. The callback is not called then, so the caller
    // has to go on by himself.
    return story != nullptr;
}

void ClientBattleManager::TerminateBattleByPlot()
{
    battle->phase.Enter(BattleStates::StandBy);
    StopTeam();
    // A copy, so that the loop holds even if breaking off an attack changes the list of fighters.
    const ActorMap all = battle->fighters.all;
    std::vector<Engine::Ref<Client::Skill>> unspent;
    for (const auto& [id, actor] : all)
    {
        if (IsLiving(actor))
        {
            unspent.emplace_back(actor->BreakOffAttack());
            actor->SetActorState(Actor::States::StandBy);
        }
    }
    // The skills that were broken off are made ready only when every living fighter is on
    // stand-by. An entry may be empty, where there was no skill to break off.
    for (const auto& skill : unspent)
    {
        if (skill)
        {
            skill->SetSkillToReady();
        }
    }
}

void ClientBattleManager::SetStratagemPauseMove()
{
    ForStratagem(Stratagem, [](StratagemActor& actor) { actor.PauseMove(); });
}

void ClientBattleManager::SetStratagemResumeMove()
{
    ForStratagem(Stratagem, [](StratagemActor& actor) { actor.ResumeMove(); });
}

// Paths and places.

const Client::WayPoint* ClientBattleManager::GetWayPointByIndex(int index) const
{
    // Past the listed sections the index no longer matters, and the first point of the first path
    // is given.
    return IsLastSection() ? field->GetWayPoint(Side::Player, 0, 0)
                           : field->GetWayPoint(Side::Player, GetCourse().GetSection(), index);
}

Engine::Vector3 ClientBattleManager::GetSummonActorPosition(const Actor& owner) const
{
    // On the circle the marker counts and not the body, which may still be running after it.
    const bool isCircling = battle->phase.mode == BattleModes::BattleMode_B && owner.PositionLocator;
    const Engine::Node& node = owner.GetNode();
    const Engine::Vector3 base = isCircling ? owner.PositionLocator->GetPosition() : node.GetPosition();
    // To the owner's left and a little ahead: at the origin, facing along z with x to the right,
    // this is (-1.5, 0, 1).
    return base - node.GetRight() * 1.5f + node.GetForward();
}

int ClientBattleManager::GetStratagemHeroesCount() const
{
    return static_cast<int>(heroes->stratagem.size());
}

float ClientBattleManager::GetPlayerThroughPathDistance() const
{
    // Also the answer when no hero lives or nobody is escorted, so callers see a great distance
    // and not 0. Only the first of the escorted is measured.
    float nearest = 10000;
    for (const auto& hero : battle->fighters.players)
    {
        if (IsLiving(hero) && !Stratagem.empty() && Stratagem.front())
        {
            nearest = std::min(nearest, hero->DistanceTo(*Stratagem.front()));
        }
    }
    return nearest;
}

// Fighters who join.

void ClientBattleManager::AddEscapeThiefCount()
{
    // Counted twice: here for the attempt, until the next reset, and in the stars for the rule
    // that limits escapes.
    ++escapedThieves;
    battle->GetStars().Count(Client::BattleStarRuleTypes::Thief_Escape_Count_Limited);
}

Battle& ClientBattleManager::GetBattle() const
{
    return *battle;
}

void ClientBattleManager::InsertBattleDamageStatistics(int characterId)
{
    // An id that is already listed keeps its numbers, a new one starts with zeros.
    Client::GetOrAdd(BattleDamageStatistics, characterId);
}

} // namespace TavGamePlay
