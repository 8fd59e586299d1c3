"""The stone giant's kin: the same stones and strength, from other mountains."""
import math

from . import golem


def spike(model, bone, foot, tip, wide, colour, sides=5):
    model.tube([(foot, wide, wide, bone), (tuple(a + (b - a) * 0.55 for a, b in zip(foot, tip)), wide * 0.8, wide * 0.8, bone), (tip, 0, 0, bone)], colour, sides)


def burn(model, look):
    """Fire shows between his plates, and stands on his back like a mane."""
    glow, dark = look["GLOW"], look["DARK"]
    for x, y, z, tip in ((0, 1.95, -0.3, (0, 2.62, -0.62)), (0.3, 1.9, -0.32, (0.5, 2.4, -0.68)), (-0.3, 1.9, -0.32, (-0.5, 2.4, -0.68)),
                         (0.16, 1.6, -0.4, (0.26, 1.95, -0.95)), (-0.16, 1.6, -0.4, (-0.26, 1.95, -0.95))):
        spike(model, "Spine", (x, y, z), tip, 0.16, dark)
        model.rock((x, y, z), (0.36, 0.2, 0.3), glow, "Spine", 6)
    for sign, side in ((1, "R"), (-1, "L")):
        spike(model, "Head", (0.17 * sign, 2.2, 0.26), (0.46 * sign, 2.38, 0.5), 0.09, dark)
        spike(model, "Arm" + side, (0.84 * sign, 2, 0), (1.12 * sign, 2.5, -0.08), 0.15, dark)
        model.rock((0.8 * sign, 2.08, 0.02), (0.34, 0.14, 0.34), glow, "Arm" + side, 6)
        model.block((0.92 * sign, 1.08, 0.25), (0.07, 0.36, 0.05), glow, "ForeArm" + side, (0, 0, 20 * sign))
    for x, y, lean in ((0.3, 1.72, 30), (-0.32, 1.7, -36), (0.2, 1.42, -20)):
        model.block((x, y, 0.44), (0.06, 0.32, 0.05), glow, "Spine", (0, 0, lean))


def freeze(model, look):
    """A mountain with its snow: peaks on the shoulders, icicles below the arms."""
    ice, snow = look["PALE"], look["TOP"]
    for sign, side in ((1, "R"), (-1, "L")):
        for x, z, high, wide in ((0.74, 0, 2.72, 0.26), (0.98, -0.1, 2.42, 0.18), (0.6, -0.2, 2.4, 0.18)):
            spike(model, "Arm" + side, (x * sign, 1.95, z), (x * sign * 1.04, high, z), wide, ice, 6)
            model.tube([((x * sign * 1.025, high - 0.28, z), wide * 0.52, wide * 0.52, "Arm" + side), ((x * sign * 1.04, high + 0.03, z), 0, 0, "Arm" + side)], snow, 6)
        for k in range(4):
            x = (0.74 + 0.09 * k) * sign
            spike(model, "ForeArm" + side, (x, 0.98, 0.1), (x, 0.6 - 0.1 * (k % 2), 0.12), 0.055, look["GLOW"], 4)
    for x, high in ((0, 2.5), (0.3, 2.3), (-0.3, 2.3)):
        spike(model, "Spine", (x, 1.8, -0.3), (x * 1.2, high, -0.5), 0.2, ice, 6)
    for k in range(-2, 3):
        spike(model, "Head", (0.07 * k, 2.02, 0.42), (0.07 * k, 1.8 - 0.05 * (k % 2), 0.46), 0.04, snow, 4)


def shine(model, look):
    """Crystals have grown through him."""
    glow, top = look["GLOW"], look["TOP"]
    for bone, foot, tip, wide in (("Spine", (0.1, 1.85, -0.25), (0.16, 2.75, -0.5), 0.17), ("Spine", (-0.25, 1.85, -0.25), (-0.5, 2.5, -0.5), 0.14),
                                  ("Spine", (0.36, 1.8, -0.25), (0.66, 2.35, -0.55), 0.13), ("Spine", (-0.1, 1.5, -0.35), (-0.2, 1.9, -0.95), 0.13),
                                  ("ArmR", (0.78, 1.95, 0), (0.98, 2.65, 0), 0.17), ("ArmR", (0.9, 1.9, 0.08), (1.32, 2.25, 0.14), 0.12),
                                  ("ArmL", (-0.8, 1.95, 0), (-1.1, 2.3, 0.05), 0.13), ("ForeArmL", (-1.02, 1.05, 0), (-1.42, 1.32, 0), 0.12),
                                  ("ForeArmR", (1.02, 1, 0), (1.35, 1.12, -0.1), 0.1), ("Spine", (0.3, 1.6, 0.38), (0.44, 1.82, 0.72), 0.09)):
        spike(model, bone, foot, tip, wide, glow if wide > 0.12 else top)


def fortify(model, look):
    """He was a gate: battlements on his shoulders, iron bands, and a portcullis on his chest."""
    iron, brick, flag = look["DARK"], look["PALE"], look["TOP"]
    for sign, side in ((1, "R"), (-1, "L")):
        model.tube([((0.78 * sign, 1.78, 0), 0.42, 0.42, "Arm" + side), ((0.78 * sign, 2.2, 0), 0.46, 0.46, "Arm" + side)], brick, 8)
        for k in range(6):
            a = k / 6 * 2 * math.pi
            model.block((0.78 * sign + math.sin(a) * 0.37, 2.3, math.cos(a) * 0.37), (0.2, 0.22, 0.16), brick, "Arm" + side, (0, math.degrees(a), 0))
        model.tube([((0.78 * sign, 1.86, 0), 0.45, 0.45, "Arm" + side), ((0.78 * sign, 1.94, 0), 0.46, 0.46, "Arm" + side)], iron, 8)
        model.tube([((0.9 * sign, 0.92, 0.03), 0.27, 0.27, "ForeArm" + side), ((0.9 * sign, 1.02, 0.03), 0.27, 0.27, "ForeArm" + side)], iron, 8)
        model.tube([((0.9 * sign, 1.14, 0.03), 0.25, 0.25, "ForeArm" + side), ((0.9 * sign, 1.22, 0.03), 0.25, 0.25, "ForeArm" + side)], iron, 8)
    for k in range(-2, 3):
        model.block((0.13 * k, 1.6, 0.5), (0.05, 0.62, 0.05), iron, "Spine")
    for y in (1.44, 1.62, 1.8):
        model.block((0, y, 0.5), (0.64, 0.05, 0.06), iron, "Spine")
    model.block((0, 1.06, 0.3), (0.5, 0.5, 0.05), flag, "Hips")


def kin(look, dress):
    """Moves and fights as the stone giant does."""
    class Giant:
        animate, RADIUS, HEIGHT, GLOSS, PLACES = staticmethod(golem.animate), golem.RADIUS, golem.HEIGHT, golem.GLOSS, golem.PLACES

        @staticmethod
        def build():
            return golem.build(look, dress)
    return Giant


GIANTS = {
    "EmberGiant": kin({"STONE": (0.21, 0.17, 0.17), "PALE": (0.3, 0.22, 0.2), "DARK": (0.13, 0.11, 0.12), "TOP": (0.85, 0.3, 0.08), "GLOW": (1.0, 0.52, 0.12)}, burn),
    "FrostGiant": kin({"STONE": (0.5, 0.6, 0.72), "PALE": (0.68, 0.79, 0.9), "DARK": (0.3, 0.38, 0.5), "TOP": (0.95, 0.97, 1.0), "GLOW": (0.42, 0.75, 1.0)}, freeze),
    "CrystalGiant": kin({"STONE": (0.32, 0.28, 0.42), "PALE": (0.42, 0.37, 0.54), "DARK": (0.21, 0.19, 0.3), "TOP": (0.72, 0.5, 0.95), "GLOW": (0.35, 0.95, 0.92)}, shine),
    "GateGiant": kin({"STONE": (0.62, 0.53, 0.42), "PALE": (0.72, 0.64, 0.52), "DARK": (0.24, 0.25, 0.3), "TOP": (0.62, 0.16, 0.13), "GLOW": (1.0, 0.78, 0.32)}, fortify),
}
