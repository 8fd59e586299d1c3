"""Random but valid fights for tools/fights: heroes, enemies, skills, effects and buffs of all kinds, and now and then something
that no table has. What can happen in a fight stands here: a new kind of row gets its line."""
import json
import random
import shutil
from typing import NamedTuple

SKILLS = "TavPrefabs/Skills"
CURVES = ["Linear", "Linear", "Parabolic", "Arc", "Snake", "Spiral"]


class Real(NamedTuple):
    least: float
    most: float


FIRST_LEVEL = 50000
UNKNOWN = 999999999  # an id that a newer server may name

# Rows of buffs: their kind, and what may follow it. A tuple is a choice, a text names something of this fight.
NUMBER = (1, 10, 0.5, 100, -10, 0.1, 1000, Real(0, 50))
ATTRIBUTE = (1, 2, 3, 4, 5, 6, 7, 10, 11, 13, 14, 15, 17, 19, 20, 21, 22, 23, 25, 29, 31, 32, 33, 34, 36)
FORMULA = (1, 2, 3, 4, 5, 6, 7)
SHIELD = [0, Real(1, 300), 0, 0, (0, 0.2), (1, 2), (1, 2), (0, 1)]
AT_ONCE = {
    101: [Real(0, 1), Real(0, 60), 0, 0, (0, 1)], 102: [0.5, 20, 0, 0, (0, 1)],
    103: [0.5, 20, 0, 0, 0, 0, (0, 0.5), (0, 1), 0.1, 0.5], 104: [1, 20, 0, 0, 1],
    105: [0, (1, 50, 200, 2000), 0, 0], 106: [0, 0, (1, 2, 4), 0, 0, Real(0, 0.3)],
    107: [0, Real(1, 200), 0, 0], 108: [0, 0, 4, 0, 0, 0.1], 109: [], 110: [], 111: [], 112: [], 113: [], 114: [],
    115: [], 117: [Real(-60, 60)], 118: ["skill", (0, 1, 2, 3)], 119: ["skill", "skill"], 120: [1], 121: [],
    122: ["buff"], 124: [FORMULA, 0.1, 0, "condition"], 125: [FORMULA, 0.1, 0, "condition"], 126: [], 127: [1],
    128: [0.5], 129: [(1, 2), Real(0, 1)], 130: [(1, 2), Real(0, 1), (1, 2, 3, 4, 5, 6, 7, 8)], 131: [],
    132: [(0.5, 0.9, 0.1)], 133: ["effect", (0, 1)], 134: [], 135: [3], 136: [], 137: [(1, 2, 3)],
    138: ["buff", (1, 2)], 139: ["buff", "buff"],
}
STATES = {kind: [0] for kind in (301, 303, 304, 305, 306, 307, 308, 310, 313, 314, 315, 316, 317, 318, 319, 320, 321,
                                 401, 402, 403)} | {302: [(101, 10101, -1, UNKNOWN)]}
LASTING = {
    501: SHIELD, 502: [(1, 2, 3, 4, 5)], 507: [(101, 301, 600, 105, 107)], 513: [(1, 2), (0.2, 5), 0],
    514: [Real(0, 1)], 515: [Real(0, 1)], 518: ["effect"], 519: [(1, 2, 3), 50],
    521: [ATTRIBUTE, NUMBER, 0, (1, 2)], 522: [(1, 5, 12)], 524: [(1, 2)], 525: ["skill", "substitute", (0, 1)],
    526: [Real(0, 1)], 527: [], 528: ["buff"], 529: ["buff"], 530: [], 531: [1, 1], 532: [(1, 2, 3), Real(-1, 1)],
    533: [], 534: [(1, 2)], 535: [(-1, 1), 1], 536: [(0.5, 2, 1.3)], 538: [],
    539: ["skill", (1, 2, 3, 4, 5, 6, 7, 8, 9, 10), (0.5, 1, 2)], 540: [Real(0, 360), Real(1, 6)],
    541: [(0, 1, 2), 1, 0.1, 1, 1, 5], 542: [30], 543: [1, 1, (-0.1, 0.1), "effect"], 544: [(1, 2, 3), FORMULA, 0.2, 0],
    545: ["buff"], 546: SHIELD,
}
ATTRIBUTES = {600: [ATTRIBUTE, NUMBER, (0, 1)]}
SPECIAL = {
    701: ["beast", Real(1, 4), Real(0, 360), (1, 3), (0, 1, 2), (0, 1), 0], 702: [], 703: [(0, 1)],
    704: [Real(0.5, 4)], 705: ["effect", (0, 1)], 706: ["beast", (2, 5), "effect"], 713: [(1, 3), (1, 2, 3)],
    714: [(1, 2, 3), "effect", (0, 1)],
}
ROUND_A_BOSS = {711: [(1, 2), Real(-180, 180)], 712: [(1, 2), Real(-180, 180)]}

# Warheads: the rule that strikes, the component, and its settings.
WARHEADS = {
    "Collider": ("Collider", "Collider", dict(DestroyWarHeadTimePoint=0.2)),
    "Time": ("Time", "Time", dict(DamageTimePoint=0.5, DestroyWarHeadTimePoint=0.8)),
    "Position": ("Position", "Position", {}),
    "Spread": ("Spread", "Spread", {}),
    "Rotation": ("Rotation", "Rotation", dict(DamageTimePoint=0.3, DestroyWarHeadTimePoint=1,
                                              SelfRotateType="Clockwise", SelfRotateSpeed=90)),
    "Link": ("Link", "Link", dict(DestroyWarHeadTimePoint=1.2)),
    "Distance": ("Collider_Distance", "Distance", dict(MoveDistance=5)),
    "Chain": ("Chain", "Chain", dict(ChainCount=3, ChainRange=30, ChainDelayTime=0.3, DestroyWarHeadTimePoint=0.5)),
    "Eject": ("Collider_Eject", "Eject", dict(EjectCount=3, EjectRange=30)),
    "Encircle": ("Collider_EjectEncircle", "EjectEncircle", dict(EjectCount=2, EjectRange=30,
                                                                 DestroyWarHeadTimePoint=0.3)),
    "Ray": ("Ray", "Ray", dict(Width=2, Length=12, DestroyWarHeadTimePoint=0.55)),
    "Sources": ("SourcesChain", "SourceChain", dict(ChainCount=3, ChainRange=30, ChainDelayTime=0.5,
                                                    DestroyWarHeadTimePoint=3)),
    "Scatter": ("SourceScatterChain", "SourceScatterChain", dict(ChainCount=0, ChainRange=30, ChainDelayTime=0.2,
                                                                 DestroyWarHeadTimePoint=3)),
}


class Content:
    """A copy of a content folder that grows by fights."""

    def __init__(self, source, target):
        shutil.copytree(source, target)
        self.folder = target
        names = ("skill_condition", "buff_base", "skill_effect", "skill_base", "hero_character", "hero_base", "hero_upgrade",
                 "hero_talent", "map_monster", "map_base", "map_general")
        self.tables = {name: json.loads((target / f"tables/{name}.json").read_text()) for name in names}
        self.knight = next(row for row in self.tables["hero_character"] if row["id"] == 1)
        self.icon = next(row["icon"] for row in self.tables["skill_base"] if row.get("icon"))
        self.models = sorted({row["modelURL"] for row in self.tables["hero_character"]})

    def write(self, path, value):
        (self.folder / path).parent.mkdir(parents=True, exist_ok=True)
        (self.folder / path).write_text(json.dumps(value))

    def add_fights(self, seeds):
        """Gives what the driver needs to know of each."""
        fights = [Fight(self, seed) for seed in seeds]
        for name, rows in self.tables.items():
            self.write(f"tables/{name}.json", rows)
        player = json.loads((self.folder / "server/enterGame.json").read_text())["player_info"]
        heroes = [hero for fight in fights for hero in fight.heroes]
        self.write("server/enterGame.json", dict(tableDataKeys__=[], player_info=player, user_hero=heroes))
        self.write("settings.json", dict(log=True))
        startup = json.loads((self.folder / "scenes/Startup.json").read_text())
        startup["nodes"].append(dict(name="watch", keep=True, components=[dict(type="Tools.FightWatch")]))
        self.write("scenes/Startup.json", startup)
        return [fight.describe() for fight in fights]


class Fight:
    """It depends on its own seed alone, whatever else there is."""

    def __init__(self, content, seed):
        self.content = content
        self.chance = random.Random(seed)
        self.choose, self.whole = self.chance.choice, self.chance.randint
        self.level = FIRST_LEVEL + seed
        self.made = {False: 0, True: 500}
        self.known = {name: [] for name in ("buff", "effect", "condition", "beast")}
        self.known["substitute"] = [self.level * 1000 + 500, self.level * 1000 + 501]  # skills that nobody has from the start
        self.known["skill"] = [self.level * 1000 + 502 + i for i in range(12)]  # the first ones; fewer may come to be
        self.models = content.models
        self.sets_health = False  # to a share, or by the greatest: without a number

        self.is_boss_fight = self.chance.random() < 0.3
        self.actions = [f"{SKILLS}/Common/{name}.prefab" for name in ("Strike", "ArrowAttack", "Cast", "DarkBoltAttack")]
        self.actions += [f"{SKILLS}/Heroes/{name}.prefab" for name in ("FallingStar", "LampUnveiled", "ThreeCuts", "LastWord")]
        self.actions += [self.performance(name) for name in WARHEADS]
        self.known["condition"] = [self.condition(), self.condition()]
        # Nothing names what comes after it: no buff brings itself back.
        self.known["buff"] = [self.buff() for _ in range(6)]
        self.known["effect"] = [self.effect() for _ in range(3)]
        for _ in self.known["substitute"]:
            self.skill()
        self.known["beast"] = [self.monster([self.normal_attack()], [[1], [1, 2], [1, 2, 3]]) for _ in range(2)]
        self.known["buff"] += [self.buff() for _ in range(10)]
        self.models = content.models * 5 + ["Models/Nobody.prefab"]  # summoned ones would fill the log with it

        self.heroes = self.some(1, 5, self.hero)
        waves = [self.some(1, 1 if self.is_boss_fight else 6, self.enemy)]
        if not self.is_boss_fight and self.chance.random() < 0.25:
            waves.append(self.some(1, 3, lambda: self.rarely(UNKNOWN, self.enemy())))
        self.content.tables["map_base"].append(dict(
            id=self.level, type=1, sceneId="BattleForest", areaType=2 if self.is_boss_fight else 1, battlePointParameters=[550],
            needBossIntroduce=int(self.is_boss_fight and seed % 2), battleDuration=60) | self.company() | self.stories())
        self.content.tables["map_general"].append(dict(
            id=self.level, enemyIds=waves, sections=[[i + 1, 1, 0] for i in range(len(waves))],
            locations=[[0] if self.is_boss_fight else [i + 1 for i in range(len(wave))] for wave in waves]))

    def company(self):
        """The level's layout, and who else is there."""
        layout = "Lair.prefab" if self.is_boss_fight else "Forest.prefab"
        if self.chance.random() < 0.7:
            return dict(battleEditorId=layout)
        if self.is_boss_fight:
            return dict(battleEditorId=layout, npcData=[[self.enemy(), angle, 6] for angle in (150, 210)])
        villagers, walker, thief = [1, self.enemy()], [2, self.enemy()], [4, 1, 2, 1, self.enemy(), self.whole(0, 1)]
        return dict(battleEditorId="Trail.prefab", otherIds=[self.choose([villagers, walker, thief])])

    def stories(self):
        """They can all be skipped."""
        if self.chance.random() < 0.8:
            return {}
        return dict(storyLine=dict(battle_before=1, sub_battle_before_2=3, battle_end=2))

    def describe(self):
        return {"level": self.level, "setsHealth": self.sets_health, "heroes": [hero["cid"] for hero in self.heroes],
                "skills": [int(skill) for hero in self.heroes for skill in hero["skills"]],
                "isManual": self.chance.random() < 0.33, "isPlayedAgain": self.chance.random() < 0.5,
                "isDisturbed": self.chance.random() < 0.4, "isUnseen": self.chance.random() < 0.2}

    def add(self, table, row):
        is_skill = table == "skill_base"
        number = self.level * 1000 + self.made[is_skill]
        self.made[is_skill] += 1
        self.content.tables[table].append(row | {"id": number})
        return number

    def some(self, least, most, make):
        return [make() for _ in range(self.whole(least, most))]

    def performance(self, name):
        """The template of a skill that fires such a warhead."""
        rule, component, settings = WARHEADS[name]
        curve = self.choose(CURVES)
        name += curve
        flight = dict(Type="PlayParticleFX", FlyingSpeed=8, Rotate=True,
                      BallisticType=curve,
                      ParticleFXTemplate="templates/TavPrefabs/Effects/FlameBand.prefab",
                      ExplosionFXTemplate="templates/TavPrefabs/Effects/FireBurst.prefab")
        warhead = f"templates/{SKILLS}/Random/{name}WarHead.prefab"
        self.content.write(warhead, dict(name=f"{name}WarHead", components=[
            dict(type="TavGamePlay.AttackBehaviour", DamageJudgeType=f"BaseOn{rule}", AttackEventList=[flight]) | settings,
            dict(type="LumoAI.GuidanceSystem"), dict(type=f"TavGamePlay.WarHeadBaseOn{component}"),
            dict(type="Engine.SphereCollider", isTrigger=True, radius=0.3)]))
        self.content.write(f"templates/{SKILLS}/Random/{name}.prefab", dict(name=name, components=[dict(
            type="TavGamePlay.LongRangeSkill", SkillType="DirectOneShot", AttackType="LongRange", TimeOfOutput=1.3,
            SkillTimeLine=[dict(TimePoint=0, Event=dict(Type="TriggerAnimation", AniTriggerName="Cast01"))],
            WarHeadTemplates=[warhead], LaunchPointTransPath="Places/Foot")]))
        return f"{SKILLS}/Random/{name}.prefab"

    def rarely(self, strange, sound):
        """What a newer server may name."""
        return strange if self.chance.random() < 0.01 else sound

    def value(self, wanted):
        if isinstance(wanted, str) and self.chance.random() < 0.02:
            return UNKNOWN
        if isinstance(wanted, Real):
            return self.chance.uniform(*wanted)
        if isinstance(wanted, tuple):
            return self.value(self.choose(wanted))
        return self.choose(self.known[wanted]) if isinstance(wanted, str) else wanted

    def condition(self):
        return self.add("skill_condition", dict(
            targetSide=self.whole(1, 2), targetType=self.choose([2, 3, 5]), targetCount=1, chance=1,
            conditionType=self.rarely(99, self.choose([1, 2, 6, 7, 8])), conditionValue=self.choose([-0.5, 0.5, 5, 301, 600, 0.3])))

    def buff_row(self):
        rows = self.choose([AT_ONCE, AT_ONCE, AT_ONCE, STATES, STATES, LASTING, LASTING, ATTRIBUTES, SPECIAL])
        if rows is SPECIAL and self.is_boss_fight:
            rows = SPECIAL | ROUND_A_BOSS
        kind = self.choose(list(rows))
        names_nobody = any(isinstance(wanted, str) and not self.known[wanted] for wanted in rows[kind])
        if names_nobody or (kind == 701 and self.chance.random() < 0.4):  # a summon is a fighter more
            return [105, 0, 10, 0, 0]
        row = [self.rarely(self.choose([199, 399, 560, 699, 799]), kind)] + [self.value(wanted) for wanted in rows[kind]]
        self.sets_health |= kind == 132 or (kind in (521, 600) and row[1] in (5, 10))
        return row

    def buff(self):
        rows = [self.buff_row() for _ in range(self.choose([1, 1, 1, 2, 2, 3, 8]))]
        row = dict(effects=rows, bod=self.whole(1, 2), maxLayers=self.choose([0, 1, 1, 3]), canBeDispel=1,
                   chance=self.choose([[1, 0, 0, 0], [1, 0, 0, 0], [0.5, 0, 1, 1]]), effectSide=self.choose([0, 0, 1, 2]))
        if self.chance.random() < 0.65:
            # What several ticks add to an attribute stays, but for one tick's share: such rows act once.
            may_repeat = all(kind < 500 or kind >= 700 or kind in (507, 518, 534, 542, 545) for kind, *_ in rows)
            row |= dict(buffDuration=self.choose([0.3, 1, 2, 4, 8, 60]), effectTimer=self.whole(1, 2),
                        effectCount=self.choose([1, 2, 5]) if may_repeat else 1)
            if self.chance.random() < 0.25 and may_repeat:
                row |= dict(triggerCondition=self.rarely(99, self.whole(1, 20)), effectCount=self.choose([0, 0, 1]),
                            canEffectiveCount=self.choose([0, 0, 1, 3]))
            elif self.chance.random() < 0.1:
                row |= dict(effectConditions=[[self.whole(1, 2)], [self.value("condition")]], effectCount=0 if may_repeat else 1)
            if self.chance.random() < 0.3:
                row["interruptCon"] = [self.choose([1, 2, 3, 5, 6, 7, 8, 9, 10])]
        if self.chance.random() < 0.3:
            row["effectType"] = [self.whole(1, 3)]
        return self.add("buff_base", row)

    def effect(self):
        shape = self.choose([0, 0, 1, 2, 3, 4, 4, 5, 6])
        row = dict(targetSide=self.whole(1, 2), targetType=self.rarely(99, self.choose([1, 2, 3, 3, 4, 5, 6, 7, 11, 12, 13])),
                   targetCount=self.choose([0, 1, 2]), rangeType=self.rarely(99, shape), rangePoint=self.whole(1, 3),
                   skillEffectType=self.whole(0, 2),
                   rangeValue={1: [5], 2: [120, 8], 3: [4, 12], 5: [1], 6: [0, 9]}.get(shape, []),
                   startBuffs=self.some(1, 3, lambda: self.value("buff")), specialArgs=[[2, self.choose([0, 0, 0.5, 2])]])
        if self.chance.random() < 0.3:
            row |= dict(effectBuffs=self.some(1, 3, lambda: self.value("buff")), effectDuration=self.choose([1, 3]),
                        effectTimer=self.whole(1, 2), effectCount=self.whole(1, 4))
        if self.chance.random() < 0.15:
            row["endBuffs"] = self.some(1, 3, lambda: self.value("buff"))
        return self.add("skill_effect", row)

    def normal_attack(self):
        hit = self.add("buff_base", dict(effects=[[101, 1, 5, 0, 0]], effectSide=1, bod=2, maxLayers=1, chance=[1, 0, 0, 0]))
        strike = self.add("skill_effect", dict(targetSide=1, targetCount=1, rangePoint=1, skillEffectType=2, startBuffs=[hit],
                                          specialArgs=[[2, 0]]))
        more = [self.effect()] if self.chance.random() < 0.4 else []
        return self.add("skill_base", dict(
            releaseType=1, targetSide=1, targetTypes=[1, 3], targetCount=1, hitPoints=[0.35], attackRange=90, showPostion=2,
            posType=1, skillAction=[self.choose(self.actions)], icon=self.content.icon, actionList=[1], effectCount=1,
            actionDuration=self.chance.uniform(0.5, 1.5), maxLevel=60, releaseCount=1, commonEffect=[[strike] + more]))

    def skill(self):
        kind = self.choose([2, 2, 3, 4, 5, 6, 8])
        row = dict(
            releaseType=kind, targetSide=self.whole(1, 2), targetTypes=self.choose([[3], [1, 3], [4], [5], [2], [7]]),
            targetCount=self.choose([1, 1, 3]), hitPoints=[0.35], attackRange=90, showPostion=2, posType={2: 3, 3: 2}.get(kind, 1),
            skillAction=[self.rarely(f"{SKILLS}/Nothing.prefab", self.choose(self.actions))], actionList=[1],
            icon=self.content.icon, effectCount=self.choose([1, 1, 2]), effectInterval=0.3, priority=self.whole(0, 30),
            actionDuration=self.chance.uniform(0.5, 1.5), maxLevel=60, releaseCount=self.choose([1, 1, 2, 3]),
            cdTime=self.choose([0.5, 2, 5, 10]), initTime=self.choose([0, 0.5, 2]), canBeInterrupt=self.whole(0, 2),
            canMoveAttack=self.whole(0, 1), commonEffect=self.some(1, 2, lambda: self.some(1, 2, self.effect)))
        if kind == 5:  # at an event
            row |= dict(triggerCondition=self.choose([0, 0, 4]), skillAction=self.choose([[], row["skillAction"]]))
        if kind == 6:  # an aura
            aura = self.add("buff_base", dict(effects=[[600, self.whole(1, 5), 5, 1]], bod=1, maxLayers=1, chance=[1, 0, 0, 0]))
            row |= dict(skillAction=[], commonEffect=[[self.add("skill_effect", dict(
                targetSide=self.whole(1, 2), targetType=3, rangeType=4, startBuffs=[aura]))]])
        if kind in (2, 3) and self.chance.random() < 0.1:
            row["singDuration"] = 0.8
        if kind in (2, 3, 4) and self.chance.random() < 0.1:
            row["condition"] = [[self.whole(1, 2)], [self.value("condition")]]
        if self.chance.random() < 0.15:
            row["startEffect"] = [[self.effect()]]
        return self.add("skill_base", row)

    def fighter(self, skills, death_modes):
        is_far = self.chance.random() < 0.5
        number = self.add("hero_character", self.content.knight | dict(
            skills=skills, attackRange=self.choose([6, 12]) if is_far else 1.5, attackRangeType=2 if is_far else 1,
            targetRules=[self.choose([3, 3, 4])], modelURL=self.choose(self.models), evolveModelUrl=[self.choose(self.models)],
            formationNumber=self.whole(1, 5), deathMode=self.choose(death_modes), talent=[], friendshipSkill=[], talentSkills=[]))
        self.content.tables["hero_base"].append(dict(
            id=number, cid=number, attackInterval=self.choose([0.3, 0.8, 1.5]), hp=self.choose([50, 500, 2000, 9000]),
            attackDamage=self.choose([10, 50, 200]), abilityPower=self.choose([0, 100]), hitChance=1,
            criticalChance=self.choose([0, 0.3]),
            dodgeChance=self.choose([0, 0.2]), blockChance=self.choose([0, 0.3]), blockDamage=10, criticalEffect=1.5,
            speed=self.choose([2, 4, 8]), scalingSize=1, hatred=self.whole(1, 50), starLevel=1, tenacity=self.choose([0, 0.5])))
        return number

    def hero(self):
        skills = [self.normal_attack()] + self.some(0, 3, lambda: self.rarely(UNKNOWN, self.skill()))
        number = self.fighter(skills, [[1]])
        self.content.tables["hero_upgrade"].append(dict(id=number, quality=1, attributeBonus={}))
        talents = {}
        if len(skills) > 1 and self.chance.random() < 0.6:  # one that gives a skill in place of another
            self.content.tables["hero_talent"].append(dict(id=number, effect=[[2, skills[1], self.skill()]], maxLevel=1))
            talents = {str(number): 1}
        return dict(cid=number, heroId=number, level=1, xp=0, qualityId=number, attrs=[0] * 37, battlePoint=550,
                    skills={str(one): 1 for one in skills}, talents=talents, soulId=0, friendshipSkill=[], plate={})

    def monster(self, skills, death_modes):
        return self.add("map_monster", dict(avatarId=self.fighter([], death_modes), level=1, skills=[[one, 1] for one in skills],
                                       scalingSize=1, difficultyLevel=1, initialHPPercent=1))

    def enemy(self):
        return self.monster([self.normal_attack()] + self.some(0, 3, lambda: self.rarely(UNKNOWN, self.skill())), [[1]])
