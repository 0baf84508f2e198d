"""Colours, shapes and text, from which all pictures are composed.

All functions return SVG text: a part of a drawing, or a complete picture, which `svg` makes of such parts. paint.py
converts complete pictures to PNG files in content/.

In all modules, a `colour` is a value such as "#17100c", and a `tone` is a name in COLOURS.
"""
import math
import random

INK = "#17100c"
WOOD_DARK, WOOD, WOOD_LIGHT = "#241610", "#3b2518", "#5d3b24"
GOLD_LIGHT, GOLD, GOLD_DARK = "#f9e7a8", "#d6a043", "#7c4a16"

KAI = "AR PL UKai CN"
SERIF = "Noto Serif CJK SC"

# The light, the middle and the dark colour of each tone. Each tone is also a gradient from top to bottom:
# fill="url(#red)".
COLOURS = {
    "red": ("#c8452f", "#8e2a1c", "#4c130e"),
    "jade": ("#7fc0a0", "#3c7d66", "#1c4338"),
    "blue": ("#7aa5c8", "#375f86", "#182f4a"),
    "purple": ("#b088cf", "#6a4290", "#331c4e"),
    "orange": ("#f0a75a", "#b9641f", "#5e2c0c"),
    "grey": ("#9d948a", "#625a52", "#322c28"),
    "wood": (WOOD_LIGHT, WOOD, WOOD_DARK),
    "steel": ("#f2f5f6", "#a9b4ba", "#566067"),
    "bone": ("#fbf3dd", "#d9c8a0", "#8f7a52"),
    "leaf": ("#b6cf6c", "#6c8f3a", "#324a1d"),
    "pink": ("#f6c3c6", "#d47a86", "#7f3645"),
    "night": ("#4c4a63", "#2a2840", "#131222"),
    "white": ("#ffffff", "#e3ded4", "#a39a8c"),
}


def vertical_gradient(name, *stops):
    """A gradient from top to bottom. The stops are colours with equal distances, or tuples of a position, a colour and
    perhaps an opacity, such as (0.5, "#888") and (1, "#000", 0.3)."""
    return f'<linearGradient id="{name}" x1="0" y1="0" x2="0" y2="1">{_stops(stops)}</linearGradient>'


def radial_gradient(name, *stops, at=(0.5, 0.5)):
    """A gradient from a centre to the outside."""
    return f'<radialGradient id="{name}" cx="{at[0]}" cy="{at[1]}" r=".5">{_stops(stops)}</radialGradient>'


def _stops(stops):
    if not isinstance(stops[0], tuple):
        stops = [(i / (len(stops) - 1), colour) for i, colour in enumerate(stops)]
    stops = [stop if len(stop) == 3 else (*stop, 1) for stop in stops]
    return "".join(f'<stop offset="{position}" stop-color="{colour}" stop-opacity="{opacity}"/>'
                   for position, colour, opacity in stops)


# Gradients and filters that all pictures can use.
DEFS = (vertical_gradient("gold", (0, GOLD_LIGHT), (.45, GOLD), (.55, "#b9802f"),
                          (1, GOLD_DARK)) + vertical_gradient("bright", "#fffbe0", "#ffe08a", "#f0b040")
        + vertical_gradient("paper", "#f1e4c5", "#cdb587") + vertical_gradient("gloss", (0, "#fff", .34),
                                                                               (1, "#fff", .04))
        + radial_gradient("lamp", (0, "#ffe2a0", .95), (.35, "#ffb75a", .5), (1, "#ff9a3c", 0))
        + "".join(vertical_gradient(tone, *colours) for tone, colours in COLOURS.items())
        + """<filter id="soft" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="2"/></filter>
<filter id="mist" x="-50%" y="-150%" width="200%" height="400%"><feGaussianBlur stdDeviation="12"/></filter>
<filter id="glow" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="5"/></filter>""")


def svg(width, height, body, defs=""):
    """A complete picture. `defs` contains the gradients and clip paths that only this picture uses."""
    return (f'<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="{width}" '
            f'height="{height}" viewBox="0 0 {width} {height}"><defs>{DEFS}{defs}</defs>{body}</svg>')


def at(x, y, body, scale=1.0, turn=0.0, flip=False, opacity=1.0):
    """Moves a drawing from (0, 0) to (x, y). Can also scale and turn it, mirror it horizontally, and make it
    translucent."""
    horizontal_scale = -scale if flip else scale
    attribute = f' opacity="{opacity}"' if opacity != 1 else ""
    return (f'<g transform="translate({x:.2f},{y:.2f}) rotate({turn:.1f}) scale({horizontal_scale:.3f},{scale:.3f})"'
            f'{attribute}>{body}</g>')


def path(d, fill="none", stroke=INK, width=1.6, extra=""):
    """A shape with an outline. `d` is SVG's description of the shape, and `extra` contains further attributes."""
    return (f'<path d="{d}" fill="{fill}" stroke="{stroke}" stroke-width="{width}" stroke-linejoin="round" '
            f'stroke-linecap="round" {extra}/>')


def line(d, stroke=INK, width=1.6, extra=""):
    """A path that isn't filled."""
    return path(d, "none", stroke, width, extra)


def disc(x, y, r, fill, stroke=INK, width=1.6, extra=""):
    return f'<circle cx="{x}" cy="{y}" r="{r}" fill="{fill}" stroke="{stroke}" stroke-width="{width}" {extra}/>'


def oval(x, y, rx, ry, fill, opacity=1.0, extra=""):
    return f'<ellipse cx="{x}" cy="{y}" rx="{rx}" ry="{ry}" fill="{fill}" opacity="{opacity}" {extra}/>'


def box(x, y, w, h, fill, r=0.0, stroke="none", width=1.0, extra=""):
    """A rectangle. `r` is the radius of its corners."""
    return (f'<rect x="{x}" y="{y}" width="{w}" height="{h}" rx="{r}" fill="{fill}" stroke="{stroke}" '
            f'stroke-width="{width}" {extra}/>')


def text(x, y, size, content, fill="url(#gold)", font=KAI, outline=INK, width=3.0, anchor="middle", extra=""):
    """Text in the brush font, with an outline. (x, y) is on the baseline, in the middle of the text by default."""
    return (f'<text x="{x}" y="{y}" font-family="{font}" font-size="{size}" text-anchor="{anchor}" fill="{fill}" '
            f'stroke="{outline}" stroke-width="{width}" paint-order="stroke" stroke-linejoin="round" '
            f'{extra}>{content}</text>')


def bold(x, y, size, content, fill="url(#gold)", **more):
    """Text in a bold font, which is easier to read at small sizes than the brush font."""
    return text(x, y, size, content, fill, font=SERIF, extra='font-weight="bold"', **more)


def ridge(width, base, height, seed, steps=60):
    """Returns the path of a mountain range from the left edge to the right one. `base` is the y of the lowest valleys.
    The area of the path continues far below."""
    rng = random.Random(seed)
    waves = [(rng.uniform(0.6, 1.4) * k, rng.uniform(0, 6.28), 1 / k ** 1.15) for k in (1, 2, 3, 5, 8, 13, 21)]
    points = []
    for i in range(steps + 1):
        x = i / steps  # from 0 to 1, like y
        y = sum(amplitude * abs(math.sin(frequency * 3.1 * x + phase)) for frequency, phase, amplitude in waves) / 2.2
        points.append(f"{x * width:.1f},{base - y * height:.1f}")
    bottom = base + 900
    return "M" + " L".join(points) + f" L{width},{bottom} L0,{bottom} Z"
