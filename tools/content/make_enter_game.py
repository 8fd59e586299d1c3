#!/usr/bin/env python3
"""Writes what the game server would answer to a player who enters the game, content/server/enterGame.json, and the heroes whom
he can recruit, content/server/recruits.json. The heroes' numbers follow from the sample tables, so run it again when those change."""
import json
import math
import pathlib

CONTENT = pathlib.Path(__file__).resolve().parents[2] / "content"
ATTRIBUTES = 37
TEAM = [(1, 102, 12), (2, 202, 12), (3, 301, 11), (4, 401, 10), (5, 501, 9), (6, 601, 6)]  # character, star row, level


def table(name):
    rows = json.loads((CONTENT / "tables" / f"{name}.json").read_text())
    return {row["id"]: row for row in rows}


heroes, characters, skills = table("hero_base"), table("hero_character"), table("skill_base")
settings = {key: row["value"] for key, row in table("global_setting").items()}


def attributes(hero, level):
    values = [0.0] * ATTRIBUTES
    grown = level - 1
    growth = grown * (hero.get("attrGrowMod", 0) * grown + 1)
    for index, name in enumerate(("attackDamage", "abilityPower", "armorClass", "spellResist", "hp"), 1):
        values[index] = float(round(hero.get(name, 0) + hero.get(name + "Grow", 0) * growth))
    fields = {13: "hitChance", 14: "dodgeChance", 15: "blockChance", 16: "blockDamage", 17: "criticalChance",
              18: "resistCriticalChance", 19: "criticalEffect", 30: "hatred", 31: "coldDown", 32: "tenacity", 34: "speed"}
    for index, name in fields.items():
        values[index] = float(hero.get(name, 0))
    return values


def battle_point(hero, character, a, levels):
    action = next(skills[s].get("actionDuration", 0) for s in character["skills"] if skills[s].get("releaseType") == 1)
    offence = (a[1] + a[2]) / (action + hero["attackInterval"]) * ((a[19] - 1) * a[17] + 1) * a[13]
    defence = a[5] * ((a[3] + a[4]) * 0.5 * settings["armorClassMod1"] + 1) / (1 - a[14]) + a[16] * a[15]
    k = settings["battlePointAdjustMod"]
    total = offence ** k * defence ** k + a[31] * settings["battlePointAttrMod2"] + a[18] * settings["battlePointAttrMod5"]
    m = [settings[f"skillBattlePointMod{i}"] for i in range(1, 5)]
    for skill, level in levels.items():
        position = skills[int(skill)].get("posType", 0)
        if position and skills[int(skill)].get("unlockCondition", 0) <= hero["starLevel"]:
            total += (settings[f"skillBattlePointQualityMod{character['quality']}"] * settings[f"skillBattlePointPosMod{position}"]
                      * (m[0] * level ** 3 + m[1] * level ** 2 + m[2] * level + m[3]))
    return math.floor(total + 0.5)


def hero_record(cid, row, level):
    hero, character = heroes[row], characters[cid]
    levels = {str(skill): max(1, level // 2) for skill in character["skills"]}
    values = attributes(hero, level)
    return {"cid": cid, "heroId": row, "level": level, "xp": 40 * level, "qualityId": 1, "attrs": values,
            "battlePoint": battle_point(hero, character, values, levels), "skills": levels, "talents": {}, "soulId": 0,
            "friendshipSkill": [], "plate": {}}


team = [hero_record(*member) for member in TEAM]
reply = {
    "tableDataKeys__": ["user_item", "user_task"],
    "player_info": {"roleName": "Ariane", "level": 12, "xp": 350, "coin": 184000, "diamond": 620, "energy": 74,
                    "energyCTS": 1700000000, "vipLevel": 1, "vipPoint": 60, "trainingMoney": 0, "honorMoney": 0,
                    "crusadeMoney": 0, "allianceMoney": 0, "allianceDkp": 0, "heroSoul": 15, "knowledgeLevel": 1,
                    "knowledgeXp": 0, "talentEnergy": 8, "suitMoney": 0, "avatar": 1,
                    "battlePoint": sum(hero["battlePoint"] for hero in team[:5])},
    "user_hero": team,
    "user_item": [["itemId", "count"], [101, 24], [102, 9], [201, 3], [1001, 18], [1002, 6]],
    "user_task": [["id", "progress", "state"], [1, 2, 0], [2, 5, 1]],
    "user_formation": {"d1": {"heros": [1, 2, 3, 4, 5]}},
    "user_artifact": {"1": {"artifactId": 1, "star": 1, "level": [2, 1], "evolution": 0}},
    "extra_data": {"artifactFormation": [1, 0, 0]},
    "user_mission": {"progress": 10003, "finishBattleCount": 0, "starLevel": {}},
    "user_msg": [],
    "user_activity": {},
    "functionList": [1, 2, 3, 4],
}
recruits = [hero_record(cid, character["initialId"], 1) for cid, character in characters.items() if character.get("drunbyActionPath")]

# What else an account holds was put there by hand, and stays.
kept = json.loads((CONTENT / "server/enterGame.json").read_text())
reply = kept | {key: kept[key] | value if isinstance(value, dict) and key in kept else value for key, value in reply.items()}
for name, data in (("enterGame", reply), ("recruits", recruits)):
    (CONTENT / "server" / f"{name}.json").write_text(json.dumps(data, indent=1) + "\n")
