"""Describes animated figures, and writes the three files of a figure that the game reads.

A figure consists of bones, each with a picture. The picture is SVG with the bone's joint at (0, 0) and y downwards. In all
other coordinates, y points upwards, as in the game. Turns are in degrees, clockwise. Figures look to the right, so a
positive turn leans the body forward and swings a hanging limb backward.
"""
import subprocess
from dataclasses import dataclass, field
from xml.sax.saxutils import quoteattr

from style import at, svg

CELL = 560  # size of the square in which a picture is measured


@dataclass
class Bone:
    name: str
    parent: str = ""
    at: tuple = (0, 0)
    picture: str = ""
    turn: float = 0        # without an animation; keys add to it
    hidden: bool = False   # invisible, unless a key has a `fade`
    soft: bool = False     # so blurred that half the resolution suffices


@dataclass
class Figure:
    bones: list                                   # in drawing order; parents before their children
    motions: dict = field(default_factory=dict)   # name -> (seconds, {bone: [key, ...]})
    scale: float = 1.0


def key(at, turn=0.0, move=(0, 0), grow=(1, 1), fade=None):
    """Returns a key: the change of a bone from its position at rest, `at` a fraction of the animation's time."""
    return {"at": at, "turn": turn, "move": move, "grow": grow, "fade": fade}


def assembled(figure, motion=None, moment=0, only=None):
    """Returns the figure as an SVG group that stands on (0, 0). With a `motion`, each bone has the pose of the key that is
    nearest to `moment`. `only` can limit the bones."""
    pose = {}
    if motion:
        for bone, keys in figure.motions[motion][1].items():
            pose[bone] = min(keys, key=lambda k: abs(k["at"] - moment))
    placed, parts = {}, []
    for bone in figure.bones:
        k = pose.get(bone.name, key(0))
        step = (f"translate({bone.at[0] + k['move'][0]:.1f},{-bone.at[1] - k['move'][1]:.1f}) "
                f"rotate({bone.turn + k['turn']:.1f})")
        placed[bone.name] = f"{placed.get(bone.parent, '')} {step}"
        shown = k["fade"] if k["fade"] is not None else 0 if bone.hidden else 255
        if bone.picture and shown and (only is None or bone.name in only):
            parts.append(f'<g transform="{placed[bone.name]}">{bone.picture}</g>')
    return f'<g transform="scale({figure.scale})">{"".join(parts)}</g>'


def build(figure, picture_file, defs=""):
    """Returns the contents of the three files: the SVG with all pictures, the list of their frames, and the skeleton."""
    pictures = {}  # name by picture; bones with the same picture share it
    for bone in figure.bones:
        if bone.picture:
            pictures.setdefault(_drawn(bone, figure), bone.name)
    boxes = _measure(list(pictures), defs)
    placed, width, height = _pack(boxes)

    body, frames, anchors = [], [], {}
    for picture, (left, top, w, h), (x, y) in zip(pictures, boxes, placed):
        body.append(f'<svg x="{x}" y="{y}" width="{w}" height="{h}"><g '
                    f'transform="translate({-left},{-top})">{picture}</g></svg>')
        name = pictures[picture]
        frames.append(f"<key>{name}</key><string>{x} {y} {w} {h}</string>")
        anchors[name] = f"{-left / w:.4f} {1 + top / h:.4f}"
    atlas = (f"<plist><dict>\n<key>picture</key><string>{picture_file}</string>\n<key>frames</key><dict>\n"
             + "\n".join(frames) + "\n</dict></dict></plist>\n")

    lines = ["<skeleton>"]
    for bone in figure.bones:
        x, y = (c * figure.scale for c in bone.at)
        parent = f" parent={quoteattr(bone.parent)}" if bone.parent else ""
        name = pictures.get(_drawn(bone, figure)) if bone.picture else None
        shown = f' picture="{name}" anchor="{anchors[name]}"' if name else ""
        lines.append(f'<bone name="{bone.name}"{parent} at="{x:g} {y:g}"{shown}/>')
    for name, (seconds, tracks) in figure.motions.items():
        lines.append(f'<animation name="{name}" duration="{seconds:g}">')
        for bone in figure.bones:
            keys = tracks.get(bone.name, [key(0)])
            keys = [k for k, after in zip(keys, keys[1:] + [None])
                    if not after or after["at"] > k["at"]]  # of two keys at the same time, only the later one
            if len(keys) > 1 or bone.turn or bone.hidden or keys[0] != key(0):
                lines += [_key_line(bone, k, seconds, figure.scale) for k in keys]
        lines.append("</animation>")
    return svg(width, height, "".join(body), defs), atlas, "\n".join(lines + ["</skeleton>", ""])


def _drawn(bone, figure):
    return at(0, 0, bone.picture, figure.scale / (2 if bone.soft else 1))


def _key_line(bone, k, seconds, scale):
    line = f'<key bone="{bone.name}" at="{k["at"] * seconds:.3g}"'
    if k["move"] != (0, 0):
        line += f' move="{k["move"][0] * scale:.3g} {k["move"][1] * scale:.3g}"'
    if turn := bone.turn + k["turn"]:
        line += f' turn="{turn:.4g}"'
    grow = tuple(g * (2 if bone.soft else 1) for g in k["grow"])
    if grow != (1, 1):
        line += f' grow="{grow[0]:g} {grow[1]:g}"'
    fade = k["fade"] if k["fade"] is not None else 0 if bone.hidden else 255
    return line + (f' fade="{fade}"' if fade != 255 else "") + "/>"


def _measure(pictures, defs):
    """Returns the visible area of each picture as (left, top, width, height), relative to the joint. The area includes a
    transparent border of one pixel."""
    half = CELL // 2
    row = "".join(f'<svg x="{i * CELL}" width="{CELL}" height="{CELL}"><g '
                  f'transform="translate({half},{half})">{p}</g></svg>'
                  for i, p in enumerate(pictures))
    png = subprocess.run(["rsvg-convert"], input=svg(CELL * len(pictures), CELL, row, defs).encode(),
                         stdout=subprocess.PIPE, check=True).stdout
    found = subprocess.run(["convert", "png:-", "-crop", f"{CELL}x{CELL}", "+repage", "-format", "%@\n", "info:"],
                           input=png,
                           stdout=subprocess.PIPE, check=True).stdout.decode().split()
    boxes = []
    for box in found:
        size, left, top = box.split("+")
        w, h = map(int, size.split("x"))
        boxes.append((int(left) - half - 1, int(top) - half - 1, w + 2, h + 2))
    return boxes


def _pack(boxes):
    """Returns the positions of all pictures in the smallest sheet that was found, and the width and height of the sheet."""
    sizes = [box[2:] for box in boxes]
    widest = max(w for w, _ in sizes)
    return min((_fill(sizes, width) for width in range(widest, widest + 300, 4)), key=lambda packed: packed[1] * packed[2])


def _fill(sizes, width):
    """Places each picture as high as possible, beginning with the tallest one."""
    spots, filled = [(0, 0)] * len(sizes), [0] * width  # `filled` is the used height of each column
    for i in sorted(range(len(sizes)), key=lambda i: (-sizes[i][1], -sizes[i][0])):
        w, h = sizes[i]
        y, x = min((max(filled[x:x + w]), x) for x in range(width - w + 1))
        spots[i] = (x, y)
        filled[x:x + w] = [y + h] * w
    return spots, width, max(filled)
