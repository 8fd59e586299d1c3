/*
 * Declares the shop panel, which looks up its grid and fills it anew whenever it is shown.
 */
#pragma once

#include "client/ui/panels/TemplatePanel.h"

namespace Engine
{
class Grid;
}

namespace TavGameUI
{

/// A grid of wares.
class ShopPanel : public TemplatePanel
{
public:
    void OnShowCompleted(const Values& parameters) override;

private:
    void RenderGridItems();

    Engine::Ref<Engine::Grid> grid;
};

} // namespace TavGameUI
