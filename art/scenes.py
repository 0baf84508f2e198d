"""Pictures that fill the screen. Here, y begins at the top. In the game, it begins at the bottom."""
from scenery import *

WIDTH, HEIGHT = 480, 800


def scene(body, defs="", height=HEIGHT):
    """Returns a complete picture as wide as the screen. `body` is a list of drawings."""
    return svg(WIDTH, height, "".join(body), defs + WINDOW)


def fill(name):
    """Returns an area as large as the screen, with this gradient."""
    return box(0, 0, WIDTH, HEIGHT, f"url(#{name})")


def mountains_at_dusk():
    """The background of the login pages: a swordsman in front of the setting sun."""
    ground, ranges = hills(WIDTH, [(440, 150, 11, "#a3563f", "#d98a55"), (500, 140, 18, "#7c3d35", "#b86a48"),
                                   (560, 130, 25, "#55292a", "#8a4a3a"), (630, 110, 32, "#35191c", "#5a2c28"),
                                   (700, 90, 46, "#1d0f13", "#2a1416")])
    defs = (ground + vertical_gradient("sky", (0, "#120e1c"), (.2, "#2a1a2e"), (.4, "#70353a"), (.55, "#d07a45"),
                                       (.7, "#f0b56c")))
    defs += vertical_gradient("rock", "#2c141b", "#4a2428", "#7a4035")
    defs += radial_gradient("sun", (0, "#fff6da"), (.34, "#ffe9b4"), (.36, "#ffd58a", .75), (.6, "#ffb45e", .28),
                            (1, "#ff9a4a", 0))
    swordsman = ('<g fill="#170b0f"><circle cx="0" cy="-42" r="5"/><path d="M-3,-46 Q1,-53 4,-46Z"/>'
                 '<path d="M4,-45 Q16,-50 27,-44 Q16,-44 5,-40Z"/><path d="M-6,-36 Q0,-39 6,-36 L8,-18 '
                 'Q12,-6 20,-2 Q8,2 4,-3 L3,0 '
                 'L-6,0 L-5,-16Z"/><path d="M-5,-35 L-13,-22 L-10,-20 L-3,-29Z"/><path d="M5,-35 Q16,-38 '
                 '30,-29 Q18,-30 7,-27Z"/>'
                 '<path d="M-16,-27 L-7,-18 L-27,6 L-28,5Z"/></g>')
    body = [
        fill("sky"),
        stars(WIDTH, 240, 70),
        oval(318, 330, 190, 190, "url(#sun)"),
        clouds(WIDTH, 300, 3, "#5a2a35", .6),
        clouds(WIDTH, 352, 9, "#f6c78c", .5),
        birds(120, 210)
    ]
    body += ranges[:2]
    body.append('<path d="M196,640 L232,560 L246,520 L258,500 L268,462 L280,446 L286,414 L296,398 '
                'L300,390 L312,386 L334,387 L344,392 '
                'L350,412 L362,428 L368,456 L384,474 L392,500 L418,528 L440,566 L480,600 V660Z" fill="url(#rock)"/>'
                '<path d="M334,387 L344,392 L350,412 L362,428 L368,456 L384,474 L392,500 L418,528 '
                'L440,566 L480,600 V660 H400 '
                'L372,560 L352,470 L340,430Z M296,398 L306,430 L296,470 L300,520 L280,470 L286,414Z" '
                'fill="#1f0e14" opacity=".55"/>')
    body.append(at(318, 389, swordsman, 1.05))
    body.append(at(282, 452, pine(44, 7, "#1f0e14"), turn=-16))
    body.append(ranges[2])
    body.append(
        at(96, 545,
           house(92, 3, "night", "red", floor_height=17, bays=3, base=8) + oval(0, -20, 90, 60, "url(#lamp)", .45), .8))
    for x, y, size, seed in ((30, 560, 60, 1), (170, 552, 44, 2), (214, 560, 56, 5), (440, 566, 70, 4)):
        body.append(at(x, y, pine(size, seed, "#2c1519", "#6b3430")))
    body += [ranges[3], oval(140, 650, 260, 16, "#f2b27a", .16, 'filter="url(#mist)"'), ranges[4]]
    body.append(at(452, 812, pine(250, 3, "#0c070a")))
    return scene(body, defs)


def moon_gate():
    """The background for the creation of a role: a courtyard. The hero stands at (240, 300) in the game's
    coordinates."""
    defs = (vertical_gradient("sky", (0, "#0c0f24"), (.5, "#28264a"),
                              (.75, "#6a4560")) + vertical_gradient("wall", "#4a3a3c", "#2a1e20"))
    defs += (vertical_gradient("court", "#5b4644", "#1a1012") + radial_gradient("halo", (0, "#fff3cf", .75),
                                                                                (.45, "#f6d9a0", .3),
                                                                                (1, "#e0a05a", 0)))
    defs += '<clipPath id="gate"><circle cx="240" cy="330" r="182"/></clipPath>'
    ground, ranges = hills(WIDTH, [(430, 120, 14, "#4a3a5c", "#8a6478"), (480, 90, 29, "#2c2440", "#5a4258")])
    inside = [
        fill("sky"),
        stars(WIDTH, 330, 60, 8),
        oval(240, 300, 230, 230, "url(#halo)"),
        disc(240, 300, 96, "#fdf0c8", "none"),
        oval(212, 276, 17, 12, "#ecd7a4", .6),
        oval(262, 322, 24, 15, "#ecd7a4", .5),
        oval(276, 262, 9, 7, "#ecd7a4", .5), *ranges
    ]
    body = [
        box(0, 0, WIDTH, HEIGHT, "url(#wall)"), f'<g clip-path="url(#gate)">{"".join(inside)}</g>',
        '<circle cx="240" cy="330" r="186" fill="none" stroke="#17100c" stroke-width="18"/>',
        '<circle cx="240" cy="330" r="186" fill="none" stroke="#7b6a62" stroke-width="12"/>',
        '<circle cx="240" cy="330" r="180" fill="none" stroke="url(#gold)" stroke-width="2.5"/>',
        at(240, 96, roof(520, 70, "night", 22))
    ]
    for x, height, seed in ((14, 520, 1), (40, 470, 2), (66, 500, 3), (416, 510, 4), (440, 460, 5), (468, 530, 6)):
        body.append(at(x, 560, bamboo(height, seed, "#16241d" if seed % 2 else "#1f3226", 7)))
    body.append('<path d="M0,512 Q240,496 480,512 V800 H0Z" fill="url(#court)"/>')
    body.append(
        line(
            "M0,540 Q240,524 480,540 M0,584 Q240,566 480,584 M0,644 Q240,624 480,644 M0,724 Q240,700 480,724 "
            + "".join(f"M{240 + (x - 240) * .8:.0f},505 L{240 + (x - 240) * 2.2:.0f},800 " for x in range(0, 481, 60)),
            "#150c0e", 2, 'opacity=".7"'))
    body.append(
        oval(240, 512, 156, 34, INK, .5) + oval(240, 504, 150, 32, "#8d7a70") + oval(240, 497, 150, 32, "#b09a8a")
        + '<ellipse cx="240" cy="497" rx="136" ry="27" fill="none" stroke="url(#gold)" stroke-width="2.5"/>'
        + '<ellipse cx="240" cy="497" rx="96" ry="18" fill="#fff0c8" opacity=".35" filter="url(#glow)"/>')
    for x in (92, 388):
        body.append(at(x, 112, lantern(1.35)))
    body.append(box(0, 560, WIDTH, 240, "url(#dark)"))
    return scene(body, defs + ground + vertical_gradient("dark", (0, "#0d0709", 0), (.5, "#0d0709", .7),
                                                         (1, "#0d0709", .9)))


def terrace(edge, seed):
    """A ledge of a mountain across the whole width: grass above, rock below. `edge` contains the points of its upper
    edge, from left to right."""
    rng = random.Random(seed)
    left_y, right_y = edge[0][1], edge[-1][1]
    outline = "".join(f"L{x},{y} " for x, y in edge)
    rock = f'<path d="M-20,{left_y} {outline} L500,{right_y} V900 H-20Z" fill="url(#cliff{seed})"/>'

    cracks = "".join(f"M{x},{y + 28} l{rng.uniform(-8, 8):.0f},36 l{rng.uniform(-8, 8):.0f},27 " for x, y in edge[1::2])
    shadows = "".join(f"M{x},{y + 26} l27,45 l-4,45 h-31Z " for x, y in edge[::3])

    foot_of_grass = "".join(f"L{x},{y + 24 + (i % 2) * 6} " for i, (x, y) in reversed(list(enumerate(edge))))
    grass = (f'<path d="M-20,{left_y} {outline} L500,{right_y} V{right_y + 26} {foot_of_grass}L-20,{left_y + 26}Z" '
             'fill="url(#grass)"/>')

    stones = ""
    for (x1, y1), (x2, y2) in zip(edge, edge[1:]):
        for x, y in ((x1, y1), ((x1 + x2) / 2, (y1 + y2) / 2)):
            if 60 < x < 420:
                stones += oval(x + rng.uniform(-8, 8), y + rng.uniform(11, 15), rng.uniform(7, 13), 3.2, "#b8a68c", .75,
                               'stroke="#4a3c2c"')
    return (rock + f'<path d="{shadows}" fill="#1d1210" opacity=".22"/>' + line(cracks, "#1d1210", 1.4, 'opacity=".35"')
            + grass + stones)


def stairway(x1, y1, x2, y2, half_width):
    """Stairs between two terraces, from the upper end (x1, y1) to the lower end (x2, y2). They get wider downwards."""
    steps, count = "", int((y2 - y1) / 8)
    for i in range(count):
        t = i / count
        steps += box(x1 + (x2 - x1) * t - half_width - 3 * t, y1 + (y2 - y1) * t, 2 * half_width + 6 * t, 8.5,
                     "#a3968a" if i % 2 else "#8a7d72", stroke="#3a2c26", width=.8)
    return steps


# Upper edges of the hub's terraces, from the highest terrace to the lowest one.
TERRACES = (((0, 372), (50, 356), (110, 346), (180, 340), (240, 338), (310, 341), (370, 350), (430, 364), (480, 380)),
            ((0, 452), (60, 450), (130, 452), (200, 458), (240, 464), (300, 466), (360, 464), (420, 462), (480, 458)),
            ((0, 576), (60, 574), (130, 576), (200, 582), (240, 586), (300, 586), (360, 582), (420, 580), (480, 576)),
            ((0, 694), (60, 690), (130, 686), (200, 684), (240, 684), (300, 684), (360, 686), (420, 690), (480, 694)))


def mountain_home():
    """The background of the hub: terraces for its buildings, connected by stairs.

    Positions of the buildings in the game's coordinates, each for the middle of the lower edge: guild (240, 446), arena
    (122, 326), noble houses (366, 318), shop (118, 202), forge (364, 196).
    """
    ground, ranges = hills(WIDTH, [(250, 120, 41, "#95553f", "#e3a066"), (300, 110, 52, "#6d3a36", "#b06a4c"),
                                   (350, 80, 63, "#4a2a2a", "#7c4a3a")])
    defs = ground + vertical_gradient("sky", (0, "#2a1c34"), (.12, "#70404a"), (.26, "#d88a52"), (.36, "#f6c88a"))
    defs += vertical_gradient("grass", "#a08c4a", "#5a5028") + vertical_gradient("water", "#ffe2b4", "#8fa0a8")
    defs += radial_gradient("sun", (0, "#fffbe6"), (.3, "#ffeebc"), (.34, "#ffd58a", .6), (1, "#ffb45e", 0))
    body = [
        fill("sky"),
        oval(360, 168, 130, 130, "url(#sun)"),
        clouds(WIDTH, 120, 4, "#ffdcb0", .5),
        birds(210, 130), *ranges,
        clouds(WIDTH, 318, 6, "#ffe0b8", .45)
    ]

    waterfall = ('<path d="M404,356 Q412,400 406,462 L426,462 Q430,400 420,358Z" fill="url(#water)" opacity=".8"/>'
                 + oval(416, 462, 26, 6, "#ffe9c8", .6, 'filter="url(#soft)"'))
    for number, edge in enumerate(TERRACES, 1):
        middle_y = edge[4][1]
        defs += (f'<linearGradient id="cliff{number}" gradientUnits="userSpaceOnUse" x1="0" y1="{middle_y}" x2="0" '
                 f'y2="{middle_y + 120}">'
                 '<stop offset="0" stop-color="#84583f"/><stop offset="1" stop-color="#442a22"/></linearGradient>')
        body.append(terrace(edge, number))
        if number == 1:  # the highest terrace is empty, except for pines and a waterfall
            body.append(waterfall)
            body += [
                at(x, y, pine(size, seed, "#2d2a1c", "#8a7a3c"))
                for x, y, size, seed in ((40, 360, 64, 3), (88, 352, 46, 8), (448, 370, 60, 5))
            ]
        body.append(clouds(WIDTH, middle_y + 92, number + 10, "#f6d0a0", .2))

    body += [stairway(240, 352, 232, 466, 13), stairway(236, 480, 240, 588, 16), stairway(240, 602, 244, 690, 20)]
    for x, y, size, seed in ((22, 470, 54, 11), (454, 484, 60, 12), (18, 594, 66, 13), (462, 604, 70, 14),
                             (30, 716, 90, 15), (450, 716, 84, 16)):
        body.append(at(x, y, pine(size, seed, "#1f1d14", "#6f642f")))
    body.append(box(0, 0, WIDTH, HEIGHT, "url(#evening)"))
    return scene(
        body, defs + vertical_gradient("evening", (0, "#1a0f18", .3), (.3, "#1a0f18", 0), (.75, "#1a0f18", .1),
                                       (1, "#1a0f18", .65)))


def paving(rng):
    """The stones of the battlefield's court, in perspective."""

    def project(u, v):
        """Returns a point of the court in the picture. `v` is 0 at the far end and 1 at the near end."""
        return 240 + (u - .5) * (560 + 420 * v), 128 + 412 * (v * .72 + .28 * v * v)

    stones = ""
    for row in range(9):
        for column in range(-1, 9):
            u, v = (column + row % 2 / 2) / 8, row / 9
            corners = [project(u, v), project(u + 1 / 8, v), project(u + 1 / 8, v + 1 / 9), project(u, v + 1 / 9)]
            shape = "M" + " L".join(f"{x:.0f},{y:.0f}" for x, y in corners) + "Z"
            stones += path(shape, rng.choice(("#a08468", "#957a60", "#8d735b", "#a88c6e")), "#5d4738", 1.6,
                           f'opacity="{rng.uniform(.55, .9):.2f}"')
    return stones


def battlefield():
    """The background of battles, 480 x 540: ground for both teams up to a height of 410, then a wall, trees and sky."""
    height = 540
    ground, ranges = hills(WIDTH, [(96, 66, 71, "#7a4640", "#c98a5c"), (118, 50, 82, "#4c2e2e", "#7c4c3c")])
    defs = (ground + vertical_gradient("sky", "#3a2440", "#b0603f", "#f2b870")
            + vertical_gradient("soil", (0, "#8a6a48"), (.35, "#7a5a3c"), (1, "#4a3222")))
    rng = random.Random(3)
    body = [box(0, 0, WIDTH, 130, "url(#sky)"), oval(240, 92, 46, 46, "#ffe9b8", .95), *ranges]
    for i in range(15):
        body.append(at(rng.uniform(0, 480), 128, pine(rng.uniform(42, 84), i + 20, "#241a1a", "#5a3a30")))
    body.append(at(84, 130, house(120, 2, "night", "red", floor_height=20, bays=3, base=8)))
    wall = "".join(box(x, 104, 60, 26, "#6b5148", stroke="#2a1a16") for x in range(0, 480, 60))
    body.append(wall + box(0, 98, WIDTH, 8, "url(#night)", stroke=INK))
    for x, sign in ((190, "武"), (300, "侠"), (410, "义")):
        body.append(
            line(f"M{x},132 V52", INK, 4) + line(f"M{x},132 V52", GOLD_DARK, 2)
            + path(f"M{x},56 h34 l-7,9 7,9 h-34Z", "url(#red)", INK, 1.2) + text(x + 14, 72, 15, sign, width=1.5))
    body += ['<path d="M0,128 H480 V540 H0Z" fill="url(#soil)"/>', paving(rng)]
    # A taiji in two rings on the ground.
    body.append('<g fill="none" stroke="#5d4738" opacity=".45"><ellipse cx="240" cy="330" rx="120" '
                'ry="66" stroke-width="5"/>'
                '<ellipse cx="240" cy="330" rx="106" ry="58" stroke-width="1.5"/></g>'
                '<g transform="translate(240,330) scale(1,.55)" opacity=".35"><circle r="88" '
                'fill="#d8bd94"/><path d="M0,-88 A88,88 0 0 1 0,88 '
                'A44,44 0 0 1 0,0 A44,44 0 0 0 0,-88Z" fill="#5d4738"/><circle cy="-44" r="13" '
                'fill="#5d4738"/><circle cy="44" r="13" fill="#d8bd94"/></g>')
    for _ in range(26):  # tufts of grass at the sides
        x, y = rng.choice((rng.uniform(0, 60), rng.uniform(420, 480))), 150 + 380 * rng.random()
        blades = "".join(f"M{dx},0 Q{dx * 1.5},-6 {dx * 2.4},-11 " for dx in (-3, -1, 1, 3))
        body.append(at(x, y, line(blades, rng.choice(("#4c4a24", "#6e6430")), 1.8), .6 + (y - 120) / 500))
    # A stone lantern on each side.
    body += [
        at(
            x, 150,
            oval(0, 0, 17, 5, INK, .5) + path("M-6,0 V-30 H6 V0Z", "#7b6a62")
            + path("M-11,-30 h22 v-4 h-22Z", "#8d7d74") + box(-8, -50, 16, 16, "#ffd98a", 2, INK, 1.5)
            + at(0, -49, roof(34, 12, "night", 4)) + oval(0, -42, 46, 46, "url(#lamp)", .7)) for x in (28, 452)
    ]
    body.append(box(0, 0, WIDTH, height, "url(#dim)"))
    return scene(body, defs + radial_gradient("dim", (0, "#120a08", 0), (.6, "#120a08", .03), (1, "#120a08", .55)),
                 height)


def border():
    """A lacquered beam. It covers the borders that appear if the window has other proportions than the screen of 480 x
    800 points. It is symmetrical, because both sides use it."""
    w, h = 96, 800
    defs = ('<linearGradient id="beam" x1="0" x2="1"><stop offset="0" stop-color="#25110b"/><stop offset=".5" '
            'stop-color="#140906"/><stop offset="1" stop-color="#25110b"/></linearGradient>')
    knots = "".join(f"M30,{y} h36 v30 h-36Z M38,{y + 8} h20 v14 h-20Z M48,{y + 30} v10 " for y in range(5, 790, 40))
    body = (box(0, 0, w, h, "url(#beam)") + line(knots, "#5a3412", 2) + line("M16,0 V800 M80,0 V800", "#5a3412", 1.4)
            + box(2, 0, 3, h, GOLD_DARK) + box(w - 5, 0, 3, h, GOLD_DARK))
    return svg(w, h, body, defs)


def logo():
    return svg(
        300, 190,
        oval(150, 95, 150, 95, "url(#dusk)") + text(150, 120, 128, "瀚武", width=7)
        + text(150, 164, 22, "H A L V O R N", font=SERIF),
        radial_gradient("dusk", (0, "#1a0d10", .5), (.45, "#1a0d10", .34), (.75, "#1a0d10", .1), (1, "#1a0d10", 0)))


def cloud():
    """A cloud that moves across the login page."""
    puffs = "".join(
        oval(x, y, rx, ry, "#fff7e6", .55, 'filter="url(#soft)"')
        for x, y, rx, ry in ((60, 44, 46, 14), (104, 30, 40, 20), (140, 38, 44, 18), (176, 48, 42, 12), (118, 50, 90,
                                                                                                         9)))
    return svg(230, 70, puffs)


PICTURES = {
    "texture/pic/cloud.png": cloud,
    "texture/pic/login.png": mountains_at_dusk,
    "texture/pic/create.png": moon_gate,
    "texture/pic/home.png": mountain_home,
    "texture/pic/battle.png": battlefield,
    "texture/border.png": border,
    "texture/logo.png": logo,
}
