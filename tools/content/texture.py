"""Textures from a function of the place, and the soft noise that they are made of."""
import math
import pathlib
import random

from canvas import png

CONTENT = pathlib.Path(__file__).resolve().parents[2] / "content"


def picture(name, size, shade):
    """`shade` gives the colour at x, y within 0 to 1, y from the top."""
    path = CONTENT / "pictures" / (name + ".png")
    path.parent.mkdir(parents=True, exist_ok=True)
    png(path, size, size, [shade((x + 0.5) / size, (y + 0.5) / size) for y in range(size) for x in range(size)])


def smooth(t):
    t = min(max(t, 0), 1)
    return t * t * (3 - 2 * t)


class Noise:
    """Soft noise that repeats at the edges."""

    def __init__(self, seed, cells):
        chance = random.Random(seed)
        self.cells = cells
        self.values = [[chance.random() for _ in range(cells)] for _ in range(cells)]

    def at(self, x, y):
        x, y = x * self.cells, y * self.cells
        column, row = int(math.floor(x)), int(math.floor(y))
        across, down = smooth(x - column), smooth(y - row)

        def value(c, r):
            return self.values[r % self.cells][c % self.cells]

        top = value(column, row) * (1 - across) + value(column + 1, row) * across
        bottom = value(column, row + 1) * (1 - across) + value(column + 1, row + 1) * across
        return top * (1 - down) + bottom * down


def layers(seed, first, count):
    noises = [Noise(seed + i, first * 2 ** i) for i in range(count)]
    whole = sum(0.55 ** i for i in range(count))
    return lambda x, y: sum(n.at(x, y) * 0.55 ** i for i, n in enumerate(noises)) / whole
