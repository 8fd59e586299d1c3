#include "engine/widgets/PanelRenderer.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"

namespace Engine
{

namespace
{

using Corner = QuadBuffer::Corner;

/// Cuts a quad off at an upright rectangle: a polygon of up to eight corners.
struct Polygon
{
    std::array<Corner, 8> corners;
    size_t count = 0;

    void Add(const Corner& corner)
    {
        if (count < corners.size())
        {
            corners[count++] = corner;
        }
    }
};

Corner Mix(const Corner& a, const Corner& b, float share)
{
    Corner mixed{a.position + (b.position - a.position) * share, a.uv + (b.uv - a.uv) * share, 0};
    for (int shift = 0; shift < 32; shift += 8)
    {
        const auto from = static_cast<float>(a.color >> shift & 0xff);
        const auto to = static_cast<float>(b.color >> shift & 0xff);
        mixed.color |= static_cast<uint32_t>(from + (to - from) * share + 0.5f) << shift;
    }
    return mixed;
}

void CutAt(Polygon& polygon, int axis, float limit, float side)
{
    Polygon kept;
    for (size_t i = 0; i < polygon.count; ++i)
    {
        const Corner& from = polygon.corners[i];
        const Corner& to = polygon.corners[(i + 1) % polygon.count];
        const float before = (from.position[axis] - limit) * side;
        const float after = (to.position[axis] - limit) * side;
        if (before >= 0)
        {
            kept.Add(from);
        }
        if (before * after < 0)
        {
            kept.Add(Mix(from, to, before / (before - after)));
        }
    }
    polygon = kept;
}

} // namespace

PanelRenderer& PanelRenderer::Create(Panel& panel)
{
    Node& node = Node::Create("panel " + panel.GetNode().GetName(), nullptr, false);
    node.KeepAcrossScenes();
    auto& renderer = node.Add<PanelRenderer>();
    renderer.panel = panel;
    node.SetActive(true);
    return renderer;
}

Matrix4 PanelRenderer::GetMatrix() const
{
    return panel ? panel->GetNode().GetMatrix() : Matrix4(1);
}

Material* PanelRenderer::GetPartMaterial(size_t part) const
{
    const Batch& batch = batches[part];
    if (batch.other == nullptr)
    {
        return batch.material.Get();
    }
    // Pictures may share it: each time it takes the texture of the one that is drawn next.
    static const PropertyId mainTexture("_MainTex");
    if (batch.other->GetTexture(mainTexture) != batch.otherTexture)
    {
        batch.other->SetTexture(mainTexture, batch.otherTexture);
    }
    return batch.other;
}

void PanelRenderer::DrawPart(size_t part)
{
    quads.Draw(batches[part].first, batches[part].count);
}

PanelRenderer::Batch& PanelRenderer::Open(size_t first)
{
    if (batchCount == batches.size())
    {
        batches.emplace_back();
    }
    Batch& batch = batches[batchCount++];
    batch.other = nullptr;
    batch.textureCount = batch.count = 0;
    batch.first = first;
    return batch;
}

std::pair<PanelRenderer::Batch*, int> PanelRenderer::Find(const Widget& widget)
{
    static const std::array<PropertyId, texturesPerBatch> names{"_Texture0", "_Texture1", "_Texture2",
                                                                "_Texture3", "_Texture4", "_Texture5",
                                                                "_Texture6", "_Texture7"};
    Batch* last = batchCount > 0 ? &batches[batchCount - 1] : nullptr;
    Texture* texture = widget.GetTexture();
    if (Material* own = widget.GetMaterial())
    {
        if (last == nullptr || last->other != own || last->otherTexture.Get() != texture)
        {
            last = &Open(quads.GetCount());
            last->other = own;
            last->otherTexture = std::static_pointer_cast<Texture>(texture->shared_from_this());
        }
        return {last, 0};
    }
    if (last == nullptr || last->other != nullptr)
    {
        last = &Open(quads.GetCount());
    }
    const auto end = last->textures.begin() + static_cast<ptrdiff_t>(last->textureCount);
    const auto found = std::find(last->textures.begin(), end, texture);
    if (found != end)
    {
        return {last, static_cast<int>(found - last->textures.begin())};
    }
    if (last->textureCount == texturesPerBatch)
    {
        last = &Open(quads.GetCount());
    }
    if (!last->material)
    {
        last->material = MakeAsset<Material>("widgets", "Widgets/Panel");
    }
    const size_t slot = last->textureCount++;
    last->textures[slot] = texture;
    if (last->material->GetTexture(names[slot]).Get() != texture)
    {
        last->material->SetTexture(names[slot],
                                   std::static_pointer_cast<Texture>(texture->shared_from_this()));
    }
    return {last, static_cast<int>(slot)};
}

void PanelRenderer::TellCount(Batch& batch)
{
    static const std::array<std::string, texturesPerBatch> keywords{"TEXTURES_1", "TEXTURES_2", "TEXTURES_3",
                                                                    "TEXTURES_4", "TEXTURES_5", "TEXTURES_6",
                                                                    "TEXTURES_7", "TEXTURES_8"};
    if (batch.other == nullptr && std::exchange(batch.toldCount, batch.textureCount) != batch.textureCount)
    {
        batch.material->SetKeywords({&keywords[batch.textureCount - 1], 1});
    }
}

void PanelRenderer::AddCorners(const Widget& widget, int slot, const std::optional<Rect>& cut)
{
    const Widget::Way& way = widget.way;
    const auto alpha = static_cast<uint32_t>(std::lround(widget.drawnAlpha * 255));
    const auto transform = [&](const Widget::Corner& corner)
    {
        const Vector2 place = way.origin + way.x * corner.position.x + way.y * corner.position.y;
        const uint32_t opacity = ((corner.color >> 24) * alpha + 127) / 255;
        return Corner{{place.x, place.y, static_cast<float>(slot)},
                      corner.uv,
                      (corner.color & 0xffffff) | opacity << 24};
    };
    for (size_t i = 0; i + 3 < widget.corners.size(); i += 4)
    {
        Polygon quad;
        for (size_t c = 0; c < 4; ++c)
        {
            quad.Add(transform(widget.corners[i + c]));
        }
        if (cut)
        {
            CutAt(quad, 0, cut->x, 1);
            CutAt(quad, 0, cut->x + cut->width, -1);
            CutAt(quad, 1, cut->y, 1);
            CutAt(quad, 1, cut->y + cut->height, -1);
        }
        for (size_t c = 1; c + 1 < quad.count; c += 2)
        {
            Corner* corners = quads.Add();
            corners[0] = quad.corners[0];
            corners[1] = quad.corners[c];
            corners[2] = quad.corners[c + 1];
            corners[3] = quad.corners[c + 2 < quad.count ? c + 2 : c + 1];
        }
    }
}

void PanelRenderer::Build(const Panel& source)
{
    quads.Clear();
    batchCount = 0;
    const auto cut = source.GetCut();
    for (const Widget* widget : source.widgets)
    {
        if (widget->drawnAlpha <= 0.001f || widget->corners.empty() || widget->drawnTexture == nullptr)
        {
            continue;
        }
        const auto [batch, slot] = Find(*widget);
        AddCorners(*widget, slot, cut);
        batch->count = quads.GetCount() - batch->first;
    }
    for (size_t i = 0; i < batchCount; ++i)
    {
        TellCount(batches[i]);
    }
}

} // namespace Engine
