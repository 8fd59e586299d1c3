/*
 * Draws sprites, labels, pictures and panels into a display of 480 by 270 pixels and checks what
 * is seen there. The fixture hangs a camera under the root of the interface; a test adds widgets
 * below that root, lets Step draw frames, and then reads single pixels, the bytes of the whole
 * frame or the counters of the last one, or compares with a stored picture. A change to a widget
 * shows only in a frame drawn after it, so Step has to come between the change and the reading.
 * One test asks the font alone where its letters lie.
 */
#include "engine/core/Text.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/Texture2D.h"
#include "engine/io/Files.h"
#include "engine/scene/AssetSource.h"
#include "engine/widgets/AlphaTween.h"
#include "engine/widgets/GlyphAtlas.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Panel.h"
#include "engine/widgets/Picture.h"
#include "tests/support/DrawnWorld.h"
#include "tests/support/Folders.h"
#include "tests/support/InterfaceParts.h"
#include "tests/support/TemporaryFolder.h"

namespace DrawingTest
{

using namespace Engine;

// Places of widgets count from the middle of the display, one unit to a pixel, while pixels count
// from its lower left. So a widget at (-50, 0) has its middle at the pixel (190, 135), and one at
// (-100, -50) at (140, 85).
class Interface : public Testing::DrawnWorld
{
protected:
    Interface() : DrawnWorld(480, 270)
    {
        auto& camera = Node::Create("camera", &parts.root).Add<Camera>();
        camera.isOrthographic = true;
        camera.orthographicSize = 1;
        camera.nearClipPlane = -10;
        camera.farClipPlane = 10;
        camera.clear = Camera::Clear::SolidColor;
        // Seen wherever nothing is drawn. The tests reckon with its red of 0.1 and its green of
        // 0.13, so their expected values have to change along with it.
        camera.background = {0.1f, 0.13f, 0.2f, 1};
    }

    // Built before the constructor's body runs, which already needs its root as the parent of the
    // camera.
    Testing::InterfaceParts parts;
};

TEST_F(Interface, DrawsSpritesLabelsAndWhatAPanelCutsOff)
{
    parts.AddSprite("panel", {-110, 0}, 230, 230).SetType(Sprite::Type::Sliced);
    parts.AddSprite("star", {-180, 70}, 60, 60).SetDepth(1);
    Sprite& filled = parts.AddSprite("circle", {-110, 70}, 60, 60);
    filled.SetDepth(1);
    filled.SetType(Sprite::Type::Filled);
    filled.SetFillAmount(0.7f);
    filled.SetColor({0.3f, 0.9f, 0.5f, 1});
    Label& label = Node::Create("label", &parts.root).Add<Label>();
    label.GetNode().SetLocalPosition({-110, -10, 0});
    label.SetDepth(2);
    label.SetFontSize(22);
    label.SetEffect(Label::Effect::Outline);
    label.SetText("[ffd060]Gold[-] and\nsilver");
    Label& numbers = Node::Create("numbers", &parts.root).Add<Label>();
    numbers.GetNode().SetLocalPosition({-110, -70, 0});
    numbers.SetDepth(2);
    numbers.SetFont(AssetSource::Find<Font>("fonts/Numbers.font"));
    numbers.SetFontSize(36);
    numbers.SetText("yCriticaly1y2r3");

    Node& view = parts.AddNode("view", {120, 0});
    auto& panel = view.Add<Panel>();
    panel.SetDepth(1);
    panel.SetClipping(true);
    // The region ends 90 units to each side of the panel and 80 above and below. The tiles of 400
    // units are therefore cut off all around, and the turned button only where it reaches past the
    // upper right corner.
    panel.SetClipRegion({0, 0, 180, 160});
    parts.AddSprite("slot", {0, 0}, 400, 400, &view).SetType(Sprite::Type::Tiled);
    Sprite& turned = parts.AddSprite("button", {70, 70}, 120, 60, &view);
    turned.GetNode().SetLocalEuler({0, 0, 30});
    turned.SetType(Sprite::Type::Sliced);
    turned.SetDepth(1);
    Step(2);
    // Outside the view there are three textures, those of the sprites, of the default font and of
    // the Numbers font; the view adds one call for its own sprites, which makes 3 + 1. A widget
    // that no longer shares a call with its neighbours raises the number.
    EXPECT_EQ(Graphics::GetLastCounters().drawCalls, 4) << "one for each texture of a panel";
    ExpectPicture("widgets", "basics");
}

TEST_F(Interface, WhatIsCutOffAtAllSidesKeepsItsEightCorners)
{
    Node& view = parts.AddNode("view", {0, 0});
    auto& panel = view.Add<Panel>();
    panel.SetClipping(true);
    panel.SetClipRegion({0, 0, 100, 100});
    // Turned by 45 degrees, the square reaches 53 * 1.414 = 75 units along each axis, but the
    // region ends at 50. What is left is an octagon with corners near (50, 25) and (25, 50), and
    // their mirror images.
    parts.AddSprite("white", {0, 0}, 106, 106, &view).GetNode().SetLocalEuler({0, 0, 45});
    Step(2);
    // Just within two neighbouring corners: 47 + 23 = 70 is less than 75, and 47 is less than 50.
    // The signs below carry them to the other quarters, which makes eight. A corner lost in
    // cutting would show the dark background there.
    for (const Vector2& corner : {Vector2(47, 23), Vector2(23, 47)})
    {
        for (const Vector2& side : {Vector2(1, 1), Vector2(1, -1), Vector2(-1, 1), Vector2(-1, -1)})
        {
            const Vector2 pixel = parts.ToScreen(corner * side);
            EXPECT_GT(PixelAt(static_cast<int>(pixel.x), static_cast<int>(pixel.y)).r, 0.9f)
                << pixel.x << " " << pixel.y;
        }
    }
}

/// A list's first row begins where the list does, and is cut off at its side.
TEST_F(Interface, WhatEndsExactlyAtTheEdgeOfAPanelIsSeenUpToIt)
{
    Node& view = parts.AddNode("view", {0, 0});
    auto& panel = view.Add<Panel>();
    panel.SetClipping(true);
    panel.SetClipRegion({0, 0, 100, 100});
    Sprite& sprite = parts.AddSprite("white", {0, 0}, 60, 60, &view);
    for (const Vector2& edge : {Vector2(0, 1), Vector2(0, -1), Vector2(1, 0), Vector2(-1, 0)})
    {
        // The direction across the edge, got by swapping the two parts: (0, 1) gives (1, 0).
        const Vector2 beyond(edge.y, edge.x);
        // Half the sprite is 30 units, so 20 + 30 puts its side exactly on the region's edge at
        // 50. Across, it reaches from 0 to 60 and is cut off at 50, so that it does go through the
        // cutting. For the edge (0, 1) its middle is at (30, 20).
        sprite.GetNode().SetLocalPosition(Vector3(edge * 20.0f + beyond * 30.0f, 0));
        Step(2);
        // Three units within the edge and well inside the sprite. For the edge (0, 1) this is the
        // place (20, 47).
        const Vector2 pixel = parts.ToScreen(edge * 47.0f + beyond * 20.0f);
        EXPECT_GT(PixelAt(static_cast<int>(pixel.x), static_cast<int>(pixel.y)).r, 0.9f)
            << edge.x << " " << edge.y;
    }
}

/// Also where those between two of one picture lie far apart.
TEST_F(Interface, WhatIsHigherCoversWhatIsLower)
{
    // The pictures share a texture and a depth, so they may be drawn together, though they lie 200
    // units apart.
    const auto addPicture = [this](Vector2 place)
    {
        auto& picture = parts.AddNode("picture", place).Add<Picture>();
        picture.SetTexture(Texture2D::White());
        picture.SetColor({0, 0, 1, 1});
        picture.SetSize(40, 40);
        picture.SetDepth(1);
    };
    // Has the same texture as the red sprite below but lies under the pictures in depth. Were both
    // sprites drawn in one go at this place in the order, the blue picture would cover the red
    // one.
    parts.AddSprite("white", {150, 60}, 20, 20);
    addPicture({100, 0});
    addPicture({-100, -50});
    Sprite& highest = parts.AddSprite("white", {-100, -50}, 20, 20);
    highest.SetColor({1, 0, 0, 1});
    highest.SetDepth(2);
    Step(2);
    // The middle of the red sprite, which lies on the second picture. The next pixel is 15 units
    // further left: beyond the sprite's half of 10, but within the picture's half of 20, so it has
    // to be blue.
    EXPECT_GT(PixelAt(140, 85).r, 0.9f);
    EXPECT_GT(PixelAt(125, 85).b, 0.9f);
}

/// Closed at once for everybody else, and gone even if its widgets ended meanwhile.
TEST_F(Interface, APanelThatComesWithAFadeGoesWithOne)
{
    Node& window = parts.AddNode("window", {0, 0});
    window.Add<Panel>();
    auto& coming = window.Add<AlphaTween>();
    coming.from = 0;
    coming.duration = 0.2f;
    // Lets the tween run whenever the window is switched on, and by that marks it as a panel that
    // fades. The list below has a panel but no tween, so it vanishes at once when it alone is
    // switched off.
    coming.restartsWhenOn = true;
    Node& list = Node::Create("list", &window);
    list.Add<Panel>();
    parts.AddSprite("white", {-50, 0}, 60, 60, &window);
    parts.AddSprite("white", {50, 0}, 60, 60, &list);
    // The green at the middle of the window's own sprite as x, and of the list's sprite as y.
    // Without a sprite it is the background's 0.13, which is why less than 0.2 counts as gone.
    const auto seen = [] { return Vector2(PixelAt(190, 135).g, PixelAt(290, 135).g); };
    Step(15);
    EXPECT_GT(seen().x, 0.95f);
    list.SetActive(false); // a part of it: just gone
    Step(2);
    EXPECT_LT(seen().y, 0.2f);
    list.SetActive(true);
    Step(2);
    EXPECT_GT(seen().y, 0.95f);

    // One frame later the window is off but still nearly white, as its fade has only begun.
    window.SetActive(false);
    Step();
    EXPECT_GT(seen().x, 0.9f);
    // Ends the nodes in the middle of the fade. What is seen from here on must not depend on them
    // any more.
    window.Destroy();
    Step(6);
    const Vector2 half = seen();
    EXPECT_GT(half.x, 0.3f);
    EXPECT_LT(half.x, 0.8f);
    // The list is a panel of its own, yet it has to fade in step with the window around it.
    EXPECT_NEAR(half.x, half.y, 0.02f);
    Step(6);
    EXPECT_LT(seen().x, 0.2f);
    // Nothing of this name may stay behind once the fade is over.
    EXPECT_EQ(Node::Find("panel window"), nullptr);
}

TEST_F(Interface, LettersAndPartsOfPicturesLookAsTheyAreKept)
{
    parts.AddSprite("white", {0, 0}, 480, 270).SetColor({0.45f, 0.5f, 0.55f, 1});
    // Adds a label whose text is also the name of its node, with an effect in dark violet. It
    // returns the label, so that callers can change what is special about theirs before the first
    // frame is drawn.
    const auto write = [&](const char* text, Vector2 place, Label::Effect effect) -> Label&
    {
        auto& label = parts.AddNode(text, place).Add<Label>();
        label.SetDepth(1);
        label.SetFontSize(44);
        label.SetEffect(effect);
        label.SetEffectColor({0.1f, 0, 0.3f, 1});
        label.SetEffectDistance({3, 3});
        label.SetText(text);
        return label;
    };
    write("Shade", {-170, 105}, Label::Effect::Shadow).SetFontStyle(FontStyle::Italic);
    write("Line", {-40, 105}, Label::Effect::Outline);
    write("Thick", {80, 105}, Label::Effect::Outline8).SetFontStyle(FontStyle::Bold);
    write("Faint", {190, 105}, Label::Effect::Outline).SetAlpha(0.5f);
    Label& golden = write("Gold [ff3030]red[-]", {-140, 50}, Label::Effect::None);
    golden.SetGradient(true);
    golden.SetGradientTop({1, 1, 0.4f, 1});
    golden.SetGradientBottom({0.6f, 0.2f, 0, 1});
    Label& numbers = write("r42", {0, 50}, Label::Effect::Outline);
    numbers.SetFont(AssetSource::Find<Font>("fonts/Numbers.font"));
    // Too long for its 150 units at a size of 44, so the letters have to shrink to fit.
    Label& narrow = write("as much as there is room for", {150, 50}, Label::Effect::None);
    narrow.SetOverflow(Label::Overflow::ShrinkContent);
    narrow.SetAlignment(Label::Alignment::Right);
    narrow.SetSize(150, 60);

    // One over the other, though the first and the last share a texture.
    parts.AddSprite("circle", {50, 60}, 44, 44).SetDepth(2);
    // With the circle at depth 2 between them, the two pictures can't be drawn together. The three
    // overlap between 43 and 52 units across, where a wrong order would be seen. The first pair
    // also settles the type to which the braces after it are converted.
    for (const auto& [place, depth] : {std::pair(Vector2(35, 50), 1), {Vector2(60, 45), 3}})
    {
        auto& picture = parts.AddNode("picture", place).Add<Picture>();
        picture.SetTexture(Texture2D::Flat());
        picture.SetSize(34, 44);
        picture.SetDepth(depth);
    }

    using Direction = Sprite::FillDirection;
    // Each direction gets a column of its own, from -200 to 80 in steps of 70. The upper row is
    // filled from the usual end and the lower one from the other.
    float x = -200;
    for (const Direction direction : {Direction::Horizontal, Direction::Vertical, Direction::Radial90,
                                      Direction::Radial180, Direction::Radial360})
    {
        for (const bool isInverted : {false, true})
        {
            Sprite& sprite = parts.AddSprite("star", {x, isInverted ? -100 : -30}, 64, 64);
            sprite.SetDepth(1);
            sprite.SetType(Sprite::Type::Filled);
            sprite.SetFillDirection(direction);
            sprite.SetFillInverted(isInverted);
            sprite.SetFillAmount(0.4f);
        }
        x += 70;
    }
    Node& outer = parts.AddNode("outer", {180, -65});
    auto& around = outer.Add<Panel>();
    around.SetDepth(1);
    around.SetClipping(true);
    around.SetClipRegion({0, 0, 80, 120});
    // A panel that cuts within a panel that cuts. The star is 120 units large and the inner region
    // 80, so the inner panel cuts it at all sides.
    auto& inner = parts.AddNode("inner", {20, 20});
    inner.SetParent(&outer, false);
    auto& within = inner.Add<Panel>();
    within.SetDepth(2);
    within.SetClipping(true);
    within.SetClipRegion({0, 0, 80, 80});
    parts.AddSprite("button", {0, 0}, 200, 200, &outer).SetColor({0.2f, 0.5f, 0.3f, 1});
    Sprite& flipped = parts.AddSprite("star", {0, 0}, 120, 120, &inner);
    flipped.SetFlip(Sprite::Flip::Vertically);
    Step(2);
    ExpectPicture("widgets", "letters");
}

/// What stands still isn't drawn anew; each change is, in the next frame.
TEST_F(Interface, ShowsEachChangeOfAWidgetAtOnce)
{
    Label& label = parts.AddNode("label", {-120, 0}).Add<Label>();
    label.SetOverflow(Label::Overflow::ResizeHeight);
    label.SetSize(200, 10);
    label.SetFontSize(24);
    label.SetText("[ff8080]Gold[-] and a few more words");
    Sprite& sprite = parts.AddSprite("star", {120, 0}, 60, 60);
    sprite.SetType(Sprite::Type::Filled);
    // Covers the star between 120 and 150 units across, so that a change of their depths can be
    // seen.
    Sprite& other = parts.AddSprite("button", {150, 0}, 60, 60);
    other.SetColor({0.2f, 0.5f, 0.3f, 1});
    auto& photo = parts.AddNode("photo", {0, 80}).Add<Picture>();
    photo.SetTexture(Texture2D::White());
    const auto letters = Texture2D::FromImage(
        "letters", *Files::Read(Testing::SourceFolder() / "tests/widgets/pictures/letters.png"));
    const auto material = MakeAsset<Material>("red", std::string("Scene/Unlit"));
    material->SetColor("_Color", {1, 0, 0, 1});
    // The order matters, since each change is made on top of those before it and has to alter the
    // frame. The gradient and the effect are switched on before their colours change, and the
    // star's fill changes while its type is still Filled. An entry whose effect can't be seen at
    // its place in the list fails the test.
    const std::vector<std::pair<const char*, std::function<void()>>> changes{
        {"text", [&] { label.SetText("[ff8080]Silver[-] and a few more words"); }},
        {"alignment", [&] { label.SetAlignment(Label::Alignment::Right); }},
        {"font size", [&] { label.SetFontSize(30); }},
        {"font style", [&] { label.SetFontStyle(FontStyle::Bold); }},
        {"space between letters", [&] { label.SetSpacingX(3); }},
        {"space between lines", [&] { label.SetSpacingY(9); }},
        {"gradient", [&] { label.SetGradient(true); }},
        {"its top",
         [&] {
             label.SetGradientTop({1, 1, 0, 1});
         }},
        {"its bottom",
         [&] {
             label.SetGradientBottom({0, 1, 1, 1});
         }},
        {"effect", [&] { label.SetEffect(Label::Effect::Shadow); }},
        {"its colour",
         [&] {
             label.SetEffectColor({1, 0, 0, 1});
         }},
        {"its distance",
         [&] {
             label.SetEffectDistance({5, 5});
         }},
        {"shown letters", [&] { label.SetShownLength(12); }},
        {"all letters", [&] { label.SetShownLength(std::nullopt); }},
        {"lines", [&] { label.SetMaxLines(1); }},
        {"markup", [&] { label.SetMarkup(false); }},
        {"colour",
         [&] {
             label.SetColor({0.4f, 1, 0.4f, 1});
         }},
        {"alpha", [&] { label.SetAlpha(0.5f); }},
        {"width", [&] { label.SetSize(120, 40); }},
        {"pivot", [&] { label.SetPivot(Widget::Pivot::Left); }},
        {"place",
         [&] {
             label.GetNode().SetLocalPosition({-100, 20, 0});
         }},
        {"depth", [&] { sprite.SetDepth(other.GetDepth() + 1); }},
        {"fill", [&] { sprite.SetFillAmount(0.6f); }},
        {"its direction", [&] { sprite.SetFillDirection(Sprite::FillDirection::Horizontal); }},
        {"its end", [&] { sprite.SetFillInverted(true); }},
        {"type", [&] { sprite.SetType(Sprite::Type::Simple); }},
        {"picture", [&] { sprite.SetSpriteName("arrow"); }},
        {"flip", [&] { sprite.SetFlip(Sprite::Flip::Horizontally); }},
        {"shown part",
         [&] {
             sprite.SetShownPart({0, 0, 0.7f, 1});
         }},
        {"size", [&] { sprite.SetSize(90, 60); }},
        {"texture", [&] { photo.SetTexture(letters); }},
        {"part of a texture",
         [&] {
             photo.SetUvRect({0, 0, 0.5f, 0.5f});
         }},
        {"material", [&] { photo.SetMaterial(material); }},
        {"turn",
         [&] {
             sprite.GetNode().SetLocalEuler({0, 0, 30});
         }},
        {"scale", [&] { sprite.GetNode().SetLocalScale(Vector3(0.5f)); }},
        {"absence", [&] { sprite.GetNode().SetActive(false); }},
        {"return", [&] { sprite.GetNode().SetActive(true); }},
        {"another parent", [&] { other.GetNode().SetParent(&sprite.GetNode(), false); }},
        {"end", [&] { other.GetNode().Destroy(); }}};
    // Draws exactly one frame, so a change that needs a second one to show is found out.
    const auto draw = [this]
    {
        Step();
        return Display::GetTarget()->ReadBytes();
    };
    Step(2);
    auto before = draw();
    for (const auto& [name, change] : changes)
    {
        // A further frame without any change has to be the same to the byte. Otherwise a
        // difference after the change would prove nothing about it.
        EXPECT_TRUE(draw() == before) << "before " << name;
        change();
        auto after = draw();
        EXPECT_TRUE(after != before) << name;
        // The changed frame is what the next round starts from, since no change is taken back.
        before = std::move(after);
    }
}

TEST_F(Interface, LettersUnderAnEnlargedNodeAreAsSharpAsLargeOnes)
{
    Label& label = parts.AddNode("label", {0, 0}).Add<Label>();
    label.SetText("Shape");
    float inked = 0;
    // Sums up how blurred the letters are, and leaves the area they cover in inked. Both depend on
    // the size on the display, which is the font size times the scale, so only runs with the same
    // product can be compared.
    const auto findSoftness = [&](int size, float scale)
    {
        inked = 0;
        label.SetFontSize(size);
        label.GetNode().SetLocalScale(Vector3(scale));
        Step(2);
        float soft = 0;
        const auto bytes = Display::GetTarget()->ReadBytes();
        for (size_t i = 0; i < bytes.size(); i += 4)
        {
            // Turns red into the share of a pixel that a letter covers: the background's 0.1
            // becomes 0 and white becomes 1.
            const float ink = (static_cast<float>(static_cast<uint8_t>(bytes[i])) / 255 - 0.1f) / 0.9f;
            // Pixels that are fully covered or empty add nothing, and one half covered adds the
            // most, 0.5 * 0.5 = 0.25. The background can come out slightly below 0 through
            // rounding to bytes, hence the limit.
            soft += std::max(ink, 0.0f) * (1 - ink);
            inked += ink;
        }
        return soft;
    };
    const float large = findSoftness(72, 1);
    // Makes sure that letters were drawn at all, as an empty frame would be perfectly sharp.
    EXPECT_GT(large, 10);
    // 24 * 3 is 72 as well. Letters kept at a size of 24 and then stretched would have far wider
    // soft edges.
    EXPECT_LT(findSoftness(24, 3), large * 1.25f);

    label.SetText("I"); // as large as can be, and beyond
    findSoftness(250, 1);
    // Copied, because each call of findSoftness starts inked anew.
    const float whole = inked;
    // All come to about 250 on the display: 125 * 2, 62 * 4.032 = 249.98 and 250 * 1. The letter
    // has to cover the same area each time, within 3 percent.
    for (const auto& [size, scale] : {std::pair(125, 2.0f), {62, 4.032f}, {250, 1.0f}})
    {
        findSoftness(size, scale);
        EXPECT_NEAR(inked, whole, whole * 0.03f) << size;
    }
}

TEST_F(Interface, DrawsWhatHasChangedAndOnlyThat)
{
    Sprite& sprite = parts.AddSprite("white", {0, 0}, 100, 100);
    Node& above = Node::Create("above", &parts.root);
    sprite.GetNode().SetParent(&above, false);
    auto& fade = above.Add<Widget>();
    Step(2);
    EXPECT_NEAR(PixelAt(240, 135).r, 1, 0.01f);
    // The alpha of the parent and the colour of the sprite change before the same frame, and both
    // have to show in it.
    fade.SetAlpha(0.5f);
    sprite.SetColor({1, 0, 0, 1});
    Step();
    // Half red over the background: 0.5 * 1 + 0.5 * 0.1 = 0.55 of red, and 0.5 * 0.13 = 0.065 of
    // green.
    EXPECT_NEAR(PixelAt(240, 135).r, 0.55f, 0.02f);
    EXPECT_NEAR(PixelAt(240, 135).g, 0.065f, 0.02f);
    above.SetActive(false);
    Step();
    EXPECT_NEAR(PixelAt(240, 135).r, 0.1f, 0.01f);
    above.SetActive(true);
    // The sprite is 100 units wide and now reaches from the pixel 340 to 440, so the middle of the
    // display is empty again.
    above.SetLocalPosition({150, 0, 0});
    Step();
    EXPECT_NEAR(PixelAt(240, 135).r, 0.1f, 0.01f);
    EXPECT_NEAR(PixelAt(390, 135).r, 0.55f, 0.02f);
}

/// Devices that spare memory show pictures at half their size: the same, but less sharp.
TEST_F(Interface, APictureIsSeenWholeWhateverTheTextureLimit)
{
    Images::Pixels halves{512, 512, std::vector<uint8_t>(512 * 512 * 4, 255)}; // white over black
    // Rows are kept from the lowest up, so the first half of the bytes is the lower half of the
    // picture. It turns black, while each fourth byte, the alpha, stays 255.
    for (size_t i = 0; i < halves.bytes.size() / 2; ++i)
    {
        halves.bytes[i] = i % 4 == 3 ? 255 : 0;
    }
    const Testing::TemporaryFolder folder;
    ASSERT_TRUE(Images::WritePng(folder / "halves.png", halves));
    auto& picture = parts.AddNode("picture", {0, 0}).Add<Picture>();
    picture.SetSize(480, 480);
    for (const int limit : {1, 0, 2})
    {
        // Has to come before the texture is made, which is why the file is read again in each
        // round.
        RenderSettings::SetTextureLimit(limit);
        picture.SetTexture(Texture2D::FromImage("halves", *Files::Read(folder / "halves.png"), true));
        Step(2);
        // Near the left side, in the middle and near the right side. The picture's middle is at
        // the height of 135, so 180 lies in the white half and 90 in the black one, whatever the
        // size of the texture.
        for (const int x : {10, 240, 470})
        {
            EXPECT_GT(PixelAt(x, 180).r, 0.9f) << limit << " " << x;
            EXPECT_LT(PixelAt(x, 90).r, 0.1f) << limit << " " << x;
        }
    }
    // The limit belongs to no single world, so it is put back for the tests that follow.
    RenderSettings::SetTextureLimit(0);
}

/// It is drawn without mixing, and large sprites of one colour without a texture, until they are seen
/// through.
TEST_F(Interface, APictureThatNothingShowsThroughFadesToo)
{
    const auto file = Files::Read(Testing::SourceFolder() / "tests/widgets/pictures/letters.png");
    const auto texture = Texture2D::FromImage("letters", *file);
    // The test is about pictures without any transparency; with another file it would pass without
    // trying that case.
    ASSERT_TRUE(texture->IsOpaque());
    parts.AddSprite("white", {0, 0}, 480, 270).SetColor({0, 1, 0, 1});
    auto& picture = parts.AddNode("picture", {-120, 0}).Add<Picture>();
    picture.SetDepth(1);
    picture.SetTexture(texture);
    picture.SetUvRect({0, 0.45f, 0.05f, 0.05f}); // of one grey
    picture.SetSize(200, 200);
    Sprite& plain = parts.AddSprite("white", {120, 0}, 200, 200);
    plain.SetDepth(1);
    plain.SetColor({1, 0, 0, 1});
    // Goes back to 1 at the end, so that the way from mixing to not mixing is tried as well.
    for (const float alpha : {1.0f, 0.5f, 1.0f})
    {
        picture.SetAlpha(alpha);
        plain.SetAlpha(alpha);
        Step();
        // The sprite behind is pure green. At an alpha of 0.5 the grey gives 0.45 * 0.5 = 0.225 of
        // red and 0.5 * 0.5 + 0.5 = 0.75 of green, and the red sprite beside it 0.5 of each.
        EXPECT_NEAR(PixelAt(120, 135).r, 0.45f * alpha, 0.01f);
        EXPECT_NEAR(PixelAt(120, 135).g, 0.5f * alpha + 1 - alpha, 0.01f);
        EXPECT_NEAR(PixelAt(360, 135).r, alpha, 0.01f);
        EXPECT_NEAR(PixelAt(360, 135).g, 1 - alpha, 0.01f);
    }
}

TEST_F(Interface, PicturesThatShareAMaterialKeepTheirOwnTextures)
{
    const auto material = MakeAsset<Material>("shared", std::string("Scene/Unlit"));
    material->SetColor("_Color", Color());
    for (const auto& [x, texture] : {std::pair(-50.0f, Texture2D::White()), {50.0f, Texture2D::Flat()}})
    {
        auto& picture = parts.AddNode("picture", {x, 0}).Add<Picture>();
        picture.SetTexture(texture);
        picture.SetMaterial(material);
    }
    Step();
    // White gives 1 and the flat texture 0.5. If the texture were set on the shared material
    // itself, both would show the same one.
    EXPECT_NEAR(PixelAt(190, 135).r, 1, 0.01f);
    EXPECT_NEAR(PixelAt(290, 135).r, 0.5f, 0.01f);
}

TEST_F(Interface, SlicesWithAnEvenMiddleAreFewerAndAllOthersKeepTheirs)
{
    // Counts the triangles of the whole frame, so the sprite has to be alone in it and is
    // destroyed before the next one comes. Nine slices make 18 triangles; without the middle
    // column six are left, which makes 12.
    const auto draw = [&](const char* name, int width)
    {
        Sprite& sprite = parts.AddSprite(name, {0, 0}, width, 96);
        sprite.SetType(Sprite::Type::Sliced);
        Step(2);
        const int triangles = Graphics::GetLastCounters().triangles;
        sprite.GetNode().Destroy();
        return triangles;
    };
    EXPECT_EQ(draw("slot", 90), 12) << "the sides meet: two columns of three";
    EXPECT_EQ(draw("slot", 140), 12);
    EXPECT_EQ(draw("slot", 142), 18) << "they don't reach each other";
    EXPECT_EQ(draw("slot", 40), 12) << "borders without room";
    EXPECT_EQ(draw("bar", 27), 18) << "its middle isn't even with its borders";
    // One that cuts through the lowest row of pixels: nothing beyond the picture is read.
    const int height = AssetSource::Find<Atlas>("pictures/ui/Shapes.atlas")->GetTexture()->GetHeight();
    // The rect begins at height - 20.5 and is 20.5 high, so it ends exactly with the picture while
    // its other sides run through the middle of pixels. With a height of 256 that is 235.5 + 20.5.
    const auto atlas =
        Atlas::Parse("cut", Concat(R"({"texture": "pictures/ui/Shapes.png", "sprites": {"a": {"rect":
        [0.5, )",
                                   height - 20.5, R"(, 60, 20.5], "border": [4, 4, 4, 4]}}})"));
    EXPECT_NE(atlas->GetTexture(), nullptr);
}

TEST_F(Interface, APictureShownSmallMissesNoneOfItsPixels)
{
    const auto stripes = MakeAsset<Texture2D>("stripes", 256, 256, Texture2D::Format::Rgba, true);
    std::vector<uint8_t> pixels(size_t(256) * 256 * 4, 255);
    for (size_t i = 0; i < pixels.size() / 4; ++i)
    {
        // The width of 256 is a multiple of four, so the index modulo 4 picks the same columns in
        // each row. Only three bytes are cleared, which keeps the pixels opaque.
        if (i % 4 != 0) // one column of four is white
        {
            std::fill_n(pixels.begin() + static_cast<ptrdiff_t>(i * 4), 3, uint8_t(0));
        }
    }
    stripes->SetPixels(pixels);
    Node& node = parts.AddNode("view", {0, 0});
    node.Add<Panel>();
    auto& picture = parts.AddNode("picture", {0, 0}).Add<Picture>();
    picture.GetNode().SetParent(&node, false);
    picture.SetTexture(stripes);
    // Looks at 20 neighbouring pixels, enough for five whole groups of stripes at full size. The
    // picture still covers them all when it is only 64 pixels wide, from 208 to 272.
    const auto findDarkest = [&](int size, float panelScale, float ownScale)
    {
        picture.SetSize(size, size);
        node.SetLocalScale(Vector3(panelScale));
        picture.GetNode().SetLocalScale(Vector3(ownScale));
        Step();
        float darkest = 1;
        for (int x = 230; x < 250; ++x)
        {
            darkest = std::min(darkest, PixelAt(x, 135).g);
        }
        return darkest;
    };
    EXPECT_LT(findDarkest(256, 1, 1), 0.01f) << "each stripe is seen";
    // Four columns fall on one pixel, and one of them is white: their mean is 0.25. A pixel that
    // took just one column would be black or white.
    EXPECT_NEAR(findDarkest(64, 1, 1), 0.25f, 0.02f);
    EXPECT_LT(findDarkest(256, 1, 1), 0.01f);
    EXPECT_NEAR(findDarkest(256, 0.25f, 1), 0.25f, 0.02f) << "its panel alone has changed";
    EXPECT_NEAR(findDarkest(256, 1, 0.25f), 0.25f, 0.02f);
}

TEST_F(Interface, APartOfTheDisplayIsTheScreenOfItsCamera)
{
    auto* camera = Node::Find("camera")->Get<Camera>();
    camera->GetNode().Add<InterfaceCamera>();
    // A quarter of 480 is 120 and a half is 240, hence the screen expected below.
    camera->viewport = {0.25f, 0, 0.5f, 1}; // 240 x 270 pixels
    auto& root = *InterfaceRoot::Get();
    root.fitsWidth = false;
    EXPECT_EQ(root.GetScreen(), (Rect{120, 0, 240, 270}));
    Sprite& sprite = parts.AddSprite("white", {0, 0}, 20, 20);
    // The sides keep to the lower left of the screen: the right one is at 240 - 220 = 20 and the
    // upper one at 270 - 250 = 20. On the display that is 120 to 140 across, so the pixel 130 is
    // within it and 150 is not.
    sprite.SetAnchor(parts.root, 0, 0, -220, -250);
    Step();
    EXPECT_NEAR(PixelAt(130, 10).r, 1, 0.01f) << "in its corner, not in the display's";
    EXPECT_NEAR(PixelAt(150, 10).r, 0.1f, 0.01f);
}

TEST_F(Interface, ABarThatIsDrawnThinKeepsItsColour)
{
    Sprite& bar = parts.AddSprite("white", {0, 0}, 400, 2);
    // The sprite belongs to another atlas than the one AddSprite takes it from, so both the atlas
    // and the name are replaced.
    bar.SetAtlas(AssetSource::Find<Atlas>("pictures/Atlas/BattleUI/BattleUIAtlas.png.atlas"));
    bar.SetSpriteName("health");
    bar.SetType(Sprite::Type::Sliced);
    Step();
    const Color seen = PixelAt(240, 135);
    EXPECT_GT(seen.g, seen.r + 0.15f);
    EXPECT_GT(seen.g, seen.b + 0.15f);
}

TEST_F(Interface, APanelThatWasOffBetweenTwoFramesStillShowsItsWidgets)
{
    auto& panel = parts.AddNode("panel", {0, 0}).Add<Panel>();
    parts.AddSprite("white", {0, 0}, 100, 100, &panel.GetNode());
    Step();
    // No frame is drawn between the two calls, so the panel is on in the frames before and after,
    // and yet has to show its widgets again.
    panel.SetEnabled(false);
    panel.SetEnabled(true);
    Step();
    EXPECT_NEAR(PixelAt(240, 135).r, 1, 0.01f);
}

/// New letters may move all others in their texture, also those of labels that nobody sees at that time.
/// They are kept beside each other in one picture.
TEST_F(Interface, LettersStayWholeWhenOthersComeToThem)
{
    const auto add = [this](const char* text, float y) -> Node&
    {
        Label& label = parts.AddNode("label", {0, y}).Add<Label>();
        label.SetFontSize(91);
        label.SetText(text);
        Step(2);
        return label.GetNode();
    };
    add("m", 60); // wider than high
    const auto alone = Display::GetTarget()->ReadBytes();
    // The "m" is already in the texture when this letter comes. Once the newcomer is gone, the
    // frame has to be the same as before to the byte.
    add("l", -60).Destroy();
    Step(2);
    EXPECT_EQ(Display::GetTarget()->ReadBytes(), alone);
}

TEST_F(Interface, LettersThatMovedWhileNobodySawThemAreFoundAgain)
{
    const auto add = [this](const char* name, Vector2 place, int size)
    {
        Label& label = Node::Create(name, &parts.root).Add<Label>();
        label.GetNode().SetLocalPosition({place.x, place.y, 0});
        label.SetFontSize(size);
        label.SetText(name);
        return &label;
    };
    Label* const pale = add("Pale", {-120, 60}, 60);
    Label* const off = add("Away", {120, 60}, 60);
    Step(2);
    const auto before = Display::GetTarget()->ReadBytes();
    // Two ways of not being seen: one label stays active but is fully transparent, the other one's
    // node is switched off. Neither may keep the old places of its letters.
    pale->SetAlpha(0);
    off->GetNode().SetActive(false);
    Label* const others = add("ABCDEFGHIJKLMNOPQRSTUVWXYZ", {0, -60}, 40);
    // Read before the new label is drawn for the first time, so that a move caused by its first
    // letters counts too.
    const uint32_t version = GlyphAtlas::GetVersion();
    // Asks for ever larger letters until the texture is arranged anew, which the version tells.
    // The loop has no other end.
    for (int size = 100; GlyphAtlas::GetVersion() == version; size += 20)
    {
        others->SetFontSize(size);
        Step();
    }
    others->GetNode().Destroy();
    Step();
    pale->SetAlpha(1);
    off->GetNode().SetActive(true);
    Step();
    // Labels that still used the old places would show parts of other letters here.
    EXPECT_EQ(Display::GetTarget()->ReadBytes(), before);
}

TEST_F(Interface, EachLetterHasItsOwnPlaceInTheTexture)
{
    constexpr std::string_view text = "\u2014W|\u2014j_"; // wide ones beside high ones
    constexpr float size = 61;
    std::vector<Font::Glyph> glyphs;
    Font::GetDefault()->Shape(text, 0, text.size(), size, FontStyle::Normal, glyphs);
    std::map<uint32_t, Rect> places;
    for (const Font::Glyph& glyph : glyphs)
    {
        Font::Quad quad;
        ASSERT_TRUE(Font::GetDefault()->FindQuad(glyph, size, FontStyle::Normal, 1, quad));
        // Kept by glyph, so the dash that comes twice has one entry, and six characters give five
        // places.
        places[glyph.id] = quad.uvs;
    }
    ASSERT_EQ(places.size(), 5u);
    for (const auto& [id, a] : places)
    {
        for (const auto& [other, b] : places)
        {
            // Two rects are apart if one ends before the other begins, across or in height.
            // Touching sides are allowed.
            const bool areApart = a.x + a.width <= b.x || b.x + b.width <= a.x || a.y + a.height <= b.y ||
                                  b.y + b.height <= a.y;
            EXPECT_TRUE(areApart || id == other) << id << " and " << other;
        }
    }
}

} // namespace DrawingTest
