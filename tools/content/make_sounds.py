#!/usr/bin/env python3
"""Makes the sample content's music and effects."""
import concurrent.futures
import math
import random
import struct

from theme import CONTENT

RATE = 22050
MUSIC_RATE, AIR_RATE = 16000, 11025  # for what is long: nothing in it is high enough to be missed
SIZE = 2048  # of the tables of one wave

# How loud music is throughout, and the loudest tenth of a second of an effect, as a share of full scale. The game plays music
# at half its volume, and several effects at once: together they stay clear of the top. Voices, where a game has them, belong
# at 0.25, above both. A quake is heard over a whole fight; the air of a battlefield is what is left when nothing else sounds.
MUSIC, EFFECT, SIGNAL, HEAVY, QUAKE, AIR = 0.18, 0.14, 0.2, 0.24, 0.38, 0.04
TOP = 0.55  # no single sample of an effect is above it
HEAVY_TOP = 0.75
chance = random.Random()  # begins anew for each sound: none changes with another


def cycle(harmonics):
    """One wave as a table, from the strength of each harmonic."""
    wave = [sum(s * math.sin(2 * math.pi * (h + 1) * i / SIZE) for h, s in enumerate(harmonics)) for i in range(SIZE)]
    top = max(map(abs, wave))
    return [value / top for value in wave]


SINE = cycle([1])
LUTE = cycle([1, 0.5, 0.35, 0.18, 0.12, 0.05])
PAD = cycle([1, 0.25, 0.12, 0.06])
HORN = cycle([1, 0.8, 0.6, 0.45, 0.3, 0.2, 0.1])
FLUTE = cycle([1, 0.14, 0.22, 0.04, 0.05])
STRINGS = cycle([1 / h for h in range(1, 11)])


def pitch(note):
    """Of "A4", "C#3"."""
    step = {"C": 0, "D": 2, "E": 4, "F": 5, "G": 7, "A": 9, "B": 11}[note[0]] + ("#" in note) - ("b" in note)
    return 440 * 2 ** ((step - 9) / 12 + int(note[-1]) - 4)


class Track:
    """A loop: what sounds on beyond the end is heard at the start, so that no seam shows."""

    def __init__(self, beats, tempo, rate=RATE):
        self.rate = rate
        self.beat = rate * 60 / tempo
        self.samples = [0.0] * int(beats * self.beat)

    def tone(self, at, note, length, volume, wave=SINE, attack=0.005, fade=0.0, ring=0.15):
        """`fade` is how fast it dies away by itself (per second), `ring` how long it sounds on after its length."""
        samples, end = self.samples, len(self.samples)
        start, held = int(at * self.beat), int(length * self.beat)
        step = (note if isinstance(note, (int, float)) else pitch(note)) * SIZE / self.rate
        rising, falling, phase, level = int(attack * self.rate) + 1, int(ring * self.rate) + 1, chance.random() * SIZE, 1.0
        dying = math.exp(-fade / self.rate)
        for i in range(held + falling):
            level *= dying
            shape = level * min(i / rising, 1.0) * (1.0 if i < held else 1 - (i - held) / falling)
            samples[(start + i) % end] += volume * shape * wave[int(phase) % SIZE]
            phase += step

    def noise(self, at, seconds, volume, smooth=0.0):
        """A hiss; the smoother, the duller."""
        start, count, last = int(at * self.beat), int(seconds * self.rate), 0.0
        for i in range(count):
            last = last * smooth + (1 - smooth) * chance.uniform(-1, 1)
            self.samples[(start + i) % len(self.samples)] += volume * last * (1 - i / count) ** 3

    def drum(self, at, volume):
        """A tone that falls quickly."""
        start, phase = int(at * self.beat), 0.0
        for i in range(int(0.22 * self.rate)):
            phase += (45 + 90 * math.exp(-i / (0.03 * self.rate))) * SIZE / self.rate
            shape = math.exp(-i / (0.07 * self.rate))
            self.samples[(start + i) % len(self.samples)] += volume * shape * SINE[int(phase) % SIZE]

    def echo(self, seconds, share):
        """Two turns around the loop, after which the echo of the end has reached the start."""
        delay = int(seconds * self.rate)
        dry, wet = self.samples, [0.0] * len(self.samples)
        for _ in range(2):
            for i, value in enumerate(dry):
                wet[i] = value + share * wet[i - delay]
        self.samples = wet

    def round_off(self, most):
        """Peaks above that many times the mean: else one drum decides how quiet all others are."""
        top = most * math.sqrt(sum(value * value for value in self.samples) / len(self.samples))
        self.samples = [top * math.tanh(value / top) for value in self.samples]

    def soften(self):
        """Without a jump at either end, which would click."""
        count = int(0.004 * self.rate)
        for i in range(count):
            self.samples[i] *= i / count
            self.samples[-1 - i] *= i / count

    def write(self, path, loudness, top, part=0):
        """As loud as the others to the ear, as far as its peaks allow."""
        part = min(part or len(self.samples), len(self.samples))
        means = [math.sqrt(sum(value * value for value in self.samples[i:i + part]) / part)
                 for i in range(0, len(self.samples) - part + 1, max(part // 4, 1))]
        scale = min(top / max(map(abs, self.samples)), loudness / max(means)) * 32767
        data = bytes(mu_law(int(value * scale)) for value in self.samples)
        header = struct.pack("<4sI8sIHHIIHH4sI", b"RIFF", len(data) + 36 + len(data) % 2, b"WAVEfmt ", 16, 7, 1, self.rate, self.rate,
                             1, 8, b"data", len(data))
        path.parent.mkdir(parents=True, exist_ok=True)
        path.write_bytes(header + data + b"\0" * (len(data) % 2))


def mu_law(sample):
    sign = 0x80 if sample < 0 else 0
    size = min(abs(sample), 32635) + 132
    exponent = size.bit_length() - 8
    return ~(sign | exponent << 4 | size >> exponent + 3 & 0x0F) & 0xFF


# --- Music: pieces of several parts, so that a long fight or an evening at home doesn't hear the same few bars.
def chord(name):
    """Of "C", "Am", "Bb": the bass, and a triad between E3 and D#4."""
    root = pitch(name.rstrip("m") + "3")
    lowest = pitch("E3") * 0.99
    triad = [root * 2 ** (step / 12) for step in (0, 3 if name.endswith("m") else 4, 7)]
    bass = root / 2
    return bass if bass < pitch("A2") else bass / 2, sorted(note * 2 if note < lowest else note / 2 if note >= 2 * lowest else note
                                                           for note in triad)


# What accompanies, one bar each.
def harp(track, at, bass, notes):
    ladder = [bass * 2, *notes, notes[0] * 2, notes[2]]
    for i in range(8):
        track.tone(at + i / 2, ladder[i % 6], 0.45, 0.28, LUTE, fade=3, ring=0.5)


def plucked(track, at, bass, notes):
    for i in range(4):
        track.tone(at + i + 0.5, notes[1 + i % 2], 0.4, 0.2, LUTE, fade=5)


def steps(track, at, bass, notes):
    track.tone(at, bass, 1.8, 0.5, SINE, ring=0.2)
    track.tone(at + 2, bass * 1.5 if bass < 80 else bass, 1.8, 0.35, SINE, ring=0.2)


def ground(track, at, bass, notes):
    track.tone(at, bass, 3.8, 0.45, PAD, attack=0.4, ring=0.8)


def pads(track, at, bass, notes):
    for note in notes:
        track.tone(at, note, 3.7, 0.12, PAD, attack=0.3, ring=0.6)


def strings(track, at, bass, notes):
    """Two of each, slightly apart."""
    for note in notes:
        for apart in (0.997, 1.003):
            track.tone(at, note * apart, 3.8, 0.055, STRINGS, attack=0.25, ring=0.35)


def brushes(track, at, bass, notes):
    for beat in (1, 3):
        track.noise(at + beat, 0.06, 0.14)


def driving(track, at, bass, notes):
    for i in range(8):
        track.tone(at + i / 2, bass, 0.3, 0.4 if i % 4 else 0.55, LUTE, fade=6, ring=0.05)


def restless(track, at, bass, notes):
    """Bows that don't stop."""
    for i in range(16):
        track.tone(at + i / 4, notes[(0, 1, 2, 1)[i % 4]], 0.2, 0.15 if i % 4 else 0.22, STRINGS, fade=5, ring=0.04)


def snare(track, at, bass, notes):
    for i in range(8):
        track.noise(at + i / 2, 0.04, 0.1 if i % 2 else 0.16)
    for beat in (1, 3):
        track.noise(at + beat, 0.16, 0.55, 0.4)


def kicks(track, at, bass, notes):
    for beat in (0, 1.5, 2):
        track.drum(at + beat, 0.8)


def giants(track, at, bass, notes):
    """Large drums, far apart, and a roll into the next bar."""
    for beat, volume in ((0, 1.05), (0.75, 0.6), (2, 0.9), (3, 0.45), (3.25, 0.5), (3.5, 0.6), (3.75, 0.7)):
        track.drum(at + beat, volume)
    track.noise(at, 0.5, 0.5, 0.8)


def stabs(track, at, bass, notes):
    for beat, length in ((0, 0.6), (2.5, 0.35)):
        for note in (bass * 2, *notes):
            track.tone(at + beat, note, length, 0.12, HORN, attack=0.01, ring=0.1)


# What sings: its wave, volume, how fast it sets in and dies away.
LEADS = {"lute": (LUTE, 0.52, 0.005, 2.2, 0.3), "flute": (FLUTE, 0.36, 0.06, 0.3, 0.2), "horn": (HORN, 0.32, 0.03, 0, 0.12),
         "low horns": (HORN, 0.36, 0.05, 0, 0.2), "violins": (STRINGS, 0.2, 0.09, 0, 0.2)}


def sing(track, at, lead, tune):
    """A tune is notes with their beats, "A4:1.5"; "-" is silent."""
    wave, volume, attack, fade, ring = LEADS[lead]
    for part in tune.split():
        note, beats = part.split(":")
        if note != "-":
            track.tone(at, note, float(beats) * 0.88, volume, wave, attack=attack, fade=fade, ring=ring)
        at += float(beats)
    return at


def piece(tempo, echo, parts):
    """A part is its chords, one a bar, who accompanies, and tunes by who sings them."""
    bars = sum(len(chords.split()) for chords, *_ in parts)
    track, at = Track(4 * bars, tempo, MUSIC_RATE), 0
    for chords, players, tunes in parts:
        end = at + 4 * len(chords.split())
        for lead, tune in tunes.items():
            if abs(sing(track, at, lead, tune) - end) > 0.01:
                raise ValueError(f"the {lead} and the chords {chords} don't end together")
        for name in chords.split():
            for player in players:
                player(track, at, *chord(name))
            at += 4
    track.echo(*echo)
    track.round_off(4.5)
    return track


def loading():
    """Slow chords with a harp, and a flute that comes and goes: the log-in and the loading screen."""
    return piece(66, (0.41, 0.35), [
        ("Am F C G", (ground, pads, harp), {}),
        ("Am F C G", (ground, pads, harp), {"flute": "E4:3 G4:1 A4:2 C5:2 G4:3 A4:1 B4:4"}),
        ("F G Am Em", (ground, strings, harp), {"flute": "A4:2 C5:2 B4:3 G4:1 C5:2 B4:1 A4:1 G4:4"}),
        ("F C Dm E", (ground, strings), {"lute": "C5:1 A4:1 F4:2 E4:1 G4:1 C5:2 A4:1 D5:1 F4:2 E4:2 G#4:2"}),
        ("Am Am", (ground, pads, harp), {"flute": "A4:6 -:2"})])


def home():
    """A lute over a light bass, which a flute takes further: the main scene."""
    song = ("E4:1 G4:1 A4:2 G4:1 E4:1 D4:2 C4:1 D4:1 E4:1 G4:1 D4:4 "
            "E4:1 G4:1 A4:2 C5:1 A4:1 G4:2 E4:1 D4:1 C4:1 D4:1 C4:4")
    above = "C5:4 C5:2 A4:2 A4:2 C5:2 B4:4 C5:4 E5:4 A4:4 E4:4"
    walk = steps, plucked, pads
    return piece(104, (0.29, 0.25), [
        ("C Am F G C Am F C", (*walk, brushes), {"lute": song}),
        ("Am F C G Am F Dm G", (ground, harp), {
            "flute": "A4:1.5 B4:.5 C5:2 A4:1 C5:1 F4:2 E4:1.5 F4:.5 G4:1 E4:1 D4:4 A4:1 E4:1 C5:1 B4:1 A4:3 G4:1 F4:1 A4:1 D5:1 C5:1 B4:4"}),
        ("C Am F G C Am F C", (*walk, brushes, strings), {"lute": song, "flute": above}),
        ("F G Em Am F G C G", (steps, harp, strings, brushes), {
            "flute": "A4:1 C5:1 F5:2 D5:1.5 C5:.5 B4:2 G4:1 B4:1 E5:2 C5:3 B4:1 A4:1 B4:1 C5:2 D5:1 E5:1 D5:2 C5:4 B4:2 D5:2",
            "lute": "C4:2 A4:2 B4:2 G4:2 E4:2 G4:2 E4:2 A4:2 F4:2 A4:2 B4:2 G4:2 E4:1 G4:1 E4:2 -:4"})])


def battle():
    """Drums and a driving bass under a horn; the middle holds its breath."""
    band = driving, kicks, snare, pads
    return piece(138, (0.18, 0.2), [
        ("Dm Dm Bb C Dm Dm Bb C", band, {
            "horn": "D4:1.5 F4:.5 A4:2 G4:1 F4:1 E4:1 D4:1 F4:2 D4:2 E4:2 C4:2 D4:1.5 F4:.5 A4:2 C5:1 A4:1 G4:1 F4:1 Bb4:3 A4:1 G4:4"}),
        ("Gm Dm Gm A Bb F Gm A", (*band, restless), {
            "violins": "G4:2 Bb4:2 A4:3 F4:1 G4:1 A4:1 Bb4:1 D5:1 C#5:4 D5:2 Bb4:2 C5:3 A4:1 Bb4:2 G4:2 A4:4"}),
        ("Dm Dm C C Bb Bb A A", (giants, restless), {"low horns": "D3:3 E3:1 F3:4 E3:3 D3:1 C3:4 D3:3 C3:1 Bb2:4 C#3:2 E3:2 A3:4"}),
        ("Dm C Bb A Dm C Bb A", (*band, strings), {
            "horn": "A4:1.5 D4:.5 F4:1 A4:1 E4:1.5 C4:.5 E4:1 G4:1 F4:1 G4:1 F4:1 D4:1 C#4:2 E4:2 "
                    "A4:1.5 D4:.5 F4:1 A4:1 E4:1.5 G4:.5 C5:1 G4:1 Bb4:1 A4:1 G4:1 F4:1 E4:4",
            "violins": "D5:4 E5:4 D5:4 E5:4 F5:4 E5:4 D5:4 C#5:4"}),
        ("Bb C Dm Dm Bb C A A", (driving, giants, stabs, strings), {
            "horn": "D5:2 Bb4:2 E5:2 C5:2 D5:3 A4:1 F4:4 D5:2 F5:2 E5:1 D5:1 C5:2 C#5:4 A4:4"})])


def boss():
    """Narrow steps over heavy drums, and a slow part in which something very large walks."""
    band = driving, kicks, snare, pads
    return piece(152, (0.18, 0.2), [
        ("Em F Em Dm Em F Em Dm", band, {
            "horn": "E4:2 -:1 F4:1 A4:2 C5:2 B4:2 G4:2 F4:1 A4:1 D4:2 E4:2 -:1 G4:1 C5:1 B4:1 A4:2 G4:2 B4:2 F4:2 D4:2"}),
        ("Em Em F F Em Em D D", (giants, strings), {"low horns": "E3:3 F3:1 E3:4 A3:3 G3:1 F3:4 G3:2 E3:2 B3:4 F#3:2 A3:2 D3:4"}),
        ("Em F G F Em F G F", (driving, kicks, restless, stabs), {
            "violins": "B4:2 E5:2 A4:2 C5:2 D5:1 E5:1 D5:1 B4:1 A4:4 E5:2 B4:2 C5:2 F5:2 B4:1 D5:1 G5:1 D5:1 C5:4"}),
        ("Am Am F F C C B B", (giants, driving, restless), {
            "horn": "A4:3 B4:1 C5:4 A4:3 G4:1 F4:4 G4:3 A4:1 E4:4 F#4:2 D#4:2 B3:4",
            "low horns": "A2:8 F2:8 C3:8 B2:8"}),
        ("Em F Em Dm Em F G B", (*band, restless, strings), {
            "horn": "E5:2 -:1 F5:1 A4:2 C5:2 B4:2 G4:2 F4:1 A4:1 D4:2 E5:2 -:1 G5:1 C5:1 F5:1 C5:2 B4:2 D5:2 D#5:4"})])


# --- The air of battlefields.
class Air(Track):
    def __init__(self, seconds):
        super().__init__(seconds, 60, AIR_RATE)

    def wind(self, volume, low, high, gusts):
        """Noise through a filter that opens and closes; the smoother, the duller. What blows at the end blows at the start."""
        count, last, lower = len(self.samples), 0.0, 0.0
        hiss = [chance.uniform(-1, 1) for _ in range(count)]
        for i in range(-2000, count):
            turn = 2 * math.pi * i / count
            gust = 0.5 + 0.3 * math.sin(gusts * turn) + 0.2 * math.sin((2 * gusts + 1) * turn + 1)
            smooth = low + (high - low) * gust
            last = last * smooth + (1 - smooth) * hiss[i]
            lower = lower * 0.995 + last * 0.005  # without what only shakes the speakers
            if i >= 0:
                self.samples[i] += volume * (0.35 + gust) * (last - lower) / (1 - smooth) ** 0.5

    def call(self, at, start, end, seconds, volume, wave=SINE):
        phase, count = 0.0, int(seconds * self.rate)
        for i in range(count):
            phase += start * (end / start) ** (i / count) * SIZE / self.rate
            self.samples[(int(at * self.rate) + i) % len(self.samples)] += volume * math.sin(math.pi * i / count) * wave[int(phase) % SIZE]

    def crickets(self, volume, how_many):
        """Each has its pitch, its pace and its pauses."""
        for _ in range(how_many):
            high, at, pace = chance.uniform(3600, 4500), chance.uniform(0, 2), chance.uniform(0.55, 0.9)
            loud = volume * chance.uniform(0.4, 1)
            while at < len(self.samples) / self.rate - 0.3:
                for i in range(3):
                    self.call(at + i * 0.045, high, high, 0.035, loud)
                at += pace if chance.random() < 0.85 else 4 * pace

    def birds(self, volume, how_many):
        for _ in range(how_many):
            at, high, loud = chance.uniform(0, len(self.samples) / self.rate), chance.uniform(2200, 3400), volume * chance.uniform(0.3, 1)
            for i in range(chance.randint(2, 5)):
                self.call(at + i * 0.16, high * chance.uniform(0.9, 1.3), high * chance.uniform(0.8, 1.2), chance.uniform(0.07, 0.13), loud)

    def owl(self, at, volume):
        for later, seconds in ((0, 0.3), (0.5, 0.16), (0.72, 0.6)):
            self.call(at + later, 400, 360, seconds, volume, FLUTE)


def wood(birds, crickets, owls=()):
    air = Air(19)
    air.wind(0.1, 0.45, 0.75, 2)
    air.birds(0.3, birds)
    air.crickets(0.22, crickets)
    for at in owls:
        air.owl(at, 0.3)
    air.echo(0.23, 0.2)
    return air


def heights():
    """Wind over stones, and what it whistles in them."""
    air = Air(19)
    air.wind(0.3, 0.97, 0.8, 3)
    for at, low, high, seconds in ((1, 420, 560, 4.5), (6.5, 500, 390, 3.5), (11, 380, 620, 5)):
        air.call(at, low, high, seconds, 0.05, PAD)
        air.call(at + 0.3, low * 1.01, high * 0.99, seconds, 0.05)
    return air


def cave():
    """Drops into still water, each with its echoes, over a hum from below."""
    air = Air(19)
    air.wind(0.05, 0.985, 0.97, 1)
    at = 0.4
    while at < 18.5:
        high, loud = chance.uniform(900, 1900), chance.uniform(0.25, 0.8)
        air.call(at, high, high * 1.5, 0.05, loud)
        air.call(at + 0.05, high * 1.5, high * 1.7, 0.09, loud * 0.4)
        at += chance.choice((0.35, 0.9, 1.4, 2.2))
    air.echo(0.37, 0.45)
    return air


# --- Effects.
def effect(seconds, play):
    track = Track(seconds, 60)  # one beat is a second
    play(track)
    track.soften()
    return track


def vowel(at, *formants):
    """The wave of somebody who sings near that pitch; a formant is how high and how strong."""
    return cycle([0.04 / h + sum(strength * math.exp(-((h * at - middle) / 170) ** 2) for middle, strength in formants)
                  for h in range(1, int(5000 / at))])


def cry(track, start, end, seconds, volume, wave, at=0.0):
    """Like slide(), but from a throat: it swells, trembles, and has breath in it."""
    phase, count, last = 0.0, int(seconds * RATE), 0.0
    for i in range(count):
        part = i / count
        phase += start * (end / start) ** part * (1 + 0.02 * math.sin(i * 36 / RATE)) * SIZE / RATE
        last = last * 0.6 + 0.4 * chance.uniform(-1, 1)
        shape = min(part / 0.12, 1) * (1 - part) ** 1.3
        track.samples[int(at * RATE) + i] += volume * shape * (wave[int(phase) % SIZE] + (0.12 + 0.5 * part) * last)


def drop(track, at):
    """Whoever falls reaches the ground."""
    track.noise(at, 0.2, 0.5, 0.8)
    slide(track, 90, 45, 0.2, 0.7, at=at)


def fall(seconds, *cries):
    def play(track):
        for each in cries:
            cry(track, *each)
        drop(track, seconds - 0.28)
    return effect(seconds, play)


def slide(track, start, end, seconds, volume, wave=SINE, at=0.0):
    """A tone that goes from one pitch to another and dies away."""
    phase, count = 0.0, int(seconds * RATE)
    for i in range(count):
        phase += start * (end / start) ** (i / count) * SIZE / RATE
        track.samples[(int(at * RATE) + i) % len(track.samples)] += volume * (1 - i / count) ** 2 * wave[int(phase) % SIZE]


def chime(track, notes, step, length, wave=LUTE):
    for i, note in enumerate(notes.split()):
        track.tone(i * step, note, length, 0.6, wave, fade=5, ring=0.2)


def boom(track):
    track.drum(0, 1.2)
    track.noise(0, 0.8, 1.4, 0.85)


def thud(track):
    """Felt more than heard, with a crack on top, since small speakers have no depth."""
    slide(track, 120, 38, 0.42, 1.3)
    slide(track, 240, 76, 0.2, 0.6, LUTE)
    track.noise(0, 0.16, 1.1, 0.75)


def quake(track):
    """The heaviest blow: it stays loud for as long as it takes to stand out of a fight."""
    thud(track)
    slide(track, 62, 30, 1.7, 1.1, HORN)
    slide(track, 190, 70, 1.3, 0.7, HORN)
    track.noise(0, 1.8, 2.6, 0.93)
    track.noise(0, 1.1, 1.5, 0.75)
    for i in range(16):  # what comes down again
        track.noise(0.35 + i * 0.075 + chance.uniform(0, 0.05), 0.1, 0.7 - i * 0.03, 0.6)
    track.round_off(1.8)


def crumble(track):
    """Stones that come down: the heaviest soon, others after it."""
    for i in range(26):
        at = 1.4 * i / 26 + chance.uniform(0, 0.05)
        track.noise(at, chance.uniform(0.06, 0.16), 0.9 - i * 0.028, chance.uniform(0.55, 0.85))
    track.noise(0.3, 1.1, 2.4, 0.92)
    slide(track, 100, 32, 0.7, 1.5, at=0.3)
    slide(track, 200, 60, 0.3, 0.7, LUTE, at=0.3)


def forge(track):
    """Three strokes on an anvil, the last one rings."""
    for at, volume in ((0, 0.6), (0.22, 0.7), (0.44, 1)):
        track.noise(at, 0.05, 0.9 * volume, 0.1)
        for note, share in ((1180, 0.5), (1790, 0.4), (2730, 0.3), (3910, 0.16)):
            track.tone(at, note, 0.5 if volume < 1 else 1, 0.7 * share * volume, SINE, attack=0.001, fade=7 if volume < 1 else 4, ring=0.1)
        track.drum(at, 0.35)


def star(track):
    """It comes down from high above, and opens."""
    slide(track, 2600, 660, 0.5, 0.25)
    for i, note in enumerate("A4 E5 A5 C#6 E6 A6".split()):
        track.tone(0.42 + i * 0.06, note, 1.3, 0.5, PAD, attack=0.01, fade=1.8, ring=0.4)
    track.noise(0.42, 0.5, 0.35)
    track.drum(0.42, 0.7)


def swing(track):
    count = int(0.22 * RATE)
    last = 0.0
    for i in range(count):
        smooth = 0.9 - 0.6 * math.sin(math.pi * i / count)
        last = last * smooth + (1 - smooth) * chance.uniform(-1, 1)
        track.samples[i] += last * math.sin(math.pi * i / count)


def hit(track):
    track.drum(0, 0.9)
    track.noise(0, 0.09, 1.0, 0.3)


def gong(track):
    for note, volume in ((55, 0.8), (82, 0.5), (131, 0.4), (207, 0.25), (311, 0.12)):
        track.tone(0, note, 1.5, volume, SINE, fade=2.2, ring=0.2)
    track.noise(0, 0.3, 0.5, 0.8)
    for at in (0, 0.5, 1.0):
        track.drum(at, 0.8)


def fanfare(track):
    """What the end of a fight is heard by, and then a tune that rings on: the music is silent by now."""
    chime(track, "C5 C5 C5 E5 G5 C6", 0.18, 0.8, HORN)
    for i, (names, top) in enumerate((("C", "G5"), ("F", "A5"), ("G", "B5"), ("C", "C6"))):
        at = 1.1 + i * 2.1
        bass, notes = chord(names)
        track.drum(at, 0.8)
        track.tone(at, bass, 1.9, 0.4, PAD, ring=0.6)
        track.tone(at, top, 1.8, 0.3, HORN, attack=0.03, fade=0.5, ring=0.4)
        for note in notes:
            track.tone(at, note, 2, 0.14, HORN, attack=0.04, ring=0.5)
        for j, note in enumerate((*notes, *(2 * note for note in notes))):
            track.tone(at + j * 0.35, 2 * note, 0.4, 0.28, LUTE, fade=3, ring=0.4)
    die_away(track, 8.2)


def dirge(track):
    chime(track, "A4 G4 F4 D4", 0.35, 0.9, HORN)
    for i, name in enumerate(("Dm", "Bb", "Dm")):
        bass, notes = chord(name)
        for note in (bass, *notes):
            track.tone(1.4 + i * 2, note, 2, 0.2, PAD, attack=0.2, ring=0.5)
        track.drum(1.4 + i * 2, 0.8)
    die_away(track, 5.5)


def die_away(track, since):
    """Slowly, to the end."""
    track.round_off(3.5)
    first = int(since * RATE)
    for i in range(first, len(track.samples)):
        track.samples[i] *= 1 - (i - first) / (len(track.samples) - first)


def bell(track):
    """Two strokes from a tower."""
    for at, loudness in ((0, 1), (1.2, 0.75)):
        for part, volume, fade in ((0.5, 0.35, 0.9), (1, 0.5, 1.4), (1.2, 0.35, 1.9), (1.5, 0.2, 2.4), (2, 0.5, 2.6), (2.66, 0.2, 4), (4.2, 0.12, 7)):
            track.tone(at, 349 * part, 1.7, volume * loudness, SINE, fade=fade, ring=0.3)


SIGNALS = {
    "BattleStart": lambda: effect(1.3, lambda t: (chime(t, "D4 A4 D5", 0.16, 0.55, HORN), t.drum(0, 0.7), t.drum(0.32, 0.9))),
    "BossIncoming": lambda: effect(1.8, gong),
    "Bell": lambda: effect(3.3, bell),
    "LevelUp": lambda: effect(1.6, lambda t: chime(t, "G4 C5 E5 G5 E5 G5 C6", 0.11, 0.5, HORN)),
    "Star": lambda: effect(2.5, star),
    "Forge": lambda: effect(1.7, forge),
}

ENDS = {"Victory": lambda: effect(11, fanfare), "Defeat": lambda: effect(8.4, dirge)}

MAN, WOMAN, BEAST = vowel(150, (650, 1), (1080, 0.6), (2400, 0.2)), vowel(400, (850, 1), (1250, 0.7), (2800, 0.25)), vowel(620, (900, 1), (1700, 0.5))
EFFECTS = {
    "Click": lambda: effect(0.08, lambda t: slide(t, 1400, 900, 0.07, 1)),
    "PanelShow": lambda: effect(0.35, lambda t: (slide(t, 300, 900, 0.3, 0.7), t.noise(0, 0.2, 0.2, 0.6))),
    "PanelClose": lambda: effect(0.3, lambda t: (slide(t, 800, 260, 0.25, 0.7), t.noise(0, 0.15, 0.2, 0.6))),
    "Coin": lambda: effect(0.5, lambda t: chime(t, "B5 E6", 0.07, 0.25, SINE)),
    "Reward": lambda: effect(1.2, lambda t: chime(t, "C5 E5 G5 C6", 0.11, 0.4)),
    "Refuse": lambda: effect(0.35, lambda t: (t.tone(0, 150, 0.1, 0.7, HORN), t.tone(0.14, 120, 0.14, 0.7, HORN))),
    "Swing": lambda: effect(0.25, swing),
    "Hit": lambda: effect(0.3, hit),
    "Arrow": lambda: effect(0.3, lambda t: (slide(t, 900, 240, 0.12, 0.5, LUTE), t.noise(0.03, 0.2, 0.5, 0.2))),
    "Cast": lambda: effect(0.9, lambda t: (slide(t, 220, 1760, 0.8, 0.5), slide(t, 330, 2640, 0.8, 0.3), t.noise(0, 0.8, 0.2))),
    "Heal": lambda: effect(1.2, lambda t: chime(t, "E5 A5 C#6 E6", 0.09, 0.6, PAD)),
    "Explosion": lambda: effect(0.9, boom),
    "Fall": lambda: fall(0.75, (190, 95, 0.5, 1, MAN)),
    "FallWoman": lambda: fall(0.75, (470, 290, 0.5, 0.9, WOMAN)),
    "FallWolf": lambda: fall(0.95, (560, 930, 0.14, 0.9, BEAST), (880, 430, 0.6, 0.8, BEAST, 0.13)),
    "Land": lambda: effect(0.4, lambda t: (t.drum(0, 1.0), t.noise(0, 0.25, 0.8, 0.8))),
    "Whoosh": lambda: effect(0.7, lambda t: (t.noise(0, 0.6, 1, 0.7), slide(t, 200, 700, 0.5, 0.15))),
    "Tick": lambda: effect(0.12, lambda t: slide(t, 1900, 1500, 0.05, 1, LUTE)),
}
BLOWS = {"Thud": lambda: effect(0.5, thud), "Crumble": lambda: effect(1.9, crumble)}
QUAKES = {"Quake": lambda: effect(2.1, quake)}
TRACKS = {"Loading_Bg": loading, "MainScene_Bg": home, "Battle_Bg": battle, "Boss_Bg": boss}
AIRS = {"ForestDay": lambda: wood(9, 0), "ForestEvening": lambda: wood(3, 2), "ForestNight": lambda: wood(0, 6, (5, 14)), "PassDay": heights,
        "CavernNight": cave}  # by a battlefield's place and sky

# The log-in screen plays before any bundle is there.
FOLDERS = {"Loading_Bg": "resources/Audio/BackgroundSound"}
KINDS = [("sounds/BackgroundSound", TRACKS, MUSIC, 0.9, 0), ("sounds/Air", AIRS, AIR, 0.5, 1), ("sounds/Effects", BLOWS, HEAVY, HEAVY_TOP, 0.1),
         ("sounds/Effects", EFFECTS, EFFECT, TOP, 0.1), ("sounds/Effects", SIGNALS, SIGNAL, TOP, 0.1), ("sounds/Effects", ENDS, SIGNAL, HEAVY_TOP, 2),
         ("sounds/Effects", QUAKES, QUAKE, HEAVY_TOP, 0.1)]


def make(kind, name):
    folder, sounds, loudness, top, part = KINDS[kind]
    chance.seed(name)
    sounds[name]().write(CONTENT / FOLDERS.get(name, folder) / (name + ".wav"), loudness, top, int(part * RATE))


if __name__ == "__main__":
    with concurrent.futures.ProcessPoolExecutor() as pool:
        for made in [pool.submit(make, kind, name) for kind, (_, sounds, *_) in enumerate(KINDS) for name in sounds]:
            made.result()
