#pragma once

#include "engine/widgets/Widget.h"

namespace Engine
{

class PanelRenderer;

/// Draws the widgets below it, above or below other panels by its depth, and cuts them off at its view if
/// asked to. What fades in whenever it is switched on (an AlphaTween that restarts then) also fades out after
/// it was switched off: only its picture is still there.
class Panel : public Area
{
public:
    int GetDepth() const { return depth; }
    void SetDepth(int value) { depth = value; }
    /// One above the highest panel.
    static int GetNextDepth();
    /// Of panels with one depth the higher is drawn later: the one that was switched on last.
    uint64_t GetDrawingOrder() const;

    bool IsClipping() const { return isClipping; }
    void SetClipping(bool value);
    /// The middle and the size of its view, in its node's space. Without clipping the view is the screen.
    const Vector4& GetClipRegion() const { return clipRegion; }
    void SetClipRegion(const Vector4& value);
    /// Added to the middle: a scroll view moves the panel's node one way and the view the other.
    Vector2 GetClipOffset() const { return clipOffset; }
    void SetClipOffset(Vector2 value);
    Vector2 GetViewSize() const;

    Rect GetSides() const override;
    /// Whether any of it is within the view, and those of the panels around it.
    bool IsInView(const Widget& widget) const;
    bool IsInView(Vector3 worldPoint) const;

protected:
    void SetSides(const Rect& sides) override;
    void GoOff() override;

private:
    friend class Drawing;
    friend class PanelRenderer;
    friend class Widget;

    /// What is seen of it, in its node's space: its view within those around it. Nothing: all of it.
    std::optional<Rect> GetCut() const;
    Panel* GetParentPanel() const;
    /// In seconds; none for what just disappears.
    float GetFadingTime() const;

    int depth = 0;
    bool isClipping = false;
    Vector4 clipRegion{0, 0, 300, 200};
    Vector2 clipOffset{0};

    std::vector<Widget*> widgets; // in order of drawing
    bool isOrderChanged = false;
    bool isChanged = true;
    std::optional<Rect> drawnCut;
    Vector2 drawnPixels{0}; // of a unit, on the screen
    Ref<PanelRenderer> renderer;

    /// What the screen is in the panel's space, as long as neither has moved.
    struct WholeScreen
    {
        uint64_t version = 0;
        Vector2 size{0};
        Rect sides;
    };
    mutable WholeScreen screen;
};

} // namespace Engine
