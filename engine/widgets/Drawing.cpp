#include "engine/widgets/Drawing.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Display.h"
#include "engine/scene/World.h"
#include "engine/widgets/GlyphAtlas.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/InterfaceRoot.h"
#include "engine/widgets/PanelRenderer.h"

#include <glm/matrix.hpp>

namespace Engine
{

namespace
{

std::vector<Area*> areas;
std::vector<Panel*> panels;
uint32_t treeVersion = 1;
uint64_t lastSerial = 0;
std::vector<Area*> joined; // since the last update

/// In a few steps, or a label that grows would ask for new letters in each frame.
float FindEnlargement(const Node& node)
{
    const InterfaceRoot* root = InterfaceRoot::Get();
    const float scale =
        root != nullptr ? glm::distance(node.ToWorld({0, 1, 0}), node.ToWorld({0, 0, 0})) / root->GetScale()
                        : 1;
    constexpr float bearable = 1.15f; // as soft as that nobody sees
    float step = 1;
    for (const float next : {1.5f, 2.0f, 3.0f, 4.0f})
    {
        step = scale > step * bearable ? next : step;
    }
    return step;
}

/// How large a unit of a panel is on the screen, in steps: one that only moves stays the same. Zero where
/// nobody can say.
Vector2 FindPixels(const Node& panel)
{
    const InterfaceRoot* root = InterfaceRoot::Get();
    const Camera* camera = root != nullptr ? InterfaceCamera::FindCamera(root->GetNode()) : nullptr;
    if (root == nullptr || (camera != nullptr && !camera->isOrthographic))
    {
        return Vector2(0);
    }
    constexpr float steps = 64;
    const auto bring = [&](Vector3 point) { return Vector2(root->GetNode().ToLocal(panel.ToWorld(point))); };
    const Vector2 origin = bring({0, 0, 0});
    const float pixels = root->GetPixelsPerUnit();
    const Vector2 size(glm::distance(bring({1, 0, 0}), origin), glm::distance(bring({0, 1, 0}), origin));
    return glm::round(size * pixels * steps) / steps;
}

const World::System drawingTurn(World::Turn::Widgets, "widgets", [](float) { Drawing::Update(); });

} // namespace

void Drawing::Join(Area& area)
{
    area.place = areas.size();
    areas.push_back(&area);
    joined.push_back(&area);
    if (auto* panel = dynamic_cast<Panel*>(&area))
    {
        panels.push_back(panel);
        ChangeTree();
    }
}

void Drawing::Leave(Area& area)
{
    areas[area.place] = areas.back();
    areas[area.place]->place = area.place;
    areas.pop_back();
    std::erase(joined, &area);
    if (auto* widget = dynamic_cast<Widget*>(&area))
    {
        if (widget->panel)
        {
            std::erase(widget->panel->widgets, widget);
            widget->panel->isChanged = true;
        }
        widget->panel = nullptr;
        widget->drawnVersion = 0;
    }
    else
    {
        std::erase(panels, static_cast<Panel*>(&area));
    }
}

const std::vector<Panel*>& Drawing::GetPanels()
{
    return panels;
}

void Drawing::ChangeTree()
{
    ++treeVersion;
}

uint32_t Drawing::GetTreeVersion()
{
    return treeVersion;
}

uint64_t Drawing::TakeSerial()
{
    return ++lastSerial;
}

void Drawing::Update()
{
    InterfaceRoot* root = InterfaceRoot::Get();
    if (root != nullptr)
    {
        root->UpdateScale();
    }
    for (size_t i = 0; i < areas.size(); ++i)
    {
        if (areas[i]->IsAnchored()) // few are
        {
            areas[i]->FollowAnchors();
        }
    }
    if (!Display::IsOpen())
    {
        UpdateUnseen();
        return;
    }
    joined.clear(); // all are looked at

    // Letters are drawn for the size of a pixel, and may have moved in their texture.
    static uint32_t lettersVersion = 0;
    static float pixelsPerUnit = 0;
    const float pixels = root != nullptr ? root->GetPixelsPerUnit() : 1;
    const bool isResized = std::exchange(pixelsPerUnit, pixels) != pixels;
    static uint32_t letters = 0;
    if (std::exchange(lettersVersion, GlyphAtlas::GetVersion()) != lettersVersion || isResized)
    {
        ++letters;
    }

    for (Area* area : areas)
    {
        if (auto* widget = area->AsWidget())
        {
            UpdateWidget(*widget, letters, pixels);
        }
    }
    // The letters found no room: all are asked for again, in a larger texture. One that is as large as can be
    // and still too small loses some of them.
    static int attempts = 0;
    if (GlyphAtlas::GetVersion() != lettersVersion && ++attempts < 4)
    {
        return Update();
    }
    attempts = 0;
    for (Panel* panel : panels)
    {
        UpdatePanel(*panel);
    }
}

/// Only who lies over whom, for the finger. The rest is still known as changed when a display opens.
void Drawing::UpdateUnseen()
{
    static uint32_t knownTree = 0;
    const bool isTreeChanged = std::exchange(knownTree, treeVersion) != treeVersion;
    for (Area* area : isTreeChanged ? areas : joined)
    {
        if (auto* widget = area->AsWidget())
        {
            FindPanel(*widget);
        }
    }
    joined.clear();
    for (Panel* panel : panels)
    {
        PlaceRenderer(*panel);
    }
}

void Drawing::FindPanel(Widget& widget)
{
    Panel* panel = widget.GetPanel();
    panel = panel != nullptr && panel->IsOn() ? panel : nullptr;
    if (widget.panel == panel)
    {
        return;
    }
    if (widget.panel)
    {
        std::erase(widget.panel->widgets, &widget);
        widget.panel->isChanged = true;
    }
    if (panel != nullptr)
    {
        panel->widgets.push_back(&widget);
        panel->isOrderChanged = true;
    }
    widget.panel = panel;
}

void Drawing::UpdateWidget(Widget& widget, uint32_t letters, float pixels)
{
    const Node& node = widget.GetNode();
    const uint64_t version = uint64_t(treeVersion) << 32 | node.GetPlaceVersion();
    bool isChanged = false;
    if (std::exchange(widget.drawnVersion, version) != version)
    {
        FindPanel(widget);
        if (widget.panel)
        {
            FindWay(widget, *widget.panel, pixels);
        }
        if (widget.IsSharp())
        {
            const float enlargement = FindEnlargement(node);
            widget.isChanged |= std::exchange(widget.enlargement, enlargement) != enlargement;
        }
        isChanged = true;
    }
    if (!widget.panel)
    {
        return;
    }
    const float alpha = widget.GetFinalAlpha();
    isChanged |= std::exchange(widget.drawnAlpha, alpha) != alpha;
    if ((widget.isChanged || widget.drawnLetters != letters) && alpha > 0.001f)
    {
        widget.isChanged = false;
        widget.drawnLetters = letters;
        widget.corners.clear();
        widget.Fill(widget.corners);
        isChanged = true;
    }
    const Texture* texture = widget.GetTexture();
    isChanged |= std::exchange(widget.drawnTexture, texture) != texture;
    widget.panel->isChanged |= isChanged;
}

void Drawing::FindWay(Widget& widget, const Panel& panel, float pixels)
{
    const Node& node = widget.GetNode();
    const Node& space = panel.GetNode();
    Widget::Way& way = widget.way;
    if (&node == &space)
    {
        way = {};
        return;
    }
    const auto bring = [&](Vector3 point) { return Vector2(space.ToLocal(node.ToWorld(point))); };
    way.origin = bring({0, 0, 0});
    way.x = bring({1, 0, 0}) - way.origin;
    way.y = bring({0, 1, 0}) - way.origin;
    const auto isNear = [](Vector2 a, Vector2 b)
    { return std::abs(a.x - b.x) + std::abs(a.y - b.y) < 1e-3f; };
    if (const InterfaceRoot* root = InterfaceRoot::Get();
        root != nullptr && widget.IsSharp() && isNear(way.x, {1, 0}) && isNear(way.y, {0, 1}))
    {
        // Pixels count from the middle of the screen, which lies between two of them or on one.
        const Vector2 place(root->GetNode().ToLocal(node.GetPosition()));
        const Vector2 half = root->GetSize() * (pixels / 2);
        const Vector2 whole = glm::round(place * pixels + half) - half;
        way.origin += whole / pixels - place;
    }
}

/// It has one from its first widget on.
bool Drawing::PlaceRenderer(Panel& panel)
{
    if (!panel.renderer && !panel.widgets.empty())
    {
        panel.renderer = PanelRenderer::Create(panel);
        panel.isChanged = true;
    }
    if (panel.renderer)
    {
        panel.renderer->GetNode().SetLayer(panel.GetNode().GetLayer());
        panel.renderer->SetSortingOrder(panel.GetDepth());
    }
    return bool(panel.renderer);
}

void Drawing::UpdatePanel(Panel& panel)
{
    if (std::exchange(panel.isOrderChanged, false))
    {
        std::sort(panel.widgets.begin(), panel.widgets.end(),
                  [](const Widget* a, const Widget* b)
                  { return a->depth != b->depth ? a->depth < b->depth : a->serial < b->serial; });
        panel.isChanged = true;
    }
    if (!PlaceRenderer(panel))
    {
        return;
    }
    // What cuts it off may have moved, or the widgets themselves.
    const auto cut = panel.GetCut();
    const Vector2 pixels = FindPixels(panel.GetNode());
    if (std::exchange(panel.isChanged, false) || panel.drawnCut != cut || panel.drawnPixels != pixels)
    {
        panel.drawnCut = cut;
        panel.drawnPixels = pixels;
        panel.renderer->Build(panel, pixels);
    }
}

} // namespace Engine
