"""The look of the game's screens: every colour, type size and margin by its name, and the parts that screens are made of.

Sizes are units of the interface, of which a screen has 1080 from top to bottom: on a phone 110 of them are as wide as a thumb
hits, and 30 are the smallest letters that everybody reads."""
import json
import pathlib

CONTENT = pathlib.Path(__file__).resolve().parents[2] / "content"
LAYER = 8  # what the interface's camera sees
ATLAS = "pictures/ui/Shapes.atlas"
TITLES = "fonts/Title.font"


def rgb(text, alpha=1):
    return [round(int(text[i:i + 2], 16) / 255, 3) for i in (1, 3, 5)] + [alpha]


class Color:
    TEXT = rgb("#eef2fc")
    QUIET = rgb("#a9b8d8")  # what may be overlooked
    GOLD = rgb("#ffd978")  # titles and prizes
    GROUND = rgb("#141b2d")  # behind a whole screen
    BAR = rgb("#1c2540", 0.96)
    VEIL = rgb("#060a14", 0.72)  # over what a window interrupts
    LINE = rgb("#5d72a0")
    GO = rgb("#f09a2e")  # the button that leads on
    BUY = rgb("#3f8ae0")  # the one that costs something
    STEADY = rgb("#66779c")  # any other
    STOP = rgb("#cf5348")  # the one to think about
    GOOD = rgb("#5fd07a")


class Size:
    HEADLINE = 64
    TITLE = 48
    TEXT = 36
    SMALL = 30


MARGIN = 48  # between a frame and what it holds
GAP = 24  # between neighbours
TOUCH = 112  # the least that a thumb hits
HEADER = 114  # the bar on top of a screen


class Layer:
    """Which panel lies over which."""
    HUD = 5
    STORY = 8
    SCREEN = 10
    HEADER = 30
    WINDOW = 40
    TIP = 300
    LOADING = 500  # the screen between two scenes
    CIRCLE = 600
    ANSWER = 650  # of the server, or its silence: also while a scene waits for it
    DIALOG = 700
    NOTICE = 800
    WORDS = 850  # that come and go by themselves


def part(kind, /, **fields):
    return {"type": kind if "." in kind else "Engine." + kind, **fields}


def node(name, x=0, y=0, components=(), children=(), **more):
    made = {"name": name, "layer": LAYER, "position": [x, y, 0]}
    if components:
        made["components"] = list(components)
    made.update(more)
    if children:
        made["children"] = list(children)
    return made


def sprite(picture, width, height, depth=1, kind="Simple", color=None, **fields):
    if color:
        fields["color"] = color
    return part("Sprite", atlas=ATLAS, spriteName=picture, width=width, height=height, depth=depth, spriteType=kind, **fields)


def label(text="", size=Size.TEXT, color=Color.TEXT, depth=5, **fields):
    return part("Label", text=text, fontSize=size, color=color, depth=depth, **fields)


def text(name, x, y, content="", **fields):
    return node(name, x, y, [label(content, **fields)])


def headline(name, x, y, content="", size=Size.TITLE, color=Color.GOLD, **fields):
    """Large words in the letters of the game's name. Numbers by themselves are text."""
    return text(name, x, y, content, size=size, color=color, font=TITLES, **fields)


def paragraph(name, x, y, width, height, content="", **fields):
    """Lines that break at the width; letters shrink before they leave the height."""
    return text(name, x, y, content, width=width, height=height, overflow="ShrinkContent", **fields)


def edges(target="..", left=None, right=None, bottom=None, top=None):
    """Holds edges at those of another node, so many units inside of them."""
    sides = {"left": (0, left, 1), "right": (1, right, -1), "bottom": (0, bottom, 1), "top": (1, top, -1)}
    return {side + "Anchor": {"target": target, "relative": share, "absolute": inset * way}
            for side, (share, inset, way) in sides.items() if inset is not None}


def fill(target="..", inset=0):
    return edges(target, inset, inset, inset, inset)


def button(name, x, y, title, color=Color.STEADY, width=340, height=TOUCH, on_click=None, is_default=False, **more):
    """The default one is what Return presses where nothing is selected."""
    call = {"onClick": [{"target": on_click[0], "method": on_click[1]}]} if on_click else {}
    call.update({"isDefault": True} if is_default else {})
    return node(name, x, y, [sprite("button", width, height, 2, "Sliced", color), part("TouchBox"), part("Button", **call)],
                [node("Label", 0, 3, [label(title, Size.TEXT, fontStyle="Bold", width=width - 2 * GAP, height=height - GAP,
                                            overflow="ShrinkContent", effect="Shadow", effectColor=[0, 0, 0, 0.5],
                                            effectDistance=[1, 2])])], **more)


def toggle(name, x, y, title, width=420):
    """A switch with its title before it."""
    return node(name, x, y, [part("TouchBox", fitsWidget=False, size=[width, TOUCH]), part("Toggle", checkmark="Box/Mark")],
                [text("Title", -width / 2, 0, title, pivot="Left"),
                 node("Box", width / 2 - 44, 0, [sprite("inset", 84, 84, 1, "Sliced")],
                      [node("Mark", 0, 0, [sprite("check", 60, 60, 2, color=Color.GOOD)])])])


def prize(name, size, **more):
    """What something pays, in a line of such (`view:Line`): a picture, and how much."""
    return node(name, 0, 0, [], [node("Picture", size / 2, 0, [part("Picture", width=size, height=size, depth=4)]),
                                 text("Number", size + 8, 0, pivot="Left", size=Size.SMALL, color=Color.GOLD)], **more)


def icon_button(name, x, y, icon, size=64, color=None, flip=None, **fields):
    """A picture that is touched a good way around it."""
    return node(name, x, y, [sprite("inset", TOUCH - 16, TOUCH - 16, 2, "Sliced", [1, 1, 1, 0.9], **fields),
                             part("TouchBox", fitsWidget=False, size=[TOUCH + 8, TOUCH + 8]), part("ButtonColor")],
                [node("Icon", 0, 0, [sprite(icon, size, size, 3, color=color, **({"flip": flip} if flip else {}))])])


def bar(name, x, y, width, color=Color.GOLD, height=36, depth=1, **more):
    """Its ProgressBar is on the node itself."""
    return node(name, x, y, [sprite("track", width, height, depth, "Sliced"),
                             part("ProgressBar", foreground="Fill", background=".", value=0)],
                [node("Fill", 0, 0, [sprite("bar", width - 10, height - 10, depth + 1, "Sliced", color)])], **more)


def drags(made):
    """A finger that begins on a button of an entry moves the list, too."""
    for child in made.get("children", []):
        if any(each["type"] == "Engine.TouchBox" for each in child.get("components", [])):
            child["components"].append(part("DragScrollView"))
        drags(child)


def scrolls(**fields):
    """What a panel needs so that its content is pulled, also where there is a gap between two entries."""
    return [part("ScrollView", **fields), part("TouchBox"), part("DragScrollView")]


def listing(name, x, top, width, height, item, columns, cell, layer=Layer.WINDOW):
    """Any number of entries, which scroll: scripts fill it with View:List(). `item` is what one of them looks like."""
    item["name"], item["active"] = "Item", False
    item["components"].append(part("DragScrollView"))
    drags(item)
    if not any(each["type"] == "Engine.TouchBox" for each in item["components"]):
        item["components"].append(part("TouchBox", fitsWidget=False, size=list(cell)))
    entries = node(name, x, top, [part("Panel", depth=layer + 1, isClipping=True, clipRegion=[0, -height / 2, width, height]),
                                  *scrolls(verticalBar=f"../{name}Bar"),
                                  part("Grid", cellWidth=cell[0], cellHeight=cell[1], maxPerLine=columns, pivot=1)], [item])
    way = node(name + "Bar", x + width / 2 + 10, top - height / 2, [
        sprite("track", 14, height, 1, "Sliced"), part("TouchBox", fitsWidget=False, size=[40, height]),
        part("ScrollBar", foreground="Fill", background=".", direction="TopToBottom", value=0)],
               [node("Fill", 0, 0, [sprite("bar", 10, height - 6, 2, "Sliced", Color.QUIET)])], active=False)
    return [entries, way]


def status(name, x, y, places, width, height, depth=0, components=(), **anchors):
    """The signal, the battery, the chat and the way home: those that have a place."""
    plate = node("plate", 0, 0, [sprite("circle", 96, 96, depth + 1, color=Color.BAR[:3] + [0.8])])
    buttons = {"chat": ("OnChat", [plate, node("news", 26, 26, [sprite("ping_red", 24, 24, depth + 4)], active=False)]), "home": ("OnMain", [])}
    parts = [node("signal", *places["signal"], [sprite("wifi3", 56, 42, depth + 3)]),
             node("battery", *places["battery"], [sprite("track", 72, 30, depth + 1, "Sliced"),
                                                  part("ProgressBar", foreground="fill", background=".")],
                  [node("fill", 0, 0, [sprite("bar", 64, 22, depth + 2, "Sliced", Color.GOOD)])])]
    for button, (method, children) in buttons.items():
        if button in places:
            parts.append(node(button, *places[button], [sprite(button, 68, 68, depth + 3), part("TouchBox", fitsWidget=False, size=[TOUCH, TOUCH]),
                                                        part("Button", onClick=[{"target": "..", "method": method}])], children))
    news = {"RedPoint": "chat/news", "IGBId": 1} if "chat" in places else {}
    return node(name, x, y, [part("Widget", width=width, height=height, **anchors), *components,
                             part("Client.RightLayout", NetworkSignal="signal", Electric="battery", **news)], parts)


def veil(alpha=Color.VEIL[3]):
    """Darkens what lies below a window, and keeps touches from it."""
    return node("Veil", 0, 0, [sprite("white", 1920, 1080, -10, "Sliced", Color.VEIL[:3] + [alpha], **fill(inset=-4)), part("TouchBox")])


def panel(name, layer, children, components=()):
    """The top of a panel's template. Its sides are the screen's, for all that hold on to them."""
    return node(name, 0, 0, [part("Panel", depth=layer), *components], children)


def coming():
    """Shows a panel within a moment, not a frame."""
    return part("AlphaTween", **{"from": 0, "to": 1}, duration=0.2, method="EaseOut", restartsWhenOn=True)


def window(name, width, height, children, title=None, layer=Layer.WINDOW, components=()):
    """A frame in the middle of the screen, over a veil."""
    frame = node("Frame", 0, 0, [sprite("panel", width, height, 0, "Sliced"), part("TouchBox")])
    head = [] if title is None else [
        headline("Title", 0, height / 2 - MARGIN - 16, title),
        node("TitleLine", 0, height / 2 - 2 * MARGIN - 8, [sprite("white", width - 6 * MARGIN, 3, 1, color=Color.LINE)])]
    return panel(name, layer, [veil(), frame, *head, *children], [coming(), *components])


def ground(depth=-10, **more):
    """Behind whatever has the whole screen to itself."""
    return node("Ground", 0, 0, [sprite("white", 1920, 1080, depth, "Sliced", Color.GROUND, **fill(inset=-4)), part("TouchBox")],
                [node("Light", 0, 240, [sprite("shade", 1920, 600, depth + 1, color=[0.24, 0.33, 0.56, 0.55],
                                               **edges(left=-4, right=-4, top=-4))])], **more)


def screen(name, title, children, layer=Layer.SCREEN, components=(), has_status=True):
    """A panel of its own ground, with a bar on top that leads back, or home at once."""
    # Slides in by itself. At the left end of the line behind the title stands the icon of a screen with rules of its own.
    bar = node("Header", -1, 540 - HEADER / 2, [sprite("white", 1920, HEADER, 10, "Sliced", Color.BAR, **edges(left=-4, right=-4)),
                                                part("PositionTween", enabled=False), part("Client.Header", tween=".")],
               [node("Edge", 0, -HEADER / 2, [sprite("white", 1920, 3, 11, color=Color.LINE, **edges(left=0, right=0))]),
                node("Line", 0, 0, [], [node("1", 0, 0, [sprite("track", 640, 84, 11, "Sliced")])]),
                headline("Title", 0, 0, title, depth=12),
                node("Close_Button", -850, 0, [part("Widget", width=TOUCH + 60, height=HEADER, depth=11, **edges(left=0)),
                                               part("TouchBox"), part("ButtonColor", target="Icon")],
                     [node("Icon", 0, 0, [sprite("arrow", 56, 56, 12, flip="Horizontally")])])])
    if has_status:
        bar["children"].append(status("Status", 800, 0, {"signal": (-100, 0), "battery": (-16, 0), "home": (80, 2)}, 280, 80, 10,
                                      **edges(right=GAP)))
    return panel(name, layer, [ground(), *children, bar], [coming(), *components])


def write(path, data):
    """A template or a scene, a line for each leaf: short to read, and its changes too."""
    file = CONTENT / path
    file.parent.mkdir(parents=True, exist_ok=True)
    file.write_text(lines(data) + "\n")


def lines(value, indent=0):
    flat = json.dumps(value, ensure_ascii=False)
    if len(flat) + indent < 130 or not isinstance(value, (dict, list)):
        return flat
    space = " " * (indent + 1)
    if isinstance(value, dict):
        inner = [f"{json.dumps(key)}: {lines(item, indent + 1)}" for key, item in value.items()]
        return "{\n" + ",\n".join(space + line for line in inner) + "\n" + " " * indent + "}"
    return "[\n" + ",\n".join(space + lines(item, indent + 1) for item in value) + "\n" + " " * indent + "]"
