"""Small symbols for buttons and icons. Each is about 56 points wide, with (0, 0) in the middle."""
from style import *


def shine(d, opacity=.45):
    """A reflection of light, in the shape of this path."""
    return path(d, "#fff", "none", 0, f'opacity="{opacity}"')


def envelope():
    return (path("M-27,-17 H27 V18 H-27Z", "url(#paper)") + line("M-27,18 L-7,1 M27,18 L7,1")
            + path("M-27,-17 L0,7 L27,-17Z", "#f6ead0") + disc(0, 5, 8, "url(#red)")
            + text(0, 9.5, 12, "信", "#ffd98a", width=0))


def scroll():
    return (path("M-19,-24 H19 V24 H-19Z", "url(#paper)")
            + line("M-11,-13 H11 M-11,-5 H11 M-11,3 H11 M-11,11 H4", "#7a5a36", 2.2)
            + path("M-25,-29 H25 V-21 H-25Z M-25,21 H25 V29 H-25Z", "url(#red)") + disc(-26, -25, 3.6, "url(#gold)")
            + disc(26, -25, 3.6, "url(#gold)") + disc(-26, 25, 3.6, "url(#gold)") + disc(26, 25, 3.6, "url(#gold)"))


def gift():
    return (path("M-24,-4 H24 V25 H-24Z", "url(#red)") + path("M-28,-14 H28 V-3 H-28Z", "url(#red)")
            + box(-5, -14, 10, 39, "url(#gold)", 0, INK, 1)
            + path("M0,-14 Q-22,-34 -20,-18 Q-18,-12 0,-14 Q22,-34 20,-18 Q18,-12 0,-14Z", "url(#gold)")
            + shine("M-22,-2 h6 v24 h-6Z", .15))


def ingot(tone="gold"):
    return (path("M-12,-3 Q-11,-20 0,-20 Q11,-20 12,-3Z", f"url(#{tone})") + path(
        "M-30,-9 Q-24,18 -13,19 H13 Q24,18 30,-9 Q19,-11 12,-2 Q6,5 0,5 Q-6,5 -12,-2 Q-19,-11 -30,-9Z", f"url(#{tone})")
            + shine("M-7,-14 Q-2,-18 3,-16 Q-4,-13 -6,-7Z", .7) + shine("M-25,-4 Q-19,12 -12,14 Q-19,5 -20,-6Z", .5))


def ingots():
    return at(-13, 10, ingot(), .72) + at(14, 11, ingot(), .72) + at(0, -7, ingot(), .86)


def coin(r=25.0):
    half_hole = r * .3  # the hole is square
    return (disc(0, 0, r, "url(#gold)") + disc(0, 0, r * .8, "none", GOLD_DARK, 1.6)
            + box(-half_hole, -half_hole, 2 * half_hole, 2 * half_hole, "#3a210d", 1, INK, 1.4) + "".join(
                oval(x * r * .55, y * r * .55, r * .13, r * .09, GOLD_DARK)
                for x, y in ((0, 1), (0, -1), (1, 0), (-1, 0))) + shine(
                    f"M{-r * .8},{-r * .1} A{r * .8},{r * .8} 0 0 1 {-r * .1},{-r * .8} L{-r * .1},{-r * .65} "
                    f"A{r * .65},{r * .65} 0 0 0 {-r * .65},{-r * .1}Z", .7))


def coins():
    return at(-12, 8, coin(15)) + at(12, 9, coin(15)) + at(0, -8, coin(16))


def bubble():
    return (
        path("M-26,-20 Q-26,-25 -21,-25 H21 Q26,-25 26,-20 V8 Q26,13 21,13 H-4 L-17,26 L-14,13 H-21 "
             "Q-26,13 -26,8Z", "url(#paper)") + "".join(disc(x, -6, 4, "url(#red)", "none") for x in (-13, 0, 13)))


def question():
    """A book with a question mark, the symbol of help."""
    return (path("M-18,-26 H22 V26 H-18 Q-24,24 -24,18 V-20 Q-24,-26 -18,-26Z", "url(#blue)")
            + line("M-16,-26 V26", GOLD, 2) + text(4, 12, 34, "？"))


def gear():
    teeth = "".join(at(0, 0, box(-6, -27, 12, 12, "url(#steel)", 2, INK, 1.6), turn=turn) for turn in range(0, 360, 45))
    return teeth + disc(0, 0, 19, "url(#steel)") + disc(0, 0, 8, "url(#wood)")


def flute():
    """A bamboo flute with notes above it."""
    bamboo = (box(-27, -5, 54, 10, "url(#jade)", 4, INK, 1.6)
              + "".join(disc(x, 0, 2, INK, "none") for x in (-8, 0, 8, 16)))
    notes = (path("M-8,-10 V-26 L10,-30 V-14", "none", INK, 3) + disc(-12, -10, 5, "url(#gold)")
             + disc(6, -14, 5, "url(#gold)"))
    return at(0, 12, bamboo, turn=-14) + notes


def drum():
    return (path("M-22,-12 V14 Q0,28 22,14 V-12Z", "url(#red)") + oval(0, -12, 22, 9, INK)
            + oval(0, -12, 20, 7.4, "#f6ecd2") + line("M-6,-16 L-24,-30 M8,-16 L24,-30", INK, 5)
            + line("M-6,-16 L-24,-30 M8,-16 L24,-30", GOLD, 2.4))


def microphone():
    return (line("M-15,-4 Q-15,14 0,14 Q15,14 15,-4 M0,14 V24 M-10,25 H10", INK, 6)
            + line("M-15,-4 Q-15,14 0,14 Q15,14 15,-4 M0,14 V24 M-10,25 H10", GOLD, 3)
            + box(-9, -28, 18, 34, "url(#steel)", 9, INK, 1.8) + line("M-8,-12 H8 M-8,-5 H8", INK, 1.4))


def camera():
    return (path("M-24,-12 H10 V18 H-24Z", "url(#blue)") + path("M10,-2 L26,-12 V18 L10,9Z", "url(#blue)")
            + disc(-14, -19, 8, "url(#steel)") + disc(2, -19, 8, "url(#steel)")
            + path("M-12,-4 L3,3 L-12,11Z", "url(#gold)"))


def calendar():
    return (path("M-24,-20 H24 V25 H-24Z", "url(#paper)") + path("M-24,-20 H24 V-8 H-24Z", "url(#red)")
            + line("M-13,-26 V-14 M13,-26 V-14", INK, 5) + line("M-13,-26 V-14 M13,-26 V-14", GOLD, 2.4)
            + text(0, 19, 30, "七", "#9c2a1c", width=0, outline="none"))


def demon():
    return (path("M-17,-12 Q-31,-18 -28,-33 Q-22,-20 -9,-20Z M17,-12 Q31,-18 28,-33 Q22,-20 9,-20Z", "url(#bone)")
            + path(
                "M0,-23 Q22,-23 23,-3 Q23,10 14,14 L12,25 L4,21 L0,27 L-4,21 L-12,25 L-14,14 Q-23,10 "
                "-23,-3 Q-22,-23 0,-23Z", "url(#purple)")
            + path("M-17,-6 L-4,0 Q-6,7 -12,6 Q-17,4 -17,-6Z M17,-6 L4,0 Q6,7 12,6 Q17,4 17,-6Z", "#ffe27a", INK, 1.4)
            + disc(-10, 2, 2, "#b02010", "none") + disc(10, 2, 2, "#b02010", "none")
            + path("M-10,13 H10 L8,21 L5,14 H-5 L-8,21Z", "#fff6e0", INK, 1)
            + line("M-15,-12 L-4,-5 M15,-12 L4,-5", INK, 2.6))


def waves():
    return (path("M-28,18 Q-30,-8 -8,-20 Q10,-28 20,-12 Q8,-18 3,-7 Q0,2 10,6 Q20,9 28,2 V24 H-28Z", "url(#blue)")
            + line("M-22,16 Q-20,-4 -3,-12 M-14,18 Q-12,4 0,2 M4,15 Q14,18 26,11", "#dff0fa", 2.4)
            + path("M20,-12 Q14,-22 2,-23 Q10,-30 18,-24 Q27,-18 20,-12Z", "#eef8fc", INK, 1.2)
            + disc(24, -24, 2.4, "#eef8fc", INK, .8))


def taiji(dark="#241d35", light="#f6ecd2"):
    r = 24
    return (disc(0, 0, r, light, INK, 2)
            + f'<path d="M0,{-r} A{r},{r} 0 0 1 0,{r} A{r / 2},{r / 2} 0 0 1 0,0 A{r / 2},{r / 2} 0 0 0 '
            f'0,{-r}Z" fill="{dark}"/>' + disc(0, -r / 2, 3.6, dark, "none") + disc(0, r / 2, 3.6, light, "none")
            + disc(0, 0, r + 1, "none", GOLD, 2))


def sword(length=56.0, blade="steel", guard="gold", grip="red"):
    """A sword that points up, with its grip at (0, 0)."""
    return (path(f"M-3.4,-8 L-2.8,{-length + 8} L0,{-length} L2.8,{-length + 8} L3.4,-8Z", f"url(#{blade})", INK, 1.4)
            + line(f"M0,-9 V{-length + 5}", "#fff", 1, 'opacity=".7"')
            + path("M-9,-9 Q0,-4 9,-9 L7,-4 Q0,-1 -7,-4Z", f"url(#{guard})", INK, 1.2)
            + box(-2.4, -4, 4.8, 14, f"url(#{grip})", 1, INK, 1.2) + disc(0, 12, 3.4, f"url(#{guard})", INK, 1.2))


def crossed_swords(**kinds):
    return at(-17, 19, sword(**kinds), 1, 40) + at(17, 19, sword(**kinds), 1, -40)


def red_packet():
    return (path("M-19,-28 H19 V28 H-19Z", "url(#red)") + path("M-19,-28 H19 V-12 Q0,4 -19,-12Z", COLOURS["red"][0])
            + disc(0, -4, 10, "url(#gold)") + text(0, 1.6, 15, "福", "#8e2a1c", width=0)
            + line("M-13,18 H13", GOLD, 1.6))


def beast():
    """The head of a horned monster, the symbol of bosses."""
    return (path("M-15,-15 Q-34,-14 -31,-34 Q-24,-24 -6,-25Z M15,-15 Q34,-14 31,-34 Q24,-24 6,-25Z", "url(#gold)")
            + path(
                "M-22,-8 Q-22,-26 0,-26 Q22,-26 22,-8 L28,-2 L20,2 Q18,14 10,17 L9,27 H-9 L-10,17 "
                "Q-18,14 -20,2 L-28,-2Z", "url(#red)")
            + path("M-16,-9 L-4,-3 L-7,3 Q-15,2 -16,-9Z M16,-9 L4,-3 L7,3 Q15,2 16,-9Z", "#ffe27a", INK, 1.4)
            + path("M-9,13 L-7,23 L-3,16 H3 L7,23 L9,13Z", "#fff6e0", INK, 1) + oval(-3, 7, 1.6, 2, INK)
            + oval(3, 7, 1.6, 2, INK))


def eagle():
    """A head in profile, looking to the right."""
    return (path("M-20,30 Q-26,4 -14,-12 Q-4,-26 12,-22 Q26,-18 31,-4 L32,6 Q26,1 20,2 Q16,12 20,30Z", "url(#wood)")
            + path("M-12,30 Q-15,10 -4,2 L0,12 L5,4 L8,14 L12,6 Q12,18 16,30Z", "url(#bone)")
            + path("M12,-8 Q28,-10 33,6 Q28,4 24,6 Q16,8 11,4Z", "url(#gold)") + path("M0,-13 L13,-10", "none", INK, 3)
            + disc(7, -6, 3.2, "#ffe27a", INK, 1.2) + disc(7.6, -6, 1.4, INK)
            + path("M-14,-12 L-26,-18 L-17,-4 L-30,-4 L-20,6", "url(#wood)"))


def sprout():
    return (path("M-18,12 H18 L13,28 H-13Z", "url(#orange)") + line("M0,12 Q-2,-4 2,-20", "#324a1d", 4)
            + path("M1,-4 Q-22,-4 -24,-22 Q-4,-22 1,-4Z M1,-10 Q20,-12 22,-30 Q4,-28 1,-10Z", "url(#leaf)")
            + at(3, -24, coin(7)))


def cauldron():
    return (path("M-24,-8 Q-26,18 -12,20 H12 Q26,18 24,-8Z", "url(#grey)")
            + path("M-28,-14 H28 V-6 H-28Z", "url(#gold)") + path("M-14,20 L-19,30 M14,20 L19,30", width=5)
            + path("M-14,-14 Q-20,-24 -10,-32 Q-9,-26 -5,-25 Q-4,-34 4,-38 Q4,-29 10,-26 Q17,-22 13,-14Z",
                   "url(#orange)", INK, 1.2) + path("M-5,-14 Q-8,-21 0,-26 Q6,-21 5,-14Z", "#ffe59a", "none"))


def home():
    return (path("M-30,-4 Q-14,-8 -6,-24 H6 Q14,-8 30,-4 Q26,2 20,1 H-20 Q-26,2 -30,-4Z", "url(#red)")
            + path("M-19,1 H19 V24 H-19Z", "url(#paper)") + path("M-6,8 H6 V24 H-6Z", "url(#wood)")
            + line("M-8,-25 H8", GOLD, 3.4) + line("M-29,-4 Q-14,4 0,1 Q14,4 29,-4", GOLD, 1.8)
            + line("M-14,8 h4 v6 h-4Z M10,8 h4 v6 h-4Z", "#7a5a36", 1.6))


def bag():
    return (path("M-10,-17 Q-32,-2 -24,19 Q-19,27 0,27 Q19,27 24,19 Q32,-2 10,-17Z", "url(#orange)")
            + path("M-14,-28 Q0,-22 14,-28 Q8,-20 10,-17 H-10 Q-8,-20 -14,-28Z", "url(#orange)")
            + line("M-11,-17 H11", INK, 6) + line("M-11,-17 H11", GOLD, 3) + disc(0, 6, 9.5, "#f3dfae", INK, 1.4)
            + text(0, 11, 13, "宝", "#8e2a1c", width=0))


def manual(tone="blue", sign="武"):
    """A stitched book with a name on its cover."""
    return (path("M-21,-27 H22 V27 H-21Z", f"url(#{tone})")
            + path("M22,-27 L25,-24 V29 L22,27 M-21,27 L-18,30 H25 L22,27", "#f1e4c5", INK, 1.4)
            + line("M-14,-27 V27 M-21,-18 H-14 M-21,-6 H-14 M-21,6 H-14 M-21,18 H-14", "#f3e6c4", 1.3)
            + box(-6, -21, 22, 35, "#f3e6c4", 1, INK, 1.2) + text(5, 3.5, 20, sign, INK, width=0))


def slips(tone="blue", sign="心"):
    """Bamboo slips on two cords, an old form of book."""
    return (path("M-28,-24 H28 V24 H-28Z", "url(#bone)")
            + line("M-20,-24 V24 M-12,-24 V24 M12,-24 V24 M20,-24 V24", "#8f7a52", 1.6)
            + line("M-30,-15 H30 M-30,15 H30", INK, 6) + line("M-30,-15 H30 M-30,15 H30", COLOURS[tone][0], 3.4)
            + path("M30,-15 q7,8 3,18 M30,15 q6,5 3,12", "none", COLOURS[tone][1], 3)
            + box(-12, -25, 24, 50, f"url(#{tone})", 2, INK, 1.6) + text(0, 8, 22, sign, "#fff3cf", width=2))


def fighter():
    """A head with a topknot and a headband, the symbol of heroes."""
    return (path("M-24,28 Q-24,10 -8,8 H8 Q24,10 24,28Z", "url(#red)") + path("M-7,8 L0,18 L7,8Z", "#f3e6c4")
            + disc(0, -6, 15.5, "#f0c79c")
            + path("M-17,-4 Q-19,-24 0,-24 Q19,-24 17,-4 Q13,-13 8,-13 Q0,-10 -8,-13 Q-13,-13 -17,-4Z", "#2b2024")
            + disc(0, -27, 6, "#2b2024") + line("M-16,-12 Q0,-18 16,-12", "#c8452f", 4)
            + line("M16,-12 L27,-6 M16,-12 L26,-15", "#c8452f", 3) + line("M-8,-4 L-3,-3 M8,-4 L3,-3", INK, 2.4))


def lock():
    return (line("M-9,-2 V-11 Q-9,-20 0,-20 Q9,-20 9,-11 V-2", INK, 8)
            + line("M-9,-2 V-11 Q-9,-20 0,-20 Q9,-20 9,-11 V-2", "#c9c2b6", 4)
            + path("M-15,-3 H15 V19 H-15Z", "url(#gold)") + path("M0,4 V12", width=4))


def trophy():
    return (line("M-16,-18 Q-30,-18 -26,-6 Q-22,2 -12,2 M16,-18 Q30,-18 26,-6 Q22,2 12,2", INK, 5)
            + line("M-16,-18 Q-30,-18 -26,-6 Q-22,2 -12,2 M16,-18 Q30,-18 26,-6 Q22,2 12,2", GOLD, 2.6)
            + path("M-17,-24 H17 Q18,4 4,9 V17 H-4 V9 Q-18,4 -17,-24Z", "url(#gold)")
            + path("M-13,17 H13 V26 H-13Z", "url(#red)") + text(0, -2, 17, "冠", "#8e2a1c", width=0))


def crown():
    return (path("M-25,16 L-28,-14 L-13,0 L0,-22 L13,0 L28,-14 L25,16Z", "url(#gold)")
            + path("M-25,16 H25 V23 H-25Z", "url(#red)")
            + "".join(disc(x, y, 3.4, "url(#red)", INK, 1)
                      for x, y in ((-28, -15), (0, -23), (28, -15))) + disc(0, 7, 4.4, "url(#jade)", INK, 1))


def fist():
    return (
        path(
            "M-20,-4 Q-22,-16 -12,-16 Q-10,-22 -3,-20 Q3,-24 8,-18 Q16,-19 17,-11 Q22,-6 20,4 Q18,16 "
            "8,18 L7,28 H-11 L-12,16 Q-20,12 -20,-4Z", "#f0c79c")
        + line("M-12,-16 Q-9,-10 -11,-3 M-3,-20 Q-1,-12 -2,-4 M8,-18 Q8,-11 7,-4 M-20,0 Q-10,8 2,4 Q6,2 4,-4", INK, 1.8)
        + path("M-12,19 H8 V29 H-12Z", "url(#red)"))


def palm():
    return (path(
        "M-14,26 L-16,4 L-26,-6 Q-25,-13 -18,-9 L-12,-3 L-13,-24 Q-9,-30 -6,-24 L-5,-8 L-4,-29 "
        "Q0,-34 3,-29 L3,-8 L7,-25 Q12,-29 14,-23 L11,-6 L17,-16 Q22,-17 22,-11 L14,12 L11,26Z", "#f0c79c")
            + line("M-8,6 Q0,0 8,4 M-6,14 Q0,10 5,12", "#b47b50", 1.6))


def flame(tone="orange"):
    return (
        path("M0,-30 Q6,-14 17,-8 Q27,8 15,22 Q8,29 0,29 Q-8,29 -15,22 Q-27,8 -12,-8 Q-9,-2 -5,-2 "
             "Q-6,-18 0,-30Z", f"url(#{tone})")
        + path("M1,-6 Q4,4 10,8 Q13,18 6,23 Q0,27 -6,23 Q-13,16 -4,7 Q-1,3 1,-6Z", "#ffeeb0", "none"))


def bolt():
    return path("M6,-30 L-18,4 H-3 L-8,30 L18,-7 H3Z", "#ffe27a") + shine("M4,-24 L-11,0 H-5 L5,-16Z")


def heart(tone="red"):
    return (path("M0,26 Q-30,6 -27,-11 Q-23,-25 -9,-22 Q-2,-20 0,-13 Q2,-20 9,-22 Q23,-25 27,-11 Q30,6 0,26Z",
                 f"url(#{tone})") + shine("M-19,-8 Q-17,-17 -9,-16 Q-15,-12 -15,-4Z", .6))


def shield(tone="blue"):
    return (path("M0,-28 Q12,-20 25,-21 Q27,12 0,29 Q-27,12 -25,-21 Q-12,-20 0,-28Z", f"url(#{tone})")
            + line("M0,-21 Q10,-15 19,-15 Q19,9 0,21 Q-19,9 -19,-15 Q-10,-15 0,-21Z", GOLD, 2.2)
            + disc(0, -1, 7, "url(#gold)"))


def drop(tone="jade"):
    return (path("M0,-29 Q20,-2 18,10 Q16,26 0,26 Q-16,26 -18,10 Q-20,-2 0,-29Z", f"url(#{tone})")
            + shine("M-11,8 Q-10,-2 -4,-10 Q-6,2 -5,14 Q-10,14 -11,8Z", .6))


def eye():
    return (path("M-29,0 Q0,-25 29,0 Q0,25 -29,0Z", "#f6ecd2") + disc(0, 0, 11, "url(#purple)")
            + disc(0, 0, 4.5, INK, "none") + disc(-3.5, -4, 2.4, "#fff", "none"))


def star(r=27.0, tone="gold", points=5, inner=.45):
    spots = []
    for i in range(points * 2):
        a, reach = math.pi * i / points - math.pi / 2, r if i % 2 == 0 else r * inner
        spots.append(f"{math.cos(a) * reach:.1f},{math.sin(a) * reach:.1f}")
    return path("M" + " L".join(spots) + "Z", f"url(#{tone})")


def chain():
    ring = "M-9,0 a9,6 0 1 0 18,0 a9,6 0 1 0 -18,0"
    return "".join(
        at(x, y,
           line(ring, INK, 6.5) + line(ring, "#b9b2a8", 3.4), 1, turn)
        for x, y, turn in ((-15, -13, 40), (0, 0, 40), (15, 13, 40)))


def snail():
    return (path("M-28,20 Q-26,12 -16,14 H18 Q26,12 25,-2 Q30,-2 30,8 Q30,22 18,22 H-24Z", "url(#leaf)")
            + line("M26,-2 L23,-12 M29,-2 L31,-11", INK, 2.4) + disc(-2, 0, 17, "url(#orange)")
            + line("M-2,0 m-11,0 a11,11 0 1 1 11,11 a7,7 0 1 1 4,-13", "#5e2c0c", 2.6))


def feather():
    return (path("M-22,26 Q-22,-18 22,-28 Q20,12 -12,18Z", "url(#white)")
            + line("M-24,28 Q-4,8 16,-20 M-8,12 l14,-1 M0,4 l13,-2 M6,-5 l10,-2", "#8a8072", 2))


def skull():
    return (path("M0,-26 Q24,-26 24,-3 Q24,8 15,12 V22 H-15 V12 Q-24,8 -24,-3 Q-24,-26 0,-26Z", "url(#bone)")
            + oval(-9, -2, 6.5, 7.5, INK) + oval(9, -2, 6.5, 7.5, INK) + path("M0,5 L-3,11 H3Z", INK, "none")
            + line("M-7,15 V22 M0,15 V22 M7,15 V22", INK, 2))


def arrow_up(tone="jade"):
    return (path("M0,-28 L24,-2 H11 V27 H-11 V-2 H-24Z", f"url(#{tone})")
            + shine("M0,-21 L-15,-5 H-6 V22 H-8 V-2 H-17Z", .35))


def arrow_down(tone="red"):
    return path("M0,28 L24,2 H11 V-27 H-11 V2 H-24Z", f"url(#{tone})") + shine("M-8,-24 h4 v26 h-13 h9Z", .3)


def kirin():
    """A head in profile: antlers, scales and a mane of fire."""
    mane = path(
        "M-6,-22 Q-20,-24 -24,-34 Q-28,-20 -20,-12 L-32,-12 Q-26,-2 -18,0 L-30,8 Q-22,14 -14,12 L-22,24 Q-10,26 -2,20 "
        "L4,-14Z", "url(#orange)")
    head = path("M-10,30 Q-16,8 -8,-8 Q0,-22 14,-18 L30,-6 Q35,2 29,8 L16,8 Q12,16 14,30Z", "url(#jade)")
    scales = line("M-6,10 q5,5 10,0 M-7,18 q5,5 10,0 M-6,26 q5,5 10,0 M3,14 q5,5 9,0 M3,22 q5,5 9,0", "#1c4338", 1.5)
    antler = path("M2,-18 Q-2,-30 4,-40 L7,-33 L14,-38 L10,-28 L18,-30 Q10,-22 9,-16Z", "url(#gold)")
    return (mane + antler + head + scales + disc(12, -6, 3.6, "#ffe27a", INK, 1.3) + disc(12.8, -6, 1.5, INK)
            + line("M29,4 Q22,6 17,3", INK, 1.6) + disc(28, -3, 1.4, INK, "none")
            + line("M27,8 Q34,14 28,22 M20,9 Q24,16 19,22", GOLD, 2.2))


def heart_demon():
    """A dark heart with an eye in it."""
    return (heart("night") + path("M-16,-2 Q0,-16 16,-2 Q0,12 -16,-2Z", "#ffe27a") + oval(0, -2, 3.2, 7, "#b02010")
            + line("M-12,-24 L-16,-32 M12,-24 L16,-32 M0,-20 V-30", COLOURS["purple"][0], 3.4))


def wealth():
    """The wealth god's hat above an ingot."""
    return (path("M-15,-2 L-13,-20 Q0,-34 13,-20 L15,-2Z", "url(#night)") + path("M-15,-8 H15 V0 H-15Z", "url(#gold)")
            + path("M-15,-6 L-33,-12 L-33,-4 L-15,-1Z M15,-6 L33,-12 L33,-4 L15,-1Z", "url(#gold)")
            + disc(0, -15, 4.6, "url(#red)") + at(0, 16, ingot(), .82))


def poster(sign):
    """A wanted poster."""
    return (path("M-20,-27 H20 V27 L10,23 L0,27 L-10,23 L-20,27Z", "url(#paper)")
            + text(0, 11, 33, sign, "#8e2a1c", width=0) + disc(0, -22, 3.4, "url(#red)", width=1.2))


def map_():  # map() is a function of Python
    return (path("M-28,-18 L-10,-24 L10,-18 L28,-24 V18 L10,24 L-10,18 L-28,24Z", "url(#paper)")
            + line("M-10,-24 V18 M10,-18 V24", "#8f7a52", 1.6)
            + line("M-21,14 Q-12,2 -3,6 Q8,10 14,-4", "#c8452f", 3, 'stroke-dasharray="5 4"')
            + path("M14,-4 V-20 L24,-15 L14,-10", "url(#red)") + path("M-22,-2 l6,-9 l6,9Z", "url(#jade)", width=1.2))


def flags():
    """Two crossed flags, the symbol of duels between servers."""

    def flag(tone, flip):
        return at(
            0, 0,
            line("M-14,28 L10,-28", INK, 5) + line("M-14,28 L10,-28", GOLD, 2.6)
            + path("M10,-28 L32,-22 L26,-12 L29,-3 L2,-9Z", f"url(#{tone})"), flip=flip)

    return flag("red", False) + flag("blue", True)


def fireworks():

    def burst(x, y, r, colour):
        return at(
            x, y, "".join(
                line(f"M0,{-r * .35:.1f} V{-r}", colour, 3.2, f'transform="rotate({turn})"')
                + disc(0, -r, 2, colour, "none", extra=f'transform="rotate({turn})"') for turn in range(0, 360, 45)))

    return burst(-9, 6, 18, "#ffe08a") + burst(13, -12, 14, "#ffb0a0") + burst(14, 17, 9, "#b0f0d0")


def gourd():
    """A gourd for medicine or wine."""
    return (path(
        "M-5,-30 H5 V-22 Q15,-18 12,-7 Q10,-1 15,3 Q27,12 20,24 Q12,31 0,31 Q-12,31 -20,24 Q-27,12 -15,3 "
        "Q-10,-1 -12,-7 Q-15,-18 -5,-22Z", "url(#orange)") + path("M-6,-34 H6 V-25 H-6Z", "url(#wood)")
            + line("M-12,-1 Q0,5 12,-1", "#c8452f", 5) + path("M10,0 L20,10 L14,12Z", "url(#red)", width=1.2)
            + shine("M-13,8 Q-19,16 -13,23 Q-12,14 -9,8Z", .6))
