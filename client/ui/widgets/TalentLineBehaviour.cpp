#include "client/ui/widgets/TalentLineBehaviour.h"
#include "client/base/lmDebug.h"
#include "client/ui/widgets/TalentNodeBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/widgets/Sprite.h"

namespace TavAux
{

using Client::lmDebug;
using Engine::Node;
using Engine::Vector3;

namespace
{

constexpr const char* LINE_1 = "line1"; // dim
constexpr const char* LINE_2 = "line2";

bool IsLocked(const Node& point)
{
    const auto* node = point.Get<TalentNodeBehaviour>();
    return node == nullptr || node->NodeState == TalentNodeState::Lock;
}

} // namespace

bool TalentLineBehaviour::HasEnds() const
{
    const bool hasEnds = Point1 && Point2 && !(Point1 == Point2);
    if (!hasEnds)
    {
        lmDebug::LogError("Link Exception: Point1 or Point2 is same or null", &GetNode());
    }
    return hasEnds;
}

void TalentLineBehaviour::Show(bool isLit)
{
    if (auto* sprite = Get<Engine::Sprite>())
    {
        sprite->SetSpriteName(isLit ? LINE_2 : LINE_1);
    }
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

bool TalentLineBehaviour::CheckPointReference(const Node& point) const
{
    return Point1 == &point || Point2 == &point;
}

Node* TalentLineBehaviour::GetAnotherPoint(const Node& point) const
{
    return Point1 == &point ? Point2.Get() : Point1.Get();
}

void TalentLineBehaviour::RefreshPosition()
{
    const Vector3 from = Point1->GetLocalPosition();
    const Vector3 way = Point2->GetLocalPosition() - from;
    if (auto* sprite = Get<Engine::Sprite>())
    {
        sprite->SetWidth(static_cast<int>(Engine::Length(way)));
    }
    GetNode().SetLocalPosition(from + way * 0.5f);
    GetNode().SetLocalEuler({0, 0, std::atan2(way.y, way.x) * Engine::Degrees});
}

void TalentLineBehaviour::Link()
{
    if (!HasEnds())
    {
        return;
    }
    RefreshPosition();
    for (const auto& point : {Point1, Point2})
    {
        auto* node = point->Get<TalentNodeBehaviour>();
        if (node != nullptr)
        {
            std::erase(node->ReferenceLines, &GetNode());
            node->ReferenceLines.emplace_back(GetNode());
        }
    }
}

void TalentLineBehaviour::Delete()
{
    for (const auto& point : {Point1, Point2})
    {
        if (auto* node = point ? point->Get<TalentNodeBehaviour>() : nullptr)
        {
            std::erase(node->ReferenceLines, &GetNode());
        }
    }
}

void TalentLineManagerBehaviour::CheckReferencePoint() const
{
    for (const auto& object : LineList)
    {
        const auto* line = object ? object->Get<TalentLineBehaviour>() : nullptr;
        if (line != nullptr && (!line->Point1 || !line->Point2))
        {
            lmDebug::LogError("Line Exception: (" + object->GetName() + ") Point1 or Point2 is null");
        }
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
