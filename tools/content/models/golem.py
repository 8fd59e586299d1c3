"""A golem of mossy stones held together by a light inside, 2.5 m tall."""
from . import biped
from .shapes import Model

# Stones, the paler and the darker of them, what grows or lies on top, and the light inside.
MOSSY = {"STONE": (0.47, 0.45, 0.42), "PALE": (0.58, 0.55, 0.5), "DARK": (0.33, 0.32, 0.32), "TOP": (0.36, 0.48, 0.22), "GLOW": (0.45, 0.95, 1.0)}


def build(look=MOSSY, dress=None):
    """`dress` adds what only one of them wears. Nothing of it changes a fight: it reaches no higher than the head."""
    stone, pale, dark, top, glow = (look[part] for part in ("STONE", "PALE", "DARK", "TOP", "GLOW"))
    model = Model(7)
    biped.bones(model, hip=0.95, waist=1.2, neck=(0, 1.98, 0.16), shoulder=(0.62, 1.85, 0), elbow=(0.86, 1.32, 0),
                hand=(0.9, 0.82, 0.05), leg=(0.26, 0.88, 0), knee=(0.3, 0.5, 0.02))

    model.rock((0, 0.93, 0), (0.72, 0.42, 0.56), dark, "Hips", 7)
    model.rock((0, 1.2, 0.02), (0.42, 0.34, 0.36), glow, "Spine", 6)
    model.rock((0, 1.62, 0.0), (1.16, 0.74, 0.8), stone, "Spine", 8)
    model.rock((0.28, 1.5, 0.3), (0.46, 0.42, 0.3), pale, "Spine")
    model.rock((-0.27, 1.52, 0.31), (0.44, 0.46, 0.28), stone, "Spine")
    model.rock((0, 1.3, 0.28), (0.34, 0.26, 0.26), dark, "Spine")
    model.rock((-0.16, 1.97, -0.14), (0.62, 0.16, 0.46), top, "Spine", 7)
    model.rock((0.36, 1.94, -0.06), (0.36, 0.14, 0.3), top, "Spine", 7)
    model.block((0.01, 1.62, 0.43), (0.07, 0.3, 0.04), glow, "Spine", (-6, 0, 14))

    model.rock((0, 2.12, 0.24), (0.44, 0.44, 0.44), pale, "Head", 7)
    model.rock((0, 2.0, 0.36), (0.34, 0.16, 0.26), stone, "Head", 6)
    model.block((0.0, 2.22, 0.44), (0.4, 0.08, 0.12), dark, "Head", (8, 0, 0))
    model.block((0.09, 2.14, 0.455), (0.085, 0.05, 0.04), glow, "Head", (0, 0, 12))
    model.block((-0.09, 2.14, 0.455), (0.085, 0.05, 0.04), glow, "Head", (0, 0, -12))
    model.rock((0.03, 2.35, 0.16), (0.34, 0.12, 0.3), top, "Head", 7)

    for side, sign in (("R", 1), ("L", -1)):
        model.rock((0.74 * sign, 1.86, 0), (0.56, 0.52, 0.56), pale if sign > 0 else stone, "Arm" + side, 7)
        model.rock((0.8 * sign, 1.5, 0.01), (0.3, 0.4, 0.3), dark, "Arm" + side)
        model.rock((0.86 * sign, 1.31, 0.01), (0.18, 0.18, 0.18), glow, "ForeArm" + side)
        model.rock((0.9 * sign, 1.06, 0.03), (0.44, 0.5, 0.44), stone, "ForeArm" + side, 7)
        model.rock((0.92 * sign, 0.7, 0.06), (0.46, 0.4, 0.48), pale if sign < 0 else stone, "Hand" + side, 7)
        for x, z in ((0.82, 0.26), (0.95, 0.28), (1.06, 0.22)):
            model.rock((x * sign, 0.64, z), (0.14, 0.22, 0.18), dark, "Hand" + side, 5)
        model.rock((0.28 * sign, 0.7, 0.01), (0.38, 0.42, 0.4), stone, "Leg" + side, 7)
        model.rock((0.3 * sign, 0.49, 0.03), (0.17, 0.16, 0.17), glow, "Shin" + side)
        model.rock((0.31 * sign, 0.28, 0.02), (0.44, 0.4, 0.46), pale, "Shin" + side, 7)
        model.rock((0.32 * sign, 0.08, 0.1), (0.46, 0.17, 0.6), dark, "Shin" + side, 7)
    if dress:
        dress(model, look)
    return model.scaled(1.3)


def animate(model):
    guard = {"ArmR": (-10, 0, 6), "ForeArmR": (-24, 0, 0), "ArmL": (-10, 0, -6), "ForeArmL": (-24, 0, 0)}

    def both(right):
        """The left arm does the same, mirrored."""
        made = {}
        for bone, keys in right.items():
            made[bone + "R"] = keys
            made[bone + "L"] = [(time, x, -y, -z) for time, x, y, z in keys]
        return made

    smash = both({"Arm": [(0, -10, 0, 6), (0.42, -196, 0, 8), (0.54, -66, 0, -12), (0.74, -60, 0, -10),
                          (1, -10, 0, 6)],
                  "ForeArm": [(0, -24, 0, 0), (0.42, -34, 0, 0), (0.54, -6, 0, 0), (0.74, -8, 0, 0), (1, -24, 0, 0)]})
    smash.update({"Spine": [(0, 2, 0, 0), (0.42, -20, 0, 0), (0.54, 44, 0, 0), (0.74, 42, 0, 0), (1, 2, 0, 0)],
                  "Head": [(0, 0, 0, 0), (0.42, 6, 0, 0), (0.54, -30, 0, 0), (0.74, -28, 0, 0), (1, 0, 0, 0)]})
    sweep = {"Spine": [(0, 2, 0, 0), (0.26, 6, 56, 0), (0.42, 16, -44, 0), (0.6, 10, -56, 0), (0.74, 16, 46, 0),
                       (1, 2, 0, 0)],
             "Head": [(0, 0, 0, 0), (0.26, 0, -36, 0), (0.42, -8, 30, 0), (0.6, 0, 36, 0), (0.74, -8, -30, 0),
                      (1, 0, 0, 0)],
             "ArmR": [(0, -10, 0, 6), (0.26, -40, 0, 70), (0.42, -72, 0, 10), (0.74, -10, 0, 20), (1, -10, 0, 6)],
             "ArmL": [(0, -10, 0, -6), (0.42, 10, 0, -20), (0.6, -40, 0, -70), (0.74, -72, 0, -10), (1, -10, 0, -6)],
             "ForeArmR": [(0, -24, 0, 0), (0.42, -14, 0, 0), (1, -24, 0, 0)],
             "ForeArmL": [(0, -24, 0, 0), (0.74, -14, 0, 0), (1, -24, 0, 0)]}
    made = biped.clips(model, stride=0.8, speed=3, heavy=1, attack=smash, attack_length=1.5, skill=sweep, skill_length=1.9,
                       hit=0.8, skill_hits=(0.8, 1.38), guard=guard)
    fall_apart(made, both)
    return made


def fall_apart(made, both):
    """What held the stones together has gone: he sinks to his knees, and they come down one after the other."""
    made.list = [clip for clip in made.list if clip["name"] != "Death"]
    turns = both({"Arm": [(0, -10, 0, 6), (0.3, 10, 0, 16), (0.46, 6, 0, 30), (0.66, 0, 20, 78), (0.72, 0, 20, 70), (0.78, 0, 20, 78), (1, 0, 20, 78)],
                  "ForeArm": [(0, -24, 0, 0), (0.3, -10, 0, 0), (0.66, -14, 0, 8), (1, -14, 0, 8)],
                  "Leg": [(0, 0, 0, 4), (0.3, -46, 6, 8), (0.52, -84, 16, 8), (1, -84, 16, 8)],
                  "Shin": [(0, 0, 0, 0), (0.3, 70, 0, 0), (0.52, 30, 0, 0), (0.6, 4, 0, 0), (1, 4, 0, 0)]})
    turns.update({"Spine": [(0, 2, 0, 0), (0.12, -14, 0, 0), (0.4, 16, 0, 4), (0.6, 28, 0, 12), (0.68, 22, 0, 12), (1, 24, 0, 12)],
                  "Head": [(0, 0, 0, 0), (0.12, -16, 0, 0), (0.4, 30, 0, 0), (0.6, 40, 0, 0), (0.8, 130, 20, 20), (0.9, 165, 24, 26), (1, 170, 24, 26)]})
    drop = {"Hips": [(0, 0, 0, 0), (0.12, 0, 0, -0.06), (0.34, 0, -0.4, 0), (0.52, 0, -0.86, 0), (0.57, 0, -0.82, 0), (0.62, 0, -0.86, 0), (1, 0, -0.86, 0)],
            "Spine": [(0, 0, 0, 0), (0.46, 0, 0, 0), (0.6, 0.05, -0.42, 0.12), (0.66, 0.05, -0.38, 0.12), (0.72, 0.05, -0.42, 0.12), (1, 0.05, -0.42, 0.12)],
            "Head": [(0, 0, 0, 0), (0.56, 0, 0, 0), (0.72, 0.2, -0.7, 0.75), (0.78, 0.22, -0.62, 0.95), (0.84, 0.24, -0.72, 1.1), (1, 0.26, -0.72, 1.2)]}
    for side, out in (("R", 1), ("L", -1)):
        drop["Arm" + side] = [(0, 0, 0, 0), (0.42, 0, 0, 0), (0.66, 0.42 * out, -0.8, 0.2), (0.72, 0.46 * out, -0.72, 0.2), (0.78, 0.5 * out, -0.8, 0.2),
                              (1, 0.5 * out, -0.8, 0.2)]
    made.add("Death", 1.3, turns, drop, [(0.4, "OnActorActionAudio", CRUMBLE), (1.3, "OnActorDead")])


CRUMBLE = 2016  # of the table "audio"


RADIUS, HEIGHT, GLOSS = 0.9, 2.5, 0.12
PLACES = {"Head_Bone": "Head", "Body_Bone": "Spine", "Launch": "HandR"}
