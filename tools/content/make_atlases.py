#!/usr/bin/env python3
"""Draws the atlases that code asks for by name: frames of items and heroes, the battle's interface, buffs, emoticons."""
import math

from canvas import Atlas, Canvas, Font, color, disc, mix, rounded, scaled
from make_icons import BUFFS, paint
from make_interface_pictures import CONTENT, FOLDER, GEM, INK, WHITE, icon, make_job_badges, star

TIERS = {"white": "#cfd6e4", "green": "#5fd07a", "blue": "#5aa6ff", "purple": "#b97af5", "orange": "#ffa63d"}
BAR = [13, 13, 13, 13]


def save(atlas, path):
    """`path` is that of code, as "Atlas/BuffIcon/BuffIcon.png"."""
    atlas.write(FOLDER, path.split("/")[-1].removesuffix(".png"), "pictures/ui", CONTENT / f"pictures/{path}.atlas")


def frame(shade, pips=0):
    canvas = Canvas(96, 96)
    canvas.fill([rounded(1, 1, 94, 94, 16), rounded(8, 8, 80, 80, 10)[::-1]], mix(shade, WHITE, 0.35),
                mix(shade, INK, 0.3))
    for i in range(pips):
        x = 48 + (i - (pips - 1) / 2) * 15
        canvas.fill([[(x, 80), (x + 8, 88), (x, 96), (x - 8, 88)]], INK)
        canvas.fill([[(x, 83), (x + 5, 88), (x, 93), (x - 5, 88)]], mix(shade, WHITE, 0.6))
    return canvas


def make_frames():
    atlas = Atlas(1024)
    for (name, shade), steps in zip(TIERS.items(), (1, 2, 3, 6, 2)):
        shade = color(shade)
        atlas.add(name, frame(shade), [20, 20, 20, 20])
        back = Canvas(96, 96)
        back.fill([rounded(1, 1, 94, 94, 16)], mix(shade, INK, 0.45), mix(shade, INK, 0.8))
        atlas.add("bg_" + name, back, [20, 20, 20, 20])
        for step in range(steps):
            atlas.add(f"hero_{name}{step or ''}", frame(shade, step))
    save(atlas, "Atlas/BorderBox/BorderBox.png")


def make_buffs():
    atlas = Atlas(512)
    for name, shapes in BUFFS.items():
        atlas.add(name, paint(64, shapes, is_round=True))
    save(atlas, "Atlas/BuffIcon/BuffIcon.png")


def pill(top, bottom, edge=None):
    canvas = Canvas(28, 28)
    if edge:
        canvas.fill([disc(14, 14, 14)], edge)
    canvas.fill([disc(14, 14, 11 if edge else 13)], top, bottom)
    return canvas


def write(font, text, size, height, top, bottom):
    _, width = font.text(text, size, 0, 0)
    canvas = Canvas(math.ceil(width) + 12, height)
    polygons, _ = font.text(text, size, 6, height / 2 + size * 0.36)
    canvas.outline(polygons, 4, INK)
    canvas.fill(polygons, color(top), color(bottom))
    return canvas


def die(value):
    """A die for good luck, with its pips; a number for bad luck."""
    canvas = Canvas(96, 96)
    is_good = value > 0
    canvas.fill([rounded(2, 2, 92, 92, 20)], INK)
    canvas.fill([rounded(6, 6, 84, 84, 16)], color("#ffffff" if is_good else "#ff8f7a"),
                color("#d5ddec" if is_good else "#b83426"))
    places = {1: [(1, 1)], 2: [(0, 0), (2, 2)], 3: [(0, 0), (1, 1), (2, 2)], 4: [(0, 0), (0, 2), (2, 0), (2, 2)],
              5: [(0, 0), (0, 2), (1, 1), (2, 0), (2, 2)], 6: [(0, 0), (0, 1), (0, 2), (2, 0), (2, 1), (2, 2)]}
    for x, y in places.get(abs(value), []):
        canvas.fill([disc(26 + x * 22, 26 + y * 22, 8)], INK if is_good else WHITE)
    return canvas


def make_battle():
    atlas = Atlas(1024)
    make_job_badges(atlas)
    bars = {"health": ("#8ff0a4", "#34a853"), "enemy_health": ("#ff9a8a", "#c9342c"), "shield": ("#f4fbff", "#9fc4e8"),
            "spell_shield": ("#e3c4ff", "#9a5fe0"), "suck_shield": ("#ffe6a8", "#e0a63a"), "gauge": ("#ffd7f0", "#d84fa8"),
            "skill_bar_boss_yellow": ("#ffe88a", "#f0a020"), "skill_bar_boss_grey": ("#d4dae6", "#7c879e"),
            "boss_sick_skill_progress_bar": ("#ffb08a", "#e0482c"), "skill_bar_beInterrupt": ("#ffffff", "#b8f0ff")}
    for name, (top, bottom) in bars.items():
        atlas.add(name, pill(color(top), color(bottom)), BAR)
    atlas.add("skill_bar", pill(color("#0c1120"), color("#1b2338"), color("#f0cf7a")), BAR)
    atlas.add("skill_bar_interrupt", pill(color("#3a0f12"), color("#5a1a1c"), color("#ff6a5a")), BAR)
    back = Canvas(64, 64)
    back.fill([rounded(1, 1, 62, 62, 14)], color("#131a2ce0"), color("#2a1430e0"))
    atlas.add("ckl_container_bg", back, [20, 20, 20, 20])
    # Health of a member's button, by job.
    for job, shade in enumerate(("#24daff", "#f94421", "#26cced", "#27ed42")):
        gauge = Canvas(64, 64)
        gauge.fill([rounded(1, 1, 62, 62, 12)], mix(color(shade), WHITE, 0.1), mix(color(shade), INK, 0.5))
        atlas.add(str(job), gauge, [18, 18, 18, 18])
    for name, top, bottom in (("star_on", "#ffe27a", "#f0a020"), ("star_off", "#4a5672", "#333d56")):
        atlas.add(name, icon([star(5, 0.5, 0.24, cy=0.54)], top, bottom, 56))
    atlas.add("energy", icon([GEM], "#a8f0ff", "#2f8fe0", 56))
    atlas.add("marker", icon([[(0.08, 0.2), (0.92, 0.2), (0.5, 0.86)]], "#fff0a0", "#f0b020", 56))
    skull = icon([disc(0.5, 0.42, 0.36), rounded(0.32, 0.62, 0.36, 0.26, 0.06)], "#ffffff", "#c8d0e0", 44)
    skull.fill([scaled(disc(x, 0.46, 0.09), 44) for x in (0.37, 0.63)], INK)
    atlas.add("elite", skull)
    for value in range(-6, 7):
        atlas.add(f"{'plus' if value > 0 else 'minus'}_{abs(value)}", die(value))
    save(atlas, "Atlas/BattleUI/BattleUIAtlas.png")

    font = Font(CONTENT / "fonts/DejaVuSans-Bold.ttf")
    count = Atlas(1024)
    for digit in "123":
        count.add(digit, write(font, digit, 230, 256, "#fff6cf", "#f0a53a"))
    count.add("go", write(font, "GO!", 200, 256, "#d8ffcf", "#3aa85a"))
    count.write(FOLDER, "CountDown", "pictures/ui")


def arc(x, y, radius, begin, end, width):
    """From one angle to the other, clockwise, as a band."""
    angles = [math.radians(begin + (end - begin) * i / 12) for i in range(13)]
    return ([(x + (radius + width / 2) * math.cos(a), y + (radius + width / 2) * math.sin(a)) for a in angles] +
            [(x + (radius - width / 2) * math.cos(a), y + (radius - width / 2) * math.sin(a)) for a in angles[::-1]])


def make_emoticons():
    atlas = Atlas(512)
    dots = [disc(0.34, 0.42, 0.07), disc(0.66, 0.42, 0.07)]
    blink = [arc(0.34, 0.46, 0.1, 200, 340, 0.06), arc(0.66, 0.46, 0.1, 200, 340, 0.06)]
    brows = [[(0.2, 0.26), (0.46, 0.36), (0.44, 0.43), (0.18, 0.33)], [(0.82, 0.33), (0.56, 0.43), (0.54, 0.36), (0.8, 0.26)]]
    faces = {
        "smile": ("#ffe27a", "#f0a830", dots + [arc(0.5, 0.52, 0.24, 20, 160, 0.07)]),
        "laugh": ("#ffe27a", "#f0a830", blink + [[(0.24, 0.56), (0.76, 0.56), (0.66, 0.78), (0.5, 0.84), (0.34, 0.78)]]),
        "sad": ("#a8d4ff", "#4a86d8", dots + [arc(0.5, 0.88, 0.22, 220, 320, 0.07)]),
        "angry": ("#ff9a7a", "#d83a28", brows + [disc(0.36, 0.5, 0.06), disc(0.64, 0.5, 0.06), rounded(0.32, 0.7, 0.36, 0.07, 0.03)]),
    }
    for size, suffix in ((36, ""), (88, "_big")):
        for name, (top, bottom, parts) in faces.items():
            canvas = Canvas(size, size)
            canvas.fill([scaled(disc(0.5, 0.5, 0.48), size)], INK)
            canvas.fill([scaled(disc(0.5, 0.5, 0.44), size)], color(top), color(bottom))
            canvas.fill([scaled(part, size) for part in parts], INK)
            atlas.add(name + suffix, canvas)
    save(atlas, "Atlas/Emotion/Emotion.png")


if __name__ == "__main__":
    make_frames()
    make_buffs()
    make_battle()
    make_emoticons()
