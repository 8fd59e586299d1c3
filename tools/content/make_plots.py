#!/usr/bin/env python3
"""Makes the windows in which plots talk, the scene of the mill, and the plot in the middle of the fight on the old road.

A plot is a list of parts, a part a list of events that begin together; `at` is an event's delay. Its lines stand in
content/texts/*/stories.json, by the keys that follow "#"."""
import math
import random

from effects import DUST, EMBER, FIRE, GOLD, GROW, SHRINK, curve, particles
from make_stories import arrow
from theme import (CONTENT, GAP, LAYER, MARGIN, Color, Layer, Size, edges, fill, label, node, panel, part, sprite, write)

WINDOWS = "TavPrefabs/UI/Windows/Plot/"
SPEECH, AIR = WINDOWS + "Speech.prefab", WINDOWS + "AirLine.prefab"


# --- Windows. Their "Label" takes the line.
def speech():
    """Over somebody's head; its tail points at him. The arrow comes when the line waits for a touch."""
    go_on = {**arrow("Arrow", 262, -54), "active": False}
    return node("Speech", 0, 0, [sprite("panel", 600, 170, 0, "Sliced")],
                [node("Tail", 0, -88, [sprite("arrow", 40, 40, 1, color=Color.LINE)], rotation=[0, 0, -90]),
                 node("Label", 0, 0, [label("", Size.SMALL, width=600 - MARGIN, height=170 - GAP, overflow="ShrinkContent",
                                            alignment="Center", spacingY=4)]), go_on])


def expression():
    return node("ImageDialog", 0, 0, [sprite("circle", 96, 96, 0, color=Color.BAR)],
                [node("Ring", 0, 0, [sprite("ring", 100, 100, 1, color=Color.GOLD)]),
                 node("Mark", 0, 2, [label("!", Size.HEADLINE, Color.GOLD, fontStyle="Bold")])])


def air_line(name="AirLine", y=0, words="", **fields):
    """On a dark band: it is read over snow and over fire."""
    return node(name, 0, y, [part("Widget", width=1400, height=160)],
                [node("Band", 0, 0, [sprite("track", 1240, 110, 0, "Sliced", [1, 1, 1, 0.8])]),
                 node("Label", 0, 0, [label(words, Size.TITLE, [1, 0.95, 0.84, 1], width=1160, height=100, overflow="ShrinkContent",
                                            alignment="Center", effect="Outline8", effectColor=[0.12, 0.05, 0.03, 1],
                                            effectDistance=[2, 2])])], **fields)


def narration(name, with_icon):
    """Waits for a touch."""
    frame = [sprite("panel", 1240, 240, 0, "Sliced")]
    parts = [node("Label", 60 if with_icon else 0, 0, [
        label("", Size.TEXT, width=1240 - 2 * MARGIN - (120 if with_icon else 0), height=240 - MARGIN, overflow="ShrinkContent",
              alignment="Center", spacingY=8)]), {**arrow("Arrow", 0, -92), "active": False}]
    if with_icon:
        parts.append(node("FaceIcon", -520, 0, [sprite("star", 96, 96, 2, color=Color.GOLD)]))
    return node(name, 0, -360, frame, parts, active=False)


def dialog_panel():
    names = {"NarrationAndIcon": True, "Narration": False, "TalkPanel_Normal": False, "TalkPanel_Thorn": False}
    return panel("DialogUI", Layer.STORY + 1, [narration(name, has_icon) for name, has_icon in names.items()],
                 [part("Client.DialogUI", **{name: name for name in names})])


def black_screen():
    fade = {"from": 0, "to": 1, "duration": 1, "curve": curve(((0, 0), (0.35, 1), (0.65, 1), (1, 0)))}
    black = node("Sprite", 0, 0, [sprite("white", 1920, 1080, 0, color=[0, 0, 0, 0], **fill(inset=-4)), part("AlphaTween", **fade)])
    return panel("BlackScreenUI", Layer.STORY + 2, [black], [part("Client.BlackScreenUI")])


# --- Plots.
def event(kind, at=0, **fields):
    return {"EventType": kind, **({"EventTime": at} if at else {}), **fields}


def say(who, lines, at=0, tag="Player", **fields):
    """Lines that wait for a touch, unless `close` says how long each stays."""
    close = fields.pop("close", None)
    how = {"CloseTime": close} if close else {"IsClickClose": True, "IsTypeWriter": True}
    return event("Dialogue", at, TalkerID=who, ActorTagType=tag, Text=lines, DialogName=SPEECH, **how, **fields)


def tell(lines, at=0, icon=None):
    look = {"FaceIconType": "Ice", "IconName": icon} if icon else {}
    return event("Narration", at, NarrationText=lines, Narration_IsTypeWriter=True, **look)


def look_from(view, at=0, glide=1.2):
    """At once without a glide."""
    return event("CameraLens", at, CameraPosition=view, ViewType="Static", UpdateMode="Interpolated" if glide else "Immediate", FollowingSmoothFactor=glide or 1)


def plot(number, parts):
    """Each part begins when the one before it has ended, unless it says what else it waits for."""
    made = []
    for i, (name, events, *trigger) in enumerate(parts):
        component = part("Client.PlotPartBehaviour", PlotEventList=events, **(trigger[0] if trigger else {"TriggerType": "Activated"} if i > 0 else {}))
        if i + 1 < len(parts):
            component["NextPlot"] = "../" + parts[i + 1][0]
        made.append({"name": name, "components": [component], **({"active": False} if i > 0 else {})})
    names = [each["name"] for each in made]
    return {"name": f"Plot_{number}", "components": [part("Client.PlotBehaviour", ID=str(number), PlotPartList=names)], "children": made}


def plots(*all_plots, **fields):
    names = [each["name"] for each in all_plots]
    return {"name": "plot_manager", "components": [part("Client.PlotManagerBehaviour", PlotList=names, **fields)],
            "children": list(all_plots)}


def volume(plot_part, at, size, **more):
    """Starts a part when a fighter walks in."""
    return thing("Volume", part("BoxCollider", isTrigger=True, isStatic=True, size=size), part("Client.PlotMoveTrigger", pp=plot_part), at=at, **more)


def old_road():
    """An ambush that begins before the team has got there, and a giant who speaks when he has lost half of his health. Monsters are
    named by their records, heroes by their place in the team."""
    giant = 1000308
    road = plots(
        plot("10003_start", [
            ("Ambush", [say(1, ["#plot_road_ambush"], 0.5, close=[2.4]), event("StartBattle", 1.5)]),
            ("Boots", [say(2, ["#plot_road_boots"], 0.8, close=[2.6])])]),
        plot("milestones", [("Milestones", [say(1, ["#plot_road_milestones"], close=[3])], {"TriggerType": "MoveToTrigger"})]),
        plot(7, [("Road", [
            event("CameraShake", ShakeTime=0.9, ShakeCD=0.03, ShakeRange=0.12),
            say(giant, ["#plot_road_giant_1", "#plot_road_giant_2"], 0.3, "Enemy", close=[2.6, 1.8], DialogEffect="Shake"),
            say(1, ["#plot_road_giant_3"], 5.2, close=[2.8])])]),
        plot("10003_end", [("Rest", [event("CameraShake", 0.7, ShakeTime=0.7, ShakeCD=0.03, ShakeRange=0.16),  # the giant comes down
                                     say(1, ["#plot_road_end"], 1.8, close=[1.7])])]))
    road["children"].append(volume("../Plot_milestones/Milestones", (3.7, 1, 39), [16, 4, 2]))
    return road


# --- Eleven years ago: the last night of the mill.
MILL = (0, 7.5)  # x and z of its foot
DAUGHTER, MILLER, STRANGER = 1, 2, 3  # the first is the player's
CANDLE = "/Candle"
FLAMES = ((0, (1.35, 2.2, -1.9)), (0.4, (-0.4, 3.6, -2)), (0.8, (0.9, 5, -1.9)), (1.1, (-1.2, 6.6, -1.6)), (1.5, (0.3, 7.8, -1.8)))  # up the mill
LANTERN = (1.3, 0, 2.9)  # before them, or their faces would be dark


def thing(name, *components, at=None, turn=None, size=None, children=(), **more):
    made = {"name": name, **more}
    for key, value in (("position", at), ("rotation", turn), ("scale", size)):
        if value is not None:
            made[key] = list(value)
    if components:
        made["components"] = list(components)
    if children:
        made["children"] = list(children)
    return made


def box(name, at, size, material="Crate", turn=None):
    return thing(name, part("MeshRenderer", sharedMesh="models/Box.mesh", sharedMaterials=[f"materials/{material}.mat"]),
                 at=at, size=size, turn=turn)


def sound(name, **fields):
    return part("AudioSource", clip=f"sounds/{name}.wav", playOnAwake=False, **fields)


def mill():
    arms = [thing(f"Arm{i}", turn=(0, 0, 90 * i), children=[box("Pole", (0, 2.3, 0), (0.16, 4.6, 0.12)),
                                                            box("Cloth", (0.5, 2.7, 0.02), (0.9, 3.4, 0.04), "Ivory")]) for i in range(4)]
    sails = thing("Sails", part("Client.Rotate", axis=[0, 0, 1], rate=14), at=(0, 6.2, -2.1), children=arms)
    door = thing("Door", at=(-0.55, 0, -1.78), children=[box("Board", (0.55, 1.05, 0), (1.1, 2.1, 0.12))])
    # They burn for as long as it stands: the player takes his time.
    flames = [thing(f"Flames{i}", at=place, active=False, children=[{"template": "templates/TavPrefabs/Plots/Blaze.prefab"}])
              for i, (_, place) in enumerate(FLAMES)]
    return thing("Mill", at=(MILL[0], 0, MILL[1]), children=[
        {"template": "templates/Scenery/Tower.prefab", "scale": [1, 0.82, 1]}, sails, door, *flames])


def candle():
    flame = particles(GOLD, (0.16, 0.24), (0.3, 0.5), (0.2, 0.5), look="Soft", rate=24, gravityModifier=-0.05, size=SHRINK)
    return thing("Candle", at=(MILL[0] + 1.35, 1.55, MILL[1] - 1.5), active=False, children=[
        box("Wax", (0, 0.17, 0), (0.12, 0.34, 0.12), "Ivory"), thing("Flame", flame, at=(0, 0.42, 0)),
        thing("Light", particles(GOLD, (1.1, 1.3), (0.5, 0.5), alpha=0.3, rate=8), at=(0, 0.4, 0))])


def ashes():
    smoke = particles(DUST, (1, 1.8), (2, 3.5), (0.3, 0.7), look="Smoke", alpha=0.3, rate=7, shape="Circle", shapeRadius=1.6, size=GROW)
    stones = [{"template": "templates/Scenery/Rock.prefab", "position": [x, -0.2, z], "rotation": [0, turn, 0], "scale": [size] * 3}
              for x, z, turn, size in ((-1.5, 0.3, 20, 0.7), (1.4, 0.6, 150, 0.8), (0.2, 1.7, 260, 0.9), (-0.8, 1.4, 80, 0.5))]
    return thing("Ashes", at=(MILL[0], 0, MILL[1]), active=False, children=[*stones, thing("Smoke", smoke, at=(0, 0.3, 0), turn=(-90, 0, 0))])


def face(name, picture, x):
    """A portrait in a corner of the screen. It waits in the scene, where the interface's camera looks too."""
    return node(name, x, -300, [sprite("slot", 250, 250, 0, "Sliced")],
                [node("Picture", 0, 0, [part("Picture", texture=f"pictures/Png/Heroes/{picture}.png", width=220, height=220, depth=1)])], active=False)


def interface():
    red = node("Red", 0, 0, [sprite("white", 2400, 1300, 0, color=[0.35, 0.03, 0, 0.5])], active=False)
    hint = air_line("LanternHint", 380, "#plot_mill_lantern", active=False)  # a line of the air would go before the player has done it
    return {"name": "interface", "layer": LAYER, "scale": [2 / 1080] * 3, "components": [part("Panel", depth=6)],
            "children": [face("StrangerFace", "Acolyte", -780), face("DaughterFace", "Daughter", 780), red, hint]}


def point(name, item, actor, at, turn, **more):
    return thing(name, part("Client.NpcPoint", ItemId=item, ActorId=actor), at=at, turn=(0, turn, 0), **more)


def view(name, at, turn):
    return thing(name, at=at, turn=turn)


def last_night():
    here = "/"
    views, places, ui = here + "Views/", here + "Places/", here + "interface/"
    burn = [event("ShowObject", at, ShowObject=f"{here}Mill/Flames{i}") for i, (at, _) in enumerate(FLAMES)]
    x, y, z = FLAMES[0][1]
    return plots(plot("root", [
        ("Evening", [
            look_from(views + "Wide", glide=0.8),
            event("PlayAudio", PlayAudioType="Target", AudioList=[here + "Sounds/Night"]),
            tell(["#plot_mill_evening_1",
                  "#plot_mill_evening_2"], 1)]),
        ("Stranger", [
            event("Move", MoveObjectID=STRANGER, WayPoints=[places + "Road", places + "Yard", places + "Threshold"]),
            event("Dialogue", 1, TalkerID=DAUGHTER, IsExpression=True, CloseTime=[1.2]),
            event("Rotation", 0.6, RotationObject=here + "Mill/Door", RotationValue=100)]),
        ("Candle", [
            look_from(views + "Door"),
            say(STRANGER, ["#plot_mill_candle_1", "#plot_mill_candle_2"], 0.5,
                Dialog_Face=[ui + "StrangerFace"], Dialog_FaceShowTime=[0.3]),
            say(MILLER, ["#plot_mill_candle_3"], 0.6),
            say(DAUGHTER, ["#plot_mill_candle_4"], 0.7)]),
        ("Lantern", [
            event("ShowObject", ShowObject=places + "LanternGlow"),
            event("ShowObject", ShowObject=ui + "LanternHint")]),
        ("Midnight", [
            event("ObjectDisappear", DisappearObject=ui + "LanternHint"),
            event("BlackScreen"),
            event("ShowObject", 0.5, ShowObject=CANDLE),
            event("ObjectDisappear", 0.5, DisappearObject=places + "LanternGlow"),
            event("ObjectDisappear", 0.5, DisappearObject=here + "Lantern"),
            event("ObjectAppear", 0.5, AppearObject=here + "Wolf", AppearPosition=places + "Wolf"),
            event("Move", 0.4, MoveObjectID=STRANGER, WayPoints=[places + "Road", places + "Away"]),
            look_from(views + "Wide", 0.5, None)], {"TriggerType": "ClickTrigger", "ClickTrigger": places + "LanternTouch"}),
        ("Fire", [
            event("Effect", RuntimeEffect="templates/TavPrefabs/Effects/FireBurst.prefab", EffectPosition=[x + MILL[0], y, z + MILL[1]]),
            *burn,
            event("PlayAudio", PlayAudioType="Target", AudioList=[here + "Sounds/Fire"]),
            event("CameraShake", 0.2, ShakeTime=1.2, ShakeCD=0.04, ShakeRange=0.08),
            event("AirWindow", 0.6, AirWindow=ui + "Red", Air_DialogName=AIR, Air_DialogPosition=[0, 380], Air_IsTypeWriter=True,
                  Air_Text=["#plot_mill_fire_1", "#plot_mill_fire_2"], Air_CloseTime=[2, 2.4]),
            event("PlayAnimation", 1, AniPlayerID=MILLER, AnimationName="BeHit"),
            say(MILLER, ["#plot_mill_fire_3"], 1.2, close=[2.2], DialogEffect="Shake"),
            event("ShowObject", 2.4, ShowObject=here + "Ember"),
            event("EnemyMove", EnemyMovePosition=[places + "Away"])]),  # the fire goes on to the next house
        ("Bow", [  # the daughter does not take it quietly; towards the candle itself she would lean back
            event("PlayAnimation", AniPlayerID=DAUGHTER, AnimationName="Cast01", IsPlayEffect=True, EffectID=3002, EffectTarget=places + "BelowCandle",
                  SkillTargetType="Item")]),
        ("Well", [
            event("Face", Face=ui + "DaughterFace", CloseFaceTime=3),
            event("ShowObject", ShowObject=places + "player_goal"),
            event("ShowObject", ShowObject=places + "Volume"),
            event("AirWindow", Air_DialogName=AIR, Air_DialogPosition=[0, 380], Air_Text=["#plot_mill_well"], Air_IsClickClose=True),
            event("PlayerMove")]),
        ("Morning", [
            event("BlackScreen"),
            event("ObjectDisappear", 0.5, DisappearObject=here + "Mill"),
            event("ShowObject", 0.5, ShowObject=here + "Ashes"),
            event("ObjectAppear", 0.5, AppearObject=CANDLE, AppearPosition=places + "Ashes"),
            look_from(views + "Ashes", 0.5, None),
            event("PlayCameraPath"),
            tell(["#plot_mill_morning_1", "#plot_mill_morning_2"], 1.6, "home")], {"TriggerType": "MoveToTrigger"})]))


def blaze():
    """Big enough for a house."""
    return thing("Blaze", children=[thing("Fire", particles(FIRE, (1.6, 2.6), (0.6, 1.1), (1, 2.4), look="Soft", alpha=0.9, end=EMBER, rate=34, shape="Sphere",
                                                            shapeRadius=0.9, gravityModifier=-0.2, size=SHRINK)),
                                    thing("Sparks", particles(GOLD, (0.08, 0.14), (1, 2), (1.5, 4), rate=22, shape="Sphere", shapeRadius=0.8,
                                                              gravityModifier=-0.2, stretch=0.04))])


def village():
    """What stands round the mill, open towards the road from the west."""
    chance = random.Random(3)
    things = [("VillageGround", 0, 0, 0, 1), ("Well", 4.2, -1.4, 20, 1), ("House", 8.5, 11, -50, 1), ("House", 9, 3, -95, 0.95), ("House", -9, 15, 35, 1.05)]
    for _ in range(40):
        angle, far = chance.uniform(-1.1, 2.0), chance.uniform(17, 34)
        things.append((chance.choice(["Pine", "Pine", "Oak"]), math.sin(angle) * far, 3 + math.cos(angle) * far, chance.uniform(0, 360), chance.uniform(0.8, 1.5)))
    return thing("Village", children=[{"template": f"templates/Scenery/{name}.prefab", "position": [round(x, 1), 0, round(z, 1)], "rotation": [0, round(turn), 0],
                                       "scale": [round(size, 2)] * 3} for name, x, z, turn, size in things])


def mill_scene():
    sun = thing("moon", part("Light", kind="Directional", color=[0.6, 0.7, 1, 1], intensity=0.9), turn=(38, 25, 0))
    air = thing("air", part("SceneSettings", skybox="scenery/Night.mat", ambientLight=[0.2, 0.23, 0.38, 1], fog=True,
                            fogColor=[0.1, 0.13, 0.26, 1], fogStartDistance=20, fogEndDistance=190))
    lantern = thing("lantern light", part("Light", kind="Point", color=[1, 0.66, 0.34, 1], intensity=2.4, range=9), at=(LANTERN[0] - 0.2, 2.3, LANTERN[2] - 0.5))
    picture = thing("picture", {"type": "SceneRenderParams", "primaryLight": "/moon", "lightsConfig1": "PrimaryDirSpecSecondaryPointSpec",
                                "secondaryLight": "/lantern light", "secondaryLightFreeMove": True, "skyboxMaterial": "scenery/Night.mat", "mainCameraNearClip": 0.5,
                                "mainCameraFarClip": 300, "mainCameraFOV": 40, "graphicsQualityOverride": False, "finalExposure": 1.5,
                                "tmHDRMax": 2, "enableBloom": True, "bloomThreshold": 1.4, "bloomIntensity": 0.5,
                                "planarShadowMode": "ForceBlob"}, tag="SceneRenderingController")
    opening = thing("maincamera_position", {"type": "TavAux.CameraTriggerBehaviour", "ViewType": "Static", "UpdateMode": "Immediate",
                                            "CameraPosition": "/Views/Sky"})
    views = thing("Views", children=[view("Sky", (-9.5, 8, -8), (-14, 36, 0)), view("Wide", (-8.5, 3.4, -6.5), (6, 38, 0)),
                                     view("Door", (-4.6, 2.3, -1.8), (4, 40, 0)), view("Ashes", (-2.8, 1.7, 2.6), (17, 22, 0))])
    light = thing("player_goal", at=(2.3, 0, -0.6), active=False, children=[{"template": "templates/TavPrefabs/Auxiliary/guangquan.prefab", "scale": [1.6, 1, 1.6]}])
    glow = thing("LanternGlow", at=(LANTERN[0], 0, LANTERN[2]), active=False, children=[{"template": "templates/TavPrefabs/Auxiliary/guangquan.prefab"}])
    touch = thing("LanternTouch", part("BoxCollider", isStatic=True, size=[1, 3.4, 1]), at=(LANTERN[0], 1.7, LANTERN[2]))
    well = volume("/plot_manager/Plot_root/Morning", (2.3, 1, -0.6), [3, 2, 3], active=False)
    places = thing("Places", children=[glow, touch, well, thing("Road", at=(-7, 0, 0.5)), thing("Yard", at=(-2.4, 0, 3.2)), light, thing("Threshold", at=(-0.9, 0, 4.2)),
                                       thing("Away", at=(-18, 0, -3)), thing("Wolf", at=(-4.2, 0, 3.6)), thing("Ashes", at=(MILL[0], 0, MILL[1] - 1.2)),
                                       thing("BelowCandle", at=(MILL[0] + 1.35, 0, MILL[1] - 1.5))])
    flight = part("PositionTween", **{"from": [0, 7, 5.5], "to": [-20, 3, -3]}, duration=2.6, isScaled=True, restartsWhenOn=True,
                  onFinished=[{"target": "/plot_manager/Plot_root/Fire", "method": "OnEnemyMoveRelease"}])
    ember = thing("Ember", flight, active=False, children=[{"template": "templates/TavPrefabs/Effects/Fire.prefab"}])
    wolf = {"template": "templates/Models/Wolf.prefab", "name": "Wolf", "position": [40, 0, 30], "rotation": [0, 110, 0]}
    sounds = thing("Sounds", children=[thing("Night", sound("BackgroundSound/MainScene_Bg", loop=True, volume=0.5)),
                                       thing("Fire", sound("Effects/Explosion", volume=0.8))])
    return {"nodes": [village(), sun, lantern, air, picture, {"name": "camera_cutscenes", "position": [-8.5, 3.4, -6.5], "rotation": [6, 38, 0]},
                      opening, views, places, sounds, mill(), candle(), ashes(), {"template": "templates/Scenery/LanternLit.prefab", "name": "Lantern", "position": list(LANTERN)},
                      wolf, ember, interface(), thing("People", children=[point("Miller", 2000201, MILLER, (1, 0, 4.6), 215), point("Daughter", 2000202, DAUGHTER, (2.6, 0, 3.2), 235, tag="Player"),
                                                                   point("Stranger", 2000606, STRANGER, (-12, 0, -1.5), 75)]), last_night()]}


if __name__ == "__main__":
    for name, made in ((SPEECH, speech()), (AIR, air_line()), ("TavPrefabs/UI/Windows/ImageDialog.prefab", expression()),
                       ("TavPrefabs/UI/DialogUI.prefab", dialog_panel()), ("TavPrefabs/UI/BlackScreenUI.prefab", black_screen()),
                       ("TavPrefabs/Plots/OldRoad.prefab", old_road()), ("TavPrefabs/Plots/Blaze.prefab", blaze())):
        write("templates/" + name, made)
    write("scenes/LastNight.json", mill_scene())
