#!/usr/bin/env python3
"""Makes the maps of the menus: a chapter's, whose country make_countries.py takes a picture of, the list of all levels, and the secret
area with its fog."""
import json
import math
import random

from canvas import Atlas, Canvas, color, disc, mix, png, rounded
from texture import CONTENT, layers, smooth
from theme import ATLAS, GAP, HEADER, MARGIN, TOUCH, Color, Layer, Size, edges, icon_button, node, paragraph, part, prize, screen, scrolls, sprite, text, write

PICTURES = "pictures/maps/"
RESOURCES = "resources/TavPrefabs/UI/Windows/BigSecretArea/"


def table(name):
    return json.loads((CONTENT / f"tables/{name}.json").read_text())


def own(kind, **fields):
    """A component of the game."""
    return {"type": kind, **fields}


def away(x, y, a, b):
    """From a line."""
    dx, dy = b[0] - a[0], b[1] - a[1]
    share = min(max(((x - a[0]) * dx + (y - a[1]) * dy) / (dx * dx + dy * dy), 0), 1)
    return math.hypot(x - a[0] - dx * share, y - a[1] - dy * share)


# --- The chapter: a country seen from above. Places are units from the middle of the screen.
LAND = 2400, 1350
COUNTRIES = len(list(CONTENT.glob(PICTURES + "Chapter*.png")))  # chapters lie in them in turn
LEVELS = [(-700, -250), (-440, -20), (-150, -210), (130, 20), (420, -160), (660, 110)]
CAVE = (-250, 240)


def save(path, width, height, pixels):
    png(CONTENT / (path + ".png"), width, height, pixels)


def header_button(name, x, icon, title):
    return node(name, x, 0, [sprite("button", 300, 84, 11, "Sliced", Color.STEADY, **edges(right=330)), part("TouchBox"), part("ButtonColor")],
                [node("Icon", -112, 2, [sprite(icon, 48, 48, 12)]), node("News", 142, 34, [sprite("ping_red", 40, 40, 14)], active=False),
                 text("Label", 24, 2, title, size=Size.SMALL, depth=13, width=210, height=60, overflow="ShrinkContent")])


def stars(y, size):
    return node("Stars", 0, y, [], [node(str(i + 1), (i - 1) * size * 1.02, 0 if i != 1 else 6, [sprite("star", size, size, 6)]) for i in range(3)])


def star_chests():
    """What a chapter's stars open, beside how many of them are won."""
    chests = [node(str(i + 1), 190 * i - 96, 0, [sprite("inset", 112, 112, 5, "Sliced"), part("TouchBox", fitsWidget=False, size=[180, TOUCH]),
                                                 part("ButtonColor")],
                   [node("Picture", 0, 0, [part("Picture", texture="pictures/Png/Items/Consumable/Chest.png", width=96, height=96, depth=6)]),
                    node("News", 50, 50, [sprite("ping_red", 40, 40, 8)], active=False),
                    node("Done", 0, 0, [sprite("check", 60, 60, 8, color=Color.GOOD)], active=False),
                    node("Star", 78, 2, [sprite("star", 34, 34, 6)]),
                    text("Number", 98, 0, pivot="Left", size=Size.SMALL, fontStyle="Bold", depth=7)]) for i in range(3)]
    return node("Chests", 0, -450, [sprite("panel", 880, 148, 4, "Sliced", **edges(bottom=GAP)), part("TouchBox")],
                [node("Star", -374, 4, [sprite("star", 60, 60, 6)]),
                 text("Count", -330, 0, pivot="Left", fontStyle="Bold", depth=7, width=180, height=50, overflow="ShrinkContent", alignment="Left"),
                 *chests])


def make_dusk():
    """From nothing to nearly dark, to the right. The last column is clear, or the first would take some of its darkness: textures repeat."""
    width, height = 128, 4
    row = [(0.05, 0.07, 0.14, 0.9 - 0.9 * math.exp(-8 * x / width)) for x in range(width - 1)] + [(0.05, 0.07, 0.14, 0)]
    save(PICTURES + "Dusk", width, height, row * height)


def land(i):
    """Very wide windows reach over the land's edge: there it goes on mirrored, so that ways and rivers meet, and fades in the dusk."""
    picture = lambda name, depth: part("Picture", texture=f"{PICTURES}{name}.png", width=LAND[0], height=LAND[1], depth=depth)
    here = picture(f"Chapter{i + 1}", 0)
    beside = [made for name, side in (("Left", -1), ("Right", 1)) for made in (
        node(name, side * LAND[0], 0, [here], scale=[-1, 1, 1]), node(name + "Dusk", side * LAND[0], 0, [picture("Dusk", 1)], scale=[side, 1, 1]))]
    return node(str(i + 1), 0, 0, [here], beside, active=i == 0)


def chapter_map():
    """Scripts make a copy of "Node" for each level."""
    level = node("Node", 0, 0, [sprite("circle", 132, 132, 3, color=Color.BAR), part("TouchBox", fitsWidget=False, size=[230, 260]),
                                part("ButtonColor"), own("ChapterNodeBehaviour")],
                 [node("Next", 0, 0, [sprite("ring", 180, 180, 2, color=[1, 1, 0.9, 1]),
                                      part("ScaleTween", **{"from": [0.85, 0.85, 1], "to": [1.5, 1.5, 1]}, duration=1.3, style="Loop"),
                                      part("AlphaTween", **{"from": 1, "to": 0}, duration=1.3, style="Loop")],
                       [node("Glow", 0, 0, [sprite("glow", 460, 460, 1, color=[1, 0.95, 0.6, 1])])]),
                  node("Ring", 0, 0, [sprite("ring", 140, 140, 4, color=Color.GOLD)]),
                  node("Face", 0, 0, [part("Picture", width=122, height=122, depth=3)]),
                  text("Number", 0, 2, size=Size.HEADLINE, fontStyle="Bold"),
                  node("Lock", 0, 0, [sprite("lock", 64, 64, 6)]), stars(68, 46),
                  text("Name", 0, -74, size=Size.TEXT, fontStyle="Bold", effect="Outline8", effectColor=[0.05, 0.06, 0.1, 1],
                       effectDistance=[2, 2], pivot="Top", width=330, height=88, overflow="ShrinkContent")], active=False)
    cave = node("Cave", *CAVE, [part("Widget", width=230, height=200, depth=2), part("TouchBox"), part("ButtonColor")],
                [text("Name", 0, -84, "#panel_title_BigSecretMissionMapPanel", fontStyle="Bold", effect="Outline8",
                      effectColor=[0.05, 0.06, 0.1, 1], effectDistance=[2, 2]),
                 node("News", 70, 60, [sprite("ping_red", 40, 40, 6)], active=False)])
    places = node("Places", 0, 0, [], [node(str(i + 1), *place) for i, place in enumerate(LEVELS)])
    chapter = node("Map", 0, 0, [own("ChapterLevelBehaviour", NormalRoot="Levels")],
                   [node("Lands", 0, 0, [], [land(i) for i in range(COUNTRIES)]), places, cave, node("Levels", 0, 0), level])
    ways = [icon_button("Before", -850, -440, "arrow", 64, flip="Horizontally", **edges(left=MARGIN, bottom=MARGIN)),
            icon_button("Next", 850, -440, "arrow", 64, **edges(right=MARGIN, bottom=MARGIN))]
    for way in ways:  # there is a chest to open that way
        way["children"].append(node("News", 52, 52, [sprite("ping_red", 40, 40, 4)], active=False))
    made = screen("LevelMapPanel", "", [chapter, *ways, star_chests()])
    made["children"][-1]["children"].append(header_button("List", 760, "list", "#level_trials"))
    return made


# Whom or what one meets there; a sword for others.
FACES = {20101: "Heroes/Wolf", 20201: "Items/Money/Coin", 20202: "Items/Consumable/Draught2", 20203: "Items/Materials/Wood",
         20204: "Items/Materials/Star", 20301: "Heroes/Wolf", 20302: "Heroes/Bryn", 20401: "Skills/Lamp", 20501: "Heroes/Giant",
         20601: "Skills/Step", 20701: "Skills/Sword", 20801: "Heroes/Wenna", 20901: "Heroes/Talia", 21001: "Heroes/Giant",
         21101: "Heroes/Odrun", 21201: "Heroes/Roake", 21301: "Skills/Vigil", 21401: "Heroes/Corvin", 30001: "Skills/Morning",
         40001: "Heroes/Giant", 40002: "Skills/Dagger", 40003: "Heroes/Giant", 40004: "Skills/Eye"}


def trial_card(place, level):
    """Who waits there, what one does, what it pays, and whether it is done."""
    width, height, columns = 588, 212, 3
    drag = part("DragScrollView")
    return node(f"Level_{place}", (place % columns - 1) * (width + GAP), -(place // columns) * (height + GAP),
                [sprite("inset", width, height, 2, "Sliced"), part("TouchBox"), part("ButtonColor"), drag],
                [node("Frame", -208, 0, [sprite("slot", 148, 148, 3, "Sliced")],
                      [node("Picture", 0, 0, [part("Picture", texture=f"pictures/Png/{FACES.get(level, 'Skills/Sword')}.png", width=128, height=128, depth=4)])]),
                 # On all cards of one size: small enough for the longest name, and for three lines.
                 text("Name", -116, 76, f"#map_base_name_{level}", pivot="Left", size=33, fontStyle="Bold", width=350, height=50,
                      overflow="ShrinkContent", alignment="Left"),
                 text("Text", -116, 50, f"#map_base_desc_{level}", pivot="TopLeft", size=28, color=Color.QUIET, width=398, height=90,
                      overflow="ShrinkContent", alignment="Left"),
                 text("Problem", -116, -76, pivot="Left", size=Size.SMALL, color=Color.GOLD, width=394, height=40, overflow="ShrinkContent",
                      alignment="Left"),
                 node("Pay", -116, -76, [], [prize("Item", 48, active=False)]),
                 node("Done", 258, 78, [sprite("check", 56, 56, 6, color=Color.GOOD)], active=False),
                 node("News", 278, 90, [sprite("ping_red", 40, 40, 6)], active=False)])


def level_list():
    """What there is beside the campaign: the button Level_3 opens the fourth trial. Those behind the first turn of the cave, the first
    step of the endless stair and the first fight of a crusade are reached on foot, and a cart's card leads to the right guards."""
    inside = [*range(20311, 20400), *range(20402, 20500), *range(20602, 20701), *range(22201, 22400)]
    trials = [level["id"] for level in table("map_base") if (level["type"] > 2 or level["type"] == 0) and level["id"] not in inside]
    cards = [trial_card(i, level) for i, level in enumerate(trials)]
    group = node("Trials", 0, 0, [own("GameLevelsBehaviour", LevelBtns=[card["name"] for card in cards], Scenes=trials)], cards)
    height = 1080 - HEADER - 2 * GAP
    view = node("Map_Panel", 0, 540 - HEADER - GAP, [part("Panel", depth=Layer.SCREEN + 6, isClipping=True, clipRegion=[-15, -height / 2, 1830, height]),
                                                     *scrolls(verticalBar="../Bar")],
                [node("Grid", -10, -100, [], [group])])
    way = node("Bar", 930, -HEADER / 2, [sprite("track", 14, height, 1, "Sliced"), part("TouchBox", fitsWidget=False, size=[40, height]),
                                         part("ScrollBar", foreground="Fill", background=".", direction="TopToBottom", value=0)],
               [node("Fill", 0, 0, [sprite("bar", 10, height - 6, 2, "Sliced", Color.QUIET)])])
    return screen("LevelMap", "#level_trials", [view, way], layer=Layer.SCREEN + 5, components=[own("LevelMapUI")],
                  has_status=False)


# --- The secret area: a cave of 4443 x 2500 units, right and down from its upper left corner; its fog has 128 x 128 cells.
CAVERN, CELLS = (4443, 2500), 128
POINTS = [  # x, y, type of the point, of the node, its icon; from each the next ones are in view.
    # Nothing is found on the way: only those who wait have an icon, and the rest are small marks
    (520, 1330, "kBigPoint", "StartPoint", "home"), (1060, 1250, "kMonster", "NormalMonster", "sword"),
    (1560, 860, "kItem", "NormalMonster", None), (1640, 1660, "kMonster", "NormalMonster", "sword"),
    (2330, 810, "kBron", "NormalMonster", None), (2420, 1650, "kItem", "NormalMonster", None),
    (2950, 1230, "kMonster", "NormalMonster", "sword"), (3560, 820, "kBoss", "HiddenBoss", "shield"),
    (3790, 1630, "kBoss", "FinalBoss", "shield")]
WAYS = [(0, 1), (1, 2), (1, 3), (2, 4), (3, 5), (4, 6), (5, 6), (6, 7), (6, 8)]


def openness(x, y):
    """Above 0 on the cave's floor, in units from the nearest wall."""
    rooms = max((300 if i in (0, 6, 8) else 215) - math.hypot(x - p[0], (y - p[1]) * 1.15) for i, p in enumerate(POINTS))
    halls = max(88 - away(x, y, POINTS[a], POINTS[b]) for a, b in WAYS)
    way_in = 88 - away(x, y, (-100, 1330), POINTS[0])
    return max(rooms, halls, way_in)


def make_cavern():
    ragged, flags = layers(61, 7, 3), layers(73, 22, 2)
    low, high, rock, edge = color("#6f6355"), color("#9c8c73"), color("#2a2530"), color("#57505f")

    def depth(u, v):
        return openness(u * CAVERN[0], v * CAVERN[1]) + (ragged(u, v) - 0.5) * 190

    # Flat stones beside each other, like everything in this country; each has one colour, by how deep in the rock it lies.
    width, height, size = 2222, 1250, 26
    chance = random.Random(5)

    def stone(column, row):
        x, y = ((place - 1 + chance.uniform(0.1, 0.9)) * size for place in (column, row))
        u, v = x / width, y / height
        here = depth(u, v)
        if here > 0:
            shade = mix(low, high, smooth((flags(u, v) - 0.3) * 2.2))
            light = (0.5 + 0.5 * smooth(here / 75)) * chance.uniform(0.93, 1.07)
        else:
            shade = mix(edge, rock, smooth(-here / 90))
            light = chance.uniform(0.85, 1.15) + min(max((here - depth(u - 0.01, v - 0.018)) / 130, -0.3), 0.3)  # it comes from the upper left
        return x, y, tuple(part * light for part in shade[:3])

    stones = [[stone(column, row) for column in range(width // size + 4)] for row in range(height // size + 4)]
    pixels = []
    for y in range(height):
        rows = stones[y // size:y // size + 3]
        for column in range(width // size + 1):
            around = [one for row in rows for one in row[column:column + 3]]
            for x in range(column * size, min((column + 1) * size, width)):
                nearest = next_one = 1e9
                for one in around:
                    distance = (one[0] - x) ** 2 + (one[1] - y) ** 2
                    if distance < nearest:
                        nearest, next_one, shown = distance, nearest, one[2]
                    elif distance < next_one:
                        next_one = distance
                joint = 0.82 + 0.18 * min((next_one ** 0.5 - nearest ** 0.5) / 2, 1)
                pixels.append((shown[0] * joint, shown[1] * joint, shown[2] * joint, 1))
    save(PICTURES + "Cavern", width, height, pixels)
    walls = [1 if depth((column + 0.5) / CELLS, (row + 0.5) / CELLS) < 0 else 0 for row in range(CELLS) for column in range(CELLS)]
    save(PICTURES + "CavernWalls", CELLS, CELLS, [(wall, 0, 0, 1) for wall in walls])
    clouds = layers(83, 3, 4)
    save(PICTURES + "Clouds", 128, 128, [(*[0.55 + 0.45 * clouds((c + 0.5) / 128, (r + 0.5) / 128)] * 3, 1) for r in range(128) for c in range(128)])


def make_marks():
    """What code asks for by name on the secret map."""
    atlas = Atlas(256)

    def mark(name, size, *layers_of):
        canvas = Canvas(size, size)
        for polygons, top, bottom in layers_of:
            canvas.fill(polygons, color(top), color(bottom))
        atlas.add(name, canvas)

    def medal(top, bottom, rim):
        return ([disc(48, 48, 46)], "#14101a", "#14101a"), ([disc(48, 48, 42)], rim, rim), ([disc(48, 48, 35)], top, bottom)
    mark("normal", 96, *medal("#5b5568", "#37333f", "#8d879c"))
    mark("myPoint", 96, *medal("#4f86c9", "#2c4f86", "#ffd978"))
    mark("matePoint", 96, *medal("#5fae6d", "#2f6b3d", "#d8f0c0"))
    mark("boss", 96, *medal("#b4473f", "#6a2328", "#ffb070"))
    for name, top in (("line_1", "#8d879c"), ("line_2", "#ffd978")):
        canvas = Canvas(24, 16)
        canvas.fill([rounded(0, 3, 24, 10, 5)], color("#14101a"))
        canvas.fill([rounded(1, 5, 22, 6, 3)], color(top))
        atlas.add(name, canvas, [6, 0, 6, 0])
    atlas.write(CONTENT / "pictures/maps", "SecretMap", "pictures/maps")


MARKS = PICTURES + "SecretMap.atlas"


def secret_map():
    def place(x, y):
        return x, -y

    lines, touching = [], {i: [] for i in range(len(POINTS))}
    for i, (a, b) in enumerate(WAYS):
        (ax, ay), (bx, by) = place(*POINTS[a][:2]), place(*POINTS[b][:2])
        for end in (a, b):
            touching[end].append(f"../../Lines/{i}")
        lines.append(node(str(i), (ax + bx) / 2, (ay + by) / 2, [
            part("Sprite", atlas=MARKS, spriteName="line_1", width=int(math.hypot(bx - ax, by - ay)), height=16, depth=3, spriteType="Sliced"),
            own("TavAux.SecretLineBehaviour", Point1=f"../../Points/{a}", Point2=f"../../Points/{b}")],
            rotation=[0, 0, round(math.degrees(math.atan2(by - ay, bx - ax)), 2)], active=False))
    points = []
    for i, (x, y, kind, node_kind, icon) in enumerate(POINTS):
        neighbours = [f"../{b if a == i else a}" for a, b in WAYS if i in (a, b)]
        look, size = "boss" if "Boss" in node_kind else "normal", 128 if icon else 56
        points.append(node(str(i), *place(x, y), [
            part("Sprite", atlas=MARKS, spriteName=look, width=size, height=size, depth=4), part("TouchBox", fitsWidget=False, size=[190, 190]),
            part("ButtonColor"), own("SecretMissionMapPointBehaviour", Type=kind, Neighbours=neighbours, Id=i + 1),
            own("TavAux.SecretNodeBehaviour", NodeType=node_kind, IsStartPoint=node_kind == "StartPoint", ReferenceLines=touching[i])],
            [node("Icon", 0, 0, [sprite(icon, 64, 64, 5)])] if icon else [], active=i == 0))
    hero = node("Hero", -80, -1330, [part("Widget", width=90, height=90, depth=12)],
                [node("Shade", 0, -4, [sprite("glow", 190, 190, 11, color=[1, 0.85, 0.5, 0.55])]),
                 node("Ring", 0, 0, [sprite("circle", 112, 112, 12, color=Color.GOLD)]),
                 node("Face", 0, 0, [part("Picture", width=96, height=96, depth=13)])])
    watch = node("Watch", 0, 0, [own("TavAux.SecretPatrolBehaviour", Route="Route", Patrol="Guard", RadiusX=230, RadiusY=170, Speed=40)],
                 [node("Route", *place(*POINTS[6][:2])),
                  node("Guard", 0, 0, [part("Sprite", atlas=ATLAS, spriteName="shield", width=66, height=66, depth=1, color=Color.STOP)])])
    everything = [  # ways and points that he knows lie over the fog: he sees where he can go
        node("Ground", 0, 0, [part("Picture", texture=PICTURES + "Cavern.png", width=CAVERN[0], height=CAVERN[1], depth=0, pivot="TopLeft")]),
        node("Lines", 0, 0, [], lines), node("Points", 0, 0, [], points), watch,
        node("Fog", 0, 0, [part("Picture", texture=PICTURES + "Clouds.png", material="materials/SecretFog.mat", width=CAVERN[0],
                                height=CAVERN[1], depth=2, pivot="TopLeft")]), hero]
    cavern = node("Map", -960, 480, [own("SecretMapPointManager", Hero="Hero", PointList=[f"Points/{i}" for i in range(len(POINTS))])], everything)
    view = node("View", 0, -HEADER / 2, [part("Panel", depth=Layer.SCREEN + 1, isClipping=True, clipRegion=[0, 0, 1920, 1080 - HEADER],
                                              **edges(left=0, right=0))], [cavern])
    return screen("BigSecretMissionMapPanel", "#panel_title_BigSecretMissionMapPanel", [view], components=[own("FowsStarter")])


def make_fog():
    write("materials/SecretFog.mat", {"shader": "Fog/Map", "values": {"_Color": [0.1, 0.09, 0.15, 1]}})
    write(RESOURCES + "FogOfWarSystem.prefab", {"name": "FogOfWarSystem", "components": [own("FogOfWarDontDestroy")], "children": [{"name": "FogOfWarManager", "components": [
        own("FogOfWarManager", fogAlignment="Vertical", LevelWidth=CELLS, LevelHeight=CELLS, Resistence=PICTURES + "CavernWalls.png",
            ShowBlocker=True, BlurFog="On", UpSample=2, RevealSpeed=6)]}]})
    write(RESOURCES + "SecretMissionHero.prefab", {"name": "SecretMissionHero", "layer": 8, "components": [
        own("Lumoplay_FogOfWar.FogOfWarRevealer", VisionRange=17)]})


def main():
    (CONTENT / PICTURES).mkdir(parents=True, exist_ok=True)
    make_marks()
    make_fog()
    make_dusk()
    for made in (chapter_map(), level_list(), secret_map()):
        write(f"templates/TavPrefabs/UI/{made['name']}.prefab", made)
    make_cavern()


if __name__ == "__main__":
    main()
