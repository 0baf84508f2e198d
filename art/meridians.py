"""Charts of the ten meridians. Each shows a fighter, and a line through the ten acupoints of the meridian.

The coordinates are the same as in layout/wj/HeroJinjie<n>Layer.layout: 480 x 402, from the lower left corner.
"""
from functools import partial

from style import *

# Positions of the ten acupoints of each meridian.
POINTS = (
    ((240, 60), (240, 95), (240, 130), (240, 165), (240, 200), (240, 235), (240, 270), (240, 305), (240, 335), (240,
                                                                                                                365)),
    ((120, 110), (150, 140), (170, 175), (185, 210), (200, 245), (225, 270), (255, 280), (285, 265), (310, 235), (345,
                                                                                                                  215)),
    ((360, 110), (330, 140), (310, 175), (295, 210), (280, 245), (255, 270), (225, 280), (195, 265), (170, 235), (135,
                                                                                                                  215)),
    ((100, 200), (130, 225), (160, 245), (190, 260), (220, 290), (260, 290), (290, 260), (320, 245), (350, 225), (380,
                                                                                                                  200)),
    ((180, 70), (165, 105), (170, 140), (190, 170), (215, 195), (265, 195), (290, 170), (310, 140), (315, 105), (300,
                                                                                                                 70)),
    ((240, 360), (210, 345), (195, 315), (210, 285), (240, 270), (270, 255), (285, 225), (270, 195), (240, 180), (210,
                                                                                                                  165)),
    ((110, 90), (145, 85), (180, 95), (210, 115), (240, 140), (270, 165), (300, 185), (335, 195), (370, 210), (395,
                                                                                                               240)),
    ((370, 90), (335, 85), (300, 95), (270, 115), (240, 140), (210, 165), (180, 185), (145, 195), (110, 210), (85,
                                                                                                               240)),
    ((240, 80), (205, 100), (180, 135), (175, 175), (190, 215), (220, 245), (260, 245), (290, 215), (305, 175), (300,
                                                                                                                 135)),
    ((240, 70), (170, 100), (310, 130), (170, 160), (310, 190), (180, 220), (300, 250), (195, 285), (285, 320), (240,
                                                                                                                 360)),
)


def chart(number):
    """The chart of a meridian: a sitting fighter, and a line through the acupoints."""
    body = (path(
        "M240,40 Q214,40 212,74 Q214,96 226,104 V118 Q176,124 164,170 L150,246 Q146,262 160,262 L186,258 L196,200 "
        "L198,268 Q110,276 92,318 Q92,344 130,344 H350 Q388,344 388,318 Q370,276 282,268 L284,200 L294,258 L320,262 "
        "Q334,262 330,246 L316,170 Q304,124 254,118 V104 Q266,96 268,74 Q266,40 240,40Z", "#8a6a9a", "#c9a8e0", 2,
        'opacity=".32"'))
    points = [(x, 402 - y) for x, y in POINTS[number]]
    way = "M" + " L".join(f"{x},{y}" for x, y in points)
    return svg(
        480, 402,
        box(6, 4, 468, 394, "url(#deep)", 14, GOLD_DARK, 2) + oval(240, 210, 210, 180, "url(#aura)") + body
        + line(way, "#ffd98a", 5, 'opacity=".35"') + line(way, "#ffe9b0", 1.8)
        + "".join(disc(x, y, 15, "#1b1024", GOLD_DARK, 1.6) for x, y in points),
        vertical_gradient("deep", "#241630", "#120a1c") + radial_gradient("aura", (0, "#9a6ad0", .5),
                                                                          (1, "#9a6ad0", 0)))


def point(tone):
    """An acupoint."""
    light, _, _ = COLOURS[tone]
    return svg(
        30, 30,
        disc(15, 15, 13, f"url(#{tone})", INK, 1.6) + oval(11, 10, 4.5, 3, "#fff", .6)
        + line("M15,5 V9 M15,21 V25 M5,15 H9 M21,15 H25", light, 1.6))


PICTURES = {
    **{f"texture/picture/acupoint_chart_{n + 1}.png": partial(chart, n)
       for n in range(len(POINTS))},
    "texture/picture/acupoint_red.png": lambda: point("red"),
    "texture/picture/acupoint_grey.png": lambda: point("grey"),
}
