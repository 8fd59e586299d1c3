/*
 * Finds plots that can't begin and lines whose text is missing. Look takes one component after the
 * other, logs faults in a part's lines at once and notes each plot with what its surroundings say
 * about its start. CheckOccasions then holds the noted plots against the tables. It has to wait
 * until all components were seen, since an enemy's row may name a plot of any layout or scene.
 */
#include "tools/packer/PlotCheck.h"
#include "client/story/PlotBehaviour.h"
#include "client/story/PlotManagerBehaviour.h"
#include "client/story/PlotMarkers.h"
#include "client/story/PlotPartBehaviour.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "tools/packer/TextCheck.h"

namespace Tools
{

using namespace Engine;
using Client::PlotBehaviour;

namespace
{

/// The level of "10003_start" or "10003_end"; else nothing, as authors name the others as they like.
std::string FindLevel(const std::string& plot)
{
    // "10003_start" splits at 5 into "10003" and "_start", which gives the level 10003.
    // "10003_middle" and a bare "10003" give nothing, and so does "_start", which has no digits
    // before it.
    const size_t end = plot.find_first_not_of("0123456789");
    const std::string moment = end != std::string::npos ? plot.substr(end) : "";
    return moment == "_start" || moment == "_end" ? plot.substr(0, end) : "";
}

/// A plot that is no child of a manager's may get one where its template is used.
bool IsListed(const PlotBehaviour& plot)
{
    // Only the direct parent is asked for a manager. The list is searched for this very object, so
    // another plot with the same ID doesn't count.
    const Node* const parent = plot.GetNode().GetParent();
    const auto* const manager = parent != nullptr ? parent->Get<Client::PlotManagerBehaviour>() : nullptr;
    return manager == nullptr ||
           std::ranges::any_of(manager->PlotList, [&plot](const auto& listed) { return listed == &plot; });
}

/// Some parts wait for a touch, a visitor or nothing at all: they need neither a list nor a level.
bool BeginsByItself(const PlotBehaviour& plot)
{
    using Part = Client::PlotPartBehaviour;
    using enum Client::PlotTriggerTypes;
    // Sought from the root, as a trigger may stand outside the plot that it starts.
    const auto triggers = plot.GetNode().GetRoot().GetAllInChildren<Client::PlotMoveTrigger>(true);
    return std::ranges::any_of(plot.GetNode().GetAllInChildren<Part>(true),
                               [](const Part* part)
                               {
                                   return part->TriggerType == MoveToTrigger ||
                                          part->TriggerType == ClickTrigger || part->TriggerType == Activated;
                               }) ||
           std::ranges::any_of(triggers, [&plot](const auto* trigger)
                               { return trigger->pp && trigger->pp->GetPlot() == &plot; });
}

} // namespace

void PlotCheck::Look(const Component& component, const std::string& place)
{
    if (const auto* const plot = dynamic_cast<const PlotBehaviour*>(&component))
    {
        // Both answers are worked out now, while the node is at hand; what is kept doesn't point
        // to it.
        plots.push_back({plot->ID, place, IsListed(*plot), BeginsByItself(*plot)});
    }
    const auto* const part = dynamic_cast<const Client::PlotPartBehaviour*>(&component);
    for (const auto& event : part != nullptr ? part->PlotEventList : std::vector<Client::PlotEvent>())
    {
        for (const auto* const lines : {&event.Text, &event.NarrationText, &event.Air_Text})
        {
            for (const std::string& line : *lines)
            {
                // The mark isn't part of the key: "#greeting" is looked up as "greeting".
                if (line.starts_with('#') && !texts.Has(line.substr(1)))
                {
                    Log::Error(Concat(place, ": there is no text ", line.substr(1)));
                }
                else if (IsBareKey(line, texts))
                {
                    Log::Error(Concat(place, ": ", line, " is a text's key: #", line, " shows that text"));
                }
            }
        }
    }
}

void PlotCheck::CheckOccasions(const TableRows& tables) const
{
    std::set<std::string> awaited{PlotBehaviour::Root};
    for (const Json& enemy : RowsOf(tables, "map_monster"))
    {
        for (const Json& named : enemy["plots"].Items())
        {
            const std::string id = named.At(0).ToText();
            awaited.insert(id);
            if (std::ranges::find(plots, id, &Plot::id) == plots.end())
            {
                Log::Error(Concat("tables/map_monster.json: row ", enemy["id"].ToText(),
                                  ", plots: no layout and no scene has the plot ", id));
            }
        }
    }
    const auto levels = RowsById(tables, "map_base");
    for (const Plot& plot : plots)
    {
        if (plot.beginsByItself)
        {
            continue;
        }
        // At most one error for a plot, the missing level first. With a row 10003, "10003_end"
        // must still be in its manager's list. A plot with a free name is reported only if it is
        // unlisted and an enemy or the root awaits it; otherwise nothing is known to start it, and
        // it passes.
        const std::string level = FindLevel(plot.id);
        if (!level.empty() && !levels.contains(level))
        {
            Log::Error(
                Concat(plot.place, ": the plot ", plot.id, " never begins: map_base has no row ", level));
        }
        else if (!plot.isListed && (!level.empty() || awaited.contains(plot.id)))
        {
            Log::Error(
                Concat(plot.place, ": the plot ", plot.id, " never begins: the PlotList above lacks it"));
        }
    }
}

} // namespace Tools
