#!/usr/bin/env python3
"""Makes the templates of the game's panels. What they look like stands in theme.py."""
from theme import (GAP, MARGIN, TOUCH, Color, Layer, Size, bar, button, coming, edges, fill, ground, headline, icon_button, label, listing, node, panel,
                   paragraph, part, prize, rgb, screen, scrolls, sprite, status, text, toggle, veil, window, write)

DIALOGS = "resources/TavPrefabs/UI/Windows/"  # at hand before anything was downloaded
PANELS = "templates/TavPrefabs/UI/"


def confirm():
    buttons = [button("Confirm", 200, -150, "OK", Color.GO, on_click=("/", "OnConfirmClicked")),
               button("Cancel", -200, -150, "Cancel", on_click=("/", "OnCancelClicked"))]
    behaviour = part("Client.ConfirmCancelPanel", ConfirmBtn="Confirm", CancelBtn="Cancel", PanelInfo="Info",
                     ConfirmLabel="Confirm/Label", CancelLabel="Cancel/Label")
    return window("ConfirmCancelPanel", 980, 500, [paragraph("Info", 0, 70, 980 - 2 * MARGIN, 240), *buttons],
                  layer=Layer.DIALOG, components=[behaviour])


def stop_services():
    behaviour = part("Client.StopServicesPanel", _title="Title", _buttonDesc="Button/Label", _button="Button", _desc="Notice")
    return window("StopServicesPanel", 1100, 640, [paragraph("Notice", 0, 20, 1100 - 2 * MARGIN, 280),
                                                   button("Button", 0, -220, "", Color.GO)],
                  title="", layer=Layer.NOTICE, components=[behaviour])


def progress(name, behaviour, layer=Layer.DIALOG):
    """A bar along the lower edge, with a line over it and a number beside it."""
    low = node("Bottom", 0, -430, [part("Widget", width=1400, height=120, **edges(bottom=50))],
               [text("Description", -700, 34, pivot="Left", effect="Shadow"),
                text("Progress", 700, 34, pivot="Right", effect="Shadow"), bar("Bar", 0, -24, 1400)])
    return panel(name, layer, [low], [behaviour])


def check_update():
    return progress("CheckUpdatePanel", part("Client.CheckUpdatePanel", uiProgressBar="Bottom/Bar", progressText="Bottom/Progress",
                                             descriptionText="Bottom/Description"))


def update():
    """The same, with what is under way below the bar."""
    low = node("Bottom", 0, -410, [part("Widget", width=1400, height=170, **edges(bottom=50))],
               [text("Description", -700, 60, pivot="Left", effect="Shadow"),
                text("Progress", 700, 60, pivot="Right", effect="Shadow"), bar("Bar", 0, 0, 1400),
                text("Speed", -700, -54, pivot="Left", size=Size.SMALL, color=Color.QUIET, effect="Shadow"),
                text("Size", 700, -54, pivot="Right", size=Size.SMALL, color=Color.QUIET, effect="Shadow")])
    behaviour = part("Client.UpdatePanel", uiProgressBar="Bottom/Bar", progressText="Bottom/Progress",
                     descriptionText="Bottom/Description", transferSpeedText="Bottom/Speed", transferSizeText="Bottom/Size")
    return panel("UpdatePanel", Layer.DIALOG - 1, [low], [behaviour])


def version_check():
    """The program is too old: what the new one brings, page by page, and the way to it."""
    width, height = 1400, 900
    dot = node("Point", 0, 0, [sprite("circle", 22, 22, 2, color=Color.LINE)],
               [node("Sprite", 0, 0, [sprite("circle", 30, 30, 3, color=Color.GOLD)])], active=False)
    ask = node("MobileData", 0, 0, [sprite("panel", 900, 460, 20, "Sliced"), part("TouchBox")],
               [text("Title", 0, 150, size=Size.TITLE, color=Color.GOLD, depth=22), paragraph("Text", 0, 30, 800, 150, depth=22),
                button("OK", 200, -140, "", Color.GO), button("Cancel", -200, -140, "")], active=False)
    for child in ask["children"][2:]:  # over the panel that asks
        child["components"][0]["depth"] = 21
        child["children"][0]["components"][0]["depth"] = 22
    behaviour = part("Client.VersionCheckPanel", _title="Title", _labelButtonUpdate="Update/Label", _labelButtonExitGame="Exit/Label",
                     _buttonUpdate="Update", _buttonExitGame="Exit", _leftButton="Left", _rightButton="Right", _grid="Dots",
                     _desc="Page/Text", _tips="Tips", _texture="Picture", _tipsPanel="Page", _pointItem="Point",
                     _tipsPanelTitle="MobileData/Title", _tipsPanelDesc="MobileData/Text", _tipsPanelButtonOKDesc="MobileData/OK/Label",
                     _tipsPanelButtonCancelDesc="MobileData/Cancel/Label", _tipsPanelButtonOK="MobileData/OK",
                     _tipsPanelButtonCancel="MobileData/Cancel", _tipsPanelNetwork="MobileData", _loadingCircle="Loading")
    turning = part("RotationTween", to=[0, 0, -360], duration=1.1, style="Loop")
    return window("VersionCheckPanel", width, height, [
        text("Tips", 0, 290, color=Color.QUIET),
        node("Page", 0, 20, [], [paragraph("Text", 0, 0, 1000, 400)]),
        node("Picture", 0, 20, [part("Picture", width=880, height=440, depth=2)]),
        node("Loading", 0, 20, [turning], [node("Dot", 0, 52, [sprite("circle", 30, 30, 2, color=Color.GOLD)])]),
        icon_button("Left", -600, 20, "arrow", flip="Horizontally"), icon_button("Right", 600, 20, "arrow"),
        node("Dots", 0, -240, [part("Grid", cellWidth=52, cellHeight=52, pivot=4)]), dot,
        button("Exit", -220, -350, ""), button("Update", 220, -350, "", Color.GO), ask],
                  title="", layer=Layer.DIALOG - 1, components=[behaviour])


def debug_update():
    """For testers: packages that they tick, and what is under way."""
    width, height = 1300, 860
    item = toggle("Item", 0, 0, "", 1100) | {"active": False}
    item["components"] += [part("Client.DebugDownLoadItem", Select=".", FoldName="Title", Tips="State"), part("DragScrollView")]
    item["children"].append(text("State", 400, 0, pivot="Right", color=Color.QUIET))
    busy = node("Busy", 0, 0, [sprite("panel", 900, 300, 20, "Sliced"), part("TouchBox")],
                [text("Text", 0, 60, depth=22), text("Percent", 0, 0, depth=22), bar("Bar", 0, -70, 760)], active=False)
    cleared = node("Cleared", 0, 0, [sprite("panel", 900, 400, 20, "Sliced"), part("TouchBox")],
                   [text("Text", 0, 60, "All downloads are gone.", depth=22), button("OK", 0, -90, "OK", Color.GO)], active=False)
    for over in (busy["children"][2], cleared["children"][1]):  # over the panel that they lie on
        over["components"][0]["depth"] = 21
        over["children"][0]["components"][0]["depth"] = 22
    for over in (busy, cleared):
        over["components"].append(part("Panel", depth=Layer.DIALOG - 1))
    rows = [part("Panel", depth=Layer.DIALOG - 2, isClipping=True, clipRegion=[0, -230, 1180, 576]), *scrolls(),
            part("Grid", cellWidth=1100, cellHeight=TOUCH + 4, maxPerLine=1, pivot=1)]
    behaviour = part("Client.DebugUpdatePanel", BtnClear="Clear", BtnDownLoad="Download", BtnEnterGame="Enter", ClearPanel="Cleared",
                     PercentPanel="Busy", Confirm="Cleared/OK", Grid="List", Item="Item", Slider="Busy/Bar",
                     LabelPercent="Busy/Percent", LabelDesc="Busy/Text")
    return window("DebugUpdatePanel", width, height, [
        node("List", 0, 240, rows), item,
        button("Clear", -400, -340, "Delete all"), button("Download", 0, -340, "Install"),
        button("Enter", 400, -340, "Play", Color.GO), busy, cleared],
                  title="Test packages", layer=Layer.DIALOG - 3, components=[behaviour])


def switch_network():
    """For testers: two routes to the same server."""
    routes = [toggle(f"Route{i}", 0, 170 - 120 * i, f"Route {i}", 560) for i in (1, 2)]
    for route in routes:
        route["components"][1] |= {"group": 2, "value": route["name"] == "Route1"}
    return window("SwitchNetworkPanel", 900, 560, [*routes, button("Confirm", 0, -190, "OK", Color.GO, on_click=("/", "OnConfirmed"))],
                  title="Network", layer=Layer.DIALOG - 1,
                  components=[part("TavAux.SwitchNetworkRoute", toggle1="Route1", toggle2="Route2")])


def loading_circle():
    turning = part("RotationTween", to=[0, 0, -360], duration=1.1, style="Loop")
    dots = [node(str(i), x, y, [sprite("circle", size, size, 2, color=Color.GOLD[:3] + [alpha])])
            for i, (x, y, size, alpha) in enumerate([(0, 52, 30, 1), (37, 37, 26, 0.8), (52, 0, 22, 0.62), (37, -37, 19, 0.46),
                                                     (0, -52, 16, 0.34), (-37, -37, 13, 0.24), (-52, 0, 11, 0.16)])]
    circle = node("Circle", 0, 0, [sprite("circle", 200, 200, 0, color=[0.03, 0.05, 0.1, 0.75])],
                  [node("Dots", 0, 0, [turning], dots)])
    countdown = node("CountDown", 0, -160, [sprite("track", 520, 68, 0, "Sliced")], [text("Label", 0, 0, size=Size.SMALL)])
    behaviour = part("TavGameUI.PanelLoadingCircle", LoadingCircle="Circle", CountDownContainer="CountDown",
                     CountDownLabel="CountDown/Label")
    # Whoever waits touches nothing.
    screen = node("Cover", 0, 0, [part("Widget", width=1920, height=1080, **fill()), part("TouchBox")])
    return panel("PanelLoadingCircle", Layer.CIRCLE, [screen, circle, countdown], [behaviour]) | {"active": False}


def loading_scene():
    # Larger than any screen: what is too much lies outside.
    picture = node("Picture", 0, 0, [part("Picture", width=2400, height=1440, depth=0), part("TouchBox")])
    ground = node("Ground", 0, 0, [sprite("white", 1920, 1080, -1, "Sliced", Color.GROUND, **fill(inset=-2))])
    shade = node("Shade", 0, -400, [sprite("shade", 1920, 300, 1, color=[0.02, 0.03, 0.07, 0.85], flip="Vertically",
                                           **edges(left=-2, right=-2, bottom=-2))])
    logo = node("Logo", 0, 380, [part("Picture", texture="pictures/ui/Logo.png", width=900, height=225, depth=2)],
                [headline("Game", 0, 0, "#login_game", size=92, effect="Outline8", effectColor=[0.08, 0.04, 0.12, 1], effectDistance=[3, 3],
                          width=1400, height=120, overflow="ShrinkContent", depth=3)])
    low = node("Bottom", 0, -430, [part("Widget", width=1400, height=130, **edges(bottom=56))],
               [text("Tip", 0, 36, effect="Shadow"), bar("Bar", 0, -30, 1400)])
    behaviour = part("TavGameUI.LoadingScenePanel", TipsLabel="Bottom/Tip", ProgressBar="Bottom/Bar", BGTexture="Picture",
                     LogoIcon="Logo")
    return panel("LoadingScenePanel", Layer.LOADING, [ground, picture, shade, logo, low], [behaviour])


def text_tip():
    """One line that rises and fades: the tweens are those of its TextTips."""
    tweens = [part("AlphaTween", **{"from": 1, "to": 0}, delay=1.6, duration=0.8, enabled=False),
              part("PositionTween", **{"from": [0, 310, 0], "to": [0, 370, 0]}, duration=2.4, method="EaseOut", enabled=False)]
    line = node("Tip", 0, 310, [part("Panel", depth=Layer.WORDS), *tweens, part("TavGameUI.TextTips")],
                [node("Back", 0, 0, [sprite("panel", 1120, 110, 0, "Sliced")]),
                 text("Label", 0, 0, width=1040, height=90, overflow="ShrinkContent")], active=False)
    return panel("TextTipsPanel", Layer.WORDS, [line])


def last_words():
    """Over a battle of several players: what somebody has said, and nothing else."""
    return panel("LastWords", Layer.SCREEN + 2, [text("Line", 0, 250, width=900, height=60, effect="Shadow", overflow="ShrinkContent", hasMarkup=False)])


def way_out():
    """Over a scene that only tells something, where stories have their own."""
    skip = button("Skip", 800, 450, "#ui_story_skip", width=220, height=84)
    skip["components"][0].update(edges(right=MARGIN, top=GAP))
    return panel("PlotScenePanel", Layer.STORY + 3, [skip])


def calls():
    """Over the fight with an alliance's boss: short words for everybody there, and the last of them."""
    buttons = [button(f"Call{i}", 0, 110 - 110 * i, "", width=330, height=92) for i in (1, 2, 3)]
    side = node("Calls", -760, 100, [part("Widget", width=340, height=330, **edges(left=MARGIN))], buttons)
    return panel("AllianceBossBattleUI", Layer.SCREEN + 2,
                 [text("Line", 0, 205, width=900, height=60, effect="Shadow", overflow="ShrinkContent"), side])


def close_button(width, height):
    return icon_button("Close", width / 2 - MARGIN - 20, height / 2 - MARGIN - 16, "cross", 52)


def guide():
    """Over a fight: what to tap, and why. It keeps no finger from it."""
    ring = node("Ring", 0, 0, [sprite("ring", 210, 210, 3, color=Color.GOLD),
                               part("ScaleTween", **{"from": [0.9] * 3, "to": [1.15] * 3}, duration=0.45, style="PingPong")])
    arrow = node("Arrow", 0, 170, [sprite("arrow", 96, 96, 3, color=Color.GOLD),
                                   part("PositionTween", **{"from": [0, 150, 0], "to": [0, 186, 0]}, duration=0.45, style="PingPong")], rotation=[0, 0, -90])
    says = node("Says", 0, 150, [sprite("panel", 1100, 150, 1, "Sliced")], [paragraph("Text", 0, 0, 1020, 120)])
    return panel("GuidePanel", Layer.SCREEN + 2, [node("Mark", 0, 0, [], [ring, arrow]), says])


def plain():
    """For scripts that need no more than a title and some lines."""
    width, height = 1100, 760
    return window("Plain", width, height, [paragraph("List", 0, -30, width - 2 * MARGIN, 440), close_button(width, height),
                                           button("Leave", 0, -284, "#end_on", Color.GO, is_default=True, active=False)], title="")


def portrait(name, x, y, size=150, is_button=False, **more):
    """A framed picture with a number in its corner. One that does nothing doesn't look or feel as if it did."""
    touched = [part("TouchBox"), part("ButtonColor")] if is_button else []
    return node(name, x, y, [sprite("slot", size, size, 1, "Sliced"), *touched],
                [node("Picture", 0, 0, [part("Picture", width=size - 16, height=size - 16, depth=2)]),
                 node("Corner", size / 2 - 26, 26 - size / 2, [sprite("circle", 56, 56, 4, color=Color.BAR)],
                      [text("Number", 0, 1, size=Size.SMALL, fontStyle="Bold")])], **more)


def purse(name, x, icon, y=0, leads_on=True, **anchors):
    """Shows its amount by itself, and may lead to where there is more."""
    way = [part("TouchBox", fitsWidget=False, size=[250, TOUCH]), part("Button", onClick=[{"target": ".", "method": "OnButton"}])]
    return node(name, x, y, [sprite("track", 250, 68, 1, "Sliced", **anchors), part("Client." + name, Label="Amount"), *(way if leads_on else [])],
                [node("Icon", -98, 0, [sprite(icon, 64, 64, 2)]),
                 text("Amount", 106, 0, pivot="Right", fontStyle="Bold", size=Size.SMALL)])


def dock_button(name, x, icon):
    return node(name, x, 0, [sprite("panel", 176, 176, 1, "Sliced"), part("TouchBox"), part("ButtonColor")],
                [node("Icon", 0, 22, [sprite(icon, 92, 92, 2)]), node("News", 66, 66, [sprite("ping_red", 40, 40, 4)], active=False),
                 text("Label", 0, -58, "#home_" + name.lower(), size=Size.SMALL, effect="Shadow", width=164, height=44, overflow="ShrinkContent")])


def home():
    """What lies over the home scene: who plays, what he owns, and where he can go."""
    ahead = text("Ahead", -50, -62, pivot="Left", size=Size.SMALL, fontStyle="Bold", effect="Outline8", effectColor=Color.BAR,
                 effectDistance=[2, 2], width=780, height=40, overflow="ShrinkContent", maxLines=1, alignment="Left")
    ahead["components"] += [part("TouchBox"), part("ButtonColor")]
    who = node("Player", -760, 450, [part("Widget", width=400, height=130, **edges(left=MARGIN, top=30))],
               [portrait("Avatar", -130, 0, 130, is_button=True),
                text("Name", -50, 28, pivot="Left", fontStyle="Bold", effect="Outline8", effectColor=Color.BAR, hasMarkup=False,
                     width=430, height=50, overflow="ClampContent", alignment="Left"),
                bar("Experience", 80, -22, 250, Color.GOOD, 26),
                ahead])
    purses = node("Purses", 500, 470, [part("Widget", width=810, height=68, **edges(right=MARGIN, top=44))],
                  [purse("Energy", -280, "bolt"), purse("Coin", 0, "coin"), purse("Diamond", 280, "gem")])
    dock = node("Dock", -500, -420, [part("Widget", width=760, height=176, **edges(left=MARGIN, bottom=MARGIN))],
                [dock_button("Heroes", -292, "shield"), dock_button("Recruit", -97, "recruit"), dock_button("Shop", 98, "coin"),
                 dock_button("Settings", 293, "gear")])
    go = node("Adventure", 690, -420, [sprite("button", 480, 176, 1, "Sliced", Color.GO, **edges(right=MARGIN, bottom=MARGIN)),
                                       part("TouchBox"), part("Button")],
              [node("Icon", -162, 4, [sprite("sword", 104, 104, 2)]), node("News", 216, 66, [sprite("ping_red", 40, 40, 4)], active=False),
               headline("Label", 52, 4, "#home_adventure", color=Color.TEXT, effect="Shadow", width=310, height=80,
                    overflow="ShrinkContent")])
    width, height = 1280, 266
    left = 220 - width / 2  # beside the face of whoever speaks
    greeting = node("Greeting", 0, -184, [sprite("panel", width, height, 6, "Sliced"), part("TouchBox"), part("ButtonColor"), coming()], [
        node("Face", 120 - width / 2, 0, [sprite("slot", 166, 166, 7, "Sliced")], [node("Picture", 0, 0, [part("Picture", width=150, height=150, depth=8)])]),
        headline("Name", left, 92, pivot="Left", size=40, depth=8), node("Icon", width / 2 - 44, height / 2 - 44, [sprite("cross", 40, 40, 8)]),
        text("Text", left, 18, pivot="Left", width=width - 270, height=92, overflow="ShrinkContent", alignment="Left", depth=8),
        text("Ahead", left, -76, pivot="Left", size=Size.SMALL, color=Color.GOLD, width=width - 270, height=76, overflow="ShrinkContent",
             alignment="Left", depth=8)], active=False)
    side = status("Status", 880, -60, {"signal": (-76, 452), "battery": (4, 452), "chat": (0, 0)}, 96, 330, **edges(right=MARGIN))
    return panel("MainScenePanel", Layer.HEADER, [who, purses, dock, go, side, greeting], [coming()])


def login():
    """The castle stands between the game's name and the way in."""
    game = headline("Game", 0, 284, "#login_game", size=110, effect="Outline8",
                effectColor=[0.08, 0.04, 0.12, 1], effectDistance=[3, 3])
    low = node("Bottom", 0, -390, [part("Widget", width=980, height=200, **edges(bottom=50))],
               [node("Name", -180, 30, [sprite("track", 560, TOUCH, 1, "Sliced"), part("TouchBox"),
                                        part("TextInput", label="Label", characterLimit=24, savedAs="login_name")],
                     [text("Label", 0, 0, width=500, height=60, overflow="ClampContent")]),
                button("Enter", 290, 30, "#login_enter", Color.GO, 340, TOUCH + 8),
                text("Server", 0, -90, size=Size.SMALL, color=Color.QUIET, effect="Shadow")])
    return panel("LoginPanel", Layer.SCREEN, [game, low])


def stars(name, x, y, size, count=3, depth=4):
    return node(name, x, y, [], [node(str(i + 1), (i - (count - 1) / 2) * size * 1.05, 0, [sprite("star", size, size, depth)])
                                 for i in range(count)])


def fighter(name, x, y):
    """Who may go, and his health where that isn't full."""
    made = portrait(name, x, y, 124, is_button=True)
    made["children"].append(bar("Health", 0, 46, 108, Color.GOOD, 24, depth=3, active=False))
    return made


def level_info():
    """A level, and who goes there."""
    width, height = 1560, 900
    right = width / 4 + 20
    enemies = listing("Enemies", -right, 18, 680, 136, portrait("Enemy", 0, 0, 124), 5, (136, 136))
    rule = node("Rule", 0, 0, [part("Widget", width=680, height=56)],
                [node("Star", -316, 0, [sprite("star", 44, 44, 2)]),
                 text("Text", -276, 0, pivot="Left", size=Size.SMALL, width=600, height=50, overflow="ShrinkContent", alignment="Left")])
    rules = listing("Rules", -right, -162, 680, 236, rule, 1, (680, 56))
    team = node("Team", right, 190, [], [fighter(str(i + 1), (i - 2) * 136, 0) for i in range(5)])
    heroes = listing("Heroes", right, 24, 680, 312, fighter("Hero", 0, 0), 5, (136, 140))
    pay = node("Pay", -right, 136, [], [prize("Item", 56, active=False)])
    behind = ground(-20, active=False)  # of a trial: the map, which has closed, as it lies behind other levels
    behind["children"].append(node("Map", 0, 0, [part("Picture", width=2400, height=1350, depth=-18)]))
    fight = button("Fight", right + 150, -358, "#level_fight", Color.GO, 380)
    fight["children"].append(node("Energy", 108, 2, [sprite("bolt", 56, 56, 6)], [text("Amount", 28, 0, pivot="Left", fontStyle="Bold", depth=6)]))
    return window("MapLevelInfoPanel", width, height, [
        behind, close_button(width, height),
        paragraph("Story", -right, 246, width / 2 - 2 * MARGIN, 104, color=Color.QUIET), pay,
        text("Again", -right, 136, size=Size.SMALL, color=Color.GOLD),
        icon_button("Tale", 20 + MARGIN - width / 2, height / 2 - MARGIN - 16, "chat", 52),
        node("Scene", 0, 70, [part("Picture", width=760, height=456, depth=1)], active=False),
        text("EnemiesTitle", -right, 60, "#level_enemies", size=Size.SMALL, color=Color.GOLD), *enemies, *rules,
        node("Middle", 0, -40, [sprite("white", 3, height - 4 * MARGIN, 1, color=Color.LINE)]),
        text("TeamTitle", right, 290, "#level_team", size=Size.SMALL, color=Color.GOLD), team,
        text("HeroesTitle", right, 60, "#level_heroes", size=Size.SMALL, color=Color.GOLD), *heroes,
        paragraph("Power", right - 190, -358, 290, 90, size=Size.SMALL),
        fight], title="")


def back_button():
    return icon_button("Close_Button", -850, 460, "arrow", 56, flip="Horizontally", **edges(left=MARGIN, top=36))


def hero_list():
    """Everybody whom the player has."""
    width, height = 1560, 900
    card = node("Card", 0, 0, [sprite("inset", 264, 344, 1, "Sliced"), part("TouchBox"), part("ButtonColor")],
                [node("Picture", 0, 48, [part("Picture", width=224, height=224, depth=2)]), stars("Stars", 0, -46, 34, 5),
                 node("Corner", 90, 138, [sprite("circle", 64, 64, 4, color=Color.BAR)],
                      [text("Number", 0, 1, size=Size.SMALL, fontStyle="Bold")]),
                 node("News", -112, 152, [sprite("ping_red", 40, 40, 4)], active=False),
                 text("Name", 0, -106, fontStyle="Bold", width=240, height=50, overflow="ShrinkContent"),
                 text("Kind", 0, -146, size=Size.SMALL, color=Color.QUIET, width=240, height=40, overflow="ShrinkContent")])
    return window("HeroDisplayPanel", width, height, [close_button(width, height), *listing("Cards", 0, 318, 1440, 744, card, 5, (288, 368))],
                  title="#panel_title_HeroDisplayPanel")


def hero_info():
    """Beside the hero himself: who he is, what he can do."""
    width, height = 900, 984
    left = MARGIN - width / 2
    numbers = [text(f"Value{i}", left + 270 * (i % 3), 130 - 52 * (i // 3), pivot="Left", size=Size.SMALL, width=260, height=44,
                    overflow="ShrinkContent", alignment="Left") for i in range(6)]
    skills = [node(f"Skill{i}", 0, -36 - i * 122, [], [
        node("Frame", left + 50, 0, [sprite("slot", 104, 104, 1, "Sliced")], [node("Picture", 0, 0, [part("Picture", width=88, height=88, depth=2)])]),
        text("Name", left + 124, 34, pivot="Left", size=Size.SMALL, color=Color.GOLD, fontStyle="Bold", width=width - 2 * MARGIN - 124,
             height=44, overflow="ShrinkContent", alignment="Left"),
        text("Text", left + 124, -18, pivot="Left", size=Size.SMALL, color=Color.TEXT, width=width - 2 * MARGIN - 124, height=68,
             overflow="ShrinkContent", alignment="Left")]) for i in range(4)]
    ways = [node(f"Way{i}", 0, -60 - i * 156, [], [
        node("Frame", left + 60, 0, [sprite("slot", 120, 120, 1, "Sliced"), part("TouchBox"), part("ButtonColor")],
             [node("Picture", 0, 0, [part("Picture", width=104, height=104, depth=2)])]),
        text("Name", left + 144, 48, pivot="Left", size=Size.SMALL, color=Color.GOLD, fontStyle="Bold", width=440, height=44,
             overflow="ShrinkContent", alignment="Left"),
        text("Text", left + 144, -18, pivot="Left", size=Size.SMALL, width=440, height=84, overflow="ShrinkContent", alignment="Left",
             maxLines=0 if i > 0 else 2),  # only what gear lacks may take more
        button("Go", width / 2 - MARGIN - 95, 0, "", Color.BUY, 190)]) for i in range(3)]
    pane = node("Pane", 462, 0, [sprite("panel", width, height, 0, "Sliced", **edges(right=MARGIN)), part("TouchBox")], [
        headline("Name", left, 428, pivot="Left", size=Size.HEADLINE),
        text("Title", left, 372, pivot="Left", color=Color.QUIET), stars("Stars", width / 2 - MARGIN - 116, 428, 46, 5),
        text("Power", width / 2 - MARGIN, 372, pivot="Right", size=Size.SMALL), text("Level", left, 296, pivot="Left", fontStyle="Bold"),
        bar("Experience", 140, 296, 520, Color.GOOD, 30),
        paragraph("Story", 0, 214, width - 2 * MARGIN, 84, size=Size.SMALL, color=Color.QUIET, alignment="Left"),
        *numbers, node("Line", 0, 36, [sprite("white", width - 2 * MARGIN, 3, 1, color=Color.LINE)]), *skills, *ways])
    beside = {"rightAnchor": {"target": "../Pane", "relative": 0, "absolute": -GAP}}
    pages = [node(page, -80, 414 - i * (132 + GAP / 2), [sprite("inset", 164, 132, 2, "Sliced", **beside), part("TouchBox"), part("ButtonColor")],
                  [node("Icon", 0, 20, [sprite(icon, 60, 60, 3)]),
                   text("Label", 0, -40, "#hero_page" + page, size=Size.SMALL, width=150, height=40, overflow="ShrinkContent")])
             for i, (page, icon) in enumerate([("Raise", "bolt"), ("Skills", "sword"), ("Growth", "star"), ("Account", "shield")])]
    stand = node("Stand", -450, 0, [part("Widget", width=800, height=1000), part("TouchBox")])
    return panel("HeroInfoPanelNew", Layer.SCREEN, [
        stand, pane, *pages, back_button(), icon_button("Before", -850, -260, "arrow", 56, flip="Horizontally", **edges(left=MARGIN)),
        icon_button("After", -60, -260, "arrow", 56, **beside)], [coming()])


def recruit():
    """Over the stage on which the new one shows himself."""
    price = node("Price", 0, 106, [sprite("track", 200, 64, 1, "Sliced")],
                 [node("Icon", -64, 0, [sprite("gem", 56, 56, 2)]), text("Amount", 20, 0, fontStyle="Bold", size=Size.SMALL)])
    low = node("Bottom", 0, -420, [part("Widget", width=480, height=260, **edges(bottom=40))],
               [price, button("Call", 0, -20, "#recruit_call", Color.BUY, 460, 124)])
    who = node("Who", 330, 60, [part("Widget", width=800, height=560), part("AlphaTween", **{"from": 0, "to": 1}, duration=0.4, restartsWhenOn=True)], [
        node("Back", 0, -10, [sprite("panel", 860, 420, 0, "Sliced", [1, 1, 1, 0.9])]),
        text("New", 0, 144, color=Color.GOOD, fontStyle="Bold"), headline("Name", 0, 76, size=72),
        text("Title", 0, 8, color=Color.QUIET), paragraph("Story", 0, -110, 760, 150)], active=False)
    hint = node("Hint", 0, 420, [sprite("track", 1000, 84, 0, "Sliced")], [text("Label", 0, 0, "#recruit_hint", width=940, height=60, overflow="ShrinkContent")])
    gems = purse("Diamond", 787, "gem", 462, leads_on=False, **edges(right=MARGIN, top=44))
    return panel("RecruitPanel", Layer.SCREEN, [hint, who, low, gems, back_button()])


def shop():
    """Wares with their prices."""
    width, height = 1560, 900
    ware = node("Ware", 0, 0, [sprite("inset", 456, 368, 1, "Sliced")], [
        text("Name", -204, 146, pivot="Left", fontStyle="Bold", width=408, height=48, overflow="ShrinkContent", alignment="Left"),
        node("Frame", -136, 42, [sprite("slot", 136, 136, 2, "Sliced")], [node("Picture", 0, 0, [part("Picture", width=116, height=116, depth=3)])]),
        text("Text", -50, 112, pivot="TopLeft", size=Size.SMALL, width=262, height=108, overflow="ShrinkContent", alignment="Left"),
        text("Held", -50, -18, pivot="Left", size=Size.SMALL, color=Color.QUIET, width=262, height=40, overflow="ShrinkContent", alignment="Left"),
        node("News", 212, 168, [sprite("ping_red", 40, 40, 4)], active=False),
        button("Buy", 0, -114, "", Color.BUY, 420), *[node(icon, -110, -112, [sprite(icon, 60, 60, 6)]) for icon in ("coin", "gem")]])
    purses = [purse(name, x - width / 2, icon, 396, leads_on=False) for name, x, icon in (("Coin", 173, "coin"), ("Diamond", 440, "gem"))]
    return window("ShoppingMallPanel", width, height, [close_button(width, height), *purses, *listing("Wares", 0, 330, 1440, 764, ware, 3, (480, 384))],
                  title="#panel_title_ShoppingMallPanel")


def item_ways():
    """What something is, and where it comes from."""
    width, height = 900, 800
    left, room = MARGIN - width / 2, width - 2 * MARGIN
    way = node("Way", 0, 0, [sprite("inset", room - 20, 88, 1, "Sliced"), part("TouchBox"), part("ButtonColor")], [
        text("Name", 30 - room / 2, 0, pivot="Left", fontStyle="Bold", width=400, height=50, overflow="ShrinkContent", alignment="Left"),
        text("Problem", room / 2 - 30, 0, pivot="Right", size=Size.SMALL, color=Color.GOLD, width=330, height=70, overflow="ShrinkContent", alignment="Right")])
    return window("ItemGetWayPanel", width, height, [
        close_button(width, height),
        node("Frame", left + 68, 190, [sprite("slot", 136, 136, 1, "Sliced")], [node("Picture", 0, 0, [part("Picture", width=116, height=116, depth=2)])]),
        text("Name", left + 160, 228, pivot="Left", fontStyle="Bold", width=room - 160, height=50, overflow="ShrinkContent", alignment="Left"),
        text("Text", left + 160, 170, pivot="Left", size=Size.SMALL, color=Color.QUIET, width=room - 160, height=80, overflow="ShrinkContent",
             alignment="Left"),
        paragraph("Nowhere", 0, -60, room, 120, color=Color.QUIET), *listing("Ways", 0, 100, room, 470, way, 1, (room, 100), Layer.TIP)],
        title="#panel_title_ItemGetWayPanel", layer=Layer.TIP)


def chat():
    """What players say to each other."""
    width, height = 1200, 900
    room = width - 2 * MARGIN
    said = node("Said", -room / 2, 296, [label("", pivot="TopLeft", width=room, height=560, overflow="ClampContent", alignment="Left",
                                               hasMarkup=False, spacingY=8), part("TextList"), part("TouchBox")])
    field = node("Field", -160, -360, [sprite("track", room - 320, TOUCH, 1, "Sliced"), part("TouchBox"),
                                       part("TextInput", label="Label", characterLimit=120)],
                 [text("Label", 0, 0, width=room - 380, height=60, overflow="ClampContent")])
    return window("ChatPanel", width, height, [close_button(width, height), said, field,
                                               button("Send", room / 2 - 145, -360, "#chat_send", Color.GO, 290)],
                  title="#panel_title_ChatPanel", layer=Layer.TIP, components=[part("Client.KeybroadViewAdapt", InputField="Field", Root=".")])


def buy_energy():
    return notice("BuyEnergyPanel", [button("Close", -200, -140, "#ui_button_cancel"), button("Buy", 200, -140, "#shop_buy", Color.BUY)])


def ribbon(title, color, letters, name="Ribbon", **more):
    """Across the whole screen: how it ended."""
    rolled = part("AlphaTween", **{"from": 0, "to": 1}, duration=0.25, restartsWhenOn=True)
    edge = lambda name, y: node(name, 0, y, [sprite("white", 1920, 5, 2, color=letters, **edges(left=0, right=0))])
    return node(name, 0, 412, [sprite("white", 1920, 140, 1, "Sliced", color, **edges(left=-4, right=-4)), rolled], [
        edge("Top", 66), edge("Bottom", -66), node("Light", 0, 0, [sprite("glow", 1300, 132, 1, color=letters[:3] + [0.28])]),
        headline("Title", 0, 2, title, size=104, color=letters, effect="Shadow", effectColor=[0.1, 0.03, 0.02, 0.8], effectDistance=[3, 5])], **more)


def won_ribbon(**more):
    return ribbon("#end_victory", rgb("#74212a", 0.96), Color.GOLD, **more)


def lost_ribbon(**more):
    return ribbon("#end_defeat", rgb("#28324e", 0.96), rgb("#c3cfe8"), **more)


def won_stars(y, size):
    """Each that was won falls into its place after the one before, and flashes there."""
    def star(i):
        falls = {"delay": 0.35 + 0.3 * i, "restartsWhenOn": True}
        won = [sprite("star", size, size, 5), part("ScaleTween", **{"from": [2.6] * 3, "to": [1, 1, 1]}, duration=0.22, method="EaseIn", **falls),
               part("AlphaTween", **{"from": 0, "to": 1}, duration=0.12, **falls)]
        falls["delay"] += 0.2
        flash = [sprite("glow", size * 3, size * 3, 6, color=[1, 0.93, 0.7, 1]), part("AlphaTween", **{"from": 1, "to": 0}, duration=0.5, **falls),
                 part("ScaleTween", **{"from": [0, 0, 0], "to": [1, 1, 1]}, duration=0.5, method="EaseOut", **falls)]
        return node(str(i + 1), (i - 1) * size * 1.08, 12 if i == 1 else 0, [], [
            node("Place", 0, 0, [sprite("star", size, size, 4, color=[0.1, 0.12, 0.2, 0.6])]),
            node("Won", 0, 0, won, active=False), node("Flash", 0, 0, flash, active=False)])
    return node("Stars", 0, y, [], [star(i) for i in range(3)])


def team(y):
    """Who fought: copies of one portrait in a row."""
    return node("Team", 0, y, [part("Grid", cellWidth=136, cellHeight=136, pivot=4)], [portrait("Item", 0, 0, 124, active=False)])


def duel(y):
    """Who fought whom: two teams, and the names that their players have given themselves."""
    sides = [[text(side + "Name", x, 92, effect="Shadow", width=600, height=48, overflow="ShrinkContent", hasMarkup=False),
              node(side, x, 0, [part("Grid", cellWidth=128, cellHeight=128, pivot=4)], [portrait("Item", 0, 0, 116, active=False)])]
             for side, x in (("Own", -440), ("Rival", 440))]
    return node("Duel", 0, y, [], sum(sides, []), active=False)


def together():
    """Who comes into a battle with others, whom he leads, and how far he is."""
    width, height, room = 1240, 900, 1130
    player = node("Player", 0, 0, [sprite("inset", room, 132, 1, "Sliced")], [
        text("Name", 24 - room / 2, 0, pivot="Left", fontStyle="Bold", width=320, height=50, overflow="ShrinkContent", alignment="Left", hasMarkup=False),
        node("Team", 90, 0, [part("Grid", cellWidth=112, cellHeight=112, pivot=4)], [portrait("Item", 0, 0, 104, active=False)]),
        text("Progress", room / 2 - 24, 0, pivot="Right", width=150, height=50, overflow="ShrinkContent", alignment="Right")])
    return window("BattleLoading", width, height, [close_button(width, height), *listing("Players", 0, 310, room, 720, player, 1, (room, 144))], title="")


def goals():
    """What the stars were for, beside them."""
    goal = node("Item", 0, 0, [part("Widget", width=440, height=56)],
                [node("Star", -198, 0, [sprite("star", 44, 44, 2)]),
                 text("Text", -164, 0, pivot="Left", size=Size.SMALL, width=384, height=50, overflow="ShrinkContent", alignment="Left",
                      effect="Shadow")], active=False)
    return node("Goals", -700, 290, [part("Widget", width=440, height=56, **edges(left=40)),
                                     part("Grid", cellWidth=440, cellHeight=56, maxPerLine=1, pivot=1)], [goal])


def level_up():
    """A card on the other side of the stars, which keeps no finger from what lies around it."""
    card = node("Card", 754, 150, [sprite("panel", 372, 360, 0, "Sliced", **edges(right=20)), part("TouchBox"), part("ButtonColor")], [
        headline("Title", -24, 130, "#panel_title_PlayerLevelUpPanel", size=40, width=270, height=60, overflow="ShrinkContent"),
        node("Icon", 146, 138, [sprite("cross", 40, 40, 3)]), paragraph("List", 0, -34, 330, 250, size=Size.SMALL)])
    return panel("PlayerLevelUpPanel", Layer.TIP, [card], [coming()])


def rewards(y):
    """What was won, with its names."""
    reward = portrait("Item", 0, 0, 150, active=False)
    reward["children"][1] = node("Corner", 0, -49, [sprite("track", 134, 44, 4, "Sliced")],
                                 [text("Number", 0, 1, size=Size.SMALL, fontStyle="Bold", width=122, height=40, overflow="ShrinkContent")])
    reward["children"].append(paragraph("Name", 0, -112, 196, 70, size=Size.SMALL, effect="Shadow"))
    return node("Rewards", 0, y, [part("Grid", cellWidth=212, cellHeight=200, pivot=4)], [reward])


def glow():
    return node("Glow", 0, 230, [sprite("glow", 1300, 800, 0, color=[1, 0.8, 0.4, 0.5])])


def outcome():
    """Where it was, who fought, what is to tell, and what it paid."""
    return [text("Level", 0, 134, effect="Shadow"), team(30), paragraph("Lines", 0, -78, 1300, 60, effect="Shadow"), rewards(-192)]


def ways_on():
    """After a win: home, or once more where that is possible."""
    return [button("Home", 0, -430, "#end_on", Color.GO, 540, 124, is_default=True),
            button("Repeat", -290, -430, "#end_again", width=540, height=124, active=False)]


def victory():
    return panel("BattleVictoryPanel", Layer.WINDOW, [veil(0.52), glow(), won_ribbon(), won_stars(244, 150), goals(), *outcome(), duel(20),
                                                      *ways_on(),
                                                      button("Again", -290, -430, "#end_again", Color.GO, 540, 124, is_default=True, active=False),
                                                      button("Leave", 290, -430, "#end_leave", width=540, height=124, active=False)])


def trial_end():
    """Of everything beside the campaign, won and lost. Without stars the outcome moves up."""
    return panel("TrialEnd", Layer.WINDOW, [
        veil(0.52), glow(), won_ribbon(name="Won", active=False), won_stars(244, 150), node("Outcome", 0, 0, [], outcome()), *ways_on(),
        button("Onward", -290, -430, "", Color.GO, 540, 124, is_default=True, active=False),
        button("Leave", 290, -430, "#end_leave", width=540, height=124, active=False), lost(active=False)])


def lost(**more):
    """Why, who fought, and on a card what may help."""
    advice = node("Advice", 0, -150, [sprite("panel", 1160, 330, 0, "Sliced")], [
        headline("Hint", 0, 112, "#end_hint", size=44), paragraph("Tips", 0, -34, 1080, 200)])
    return node("Lost", 0, 0, [part("Widget", width=1920, height=1080, **fill())], [
        lost_ribbon(), text("Reason", 0, 262, effect="Shadow"), team(140), duel(120), advice,
        button("Again", -290, -430, "#end_again", Color.GO, 540, 124, is_default=True),
        button("Home", 290, -430, "#end_leave", width=540, height=124)], **more)


def defeat():
    return panel("BattleDefeatPanel", Layer.WINDOW, [veil(0.5), lost()])


def notice(name, buttons, layer=Layer.TIP):
    """A tip that waits for an answer."""
    return window(name, 980, 480, [paragraph("Text", 0, 70, 980 - 2 * MARGIN, 220), *buttons], layer=layer)


def reconnect():
    return notice("ReConnectNetWorkPanel", [button("Leave", -200, -140, "#notice_leave"),
                                            button("Again", 200, -140, "#ui_button_retry", Color.GO, is_default=True)],
                  Layer.ANSWER)


def request_error():
    return notice("RequestErrorPanel", [button("Close", 0, -140, "#ui_button_ok", Color.GO, is_default=True)], Layer.ANSWER)


def settings():
    width, height = 860, 640
    return window("BattleSettingPanel", width, height, [
        close_button(width, height), toggle("Music", 0, 110, "#settings_music", 560), toggle("Sound", 0, -10, "#settings_sound", 560),
        button("LogOut", 0, -200, "#notice_leave"), button("Leave", -190, -200, "#settings_leave", Color.STOP), button("Resume", 190, -200, "#settings_resume", Color.GO)],
                  title="#panel_title_BattleSettingPanel", layer=Layer.TIP)


def boss_introduce():
    """A band under the boss: who has just come, and what helps. The buttons behind it have nothing to do yet."""
    band = node("Band", 0, -390, [sprite("white", 1920, 300, 0, "Sliced", [0.05, 0.04, 0.08, 0.86], **edges(left=-4, right=-4)),
                                 part("TouchBox"), part("ButtonColor"), part("AlphaTween", **{"from": 0, "to": 1}, duration=0.25, restartsWhenOn=True)],
                [node("Top", 0, 150, [sprite("white", 1920, 4, 1, color=Color.STOP, **edges(left=0, right=0))]),
                 node("Bottom", 0, -150, [sprite("white", 1920, 4, 1, color=Color.STOP, **edges(left=0, right=0))]),
                 portrait("Face", -560, 0, 230),
                 headline("Name", -400, 56, pivot="Left", size=Size.HEADLINE, effect="Outline8",
                      effectDistance=[2, 2]),
                 text("Tip", -400, -46, pivot="Left", width=1150, height=100, overflow="ShrinkContent", alignment="Left")])
    return panel("BossIntroducePanel", Layer.TIP, [band])


def violence():
    """A boss loses his temper: the screen's edges glow red for a moment."""
    fade = part("AlphaTween", **{"from": 1, "to": 0}, duration=2, restartsWhenOn=True)
    shade = lambda name, side, flip: node(name, 0, 0, [sprite("shade", 1920, 260, 0, color=Color.STOP[:3] + [0.7], flip=flip,
                                                              **edges(left=-4, right=-4, **{side: -4}))])
    glow = node("Glow", 0, 0, [part("Widget", width=1920, height=1080, **fill()), fade],
                [shade("Top", "top", "Nothing"), shade("Bottom", "bottom", "Vertically")])
    return panel("AllianceBossViolentEffectPanel", Layer.TIP, [glow])


def web_page():
    """Where there is no phone: a page's title, texts and links, dark on white as pages are."""
    ink, paper = [0.13, 0.16, 0.24, 1], [0.97, 0.975, 0.985, 1]
    width = 1600
    drag = part("DragScrollView")

    def line(name, size, **fields):
        return node(name, 0, 0, [label(size=size, color=ink, pivot="TopLeft", width=width, height=60, overflow="ResizeHeight",
                                       alignment="Left", **fields)], active=False)

    link = node("Link", 0, 0, [sprite("button", width, 112, 2, "Sliced", [0.86, 0.9, 0.97, 1], pivot="TopLeft"), part("TouchBox"),
                                part("ButtonColor"), drag],
                [text("Label", 40, -58, pivot="Left", color=[0.1, 0.3, 0.62, 1], width=width - 80, height=70, overflow="ShrinkContent")],
                active=False)
    field = node("Field", 0, 0, [sprite("white", width, 112, 2, "Sliced", [0.88, 0.9, 0.93, 1], pivot="TopLeft"), part("TouchBox"),
                                 part("TextInput", label="Label", hintColor=[0.38, 0.44, 0.55, 1], characterLimit=64)],
                 [text("Label", 40, -58, pivot="Left", color=ink, width=width - 80, height=60, overflow="ClampContent")], active=False)
    submit = button("Button", 0, 0, "", Color.GO, 480, 124, active=False)
    submit["components"][0]["pivot"] = "TopLeft"
    submit["children"][0]["position"] = [240, -59, 0]
    view = node("View", 0, -60, [part("Panel", depth=Layer.DIALOG - 9, isClipping=True, clipRegion=[0, 0, width, 840],
                                      **edges(left=80, right=80, top=140, bottom=30)), *scrolls()],
                [line("Heading", Size.HEADLINE, fontStyle="Bold"), line("Text", Size.TEXT), link, field, submit])
    head = node("Head", 0, 486, [sprite("white", 1920, 108, 3, "Sliced", Color.BAR[:3] + [1], **edges(left=0, right=0, top=0))])
    address = text("Address", -880, 486, pivot="Left", size=Size.SMALL, color=Color.QUIET, alignment="Left",
                   width=1600, height=50, overflow="ShrinkContent", **edges(left=40, right=160, top=29))
    close = node("Close", 880, 486, [part("Widget", width=TOUCH + 20, height=108, depth=4, **edges(right=10, top=0)), part("TouchBox"),
                                     part("ButtonColor", target="Icon")], [node("Icon", 0, 0, [sprite("cross", 52, 52, 5)])])
    frame = node("Frame", 0, 0, [sprite("white", 1920, 1080, 0, "Sliced", paper, **fill()), part("TouchBox")], [head, address, close, view])
    behaviour = part("GameOrvani.WebPagePanel", Frame="Frame", Address="Frame/Address", Close="Frame/Close", View="Frame/View",
                     **{name: "Frame/View/" + name for name in ("Heading", "Text", "Link", "Field", "Button")})
    return panel("WebPage", Layer.DIALOG - 10, [veil(), frame], [behaviour])


def publisher_menu():
    """Where there is no phone: a ball at the edge of the home scene, and the list that it opens. Every screen covers it."""
    entry = button("Entry", 0, 0, "", width=380, active=False)
    opened = node("List", -270, 0, [part("Widget", width=400, height=TOUCH)], [entry], active=False)
    ball = node("Ball", 0, 0, [sprite("circle", 96, 96, 2, color=Color.BAR[:3] + [0.8]),
                               part("TouchBox", fitsWidget=False, size=[TOUCH, TOUCH]), part("ButtonColor")],
                [text("Mark", 0, 2, "?", size=Size.TITLE, fontStyle="Bold")])
    edge = node("Edge", 890, 190, [part("Widget", width=TOUCH, height=TOUCH, **edges(right=10))], [ball, opened])
    behaviour = part("GameOrvani.FloatingMenuPanel", Ball="Edge/Ball", List="Edge/List", Entry="Edge/List/Entry")
    return panel("PublisherMenu", Layer.SCREEN - 1, [edge], [behaviour])


def dark_area():
    """Beside the title of a screen with rules of its own: a tap tells them."""
    tip = node("RuleTip", 40, -76, [part("Panel", depth=Layer.HEADER)], [
        node("Sprite", 0, 0, [sprite("panel", 700, 200, 0, "Sliced", pivot="TopLeft")]),
        node("Label", 32, -16, [label("", Size.SMALL, pivot="TopLeft", width=636, height=40, overflow="ResizeHeight", alignment="Left")])],
               active=False)
    return node("DarkArea", 0, 0, [sprite("circle", 76, 76, 13, color=Color.STEADY), part("TouchBox", fitsWidget=False, size=[TOUCH, TOUCH]),
                                   part("ButtonColor")], [text("Mark", 0, 2, "?", fontStyle="Bold", depth=14), tip])


def debug_login():
    """For developers: whoever opens it is logged in."""
    field = node("Name", 0, 60, [sprite("track", 560, TOUCH, 1, "Sliced"), part("TouchBox"),
                                 part("TextInput", label="Label", characterLimit=16, savedAs="debug_login")],
                 [text("Label", 0, 0, width=500, height=60, overflow="ClampContent")])
    return panel("LoginUI", Layer.SCREEN, [field, bar("Bar", 0, -60, 560)],
                 [part("Client.LoginUI", UIDInputFeild="Name", ProgressBar="Bar")])


def tuning():
    """For developers: the tree of the configuration "god_mode", and the parts that it is made of."""
    item = node("GodModeUIItem", 0, 0, [part("Client.GodModeUIItem", Index="Index", Btn="Btn")], [
        button("Btn", 0, 0, "", width=300), text("Index", -130, 34, size=Size.SMALL, color=Color.GOLD, depth=6)])
    track = node("Slider", 0, -20, [sprite("track", 900, 48, 1, "Sliced"), part("TouchBox", fitsWidget=False, size=[960, TOUCH]),
                                    part("Slider", foreground="Fill", background=".", thumb="Thumb", value=0)],
                 [node("Fill", 0, 0, [sprite("bar", 890, 38, 2, "Sliced", Color.GO)]), node("Thumb", 0, 0, [sprite("knob", 72, 72, 3)])])
    board = node("GodModeUIBoard", 0, 0, [sprite("panel", 1080, 230, 0, "Sliced"), part("TouchBox"),
                                          part("Client.GodModeUIBoard", Slider="Slider", SliderLabel="Value")],
                 [track, text("Value", 0, 62, fontStyle="Bold")])
    main_part = node("Main", 0, 0, [], [
        node("Items", -800, 280, [part("Grid", cellWidth=324, cellHeight=TOUCH + GAP, maxPerLine=5, pivot=0)]),
        button("Return", -700, -430, "<", width=200), node("Down", 0, -380)])
    whole = panel("GodModeUI", Layer.NOTICE, [main_part, button("State", -860, 480, "...", width=160)],
                  [part("Client.GodModeUI", StateBtn="State", Main="Main", UpSelected="Main/Items", ReturnBtn="Main/Return",
                        Down="Main/Down")])
    return item, board, whole


def camera_control():
    """For developers: moves and turns the main camera's lens."""
    places = {"Up": (0, 1), "Down": (0, -1), "Left": (-1, 0), "Right": (1, 0), "Forward": (-1, 1), "Back": (-1, -1),
              "TurnUp": (3, 1), "TurnDown": (3, -1), "TurnLeft": (2, 0), "TurnRight": (4, 0)}
    buttons = node("Buttons", -400, -340, [part("Panel", depth=Layer.NOTICE + 1)], [
        button(name + "_Button", 236 * x, 124 * y, name.replace("Turn", "Turn "), width=224) for name, (x, y) in places.items()])
    track = node("Slider", 0, -60, [part("Panel", depth=Layer.NOTICE + 2), part("TouchBox", fitsWidget=False, size=[660, TOUCH]),
                                    part("Slider", foreground="Track/Fill", background="Track", thumb="Thumb", value=0,
                                         onChange=[{"target": "..", "method": "ChangeScale"}])],
                 [node("Track", 0, 0, [sprite("track", 600, 48, 1, "Sliced")], [node("Fill", 0, 0, [sprite("bar", 590, 38, 2, "Sliced", Color.GO)])]),
                  node("Thumb", 0, 0, [sprite("knob", 72, 72, 3)]), text("View", 0, 70, fontStyle="Bold")])
    return panel("CameraControlUI", Layer.NOTICE, [
        buttons, track, button("Toggle", -800, 400, "Camera", width=220),
        text("Position", -560, 400, width=300, height=150), text("Rotation", -240, 400, width=300, height=150)],
                 [part("Client.CameraControlUI", ButtonView="Buttons", ButtonViewToggle="Toggle", CameraScaleSilder="Slider",
                       FovLabel="Slider/View", RotationLabel="Rotation", PositionLabel="Position")])


def main():
    write(DIALOGS + "Generic/ConfirmCancelPanel.prefab", confirm())
    write(DIALOGS + "Update/StopServicesPanel.prefab", stop_services())
    write(DIALOGS + "Update/CheckUpdatePanel.prefab", check_update())
    write(DIALOGS + "Update/UpdatePanel.prefab", update())
    write(DIALOGS + "Update/VersionCheckPanel.prefab", version_check())
    write(DIALOGS + "Update/DebugUpdatePanel.prefab", debug_update())
    write(DIALOGS + "SwitchNetworkPanel/SwitchNetworkPanel.prefab", switch_network())
    write("resources/TavPrefabs/UI/PanelLoadingCircle.prefab", loading_circle())
    write(PANELS + "LoadingScenePanel.prefab", loading_scene())
    for make in (plain, together, home, login, level_info, victory, trial_end, level_up, defeat, reconnect, request_error, settings, boss_introduce,
                 hero_list, hero_info, recruit, shop, item_ways, chat, buy_energy, guide, debug_login, camera_control):
        made = make()
        write(PANELS + made["name"] + ".prefab", made)
    write(PANELS + "TextTipsPanel.prefab", text_tip())
    write(PANELS + "AllianceBossViolentEffectPanel.prefab", violence())
    write(PANELS + "Header/DarkArea.prefab", dark_area())
    for made in tuning():
        write(PANELS + f"GodModeUI/{made['name']}.prefab", made)
    write(PANELS + "LastWords.prefab", last_words())
    write(PANELS + "AllianceBossBattleUI.prefab", calls())
    write(PANELS + "PlotScenePanel.prefab", way_out())
    write("resources/UI/WebPage.prefab", web_page())
    write("resources/UI/PublisherMenu.prefab", publisher_menu())


if __name__ == "__main__":
    main()
