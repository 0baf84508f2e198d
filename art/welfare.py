"""The turntable, the banners of offers, and the symbols of the daily actions."""
from functools import partial
import math

import hub
import icons
import symbols
from style import *

SECTOR_COLOURS = ("#f8e6c4", "#f3cfa2", "#f8e6c4", "#efd3ae", "#f8e6c4", "#f3cfa2")


def turntable():
    """The wheel with six prizes. The first sector is at the top."""
    r = 196
    wheel = disc(0, 6, r + 4, "#000", "none", extra='opacity=".35"') + disc(0, 0, r + 3, "url(#gold)", INK, 2)
    for i, colour in enumerate(SECTOR_COLOURS):
        start, end = (math.radians(60 * i + side - 90) for side in (-30, 30))
        inner = r - 10
        wheel += path(
            f"M0,0 L{inner * math.cos(start):.1f},{inner * math.sin(start):.1f} "
            f"A{inner},{inner} 0 0 1 {inner * math.cos(end):.1f},{inner * math.sin(end):.1f}Z", colour, GOLD_DARK, 2)
    for i in range(24):
        angle = math.radians(15 * i)
        wheel += disc((r - 3) * math.cos(angle), (r - 3) * math.sin(angle), 3.6, "#fff3c0" if i % 2 else "url(#red)",
                      INK, 1)
    return svg(412, 412, at(206, 203, wheel))


def needle():
    """The needle in the middle of the turntable. It points to the prize."""
    blade = path("M0,-74 L13,-20 Q0,-8 -13,-20Z", "url(#red)", INK, 2) + line("M0,-66 V-22", GOLD_LIGHT, 2)
    return svg(
        160, 160,
        at(
            80, 80, blade + disc(0, 0, 27, "url(#gold)", INK, 2) + disc(0, 0, 20, "url(#red)", INK, 1.4)
            + text(0, 8, 23, "福", GOLD_LIGHT)))


def banner(caption, tone, things, width=420, height=240):
    """The banner of an offer: a caption and things in front of mountains."""
    ground = (box(2, 2, width - 4, height - 4, f"url(#{tone})", 14, INK, 2) + path(
        f"M4,{height - 60} L70,{height - 118} L128,{height - 72} L206,{height - 140} L290,{height - 70} "
        f"L352,{height - 112} L{width - 4},{height - 64} V{height - 18} Q{width - 4},{height - 4} "
        f"{width - 18},{height - 4} H18 Q4,{height - 4} 4,{height - 18}Z", "#000", "none", 0, 'opacity=".22"')
              + box(8, 8, width - 16, height - 16, "none", 10, GOLD, 1.6))
    row = "".join(at(width * (i + 1) / (len(things) + 1), height - 66, thing, 1.25) for i, thing in enumerate(things))
    return svg(width, height, ground + text(width / 2, 92, 56, caption, "url(#bright)", width=7) + row)


def double(level):
    """The mark on a reward that players with this VIP level get twice."""
    return svg(
        66, 22,
        box(1, 1, 64, 20, "url(#red)", 6, INK, 1.4) + bold(33, 15.5, 11.5, f"VIP{level}双倍", "#fff3c0", width=1.4))


# Symbols and colours of the daily actions, in their order.
TASKS = ((symbols.beast, "red"), (symbols.bubble, "blue"), (symbols.crossed_swords, "red"), (symbols.trophy, "purple"),
         (symbols.fist, "orange"), (symbols.demon, "night"), (symbols.flame, "wood"), (symbols.coins, "jade"),
         (symbols.shield, "purple"), (symbols.sprout, "jade"), (symbols.bag, "blue"), (symbols.skull, "night"),
         (symbols.calendar, "red"), (symbols.heart, "purple"), (symbols.waves, "blue"), (symbols.cauldron, "orange"),
         (symbols.arrow_up, "blue"), (symbols.taiji, "jade"), (symbols.question,
                                                               "wood"), (symbols.ingots, "red"), (icons.soul, "purple"))

PICTURES = {
    "texture/pic/turntable.png": turntable,
    "texture/pic/turntable_needle.png": needle,
    "texture/picture/btn_vitality.png": lambda: hub.medal(symbols.flame(), "orange", 56),
    "texture/picture/bg_triplecharge.png": lambda: banner("充值三倍", "red", [symbols.ingots()] * 3),
    "texture/picture/lb_newCharInfo.png": lambda: banner(
        "新人七日", "jade", [symbols.fighter(), symbols.gift(), symbols.coins()]),
    "texture/picture/lb_vipGiftInfo.png": lambda: banner(
        "贵宾七日", "purple", [symbols.crown(), symbols.gift(), symbols.ingots()]),
    **{
        f"texture/picture/reward_00{i + 1}.png": lambda kind=kind: hub.medal(kind[0](), kind[1], 68)
        for i, kind in enumerate(((symbols.gift, "red"), (symbols.ingots, "purple"), (symbols.envelope, "jade")))
    },
    **{
        f"texture/picture/welfare_{i}.png": lambda kind=kind: hub.medal(kind[0](), kind[1], 68)
        for i, kind in enumerate(TASKS)
    },
    **{f"texture/pic/doubleVip{level}.png": partial(double, level)
       for level in range(1, 13)},
}
