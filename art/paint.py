#!/usr/bin/env python3
"""Paints the game's pictures: art/paint.py [NAME...] writes the files under content/, all or those whose name contains a
NAME; art/paint.py --missing those that are not there yet. Needs rsvg-convert, pngquant, ImageMagick and the fonts named in style.py (Debian: librsvg2-bin pngquant
imagemagick fonts-arphic-ukai fonts-noto-cjk). The game itself needs none of this: what is painted is committed.
"""
import os
import pathlib
import struct
import subprocess
import sys
import zlib
from concurrent.futures import ThreadPoolExecutor

import cast
import effects
import fortune
import hub
import grounds
import icons
import kit
import marks
import meridians
import named
import scenes

CONTENT = pathlib.Path(__file__).resolve().parent.parent / "content"
# Every module has a table: file under content/ -> function that gives its SVG (.png) or its text (anything else).
FILES = {**named.PICTURES, **scenes.PICTURES, **kit.PICTURES, **hub.PICTURES, **cast.PICTURES, **effects.PICTURES, **icons.PICTURES, **marks.PICTURES,
         **grounds.PICTURES, **meridians.PICTURES, **fortune.PICTURES}


# Light that flickers by, and what only darkens, is as good at one pixel a point, and would fill the memory at two.
COARSE = {*(f"{sheet}.png" for sheet in effects.SHEETS), "texture/picture/guide_cover.png"}


def twice_as_fine(png):
    """Says of a picture that it has 144 pixels an inch: two a point, for the game."""
    chunk = b"pHYs" + struct.pack(">IIB", 5669, 5669, 1)
    head = 33  # what comes first: the signature, and the chunk with width and height
    return png[:head] + struct.pack(">I", 9) + chunk + struct.pack(">I", zlib.crc32(chunk)) + png[head:]


def paint(item):
    name, draw = item
    target = CONTENT / name
    target.parent.mkdir(parents=True, exist_ok=True)
    content = draw().encode()
    if name.endswith(".png"):
        zoom = 1 if name in COARSE else 2
        content = subprocess.run(["rsvg-convert", f"--zoom={zoom}"], input=content, stdout=subprocess.PIPE,
                                 check=True).stdout
        # Fewer colours where nobody sees it; a picture that would suffer stays as it is.
        small = subprocess.run(["pngquant", "--quality=80-98", "--speed=3", "--strip", "-"], input=content,
                               stdout=subprocess.PIPE, check=False).stdout
        content = small or content
        if zoom == 2:
            content = twice_as_fine(content)
    target.write_bytes(content)


if __name__ == "__main__":
    words = sys.argv[1:]
    wanted = [(n, d) for n, d in FILES.items()
              if (not (CONTENT / n).exists() if words == ["--missing"] else not words or any(w in n for w in words))]
    with ThreadPoolExecutor(os.cpu_count()) as pool:
        list(pool.map(paint, wanted))
    print(f"{len(wanted)} files painted")
