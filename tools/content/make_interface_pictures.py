#!/usr/bin/env python3
"""Draws the interface's pictures: plain shapes that widgets tint, icons, and the battle's coloured numbers."""
import math
import pathlib

from canvas import Atlas, Canvas, Font, color, coverage, disc, mix, png, rounded, scaled

CONTENT = pathlib.Path(__file__).resolve().parents[2] / "content"
FOLDER = CONTENT / "pictures/ui"
NUMBERS = pathlib.Path(__file__).with_name("GameNumbers.ttf")
WHITE = color("#ffffff")
INK = color("#141b2d")


def plate(size, radius, top, bottom, edge, thickness=3, margin=1):
    """A rounded plate with an edge, to be stretched."""
    canvas = Canvas(size, size)
    inner = margin + thickness
    canvas.fill([rounded(margin, margin, size - 2 * margin, size - 2 * margin, radius)], edge)
    canvas.fill([rounded(inner, inner, size - 2 * inner, size - 2 * inner, radius - thickness)], top, bottom)
    return canvas


def star(points, outer, inner, cx=0.5, cy=0.5, turn=-90):
    return [(cx + r * math.cos(a), cy + r * math.sin(a))
            for i in range(points * 2)
            for r, a in [((outer, inner)[i % 2], math.radians(turn + i * 180 / points))]]


def heart():
    points = []
    for i in range(60):
        t = i * math.pi / 30
        points.append((0.5 + 0.026 * 16 * math.sin(t) ** 3,
                       0.47 - 0.026 * (13 * math.cos(t) - 5 * math.cos(2 * t) - 2 * math.cos(3 * t) - math.cos(4 * t))))
    return points


def gear():
    points = []
    for i in range(8):
        for radius, angle in ((0.32, -15), (0.43, -9), (0.43, 9), (0.32, 15)):
            a = math.radians(i * 45 + angle)
            points.append((0.5 + radius * math.cos(a), 0.5 + radius * math.sin(a)))
    return points


SHIELD = [(0.5, 0.08), (0.86, 0.2), (0.84, 0.5), (0.74, 0.72), (0.5, 0.93), (0.26, 0.72), (0.16, 0.5), (0.14, 0.2)]
BOLT = [(0.58, 0.06), (0.2, 0.55), (0.46, 0.55), (0.38, 0.94), (0.8, 0.42), (0.54, 0.42)]
SWORD = [(0.9, 0.1), (0.88, 0.28), (0.46, 0.7), (0.56, 0.8), (0.49, 0.87), (0.36, 0.74), (0.2, 0.9), (0.1, 0.8),
         (0.26, 0.64), (0.13, 0.51), (0.2, 0.44), (0.3, 0.54), (0.72, 0.12)]
GEM = [(0.28, 0.16), (0.72, 0.16), (0.94, 0.4), (0.5, 0.9), (0.06, 0.4)]
CHECK = [(0.14, 0.52), (0.26, 0.4), (0.42, 0.56), (0.76, 0.2), (0.88, 0.32), (0.42, 0.8)]
ARROW = [(0.3, 0.14), (0.44, 0.14), (0.8, 0.5), (0.44, 0.86), (0.3, 0.86), (0.3, 0.76), (0.55, 0.5), (0.3, 0.24)]
HOME = [(0.5, 0.1), (0.94, 0.5), (0.8, 0.5), (0.8, 0.88), (0.6, 0.88), (0.6, 0.62), (0.4, 0.62), (0.4, 0.88),
        (0.2, 0.88), (0.2, 0.5), (0.06, 0.5)]


def cross(arm=0.1, reach=0.34):
    points = []
    for i in range(4):
        a = math.radians(45 + i * 90)
        along, across = (math.cos(a), math.sin(a)), (-math.sin(a), math.cos(a))
        for u, v in ((arm, -arm), (reach, -arm), (reach, arm)):
            points.append((0.5 + along[0] * u + across[0] * v, 0.5 + along[1] * u + across[1] * v))
    return points


def icon(polygons, top, bottom, size=72, edge=3):
    canvas = Canvas(size, size)
    shapes = [scaled([(0.06 + x * 0.88, 0.06 + y * 0.88) for x, y in p], size) for p in polygons]
    if edge:
        canvas.outline(shapes, edge, INK)
    canvas.fill(shapes, color(top), color(bottom))
    return canvas


def make_shapes(atlas):
    atlas.add("panel", plate(96, 22, color("#2b3753f2"), color("#1b2338f2"), color("#5d72a0")), [30, 30, 30, 30])
    atlas.add("inset", plate(64, 14, color("#0e1424"), color("#141c30"), color("#33415f"), 2), [20, 20, 20, 20])
    button = plate(80, 20, WHITE, color("#c9ced8"), color("#8a93a8"))
    button.paint(coverage([rounded(7, 6, 66, 22, 11)], 80, 80), WHITE, opacity=0.35)
    atlas.add("button", button, [27, 27, 27, 27])
    slot = Canvas(96, 96)
    slot.fill([rounded(1, 1, 94, 94, 18)], color("#f0cf7a"), color("#9a6b2c"))
    slot.fill([rounded(5, 5, 86, 86, 14)], color("#232c44"), color("#161d30"))
    atlas.add("slot", slot, [26, 26, 26, 26])
    frame = Canvas(96, 96)
    frame.fill([rounded(1, 1, 94, 94, 18), rounded(6, 6, 84, 84, 13)[::-1]], color("#ffe7a3"), color("#b8863b"))
    atlas.add("frame", frame, [26, 26, 26, 26])
    track = Canvas(36, 36)
    track.fill([disc(18, 18, 17)], color("#33415f"))
    track.fill([disc(18, 18, 15)], color("#0c1120"), color("#151d31"))
    atlas.add("track", track, [17, 17, 17, 17])
    bar = Canvas(28, 28)
    bar.fill([disc(14, 14, 13)], WHITE, color("#b9c0cf"))
    atlas.add("bar", bar, [13, 13, 13, 13])
    knob = Canvas(52, 52)
    knob.fill([disc(26, 26, 25)], INK)
    knob.fill([disc(26, 26, 22)], WHITE, color("#bcc6da"))
    atlas.add("knob", knob)
    white = Canvas(8, 8)
    white.fill([[(0, 0), (8, 0), (8, 8), (0, 8)]], WHITE)
    atlas.add("white", white, [3, 3, 3, 3])
    veil = Canvas(8, 8)  # a cover that is either there or not, and still lets the picture below shine through
    veil.fill([[(0, 0), (8, 0), (8, 8), (0, 8)]], WHITE[:3] + (0.62,))
    atlas.add("veil", veil, [3, 3, 3, 3])
    circle = Canvas(96, 96)
    circle.fill([disc(48, 48, 47)], WHITE)
    atlas.add("circle", circle)
    ring = Canvas(96, 96)
    ring.fill([disc(48, 48, 47), disc(48, 48, 37)[::-1]], WHITE)
    atlas.add("ring", ring)
    glow = Canvas(96, 96)
    glow.pixels = [WHITE[:3] + (max(0, 1 - math.hypot(i % 96 - 47.5, i // 96 - 47.5) / 48) ** 2,)
                   for i in range(96 * 96)]
    atlas.add("glow", glow)
    shade = Canvas(8, 64)
    shade.pixels = [WHITE[:3] + (1 - i // 8 / 63,) for i in range(8 * 64)]
    atlas.add("shade", shade)


def make_icons(atlas):
    inner = disc(0.5, 0.5, 0.15)[::-1]
    icons = {
        "star": ([star(5, 0.5, 0.24, cy=0.54)], "#ffe27a", "#f0a020"),
        "heart": ([heart()], "#ff8a8a", "#d8283c"),
        "shield": ([SHIELD], "#8cc4ff", "#2d62c8"),
        "sword": ([SWORD], "#ffffff", "#93a4c4"),
        "bolt": ([BOLT], "#fff3a0", "#f2b020"),
        "gem": ([GEM], "#d9a0ff", "#7a35d0"),
        "gear": ([gear(), inner], "#e6ebf5", "#96a3bd"),
        "home": ([HOME], "#ffffff", "#c4cee0"),
        "coin": ([disc(0.5, 0.5, 0.46)], "#ffe58a", "#e0962a"),
        "lock": ([rounded(0.18, 0.44, 0.64, 0.48, 0.1), disc(0.5, 0.42, 0.26), disc(0.5, 0.42, 0.15)[::-1]],
                 "#e6ebf5", "#96a3bd"),
        "chat": ([rounded(0.08, 0.14, 0.84, 0.56, 0.16), [(0.28, 0.66), (0.52, 0.66), (0.26, 0.92)]],
                 "#ffffff", "#bccbe6"),
        "list": ([rounded(0.1, y, 0.8, 0.15, 0.06) for y in (0.18, 0.43, 0.68)], "#ffffff", "#c4cee0"),
        "recruit": ([disc(0.38, 0.32, 0.19), rounded(0.08, 0.56, 0.6, 0.36, 0.16), rounded(0.7, 0.14, 0.1, 0.34, 0.03),
                     rounded(0.58, 0.26, 0.34, 0.1, 0.03)], "#ffe58a", "#e0962a"),
        "together": ([disc(0.5, 0.32, 0.17), disc(0.31, 0.64, 0.17), disc(0.69, 0.64, 0.17)], "#ffffff", "#9fc4ff"),
        "apart": ([disc(0.5, 0.15, 0.13), disc(0.15, 0.82, 0.13), disc(0.85, 0.82, 0.13)], "#ffffff", "#ffc48a"),
    }
    for name, (shapes, top, bottom) in icons.items():
        canvas = icon(shapes, top, bottom)
        if name == "coin":
            canvas.fill([scaled(disc(0.5, 0.5, 0.3), 72)], color("#c97d1c"))
            canvas.fill([scaled(disc(0.5, 0.5, 0.25), 72)], color("#ffd868"), color("#f0ac3c"))
        if name == "gem":
            canvas.fill([scaled(p, 72) for p in ([(0.36, 0.22), (0.64, 0.22), (0.68, 0.4), (0.5, 0.78), (0.32, 0.4)],)],
                        WHITE, opacity=0.25)
        atlas.add(name, canvas)
    for name, shape in (("check", CHECK), ("arrow", ARROW), ("cross", cross())):
        atlas.add(name, icon([shape], "#ffffff", "#e4e9f4", 52, 0))
    for name, shade in (("ping_red", "#f04848"), ("ping_yellow", "#f4c430"), ("ping_green", "#46d070")):
        atlas.add(name, icon([disc(0.5, 0.5, 0.45)], shade, shade, 28, 0))
    for level in (1, 2, 3):
        canvas = Canvas(48, 36)
        for i in range(3):
            shape = rounded(4 + i * 15, 24 - i * 10, 10, 10 + i * 10, 3)
            canvas.fill([shape], WHITE if i < 4 - level else color("#ffffff40"))
        atlas.add(f"wifi{level}", canvas)
    for name, shade in (("line1", "#52607d"), ("line2", "#ffd868")):
        canvas = Canvas(24, 12)
        canvas.fill([rounded(0, 2, 24, 8, 4)], color(shade))
        atlas.add(name, canvas, [6, 0, 6, 0])
    make_job_badges(atlas)


def make_job_badges(atlas):
    badges = (("#24daff", SHIELD), ("#f94421", SWORD), ("#26cced", star(4, 0.46, 0.16)), ("#27ed42", heart()))
    for i, (shade, shape) in enumerate(badges):
        canvas = Canvas(48, 48)
        canvas.fill([disc(24, 24, 23)], INK)
        canvas.fill([disc(24, 24, 20)], mix(color(shade), WHITE, 0.15), mix(color(shade), INK, 0.35))
        canvas.fill([[(x * 26 + 11, y * 26 + 11) for x, y in shape]], WHITE)
        atlas.add(f"heroType{i}", canvas)


WORDS = {"hpg+": "g", "rCritical": "r", "yCritical": "y", "blockW": "b", "absorb": "b", "Dodge": "gol", "interrupt": "y",
         "controlImmune": "gol", "physicsImmune": "gol", "magicImmune": "gol", "interImmune": "gol", "immune": "gol"}  # with their colours
ENGLISH = ("+", "", "", "Block", "Absorb", "Dodge", "Interrupt", "Unstoppable", "Physical immune", "Magic immune",
           "Steadfast", "Immune")
CHINESE = ("+", "", "", "格挡", "吸收", "闪避", "打断", "霸体", "物理免疫", "魔法免疫", "不可打断", "免疫")


def make_numbers(name, words, words_font, size):
    """The symbols of a fight's numbers: each language has its words under the same names."""
    font, words_font = Font(NUMBERS), Font(words_font)
    atlas = Atlas(1024)
    shades = {"r": ("#ff9a8a", "#e01c1c"), "g": ("#c8ff9a", "#2cae2c"), "y": ("#fff6a0", "#f0a800"),
              "gol": ("#ffffff", "#f2c14a"), "b": ("#c0e8ff", "#2f7de0")}

    def write(name, text, tones, size=44, font=font):
        _, width = font.text(text, size, 4, 0)
        canvas = Canvas(math.ceil(width) + 4, 48)
        polygons, _ = font.text(text, size, 4, 24 + size * 0.36)
        canvas.outline(polygons, 2.6, color("#1a1020"))
        canvas.fill(polygons, *(color(tone) for tone in tones))
        atlas.add(name, canvas)

    def write_burst(name, tones):
        """Before critical hits, in every language: a word would be wider than the number."""
        canvas = Canvas(50, 48)
        burst = [star(7, 19, 9, 24, 24, -80)]
        canvas.outline(burst, 2.6, color("#1a1020"))
        canvas.fill(burst, *(color(tone) for tone in tones))
        atlas.add(name, canvas)

    for prefix, tones in shades.items():
        for digit in "0123456789":
            write(prefix + digit, digit, tones)
    for (symbol, tone), text in zip(WORDS.items(), words):
        if not text:
            write_burst(symbol, shades[tone])
            continue
        isSign = len(symbol) < 5
        write(symbol, text, shades[tone], 44 if isSign else size, font if isSign else words_font)
    atlas.write(FOLDER, name, "pictures/ui")


def make_landscape():
    """A picture that is no part of an atlas: evening over hills."""
    size = 256
    canvas = Canvas(size, size)
    canvas.fill([[(0, 0), (size, 0), (size, size), (0, size)]], color("#2b3a78"), color("#f6a86a"))
    canvas.fill([disc(176, 126, 34)], color("#fff0c0"))
    for base, height, step, shade in ((150, 26, 41, "#6d5a8c"), (178, 20, 29, "#47416f"), (208, 14, 23, "#272a4c")):
        hills = [(x, base + height * math.sin(x / step) + height / 2 * math.sin(x / step * 2.3 + 1))
                 for x in range(0, size + 4, 4)]
        canvas.fill([hills + [(size, size), (0, size)]], color(shade))
    png(FOLDER / "Landscape.png", size, size, canvas.pixels)


def make_logo():
    """What lies under the game's name on the loading screen: the river."""
    width, height, length = 900, 225, 300
    canvas = Canvas(width, height)
    waves = []
    for base, share in ((172, 1), (196, 0.55)):
        upper, lower = [], []
        for step in range(101):
            x = step / 50 - 1
            y, half = base + 5 * math.sin(x * share * 19), 1 + 4 * (1 - abs(x)) ** 0.6
            upper.append((width / 2 + x * share * length, y - half))
            lower.append((width / 2 + x * share * length, y + half))
        waves.append(upper + lower[::-1])
    canvas.outline(waves, 4, color("#140e1e"))
    canvas.fill(waves, color("#fff3c4"), color("#e8902c"))
    canvas.bleed()
    png(FOLDER / "Logo.png", canvas.width, canvas.height, canvas.pixels)


def main():
    FOLDER.mkdir(parents=True, exist_ok=True)
    atlas = Atlas(512)
    make_shapes(atlas)
    make_icons(atlas)
    atlas.write(FOLDER, "Shapes", "pictures/ui")
    make_numbers("Numbers", ENGLISH, NUMBERS, 32)
    make_numbers("NumbersChinese", CHINESE, CONTENT / "fonts/DroidSansFallback.ttf", 38)
    make_landscape()
    make_logo()


if __name__ == "__main__":
    main()
