"""Makes the music: python3 music.py [garage harbour desert night sunset pursuit]

A small synthesiser and a sequencer. A bar has sixteen steps. What rings past the end of a piece goes on at its
beginning, echoes too, so that it loops without a gap.

Patterns are texts of sixteen letters: "." is a rest, "x" a hit, "o" a soft one. Tunes are lists of (step, note, length
in steps); notes are degrees of the piece's scale, from 0, which may go below and above one octave.
"""
import functools
import sys

import numpy as np
from scipy.signal import butter, lfilter, sosfilt

from sounds import RATE, band, save, seconds, shaped, sweep

# ---------------------------------------------------------------------- instruments: (frequency, seconds) -> mono


def gate(t, length, attack=0.004, release=0.03):
    return np.minimum(t / attack, 1) * np.clip((length + release - t) / release, 0, 1)


def low(signal, cutoff, order=2):
    return sosfilt(butter(order, min(cutoff, 20000), fs=RATE, output="sos"), signal)


def high(signal, cutoff, order=2):
    return sosfilt(butter(order, cutoff, "high", fs=RATE, output="sos"), signal)


def saw(pitch, t, phase=0.0):
    """Without the harmonics that would fold back."""
    place, step = (pitch * t + phase) % 1, pitch / RATE
    rising, falling = place / step, (place - 1) / step
    corner = np.where(place < step, 2 * rising - rising**2 - 1, 0) + np.where(
        place > 1 - step, falling**2 + 2 * falling + 1, 0
    )
    return 2 * place - 1 - corner


def square(pitch, t):
    return saw(pitch, t) - saw(pitch, t, 0.5)


@functools.cache
def string(pitch, length, softness=0.5, ring=0.996):
    """A plucked string: noise that runs round a loop as long as its pitch."""
    t = seconds(length + 0.3)
    delay = RATE / pitch - 0.5
    whole, part = int(delay), delay % 1
    loop = np.zeros(whole + 3)
    loop[0] = 1
    loop[whole : whole + 3] = -ring * np.array([(1 - part) * 0.5, 0.5, part * 0.5])
    pluck = np.zeros(len(t))
    pluck[:whole] = np.random.default_rng(int(pitch)).uniform(-1, 1, whole)
    pluck = low(pluck, 1200 + 7000 * (1 - softness), 1)
    out = lfilter([1], loop, pluck) * gate(t, length, 0.001, 0.25)
    return out / np.abs(out).max()


@functools.cache
def piano(pitch, length):
    """An electric one: a tine that rings clearly over a soft tone."""
    t = seconds(length + 0.4)
    tine = (0.35 + 1.5 * np.exp(-t / 0.3)) * np.sin(2 * np.pi * pitch * t)
    tone = np.sin(2 * np.pi * pitch * t + tine) * np.exp(-t / 1.8)
    bell = np.sin(2 * np.pi * pitch * 7.01 * t) * np.exp(-t / 0.12) * 0.14
    return (tone + bell) * gate(t, length, 0.003, 0.3)


@functools.cache
def pad(pitch, length, cutoff=2400):
    t = seconds(length + 0.9)
    out = sum(saw(pitch * 2 ** (cents / 1200), t, cents * 0.37 % 1) for cents in (-11, -4, 3, 9))
    return low(out, cutoff) * gate(t, length, 0.5, 0.9) / 4


@functools.cache
def bass(pitch, length, drive=1.0):
    """A bright start that closes at once, over a plain low tone."""
    t = seconds(length + 0.05)
    tone = saw(pitch, t)
    bright = np.exp(-t / 0.09)
    mixed = low(tone, 260) * (1 - bright) + low(tone, 1500) * bright + 0.8 * np.sin(2 * np.pi * pitch * t)
    return np.tanh(mixed * drive) * gate(t, length)


@functools.cache
def growl(pitch, length):
    """Two low tones that rub against each other."""
    t = seconds(length + 0.06)
    rub = saw(pitch * 0.994, t) + saw(pitch * 1.006, t, 0.4)
    return np.tanh(low(rub, 620) * 0.9 + np.sin(2 * np.pi * pitch * t)) * gate(t, length, 0.01, 0.06)


@functools.cache
def pluck(pitch, length):
    """Opens and closes at once, as short notes of old synthesisers do."""
    t = seconds(length + 0.25)
    tone = saw(pitch, t) + saw(pitch * 1.004, t, 0.3)
    bright = np.exp(-t / 0.07)
    return (low(tone, 900) * (1 - bright) + low(tone, 4200) * bright) * np.exp(-t / 0.22) * gate(t, length, 0.002, 0.25) / 2


@functools.cache
def lead(pitch, length):
    """A voice over all others, which trembles once it stands."""
    t = seconds(length + 0.12)
    trembling = 1 + 0.005 * np.sin(2 * np.pi * 5.6 * t) * np.clip((t - 0.25) / 0.4, 0, 1)
    place = np.cumsum(pitch * trembling) / RATE
    tone = sum(np.sin(2 * np.pi * k * place) / k for k in range(1, 9)) + 0.5 * np.sin(2 * np.pi * 1.003 * place)
    return low(tone, 3600) * gate(t, length, 0.015, 0.12) * 0.5


@functools.cache
def boom(pitch, length):
    """The deep drum whose tail is the bass."""
    t = seconds(length + 0.08)
    body = np.sin(sweep(pitch * (1 + 3 * np.exp(-t / 0.018))))
    return low(np.tanh(body * 2.6), 1900, 1) * np.exp(-t / 0.9) * gate(t, length, 0.001, 0.08)


@functools.cache
def cowbell(pitch, length):
    t = seconds(0.42)
    metal = square(pitch, t) + 0.5 * square(pitch * 1.4815, t)
    ring = 0.65 * np.exp(-t / 0.025) + 0.35 * np.exp(-t / min(0.13, 0.05 + length * 0.5))
    return low(high(metal, pitch * 0.9), 6500) * ring * gate(t, 0.38, 0.001) * 0.7


@functools.cache
def reed(pitch, length):
    """A nasal pipe whose tone trembles once it stands."""
    t = seconds(length + 0.08)
    trembling = 1 + 0.007 * np.sin(2 * np.pi * 5.3 * t) * np.clip((t - 0.18) / 0.3, 0, 1)
    phase = np.cumsum(pitch * trembling) / RATE
    tone = sum(np.sin(2 * np.pi * phase * k) * gain for k, gain in enumerate((0.6, 1, 0.75, 0.45, 0.3, 0.12, 0.08), 1))
    return low(tone, 4500) * gate(t, length, 0.05, 0.08) * 0.35


# --------------------------------------------------------------------------------------------------------- drums


def noise(length, seed):
    return np.random.default_rng(seed).standard_normal(int(length * RATE)) * 0.4


def skin(pitches, time, hit, length=0.4, seed=5):
    t = seconds(length)
    tones = sum(
        np.sin(2 * np.pi * f * t * (1 + 0.04 * np.exp(-t / 0.02))) * g * np.exp(-t / (time * d)) for f, g, d in pitches
    )
    return tones + low(noise(length, seed), 5200) * np.exp(-t / 0.006) * hit


@functools.cache
def drum(kind):
    t = seconds(0.5)
    if kind == "kick":
        click = high(noise(0.5, 1), 2000) * np.exp(-t / 0.004) * 0.5
        return (np.tanh(np.sin(sweep(47 + 150 * np.exp(-t / 0.028))) * 1.6) * np.exp(-t / 0.14) + click) * gate(
            t, 0.4, 0.0005
        )
    if kind == "soft kick":
        return np.sin(sweep(50 + 80 * np.exp(-t / 0.03))) * np.exp(-t / 0.13) * gate(t, 0.4, 0.001)
    if kind == "clap":
        hands = sum(
            np.where(t >= at, np.exp(-(t - at) / time), 0) for at, time in ((0, 0.006), (0.011, 0.006), (0.022, 0.085))
        )
        return shaped(noise(0.5, 2), band(900, 5200)) * hands * 1.5
    if kind == "snare":
        return high(noise(0.5, 3), 1500) * np.exp(-t / 0.07) + np.sin(2 * np.pi * 190 * t) * np.exp(-t / 0.05) * 0.6
    if kind == "rim":
        return (np.sin(2 * np.pi * 1720 * t) + np.sin(2 * np.pi * 830 * t)) * np.exp(-t / 0.012) * 0.5
    if kind == "hat":
        return high(noise(0.5, 4), 7500, 4) * np.exp(-t / 0.022)
    if kind == "open hat":
        return high(noise(0.5, 6), 6800, 4) * np.exp(-t / 0.13) * gate(t, 0.3)
    if kind == "shaker":
        return shaped(noise(0.5, 7), band(5000, 11000)) * np.minimum(t / 0.02, 1) * np.exp(-t / 0.03)
    if kind == "dum":  # the darbuka's middle, its rim, and the other hand
        return skin(((98, 1, 1.3), (196, 0.35, 0.5), (310, 0.2, 0.3)), 0.11, 0.5)
    if kind == "tek":
        return skin(((790, 0.5, 0.5), (1290, 0.45, 0.4), (2350, 0.35, 0.3)), 0.05, 1.2, 0.2, 8)
    if kind == "ka":
        return skin(((640, 0.5, 0.4), (1120, 0.4, 0.3), (1900, 0.3, 0.2)), 0.045, 0.9, 0.2, 9)
    raise KeyError(kind)


# ----------------------------------------------------------------------------------------------------- sequencer


class Piece:
    """Collects notes on tracks, each in stereo, and mixes them."""

    def __init__(self, beats_a_minute, bars, scale, root):
        self.step = 60 / beats_a_minute / 4
        self.length = int(round(bars * 16 * self.step * RATE))
        self.bars, self.scale, self.root = bars, scale, root
        self.tracks = {}
        self.kicks = []
        self.hand = np.random.default_rng(1)  # nobody plays every note alike

    def pitch(self, degree):
        octave, step = divmod(degree, len(self.scale))
        return self.root * 2 ** (octave + self.scale[step] / 12)

    def add(self, track, sound, step, gain=1.0, side=0.0):
        """`side` goes from -1, left, to 1."""
        at = int(step * self.step * RATE) % self.length
        out = self.tracks.setdefault(track, np.zeros((self.length, 2)))
        gains = gain * np.sqrt([1 - side, 1 + side])
        while len(sound):
            piece = sound[: self.length - at]
            out[at : at + len(piece)] += piece[:, None] * gains
            sound, at = sound[len(piece) :], 0

    def drums(self, bars, patterns, gains=None, swing=0.0):
        for bar in bars:
            for kind, pattern in patterns.items():
                side = {"hat": 0.25, "open hat": 0.25, "shaker": -0.35, "tek": 0.2, "ka": -0.2}.get(kind, 0)
                for step, mark in enumerate(pattern[bar % (len(pattern) // 16) * 16 :][:16]):
                    if mark == ".":
                        continue
                    at = bar * 16 + step + swing * (step % 2)
                    loud = (1 if mark == "x" else 0.45) * self.hand.uniform(0.88, 1) * (gains or {}).get(kind, 1)
                    self.add("drums", drum(kind), at, loud, side)
                    if kind.endswith("kick"):
                        self.kicks.append(at)

    def tune(self, track, bars, notes, instrument, gain=1.0, side=0.0, octave=0, swing=0.0):
        """`notes` holds one list a bar, over and over."""
        for bar in bars:
            for step, degree, length in notes[(bar - bars[0]) % len(notes)]:
                pitch = self.pitch(degree) * 2**octave
                at = bar * 16 + step + swing * (step % 2) + self.hand.uniform(0, 0.03)
                self.add(track, instrument(pitch, length * self.step), at, gain * self.hand.uniform(0.85, 1), side)

    def chords(self, track, bars, chords, instrument, gain=1.0, length=16, spread=0.5):
        for bar in bars:
            chord = chords[(bar - bars[0]) % len(chords)]
            for i, degree in enumerate(chord):
                side = spread * (2 * i / max(len(chord) - 1, 1) - 1)
                self.add(track, instrument(self.pitch(degree), length * self.step), bar * 16, gain, side)

    # ---- Effects go round the whole piece ----

    def duck(self, track, depth=0.7, time=0.13):
        """Makes room for the kick."""
        fall = np.exp(-seconds(1.2) / time) * depth
        room = np.ones(self.length)
        for at in {round(kick % (self.bars * 16), 3) for kick in self.kicks}:
            places = (int(at * self.step * RATE) + np.arange(len(fall))) % self.length
            room[places] = np.minimum(room[places], 1 - fall)
        self.tracks[track] *= room[:, None]

    def echo(self, track, steps=3, share=0.35, times=4):
        """From side to side."""
        dry, wet = self.tracks[track], self.tracks[track]
        out = dry.copy()
        for i in range(1, times + 1):
            wet = np.roll(wet[:, ::-1], int(steps * self.step * RATE), axis=0) * share
            out += wet
        self.tracks[track] = out

    def room(self, track, share=0.25, time=0.9):
        t = seconds(time * 4)
        for channel in (0, 1):
            walls = np.random.default_rng(20 + channel).standard_normal(len(t)) * np.exp(-t / time)
            walls = high(low(walls, 5200, 1), 220) / np.sqrt(RATE * time / 2)
            dry = self.tracks[track][:, channel]
            wet = np.fft.irfft(np.fft.rfft(dry) * np.fft.rfft(walls, self.length), self.length)
            self.tracks[track][:, channel] = dry + wet * share

    def finish(self, name, gains):
        """All pieces are equally loud, and none is ever cut off."""
        mix = sum(self.tracks[track] * gain for track, gain in gains.items())
        mix = np.stack([shaped(side, band(32, 15500, 0.1)) for side in mix.T], axis=1)
        mix *= 0.2 / np.sqrt((mix**2).mean())
        save(f"music/{name}", np.tanh(mix * 1.15), peak=0.8, quality=1)


MAJOR = (0, 2, 4, 5, 7, 9, 11)
MINOR = (0, 2, 3, 5, 7, 8, 10)
DORIAN = (0, 2, 3, 5, 7, 9, 10)
HIJAZ = (0, 1, 4, 5, 7, 8, 10)


# -------------------------------------------------------------------------------------------------------- pieces


def garage():
    """Late, and the tools are put away."""
    piece = Piece(84, 32, DORIAN, 110 * 2 ** (5 / 12))  # D
    everywhere, second = range(32), range(8, 32)
    chords = [(0, 4, 6, 9, 11), (3, 5, 7, 9, 11), (6, 8, 10, 12, 15), (2, 4, 6, 8, 11)]
    rhythm = [[(0, 5), (6, 2), (10, 5)], [(0, 7), (10, 5)]]
    for bar in everywhere:
        for step, length in rhythm[bar % 2]:
            for i, degree in enumerate(chords[bar % 4]):
                sound = piano(piece.pitch(degree), length * piece.step)
                piece.add("piano", sound, bar * 16 + step + i * 0.05, piece.hand.uniform(0.7, 1), i * 0.2 - 0.4)
    piece.chords("pad", second, [(0, 4, 9), (3, 7, 12), (6, 10, 15), (2, 6, 11)], pad, 0.5)
    roots = [[(0, 0, 5), (7, 0, 2), (10, 4, 3), (14, 6, 2)], [(0, 3, 5), (7, 3, 2), (10, 7, 4)],
             [(0, 6, 5), (7, 6, 2), (10, 3, 3), (14, 4, 2)], [(0, 2, 6), (10, 4, 3), (14, 1, 2)]]  # fmt: skip
    piece.tune("bass", range(4, 32), roots, functools.partial(bass, drive=0.7), octave=-1, swing=0.2)
    melody = [
        [(4, 11, 2), (6, 13, 2), (8, 14, 6)], [(2, 13, 2), (4, 11, 3), (8, 9, 6)],
        [(4, 10, 2), (6, 11, 2), (8, 13, 4), (12, 11, 4)], [(0, 9, 8)],
        [(4, 11, 2), (6, 13, 2), (8, 16, 6)], [(0, 15, 2), (2, 14, 2), (4, 13, 3), (8, 11, 6)],
        [(2, 10, 2), (4, 11, 2), (6, 13, 2), (10, 10, 4)], [(0, 11, 10)],
    ]  # fmt: skip
    piece.tune("guitar", range(8, 16), melody, functools.partial(string, softness=0.75), 1, 0.25, swing=0.2)
    piece.tune("guitar", range(24, 32), melody, functools.partial(string, softness=0.75), 1, 0.25, swing=0.2)
    piece.drums(
        range(4, 32),
        {"soft kick": "x......x..x.....x......o.xx.....", "rim": "....x.......x...", "shaker": "o.x.o.x.o.x.o.xo"},
        {"shaker": 1.1, "rim": 0.7},
        swing=0.2,
    )
    piece.duck("pad", 0.35)
    piece.echo("guitar", 3, 0.38)
    for track, share in {"piano": 0.5, "guitar": 0.5, "pad": 0.6, "drums": 0.12}.items():
        piece.room(track, share)
    piece.finish("garage", {"piano": 0.15, "pad": 0.3, "bass": 0.62, "guitar": 1.0, "drums": 0.8})


def desert():
    """Darbuka, strings and a pipe over a machine that never gets tired."""
    piece = Piece(112, 48, HIJAZ, 110 * 2 ** (5 / 12))  # D
    tune = [
        [(0, 4, 2), (2, 4, 1), (3, 5, 1), (4, 4, 2), (6, 3, 2), (8, 2, 3), (11, 3, 1), (12, 4, 4)],
        [(0, 3, 2), (2, 2, 2), (4, 1, 2), (6, 2, 2), (8, 0, 6), (14, 1, 1), (15, 2, 1)],
        [(0, 4, 2), (2, 4, 1), (3, 5, 1), (4, 6, 2), (6, 7, 4), (10, 6, 1), (11, 5, 1), (12, 4, 4)],
        [(0, 5, 1), (1, 4, 1), (2, 3, 2), (4, 2, 2), (6, 1, 2), (8, 0, 8)],
    ]
    answer = [
        [(0, 7, 6), (6, 8, 1), (7, 7, 1), (8, 6, 4), (12, 7, 4)],
        [(0, 5, 3), (3, 6, 1), (4, 5, 2), (6, 4, 10)],
        [(0, 5, 4), (4, 6, 2), (6, 5, 2), (8, 4, 4), (12, 3, 2), (14, 2, 2)],
        [(0, 1, 3), (3, 2, 1), (4, 1, 2), (6, 0, 10)],
    ]
    first, strong, still, last = range(0, 8), range(8, 24), range(24, 32), range(32, 48)
    oud = functools.partial(string, softness=0.45)
    piece.tune("strings", first, tune, oud)
    piece.tune("strings", strong, tune, oud)
    piece.tune("strings", range(16, 24), tune, oud, 0.6, 0.4, octave=1)
    piece.tune("strings", last, tune, oud)
    piece.tune("pipe", still, answer, reed, 0.9, -0.15, octave=1)
    piece.tune("pipe", range(40, 48), answer, reed, 0.8, -0.15, octave=1)
    piece.chords(
        "pad", range(48), [(0, 4, 7), (0, 4, 7), (3, 5, 7, 10), (0, 4, 7)], functools.partial(pad, cutoff=900), 0.6
    )
    roots = [[(s, 0, 1.6) for s in (2, 6, 10, 14)], [(2, 0, 1.6), (6, 0, 1.6), (10, 0, 1.6), (12, 1, 1.5), (14, 2, 1.5)],
             [(s, 3, 1.6) for s in (2, 6, 10, 14)], [(2, 0, 1.6), (6, 0, 1.6), (10, -1, 1.6), (14, -1, 1.6)]]  # fmt: skip
    for bars in (strong, last):
        piece.tune("bass", bars, roots, functools.partial(bass, drive=1.3), octave=-1)
        piece.drums(
            bars,
            {"kick": "x...x...x...x...", "clap": "....x.......x...", "open hat": "..x...x...x...x."},
            {"open hat": 0.4, "clap": 0.5},
        )
    hands = {
        "dum": "x.......x.......x......xx.......",
        "tek": "..x...x...o.x...",
        "ka": "...o.o.o.....o.o...o.o.ox..o.ooo",
    }
    piece.drums(range(48), hands, {"tek": 0.8, "ka": 0.6, "dum": 1.1})
    piece.drums(range(4, 48), {"shaker": "o.xoo.xoo.xoo.xo"}, {"shaker": 0.45})
    piece.duck("bass", 0.8)
    piece.duck("pad", 0.6)
    piece.echo("strings", 3, 0.22, 3)
    piece.echo("pipe", 4, 0.3, 3)
    for track, share in {"strings": 0.35, "pipe": 0.6, "pad": 0.5, "drums": 0.14}.items():
        piece.room(track, share)
    piece.finish("desert", {"strings": 0.6, "pipe": 0.4, "pad": 0.3, "bass": 0.6, "drums": 0.55})


def night():
    """Cowbells and a deep drum, as drifters like it."""
    piece = Piece(126, 48, MINOR, 110 * 2 ** (3 / 12))  # C
    bells = [
        [(0, 7, 2), (2, 7, 1), (3, 9, 2), (5, 7, 1), (6, 11, 2), (8, 10, 2), (10, 9, 2), (12, 7, 2), (14, 6, 2)],
        [(0, 7, 2), (2, 7, 1), (3, 9, 2), (5, 7, 1), (6, 12, 2), (8, 11, 2), (10, 9, 2), (12, 10, 2), (14, 9, 2)],
        [(0, 5, 2), (2, 5, 1), (3, 7, 2), (5, 5, 1), (6, 9, 2), (8, 8, 2), (10, 7, 2), (12, 9, 2), (14, 8, 2)],
        [(0, 6, 2), (2, 6, 1), (3, 8, 2), (5, 6, 1), (6, 10, 2), (8, 9, 1), (9, 10, 1), (10, 9, 2), (12, 6, 4)],
    ]
    roots = [[(0, 0, 5), (6, 0, 3), (10, 0, 5)], [(0, 0, 5), (6, 0, 3), (10, 2, 3), (14, 1, 2)],
             [(0, -2, 5), (6, -2, 3), (10, -2, 5)], [(0, -1, 5), (6, -1, 3), (10, -1, 2), (12, 1, 3)]]  # fmt: skip
    chords = [(0, 4, 7, 9), (0, 4, 7, 9), (-2, 2, 5, 7), (-1, 3, 6, 8)]
    first, strong, still, last = range(0, 8), range(8, 24), range(24, 32), range(32, 48)
    piece.tune("bells", first, bells, cowbell, 0.7)
    piece.tune("bells", strong, bells, cowbell)
    piece.tune("bells", last, bells, cowbell)
    piece.tune("bells", range(40, 48), bells, cowbell, 0.4, 0.5, octave=1)
    piece.chords("pad", range(48), chords, pad, 0.7)
    slow = [
        [(0, 11, 6), (6, 10, 2), (8, 9, 8)],
        [(0, 7, 12)],
        [(0, 9, 6), (6, 8, 2), (8, 7, 8)],
        [(0, 8, 6), (6, 9, 2), (8, 10, 8)],
    ]
    piece.tune("piano", still, slow, piano, 1, 0.2)
    piece.tune("piano", last, slow, piano, 0.6, -0.3)
    for bars in (strong, last):
        piece.tune("bass", bars, roots, boom, octave=-1)
        piece.drums(
            bars,
            {
                "kick": "x.....x...x.....x.....x...x..x..",
                "clap": "....x.......x...",
                "hat": "x.o.x.o.x.o.x.oox.o.x.o.x.oox.oo",
            },
            {"hat": 1.1, "clap": 1.1},
        )
    piece.tune("bass", still, [[(0, 0, 14)], [(0, 0, 14)], [(0, -2, 14)], [(0, -1, 14)]], boom, 0.8, octave=-1)
    piece.drums(first, {"hat": "o.o.o.o.o.o.o.oo"}, {"hat": 1.1})
    piece.drums(range(4, 8), {"clap": "............x..."}, {"clap": 0.6})
    piece.drums(
        range(28, 32),
        {"snare": "x...x...x...x...x...x...x.x.xxxx", "hat": "x.o.x.o.x.o.x.oo"},
        {"snare": 0.4, "hat": 1.1},
    )
    piece.duck("bass", 0.35, 0.06)
    piece.duck("pad", 0.7)
    piece.echo("bells", 3, 0.2, 3)
    piece.echo("piano", 3, 0.4)
    for track, share in {"bells": 0.25, "piano": 0.6, "pad": 0.5, "drums": 0.1}.items():
        piece.room(track, share)
    piece.finish("night", {"bells": 0.95, "piano": 0.3, "pad": 0.32, "bass": 0.36, "drums": 0.72})


def harbour():
    """Sun on the water, and nothing to do before noon."""
    piece = Piece(102, 40, MAJOR, 110 * 2 ** (3 / 12))  # C
    first, full, still, last = range(0, 8), range(8, 24), range(24, 28), range(28, 40)
    chords = [(0, 4, 6, 9), (-2, 2, 4, 7), (1, 5, 7, 10), (-3, 3, 5, 8)]
    strokes = [[(0, 3), (3, 3), (6, 4), (11, 3)], [(0, 3), (6, 5), (14, 2)]]
    for bar in range(40):
        for step, length in strokes[bar % 2]:
            for i, degree in enumerate(chords[bar % 4]):
                sound = piano(piece.pitch(degree + 7), length * piece.step)
                piece.add("piano", sound, bar * 16 + step + i * 0.04, piece.hand.uniform(0.65, 0.95), i * 0.2 - 0.3)
    piece.chords("pad", range(4, 40), [tuple(d + 7 for d in chord) for chord in chords], pad, 0.5)
    roots = [[(0, 0, 3), (3, 0, 2), (6, 0, 4), (11, 4, 2), (14, 2, 2)], [(0, -2, 3), (3, -2, 2), (6, -2, 4), (12, 0, 3)],
             [(0, 1, 3), (3, 1, 2), (6, 1, 4), (11, 5, 2), (14, 3, 2)], [(0, -3, 3), (3, -3, 2), (6, -3, 4), (12, -1, 3)]]  # fmt: skip
    melody = [
        [(2, 11, 2), (4, 13, 2), (6, 14, 4), (12, 13, 2), (14, 11, 2)], [(0, 9, 6), (8, 11, 2), (10, 9, 2), (12, 7, 4)],
        [(2, 8, 2), (4, 10, 2), (6, 12, 4), (12, 10, 4)], [(0, 11, 4), (4, 10, 2), (6, 8, 8)],
        [(2, 11, 2), (4, 13, 2), (6, 14, 4), (12, 16, 4)], [(0, 14, 4), (4, 13, 2), (6, 11, 6)],
        [(2, 12, 2), (4, 10, 2), (6, 8, 4), (12, 10, 2), (14, 8, 2)], [(0, 11, 10)],
    ]  # fmt: skip
    mallet = functools.partial(string, softness=0.85, ring=0.99)
    for bars in (full, last):
        piece.tune("bass", bars, roots, functools.partial(bass, drive=0.6), octave=-1, swing=0.12)
        piece.tune("mallets", range(bars[0], bars[0] + 8), melody, mallet, 1, 0.3, octave=1, swing=0.12)
        piece.drums(
            bars,
            {"soft kick": "x...x...x...x...", "rim": "....x..o....x...", "open hat": "..o...o...o...o."},
            {"rim": 0.6, "open hat": 0.35},
            swing=0.12,
        )
    piece.tune("mallets", range(16, 24), melody, functools.partial(lead), 0.25, -0.3, octave=1, swing=0.12)
    piece.drums(range(2, 40), {"shaker": "o.x.o.xoo.x.o.xo"}, {"shaker": 0.8}, swing=0.12)
    piece.tune("bass", still, [[(0, 0, 14)], [(0, -2, 14)], [(0, 1, 14)], [(0, -3, 14)]], functools.partial(bass, drive=0.5), 0.8, octave=-1)
    piece.duck("pad", 0.45)
    piece.duck("bass", 0.4, 0.09)
    piece.echo("mallets", 3, 0.3)
    for track, share in {"piano": 0.4, "mallets": 0.45, "pad": 0.6, "drums": 0.1}.items():
        piece.room(track, share)
    piece.finish("harbour", {"piano": 0.15, "pad": 0.28, "bass": 0.55, "mallets": 0.85, "drums": 0.75})


def sunset():
    """An endless road by the sea, forty years ago."""
    piece = Piece(112, 48, MINOR, 110)  # A
    first, strong, still, last = range(0, 8), range(8, 24), range(24, 32), range(32, 48)
    chords = [(0, 2, 4, 7), (0, 2, 5, 7), (2, 4, 6, 9), (1, 3, 6, 8)]
    roots = (0, -2, 2, -1)
    pulse = [[(s, root + (7 if s in (6, 14) else 0), 1.5) for s in range(0, 16, 2)] for root in roots]
    ladder = (0, 1, 2, 3, 2, 1, 3, 2, 0, 1, 2, 3, 2, 3, 1, 2)
    steps = [[(s, chord[place] + 7, 1) for s, place in enumerate(ladder)] for chord in chords]
    melody = [
        [(0, 9, 6), (6, 8, 2), (8, 7, 6), (14, 8, 2)], [(0, 9, 4), (4, 7, 4), (8, 5, 8)],
        [(0, 6, 3), (3, 7, 3), (6, 9, 6), (12, 8, 2), (14, 9, 2)], [(0, 8, 6), (6, 6, 2), (8, 3, 8)],
        [(0, 9, 6), (6, 8, 2), (8, 7, 4), (12, 11, 4)], [(0, 12, 4), (4, 11, 2), (6, 9, 2), (8, 7, 8)],
        [(0, 11, 6), (6, 9, 2), (8, 8, 4), (12, 9, 4)], [(0, 8, 12)],
    ]  # fmt: skip
    piece.chords("pad", range(48), [tuple(d + 7 for d in chord) for chord in chords], pad, 0.7)
    piece.tune("steps", range(48), steps, pluck, 0.8, 0.2)
    piece.tune("bass", range(4, 8), pulse, functools.partial(bass, drive=0.8), 0.7, octave=-1)
    for bars in (strong, last):
        piece.tune("bass", bars, pulse, functools.partial(bass, drive=1.1), octave=-1)
        piece.drums(
            bars,
            {
                "kick": "x.......x.......x.......x.x.....",
                "snare": "....x.......x...",
                "clap": "....x.......x...",
                "hat": "x.o.x.o.x.o.x.oo",
                "open hat": "..............x.",
            },
            {"snare": 0.7, "clap": 0.6, "hat": 0.8, "open hat": 0.4},
        )
    piece.tune("lead", range(16, 24), melody, lead, 1, -0.1, octave=1)
    piece.tune("lead", still, melody, piano, 0.9, 0.1, octave=1)
    piece.tune("lead", range(32, 48), melody, lead, 1, -0.1, octave=1)
    piece.drums(range(30, 32), {"snare": "....x.......x.x.....x...x.x.xxxx"}, {"snare": 0.5})
    piece.duck("pad", 0.5)
    piece.duck("bass", 0.5, 0.09)
    piece.echo("steps", 3, 0.3, 3)
    piece.echo("lead", 6, 0.28, 3)
    for track, share in {"steps": 0.3, "lead": 0.5, "pad": 0.6, "drums": 0.2}.items():
        piece.room(track, share)
    piece.finish("sunset", {"steps": 0.34, "lead": 0.3, "pad": 0.32, "bass": 0.62, "drums": 0.72})


def pursuit():
    """Twice as fast as the heart."""
    piece = Piece(170, 64, MINOR, 110 * 2 ** (-4 / 12))  # F
    first, strong, still, last = range(0, 8), range(8, 32), range(32, 40), range(40, 64)
    chords = [(7, 9, 11, 15), (7, 9, 11, 15), (5, 7, 9, 14), (6, 8, 10, 13)]
    roots = [[(0, 0, 6), (6, 0, 2), (10, 0, 5)], [(0, 0, 6), (6, 2, 2), (8, 1, 4), (12, -1, 4)],
             [(0, -2, 6), (6, -2, 2), (10, -2, 5)], [(0, -1, 6), (6, -1, 2), (10, -1, 2), (12, 1, 4)]]  # fmt: skip
    hook = [
        [(0, 11, 3), (3, 9, 3), (6, 7, 4), (12, 9, 2), (14, 10, 2)], [(0, 11, 3), (3, 13, 3), (6, 11, 8)],
        [(0, 9, 3), (3, 7, 3), (6, 5, 4), (12, 7, 2), (14, 9, 2)], [(0, 10, 3), (3, 8, 3), (6, 6, 4), (12, 8, 4)],
    ]  # fmt: skip
    for bar in range(64):
        for step in (0, 3, 6) if bar % 2 else (0, 6, 11):
            for i, degree in enumerate(chords[bar // 2 % 4]):
                sound = piano(piece.pitch(degree), 2 * piece.step)
                piece.add("piano", sound, bar * 16 + step, piece.hand.uniform(0.7, 1), i * 0.2 - 0.3)
    slow = [chord for chord in chords for _ in range(2)]
    piece.chords("pad", range(64), slow, pad, 0.7)
    low_line = [bar for bar in roots for _ in range(2)]
    for bars in (strong, last):
        piece.tune("bass", bars, low_line, growl, octave=-1)
        piece.drums(
            bars,
            {
                "kick": "x.........x.....x.x.......x.....",
                "snare": "....x..o.o..x......ox..o.o..x..o",
                "hat": "x.o.x.o.x.o.x.o.",
                "shaker": ".o.x.o.x.o.x.o.x",
            },
            {"snare": 1.0, "hat": 0.9, "shaker": 0.5},
        )
    piece.drums(first, {"hat": "x.o.x.o.x.o.x.oo"}, {"hat": 0.8})
    piece.drums(range(36, 40), {"snare": "x...x...x...x...x.x.x.x.xxxxxxxx"}, {"snare": 0.45})
    wide_hook = [bar for bar in hook for _ in range(2)]
    piece.tune("lead", range(16, 32), wide_hook, lead, 0.9, 0.15, octave=1)
    piece.tune("lead", range(48, 64), wide_hook, lead, 0.9, 0.15, octave=1)
    piece.tune("steps", still, wide_hook, pluck, 1, -0.2, octave=1)
    piece.tune("steps", range(40, 48), wide_hook, pluck, 0.9, -0.2, octave=1)
    piece.duck("bass", 0.5, 0.07)
    piece.duck("pad", 0.6)
    piece.echo("lead", 3, 0.25, 3)
    piece.echo("steps", 3, 0.35, 3)
    for track, share in {"piano": 0.4, "lead": 0.5, "steps": 0.5, "pad": 0.5, "drums": 0.1}.items():
        piece.room(track, share)
    piece.finish("pursuit", {"piano": 0.22, "lead": 0.4, "steps": 0.55, "pad": 0.36, "bass": 0.4, "drums": 0.8})


PIECES = {piece.__name__: piece for piece in (garage, harbour, desert, night, sunset, pursuit)}

if __name__ == "__main__":
    for wanted in sys.argv[1:] or PIECES:
        PIECES[wanted]()
        print(wanted)
