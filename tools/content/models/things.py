"""What stands still and yet fights: it has a foot, and all above that shakes when something comes of it."""
import math

from .clips import Clips
from .shapes import Model

PAPER, STREAK, HOLE = (0.72, 0.68, 0.6), (0.56, 0.5, 0.43), (0.1, 0.08, 0.07)
STRAW, WAX, DRIP, FLAME, IRON = (0.74, 0.56, 0.28), (0.95, 0.9, 0.76), (0.86, 0.78, 0.6), (1, 0.74, 0.32), (0.24, 0.22, 0.24)

FUR, BAND, WING, HEM, EYE = (0.78, 0.7, 0.58), (0.42, 0.33, 0.28), (0.66, 0.52, 0.4), (0.56, 0.42, 0.38), (0.9, 0.3, 0.16)


class Thing:
    """`air` is the template that is always round it."""
    GLOSS = 0.1
    PLACES = {"Head_Bone": "Head", "Body_Bone": "Head", "Launch": "Head"}

    def __init__(self, shape, radius, height, air):
        self.shape, self.RADIUS, self.HEIGHT, self.AIR = shape, radius, height, air

    def build(self):
        model = Model(51)
        model.bone("Foot", None, (0, 0, 0))
        model.bone("Head", "Foot", (0, 0.2, 0))
        self.shape(model)
        return model

    @staticmethod
    def animate(model):
        made = Clips(model)

        def shake(size, end=(0, 0, 0)):
            return {"Head": [(0, 0, 0, 0), (0.2, size, 0, -size), (0.4, -size, 0, size), (0.6, size * 0.6, 0, size * 0.4), (0.8, -size * 0.3, 0, 0), (1, *end)]}

        def swell(most):
            return {"Head": [(0, 1, 1, 1), (0.4, most, 2 - most, most), (0.5, 2 - most, most, 2 - most), (1, 1, 1, 1)]}
        rest = {"Head": [(0, 0, 0, 0), (0.25, 1, 0, 1), (0.75, -1, 0, -1), (1, 0, 0, 0)]}
        for name in ("Idle", "Run"):
            made.add(name, 2, rest, loop=True)
        made.add("Attack", 0.9, shake(4), sizes=swell(1.12), events=[(0.45, "OnAttackAnimationEvent")])
        made.add("Skill", 1.4, shake(6), sizes=swell(1.2), events=[(0.6, "OnAttackAnimationEvent"), (0.95, "OnMultiAttackAnimationEvent")])
        made.add("RunAttack", 0.9, shake(4), events=[(0, "OnActorHitRunStart"), (0.45, "OnAttackAnimationEvent"), (0.9, "OnActorHitRunEnd")])
        made.add("BeHit", 0.5, shake(9))
        made.add("Cheer", 1.5, shake(3))
        made.add("Stun", 1.8, rest, loop=True)
        made.add("Birth", 0.9, {"Head": [(0, 0, 90, 0), (1, 0, 0, 0)]}, sizes={"Foot": [(0, 0.02, 0.02, 0.02), (0.7, 1.08, 1.08, 1.08), (1, 1, 1, 1)]},
                 events=[(0.8, "OnActorBirth")])
        made.add("Death", 0.7, {"Foot": [(0, 0, 0, 0), (0.35, 30, 0, 12), (0.75, 86, 0, 24), (1, 82, 0, 24)]}, events=[(0.7, "OnActorDead")])
        return made


def nest(model):
    """Wasps have built on what was left of a hive."""
    for i, (wide, high) in enumerate(((0.5, 0), (0.53, 0.15), (0.5, 0.3))):
        model.tube([((0, high, 0), wide, wide, "Foot"), ((0, high + 0.15, 0), wide * 0.96, wide * 0.96, "Foot")], tuple(part * (0.9 + 0.1 * (i % 2)) for part in STRAW), 10)
    rings = ((0.4, 0.34), (0.58, 0.5), (0.8, 0.6), (1.02, 0.6), (1.24, 0.5), (1.42, 0.3), (1.5, 0.1))
    for i, ((low, wide), (high, next_wide)) in enumerate(zip(rings, rings[1:])):
        model.tube([((0, low, 0), wide, wide, "Head"), ((0, high, 0), next_wide, next_wide, "Head")], STREAK if i % 2 else PAPER, 10, i * 0.3)
    for x, y, z in ((0.12, 0.82, 0.56), (-0.3, 1.16, 0.42), (0.42, 1.05, 0.36)):
        model.tube([((x * 0.94, y, z * 0.94), 0.11, 0.11, "Head"), ((x * 1.06, y, z * 1.06), 0.09, 0.09, "Head")], HOLE, 8)


def candle(model):
    """As tall as a man, in an iron foot."""
    for i in range(3):
        angle = i * 2 * math.pi / 3
        model.block((math.sin(angle) * 0.34, 0.06, math.cos(angle) * 0.34), (0.1, 0.12, 0.5), IRON, "Foot", (0, math.degrees(angle), 0))
    model.tube([((0, 0.05, 0), 0.42, 0.42, "Foot"), ((0, 0.16, 0), 0.46, 0.46, "Foot")], IRON, 10)
    model.tube([((0, 0.14, 0), 0.3, 0.3, "Head"), ((0, 1.5, 0), 0.25, 0.25, "Head"), ((0, 1.58, 0), 0.19, 0.19, "Head")], WAX, 9)
    for i in range(6):
        angle, low = i * 1.05, 0.5 + 0.25 * (i * 2 % 5) / 2
        x, z = math.sin(angle) * 0.26, math.cos(angle) * 0.26
        model.tube([((x, 1.54, z), 0.05, 0.05, "Head"), ((x * 1.05, low, z * 1.05), 0.065, 0.065, "Head"), ((x * 1.05, low - 0.1, z * 1.05), 0, 0, "Head")], DRIP, 5)
    model.tube([((0, 1.56, 0), 0.03, 0.03, "Head"), ((0, 1.7, 0), 0.02, 0.02, "Head")], HOLE, 4)
    model.tube([((0, 1.64, 0), 0.05, 0.05, "Head"), ((0, 1.78, 0), 0.1, 0.1, "Head"), ((0, 2.06, 0), 0, 0, "Head")], FLAME, 6)


class Moth(Thing):
    """It sits upright with its wings closed behind it like a cloak, and opens them for a strike."""
    CLOSED = 74  # degrees

    def animate(self, model):
        made = super().animate(model)

        def wings(*keys):
            return {f"Foot/Head/Wing{side}": {"rotation": [[round(time * length, 3), 0, round(sign * turn, 1), 0] for time, turn in keys]}
                    for side, sign in (("R", 1), ("L", -1))}
        rest, open_wide = self.CLOSED, -6
        moves = {"Attack": ((0, rest), (0.45, 52), (0.6, rest), (1, rest)), "RunAttack": ((0, rest), (0.45, 52), (0.6, rest), (1, rest)),
                 "Skill": ((0, rest), (0.25, open_wide), (0.85, open_wide), (1, rest)), "Cheer": ((0, rest), (0.3, 10), (0.6, rest), (0.8, 10), (1, rest)),
                 "Idle": ((0, rest), (0.5, rest - 8), (1, rest)), "Run": [(i / 12, (44, 68)[i % 2]) for i in range(13)]}
        for clip in made.list:
            length = clip["length"]
            clip["tracks"].update(wings(*moves.get(clip["name"], ((0, rest), (1, rest)))))
            if clip["name"].startswith("Run"):  # it flies
                clip["tracks"].setdefault("Foot", {})["position"] = [[time * length, 0, high, 0] for time, high in ((0, 0.4), (0.5, 0.52), (1, 0.4))]
        return made


def moth(model):
    """As large as a door; on each wing an eye that shines."""
    model.bone("WingR", "Head", (0.1, 1.2, -0.06))
    model.bone("WingL", "Head", (-0.1, 1.2, -0.06))
    model.tube([((0, 0.12, -0.1), 0.06, 0.06, "Foot"), ((0, 0.4, -0.04), 0.2, 0.2, "Head"), ((0, 0.85, 0), 0.24, 0.22, "Head"), ((0, 1.1, 0), 0.16, 0.16, "Head")], FUR, 8)
    for y in (0.45, 0.62, 0.79):
        model.tube([((0, y, 0), 0.235, 0.225, "Head"), ((0, y + 0.06, 0), 0.24, 0.225, "Head")], BAND, 8)
    model.rock((0, 1.25, 0.02), (0.52, 0.42, 0.44), FUR, "Head", 8)
    model.rock((0, 1.52, 0.1), (0.3, 0.28, 0.28), BAND, "Head", 8)
    for side, name in ((-1, "L"), (1, "R")):
        model.rock((side * 0.1, 1.55, 0.22), (0.12, 0.13, 0.1), EYE, "Head", 6)
        model.tube([((side * 0.06, 1.64, 0.14), 0.025, 0.025, "Head"), ((side * 0.3, 1.95, 0.2), 0.05, 0.015, "Head"), ((side * 0.42, 2.02, 0.22), 0, 0, "Head")], FUR, 4)
        model.tube([((side * 0.16, 0.7, 0.1), 0.03, 0.03, "Head"), ((side * 0.3, 0.35, 0.3), 0.025, 0.025, "Foot"), ((side * 0.28, 0.02, 0.36), 0.02, 0.02, "Foot")], HOLE, 4)
        upper = [(0.1, 1.38), (0.95, 2.15), (1.5, 2.05), (1.28, 1.2), (0.1, 1.0)]
        lower = [(0.1, 1.05), (1.1, 1.0), (1.2, 0.45), (0.75, 0.08), (0.1, 0.6)]
        for shape, back, colour in ((upper, -0.08, WING), (lower, -0.12, HEM)):
            for out in (-1, 1):
                model.face([((side * x, y, back + 0.012 * out), {f"Wing{name}": 1}) for x, y in shape], colour if out > 0 else BAND, (side * 0.7, 1.1, back - out))
        for x, y, size, back in ((0.92, 1.62, 0.26, -0.05), (0.72, 0.62, 0.19, -0.09)):
            for share, colour, more in ((1, HOLE, 0), (0.72, FLAME, 0.012), (0.34, HOLE, 0.024)):
                ring = [(side * x + math.sin(i * math.pi / 4) * size * share, y + math.cos(i * math.pi / 4) * size * share) for i in range(8)]
                model.face([((a, b, back + more), {f"Wing{name}": 1}) for a, b in ring], colour, (side * x, y, back - 1))


THINGS = {"WaspNest": Thing(nest, 0.6, 1.5, "WaspSwarm"), "BurningCandle": Thing(candle, 0.45, 1.8, "CandleFlame"),
          "LampMoth": Moth(moth, 0.6, 1.8, "MothDust")}
