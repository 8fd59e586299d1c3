"""Heroes and other people of flesh and cloth: one body, dressed and armed in many ways."""
from . import biped
from .shapes import Model

DARK, LEATHER, WOOD, STEEL = (0.16, 0.15, 0.2), (0.42, 0.27, 0.17), (0.45, 0.31, 0.19), (0.72, 0.76, 0.82)
GOLD, SILVER, BONE = (0.88, 0.68, 0.26), (0.75, 0.78, 0.85), (0.9, 0.87, 0.78)
FLOUR = (0.94, 0.92, 0.86)

# How the arms are held with each weapon; the hand turns back what arm and forearm have tilted.
LIFTED = {"blades": {"R": 75, "L": 75}, "staff": {"R": 165}, "bow": {"L": 165}}
GUARDS = {
    "blades": {"ArmR": (-18, 0, 14), "ForeArmR": (-66, -6, 0), "HandR": (48, 34, 0), "ArmL": (-30, 0, -14),
               "ForeArmL": (-58, 8, 0), "HandL": (44, -34, 0)},
    "staff": {"ArmR": (-24, 0, 16), "ForeArmR": (-52, 0, 0), "HandR": (76, 0, -16), "ArmL": (-6, 0, -12),
              "ForeArmL": (-38, 14, 0), "HandL": (0, 0, 0)},
    "bow": {"ArmR": (-10, 0, 12), "ForeArmR": (-50, -20, 0), "HandR": (0, 0, 0), "ArmL": (-30, 0, -14),
            "ForeArmL": (-40, 6, 0), "HandL": (70, 0, 14)},
}


class Person:
    RADIUS, GLOSS = 0.42, 0.12

    def __init__(self, seed, weapon, skin, cloth, trim, hair=None, hood=None, robe=False, cape=None, glow=GOLD,
                 height=1.0):
        self.seed, self.weapon, self.skin, self.cloth, self.trim = seed, weapon, skin, cloth, trim
        self.hair, self.hood, self.robe, self.cape, self.glow = hair, hood, robe, cape, glow
        self.size = height
        self.HEIGHT = round(1.78 * height, 2)
        self.PLACES = {"Head_Bone": "Head", "Body_Bone": "Spine", "Launch": "HandL" if weapon == "bow" else "HandR"}

    def build(self):
        model = Model(self.seed)
        biped.bones(model, hip=0.9, waist=1.05, neck=(0, 1.44, 0), shoulder=(0.21, 1.37, 0), elbow=(0.26, 1.12, 0),
                    hand=(0.29, 0.88, 0.03), leg=(0.1, 0.87, 0), knee=(0.11, 0.48, 0.01))
        if self.cape:
            model.bone("Cape", "Spine", (0, 1.4, -0.13))
        self.dress(model)
        self.make_head(model)
        self.arm(model)
        return biped.seen_from_above(model).scaled(self.size * biped.GROWN)

    def dress(self, model):
        cloth, trim = self.cloth, self.trim
        dark = tuple(part * 0.62 for part in cloth)
        waist = {"Hips": 0.5, "Spine": 0.5}
        if self.robe:
            # The hem follows the legs, so that they stay under it.
            hem, knee = {"Hips": 0.15, "Shin{}": 0.85}, {"Hips": 0.25, "Leg{}": 0.75}
            model.tube([((0, 0.1, 0.01), 0.31, 0.37, hem), ((0, 0.16, 0.01), 0.305, 0.36, hem)], trim, 9)
            model.tube([((0, 0.15, 0.01), 0.295, 0.35, hem), ((0, 0.55, 0), 0.225, 0.235, knee),
                        ((0, 0.9, 0), 0.17, 0.14, "Hips"), ((0, 1.04, 0), 0.15, 0.12, waist)], cloth, 9)
            model.tube([((0, 0.32, 0.305), 0.055, 0.012, hem), ((0, 0.56, 0.242), 0.048, 0.012, knee),
                        ((0, 0.92, 0.142), 0.038, 0.012, "Hips")], trim, 4)
        else:
            model.tube([((0, 0.68, 0), 0.215, 0.18, {"Hips": 0.5, "Leg{}": 0.5}), ((0, 0.9, 0), 0.17, 0.14, "Hips"),
                        ((0, 1.04, 0), 0.15, 0.12, waist)], dark, 8)
        model.tube([((0, 1.02, 0), 0.155, 0.125, waist), ((0, 1.22, 0.015), 0.2, 0.15, "Spine"),
                    ((0, 1.36, 0), 0.19, 0.13, "Spine"), ((0, 1.43, 0), 0.085, 0.08, "Spine")], cloth, 8)
        model.tube([((0, 0.97, 0), 0.172, 0.143, "Hips"), ((0, 1.025, 0), 0.165, 0.136, "Hips")], LEATHER, 8)
        model.block((0, 0.995, 0.14), (0.07, 0.06, 0.025), GOLD, "Hips")
        # A sash from the shoulder to the hip.
        model.block((0.02, 1.22, 0.135), (0.075, 0.42, 0.045), trim, "Spine", (-6, 0, 28))

        sleeve = cloth if self.robe else trim
        model.both("tube", [((0.18, 1.4, 0), 0.065, 0.07, "Arm{}"), ((0.235, 1.36, 0), 0.088, 0.09, "Arm{}"),
                            ((0.255, 1.22, 0), 0.062, 0.066, "Arm{}")], sleeve, 7)
        model.both("tube", [((0.23, 1.3, 0), 0.05, 0.05, "Arm{}"),
                            ((0.262, 1.12, 0), 0.044, 0.044, {"Arm{}": 0.5, "ForeArm{}": 0.5}),
                            ((0.28, 0.95, 0.02), 0.036, 0.036, "ForeArm{}")],
                   cloth if self.robe else self.skin, 6)
        if self.robe:
            model.both("tube", [((0.266, 1.08, 0.005), 0.05, 0.05, "ForeArm{}"),
                                ((0.285, 0.92, 0.025), 0.075, 0.08, "ForeArm{}")], cloth, 7)
        else:
            model.both("tube", [((0.27, 1.05, 0.01), 0.046, 0.046, "ForeArm{}"),
                                ((0.284, 0.92, 0.025), 0.05, 0.05, "ForeArm{}")], LEATHER, 6)
        model.both("block", (0.292, 0.86, 0.03), (0.065, 0.09, 0.075), self.skin, "Hand{}")

        if self.robe:
            # Only what can be seen below the hem: a knee would come through it at each long step.
            model.both("tube", [((0.11, 0.24, 0), 0.046, 0.05, "Shin{}"), ((0.112, 0.08, 0), 0.05, 0.056, "Shin{}")], dark, 6)
        else:
            # Thighs are slender where they'd come through what is worn over them.
            model.both("tube", [((0.085, 0.87, 0), 0.06, 0.07, {"Leg{}": 0.7, "Hips": 0.3}),
                                ((0.108, 0.62, 0.01), 0.07, 0.076, "Leg{}"),
                                ((0.11, 0.48, 0.01), 0.056, 0.06, {"Leg{}": 0.5, "Shin{}": 0.5}),
                                ((0.11, 0.28, 0), 0.046, 0.05, "Shin{}")], DARK, 6)
            model.both("tube", [((0.11, 0.38, 0.005), 0.068, 0.072, "Shin{}"), ((0.112, 0.1, 0), 0.052, 0.058, "Shin{}")], LEATHER, 6)
        model.both("block", (0.115, 0.045, 0.045), (0.1, 0.09, 0.24), LEATHER, "Shin{}", taper=0.8)
        if self.cape:
            model.tube([((0, 1.41, -0.13), 0.17, 0.02, "Spine"), ((0, 1.05, -0.19), 0.22, 0.02, "Cape"),
                        ((0, 0.52, -0.25), 0.27, 0.018, "Cape")], self.cape, 4)

    def make_head(self, model):
        model.tube([((0, 1.42, 0), 0.05, 0.05, "Head"), ((0, 1.5, 0.005), 0.055, 0.055, "Head")], self.skin, 6)
        model.block((0, 1.58, 0.03), (0.165, 0.18, 0.165), self.skin, "Head", taper=1.06)
        for x in (-0.04, 0.04):
            model.block((x, 1.59, 0.114), (0.026, 0.036, 0.012), (0.08, 0.08, 0.13), "Head")
        if self.hood:
            inside = tuple(part * 0.55 for part in self.hood)
            model.tube([((0, 1.4, -0.01), 0.17, 0.15, "Spine"), ((0, 1.47, -0.015), 0.13, 0.12, "Head")], self.hood, 8)
            model.tube([((0, 1.45, -0.045), 0.135, 0.11, "Head"), ((0, 1.6, -0.035), 0.145, 0.125, "Head"),
                        ((0, 1.7, -0.03), 0.12, 0.12, "Head"), ((0, 1.77, -0.06), 0.04, 0.05, "Head")], self.hood, 8)
            model.block((0, 1.7, 0.06), (0.2, 0.05, 0.13), self.hood, "Head", (10, 0, 0), 0.8)
            model.both("block", (0.1, 1.57, 0.05), (0.035, 0.24, 0.12), inside, "Head")
        if self.hair:
            model.tube([((0, 1.52, -0.045), 0.09, 0.06, "Head"), ((0, 1.63, -0.02), 0.112, 0.1, "Head"),
                        ((0, 1.7, 0), 0.105, 0.11, "Head"), ((0, 1.745, -0.005), 0.055, 0.06, "Head")], self.hair, 8)
            model.block((0, 1.68, 0.1), (0.17, 0.055, 0.05), self.hair, "Head", (14, 0, 0), 1.1)
            model.both("block", (0.094, 1.61, 0.03), (0.03, 0.13, 0.11), self.hair, "Head")

    def arm(self, model):
        right, left = model.bones["HandR"][1], model.bones["HandL"][1]
        if self.weapon == "blades":
            for bone, (x, y, z) in (("HandR", right), ("HandL", left)):
                y -= 0.03
                model.block((x, y, z + 0.01), (0.03, 0.03, 0.15), LEATHER, bone)
                model.block((x, y, z + 0.1), (0.035, 0.13, 0.03), self.glow, bone)
                model.tube([((x, y, z + 0.11), 0.042, 0.012, bone), ((x, y + 0.01, z + 0.42), 0.034, 0.009, bone),
                            ((x, y + 0.035, z + 0.56), 0, 0, bone)], STEEL, 4, 0)
        elif self.weapon == "staff":
            x, y, z = right[0], right[1] - 0.03, right[2] + 0.01
            model.tube([((x, y - 0.78, z), 0.016, 0.016, "HandR"), ((x, y + 0.75, z), 0.022, 0.022, "HandR")], WOOD, 6)
            model.tube([((x, y + 0.7, z), 0.035, 0.035, "HandR"), ((x, y + 0.77, z), 0.05, 0.05, "HandR")], GOLD, 6)
            model.tube([((x, y + 0.78, z), 0.02, 0.02, "HandR"), ((x, y + 0.87, z), 0.065, 0.065, "HandR"),
                        ((x, y + 1.01, z), 0, 0, "HandR")], self.glow, 6)
            for side in (-1, 1):
                model.block((x + side * 0.075, y + 0.86, z), (0.022, 0.2, 0.03), GOLD, "HandR", (0, 0, side * -14), 0.5)
        else:
            x, y, z = left[0], left[1] - 0.03, left[2] + 0.03
            model.block((x, y, z), (0.035, 0.16, 0.045), LEATHER, "HandL")
            for side in (-1, 1):
                model.tube([((x, y + side * 0.07, z), 0.02, 0.016, "HandL"),
                            ((x, y + side * 0.34, z - 0.05), 0.018, 0.014, "HandL"),
                            ((x, y + side * 0.56, z - 0.19), 0.01, 0.01, "HandL")], WOOD, 5)
                model.block((x, y + side * 0.28, z - 0.19), (0.006, 0.56, 0.006), BONE, "HandL")
            # A quiver on the back.
            model.tube([((-0.08, 1.05, -0.2), 0.045, 0.045, "Spine"), ((0.1, 1.42, -0.2), 0.055, 0.055, "Spine")],
                       LEATHER, 6)
            for dx in (-0.02, 0.015):
                model.block((0.12 + dx, 1.47, -0.2 + dx), (0.02, 0.09, 0.035), self.glow, "Spine", (0, 0, -26))

    def animate(self, model):
        guard = GUARDS[self.weapon]
        attack, skill = (getattr(self, f"{name}_{self.weapon}")(guard) for name in ("attack", "skill"))
        extra = {}
        if self.cape:
            extra = {"Idle": {"Cape": [(0, 4, 0, 0), (0.5, 8, 0, 0), (1, 4, 0, 0)]},
                     "Run": {"Cape": [(0, 20, 0, 3), (0.25, 30, 0, 0), (0.5, 20, 0, -3), (0.75, 30, 0, 0), (1, 20, 0, 3)]}}
        return biped.clips(model, stride=0.62, speed=4, heavy=0.0, attack=attack, attack_length=0.9, skill=skill,
                           skill_length=1.4, hit=0.45, skill_hits=(0.6, 0.95), guard=guard, extra=extra, lifted=LIFTED[self.weapon])

    @staticmethod
    def keep(guard, moves):
        """Movements that begin and end in the guard."""
        return {bone: [(0, *guard.get(bone, (0, 0, 0)))] + keys + [(1, *guard.get(bone, (0, 0, 0)))]
                for bone, keys in moves.items()}

    def attack_blades(self, guard):
        return self.keep(guard, {
            "Spine": [(0.3, 0, -34, 0), (0.5, 16, 38, 0), (0.72, 12, -26, 0)],
            "ArmR": [(0.3, -70, 0, 60), (0.5, -76, 0, -34), (0.72, -30, 0, -20)],
            "ForeArmR": [(0.3, -70, 0, 0), (0.5, -6, 0, 0), (0.72, -40, 0, 0)],
            "HandR": [(0.3, 40, 0, 0), (0.5, 70, 0, 0), (0.72, 50, 0, 0)],
            "ArmL": [(0.3, -30, 0, -20), (0.5, -50, 0, -70), (0.72, -80, 0, 30)],
            "ForeArmL": [(0.3, -60, 0, 0), (0.5, -70, 0, 0), (0.72, -6, 0, 0)],
            "HandL": [(0.3, 20, 0, 0), (0.5, 30, 0, 0), (0.72, 70, 0, 0)]})

    def skill_blades(self, guard):
        return self.keep(guard, {
            "Spine": [(0.2, -10, -50, 0), (0.42, 10, 60, 0), (0.55, -6, 40, 0), (0.7, 26, -50, 0)],
            "ArmR": [(0.2, -100, 0, 70), (0.42, -80, 0, -30), (0.55, -170, 0, 10), (0.7, -60, 0, -20)],
            "ForeArmR": [(0.2, -60, 0, 0), (0.42, -8, 0, 0), (0.55, -30, 0, 0), (0.7, -8, 0, 0)],
            "HandR": [(0.42, 70, 0, 0), (0.55, 10, 0, 0), (0.7, 66, 0, 0)],
            "ArmL": [(0.2, -80, 0, 20), (0.42, -60, 0, -70), (0.55, -170, 0, -10), (0.7, -60, 0, 20)],
            "ForeArmL": [(0.2, -40, 0, 0), (0.42, -20, 0, 0), (0.55, -30, 0, 0), (0.7, -8, 0, 0)],
            "HandL": [(0.42, 40, 0, 0), (0.55, 10, 0, 0), (0.7, 66, 0, 0)]})

    def attack_staff(self, guard):
        return self.keep(guard, {
            "Spine": [(0.3, -10, 22, 0), (0.5, 14, -20, 0), (0.7, 14, -20, 0)],
            "ArmR": [(0.3, -60, 0, 30), (0.5, -84, 0, -6), (0.7, -80, 0, -6)],
            "ForeArmR": [(0.3, -80, 0, 0), (0.5, -10, 0, 0), (0.7, -14, 0, 0)],
            "HandR": [(0.3, 120, 0, -16), (0.5, 120, 0, 0), (0.7, 116, 0, 0)],
            "ArmL": [(0.3, -30, 0, -30), (0.5, 20, 0, -34), (0.7, 20, 0, -34)]})

    def skill_staff(self, guard):
        return self.keep(guard, {
            "Spine": [(0.25, -12, 0, 0), (0.55, -16, 0, 0), (0.68, 20, 0, 0), (0.8, 16, 0, 0)],
            "Head": [(0.25, -14, 0, 0), (0.55, -20, 0, 0), (0.68, 10, 0, 0)],
            "ArmR": [(0.25, -150, 0, 20), (0.55, -160, 0, 20), (0.68, -70, 0, 0), (0.8, -70, 0, 0)],
            "ForeArmR": [(0.25, -20, 0, 0), (0.55, -16, 0, 0), (0.68, -20, 0, 0)],
            "HandR": [(0.25, 166, 0, 24), (0.55, 174, 0, 24), (0.68, 110, 0, 14), (0.8, 100, 0, 14)],
            "ArmL": [(0.25, -150, 0, -34), (0.55, -160, 0, -30), (0.68, -80, 0, -10), (0.8, -74, 0, -10)],
            "ForeArmL": [(0.25, -30, 0, 0), (0.55, -20, 0, 0), (0.68, -10, 0, 0)]})

    def attack_bow(self, guard):
        # The left arm holds the bow towards the target, the right one draws to the cheek and lets go.
        return self.keep(guard, {
            "Spine": [(0.22, 0, 40, 0), (0.48, 0, 44, 0), (0.54, 2, 40, 0), (0.75, 0, 30, 0)],
            "Head": [(0.22, 0, -40, 0), (0.48, 0, -44, 0), (0.54, 0, -40, 0), (0.75, 0, -30, 0)],
            "ArmL": [(0.22, -88, -36, 0), (0.48, -90, -40, 0), (0.54, -88, -38, 0), (0.75, -80, -30, 0)],
            "ForeArmL": [(0.22, -4, 0, 0), (0.48, 0, 0, 0), (0.75, -10, 0, 0)],
            "HandL": [(0.22, 92, 0, 0), (0.48, 90, 0, 0), (0.75, 90, 0, 0)],
            "ArmR": [(0.22, -84, -30, 0), (0.46, -74, 50, 0), (0.54, -70, 76, 0), (0.75, -40, 30, 0)],
            "ForeArmR": [(0.22, -20, 0, 0), (0.46, -128, 0, 0), (0.54, -110, 0, 0), (0.75, -60, 0, 0)]})

    def skill_bow(self, guard):
        moves = self.attack_bow(guard)
        return {bone: [(time, x - (24 if bone == "ArmL" and 0 < time < 1 else 0), y, z) for time, x, y, z in keys]
                for bone, keys in moves.items()}


class Miller(Person):
    """Broad, and white with flour from his cap to his apron; with the shovel that he turns grain with."""

    def dress(self, model):
        super().dress(model)
        waist = {"Hips": 0.5, "Spine": 0.5}
        model.tube([((0, 0.84, 0.02), 0.2, 0.17, "Hips"), ((0, 0.98, 0.045), 0.225, 0.2, waist), ((0, 1.12, 0.045), 0.225, 0.195, waist),
                    ((0, 1.27, 0.02), 0.2, 0.15, "Spine")], self.cloth, 8)
        model.block((0, 1.23, 0.195), (0.24, 0.3, 0.03), FLOUR, "Spine", (-14, 0, 0), 0.85)
        model.tube([((0, 1.03, 0.045), 0.235, 0.21, waist), ((0, 1.07, 0.045), 0.235, 0.21, waist)], FLOUR, 8)
        model.block((0, 0.83, 0.235), (0.36, 0.46, 0.03), FLOUR, "Hips", (-4, 0, 0), 0.85)

    def make_head(self, model):
        super().make_head(model)
        model.block((0, 1.545, 0.122), (0.13, 0.03, 0.03), self.hair, "Head")
        model.block((0, 1.49, 0.09), (0.14, 0.08, 0.08), self.hair, "Head", taper=1.2)
        model.tube([((0, 1.645, 0.01), 0.13, 0.145, "Head"), ((0, 1.69, 0.01), 0.13, 0.145, "Head")], FLOUR, 8)
        model.tube([((0, 1.68, 0.01), 0.13, 0.145, "Head"), ((0, 1.715, 0.01), 0.17, 0.18, "Head"), ((0, 1.745, 0.01), 0.12, 0.13, "Head"), ((0, 1.745, 0.01), 0, 0, "Head")],
                   FLOUR, 8)

    def arm(self, model):
        x, y, z = (part + move for part, move in zip(model.bones["HandR"][1], (0, -0.03, 0.01)))
        model.tube([((x, y - 0.78, z), 0.018, 0.018, "HandR"), ((x, y + 0.62, z), 0.02, 0.02, "HandR")], WOOD, 6)
        model.block((x, y + 0.78, z), (0.25, 0.36, 0.03), BONE, "HandR", taper=0.85)
        for side in (-1, 1):
            model.block((x + side * 0.125, y + 0.76, z + 0.025), (0.02, 0.32, 0.06), WOOD, "HandR")


class Daughter(Person):
    """In a long dress, with two plaits, and a lantern on a stick."""

    def dress(self, model):
        super().dress(model)
        model.tube([((0, 0.56, 0.285), 0.13, 0.014, {"Hips": 0.25, "Leg{}": 0.75}), ((0, 0.95, 0.175), 0.095, 0.014, "Hips")], FLOUR, 4)

    def make_head(self, model):
        super().make_head(model)
        for side in (-1, 1):
            model.tube([((side * 0.1, 1.62, -0.03), 0.035, 0.04, "Head"), ((side * 0.125, 1.5, 0.03), 0.04, 0.04, "Head"),
                        ((side * 0.125, 1.38, 0.1), 0.032, 0.032, "Head")], self.hair, 6)
            model.block((side * 0.125, 1.37, 0.105), (0.06, 0.03, 0.06), self.trim, "Head")
            model.tube([((side * 0.125, 1.36, 0.105), 0.03, 0.03, "Head"), ((side * 0.125, 1.3, 0.115), 0, 0, "Head")], self.hair, 6)

    def arm(self, model):
        x, y, z = (part + move for part, move in zip(model.bones["HandR"][1], (0, -0.03, 0.01)))
        model.tube([((x, y - 0.78, z), 0.016, 0.016, "HandR"), ((x, y + 0.84, z), 0.016, 0.016, "HandR")], WOOD, 6)
        model.block((x, y + 0.83, z + 0.08), (0.022, 0.022, 0.2), WOOD, "HandR")
        model.block((x, y + 0.66, z + 0.16), (0.1, 0.15, 0.1), self.glow, "HandR")
        model.tube([((x, y + 0.73, z + 0.16), 0.085, 0.085, "HandR"), ((x, y + 0.83, z + 0.16), 0, 0, "HandR")], DARK, 4)


class Fisher(Person):
    """In oilskin, with a long ladle full of wax."""

    def arm(self, model):
        x, y, z = (part + move for part, move in zip(model.bones["HandR"][1], (0, -0.03, 0.01)))
        model.tube([((x, y - 0.78, z), 0.018, 0.018, "HandR"), ((x, y + 0.8, z), 0.02, 0.02, "HandR")], WOOD, 6)
        model.tube([((x, y + 0.78, z + 0.1), 0.06, 0.06, "HandR"), ((x, y + 0.84, z + 0.1), 0.12, 0.12, "HandR"), ((x, y + 0.94, z + 0.1), 0.14, 0.14, "HandR")], DARK, 8)
        model.tube([((x, y + 0.945, z + 0.1), 0.12, 0.12, "HandR"), ((x, y + 0.96, z + 0.1), 0.1, 0.1, "HandR")], self.glow, 8)
        for side, low in ((-1, 0.66), (1, 0.74)):
            model.tube([((x + side * 0.13, y + 0.93, z + 0.1), 0.025, 0.025, "HandR"), ((x + side * 0.14, y + low, z + 0.1), 0, 0, "HandR")], self.glow, 5)


class Burning(Person):
    """Nothing but flame, in the shape of a guest."""
    AIR = "Ablaze"


PEOPLE = {
    "Bryn": Person(31, "blades", (0.78, 0.55, 0.38), (0.66, 0.15, 0.13), (0.9, 0.72, 0.4), hair=(0.2, 0.12, 0.08)),
    "Talia": Person(32, "staff", (0.45, 0.29, 0.2), (0.88, 0.86, 0.78), (0.28, 0.6, 0.42), hood=(0.16, 0.3, 0.33),
                    robe=True, glow=(0.5, 0.95, 0.6)),
    "Wenna": Person(33, "bow", (0.93, 0.74, 0.6), (0.24, 0.42, 0.2), (0.62, 0.5, 0.28), hair=(0.72, 0.27, 0.1),
                    cape=(0.2, 0.34, 0.2), glow=(0.86, 0.3, 0.2), height=0.96),
    "Ismar": Person(34, "staff", (0.66, 0.43, 0.28), (0.74, 0.2, 0.12), (0.98, 0.62, 0.18), hair=(0.12, 0.1, 0.1),
                    robe=True, cape=(0.4, 0.1, 0.1), glow=(1, 0.55, 0.12), height=1.03),
    "Corvin": Person(35, "blades", (0.9, 0.78, 0.7), (0.17, 0.17, 0.27), (0.42, 0.3, 0.62), hood=(0.12, 0.12, 0.2),
                     cape=(0.12, 0.12, 0.2), glow=(0.6, 0.4, 0.9)),
    "Roake": Person(36, "staff", (0.88, 0.74, 0.66), (0.2, 0.42, 0.72), (0.82, 0.92, 0.98), hair=(0.92, 0.93, 0.95),
                    robe=True, glow=(0.55, 0.9, 1), height=1.02),
    "Bandit": Person(41, "blades", (0.72, 0.52, 0.4), (0.42, 0.33, 0.22), (0.3, 0.26, 0.2), hair=(0.25, 0.17, 0.1),
                     glow=(0.5, 0.48, 0.45)),
    "BanditArcher": Person(42, "bow", (0.72, 0.52, 0.4), (0.38, 0.36, 0.24), (0.5, 0.3, 0.2), hood=(0.35, 0.28, 0.18),
                           glow=(0.6, 0.55, 0.4)),
    "Acolyte": Person(43, "staff", (0.7, 0.68, 0.66), (0.3, 0.16, 0.34), (0.62, 0.55, 0.3), hood=(0.2, 0.1, 0.24),
                      robe=True, glow=(0.8, 0.3, 0.9)),
    "LanternMan": Person(47, "staff", (0.66, 0.68, 0.62), (0.19, 0.28, 0.25), (0.56, 0.5, 0.3), hood=(0.13, 0.2, 0.18), robe=True,
                         cape=(0.36, 0.37, 0.18), glow=(0.35, 0.95, 0.8), height=1.04),
    "Chandler": Person(48, "staff", (0.93, 0.87, 0.74), (0.86, 0.79, 0.62), (0.46, 0.28, 0.18), hood=(0.6, 0.47, 0.32), robe=True,
                       cape=(0.72, 0.64, 0.48), glow=(1, 0.68, 0.28), height=1.06),
    "WaxFisher": Fisher(49, "staff", (0.78, 0.6, 0.48), (0.62, 0.5, 0.2), (0.3, 0.34, 0.36), hood=(0.68, 0.55, 0.22), cape=(0.52, 0.42, 0.18),
                        glow=(0.98, 0.9, 0.68), height=1.02),
    "KindFlame": Burning(50, "staff", (1, 0.86, 0.45), (0.95, 0.42, 0.1), (1, 0.74, 0.24), hood=(1, 0.6, 0.16), robe=True, cape=(0.78, 0.2, 0.07),
                         glow=(1, 0.93, 0.62), height=1.08),
    "Villager": Person(44, "staff", (0.84, 0.64, 0.5), (0.86, 0.78, 0.6), (0.56, 0.42, 0.28), hair=(0.62, 0.6, 0.58),
                       glow=(0.5, 0.36, 0.22), height=0.94),
    "Miller": Miller(45, "staff", (0.87, 0.64, 0.52), (0.42, 0.47, 0.56), (0.72, 0.7, 0.66), hair=(0.6, 0.57, 0.53), height=0.94),
    "Daughter": Daughter(46, "staff", (0.93, 0.73, 0.6), (0.3, 0.44, 0.62), (0.78, 0.3, 0.24), hair=(0.85, 0.6, 0.27), robe=True,
                         glow=(1, 0.85, 0.45), height=0.94),
}
