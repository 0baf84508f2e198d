"""Pictures of the shops: currencies, the money tree, the offers for recharges, and recruiting."""
import bodies
import figures
import symbols
from icons import bust
from kit import word
from marks import stamp
from skeletons import assembled
from style import *


def honour():
    """The symbol of honour, the currency that the arena pays."""
    return at(
        15, 15,
        disc(0, 0, 13.4, "url(#jade)", INK, 1.8) + disc(0, 0, 10.6, "none", GOLD, 1.1)
        + bold(0, 5.4, 15, "誉", GOLD_LIGHT, width=2.2))


def contribution():
    """The symbol of guild contribution, the currency of the guild's shop."""
    return at(
        15, 15,
        disc(0, 0, 13, "url(#jade)", INK, 1.8) + disc(0, 0, 9.6, "none", "#dff3e6", 1.1)
        + bold(0, 5, 13, "帮", "#fffbe8", width=2))


def money_tree():
    """An old tree in a jar. It bears ingots and coins, some of which have fallen."""
    rng = random.Random(11)
    trunk = (path(
        "M-26,0 Q-12,-40 -18,-92 L-70,-142 L-60,-150 L-12,-112 L-6,-176 L8,-176 L12,-112 L62,-154 "
        "L72,-144 L20,-92 Q14,-40 28,0Z", "url(#wood)", INK, 3)
             + line("M-6,-8 Q2,-50 -4,-100 M10,-14 Q8,-50 8,-84", "#7a5230", 3, 'opacity=".7"'))
    crown = ""
    for x, y, r in ((-78, -150, 46), (78, -154, 46), (0, -196, 60), (-44, -184, 46), (46, -188, 46), (0, -150, 40)):
        crown += disc(x, y, r, "url(#leaf)", INK, 2.6) + oval(x - r * .2, y - r * .35, r * .55, r * .35, "#fff", .14)
    fruit = ""
    for x, y in ((-96, -134), (-62, -168), (-30, -212), (4, -176), (34, -214), (66, -176), (98, -138), (-26, -146),
                 (38, -142), (0, -236)):
        money = symbols.ingot() if rng.random() < .5 else symbols.coin(20)
        fruit += line(f"M{x},{y - 20} V{y - 8}", "#b8342a", 2) + at(x, y + 4, money, .62)
    fallen = "".join(
        at(x, y,
           symbols.ingot() if i % 2 else symbols.coin(18), .6)
        for i, (x, y) in enumerate(((-104, 22), (-70, 30), (72, 30), (106, 20), (-88, 8), (90, 8))))
    jar = (path("M-54,-6 H54 L44,44 Q0,56 -44,44Z", "url(#red)", INK, 3)
           + box(-60, -16, 120, 16, "url(#gold)", 6, INK, 2.4) + bold(0, 32, 26, "财", "#ffe08a", width=3))
    return svg(300, 330,
               oval(150, 170, 148, 150, "url(#lamp)", .8) + at(150, 266, trunk + crown + fruit + jar + fallen))


def pumpkin():
    """A pumpkin of jade, which hangs at the tab of the treasure shop."""
    ribs = "".join(
        oval(x, 3, rx, 11, "url(#jade)", extra=f'stroke="{INK}" stroke-width="1.5"')
        for x, rx in ((-8, 6), (8, 6), (0, 6.5)))
    return at(
        17, 18, ribs + line("M0,-7 Q0,-13 5,-14", INK, 4.4) + line("M0,-7 Q0,-13 5,-14", GOLD, 2.2)
        + path("M-1,-8 Q-9,-15 -14,-8 Q-8,-4 -1,-8Z", "url(#gold)", INK, 1.3) + oval(-3, -1, 1.6, 4, "#fff", .5))


SHOPKEEPER = bodies.Looks("purple", "gold", weapon="lantern", head="bun", beard=True, hair="#c9c2b8", trousers="night",
                          scale=1)


def shopkeeper():
    """The portrait of the man who sells treasures."""
    body, defs = bust(bodies.person(SHOPKEEPER), 150, 2.15, "purple", 2, 100)
    return svg(
        150, 184,
        at(0, 17, body) + box(3, 20, 144, 144, "none", 8, "url(#gold)", 4)
        + box(10, 146, 130, 32, "url(#red)", 8, INK, 2) + bold(75, 169, 20, "奇珍阁", "#ffe9b0", width=2.4), defs)


def recruits(tone, *partners):
    """Three partners who can be recruited, side by side: 424 x 150."""
    people = ""
    for i, icon in enumerate(partners):
        figure = figures.partner(icon)
        people += at(76 + 136 * i, 196 + (i % 2) * 6, assembled(figure), 1.45 / figure.scale)
    shadow = box(0, 104, 424, 46, "#120a10", 0, extra='opacity=".62"')
    defs = ('<clipPath id="card"><rect x="3" y="3" width="418" height="144" rx="10"/></clipPath>'
            + radial_gradient("wall", *COLOURS[tone], at=(.5, .4)))
    wall = box(0, 0, 424, 150, "url(#wall)") + oval(212, 60, 190, 80, "url(#lamp)", .5)
    return svg(
        424, 150,
        f'<g clip-path="url(#card)">{wall}{people}{shadow}</g>' + box(3, 3, 418, 144, "none", 10, "url(#gold)", 4),
        defs)


def card(caption, tone, symbol):
    """A card for sale, with which the player gets ingots every day."""
    return at(
        42, 40,
        box(-34, -25, 68, 50, f"url(#{tone})", 7, INK, 2) + box(-30, -21, 60, 42, "none", 5, GOLD_LIGHT, 1.4)
        + at(0, -6, symbol, .5) + bold(0, 18, 14, caption, "#fff3c0", width=2.4), turn=-6)


def heap(size):
    """A heap of ingots. `size` is from 1 for a single ingot to 6 for a full chest."""
    places = ((0, 4), (-15, 12), (15, 12), (0, 18), (-26, 22), (26, 22), (-8, -8), (9, -9))[:size]
    pile = "".join(at(x, y, symbols.ingot(), .52) for x, y in sorted(places, key=lambda p: p[1]))
    if size < 6:
        return at(42, 36, pile, 1.15 if size < 4 else .9)
    chest = (path("M-34,8 H34 L30,34 H-30Z", "url(#wood)", INK, 2) + box(-37, 4, 74, 8, "url(#gold)", 3, INK, 1.6)
             + box(-5, 12, 10, 10, "url(#gold)", 2, INK, 1.2))
    return at(42, 38, oval(0, -4, 40, 30, "url(#lamp)") + at(0, -12, pile) + chest)


def offer(drawing):
    """The picture of an offer for a recharge."""
    return svg(84, 80, drawing)


def token():
    """The token with which the player can recruit a hero of his choice."""
    return (path("M-20,-30 H20 L26,-18 V22 L0,36 L-26,22 V-18Z", "url(#red)", INK, 2.2)
            + path("M-15,-24 H15 L20,-15 V18 L0,29 L-20,18 V-15Z", "none", GOLD_LIGHT, 1.6)
            + disc(0, -32, 5, "none", GOLD, 2.6) + bold(0, 11, 28, "贤", "#ffe9b0", width=3))


def star_shelf():
    """A horizontal rod, on which the stars of a recruited hero stand."""
    ends = "".join(disc(x, 13, 9, "url(#gold)", INK, 2) + disc(x, 13, 3.6, GOLD_DARK, INK, 1.2) for x in (11, 249))
    return svg(
        260, 26,
        box(12, 7, 236, 12, "url(#red)", 4, INK, 2) + line("M20,10.5 H240", GOLD_LIGHT, 1.6)
        + line("M20,16 H240", GOLD_DARK, 1) + ends)


def loading_ring():
    """The ring that fills while the player waits for a recharge."""
    return svg(120, 120,
               f'<circle cx="60" cy="60" r="50" fill="none" stroke="{GOLD_LIGHT}" stroke-width="7" opacity=".8"/>')


PICTURES = {
    "texture/picture/pic_tubiao_036.png": lambda: svg(30, 30, at(15, 15, symbols.coin(13))),
    "texture/picture/pic_tubiao_037.png": lambda: svg(34, 30, at(17, 15, symbols.ingot(), .54)),
    "texture/picture/pic_tubiao_rongyu_xiao.png": lambda: svg(30, 30, honour()),
    "texture/picture/pic_union_currency.png": lambda: svg(30, 30, contribution()),
    "texture/picture/saledNew.png": lambda: stamp("已售罄", "grey"),
    "texture/pic/money_tree.png": money_tree,
    "texture/pic/treasure_keeper.png": shopkeeper,
    "texture/pic/pumpkin.png": lambda: svg(34, 34, pumpkin()),
    "texture/picture/ingots_1.png": lambda: offer(card("周卡", "purple", symbols.ingots())),
    "texture/picture/ingots_2.png": lambda: offer(card("月卡", "blue", symbols.ingots())),
    "texture/picture/ingots_10.png": lambda: offer(card("至尊", "red", symbols.crown())),
    **{f"texture/picture/ingots_{n}.png": lambda n=n: offer(heap(n - 2))
       for n in range(3, 9)},
    "texture/pic/recruits_gold.png": lambda: recruits("purple", 13, 14, 12),
    "texture/pic/recruits_silver.png": lambda: recruits("blue", 10, 11, 15),
    "texture/pic/sc/pic_sctb_0052.png": star_shelf,
    "texture/pic/token.png": lambda: svg(90, 90, at(45, 46, token(), 1.1)),
    "texture/pic/tokens.png": lambda: svg(
        130, 90, "".join(at(x, 46, token(), .9, turn) for x, turn in ((34, -14), (96, 14), (65, 0)))),
    "texture/pic/pic_loading2.png": loading_ring,
}
