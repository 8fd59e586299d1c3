#!/usr/bin/env python3
"""Cuts a true-type font down to the letters that a Chinese, Japanese or Korean player meets most.

usage: cut_font.py SOURCE.ttf RESULT.ttf"""
import struct
import sys

# The 3755 common characters of the Chinese national standard, the 5401 of Taiwan's and the 2965 of Japan's, both Japanese
# syllabaries, all Korean syllables, signs and wide forms.
LETTERS = {ord(bytes((row, cell)).decode("gb2312")) for row in range(0xb0, 0xd8) for cell in range(0xa1, 0xff)
           if (row, cell) <= (0xd7, 0xf9)}
LETTERS |= {ord(bytes((row, cell)).decode("big5")) for row in range(0xa4, 0xc7) for cell in (*range(0x40, 0x7f), *range(0xa1, 0xff))
            if (row, cell) <= (0xc6, 0x7e)}
LETTERS |= {ord(bytes((row, cell)).decode("euc_jp")) for row in range(0xb0, 0xd0) for cell in range(0xa1, 0xff)
            if (row, cell) <= (0xcf, 0xd3)}
LETTERS |= {*range(0x3000, 0x3100), *range(0x3131, 0x318f), *range(0xac00, 0xd7a4), *range(0xff00, 0xff60), 0x2014, 0x2018, 0x2019, 0x201c, 0x201d, 0x2026}


class Source:
    def __init__(self, data):
        self.data = data
        self.tables = {}
        for i in range(struct.unpack_from(">H", data, 4)[0]):
            tag, _, offset, length = struct.unpack_from(">4sIII", data, 12 + i * 16)
            self.tables[tag] = data[offset:offset + length]
        self.count = struct.unpack_from(">H", self.tables[b"maxp"], 4)[0]
        is_long = struct.unpack_from(">h", self.tables[b"head"], 50)[0]
        places = struct.unpack_from(f">{self.count + 1}{'I' if is_long else 'H'}", self.tables[b"loca"])
        self.places = [p if is_long else p * 2 for p in places]

    def find_letters(self):
        """The glyph of each wanted letter, from the table of the first 65536."""
        cmap, letters = self.tables[b"cmap"], {}
        for i in range(struct.unpack_from(">H", cmap, 2)[0]):
            place = struct.unpack_from(">I", cmap, 8 + i * 8)[0]
            if struct.unpack_from(">H", cmap, place)[0] != 4:
                continue
            count = struct.unpack_from(">H", cmap, place + 6)[0] // 2
            read = lambda start, kind="H": struct.unpack_from(f">{count}{kind}", cmap, place + start)
            for n, (end, start, delta, shift) in enumerate(zip(read(14), read(16 + count * 2),
                                                               read(16 + count * 4, "h"), read(16 + count * 6))):
                for letter in LETTERS.intersection(range(start, end + 1)):
                    glyph = letter
                    if shift:
                        glyph = struct.unpack_from(">H", cmap, place + 16 + count * 6 + n * 2 + shift +
                                                   (letter - start) * 2)[0]
                    glyph = (glyph + delta) & 0xffff if glyph or not shift else 0
                    if glyph:
                        letters[letter] = glyph
        return letters

    def outline(self, glyph):
        return self.tables[b"glyf"][self.places[glyph]:self.places[glyph + 1]]


def parts(outline):
    """Where a glyph that is put together names its parts."""
    place, found = 10, []
    while len(outline) > 10 and struct.unpack_from(">h", outline)[0] < 0:
        flags = struct.unpack_from(">H", outline, place)[0]
        found.append(place + 2)
        place += 4 + (4 if flags & 1 else 2) + (2 if flags & 8 else 4 if flags & 0x40 else 8 if flags & 0x80 else 0)
        if not flags & 0x20:
            break
    return found


def make_map(letters):
    """One table, with a segment for each row of letters whose glyphs follow each other."""
    segments = []
    for letter, glyph in sorted(letters.items()):
        if segments and segments[-1][1] == letter - 1 and segments[-1][2] == glyph - letter:
            segments[-1][1] = letter
        else:
            segments.append([letter, letter, glyph - letter])
    segments.append([0xffff, 0xffff, 1])
    count = len(segments)
    bits = count.bit_length() - 1
    table = struct.pack(">HHHHHHH", 4, 0, 0, count * 2, 2 << bits, bits, count * 2 - (2 << bits))
    table += struct.pack(f">{count}H", *(s[1] for s in segments)) + b"\0\0"
    table += struct.pack(f">{count}H", *(s[0] for s in segments))
    table += struct.pack(f">{count}H", *(s[2] & 0xffff for s in segments)) + bytes(count * 2)
    table = table[:2] + struct.pack(">H", min(len(table), 0xffff)) + table[4:]
    return struct.pack(">HHHHI", 0, 1, 3, 1, 12) + table


def cut(source):
    letters = source.find_letters()
    kept = [0]
    numbers = {0: 0}
    for glyph in sorted(set(letters.values())):
        numbers.setdefault(glyph, len(kept))
        if numbers[glyph] == len(kept):
            kept.append(glyph)
    glyf, loca, hmtx, widths = b"", [0], b"", struct.unpack_from(">H", source.tables[b"hhea"], 34)[0]
    for glyph in kept:  # grows while parts are found
        outline = bytearray(source.outline(glyph))
        for place in parts(outline):
            part = struct.unpack_from(">H", outline, place)[0]
            if part not in numbers:
                numbers[part] = len(kept)
                kept.append(part)
            struct.pack_into(">H", outline, place, numbers[part])
        glyf += bytes(outline) + bytes(-len(outline) % 4)
        loca.append(len(glyf))
        width = source.tables[b"hmtx"][min(glyph, widths - 1) * 4:][:2]
        side = 4 * glyph + 2 if glyph < widths else 4 * widths + 2 * (glyph - widths)
        hmtx += width + source.tables[b"hmtx"][side:side + 2]
    tables = {tag: source.tables[tag] for tag in (b"head", b"hhea", b"maxp", b"name", b"OS/2")}
    tables[b"head"] = tables[b"head"][:8] + bytes(4) + tables[b"head"][12:50] + struct.pack(">h", 1) + bytes(2)
    tables[b"hhea"] = tables[b"hhea"][:34] + struct.pack(">H", len(kept))
    tables[b"maxp"] = tables[b"maxp"][:4] + struct.pack(">H", len(kept)) + tables[b"maxp"][6:]
    tables[b"post"] = struct.pack(">I", 0x30000) + source.tables[b"post"][4:32]
    tables |= {b"glyf": glyf, b"loca": struct.pack(f">{len(loca)}I", *loca), b"hmtx": hmtx,
               b"cmap": make_map({letter: numbers[glyph] for letter, glyph in letters.items()})}
    return tables, len(letters)


def write(tables):
    count = len(tables)
    bits = count.bit_length() - 1
    head = struct.pack(">IHHHH", 0x10000, count, 16 << bits, bits, count * 16 - (16 << bits))
    body, offset = b"", 12 + count * 16
    for tag, table in sorted(tables.items()):
        padded = table + bytes(-len(table) % 4)
        total = sum(struct.unpack(f">{len(padded) // 4}I", padded)) & 0xffffffff
        head += struct.pack(">4sIII", tag, total, offset + len(body), len(table))
        body += padded
    return head + body


def main():
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    with open(sys.argv[1], "rb") as file:
        tables, count = cut(Source(file.read()))
    with open(sys.argv[2], "wb") as file:
        file.write(write(tables))
    print(f"{count} letters")


if __name__ == "__main__":
    main()
