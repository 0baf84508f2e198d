"""Animations of people and beasts. Each function for an animation returns (seconds, {name of a bone: keys}). bodies.py
defines the bones.

All attacks have the same rhythm, on which the battle relies: the figure prepares until GATHER, hits at HIT, keeps this
pose until HOLD, and returns. Missiles start at RELEASE. Like all times of keys, these are fractions of the animation's
duration.
"""
from skeletons import Key

GATHER, RELEASE, HIT, HOLD = .28, 1 / 3, .4, .62


def turns(*keys):
    """Returns keys for tuples of (time, turn)."""
    return [Key(at, turn) for at, turn in keys]


def moves(*keys):
    """Returns keys for tuples of (time, turn, x, y), where x and y are the distance from the position at rest."""
    return [Key(at, turn, (x, y)) for at, turn, x, y in keys]


def flash(start, full, gone, grow=(.6, 1.15), turn=(0, 0), move=((0, 0), (0, 0))):
    """Returns keys that fade in a hidden bone between the times `start` and `full`, and fade it out until `gone`.
    `grow`, `turn` and `move` each contain the values until `full`, and those at `gone`."""
    small, large = (grow[0],) * 2, (grow[1],) * 2
    return [
        Key(0, turn[0], move[0], small, 0),
        Key(start, turn[0], move[0], small, 0),
        Key(full, turn[0], move[0], small, 255),
        Key(gone, turn[1], move[1], large, 0)
    ]


def attack_turns(gather, strike):
    """Returns the keys of a limb in an attack, from its turns at the end of the preparation and at the hit."""
    return turns((0, 0), (GATHER, gather), (HIT, strike), (HOLD, strike * .92), (1, 0))


def lunge(back, forward, crouch=5):
    """Returns the keys that all attacks on foot share: the figure steps back, and then lunges forward with bent
    knees."""
    return {
        "ground": moves((0, 0, 0, 0), (GATHER, 0, -back, 0), (HIT, 0, forward, 0), (HOLD, 0, forward * .9, 0),
                        (1, 0, 0, 0)),
        "hips": moves((0, 0, 0, 0), (GATHER, 0, 0, -3), (HIT, 0, 0, -crouch), (HOLD, 0, 0, -crouch), (1, 0, 0, 0)),
        "far leg": attack_turns(6, -20),
        "far foot": attack_turns(4, 8),
        "near leg": attack_turns(-4, 22),
        "near foot": attack_turns(6, 12),
        "skirt": attack_turns(4, -7),
        "cape": attack_turns(-6, 34),
        "mane": attack_turns(-6, 26),
        "tail": attack_turns(-10, 40),
        "head": attack_turns(8, -10)
    }


def stand():
    sway = {
        "hips": moves((0, 0, 0, 0), (.5, 0, 0, -2.4), (1, 0, 0, 0)),
        "far leg": turns((0, 0), (.5, -3), (1, 0)),
        "near leg": turns((0, 0), (.5, 3), (1, 0)),
        "far foot": turns((0, 0), (.5, 4), (1, 0)),
        "near foot": turns((0, 0), (.5, -1), (1, 0)),
        "chest": turns((0, 0), (.55, 3), (1, 0)),
        "head": turns((0, 0), (.6, -3), (1, 0)),
        "near arm": turns((0, 0), (.55, 4), (1, 0)),
        "near hand joint": turns((0, 0), (.6, -6), (1, 0)),
        "far arm": turns((0, 0), (.5, -4), (1, 0)),
        "far hand": turns((0, 0), (.6, -5), (1, 0)),
        "weapon": turns((0, 0), (.6, 3), (1, 0)),
        "tail": turns((0, 0), (.35, 7), (.75, -4), (1, 0)),
        "mane": turns((0, 0), (.4, 3), (1, 0)),
        "cape": turns((0, 0), (.3, 5), (.7, -2), (1, 0)),
        "skirt": turns((0, 0), (.5, 1.5), (1, 0))
    }
    return 1.5, sway


def slash(seconds=.72, reach=18):
    return seconds, {
        **lunge(6, reach), "chest": attack_turns(-16, 20),
        "near arm": attack_turns(-124, -62),
        "near hand joint": attack_turns(4, 50),
        "weapon": attack_turns(-18, 52),
        "far arm": attack_turns(-26, 42),
        "far hand": attack_turns(-20, 20),
        "slash": flash(.34, HIT, .6, (.7, 1.15), (-24, 18))
    }


def thrust(seconds=.62, reach=24):
    return seconds, {
        **lunge(8, reach, 7), "chest": attack_turns(-14, 18),
        "near arm": attack_turns(52, -84),
        "near hand joint": attack_turns(-34, 56),
        "weapon": attack_turns(30, 62),
        "far arm": attack_turns(-44, 50),
        "far hand": attack_turns(10, 10),
        "burst": flash(.36, HIT, .58, (.3, 1.0), (0, 30), ((24, 12), (34, 12)))
    }


def smash(seconds=.8, reach=16):
    """An attack with a heavy weapon, from above the head to the ground."""
    return seconds, {
        **lunge(4, reach, 9), "chest": attack_turns(-22, 30),
        "near arm": attack_turns(-150, -40),
        "near hand joint": attack_turns(0, 48),
        "weapon": attack_turns(-30, 40),
        "far arm": attack_turns(-120, -20),
        "far hand": attack_turns(-10, 30),
        "slash": flash(.34, HIT, .58, (.8, 1.2), (-10, 34)),
        "burst": flash(HIT, .43, .66, (.3, 1.1), (0, 20), ((14, -30), (18, -30)))
    }


def punch(seconds=.6, reach=24):
    return seconds, {
        **lunge(8, reach), "chest": attack_turns(-12, 16),
        "near arm": attack_turns(46, -90),
        "near hand joint": attack_turns(-50, 54),
        "weapon": attack_turns(0, -10),
        "far arm": attack_turns(-40, 44),
        "far hand": attack_turns(-30, -10),
        "burst": flash(.36, HIT, .58, (.2, .8), (0, 30), ((8, 16), (14, 16)))
    }


def shoot(seconds=1.0):
    """A shot with a bow. The arrow isn't part of the animation: the battle shows it from RELEASE on."""
    return seconds, {
        "chest": turns((0, 0), (.2, -8), (RELEASE - .03, -10), (RELEASE + .02, 2), (1, 0)),
        "hips": moves((0, 0, 0, 0), (.26, 0, -3, -3), (RELEASE + .02, 0, 2, -2), (1, 0, 0, 0)),
        "near arm": turns((0, 0), (.18, -90), (.5, -92), (1, 0)),
        "near hand joint": turns((0, 0), (.18, 58), (.5, 58), (1, 0)),
        "weapon": turns((0, 0), (.18, 72), (.5, 72), (1, 0)),
        "far arm": turns((0, 0), (.16, -70), (.29, 30), (RELEASE + .02, 56), (.6, 40), (1, 0)),
        "far hand": turns((0, 0), (.16, 10), (.29, -70), (RELEASE + .02, -30), (1, 0)),
        "head": turns((0, 0), (.2, 8), (.5, 8), (1, 0)),
        "tail": turns((0, 0), (.3, 10), (.42, -10), (1, 0))
    }


def cast_spell(seconds=1.0, rise=0.0):
    """A spell: the figure collects light with both hands, and throws it at RELEASE. The larger `rise` is, the higher
    the figure floats before that."""
    return seconds, {
        "hips": moves((0, 0, 0, 0), (.24, 0, 0, 4 + rise * 16), (RELEASE, 0, 4, -3), (.6, 0, 4, -3), (1, 0, 0, 0)),
        "chest": turns((0, 0), (.24, -14), (RELEASE, 14), (.6, 12), (1, 0)),
        "near arm": turns((0, 0), (.24, -150), (RELEASE, -84), (.6, -84), (1, 0)),
        "near hand joint": turns((0, 0), (.24, 40), (RELEASE, 58), (.6, 58), (1, 0)),
        "weapon": turns((0, 0), (.24, -20), (RELEASE, 60), (.6, 50), (1, 0)),
        "far arm": turns((0, 0), (.24, -130), (RELEASE, -76), (.6, -76), (1, 0)),
        "far hand": turns((0, 0), (.24, 20), (RELEASE, 44), (.6, 44), (1, 0)),
        "aura": flash(.06, .24, .6, (.5, 1.25)),
        "mane": turns((0, 0), (.24, -8), (.45, 22), (1, 0)),
        "tail": turns((0, 0), (.24, -10), (.45, 30), (1, 0)),
        "cape": turns((0, 0), (.24, -6), (.45, 26), (1, 0)),
        "skirt": turns((0, 0), (RELEASE, -4), (1, 0)),
        "burst": flash(RELEASE - .04, RELEASE, .5, (.3, .9), (0, 40), ((6, 18), (8, 18)))
    }


def spin(seconds=.9):
    """An attack with a full turn of the body."""
    _, keys = slash(seconds)
    keys["ground"] = [
        Key(0),
        Key(.2, 0, (-6, 0)),
        Key(.3, 0, (8, 6), (-1, 1)),
        Key(.42, 0, (20, 8)),
        Key(.62, 0, (18, 0)),
        Key(1)
    ]
    keys["slash"] = flash(.28, .36, .64, (1, 1.35), (-60, 60), ((-10, -6), (-4, -6)))
    return seconds, keys


def leap_smash(seconds=1.0):
    """An attack from a jump, which shakes the ground."""
    _, keys = smash(seconds, 20)
    keys["ground"] = [
        Key(0),
        Key(.14, 0, (0, -4), (1.08, .9)),
        Key(.3, 0, (10, 46), (.96, 1.06)),
        Key(.38, 0, (18, 40)),
        Key(HIT + .04, 0, (24, 0), (1.14, .86)),
        Key(.56, 0, (24, 0)),
        Key(1)
    ]
    keys["shadow"] = [
        Key(0), Key(.3, 0, (10, 0), (.6, .6), 150),
        Key(HIT + .04, 0, (24, 0)),
        Key(.56, 0, (24, 0)),
        Key(1)
    ]
    keys["burst"] = flash(.43, .47, .8, (.5, 2.0), (0, 25), ((0, -36), (0, -36)))
    return seconds, keys


def roar(seconds=1.0):
    return seconds, {
        "hips": moves((0, 0, 0, 0), (.3, 0, -3, -6), (.44, 0, 3, 2), (.75, 0, 3, 2), (1, 0, 0, 0)),
        "chest": turns((0, 0), (.3, 18), (.44, -18), (.75, -16), (1, 0)),
        "head": turns((0, 0), (.3, 14), (.44, -18), (.75, -18), (1, 0)),
        "near arm": turns((0, 0), (.3, 20), (.44, 50), (.75, 46), (1, 0)),
        "far arm": turns((0, 0), (.3, 20), (.44, -70), (.75, -66), (1, 0)),
        "near hand joint": turns((0, 0), (.44, -24), (.75, -24), (1, 0)),
        "aura": flash(.32, .44, .86, (.5, 1.7)),
        "burst": flash(.42, .47, .8, (.4, 1.6), (0, 40), ((-52, 40), (-52, 40)))
    }


def hurt():
    return .42, {
        "ground": moves((0, 0, 0, 0), (.2, -7, -13, 0), (.5, -4, -10, 0), (1, 0, 0, 0)),
        "chest": turns((0, 0), (.2, -20), (.5, -12), (1, 0)),
        "head": turns((0, 0), (.22, -18), (.55, 6), (1, 0)),
        "near arm": turns((0, 0), (.2, -46), (1, 0)),
        "far arm": turns((0, 0), (.2, -54), (1, 0)),
        "near leg": turns((0, 0), (.2, 14), (1, 0)),
        "far leg": turns((0, 0), (.2, -12), (1, 0)),
        "tail": turns((0, 0), (.25, -30), (.6, 16), (1, 0)),
        "mane": turns((0, 0), (.25, -16), (1, 0)),
        "cape": turns((0, 0), (.25, -18), (1, 0)),
        "weapon": turns((0, 0), (.2, -16), (1, 0))
    }


def death():
    """The figure falls on its back and bounces once. It hardly moves, so that it also stays visible at the screen's
    edge."""
    return 1.0, {
        "ground": moves((0, 0, 0, 0), (.12, -14, -4, 4), (.3, -50, 6, 16), (.48, -88, 18, 8), (.58, -84, 18, 13),
                        (.68, -88, 18, 8), (1, -88, 18, 8)),
        "shadow": [Key(0), Key(.48, 0, (-18, 0), (1.5, 1)),
                   Key(1, 0, (-18, 0), (1.6, 1))],
        "chest": turns((0, 0), (.15, -22), (.48, 4), (.58, -6), (.7, 3), (1, 3)),
        "head": turns((0, 0), (.15, -24), (.48, 14), (.62, -8), (.72, 8), (1, 8)),
        "hips": moves((0, 0, 0, 0), (.3, 8, 0, -2), (1, 2, 0, 0)),
        "near arm": turns((0, 0), (.2, -70), (.48, -120), (.62, -100), (1, -104)),
        "near hand joint": turns((0, 0), (.48, 50), (1, 50)),
        "far arm": turns((0, 0), (.2, -60), (.5, -100), (1, -90)),
        "far hand": turns((0, 0), (.5, 40), (1, 40)),
        "near leg": turns((0, 0), (.25, -40), (.5, -22), (1, -18)),
        "far leg": turns((0, 0), (.25, -50), (.5, -4), (1, -2)),
        "near foot": turns((0, 0), (.25, 40), (.6, 18), (1, 16)),
        "far foot": turns((0, 0), (.25, 44), (.6, 2), (1, 0)),
        "weapon": turns((0, 0), (.48, 30), (1, 40)),
        "tail": turns((0, 0), (.3, -50), (.6, 10), (1, 4)),
        "mane": turns((0, 0), (.3, -24), (.6, 0), (1, 0)),
        "cape": turns((0, 0), (.3, -30), (.6, -4), (1, -4))
    }


def jumping():
    """A jump on the spot. The battle moves the figure at the same time."""
    return .5, {
        "ground": [
            Key(0),
            Key(.16, 0, (0, 0), (1.1, .86)),
            Key(.32, 8, (0, 22), (.95, 1.07)),
            Key(.55, 10, (0, 38)),
            Key(.84, 2, (0, 4)),
            Key(.92, 0, (0, 0), (1.1, .86)),
            Key(1)
        ],
        "shadow": [Key(0), Key(.5, 0, (0, 0), (.55, .55), 130),
                   Key(.9), Key(1)],
        "chest": turns((0, 0), (.16, 16), (.4, 6), (.75, 14), (1, 0)),
        "near leg": turns((0, 0), (.3, 30), (.55, -30), (.85, 6), (1, 0)),
        "near foot": turns((0, 0), (.3, 26), (.55, 70), (.85, 10), (1, 0)),
        "far leg": turns((0, 0), (.3, -30), (.55, -54), (.85, -10), (1, 0)),
        "far foot": turns((0, 0), (.3, 60), (.55, 74), (.85, 10), (1, 0)),
        "near arm": turns((0, 0), (.2, 36), (.5, -70), (.85, -100), (1, 0)),
        "far arm": turns((0, 0), (.2, 40), (.5, -70), (.85, -30), (1, 0)),
        "weapon": turns((0, 0), (.5, -20), (1, 0)),
        "tail": turns((0, 0), (.4, 50), (.8, -30), (1, 0)),
        "mane": turns((0, 0), (.4, 26), (.8, -12), (1, 0)),
        "cape": turns((0, 0), (.4, 44), (.8, -16), (1, 0)),
        "skirt": turns((0, 0), (.4, 8), (.8, -8), (1, 0))
    }


def person_animations(attack, is_heavy):
    """Returns all animations of a person, by name. `attack` is the function for the plain attack. The skills of heavy
    fighters shake the ground, and those of others are full turns and spells."""
    first_skill, second_skill = (leap_smash(), roar()) if is_heavy else (spin(), cast_spell(1.0, .5))
    return {
        "stand": stand(),
        "attack": attack(),
        "hurt": hurt(),
        "death": death(),
        "jumping": jumping(),
        "skill": first_skill,
        "skill1": first_skill,
        "skill2": second_skill
    }


def blade_skills():
    """Returns the further animations of the lead heroes with a sword or a sabre."""
    return {
        "attack_2": slash(.8, 26),
        "attack_3": spin(),
        "attack_4": thrust(.7, 34),
        "spell_1": cast_spell(1.0),
        "earthshock": leap_smash(),
        "throwstone": cast_spell(.9, .2),
        "warroar": roar()
    }


def zither_skills():
    """Returns the further animations of the lead hero with a zither."""
    return {
        "skill": cast_spell(1.0, .5),
        "skill1": cast_spell(1.0, .5),
        "attack_1": cast_spell(.8),
        "attack_3": spin(),
        "spell_1": cast_spell(1.0, .6),
        "spell_2": cast_spell(1.1, 1.0),
        "spell_3": roar()
    }


# --- Beasts. Their animations have the same names as those of people.

BEAST_LEGS = ("near fore", "far fore", "near hind", "far hind")


def beast_stand():
    return 1.3, {
        "trunk": moves((0, 0, 0, 0), (.5, 0, 0, -2), (1, 0, 0, 0)),
        "neck": turns((0, 0), (.45, 4), (1, 0)),
        "jaw": turns((0, 0), (.5, 6), (1, 0)),
        "tail": turns((0, 0), (.25, 14), (.7, -10), (1, 0)),
        **{leg: turns((0, 0), (.5, 2 if "fore" in leg else -2), (1, 0))
           for leg in BEAST_LEGS}
    }


def beast_bite(seconds=.66, reach=30):
    return seconds, {
        "ground": [
            Key(0),
            Key(GATHER, 8, (-12, 0), (.96, .94)),
            Key(.35, -10, (14, 18)),
            Key(HIT, 2, (reach, 8)),
            Key(HOLD, 0, (reach, 0)),
            Key(1)
        ],
        "neck": attack_turns(-20, 16),
        "jaw": turns((0, 0), (GATHER, 10), (.36, 38), (HIT + .03, 2), (1, 0)),
        "tail": attack_turns(-30, 34),
        "near fore": attack_turns(16, -58),
        "far fore": attack_turns(14, -70),
        "near hind": attack_turns(-22, 44),
        "far hind": attack_turns(-24, 36),
        "burst": flash(.37, HIT + .02, .62, (.3, .9), (0, 30))
    }


def beast_skill():
    seconds, keys = beast_bite(1.0, 40)
    return seconds, {**keys, "aura": flash(.06, .26, .6, (.5, 1.3)), "burst": flash(.37, .43, .75, (.4, 1.7), (0, 30))}


def beast_hurt():
    return .42, {
        "ground": moves((0, 0, 0, 0), (.2, -8, -14, 3), (1, 0, 0, 0)),
        "neck": turns((0, 0), (.2, -26), (.6, 8), (1, 0)),
        "jaw": turns((0, 0), (.2, 26), (1, 0)),
        "tail": turns((0, 0), (.3, 30), (1, 0)),
        "near fore": turns((0, 0), (.2, -26), (1, 0)),
        "far fore": turns((0, 0), (.2, -34), (1, 0))
    }


def beast_death():
    return 1.0, {
        "ground": [
            Key(0),
            Key(.18, -24, (-14, 14)),
            Key(.45, -6, (-24, 0), (1.04, .8)),
            Key(.55, -4, (-24, 2), (1, .9)),
            Key(.7, -4, (-24, 0), (1.05, .74)),
            Key(1, -4, (-24, 0), (1.05, .72))
        ],
        "shadow": [Key(0), Key(.45, 0, (-24, 0), (1.15, 1)),
                   Key(1, 0, (-24, 0), (1.15, 1))],
        "trunk": moves((0, 0, 0, 0), (.45, 0, 0, -20), (1, 0, 0, -22)),
        "neck": turns((0, 0), (.18, -34), (.5, 46), (.6, 36), (1, 44)),
        "jaw": turns((0, 0), (.2, 30), (1, 14)),
        "tail": turns((0, 0), (.2, 40), (.6, -50), (1, -46)),
        **{
            leg: turns((0, 0), (.2, -30), (.5, 74 if "hind" in leg else -74), (1, 78 if "hind" in leg else -78))
            for leg in BEAST_LEGS
        }
    }


def beast_jump():
    return .5, {
        "ground": [
            Key(0),
            Key(.16, 10, (0, 0), (1.06, .84)),
            Key(.4, -18, (0, 26), (1.04, 1.02)),
            Key(.65, 8, (0, 26)),
            Key(.86, 8, (0, 2)),
            Key(.92, 0, (0, 0), (1.06, .86)),
            Key(1)
        ],
        "shadow": [Key(0), Key(.5, 0, (0, 0), (.7, .7), 130),
                   Key(.9), Key(1)],
        "near fore": turns((0, 0), (.4, -64), (.86, -14), (1, 0)),
        "far fore": turns((0, 0), (.4, -76), (.86, -14), (1, 0)),
        "near hind": turns((0, 0), (.4, 54), (.86, -20), (1, 0)),
        "far hind": turns((0, 0), (.4, 46), (.86, -20), (1, 0)),
        "tail": turns((0, 0), (.4, -40), (.8, 30), (1, 0))
    }


def beast_animations():
    return {
        "stand": beast_stand(),
        "attack": beast_bite(),
        "skill": beast_skill(),
        "skill1": beast_skill(),
        "skill2": beast_skill(),
        "hurt": beast_hurt(),
        "death": beast_death(),
        "jumping": beast_jump()
    }
