"""Pictures of the campaign: the world map, the marks on it, and the adventures."""
import functools

import figures
import hub
import icons
import kit
import named
import symbols
from scenery import *
from scenes import WIDTH, scene

HEIGHT = 1600
# Positions of the chapters, with y upwards as in layout/story/StoryMainLayer.layout.
CHAPTERS = ((130, 150), (346, 300), (136, 480), (344, 660), (134, 850), (346, 1040), (136, 1230), (330, 1420))

BOAT = (path("M-34,0 Q0,14 34,0 L26,14 H-26Z", "url(#wood)", INK, 2)
        + path("M-2,-44 Q22,-30 2,-6Z", "url(#bone)", INK, 1.6) + line("M-2,0 V-46", INK, 3))


def world_map():
    """The world map, 480 x 1600: a road from the village in the valley to the peak, with a region for each chapter."""
    # Each region: the y of its upper end, the height and the seed of its ridge, and its colours from top to bottom.
    regions = ((290, 240, 7, "#eef4fa", "#8fa8c4"), (450, 70, 12, "#7fb0b8", "#3f7288"),
               (640, 90, 23, "#f0cf8c", "#b98144"), (830, 110, 31, "#8fae62", "#3f6238"),
               (1020, 120, 44, "#f2f5f6", "#8496a8"), (1210, 110, 52, "#8a6a70", "#4a3440"),
               (1390, 80, 61, "#9fb8a0", "#5d8486"), (1560, 90, 73, "#c0ab62", "#7a7036"))
    defs = vertical_gradient("sky", "#31466e", "#8fb0d0", "#e8e2d4")
    body = [box(0, 0, WIDTH, HEIGHT, "url(#sky)"), stars(WIDTH, 120, 30), birds(90, 90)]
    for i, (base, height, seed, top, foot) in enumerate(regions):
        defs += (f'<linearGradient id="region{i}" gradientUnits="userSpaceOnUse" x1="0" y1="{base - height}" x2="0" '
                 f'y2="{base + 150}">'
                 f'<stop offset="0" stop-color="{top}"/><stop offset="1" stop-color="{foot}"/></linearGradient>')
        outline = ridge(WIDTH, base - 30, height, seed, 100)
        body += [
            clouds(WIDTH, base - height * .5, seed, "#fff6e0", .45),
            path(outline, f"url(#region{i})", "#20181a", 1.6, 'stroke-opacity=".45"')
        ]

    def trees(y, xs, dark, light, size=54):
        """Pines around this height. They differ a little in position and size."""
        return [at(x, y + (k * 37) % 46, pine(size - (k * 13) % 16, 3 + k, dark, light)) for k, x in enumerate(xs)]

    waves = "".join(f"M{x},{y} q9,-7 18,0 q9,7 18,0 " for y in (420, 452, 486) for x in range((y // 3) % 50, 470, 74))
    dunes = "".join(f"M{x},{y} q34,-16 70,0 " for y in (606, 640, 676) for x in range((y * 7) % 90 - 30, 470, 128))
    body += [
        line(waves, "#d8eef0", 1.6, 'opacity=".5"'),
        line(dunes, "#8a5a28", 1.8, 'opacity=".45"'), *trees(800, (40, 262, 300, 440), "#1f3320", "#54803c", 62),
        *trees(980, (60, 120, 210), "#33424c", "#dfe8ee"), *trees(1180, (270, 330, 446), "#1c1420", "#4c3448", 66),
        *trees(1360, (40, 110, 200), "#24352c", "#5c8258"), *trees(1530, (260, 320, 452), "#2d2a1c", "#8a7a3c", 62)
    ]

    points = [(x, HEIGHT - y) for x, y in CHAPTERS]
    road = f"M{points[0][0] + 60},{HEIGHT + 10} Q{points[0][0] - 60},{HEIGHT - 60} {points[0][0]},{points[0][1]} "
    for (x1, y1), (x2, y2) in zip(points, points[1:]):
        road += f"C{x1 + (x1 - x2) * .3:.0f},{y1 - 80} {x2 + (x2 - x1) * .1:.0f},{y2 + 100} {x2},{y2} "
    body += [
        line(road, "#2a1a10", 15, 'opacity=".55"'),
        line(road, "#e6cf9c", 9, 'opacity=".9"'),
        line(road, "#8a6236", 2, 'stroke-dasharray="2 14" opacity=".8"')
    ]

    gate = (box(-52, -58, 104, 58, "#7c7470", 2, INK, 2) + path("M-16,0 V-26 Q0,-44 16,-26 V0Z", "#241a18", INK, 2)
            + at(0, -58, house(84, 1, "night", "red", floor_height=16, bays=3, base=4)))
    tent = (path("M-34,0 L0,-46 L34,0Z", "url(#orange)", INK, 2) + path("M-9,0 L0,-24 L9,0Z", "#3a1c0c", INK, 1.4)
            + line("M0,-46 V-58 l14,5 l-14,5", "#b0301c", 3))
    coil = "M-30,0 Q-34,-16 -12,-15 Q14,-14 8,-30 Q0,-42 -14,-36"
    snake = (line(coil, INK, 15) + line(coil, "#5f9c4a", 11) + line(coil, "#d8e8a0", 2, 'stroke-dasharray="3 6"')
             + path("M-8,-44 L-30,-42 Q-38,-34 -28,-29 L-10,-29Z", "#5f9c4a", INK, 2) + disc(-21, -38, 2.6, "#ffe27a")
             + line("M-34,-35 l-9,2 l-4,-3 M-43,-33 l-3,4", "#c8321e", 1.8))
    body += [
        at(340, 1500, house(92, 1, "wood", "wood", floor_height=26, bays=3, base=8)),
        at(410, 1476, house(64, 1, "wood", "wood", floor_height=22, bays=3, base=6)),
        at(120, 1330, BOAT),
        at(346, 1150, house(96, 2, "night", "red", floor_height=20, bays=3, base=8)),
        at(120, 970, gate, 1.05),
        at(352, 796, snake, 1.2),
        at(408, 800, snake, .7, flip=True),
        at(110, 600, tent),
        at(180, 616, tent, .7),
        at(356, 420, house(74, 2, "night", "purple", floor_height=18, bays=3, base=8)),
        at(420, 452, BOAT, .7),
        at(110, 236, house(92, 3, "blue", "blue", floor_height=18, bays=3, base=10))
    ]
    return scene(body + [clouds(WIDTH, y, y, "#ffffff", .3) for y in (330, 520, 700, 900, 1080, 1270, 1450)], defs,
                 HEIGHT)


def place(locked=False):
    """The place of a chapter on the world map: a round plate, 96 wide. The game shows the head of the chapter's boss on
    it."""
    return svg(
        96, 96,
        oval(48, 88, 34, 6, "#000", .35, 'filter="url(#soft)"')
        + disc(48, 46, 43, "url(#grey)" if locked else "url(#gold)", INK, 2)
        + disc(48, 46, 37, "#2a211c" if locked else "url(#red)", INK, 1.6))


def shade():
    """The shadow over the place of a closed chapter."""
    return svg(96, 96, disc(48, 46, 43, "#120c0a", "none", 0, 'opacity=".55"'))


def chosen():
    """The ring of light around the chapter in which the heroes fight."""
    return svg(132, 132,
               disc(66, 66, 52, "none", "#fff3b0", 9, 'filter="url(#glow)"') + disc(66, 66, 52, "none", "#ffe27a", 4))


def name_board():
    """The board beside a chapter. The game writes the name of the chapter on it, from top to bottom."""
    return svg(30, 112, box(1, 1, 28, 110, "url(#wood)", 4, INK, 2) + box(4, 4, 22, 104, "none", 3, GOLD, 1.4))


def newest():
    """A flag that points at the newest chapter."""
    return svg(54, 40, path("M3,3 H51 L43,18 L51,33 H3Z", "url(#red)", INK, 2) + bold(23, 25, 17, "最新"))


def view(sky, ranges, body, defs=""):
    """The button of an adventure: a landscape in a golden frame, 436 x 300. `ranges` contains the mountains: see
    hills()."""
    hill_defs, hill_parts = hills(436, ranges)
    frame = box(3, 3, 430, 294, "none", 8, INK, 6) + box(3, 3, 430, 294, "none", 8, GOLD, 3)
    land = box(0, 0, 436, 300, "url(#sky)") + "".join(hill_parts) + "".join(body)
    return svg(
        436, 300, f'<g clip-path="url(#all)">{land}</g>' + frame, defs + hill_defs + vertical_gradient("sky", *sky)
        + WINDOW + '<clipPath id="all"><rect x="3" y="3" width="430" height="294" rx="8"/></clipPath>')


def junk():
    """A ship under full sail, around (0, 0)."""
    sail = path("M-3,-29 Q26,-24 24,4 H-3Z", "url(#orange)", INK, 2) + line("M-3,-19 H18 M-3,-9 H23", "#5e2c0c", 1.8)
    return (line("M-4,12 V-31", INK, 4) + sail + path("M-7,-22 Q-24,-12 -23,4 H-7Z", "url(#bone)", INK, 2)
            + path("M-30,7 Q0,13 30,5 L22,21 H-22Z", "url(#wood)", INK, 2) + line("M-26,12 Q0,17 26,10", GOLD, 2)
            + line("M-28,24 q7,-6 14,0 q7,6 14,0 q7,-6 14,0 q7,6 14,0", "#d8eef0", 3))


def river():
    """The adventure of the rush river."""
    waves = "".join(f"M{x},{y} q12,-9 24,0 q12,9 24,0 " for y in (216, 240, 266) for x in range(y % 40, 400, 84))
    return view(("#2c3f5e", "#7fa0b4", "#f0dcae"), [(150, 130, 4, "#5d7484", "#b8c8c4"),
                                                    (190, 150, 9, "#33505a", "#7a9c9c")], [
                                                        box(0, 196, 436, 104, "url(#deep)"),
                                                        line(waves, "#d8eef0", 2.4, 'opacity=".6"'),
                                                        at(150, 226, at(0, 0, BOAT, 1.1)),
                                                        at(300, 252, at(0, 0, BOAT, 1.5)),
                                                        at(44, 212, pine(96, 5, "#1c2a2c", "#4c6a5a")),
                                                        birds(280, 60)
                                                    ], vertical_gradient("deep", "#4d8a9a", "#1b3f54"))


def dreamland():
    """The adventure of the dreamland: a floating island in the moonlight."""
    return view(("#1c1438", "#5a3f86", "#d79ac0"), [(230, 60, 14, "#3a2a62", "#8f6aa8")], [
        disc(328, 78, 42, "#fff3d0", "none", 0, 'filter="url(#glow)"'),
        disc(328, 78, 38, "#fff8e0", "none"),
        stars(436, 150, 60),
        path("M96,176 Q200,150 308,176 Q270,236 206,262 Q140,236 96,176Z", "url(#purple)", INK, 2),
        at(200, 178, house(112, 2, "purple", "purple", floor_height=24, bays=3, base=8)),
        at(284, 178, pine(60, 8, "#20163a", "#7a58a0")),
        clouds(436, 218, 3, "#f3c8ea", .7),
        clouds(436, 262, 9, "#f3c8ea", .8)
    ])


def flower(tone, size=1.0):
    petals = "".join(
        at(0, 0, oval(0, -15, 9, 14, f"url(#{tone})", 1, f'stroke="{INK}" stroke-width="1.6"'), turn=t)
        for t in range(0, 360, 60))
    return at(0, 0, petals + disc(0, 0, 7, "url(#gold)", INK, 1.6), size)


def peony(size=1.0):
    """A flower with a second ring of petals."""
    petals = "".join(
        at(0, 0, oval(0, -15, 10, 13, "url(#pink)", 1, f'stroke="{INK}" stroke-width="1.6"'), turn=t)
        for t in range(0, 360, 45))
    return at(0, 0, petals + flower("red", .68), size)


# Tones of the flowers at the valley's gates. The last gate has peonies.
FLOWERS = ("white", "pink", "purple", "red", "orange", "night")


def valley():
    """The adventure of the valley: a meadow with flowers."""
    places = [(24 + (k * 61) % 400, (k * 29) % 78, FLOWERS[k % 5]) for k in range(22)]
    places.sort(key=lambda place: place[1])  # near flowers cover distant ones
    flowers = [at(x, 206 + y, flower(tone, .5 + y / 130)) for x, y, tone in places]
    return view(("#7ab0d0", "#d6e8d0", "#fbeec0"), [(170, 130, 21, "#7ea87a", "#d6e2a8"),
                                                    (210, 90, 28, "#4f8248", "#9cc070")],
                [
                    box(0, 196, 436, 104, "url(#leaf)"),
                    at(218, 206, house(124, 2, "jade", "red", floor_height=26, bays=3, base=8)), *flowers,
                    birds(90, 60)
                ])


def gate(number):
    """One of the valley's seven gates, 206 x 96: an arch between flowers."""
    blossom = functools.partial(flower, FLOWERS[number]) if number < len(FLOWERS) else peony
    arch = (box(-34, -40, 9, 44, "#8b2c1d", stroke=INK, width=2) + box(25, -40, 9, 44, "#8b2c1d", stroke=INK, width=2)
            + at(0, -38, roof(96, 22, "jade", 9)))
    return svg(
        206, 96,
        box(1.5, 1.5, 203, 93, "url(#leaf)", 10, INK, 3) + box(4, 4, 198, 88, "none", 8, GOLD, 2) + at(54, 74, arch)
        + "".join(at(x, y, blossom(z)) for x, y, z in ((22, 76, .5), (86, 80, .55), (189, 76, .5), (174, 84, .34))))


@functools.cache
def masters():
    """Returns the models of the noble houses' masters, from the tables of their battles."""
    models_by_name = {name: int(model) for _, name, model, *_ in named.rows("MonsterBaseData")}
    master_names = [row[5] for row in named.rows("MingmenTask")[:13]]
    return [models_by_name[name] for name in master_names]


def master(number):
    """The portrait of the master of a noble house."""
    return icons.portrait(figures.monster(masters()[number]),
                          ("blue", "grey", "leaf", "jade", "pink", "orange", "purple", "red")[number % 8])


def gear():
    """A gear, larger than symbols.gear()."""
    teeth = "".join(at(0, 0, box(-6, -31, 12, 14, "url(#steel)", 2, INK, 2), turn=t) for t in range(0, 360, 45))
    return teeth + disc(0, 0, 21, "url(#steel)", INK, 2.4) + disc(0, 0, 8, "#2a211c", INK, 2)


def chart():
    """A bar chart, the symbol of statistics."""
    bars = "".join(
        box(x, -h + 22, 11, h, f"url(#{tone})", 2, INK, 2)
        for x, h, tone in ((-24, 18, "jade"), (-9, 30, "orange"), (6, 44, "red")))
    return bars + line("M-30,24 H26", GOLD_LIGHT, 4)


PICTURES = {
    "texture/pic/world_map.png": world_map,
    "texture/changj/place.png": place,
    "texture/changj/place_locked.png": lambda: place(locked=True),
    "texture/changj/shade.png": shade,
    "texture/changj/chosen.png": chosen,
    "texture/changj/name.png": name_board,
    "texture/changj/newest.png": newest,
    "texture/pic/fb/river.png": river,
    "texture/pic/fb/dreamland.png": dreamland,
    "texture/pic/fb/valley.png": valley,
    **{f"texture/pic/fb/pic_fb_{12 + k:03}.png": functools.partial(gate, k)
       for k in range(7)},
    **{f"texture/picture/mingmen_boss_{k + 1}.png": functools.partial(master, k)
       for k in range(13)},
    "texture/picture/btn_adventure.png": lambda: hub.medal(at(0, 0, junk(), .94), "purple"),
    "texture/picture/btn_adventure1.png": lambda: hub.medal(at(0, 0, junk(), .94), "purple", locked=True),
    "texture/changj/star.png": lambda: svg(64, 64, at(32, 32, symbols.star())),
    "texture/picture/versus.png": lambda: kit.word("对决", 84),
    "texture/picture/btn_set.png": lambda: hub.medal(gear(), "blue"),
    "texture/picture/btn_count.png": lambda: hub.medal(chart(), "night"),
    "texture/picture/lb_buyPKTimes.png": lambda: kit.popup_title("购买次数"),
}
