#!/usr/bin/env python3
"""Writes how strong heroes are into the accounts that players begin with (content/server/newPlayer.json, and enterGame.json for who has
come far) and into recruits.json: their "attrs" and "battlePoint" are what the client makes of them and the tables. It is asked, so build it
first, and run this again when the tables change. All else in these files is written by hand, and stays. An argument names another folder
than build/release. With --tests the accounts that the tests play with (tests/data/server) become the same."""
import json
import pathlib
import subprocess
import sys
import tempfile

ROOT = pathlib.Path(__file__).resolve().parents[2]
CONTENT = ROOT / "content"
ARGUMENTS = [argument for argument in sys.argv[1:] if argument != "--tests"]
BUILD = ROOT / (ARGUMENTS[0] if ARGUMENTS else "build/release")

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


def fill(game, recruits):
    """With the numbers that the client shows."""
    with tempfile.TemporaryDirectory() as folder:
        if subprocess.run([BUILD / "pack", CONTENT, folder + "/content", "--anyway"], stdout=subprocess.DEVNULL, check=False).returncode != 0:
            sys.exit(1)  # it has told why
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


def read(name):
    return json.loads((CONTENT / f"server/{name}.json").read_text())


game, beginning, recruits = read("enterGame"), read("newPlayer"), read("recruits")
fill(game, [])
fill(beginning, recruits)
for each in (game, beginning):
    team = each["user_formation"]["d1"]["heros"]
    each["player_info"]["battlePoint"] = sum(hero["battlePoint"] for hero in each["user_hero"] if hero["cid"] in team)
for name, data in (("enterGame", game), ("newPlayer", beginning), ("recruits", recruits)):
    for folder in [CONTENT / "server"] + [ROOT / "tests/data/server"] * ("--tests" in sys.argv):
        part = folder / f"{name}.part"  # on a full disk the account stays as it was
        part.write_text(json.dumps(data, indent=1, ensure_ascii=False) + "\n")
        part.replace(folder / f"{name}.json")
