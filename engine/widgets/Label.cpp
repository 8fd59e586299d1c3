/*
 * Arranges a text into lines and turns its glyphs into coloured quads. Setters that affect the
 * arrangement clear a flag, and Arrange runs again when a size or the corners are next asked for;
 * setters that touch only looks or position leave the arrangement alone. Arrange chooses the font
 * size or the label's own size according to the overflow mode, and Fill then calls AddGlyphs for
 * the effect and once more for the letters. Whatever reads the layout, the shown size or the
 * label's size has to call Arrange first.
 */
#include "engine/widgets/Label.h"
#include "engine/core/Describe.h"
#include "engine/graphics/QuadBuffer.h"
#include "engine/widgets/InterfaceRoot.h"

namespace Engine
{

namespace
{

// Multiplies two packed colours channel by channel, 255 standing for one. Adding 127 rounds to the
// nearest, so 255 leaves the other channel as it was, and 128 times 128 gives 64.
uint32_t Multiply(uint32_t a, uint32_t b)
{
    uint32_t product = 0;
    for (int shift = 0; shift < 32; shift += 8)
    {
        product |= ((a >> shift & 0xff) * (b >> shift & 0xff) + 127) / 255 << shift;
    }
    return product;
}

} // namespace

// Only marks the arrangement as stale, so several setters in a row cost a single arrangement
// later.
void Label::ChangeText()
{
    isArranged = false;
    Change();
}

void Label::SetText(std::string value)
{
    if (value != text)
    {
        text = std::move(value);
        ChangeText();
    }
}

void Label::SetFont(Held<Font> value)
{
    font = std::move(value);
    ChangeText();
}

void Label::SetFontSize(int value)
{
    // The size is held within 0 to 256, and setting the same one again costs nothing.
    if (std::exchange(fontSize, std::clamp(value, 0, 256)) != value)
    {
        ChangeText();
    }
}

void Label::SetFontStyle(FontStyle value)
{
    fontStyle = value;
    ChangeText();
}

void Label::SetOverflow(Overflow value)
{
    overflow = value;
    ChangeText();
}

void Label::SetMaxWidth(int value)
{
    maxWidth = value;
    ChangeText();
}

void Label::SetMaxLines(int value)
{
    maxLines = value;
    ChangeText();
}

void Label::SetSpacingX(int value)
{
    spacingX = value;
    ChangeText();
}

void Label::SetSpacingY(int value)
{
    spacingY = value;
    ChangeText();
}

void Label::SetAlignment(Alignment value)
{
    // Needs no new arrangement: GetShift applies the alignment to each line when the corners are
    // made.
    alignment = value;
    Change();
}

void Label::SetMarkup(bool value)
{
    hasMarkup = value;
    ChangeText();
}

void Label::SetGradient(bool on)
{
    hasGradient = on;
    Change();
}

void Label::SetGradientTop(const Color& value)
{
    gradientTop = value;
    Change();
}

void Label::SetGradientBottom(const Color& value)
{
    gradientBottom = value;
    Change();
}

void Label::SetEffect(Effect value)
{
    effect = value;
    Change();
}

void Label::SetEffectColor(const Color& value)
{
    effectColor = value;
    Change();
}

void Label::SetEffectDistance(Vector2 value)
{
    effectDistance = value;
    Change();
}

void Label::SetShownLength(std::optional<size_t> bytes)
{
    // Bytes of the source text. The arrangement stays that of the whole text, so letters don't
    // move or wrap anew while more of them appear.
    if (std::exchange(shownLength, bytes) != bytes)
    {
        Change();
    }
}

int Label::GetWidth() const
{
    // In the resizing modes the size is a result of the arrangement, so it has to be brought up to
    // date before it is read.
    Arrange();
    return width;
}

int Label::GetHeight() const
{
    Arrange();
    return height;
}

void Label::SetSize(int newWidth, int newHeight)
{
    // The arrangement depends on the size. In ResizeFreely both sides given here are replaced at
    // the next Arrange, in ResizeHeight only the height is.
    isArranged = false;
    Widget::SetSize(newWidth, newHeight);
}

Vector2 Label::GetTextSize() const
{
    Arrange();
    return layout.GetSize();
}

bool Label::IsCutOff() const
{
    Arrange();
    return layout.IsCutOff();
}

float Label::GetShownFontSize() const
{
    Arrange();
    return shownSize;
}

void Label::Arrange() const
{
    // The flag is set before the work, and a second call returns at once. The method is const yet
    // writes the layout, the shown size and, in the resizing modes, width and height.
    if (std::exchange(isArranged, true))
    {
        return;
    }
    const bool isResizing = overflow == Overflow::ResizeFreely;
    shownSize = static_cast<float>(fontSize);
    TextLayout::Style style;
    style.font = FindFont();
    style.fontStyle = fontStyle;
    style.width = static_cast<float>(isResizing ? maxWidth : width);
    style.maxLines = maxLines;
    style.hasMarkup = hasMarkup;
    if (overflow == Overflow::ShrinkContent || overflow == Overflow::ClampContent)
    {
        style.height = static_cast<float>(height);
    }
    // Lays the text out with letters of the given size and tells whether it fits: no word broken,
    // no line cut off, and both sides within half a unit of the label's. The result stays in
    // layout and shownSize, so the last call is the one that counts.
    const auto arrange = [&](float letters)
    {
        // Shrunk letters stand as close as the others.
        const float share = fontSize > 0 ? letters / static_cast<float>(fontSize) : 1;
        style.size = shownSize = letters;
        style.spacingX = static_cast<float>(spacingX) * share;
        style.spacingY = static_cast<float>(spacingY) * share;
        layout.Arrange(text, style);
        return !layout.HasBrokenWord() && layout.GetSize().x <= static_cast<float>(width) + 0.5f &&
               layout.GetSize().y <= static_cast<float>(height) + 0.5f && !layout.IsCutOff();
    };
    if (overflow == Overflow::ShrinkContent)
    {
        if (!arrange(shownSize))
        {
            int fits = 1;
            int tooLarge = fontSize;
            // Halves the gap between a size that fits and one that doesn't. From 40, where 25 is
            // the largest that fits, it tries 20, 30, 25, 27 and 26. Size 1 is taken as fitting
            // without a try.
            while (tooLarge - fits > 1)
            {
                const int middle = (fits + tooLarge) / 2;
                (arrange(static_cast<float>(middle)) ? fits : tooLarge) = middle;
            }
            // The last try may have been one that was too large, so the size found is laid out
            // once more.
            arrange(static_cast<float>(fits));
        }
        return;
    }
    if (overflow == Overflow::ClampContent)
    {
        const int pitch = std::max(fontSize + spacingY, 1);
        // The last line needs no gap below it, hence the spacing added to the height: 100 high
        // with letters of 30 and a spacing of 5 gives 105 / 35 = 3 lines. At least one line is
        // always allowed.
        const int room = std::max((height + spacingY) / pitch, 1);
        // The label's own limit still holds if it is the smaller one; zero or less means that it
        // has none.
        style.maxLines = maxLines > 0 ? std::min(maxLines, room) : room;
        arrange(shownSize);
        return;
    }
    arrange(shownSize);
    // ResizeHeight keeps the width it was given. The hundredth taken off before rounding up keeps
    // a size of 120.005 at 120 instead of 121.
    if (isResizing)
    {
        width = static_cast<int>(std::ceil(layout.GetSize().x - 0.01f));
    }
    height = static_cast<int>(std::ceil(layout.GetSize().y - 0.01f));
}

Texture* Label::GetTexture() const
{
    const Font* used = FindFont();
    return used != nullptr && !text.empty() ? used->GetTexture() : nullptr;
}

float Label::GetShift(float lineWidth) const
{
    float share = GetPivotPoint().x;
    if (alignment != Alignment::Automatic)
    {
        share = alignment == Alignment::Left ? 0.0f : alignment == Alignment::Center ? 0.5f : 1.0f;
    }
    // A line of 120 in a width of 200 moves by 40 when centred. Automatic takes the share from the
    // pivot, and a line wider than the label gets a negative shift.
    return (static_cast<float>(width) - lineWidth) * share;
}

// Adds the quads of the shown glyphs, moved by `shift`. With an effect tint they all get that one
// colour, without markup colours or gradient; with an outline the font supplies outline quads
// instead of letters. Arrange must have run and a font must exist, both of which Fill sees to.
void Label::AddGlyphs(std::vector<Corner>& corners, Vector2 shift, std::optional<uint32_t> effectTint,
                      const Font::Outline* outline) const
{
    Font* used = FindFont();
    const InterfaceRoot* root = InterfaceRoot::Get();
    const float plain = root != nullptr ? root->GetPixelsPerUnit() : 1;
    constexpr float sharpEnough = 256; // larger letters only fill their texture
    // Pixels per unit at which glyphs are asked for. The enlargement counts only up to letters of
    // 256 pixels: at one pixel per unit and an enlargement of 4, size 32 gets 4 pixels per unit,
    // size 100 only 2.56. Letters that are larger anyway keep the plain value.
    const float pixels = plain * std::clamp(sharpEnough / (shownSize * plain), 1.0f, GetEnlargement());
    const Rect sides = GetSides();
    const float room = sides.height - layout.GetSize().y;
    // Spare height is shared out by the pivot: at 1 the text hangs from the upper edge, at 0 it
    // rests on the lower one. With 40 to spare and a pivot of 0.5 it begins 20 below the top.
    const float top = sides.y + sides.height - room * (1 - GetPivotPoint().y) + shift.y;
    const uint32_t own = used->IsColored() ? QuadBuffer::Pack({tint.r, tint.g, tint.b, 1}) : GetTint();
    for (size_t i = 0; i < layout.GetLines().size(); ++i)
    {
        const TextLayout::Line& line = layout.GetLines()[i];
        Vector2 pen(sides.x + GetShift(line.width) + shift.x,
                    top - layout.GetLineTop(i) - used->GetBaseline(shownSize));
        const float lineTop = top - layout.GetLineTop(i);
        for (size_t g = line.firstGlyph; g < line.endOfGlyphs; ++g)
        {
            const Font::Glyph& glyph = layout.GetGlyphs()[g];
            Font::Quad quad;
            // A glyph's index is led back to the source text first, because the limit counts bytes
            // there.
            const bool isShown = !shownLength || layout.ToSource(glyph.index) < *shownLength;
            if (isShown &&
                (outline != nullptr ? used->FindOutline(glyph, shownSize, fontStyle, pixels, *outline, quad)
                                    : used->FindQuad(glyph, shownSize, fontStyle, pixels, quad)))
            {
                // Letters start at whole pixels, or each would be soft in its own way.
                const Vector2 place(std::round((pen.x + glyph.offset.x) * pixels) / pixels,
                                    std::round((pen.y + glyph.offset.y) * pixels) / pixels);
                const Rect at{place.x + quad.sides.x, place.y + quad.sides.y, quad.sides.width,
                              quad.sides.height};
                uint32_t upper = effectTint ? *effectTint : Multiply(own, layout.GetColor(glyph.index));
                uint32_t lower = upper;
                if (hasGradient && !effectTint)
                {
                    // Runs from the line's top over one font size, so each line has the whole
                    // gradient. At size 40, a quad from 10 to 30 below the top takes shares of
                    // 0.25 at its upper edge and 0.75 at its lower one.
                    const auto mix = [&](float y) {
                        return QuadBuffer::Pack(Lerp(gradientTop, gradientBottom, (lineTop - y) / shownSize));
                    };
                    // Must come before the next line, which overwrites the plain colour that both
                    // edges start from.
                    lower = Multiply(upper, mix(at.y));
                    upper = Multiply(upper, mix(at.y + at.height));
                }
                const Rect& uvs = quad.uvs;
                const bool isOutline = outline != nullptr;
                const Vector2 high(at.x + at.width, at.y + at.height);
                const Vector2 uvHigh(uvs.x + uvs.width, uvs.y + uvs.height);
                // Four corners a quad, from the lower left by way of the upper left and upper
                // right to the lower right.
                corners.push_back({{at.x, at.y}, {uvs.x, uvs.y}, lower, isOutline});
                corners.push_back({{at.x, high.y}, {uvs.x, uvHigh.y}, upper, isOutline});
                corners.push_back({high, uvHigh, upper, isOutline});
                corners.push_back({{high.x, at.y}, {uvHigh.x, uvs.y}, lower, isOutline});
            }
            // Hidden glyphs and those without a quad move the pen too, so the rest stay in place.
            // Spacing shrinks with the letters as it did in Arrange, and a glyph without an
            // advance gets none.
            const float share = fontSize > 0 ? shownSize / static_cast<float>(fontSize) : 1;
            pen.x += glyph.advance + (glyph.advance > 0 ? static_cast<float>(spacingX) * share : 0);
        }
    }
}

void Label::Fill(std::vector<Corner>& corners) const
{
    Arrange();
    if (FindFont() == nullptr)
    {
        return;
    }
    const auto addEffect = [&](float x, float y)
    { AddGlyphs(corners, effectDistance * Vector2(x, y), QuadBuffer::Pack(effectColor)); };
    // Effects go in before the letters, so that the letters are drawn over them.
    if (effect == Effect::Shadow)
    {
        addEffect(1, -1);
    }
    else if (effect != Effect::None && !FindFont()->IsColored())
    {
        // The outline gets the opacity as a value of its own, so the colour packed for its corners
        // is opaque; otherwise it would count twice.
        const Font::Outline outline{effectDistance, effect == Effect::Outline8, effectColor.a};
        const Color color{effectColor.r, effectColor.g, effectColor.b, 1};
        AddGlyphs(corners, Vector2(0), QuadBuffer::Pack(color), &outline);
    }
    else if (effect != Effect::None)
    {
        // A coloured font gets its outline from shifted copies of its glyphs instead: four towards
        // the corners, and four more to the sides for Outline8.
        for (const Vector2& way : {Vector2(-1, -1), Vector2(-1, 1), Vector2(1, 1), Vector2(1, -1)})
        {
            addEffect(way.x, way.y);
        }
        // About the square root of two, so with equal distances in x and y the copies at the sides
        // lie as far out as those at the corners.
        constexpr float side = 1.4f;
        for (const Vector2& way : {Vector2(-side, 0), Vector2(side, 0), Vector2(0, side), Vector2(0, -side)})
        {
            if (effect == Effect::Outline8)
            {
                addEffect(way.x, way.y);
            }
        }
    }
    AddGlyphs(corners, Vector2(0), std::nullopt);
}

Label::Places Label::GetCharacterPlaces() const
{
    Arrange();
    std::vector<TextLayout::Place> found;
    layout.FindPlaces(found);
    Places places;
    for (const TextLayout::Place& place : found)
    {
        // The layout counts downwards from the top of the text, while the node's space counts
        // upwards, hence the sign.
        places.positions.emplace_back(place.position.x, -place.position.y, 0);
        places.indices.push_back(static_cast<int>(place.index));
    }
    return places;
}

} // namespace Engine

DESCRIBE(Engine::Label::Places)
{
    Field("positions", &Self::positions);
    Field("indices", &Self::indices);
}

DESCRIBE(Engine::Label, Engine::Widget)
{
    Enum<Self::Overflow>("Overflow", {{"ShrinkContent", Self::Overflow::ShrinkContent},
                                      {"ClampContent", Self::Overflow::ClampContent},
                                      {"ResizeFreely", Self::Overflow::ResizeFreely},
                                      {"ResizeHeight", Self::Overflow::ResizeHeight}});
    Enum<Self::Alignment>("Alignment", {{"Automatic", Self::Alignment::Automatic},
                                        {"Left", Self::Alignment::Left},
                                        {"Center", Self::Alignment::Center},
                                        {"Right", Self::Alignment::Right}});
    Enum<Self::Effect>("Effect", {{"None", Self::Effect::None},
                                  {"Shadow", Self::Effect::Shadow},
                                  {"Outline", Self::Effect::Outline},
                                  {"Outline8", Self::Effect::Outline8}});
    // Values go in through the setters, so a change made by way of the description also marks the
    // arrangement as stale where it has to.
    Stored("text", &Self::GetText, &Self::SetText);
    Stored("font", &Self::GetFont, &Self::SetFont);
    Stored("fontSize", &Self::GetFontSize, &Self::SetFontSize);
    Stored("fontStyle", &Self::GetFontStyle, &Self::SetFontStyle);
    Stored("overflow", &Self::GetOverflow, &Self::SetOverflow);
    Stored("maxWidth", &Self::GetMaxWidth, &Self::SetMaxWidth);
    Stored("maxLines", &Self::GetMaxLines, &Self::SetMaxLines);
    Stored("spacingX", &Self::GetSpacingX, &Self::SetSpacingX);
    Stored("spacingY", &Self::GetSpacingY, &Self::SetSpacingY);
    Stored("alignment", &Self::GetAlignment, &Self::SetAlignment);
    Stored("hasMarkup", &Self::HasMarkup, &Self::SetMarkup);
    Stored("hasGradient", &Self::HasGradient, &Self::SetGradient);
    Stored("gradientTop", &Self::GetGradientTop, &Self::SetGradientTop);
    Stored("gradientBottom", &Self::GetGradientBottom, &Self::SetGradientBottom);
    Stored("effect", &Self::GetEffect, &Self::SetEffect);
    Stored("effectColor", &Self::GetEffectColor, &Self::SetEffectColor);
    Stored("effectDistance", &Self::GetEffectDistance, &Self::SetEffectDistance);
    Property("textSize", &Self::GetTextSize);
    Method("GetCharacterPlaces", &Self::GetCharacterPlaces);
}
