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
        # Asked some million times: without a call for each corner and each weight.
        cells = self.cells
        x, y = x * cells, y * cells
        column, row = math.floor(x), math.floor(y)
        across, down = x - column, y - row
        across, down = across * across * (3 - 2 * across), down * down * (3 - 2 * down)
        above, below = self.values[row % cells], self.values[(row + 1) % cells]
        left, right = column % cells, (column + 1) % cells
        top = above[left] * (1 - across) + above[right] * across
        bottom = below[left] * (1 - across) + below[right] * across
        return top * (1 - down) + bottom * down


def layers(seed, first, count):
    noises = [(Noise(seed + i, first * 2 ** i).at, 0.55 ** i) for i in range(count)]
    whole = sum(share for _, share in noises)
    return lambda x, y: sum([at(x, y) * share for at, share in noises]) / whole
