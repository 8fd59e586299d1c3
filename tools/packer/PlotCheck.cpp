#include "tools/packer/PlotCheck.h"
#include "client/story/PlotBehaviour.h"
#include "client/story/PlotPartBehaviour.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace Tools
{

using namespace Engine;

void PlotCheck::Look(const Component& component, const std::string& place)
{
    if (const auto* const plot = dynamic_cast<const Client::PlotBehaviour*>(&component))
    {
        plots.insert(plot->ID);
    }
    const auto* const part = dynamic_cast<const Client::PlotPartBehaviour*>(&component);
    for (const auto& event : part != nullptr ? part->PlotEventList : std::vector<Client::PlotEvent>())
    {
        for (const auto* const lines : {&event.Text, &event.NarrationText, &event.Air_Text})
        {
            for (const std::string& line : *lines)
            {
                if (line.starts_with('#') && !texts.Has(line.substr(1)))
                {
                    Log::Error(Concat(place, ": there is no text ", line.substr(1)));
                }
            }
        }
    }
}

void PlotCheck::CheckEnemies(const TableRows& tables) const
{
    for (const Json& enemy : RowsOf(tables, "map_monster"))
    {
        for (const Json& plot : enemy["plots"].Items())
        {
            if (!plots.contains(plot.At(0).ToText()))
            {
                Log::Error(Concat("tables/map_monster.json: row ", enemy["id"].ToText(),
                                  ", plots: no layout and no scene has the plot ", plot.At(0).ToText()));
            }
        }
    }
}

} // namespace Tools
