"""What gives a place its name: the burnt mill, the chapel above its steps, the watch fire. Their fronts look along -z; the camera sees them
from there, and little of what is higher than four metres."""
import math

from effects import GROW, SHRINK, node, particles
from make_scenery import GLOW, SLATE, STONE, WINDOW, WOOD, mix, new, save, save_template
from stair import Sheet

CHAR, SOOT, CLOTH, EMBER = (0.13, 0.11, 0.11), (0.3, 0.28, 0.27), (0.72, 0.64, 0.5), (0.95, 0.4, 0.12, 0)
SNOW, WALL, FLAME = (0.84, 0.89, 0.95), (0.62, 0.6, 0.6), (1, 0.72, 0.34, 0)
CANVAS, BANNER = (0.5, 0.43, 0.32), (0.5, 0.14, 0.12)
# How far around each no tree grows, as all of it shall be seen.
ROOM = {"Mill": 7.5, "Barn": 6.5, "Chapel": 9, "Belfry": 6, "Watch": 5.5, "FerryHut": 6, "Punt": 3, "Hives": 5.5, "HarvestWagon": 4, "Chandlery": 7, "DippingFrame": 5.5,
        "SluiceHouse": 6, "Weir": 8, "LitHouse0": 6, "LitHouse1": 6, "LitHouse2": 6, "WashingLine": 3, "Well": 3.5, "NewMill": 8}


def beam(model, start, end, thick, colour):
    """From one place to another."""
    model.tube([(start, thick, thick, "all"), (end, thick * 0.9, thick * 0.9, "all")], colour, 4, 0.5)


def ring_of(model, centre, radius, thick, deep, count, colour, gaps=()):
    """A wheel's rim, upright, its axle along z."""
    x, y, z = centre
    for i in range(count):
        if i not in gaps:
            angle = (i + 0.5) / count * 360
            a = math.radians(angle)
            model.block((x + math.sin(a) * radius, y + math.cos(a) * radius, z), (2 * math.pi * radius / count * 1.06, thick, deep), colour, "all", (0, 0, -angle))


def make_mill():
    """A round tower, open to the sky, and what was in it: its sails lean where they fell, beside the great wheel."""
    mill = new(41)
    sides, heights = 12, (3.4, 4.4, 5.2, 5.4, 4.9, 5.6, 4.7, 3.9, 2.6, 1.5, 1.2, 2.2)
    for i, high in enumerate(heights):
        angle = 360 / sides * i
        a = math.radians(angle)
        courses = max(round(high / 0.65), 1)
        for k in range(courses):
            radius = 2.7 - k * 0.05
            colour = mix([part * (1.12 if (i + k) % 3 else 0.95) for part in WALL], SOOT, (k + (i % 3) * 0.5 - 2.5) / 3)  # black where the fire came out
            mill.block((math.sin(a) * radius, 0.65 * k + 0.2, math.cos(a) * radius), (1.5 - k * 0.02, 0.66, 0.6), colour, "all", (0, angle, 0))
    for start, end, thick in (((-1.6, 0, -0.6), (-2.5, 5.2, 0.5), 0.15), ((1.4, 0, 0.8), (0.4, 5.9, 1.2), 0.16), ((-2, 3.2, 0.6), (2, 3.5, 0.9), 0.14),
                              ((0.4, 0, 0), (2.9, 3.4, -1.6), 0.15), ((-0.6, 0.2, 1), (-0.2, 5, -1.4), 0.14)):
        beam(mill, start, end, thick, CHAR)
    mill.block((0.9, 0.8, -1.9), (1.2, 1.5, 0.1), GLOW, "all", (0, -20, 0))  # somebody is living there

    # The sails: four arms, each a ladder, with what is left of the cloth.
    hub, lean = (-1.1, 2.9, -3.2), 12

    def at(angle, along, aside, out=0.0):
        a = math.radians(angle)
        x, y = math.sin(a) * along + math.cos(a) * aside, math.cos(a) * along - math.sin(a) * aside
        return hub[0] + x, hub[1] + y * math.cos(math.radians(lean)), hub[2] + y * math.sin(math.radians(lean)) - out
    for angle, long in ((38, 3.7), (128, 2.5), (218, 2.7), (308, 3.5)):
        beam(mill, at(angle, 0, 0), at(angle, long, 0), 0.12, CHAR)
        beam(mill, at(angle, 0.8, 0.75), at(angle, long - 0.2, 0.75), 0.05, CHAR)
        for k in range(int((long - 0.7) / 0.42)):
            beam(mill, at(angle, 0.9 + 0.42 * k, -0.05), at(angle, 0.9 + 0.42 * k, 0.8), 0.045, CHAR)
        rag = [at(angle, along, aside, 0.06) for along, aside in ((1.1, 0.05), (1.2, 0.72), (long - 0.9, 0.7), (long - 0.5, 0.3), (long - 1.3, 0.05))]
        for out in (-1, 1):
            mill.face([(corner, {"all": 1}) for corner in rag], CLOTH if angle % 4 else SOOT, (hub[0], hub[1], hub[2] + out))
    mill.tube([(at(0, 0, 0, -0.2), 0.3, 0.3, "all"), (at(0, 0, 0, 0.3), 0.26, 0.26, "all")], SOOT, 8)

    # The great wheel and the millstones.
    wheel = (3.5, 1.45, -2.9)
    ring_of(mill, wheel, 1.4, 0.24, 0.26, 14, WOOD, (2, 3))
    for i in range(14):
        if i not in (1, 2, 3):
            a = math.radians((i + 0.5) / 14 * 360)
            mill.block((wheel[0] + math.sin(a) * 1.62, wheel[1] + math.cos(a) * 1.62, wheel[2]), (0.18, 0.24, 0.2), CHAR, "all", (0, 0, -math.degrees(a)))
    for angle in (15, 75, 135):
        mill.block(wheel, (0.2, 2.6, 0.14), CHAR if angle > 100 else WOOD, "all", (0, 0, angle))
    mill.tube([((wheel[0], wheel[1], wheel[2] - 0.3), 0.26, 0.26, "all"), ((wheel[0], wheel[1], wheel[2] + 0.3), 0.26, 0.26, "all")], SOOT, 8)
    for x, z, y in ((5.4, -3.4, 0.1), (5.5, -3.3, 0.42)):
        mill.tube([((x, y, z), 0.85, 0.85, "all"), ((x, y + 0.3, z), 0.85, 0.85, "all")], STONE, 12)
        mill.tube([((x, y + 0.3, z), 0.2, 0.2, "all"), ((x, y + 0.32, z), 0.2, 0.2, "all")], CHAR, 8)
    for x, z, turned in ((-4.7, -1.6, 40), (1.2, -4.9, -18), (3.9, -4.9, 70)):
        mill.block((x, 0.18, z), (1.9, 0.22, 0.24), CHAR, "all", (0, turned, 4))
    save("MillRuin", mill, ([0, 2, 0], [5, 4, 5]))
    smoke = particles((0.32, 0.31, 0.33), (1.2, 2), (3, 5), (0.5, 0.9), look="Smoke", alpha=0.35, rate=4, shape="Circle", shapeRadius=0.7, size=GROW)
    save_template("Mill", {"name": "Mill", "children": [{"template": "templates/Scenery/MillRuin.prefab"}, node("Smoke", smoke, at=(0.6, 2.6, 0), turn=(-90, 0, 0))]})


def make_barn():
    """The miller's barn: posts and rafters as black as coal, and a chimney that stood."""
    barn = new(42)
    for x, z, high in ((-2.6, -2, 3), (0, -2, 3.1), (2.6, -2, 1.4), (-2.6, 2, 2.9), (0, 2, 3), (2.6, 2, 2.8)):
        barn.block((x, high / 2, z), (0.26, high, 0.26), CHAR, "all", (0, 0, 3 * x))
        barn.block((x, 0.2, z), (0.7, 0.5, 0.7), STONE, "all")
    for z in (-2, 2):
        beam(barn, (-2.8, 2.9, z), (0.3 if z < 0 else 2.8, 3, z), 0.13, CHAR)
    for x in (-2.6, -1.3, 0):
        beam(barn, (x, 2.8, -2.2), (x, 4.6, 0), 0.09, CHAR)
        beam(barn, (x, 2.8, 2.2), (x, 4.6, 0), 0.09, CHAR)
    beam(barn, (-2.9, 4.6, 0), (0.6, 4.5, 0), 0.1, CHAR)
    beam(barn, (2.6, 0.2, -2.4), (0.6, 2.7, -1.8), 0.12, CHAR)
    for k in range(6):
        barn.block((2.9, 0.35 + 0.7 * k, 0.2), (1.3 - 0.09 * k, 0.7, 1.2 - 0.07 * k), STONE if k % 2 else SOOT, "all", (0, 3 * k, 0))
    for i, (x, z) in enumerate(((-1.6, -0.6), (-0.9, -1.1), (-1.2, 0.2), (0.8, -2.9), (1.5, -3))):
        barn.rock((x, 0.3, z), (0.8, 0.75, 0.6), CLOTH if i % 2 else SOOT, "all", 7)
    for x, z, turned in ((-3.9, -2.6, 30), (1.9, -3.9, -10)):
        barn.block((x, 0.16, z), (2, 0.2, 0.22), CHAR, "all", (0, turned, 0))
    save("Barn", barn, ([0, 2, 0], [6, 4, 5]))


def make_snag():
    """A tree that burnt with the mill."""
    snag = new(43)
    snag.tube([((0, 0, 0), 0.3, 0.3, "all"), ((0.15, 1.6, 0), 0.2, 0.2, "all"), ((0, 3.4, 0.1), 0.1, 0.1, "all"), ((0.2, 4.3, 0.1), 0, 0, "all")], CHAR)
    for low, end in ((1.5, (1.2, 2.8, 0.3)), (2, (-1.1, 3.2, -0.2)), (2.6, (0.5, 3.7, -0.9))):
        snag.tube([((0.1, low, 0), 0.09, 0.09, "all"), (end, 0.03, 0.03, "all")], CHAR, 4)
    save("Snag", snag, ([0, 2, 0], [0.6, 4, 0.6]))


def flight(model, wide, steps, rise, deep, front):
    """Steps up to z = `front`, with snow where nobody treads, and a candle on each second end."""
    for k in range(steps):
        high, z = rise * (k + 1), front - deep * (steps - k - 0.5)
        model.block((0, high / 2 - 0.3, z), (wide, high + 0.6, deep), WALL if k % 2 else [part * 0.93 for part in WALL], "all")
        for side in (-1, 1):
            model.block((side * (wide / 2 - 0.35), high + 0.03, z + 0.02), (0.8 + 0.25 * (k % 3), 0.08, deep * 0.94), SNOW, "all")
            if k % 2 == 0:
                model.tube([((side * (wide / 2 - 0.3), high, z), 0.07, 0.07, "all"), ((side * (wide / 2 - 0.3), high + 0.3, z), 0.06, 0.06, "all")], (0.9, 0.87, 0.76), 5)
                model.tube([((side * (wide / 2 - 0.3), high + 0.3, z), 0.06, 0.06, "all"), ((side * (wide / 2 - 0.3), high + 0.56, z), 0, 0, "all")], FLAME, 5)


def make_chapel():
    chapel = new(44)
    floor = 1.6
    flight(chapel, 5.4, 8, 0.2, 0.5, 0)
    chapel.block((0, floor / 2 - 0.5, 3.4), (7.4, floor + 1, 6.8), [part * 0.88 for part in WALL], "all")
    chapel.block((0, floor + 0.04, 3.4), (7.3, 0.1, 6.7), SNOW, "all")
    for side in (-1, 1):  # walls beside the steps
        chapel.block((side * 3.2, 0.9, -1.6), (0.9, 1.8, 3.3), [part * 0.8 for part in WALL], "all")
        chapel.block((side * 3.2, 1.85, -1.6), (1, 0.14, 3.4), SNOW, "all")
        chapel.block((side * 3.2, 2.2, -2.9), (0.44, 0.6, 0.44), SOOT, "all")
        chapel.block((side * 3.2, 2.24, -2.9), (0.36, 0.42, 0.5), FLAME, "all")
        chapel.tube([((side * 3.2, 2.5, -2.9), 0.4, 0.4, "all"), ((side * 3.2, 2.85, -2.9), 0, 0, "all")], SLATE, 4)
    wall, roof = floor + 2.7, floor + 5.2
    chapel.block((0, (floor + wall) / 2, 3.7), (4.6, wall - floor, 5), WALL, "all")
    for z, front in ((1.2, True), (6.2, False)):
        chapel.face([((x, y, z), {"all": 1}) for x, y in ((-2.3, wall), (0, roof - 0.2), (2.3, wall))], WALL, (0, wall, 3.7))
    for x in (-1, 1):
        slope = [(x * 2.75, wall - 0.5, 0.8), (0, roof, 0.8), (0, roof, 6.6), (x * 2.75, wall - 0.5, 6.6)]
        chapel.face([(corner, {"all": 1}) for corner in slope], SNOW, (0, wall, 3.7))
        under = [(a * 0.98, b - 0.16, c) for a, b, c in slope]
        chapel.face([(corner, {"all": 1}) for corner in under], SLATE, (0, roof + 3, 3.7))
        chapel.face([(corner, {"all": 1}) for corner in (slope[0], slope[1], under[1], under[0])], SLATE, (0, wall, 3.7))
        for z in (1.3, 3.7, 6.1):
            chapel.block((x * 2.45, floor + 1.1, z), (0.5, 2.2, 0.5), [part * 0.85 for part in WALL], "all", taper=0.7)
        for z in (2.5, 4.9):
            chapel.block((x * 2.31, floor + 1.6, z), (0.08, 1.2, 0.5), WINDOW, "all")
    # The door, barred, and a round window over it.
    for high, wide in ((1.7, 1.5), (1.95, 1.2), (2.12, 0.8)):
        chapel.block((0, floor + high / 2, 1.18), (wide + 0.3, high + 0.14, 0.12), SOOT, "all")
        chapel.block((0, floor + high / 2, 1.14), (wide, high, 0.14), WINDOW, "all")
    for x in (-0.45, 0, 0.45):
        chapel.block((x, floor + 0.95, 1.04), (0.3, 1.9, 0.08), WOOD, "all")
    chapel.block((0, floor + 1, 0.97), (1.9, 0.2, 0.1), CHAR, "all", (0, 0, 7))
    chapel.tube([((0, wall + 0.35, 1.22), 0.62, 0.62, "all"), ((0, wall + 0.35, 1.14), 0.62, 0.62, "all")], SOOT, 10)
    chapel.tube([((0, wall + 0.35, 1.2), 0.5, 0.5, "all"), ((0, wall + 0.35, 1.1), 0.5, 0.5, "all")], WINDOW, 10)
    save("Chapel", chapel, ([0, 2.5, 3.4], [7.4, 5, 6.8]))


def make_belfry():
    """The bell in its frame, among the graves."""
    belfry = new(45)
    flight(belfry, 4, 4, 0.2, 0.5, -1.6)
    belfry.block((0, 0.1, 0), (4.4, 1.4, 3.4), [part * 0.88 for part in WALL], "all")
    belfry.block((0, 0.82, 0), (4.3, 0.1, 3.3), SNOW, "all")
    for x in (-1.5, 1.5):
        for z in (-1, 1):
            beam(belfry, (x * 1.1, 0.8, z), (x * 0.95, 3.7, z * 0.7), 0.15, WOOD)
        beam(belfry, (x, 2, -0.95), (x, 2, 0.95), 0.08, WOOD)
    beam(belfry, (-1.8, 3.5, 0), (1.8, 3.5, 0), 0.14, WOOD)
    belfry.tube([((0, 2, 0), 0.85, 0.85, "all"), ((0, 2.2, 0), 0.66, 0.66, "all"), ((0, 2.9, 0), 0.5, 0.5, "all"), ((0, 3.25, 0), 0.2, 0.2, "all")], (0.72, 0.5, 0.2), 10)
    belfry.tube([((0, 1.75, 0), 0.14, 0.14, "all"), ((0, 2.1, 0), 0.05, 0.05, "all")], CHAR, 6)
    for x in (-1, 1):
        slope = [(-2.3, 3.6, x * 1.6), (-2.3, 4.7, 0), (2.3, 4.7, 0), (2.3, 3.6, x * 1.6)]
        belfry.face([(corner, {"all": 1}) for corner in slope], SNOW, (0, 3, 0))
        belfry.face([((a, b - 0.14, c), {"all": 1}) for a, b, c in slope], WOOD, (0, 9, 0))
    for x, z, lean in ((-3.6, -1.8, 6), (-4.4, 0.6, -5), (3.4, -2.2, -8), (4.3, -0.2, 4), (3.5, 1.8, 7)):
        belfry.block((x, 0.5, z), (0.7, 1.2, 0.2), WALL, "all", (0, 10 * lean, lean), taper=0.8)
        belfry.block((x, 1.1, z), (0.62, 0.1, 0.26), SNOW, "all", (0, 10 * lean, lean))
        belfry.tube([((x + 0.1, 0, z - 0.5), 0.07, 0.07, "all"), ((x + 0.1, 0.26, z - 0.5), 0.06, 0.06, "all")], (0.9, 0.87, 0.76), 5)
        belfry.tube([((x + 0.1, 0.26, z - 0.5), 0.06, 0.06, "all"), ((x + 0.1, 0.5, z - 0.5), 0, 0, "all")], FLAME, 5)
    save("Belfry", belfry, ([0, 2, 0], [4, 4, 3]))


def make_watch():
    """A small fire, the tent of those who watch, and their spears."""
    camp = new(46)
    for i in range(9):
        a = i / 9 * 2 * math.pi
        camp.rock((math.sin(a) * 0.95, 0.12, math.cos(a) * 0.95), (0.5, 0.4, 0.42), STONE, "all", 5)
    for angle in (0, 60, 120):
        a = math.radians(angle)
        beam(camp, (math.sin(a) * 0.75, 0.12, math.cos(a) * 0.75), (-math.sin(a) * 0.5, 0.5, -math.cos(a) * 0.5), 0.1, CHAR)
    camp.tube([((0, 0.05, 0), 0.6, 0.6, "all"), ((0, 0.22, 0), 0.35, 0.35, "all")], EMBER, 7)
    for x, z, turned in ((-1.9, -0.9, 65), (0.4, 2.1, 10)):
        camp.tube([((x - math.cos(math.radians(turned)), 0.26, z + math.sin(math.radians(turned))), 0.26, 0.26, "all"),
                   ((x + math.cos(math.radians(turned)), 0.26, z - math.sin(math.radians(turned))), 0.24, 0.24, "all")], WOOD, 7)
    x, z = -3.1, 2.2
    ridge = [(x, 2.3, z - 1.7), (x, 2.2, z + 1.7)]
    for side in (-1, 1):
        foot = [(x + side * 1.5, 0, z - 1.8), (x + side * 1.5, 0, z + 1.8)]
        for middle in ((x, 0.3, z), (x + side * 3, 3, z)):
            camp.face([(corner, {"all": 1}) for corner in (ridge[0], ridge[1], foot[1], foot[0])], CANVAS if middle[0] == x else CHAR, middle)
    for end in (-1.7, 1.7):
        beam(camp, (x, 0, z + end), (x, 2.5, z + end), 0.07, WOOD)
    for i, (a, lean) in enumerate(((1.9, 0.5), (2.3, 0.1), (2.7, -0.3))):
        beam(camp, (a, 0, 1.9), (2.3 + lean * 0.2, 3, 1.6), 0.045, WOOD)
        camp.tube([((2.3 + lean * 0.2, 3, 1.6), 0.09, 0.05, "all"), ((2.3 + lean * 0.22, 3.45, 1.57), 0, 0, "all")], (0.7, 0.72, 0.78), 4)
    beam(camp, (3.6, 0, 0.9), (3.6, 3.9, 0.9), 0.08, WOOD)
    camp.block((3.6, 2.9, 0.82), (1.1, 1.7, 0.05), BANNER, "all")
    camp.block((3.6, 3, 0.78), (0.42, 0.42, 0.04), (0.95, 0.76, 0.36), "all", (0, 0, 45))
    save("WatchCamp", camp, ([0, 1, 0], [2, 2, 2]))

    flames = particles((1, 0.55, 0.18), (0.5, 0.95), (0.5, 0.9), (0.8, 1.7), look="Glow", alpha=0.8, rate=18, shape="Sphere", shapeRadius=0.3, gravityModifier=-0.15, size=SHRINK)
    sparks = particles((1, 0.75, 0.3), (0.05, 0.09), (1.2, 2.4), (0.8, 1.8), rate=6, shape="Sphere", shapeRadius=0.3, gravityModifier=-0.08)
    save_template("Watch", {"name": "Watch", "children": [{"template": "templates/Scenery/WatchCamp.prefab"},
                                                          node("Flames", flames, at=(0, 0.4, 0)), node("Sparks", sparks, at=(0, 0.8, 0))]})


def make_light(name, fires, land, wide=7, parts=8):
    """What fires throw on the ground round them."""
    light = Sheet()
    for x, z in fires:
        for i in range(parts):
            for k in range(parts):
                places = [((i + a) / parts, (k + b) / parts) for a, b in ((0, 0), (0, 1), (1, 1), (1, 0))]
                on = [(x + (2 * u - 1) * wide, z + (2 * v - 1) * wide) for u, v in places]
                light.face([(a, land.at(a, b) + 0.07, b) for a, b in on], [(1, 0.5, 0.2, 0.6)] * 4, places)
    return light.save(name, "materials/Glow")


def make_eyes(name, places):
    """In pairs, where no light falls: (x, y, z) of each, turned to the way."""
    eyes = Sheet()
    for i, (x, y, z) in enumerate(places):
        colour = ((1, 0.75, 0.2, 0), (0.95, 0.3, 0.15, 0), (0.6, 1, 0.5, 0))[i % 3]
        size = 0.09 + 0.03 * (i % 2)
        for side in (-1, 1):
            a, b = x + side * size * 1.7 * 0.85, z + side * size * 1.7 * 0.53  # across the camera's view
            eyes.face([(a - size * 0.85, y, b - size * 0.53), (a, y + size * 0.8, b), (a + size * 0.85, y, b + size * 0.53), (a, y - size * 0.6, b)], [colour] * 4)
    return eyes.save(name, "scenery/Scenery")


def make_landmarks():
    make_mill()
    make_barn()
    make_snag()
    make_chapel()
    make_belfry()
    make_watch()
