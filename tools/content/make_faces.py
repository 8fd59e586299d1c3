#!/usr/bin/env python3
"""Takes the fighters' faces from their models, in the game's own light: content/pictures/Png/Heroes. Each stands in a square on its
own colour, and in a circle for marks on maps and round buttons. make_models.py does it for the models that it changes; by hand it takes
those of the models that are named, or all. It needs what ./run has built."""
import json
import pathlib
import subprocess
import sys
import tempfile

from canvas import color, coverage, disc, png, read_png, rounded

ROOT = pathlib.Path(__file__).resolve().parents[2]
LOOK = ROOT / "build/release/look"
FOLDER = ROOT / "content/pictures/Png/Heroes"
SIZE, FINER = 128, 4

# Name: model, colour behind it, how far it turns away, how far the camera is, how high it looks, and how far to the left. The face of a
# model that isn't here has its name, and is looked at by its height.
FACES = {
    "Odrun": ("Knight", "#4f86d9", 28, 2.3, 1.98), "Bryn": ("Bryn", "#c9483b", -28, 2.2, 1.92),
    "Talia": ("Talia", "#4f9f5a", 26, 2.3, 1.95), "Wenna": ("Wenna", "#8fb24a", -30, 2.2, 1.84),
    "Ismar": ("Ismar", "#e08a3c", 30, 2.3, 1.98), "Corvin": ("Corvin", "#6a5f96", -26, 2.3, 1.95),
    "Roake": ("Roake", "#6fb4d6", 28, 2.3, 1.96), "Bandit": ("Bandit", "#8a6a44", -26, 2.2, 1.92),
    "BanditArcher": ("BanditArcher", "#7f8450", 26, 2.3, 1.95), "Acolyte": ("Acolyte", "#4b3a5e", -26, 2.3, 1.95),
    "LanternMan": ("LanternMan", "#2f5a52", -26, 2.3, 2.0),
    "Chandler": ("Chandler", "#8a5a34", 26, 2.3, 2.05),
    "WaspNest": ("WaspNest", "#b98a3a", 20, 3.6, 0.95), "BurningCandle": ("BurningCandle", "#3a2c52", 20, 3.9, 1.35),
    "Villager": ("Villager", "#b59a63", 26, 2.2, 1.86), "Miller": ("Miller", "#7f93ad", 26, 2.2, 1.86),
    "Daughter": ("Daughter", "#5f86a8", 26, 2.2, 1.84),
    "Osric": ("Osric", "#8a8f62", -28, 2.3, 1.98), "Wolf": ("Wolf", "#5f8f66", 34, 2.5, 1.14, 0.42), "Giant": ("Golem", "#8f7350", 20, 3.9, 2.75),
    "EmberGiant": ("EmberGiant", "#7a3326", 20, 3.9, 2.75), "FrostGiant": ("FrostGiant", "#4f6f9a", 20, 3.9, 2.75),
    "CrystalGiant": ("CrystalGiant", "#3f3560", 20, 3.9, 2.75), "GateGiant": ("GateGiant", "#8a7a4c", 20, 3.9, 2.75),
}


def make_scene(model, back, turn, far, high, left=0.0):
    return {"nodes": [
        {"name": "camera_main", "tag": "MainCamera", "position": [0, high, -far],
         "components": [{"type": "Engine.Camera", "fieldOfView": 24, "cullingMask": -33, "clearFlags": "SolidColor",
                         "backgroundColor": list(back)}]},
        {"name": "sun", "rotation": [34, 32, 0], "components": [
            {"type": "Engine.Light", "kind": "Directional", "color": [1, 0.95, 0.86, 1], "intensity": 1.7}]},
        {"name": "air", "components": [{"type": "Engine.SceneSettings", "ambientLight": [0.5, 0.55, 0.66, 1]}]},
        {"name": "picture", "tag": "SceneRenderingController", "components": [
            {"type": "SceneRenderParams", "primaryLight": "/sun", "mainCameraFOV": 24, "mainCameraNearClip": 0.3,
             "mainCameraClearColor": list(back), "finalExposure": 1.2}]},
        {"template": f"templates/Models/{model}.prefab", "name": "model", "position": [left, 0, 0],
         "rotation": [0, 180 + turn, 0]}]}


def shrink(pixels):
    """Each pixel is the mean of a square of them; the light falls from above."""
    small, width = [], SIZE * FINER
    for y in range(SIZE):
        light = 1.12 - 0.3 * y / SIZE
        for x in range(SIZE):
            part = [pixels[(y * FINER + i) * width + x * FINER + j] for i in range(FINER) for j in range(FINER)]
            small.append(tuple(min(sum(pixel[k] for pixel in part) / len(part) * light, 1) for k in range(3)))
    return small


def take(face, model, back, *view):
    with tempfile.TemporaryDirectory() as name:
        folder = pathlib.Path(name)
        for entry in (ROOT / "content").iterdir():
            if entry.name != "scenes":
                (folder / entry.name).symlink_to(entry)
        (folder / "scenes").mkdir()
        (folder / "scenes/Face.json").write_text(json.dumps(make_scene(model, color(back), *view)))
        subprocess.run([LOOK, folder, "Face", "--size", f"{SIZE * FINER}x{SIZE * FINER}", "--frames", "80",
                        "--picture", folder / "face.png"], check=True, stdout=subprocess.DEVNULL)
        pixels = shrink(read_png(folder / "face.png"))
    for ending, shape in (("", rounded(1, 1, SIZE - 2, SIZE - 2, SIZE / 8)), ("Round", disc(SIZE / 2, SIZE / 2, SIZE / 2 - 1))):
        inside = coverage([shape], SIZE, SIZE)
        png(FOLDER / f"{face}{ending}.png", SIZE, SIZE,
            [(*pixel, min(max(part, 0), 1)) for pixel, part in zip(pixels, inside)])


def view_of(model):
    parts = json.loads((ROOT / f"content/templates/Models/{model}.prefab").read_text())["children"]
    height = next(place["position"][1] for part in parts if part["name"] == "Places" for place in part["children"] if place["name"] == "Head")
    return "#7d83a0", 26, max(2.3, 0.95 * height), 0.81 * height


def take_of(models):
    if models and not LOOK.exists():
        sys.exit(f"Nobody has a new face yet: ./run builds what takes them, then call make_faces.py {' '.join(models)}")
    for model in models:
        faces = [(face, *view) for face, view in FACES.items() if view[0] == model]
        for face in faces or [(model, model, *view_of(model))]:
            take(*face)


if __name__ == "__main__":
    take_of(sys.argv[1:] or [view[0] for view in FACES.values()])
