"""The people and beasts of the game, drawn limb by limb.

A person is about 125 points tall and looks to the right. (0, 0) in the drawing of a limb is the joint around which the
limb turns. "Near" limbs are on the side of the viewer.
"""
from dataclasses import dataclass

import scenery
import symbols
from skeletons import Bone, Figure
from style import *

# Colours of the skin and of its shadows.
SKIN = {
    "fair": ("#fbdcb8", "#e0a878"),
    "tan": ("#e9b98a", "#b97f50"),
    "red": ("#d9735a", "#8e3326"),
    "blue": ("#9fc0d6", "#5d7f9c")
}


@dataclass
class Looks:
    """Appearance of a person. The clothes have tones or colours."""
    cloth: str = "red"
    trim: str = "gold"
    trousers: str = "wood"
    skin: str = "fair"
    hair: str = "#2b2024"
    head: str = "topknot"  # see hair_of() and hat_of()
    weapon: str = "sword"
    armour: int = 0  # 0 for none, 1 for steel, 2 for gold
    bulk: float = 1.0  # width of the body
    woman: bool = False
    beard: bool = False
    cape: str = ""  # "" for no cape
    evil: bool = False  # whether the person has red eyes and angry brows
    scale: float = 1.0
    offhand: str = ""  # weapon in the far hand
    face: str = ""  # "skull", "blank", "patch" or "old"; otherwise an ordinary face


def fill(name):
    """Returns the value for SVG's attribute `fill`. The name is a tone or a colour."""
    return name if name.startswith("#") else f"url(#{name})"


def upper_arm(looks):
    sleeve = path("M-6,-5 Q-9,7 -7.5,17 Q0,20 7.5,17 Q8,7 6,-5 Q0,-9 -6,-5Z", fill(looks.cloth), width=2)
    if not looks.armour:
        return sleeve
    plate = (
        path("M-10,3 Q-12,-10 0,-11 Q12,-10 10,3 Q0,8 -10,3Z", fill("gold" if looks.armour > 1 else "steel"), width=2)
        + line("M-8,-1 Q0,4 8,-1", GOLD_DARK, 1.4))
    return sleeve + plate + (path("M-3,-11 L0,-19 L3,-11Z", "url(#red)", width=1.4) if looks.armour > 1 else "")


def forearm(looks):
    skin, _ = SKIN[looks.skin]
    hand = path("M-5,12 Q-7,20 0,21 Q7,20 5,12Z", skin, width=2)
    if looks.armour:
        return (hand + path("M-6,-3 L-5.5,13 H5.5 L6,-3Z", fill("gold" if looks.armour > 1 else "steel"), width=2)
                + line("M-5.5,3 H5.5 M-5.5,8 H5.5", GOLD_DARK, 1.4))
    if looks.woman:
        return (hand + path("M-6,-4 Q-11,9 -12,17 Q0,21 9,13 Q7,4 6,-4Z", fill(looks.cloth), width=2)
                + line("M-12,16 Q0,20 9,12.5", fill(looks.trim), 2.4))
    return (hand + path("M-6.5,-4 L-6,12 H6 L6.5,-4Z", fill(looks.cloth), width=2)
            + line("M-6,10 H6", fill(looks.trim), 3))


def thigh(looks):
    return path("M-7.5,-5 Q-9,9 -6.5,21 Q0,24 6.5,21 Q9,9 7.5,-5 Q0,-9 -7.5,-5Z", fill(looks.trousers), width=2)


def shin(looks):
    boot = "steel" if looks.armour == 1 else "gold" if looks.armour else "night"
    return (path("M-6.5,-4 Q-7,5 -5.5,12 H5.5 Q7,5 6.5,-4 Q0,-8 -6.5,-4Z", fill(looks.trousers), width=2)
            + path("M-7,6 L-7,22 Q-7,24 -5,24 H11 Q14,24 13,20 Q11,16 6,15 L6.5,6 Q0,9 -7,6Z", fill(boot), width=2)
            + line("M-7,20.5 H12.5", INK, 1.4))


def torso(looks):
    inner = "#f6ecd6"
    chest = path("M-12,3 L-14,-18 Q-15,-31 -6,-34 H7 Q15,-31 14,-18 L12,3 Q0,7 -12,3Z", fill(looks.cloth), width=2)
    lapel = (path("M-3,-35 L9,-11 L7,-34Z", inner, width=1.2) + line("M-5,-34 L10,-8", fill(looks.trim), 4)
             + line("M8,-34 L2,-21", fill(looks.trim), 3.4))
    if looks.armour == 1:
        lapel = (path("M-11,-23 Q0,-17 12,-23 L11,-6 Q0,0 -11,-6Z", "url(#steel)", width=1.8)
                 + line("M-11,-15 Q0,-9 12,-15", "#566067", 1.6) + disc(1, -14, 4, "url(#red)", width=1.3) + lapel)
    if looks.armour == 2:
        lapel = (path("M-13,-25 Q0,-32 13,-25 L12,-3 Q0,3 -12,-3Z", "url(#gold)", width=2)
                 + line("M-12,-18 Q0,-11 12,-18 M-12,-10 Q0,-3 12,-10", GOLD_DARK, 1.5)
                 + disc(2, -18, 5, "url(#red)", width=1.6)
                 + symbols.shine("M-8,-24 Q-3,-27 2,-27 L-2,-14 Q-6,-13 -9,-14Z", .5))
    belt = (
        path("M-13,-3 Q0,1 13,-3 L12.5,5 Q0,9 -12.5,5Z", fill("night" if looks.trim != "night" else "red"), width=1.8)
        + path("M-1,-2 h8 v8 h-8Z", "url(#gold)", width=1.4))
    return chest + lapel + belt


def skirt(looks):
    long = 31 if looks.woman else 23
    flap = path(f"M-12,-3 H12 Q17,10 {15 if looks.woman else 16},{long} Q0,{long + 5} -17,{long} Q-17,10 -12,-3Z",
                fill(looks.cloth), width=2)
    folds = (line(f"M-6,4 Q-9,14 -9,{long} M2,4 Q2,14 3,{long + 1}", "#000", 1.4, 'opacity=".3"')
             + line(f"M-17,{long - 1} Q0,{long + 4} {15 if looks.woman else 16},{long - 1}", fill(looks.trim), 2.6))
    plates = ""
    if looks.armour:
        metal = "gold" if looks.armour > 1 else "steel"
        plates = path("M-13,2 L-16,15 Q-10,20 -5,17 L-4,3Z M13,2 L15,15 Q10,20 6,17 L5,3Z", fill(metal), width=1.6)
    return flap + folds + plates


def face(looks):
    if looks.face == "skull":
        return at(1, -19, symbols.skull(), .72) + path("M-8,-3 Q2,4 12,-4 L11,-1 Q2,6 -7,0Z", "url(#bone)", width=1.6)
    skin, shade = SKIN[looks.skin]
    head = path("M-14,-20 Q-15,-2 4,-1 Q17,-2 17,-18 Q17,-35 1,-36 Q-14,-35 -14,-20Z", skin, width=2)
    head += f'<path d="M-13,-16 Q-12,-3 4,-2 Q12,-3 15,-10 Q8,-5 0,-7 Q-9,-9 -13,-16Z" fill="{shade}" opacity=".45"/>'
    ear = path("M-7,-18 Q-13,-20 -12,-13 Q-10,-8 -6,-11Z", skin, width=1.6)
    if looks.face == "blank":  # only faint closed eyes, and a mark on the forehead
        return (head + ear + line("M-2,-16 Q3,-13 8,-16 M10,-16 Q13,-14 16,-16", shade, 2, 'opacity=".8"')
                + disc(5, -28, 2.6, "#c8452f", "none"))
    iris = "#c81e10" if looks.evil else "#31201c"
    tall = 5.4 if looks.woman else 4.6
    eyes = "".join(
        oval(x, -15, rx, tall, "#fff") + oval(x + .8, -14.6, rx * .72, tall * .8, iris)
        + oval(x + 1.4, -16.6, rx * .3, 1.3, "#fff") for x, rx in ((3.5, 3.4), (12.6, 2.7)))
    if looks.woman:
        brows = (line("M-1,-19.5 Q3,-22 7,-19.5 M10.4,-19.5 Q13,-21.5 15.6,-19", INK, 2)
                 + oval(0, -9, 3, 1.8, "#f08a7a", .5) + oval(14, -9, 2, 1.6, "#f08a7a", .5))
        mouth = line("M7,-6.5 Q9,-5.4 11,-6.7", "#b8322c", 2)
    else:
        brows = line("M-1,-22.5 L7.5,-20 M10.5,-20 L16,-22" if not looks.evil else "M-1,-24 L8,-19 M10.5,-19 L16.5,-23",
                     INK, 2.8)
        mouth = line("M6,-6.5 Q9,-5.5 11.5,-7" if not looks.evil else "M5,-6 Q9,-9 13,-6.4", "#6d2a20", 2)
    beard = (path("M-8,-12 Q-6,-1 0,1 Q4,12 9,4 Q17,1 16,-9 Q12,-4 9,-8 Q3,-3 -8,-12Z", looks.hair, width=1.6)
             if looks.beard else "")
    patch = disc(3.6, -15.5, 5.6, INK, "none") + line("M-13,-24 L17,-10", INK, 2) if looks.face == "patch" else ""
    wrinkles = line("M-3,-9 Q-1,-7 -2,-4 M14,-9 Q15,-7 14,-5", shade, 1.6) if looks.face == "old" else ""
    return head + ear + eyes + brows + wrinkles + beard + ("" if looks.beard else mouth) + patch


def hair_of(looks):
    """Returns three parts of the hair: the part behind the body, the part on the head, and a ponytail that swings. All
    are empty if hat_of() draws the hair."""
    h = looks.hair
    cap = (path(
        "M-15,-12 Q-21,-41 3,-40 Q21,-39 18,-21 Q15,-27 11,-28 Q9,-24 5,-27 Q0,-22 -4,-24 "
        "Q-5,-17 -8,-17 L-9,-9 Q-13,-7 -15,-12Z", h, width=2)
           + line("M-10,-33 Q-2,-38 8,-36", "#fff", 2, 'opacity=".22"'))
    ribbon = fill("red" if looks.cloth != "red" else "gold")
    tail = path("M2,-4 Q-14,-8 -20,6 Q-26,22 -20,36 Q-16,26 -11,20 Q-13,30 -9,34 Q-3,16 4,4Z", h, width=2)
    mane = path("M-13,-6 Q-25,12 -21,44 Q-14,36 -12,46 Q-6,38 -2,45 Q4,28 8,0 Q0,-14 -13,-6Z", h, width=2)
    if looks.head == "topknot":
        return "", cap + disc(-2, -44, 6.5, h, width=2) + line("M-7,-39.5 Q-2,-37.5 3,-39.5", ribbon, 3.4), ""
    if looks.head == "ponytail":
        return "", cap + line("M-11,-35 Q-7,-32 -4,-37", ribbon, 4), tail
    if looks.head == "buns":
        flower = ("".join(
            oval(-9 + 4 * math.cos(a), -41
                 + 4 * math.sin(a), 2.8, 2.8, "#f6a3b4", 1, 'stroke="#7f3645" stroke-width=".8"')
            for a in (0, 1.26, 2.5, 3.77, 5)) + disc(-9, -41, 2, GOLD, "none"))
        return (mane, disc(-12, -36, 7.5, h, width=2) + disc(10, -42, 6.5, h, width=2) + cap + flower
                + path("M-15,-16 Q-18,2 -14,10 Q-9,2 -9,-12Z", h, width=1.8), "")
    if looks.head == "wild":
        return ("",
                path(
                    "M-15,-10 Q-26,-14 -24,-22 L-18,-22 Q-26,-34 -17,-38 L-13,-33 Q-13,-46 -3,-46 L0,-40 "
                    "Q8,-50 16,-42 L14,-36 Q22,-32 18,-21 Q13,-28 9,-27 L3,-23 L0,-27 L-5,-20 L-9,-9Z", h, width=2), "")
    if looks.head == "bald":
        return ("", symbols.shine("M-4,-33 Q4,-36 10,-32 Q4,-33 -2,-29Z", .6)
                + "".join(disc(x, y, 1.2, "#7a4a2c", "none") for x, y in ((3, -31), (8, -31), (5.5, -28))), "")
    return "", "", ""


def hat_of(looks):
    """Returns a hat, a helmet or a hood, with the hair that it leaves visible."""
    if looks.head == "mask":
        return (path(
            "M-15,-10 Q-20,-40 2,-40 Q20,-39 18,-20 L18,-19 Q8,-24 -8,-20Z M-12,-11 Q4,-8 17,-11 "
            "Q15,0 4,0 Q-9,-1 -12,-11Z", "url(#night)", width=2) + line("M-15,-21 Q2,-26 18,-21", fill("red"), 3))
    if looks.head == "headband":
        return (path("M-15,-14 Q-19,-40 3,-39 Q19,-38 18,-25 Q2,-31 -11,-24Z", looks.hair, width=2)
                + line("M-14,-24 Q2,-31 18,-24", fill(looks.trim), 5)
                + path("M-13,-24 L-28,-18 L-25,-25 L-29,-30Z", fill(looks.trim), width=1.4))
    if looks.head == "helmet":
        return (path("M-17,-10 Q-20,-42 2,-42 Q21,-41 19,-22 L18,-24 Q8,-30 -6,-25 L-7,-9Z", "url(#steel)", width=2)
                + line("M-15,-26 Q2,-34 18,-26", GOLD, 3)
                + path("M0,-41 Q-3,-58 -20,-56 Q-9,-50 -6,-41Z", "url(#red)", width=1.8))
    if looks.head == "bun":
        return (path("M-15,-12 Q-20,-40 3,-39 Q20,-38 18,-22 Q8,-34 -2,-28 Q-8,-24 -9,-10Z", looks.hair, width=2)
                + disc(-9, -41, 8, looks.hair, width=2) + line("M-20,-44 L4,-38", GOLD, 2.6)
                + disc(-21, -44, 2.4, "url(#red)", width=1.2))
    if looks.head == "turban":
        return (path("M-17,-18 Q-20,-42 3,-41 Q22,-40 19,-21 Q2,-30 -17,-18Z", fill(looks.trim), width=2)
                + line("M-15,-24 Q2,-37 18,-29 M-13,-31 Q2,-40 15,-35", "#000", 1.5, 'opacity=".4"')
                + path("M-15,-20 L-26,-8 L-22,-21 L-28,-24Z", fill(looks.trim), width=1.6))
    if looks.head == "fish":  # a rusted helmet with fins
        return (path("M-17,-8 Q-20,-42 2,-42 Q21,-41 19,-21 Q10,-27 4,-23 L-4,-27 L-6,-9Z", "url(#jade)", width=2)
                + path("M-8,-40 Q-14,-56 -26,-54 Q-18,-46 -20,-36 Q-30,-34 -30,-24 Q-20,-26 -16,-20Z", "url(#leaf)",
                       width=1.8) + line("M-12,-40 L-20,-49 M-17,-32 L-26,-29", INK, 1.3))
    if looks.head == "hood":
        return path("M-15,4 Q-24,-26 -10,-38 Q4,-46 16,-36 Q22,-28 18,-20 Q10,-30 0,-26 Q-8,-20 -7,2Z",
                    fill(looks.cloth), width=2)
    if looks.head == "horns":
        return (path("M-13,-30 Q-30,-36 -28,-54 Q-20,-40 -4,-39Z M13,-33 Q28,-40 25,-57 Q18,-44 5,-39Z", "url(#bone)",
                     width=2) + path(
                         "M-15,-10 Q-24,-20 -18,-30 Q-12,-42 2,-40 Q18,-39 18,-24 L13,-29 L8,-24 L3,-29 L-2,-22 "
                         "L-7,-25 L-9,-9Z", looks.hair, width=2))
    return ""


def crest(looks):
    """The headdress that belongs to armour. Only people with open hair wear it."""
    if looks.head not in ("topknot", "ponytail", "wild", "buns"):
        return ""
    if looks.armour == 1:
        return line("M-13,-27 Q2,-34 18,-27", "#a9b4ba", 4) + disc(9, -30.5, 3.4, "url(#red)", width=1.4)
    if looks.armour == 2:
        return (path("M-13,-25 Q2,-34 18,-26 L17,-32 L12,-36 L9,-46 L5,-37 L-3,-37 L-13,-31Z", "url(#gold)", width=1.8)
                + disc(8, -33, 3.2, "url(#red)", width=1.3)
                + path("M-12,-31 Q-26,-44 -34,-40 Q-26,-34 -22,-24Z", "url(#gold)", width=1.6))
    return ""


def cape(looks):
    return (path("M-8,0 Q-22,18 -27,58 Q-14,54 -6,60 Q4,40 8,0Z", fill(looks.cape), width=2)
            + line("M-6,8 Q-14,30 -16,54", "#000", 1.6, 'opacity=".3"'))


def weapon(kind):
    """A weapon with its handle at (0, 0). It points to the right when the arm hangs down."""
    if kind == "sword":
        return at(0, 0, symbols.sword(62, "steel", "gold", "red"), 1.05, 90)
    if kind == "sabre":
        return (path("M8,-4 Q36,-10 64,-15 Q60,-2 46,4 Q26,8 8,5Z", "url(#steel)", width=2)
                + line("M12,2 Q34,4 52,-5", "#fff", 1.4, 'opacity=".7"')
                + path("M4,-9 H10 V9 H4Z", "url(#gold)", width=1.6) + box(-12, -3, 16, 6, "url(#red)", 2, INK, 1.6)
                + disc(-14, 0, 4, "url(#gold)", width=1.5)
                + "".join(disc(x, y, 2, GOLD, INK, 1) for x, y in ((26, -9), (38, -11.5), (50, -14))))
    if kind == "spear":
        return (line("M-38,0 H56", INK, 6) + line("M-38,0 H56", "#8a4a2a", 3.4)
                + path("M54,-6 L82,0 L54,6 L59,0Z", "url(#steel)", width=1.8)
                + path("M50,-3 Q46,10 36,13 Q46,4 44,-1Z", "url(#red)", width=1.4))
    if kind == "staff":
        return (line("M-36,0 H50", INK, 7) + line("M-36,0 H50", "#9c6a34", 4.2)
                + box(40, -4.5, 14, 9, "url(#gold)", 2, INK, 1.6) + box(-40, -4.5, 12, 9, "url(#gold)", 2, INK, 1.6))
    if kind == "axe":
        return (line("M-12,0 H44", INK, 7) + line("M-12,0 H44", "#7a4a2a", 4)
                + path("M32,-4 Q30,-22 46,-26 Q58,-10 50,4 Q42,4 32,4Z", "url(#steel)", width=2)
                + path("M32,4 L26,14 L42,5Z", "url(#steel)", width=1.6))
    if kind == "club":
        return (path("M-8,-3.5 L40,-10 Q52,0 40,10 L-8,3.5Z", "url(#wood)", width=2) + "".join(
            path(f"M{x},{y} l3,{-6 if y < 0 else 6} l3,{5 if y < 0 else -5}Z", "url(#bone)", width=1.2)
            for x, y in ((20, -7), (32, -9), (22, 7), (34, 9))))
    if kind == "hammer":
        return (line("M-10,0 H34", INK, 7) + line("M-10,0 H34", "#7a4a2a", 4)
                + path("M24,-17 H46 V17 H24Z", "url(#grey)", width=2.2) + line("M24,-9 H46 M24,9 H46", GOLD, 2))
    if kind == "dagger":
        return at(0, 0, symbols.sword(34, "steel", "grey", "night"), 1, 90)
    if kind == "bow":  # the forward hand holds it
        return (line("M2,-34 Q30,-26 24,0 Q30,26 2,34", INK, 6.5)
                + line("M2,-34 Q30,-26 24,0 Q30,26 2,34", "#a2632f", 3.6) + line("M2,-34 L2,34", "#f3ead2", 1.4)
                + box(21, -6, 7, 12, "url(#red)", 2, INK, 1.4))
    if kind == "door":  # a shield as large as a door
        return (path("M-9,-36 Q6,-44 21,-36 V34 Q6,42 -9,34Z", "url(#steel)", width=2.2)
                + line("M-5,-32 Q6,-38 17,-32 V30 Q6,36 -5,30Z", GOLD, 2) + at(6, -2, symbols.beast(), .36))
    if kind == "qin":  # a zither of seven strings
        return (path("M-24,-7 Q-28,0 -24,7 L46,9 Q54,0 46,-9Z", "url(#wood)", width=2)
                + path("M-20,-4.5 L46,-6 Q49,0 46,6 L-20,4.5Z", "#7a3a1c", "none")
                + line("M-22,-3 L47,-3.6 M-22,0 H48 M-22,3 L47,3.6", "#f6e6b8", 1)
                + "".join(disc(x, -6.5, 1.2, GOLD_LIGHT, "none")
                          for x in range(-12, 42, 9)) + box(38, -7, 3, 14, "url(#gold)")
                + path("M-25,2 Q-30,10 -28,18 L-23,17 Q-25,10 -22,4Z", "url(#red)", width=1.2))
    if kind == "bamboo":
        return (line("M-30,0 H52", INK, 6) + line("M-30,0 H52", "#8fae52", 3.4)
                + line("M-16,-2 V2 M0,-2 V2 M16,-2 V2 M32,-2 V2", "#3f5a20", 1.6))
    if kind == "broom":
        return (line("M-40,0 H30", INK, 6) + line("M-40,0 H30", "#9c6a34", 3.4)
                + path("M28,-4 Q44,-16 62,-17 Q58,0 62,17 Q44,16 28,4Z", "url(#bone)", width=1.8)
                + line("M36,-5 L58,-11 M38,0 H58 M36,5 L58,11", "#8f7a52", 1.4) + line("M32,-6 V6", "#c8452f", 3))
    if kind == "trident":
        return (line("M-36,0 H52", INK, 6) + line("M-36,0 H52", "#4f7a6a", 3.4) + path(
            "M46,-3 Q46,-14 72,-13 L54,-8 L54,-3 L80,0 L54,3 L54,8 L72,13 Q46,14 46,3Z", "url(#steel)", width=1.8))
    if kind == "lantern":
        return line("M-16,0 H34", INK, 5.5) + line("M-16,0 H34", "#7a4a2a", 3) + at(32, 0, scenery.lantern(.95), 1, -58)
    if kind == "needles":
        return (line("M-2,-6 L28,-14 M0,0 H32 M-2,6 L28,14", INK, 3.6)
                + line("M-2,-6 L28,-14 M0,0 H32 M-2,6 L28,14", "#c6e0a0", 1.6))
    if kind == "beads":
        return "".join(
            disc(12 + 15 * math.cos(a), 15 * math.sin(a), 4.2, "url(#red)", width=1.4)
            for a in [i * .628 for i in range(10)])
    if kind == "claws":
        return path("M2,-6 Q18,-8 24,2 Q12,-2 2,0Z M2,0 Q18,2 20,12 Q10,6 0,5Z", "url(#steel)", width=1.5)
    return ""


def person(looks):
    """Returns the figure of a person, without animations."""
    behind, on_head, swinging = hair_of(looks)
    bulk = looks.bulk

    def widened(picture, share=1.0):
        """Widens the picture by this share of the additional bulk."""
        if bulk == 1:
            return picture
        return f'<g transform="scale({1 + (bulk - 1) * share:.3f},1)">{picture}</g>'

    shadow = oval(0, 0, 30 * bulk, 7, "#000", .38)
    arm_x, hip_x = 9 * bulk, 6 * bulk
    bones = [
        Bone("shadow", picture=shadow),
        Bone("ground"),
        Bone("hips", "ground", (0, 43)),
        Bone("chest", "hips", (0, 1)),
        Bone("aura", "ground", (0, 58), AURA, hidden=True, soft=True),
        *([Bone("cape", "chest", (-4, 31), cape(looks), 6)] if looks.cape else []),
        *([Bone("mane", "chest", (-2, 40), behind, 4)] if behind else []),
        Bone("far arm", "chest", (arm_x - 2, 28), upper_arm(looks), -8),
        Bone("far hand", "far arm", (0, -15), forearm(looks), -52),
        *([Bone("far weapon", "far hand", (0, -16), weapon(looks.offhand), 0)] if looks.offhand else []),
        Bone("far leg", "hips", (hip_x - 1, -2), widened(thigh(looks), .5), -16),
        Bone("far foot", "far leg", (0, -19), shin(looks), 12),
        Bone("near leg", "hips", (-hip_x, -2), widened(thigh(looks), .5), 14),
        Bone("near foot", "near leg", (0, -19), shin(looks), 4),
        Bone("skirt", "hips", (0, 1), widened(skirt(looks)), 0),
        Bone("body", "chest", (0, 0), widened(torso(looks))),
        Bone("head", "chest", (1, 32), "", -2),
        *([Bone("tail", "head", (-9, 34), swinging, 4)] if swinging else []),
        Bone("face", "head", (0, 0),
             face(looks) + on_head + hat_of(looks) + crest(looks)),
        Bone("near arm", "chest", (-arm_x, 28), upper_arm(looks), 4),
        Bone("near hand joint", "near arm", (0, -15), "", -62),
        Bone("weapon", "near hand joint", (0, -16), weapon(looks.weapon), 18),
        Bone("near hand", "near hand joint", (0, 0), forearm(looks)),
        *([Bone("shot", "ground", (44, 66), MISSILES[looks.weapon], hidden=True)] if looks.weapon in MISSILES else []),
        Bone("slash", "ground", (34, 52), SLASH, hidden=True),
        Bone("burst", "ground", (52, 40), BURST, hidden=True),
    ]
    return Figure(bones, scale=looks.scale)


@dataclass
class BeastLooks:
    """Appearance of a beast."""
    coat: str = "grey"
    belly: str = "#d9d0c4"
    kind: str = "wolf"  # "wolf" or "lion"
    scale: float = 1.0


def leg(looks, is_far):
    shape = "M-7,-6 Q-10,12 -6,27 L-7,36 Q-2,39 8,37 Q9,32 4,30 Q8,12 7,-6 Q0,-11 -7,-6Z"
    curls = line("M-6,24 q3,-4 6,0 q3,-4 5,0", INK, 1.5) if looks.kind == "lion" else ""
    return (path(shape, fill(looks.coat), width=2) + curls + line("M0,36.5 v-3 M4,36.5 v-3", INK, 1.2) +
            (path(shape, "#000", "none", 0, 'opacity=".28"') if is_far else ""))


def trunk(looks):
    back = path(
        "M-30,-21 L-27,-27 L-20,-22 L-12,-28 L-6,-21 L2,-28 L8,-22 L14,-31 L19,-26 L25,-34 "
        "L32,-27 L35,-33 L38,-22 Q10,-14 -30,-21Z", "#2b2428", width=1.6)
    if looks.kind == "lion":
        back = "".join(
            line(f"M{x},{y} a4,4 0 1 1 4,4", "#4c4640", 2)
            for x, y in ((-30, -12), (-18, -8), (-6, -12), (6, -8), (-24, 0), (0, 0)))
    return (path("M-42,0 Q-46,-20 -24,-23 Q4,-20 26,-29 Q44,-26 42,-2 Q36,18 14,15 Q-8,7 -20,14 Q-38,16 -42,0Z",
                 fill(looks.coat), width=2.2)
            + path("M-28,13 Q-8,6 14,14 Q32,17 39,6 Q26,8 14,6 Q-6,0 -28,7Z", looks.belly, "none", 0, 'opacity=".85"')
            + back)


def snout(looks):
    """The upper part of the head. The jaw is a bone of its own."""
    head = path("M-14,6 Q-20,-16 -4,-22 Q12,-25 18,-12 L34,-6 Q39,-3 36,3 L16,7 Q0,14 -14,6Z", fill(looks.coat),
                width=2.2)
    eye = (path("M8,-10 L18,-7 Q13,-2 8,-5Z", "#ffe27a", width=1.5) + disc(13, -6.5, 1.7, "#a01808", "none")
           + line("M5,-14 L17,-9", INK, 2.8))
    nose = (path("M31,-8 Q39,-7 37,-2 L32,-3Z", INK, "none")
            + path("M24,4.6 L26,11 L29,4 M32,3.4 L33.4,8 L35.4,2.8", "#fff6e0", width=1.2))
    if looks.kind == "lion":
        mane = "".join(
            disc(x, y, r, fill(looks.coat), width=2) + line(
                f"M{x - r * .4:.1f},{y} a{r * .45:.1f},{r * .45:.1f} 0 1 1 {r * .5:.1f},{r * .5:.1f}", "#4c4640", 1.6)
            for x, y, r in ((-20, 12, 10), (-25, -2, 10), (-22, -17, 10), (-11, -27, 10), (3, -30, 9), (14, -24, 8),
                            (-12, 18, 9)))
        return mane + head + eye + nose + line("M20,-14 Q28,-16 30,-9", "#4c4640", 2)
    return (path("M-8,-16 L-13,-36 L3,-22Z M3,-20 L6,-36 L14,-18Z", fill(looks.coat), width=2) + head
            + path("M-12,5 Q-20,4 -26,8 Q-20,0 -20,-6 L-12,-4Z", looks.belly, width=1.6)
            + path("M14,5 Q24,5 36,1 L36,3 L16,7Z", looks.belly, "none") + nose + eye)


def beast(looks):
    """Returns the figure of a beast, without animations."""
    jaw = (path("M-2,-2 Q12,-3 22,-5 L21,1 Q8,7 -3,4Z", "#a8342a", width=1.8)
           + path("M15,-4 L17,-9 L19,-4.6Z", "#fff6e0", width=1.1))
    tail = path("M4,-5 Q-14,-12 -26,0 Q-36,10 -38,22 Q-22,20 -14,12 Q-4,8 4,6Z", fill(looks.coat), width=2)
    if looks.kind == "lion":
        tail = path("M4,4 Q-10,4 -16,-6 Q-28,-4 -26,-16 Q-38,-22 -28,-34 Q-26,-24 -18,-26 Q-8,-24 -8,-14 Q0,-10 4,-6Z",
                    fill(looks.coat), width=2)
    bones = [
        Bone("shadow", picture=oval(0, 0, 50, 8, "#000", .38)),
        Bone("ground"),
        Bone("aura", "ground", (0, 46), AURA, hidden=True, soft=True),
        Bone("trunk", "ground", (0, 46)),
        Bone("tail", "trunk", (-38, 12), tail),
        Bone("far hind", "trunk", (-22, -6), leg(looks, is_far=True), 6),
        Bone("far fore", "trunk", (32, -6), leg(looks, is_far=True), -8),
        Bone("body", "trunk", (0, 0), trunk(looks)),
        Bone("near hind", "trunk", (-31, -8), leg(looks, is_far=False)),
        Bone("near fore", "trunk", (22, -8), leg(looks, is_far=False), 2),
        Bone("neck", "trunk", (38, 16)),
        Bone("jaw", "neck", (14, -6), jaw),
        Bone("face", "neck", (2, 2), snout(looks)),
        Bone("burst", "ground", (82, 46), BURST, hidden=True)
    ]
    return Figure(bones, scale=looks.scale)


# --- Effects of attacks

SLASH = ('<path d="M-30,-52 Q44,-50 46,6 Q44,44 2,54 Q30,28 24,0 Q14,-34 -30,-52Z" fill="url(#bright)" opacity=".9"/>'
         '<path d="M-22,-50 Q34,-42 35,4 Q33,34 10,50 Q28,26 22,0 Q12,-32 -22,-50Z" fill="#fff" opacity=".85"/>')
BURST = ("".join(f'<path d="M0,-5 L{r},0 L0,5Z" transform="rotate({i * 30})" fill="url(#bright)"/>'
                 for i, r in enumerate((40, 24, 34, 22, 42, 26, 36, 22, 40, 24, 34, 26)))
         + disc(0, 0, 13, "#fff", "none"))
AURA = oval(0, 0, 62, 74, "url(#lamp)")

# --- Missiles. They fly to the right.

ARROW = (line("M-26,0 H14", INK, 4.4) + line("M-26,0 H14", "#c89a5c", 2.2)
         + path("M12,-5 L26,0 L12,5Z", "url(#steel)", width=1.4)
         + path("M-28,-5 L-18,0 L-28,5 L-24,0Z", "url(#red)", width=1.2))
PETALS = ("".join(
    at(x, y, path("M0,-7 Q7,0 0,7 Q-7,0 0,-7Z", "url(#pink)", "#7f3645", 1), 1, turn)
    for x, y, turn in ((0, 0, 20), (12, -9, 70), (14, 7, 130), (-12, 6, 200), (-10, -10, 260),
                       (26, 0, 90))) + oval(6, 0, 34, 20, "url(#lamp)", .8))
SOUND_WAVES = ("".join(
    line(f"M{x},-{h} Q{x + h * .7:.0f},0 {x},{h}", "#fff6c8", 5 - i, f'opacity="{1 - i * .22:.2f}"')
    for i, (x, h) in enumerate(((14, 20), (2, 15), (-9, 10)))) + at(-8, 0, PETALS, .7))
GHOST_FIRE = (path("M24,0 Q10,-16 -8,-12 Q-30,-8 -34,2 Q-22,0 -16,4 Q-26,8 -24,14 Q0,16 24,0Z", "url(#jade)", width=1.4)
              + oval(6, 0, 10, 7, "#e6ffe0", .9))
NEEDLES = at(-14, 0, weapon("needles"))
STONE = disc(0, 0, 13, "url(#grey)", width=2) + line("M-6,-4 L2,2 L0,9", INK, 1.6)
LIGHT_BALL = oval(0, 0, 30, 26, "url(#lamp)") + disc(0, 0, 12, "url(#gold)")
MISSILES = {
    "bow": ARROW,
    "qin": SOUND_WAVES,
    "sword": at(0, 0, SLASH, .6),
    "sabre": STONE,
    "dagger": at(-20, 0, weapon("dagger")),
    "needles": NEEDLES,
    "lantern": GHOST_FIRE,
    "beads": LIGHT_BALL,
    "broom": at(0, 0, SLASH, .6)
}
