/*
 * Plays a list of plot parts and tells the manager on the parent node how far they are. Begin
 * starts only the first part; OnPlotPartEnd counts those that have ended and reports the end once
 * the count reaches the list's size. Until then it reports when a part awaits a walk and no other
 * is under way.
 */
#include "client/story/PlotBehaviour.h"
#include "client/story/PlotManagerBehaviour.h"
#include "client/story/PlotPartBehaviour.h"
#include "engine/core/Describe.h"

namespace Client
{

bool PlotBehaviour::Begin()
{
    if (PlotPartList.empty() || !PlotPartList.front())
    {
        return false;
    }
    isBegun = true;
    PlotPartList.front()->StartPlot();
    return true;
}

void PlotBehaviour::Stop()
{
    for (const auto& part : PlotPartList)
    {
        if (part)
        {
            part->StopPlot();
        }
    }
}

bool PlotBehaviour::IsAny(bool (PlotPartBehaviour::*isSo)() const) const
{
    return std::ranges::any_of(PlotPartList,
                               [isSo](const auto& part) { return part && (part.Get()->*isSo)(); });
}

void PlotBehaviour::OnPlotPartEnd()
{
    ++endedParts;
    const Engine::Node* const parent = GetNode().GetParent();
    auto* const manager = parent != nullptr ? parent->Get<PlotManagerBehaviour>() : nullptr;
    const bool isOver = endedParts >= PlotPartList.size();
    // isOver is tested first, so Played stays untouched while parts are open. The exchange then
    // lets the end be reported at most once, and not at all if Played was set beforehand.
    if ((isOver && std::exchange(Played, true)) || manager == nullptr)
    {
        return;
    }
    if (isOver)
    {
        manager->OnPlotEnd(*this);
    }
    else if (IsAny(&PlotPartBehaviour::AwaitsWalk) && !IsAny(&PlotPartBehaviour::IsUnderWay))
    {
        manager->OnWalkAwaited(*this);
    }
}

} // namespace Client

DESCRIBE(Client::PlotBehaviour, Engine::Component)
{
    Field("EditFlag", &Self::EditFlag);
    Field("ShowInInspector", &Self::ShowInInspector);
    Field("Name", &Self::Name);
    Field("ID", &Self::ID);
    Field("Description", &Self::Description);
    Field("PlotPartList", &Self::PlotPartList);
    Field("Played", &Self::Played);
    Method("OnPlotPartEnd", &Self::OnPlotPartEnd);
}
