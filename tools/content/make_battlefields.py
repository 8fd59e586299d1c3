#!/usr/bin/env python3
"""Makes the places where fights are fought: a way along z, from 0 to 90, wide enough for two teams, through woods, a pass
in the snow or a cavern; and for each light that shines there a scene, content/scenes/Battle*.json. All have the same
ground to walk on, so that any layout of a level fits any of them."""
import json
import math
import random

from make_levels import BOSS_VIEW, FAR_VIEW, THIEVES, VIEW
from make_scenery import CONTENT, SHADED, Land, lines, mix, new, place, save, save_template, shades
import downstream
import far_bank
from landmarks import ROOM, make_eyes, make_landmarks, make_light
from stair import make_stair
from texture import layers

TRUNK, SNOW = (0.36, 0.26, 0.18), (0.8, 0.86, 0.93)
CRYSTAL = (0.25, 0.75, 0.8, 0.35)  # an alpha below 1 shines by itself
PLACES = {
    # The ground on the way, beside it and far from it; what stands along it, the first the rarest; what grows there; what falls from above: its look, colour, and how many a second.
    "Forest": {"ground": ((0.55, 0.45, 0.33), (0.29, 0.42, 0.2), (0.13, 0.27, 0.18)), "row": ("Rock", "Oak", "Pine"),
               "small": {"grass": (0.2, 0.36, 0.14), "flower": ((0.9, 0.88, 0.78), (0.62, 0.45, 0.78), (0.9, 0.72, 0.3)),
                         "stone": (0.5, 0.5, 0.48), "bush": (0.17, 0.31, 0.13), "log": (0.4, 0.29, 0.19)}, "dry": (0.4, 0.4, 0.19),
               "falling": ("Feather", (0.72, 0.6, 0.26), 14)},
    "Pass": {"ground": ((0.5, 0.47, 0.46), (0.72, 0.78, 0.86), (0.62, 0.7, 0.82)), "row": ("Cliff", "SnowRock", "SnowPine"),
             "small": {"grass": (0.45, 0.42, 0.33), "stone": (0.45, 0.48, 0.55), "drift": SNOW, "log": (0.36, 0.29, 0.24)}, "dry": (0.6, 0.66, 0.76),
             "falling": ("Soft", SNOW, 45)},
    "Cavern": {"ground": ((0.44, 0.39, 0.38), (0.27, 0.25, 0.31), (0.17, 0.16, 0.22)), "row": ("Crystals", "Pillar", "Spire"),
               "small": {"stone": (0.33, 0.31, 0.38), "mushroom": (0.3, 0.75, 0.8, 0.4)}, "dry": (0.34, 0.29, 0.4),
               "falling": ("Soft", (0.4, 0.85, 0.9), 9)},
    "Reeds": {"ground": ((0.42, 0.37, 0.26), (0.4, 0.42, 0.22), (0.2, 0.24, 0.17)), "row": ("Willow", "Sedge", "Reeds"),
              "small": {"grass": (0.42, 0.46, 0.2), "flower": ((0.95, 0.85, 0.35), (0.6, 0.55, 0.85)), "stone": (0.42, 0.42, 0.38)}, "dry": (0.52, 0.46, 0.27),
              "falling": ("Soft", (0.95, 0.95, 0.7), 10), "height": lambda x, z: far_bank.shore(abs(x - bend(z)), z), "water": far_bank.WATER,
              "landmarks": [("FerryHut", 35, -12.5, -30), ("Punt", 58, -10.5, 40)],
              "more": lambda land: [far_bank.lay_planks("ReedsPlanks", bend), far_bank.make_water("ReedsWater")]},
    "Barley": {"ground": ((0.6, 0.5, 0.33), (0.72, 0.56, 0.26), (0.62, 0.46, 0.2)), "row": ("Oak", "Scarecrow", "Stook"), "taken": 0.3,
               "small": {"grass": (0.78, 0.62, 0.26), "flower": ((0.85, 0.2, 0.15), (0.3, 0.42, 0.85), (0.85, 0.2, 0.15)), "stone": (0.6, 0.55, 0.45)}, "dry": (0.8, 0.66, 0.34),
               "falling": ("Feather", (0.95, 0.82, 0.45), 8), "landmarks": [("Hives", 34, -11, -26), ("HarvestWagon", 59, -11.5, -65)],
               "more": lambda land: far_bank.grow_barley("Barley", bend, land, is_near(((34, -11, 6), (59, -11.5, 4.5))))},
    "Wax": {"ground": ((0.6, 0.52, 0.42), (0.8, 0.75, 0.62), (0.6, 0.55, 0.52)), "row": ("WaxHill", "TallCandle", "Candles"),
            "small": {"stone": (0.88, 0.83, 0.7), "drift": (0.9, 0.86, 0.74), "mushroom": (0.85, 0.5, 0.18, 0)}, "dry": (0.72, 0.62, 0.46),
            "falling": ("Soft", (1, 0.75, 0.35), 12), "fires": True, "candles": ("Candles", "TallCandle"),
            "landmarks": [("Chandlery", 35, -13, -28), ("DippingFrame", 60, -11, -24)]},
    "Weir": {"ground": ((0.44, 0.41, 0.4), (0.3, 0.36, 0.26), (0.17, 0.22, 0.2)), "row": ("Willow", "Reeds", "Sedge"), "taken": 0.6,
             "small": {"grass": (0.32, 0.4, 0.24), "stone": (0.46, 0.46, 0.48)}, "dry": (0.42, 0.42, 0.3),
             "falling": ("Soft", (1, 0.8, 0.5), 9), "height": lambda x, z: far_bank.shore(abs(x - bend(z)), z), "water": far_bank.WATER,
             "landmarks": [("SluiceHouse", 33, -13, -28), ("Weir", 60, -14.5, -12)],
             "more": lambda land: [downstream.float_lights("WeirLights", bend), downstream.mirror_lights("WeirMirrors", bend), far_bank.make_water("WeirWater")]},
    "Street": {"ground": ((0.47, 0.44, 0.46), (0.33, 0.38, 0.27), (0.2, 0.25, 0.22)), "row": ("Oak", "WashingLine", "FlowerPots"), "taken": 0.3,
               "small": {"grass": (0.26, 0.36, 0.2), "flower": ((0.9, 0.85, 0.7), (0.8, 0.4, 0.4), (0.5, 0.55, 0.85)), "stone": (0.5, 0.48, 0.5)}, "dry": (0.42, 0.4, 0.34),
               "falling": ("Soft", (1, 0.8, 0.5), 9), "fires": True,
               "landmarks": [*((f"LitHouse{i * 2 % 3}", 3 + i * 7.4, -12.6 - (i % 2), -48) for i in range(13)), ("WashingLine", 36, 8.5, 10), ("WashingLine", 61, 9, -20)]},
    "Yard": {"ground": ((0.55, 0.48, 0.38), (0.3, 0.42, 0.24), (0.16, 0.28, 0.2)), "row": ("Rock", "Oak", "Stook"), "taken": 0.6, "gate": False,
             "small": {"grass": (0.24, 0.38, 0.18), "flower": ((0.9, 0.88, 0.78), (0.62, 0.55, 0.85), (0.9, 0.8, 0.4)), "stone": (0.5, 0.5, 0.48), "bush": (0.17, 0.31, 0.15)},
             "dry": (0.42, 0.42, 0.24), "falling": ("Soft", (0.8, 1, 0.6), 8), "fires": True, "landmarks": [("HarvestWagon", 56, -11.5, -65), ("Well", 82, -11.8, 0), ("NewMill", 97, 0, 4)]},
}
# Places on the ground of another one: what it is known by, each how far along the way, how far beside it, and its turn; the trees near it; and who looks on.
NAMED = {
    "Mill": {"like": "Forest", "landmarks": [("Mill", 36, -12, -28), ("Barn", 69, -13.5, -24)], "trees": "Snag"},
    "Chapel": {"like": "Pass", "landmarks": [("Chapel", 35, -12, -30), ("Belfry", 61, -11.5, -30)]},
    "Watch": {"like": "Cavern", "landmarks": [("Watch", 33, -9, -22), ("Watch", 59, -9.5, -22)], "eyes": 46, "fires": True},
}
OFTEN = {"grass": 6, "flower": 1.4, "stone": 1.2, "drift": 1, "mushroom": 0.15, "bush": 0.7, "log": 0.12}
WARM = {"color": [1, 0.68, 0.36, 1], "range": 13}
# Cool light from where the way leads, so that whoever stands on it has a bright edge.
BACK = {"color": [0.62, 0.78, 1, 1], "intensity": 0.12}
# Which place, its sky, the sun's rotation, colour and strength, the light from all around, the fog with its ends, and
# what the picture does with it (`told`: what else lies in the scene). At night a light goes with the team; by day one shines from behind.
SCENES = {
    "BattleForest": ("Forest", "Day", (48, 30), ((1, 0.93, 0.78), 1.9), (0.38, 0.46, 0.6), ((0.62, 0.74, 0.8), 22, 180), {}),
    "BattleForestDusk": ("Forest", "Evening", (24, 48), ((1, 0.83, 0.68), 1.9), (0.38, 0.42, 0.6),
                         ((0.64, 0.54, 0.58), 20, 150), {"bloomThreshold": 1.4, "finalExposure": 1.45}),
    "BattleForestNight": ("Forest", "Night", (52, -24), ((0.5, 0.66, 1), 0.9), (0.2, 0.25, 0.42), ((0.1, 0.15, 0.3), 14, 90),
                          {"finalExposure": 1.5, "bloomThreshold": 0.9, "lamp": 2}),
    "BattlePass": ("Pass", "Day", (34, 40), ((1, 0.95, 0.86), 1.5), (0.36, 0.43, 0.56), ((0.7, 0.78, 0.88), 20, 130), {}),
    "BattleMill": ("Mill", "Evening", (30, 36), ((1, 0.84, 0.62), 1.8), (0.36, 0.4, 0.54), ((0.6, 0.56, 0.56), 18, 130),
                   {"bloomThreshold": 1.4, "falling": ("Soft", (0.45, 0.43, 0.42), 18)}),
    "BattleChapel": ("Chapel", "Evening", (22, 50), ((1, 0.78, 0.6), 1.5), (0.36, 0.4, 0.6), ((0.6, 0.6, 0.74), 18, 120), {"bloomThreshold": 1.3}),
    "BattleWatch": ("Watch", "Night", (62, 20), ((0.5, 0.6, 1), 0.8), (0.2, 0.2, 0.36), ((0.04, 0.05, 0.11), 12, 60),
                    {"finalExposure": 1.5, "bloomThreshold": 0.9, "lamp": 2.2}),
    "BattleCavern": ("Cavern", "Night", (62, 20), ((0.66, 0.7, 1), 0.95), (0.24, 0.22, 0.36), ((0.07, 0.07, 0.14), 14, 75),
                     {"finalExposure": 1.5, "bloomThreshold": 0.9, "lamp": 2.2}),
    "BattleReeds": ("Reeds", "Dawn", (28, 52), ((1, 0.86, 0.66), 1.7), (0.4, 0.46, 0.54), ((0.78, 0.81, 0.76), 22, 125),
                    {"air": "ForestEvening", "bloomThreshold": 1.4, "reflectSkybox": True, "reflectionPlainHeight": far_bank.WATER}),
    "BattleHives": ("Barley", "Day", (52, 40), ((1, 0.92, 0.7), 2.1), (0.42, 0.46, 0.56), ((0.86, 0.82, 0.66), 26, 170), {"air": "ForestDay"}),
    "BattleChandlery": ("Wax", "Night", (50, 30), ((0.6, 0.68, 1), 0.9), (0.3, 0.27, 0.4), ((0.12, 0.09, 0.2), 16, 80),
                        {"finalExposure": 1.45, "bloomThreshold": 0.95, "lamp": 1.8, "air": "ForestNight"}),
    "BattleWeir": ("Weir", "Evening", (22, 50), ((1, 0.76, 0.6), 1.3), (0.34, 0.38, 0.58), ((0.46, 0.45, 0.58), 20, 115),
                   {"air": "ForestEvening", "bloomThreshold": 1.2, "finalExposure": 1.4, "reflectSkybox": True, "reflectionPlainHeight": far_bank.WATER}),
    "BattleStreet": ("Street", "Night", (52, 34), ((0.55, 0.64, 1), 1), (0.28, 0.28, 0.42), ((0.13, 0.12, 0.24), 18, 95),
                     {"finalExposure": 1.5, "bloomThreshold": 0.95, "lamp": 1.6, "air": "ForestNight"}),
    "BattleYard": ("Yard", "Night", (48, -24), ((0.56, 0.7, 1), 1.2), (0.26, 0.32, 0.48), ((0.1, 0.16, 0.32), 20, 120),
                   {"finalExposure": 1.5, "bloomThreshold": 0.95, "lamp": 1.5, "air": "ForestNight", "told": downstream.look_up}),
}
# The Long Stair, ten steps in each light: its sky, and the rest as above.
STAIR = [
    ("Dawn", (26, 62), ((1, 0.8, 0.62), 1.7), (0.42, 0.42, 0.58), ((0.86, 0.7, 0.7), 24, 170), {"falling": ("Soft", (1, 0.9, 0.75), 8)}),
    ("Day", (46, 40), ((1, 0.94, 0.82), 1.8), (0.38, 0.46, 0.62), ((0.66, 0.78, 0.9), 26, 190), {"falling": ("Feather", (0.9, 0.92, 0.95), 5)}),
    ("Evening", (20, -58), ((1, 0.66, 0.36), 1.9), (0.34, 0.34, 0.58), ((0.72, 0.48, 0.5), 26, 190),
     {"bloomThreshold": 1.4, "finalExposure": 1.4, "falling": ("Feather", (0.9, 0.5, 0.25), 10), "more": ["StairGlow"]}),
    ("Night", (48, 42), ((0.52, 0.66, 1), 1), (0.22, 0.27, 0.46), ((0.1, 0.15, 0.32), 18, 130),
     {"finalExposure": 1.5, "bloomThreshold": 0.9, "lamp": 1.6, "falling": ("Soft", (1, 0.7, 0.3), 7), "more": ["StairGlow"]}),
    ("Storm", (58, 30), ((0.8, 0.86, 1), 1), (0.36, 0.42, 0.52), ((0.42, 0.48, 0.56), 16, 95), {"falling": ("Soft", (0.85, 0.9, 0.96), 90), "more": ["StairGlow"]}),
]
SCENES.update({f"BattleStair{i + 1}": ("Stair", *light, {**picture, "air": "PassDay"}) for i, (*light, picture) in enumerate(STAIR)})
# A battle server's fights with a boss go round the middle of the scene: there the last clearing lies, open on all sides.
CLEARING = 80
for name, like in (("BattleClearing", "BattleForestDusk"), ("BattleSummit", "BattlePass")):
    SCENES[name] = (*SCENES[like][:-1], {**SCENES[like][-1], "middle": CLEARING})


def bend(z):
    return math.sin(z * 0.055) * 4


def is_near(places):
    """Of places along the way and beside it, each so far around."""
    return lambda x, z: any(math.hypot(x - bend(along) - aside, z - along) < far for along, aside, far in places)


def height(x, z):
    return max(abs(x - bend(z)) - 9, 0) ** 1.5 * 0.09


def sights(view=VIEW):
    """From where the camera looks to whom: teams on the way, who follows a thief off it, and those who go round a boss."""
    fighters = [(bend(z) + aside, z) for z in range(0, 84, 3) for aside in (-5, 0, 5)]
    for places in THIEVES:
        for (start, left), (end, right) in zip(places, places[1:]):
            fighters += [(bend(z) + aside, z) for z, aside in ((start + (end - start) * i / 4, left + (right - left) * i / 4) for i in range(5))]
    turn, back, high = math.radians(view["_rotationLeftAndRight"]), -view["_distance"], view["_height"]
    for x, z in fighters:
        yield (x - math.sin(turn) * back, high, z - math.cos(turn) * back), (x, z)
    back, high = 7 - BOSS_VIEW["_distance"], BOSS_VIEW["_height"]
    for step in range(36):
        x, z = math.sin(math.radians(step * 10)), math.cos(math.radians(step * 10))
        yield (bend(CLEARING) + x * back, high, CLEARING + z * back), (bend(CLEARING) + x * 7, CLEARING + z * 7)


SIGHTS, FAR_SIGHTS = list(sights()), list(sights(FAR_VIEW))


def room(x, z, seen=SIGHTS, crown=2):
    """How high a thing may be there that hides nobody."""
    head = 1.5
    highest = math.inf
    for (a, high, b), (c, d) in seen:
        share = ((x - a) * (c - a) + (z - b) * (d - b)) / ((c - a) ** 2 + (d - b) ** 2)
        share = min(max(share, 0), 1)
        if math.hypot(a + (c - a) * share - x, b + (d - b) * share - z) < crown:
            highest = min(highest, high + (head - high) * share - head)
    return highest


def make_things():
    """What stands in the snow and below the ground."""
    pine = new(21)
    pine.tube([((0, 0, 0), 0.22, 0.22, "all"), ((0, 1.6, 0), 0.15, 0.15, "all")], TRUNK)
    for low, wide, high in ((0.9, 1.5, 3.1), (2.3, 1.2, 4.3), (3.6, 0.85, 5.6)):
        spin = pine.random.random()
        pine.tube([((0, low, 0), wide, wide, "all"), ((0, high, 0), 0, 0, "all")], (0.15, 0.27, 0.27), 7, spin)
        top = low + (high - low) * 0.45
        pine.tube([((0, top, 0), wide * 0.6, wide * 0.6, "all"), ((0, high + 0.06, 0), 0, 0, "all")], SNOW, 7, spin)
    save("SnowPine", pine, ([0, 2, 0], [0.7, 4, 0.7]))

    rock = new(22)
    rock.rock((0, 0.45, 0), (1.8, 1.3, 1.5), (0.42, 0.45, 0.52), "all", 7)
    rock.rock((0.05, 1, 0), (1.3, 0.5, 1.1), SNOW, "all", 7)
    save("SnowRock", rock, ([0, 0.6, 0], [1.8, 2.4, 1.6]))

    cliff = new(23)
    for x, y, z, size in ((0, 1.6, 0, 3.6), (1.9, 1, 0.6, 2.6), (-1.8, 0.8, -0.5, 2.4)):
        cliff.rock((x, y, z), (size, size * 1.3, size * 0.9), (0.4, 0.43, 0.5), "all", 7)
        cliff.rock((x, y + size * 0.58, z), (size * 0.75, size * 0.3, size * 0.66), SNOW, "all", 7)
    save("Cliff", cliff, ([0, 2, 0], [4, 4, 3]))

    for name, seed, high, wide in (("Pillar", 24, 9, 1.5), ("Spire", 25, 4.2, 1.1)):
        stone = new(seed)
        rings = [((0, 0, 0), wide, wide, "all"), ((0.1, high * 0.35, 0), wide * 0.55, wide * 0.6, "all"),
                 ((-0.1, high * 0.7, 0.1), wide * 0.5, wide * 0.45, "all")]
        rings.append(((0, high, 0), wide * 0.9, wide * 0.9, "all") if name == "Pillar" else ((0, high, 0), 0, 0, "all"))
        stone.tube(rings, (0.3, 0.28, 0.36), 7, stone.random.random())
        stone.rock((wide * 0.8, 0.3, 0.3), (1.2, 0.9, 1), (0.26, 0.25, 0.32), "all")
        save(name, stone, ([0, 2, 0], [wide * 1.2, 4, wide * 1.2]))

    crystals = new(26)
    crystals.rock((0, 0.2, 0), (1.9, 0.8, 1.6), (0.24, 0.23, 0.3), "all")
    for x, z, high, lean in ((0, 0, 2.4, 0.1), (0.5, 0.2, 1.5, 0.5), (-0.5, -0.1, 1.7, -0.4), (0.1, -0.5, 1.1, 0.1)):
        crystals.tube([((x, 0.2, z), 0.16, 0.16, "all"), ((x + lean * 0.7, high * 0.75, z), 0.24, 0.24, "all"),
                       ((x + lean, high, z), 0, 0, "all")], CRYSTAL, 5)
    save("Crystals", crystals, ([0, 1, 0], [1.6, 2, 1.4]))


def grow(name, kinds, land):
    """Grass, flowers and stones beside the way: a mesh for each stretch of it, as nobody touches them and few are in sight."""
    chance = random.Random(14)
    vertices, colours, stretches = [], [], []

    def triangle(corners, colour):
        shade = chance.uniform(0.88, 1.12)
        for corner in corners:
            vertices.extend(round(part, 2) for part in corner)
            colours.extend(round(min(part * shade, 1), 2) for part in colour[:3])
            colours.append(colour[3] if len(colour) > 3 else 1)

    def tuft(x, y, z, colour, size):
        for _ in range(3):
            angle, lean = chance.uniform(0, 2 * math.pi), chance.uniform(0.05, 0.2)
            a, b = math.cos(angle) * 0.05 * size, math.sin(angle) * 0.05 * size
            top = (x + math.cos(angle + 1) * lean, y + chance.uniform(0.25, 0.5) * size, z + math.sin(angle + 1) * lean)
            triangle([(x - a, y, z - b), top, (x + a, y, z + b)], colour)
            triangle([(x + a, y, z + b), top, (x - a, y, z - b)], colour)

    def lump(x, y, z, colour, wide, high):
        rim = [(x + math.sin(i * math.pi / 2.5) * wide * chance.uniform(0.8, 1.2), y - 0.03,
                z + math.cos(i * math.pi / 2.5) * wide * chance.uniform(0.8, 1.2)) for i in range(5)]
        top = (x + chance.uniform(-0.3, 0.3) * wide, y + high, z)
        for i in range(5):
            triangle([rim[i], rim[(i + 1) % 5], top], colour)

    def bush(x, y, z, colour):
        for _ in range(5):
            size = chance.uniform(0.35, 0.62)
            dx, dz = chance.uniform(-0.55, 0.55), chance.uniform(-0.45, 0.45)
            light = chance.uniform(0.85, 1.25)
            lump(x + dx, y, z + dz, tuple(part * light for part in colour), size, size * chance.uniform(1, 1.5))

    def log(x, y, z, colour):
        """Felled long ago, with five sides."""
        angle, half, thick = chance.uniform(0, math.pi), chance.uniform(0.8, 1.3), chance.uniform(0.17, 0.25)
        along = math.sin(angle), math.cos(angle)
        rings = [[(x + along[0] * end + along[1] * math.cos(i * 1.257) * thick, y + thick * 0.7 + math.sin(i * 1.257) * thick,
                   z + along[1] * end - along[0] * math.cos(i * 1.257) * thick) for i in range(5)] for end in (-half, half)]
        for i in range(5):
            j = (i + 1) % 5
            for corners in ((rings[0][i], rings[0][j], rings[1][j]), (rings[0][i], rings[1][j], rings[1][i])):
                triangle(corners, colour)
                triangle(corners[::-1], colour)
            for ring in rings:
                cut = (ring[0], ring[i], ring[j])
                triangle(cut, tuple(part * 1.5 for part in colour))
                triangle(cut[::-1], tuple(part * 1.5 for part in colour))

    for z in range(-14, 106):
        if z in (10, 34, 58, 82, 105):
            stretches.append((vertices[:], colours[:]))
            vertices.clear()
            colours.clear()
        for _ in range(6):
            way = chance.uniform(3.2, 13) * chance.choice((-1, 1))
            x, along = bend(z) + way, z + chance.random()
            y = land.at(x, along)
            kind = chance.choices(list(kinds), [OFTEN[kind] for kind in kinds])[0]
            colour = kinds[kind]
            if kind in ("bush", "log"):  # beside those who fight
                x = bend(z) + math.copysign(chance.uniform(6.5, 12), way)
                (bush if kind == "bush" else log)(x, land.at(x, along), along, colour)
            elif kind == "grass":
                for _ in range(chance.choice((1, 2, 3))):
                    a, b = x + chance.uniform(-0.3, 0.3), along + chance.uniform(-0.3, 0.3)
                    tuft(a, y, b, colour, chance.uniform(0.7, 1.4))
            elif kind == "mushroom":
                for _ in range(4):
                    dx, dz, size = chance.uniform(-0.4, 0.4), chance.uniform(-0.4, 0.4), chance.uniform(0.7, 1.4)
                    lump(x + dx, y + 0.14 * size, along + dz, colour, 0.13 * size, 0.1 * size)
            elif kind == "flower":
                tuft(x, y, along, kinds.get("grass", colour[0]), 0.6)
                lump(x, y + 0.34, along, chance.choice(colour), 0.09, 0.08)
            else:
                size = chance.uniform(0.5, 1.3) * (2.2 if kind == "drift" else 1)
                lump(x, y, along, colour, 0.2 * size, 0.16 * size)
    grown = []
    for i, (places, shades_of) in enumerate(stretches):
        mesh = {"vertices": places, "colors": shades_of, "triangles": [list(range(len(places) // 3))]}
        (CONTENT / f"scenery/{name}{i}.mesh").write_text(json.dumps(mesh, separators=(",", ":")) + "\n")
        grown.append({"name": f"Growth{i}", "components": [{"type": "Engine.MeshRenderer", "sharedMesh": f"scenery/{name}{i}.mesh",
                                                            "sharedMaterials": ["scenery/Scenery.mat"]}]})
    return grown


def make_place(name, look):
    chance = random.Random(13)
    way, beside, far = look["ground"]
    high = look.get("height", height)

    tone, patches = layers(3, 9, 3), layers(8, 5, 2)

    def colour(x, z):
        """Nowhere quite the same: the way is darker at its edges, the meadow dry here and lush there."""
        at = (x + 40) / 160 % 1, (z + 40) / 160 % 1
        aside = abs(x - bend(z)) + (tone(*at) - 0.5) * 2.4
        meadow = mix(beside, look["dry"], (patches(*at) - 0.5) * 3)
        trodden = mix(way, tuple(part * 0.8 for part in way), (aside - 1.4) / 1.6)
        light = 0.86 + 0.28 * tone(*at)
        return tuple(part * light for part in mix(mix(trodden, meadow, (aside - 3) / 1.2), far, (aside - 12) / 8))
    land = Land(lines(-40, 8, -16, 2, 16, 8, 40), lines(-40, 4, 120), high, colour)
    land.save(name + "Ground")
    rare, some, most = look["row"]
    things = [place(name + "Ground", 0, 0)]
    for z in range(-14, 106, 3):
        for side in (-1, 1):
            for row in (9.5, 14, 19.5):
                x = bend(z) + side * (row + chance.uniform(0, 3))
                kind = rare if chance.random() < 0.12 else some if chance.random() < 0.3 else most
                along, turn, size = z + chance.uniform(-1, 1), chance.uniform(0, 360), chance.uniform(0.8, 1.5)
                size = min(size, (room(x, along) - high(x, z)) / SHADED[kind][1])
                if size > 0.25 and ("taken" not in look or chance.random() < look["taken"]):
                    things.append(place(kind, x, along, high(x, z) - 0.1, turn, size))
    if look.get("gate", True):
        things.append(place("Gate", bend(94), 94, turn=8))
    growth = [*grow(name + "Growth", look["small"], land), *look.get("more", lambda _: ())(land)]
    if "landmarks" in look:
        make_named(name, look, things, growth, land)
        return
    save_template(name, {"name": name, "children": [*things, shades(name + "Shades", things, (48, 30), land), *growth]})
    for other, named in NAMED.items():
        if named["like"] == name:
            make_named(other, named, things, growth, land)


def make_named(name, look, things, growth, land):
    """The same way, past something that gives it a name."""
    chance = random.Random(17)
    marks = []
    for kind, z, aside, turn in look["landmarks"]:
        x = bend(z) + aside
        marks.append(place(kind, x, z, max(land.height(bend(z) + aside * 0.8, z) - 0.05, look.get("water", -1)), turn))

    def near(thing, factor=1.0):
        """Beside one of them, or before it as the camera sees it."""
        x, _, z = thing["position"]
        turn = math.radians(FAR_VIEW["_rotationLeftAndRight"])
        return any(math.hypot(x - a + math.sin(turn) * away, z - b + math.cos(turn) * away) < ROOM[kind] * factor
                   for (kind, *_), mark in zip(look["landmarks"], marks) for a, _, b in [mark["position"]] for away in (0, 5, 10))

    def is_low(thing):
        """And not before the eyes of a camera that hangs lower than elsewhere."""
        x, y, z = thing["position"]
        kind = thing["template"].split("/")[-1].split(".")[0]
        return "Ground" in kind or kind == "Gate" or y + SHADED[kind][1] * thing.get("scale", [1])[0] < room(x, z, FAR_SIGHTS, 3.2)
    kept = [thing for thing in things if is_low(thing) and ("Ground" in thing["template"] or not near(thing))]
    if "trees" in look:
        kept = [{**thing, "template": f"templates/Scenery/{look['trees']}.prefab"} if near(thing, 1.8) and chance.random() < 0.7 and "Ground" not in thing["template"]
                else thing for thing in kept]
    if "eyes" in look:
        places = []
        for _ in range(look["eyes"]):
            z, aside = chance.uniform(8, 90), chance.uniform(8.5, 15) * chance.choice((-1, 1))
            places.append((bend(z) + aside, height(bend(z) + aside, z) + chance.uniform(0.45, 1.1), z))
        growth = [*growth, make_eyes(name + "Eyes", places)]
    if "fires" in look:
        growth = [*growth, make_light(name + "Light", [mark["position"][::2] for mark in marks], land)]
    if "candles" in look:
        small = [thing["position"][::2] for thing in kept if any(kind in thing["template"] for kind in look["candles"])]
        growth = [*growth, make_light(name + "Glow", [(x, z) for x, z in small if 0 < z < 90 and abs(x - bend(z)) < 13], land, 3.4, 4)]
    save_template(name + "Place", {"name": name, "children": [*kept, *marks, shades(name + "Shades", kept + marks, (48, 30), land), *growth]})


def make_falling(look, colour, count, middle):
    """Leaves, flakes or sparks in the air: all of them on the best devices, fewer on others, none on the weakest."""
    alpha = {"keys": [{"time": 0, "value": 0, "outTangent": 5}, {"time": 0.2, "value": 1, "inTangent": 5, "outTangent": 0},
                      {"time": 0.75, "value": 1, "inTangent": 0, "outTangent": -4}, {"time": 1, "value": 0, "inTangent": -4}]}
    names = "All", "Few"
    return {"name": "SceneRenderingControllerContainer",
            "components": [{"type": "SceneRenderingControllerConsole",
                            **{f"sceneRenderingControllerObjectGroupT{i}": [name] for i, name in enumerate(names)}}],
            "children": [{"name": name, "active": False, "position": [0, 4.5, middle], "rotation": [90, 0, 0], "components": [
                {"type": "Engine.ParticleSystem", "sharedMaterials": [f"materials/{look}.mat"], "rotations": [0, 90], "shape": "Box",
                 "shapeScale": [34, 100, 2], "lifetimes": [5, 7], "speeds": [0.6, 1.2], "sizes": [0.05, 0.1],
                 "startColor": [*colour, 1], "emissionRate": rate, "alphaOverLifetime": alpha}]}
                         for name, rate in zip(names, (count, count // 3))]}


def make_scene(name, where, sky, angles, sun, ambient, fog, picture):
    (colour, strength), (haze, start, end) = sun, fog
    picture = dict(picture)
    lamp = picture.pop("lamp", 0)
    middle = picture.pop("middle", 0)
    like = NAMED[where]["like"] if where in NAMED else where
    is_named = where in NAMED or "landmarks" in PLACES.get(where, ())
    falling = picture.pop("falling", None) or PLACES[like]["falling"]
    air = picture.pop("air", like + sky)
    told = picture.pop("told", list)()
    land = place(where, -bend(middle), -middle) if middle else {"template": f"templates/Scenery/{where}{'Place' if is_named else ''}.prefab"}
    lights = [{"name": "sun", "rotation": [*angles, 0], "components": [
        {"type": "Engine.Light", "kind": "Directional", "color": [*colour, 1], "intensity": strength}]}]
    if lamp:
        lights.append({"name": "second", "position": [0, 3.5, 0], "components": [
            {"type": "Engine.Light", "kind": "Point", "intensity": lamp, **WARM}]})
    else:
        lights.append({"name": "second", "rotation": [28, 196, 0], "components": [
            {"type": "Engine.Light", "kind": "Directional", **BACK}]})
    nodes = [land, *({"template": f"templates/Scenery/{more}.prefab"} for more in picture.pop("more", ())), *lights,
             {"name": "air", "components": [
                 {"type": "Engine.SceneSettings", "ambientLight": [*ambient, 1], "fog": True, "fogColor": [*haze, 1],
                  "fogStartDistance": start, "fogEndDistance": end}]},
             {"name": "picture", "tag": "SceneRenderingController", "components": [
                 {"type": "SceneRenderParams", "primaryLight": "/sun", "secondaryLight": "/second",
                  "lightsConfig1": f"PrimaryDirSpecSecondary{'Point' if lamp else 'Dir'}Spec",
                  "dynamicObjectSecondaryLightIntensityAdjustment": 1.3 if lamp else 7, "skyboxMaterial": f"scenery/{sky}.mat",
                  "dynamicObjectIndirectLightSpecularCubemap": f"scenery/{sky}.cube.png", "mainCameraNearClip": 1,
                  "mainCameraFarClip": 300, "mainCameraFOV": 45, "primaryLightShadowBlurSize": 1.5,
                  "OSDDynamicObjectSecondaryLightIntensityAdjustment1": 1.2, "graphicsQualityOverride": False,
                  "finalExposure": 1.35, "tmHDRMax": 2, "enableBloom": True, "bloomThreshold": 1.6,
                  # A lamp outshines what the moon casts: there shadows are round, under the feet.
                  "bloomIntensity": 0.4, **({"planarShadowMode": "ForceBlob"} if lamp else {}), **picture}]},
             make_falling(*falling, 45 if not middle else 0),
             {"name": "camera_cutscenes", "position": [0, 11, -12], "rotation": [24, 0, 0]}, *told]
    air = f"sounds/Air/{air}.wav"
    if (CONTENT / air).exists():
        nodes.append({"name": "Scene_Audio", "components": [{"type": "Engine.AudioSource", "clip": air, "loop": True, "playOnAwake": False}]})
    rows = ",\n  ".join(json.dumps(node) for node in nodes)
    (CONTENT / f"scenes/{name}.json").write_text(f'{{"nodes": [\n  {rows}\n]}}\n')


if __name__ == "__main__":
    make_things()
    make_landmarks()
    far_bank.make_things()
    downstream.make_things()
    for name, look in PLACES.items():
        make_place(name, look)
    make_stair()
    for name, scene in SCENES.items():
        make_scene(name, *scene)
