#pragma once

#include "engine/graphics/QuadBuffer.h"
#include "engine/graphics/Renderer.h"
#include "engine/widgets/Panel.h"

namespace Engine
{

/// Puts the widgets of one panel before the cameras, in as few draw calls as their textures allow: those with
/// the same texture go together where nothing lies between them. It lives on a node of its own, so that the
/// panel's node holds only what content put there.
class PanelRenderer : public Renderer
{
public:
    static PanelRenderer& Create(Panel& panel);
    /// How large a unit of the panel is on the screen, along its two directions.
    void Build(const Panel& panel, Vector2 pixelsPerUnit);
    /// The panel is gone: what was seen of it fades within these seconds, and the renderer ends.
    void FadeOut(float seconds);

    size_t GetPartCount() const override { return batchCount; }
    Material* GetPartMaterial(size_t part) const override;
    void DrawPart(size_t part) override;
    Matrix4 GetMatrix() const override;

private:
    struct Batch
    {
        Material* material = nullptr;
        const Texture* texture = nullptr;
        Rect bounds;
        std::vector<const Widget*> widgets;
        Held<Texture> held;
        size_t first = 0;
        size_t count = 0;
    };
    /// Of what it draws, in the panel's space.
    static Rect FindBounds(const Widget& widget);
    /// The batch that can take the widget: nothing that came after it may lie below.
    Batch& Find(const Widget& widget, const Rect& bounds, Vector2 pixelsPerUnit);
    /// All of it is of its own colours, and it is so large that drawing it without a texture is worth a call.
    static bool IsPlain(const Widget& widget, const Rect& bounds, Vector2 pixelsPerUnit);
    static bool IsOpaque(const Widget& widget, const Texture& texture);
    /// Anything of it shows its picture at half the size or less.
    static bool IsSmall(const Widget& widget, const Texture& texture, Vector2 pixelsPerUnit);
    void AddCorners(const Widget& widget, const std::optional<Rect>& cut);
    Routine Fade(float seconds);

    Ref<Panel> panel;
    Matrix4 lastPlace{1}; // of the panel, once it is gone
    QuadBuffer quads;
    std::vector<Batch> batches; // kept from frame to frame for their memory
    size_t batchCount = 0;
};

} // namespace Engine
