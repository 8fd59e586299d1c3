#!/usr/bin/env python3
"""Makes the sample content's music and effects."""
import math
import random
import struct

from theme import CONTENT

RATE = 22050
SIZE = 2048  # of the tables of one wave

# How loud music is throughout, and the loudest tenth of a second of an effect, as a share of full scale. The game plays music
# at half its volume, and several effects at once: together they stay clear of the top. Voices, where a game has them, belong
# at 0.25, above both.
MUSIC, EFFECT, SIGNAL, HEAVY = 0.18, 0.14, 0.2, 0.24
TOP = 0.55  # no single sample of an effect is above it
HEAVY_TOP = 0.75
chance = random.Random(7)


def cycle(harmonics):
    """One wave as a table, from the strength of each harmonic."""
    wave = [sum(s * math.sin(2 * math.pi * (h + 1) * i / SIZE) for h, s in enumerate(harmonics)) for i in range(SIZE)]
    top = max(map(abs, wave))
    return [value / top for value in wave]


SINE = cycle([1])
LUTE = cycle([1, 0.5, 0.35, 0.18, 0.12, 0.05])
PAD = cycle([1, 0.25, 0.12, 0.06])
HORN = cycle([1, 0.8, 0.6, 0.45, 0.3, 0.2, 0.1])


def pitch(note):
    """Of "A4", "C#3"."""
    step = {"C": 0, "D": 2, "E": 4, "F": 5, "G": 7, "A": 9, "B": 11}[note[0]] + ("#" in note) - ("b" in note)
    return 440 * 2 ** ((step - 9) / 12 + int(note[-1]) - 4)


class Track:
    """A loop: what sounds on beyond the end is heard at the start, so that no seam shows."""

    def __init__(self, beats, tempo):
        self.beat = RATE * 60 / tempo
        self.samples = [0.0] * int(beats * self.beat)

    def tone(self, at, note, length, volume, wave=SINE, attack=0.005, fade=0.0, ring=0.15):
        """`fade` is how fast it dies away by itself (per second), `ring` how long it sounds on after its length."""
        samples, end = self.samples, len(self.samples)
        start, held = int(at * self.beat), int(length * self.beat)
        step = (note if isinstance(note, (int, float)) else pitch(note)) * SIZE / RATE
        rising, falling, phase, level = int(attack * RATE) + 1, int(ring * RATE) + 1, chance.random() * SIZE, 1.0
        dying = math.exp(-fade / RATE)
        for i in range(held + falling):
            level *= dying
            shape = level * min(i / rising, 1.0) * (1.0 if i < held else 1 - (i - held) / falling)
            samples[(start + i) % end] += volume * shape * wave[int(phase) % SIZE]
            phase += step

    def noise(self, at, seconds, volume, smooth=0.0):
        """A hiss; the smoother, the duller."""
        start, count, last = int(at * self.beat), int(seconds * RATE), 0.0
        for i in range(count):
            last = last * smooth + (1 - smooth) * chance.uniform(-1, 1)
            self.samples[(start + i) % len(self.samples)] += volume * last * (1 - i / count) ** 3

    def drum(self, at, volume):
        """A tone that falls quickly."""
        start, phase = int(at * self.beat), 0.0
        for i in range(int(0.22 * RATE)):
            phase += (45 + 90 * math.exp(-i / (0.03 * RATE))) * SIZE / RATE
            shape = math.exp(-i / (0.07 * RATE))
            self.samples[(start + i) % len(self.samples)] += volume * shape * SINE[int(phase) % SIZE]

    def echo(self, seconds, share):
        """Two turns around the loop, after which the echo of the end has reached the start."""
        delay = int(seconds * RATE)
        dry, wet = self.samples, [0.0] * len(self.samples)
        for _ in range(2):
            for i, value in enumerate(dry):
                wet[i] = value + share * wet[i - delay]
        self.samples = wet

    def soften(self):
        """Without a jump at either end, which would click."""
        count = int(0.004 * RATE)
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
        header = struct.pack("<4sI8sIHHIIHH4sI", b"RIFF", len(data) + 36 + len(data) % 2, b"WAVEfmt ", 16, 7, 1, RATE, RATE,
                             1, 8, b"data", len(data))
        path.parent.mkdir(parents=True, exist_ok=True)
        path.write_bytes(header + data + b"\0" * (len(data) % 2))


def mu_law(sample):
    sign = 0x80 if sample < 0 else 0
    size = min(abs(sample), 32635) + 132
    exponent = size.bit_length() - 8
    return ~(sign | exponent << 4 | size >> exponent + 3 & 0x0F) & 0xFF


def loading():
    """Slow chords with a harp: the log-in and the loading screen."""
    track = Track(16, 66)
    chords = [("A2", "A3 C4 E4 A4 E4 C4"), ("F2", "A3 C4 F4 A4 F4 C4"), ("C3", "G3 C4 E4 G4 E4 C4"),
              ("G2", "G3 B3 D4 G4 D4 B3")]
    for bar, (bass, notes) in enumerate(chords):
        notes = notes.split()
        track.tone(bar * 4, bass, 3.8, 0.5, PAD, attack=0.4, ring=0.8)
        for note in notes[:3]:
            track.tone(bar * 4, note, 3.7, 0.16, PAD, attack=0.9, ring=1.2)
        for i in range(8):
            track.tone(bar * 4 + i / 2, notes[i % 6], 0.45, 0.3, LUTE, fade=3, ring=0.5)
    track.echo(0.41, 0.35)
    return track


def home():
    """A lute over a light bass: the main scene."""
    track = Track(32, 104)
    melody = ("E4:1 G4:1 A4:2 G4:1 E4:1 D4:2 C4:1 D4:1 E4:1 G4:1 D4:4 "
              "E4:1 G4:1 A4:2 C5:1 A4:1 G4:2 E4:1 D4:1 C4:1 D4:1 C4:4")
    at = 0
    for part in melody.split():
        note, beats = part.split(":")
        track.tone(at, note, int(beats) * 0.9, 0.55, LUTE, fade=2.2, ring=0.3)
        at += int(beats)
    chords = ["C3 E3 G3", "A2 E3 C4", "F2 C3 A3", "G2 D3 B3", "C3 E3 G3", "A2 E3 C4", "F2 G2 D3", "C3 E3 G3"]
    for bar, chord in enumerate(chords):
        notes = chord.split()
        track.tone(bar * 4, notes[0], 1.8, 0.5, SINE, ring=0.2)
        track.tone(bar * 4 + 2, notes[0], 1.8, 0.35, SINE, ring=0.2)
        for i in range(4):
            track.tone(bar * 4 + i + 0.5, notes[1 + i % 2], 0.4, 0.2, LUTE, fade=5)
        for note in notes:
            track.tone(bar * 4, note, 3.7, 0.1, PAD, attack=0.3, ring=0.5)
        track.noise(bar * 4 + 1, 0.06, 0.12)
        track.noise(bar * 4 + 3, 0.06, 0.12)
    track.echo(0.29, 0.25)
    return track


def battle(tempo, chords, lead):
    """Drums and a driving bass under a horn."""
    track = Track(4 * len(chords), tempo)
    for bar, (bass, notes) in enumerate(chords):
        for i in range(8):
            track.tone(bar * 4 + i / 2, bass, 0.3, 0.4 if i % 4 else 0.55, LUTE, fade=6, ring=0.05)
            track.noise(bar * 4 + i / 2, 0.04, 0.1 if i % 2 else 0.16)
        for beat in (0, 1.5, 2):
            track.drum(bar * 4 + beat, 1.0)
        for beat in (1, 3):
            track.noise(bar * 4 + beat, 0.16, 0.55, 0.4)
        for note in notes.split():
            track.tone(bar * 4, note, 3.6, 0.12, PAD, attack=0.05, ring=0.2)
    at = 0
    for part in lead.split():
        note, beats = part.split(":")
        if note != "-":
            track.tone(at, note, float(beats) * 0.85, 0.32, HORN, attack=0.03, ring=0.12)
        at += float(beats)
    track.echo(0.18, 0.2)
    return track


def effect(seconds, play):
    track = Track(seconds, 60)  # one beat is a second
    play(track)
    track.soften()
    return track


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
    thud(track)
    slide(track, 62, 30, 1.7, 1.1, HORN)
    track.noise(0, 1.8, 2.6, 0.93)
    for i in range(16):  # what comes down again
        track.noise(0.35 + i * 0.075 + chance.uniform(0, 0.05), 0.1, 0.7 - i * 0.03, 0.6)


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


SIGNALS = {
    "BattleStart": effect(1.3, lambda t: (chime(t, "D4 A4 D5", 0.16, 0.55, HORN), t.drum(0, 0.7), t.drum(0.32, 0.9))),
    "BossIncoming": effect(1.8, gong),
    "Victory": effect(2.4, lambda t: chime(t, "C5 C5 C5 E5 G5 C6", 0.18, 0.8, HORN)),
    "Defeat": effect(2.4, lambda t: chime(t, "A4 G4 F4 D4", 0.35, 0.9, HORN)),
    "LevelUp": effect(1.6, lambda t: chime(t, "G4 C5 E5 G5 E5 G5 C6", 0.11, 0.5, HORN)),
}

EFFECTS = {
    "Click": effect(0.08, lambda t: slide(t, 1400, 900, 0.07, 1)),
    "PanelShow": effect(0.35, lambda t: (slide(t, 300, 900, 0.3, 0.7), t.noise(0, 0.2, 0.2, 0.6))),
    "PanelClose": effect(0.3, lambda t: (slide(t, 800, 260, 0.25, 0.7), t.noise(0, 0.15, 0.2, 0.6))),
    "Coin": effect(0.5, lambda t: chime(t, "B5 E6", 0.07, 0.25, SINE)),
    "Reward": effect(1.2, lambda t: chime(t, "C5 E5 G5 C6", 0.11, 0.4)),
    "Refuse": effect(0.35, lambda t: (t.tone(0, 150, 0.1, 0.7, HORN), t.tone(0.14, 120, 0.14, 0.7, HORN))),
    "Swing": effect(0.25, swing),
    "Hit": effect(0.3, hit),
    "Arrow": effect(0.3, lambda t: (slide(t, 900, 240, 0.12, 0.5, LUTE), t.noise(0.03, 0.2, 0.5, 0.2))),
    "Cast": effect(0.9, lambda t: (slide(t, 220, 1760, 0.8, 0.5), slide(t, 330, 2640, 0.8, 0.3), t.noise(0, 0.8, 0.2))),
    "Heal": effect(1.2, lambda t: chime(t, "E5 A5 C#6 E6", 0.09, 0.6, PAD)),
    "Explosion": effect(0.9, boom),
    "Fall": effect(0.6, lambda t: (slide(t, 260, 90, 0.35, 0.5, PAD), t.noise(0.3, 0.2, 0.6, 0.8), slide(t, 80, 45, 0.2, 0.8, at=0.3))),
    "Land": effect(0.4, lambda t: (t.drum(0, 1.0), t.noise(0, 0.25, 0.8, 0.8))),
    "Whoosh": effect(0.7, lambda t: (t.noise(0, 0.6, 1, 0.7), slide(t, 200, 700, 0.5, 0.15))),
    "Tick": effect(0.12, lambda t: slide(t, 1900, 1500, 0.05, 1, LUTE)),
}

TRACKS = {
    "Loading_Bg": loading(),
    "MainScene_Bg": home(),
    "Battle_Bg": battle(138, [("D2", "D3 F3 A3"), ("D2", "D3 F3 A3"), ("Bb1", "D3 F3 Bb3"), ("C2", "E3 G3 C4")] * 2,
                        "D4:1.5 F4:.5 A4:2 G4:1 F4:1 E4:1 D4:1 F4:2 D4:2 E4:2 C4:2 "
                        "D4:1.5 F4:.5 A4:2 C5:1 A4:1 G4:1 F4:1 Bb4:2 A4:2 G4:4"),
    "Boss_Bg": battle(152, [("E2", "E3 G3 B3"), ("F2", "F3 A3 C4"), ("E2", "E3 G3 B3"), ("D2", "D3 F3 A3")] * 2,
                      "E4:2 -:1 F4:1 C5:2 A4:2 B4:2 G4:2 A4:1 F4:1 D4:2 E4:2 -:1 G4:1 C5:1 B4:1 A4:2 G4:2 B4:2 F4:2 D4:2"),
}

# After all others: each sound takes its chance where the one before it has left off.
BLOWS = {"Thud": effect(0.5, thud), "Quake": effect(2.1, quake), "Crumble": effect(1.9, crumble)}
SIGNALS |= {"Star": effect(2.5, star), "Forge": effect(1.7, forge)}

if __name__ == "__main__":
    for name, sound in TRACKS.items():
        # The log-in screen plays before any bundle is there.
        folder = "resources/Audio" if name == "Loading_Bg" else "sounds"
        sound.write(CONTENT / folder / "BackgroundSound" / (name + ".wav"), MUSIC, 0.9)
    for loudness, top, sounds in ((EFFECT, TOP, EFFECTS), (SIGNAL, TOP, SIGNALS), (HEAVY, HEAVY_TOP, BLOWS)):
        for name, sound in sounds.items():
            sound.write(CONTENT / "sounds/Effects" / (name + ".wav"), loudness, top, RATE // 10)
