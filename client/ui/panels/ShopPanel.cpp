/*
 * Fills a grid with nine numbered items made from one template. Each showing finds the grid again,
 * throws the old items away and builds new ones.
 */
#include "client/ui/panels/ShopPanel.h"
#include "client/assets/AssetLoader.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/scene/Template.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/Label.h"

namespace TavGameUI
{

namespace
{

constexpr int ItemCount = 9;
constexpr const char* ItemTemplate = "TavPrefabs/UI/Windows/ShopPanel/GridItem.prefab";

} // namespace

void ShopPanel::OnShowCompleted(const Values& parameters)
{
    TemplatePanel::OnShowCompleted(parameters);
    grid = GetNode().GetInChildren<Engine::Grid>(true);
    RenderGridItems();
}

void ShopPanel::RenderGridItems()
{
    const auto source = Client::AssetLoader::LoadAsset<Engine::Template>(ItemTemplate);
    // Left before anything is destroyed, so items from the last time stay if the template cannot
    // be loaded.
    if (!grid || !source)
    {
        return;
    }
    for (Engine::Node* old : grid->GetNode().GetChildren()) // of the last time
    {
        old->Destroy();
    }
    for (int i = 1; i <= ItemCount; ++i)
    {
        Engine::Node& item = source->Instantiate(&grid->GetNode());
        item.SetLocalPosition(Engine::Vector3(0));
        item.SetLocalScale(Engine::Vector3(1));
        // The template needs the children "name" and "count", each with a label; they read "item1"
        // and "x 1" up to "item9" and "x 9".
        item.FindChild("name")->Get<Engine::Label>()->SetText(Engine::Concat("item", i));
        item.FindChild("count")->Get<Engine::Label>()->SetText(Engine::Concat("x ", i));
    }
    // All items were put at 0, so the grid has to lay them out at the end.
    grid->Reposition();
}

} // namespace TavGameUI

DESCRIBE(TavGameUI::ShopPanel, TavGameUI::TemplatePanel) {}
