#pragma once

#include "engine/widgets/TextLayout.h"
#include "engine/widgets/Widget.h"

namespace Engine
{

/// A text. Its width and height are right as soon as it is set, also while nothing is drawn.
class Label : public Widget
{
public:
    enum class Overflow
    {
        ShrinkContent, // smaller letters until it fits
        ClampContent,  // what doesn't fit is left out
        ResizeFreely,  // the label takes the text's size
        ResizeHeight   // lines are broken at its width, its height follows
    };
    enum class Alignment
    {
        Automatic, // as the pivot is
        Left,
        Center,
        Right
    };
    enum class Effect
    {
        None,
        Shadow,
        Outline,
        Outline8 // rounder
    };

    const std::string& GetText() const { return text; }
    void SetText(std::string value);
    /// None: the default font.
    const Held<Font>& GetFont() const { return font; }
    void SetFont(Held<Font> value);
    int GetFontSize() const { return fontSize; }
    void SetFontSize(int value);
    FontStyle GetFontStyle() const { return fontStyle; }
    void SetFontStyle(FontStyle value);
    Overflow GetOverflow() const { return overflow; }
    void SetOverflow(Overflow value);
    /// Where a label that resizes freely breaks its lines; 0: nowhere.
    int GetMaxWidth() const { return maxWidth; }
    void SetMaxWidth(int value);
    int GetMaxLines() const { return maxLines; }
    void SetMaxLines(int value);
    int GetSpacingX() const { return spacingX; }
    void SetSpacingX(int value);
    int GetSpacingY() const { return spacingY; }
    void SetSpacingY(int value);
    Alignment GetAlignment() const { return alignment; }
    void SetAlignment(Alignment value);
    bool HasMarkup() const { return hasMarkup; }
    void SetMarkup(bool value);

    bool HasGradient() const { return hasGradient; }
    void SetGradient(bool on);
    const Color& GetGradientTop() const { return gradientTop; }
    void SetGradientTop(const Color& value);
    const Color& GetGradientBottom() const { return gradientBottom; }
    void SetGradientBottom(const Color& value);

    Effect GetEffect() const { return effect; }
    void SetEffect(Effect value);
    const Color& GetEffectColor() const { return effectColor; }
    void SetEffectColor(const Color& value);
    Vector2 GetEffectDistance() const { return effectDistance; }
    void SetEffectDistance(Vector2 value);

    /// Only letters before this place of the text are drawn, in a layout that stays as it is.
    void SetShownLength(std::optional<size_t> bytes);

    int GetWidth() const override;
    int GetHeight() const override;
    void SetSize(int newWidth, int newHeight) override;
    /// Of the text itself, which may be less than the label's.
    Vector2 GetTextSize() const;
    /// Lines were left out.
    bool IsCutOff() const;
    /// The size of letters after shrinking.
    float GetShownFontSize() const;

    /// Roughly where the letters of a text would stand in this label, in the order of the text: left edges,
    /// one height for each line, seen from the text's upper left corner with y up. Indices are bytes of the
    /// text.
    struct Places
    {
        std::vector<Vector3> positions;
        std::vector<int> indices;
    };
    Places GetCharacterPlaces() const;

    Texture* GetTexture() const override;

protected:
    void Fill(std::vector<Corner>& corners) const override;
    bool IsSharp() const override { return true; }

private:
    void ChangeText();
    void Arrange() const;
    Font* FindFont() const { return font ? font.Get() : Font::GetDefault(); }
    float GetShift(float lineWidth) const;
    /// With an outline: that in place of the letters.
    void AddGlyphs(std::vector<Corner>& corners, Vector2 shift, std::optional<uint32_t> color,
                   const Font::Outline* outline = nullptr) const;

    std::string text;
    Held<Font> font;
    int fontSize = 24;
    FontStyle fontStyle = FontStyle::Normal;
    Overflow overflow = Overflow::ResizeFreely;
    int maxWidth = 0;
    int maxLines = 0;
    int spacingX = 0;
    int spacingY = 0;
    Alignment alignment = Alignment::Automatic;
    bool hasMarkup = true;
    bool hasGradient = false;
    Color gradientTop{1, 1, 1, 1};
    Color gradientBottom{0.7f, 0.7f, 0.7f, 1};
    Effect effect = Effect::None;
    Color effectColor{0, 0, 0, 1};
    Vector2 effectDistance{1, 1};
    std::optional<size_t> shownLength;

    mutable TextLayout layout;
    mutable float shownSize = 24;
    mutable bool isArranged = false;
};

} // namespace Engine
