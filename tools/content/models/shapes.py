"""Low-poly bodies on bones: what the models are put together from. Metres, y up, z forward, x to the right."""
import math
import random


def turn(point, degrees):
    """About z first, then x, then y, as the engine does it."""
    x, y, z = point
    rx, ry, rz = (math.radians(angle) for angle in degrees)
    x, y = x * math.cos(rz) - y * math.sin(rz), x * math.sin(rz) + y * math.cos(rz)
    y, z = y * math.cos(rx) - z * math.sin(rx), y * math.sin(rx) + z * math.cos(rx)
    x, z = x * math.cos(ry) + z * math.sin(ry), -x * math.sin(ry) + z * math.cos(ry)
    return x, y, z


def add(a, b):
    return tuple(p + q for p, q in zip(a, b))


def scale(a, factor):
    return tuple(p * factor for p in a)


def cross(a, b):
    return (a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0])


def dot(a, b):
    return sum(p * q for p, q in zip(a, b))


def unit(a):
    return scale(a, 1 / (math.sqrt(dot(a, a)) or 1))


def beside_each_other(bones, right):
    """What hangs round a pair of bones, with braces in their names, follows the nearer one: `right` of it the one on the right."""
    shares = {}
    for bone, share in bones.items():
        sides = {bone.format("R"): right, bone.format("L"): 1 - right} if "{}" in bone else {bone: 1}
        shares.update({name: round(share * part, 3) for name, part in sides.items() if part > 0.001})
    return shares


class Model:
    """Faces with flat sides, each corner held by one or two bones."""

    def __init__(self, seed):
        self.bones = {}  # name: (parent, position)
        self.faces = []  # ([(position, {bone: share})], colour)
        self.random = random.Random(seed)

    def bone(self, name, parent, position):
        self.bones[name] = (parent, position)

    def pair(self, name, parent, position):
        """The same on both sides; a parent in braces has sides too."""
        for side, sign in (("R", 1), ("L", -1)):
            x, y, z = position
            self.bone(name + side, parent.format(side), (x * sign, y, z))

    def path(self, bone):
        parent = self.bones[bone][0]
        return f"{self.path(parent)}/{bone}" if parent else bone

    def face(self, corners, colour, middle):
        """Turned so that it looks away from the middle of its body."""
        points = [corner[0] for corner in corners]
        normal = cross(add(points[1], scale(points[0], -1)), add(points[2], scale(points[0], -1)))
        if dot(normal, add(points[0], scale(middle, -1))) < 0:
            corners = corners[::-1]
        # No two stones or plates have quite the same colour.
        shade = 1 + self.random.uniform(-0.06, 0.06)
        self.faces.append((corners, tuple(min(part * shade, 1) for part in colour)))

    def tube(self, rings, colour, sides=6, spin=0.5):
        """Through rings of (centre, width, depth, bones), closed at both ends; a ring without width is a tip. A ring held by a bone with
        braces in its name goes round both sides."""
        first, last = rings[0][0], rings[-1][0]
        along = unit(add(last, scale(first, -1)))
        across = unit(cross(along, (0, 0, 1) if abs(along[2]) < 0.7 else (0, 1, 0)))
        beside = cross(along, across)
        loops = []
        for centre, width, depth, bones in rings:
            bones = {bones: 1} if isinstance(bones, str) else bones
            loop = []
            for i in range(sides):
                angle = (i + spin) / sides * 2 * math.pi
                way = add(scale(across, math.cos(angle) * width), scale(beside, math.sin(angle) * depth))
                loop.append((add(centre, way), beside_each_other(bones, 0.5 + way[0] / width / 2 if width else 0.5)))
            loops.append((loop, centre))
        for (lower, a), (upper, b) in zip(loops, loops[1:]):
            middle = scale(add(a, b), 0.5)
            for i in range(sides):
                j = (i + 1) % sides
                corners = [lower[i], lower[j], upper[j], upper[i]]
                unique = [c for k, c in enumerate(corners) if c[0] not in [d[0] for d in corners[:k]]]
                if len(unique) > 2:
                    self.face(unique, colour, middle)
        for (loop, centre), (_, inner) in ((loops[0], loops[1]), (loops[-1], loops[-2])):
            if loop[0][0] != loop[1][0]:
                self.face(loop, colour, inner)

    def block(self, centre, size, colour, bone, angles=(0, 0, 0), taper=1.0):
        """A box whose upper end is `taper` times as wide."""
        corners = {}
        for x in (-0.5, 0.5):
            for y in (-0.5, 0.5):
                for z in (-0.5, 0.5):
                    share = taper if y > 0 else 1
                    local = (x * size[0] * share, y * size[1], z * size[2] * share)
                    corners[x, y, z] = (add(centre, turn(local, angles)), {bone: 1})
        for axis in range(3):
            for side in (-0.5, 0.5):
                around = []
                for a, b in ((-0.5, -0.5), (-0.5, 0.5), (0.5, 0.5), (0.5, -0.5)):
                    key = [a, b]
                    key.insert(axis, side)
                    around.append(corners[tuple(key)])
                self.face(around, colour, centre)

    def both(self, shape, centre, *rest, **named):
        """On the right and mirrored on the left; bones in braces have sides."""
        for side, sign in (("R", 1), ("L", -1)):
            if shape == "tube":
                rings = [((x * sign, y, z), w, d, b.format(side) if isinstance(b, str) else
                          {bone.format(side): share for bone, share in b.items()})
                         for (x, y, z), w, d, b in centre]
                self.tube(rings, *rest, **named)
            else:
                size, colour, bone, *more = rest
                angles = named.get("angles", more[0] if more else (0, 0, 0))
                self.block((centre[0] * sign, *centre[1:]), size, colour, bone.format(side),
                           (angles[0], angles[1] * sign, angles[2] * sign), named.get("taper", 1.0))

    def rock(self, centre, size, colour, bone, sides=6):
        """A boulder: no two are alike."""
        def wild():
            return self.random.uniform(0.86, 1.14)
        x, y, z = centre
        w, h, d = (part / 2 for part in size)
        self.tube([((x, y - h, z), w * 0.55 * wild(), d * 0.55 * wild(), bone),
                   ((x, y - h * 0.45, z), w * wild(), d * wild(), bone),
                   ((x, y + h * 0.4, z), w * wild(), d * wild(), bone),
                   ((x, y + h, z), w * 0.5 * wild(), d * 0.5 * wild(), bone)],
                  colour, sides, self.random.random())

    def scaled(self, size):
        """All of it larger or smaller."""
        self.bones = {name: (parent, scale(place, size)) for name, (parent, place) in self.bones.items()}
        self.faces = [([(scale(place, size), bones) for place, bones in corners], colour)
                      for corners, colour in self.faces]
        return self

    def swell(self, bone, size):
        """What hangs on a bone is larger or smaller than the body; where the bone shares a corner, half of it."""
        origin = self.bones[bone][1]
        self.faces = [([(add(place, scale(add(place, scale(origin, -1)), (size - 1) * bones.get(bone, 0))), bones)
                        for place, bones in corners], colour) for corners, colour in self.faces]

    def top(self, bone):
        """How high what hangs on a bone reaches."""
        return max(place[1] for corners, _ in self.faces for place, bones in corners if bone in bones)

    def mesh(self):
        """What the engine reads as a mesh."""
        names = list(self.bones)
        vertices, colours, triangles, weights = [], [], [], []
        for corners, colour in self.faces:
            start = len(weights)
            for position, bones in corners:
                vertices += [round(part, 3) + 0.0 for part in position]
                colours += [round(part, 2) for part in (*colour, 1)[:4]]
                weights.append([part for bone, share in bones.items() for part in (names.index(bone), share)])
            for i in range(1, len(corners) - 1):
                triangles += [start, start + i, start + i + 1]
        return {"vertices": vertices, "colors": colours, "triangles": [triangles],
                "bones": [{"name": name, "position": list(place)} for name, (_, place) in self.bones.items()],
                "weights": weights}

    def nodes(self, extra, parent=None):
        """The bones as nodes of a template, with what else hangs on them: {bone: [node]}."""
        origin = self.bones[parent][1] if parent else (0, 0, 0)
        nodes = []
        for name, (above, place) in self.bones.items():
            if above == parent:
                node = {"name": name, "position": [round(a - b, 3) + 0.0 for a, b in zip(place, origin)]}
                children = self.nodes(extra, name) + extra.get(name, [])
                if children:
                    node["children"] = children
                nodes.append(node)
        return nodes
