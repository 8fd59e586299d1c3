#include "client/skills/performing/LongRangeSkill.h"
#include "client/actors/Actor.h"
#include "client/assets/PoolManager.h"
#include "client/base/GroundPlane.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/skills/performing/BossSkillBehaviour.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"

namespace TavGamePlay
{

using Client::PoolManager;
using Client::SkillSpecialArgTypes;
using Engine::Quaternion;
using Engine::Random;
using Engine::Vector3;

namespace
{

constexpr float DiceBulletAngle = 60;

Quaternion Look(Vector3 from, Vector3 to)
{
    return Client::GroundPlane::LookRotationForXZ(to, from);
}

/// So far from there, in that direction turned by so many degrees.
Vector3 GoFrom(Vector3 origin, const Quaternion& direction, float degrees, float distance)
{
    return origin + direction * Engine::AngleAxis(degrees, {0, 1, 0}) * Vector3(0, 0, 1) * distance;
}

} // namespace

void LongRangeSkill::InstantiateWarHead(const Wave& wave, int bulletFlag, int targetFlag)
{
    const Engine::Ref<Actor> target = wave.targets[static_cast<size_t>(targetFlag)];
    if (!wave.warHead || !target || !attacker)
    {
        return;
    }
    const ShotPlace place{*target, GetCurrentLaunch(), wave.explosionFlag, bulletFlag, targetFlag};
    CalculateWarHeadPosition(place);
    Engine::Node& made = PoolManager::GetInstance().InstantiateTemplate(*wave.warHead, position, rotation,
                                                                        nullptr, attacker->CanBeRenderer());
    auto* attack = made.Get<AttackBehaviour>();
    if (attack == nullptr)
    {
        Engine::Log::Error(Engine::Concat("No attack in the warhead ", wave.warHead->GetName()));
        PoolManager::GetInstance().Store(&made);
        return;
    }
    AttackBehaviour::Shot shot;
    shot.attacker = attacker;
    shot.target = target;
    shot.skill = skill;
    shot.launchPoint = place.launchPoint;
    shot.oldTargetPos = aimPoint;
    shot.calculateRotation = calculateRotation;
    shot.isGuidance = IsGuidance;
    shot.explosionFlag = wave.explosionFlag;
    attack->StartPerforming(shot);
}

void LongRangeSkill::CalculateWarHeadPosition(const ShotPlace& shot)
{
    const Vector3 own = avatar->GetPosition();
    const Vector3 goal = shot.target.GetNode().GetPosition();
    const bool isFirst = shot.explosionFlag == 0;
    rotation = Look(own, goal);
    if (skill && skillItem->NeedFixedBulletPos)
    {
        const RandomBulletPosInfo info = GetRandomBulletPos(shot);
        position = shot.launchPoint != nullptr ? shot.launchPoint->GetPosition() : info.Postion;
        rotation = shot.launchPoint != nullptr ? rotation : info.Rotation;
        aimPoint = info.Postion;
        calculateRotation = info.Rotation;
        IsGuidance = false;
        return;
    }
    if (WarheadOnAttacker)
    {
        position = aimPoint = own;
        IsGuidance = false;
        return;
    }
    if (shot.launchPoint != nullptr)
    {
        position = shot.launchPoint->GetPosition();
    }
    else if (IsGuidance || isFirst)
    {
        position = goal;
    }
    if (isFirst)
    {
        aimPoint = goal;
    }
}

LongRangeSkill::RandomBulletPosInfo LongRangeSkill::GetRandomBulletPos(const ShotPlace& shot)
{
    switch (skillItem->SpecialType)
    {
    case SkillSpecialArgTypes::GamblerBossDice:
        return ConfigPosInfoByDiceRule(shot);
    case SkillSpecialArgTypes::BulletPosInfo:
        return ConfigPosInfoByRule(shot);
    default:
        return {};
    }
}

LongRangeSkill::RandomBulletPosInfo LongRangeSkill::ConfigPosInfoByRule(const ShotPlace& shot)
{
    const Client::SkillItem& item = *skillItem;
    const auto foot = [](const Actor& actor)
    { return actor.GetActorPart(Actor::Locators::Foot).GetPosition(); };
    const Vector3 origin = foot(*attacker);
    const float birthRadius = Random::Range(item.MinRadius, item.MaxRadius);
    const float offsetRadius =
        item.IsUseBirthRadius ? birthRadius : Random::Range(item.MinOffsetRadius, item.MaxOffsetRadius);
    const float direct = Random::Range(item.DirectMinDegree, item.DirectMaxDegree);
    const auto target = static_cast<size_t>(shot.targetFlag);

    // From the place of the one before, turned and further out.
    const auto goOn =
        [&](const Explosion& last, float minDegree, float maxDegree, float minRadius, float maxRadius)
    {
        const float degrees = Random::Range(minDegree, maxDegree);
        const float radius = last.radius + Random::Range(minRadius, maxRadius);
        return Explosion{GoFrom(origin, Look(origin, last.place), degrees, radius), radius};
    };
    if (item.NeedDependLastBullet && shot.bulletFlag >= 1)
    {
        lastBullet = goOn(lastBullet, item.NextBulletMinDegree, item.NextBulletMaxDegree,
                          item.NextBulletMinRadius, item.NextBulletMaxRadius);
    }
    else if (item.NeedDependLastBullet && shot.explosionFlag != 0 && target < explosions.size())
    {
        lastBullet = explosions[target] =
            goOn(explosions[target], item.NextExplosionMinDegree, item.NextExplosionMaxDegree,
                 item.NextExplosionMinRadius, item.NextExplosionMaxRadius);
    }
    else
    {
        const Quaternion direction =
            item.NeedDependAttackerRotation ? Look(origin, foot(shot.target)) : Quaternion(1, 0, 0, 0);
        const float degrees = Random::Range(item.MinBirthAngle, item.MaxBirthAngle);
        lastBullet = {GoFrom(origin, direction, degrees, birthRadius), birthRadius};
        if (target == 0)
        {
            explosions.clear();
        }
        explosions.resize(std::max(explosions.size(), target + 1));
        explosions[target] = lastBullet;
    }

    const Vector3 place = lastBullet.place;
    if (WarheadOnAttacker)
    {
        return {origin, Look(origin, place)};
    }
    if (direct == 0 || item.BulletNeedRotate)
    {
        return {place, Look(place, origin)};
    }
    const Vector3 goal = GoFrom(origin, Look(origin, place), direct, offsetRadius == 0 ? 1 : offsetRadius);
    return {place, Look(place, goal)};
}

LongRangeSkill::RandomBulletPosInfo LongRangeSkill::ConfigPosInfoByDiceRule(const ShotPlace& shot)
{
    const Vector3 own = attacker->GetNode().GetPosition();
    auto* gambler = dynamic_cast<GamblerSkillBehaviour*>(bossSkillBehaviour);
    if (shot.bulletFlag > 0)
    {
        lastDice.Rotation = lastDice.Rotation * Engine::AngleAxis(DiceBulletAngle, {0, 1, 0});
    }
    else if (gambler != nullptr)
    {
        lastDice.Rotation = Look(own, gambler->GetBulletPos(own));
    }
    else
    {
        Engine::Log::Error(Engine::Concat("Nobody rolls the dice of skill ", skillItem->ItemID));
        lastDice.Rotation = Look(own, shot.target.GetNode().GetPosition());
    }
    lastDice.Postion = own;
    return lastDice;
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::LongRangeSkill, TavGamePlay::SkillBehaviour) {}
