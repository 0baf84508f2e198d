#!/usr/bin/env python3
"""Makes the game's sounds and music: art/sounds.py [NAME...] writes all files in content/sound/, or only those whose
name contains a NAME. Needs sox (Debian: sox).

All files contain Ogg Vorbis, whatever their name ends in. The game recognises the format by the content.
"""
import math
import os
import pathlib
import random
import subprocess
import sys
from array import array
from concurrent.futures import ProcessPoolExecutor

RATE = 32000  # samples per second
CONTENT = pathlib.Path(__file__).resolve().parent.parent / "content"
SCALE = (0, 2, 4, 7, 9)  # semitones of the five notes gong, shang, jue, zhi and yu
SAD_SCALE = (0, 3, 5, 7, 10)


def pitch(step, base=62, scale=SCALE):
    """Returns the frequency of a step of the scale. Negative steps are below the base note."""
    return 440 * 2 ** ((base + 12 * (step // 5) + scale[step % 5] - 69) / 12)


# --- Instruments. They return lists of samples from -1 to 1.


def pluck(frequency, seconds, soft=0.5, seed=1):
    """A plucked string: noise that is repeated with each period, and loses its high frequencies."""
    rng, period = random.Random(seed), int(RATE / frequency + .5)
    loop, last = [rng.uniform(-1, 1) for _ in range(period)], 0.0
    for _ in range(2):  # the larger `soft` is, the fewer high frequencies are left
        for i in range(period):
            last = last * soft + loop[i] * (1 - soft)
            loop[i] = last
    middle = sum(loop) / period
    loudest = max(abs(sample - middle) for sample in loop)
    loop = [(sample - middle) / loudest for sample in loop]
    damping = 0.5 ** (1 / (frequency * 1.1))
    # The loop has a whole number of samples, and smoothing changes its period by half a sample. A corrected reading
    # speed gives the exact frequency.
    step = frequency * (period - .5) / RATE
    count = int(seconds * RATE)
    raw, i = [], 0
    for _ in range(int(count * step) + 2):
        after = i + 1 if i + 1 < period else 0
        raw.append(loop[i])
        loop[i] = (loop[i] + loop[after]) * .5 * damping
        i = after
    out = []
    for n in range(count):
        spot = n * step
        i = int(spot)
        out.append(raw[i] + (raw[i + 1] - raw[i]) * (spot - i))
    return fade_ends(out, 0.002, 0.08)


def flute(frequency, seconds, seed=1):
    """A flute with a vibrato and the noise of breath."""
    rng, out, phase, breath = random.Random(seed), [], 0.0, 0.0
    for i in range(int(seconds * RATE)):
        t = i / RATE
        vibrato = 1 + .0045 * math.sin(2 * math.pi * 5.1 * t) * min(1, t * 2.2)
        phase += 2 * math.pi * frequency * vibrato / RATE
        breath += (rng.uniform(-1, 1) - breath) * .22
        out.append(.74 * math.sin(phase) + .17 * math.sin(2 * phase) + .06 * math.sin(3 * phase) + .07 * breath)
    return fade_ends(out, .07, min(.22, seconds * .4))


def bell(frequency, seconds):
    """A bell, whose high partials fade faster than the low ones."""
    # Frequency in proportion to the lowest partial, amplitude, and speed of fading.
    partials = ((1, 1, 1), (2.01, .55, 1.7), (2.98, .3, 2.6), (4.16, .2, 3.8), (5.43, .12, 5.2))
    return fade_ends([
        sum(amplitude * math.sin(2 * math.pi * frequency * ratio * i / RATE)
            * math.exp(-fading * 4.6 * i / RATE / seconds)
            for ratio, amplitude, fading in partials) / 2
        for i in range(int(seconds * RATE))
    ], .001, .05)


def drum(frequency, seconds, click=.25, seed=1):
    """A drum. `click` is the volume of the noise with which the stick hits it."""
    rng, out, phase = random.Random(seed), [], 0.0
    for i in range(int(seconds * RATE)):
        t = i / RATE
        phase += 2 * math.pi * frequency * (1 + 1.6 * math.exp(-t * 34)) / RATE
        out.append(math.sin(phase) * math.exp(-t * 5 / seconds) + click * rng.uniform(-1, 1) * math.exp(-t * 90))
    return fade_ends(out, .001, .03)


def swish(seconds, start, middle, end, seed=1, sharp=.16):
    """The sound of a fast movement through the air: noise in a narrow band of frequencies, which moves from `start`
    over `middle` to `end`."""
    rng, low, band, out = random.Random(seed), 0.0, 0.0, []
    count = int(seconds * RATE)
    for i in range(count):
        t = i / count
        frequency = start + (middle - start) * t * 2 if t < .5 else middle + (end - middle) * (t * 2 - 1)
        f = 2 * math.sin(math.pi * min(frequency, RATE / 6.5) / RATE)
        low += f * band
        band += f * (rng.uniform(-1, 1) - low - sharp * band)
        out.append(band * math.sin(math.pi * t) ** 1.5 * .5)
    return out


def fade_ends(samples, rise, fall):
    """Fades the samples in and out, so that there is no click."""
    up, down, count = int(rise * RATE) or 1, int(fall * RATE) or 1, len(samples)
    for i in range(min(up, count)):
        samples[i] *= i / up
    for i in range(min(down, count)):
        samples[count - 1 - i] *= i / down
    return samples


# --- Mixing.


def mix(seconds, *parts):
    """Mixes parts, which are (start in seconds, volume, samples)."""
    out = [0.0] * int(seconds * RATE)
    for start, volume, samples in parts:
        first = int(start * RATE)
        for i, s in enumerate(samples[:max(0, len(out) - first)]):
            out[first + i] += s * volume
    return fade_ends(out, .001, .02)


def room(samples, size=1.0, wet=.3):
    """Adds the echo of a room. `wet` is the volume of the echo."""
    out = list(samples)
    for delay, gain in ((.0297, .72), (.0371, .68), (.0411, .64), (.0437, .6)):
        length = int(delay * size * RATE)
        echo = [0.0] * length
        for i, sample in enumerate(samples):
            reflected = echo[i % length]
            echo[i % length] = sample + reflected * gain
            out[i] += reflected * wet / 4
    return out


def song(bars, beat, voices):
    """Returns the left and right channel of music that repeats without a gap: notes that last beyond the end continue
    at the beginning. `beat` is the length of a beat in seconds. Each voice is a list of notes, which are (first beat,
    volume, side from -1 for left to 1 for right, samples)."""
    count = int(bars * 4 * beat * RATE)
    left, right = [0.0] * count, [0.0] * count
    for voice in voices:
        for start, volume, side, samples in voice:
            first = int(start * beat * RATE)
            left_volume, right_volume = volume * (1 - max(0, side)), volume * (1 + min(0, side))
            for i, sample in enumerate(samples):
                position = (first + i) % count
                left[position] += sample * left_volume
                right[position] += sample * right_volume
    # The echo is added to the music played twice. Then the second half begins with the echo of the end.
    for channel in (left, right):
        channel[:] = room(channel + channel, 2.6, .34)[count:]
    return left, right


def melody(line, base, scale=SCALE, volume=.2, side=.15):
    """Returns the notes of a flute, for played(). `line` consists of words such as "step:beats", with "." as the step
    of a rest."""
    notes, at = [], 0.0
    for n, word in enumerate(line.split()):
        step, beats = word.split(":")
        if step != ".":
            notes.append((at, volume, side, (pitch(int(step), base, scale), float(beats), n)))
        at += float(beats)
    return notes


def played(notes, beat, tail=.25):
    """Returns the voice with these notes of melody(). Each note lasts longer by `tail` seconds."""
    return [(at, volume, side, flute(frequency, beats * beat + tail, n))
            for at, volume, side, (frequency, beats, n) in notes]


def plucked(notes, base, scale, volume, side, seconds=2.6, soft=.5):
    """Returns a voice of plucked strings. The notes are (first beat, step of the scale, volume)."""
    return [(at, volume * loud, side, pluck(pitch(step, base, scale), seconds, soft,
                                            int(at * 8) + step)) for at, step, loud in notes]


# --- Music.


def dusk_in_the_hall():
    """Music of most pages: 16 slow bars with zither and flute."""
    beat, rng = 60 / 72, random.Random(11)
    roots = (0, 3, 4, 2, 0, 3, 2, 0, 4, 3, 2, 3, 0, 4, 3, 0)
    strings, bass = [], []
    for bar, root in enumerate(roots):
        figure = (0, 2, 4, 5, 7, 5, 4, 2) if bar % 2 == 0 else (0, 3, 5, 4, 7, 4, 5, 3)
        for k, step in enumerate(figure):
            if k not in (3, 7) or rng.random() < .6:
                beat_played = bar * 4 + k / 2 + rng.uniform(0, .02)
                loudness = rng.uniform(.55, .9) + (.15 if k == 0 else 0)
                strings.append((beat_played, root + step - 5, loudness))
        if bar % 4 == 3:  # a run over the strings at the end of a phrase
            strings += [(bar * 4 + 3 + i * .085, root + i, .4 + .04 * i) for i in range(9)]
        bass.append((bar * 4, root - 10, 1))
    tune = (".:16 5:2 4:1 3:1 4:3 .:1 3:1 4:1 5:1 3:1 2:3 .:1 3:1.5 4:.5 5:2 6:1 5:1 4:2 3:1 2:1 1:1 "
            "2:1 0:3 .:1 7:2 6:1 5:1 6:3 .:1 5:1 4:1 3:1 2:1 0:3.5 .:.5")
    return song(16, beat, [
        plucked(strings, 62, SCALE, .2, -.25),
        plucked(bass, 62, SCALE, .3, 0, 3.4, .72),
        played(melody(tune, 62), beat)
    ])


def night_on_the_river():
    """Music of the introduction: a quiet drum, low strings and a flute."""
    beat = 60 / 60
    strings = [(bar * 4 + k, step + (0, 0, -1, -2)[bar % 4], loud)
               for bar in range(8)
               for k, step, loud in ((0, -5, 1), (1.5, 0, .6), (2, 2, .7), (3, 1, .5))]
    drums = [(bar * 4 + k, loud, 0, drum(58, 1.6, .06))
             for bar in range(8)
             for k, loud in ((0, .4), (2.5, .16), (3, .24))]
    tune = ".:8 5:3 4:1 3:2 2:2 3:1 5:1 4:2 2:3 .:1 7:2 6:1 5:1 6:2 4:2"
    return song(
        8, beat,
        [plucked(strings, 57, SAD_SCALE, .26, -.2, 3.4, .6), drums,
         played(melody(tune, 57, SAD_SCALE, .2), beat)])


def brothers_in_arms():
    """Music of the guild: a march with drums."""
    beat, bars = 60 / 92, 8
    roots = (0, 0, 3, 4, 0, 3, 4, 0)
    strings = [(bar * 4 + k, root + step - 5, loud)
               for bar, root in enumerate(roots)
               for k, step, loud in ((0, 0, 1), (1, 4, .5), (1.5, 5, .6), (2, 2, .8), (3, 4, .6), (3.5, 2, .5))]
    bass = [(bar * 4 + k, root - 10, 1 - k / 8) for bar, root in enumerate(roots) for k in (0, 2)]
    drums = [(bar * 4 + k, loud, 0, drum(70, 1.1, .12))
             for bar in range(bars)
             for k, loud in ((0, .34), (1.5, .12), (2, .24), (3, .14), (3.5, .14))]
    tune = ".:4 4:1 5:1 7:2 6:1 5:1 4:2 5:1 4:1 2:2 4:3 .:1 7:1 6:1 5:2 6:1 5:1 4:2 2:1 3:1 4:1 2:1 0:4"
    return song(bars, beat, [
        plucked(strings, 62, SCALE, .2, -.2),
        plucked(bass, 62, SCALE, .26, 0, 2.4, .7), drums,
        played(melody(tune, 62, SCALE, .17), beat)
    ])


# --- Effects.


def run(steps, gap, base=74, volume=.5, seconds=1.2, scale=SCALE):
    """Returns parts for mix(): plucked steps of the scale, one every `gap` seconds."""
    return [(i * gap, volume, pluck(pitch(step, base, scale), seconds, .4, i)) for i, step in enumerate(steps)]


def click():
    return mix(.12, (0, .5, pluck(880, .1, .6)), (0, .3, drum(420, .06, .3)))


def tip():
    return room(mix(.6, (0, .3, bell(1175, .5)), (.07, .22, bell(1568, .5))))


def coins():
    return mix(.7, *[(t, .2, bell(f, .32)) for t, f in ((0, 2640), (.07, 3130), (.13, 2790), (.22, 3320), (.3, 2950))])


def shaken_tree():
    return mix(1.2, (0, .3, swish(.3, 500, 1600, 800)), (.25, .5, coins()), (.5, .4, coins()))


def jewel():
    return room(mix(1.0, *[(i * .06, .22, bell(f, .7)) for i, f in enumerate((1568, 2093, 2637, 3136))]))


def level_up():
    return room(
        mix(2.6, *run((0, 1, 2, 3, 4, 5, 7), .08, 69, .34, 1.8), (.56, .3, bell(880, 1.9)), (.56, .22, flute(880, 1.4)),
            (.56, .4, drum(70, .7))), 1.6, .5)


def reward():
    return room(mix(1.5, *run((0, 2, 3, 5), .09, 74, .4, 1.2), (.3, .2, bell(1760, 1.0))), 1.3)


def victory():
    return room(
        mix(3.0, *[(t, v, drum(80, .5)) for t, v in ((0, .5), (.2, .4), (.4, .6))],
            *run((0, 3, 5, 7, 8, 10), .1, 62, .36, 2.0), (.7, .3, flute(pitch(5, 69), .5)),
            (1.1, .32, flute(pitch(7, 69), 1.6)), (.7, .22, bell(587, 2.2))), 1.8, .5)


def defeat():
    return room(
        mix(2.6, (0, .5, drum(52, 1.2)), *run((4, 2, 1, -1), .34, 57, .4, 2.0, SAD_SCALE),
            (.9, .18, flute(pitch(0, 57, SAD_SCALE), 1.4))), 1.8, .5)


def blade(seed, low=700, high=4200, ring=2300):
    """The stroke of a blade, and the ring of steel."""
    return room(
        mix(.7, (0, .8, swish(.26, low, high, low * 1.4, seed)), (.12, .12, bell(ring, .45)),
            (.13, .45, drum(130, .2, .4, seed))), .8, .2)


def heavy_blow():
    return room(
        mix(.9, (0, .7, swish(.34, 260, 1500, 300, 3)), (.2, .9, drum(62, .6, .5)),
            (.21, .3, swish(.3, 1800, 500, 200, 5, .5))), 1.1, .3)


def string_blade():
    """An attack with a zither: three strings, and the flight of the sound wave."""
    return room(mix(1.2, *run((0, 3, 5), .015, 62, .36, 1.0, SAD_SCALE), (.06, .5, swish(.4, 1200, 5200, 2400, 4))),
                1.3, .4)


def staff_blow():
    return room(
        mix(.5, (0, .6, swish(.2, 500, 2200, 700, 8)), (.12, .6, drum(210, .14, .7)), (.12, .3, drum(95, .25, .2))), .8,
        .2)


def shot():
    return mix(.6, (0, .45, pluck(146, .3, .7)), (.04, .6, swish(.32, 2600, 4600, 1500, 6)),
               (.34, .45, drum(160, .12, .6)))


def fall(voice, seed):
    """The death of a fighter: a fading voice with this frequency, and the fall of the body."""
    return room(
        mix(1.2, (0, .3, [s * math.exp(-2.2 * i / RATE) for i, s in enumerate(sinking(voice, .55))]),
            (.4, .8, drum(64, .5, .35, seed)), (.52, .3, drum(80, .3, .3, seed))), 1.0, .25)


def sinking(frequency, seconds):
    """A voice that gets lower."""
    phase, out = 0.0, []
    for i in range(int(seconds * RATE)):
        t = i / RATE / seconds
        phase += 2 * math.pi * frequency * (1 - .42 * t) / RATE
        out.append(math.sin(phase) * .6 + math.sin(2 * phase) * .3 + math.sin(3 * phase) * .16)
    return fade_ends(out, .02, .2)


def hero_sword():
    return room(
        mix(2.0, (0, .6, swish(.3, 900, 4800, 1600, 2)), (.1, .2, bell(2350, .9)), *run((5, 7, 8), .12, 62, .34, 1.4),
            (.5, .24, flute(pitch(8, 62), 1.2))), 1.5, .45)


def hero_blade():
    return room(
        mix(2.0, (0, .7, drum(60, .6)), (.22, .7, drum(60, .6)), (.44, .8, drum(54, .9)),
            (.4, .5, swish(.4, 300, 1700, 400, 3)), *[(.5 + t, v, s) for t, v, s in run((0, 0, 3), .12, 50, .4, 1.3)]),
        1.5, .4)


def hero_strings():
    return room(
        mix(2.4, *run((0, 1, 2, 3, 4, 5, 6, 7, 8, 9), .055, 69, .26, 1.5), (.6, .18, flute(pitch(7, 69), 1.4)),
            (.62, .14, bell(1760, 1.4))), 1.7, .5)


def cave():
    """Steps in a cave, and a drop of water."""
    steps = [(t, .5, drum(95, .16, .5, i)) for i, t in enumerate((0, .3, .6))]
    return room(mix(1.6, *steps, (.95, .22, bell(1980, .5)), (1.1, .12, bell(2640, .4))), 2.0, .6)


def refining():
    """A rising fire, and a bell."""
    return room(
        mix(1.6, (0, .6, swish(.8, 200, 900, 1800, 4, .4)), (.7, .5, drum(70, .4, .3)), (.72, .3, bell(990, 1.0))), 1.3,
        .4)


# Sounds by file in content/sound/, without the extension.
SOUNDS = {
    "bg_idle": dusk_in_the_hall,
    "begin_game": night_on_the_river,
    "open_union": brothers_in_arms,
    "s_ui_button": click,
    "s_ui_slide": lambda: mix(.2, (0, .3, swish(.18, 900, 2400, 1200))),
    "s_tips": tip,
    "s_levelup": level_up,
    "s_use_prop": reward,
    "s_reward": reward,
    "s_win": victory,
    "s_lost": defeat,
    "use_item": lambda: mix(.5, (0, .4, swish(.2, 700, 2000, 900)), (.12, .4, drum(220, .2, .3))),
    "change_weapon": lambda: blade(5),
    "upgrade_weapon": lambda: mix(1, (0, .6, drum(90, .3, .6)), (.05, .3, bell(880, .8))),
    "s_equip_qianghua": lambda: mix(.7, (0, .5, drum(130, .2, .4)), (.03, .3, bell(1180, .5))),
    "s_equip_jinjie": lambda: mix(1.4, (0, .6, drum(80, .4, .6)), (.1, .3, bell(660, 1.0)), (.3, .3, bell(990, 1.0))),
    "s_baoshihecheng": lambda: mix(1.1, *((i * .09, .25, bell(note, .7)) for i, note in enumerate((880, 1320, 1760)))),
    "s_xiangqianbaoshi": lambda: mix(.5, (0, .4, drum(300, .08, .4)), (.04, .3, bell(1560, .4))),
    "s_quxiabaoshi": lambda: mix(.5, (0, .3, bell(1560, .2)), (.08, .3, bell(1040, .35))),
    "s_jihuo": lambda: room(
        mix(1.4, (0, .4, swish(.5, 300, 2400, 1200)), (.35, .3, bell(1320, .9)), (.45, .2, bell(1980, .8)))),
    "s_skill_tansuo": cave,
    "s_skill_lianhua": refining,
    "cost_gold": coins,
    "s_moneytree": shaken_tree,
    "cost_jewel": jewel,
    "skill_hurt": lambda: mix(.3, (0, .7, drum(120, .25, .6))),
    "createrole/hero_0": hero_sword,
    "createrole/hero_1": hero_blade,
    "createrole/hero_2": hero_strings,
    "battle_effect/skill5": lambda: blade(1),
    "battle_effect/skill8": heavy_blow,
    "battle_effect/skill12": string_blade,
    "battle_effect/partner_attack_10": staff_blow,
    "battle_effect/partner_attack_12": shot,
    "battle_effect/partner_attack_13": lambda: blade(7, 1200, 5000, 3100),
    "battle_effect/win_boss": victory,
    "death/hero_0": lambda: fall(190, 1),
    "death/hero_1": lambda: fall(120, 2),
    "death/hero_2": lambda: fall(330, 3),
}


def write(name):
    """Makes a sound and writes its file."""
    sound = SOUNDS[name]()
    channels = sound if isinstance(sound, tuple) else (sound,)
    loudest = max(max(map(abs, c)) for c in channels)
    peak = .55 if len(channels) == 2 else min(.8, loudest)  # music (two channels) is quieter than effects
    samples = array("h", (round(s / loudest * peak * 32767) for moment in zip(*channels) for s in moment))
    target = CONTENT / "sound" / f"{name}.mp3"
    target.parent.mkdir(parents=True, exist_ok=True)
    subprocess.run([
        "sox", "-t", "raw", "-r",
        str(RATE), "-e", "signed", "-b", "16", "-c",
        str(len(channels)), "-", "-t", "ogg", "-C", "2", target
    ], input=samples.tobytes(), check=True)
    return name


if __name__ == "__main__":
    wanted = [n for n in SOUNDS if not sys.argv[1:] or any(w in n for w in sys.argv[1:])]
    with ProcessPoolExecutor(os.cpu_count()) as pool:
        print(f"{len(list(pool.map(write, wanted)))} sounds written")
