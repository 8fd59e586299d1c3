#pragma once

#include "engine/widgets/Area.h"

namespace Engine
{

class Material;
class Panel;
class Texture;

/// A rectangle of the interface, in whole units, drawn by the nearest panel above it in order of depth. By
/// itself it shows nothing and holds others: its alpha fades all of them.
class Widget : public Area
{
public:
    /// The point of the rectangle that lies at its node's place.
    enum class Pivot
    {
        TopLeft,
        Top,
        TopRight,
        Left,
        Center,
        Right,
        BottomLeft,
        Bottom,
        BottomRight
    };

    virtual int GetWidth() const { return width; }
    virtual int GetHeight() const { return height; }
    void SetWidth(int value) { SetSize(value, height); }
    void SetHeight(int value) { SetSize(width, value); }
    virtual void SetSize(int newWidth, int newHeight);
    int GetDepth() const { return depth; }
    void SetDepth(int value);
    Pivot GetPivot() const { return pivot; }
    void SetPivot(Pivot value);
    /// As shares of its size, from the lower left.
    Vector2 GetPivotPoint() const;

    /// Its alpha is the widget's.
    Color GetColor() const { return {tint.r, tint.g, tint.b, alpha}; }
    virtual void SetColor(const Color& value);

    /// Only this part of it is drawn, as shares of its size from the lower left; progress bars use it.
    void SetShownPart(const Rect& part);
    const Rect& GetShownPart() const { return shownPart; }

    /// On, not faded out, and not outside of its panel's view.
    bool IsVisible() const;
    Panel* GetPanel() const;
    Rect GetSides() const override;
    /// Corners in the world: lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> GetWorldCorners() const;

    /// Of all widgets on a node and below it, in the space of another node. Empty when there is none.
    struct Bounds
    {
        Vector2 min{0};
        Vector2 max{0};
        Vector2 GetSize() const { return max - min; }
        Vector2 GetCenter() const { return (min + max) * 0.5f; }
        bool isEmpty = true;
    };
    static Bounds MeasureBounds(const Node& relativeTo, const Node& content, bool inactiveToo = false);
    /// One above the highest widget on that node and below it.
    static int GetNextDepth(const Node& node);

    Widget* AsWidget() override { return this; }

    // For those that draw.
    /// A corner of what it shows, in its node's own space.
    struct Corner
    {
        Vector2 position;
        Vector2 uv;
        uint32_t color;
        bool isOutline =
            false; // which stands for several letters, one over the other: together they fade later
    };
    /// Null: it has nothing to draw.
    virtual Texture* GetTexture() const { return nullptr; }
    /// Its texture is white where it shows it: only its corners' colours are seen, which costs less.
    virtual bool IsPlain() const { return false; }
    /// In place of the shader that draws all widgets.
    virtual Material* GetMaterial() const { return nullptr; }

protected:
    /// Adds quads of four corners: lower left, upper left, upper right, lower right.
    virtual void Fill(std::vector<Corner>& corners) const;
    /// What it shows has changed; it is filled again before the next drawing.
    void Change() { isChanged = true; }
    void SetSides(const Rect& sides) override;
    /// It starts at whole pixels where nothing turns or scales it: letters would blur.
    virtual bool IsSharp() const { return false; }
    /// How much larger than in the interface's own units it is seen, in steps: letters are drawn for that.
    float GetEnlargement() const { return enlargement; }
    uint32_t GetTint() const;

    // Mutable: a label finds its size when it is asked for it.
    mutable int width = 100;
    mutable int height = 100;
    Color tint; // without its alpha

private:
    friend class Drawing;
    friend class Panel;
    friend class PanelRenderer;

    /// From its own space to that of its panel.
    struct Way
    {
        Vector2 x{1, 0};
        Vector2 y{0, 1};
        Vector2 origin{0};
    };

    int depth = 0;
    Pivot pivot = Pivot::Center;
    Rect shownPart{0, 0, 1, 1};

    // As it was drawn last.
    bool isChanged = true;
    std::vector<Corner> corners;
    Ref<Panel> panel;
    Way way;
    float enlargement = 1;
    uint64_t drawnVersion = 0;
    uint32_t drawnLetters = 0; // who isn't seen when letters move asks for them later
    float drawnAlpha = -1;
    const Texture* drawnTexture = nullptr;
};

} // namespace Engine
