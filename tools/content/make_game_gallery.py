#!/usr/bin/env python3
"""Lays out a scene that shows the game's own labels and small widgets, beyond what the engine has."""
import math

from theme import LAYER, Color, Size, edges, fill, label, node, part, rgb, sprite, status, text, write

EMOTION = "pictures/Atlas/Emotion/Emotion.png.atlas"
FRAMES = "pictures/Atlas/BorderBox/BorderBox.png.atlas"
FONTS = ["fonts/Main.font", "fonts/Numbers.font"]
FROST = rgb("#9fd4ff")
# Places and sizes.
CARDS = {"top left": (-680, 130, 520, 600), "top": (-140, 130, 520, 600), "bottom left": (-680, -345, 520, 310),
         "bottom": (-140, -345, 520, 310), "right": (400, -35, 520, 930)}
EDGE = 224  # of what a card holds


def at_start(method, *arguments):
    """Calls a method once everything is there."""
    return part("AlphaTween", to=1, duration=0.01, onFinished=[{"target": ".", "method": method, "arguments": list(arguments)}])


def card(name, title, place, children, components=()):
    x, y, width, height = CARDS[place]
    top = height / 2 - 46
    return node(name, x, y, [sprite("panel", width, height, 0, "Sliced"), part("TouchBox"), *components], [
        text("title", 0, top, title, fontStyle="Bold", color=Color.GOLD),
        node("line", 0, top - 32, [sprite("white", 2 * EDGE, 2, 1, color=Color.LINE)]), *children])


def rich(name, x, y, content, **fields):
    return node(name, x, y, [part("Client.UIRichLabel", _text=content, _localFont=FONTS, _sortInLayer=5,
                                  **{"_" + key: value for key, value in fields.items()}), at_start("Excute")])


def mark(name, x, y):
    """The place that a label is laid out from."""
    return node(name, x, y, [sprite("white", 2, 56, 1, color=rgb("#ffd060", 0.35))])


def texts():
    wave = "Wave [size=58][font=2]gol3[-][-] of 5"
    rows = [mark("middle", 0, 168), rich("wave", 0, 168, wave, fontSize=Size.TITLE, localVAlignment="Center")]
    for alignment, x in (("Left", -EDGE), ("Right", EDGE)):
        rows += [mark(alignment + "Mark", x, 92), rich(alignment, x, 92, f"[size=46]{alignment}[-] [offsetY=10]edge[-]",
                                                        fontSize=Size.SMALL, localAlignment=alignment, colorTint=Color.QUIET)]
    rows.append(rich("column", 112, 44, "[size=40]Full[-][size=30]every piece[-][size=30]below the last[-]",
                     isSortY=True, labelSpace=6, colorTint=FROST))
    rows.append(rich("gradient", -126, -20, "[size=60]Vic[-][size=44]tory[-]", applyGradient=True, gradientTop=rgb("#fff6cf"),
                     gradientBottom=rgb("#f0a53a"), fontEffect="Outline8", effectColor=rgb("#2a1608"), floatSpacingX=2,
                     floatSpacingY=2, localFontStyle="Bold"))
    for i, (name, words) in enumerate((("rules", "Read the rules"), ("more", "More"))):
        rows.append(node(name, -EDGE + 150, -150 - i * 80,
                         [part("Widget", width=300, height=60),
                          part("TavGameUI.TextButton", Buttonlabel="text", UnderLine="line"), at_start("SetLabel", words, None)],
                         [node("text", 0, 0, [label("", color=FROST), part("TouchBox")]),
                          node("line", 0, -24, [sprite("white", 10, 2, 4, color=FROST)])]))
    return card("texts", "Rich text", "top left", rows)


def emoticons():
    lines = (("short", 350, "Well met %psmile$ and well fought! %plaugh$"),
             ("wrapped", 230, "The bridge is down, and so am I %psad$ Who did it?"),
             ("several", 110, "%pangry$%pangry$%pangry$ three golems"),
             ("large", 30, "The gate is shut. We are safe. %plaugh_big$ Nobody comes up that road before noon."),
             ("mixed", -260, "%psad$ and %psmile_big$ at once"))
    return card("emoticons", "Emoticons", "right", [
        node(name, -EDGE, y, [label(content, pivot="TopLeft", overflow="ResizeHeight", width=2 * EDGE, height=10, spacingY=6),
                              part("Client.UIEmotionLabel", atlas=EMOTION), at_start("ShowEmotionLabel", True)])
        for name, y, content in lines])


def talents():
    places = [(0, -190), (-160, -60), (0, -20), (160, -60), (-160, 110), (160, 110), (0, 170)]
    levels = [1, 1, 3, 1, 2, 2, 1]
    icons = ["star", "sword", "shield", "bolt", "heart", "gem", "gear"]
    pairs = [(0, 1), (0, 2), (0, 3), (1, 4), (3, 5), (4, 6), (5, 6), (2, 6)]
    lines, nodes = [], []
    for i, (a, b) in enumerate(pairs):
        (x1, y1), (x2, y2) = places[a], places[b]
        lines.append(node(f"line{i}", (x1 + x2) / 2, (y1 + y2) / 2,
                          [sprite("line1", int(math.dist(places[a], places[b])), 12, 1, "Sliced"),
                           part("TavAux.TalentLineBehaviour", Point1=f"../talent{a}", Point2=f"../talent{b}")],
                          rotation=[0, 0, round(math.degrees(math.atan2(y2 - y1, x2 - x1)), 3)]))
    for i, (x, y) in enumerate(places):
        touching = [f"../line{k}" for k, pair in enumerate(pairs) if i in pair]
        nodes.append(node(f"talent{i}", x, y, [
            sprite("slot", 100, 100, 2, "Sliced"), part("TouchBox", fitsWidget=False, size=[124, 124]),
            part("Button", onClick=[{"target": ".", "method": "UpLevel"}]),
            part("TavAux.TalentNodeBehaviour", MaxLevel=levels[i], ReferenceLines=touching,
                 NodeType="Start" if i == 0 else "Normal")],
            [node("icon", 0, 0, [sprite(icons[i], 64, 64, 3)]),
             node("Active", 0, 0, [sprite("frame", 112, 112, 4, "Sliced", Color.GOLD),
                                   part("AlphaTween", **{"from": 1}, to=0.3, duration=0.7, style="PingPong")]),
             node("Mask", 0, 0, [sprite("white", 88, 88, 4, color=rgb("#141b2d", 0.7))]),
             node("LevelPanel", 0, -40, [], [node("Level", 0, 0, [label("", size=Size.SMALL, effect="Outline8")])])]))
    tree = node("tree", 0, -34, [part("TavAux.TalentNodeManagerBehaviour", NodeList=[f"talent{i}" for i in range(7)]),
                                 at_start("ResetState")], lines + nodes)
    return card("talents", "Talents", "top", [tree])


def purse(name, kind, x, icon, amount):
    """An amount of the header."""
    return node(name, x, 0, [sprite("track", 230, 60, 1, "Sliced"), part("TouchBox", fitsWidget=False, size=[230, 100]),
                             part("Client." + kind, Label="text"),
                             part("Button", onClick=[{"target": ".", "method": "OnButton"}])],
                [node("icon", -92, 0, [sprite(icon, 54, 54, 2)]),
                 node("text", 98, 0, [label(amount, size=Size.SMALL, pivot="Right")])])


def header():
    return node("header", 0, 496, [sprite("white", 1920, 88, 0, color=Color.BAR, **edges(left=0, right=0, top=0))], [
        text("title", -900, 0, "Labels and widgets", size=Size.TITLE, fontStyle="Bold", pivot="Left"),
        purse("energy", "Energy", 290, "bolt", "86/120"), purse("gems", "Diamond", 540, "gem", "1250"),
        purse("coins", "Coin", 790, "coin", "48300")])


def side_bar():
    """Clear of the band that a very wide screen has there."""
    place = {side: {"target": "..", "relative": 1, "absolute": inset} for side, inset in
             (("leftAnchor", -108), ("rightAnchor", -12))}
    return status("status", 0, 0, {"signal": (0, 140), "battery": (0, 90), "chat": (0, 0), "home": (0, -120)}, 96, 330,
                  components=[part("Client.AnchorOffsetController", Type="Right")], **place)


def writing():
    """A field that the phone's keyboard would cover."""
    return card("writing", "Under the keyboard", "bottom left", [
        node("field", 0, -30, [sprite("inset", 2 * EDGE, 100, 1, "Sliced"), part("TouchBox"),
                               part("TextInput", label="text", hint="Say something", characterLimit=20),
                               part("Client.UIPlaySound", trigger="OnPress")],
             [node("text", -EDGE + 26, 0, [label("", pivot="Left", width=2 * EDGE - 52)])])],
                [part("Client.KeybroadViewAdapt", InputField="field", Root=".")])


def frames():
    rows = []
    for i, (name, icon) in enumerate(zip(("white", "green", "blue", "purple", "orange"),
                                         ("sword", "shield", "heart", "bolt", "star"))):
        frame = f"hero_{name}{i}" if 0 < i < 4 else name
        back, front = ({**sprite(picture, 84, 84, depth, "Sliced" if depth == 1 else "Simple"), "atlas": FRAMES}
                       for picture, depth in (("bg_" + name, 1), (frame, 3)))
        rows.append(node(name, -184 + i * 92, -30, [back], [node("icon", 0, 0, [sprite(icon, 56, 56, 2)]),
                                                            node("frame", 0, 0, [front])]))
    return card("frames", "Frames by quality", "bottom", rows)


def band(side):
    """Beside the round corners of a very wide screen."""
    return node("band" + side, 0, 0, [part("Widget", width=88, height=1080, pivot="Right" if side == "Left" else "Left"),
                                      part("Client.SetUIPanelFill", Type=side, FillTexture="fill")],
                [node("fill", -44 if side == "Left" else 44, 0, [sprite("white", 88, 1080, 20, color=rgb("#0b0f1c"))])])


def main():
    back = node("back", 0, 0, [sprite("white", 1920, 1080, -10, color=rgb("#39486b"), **fill())])
    camera = node("Camera", 0, 0, [part("Camera", orthographic=True, orthographicSize=1, nearClipPlane=-10, farClipPlane=10,
                                        cullingMask=1 << LAYER, clearFlags="Depth", depth=10), part("InterfaceCamera")])
    write("scenes/GameGallery.json", {"nodes": [node("camera_ui", 0, 0, [part("InterfaceRoot"), part("Panel")], [
        camera, node("device", 0, 0, [part("TavAux.DeviceStatusMonitor")]), back, header(), texts(), talents(), emoticons(), writing(), frames(), side_bar(), band("Left"), band("Right")])]})


if __name__ == "__main__":
    main()
