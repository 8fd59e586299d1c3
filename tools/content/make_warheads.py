#!/usr/bin/env python3
"""Makes what skills let go: content/templates/TavPrefabs/Skills/Warheads, one for each way to hit and more, and how
they look on their way."""
from effects import (DUST, EMBER, FADE, FIRE, FROST, GOLD, GREEN, GROW, ICE, IN_AND_OUT, RED, SHRINK, STEEL, VIOLET, WAX,
                     band, ground, node, particles, template, write)


def effect(name):
    return f"templates/TavPrefabs/Effects/{name}.prefab"


def sound(name):
    return f"sounds/Effects/{name}.wav"


def warhead(name, rule, kind, look=None, curve="Linear", speed=12, burst=None, bang=None, song=None, size=0.35, turns=True,
            parts=(), children=(), **settings):
    """`look` flies, `burst` is where it ends. `parts` and `children` are drawn by the warhead itself."""
    event = {"Type": "PlayParticleFX", "BallisticType": curve, "FlyingSpeed": speed, "Rotate": turns}
    for key, value in (("ParticleFXTemplate", look and effect(look)), ("ExplosionFXTemplate", burst and effect(burst)),
                       ("ExplosionAudioClip", bang and sound(bang))):
        if value:
            event[key] = value
    events = [event] + ([{"Type": "PlayAudio", "AudioClip": sound(song), "Volume": 0.7}] if song else [])
    template(f"Skills/Warheads/{name}WarHead",
             {"type": "TavGamePlay.AttackBehaviour", "AttackName": name, "DamageJudgeType": rule, "AttackEventList": events,
              **settings},
             {"type": "LumoAI.GuidanceSystem"}, {"type": f"TavGamePlay.WarHead{kind}"},
             {"type": "Engine.SphereCollider", "isTrigger": True, "radius": size}, *parts, children=children)


def trail(color, width=0.16, seconds=0.18):
    return {"type": "Engine.TrailRenderer", "sharedMaterials": ["materials/Beam.mat"], "time": seconds,
            "startColor": [*color, 0.9], "endColor": [*color, 0], "startWidth": width, "endWidth": 0.02}


def bolt(name, color, end, size=0.42, look="Soft"):
    """A ball of light that leaves sparks behind."""
    template(f"Effects/Flying{name}", trail(color, size * 0.8, 0.25), children=[
        node("core", particles(color, (size, size * 1.2), (0.08, 0.1), look=look, rate=40, fade=FADE)),
        node("sparks", particles(end, (0.08, 0.16), (0.2, 0.4), (0, 0.5), look=look, rate=45, shape="Sphere", shapeRadius=0.1,
                                 useWorldSpace=True, size=SHRINK))])


def burst(name, color, size=0.5, count=16):
    template(f"Effects/{name}Burst", particles(STEEL, (size * 2.2, size * 2.4), (0.12, 0.12), burst=1, size=GROW),
             children=[node("parts", particles(color, (size * 0.3, size * 0.6), (0.25, 0.5), (1.5, 4), look="Soft", burst=count,
                                               shape="Sphere", shapeRadius=0.1, size=SHRINK))])


def box(size, at=(0, 0, 0), turn=None, look="Steel"):
    return node("part", {"type": "Engine.MeshRenderer", "sharedMesh": "models/Box.mesh",
                         "sharedMaterials": [f"materials/{look}.mat"]}, at=at, turn=turn, size=size)


# --- How they look.
for name, color in (("Steel", (0.72, 0.74, 0.78)), ("Feather", (0.86, 0.83, 0.74)), ("Ember", (0.85, 0.3, 0.1)),
                    ("Ivory", (0.95, 0.92, 0.82))):
    write(f"materials/{name}.mat", {"shader": "Scene/Lit", "values": {"_Color": [*color, 1], "_Gloss": 0.2}})
bolt("Light", GOLD, STEEL)
bolt("Fire", FIRE, EMBER, 0.5)
bolt("Ice", ICE, FROST)
bolt("Dark", VIOLET, RED)
bolt("Spark", VIOLET, STEEL, 0.34)
for name, color, size in (("Light", GOLD, 0.4), ("Fire", FIRE, 0.8), ("Ice", ICE, 0.5), ("Dark", VIOLET, 0.5), ("Ash", EMBER, 0.6)):
    burst(name, color, size)
bolt("Wax", WAX, GOLD, 0.5)
burst("Wax", WAX, 0.6, 24)
template("Effects/FlyingWasps", children=[
    node("wasps", particles((0.95, 0.72, 0.12), (0.09, 0.13), (0.25, 0.35), (0.3, 0.9), look="Soft", rate=60, shape="Sphere", shapeRadius=0.35)),
    node("dark", particles((0.12, 0.09, 0.06), (0.08, 0.12), (0.25, 0.35), (0.3, 0.9), look="Soft", rate=50, shape="Sphere", shapeRadius=0.35))])
template("Effects/FlyingArrow", trail(STEEL, 0.07, 0.2),
         children=[box((0.03, 0.03, 0.75)), box((0.09, 0.09, 0.1), (0, 0, 0.4)), box((0.14, 0.02, 0.16), (0, 0, -0.33), look="Feather"),
                   box((0.02, 0.14, 0.16), (0, 0, -0.33), look="Feather")])
template("Effects/FlyingAxe", children=[
    node("blade", {"type": "Client.Rotate", "axis": [0, 1, 0], "rate": 900},
         children=[box((0.07, 0.06, 0.7), look="Feather"), box((0.36, 0.05, 0.26), (0.14, 0, 0.26)),
                   node("trail", trail(STEEL, 0.2, 0.15), at=(0.2, 0, 0.3))])])
template("Effects/FlyingFlask", trail(FIRE, 0.1, 0.2), children=[
    node("flask", {"type": "Client.Rotate", "axis": [1, 0, 0], "rate": 540},
         children=[box((0.2, 0.24, 0.2), look="Ember"), box((0.08, 0.14, 0.08), (0, 0.18, 0), look="Feather")])])
template("Effects/FlyingDie", trail(GOLD, 0.3, 0.25), children=[
    node("die", {"type": "Client.Rotate", "axis": [1, 1, 0], "rate": 420}, children=[box((0.5, 0.5, 0.5), look="Ivory")])])
template("Effects/Orb", children=[
    node("orb", particles(ICE, (0.7, 0.8), (0.1, 0.12), look="Soft", alpha=0.8, rate=30), at=(0, 0.9, 0)),
    node("flakes", particles(FROST, (0.14, 0.24), (0.3, 0.5), (-1.8, -1.4), look="Flake", rate=34, shape="Sphere", shapeRadius=0.9,
                             fade=IN_AND_OUT), at=(0, 0.9, 0))])
template("Effects/Blades", children=[
    *(box((0.9, 0.05, 0.2), (x, 0, 0)) for x in (-1, 1)), *(box((0.2, 0.05, 0.9), (0, 0, z)) for z in (-1, 1)),
    *(node(f"trail{x}", trail(STEEL, 0.4, 0.25), at=(x, 0, 0)) for x in (-1.3, 1.3))])
template("Effects/FrostField", children=[
    ground("RingIce", 7, 1.5, 0.5),
    node("mist", particles(FROST, (0.8, 1.4), (0.6, 1), (3, 6), look="Smoke", alpha=0.45, burst=40, shape="Circle", shapeRadius=0.4,
                           size=GROW), turn=(-90, 0, 0), at=(0, 0.4, 0)),
    node("flakes", particles(FROST, (0.16, 0.3), (0.6, 1), (2, 5), look="Flake", burst=30, shape="Circle", shapeRadius=0.4,
                             rotations=[0, 360]), turn=(-90, 0, 0), at=(0, 0.6, 0))])
for name, color, end, width in (("Flame", FIRE, GOLD, 0.5), ("Ash", EMBER, FIRE, 0.42), ("Crown", GOLD, FIRE, 0.36)):
    template(f"Effects/{name}Band", band("Beam", color, width, end), children=[node("core", band("Beam", STEEL, width * 0.35))])
template("Effects/Drain", particles(GREEN, (0.14, 0.24), (0.4, 0.6), (0.4, 0.9), look="Soft", rate=24, shape="Sphere",
                                    shapeRadius=0.3, size=SHRINK))

template("Effects/Winnings", children=[
    node("flash", particles(GOLD, (5, 5), (0.16, 0.16), look="Flash", alpha=0.8, burst=1, size=SHRINK)),
    node("ring", particles(GOLD, (5, 5), (0.3, 0.3), look="Ring", burst=1, size=GROW)),
    node("coins", particles(GOLD, (0.22, 0.34), (0.8, 1.3), (4, 9), look="Coin", burst=34, shape="Cone", shapeRadius=0.4, shapeAngle=42,
                            rotations=[0, 360], gravityModifier=1.5, fade=((0, 1), (0.8, 1), (1, 0))), turn=(-90, 0, 0))])

# --- The warheads, by the way they hit. The heavy ones are felt.
SHAKE = {"IsNeedShakeCamera": True, "ShakeRange": 0.08, "ShakeDuration": 0.25}
for name, bang in (("Light", "Heal"), ("Fire", "Explosion"), ("Ice", "Hit"), ("Dark", "Hit")):
    warhead(name + "Bolt", "BaseOnCollider", "BaseOnCollider", "Flying" + name, burst=name + "Burst", bang=bang, speed=13)
warhead("Wasps", "BaseOnCollider", "BaseOnCollider", "FlyingWasps", "Bezier", 8)
warhead("Wax", "BaseOnCollider", "BaseOnCollider", "FlyingWax", "Bezier", 9, burst="WaxBurst", bang="Hit")
warhead("Arrow", "BaseOnCollider", "BaseOnCollider", "FlyingArrow", "Parabolic", 18, song="Arrow")
warhead("FireBall", "BaseOnCollider", "BaseOnCollider", "FlyingFire", "Bezier", 7, burst="FireBurst", bang="Explosion", **SHAKE)
warhead("Orb", "BaseOnTime", "BaseOnTime", "Orb", "None", burst="IceBurst", bang="Hit", turns=False, DamageTimePoint=0.6,
        DestroyWarHeadTimePoint=0.8)
warhead("Die", "BaseOnCollider_Distance", "BaseOnDistance", "FlyingDie", speed=7, burst="Winnings", bang="Thud", MoveDistance=11,
        IsCanBeBlocked=True, size=0.5, IsNeedShakeCamera=True, ShakeRange=0.4, ShakeDuration=0.6)
warhead("Ricochet", "BaseOnCollider_Eject", "BaseOnEject", "FlyingSpark", "Arc", 14, burst="DarkBurst", bang="Arrow", EjectCount=4,
        EjectRange=7)
warhead("Blades", "BaseOnRotation", "BaseOnRotation", "Blades", "None", turns=False, song="Swing", DamageTimePoint=0.2,
        DestroyWarHeadTimePoint=2.2, SelfRotateType="Clockwise", SelfRotateSpeed=720, RotateMode="SelfRotation")
warhead("Leech", "BaseOnLink", "BaseOnLink", curve="None", burst="Drain", song="Cast", DestroyWarHeadTimePoint=2,
        parts=[{**band("Beam", GREEN, 0.4, VIOLET), "useWorldSpace": False, "positions": [[0, 0, 0], [0, 0, 1]]}])
warhead("Flask", "BaseOnPosition", "BaseOnPosition", "FlyingFlask", "Parabolic", 9, burst="FireBurst", bang="Explosion", **SHAKE,
        TargetWarningTemplate=effect("WarningFlask"))
warhead("LeapingFlame", "BaseOnChain", "BaseOnChain", "FlameBand", burst="FireBurst", song="Explosion", ChainCount=4, ChainRange=8,
        ChainDelayTime=0.25, DestroyWarHeadTimePoint=0.5)
warhead("Frost", "BaseOnSpread", "BaseOnSpread", None, "None", burst="FrostField", turns=False, song="Cast")
warhead("Bonds", "BaseOnSourcesChain", "BaseOnSourceChain", "AshBand", burst="AshBurst", song="Cast", ChainCount=4, ChainRange=7,
        ChainDelayTime=0.4, DestroyWarHeadTimePoint=3)
warhead("Gaze", "BaseOnRay", "BaseOnRay", burst="AshBurst", song="Cast", Width=1.6, Length=12, DestroyWarHeadTimePoint=1.5,
        parts=[band("Beam", GOLD, 0.7, FIRE)], children=[node("core", band("Beam", STEEL, 0.25))])
warhead("Axe", "BaseOnCollider_EjectEncircle", "BaseOnEjectEncircle", "FlyingAxe", speed=11, song="Swing", turns=False, EjectCount=2,
        EjectRange=6, DestroyWarHeadTimePoint=0)
# Its links are measured from one target to the next: twice as far as it is cast, for those on either side of the caster.
warhead("Crown", "BaseOnSourceScatterChain", "BaseOnSourceScatterChain", "CrownBand", burst="Drain", song="Cast", ChainCount=0,
        ChainRange=18, ChainDelayTime=0.2, DestroyWarHeadTimePoint=2)
template("Effects/WarningFlask", children=[ground("Warning", 5, 2, 0.3)])
