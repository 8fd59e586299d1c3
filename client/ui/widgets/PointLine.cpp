/*
 * Stretches a sprite between two points and keeps the points' lists of lines up to date. Link
 * checks the ends, lays the line out and enters its node in the list that GetLinesOf gives for
 * each end; Delete takes it out of them but destroys nothing. Which nodes have such a list is for
 * the subclass to say.
 */
#include "client/ui/widgets/PointLine.h"
#include "client/base/lmDebug.h"
#include "engine/widgets/Sprite.h"

namespace TavAux
{

using Client::lmDebug;
using Engine::Node;
using Engine::Vector3;

bool PointLine::HasEnds() const
{
    const bool hasEnds = Point1 && Point2 && !(Point1 == Point2);
    if (!hasEnds)
    {
        lmDebug::LogError("Link Exception: Point1 or Point2 is same or null", &GetNode());
    }
    return hasEnds;
}

void PointLine::ShowSprite(const char* name)
{
    if (auto* sprite = Get<Engine::Sprite>())
    {
        sprite->SetSpriteName(name);
    }
}

bool PointLine::CheckPointReference(const Node& point) const
{
    return Point1 == &point || Point2 == &point;
}

Node* PointLine::GetAnotherPoint(const Node& point) const
{
    // Any node that is not Point1 gets Point1 as its answer, even one that the line doesn't touch;
    // CheckPointReference tells these apart.
    return Point1 == &point ? Point2.Get() : Point1.Get();
}

void PointLine::RefreshPosition()
{
    // Both ends must be set here. Points at (0, 0) and (30, 40) give a width of 50, a middle of
    // (15, 20) and a turn of about 53 degrees.
    const Vector3 from = Point1->GetLocalPosition();
    const Vector3 way = Point2->GetLocalPosition() - from;
    if (auto* sprite = Get<Engine::Sprite>())
    {
        sprite->SetWidth(static_cast<int>(Engine::Length(way)));
    }
    GetNode().SetLocalPosition(from + way * 0.5f);
    GetNode().SetLocalEuler({0, 0, std::atan2(way.y, way.x) * Engine::Degrees});
}

void PointLine::Link()
{
    if (!HasEnds())
    {
        return;
    }
    RefreshPosition();
    for (const auto& point : {Point1, Point2})
    {
        if (ObjectList* const lines = GetLinesOf(*point))
        {
            // Taken out before it is added, so linking again leaves a single entry.
            std::erase(*lines, &GetNode());
            lines->emplace_back(GetNode());
        }
    }
}

void PointLine::Delete()
{
    for (const auto& point : {Point1, Point2})
    {
        // Unlike in Link, no check of the ends has come before, so an empty one is passed over.
        if (ObjectList* const lines = point ? GetLinesOf(*point) : nullptr)
        {
            std::erase(*lines, &GetNode());
        }
    }
}

void PointLine::Refresh(ObjectList& lines, const Node& point)
{
    std::erase_if(lines,
                  [&point](const Engine::Link<Node>& object)
                  {
                      // Entries whose node is gone or carries no PointLine are dropped too.
                      const auto* line = object ? object->Get<PointLine>() : nullptr;
                      return line == nullptr || !line->CheckPointReference(point);
                  });
}

void PointLine::CheckEnds(const ObjectList& lines)
{
    for (const PointLine* line : ComponentsOf<PointLine>(lines))
    {
        if (!line->Point1 || !line->Point2)
        {
            lmDebug::LogError("Line Exception: (" + line->GetNode().GetName() + ") Point1 or Point2 is null");
        }
    }
}

} // namespace TavAux
