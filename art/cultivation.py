"""Skills and cultivation: caves to explore, the library, the heart demons, and the three rivers of reincarnation."""
from functools import partial

import icons
import marks
import scenery
import symbols
from style import *


def cave(number):
    """The entrance of a cave, 126 x 152. Each of the six caves has its own colours, and its own symbol inside."""
    rock, glow = (("#8a8f6a", "#d8e0a0"), ("#6f8496", "#a9d8f0"), ("#4f7a80", "#7fe8e0"), ("#7a6a5a", "#d8f0a0"),
                  ("#6a5a86", "#d0a0ff"), ("#5a4a3a", "#ffd070"))[number]
    rng = random.Random(number)
    stones = "".join(
        path(f"M{x},{y} l{rng.randint(10, 20)},-{rng.randint(8, 18)} l{rng.randint(10, 18)},{rng.randint(10, 22)}Z",
             rock, INK, 1.6) for x, y in ((2, 130), (26, 142), (76, 142), (98, 132), (4, 40), (94, 38)))
    leaves = at(63, 108, LEAVES, 1.1)
    drops = "".join(
        at(x, y, symbols.drop("blue"), size)
        for x, y, size in ((44, 88, .42), (66, 104, .62), (84, 80, .36), (62, 66, .28)))
    waves = at(63, 100, symbols.waves(), .9)
    skull = at(63, 98, symbols.skull(), 1)
    swords = at(48, 116, symbols.sword(52)) + at(78, 116, symbols.sword(52, grip="blue"))
    iron_book = at(63, 102,
                   box(-17, -30, 34, 48, "url(#steel)", 4, INK, 2) + line("M-8,-20 V8 M0,-20 V8 M8,-20 V8", "#555", 2))
    inside = (leaves, drops, waves, skull, swords, iron_book)[number]
    mouth = "M20,138 V84 Q22,34 63,32 Q104,34 106,84 V138Z"
    body = (box(0, 0, 126, 152, "url(#wall)", 8) + path("M0,152 V30 Q20,6 63,8 Q106,6 126,30 V152Z", rock, INK, 2.4)
            + path(mouth, "#0d0a10", INK, 2.6) + oval(63, 104, 40, 46, "url(#shine)") + inside + stones
            + box(1.5, 1.5, 123, 149, "none", 8, GOLD_DARK, 3))
    return svg(
        126, 152, body,
        radial_gradient("shine", (0, glow, .9), (.5, glow, .3),
                        (1, glow, 0)) + vertical_gradient("wall", "#2c2a3a", "#15121c"))


LEAVES = path("M0,14 Q-30,10 -26,-16 Q-6,-14 0,14 Q6,-18 28,-14 Q26,10 0,14Z", "url(#leaf)", INK, 1.6)


def quality(name, tone):
    """The name of a skill's quality."""
    return svg(56, 24, box(1, 1, 54, 22, f"url(#{tone})", 6, INK, 1.6) + bold(28, 17.5, 15, name, "#fff8e6", width=1.8))


def kind(sign, tone):
    """The sign for the kind of a skill."""
    return svg(26, 26, disc(13, 13, 11.6, f"url(#{tone})", INK, 1.8) + bold(13, 18.4, 14, sign, "#fff8e6", width=1.8))


def star():
    return svg(34, 34, at(17, 18, symbols.star(15)))


def card():
    """The back of a card that contains a property, 116 x 156."""
    return svg(
        116, 156,
        box(2, 2, 112, 152, "url(#red)", 10, INK, 2.4) + box(9, 9, 98, 138, "none", 6, GOLD, 2.2)
        + at(58, 78, symbols.taiji(), 1.3) + line(
            "M20,24 H40 M20,24 V44 M96,24 H76 M96,24 V44 M20,132 H40 M20,132 V112 M96,132 H76 M96,132 V112", GOLD, 2))


def library():
    """The library in which the player draws skill books, 400 x 300: shelves in lamplight, and an open book."""
    rng = random.Random(11)
    shelves = "".join(scenery.books(x, y, (34, 40, 46), rng, 1.1) for x in (18, 262) for y in (88, 150, 212))
    boards = "".join(box(x, y, 130, 6, "#7a4a28", 1, INK, 1.4) for x in (12, 258) for y in (88, 150, 212))
    desk = (box(60, 246, 280, 14, "url(#wood)", 3, INK, 2) + box(78, 260, 18, 36, "#3b2518", 0, INK, 2)
            + box(304, 260, 18, 36, "#3b2518", 0, INK, 2))
    book = (path("M-70,20 Q-36,0 0,14 Q36,0 70,20 V-26 Q36,-46 0,-32 Q-36,-46 -70,-26Z", "url(#paper)", INK, 2.6)
            + line("M0,-32 V14", INK, 2)
            + line("M-56,-18 Q-34,-28 -12,-20 M-56,-6 Q-34,-16 -12,-8 M12,-20 Q34,-28 56,-18 M12,-8 Q34,-16 56,-6",
                   "#8a6236", 2.4))
    sparks = "".join(
        disc(rng.randint(150, 250), rng.randint(70, 190), rng.uniform(1.4, 3.4), "#ffe9a8", "none") for _ in range(26))
    return svg(
        400, 300,
        box(0, 0, 400, 300, "url(#night)", 10) + shelves + boards + oval(200, 180, 150, 130, "url(#lamp)") + desk
        + at(200, 226, book) + sparks + at(200, 40, scenery.lantern(1.3))
        + box(1.5, 1.5, 397, 297, "none", 10, GOLD_DARK, 3))


def river(number):
    """The stages of a reincarnation, 434 x 2048: a path of stones over one of three rivers. It begins at the bottom."""
    deep, light, land, flower = (("#143a3c", "#2f7a70", "#2a3a34", "#9fe0c8"),
                                 ("#5a3c12", "#c8933a", "#3c2a1a", "#ffe08a"), ("#3c0f1c", "#a03040", "#2a1420",
                                                                                "#ff6a6a"))[number]
    width, height = 434, 2048
    rng = random.Random(40 + number)
    stops = [(130 if i % 2 == 0 else 304, height - (160 * i + 96)) for i in range(12)]
    way = (f"M217,{height} Q130,{height - 20} {stops[0][0]},{stops[0][1]}"
           + "".join(f" C{a[0]},{a[1] - 80} {b[0]},{b[1] + 80} {b[0]},{b[1]}" for a, b in zip(stops, stops[1:]))
           + f" Q304,60 217,0")
    waves = "".join(
        line(f"M{x},{y} q12,-7 24,0 t24,0", light, 2.6, 'opacity=".55"')
        for x, y in ((rng.randint(0, 400), rng.randint(0, height)) for _ in range(150)))
    banks = "".join(
        path(f"M{side},{y} q{inwards * rng.randint(50, 90)},{rng.randint(50, 90)} 0,{rng.randint(180, 260)}Z", land,
             "#0c0a10", 3) for side, inwards in ((0, 1), (width, -1)) for y in range(-60, height, 230))
    blooms = "".join(
        at(rng.choice((rng.randint(8, 46),
                       rng.randint(388, 426))), rng.randint(20, height - 20), bloom(flower), rng.uniform(.7, 1.2))
        for _ in range(64))
    lights = "".join(
        at(
            rng.randint(40, 394), rng.randint(30, height),
            oval(0, 0, 26, 26, "url(#lamp)", .7) + path("M-9,3 H9 L6,9 H-6Z", "#c8452f", INK, 1.2)
            + path("M0,-9 Q5,-2 0,3 Q-5,-2 0,-9Z", "#ffe08a", "none")) for _ in range(22))
    body = (box(0, 0, width, height, "url(#water)") + waves + banks + line(way, "#000", 46, 'opacity=".35"')
            + line(way, "#8a7a66", 36) + line(way, "#b8a78c", 30, 'stroke-dasharray="34 7"') + blooms + lights)
    return svg(width, height, body, vertical_gradient("water", deep, light, deep, light, deep))


def bloom(colour):
    """A flower on the bank of the river."""
    petals = "".join(at(0, 0, line("M0,0 Q6,-10 14,-9 M0,0 Q2,-13 -4,-16", colour, 2.2), turn=60 * i) for i in range(6))
    return line("M0,0 V22", "#2a4a30", 2.4) + petals


# Names in files, captions and tones.
SKILL_QUALITIES = (("pingfan", "平凡", "grey"), ("youxiu", "优秀", "leaf"), ("jingliang", "精良", "blue"),
                   ("zhuoyue", "卓越", "purple"), ("huashen", "传说", "orange"), ("zhizun", "至尊", "red"))
SKILL_KINDS = (("gong", "攻", "red"), ("fang", "防", "blue"), ("fu", "辅", "orange"), ("hui", "疗", "leaf"), ("kong", "控",
                                                                                                          "purple"))
# Properties that the player can draw in a reincarnation: tone of the background, and symbol.
REINCARNATION_PROPERTIES = (("red", symbols.heart()), ("steel", symbols.crossed_swords()), ("blue",
                                                                                            symbols.shield("jade")),
                            ("jade", symbols.feather()), ("purple", symbols.eye()), ("orange", symbols.flame("red")))

PICTURES = {
    **{f"texture/btn/jn_tansuo_{n}_t.png": partial(cave, n)
       for n in range(6)},
    **{f"texture/pic/pic_pz_{file}.png": partial(quality, name, tone)
       for file, name, tone in SKILL_QUALITIES},
    **{f"texture/pic/pic_jn_{file}.png": partial(kind, sign, tone)
       for file, sign, tone in SKILL_KINDS},
    **{
        f"texture/jin/jn_{n}.png": lambda tone=tone, symbol=symbol: icons.skill(tone, at(38.5, 38.5, symbol, .95))
        for n, (tone, symbol) in enumerate(REINCARNATION_PROPERTIES, 1)
    },
    "texture/picture/reincarnation_card.png": card,
    "texture/pic/pic_tubiao_024.png": star,
    "texture/kit/stamp_first.png": lambda: marks.stamp("首发", "red"),
    "texture/kit/stamp_won.png": lambda: marks.stamp("已通过", "jade"),
    "texture/pic/skill_library.png": library,
    **{f"texture/picture/reincarnation_ditu{n}.jpg": partial(river, n)
       for n in range(3)},
}
