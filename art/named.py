"""Simple pictures for all rows of the tables, so that a new row needs no drawing. The name of a thing decides what is
drawn, and its quality decides the colour.

If another module has a picture for the same file, paint.py uses that one.
"""
import pathlib
from functools import partial

import bodies
import figures
import icons
import scenery
import symbols
from style import *

CONTENT = pathlib.Path(__file__).resolve().parent.parent / "content"
# Tones of the qualities.
TONES = {1: "grey", 2: "leaf", 3: "blue", 4: "purple", 5: "orange", 6: "red"}


def rows(table):
    """Returns the rows of a configuration table, as lists of cells."""
    lines = (CONTENT / "data" / f"{table}.txt").read_text("utf-8-sig").split("\n")
    return [line.rstrip("\r").split("^") for line in lines[1:] if line]


def drawing_for(name, drawings, default):
    """Returns the drawing that belongs to a character of the name. If there are several, the last character counts: a
    剑谱 is a book, but a 谱剑 a sword."""
    for character in reversed(name):
        for characters, draw in drawings:
            if character in characters:
                return draw
    return default


def plain(draw):
    """Adapts a drawing without parameters to the tables below, whose drawings have the parameters `tone` and `sign`."""
    return lambda tone, sign: draw()


# Drawings by characters of the name. Each gets the tone of the quality, and the first character of the name as a sign.
ITEMS = (("酒酿茶汤", icons.jar), ("药膏散露水", lambda tone, sign: icons.bottle(sign)), ("砂粉沙尘", plain(icons.heap)),
         ("石矿铁铜锭", plain(icons.stone)), ("锥钻针", plain(icons.awl)), ("丹丸果珠", icons.pill), ("魄魂灵神", plain(icons.soul)),
         ("令牌帖印", lambda tone, sign: icons.token(sign)), ("箱匣柜", plain(icons.chest)), ("钥匙", plain(icons.lock_key)),
         ("囊袱包衣布丝绸", plain(icons.bundle)), ("玉晶玛瑙翠璃", lambda tone, sign: icons.gem(*COLOURS[tone], 3)),
         ("谱书册经诀籍卷典功法", symbols.manual), ("图画轴榜契", plain(symbols.scroll)), ("信笺函", plain(symbols.envelope)),
         ("礼盒", plain(symbols.gift)), ("币钱银", plain(symbols.coins)), ("元宝金", plain(symbols.ingots)),
         ("花草莲参芝种苗木", plain(symbols.sprout)), ("羽翎毛", plain(symbols.feather)), ("心",
                                                                                lambda tone, sign: symbols.heart(tone)),
         ("血泪滴", lambda tone, sign: symbols.drop(tone)), ("火焰", lambda tone, sign: symbols.flame(tone)),
         ("骨牙角", plain(symbols.skull)), ("灯", plain(lambda: at(0, -14, scenery.lantern(1.9, glow=False)))),
         ("星", lambda tone, sign: symbols.star(tone=tone)), ("盾甲", lambda tone, sign: symbols.shield(tone)),
         ("炉鼎", plain(symbols.cauldron)), ("剑刀枪兵", plain(symbols.crossed_swords)))

SKILLS = (("剑", plain(lambda: at(-18, 20, symbols.sword(58), 1, 42))),
          ("刀斩", plain(lambda: at(-22, -16, bodies.weapon("sabre"), .78, 38))),
          ("枪矛戟", plain(lambda: at(-6, 6, bodies.weapon("spear"), .62, -42))),
          ("棍棒杖", plain(lambda: at(-6, 6, bodies.weapon("staff"), .7, -42))), ("拳", plain(symbols.fist)),
          ("掌手指爪", plain(symbols.palm)), ("箭弓矢", plain(lambda: at(0, 4, bodies.ARROW, 1.1, -42))),
          ("琴音曲弦声", plain(lambda: at(-4, 0, bodies.SOUND_WAVES, 1.3))), ("雷电霹", plain(symbols.bolt)),
          ("火焰炎阳", plain(symbols.flame)), ("水浪潮江海波", plain(symbols.waves)), ("毒骨鬼魂", plain(symbols.skull)),
          ("心情", plain(symbols.heart)), ("甲盾体钟罩衫", plain(lambda: symbols.shield("orange"))), ("目眼瞳", plain(
              symbols.eye)), ("花叶草春木", plain(symbols.sprout)), ("步身影风云羽燕", plain(symbols.feather)),
          ("血", plain(symbols.drop)), ("星月", plain(symbols.star)), ("兽虎狼龙", plain(symbols.beast)))


def item(name, quality):
    draw = drawing_for(name, ITEMS, default=plain(symbols.bag))
    return icons.thing(draw(TONES[quality], name[0]), icons.BACKGROUNDS[quality])


def heart_method(name, quality):
    """The icon of a heart method: bamboo slips, which look older than the books of the skills."""
    return icons.thing(symbols.slips(TONES[quality], name[0]), icons.BACKGROUNDS[quality])


def skill(name, quality):
    draw = drawing_for(name, SKILLS, default=plain(symbols.taiji))
    return icons.skill(TONES[quality], at(38.5, 38.5, draw(TONES[quality], name[0]), .95))


def partner(icon):
    """Returns the figure of a partner. A partner who isn't in figures.PARTNERS looks like one of those partners."""
    return figures.partner(icon if icon in figures.PARTNERS else 10 + min(icon % 10, 5))


def equipment(slot, name, quality):
    """The icon of a piece of equipment, with the first character of its name."""
    piece = icons.WORN[slot](quality) + text(18, 28, 20, name[0], "url(#bright)")
    return icons.thing(piece, icons.BACKGROUNDS[quality])


def pictures():
    """Returns the functions that draw the pictures of all table rows, by file. Rows with the same picture use the first
    one."""
    found = {}

    def add(file, draw):
        found.setdefault(file, draw)

    def quality_of(cell):
        return min(max(int(cell), 1), 6)

    for row in rows("ItemBaseData"):
        name, icon, quality = row[1], int(row[3]), quality_of(row[15])
        add(f"texture/daoj/dj_{icon:04}.png", partial(item, name, quality))
    for row in rows("EvilEquipBaseData"):
        quality, icon, name = quality_of(row[2]), int(row[3]), row[4]
        add(f"texture/daoj/dj_{icon:04}.png", partial(heart_method, name, quality))
    for row in rows("SkillBaseData"):
        name, icon, quality = row[1], int(row[2]), quality_of(row[15])
        add(f"texture/jin/jn_{icon:05}.png", partial(skill, name, quality))
    for row in rows("EquipBaseData"):
        name, icon, slot, quality = row[1], int(row[2]), int(row[4]), quality_of(row[5])
        add(f"texture/zhuangb/zb_{icon:05}.png", partial(equipment, slot, name, quality))
    for row in rows("HeroBaseData"):
        icon = int(row[5])
        is_partner = icon >= 10
        if is_partner:
            add(f"texture/wuj/a/wj_a_{icon:04}.png", lambda icon=icon: icons.head(partner(icon), "orange"))
            add(f"texture/wuj/e/wj_e_{icon:04}.png", lambda icon=icon: icons.portrait(partner(icon), "orange"))
    for row in rows("MonsterBaseData"):
        name, model = row[1], int(row[2])
        add(f"texture/guaiw/guaiw_head/gw_{model:04}.png",
            lambda model=model, name=name: icons.head(figures.monster(model, name), "grey"))
        for file, draw in figures.monster_files(model, name).items():
            add(file, draw)
    return found


PICTURES = pictures()
