"""Movements of a model's bones, and the state machine that all fighters share."""


class Clips:
    def __init__(self, model):
        self.model = model
        self.list = []

    def add(self, name, length, turns=None, moves=None, events=(), loop=False, sizes=None):
        """Turns are degrees, moves go from where the bone rests; both {bone: [(share of the length, x, y, z)]}."""
        tracks = {}

        def put(bones, kind, origin):
            for bone, keys in (bones or {}).items():
                start = origin(bone)
                tracks.setdefault(self.model.path(bone), {})[kind] = [
                    [round(time * length, 3), *(round(a + b, 3) + 0.0 for a, b in zip(start, value))]
                    for time, *value in keys]

        def rest(bone):
            parent, place = self.model.bones[bone]
            above = self.model.bones[parent][1] if parent else (0, 0, 0)
            return [a - b for a, b in zip(place, above)]

        put(turns, "rotation", lambda bone: (0, 0, 0))
        put(moves, "position", rest)
        put(sizes, "scale", lambda bone: (0, 0, 0))
        clip = {"name": name, "length": length}
        if loop:
            clip["loop"] = True
        if events:
            clip["events"] = [dict(zip(("time", "call", "value"), event)) for event in events]
        clip["tracks"] = tracks
        self.list.append(clip)
        return clip

    def derive(self):
        """A boss waits where it will rise from, and rises slowly when it is introduced; a recruit shows off. A cast
        is a skill with one strike, and who guides a spell holds the pose of it."""
        clips = {clip["name"]: clip for clip in self.list}

        def again(name, source, share, **more):
            tracks = {path: {kind: [[round(time * share, 3), *value] for time, *value in keys]
                             for kind, keys in curves.items()} for path, curves in clips[source]["tracks"].items()}
            length = round(clips[source]["length"] * share, 3)
            self.list.append({"name": name, "length": length, **more, "tracks": tracks})
            return length

        end = again("Introduce", "Birth", 2)
        self.list[-1]["events"] = [{"time": 0, "call": "OnActorIntroduceStart"},
                                   {"time": end, "call": "OnActorIntroduceEnd"}]
        again("Recruit", "Skill", 1)
        strikes = clips["Skill"]["events"]
        again("Cast", "Skill", 1, events=strikes[:1])
        self.list.append({"name": "Guide", "length": 1, "loop": True, "tracks": {
            path: {kind: [[time, *place(keys, strikes[0]["time"] + later)] for time, later in
                          ((0, 0), (0.5, 0.06), (1, 0))] for kind, keys in curves.items()}
            for path, curves in clips["Skill"]["tracks"].items()}})
        self.list.append({"name": "Waiting", "length": 1, "loop": True, "tracks": {
            path: {kind: keys[:1] for kind, keys in curves.items()}
            for path, curves in clips["Birth"]["tracks"].items()}})
        self.add("Standby", 8, {"Head": [(0, 0, 0, 0), (0.16, -3, 24, 0), (0.34, -5, 22, 3), (0.46, 2, -4, 0),
                                         (0.6, 0, -22, 0), (0.78, 3, -20, -4), (0.9, 0, 0, 0), (1, 0, 0, 0)]}, loop=True)
        self.list.append({"name": "Nothing", "length": 1, "loop": True, "tracks": {}})

    def controller(self):
        """Birth comes first: a summoned fighter joins the battle with its event, and nothing but death cuts it
        short. Who has fallen gets up on "Idle"."""
        self.derive()
        names = {clip["name"] for clip in self.list}
        actions = {"Attack01": "Attack", "Skill01": "Skill", "BeHit": "BeHit", "BeStun": "Stun",
                   "BeClicked": "BeHit", "Initial": "Waiting", "Introduce": "Introduce", "Recruit": "Recruit",
                   "Cast01": "Cast", "Guide01": "Guide", "Cheer": "Cheer"}
        states = []
        common = [{"to": "RunAttack", "when": {"Attack01": "set", "IsHitAndRun": True}, "blend": 0.08}]
        common += [{"to": state, "when": {trigger: "set"}, "blend": 0.08} for trigger, state in actions.items()]
        common += [{"to": "Idle", "when": {"Idle": "set"}, "blend": 0.15}]
        end = {"to": "Idle", "after": 1, "blend": 0.15}
        ways = {
            "Birth": [{"to": "Waiting", "when": {"Initial": "set"}}, end],
            "Idle": [{"to": "Run", "when": {"Speed": "> 0.1"}, "blend": 0.15}] + common,
            "Run": [{"to": "Idle", "when": {"Speed": "< 0.1"}, "blend": 0.15}] + common,
            "Stun": [{"to": "Idle", "when": {"AbnormalEnd": "set"}, "blend": 0.15}] + common,
            "Waiting": common,
            "Guide": [{"to": "Idle", "when": {"Guide01_stop": "set"}, "blend": 0.2}] + common,
            "Death": [{"to": "Idle", "when": {"Idle": "set", "Isdead": False}, "blend": 0.3}],
        }
        for name in ("Birth", "Idle", "Run", "Attack", "Skill", "RunAttack", "BeHit", "Stun", "Death", "Waiting",
                     "Introduce", "Recruit", "Cast", "Guide", "Cheer"):
            assert name in names, name
            states.append({"name": name, "clip": name, "transitions": ways.get(name, [end] + common)})
        parameters = {"Speed": 0.0, "Isdead": False, "IsHitAndRun": False, "AbnormalEnd": "trigger",
                      "Idle": "trigger", "Standby_A": "trigger", "Guide01_stop": "trigger"}
        parameters.update({trigger: "trigger" for trigger in actions})
        return {"parameters": parameters, "clips": self.list,
                "layers": [{"name": "Base", "start": "Birth", "states": states,
                            "any": [{"to": "Death", "when": {"Isdead": True}, "blend": 0.1}]},
                           {"name": "Standby", "weight": 0, "start": "Nothing", "nodes": [self.model.path("Head")],
                            "states": [{"name": "Nothing", "clip": "Nothing", "transitions": [
                                {"to": "Standby", "when": {"Standby_A": "set"}, "blend": 0.4}]},
                                       {"name": "Standby", "clip": "Standby", "transitions": []}]}]}


def place(keys, time):
    """Between two keys of a curve."""
    for (start, *a), (end, *b) in zip(keys, keys[1:]):
        if time <= end:
            share = (time - start) / (end - start)
            return [round(x + (y - x) * share, 3) for x, y in zip(a, b)]
    return keys[-1][1:]


def swing(angle, phase=0.0, middle=0.0, axis=0):
    """There and back once, as a round; phase is a share of it."""
    keys = []
    for i in range(5):
        turn = [0, 0, 0]
        turn[axis] = round(middle + angle * (1, 0, -1, 0)[int(i + phase * 4) % 4], 1)
        keys.append((i / 4, *turn))
    return keys

