"""Icons of items, equipment, skills and heroes. Most are 77 x 77, like the frames around them."""
from dataclasses import replace
from functools import partial

import bodies
import figures
import scenery
import symbols
from skeletons import assembled
from style import *

SIZE = 77
# By quality, from 1 to 6: the frame of an icon, the tones of metals and clothes, and the colour of the background.
FRAMES = {1: "silver", 2: "green", 3: "blue", 4: "purple", 5: "yellow", 6: "red"}
METALS = {1: "grey", 2: "steel", 3: "steel", 4: "purple", 5: "gold", 6: "gold"}
CLOTHS = {1: "bone", 2: "jade", 3: "blue", 4: "purple", 5: "orange", 6: "red"}
BACKGROUNDS = {1: "#5d4a3a", 2: "#3c5a3c", 3: "#2f4c6c", 4: "#4c3468", 5: "#7a5420", 6: "#7a2c20"}


def plate(body, light="#6d4a30", dark="#1d110c"):
    """An icon: a drawing on a background that is light in the middle and dark at the edges."""
    defs = (radial_gradient("plate", light, dark, at=(.5, .42))
            + '<clipPath id="inside"><rect x="3" y="3" width="71" height="71" rx="7"/></clipPath>')
    return svg(
        SIZE, SIZE,
        box(1, 1, 75, 75, "url(#plate)", 9, INK, 2) + f'<g clip-path="url(#inside)">{body}</g>'
        + box(3, 3, 71, 71, "none", 7, GOLD_DARK, 1.2), defs)


def thing(symbol, background="#6d4a30"):
    """The icon of an item or a piece of equipment."""
    return plate(oval(38.5, 60, 24, 6, "#000", .4) + at(38.5, 38.5, symbol), background)


def frame(name):
    """The frame that the game shows over an icon. Its colours stand for the quality."""
    light, middle, dark = {
        "silver": ("#f4f0e8", "#b3aca0", "#6d665c"),
        "green": ("#b8f0a8", "#5bb058", "#2a6a34"),
        "blue": ("#b0dcff", "#4a92dc", "#1f4f8c"),
        "purple": ("#e4b8ff", "#a05cd6", "#54268a"),
        "yellow": ("#fff2b0", "#f8b024", "#a05a08"),
        "red": ("#ffc09a", "#ec4430", "#8c1410")
    }[name]
    defs = vertical_gradient("rim", (0, light), (.4, middle), (.6, middle), (1, dark))
    corners = "".join(f'<path transform="translate({x},{y}) scale({sx},{sy})" d="M0,16 V6 Q0,0 6,0 H16 L10,6 H6 '
                      f'V10Z" fill="{middle}" stroke="{INK}"/><path transform="translate({x},{y}) scale({sx},{sy})" '
                      f'd="M2,12 V6 Q2,2 6,2 H12" fill="none" stroke="{light}" stroke-width="1.2"/>'
                      for x, y, sx, sy in ((1, 1, 1, 1), (76, 1, -1, 1), (1, 76, 1, -1), (76, 76, -1, -1)))
    # Colour-blind players can't distinguish some of the frames by colour. The number of glints distinguishes them.
    glint_count = {"purple": 1, "yellow": 2, "red": 2}.get(name, 0)
    glints = "".join([gleam(63, 13, .9), gleam(13, 65, .6)][:glint_count])
    return svg(
        SIZE, SIZE,
        box(2.5, 2.5, 72, 72, "none", 8, INK, 5) + box(2.5, 2.5, 72, 72, "none", 8, "url(#rim)", 3) + corners + glints,
        defs)


# --- Items. A `sign` is a Chinese character on the drawing.


def jar(tone, sign):
    return (path("M-12,-20 Q-30,-6 -24,14 Q-20,27 0,27 Q20,27 24,14 Q30,-6 12,-20Z", f"url(#{tone})")
            + path("M-13,-27 H13 V-18 Q0,-14 -13,-18Z", "url(#red)") + line("M-13,-19 Q0,-15 13,-19", GOLD, 2)
            + path("M0,-7 L13,6 L0,19 L-13,6Z", "url(#red)", width=1.3) + text(0, 11, 15, sign, GOLD_LIGHT, width=1)
            + symbols.shine("M-17,-6 Q-22,6 -17,14 Q-14,4 -13,-8Z", .4))


def bottle(sign="药"):
    return (path("M-7,-19 V-10 Q-20,-4 -19,12 Q-18,27 0,27 Q18,27 19,12 Q20,-4 7,-10 V-19Z", "url(#white)")
            + path("M-8,-28 H8 V-18 H-8Z", "url(#red)") + line("M-19,6 Q0,14 19,6", "#375f86", 2.4)
            + text(0, 24, 14, sign, "#375f86", width=0) + symbols.shine("M-13,-2 Q-16,8 -12,18 Q-10,6 -8,-4Z", .8))


def heap():
    """A heap of coloured sand."""
    rng = random.Random(5)
    grains = "".join(
        disc(round(x, 1), round(-8 + abs(x) * .75 + rng.uniform(0, 26 - abs(x) * .8), 1), rng.choice((
            3.4, 4.4, 5.4)), rng.choice(("url(#steel)", "url(#blue)", "url(#grey)")), width=1)
        for x in [rng.uniform(-24, 24) for _ in range(44)])
    return path("M-30,24 Q-14,-4 0,-16 Q14,-4 30,24 Q0,32 -30,24Z", "url(#night)") + grains


def stone():
    return (path("M-24,8 L-16,-16 L4,-25 L22,-12 L26,10 L10,25 L-14,23Z", "url(#jade)")
            + path("M-16,-16 L4,-25 L6,-6 L-8,4Z", "#b9ead0", width=1.2)
            + path("M6,-6 L22,-12 L26,10 L12,12Z", "#5a9c82", width=1.2)
            + line("M-8,4 L-14,23 M-8,4 L12,12 L10,25", INK, 1.2))


def awl(blade="grey", grip="wood"):
    return at(
        2, -2,
        path("M-4,-4 L0,32 L4,-4Z", f"url(#{blade})") + path("M-8,-8 H8 V-2 H-8Z", "url(#gold)")
        + path("M-7,-8 Q-10,-20 -6,-30 Q0,-35 6,-30 Q10,-20 7,-8Z", f"url(#{grip})")
        + line("M-8,-16 H8 M-8,-23 H7", GOLD, 1.8), 1, 38)


def pill(tone="orange", sign="丹"):
    return (oval(0, 0, 34, 34, "url(#lamp)") + disc(0, 0, 19, f"url(#{tone})")
            + text(0, 8, 22, sign, GOLD_LIGHT, width=2.4) + oval(-8, -9, 6, 4, "#fff", .6))


def soul():
    return (oval(0, 0, 34, 34, "url(#lamp)", .6) + path(
        "M0,-28 Q12,-16 18,-6 Q26,12 12,22 Q4,28 -4,24 Q-24,20 -20,0 Q-18,-10 -8,-14 Q-2,-20 0,-28Z", "url(#purple)")
            + path("M1,-12 Q10,0 9,8 Q6,18 -3,16 Q-12,12 -8,2 Q-2,-2 1,-12Z", "#f3e2ff", "none")
            + disc(18, -18, 3, "#f3e2ff", "none") + disc(-20, -16, 2.2, "#f3e2ff", "none"))


def token(sign="令"):
    return (path("M0,-28 L14,-18 V16 L0,28 L-14,16 V-18Z", "url(#gold)")
            + line("M0,-22 L9,-15 V13 L0,22 L-9,13 V-15Z", GOLD_DARK, 1.8)
            + text(0, 7, 20, sign, "#8e2a1c", width=1, outline=GOLD_LIGHT) + line("M0,28 V34", "#c8452f", 4))


def chest(lid="#a86a3a", body="#8a5430", bands=GOLD):
    return (path("M-26,-4 Q-26,-22 0,-22 Q26,-22 26,-4Z", lid) + path("M-26,-4 H26 V22 H-26Z", body)
            + line("M-26,-4 H26", GOLD_DARK, 3) + line("M-15,-19 V22 M15,-19 V22", INK, 7)
            + line("M-15,-19 V22 M15,-19 V22", bands, 4) + path("M-7,-9 H7 V6 H-7Z", "url(#gold)")
            + disc(0, -3, 2.2, INK, "none") + path("M-1,-3 h2 v6 h-2Z", INK, "none"))


def lock_key(metal="orange", has_round_handle=True):
    if has_round_handle:
        handle = disc(0, -16, 11, f"url(#{metal})") + disc(0, -16, 5, "#1d110c")
    else:
        handle = (path("M0,-32 L13,-17 L0,-4 L-13,-17Z", f"url(#{metal})")
                  + path("M0,-23 L5,-17 L0,-11 L-5,-17Z", "#1d110c"))
    return at(0, 0, handle + path("M-3,-6 H3 V26 H-3Z M3,12 H12 V18 H3Z M3,21 H10 V26 H3Z", f"url(#{metal})"), 1, 32)


def essence():
    """The essence of a smelted blade."""
    return (oval(0, 0, 34, 34, "url(#lamp)") + at(0, 20, symbols.sword(50, "bright", "gold", "orange"), 1)
            + symbols.star(13, "orange", 4, .3))


def challenge():
    """A letter with a challenge."""
    return at(
        0, 0,
        path("M-18,-27 H18 V27 H-18Z", "url(#paper)")
        + path("M-18,-27 H18 V-19 H-18Z M-18,19 H18 V27 H-18Z", "url(#red)") + text(0, 9, 27, "战", "#9c2a1c", width=0),
        1, 9)


def molten():
    """A glowing lump of molten metal."""
    return (oval(0, 2, 34, 32, "url(#lamp)", .8) + path("M-6,-28 L8,-20 L14,2 L4,26 L-10,22 L-16,-4Z", "url(#orange)")
            + path("M-6,-28 L8,-20 L0,-4Z", "#ffe08a", width=1.2) + path("M0,-4 L14,2 L4,26Z", "#c8452f", width=1.2)
            + path("M16,8 L26,14 L22,26 L13,24Z", "url(#red)", width=1.4)
            + path("M-20,8 L-26,20 L-16,25Z", "url(#orange)", width=1.4))


def breakthrough_stone():
    """A stone with an arrow that points upwards."""
    return (path("M-25,10 L-18,-8 L-4,-13 L6,-12 L20,-6 L26,12 L12,26 L-14,25Z", "url(#purple)")
            + line("M-18,-8 L-8,8 L-14,25 M20,-6 L9,9 L12,26 M-8,8 H9", INK, 1.3)
            + at(0, -12, symbols.arrow_up("orange"), .72))


def bundle():
    return (path("M-24,2 Q-28,26 -10,26 H12 Q28,26 24,2 Q14,-10 0,-10 Q-14,-10 -24,2Z", "url(#blue)")
            + path("M-6,-8 Q-24,-28 -27,-15 Q-24,-7 -6,-4Z M6,-8 Q24,-28 27,-15 Q24,-7 6,-4Z", "url(#blue)")
            + disc(0, -6, 6, "url(#blue)") + line("M-16,6 Q0,16 16,5 M-4,0 Q-10,14 -8,24", "#182f4a", 1.6))


def gem(light, tone, dark, grade=2):
    """A gem. Grade 1 is a splinter, 2 a polished pebble, 3 a large cut gem, and 4 a gem in gold."""
    if grade == 1:
        return (at(-9, 6,
                   path("M-9,12 L-4,-16 L8,-8 L9,10Z", tone) + path("M-4,-16 L8,-8 L0,2Z", light, width=1.2), 1.05, -14)
                + at(14, 12, path("M-6,8 L0,-10 L7,7Z", dark, width=1.3), 1, 18))
    if grade == 2:
        return (path("M-20,6 Q-18,-15 2,-15 Q21,-14 21,5 Q20,21 0,21 Q-19,21 -20,6Z", tone)
                + path("M-15,13 Q0,23 16,12 Q10,19 0,19 Q-10,19 -15,13Z", dark, "none")
                + path("M-13,2 Q-11,-9 0,-10 Q-5,-4 -7,4Z", light, "none") + disc(-5, 8, 1.8, light, "none"))
    if grade == 4:
        claws = "".join(
            at(0, 1, path("M-4,-33 L0,-24 L4,-33 Q0,-37 -4,-33Z", "url(#gold)", width=1.2), turn=turn)
            for turn in range(0, 360, 45))
        return (claws + disc(0, 1, 28, "url(#gold)") + disc(0, 1, 23, "#3a210d")
                + at(0, 1, gem(light, tone, dark, 3), .72))
    return (path("M-14,-20 H14 L27,-5 L0,26 L-27,-5Z", tone)
            + path("M-14,-20 L-9,-5 L0,-20 L9,-5 L14,-20", light, width=1.2)
            + path("M-9,-5 H9 L0,26Z", light, width=1.2, extra='opacity=".75"')
            + path("M9,-5 H27 L0,26Z", dark, width=1.2) + line("M-27,-5 H27", INK, 1.2)
            + symbols.shine("M-12,-17 H-3 L-9,-8Z", .8))


# Icons of items, by icon number.
ITEMS = {
    1: lambda: thing(jar("orange", "酒")),
    2: lambda: thing(bottle()),
    3: lambda: thing(heap(), "#4c5a6c"),
    4: lambda: thing(stone(), "#3c6a5c"),
    5: lambda: thing(awl()),
    202: lambda: thing(awl("steel", "blue"), "#2f4c6c"),
    203: lambda: thing(awl("gold", "red"), "#4c3468"),
    6: lambda: thing(pill(), "#8a4a24"),
    7: lambda: thing(soul(), "#4c3468"),
    8: lambda: thing(token(), "#7a2c20"),
    9: lambda: thing(chest(bands="#6a4a30")),
    205: lambda: thing(chest("#8f9aa2", "#5d666e"), "#4c3468"),
    10: lambda: thing(lock_key()),
    204: lambda: thing(lock_key("steel", has_round_handle=False), "#4c3468"),
    201: lambda: thing(essence(), "#7a5420"),
    206: lambda: thing(challenge(), "#4c3468"),
    207: lambda: thing(molten(), "#4c3468"),
    64: lambda: thing(breakthrough_stone(), "#7a5420"),
    11: lambda: thing(bundle()),
    63: lambda: thing(pill("jade", "培"), "#4c3468"),
    65: lambda: thing(pill("red", "通"), "#4c3468"),
    194: lambda: thing(pill("blue", "元"), "#4c3468"),
    16: lambda: thing(symbols.manual("leaf", "秋")),
    # Rewards that aren't items: silver, ingots, experience, stamina, energy.
    58: lambda: thing(symbols.coins(), "#4c5a6c"),
    59: lambda: thing(symbols.ingots(), "#7a2c20"),
    57: lambda: thing(symbols.cauldron(), "#4c3468"),  # forge points
    60: lambda: thing(
        disc(0, 0, 26, "url(#jade)") + disc(0, 0, 21, "none", GOLD, 1.6) + text(0, 9, 27, "誉", GOLD_LIGHT), "#3c6a5c"),
    61: lambda: thing(symbols.heart(), "#3c5a3c"),
    62: lambda: thing(symbols.bolt(), "#2f4c6c"),
}
# Colours and background of each kind of gem. The first kind has the icons 3401 to 3403 for its three levels, the next
# one the following numbers. The special gems that they can become begin at 3801.
GEMS = ((("#ff9a8a", "#d8342a", "#8a1612"), "#6c2a2a"), (("#a8dcff", "#3c8ad8", "#1a4a86"), "#2c4a6c"),
        (("#fff0a0", "#f0b428", "#a06a10"), "#6c5424"), (("#b8f0b0", "#3cae5a", "#1a6a34"), "#2c5c3a"))
for family, (colours, background) in enumerate(GEMS):
    for level in (1, 2, 3):
        ITEMS[(34 + family) * 100 + level] = lambda c=colours, g=background, n=level: thing(gem(*c, n), g)
    ITEMS[12 + family] = ITEMS[(34 + family) * 100 + 3]
    ITEMS[(38 + family) * 100 + 1] = lambda c=colours, g=background: thing(gem(*c, 4), g)

# --- Equipment. Each function draws the piece of a slot in one of the six qualities.


def empty_slot(slot):
    """The picture of an empty slot on the hero's page: the grey outline of a piece that fits."""
    piece = WORN[slot](2)
    grey = ('<filter id="grey-outline"><feColorMatrix type="matrix" values=".1 .2 .05 0 .13  .1 .2 .05 0 .09  '
            '.1 .2 .05 0 .06  '
            '0 0 0 .85 0"/></filter>')
    return svg(
        SIZE, SIZE,
        box(1.5, 1.5, 74, 74, "#1a100b", 9, INK, 3) + box(3.5, 3.5, 70, 70, "none", 7, "#7c4a16", 1.6)
        + f'<g filter="url(#grey-outline)">{at(38.5, 38.5, piece, .95)}</g>', grey)


def gleam(x, y, size=1.0):
    """A small star of reflected light."""
    return at(x, y, path("M0,-9 Q1,-1 9,0 Q1,1 0,9 Q-1,1 -9,0 Q-1,-1 0,-9Z", "#fff8d8", "none", 0), size)


def worn_sword(quality):
    if quality == 5:  # a broad blade with a ring
        return (at(
            -20, 22,
            path("M-6,-10 L-10,-50 L0,-66 L10,-50 L6,-10Z", "url(#steel)") + line("M0,-14 V-58", GOLD, 3)
            + path("M-15,-14 Q0,-2 15,-14 L12,-5 Q0,2 -12,-5Z", "url(#gold)")
            + box(-3, -4, 6, 15, "url(#orange)", 1, INK, 1.2) + disc(0, 15, 5, "none", GOLD, 3), 1, 42)
                + gleam(16, -19))
    if quality == 6:  # a flame of steel
        return (at(
            -20, 22,
            path("M-4,-8 Q-12,-18 -5,-26 Q2,-34 -5,-42 Q-9,-52 1,-68 Q4,-54 9,-46 Q14,-36 6,-28 Q0,-20 5,-8Z",
                 "url(#bright)") + line("M0,-12 Q-4,-20 1,-28 Q5,-38 2,-54", "#c8452f", 2.4)
            + path("M-4,-8 Q-20,-6 -19,-20 Q-12,-12 0,-12 Q12,-12 19,-20 Q20,-6 4,-8Z", "url(#red)")
            + disc(0, -8, 4, "url(#orange)", width=1.3) + box(-3, -4, 6, 15, "url(#night)", 1, INK, 1.2)
            + disc(0, 14, 4, "url(#red)"), 1, 42) + gleam(18, -22, 1.2))
    if quality == 4:  # narrow, and bent like lightning
        return at(
            -20, 22,
            path("M-6,-9 L-9,-31 L1,-31 L-7,-49 L3,-48 L1,-70 L14,-42 L6,-43 L12,-25 L4,-25 L7,-9Z", "#b98ae6")
            + line("M0,-12 L-2,-28 M4,-32 L0,-45 M7,-45 L5,-58", "#fff", 2.6)
            + path("M-18,-15 L0,-8 L18,-15 L13,-3 H-13Z", "url(#bright)")
            + box(-4, -4, 8, 15, "url(#bone)", 1, INK, 1.2) + disc(0, 14, 5, "url(#gold)"), 1, 42)
    return at(-19, 21, symbols.sword(62, METALS[quality], "gold" if quality > 2 else "grey", CLOTHS[quality]), 1.05, 42)


def worn_shield(quality):
    if quality == 5:
        return (disc(0, 0, 28, "url(#gold)") + disc(0, 0, 22, "url(#orange)") + "".join(
            disc(round(25 * math.cos(a), 1), round(25 * math.sin(a), 1), 2, "url(#bright)", width=.9)
            for a in [i * math.pi / 6 for i in range(12)]) + symbols.star(15, "gold", 8, .55)
                + disc(0, 0, 5.4, "url(#red)", width=1.4) + gleam(-10, -12))
    if quality == 6:
        return (path("M0,-30 L10,-18 L30,-26 L24,2 Q20,20 0,32 Q-20,20 -24,2 L-30,-26 L-10,-18Z", "url(#gold)")
                + path("M0,-20 L9,-11 L21,-16 L17,3 Q13,16 0,23 Q-13,16 -17,3 L-21,-16 L-9,-11Z", "url(#red)")
                + at(0, 3, symbols.flame("orange"), .5) + gleam(-12, -6, 1.1))
    return (
        symbols.shield(CLOTHS[quality]) if quality > 1 else disc(0, 0, 25, "url(#bone)")
        + line("M-20,-14 H20 M-24,-4 H24 M-24,6 H24 M-18,16 H18 M-12,-22 V22 M0,-25 V25 M12,-22 V22", "#8f7a52", 2.4)
        + disc(0, 0, 6, "url(#wood)"))


def worn_robe(quality):
    if quality >= 5:
        cloth, lining = ("orange", "night") if quality == 5 else ("red", "gold")
        wings = ("" if quality == 5 else path(
            "M-18,-22 L-36,-30 L-31,-14 L-38,-6 L-24,-4Z M18,-22 L36,-30 L31,-14 L38,-6 L24,-4Z", "url(#gold)"))
        return (wings
                + path("M-13,-26 L-31,-12 L-29,12 L-18,8 L-23,29 Q0,34 23,29 L18,8 L29,12 L31,-12 L13,-26 L0,-16Z",
                       f"url(#{cloth})")
                + path("M-13,-26 L0,-6 L13,-26 L16,-20 L4,30 H-4 L-16,-20Z", f"url(#{lining})", width=1.3) + "".join(
                    line(f"M{x},{y} q4,5 8,0 q4,5 8,0", GOLD_LIGHT, 1.4)
                    for x, y in ((-22, 14), (6, 14), (-22, 21), (6, 21))) + line("M-18,7 H18", GOLD, 5)
                + disc(0, 7, 5, "url(#jade)", width=1.4) + gleam(-20, -10, .9))
    coat = (path("M-12,-25 L-28,-14 L-22,4 L-15,0 L-17,26 H17 L15,0 L22,4 L28,-14 L12,-25 L0,-14Z",
                 f"url(#{CLOTHS[quality]})") + line("M-10,-24 L6,2 M10,-24 L2,-10", "#f6ecd6", 4))
    plates = (path("M-12,-12 Q0,-4 12,-12 L11,6 Q0,12 -11,6Z", f"url(#{METALS[quality]})")
              + disc(0, -1, 4, "url(#red)", width=1.3) if quality > 2 else "")
    return coat + plates + line("M-16,12 H16", GOLD if quality > 1 else "#7a5a36", 4)


def worn_trousers(quality):
    if quality >= 5:  # under a skirt of plates
        plates = "".join(
            path(f"M{x},-16 h10 v{h} l-5,6 l-5,-6Z", "url(#gold)" if quality == 5 or i % 2 else "url(#red)", width=1.4)
            for i, (x, h) in enumerate(((-25, 20), (-15, 26), (-5, 30), (5, 26), (15, 20))))
        return (path("M-17,-14 H17 L21,27 H5 L0,4 L-5,27 H-21Z", f"url(#{CLOTHS[quality]})") + plates
                + path("M-22,-26 H22 V-15 H-22Z", f"url(#{CLOTHS[quality]})")
                + disc(0, -20, 6, "url(#jade)", width=1.4) +
                (path("M-20,16 L-13,8 L-7,16 L-12,22Z M20,16 L13,8 L7,16 L12,22Z", "url(#gold)", width=1.3)
                 if quality == 6 else ""))
    return (path("M-16,-25 H16 L21,25 H5 L0,-4 L-5,25 H-21Z", f"url(#{CLOTHS[quality]})")
            + line("M-17,-19 H17", GOLD if quality > 1 else "#7a5a36", 5) +
            (path("M-14,-14 L-17,4 H-6 L-4,-14Z M14,-14 L17,4 H6 L4,-14Z", f"url(#{METALS[quality]})", width=1.4)
             if quality > 2 else ""))


def worn_hat(quality):
    if quality == 1:
        return (path("M-31,10 Q0,0 31,10 Q18,-8 0,-24 Q-18,-8 -31,10Z", "url(#bone)")
                + line("M0,-23 L-16,6 M0,-23 V4 M0,-23 L16,6", "#8f7a52", 1.8))
    if quality == 2:
        return (path("M-20,12 Q-22,-22 0,-22 Q22,-22 20,12Z", "url(#jade)")
                + path("M-28,12 Q0,2 28,12 Q0,22 -28,12Z", "url(#jade)") + disc(0, -3, 5, "url(#white)", width=1.3))
    if quality == 5:  # a general's helmet
        return (path("M0,-20 Q-6,-36 -24,-33 Q-12,-28 -9,-17Z", "url(#red)")
                + path("M-22,14 Q-24,-24 0,-24 Q24,-24 22,14Z", "url(#gold)")
                + path("M-27,8 H27 L23,19 H-23Z", "url(#orange)")
                + path("M-22,18 L-26,30 L-13,22Z M22,18 L26,30 L13,22Z", "url(#gold)")
                + disc(0, -5, 6, "url(#jade)", width=1.4) + gleam(-11, -12, .9))
    if quality == 6:  # a crown with wings
        return (path("M-20,8 Q-36,-2 -34,-26 L-27,-14 L-24,-28 L-18,-10Z M20,8 Q36,-2 34,-26 L27,-14 L24,-28 L18,-10Z",
                     "url(#bright)") + path("M-21,14 L-18,-12 L-9,-2 L0,-32 L9,-2 L18,-12 L21,14Z", "url(#gold)")
                + path("M-23,12 H23 V21 H-23Z", "url(#red)") + disc(0, -4, 6.4, "url(#red)", width=1.5)
                + gleam(0, -24, .9))
    return (path("M-24,16 L-26,-8 L-13,2 L-8,-20 L0,-28 L8,-20 L13,2 L26,-8 L24,16Z",
                 f"url(#{METALS[quality] if quality != 3 else 'steel'})")
            + path("M-24,12 H24 V20 H-24Z", f"url(#{CLOTHS[quality]})")
            + disc(0, -5, 5, f"url(#{CLOTHS[quality]})", width=1.4))


def worn_shoulders(quality):
    cape = (path("M-26,-8 Q0,-28 26,-8 L29,20 Q0,30 -29,20Z", f"url(#{CLOTHS[quality]})")
            + line("M-27,16 Q0,26 27,16", GOLD if quality > 1 else "#7a5a36", 2.6))
    spikes = {5: "M-10,-10 L-18,-22 L-2,-13Z", 6: "M-10,-8 L-24,-24 L-4,-14 L-6,-30 L5,-12Z"}.get(quality)
    pauldron = ((path(spikes, "url(#bright)", width=1.3) if spikes else "") +
                (path("M-16,10 Q-18,-8 -2,-13 L10,-10 L8,2 Q-2,2 -6,12Z", f"url(#{METALS[quality]})")
                 + line("M-14,2 Q-8,-6 7,-5 M-11,8 Q-6,0 7,0", INK, 1.3)))
    plates = at(-20, -5, pauldron) + at(20, -5, pauldron, flip=True) if quality > 2 else ""
    return cape + path("M-9,-17 Q0,-9 9,-17 L6,-5 Q0,0 -6,-5Z", "#f6ecd6") + plates


def worn_belt(quality):
    if quality >= 5:
        hangs = ("".join(
            line(f"M{x},10 V28", GOLD, 2.6) + disc(x, 27, 4.4, "url(#jade)", width=1.3)
            for x in (-20, 20)) if quality == 6 else "")
        return (hangs + path("M-32,-9 Q0,2 32,-9 L30,9 Q0,20 -30,9Z", f"url(#{CLOTHS[quality]})")
                + "".join(disc(x, y, 3.2, "url(#gold)", width=1.2) for x, y in ((-25, 0), (-17, 3), (17, 3), (25, 0)))
                + disc(0, 4, 14, "url(#gold)") + disc(0, 4, 9, f"url(#{'night' if quality == 5 else 'red'})")
                + at(0, 4, symbols.star(8, "gold", 6 if quality == 5 else 4, .45)) + gleam(-5, -4, .6))
    return (path("M-30,-8 Q0,4 30,-8 L29,7 Q0,19 -29,7Z", f"url(#{CLOTHS[quality]})")
            + line("M-29,-4 Q0,8 29,-4 M-28,4 Q0,16 28,4", "#000", 1, 'opacity=".35"')
            + path("M-10,-8 H10 V14 H-10Z", f"url(#{METALS[quality]})")
            + disc(0, 3, 5, "url(#jade)" if quality != 2 else "url(#red)", width=1.4))


def worn_necklace(quality):
    if quality >= 5:  # a collar of gold
        rays = ("".join(
            at(0, 12, path("M-3,-13 L0,-22 L3,-13Z", "url(#bright)", width=1.1), turn=turn)
            for turn in range(0, 360, 45)) if quality == 6 else "")
        return (line("M-24,-24 Q-26,8 0,10 Q26,8 24,-24", INK, 12) + line("M-24,-24 Q-26,8 0,10 Q26,8 24,-24", GOLD, 8)
                + line("M-24,-24 Q-26,8 0,10 Q26,8 24,-24", "#7c4a16", 1.4, 'stroke-dasharray="3 4"') + rays
                + disc(0, 12, 12, "url(#gold)") + disc(0, 12, 7.6, f"url(#{CLOTHS[quality]})") + gleam(-3, 9, .6))
    beads = "".join(
        disc(round(24 * math.sin(a), 1), round(-8 - 17 * math.cos(a), 1), 4.2,
             f"url(#{'wood' if quality == 1 else CLOTHS[quality]})", width=1.3)
        for a in [i * math.pi / 7 for i in range(1, 14)])
    return (beads + at(0, 17, symbols.drop("jade" if quality < 3 else CLOTHS[quality]), .5)
            + disc(0, 8, 4, "url(#gold)", width=1.2))


def worn_glove(quality):
    if quality >= 5:  # a gauntlet
        claws = (path("M-13,-20 L-17,-32 L-8,-24Z M-4,-24 L-4,-36 L4,-25Z M5,-23 L12,-33 L13,-20Z", "url(#bright)",
                      width=1.3) if quality == 6 else "")
        fingers = "".join(box(x, -24 + abs(x + 1) * .25, 8.4, 17, "url(#gold)", 3, INK, 1.4) for x in (-15, -6, 3, 12))
        return (claws + fingers + path("M-17,-8 H21 L17,12 H-13Z", f"url(#{CLOTHS[quality]})")
                + path("M-25,-4 Q-27,8 -14,8 L-15,-6Z", "url(#gold)") + path("M-19,11 H22 L26,29 H-22Z", "url(#gold)")
                + line("M-20,19 H24", INK, 1.3)
                + disc(2, 2, 5, "url(#red)" if quality == 5 else "url(#jade)", width=1.3))
    return (path(
        "M-15,26 L-17,0 L-24,-8 Q-22,-15 -14,-10 L-11,-22 Q-7,-27 -4,-22 Q0,-28 4,-23 Q9,-26 "
        "11,-19 Q17,-20 17,-12 L15,26Z", f"url(#{CLOTHS[quality]})")
            + line("M-4,-22 V-8 M4,-23 V-8 M11,-19 L10,-7", INK, 1.5)
            + path("M-17,8 H16 V20 H-17Z", f"url(#{METALS[quality]})") + line("M-17,14 H16", INK, 1.2))


def worn_boots(quality):
    boot = (path("M-8,-24 H8 V8 Q20,10 22,20 V24 H-8Z", f"url(#{CLOTHS[quality]})")
            + path("M-9,20 H22 V26 H-9Z", "url(#wood)") + path("M-9,-24 H9 V-16 H-9Z", f"url(#{METALS[quality]})"))
    if quality >= 5:
        boot = (
            path("M-9,-26 L0,-32 L9,-26 V8 Q22,9 27,17 L23,25 H-9Z", f"url(#{CLOTHS[quality]})")
            + path("M-9,-26 L0,-32 L9,-26 L6,2 L0,9 L-6,2Z", "url(#gold)")
            + path("M-10,21 H25 V27 H-10Z", "url(#night)")
            + path("M12,10 Q22,10 27,17 L16,18Z", "url(#gold)", width=1.2) + disc(0, -18, 3, "url(#red)", width=1.1) +
            (path("M-9,-8 L-26,-16 L-19,-6 L-27,-1 L-17,2 L-9,4Z", "url(#bright)", width=1.3) if quality == 6 else ""))
    return at(-12, -3, boot, .9) + at(4, 3, boot, .95)


# Weapons for a single character class, by icon number.
CLASS_WEAPONS = {
    113: lambda: at(-19, 21, symbols.sword(64, "bright", "steel", "blue"), 1.05, 42) + "".join(
        at(x, y, symbols.drop("blue"), .2, 20) for x, y in ((-20, -14), (-6, -24), (16, 14), (4, 24))),
    123: lambda: at(-17, 18, bodies.weapon("sabre"), .84, -42),
    133: lambda: at(-12, 11, bodies.weapon("qin"), .86, -42)
}
# Functions for the pieces, by slot.
WORN = {
    1: worn_sword,
    2: worn_shield,
    3: worn_robe,
    4: worn_trousers,
    5: worn_hat,
    6: worn_shoulders,
    7: worn_belt,
    8: worn_necklace,
    9: worn_glove,
    10: worn_boots
}


def divine(piece, quality):
    """The icon of a divine piece, which glows."""
    rays = "".join(
        at(0, 0, path("M-3.4,-20 L0,-46 L3.4,-20Z", "#ffe9a8", "none", 0, 'opacity=".6"'), turn=turn)
        for turn in range(0, 360, 30))
    flames = "".join(
        at(x, y, symbols.flame("red" if quality < 6 else "gold"), size)
        for x, y, size in ((-24, 20, .52), (0, 24, .62), (24, 20, .52)))
    return thing(
        disc(0, 0, 27, "#ffd980", "none", 0, 'opacity=".5"') + rays + flames + at(0, -3, piece, .88),
        BACKGROUNDS[quality])


# --- Skills.


def skill(background, *parts):
    """The icon of a skill: `parts` on a disc of brushed ink with the tone `background`."""
    brush = (disc(38.5, 38.5, 31, COLOURS[background][1], "none") + oval(38.5, 26, 25, 14, COLOURS[background][0], .5)
             + line("M14,52 Q38,68 62,50", "#000", 5, 'opacity=".25"'))
    return plate(brush + "".join(parts), COLOURS[background][1], "#120a07")


LEAF = path("M-8,6 Q-6,-8 9,-7 Q6,7 -8,6Z", "url(#leaf)", width=1.4)
CLOUD = path("M-24,8 Q-26,-4 -14,-4 Q-12,-14 0,-12 Q12,-16 15,-4 Q26,-4 24,8Z", "url(#white)")
SKILLS = {
    1: lambda: skill("blue", at(20, 58, symbols.sword(58), 1, 42), at(24, 24, LEAF), at(54, 54, LEAF, 1, 70)),
    2: lambda: skill("night", at(38, 40, bodies.BURST, .85), at(38, 62, symbols.sword(60, "bright"), .95)),
    3: lambda: skill("jade", at(30, 54, CLOUD, .8), at(50, 44, CLOUD, .7), at(28, 30, CLOUD, .6),
                     line("M20,62 Q46,40 60,16", "#fff", 3, 'opacity=".7"')),
    4: lambda: skill("wood", path("M8,66 L30,26 L42,46 L52,32 L72,66Z", "url(#grey)"),
                     at(16, 22, bodies.weapon("sabre"), .78, 38)),
    5: lambda: skill(
        "orange", "".join(
            line(
                f"M{38 - w},{y} Q38,{y + w * .5} {38 + w},{y} Q{38 + w * .4},{y - w * .35} "
                f"{38 - w * .5},{y - w * .25}", "#ffe0a0", 5) for w, y in ((24, 22), (18, 35), (12, 47), (7, 57)))),
    6: lambda: skill("steel", at(38, 40, symbols.shield("orange"), .95), text(38, 46, 20, "铁", "#fff6d8", width=2)),
    7: lambda: skill("pink", at(28, 48, bodies.weapon("qin"), .82, -38), at(24, 22, bodies.PETALS, .7)),
    8: lambda: skill("purple", at(34, 38, bodies.SOUND_WAVES, 1.35)),
    9: lambda: skill("leaf", line("M38,64 Q36,40 42,18", "#324a1d", 4), at(28, 44, LEAF, 1.7, 80), at(
        50, 38, LEAF, 1.7), at(32, 26, LEAF, 1.4, 70), disc(43, 18, 6, "url(#pink)", width=1.4)),
    11: lambda: skill("grey", at(34, 46, bodies.ARROW, 1.1, -42), at(44, 52, bodies.ARROW, .9, -42),
                      at(27, 33, bodies.ARROW, .9, -42)),
    12: lambda: skill("orange", oval(38, 38, 36, 36, "url(#lamp)"), at(38, 40, symbols.palm(), 1.0)),
    13: lambda: skill(
        "red",
        line("M20,16 L34,62 M34,13 L46,62 M48,14 L58,58", INK, 8) + line("M20,16 L34,62 M34,13 L46,62 M48,14 L58,58",
                                                                         "#ffd9c8", 4)),
    14: lambda: skill("jade", at(38, 44, symbols.waves(), 1.0)),
    15: lambda: skill("night", at(38, 36, symbols.flame("jade"), 1.15), at(38, 46, symbols.skull(), .72)),
    10: lambda: skill("red", line("M10,54 Q38,76 68,44", "#ffe0a0", 7), line("M14,46 Q38,62 62,36", "#ffe0a0", 3),
                      at(34, 40, bodies.weapon("staff"), .74, -24)),
    21: lambda: skill("blue", path("M4,52 Q38,34 72,52 V72 H4Z", "#f4f8fb"), at(40, 30, symbols.feather(), .72), "".
                      join(oval(x, y, 3.4, 2, "#9fb6c6") for x, y in ((20, 56), (30, 61), (42, 57), (52, 62)))),
    22: lambda: skill(
        "orange",
        *(at(38.5, 62, symbols.sword(52, "bright", "gold", "red"), .92, turn) for turn in (-60, -36, -12, 12, 36, 60))),
    23: lambda: skill("wood", disc(38, 30, 15, "url(#bright)"), at(8, 48, bodies.weapon("sabre"), .9, 4),
                      path("M10,66 Q38,54 66,66", "none", "#f0a75a", 4)),
    24: lambda: skill(
        "red",
        *(at(
            x, 64,
            line("M0,0 V-50", INK, 4) + line("M0,0 V-50", GOLD, 2) + path("M0,-50 H17 L12,-41 L17,-32 H0Z",
                                                                          f"url(#{tone})", width=1.3), .9, turn)
          for x, tone, turn in ((18, "night", -16), (36, "orange", 0), (52, "night", 14)))),
    25: lambda: skill("leaf", path("M6,54 L24,20 L38,44 L48,28 L70,54Z", "url(#jade)"), at(
        38, 60, symbols.waves(), .62)),
    26: lambda: skill("orange", at(38, 38, bodies.BURST, .95), at(30, 48, bodies.weapon("qin"), .8, -38)),
    31: lambda: skill("leaf", at(26, 20, LEAF, 1.9, 12), at(50, 36, LEAF, 1.9, 62), at(28, 54, LEAF, 1.9, -24),
                      line("M12,40 Q38,30 64,58", "#fff", 2.4, 'opacity=".7"')),
    32: lambda: skill(
        "jade", "".join(
            line(f"M{x},8 Q{x + bend},36 {x + 4},66", "#1c4338", 3) + "".join(
                at(x + bend * .45, y, LEAF, .8, 70)
                for y in (22, 36, 50))
            for x, bend in ((20, 16), (37, 18), (54, 15)))),
    33: lambda: skill(
        "blue", "".join(
            line(f"M{a},{b} Q38,38 {76 - a},{76 - b}", "#e8fbff", width)
            for a, b, width in ((10, 14, 6), (14, 62, 6), (38, 6, 4), (6, 38, 4))), at(38, 38, bodies.BURST, .5)),
    34: lambda: skill("blue", at(38, 50, symbols.waves(), .92), at(26, 14, bodies.weapon("sabre"), .74, 58)),
    35: lambda: skill("red", at(38, 24, symbols.flame("orange"), .62), at(38, 44, symbols.eye(), 1.15)),
    36: lambda: skill(
        "red", "".join(
            at(38.5, 38.5, symbols.sword(32, "bright", "gold", "night"), .78, turn)
            for turn in range(0, 360, 45)), disc(38.5, 38.5, 7, "url(#red)")),
    37: lambda: skill(
        "night", "".join(
            line(f"M{17 + 7 * i},12 Q{17 + 7 * i + (i - 3)},38 {17 + 7 * i},66", "#f6e6b8", 1.8)
            for i in range(7)
            if i != 4), line("M45,12 Q52,26 62,22 M45,66 Q40,54 30,56", "#ffb070", 2.6), at(45, 38, bodies.BURST, .32)),
    38: lambda: skill("steel", disc(50, 24, 12, "url(#bright)"), at(36, 50, symbols.flute(), .85)),
    39: lambda: skill("pink", at(34, 42, jar("pink", "醉"), .82), at(52, 22, bodies.PETALS, .8)),
    40: lambda: skill("steel", line("M10,60 Q30,66 34,48 Q38,30 54,34 Q66,36 66,20", "url(#gold)", 9),
                      line("M10,60 Q30,66 34,48 Q38,30 54,34 Q66,36 66,20", "#7c4a16", 1.6),
                      at(28, 48, bodies.weapon("spear"), .66, -42)),
    41: lambda: skill(
        "grey",
        path(
            "M8,30 Q22,14 36,30 Q40,20 48,20 L60,24 L49,28 Q64,32 70,50 Q52,42 44,48 Q40,60 28,66 "
            "Q32,52 28,46 Q20,38 8,30Z", "url(#night)"), disc(47, 24, 1.8, "#f0503c", "none")),
    42: lambda: skill("jade", disc(54, 22, 9, "url(#bright)"), path("M6,66 L36,16 L70,66Z", "url(#grey)"),
                      path("M36,16 L25,35 L32,32 L37,38 L43,31 L47,35Z", "#fff", width=1.2)),
    43: lambda: skill("night", *(at(x, y, bodies.weapon("dagger"), .92, -34) for x, y in
                                 ((14, 34), (24, 52), (36, 66))), line("M8,26 L20,18 M4,46 L14,40", "#cfd8e0", 2)),
    44: lambda: skill("wood", at(38, 26, symbols.eye(), .8), line("M26,12 L48,40", "#8e2a1c", 4),
                      at(12, 54, bodies.weapon("sabre"), .82, 6)),
    45: lambda: skill("leaf", at(16, 50, bodies.weapon("needles"), 1.25, -38), at(54, 52, symbols.drop("leaf"), .62)),
    46: lambda: skill("jade", line("M20,64 Q4,40 26,34 Q50,30 44,50 Q40,62 56,60", INK, 14),
                      line("M20,64 Q4,40 26,34 Q50,30 44,50 Q40,62 56,60", "#6fc4b0", 10),
                      path("M20,38 Q16,16 38,12 L58,18 L44,23 L56,28 Q40,36 30,32Z", "url(#jade)"),
                      path("M30,14 L20,4 L36,11Z", "url(#bone)", width=1.2), disc(39, 18, 2.2, "#ffe27a"),
                      at(38, 62, symbols.waves(), .5)),
    47: lambda: skill(
        "purple", "".join(
            line(d, INK, 8) + line(d, "#f1e6c8", 5)
            for d in ("M38,66 L36,46", "M30,46 L16,34 L14,22", "M34,44 L28,22 L30,10", "M40,44 L44,20 L48,10",
                      "M44,48 L58,34 L64,24", "M44,54 L60,54 L68,46")), disc(38, 47, 9, "url(#bone)")),
    48: lambda: skill("orange", at(38, 34, bodies.BURST, .95), path("M12,64 L16,40 L30,30 L36,44 L32,66Z", "url(#grey)"
                                                                    ),
                      path("M66,64 L62,38 L48,28 L42,44 L46,66Z", "url(#grey)")),
    49: lambda: skill("white", oval(38.5, 38.5, 36, 36, "url(#lamp)", .7),
                      path("M38,12 Q58,12 58,36 Q57,60 38,66 Q19,60 18,36 Q18,12 38,12Z", "url(#white)"),
                      line("M25,36 Q30,39 35,36 M42,36 Q47,39 52,36", "#a39a8c", 2), disc(
                          38, 25, 3.4, "#c8452f", "none")),
}

# --- Heads of heroes and monsters.


def bust(figure, size, scale, background, x=0.0, y=94.0, is_round=False, behind="", before=""):
    """Returns a drawing of a figure's head and shoulders, and its gradients. The point (x, y) of the figure is in the
    middle of the drawing. `behind` and `before` are drawn behind and in front of the figure."""
    shown = {b.name for b in figure.bones if not b.hidden and b.name != "shadow" and "weapon" not in b.name}
    half = size / 2
    shape = (f'<circle cx="{half}" cy="{half}" r="{half - 1}"/>'
             if is_round else f'<rect x="3" y="3" width="{size - 6}" height="{size - 6}" rx="7"/>')
    defs = (
        f'<clipPath id="cut">{shape}</clipPath>'
        + radial_gradient("wall", COLOURS[background][0], COLOURS[background][1], COLOURS[background][2], at=(.5, .4)))
    person = at(half - x * scale, half + y * scale, assembled(figure, only=shown), scale / figure.scale)
    return f'<g clip-path="url(#cut)">{box(0, 0, size, size, "url(#wall)")}{behind}{person}{before}</g>', defs


def raised(weapon):
    """A raised weapon beside its owner's face, as large as an icon."""
    x, y, size, turn = {
        "sword": (64, 64, .9, -84),
        "sabre": (62, 66, .9, -84),
        "qin": (62, 46, .8, -80),
        "bamboo": (62, 58, .95, -78),
        "spear": (62, 66, .8, -82),
        "bow": (65, 50, .8, -10),
        "dagger": (62, 62, 1.2, -84),
        "hammer": (64, 66, .7, -84),
        "broom": (62, 62, .8, -82)
    }[weapon]
    return at(x, y, bodies.weapon(weapon), size, turn)


# Rays of light behind a head.
LIGHT = "".join(f'<path d="M0,0 L-5,-60 H5Z" transform="translate(38,34) rotate({turn})" fill="#ffe9a8" opacity=".45"/>'
                for turn in range(0, 360, 30))


def head(figure, background, weapon="", light=""):
    """A square icon of a head. `weapon` is shown beside the head, and `light` behind it."""
    is_beast = any(bone.name == "jaw" for bone in figure.bones)
    if is_beast:
        scale, x, y = 1.0, 46, 62
    else:
        scale, x, y = 1.4, 6 if weapon else 2, 94
    return framed(*bust(figure, SIZE, scale, background, x, y, behind=light, before=raised(weapon) if weapon else ""))


def framed(body, defs):
    return svg(SIZE, SIZE, box(1, 1, 75, 75, INK, 9) + body + box(3, 3, 71, 71, "none", 7, GOLD_DARK, 1.4), defs)


def portrait(figure, background, weapon="", light=""):
    """The same as head(), but round."""
    body, defs = bust(figure, 78, 1.5, background, 8 if weapon else 2, 93, is_round=True, behind=light,
                      before=at(-7, 2, raised(weapon)) if weapon else "")
    return svg(78, 78, body, defs)


# Tones behind the lead heroes, by character class.
CLASS_BACKGROUNDS = {1: "blue", 2: "red", 3: "pink"}


def man_or_woman(character_class, is_woman):
    """Returns the figure of a lead hero as a man or as a woman."""
    has_beard = character_class == 2 and not is_woman
    return figures.person(replace(figures.HEROES[character_class], woman=is_woman, beard=has_beard))


def role(character_class, is_woman):
    """A lead hero for the choice between man and woman, 170 x 170."""
    body, defs = bust(man_or_woman(character_class, is_woman), 170, 3.2, CLASS_BACKGROUNDS[character_class], 2, 93,
                      is_round=True)
    return svg(170, 170, body, defs)


def face(character_class, is_woman):
    """The head of a player whose equipment is unknown."""
    return framed(*bust(man_or_woman(character_class, is_woman), SIZE, 1.6, CLASS_BACKGROUNDS[character_class], 1, 98))


def candidate(character_class, chosen):
    """A lead hero for the creation of a role, 108 x 108. He is bright if he is chosen, otherwise dark."""
    body, defs = bust(figures.hero(character_class, 0), 92, 1.75, CLASS_BACKGROUNDS[character_class], 2, 93,
                      is_round=True)
    rim = "url(#gold)" if chosen else "url(#grey)"
    light = oval(54, 54, 54, 54, "url(#lamp)", .9) if chosen else ""
    veil = "" if chosen else disc(54, 54, 45, "#120a10", "none", extra='opacity=".62"')
    return svg(108, 108,
               light + disc(54, 54, 49, rim, INK, 2) + at(8, 8, body) + disc(54, 54, 45.5, "none", INK, 1.6) + veil,
               defs)


def partner_card(icon, wall=("#c08a54", "#7a5030", "#33201a")):
    """A partner in the list on the battle page, 76 x 104. `wall` contains the colours behind him, from the middle
    outwards."""
    figure = figures.partner(icon)
    defs = (radial_gradient("wall", *wall, at=(.5, .4))
            + '<clipPath id="cut"><rect x="3" y="3" width="70" height="98" rx="6"/></clipPath>')
    body = box(0, 0, 76, 104, "url(#wall)") + at(34, 128, assembled(figure), 1.06 / figure.scale)
    return svg(
        76, 104,
        box(1, 1, 74, 102, INK, 8) + f'<g clip-path="url(#cut)">{body}</g>' + box(3, 3, 70, 98, "none", 6, GOLD, 1.4),
        defs)


def stars(count):
    """Stars at the corner of a piece, 22 x 22 each."""
    points = " ".join(f"{r * math.sin(a):.1f},{-r * math.cos(a):.1f}" for r, a in [((10, 4.6)[i % 2], i * math.pi / 5)
                                                                                   for i in range(10)])
    star = path(f"M{points}Z", "url(#bright)", width=1.4)
    return svg(22 * count, 22, "".join(at(22 * i + 11, 11.5, star) for i in range(count)))


def attribute(symbol):
    """The symbol in front of a property, 20 x 20."""
    return svg(20, 20, at(10, 10, symbol, .31))


ATTRIBUTES = {
    "waigong": lambda: symbols.fist(),
    "shenfa": lambda: symbols.feather(),
    "neigong": lambda: symbols.taiji(),
    "qixue": lambda: symbols.drop("red"),
    "shengmingzhi": lambda: symbols.heart(),
    "zhenqi": lambda: symbols.flame("blue"),
    "shanghai": lambda: symbols.crossed_swords(),
    "hujia": lambda: symbols.shield("blue"),
    "wukang": lambda: symbols.shield("wood"),
    "fakang": lambda: symbols.shield("purple"),
    "baoji": lambda: symbols.bolt(),
    "shanbi": lambda: symbols.waves()
}


def mount(beast, sky, land):
    """A mount in front of mountains, 164 x 164. `sky` and `land` contain colours from top to bottom."""
    defs, ranges = scenery.hills(164, ((112, 52, 3, land[0], land[1]), (156, 26, 8, land[1], land[2])))
    view = (box(0, 0, 164, 164, "url(#sky)") + disc(124, 38, 15, "#fff1c4", "none", extra='opacity=".8"') + ranges[0]
            + scenery.clouds(164, 92, 4, "#fff", .5) + at(84, 96, beast, 1.85) + ranges[1]
            + scenery.clouds(164, 142, 9, "#fff", .5))
    return svg(
        164, 164, f'<g clip-path="url(#cut)">{view}</g>' + box(1.5, 1.5, 161, 161, "none", 9, INK, 3)
        + box(3.5, 3.5, 157, 157, "none", 7, GOLD_DARK, 1.4), defs + vertical_gradient("sky", *sky)
        + '<clipPath id="cut"><rect x="2" y="2" width="160" height="160" rx="9"/></clipPath>')


def hero_pictures():
    """Returns the functions that draw the heads and portraits of all heroes, by file."""
    pictures = {}

    def add(icon, background, make_figure, *arguments, weapon="", light=""):
        for folder, draw in (("a", head), ("e", portrait)):
            pictures[f"texture/wuj/{folder}/wj_{folder}_{icon:04}.png"] = (
                lambda draw=draw: draw(make_figure(*arguments), background, weapon, light))

    for character_class, looks in figures.HEROES.items():
        for rebirths, background in enumerate(("jade", "blue", "purple")):
            icon = character_class + 100 * rebirths
            add(icon, background, figures.hero, character_class, rebirths)
            # After a breakthrough, a hero raises his weapon. After the second one, he also shines.
            add(icon + 3, "purple", figures.hero, character_class, rebirths, weapon=looks.weapon)
            add(icon + 6, "red", figures.hero, character_class, rebirths, weapon=looks.weapon, light=LIGHT)
    for icon, (_, looks, _) in figures.PARTNERS.items():
        add(icon, "orange", figures.partner, icon)
        add(icon + 10, "purple", figures.partner, icon, weapon=looks.weapon)  # after a breakthrough
    return pictures


PICTURES = {
    **{
        f"texture/picture/attribute_tubiao_{name}.png": lambda symbol=symbol: attribute(symbol())
        for name, symbol in ATTRIBUTES.items()
    },
    "texture/picture/qilin_bg.png": lambda: mount(symbols.kirin(), ("#e8a860", "#f6dca8"),
                                                  ("#8a5c48", "#5e3f38", "#3a2628")),
    "texture/picture/shendiao_bg.png": lambda: mount(symbols.eagle(), ("#6f9cc4", "#d8e6ea"),
                                                     ("#6a86a0", "#475f78", "#2c3c50")),
    "texture/picture/qilin_icon.png": lambda: thing(symbols.kirin(), "#7a5a2c"),
    **{f"texture/kit/missing_{slot}.png": partial(empty_slot, slot)
       for slot in WORN},
    "texture/picture/shendiao_icon.png": lambda: thing(symbols.eagle(), "#3f5f86"),
    **{f"texture/picture/quality_{name}.png": partial(frame, name)
       for name in FRAMES.values()},
    **{
        f"texture/pic/pic_pingzhi_{colour}.png": partial(frame, name)
        for colour, name in zip(("bai", "lv", "lan", "zi", "cheng", "jin"), FRAMES.values())
    },
    **{f"texture/picture/pic_tubiao_star{n}.png": partial(stars, n)
       for n in (1, 2, 3)},
    **{f"texture/daoj/dj_{n:04}.png": draw
       for n, draw in ITEMS.items()},
    # The icon number is slot x 100 + quality. For divine pieces, it is higher by 10.
    **{
        f"texture/zhuangb/zb_{slot * 100 + quality:05}.png": lambda draw=draw, quality=quality: thing(
            draw(quality), BACKGROUNDS[quality])
        for slot, draw in WORN.items() for quality in BACKGROUNDS
    },
    **{
        f"texture/zhuangb/zb_{slot * 100 + 10 + quality:05}.png": lambda draw=draw, quality=quality: divine(
            draw(quality), quality)
        for slot, draw in WORN.items() for quality in (4, 5, 6)
    },
    **{
        f"texture/zhuangb/zb_{icon:05}.png": lambda draw=draw: thing(draw(), BACKGROUNDS[3])
        for icon, draw in CLASS_WEAPONS.items()
    },
    **{f"texture/jin/jn_{icon:05}.png": draw
       for icon, draw in SKILLS.items()},
    **{
        f"texture/guaiw/guaiw_head/gw_{model:04}.png": lambda model=model: head(
            figures.monster(model), "red" if model in figures.BOSSES else "grey")
        for model in figures.MONSTERS
    },
    **hero_pictures(),
    **{
        f"texture/wuj/d/wj_d_{2 * character_class - 1 + is_woman:04}.png": partial(face, character_class, is_woman)
        for character_class in figures.HEROES for is_woman in (False, True)
    },
    **{
        f"texture/zhuj/role_{character_class + 3 * is_woman}.png": partial(role, character_class, is_woman)
        for character_class in figures.HEROES for is_woman in (False, True)
    },
    **{f"texture/wuj/d/pic_role_battle_{icon:04}.png": partial(partner_card, icon)
       for icon in figures.PARTNERS},
    # After a breakthrough, the icon number is higher by ten.
    **{
        f"texture/wuj/d/pic_role_battle_{icon + 10:04}.png": partial(partner_card, icon, COLOURS["purple"])
        for icon in figures.PARTNERS
    },
    **{
        f"texture/picture/icon_hero_{character_class - 1}_{name}.png": partial(candidate, character_class, chosen)
        for character_class in figures.HEROES for name, chosen in (("light", True), ("darkness", False))
    },
}
