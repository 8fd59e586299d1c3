/*
 * Runs one channel of floating texts from birth to reuse. Add drops quick repeats, takes a spare
 * label or makes one, lets Evade move it aside and files it by the moment it starts to move.
 * OnFrame then drives rise, transparency and size by curves measured in unscaled time, removes
 * what has run out and leaves the final places to Stack. Removed labels wait in `spare` with their
 * nodes. Evade compares boxes foreseen at several moments, not just present ones, with other
 * channels, the status bars and the boss's panel.
 */
#include "client/hud/HUDText.h"
#include "client/actors/Actor.h"
#include "client/base/Language.h"
#include "client/base/Services.h"
#include "client/hud/BattleMainUI.h"
#include "client/hud/HeroStatusInfoBar.h"
#include "engine/core/Describe.h"
#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/graphics/Display.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace Client
{

namespace
{

constexpr float WeightOfText = 3; // beside that of a bar: it is gone before one can look again

/// Two numbers side by side would be read as one.
Engine::Rect KeepApart(const Engine::Rect& box)
{
    // A box 40 wide at x = 10 becomes one 58 wide at x = 1; the height stays as it is.
    constexpr float gap = 9; // on each side
    return {box.x - gap, box.y, box.width + 2 * gap, box.height};
}

float GetLastTime(const Engine::Curve& curve)
{
    // Relies on the keys being in order of time. A curve without keys ends at 0.
    return curve.keys.empty() ? 0 : curve.keys.back().time;
}

Engine::Rect GetBox(const Engine::Widget& widget, Engine::Vector2 place, float scale)
{
    const Engine::Vector2 size = Engine::Vector2(widget.GetWidth(), widget.GetHeight()) * scale;
    // `place` is where the pivot lies. With a pivot point of (0.5, 0.5), a size of 100 by 20 and
    // place (0, 0), the corner is (-50, -10).
    const Engine::Vector2 corner = place - widget.GetPivotPoint() * size;
    return {corner.x, corner.y, size.x, size.y};
}

} // namespace

Engine::Curve HUDText::MakeCurve(Engine::Vector2 from, Engine::Vector2 to)
{
    return {{{from.x, from.y}, {to.x, to.y}}};
}

void HUDText::Add(const std::string& text, const Engine::Color& color, float stay, int size)
{
    const double now = Engine::Time::UnscaledNow();
    // Only texts still in the channel are compared. With 0.2 seconds, the same text is dropped 0.1
    // seconds after the first and shown again after 0.3.
    const auto isSame = [&](const Entry& entry)
    { return now - entry.time < FilterSameTextTime && entry.label->GetText() == text; };
    if (!IsOn() || std::any_of(entries.begin(), entries.end(), isSame))
    {
        return;
    }
    Entry entry = Take();
    entry.time = now;
    // Zero, negative and vanishingly small times all mean the channel's own StayDuration.
    entry.stay = stay > 1e-6f ? stay : StayDuration;
    entry.offset = 0;
    // Drawn once and kept for the whole life of the text, so it does not jitter from frame to
    // frame.
    entry.startPosition = {Engine::Random::Look(RandomMinX, RandomMaxX),
                           Engine::Random::Look(RandomMinY, RandomMaxY)};
    // Size and text must be set before Evade, which measures the label's width and height.
    entry.label->SetColor(color);
    entry.label->SetFontSize(size > 0 ? size : fontSize);
    entry.label->SetText(text);
    if (Evasion > 0 && Engine::Display::IsOpen()) // nobody sees them cover each other otherwise
    {
        entry.startPosition += Evade(entry);
    }
    entry.label->SetEnabled(true);

    // Sorted by the start of movement, not by birth: a text born at 10 that stays 2 comes after
    // one born at 11 that does not stay. Delete(0) and Stack rely on this order.
    const auto later = std::upper_bound(entries.begin(), entries.end(), entry,
                                        [](const Entry& a, const Entry& b)
                                        { return a.GetMovementStart() < b.GetMovementStart(); });
    entries.insert(later, entry);
    // The first to start moving goes first, which can be the new text itself if the others stay
    // longer.
    while (static_cast<int>(entries.size()) > MaxCount)
    {
        Delete(0);
    }
}

float HUDText::GetEnd() const
{
    // With the default curves this is the greatest of 3, 3 and 0.25, so a text lives 3 seconds
    // after it starts to move.
    return std::max({GetLastTime(offsetCurve), GetLastTime(alphaCurve), GetLastTime(scaleCurve)});
}

TextRoom::Track HUDText::Foresee(const Entry& entry, const Engine::Node& space) const
{
    // Negative while the text still stays in place.
    const auto moved = static_cast<float>(Engine::Time::UnscaledNow() - entry.GetMovementStart());
    // Turns the channel's units into those of `space`: a world scale of 0.5 in a space of 0.25
    // gives 2.
    const float scale = GetNode().GetScale().x / space.GetScale().x;
    const Engine::Vector2 origin(space.ToLocal(GetNode().GetPosition()));
    TextRoom::Track track;
    for (size_t i = 0; i < track.size(); ++i)
    {
        const float then = moved + TextRoom::Moments[i];
        const float height = offsetCurve.Evaluate(then);
        const Engine::Vector2 place = Engine::Vector2(height * RateX, height + OffsetY) + entry.startPosition;
        // Once the text is over, the box is empty and takes no room. Before that it has the
        // label's full size, without the growth that scaleCurve gives it.
        track[i] =
            then < GetEnd() ? KeepApart(GetBox(*entry.label, origin + place * scale, scale)) : Engine::Rect();
    }
    return track;
}

Engine::Vector2 HUDText::Evade(const Entry& entry) const
{
    const Engine::Node* space = Services::scenePanels.Get();
    const bool isHidden = GetNode().GetScale().x <= 0; // it has no place that could be compared
    if (space == nullptr || isHidden || !GetNode().IsInside(*space))
    {
        return Engine::Vector2(0);
    }
    TextRoom room;
    // This channel is among them, but the new entry is not yet in `entries`, so it does not evade
    // itself.
    for (const HUDText* channel : space->GetAllInChildren<HUDText>())
    {
        for (const Entry& other : channel->entries)
        {
            room.Take(channel->Foresee(other, *space), WeightOfText);
        }
    }
    for (const auto* bar : space->GetAllInChildren<TavGamePlay::HeroStatusInfoBar>())
    {
        const Engine::Node& node = bar->GetNode();
        TextRoom::Track track;
        // The local position is taken as a place in `space`, which holds only for bars directly
        // below it. A bar counts as standing still, so all moments get the same box.
        track.fill(GetBox(*bar->Widget, Engine::Vector2(node.GetLocalPosition()), node.GetLocalScale().x));
        room.Take(track, 1);
    }
    const BattleMainUI* panel = BattleMainUI::current.Get();
    if (panel != nullptr && panel->BossInfoContainer && panel->BossInfoContainer->IsActive())
    {
        const auto bounds = Engine::Widget::MeasureBounds(*space, *panel->BossInfoContainer);
        TextRoom::Track track;
        track.fill({bounds.min.x, bounds.min.y, bounds.GetSize().x, bounds.GetSize().y});
        room.Take(track, WeightOfText);
    }
    const float scale = GetNode().GetScale().x / space->GetScale().x;
    // Find works in units of `space`, while startPosition is in the channel's: a shift of 12 at
    // scale 2 becomes 6.
    return room.Find(Foresee(entry, *space), Evasion) / scale;
}

HUDText::Entry HUDText::Take()
{
    int depth = 0; // before all that is still seen
    for (const Entry& entry : entries)
    {
        depth = std::max(depth, entry.label->GetDepth() + 1);
    }
    if (!spare.empty())
    {
        // Only the depth is renewed here; Add overwrites times, place, colour, size and text.
        // Font, style, gradient and effect stay as they were when the label was made, so later
        // changes to those fields do not reach it.
        Entry entry = spare.back();
        spare.pop_back();
        entry.label->SetDepth(depth);
        return entry;
    }
    Engine::Node& node = Engine::Node::Create(Engine::ToText(counter++), &GetNode(), false);
    node.SetLayer(GetNode().GetLayer());
    node.SetLocalPosition(Engine::Vector3(0));
    node.SetLocalScale(Engine::Vector3(0.0001f));
    Engine::Label& label = node.Add<Engine::Label>();
    label.SetDepth(depth);
    label.SetFont(chineseFont && !Language::IsEnglish() ? chineseFont : font);
    label.SetFontStyle(fontStyle);
    label.SetGradient(applyGradient);
    label.SetGradientTop(gradientTop);
    label.SetGradientBottom(gradienBottom);
    label.SetEffect(effect);
    label.SetEffectColor(effectColor);
    label.SetPivot(pivot);
    label.SetOverflow(Engine::Label::Overflow::ResizeFreely);
    // Switched on only when the label has its font, style and depth.
    node.SetActive(true);
    return {0, 0, 0, &label, Engine::Vector2(0)};
}

void HUDText::Delete(size_t index)
{
    Engine::Node& node = entries[index].label->GetNode();
    node.SetLocalPosition(Engine::Vector3(0));
    node.SetLocalScale(Engine::Vector3(0));
    entries[index].label->SetEnabled(false); // the node stays on: to switch it takes memory at each blow
    // Copied before the erase, which would take the label's link with it. Erasing shifts all later
    // entries, so callers that loop must go from the back.
    spare.push_back(entries[index]);
    entries.erase(entries.begin() + static_cast<std::ptrdiff_t>(index));
}

void HUDText::OnFrame()
{
    if (entries.empty())
    {
        return;
    }
    const double now = Engine::Time::UnscaledNow();
    const float end = GetEnd();
    for (size_t i = entries.size(); i-- > 0;)
    {
        Entry& entry = entries[i];
        // Rise and transparency count from the start of movement, while the scale below counts
        // from birth and so also runs while the text stays.
        const auto moved = static_cast<float>(now - entry.GetMovementStart());
        if (moved > end)
        {
            Delete(i);
            continue;
        }
        entry.offset = offsetCurve.Evaluate(moved);
        entry.label->SetAlpha(alphaCurve.Evaluate(moved));
        const float scale = scaleCurve.Evaluate(static_cast<float>(now - entry.time));
        // The default curve starts at 0; the floor keeps the node's scale above zero while the
        // text lives.
        entry.label->GetNode().SetLocalScale(Engine::Vector3(std::max(scale, 0.001f)));
    }
    // Last, because it needs this frame's offsets and scales of all that are left.
    Stack();
}

void HUDText::Stack()
{
    float height = 0;
    // From the last to start moving up to the first. Say three texts of size 20 at full scale,
    // Space 1, with offsets 0, 5 and 50: the first lies at 0, the second is pushed to 20, and the
    // third, beyond 40 by itself, stays at 50.
    for (size_t i = entries.size(); i-- > 0;)
    {
        const Entry& entry = entries[i];
        Engine::Node& node = entry.label->GetNode();
        height = std::max(height, entry.offset);
        node.SetLocalPosition(
            {height * RateX + entry.startPosition.x, height + OffsetY + entry.startPosition.y, 0});
        height += Space * node.GetLocalScale().y * static_cast<float>(entry.label->GetFontSize());
    }
}

void HUDText::OnDisabled()
{
    // Empties the channel from the back, so nothing has to be shifted. Its labels wait in `spare`
    // for when it is on again.
    while (!entries.empty())
    {
        Delete(entries.size() - 1);
    }
}

} // namespace Client

// Describes what can be tuned; `entries`, `spare` and `counter` are left out, being state of the
// running channel.
DESCRIBE(Client::HUDText, Engine::Component)
{
    Field("font", &Self::font);
    Field("chineseFont", &Self::chineseFont);
    Field("fontSize", &Self::fontSize);
    Field("fontStyle", &Self::fontStyle);
    Field("applyGradient", &Self::applyGradient);
    Field("gradientTop", &Self::gradientTop);
    Field("gradienBottom", &Self::gradienBottom);
    Field("effect", &Self::effect);
    Field("effectColor", &Self::effectColor);
    Field("offsetCurve", &Self::offsetCurve);
    Field("alphaCurve", &Self::alphaCurve);
    Field("scaleCurve", &Self::scaleCurve);
    Field("FilterSameTextTime", &Self::FilterSameTextTime);
    Field("pivot", &Self::pivot);
    Field("OffsetY", &Self::OffsetY);
    Field("RateX", &Self::RateX);
    Field("Space", &Self::Space);
    Field("RandomMinX", &Self::RandomMinX);
    Field("RandomMaxX", &Self::RandomMaxX);
    Field("RandomMinY", &Self::RandomMinY);
    Field("RandomMaxY", &Self::RandomMaxY);
    Field("StayDuration", &Self::StayDuration);
    Field("MaxCount", &Self::MaxCount);
    Field("Evasion", &Self::Evasion);
}
