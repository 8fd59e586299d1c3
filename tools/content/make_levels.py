#!/usr/bin/env python3
"""Makes what levels add to their scenes: content/templates/TavPrefabs/BattleLevel/ holds the team's paths, the places of its
enemies, the views of the camera and the walls round a boss."""
import json
import math
import pathlib

from stair import climb

CONTENT = pathlib.Path(__file__).parents[2] / "content"
# Low enough to look along the way; turned, so that who stands last stands beside the skill buttons and not below them.
VIEW = {"_distance": -15, "_height": 9.6, "_rotationUpAndDwon": 33, "_rotationLeftAndRight": -32}
FAR_VIEW = {"_distance": -16.5, "_height": 8.2, "_rotationUpAndDwon": 26, "_rotationLeftAndRight": -32}  # of levels beside something worth seeing
NEAR_VIEW = {"_distance": -10.4, "_height": 9.2, "_rotationUpAndDwon": 41, "_rotationLeftAndRight": -52}  # of the first fight, which two begin: from the side, so that neither hides whom they fight
# Each thief's way: places along the road and to its right. Whoever is after him comes there, too.
THIEVES = [[(66, 10), (58, 4), (50, -3), (44, -12)], [(66, -10), (56, -7), (52, 3), (62, 12)]]
BOSS_VIEW = {"_distance": -16, "_height": 8.5, "_rotationUpAndDwon": 19, "_rotationLeftAndRight": 0}


def node(name, position=None, turn=0.0, children=None, components=None, tag=None):
    result = {"name": name}
    if tag:
        result["tag"] = tag
    if position:
        result["position"] = [round(part, 2) for part in position]
    if turn:
        result["rotation"] = [0, round(turn, 1), 0]
    if components:
        result["components"] = components
    if children:
        result["children"] = children
    return result


class Way:
    """A line along z through a scene: its places, and where they look."""

    def __init__(self, bend, climb=lambda z: 0):
        self.bend, self.climb = bend, climb

    def at(self, z, right=0.0):
        turn = math.radians(self.turn(z))
        return [self.bend(z) + right * math.cos(turn), self.climb(z), z - right * math.sin(turn)]

    def turn(self, z):
        return math.degrees(math.atan(self.bend(z + 0.5) - self.bend(z - 0.5)))


def make_paths(way, sections, name="path_list"):
    """Each section is a list of stops along the way; the team forms up at the first and at the last."""
    paths = []
    for i, stops in enumerate(sections):
        points = [{"WPGo": f"Point{k}", "NeedFormation": k in (0, len(stops) - 1)} for k in range(len(stops))]
        paths.append(node(f"Path{i}", components=[{"type": "WayPointsBehaviour", "PathName": f"Path{i}",
                                                    "WayPointsList": points}],
                          children=[node(f"Point{k}", way.at(z), way.turn(z)) for k, z in enumerate(stops)]))
    return node(name, children=paths,
                components=[{"type": "BattlePathsBehaviour", "Paths": [path["name"] for path in paths]}])


def make_rows(way, z):
    """Five rows of seven places; levels count them from 1, from the left of the front row."""
    return [node(str(i + 1), way.at(z + 2.5 * (i // 7), 1.8 * (i % 7 - 3)), 180 + way.turn(z)) for i in range(35)]


def make_enemies(way, fights, boss=None):
    children, objects, sections = [], [], []
    for i, z in enumerate(fights):
        places = make_rows(way, z)
        name = f"Section{i}"
        children.append(node(name, children=places + [node("Direction", way.at(z), 180 + way.turn(z))], components=[
            {"type": "TavAux.EnemyLocators", "Section": i, "Locators": [place["name"] for place in places],
             "ReferenceTrans": "Direction"}], tag="Enemy"))
        objects.append(name)
        sections.append({"Mode": "BattleMode_A"})
    if boss:
        i = len(fights)
        for name, tag, forward, right in (("Boss", "Boss", 0, 0), ("Left", "Enemy", -2, -4), ("Right", "Enemy", -2, 4)):
            locators = {"type": "TavAux.EnemyLocators", "Section": i}
            parts = []
            if tag == "Boss":
                locators["ReferenceTrans"] = "Direction"
                parts = [node("Direction")]
            children.append(node(name, way.at(boss + forward, right), 180 + way.turn(boss), parts, [locators], tag))
            objects.append(name)
        sections.append({"Mode": "BattleMode_B"})
        children.append(node("teamCenterLocator", way.at(boss - 7), way.turn(boss)))
    return node("enemy_locations", children=children, components=[
        {"type": "TavAux.EnemyLocations", "TotalSections": len(sections), "Locations": objects, "Sections": sections}])


def make_view(name, following, position=None, size=None):
    parts = [{"type": "TavAux.CameraTriggerBehaviour", "ViewType": "FollowSingleTarget", "UpdateMode": "Immediate",
              "Following": following}]
    if size:
        # Glides behind the team's centre, and then goes round the boss with it.
        parts[0].update({"UpdateMode": "Interpolated", "Target": "../enemy_locations/teamCenterLocator", "ArriveSwitchImmediate": True,
                         "FollowingPosSmoothFactor": 1.5, "FollowingRotSmoothFactor": 1.5})
        parts.append({"type": "Engine.BoxCollider", "isTrigger": True, "isStatic": True, "size": size})
    return node(name, position, components=parts)


def make_wall(name, position, turn):
    return node(name, position, turn, components=[
        {"type": "AirWall"}, {"type": "Engine.BoxCollider", "isTrigger": True, "size": [1, 4, 14], "center": [0, 2, 0]}])


def make_walls(way, boss, behind=3.3):
    """They end the team's way round the boss as far from him on one side as on the other, though the way bends."""
    turn = math.radians(way.turn(boss))
    walls = []
    for name, right in (("WallLeft", -9), ("WallRight", 9)):
        x, y, z = way.at(boss, right)
        walls.append(make_wall(name, [x + behind * math.sin(turn), y, z + behind * math.cos(turn)], 90 + way.turn(boss)))
    return walls


def save(name, children):
    path = CONTENT / f"templates/TavPrefabs/BattleLevel/{name}.prefab"
    path.parent.mkdir(parents=True, exist_ok=True)
    lines = ",\n  ".join(json.dumps(child) for child in children)
    path.write_text(f'{{"name": "{name}", "children": [\n  {lines}\n]}}\n')


def make_forest(name="Forest", *more, view=VIEW, skipped=0):
    """Two fights on the way through the woods, and a clearing behind them where some levels have a boss. Who skips one begins behind it."""
    way = Way(lambda z: math.sin(z * 0.055) * 4)
    boss = 80
    save(name, [
        make_paths(way, [(2, 10, 18), (26, 36, 44), (54, 62, 70)][skipped:]),
        make_enemies(way, (27, 53)[skipped:], boss),
        make_view("maincamera_position", view),
        make_view("splashCamera_position", view),
        make_view("camera_trigger_1", BOSS_VIEW, way.at(69), [24, 4, 2]),
        *make_walls(way, boss), *more])


def make_walk(name, kind, way, places, **fields):
    """A path of somebody who walks alone: places along the way and to its right."""
    return node(name, components=[{"type": kind, "WayPointsList": [{"WPGo": f"Point{i}"} for i in range(len(places))], **fields}],
                children=[node(f"Point{i}", way.at(*place)) for i, place in enumerate(places)])


def block(name, position, scale, mesh="models/Box", material="materials/Crate"):
    look = {"type": "Engine.MeshRenderer", "sharedMesh": f"{mesh}.mesh", "sharedMaterials": [f"{material}.mat"]}
    return {**node(name, position, components=[look]), "scale": scale}


def make_cart(name, way, z, right, turn, load):
    """It stands where its guards were caught, on its wheels, with what it carries."""
    wheels = [{**block(f"Wheel{i}", [x, 0.54, z], [0.45, 0.45, 0.45], "scenery/Cog", "scenery/Scenery"), "rotation": [0, 0, 90]}
              for i, (x, z) in enumerate(((-0.88, -0.85), (1.02, -0.85), (-0.88, 0.85), (1.02, 0.85)))]
    wheels += [block(name, [0, height, z], size) for z in (-0.85, 0.85)
               for name, height, size in (("Axle", 0.54, [1.9, 0.14, 0.14]), ("Bolster", 0.74, [1.3, 0.3, 0.22]))]
    goods = [block(f"Load{i}", [x, 1.35 + height / 2, z], [0.7, height, 0.7], material=f"materials/{load}")
             for i, (x, z, height) in enumerate(((-0.4, -0.8, 0.6), (0.4, -0.7, 0.8), (-0.35, 0.1, 0.9), (0.42, 0.2, 0.55), (0, 0.95, 0.7)))]
    return node(name, way.at(z, right), way.turn(z) + turn, [
        block("Floor", [0, 0.95, 0], [1.7, 0.16, 2.9]), block("Left", [-0.85, 1.2, 0], [0.1, 0.45, 2.9]),
        block("Right", [0.85, 1.2, 0], [0.1, 0.45, 2.9]), block("Shaft", [0, 0.8, 2.3], [0.12, 0.12, 1.9]),
        block("Shade", [0, 0.03, 0], [3.4, 1, 4.6], "models/Plane", "materials/Shade"), *wheels, *goods])


def make_barrier(way, z):
    """A trunk between two posts across the way, which swings aside once the fight before it is won."""
    hinge = node("Hinge", [-4.5, 0, 0], children=[block("Trunk", [4.5, 1.1, 0], [9, 0.35, 0.35]),
                                                  block("Shade", [4.5, 0.03, 0.2], [10.5, 1, 1.6], "models/Plane", "materials/Shade")])
    posts = [block(f"Post{i}", [x, height / 2, 0.35 * i], [0.5, height, 0.5]) for i, (x, height) in enumerate(((-4.6, 1.9), (4.3, 1.5)))]
    return node("Barrier", way.at(z), way.turn(z), [hinge, *posts], [{"type": "Engine.Animator", "controller": "models/Barrier.animator"}])


def make_trail(name="Trail", *more, view=VIEW):
    """Three fights without a boss, for all who need more than a way: thieves, a walker, heroes who come from the other end."""
    way = Way(lambda z: math.sin(z * 0.055) * 4)
    thieves = [make_walk(f"Thief{i}", "ThiefWayPointsBehaviour", way, places) for i, places in enumerate(THIEVES)]
    scenes = {"type": "BattleAnimatorManager", "AnimatorList": [
        {"EndAnimatorDataList": [{"Anim": "../Barrier", "Trigger": "Open"}], "EndBattleWiatTime": 1}]}
    opposite = make_paths(way, [(46, 38, 30)], "crusade_path_list")
    for point in opposite["children"][0]["children"]:
        point["rotation"] = [0, round(point.get("rotation", [0, 0, 0])[1] + 180, 1), 0]
    save(name, [
        make_paths(way, [(2, 10, 18), (26, 36, 44), (54, 62, 70)]),
        opposite,
        make_enemies(way, (27, 53, 79)),
        node("thief_path_list", children=thieves, components=[{"type": "ThiefPathsBehaviour", "Paths": [path["name"] for path in thieves]}]),
        make_walk("stratagem_path_list", "StratagemWayPointsBehaviour", way, [(z, 6) for z in range(6, 47, 10)]),
        make_barrier(way, 34),
        node("Battle_Animatior_Manager", components=[scenes]),
        make_view("maincamera_position", view),
        make_view("splashCamera_position", view), *more])


def make_stair():
    """Three fights, each on a landing of the Long Stair, as far from each other as on a trail. The team walks in a slight curve, as it does
    there: on a straight line the same fights are lost more often."""
    way = Way(lambda z: math.sin((z - 14) * math.pi / 26) * 1.13, climb)
    save("Stair", [
        make_paths(way, [(2, 10, 18), (26, 36, 44), (54, 62, 70)]),
        make_enemies(way, (27, 53, 79)),
        make_view("maincamera_position", VIEW),
        make_view("splashCamera_position", VIEW)])


def make_mill(distance):
    """Wheels round the boss, who is that far before the team's centre: they go round with the team, and turn as it does."""
    cogs = []
    for i in range(5):
        angle = math.radians(72 * i + 36)
        cogs.append(node(f"Cog{i}", [5.2 * math.sin(angle), 0.02, 5.2 * math.cos(angle)], components=[
            {"type": "Engine.MeshRenderer", "sharedMesh": "scenery/Cog.mesh", "sharedMaterials": ["scenery/Scenery.mat"]}]))
    return node("Mill", [0, 0, distance], children=cogs, components=[
        {"type": "Engine.Animator", "controller": "models/Mill.animator"}, {"type": "GargoyleAnimationController"}])


def make_chanter(name, position, turn):
    """He calls on the powers behind the boss, and falls with him."""
    return {"name": name, "template": "templates/Models/Acolyte.prefab", "position": position, "rotation": [0, round(turn, 1), 0],
            "components": [{"type": "BossSummonAnimationController"}]}


def make_lair():
    """The clearing alone: whoever comes here fights its boss at once."""
    way = Way(lambda z: math.sin(z * 0.055) * 4)
    boss = 80
    enemies = make_enemies(way, (), boss)
    enemies["children"][-1]["children"] = [make_mill(7)]
    save("Lair", [
        make_paths(way, [(54, 62, 70)]),
        enemies,
        make_chanter("ChanterLeft", way.at(boss + 7, -6.5), 140 + way.turn(boss)),
        make_chanter("ChanterRight", way.at(boss + 7, 6.5), 220 + way.turn(boss)),
        make_view("maincamera_position", VIEW),
        make_view("splashCamera_position", VIEW),
        make_view("camera_trigger_1", BOSS_VIEW, way.at(69), [24, 4, 2]),
        *make_walls(way, boss)])


def make_ring():
    """A boss in the middle of the road, where a battle server has him: at the origin, with teams on all sides."""
    view = {"_distance": -17, "_height": 12, "_rotationUpAndDwon": 26, "_rotationLeftAndRight": 0}
    save("Ring", [
        node("enemy_locations", children=[node("teamCenterLocator", [0, 0, -7])]),
        make_view("maincamera_position", view),
        make_view("camera_trigger_1", view)])


def make_duel():
    """Two teams face each other across the road."""
    view = node("maincamera_position", [0, 11, -14.5], components=[
        {"type": "TavAux.CameraTriggerBehaviour", "ViewType": "Static", "UpdateMode": "Immediate"}])
    view["rotation"] = [36, 0, 0]
    save("Duel", [node("enemy_locations", children=[node("teamCenterLocator", [0, 0, 0])]), view])


if __name__ == "__main__":
    make_forest()
    make_forest("Ford", view=NEAR_VIEW)
    make_forest("OldRoad", {"template": "templates/TavPrefabs/Plots/OldRoad.prefab"})
    make_forest("Den", skipped=1)
    make_ring()
    make_duel()
    make_trail()
    make_trail("Sight", view=FAR_VIEW)
    road = Way(lambda z: math.sin(z * 0.055) * 4)
    for load, color in (("Coin", [1, 0.78, 0.3, 1]), ("Book", [0.55, 0.2, 0.18, 1]), ("Herb", [0.3, 0.62, 0.28, 1]), ("Dust", [0.5, 0.42, 0.9, 1]), ("Flour", [0.93, 0.91, 0.86, 1])):
        look = {"shader": "Scene/Lit", "values": {"_Color": color, "_Gloss": 0.3}}
        (CONTENT / f"materials/Load{load}.mat").write_text(json.dumps(look) + "\n")
        make_trail(load + "Cart", make_cart("Cart", road, 29.5, 5.6, 24, "Load" + load))
    make_lair()
    make_stair()
