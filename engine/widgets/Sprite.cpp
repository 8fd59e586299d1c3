/*
 * Turns a picture of an atlas into coloured quads for a widget. The setters store a value and call
 * Change; Fill does the drawing: it finds the picture, works out the rectangle and the texture
 * coordinates, and lets one of the Add functions lay out the quads. Those functions work in shares
 * from 0 to 1, which Painter maps to both rectangles, so they needn't know about flips or the
 * shown part.
 */
#include "engine/widgets/Sprite.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Texture.h"

namespace Engine
{

namespace
{

/// Puts quads of a picture where shares of the sprite's rectangle say.
class Painter
{
public:
    Painter(std::vector<Widget::Corner>& corners, const Rect& sides, const Rect& uvs, uint32_t color)
        : corners(corners), sides(sides), uvs(uvs), color(color)
    {
    }

    void AddCorner(Vector2 share) { AddCorner(share, share); }
    void AddCorner(Vector2 place, Vector2 uv)
    {
        corners.push_back({{sides.x + sides.width * place.x, sides.y + sides.height * place.y},
                           {uvs.x + uvs.width * uv.x, uvs.y + uvs.height * uv.y},
                           color});
    }
    void AddRect(Vector2 low, Vector2 high) { AddRect(low, high, low, high); }
    void AddRect(Vector2 low, Vector2 high, Vector2 uvLow, Vector2 uvHigh)
    {
        // Four corners make a quad and have to go round it in order: low, top left, high, bottom
        // right.
        AddCorner(low, uvLow);
        AddCorner({low.x, high.y}, {uvLow.x, uvHigh.y});
        AddCorner(high, uvHigh);
        AddCorner({high.x, low.y}, {uvHigh.x, uvLow.y});
    }

    /// What a hand sweeps over that turns about `center` from `from` towards `to`, a quarter turn away.
    void AddSector(Vector2 center, Vector2 from, Vector2 to, float part, bool mirrored)
    {
        // The hand hasn't reached this quarter yet.
        if (part <= 0)
        {
            return;
        }
        const float angle = Clamp01(part) * Pi / 2;
        const bool isBeforeCorner = part <= 0.5f;
        // The hand ends on the rectangle's edge, not on a circle. With center (0, 0), from (0, 1)
        // and to (1, 0), a part of 0.25 puts it at (0.41, 1), and 0.75 at (1, 0.41).
        const Vector2 hand = isBeforeCorner ? from + (to - center) * std::tan(angle)
                                            : to + (from - center) * std::tan(Pi / 2 - angle);
        // Up to the corner the area is a triangle; the hand is then given twice, as four corners
        // are needed for a quad.
        for (Vector2 corner : {center, from, isBeforeCorner ? hand : from + to - center, hand})
        {
            // Mirroring the places makes the hand turn the other way; the picture itself isn't
            // mirrored, since its coordinates follow the places.
            corner.x = mirrored ? 1 - corner.x : corner.x;
            AddCorner(corner);
        }
    }

private:
    // Held by reference: the list has to outlive the painter.
    std::vector<Widget::Corner>& corners;
    Rect sides;
    Rect uvs;
    uint32_t color;
};

/// One direction of a sliced sprite: where its three pieces begin and end, in the picture and on the screen.
struct Slices
{
    // Both arrays hold pairs of begin and end: 0 and 1 for the low border, 2 and 3 for the middle,
    // 4 and 5 for the high border.
    std::array<float, 6> shown;
    std::array<float, 6> taken;

    Slices(float size, float pixels, float low, float high, bool isEven = false)
    {
        // Borders that have no room share it. A middle that is longer than its place is cut, not squeezed:
        // squeezed, it would take colours from beyond the picture.
        const float share = low + high > size ? size / (low + high) : 1;
        // Borders of 20 and 20 in a size of 30 are scaled by 0.75 to 15 each, which leaves a room
        // of 0 and no middle.
        const float room = size - (low + high) * share;
        const float middle = pixels - low - high;
        // The cut is the same on both sides: of 100 pixels with borders of 20, a size of 80 has
        // room for 40, so the middle is taken from 30 to 70.
        const float cut = std::max(middle - room, 0.0f) / 2;
        shown = {0, low * share, low * share, size - high * share, size - high * share, size};
        taken = {0, low, low + cut, pixels - high - cut, pixels - high, pixels};
        // Up to this size two pieces can cover everything unstretched. With 100 pixels and borders
        // of 20 the limit is 160: beyond it the upper piece would reach into the low border.
        if (isEven && share == 1 && size <= pixels + middle)
        {
            // All of the middle is alike: the pieces beside it reach into it, and leave none of its own.
            const float seam = std::min(size, pixels) - high;
            shown = {0, seam, seam, seam, seam, size};
            // In that example a size of 150 takes 0 to 80 and then 30 to 100, pixel for pixel.
            taken = {0, seam, seam, seam, pixels - (size - seam), pixels};
        }
        for (size_t i = 0; i < 6; ++i)
        {
            // From units and pixels to the shares that Painter expects.
            shown[i] /= size;
            taken[i] /= pixels;
        }
    }
};

void AddSliced(Painter& painter, Vector2 size, Vector2 pixels, Vector4 border, bool isEven)
{
    // The border's x and z are the low and high ends across, y and w those upwards. Only the
    // columns make use of an even middle.
    const Slices x(size.x, pixels.x, border.x, border.z, isEven);
    const Slices y(size.y, pixels.y, border.y, border.w);
    for (size_t column = 0; column < 6; column += 2)
    {
        for (size_t row = 0; row < 6; row += 2)
        {
            // Leaves out pieces without an area: borders of 0, a middle without room, or the one
            // given up to the seam.
            if (x.shown[column + 1] > x.shown[column] && y.shown[row + 1] > y.shown[row])
            {
                painter.AddRect({x.shown[column], y.shown[row]}, {x.shown[column + 1], y.shown[row + 1]},
                                {x.taken[column], y.taken[row]}, {x.taken[column + 1], y.taken[row + 1]});
            }
        }
    }
}

void AddTiled(Painter& painter, Vector2 size, Vector2 pixels)
{
    // The share that one tile takes: 40 pixels on a width of 100 give 0.4, so columns start at 0,
    // 0.4 and 0.8.
    const Vector2 step = pixels / size;
    // Keeps tiny pictures on large sprites to 4096 quads; whatever lies past the last tile stays
    // empty.
    constexpr int limit = 64; // of rows and columns
    for (int row = 0; row < limit && static_cast<float>(row) * step.y < 1; ++row)
    {
        for (int column = 0; column < limit && static_cast<float>(column) * step.x < 1; ++column)
        {
            const Vector2 low = Vector2(column, row) * step;
            const Vector2 high = glm::min(low + step, Vector2(1));
            // The last tile is cut, not squeezed: from 0.8 to 1 it takes half of the picture.
            painter.AddRect(low, high, Vector2(0), (high - low) / step);
        }
    }
}

void AddFilled(Painter& painter, Sprite::FillDirection direction, float amount, bool inverted)
{
    const float start = inverted ? 1 - amount : 0;
    const auto quarter = [&](Vector2 center, Vector2 from, Vector2 to, float number, float quarters)
    { painter.AddSector(center, from, to, amount * quarters - number, inverted); };
    switch (direction)
    {
    case Sprite::FillDirection::Horizontal:
        // The picture's coordinates are the same shares, so it is uncovered and not stretched.
        painter.AddRect({start, 0}, {start + amount, 1});
        break;
    case Sprite::FillDirection::Vertical:
        painter.AddRect({0, start}, {1, start + amount});
        break;
    case Sprite::FillDirection::Radial90:
        quarter({0, 0}, {0, 1}, {1, 0}, 0, 1);
        break;
    case Sprite::FillDirection::Radial180:
        // About the middle of the lower edge, from the left over the top to the right.
        quarter({0.5f, 0}, {0, 0}, {0.5f, 1}, 0, 2);
        quarter({0.5f, 0}, {0.5f, 1}, {1, 0}, 1, 2);
        break;
    case Sprite::FillDirection::Radial360:
        // Clockwise from the top; inverted, the other way round.
        quarter({0.5f, 0.5f}, {0.5f, 1}, {1, 0.5f}, 0, 4);
        quarter({0.5f, 0.5f}, {1, 0.5f}, {0.5f, 0}, 1, 4);
        quarter({0.5f, 0.5f}, {0.5f, 0}, {0, 0.5f}, 2, 4);
        quarter({0.5f, 0.5f}, {0, 0.5f}, {0.5f, 1}, 3, 4);
        break;
    }
}

} // namespace

void Sprite::SetAtlas(Held<Atlas> value)
{
    atlas = std::move(value);
    Change();
}

void Sprite::SetSpriteName(std::string value)
{
    if (value != spriteName)
    {
        spriteName = std::move(value);
        Change();
    }
}

void Sprite::SetType(Type value)
{
    type = value;
    Change();
}

void Sprite::SetFlip(Flip value)
{
    flip = value;
    Change();
}

void Sprite::SetFillAmount(float value)
{
    value = Clamp01(value);
    // An amount that stays the same after clamping doesn't cause a Change.
    if (std::exchange(fillAmount, value) != value)
    {
        Change();
    }
}

void Sprite::SetFillDirection(FillDirection value)
{
    fillDirection = value;
    Change();
}

void Sprite::SetFillInverted(bool value)
{
    isFillInverted = value;
    Change();
}

void Sprite::MakeNativeSize()
{
    // Pixels are taken as units; without a picture the size becomes 0 by 0.
    const Atlas::Picture* picture = Find();
    SetSize(picture != nullptr ? static_cast<int>(picture->pixels.width) : 0,
            picture != nullptr ? static_cast<int>(picture->pixels.height) : 0);
}

Texture* Sprite::GetTexture() const
{
    return atlas ? atlas->GetTexture() : nullptr; // without the picture nothing is drawn with it
}

bool Sprite::IsPlain() const
{
    const Atlas::Picture* picture = Find();
    return picture != nullptr && picture->isWhite;
}

void Sprite::Fill(std::vector<Corner>& corners) const
{
    const Atlas::Picture* picture = Find();
    const Texture* texture = picture != nullptr ? atlas->GetTexture() : nullptr;
    const Rect& part = GetShownPart();
    Rect sides = GetSides();
    // Applied before the layout: a sliced sprite shown in part is laid out anew in the smaller
    // rectangle and keeps both of its borders.
    sides = {sides.x + sides.width * part.x, sides.y + sides.height * part.y, sides.width * part.width,
             sides.height * part.height};
    // Also keeps the layouts below from dividing by a size of 0.
    if (texture == nullptr || sides.width <= 0 || sides.height <= 0)
    {
        return;
    }
    const Vector2 whole(texture->GetWidth(), texture->GetHeight());
    const Rect& pixels = picture->pixels;
    // The atlas counts pixels from the top, texture coordinates go up from the bottom: a picture
    // 64 high at the top of a texture of 256 starts at 1 - 64 / 256 = 0.75.
    Rect uvs{pixels.x / whole.x, 1 - (pixels.y + pixels.height) / whole.y, pixels.width / whole.x,
             pixels.height / whole.y};
    if (flip == Flip::Horizontally || flip == Flip::Both)
    {
        // Starting at the far side with a negative width reads the picture backwards, while the
        // quads stay where they are.
        uvs = {uvs.x + uvs.width, uvs.y, -uvs.width, uvs.height};
    }
    if (flip == Flip::Vertically || flip == Flip::Both)
    {
        uvs = {uvs.x, uvs.y + uvs.height, uvs.width, -uvs.height};
    }
    Painter painter(corners, sides, uvs, GetTint());
    const Vector2 size(sides.width, sides.height);
    const Vector2 ownSize(pixels.width, pixels.height);
    // A white picture looks the same sliced, tiled or whole, so one quad will do. Filled is kept,
    // because it changes the shape.
    switch (picture->isWhite && type != Type::Filled ? Type::Simple : type)
    {
    case Type::Simple:
        painter.AddRect({0, 0}, {1, 1});
        break;
    case Type::Sliced:
        AddSliced(painter, size, ownSize, picture->border, picture->isEven);
        break;
    case Type::Tiled:
        AddTiled(painter, size, ownSize);
        break;
    case Type::Filled:
        AddFilled(painter, fillDirection, fillAmount, isFillInverted);
        break;
    }
}

} // namespace Engine

DESCRIBE(Engine::Sprite, Engine::Widget)
{
    Enum<Self::Type>("Type", {{"Simple", Self::Type::Simple},
                              {"Sliced", Self::Type::Sliced},
                              {"Tiled", Self::Type::Tiled},
                              {"Filled", Self::Type::Filled}});
    Enum<Self::FillDirection>("FillDirection", {{"Horizontal", Self::FillDirection::Horizontal},
                                                {"Vertical", Self::FillDirection::Vertical},
                                                {"Radial90", Self::FillDirection::Radial90},
                                                {"Radial180", Self::FillDirection::Radial180},
                                                {"Radial360", Self::FillDirection::Radial360}});
    Enum<Self::Flip>("Flip", {{"Nothing", Self::Flip::Nothing},
                              {"Horizontally", Self::Flip::Horizontally},
                              {"Vertically", Self::Flip::Vertically},
                              {"Both", Self::Flip::Both}});
    Stored("atlas", &Self::GetAtlas, &Self::SetAtlas);
    Stored("spriteName", &Self::GetSpriteName, &Self::SetSpriteName);
    Property("type", &Self::GetType, &Self::SetType);
    Stored("spriteType", &Self::GetType, &Self::SetType); // in content, "type" names the component's class
    Stored("flip", &Self::GetFlip, &Self::SetFlip);
    Stored("fillAmount", &Self::GetFillAmount, &Self::SetFillAmount);
    Stored("fillDirection", &Self::GetFillDirection, &Self::SetFillDirection);
    Stored("isFillInverted", &Self::IsFillInverted, &Self::SetFillInverted);
    Method("MakeNativeSize", &Self::MakeNativeSize);
}
