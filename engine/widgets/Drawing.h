#pragma once

namespace Engine
{

class Area;
class Panel;
class Widget;

/// Takes the interface from one frame to the next: the root's scale, anchors, and what panels have to draw.
class Drawing
{
public:
    /// After all late updates, before anything is drawn. Does nothing for what has not changed.
    static void Update();

    /// Those that are on.
    static const std::vector<Panel*>& GetPanels();

    static void Join(Area& area);
    static void Leave(Area& area);
    /// Areas were added: whoever remembers the one above it looks again.
    static void ChangeTree();
    static uint32_t GetTreeVersion();
    static uint64_t TakeSerial();

private:
    static void UpdateUnseen();
    static void FindPanel(Widget& widget);
    static void UpdateWidget(Widget& widget, uint32_t letters, float pixels);
    static void FindWay(Widget& widget, const Panel& panel, float pixels);
    static bool PlaceRenderer(Panel& panel);
    static void UpdatePanel(Panel& panel);
};

} // namespace Engine
