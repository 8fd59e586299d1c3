"""The Long Stair: broad flights up a mountain, with landings between them on which one fights, above a sea of clouds. It is
straight, along z; `climb` tells how high it is."""
import json
import math
import random

from make_scenery import CONTENT, TERRAIN, mix, new, place, save, save_template
from models.shapes import cross, unit

PERIOD, FIRST, FLIGHT, RISE = 26, 7.5, 7, 3.5  # a flight begins each 26 metres, the first of them at 7.5
STEPS = 14
WIDE = 7.8  # from the middle to the wall at each side
START, END = FIRST - PERIOD, FIRST + 3 * PERIOD + FLIGHT + 12
PAVING, PALE, WORN, RISER = (0.52, 0.49, 0.5), (0.68, 0.63, 0.58), (0.43, 0.42, 0.46), (0.34, 0.33, 0.39)
WALL, CLIFF, MOSS, GILT = (0.6, 0.57, 0.56), (0.33, 0.33, 0.4), (0.34, 0.4, 0.24), (0.78, 0.58, 0.26)
FLAME, CLOUD, SNOW, DEEP = (1, 0.66, 0.28, 0), (0.78, 0.82, 0.91), (0.84, 0.88, 0.95), (0.42, 0.5, 0.68)
WARM = (0.95, 0.66, 0.38)
VIEW = math.radians(33), math.radians(32)  # from where the camera looks down: halos turn to it
FLIGHTS = [FIRST + PERIOD * i for i in range(-1, 4)]
# At the foot and the head of each flight, on both sides.
LAMPS = [(side * (WIDE + 0.3), z) for start in FLIGHTS for z in (start - 0.6, start + FLIGHT + 0.6) for side in (-1, 1)]


def climb(z):
    """How high it is: along flights, a slope over the edges of their steps."""
    flights, along = divmod(z - FIRST, PERIOD)
    return round((flights + min(along / FLIGHT, 1)) * RISE, 3)


class Sheet:
    """Flat faces with a colour for each corner."""

    def __init__(self):
        self.vertices, self.colours, self.places = [], [], []

    def face(self, corners, colours, places=None):
        """`places` in a picture, if the material has one."""
        for i in range(1, len(corners) - 1):
            for k in (0, i, i + 1):
                self.vertices += [round(part, 2) for part in corners[k]]
                self.colours += [round(min(part, 1), 2) for part in (*colours[k], 1)[:4]]
                self.places += places[k] if places else []

    def save(self, name, material):
        mesh = {"vertices": self.vertices, "colors": self.colours, "triangles": [list(range(len(self.vertices) // 3))]}
        if self.places:
            mesh["uvs"] = self.places
        (CONTENT / f"scenery/{name}.mesh").write_text(json.dumps(mesh, separators=(",", ":")) + "\n")
        return {"name": name, "components": [
            {"type": "Engine.MeshRenderer", "sharedMesh": f"scenery/{name}.mesh", "sharedMaterials": [f"{material}.mat"]}]}


def lit(colour, x, z):
    """Stone near a lamp is warm, and shines a little."""
    near = max(1 - min(math.hypot(x - a, z - b) for a, b in LAMPS) / 4.6, 0) ** 1.5
    return (*mix(colour, WARM, near * 0.55), 1 - near * 0.12)


def make_floor():
    """Flagstones, steps, and on each landing a sun laid in stone. One sheet for each landing with the flight to it: few are in sight."""
    chance = random.Random(31)
    parts = []

    def slab(sheet, x, z, wide, deep, high, colour, wild):
        shade = 1 + chance.uniform(-wild, wild)
        corners = [(x, z), (x, z + deep), (x + wide, z + deep), (x + wide, z)]
        sheet.face([(a, high, b) for a, b in corners], [lit([part * shade for part in colour], a, b) for a, b in corners])

    def row(sheet, z, deep, high, size, colour, wild=0.1):
        """Of stones side by side, no two of a length; lighter where many have walked."""
        x = -WIDE
        while x < WIDE:
            wide = min(chance.uniform(0.75, 1.3) * size, WIDE - x)
            if WIDE - x - wide < 0.5:
                wide = WIDE - x
            aside = abs(x + wide / 2)
            tone = mix(mix(PALE, colour, (aside - 1.5) / 2.5), WORN, (aside - 5.4) / 1.5)
            slab(sheet, x, z, wide, deep, high, mix(tone, MOSS, 0.45) if aside > 5.5 and chance.random() < 0.2 else tone, wild)
            x += wide

    for i, start in enumerate(FLIGHTS):
        sheet = Sheet()
        low = climb(start)
        for k in range(STEPS):
            z, high = start + k * FLIGHT / STEPS, low + (k + 0.5) * RISE / STEPS  # so that feet on the slope are never far from it
            for left, right in ((-WIDE, -3), (-3, 3), (3, WIDE)):
                foot = [part * chance.uniform(0.95, 1.05) for part in RISER]
                sheet.face([(left, high - RISE / STEPS, z), (left, high, z), (right, high, z), (right, high - RISE / STEPS, z)],
                           [lit(foot, x, z) for x in (left, left, right, right)])
            row(sheet, z, FLIGHT / STEPS, high, 3.4, PAVING, 0.04)
        riser = [lit(RISER, x, 0) for x in (0,) * 4]
        sheet.face([(-WIDE, low + RISE - 0.13, z + FLIGHT / STEPS), (-WIDE, low + RISE, z + FLIGHT / STEPS), (WIDE, low + RISE, z + FLIGHT / STEPS),
                    (WIDE, low + RISE - 0.13, z + FLIGHT / STEPS)], riser)
        z, end = start + FLIGHT, min(start + PERIOD, END)
        rows = round((end - z) / 1.45)
        for k in range(rows):
            row(sheet, z + k * (end - z) / rows, (end - z) / rows, low + RISE, 1.7, PAVING)
        if end - z > 12:
            lay_sun(sheet, (z + end) / 2 + 0.4, low + RISE + 0.02)
        # Below all of it, or light would shine through where corners of stones meet the middle of others.
        for near, far in ((start, start + FLIGHT), (start + FLIGHT, end)):
            sheet.face([(x, climb(at) - 0.2, at) for x, at in ((-WIDE, near), (-WIDE, far), (WIDE, far), (WIDE, near))], [PAVING] * 4)
        parts.append(sheet.save(f"StairFloor{i}", "scenery/Ground"))
    return parts


def lay_sun(sheet, z, high):
    def ring(inner, outer, count, colour, first=0.0):
        for i in range(count):
            a, b = ((first + i + k) / count * 2 * math.pi for k in (0, 1))
            corners = [(math.sin(angle) * far, high, z + math.cos(angle) * far) for angle, far in ((a, inner), (a, outer), (b, outer), (b, inner))]
            shade = 0.94 + 0.12 * (i % 2)
            sheet.face(corners, [[part * shade for part in colour]] * 4)
    ring(4.55, 5, 32, WORN)
    ring(4.3, 4.55, 32, GILT)
    ring(1.25, 1.45, 16, GILT)
    ring(0, 1.25, 8, PALE)
    for i in range(16):
        angle, long = i / 16 * 2 * math.pi, 4.1 if i % 2 == 0 else 2.9
        at = [(math.sin(angle + lean) * far, high, z + math.cos(angle + lean) * far) for lean, far in ((0, 1.6), (-0.13, 2), (0, long), (0.13, 2))]
        colour = GILT if i % 2 == 0 else RISER
        sheet.face([at[0], at[1], at[2]], [[part * 1.1 for part in colour]] * 3)
        sheet.face([at[0], at[2], at[3]], [[part * 0.82 for part in colour]] * 3)


def make_sides():
    """Low walls along the edges, and the mountain's flank below them."""
    chance = random.Random(32)
    sheet = Sheet()
    bends = sorted({START, END, *FLIGHTS, *(z + FLIGHT for z in FLIGHTS)})
    places = [a + (b - a) * k / 4 for a, b in zip(bends, bends[1:]) for k in range(4)] + [END]
    for side in (-1, 1):
        flank = []
        for z in places:
            high = climb(z)
            wild = [chance.uniform(-1, 1) for _ in range(6)]
            flank.append([(side * (WIDE + out), up, z + wild[5] * 0.6 * (i > 3)) for i, (out, up) in enumerate((
                (0, high - 0.1), (0, high + 0.6), (0.6, high + 0.6), (0.6, high - 0.3), (1.3 + wild[0] * 0.6, high - 1.6 + wild[1] * 0.4),
                (1 + wild[2] * 0.5, high - 4.5 + wild[3]), (3.4 + wild[4] * 1.2, high - 9 + wild[1]), (6.5, high - 26)))])
        for near, far in zip(flank, flank[1:]):
            for i, colour in enumerate((WALL, WALL, WALL, CLIFF, CLIFF, CLIFF, CLIFF)):
                shade = chance.uniform(0.86, 1.1) * (1.12 if i == 1 else 1)
                corners = [near[i], far[i], far[i + 1], near[i + 1]]
                if side < 0:
                    corners.reverse()
                tones = [[part * shade for part in colour]] * 4
                sheet.face(corners, [lit(tone, x, z) for tone, (x, _, z) in zip(tones, corners)] if i < 3 else tones)
    return sheet.save("StairSides", "scenery/Scenery")


def make_lamps():
    """A low one that hides nobody from the camera, and a tall one for the other side."""
    for name, high in (("LowLamp", 0.9), ("TallLamp", 2.3)):
        lamp = new(33)
        lamp.block((0, 0.35, 0), (1, 0.9, 1), WALL, "all")
        lamp.block((0, 0.86, 0), (1.16, 0.14, 1.16), PALE, "all")
        lamp.tube([((0, 0.9, 0), 0.26, 0.26, "all"), ((0, high, 0), 0.2, 0.2, "all")], WALL, 6)
        lamp.tube([((0, high, 0), 0.2, 0.2, "all"), ((0, high + 0.12, 0), 0.42, 0.42, "all")], GILT, 6)
        lamp.tube([((0, high + 0.12, 0), 0.2, 0.2, "all"), ((0, high + 0.36, 0), 0.3, 0.3, "all"), ((0, high + 0.62, 0), 0.2, 0.2, "all")], FLAME, 6)
        for i in range(6):
            angle = math.radians(60 * i + 30)
            lamp.block((math.sin(angle) * 0.33, high + 0.36, math.cos(angle) * 0.33), (0.05, 0.52, 0.05), RISER, "all", (0, 60 * i + 30, 0))
        lamp.tube([((0, high + 0.62, 0), 0.46, 0.46, "all"), ((0, high + 0.95, 0), 0, 0, "all")], RISER, 6)
        save(name, lamp)


def raise_peak(sheet, chance, x, z, wide, high):
    """Ridges and gullies, with snow wherever it can lie."""
    bottom, sides, rings = -18, 9, 5
    ridges = [chance.uniform(0.75, 1.3) for _ in range(sides)]

    def corner(i, up):
        angle = (i + up * 0.35 + chance.uniform(-0.25, 0.25)) / sides * 2 * math.pi
        far = wide * (1 - up) ** 1.15 * (1 + (ridges[i] - 1) * (1 - up * 0.5)) * chance.uniform(0.86, 1.14)
        return x + math.sin(angle) * far, bottom + (high - bottom) * (up + chance.uniform(-0.03, 0.03) * (up < 1)), z + math.cos(angle) * far
    loops = [[corner(i, k / rings) for i in range(sides)] for k in range(rings)] + [[(x, high, z)] * sides]
    for low, up in zip(loops, loops[1:]):
        for i in range(sides):
            j = (i + 1) % sides
            for corners in ((low[j], low[i], up[i]), (low[j], up[i], up[j]))[:1 if up is loops[-1] else 2]:
                a, b, c = corners
                out = unit(cross([q - p for p, q in zip(a, b)], [q - p for p, q in zip(a, c)]))
                lies = (out[1] - 0.42) * 5 + (a[1] - bottom) / (high - bottom) * 1.6 - 0.8 + chance.uniform(-0.3, 0.3)
                shade = chance.uniform(0.88, 1.1)
                sheet.face(corners, [[part * shade for part in mix(CLIFF, SNOW, lies)]] * 3)


def puff(sheet, chance, x, y, z, wide):
    """The upper half of a cloud, bright where it is high."""
    sides, spin = 8, chance.random()
    loops = []
    for lift, far in ((0, 1), (0.42, 0.82)):
        swell = [chance.uniform(0.88, 1.12) for _ in range(sides)]
        loops.append([(x + math.sin((i + spin) / sides * 2 * math.pi) * far * wide * swell[i], y + lift * wide * 0.75 * swell[i],
                       z + math.cos((i + spin) / sides * 2 * math.pi) * far * wide * swell[i]) for i in range(sides)])

    def tone(corners):
        return [(*mix(DEEP, CLOUD, 0.25 + (corner[1] - y) / wide * 2), 0.93) for corner in corners]
    for low, up in zip(loops, loops[1:]):
        for i in range(sides):
            corners = low[i], up[i], up[i - 1], low[i - 1]
            sheet.face(corners, tone(corners))
    top = (x, y + wide * 0.55, z)
    for i in range(sides):
        corners = loops[-1][i], top, loops[-1][i - 1]
        sheet.face(corners, tone(corners))


def make_abyss():
    """A sea of clouds far below, and the mountains that stand in it."""
    chance = random.Random(34)
    clouds, step = [Sheet() for _ in range(4)], 11  # each in sight from another part of the way
    for k in range(-1, 13):
        for i in (-7, -6, -5, -4, -3, -2, -1, 1, 2):
            x, z = (i + k % 2 / 2 + chance.uniform(-0.3, 0.3)) * step, (k + chance.uniform(-0.3, 0.3)) * step
            puff(clouds[max(k, 0) // 4], chance, x, -17 + z * 0.07 + chance.uniform(-2, 2), z, chance.uniform(7, 11))
    clouds[0].face([(-130, -19, -60), (-130, -6, 200), (80, -6, 200), (80, -19, -60)], [DEEP] * 4)
    peaks = Sheet()
    for x, z, wide, high in ((-44, 22, 11, 13), (-33, 52, 8, 9), (-62, 48, 17, 26), (-50, 80, 13, 20), (-30, 90, 9, 17), (-76, 92, 22, 36), (-36, 120, 15, 32),
                             (-64, 4, 13, 15), (34, 66, 9, 12), (46, 104, 16, 30), (26, 130, 12, 28), (-8, 152, 26, 44)):
        raise_peak(peaks, chance, x, z, wide, high)
    # Drawn after the ground, or all that it covers would be painted first.
    look = {"shader": "Scene/Lit", "keywords": ["COLOURS", "MATTE"], "queue": 2460}
    (CONTENT / "scenery/Abyss.mat").write_text(json.dumps(look) + "\n")
    return [*(part.save(f"StairClouds{i}", "scenery/Abyss") for i, part in enumerate(clouds)), peaks.save("StairPeaks", "scenery/Abyss")]


def make_glow():
    """Where it is dark, each lamp has a halo and light at its foot."""
    sheet = Sheet()
    corners = [(0, 0), (0, 1), (1, 1), (1, 0)]
    right, up = (math.cos(VIEW[1]), 0, math.sin(VIEW[1])), (math.sin(VIEW[1]) * math.sin(VIEW[0]) * -1, math.cos(VIEW[0]), math.cos(VIEW[1]) * math.sin(VIEW[0]))

    def lay(middle, a, b, colour):
        sheet.face([[m + p * (2 * u - 1) + q * (2 * v - 1) for m, p, q in zip(middle, a, b)] for u, v in corners], [colour] * 4, corners)
    for x, z in LAMPS:
        high = climb(z) + (2.6 if x < 0 else 1.2)
        along = z + (2 if climb(z + 1) == climb(z) else -2)
        inside = [(0, 0), (0, 1), (0.58, 1), (0.58, 0)]  # nothing beyond the wall is lit
        foot = [(math.copysign(WIDE - (0.58 - u) * 8.4, x), climb(along) + 0.05, along + (2 * v - 1) * 2.5) for u, v in inside]
        sheet.face(foot, [(1, 0.6, 0.25, 0.4)] * 4, inside)
        lay((x, high, z), [part * 1.7 for part in right], [part * 1.7 for part in up], (1, 0.62, 0.26, 0.5))
    save_template("StairGlow", sheet.save("StairGlow", "materials/Glow"))


def make_ground():
    """What one stands on: where it ends, the abyss begins."""
    nodes = []
    for i, start in enumerate(FLIGHTS):
        low, end = climb(start), min(start + PERIOD, END)
        middle = (start + FLIGHT + end) / 2
        slope, long = math.degrees(math.atan(RISE / FLIGHT)), math.hypot(RISE, FLIGHT)
        for name, position, angles, deep in ((f"Landing{i}", [0, low + RISE, middle], None, end - start - FLIGHT),
                                             (f"Flight{i}", [0, low + RISE / 2, start + FLIGHT / 2], [round(-slope, 3), 0, 0], long)):
            nodes.append({"name": name, "layer": TERRAIN, "position": position, **({"rotation": angles} if angles else {}), "components": [
                {"type": "Engine.BoxCollider", "isStatic": True, "center": [0, -1, 0], "size": [2 * WIDE, 2, round(deep, 3)]}]})
    return nodes


def make_stair():
    make_glow()
    make_lamps()
    lamps = [place("TallLamp" if x < 0 else "LowLamp", x, z, climb(z)) for x, z in LAMPS]
    gate = place("Gate", 0, END - 6, climb(END - 6), size=1.4)
    save_template("Stair", {"name": "Stair", "children": [*make_ground(), *make_floor(), make_sides(), *make_abyss(), *lamps, gate]})
