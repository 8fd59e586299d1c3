"""A small raster library for the sample content: shapes with soft edges, gradients, letters, PNG files and atlases."""
import json
import math
import pathlib
import struct
import zlib


def png(path, width, height, pixels):
    """Writes rows of (r, g, b, a) floats, 0 to 1, from the top."""
    rows, known = bytearray(), {}  # many are alike
    for y in range(height):
        rows.append(0)
        for pixel in pixels[y * width:(y + 1) * width]:
            if pixel not in known:
                known[pixel] = bytes([min(255, max(0, round(v * 255))) for v in pixel])
            rows += known[pixel]

    def chunk(kind, data):
        return struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))

    with open(path, "wb") as file:
        file.write(b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", struct.pack(">IIBBBBB", width, height, 8, 6, 0, 0, 0)) +
                   chunk(b"IDAT", zlib.compress(bytes(rows), 9)) + chunk(b"IEND", b""))


def read_png(path):
    """The pixels of a picture with 8 bits a channel, as the game writes them."""
    data = pathlib.Path(path).read_bytes()
    place, packed = 8, b""
    while place < len(data):
        length, kind = struct.unpack_from(">I4s", data, place)
        part = data[place + 8:place + 8 + length]
        if kind == b"IHDR":
            width, height, _, colours = struct.unpack_from(">IIBB", part)
        packed += part if kind == b"IDAT" else b""
        place += length + 12
    rows, count = zlib.decompress(packed), {2: 3, 6: 4}[colours]
    pixels, above = [], bytearray(width * count)
    for y in range(height):
        way, row = rows[y * (width * count + 1)], bytearray(rows[y * (width * count + 1) + 1:(y + 1) * (width * count + 1)])
        for i in range(len(row) if way else 0):
            a, b, c = row[i - count] if i >= count else 0, above[i], above[i - count] if i >= count else 0
            paeth = min((a, b, c), key=lambda value: abs(a + b - c - value))
            row[i] = (row[i] + (0, a, b, (a + b) // 2, paeth)[way]) & 255
        pixels += [tuple(part / 255 for part in row[i:i + count]) for i in range(0, len(row), count)]
        above = row
    return pixels


def smaller(pixels, width, times):
    """Each pixel is the mean of a square of them."""
    small = []
    for top in range(0, len(pixels), width * times):
        for left in range(0, width, times):
            part = [pixel for row in range(times) for pixel in pixels[top + row * width + left:top + row * width + left + times]]
            small.append(tuple(sum(parts) / len(part) for parts in zip(*part)))
    return small


def color(text):
    """"#rrggbb" or "#rrggbbaa"."""
    text = text.lstrip("#") + ("ff" if len(text) == 7 else "")
    return tuple(int(text[i:i + 2], 16) / 255 for i in (0, 2, 4, 6))


def mix(a, b, share):
    return tuple(x + (y - x) * share for x, y in zip(a, b))


def coverage(polygons, width, height):
    """How much of each pixel lies inside the polygons (lists of points, y down; holes turn the other way)."""
    steps = 5
    mask = [0.0] * (width * height)
    edges = [(p[i], p[(i + 1) % len(p)]) for p in polygons for i in range(len(p))]
    for line in range(height * steps):
        y = (line + 0.5) / steps
        hits = sorted((a[0] + (b[0] - a[0]) * (y - a[1]) / (b[1] - a[1]), 1 if b[1] > a[1] else -1)
                      for a, b in edges if (a[1] <= y) != (b[1] <= y))
        winding = 0
        for (x, turn), (end, _) in zip(hits, hits[1:]):
            winding += turn
            x, end = max(x, 0.0), min(end, float(width))
            if winding == 0 or end <= x:
                continue
            row = line // steps * width
            for column in range(int(x), min(int(math.ceil(end)), width)):
                mask[row + column] += (min(end, column + 1) - max(x, column)) / steps
    return mask


class Canvas:
    def __init__(self, width, height):
        self.width, self.height = width, height
        self.pixels = [(0.0, 0.0, 0.0, 0.0)] * (width * height)

    def paint(self, mask, top, bottom=None, opacity=1.0):
        """Lays a colour, or a gradient from the top to the bottom, over what the mask covers."""
        for i, cover in enumerate(mask):
            if cover <= 0:
                continue
            source = mix(top, bottom or top, i // self.width / max(self.height - 1, 1))
            alpha = min(cover, 1) * source[3] * opacity
            r, g, b, a = self.pixels[i]
            whole = alpha + a * (1 - alpha)
            if whole > 0:
                self.pixels[i] = tuple((s * alpha + d * a * (1 - alpha)) / whole
                                       for s, d in zip(source[:3], (r, g, b))) + (whole,)

    def fill(self, polygons, top, bottom=None, opacity=1.0):
        self.paint(coverage(polygons, self.width, self.height), top, bottom, opacity)

    def outline(self, polygons, thickness, top, bottom=None):
        """The shape, thicker all around: lay the shape itself over it."""
        mask = [0.0] * (self.width * self.height)
        for i in range(16):
            dx, dy = (thickness * f(i * math.pi / 8) for f in (math.cos, math.sin))
            moved = coverage([[(x + dx, y + dy) for x, y in p] for p in polygons], self.width, self.height)
            mask = [max(a, b) for a, b in zip(mask, moved)]
        self.paint(mask, top, bottom)

    def bleed(self):
        """Gives empty pixels the mean colour, or edges turn dark when the picture is scaled."""
        weight = sum(p[3] for p in self.pixels) or 1
        mean = tuple(sum(p[c] * p[3] for p in self.pixels) / weight for c in range(3))
        self.pixels = [p if p[3] > 0 else mean + (0.0,) for p in self.pixels]


def rounded(x, y, width, height, radius):
    points = []
    for cx, cy, start in ((x + width - radius, y + radius, -90), (x + width - radius, y + height - radius, 0),
                          (x + radius, y + height - radius, 90), (x + radius, y + radius, 180)):
        for step in range(13):
            angle = math.radians(start + step * 7.5)
            points.append((cx + radius * math.cos(angle), cy + radius * math.sin(angle)))
    return points


def disc(x, y, radius):
    return rounded(x - radius, y - radius, radius * 2, radius * 2, radius)


def scaled(points, size):
    """Points within 0 to 1, on a picture of that size."""
    return [(x * size, y * size) for x, y in points]


class Font:
    """Outlines of a true-type file: plain letters, no more."""

    def __init__(self, path):
        self.data = open(path, "rb").read()
        count = struct.unpack(">H", self.data[4:6])[0]
        self.tables = {}
        for i in range(count):
            tag, _, offset, length = struct.unpack(">4sIII", self.data[12 + i * 16:28 + i * 16])
            self.tables[tag] = offset
        head = self.tables[b"head"]
        self.units = self.read("H", head + 18)
        self.long_places = self.read("h", head + 50)
        self.widths = self.read("H", self.tables[b"hhea"] + 34)
        self.map = self.find_map()

    def read(self, kind, place):
        return struct.unpack_from(">" + kind, self.data, place)[0]

    def find_map(self):
        start = self.tables[b"cmap"]
        for i in range(self.read("H", start + 2)):
            place = start + self.read("I", start + 8 + i * 8)
            if self.read("H", place) == 4:
                return place
        raise ValueError("no map of letters")

    def glyph(self, letter):
        place, code = self.map, ord(letter)
        segments = self.read("H", place + 6) // 2
        for i in range(segments):
            if code <= self.read("H", place + 14 + i * 2):
                start = self.read("H", place + 16 + (segments + i) * 2)
                delta = self.read("h", place + 16 + (segments * 2 + i) * 2)
                at = place + 16 + (segments * 3 + i) * 2
                shift = self.read("H", at)
                if code < start:
                    return 0
                return (code + delta if shift == 0 else self.read("H", at + shift + (code - start) * 2)) & 0xffff
        return 0

    def width(self, letter):
        return self.read("H", self.tables[b"hmtx"] + min(self.glyph(letter), self.widths - 1) * 4) / self.units

    def outline(self, letter, size, x, baseline):
        """Polygons of one letter, its size in pixels."""
        scale = size / self.units
        return [flatten([(x + px * scale, baseline - py * scale, on) for px, py, on in contour]) for contour in self.contours(self.glyph(letter))]

    def contours(self, glyph):
        """In the font's units; what is composed of other glyphs has theirs."""
        loca = self.tables[b"loca"]
        if self.long_places:
            begin, end = struct.unpack_from(">II", self.data, loca + glyph * 4)
        else:
            begin, end = (v * 2 for v in struct.unpack_from(">HH", self.data, loca + glyph * 2))
        if begin == end:
            return []
        place = self.tables[b"glyf"] + begin
        contours = self.read("h", place)
        place += 10
        if contours < 0:
            return self.compose(place)
        ends = struct.unpack_from(">%dH" % contours, self.data, place)
        place += contours * 2
        place += 2 + self.read("H", place)
        flags = []
        while len(flags) <= ends[-1]:
            flag = self.data[place]
            place += 1
            repeat = 0
            if flag & 8:
                repeat = self.data[place]
                place += 1
            flags += [flag] * (repeat + 1)
        axes = []
        for short, same in ((2, 16), (4, 32)):
            value, values = 0, []
            for flag in flags:
                if flag & short:
                    value += self.data[place] if flag & same else -self.data[place]
                    place += 1
                elif not flag & same:
                    value += self.read("h", place)
                    place += 2
                values.append(value)
            axes.append(values)
        points = [(x, y, flag & 1) for x, y, flag in zip(*axes, flags)]
        return [points[first:last + 1] for first, last in zip([0] + [end + 1 for end in ends], ends)]

    def compose(self, place):
        parts, flags = [], 32
        while flags & 32:  # there is another one
            flags, glyph = struct.unpack_from(">HH", self.data, place)
            dx, dy = struct.unpack_from(">hh" if flags & 1 else ">bb", self.data, place + 4)
            place += 8 if flags & 1 else 6
            numbers = 1 if flags & 8 else 2 if flags & 64 else 4 if flags & 128 else 0
            scale = [v / 16384 for v in struct.unpack_from(">%dh" % numbers, self.data, place)]
            place += numbers * 2
            a, b, c, d = scale if numbers == 4 else (scale[0], 0, 0, scale[-1]) if numbers else (1, 0, 0, 1)
            parts += [[(x * a + y * c + dx, x * b + y * d + dy, on) for x, y, on in contour] for contour in self.contours(glyph)]
        return parts

    def text(self, text, size, x, baseline):
        polygons = []
        for letter in text:
            polygons += self.outline(letter, size, x, baseline)
            x += self.width(letter) * size
        return polygons, x


def flatten(points):
    """Straight pieces in place of the curves, whose middle points are off the line."""
    full = []
    for i, (x, y, on) in enumerate(points):
        previous = points[i - 1]
        if not on and not previous[2]:
            full.append(((x + previous[0]) / 2, (y + previous[1]) / 2, 1))
        full.append((x, y, on))
    while not full[0][2]:
        full.append(full.pop(0))
    line = []
    for i, (x, y, on) in enumerate(full):
        if on:
            line.append((x, y))
            continue
        a, b = full[i - 1], full[(i + 1) % len(full)]
        for step in range(1, 5):
            t = step / 5
            line.append(tuple((1 - t) ** 2 * a[c] + 2 * t * (1 - t) * (x, y)[c] + t * t * b[c] for c in (0, 1)))
    return line


class Atlas:
    """Pictures side by side, with the file that names them."""

    def __init__(self, width):
        self.width, self.entries = width, []

    def add(self, name, canvas, border=None):
        canvas.bleed()
        self.entries.append((name, canvas, border))

    def write(self, folder, name, content_path, file=None):
        """`file` names the atlas where it doesn't lie beside its picture.

        Shown small, a picture is read from a copy of a quarter of the size: its sides must fall on the middle of
        pixels there, and what lies around it as far as these reach must be its own.
        """
        def room(length):
            return (length + 3) // 4 * 4 + 4

        x, y, row = 2, 2, 0
        places = {}
        for sprite, canvas, _ in sorted(self.entries, key=lambda e: (-e[1].height, e[0])):
            if x + room(canvas.width) - 2 > self.width:
                x, y, row = 2, y + row, 0
            places[sprite] = (x, y)
            x += room(canvas.width)
            row = max(row, room(canvas.height))
        height = 1 << (y + row - 3).bit_length()
        pixels = [(1.0, 1.0, 1.0, 0.0)] * (self.width * height)
        sprites = {}
        for sprite, canvas, border in self.entries:
            left, top = places[sprite]
            # With its outermost pixels again around it, or stretched edges fade.
            for line in range(-2, room(canvas.height) - 2):
                from_line = min(max(line, 0), canvas.height - 1) * canvas.width
                row = canvas.pixels[from_line:from_line + canvas.width]
                row = [row[0]] * 2 + row + [row[-1]] * (room(canvas.width) - 2 - canvas.width)
                start = (top + line) * self.width + left - 2
                pixels[start:start + len(row)] = row
            sprites[sprite] = {"rect": [left, top, canvas.width, canvas.height]}
            if border:
                sprites[sprite]["border"] = border
        png(folder / (name + ".png"), self.width, height, pixels)
        lines = ",\n".join(f"        {json.dumps(k)}: {json.dumps(v)}" for k, v in sprites.items())
        file = file or folder / (name + ".atlas")
        file.parent.mkdir(parents=True, exist_ok=True)
        file.write_text(
            f'{{\n    "texture": "{content_path}/{name}.png",\n    "sprites": {{\n{lines}\n    }}\n}}\n')
