#!/usr/bin/env python3
"""Takes the pictures of the chapters' maps: each country is built of what stands on its battlefields, and seen from above in the game's
own light. It needs what ./run has built, and takes about a minute a chapter."""
import json
import math
import pathlib
import random
import shutil
import subprocess
import sys
import tempfile

import make_scenery
from canvas import color, png, read_png, smaller
from make_faces import LOOK, ROOT
from make_maps import CAVE, LAND, LEVELS, PICTURES, away
from make_scenery import Land, mix, new, place, save, shades
from texture import layers, smooth

UNIT = 12.5  # of the map in a metre
PITCH = 52  # from where one looks; what lies on the ground is where the map's marks are
WIDTH, HEIGHT = 1600, 900
SUN = (38, 48)

# Of each chapter's country: meadow, dry ground, wood, shore, water, road, rock, snow; trees, the first the rarest; rocks; light.
COUNTRIES = [
    {"ground": ("#687d4c", "#90875c", "#43603a", "#b9a36c", "#3f86a8", "#b8935f", "#77746f", "#dfe4ea"), "trees": ("Oak", "Pine", "Pine"),
     "rocks": "Rock", "sun": ((1, 0.92, 0.76), 1.9), "ambient": (0.4, 0.48, 0.62)},
    {"ground": ("#b9c6d4", "#d3dae2", "#8fa3b3", "#dfe6ee", "#6fa5c6", "#8f8076", "#767d8b", "#f2f6fa"), "trees": ("SnowPine",),
     "rocks": "SnowRock", "sun": ((1, 0.93, 0.84), 1.45), "ambient": (0.4, 0.47, 0.6)},
    {"ground": ("#4b4560", "#5d5470", "#35314a", "#3f5f72", "#2b8fa0", "#8a7a74", "#38344a", "#6d6790"), "trees": ("Crystals", "Pillar", "Spire", "Spire"),
     "rocks": "Spire", "sun": ((0.78, 0.76, 1), 1.5), "ambient": (0.32, 0.3, 0.48)},
    {"ground": ("#c9a44a", "#dcbc62", "#8f8a3c", "#8a7a4a", "#4f8f8c", "#a98a62", "#8a7358", "#e8ddc0"), "trees": ("Oak", "Willow", "Stook", "Stook"),
     "rocks": "Reeds", "sun": ((1, 0.88, 0.66), 1.8), "ambient": (0.42, 0.44, 0.52)},
    {"ground": ("#4d6a5c", "#6b7a5e", "#2f4a4a", "#7d7f7a", "#2f5f8f", "#8f8377", "#5c6478", "#b9c4d8"), "trees": ("Oak", "Willow", "Oak", "Pine"),
     "rocks": "Stook", "sun": ((0.72, 0.8, 1), 1.35), "ambient": (0.34, 0.4, 0.58)},
]


def curve(points, steps=14):
    """Softly through all of them."""
    made = []
    for before, a, b, after in zip([points[0], *points], points, points[1:], [*points[2:], points[-1]]):
        for i in range(steps):
            t = i / steps
            made.append(tuple(0.5 * (2 * q + (r - p) * t + (2 * p - 5 * q + 4 * r - s) * t**2 + (3 * q - p - 3 * r + s) * t**3)
                              for p, q, r, s in zip(before, a, b, after)))
    return [*made, points[-1]]


ROAD = curve([(-1400, -330), *LEVELS, (1400, 300)])
TONE, FOREST, RIPPLES = layers(31, 3, 3), layers(47, 4, 3), layers(12, 22, 2)


def on_map(x, z):
    return x * UNIT, z * UNIT * math.sin(math.radians(PITCH))


def off_map(x, y):
    return x / UNIT, y / UNIT / math.sin(math.radians(PITCH))


def share(x, y):
    return (x + LAND[0] / 2) / LAND[0] * 0.9 + 0.05, (LAND[1] / 2 - y) / LAND[1] * 0.9 + 0.05


def road(x, y):
    return min(away(x, y, a, b) for a, b in zip(ROAD, ROAD[1:]) if min(a[0], b[0]) - 130 < x < max(a[0], b[0]) + 130)


def river(x, y):
    """From the middle of the water."""
    return abs(y - 115 * math.sin(x / 380 + 1.1) + 470 - x * 0.12)


def mountains(x, y):
    return smooth((y - 170 - 120 * math.sin(x / 300 + 0.6)) / 300) * (1 - smooth((170 - math.hypot(x - CAVE[0], y - CAVE[1])) / 90))


def height(x, z):
    at = on_map(x, z)
    return round(mountains(*at) * 4 + 0.5 * TONE(*share(*at)) * smooth((road(*at) - 40) / 60) - 1.8 * smooth((88 - river(*at)) / 40), 2)


def make_ground(look):
    meadow, dry, wood, shore, water, way, rock, snow = (color(part)[:3] for part in look["ground"])

    def colour(x, z):
        at = on_map(x, z)
        here = height(x, z)
        shade = mix(meadow, dry, smooth((TONE(*share(*at)) - 0.42) * 4))
        shade = mix(shade, wood, 0.75 * smooth((FOREST(*share(*at)) - 0.5) * 7))
        shade = mix(shade, shore, smooth((112 - river(*at)) / 26))
        shade = mix(shade, rock, 0.8 * smooth((here - 1.2) / 2.4))
        return tuple(part**1.15 for part in mix(shade, way, 0.6 * smooth((34 - road(*at)) / 20)))
    wide, deep = LAND[0] / UNIT / 2 + 4, LAND[1] / UNIT / math.sin(math.radians(PITCH)) / 2 + 14
    land = Land([-wide + i * 1.3 for i in range(int(2 * wide / 1.3) + 2)], [-deep + i * 1.5 for i in range(int(2 * deep / 1.5) + 2)], height, colour)
    land.save("Country")

    def depth(x, z):
        at = on_map(x, z)
        light = smooth((river(*at) - 40) / 45) * 0.5 + 0.16 * smooth((RIPPLES(at[0] / 2600, (at[1] - at[0] * 0.1) / 420) - 0.5) * 5)
        return mix(tuple(part**1.15 for part in water), tuple(part**0.6 for part in water), light)
    Land(land.xs, [-deep + i * 0.8 for i in range(int(deep / 0.8))], lambda x, z: -0.7, depth).save("CountryWater")
    for name, seed, wide, high in (("Peak", 5, 8, 15), ("Ridge", 6, 6, 10)):
        peak = new(seed)
        lean = peak.random.uniform(-0.8, 0.8)
        rings = [((0, -1, 0), wide, wide * 0.9, "all"), ((lean * 0.4, high * 0.34, 0.3), wide * 0.62, wide * 0.52, "all"),
                 ((lean, high * 0.66, 0), wide * 0.3, wide * 0.27, "all")]
        peak.tube([*rings, ((lean, high, 0), 0, 0, "all")], rock, 7, 0.3)
        peak.tube([((lean * 0.9, high * 0.62, 0), wide * 0.37, wide * 0.33, "all"), ((lean, high * 0.8, 0), wide * 0.2, wide * 0.18, "all"),
                   ((lean, high * 1.03, 0), 0, 0, "all")], snow, 7, 0.3)
        save(name, peak)
    way_along = new(3)
    edges = []
    for before, at, after in zip([ROAD[0], *ROAD], ROAD, [*ROAD[1:], ROAD[-1]]):
        aside = (after[1] - before[1], before[0] - after[0])
        wide = 17 / math.hypot(*aside)
        corners = [off_map(at[0] + side * aside[0] * wide, at[1] + side * aside[1] * wide) for side in (-1, 1)]
        edges.append([((x, height(x, z) + 0.12, z), {"all": 1}) for x, z in corners])
    for a, b in zip(edges, edges[1:]):
        way_along.face([a[0], a[1], b[1], b[0]], tuple(part**1.15 for part in way), (0, -500, 0))
    save("CountryRoad", way_along)
    cave = new(2)
    cave.rock((0, 4, 3), (14, 17, 9), tuple(part * 0.9 for part in rock), "all", 9)
    cave.rock((-6, 1.5, 1.4), (8, 9, 6), rock, "all", 7)
    cave.rock((6, 1, 1.8), (8, 7, 6), rock, "all", 7)
    cave.block((0, 2.3, -1.9), (4.4, 6, 1.6), (0.03, 0.025, 0.05), "all", taper=0.6)
    save("CountryCave", cave)
    return land


def things(look, land):
    chance = random.Random(9)
    found = [place("Country", 0, 0), place("CountryWater", 0, 0), place("CountryRoad", 0, 0), place("CountryCave", *off_map(CAVE[0], CAVE[1] - 40))]
    wide, deep = off_map(LAND[0] / 2 + 30, LAND[1] / 2 + 60)
    z = -deep
    while z < deep:
        x = -wide
        while x < wide:
            a, b = x + chance.uniform(-1, 1), z + chance.uniform(-1, 1)
            at = on_map(a, b)
            is_free = road(*at) > 62 and river(*at) > 118 and math.hypot(at[0] - CAVE[0], at[1] - CAVE[1]) > 125
            high = land.at(a, b)
            thick = FOREST(*share(*at))
            if is_free and high < 2.6 and chance.random() < smooth((thick - 0.47) * 9) * 0.8 + 0.015:
                kind = chance.choice(look["trees"])
                found.append(place(kind, a, b, high - 0.1, chance.uniform(0, 360), chance.uniform(0.7, 1.15)))
            elif is_free and high > 2.4 and chance.random() < 0.07 * smooth((high - 2.2) / 1.6):
                found.append(place(chance.choice(("Peak", "Ridge")), a, b, high - 0.5, chance.uniform(0, 360), chance.uniform(0.7, 1.25)))
            elif is_free and chance.random() < 0.012:
                found.append(place(look["rocks"], a, b, high, chance.uniform(0, 360), chance.uniform(0.8, 1.8)))
            x += 2.5
        z += 2.7
    return found


def landmarks(chapter):
    """What the story tells of: the village at the ford, the chapel on the pass, the gate below the ground."""
    def at(x, y, name, turn=0, size=1.0):
        return place(name, *off_map(x, y), 0.1, turn, size)
    if chapter == 1:
        return [at(-880, -190, "House", 30), at(-800, -120, "House", -35), at(-930, -90, "House", 80, 0.9), at(-850, -40, "Well"),
                at(500, 100, "House", 15, 0.9), at(900, 60, "Tower", 0, 0.8)]
    if chapter == 2:
        return [at(-20, 140, "Tower", 0, 0.7), at(30, 110, "House", 20, 0.9), at(860, 190, "Gate", 30)]
    if chapter == 4:
        return [at(-850, -190, "FerryHut", 30, 1.2), at(-480, -530, "Punt", 60, 1.4), at(30, 190, "Hives", 10, 1.2), at(-60, 70, "HarvestWagon", 60, 1.1),
                at(820, 200, "Chandlery", 15, 1.2), at(560, 200, "TallCandle", 0, 1.6), at(700, 260, "Candles", 0, 2), at(940, 110, "WaxHill", 0, 1.3)]
    if chapter == 5:
        return [at(-870, -190, "SluiceHouse", 20, 1.3), at(-600, -520, "Weir", 80, 1.2), *(at(x, y, f"LitHouse{i % 3}", turn, 0.9) for i, (x, y, turn) in enumerate((
            (-150, 150, 20), (-60, 190, 5), (40, 190, -10), (130, 150, -30), (-90, 60, 30)))), at(840, 220, "NewMill", 0, 1.3), at(700, 200, "Well"), at(940, 130, "HarvestWagon", 40)]
    return [at(860, 190, "Gate", 30, 1.1), at(-560, 130, "Pillar", 0, 1.3), at(300, -60, "Crystals", 0, 2.2), at(-300, -60, "Crystals", 60, 1.8)]


def make_scene(look, nodes):
    high = 120
    back = high / math.tan(math.radians(PITCH))
    (red, green, blue), strength = look["sun"]
    return {"nodes": [
        {"name": "camera_main", "tag": "MainCamera", "position": [0, high, -back], "rotation": [PITCH, 0, 0],
         "components": [{"type": "Engine.Camera", "orthographic": True, "orthographicSize": LAND[1] / UNIT / 2, "nearClipPlane": 1,
                         "farClipPlane": 400, "cullingMask": -33, "clearFlags": "SolidColor", "backgroundColor": [0, 0, 0, 1]}]},
        {"name": "sun", "rotation": [*SUN, 0], "components": [
            {"type": "Engine.Light", "kind": "Directional", "color": [red, green, blue, 1], "intensity": strength}]},
        {"name": "air", "components": [{"type": "Engine.SceneSettings", "ambientLight": [*look["ambient"], 1]}]},
        {"name": "picture", "tag": "SceneRenderingController", "components": [
            {"type": "SceneRenderParams", "primaryLight": "/sun", "mainCameraNearClip": 1, "mainCameraFarClip": 400, "finalExposure": 1.25}]},
        *nodes]}


def take(chapter, look):
    with tempfile.TemporaryDirectory() as name:
        folder = pathlib.Path(name)
        for entry in (ROOT / "content").iterdir():
            if entry.name not in ("scenes", "scenery", "templates"):
                (folder / entry.name).symlink_to(entry)
        for part in ("scenery", "templates/Scenery"):
            shutil.copytree(ROOT / "content" / part, folder / part)
        (folder / "scenes").mkdir()
        make_scenery.CONTENT = folder  # a country is no part of the game: only its picture is
        land = make_ground(look)
        nodes = things(look, land) + landmarks(chapter)
        nodes.append(shades("CountryShades", nodes, SUN, land))
        (folder / "scenes/Country.json").write_text(json.dumps(make_scene(look, nodes)))
        subprocess.run([LOOK, folder, "Country", "--size", f"{WIDTH * 2}x{HEIGHT * 2}", "--frames", "3", "--picture", folder / "country.png"],
                       check=True, stdout=subprocess.DEVNULL)
        pixels = smaller(read_png(folder / "country.png"), WIDTH * 2, 2)
    edge = [min(x, WIDTH - x, y * 1.2, (HEIGHT - y) * 1.2) for y in range(HEIGHT) for x in range(WIDTH)]
    pixels = [(*(part * (0.7 + 0.3 * smooth(away / 170)) for part in pixel[:3]), 1) for pixel, away in zip(pixels, edge)]
    png(ROOT / f"content/{PICTURES}Chapter{chapter}.png", WIDTH, HEIGHT, pixels)


if __name__ == "__main__":
    if not LOOK.exists():
        sys.exit("./run builds what takes these pictures")
    for number, country in enumerate(COUNTRIES, 1):
        if len(sys.argv) < 2 or str(number) in sys.argv[1:]:
            take(number, country)
