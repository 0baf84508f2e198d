"""Effects of battles, frame sheets, particles, and the two animated scenes that introduce the game to new players."""
import bodies
import figures
import animations
import scenery
import symbols
from animations import flash, moves, turns
from skeletons import Bone, Figure, assembled, Key
from style import *

# --- Effects of skills. (0, 0) is between the target's feet. An effect lasts about a second, and the battle shows the
# damage after two thirds of it.


def effect(seconds, *parts):
    """Returns a figure with a single animation. Each part is (picture, position, keys). It is only visible while its
    keys say so."""
    bones = [Bone(f"p{i}", "", place, picture, hidden=True) for i, (picture, place, _) in enumerate(parts)]
    return Figure(bones, {"animation": (seconds, {f"p{i}": keys for i, (*_, keys) in enumerate(parts)})})


def glow(colour, r=60, flat=1.0):
    """A light that fades to the outside. `flat` is its height in proportion to its width."""
    return (f'<radialGradient id="g{colour[1:]}"><stop offset="0" stop-color="{colour}" '
            f'stop-opacity=".85"/><stop offset="1" stop-color="{colour}" stop-opacity="0"/></radialGradient>'
            f'<ellipse rx="{r}" ry="{r * flat}" fill="url(#g{colour[1:]})"/>')


def ring(colour, r=40, width=5, flat=.4):
    return f'<ellipse rx="{r}" ry="{r * flat}" fill="none" stroke="{colour}" stroke-width="{width}"/>'


def falling(picture, start, x, y, height=150, turn=0.0, slant=0.0):
    """A part that falls from the sky to (x, y), and stays there for a while."""
    return (picture, (x, y), [
        Key(0, turn, (-slant, height), fade=0),
        Key(start, turn, (-slant, height), fade=0),
        Key(start + .04, turn, (-slant, height), fade=255),
        Key(start + .2, turn, fade=255),
        Key(.84, turn, fade=255),
        Key(.98, turn, fade=0)
    ])


def rising(picture, start, x, height=90, size=(.5, 1.1), spin=0.0, sway=0.0):
    """A part that rises from the ground, grows, and fades out."""
    return (picture, (x, 6), [
        Key(0, fade=0),
        Key(start, 0, grow=(size[0],) * 2, fade=0),
        Key(start + .12, spin * .2, (sway, height * .2), (size[0] * 1.2,) * 2, 255),
        Key(min(start + .4, .88), spin * .7, (-sway, height * .7), (size[1],) * 2, 220),
        Key(min(start + .6, 1), spin, (sway, height), (size[1],) * 2, 0)
    ])


def hail(missile):
    """Falling arrows or knives. The drawing of the missile points to the right."""
    parts = []
    for i, (x, y) in enumerate(((-22, 34), (14, 26), (-4, 60), (24, 52))):
        parts += [
            falling(at(0, 0, missile, .9, 58), .2 + i * .09, x, y, 150, slant=95),
            (at(0, 0, bodies.BURST, .5), (x + 10, y - 14), flash(i * .09 + .37, i * .09 + .4, i * .09 + .56, (.4, 1)))
        ]
    return effect(.9, *parts)


def blow():
    """The effect of an ordinary attack on each target."""
    return effect(.5, (bodies.SLASH, (0, 54), flash(0, .2, .8, (.5, 1.1), (-30, 24))),
                  (bodies.BURST, (8, 54), flash(.06, .24, .9, (.3, 1.1), (0, 30))))


def fire():
    parts = [(glow("#ff7a28", 70), (0, 44), flash(.04, .3, 1, (.5, 1.2)))]
    for start, x, sway in ((.0, -26, 5), (.08, 20, -5), (.16, 0, 6), (.26, -14, -5), (.34, 26, 4), (.4, -2, -6)):
        parts.append(rising(symbols.flame(), start, x, 76, (.6, 1.25), 0, sway))
    return effect(1.0, *parts)


def gold():
    """A golden bell that falls over the target."""
    bell = (path("M-44,0 Q-48,-70 -22,-98 Q0,-114 22,-98 Q48,-70 44,0 Q0,14 -44,0Z", "url(#gold)", GOLD_DARK, 3,
                 'fill-opacity=".5"') + line("M-45,-14 Q0,0 45,-14 M-42,-56 Q0,-46 42,-56", GOLD_LIGHT, 3)
            + text(0, -24, 34, "金", "#fff3c0", width=2))
    fall = [
        Key(0, grow=(1.5, 1.5), fade=0),
        Key(.06, 0, (0, 70), (1.3, 1.3), 0),
        Key(.26, grow=(1, 1), fade=255),
        Key(.32, grow=(1.06, .95), fade=255),
        Key(.4, fade=235),
        Key(.76, fade=225),
        Key(1, grow=(1.12, 1.12), fade=0)
    ]
    light_behind = (glow("#ffcf5a", 76), (0, 50), flash(.02, .24, 1, (.4, 1.2)))
    ring_on_ground = (ring("#ffe9a0", 46), (0, 4), flash(.24, .3, .7, (.5, 1.7)))
    return effect(1.0, light_behind, (bell, (0, 0), fall), ring_on_ground)


def heal():
    """Rising leaves and crosses."""
    leaf = path("M0,12 Q-12,0 0,-14 Q12,0 0,12Z", "url(#leaf)", "#324a1d", 1.4) + line("M0,10 V-8", "#324a1d", 1.2)
    cross = path("M-4,-11 H4 V-4 H11 V4 H4 V11 H-4 V4 H-11 V-4 H-4Z", "#d8ffb0", "#4f9a3a", 1.6)
    parts = [(glow("#9be86a", 72), (0, 52), flash(.02, .3, 1, (.5, 1.15))),
             (ring("#d8ffb0", 44), (0, 4), flash(.04, .2, .75, (.5, 1.5)))]
    for i, x in enumerate((-28, 18, -6, 30, -18, 8, 24)):
        picture, spin = (cross, 0) if i % 2 else (leaf, 160)
        parts.append(rising(picture, .06 * i, x, 96, (.7, 1.1), spin, 6))
    return effect(1.1, *parts)


SMALL_STAR = symbols.star(13, "bright", 4, .3)


def light():
    """A beam of light from the sky."""
    beam = (path("M-26,0 L-18,-150 H18 L26,0 Q0,10 -26,0Z", "#fff4c8", "none", 0, 'opacity=".55"')
            + path("M-10,0 L-7,-150 H7 L10,0Z", "#ffffff", "none", 0, 'opacity=".8"'))
    widen = [
        Key(0, grow=(.1, 1), fade=0),
        Key(.14, grow=(.3, 1), fade=255),
        Key(.36, grow=(1.15, 1), fade=255),
        Key(.7, grow=(.9, 1), fade=230),
        Key(1, grow=(.05, 1.1), fade=0)
    ]
    parts = [(beam, (0, 0), widen), (ring("#fff0b0", 44), (0, 2), flash(.2, .3, .8, (.4, 1.8)))]
    for i, x in enumerate((-22, 16, -8, 24, 4)):
        parts.append(rising(SMALL_STAR, .1 * i, x, 110, (.5, 1), 120))
    return effect(.9, *parts)


def poison():
    bubble = disc(0, 0, 12, "#a46ad0", "#3c1c58", 1.6, 'fill-opacity=".8"') + oval(-4, -5, 3.4, 2.2, "#fff", .7)
    parts = [(glow("#7a3cb0", 74, .7), (0, 40), flash(.02, .34, 1, (.5, 1.2)))]
    for i, x in enumerate((-24, 12, -6, 28, -32, 4, 20, -14, 32)):
        parts.append(rising(bubble, .055 * i, x, 84, (.35, 1.0), 0, 7))
    parts.append((at(0, -70, symbols.skull(), .8), (0, 10), flash(.4, .58, 1, (.6, 1.2))))
    return effect(1.0, *parts)


def roar():
    waves = disc(0, 0, 58, "none", "#c8452f", 13) + disc(0, 0, 58, "none", "#ffe27a", 6)
    parts = [(waves, (0, 62), flash(start, start + .12, start + .46, (.15, 1.15))) for start in (.02, .18, .34)]
    parts.append((at(0, 0, symbols.demon(), 1.2), (0, 64), flash(.06, .24, .8, (.7, 1.2))))
    return effect(.9, *parts)


def sand():
    """A whirlwind of sand, in six layers."""
    swirl = "".join(
        line(f"M{-w},0 Q0,{w * .5:.0f} {w},0 Q{w * .4:.0f},{-w * .3:.0f} {-w * .5:.0f},{-w * .2:.0f}", colour, 7)
        for w, colour in ((34, "#c99a5a"), (24, "#f0cf94")))
    parts = [(glow("#d8a860", 70, .8), (0, 50), flash(.04, .3, 1, (.6, 1.2)))]
    for i in range(6):
        keys = [Key(0, fade=0)]
        for k in range(7):  # the layer sways from side to side, and is mirrored each time
            side, mirror = (-1) ** (k + i), (-1) ** k
            keys.append(Key(.04 + .025 * i + .12 * k, 0, (side * (6 + i * 1.6), 0), (mirror, 1), 230))
        keys.append(Key(1, 0, (0, 14), fade=0))
        parts.append((at(0, 0, swirl, .5 + i * .17), (0, 8 + i * 19), keys))
    return effect(1.0, *parts)


def sound():
    """Sound waves that move away in all directions."""
    parts = []
    for start, turn, dx, dy in ((.0, 0, 1, 0), (.1, 180, -1, 0), (.2, -60, .5, 1), (.3, -120, -.5, 1), (.4, 0, 1, 0),
                                (.5, 180, -1, 0)):
        keys = [
            Key(0, fade=0),
            Key(start, grow=(.3, .3), fade=0),
            Key(start + .1, grow=(.6, .6), fade=255),
            Key(start + .42, 0, (42 * dx, 30 * dy), (1.2, 1.2), 0)
        ]
        parts.append((at(0, 0, bodies.SOUND_WAVES, 1.5, turn), (0, 58), keys))
    parts.append((at(0, 0, bodies.PETALS, 1.2), (0, 60), flash(.1, .3, .95, (.4, 1.8), (0, 220))))
    return effect(.95, *parts)


def swords():
    """Swords that fall from the sky."""
    blade = at(0, -6, symbols.sword(62, "bright", "gold", "blue"), 1, 180) + oval(0, 26, 12, 40, "#bfe6ff", .35)
    parts = [(glow("#8ac8ff", 70), (0, 46), flash(.1, .4, 1, (.5, 1.1)))]
    for i, (x, y) in enumerate(((0, 62), (-30, 68), (28, 66), (-14, 74), (14, 58))):
        ring_y = y - 52 if y > 60 else 4
        parts.append(falling(blade, .2 + .08 * i, x, y, 170))
        parts.append((ring("#d6f0ff", 22, 3), (x, ring_y), flash(.08 * i + .38, .08 * i + .42, .08 * i + .62,
                                                                 (.3, 1.4))))
    return effect(1.0, *parts)


def wave():
    """A wave that breaks over the target, and drops of water."""
    foam = "".join(
        disc(x, y, r, "#eef8fc", "#5d7f9c", 1) for x, y, r in ((50, -76, 6), (62, -64, 4), (38, -86, 5), (66, -80, 3)))
    crest = (path("M-60,10 Q-70,-40 -30,-74 Q10,-104 50,-70 Q24,-78 16,-52 Q8,-26 34,-14 Q56,-8 66,10Z", "url(#blue)",
                  "#182f4a", 2.4)
             + line("M-46,4 Q-48,-40 -10,-66 M-28,4 Q-28,-30 2,-46 M-8,4 Q-4,-10 14,-20", "#dff0fa", 5) + foam)
    roll = [
        Key(0, 0, (-60, -20), (.5, .2), 0),
        Key(.1, 0, (-50, 0), (.7, .5), 255),
        Key(.4, 0, (0, 0), (1, 1.08), 255),
        Key(.6, 6, (24, 0), (1.06, .96), 250),
        Key(.9, 14, (60, -14), (1.1, .4), 0)
    ]
    parts = [(crest, (-20, 0), roll)]
    for dx, dy in ((-30, 40), (6, 56), (36, 44), (58, 20)):
        keys = [
            Key(0, fade=0),
            Key(.4, fade=0),
            Key(.44, fade=255),
            Key(.66, 40, (dx, dy)),
            Key(.92, 90, (dx * 1.6, dy - 70), fade=0)
        ]
        parts.append((at(0, 0, symbols.drop("blue"), .32), (10, 60), keys))
    return effect(1.0, *parts)


def wind():
    """Gusts of wind that fly through the target."""
    gust = path("M-44,6 Q0,-26 44,6 Q0,-10 -44,6Z", "#e8fff4", "#7fc0a0", 1.4)
    parts = [(glow("#a8e6cc", 66), (0, 54), flash(.02, .3, 1, (.5, 1.1)))]
    for i, turn in enumerate((-8, 12, -14, 6, -4, 10)):
        start = .07 * i
        keys = [
            Key(0, fade=0),
            Key(start, turn, (-50, 0), (.5, .8), 0),
            Key(start + .12, turn, (-14, 0), (1.1, 1), 255),
            Key(start + .3, turn, (26, 4), (1.2, 1), 255),
            Key(start + .44, turn, (64, 8), (.6, .7), 0)
        ]
        parts.append((gust, (0, 34 + 15 * i), keys))
    return effect(.9, *parts)


# Effects by the names that the tables use.
SKILLS = {
    "arrow": lambda: hail(bodies.ARROW),
    "blow": blow,
    "fire": fire,
    "gold": gold,
    "heal": heal,
    "knife": lambda: hail(bodies.weapon("dagger")),
    "light": light,
    "poison": poison,
    "roar": roar,
    "sand": sand,
    "sound": sound,
    "sword": swords,
    "wave": wave,
    "wind": wind
}


def summon():
    """The light in which a fighter appears."""
    parts = [(ring("#ffe9a0", 40, 6), (0, 2), flash(.0, .16, .8, (.3, 1.6))),
             (ring("#ffb65c", 40, 4), (0, 2), flash(.2, .34, 1, (.3, 1.4))),
             (at(0, -56, bodies.AURA), (0, 0), flash(.05, .4, 1, (.5, 1.1)))]
    for i, x in enumerate((-26, 20, -8, 30, -18, 6)):
        parts.append(rising(SMALL_STAR, .08 * i, x, 116, (.5, 1.1), 160))
    figure = effect(.8, *parts)
    figure.animations = {"up": figure.animations["animation"]}
    return figure


def headstone():
    """The headstone of a dead fighter. It disappears in the animation "clickon"."""
    stone = (path("M-24,0 V-40 Q-24,-60 0,-60 Q24,-60 24,-40 V0Z", "url(#grey)", width=2.4)
             + path("M-17,-6 V-39 Q-17,-53 0,-53 Q17,-53 17,-39 V-6Z", "#7d756c", width=1.4)
             + text(0, -22, 26, "侠", "#e8dcc0", width=1.5)
             + path("M-32,0 Q-30,-9 -20,-7 Q-8,-13 2,-8 Q16,-13 22,-7 Q33,-8 33,1 Q0,8 -32,0Z", "#6a4c34", width=2)
             + line("M-26,-7 l-3,-8 M-22,-7 l1,-9 M26,-7 l3,-8", "#6c8f3a", 2.4))
    incense = line("M30,-6 V-24 M34,-6 V-22", "#c8452f", 1.8)
    smoke = line("M32,-26 q-6,-8 0,-15 q6,-8 0,-16", "#f0e6d8", 3, 'opacity=".5"')
    bones = [
        Bone("shadow", picture=oval(0, 0, 38, 8, "#000", .35)),
        Bone("stone", "", (0, 0), stone + incense),
        Bone("smoke", "", (0, 0), smoke)
    ]
    stand = 1.8, {"smoke": [Key(0, fade=40), Key(.5, 0, (1, 5), (1, 1.1), 220), Key(1, 0, (2, 12), (1.1, 1.2), 40)]}
    fade = .5, {
        "stone": [Key(0), Key(.3, 0, (0, 6), (1.08, 1.06)),
                  Key(1, 0, (0, -8), (.7, .1), 0)],
        "shadow": [Key(0), Key(1, grow=(.4, .4), fade=0)],
        "smoke": [Key(0, fade=200), Key(.4, fade=0)]
    }
    return Figure(bones, {"stand": stand, "clickon": fade})


def boss_logo():
    """A turning, glowing sign that announces a battle against a boss."""
    ray = '<path d="M-3,0 L0,-36 L3,0Z" fill="#ffd98a" opacity=".7"/>'
    bones = [
        Bone("light", picture=glow("#ff7a28", 40)),
        Bone("rays", picture="".join(at(0, 0, ray, 1, i * 45) for i in range(8))),
        Bone("head", picture=at(0, 0, symbols.beast(), .72))
    ]
    return Figure(
        bones, {
            "animation": (1.4, {
                "light": [Key(0, fade=120), Key(.5, grow=(1.2, 1.2)),
                          Key(1, fade=120)],
                "rays": turns((0, 0), (1, 90)),
                "head": [
                    Key(0),
                    Key(.25, -5, (0, 1), (1.08, 1.08)),
                    Key(.5),
                    Key(.75, 5, (0, 1), (1.08, 1.08)),
                    Key(1)
                ]
            })
        })


# --- The introduction: two scenes of 480 x 800, with (0, 0) in the middle. They need no spoken text.


def appear(start, end, from_=(0, 0), to=(0, 0), grow=(1, 1)):
    """Returns keys that fade a part in from the time `start` on, move it, and fade it out until the time `end`."""
    mid = tuple((a + b) / 2 for a, b in zip(from_, to))
    return [
        Key(0, 0, from_, (grow[0],) * 2, 0),
        Key(start, 0, from_, (grow[0],) * 2, 0),
        Key(start + .08, 0, mid, ((grow[0] + grow[1]) / 2,) * 2, 255),
        Key(end - .08, 0, to, (grow[1],) * 2, 255),
        Key(end, 0, to, (grow[1],) * 2, 0)
    ]


# Keys that stretch a strip with a width of 12 points over the whole screen. This way, the large areas of air and water
# need only small pictures.
STRETCHED = [Key(at, grow=(50, 2), fade=fade) for at, fade in ((0, 0), (.06, 255), (.92, 255), (1, 0))]


def verse(words, size=40):
    """A line of calligraphy, written from top to bottom."""
    return "".join(
        text(0, (i - len(words) / 2 + .8) * size * 1.12, size, c, "url(#bright)", width=5) for i, c in enumerate(words))


RAYS = "".join(f'<path d="M0,-4 L{r},0 L0,4Z" transform="rotate({i * 30})" fill="url(#bright)" opacity=".7"/>'
               for i, r in enumerate((44, 26, 36, 24) * 3))


def first_scene():
    """The first scene: a river at night, a verse, and a single light."""

    def mountains(seed, colour, height):
        return ('<svg x="-250" y="-120" width="500" height="190"><path transform="translate(0,120)" '
                f'd="{ridge(500, 40, height, seed)}" fill="{colour}"/></svg>')

    sky = (vertical_gradient("air", (0, "#070611"), (.45, "#15122b"),
                             (1, "#4a3a62")) + box(-6, -125, 12, 250, "url(#air)"))
    water = (vertical_gradient("water", (0, "#4a3d66"), (.18, "#2a2347"), (.6, "#120f24"),
                               (1, "#07060f")) + box(-6, -100, 12, 200, "url(#water)"))
    moon = (glow("#ffe9b4", 130) + disc(0, 0, 50, "#fdf0c8", "none") + oval(-14, -12, 9, 6, "#ead9a4", .6)
            + oval(16, 10, 12, 8, "#ead9a4", .5))
    ripples = "".join(
        oval(dx, dy, rx, 2.6, "#ffe9b4", opacity)
        for dx, dy, rx, opacity in ((0, 0, 62, .42), (6, 11, 48, .36), (-8, 23, 54, .3), (5, 37, 38, .26),
                                    (-4, 53, 44, .2), (7, 72, 28, .16), (-3, 94, 32, .12)))
    boat = (oval(0, 20, 62, 6, "#05040b", .55)
            + path("M-46,0 Q0,14 50,-4 Q40,16 0,17 Q-34,16 -46,0Z", "#1a0f12", "#6a4a3c", 1.6)
            + at(-8, 2, assembled(figures.hero(1, 0)), .5) + at(34, -30, scenery.lantern(.7))
            + oval(36, 25, 20, 3, "#ff9a4a", .4))
    reeds = "".join(
        line(f"M{x},40 Q{x + lean * .2},{-high * .5} {x + lean},{-high}", "#08060d", 2.6)
        + at(x + lean, -high, oval(0, 8, 3, 11, "#08060d"), turn=lean * .5)
        for x, high, lean in ((120, 70, 14), (136, 96, 20), (150, 62, -10), (166, 112, 16), (182, 84, 24),
                              (198, 124, 12), (214, 76, -14), (230, 100, 10)))
    shore = (path("M-270,-34 Q-200,-58 -130,-20 Q-40,22 60,14 Q170,4 270,-16 V70 H-270Z", "#08060d", "none")
             + at(-196, -30, scenery.pine(230, 3, "#08060d")) + reeds)
    parts = [(sky, (0, 195), STRETCHED), (at(-240, -280, scenery.stars(480, 280, 70)), (0, 120), appear(.02, 1)),
             (moon, (60, 215), appear(0, 1, (0, -40), (0, 20))),
             (mountains(3, "#2c2446", 110), (0, 40), appear(.02, 1, (-8, 0), (8, 0))),
             (mountains(8, "#1d1832", 70), (0, 10), appear(.04, 1, (8, 0), (-8, 0))), (water, (0, -248), STRETCHED),
             (glow("#b9a6d6", 230, .07), (0, -46), appear(.06, 1, (-30, 0), (30, 0))),
             (ripples, (60, -70), appear(.1, 1, (0, 0), (0, 0), (.85, 1.1))),
             (at(0, 0, boat, 1.5), (-60, -150), appear(.12, 1, (-110, 0), (70, 0))),
             (shore, (0, -356), appear(.04, 1, (14, 0), (-14, 0))), (verse("山上有贼"), (170, 70), appear(.2, .96)),
             (verse("水上有雾"), (118, 48), appear(.34, .96)), (verse("人间有侠", 46), (-160, 40), appear(.52, .96))]
    return effect(5.0, *parts)


def second_scene():
    """The second scene: the three lead heroes step out of the dark, and the name of the game appears."""
    rays = "".join(
        f'<path d="M0,0 L-17,-230 H17Z" transform="rotate({i * 30})" fill="#ffb65c" opacity=".16"/>' for i in range(12))
    dusk = (vertical_gradient("dusk", (0, "#0d0710"), (.45, "#4a2026"), (.72, "#2a1218"),
                              (1, "#0a0508")) + box(-6, -210, 12, 420, "url(#dusk)"))
    parts = [(dusk, (0, 0), STRETCHED),
             (rays, (0, 60), [
                 Key(0, fade=0),
                 Key(.3, 20, fade=0),
                 Key(.5, 40, (0, 0), (2.1, 2.1), 255),
                 Key(.93, 80, (0, 0), (2.3, 2.3), 255),
                 Key(1, 84, (0, 0), (2.3, 2.3), 0)
             ])]
    heroes = ((2, -132, "#ff7a48"), (3, 132, "#f6a3c4"), (1, 0, "#7ac0ff"))  # character class, x, colour of the glow
    for i, (character_class, x, colour) in enumerate(heroes):
        raised = 40 if character_class == 1 else 0
        figure = assembled(figures.hero(character_class, rebirths=2))
        parts += [(glow(colour, 84), (x, -20 + raised), appear(.05 + .12 * i, .97, grow=(.5, 1.15))),
                  (at(0, 0, figure, 1.85), (x, -150 + raised), appear(.06 + .12 * i, .97, (0, -30), (0, 0), (1.06, 1)))]
    name = text(0, 0, 110, "瀚武", "url(#bright)", width=8)
    parts += [(name, (0, 180), [
        Key(0, grow=(2.4, 2.4), fade=0),
        Key(.46, grow=(2.4, 2.4), fade=0),
        Key(.54, fade=255),
        Key(.57, 0, (0, -4), (1.04, .97), 255),
        Key(.6, fade=255),
        Key(.93, fade=255),
        Key(1, fade=0)
    ]), (at(0, 0, RAYS, 2.6), (0, 210), flash(.53, .56, .74, (.5, 1.8), (0, 30)))]
    return effect(4.2, *parts)


# --- Frames of animations. `i` is the number of the frame, from 0 on, and `count` the number of all frames. (0, 0) is
# in the middle of a frame.


def glint(r, turn=0.0, opacity=1.0):
    """A star with four points."""
    return at(
        0, 0, f'<path d="M0,{-r} L{r * .16:.1f},{-r * .16:.1f} L{r},0 L{r * .16:.1f},{r * .16:.1f} '
        f'L0,{r} L{-r * .16:.1f},{r * .16:.1f} L{-r},0 L{-r * .16:.1f},{-r * .16:.1f}Z" fill="#fffbe0"/>'
        + disc(0, 0, r * .3, "#fff", "none"), 1, turn, opacity=opacity)


def around(turn, r):
    """Returns a point of a circle with this radius. The turn is clockwise from the top."""
    a = math.radians(turn)
    return math.sin(a) * r, -math.cos(a) * r


def runner(i, count, r=33, colour="#ffd65a"):
    """A light that runs around the edge of a button, followed by a tail."""
    spots = [around(360 * i / count - k * 11, r) for k in range(9)]
    return (disc(0, 0, r, "none", colour, 2.5, 'opacity=".5"') + "".join(
        at(x, y, disc(0, 0, 5.6 - k * .55, colour if k else "#fffbe0", "none"), opacity=round(1 - k * .1, 2))
        for k, (x, y) in reversed(list(enumerate(spots)))) + at(*spots[0], glint(11)))


def halo(i, count, colour):
    """Flames around a picture, which grow and shrink."""
    phase = 2 * math.pi * i / count
    return ("".join(
        at(
            *around(k * 30, 30), f'<path d="M-6,4 Q0,{-14 - 7 * math.sin(phase + k * 1.7):.1f} 6,4Z" fill="{colour}" '
            f'opacity="{.62 + .3 * math.sin(phase + k):.2f}"/>', turn=k * 30)
        for k in range(12)) + disc(0, 0, 31, "none", colour, 2.5, 'opacity=".8"'))


def shine(i, count):
    """Stars that light up one after the other, with a faint wheel behind them."""
    t = i / count
    parts = [
        at(0, 0, f'<path d="M0,0 L-7,-46 H7Z" fill="#ffe9a8" opacity=".22"/>', 1, k * 45 + t * 45) for k in range(8)
    ]
    for k, (x, y) in enumerate(((-28, -24), (26, -30), (32, 18), (-20, 30), (4, -38), (-36, 4))):
        brightness = max(0, math.sin(2 * math.pi * (t - k / 6)))
        if brightness > .05:
            parts.append(at(x, y, glint(4 + 12 * brightness, 20 * brightness)))
    return "".join(parts)


def coin_rain(i, count):
    rng, parts = random.Random(4), []
    for _ in range(16):
        x, start, speed, spin = rng.uniform(-84, 84), rng.uniform(0, .6), rng.uniform(1.4, 2.0), rng.uniform(0, 3)
        t = (i / count - start) * speed  # 0 when the coin appears at the top, 1 when it has reached the bottom
        if 0 <= t <= 1:
            visible_width = max(.15, abs(math.cos(spin + t * 9)))
            parts.append(f'<g transform="translate({x:.1f},{-84 + 168 * t * t:.1f}) '
                         f'scale({visible_width:.2f},1)">{symbols.coin(12)}</g>')
    return "".join(parts)


def tap_ring(i, count):
    """A ring that spreads from the point that the player has tapped."""
    t = (i + 1) / count
    return (disc(0, 0, 8 + 22 * t, "none", "#ffe9a8", 5 * (1.15 - t), f'opacity="{1.1 - t:.2f}"')
            + "".join(at(*around(k * 60, 12 + 20 * t), glint(7 * (1.1 - t))) for k in range(6)))


def flare(i, count):
    """A turning star of light, which grows and fades."""
    t = (i + 1) / count
    return at(
        0, 0, "".join(f'<path d="M0,0 L-5,-46 H5Z" transform="rotate({k * 36 + i * 9})" fill="#ffe9a8" '
                      f'opacity="{.7 * (1.15 - t):.2f}"/>' for k in range(10))
        + disc(0, 0, 9 + 26 * t, "#fff6d0", "none", extra=f'opacity="{.9 * (1.12 - t):.2f}"'), .6 + .5 * t)


def fiery_aura(i, colour):
    return "".join(
        at(
            x, 52, f'<path d="M-12,0 Q{-16 + 6 * math.sin(i + k):.0f},-44 '
            f'{6 * math.sin(i * 1.05 + k * 2):.0f},{-74 - 14 * math.sin(i * 1.05 + k):.0f} '
            f'Q{16 + 6 * math.cos(i + k):.0f},-40 12,0 Q0,7 -12,0Z" fill="{colour}" opacity=".5" '
            'filter="url(#soft)"/>') for k, x in enumerate((-34, -18, 0, 18, 34)))


STRIKE_COLOURS = ("#ffd65a", "#ff7a48", "#7ac0ff", "#9be86a", "#c88aff", "#f6a3c4")


def strike(kind, i):
    """An attack, with eight frames. `kind` is a number that decides the shape and the colour."""
    shapes = (sickle, splinters, rings, drops, cuts)
    colour, shape = STRIKE_COLOURS[kind % len(STRIKE_COLOURS)], shapes[kind // len(STRIKE_COLOURS) % len(shapes)]
    t = (i + 1) / 8
    return shape(t, i, colour, fade=f'opacity="{min(1, 2.2 - 2 * t):.2f}"')


# The shapes of strike(). `t` is the moment, from 0 to 1 for the end of the animation.


def sickle(t, i, colour, fade):
    blade = (f'<path d="M-30,-24 Q{20 * t:.0f},-30 30,24 Q{8 - 10 * t:.0f},-8 -30,-24Z" '
             f'fill="{colour}" {fade}/>')
    return at(0, 0, blade, .5 + .5 * t, -30 + 60 * t)


def splinters(t, i, colour, fade):
    inner, outer = 6 + 12 * t, 14 + 20 * t
    parts = "".join(f'<path d="M-4,{-inner:.0f} L0,{-outer:.0f} L4,{-inner:.0f}Z" '
                    f'transform="rotate({k * 45 + i * 6})" fill="{colour}" {fade}/>' for k in range(8))
    return parts + disc(0, 0, 10 * (1.2 - t), "#fff", "none", extra=fade)


def rings(t, i, colour, fade):
    thinner = 1.2 - t
    return (disc(0, 0, 8 + 22 * t, "none", colour, 8 * thinner, fade)
            + disc(0, 0, 4 + 14 * t, "none", "#fff", 4 * thinner, fade))


def drops(t, i, colour, fade):
    parts = ""
    for k in range(5):
        y = 26 - 44 * min(1, t * (1 + k % 3 * .3))
        parts += at(-20 + 10 * k, y, f'<path d="M0,-12 Q8,0 0,6 Q-8,0 0,-12Z" fill="{colour}" {fade}/>')
    return parts


def cuts(t, i, colour, fade):
    """A cut, and later a second one across it."""
    first, both = "M-26,-26 L26,26", "M-26,-26 L26,26 M26,-26 L-26,26"
    thinner = 1.15 - t
    return line(both if t > .4 else first, colour, 9 * thinner, fade) + line(first, "#fff", 3 * thinner, fade)


def ascent(i, count, colour):
    """The effect of an improvement: a pillar of light, a growing ring and rising sparks."""
    t, rng = (i + 1) / count, random.Random(5)
    fade = min(1, 2.4 - 2.4 * t)
    pillar = (f'<linearGradient id="up" x1="0" y1="1" x2="0" y2="0"><stop offset="0" stop-color="{colour}"/>'
              f'<stop offset="1" stop-color="{colour}" stop-opacity="0"/></linearGradient>'
              f'<rect x="{-13 * (1.2 - t):.1f}" y="{26 - 56 * min(1, 2 * t):.1f}" width="{26 * (1.2 - t):.1f}" '
              f'height="{56 * min(1, 2 * t):.1f}" fill="url(#up)" opacity="{.7 * fade:.2f}"/>')
    sparks = []
    for _ in range(9):
        x, start, height = rng.uniform(-24, 24), rng.uniform(0, .35), rng.uniform(30, 54)
        progress = max(0, t - start) / (1 - start)
        if 0 < progress < 1:
            sparks.append(at(x, 24 - height * progress, glint(7 * (1 - progress) + 2)))
    growing_ring = at(0, 22, ring(colour, 6 + 24 * t, 3 * (1.2 - t), .36))
    light_around = at(0, 0, glow(colour, 28 * (1.1 - t)), opacity=fade)
    return pillar + growing_ring + "".join(sparks) + light_around


def dissolve(i, colour):
    """A square of light that dissolves to dust, and forms again. It has 29 frames."""
    t, rng, parts = abs(1 - 2 * i / 28), random.Random(9), []  # t is 1 for the complete square, and 0 for dust
    for row in range(7):
        for column in range(7):
            start, dx, dy = rng.uniform(0, .5), rng.uniform(-10, 10), rng.uniform(4, 26)
            gone = max(0, min(1, ((1 - t) - start) * 2))
            if gone < 1 and (row in (0, 6) or column in (0, 6) or rng.random() < .4):
                parts.append(
                    box(f"{-35 + column * 10 + dx * gone:.1f}", f"{-35 + row * 10 - dy * gone:.1f}",
                        f"{10 * (1 - gone * .7):.1f}", f"{10 * (1 - gone * .7):.1f}", colour,
                        extra=f'opacity="{.75 * (1 - gone):.2f}"'))
    return "".join(parts)


# Sheets of frames, by their file without its extension: the size of a frame, and a (name, drawing) for each frame.
SHEETS = {
    # The marker that glows around a button.
    "texture/picture/new": (78, [(f"new_{i + 1:02}.png", runner(i, 10)) for i in range(10)]),
    # Glow of a piece of equipment, for its first and its second divine attribute.
    "texture/picture/zhanxingckjl": (84, [(f"zhanxingckjl_{i + 1:03}.png", halo(i, 15, "#ff9a3c")) for i in range(15)]),
    "texture/picture/main-equip": (100, [(f"_{i + 1:03}.png", shine(i, 25)) for i in range(25)]),
    # An open acupoint.
    "texture/picture/acupoint_blue": (44, [
        (f"acupoint_blue{i + 1}.png", glow("#7ac0ff", 20) + glint(12 + 4 * i, 15 * i)) for i in range(3)
    ]),
    # The wealth god's page.
    "texture/picture/manmon_gold": (190, [(f"treasureMoneyEffect_{i:03}.png", coin_rain(i, 20)) for i in range(20)]),
    "texture/picture/tap_effect": (80, [(f"tap_effect{i}.png", tap_ring(i, 5)) for i in range(5)]),
    "texture/picture/light_effect": (110, [(f"light_effect{i}.png", flare(i, 6)) for i in range(6)]),
    # Coins that fall over a screen.
    "texture/tx/sf_903": (190, [(f"sf_903_{i + 1:03}.png", coin_rain(i, 12)) for i in range(12)]),
}

# Auras of the lead heroes, by character class.
for character_class, colour in ((1, "#7ac0ff"), (2, "#ff7a48"), (3, "#f6a3c4")):
    SHEETS[f"texture/wuj/d/roleAnimation{character_class}"] = (120, [(f"qiyan{i}.png", fiery_aura(i, colour))
                                                                     for i in range(6)])

# Effects of skills. Each sheet contains the effect types from `first` to `last`.
for first, last in ((100, 112), (113, 125), (127, 129)):
    SHEETS[f"texture/skilleffect/skillEffect{first}_{last}"] = (64, [(f"jin_{kind}_{i}.png", strike(kind - 100, i))
                                                                     for kind in range(first, last + 1)
                                                                     for i in range(8)])

# Effects that screens play, by their ids: see Classes/Extern/EffectNode.h.
for effect_id in range(1, 11):
    SHEETS[f"texture/tx/sf_{effect_id:03}"] = (64, [(f"sf_{effect_id:03}_{i + 1:03}.png", strike(7 * effect_id, i))
                                                    for i in range(8)])
for effect_id, colour in ((901, "#ff8ad0"), (902, "#7ac0ff"), (904, "#9be86a"), (905, "#c88aff"), (906, "#ffd65a"),
                          (907, "#ff7a48")):
    SHEETS[f"texture/tx/sf_{effect_id}"] = (64, [(f"sf_{effect_id}_{i + 1:03}.png", ascent(i, 12, colour))
                                                 for i in range(12)])

# A piece of equipment that dissolves, by the colour of its quality.
for name, colour in (("green", "#8fe06a"), ("purple", "#c88aff"), ("orange", "#ffa43c")):
    SHEETS[f"texture/picture/mie_equip_{name}"] = (78, [(f"mie_equip_{name}_{i + 1}.png", dissolve(i, colour))
                                                        for i in range(29)])


def sheet(name):
    """Returns the contents of the two files of a sheet: the SVG with all frames, and the list of the frames."""
    size, frames = SHEETS[name]
    columns = min(len(frames), 1000 // size)
    rows = -(-len(frames) // columns)
    places = [(i % columns * size, i // columns * size) for i in range(len(frames))]
    body = "".join(f'<svg x="{x}" y="{y}" width="{size}" height="{size}">{at(size / 2, size / 2, picture)}</svg>'
                   for (x, y), (_, picture) in zip(places, frames))
    entries = "\n".join(
        f"<key>{frame}</key><string>{x} {y} {size} {size}</string>" for (x, y), (frame, _) in zip(places, frames))
    return (svg(columns * size, rows * size, body),
            f"<plist><dict>\n<key>picture</key><string>{name}.png</string>\n<key>frames</key><dict>\n{entries}\n"
            "</dict></dict></plist>\n")


# --- Particles: their pictures, and complete descriptions of particle systems.

PARTICLE_PICTURES = {
    "spark": lambda: svg(24, 24, at(12, 12,
                                    glow("#ffd65a", 12) + glint(10))),
    "ember": lambda: svg(16, 16, at(8, 8,
                                    glow("#ff7a28", 8) + disc(0, 0, 3, "#fff0b0", "none"))),
    "petal": lambda: svg(20, 20, at(10, 10, path("M0,-8 Q9,-2 4,6 Q0,9 -4,6 Q-9,-2 0,-8Z", "url(#pink)", "#b05a6a", .8))
                         ),
    "leaf": lambda: svg(
        22, 22,
        at(11, 11,
           path("M-8,6 Q-6,-8 9,-7 Q6,7 -8,6Z", "url(#orange)", "#5e2c0c", .9) + line("M-8,6 L6,-4", "#5e2c0c", .9))),
    "smoke": lambda: svg(40, 40, at(20, 20, glow("#e6ddd0", 20))),
    "water": lambda: svg(6, 40, oval(3, 20, 2.2, 19, "#fff8e8", .8, 'filter="url(#soft)"')),
    "snow": lambda: svg(14, 14, at(7, 7, glow("#ffffff", 7))),
}


def particles(picture, **values):
    """Returns the description of a particle system. engine/Particles.h explains the values."""
    entries = {"picture": f"texture/particle/{picture}.png", **values}
    return ("<plist><dict>\n" + "\n".join(f"<key>{k}</key><string>{v}</string>" for k, v in entries.items())
            + "\n</dict></plist>\n")


PARTICLE_SYSTEMS = {
    "petals": lambda: particles("petal", most=40, rate=4, life="9 2", speed="34 12", angle="235 18", startSize="13 5",
                                endSize="11 3", spin="90 80", area="300 10", gravity="-2 -3", endOpacity=0),
    "leaves": lambda: particles("leaf", most=30, rate=3, life="9 2", speed="38 12", angle="215 20", startSize="16 5",
                                endSize="14 4", spin="70 90", area="260 40", gravity="0 -4", endOpacity=0),
    "embers": lambda: particles("ember", most=60, rate=12, life="3.5 1", speed="42 18", angle="92 18", startSize="7 3",
                                endSize="2 1", area="180 6", blend="add"),
    "fire": lambda: particles("ember", most=90, rate=70, life="0.8 0.2", speed="60 20", angle="90 10", startSize="26 6",
                              endSize="4 2", area="10 3", blend="add"),
    "smoke": lambda: particles("smoke", most=30, rate=5, life="4 1", speed="18 5", angle="80 12", startSize="14 4",
                               endSize="52 10", area="4 2", startOpacity=90),
    "sparks": lambda: particles("spark", most=40, rate=200, duration=0.2, life="0.6 0.2", speed="150 60", angle=
                                "90 180", startSize="14 5", endSize="3 2", gravity="0 -220", blend="add"),
    "waterfall": lambda:
    particles("water", most=60, rate=38, life="0.95 0.15", speed="70 12", angle="270 2", startSize="22 8", endSize=
              "32 8", area="7 2", gravity="0 -90", startOpacity=110, endOpacity=40),
    "spray": lambda: particles("smoke", most=20, rate=9, life="1.2 0.4", speed="12 6", angle="90 60", startSize="10 4",
                               endSize="26 8", area="12 2", startOpacity=70),
    "snow": lambda: particles("snow", most=90, rate=9, life="10 2", speed="40 12", angle="262 10", startSize="6 3",
                              endSize="6 3", area="270 6", endOpacity=120),
}

PICTURES = {}
for skill, draw in SKILLS.items():
    PICTURES |= figures.files(f"skill_effect/{skill}", skill, skill, draw)
PICTURES |= figures.files("born", "sp_summon", "sp_summon", summon)
PICTURES |= figures.files("headstone", "deathgrave", "deathgrave", headstone)
PICTURES |= figures.files("other_effect", "bosslogo", "bosslogo", boss_logo)
PICTURES |= figures.files("other_effect/show_role_animation", "skeleton1", "skeleton1", first_scene)
PICTURES |= figures.files("other_effect/show_role_animation", "skeleton", "skeleton", second_scene)
for name in SHEETS:
    PICTURES |= {f"{name}.png": lambda name=name: sheet(name)[0], f"{name}.plist": lambda name=name: sheet(name)[1]}
PICTURES |= {f"texture/particle/{name}.png": draw for name, draw in PARTICLE_PICTURES.items()}
PICTURES |= {f"texture/particle/{name}.plist": draw for name, draw in PARTICLE_SYSTEMS.items()}
