#!/usr/bin/env python3
"""Makes the home scene: the village by day and by night, and the stands of the player's team in front of it."""
import math
import random

from effects import FIRE, GOLD, IN_AND_OUT, RISING, ground, particles
from make_scenery import EARTH, GRASS, STONE, new, save
from theme import write

GLASS, LAMP = (0.62, 0.7, 0.74), (1.0, 0.8, 0.42, 0)  # an alpha below 1 shines by itself
CAMERA = {"position": [0, 2.5, -20.2], "rotation": [7.5, 0, 0]}
VIEW = 32  # degrees
# The first of the team stands in front, the others beside him to both sides.
STANDS = [(0, -11.2), (-1.95, -10.7), (1.95, -10.7), (-3.8, -9.7), (3.8, -9.7)]


def node(name, *components, at=None, turn=None, children=(), **more):
    made = {"name": name, **more}
    if at:
        made["position"] = list(at)
    if turn:
        made["rotation"] = list(turn)
    if components:
        made["components"] = list(components)
    if children:
        made["children"] = list(children)
    return made


def make_parts():
    stand = new(21)
    stand.tube([((0, 0, 0), 0.98, 0.98, "all"), ((0, 0.1, 0), 0.9, 0.9, "all"), ((0, 0.12, 0), 0.84, 0.84, "all"),
                ((0, 0.12, 0), 0, 0, "all")], tuple(part * 0.76 for part in STONE), 12)
    save("Stand", stand, material="scenery/Ground.mat") # takes shadows
    for name, glass in (("Lantern", GLASS), ("LanternLit", LAMP)):
        lantern = new(22)
        lantern.tube([((0, 0, 0), 0.12, 0.12, "all"), ((0, 2.1, 0), 0.07, 0.07, "all")], (0.3, 0.22, 0.15), 6)
        lantern.block((0, 2.32, 0), (0.3, 0.36, 0.3), glass, "all")
        lantern.tube([((0, 2.5, 0), 0.3, 0.3, "all"), ((0, 2.74, 0), 0, 0, "all")], (0.24, 0.24, 0.28), 4)
        save(name, lantern)


def light(name, turn, color, intensity):
    return node(name, {"type": "Engine.Light", "kind": "Directional", "color": [*color, 1], "intensity": intensity}, turn=turn)


def air(sky, ambient, fog, start=35, end=320):
    return node("air", {"type": "Engine.SceneSettings", "skybox": f"scenery/{sky}.mat", "ambientLight": [*ambient, 1], "fog": True, "fogColor": [*fog, 1],
                        "fogStartDistance": start, "fogEndDistance": end})


def lanterns(lit):
    glow = particles(FIRE, (1.3, 1.5), (0.5, 0.7), look="Soft", alpha=0.35, rate=5, fade=IN_AND_OUT)
    return [{"template": f"templates/Scenery/Lantern{'Lit' if lit else ''}.prefab", "position": [x, 0, z], **(
        {"children": [node("glow", glow, at=(0, 2.3, 0))]} if lit else {})} for x, z in ((-5.6, -8.6), (5.6, -8.6), (-3.4, -3.5), (3.4, -3.5))]


def theme(name, parts, lit=False):
    return node(name, children=[{"template": "templates/Scenery/Village.prefab"}, *lanterns(lit), *parts], active=False)


def picture(name, light_path, sky, active=False, **more):
    """How the picture is made of what a theme lights."""
    return node(name, {"type": "SceneRenderParams", "primaryLight": light_path, "skyboxMaterial": f"scenery/{sky}.mat",
                        "dynamicObjectIndirectLightSpecularCubemap": f"scenery/{sky}.cube.png",
                       "mainCameraNearClip": 1, "mainCameraFarClip": 300, "mainCameraFOV": VIEW, "graphicsQualityOverride": False,
                       "tmHDRMax": 2, "enableBloom": True, "primaryLightShadowIntensity": 1.1, "primaryLightShadowBlurSize": 1.5, **more},
                tag="SceneRenderingController", active=active)


def make_scene():
    pollen = particles((1, 0.88, 0.6), (0.025, 0.05), (4, 7), (0.05, 0.2), look="Soft", alpha=0.8, rate=10, shape="Box", shapeScale=[12, 3, 8],
                       fade=IN_AND_OUT)
    day = theme("Day", [light("sun", (27, -52, 0), (1, 0.82, 0.58), 2.0), air("Day", (0.4, 0.46, 0.62), (0.92, 0.82, 0.7), 12, 150),
                          node("pollen", pollen, at=(0, 1.4, -11))])
    fireflies = particles((0.8, 1, 0.45), (0.05, 0.09), (2.5, 4), (0.1, 0.4), look="Soft", rate=9, shape="Box",
                          shapeScale=[16, 2.5, 10], fade=IN_AND_OUT)
    night = theme("Night", [light("moon", (38, 25, 0), (0.55, 0.68, 1), 0.75), air("Night", (0.16, 0.2, 0.36), (0.1, 0.13, 0.26), 20, 190),
                            node("fireflies", fireflies, at=(0, 1.6, -6)),
                            node("lanterns", {"type": "Engine.Light", "kind": "Point", "color": [1, 0.66, 0.34, 1],
                                              "intensity": 2.1, "range": 15}, at=(0, 4, -13.5))],
                  lit=True)
    pictures = [picture("NormalDay", "/home/Themes/Day/sun", "Day", finalExposure=1.35, bloomThreshold=1.6, bloomIntensity=0.4),
                picture("NormalNight", "/home/Themes/Night/moon", "Night", lightsConfig1="PrimaryDirSpecSecondaryPointSpec",
                        secondaryLight="/home/Themes/Night/lanterns", secondaryLightFreeMove=True, finalExposure=1.5, bloomThreshold=0.9, bloomIntensity=0.7),
                picture("HeroInfo", "/home/Themes/Day/sun", "Evening", finalExposure=1.3, bloomThreshold=1.5, bloomIntensity=0.5)]
    names = ["Stand" + str(i) for i in range(len(STANDS))]
    stands = [node(name, at=(x, 0.12, z), turn=(0, 180 + math.degrees(math.atan2(x, z + 21.5)), 0)) for name, (x, z) in zip(names, STANDS)]
    stones = [{"template": "templates/Scenery/Stand.prefab", "position": [x, 0, z]} for x, z in STANDS]
    shade = {"type": "Engine.MeshRenderer", "sharedMesh": "models/Plane.mesh", "sharedMaterials": ["materials/Shade.mat"]}
    shades = [node("Shade" + str(i), shade, at=(x, 0.13, z), scale=[1.5, 1, 1.5]) for i, (x, z) in enumerate(STANDS)]
    # Where the hero's panel shows one alone; he stands beside the panel.
    alone = node("Alone", children=[{"template": "templates/Scenery/Stand.prefab", "position": [0, 0, 0]}, node("Shade", shade, at=(0, 0.13, 0), scale=[1.5, 1, 1.5]),
                                    node("Point", at=(0, 0.12, 0), turn=(0, 166, 0)), node("View", at=(1.5, 1.52, -5.7), turn=(2, 0, 0))],
                 at=(0, 0, -11.2), active=False)
    shown = ["NormalDay", "NormalNight", "HeroInfo", "HeroInfo", "HeroInfo", "HeroInfo", "HeroInfo", "HeroInfo"]
    behaviour = {"type": "MainSceneUI", "HeroList": ["Stands/" + name for name in names],
                 "Shadow": ["Stands/" + shade["name"] for shade in shades], "CutScene": "/camera_cutscenes", "HeroInfoScene": "Alone",
                 "SceneThemes": ["Themes/Day", "Themes/Night"], "RenderingControllers": ["Pictures/" + name for name in shown]}
    home = node("home", behaviour, children=[node("Themes", children=[day, night]), node("Pictures", children=pictures),
                                             node("Stands", children=stands + stones + shades), alone])
    write("scenes/MainScene.json", {"nodes": [{"name": "camera_cutscenes", **CAMERA}, home]})


def make_stage():
    """Where the recruited show themselves: a clearing before the gate, by night. The camera looks along z."""
    clearing = new(23)
    clearing.tube([((0, -0.02, 0), 40, 40, "all"), ((0, 0, 0), 0, 0, "all")], GRASS, 24)
    clearing.tube([((0, 0.01, 0), 3.4, 3.4, "all"), ((0, 0.03, 0), 0, 0, "all")], EARTH, 16)
    save("Clearing", clearing)
    chance = random.Random(4)
    around = [{"template": "templates/Scenery/Clearing.prefab"}, {"template": "templates/Scenery/Gate.prefab", "position": [0, 0, 38]},
              *({"template": "templates/Scenery/Wall.prefab", "position": [x, 0, 38.4]} for x in (-15.4, -7.4, 7.4, 15.4))]
    # Somebody comes with a light.
    around += [node("light", particles((1, 0.62, 0.28), (11, 12), (2, 3), look="Soft", alpha=0.16, rate=2, fade=IN_AND_OUT), at=(0, 2.6, 42)),
               node("lamp", particles((1, 0.85, 0.55), (3, 3.4), (1, 1.5), look="Soft", alpha=0.35, rate=4, fade=IN_AND_OUT), at=(0, 1.7, 40))]
    around += [{"template": f"templates/Scenery/{'Pine' if i % 3 else 'Oak'}.prefab", "position": [side * chance.uniform(5, 9.5), 0, 8 + i * 2.4],
                "scale": [size, size, size]} for i in range(12) for side in (-1, 1) for size in [round(chance.uniform(0.8, 1.2), 2)]]
    glow = particles(FIRE, (1.3, 1.5), (0.5, 0.7), look="Soft", alpha=0.35, rate=5, fade=IN_AND_OUT)
    around += [{"template": "templates/Scenery/LanternLit.prefab", "position": [x, 0, 5], "children": [node("glow", glow, at=(0, 2.3, 0))]} for x in (-2.7, 2.7)]

    def leaves(color, rate):
        return particles(color, (0.07, 0.12), (3, 5), (0.2, 0.5), look="Feather", rate=rate, shape="Box", shapeScale=[7, 0.4, 4], fade=IN_AND_OUT)

    opening = [node("beam", particles(GOLD, (0.5, 1.1), (0.5, 0.9), (2.5, 4.5), look="Soft", alpha=0.6, rate=60, seconds=1.4, **RISING), turn=(-90, 0, 0)),
               node("sparks", particles(GOLD, (0.05, 0.12), (0.6, 1.3), (1.5, 4), look="Star", rate=70, seconds=1.6, **RISING), turn=(-90, 0, 0)),
               ground("RingGold", 3.2, start=0.3, seconds=0.7)]
    halo = [ground("CracksGold", 2.6, spin=12)]
    birth = [node("motes", particles(GOLD, (0.05, 0.1), (1.5, 2.5), (0.4, 0.9), look="Soft", rate=26, shape="Box", shapeScale=[1.6, 1.6, 0.1]), turn=(-90, 0, 0))]
    show = {"type": "HeroDrunbySceneUI", "Leaves": ["Room/Leaves"], "Camera": "View", "HeroPoint": "Hero", "Room": "Room", "Stage": "Stage",
            "TransfromPoint": "Rest", "TweenTransform": "Hero", "StageTweenPos": "Stage", "UpStarOrQualityEffect": "Stage/Opening", "HaloEffect": "Stage/Halo",
            "BirthEffect": "Stage/Birth", "WaitBirthTime": 1.1, "WaitEffectTime": 0.4, "stagePos": [0, 0, 0]}
    slide = {"duration": 0.7, "method": "EaseInOut", "enabled": False}
    aside = -1.05  # what is told about the hero stands beside him
    write("templates/TavPrefabs/UI/Stages/RecruitStage.prefab", node("RecruitStage", show, children=[
        node("View", at=(0, 1.75, -12.4), turn=(3.6, 0, 0)), node("Rest", at=(0, 0.12, 0), turn=(0, 180, 0)), node("End", at=(aside, 0.12, 0), turn=(0, 192, 0)),
        node("Hero", {"type": "Engine.TransformTween", "from": "../Rest", "to": "../End", **slide}, at=(0, 0.12, 0), turn=(0, 180, 0)),
        node("Stage", {"type": "Engine.PositionTween", "from": [0, 0, 0], "to": [aside, 0, 0], **slide},
             children=[{"template": "templates/Scenery/Stand.prefab"}, node("Place", at=(0, 0.1, 0), children=[ground("RingGold", 1.9, spin=14)]), node("Halo", at=(0, 0.12, 0), children=halo, active=False),
                       node("Birth", at=(0, 0.12, 0), children=birth, active=False),
                       node("Opening", at=(0, 0.14, 0), children=opening, active=False)]),
        node("Room", children=[*around, node("Leaves", leaves((0.95, 0.6, 0.25), 6), at=(0, 4, 0), active=False)]),
        light("moon", (40, 28, 0), (0.6, 0.72, 1), 0.75), node("lamps", {"type": "Engine.Light", "kind": "Point", "color": [1, 0.7, 0.4, 1], "intensity": 1.1, "range": 8},
                                                              at=(0, 3.2, -1.8)), air("Night", (0.2, 0.23, 0.4), (0.1, 0.13, 0.26), 14, 90),
        picture("Picture", "../moon", "Night", active=True, lightsConfig1="PrimaryDirSpecSecondaryPointSpec", secondaryLight="../lamps",
                secondaryLightFreeMove=True, finalExposure=1.5, bloomThreshold=0.9, bloomIntensity=0.7)]))


if __name__ == "__main__":
    make_parts()
    make_stage()
    make_scene()
