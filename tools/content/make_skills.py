#!/usr/bin/env python3
"""Makes how skills are performed: content/templates/TavPrefabs/Skills, and what only they show."""
import math

from effects import (DUST, FADE, FIRE, FROST, GOLD, GREEN, GROW, ICE, IN_AND_OUT, LURE, RED, RISING, SHRINK, STEEL, VIOLET, band, ground,
                     lasting, node, particles, template, write)

HAND = "Hips/Spine/ArmR/ForeArmR/HandR/Launch"
BODY, FOOT = "Places/Body", "Places/Foot"
STRIKE, CAST = 0.45, 0.6  # when the animations of people hit


# --- Events.
def animate(trigger, goes_on=None):
    event = {"Type": "TriggerAnimation", "AniTriggerName": trigger}
    return {**event, "ContinueAniTriggerName": goes_on} if goes_on else event


def sound(name, volume=0.8):
    return {"Type": "PlayAudio", "AudioClip": f"sounds/Effects/{name}.wav", "Volume": volume}


def effect(name):
    return f"templates/TavPrefabs/{name}.prefab"


def show(name, place, seconds, holds=True, turns=True):
    """At the caster; it may hold on to him and turn with him."""
    return {"Type": "PlayParticleFX", "ParticleFXTemplate": effect(name), "ParticleFXSelfRefTransName": place,
            "IsAttached": holds, "IsReferenceRotation": turns, "IsDestroyed": True, "DestroyTime": seconds}


def show_at_target(name, part, seconds, holds=False):
    return {"Type": "PlayParticleFXAtTarget", "ParticleFXTemplate": effect(name),
            "ParticleFXTargetRefLocatorType": part, "IsAttached": holds, "IsDestroyed": True, "DestroyTime": seconds}


def connect(name, place, part, seconds):
    return {"Type": "PlayLineEffect", "ParticleFXTemplate": effect(name), "ParticleFXSelfRefTransName": place,
            "ParticleFXTargetRefLocatorType": part, "DestroyTime": seconds}


def shake(size, seconds):
    return {"Type": "ShakeCamera", "ShakeRange": size, "ShakeDuration": seconds}


DASH = {"Type": "MoveToTarget"}


def timeline(moments):
    return [{"TimePoint": time, "Event": event} for time, *events in moments for event in events]


def skill(path, length, moments, sing=None, kind="ShortRangeSkill", beside=(), **more):
    """`sing` is the length of the phase before and its moments."""
    behaviour = {"type": f"TavGamePlay.{kind}", "SkillName": path.rsplit("/", 1)[-1],
                 "SkillType": "SingOneShot" if sing else "DirectOneShot",
                 "AttackType": "LongRange" if kind == "LongRangeSkill" else "ShortRange", "TimeOfOutput": length,
                 "SkillTimeLine": timeline(moments)}
    if sing:
        behaviour.update({"TimeOfSing": sing[0], "SingTimeLine": timeline(sing[1])})
    behaviour.update(more)
    template("Skills/" + path, *[{"type": f"TavGamePlay.{name}"} for name in beside], behaviour)


# --- What only performances show.
def cut(name, color, width=2.3, count=1, roll=20, seconds=0.22):
    """An arc in front of the body, once or several times in other directions."""
    template("Effects/" + name, children=[
        node(f"cut{i}", particles(color, (width, width * 1.15), (seconds, seconds), look="Slash", burst=1, startDelay=i * 0.3,
                                  rotations=[roll + i * 130] * 2, fade=((0, 1), (0.4, 1), (1, 0))), at=(0, 0, 0.7))
        for i in range(count)])


def circle(name, look, color, seconds=1.0, size=2.0):
    """Light that rises from a ring at the feet."""
    template("Effects/" + name, children=[
        ground(look, size, 0.4, 0.35, spin=60),
        node("motes", particles(color, (0.08, 0.16), (0.5, 0.9), (1, 2.2), look="Soft", rate=40, seconds=seconds, **RISING,
                                shapeRadius=size * 0.42, stretch=0.06, fade=IN_AND_OUT), turn=(-90, 0, 0))])


def gather(name, color, size=0.8):
    """Sparks that run together to a growing light: something is being prepared."""
    template("Effects/" + name, children=[
        node("sparks", particles(color, (0.08, 0.15), (0.45, 0.5), (-1.9, -1.6), look="Soft", rate=50, shape="Sphere", shapeRadius=0.9,
                                 stretch=0.06, fade=IN_AND_OUT)),
        node("light", particles(color, (size, size), (0.12, 0.12), look="Soft", alpha=0.5, rate=26, fade=FADE),
             {"type": "Engine.ScaleTween", "from": [0.2] * 3, "to": [1.2] * 3, "duration": 1.2, "isScaled": True,
              "restartsWhenOn": True})])


def place(name, size, look="Warning"):
    """The ground that will be hit."""
    template("Effects/" + name, children=[ground(look, size * 2, size * 0.5, 0.4)])


cut("SteelCut", STEEL)
cut("SteelCuts", STEEL, 2.6, count=3)
cut("VioletCut", VIOLET, 2.1, roll=-60)
cut("Bite", RED, 1.5, count=2, roll=90)
circle("GoldCircle", "RingGold", GOLD)
circle("RedCircle", "RingRed", RED)
circle("IceCircle", "RingIce", ICE)
circle("FireCircle", "RingFire", FIRE)
circle("GreenCircle", "RingGreen", GREEN)
circle("LureCircle", "RingIce", LURE)
gather("GatherFire", FIRE)
gather("GatherEarth", GOLD, 1.6)
gather("GatherLure", LURE, 1.3)
place("WarningSmall", 3)
place("WarningLarge", 9)
place("WarningAhead", 9, "WarningAhead")
place("AimMiddle", 4, "Aim")
place("LampLight", 4, "RingGreen")
template("Effects/GreenBand", band("Beam", GREEN, 0.35, GOLD))
template("Effects/Lamp", particles(GOLD, (2.6, 3.2), (0.5, 0.5), alpha=0.35, rate=8, fade=IN_AND_OUT),
         children=[node("rays", particles(STEEL, (0.5, 0.9), (0.4, 0.7), look="Star", rate=14, shape="Sphere", shapeRadius=0.9,
                                          rotations=[0, 90], fade=IN_AND_OUT)),
                   node("motes", particles(GREEN, (0.1, 0.16), (0.9, 1.3), (1, 1.8), look="Plus", rate=16, shape="Sphere",
                                           shapeRadius=0.4, fade=IN_AND_OUT))])
template("Effects/StarFall", children=[
    node("star", particles(GOLD, (1.5, 1.5), (0.5, 0.5), (18, 18), look="Soft", burst=1, fade=((0, 1), (1, 1))), turn=(90, 0, 0), at=(0, 9, 0)),
    node("tail", particles(FIRE, (0.7, 1.2), (0.45, 0.5), (11, 17), look="Soft", alpha=0.8, rate=130, seconds=0.2, **RISING,
                           shapeRadius=0.25, size=SHRINK, stretch=0.03), turn=(90, 0, 0), at=(0, 9, 0))])
# A chest of powder with its fuse lit, beside who has put it there: nobody who fights him hides it.
template("Effects/PowderChest", children=[
    node("Chest", {"type": "Engine.MeshRenderer", "sharedMesh": "models/Box.mesh", "sharedMaterials": ["materials/Crate.mat"]},
         at=(1.4, 0.35, 0.2), turn=(0, 20, 0), size=(0.9, 0.7, 0.7)),
    node("fuse", particles(GOLD, (0.08, 0.16), (0.25, 0.5), (1, 3), rate=60, shape="Cone", shapeRadius=0.02, shapeAngle=50, gravityModifier=0.6,
                           stretch=0.04), turn=(-90, 0, 0), at=(1.4, 0.75, 0.2)),
    node("smoke", particles(DUST, (0.3, 0.6), (0.8, 1.2), (0.8, 1.4), look="Smoke", alpha=0.4, rate=14, size=GROW), turn=(-90, 0, 0), at=(1.4, 0.8, 0.2))])
template("Effects/Dust", particles(DUST, (0.4, 0.8), (0.4, 0.7), (0.8, 1.8), look="Smoke", alpha=0.5, burst=14,
                                   shape="Circle", shapeRadius=0.3, size=GROW), turn=(-90, 0, 0))

# The ground that is about to break: its stones leap higher and higher.
template("Effects/Tremor", children=[
    node(f"stones{i}", particles((0.36, 0.31, 0.28), (0.15, 0.4), (0.35, 0.5), (1 + i, 2 + i), look="Chip", rate=18, seconds=1, startDelay=0.3 + i, **RISING,
                                 shapeRadius=7.5, rotations=[0, 360], gravityModifier=1, fade=((0, 1), (0.85, 1), (1, 0))), turn=(-90, 0, 0))
    for i in range(3)])
template("Effects/TremorAhead", children=[
    node(f"stones{i}{j}", particles((0.36, 0.31, 0.28), (0.15, 0.4), (0.35, 0.5), (1 + i, 2 + i), look="Chip", rate=3 + 4 * j, seconds=1.4, startDelay=0.2 + 1.4 * i,
                                    **RISING, shapeRadius=radius, rotations=[0, 360], gravityModifier=1, fade=((0, 1), (0.85, 1), (1, 0))),
         turn=(-90, 0, 0), at=(0, 0, away))
    for i in range(3) for j, (away, radius) in enumerate(((1.8, 1.1), (4, 2.3), (6.4, 3.1)))])

# What a hero has reached, on the ground on which he stands at home.
def reached(name, look, color, *more, delay=0.0):
    lasting("Effects/" + name, children=[
        ground(look, 2.6, 0.3, 0.45, spin=50, stays=(1.4, 2.1)),
        node("beam", particles(color, (0.3, 0.6), (0.5, 0.9), (2.6, 4.6), look="Soft", alpha=0.5, rate=60, seconds=1.1, startDelay=delay, **RISING,
                               shapeRadius=0.8, stretch=0.12, fade=IN_AND_OUT), turn=(-90, 0, 0)),
        node("motes", particles(color, (0.08, 0.16), (0.9, 1.6), (1, 2.6), look="Star", rate=50, seconds=1.4, startDelay=delay, **RISING, shapeRadius=1.1,
                                rotations=[0, 90], fade=IN_AND_OUT), turn=(-90, 0, 0)), *more])


reached("NewLevel", "RingGold", GOLD,
        node("flash", particles(GOLD, (3.4, 3.4), (0.35, 0.35), look="Flash", alpha=0.5, burst=1, size=SHRINK), at=(0, 1, 0)))
reached("NewStar", "RingGold", GOLD,
        node("star", particles(GOLD, (0.8, 0.8), (0.42, 0.42), (8, 8), look="Medal", burst=1, fade=((0, 1), (1, 1))), turn=(90, 0, 0), at=(0, 4.9, 0)),
        node("flash", particles(GOLD, (5, 5), (0.4, 0.4), look="Flash", alpha=0.8, burst=1, startDelay=0.42, size=SHRINK), at=(0, 1.5, 0)),
        node("ring", particles(GOLD, (5, 5), (0.4, 0.4), look="Ring", burst=1, startDelay=0.42, size=GROW), at=(0, 1.5, 0)),
        node("stars", particles(GOLD, (0.14, 0.3), (0.8, 1.5), (2, 4.5), look="Medal", burst=26, startDelay=0.42, shape="Sphere", shapeRadius=0.2,
                                rotations=[-40, 40], gravityModifier=0.35, fade=((0, 1), (0.7, 1), (1, 0))), at=(0, 1.5, 0)), delay=0.42)
reached("NewGear", "RingIce", ICE, *[
    node(f"{kind}{i}", part, at=(side, 1.15, 0.3)) for i, (delay, side) in enumerate(((0, -0.35), (0.22, 0.35), (0.44, 0))) for kind, part in (
        ("flash", particles(STEEL, (1.6 + i * 0.6,) * 2, (0.16, 0.16), look="Flash", alpha=0.7, burst=1, startDelay=delay, size=SHRINK)),
        ("sparks", particles(FIRE, (0.04, 0.09), (0.4, 0.9), (2.5, 5.5), burst=22 + 10 * i, startDelay=delay, shape="Sphere", shapeRadius=0.05, stretch=0.05,
                             gravityModifier=0.9)))])
template("Effects/FireCrown", {"type": "Client.Rotate", "axis": [0, 1, 0], "rate": 150}, children=[
    node(f"flame{i}", particles(FIRE, (0.32, 0.5), (0.35, 0.5), (1.6, 2.4), look="Soft", alpha=0.9, end=GOLD, rate=24, seconds=1.8, shape="Cone",
                                shapeRadius=0.05, shapeAngle=4, size=SHRINK), turn=(-90, 0, 0),
         at=(0.75 * math.sin(i * math.pi / 3), 0.25, 0.75 * math.cos(i * math.pi / 3))) for i in range(6)])

# --- Normal attacks and simple casts, which many share.
skill("Common/Strike", 0.9, [(0, animate("Attack01")), (0.3, show("Effects/SteelCut", BODY, 0.6), sound("Swing"))])
skill("Common/Cast", 1.2, [(0, animate("Cast01"), show("Effects/GoldCircle", FOOT, 1.2), sound("Cast"))])
skill("Common/RedCast", 1.2, [(0, animate("Cast01"), show("Effects/FireCircle", FOOT, 1.2), sound("Cast"))])

# --- Ways of performing.
skill("Heroes/ShieldSlam", 1.2, [(0, animate("Cast01"), show("Effects/GoldCircle", FOOT, 0.6)),
                          (0.55, shake(0.3, 0.5), sound("Thud", 1))])
# Waves: one attack frame, and three hits in a row.
skill("Heroes/ThreeCuts", 1.3, [(0, animate("Attack01")), (0.3, show("Effects/SteelCuts", BODY, 1.2), sound("Swing")),
                         (0.6, sound("Swing")), (0.9, sound("Swing"), shake(0.08, 0.25))])
# Two attack frames in one movement.
skill("Monsters/DoubleBite", 1.6, [(0, animate("Skill01")), (0.6, show("Effects/Bite", BODY, 0.9), sound("Swing")),
                          (1.0, sound("Swing"), shake(0.06, 0.2))])
skill("Heroes/Hush", 1.0, [(0, animate("Attack01")), (0.3, show("Effects/VioletCut", BODY, 0.6), sound("Swing", 0.5)),
                    (0.4, show_at_target("Effects/VioletCut", "Body", 0.4))])
skill("Heroes/WarmLight", 1.2, [(0, animate("Cast01"), show("Effects/GreenCircle", FOOT, 1)),
                         (0.5, connect("Effects/GreenBand", HAND, "Body", 0.5), sound("Heal", 0.6))])
# Guide: from the attack frame on the caster holds the pose as long as the skill is guided.
skill("Heroes/LampUnveiled", 3.0, [(0, animate("Cast01", "Guide01"), show("Effects/GreenCircle", FOOT, 1.2), sound("Cast")),
                            (0.5, show("Effects/Lamp", BODY, 2.4))])
skill("Heroes/RainOfArrows", 1.3, [(0, animate("Cast01"), sound("Arrow"))], NeedWarning=True,
      WarningTemplate=effect("Effects/AimMiddle"))
# Sing: something is prepared first, and may be interrupted.
skill("Heroes/FallingStar", 1.4, [(0, animate("Cast01")), (0.12, show_at_target("Effects/StarFall", "Foot", 0.7)),
                           (CAST, shake(0.25, 0.5))],
      sing=(1.2, [(0, animate("Guide01"), show("Effects/GatherFire", HAND, 1.6), sound("Cast"))]),
      NeedWarning=True, WarningTemplate=effect("Effects/AimMiddle"))
# Two that heroes only have as rivals: whoever meets them sees it coming.
skill("Heroes/FallingSky", 1.6, [(0, animate("Cast01"), show_at_target("Effects/StarFall", "Foot", 0.7)), (0.12, sound("Explosion", 0.5)),
                                 (0.5, shake(0.6, 0.9), sound("Explosion", 1))],
      sing=(3, [(0, animate("Guide01"), show("Effects/GatherFire", HAND, 3.4), show("Effects/FireCircle", FOOT, 3), sound("Cast")), (1.5, sound("Cast"))]),
      NeedWarning=True, WarningTemplate=effect("Effects/WarningLarge"))
skill("Heroes/LampHeldHigh", 1.4, [(0, animate("Cast01"), show("Effects/Lamp", BODY, 1.4)), (0.5, sound("Heal", 1))],
      sing=(3, [(0, animate("Guide01"), show("Effects/Lamp", HAND, 3.2), show("Effects/LampLight", FOOT, 3.2), sound("Cast")), (1.5, sound("Cast"))]))
skill("Monsters/Earthshaker", 1.6, [(0, animate("Cast01")), (0.8, shake(0.7, 1), sound("Quake", 1))],
      sing=(2.5, [(0, animate("Guide01"), show("Effects/GatherEarth", BODY, 2.9), show("Effects/Tremor", FOOT, 3.3, holds=False), sound("Cast")),
                  (0.8, shake(0.08, 0.8), sound("Crumble", 0.25)), (1.7, shake(0.14, 0.9), sound("Crumble", 0.4))]),
      NeedWarning=True, WarheadOnAttacker=True, WarningTemplate=effect("Effects/WarningLarge"))
# The same against what is before him, slow enough to be led out of its way.
skill("Monsters/EarthshakerAhead", 1.6, [(0, animate("Cast01")), (0.8, shake(0.7, 1), sound("Quake", 1))],
      sing=(3.9, [(0, animate("Guide01"), show("Effects/GatherEarth", BODY, 4.3), sound("Cast")), (0.1, show("Effects/TremorAhead", FOOT, 4.7, holds=False)),
                  (0.8, shake(0.08, 0.8), sound("Crumble", 0.25)), (1.8, shake(0.1, 0.9), sound("Crumble", 0.3)), (2.8, shake(0.14, 0.9), sound("Crumble", 0.4))]),
      NeedWarning=True, WarheadOnAttacker=True, WarningTemplate=effect("Effects/WarningAhead"))
# What everybody has to stop: whoever lets the singer end sees the whole field burn.
skill("Monsters/HymnOfAsh", 1.3, [(0, animate("Cast01"), sound("Cast", 1)),
                                  (CAST, shake(0.5, 0.8), sound("Explosion", 1))],
      sing=(3, [(0, animate("Guide01"), show("Effects/GatherFire", BODY, 3.4), sound("Cast")),
                (0.2, show("Effects/RedCircle", FOOT, 2.8)), (1.5, sound("Cast"))]))
skill("Monsters/FollowMe", 1.2, [(0, animate("Cast01"), sound("Cast", 0.7)), (CAST, show_at_target("Effects/LightBurst", "Head", 0.6))],
      sing=(4, [(0, animate("Guide01"), show("Effects/GatherLure", HAND, 4.3), show("Effects/LureCircle", FOOT, 3.8), sound("Cast", 0.6)),
                (1.5, sound("Cast", 0.6)), (2.8, sound("Cast", 0.6))]))
# Wings open slowly, and beat once: until then whoever sits behind them can be hurt.
skill("Monsters/SpreadWings", 1.2, [(0, animate("Attack01")), (0.3, show("Effects/Dust", FOOT, 0.9, holds=False), shake(0.25, 0.5), sound("Whoosh", 1))],
      sing=(4, [(0, animate("Guide01"), sound("Whoosh", 0.6)), (2, sound("Whoosh", 0.5)), (3.2, sound("Whoosh", 0.7))]))
# He thanks everybody, and grows brighter until nobody can look.
skill("Monsters/YouWereSoKind", 1.5, [(0, animate("Cast01"), sound("Cast", 1)), (CAST, shake(0.7, 1), sound("Explosion", 1))],
      sing=(5, [(0, animate("Guide01"), show("Effects/GatherFire", BODY, 5.4), show("Effects/FireCircle", FOOT, 5), sound("Cast")),
                (1.7, show("Effects/GatherFire", BODY, 3.6), sound("Cast"), shake(0.08, 0.8)), (3.3, show("Effects/GatherFire", BODY, 2), sound("Cast"), shake(0.15, 0.9))]))
skill("Monsters/Powder", 1.3, [(0, animate("Cast01")), (CAST, shake(0.5, 0.7), sound("Explosion", 1))],
      sing=(3, [(0, animate("Guide01"), show("Effects/PowderChest", FOOT, 3.6, holds=False), sound("Cast")), (1.2, sound("Crumble", 0.25)),
                (2.1, sound("Crumble", 0.4))]),
      NeedWarning=True, WarheadOnAttacker=True, WarningTemplate=effect("Effects/WarningLarge"))
skill("Monsters/BurningGround", 1.4, [(0, animate("Cast01"), show("Effects/RedCircle", FOOT, 1.2), sound("Cast")),
                                      (CAST, shake(0.4, 0.8), sound("Quake", 0.8))],
      NeedWarning=True, WarningTemplate=effect("Effects/WarningSmall"))
# Shuttle: each hit takes the caster to its target, and the timeline waits for him to arrive.
skill("Heroes/LastWord", 3.2, [(0, animate("Attack01"), show("Effects/Dust", FOOT, 0.9, holds=False)), (0.1, DASH),
                        *((time + wait, *events) for time in (0.2, 1.0, 1.8) for wait, *events in
                          ((0, animate("Attack01"), show("Effects/VioletCut", BODY, 0.6), sound("Swing")),
                           *([(0.6, DASH)] if time < 1.8 else [])))])


# --- Skills that let something go.
BOW = "Hips/Spine/ArmL/ForeArmL/HandL/Launch"


def shot(path, warhead, color=None, hand=HAND, trigger="Cast01", length=1.3, begins="Cast", then=(), **more):
    moments = [(0, animate(trigger), *([show(f"Effects/{color}Circle", FOOT, 1)] if color else []),
                *([sound(begins, 0.6)] if begins else [])), *then]
    skill(path, length, moments, kind="LongRangeSkill",
          WarHeadTemplates=[effect(f"Skills/Warheads/{warhead}WarHead")],
          **({"LaunchPointTransPath": hand} if hand else {}), **more)


for name in ("Light", "Fire", "Ice", "Dark"):
    shot(f"Common/{name}BoltAttack", name + "Bolt", trigger="Attack01", length=0.9, begins=None)
shot("Common/ArrowAttack", "Arrow", hand=BOW, trigger="Attack01", length=0.9, begins=None)
shot("Heroes/LongShot", "Arrow", "Gold", hand=BOW)
shot("Heroes/FireBolt", "FireBall", "Fire")
shot("Heroes/ColdWord", "Orb", "Ice", hand=None)
shot("Heroes/WhiteBreath", "Frost", "Ice", hand=None)
shot("Monsters/ThrownAxe", "Axe", begins="Swing")
shot("Monsters/FireFlask", "Flask", begins="Swing")
shot("Monsters/Ricochet", "Ricochet", hand=BOW, begins="Arrow")
shot("Monsters/Leech", "Leech", "Green")
shot("Monsters/WhirlingBlades", "Blades", "Red", hand=None)
shot("Monsters/StoneGaze", "Gaze", "Gold", length=2.2)
shot("Monsters/LeapingFlame", "LeapingFlame", "Red")
shot("Monsters/Bonds", "Bonds", "Red", length=3)
shot("Monsters/Crown", "Crown", "Fire", length=2.4, then=[(0.1, show("Effects/FireCrown", "Places/Head", 2.4)), (CAST, shake(0.4, 0.8), sound("Quake", 0.7))])
shot("Monsters/Wasps", "Wasps", trigger="Attack01", length=0.9, begins=None, hand="Foot/Head/Launch")
shot("Monsters/WingDust", "LightBolt", trigger="Attack01", length=0.9, begins=None, hand="Foot/Head/Launch")
shot("Monsters/Ladle", "Wax", trigger="Cast01", begins="Swing")
shot("Monsters/LoadedCoin", "DarkBolt", trigger="Attack01", length=0.9, begins="Coin")
# A boss's own: his dice say where the first one goes.
skill("Monsters/ThreeDice", 1.6, [(0, animate("Cast01"), show("Effects/GoldCircle", FOOT, 1.2))],
      sing=(4.2, [(0, animate("Guide01"), sound("Coin")), (1, sound("Coin")), (2.5, sound("Cast"))]), kind="LongRangeSkill",
      beside=["GamblerSkillBehaviour"], WarHeadTemplates=[effect("Skills/Warheads/DieWarHead")])
for side in ("Plus", "Minus"):
    write(f"templates/TavPrefabs/Skills/Boss/Gambler/DiceContainer_{side}.prefab",
          {"template": "templates/TavPrefabs/UI/BattleUI/Dice.prefab", "name": f"DiceContainer_{side}"})


# --- What heroes do at home while nobody calls them, and how they greet whoever recruits them. Nobody is there to be hit.
for name, trigger, circle_name, beside in (
        ("Guard", "Attack01", "Gold", [(0.3, show("Effects/SteelCut", BODY, 0.6), sound("Swing", 0.3))]),
        ("Blades", "Attack01", None, [(0.3, show("Effects/SteelCuts", BODY, 1.2), sound("Swing", 0.3))]),
        ("Light", "Cast01", "Green", [(0.5, show("Effects/Lamp", HAND, 1.4), sound("Heal", 0.25))]),
        ("Aim", "Attack01", None, [(0.2, sound("Arrow", 0.3))]),
        ("Fire", "Cast01", "Red", [(0.1, show("Effects/GatherFire", HAND, 1.4), sound("Cast", 0.25))]),
        ("Shade", "Attack01", None, [(0.3, show("Effects/VioletCut", BODY, 0.6), sound("Swing", 0.25))]),
        ("Frost", "Cast01", "Ice", [(0.1, sound("Cast", 0.25))])):
    ring = [show(f"Effects/{circle_name}Circle", FOOT, 1.2)] if circle_name else []
    skill(f"Home/Relax{name}", 2, [(0, animate(trigger), *ring), *beside])
    skill(f"Home/Recruit{name}", 2, [(0, animate("Recruit"), show("Effects/GoldCircle", FOOT, 1.6), sound("Reward")), *beside])
