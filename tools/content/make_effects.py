#!/usr/bin/env python3
"""Makes what skills and buffs show: pictures, materials, and content/templates/TavPrefabs/Effects and Auxiliary."""
import math

from effects import (ASH, DUST, EMBER, FADE, FIRE, FLAT, FROST, GOLD, GREEN, GROW, ICE, IN_AND_OUT, RED, RISING, SHRINK, STEEL,
                     SWELL, band, ground, material, node, particles, template, write)
from texture import picture, smooth


# --- Pictures: white shapes, which materials and particles colour.
def polar(x, y):
    x, y = x * 2 - 1, 1 - y * 2
    return math.hypot(x, y), math.atan2(x, y)


def white(shape):
    return lambda x, y: (1, 1, 1, min(max(shape(x, y), 0), 1))


def star(x, y):
    """Four thin rays."""
    x, y = abs(x * 2 - 1), abs(y * 2 - 1)
    return smooth(1 - math.hypot(x, y)) * (0.05 / (0.05 + x * y * 6)) + smooth(1 - math.hypot(x, y) * 4)


def slash(x, y):
    """A crescent, as a blade leaves it: thick in the middle, sharp outside."""
    r, turn = polar(x, y)
    along = 1 - abs(turn) / 1.5
    return smooth(along * 1.6) * smooth((r - 0.86 + 0.45 * max(along, 0)) * 4) * smooth((0.92 - r) * 18)


def plus(x, y):
    x, y = abs(x * 2 - 1), abs(y * 2 - 1)
    return smooth((0.72 - max(x, y)) * 8) * smooth((0.24 - min(x, y)) * 10) + 0.35 * smooth(1 - math.hypot(x, y))


def flake(x, y):
    r, turn = polar(x, y)
    arm = abs((turn + math.pi / 6) % (math.pi / 3) - math.pi / 6) * r
    twig = abs(abs(r - 0.55) - arm) if arm < 0.22 else 1
    return smooth((0.9 - r) * 8) * max(smooth((0.07 - arm) * 25), smooth((0.06 - twig) * 25))


def arrow(x, y):
    """Along the picture's height, its point up."""
    x, y = abs(x * 2 - 1), 1 - y
    shaft = smooth((0.07 - x) * 30) if 0.08 < y < 0.85 else 0
    head = smooth((0.32 * (0.98 - y) / 0.2 - x) * 12) if 0.78 < y < 0.98 else 0
    feather = smooth((0.2 - abs(x - (0.2 - y) * 0.6)) * 9) if 0.06 < y < 0.24 else 0
    return max(shaft, head, feather)


def dash(x, y):
    """One stroke and one gap, soft at the sides."""
    return smooth((0.3 - abs(x - 0.5)) * 14) * smooth((0.5 - abs(y - 0.5)) * 5)


def circle(x, y):
    """Of dashes."""
    r, turn = polar(x, y)
    return smooth((0.06 - abs(r - 0.84)) * 30) * smooth((0.3 - abs((turn / math.pi * 8) % 1 - 0.5)) * 14)


def halo(x, y):
    """A ring that shines inwards."""
    r, _ = polar(x, y)
    return smooth((0.07 - abs(r - 0.88)) * 20) + (0.5 * r ** 5 if r < 0.88 else 0)


def warning(x, y):
    """Fuller towards its edge, which is sharp: who stands inside is hit."""
    r, turn = polar(x, y)
    edge = smooth((0.035 - abs(r - 0.93)) * 50)
    ticks = smooth((0.05 - abs(r - 0.82)) * 30) * smooth((0.2 - abs((turn / math.pi * 12) % 1 - 0.5)) * 14)
    return edge + 0.7 * ticks + (0.12 + 0.3 * r ** 3 if r < 0.93 else 0)


def burst(x, y):
    """Cracks that run outwards."""
    r, turn = polar(x, y)
    crack = abs(((turn + 0.35 * math.sin(r * 9)) / math.pi * 4.5) % 1 - 0.5)
    return smooth(1 - r) * (0.25 + smooth((0.13 * (1.1 - r) - crack) * 20)) + smooth((0.05 - abs(r - 0.9)) * 22) * 0.8


for name, shape in (("Star", star), ("Slash", slash), ("Plus", plus), ("Flake", flake), ("ArrowShape", arrow),
                    ("Dash", dash), ("Circle", circle), ("Halo", halo), ("Warning", warning), ("Cracks", burst)):
    picture("effects/" + name, 64 if name in ("Star", "Plus", "Dash") else 128, white(shape))

# --- Materials. Those on the ground have their colour, the others take their particles'.
for name in ("Star", "Slash", "Plus", "Flake"):
    material(name, name)
material("Ring", "Ring")
material("Soft", "Dot")
material("ArrowShape", "ArrowShape")
for name, color in (("Green", GREEN), ("Red", RED)):
    material("Dash" + name, "Dash", color, shader=FLAT, _MainTex_ST=[8, 1, 0, 0])
    material("Circle" + name, "Circle", color, shader=FLAT)
for name, color in (("Red", RED), ("Gold", GOLD), ("Green", GREEN), ("Fire", FIRE), ("Ice", ICE), ("Pale", STEEL)):
    material("Ring" + name, "Halo", color, shader=FLAT)
material("Warning", "Warning", RED, 0.8, shader=FLAT)
material("Aim", "Warning", STEEL, 0.7, shader=FLAT)  # the same, of heroes: nobody has to leave
material("CracksGold", "Cracks", GOLD, shader=FLAT)
material("CracksFire", "Cracks", FIRE, shader=FLAT)

# --- What hits.
template("Effects/Hit", particles(STEEL, (1.5, 1.9), (0.18, 0.22), look="Star", burst=1, size=SWELL,
                                  rotations=[0, 90]),
         children=[node("sparks", particles(GOLD, (0.08, 0.16), (0.25, 0.5), (4, 8), burst=16, shape="Sphere",
                                            shapeRadius=0.15, stretch=0.06, gravityModifier=0.8)),
                   node("flash", particles(GOLD, (0.9, 1.1), (0.1, 0.12), look="Soft", alpha=0.7, burst=1))])
template("Effects/Fire", particles(FIRE, (0.4, 0.7), (0.35, 0.7), (0.5, 1.2), look="Soft", alpha=0.9, end=EMBER, rate=45,
                                   shape="Sphere", shapeRadius=0.32, gravityModifier=-0.15, size=SHRINK),
         children=[node("core", particles(GOLD, (0.3, 0.5), (0.25, 0.4), (0.5, 1.2), alpha=0.8, rate=30, shape="Sphere",
                                          shapeRadius=0.2, gravityModifier=-0.15, size=SHRINK)),
                   node("sparks", particles(GOLD, (0.04, 0.07), (0.5, 0.9), (0.8, 2), rate=14, shape="Sphere",
                                            shapeRadius=0.35, gravityModifier=-0.15, stretch=0.03))])
template("Effects/Ice", particles(FROST, (0.18, 0.34), (0.5, 0.9), (0.1, 0.4), look="Flake", rate=18, shape="Sphere",
                                  shapeRadius=0.45, rotations=[0, 360], fade=IN_AND_OUT),
         children=[node("mist", particles(ICE, (0.6, 0.9), (0.8, 1.2), (0.1, 0.3), look="Smoke", alpha=0.22, rate=8,
                                          shape="Sphere", shapeRadius=0.3, fade=IN_AND_OUT))])
template("Effects/Heal", particles(GREEN, (0.16, 0.3), (0.8, 1.2), (0.6, 1.1), look="Plus", rate=12, **RISING,
                                   shapeRadius=0.5, fade=IN_AND_OUT, gravityModifier=-0.05),
         turn=(-90, 0, 0), children=[node("light", particles(GREEN, (1.1, 1.3), (0.7, 0.7), alpha=0.25, rate=3,
                                                             fade=IN_AND_OUT))])

# --- What stays.
template("Effects/Shield", particles(ICE, (2.2, 2.3), (0.8, 0.8), look="Ring", alpha=0.5, rate=2.5, fade=IN_AND_OUT),
         children=[node("shine", particles(GOLD, (0.08, 0.14), (0.6, 1), rate=12, look="Star", shape="Sphere",
                                           shapeRadius=0.95, fade=IN_AND_OUT)),
                   node("body", particles(ICE, (1.9, 1.9), (0.9, 0.9), alpha=0.16, rate=3, fade=IN_AND_OUT))])
template("Effects/Stun", {"type": "Client.Rotate", "axis": [0, 1, 0], "rate": 240},
         children=[node(f"star{i}", particles(GOLD, (0.3, 0.34), (0.2, 0.2), look="Star", rate=12, fade=FADE),
                        at=(0.36 * math.sin(i * 2.094), 0.12, 0.36 * math.cos(i * 2.094))) for i in range(3)])
template("Effects/Rage", children=[
    ground("RingFire", 1.8, spin=90),
    node("flames", particles(RED, (0.22, 0.4), (0.4, 0.7), (1.2, 2.2), look="Soft", alpha=0.8, rate=34, **RISING,
                             shapeRadius=0.55, size=SHRINK, stretch=0.06), turn=(-90, 0, 0))])

# Over the fallen, as soon as the ground takes them back: they turn to ash.
template("Effects/Ashes", children=[
    node("cloud", particles(ASH, (0.9, 1.5), (0.9, 1.5), (0.1, 0.35), look="Smoke", alpha=0.45, rate=70, seconds=0.45, startDelay=1.55,
                            shape="Sphere", shapeRadius=0.7, gravityModifier=-0.02, size=GROW, fade=IN_AND_OUT), at=(0, 0.15, -0.75)),
    node("embers", particles(FIRE, (0.04, 0.09), (0.9, 1.8), (0.3, 0.9), rate=26, seconds=0.8, startDelay=1.7, shape="Sphere",
                             shapeRadius=0.6, gravityModifier=-0.08, fade=IN_AND_OUT), at=(0, 0.15, -0.75))])

# --- What fills an area.
template("Effects/Shock", children=[
    ground("CracksGold", 7, 1, 0.25),
    node("dust", particles(DUST, (0.7, 1.3), (0.5, 1), (2, 5), look="Smoke", alpha=0.5, burst=40, shape="Circle",
                           shapeRadius=1, size=GROW), turn=(-90, 0, 0), at=(0, 0.3, 0)),
    node("stones", particles(GOLD, (0.06, 0.12), (0.4, 0.8), (3, 7), burst=30, shape="Cone", shapeRadius=1.5,
                             shapeAngle=40, gravityModifier=1, stretch=0.04), turn=(-90, 0, 0))])
template("Effects/Arrows", children=[
    ground("RingPale", 7),
    node("rain", particles(STEEL, (0.09, 0.11), (0.5, 0.55), (15, 17), rate=46, **RISING, shapeRadius=3.3,
                           stretch=0.07, fade=((0, 1), (1, 1))), turn=(90, 0, 0), at=(0, 8, 0)),
    node("dust", particles(DUST, (0.25, 0.5), (0.25, 0.45), (0.3, 0.8), look="Smoke", alpha=0.5, rate=40,
                           **RISING, shapeRadius=3.3), turn=(-90, 0, 0))])
template("Effects/BurningField", children=[
    ground("Warning", 6),
    node("flames", particles(FIRE, (0.5, 0.9), (0.4, 0.8), (0.8, 1.8), look="Soft", alpha=0.85, end=EMBER, rate=90, **RISING,
                             shapeRadius=2.7, size=SHRINK), turn=(-90, 0, 0)),
    node("sparks", particles(GOLD, (0.05, 0.1), (0.6, 1.1), (1.2, 2.6), rate=40, **RISING, shapeRadius=2.7, stretch=0.03),
         turn=(-90, 0, 0))])
template("Effects/Meteor", children=[
    ground("CracksFire", 8, 2, 0.25),
    node("flash", particles(STEEL, (7, 7), (0.25, 0.25), burst=1, size=SHRINK), at=(0, 1, 0)),
    node("fire", particles(FIRE, (0.9, 1.9), (0.4, 0.9), (2, 6), look="Soft", alpha=0.9, end=EMBER, burst=60, shape="Cone",
                           shapeRadius=1.6, shapeAngle=60, size=SHRINK), turn=(-90, 0, 0)),
    node("stones", particles(GOLD, (0.08, 0.16), (0.5, 1.1), (5, 10), burst=40, shape="Cone", shapeRadius=1,
                             shapeAngle=55, gravityModifier=1, stretch=0.05), turn=(-90, 0, 0)),
    node("smoke", particles(DUST, (1.5, 2.4), (0.9, 1.6), (0.6, 1.6), look="Smoke", alpha=0.4, burst=16,
                            shape="Circle", shapeRadius=2.2, size=GROW), turn=(-90, 0, 0), at=(0, 0.5, 0))])
# A server drives it: it fills, stands still, or ebbs.
write("models/Quake.animator", {
    "parameters": {"Speed": 1.0},
    "clips": [{"name": "Fill", "length": 2.5, "tracks": {"fill": {"scale": [[0, 0.3, 1, 0.3], [2.5, 7, 1, 7]]}}}],
    "layers": [{"name": "Base", "start": "Ani_Progress_State",
                "states": [{"name": "Ani_Progress_State", "clip": "Fill", "speedBy": "Speed"}]}]})
template("Effects/Quake", {"type": "Engine.Animator", "controller": "models/Quake.animator"},
         children=[ground("Warning", 7), ground("CracksFire", 0.3, name="fill")])
template("Effects/Frost", children=[
    node("breath", particles(FROST, (0.7, 1.3), (0.7, 1), (6, 9), look="Smoke", alpha=0.45, rate=70, seconds=0.8,
                             shape="Cone", shapeRadius=0.2, shapeAngle=38, size=GROW), at=(0, 0.9, 0)),
    node("flakes", particles(FROST, (0.14, 0.3), (0.6, 1), (5, 9), look="Flake", rate=60, seconds=0.8, shape="Cone",
                             shapeRadius=0.2, shapeAngle=40, rotations=[0, 360]), at=(0, 0.9, 0))])

# --- Whom a skill is meant for.
for side in ("green", "red"):
    look = side.capitalize()
    template(f"Auxiliary/ant_line_{side}", {"type": "TavGamePlay.LineRenderController"},
             band("Dash" + look, (1, 1, 1), 0.16))
    template(f"Auxiliary/ant_circle_{side}", children=[ground("Circle" + look, 1.6, spin=40)])
    # Under the hero who casts: red would tell him to leave.
    template(f"Auxiliary/cast_skill_hint_{side}", children=[ground("RingGreen" if side == "green" else "RingPale", 2.2, 0.6, 0.4)])
template("Auxiliary/lock_target_circle", children=[ground("RingRed", 2, 3.4, 0.35, spin=60)])

# --- Who comes from above, and who jumps to another place.
template("Auxiliary/birth_particle", children=[
    ground("RingGold", 2.6, 0.4, 0.3),
    node("dust", particles(DUST, (0.4, 0.8), (0.4, 0.7), (1.2, 2.4), look="Smoke", alpha=0.5, burst=18, shape="Circle",
                           shapeRadius=0.4, size=GROW), turn=(-90, 0, 0), at=(0, 0.2, 0)),
    node("light", particles(GOLD, (0.08, 0.16), (0.4, 0.8), (2, 4), burst=16, **RISING, shapeRadius=0.5, stretch=0.05),
         turn=(-90, 0, 0))])
template("Auxiliary/chuansong", children=[
    ground("RingGold", 0.4, 2.2, 0.3),
    node("light", particles(ICE, (0.1, 0.2), (0.4, 0.7), (2, 3.5), burst=20, **RISING, shapeRadius=0.4, stretch=0.05),
         turn=(-90, 0, 0))])
template("Auxiliary/shanguang", particles(STEEL, (0.5, 0.7), (0.3, 0.4), look="Star", burst=1, size=SWELL, rotations=[0, 90]))
# Who leaves without falling: light closes round him, and he is gone when it has.
template("Auxiliary/AvatarDisappearEffect", children=[
    ground("RingIce", 0.2, 2.4, 2.5),
    node("light", particles(FROST, (0.1, 0.22), (0.7, 1.1), (1.6, 2.8), rate=46, seconds=2.3, **RISING, shapeRadius=0.7, stretch=0.05,
                            fade=IN_AND_OUT), turn=(-90, 0, 0)),
    node("body", particles(ICE, (1.6, 2.1), (0.5, 0.6), alpha=0.3, rate=10, seconds=2.3, fade=IN_AND_OUT), at=(0, 0.9, 0))])
# Under whoever speaks.
template("Auxiliary/guangquan", children=[ground("RingGold", 1.5, spin=40)])
# What a fallen one lets go, where the player may earn something.
template("Auxiliary/coin_drop", particles(GOLD, (0.12, 0.2), (0.7, 1.1), (2.5, 4.5), burst=14, shape="Cone", shapeRadius=0.15,
                                          shapeAngle=35, gravityModifier=1.2, rotations=[0, 360]), turn=(-90, 0, 0))
