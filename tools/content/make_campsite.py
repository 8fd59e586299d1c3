#!/usr/bin/env python3
"""Makes plain meshes, the textures of the campsite and the pictures of particles."""
import json
import math
import pathlib

from canvas import color, mix
from texture import layers, picture, smooth

CONTENT = pathlib.Path(__file__).resolve().parents[2] / "content"


def make_grass():
    patches, blades = layers(3, 4, 4), layers(9, 48, 2)
    light, dark, earth = color("#93a862"), color("#66804a"), color("#9b8b68")

    def shade(x, y):
        base = mix(dark, light, smooth((patches(x, y) - 0.3) * 2.5))
        base = mix(base, earth, 0.55 * smooth((patches(y, x) - 0.56) * 5))
        grain = 0.8 + 0.4 * blades(x, y)
        return tuple(min(v * grain, 1) for v in base[:3]) + (1.0,)

    picture("scenery/Grass", 256, shade)


def make_crate():
    grain, board = layers(21, 3, 4), color("#b98a55")
    dark, frame = color("#7c5632"), color("#c99c64")

    def shade(x, y):
        edge = min(x, y, 1 - x, 1 - y)
        is_frame = edge < 0.12 or abs(x - y) < 0.075
        along = grain(x * 0.5, y * 3) if is_frame and y < 0.12 or y > 0.88 else grain(x * 3, y * 0.5)
        base = mix(dark, frame if is_frame else board, 0.55 + 0.45 * along)
        joint = abs(x * 5 % 1 - 0.5) > 0.475 and not is_frame
        rim = 0.108 < edge < 0.125 or (not edge < 0.12 and 0.07 < abs(x - y) < 0.085)
        return tuple(v * (0.55 if joint or rim else 1) for v in base[:3]) + (1.0,)

    picture("scenery/Crate", 128, shade)


def make_particles():
    wisps = layers(5, 4, 4)

    def radius(x, y):
        return math.hypot(x - 0.5, y - 0.5) * 2

    picture("effects/Dot", 64, lambda x, y: (1, 1, 1, smooth(1 - radius(x, y)) ** 1.5))
    picture("effects/Ring", 64, lambda x, y: (1, 1, 1, smooth(1 - abs(radius(x, y) - 0.75) * 5)))
    picture("effects/Smoke", 64, lambda x, y: (1, 1, 1, smooth((1 - radius(x, y)) * 1.6) * smooth(wisps(x, y) * 1.7 - 0.25)))
    picture("effects/Beam", 64, lambda x, y: (1, 1, 1, smooth(1 - abs(y - 0.5) * 2) ** 2))


def write_mesh(name, vertices, normals, uvs, triangles):
    def flat(rows):
        return [round(v, 4) for row in rows for v in row]

    text = json.dumps({"vertices": flat(vertices), "normals": flat(normals), "uvs": flat(uvs), "triangles": [triangles]},
                      separators=(",", ":"))
    (CONTENT / "models" / (name + ".mesh")).write_text(text + "\n")


def make_meshes():
    vertices, normals, uvs, triangles = [], [], [], []
    # Each side: outwards, then to the right and up as seen from outside.
    for out, right, up in (((0, 0, -1), (1, 0, 0), (0, 1, 0)), ((0, 0, 1), (-1, 0, 0), (0, 1, 0)),
                           ((1, 0, 0), (0, 0, 1), (0, 1, 0)), ((-1, 0, 0), (0, 0, -1), (0, 1, 0)),
                           ((0, 1, 0), (1, 0, 0), (0, 0, 1)), ((0, -1, 0), (1, 0, 0), (0, 0, -1))):
        first = len(vertices)
        for u, v in ((0, 0), (0, 1), (1, 1), (1, 0)):
            vertices.append([0.5 * o + (u - 0.5) * r + (v - 0.5) * w for o, r, w in zip(out, right, up)])
            normals.append(out)
            uvs.append((u, v))
        triangles += [first + i for i in (0, 1, 2, 0, 2, 3)]
    write_mesh("Box", vertices, normals, uvs, triangles)
    corners = ((0, 0), (0, 1), (1, 1), (1, 0))
    write_mesh("Plane", [(u - 0.5, 0, v - 0.5) for u, v in corners], [(0, 1, 0)] * 4, corners, [0, 1, 2, 0, 2, 3])


make_grass()
make_crate()
make_particles()
make_meshes()
