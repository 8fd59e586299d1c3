#pragma once

#include "engine/core/Describe.h"
#include "engine/widgets/Label.h"

namespace Client
{

enum class LMAlignMent
{
    Automatic,
    Left,
    Center,
    Right
};

enum class LMVAlignMent
{
    Automatic,
    Top,
    Center,
    Bottom
};

/// A piece of such a text that looks the same throughout.
struct RichLabelData
{
    Engine::Held<Engine::Font> UIFont;
    std::string Text;
    int FontSize = 0;
    float OffsetY = 0;
};

/// One text in several fonts, sizes and heights: "[size=40]8[-] of [font=2]10[-]". "[font=N]" counts the
/// label's own fonts from 1, "[offsetY=N]" lifts, "[-]" ends the latest. Each piece has a label of its own
/// below the node, in a row or in a column; they are laid out when a property is set or on Excute().
class UIRichLabel : public Engine::Component
{
public:
    const std::string& GetText() const { return _text; }
    void SetText(std::string value);
    float GetWidth() const { return _width; }

    /// Reads the text and lays it out again.
    void Excute();
    void AnalyzeText();
    const std::vector<RichLabelData>& GetPieces() const { return _datas; }

private:
    DESCRIBED;

    template <auto Field> auto Get() const { return this->*Field; }
    template <auto Field, class T> void Set(T value)
    {
        if (!(this->*Field == value))
        {
            this->*Field = std::move(value);
            Excute();
        }
    }

    void Print();
    void SetLabelProperty(Engine::Label& label) const;
    void PlaceRow();
    void PlaceColumn();

    std::vector<Engine::Link<Engine::Label>> _labels;
    std::vector<RichLabelData> _datas;
    float _width = 0;

    std::string _text;
    std::vector<Engine::Held<Engine::Font>> _localFont; // the first is the default
    int _fontSize = 32;
    Engine::FontStyle _localFontStyle = Engine::FontStyle::Normal;
    bool _applyGradient = false;
    Engine::Color _gradientTop;
    Engine::Color _gradientBottom;
    int _spacingX = 0;
    int _spacingY = 0;
    LMAlignMent _localAlignment = LMAlignMent::Automatic;
    LMVAlignMent _localVAlignment = LMVAlignMent::Automatic;
    Engine::Label::Effect _fontEffect = Engine::Label::Effect::None;
    Engine::Color _effectColor{0, 0, 0, 1};
    float _floatSpacingX = 1;
    float _floatSpacingY = 1;
    float _labelSpace = 0;
    Engine::Color _colorTint;
    int _sortInLayer = 0;
    bool _isSortY = false;
};

} // namespace Client
