#!/usr/bin/env python3
"""Writes what the game server answers to players who enter the game: content/server/newPlayer.json to one who begins, enterGame.json
to one who has come far and can try everything, and recruits.json the heroes who can be called. Their attributes and strength are what the client makes of it all: it is asked, so
build it first, and run this again when the tables change. An argument names another folder than build/release. With --tests the
accounts that the tests play with (tests/data/server) become the same."""
import json
import pathlib
import subprocess
import sys
import tempfile

ROOT = pathlib.Path(__file__).resolve().parents[2]
CONTENT = ROOT / "content"
ARGUMENTS = [argument for argument in sys.argv[1:] if argument != "--tests"]
BUILD = ROOT / (ARGUMENTS[0] if ARGUMENTS else "build/release")
TEAM = [(1, 102, 12), (2, 202, 12), (3, 301, 11), (4, 401, 10), (5, 501, 9), (6, 601, 6)]  # character, star row, level
GROWN = {1: {"talents": {"11": 3, "12": 1}, "soulId": 401, "friendshipSkill": [1], "plate": {"1": 1, "2": 2, "3": 3}},
         2: {"talents": {"21": 2}, "friendshipSkill": [2]},
         3: {"talents": {"31": 3, "32": 1}, "friendshipSkill": [1], "plate": {"1": 4}},
         4: {"talents": {"41": 2}},
         5: {"talents": {"51": 1}, "soulId": 402, "friendshipSkill": [2]}}
FIRST = [(1, 101, 1), (3, 301, 1)]  # with whom everybody begins: one who stands in front, one who heals
SECOND = 4  # who is called first: she aims, which the second level asks for

ASK = """
local json = require("cjson")
local heroes = InstanceDataManager.GetInstance()
local function ask(list)
    for _, record in ipairs(list) do
        local hero = heroes:GetHeroByInstanceID(record.cid)
        hero:RefreshHeroAttributes()
        hero:RefreshFutureAttributes()
        record.attrs = {}
        for i = 0, BattleAttributeManager.GetInstance().AttributesCount - 1 do
            record.attrs[i + 1] = hero.Attributes[i]
        end
        record.battlePoint = hero.FutureBattlePoint
    end
    return list
end
local frames = 0
EachFrame:Add(function()
    frames = frames + 1
    if frames == 2 then
        local game, recruits = json.decode([==[GAME]==]), json.decode([==[RECRUITS]==])
        DataCenterManager.GetInstance():InitGameData(Engine.Json.Parse([==[GAME]==]))
        local team = ask(game.user_hero)
        for i, record in ipairs(recruits) do
            record.cid = 100 + i
            heroes:UpdateHeroData(record)
        end
        print("ANSWER " .. json.encode({ team, ask(recruits) }))
        Engine.World.Quit(0)
    end
end)
"""


def hero_record(cid, row, level, skills, xp=0):
    return {"cid": cid, "heroId": row, "level": level, "xp": xp, "qualityId": 1, "attrs": [0], "battlePoint": 0,
            "skills": {str(skill): max(1, level // 2) for skill in skills}, "talents": {}, "soulId": 0, "friendshipSkill": [],
            "plate": {}}


def fill(game, recruits):
    """With the numbers that the client shows."""
    with tempfile.TemporaryDirectory() as folder:
        subprocess.run([BUILD / "pack", CONTENT, folder + "/content"], check=True, capture_output=True)
        client = [BUILD / "client", "--content", folder + "/content", "--data", folder + "/data", "--headless", "--frame-time", "0.02"]
        subprocess.run([*client, "--frames", "130"], check=True, capture_output=True)  # installs the scripts
        script = ASK.replace("GAME", json.dumps(game)).replace("RECRUITS", json.dumps(recruits))
        pathlib.Path(folder, "data/Lua/Lua/Try.lua").write_text(script)
        done = subprocess.run([*client, "--frames", "600"], check=True, capture_output=True, text=True)
    answers = next((line.split("ANSWER ", 1)[1] for line in done.stdout.splitlines() if "ANSWER " in line), None)
    if answers is None:
        sys.exit("the client did not answer:\n" + done.stdout + done.stderr)
    for records, filled in zip((game["user_hero"], recruits), json.loads(answers)):
        for record, numbers in zip(records, filled):
            record["attrs"] = [round(value, 4) for value in numbers["attrs"]]
            record["battlePoint"] = numbers["battlePoint"]


characters = {row["id"]: row for row in json.loads((CONTENT / "tables/hero_character.json").read_text())}
team = [hero_record(cid, row, level, characters[cid]["skills"], 40 * level) | GROWN.get(cid, {}) for cid, row, level in TEAM]
stones = [(1, 11, 30, 1), (2, 12, 120, 2), (3, 11, 0, 1), (4, 32, 260, 3)]  # id, unit, experience, extra attribute
game = {
    "tableDataKeys__": ["user_item", "user_task"],
    "player_info": {"roleName": "Ariane", "level": 12, "xp": 350, "coin": 184000, "diamond": 620, "energy": 74,
                    "energyCTS": 1700000000, "vipLevel": 1, "vipPoint": 60, "trainingMoney": 0, "honorMoney": 0,
                    "crusadeMoney": 0, "allianceMoney": 0, "allianceDkp": 0, "heroSoul": 15, "knowledgeLevel": 1,
                    "knowledgeXp": 0, "talentEnergy": 8, "suitMoney": 0, "avatar": 1, "battlePoint": 0},
    "user_hero": team,
    "user_item": [["itemId", "count"], [101, 24], [102, 9], [201, 3], [1001, 18], [1002, 6]],
    "user_task": [["id", "progress", "state"], [1, 2, 0], [2, 5, 1]],
    "user_formation": {"d1": {"heros": [1, 2, 3, 4, 5]}},
    "user_artifact": {"1": {"artifactId": 1, "star": 1, "level": [2, 1], "evolution": 0}},
    "user_stone": {str(i): {"id": i, "stoneUnitId": unit, "xp": xp, "extraAttr": {"1": {"id": extra, "level": 1}}}
                   for i, unit, xp, extra in stones},
    "user_suit": {str(i): {"id": i, "suitPartId": 500 + i, "quality": i % 2} for i in range(1, 5)},
    "user_hero_support": {"1": {"posId": 1, "cid": 6, "heroData": {"heroId": 601, "qualityId": 1, "level": 6}}},
    "user_handbook": {str(cid): {"heroId": row} for cid, row, level in TEAM},
    "user_alliance": {"magicAcademyAttr": {"1": 2, "5": 3}},
    "extra_data": {"artifactFormation": [1, 0, 0],
                   "suitInfo": {str(i): {"id": i, "level": 2, "star": 1 if i < 3 else 0, "overLimitLevel": 0} for i in range(1, 5)}},
    "trials": {},
    "iz_room_info": {"nodes": {}, "membersInfo": {}},
    "user_mission": {"progress": 10003, "finishBattleCount": 0, "starLevel": {}},
    "user_msg": [],
    "user_activity": {},
    "functionList": [1, 2, 3, 4],
    "crusadeData": {"buffs": {"1": 1, "3": 1}},
    "race_mission": {"buff": 3, "mission": 1},
    "WorldBossData": {"recommendHeros": [3, 4]},
}
recruits = [hero_record(cid, character["initialId"], 1, character["skills"]) for cid, character in characters.items()
            if character.get("drunbyActionPath")]
recruits.sort(key=lambda hero: hero["cid"] != SECOND)

# What else an account holds was put there by hand, and stays.
kept = json.loads((CONTENT / "server/enterGame.json").read_text())
game = kept | {key: kept[key] | value if isinstance(value, dict) and key in kept else value for key, value in game.items()}
beginning = game | {
    "player_info": game["player_info"] | {"level": 1, "xp": 0, "coin": 1000, "diamond": 50, "energy": 60, "vipLevel": 0, "vipPoint": 0,
                                          "heroSoul": 0, "talentEnergy": 0},
    "user_hero": [hero_record(cid, row, level, characters[cid]["skills"]) for cid, row, level in FIRST],
    "user_item": [["itemId", "count"], [201, 2]],
    "user_formation": {"d1": {"heros": [cid for cid, row, level in FIRST]}},
    "user_artifact": {}, "user_stone": {}, "user_suit": {}, "user_hero_support": {}, "user_alliance": {"magicAcademyAttr": {}},
    "user_handbook": {str(cid): {"heroId": row} for cid, row, level in FIRST},
    "extra_data": {"artifactFormation": [0, 0, 0], "suitInfo": {}},
    "user_mission": game["user_mission"] | {"progress": 0},
}
fill(game, [])
fill(beginning, recruits)
for each in (game, beginning):
    each["player_info"]["battlePoint"] = sum(hero["battlePoint"] for hero in each["user_hero"][:5])
for name, data in (("enterGame", game), ("newPlayer", beginning), ("recruits", recruits)):
    for folder in [CONTENT / "server"] + [ROOT / "tests/data/server"] * ("--tests" in sys.argv):
        (folder / f"{name}.json").write_text(json.dumps(data, indent=1) + "\n")
