/*
 * Hands out a grid's child nodes to buffs by key and takes them back. Each node is in either shown
 * or free, and Init, Show, Remove and Clear move it between the two. Init must come first, as it
 * supplies both the nodes and the grid that Arrange lays out.
 */
#include "client/hud/BuffIconSlots.h"
#include "client/assets/AssetLoader.h"
#include "engine/core/Numbers.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Picture.h"

namespace Client
{

void BuffIconSlots::Init(Engine::Node& newGrid, Order newOrder)
{
    grid = &newGrid;
    order = newOrder;
    // shown is emptied before free is refilled. Otherwise Clear would add the old nodes to free
    // again, and after a second Init on the same grid one node could serve two buffs.
    shown.clear();
    free = newGrid.GetChildren();
    Clear();
}

void BuffIconSlots::Show(int key, const std::string& icon, int count)
{
    auto slot = std::find_if(shown.begin(), shown.end(), [&](const Slot& one) { return one.key == key; });
    if (slot == shown.end())
    {
        if (free.empty())
        {
            return;
        }
        // The picture is set just here, when a key takes a place, so a different icon passed later
        // for the same key has no effect.
        slot = shown.insert(shown.end(), {key, free.front()});
        free.erase(free.begin());
        if (auto* picture = slot->node->GetInChildren<Engine::Picture>(true))
        {
            picture->SetTexture(AssetLoader::LoadAsset<Engine::Texture>(icon));
        }
        slot->node->SetActive(true);
        Arrange();
    }
    if (Engine::Node* label = slot->node->FindChild("Count"))
    {
        // A count of zero or less empties the label, so that a node used before doesn't keep its
        // old number.
        label->Get<Engine::Label>()->SetText(count > 0 ? Engine::ToText(count) : "");
    }
}

void BuffIconSlots::Remove(int key)
{
    const auto slot =
        std::find_if(shown.begin(), shown.end(), [&](const Slot& one) { return one.key == key; });
    if (slot == shown.end())
    {
        return;
    }
    slot->node->SetActive(false);
    // The node goes to the back of the queue and keeps its picture until it is used again or Clear
    // drops it.
    free.push_back(slot->node);
    shown.erase(slot);
    Arrange();
}

void BuffIconSlots::Clear()
{
    for (const Slot& slot : shown)
    {
        free.push_back(slot.node);
    }
    shown.clear();
    for (Engine::Node* node : free)
    {
        node->SetActive(false);
        if (auto* picture = node->GetInChildren<Engine::Picture>(true))
        {
            picture->SetTexture(nullptr);
        }
    }
}

void BuffIconSlots::Arrange()
{
    for (size_t i = 0; i < shown.size(); ++i)
    {
        // With three buffs, OldestFirst names them 0, 1, 2 in order of arrival and NewestFirst 2,
        // 1, 0. The names must be set before Reposition, which sorts by them.
        const size_t place = order == Order::OldestFirst ? i : shown.size() - 1 - i;
        shown[i].node->SetName(Engine::ToText(static_cast<int>(place)));
    }
    if (auto* layout = grid->Get<Engine::Grid>())
    {
        layout->Reposition();
    }
}

} // namespace Client
