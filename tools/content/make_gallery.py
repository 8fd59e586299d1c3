#!/usr/bin/env python3
"""Lays out the gallery: a scene that shows every widget, beside fighters in the light."""
import json
import math
import pathlib

CONTENT = pathlib.Path(__file__).resolve().parents[2] / "content"
UI = 5  # the interface's layer
ATLAS = "pictures/ui/Shapes.atlas"
INTERFACE = []


def rgb(text, alpha=1):
    return [round(int(text[i:i + 2], 16) / 255, 3) for i in (1, 3, 5)] + [alpha]


def node(name, x=0, y=0, components=(), children=(), **more):
    made = {"name": name, "layer": UI, "position": [x, y, 0]}
    if components:
        made["components"] = list(components)
    if children:
        made["children"] = list(children)
    made.update(more)
    return made


def part(kind, /, **fields):
    return {"type": "Engine." + kind, **fields}


def sprite(picture, width, height, depth=1, kind="Simple", color=None, **fields):
    if color:
        fields["color"] = rgb(color) if isinstance(color, str) else color
    return part("Sprite", atlas=ATLAS, spriteName=picture, width=width, height=height, depth=depth, spriteType=kind,
                **fields)


def label(text, size=26, color="#e8eefc", depth=5, **fields):
    return part("Label", text=text, fontSize=size, color=rgb(color), depth=depth, **fields)


def text(name, x, y, content, **fields):
    return node(name, x, y, [label(content, **fields)])


def left(name, x, y, content, **fields):
    return text(name, x, y, content, pivot="Left", **fields)


def card(name, title, x, width, height, children):
    return node(name, x, -40, [sprite("panel", width, height, 0, "Sliced"), part("TouchBox")],
                [text("title", 0, height / 2 - 38, title, size=28, fontStyle="Bold", color="#ffd978"),
                 node("line", 0, height / 2 - 66, [sprite("white", width - 72, 2, 1, color="#5d72a0")])] + children)


def texts():
    rows = [
        text("headline", 0, 312, "Evening Watch", size=54, fontStyle="Bold", hasGradient=True,
             gradientTop=rgb("#fff6cf"), gradientBottom=rgb("#f0a53a"), effect="Outline8", effectColor=rgb("#2a1608"),
             effectDistance=[2, 2]),
        left("normal", -256, 232, "Normal"),
        left("bold", -134, 232, "Bold", fontStyle="Bold"),
        left("italic", -44, 232, "Italic", fontStyle="Italic"),
        left("both", 46, 232, "Bold and italic", fontStyle="BoldAndItalic"),
        left("shadow", -256, 180, "Shadow", effect="Shadow", effectDistance=[2, 2]),
        left("outline", -134, 180, "Outline", effect="Outline", effectColor=rgb("#23407e"), effectDistance=[2, 2]),
        left("markup", 10, 180, "[ffd060]gold[-], [ff7a6a]fire[-], [7fd0ff]frost[-]"),
        left("greek", -256, 128, "Καλησπέρα"),
        left("russian", -84, 128, "Добрый вечер"),
        node("arabic", 256, 128, [label("مساء الخير", pivot="Right")]),
        node("story", -256, 88,
             [label("The lamps are lit along the wall, and the watch looks out over the hills. "
                    "Nobody has come up the road since noon.", size=24, color="#b9c6e4", pivot="TopLeft",
                    overflow="ResizeHeight", width=512, height=10, spacingY=10),
              part("Typewriter", charactersPerSecond=90)])]
    for name, x, number in (("critical", -128, "yCriticaly1y2y8y4"), ("heal", 98, "hpg+g2g5g0"), ("hit", 214, "r7r3")):
        rows.append(node(name, x, -62, [part("Label", text=number, font="fonts/Numbers.font", fontSize=46, depth=5)]))
    rows.append(node("name", -112, -146,
                     [sprite("inset", 288, 60, 1, "Sliced"), part("TouchBox"),
                      part("TextInput", label="text", hint="Your name", characterLimit=16)],
                     [node("text", -122, 0, [label("", size=26, pivot="Left", width=244)])]))
    rows.append(node("language", 150, -146,
                     [sprite("button", 212, 60, 1, "Sliced", "#4a6396"), part("TouchBox"),
                      part("PopupList", items=["English", "Русский", "中文"], value="English", label="text",
                           atlas=ATLAS)],
                     [text("text", -12, 0, "English", size=26),
                      node("arrow", 80, 0, [sprite("arrow", 22, 22, 5)], rotation=[0, 0, -90])]))
    rows.append(node("log", 0, -296, [sprite("inset", 512, 186, 1, "Sliced")],
                     [node("text", -232, 74,
                           [label("Watch: two lights on the ridge.\nSmith: the gate is mended.\n"
                                  "Scout: back by midnight.\n守望者：山下一切平安。", size=24, color="#8fa2c8",
                                  pivot="TopLeft", spacingY=16, overflow="ClampContent", width=464, height=150),
                            part("TextList")])]))
    return card("texts", "Texts", -640, 600, 860, rows)


def button(name, x, y, title, color, width=168, **more):
    return node(name, x, y, [sprite("button", width, 64, 1, "Sliced", color), part("TouchBox"),
                             part("Button", **more.pop("button", {}))] + more.pop("extra", []),
                [text("text", 0, 2, title, size=26, fontStyle="Bold", color="#ffffff", effect="Shadow",
                      effectColor=[0, 0, 0, 0.5], effectDistance=[1, 2])], **more)


def toggle(name, x, y, title, value, group=0):
    shape = ("circle", "circle") if group else ("inset", "check")
    box = sprite("inset", 44, 44, 1, "Sliced") if not group else sprite("track", 44, 44, 1, "Sliced")
    mark = sprite(shape[1], *((22, 22) if group else (32, 32)), 2, color="#6fe08f" if not group else "#ffd060")
    return node(name, x, y, [box, part("TouchBox"), part("Toggle", value=value, group=group, checkmark="mark")],
                [node("mark", 0, 0, [mark]), left("text", 30, 0, title)])


def bar(name, x, y, width, color, value, kind="ProgressBar", height=26, **fields):
    track = node(name, x, y, [sprite("track", width, height, 1, "Sliced"), part("TouchBox"),
                              part(kind, foreground="fill", background=".", value=value, **fields)],
                 [node("fill", 0, 0, [sprite("bar", width - 8, height - 8, 2, "Sliced", color)])])
    if kind == "Slider":
        track["children"].append(node("knob", 0, 0, [sprite("knob", 44, 44, 3)]))
        track["components"][-1]["thumb"] = "knob"
    return track


def controls():
    rows = [
        button("attack", -184, 314, "Attack", "#d8574a"),
        button("defend", 0, 314, "Defend", "#4a8fe0",
               extra=[part("PlayTween", target="../star", showsTarget=False, resetsOnPlay=True)]),
        button("wait", 184, 314, "Wait", "#7c879e"),
        toggle("music", -246, 244, "Music", True),
        toggle("effects", -96, 244, "Effects", False),
        toggle("slow", 66, 244, "1", False, 1),
        toggle("normal", 146, 244, "2", True, 1),
        toggle("fast", 226, 244, "3", False, 1)]
    for name, title, y in (("volumeText", "Volume", 186), ("healthText", "Health", 138), ("manaText", "Mana", 90)):
        rows.append(left(name, -268, y, title))
    rows += [bar("volume", 60, 186, 400, "#6fa8ff", 0.6, "Slider"), bar("health", 60, 138, 400, "#5fd07a", 0.78),
             bar("mana", 60, 90, 400, "#b07af0", 0.35, direction="RightToLeft")]
    items = []
    wares = (("sword", "Steel sword", 320), ("shield", "Round shield", 210), ("heart", "Healing draught", 45),
             ("bolt", "Storm scroll", 130), ("gem", "Violet gem", 900), ("star", "Captain's star", 1500),
             ("lock", "Iron lock", 25), ("gear", "Spare gear", 12))
    for i, (icon, name, price) in enumerate(wares):
        items.append(node(str(i + 1), 0, -i * 78,
                          [sprite("inset", 500, 70, 1, "Sliced", "#c8d4f0"), part("TouchBox"), part("DragScrollView")],
                          [node("icon", -212, 0, [sprite(icon, 48, 48, 2)]), left("name", -172, 0, name, size=26),
                           node("price", 196, 0, [label(str(price), size=26, color="#ffd978", pivot="Right")]),
                           node("coin", 222, 0, [sprite("coin", 30, 30, 2)])]))
    rows.append(node("shop", -14, -178,
                     [part("Panel", isClipping=True, clipRegion=[0, 0, 510, 464], depth=2),
                      part("ScrollView", verticalBar="../shopBar")],
                     [node("items", 0, 0, [part("Grid", arrangement="Vertical", cellWidth=500, cellHeight=78,
                                                sorting="Alphabetic")], items)]))
    rows.append(node("shopBar", 266, -178,
                     [sprite("track", 18, 464, 1, "Sliced"), part("TouchBox"),
                      part("ScrollBar", foreground="fill", background=".", direction="TopToBottom", value=0)],
                     [node("fill", 0, 0, [sprite("bar", 12, 456, 2, "Sliced", "#7d92c4")])]))
    rows.append(node("star", 244, 392, [sprite("star", 48, 48, 3),
                                        part("RotationTween", to=[0, 0, -360], duration=0.8, method="EaseInOut",
                                             enabled=False)]))
    return card("controls", "Controls", 640, 600, 860, rows)


def skill_bar():
    slots = []
    icons = (("sword", 0, None), ("shield", 0.3, "3"), ("bolt", 0.72, "8"), ("heart", 0, None), ("gem", 1, "12"))
    for i, (icon, wait, seconds) in enumerate(icons):
        children = [node("icon", 0, 0, [sprite(icon, 72, 72, 2)])]
        if wait:
            children.append(node("wait", 0, 0, [sprite("white", 88, 88, 3, "Filled", [0.03, 0.05, 0.1, 0.72],
                                                       fillAmount=wait, fillDirection="Radial360", isFillInverted=True)]))
            children.append(text("seconds", 0, 0, seconds, size=34, fontStyle="Bold", effect="Outline"))
        slots.append(node(str(i + 1), 0, 0, [sprite("slot", 104, 104, 1, "Sliced"), part("TouchBox"),
                                             part("ButtonColor", hover=[1, 1, 1, 1])], children))
    return node("skills", 0, -446, [part("Grid", cellWidth=116, pivot=4)], slots)


def header():
    def purse(name, x, icon, amount):
        return node(name, x, 0, [sprite("track", 190, 48, 1, "Sliced")],
                    [node("icon", -74, 0, [sprite(icon, 44, 44, 2)]),
                     node("text", 74, 0, [label(amount, size=26, pivot="Right")])])

    edges = {"leftAnchor": {"target": "..", "relative": 0}, "rightAnchor": {"target": "..", "relative": 1},
             "topAnchor": {"target": "..", "relative": 1}}
    return node("header", 0, 500, [sprite("white", 1920, 78, 0, "Simple", "#131a2c", **edges)],
                [node("edge", 0, -39, [sprite("white", 1920, 2, 1, "Simple", "#5d72a0",
                                              leftAnchor={"target": "..", "relative": 0},
                                              rightAnchor={"target": "..", "relative": 1})]),
                 node("home", -910, 0, [sprite("home", 48, 48, 2), part("TouchBox"), part("ButtonColor")]),
                 left("title", -866, 0, "Gallery", size=36, fontStyle="Bold"),
                 purse("energy", 400, "bolt", "86/120"), purse("gems", 610, "gem", "1,250"),
                 purse("coins", 820, "coin", "48,300")])


def middle():
    portrait = node("portrait", -220, 330, [sprite("frame", 112, 112, 4, "Sliced")],
                    [node("picture", 0, 0, [part("Picture", texture="pictures/ui/Landscape.png", width=102, height=102,
                                                 depth=3)])])
    return [portrait, left("place", -150, 352, "The hill gate", size=32, fontStyle="Bold", effect="Shadow",
                           effectDistance=[2, 2]),
            left("hint", -150, 312, "Three guards on watch", size=24, color="#d4def5", effect="Shadow"),
            node("signal", 232, 352, [sprite("wifi1", 40, 30, 3)]),
            node("ping", 232, 312, [sprite("ping_green", 20, 20, 3), part("AlphaTween", **{"from": 1}, to=0.35,
                                                                          duration=0.9, style="PingPong")])]


def disc(count=48):
    """A round floor with a low edge."""
    vertices, triangles = [0, 0, 0], []
    for i in range(count):
        a = 2 * math.pi * i / count
        vertices += [round(math.cos(a), 4), 0, round(math.sin(a), 4)]
        triangles += [0, 1 + (i + 1) % count, 1 + i]
    return {"vertices": vertices, "triangles": [triangles]}


def scene():
    def fighter(name, x, z, turn):
        return {"template": f"templates/Models/{name}.prefab", "name": name, "position": [x, 0, z],
                "rotation": [0, turn, 0]}

    floors = [{"name": name, "position": [0, y, 1], "scale": [size, 1, size],
               "components": [part("MeshRenderer", sharedMesh="models/Floor.mesh", sharedMaterials=[material])]}
              for name, y, size, material in (("floor", -0.02, 2.9, "models/Floor.mat"),
                                              ("rim", -0.06, 3.1, "models/FloorRim.mat"))]
    interface = node("camera_ui", 0, 0, [part("InterfaceRoot"), part("Panel")],
                     [node("Camera", 0, 0, [part("Camera", orthographic=True, orthographicSize=1, nearClipPlane=-10,
                                                 farClipPlane=10, cullingMask=1 << UI, clearFlags="Depth", depth=10),
                                            part("InterfaceCamera")]),
                      header(), texts(), controls(), skill_bar()] + middle())
    return {"nodes": [
        {"name": "camera_main", "tag": "MainCamera", "position": [0, 3.4, -10.8], "rotation": [9, 0, 0],
         "components": [part("Camera", fieldOfView=38, cullingMask=-1 - (1 << UI), clearFlags="SolidColor",
                             backgroundColor=rgb("#3a4a78"))]},
        {"name": "sun", "rotation": [42, -38, 0], "components": [part("Light", kind="Directional",
                                                                      color=rgb("#fff0d8"), intensity=1.1)]},
        {"name": "picture", "tag": "SceneRenderingController",
         "components": [{"type": "SceneRenderParams", "primaryLight": "/sun", "mainCameraFOV": 38,
                         "mainCameraNearClip": 0.3, "mainCameraClearColor": rgb("#3a4a78")}]},
        fighter("Golem", 0, 2.2, 180), fighter("Knight", -1.0, 0.2, 165), fighter("Wolf", 1.1, 0.3, 205), *floors,
        interface]}


def write(path, data, indent=None):
    (CONTENT / path).write_text(json.dumps(data, ensure_ascii=False, indent=indent) + "\n")


def main():
    write("models/Floor.mesh", disc())
    write("models/Floor.mat", {"shader": "Scene/Lit", "values": {"_Color": rgb("#7f8a6c")}}, 2)
    write("models/FloorRim.mat", {"shader": "Scene/Lit", "values": {"_Color": rgb("#4f4a45")}}, 2)
    write("scenes/Gallery.json", scene(), 1)


if __name__ == "__main__":
    main()
