"""Describes animated figures, and writes the three files of a figure that the game reads.

A figure consists of bones. Each bone can have a picture: SVG with the bone's joint at (0, 0) and y downwards. In all
other coordinates, y points upwards, as in the game. Turns are in degrees, clockwise. Figures look to the right, so a
positive turn leans the body forward and swings a hanging limb backward.
"""
import subprocess
from dataclasses import dataclass, field
from xml.sax.saxutils import quoteattr

from style import at, svg


@dataclass
class Bone:
    name: str
    parent: str = ""
    at: tuple = (0, 0)  # position of the joint, relative to the parent's joint
    picture: str = ""
    turn: float = 0  # at rest; animations add to it
    hidden: bool = False  # whether the bone is invisible at rest
    soft: bool = False  # whether the picture is so blurred that half the resolution suffices


@dataclass
class Key:
    """The difference of a bone from its position at rest, at one moment of an animation."""
    at: float  # the moment, as a fraction of the animation's duration
    turn: float = 0.0
    move: tuple = (0, 0)
    grow: tuple = (1, 1)  # horizontal and vertical scale
    fade: int = None  # opacity from 0 to 255; None for the opacity at rest


@dataclass
class Figure:
    bones: list  # in drawing order; parents before their children
    animations: dict = field(default_factory=dict)  # (seconds, {name of a bone: [Key, ...]}) by name
    scale: float = 1.0


def assembled(figure, only=None):
    """Returns the figure at rest as an SVG group that stands on (0, 0). `only` can limit the bones."""
    transforms, parts = {}, []
    for bone in figure.bones:
        x, y = bone.at
        transforms[bone.name] = (f"{transforms.get(bone.parent, '')} translate({x:.1f},{-y:.1f}) "
                                 f"rotate({bone.turn:.1f})")
        if bone.picture and not bone.hidden and (only is None or bone.name in only):
            parts.append(f'<g transform="{transforms[bone.name]}">{bone.picture}</g>')
    return f'<g transform="scale({figure.scale})">{"".join(parts)}</g>'


def build(figure, sheet_file):
    """Returns the contents of the three files: the sheet with all pictures, as SVG; the atlas, which lists the pictures
    of the sheet; and the skeleton with the animations."""
    names = {}  # name in the atlas by picture: bones with the same picture share the first one's
    for bone in figure.bones:
        if bone.picture:
            names.setdefault(_scaled_picture(bone, figure), bone.name)
    areas = _visible_areas(list(names))
    positions, sheet_width, sheet_height = _pack(areas)

    sheet, frames, anchors = [], [], {}
    for (picture, name), (left, top, width, height), (x, y) in zip(names.items(), areas, positions):
        sheet.append(f'<svg x="{x}" y="{y}" width="{width}" height="{height}"><g '
                     f'transform="translate({-left},{-top})">{picture}</g></svg>')
        frames.append(f"<key>{name}</key><string>{x} {y} {width} {height}</string>")
        # The joint's position in the picture, as fractions from the lower left corner.
        anchors[name] = f"{-left / width:.4f} {1 + top / height:.4f}"
    atlas = (f"<plist><dict>\n<key>picture</key><string>{sheet_file}</string>\n<key>frames</key><dict>\n"
             + "\n".join(frames) + "\n</dict></dict></plist>\n")
    return svg(sheet_width, sheet_height, "".join(sheet)), atlas, _skeleton(figure, names, anchors)


def _skeleton(figure, names, anchors):
    lines = ["<skeleton>"]
    for bone in figure.bones:
        x, y = (c * figure.scale for c in bone.at)
        parent = f" parent={quoteattr(bone.parent)}" if bone.parent else ""
        name = names.get(_scaled_picture(bone, figure)) if bone.picture else None
        picture = f' picture="{name}" anchor="{anchors[name]}"' if name else ""
        lines.append(f'<bone name="{bone.name}"{parent} at="{x:g} {y:g}"{picture}/>')
    for name, (seconds, keys_by_bone) in figure.animations.items():
        lines.append(f'<animation name="{name}" duration="{seconds:g}">')
        for bone in figure.bones:
            keys = keys_by_bone.get(bone.name, [Key(0)])
            # Of two keys at the same time, only the later one counts.
            keys = [key for key, next_key in zip(keys, [*keys[1:], None]) if not next_key or next_key.at > key.at]
            is_always_at_rest = keys == [Key(0)] and not bone.turn and not bone.hidden
            if not is_always_at_rest:
                lines += [_key_line(bone, key, seconds, figure.scale) for key in keys]
        lines.append("</animation>")
    return "\n".join(lines + ["</skeleton>", ""])


def _key_line(bone, key, seconds, scale):
    """Returns the line for a key. It contains the bone's whole state, so the state at rest is added to the key."""
    line = f'<key bone="{bone.name}" at="{key.at * seconds:.3g}"'
    if key.move != (0, 0):
        line += f' move="{key.move[0] * scale:.3g} {key.move[1] * scale:.3g}"'
    if turn := bone.turn + key.turn:
        line += f' turn="{turn:.4g}"'
    grow = tuple(size * (2 if bone.soft else 1) for size in key.grow)
    if grow != (1, 1):
        line += f' grow="{grow[0]:g} {grow[1]:g}"'
    opacity_at_rest = 0 if bone.hidden else 255
    opacity = opacity_at_rest if key.fade is None else key.fade
    if opacity != 255:
        line += f' fade="{opacity}"'
    return line + "/>"


def _scaled_picture(bone, figure):
    """Returns the bone's picture in the size in which the sheet contains it."""
    return at(0, 0, bone.picture, figure.scale / (2 if bone.soft else 1))


def _visible_areas(pictures):
    """Returns the visible area of each picture as (left, top, width, height), relative to the joint. The area includes
    a transparent border of one pixel."""
    cell = 560  # size of the square in which each picture is drawn; no picture is larger
    half = cell // 2
    row = "".join(f'<svg x="{i * cell}" width="{cell}" height="{cell}"><g '
                  f'transform="translate({half},{half})">{picture}</g></svg>' for i, picture in enumerate(pictures))
    png = subprocess.run(["rsvg-convert"], input=svg(cell * len(pictures), cell, row).encode(), stdout=subprocess.PIPE,
                         check=True).stdout
    # Prints a line such as "40x52+260+254" for each cell.
    trimmed = subprocess.run(["convert", "png:-", "-crop", f"{cell}x{cell}", "+repage", "-format", "%@\n", "info:"],
                             input=png, stdout=subprocess.PIPE, check=True).stdout.decode().split()
    areas = []
    for area in trimmed:
        size, left, top = area.split("+")
        width, height = map(int, size.split("x"))
        areas.append((int(left) - half - 1, int(top) - half - 1, width + 2, height + 2))
    return areas


def _pack(areas):
    """Returns the positions of all pictures in a sheet, and the sheet's width and height. Tries several widths, and
    chooses the smallest sheet."""
    sizes = [area[2:] for area in areas]
    widest = max(width for width, _ in sizes)
    return min((_fill(sizes, width) for width in range(widest, widest + 300, 4)),
               key=lambda packed: packed[1] * packed[2])


def _fill(sizes, sheet_width):
    """Places each picture as high as possible, beginning with the tallest one."""
    positions = [(0, 0)] * len(sizes)
    used_heights = [0] * sheet_width  # of each column of pixels
    for i in sorted(range(len(sizes)), key=lambda i: (-sizes[i][1], -sizes[i][0])):
        width, height = sizes[i]
        y, x = min((max(used_heights[x:x + width]), x) for x in range(sheet_width - width + 1))
        positions[i] = (x, y)
        used_heights[x:x + width] = [y + height] * width
    return positions, sheet_width, max(used_heights)
