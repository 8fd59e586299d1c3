/*
 * Brings fighters into a battle: the avatar is moved out of sight, waits, and then drops onto its
 * actor's place with an effect, while a shared count decides when the caller hears of it.
 * ActorsStartLanding does this for a group, SingleActorStartLanding for one. InsertAvatarToBattle
 * calls in waiting actors, has them placed by the battle's mode and lands them through the latter.
 * The rest dresses the scene and decides whether allies are shown.
 */
#include "client/actors/Actor.h"
#include "client/actors/body/CircleWalk.h"
#include "client/assets/PoolManager.h"
#include "client/base/DiskManager.h"
#include "client/base/EventKeys.h"
#include "client/base/GroundPlane.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattleNews.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BossCircle.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/config/GlobalConstants.h"
#include "client/heroes/Hero.h"
#include "client/records/HeroRecords.h"
#include "client/records/LevelRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/services/Audio.h"
#include "engine/animation/PositionTween.h"
#include "engine/animation/ScaleTween.h"
#include "engine/core/Guard.h"
#include "engine/core/Random.h"
#include "engine/scene/Node.h"

/// How fighters arrive, and who joins from a story.
namespace TavGamePlay
{

using Client::GroundPlane;
using Client::PoolManager;
using Client::Services;
using Engine::Vector2;
using Engine::Vector3;

namespace
{

// Counted from the start of the last drop. As that takes 0.15 seconds, the group stands for about
// 0.35 before it is reported.
constexpr float AfterLanding = 0.5f;

} // namespace

/// A group that lands together. One that calls at once does so for each of its own.
struct BattleManager::Landing
{
    // Those still to land, plus one while the group is being sent off. Not counted down when
    // callsAtOnce is set.
    int left = 0;
    bool callsAtOnce = false;
    LandedCallback callBack;
};

// The callback comes once for the whole group and gets null instead of an actor.
void BattleManager::ActorsStartLanding(const ActorList& actors, LandedCallback callBack, bool needAudioEffect)
{
    constexpr float delay = 0.5f;
    constexpr int landingSound = 2018;
    const auto landing = std::make_shared<Landing>(Landing{.callBack = std::move(callBack)});
    // Holds the count above zero until the loop is through. With two living and one dead it goes
    // 1, 2, 3 and back to 2 below, and each landing then takes one off.
    landing->left = 1; // until all are on their way
    for (const auto& actor : actors)
    {
        if (actor && !actor->IsDead())
        {
            ++landing->left;
            Land(*actor, landing, delay, true);
        }
    }
    if (needAudioEffect)
    {
        CallLater(delay, [] { Client::Audio::PlayEffect(landingSound); });
    }
    // With nobody alive the count falls from 1 to 0 right here, so the callback still comes,
    // before this method returns.
    if (--landing->left == 0 && landing->callBack)
    {
        landing->callBack(nullptr);
    }
}

void BattleManager::SingleActorStartLanding(Actor& actor, LandedCallback callBack, bool isSingleActor,
                                            float delay, bool isNeedScale)
{
    constexpr float longestWait = 0.8f;
    // The dead are not moved, but the caller is answered at once so that nothing waits for them.
    // He gets the actor here, even where a landing would have given null.
    if (actor.IsDead())
    {
        if (callBack)
        {
            callBack(&actor);
        }
        return;
    }
    const auto landing = std::make_shared<Landing>(Landing{1, isSingleActor, std::move(callBack)});
    // The random part keeps fighters who are sent off together from dropping at the same moment: a
    // delay of 0 becomes anything from 0 to 0.8 seconds.
    Land(actor, landing, isSingleActor ? delay + Engine::Random::Range(0.0f, longestWait) : delay,
         isNeedScale);
}

void BattleManager::Land(Actor& actor, const std::shared_ptr<Landing>& landing, float delay, bool isNeedScale)
{
    // Done before the routine starts waiting; otherwise the avatar would be seen standing there
    // during the delay.
    if (actor.Avatar)
    {
        actor.Avatar->SetLocalPosition(TavAux::GlobalConstants::Vector3_OutSideWorld);
        if (isNeedScale)
        {
            // Flat in width and depth but of full height; the routine's scale tween opens it to
            // OldLocalScale during the drop.
            actor.Avatar->SetLocalScale({0, actor.OldLocalScale.y, 0});
        }
    }
    StartRoutine(Land(Engine::Ref(actor), landing, delay));
}

// Takes its parameters by value, as it lives on after the caller has returned. The actor may
// vanish during a wait and is therefore checked again after each one, while the landing lasts
// until its last routine ends.
Engine::Routine BattleManager::Land(Engine::Ref<Actor> actor, std::shared_ptr<Landing> landing, float delay)
{
    constexpr float beforeDrop = 0.1f;
    constexpr float dropTime = 0.15f;
    constexpr float dropHeight = 3;
    co_await Engine::WaitSeconds(delay);
    if (actor)
    {
        const auto shown = [](Engine::Node* effect)
        {
            if (effect != nullptr)
            {
                PoolManager::GetInstance().Store(effect, 1);
            }
        };
        // Placed by the actor's own node, since the avatar is still out of the world.
        PoolManager::GetInstance().InstantiateTemplate(shown, "TavPrefabs/Auxiliary/birth_particle.prefab",
                                                       actor->GetNode().GetPosition(),
                                                       actor->GetNode().GetRotation());
    }
    co_await Engine::WaitSeconds(beforeDrop);
    if (actor && actor->Avatar)
    {
        Engine::Node& avatar = *actor->Avatar;
        avatar.SetLocalPosition({0, dropHeight, 0});
        Engine::PositionTween::Begin(avatar, dropTime, Vector3(0)).isScaled = true;
        Engine::ScaleTween::Begin(avatar, dropTime, actor->OldLocalScale).isScaled = true;
    }
    // The call comes as the drop begins, not when it ends, and passes null if the actor has gone
    // meanwhile.
    if (landing->callsAtOnce)
    {
        if (landing->callBack)
        {
            landing->callBack(actor.Get());
        }
        co_return;
    }
    // Reached for a vanished actor too, so that he does not hold up the group. Only the last one
    // waits and reports; for a whole group that is about 0.5 + 0.1 + 0.5 = 1.1 seconds after the
    // start.
    if (--landing->left == 0)
    {
        co_await Engine::WaitSeconds(AfterLanding);
        if (landing->callBack)
        {
            landing->callBack(nullptr);
        }
    }
}

// Who joins from a story.

void BattleManager::InsertAvatarToBattle(const std::vector<int>& monsterIds,
                                         const std::vector<Vector2>& offsets)
{
    ActorList inserted;
    for (size_t i = 0; i < monsterIds.size(); ++i)
    {
        // Stays 0 if the lookup does not get as far as assigning it; the search below then runs
        // with 0.
        int avatar = 0;
        const auto find = [&] {
            avatar =
                Client::StaticConfigManager::GetInstance().GetMapEnemyItemByItemID(monsterIds[i])->AvatarId;
        };
        Engine::Guard("who joins a battle", find);
        const auto* const waiting = Client::FindKey(fighters.waiting, avatar);
        // Whoever is not waiting is passed over, and the others still join.
        if (waiting == nullptr || !*waiting)
        {
            continue;
        }
        Actor& actor = **waiting;
        inserted.emplace_back(actor);
        actor.GetNode().SetActive(true);
        // The list of offsets may be shorter than the ids: with three ids and one offset, the
        // second and third get zero, which in mode B means a random angle.
        const Vector2 offset = i < offsets.size() ? offsets[i] : Vector2(0);
        if (phase.mode == BattleModes::BattleMode_B)
        {
            InitNPCInModeB(actor, offset);
        }
        else if (phase.mode == BattleModes::BattleMode_A)
        {
            InitNPCInModeA(actor, offset);
        }
        const ActorList& camp = fighters.GetCamp(Client::BattleSide::Player, Client::BattleSide::Player);
        if (std::ranges::find(camp, &actor, &Engine::Ref<Actor>::Get) == camp.end()) // he may be called twice
        {
            fighters.Join(actor);
        }
    }
    // Told once for all of them, and also with an empty list when nobody was found.
    Tell(*this, News::FriendsJoined{inserted});
}

// Makes him one of the player's own team. Node and avatar both get the tag.
void BattleManager::InitNPCInModeA(Actor& actor, Vector2 offset)
{
    for (Engine::Node* node : {&actor.GetNode(), actor.Avatar.Get()})
    {
        if (node != nullptr)
        {
            node->SetTag(Client::Tags::Player);
        }
    }
    ClientBattleManager& client = *Services::clientBattleManager;
    const Engine::Quaternion facing =
        (client.BattleDirection ? client.BattleDirection->GetRotation() : Engine::Quaternion(1, 0, 0, 0)) *
        Engine::AngleAxis(180, {0, 1, 0});
    actor.GetNode().SetRotation(facing);
    // The offset counts in the turned direction. With no BattleDirection, (1, 2) ends up at -1 in
    // x and -2 in z from the team's centre. The place has to be set before the landing, which
    // drops the avatar onto it.
    actor.GetNode().SetPosition(fighters.GetTeamCentre() + facing * Vector3(offset.x, 0, offset.y));
    SingleActorStartLanding(actor, {}, true, 0, true);
    if (std::ranges::find(fighters.players, &actor, &Engine::Ref<Actor>::Get) == fighters.players.end())
    {
        fighters.players.emplace_back(actor);
    }
    actor.IsMyActor = true;
    client.InsertBattleDamageStatistics(actor.Hero->Item->ItemCID);
}

// Makes him an ally who stands around the boss. Without a boss he keeps his place but still lands
// and joins.
void BattleManager::InitNPCInModeB(Actor& actor, Vector2 offset)
{
    for (Engine::Node* node : {&actor.GetNode(), actor.Avatar.Get()})
    {
        if (node != nullptr)
        {
            node->SetTag(Client::Tags::Alliance);
        }
    }
    if (circle.boss)
    {
        // Here offset.x is an angle in degrees and offset.y goes unused; an offset of zero asks
        // for a random angle.
        const float angle = offset == Vector2(0) ? Engine::Random::Range(0.0f, 360.0f) : offset.x;
        const float distance = actor.Hero->GetAttackRange() + circle.boss->ActorRadius();
        const Vector3 boss = circle.boss->GetNode().GetPosition();
        // With a range of 3 and a radius of 2 the distance is 5, and an angle of 90 puts him 5
        // along x from the boss. The height comes from the team, not from the boss.
        Vector3 place = boss + Engine::AngleAxis(angle, {0, 1, 0}) * Vector3(0, 0, distance);
        place.y = fighters.GetTeamCentre().y;
        actor.GetNode().SetPosition(place);
        actor.GetNode().SetRotation(GroundPlane::LookRotationForXZ(boss, place));
        if (actor.PositionLocator)
        {
            actor.PositionLocator->SetPosition(place);
        }
        actor.GetCircling().TakePlace(boss);
    }
    SingleActorStartLanding(actor, {}, true, 0, true);
    if (std::ranges::find(fighters.allies, &actor, &Engine::Ref<Actor>::Get) == fighters.allies.end())
    {
        fighters.allies.emplace_back(actor);
    }
}

void BattleManager::SplashScreenInBattle(float delay)
{
    constexpr int splashSound = 2026;
    // Holds the delay by copy, because the effect may arrive after this method has returned.
    // Without an effect the scene stays as it is.
    const auto shown = [this, delay](Engine::Node* effect)
    {
        if (effect != nullptr)
        {
            sceneDressing = 1;
            SwitchBattleSceneRenderTiers();
            effect->SetLocalScale(Vector3(1));
            Client::Audio::PlayEffect(splashSound);
            PoolManager::GetInstance().Store(effect, delay);
        }
    };
    PoolManager::GetInstance().InstantiateTemplate(
        phase.InThisBattle(shown), "TavPrefabs/UI/VelionSplashScreenEffect/VelionSplashScreenEffect.prefab",
        Vector3(0), {1, 0, 0, 0}, Services::scenePanels.Get());
}

void BattleManager::ConfigTeamLocator()
{
    // Stays empty where the scene has no such node.
    circle.Centre = Engine::Node::Find("enemy_locations/teamCenterLocator");
}

// Whom one sees.

void BattleManager::AddShadowToAllActors()
{
    for (const auto& [id, actor] : fighters.all)
    {
        if (actor)
        {
            actor->AddShadow();
        }
    }
}

void BattleManager::SetAllianceRendererState()
{
    const Engine::Json isShown = Client::DiskManager::ReadSetting("showTeamates");
    // Only MPVE heeds the setting, and only a stored false hides the allies; a missing or odd
    // value counts as shown.
    fighters.areAlliesShown = type != BattleTypes::MPVE || !isShown.IsBool() || isShown.AsBool();
}

void BattleManager::ConfigAllianceRendererState(bool isRenderer)
{
    // Set before the announcement, so that listeners who look at the flag find the new value. The
    // stored setting is not touched.
    fighters.areAlliesShown = isRenderer;
    TavNotification::NotificationCenter::GetInstance().Announce(
        TavNotification::Events::CHANGE_ALLIANCE_RENDERER_STATE,
        TavNotification::TavEventArgs().Set(TavNotification::EventKeys::IsRenderer, isRenderer));
}

} // namespace TavGamePlay
