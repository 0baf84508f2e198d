"""The wealth god and his treasure chest, red packets, and pictures of the event pages."""
import hub
import symbols
from backgrounds import pillar, room
from kit import popup_title
from scenery import *
from scenes import WIDTH


def god():
    """The wealth god, 250 high: a fat, cheerful official with an ingot in his hands. He sits on (0, 0)."""
    throne = (path("M-118,-150 Q-120,-236 0,-244 Q120,-236 118,-150 V0 H-118Z", "url(#red)", INK, 3)
              + path("M-104,-148 Q-104,-222 0,-230 Q104,-222 104,-148 V0 H-104Z", "none", GOLD, 3)
              + disc(-112, -160, 13, "url(#gold)", INK, 2.4) + disc(112, -160, 13, "url(#gold)", INK, 2.4))
    halo = "".join(
        line(f"M0,-176 L{math.sin(a) * 102:.0f},{-176 - math.cos(a) * 102:.0f}", "#ffe08a", 7, 'opacity=".35"')
        for a in [i * math.pi / 9 for i in range(-8, 9)])
    robe = (path("M-52,-118 Q-104,-92 -110,-6 Q0,16 110,-6 Q104,-92 52,-118 Q0,-136 -52,-118Z", "url(#red)", INK, 3)
            + line("M-108,-14 Q0,8 108,-14", GOLD, 8) + path("M-17,-122 H17 L24,2 Q0,6 -24,2Z", "url(#gold)", INK, 2)
            + disc(0, -46, 26, "url(#gold)", INK, 2.4) + text(0, -36, 30, "财", "#8e2a1c", width=0, outline="none")
            + line("M-58,-58 H-27 M27,-58 H58", GOLD, 6))
    sleeves = (
        path("M-52,-112 Q-98,-96 -92,-48 Q-76,-30 -30,-52 Q-22,-70 -34,-76 Q-60,-74 -52,-112Z", "url(#orange)", INK,
             2.6)
        + path("M52,-112 Q98,-96 92,-48 Q76,-30 30,-52 Q22,-70 34,-76 Q60,-74 52,-112Z", "url(#orange)", INK, 2.6)
        + disc(-28, -64, 11, "#f3c79c", INK, 2.2) + disc(28, -64, 11, "#f3c79c", INK, 2.2))
    head = (path("M-42,-168 Q-44,-120 0,-118 Q44,-120 42,-168 Q40,-200 0,-202 Q-40,-200 -42,-168Z", "#f6cfa4", INK, 2.8)
            + disc(-43, -160, 9, "#f3c79c", INK, 2) + disc(43, -160, 9, "#f3c79c", INK, 2)
            + line("M-27,-164 Q-18,-174 -9,-164 M9,-164 Q18,-174 27,-164", INK, 3.4)
            + line("M-30,-178 Q-18,-186 -8,-179 M30,-178 Q18,-186 8,-179", INK, 4.4)
            + oval(-26, -150, 8, 5, "#f08a6a", .55) + oval(26, -150, 8, 5, "#f08a6a", .55)
            + oval(0, -155, 6, 5, "#e8b088"))
    beard = (path(
        "M-30,-148 Q-14,-152 0,-146 Q14,-152 30,-148 Q34,-120 14,-96 Q4,-80 0,-70 Q-4,-80 -14,-96 Q-34,-120 -30,-148Z",
        "#2b2024", INK, 2) + path("M-12,-142 Q0,-130 12,-142 Q0,-146 -12,-142Z", "#c8452f", INK, 1.6)
             + line("M-16,-130 Q-14,-110 -6,-94 M16,-130 Q14,-110 6,-94", "#5a4650", 2))
    hat = (
        path("M-46,-188 Q0,-204 46,-188 L42,-206 Q0,-220 -42,-206Z", "url(#gold)", INK, 2.4)
        + path("M-40,-206 Q-40,-242 0,-246 Q40,-242 40,-206 Q0,-220 -40,-206Z", "url(#night)", INK, 2.6)
        + path("M-44,-202 L-106,-214 Q-116,-206 -106,-198 L-44,-192Z M44,-202 L106,-214 Q116,-206 106,-198 L44,-192Z",
               "url(#night)", INK, 2.4) + disc(0, -222, 9, "url(#jade)", INK, 2))
    return throne + halo + robe + head + beard + hat + sleeves + at(0, -70, symbols.ingot(), 1.25)


def shrine():
    """The wealth god's shrine. The lower part is free for the chest and for buttons."""
    altar = (path("M62,470 H418 L440,506 H40Z", "url(#red)", INK, 3) + box(40, 506, 400, 44, "#6d2015", 3, INK, 3)
             + line("M48,528 H432", GOLD, 3) + line("M66,474 H414", GOLD, 2))
    candles = "".join(
        box(x - 7, 424, 14, 48, "url(#bone)", 2, INK, 2) + at(x, 414, symbols.flame(), .5)
        + oval(x, 412, 40, 40, "url(#lamp)", .8) for x in (88, 392))
    carpet = (path("M134,550 H346 L428,800 H52Z", "#8e2a1c", INK, 3)
              + line("M146,550 L70,800 M334,550 L410,800", GOLD, 4) + "".join(
                  at(
                      240, y, f'<g transform="scale({size},{size * .5:.2f})">' + disc(0, 0, 40, "none", "#c8603a", 5)
                      + disc(0, 0, 24, "none", "#c8603a", 4) + "</g>") for y, size in ((636, 1.3), (742, 1.8))))
    offerings = "".join(
        oval(x, 628, 96, 84, "url(#lamp)", .7) + oval(x, 668, 48, 10, INK, .4)
        + path(f"M{x - 30},620 H{x + 30} L{x + 20},650 H{x - 20}Z", "url(#gold)", INK, 3)
        + line(f"M{x - 18},650 L{x - 26},670 M{x + 18},650 L{x + 26},670", INK, 6) + at(x, 600, symbols.flame(), .9)
        + at(x, 746, symbols.ingots(), 1.1) for x in (44, 436))
    return room(
        wall=("#4a1a14", "#a8482c"), floor=("#6a2c1c", "#3a1810"),
        front=oval(240, 690, 260, 150, "url(#lamp)", .5) + carpet + offerings + at(240, 478, god(), 1.02) + altar
        + candles + at(130, 470, symbols.ingots(), .9) + at(350, 470, symbols.ingots(), .9), body=[
            pillar(34),
            pillar(446),
            at(100, 96, lantern(1.3)),
            at(380, 96, lantern(1.3)),
            oval(240, 330, 210, 200, "url(#lamp)", .75)
        ])


def treasure(is_open):
    """The treasure chest, 130 x 110."""
    chest = (path("M-54,-8 H54 L50,44 H-50Z", "#8a5430", INK, 3) + line("M-52,6 H52", GOLD_DARK, 3)
             + box(-38, -8, 12, 52, "url(#gold)", 1, INK, 2) + box(26, -8, 12, 52, "url(#gold)", 1, INK, 2))
    lock = path("M-11,-14 H11 V10 Q0,18 -11,10Z", "url(#gold)", INK, 2) + disc(0, -3, 4, INK, "none")
    if not is_open:
        lid = path("M-56,-8 Q-56,-44 0,-44 Q56,-44 56,-8Z", "#a86a3a", INK, 3)
        bands = line("M-32,-10 V-39 M32,-10 V-39", INK, 14) + line("M-32,-10 V-38 M32,-10 V-38", GOLD, 9)
        return svg(130, 110, at(65, 58, chest + lid + bands + lock))
    lid = path("M-52,-12 L-44,-46 H44 L52,-12Z", "#5d3520", INK, 3) + line("M-44,-46 H44", GOLD, 4)
    gold = (oval(0, -16, 62, 34, "url(#lamp)")
            + "".join(at(x, y, symbols.ingot(), .58)
                      for x, y in ((-26, -14), (0, -20),
                                   (27, -13))) + at(-10, -8, symbols.coin(9)) + at(16, -6, symbols.coin(9)))
    return svg(130, 110, at(65, 58, lid + gold + chest + lock))


def hammer():
    """The hammer on the wealth god's page."""
    return svg(
        44, 44,
        at(22, 22,
           box(-3, -8, 6, 28, "#8a5a32", 2, INK, 2) + path("M-15,-18 H15 V-4 H-15Z", "url(#gold)", INK, 2), turn=32))


def caption(words):
    """A title without a background."""
    return svg(30 * len(words) + 20, 40, bold(15 * len(words) + 10, 30, 28, words, width=4))


def tab(symbol, words, tone, chosen):
    """The button for a page of the activity centre, 74 x 62."""
    glow = oval(37, 24, 34, 26, "url(#lamp)") if chosen else ""
    rim = "url(#bright)" if chosen else "url(#gold)"
    return svg(
        74, 62, glow + disc(37, 23, 21.5, rim) + disc(37, 23, 18, f"url(#{tone})", INK, 1) + at(37, 23, symbol, .5)
        + bold(37, 58, 14, words, "#ffe9a8" if chosen else "#e6c98c", width=2.4))


def packet_title(words, tone):
    """The name of a kind of red packet, beside the packet."""
    return svg(
        150, 52,
        box(20, 10, 128, 34, f"url(#{tone})", 8, INK, 2) + box(23, 13, 122, 28, "none", 6, GOLD, 1.2)
        + at(24, 26, symbols.red_packet(), .8) + bold(92, 33, 17, words, "#fff0c4", width=2.6))


def open_packet():
    """An open red packet. Ingots jump out of it."""
    return svg(
        200, 230,
        at(100, 60, symbols.ingots(), 2) + at(
            100, 150,
            path("M-60,-70 H60 V74 H-60Z", "url(#red)", INK, 4) + path("M-60,-70 L0,-24 L60,-70Z", "#5e1810", INK, 4)
            + disc(0, 14, 28, "url(#gold)", INK, 3) + text(0, 28, 42, "福", "#8e2a1c", width=0)))


def roast():
    """A chicken on a dish, brown and shining."""
    return (oval(0, 26, 92, 20, INK, .35)
            + path("M-96,18 Q0,52 96,18 Q70,42 0,44 Q-70,42 -96,18Z", "url(#blue)", INK, 3)
            + '<ellipse cx="0" cy="16" rx="96" ry="17" fill="#f3ead6" stroke="#17100c" stroke-width="3"/>'
            + path("M-62,8 Q-70,-38 -14,-46 Q40,-52 60,-14 Q66,10 30,16 H-36 Q-58,18 -62,8Z", "#c87830", INK, 3)
            + path("M18,-4 Q44,-30 66,-26 L84,-38 Q92,-44 94,-36 Q102,-34 94,-28 L74,-14 Q58,10 28,12 Q12,8 18,-4Z",
                   "#d98a3c", INK, 3) + path("M-34,-6 Q-22,-28 2,-24 Q12,-14 -4,-2 Q-22,8 -34,-6Z", "#b5651f", INK, 2.4)
            + symbols.shine("M-46,-22 Q-30,-40 -6,-39 Q-30,-32 -42,-14Z", .5)
            + "".join(path(f"M{x},14 q8,-16 18,-2 q-6,10 -18,2Z", "url(#leaf)", INK, 1.6) for x in (-84, -70, 62)))


def meal():
    """The free meal: 400 x 260."""
    table = (path("M20,168 H380 L398,212 H2Z", "#8a5430", INK, 4) + box(2, 212, 396, 20, "#5d3520", 2, INK, 3)
             + line("M24,176 H376", GOLD_DARK, 2))
    steam = "".join(
        line(f"M{x},84 q10,-14 0,-28 q-10,-14 0,-28", "#fff2d0", 5, 'opacity=".35"') for x in (150, 200, 250))
    bowl = (path("M-26,0 H26 Q24,24 0,26 Q-24,24 -26,0Z", "#f3ead6", INK, 2.6) + oval(0, 0, 25, 6, "#fff")
            + line("M-10,-6 L24,-30 M-4,-5 L30,-26", "#8a5430", 3))
    return svg(
        400, 260,
        oval(200, 130, 190, 120, "url(#lamp)", .8) + table + steam + at(190, 150, roast(), 1.15) + at(62, 172, bowl))


def wine():
    """The jar of wine that belongs to the free meal."""
    return svg(
        70, 96,
        at(
            35, 56,
            path("M-10,-44 H10 V-30 Q28,-20 28,8 Q28,34 0,36 Q-28,34 -28,8 Q-28,-20 -10,-30Z", "#7a4a28", INK, 3)
            + path("M-13,-50 H13 V-38 H-13Z", "url(#red)", INK, 2.4)
            + path("M-15,-10 H15 V20 H-15Z", "url(#red)", INK, 2) + text(0, 14, 24, "酒", width=1.6)))


# Pages of the activity centre, by the name in the file: symbol, caption and tone.
TABS = {
    "sclb": (symbols.gift(), "首充", "red"),
    "sjbp": (symbols.arrow_up(), "冲级", "blue"),
    "zlbp": (symbols.crossed_swords(), "战力", "purple"),
    "qhb": (symbols.red_packet(), "红包", "orange"),
    "yqhy": (symbols.envelope(), "邀请", "jade"),
    "ydn": (symbols.flame(), "大餐", "wood")
}
# Kinds of red packets, in the order of their numbers.
PACKETS = ("等级红包", "等级榜", "战力红包", "战力榜", "充值红包", "充值榜")

PICTURES = {
    **{
        f"texture/pic/active/pic_active_{name}{chosen}.png": lambda kind=kind, chosen=chosen: tab(*kind, bool(chosen))
        for name, kind in TABS.items() for chosen in ("", "_s")
    },
    **{
        f"texture/hongbao/title{i}.png": lambda words=words, i=i: packet_title(words, "purple" if i % 2 else "red")
        for i, words in enumerate(PACKETS)
    },
    "texture/hongbao/open.png": open_packet,
    "texture/pic/active/meal_table.png": meal,
    "texture/pic/active/meal_wine.png": wine,
    "texture/pic/sc/pic_sctb_0037.png": lambda: caption("冲级竞赛"),
    "texture/pic/sc/pic_sctb_0038.png": lambda: caption("战力竞赛"),
    "texture/btn/text/btn_msz_sxpl_1.png": lambda: caption("升序"),
    "texture/btn/text/btn_msz_jxpl_1.png": lambda: caption("降序"),
    "texture/picture/btn_activity.png": lambda: hub.medal(symbols.fireworks(), "night"),
    "texture/picture/lb_title_revive.png": lambda: popup_title("复活"),
    "texture/picture/lb_title_comeon.png": lambda: popup_title("鼓舞"),
    "texture/pic/wealth_god.png": shrine,
    "texture/picture/box_open.png": lambda: treasure(is_open=True),
    "texture/picture/box_close.png": lambda: treasure(is_open=False),
    "texture/picture/worship_hammer.png": hammer,
}
