"""The look of the game's pictures: colours and the parts that every picture is put together from.

Everything is SVG text; paint.py turns it into the PNG files under content/.
"""
import math
import random

INK = "#17100c"
WOOD_DARK, WOOD, WOOD_LIGHT = "#241610", "#3b2518", "#5d3b24"
PAPER, PAPER_SHADE = "#eadbb8", "#cdb587"
GOLD_LIGHT, GOLD, GOLD_DARK = "#f9e7a8", "#d6a043", "#7c4a16"
RED_LIGHT, RED, RED_DARK = "#c8452f", "#8e2a1c", "#4c130e"
JADE_LIGHT, JADE, JADE_DARK = "#7fc0a0", "#3c7d66", "#1c4338"

KAI = "AR PL UKai CN"
SERIF = "Noto Serif CJK SC"

DEFS = f"""
<linearGradient id="gold" x1="0" y1="0" x2="0" y2="1">
  <stop offset="0" stop-color="{GOLD_LIGHT}"/><stop offset=".45" stop-color="{GOLD}"/>
  <stop offset=".55" stop-color="#b9802f"/><stop offset="1" stop-color="{GOLD_DARK}"/></linearGradient>
<linearGradient id="red" x1="0" y1="0" x2="0" y2="1">
  <stop offset="0" stop-color="{RED_LIGHT}"/><stop offset=".5" stop-color="{RED}"/>
  <stop offset="1" stop-color="{RED_DARK}"/></linearGradient>
<linearGradient id="jade" x1="0" y1="0" x2="0" y2="1">
  <stop offset="0" stop-color="{JADE_LIGHT}"/><stop offset=".5" stop-color="{JADE}"/>
  <stop offset="1" stop-color="{JADE_DARK}"/></linearGradient>
<linearGradient id="wood" x1="0" y1="0" x2="0" y2="1">
  <stop offset="0" stop-color="{WOOD_LIGHT}"/><stop offset=".5" stop-color="{WOOD}"/>
  <stop offset="1" stop-color="{WOOD_DARK}"/></linearGradient>
<linearGradient id="paper" x1="0" y1="0" x2="0" y2="1">
  <stop offset="0" stop-color="#f1e4c5"/><stop offset="1" stop-color="{PAPER_SHADE}"/></linearGradient>
<filter id="soft"><feGaussianBlur stdDeviation="2"/></filter>
<filter id="mist"><feGaussianBlur stdDeviation="14"/></filter>
<filter id="glow" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="6"/></filter>
<filter id="grain" x="0" y="0" width="100%" height="100%">
  <feTurbulence type="fractalNoise" baseFrequency="0.9 0.9" numOctaves="2" seed="4"/>
  <feColorMatrix values="0 0 0 0 0.25  0 0 0 0 0.15  0 0 0 0 0.07  0 0 0 -0.9 0.62"/></filter>
<filter id="planks" x="0" y="0" width="100%" height="100%">
  <feTurbulence type="fractalNoise" baseFrequency="0.25 0.012" numOctaves="3" seed="8"/>
  <feColorMatrix values="0 0 0 0 0.05  0 0 0 0 0.02  0 0 0 0 0.01  0 0 0 -1.6 1.05"/></filter>
<filter id="brush" x="-5%" y="-5%" width="110%" height="110%">
  <feTurbulence type="fractalNoise" baseFrequency="0.05 0.3" numOctaves="2" seed="3"/>
  <feDisplacementMap in="SourceGraphic" scale="3"/></filter>
"""


def svg(width, height, body, defs=""):
    return (f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}" '
            f'viewBox="0 0 {width} {height}"><defs>{DEFS}{defs}</defs>{body}</svg>')


def text(x, y, size, content, fill="url(#gold)", font=KAI, outline=INK, width=3, anchor="middle", extra=""):
    return (f'<text x="{x}" y="{y}" font-family="{font}" font-size="{size}" text-anchor="{anchor}" fill="{fill}" '
            f'stroke="{outline}" stroke-width="{width}" paint-order="stroke" stroke-linejoin="round" {extra}>{content}</text>')


def ridge(width, base, height, seed, steps=60):
    """The outline of a mountain range: a path from the left edge to the right, closed far below."""
    rng = random.Random(seed)
    waves = [(rng.uniform(0.6, 1.4) * k, rng.uniform(0, 6.28), 1 / k ** 1.15) for k in (1, 2, 3, 5, 8, 13, 21)]
    points = []
    for i in range(steps + 1):
        x = i / steps
        y = sum(a * abs(math.sin(f * 3.1 * x + p)) for f, p, a in waves) / 2.2
        points.append(f"{x * width:.1f},{base - y * height:.1f}")
    return "M" + " L".join(points) + f" L{width},{base + 900} L0,{base + 900} Z"


def panel(width, height, body="url(#paper)", rim=6):
    """A sheet of paper in a lacquered frame with a golden line."""
    w, h, r = width, height, rim
    corners = "".join(
        f'<path transform="translate({x},{y}) scale({sx},{sy})" d="M{r+3},{r+17} V{r+8} Q{r+8},{r+8} {r+8},{r+3} H{r+17}" '
        f'fill="none" stroke="url(#gold)" stroke-width="2"/>'
        for x, y, sx, sy in ((0, 0, 1, 1), (w, 0, -1, 1), (0, h, 1, -1), (w, h, -1, -1)))
    return (f'<rect x="1" y="1" width="{w-2}" height="{h-2}" rx="{r+2}" fill="url(#wood)" stroke="{INK}" stroke-width="2"/>'
            f'<rect x="3.5" y="3.5" width="{w-7}" height="{h-7}" rx="{r}" fill="none" stroke="url(#gold)" stroke-width="1.5"/>'
            f'<rect x="{r+1}" y="{r+1}" width="{w-2*r-2}" height="{h-2*r-2}" rx="2" fill="{body}"/>'
            f'<rect x="{r+1}" y="{r+1}" width="{w-2*r-2}" height="{h-2*r-2}" rx="2" filter="url(#grain)" opacity=".35"/>'
            f'{corners}')


def button(width, height, fill="url(#red)"):
    """A lacquered plate with a golden rim, lit from above."""
    w, h = width, height
    return (f'<rect x="1" y="2" width="{w-2}" height="{h-3}" rx="9" fill="{INK}" opacity=".55"/>'
            f'<rect x="1.5" y="1" width="{w-3}" height="{h-4}" rx="8" fill="url(#gold)" stroke="{INK}" stroke-width="1"/>'
            f'<rect x="4.5" y="4" width="{w-9}" height="{h-10}" rx="6" fill="{fill}" stroke="{GOLD_DARK}" stroke-width="1"/>'
            f'<rect x="7" y="5.5" width="{w-14}" height="{(h-10)*.42:.1f}" rx="5" fill="#fff" opacity=".13"/>')
