#!/usr/bin/env python3
"""Makes the templates of what a battle shows: its panel, the buttons on it, and what hangs over the fighters."""
from theme import (GAP, MARGIN, TITLES, Color, Layer, Size, edges, fill, icon_button, label, node, panel, part, rgb, sprite, text, write)

HUD = "templates/TavPrefabs/UI/"
ATLAS = "pictures/Atlas/BattleUI/BattleUIAtlas.png.atlas"
NUMBERS = "fonts/Numbers.font"
CHINESE_NUMBERS = "fonts/NumbersChinese.font"
SKILL = 124  # a skill's button; two a hero, one above the other
CELL = 138


def own(picture, width, height, depth=1, kind="Simple", color=None, **fields):
    """A sprite of the battle's own atlas."""
    if color:
        fields["color"] = color
    return part("Sprite", atlas=ATLAS, spriteName=picture, width=width, height=height, depth=depth, spriteType=kind, **fields)


def curve(*keys):
    """Straight from key to key."""
    made = []
    for i, (time, value) in enumerate(keys):
        slopes = [(b[1] - a[1]) / (b[0] - a[0]) for a, b in zip(keys[max(i - 1, 0):i + 1], keys[max(i, 1):i + 2]) if b[0] > a[0]]
        into = slopes[0] if i > 0 and slopes else 0
        out = (keys[i + 1][1] - value) / (keys[i + 1][0] - time) if i + 1 < len(keys) else 0
        made.append({"time": time, "value": value, "inTangent": round(into, 4), "outTangent": round(out, 4)})
    return {"keys": made}


def gauge(name, picture, width, height, depth, x=0, y=0, background=False, children=(), **more):
    """A bar whose fill keeps its colour and shape; the nearer of two that lie over each other has the higher depth."""
    track = [sprite("track", width + 6, height + 6, 0, "Sliced")] if background else [part("Widget", width=width, height=height)]
    return node(name, x, y, [*track, part("ProgressBar", foreground="Fill", background=".", value=1)],
                [node("Fill", 0, 0, [own(picture, width, height, depth, "Sliced")]), *children], **more)


def appear(duration=0.3, start=1.8):
    """Comes out of the background whenever it is switched on, in the battle's time."""
    return [part("ScaleTween", **{"from": [start] * 3, "to": [1, 1, 1]}, duration=duration, method="EaseOut", restartsWhenOn=True,
                 isScaled=True),
            part("AlphaTween", **{"from": 0, "to": 1}, duration=duration * 0.7, restartsWhenOn=True, isScaled=True)]


def words(name, x, y, content="", size=Size.TEXT, color=Color.TEXT, components=(), **fields):
    """Read over any background."""
    fields = {"effect": "Outline8", "effectColor": [0.04, 0.05, 0.1, 0.9], "effectDistance": [2, 2], **fields}
    return node(name, x, y, [label(content, size, color, **fields), *components])


def count_down(name="CountDown", size=54):
    return node(name, 0, 0, [part("Widget", width=SKILL, height=60),
                             part("Client.CountDownLabel", LeftLabel="Left", RightLabel="Right", LeftTimeLabel="Time")],
                [words("Left", -2, 0, size=size, pivot="Right", depth=14), words("Right", 0, -2, size=size * 3 // 4, pivot="Left", depth=14),
                 words("Time", 0, 0, size=size, depth=14)])


def cast_button(name, behaviour, extra=(), **fields):
    """The picture of a skill in a frame, with all that may lie over it."""
    inner = SKILL - 14
    links = {"SkillIcon": "Icon", "SkillCDCircle": "Turn", "SkillCDCover": "CoolDown", "DisableCover": "Off", "SlienceCover": "Silence",
             "TriggerParticleFx": "Trigger", "CountDownWidget": "CountDown", "JobIcon": "Job", **fields}
    glow = part("AlphaTween", **{"from": 0.2, "to": 1}, duration=0.25, style="PingPong", restartsWhenOn=True)
    return node(name, 0, 0, [sprite("slot", SKILL, SKILL, 1, "Sliced"), part("TouchBox", fitsWidget=False, size=[CELL, CELL]),
                             part("ButtonColor"), part(behaviour, **links)],
                [node("Icon", 0, 0, [part("Picture", width=inner, height=inner, depth=2)]),
                 node("CoolDown", 0, 0, [sprite("veil", inner, inner, 3, color=[0.03, 0.05, 0.1, 1])]),
                 node("Turn", 0, 0, [sprite("veil", inner, inner, 4, "Filled", [0.03, 0.05, 0.1, 1], fillDirection="Radial360")]),
                 node("Silence", 0, 0, [sprite("veil", inner, inner, 6, color=[0.35, 0.12, 0.45, 1])],
                      [node("Mark", 0, 0, [sprite("cross", 72, 72, 7, color=[0.95, 0.8, 1, 0.9])])]),
                 node("Off", 0, 0, [sprite("veil", inner, inner, 8, color=[0.05, 0.05, 0.07, 1])]),
                 node("Trigger", 0, 0, [sprite("frame", SKILL + 20, SKILL + 20, 13, "Sliced", [1, 0.95, 0.7, 1]), glow],
                      [node("Flash", 0, 0, [sprite("glow", SKILL + 40, SKILL + 40, 9, color=[1, 0.9, 0.5, 0.9])])], active=False),
                 node("Job", -SKILL / 2 + 18, SKILL / 2 - 18, [own("heroType0", 44, 44, 12)], active=False),
                 count_down(), *extra])


def skill_button():
    inner = SKILL - 14
    revive = node("Revive", 0, 0, [sprite("veil", inner, inner, 9, color=[0.04, 0.12, 0.08, 1]), part("TouchBox"), part("ButtonColor")],
                  [node("Heart", 0, 20, [sprite("heart", 62, 62, 10)]),
                   node("Price", -52, -16, [part("Table", padding=[2, 0])],
                        [node("1Coin", 0, 0, [part("Picture", texture="pictures/Png/Items/Money/Coin.png", width=34, height=34, depth=11)]),
                         node("2Diamond", 0, 0, [part("Picture", texture="pictures/Png/Items/Money/Diamond.png", width=34, height=34,
                                                      depth=11)]),
                         words("3Cost", 0, 0, size=Size.SMALL, depth=11)])])
    back = node("AutoRevive", 0, 0, [part("Widget", width=inner, height=inner)],
                [node("Dial", 0, 0, [sprite("ring", 104, 104, 10, color=Color.GOOD),
                                     part("RotationTween", to=[0, 0, -360], duration=1, style="Loop", isScaled=True)]),
                 words("Seconds", 0, 0, size=56, depth=11)], active=False)
    charges = node("Charges", SKILL / 2 - 20, -SKILL / 2 + 20, [sprite("circle", 50, 50, 12, color=Color.BAR)],
                   [node("Refill", 0, 0, [sprite("ring", 50, 50, 13, "Filled", Color.GOLD, fillDirection="Radial360")]),
                    words("Count", 0, 0, size=Size.SMALL, depth=14)], active=False)
    lock = node("ChargeCover", 0, 0, [sprite("veil", inner, inner, 5, "Filled", [0.9, 0.95, 1, 1], fillDirection="Vertical")])
    return cast_button("SkillButton", "Client.SkillButton", [revive, back, charges, lock], ReviveBtn="Revive", ReviveTable="Revive/Price",
                       ReviveCostCoin="Revive/Price/1Coin", ReviveCostDiamond="Revive/Price/2Diamond",
                       ReviveCostLabel="Revive/Price/3Cost", AutoReviveObj="AutoRevive", AutoReviveTweenRotation="AutoRevive/Dial",
                       AutoReviveLeftTime="AutoRevive/Seconds", ChargeUI="Charges", ReleaseCount="Charges/Count",
                       ChargeCDCircle="Charges/Refill", ChargeCDCover="ChargeCover")


def flash(name, color, size, seconds=0.6, picture="glow"):
    """Grows and fades each time it is taken from the pool."""
    return node(name, 0, 0, [sprite(picture, size, size, 15, color=color),
                             part("ScaleTween", **{"from": [0.5] * 3, "to": [1.25] * 3}, duration=seconds, restartsWhenOn=True,
                                  isScaled=True),
                             part("AlphaTween", **{"from": 1, "to": 0}, duration=seconds, restartsWhenOn=True, isScaled=True)])


def operate_hint():
    return node("SkillButton_operate_hint", 0, 0, [part("Widget", width=SKILL, height=SKILL)],
                [node("Arrow", 0, SKILL / 2 + 34, [sprite("arrow", 56, 56, 16, color=Color.GOLD), ], rotation=[0, 0, -90]),
                 node("Ring", 0, 0, [sprite("frame", SKILL + 18, SKILL + 18, 16, "Sliced", Color.GOLD),
                                     part("AlphaTween", **{"from": 0.3, "to": 1}, duration=0.3, style="PingPong")])])


def status_bar():
    width, height = 100, 11
    side = lambda name, colour, *more: [gauge(name + "Absorb", "suck_shield", width, height, 1), gauge(name + "Shield", "shield", width, height, 2),
                                        gauge(name + "HP", colour, width, height, 3, background=True, children=more)]
    # Not everybody tells red from green: what comes out below the enemies' bars is the lower half of a square.
    tip = node("Tip", 0, -7.5, [sprite("white", 22, 22, -2, color=[0.06, 0.08, 0.16, 1])], [node("White", 0, 0, [sprite("white", 16, 16, -1)])],
               rotation=[0, 0, 45])
    icons = node("Buffs", 0, 26, [part("Widget", width=width, height=30), part("Grid", cellWidth=30, cellHeight=30, pivot=4,
                                                                                sorting="Alphabetic")],
                 [node(str(i), 0, 0, [part("Picture", width=28, height=28, depth=4)], active=False) for i in range(6)])
    links = dict(Widget=".", PlayerHPBar="MineHP", PlayerSheildBar="MineShield", PlayerSuckCureSheildBar="MineAbsorb",
                 EnemyHPBar="TheirHP", EnemySheildBar="TheirShield", EnemySuckCureSheildBar="TheirAbsorb", CanSelectFlag="Mark",
                 SpellSheildBar="SpellShield", BuffIconGrid="Buffs", DifficultEnemyFlag="Elite", TeamNumber="Team")
    return node("HeroStatusBar", 0, 0, [part("Widget", width=width, height=60), part("TouchBox", fitsWidget=False, size=[150, 70]),
                                        part("ButtonColor"), part("TavGamePlay.HeroStatusInfoBar", **links)],
                [*side("Mine", "health"), *side("Their", "enemy_health", tip), gauge("SpellShield", "spell_shield", width, height, 2), icons,
                 node("Mark", 0, 74, [own("marker", 56, 56, 40), part("PositionTween", **{"from": [0, 74, 0], "to": [0, 96, 0]},
                                                                      duration=0.4, style="PingPong", method="EaseInOut")]),
                 node("Elite", -width / 2 - 20, 0, [own("elite", 34, 34, 5)]), words("Team", width / 2 + 16, 0, size=26)])


def floating(name, normal, critical, offset=36, height=80, lean=0.0):
    """Digits rise from the middle, or lean away from the line where both sides meet. All go aside for what is there already, also
    over others, so that each can be read."""
    rise = curve((0, 0), (0.12, 22), (0.8, height))
    fade = curve((0, 1), (0.5, 1), (0.8, 0))
    pop = curve((0, 0.4), (0.08, 1.25), (0.18, 1))

    def numbers(child, x, y, size, **more):
        """Healing has digits of size 70, whatever the channel's own: all is made smaller, that they don't hide the healed."""
        scale = 0.6
        larger = curve((0, 0), (0.12, round(22 / scale)), (0.8, round(height / scale)))
        return channel(child, x, y, round(size / scale), offsetCurve=larger, **more) | {"scale": [scale] * 3}

    def channel(child, x, y, size, **more):
        return node(child, x, y, [part("Client.HUDText", font=NUMBERS, chineseFont=CHINESE_NUMBERS, fontSize=size, alphaCurve=fade, scaleCurve=pop,
                                       **{"Space": 0, "Evasion": 130, "offsetCurve": rise, **more})])

    def bubble(child, way):
        """What is kept in the screen keeps the room above it clear, too: there a boss has his bars."""
        top, reach = 140, 300
        return node(child, 0, 0, [part("Widget", width=20, height=20)],
                    [node("Ground", way * 130, 80, [sprite("panel", 240, 100, 20, "Sliced")], [text("Words", 0, 0, size=28, depth=21)]),
                     node("Clear", way * 130, top + reach / 2, [part("Widget", width=240, height=reach)])])
    return node(name, 0, 0, [part("Widget", width=10, height=10), part("Client.UIFollowTarget", Offset=offset),
                             part("Client.NumberFloating", Widget=".", DodgeHud="Dodge", NormalHud="Normal", CriticalHud="Critical",
                                  BuffHud="Buff", BlockHud="Block", LeftChatBubble="Left", LeftChatBubbleBg="Left/Ground",
                                  LeftChatBubbleLabel="Left/Ground/Words", RightChatBubble="Right", RightChatBubbleBg="Right/Ground",
                                  RightChatBubbleLabel="Right/Ground/Words")],
                [numbers("Normal", lean * 50, 0, normal, RateX=lean), numbers("Critical", lean * 50, 10, critical, RateX=lean),
                 channel("Dodge", lean * 50, 0, round(normal * 0.8)), channel("Block", 0, normal, round(normal * 0.8)),
                 node("Buff", -normal * 1.5, -normal, [part("Client.HUDText", fontSize=30, effect="Outline", offsetCurve=rise, alphaCurve=fade,
                                                            scaleCurve=pop, pivot="Right")]),
                 bubble("Left", -1), bubble("Right", 1)])


def enemy_cast():
    width, over = 190, 30  # the numbers that rise there
    links = dict(Widget=".", ProgressBar="Bar", GrayProgressBar="Gray", SkillIcon="Icon", SkillIconSprite="NoIcon", TweenAlphaEffect=".",
                 SkillName="Name", SkillBarSprite="Frame", InterruptText="Stopped")
    return node("Enemy_Skill_Progress", 0, 0, [part("Widget", width=width, height=60), part("Client.UIFollowTarget", Offset=64),
                                               part("AlphaTween", **{"from": 0, "to": 1}, duration=0.15, isScaled=True),
                                               part("Client.EnemySkillProgressBar", **links)],
                [node("Frame", 0, 0, [own("skill_bar", width + 10, 26, over, "Sliced", [0.2, 0.22, 0.3, 1])]),
                 gauge("Bar", "skill_bar_boss_yellow", width, 16, over + 2), gauge("Gray", "skill_bar_boss_grey", width, 16, over + 2),
                 node("Icon", -width / 2 - 26, 4, [part("Picture", width=46, height=46, depth=over + 3)]),
                 node("NoIcon", -width / 2 - 26, 4, [sprite("bolt", 44, 44, over + 3, color=Color.GOLD)]),
                 words("Name", 0, 28, size=26, depth=over + 5), words("Stopped", 0, 0, size=26, color=Color.STOP, depth=over + 6)
                 | {"components": [sprite("cross", 44, 44, over + 6, color=Color.STOP)]}])


def click_shield():
    """Over whoever hides behind a shield that only taps break. It beckons as the first fight's guide does."""
    over = 40  # the casts, health and numbers of those who stand round him
    return node("Boss_Skill_ClickButton", 0, 0,
                [sprite("circle", 170, 170, over + 1, color=Color.BAR[:3] + [0.75]), part("TouchBox"),
                 part("Button", onClick=[{"target": ".", "method": "OnClickButton"}]), part("Client.UIFollowTarget"),
                 part("TavGamePlay.ClickButtonSkillBehaviour", ProgressBar="Left", Words="Words")],
                [node("Ring", 0, 0, [sprite("ring", 200, 200, over + 2, color=Color.GOLD),
                                     part("ScaleTween", **{"from": [0.95] * 3, "to": [1.15] * 3}, duration=0.3, style="PingPong")]),
                 node("Arrow", 0, 160, [sprite("arrow", 96, 96, over + 3, color=Color.GOLD),
                                        part("PositionTween", **{"from": [0, 144, 0], "to": [0, 180, 0]}, duration=0.3, style="PingPong")],
                      rotation=[0, 0, -90]),
                 node("Shield", 0, 14, [sprite("shield", 92, 92, over + 3)]),
                 words("Words", 0, -128, color=Color.GOLD, fontStyle="Bold", depth=over + 5),
                 gauge("Left", "skill_bar_boss_yellow", 100, 16, over + 4, y=-58, background=True)])


def boss_cast(name, y, width, colour):
    links = dict(Widget=".", NameLabel="Name", SkillIcon="Icon", SkillIconContainer="Icon", CountDownGo="CountDown", OP_Hint="Hint",
                 NormalSlider="Bar", MultistageInterruptGrid="Hits", MultistageInterruptSlider="Slow", MultistageInterruptTemplate="Hit")
    hit = node("Hit", 0, 0, [sprite("inset", 100, 16, 5, "Sliced", Color.GOLD)], active=False)
    return node(name, 0, y, [part("Widget", width=width, height=60, alpha=0), part("Client.SkillProgresBar", **links)],
                [gauge("Bar", colour, width, 22, 3, background=True), gauge("Slow", "skill_bar_boss_grey", width, 22, 3, background=True),
                 node("Icon", -width / 2 - 44, 0, [part("Picture", width=68, height=68, depth=4)]),
                 words("Name", -width / 2, 30, size=Size.SMALL, pivot="Left"), words("Hint", width / 2, 30, size=Size.SMALL, pivot="Right",
                                                                                    color=Color.GOLD),
                 node("Hits", 0, -22, [part("Grid", cellWidth=100, cellHeight=16, pivot=4)]), hit, count_down("CountDown", 28)
                 | {"position": [width / 2 + 50, 0, 0]}])


def member_button():
    return node("MemberButton", 0, 0, [sprite("inset", 172, 66, 1, "Sliced"), part("TouchBox", fitsWidget=False, size=[190, 76]),
                                       part("Client.MemberButton", BgIcon=".", HpIcon="Health", Cover="Cover", NameLabel="Name",
                                            TeamNumber="Team")],
                [node("Health", 0, 0, [own("0", 164, 58, 2, "Filled", fillDirection="Horizontal")]),
                 words("Name", 4, 0, size=28, width=120, height=38, overflow="ShrinkContent"), words("Team", -70, 0, size=24),
                 node("Cover", 0, 0, [sprite("veil", 164, 58, 8, color=[0.05, 0.05, 0.07, 1])])])


def member_list():
    """Hangs down from its title: five heroes fill the long ground, three the short one."""
    buttons = []
    for i in range(5):
        made = member_button()
        buttons.append(made | {"name": f"Member{i + 1}", "position": [0, -86 - i * 74, 0]})
    return node("MemberList_3", 0, 0, [part("Client.MemberButtonList", memberButtons=[b["name"] for b in buttons], Name="Title",
                                            NameFor15="ShortTitle", BgSprite="Ground")],
                [node("Ground", 0, 0, [sprite("panel", 194, 428, 0, "Sliced", [1, 1, 1, 0.7], pivot="Top")]),
                 words("Title", 0, -28, size=28, width=170, height=36, overflow="ShrinkContent", hasMarkup=False),
                 words("ShortTitle", 0, -28, size=26, hasMarkup=False), *buttons])


def skill_icon_show():
    return node("skill_icon_show", 0, 0, [part("Widget", width=90, height=90),
                                          part("Client.SkillIconFloating", SkillIcon="Icon", SkillBorder="Border", Widget=".")],
                [node("Icon", 0, 0, [part("Picture", width=76, height=76, depth=31)]),
                 node("Border", 0, 0, [sprite("slot", 90, 90, 30, "Sliced")])])


def skill_name_show():
    return node("skill_name_show", 0, 0, [part("Widget", width=300, height=60), part("Client.UIFollowTarget"),
                                          part("Client.SkillNameFloating", Widget=".", NameLabel="Name", SkillTexture="Icon")],
                [node("Icon", -100, 0, [part("Picture", width=54, height=54, depth=20)]), words("Name", -64, 0, pivot="Left", depth=20)])


def energy_flight():
    return node("EnergyFlight", 0, 0, [part("Client.ItemFlyToUIController", Ball1="1", Ball2="2", Ball3="3",
                                            animationCurveY1=curve((0, 0), (0.4, 0.75), (1, 1)), animationCurveX2=curve((0, 0), (0.5, 0.2), (1, 1)),
                                            animationCurveY3=curve((0, 0), (0.5, 0.25), (1, 1)))],
                [node(str(i), 0, 0, [own("energy", size, size, 40)]) for i, size in ((1, 56), (2, 40), (3, 30))])


def luck_flight():
    return node("LuckFlight", 0, 0, [part("Picture", texture="pictures/Png/Items/Money/Coin.png", width=50, height=50, depth=40)])


def clock():
    return node("Clock", 0, 0, [part("Widget", width=60, height=60), part("Client.CountDownClock", Progress="Time", Pointer="Hand")],
                [node("Face", 0, 0, [sprite("circle", 60, 60, 1, color=Color.BAR)]),
                 node("Time", 0, 0, [sprite("circle", 52, 52, 2, "Filled", Color.GOLD, fillDirection="Radial360")]),
                 node("Hand", 0, 0, [part("Widget", width=8, height=52)], [node("Line", 0, 13, [sprite("white", 5, 26, 3)])])])


def dice():
    """Roll between the fighters: small, and lower than where they are put, which is over the boss's feet."""
    y = -100
    glow = lambda name, color: node(name, 0, y, [sprite("glow", 170, 170, -8, color=color),
                                                 part("RotationTween", to=[0, 0, -360], duration=0.5, style="Loop", isScaled=True)],
                                    [node("Die", 0, 0, [own("plus_6", 84, 84, -7)])])
    return node("Dice", 0, 0, [part("Widget", width=120, height=120),
                               part("Client.DiceController", DicePips="Result", DiceParticleFx="Roll", FakeDiceParticleFx="Again")],
                [glow("Roll", [1, 0.85, 0.4, 0.8]), glow("Again", [0.9, 0.35, 1, 0.8]), node("Result", 0, y, [own("plus_1", 96, 96, -6)])])


def count_down_panel():
    number = node("Number", 0, 60, [part("Sprite", atlas="pictures/ui/CountDown.atlas", spriteName="3", width=220, height=280, depth=1)])
    go = node("Go", 0, 60, [part("Sprite", atlas="pictures/ui/CountDown.atlas", spriteName="go", width=438, height=256, depth=1)])
    return panel("CountDownPanel", Layer.TIP, [number, go], [part("Client.CountDownPanel", NumberSprite="Number", ReadyGoTexture="Go")])


# The panel.

def banner(name, content, color):
    """Across the screen when a fight begins."""
    return node(name, 0, 90, [sprite("shade", 1920, 200, 20, "Sliced", [0.02, 0.03, 0.08, 0.75], **edges(left=-4, right=-4)), *appear(0.25, 1.3)],
                [words("Words", 0, 0, content, size=120, color=color, font=TITLES, depth=21)], active=False)


def box(name, x, y, children, width=10, height=10, held=None, **more):
    """Fades with all that it holds."""
    return node(name, x, y, [part("Widget", width=width, height=height, **(held or {}))], children, **more)


def top_left():
    pause = icon_button("Settings", -880, 470, "gear")
    pause["components"][0].update(edges(left=MARGIN, top=30))
    ground = node("Ground", 112, -46, [sprite("panel", 476, 150, 0, "Sliced", [1, 1, 1, 0.6])])  # snow is as white as the words
    rules = box("StarRules", -790, 330, [ground] + [made for i in range(3) for made in (
        node(f"star{i + 1}", -90, -i * 46, [own("star_off", 40, 40, 2)]),
        words(f"rule{i + 1}", -62, -i * 46, size=26, pivot="Left", width=420, height=36, overflow="ShrinkContent", alignment="Left"))],
        width=200, height=130, held=edges(left=MARGIN, top=170))
    task = node("Task", -700, 180, [part("Widget", width=440, height=130, **edges(left=MARGIN, top=330))],
                [node("Bg", 0, 0, [sprite("panel", 440, 130, 1, "Sliced")],
                      [text("Label", 0, 24, size=Size.SMALL, width=400, height=110, overflow="ShrinkContent"),
                       text("Reward", -40, -34, size=26, color=Color.GOLD) | {"children": [text("RewardNum", 90, 0, size=26, color=Color.GOLD)]}])])
    return [pause, rules, task]


def top_right():
    auto = node("Checkbox", 66, 0, [sprite("inset", 190, 90, 1, "Sliced"), part("TouchBox", fitsWidget=False, size=[204, 116]),
                                   part("Toggle", checkmark="On")],
                [node("On", 0, 0, [sprite("button", 190, 90, 2, "Sliced", Color.GO)]), words("Label", 0, 0, fontStyle="Bold", width=166, height=50,
                                                                                            overflow="ShrinkContent"),
                 node("Lock", 74, -26, [sprite("lock", 40, 40, 8)])])
    speed = node("TimeScale", 230, 0, [sprite("inset", 110, 90, 1, "Sliced"), part("TouchBox", fitsWidget=False, size=[124, 116]),
                                       part("Button", onClick=[{"target": "/", "method": "OnTimeScaleBtnClicked"}])],
                 [words("Level", 0, 0, "x1", size=44, fontStyle="Bold"), node("Lock", 34, -26, [sprite("lock", 40, 40, 8)])])
    controls = node("Auto", 640, 470, [part("Widget", width=560, height=112, **edges(right=GAP, top=24))],
                    [node("Shift", 60, 0, [], []), auto, speed])
    chat = node("Shared", 640, 350, [part("Widget", width=360, height=112, **edges(right=MARGIN, top=150))],
                [icon_button("chat_button", 120, 0, "chat"), icon_button("voice_button", 0, 0, "bolt") | {"active": False},
                 icon_button("microphone_button", -120, 0, "heart") | {"active": False}]) # nobody can talk here
    signal = node("Signal", 880, 250, [sprite("ping_green", 28, 28, 2, **edges(right=MARGIN, top=270))])
    ping = words("Ping", 800, 250, size=24, pivot="Right")
    ping["components"][0].update(edges(right=MARGIN + 40, top=270))
    return [controls, chat, signal, ping]


def middle():
    clock_bar = node("Info", 0, 490, [sprite("panel", 420, 92, 0, "Sliced", [1, 1, 1, 0.8], **edges(top=12))],
                     [words("leftTimeLabel", 0, 12, size=42, fontStyle="Bold"),
                      node("sectionLabel", 0, -26, [part("Client.UIRichLabel", _fontSize=26, _sortInLayer=5)])])
    pvp_time = node("PVPTime", 0, 490, [sprite("panel", 300, 92, 0, "Sliced", [1, 1, 1, 0.8], **edges(top=12))],
                    [words("timeFlagLabel", 0, 22, size=24), words("leftTimeLabel", 0, -14, size=42)])
    pvp = box("PVP", 0, -450, [words("HintLabel", 0, 90, size=Size.SMALL), words("CountDownLabel", 0, 10, size=72),
                               node("SkipButton", 0, 0, [sprite("button", 260, 112, 2, "Sliced", Color.GO), part("TouchBox"), part("ButtonColor")],
                                    [words("SkipLabel", 0, 2)], active=False)])
    seconds = words("Last", 0, 300, size=150, color=Color.STOP, fontStyle="Bold", components=[
        part("ScaleTween", **{"from": [1.7] * 3, "to": [1, 1, 1]}, duration=0.35, method="EaseOut", isScaled=True)])
    over = banner("TimeOver", "#battle_time_over", Color.STOP)
    return [clock_bar, pvp_time, pvp, seconds | {"active": False}, over, banner("Start", "#battle_start", Color.GOLD),
            banner("Nemesis", "#battle_boss_comes", rgb("#ff7a5c"))]


def boss():
    """From top to bottom: buffs, health, when he casts again, what he casts. All of it above his head."""
    width = 780
    bars = [gauge("Absorb", "suck_shield", width, 34, 1, 0, 0), gauge("Shield", "shield", width, 34, 2, 0, 0),
            gauge("Health", "enemy_health", width, 34, 3, 0, 0, background=True)]
    shared = [gauge("AllAbsorb", "suck_shield", width, 34, 1, 0, 0), gauge("AllShield", "shield", width, 34, 2, 0, 0),
              gauge("AllHealth", "enemy_health", width, 34, 3, 0, 0, background=True, children=[words("HP_Value", 0, 0, size=26, depth=8)])]
    icons = node("Buffs", width / 2 - 24, 44, [part("Grid", cellWidth=48, cellHeight=48, pivot=5, sorting="Alphabetic")],
                 [node(str(i), 0, 0, [part("Picture", width=44, height=44, depth=4)], [words("Count", 14, -12, size=22, depth=6)], active=False)
                  for i in range(10)])
    timer = node("Skill", 0, -5, [sprite("inset", 56, 56, 4, "Sliced"), part("Client.BossSkillsTimer")],
                 [node("Texture", 0, 0, [part("Picture", width=46, height=46, depth=5),
                                         part("ColorTween", **{"from": [1, 1, 1, 1], "to": [1, 0.3, 0.3, 1]}, duration=0.25, style="PingPong",
                                              enabled=False)]), words("Label", 0, -17, size=24, depth=6)], active=False)
    ground = lambda name: node(name, 0, 10, [sprite("panel", width + 60, 130, -1, "Sliced", [1, 1, 1, 0.75])])
    # An alliance has many hours for its own.
    clock = lambda name, size: node(name, -width / 2 - 124, 10, [sprite("panel", 172, 92, -1, "Sliced", [1, 1, 1, 0.8])],
                                    [words("timeFlagLabel", 0, 22, size=24), words("leftTimeLabel", 0, -14, size=size)])
    times = node("BossSkillsTimeBar", -350, -88, [sprite("track", 700, 12, 1, "Sliced", pivot="Left")], [timer])
    return node("Boss", 0, 453, [part("Widget", width=width, height=200, **edges(top=-13))],
                [ground("TopGround"),
                 node("bg", 0, 10, [part("Sprite", atlas=ATLAS, spriteName="", width=width + 60, height=130, depth=-1, spriteType="Sliced")]),
                 *bars, *shared, gauge("Gauge", "gauge", 420, 16, 3, 0, -34, background=True, children=[words("Value", 240, 0, size=24)]),
                 words("HealthText", 0, 0, size=28, depth=8), words("Name", -width / 2, 44, size=34, pivot="Left", font=TITLES, color=Color.GOLD), icons, times,
                 node("Casts", 0, -165, [], [boss_cast("Cast", -5, 594, "skill_bar_boss_yellow"),
                                             boss_cast("HardCast", -5, 594, "boss_sick_skill_progress_bar")]),
                 clock("CountDown_Container", 42),
                 node("AllianceBossInfo", 0, 0, [], [ground("Ground"), clock("CountDownContainer", 36)]),
                 node("About", width / 2 + 100, -78, [], [icon_button("Button", 0, 0, "shield")])])


def sides():
    strategies = box("Strategies", 800, -30, [icon_button("togetherBtn", 0, 0, "together"), icon_button("separateBtn", 0, 0, "apart") | {"active": False},
                                              node("cover", 0, 0, [sprite("circle", 112, 112, 8, "Filled", [0.03, 0.05, 0.1, 0.6],
                                                                          fillDirection="Radial360")])], held=edges(right=110))
    # Below the rules of the stars, at the side: in the middle one fights.
    ways = [made for y, bar, picture, name, content in ((24, "PlayerProgress", "health", "Mine", "#battle_wayYours"),
                                                        (-24, "StratagemProgress", "gauge", "Other", "#battle_wayBeside"))
            for made in (gauge(bar, picture, 230, 20, 3, 100, y, background=True),
                         words(name, -218, y, content, 26, pivot="Left", width=190, height=36, overflow="ShrinkContent", alignment="Left"))]
    escort = box("Escort", -710, 120, [node("Ground", 0, 0, [sprite("panel", 476, 108, 0, "Sliced", [1, 1, 1, 0.6])]), *ways],
                 width=476, height=108, held=edges(left=MARGIN - 26, top=370))
    world = node("WorldBoss", -760, 100, [sprite("panel", 320, 110, 0, "Sliced", [1, 1, 1, 0.8], **edges(left=MARGIN))],
                 [words("DamageDesc", 0, 26, size=26), words("Damage", 0, -18, size=40, color=Color.GOLD)])
    ball = node("Ball", 0, 0, [sprite("inset", 62, 62, 1, "Sliced")],
                [node("Light", 0, 0, [own("energy", 56, 56, 2), *appear(0.2, 2)], active=False),
                 node("Bomb", 0, 0, [sprite("glow", 160, 160, 3, color=[1, 0.85, 0.4, 1]),
                                     part("AlphaTween", **{"from": 1, "to": 0}, duration=0.6, restartsWhenOn=True, isScaled=True)], active=False)])
    energy = node("EnergyBall", -130, -440, [part("Widget", width=500, height=120, **edges(bottom=GAP))],
                  [node("Grid", 0, 0, [part("Grid", cellWidth=70, cellHeight=70, pivot=4)], [ball]), words("Tip", 0, -54, size=24)])
    # The more players there are, the smaller each one's list. From below the buttons on top to above those of the team's skills.
    members = box("Members", -800, 360, [node(f"Grid{n}", 0, 0, [part("Grid", cellWidth=204, cellHeight=440, maxPerLine=line, pivot=0)],
                                              scale=[size] * 3)
                                         for n, line, size in ((2, 2, 0.85), (5, 4, 0.5), (15, 5, 0.4))], held=edges(left=130, top=162))
    return [strategies, escort, world, energy, members]


def low():
    inset = SKILL / 2 - 20  # a grid counts from the middles of its cells
    skills = box("Skills", 700, -300, [node("Skill_Grid", -inset, inset, [part("Grid", cellWidth=CELL, cellHeight=CELL, pivot=8, maxPerLine=2,
                                                                     arrangement="Vertical")])],
                 width=40, height=40, held=edges(right=GAP, bottom=GAP))
    # Beside the buttons, as all but one of them are locked while it is there. SkillBar.lua shows its cross and listens to it.
    cross = icon_button("Cancel", -66, 0, "cross", 52)
    hint = box("SkillHint", 0, 0, [node("Ground", -400, 0, [sprite("panel", 800, 140, 0, "Sliced", [1, 1, 1, 0.85])]),
                                   words("SkillHintLabel1", -136, 26, color=Color.GOLD, pivot="Right"),
                                   words("SkillHintLabel2", -136, -26, size=Size.SMALL, pivot="Right"), cross | {"active": False}])
    skills["children"].append(hint | {"position": [0, inset + CELL / 2, 0]})
    team = box("TeamSkills", -800, -430, [node("Skill_Grid", inset, inset, [part("Grid", cellWidth=CELL, cellHeight=CELL, pivot=6)])],
               width=40, height=40, held=edges(left=GAP, bottom=GAP))
    casts = box("PlayerCasts", 0, -460, [node("Skill_Bar_Grid", 0, 0, [part("Grid", cellWidth=300, cellHeight=60, pivot=4)])])
    mask = node("Mask", 0, 0, [sprite("white", 1920, 1080, 60, "Sliced", Color.VEIL, **fill(inset=-4)), part("TouchBox")],
                [words("Words", 0, 0, "#battle_reconnecting", depth=61)], active=False)
    return [skills, team, casts, mask]


def battle():
    links = dict(
        SettingButton="Settings", BattleInfoContainer="Info", MPVEButtonsContainer="Shared", AutoBattleContainer="Auto",
        TimeScaleLabel="Auto/TimeScale/Level", SceneRenderTiersContainer="Tiers", MaskContainer="Mask", SkillContainer="Skills",
        SkillHintContainer="Skills/SkillHint", ArtifactSkillContainer="TeamSkills", PlayerSkillBarContainer="PlayerCasts",
        MembersContainer="Members", MemberGrid2="Members/Grid2", MemberGrid5="Members/Grid5", MemberGrid15="Members/Grid15",
        StrategyBtnContainer="Strategies", BossInfoContainer="Boss", BossInfoTopBg="Boss/TopGround",
        AllianceBossInfoContainer="Boss/AllianceBossInfo", HPProgressBar="Boss/Health", SheildProgressBar="Boss/Shield",
        SuckCureSheildBar="Boss/Absorb", AlliacneBossHPProgressBar="Boss/AllHealth", AlliacneBossSheildProgressBar="Boss/AllShield",
        AlliacneBossSuckCureSheildProgressBar="Boss/AllAbsorb", CKLProgressBar="Boss/Gauge", CKLValue="Boss/Gauge/Value",
        HPValue="Boss/HealthText", BossSkillBarWidget="Boss/Casts/Cast", BossSickSkillBarWidget="Boss/Casts/HardCast", BossInfoBtn="Boss/About/Button",
        BuffIconGrid="Boss/Buffs", TenSecondsCountDown="Last", TimeEndEffect="TimeOver", BattleStartEffect="Start",
        NemesisIncomingEffect="Nemesis", PVPTimeContainer="PVPTime", PVPContainer="PVP", StarRuleContainer="StarRules", TaskContainer="Task",
        StratagemProgressContainer="Escort", WorldBossContainer="WorldBoss", EnergyBallContainer="EnergyBall",
        EnergyBallGrid="EnergyBall/Grid", EnergyBallTip="EnergyBall/Tip", NetworkSignal="Signal", NetworkPing="Ping")
    tiers = box("Tiers", 0, 0, [])
    return panel("BattleMainUI", Layer.HUD, [*top_left(), *top_right(), *middle(), boss(), *sides(), *low(), tiers],
                 [part("Client.BattleMainUI", **links)])


def race():
    """What a race adds to the panel of its battle."""
    revivals = node("Revivals", -820, 330, [sprite("panel", 150, 84, 0, "Sliced", [1, 1, 1, 0.8], **edges(left=MARGIN, top=170))],
                    [node("Heart", -32, 0, [sprite("heart", 50, 50, 2)]), words("Count", 34, 0, size=44)])
    return panel("RaceChallengeBattleUI", Layer.HUD + 1, [revivals])


def splash():
    """Light over the whole screen, behind which a scene is dressed anew."""
    shine = part("AlphaTween", **{"from": 1, "to": 0}, duration=0.8, restartsWhenOn=True, isScaled=True)
    return panel("VelionSplashScreenEffect", Layer.TIP,
                 [node("Light", 0, 0, [sprite("white", 1920, 1080, 0, "Sliced", [1, 0.98, 0.92, 1], **fill(inset=-4)), shine])])


def main():
    parts = [skill_button(), cast_button("ArtifactSkillButton", "Client.ArtifactSkillButton"), member_button(), member_list(), status_bar(),
             enemy_cast(), skill_icon_show(), skill_name_show(), flash("small_skill_ready_effect", [0.6, 0.85, 1, 1], 190),
             flash("big_skill_ready_effect", [1, 0.8, 0.35, 1], 240), operate_hint(), energy_flight(), luck_flight(), clock(), dice(), click_shield()]
    for made in parts:
        write(f"{HUD}BattleUI/{made['name']}.prefab", made)
    for made in (floating("BossNumbersFloating", 52, 72, 0, 50), floating("HeroNumbersFloating", 34, 46, lean=-0.5), floating("MonsterNumbersFloating", 34, 50, lean=0.5)):
        write(f"{HUD}NumbersFloating/{made['name']}.prefab", made)
    for made in (flash("tail_particleFX", [1, 0.85, 0.5, 0.9], 120, 0.5), flash("skill_icon_spread", [1, 0.95, 0.7, 1], 220, 0.5, "ring")):
        write(f"{HUD}ParticleFX/{made['name']}.prefab", made)
    write(HUD + "VelionSplashScreenEffect/VelionSplashScreenEffect.prefab", splash())
    write(HUD + "BattleMainUI.prefab", battle())
    write(HUD + "CountDownPanel.prefab", count_down_panel())
    write(HUD + "RaceChallengeBattleUI.prefab", race())


if __name__ == "__main__":
    main()
