#pragma once

namespace Client
{
struct SkillItem;
}

namespace Engine
{
class Node;
class WhenAll;
} // namespace Engine

namespace TavGamePlay
{

class SkillBehaviour;
struct PreloadTemplateData;

/// What the pool has to call: one more that all wait for.
std::function<void(Engine::Node*)> Count(Engine::WhenAll& all);
/// All that a skill shows and lets hear: loaded before it is performed, and waiting in the pools.
void PreloadSkill(const std::shared_ptr<const Client::SkillItem>& skill, const PreloadTemplateData& data,
                  Engine::WhenAll& all);
/// Loads and makes a skill's performer outside of battles; null when it cannot be had.
void MakeSkillBehaviour(const std::string& path, std::function<void(SkillBehaviour*)> callBack);

} // namespace TavGamePlay
