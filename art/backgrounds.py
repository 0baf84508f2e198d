"""Backgrounds of the pages. Each area of the game has its own one, so that players recognise the area.

The details are in the upper third, between the currency bar and the panel. The part below is dark and has no details.
"""
import symbols
from scenery import *
from scenes import HEIGHT, WIDTH, scene

FLOOR = 300  # y at which the walls end; panels cover the part below


def lower_shadow(colour):
    """Returns a shadow over the lower part of the picture, which panels cover, and the shadow's gradient."""
    return box(0, 0, WIDTH, HEIGHT, "url(#quiet)"), vertical_gradient("quiet", (0, colour, 0), (.3, colour, 0),
                                                                      (.5, colour, .72), (1, colour, .96))


def room(body, wall, floor, light="#ffb35a", front=""):
    """An interior: a wall, a beam below the ceiling, and a wooden floor. `wall` and `floor` contain the colours from
    top to bottom, and `light` is the colour of the lamplight. `front` is drawn last, without the shadow."""
    shadow, defs = lower_shadow(floor[1])
    defs += (vertical_gradient("wall", *wall) + vertical_gradient("floor", *floor)
             + radial_gradient("warm", (0, light, .42), (1, light, 0)))
    boards = "".join(
        f"M{240 + (x - 240) * .8:.0f},{FLOOR} L{240 + (x - 240) * 2.6:.0f},{HEIGHT} " for x in range(0, 481, 40))
    return scene([
        box(0, 0, WIDTH, FLOOR, "url(#wall)"),
        box(0, FLOOR, WIDTH, HEIGHT - FLOOR, "url(#floor)"),
        line(boards, INK, 2, 'opacity=".6"'),
        line(f"M0,{FLOOR} H480", INK, 5),
        line(f"M0,{FLOOR - 4} H480", GOLD_DARK, 2),
        oval(240, 210, 280, 190, "url(#warm)"), *body,
        box(0, 70, WIDTH, 26, "url(#wood)", stroke=INK, width=2),
        line("M0,76 H480 M0,91 H480", GOLD_DARK, 1.6), shadow, front
    ], defs)


def yard(body, sky, ranges, ground, more_defs=""):
    """An exterior. `sky` and `ground` contain the colours from top to bottom, and `ranges` the mountains: see
    hills()."""
    shadow, defs = lower_shadow(ground[1])
    hill_defs, hill_parts = hills(WIDTH, ranges)
    defs += hill_defs + vertical_gradient("sky", *sky) + vertical_gradient("ground", *ground) + more_defs
    return scene([
        box(0, 0, WIDTH, HEIGHT, "url(#sky)"), *hill_parts,
        box(0, FLOOR, WIDTH, HEIGHT - FLOOR, "url(#ground)"), *body, shadow
    ], defs)


def banner(tone, symbol, height=110, width=46):
    """A banner that hangs from (0, 0)."""
    w = width / 2
    return (path(f"M{-w},0 H{w} V{height} L0,{height - 16} L{-w},{height}Z", f"url(#{tone})", INK, 2)
            + line(f"M{-w + 5},0 V{height - 7} L0,{height - 22} L{w - 5},{height - 7} V0", GOLD, 1.6)
            + at(0, height * .42, symbol, .52) + box(-w - 6, -4, width + 12, 7, "url(#gold)", 2, INK, 1.4))


def pillar(x):
    """A red pillar in front of the wall of a room."""
    return (box(x - 17, 60, 34, FLOOR - 40, "#8b2c1d", stroke=INK, width=2)
            + box(x - 13, 60, 7, FLOOR - 40, "#fff", extra='opacity=".14"')
            + box(x - 22, FLOOR + 14, 44, 16, "#5d5049", 3, INK, 2)
            + box(x - 20, 108, 40, 10, "url(#gold)", 2, INK, 1.4))


def map_room():
    """The background of the campaign: mountains, a winding road, and flags."""
    flag = line("M0,0 V-46", INK, 3.4) + path("M1,-46 Q18,-52 32,-42 Q18,-36 1,-26Z", "url(#red)", INK, 1.8)
    road = "M200,420 Q330,352 250,322 Q170,300 240,276 Q300,258 262,240"
    return yard(
        sky=((0, "#5a3a4a"), (.14, "#b9684a"), (.3, "#f6c88a")), ranges=[(230, 120, 21, "#8a4f44", "#dc9a66"),
                                                                         (280, 90, 34, "#5c3432", "#a8684c")],
        ground=("#6f5534", "#1c130d"), body=[
            line(road, "#3a2416", 26),
            line(road, "#c79a5e", 19),
            line(road, "#e6c084", 5, 'opacity=".6"'),
            at(262, 240, house(86, 2, "night", "red", floor_height=18, bays=3, base=8)),
            at(150, 306, flag),
            at(330, 330, flag, 1.2),
            at(60, 330, pine(120, 3, "#24181a", "#6a4030")),
            at(430, 326, pine(140, 6, "#24181a", "#6a4030")),
            birds(120, 130)
        ])


def training_yard():
    """The background of the heroes' pages: training posts, a rack of weapons, and a wall."""
    dummy = (line("M0,0 V-92", INK, 17) + line("M0,0 V-92", "#a97c48", 12)
             + line("M-30,-62 L30,-70 M-26,-40 L26,-34", INK, 10)
             + line("M-30,-62 L30,-70 M-26,-40 L26,-34", "#c99a60", 6) + oval(0, -98, 12, 13, "#c99a60")
             + line("M-8,-78 H8 M-8,-24 H8", "#7a2417", 5))
    rack = (box(-58, -56, 116, 7, "#7a4a28", 2, INK, 2) + box(-58, -14, 116, 7, "#7a4a28", 2, INK, 2)
            + "".join(at(x, -26, symbols.sword(), 1.1, t) for x, t in ((-40, 6), (-14, -4), (14, 5), (40, -6)))
            + line("M-54,0 V-70 M54,0 V-70", INK, 8) + line("M-54,0 V-70 M54,0 V-70", "#8a5a32", 4.4))
    wall = (box(0, 214, WIDTH, 88, "#c9b28c", stroke=INK, width=2) + at(240, 222, roof(540, 34, "night", 24))
            + box(186, 226, 108, 76, "#5a2312", 3, INK, 2) + line("M240,226 V302", INK, 3) + disc(228, 268, 4, GOLD)
            + disc(252, 268, 4, GOLD))
    return yard(
        sky=((0, "#33445e"), (.16, "#8a90a0"), (.32, "#f3dcae")), ranges=[(220, 100, 51, "#5d6a72", "#b9b29a")],
        ground=("#a58a64", "#231911"), body=[
            wall,
            at(240, 226, house(150, 1, "night", "red", floor_height=26, bays=5, base=4)),
            at(64, 344, dummy, 1.1),
            at(134, 336, dummy, .9),
            at(404, 346, rack, 1.05),
            at(330, 150, lantern(1)),
            at(150, 150, lantern(1)),
            birds(380, 130)
        ])


def forge():
    """The background of the equipment's pages: a furnace, an anvil, and finished pieces."""
    furnace = (path("M-86,0 L-74,-104 Q0,-150 74,-104 L86,0Z", "#5d5049", INK, 3)
               + line("M-80,-52 H80 M-76,-84 H76 M-40,-52 V0 M40,-52 V0 M0,-52 V-84", "#3a302b", 3)
               + path("M-38,0 V-34 Q0,-72 38,-34 V0Z", "#2a0f08", INK, 3) + oval(0, -18, 60, 50, "url(#lamp)")
               + at(0, -20, symbols.flame(), 1.05))
    anvil = (path("M-44,-34 H34 L52,-26 H30 L16,-12 V-4 H26 V6 H-26 V-4 H-16 V-14 L-34,-22Z", "url(#steel)", INK, 2.6)
             + box(-30, 6, 60, 18, "#7a4a28", 3, INK, 2))
    finished_pieces = ("".join(at(x, 136, symbols.sword(), 1.15, 180 + t) for x, t in ((62, 4), (96, -3), (130, 5)))
                       + at(366, 142, symbols.shield(), 1.25) + at(426, 142, symbols.shield("red"), 1.05))
    return room(
        wall=("#3b2a24", "#5a3a2a"), floor=("#4a2c1c", "#170d09"), light="#ff7a2c", body=[
            at(240, 316, furnace, 1.12),
            at(94, 330, anvil, 1.1), finished_pieces,
            at(392, 322, symbols.cauldron(), 1.25)
        ])


def study():
    """The background of the skills' pages: bookshelves, a scroll on the wall, and a lamp."""
    rng = random.Random(4)

    def shelf(x):
        rows = "".join(books(x + 6, y, (28, 34, 38), rng, 1.2) for y in (166, 220, 274))
        return (box(x, 112, 130, 180, "#2b1a12", 3, INK, 3) + rows
                + "".join(box(x, y, 130, 6, "#7a4a28", 1, INK, 1.4) for y in (166, 220, 274)))

    hanging = (box(-46, 0, 92, 150, "#f3e8cb", 2, INK, 2) + box(-52, -6, 104, 9, "url(#gold)", 3, INK, 1.4)
               + box(-52, 148, 104, 9, "url(#gold)", 3, INK, 1.4) + text(0, 70, 58, "武", INK, outline="none", width=0)
               + text(0, 130, 44, "道", INK, outline="none", width=0))
    return room(
        wall=("#4a3226", "#6a4630"), floor=("#4a3020", "#160d09"),
        body=[shelf(14),
              shelf(336),
              at(240, 112, hanging),
              at(170, 96, lantern(1.2)),
              at(310, 96, lantern(1.2))])


def guild_hall():
    """The background of the guild's pages: a hall with banners between two pillars."""
    return room(
        wall=("#2c1a2c", "#7a3a34"), floor=("#5a2a1e", "#180b0a"), body=[
            at(240, FLOOR + 4, house(210, 1, "night", "red", floor_height=44, bays=5, base=10)),
            pillar(40),
            pillar(440),
            at(110, 96, banner("red", symbols.crown())),
            at(370, 96, banner("blue", symbols.shield())),
            at(172, 96, lantern(1.2)),
            at(308, 96, lantern(1.2))
        ])


def arena():
    """The background of the arena: a stage with banners and drums."""
    drum = (oval(0, 2, 34, 9, INK, .5) + path("M-32,-44 Q-42,-20 -32,0 H32 Q42,-20 32,-44Z", "url(#red)", INK, 2.4)
            + '<ellipse cx="0" cy="-44" rx="32" ry="9" fill="#f3e8cb" stroke="#17100c" stroke-width="2.2"/>'
            + line("M-35,-36 H35 M-35,-8 H35", GOLD, 2))
    stage = (path("M96,318 H384 L420,352 H60Z", "#b9976a", INK, 3) + box(60, 352, 360, 24, "#7a4a28", 2, INK, 3)
             + at(240, 334, f'<g transform="scale(1,.3)">{symbols.taiji("#8a6a44", "#d9bd8c")}</g>', 1.9))
    return yard(
        sky=((0, "#1c1630"), (.16, "#6a3040"), (.34, "#f09a5a")), ranges=[(250, 110, 61, "#4a2632", "#a85a48"),
                                                                          (290, 60, 72, "#2c161e", "#6a3430")],
        ground=("#7a5436", "#1a0f0c"), body=[
            stage,
            at(240, 250, symbols.crossed_swords(), 2),
            at(60, 176, banner("red", symbols.fist(), 120)),
            at(420, 176, banner("blue", symbols.sword(), 120)),
            at(44, 372, drum, 1.1),
            at(436, 372, drum, 1.1)
        ])


def market():
    """The background of the shops: two stalls in the evening."""

    def stall(tone, *goods):
        awning = "".join(
            path(f"M{-60 + i * 24},-92 h24 l4,30 q-14,12 -28,0Z", f"url(#{tone})" if i % 2 else "#f3e8cb", INK, 1.8)
            for i in range(5))
        return (line("M-54,0 V-80 M54,0 V-80", INK, 7) + line("M-54,0 V-80 M54,0 V-80", "#8a5a32", 4)
                + box(-62, -34, 124, 34, "#7a4a28", 3, INK, 2.4)
                + "".join(at(-38 + i * 38, -46, thing, .52) for i, thing in enumerate(goods)) + awning)

    lanterns = "".join(at(x, 108 + 10 * math.sin(x / 40), lantern(.9)) for x in range(36, 470, 68))
    return yard(
        sky=((0, "#171430"), (.2, "#4a3050"), (.36, "#c87850")), ranges=[(260, 70, 81, "#33203a", "#7a4a50")],
        ground=("#6a4a36", "#170e0c"), body=[
            at(240, 300, house(170, 2, "night", "red", floor_height=26, bays=5, base=8), .9),
            line("M0,112 Q240,132 480,108", INK, 2), lanterns,
            at(92, 350, stall("red", symbols.gift(), symbols.coins(), symbols.drop()), 1.15),
            at(386, 350, stall("jade", symbols.manual(), symbols.ingots(), symbols.bag()), 1.15)
        ])


def festival():
    """The background of the events: fireworks and flying lanterns."""
    rng = random.Random(9)

    def firework(x, y, r, colour):
        rays = ""
        for i in range(16):
            dx, dy = math.cos(i * math.pi / 8) * r, math.sin(i * math.pi / 8) * r
            rays += line(f"M{x + dx * .35:.1f},{y + dy * .35:.1f} L{x + dx:.1f},{y + dy:.1f}", colour, 2.4,
                         'opacity=".85"')
            rays += disc(round(x + dx * 1.15, 1), round(y + dy * 1.15, 1), 2, colour, "none")
        return rays

    sky_lanterns = "".join(
        at(rng.randint(20, 460), rng.randint(110, 270), lantern(rng.uniform(.45, .95))) for _ in range(16))
    return yard(
        sky=((0, "#120e26"), (.2, "#3a2450"), (.38, "#a8505a")), ranges=[(270, 60, 91, "#2a1836", "#7a3a4c")],
        ground=("#6a3a34", "#170b0e"), body=[
            stars(WIDTH, 240, 50),
            firework(110, 160, 44, "#ffcf5a"),
            firework(372, 140, 54, "#ff8a70"),
            firework(250, 124, 30, "#9ad8ff"), sky_lanterns,
            at(240, 320, house(190, 2, "night", "red", floor_height=28, bays=5, base=10)),
            at(52, 350, symbols.gift(), 1.3),
            at(430, 350, symbols.gift(), 1.3)
        ])


def lair():
    """The background of the world boss: a glowing cave."""
    rock = "".join(
        path(f"M{x},60 L{x + w / 2},{h} L{x + w},60Z", "#241a24", INK, 2)
        for x, w, h in ((0, 60, 210), (52, 44, 150), (110, 36, 124), (330, 40, 132), (376, 50, 170), (420, 62, 226)))
    return yard(
        sky=((0, "#0e0a14"), (.3, "#3a141c"), (.42, "#7a2418")), ranges=[(290, 50, 19, "#1a1018", "#4a1a1c")],
        ground=("#3a1a18", "#100808"), more_defs=radial_gradient("ember", (0, "#ff6a2c", .75), (.6, "#c8321e", .35),
                                                                 (1, "#8e2a1c", 0)), body=[
                                                                     oval(240, 220, 210, 150, "url(#ember)"), rock,
                                                                     at(60, 350, symbols.skull(), 1.1),
                                                                     at(420, 356, symbols.skull(), .9, 12),
                                                                     at(120, 352, symbols.flame(), .9),
                                                                     at(360, 352, symbols.flame("red"), .9)
                                                                 ])


PICTURES = {
    f"texture/kit/ground_{name}.png": draw
    for name, draw in {
        "campaign": map_room,
        "heroes": training_yard,
        "equipment": forge,
        "skills": study,
        "guild": guild_hall,
        "arena": arena,
        "shop": market,
        "events": festival,
        "boss": lair
    }.items()
}
