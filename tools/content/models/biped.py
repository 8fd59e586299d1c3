"""What walks on two legs shares its bones and most of its movements."""
from . import gait
from .clips import Clips, swing

LEGS = ("LegR", "ShinR", "LegL", "ShinL")


GROWN = 1.2  # the body that is seen beside the one that the rules know


def seen_from_above(model):
    """Heads and weapons tell who somebody is."""
    model.swell("Head", 1.35)
    model.swell("HandR", 1.3)
    model.swell("HandL", 1.3)
    return model


def bones(model, hip, waist, neck, shoulder, elbow, hand, leg, knee):
    model.bone("Hips", None, (0, hip, 0))
    model.bone("Spine", "Hips", (0, waist, 0))
    model.bone("Head", "Spine", neck)
    model.pair("Arm", "Spine", shoulder)
    model.pair("ForeArm", "Arm{}", elbow)
    model.pair("Hand", "ForeArm{}", hand)
    model.pair("Leg", "Hips", leg)
    model.pair("Shin", "Leg{}", knee)


def clips(model, stride, speed, heavy, attack, attack_length, skill, skill_length, hit, skill_hits, guard, extra=None, lifted=()):
    """`lifted` has the turn of each hand in which it holds a weapon up when its arm is raised. `stride` is the seconds of a running step pair, at `speed` metres a second; `heavy` (0 to 1) makes it sway and stoop. Attack and skill
    are turns of the upper body with the moments at which they strike; `guard` is how it holds its arms."""
    made = Clips(model)
    extra = extra or {}
    hip = 0.03 + 0.05 * heavy

    def held(bone, *moves):
        """The guard of a bone, with what is added to it at some moments."""
        base = guard.get(bone, (0, 0, 0))
        return [(time, *(a + b for a, b in zip(base, turn))) for time, *turn in moves]

    breath = 2 + 3 * heavy
    arms = [bone for bone in guard if bone not in LEGS]
    idle = {bone: held(bone, (0, 0, 0, 0), (0.5, breath, 0, breath if bone[-1] == "R" else -breath), (1, 0, 0, 0))
            for bone in arms}
    idle.update({"Spine": [(0, 2, 0, 0), (0.5, 4 + breath, 0, 0), (1, 2, 0, 0)],
                 "Head": [(0, 0, 0, 0), (0.3, -3, 8, 0), (0.7, -3, -8, 0), (1, 0, 0, 0)],
                 "LegR": [(0, -4, 8, 4), (1, -4, 8, 4)], "LegL": [(0, 3, -8, -4), (1, 3, -8, -4)],
                 "ShinR": [(0, 4, 0, 0), (1, 4, 0, 0)], "ShinL": [(0, 4, 0, 0), (1, 4, 0, 0)]})
    idle.update(extra.get("Idle", {}))
    made.add("Idle", 2 + heavy, idle, {"Hips": [(0, 0, 0, 0), (0.5, 0, -hip / 2, 0), (1, 0, 0, 0)]}, loop=True)

    reach = 42 - 14 * heavy
    # Deepest on a foot that carries, highest between two of them, and never on stretched knees.
    low, high = -0.05 - hip, hip / 2 - 0.05
    bounce = [(0, 0, low, 0), (0.25, 0, high, 0), (0.5, 0, low, 0), (0.75, 0, high, 0), (1, 0, low, 0)]
    run = {"Spine": swing(8, 0.5, 0, 1), "Head": swing(-6, 0.5, 0, 1)}
    for side, phase in (("R", 0.18), ("L", 0.68)):
        run["Leg" + side], run["Shin" + side] = gait.legs(model, {}, {"Hips": bounce}, "Leg" + side, "Shin" + side,
                                                          stride, speed, phase)
    run["Spine"] = [(time, 14 - 4 * heavy, y, 0) for time, _, y, _ in run["Spine"]]
    for side, phase in (("R", 0.75), ("L", 0.25)):
        base = guard.get("Arm" + side, (0, 0, 0))
        run["Arm" + side] = [(time, base[0] / 2 + x, base[1] / 2, base[2]) for time, x, _, _ in
                             swing(reach * 0.8, phase)]
        run["ForeArm" + side] = [(time, -55, 0, 0) for time in (0, 1)]
        # The weapon keeps its direction while the arm swings.
        if "Hand" + side in guard:
            tilt = sum(guard.get(bone + side, (0,))[0] for bone in ("Arm", "ForeArm", "Hand"))
            run["Hand" + side] = [(time, tilt + 55 - x, 0, guard["Hand" + side][2]) for time, x, _, _ in run["Arm" + side]]
    run.update(extra.get("Run", {}))
    made.add("Run", stride, run, {"Hips": bounce}, loop=True)

    stand = {"LegR": [(0, -4, 8, 4), (0.35, 14, 8, 6), (0.5, -30, 0, 4), (0.75, -30, 0, 4), (1, -4, 8, 4)],
             "ShinR": [(0, 4, 0, 0), (0.35, 4, 0, 0), (0.5, 30, 0, 0), (0.75, 30, 0, 0), (1, 4, 0, 0)],
             "LegL": [(0, 3, -8, -4), (0.35, -12, -8, -6), (0.5, 24, -4, -4), (0.75, 24, -4, -4), (1, 3, -8, -4)],
             "ShinL": [(0, 4, 0, 0), (0.35, 20, 0, 0), (0.5, 12, 0, 0), (0.75, 12, 0, 0), (1, 4, 0, 0)]}
    lunge = {"Hips": [(0, 0, 0, 0), (0.35, 0, -0.03, -0.06), (0.5, 0, -0.09, 0.16), (0.75, 0, -0.09, 0.16),
                      (1, 0, 0, 0)]}
    made.add("Attack", attack_length, {**stand, **attack}, lunge, [(hit, "OnAttackAnimationEvent")])
    calls = [(skill_hits[0], "OnAttackAnimationEvent")]
    calls += [(time, "OnMultiAttackAnimationEvent") for time in skill_hits[1:]]
    made.add("Skill", skill_length, {**stand, **skill}, lunge, calls)
    rounds = attack_length / stride
    legs = {bone: gait.onwards(run[bone], rounds) for bone in LEGS}
    made.add("RunAttack", attack_length, {**attack, **legs}, {"Hips": gait.onwards(bounce, rounds)},
             [(0, "OnActorHitRunStart"), (hit, "OnAttackAnimationEvent"), (attack_length, "OnActorHitRunEnd")])

    def brief(bone, *turn):
        """There at once, and slowly back."""
        return held(bone, (0, 0, 0, 0), (0.14, *turn), (0.42, *(part * 0.85 for part in turn)), (1, 0, 0, 0))

    made.add("BeHit", 0.5, {"Spine": brief("Spine", -42 + 20 * heavy, 30, 0), "Head": brief("Head", -26, 20, 0),
                            "ArmR": brief("ArmR", 46, 0, 56), "ArmL": brief("ArmL", 46, 0, -56),
                            "LegR": brief("LegR", 34, 0, 4), "LegL": brief("LegL", -30, 0, -4),
                            "ShinL": brief("ShinL", 40, 0, 0)},
             {"Hips": [(0, 0, 0, 0), (0.25, 0, -0.04, -0.1), (1, 0, 0, 0)]})  # shots aim at what hangs on them: they stay where they are

    # Weapons up, twice, with a hop.
    cheer = {"Spine": [(0, 2, 0, 0), (0.16, 14, 0, 0), (0.32, -12, 0, 0), (0.5, -6, 6, 0), (0.64, -13, 0, 0), (0.82, -8, 0, 0), (1, 2, 0, 0)],
             "Head": [(0, 0, 0, 0), (0.16, 12, 0, 0), (0.32, -22, 0, 0), (0.82, -18, 0, 0), (1, 0, 0, 0)],
             "LegR": [(0, -4, 8, 4), (0.16, -34, 8, 6), (0.32, 0, 8, 8), (0.5, -14, 8, 6), (0.64, 0, 8, 8), (1, -4, 8, 4)],
             "ShinR": [(0, 4, 0, 0), (0.16, 52, 0, 0), (0.32, 4, 0, 0), (0.5, 22, 0, 0), (0.64, 4, 0, 0), (1, 4, 0, 0)],
             "LegL": [(0, 3, -8, -4), (0.16, -28, -8, -6), (0.32, 2, -8, -8), (0.5, -10, -8, -6), (0.64, 2, -8, -8), (1, 3, -8, -4)],
             "ShinL": [(0, 4, 0, 0), (0.16, 48, 0, 0), (0.32, 4, 0, 0), (0.5, 20, 0, 0), (0.64, 4, 0, 0), (1, 4, 0, 0)]}
    for side, out in (("R", 1), ("L", -1)):
        up = side in dict(lifted)
        for bone, high, low in (("Arm", (-168, 0, 8 * out), (-140, 0, 14 * out)) if up else ("Arm", (-40, 0, 34 * out), (-30, 0, 26 * out)),
                                ("ForeArm", (-6, 0, 0), (-34, 0, 0)) if up else ("ForeArm", (-96, 0, 0), (-90, 0, 0))):
            rest = guard.get(bone + side, (0, 0, 0))
            cheer[bone + side] = [(0, *rest), (0.16, *rest), (0.32, *high), (0.5, *low), (0.64, *high), (0.82, *high), (1, *rest)]
        if up:
            rest, turn = guard.get("Hand" + side, (0, 0, 0)), dict(lifted)[side]
            lean = 14 * out if turn > 90 else 0  # the lower end of a long one passes beside the body
            cheer["Hand" + side] = [(0, *rest), (0.16, *rest), (0.32, turn, 0, lean), (0.82, turn, 0, lean), (1, *rest)]
    made.add("Cheer", 1.5, cheer, {"Hips": [(0, 0, 0, 0), (0.16, 0, -0.14, 0), (0.32, 0, 0.07, 0), (0.5, 0, -0.05, 0), (0.64, 0, 0.04, 0),
                                            (0.82, 0, 0, 0), (1, 0, 0, 0)]})

    reel = {"Spine": [(0, 16, 0, 8), (0.25, 20, 10, 0), (0.5, 16, 0, -8), (0.75, 20, -10, 0), (1, 16, 0, 8)],
            "Head": [(0, 20, 0, 14), (0.25, 26, 20, 0), (0.5, 20, 0, -14), (0.75, 26, -20, 0), (1, 20, 0, 14)],
            "ArmR": [(0, 6, 0, 10), (0.5, -8, 0, 16), (1, 6, 0, 10)],
            "ArmL": [(0, -8, 0, -16), (0.5, 6, 0, -10), (1, -8, 0, -16)],
            "LegR": [(0, -8, 10, 8), (1, -8, 10, 8)], "LegL": [(0, -8, -10, -8), (1, -8, -10, -8)],
            "ShinR": [(0, 20, 0, 0), (1, 20, 0, 0)], "ShinL": [(0, 20, 0, 0), (1, 20, 0, 0)]}
    made.add("Stun", 1.8, reel, {"Hips": [(0, 0, -0.05, 0), (1, 0, -0.05, 0)]}, loop=True)

    ground = -model.bones["Hips"][1][1]
    rise = {bone: held(bone, (0, 20, 0, 0), (0.55, 12, 0, 0), (1, 0, 0, 0)) for bone in arms}
    rise.update({"Spine": [(0, 62, 0, 0), (0.45, 48, 0, 0), (0.8, -6, 0, 0), (1, 2, 0, 0)],
                 "Head": [(0, 34, 0, 0), (0.5, 20, 0, 0), (0.8, -14, 0, 0), (1, 0, 0, 0)],
                 "LegR": [(0, -95, 10, 4), (0.4, -80, 10, 4), (0.8, -4, 8, 4), (1, -4, 8, 4)],
                 "ShinR": [(0, 110, 0, 0), (0.4, 90, 0, 0), (0.8, 4, 0, 0), (1, 4, 0, 0)],
                 "LegL": [(0, -20, -10, -4), (0.4, -14, -10, -4), (0.8, 3, -8, -4), (1, 3, -8, -4)],
                 "ShinL": [(0, 105, 0, 0), (0.4, 84, 0, 0), (0.8, 4, 0, 0), (1, 4, 0, 0)]})
    made.add("Birth", 0.9, rise,
             {"Hips": [(0, 0, ground * 0.44, 0), (0.4, 0, ground * 0.36, 0), (0.8, 0, 0.01, 0), (1, 0, 0, 0)]},
             [(0.8, "OnActorBirth")])

    fall = {"Hips": [(0, 0, 0, 0), (0.25, 4, 0, 0), (0.6, -82, 6, 0), (0.7, -86, 6, 0), (1, -86, 6, 0)],
            "Spine": held("Spine", (0, 0, 0, 0), (0.25, 16, 0, 0), (0.5, 10, 0, 0), (0.7, -4, 0, 0), (1, -2, 0, 0)),
            "Head": [(0, 0, 0, 0), (0.25, 24, 0, 0), (0.6, 14, 0, 0), (0.7, -8, 10, 0), (1, -4, 16, 0)],
            "ArmR": held("ArmR", (0, 0, 0, 0), (0.4, -20, 0, 30), (0.7, 4, 0, 50), (1, 4, 0, 50)),
            "ArmL": held("ArmL", (0, 0, 0, 0), (0.4, -20, 0, -30), (0.7, 4, 0, -50), (1, 4, 0, -50)),
            "LegR": [(0, -4, 8, 4), (0.25, -40, 8, 4), (0.6, -16, 8, 8), (1, -2, 8, 10)],
            "ShinR": [(0, 4, 0, 0), (0.25, 70, 0, 0), (0.6, 24, 0, 0), (1, 4, 0, 0)],
            "LegL": [(0, 3, -8, -4), (0.25, -34, -8, -4), (0.6, -34, -8, -8), (1, -20, -8, -10)],
            "ShinL": [(0, 4, 0, 0), (0.25, 70, 0, 0), (0.6, 60, 0, 0), (1, 40, 0, 0)]}
    # A blade that points ahead would stand upright beside who lies there, also when he is gone.
    fall.update({"Hand" + side: held("Hand" + side, (0, 0, 0, 0), (0.25, 0, 0, 0)) + [(0.6, 90, 0, 0), (1, 90, 0, 0)]
                 for side, turn in dict(lifted).items() if turn < 90})
    fall.update(extra.get("Death", {}))
    made.add("Death", 1.3, fall,
             {"Hips": [(0, 0, 0, 0), (0.25, 0, ground * 0.2, -0.05), (0.6, 0, ground * 0.78, -0.25),
                       (0.7, 0, ground * 0.84, -0.3), (1, 0, ground * 0.84, -0.3)]},
             [(1.3, "OnActorDead")])
    return made
