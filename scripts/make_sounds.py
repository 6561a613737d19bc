#!/usr/bin/env python3
"""Generates all sounds of the game in content/Sounds: mono, 22,050 Hz, 16 bits per sample. The music from tunes.py has 4 bits per sample.
The script needs only Python's standard library.

With --check, the script writes no files. It lists the files in content/Sounds that differ from the generated ones.

A sound is a sum of layers: (waveform, start frequency, end frequency, start time, length, gain, attack = 0.004, soft = 0). Frequencies are
in hertz, times in seconds. The pitch slides evenly from the first frequency to the second, and the volume decays to e^-5 over the length.
The waveform "noise" uses one random value per period. "soft" is the strength of a low-pass filter (0 to 1) or a high-pass filter (0 to -1).
"""
import io
import math
import os
import random
import sys
import wave
from array import array
from concurrent.futures import ProcessPoolExecutor

sys.dont_write_bytecode = True  # do not create a __pycache__ folder in scripts/
import tunes

RATE = 22050
PEAK = 0.8


def layer(kind, start_hz, end_hz, start, length, gain, attack=0.004, soft=0.0):
    """Returns the index at which the layer starts in the sound, and its samples."""
    draw = random.Random(1)
    count = int(length * RATE)
    samples = array('f', bytes(4 * count))
    slide = (end_hz / start_hz) ** (1 / max(count, 1))
    fall = math.exp(-5 / max(count, 1))
    attack_count = max(int(attack * RATE), 1)
    frequency, volume, phase, smooth = start_hz, gain, 0.0, 0.0
    held, period = 0.0, 0
    for i in range(count):
        phase += frequency / RATE
        frequency *= slide
        part = phase - int(phase)
        if kind == 'sine':
            value = math.sin(2 * math.pi * part)
        elif kind == 'square':
            value = 1.0 if part < 0.5 else -1.0
        elif kind == 'saw':
            value = 2 * part - 1
        else:
            if int(phase) != period:
                period, held = int(phase), draw.uniform(-1, 1)
            value = held
        smooth += (value - smooth) * (1 - abs(soft))
        samples[i] = (smooth if soft >= 0 else value - smooth) * volume * min(i / attack_count, 1)
        volume *= fall
    return int(start * RATE), samples


def mix(layers, length=None):
    """Adds up the layers. With a length, the result is a seamless loop: what continues after the end is added to the beginning."""
    count = int(length * RATE) if length else max(start + len(samples) for start, samples in layers)
    mixed = array('f', bytes(4 * count))
    for start, samples in layers:
        for i, value in enumerate(samples):
            mixed[(start + i) % count if length else start + i] += value
    return mixed


def pressed(mixed):
    """Compresses the dynamic range: the sound gets louder, but its peak stays the same."""
    loudest = max(abs(value) for value in mixed)
    return [math.tanh(2 * value / loudest) for value in mixed]


def encode(mixed):
    loudest = max(abs(value) for value in mixed) or 1
    samples = array('h', (int(value / loudest * PEAK * 32767) for value in mixed))
    if sys.byteorder == 'big':
        samples.byteswap()
    encoded = io.BytesIO()
    with wave.open(encoded, 'wb') as file:
        file.setnchannels(1)
        file.setsampwidth(2)
        file.setframerate(RATE)
        file.writeframes(samples.tobytes())
    return encoded.getvalue()


def notes(frequencies, step, length, gain=0.35, kind='square', soft=0.3):
    return [(kind, hz, hz, step * i, length, gain, 0.004, soft) for i, hz in enumerate(frequencies)]


EFFECTS = {
    'step_hard': [('sine', 200, 80, 0, .06, .85, .001), ('noise', 12000, 4000, 0, .025, 1, .0005, -.8),
                  ('noise', 3000, 900, .001, .05, 1.2, .002, -.85), ('noise', 7000, 3000, .014, .05, .7, .008, -.8)],  # heel, then sole
    'step_soft': [('sine', 180, 80, 0, .07, .8, .002), ('noise', 3400, 900, 0, .065, 1.2, .003, -.8),
                  ('noise', 4000, 1500, .017, .06, .8, .012, -.8)],
    'landing_hard': [('sine', 200, 45, 0, .22, .8), ('noise', 2500, 400, 0, .16, 1, .001, .4)],
    'landing_soft': [('sine', 200, 45, 0, .2, .8), ('noise', 1200, 300, 0, .16, 1, .004, .6)],
    'landing_super': [('noise', 900, 3500, 0, 1.4, 1, .7, .6),  # he falls for 0.7 seconds
                      ('sine', 110, 32, .7, .6, 1), ('noise', 3000, 150, .7, .55, .9, .001, .6)],
    'jump': [('square', 220, 520, 0, .16, .5, .004, .5), ('noise', 900, 3000, 0, .14, .3, .01, .5)],
    'time_slow': [('saw', 600, 90, 0, .5, .5, .02, .7)],
    'time_speed': [('saw', 250, 1200, 0, .35, .5, .05, .6)],

    'shot': [('noise', 22050, 22050, 0, .04, 2, .0005, -.6), ('square', 420, 80, .003, .1, .62, .001, .5),
             ('noise', 9000, 1500, .006, .14, .8, .003, -.9), ('noise', 2500, 700, .09, .22, .3, .01, -.9)],  # echo from the walls
    'throw': [('noise', 700 + 300 * i, 1800 + 300 * i, .07 * i, .09, .8 - .15 * i, .02, .7) for i in range(4)],
    'cannon': [('noise', 22050, 22050, 0, .04, 1.2, .0005, -.6), ('square', 260, 45, .002, .34, .66, .001, .6),
               ('noise', 3000, 500, .002, .3, 1.8, .002, -.8), ('noise', 2500, 400, .14, .34, .9, .04, -.8)],
    'blaster': [each for i in range(3) for each in [  # one shot per star
        ('square', 3200, 500, .06 * i, .09, .6 - .1 * i, .001, .3), ('sine', 500, 90, .06 * i, .06, 1.1 - .1 * i, .001)]],
    'crossbow': [('noise', 22050, 22050, 0, .02, 1.6, .0005, -.5), ('square', 392, 349, .002, .3, .6, .001, .3),
                 ('sine', 196, 147, .002, .22, 1, .001), ('noise', 5000, 14000, .03, .2, 1.2, .08, -.8)],
    'web': [('noise', 1200, 7000, 0, .16, .7, .01, .4), ('sine', 300, 1100, 0, .12, .5)],
    'reload': [('noise', 6000, 2000, 0, .04, 1, .001), ('noise', 6000, 2500, .16, .05, 1, .001), ('sine', 300, 200, .16, .05, .6)],
    'ricochet': [('sine', 2600, 900, 0, .28, .6), ('square', 3900, 1400, 0, .12, .2)],

    'hit': [('noise', 22050, 22050, 0, .03, 2.4, .0005, -.6), ('sine', 240, 65, .006, .1, 1.14, .002),
            ('noise', 3500, 700, .006, .09, 1.4, .002, -.85)],
    'splat': [('noise', 1400, 250, 0, .14, 1, .002, .6), ('sine', 320, 90, 0, .12, .7)],
    'headshot': [('noise', 22050, 22050, 0, .025, 1.6, .0005, -.6), ('square', 480, 110, 0, .07, .74, .001, .4)] + [
        ('sine', hz, .99 * hz, .001, length, gain, .0005) for hz, length, gain in [(1397, .24, .4), (2093, .2, .25), (3856, .16, .3)]],
    'player_hit': [('saw', 240, 60, 0, .4, .7, .002, .5), ('noise', 2000, 200, 0, .2, .6, .001, .5)],
    'clatter': [('noise', 5000, 1800, .05 * i, .06, .8 - .2 * i, .001, .3) for i in range(3)] + [('square', 700, 500, 0, .05, .3, .001, .4)],
    'teeth': [('square', 1500, 1100, .07 * i, .03, .6 - .12 * i, .001, .3) for i in range(4)],

    'explosion_barrel': [('noise', 22050, 22050, 0, .2, 1.6, .0005, -.4), ('sine', 120, 28, .006, .85, 1.2, .004),
                         ('noise', 5000, 80, .006, .85, 1, .002, .3)] + [  # falling debris
        ('noise', 12000 - 900 * i, 4000, at, .06, .4 * .84 ** i, .0005, -.7)
        for i, at in enumerate([.2, .27, .31, .42, .47, .56, .68, .75])],
    'wallbreak': [('noise', 4000, 150, 0, .5, 1, .001, .4), ('noise', 1500, 300, .12, .3, .6, .001, .3), ('sine', 80, 40, 0, .4, 1)],

    'menu_open_close': [('noise', 900, 3500, 0, .13, .6, .03, .6)],
    'window_open': [('sine', 260, 820, 0, .1, .8, .004), ('noise', 1500, 5000, 0, .1, .3, .02, .5)],
    'window_close': [('sine', 700, 240, 0, .09, .7, .004), ('noise', 4000, 1200, 0, .08, .25, .01, .5)],
    'click': [('square', 900, 700, 0, .03, .4, .001, .4)],
    'boss_warn': [('saw', 220, 220, .35 * i, .3, .6, .01, .4) for i in range(3)],

    'shop_bell': notes([1568, 1175], .2, .6, .5, 'sine', 0) + notes([4704, 3524], .2, .2, .12, 'sine', 0),
    'confirm': [('square', 698, 698, 0, .08, .4), ('square', 1047, 1047, .08, .2, .4)],
    'coin': [('square', 1047, 1047, 0, .05, .3, .001, .4), ('square', 1397, 1397, .05, .12, .3, .001, .4)],
    'diamonds': notes([1568] * 5, .05, .25, .4, 'sine', 0),
    'gem': notes([1568], 0, .25, .4, 'sine', 0),
    'new_outfit': notes([523, 659, 784, 1047], .09, .25),
    'new_world': [('noise', 500, 6000, 0, .3, .35, .2, .6)] + [
        (kind, hz, hz, .3 + .12 * i, 1.1, gain, .004, soft) for i, hz in enumerate([262, 392, 523, 784])
        for kind, gain, soft in [('square', .16, .5), ('sine', .2, 0)]] + [('sine', 131, 131, .3, 1.4, .35)],
    'LuckyWheelAppear': notes([392, 523, 659], .07, .2, .3, soft=.4) + [('noise', 700, 3000, 0, .25, .3, .05, .6)],
    'LuckyWheelSpin': [('noise', 5000, 2500, .04 * i * (1 + i / 24), .02, .6, .001, .2) for i in range(36)],
    'LuckyWheelReward': notes([523, 784, 1047, 1319], .08, .35, .3, soft=.4),
}


def half_tones(count):
    return [400 * 2 ** (i / 12) for i in range(count)]


def music(beats_a_minute, bars, roots, lead):
    """Returns a loop with a drum on each beat, noise on the second and fourth beat, a bass, and a lead melody. A bar has sixteen steps.

    roots: the root of each bar, as a MIDI note
    lead: the note of each step, in semitones above the root, or None for a rest
    """
    step = 60 / beats_a_minute / 4
    made, placed = {}, []

    def play(at, *voice):
        if voice not in made:
            made[voice] = layer(voice[0], voice[1], voice[2], 0, *voice[3:])[1]
        placed.append((int(at * step * RATE), made[voice]))

    def pitch(note):
        return 440 * 2 ** ((note - 69) / 12)

    for at in range(bars * 16):
        root = roots[at // 16 % len(roots)]
        if at % 4 == 0:
            play(at, 'sine', 120, 40, .18, .7)
        if at % 8 == 4:
            play(at, 'noise', 6000, 2500, .14, .5, .001, .2)
        if at % 2 == 0:
            play(at, 'noise', 11000, 9000, .03, .15, .001)
        bass = pitch(root - 24 + (12 if at % 4 == 2 else 0))
        play(at, 'saw', bass, bass, .13, .45, .004, .75)
        tone = lead[at % len(lead)]
        if tone is not None:
            play(at, 'square', pitch(root + tone), pitch(root + tone), .2, .35, .004, .5)
    return mix(placed, bars * 16 * step)


def all_sounds():
    for name, layers in EFFECTS.items():
        yield name, pressed(mix([layer(*each) for each in layers]))
    yield 'reward_fill', mix([layer('square', hz, hz, .05 * i, .05, .3) for i, hz in enumerate(half_tones(12))], 12 * .05)
    yield 'comic', music(96, 4, (57, 53, 60, 55), (12, None, None, 16, None, None, 19, None, 21, None, None, 19, None, None, 16, None))


def main():
    folder = os.path.join(os.path.dirname(os.path.abspath(__file__)), '..', 'content', 'Sounds')
    made = {name + '.wav': encode(mixed) for name, mixed in all_sounds()}
    with ProcessPoolExecutor() as pool:
        made.update(zip((name + '.wav' for name in tunes.SONGS), pool.map(tunes.made, tunes.SONGS)))
    if '--check' in sys.argv[1:]:
        there = {}
        for name in os.listdir(folder):
            with open(os.path.join(folder, name), 'rb') as file:
                there[name] = file.read()
        others = sorted(name for name in made.keys() | there.keys() if made.get(name) != there.get(name))
        sys.exit('These files in content/Sounds differ from the generated ones: ' + ', '.join(others) if others else None)
    os.makedirs(folder, exist_ok=True)
    for name, encoded in made.items():
        with open(os.path.join(folder, name), 'wb') as file:
            file.write(encoded)


if __name__ == '__main__':
    main()
