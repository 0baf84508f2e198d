"""The buttons of the hub: round ones at the edges, houses on the terraces, and the names of the houses."""
from functools import partial

import bodies
import scenery
import symbols
from animations import turns
from figures import files
from kit import ribbon
from skeletons import Bone, Figure, Key
from style import *


def medal(symbol, tone, size=56, locked=False, scale=.66):
    """A round button: a symbol on a lacquered disc. `locked` is for a function that the player can't use yet."""
    half = size / 2
    rim, face = ("url(#grey)", "url(#night)") if locked else ("url(#gold)", f"url(#{tone})")
    body = (disc(0, 1.5, 26, INK, "none", extra='opacity=".55"') + disc(0, 0, 25.4, rim, INK, 1.4)
            + disc(0, 0, 21.4, face, INK, 1) + oval(0, -10, 16, 9, "#fff", .16)
            + at(0, 0, symbol, scale, opacity=.45 if locked else 1))
    if locked:
        body += at(13, 13, symbols.lock(), .42)
    return svg(size, size, at(half, half - .5, body, size / 56))


def recharge():
    """The button for recharges, 224 x 95."""
    return svg(
        224, 95,
        path("M14,24 H210 L200,50 L210,76 H14 L24,50Z", "#000", "none", 0, 'opacity=".4" transform="translate(0,4)"')
        + path("M14,24 H210 L200,50 L210,76 H14 L24,50Z", "url(#red)", INK, 2)
        + line("M21,29 H202 L194,50 L202,71 H21 L30,50Z", GOLD, 1.8) + oval(52, 48, 50, 40, "url(#lamp)", .8)
        + at(52, 49, symbols.ingots(), 1.15) + text(142, 61, 34, "充值", "url(#bright)", width=5))


def live_broadcasts():
    """The button for live broadcasts."""
    return svg(
        56, 80,
        at(
            28, 28,
            disc(0, 1.5, 26, INK, "none", extra='opacity=".55"') + disc(0, 0, 25.4, "url(#gold)")
            + disc(0, 0, 21.4, "url(#blue)") + at(0, 0, symbols.camera(), .66)) + bold(28, 72, 15, "直播", "#f7f7cc"))


def panel_toggle(opened=False):
    """The button that opens and closes the panels."""
    cross = "M-9,-9 L9,9 M9,-9 L-9,9" if opened else "M-11,-8 H11 M-11,0 H11 M-11,8 H11"
    return svg(
        66, 66,
        at(
            33, 32,
            disc(0, 2, 31, INK, "none", extra='opacity=".55"') + disc(0, 0, 30, "url(#gold)", INK, 1.6)
            + disc(0, 0, 25, "url(#red)", INK, 1.2) + disc(0, 0, 21, "none", GOLD, 1, 'opacity=".7"')
            + line(cross, INK, 8) + line(cross, GOLD_LIGHT, 4.2)))


def pointer(up):
    """An arrow between panel_toggle() and an open panel. It points up or to the left."""
    shape = "M0,-10 L11,8 L0,3 L-11,8Z"
    return svg(28, 28, at(14, 14, path(shape, "url(#gold)", INK, 1.6), turn=0 if up else -90))


def building(w, h, *parts):
    """Returns the picture of a house, with a shadow on the ground."""
    return svg(w, h,
               oval(w / 2, h - 12, w * .47, 11, "#000", .45, 'filter="url(#soft)"') + "".join(parts), scenery.WINDOW)


def guild_hall():
    w, h = 220, 150
    wing = scenery.house(92, 1, "night", "red", floor_height=26, bays=3, base=8)
    banners = "".join(
        at(
            x, 136,
            line("M0,0 V-62", INK, 4) + line("M0,0 V-62", GOLD_DARK, 2)
            + path("M0,-60 H20 V-26 L10,-32 L0,-26Z", "url(#red)", INK, 1.2) + text(10, -41, 14, "帮", width=1.5))
        for x in (64, 137))
    return building(w, h, at(46, 136, wing), at(174, 136, wing),
                    at(110, 141, scenery.house(150, 2, "night", "red", floor_height=30, bays=5, base=13)), banners,
                    oval(110, 118, 70, 32, "url(#lamp)", .4))


def arena():
    """The arena: a stage with drums and crossed swords."""
    w, h = 150, 118
    drum = (path("M-11,-14 H11 V14 H-11Z", "url(#red)", INK, 1.4)
            + oval(0, -14, 11, 5, "#f3e6c4", 1, 'stroke="#17100c" stroke-width="1.4"')
            + line("M-11,-7 H11 M-11,9 H11", GOLD, 1.6))
    stage = (path("M12,78 L34,62 H116 L138,78 V98 H12Z", "url(#wood)", INK, 2)
             + path("M12,78 L34,62 H116 L138,78Z", "#a07850", INK, 1.6)
             + path("M44,66 H106 L118,75 H32Z", "url(#red)", GOLD, 1.2)
             + line("M12,86 H138 M12,92 H138", "#120a07", 1.4) + box(60, 80, 30, 18, "#7d7168", 1, INK, 1.2)
             + line("M60,86 H90 M60,92 H90", INK, 1))
    posts = "".join(box(x, 20, 6, 56, "url(#red)", 1, INK, 1.4) for x in (30, 114))
    gate = (box(20, 22, 110, 8, "url(#night)", 3, INK, 1.4)
            + path("M10,14 Q75,4 140,14 L132,22 H18Z", "url(#night)", INK, 1.6)
            + line("M10,14 Q75,4 140,14", GOLD, 1.8) + at(75, 44, symbols.crossed_swords(), .62))
    return building(w, h, posts, gate, stage, at(26, 70, drum), at(124, 70, drum))


def noble_house():
    w, h = 150, 138
    return building(w, h, at(75, 128, scenery.house(118, 3, "purple", "wood", floor_height=22, bays=3, base=12)),
                    at(22, 128, scenery.pine(62, 5, "#26301c", "#7d8a3e")), oval(75, 110, 54, 30, "url(#lamp)", .4))


def awning(x, y, stripe_width, height):
    """The awning of a shop, with six stripes."""
    stripes = ""
    for i in range(6):
        stripes += path(
            f"M{x + i * stripe_width:.1f},{y} h{stripe_width} l{(i - 2.5) * 2:.1f},{height} q-8,6 -{stripe_width},0Z",
            "url(#red)" if i % 2 else "#f3e6c4", INK, 1.2)
    return stripes


def shop():
    w, h = 140, 112
    stripes = awning(24, 56, 15.4, 18)
    goods = (box(18, 84, 104, 16, "url(#wood)", 2, INK, 1.5) + at(34, 79, symbols.bag(), .34)
             + at(56, 80, symbols.ingot(), .34) + at(78, 78, symbols.drop("blue"), .32)
             + at(102, 80, symbols.gift(), .32))
    return building(
        w, h, at(70, 102, scenery.house(112, 1, "jade", "wood", floor_height=46, bays=3, base=6)), stripes, goods,
        at(
            118, 30,
            line("M0,0 V34", INK, 3) + path("M-9,2 H9 V30 H-9Z", "url(#paper)", INK, 1.3)
            + text(0, 23, 16, "商", "#8e2a1c", width=0)))


def forge():
    w, h = 140, 116
    return building(
        w, h, box(92, 30, 18, 40, "#5f544f", 1, INK, 1.6),
        at(66, 106, scenery.house(112, 1, "night", "wood", floor_height=40, bays=3, base=8)),
        oval(60, 84, 44, 36, "url(#lamp)"), at(58, 84, symbols.cauldron(), .74),
        at(100, 99, path("M-16,-9 H14 Q20,-9 24,-14 V-3 H8 L10,6 H-10 L-8,-3 H-16Z", "url(#steel)", INK, 1.6)))


def swinging_lantern():
    """The animated figure of a lantern that hangs from (0, 0) and swings in the wind."""
    bones = [
        Bone("light", picture=oval(0, 17, 34, 34, "url(#lamp)")),
        Bone("lantern", picture=scenery.lantern(1, glow=False))
    ]
    swing = 3.2, {
        "lantern": turns((0, -7), (.5, 7), (1, -7)),
        "light": [
            Key(0, 0, (2, 0), fade=170),
            Key(.2, 0, (1, 0), (1.15, 1.15)),
            Key(.5, 0, (-2, 0), fade=190),
            Key(.7, 0, (-1, 0), (1.1, 1.1)),
            Key(1, 0, (2, 0), fade=170)
        ]
    }
    return Figure(bones, {"animation": swing})


def embers():
    """The glow under the cauldron of the forge."""
    return svg(
        60, 34,
        oval(30, 20, 29, 13, "url(#lamp)")
        + "".join(at(x, 31, symbols.flame(), size) for x, size in ((14, .3), (24, .42), (36, .42), (46, .3))))


# Houses by file, with their names.
BUILDINGS = {
    "guild": (guild_hall, "帮派"),
    "arena": (arena, "论剑"),
    "noble": (noble_house, "名门"),
    "shop": (shop, "商城"),
    "forge": (forge, "熔炼")
}

# Round buttons by file: symbol, tone, size, and whether the function is locked.
MEDALS = {
    "btn_xingxi": (symbols.fighter, "blue", 56, False),
    "btn_youjian": (symbols.envelope, "blue", 56, False),
    "btn_gonggao": (symbols.scroll, "jade", 56, False),
    "btn_libao": (symbols.gift, "jade", 56, False),
    "btn_bangzhu": (symbols.question, "wood", 56, False),
    "btn_chat": (symbols.bubble, "purple", 56, False),
    "btn_notice": (symbols.drum, "orange", 56, False),
    "btn_voice": (symbols.microphone, "red", 56, False),
    "btn_shezhi": (symbols.gear, "wood", 56, False),
    "pic_music": (symbols.flute, "blue", 56, False),
    "pic_sound": (symbols.drum, "jade", 56, False),
    "pic_firstCharge": (symbols.ingots, "red", 64, False),
    "grow_gift_icon": (symbols.sprout, "red", 64, False),
    "pic_fengkuangqiri": (symbols.calendar, "orange", 56, False),
    "pic_heart_demons": (symbols.heart_demon, "night", 56, False),
    "pic_heart_demons1": (symbols.heart_demon, "night", 56, True),
    "pic_rush_river": (symbols.waves, "jade", 56, False),
    "pic_rush_river1": (symbols.waves, "jade", 56, True),
    "lb_mammon": (symbols.wealth, "purple", 56, False),
    "lb_mammon_s": (symbols.wealth, "purple", 56, True),
    "pic_red_pack_small": (symbols.red_packet, "orange", 52, False),
    "pic_red_pack": (symbols.red_packet, "purple", 56, False),
    "pic_reincarnationSoul": (symbols.taiji, "red", 56, False),
    "pic_reincarnationSoulDark": (symbols.taiji, "red", 56, True),
    "btn_crossSuit": (symbols.flags, "jade", 56, False),
    "btn_zhaoxian": (lambda: symbols.poster("贤"), "purple", 56, False),
    "bg_boss": (symbols.beast, "night", 56, False),
    "bg_boss1": (symbols.beast, "night", 56, True),
    "btn_rank": (symbols.trophy, "purple", 56, False),
    "btn_welfare": (symbols.star, "jade", 56, False),
    "btn_quick": (symbols.bolt, "red", 56, False),
    "btn_map": (symbols.map_, "blue", 56, False),
}

# Symbols of the three character classes: weapon, tone and scale.
CHARACTER_CLASSES = (("sword", "blue", .84), ("sabre", "red", .84), ("qin", "jade", .62))


def character_class(weapon, tone, size):
    return medal(at(-21 * size, 21 * size, bodies.weapon(weapon), size, -45), tone, 32)


PICTURES = {
    **{
        f"texture/picture/pic_heroweapen{i}.png": partial(character_class, *kind)
        for i, kind in enumerate(CHARACTER_CLASSES, 1)
    },
    **{f"texture/picture/{name}.png": lambda kind=kind: medal(kind[0](), *kind[1:])
       for name, kind in MEDALS.items()},
    "texture/picture/btn_chongzhi.png": recharge,
    "texture/picture/btn_zhubo.png": live_broadcasts,
    "texture/picture/btn_hidebuttons.png": panel_toggle,
    "texture/picture/btn_hidebuttons_s.png": lambda: panel_toggle(opened=True),
    "texture/picture/lb_mainuparrow.png": lambda: pointer(up=True),
    "texture/picture/lb_mainleftarrow.png": lambda: pointer(up=False),
    **{f"texture/hub/{name}.png": draw
       for name, (draw, _) in BUILDINGS.items()},
    "texture/hub/embers.png": embers,
    **files("hub", "lantern", "lantern", swinging_lantern),
    **{
        f"texture/hub/{name}_name.png": partial(ribbon, caption, "red", 78, 32, 21)
        for name, (_, caption) in BUILDINGS.items()
    },
}
