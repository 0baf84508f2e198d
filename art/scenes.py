"""Whole-screen pictures."""
from style import *

WIDTH, HEIGHT = 480, 800


def mountains_at_dusk():
    """Layered ranges under a low sun, a pavilion in front: the ground of the login screens."""
    defs = '''<linearGradient id="sky" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#150f1c"/>
      <stop offset=".35" stop-color="#3a2230"/><stop offset=".62" stop-color="#9a4d32"/>
      <stop offset=".8" stop-color="#e0a05a"/></linearGradient>
      <radialGradient id="sun"><stop offset="0" stop-color="#fff3cf"/>
      <stop offset=".55" stop-color="#ffe0a0" stop-opacity=".9"/><stop offset="1" stop-color="#ffb45e" stop-opacity="0"/>
      </radialGradient>'''
    body = [f'<rect width="{WIDTH}" height="{HEIGHT}" fill="url(#sky)"/>',
            '<circle cx="330" cy="330" r="150" fill="url(#sun)" opacity=".55"/>',
            '<circle cx="330" cy="330" r="52" fill="#fbe6b8"/>']
    for i, colour in enumerate(("#8b4b3d", "#6b3833", "#4b2829", "#2e191c", "#1a0f12")):
        base = 430 + i * 55
        body.append(f'<path d="{ridge(WIDTH, base, 170 - 18 * i, 11 + i * 7, 90)}" fill="{colour}"/>')
        body.append(f'<ellipse cx="{(120 + 80 * i) % 480}" cy="{base + 36}" rx="300" ry="26" fill="#f2c48c" '
                    f'opacity="{.20 - .03 * i}" filter="url(#mist)"/>')
    for x, y, size in ((190, 250, 1), (214, 238, .8), (236, 256, .6)):
        body.append(f'<path transform="translate({x},{y}) scale({size})" fill="#1a0f12" '
                    'd="M-12,0 Q-6,-8 0,0 Q6,-8 12,0 Q6,-4 0,2 Q-6,-4 -12,0Z"/>')
    body.append('''<g fill="#120a0c" transform="translate(88,560) scale(1.15)">
      <path d="M-62,0 Q-30,-8 -14,-34 L14,-34 Q30,-8 62,0 Q56,6 46,5 L-46,5 Q-56,6 -62,0Z"/>
      <path d="M-38,-34 Q-18,-40 -7,-60 L7,-60 Q18,-40 38,-34 Z"/><rect x="-2" y="-72" width="4" height="14"/>
      <rect x="-36" y="4" width="7" height="60"/><rect x="29" y="4" width="7" height="60"/>
      <rect x="-12" y="4" width="5" height="60"/><rect x="7" y="4" width="5" height="60"/>
      <rect x="-46" y="60" width="92" height="16"/></g>
      <rect x="72" y="580" width="32" height="34" fill="#ffb65c" opacity=".55" filter="url(#soft)"/>''')
    body.append(f'<rect width="{WIDTH}" height="{HEIGHT}" filter="url(#grain)" opacity=".25"/>')
    return svg(WIDTH, HEIGHT, "".join(body), defs)


def logo():
    return svg(300, 190, text(150, 120, 128, "瀚武", width=7) + text(150, 164, 22, "H A L V O R N", font=SERIF))


PICTURES = {
    "texture/pic/login.png": mountains_at_dusk,
    "texture/logo.png": logo,
}
