#pragma once

#include "engine/graphics/QuadBuffer.h"
#include "engine/graphics/Renderer.h"
#include "engine/widgets/Panel.h"

namespace Engine
{

/// Puts the widgets of one panel before the cameras, in as few draw calls as their textures allow: one call
/// takes eight of them. It lives on a node of its own, so that the panel's node holds only what content put
/// there.
class PanelRenderer : public Renderer
{
public:
    static constexpr size_t texturesPerBatch = 8;

    static PanelRenderer& Create(Panel& panel);
    void Build(const Panel& panel);

    size_t GetPartCount() const override { return batchCount; }
    Material* GetPartMaterial(size_t part) const override;
    void DrawPart(size_t part) override;
    Matrix4 GetMatrix() const override;

private:
    struct Batch
    {
        Held<Material> material;   // with the shader of all widgets
        Material* other = nullptr; // a widget's own
        Held<Texture> otherTexture;
        std::array<const Texture*, texturesPerBatch> textures{};
        size_t textureCount = 0;
        size_t toldCount = 0; // to the shader, of textures
        size_t first = 0;
        size_t count = 0;
    };
    Batch& Open(size_t first);
    /// The batch that can take that texture, and the number that it has there.
    std::pair<Batch*, int> Find(const Widget& widget);
    static void TellCount(Batch& batch);
    void AddCorners(const Widget& widget, int slot, const std::optional<Rect>& cut);

    Ref<Panel> panel;
    QuadBuffer quads;
    std::vector<Batch> batches; // kept from frame to frame, materials and all
    size_t batchCount = 0;
};

} // namespace Engine
