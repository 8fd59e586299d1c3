"""Down the river from the far bank: the weir where small lights gather, a street where nobody sleeps, and the yard of the new mill. Fronts look along
-z, as everywhere."""
import math
import random

from effects import GOLD, IN_AND_OUT, node, particles
from far_bank import WATER, candle
from landmarks import WALL, beam, ring_of
from make_plots import event, look_from, plot, plots
from make_scenery import GLOW, STONE, WOOD, mix, new, save, save_template
from stair import Sheet

WET, MOSS, FOAM, PLANK = (0.28, 0.26, 0.25), (0.3, 0.38, 0.24), (0.86, 0.9, 0.92), (0.5, 0.43, 0.34)
PAPER, DARK, FLAME = (0.95, 0.9, 0.8), (0.07, 0.08, 0.13), (0.9, 0.54, 0.18, 0)  # an alpha of 0 shines by itself
PLASTERS, ROOFS = ((0.74, 0.68, 0.6), (0.6, 0.64, 0.66), (0.72, 0.58, 0.48)), ((0.4, 0.24, 0.22), (0.28, 0.3, 0.38), (0.36, 0.28, 0.24))
LINEN = ((0.92, 0.9, 0.84), (0.55, 0.66, 0.78), (0.8, 0.52, 0.46))
WHITE, CLOTH, CAP = (0.9, 0.88, 0.82), (0.93, 0.88, 0.76), (0.4, 0.3, 0.24)


def make_weir():
    """Posts and planks right across the river, which comes over them and leaves behind what floats; at its end the house of the sluice."""
    weir = new(91)
    for i in range(15):
        x = 7 - i * 1.15
        weir.block((x, 0.15, 0), (1.12, 2.3 - 0.12 * (i % 3), 0.34), mix(PLANK, WET, (i % 4) / 4), "all", (0, 0, 0))
        weir.block((x, -0.35, -0.5), (1.0, 0.5, 0.8), FOAM, "all", (24, 0, 0))
        if i % 2 == 0:
            beam(weir, (x + 0.55, -1.2, -0.2), (x + 0.55, 2.0 + 0.2 * (i % 4), -0.2), 0.13, WOOD)
    for i in range(6):  # one can walk over it
        weir.block((5.6 - i * 2.7, 1.42, 0.35), (2.6, 0.12, 0.8), mix(PLANK, WET, (i % 3) / 5), "all")
    for i in range(9):  # what it has stopped
        x, z = 5.5 - i * 1.6, 0.9 + 0.5 * (i * 7 % 3)
        boat(weir, x, 0.02, z, 40 * i)
    save("Weir", weir, ([-1, 0.8, 0], [17, 2, 1]))

    house = new(92)
    house.block((0, 0.6, 0), (4.4, 2, 3.6), STONE, "all")
    house.block((0, 2.5, 0), (4, 2, 3.2), PLANK, "all")
    for x in (-1, 1):
        slope = [(x * 2.5, 3.2, -2), (0, 4.8, -2), (0, 4.8, 2), (x * 2.5, 3.2, 2)]
        house.face([(corner, {"all": 1}) for corner in slope], ROOFS[1], (0, 2.4, 0))
        house.face([((a * 0.97, b - 0.15, c), {"all": 1}) for a, b, c in slope], WET, (0, 9, 0))
    for z in (-1.6, 1.6):
        house.face([((x, y, z), {"all": 1}) for x, y in ((-2, 3.5), (0, 4.7), (2, 3.5))], PLANK, (0, 3, 0))
    house.block((0.9, 2.5, -1.64), (0.8, 0.9, 0.1), GLOW, "all")
    candle(house, 0.9, -1.75, 0.07, 0.3, 2.05)
    house.block((-0.9, 2.2, -1.64), (0.8, 1.5, 0.08), (0.1, 0.09, 0.1), "all")
    ring_of(house, (3, 1.1, -0.4), 1.7, 0.2, 0.8, 16, WOOD)  # its wheel turns a gate that nobody opens
    for angle in (0, 45, 90, 135):
        house.block((3, 1.1, -0.4), (0.16, 3.3, 0.2), WOOD, "all", (0, 0, angle))
    save("SluiceHouse", house, ([0, 2, 0], [4.4, 4, 3.6]))


def boat(model, x, y, z, turned):
    """Of folded paper, with a light in it."""
    model.block((x, y + 0.06, z), (0.34, 0.14, 0.2), PAPER, "all", (0, turned, 0), 1.5)
    model.tube([((x, y + 0.1, z), 0.05, 0.05, "all"), ((x, y + 0.28, z), 0.045, 0.045, "all")], PAPER, 5)
    model.tube([((x, y + 0.28, z), 0.05, 0.05, "all"), ((x, y + 0.36, z), 0.07, 0.07, "all"), ((x, y + 0.56, z), 0, 0, "all")], FLAME, 5)


def float_lights(name, bend, count=360):
    """All over the water, closer to each other the nearer they have come to the weir."""
    chance, sheet = random.Random(93), Sheet()
    for i in range(count):
        z, side = 42 + 60 * chance.random() ** 1.6 if i % 3 else chance.uniform(-8, 100), chance.choice((-1, 1))
        x, y, size = bend(z) + side * chance.uniform(9.6, 22), WATER + 0.03, chance.uniform(0.9, 1.5)
        turned = chance.uniform(0, math.pi)
        a, b = math.cos(turned) * 0.24 * size, math.sin(turned) * 0.24 * size
        sheet.face([(x - a, y + 0.16, z - b), (x + b * 0.5, y + 0.05, z - a * 0.5), (x + a, y + 0.16, z + b), (x - b * 0.5, y + 0.05, z + a * 0.5)], [PAPER] * 4)
        for k, (c, d) in enumerate(((0.12, 0.075), (-0.075, 0.12))):  # two leaves of light that cross
            sheet.face([(x - c * size, y + 0.22, z - d * size), (x, y + 0.78 * size, z), (x + c * size, y + 0.22, z + d * size)][::1 - 2 * k], [FLAME] * 3)
            sheet.face([(x - c * size, y + 0.22, z - d * size), (x, y + 0.78 * size, z), (x + c * size, y + 0.22, z + d * size)][::2 * k - 1], [FLAME] * 3)
    return sheet.save(name, "scenery/Scenery")


def mirror_lights(name, bend, count=200):
    """What the lights throw on the water."""
    chance, sheet = random.Random(94), Sheet()
    for i in range(count):
        z, side = 42 + 60 * chance.random() ** 1.6 if i % 3 else chance.uniform(-8, 100), chance.choice((-1, 1))
        x, wide = bend(z) + side * chance.uniform(10, 21), chance.uniform(1.2, 2.2)
        corners = [(x - wide, WATER + 0.05, z - wide), (x - wide, WATER + 0.05, z + wide), (x + wide, WATER + 0.05, z + wide), (x + wide, WATER + 0.05, z - wide)]
        sheet.face(corners, [(1, 0.55, 0.2, 0.55)] * 4, [(0, 0), (0, 1), (1, 1), (1, 0)])
    return sheet.save(name, "materials/Glow")


def lit_window(house, x, y, z, wide=0.8, high=1.0, pane=GLOW):
    """With a candle on its sill, if there is light behind it."""
    house.block((x, y, z), (wide + 0.2, high + 0.2, 0.08), WOOD, "all")
    house.block((x, y, z - 0.03), (wide, high, 0.08), pane, "all")
    house.block((x, y, z - 0.06), (0.06, high, 0.06), WOOD, "all")
    house.block((x, y - high / 2 - 0.1, z - 0.16), (wide + 0.3, 0.1, 0.36), WOOD, "all")
    if pane == GLOW:
        candle(house, x + wide * 0.25, z - 0.22, 0.07, 0.34, y - high / 2 - 0.06)


def make_street():
    """Three houses that lean on each other, each with a light in every window; and the washing of people who think that it is day."""
    for i, (wide, high) in enumerate(((4.6, 3.6), (3.8, 4.4), (5.2, 3.0))):
        house = new(95 + i)
        house.block((0, 0.25, 1.6), (wide + 0.3, 0.7, 4.3), STONE, "all")
        house.block((0, high / 2 + 0.4, 1.6), (wide, high, 4), PLASTERS[i], "all")
        for x in (-1, 1):
            house.block((x * (wide / 2 - 0.08), high / 2 + 0.4, -0.42), (0.2, high, 0.12), WOOD, "all")
        for y in (0.65, high * 0.52 + 0.3, high + 0.35):
            house.block((0, y, -0.42), (wide, 0.18, 0.12), WOOD, "all")
        top = high + 0.4
        for side in (-1, 1):
            slope = [(-wide / 2 - 0.4, top - 0.15, 1.6 + side * 2.5), (-wide / 2 - 0.4, top + 1.9, 1.6), (wide / 2 + 0.4, top + 1.9, 1.6), (wide / 2 + 0.4, top - 0.15, 1.6 + side * 2.5)]
            house.face([(corner, {"all": 1}) for corner in slope], ROOFS[i], (0, 1, 1.6))
            house.face([((a, b - 0.18, c), {"all": 1}) for a, b, c in slope], WOOD, (0, 9, 1.6))
            house.face([((side * wide / 2, y, z), {"all": 1}) for y, z in ((top, -0.4), (top + 1.75, 1.6), (top, 3.6))], PLASTERS[i], (0, top, 1.6))
        house.block((wide * 0.28, top + 1.7, 2.4), (0.7, 1.6, 0.7), STONE, "all")
        places = [-wide * 0.3, 0, wide * 0.3] if i != 1 else [-wide * 0.24, wide * 0.24]
        for x in places:
            lit_window(house, x, high * 0.78 + 0.35, -0.44, 0.62, 0.8)
        house.block((places[0], 1.15, -0.44), (0.95, 1.7, 0.1), [part * 0.6 for part in ROOFS[i]], "all")
        for x in places[1:]:
            lit_window(house, x, 1.5, -0.44, 0.66, 0.8)
        save(f"LitHouse{i}", house, ([0, 2, 1.6], [wide, 4, 4]))

    line = new(98)
    for x in (-2.6, 2.6):
        beam(line, (x, 0, 0), (x * 1.02, 2.2, 0), 0.07, WOOD)
    beam(line, (-2.6, 2.1, 0), (2.6, 2.1, 0), 0.02, WET)
    for i, (x, wide, long) in enumerate(((-1.9, 0.8, 1.2), (-0.9, 0.7, 0.7), (0.1, 0.9, 1.35), (1.15, 0.5, 0.6), (1.9, 0.6, 0.95))):
        for out in (-1, 1):
            line.face([((a, b, 0.02 * out + (0.16 if b < 2 else 0)), {"all": 1}) for a, b in ((x - wide / 2, 2.08), (x + wide / 2, 2.08), (x + wide / 2, 2.08 - long), (x - wide / 2, 2.08 - long))],
                      LINEN[i % 3], (x, 1.5, 9 * out))
    save("WashingLine", line)

    pots = new(100)
    for x, z, size in ((0, 0, 0.36), (0.6, 0.2, 0.26), (-0.5, 0.25, 0.3)):
        pots.tube([((x, 0, z), size * 0.7, size * 0.7, "all"), ((x, size * 1.3, z), size, size, "all")], ROOFS[0], 7)
        pots.rock((x, size * 1.7, z), (size * 2, size * 1.5, size * 2), (0.26, 0.4, 0.22), "all", 7)
    candle(pots, 0.1, -0.5, 0.09, 0.4)
    save("FlowerPots", pots)


def make_new_mill():
    """As everybody on the river remembers it: white, with a cap that turns, and a window that looks at the water."""
    mill = new(101)
    sides = 12
    for k in range(11):
        radius = 3.1 - k * 0.115
        for i in range(sides):
            angle = 360 / sides * (i + 0.5 * (k % 2))
            a = math.radians(angle)
            tone = [part * (1 - 0.05 * ((i * 5 + k * 3) % 4)) for part in (WHITE if k > 0 else WALL)]
            mill.block((math.sin(a) * radius, 0.65 * k + 0.3, math.cos(a) * radius), (1.72 - k * 0.06, 0.66, 0.5), tone, "all", (0, angle, 0))
    mill.tube([((0, 7.1, 0), 2.3, 2.3, "all"), ((0, 7.5, 0), 2.25, 2.25, "all"), ((0, 8.9, 0), 1.1, 1.1, "all"), ((0, 9.3, 0), 0, 0, "all")], CAP, 12)
    mill.block((0, 1.3, -3.15), (1.2, 2.2, 0.3), CAP, "all")
    light = new(103)
    for x, y, z, wide, high in ((0, 4.2, -2.85, 1.0, 1.2), (1.9, 1.9, -2.55, 0.6, 0.7)):
        lit_window(mill, x, y, z, wide, high, DARK)
        lit_window(light, x, y, z - 0.02, wide, high)
    beam(mill, (0, 7.6, -1), (0, 7.4, -3.2), 0.22, WOOD)
    for x, z, size in ((-3.6, -2.4, 0.9), (-4.4, -1.7, 0.8), (-3.9, -1.4, 0.75), (3.8, -2.2, 0.85)):
        mill.rock((x, size * 0.45, z), (size, size * 0.95, size * 0.8), CLOTH, "all", 7)
    save("MillTower", mill, ([0, 3, 0], [6, 6, 6]))
    save("MillWindows", light)

    sails = new(102)
    for angle in (0, 90, 180, 270):
        a = math.radians(angle)

        def at(along, aside, out=0.0, a=a):
            return math.sin(a) * along + math.cos(a) * aside, math.cos(a) * along - math.sin(a) * aside, out
        beam(sails, at(0, 0), at(4.7, 0), 0.1, WOOD)
        beam(sails, at(1, 1), at(4.6, 1), 0.045, WOOD)
        for k in range(9):
            beam(sails, at(1 + 0.45 * k, 0), at(1 + 0.45 * k, 1), 0.035, WOOD)
        cloth = [at(1.1, 0.05, 0.05), at(1.1, 0.95, 0.05), at(4.5, 0.95, 0.05), at(4.5, 0.05, 0.05)]
        for out in (-1, 1):
            sails.face([(corner, {"all": 1}) for corner in cloth], CLOTH, (math.sin(a) * 3, math.cos(a) * 3, 9 * out))
    sails.tube([((0, 0, -0.25), 0.3, 0.3, "all"), ((0, 0, 0.2), 0.34, 0.34, "all")], CAP, 8)
    save("MillSails", sails)
    halo = particles((1, 0.6, 0.25), (2.6, 3), (0.7, 0.9), alpha=0.35, rate=6, fade=IN_AND_OUT)
    moths = particles(GOLD, (0.05, 0.09), (1.2, 2), (0.3, 0.8), rate=9, shape="Sphere", shapeRadius=0.9, fade=IN_AND_OUT)
    turning = {"name": "Sails", "position": [0, 7.4, -3.3], "rotation": [-6, 0, 0], "children": [
        {"name": "Axle", "components": [{"type": "Client.Rotate", "axis": [0, 0, 1], "rate": 11}], "children": [{"template": "templates/Scenery/MillSails.prefab"}]}]}
    lit = node("Light", children=[{"template": "templates/Scenery/MillWindows.prefab"}, node("Candle", halo, at=(0.25, 4.1, -3.3)),
                                  node("Motes", moths, at=(0.25, 4.2, -3.5))])
    save_template("NewMill", {"name": "NewMill", "children": [{"template": "templates/Scenery/MillTower.prefab"}, turning, lit]})


def look_up():
    """The flame is out, and so is the window that it had: its light lies under the ground. With one in every window nobody had seen the stars."""
    def sky(name, low, high, sizes, rate):
        stars = particles((0.86, 0.92, 1), sizes, (5, 9), rate=rate, shape="Box", shapeScale=[96, high - low, 1], fade=IN_AND_OUT)
        return node(name, stars, at=(0, (low + high) / 2, 0))
    return [node("Night", children=[{**node("Stars", at=(-4, 0, 118), children=[sky("Low", 16, 30, (0.25, 0.5), 14), sky("High", 26, 56, (0.4, 0.9), 34)]), "active": False},
                                    node("Away", at=(0, -40, 80)), node("View", at=(-5.4, 2, 83.5), turn=(-35, 6, 0))]),
            plots(plot("10016_end", [("LookUp", [event("ObjectAppear", 1, AppearObject="/Yard/NewMill/Light", AppearPosition="/Night/Away"), event("ShowObject", 1, ShowObject="/Night/Stars"),
                                                 look_from("/Night/View", 1.5)])]))]


def make_things():
    make_weir()
    make_street()
    make_new_mill()
