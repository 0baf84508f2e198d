"""Pictures of the guild: its houses, the places of its bosses, and the maps of its trade."""
from functools import partial

import scenery
import symbols
from backgrounds import banner
from hub import awning, building, medal
from icons import thing
from kit import ribbon
from scenery import hills, house, lantern, pine, stars
from scenes import HEIGHT, WIDTH, scene
from style import *

W, H = 150, 118  # size of a house

CART_WHEEL = (disc(0, 0, 11, "none", INK, 5) + disc(0, 0, 11, "none", "#b07a42", 2.6)
              + line("M-9,0 H9 M0,-9 V9", "#b07a42", 2.2))


def sign(symbol, x=75, y=52, size=.42):
    """The sign above a door. Its symbol shows the purpose of the house."""
    return at(
        x, y,
        disc(0, 1.5, 19, INK, "none", extra='opacity=".6"') + disc(0, 0, 18, "url(#gold)", INK, 1.4)
        + disc(0, 0, 14.6, "url(#red)", INK, 1) + at(0, 0, symbol, size))


def shop():
    """The guild's shop, with goods under an awning."""
    goods = (box(24, 92, 102, 14, "url(#wood)", 2, INK, 1.5) + at(44, 86, symbols.bag(), .32)
             + at(74, 87, symbols.gift(), .3) + at(104, 87, symbols.ingot(), .34))
    return building(W, H, at(75, 108, house(112, 1, "jade", "wood", floor_height=44, bays=3, base=6)),
                    awning(27, 66, 16, 15), goods)


def dungeon():
    """The entrance to the guild's bosses: a cave behind a gate."""
    rock = (path("M6,110 Q8,60 34,42 Q50,10 78,14 Q110,12 122,44 Q146,66 144,110Z", "#5b5560", INK, 2.4)
            + path("M34,42 Q50,10 78,14 Q64,30 62,44 Q44,46 34,42Z", "#7d7684", "none"))
    mouth = (path("M44,110 V74 Q48,48 75,46 Q102,48 106,74 V110Z", "#120a10", INK, 2.4)
             + oval(75, 96, 34, 26, "#d9482b", .45, 'filter="url(#soft)"'))
    gate = ("".join(box(x, 52, 8, 58, "url(#red)", 1, INK, 1.4)
                    for x in (36, 106)) + at(75, 54, scenery.roof(104, 18, "night")))
    return building(W, H, rock, mouth, gate, at(75, 84, symbols.skull(), .56))


def trade():
    """The house for the guild's trade: a gate, from which a cart comes."""
    wall = (box(12, 66, 126, 42, "#8d8078", 2, INK, 2)
            + line("M12,80 H138 M12,94 H138 M34,66 V80 M66,66 V80 M110,66 V80 M24,80 V94 M122,80 V94", "#5f544f", 1.4))
    door = path("M56,108 V88 Q58,74 75,73 Q92,74 94,88 V108Z", "#2a1510", INK, 2)
    cart = (box(104, 82, 36, 14, "url(#wood)", 2, INK, 1.6) + at(122, 78, symbols.bag(), .34)
            + at(122, 101, CART_WHEEL, .8))
    return building(W, H, wall, door, at(75, 70, house(86, 1, "night", "red", floor_height=20, bays=3, base=4)), cart)


def members():
    """The house with the list of members: a hall with two wings."""
    return building(W, H, at(36, 106, house(62, 1, "night", "wood", floor_height=24, bays=2, base=6)),
                    at(114, 106, house(62, 1, "night", "wood", floor_height=24, bays=2, base=6)),
                    at(75, 110, house(96, 2, "night", "red", floor_height=24, bays=3, base=9)),
                    sign(symbols.fighter(), 75, 42))


def checkin():
    """The house for check-ins: an open hall, with a smoking cauldron in front of it."""
    smoke = line("M75,60 Q66,50 76,42 Q86,34 77,24", "#f3e8cb", 5, 'opacity=".35" filter="url(#soft)"')
    return building(W, H, at(75, 104, house(120, 1, "purple", "red", floor_height=42, bays=5, base=10)),
                    oval(75, 86, 44, 24, "url(#lamp)", .7), smoke, at(75, 92, symbols.cauldron(), .62))


def exercise():
    """The exercise room, with wooden dummies for training."""
    dummy = (line("M0,0 V-44", INK, 10) + line("M0,0 V-44", "#a97c48", 7) + line("M-15,-31 L15,-35", INK, 6)
             + line("M-15,-31 L15,-35", "#c99a60", 3.6) + oval(0, -47, 6.5, 7, "#c99a60"))
    return building(W, H, at(84, 100, house(104, 1, "blue", "wood", floor_height=38, bays=3, base=8)),
                    sign(symbols.fist(), 84, 46), at(24, 112, dummy), at(128, 114, dummy, .9))


def skills():
    return building(W, H, at(75, 108, house(92, 2, "jade", "wood", floor_height=24, bays=3, base=8)),
                    at(20, 110, pine(62, 4, "#26301c", "#7d8a3e")), sign(symbols.manual(), 75, 42, .4))


def herb_house():
    """The house for herb trips, between beds with seedlings."""
    beds = "".join(at(x, 108, symbols.sprout(), .34) for x in (20, 38, 112, 130))
    return building(W, H, at(134, 100, pine(74, 3, "#26301c", "#7d8a3e")),
                    at(75, 102, house(92, 1, "leaf", "wood", floor_height=34, bays=3, base=6)),
                    sign(symbols.sprout(), 75, 50, .4), box(8, 104, 40, 8, "#5a3a22", 3, INK, 1.2),
                    box(102, 104, 40, 8, "#5a3a22", 3, INK, 1.2), beds)


def camp():
    """The camp of the escorts: tents, a flag and a fire."""
    tent = (path("M-40,0 L-6,-52 H6 L40,0Z", "#d8bd8a", INK, 2) + path("M-12,0 L0,-50 L12,0Z", "#4a2a1a", INK, 1.6)
            + line("M-40,0 L-6,-52 M40,0 L6,-52", GOLD_DARK, 2))
    flag = (line("M0,0 V-74", INK, 4) + line("M0,0 V-74", GOLD_DARK, 2)
            + path("M1,-72 H30 L22,-60 L30,-48 H1Z", "url(#red)", INK, 1.4) + text(12, -54, 14, "镖", width=1.5))
    fire = oval(76, 106, 30, 18, "url(#lamp)") + at(76, 102, symbols.flame(), .36)
    return building(W, H, at(40, 104, tent, .92), at(112, 104, tent, .82), at(78, 100, flag), fire)


HOUSES = {
    "shop": shop,
    "dungeon": dungeon,
    "trade": trade,
    "members": members,
    "checkin": checkin,
    "exercise": exercise,
    "skills": skills,
    "herbs": herb_house,
    "camp": camp
}


def terraces():
    """The background of the guild's page: three terraces on a hill, each with room for three houses."""
    hill_defs, ranges = hills(WIDTH, [(210, 90, 31, "#5c4258", "#a8706a"), (246, 60, 42, "#453a3a", "#74603e")])
    defs = (hill_defs + vertical_gradient("sky", "#3a3050", "#a8624e", "#f2bc7c")
            + vertical_gradient("grass", "#6c6a3e", "#35381f") + vertical_gradient("earth", "#9a7a52", "#6a4e34"))
    body = [box(0, 0, WIDTH, 260, "url(#sky)"), *ranges, box(0, 236, WIDTH, HEIGHT, "url(#grass)")]
    for y in (360, 504, 648):
        body += [
            path(f"M0,{y - 28} Q240,{y - 50} 480,{y - 28} V{y + 34} Q240,{y + 20} 0,{y + 34}Z", "url(#earth)", "none"),
            path(f"M0,{y + 34} Q240,{y + 20} 480,{y + 34} V{y + 50} Q240,{y + 36} 0,{y + 50}Z", "#6d6158", INK, 1.6),
            line(f"M0,{y + 42} Q240,{y + 28} 480,{y + 42}", "#4a423c", 1.2, 'stroke-dasharray="18 3"')
        ]
    for y in (384, 528):
        body += [
            path(f"M{214 - i * 3},{y + i * 9} H{266 + i * 3} v9 H{214 - i * 3}Z", ("#a39788", "#8d8078")[i % 2], INK, 1)
            for i in range(6)
        ]
    body += [
        at(x, y, pine(size, seed, "#26301c", "#74823e"))
        for x, y, size, seed in ((14, 330, 84, 1), (466, 326, 96, 2), (160, 322, 60, 3), (322, 320, 62, 8),
                                 (8, 478, 66, 4), (474, 476, 70, 5), (10, 624, 62, 6), (472, 620, 66, 7))
    ]
    body.append(box(0, 680, WIDTH, 120, "#1c130d", extra='opacity=".55"'))
    return scene(body, defs)


# --- Places of the bosses, 420 x 190 each


def place(body, sky, ranges, ground):
    """A landscape. `ranges` contains the mountains: see hills(). `ground` contains the y of the horizon, and the
    colours of the ground from top to bottom."""
    w, h = 420, 190
    hill_defs, hill_parts = hills(w, ranges)
    horizon, *colours = ground
    defs = hill_defs + vertical_gradient("sky", *sky) + vertical_gradient("floor", *colours) + scenery.WINDOW
    rim = radial_gradient("rim", (0, "#120a08", 0), (.7, "#120a08", .05), (1, "#120a08", .6))
    return svg(
        w, h,
        box(0, 0, w, h, "url(#sky)") + "".join(hill_parts) + box(0, horizon, w, h - horizon, "url(#floor)")
        + "".join(body) + box(0, 0, w, h, "url(#rim)"), defs + rim)


def fort():
    """A fort behind sharpened stakes."""
    stakes = "".join(
        path(f"M{x},150 V106 L{x + 6},96 L{x + 12},106 V150Z", "#7a5230", INK, 1.4) for x in range(60, 360, 13))
    tower = (line("M-16,0 L-10,-76 M16,0 L10,-76 M-14,-26 L12,-50 M14,-26 L-12,-50", INK, 5)
             + box(-18, -92, 36, 18, "#6b4426", 1, INK, 1.6) + at(0, -92, scenery.roof(52, 18, "wood")))
    return place(
        sky=("#3a3048", "#a85a40", "#f2b46a"), ranges=[(90, 70, 5, "#6a4450", "#b97a5a"),
                                                       (120, 46, 6, "#4a3038", "#7c5040")],
        ground=(146, "#7a5a3a", "#3a281a"), body=[
            at(210, 140, house(130, 2, "night", "wood", floor_height=24, bays=3, base=6)),
            at(74, 152, tower, 1.1),
            at(346, 152, tower, 1.1), stakes,
            at(130, 98, banner("red", symbols.skull(), 60, 30), .8),
            at(290, 98, banner("red", symbols.skull(), 60, 30), .8)
        ])


def lake():
    """A lake at night, with a water dragon."""
    waves = "".join(
        line(f"M{x},{y} q14,-7 28,0 t28,0", "#9fd0d8", 1.8, f'opacity="{.25 + (y - 130) / 130:.2f}"')
        for y in (136, 150, 164, 178)
        for x in range(y % 37 - 30, 420, 78))
    dragon = (path(
        "M40,150 Q60,96 104,118 Q140,138 156,108 Q168,84 196,92 "
        "L190,104 Q172,104 166,122 Q146,164 104,140 Q78,124 66,154Z", "url(#jade)", INK, 2)
              + at(206, 92, symbols.beast(), .5))
    return place(
        sky=("#0f1a34", "#24486a", "#6aa0a8"), ranges=[(96, 50, 15, "#1c3048", "#3a6070")],
        ground=(130, "#2c6478", "#0e2436"), body=[
            oval(330, 44, 26, 26, "#f4f0d8", .95),
            stars(420, 80, 30),
            at(320, 140, house(120, 2, "blue", "jade", floor_height=22, bays=3, base=8)), dragon, waves
        ])


def road():
    """Planks along a cliff."""
    cliff = (path("M0,0 H190 Q176,40 200,70 Q182,110 214,190 H0Z", "#4c4450", INK, 2.4)
             + path("M420,0 H330 Q344,60 322,100 Q340,150 326,190 H420Z", "#3a3440", INK, 2.4))
    planks = "".join(path(f"M{150 + i * 19},{132 - i * 2} h17 l3,8 h-17Z", "#a97c48", INK, 1.3) for i in range(11))
    ropes = line("M150,112 Q240,124 360,92 M150,132 V108 M206,126 V112 M262,120 V108 M318,114 V98 M352,110 V92",
                 "#7a5230", 2.2)
    return place(
        sky=("#1a1430", "#4a3a5c", "#8a7a90"), ranges=[(120, 50, 25, "#3a3048", "#5c5068")],
        ground=(176, "#4a4058", "#1c1626"), body=[
            oval(260, 150, 120, 20, "#d8d0e0", .35, 'filter="url(#mist)"'), cliff, planks, ropes,
            at(264, 72, symbols.demon(), .8, opacity=.75),
            at(96, 128, lantern(1.1))
        ])


def volcano():
    """A cave full of lava."""
    lava = (path("M0,150 Q90,134 160,152 T320,148 T420,154 V190 H0Z", "#e8542a", INK, 2)
            + line("M20,166 q30,-8 60,0 M150,172 q36,-9 72,0 M290,166 q30,-8 60,0", "#ffd27a", 3))
    teeth = "".join(
        path(f"M{x},0 L{x + 14},{20 + x % 37} L{x + 28},0Z", "#2c1614", INK, 1.4) for x in range(0, 420, 28))
    return place(
        sky=("#1a0a0c", "#5a1c14", "#c8502a"), ranges=[(118, 60, 35, "#3a1614", "#7a2c1c")],
        ground=(140, "#7a2414", "#2a0c0a"), body=[
            oval(210, 150, 200, 60, "url(#lamp)", .9), teeth,
            at(210, 104, symbols.beast(), 1.5), lava, "".join(
                at(x, y, symbols.flame(), s)
                for x, y, s in ((60, 142, .6), (346, 138, .7), (120, 150, .4), (300, 150, .4)))
        ])


def palace():
    """A palace among the stars."""
    steps = "".join(
        box(150 - i * 12, 138 + i * 9, 120 + i * 24, 9, ("#8a88a8", "#6c6a8c")[i % 2], stroke=INK, width=1.2)
        for i in range(5))
    pillars = "".join(
        box(x, 66, 14, 74, "#a9a8c4", 2, INK, 1.6) + box(x - 3, 62, 20, 7, "#cfcde4", 1, INK, 1.2)
        for x in (110, 148, 258, 296))
    return place(
        sky=("#05060f", "#141436", "#3a3468"), ranges=[(130, 30, 45, "#1c1c3c", "#2c2c54")],
        ground=(138, "#3c3c64", "#14142a"), body=[
            stars(420, 130, 90),
            oval(210, 90, 90, 70, "url(#lamp)", .5),
            box(172, 78, 76, 62, "#0a0a1c", 3, INK, 2), pillars,
            at(210, 66, scenery.roof(260, 38, "night")), steps,
            at(210, 108, symbols.taiji(), .8),
            line("M20,20 L96,50", "#fff", 2, 'opacity=".7"') + disc(98, 51, 3, "#fff", "none")
        ])


# --- Maps of the guild's trade, also 420 x 190


def cart(size=1.0):
    """A cart with goods and a flag."""
    flag = line("M26,-22 V-58", INK, 3) + path("M27,-57 H48 L42,-49 L48,-41 H27Z", "url(#red)", INK, 1.3)
    return at(
        0, 0, flag + box(-34, -24, 66, 16, "url(#wood)", 2, INK, 1.8) + at(-16, -32, symbols.bag(), .42)
        + at(8, -32, symbols.bag(), .42) + at(-18, -6, CART_WHEEL) + at(18, -6, CART_WHEEL), size)


def herbs(*places):
    """Herbs at these places, which are (x, y, size)."""
    leaf = path("M0,0 C-10,-8 -26,-12 -34,-26 C-18,-26 -4,-18 0,0Z", "#7fae4a", INK, 1.6)
    blossom = ("".join(disc(x, y, 4, "#f4e3f0", INK, 1.2)
                       for x, y in ((-5, -42), (5, -42), (0, -49))) + disc(0, -44, 2.6, "#e0a030", "none"))
    herb = line("M0,0 V-38", "#4f7a34", 3) + leaf + f'<g transform="scale(-1 1)">{leaf}</g>' + blossom
    return "".join(at(x, y, herb, size) for x, y, size in places)


def track(colour="#c79a5e"):
    """The track on which carts drive."""
    return (path("M0,172 Q120,140 230,160 T420,146 V190 H0Z", colour, INK, 2)
            + line("M0,182 Q120,150 230,170 T420,156", "#00000033", 3))


def post_road():
    return place(
        sky=("#6a8fb0", "#c9cfc0", "#f6dca6"), ranges=[(110, 50, 7, "#6b7f6a", "#a3ad7c")],
        ground=(130, "#8c9a58", "#5b6c3c"), body=[
            at(330, 140, house(96, 1, "night", "red", floor_height=26, bays=3, base=6)),
            at(60, 142, pine(90, 2, "#26301c", "#7d8a3e")),
            track(),
            at(170, 166, cart()),
            herbs((258, 182, .7), (330, 178, .9), (372, 186, .6))
        ])


def valley():
    river = path("M150,190 Q190,150 150,130 Q130,112 190,104 L210,104 Q180,116 206,132 Q270,156 250,190Z", "#5f9fb0",
                 INK, 2)
    return place(
        sky=("#5a7f9a", "#a9c0b0", "#f0e0b0"), ranges=[(70, 60, 17, "#5a7466", "#93a67a"),
                                                       (108, 46, 18, "#47604a", "#7c9460")],
        ground=(134, "#74874a", "#43552e"), body=[
            river, "".join(
                at(x, y, scenery.bamboo(h, n), 1)
                for x, y, h, n in ((40, 160, 110, 1), (70, 168, 90, 4), (380, 164, 110, 5))),
            at(320, 178, cart(.9)),
            herbs((74, 184, .9), (118, 178, .6))
        ])


def herb_hills():
    return place(
        sky=("#7a8ab0", "#c4c8d8", "#eef0e4"), ranges=[(56, 70, 27, "#6a7a94", "#b4bccc"),
                                                       (100, 56, 28, "#4e6a54", "#86a070")],
        ground=(136, "#6a8a4a", "#38502c"), body=[
            scenery.clouds(420, 92, 4, "#ffffff", .8),
            at(216, 140, house(70, 1, "leaf", "wood", floor_height=22, bays=3, base=5)),
            herbs((70, 150, .8), (130, 166, .6), (290, 160, .7), (360, 148, .9))
        ])


def ferry():
    boat = (path("M-56,-14 Q0,2 56,-14 L42,8 H-42Z", "url(#wood)", INK, 2)
            + at(0, -12, house(52, 1, "wood", "wood", floor_height=16, bays=3, base=0))
            + line("M40,-12 L72,24", INK, 3))
    waves = "".join(
        line(f"M{x},{y} q14,-6 28,0 t28,0", "#f6d8b0", 1.6, 'opacity=".5"')
        for y in (144, 160, 176)
        for x in range(y % 41 - 30, 420, 84))
    geese = scenery.birds(120, 40) + scenery.birds(280, 56)
    return place(sky=("#4a3a5c", "#c0705a", "#f6c084"), ranges=[(112, 34, 37, "#5a4452", "#946a60")],
                 ground=(126, "#8a6a70", "#3a2c3c"),
                 body=[oval(300, 110, 26, 26, "#ffe0a0", .95), geese, waves,
                       at(180, 158, boat)])


def desert():
    dunes = (path("M0,150 Q90,96 200,140 Q300,172 420,118 V190 H0Z", "#d9a860", INK, 2)
             + path("M200,140 Q240,150 190,190 H60 Q150,160 200,140Z", "#b98444", "none"))
    return place(
        sky=("#c88a5a", "#f0c080", "#fbe3ae"), ranges=[(110, 30, 47, "#c09060", "#e0b880")],
        ground=(140, "#d9a860", "#8a5c30"),
        body=[oval(90, 44, 24, 24, "#fff4cc", .95), dunes,
              at(290, 158, cart(.9)),
              at(60, 150, symbols.skull(), .4)])


def snow_road():
    snowflakes = stars(420, 180, 70)
    return place(
        sky=("#33445e", "#7a90b0", "#d4deea"), ranges=[(60, 90, 57, "#8fa3bf", "#f2f6fa"),
                                                       (112, 56, 58, "#6a7f9c", "#d6e0ec")],
        ground=(138, "#e8eef4", "#9fb0c4"), body=[
            at(60, 150, pine(90, 5, "#24303a", "#e8eef4")),
            at(370, 150, pine(110, 8, "#24303a", "#e8eef4")),
            track("#f4f7fa"),
            at(210, 166, cart()),
            herbs((300, 180, .8), (344, 186, .6)), snowflakes
        ])


PICTURES = {
    "texture/guild/grounds.png": terraces,
    "texture/guild/lookout.png": lambda: medal(symbols.eye(), "blue", 90),
    **{f"texture/guild/{name}.png": draw
       for name, draw in HOUSES.items()},
    **{
        f"texture/picture/chapter_battle_map_{n}.png": draw
        for n, draw in enumerate((fort, lake, road, volcano, palace), 1)
    },
    **{
        f"texture/picture/escort_btn_{n}.png": draw
        for n, draw in enumerate((post_road, valley, herb_hills, ferry, desert, snow_road), 1)
    },
    # Levels of the camp and of the exercise room, in Chinese numerals. Both are "未建" (not built) at first.
    **{
        f"texture/picture/escort_txt_{level}.png": partial(ribbon, f"{numeral}级", "red", 64)
        for level, numeral in enumerate("一二三四五", 1)
    },
    **{f"texture/picture/{file}.png": lambda: ribbon("未建", "grey", 64)
       for file in ("escort_txt_0", "room_no_build")},
    # Currencies in which a member can pay for a check-in.
    "texture/picture/pic_tubiao_053.png": lambda: thing(symbols.coins()),
    "texture/picture/pic_tubiao_054.png": lambda: thing(symbols.ingot(), "#3f5f86"),
    "texture/picture/pic_tubiao_055.png": lambda: thing(symbols.ingots(), "#6a4290"),
}
