"""Marks on rows, cells and lists: stamps, medals, ribbons, the clock, and the picture of an empty list."""
from functools import partial
import math

import symbols
from kit import button, frame, word
from style import *


def row_paper(kind=None):
    """A row of a list on paper. `kind` is "own" for the player's own row, "off" for a finished one, and otherwise
    None."""
    face, rim = {"own": ("#f7dc9a", "#b8791f"), None: ("#fbf3de", "#c7ab76"), "off": ("#d8ccb0", "#a99872")}[kind]
    return svg(
        90, 60,
        box(1, 2, 88, 57, "#6d4a22", 7, extra='opacity=".35"') + box(1, 1, 88, 56, face, 7, rim, 1.6)
        + box(4, 4, 82, 50, "none", 4.5, rim, .8, 'opacity=".55"')
        + box(4, 4, 82, 16, "#fff", 4, extra='opacity=".35"'))


def heading():
    """A band behind the heading of a section."""
    return svg(90, 34, box(0, 0, 90, 34, "url(#wood)", 6, INK, 1.4) + box(3, 3, 84, 28, "none", 4, GOLD_DARK, 1.2))


def pill():
    """The background of a number with its icon."""
    return svg(
        60, 28,
        box(.7, .7, 58.6, 26.6, "#1b100b", 13, GOLD_DARK, 1.4) + box(3, 3, 54, 8, "#fff", 6, extra='opacity=".06"'))


def stamp(caption, tone):
    """A seal across a finished row."""
    _, colour, _ = COLOURS[tone]
    w = 30 + 24 * len(caption)
    ring = box(-w / 2, -21, w, 42, "none", 8, colour, 3.4) + box(-w / 2 + 5, -16, w - 10, 32, "none", 5, colour, 1.3)
    return svg(w + 16, 68,
               at(w / 2 + 8, 34, ring + bold(0, 9, 24, caption, colour, outline="none", width=0), turn=-9, opacity=.92))


def medal(place):
    """The medal for one of the first three places of a ranking."""
    tone = ("gold", "steel", "orange")[place - 1]
    ribbons = (path("M-13,-26 L-3,2 L-12,6 L-22,-22Z", "url(#red)", INK, 1.4)
               + path("M13,-26 L3,2 L12,6 L22,-22Z", "url(#blue)", INK, 1.4))
    return svg(
        52, 58,
        at(
            26, 28, ribbons + disc(0, 9, 18, f"url(#{tone})", INK, 1.8)
            + disc(0, 9, 13.5, "none", "#fff", 1.2, 'opacity=".55"') + bold(0, 16, 20, str(place), "#fffbe8", width=3)))


def corner(caption, tone):
    """A ribbon over the upper left corner of a cell."""
    return svg(
        60, 60,
        path("M2,34 L34,2 H60 L2,60Z", f"url(#{tone})", INK, 1.4) + line("M4,55 L55,4", GOLD, 1)
        + at(24, 24, bold(0, 5.5, 15, caption, "#fff8e6", width=1.2), turn=-45))


def discount(tenths):
    """The mark on goods that cost only some tenths of their price."""
    return svg(
        54, 30,
        path("M2,3 H52 L46,15 L52,27 H2Z", "url(#red)", INK, 1.5) + bold(23, 21, 16, f"{tenths}折", "#fff3c0", width=2))


def clock():
    return svg(
        30, 30,
        disc(15, 15.5, 13, INK, "none", extra='opacity=".5"') + disc(15, 15, 12.5, "url(#gold)")
        + disc(15, 15, 9.6, "#fdf4dc", INK, 1) + line("M15,9 V15 L19.5,17.5", INK, 2.2)
        + disc(15, 15, 1.4, "#8e2a1c", "none"))


def empty():
    """The picture of an empty list: a tea table beside a road."""
    table = (oval(0, 46, 92, 12, "#6d4a22", .25) + path("M-62,6 H62 L70,16 H-70Z", "#a97c48", INK, 2)
             + box(-52, 16, 9, 28, "#8a6236", 1, INK, 1.6) + box(43, 16, 9, 28, "#8a6236", 1, INK, 1.6))
    pot = (path("M-22,6 Q-30,-22 0,-26 Q30,-22 22,6Z", "#c9a36a", INK, 2) + line("M22,-12 Q38,-18 34,-28", INK, 5)
           + line("M22,-12 Q38,-18 34,-28", "#c9a36a", 2.6) + path("M-8,-26 Q0,-34 8,-26Z", "#a97c48", INK, 1.6)
           + disc(0, -33, 3, "#8a6236", INK, 1.2))
    cup = path("M42,-6 H58 L55,6 H45Z", "#e8d3a4", INK, 1.6)
    steam = line("M-2,-44 Q6,-52 -2,-60 Q-8,-68 0,-76", "#b79a66", 3, 'opacity=".6"')
    return svg(200, 150, at(100, 88, table + pot + cup + steam))


def slot():
    """An empty slot for a piece of equipment, a skill or a hero."""
    return svg(
        77, 77,
        box(1, 1, 75, 75, "#2b1a12", 9, INK, 2) + box(4, 4, 69, 69, "none", 7, GOLD_DARK, 1.4)
        + box(8, 8, 61, 61, "#000", 5, extra='opacity=".28"'))


def closed_hole():
    """A closed gem slot."""
    return svg(
        77, 77,
        box(1, 1, 75, 75, "#2b1a12", 9, INK, 2) + box(4, 4, 69, 69, "none", 7, GOLD_DARK, 1.4)
        + line("M6,6 L71,71 M71,6 L6,71", INK, 9)
        + line("M6,6 L71,71 M71,6 L6,71", "#8f867b", 5, 'stroke-dasharray="7 4"') + at(38.5, 39, symbols.lock(), 1.05))


def selected():
    """The frame around the chosen cell."""
    return svg(
        90, 90,
        box(3, 3, 84, 84, "none", 10, "#ffcf5a", 5, 'opacity=".55"') + box(4, 4, 82, 82, "none", 9, "#ffe9a8", 2.4))


def event_banner(caption, tone, symbol):
    """The picture of a board event, as wide as a list. The lower part has room for the time and a button."""
    light, middle, dark = COLOURS[tone]
    w, h = 420, 112
    rays = "".join(
        f'<path d="M330,50 L{330 + 420 * math.cos(a):.0f},{50 + 420 * math.sin(a):.0f} '
        f'L{330 + 420 * math.cos(a + .12):.0f},{50 + 420 * math.sin(a + .12):.0f}Z" fill="{light}" opacity=".16"/>'
        for a in (i * .2617 for i in range(24)))
    shade = box(0, 0, w, h, dark, extra='opacity=".45"')
    ground = (f'<clipPath id="in">{box(1, 1, w - 2, h - 2, "#fff", 8)}</clipPath>'
              f'<g clip-path="url(#in)">{box(0, 0, w, h, middle)}{shade}{rays}'
              + oval(330, 52, 120, 70, "url(#lamp)", .8) + "</g>")
    return svg(
        w, h, ground + box(1, 1, w - 2, h - 2, "none", 8, INK, 2) + box(4, 4, w - 8, h - 8, "none", 6, GOLD, 1.2)
        + at(330, 46, symbol(), 1.25) + text(20, 52, 36, caption, "url(#bright)", anchor="start", width=4))


def bubble(own=False):
    """A speech bubble. Its tip is on the speaker's side."""
    face, rim = ("#dcefc8", "#7fa05c") if own else ("#fdf7e6", "#b79a66")
    shape = path("M14,1 H46 Q56,1 56,11 V32 Q56,42 46,42 H16 Q10,42 7,40 L0,44 Q4,38 4,32 V11 Q4,1 14,1Z", face, rim,
                 1.6)
    return svg(60, 45, at(59, 0, shape, flip=True) if own else at(1, 0, shape))


def voice():
    """The symbol of a voice message: a horn with sound waves."""
    return svg(
        28, 26,
        path("M2,9 H8 L16,3 V23 L8,17 H2Z", "#8a5a2b", INK, 1.4)
        + line("M19,9 Q22,13 19,17 M22,5 Q28,13 22,21", "#8a5a2b", 2.2))


def voice_level():
    """The volume of a voice message while it is recorded. The game shows the lower part of the bars."""
    bars = "".join(
        box(0, 60 - 12 * i, 10 + 5 * i, 8, colour, 3)
        for i, colour in enumerate(("#7fd06a", "#a8dc5a", "#e0dc5a", "#f0b040", "#ee7a3a", "#e8503a")))
    return svg(40, 72, bars)


def special_title():
    """The mark beside the name of a player with a special title."""
    return svg(56, 24, box(1, 1, 54, 22, "url(#gold)", 6, INK, 1.4) + bold(28, 17, 14, "盟主", "#fff3c0", width=2))


def signed_today():
    """The mark across today's reward in the sign-in calendar, after the player has claimed it."""
    return svg(
        84, 26,
        box(1, 1, 82, 24, "url(#jade)", 6, INK, 1.6) + box(3.5, 3.5, 77, 19, "none", 4, GOLD, 1)
        + bold(42, 18.5, 15, "今日已签", "#fff3c0", width=2.2))


def exclusive():
    """The mark on a piece that only one hero can wear."""
    return svg(34, 20, box(1, 1, 32, 18, "url(#purple)", 5, INK, 1.2) + bold(17, 14.5, 12, "专属", "#fff3c0", width=1.4))


# Names and colours of the heroes' qualities, from 1 on. If two have the same colour, the better one has a golden rim.
HERO_QUALITIES = (("凡", "grey"), ("良", "leaf"), ("精", "blue"), ("杰", "purple"), ("豪", "purple"), ("雄", "orange"),
                  ("宗", "orange"), ("圣", "red"), ("神", "red"))


def hero_quality(quality):
    """The quality of a hero: a seal that hangs from a loop."""
    sign, tone = HERO_QUALITIES[quality - 1]
    seal = "M9,4 H23 L30,11 V24 L23,31 H9 L2,24 V11Z"
    rim = "url(#gold)" if quality in (5, 7, 9) else COLOURS[tone][0]
    return svg(
        32, 33,
        disc(16, 4, 2.8, "none", GOLD, 1.6) + path(seal, f"url(#{tone})", INK, 1.8)
        + at(16, 17.5, path(seal, "none", rim, 2.2, 'transform="translate(-13.9,-15.2) scale(.87)"'))
        + bold(16, 23.5, 16, sign, "#fff8e6", width=2))


def distress():
    """The mark of players who ask for help: a torn flag."""
    cloth = "M6,8 Q24,-2 40,8 T70,6 L62,18 L71,28 L60,36 L66,46 Q52,42 38,48 T6,46Z"
    return svg(
        76, 76,
        line("M6,4 V73", INK, 7) + line("M6,4 V73", "#a97c48", 3.6) + path(cloth, "url(#white)", INK, 2)
        + bold(34, 37, 26, "援", "#b3261a", outline="none", width=0))


# Board events, by their kind in the table.
EVENTS = {
    1: ("开山礼包", "jade", symbols.gift),
    2: ("幸运转盘", "purple", symbols.star),
    3: ("每日充值", "orange", symbols.ingots),
    4: ("累计充值", "red", symbols.calendar),
    5: ("节日充值", "red", symbols.red_packet),
    6: ("元宝消费", "orange", symbols.ingot),
    7: ("银两消费", "blue", symbols.coins),
    8: ("单笔充值", "purple", symbols.ingots),
    9: ("月卡豪礼", "blue", symbols.crown),
    10: ("成长基金", "jade", symbols.sprout),
    11: ("江湖寻宝", "wood", symbols.trophy),
    12: ("行商", "wood", symbols.bag),
    13: ("充值特惠", "red", symbols.flame)
}

PICTURES = {
    "texture/picture/pic_tubiao_043.png": closed_hole,
    "texture/kit/row_paper.png": row_paper,
    "texture/kit/row_paper_own.png": lambda: row_paper("own"),
    "texture/kit/row_paper_off.png": lambda: row_paper("off"),
    "texture/kit/heading.png": heading,
    "texture/kit/pill.png": pill,
    "texture/kit/stamp_claimed.png": lambda: stamp("已领取", "red"),
    "texture/picture/pic_sign_current.png": signed_today,
    "texture/kit/stamp_sold.png": lambda: stamp("已售罄", "grey"),
    "texture/kit/stamp_done.png": lambda: stamp("已达成", "jade"),
    **{f"texture/kit/medal_{place}.png": partial(medal, place)
       for place in (1, 2, 3)},
    "texture/kit/corner_new.png": lambda: corner("新", "red"),
    "texture/kit/corner_hot.png": lambda: corner("热", "orange"),
    "texture/kit/clock.png": clock,
    "texture/kit/empty.png": empty,
    "texture/kit/selected.png": selected,
    "texture/kit/slot.png": slot,
    "texture/pic/pic_zhuanshu.png": exclusive,
    **{f"texture/pic/hero_quality_{n}.png": partial(hero_quality, n)
       for n in range(1, 10)},
    "texture/picture/distress.png": distress,
    **{f"texture/picture/active_lb_{kind}.png": partial(event_banner, *banner)
       for kind, banner in EVENTS.items()},
    "texture/picture/pic_voice_message.png": bubble,
    "texture/picture/pic_voice_message_reverse.png": lambda: bubble(own=True),
    "texture/picture/pic_voice_flag.png": voice,
    "texture/picture/pic_voice_level.png": voice_level,
    "texture/picture/special_title_001.png": special_title,
    "texture/pic/wj_xuanzk.png": selected,
    **{f"texture/picture/discount_0{n}.png": partial(discount, n)
       for n in range(1, 10)},
}
