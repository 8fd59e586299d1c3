/*
 * Draws a line of a talent tree bright or dim by the states of the talents at its two ends, and
 * keeps the result solely in the sprite's name, which IsLit reads back when a talent checks
 * whether it can be offered.
 */
#include "client/ui/widgets/TalentLineBehaviour.h"
#include "client/ui/widgets/TalentNodeBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/widgets/Sprite.h"

namespace TavAux
{

using Engine::Node;

namespace
{

constexpr const char* LINE_1 = "line1"; // dim
constexpr const char* LINE_2 = "line2";

bool IsLocked(const Node& point)
{
    const auto* node = point.Get<TalentNodeBehaviour>();
    // An end without a talent counts as locked, so its line stays dim; Disable does not, so a
    // withdrawn offer can keep its line lit.
    return node == nullptr || node->NodeState == TalentNodeState::Lock;
}

} // namespace

ObjectList* TalentLineBehaviour::GetLinesOf(const Node& point) const
{
    auto* node = point.Get<TalentNodeBehaviour>();
    return node != nullptr ? &node->ReferenceLines : nullptr;
}

void TalentLineBehaviour::Show(bool isLit)
{
    ShowSprite(isLit ? LINE_2 : LINE_1);
}

bool TalentLineBehaviour::IsLit() const
{
    const auto* sprite = Get<Engine::Sprite>();
    return sprite != nullptr && sprite->GetSpriteName() == LINE_2;
}

void TalentLineBehaviour::ShowLineAndReferenceNode()
{
    if (HasEnds())
    {
        Show(!IsLocked(*Point1) && !IsLocked(*Point2));
    }
}

} // namespace TavAux

DESCRIBE(TavAux::TalentLineBehaviour, Engine::Component)
{
    Field("Point1", &Self::Point1);
    Field("Point2", &Self::Point2);
    Method("Link", &Self::Link);
    Method("Delete", &Self::Delete);
    Method("RefreshPosition", &Self::RefreshPosition);
}

DESCRIBE(TavAux::TalentLineManagerBehaviour, Engine::Component)
{
    Field("LineList", &Self::LineList);
    Method("CheckReferencePoint", &Self::CheckReferencePoint);
}
