#pragma once

#include "client/serverbattle/ServerBattleData.h"
#include "engine/core/Ref.h"

namespace Engine
{
class Node;
}

namespace TavGamePlay
{
class Actor;
}

namespace Client
{

struct SkillEffectItem;

/// The areas of a server's skills, for as long as the server shows them. Those that fill and ebb stand still
/// until it drives them.
class ShownSkillEffects
{
public:
    /// At a place, or where the attacker stands. One that is shown under the same number goes.
    void ShowSkillEffect(const ServerBattleData::ShowSkillEffectData& data, Engine::Vector3 place,
                         const TavGamePlay::Actor* attacker);
    void HideSkillEffect(int id);
    void ControlSkillEffect(const ServerBattleData::ControlSkillEffect& data);
    /// All of them go back to the pool.
    void Clear();
    Engine::Node* Find(int id) const;
    /// What was said of effects before they came.
    std::map<int, int>& GetAwaitingControls() { return shown->controls; }

    /// At which an area that can ebb does so; 0: not at all.
    static float GetReverseSpeed(const SkillEffectItem& item);
    static float GetProgressEffectForwardPercent(const SkillEffectItem& item, float percent);

private:
    struct Shown
    {
        std::map<int, Engine::Ref<Engine::Node>> effects;
        std::map<int, int> awaited;  // by which order an effect comes that is still being loaded
        std::map<int, int> controls; // what was said of effects before they came
        int orders = 0;
    };
    static void Add(Shown& shown, int id, const SkillEffectItem& item, Engine::Node& node);
    static void Drive(Engine::Node& node, const SkillEffectItem& item, int control,
                      std::optional<float> share);

    std::shared_ptr<Shown> shown = std::make_shared<Shown>();
};

} // namespace Client
