#!/usr/bin/env python3
"""Makes what the sample scenes look like: content/scenery/ and content/templates/Scenery/."""
import json
import math
import pathlib
import random
import sys

sys.path.insert(0, str(pathlib.Path(__file__).parent))
from canvas import png  # noqa: E402
from models.shapes import Model  # noqa: E402

CONTENT = pathlib.Path(__file__).parents[2] / "content"
TERRAIN = 11  # the layer of the ground
GRASS, EARTH, STONE, DARK = (0.36, 0.52, 0.24), (0.55, 0.43, 0.29), (0.56, 0.55, 0.53), (0.33, 0.33, 0.36)
WINDOW = (0.85, 0.5, 0.16, 0)  # an alpha below 1 shines by itself
WOOD, PLASTER, ROOF, SLATE = (0.42, 0.29, 0.18), (0.83, 0.77, 0.65), (0.62, 0.27, 0.19), (0.3, 0.36, 0.46)
GLOW = (0.6, 0.36, 0.13, 0)  # weaker, for what the player sees all day
PETALS = ((0.78, 0.2, 0.2), (0.92, 0.72, 0.26), (0.9, 0.86, 0.8))
PINE, LEAVES, GOLD, WATER = (0.12, 0.26, 0.18), (0.26, 0.38, 0.15), (0.95, 0.76, 0.36), (0.25, 0.45, 0.6)


def write(path, value):
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text(value + "\n")


def save_mesh(name, model):
    mesh = model.mesh()
    text = ",\n".join(f'  "{key}": {json.dumps(mesh[key], separators=(",", ":"))}'
                      for key in ("vertices", "colors", "triangles"))
    write(CONTENT / f"scenery/{name}.mesh", "{\n" + text.replace(".0,", ",") + "\n}")


def save(name, model, solid=None, material="scenery/Scenery.mat"):
    """A model that stands still, with the box that stops those who walk into it."""
    save_mesh(name, model)
    parts = [{"type": "Engine.MeshRenderer", "sharedMesh": f"scenery/{name}.mesh",
              "sharedMaterials": [material]}]
    if solid:
        centre, size = solid
        parts.append({"type": "Engine.BoxCollider", "isStatic": True, "center": centre, "size": size})
    save_template(name, {"name": name, "components": parts})


def save_template(name, node):
    children = node.pop("children", [])
    text = json.dumps(node)[:-1]
    if children:
        text += ', "children": [\n  ' + ",\n  ".join(map(json.dumps, children)) + "\n]"
    write(CONTENT / f"templates/Scenery/{name}.prefab", text + "}")


def place(name, x, z, y=0.0, turn=0.0, size=1.0):
    node = {"template": f"templates/Scenery/{name}.prefab", "position": [round(x, 2), round(y, 2), round(z, 2)]}
    if turn:
        node["rotation"] = [0, round(turn), 0]
    if size != 1:
        node["scale"] = [round(size, 2)] * 3
    return node


class Land:
    """A sheet of ground between lines along x and z: close ones where paths run, wide ones where nobody walks."""

    def __init__(self, xs, zs, height, colour):
        self.xs, self.zs, self.height, self.colour = xs, zs, height, colour

    def save(self, name):
        vertices, colours = [], []
        chance = random.Random(5)
        for a, b in zip(self.xs, self.xs[1:]):
            for c, d in zip(self.zs, self.zs[1:]):
                for corners in (((a, c), (a, d), (b, d)), ((a, c), (b, d), (b, c))):
                    shade = 1 + chance.uniform(-0.04, 0.04)  # no two sods are alike
                    for x, z in corners:
                        vertices += [x, round(self.height(x, z), 2), z]
                        colours += [round(min(part * shade, 1), 2) for part in self.colour(x, z)] + [1]
        mesh = {"vertices": vertices, "colors": colours, "triangles": [list(range(len(vertices) // 3))]}
        write(CONTENT / f"scenery/{name}.mesh", json.dumps(mesh, separators=(",", ":")))
        width, depth = self.xs[-1] - self.xs[0], self.zs[-1] - self.zs[0]
        middle = [(self.xs[0] + self.xs[-1]) / 2, -1, (self.zs[0] + self.zs[-1]) / 2]
        save_template(name, {"name": name, "layer": TERRAIN, "components": [
            {"type": "Engine.MeshRenderer", "sharedMesh": f"scenery/{name}.mesh", "sharedMaterials": ["scenery/Ground.mat"]},
            {"type": "Engine.BoxCollider", "isStatic": True, "center": middle, "size": [width, 2, depth]}]})

    def at(self, x, z):
        """How high the sheet itself is there, between its corners."""
        a, b = (max([line for line in lines[:-1] if line <= value] or lines[:1]) for lines, value in ((self.xs, x), (self.zs, z)))
        c, d = self.xs[self.xs.index(a) + 1], self.zs[self.zs.index(b) + 1]
        u, v = (x - a) / (c - a), (z - b) / (d - b)
        low, right, up, far = (self.height(*corner) for corner in ((a, b), (c, b), (a, d), (c, d)))
        return low + (far - up) * u + (up - low) * v if u < v else low + (right - low) * u + (far - right) * v


def lines(*ends_and_steps):
    """lines(-8, 4, 0, 2, 8): from -8 to 0 every 4, then every 2."""
    found = [ends_and_steps[0]]
    for step, end in zip(ends_and_steps[1::2], ends_and_steps[2::2]):
        while found[-1] < end:
            found.append(found[-1] + step)
    return found


# How wide things are at their foot, and how high: what they keep the sun from.
SHADED = {"Pine": (1.5, 5.2), "Oak": (1.7, 4.6), "Rock": (1.1, 1.0), "House": (3.4, 4.2), "Well": (1.3, 2.6),
          "Tower": (2.3, 11.0), "Gate": (3.4, 6.5), "SnowPine": (1.5, 5.2), "SnowRock": (1.1, 1.0), "Cliff": (2.6, 4.0),
          "Pillar": (1.2, 9.0), "Spire": (1.0, 3.6), "Crystals": (0.9, 1.6),
          "Mill": (3.6, 4.5), "Barn": (3.4, 3.5), "Snag": (0.7, 4.0), "Chapel": (4.0, 5.5), "Belfry": (2.6, 3.5),
          "Willow": (1.9, 4.2), "Reeds": (1.0, 2.3), "Sedge": (0.8, 1.2), "FerryHut": (3.2, 4.0), "Punt": (0.9, 0.4),
          "Stook": (0.9, 1.7), "Scarecrow": (0.6, 2.5), "Hives": (3.3, 2.6), "HarvestWagon": (1.8, 2.0),
          "Candles": (0.8, 1.2), "TallCandle": (0.7, 3.6), "WaxHill": (2.6, 2.4), "Chandlery": (4.2, 4.0), "DippingFrame": (2.6, 1.5),
          "SluiceHouse": (2.8, 4.0), "LitHouse0": (3.2, 5.0), "LitHouse1": (2.9, 5.6), "LitHouse2": (3.4, 4.4), "WashingLine": (1.8, 2.2), "FlowerPots": (0.8, 1.0),
          "NewMill": (3.6, 9.0)}


def shades(name, things, sun, land):
    """Soft shadows of all that stands still: one sheet that lies on the ground. `sun` is the light's rotation."""
    away = (math.sin(math.radians(sun[1])), math.cos(math.radians(sun[1])))
    vertices, colours, triangles = [], [], []
    rim = 12
    for thing in things:
        kind = thing["template"].split("/")[-1].split(".")[0]
        if kind not in SHADED:
            continue
        x, y, z = thing["position"]
        size = thing.get("scale", [1])[0]
        width, high = (part * size for part in SHADED[kind])
        length = min(high / math.tan(math.radians(sun[0])), 9) / 2 + width
        middle = (x + away[0] * (length - width), z + away[1] * (length - width))
        first = len(vertices) // 3
        for ring, dark in ((0, 0.5), (0.55, 0.42), (1, 0)):
            for i in range(rim if ring else 1):
                angle = 2 * math.pi * i / rim
                along, across = math.sin(angle) * length * ring, math.cos(angle) * width * ring
                a = middle[0] + away[0] * along + away[1] * across
                b = middle[1] + away[1] * along - away[0] * across
                vertices += [round(a, 2), round(land.at(a, b) + 0.03, 2), round(b, 2)]
                colours += [1 - dark * 0.9, 1 - dark * 0.82, 1 - dark * 0.6, 1]
        for i in range(rim):
            j = (i + 1) % rim
            inner, outer = first + 1, first + 1 + rim
            triangles += [first, inner + i, inner + j, inner + i, outer + i, outer + j, inner + i, outer + j, inner + j]
    mesh = {"vertices": vertices, "colors": [round(part, 2) for part in colours], "triangles": [triangles]}
    write(CONTENT / f"scenery/{name}.mesh", json.dumps(mesh, separators=(",", ":")))
    return {"name": "Shades", "components": [{"type": "Engine.MeshRenderer", "sharedMesh": f"scenery/{name}.mesh",
                                              "sharedMaterials": ["scenery/Shades.mat"]}]}


def mix(a, b, share):
    share = min(max(share, 0), 1)
    return tuple(p + (q - p) * share for p, q in zip(a, b))


def new(seed):
    model = Model(seed)
    model.bone("all", None, (0, 0, 0))
    return model


def make_trees():
    pine = new(1)
    pine.tube([((0, 0, 0), 0.22, 0.22, "all"), ((0, 1.6, 0), 0.15, 0.15, "all")], WOOD)
    for low, wide, high in ((0.9, 1.5, 3.1), (2.3, 1.2, 4.3), (3.6, 0.85, 5.6)):
        pine.tube([((0, low, 0), wide, wide, "all"), ((0, high, 0), 0, 0, "all")], PINE, 7, pine.random.random())
    save("Pine", pine, ([0, 2, 0], [0.7, 4, 0.7]))

    oak = new(2)
    oak.tube([((0, 0, 0), 0.3, 0.3, "all"), ((0.1, 1.2, 0), 0.2, 0.2, "all"), ((0, 2.4, 0), 0.16, 0.16, "all")], WOOD)
    for centre, size in (((0, 3.4, 0), 2.6), ((0.9, 2.8, 0.4), 1.7), ((-0.8, 2.9, -0.5), 1.8), ((0.1, 4.4, 0.2), 1.5)):
        oak.rock(centre, (size, size * 0.85, size), LEAVES, "all", 7)
    save("Oak", oak, ([0, 2, 0], [0.8, 4, 0.8]))

    rock = new(3)
    rock.rock((0, 0.45, 0), (1.8, 1.3, 1.5), STONE, "all", 7)
    rock.rock((0.9, 0.2, 0.5), (0.9, 0.7, 0.8), STONE, "all")
    save("Rock", rock, ([0, 0.6, 0], [1.8, 2.4, 1.6]))


def dress(house):
    """Beams, windows and flowers: a village is seen from all sides."""
    for z in (-1, 1):
        gable = 3.04 * z
        house.block((0, 4.1, gable), (0.2, 1.9, 0.1), WOOD, "all")
        house.block((0, 3.85, gable), (3.1, 0.18, 0.1), WOOD, "all")
        for x in (-1, 1):
            house.block((1.3 * x, 4.12, gable + 0.02 * z), (3.3, 0.22, 0.14), WOOD, "all", (0, 0, -38 * x))
            window(house, 1.35 * x, 2.62 * z, (0, z))
    for x in (-1, 1):
        for z in (-1.3, 1.3):
            window(house, 2.12 * x, z, (x, 0))
        for z, lean in ((-1.3, 1), (1.3, -1)):
            house.block((2.13 * x, 1.02, z), (0.08, 0.16, 2.4), WOOD, "all")
            house.block((2.13 * x, 2.1, z + 0.86 * lean), (0.08, 2.2, 0.14), WOOD, "all", (12 * lean, 0, 0))


def window(house, x, z, way):
    """In the wall that looks the given way, with a box of flowers below."""
    across, out = (abs(way[1]), abs(way[0])), way

    def put(aside, y, outwards, wide, high, deep, colour):
        house.block((x + across[0] * aside + out[0] * outwards, y, z + across[1] * aside + out[1] * outwards),
                    (wide * across[0] + deep * across[1], high, wide * across[1] + deep * across[0]), colour, "all")
    put(0, 2.05, 0, 0.94, 1.0, 0.12, WOOD)
    put(0, 2.05, 0.03, 0.74, 0.8, 0.12, GLOW)
    put(0, 2.05, 0.05, 0.07, 0.8, 0.12, WOOD)
    put(0, 1.47, 0.16, 1.04, 0.2, 0.28, WOOD)
    put(0, 1.6, 0.16, 0.94, 0.1, 0.22, LEAVES)
    for i, colour in enumerate((PETALS[0], PETALS[1], PETALS[0], PETALS[2])):
        put(-0.36 + 0.24 * i, 1.68 + 0.04 * (i % 2), 0.17, 0.15, 0.14, 0.15, colour)


def make_buildings():
    house = new(4)
    house.block((0, 0.3, 0), (4.6, 0.6, 5.6), STONE, "all")
    house.block((0, 1.9, 0), (4.2, 2.6, 5.2), PLASTER, "all")
    for x in (-2.1, 2.1):
        for z in (-2.6, 0, 2.6):
            house.block((x, 1.9, z), (0.22, 2.6, 0.22), WOOD, "all")
    house.block((0, 3.2, 0), (4.4, 0.2, 5.4), WOOD, "all")
    ends = [[((x, y, z), {"all": 1}) for x, y in ((-2.7, 3.1), (0, 5.2), (2.7, 3.1))] for z in (-3, 3)]
    for end in ends:
        house.face(end, PLASTER, (0, 4, 0))
    for a, b in ((0, 1), (1, 2)):
        house.face([ends[0][a], ends[0][b], ends[1][b], ends[1][a]], ROOF, (0, 3.5, 0))
    house.block((1.2, 4.9, 1.4), (0.6, 1.8, 0.6), STONE, "all")
    house.block((0, 1.4, -2.65), (1.1, 2, 0.12), WOOD, "all")
    dress(house)
    save("House", house, ([0, 2.5, 0], [4.6, 5, 5.6]))

    well = new(6)
    well.tube([((0, 0, 0), 1.1, 1.1, "all"), ((0, 0.8, 0), 1.05, 1.05, "all")], STONE, 9)
    well.tube([((0, 0.81, 0), 0.75, 0.75, "all"), ((0, 0.83, 0), 0.75, 0.75, "all")], WATER, 9)
    for x in (-0.95, 0.95):
        well.block((x, 1.5, 0), (0.14, 1.6, 0.14), WOOD, "all")
    well.tube([((0, 2.2, 0), 1.4, 1.4, "all"), ((0, 3, 0), 0, 0, "all")], ROOF, 4)
    save("Well", well, ([0, 1, 0], [2.2, 2, 2.2]))

    tower = new(7)
    tower.tube([((0, 0, 0), 2, 2, "all"), ((0, 1, 0), 1.7, 1.7, "all"), ((0, 8, 0), 1.5, 1.5, "all"),
                ((0, 8.5, 0), 1.9, 1.9, "all"), ((0, 9.6, 0), 1.9, 1.9, "all")], STONE, 10)
    tower.tube([((0, 9.6, 0), 2.2, 2.2, "all"), ((0, 13.5, 0), 0, 0, "all")], SLATE, 10)
    for angle in range(0, 360, 72):
        x, z = math.sin(math.radians(angle)), math.cos(math.radians(angle))
        tower.block((x * 1.58, 6, z * 1.58), (0.4, 1, 0.4), WINDOW, "all", (0, angle, 0))
    save("Tower", tower, ([0, 5, 0], [3.6, 10, 3.6]))

    wall = new(8)
    wall.block((0, 2.4, 0), (8, 4.8, 1.4), STONE, "all")
    for x in (-3.4, -1.7, 0, 1.7, 3.4):
        wall.block((x, 5.2, 0), (0.9, 0.8, 1.5), STONE, "all")
    save("Wall", wall, ([0, 2.4, 0], [8, 4.8, 1.4]))

    gate = new(9)
    for x in (-2.6, 2.6):
        gate.block((x, 3, 0), (1.6, 6, 2), STONE, "all")
    gate.block((0, 6.4, 0), (7.2, 1.6, 2.2), STONE, "all")
    for x in (-2.8, -0.95, 0.95, 2.8):
        gate.block((x, 7.6, 0), (1, 0.8, 2.2), STONE, "all")
    for x in (-2.6, 2.6):
        gate.block((x, 3.6, -1.08), (0.9, 2.6, 0.06), ROOF, "all")
        gate.block((x, 4.1, -1.13), (0.4, 0.4, 0.04), GOLD, "all", (0, 0, 45))
    save("Gate", gate)


def make_cog():
    """A wheel of an old mill, flat on the ground: levels have them."""
    cog = new(15)
    cog.tube([((0, 0, 0), 0.95, 0.95, "all"), ((0, 0.16, 0), 0.9, 0.9, "all")], STONE, 10)
    for angle in range(0, 360, 36):
        x, z = math.sin(math.radians(angle)), math.cos(math.radians(angle))
        cog.block((x * 1.05, 0.07, z * 1.05), (0.3, 0.14, 0.34), DARK, "all", (0, angle, 0))
    for angle in (0, 60, 120):
        cog.block((0, 0.18, 0), (1.6, 0.05, 0.14), WOOD, "all", (0, angle, 0))
    cog.tube([((0, 0.16, 0), 0.24, 0.24, "all"), ((0, 0.3, 0), 0.2, 0.2, "all")], GOLD, 8)
    save_mesh("Cog", cog)


def make_castle():
    """The log-in scene: a castle on its rock, above the clouds."""
    chance = random.Random(11)
    rock = new(10)
    rock.tube([((0, -26, 0), 0, 0, "all"), ((1, -15, 0), 8, 7, "all"), ((0, -5, 0), 15, 12, "all"),
               ((0, -1.2, 0), 17, 14, "all"), ((0, 0, 0), 15.5, 12.5, "all")], DARK, 13)
    rock.tube([((0, 0, 0), 15.6, 12.6, "all"), ((0, 0.25, 0), 15.2, 12.2, "all")], GRASS, 13)
    for _ in range(12):
        angle = chance.uniform(0, 2 * math.pi)
        rock.rock((math.sin(angle) * 14, chance.uniform(-5, -1), math.cos(angle) * 11),
                  [chance.uniform(3, 6) for _ in range(3)], DARK, "all")
    save("CastleRock", rock)
    things = [place("CastleRock", 0, 0), place("Gate", 0, -5, 0.2), place("Tower", -9, -4, 0.2),
              place("Tower", 9, -4, 0.2), place("Tower", -6, 6, 0.2, size=1.3), place("Tower", 6, 6, 0.2, size=1.3),
              place("Tower", 0, 3, 0.2, size=1.9), place("Wall", -5.2, -4.6, 0.2, size=0.75),
              place("Wall", 5.2, -4.6, 0.2, size=0.75)]
    for x, z, size in ((-12, 0, 0.7), (12.5, 1, 0.8), (-11, -5.5, 0.6), (11.5, -6, 0.7), (-3.5, -9.5, 0.6), (4.5, -9.8, 0.5)):
        things.append(place("Pine", x, z, 0.2, chance.uniform(0, 360), size))
    save_template("Castle", {"name": "Castle", "children": things})


def make_village():
    """The main scene: houses around a well."""
    chance = random.Random(12)

    def height(x, z):
        far = max(math.hypot(x, z) - 24, 0)
        return far * far * 0.006 * (1.3 + math.sin(x * 0.13) + math.cos(z * 0.11))

    def colour(x, z):
        path = min(abs(x) / 2.2 + max(z - 24, 0), math.hypot(x, z) / 7)
        return mix(mix(EARTH, GRASS, (path - 0.8) * 3), STONE, (height(x, z) - 7) / 6)
    land = Land(lines(-56, 8, -16, 2, 16, 8, 56), lines(-56, 8, -24, 2, 24, 8, 56), height, colour)
    land.save("VillageGround")
    things = [place("VillageGround", 0, 0), place("Well", 0, 0)]
    for x, z, turn in ((-10, 5, 60), (-9, -5, 110), (10, 6, -65), (9.5, -4, -100), (-4.5, 13, 20), (5.5, 13.5, -15)):
        things.append(place("House", x, z, 0, turn, chance.uniform(0.95, 1.15)))
    things += [place("Tower", 16, 17, size=1.2), place("Gate", 0, 23)]
    for _ in range(46):
        angle, far = chance.uniform(0, 2 * math.pi), chance.uniform(18, 40)
        x, z = math.sin(angle) * far, math.cos(angle) * far
        if abs(x) > 4 and z > -16:
            things.append(place(chance.choice(["Pine", "Pine", "Oak"]), x, z, height(x, z) - 0.1,
                                chance.uniform(0, 360), chance.uniform(0.8, 1.5)))
    things.append(shades("VillageShades", things, (42, -35), land))
    save_template("Village", {"name": "Village", "children": things})


def make_skies():
    for name, zenith, horizon, below in (("Day", [0.2, 0.42, 0.75, 1], [0.74, 0.85, 0.93, 1], [0.45, 0.52, 0.5, 1]),
                                         ("Evening", [0.13, 0.16, 0.36, 1], [0.95, 0.62, 0.42, 1], [0.3, 0.25, 0.4, 1]),
                                         ("Night", [0.02, 0.03, 0.1, 1], [0.12, 0.17, 0.36, 1], [0.05, 0.06, 0.12, 1]),
                                         ("Dawn", [0.3, 0.42, 0.7, 1], [0.96, 0.76, 0.66, 1], [0.6, 0.52, 0.6, 1]),
                                         ("Storm", [0.16, 0.2, 0.28, 1], [0.4, 0.46, 0.54, 1], [0.24, 0.28, 0.34, 1])):
        make_sky(name, zenith, horizon, below)
        make_mirrored(name, zenith, horizon, below)
        if name == "Evening":  # where the sea ends in haze, nothing is seen between it and the sky
            make_sky("EveningAtSea", zenith, horizon, horizon)


def make_sky(name, zenith, horizon, below):
    write(CONTENT / f"scenery/{name}.mat", json.dumps(
        {"shader": "Scene/Sky", "values": {"_ZenithColor": zenith, "_HorizonColor": horizon, "_GroundColor": below}}))


def make_mirrored(name, zenith, horizon, below):
    """The same sky for steel to mirror: six sides of a cube, each as seen from within."""
    size = 16

    def shade(height):
        if height > 0:
            return mix(horizon[:3], zenith[:3], 1 - (1 - height) ** 2.5)
        return mix(horizon[:3], [part * 0.6 for part in below[:3]], min(-height * 4, 1))
    pixels = []
    for row in range(size):
        for side in range(6):
            for column in range(size):
                x, y = (column + 0.5) / size * 2 - 1, 1 - (row + 0.5) / size * 2
                length = (x * x + y * y + 1) ** 0.5
                pixels.append((*shade({2: 1, 3: -1}.get(side, y) / length), 1))
    png(CONTENT / f"scenery/{name}.cube.png", size * 6, size, pixels)


if __name__ == "__main__":
    write(CONTENT / "scenery/Scenery.mat", '{ "shader": "Scene/Lit", "keywords": ["COLOURS", "MATTE"] }')
    write(CONTENT / "scenery/Ground.mat", '{ "shader": "Scene/Ground", "keywords": ["COLOURS", "MATTE"] }')
    write(CONTENT / "scenery/Shades.mat", '{ "shader": "Scene/Shade" }')
    make_trees()
    make_buildings()
    make_cog()
    make_castle()
    make_village()
    make_skies()
