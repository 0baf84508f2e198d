"""The interface kit in texture/kit/, and small parts of screens that have prescribed file names.

In pictures that the game stretches, each corner is a third of the picture, because nine-slices are cut there by
default. "..._on" is the pressed or chosen form of a picture, and "..._off" the disabled one.
"""
from functools import partial

import scenery
import symbols
from style import *

BUTTONS = ("red", "jade", "wood")


def frame(w, h, inside, corner=True, rim="#3b2016"):
    """A lacquered frame with a golden line. `inside` is the colour of the area in the frame, and `rim` that of the
    frame. With `corner`, each corner has a pattern."""
    parts = [
        box(0, 0, w, h, "#000", 9, extra='opacity=".35"'),
        box(1, 1, w - 2, h - 3, rim, 8, INK, 2),
        box(2.5, 2.5, w - 5, 2, "#fff", 1, extra='opacity=".12"'),
        box(4, 4, w - 8, h - 9, "none", 5, GOLD_DARK, 2.4),
        box(4, 4, w - 8, h - 9, "none", 5, GOLD, 1.2),
        box(8, 8, w - 16, h - 17, inside, 2, INK, 1.4)
    ]
    if corner:
        corner_pattern = line("M11,27 V11 H27 M16,20 V16 H22 V22", GOLD_DARK, 1.8)
        parts += [
            at(0, 0, corner_pattern),
            at(w, 0, corner_pattern,
               flip=True), f'<g transform="translate(0,{h - 1}) scale(1,-1)">{corner_pattern}</g>',
            f'<g transform="translate({w},{h - 1}) scale(-1,-1)">{corner_pattern}</g>'
        ]
    return "".join(parts)


def inner_shade(w, h, edge=8, colour="#6d4a22"):
    """The shadow of a frame on the area in it."""
    lines = ""
    for i in range(1, 6):
        inset = edge + i
        lines += box(inset, inset, w - 2 * inset, h - 1 - 2 * inset, "none", 2, colour, 1,
                     f'opacity="{.3 - i * .05:.2f}"')
    return lines


def panel():
    """The background of a popup or of a group of controls."""
    return svg(96, 96, frame(96, 96, "#e8d8b2") + inner_shade(96, 96))


def panel_dark():
    return svg(96, 96, frame(96, 96, "#21140f", rim="#2b1710") + inner_shade(96, 96, colour="#000"))


def sheet():
    """A sheet of paper without a frame, for the contents of a panel."""
    return svg(48, 48, box(1, 1, 46, 46, "#f3e8cb", 5, "#b79a66", 1.5) + box(3.5, 3.5, 41, 41, "none", 3, "#d8c394", 1))


def wash():
    """A pale landscape at the foot of a sheet, so that the space below a short list isn't empty."""
    w, h, ink = 428, 190, "#6d4a22"
    far, near = (f'<path d="{ridge(w, base, height, seed, 90)}" fill="url(#{name})"/>'
                 for name, base, height, seed in (("far", 128, 84, 8), ("near", 176, 70, 23)))
    defs = (vertical_gradient("far", (0, ink, .17), (.1, ink, .05),
                              (1, ink, 0)) + vertical_gradient("near", (0, ink, .22), (.11, ink, .05), (1, ink, 0))
            + f'<clipPath id="paper"><rect width="{w}" height="{h}" rx="3"/></clipPath>')
    trees = at(54, 186, scenery.pine(104, 5, ink, ink)) + at(92, 190, scenery.pine(58, 8, ink, ink))
    boat = path("M-22,0 Q0,9 22,0 L16,8 H-16Z M-1,-30 Q16,-20 1,-4Z", ink, "none") + line("M-1,0 V-31", ink, 1.6)
    birds = line("M0,0 q5,-6 10,0 q5,-6 10,0 M28,-12 q4,-5 8,0 q4,-5 8,0 M26,8 q4,-5 8,0 q4,-5 8,0", ink, 1.6)
    details = trees + at(330, 168, boat) + at(250, 40, birds)
    return svg(w, h, f'<g clip-path="url(#paper)" opacity=".75">{far}{near}<g opacity=".2">{details}</g></g>', defs)


def frieze():
    """Carved wood behind tabs. It covers the background, whose details would distract between the tabs."""
    w, h, step = 480, 54, 30
    knots = "".join(
        f"M{x + 5},{h - 14} V15 H{x + 25} V{h - 20} H{x + 11} V21 H{x + 19} V{h - 26} " for x in range(0, w, step))
    return svg(
        w, h,
        box(0, 0, w, h, "url(#carved)") + line(knots, "#120a06", 3.4) + line(knots, "#4a2f1e", 1.6)
        + line(f"M0,7 H{w} M0,{h - 7} H{w}", GOLD_DARK, 1.2, 'opacity=".7"'),
        vertical_gradient("carved", "#2e1c13", "#1d110b"))


def shade():
    """A dark rounded background for text on pictures."""
    return svg(48, 48, box(0, 0, 48, 48, "#120a07", 12, extra='opacity=".62"'))


def tip():
    """The ribbon behind floating tips. It fades out on both sides."""
    defs = ('<linearGradient id="fade" x1="0" x2="1"><stop offset="0" stop-color="#1a0d08" '
            'stop-opacity="0"/><stop offset=".33" stop-color="#1a0d08" '
            'stop-opacity=".88"/><stop offset=".67" stop-color="#1a0d08" stop-opacity=".88"/><stop '
            'offset="1" stop-color="#1a0d08" stop-opacity="0"/>'
            '</linearGradient><linearGradient id="thread" x1="0" x2="1"><stop offset="0" '
            'stop-color="#d6a043" stop-opacity="0"/><stop offset=".33" '
            'stop-color="#d6a043"/><stop offset=".67" stop-color="#d6a043"/><stop offset="1" '
            'stop-color="#d6a043" stop-opacity="0"/></linearGradient>')
    return svg(
        300, 60,
        box(0, 4, 300, 52, "url(#fade)") + box(0, 5, 300, 1.6, "url(#thread)") + box(0, 53, 300, 1.6, "url(#thread)"),
        defs)


def title():
    """The plaque behind the title of a page or popup."""
    plaque = "M14,4 H196 L206,14 V32 L196,42 H14 L4,32 V14Z"
    return svg(
        210, 48,
        path(plaque, "#000", "none", 0, 'opacity=".4" transform="translate(0,3)"') + path(plaque, "url(#red)", INK, 2)
        + line("M17,8 H193 L202,17 V29 L193,38 H17 L8,29 V17Z", GOLD, 1.8)
        + "".join(at(x, 23, path("M-7,0 L0,-7 L7,0 L0,7Z", "url(#gold)", INK, 1.2)) for x in (22, 188)))


def button(tone, state=""):
    """A lacquered plate with a golden rim, lit from above. A pressed button ("_on") is lower and glows."""
    w, h = 90, 54
    down = 1 if state == "_on" else 0  # in points
    rim, face = ("url(#grey)", "url(#grey)") if state == "_off" else ("url(#gold)", f"url(#{tone})")
    parts = [
        box(1, 3, w - 2, h - 4, INK, 10, extra='opacity=".6"'),
        box(1.5, 1 + down, w - 3, h - 5, rim, 9, INK, 1.4),
        box(5, 4.5 + down, w - 10, h - 12, face, 6, "#000", 1.2)
    ]
    if down:
        parts.append(box(5, 5.5, w - 10, h - 12, "#ffcf7a", 6, extra='opacity=".22"'))
    parts += [
        box(7, 6 + down, w - 14, (h - 12) * .42, "url(#gloss)", 5, extra=f'opacity="{.4 if down else .85}"'),
        box(8.5, 8 + down, w - 17, h - 19, "none", 4, GOLD if state != "_off" else "#b5aca0", .9, 'opacity=".55"')
    ]
    return svg(w, h, "".join(parts))


def row(chosen=False):
    """A row of a list: a wooden board with golden ends."""
    face = "#6a3a20" if chosen else "#3f281b"
    parts = [
        box(0, 1, 90, 59, "#000", 7, extra='opacity=".4"'),
        box(1, 1, 88, 56, face, 6, INK, 1.6),
        box(3, 3, 84, 2, "#fff", 1, extra='opacity=".12"'),
        box(4, 4, 82, 50, "none", 4, GOLD if chosen else GOLD_DARK, 1.6)
    ]
    parts += [
        at(x, 29, line("M0,-17 L7,-10 V10 L0,17", GOLD if chosen else "#a0753a", 1.6), flip=flip)
        for x, flip in ((9, False), (81, True))
    ]
    if chosen:
        parts.append(box(5, 5, 80, 48, "#ffb65c", 4, extra='opacity=".16"'))
    return svg(90, 60, "".join(parts))


def field():
    """The background of an input field."""
    return svg(
        60, 45,
        box(1, 1, 58, 43, "#1b100b", 8, GOLD_DARK, 1.6) + box(2.5, 2.5, 55, 7, "#000", 5, extra='opacity=".45"')
        + box(4, 4, 52, 37, "none", 6, "#5b3a22", 1))


def account():
    """The symbol beside the input field for the account."""
    return svg(
        28, 28,
        at(14, 14,
           path("M-10,11 Q-10,1 0,1 Q10,1 10,11Z", "url(#gold)", INK, 1.4)
           + disc(0, -5.5, 5.5, "url(#gold)", INK, 1.4)))


def lock():
    """The symbol beside the input field for the password."""
    return svg(
        28, 28,
        at(
            14, 14,
            path("M-5.5,0 V-5 A5.5,5.5 0 0 1 5.5,-5 V0", "none", INK, 5)
            + path("M-5.5,0 V-5 A5.5,5.5 0 0 1 5.5,-5 V0", "none", GOLD, 2.6)
            + box(-9, -1, 18, 12, "url(#gold)", 2.5, INK, 1.4) + disc(0, 4, 1.8, INK, "none")
            + box(-.9, 4, 1.8, 4, INK)))


def tab(chosen=False):
    """A tab on the upper edge of a panel."""
    shape = "M2,48 V14 Q2,3 13,3 H77 Q88,3 88,14 V48Z"
    if chosen:
        return svg(
            90, 48,
            path(shape, "#e8d8b2", INK, 2) + line("M5.5,48 V15 Q5.5,6.5 14,6.5 H76 Q84.5,6.5 84.5,15 V48", GOLD, 2))
    return svg(
        90, 48,
        path(shape, "url(#wood)", INK, 2)
        + line("M5.5,48 V15 Q5.5,6.5 14,6.5 H76 Q84.5,6.5 84.5,15 V48", GOLD_DARK, 1.6))


def progress_back():
    """The background of a progress bar."""
    return svg(60, 18, box(.5, .5, 59, 17, "#120a07", 7, GOLD_DARK, 1.4) + box(3, 3, 54, 12, "#2b1a12", 4.5))


def progress(tone):
    """The filled part of a progress bar."""
    light, middle, dark = {"gold": (GOLD_LIGHT, GOLD, GOLD_DARK)}.get(tone) or COLOURS[tone]
    return svg(
        54, 12,
        box(0, 0, 54, 12, middle, 4.5) + box(0, 7, 54, 5, dark, 3, extra='opacity=".7"')
        + box(2, 1.5, 50, 3.6, light, 1.8, extra='opacity=".85"'))


def close_button(pressed=False):
    cross = "M-9,-9 L9,9 M9,-9 L-9,9"
    return svg(
        52, 52,
        at(
            26, 27 if pressed else 26,
            disc(0, 1, 22, INK, "none", extra='opacity=".5"') + disc(0, 0, 21, "url(#gold)")
            + disc(0, 0, 16.5, "url(#orange)" if pressed else "url(#red)") + line(cross, INK, 7.5)
            + line(cross, GOLD_LIGHT, 4)))


def return_button(pressed=False):
    arrow = "M8,9 Q14,-9 -6,-9 M-6,-9 L1,-16 M-6,-9 L1,-2"
    return svg(
        62, 52,
        box(2, 5, 58, 44, INK, 12, extra='opacity=".5"') + box(2, 3, 58, 44, "url(#gold)", 12, INK, 1.5)
        + box(6, 7, 50, 36, "url(#orange)" if pressed else "url(#jade)", 9, INK, 1)
        + at(30, 28,
             line(arrow, INK, 8) + line(arrow, GOLD_LIGHT, 4.4)))


def round_button(symbol, pressed=False):
    return svg(
        44, 44,
        at(
            22, 22,
            disc(0, 1, 20, INK, "none", extra='opacity=".5"') + disc(0, 0, 19.5, "url(#gold)")
            + disc(0, 0, 15.5, "url(#orange)" if pressed else "url(#jade)") + symbol))


PLUS = line("M-8,0 H8 M0,-8 V8", INK, 7.5) + line("M-8,0 H8 M0,-8 V8", GOLD_LIGHT, 4)
MINUS = line("M-8,0 H8", INK, 7.5) + line("M-8,0 H8", GOLD_LIGHT, 4)
QUESTION = bold(0, 9, 26, "?")


def arrow(turn, size=40, tone="gold"):
    """An arrow for turning pages. It points to the right if `turn` is 0."""
    return svg(size, size,
               at(size / 2, size / 2, path("M-10,-16 L12,0 L-10,16 L-4,0Z", f"url(#{tone})", INK, 2), size / 40, turn))


def tick():
    """The tick that the game shows in a check box."""
    return svg(38, 38, line("M8,19 L16,27 L31,8", INK, 9) + line("M8,19 L16,27 L31,8", "#8fd16a", 5))


def check_box():
    return svg(38, 38, box(3, 3, 32, 32, "#1b100b", 6, GOLD_DARK, 3) + box(3, 3, 32, 32, "none", 6, GOLD, 1.4))


def ticked_box():
    """A check box together with its tick."""
    return svg(
        38, 38,
        box(3, 3, 32, 32, "#1b100b", 6, GOLD_DARK, 3) + box(3, 3, 32, 32, "none", 6, GOLD, 1.4)
        + line("M10,19 L17,26 L29,11", INK, 8) + line("M10,19 L17,26 L29,11", "#8fd16a", 4.4))


def red_point():
    """The marker on a button that needs attention."""
    return svg(
        26, 26,
        disc(13, 13.5, 11, INK, "none", extra='opacity=".5"') + disc(13, 12.5, 10, "#fff2dc", "none")
        + disc(13, 12.5, 8.4, "url(#red)", "none") + disc(13, 12.5, 8.4, "#e8321e", "none", extra='opacity=".7"')
        + oval(10.5, 9, 3.4, 2.2, "#fff", .6))


def spinner():
    """The symbol that turns while the game waits: a ring of brush strokes around a taiji."""
    stroke = '<path d="M-6,-52 Q0,-57 6,-52 L4,-41 Q0,-38 -4,-41Z" fill="url(#gold)" stroke="#17100c"/>'
    strokes = "".join(at(60, 60, stroke, turn=36 * i, opacity=round(.12 + .088 * i, 2)) for i in range(10))
    return svg(120, 120,
               disc(60, 60, 58, "#120a07", "none", extra='opacity=".45"') + strokes + at(60, 60, symbols.taiji(), 1.25))


def tag(caption, tone, w=52, h=22):
    """A small label, for example for the state of a server."""
    return svg(
        w, h,
        box(.7, .7, w - 1.4, h - 1.4, f"url(#{tone})", 5, INK, 1.4)
        + box(2.4, 2.4, w - 4.8, h - 4.8, "none", 3.5, "#fff", .8, 'opacity=".4"')
        + bold(w / 2, h / 2 + 5, 14, caption, "#fff8e6", width=1.6))


def drop_button(up=False):
    """The button that opens or closes a drop-down list."""
    return svg(
        44, 44,
        box(2, 3, 40, 40, INK, 9, extra='opacity=".5"') + box(2, 2, 40, 39, "url(#gold)", 9, INK, 1.4)
        + box(5.5, 5.5, 33, 32, "url(#red)", 6, INK, 1)
        + at(22, 21.5, path("M-11,-6 L0,8 L11,-6 L0,-1Z", "url(#gold)", INK, 1.6), turn=180 if up else 0))


def account_row(chosen=False):
    """A row in the list of accounts. The game shows it twice as wide, and higher by a quarter."""
    return svg(150, 32, box(0, 0, 150, 32, "#6a3a20" if chosen else "#2a1a12") + box(0, 30.6, 150, 1.4, GOLD_DARK))


def role_cell():
    """A row in the list of roles."""
    return svg(
        400, 60,
        frame(400, 60, "#3f281b", corner=False) + at(30, 29, symbols.fighter(), .62)
        + line("M52,14 V45", GOLD_DARK, 1.5))


def table_shading():
    """Shadows over the edges of lists."""
    return svg(480, 20, box(0, 0, 480, 20, "url(#edge)"),
               vertical_gradient("edge", (0, "#0d0705", .75), (1, "#0d0705", 0)))


def transparent(w, h):
    return svg(w, h, "")


def hand(raised=False):
    """The hand of the beginner's guide. It points down at rotation 0. Quarter turns make it point left, up and
    right."""
    y = 34 if raised else 42
    glove = (
        path("M-6,18 V-10 L-17,-16 Q-23,-32 -10,-40 H14 Q24,-36 23,-22 L20,-6 H6 V18 Q0,26 -6,18Z", "#f6d3a8", INK, 2.4)
        + line("M6,-8 V-18 M13,-8 V-18 M-6,-10 Q-2,-16 -8,-20", INK, 2)
        + path("M-12,-50 H17 V-38 H-12Z", "url(#red)", INK, 2) + line("M-12,-42 H17", GOLD, 2))
    ring = ("" if raised else disc(40, 70, 12, "none", "#ffe27a", 3)
            + disc(40, 70, 18, "none", "#ffe27a", 1.6, 'opacity=".6"'))
    return svg(80, 90, ring + at(40, y + 12, glove, turn=31))


def guide_circle():
    """The ring around the button that the beginner's guide wants the player to tap."""
    return svg(100, 100,
               disc(50, 50, 44, "none", "#ffe27a", 4) + disc(50, 50, 48, "none", "#ffb65c", 2, 'opacity=".6"'))


def guide_cover():
    """The shadow of the beginner's guide. It covers everything except the middle."""
    return svg(
        600, 1000, '<path fill-rule="evenodd" d="M0,0 H600 V1000 H0Z M355,500 A55,55 0 1 0 245,500 A55,55 0 '
        '1 0 355,500Z" fill="#000"/>')


def currency_bar():
    """The currency bar, 480 x 76: the background of the name, ingots, silver and title of a page."""
    return svg(
        480, 76,
        box(0, 0, 480, 76, "url(#wood)") + box(0, 0, 480, 3, GOLD_DARK) + box(0, 70, 480, 6, INK)
        + box(0, 69, 480, 2, GOLD)
        + line("".join(f"M{x},61 h10 v-6 h-5 v3 " for x in range(6, 480, 20)), GOLD_DARK, 1.2, 'opacity=".7"')
        + box(168, 16, 144, 42, "url(#red)", 8, INK, 2) + box(172, 20, 136, 34, "none", 6, GOLD, 1.5))


def marquee():
    """The background of announcements that move through the screen."""
    return svg(480, 30, box(0, 0, 480, 30, "#140b08", extra='opacity=".86"') + box(0, 28, 480, 2, GOLD_DARK))


def player_card():
    """The player's card on the hub, 480 x 104. It has room for the portrait on the left, the name and bars beside it,
    and silver and ingots on the right."""
    slots = "".join(box(324, y, 146, 26, "#140b08", 12, GOLD_DARK, 1.4) for y in (16, 52))
    return svg(
        480, 104,
        path("M0,0 H480 V84 Q480,92 470,92 H120 Q112,104 96,104 H0Z", "#000", "none", 0, 'opacity=".45"')
        + path("M-4,-4 H484 V80 Q484,88 472,88 H118 Q110,100 94,100 H-4Z", "url(#wood)", INK, 2)
        + line("M0,96 H93 Q107,96 115,84 H472 Q479,84 480,78", GOLD, 2)
        + disc(52, 50, 45, INK, "none", extra='opacity=".6"') + disc(52, 49, 44, "url(#gold)")
        + disc(52, 49, 39, "#2b1a12", INK, 1.4) + slots + at(338, 29, symbols.coin(11))
        + at(338, 65, symbols.ingot(), .42))


def bottom_bar():
    """The bottom bar, 480 x 96. Each of its six tabs is 80 wide."""
    parts = [
        box(0, 6, 480, 90, "url(#wood)"),
        box(0, 4, 480, 3, INK),
        box(0, 7, 480, 2.4, GOLD),
        box(0, 12, 480, 1, GOLD_DARK),
        box(0, 90, 480, 6, INK, extra='opacity=".5"')
    ]
    parts += [line(f"M{x},18 V88", "#120a07", 2) + line(f"M{x + 1.5},18 V88", "#6d4a2e", 1) for x in range(80, 480, 80)]
    return svg(480, 96, "".join(parts))


def tab_light():
    """The light behind the chosen tab of the bottom bar."""
    return svg(
        84, 90,
        box(2, 4, 80, 84, "url(#lit)", 6) + box(2, 4, 80, 3, GOLD_LIGHT, 1) + oval(42, 88, 42, 40, "url(#lamp)", .8),
        vertical_gradient("lit", (0, "#c8452f", .9), (1, "#7a2417", .4)))


def tab_button(symbol):
    """The symbol of a tab in the bottom bar, above its name."""
    return svg(72, 72, at(36, 31, symbol, .84))


def digits(cell_w, cell_h, gradient, size, outline=INK):
    """A strip with the characters + - 0 to 9, for the numbers in battles. `gradient` is "heal", "mana", "hurt" or
    "crit"."""
    signs = "".join(
        bold(cell_w * (i + .5), cell_h * .5 + size * .36, size, sign, f"url(#{gradient})", outline=outline, width=2.4)
        for i, sign in enumerate("+-0123456789"))
    return svg(
        cell_w * 12, cell_h, signs,
        vertical_gradient("heal", "#f0ffd0", "#6fd83c", "#2f9a1e")
        + vertical_gradient("mana", "#e6faff", "#59b8f0", "#1f6fc0")
        + vertical_gradient("hurt", "#ffffff", "#ff9a70", "#f0301c")
        + vertical_gradient("crit", "#ffffd8", "#ffd028", "#ff7a10"))


def miss():
    """The word above a fighter who has dodged an attack."""
    return svg(64, 32, text(32, 25, 26, "闪避", "url(#steel)", width=4))


def life_back():
    """The background of a fighter's bars."""
    return svg(84, 11, box(0, 0, 84, 11, "#120a07", 4) + box(1, 1, 82, 9, "none", 3.5, "#8c6a3a", 1))


def life(tone):
    """The filled part of a fighter's bar: his life or his energy."""
    light, middle, dark = COLOURS[tone]
    return svg(78, 6, box(0, 0, 78, 6, middle, 2) + box(0, 0, 78, 2.4, light, 1) + box(0, 4.4, 78, 1.6, dark, 1))


# Icons of a fighter's states, in the order of their numbers.
STATES = (
    (symbols.star, "purple"),  # dazed
    (symbols.skull, "leaf"),  # poisoned
    (symbols.drop, "red"),  # bleeding
    (symbols.shield, "wood"),  # guarded
    (symbols.feather, "blue"),  # swift
    (symbols.flame, "red"),  # raging
    (symbols.taiji, "jade"),  # clear
    (symbols.arrow_down, "grey"),  # cracked
    (symbols.snail, "blue"),  # slow
    (symbols.fist, "orange"),  # iron
    # No state uses these yet:
    (symbols.heart, "leaf"),
    (symbols.arrow_up, "wood"),
    (symbols.bolt, "blue"),
    (symbols.chain, "grey"),
    (symbols.eye, "night"),
    (symbols.palm, "red"),
    (symbols.sword, "purple"))


def state(symbol, tone):
    """The icon of a fighter's state."""
    lowered = 8.4 if symbol is symbols.sword else 0  # its (0, 0) is at the grip, not in the middle
    return svg(
        32, 32,
        box(1, 1, 30, 30, f"url(#{tone})", 7, INK, 1.6) + box(2.4, 2.4, 27.2, 27.2, "none", 5.6, GOLD, 1.2)
        + at(16, 16 + lowered, symbol(), .4))


def ribbon(caption, tone, w, h=30, size=19):
    """A ribbon with a caption. `size` is that of the font."""
    shape = f"M8,3 H{w - 8} L{w - 2},{h / 2} L{w - 8},{h - 3} H8 L2,{h / 2}Z"
    return svg(
        w, h,
        path(shape, f"url(#{tone})", INK, 1.8)
        + line(f"M10,5.6 H{w - 10} L{w - 5.5},{h / 2} L{w - 10},{h - 5.6} H10 L5.5,{h / 2}Z", GOLD, 1)
        + text(w / 2, h / 2 + size * .36, size, caption, GOLD_LIGHT, width=2.6))


# Titles of players with the VIP levels 0 to 20.
RANKS = ("布衣 行客 游侠 少侠 义侠 豪侠 名侠 大侠 奇侠 耆宿 泰斗 武尊 武圣 侠圣 武仙 侠仙 地仙 天仙 天尊 神侠 武神").split()
RANK_TONES = ("grey", "jade", "blue", "purple", "orange", "red", "red")


def rank(level):
    return ribbon(RANKS[level], RANK_TONES[level // 3], 76)


def word(caption, size=44, w=None, tone="bright"):
    """A word in calligraphy, without a background."""
    w = w or int(size * len(caption) + 12)
    return svg(w, int(size * 1.2), text(w / 2, size * .95, size, caption, f"url(#{tone})", width=size * .12))


def popup_title(words):
    """The title of a popup, as a picture that looks like the titles that the game writes."""
    width = 22 * len(words) + 10
    return svg(width, 32, bold(width / 2, 24, 22, words, "#ffe2a0", width=4))


def rage():
    """Flames behind a raging fighter."""
    tongues = "".join(
        at(
            x, 158,
            path("M0,-120 Q14,-70 26,-40 Q32,0 0,0 Q-32,0 -26,-40 Q-22,-52 -14,-56 Q-12,-90 0,-120Z", "url(#fire)",
                 "none"), size, turn, opacity=.75)
        for x, size, turn in ((38, .8, -14), (122, .8, 14), (58, 1.05, -6), (102, 1.05, 6), (80, 1.3, 0)))
    return svg(
        160, 164,
        oval(80, 100, 80, 62, "url(#lamp)", .8) + f'<g filter="url(#soft)">{tongues}</g>',
        vertical_gradient("fire", (0, "#ff5a28", .15), (.55, "#ff7a2c", .75), (.8, "#ffe08a", .4), (1, "#ffe08a", 0)))


def rays():
    """Rays that turn behind a reward or a success."""
    beams = "".join(at(150, 150, '<path d="M0,0 L-13,-148 H13Z" fill="url(#beam)"/>', 1, i * 30) for i in range(12))
    return svg(300, 300,
               oval(150, 150, 150, 150, "url(#lamp)") + beams,
               vertical_gradient("beam", (0, "#ffe9a8", 0), (.6, "#ffe9a8", .5), (1, "#ffd98a", .6)))


def flash(n):
    """Light that spreads over the screen. `n` is the number of the frame, from 1 to 10."""
    grown = n / 10
    half_width, length = 4 + 22 * grown, 420 * grown
    beam = f'<path d="M0,0 L{-half_width:.0f},{-length:.0f} H{half_width:.0f}Z" fill="url(#beam)"/>'
    beams = "".join(at(120, 200, beam, turn=24 * i + 5 * n) for i in range(15))
    return svg(
        240, 400, f'<g opacity="{1.1 - grown:.2f}">' + oval(120, 200, 40 + 200 * grown, 40 + 240 * grown, "url(#burst)")
        + beams + "</g>",
        radial_gradient("burst", (0, "#fffbe8", 1), (.5, "#ffe08a", .8),
                        (1, "#ffb65c", 0)) + vertical_gradient("beam", (0, "#ffe9a8", 0), (.5, "#fff3c0", .7),
                                                               (1, "#fff3c0", .9)))


def fight_order(n):
    """The mark with the number of a hero's slot in the lineup."""
    return svg(
        30, 30,
        disc(15, 15, 13.5, "url(#gold)") + disc(15, 15, 10.5, "url(#red)")
        + bold(15, 20.5, 15, str(n), "#fff8e6", width=1.6))


# Words on buttons, by the name in the file.
CAPTIONS = {
    "chongzhi": "重置",
    "fh": "返回",
    "jl": "奖励",
    "lqjl": "领取奖励",
    "phb": "排行榜",
    "queding": "确定",
    "qxsd": "取消扫荡",
    "sd": "扫荡",
    "tz": "挑战",
    "zr": "阵容"
}

# Symbols of the tabs in the bottom bar.
BOTTOM_TABS = (("home", symbols.home), ("battle", symbols.crossed_swords), ("heroes", symbols.fighter),
               ("bag", symbols.bag), ("skills", symbols.manual), ("items", symbols.gourd))

PICTURES = {
    "texture/kit/panel.png": panel,
    "texture/kit/panel_dark.png": panel_dark,
    "texture/kit/sheet.png": sheet,
    "texture/kit/wash.png": wash,
    "texture/kit/frieze.png": frieze,
    "texture/kit/shade.png": shade,
    "texture/kit/tip.png": tip,
    "texture/kit/title.png": title,
    **{
        f"texture/kit/button_{tone}{state}.png": partial(button, tone, state)
        for tone in BUTTONS for state in ("", "_on")
    },
    "texture/kit/button_off.png": lambda: button("grey", "_off"),
    "texture/kit/row.png": row,
    "texture/kit/row_on.png": lambda: row(chosen=True),
    "texture/kit/field.png": field,
    "texture/kit/account.png": account,
    "texture/kit/lock.png": lock,
    "texture/kit/tab.png": tab,
    "texture/kit/tab_on.png": lambda: tab(chosen=True),
    "texture/kit/progress_back.png": progress_back,
    **{f"texture/kit/progress_{tone}.png": partial(progress, tone)
       for tone in ("red", "blue", "jade", "gold")},
    "texture/kit/close.png": close_button,
    "texture/kit/close_on.png": lambda: close_button(pressed=True),
    "texture/kit/return.png": return_button,
    "texture/kit/return_on.png": lambda: return_button(pressed=True),
    "texture/kit/plus.png": lambda: round_button(PLUS),
    "texture/kit/help.png": lambda: round_button(QUESTION),
    "texture/kit/help_on.png": lambda: round_button(QUESTION, pressed=True),
    "texture/kit/plus_on.png": lambda: round_button(PLUS, pressed=True),
    "texture/kit/minus.png": lambda: round_button(MINUS),
    "texture/kit/arrow_right.png": lambda: arrow(0),
    "texture/kit/arrow_down.png": lambda: arrow(90),
    "texture/kit/arrow_left.png": lambda: arrow(180),
    "texture/kit/arrow_right_off.png": lambda: arrow(0, tone="grey"),
    "texture/kit/arrow_left_off.png": lambda: arrow(180, tone="grey"),
    "texture/kit/silver.png": lambda: svg(30, 30, at(15, 15, symbols.coin(13))),
    "texture/kit/ingots.png": lambda: svg(34, 30, at(17, 15, symbols.ingot(), .54)),
    "texture/kit/dice.png": lambda: svg(
        48, 48,
        box(3, 3, 42, 42, "url(#bone)", 10, INK, 2) + "".join(
            disc(x, y, 4, "url(#red)", "none") for x, y in ((14, 14), (34, 14), (24, 24), (14, 34), (34, 34)))),
    "texture/kit/marquee.png": marquee,
    "texture/kit/player_card.png": player_card,
    "texture/kit/bottom_bar.png": bottom_bar,
    "texture/kit/tab_light.png": tab_light,
    **{f"texture/kit/tab_{name}.png": lambda symbol=symbol: tab_button(symbol())
       for name, symbol in BOTTOM_TABS},
    "texture/kit/level_up.png": lambda: word("升级", 84),
    "texture/kit/rays.png": rays,
    **{f"texture/pic/zd/pic_zd_ani_{n:02}.png": partial(flash, n)
       for n in range(1, 11)},
    # Parts of the kit that the code uses under other file names.
    "texture/btn/btn_hong_001.png": lambda: button("red"),
    "texture/btn/btn_hong_003.png": lambda: button("grey", "_off"),
    "texture/btn/btn_hongx_001.png": close_button,
    "texture/btn/btn_xuanze_001.png": check_box,
    "texture/btn/btn_xuanze_002.png": ticked_box,
    "texture/btn/btn_hongx_002.png": lambda: close_button(pressed=True),
    "texture/pic/tk/btn_hongx_001.png": close_button,
    "texture/pic/tk/btn_hongx_002.png": lambda: close_button(pressed=True),
    "texture/pic/tk/pic_ditu_027.png": panel,
    "texture/pic/tk/pic_ditu_028.png": sheet,
    "texture/picture/pic_tubiao_042.png": panel,
    "texture/pic/pic_tanchu_001.png": title,
    "texture/pic/pic_ditu_009.png": shade,
    "texture/pic/pic_jiantou_004.png": lambda: arrow(0),
    **{f"texture/btn/text/btn_msz_{name}_1.png": partial(word, caption, 24)
       for name, caption in CAPTIONS.items()},
    "texture/btn/text/btn_msz_ygb_1.png": lambda: tag("已关闭", "grey", 72, 30),
    "texture/btn/text/btn_msz_ykq_1.png": lambda: tag("已开启", "jade", 72, 30),
    "texture/picture/btn_huang1.png": lambda: button("orange"),
    "texture/picture/btn_blue3.png": lambda: button("blue"),
    "texture/picture/ditu_009.png": row,
    "texture/picture/bg_account1.png": account_row,
    "texture/picture/bg_account2.png": lambda: account_row(chosen=True),
    "texture/picture/btn_dropdown.png": drop_button,
    "texture/picture/btn_dropup.png": lambda: drop_button(up=True),
    "texture/picture/equip_bestqh_05.png": check_box,
    "texture/picture/equip_bestqh_13.png": tick,
    "texture/picture/server_liuchang.png": lambda: tag("流畅", "jade"),
    "texture/picture/server_weihuzhong.png": lambda: tag("维护", "grey"),
    "texture/picture/server_baoman.png": lambda: tag("爆满", "red"),
    "texture/picture/server_xingqu.png": lambda: tag("新区", "orange"),
    "texture/pic/bg_select_cell.png": role_cell,
    "texture/pic/pic_guangying.png": table_shading,
    "texture/pic/touming.png": lambda: transparent(10, 10),
    "texture/picture/pic_touming_001.png": lambda: transparent(
        10, 10),  # the beginner's guide stretches it in steps of a tenth
    "texture/picture/touming_001.png": lambda: transparent(77, 77),
    "texture/picture/touming_002.png": lambda: transparent(77, 77),
    "texture/picture/pic_loading.png": spinner,
    "texture/picture/pic_red_point.png": red_point,
    "texture/picture/pic_tubiao_044.png": lambda: tag("新", "red", 30, 24),
    "texture/picture/lb_tips.png": lambda: popup_title("提示"),
    "texture/picture/MainTop_Bg1.png": currency_bar,
    "texture/picture/guide_circle.png": guide_circle,
    "texture/picture/guide_cover.png": guide_cover,
    "texture/picture/guide_finger0.png": hand,
    "texture/picture/guide_finger1.png": lambda: hand(raised=True),
    "texture/picture/progress_bg_battle.png": life_back,
    "texture/picture/progress_tili_battle_1.png": lambda: life("red"),
    "texture/picture/progress_yuanqi_1.png": lambda: life("orange"),
    "texture/picture/pic_kuangbao_effect.png": rage,
    "texture/picture/icon_battle_miss.png": miss,
    "texture/picture/icon_battle_add_hp.png": lambda: digits(15, 19, "heal", 22),
    "texture/picture/icon_battle_add_mp.png": lambda: digits(15, 19, "mana", 22),
    "texture/picture/icon_battle_reduce_hp.png": lambda: digits(14, 18, "hurt", 21),
    "texture/picture/icon_battle_reduce_hpM.png": lambda: digits(17, 22, "crit", 26, "#7a0d06"),
    "texture/picture/icon_partner_fight_rest.png": lambda: tag("休息", "grey"),
    **{f"texture/picture/icon_partner_fight_order_{n}.png": partial(fight_order, n)
       for n in range(7)},
    **{f"texture/sf/sf_buff_{i + 1:03}.png": partial(state, *kind)
       for i, kind in enumerate(STATES)},
    **{f"texture/picture/pic_name_{level}.png": partial(rank, level)
       for level in range(len(RANKS))},
}
