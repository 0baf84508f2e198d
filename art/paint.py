#!/usr/bin/env python3
"""Paints the game's pictures: art/paint.py [NAME...] writes the PNG files under content/, all or those whose name contains
a NAME. Needs rsvg-convert and the fonts named in style.py (Debian: librsvg2-bin fonts-arphic-ukai fonts-noto-cjk).
"""
import pathlib
import subprocess
import sys
from concurrent.futures import ThreadPoolExecutor

import scenes

CONTENT = pathlib.Path(__file__).resolve().parent.parent / "content"
# Every module of pictures has a table: file under content/ -> function that gives its SVG.
PICTURES = {**scenes.PICTURES}


def paint(item):
    name, draw = item
    target = CONTENT / name
    target.parent.mkdir(parents=True, exist_ok=True)
    subprocess.run(["rsvg-convert", "-o", target], input=draw().encode(), check=True)


if __name__ == "__main__":
    wanted = [(n, d) for n, d in PICTURES.items() if not sys.argv[1:] or any(w in n for w in sys.argv[1:])]
    with ThreadPoolExecutor() as pool:
        list(pool.map(paint, wanted))
    print(f"{len(wanted)} pictures painted")
