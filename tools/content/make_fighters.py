#!/usr/bin/env python3
"""Makes what fighters are before they wear a model: content/templates/TavPrefabs/Avatar/."""
import json
import pathlib

CONTENT = pathlib.Path(__file__).parents[2] / "content"
UNITS = 12  # the layer of fighters

MIND = ["TavGamePlay.BuffManager", "TavGamePlay.SkillEffectManager", "TavGamePlay.FindAttackTargetsAI",
        "TavGamePlay.ActorSkillManager"]
BODY = ["AILocomotion.ActorMovement", "AILocomotion.Movable", "AILocomotion.Arrival", "AILocomotion.FollowPath",
        "AILocomotion.ActorSeparation"]
WALKER = {"type": "Engine.CharacterController", "radius": 0.4, "height": 1.8, "center": [0, 0.9, 0]}
FIGHTERS = {"HeroBase": ("ClientActor", BODY + ["TavGamePlay.ActorBehaviourAI"]),
            "SummonHeroBase": ("SummonActor", BODY + ["TavGamePlay.ActorBehaviourAI"]),
            "ThiefBase": ("ThiefActor", BODY + ["TavGamePlay.ActorBehaviourAI"]),
            "StratagemBase": ("StratagemActor", BODY),
            "TeamSoulBase": ("TeamSoulActor", []),
            "ServerHeroBase": ("ServerActor", BODY),
            "ServerTeamSoulBase": ("ServerTeamSoulActor", [])}

if __name__ == "__main__":
    folder = CONTENT / "templates/TavPrefabs/Avatar"
    folder.mkdir(parents=True, exist_ok=True)
    for name, (actor, body) in FIGHTERS.items():
        parts = ([WALKER] if body else []) + [{"type": kind} for kind in body + MIND + [f"TavGamePlay.{actor}"]]
        for part in parts if name.startswith("Server") else []:
            part["type"] = part["type"].replace("Play.BuffManager", "Play.ServerBuffManager")
        lines = ",\n  ".join(json.dumps(part) for part in parts)
        (folder / f"{name}.prefab").write_text(f'{{"name": "{name}", "layer": {UNITS}, "components": [\n  {lines}\n]}}\n')
