"""Houses, trees, lanterns and hills, from which scenes and the hub's buildings are composed. (0, 0) is at their
foot."""
from style import *


def roof(width, height, tone="night", ribs=9):
    """A curved roof. `ribs` is the number of rows of tiles on each side of the middle."""
    eave, crest = width / 2, width * .27
    edge = (f"M{-crest},{-height} Q{-crest * 1.3},{-height * .3} {-eave},{-height * .16} "
            f"Q{-eave * .8},{height * .08} {-eave * .5},{height * .04} L{eave * .5},{height * .04} "
            f"Q{eave * .8},{height * .08} {eave},{-height * .16} Q{crest * 1.3},{-height * .3} {crest},{-height} Z")
    tiles = "".join(f'M{t * crest:.1f},{-height} Q{t * crest * 1.25:.1f},{-height * .35:.1f} '
                    f'{t * eave * .9:.1f},{height * .02:.1f} ' for t in [i / ribs for i in range(-ribs, ribs + 1)])
    crest_line = (f"M{-crest - 5},{-height - 4} Q{-crest},{-height + 1} {-crest + 6},{-height} L{crest - 6},{-height} "
                  f"Q{crest},{-height + 1} {crest + 5},{-height - 4}")
    eave_line = (f"M{-eave},{-height * .16} Q{-eave * .8},{height * .08} {-eave * .5},{height * .04} "
                 f"L{eave * .5},{height * .04} "
                 f"Q{eave * .8},{height * .08} {eave},{-height * .16}")
    return (path(edge, f"url(#{tone})") + line(tiles, "#000", 1, 'opacity=".35"') + line(eave_line, GOLD, 1.8)
            + line(crest_line, INK, 5) + line(crest_line, GOLD_DARK, 2.4))


def storey(width, height, tone="red", bays=3):
    """A storey of a house: pillars, with lit paper windows between them."""
    bay_width = width / bays
    parts = [box(-width / 2, -height, width, height, "#2a1510", stroke=INK, width=1.5)]
    for i in range(bays):
        x, top = -width / 2 + i * bay_width + 3, -height + 5
        is_door = bays % 2 and i == bays // 2  # in the middle
        window_width, window_height = bay_width - 6, height - 5 if is_door else height * .62
        parts.append(box(x, top, window_width, window_height, "url(#window)"))
        step = max(4.5, window_width / 4)
        bars = "".join(
            f"M{x + k * step:.1f},{top} v{window_height:.1f} " for k in range(1,
                                                                              int(window_width / step) + 1)
            if x + k * step < x + bay_width - 7)
        bars += "".join(f"M{x:.1f},{top + k:.1f} h{window_width:.1f} " for k in range(6, int(height * .6), 6))
        parts.append(line(bars, "#5a2312", 1, 'opacity=".8"'))
    for i in range(bays + 1):
        parts.append(box(-width / 2 + i * bay_width - 2.5, -height, 5, height, f"url(#{tone})", stroke=INK, width=.8))
    return "".join(parts)


# The light in the windows. Every picture with a house needs this gradient.
WINDOW = vertical_gradient("window", "#ffd98a", "#f09a3e")


def stairs(width, height, steps=3):
    parts = []
    for i in range(steps):
        grow, h = i * 7, height / steps
        parts.append(
            box(-width / 2 - grow, i * h, width + 2 * grow, h + .5, ("#8d8078", "#766a63", "#5f544f")[i % 3],
                stroke=INK, width=1))
    return "".join(parts)


def house(width, floors=1, tone="night", wall="red", floor_height=30, bays=3, base=12):
    """A hall of one or more storeys. `tone` is that of the roofs, and `base` the height of the stairs. Their foot is at
    y = 0."""
    parts, y, w = [at(0, -base, stairs(width * .92, base))], -base, width * .8
    for i in range(floors):
        parts.append(at(0, y, storey(w, floor_height, wall, bays)))
        y -= floor_height
        roof_height = width * (.26 if i == floors - 1 else .17)
        parts.append(at(0, y + 3, roof(w * 1.3, roof_height, tone)))
        y -= roof_height * .55
        w *= .68
    return "".join(parts)


def lantern(size=1.0, glow=True):
    """A lantern that hangs from (0, 0)."""
    light = oval(0, 17, 34, 34, "url(#lamp)") if glow else ""
    return at(
        0, 0, light + line("M0,0 V8", INK, 1.2) + box(-4, 7, 8, 3, GOLD_DARK)
        + '<ellipse cx="0" cy="18" rx="10" ry="9" fill="#e2552f"/><ellipse cx="0" cy="18" rx="4.5" '
        'ry="9" fill="#ffb066" opacity=".8"/>' + box(-4, 26, 8, 3, GOLD_DARK)
        + line("M0,29 V39 M-2,29 V36 M2,29 V36", "#d6a043", 1), size)


def pine(height, seed=1, colour="#1d1a1c", light=None):
    """A bent mountain pine with flat clouds of needles. `light` is the colour of the needles in the sun."""
    rng = random.Random(seed)
    bend = rng.uniform(-.25, .25) * height
    parts = [line(f"M0,0 Q{bend * .2:.1f},{-height * .5:.1f} {bend:.1f},{-height:.1f}", colour, height * .055)]
    for i in range(5):
        t = .45 + i * .135
        x, y = bend * t * t, -height * t
        side = (1 if i % 2 else -1) * height * (.42 - .07 * i)
        reach = x + side * .55
        parts.append(line(f"M{x:.1f},{y + 3:.1f} L{reach:.1f},{y - height * .03:.1f}", colour, height * .022))
        rx, ry = height * (.24 - .028 * i), height * .055
        parts.append(oval(f"{reach:.1f}", f"{y - ry:.1f}", f"{rx:.1f}", f"{ry:.1f}", colour))
        parts.append(oval(f"{reach + rx * .25:.1f}", f"{y - ry * 1.9:.1f}", f"{rx * .62:.1f}", f"{ry * .8:.1f}",
                          colour))
        if light:
            parts.append(
                oval(f"{reach + rx * .2:.1f}", f"{y - ry * 2.1:.1f}", f"{rx * .5:.1f}", f"{ry * .45:.1f}", light, .5))
    parts.append(oval(f"{bend:.1f}", f"{-height:.1f}", f"{height * .13:.1f}", f"{height * .05:.1f}", colour))
    return "".join(parts)


def bamboo(height, seed=1, colour="#243024", width=5.0):
    rng = random.Random(seed)
    lean = rng.uniform(-.08, .08) * height
    parts = [line(f"M0,0 Q0,{-height * .5:.0f} {lean:.0f},{-height}", colour, width)]
    for i in range(1, int(height / 34)):
        t = i * 34 / height
        parts.append(line(f"M{lean * t * t - width * .6:.1f},{-height * t:.1f} h{width * 1.2:.1f}", "#0d130d", 1.2))
        if i % 2 and t > .25:
            for _ in range(4):
                side = rng.choice((-1, 1))
                dx, dy = side * rng.uniform(16, 34), rng.uniform(-4, 22)
                x, y = lean * t * t, -height * t
                parts.append(f'<path d="M{x:.1f},{y:.1f} '
                             f'Q{x + dx * .5:.1f},{y + dy * .2 - 5:.1f} {x + dx:.1f},{y + dy:.1f} '
                             f'Q{x + dx * .4:.1f},{y + dy * .5 + 3:.1f} {x:.1f},{y:.1f}Z" fill="{colour}"/>')
    return "".join(parts)


def hills(width, ranges):
    """Returns the gradients and the drawings of mountain ranges with mist between them. Each range is (base, height,
    seed, colour at the top, colour of the mist)."""
    defs, parts = [], []
    for i, (base, height, seed, colour, mist) in enumerate(ranges):
        defs.append(f'<linearGradient id="range{i}" gradientUnits="userSpaceOnUse" x1="0" y1="{base - height}" x2="0" '
                    f'y2="{base + 60}"><stop offset="0" stop-color="{colour}"/><stop offset="1" stop-color="{mist}"/>'
                    '</linearGradient>')
        parts.append(f'<path d="{ridge(width, base, height, seed, 120)}" fill="url(#range{i})"/>')
    return "".join(defs), parts


def stars(width, height, count, seed=5):
    rng = random.Random(seed)
    return "".join(f'<circle cx="{rng.uniform(0, width):.0f}" cy="{height * rng.random() ** 1.6:.0f}" '
                   f'r="{rng.choice((.6, .8, 1.2))}" '
                   f'fill="#fff1d0" opacity="{rng.uniform(.25, .8):.2f}"/>' for _ in range(count))


def birds(x, y):
    wing = "M-12,0 Q-6,-8 0,0 Q6,-8 12,0 Q6,-4 0,2 Q-6,-4 -12,0Z"
    return "".join(
        at(x + dx, y + dy, f'<path d="{wing}" fill="{INK}"/>', size)
        for dx, dy, size in ((0, 0, 1), (26, -11, .8), (46, 5, .6)))


def books(x, y, heights, rng, outline):
    """A row of nine books on a shelf. (x, y) is the lower left corner. `outline` is the width of the outlines."""
    row = []
    for i in range(9):
        height = rng.choice(heights)
        tone = rng.choice(("red", "blue", "jade", "purple", "orange", "wood"))
        row.append(box(x + i * 13, y - height, 11, height, f"url(#{tone})", 1.5, INK, outline))
    return "".join(row)


def clouds(width, y, seed, colour, opacity=.5):
    """A long flat bank of cloud."""
    rng = random.Random(seed)
    return "".join(
        oval(f"{rng.uniform(-20, width):.0f}", f"{y + rng.uniform(-7, 7):.0f}", f"{rng.uniform(40, 130):.0f}",
             f"{rng.uniform(3, 7):.1f}", colour, round(rng.uniform(.3, 1) * opacity, 2), 'filter="url(#soft)"')
        for _ in range(9))
