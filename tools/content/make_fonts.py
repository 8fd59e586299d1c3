#!/usr/bin/env python3
"""Cuts the fonts of the interface out of those that Debian brings: fonts-vollkorn, fonts-lato and fonts-league-spartan, with
python3-fonttools (so: /usr/bin/python3 make_fonts.py).

All three come out with capitals as high and a baseline as deep as those of the fonts behind them, which draw other scripts: a line
may mix them. Lato's name is reserved for the whole font, so what is cut has names of its own."""
import os
import pathlib

os.environ["SOURCE_DATE_EPOCH"] = "0"  # made twice, it is the same file

from fontTools import subset, ttLib  # noqa: E402
from fontTools.fontBuilder import FontBuilder  # noqa: E402
from fontTools.pens.cu2quPen import Cu2QuPen  # noqa: E402
from fontTools.pens.ttGlyphPen import TTGlyphPen  # noqa: E402

HERE = pathlib.Path(__file__).resolve().parent
FONTS = HERE.parents[1] / "content/fonts"
SHARE = "/usr/share/fonts/"
CAPITALS, ASCENT, DESCENT = 0.729, 0.928, 0.236  # as shares of the size

LATIN = {*range(0x20, 0x7f), *range(0xa0, 0x180), 0x218, 0x219, 0x21a, 0x21b, 0x1e9e,
         *range(0x2010, 0x2016), *range(0x2018, 0x201f), 0x2020, 0x2022, 0x2026, 0x2030, 0x2032, 0x2033, 0x2039, 0x203a, 0x2044,
         0x20ac, 0x2122, 0x2212}
DIGITS = set(range(0x30, 0x3a))

# Titles have no digits of their own: Vollkorn's rise and fall like small letters.
CUTS = {"GameTitles.ttf": ("truetype/vollkorn/Vollkorn-Black.ttf", LATIN - DIGITS),
        "GameText.ttf": ("truetype/lato/Lato-Medium.ttf", LATIN),
        "GameBold.otf": ("opentype/league-spartan/LeagueSpartan-Bold.otf", LATIN)}


def cut(source, letters, name):
    font = ttLib.TTFont(source)
    options = subset.Options(hinting=False, name_IDs=[0, 13, 14], layout_features=["kern", "mark", "mkmk", "ccmp", "locl"])
    cutter = subset.Subsetter(options)
    cutter.populate(unicodes=letters)
    cutter.subset(font)
    size = round(font["OS/2"].sCapHeight / CAPITALS)
    font["head"].unitsPerEm = size
    if "CFF " in font:
        font["CFF "].cff.topDictIndex[0].FontMatrix = [1 / size, 0, 0, 1 / size, 0, 0]
    heights, letter_form = font["hhea"], font["OS/2"]
    heights.ascent = letter_form.sTypoAscender = letter_form.usWinAscent = round(ASCENT * size)
    heights.descent = letter_form.sTypoDescender = -round(DESCENT * size)
    letter_form.usWinDescent = round(DESCENT * size)
    heights.lineGap = letter_form.sTypoLineGap = 0
    for number, text in ((1, name), (2, "Regular"), (4, name), (6, name)):
        font["name"].setName(text, number, 3, 1, 0x409)
    return font


def cut_drawn():
    """The letters of a fight's numbers, which canvas.py draws into an atlas: it reads true-type outlines alone."""
    source = ttLib.TTFont(SHARE + "opentype/league-spartan/LeagueSpartan-ExtraBold.otf")
    letters = {code: name for code, name in source.getBestCmap().items() if 0x20 <= code < 0x7f}
    names = [".notdef", *sorted(letters.values())]
    size = round(source["OS/2"].sCapHeight / CAPITALS)
    shapes = {}
    for name in names:
        pen = TTGlyphPen(None)
        source.getGlyphSet()[name].draw(Cu2QuPen(pen, size / 1000, reverse_direction=True))
        shapes[name] = pen.glyph()
    font = FontBuilder(size, isTTF=True)
    font.setupGlyphOrder(names)
    font.setupCharacterMap(letters)
    font.setupGlyf(shapes)
    font.setupHorizontalMetrics({name: (source["hmtx"][name][0], 0) for name in names})
    font.setupHorizontalHeader(ascent=round(ASCENT * size), descent=-round(DESCENT * size))
    font.setupNameTable({"familyName": "GameNumbers", "styleName": "Regular", "copyright": source["name"].getDebugName(0),
                         "licenseDescription": source["name"].getDebugName(13)})
    font.setupOS2()
    font.setupPost()
    font.save(HERE / "GameNumbers.ttf")


def main():
    cut_drawn()
    for file, (source, letters) in CUTS.items():
        cut(SHARE + source, letters, pathlib.Path(file).stem).save(FONTS / file)


if __name__ == "__main__":
    main()
