/*
 * Checks how a label measures, breaks, shrinks and places its text. Each test changes the
 * fixture's label and reads the measurements back with no step in between, so they have to be
 * right at once and not a frame later. Most expected heights follow from the font size alone:
 * lines times size, plus the spacing between them. One test goes below the label, to the font's
 * shaping and to the layout of lines, and the last one feeds in damaged text and only asks that
 * every byte is accounted for.
 */
#include "engine/widgets/Label.h"
#include "engine/core/Text.h"
#include "engine/widgets/BitmapFont.h"
#include "tests/support/Content.h"
#include "tests/support/SteppedWorld.h"

using namespace Engine;

namespace
{

class LabelTest : public Testing::SteppedWorld
{
protected:
    // Has to stand before the label: members are set up in this order, so the content is in place
    // when the label is created.
    Testing::Content content;
    Label& label = Node::Create("label").Add<Label>();
};

TEST_F(LabelTest, KnowsItsSizeAsSoonAsItsTextIsSet)
{
    label.SetFontSize(40);
    label.SetText("Hello");
    const int width = label.GetWidth();
    EXPECT_GT(width, 80);
    EXPECT_LT(width, 130);
    EXPECT_EQ(label.GetHeight(), 40);
    label.SetText("Hello\nHello Hello");
    // More than twice as wide, because the longer line holds the word twice and a blank as well.
    EXPECT_GT(label.GetWidth(), 2 * width);
    EXPECT_EQ(label.GetHeight(), 80);
    label.SetSpacingY(5);
    EXPECT_EQ(label.GetHeight(), 85);
    label.SetText("[ff0000]Hel[-][00FF0080]lo[-]");
    EXPECT_NEAR(label.GetWidth(), width, 1); // markup takes no room
    // A tag at the very end has no letter after it and must still be recognised.
    for (const char* last : {"[ff0000]", "[00FF0080]", "[-]"})
    {
        label.SetText(Concat("Hello", last));
        EXPECT_EQ(label.GetWidth(), width) << last;
    }
    label.SetText("[x]");
    EXPECT_GT(label.GetWidth(), 20); // and what is none does
    label.SetText("");
    EXPECT_EQ(label.GetWidth(), 0);
}

// The same text goes through each overflow in turn, on one label, so every part starts from the
// state the last one left.
TEST_F(LabelTest, FitsItsTextAsItsOverflowSays)
{
    const std::string text = "Many words that go on for more than one line";
    label.SetFontSize(30);
    label.SetOverflow(Label::Overflow::ResizeHeight);
    label.SetSize(200, 10);
    label.SetText(text);
    EXPECT_EQ(label.GetWidth(), 200);
    // The height of 10 set above is only a start; at least four lines of 30 are needed, and the
    // label grows to hold them.
    EXPECT_GE(label.GetHeight(), 4 * 30);
    EXPECT_LE(label.GetTextSize().x, 200);

    label.SetOverflow(Label::Overflow::ClampContent);
    // Two lines of 30 fit into 65 and a third doesn't, so the text is 60 high while the label
    // keeps its 65.
    label.SetSize(200, 65);
    EXPECT_EQ(label.GetTextSize().y, 60);
    EXPECT_EQ(label.GetHeight(), 65);

    label.SetOverflow(Label::Overflow::ShrinkContent);
    EXPECT_LT(label.GetShownFontSize(), 30);
    EXPECT_GT(label.GetShownFontSize(), 12);
    EXPECT_LE(label.GetTextSize().y, 65);
    // The smaller size is found anew for each text: a short one gets the full 30 back.
    label.SetText("short");
    EXPECT_EQ(label.GetShownFontSize(), 30);

    label.SetOverflow(Label::Overflow::ResizeFreely);
    label.SetMaxWidth(200);
    label.SetText(text);
    EXPECT_LE(label.GetWidth(), 200);
    EXPECT_GE(label.GetHeight(), 4 * 30);

    // A word that is longer than the line is broken anywhere.
    label.SetText(std::string(60, 'm'));
    EXPECT_LE(label.GetWidth(), 200);
    EXPECT_GT(label.GetHeight(), 30);
}

TEST_F(LabelTest, LinesOfHighLettersStandApartWhereThereIsRoom)
{
    using enum Label::Overflow;
    // Two lines of 40 take 80, and high letters ask for 10 more between them, so 90. Where the
    // label's height is fixed the gap gives way first: in 84 only 4 of it are left and the letters
    // stay at 40. In 60 there is no gap at all, and the letters go down to 30.
    const struct
    {
        const char* text;
        Label::Overflow overflow;
        int height; // of the label
        // What GetTextSize gives, which may be less than the height of the label.
        float textHeight;
        // The font size that is really shown, after any shrinking.
        float letters;
    } cases[]{
        {"城门\n守望", ResizeHeight, 10, 90, 40},  {"[ff0000]성[-]\nab", ResizeFreely, 10, 90, 40},
        {"น้ำ\nน้ำ", ResizeHeight, 10, 90, 40},      {"Ång\ngång", ResizeHeight, 10, 80, 40},
        {"城门", ResizeHeight, 10, 40, 40},        {"城门\n守望", ShrinkContent, 100, 90, 40},
        {"城门\n守望", ShrinkContent, 84, 84, 40}, {"城门\n守望", ShrinkContent, 60, 60, 30},
        {"城门\n守望", ClampContent, 84, 84, 40},  {"城门\n守望\n山", ClampContent, 84, 84, 40},
    };
    label.SetFontSize(40);
    for (const auto& [text, overflow, height, textHeight, letters] : cases)
    {
        // Set for every case, since the label still has the overflow, size and text of the one
        // before.
        label.SetOverflow(overflow);
        label.SetSize(300, height);
        label.SetText(text);
        EXPECT_NEAR(label.GetTextSize().y, textHeight, 0.01f) << text << ", " << height;
        EXPECT_EQ(label.GetShownFontSize(), letters) << text << ", " << height;
    }
    // The text is still the last one of the table, with three lines. The spacing of 4 is part of
    // the 10 between them and isn't added to it, which would make 148.
    label.SetOverflow(ResizeHeight);
    label.SetSpacingY(4);
    EXPECT_EQ(label.GetTextSize().y, 3 * 40 + 2 * 10) << "it counts";
}

TEST_F(LabelTest, SmallerLettersRatherThanBrokenWords)
{
    label.SetOverflow(Label::Overflow::ShrinkContent);
    label.SetFontSize(30);
    // A height of 400 has room for the word broken into several lines at size 30, so nothing but
    // the width can make the letters smaller.
    label.SetSize(100, 400);
    label.SetText("incomprehensible");
    EXPECT_LT(label.GetShownFontSize(), 20);
    EXPECT_LE(label.GetTextSize().x, 100.5f);
    EXPECT_LE(label.GetTextSize().y, 20);
}

TEST_F(LabelTest, SeveralBlanksKeepTheirRoom)
{
    label.SetFontSize(40);
    label.SetOverflow(Label::Overflow::ResizeHeight);
    label.SetText("mm");
    // Gives the place of each letter, blanks included, for a text laid out in that width.
    const auto measure = [&](int width, const char* text)
    {
        label.SetSize(width, 10);
        label.SetText(text);
        return label.GetCharacterPlaces().positions;
    };
    const auto wide = measure(1000, "mm    m");
    // In a wide line the first blank begins where "mm" ends, so its x is the width of the two
    // letters. Both numbers are cut to whole ones, as SetSize takes them.
    const int letters = static_cast<int>(wide[2].x);
    const int blank = static_cast<int>(wide[3].x - wide[2].x);
    // One may stand past the line's end; four that don't fit go on in the next line.
    EXPECT_EQ(measure(letters + 2, "mm m")[2].y, -20);
    // There is room for three of the four blanks at most. The first stays in the first line, the
    // last is in the second, and the m after it doesn't begin at 0 because that blank keeps its
    // width.
    const auto kept = measure(letters + blank * 3, "mm    m");
    EXPECT_EQ(kept[2].y, -20);
    EXPECT_EQ(kept[5].y, -60);
    EXPECT_GT(kept[6].x, 0);
}

TEST_F(LabelTest, TellsRoughlyWhereLettersStand)
{
    label.SetFontSize(20);
    label.SetText("[ff0000]ab[-]\nc");
    const auto places = label.GetCharacterPlaces();
    // Indices count bytes of the text with its markup: a is at 8, after the tag, the line break at
    // 13, after "[-]", and 15 is the end. There is one place more than there are letters.
    ASSERT_EQ(places.indices, (std::vector<int>{8, 9, 13, 14, 15}));
    EXPECT_EQ(places.positions[0].x, 0);
    EXPECT_GT(places.positions[2].x, places.positions[1].x);
    // Heights go down from the top and mean the middle of a line: -10 and -30 for lines of 20.
    EXPECT_EQ(places.positions[0].y, -10);
    EXPECT_EQ(places.positions[2].y, -10);
    EXPECT_EQ(places.positions[3].y, -30);
}

TEST_F(LabelTest, WritesOtherScriptsAsTheyAreRead)
{
    // Glyphs come from left to right as they are drawn, and each index is the byte where its
    // letter begins.
    const auto count = [&](const char* text)
    {
        std::vector<Font::Glyph> glyphs;
        Font::GetDefault()->Shape(text, 0, std::strlen(text), 20, FontStyle::Normal, glyphs);
        return glyphs;
    };
    // Arabic goes leftwards, a number in it doesn't.
    const auto arabic = count("\u0633\u0644\u0627\u0645 12");
    // Four letters of two bytes each and a blank put the 1 at byte 9, leftmost, and the first
    // letter at the far right. The count is a lower limit, since letters may join into one glyph.
    ASSERT_GE(arabic.size(), 5u);
    EXPECT_EQ(arabic.front().index, 9u);
    EXPECT_EQ(arabic.back().index, 0u);
    // So does a name in brackets, which open on the side where the reader comes from.
    const auto mixed = count("\u05d0 (ab) \u05d1");
    ASSERT_EQ(mixed.size(), 8u);
    EXPECT_EQ(mixed.front().index, 8u);
    // Between the brackets a, at byte 4, still stands left of b, at byte 5.
    EXPECT_LT(mixed[3].index, mixed[4].index);
    EXPECT_GT(count("\u041f\u0440\u0438\u0432\u0435\u0442").size(), 5u);
    EXPECT_EQ(count("\xff\xc3").size(), 2u); // broken bytes are shown as such
    for (const char* name : {"이순신", "สมชาย น้ำ", "अर्जुन", "क्‍ष", "黃麗華", "さくら 桜"})
    {
        const auto glyphs = count(name);
        // Glyph 0 is the one fonts draw for a letter they don't have.
        EXPECT_TRUE(std::ranges::all_of(glyphs, [](const Font::Glyph& glyph) { return glyph.id != 0; }))
            << name;
    }
    // A joiner holds letters together: they are of one face, and shaped at once.
    const auto joined = count("क्‍ष");
    EXPECT_TRUE(
        std::ranges::all_of(joined, [&](const Font::Glyph& glyph) { return glyph.face == joined[0].face; }));
    // Chinese comes from another face and needs no blanks to be broken into lines.
    EXPECT_NE(count("a\u4e2d").back().face, 0);
    label.SetFontSize(20);
    label.SetMaxWidth(100);
    // Five letters of 20 fill the width of 100 and two go into the next line: 2 * 20 and a gap of
    // 5.
    label.SetText("\u4e00\u4e00\u4e00\u4e00\u4e00\u4e00\u4e00");
    EXPECT_EQ(label.GetWidth(), 100);
    EXPECT_EQ(label.GetHeight(), 45);
    // Five letters fit, but the stop would then begin the next line, so the fifth goes along with
    // it. The line begins after four letters of three bytes, at 12.
    label.SetText("\u4e00\u4e00\u4e00\u4e00\u4e00\u3002"); // no line begins with a full stop
    TextLayout layout;
    layout.Arrange(label.GetText(), {.font = Font::GetDefault(), .size = 20, .width = 100});
    EXPECT_EQ(layout.GetLines().at(1).begin, 12u);
    const size_t letters = layout.GetGlyphs().size();
    layout.Arrange(label.GetText(), {.font = Font::GetDefault(), .size = 20, .width = 100});
    EXPECT_EQ(layout.GetGlyphs().size(), letters) << "none are left of the text before";
}

TEST_F(LabelTest, BitmapFontsTakeTheLongestSymbol)
{
    // Each symbol is as wide as its rectangle, so widths can be added up: "rr1" is r and r1, 3 +
    // 10, as r1 is preferred to r wherever it fits. Letters without a symbol take no room.
    auto atlas = std::make_shared<Atlas>();
    for (const auto& [name, width] : {std::pair("r1", 10.0f), std::pair("r", 3.0f), std::pair("gol1", 30.0f),
                                      std::pair("hpg+", 50.0f), std::pair("yCritical", 90.0f)})
    {
        atlas->Add(name, {{0, 0, width, 40}});
    }
    label.SetFont(MakeAsset<BitmapFont>("digits", Held<Atlas>(atlas), 40.0f));
    label.SetFontSize(40);
    for (const auto& [text, width] : std::initializer_list<std::pair<const char*, int>>{
             {"r1", 10}, {"rr1", 13}, {"r1gol1", 40}, {"yCriticalr1", 100}, {"hpg+hpg+", 100}, {"zz", 0}})
    {
        label.SetText(text);
        EXPECT_EQ(label.GetWidth(), width) << text;
    }
    label.SetText("gol1");
    // Symbols are 40 high in the font, so at size 20 they are drawn at half their width.
    label.SetFontSize(20);
    EXPECT_EQ(label.GetWidth(), 15);
}

/// Whatever another player writes: every letter there is or could be, alone and among others, and broken
/// bytes.
TEST_F(LabelTest, NoTextFromOutsideIsTooOdd)
{
    const auto encode = [](std::string& text, uint32_t letter) // also those that UTF-8 forbids
    {
        // How many bytes follow the first one; each carries six bits. 0xd800 needs two and becomes
        // ed a0 80.
        const int more = letter < 0x80 ? 0 : letter < 0x800 ? 1 : letter < 0x10000 ? 2 : 3;
        constexpr uint32_t starts[] = {0, 0xc0, 0xe0, 0xf0};
        text += static_cast<char>(starts[more] | letter >> 6 * more);
        for (int i = more - 1; i >= 0; --i)
        {
            text += static_cast<char>(0x80 | (letter >> 6 * i & 0x3f));
        }
    };
    std::vector<std::string> texts{"\xef\xff\xff",
                                   "\xe4",
                                   "\xe4\xb8",
                                   "\xf0\x9f\x98",
                                   "\U0001f1e9\U0001f1ea\U0001f1eb\U0001f1f7",
                                   "\xc0\x80",
                                   "\xff\xfe",
                                   std::string("\0a", 2)};
    // Goes past 0x10ffff, where Unicode ends. Each stride gives one line of 4096 letters and three
    // texts of a single letter, from its beginning and its end.
    constexpr uint32_t stride = 4096;
    for (uint32_t first = 0; first < 0x120000; first += stride)
    {
        std::string line;
        for (uint32_t letter = first; letter < first + stride; ++letter)
        {
            encode(line, letter);
        }
        texts.push_back(std::move(line));
        for (const uint32_t letter : {first, first + stride - 2, first + stride - 1})
        {
            encode(texts.emplace_back(), letter);
        }
    }
    label.SetFontSize(20);
    label.SetOverflow(Label::Overflow::ResizeHeight);
    for (const std::string& text : texts)
    {
        for (const std::string& shown : {text, "before " + text + " after"})
        {
            for (const int width : {300, 1})
            {
                // At a width of 1 the long lines would take thousands of rows, so only short texts
                // are tried there.
                if (width == 1 && text.size() > 100)
                {
                    continue; // a line for each letter
                }
                label.SetSize(width, 20);
                label.SetText(shown);
                const auto places = label.GetCharacterPlaces();
                // Stops here if there are no places, as back() needs one. The last place is the
                // end of the text, even after broken bytes.
                ASSERT_FALSE(places.indices.empty());
                EXPECT_EQ(places.indices.back(), static_cast<int>(shown.size()));
            }
        }
    }
}

} // namespace
