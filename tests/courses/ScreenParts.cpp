/*
 * Writes a screen down as pairs of a part's name and what is seen on it. Describe goes through the
 * children of a node: AddAll gathers the faces of a whole part, and a part with too many of them
 * gets a line for itself alone and then one for each child, down as far as needed. FindFaults
 * follows with texts that overlap or stick out. With hasNumbers the choice to split is remembered
 * in isSplit between calls, so one object should serve all descriptions that are to be compared.
 */
#include "tests/courses/ScreenParts.h"
#include "engine/animation/Tween.h"
#include "engine/core/Text.h"
#include "engine/widgets/InterfaceRoot.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"
#include "tests/courses/Course.h"
#include "tests/courses/ScreenWatch.h"

#include <regex>

namespace Testing
{

using namespace Engine;

namespace
{

/// On the interface, in its units.
struct Box
{
    // Turned inside out, so that the first Add sets both ends. With nothing added the size is
    // negative, and DescribeSize returns an empty text.
    Vector2 low{std::numeric_limits<float>::max()};
    Vector2 high{std::numeric_limits<float>::lowest()};

    void Add(const Node& node, const Rect& sides)
    {
        const Node& root = InterfaceRoot::Get()->GetNode();
        // All four corners go by way of the world, so a turned or scaled node gives the upright
        // box around it.
        for (const Vector2& share : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 0), Vector2(1, 1)})
        {
            const Vector2 corner(root.ToLocal(
                node.ToWorld({sides.x + sides.width * share.x, sides.y + sides.height * share.y, 0})));
            low = glm::min(low, corner);
            high = glm::max(high, corner);
        }
    }
    Vector2 GetSize() const { return high - low; }
    Vector2 GetMiddle() const { return (low + high) * 0.5f; }
};

/// In tens. Content likes to put things half way between two of them, where a trace would decide.
std::string Round(float value)
{
    // 14.9 and 15.1 become 15.1 and 15.3, and both end as 20; without the shift they would be 10
    // and 20.
    return Course::Round(value + 0.2f, -1);
}

/// On the interface, or seen from another node.
std::string DescribeSpot(const Node& node, const Node* from = nullptr)
{
    const Node& root = InterfaceRoot::Get()->GetNode();
    // Both places are brought into the root's units before one is taken from the other.
    const Vector3 place =
        root.ToLocal(node.GetPosition()) - (from != nullptr ? root.ToLocal(from->GetPosition()) : Vector3(0));
    return Concat(Round(place.x), " ", Round(place.y));
}

/// Of all pictures together: " 340×60". Words are left out, for another version of the library that draws
/// them may make them a little wider.
std::string DescribeSize(const std::vector<const Node*>& parts)
{
    Box box;
    for (const Node* const part : parts)
    {
        if (const auto* const widget = part->Get<Widget>();
            widget != nullptr && part->Get<Label>() == nullptr)
        {
            box.Add(*part, widget->GetSides());
        }
    }
    const auto round = [](float value) { return value < 10 ? Course::Round(value, 0) : Round(value); };
    const Vector2 size = box.GetSize();
    return size.x > 0 ? Concat(" ", round(size.x), "×", round(size.y)) : "";
}

/// Around the letters, which may fill only a part of their label.
Box FindLetters(const Label& label)
{
    const Rect sides = label.GetSides();
    const Vector2 size = label.GetTextSize();
    Vector2 share = label.GetPivotPoint();
    if (label.GetAlignment() != Label::Alignment::Automatic)
    {
        // Alignments numbered 1, 2 and 3 put 0, 0.5 and 1 of the free room before the letters: in
        // a label 100 wide, letters of 40 begin 0, 30 or 60 from its side.
        share.x = (static_cast<float>(label.GetAlignment()) - 1) / 2;
    }
    Box box;
    box.Add(label.GetNode(), {sides.x + (sides.width - size.x) * share.x,
                              sides.y + (sides.height - size.y) * share.y, size.x, size.y});
    return box;
}

/// Of the panel or button that a text is written on, else of the screen.
Box FindFrame(const Label& label, const Box& letters)
{
    const auto* const sprite = label.GetNode().GetInParents<Sprite>();
    if (sprite != nullptr && sprite->GetType() == Sprite::Type::Sliced)
    {
        Box frame;
        frame.Add(sprite->GetNode(), sprite->GetSides());
        const Vector2 middle = letters.GetMiddle();
        if (middle == glm::clamp(middle, frame.low, frame.high)) // and not beside it
        {
            return frame;
        }
    }
    // The origin is taken to be in the middle: a width of 480 reaches from -240 to 240.
    const Vector2 edge = InterfaceRoot::Get()->GetSize() * 0.5f;
    return {-edge, edge};
}

void FindFaults(const Node& screen, ScreenParts::Lines& lines)
{
    constexpr float enough = 6; // lines of one text may touch, and a cursor stands close to it
    const auto isLarge = [](Vector2 size) { return size.x > enough && size.y > enough; };
    std::vector<std::pair<std::string, Box>> all;
    for (const Label* const label : screen.GetAllInChildren<Label>())
    {
        if (!label->IsVisible() || label->GetText().empty())
        {
            continue;
        }
        const std::string words = Concat("\"", label->GetText(), "\"");
        const Box letters = FindLetters(*label);
        const Box frame = FindFrame(*label, letters);
        // Positive where letters stick out on either side: a frame from -100 and letters from -110
        // give 10, which is more than enough.
        const Vector2 beyond = glm::max(frame.low - letters.low, letters.high - frame.high);
        if (beyond.x > enough || beyond.y > enough)
        {
            lines.emplace_back("Beyond its frame", words);
        }
        // Only against the texts found so far, so that each pair is looked at once.
        for (const auto& [otherWords, other] : all)
        {
            // The room that both share; it is negative in a direction in which they lie apart.
            if (isLarge(glm::min(letters.high, other.high) - glm::max(letters.low, other.low)))
            {
                lines.emplace_back("Over each other", Concat(otherWords, ", ", words));
            }
        }
        all.emplace_back(words, letters);
    }
}

bool IsSeen(const Node& node)
{
    return node.IsActive() && GetFace(node) != "unseen" && node.GetName() != "Status"; // of the machine
}

} // namespace

void ScreenParts::Add(const Node& node, Seen& seen) const
{
    static const std::regex numbers("[0-9][0-9.]*");
    const std::string whole = GetFace(node);
    // "Level 12" becomes "Level #", so another number in the same words leaves the record as it
    // is.
    const std::string face = hasNumbers ? whole : std::regex_replace(whole, numbers, "#");
    if (face.empty())
    {
        return;
    }
    seen.faces += Concat(seen.faces.empty() ? "" : ", ", face);
    ++seen.count;
    const auto* const tween = node.GetInParents<Tween>();
    const bool isMoving = tween != nullptr && tween->style != Tween::Style::Once;
    const bool isCursor = face == "\"|\""; // behind words, whose width differs a little
    // Only nodes gathered here give a part its size and place in Describe. With hasNumbers there
    // are none, and a tween that repeats would show another place at each look.
    if (!hasNumbers && !isMoving && !isCursor && face != "\"\"")
    {
        seen.nodes.push_back(&node);
        const std::string place = DescribeSpot(node, &seen.part);
        seen.faces += place != "0 0" ? " " + place : "";
    }
    const auto* const widget = node.Get<Widget>();
    seen.faces += widget != nullptr && widget->GetColor().a < 0.9f ? " (pale)" : "";
}

void ScreenParts::AddAll(const Node& node, Seen& seen) const
{
    if (IsSeen(node))
    {
        // Describing a screen also tests it: each seen node is checked for its touch. A node that
        // is not seen hides all below it.
        ExpectHonestTouch(node.GetName(), node);
        Add(node, seen);
        for (const Node* const child : node.GetChildren())
        {
            AddAll(*child, seen);
        }
    }
}

void ScreenParts::Describe(const Node& node, const std::string& path, Lines& lines)
{
    const int much = hasNumbers ? 6 : 12; // who tells differences leaves out what stays
    for (const Node* const part : node.GetChildren())
    {
        Seen whole{*part};
        AddAll(*part, whole);
        const std::string name = path + part->GetName();
        // With hasNumbers the first sight decides: a part split at 7 faces stays split when it has
        // 5 later, so that two descriptions keep the same lines. Otherwise the present count
        // decides.
        const auto known = isSplit.try_emplace(node.GetName() + "/" + name, whole.count > much).first;
        const bool isMuch = hasNumbers ? known->second : whole.count > much;
        // The part without its children, which get lines of their own further down.
        Seen own{*part};
        Add(*part, own);
        const Seen& seen = isMuch ? own : whole;
        if (seen.count > 0)
        {
            const bool hasPlace = !seen.nodes.empty();
            lines.emplace_back(
                name + (hasPlace ? Concat(DescribeSize(seen.nodes), " at ", DescribeSpot(*part)) : ""),
                seen.faces);
        }
        if (isMuch)
        {
            Describe(*part, name + "/", lines);
        }
    }
}

ScreenParts::Lines ScreenParts::Describe(const Node& screen)
{
    Lines lines;
    Describe(screen, "", lines);
    FindFaults(screen, lines);
    return lines;
}

} // namespace Testing
