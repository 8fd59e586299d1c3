#!/usr/bin/env python3
"""Makes the looks that fighters put on for a while: content/materials/Global/LumoMaterialConsole/Materials/*.mat and their
textures."""
import json
import math

from texture import CONTENT, layers, picture, smooth

FOLDER = CONTENT / "materials/Global/LumoMaterialConsole/Materials"
TEXTURES = "looks/"
RIMS = {"red": [1, 0.16, 0.1, 1], "green": [0.2, 1, 0.3, 1], "blue": [0.2, 0.5, 1, 1], "purple": [0.75, 0.25, 1, 1],
        "orange": [1, 0.55, 0.1, 1]}


def save(name, shader, keywords, **values):
    FOLDER.mkdir(parents=True, exist_ok=True)
    (FOLDER / f"{name}.mat").write_text(
        json.dumps({"shader": f"Fighters/{shader}", "keywords": keywords, "values": values}) + "\n")


def make_rims():
    for color, value in RIMS.items():
        # Fighters may have textures of their own, which they keep.
        for kind, shader in (("pbr", "PBR"), ("legacy", "Legacy")):
            save(f"rimcolor_{color}_{kind}", shader, ["MAPS", "RIM"], _RimColor=value, _RimRange=2.5)
            # Red warns: it flashes hardest.
            flash = {"_SpecialEffect": 0.6} if color == "red" else {}
            save(f"rimcolor_{color}flash_{kind}", shader, ["MAPS", "RIM", "FLASH"], _RimColor=value, _RimRange=1.2,
                 _TimeSpeed=9, **flash)


def make_stone():
    grain, cracks = layers(5, 6, 4), layers(17, 4, 3)

    def height(x, y):
        crack = smooth(abs(cracks(x, y) - 0.5) * 26)
        return (0.55 + 0.45 * grain(x, y)) * (0.45 + 0.55 * crack)

    def shade(x, y):
        h = height(x, y)
        return 0.32 + 0.42 * h, 0.32 + 0.41 * h, 0.34 + 0.4 * h, 1

    def way(x, y):
        step = 1 / 128
        across = (height(x - step, y) - height(x + step, y)) * 1.6
        down = (height(x, y + step) - height(x, y - step)) * 1.6
        length = math.sqrt(across * across + down * down + 1)
        return across / length * 0.5 + 0.5, down / length * 0.5 + 0.5, 0.5 / length + 0.5, 1
    picture(TEXTURES + "Stone", 128, shade)
    picture(TEXTURES + "StoneWay", 128, way)
    save("petrified_pbr", "PBR", ["MAPS", "PETRIFIED"], _SpecialEffect=1, _GlossAdjust=0.25,
         _DiffuseColorMapSE=f"pictures/{TEXTURES}Stone.png", _NGMixMapSE=f"pictures/{TEXTURES}StoneWay.png")


def make_fire():
    noise = layers(41, 4, 4)
    picture(TEXTURES + "DarkFire", 128, lambda x, y: (smooth((noise(x, y) - 0.25) * 1.8),) * 3 + (1,))
    save("villain_unlit", "Villain", [], _TintColor=[0.72, 0.12, 0.75, 1], _UVScale=0.7, _TimeSpeed=0.35,
         _EffectMap=f"pictures/{TEXTURES}DarkFire.png")


make_rims()
make_stone()
make_fire()
save("invisible_unlit", "Invisible", [], _TintColor=[0.65, 0.85, 1, 0.6])
