/*
 * Keeps the pooled nodes of a chain by index and draws each as a straight line between two points.
 * Each place in the list matches one link, so a missing piece keeps its place, and Draw and
 * GiveBack pass over it.
 */
#include "client/skills/warheads/WarheadSegments.h"
#include "client/assets/PoolManager.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"

namespace TavGamePlay
{

using Client::PoolManager;
using Engine::Vector3;

void WarheadSegments::Add(const Engine::Template* source, bool canBeRenderer)
{
    Engine::Node* const piece =
        source != nullptr ? &PoolManager::GetInstance().InstantiateTemplate(*source, Vector3(0), {1, 0, 0, 0},
                                                                            nullptr, canBeRenderer)
                          : nullptr;
    // Added even when null, so that the count and the indices of later pieces stay right.
    pieces.emplace_back(piece);
}

void WarheadSegments::Draw(size_t index, Vector3 from, Vector3 to) const
{
    if (index < pieces.size() && pieces[index])
    {
        Draw(*pieces[index], from, to);
    }
}

void WarheadSegments::Draw(const Engine::Node& piece, Vector3 from, Vector3 to)
{
    for (auto* const line : piece.GetAllInChildren<Engine::LineRenderer>())
    {
        line->SetPointCount(2);
        line->SetPoint(0, from);
        line->SetPoint(1, to);
    }
}

void WarheadSegments::Hide(const Engine::Node& piece)
{
    for (auto* const line : piece.GetAllInChildren<Engine::LineRenderer>())
    {
        line->SetPointCount(0);
    }
}

void WarheadSegments::GiveBack(size_t index)
{
    if (index < pieces.size() && pieces[index])
    {
        // Emptied before it is stored, so that it doesn't show its old line when it is next taken
        // out.
        Hide(*pieces[index]);
        PoolManager::GetInstance().Store(pieces[index].Get());
    }
}

void WarheadSegments::Cut(size_t count)
{
    while (pieces.size() > count)
    {
        // Goes from the back, so the pieces that remain keep their indices.
        GiveBack(pieces.size() - 1);
        pieces.pop_back();
    }
}

} // namespace TavGamePlay
