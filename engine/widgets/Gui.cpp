/*
 * Gathers the labels and buttons that are asked for during a frame and draws them together at its
 * end. Label and Button append to the shared list of items; Button also answers at once, from the
 * touches of this frame. Gui::Draw, called in the ImmediateWidgets turn, hands the list to the
 * painter and empties it. The painter arranges the texts, collects quads in runs of one material
 * each and draws the runs in order.
 */
#include "engine/widgets/Gui.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/QuadBuffer.h"
#include "engine/graphics/Texture.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"
#include "engine/widgets/GlyphAtlas.h"
#include "engine/widgets/TextLayout.h"

namespace Engine
{

namespace
{

struct Item
{
    // All of it is kept by value, as the drawing happens long after the call that asked for it.
    Rect place; // y from the top
    std::string text;
    GuiStyle style;
    bool isButton = false;
    bool isPressed = false;
};
std::vector<Item> items; // of this frame

bool Contains(const Rect& place, Vector2 point)
{
    // Touches count y from the bottom, places from the top: on a screen 600 high a touch at 590 is
    // 10 from the top. The right and lower edges are left out, so places side by side don't both
    // contain a point.
    const float y = static_cast<float>(Display::GetHeight()) - point.y;
    return point.x >= place.x && point.x < place.x + place.width && y >= place.y &&
           y < place.y + place.height;
}

/// Draws all of a frame in one go, with the shader of the other widgets.
class GuiPainter
{
public:
    void Paint()
    {
        Font* font = Font::GetDefault();
        if (font == nullptr || font->GetTexture() == nullptr)
        {
            return;
        }
        // New letters may move those that are in the texture already; then all are asked for again.
        for (uint32_t version = 0; version != GlyphAtlas::GetVersion();)
        {
            // Read before the letters are asked for: if one of them changes the version, the
            // loop's condition sees the difference. Quads and runs start empty in each pass, or
            // the items would be drawn twice.
            version = GlyphAtlas::GetVersion();
            quads.Clear();
            runs.clear();
            for (const Item& item : items)
            {
                Add(item, *font);
            }
        }
        if (!material)
        {
            plain = MakeAsset<Material>("immediate buttons", "Widgets/Picture");
            material = MakeAsset<Material>("immediate letters", "Widgets/Picture");
        }
        // Shares the ownership of the texture with the font instead of wrapping a bare pointer,
        // which would delete it a second time.
        material->SetTexture("_MainTex",
                             std::static_pointer_cast<Texture>(font->GetTexture()->shared_from_this()));
        Graphics::SetTarget(nullptr);
        const Graphics::UnitSquare whole;
        // Scales pixels down to parts of the screen: at a width of 800, x = 400 becomes 0.5.
        const Vector3 pixel(1.0f / static_cast<float>(Display::GetWidth()),
                            1.0f / static_cast<float>(Display::GetHeight()), 1);
        const Matrix4 matrix = Compose(Vector3(0), {1, 0, 0, 0}, pixel);
        // In the order of adding, so that later items cover earlier ones and letters cover their
        // button.
        for (const Run& run : runs)
        {
            if (Graphics::SelectPass(run.isText ? *material : *plain, 0, matrix))
            {
                quads.Draw(run.first, run.count);
            }
        }
    }

private:
    /// Letters or buttons, one after the other.
    struct Run
    {
        bool isText = false;
        // Index in the quad buffer, taken before the run's first quad is added.
        size_t first = 0;
        size_t count = 0;
    };

    void Add(const Item& item, Font& font)
    {
        const Rect& place = item.place;
        if (item.isButton)
        {
            const float light = item.isPressed ? 0.45f : 0.25f;
            AddQuad(place, {}, {0.75f, 0.75f, 0.75f, 0.9f}, false);
            // One pixel smaller on each side, so the first quad stays visible as a border.
            AddQuad({place.x + 1, place.y + 1, place.width - 2, place.height - 2}, {},
                    {light, light, light, 1}, false);
        }
        TextLayout::Style style;
        style.font = &font;
        style.size = static_cast<float>(item.style.fontSize);
        style.width = place.width;
        style.height = place.height;
        // A place 50 high takes 3 lines of size 16. One line is kept even in a place that is too
        // low, and the inner maximum prevents a division by a size of 0.
        style.maxLines = std::max(static_cast<int>(place.height / std::max(style.size, 1.0f)), 1);
        style.hasMarkup = false;
        layout.Arrange(item.text, style);

        const Vector2 room = Vector2(place.width, place.height) - layout.GetSize();
        for (size_t i = 0; i < layout.GetLines().size(); ++i)
        {
            const TextLayout::Line& line = layout.GetLines()[i];
            // The pen stands on the baseline and counts y downwards; glyph offsets and sides count
            // upwards and are therefore subtracted below.
            Vector2 pen(place.x, place.y + layout.GetLineTop(i) + font.GetBaseline(style.size));
            if (item.isButton)
            {
                // Each line is centred by its own width, the text as a whole by its height: a line
                // of 40 in a button of 100 starts 30 further right. Labels stay at the upper left.
                pen += Vector2((place.width - line.width) / 2, room.y / 2);
            }
            for (size_t g = line.firstGlyph; g < line.endOfGlyphs; ++g)
            {
                const Font::Glyph& glyph = layout.GetGlyphs()[g];
                Font::Quad quad;
                if (font.FindQuad(glyph, style.size, FontStyle::Normal, 1, quad))
                {
                    const Rect& sides = quad.sides;
                    // Just the drawn place is rounded. The pen keeps its fractions, so that
                    // rounding errors don't add up along the line.
                    const Rect at{std::round(pen.x + glyph.offset.x) + sides.x,
                                  std::round(pen.y - glyph.offset.y) - sides.y - sides.height, sides.width,
                                  sides.height};
                    // Whatever the scene's colours, the text can be read.
                    AddQuad({at.x + 1, at.y + 1, at.width, at.height}, quad.uvs, {0, 0, 0, 0.8f}, true);
                    AddQuad(at, quad.uvs, item.style.color, true);
                }
                // Also for a glyph without a quad, which still takes up its width.
                pen.x += glyph.advance;
            }
        }
    }

    void AddQuad(const Rect& place, const Rect& uvs, const Color& color, bool isText)
    {
        // A change between letters and boxes opens a new run, as each needs its own material. Two
        // buttons with texts give four runs; merging them by kind would put the second box under
        // the first one's letters.
        if (runs.empty() || runs.back().isText != isText)
        {
            runs.push_back({isText, quads.GetCount()});
        }
        ++runs.back().count;
        const auto height = static_cast<float>(Display::GetHeight());
        QuadBuffer::Corner* corners = quads.Add();
        for (size_t i = 0; i < 4; ++i)
        {
            const Vector2 share = Graphics::UnitSquareCorners[i];
            // Turns y around: on a screen 600 high, a place at 10 with a height of 20 gets its
            // lower corners at 570 and its upper ones at 590.
            corners[i] = {
                {place.x + share.x * place.width, height - place.y - (1 - share.y) * place.height, 0},
                {uvs.x + share.x * uvs.width, uvs.y + share.y * uvs.height},
                QuadBuffer::Pack(color)};
        }
    }

    Held<Material> plain;
    Held<Material> material;
    QuadBuffer quads;
    std::vector<Run> runs;
    TextLayout layout;
};

// After the cameras, whose last act is the components' OnGui.
const World::System guiTurn(World::Turn::ImmediateWidgets, "immediate widgets", [](float) { Gui::Draw(); });

} // namespace

void Gui::Draw()
{
    if (!items.empty() && Display::IsOpen() && !isCovered)
    {
        // Made when first needed and kept, so materials and buffers serve later frames too.
        static GuiPainter painter;
        painter.Paint();
    }
    // Also when nothing was drawn, or the items would pile up while the display is closed or
    // covered.
    items.clear();
}

void Gui::Label(const Rect& place, std::string text, const GuiStyle& style)
{
    items.push_back({place, std::move(text), style});
}

bool Gui::Button(const Rect& place, std::string text, const GuiStyle& style)
{
    const auto& happenings = Input::GetHappenings();
    // One cancelled happening voids the presses and clicks of the whole frame.
    const bool isCancelled = std::any_of(happenings.begin(), happenings.end(),
                                         [](const Input::Happening& each) { return each.isCancelled; });
    bool isPressed = false;
    bool isClicked = false;
    for (const Touch& touch : Input::GetTouches())
    {
        // Start and present position must both lie inside: a finger that slides in from outside
        // doesn't count, one that leaves and comes back does.
        if (Contains(place, touch.start) && Contains(place, touch.position))
        {
            (touch.phase == Touch::Phase::Ended ? isClicked : isPressed) = !isCancelled;
        }
    }
    items.push_back({place, std::move(text), style, true, isPressed});
    return isClicked && !isCovered;
}

} // namespace Engine
