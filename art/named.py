"""Pictures for all rows of the tables, so that a new row needs no drawing. The name of a thing decides what is drawn, and
its quality decides the colour.

If another module also has a picture for the same file, that one is used.
"""
import pathlib

import bodies
import cast
import icons
import scenery
import symbols
from style import *

CONTENT = pathlib.Path(__file__).resolve().parent.parent / "content"
TONES = {1: "grey", 2: "leaf", 3: "blue", 4: "purple", 5: "orange", 6: "red"}


def rows(table):
    lines = (CONTENT / "data" / f"{table}.txt").read_text("utf-8-sig").split("\n")
    return [line.rstrip("\r").split("^") for line in lines[1:] if line]


def chosen(kinds, name, otherwise):
    """Returns the drawing for the last character of the name that `kinds` contains: a 剑谱 is a book, but a 谱剑 a sword."""
    for sign in reversed(name):
        for signs, draw in kinds:
            if sign in signs:
                return draw
    return otherwise


def plain(draw):
    """Adapts a drawing without parameters to the tables below, whose drawings get a colour and a character."""
    return lambda tone, sign: draw()


# Drawings by characters of the name. Each is called with the colour of the quality and the first character of the name.
ITEMS = (
    ("酒酿茶汤", icons.jar), ("药膏散露水", lambda tone, sign: icons.bottle(sign)), ("砂粉沙尘", plain(icons.heap)),
    ("石矿铁铜锭", plain(icons.stone)), ("锥钻针", plain(icons.awl)), ("丹丸果珠", icons.pill),
    ("魄魂灵神", plain(icons.soul)), ("令牌帖印", lambda tone, sign: icons.token(sign)), ("箱匣柜", plain(icons.chest)),
    ("钥匙", plain(icons.lock_key)), ("囊袱包衣布丝绸", plain(icons.bundle)),
    ("玉晶玛瑙翠璃", lambda tone, sign: icons.gem(*COLOURS[tone], 3)), ("谱书册经诀籍卷典功法", symbols.manual),
    ("图画轴榜契", plain(symbols.scroll)), ("信笺函", plain(symbols.envelope)), ("礼盒", plain(symbols.gift)),
    ("币钱银", plain(symbols.coins)), ("元宝金", plain(symbols.ingots)), ("花草莲参芝种苗木", plain(symbols.sprout)),
    ("羽翎毛", plain(symbols.feather)), ("心", lambda tone, sign: symbols.heart(tone)),
    ("血泪滴", lambda tone, sign: symbols.drop(tone)), ("火焰", lambda tone, sign: symbols.flame(tone)),
    ("骨牙角", plain(symbols.skull)), ("灯", plain(lambda: at(0, -14, scenery.lantern(1.9, glow=False)))),
    ("星", lambda tone, sign: symbols.star(tone=tone)), ("盾甲", lambda tone, sign: symbols.shield(tone)),
    ("炉鼎", plain(symbols.cauldron)), ("剑刀枪兵", plain(symbols.crossed_swords)))

SKILLS = (
    ("剑", plain(lambda: at(-18, 20, symbols.sword(58), 1, 42))),
    ("刀斩", plain(lambda: at(-22, -16, bodies.weapon("sabre"), .78, 38))),
    ("枪矛戟", plain(lambda: at(-6, 6, bodies.weapon("spear"), .62, -42))),
    ("棍棒杖", plain(lambda: at(-6, 6, bodies.weapon("staff"), .7, -42))),
    ("拳", plain(symbols.fist)), ("掌手指爪", plain(symbols.palm)),
    ("箭弓矢", plain(lambda: at(0, 4, bodies.ARROW, 1.1, -42))),
    ("琴音曲弦声", plain(lambda: at(-4, 0, bodies.TONES, 1.3))), ("雷电霹", plain(symbols.bolt)),
    ("火焰炎阳", plain(symbols.flame)), ("水浪潮江海波", plain(symbols.waves)), ("毒骨鬼魂", plain(symbols.skull)),
    ("心情", plain(symbols.heart)), ("甲盾体钟罩衫", plain(lambda: symbols.shield("orange"))),
    ("目眼瞳", plain(symbols.eye)), ("花叶草春木", plain(symbols.sprout)), ("步身影风云羽燕", plain(symbols.feather)),
    ("血", plain(symbols.drop)), ("星月", plain(symbols.star)), ("兽虎狼龙", plain(symbols.beast)))


def item(name, quality):
    draw = chosen(ITEMS, name, plain(symbols.bag))
    return icons.thing(draw(TONES[quality], name[0]), icons.GROUNDS[quality])


def method(name, quality):
    """The icon of a heart method: bamboo slips, which look older than the books of the skills."""
    return icons.thing(symbols.slips(TONES[quality], name[0]), icons.GROUNDS[quality])


def skill(name, quality):
    draw = chosen(SKILLS, name, plain(symbols.taiji))
    return icons.skill(TONES[quality], at(38.5, 38.5, draw(TONES[quality], name[0]), .95))


def partner(icon):
    """Returns the figure of a partner. Partners without a drawing look like one of the six that have one."""
    return cast.partner(icon if icon in cast.PARTNERS else 10 + min(icon % 10, 5))


def pictures():
    """Returns a dictionary: file -> function that draws it, for each icon in the tables."""
    found = {}

    def add(file, draw, *what):
        found.setdefault(file, lambda: draw(*what))

    def quality(cell):
        return min(max(int(cell), 1), 6)

    for row in rows("ItemBaseData"):
        add(f"texture/daoj/dj_{int(row[3]):04}.png", item, row[1], quality(row[15]))
    for row in rows("EvilEquipBaseData"):
        add(f"texture/daoj/dj_{int(row[3]):04}.png", method, row[4], quality(row[2]))
    for row in rows("SkillBaseData"):
        add(f"texture/jin/jn_{int(row[2]):05}.png", skill, row[1], quality(row[15]))
    for row in rows("EquipBaseData"):
        worn, grade = icons.WORN[int(row[4])], quality(row[5])
        add(f"texture/zhuangb/zb_{int(row[2]):05}.png",
            lambda worn, grade, sign: icons.thing(worn(grade) + text(18, 28, 20, sign, "url(#bright)"),
                                                  icons.GROUNDS[grade]), worn, grade, row[1][0])
    for row in rows("HeroBaseData"):
        icon = int(row[5])
        if icon < 10:
            continue
        add(f"texture/wuj/a/wj_a_{icon:04}.png", lambda icon: icons.head(partner(icon), "orange"), icon)
        add(f"texture/wuj/e/wj_e_{icon:04}.png", lambda icon: icons.portrait(partner(icon), "orange"), icon)
    for row in rows("MonsterBaseData"):
        name, model = row[1], int(row[2])
        add(f"texture/guaiw/guaiw_head/gw_{model:04}.png",
            lambda model, name: icons.head(cast.monster(model, name), "grey"), model, name)
        files = cast.files(f"monsters/gw_{model:04}", f"gw_{model:04}", f"gw_{model:04}", cast.monster, model, name)
        found |= {file: draw for file, draw in files.items() if file not in found}
    return found


PICTURES = pictures()
