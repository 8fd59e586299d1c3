#pragma once

#include "client/hud/TextRoom.h"
#include "engine/core/Asset.h"
#include "engine/core/Curve.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"
#include "engine/widgets/Label.h"

namespace Client
{

/// One channel of texts that pop up, rise and fade. Newer ones push older ones up, and only a few are there
/// at once. They run on real time: a hit is read the same at every speed of the battle.
class HUDText : public Engine::Component
{
public:
    Engine::Held<Engine::Font> font;
    Engine::Held<Engine::Font> chineseFont; // where symbols are words; none: the same one
    int fontSize = 16;
    Engine::FontStyle fontStyle = Engine::FontStyle::Normal;
    bool applyGradient = false;
    Engine::Color gradientTop{1, 1, 1, 1};
    Engine::Color gradienBottom{0.7f, 0.7f, 0.7f, 1};
    Engine::Label::Effect effect = Engine::Label::Effect::None;
    Engine::Color effectColor{0, 0, 0, 1};
    Engine::Curve offsetCurve = MakeCurve({0, 0}, {3, 40}); // units
    Engine::Curve alphaCurve = MakeCurve({1, 1}, {3, 0});
    Engine::Curve scaleCurve = MakeCurve({0, 0}, {0.25f, 1}); // from its birth, also while it stays
    float FilterSameTextTime = 0.2f;
    Engine::Widget::Pivot pivot = Engine::Widget::Pivot::Center;
    float OffsetY = 0;
    float RateX = 0;
    float Space = 1; // between texts, in their heights
    float RandomMinX = 0;
    float RandomMaxX = 0;
    float RandomMinY = 0;
    float RandomMaxY = 0;
    float StayDuration = 0;
    int MaxCount = 3;
    /// How far a text goes aside, in units of the interface, so as not to cover what floats over others.
    float Evasion = 0;

    /// Nothing for `stay` and `size`: the channel's own.
    void Add(const std::string& text, const Engine::Color& color, float stay = 0, int size = 0);

    struct Entry
    {
        double time; // of its birth
        float stay;
        float offset;
        Engine::Link<Engine::Label> label;
        Engine::Vector2 startPosition;

        double GetMovementStart() const { return time + stay; }
    };
    /// Those that are to be seen, the oldest first.
    const std::vector<Entry>& GetEntries() const { return entries; }

private:
    static Engine::Curve MakeCurve(Engine::Vector2 from, Engine::Vector2 to);

    void OnFrame() override;
    void OnDisabled() override;

    float GetEnd() const;
    /// From now on, in the space of what holds all that floats. Newer texts of this channel may push it
    /// further.
    TextRoom::Track Foresee(const Entry& entry, const Engine::Node& space) const;
    /// In the channel's own units.
    Engine::Vector2 Evade(const Entry& entry) const;
    Entry Take();
    void Delete(size_t index);
    void Stack();

    std::vector<Entry> entries;
    std::vector<Entry> spare;
    int counter = 0;
};

} // namespace Client
