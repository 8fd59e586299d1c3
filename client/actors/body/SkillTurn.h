#pragma once

#include "engine/core/Math.h"

namespace Client
{
struct SkillItem;
}

namespace Engine
{
class Node;
}

namespace TavGamePlay
{

/// A fighter turns while he performs a skill whose record says so: round and round, or after a target.
class SkillTurn
{
public:
    bool IsOn() const { return isOn; }
    void Begin(const Client::SkillItem& skill);
    void End() { isOn = false; }
    bool IsOver(const Client::SkillItem& skill) const;
    /// One physics step, by this much.
    void Advance(Engine::Node& node, const Client::SkillItem& skill, Engine::Vector3 target);

private:
    bool isOn = false;
    float speed = 0; // degrees a step
    float direction = 1;
    float time = 0;
};

} // namespace TavGamePlay
