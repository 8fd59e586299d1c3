"""The far bank of the river: planks through the reeds, ripe barley with robbed hives, and the yard where the wax went. Fronts look along -z,
as everywhere."""
import math
import random

from landmarks import beam
from make_scenery import CONTENT, WOOD, mix, new, save, save_template, write
from stair import Sheet
from texture import smooth

REED, STRAW, PLUME, MUD = (0.5, 0.53, 0.22), (0.74, 0.66, 0.34), (0.36, 0.2, 0.11), (0.33, 0.27, 0.19)
PLANK, WET, THATCH = (0.5, 0.43, 0.34), (0.27, 0.25, 0.22), (0.55, 0.47, 0.27)
GREEN, BARK, LURE = (0.42, 0.52, 0.27), (0.34, 0.29, 0.22), (0.14, 0.62, 0.5, 0)  # an alpha of 0 shines by itself
WATER = -0.2  # how high it stands
EAR, STALK, HONEY, SKEP = (0.95, 0.78, 0.38), (0.55, 0.4, 0.16), (0.9, 0.55, 0.12), (0.78, 0.6, 0.3)
WAX, OLD_WAX, FLAME, BRICK = (0.93, 0.89, 0.76), (0.8, 0.72, 0.55), (0.9, 0.54, 0.18, 0), (0.42, 0.26, 0.22)


def shore(aside, z):
    """How high the ground is, so far from the middle of the way: dry where one fights, and under water beside it."""
    edge = 7 + 0.9 * math.sin(z * 0.21) + 0.5 * math.sin(z * 0.53 + aside)
    return -1.1 * smooth((aside - edge) / 2.2) + 1.2 * smooth((aside - 24) / 6) + max(aside - 27, 0) * 0.3


def reeds(model, count, wide, high):
    """Blades that lean apart, with a brown plume here and there."""
    for i in range(count):
        angle, far = model.random.uniform(0, 2 * math.pi), wide * math.sqrt(model.random.random())
        x, z, top = math.sin(angle) * far, math.cos(angle) * far, high * model.random.uniform(0.7, 1.1)
        lean = model.random.uniform(0.1, 0.45)
        tip = (x + math.sin(angle) * lean, top, z + math.cos(angle) * lean)
        model.tube([((x, -0.6, z), 0.05, 0.05, "all"), (((x + tip[0]) / 2, top * 0.55, (z + tip[2]) / 2), 0.055, 0.055, "all"), (tip, 0, 0, "all")],
                   mix(REED, STRAW, model.random.random()), 3)
        if i % 4 == 0:
            model.tube([((tip[0], top - 0.1, tip[2]), 0.07, 0.07, "all"), ((tip[0] * 1.03, top + 0.28, tip[2] * 1.03), 0.06, 0.06, "all")], PLUME, 5)


def make_reeds():
    """What grows in the water."""
    for name, seed, count, wide, high in (("Reeds", 61, 34, 1.1, 2.2), ("Sedge", 62, 22, 0.8, 1.1)):
        clump = new(seed)
        clump.rock((0, -0.35, 0), (wide * 2, 0.7, wide * 2), MUD, "all", 7)
        reeds(clump, count, wide, high)
        save(name, clump)

    willow = new(63)
    willow.tube([((0, -0.8, 0), 0.5, 0.5, "all"), ((0.1, 0.8, 0), 0.36, 0.36, "all"), ((0, 2, 0), 0.5, 0.5, "all"), ((0, 2.3, 0), 0.3, 0.3, "all")], BARK, 7)
    for i in range(30):  # lopped each winter: thin branches hang all round its head
        angle = i / 30 * 2 * math.pi + willow.random.uniform(-0.2, 0.2)
        far, high = willow.random.uniform(0.9, 1.9), willow.random.uniform(2.9, 4.1)
        a, b = math.sin(angle), math.cos(angle)
        willow.tube([((a * 0.2, 2.1, b * 0.2), 0.06, 0.06, "all"), ((a * far * 0.75, high, b * far * 0.75), 0.2, 0.2, "all"),
                     ((a * far, high - 1.1, b * far), 0.17, 0.17, "all"), ((a * far * 1.08, willow.random.uniform(0.3, 1.5), b * far * 1.08), 0, 0, "all")],
                    mix(GREEN, STRAW, willow.random.uniform(0, 0.35)), 4)
    willow.rock((0, 3.1, 0), (2.4, 1.9, 2.4), GREEN, "all", 8)
    save("Willow", willow)


def make_ferry():
    """The ferryman's hut on its posts, with his boat and the lamp that he waves."""
    hut = new(64)
    for x in (-1.9, 0, 1.9):
        for z in (-1.5, 1.5):
            beam(hut, (x, -1.4, z), (x * 0.97, 1.2, z * 0.97), 0.14, WET)
    hut.block((0, 1.2, -0.4), (5, 0.16, 4.6), PLANK, "all")
    for i in range(9):
        hut.block((-2.2 + i * 0.55, 1.3, -2), (0.5, 0.06, 1.5), mix(PLANK, WET, (i % 3) / 4), "all", (0, 0, 0))
    for i in range(7):  # planks of many boats
        tone = mix(PLANK, WET, (i * 5 % 7) / 9)
        hut.block((-1.53 + i * 0.51, 2.15, -1), (0.48, 1.8, 0.1), tone, "all")
        hut.block((-1.53 + i * 0.51, 2.15, 1.6), (0.48, 1.8, 0.1), tone, "all")
    for x in (-1.8, 1.8):
        hut.block((x, 2.15, 0.3), (0.1, 1.8, 2.7), PLANK, "all")
    hut.block((-0.5, 2.05, -1.07), (0.8, 1.5, 0.06), (0.08, 0.09, 0.1), "all")
    hut.block((1, 2.3, -1.07), (0.62, 0.55, 0.06), LURE, "all")
    for x in (-1, 1):
        slope = [(x * 2.5, 2.75, -1.9), (0, 4.3, -1.9), (0, 4.3, 2.2), (x * 2.5, 2.75, 2.2)]
        hut.face([(corner, {"all": 1}) for corner in slope], THATCH, (0, 2.4, 0))
        hut.face([((a * 0.96, b - 0.2, c), {"all": 1}) for a, b, c in slope], WET, (0, 9, 0))
    for z in (-1, 1.6):
        hut.face([((x, y, z), {"all": 1}) for x, y in ((-1.9, 3.02), (0, 4.2), (1.9, 3.02))], PLANK, (0, 3, 0.3))
    beam(hut, (2.3, 1.2, -2.4), (2.4, 4, -2.6), 0.08, WOOD)  # the lamp
    beam(hut, (2.4, 3.9, -2.6), (1.5, 4.05, -3), 0.05, WOOD)
    hut.block((1.5, 3.6, -3), (0.3, 0.42, 0.3), LURE, "all")
    hut.tube([((1.5, 3.8, -3), 0.28, 0.28, "all"), ((1.5, 4.02, -3), 0, 0, "all")], WET, 4)
    save("FerryHut", hut)

    punt = new(65)
    for side in (-1, 1):
        punt.block((side * 0.6, 0.12, 0), (0.1, 0.42, 3.6), PLANK, "all", (0, 0, side * -12))
    punt.block((0, -0.04, 0), (1.1, 0.08, 3.6), WET, "all")
    for z in (-1.95, 1.95):
        punt.block((0, 0.14, z), (1.05, 0.4, 0.5), PLANK, "all", (-28 if z < 0 else 28, 0, 0), 0.8)
    for z in (-0.9, 0.8):
        punt.block((0, 0.24, z), (1.2, 0.07, 0.34), WOOD, "all")
    beam(punt, (0.5, 0.3, -1.6), (0.9, 0.6, 2.6), 0.05, WOOD)
    for x, z, high in ((-0.2, 0.2, 0.5), (0.25, -0.2, 0.4)):  # somebody has loaded it
        punt.block((x, high / 2, z), (0.5, high, 0.45), STRAW, "all", (0, 20 * x, 0))
    save("Punt", punt)


def lay_planks(name, bend):
    """Down the middle of the way, no two of a length. Who lays them?"""
    chance, sheet = random.Random(66), Sheet()
    z = -14.0
    while z < 104:
        deep = chance.uniform(0.3, 0.46)
        if chance.random() > 0.035:
            left, right, turn = -1.35 + chance.uniform(-0.25, 0.15), 1.35 + chance.uniform(-0.15, 0.25), chance.uniform(-0.05, 0.05)
            tone = [part * chance.uniform(0.86, 1.12) for part in mix(PLANK, WET, chance.random() ** 3)]
            x, high = bend(z + deep / 2), 0.07 + chance.uniform(0, 0.02)
            corners = [(x + a, high, z + b + a * turn) for a, b in ((left, 0), (left, deep), (right, deep), (right, 0))]
            sheet.face(corners, [tone] * 4)
            sheet.face([corners[0], corners[3], (corners[3][0], 0, corners[3][2]), (corners[0][0], 0, corners[0][2])][::-1], [[part * 0.5 for part in tone]] * 4)
        z += deep + 0.05
    return sheet.save(name, "scenery/Ground")


def make_water(name):
    """Still, and green with what grows in it."""
    write(CONTENT / f"scenery/{name}.mat", '{"shader": "Scene/Water", "values": {"_Color": [0.2, 0.34, 0.32, 0.82], "_FoamColor": [0.7, 0.75, 0.6, 0], "_Ripples": 0.008}}')
    return {"name": name, "position": [0, WATER, 45], "scale": [90, 1, 170],
            "components": [{"type": "Engine.MeshRenderer", "sharedMesh": "models/Plane.mesh", "sharedMaterials": [f"scenery/{name}.mat"]}]}


def make_stook():
    """Sheaves that lean on each other, from before everybody left."""
    stook = new(71)
    for i in range(5):
        angle = i / 5 * 2 * math.pi
        a, b = math.sin(angle), math.cos(angle)
        tone = mix(STALK, EAR, 0.45 + 0.1 * (i % 3))
        stook.tube([((a * 0.62, 0, b * 0.62), 0.26, 0.26, "all"), ((a * 0.34, 0.8, b * 0.34), 0.15, 0.15, "all"), ((a * 0.16, 1.35, b * 0.16), 0.3, 0.3, "all"),
                    ((a * 0.3, 1.75, b * 0.3), 0.05, 0.05, "all")], tone, 6)
        stook.tube([((a * 0.36, 0.74, b * 0.36), 0.17, 0.17, "all"), ((a * 0.33, 0.84, b * 0.33), 0.17, 0.17, "all")], HONEY, 6)
    save("Stook", stook)


def make_scarecrow():
    """It has been standing here longer than anybody remembers, and wears somebody's good coat."""
    crow = new(75)
    beam(crow, (0, 0, 0), (0.05, 2.1, 0), 0.07, WOOD)
    beam(crow, (-1, 1.6, 0), (1, 1.72, 0), 0.055, WOOD)
    crow.tube([((0, 0.75, 0), 0.42, 0.2, "all"), ((0, 1.25, 0), 0.26, 0.17, "all"), ((0, 1.75, 0), 0.3, 0.15, "all")], (0.26, 0.3, 0.42), 7)
    for side in (-1, 1):
        crow.tube([((side * 0.25, 1.66, 0), 0.14, 0.14, "all"), ((side * 0.85, 1.62, 0), 0.19, 0.12, "all")], (0.26, 0.3, 0.42), 6)
        crow.tube([((side * 0.85, 1.64, 0), 0.1, 0.1, "all"), ((side * 1.15, 1.5, 0), 0, 0, "all")], EAR, 5)
    crow.rock((0.04, 2.02, 0), (0.44, 0.5, 0.42), SKEP, "all", 8)
    crow.tube([((0.04, 2.18, 0), 0.48, 0.48, "all"), ((0.04, 2.22, 0), 0.46, 0.46, "all"), ((0.06, 2.24, 0), 0.22, 0.22, "all"), ((0.12, 2.55, 0), 0.15, 0.15, "all")], STALK, 8)
    save("Scarecrow", crow)


def skep(model, x, y, z, size=1.0, lean=0.0):
    """A hive of straw rope, coil upon coil."""
    for i, wide in enumerate((0.42, 0.45, 0.45, 0.42, 0.35, 0.23)):
        high = y + i * 0.13 * size
        model.tube([((x + lean * i * 0.06, high, z), wide * size, wide * size, "all"), ((x + lean * i * 0.06, high + 0.125 * size, z), wide * size * 0.96, wide * size * 0.96, "all")],
                   mix(SKEP, STALK, 0.15 * (i % 2)), 9)
    model.block((x, y + 0.12 * size, z - 0.44 * size), (0.16 * size, 0.12 * size, 0.06), (0.12, 0.08, 0.05), "all")


def make_hives():
    """Two shelves of hives under a roof of their own; somebody has thrown down and opened what he could reach."""
    hives = new(72)
    for x in (-2.9, 0, 2.9):
        for z, high in ((-0.6, 2.5), (0.8, 3.1)):
            beam(hives, (x, 0, z), (x, high, z), 0.11, WOOD)
    for y, z in ((0.55, -0.1), (1.55, 0.25)):
        hives.block((0, y, z), (6.2, 0.1, 1), PLANK, "all")
    for x in (-2.3, -1.2, 1.4, 2.4):
        skep(hives, x, 0.6, -0.15, 0.95)
    for x in (-2.2, 0.2, 1.3):
        skep(hives, x, 1.6, 0.2, 0.9)
    roof = [(-3.4, 2.45, -1.3), (-3.4, 3.5, 1.3), (3.4, 3.5, 1.3), (3.4, 2.45, -1.3)]
    hives.face([(corner, {"all": 1}) for corner in roof], THATCH, (0, 1, 0))
    hives.face([((x, y - 0.18, z), {"all": 1}) for x, y, z in roof], STALK, (0, 9, 0))
    for x, z, lean in ((-0.9, -1.6, 1.4), (1.9, -2, -1.2), (3.7, -1, 0.8)):
        skep(hives, x, 0, z, 0.9, lean)
        hives.tube([((x + lean * 0.5, 0.02, z - 0.5), 0.5, 0.34, "all"), ((x + lean * 0.5, 0.05, z - 0.5), 0.42, 0.28, "all")], HONEY, 8)
    save("Hives", hives, ([0, 1.5, 0.2], [6.4, 3, 1.6]))

    wagon = new(73)
    for x in (-1.15, 1.15):
        for z, wide in ((-1.5, 0.62), (1.5, 0.75)):
            wagon.tube([((x - 0.06, wide, z), wide, wide, "all"), ((x + 0.06, wide, z), wide, wide, "all")], WOOD, 12)
    wagon.block((0, 1.05, 0), (1.9, 0.14, 4.4), PLANK, "all")
    for side in (-1, 1):
        for y in (1.35, 1.75):
            beam(wagon, (side * 1.05, y, -2.3), (side * 1.15, y + 0.1, 2.3), 0.05, WOOD)
        for z in (-2, -0.7, 0.7, 2):
            beam(wagon, (side * 0.98, 1, z), (side * 1.18, 1.95, z), 0.05, WOOD)
    beam(wagon, (0, 0.8, -2.2), (0.3, 0.1, -4.6), 0.08, WOOD)
    for i in range(14):
        x, y, z = -0.55 + i % 3 * 0.55, 1.35 + i // 6 * 0.4, -1.7 + i * 5 % 7 * 0.55
        wagon.tube([((x, y, z - 0.6), 0.3, 0.22, "all"), ((x, y + 0.05, z + 0.1), 0.17, 0.16, "all"), ((x, y + 0.02, z + 0.7), 0.3, 0.24, "all")], mix(STALK, EAR, 0.4 + 0.2 * (i % 3)), 6)
    save("HarvestWagon", wagon, ([0, 1, 0], [2.3, 2, 4.6]))


def grow_barley(name, bend, land, free):
    """Row behind row, each a jagged wall that looks towards the camera; a mesh for each stretch, as few are in sight. Nothing grows where `free`."""
    chance, parts = random.Random(74), []
    for i, (start, end) in enumerate(((-14, 10), (10, 34), (34, 58), (58, 82), (82, 105))):
        sheet, z = Sheet(), float(start)
        while z < end:
            for side in (-1, 1):
                aside = 7.2 + chance.uniform(-0.4, 0.5)
                while aside < 21:
                    x, wide = bend(z) + side * aside, chance.uniform(0.9, 1.3)
                    if not free(x, z):
                        y, lean = land.at(x, z), chance.uniform(-0.12, 0.12)
                        low, top = mix(STALK, EAR, chance.uniform(0, 0.2)), [part * chance.uniform(0.9, 1.06) for part in EAR]
                        left, right = sorted((x, x + side * wide))
                        sheet.face([(left, y, z), (left, y + 0.62, z + 0.1), (right, y + 0.62, z + 0.1), (right, y, z)], [low, mix(low, top, 0.6), mix(low, top, 0.6), low])
                        for k in range(4):
                            at = left + wide * (k + 0.5) / 4
                            sheet.face([(at - 0.16, y + 0.5, z + 0.08), (at + lean, y + chance.uniform(0.92, 1.2), z + 0.22), (at + 0.16, y + 0.5, z + 0.08)],
                                       [mix(low, top, 0.5), [part * 1.08 for part in top], mix(low, top, 0.5)])
                    aside += wide
            z += 1.05
        parts.append(sheet.save(f"{name}{i}", "scenery/Scenery"))
    return parts


def candle(model, x, z, wide, high, y=0.0):
    """It has run down its own sides, and still burns."""
    model.tube([((x, y - 0.3, z), wide * 1.5, wide * 1.5, "all"), ((x, y + high * 0.15, z), wide * 1.15, wide * 1.15, "all"), ((x, y + high * 0.8, z), wide, wide, "all"),
                ((x, y + high * 0.82, z), wide * 0.98, wide * 0.98, "all")], mix(WAX, OLD_WAX, model.random.random() * 0.6), 7)
    model.tube([((x, y + high * 0.8, z), wide, wide, "all"), ((x, y + high, z), wide * 0.82, wide * 0.82, "all")], (1, 0.74, 0.42, 0.45), 7)  # it glows from within
    for _ in range(2):
        angle = model.random.uniform(0, 6.28)
        a, b = x + math.sin(angle) * wide, z + math.cos(angle) * wide
        model.tube([((a, y + high * 0.95, b), wide * 0.3, wide * 0.3, "all"), ((a, y + high * model.random.uniform(0.3, 0.7), b), wide * 0.36, wide * 0.36, "all")], WAX, 5)
    size = 0.09 + wide * 0.3
    model.tube([((x, y + high, z), size * 0.6, size * 0.6, "all"), ((x, y + high + size, z), size, size, "all"), ((x, y + high + size * 3.4, z), 0, 0, "all")], FLAME, 6)


def make_candles():
    """What burns along the way: nobody has put anything out here for a long time."""
    for name, seed, sizes in (("Candles", 81, ((0, 0, 0.16, 0.9), (0.5, 0.2, 0.12, 0.5), (-0.42, 0.25, 0.14, 0.65), (0.15, -0.5, 0.1, 0.32), (-0.3, -0.42, 0.11, 0.45))),
                              ("TallCandle", 82, ((0, 0, 0.42, 3), (0.8, 0.3, 0.2, 1), (-0.6, -0.5, 0.17, 0.6)))):
        cluster = new(seed)
        cluster.tube([((0, -0.2, 0), 1.15, 1.05, "all"), ((0, 0.08, 0), 0.75, 0.7, "all")], WAX, 9)
        for x, z, wide, high in sizes:
            candle(cluster, x, z, wide, high)
        save(name, cluster)
    hill = new(83)
    for x, z, size, high in ((0, 0, 2, 1.5), (1.5, 0.6, 1.3, 0.8), (-1.4, -0.4, 1.4, 1)):
        hill.tube([((x, -0.4, z), size * 1.2, size * 1.1, "all"), ((x, high * 0.4, z), size, size * 0.95, "all"), ((x, high * 0.85, z), size * 0.6, size * 0.6, "all"),
                   ((x, high, z), size * 0.3, size * 0.3, "all")], mix(WAX, OLD_WAX, 0.3 * (x > 0)), 9)
    candle(hill, 0, 0, 0.24, 0.7, 1.45)
    candle(hill, -1.4, -0.4, 0.16, 0.5, 0.95)
    save("WaxHill", hill)


def make_chandlery():
    """A low house whose eaves drip, and before it the frames on which candles grow."""
    house = new(84)
    house.block((0, 1.4, 1.2), (7.4, 2.8, 4.4), BRICK, "all")
    for x in (-2.7, -1, 2.7):
        house.block((x, 1.5, -1.04), (0.9, 1.1, 0.1), FLAME, "all")
        for a in (-0.2, 0.2):
            house.block((x + a, 1.5, -1.1), (0.06, 1.1, 0.06), (0.1, 0.07, 0.06), "all")
    house.block((0.9, 1.1, -1.04), (1.2, 2.2, 0.1), (0.14, 0.09, 0.07), "all")
    for x in (-1, 1):
        slope = [(-4.1, 2.7, 1.2 - x * 2.9), (-4.1, 4.6, 1.2), (4.1, 4.6, 1.2), (4.1, 2.7, 1.2 - x * 2.9)]
        house.face([(corner, {"all": 1}) for corner in slope], OLD_WAX, (0, 2, 1.2))
        house.face([((a, b - 0.2, c), {"all": 1}) for a, b, c in slope], BRICK, (0, 9, 1.2))
    for x in (-1, 1):
        house.face([((x * 3.7, y, z), {"all": 1}) for y, z in ((2.8, -1), (4.4, 1.2), (2.8, 3.4))], BRICK, (0, 3, 1.2))
    for i in range(17):
        x, long = -4 + i * 0.5, house.random.uniform(0.3, 1.3)
        house.tube([((x, 2.75, -1.72), 0.16, 0.14, "all"), ((x, 2.75 - long * 0.7, -1.72), 0.09, 0.09, "all"), ((x, 2.75 - long, -1.72), 0, 0, "all")], WAX, 5)
    house.block((-2.4, 4.6, 2), (1, 2.6, 1), BRICK, "all", taper=0.85)
    house.block((-2.4, 5.92, 2), (0.6, 0.08, 0.6), FLAME, "all")
    save("Chandlery", house, ([0, 1.5, 1.2], [7.4, 3, 4.4]))

    frame = new(85)
    for x in (-2.4, 2.4):
        for z in (-0.5, 0.5):
            beam(frame, (x, 0, z * 1.6), (x, 2.9, 0), 0.09, WOOD)
    for k, (y, z) in enumerate(((2.85, 0), (2, -0.3), (2, 0.3))):
        beam(frame, (-2.7, y, z), (2.7, y, z), 0.06, WOOD)
        for i in range(11):
            long = 0.55 + 0.12 * ((i + k) % 3)
            frame.tube([((-2.3 + i * 0.46, y - 0.1, z), 0.02, 0.02, "all"), ((-2.3 + i * 0.46, y - 0.2, z), 0.065, 0.065, "all"), ((-2.3 + i * 0.46, y - long, z), 0.08, 0.08, "all")], WAX, 5)
    frame.tube([((3.9, 0.35, -0.4), 0.7, 0.7, "all"), ((3.9, 1.15, -0.4), 0.85, 0.85, "all")], (0.2, 0.19, 0.2), 9)  # the vat
    frame.tube([((3.9, 1.16, -0.4), 0.74, 0.74, "all"), ((3.9, 1.18, -0.4), 0.74, 0.74, "all")], (0.95, 0.8, 0.5, 0.4), 9)
    frame.tube([((3.9, 0, -0.4), 0.75, 0.75, "all"), ((3.9, 0.34, -0.4), 0.4, 0.4, "all")], (0.95, 0.4, 0.12, 0), 7)
    save("DippingFrame", frame, ([0, 1.4, 0], [5, 2.8, 1]))


def make_things():
    make_reeds()
    make_ferry()
    make_stook()
    make_scarecrow()
    make_hives()
    make_candles()
    make_chandlery()
