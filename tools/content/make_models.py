#!/usr/bin/env python3
"""Makes the fighters' models: content/models/NAME.mesh, .mat and .animator, and content/templates/Models/NAME.prefab. Whoever comes out
another than before gets a new face, too.

Shapes and movements stand in tools/content/models/, one file for each fighter.
"""
import json
import pathlib
import sys

sys.path.insert(0, str(pathlib.Path(__file__).parent))
import make_faces  # noqa: E402
from models import gait, golem, knight, wolf  # noqa: E402
from models.giants import GIANTS  # noqa: E402
from models.people import PEOPLE  # noqa: E402
from models.things import THINGS  # noqa: E402

CONTENT = pathlib.Path(__file__).parents[2] / "content"
# Of those that come in numbers; the others are worth the best.
SHADERS = {"Wolf": "Lv3", "Bandit": "Lv2", "BanditArcher": "Lv2", "Acolyte": "Lv1", "LanternMan": "Lv1", "WaspNest": "Lv1", "BurningCandle": "Lv1", "Villager": "Lv1", "Miller": "Lv1", "Daughter": "Lv1"}


def plain(value):
    """Without the ".0" of whole numbers: most of a mesh is zeros."""
    if isinstance(value, dict):
        return {key: plain(item) for key, item in value.items()}
    if isinstance(value, list):
        return [plain(item) for item in value]
    return int(value) if isinstance(value, float) and value == int(value) else value


def write(path, value, lines):
    """One entry a line for as many levels: small enough to read, small enough to keep. True when the file is another than before."""
    def text(value, depth):
        if depth == 0 or not value or not isinstance(value, (dict, list)):
            return json.dumps(value, separators=(",", ":"))
        inner = "  " * (lines - depth + 1)
        if isinstance(value, dict):
            entries = [f"{inner}{json.dumps(key)}: {text(item, depth - 1)}" for key, item in value.items()]
            return "{\n" + ",\n".join(entries) + "\n" + inner[2:] + "}"
        return "[\n" + ",\n".join(inner + text(item, depth - 1) for item in value) + "\n" + inner[2:] + "]"
    path.parent.mkdir(parents=True, exist_ok=True)
    before = path.read_text() if path.exists() else ""
    path.write_text(text(value, lines) + "\n")
    return path.read_text() != before


def make(name, fighter):
    """True when it looks another than before."""
    model = fighter.build()
    if "Head" not in model.bones:
        sys.exit(f"{name} has no bone called Head, which looks around and carries his health")
    is_new = write(CONTENT / f"models/{name}.mesh", plain(model.mesh()), 1)
    controller = fighter.animate(model).controller()
    controller["clips"] = plain(controller["clips"])
    is_new |= write(CONTENT / f"models/{name}.animator", controller, 4)
    is_new |= write(CONTENT / f"models/{name}.mat", {"shader": f"Fighters/{SHADERS.get(name, 'PBR')}", "values": {"_Gloss": fighter.GLOSS}}, 2)

    # Where effects, bars and numbers hang, by the names that the fighters' code uses.
    places, paths = {}, {}
    for place, bone in fighter.PLACES.items():
        places.setdefault(bone, []).append({"name": place})
        paths[place] = f"{model.path(bone)}/{place}"
    over = model.top("Head")
    fixed = [{"name": place, "position": [0, round(height, 2), 0]}
             for place, height in (("Head", over + 0.15), ("Body", over * 0.55), ("Foot", 0.02),
                                  ("Foot_Bone", 0.02))]
    paths.update({node["name"]: "Places/" + node["name"] for node in fixed})
    shins = [bone for bone in model.bones if "Shin" in bone]
    soles = [[round(part - own, 3) for part, own in zip(gait.sole(model, bone), model.bones[bone][1])] for bone in shins]
    parts = [paths[name] for name in ("Head_Bone", "Body_Bone", "Foot_Bone", "Head", "Body", "Foot")]
    write(CONTENT / f"templates/Models/{name}.prefab", plain({
        "name": name, "layer": 12,
        "components": [
            {"type": "Engine.Animator", "controller": f"models/{name}.animator"},
            {"type": "Engine.CapsuleCollider", "center": [0, round(fighter.HEIGHT / 2, 3), 0],
             "radius": fighter.RADIUS, "height": fighter.HEIGHT},
            {"type": "Client.ComponentLocator", "shadowCasters": ["Skin"], "BodyPartsLocator": [None, *parts],
             "bodyMaterialConsole": "Skin"},
            {"type": "AILocomotion.Footing", "shins": [model.path(bone) for bone in shins], "soles": soles},
            {"type": "TavGamePlay.ActorFramesEvents"},
            {"type": "TavGamePlay.ActorMouseEvents"}],
        "children": model.nodes(places) + [
            {"name": "Skin", "layer": 12, "components": [
                {"type": "Engine.SkinnedMeshRenderer", "sharedMesh": f"models/{name}.mesh",
                 "sharedMaterials": [f"models/{name}.mat"]},
                {"type": "LumoMaterialConsole", "renderers": ["."]}]},
            {"name": "Places", "children": fixed},
            *([{"template": f"templates/TavPrefabs/Effects/{fighter.AIR}.prefab"}] if hasattr(fighter, "AIR") else [])]}), 4)
    return is_new


class Brother:
    """Who knows the knight sees it at once, and yet can tell them apart."""
    animate, RADIUS, HEIGHT, GLOSS, PLACES = staticmethod(knight.animate), knight.RADIUS, knight.HEIGHT, knight.GLOSS, knight.PLACES

    @staticmethod
    def build():
        return knight.build(cloth=(0.2, 0.42, 0.24), plume=(0.9, 0.88, 0.8), cape=(0.27, 0.32, 0.22))


fighters = {"Knight": knight, "Osric": Brother, "Wolf": wolf, "Golem": golem, **GIANTS, **PEOPLE, **THINGS}
make_faces.take_of([name for name, fighter in fighters.items() if make(name, fighter)])
