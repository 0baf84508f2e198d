"""Animations of people and beasts. Each function returns (seconds, {bone: keys}). The times of the keys are fractions of
the animation.

All attacks have the same rhythm, on which the battle relies: the figure prepares until GATHER, hits at HIT, stays like
this until HOLD, and returns. Missiles start at RELEASE.
"""
from skeletons import key

GATHER, RELEASE, HIT, HOLD = .28, 1 / 3, .4, .62


def turns(*keys):
    return [key(at, turn) for at, turn in keys]


def path_of(*keys):
    """Returns keys for tuples of (time, turn, x, y)."""
    return [key(at, turn, (x, y)) for at, turn, x, y in keys]


def flash(start, full, gone, grow=(.6, 1.15), turn=(0, 0), move=((0, 0), (0, 0))):
    """Returns keys that fade a hidden bone in and out."""
    small, large = (grow[0],) * 2, (grow[1],) * 2
    return [key(0, turn[0], move[0], small, 0), key(start, turn[0], move[0], small, 0),
            key(full, turn[0], move[0], small, 255),
            key(gone, turn[1], move[1], large, 0)]


def blow(gather, strike):
    """Returns the keys of a limb in an attack, with its turns for the preparation and for the hit."""
    return turns((0, 0), (GATHER, gather), (HIT, strike), (HOLD, strike * .92), (1, 0))


def lunge(back, forward, crouch=5):
    return {"ground": path_of((0, 0, 0, 0), (GATHER, 0, -back, 0), (HIT, 0, forward, 0), (HOLD, 0, forward * .9, 0),
                              (1, 0, 0, 0)),
            "hips": path_of((0, 0, 0, 0), (GATHER, 0, 0, -3), (HIT, 0, 0, -crouch), (HOLD, 0, 0, -crouch),
                            (1, 0, 0, 0)),
            "far leg": blow(6, -20), "far foot": blow(4, 8), "near leg": blow(-4, 22), "near foot": blow(6, 12),
            "skirt": blow(4, -7),
            "cape": blow(-6, 34), "mane": blow(-6, 26), "tail": blow(-10, 40), "head": blow(8, -10)}


def stand():
    sway = {"hips": path_of((0, 0, 0, 0), (.5, 0, 0, -2.4), (1, 0, 0, 0)), "far leg": turns((0, 0), (.5, -3), (1, 0)),
            "near leg": turns((0, 0), (.5, 3), (1, 0)),
            "far foot": turns((0, 0), (.5, 4), (1, 0)), "near foot": turns((0, 0), (.5, -1), (1, 0)),
            "chest": turns((0, 0), (.55, 3), (1, 0)),
            "head": turns((0, 0), (.6, -3), (1, 0)), "near arm": turns((0, 0), (.55, 4), (1, 0)),
            "near hand joint": turns((0, 0), (.6, -6), (1, 0)),
            "far arm": turns((0, 0), (.5, -4), (1, 0)), "far hand": turns((0, 0), (.6, -5), (1, 0)),
            "weapon": turns((0, 0), (.6, 3), (1, 0)),
            "tail": turns((0, 0), (.35, 7), (.75, -4), (1, 0)), "mane": turns((0, 0), (.4, 3), (1, 0)),
            "cape": turns((0, 0), (.3, 5), (.7, -2), (1, 0)), "skirt": turns((0, 0), (.5, 1.5), (1, 0))}
    return 1.5, sway


def slash(seconds=.72, reach=18):
    return seconds, {**lunge(6, reach), "chest": blow(-16, 20), "near arm": blow(-124, -62),
                     "near hand joint": blow(4, 50), "weapon": blow(-18, 52),
                     "far arm": blow(-26, 42), "far hand": blow(-20, 20),
                     "slash": flash(.34, HIT, .6, (.7, 1.15), (-24, 18))}


def thrust(seconds=.62, reach=24):
    return seconds, {**lunge(8, reach, 7), "chest": blow(-14, 18), "near arm": blow(52, -84),
                     "near hand joint": blow(-34, 56), "weapon": blow(30, 62),
                     "far arm": blow(-44, 50), "far hand": blow(10, 10),
                     "burst": flash(.36, HIT, .58, (.3, 1.0), (0, 30), ((24, 12), (34, 12)))}


def smash(seconds=.8, reach=16):
    """An attack with a heavy weapon, from above the head to the ground."""
    return seconds, {**lunge(4, reach, 9), "chest": blow(-22, 30), "near arm": blow(-150, -40),
                     "near hand joint": blow(0, 48), "weapon": blow(-30, 40),
                     "far arm": blow(-120, -20), "far hand": blow(-10, 30),
                     "slash": flash(.34, HIT, .58, (.8, 1.2), (-10, 34)),
                     "burst": flash(HIT, .43, .66, (.3, 1.1), (0, 20), ((14, -30), (18, -30)))}


def punch(seconds=.6, reach=24):
    return seconds, {**lunge(8, reach), "chest": blow(-12, 16), "near arm": blow(46, -90),
                     "near hand joint": blow(-50, 54), "weapon": blow(0, -10),
                     "far arm": blow(-40, 44), "far hand": blow(-30, -10),
                     "burst": flash(.36, HIT, .58, (.2, .8), (0, 30), ((8, 16), (14, 16)))}


def shoot(seconds=1.0):
    """A shot with a bow. The arrow isn't part of the animation: the battle shows it from RELEASE on."""
    return seconds, {"chest": turns((0, 0), (.2, -8), (RELEASE - .03, -10), (RELEASE + .02, 2), (1, 0)),
                     "hips": path_of((0, 0, 0, 0), (.26, 0, -3, -3), (RELEASE + .02, 0, 2, -2), (1, 0, 0, 0)),
                     "near arm": turns((0, 0), (.18, -90), (.5, -92), (1, 0)),
                     "near hand joint": turns((0, 0), (.18, 58), (.5, 58), (1, 0)),
                     "weapon": turns((0, 0), (.18, 72), (.5, 72), (1, 0)),
                     "far arm": turns((0, 0), (.16, -70), (.29, 30), (RELEASE + .02, 56), (.6, 40), (1, 0)),
                     "far hand": turns((0, 0), (.16, 10), (.29, -70), (RELEASE + .02, -30), (1, 0)),
                     "head": turns((0, 0), (.2, 8), (.5, 8), (1, 0)),
                     "tail": turns((0, 0), (.3, 10), (.42, -10), (1, 0))}


def cast(seconds=1.0, high=0.0):
    """A spell: the figure collects light with both hands, and throws it at RELEASE."""
    return seconds, {"hips": path_of((0, 0, 0, 0), (.24, 0, 0, 4 + high * 16), (RELEASE, 0, 4, -3), (.6, 0, 4, -3),
                                     (1, 0, 0, 0)), "chest": turns((0, 0), (.24, -14), (RELEASE, 14), (.6, 12), (1, 0)),
                     "near arm": turns((0, 0), (.24, -150), (RELEASE, -84), (.6, -84), (1, 0)),
                     "near hand joint": turns((0, 0), (.24, 40), (RELEASE, 58), (.6, 58), (1, 0)),
                     "weapon": turns((0, 0), (.24, -20), (RELEASE, 60), (.6, 50), (1, 0)),
                     "far arm": turns((0, 0), (.24, -130), (RELEASE, -76), (.6, -76), (1, 0)),
                     "far hand": turns((0, 0), (.24, 20), (RELEASE, 44), (.6, 44), (1, 0)),
                     "aura": flash(.06, .24, .6, (.5, 1.25)), "mane": turns((0, 0), (.24, -8), (.45, 22), (1, 0)),
                     "tail": turns((0, 0), (.24, -10), (.45, 30), (1, 0)),
                     "cape": turns((0, 0), (.24, -6), (.45, 26), (1, 0)),
                     "skirt": turns((0, 0), (RELEASE, -4), (1, 0)),
                     "burst": flash(RELEASE - .04, RELEASE, .5, (.3, .9), (0, 40), ((6, 18), (8, 18)))}


def spin(seconds=.9):
    """An attack with a full turn of the body."""
    base = slash(seconds)[1]
    base["ground"] = [key(0), key(.2, 0, (-6, 0)), key(.3, 0, (8, 6), (-1, 1)), key(.42, 0, (20, 8)),
                      key(.62, 0, (18, 0)), key(1)]
    base["slash"] = flash(.28, .36, .64, (1, 1.35), (-60, 60), ((-10, -6), (-4, -6)))
    return seconds, base


def leap_smash(seconds=1.0):
    """An attack from a jump, which shakes the ground."""
    base = smash(seconds, 20)[1]
    base["ground"] = [key(0), key(.14, 0, (0, -4), (1.08, .9)), key(.3, 0, (10, 46), (.96, 1.06)),
                      key(.38, 0, (18, 40)), key(HIT + .04, 0, (24, 0), (1.14, .86)), key(.56, 0, (24, 0)), key(1)]
    base["shadow"] = [key(0), key(.3, 0, (10, 0), (.6, .6), 150), key(HIT + .04, 0, (24, 0)), key(.56, 0, (24, 0)),
                      key(1)]
    base["burst"] = flash(.43, .47, .8, (.5, 2.0), (0, 25), ((0, -36), (0, -36)))
    return seconds, base


def roar(seconds=1.0):
    return seconds, {"hips": path_of((0, 0, 0, 0), (.3, 0, -3, -6), (.44, 0, 3, 2), (.75, 0, 3, 2), (1, 0, 0, 0)),
                     "chest": turns((0, 0), (.3, 18), (.44, -18), (.75, -16), (1, 0)),
                     "head": turns((0, 0), (.3, 14), (.44, -18), (.75, -18), (1, 0)),
                     "near arm": turns((0, 0), (.3, 20), (.44, 50), (.75, 46), (1, 0)),
                     "far arm": turns((0, 0), (.3, 20), (.44, -70), (.75, -66), (1, 0)),
                     "near hand joint": turns((0, 0), (.44, -24), (.75, -24), (1, 0)),
                     "aura": flash(.32, .44, .86, (.5, 1.7)),
                     "burst": flash(.42, .47, .8, (.4, 1.6), (0, 40), ((-52, 40), (-52, 40)))}


def hurt():
    return .42, {"ground": path_of((0, 0, 0, 0), (.2, -7, -13, 0), (.5, -4, -10, 0), (1, 0, 0, 0)),
                 "chest": turns((0, 0), (.2, -20), (.5, -12), (1, 0)),
                 "head": turns((0, 0), (.22, -18), (.55, 6), (1, 0)),
                 "near arm": turns((0, 0), (.2, -46), (1, 0)), "far arm": turns((0, 0), (.2, -54), (1, 0)),
                 "near leg": turns((0, 0), (.2, 14), (1, 0)), "far leg": turns((0, 0), (.2, -12), (1, 0)),
                 "tail": turns((0, 0), (.25, -30), (.6, 16), (1, 0)), "mane": turns((0, 0), (.25, -16), (1, 0)),
                 "cape": turns((0, 0), (.25, -18), (1, 0)), "weapon": turns((0, 0), (.2, -16), (1, 0))}


def death():
    """The figure falls on its back and bounces once. It hardly moves, so that it also stays visible at the screen's edge."""
    return 1.0, {"ground": path_of((0, 0, 0, 0), (.12, -14, -4, 4), (.3, -50, 6, 16), (.48, -88, 18, 8),
                                   (.58, -84, 18, 13), (.68, -88, 18, 8), (1, -88, 18, 8)),
                 "shadow": [key(0), key(.48, 0, (-18, 0), (1.5, 1)), key(1, 0, (-18, 0), (1.6, 1))],
                 "chest": turns((0, 0), (.15, -22), (.48, 4), (.58, -6), (.7, 3), (1, 3)),
                 "head": turns((0, 0), (.15, -24), (.48, 14), (.62, -8), (.72, 8), (1, 8)),
                 "hips": path_of((0, 0, 0, 0), (.3, 8, 0, -2), (1, 2, 0, 0)),
                 "near arm": turns((0, 0), (.2, -70), (.48, -120), (.62, -100), (1, -104)),
                 "near hand joint": turns((0, 0), (.48, 50), (1, 50)),
                 "far arm": turns((0, 0), (.2, -60), (.5, -100), (1, -90)),
                 "far hand": turns((0, 0), (.5, 40), (1, 40)),
                 "near leg": turns((0, 0), (.25, -40), (.5, -22), (1, -18)),
                 "far leg": turns((0, 0), (.25, -50), (.5, -4), (1, -2)),
                 "near foot": turns((0, 0), (.25, 40), (.6, 18), (1, 16)),
                 "far foot": turns((0, 0), (.25, 44), (.6, 2), (1, 0)),
                 "weapon": turns((0, 0), (.48, 30), (1, 40)), "tail": turns((0, 0), (.3, -50), (.6, 10), (1, 4)),
                 "mane": turns((0, 0), (.3, -24), (.6, 0), (1, 0)), "cape": turns((0, 0), (.3, -30), (.6, -4), (1, -4))}


def jumping():
    """A jump on the spot. The battle moves the figure at the same time."""
    return .5, {"ground": [key(0), key(.16, 0, (0, 0), (1.1, .86)), key(.32, 8, (0, 22), (.95, 1.07)),
                           key(.55, 10, (0, 38)), key(.84, 2, (0, 4)), key(.92, 0, (0, 0), (1.1, .86)), key(1)],
                "shadow": [key(0), key(.5, 0, (0, 0), (.55, .55), 130), key(.9), key(1)],
                "chest": turns((0, 0), (.16, 16), (.4, 6), (.75, 14), (1, 0)),
                "near leg": turns((0, 0), (.3, 30), (.55, -30), (.85, 6), (1, 0)),
                "near foot": turns((0, 0), (.3, 26), (.55, 70), (.85, 10), (1, 0)),
                "far leg": turns((0, 0), (.3, -30), (.55, -54), (.85, -10), (1, 0)),
                "far foot": turns((0, 0), (.3, 60), (.55, 74), (.85, 10), (1, 0)),
                "near arm": turns((0, 0), (.2, 36), (.5, -70), (.85, -100), (1, 0)),
                "far arm": turns((0, 0), (.2, 40), (.5, -70), (.85, -30), (1, 0)),
                "weapon": turns((0, 0), (.5, -20), (1, 0)),
                "tail": turns((0, 0), (.4, 50), (.8, -30), (1, 0)), "mane": turns((0, 0), (.4, 26), (.8, -12), (1, 0)),
                "cape": turns((0, 0), (.4, 44), (.8, -16), (1, 0)), "skirt": turns((0, 0), (.4, 8), (.8, -8), (1, 0))}


def everything(blow_of, heavy):
    """Returns all animations of a person. The skills of `heavy` fighters shake the ground, those of others are turns and
    spells."""
    common = {"stand": stand(), "attack": blow_of(), "hurt": hurt(), "death": death(), "jumping": jumping()}
    first, second = (leap_smash(), roar()) if heavy else (spin(), cast(1.0, .5))
    return {**common, "skill": first, "skill1": first, "skill2": second}


# Animations for the skills of the lead heroes.
def sword_arts():
    return {"attack_2": slash(.8, 26), "attack_3": spin(), "attack_4": thrust(.7, 34), "spell_1": cast(1.0),
            "earthshock": leap_smash(), "throwstone": cast(.9, .2), "warroar": roar()}


def spirit_arts():
    return {"skill": cast(1.0, .5), "skill1": cast(1.0, .5), "attack_1": cast(.8), "attack_3": spin(), "spell_1": cast(1.0, .6), "spell_2": cast(1.1, 1.0),
            "spell_3": roar()}


# Animations of beasts. They have the same names as those of people.

def beast_stand():
    return 1.3, {"trunk": path_of((0, 0, 0, 0), (.5, 0, 0, -2), (1, 0, 0, 0)), "neck": turns((0, 0), (.45, 4), (1, 0)),
                 "jaw": turns((0, 0), (.5, 6), (1, 0)), "tail": turns((0, 0), (.25, 14), (.7, -10), (1, 0)),
                 **{leg: turns((0, 0), (.5, 2 if "fore" in leg else -2), (1, 0))
                    for leg in ("near fore", "far fore", "near hind", "far hind")}}


def beast_bite(seconds=.66, reach=30):
    return seconds, {"ground": [key(0), key(GATHER, 8, (-12, 0), (.96, .94)), key(.35, -10, (14, 18)),
                                key(HIT, 2, (reach, 8)), key(HOLD, 0, (reach, 0)), key(1)],
                     "neck": blow(-20, 16), "jaw": turns((0, 0), (GATHER, 10), (.36, 38), (HIT + .03, 2), (1, 0)),
                     "tail": blow(-30, 34), "near fore": blow(16, -58), "far fore": blow(14, -70),
                     "near hind": blow(-22, 44), "far hind": blow(-24, 36),
                     "burst": flash(.37, HIT + .02, .62, (.3, .9), (0, 30))}


def beast_skill():
    seconds, tracks = beast_bite(1.0, 40)
    return seconds, {**tracks, "aura": flash(.06, .26, .6, (.5, 1.3)),
                     "burst": flash(.37, .43, .75, (.4, 1.7), (0, 30))}


def beast_hurt():
    return .42, {"ground": path_of((0, 0, 0, 0), (.2, -8, -14, 3), (1, 0, 0, 0)),
                 "neck": turns((0, 0), (.2, -26), (.6, 8), (1, 0)), "jaw": turns((0, 0), (.2, 26), (1, 0)),
                 "tail": turns((0, 0), (.3, 30), (1, 0)),
                 "near fore": turns((0, 0), (.2, -26), (1, 0)), "far fore": turns((0, 0), (.2, -34), (1, 0))}


def beast_death():
    return 1.0, {"ground": [key(0), key(.18, -24, (-14, 14)), key(.45, -6, (-24, 0), (1.04, .8)),
                            key(.55, -4, (-24, 2), (1, .9)), key(.7, -4, (-24, 0), (1.05, .74)),
                            key(1, -4, (-24, 0), (1.05, .72))],
                 "shadow": [key(0), key(.45, 0, (-24, 0), (1.15, 1)), key(1, 0, (-24, 0), (1.15, 1))],
                 "trunk": path_of((0, 0, 0, 0), (.45, 0, 0, -20), (1, 0, 0, -22)),
                 "neck": turns((0, 0), (.18, -34), (.5, 46), (.6, 36), (1, 44)),
                 "jaw": turns((0, 0), (.2, 30), (1, 14)), "tail": turns((0, 0), (.2, 40), (.6, -50), (1, -46)),
                 **{leg: turns((0, 0), (.2, -30), (.5, 74 if "hind" in leg else -74), (1, 78 if "hind" in leg else -78))
                    for leg in ("near fore", "far fore", "near hind", "far hind")}}


def beast_jump():
    return .5, {"ground": [key(0), key(.16, 10, (0, 0), (1.06, .84)), key(.4, -18, (0, 26), (1.04, 1.02)),
                           key(.65, 8, (0, 26)), key(.86, 8, (0, 2)), key(.92, 0, (0, 0), (1.06, .86)), key(1)],
                "shadow": [key(0), key(.5, 0, (0, 0), (.7, .7), 130), key(.9), key(1)],
                "near fore": turns((0, 0), (.4, -64), (.86, -14), (1, 0)),
                "far fore": turns((0, 0), (.4, -76), (.86, -14), (1, 0)),
                "near hind": turns((0, 0), (.4, 54), (.86, -20), (1, 0)),
                "far hind": turns((0, 0), (.4, 46), (.86, -20), (1, 0)),
                "tail": turns((0, 0), (.4, -40), (.8, 30), (1, 0))}


def beast_everything():
    return {"stand": beast_stand(), "attack": beast_bite(), "skill": beast_skill(), "skill1": beast_skill(),
            "skill2": beast_skill(), "hurt": beast_hurt(), "death": beast_death(), "jumping": beast_jump()}
