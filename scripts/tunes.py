"""The music of levels and boss fights: mono, 22,050 Hz, 4 bits per sample. make_sounds.py writes the files.

Melodies are strings. "|" separates bars; the words of a bar are steps of equal length. "d4" plays a note, "-" holds it, "." is a rest.
After a note, "'" means staccato, "!" accented, and ">" a fall in pitch at the end. Drum patterns are strings with one character per step:
"X" is loud, "x" normal, "o" soft, "." a rest.
"""
import functools
import math
import random
import struct

RATE = 22050
LOWEST = 36  # lowest root of the bass, as a MIDI note
SIZE = 2048  # samples in a wavetable, which contains one period
SINE = [math.sin(2 * math.pi * i / SIZE) for i in range(SIZE)]


# ---- Instruments: each function returns the samples of one note

@functools.cache
def period(shape, hz):
    """Returns a wavetable with one period of a sound. shape(number, frequency) returns the gain of each harmonic."""
    partials = [(k, shape(k, k * hz)) for k in range(1, min(int(RATE * .45 / hz), 32) + 1)]
    table = [math.fsum(gain * SINE[k * i % SIZE] for k, gain in partials) for i in range(SIZE)]
    power = math.sqrt(math.fsum(value * value for value in table) / SIZE)
    return [value / power / 3 for value in table]


def held(hz, seconds, dull, bright, attack=.03, release=.05, vibrato=0.0, scoop=0.0, fall=0.0, apart=.004, breath=0.0, wah=0.0):
    """A wind instrument: two detuned oscillators that get brighter with the volume. Optional effects are vibrato, a slide up to the note
    (scoop), a fall in pitch at the end, breath noise, and a wah-wah mute."""
    low, high, draw = period(dull, hz), period(bright, hz), random.Random(2)
    count, turn = int((seconds + release) * RATE), 2 * math.pi * 5.4 / RATE
    first, second, air, made = 0.0, SIZE * .37, 0.0, []
    for i in range(count):
        t = i / RATE
        volume = min(t / attack, 1, (count - i) / (release * RATE))
        edge = volume * (.55 + .45 * math.exp(-9 * t)) * (1 - wah * (.5 + .5 * math.cos(26 * t)))
        speed = hz * SIZE / RATE * (1 + vibrato * min(3 * t, 1) * math.sin(turn * i) - scoop * max(1 - t / .07, 0))
        if fall and t > seconds * .45:
            speed *= 1 - fall * (t / seconds - .45)
        first += speed
        second += speed * (1 + apart)
        a, b = int(first) % SIZE, int(second) % SIZE
        soft = low[a] + low[b]
        value = soft + edge * (high[a] + high[b] - soft)
        if breath:
            air += .5 * (draw.uniform(-1, 1) - air)
            value += breath * air
        made.append(volume * value * (.8 + .2 * math.exp(-6 * t)))
    return made


def plucked(hz, seconds, ring, pick, dull, drive, apart=0.0):
    """A plucked string, by Karplus-Strong synthesis. "ring" is the decay time, "pick" the position of the pick on the string (0 to 1)."""
    whole = int(RATE / hz) - 2
    part = RATE / hz - 2 - whole
    loss = .001 ** (1 / (hz * ring))
    between = [-part * (part - 1) * (part - 2) / 6, (part + 1) * (part - 1) * (part - 2) / 2,
               -(part + 1) * part * (part - 2) / 2, (part + 1) * part * (part - 1) / 6]  # cubic interpolation between samples
    taps = [0.0] * 6
    for i, weight in enumerate((dull, 1 - 2 * dull, dull)):
        for j, other in enumerate(between):
            taps[i + j] += loss * weight * other
    draw = random.Random(3)
    string = [(1 - pick if i < pick * whole else -pick) + draw.uniform(-.12, .12) for i in range(whole + 5)]
    for i in range(1, len(string)):
        string[i] += .45 * (string[i - 1] - string[i])
    middle = math.fsum(string) / len(string)
    string = [value - middle for value in string]
    a, b, c, d, e, f = taps
    count = int((seconds + .04) * RATE)
    while len(string) < count + whole:
        end = len(string)
        string += [a * s + b * t + c * u + d * v + e * w + f * x for s, t, u, v, w, x in
                   zip(*(string[end - whole - j:end - j] for j in range(6)))]
    if apart:
        second = plucked(hz * (1 + apart), seconds, ring, pick, dull, 0)
        string = [s + t for s, t in zip(string, second)]
    if not drive:
        return string[:count]
    fade = int(.04 * RATE)
    made = [math.tanh(drive * value) for value in string[:count]]
    for i in range(fade):
        made[count - 1 - i] *= i / fade
    return made


def guitar(hz, seconds, loud, fall):
    """A bright electric guitar, picked near the bridge; long notes have a tremolo-arm vibrato."""
    made = plucked(hz, seconds, 2.6, .13, .035, 1.5 if loud else 1.1, .0025)
    if seconds > .5:
        deep = .006 * RATE / (2 * math.pi * 5)
        for i in range(len(made) - 40):
            at = i + deep * (1 - math.cos(2 * math.pi * 5 * i / RATE))
            made[i] = made[int(at)] + (at - int(at)) * (made[int(at) + 1] - made[int(at)])
    return made


def muted_guitar(hz, seconds, loud, fall):
    return plucked(hz, min(seconds, .16), .35, .2, .12, 1.6)


def bass(hz, seconds, loud, fall):
    return plucked(hz, seconds, 1.6, .1, .11, 1.8)


def upright(hz, seconds, loud, fall):
    return plucked(hz, seconds, 3, .18, .14, 1.4)


def formant(hz, middle, width):
    return math.exp(-((hz - middle) / width) ** 2)


def dark_brass(k, hz):
    return 1 / k ** 2


def bright_brass(k, hz):
    return (1 + formant(hz, 1300, 700)) / k ** .8 / (1 + (hz / 3200) ** 4)


def trumpet(hz, seconds, loud, fall):
    return held(hz, seconds, dark_brass, bright_brass, .02, .06, .005, .03, .5 if fall else 0, .005)


def low_brass(hz, seconds, loud, fall):
    return held(hz, seconds, dark_brass, bright_brass, .028, .07, .003, .02, .5 if fall else 0, .006)


def thin(k, hz):
    return .25 / k + formant(hz, 1700, 900)


def round_thin(k, hz):
    return 1 / k ** 1.5 + .4 * formant(hz, 900, 400)


def muted_trumpet(hz, seconds, loud, fall):
    return held(hz, seconds, round_thin, thin, .03, .05, .007, .04, .4 if fall else 0, .001, .04, .8)


def reed(k, hz):
    return (1 if k % 2 else .25) / k ** .9 / (1 + (hz / 2400) ** 4)


def dark_reed(k, hz):
    return (1 if k % 2 else .06) / k ** 1.7


def clarinet(hz, seconds, loud, fall):
    return held(hz, seconds, dark_reed, reed, .03, .05, .004, .015, .4 if fall else 0, .001, .05)


def horn_reed(k, hz):
    return (1 + 1.3 * formant(hz, 650, 350)) / k ** .75 / (1 + (hz / 2600) ** 4)


def saxophone(hz, seconds, loud, fall):
    return held(hz, seconds, dark_brass, horn_reed, .022, .06, .006, .05, .4 if fall else 0, .003, .12)


def pipes(k, hz):
    return {1: 1, 2: .8, 3: .5, 4: .5, 6: .25, 8: .2}.get(k, 0)


def organ(hz, seconds, loud, fall):
    return held(hz, seconds, pipes, pipes, .006, .03, .005, 0, 0, .002)


def breathy(k, hz):
    return (1, .05, .02)[k - 1] if k < 4 else 0


def whistle(hz, seconds, loud, fall):
    return held(hz, seconds, breathy, breathy, .035, .05, .011, .05, .3 if fall else 0, .0005, .16)


def vibes(hz, seconds, loud, fall):
    """A vibraphone."""
    made = []
    for i in range(int((seconds + .5) * RATE)):
        t = i / RATE
        at = int(hz * SIZE * t)
        value = SINE[at % SIZE] * math.exp(-3 * t) + .35 * SINE[4 * at % SIZE] * math.exp(-14 * t)
        made.append(value * (.8 + .2 * math.sin(2 * math.pi * 5.5 * t)) * min(t / .002, 1) * min((seconds + .5 - t) / .3, 1) * .7)
    return made


# ---- Drums

def noise(seconds, fall, low=0.0, high=1.0, seed=5, attack=.001):
    """Band-limited noise. "low" and "high" are filter coefficients (0 to 1), "fall" is the time constant of the decay."""
    draw, dull, deep, made = random.Random(seed), 0.0, 0.0, []
    for i in range(int(seconds * RATE)):
        t = i / RATE
        dull += high * (draw.uniform(-1, 1) - dull)
        deep += low * (dull - deep)
        made.append((dull - deep) * math.exp(-t / fall) * min(t / attack, 1))
    return made


def skin(seconds, fall, start, end, slide=.03):
    """A drumhead: a sine wave that drops from one frequency to another."""
    phase, made = 0.0, []
    for i in range(int(seconds * RATE)):
        t = i / RATE
        phase += (end + (start - end) * math.exp(-t / slide)) / RATE
        made.append(math.sin(2 * math.pi * phase) * math.exp(-t / fall) * min(t / .001, 1))
    return made


def metal(seconds, fall, seed=7):
    """A cymbal: six inharmonic square waves and noise, high-pass filtered."""
    pitches, draw, deep, deeper, made = (1047, 1481, 2093, 2731, 3163, 4271), random.Random(seed), 0.0, 0.0, []
    for i in range(int(seconds * RATE)):
        t = i / RATE
        value = sum(1 if hz * t % 1 < .5 else -1 for hz in pitches) / 6 + draw.uniform(-.8, .8)
        deep += .7 * (value - deep)
        value -= deep
        deeper += .6 * (value - deeper)
        made.append((value - deeper) * math.exp(-t / fall) * min(t / .0007, 1))
    return made


def together(*layers):
    made = [0.0] * max(len(samples) for gain, samples in layers)
    for gain, samples in layers:
        for i, value in enumerate(samples):
            made[i] += gain * value
    return made


DRUMS = {  # gain, amount of reverb, function that returns the samples
    'kick': (.56, .02, lambda: [math.tanh(1.8 * value) for value in
                         together((1, skin(.24, .07, 190, 60)), (.5, skin(.07, .016, 900, 330, .008)), (.5, noise(.03, .006, .1, .6)))]),
    'snare': (.5, .16, lambda: together((.55, skin(.16, .04, 260, 185)), (.3, skin(.1, .03, 380, 330)), (.9, noise(.24, .06, .12, .8)))),
    'brush': (.6, .12, lambda: noise(.2, .06, .25, .7, 6, .018)),
    'rim': (.6, .2, lambda: together((.8, skin(.06, .011, 1750, 1650)), (.6, skin(.06, .014, 520, 480)), (.3, noise(.02, .004, .3)))),
    'hat': (1.5, .03, lambda: metal(.07, .018)),
    'ride': (.62, .08, lambda: together((1, metal(.5, .14, 8)), (.5, noise(.06, .012, .5, 1, 8)))),
    'crash': (.36, .2, lambda: together((1, metal(1.6, .45, 9)), (.5, noise(1.2, .3, .4, .9, 9)))),
    'shaker': (.75, .04, lambda: noise(.08, .03, .6, 1, 11, .015)),
    'high_tom': (.4, .2, lambda: together((1, skin(.26, .08, 250, 175)), (.4, skin(.14, .04, 460, 390)), (.4, noise(.06, .012, .1, .6)))),
    'low_tom': (.46, .2, lambda: together((1, skin(.34, .11, 175, 108)), (.4, skin(.18, .05, 330, 255)), (.4, noise(.06, .014, .1, .5)))),
    'high_bongo': (.55, .14, lambda: together((1, skin(.12, .03, 440, 400, .01)), (.2, noise(.02, .005, .2)))),
    'low_bongo': (.62, .14, lambda: together((1, skin(.16, .045, 320, 285, .01)), (.15, noise(.02, .005, .2)))),
    'snap': (.75, .35, lambda: together((1, noise(.1, .012, .35, .62, 12)), (.5, skin(.05, .008, 2100, 1900)))),
}
PLAYERS = {  # gain, amount of reverb
    guitar: (.46, .3), muted_guitar: (.42, .12), bass: (.6, 0), upright: (.55, .03), trumpet: (.3, .16), low_brass: (.33, .16),
    muted_trumpet: (.36, .2), clarinet: (.56, .18), saxophone: (.33, .14), organ: (.18, .12), whistle: (.26, .35), vibes: (.3, .25),
}


# ---- Notes

KINDS = {'': (0, 4, 7), 'm': (0, 3, 7), '7': (0, 4, 7, 10), 'm6': (0, 3, 7, 9), 'm7': (0, 3, 7, 10)}


def number(name):
    return 'c d ef g a b'.index(name[0]) + name.count('#') - name[1:].count('b') + 12 * int(name[-1]) + 12


def chord(name):
    """Returns the pitch class of the root (0 is C) and the intervals of the notes above it, in semitones."""
    long = 2 if name[1:2] in ('b', '#') else 1
    return number(name[:long].lower() + '0') % 12, KINDS[name[long:]]


def within(name, lowest):
    """Returns the notes of a chord within the octave above "lowest", so that successive chords are close to each other."""
    root, notes = chord(name)
    return sorted(lowest + (root + note - lowest) % 12 for note in notes)


def under(note, name):
    """Returns the next lower note of the chord that is at least three semitones away."""
    root, notes = chord(name)
    return next(note - i for i in range(3, 12) if (note - i - root) % 12 in notes)


class Song:
    """The notes and drum hits of a tune. Times are in beats; render() converts them to samples."""

    def __init__(self, beats_a_minute, swing=.5):
        self.tempo, self.swing, self.bars = beats_a_minute, swing, 0
        # notes: (beat, length, MIDI note, player, gain, loud, fall); hits: (beat, drum, gain)
        self.notes, self.hits = [], []

    def beat(self, at):
        """Returns the time of a beat with swing, which delays the second half of each beat."""
        half = at % 1 * 2
        return int(at) + (half * self.swing if half < 1 else self.swing + (half - 1) * (1 - self.swing))

    def part(self, name, chords, beats, lines=(), chops=(), walks=()):
        """Adds a part to the end of the tune.

        name: not used; it only explains the part to readers
        chords: one word per bar, or two chords separated by "/"
        beats: names from BEATS
        lines: melodies (player, text, gain[, voices])
        chops: rhythmic chords (player, rhythm, lowest note, gain)
        walks: bass lines (player, steps of the chord, octave, gain)
        """
        chords = [each.split('/') for each in chords.split()]
        for player, text, gain, *voices in lines:
            self.line(player, text, gain, chords, voices[0] if voices else 1)
        for player, rhythm, lowest, gain in chops:
            self.chop(player, rhythm.split(), lowest, gain, chords)
        for walk in walks:
            self.walk(*walk, chords)
        for bar, beat in enumerate(beats.split()):
            for drum, signs in BEATS[beat].items():
                for step, sign in enumerate(signs):
                    if sign != '.':
                        self.hits.append((4 * (self.bars + bar + step / len(signs)), drum, {'X': 1, 'x': .7, 'o': .38}[sign]))
        self.bars += len(chords)

    def play(self, start, end, note, player, gain, loud=False, fall=False):
        strong = 1 if start % 2 == 0 else .93 if start % 1 == 0 else .86
        self.notes.append((start, end - start, note, player, gain * strong * (1.2 if loud else 1), loud, fall))

    def line(self, player, text, gain, chords, voices):
        steps = []
        for bar, words in enumerate(text.split('|')):
            words = words.split()
            steps += [(4 * (bar + i / len(words)), 4 / len(words), word) for i, word in enumerate(words)]
        for i, (start, length, word) in enumerate(steps):
            if word in '.-':
                continue
            end = start + length
            for _, longer, after in steps[i + 1:]:
                if after != '-':
                    break
                end += longer
            name, marks = word.rstrip("'!>"), word.lstrip('abcdefg#0123456789')
            if "'" in marks:
                end = start + length * .5
            here = chords[int(start) // 4 % len(chords)]
            note = number(name)
            for voice in range(voices):
                volume = gain * (.7 if voice else 1)
                self.play(4 * self.bars + start, 4 * self.bars + end, note, player, volume, '!' in marks, '>' in marks)
                note = under(note, here[int(start % 4 * len(here) / 4)])

    def chop(self, player, rhythm, lowest, gain, chords):
        for bar, here in enumerate(chords):
            signs = rhythm[bar % len(rhythm)]
            for step, sign in enumerate(signs):
                if sign == '.':
                    continue
                start = 4 * (self.bars + bar + step / len(signs))
                for note in within(here[step * len(here) // len(signs)], lowest):
                    self.play(start, start + (1.4 if sign == 'X' else .3), note, player, gain, sign == 'X')

    def walk(self, player, text, octave, gain, chords):
        """Plays a bass line. Steps: 1, 3, 5, 7, 8 and the flat b2 and b5 count from the root; "a" approaches the next root from below."""
        text = [bar.split() for bar in text.split('|')]
        for bar, here in enumerate(chords):
            words = text[bar % len(text)]
            for step, word in enumerate(words):
                if word in '.-':
                    continue
                root, notes = chord(here[step * len(here) // len(words)])
                if word == 'a':
                    after = chord(chords[(bar + 1) % len(chords)][0])[0]
                    beside = any((after - 1 - root - note) % 12 in (1, 11) for note in notes)
                    note = LOWEST + (after - LOWEST) % 12 - (2 if beside else 1)
                else:
                    sizes = {'1': 0, 'b2': 1, '3': notes[1], 'b5': 6, '5': notes[2], '7': notes[3] if len(notes) > 3 else 10, '8': 12}
                    note = LOWEST + (root - LOWEST) % 12 + sizes[word.rstrip("'")]
                long = .5 if word[-1] == "'" else .92
                for after in words[step + 1:]:
                    if after != '-':
                        break
                    long += 1
                start = 4 * (self.bars + bar + step / len(words))
                self.play(start, start + 4 * long / len(words), note + 12 * octave, player, gain)


BEATS = {
    'bongos': {'high_bongo': '..x...xo..x..ox.', 'low_bongo': 'x..o........x..o', 'snap': '....x.......x...', 'shaker': 'x.o.x.o.x.o.x.o.'},
    'bongo_fill': {'high_bongo': '..x...xo', 'low_bongo': 'x..o', 'kick': 'X...x...', 'snare': '....xxXX', 'high_tom': '..xx....'},
    'surf': {'kick': 'X..xx...', 'snare': '..Xx..X.', 'hat': 'xoxoxoxo'},
    'surf_crash': {'kick': 'X..xx...', 'snare': '..Xx..X.', 'hat': '.oxoxoxo', 'crash': 'x...'},
    'surf_fill': {'kick': 'X.......x.......', 'snare': '....X.xx........', 'high_tom': '........x.xx....', 'low_tom': '............x.xX'},
    'twist': {'kick': 'X..x..x.', 'snare': '..X...X.', 'shaker': 'xoxoxoxo', 'hat': '..x...x.'},
    'beat': {'kick': 'X....xx...x.....', 'snare': '....X..o.o..X...', 'hat': 'x.x.x.x.x.x.x.x.', 'shaker': 'o.x.o.x.o.x.o.x.'},
    'beat_fill': {'kick': 'X....xx.........', 'snare': '....X...xoxxX.X.', 'hat': 'x.x.x...........'},
    'stroll': {'ride': 'x.xox.xo', 'snap': '..x...x.', 'hat': '..x...x.'},
    'swing': {'ride': 'x.XxX.Xx', 'hat': '..x...x.', 'kick': 'x...o...', 'brush': 'o.x.o.x.', 'rim': '......x.'},
    'swing_up': {'ride': 'x.XxX.Xx', 'hat': '..x...x.', 'kick': 'X..ox...', 'snare': '..x..oX.'},
    'swing_crash': {'ride': '..XxX.Xx', 'crash': 'x...', 'kick': 'X..ox...', 'snare': '..x..oX.'},
    'swing_fill': {'kick': 'X...x...', 'snare': '..xxXoxX', 'high_tom': '....x...', 'low_tom': '.....x.x'},
    'stop': {'kick': 'X.......', 'snap': '..X...X.', 'hat': '..o...o.'},
    'toms': {'kick': 'X...x...X...x...', 'low_tom': 'x.ox..x.x.ox..xo', 'high_tom': '....x..o....x...', 'shaker': 'x.x.x.x.x.x.x.x.'},
    'drive': {'kick': 'X.xxX.x.', 'snare': '..X...X.', 'hat': 'xxxxxxxx', 'low_tom': '.......o'},
    'drive_crash': {'kick': 'X.xxX.x.', 'snare': '..X...X.', 'hat': '..xxxxxx', 'crash': 'x...'},
    'heavy': {'kick': 'X.x..xx.', 'snare': '....X..o', 'hat': 'x.x.x.x.', 'low_tom': '......xx'},
    'heavy_crash': {'kick': 'X.x..xx.', 'snare': '....X..o', 'crash': 'x...', 'low_tom': '......xx'},
    'drive_fill': {'kick': 'X...X...X...X...', 'snare': '....X...x.xxX.XX', 'low_tom': '..xx..xx........', 'high_tom': '......xx..x.....'},
}


# ---- The tunes. All share one motif: up a fourth, down to the sixth, a leap to the third, and back to the root through a blue note.

def octave(text, by):
    return ''.join(str(int(sign) + by) if sign.isdigit() else sign for sign in text)


def surf():
    """Surf rock with a spy theme: D minor with a major sixth, without swing."""
    song = Song(144)
    chords = 'Dm Dm G7 G7 Bb7 A7 Dm Dm/A7'
    riff = "d2 - . g#2' . . a2' f2' | d2 - . . f2' . e2' c2' | d2 - . g#2' . . a2' f2' | d2 - . . a2' a2' b2' c#3'"
    theme = """a3 . d4 c4' . a3 b3' . | f3 - . g#3 a3 - - . | a3 . d4 c4' . a3 b3 . | g3 - . f3 d3 - - .
        | bb3 . d4 f4' . d4 bb3 . | c#4 - . e4 g4 - e4 . | f4 . e4 d4' . a3 c4 . | d4 - - - . . . ."""
    low = bass, '1 - 1 5 . 5 8 5 | 1 - 1 8 . 5 3 a', 0, 1
    song.part('sneak', 'Dm Dm Dm A7', 'bongos bongos bongos bongo_fill', [(bass, riff, 1.1), (muted_guitar, octave(riff, 1), 1.5)])
    song.part('theme', chords, 'surf_crash surf surf surf surf surf surf surf_fill',
              [(guitar, theme, 1)], [(organ, '...x..x. ..x...x.', 62, .8)], [low])
    song.part('theme, higher', 'Dm Dm G7 G7 Gm C7 F C7', 'twist twist twist twist twist twist twist beat_fill',
              [(guitar, """a3 . d4 c4' . a3 b3' . | f3 - . g#3 a3 - - . | b3 . d4 f4' . d4 b3 . | g4 - . f4 d4 - - .
                   | bb3 . d4 g4' . f4 d4 . | e4 - . g4 bb4 - g4 . | a4 . f4 c4' . f4 a4' . | g4 - . . . . . .""", 1),
               (trumpet, """. . . . . . . . | . . . . . . a4' d5'! | . . . . . . . . | . . . . . . b4' f5'!
                   | . . . . . . . . | . . . . . . . e5'! | . . . . . . . . | . . c5'! c5'! . e5'! g5!> -""", .8, 2)],
              [(organ, 'X....... ......x.', 62, .6)], [(bass, '1 - . 1 5 - 8 . | 1 - . 8 3 - a .', 0, 1)])
    song.part('answer', 'F D7 Gm C7 F Bb7 Gm A7', 'beat beat beat beat beat beat beat beat_fill',
              [(trumpet, """f4 . c4 d4' . f4 eb4' . | a4 - . f#4 d4 - - . | g4 . d4 e4' . g4 f4' . | bb4 - . g4 e4 - - .
                   | a4 . f4 g4' . a4 c5' . | d5! - . c5 ab4 - . . | bb4 . a4 g4' . d4 f4' . | e4 - . g4 a4'! a4'! . .""", .85, 2)],
              [(muted_guitar, '..x...x. ..x..xx.', 55, .55)], [(bass, '1 - . 5 8 - 5 . | 1 - . 5 3 - a .', 0, 1)])
    song.part('break', 'Dm Dm G7 G7 Dm Dm Bb7 A7', 'bongos bongos bongos bongos bongos bongos bongos bongo_fill',
              [(bass, """d2 - . g#2' . . a2' f2' | d2 - . . a2' . f2' . | g2 - . c#3' . . d3' b2' | g2 - . . d3' . b2' .
                   | d2 - . g#2' . . a2' f2' | d2 - . . a2' . c3' . | bb2 - . ab2' . . f2' . | a2 - . g2' e2' . c#2' .""", 1.1),
               (whistle, """. . . . . . . . | . . . a5 d6 c6' . . | b5 - - - - . . . | . . . . . . . .
                   | . . . . . . . . | . . . a5 d6 c6' . . | ab5 - - f5 d5 - . . | e5 - - - - - . .""", .9),
               (vibes, """f4 - - - - - . . | . . . . . . . . | . . . . . . . . | d5' . b4' . g4 - f4 -
                   | f4 - - - - - . . | . . . . . . . . | . . . . . . . . | . . . . . . . .""", .8, 2)])
    song.part('theme, high', chords, 'surf_crash surf surf surf surf_crash surf surf surf_fill',
              [(trumpet, octave(theme, 1).replace('g5 -', 'g5! -'), .8, 2),
               (guitar, """d3' . f3 a3' . f3 d3 . | d3' . f3 d3 - - . . | g3' . b3 d4' . b3 g3 . | g3' . b3 d4 - - . .
                   | bb3' . d4 f4' . d4 bb3 . | a3' . c#4 e4 - - . . | d3' . . a3' . f3 d3 . | . . . . a3'! . g3' e3'""", .75)],
              [(organ, '...x..x. ..x...x.', 62, .6)], [low])
    return song


def stroll():
    """The same motif for a big band: C minor, with swing."""
    song = Song(132, .64)
    theme = """. g4 - c5' bb4 - g4 a4' | . . eb4 - f#4 g4 - . | . g4 - c5' eb5 - c5 a4' | . . f4 - eb4 c4 - .
        | . ab4 - c5' eb5 - c5 ab4' | . . b3 d4 f4 - d4' . | eb5' . c5 bb4' . g4 a4' . | c5 - - . . . . ."""
    chords = 'Cm7 Cm6 F7 F7 Ab7 G7 Cm6 Cm6/G7'
    low = upright, '1 - 3 - 5 - 7 - | 8 - 5 - 3 - a - | 1 - 5 - 8 - 7 - | 5 - 3 - 1 - a -', 0, 1
    song.part('stroll', 'Cm6 Cm6 Cm6 G7', 'stroll stroll stroll swing_fill',
              [(vibes, ". . . . . . . . | . . eb5' . f#4 g4 - . | . . . . . . . . | . . d5' . b4' . g4' .", 1, 2)], (), [low])
    song.part('theme', chords, 'swing swing swing swing swing swing swing swing_fill',
              [(muted_trumpet, theme, 1)], [(vibes, '...x.... ......x.', 56, .5)], [low])
    song.part('theme, with reeds', chords, 'swing_crash swing_up swing_up swing_up swing_up swing_up swing_up swing_fill',
              [(saxophone, theme, .9, 3),
               (trumpet, """. . . . . . . . | g4'! . . . . . . eb5'! | . . . . . . . . | a4'! . . . . . . c5'!
                   | . . . . . . . . | g4'! . . . . . b4' d5'! | . . . . . . . . | . . . g4' . b4'! . .""", .7, 2)], (), [low])
    song.part('shout', 'Eb Eb7 Ab7 Ab7 Eb C7 F7 G7', 'swing_crash swing_up swing_crash swing_up swing_crash swing_up swing_up swing_fill',
              [(trumpet, """bb4' . eb5 db5' . bb4 g4!> - | . . . . . . . . | c5' . eb5 gb5' . eb5 c5!> - | . . . . . . . .
                   | bb4' . eb5 db5' . bb4 g4!> - | . . . . . . . . | a4' . c5 eb5' . c5 a4' . | b4'! . d5'! . f5! - - .""", .8, 3),
               (clarinet, """. . . . . . . . | . g4 bb4 eb5 . db5 bb4 g4' | . . . . . . . . | . c5 eb5 gb5 . eb5 ab4' .
                   | . . . . . . . . | . e4 g4 c5 . bb4 g4 e4' | . . . . . . . . | . . . . . . . .""", 1)], (), [low])
    song.part('stops', 'Cm6 Cm6 F7 F7 Cm6 Cm6 Ab7 G7', 'stop stop stop stop stop stop swing swing_fill',
              [(upright, """c3! - - - - . g2' bb2' | c3' . g2' a2' . eb2' f2' g2' | f2! - - - - . c3' eb3' | f3' . c3' a2' . g2' f2' eb2'
                   | c3! - - - - . g2' bb2' | c3' . g2' a2' . eb2' f2' g2' | ab2 - eb2 - c2 - eb2 - | g2 - f2 - d2 - b2 -""", 1),
               (saxophone, """g3'! . . . . . . . | . . . . . . . . | a3'! . . . . . . . | . . . . . . . .
                   | g3'! . . . . . . . | . . . . . . . . | c4 - eb4 - gb4 - eb4 - | d4 - f4 - b4'! . . .""", .8, 3),
               (whistle, """. . . . . . . . | . . . . . . . . | . . . . . g5 a5 c6 | a5 - - - - . . .
                   | . . . . . . . . | . . eb6 - d6 c6' g5 . | c6 - - - - - . . | . . . . . . . .""", .8)])
    song.part('theme, all', chords, 'swing_crash swing_up swing_up swing_up swing_crash swing_up swing_up swing_fill',
              [(guitar, theme, .9), (clarinet, octave(theme, 1), .6),
               (trumpet, """. . . . . . . eb5'! | . . . . . . . . | . . . . . . . c5'! | . . . . . . . .
                   | . . . . . . . c5'! | . . . . . . . d5'! | . . . . . . . . | . . g4' c5' . b4'! . .""", .7, 3)], (), [low])
    return song


def boss():
    """A dark version of the motif: at half speed over a faster rhythm, with a minor sixth."""
    song = Song(160)
    drive = "1 1' 8' 1' b2' 1' 3' b2' | 1 1' 8' 1' 7' 1' b5' 5'"
    low = [(bass, drive, 0, 1), (muted_guitar, drive, 1, .9)]
    dark = """a3! - - - d4 - c4' . | a3 - bb3 - - - . . | f3! - - - g#3 - a3 - | - - - - . . . .
        | bb3! - - - eb4 - d4' . | bb3 - g3 - - - . . | a3! - c#4 - e4 - g4 - | e4> - - - . . . ."""
    song.part('riff', 'Dm Dm Dm Dm', 'toms toms toms drive_fill', (), (), low)
    song.part('motif', 'Dm Dm Dm Dm Gm Gm A7 A7', 'drive_crash drive drive drive drive drive drive drive_fill',
              [(low_brass, dark, 1, 2)], (), low)
    song.part('chase', 'Dm Dm Fm Fm G#m G#m A7 A7', 'drive_crash drive drive_crash drive drive_crash drive drive drive_fill',
              [(guitar, """a4 . d5 c5' . a4 bb4' . | a4' a4' . f4 . a4' . . | c5 . f5 eb5' . c5 db5' . | c5' c5' . ab4 . c5' . .
                   | eb5 . ab5 gb5' . eb5 e5' . | eb5' eb5' . b4 . eb5' . . | e5 . g5 e5' . c#5 a4 . | g4' g4' . e4 c#4 - . .""", .9)],
              [(low_brass, 'x....... ......x.', 50, .5)], low)
    song.part('breath', 'Dm Dm Bb Bb', 'toms toms toms drive_fill',
              [(low_brass, "d3! - - - - - - - | - - - - f3 - g#3 - | bb2! - - - - - - - | . . bb3'! bb3'! . bb3'! . .", .9),
               (whistle, ". . . . a5 - d6 - | c6 - - - - - . . | . . . . bb5 - f5 - | d5 - - - . . . .", .6),
               (bass, "d2 . . . . . . d2' | d2 . . . . . f2' g#2' | bb2 . . . . . . bb2' | bb2 . bb2' bb2' . bb2' . .", 1)])
    song.part('motif, high', 'Dm Dm Dm Dm Gm Gm A7 A7', 'heavy_crash heavy heavy heavy heavy_crash heavy heavy drive_fill',
              [(trumpet, octave(dark, 1), .8, 2), (low_brass, dark, .7)], (), low)
    song.part('climb', 'Dm Dm Fm Fm Gm Gm A7 A7', 'drive_crash drive drive_crash drive drive_crash drive drive_crash drive_fill',
              [(trumpet, """a4'! . . d5'! . . c5'! . | . . . . a4 bb4 a4' . | c5'! . . f5'! . . eb5'! . | . . . . c5 db5 c5' .
                   | d5'! . . g5'! . . f5'! . | . . . . d5 eb5 d5' . | e5! - - - g5 - e5 - | c#5! - - - a4!> - . .""", .8, 3),
               (guitar, """. . . . . . . . | d4' d4' f4' f4' a4' . . . | . . . . . . . . | f4' f4' ab4' ab4' c5' . . .
                   | . . . . . . . . | g4' g4' bb4' bb4' d5' . . . | . . . . . . . . | . . . . . . . .""", .8)], (), low)
    return song


SONGS = {'game': (.32, surf, stroll), 'boss': (.32, boss)}  # name of the file: gain, and the tunes that form one loop


# ---- Mixing

@functools.cache
def tone(player, note, length, loud, fall):
    return player(440 * 2 ** ((note - 69) / 12), length / 100, loud, fall)


@functools.cache
def drum(name):
    return DRUMS[name][2]()


def comb(samples, delay, back):
    """A comb filter with damping, for the reverb. It processes blocks as long as the delay, which is faster than single samples."""
    made = [0.0] * (delay + 1)
    for at in range(0, len(samples), delay):
        made += [value + back * (a + b) for value, a, b in zip(samples[at:at + delay], made[-delay:], made[-delay - 1:-1])]
    return made[delay + 1:]


def scatter(samples, delay, share=.6):
    """An all-pass filter, for the reverb."""
    past, made = [0.0] * delay, []
    for at in range(0, len(samples), delay):
        here = samples[at:at + delay]
        there = [a - share * b for a, b in zip(past, here)]
        past = [a + share * b for a, b in zip(here, there)]
        made += there
    return made


def render(*songs):
    """Renders one seamless loop of one or more tunes. Their lengths are rounded to whole blocks of the file format."""
    lengths = [round(song.bars * 240 / song.tempo * RATE / BLOCK) * BLOCK for song in songs]
    count, first, draw = sum(lengths), 0, random.Random(4)
    dry, wet = [0.0] * count, [0.0] * count

    def add(at, samples, gain, share):
        at = (at + int(draw.uniform(0, .005) * RATE)) % count
        gain *= draw.uniform(.93, 1.07)
        for here, at in ((samples[:count - at], at), (samples[count - at:], 0)):
            end = at + len(here)
            dry[at:end] = [a + gain * b for a, b in zip(dry[at:end], here)]
            if share:
                wet[at:end] = [a + gain * share * b for a, b in zip(wet[at:end], here)]

    for song, length in zip(songs, lengths):
        beat = length / song.bars / 4
        for start, long, note, player, gain, loud, fall in song.notes:
            begin, end = song.beat(start) * beat, song.beat(start + long) * beat
            samples = tone(player, note, round((end - begin) / RATE * 100), loud, fall)
            add(first + int(begin), samples, gain * PLAYERS[player][0], PLAYERS[player][1])
        for start, name, gain in song.hits:
            add(first + int(song.beat(start) * beat), drum(name), gain * DRUMS[name][0], DRUMS[name][1])
        first += length

    lead = 2 * RATE  # the reverb starts two seconds before the loop, so that it has its full strength at the beginning
    wet = wet[-lead:] + wet
    echo = [a + b + c + d for a, b, c, d in zip(*(comb(wet, delay, .4) for delay in (617, 743, 839, 967)))]
    echo = scatter(scatter(echo, 227), 149)
    made, deep = [], 0.0
    for value, back in zip(dry[-lead:] + dry, echo):
        value += .6 * back
        deep += .016 * (value - deep)  # the low frequencies, which are removed because small speakers cannot play them
        made.append(value - deep)
    return made[lead:]


# ---- The file format: WAV with IMA ADPCM, 4 bits per sample

BYTES = 512
BLOCK = 2 * (BYTES - 4) + 1  # samples
STEPS = [7, 8, 9, 10, 11, 12, 13, 14, 16, 17, 19, 21, 23, 25, 28, 31, 34, 37, 41, 45, 50, 55, 60, 66, 73, 80, 88, 97, 107, 118, 130, 143, 157, 173,
         190, 209, 230, 253, 279, 307, 337, 371, 408, 449, 494, 544, 598, 658, 724, 796, 876, 963, 1060, 1166, 1282, 1411, 1552, 1707, 1878, 2066,
         2272, 2499, 2749, 3024, 3327, 3660, 4026, 4428, 4871, 5358, 5894, 6484, 7132, 7845, 8630, 9493, 10442, 11487, 12635, 13899, 15289, 16818,
         18500, 20350, 22385, 24623, 27086, 29794, 32767]


def encode(samples):
    moves = [[(step >> 3) + (code >> 2) * step + (code >> 1 & 1) * (step >> 1) + (code & 1) * (step >> 2) for code in range(8)] for step in STEPS]
    nexts = [[min(max(i + change, 0), len(STEPS) - 1) for change in (-1, -1, -1, -1, 2, 4, 6, 8)] for i in range(len(STEPS))]
    data, index = bytearray(), 40
    for at in range(0, len(samples), BLOCK):
        guess = samples[at]
        data += struct.pack('<hBB', guess, index, 0)
        codes = []
        for value in samples[at + 1:at + BLOCK]:
            away = value - guess
            if away >= 0:
                code = min(4 * away // STEPS[index], 7)
                guess = min(guess + moves[index][code], 32767)
                codes.append(code)
            else:
                code = min(-4 * away // STEPS[index], 7)
                guess = max(guess - moves[index][code], -32768)
                codes.append(code + 8)
            index = nexts[index][code]
        data += bytes(a + 16 * b for a, b in zip(codes[::2], codes[1::2]))
    kind = struct.pack('<HHIIHHHH', 17, 1, RATE, RATE * BYTES // BLOCK, BYTES, 4, 2, BLOCK)
    body = b'WAVEfmt ' + struct.pack('<I', len(kind)) + kind + b'fact' + struct.pack('<II', 4, len(samples))
    body += b'data' + struct.pack('<I', len(data)) + data
    return b'RIFF' + struct.pack('<I', len(body)) + body


def made(name):
    loud, *tunes = SONGS[name]
    return encode([int(.9 * math.tanh(loud * value) * 32767) for value in render(*(tune() for tune in tunes))])
