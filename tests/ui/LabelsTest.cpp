/*
 * Checks three text widgets on nodes in a small stepped world: a rich label that cuts its text
 * into pieces, a label that sets pictures between its letters, and a button with an underline. The
 * base fixture makes fonts whose letter widths are round numbers, so that expected places can be
 * worked out by hand. A test sets a text, then compares the child nodes which the widget made with
 * a table, or the button's parts with numbers. Rows of a table share one widget, so each row also
 * meets what the row before it left behind.
 */
#include "client/ui/labels/TextButton.h"
#include "client/ui/labels/UIEmotionLabel.h"
#include "client/ui/labels/UIRichLabel.h"
#include "engine/core/Text.h"
#include "engine/input/Input.h"
#include "engine/widgets/BitmapFont.h"
#include "engine/widgets/TouchBox.h"
#include "tests/support/InterfaceParts.h"
#include "tests/support/Scripts.h"
#include "tests/support/SteppedWorld.h"

namespace LabelsTest
{

using namespace Client;
using namespace Engine;

/// With a font whose letters have whole widths: at size 40 "a" is 20 wide, "b" 30 and a blank 10.
class Labels : public Testing::SteppedWorld
{
protected:
    Labels()
    {
        // Each letter's last two numbers are its width and height at the font's own size of 40.
        // Other sizes scale them: at size 20 an "a" is 10 wide and 20 high.
        auto letters = std::make_shared<Atlas>();
        letters->Add("a", {{0, 0, 20, 40}});
        letters->Add("b", {{0, 0, 30, 40}});
        font = MakeAsset<BitmapFont>("letters", Held<Atlas>(letters), 40.0f);
        auto wide = std::make_shared<Atlas>();
        // This font serves to be told apart from the first one. No test measures a text in it.
        wide->Add("a", {{0, 0, 100, 40}});
        wideFont = MakeAsset<BitmapFont>("wide", Held<Atlas>(wide), 40.0f);
    }

    // The derived fixtures use this in the initialisers of their own members, which works because
    // a base class is built before the members of the class derived from it.
    Testing::InterfaceParts parts;
    Held<Font> font;
    Held<Font> wideFont;
};

class RichLabel : public Labels
{
protected:
    RichLabel()
    {
        scripts.Set("label", rich);
        scripts.Set("font", font.Get());
        scripts.Set("wide", wideFont.Get());
        // Tags count fonts from 1 in this list: [font=2] picks the wide one, while 0 and 3 lie
        // outside it. The 40 is what a piece gets when no size tag is open.
        scripts.Run("label.localFont = {font, wide} label.fontSize = 40");
    }

    /// "text/font/size/offset" of each piece.
    std::vector<std::string> Read(const std::string& text)
    {
        rich.SetText(text);
        std::vector<std::string> pieces;
        for (const RichLabelData& piece : rich.GetPieces())
        {
            // The font is compared by identity and written as its place in the list. A font that
            // is neither of the two would also read as 2.
            pieces.push_back(Concat(piece.Text, "/", piece.UIFont == font ? 1 : 2, "/", piece.FontSize, "/",
                                    piece.OffsetY));
        }
        return pieces;
    }
    // Places come in the order of the child nodes, which is the order of the pieces in the text.
    std::vector<Vector2> GetPlaces() const
    {
        std::vector<Vector2> places;
        for (const Node* child : rich.GetNode().GetChildren())
        {
            places.emplace_back(child->GetLocalPosition());
        }
        return places;
    }

    Testing::Scripts scripts;
    UIRichLabel& rich = parts.AddNode("rich", {0, 0}).Add<UIRichLabel>();
};

TEST_F(RichLabel, CutsItsTextWhereTheLookChanges)
{
    using Pieces = std::vector<std::string>;
    // Tags nest, and [-] takes back the latest one still open. In "[size=50][font=2]a[-]b[-]ab"
    // the first [-] ends the font, so "b" is back in font 1 but still at 50, and the second ends
    // the size, so "ab" is at 40. A tag that picks no font stays in the text, yet it still counts
    // as open: after "[font=3]a" the [-] is used up and starts a new piece.
    const std::pair<const char*, Pieces> cases[] = {
        {"ab", {"ab/1/40/0"}},
        {"[font=2]a[-]b", {"a/2/40/0", "b/1/40/0"}},
        {"[size=50][font=2]a[-]b[-]ab", {"a/2/50/0", "b/1/50/0", "ab/1/40/0"}},
        {"a[offsetY=-2.5]b[-]a", {"a/1/40/0", "b/1/40/-2.5", "a/1/40/0"}},
        // What is no tag is text. One that closes the latest still does.
        {"[font=3]a[-]b", {"[font=3]a/1/40/0", "b/1/40/0"}},
        {"[size=50][font=0]a[-]b", {"[font=0]a/1/50/0", "b/1/50/0"}},
        {"[size=x]a", {"[size=x]a/1/0/0"}},
        {"[size=]a", {"[size=]a/1/40/0"}},
        {"[size 9]a", {"[size 9]a/1/0/0"}},
        {"a[fonts", {"a/1/40/0", "[fonts/1/40/0"}},
        {"a]b[x]", {"a]b[x]/1/40/0"}},
        {"[size=50]a[-]b-]", {"a/1/50/0", "b-]/1/40/0"}},
        {"[size=50]", {"[size=50]/1/50/0"}},
        {"", {}},
    };
    for (const auto& [text, pieces] : cases)
    {
        EXPECT_EQ(Read(text), pieces) << text;
        // Each piece has one child node, so nodes of a longer text before must be gone from the
        // children as soon as the next text is set.
        EXPECT_EQ(rich.GetNode().GetChildCount(), pieces.size()) << text;
    }
}

/// Each of its properties changes each piece, also those that come with the next text.
TEST_F(RichLabel, GivesItsLookToEachPiece)
{
    // The text comes before the script, so that there are already two pieces for the properties to
    // change.
    rich.SetText("[size=20]a[-]b");
    // Writes the whole look as one string, so that a failure shows every value at once. The
    // colours used are made of quarters and halves, which floats hold exactly.
    const auto describe = [](const Label& piece)
    {
        const auto write = [](const Color& color)
        { return Concat(color.r, " ", color.g, " ", color.b, " ", color.a, ", "); };
        return Concat("style ", static_cast<int>(piece.GetFontStyle()), ", spacing ", piece.GetSpacingX(),
                      " ", piece.GetSpacingY(), ", effect ", static_cast<int>(piece.GetEffect()), " ",
                      piece.GetEffectDistance().x, " ", piece.GetEffectDistance().y, " ",
                      write(piece.GetEffectColor()), piece.HasGradient() ? "gradient " : "none ",
                      write(piece.GetGradientTop()), write(piece.GetGradientBottom()), "color ",
                      write(piece.GetColor()), "depth ", piece.GetDepth());
    };
    // The two pairs of spacings go to different places: spacingX and spacingY part the letters,
    // while floatSpacingX and floatSpacingY come out as the distance of the effect.
    scripts.Run(R"(label.localFontStyle = 1
        label.spacingX = 2 label.spacingY = 3 label.fontEffect = 1
        label.applyGradient = true label.floatSpacingX = 4 label.floatSpacingY = 5 label.effectColor = Engine.Color(0.5, 0, 0, 1)
        label.gradientTop = Engine.Color(0, 0.5, 0, 1) label.gradientBottom = Engine.Color(0, 0, 0.5, 1)
        label.color = Engine.Color(0.25, 0.5, 0.75, 1) label.sortInLayer = 7)");
    // The first text is the one that was showing when the properties changed. The second needs
    // three pieces instead of two, so at least one of them gets its look after the change.
    for (const char* text : {"[size=20]a[-]b", "a[size=20]b[-]a"})
    {
        rich.SetText(text);
        for (const Node* child : rich.GetNode().GetChildren())
        {
            EXPECT_EQ(
                describe(*child->Get<Label>()),
                "style 1, spacing 2 3, effect 1 4 5 0.5 0 0 1, gradient 0 0.5 0 1, 0 0 0.5 1, color 0.25 0.5 "
                "0.75 1, depth 7")
                << text;
        }
    }
}

TEST_F(RichLabel, PlacesItsPiecesInARowOrAColumn)
{
    rich.SetText("[size=20]aa[-]b[offsetY=3]a"); // 20, 30 and 20 wide; 20, 40 and 40 high
    EXPECT_EQ(rich.GetWidth(), 70);
    using Places = std::vector<Vector2>;
    // Changes add up from row to row. The row is 70 wide and centred at first, so it starts at -35
    // and the middles are at -35 + 10 = -25, 0 and 25. Lower edges line up at first, then upper
    // edges, then middles, with the offset of 3 added last. A space of 5 leaves the first piece at
    // -60 and moves the others by 5 and 10. In the column the middles are at -10, at -20 - 5 - 20
    // = -45, and at -90 + 3 = -87.
    const std::pair<const char*, Places> cases[] = {
        {"", {{-25, 0}, {0, 10}, {25, 13}}},
        {"label.vertical = 1", {{-25, 0}, {0, -10}, {25, -7}}},
        {"label.vertical = 2", {{-25, 0}, {0, 0}, {25, 3}}},
        {"label.horizontal = 1", {{10, 0}, {35, 0}, {60, 3}}},
        {"label.horizontal = 3", {{-60, 0}, {-35, 0}, {-10, 3}}},
        {"label.labelSpace = 5", {{-60, 0}, {-30, 0}, {0, 3}}},
        {"label.isSortY = true", {{0, -10}, {0, -45}, {0, -87}}},
    };
    for (const auto& [change, places] : cases)
    {
        scripts.Run(change);
        EXPECT_EQ(GetPlaces(), places) << change;
    }
}

TEST_F(RichLabel, ATextThatShrinksAndGrowsInOneFrameKeepsAllPieces)
{
    rich.SetText("[size=20]a[-]b");
    rich.SetText("a");
    rich.SetText("[size=20]a[-]b");
    // The frame has to end before counting, since a piece given up for the short text might still
    // be there until then.
    Step();
    ASSERT_EQ(rich.GetNode().GetChildCount(), 2u);
    EXPECT_EQ(rich.GetNode().GetChild(1)->Get<Label>()->GetText(), "b");
}

// Pictures are 40, 60 and 40 wide, so with blanks of 10 they take 4, 6 and 4 blanks.
class EmotionLabel : public Labels
{
protected:
    EmotionLabel()
    {
        auto faces = std::make_shared<Atlas>();
        faces->Add("smile", {{0, 0, 40, 40}});
        faces->Add("wide", {{0, 0, 60, 20}});
        faces->Add("tall", {{0, 0, 40, 100}});
        emotion.atlas = Held<Atlas>(faces);
        label.SetFont(font);
        label.SetFontSize(40);
        // Places count from the upper left corner, so y is negative and the first line ends at
        // -40. The width stays at 100 and longer texts wrap.
        label.SetPivot(Widget::Pivot::TopLeft);
        label.SetOverflow(Label::Overflow::ResizeHeight);
        label.SetSize(100, 40);
    }

    Label& label = parts.AddNode("text", {0, 0}).Add<Label>();
    UIEmotionLabel& emotion = label.GetNode().Add<UIEmotionLabel>();
};

TEST_F(EmotionLabel, MakesRoomForPicturesAndPutsThemThere)
{
    struct Case
    {
        const char* text;
        std::string room;
        std::vector<Vector2> pictures; // their lower left corners
    };
    // A code is %p, a name and $. In "aaaa%psmile$b" the letters take 80 and the picture 40, more
    // than 100, so a line break goes in. In "aaaa a%psmile$" the label itself wraps at the blank,
    // and no break is needed. The tall picture covers 100 / 40, rounded up to 3 lines: as the
    // first line it gets two empty lines above and stands at -120, after "b" it gets three and
    // stands at -200. An unknown name takes no room but still gets a node.
    const Case cases[] = {
        {"", "", {}},
        {"a b", "a b", {}},
        {"a%psmile$b", "a    b", {{20, -40}}},
        {"%pwide$b", "      b", {{0, -40}}},
        {"a%pnobody$b", "ab", {{20, -40}}},
        {"%pnobody$", "", {{0, -20}}}, // no letter is left to stand beside
        {"a%psmile", "a%psmile", {}},
        // No room at the line's end: on the next line, from its start.
        {"aaaa%psmile$b", "aaaa\n    b", {{0, -80}}},
        {"aaaa a%psmile$", "aaaa a    ", {{20, -80}}},
        // Higher than its line: empty lines above that, one less where it is the first.
        {"a%ptall$", "\n\na    ", {{20, -120}}},
        {"b\na%ptall$", "b\n\n\n\na    ", {{20, -200}}},
        {"aaa aa%ptall$", "aaa \n\n\naa    ", {{40, -160}}},
        {"%psmile$%ptall$", "\n\n        ", {{0, -120}, {40, -120}}},
    };
    for (const Case& each : cases)
    {
        label.SetText(each.text);
        EXPECT_EQ(emotion.ShowEmotionLabel(true), each.room) << each.text;
        EXPECT_EQ(label.GetText(), each.room);
        std::vector<Vector2> pictures;
        // There is no step between the rows, so pictures of the last text must leave the children
        // at once.
        for (const Node* picture : label.GetNode().GetChildren())
        {
            pictures.emplace_back(picture->GetLocalPosition());
        }
        EXPECT_EQ(pictures, each.pictures) << each.text;
    }
}

TEST_F(EmotionLabel, ShowsPicturesWhenAsked)
{
    // The text needs 40 + 30 + 40 = 110, so at the usual width of 100 the second picture would
    // move to the next line and the index below would differ.
    label.SetWidth(200);
    label.SetText("%psmile$b%psmile$");
    emotion.ShowEmotionLabel(false);
    Node* first = label.GetNode().GetChild(0);
    Node* second = label.GetNode().GetChild(1);
    EXPECT_FALSE(first->IsActive());
    emotion.ShowPictureAtIndex(5); // after four blanks and a letter
    EXPECT_FALSE(first->IsActive());
    EXPECT_TRUE(second->IsActive());
    // One picture is taken away from outside, and showing all of them has to cope with that.
    second->Destroy();
    emotion.ShowPictureAll();
    EXPECT_TRUE(first->IsActive());
    EXPECT_EQ(emotion.ShowEmotionLabel(true), "    b    "); // the codes are gone
    EXPECT_EQ(label.GetNode().GetChildCount(), 0u);
}

TEST_F(Labels, ATextButtonUnderlinesItsTextAndCallsBack)
{
    Node& node = parts.AddNode("button", {0, 0});
    // The node stays off until the label and the line are assigned, so that the button does not
    // start without them.
    node.SetActive(false);
    node.Add<Widget>().SetSize(300, 50);
    auto& label = parts.AddNode("text", {9, 7}, &node).Add<Label>();
    label.SetFont(font);
    label.SetFontSize(40);
    label.GetNode().Add<TouchBox>();
    Sprite& line = parts.AddSprite("white", {9, -20}, 1, 2, &node);
    auto& button = node.Add<TavGameUI::TextButton>();
    button.Buttonlabel = label;
    button.UnderLine = line;
    node.SetActive(true);

    int clicks = 0;
    const auto click = [&]
    {
        // Press and release fall into different frames. The point is where the label moves to, not
        // where it was built.
        Input::PressTouch(0, parts.ToScreen({-100, 7}));
        Step();
        Input::ReleaseTouch(0, parts.ToScreen({-100, 7}));
        Step();
    };
    // Five letters are 100 wide. The button's left edge is at -150, so the label's middle goes to
    // -150 + 50 = -100 and its y stays 7. The line gets the text's width and 6 more. Clicking
    // without a handler has to do nothing.
    button.SetLabel("aaaaa", nullptr);
    EXPECT_EQ(label.GetNode().GetLocalPosition(), Vector3(-100, 7, 0));
    EXPECT_EQ(line.GetWidth(), 106);
    EXPECT_EQ(line.GetNode().GetLocalPosition(), Vector3(-100, -20, 0));
    click();
    button.SetLabel("aaaaa", FromValue<TavGameUI::TextButton::ClickHandler>(
                                 ToValue(std::function<void()>([&] { ++clicks; }))));
    click();
    EXPECT_EQ(clicks, 1);
}

} // namespace LabelsTest
