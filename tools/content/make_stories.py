#!/usr/bin/env python3
"""Makes the stories that levels tell, and the panel that shows them. Their lines stand in content/texts/*/stories.json."""
from theme import (GAP, MARGIN, Color, Layer, Size, button, edges, fill, label, node, panel, part, sprite, text, write)

STORIES = "templates/TavPrefabs/Story/"
PANELS = "templates/TavPrefabs/UI/Windows/Story/"

ODRUN, BRYN, TALIA, WENNA, ISMAR, CORVIN, ROAKE = range(1, 8)
OSRIC, MILLER, DAUGHTER, CHANDLER, FLAME = 109, 110, 111, 118, 122  # Odrun's brother, who lost their mill, who makes candles across the river, and their fire
CORVINS_OWN = 2000403  # as a fighter who joins


def line(name, x, y, width, height, speed=40, **fields):
    """A text that appears letter by letter."""
    fields = {"size": Size.TEXT + 4, "effect": "Shadow", "effectColor": [0, 0, 0, 0.8], "effectDistance": [2, 2], "spacingY": 8,
              "alignment": "Left", **fields}
    typing = part("Typewriter", charactersPerSecond=speed, onFinished=[{"target": "/", "method": "OnFinished"}])
    return node(name, x, y, [label("", width=width, height=height, overflow="ShrinkContent", **fields), typing])


def arrow(name, x, y):
    """Go on: it beats until somebody does."""
    beat = part("ScaleTween", **{"from": [0.85] * 3, "to": [1.1] * 3}, duration=0.45, style="PingPong")
    return node(name, x, y, [sprite("arrow", 52, 52, 8, color=Color.GOLD), beat], rotation=[0, 0, -90])


def speaker():
    """What somebody says, on a dark ground that hides where his portrait ends."""
    ground = node("Ground", 0, -380, [sprite("shade", 1920, 420, 0, color=[0.02, 0.03, 0.07, 0.95], flip="Vertically",
                                             **edges(left=-4, right=-4, bottom=-4))])
    base = node("Base", 0, -470, [sprite("white", 1920, 260, 1, color=[0.02, 0.03, 0.07, 0.72], **edges(left=-4, right=-4, bottom=-4))])
    edge = node("Edge", 0, -278, [sprite("white", 1920, 3, 2, color=Color.GOLD[:3] + [0.55], **edges(left=0, right=0))])
    name = {"size": Size.TEXT, "color": Color.GOLD, "fontStyle": "Bold", "pivot": "Left", "effect": "Outline8",
            "effectColor": [0.04, 0.03, 0.08, 1], "effectDistance": [2, 2], "depth": 6}
    return node("Panel1", 0, 0, [part("Widget", width=1920, height=1080, **fill("/"))],
                [ground, base, edge, text("NameLeft", -275, -308, **name), text("NameRight", -650, -308, **name),
                 line("Line", -275, -346, 890, 160, pivot="TopLeft"), arrow("Arrow", 640, -492)])


def teller():
    """The storyteller, who has no face. What he tells of stays in sight."""
    frame = sprite("panel", 1160, 260, 0, "Sliced")
    return node("Panel2", 0, -380, [frame], [text("Name", 0, 94, size=Size.SMALL, color=Color.GOLD, depth=6),
                                             line("Line", 0, -6, 1160 - 2 * MARGIN, 140, alignment="Center"), arrow("Arrow2", 0, -100)])


def aside():
    """Said while the fight goes on: it leaves the hands free, and everybody who fights in sight."""
    return node("Panel3", -430, -450, [sprite("track", 1000, 104, 0, "Sliced", [1, 1, 1, 0.9], **edges(left=MARGIN, bottom=MARGIN))],
                [line("Line", 0, 2, 920, 80, size=Size.TEXT, alignment="Center")])


def story_panel():
    mask = node("Mask", 0, 0, [sprite("white", 1920, 1080, -5, color=[0, 0, 0, 0.004], **fill(inset=-4)), part("TouchBox")])
    # Stories.lua puts it over everything for a moment: who was tapping skills when the first line came hasn't read it.
    guard = node("Guard", 0, 0, [sprite("white", 1920, 1080, 50, color=[0, 0, 0, 0.004], **fill(inset=-4)), part("TouchBox")], active=False)
    skip = button("Skip", 800, 450, "", width=220, height=84)
    skip["components"][0].update(edges(right=MARGIN, top=GAP))
    beat = part("ScaleTween", **{"from": [1] * 3, "to": [1.07] * 3}, duration=0.6, style="PingPong")  # it waits for a tap
    anywhere = part("TouchBox", fitsWidget=False, center=[0, 300], size=[4000, 2400])  # as lines go on; "Skip" lies above
    go_on = node("Next", 0, -300, [part("Picture", width=300, height=300, depth=1), anywhere, part("ButtonColor"), beat],
                 [text("Label", 0, -180, size=Size.TEXT, fontStyle="Bold", effect="Shadow")])
    behaviour = part("Client.StoryPanel", StoryLabel="Panel1/Line", NameLabelRight="Panel1/NameRight", NameLabelLeft="Panel1/NameLeft",
                     Mask="Mask", Arrow="Panel1/Arrow", Arrow2="Panel2/Arrow2", Panel1="Panel1", Panel2="Panel2", Panel3="Panel3",
                     GuideLabel="Panel2/Line", AsideLabel="Panel3/Line", SkipButton="Skip", NextButton="Next", NextButtonTexture="Next",
                     SkipLabel="Skip/Label", ContinueLabel="Next/Label", Name="Panel2/Name")
    hidden = [made | {"active": False} for made in (speaker(), teller(), aside(), skip, go_on)]
    return panel("StoryPanel", Layer.STORY, [mask, *hidden, guard], [behaviour])


def bands():
    """The picture becomes a wide one while somebody speaks: not so fast that it flickers for words beside a fight."""
    comes = part("AlphaTween", **{"from": 0, "to": 1}, duration=0.35, method="EaseIn", restartsWhenOn=True)
    band = lambda name, y, **side: node(name, 0, y, [sprite("white", 1920, 96, 0, color=[0, 0, 0, 1], **edges(left=-4, right=-4, **side)), comes])
    return panel("StoryBands", Layer.STORY - 1, [band("Top", 492, top=-2), band("Bottom", -492, bottom=-2)]) | {"active": False}


def say(who, side, words, **more):
    return {"Type": "Dialog", "ID": who, "Dir": side, "Content": words, **more}


def tell(words, **more):
    return {"Type": "GuideDialog", "Content": words, **more}


def move(who, side, trigger, **more):
    return {"Type": "Animation", "ID": who, "Dir": side, "Animation": trigger, **more}


def wait_for_readers(commands):
    """What takes the place of a line waits for a tap; what comes while nothing can be tapped away comes by itself."""
    is_read = False
    for number, command in enumerate(commands, 1):
        speaks = command["Type"] in ("Dialog", "GuideDialog", "ShowNextButton")
        if is_read and (speaks or command["Type"] == "HideStroyDialog" or number == len(commands)):
            command["IsAuto"] = False
        is_read = speaks or is_read and command["Type"] != "HideStroyDialog"


def story(name, commands, **fields):
    wait_for_readers(commands)
    write(STORIES + name + ".prefab", {"name": name, "components": [
        {"type": "Client.StoryContainer", "StoryCommandList": commands, **fields}]})


# Who speaks in each part of the stair's story; nobody where it is told.
STAIR = [[TALIA, ODRUN, TALIA, None],
         [ODRUN, TALIA, ODRUN, None],
         [TALIA, ODRUN, TALIA, ODRUN],
         [TALIA, ODRUN, TALIA, ODRUN],
         [ODRUN, TALIA, ODRUN, TALIA],
         [TALIA, ODRUN, TALIA, ODRUN],
         [None, None, ODRUN, None],
         [TALIA, ODRUN, TALIA],
         [ODRUN, TALIA, ODRUN, None],
         [TALIA, ODRUN, TALIA, None, None]]


def make_stories():
    # Before the first level, and after it: the river is quiet, and then it isn't.
    story("Ford", [say(ODRUN, "LEFT", "story_ford_1"), say(TALIA, "RIGHT", "story_ford_2"), say(ODRUN, "LEFT", "story_ford_3"),
                   say(TALIA, "RIGHT", "story_ford_4"), say(ODRUN, "LEFT", "story_ford_5"),
                   move(ODRUN, "LEFT", "Attack01", Delay=0.8)])
    story("Embers", [say(TALIA, "RIGHT", "story_embers_1"), say(ODRUN, "LEFT", "story_embers_2"), say(TALIA, "RIGHT", "story_embers_3"),
                     say(ODRUN, "LEFT", "story_embers_4"), tell("story_embers_5")])
    # In the middle of the second level somebody joins, before the others so that he stands in nobody, and somebody else leaves.
    thief = 1000206
    story("Tenant", [{"Type": "PauseBGM"}, say(TALIA, "RIGHT", "story_tenant_1"), {"Type": "HideStroyDialog"},
                     {"Type": "SplashScreen", "Duration": 1, "Delay": 0.1},  # he likes an entrance
                     {"Type": "Create", "ItemIDs": [CORVINS_OWN], "NPCPositionOffsets": [[0, 3.5]], "Delay": 1.2},
                     say(CORVIN, "LEFT", "story_tenant_2"), say(ODRUN, "RIGHT", "story_tenant_3"), say(CORVIN, "LEFT", "story_tenant_4"),
                     {"Type": "PlaySound", "Audio": "sounds/Effects/Swing.wav"},
                     {"Type": "Animation", "ID": thief, "IsInScene": True, "Animation": "BeHit", "Delay": 0.6},
                     {"Type": "HideCharacterInScene", "ID": thief}, tell("story_tenant_5"), {"Type": "PlayBGM"}])
    story("Landlord", [tell("story_landlord_1")])  # he fought for himself, and is gone after it
    story("Traces", [tell("story_traces_1"),
                     {"Type": "ShowNextButton", "ButtonTexture": "pictures/Png/Heroes/OdrunRound.png"}, {"Type": "Movement"}])
    # A night in the woods, and the end of the last one.
    story("Watch", [say(TALIA, "RIGHT", "story_watch_1"), say(ODRUN, "LEFT", "story_watch_2"), say(TALIA, "RIGHT", "story_watch_3"),
                    say(ODRUN, "LEFT", "story_watch_4")])
    story("Frogs", [say(ODRUN, "LEFT", "story_frogs_1"), say(TALIA, "RIGHT", "story_frogs_2"), tell("story_frogs_3"),
                    # What is left to find out leads to the Long Stair, and to the other trials.
                    say(TALIA, "RIGHT", "story_frogs_4"), say(ODRUN, "LEFT", "story_frogs_5"), say(TALIA, "RIGHT", "story_frogs_6"),
                    say(ODRUN, "LEFT", "story_frogs_7"), tell("story_frogs_8"), tell("story_frogs_9")])
    # Across the river, where the wolves came from: each level's end leads to the next.
    story("FarBank", [say(TALIA, "RIGHT", "story_farBank_1"), say(ODRUN, "LEFT", "story_farBank_2"), say(TALIA, "RIGHT", "story_farBank_3"),
                      say(ODRUN, "LEFT", "story_farBank_4"), say(TALIA, "RIGHT", "story_farBank_5"), say(ODRUN, "LEFT", "story_farBank_6")])
    story("YoungWax", [say(ODRUN, "LEFT", "story_wax_1"), say(TALIA, "RIGHT", "story_wax_2"), say(ODRUN, "LEFT", "story_wax_3"),
                       say(TALIA, "RIGHT", "story_wax_4"), tell("story_wax_5")])
    story("Hives", [say(TALIA, "RIGHT", "story_hives_1"), say(ODRUN, "LEFT", "story_hives_2"), say(TALIA, "RIGHT", "story_hives_3"),
                    say(ODRUN, "LEFT", "story_hives_4"), say(TALIA, "RIGHT", "story_hives_5")])
    story("WolfTracks", [say(TALIA, "RIGHT", "story_tracks_1"), say(ODRUN, "LEFT", "story_tracks_2"), say(TALIA, "RIGHT", "story_tracks_3"),
                         say(ODRUN, "LEFT", "story_tracks_4"), tell("story_tracks_5")])
    story("Chandler", [say(CHANDLER, "RIGHT", "story_chandler_1"), say(ODRUN, "LEFT", "story_chandler_2"), say(CHANDLER, "RIGHT", "story_chandler_3"),
                       say(TALIA, "LEFT", "story_chandler_4"), say(CHANDLER, "RIGHT", "story_chandler_5")])
    story("ThousandPegs", [say(TALIA, "RIGHT", "story_pegs_1"), say(ODRUN, "LEFT", "story_pegs_2"), say(TALIA, "RIGHT", "story_pegs_3"),
                           say(ODRUN, "LEFT", "story_pegs_4"), say(TALIA, "RIGHT", "story_pegs_5"), tell("story_pegs_6"), tell("story_pegs_7")])
    # Down the river, after the candles that were given away, and back to the window where everything began.
    told = {"Weir": ("weir", [TALIA, ODRUN, TALIA, ODRUN, TALIA, ODRUN, TALIA]), "WetWicks": ("wicks", [ODRUN, TALIA, ODRUN, TALIA, ODRUN, None]),
            "Sleepless": ("sleepless", [ODRUN, TALIA, ODRUN, TALIA, ODRUN, TALIA]), "Curtains": ("curtains", [TALIA, ODRUN, TALIA, ODRUN, None, None]),
            "NoRoom": ("noRoom", [MILLER, DAUGHTER, FLAME, MILLER, FLAME, DAUGHTER]),
            "Stars": ("stars", [MILLER, DAUGHTER, None, ODRUN, DAUGHTER, ODRUN, None, None, None])}
    for name, (key, voices) in told.items():
        story(name, [say(who, "LEFT" if who in (ODRUN, MILLER) else "RIGHT", f"story_{key}_{i}") if who else tell(f"story_{key}_{i}")
                     for i, who in enumerate(voices, 1)])
    # Two brothers meet again, after Marro's bet and Osric's old score. Before a race with a server's clock nobody has time for words.
    story("Brothers", [say(OSRIC, "LEFT", "story_brothers_1"), say(ODRUN, "RIGHT", "story_brothers_2"), say(OSRIC, "LEFT", "story_brothers_3"),
                       say(ODRUN, "RIGHT", "story_brothers_4")])
    story("ThreeMinutes", [say(OSRIC, "LEFT", "story_minutes_1"), say(ODRUN, "RIGHT", "story_minutes_2")])
    # Who built the Long Stair, told at each of its tenth steps.
    for number, voices in enumerate(STAIR, 1):
        lines = [f"story_stair_{number}_{i}" for i in range(1, len(voices) + 1)]
        story(f"Stair{number}", [tell(line) if who is None else say(who, "LEFT" if who == ODRUN else "RIGHT", line)
                                 for who, line in zip(voices, lines)])
    # Told while the fight goes on, by the boss's own call for help.
    story("Wolves", [{"Type": "AsideDialog", "Content": "story_wolves_1", "Delay": 4}], IsAsideStory=True)
    # So are the words of a rival before what he is remembered for.
    for name in ("OtherIsmar", "OtherTalia"):
        story(name, [{"Type": "AsideDialog", "Content": f"story_{name}", "Delay": 4}], IsAsideStory=True)


if __name__ == "__main__":
    write(PANELS + "StoryPanel.prefab", story_panel())
    write("resources/TavPrefabs/UI/StoryBands.prefab", bands())
    make_stories()
