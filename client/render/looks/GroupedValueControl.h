#pragma once

#include "engine/core/Asset.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Material;
}

namespace Client
{

enum class GroupedValueControlPattern
{
    AllTheSame,
    Rotate
};

/// One value for each group of lamps, runes or the like on a circle: all the same, or a soft bump that
/// travels round and stops on one. A material's shader reads eight of them.
class GroupedValueControl : public Engine::Component
{
public:
    /// Full turns, `speed` in each second, and on to that group.
    void SetRotate(int destGroup, float duration);
    void SetAllTheSame(float value);

    GroupedValueControlPattern currentPattern = GroupedValueControlPattern::AllTheSame;
    float allTheSameValue = 1;
    int speed = 1;
    int groupNum = 1;
    float softFactor = 10; // how wide the bump is
    std::vector<Engine::Held<Engine::Material>> groupedMaterials;

    float GetPointer() const { return pointer; }
    const std::vector<float>& GetValues() const { return values; }

private:
    void OnEnabled() override;
    void OnFrame() override;

    void Turn();
    float GetInterval() const { return 360.0f / static_cast<float>(groupNum); }

    float pointer = 0; // in degrees
    int currentPointedGroup = 0;
    float pointerStart = 0;
    float pointerEnd = 0;
    float duration = 0;
    float timeElapsed = 0;
    std::vector<float> values; // eight for each material
};

} // namespace Client
