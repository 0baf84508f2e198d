#!/usr/bin/env python3
"""Paints the game's pictures.

    art/paint.py              paints all files in content/
    art/paint.py NAME...      paints the files whose name contains a NAME
    art/paint.py --missing    paints the files that don't exist yet

Needs rsvg-convert, pngquant, ImageMagick and the fonts of style.py (Debian: librsvg2-bin pngquant imagemagick
fonts-arphic-ukai fonts-noto-cjk). People who build the game don't need these, because the pictures are committed.
"""
import importlib
import os
import pathlib
import struct
import subprocess
import sys
import zlib
from concurrent.futures import ThreadPoolExecutor

import effects
import named

CONTENT = pathlib.Path(__file__).resolve().parent.parent / "content"

# All files, from the tables PICTURES of the modules. The keys are paths in content/. The values are functions that
# return the SVG of a picture, or the text of another file. The files of named.py come first, so that the other modules
# can replace its simple pictures.
FILES = dict(named.PICTURES)
for source in sorted(pathlib.Path(__file__).parent.glob("*.py")):
    if source.stem not in ("named", "paint"):
        module = importlib.import_module(source.stem)
        FILES.update(getattr(module, "PICTURES", {}))

# Pictures with one pixel per point instead of two, to save memory. Nobody sees the difference in short effects and in
# shadows.
COARSE = {*(f"{sheet}.png" for sheet in effects.SHEETS), "texture/picture/guide_cover.png"}


def add_resolution(png):
    """Adds the resolution of 144 pixels per inch to a PNG file. The game takes this for two pixels per point."""
    pixels_per_metre = 5669
    unit_is_metre = 1
    values = struct.pack(">IIB", pixels_per_metre, pixels_per_metre, unit_is_metre)
    chunk = b"pHYs" + values
    position = 33  # after the signature and the chunk with width and height
    return (png[:position] + struct.pack(">I", len(values)) + chunk + struct.pack(">I", zlib.crc32(chunk))
            + png[position:])


def run(*command, content, check=True):
    """Runs a program with this standard input, and returns its standard output."""
    return subprocess.run(command, input=content, stdout=subprocess.PIPE, check=check).stdout


def paint(name, draw):
    target = CONTENT / name
    target.parent.mkdir(parents=True, exist_ok=True)
    content = draw().encode()
    if name.endswith(".jpg"):  # large backgrounds, with one pixel per point
        content = run("rsvg-convert", content=content)
        content = run("convert", "png:-", "-quality", "86", "jpg:-", content=content)
    if name.endswith(".png"):
        zoom = 1 if name in COARSE else 2
        content = run("rsvg-convert", f"--zoom={zoom}", content=content)
        # Reduces the number of colours. If that would be visible, pngquant returns nothing, and the picture stays the
        # same.
        reduced = run("pngquant", "--quality=80-98", "--speed=3", "--strip", "-", content=content, check=False)
        content = reduced or content
        if zoom == 2:
            content = add_resolution(content)
    target.write_bytes(content)


def is_wanted(name, words):
    if words == ["--missing"]:
        return not (CONTENT / name).exists()
    return not words or any(word in name for word in words)


if __name__ == "__main__":
    wanted = [(name, draw) for name, draw in FILES.items() if is_wanted(name, sys.argv[1:])]
    with ThreadPoolExecutor(os.cpu_count()) as pool:
        list(pool.map(lambda file: paint(*file), wanted))  # list() reports errors
    print(f"{len(wanted)} files painted")
