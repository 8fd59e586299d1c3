/*
 * Keeps a number for each group of things on a circle and hands the numbers to shaders, eight to a
 * material. SetRotate and SetAllTheSame merely note what is wanted; OnFrame then works out the
 * numbers and writes them. While rotating, Turn moves a pointer in degrees and derives each number
 * from the group's distance to it. OnEnabled sizes the list, and OnFrame does nothing before that.
 */
#include "client/render/looks/GroupedValueControl.h"
#include "client/base/LumoTween.h"
#include "engine/core/Describe.h"
#include "engine/core/Rounding.h"
#include "engine/graphics/Material.h"
#include "engine/scene/Time.h"

namespace Client
{

namespace
{

constexpr size_t GroupsPerMaterial = 8;

} // namespace

void GroupedValueControl::OnEnabled()
{
    timeElapsed = 0;
    pointer = 0;
    const auto groups = static_cast<size_t>(std::max(groupNum, 0));
    // Rounded up to whole materials: 9 groups get 16 values, so that OnFrame can read by fours up
    // to the end.
    values.assign((groups + GroupsPerMaterial - 1) / GroupsPerMaterial * GroupsPerMaterial, 0);
}

void GroupedValueControl::SetRotate(int destGroup, float newDuration)
{
    if (groupNum <= 0)
    {
        return;
    }
    int groups = destGroup - currentPointedGroup;
    // A group that lies behind is reached by going on round: with 8 groups, from 6 to 2 is -4,
    // which becomes 4 groups or 180 degrees.
    groups += groups < 0 ? groupNum : 0;
    duration = newDuration;
    pointerStart = pointer;
    // The turns are a whole number, so they don't shift the group it stops on: speed 2 for 3
    // seconds adds 6 turns.
    pointerEnd = pointerStart + static_cast<float>(groups) * GetInterval() +
                 static_cast<float>(speed) * static_cast<float>(Engine::ToInt(duration)) * 360;
    timeElapsed = 0;
    currentPattern = GroupedValueControlPattern::Rotate;
}

void GroupedValueControl::SetAllTheSame(float value)
{
    currentPattern = GroupedValueControlPattern::AllTheSame;
    allTheSameValue = value;
}

void GroupedValueControl::OnFrame()
{
    if (values.empty())
    {
        return;
    }
    if (currentPattern == GroupedValueControlPattern::Rotate)
    {
        Turn();
    }
    else
    {
        std::fill(values.begin(), values.end(), allTheSameValue);
    }
    static const std::array<Engine::PropertyId, 2> Properties = {"groupControl0", "groupControl1"};
    for (size_t i = 0; i < values.size() / 4 && i / 2 < groupedMaterials.size(); ++i)
    {
        if (const auto& material = groupedMaterials[i / 2])
        {
            const float* const four = &values[i * 4];
            material->SetColor(Properties[i % 2], {four[0], four[1], four[2], four[3]});
        }
    }
}

void GroupedValueControl::Turn()
{
    timeElapsed += Engine::Time::Delta();
    pointer = timeElapsed < duration
                  ? LumoTween::TweenRun(LumoTween::CUBIC, LumoTween::EASEINOUT, timeElapsed, pointerStart,
                                        pointerEnd - pointerStart, duration)
                  : pointerEnd;
    // The pointer is worked out anew from the elapsed time in each frame, so taking off full turns
    // here doesn't disturb the tween.
    while (pointer > 360)
    {
        pointer -= 360;
    }
    const float interval = GetInterval();
    currentPointedGroup = Engine::ToInt(pointer / interval);
    // Beyond a quarter wave the cosine would turn negative, so the distance is held there. A
    // softFactor of 10 reaches 15.7 degrees either way; a group 10 degrees off gets 0.54.
    const float reach = softFactor * Engine::Pi / 2;
    for (int i = 0; i < groupNum; ++i)
    {
        // The first group lies at 0 and at 360.
        const float place = i == 0 && pointer > 360 - interval / 2 ? 360 : static_cast<float>(i) * interval;
        const float way = std::clamp(place - pointer, -reach, reach);
        values[static_cast<size_t>(i)] = softFactor > 0 ? std::cos(way / softFactor) : 0;
    }
}

} // namespace Client

DESCRIBE_ENUM(Client::GroupedValueControlPattern, AllTheSame, Rotate)

DESCRIBE(Client::GroupedValueControl, Engine::Component)
{
    Field("currentPattern", &Self::currentPattern);
    Field("allTheSameValue", &Self::allTheSameValue);
    Field("speed", &Self::speed);
    Field("groupNum", &Self::groupNum);
    Field("softFactor", &Self::softFactor);
    Field("groupedMaterials", &Self::groupedMaterials);
    Method("SetRotate", &Self::SetRotate);
    Method("SetAllTheSame", &Self::SetAllTheSame);
}
