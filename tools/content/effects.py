"""Parts of what skills show: particles, rings on the ground, bands; and the files that they are written to."""
import json
import pathlib

CONTENT = pathlib.Path(__file__).resolve().parents[2] / "content"

# Each tells what it is by its colour: fire burns, ice slows, gold protects, green heals, white is steel, and what
# is neither green nor blue leads astray.
FIRE, EMBER, ICE, FROST = (1, 0.5, 0.16), (0.9, 0.22, 0.08), (0.55, 0.85, 1), (0.8, 0.95, 1)
GOLD, GREEN, RED, STEEL = (1, 0.8, 0.35), (0.45, 1, 0.45), (1, 0.25, 0.2), (1, 0.97, 0.88)
VIOLET, DUST, ASH, LURE, WAX = (0.75, 0.45, 1), (0.62, 0.52, 0.4), (0.28, 0.25, 0.25), (0.35, 0.95, 0.8), (0.98, 0.92, 0.74)

SHRINK = ((0, 1), (1, 0))
GROW = ((0, 0.3), (1, 1))
SWELL = ((0, 0.2), (0.25, 1), (1, 0.6))
FADE = ((0, 1), (0.6, 0.8), (1, 0))
IN_AND_OUT = ((0, 0), (0.2, 1), (0.75, 1), (1, 0))
RISING = {"shape": "Cone", "shapeAngle": 0}  # side by side along the node's z axis


def curve(points):
    """Straight from point to point."""
    keys = []
    for i, (time, value) in enumerate(points):
        key = {"time": time, "value": value}
        for name, j in (("inTangent", i - 1), ("outTangent", i + 1)):
            if 0 <= j < len(points):
                key[name] = round((points[j][1] - value) / (points[j][0] - time), 3)
        keys.append(key)
    return {"keys": keys}


def particles(color, sizes, life, speeds=(0, 0), look="Glow", alpha=1, end=None, rate=0, burst=0, seconds=None,
              size=None, fade=FADE, **more):
    """A stream (`rate` a second) for as long as it lives, or for some seconds; or a burst."""
    system = {"type": "Engine.ParticleSystem", "sharedMaterials": [f"materials/{look}.mat"],
              "lifetimes": list(life), "speeds": list(speeds), "sizes": list(sizes),
              "startColor": [*color, alpha], "emissionRate": rate, "alphaOverLifetime": curve(fade)}
    if end:
        system["endColor"] = [round(b / max(a, 0.01), 3) for a, b in zip(color, end)] + [1]
    if burst:
        system["burst"] = burst
    if burst or seconds:
        system.update({"loop": False, "duration": seconds or 0.5})
    if size:
        system["sizeOverLifetime"] = curve(size)
    system.setdefault("shape", "Point")
    system.update(more)
    return system


def node(name, *components, at=None, turn=None, size=None, children=()):
    made = {"name": name}
    for key, value in (("position", at), ("rotation", turn), ("scale", size)):
        if value:
            made[key] = list(value) if isinstance(value, tuple) else [value] * 3
    if components:
        made["components"] = list(components)
    if children:
        made["children"] = list(children)
    return made


def ground(look, size, start=None, seconds=0.3, spin=0, name="ground", stays=None):
    """A picture that lies on the ground; with `start` it grows from that size. `stays` says when it begins to fade and when it is gone,
    in seconds (only in `lasting` templates, and only with looks that have the shader MARK)."""
    parts = [{"type": "Engine.MeshRenderer", "sharedMesh": "models/Plane.mesh",
              "sharedMaterials": [f"materials/{look}.mat"]}]
    if start is not None:
        parts.append({"type": "Engine.ScaleTween", "from": [start, 0, start], "to": [size, 1, size], "isScaled": True,
                      "duration": seconds, "method": "EaseOut", "restartsWhenOn": True})
    if spin:
        parts.append({"type": "Client.Rotate", "axis": [0, 1, 0], "rate": spin})
    return {**node(name, *parts, at=(0, 0.04, 0), size=(size, 1, size)), **({"stays": stays} if stays else {})}


def band(look, color, width, end=None):
    """Between points that its user sets."""
    return {"type": "Engine.LineRenderer", "sharedMaterials": [f"materials/{look}.mat"], "startColor": [*color, 1],
            "endColor": [*(end or color), 1], "startWidth": width, "endWidth": width}


def write(path, value):
    """A node's parts each on a line of their own."""
    path = CONTENT / path
    path.parent.mkdir(parents=True, exist_ok=True)

    def text(part, indent):
        if not isinstance(part, (dict, list)) or len(json.dumps(part)) + len(indent) < 110:
            return json.dumps(part)
        inner = indent + " "
        if isinstance(part, dict):
            items = [f"{inner}{json.dumps(key)}: {text(item, inner)}" for key, item in part.items()]
            return "{\n" + ",\n".join(items) + "\n" + indent + "}"
        return "[\n" + ",\n".join(inner + text(item, inner) for item in part) + "\n" + indent + "]"

    path.write_text(text(value, "") + "\n")


def template(path, *components, children=(), **more):
    write(f"templates/TavPrefabs/{path}.prefab",
          node(path.rsplit("/", 1)[-1], *components, children=children, **more))


def lasting(path, *components, children=()):
    """What the game tells to disappear: a skill effect's own, and what a buff shows while it lasts. Without an animator it would be gone in
    that moment, or never be seen, since an effect that hurts once ends as soon as it begins. So streams run dry, and marks fade."""
    def is_stream(part):
        return part["type"] == "Engine.ParticleSystem" and part.get("loop", True)

    streams = [("", part) for part in components if is_stream(part)]
    made, marks = [], {}
    for child in children:
        streams += [(child["name"], part) for part in child.get("components", ()) if is_stream(part)]
        if any(part["type"] == "Engine.MeshRenderer" for part in child.get("components", ())):
            # The mark grows and turns by itself: its height belongs to a node above it.
            marks[child["name"]] = child.pop("stays", None)
            child = node(child["name"], at=tuple(child.pop("position")), children=[{**child, "name": "mark"}])
        made.append(child)

    def fade(start, end):
        """What is gone has no size either, and costs nothing."""
        return {"scale": [[0, 1, 1, 1]] * (start > 0) + [[start, 1, 1, 1], [end, 1, 0, 1], [round(end + 0.02, 3), 0, 0, 0]]}

    blast = {name: fade(*times) for name, times in marks.items() if times}  # it fades by itself, and has nothing that streams
    clips = [{"name": "Stay", "length": max((times[1] + 0.02 for times in marks.values() if times), default=1), "tracks": blast}]
    states = [{"name": "Stay", "clip": "Stay"}]
    if not blast:
        states = [{**states[0], "transitions": [{"to": "Go", "when": {"Dispappear": "set"}}]}, {"name": "Go", "clip": "Go"}]
        clips.append({"name": "Go", "length": 0.52, "tracks": {name: fade(0, 0.5) for name in marks}, "fields": [
            {"node": name, "type": part["type"], "field": "emissionRate", "keys": [[0, 0]]} for name, part in streams]})
    controller = f"models/{path.rsplit('/', 1)[-1]}.animator"
    write(controller, {"parameters": {"Dispappear": "trigger"}, "clips": clips, "layers": [{"name": "Base", "start": "Stay", "states": states}]})
    template(path, {"type": "Engine.Animator", "controller": controller}, *components, children=made)


MARK = "Effects/Mark"    # for what lies on the ground and fades
FRONT = "Effects/Front"  # light before the body that it comes from
FLAT = "LUMOPLAY/Transparent/UnlitCommon"  # for what touches the ground, where soft effects fade


def material(name, picture, color=(1, 1, 1), alpha=1, shader="Effects/Blend", **values):
    """Shapes cover what is behind them: by day, added light hardly shows."""
    write(f"materials/{name}.mat", {"shader": shader, "values": {"_MainTex": f"pictures/effects/{picture}.png",
                                                                "_Color": [*color, alpha], **values}})
