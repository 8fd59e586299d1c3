#pragma once

#include "client/skills/performing/SkillBehaviour.h"

namespace TavGamePlay
{

/// Hits with warheads, and decides where each of them begins, where it looks and where it goes.
class LongRangeSkill : public SkillBehaviour
{
public:
    struct RandomBulletPosInfo
    {
        Engine::Vector3 Postion{0};
        Engine::Quaternion Rotation{1, 0, 0, 0};
    };

private:
    struct ShotPlace
    {
        const Actor& target;
        Engine::Node* launchPoint;
        int explosionFlag;
        int bulletFlag;
        int targetFlag;
    };

    void InstantiateWarHead(const Wave& wave, int bulletFlag, int targetFlag) override;
    void CalculateWarHeadPosition(const ShotPlace& shot);
    RandomBulletPosInfo GetRandomBulletPos(const ShotPlace& shot);
    RandomBulletPosInfo ConfigPosInfoByRule(const ShotPlace& shot);
    RandomBulletPosInfo ConfigPosInfoByDiceRule(const ShotPlace& shot);

    /// Where the last bullet at each target of a cast began: from there the next explosion counts.
    struct Explosion
    {
        Engine::Vector3 place;
        float radius;
    };

    // Of the latest shot, and kept where the next one does not set it.
    Engine::Vector3 position{0};
    Engine::Quaternion rotation{1, 0, 0, 0};
    Engine::Vector3 aimPoint{0};
    Engine::Quaternion calculateRotation{1, 0, 0, 0};

    std::vector<Explosion> explosions; // by target
    Explosion lastBullet{};
    RandomBulletPosInfo lastDice;
};

} // namespace TavGamePlay
