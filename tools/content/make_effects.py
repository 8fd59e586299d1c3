#!/usr/bin/env python3
"""Makes what skills and buffs show: pictures, materials, and content/templates/TavPrefabs/Effects and Auxiliary."""
import functools
import math
import random

from effects import (ASH, DUST, EMBER, FADE, FIRE, FLAT, FRONT, FROST, GOLD, GREEN, GROW, ICE, IN_AND_OUT, LURE, MARK, RED, RISING, SHRINK, STEEL,
                     SWELL, WAX, band, ground, lasting, material, node, particles, template, write)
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


def area(x, y):
    """Fuller towards its edge, which is sharp: who stands inside is hit."""
    r, _ = polar(x, y)
    return smooth((0.035 - abs(r - 0.93)) * 50) + (0.12 + 0.3 * r ** 3 if r < 0.93 else 0)


def warning(x, y):
    """The same in red, with a pale edge and pale ticks: not everybody sees red on grass."""
    r, turn = polar(x, y)
    ticks = smooth((0.05 - abs(r - 0.82)) * 30) * smooth((0.2 - abs((turn / math.pi * 12) % 1 - 0.5)) * 14)
    pale = max(smooth((0.02 - abs(r - 0.97)) * 80), ticks)
    return (*(color + (light - color) * pale for color, light in zip(RED, STEEL)), min(max(area(x, y), pale), 1))


def break_ground():
    """Jagged lines that run outwards and fork, as (x, y, x, y, width at each end)."""
    chance, lines = random.Random(11), []

    def run(x, y, turn, length, width, forks):
        steps = 4
        for i in range(steps):
            way = turn + chance.uniform(-0.55, 0.55)
            to_x, to_y = x + math.cos(way) * length / steps, y + math.sin(way) * length / steps
            lines.append((x, y, to_x, to_y, width * (1 - i / steps), width * (1 - (i + 1) / steps)))
            x, y = to_x, to_y
            if forks and i in (0, 1, 2):
                run(x, y, turn + chance.choice((-0.75, 0.75)), length * 0.42, width * 0.5, False)

    for i in range(8):
        run(0, 0, i * math.pi / 4 + chance.uniform(-0.25, 0.25), chance.uniform(0.8, 1), 0.05, True)
    return lines


CRACKS = break_ground()


@functools.lru_cache(1)
def cracks_along(y, reach):
    """Those that a row of the picture comes near."""
    return [crack for crack in CRACKS if abs(2 * y - crack[1] - crack[3]) <= abs(crack[3] - crack[1]) + 2 * (crack[4] + reach)]


def cracks(x, y, spread=0.0):
    """`spread` is how far their light reaches beyond them."""
    x, y = x * 2 - 1, 1 - y * 2
    reach = spread or 1 / 120
    depth = -reach  # in the crack that is nearest
    for x0, y0, x1, y1, start, end in cracks_along(y, reach):
        across, up = x1 - x0, y1 - y0
        if abs(2 * x - x0 - x1) > abs(across) + 2 * (start + reach):
            continue  # most are far away
        share = min(max(((x - x0) * across + (y - y0) * up) / (across * across + up * up), 0), 1)
        depth = max(depth, start + (end - start) * share - math.hypot(x - x0 - share * across, y - y0 - share * up))
    shown = smooth(1 + depth / spread) ** 2 if spread else smooth(0.5 + depth * 60)
    return shown * smooth((1 - math.hypot(x, y)) * 5)


def wave(x, y):
    """A front that runs outwards, sharp ahead and soft behind."""
    r, _ = polar(x, y)
    return smooth((0.97 - r) * 30) * max(r, 0) ** 9


AHEAD = math.radians(42)  # to either side: as far as the blow of a giant reaches who hits only what is before him


def ahead(x, y):
    """Ground that a blow to one side will hit: up in the picture is where its caster looks. The pale edge is for who sees no red on grass."""
    r, turn = polar(x, y)
    inside = min(0.97 - r, r * math.sin(AHEAD - abs(turn)) if abs(turn) < AHEAD + math.pi / 2 else -r)
    pale = smooth((0.018 - abs(inside - 0.018)) * 90)
    fill = 0.25 + 0.3 * r ** 3 + smooth((0.09 - inside) * 14) * 0.6 if inside > 0 else 0
    return (*(color + (light - color) * pale for color, light in zip(RED, STEEL)), min(max(fill, pale), 1))


def chip(x, y):
    """Of a broken stone."""
    x, y = x * 2 - 1, 1 - y * 2
    return smooth((0.72 - max(x * 0.9 + y * 0.5, -x * 0.8 + y * 0.7, -x * 0.5 - y * 0.95, x * 0.85 - y * 0.6)) * 20)


def medal(x, y):
    """A star with five points, as heroes have them."""
    r, turn = polar(x, y)
    turn = abs((turn - math.pi / 2 + math.pi / 5) % (math.pi * 0.4) - math.pi / 5)
    across, up, inner = r * math.cos(turn), r * math.sin(turn), 0.44
    to_x, to_y = inner * math.cos(math.pi / 5) - 0.94, inner * math.sin(math.pi / 5)
    return smooth(0.5 - (to_y * (across - 0.94) - to_x * up) / math.hypot(to_x, to_y) * 24)


def coin(x, y):
    """Seen half from the side."""
    r = math.hypot((x * 2 - 1) * 1.5, y * 2 - 1)
    return smooth((0.9 - r) * 16) * (1 - 0.45 * smooth((0.1 - abs(r - 0.62)) * 20))


for name, shape in (("Star", star), ("Slash", slash), ("Plus", plus), ("Flake", flake), ("ArrowShape", arrow),
                    ("Dash", dash), ("Circle", circle), ("Halo", halo), ("Area", area), ("Cracks", cracks),
                    ("Embers", lambda x, y: cracks(x, y, 0.035)), ("Wave", wave), ("Chip", chip), ("CoinShape", coin), ("Medal", medal)):
    picture("effects/" + name, {"Star": 64, "Plus": 64, "Dash": 64, "Chip": 32, "CoinShape": 32, "Cracks": 256}.get(name, 128), white(shape))

picture("effects/Warning", 256, warning)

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
    material("Ring" + name, "Halo", color, shader=MARK)
material("Warning", "Warning", alpha=0.8, shader=MARK)
material("Aim", "Area", STEEL, 0.7, shader=MARK)  # of heroes: nobody has to leave
material("CracksGold", "Cracks", GOLD, shader=MARK)
material("Cracks", "Cracks", (0.1, 0.07, 0.06), 0.85, shader=MARK)
material("EmbersGold", "Embers", (1.7, 1.05, 0.4), shader=MARK)  # brighter than white: it glows
material("EmbersFire", "Embers", (2, 0.75, 0.18), shader=MARK)
material("Wave", "Wave", (1, 0.93, 0.78), 0.8, shader=MARK)
material("Chip", "Chip", shader=FLAT)  # hard to the end, where soft ones fade
material("Medal", "Medal", shader=FLAT)
material("Coin", "CoinShape", shader=FLAT)
material("Flash", "Dot", shader=FRONT)
material("Flare", "Star", shader=FRONT, _EmissionGain=1.2)
picture("effects/WarningAhead", 256, ahead)
material("WarningAhead", "WarningAhead", alpha=0.85, shader=MARK)

# --- What hits.
BACK, UP, DOWN = (-25, 180, 0), (-90, 0, 0), (90, 0, 0)  # who is hit mostly looks at who hits him: sparks fly on behind him


def hit(name, color, size, *more):
    """It lights a body up for a tenth of a second, with what flies off."""
    template("Effects/" + name, children=[
        node("flash", particles(color, (size * 1.6,) * 2, (0.11, 0.11), look="Flash", alpha=0.62, burst=1, fade=((0, 1), (0.35, 0.9), (1, 0)))),
        node("flare", particles(STEEL, (size * 1.7, size * 2), (0.13, 0.15), look="Flare", burst=1, size=SWELL, rotations=[20, 70])),
        *more])


hit("Hit", STEEL, 1.2, node("sparks", particles(GOLD, (0.08, 0.15), (0.25, 0.5), (5, 10), burst=14, shape="Cone", shapeRadius=0.2, shapeAngle=38,
                                                stretch=0.05, gravityModifier=1), turn=BACK))
hit("HeavyHit", STEEL, 1.9,
    node("ring", particles(STEEL, (3.4, 3.4), (0.22, 0.22), look="Ring", alpha=0.8, burst=1, size=((0, 0.25), (1, 1)), fade=((0, 1), (1, 0)))),
    node("sparks", particles(GOLD, (0.12, 0.24), (0.35, 0.7), (7, 14), burst=26, shape="Cone", shapeRadius=0.3, shapeAngle=45, stretch=0.05,
                             gravityModifier=1), turn=BACK))
hit("FireHit", (1, 0.62, 0.25), 1.7,
    node("flames", particles(FIRE, (0.5, 0.95), (0.3, 0.65), (1.2, 3), look="Soft", alpha=0.9, end=EMBER, burst=16, shape="Sphere", shapeRadius=0.3,
                             gravityModifier=-0.3, size=SHRINK)),
    node("sparks", particles(GOLD, (0.06, 0.12), (0.4, 0.8), (3, 7), burst=16, shape="Sphere", shapeRadius=0.2, stretch=0.04, gravityModifier=0.5)))
hit("IceHit", ICE, 1.7,
    node("flakes", particles(FROST, (0.2, 0.4), (0.4, 0.8), (2.5, 5), look="Flake", burst=14, shape="Sphere", shapeRadius=0.3, rotations=[0, 360],
                             gravityModifier=0.4)),
    node("mist", particles(FROST, (1, 1.6), (0.5, 0.8), (0.5, 1.2), look="Smoke", alpha=0.45, burst=6, shape="Sphere", shapeRadius=0.3, size=GROW)))
template("Effects/Healed", children=[
    node("pluses", particles(GREEN, (0.18, 0.34), (0.7, 1), (0.9, 1.6), look="Plus", rate=22, seconds=0.7, **RISING, shapeRadius=0.5, fade=IN_AND_OUT),
         turn=UP),
    node("light", particles(GREEN, (2, 2), (0.6, 0.6), look="Soft", alpha=0.45, burst=1, fade=((0, 1), (1, 0))))])
# Where a heavy blow drives somebody into the ground.
template("Effects/Thud", children=[
    node("dust", particles(DUST, (0.7, 1.2), (0.5, 0.9), (1.6, 3.4), look="Smoke", alpha=0.55, burst=12, shape="Circle", shapeRadius=0.3, size=GROW),
         turn=UP, at=(0, 0.2, 0)),
    node("chips", particles((0.36, 0.31, 0.28), (0.08, 0.18), (0.4, 0.7), (2.5, 5), look="Chip", burst=9, shape="Cone", shapeRadius=0.3, shapeAngle=40,
                            rotations=[0, 360], gravityModifier=1.4, fade=((0, 1), (0.8, 1), (1, 0))), turn=UP)])

# --- What stays, until its buff or its effect ends.
lasting("Effects/Fire", particles(FIRE, (0.4, 0.7), (0.35, 0.7), (0.5, 1.2), look="Soft", alpha=0.9, end=EMBER, rate=45,
                                  shape="Sphere", shapeRadius=0.32, gravityModifier=-0.15, size=SHRINK),
        children=[node("core", particles(GOLD, (0.3, 0.5), (0.25, 0.4), (0.5, 1.2), alpha=0.8, rate=30, shape="Sphere",
                                         shapeRadius=0.2, gravityModifier=-0.15, size=SHRINK)),
                  node("sparks", particles(GOLD, (0.04, 0.07), (0.5, 0.9), (0.8, 2), rate=14, shape="Sphere",
                                           shapeRadius=0.35, gravityModifier=-0.15, stretch=0.03))])
lasting("Effects/Ice", particles(FROST, (0.18, 0.34), (0.5, 0.9), (0.1, 0.4), look="Flake", rate=18, shape="Sphere",
                                 shapeRadius=0.45, rotations=[0, 360], fade=IN_AND_OUT),
        children=[node("mist", particles(ICE, (0.6, 0.9), (0.8, 1.2), (0.1, 0.3), look="Smoke", alpha=0.22, rate=8,
                                         shape="Sphere", shapeRadius=0.3, fade=IN_AND_OUT))])
lasting("Effects/Heal", children=[
    node("pluses", particles(GREEN, (0.16, 0.3), (0.8, 1.2), (0.6, 1.1), look="Plus", rate=12, **RISING, shapeRadius=0.5, fade=IN_AND_OUT,
                             gravityModifier=-0.05), turn=UP),
    node("light", particles(GREEN, (1.1, 1.3), (0.7, 0.7), alpha=0.25, rate=3, fade=IN_AND_OUT))])
lasting("Effects/Shield", particles(ICE, (2.2, 2.3), (0.8, 0.8), look="Ring", alpha=0.5, rate=2.5, fade=IN_AND_OUT),
        children=[node("shine", particles(GOLD, (0.08, 0.14), (0.6, 1), rate=12, look="Star", shape="Sphere",
                                          shapeRadius=0.95, fade=IN_AND_OUT)),
                  node("body", particles(ICE, (1.9, 1.9), (0.9, 0.9), alpha=0.16, rate=3, fade=IN_AND_OUT))])
lasting("Effects/Stun", {"type": "Client.Rotate", "axis": [0, 1, 0], "rate": 240},
        children=[node(f"star{i}", particles(GOLD, (0.3, 0.34), (0.2, 0.2), look="Star", rate=12, fade=FADE),
                       at=(0.36 * math.sin(i * 2.094), 0.12, 0.36 * math.cos(i * 2.094))) for i in range(3)])
lasting("Effects/Rage", children=[
    ground("RingFire", 1.8, spin=90),
    node("flames", particles(RED, (0.22, 0.4), (0.4, 0.7), (1.2, 2.2), look="Soft", alpha=0.8, rate=34, **RISING,
                             shapeRadius=0.55, size=SHRINK, stretch=0.06), turn=UP)])
# Each goes its own way round the nest.
WASP = (0.95, 0.72, 0.12)


def wasps(count, far):
    return [node(f"ring{i}", {"type": "Client.Rotate", "axis": [0.2 * (i - 1), 1, 0.25 * (i % 2)], "rate": (170, -220, 260)[i]}, children=[
        node("wasps", particles(WASP, (0.08, 0.12), (0.5, 0.9), (0.4, 0.9), look="Soft", rate=count, shape="Sphere", shapeRadius=far, fade=IN_AND_OUT)),
        node("dark", particles((0.12, 0.09, 0.06), (0.07, 0.1), (0.5, 0.9), (0.4, 0.9), look="Soft", rate=count, shape="Sphere", shapeRadius=far, fade=IN_AND_OUT))])
            for i in range(3)]


template("Effects/WaspSwarm", children=[node("swarm", at=(0, 1, 0), children=wasps(9, 0.85))])
lasting("Effects/Stung", children=wasps(7, 0.5))
template("Effects/CandleFlame", children=[
    node("halo", particles(FIRE, (1.5, 1.7), (0.6, 0.7), alpha=0.3, rate=6, fade=IN_AND_OUT), at=(0, 1.85, 0)),
    node("sparks", particles(GOLD, (0.04, 0.07), (0.6, 1), (0.5, 1), rate=5, shape="Sphere", shapeRadius=0.08, gravityModifier=-0.1), at=(0, 2, 0))])
# What he stands in shines more than he does.
lasting("Effects/Candlelight", particles(GOLD, (2.6, 2.8), (0.9, 0.9), look="Ring", alpha=0.55, rate=2.2, fade=IN_AND_OUT), children=[
    ground("RingGold", 3.2, spin=30), node("glow", particles(FIRE, (2.4, 2.6), (0.9, 0.9), alpha=0.3, rate=3, fade=IN_AND_OUT)),
    node("motes", particles(GOLD, (0.06, 0.11), (0.8, 1.4), (0.3, 0.8), rate=16, shape="Sphere", shapeRadius=1, gravityModifier=-0.06, fade=IN_AND_OUT))])
# What is always round a guest who is nothing but fire, and round a moth as large as a door.
template("Effects/Ablaze", children=[
    node("flames", particles(FIRE, (0.35, 0.65), (0.4, 0.8), (0.7, 1.5), look="Soft", alpha=0.75, end=EMBER, rate=38, shape="Sphere", shapeRadius=0.38,
                             gravityModifier=-0.15, size=SHRINK), at=(0, 1, 0)),
    node("halo", particles(FIRE, (3, 3.4), (0.7, 0.8), alpha=0.22, rate=5, fade=IN_AND_OUT), at=(0, 1.2, 0)),
    node("sparks", particles(GOLD, (0.05, 0.09), (0.8, 1.4), (0.8, 1.8), rate=14, shape="Sphere", shapeRadius=0.5, gravityModifier=-0.12), at=(0, 1.3, 0))])
template("Effects/MothDust", particles(WAX, (0.05, 0.1), (1, 1.8), (0.1, 0.4), look="Soft", alpha=0.7, rate=9, shape="Sphere", shapeRadius=0.8,
                                       gravityModifier=0.03, fade=IN_AND_OUT), at=(0, 1.1, 0))
# Wax that runs down somebody, and sets.
lasting("Effects/Waxed", particles(WAX, (1.5, 1.7), (0.8, 0.9), look="Soft", alpha=0.34, rate=4, fade=IN_AND_OUT), children=[
    ground("RingPale", 1.8, 0.4, 0.4),
    node("drops", particles(WAX, (0.12, 0.22), (0.6, 0.9), (0.1, 0.3), look="Soft", rate=22, shape="Sphere", shapeRadius=0.5, gravityModifier=0.35,
                            size=SHRINK))])
# While its wings are open, what is behind them shines.
lasting("Effects/OpenWings", particles(GOLD, (1.6, 2), (0.4, 0.5), look="Star", alpha=0.8, rate=7, rotations=[0, 90], fade=IN_AND_OUT), children=[
    ground("RingGold", 2.6, 0.6, 0.3, spin=60),
    node("glow", particles(GOLD, (2.4, 2.8), (0.6, 0.7), alpha=0.4, rate=5, fade=IN_AND_OUT))])
# Round a well as far as its water reaches, and over whoever has some of it.
lasting("Effects/WellWater", children=[
    ground("RingIce", 16, 2, 0.8), # whose line runs at seven eighths of that
    node("drops", particles(ICE, (0.07, 0.13), (0.7, 1.1), (1, 2), look="Soft", rate=70, **RISING, shapeRadius=6.6, gravityModifier=0.25, fade=IN_AND_OUT), turn=UP),
    node("mist", particles(FROST, (1.6, 2.6), (1.6, 2.4), (0.1, 0.3), look="Smoke", alpha=0.14, rate=10, **RISING, shapeRadius=6, fade=IN_AND_OUT), turn=UP)])
lasting("Effects/Wet", particles(ICE, (0.08, 0.15), (0.4, 0.7), (0.2, 0.5), look="Soft", rate=16, shape="Sphere", shapeRadius=0.45, gravityModifier=0.5))
# A light goes before him, and he after it.
lasting("Effects/Lured", {"type": "Client.Rotate", "axis": [0, 1, 0], "rate": 100},
        children=[node("light", particles(LURE, (0.7, 0.9), (0.4, 0.5), rate=9, fade=IN_AND_OUT), at=(0, 0.2, 0.85)),
                  node("core", particles(STEEL, (0.22, 0.26), (0.3, 0.3), look="Soft", rate=12), at=(0, 0.2, 0.85)),
                  node("trail", particles(LURE, (0.1, 0.2), (0.9, 1.3), (0.05, 0.2), look="Soft", rate=26, shape="Sphere", shapeRadius=0.08,
                                          size=SHRINK), at=(0, 0.2, 0.85))])

# Over the fallen, as soon as the ground takes them back: they turn to ash.
template("Effects/Ashes", children=[
    node("cloud", particles(ASH, (0.9, 1.5), (0.9, 1.5), (0.1, 0.35), look="Smoke", alpha=0.45, rate=70, seconds=0.45, startDelay=1.55,
                            shape="Sphere", shapeRadius=0.7, gravityModifier=-0.02, size=GROW, fade=IN_AND_OUT), at=(0, 0.15, -0.75)),
    node("embers", particles(FIRE, (0.04, 0.09), (0.9, 1.8), (0.3, 0.9), rate=26, seconds=0.8, startDelay=1.7, shape="Sphere",
                             shapeRadius=0.6, gravityModifier=-0.08, fade=IN_AND_OUT), at=(0, 0.15, -0.75))])

# Where a giant comes down: his body first, then his arms and his head.
template("Effects/Rubble", children=[
    node(f"dust{i}", particles(DUST, (1.8, 3.2), (0.8, 1.5), (2.5, 6), look="Smoke", alpha=0.6, burst=16, startDelay=delay, shape="Circle", shapeRadius=1.6,
                               size=GROW), turn=UP, at=(0, 0.4, 0)) for i, delay in enumerate((0.56, 0.76))] + [
    node("chips", particles((0.42, 0.39, 0.36), (0.2, 0.5), (0.6, 1.1), (4, 8), look="Chip", burst=30, startDelay=0.58, shape="Cone", shapeRadius=1.8,
                            shapeAngle=45, rotations=[0, 360], gravityModifier=1.6), turn=UP)])

# --- What fills an area.
def blast(name, radius, embers, *more, dust=DUST, stones=(0.36, 0.31, 0.28)):
    """The ground breaks as far as the blow reaches: a front runs out, stones leap, cracks glow and stay dark for a while."""
    size, area = radius * 2, radius * radius
    lasting("Effects/" + name, children=[
        ground("Cracks", size, size * 0.3, 0.18, name="cracks", stays=(1.1, 1.9)),
        ground(embers, size, size * 0.3, 0.18, name="embers", stays=(0.12, 0.8)),
        ground("Wave", size * 1.1, 1, 0.12 + radius * 0.03, name="wave", stays=(round(0.1 + radius * 0.015, 2), round(0.16 + radius * 0.035, 2))),
        node("dust", particles(dust, (1.5, 2.8), (0.7, 1.4), (radius * 0.5, radius * 1.1), look="Smoke", alpha=0.7, burst=14 + round(area * 0.2),
                               shape="Circle", shapeRadius=1, size=GROW), turn=UP, at=(0, 0.4, 0)),
        node("chips", particles(stones, (0.2, 0.6), (0.5, 1), (4, 9), look="Chip", burst=14 + round(area * 0.5), **RISING, shapeRadius=radius * 0.85,
                                rotations=[0, 360], gravityModifier=1.6, fade=((0, 1), (0.85, 1), (1, 0))), turn=UP),
        *more])


blast("Shock", 6, "EmbersGold")
blast("Earthshock", 9, "EmbersGold",
      node("columns", particles(DUST, (1.8, 3), (0.7, 1.3), (2.5, 5), look="Smoke", alpha=0.6, burst=12, **RISING, shapeRadius=7, size=GROW), turn=UP))
# The same to one side: it breaks open from the giant outwards, wider and wider.
lasting("Effects/EarthshockAhead", children=[
    {**ground(look, size, size * 0.3, 0.1 + away * 0.03, name=f"{name}{i}", stays=stays), "position": [0, 0.04, away]}
    for i, (away, size) in enumerate(((1.8, 3), (4.1, 5.2), (6.5, 6.8)))
    for name, look, stays in (("cracks", "Cracks", (1.1, 1.9)), ("embers", "EmbersGold", (0.12, 0.8)))] + [
    part for i, (away, radius) in enumerate(((1.8, 1.1), (4, 2.3), (6.4, 3.1))) for part in (
        node(f"columns{i}", particles(DUST, (1.4, 2.6), (0.7, 1.3), (2.5, 5), look="Smoke", alpha=0.65, burst=4 + 4 * i, startDelay=0.05 * i, **RISING,
                                      shapeRadius=radius, size=GROW), turn=UP, at=(0, 0.3, away)),
        node(f"chips{i}", particles((0.36, 0.31, 0.28), (0.2, 0.6), (0.5, 1), (4, 9), look="Chip", burst=8 + 9 * i, startDelay=0.05 * i, **RISING,
                                    shapeRadius=radius, rotations=[0, 360], gravityModifier=1.6, fade=((0, 1), (0.85, 1), (1, 0))), turn=UP, at=(0, 0, away)))])
for name, radius in (("Meteor", 4), ("FireBlast", 9)):
    blast(name, radius, "EmbersFire",
          node("flash", particles(STEEL, (3 + radius,) * 2, (0.18, 0.18), look="Flash", alpha=0.8, burst=1, size=SHRINK), at=(0, 1, 0)),
          node("fire", particles(FIRE, (0.9, 1.9), (0.4, 0.9), (2, 3 + radius), look="Soft", alpha=0.9, end=EMBER, burst=50, shape="Cone",
                                 shapeRadius=0.4 * radius, shapeAngle=60, size=SHRINK), turn=UP),
          dust=(0.4, 0.33, 0.3), stones=(1, 0.6, 0.25))
# The end of a song that nobody has stopped: fire runs from the singer over the whole field, and embers rain after it.
lasting("Effects/AshStorm", children=[
    ground("EmbersFire", 16, 3, 0.3, name="embers", stays=(0.25, 1)),
    ground("Wave", 30, 2, 0.5, name="wave", stays=(0.35, 0.6)),
    node("flash", particles((1, 0.7, 0.35), (9, 9), (0.2, 0.2), look="Flash", alpha=0.8, burst=1, size=SHRINK), at=(0, 1.5, 0)),
    node("fire", particles(FIRE, (1.2, 2.4), (0.4, 0.8), (14, 24), look="Soft", alpha=0.9, end=EMBER, burst=90, shape="Circle", shapeRadius=0.6, size=SHRINK),
         turn=UP, at=(0, 0.5, 0)),
    node("ash", particles(ASH, (1.6, 3), (0.8, 1.5), (8, 17), look="Smoke", alpha=0.6, burst=50, shape="Circle", shapeRadius=0.8, size=GROW),
         turn=UP, at=(0, 0.8, 0)),
    node("rain", particles(FIRE, (0.1, 0.24), (0.7, 0.8), (9, 13), rate=130, seconds=0.9, startDelay=0.15, **RISING, shapeRadius=9, stretch=0.05,
                           fade=((0, 1), (1, 1))), turn=DOWN, at=(0, 8, 0))])
lasting("Effects/Arrows", children=[
    ground("RingPale", 7),
    node("rain", particles(STEEL, (0.09, 0.11), (0.5, 0.55), (15, 17), rate=46, **RISING, shapeRadius=3.3,
                           stretch=0.07, fade=((0, 1), (1, 1))), turn=DOWN, at=(0, 8, 0)),
    node("dust", particles(DUST, (0.25, 0.5), (0.25, 0.45), (0.3, 0.8), look="Smoke", alpha=0.5, rate=40,
                           **RISING, shapeRadius=3.3), turn=UP)])
# It begins with a column of fire, and burns on.
lasting("Effects/BurningField", children=[
    ground("Warning", 6),
    ground("EmbersFire", 6.4, 2, 0.2, name="embers"),
    node("flash", particles((1, 0.7, 0.35), (8, 8), (0.2, 0.2), look="Flash", alpha=0.8, burst=1, size=SHRINK), at=(0, 1.5, 0)),
    node("column", particles(FIRE, (1.3, 2.6), (0.45, 0.95), (5, 13), look="Soft", alpha=0.9, end=EMBER, burst=46, shape="Cone", shapeRadius=1.1,
                             shapeAngle=9, size=SHRINK), turn=UP),
    node("chips", particles((0.2, 0.14, 0.12), (0.2, 0.5), (0.6, 1.1), (5, 10), look="Chip", burst=20, shape="Cone", shapeRadius=1.5, shapeAngle=35,
                            rotations=[0, 360], gravityModifier=1.6), turn=UP),
    node("flames", particles(FIRE, (0.5, 0.9), (0.4, 0.8), (0.8, 1.8), look="Soft", alpha=0.85, end=EMBER, rate=90, **RISING,
                             shapeRadius=2.7, size=SHRINK), turn=UP),
    node("sparks", particles(GOLD, (0.05, 0.1), (0.6, 1.1), (1.2, 2.6), rate=40, **RISING, shapeRadius=2.7, stretch=0.03),
         turn=UP)])
# A server drives it: it fills, stands still, or ebbs.
write("models/Quake.animator", {
    "parameters": {"Speed": 1.0, "Dispappear": "trigger"},
    "clips": [{"name": "Fill", "length": 2.5, "tracks": {"fill": {"scale": [[0, 0.3, 1, 0.3], [2.5, 7, 1, 7]]}}},
              {"name": "Go", "length": 0.5, "tracks": {"fill": {"scale": [[0, 7, 1, 7], [0.5, 7, 0, 7]]}, "ground": {"scale": [[0, 7, 1, 7], [0.5, 7, 0, 7]]}}}],
    "layers": [{"name": "Base", "start": "Ani_Progress_State",
                "states": [{"name": "Ani_Progress_State", "clip": "Fill", "speedBy": "Speed", "transitions": [{"to": "Go", "when": {"Dispappear": "set"}}]},
                           {"name": "Go", "clip": "Go"}]}]})
template("Effects/Quake", {"type": "Engine.Animator", "controller": "models/Quake.animator"},
         children=[ground("Warning", 7), ground("EmbersFire", 0.3, name="fill")])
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
