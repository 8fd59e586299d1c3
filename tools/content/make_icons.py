#!/usr/bin/env python3
"""Draws the icons that the tables name: content/pictures/Png/ with skills, buffs and items."""
import math
import pathlib

from canvas import Canvas, color, disc, png, rounded, scaled

FOLDER = pathlib.Path(__file__).resolve().parents[2] / "content/pictures/Png"
PALE, DARK, GOLD, RED, GREEN = (color(c) for c in ("#f4efe2", "#1b2233", "#f2c14e", "#d9483b", "#6fbf5f"))
BLUE, ICE, FIRE, WOOD, IRON = (color(c) for c in ("#4f86d9", "#a8dcf5", "#f0803c", "#9a6a3c", "#9aa6b5"))
VIOLET = color("#a45ce6")


# Shapes are lists of points within 0 to 1, y down.
def circle(x, y, r):
    return disc(x, y, r)


def line(*points, width=0.08):
    """A stroke along the points, as one shape for each part."""
    shapes = []
    for (x1, y1), (x2, y2) in zip(points, points[1:]):
        length = math.hypot(x2 - x1, y2 - y1) or 1
        dx, dy = (x2 - x1) / length * width / 2, (y2 - y1) / length * width / 2
        shapes.append([(x1 - dy - dx, y1 + dx - dy), (x1 + dy - dx, y1 - dx - dy), (x2 + dy + dx, y2 - dx + dy),
                       (x2 - dy + dx, y2 + dx + dy)])
    return shapes


def star(points, outer, inner, x=0.5, y=0.5):
    return [(x + r * math.sin(a), y - r * math.cos(a))
            for i in range(points * 2) for r, a in [((outer, inner)[i % 2], i * math.pi / points)]]


def moved(shapes, dx=0.0, dy=0.0, size=1.0):
    return [[(0.5 + (x - 0.5) * size + dx, 0.5 + (y - 0.5) * size + dy) for x, y in shape] for shape in shapes]


SHIELD = [(0.5, 0.14), (0.8, 0.24), (0.78, 0.55), (0.66, 0.75), (0.5, 0.87), (0.34, 0.75), (0.22, 0.55), (0.2, 0.24)]
FLAME = [(0.5, 0.12), (0.62, 0.32), (0.74, 0.46), (0.74, 0.68), (0.62, 0.84), (0.38, 0.84), (0.26, 0.68), (0.28, 0.48),
         (0.38, 0.54), (0.42, 0.32)]
DROP = [(0.5, 0.3), (0.6, 0.5), (0.62, 0.66), (0.5, 0.76), (0.38, 0.66), (0.4, 0.5)]
BLADE = line((0.24, 0.78), (0.78, 0.2), width=0.1) + line((0.24, 0.54), (0.46, 0.78), width=0.08)
SNOW = [part for i in range(3) for a in [i * math.pi / 3] for part in
        line((0.5 - 0.34 * math.sin(a), 0.5 - 0.34 * math.cos(a)), (0.5 + 0.34 * math.sin(a), 0.5 + 0.34 * math.cos(a)),
             width=0.07)]
ARROW = line((0.2, 0.8), (0.74, 0.26), width=0.06) + [[(0.84, 0.16), (0.8, 0.4), (0.6, 0.2)]]
BOW = line((0.3, 0.16), (0.62, 0.26), (0.74, 0.5), (0.62, 0.74), (0.3, 0.84), width=0.08) + \
    line((0.3, 0.16), (0.3, 0.84), width=0.03)
CROSS = [rounded(0.42, 0.18, 0.16, 0.64, 0.02), rounded(0.18, 0.42, 0.64, 0.16, 0.02)]
RAYS = [star(12, 0.4, 0.27)]
EYE = [[(0.12, 0.5), (0.32, 0.3), (0.5, 0.25), (0.68, 0.3), (0.88, 0.5), (0.68, 0.7), (0.5, 0.75), (0.32, 0.7)]]
SLASH = line((0.24, 0.7), (0.56, 0.2), width=0.07)
BOTTLE = [[(0.42, 0.14), (0.58, 0.14), (0.58, 0.36), (0.76, 0.62), (0.72, 0.84), (0.28, 0.84), (0.24, 0.62),
                (0.42, 0.36)]]
DRINK = [[(0.32, 0.56), (0.68, 0.56), (0.72, 0.64), (0.69, 0.8), (0.31, 0.8), (0.28, 0.64)]]
BOAT = (line((0.62, 0.16), (0.34, 0.76), width=0.05), WOOD), ([[(0.12, 0.5), (0.88, 0.5), (0.72, 0.72), (0.28, 0.72)]], PALE)
WAVES = (line((0.1, 0.8), (0.3, 0.74), (0.5, 0.8), (0.7, 0.74), (0.9, 0.8), width=0.06), ICE)

# Name: the background's colour, then shapes with their colours from back to front.
SKILLS = {
    "Sword": (IRON, (BLADE, PALE)),
    "Dagger": (DARK, (moved(BLADE, size=0.75), PALE)),
    "Staff": (BLUE, (line((0.26, 0.84), (0.64, 0.3)), WOOD), ([circle(0.68, 0.24, 0.14)], GOLD)),
    "Bow": (GREEN, (BOW, PALE)),
    "Claw": (WOOD, (moved(SLASH, -0.08, 0.05) + moved(SLASH, 0.08, 0.05) + moved(SLASH, 0.24, 0.05), PALE)),
    "Shield": (BLUE, ([SHIELD], PALE), (moved([SHIELD], size=0.7), GOLD)),
    "Slam": (RED, ([star(8, 0.42, 0.2)], GOLD), (moved([SHIELD], size=0.5), PALE)),
    "Ranks": (BLUE, (moved([SHIELD], -0.2, 0, 0.6) + moved([SHIELD], 0.2, 0, 0.6), IRON),
                        (moved([SHIELD], 0, 0, 0.75), PALE)),
    "Cuts": (RED, (moved(SLASH, -0.1) + moved(SLASH, 0.08, 0.06) + moved(SLASH, 0.26, 0.12), PALE)),
    "Music": (GOLD, (line((0.4, 0.72), (0.4, 0.24), (0.74, 0.18), (0.74, 0.64), width=0.06) +
                     [circle(0.32, 0.72, 0.11), circle(0.66, 0.65, 0.11)], DARK)),
    "Step": (GOLD, ([circle(0.36, 0.62, 0.12), circle(0.36, 0.42, 0.07), circle(0.64, 0.44, 0.12), circle(0.64, 0.24, 0.07)], DARK)),
    "Heal": (GREEN, (CROSS, PALE)),
    "Lamp": (GREEN, (RAYS, GOLD), ([rounded(0.38, 0.34, 0.24, 0.32, 0.06)], PALE)),
    "Lure": (DARK, (RAYS, GREEN), ([rounded(0.38, 0.34, 0.24, 0.32, 0.06)], ICE)),
    "Vigil": (GREEN, ([rounded(0.42, 0.44, 0.16, 0.4, 0.02)], PALE), (moved([FLAME], 0, -0.22, 0.38), GOLD)),
    "Arrow": (GREEN, (ARROW, PALE)),
    "Rain": (GREEN, (moved(ARROW, -0.2, 0.04, 0.6) + moved(ARROW, 0.06, -0.12, 0.6) +
                        moved(ARROW, 0.18, 0.2, 0.6), PALE)),
    "Eye": (GREEN, (EYE, PALE), ([circle(0.5, 0.5, 0.14)], DARK)),
    "Fire": (RED, ([FLAME], FIRE), ([DROP], GOLD)),
    "Meteor": (DARK, (line((0.14, 0.14), (0.6, 0.6), width=0.22), FIRE), ([circle(0.62, 0.62, 0.2)], GOLD)),
    "Warmth": (FIRE, (RAYS, GOLD), ([circle(0.5, 0.5, 0.18)], PALE)),
    "Hush": (DARK, (line((0.3, 0.62), (0.7, 0.62), width=0.1), PALE), (line((0.5, 0.26), (0.5, 0.84), width=0.09), GOLD)),
    "Sting": (GOLD, (moved([circle(0.5, 0.5, 0.2)], 0, 0.06) + [[(0.4, 0.7), (0.6, 0.7), (0.5, 0.94)]], DARK),
                     (line((0.3, 0.5), (0.7, 0.5), width=0.07) + line((0.34, 0.64), (0.66, 0.64), width=0.06), GOLD), ([circle(0.5, 0.28, 0.11)], DARK),
                     (line((0.46, 0.42), (0.14, 0.3), width=0.1) + line((0.54, 0.42), (0.86, 0.3), width=0.1), PALE)),
    "Candle": (DARK, ([rounded(0.36, 0.46, 0.28, 0.42, 0.04)], PALE), (moved([FLAME], 0, -0.2, 0.5), GOLD)),
    "Wax": (WOOD, ([circle(0.5, 0.3, 0.16), rounded(0.24, 0.5, 0.52, 0.4, 0.12)], IRON),
            ([circle(0.5, 0.24, 0.17), rounded(0.2, 0.44, 0.6, 0.16, 0.08), rounded(0.26, 0.5, 0.1, 0.26, 0.05), rounded(0.46, 0.5, 0.1, 0.34, 0.05),
              rounded(0.66, 0.5, 0.09, 0.2, 0.04)], PALE)),
    "Moth": (DARK, ([[(0.48, 0.4), (0.1, 0.14), (0.06, 0.46), (0.3, 0.56)], [(0.52, 0.4), (0.9, 0.14), (0.94, 0.46), (0.7, 0.56)]], WOOD),
             ([[(0.48, 0.52), (0.2, 0.6), (0.28, 0.84), (0.48, 0.7)], [(0.52, 0.52), (0.8, 0.6), (0.72, 0.84), (0.52, 0.7)]], IRON),
             ([circle(0.24, 0.36, 0.08), circle(0.76, 0.36, 0.08)], GOLD), ([rounded(0.45, 0.28, 0.1, 0.5, 0.05)], PALE)),
    "Well": (BLUE, ([rounded(0.2, 0.56, 0.6, 0.32, 0.05)], IRON), (line((0.28, 0.56), (0.28, 0.26), width=0.07) + line((0.72, 0.56), (0.72, 0.26), width=0.07), WOOD),
             ([[(0.5, 0.08), (0.86, 0.3), (0.14, 0.3)]], RED), (moved([DROP], 0, -0.02, 0.7), ICE)),
    "Word": (DARK, ([rounded(0.18, 0.22, 0.64, 0.42, 0.1), [(0.34, 0.6), (0.54, 0.6), (0.3, 0.84)]], PALE)),
    "Mask": (DARK, (moved(EYE, size=0.95), IRON), ([circle(0.36, 0.5, 0.08), circle(0.64, 0.5, 0.08)], DARK)),
    "Ice": (BLUE, ([star(4, 0.4, 0.14)], ICE), ([star(4, 0.2, 0.08)], PALE)),
    "Breath": (BLUE, (line((0.16, 0.34), (0.7, 0.34), (0.8, 0.24)) + line((0.16, 0.52), (0.86, 0.52)) +
                      line((0.16, 0.7), (0.66, 0.7), (0.76, 0.8)), ICE)),
    "Snow": (BLUE, (SNOW, PALE)),
    "Morning": (FIRE, (RAYS, GOLD), ([rounded(0.04, 0.62, 0.92, 0.34, 0.06)], DARK)),
    "Ferryman": (BLUE, *BOAT, WAVES),
}
BUFFS = {
    "Burn": (RED, ([FLAME], GOLD)),
    "Freeze": (BLUE, (SNOW, PALE)),
    "Heal": (GREEN, (CROSS, PALE)),
    "Stung": (GOLD, (moved([circle(0.5, 0.5, 0.18)], 0, 0.02) + [[(0.38, 0.66), (0.62, 0.66), (0.5, 0.9)]], DARK), (line((0.3, 0.52), (0.7, 0.52), width=0.08), GOLD)),
    "Candlelit": (DARK, ([rounded(0.36, 0.46, 0.28, 0.4, 0.04)], PALE), (moved([FLAME], 0, -0.2, 0.5), GOLD)),
    "Lured": (DARK, ([star(8, 0.4, 0.2)], GREEN), ([circle(0.5, 0.5, 0.15)], PALE)),
    "Waxed": (WOOD, ([circle(0.5, 0.28, 0.16), rounded(0.2, 0.46, 0.6, 0.18, 0.08), rounded(0.26, 0.5, 0.12, 0.3, 0.05), rounded(0.46, 0.5, 0.12, 0.4, 0.05),
                      rounded(0.66, 0.5, 0.1, 0.24, 0.04)], PALE)),
    "Open": (GOLD, ([[(0.48, 0.4), (0.08, 0.12), (0.1, 0.5), (0.3, 0.86), (0.48, 0.66)], [(0.52, 0.4), (0.92, 0.12), (0.9, 0.5), (0.7, 0.86), (0.52, 0.66)]], RED)),
    "Wet": (BLUE, (moved([DROP], 0, -0.06, 1.5), ICE)),
    "Rage": (RED, ([star(5, 0.38, 0.16)], GOLD)),
    "Shield": (BLUE, ([SHIELD], PALE)),
    "Silence": (DARK, (line((0.26, 0.26), (0.74, 0.74), width=0.12) + line((0.74, 0.26), (0.26, 0.74), width=0.12), RED)),
    "Slow": (BLUE, ([[(0.3, 0.3), (0.7, 0.3), (0.5, 0.7)]], ICE)),
    "Stun": (DARK, ([star(5, 0.2, 0.08, 0.3, 0.4), star(5, 0.2, 0.08, 0.7, 0.4), star(5, 0.2, 0.08, 0.5, 0.7)], GOLD)),
}
ITEMS = {
    "Money/Coin": (WOOD, ([circle(0.5, 0.5, 0.32)], GOLD), ([circle(0.5, 0.5, 0.2)], FIRE)),
    "Money/Diamond": (DARK, ([[(0.3, 0.22), (0.7, 0.22), (0.88, 0.42), (0.5, 0.84), (0.12, 0.42)]], VIOLET),
                      ([[(0.4, 0.42), (0.6, 0.42), (0.5, 0.74)]], PALE)),
    "Money/Energy": (BLUE, ([[(0.58, 0.12), (0.24, 0.56), (0.46, 0.56), (0.4, 0.88), (0.76, 0.42), (0.54, 0.42)]], GOLD)),
    "Money/Experience": (BLUE, ([star(5, 0.38, 0.17)], GOLD)),
    "Money/Lesson": (GREEN, ([star(5, 0.38, 0.17)], GOLD)),
    "Other/Token": (RED, ([circle(0.5, 0.5, 0.34)], GOLD), (moved(CROSS, size=0.6), RED)),
    "Materials/Iron": (DARK, ([[(0.3, 0.34), (0.78, 0.34), (0.88, 0.66), (0.14, 0.66)]], IRON), ([[(0.34, 0.38),
                        (0.74, 0.38), (0.76, 0.46), (0.31, 0.46)]], PALE)),
    "Materials/Wood": (GREEN, (line((0.22, 0.7), (0.7, 0.3), width=0.2), WOOD), ([circle(0.72, 0.29, 0.09)], PALE)),
    "Materials/Thread": (DARK, ([rounded(0.32, 0.26, 0.36, 0.48, 0.04)], IRON),
                        ([rounded(0.26, 0.18, 0.48, 0.1, 0.03), rounded(0.26, 0.72, 0.48, 0.1, 0.03)], WOOD)),
    "Materials/Ferryman": (DARK, ([circle(0.5, 0.5, 0.38)], BLUE), *BOAT, WAVES),
    "Materials/Smith": (DARK, ([circle(0.5, 0.5, 0.38)], IRON), (line((0.5, 0.36), (0.5, 0.82), width=0.1), WOOD),
                        ([rounded(0.24, 0.22, 0.52, 0.2, 0.03)], DARK)),
    "Materials/Star": (BLUE, ([star(5, 0.4, 0.17)], GOLD), ([star(5, 0.2, 0.085)], PALE)),
    "Materials/River": (DARK, ([circle(0.5, 0.5, 0.34)], BLUE), (moved(WAVES[0], 0, -0.34, 0.56) + moved(WAVES[0], 0, -0.16, 0.56), ICE)),
    "Materials/Ember": (DARK, ([circle(0.5, 0.5, 0.34)], RED), (moved([FLAME], size=0.6), GOLD)),
    "Materials/Mountain": (DARK, ([circle(0.5, 0.5, 0.34)], GREEN), ([[(0.24, 0.64), (0.44, 0.3), (0.56, 0.5), (0.62, 0.42),
                        (0.76, 0.64)]], PALE)),
    "Consumable/Draught1": (DARK, (BOTTLE, PALE), (DRINK, GREEN)),
    "Consumable/Draught2": (DARK, (BOTTLE, PALE), (DRINK, BLUE)),
    "Consumable/Draught3": (DARK, (BOTTLE, PALE), (DRINK, RED)),
    "Consumable/Chest": (DARK, ([rounded(0.16, 0.28, 0.68, 0.5, 0.06)], WOOD),
                        ([rounded(0.16, 0.46, 0.68, 0.06, 0.01), rounded(0.43, 0.42, 0.14, 0.18, 0.03)], GOLD)),
    "Equipment/Sword": (IRON, (BLADE, PALE)),
    "Equipment/Coat": (WOOD, ([[(0.36, 0.18), (0.64, 0.18), (0.88, 0.36), (0.76, 0.48), (0.7, 0.42), (0.72, 0.84),
                        (0.28, 0.84), (0.3, 0.42), (0.24, 0.48), (0.12, 0.36)]], PALE)),
    "Equipment/Helmet": (IRON, ([rounded(0.24, 0.18, 0.52, 0.64, 0.24)], PALE),
                        ([rounded(0.3, 0.44, 0.4, 0.1, 0.02), rounded(0.46, 0.44, 0.08, 0.36, 0.01)], DARK)),
    "Equipment/Boots": (WOOD, ([[(0.34, 0.16), (0.58, 0.16), (0.58, 0.58), (0.82, 0.7), (0.82, 0.82),
                        (0.34, 0.82)]], PALE)),
    "Equipment/Ring": (DARK, ([circle(0.5, 0.58, 0.26)], GOLD), ([circle(0.5, 0.58, 0.17)], DARK),
                        ([star(4, 0.14, 0.1, 0.5, 0.26)], ICE)),
    "Equipment/Charm": (DARK, (line((0.24, 0.14), (0.5, 0.5), (0.76, 0.14), width=0.05), GOLD),
                        ([circle(0.5, 0.62, 0.19)], GOLD), ([circle(0.5, 0.62, 0.11)], GREEN)),
}


def paint(size, shapes, is_round=False):
    canvas = Canvas(size, size)
    background, *layers = shapes
    plate = disc(size / 2, size / 2, size / 2 - 1) if is_round else rounded(1, 1, size - 2, size - 2, size / 8)
    canvas.fill([plate], tuple(min(1, c * 1.15) for c in background[:3]) + (1,),
                tuple(c * 0.6 for c in background[:3]) + (1,))
    for polygons, tint in layers:
        canvas.fill([clockwise(scaled(polygon, size)) for polygon in polygons], tint,
                tuple(c * 0.85 for c in tint[:3]) + (1,))
    return canvas


def draw(path, size, shapes, is_round=False):
    file = FOLDER / (path + ".png")
    file.parent.mkdir(parents=True, exist_ok=True)
    png(file, size, size, paint(size, shapes, is_round).pixels)


def clockwise(points):
    """Shapes that overlap add up only when they turn the same way."""
    area = sum(a[0] * b[1] - b[0] * a[1] for a, b in zip(points, points[1:] + points[:1]))
    return points if area > 0 else points[::-1]


if __name__ == "__main__":
    for name, shapes in SKILLS.items():
        draw("Skills/" + name, 128, shapes)
    for name, shapes in BUFFS.items():
        draw("Buffs/" + name, 64, shapes, is_round=True)
    for name, shapes in ITEMS.items():
        draw("Items/" + name, 128, shapes)
