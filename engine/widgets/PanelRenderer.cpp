/*
 * Turns a panel's widgets into quads and sorts them into batches that are each drawn with one
 * material and one texture. Build first gives each visible widget to a batch through Find, then
 * writes the corners batch by batch, moved into the panel's space and cut off at its view. Drawing
 * afterwards asks for each part's material and then draws its range of quads. Once the panel is
 * gone, FadeOut keeps the last quads and the last matrix, and a routine lowers their opacity until
 * the node is destroyed.
 */
#include "engine/widgets/PanelRenderer.h"
#include "engine/core/Text.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Time.h"
#include "engine/widgets/GlyphAtlas.h"

namespace Engine
{

namespace
{

using Corner = QuadBuffer::Corner;

/// Cuts a quad off at an upright rectangle: a polygon of up to eight corners.
struct Polygon
{
    std::array<Corner, 8> corners;
    // Cutting a convex quad at one line adds at most one corner, so four cuts make at most 4 + 4.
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
        // The colour is mixed byte by byte, so that no channel carries over into the next; 0.5
        // rounds to the nearest value.
        const auto from = static_cast<float>(a.color >> shift & 0xff);
        const auto to = static_cast<float>(b.color >> shift & 0xff);
        mixed.color |= static_cast<uint32_t>(from + (to - from) * share + 0.5f) << shift;
    }
    return mixed;
}

// Keeps what lies on one side of a line across an axis: above the limit with a side of 1, below it
// with -1.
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
        // Only an edge that really crosses the limit gets a new corner; one that ends on it gives
        // a product of 0, and the corner there is kept just once. From 6 to 16 at a limit of 10,
        // before is -4 and after is 6, so the share is -4 / -10 = 0.4 and the new corner stands at
        // 10.
        if (before * after < 0)
        {
            kept.Add(Mix(from, to, before / (before - after)));
        }
    }
    polygon = kept;
}

bool Overlap(const Rect& a, const Rect& b)
{
    return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
}

Rect Join(const Rect& a, const Rect& b)
{
    const float x = std::min(a.x, b.x);
    const float y = std::min(a.y, b.y);
    return {x, y, std::max(a.x + a.width, b.x + b.width) - x, std::max(a.y + a.height, b.y + b.height) - y};
}

// Of all widgets that have none of their own.
const Held<Material>& GetSharedMaterial(bool isSmall)
{
    static const Held<Material> usual = MakeAsset<Material>("widgets", "Widgets/Picture");
    static const Held<Material> small = MakeAsset<Material>("small widgets", "Widgets/Small");
    return isSmall ? small : usual;
}

/// These two come to the same as that of all widgets in less time. They stand here, as content may be older.
constexpr std::string_view Quick = R"(
@property texture _MainTex white
@queue 3000
@tag RenderType Transparent
@pass widgets
@cull off
@depthtest always
@depthwrite off
@halvings off
@common
varying vec4 tint;
varying vec2 texturePlace;
@vertex
void main()
{
    tint = color;
    texturePlace = uv;
    gl_Position = worldToClip * (objectToWorld * vec4(position, 1));
}
@fragment
uniform sampler2D _MainTex;
)";

Held<Material> MakeQuick(const std::string& name, std::string_view rest)
{
    // The rest follows straight after the sampler's declaration, so it must bring its own main,
    // which can use tint, texturePlace and _MainTex.
    return MakeAsset<Material>(name, Shader::Parse(name, Concat(Quick, rest)));
}

const Held<Material>& GetPlainMaterial()
{
    static const Held<Material> material = MakeQuick(
        "plain widgets", "@blend srcalpha 1-srcalpha one 1-srcalpha\nvoid main() { result = tint; }");
    return material;
}

const Held<Material>& GetOpaqueMaterial()
{
    static const Held<Material> material =
        MakeQuick("opaque widgets", "void main() { result = texture(_MainTex, texturePlace) * tint; }");
    return material;
}

} // namespace

PanelRenderer& PanelRenderer::Create(Panel& panel)
{
    // The node starts switched off and is switched on only when the renderer knows its panel. It
    // has no parent, so it doesn't end with the panel's node: GoOff or the fade has to destroy it.
    Node& node = Node::Create("panel " + panel.GetNode().GetName(), nullptr, false);
    node.KeepAcrossScenes();
    auto& renderer = node.Add<PanelRenderer>();
    renderer.panel = panel;
    node.SetActive(true);
    return renderer;
}

Matrix4 PanelRenderer::GetMatrix() const
{
    return panel ? panel->GetNode().GetMatrix() : lastPlace;
}

Material* PanelRenderer::GetPartMaterial(size_t part) const
{
    const Batch& batch = batches[part];
    if (!panel && !batch.held)
    {
        return nullptr; // it was unloaded after its panel had gone
    }
    // Many share it: each time it takes the texture of those that are drawn next.
    static const PropertyId mainTexture("_MainTex");
    // Batches with different textures can share one material, so the texture has to be right each
    // time a part is about to be drawn, not just once in Build.
    if (batch.material->GetTexture(mainTexture) != batch.held)
    {
        batch.material->SetTexture(mainTexture, batch.held);
    }
    return batch.material;
}

void PanelRenderer::DrawPart(size_t part)
{
    quads.Draw(batches[part].first, batches[part].count);
}

Rect PanelRenderer::FindBounds(const Widget& widget)
{
    const Widget::Way& way = widget.way;
    // The extremes start reversed, so the first corner replaces both. A widget without corners
    // would leave them so; Build skips those before it asks.
    constexpr float far = std::numeric_limits<float>::max();
    Vector2 low(far);
    Vector2 high(-far);
    for (const Widget::Corner& corner : widget.corners)
    {
        const Vector2 place = way.origin + way.x * corner.position.x + way.y * corner.position.y;
        low = glm::min(low, place);
        high = glm::max(high, place);
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

bool PanelRenderer::IsPlain(const Widget& widget, const Rect& bounds, Vector2 pixelsPerUnit)
{
    constexpr float worthACall = 20'000; // pixels
    // The area is measured in pixels of the screen: 200 by 100 is exactly 20,000 and not yet
    // enough.
    return widget.IsPlain() && bounds.width * pixelsPerUnit.x * bounds.height * pixelsPerUnit.y > worthACall;
}

bool PanelRenderer::IsOpaque(const Widget& widget, const Texture& texture)
{
    // One corner that isn't fully opaque is enough to rule it out, as is a widget that is partly
    // faded.
    return texture.IsOpaque() && widget.drawnAlpha >= 1 &&
           std::ranges::all_of(widget.corners, [](const auto& corner) { return corner.color >> 24 == 255; });
}

bool PanelRenderer::IsSmall(const Widget& widget, const Texture& texture, Vector2 pixelsPerUnit)
{
    if (!texture.HasHalvings())
    {
        return false;
    }
    constexpr float nearlyHalf =
        1.95f; // of its pixels on one of the screen's: the shader decides from there on
    const Vector2 size(texture.GetWidth(), texture.GetHeight());
    const Vector2 x = widget.way.x * pixelsPerUnit;
    const Vector2 y = widget.way.y * pixelsPerUnit;
    const auto& corners = widget.corners;
    for (size_t i = 0; i + 3 < corners.size(); i += 4)
    {
        // Three corners in a row give both directions of a quad, which is why Fill has to add them
        // going round it.
        for (size_t side = 0; side < 2; ++side) // along each of its two directions
        {
            const Widget::Corner& from = corners[i + side];
            const Widget::Corner& to = corners[i + side + 1];
            const Vector2 way = to.position - from.position;
            const Vector2 shown = x * way.x + y * way.y;
            const Vector2 taken = (to.uv - from.uv) * size;
            // Squared lengths are compared, which spares the roots. 100 texels shown on 50 pixels
            // count as small, as 100 is more than 50 * 1.95 = 97.5; on 52 pixels they don't, as
            // the limit is then 101.4.
            if (glm::dot(taken, taken) > glm::dot(shown, shown) * (nearlyHalf * nearlyHalf))
            {
                return true;
            }
        }
    }
    return false;
}

PanelRenderer::Batch& PanelRenderer::Find(const Widget& widget, const Rect& bounds, Vector2 pixelsPerUnit)
{
    Material* material = widget.GetMaterial();
    Texture* texture = widget.GetTexture();
    if (material == nullptr)
    {
        // A widget with a material of its own skips these tests. Among the others plain comes
        // first, as it takes no texture, and a small one never gets the opaque material even if it
        // is opaque.
        const bool isPlain = IsPlain(widget, bounds, pixelsPerUnit);
        const bool isSmall = !isPlain && IsSmall(widget, *texture, pixelsPerUnit);
        material = (isPlain                                  ? GetPlainMaterial()
                    : !isSmall && IsOpaque(widget, *texture) ? GetOpaqueMaterial()
                                                             : GetSharedMaterial(isSmall))
                       .Get();
    }
    // Goes from the newest batch to the oldest, since joining an older one means being drawn
    // before all that came later. With batches A and B, a widget fit for A joins it only if it
    // doesn't overlap B. The match is tested before the overlap: within its own batch a widget
    // still comes after those it covers. Bounds span the whole batch, so a gap in it may cost an
    // extra batch but never a wrong order.
    for (size_t i = batchCount; i-- > 0;)
    {
        Batch& batch = batches[i];
        if (batch.material == material && batch.texture == texture)
        {
            batch.bounds = Join(batch.bounds, bounds);
            return batch;
        }
        if (Overlap(batch.bounds, bounds))
        {
            break;
        }
    }
    if (batchCount == batches.size())
    {
        batches.emplace_back();
    }
    // Batches past batchCount are left from earlier builds, so every field that Build doesn't set
    // later has to be set anew here. The reference holds only until the next call, which may move
    // the batches.
    Batch& batch = batches[batchCount++];
    batch.material = material;
    batch.texture = texture;
    batch.held = std::static_pointer_cast<Texture>(texture->shared_from_this());
    batch.bounds = bounds;
    batch.widgets.clear();
    return batch;
}

void PanelRenderer::AddCorners(const Widget& widget, const std::optional<Rect>& cut)
{
    const Widget::Way& way = widget.way;
    const auto alpha = static_cast<uint32_t>(std::lround(widget.drawnAlpha * 255));
    // Outlines stay stronger than the letters while a widget is faint: at an alpha of 0.5 the
    // letters get 128 of 255, the outline 1 - 0.125 = 0.875, which is 223.
    const float through = 1 - widget.drawnAlpha;
    const auto outlineAlpha = static_cast<uint32_t>(std::lround((1 - through * through * through) * 255));
    const auto transform = [&](const Widget::Corner& corner)
    {
        const Vector2 place = way.origin + way.x * corner.position.x + way.y * corner.position.y;
        // The 127 rounds the division to the nearest value.
        const uint32_t opacity =
            ((corner.color >> 24) * (corner.isOutline ? outlineAlpha : alpha) + 127) / 255;
        return Corner{{place.x, place.y, 0}, corner.uv, (corner.color & 0xffffff) | opacity << 24};
    };
    if (!cut)
    {
        const size_t count = widget.corners.size() / 4;
        std::transform(widget.corners.begin(), widget.corners.begin() + static_cast<ptrdiff_t>(count * 4),
                       quads.Add(count), transform);
        return;
    }
    for (size_t i = 0; i + 3 < widget.corners.size(); i += 4)
    {
        Polygon quad;
        for (size_t c = 0; c < 4; ++c)
        {
            quad.Add(transform(widget.corners[i + c]));
        }
        CutAt(quad, 0, cut->x, 1);
        CutAt(quad, 0, cut->x + cut->width, -1);
        CutAt(quad, 1, cut->y, 1);
        CutAt(quad, 1, cut->y + cut->height, -1);
        // The polygon is laid out as a fan of quads around its first corner. Five corners give 0 1
        // 2 3 and 0 3 4 4, where the repeated corner leaves just a triangle. Fewer than three, as
        // when the quad lies outside, give nothing.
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

void PanelRenderer::FadeOut(float seconds)
{
    if (!Display::IsOpen())
    {
        GetNode().Destroy();
        return;
    }
    // The matrix has to be taken before the panel is let go, as GetMatrix returns lastPlace from
    // then on.
    lastPlace = GetMatrix();
    panel = nullptr;
    StartRoutine(Fade(seconds));
}

Routine PanelRenderer::Fade(float seconds)
{
    std::vector<std::shared_ptr<Asset>> materials; // their widgets may end before
    for (size_t i = 0; i < batchCount; ++i)
    {
        Material*& material = batches[i].material;
        // The opaque material was chosen for full opacity, which ends with the first steps of the
        // fade, so the usual one takes over.
        if (material == GetOpaqueMaterial().Get())
        {
            material = GetSharedMaterial(false).Get();
        }
        materials.push_back(material->shared_from_this());
    }
    const auto start = quads.Change();
    // Each frame starts from this copy; fading the faded colours again would make them vanish far
    // too early.
    const std::vector<Corner> whole(start.begin(), start.end());
    const uint32_t letters = GlyphAtlas::GetVersion();
    // What comes in its place becomes solid early, and this one pale late: nothing shines through both.
    for (float time = 0; time < seconds && letters == GlyphAtlas::GetVersion(); time += Time::UnscaledDelta())
    {
        const float alpha = std::cos(0.5f * Pi * time / seconds);
        const auto corners = quads.Change();
        for (size_t i = 0; i < corners.size(); ++i)
        {
            const auto opacity = static_cast<uint32_t>(static_cast<float>(whole[i].color >> 24) * alpha);
            corners[i].color = (whole[i].color & 0xffffff) | opacity << 24;
        }
        co_await NextFrame();
    }
    GetNode().Destroy();
}

void PanelRenderer::Build(const Panel& source, Vector2 pixelsPerUnit)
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
        Find(*widget, FindBounds(*widget), pixelsPerUnit).widgets.push_back(widget);
    }
    // Corners wait for this second pass because a later widget may still have joined an earlier
    // batch, and the quads of a batch must lie in one run. The count is taken from the buffer, as
    // cutting can add or drop quads.
    for (size_t i = 0; i < batchCount; ++i)
    {
        Batch& batch = batches[i];
        batch.first = quads.GetCount();
        for (const Widget* widget : batch.widgets)
        {
            AddCorners(*widget, cut);
        }
        batch.count = quads.GetCount() - batch.first;
    }
    // Unused batches keep their memory but must not keep textures alive.
    for (size_t i = batchCount; i < batches.size(); ++i)
    {
        batches[i].held = nullptr;
    }
}

} // namespace Engine
