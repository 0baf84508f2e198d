"""The figures of lead heroes, partners and monsters. Each has an appearance and animations."""
import functools
import random
import threading
from dataclasses import replace

import animations
import skeletons
from bodies import BeastLooks, Looks, beast, person

# Lead heroes by character class.
HEROES = {
    # 沈青崖
    1: Looks("blue", weapon="sword", head="ponytail", trousers="night"),
    # 铁横山
    2: Looks("red", weapon="sabre", head="wild", skin="tan", bulk=1.18, beard=True, scale=1.06),
    # 顾灵音
    3: Looks("pink", "jade", weapon="qin", head="buns", woman=True, trousers="white", scale=.96),
}
# Names of each lead hero's files: one for the pictures and their atlas, and one for the skeleton.
HERO_FILES = {1: ("hero_orc", "hero_orchero_orc_2_1_5"), 2: ("heroundead",) * 2, 3: ("hero_elf",) * 2}
# Colours of the capes that lead heroes wear after their second rebirth.
CAPES = {1: "blue", 2: "red", 3: "white"}

# Partners by icon number: the name of their files, the appearance and the plain attack.
PARTNERS = {
    # 阿九
    10: ("orc", Looks("wood", "jade", weapon="bamboo", head="headband", trousers="grey", scale=.88), animations.slash),
    # 老枪头
    11: ("pikeman", Looks("steel", "red", weapon="spear", head="helmet", armour=1, beard=True,
                          hair="#a8a198"), animations.thrust),
    # 燕小羽
    12: ("shooter",
         Looks("jade", "wood", weapon="bow", head="ponytail", hair="#5a2c1c", woman=True, trousers="wood",
               scale=.94), animations.shoot),
    # 墨鸦
    13: ("gw_1190", Looks("night", "purple", weapon="dagger", offhand="dagger", head="mask", cape="night",
                          scale=.98), animations.thrust),
    # 岳千斤
    14: ("unit_kinght",
         Looks("grey", "gold", weapon="hammer", offhand="door", head="topknot", armour=1, bulk=1.35, skin="tan",
               beard=True, scale=1.08), animations.smash),
    # 苦行僧
    15: ("unit_anubis", Looks("orange", "wood", weapon="broom", head="bald", skin="tan", trousers="white",
                              scale=1.06), lambda: animations.slash(1.0)),
}

# Monsters by model number: the appearance and the plain attack. All beasts have the same attack, so theirs is None.
MONSTERS = {
    # 山贼喽啰
    1: (Looks("wood", "red", weapon="club", head="headband", beard=True, skin="tan", evil=True,
              scale=.93), animations.smash),
    # 飞刀贼
    2: (Looks("leaf", "wood", weapon="dagger", head="mask", evil=True, trousers="wood", scale=.92), animations.shoot),
    # 黑背狼
    3: (BeastLooks("grey", scale=.92), None),
    # 独眼彪
    4: (Looks("red", "night", weapon="sabre", head="wild", face="patch", skin="tan", beard=True, evil=True, bulk=1.3,
              scale=1.05), animations.slash),
    # 水匪
    5: (Looks("blue", "jade", weapon="sabre", head="turban", skin="tan", evil=True, trousers="white",
              scale=.94), animations.slash),
    # 毒针婆
    6: (Looks("purple", "jade", weapon="needles", head="bun", face="old", hair="#c9c2b8", woman=True, evil=True,
              scale=.86), animations.shoot),
    # 铁甲水鬼
    7: (Looks("jade", "wood", weapon="trident", head="fish", skin="blue", armour=1, evil=True,
              trousers="night"), animations.thrust),
    # 翻江蛟罗七
    8: (Looks("blue", "gold", weapon="axe", head="turban", skin="tan", beard=True, evil=True, bulk=1.3, armour=1,
              cape="jade", scale=1.1), animations.smash),
    # 枯骨僧
    9: (Looks("orange", "wood", weapon="claws", offhand="beads", head="hood", face="skull", trousers="bone",
              scale=.97), animations.punch),
    # 提灯夜叉
    10: (Looks("night", "red", weapon="lantern", head="horns", skin="red", evil=True, hair="#3c1512",
               scale=.9), animations.shoot),
    # 护寺石狮
    11: (BeastLooks("grey", "#b5aca0", "lion", 1.04), None),
    # 忘相禅师
    12: (Looks("white", "gold", weapon="beads", head="bald", face="blank", cape="orange", trousers="white", bulk=1.1,
               scale=1.14), animations.cast_spell),
    # 雪原马贼
    13: (Looks("white", "wood", weapon="sabre", head="turban", skin="tan", beard=True, evil=True, trousers="grey",
               scale=.96), animations.slash),
    # 守关铁卫
    14: (Looks("steel", "red", weapon="spear", offhand="door", head="helmet", armour=2, evil=True, bulk=1.15,
               trousers="night"), animations.thrust),
    # 雪刀沈千山
    15: (Looks("white", "blue", weapon="sabre", head="ponytail", hair="#e8ecef", armour=1, cape="white", evil=True,
               bulk=1.12, trousers="steel", scale=1.1), animations.slash),
    # 弄蛇童子
    16: (Looks("leaf", "orange", weapon="bamboo", head="topknot", evil=True, trousers="leaf",
               scale=.82), animations.slash),
    # 青鳞婆婆
    17: (Looks("leaf", "night", weapon="staff", head="bun", face="old", hair="#9aa68a", skin="blue", woman=True,
               evil=True, trousers="leaf", scale=.9), animations.cast_spell),
    # 碧眼蛇君
    18: (Looks("jade", "purple", weapon="claws", head="horns", skin="blue", hair="#1c4338", armour=1, cape="leaf",
               evil=True, bulk=1.08, trousers="jade", scale=1.12), animations.punch),
    # 黄沙刀客
    19: (Looks("orange", "bone", weapon="sabre", head="mask", skin="tan", evil=True, trousers="wood",
               scale=.97), animations.slash),
    # 驼铃杀手
    20: (Looks("bone", "red", weapon="dagger", offhand="dagger", head="hood", skin="tan", evil=True, trousers="bone",
               scale=.95), animations.thrust),
    # 沙海狼王
    21: (BeastLooks("orange", "#f2dfb0", "wolf", 1.22), None),
    # 纸面商人
    22: (Looks("red", "white", weapon="beads", head="topknot", face="blank", trousers="white",
               scale=.95), animations.cast_spell),
    # 摇橹船鬼
    23: (Looks("night", "grey", weapon="bamboo", head="hood", face="skull", trousers="grey"), animations.slash),
    # 无面岛主
    24: (Looks("purple", "gold", weapon="sword", head="ponytail", face="blank", hair="#f2eef8", armour=1, cape="night",
               trousers="night", scale=1.12), animations.slash),
    # 冰魄侍女
    25: (Looks("blue", "white", weapon="needles", head="buns", hair="#dfe8f0", skin="blue", woman=True, evil=True,
               trousers="white", scale=.92), animations.shoot),
    # 守山雪狮
    26: (BeastLooks("white", "#cfe2f0", "lion", 1.12), None),
    # 天山老祖
    27: (Looks("white", "gold", weapon="staff", head="topknot", face="old", hair="#ffffff", beard=True, armour=2,
               cape="purple", evil=True, bulk=1.1, trousers="white", scale=1.18), animations.cast_spell),
    # The valley of flowers: 牡丹仙子, 芍药双姝, 寒梅剑客, 墨兰先生, 金菊侯, 水仙姑, 桃花坞主, 百花谷主
    33: (Looks("pink", "gold", weapon="needles", head="buns", woman=True, trousers="white", cape="pink",
               scale=.96), animations.cast_spell),
    34: (Looks("red", "pink", weapon="dagger", offhand="dagger", head="buns", woman=True, trousers="pink",
               hair="#5a2c1c", scale=.92), animations.thrust),
    35: (Looks("white", "red", weapon="sword", head="ponytail", trousers="steel", cape="red",
               scale=1.0), animations.slash),
    36: (Looks("night", "white", weapon="staff", head="topknot", beard=True, trousers="night",
               scale=1.0), animations.cast_spell),
    37: (Looks("orange", "gold", weapon="hammer", head="helmet", armour=2, bulk=1.2, beard=True, skin="tan",
               scale=1.04), animations.smash),
    38: (Looks("blue", "white", weapon="qin", head="ponytail", woman=True, trousers="white", hair="#3a4a6c",
               scale=.96), animations.cast_spell),
    39: (Looks("pink", "jade", weapon="bamboo", head="topknot", hair="#a8a198", trousers="jade", cape="jade",
               scale=1.04), animations.slash),
    40: (Looks("leaf", "gold", weapon="sword", head="buns", woman=True, armour=2, cape="pink", trousers="leaf",
               hair="#f2eef8", scale=1.08), animations.slash),
    # The masters of the noble houses: 秦听雨, 铁万钧, 杜仲, 罗大江, 梅三弄, 鲁七, 燕归来,
    41: (Looks("blue", "steel", weapon="sword", head="topknot", hair="#4a4f5c", cape="night", trousers="white",
               scale=1.04), animations.slash),
    42: (Looks("grey", "gold", weapon="hammer", offhand="door", head="bald", skin="tan", beard=True, armour=2,
               bulk=1.35, trousers="night", scale=1.08), animations.smash),
    43: (Looks("leaf", "bone", weapon="needles", head="topknot", face="old", hair="#e8ecef", beard=True,
               trousers="wood", scale=.98), animations.shoot),
    44: (Looks("jade", "orange", weapon="claws", offhand="claws", head="turban", skin="tan", beard=True, bulk=1.25,
               trousers="blue", scale=1.06), animations.punch),
    45: (Looks("pink", "red", weapon="bamboo", head="ponytail", hair="#f2eef8", cape="red", trousers="white",
               scale=1.04), animations.cast_spell),
    46: (Looks("wood", "orange", weapon="bow", head="headband", skin="tan", hair="#5a2c1c", armour=1, trousers="grey",
               scale=.98), animations.shoot),
    47: (Looks("night", "red", weapon="dagger", offhand="dagger", head="buns", woman=True, cape="purple",
               trousers="night", scale=.96), animations.thrust),
    # 雷鸣山, 孙不医, 沈无瑕, 葛九渊, 沙不留, 公冶问
    48: (Looks("orange", "gold", weapon="sabre", head="wild", hair="#7a2c1c", skin="red", beard=True, armour=2,
               bulk=1.3, trousers="red", scale=1.1), animations.slash),
    49: (Looks("bone", "red", weapon="needles", head="hood", face="old", beard=True, hair="#a8a198", trousers="grey",
               scale=.96), animations.shoot),
    50: (Looks("white", "purple", weapon="qin", head="buns", hair="#31263c", woman=True, cape="white", trousers="white",
               scale=1.02), animations.cast_spell),
    51: (Looks("purple", "gold", weapon="staff", head="topknot", beard=True, cape="blue", trousers="white",
               scale=1.04), animations.cast_spell),
    52: (Looks("orange", "bone", weapon="sabre", offhand="sabre", head="mask", skin="tan", cape="bone", trousers="bone",
               scale=1.04), animations.slash),
    53: (Looks("night", "white", weapon="sword", head="wild", hair="#ffffff", face="old", beard=True, cape="steel",
               trousers="night", scale=1.1), animations.slash),
    # Along the great river: 船夫阿大, 渡口账房, 摆渡双煞, 水寨门神; 夜泊客, 听潮人, 踏浪双刀, 沉船鬼吏
    1601: (Looks("wood", "bone", weapon="bamboo", head="turban", skin="tan", beard=True, trousers="wood",
                 scale=.96), animations.slash),
    1602: (Looks("grey", "night", weapon="beads", head="topknot", face="old", hair="#a8a198", trousers="grey",
                 scale=.92), animations.cast_spell),
    1603: (Looks("night", "red", weapon="sabre", offhand="dagger", head="hood", skin="blue", evil=True,
                 trousers="red"), animations.slash),
    1604: (Looks("red", "gold", weapon="axe", offhand="door", head="helmet", skin="red", armour=2, beard=True, bulk=1.3,
                 evil=True, scale=1.06), animations.smash),
    1606: (Looks("purple", "grey", weapon="sword", head="hood", trousers="night", evil=True,
                 scale=.97), animations.slash),
    1607: (Looks("blue", "bone", weapon="qin", head="wild", hair="#dfe8f0", beard=True, trousers="white",
                 scale=.98), animations.cast_spell),
    1608: (Looks("jade", "orange", weapon="sabre", offhand="dagger", head="headband", skin="tan", bulk=1.15,
                 trousers="jade", evil=True), animations.slash),
    1609: (Looks("steel", "night", weapon="lantern", head="mask", face="skull", trousers="night",
                 scale=.98), animations.shoot),
    # In the temple: 扫叶僧, 敲钟人, 罗汉堂首座, 藏经阁主
    1611: (Looks("grey", "wood", weapon="broom", head="bald", face="old", trousers="white", beard=True, hair="#f2efe6",
                 scale=.95), animations.slash),
    1612: (Looks("wood", "orange", weapon="hammer", head="bald", skin="tan", bulk=1.3, trousers="wood",
                 scale=1.04), animations.smash),
    1613: (Looks("orange", "gold", weapon="staff", head="bald", skin="tan", armour=1, bulk=1.15, beard=True,
                 trousers="white", scale=1.06), animations.slash),
    1614: (Looks("blue", "gold", weapon="beads", head="bald", face="old", cape="orange", trousers="white",
                 scale=1.0), animations.cast_spell),
    # The masters of the river and the temple: 江上阎罗, 翻江龙王, 无灯方丈
    1600: (Looks("red", "night", weapon="hammer", head="horns", skin="red", hair="#2b2024", beard=True, armour=1,
                 evil=True, bulk=1.3, cape="night", scale=1.08), animations.smash),
    1610: (Looks("blue", "gold", weapon="trident", head="fish", skin="blue", beard=True, armour=2, evil=True, bulk=1.25,
                 cape="jade", trousers="jade", scale=1.08), animations.thrust),
    1620: (Looks("grey", "orange", weapon="lantern", head="bald", face="old", beard=True, hair="#f2efe6", evil=True,
                 cape="wood", trousers="grey", scale=1.05), animations.cast_spell),
}


def demon_of(character_class, **changes):
    """A heart demon: a copy of a lead hero in dark colours."""
    return replace(
        HEROES[character_class], **{
            "cloth": "night",
            "trim": "purple",
            "trousers": "night",
            "skin": "blue",
            "hair": "#d9d4e6",
            "evil": True,
            **changes
        })


MONSTERS |= {
    1630: (demon_of(1), animations.slash),
    1640: (demon_of(2), animations.slash),
    1650: (demon_of(3), animations.cast_spell),
    1660: (demon_of(1, cloth="purple", trim="gold", armour=2, cape="night", scale=1.08), animations.slash)
}
# Monsters whose icons have a red background.
BOSSES = {4, 8, 12, 15, 18, 21, 24, 27, 40, *range(41, 54), 1600, 1610, 1620, 1630, 1640, 1650, 1660}


def hero(character_class, rebirths):
    """A lead hero. After each of his two rebirths, he wears better armour."""
    cape = CAPES[character_class] if rebirths == 2 else ""
    figure = person(replace(HEROES[character_class], armour=rebirths, cape=cape))
    if character_class == 3:
        figure.animations = animations.person_animations(animations.cast_spell, is_heavy=False)
        figure.animations |= animations.zither_skills()
    else:
        figure.animations = animations.person_animations(animations.slash, is_heavy=character_class == 2)
        figure.animations |= animations.blade_skills()
    return figure


def fighter(looks, attack):
    figure = person(looks)
    figure.animations = animations.person_animations(attack, is_heavy=looks.bulk > 1)
    return figure


def partner(icon):
    _, looks, attack = PARTNERS[icon]
    return fighter(looks, attack)


# Plain attacks by weapon, for random_monster().
ATTACKS = {
    "club": animations.smash,
    "sabre": animations.slash,
    "spear": animations.thrust,
    "axe": animations.smash,
    "staff": animations.slash,
    "dagger": animations.thrust,
    "hammer": animations.smash,
    "trident": animations.thrust,
    "claws": animations.punch,
    "sword": animations.slash
}


def random_monster(model, name):
    """Returns a random appearance and a plain attack, for monsters that aren't in MONSTERS. The model number is the
    seed. Some characters of the name decide as well, for example whether the monster is a beast."""
    rng = random.Random(model)

    def name_has(characters):
        return any(character in name for character in characters)

    if name_has("狼虎豹熊狗獒狮兽"):
        return BeastLooks(coat=rng.choice(("grey", "wood", "night", "white", "orange")),
                          kind="lion" if name_has("狮兽熊") else "wolf", scale=rng.uniform(.9, 1.15)), None

    woman = name_has("娘女婆姑仙妃姬妹")
    if name_has("僧禅佛"):
        heads = ("bald",)
    elif woman:
        heads = ("buns", "bun", "ponytail")
    else:
        heads = ("topknot", "wild", "headband", "turban", "helmet", "mask", "hood", "horns")
    weapon = rng.choice(list(ATTACKS))
    cloth, trim, trousers = rng.sample(("red", "jade", "blue", "purple", "orange", "grey", "wood", "leaf", "night"), 3)
    bulk = 1.0 if woman else rng.choice((1.0, 1.0, 1.15, 1.3))
    # Another order of these arguments would change all random monsters.
    looks = Looks(cloth=cloth, trim=trim, trousers=trousers, skin="fair" if woman else rng.choice(
        ("fair", "tan", "tan", "red", "blue")), hair=rng.choice(
            ("#2b2024", "#5a2c1c", "#a8a198")), head=rng.choice(heads), weapon=weapon, armour=rng.choice((0, 0, 1)),
                  bulk=bulk, woman=woman, beard=not woman and rng.random() < .5, cape=rng.choice(
                      ("", "", cloth)), evil=True, scale=rng.uniform(.92, 1.0) * (1.08 if bulk > 1 else 1))
    return looks, ATTACKS[weapon]


def monster(model, name=""):
    """A monster. The name only matters if the model isn't in MONSTERS."""
    looks, attack = MONSTERS.get(model) or random_monster(model, name)
    if isinstance(looks, BeastLooks):
        figure = beast(looks)
        figure.animations = animations.beast_animations()
        return figure
    return fighter(looks, attack)


def files(folder, sheet_name, skeleton_name, make_figure, *arguments):
    """Returns the functions that draw the three files of a figure, by file. `make_figure` is called with the
    arguments."""
    sheet_file = f"skeleton/{folder}/{sheet_name}.png"

    @functools.cache
    def build():
        return skeletons.build(make_figure(*arguments), sheet_file)

    # paint.py draws the three files in parallel. The lock lets the first one build the figure, and the others wait for
    # it.
    lock = threading.Lock()

    def contents(index):
        with lock:
            return build()[index]

    return {
        sheet_file: lambda: contents(0),
        f"skeleton/{folder}/{sheet_name}.atlas": lambda: contents(1),
        f"skeleton/{folder}/{skeleton_name}.json": lambda: contents(2)
    }


def monster_files(model, name=""):
    model_name = f"gw_{model:04}"
    return files(f"monsters/{model_name}", model_name, model_name, monster, model, name)


PICTURES = {}
for character_class in HEROES:
    for rebirths in range(3):
        PICTURES |= files(f"hero_{character_class}/{rebirths}", *HERO_FILES[character_class], hero, character_class,
                          rebirths)
for icon, (file_name, *_) in PARTNERS.items():
    PICTURES |= files(f"partners/{icon % 10}", file_name, file_name, partner, icon)
for model in MONSTERS:
    PICTURES |= monster_files(model)


def world_boss():
    """The world boss, who is twice as tall as all others."""
    figure = person(
        Looks("night", "gold", trousers="red", skin="red", hair="#3c1512", head="horns", weapon="axe", armour=2,
              bulk=1.35, beard=True, cape="red", evil=True, scale=2.3))
    figure.animations = {"attack": animations.smash(), "stand": animations.stand(), "hurt": animations.hurt()}
    return figure


PICTURES |= files("word_boss", "boss", "boss", world_boss)
