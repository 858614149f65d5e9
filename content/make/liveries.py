"""Paints for car bodies. They fit every car, see livery_uv in cars.py: its sides and its top are bands of the picture."""
import numpy as np

from paint import mix, noise, save, smooth

SIZE = 2048
PICTURE = 6.9  # metres, the same for every car


def surfaces():
    """For each pixel: how far along the car it lies (0 rear, 1 front), how high over the sill (the shoulder is at 0.62, and
    from there it goes on over the top), how far from the middle (0 to 1), and whether it is on the top."""
    v, u = 1 - (np.arange(SIZE) + 0.5)[:, None] / SIZE + np.zeros(SIZE), (np.arange(SIZE) + 0.5)[None, :] / SIZE
    u = u + np.zeros((SIZE, 1))
    right, left, top, ends = v < 0.275, (v >= 0.275) & (v < 0.555), (v >= 0.555) & (v < 0.845), v >= 0.845
    along = 0.5 + np.where(right, 0.5 - u, u - 0.5) * PICTURE / 4.7
    along = np.where(ends, np.where(u < 0.5, 1.0, 0.0), along)
    across = np.where(top, v - 0.70, np.where(u < 0.5, u - 0.25, 0.75 - u)) * PICTURE / 0.9
    from_middle = np.where(top | ends, np.minimum(np.abs(across), 1), 1.0)
    high = np.where(right, v, np.where(left, v - 0.28, (v - 0.85) * 2)) * PICTURE / 1.1
    high = np.where(top, 0.62 + 0.6 * (1 - from_middle), high)
    return along, np.clip(high, 0, 2), from_middle, top


ALONG, HIGH, FROM_MIDDLE, TOP = surfaces()


def rgb(text):
    return np.array([int(text[i : i + 2], 16) / 255 for i in (0, 2, 4)])


def plain(color):
    return np.broadcast_to(rgb(color), (SIZE, SIZE, 3))


def stripes():
    """Two white ones from nose to tail."""
    on = smooth(0.10, 0.115, FROM_MIDDLE) * (1 - smooth(0.30, 0.315, FROM_MIDDLE))
    return mix(plain("14306e"), rgb("f2f0ea"), on)


def checks():
    """A chequered flag that blows off the flanks towards the rear."""
    squares = (np.floor(ALONG * 26) + np.floor(HIGH * 6)) % 2
    reach = smooth(0.62, 0.30, ALONG + 0.22 * HIGH + 0.05 * np.sin(HIGH * 9))
    on = np.where(TOP, 0, squares * reach)
    band = np.where(TOP, 1 - smooth(0.24, 0.25, FROM_MIDDLE), 0)
    return mix(mix(plain("f2f0ea"), rgb("181a1e"), on), rgb("c8102e"), band)


def comet():
    """A bright tail from the front wheel up to the rear wing."""
    edge = 0.30 + 0.62 * np.clip(1 - ALONG, 0, 1) ** 1.5
    lower = smooth(0.012, -0.012, HIGH - edge)
    line = smooth(0.035, 0.025, np.abs(HIGH - edge - 0.05))
    return mix(mix(plain("f2f0ea"), rgb("e8471c"), lower), rgb("15181c"), line)


def desert():
    """Sand above, earth below, with the line of dunes between them."""
    dunes = 0.44 + 0.07 * np.sin(ALONG * 13) + 0.035 * np.sin(ALONG * 29 + 1)
    low = smooth(0.008, -0.008, HIGH - dunes)
    lower = smooth(0.008, -0.008, HIGH - dunes + 0.16)
    return mix(mix(plain("d9b98a"), rgb("9a5a2e"), low), rgb("4a2a1a"), lower)


def flames():
    """They lick from the front wheels back over the doors."""
    wind = noise(SIZE, 0.9, seed=5, low=7, high=26, stretch=5)
    reach = ALONG + 0.62 * (wind - 0.5) - 0.36 * np.abs(HIGH - 0.45)
    painted = plain("15171b")
    for start, color in ((0.50, "c81e10"), (0.58, "f06a10"), (0.68, "ffc21f")):
        painted = mix(painted, rgb(color), smooth(start, start + 0.015, reach))
    return painted


def royal():
    """Night blue below a golden line; the roof is cream."""
    line = smooth(0.022, 0.012, np.abs(HIGH - 0.50)) + smooth(0.010, 0.004, np.abs(HIGH - 0.55))
    painted = mix(plain("0d1730"), rgb("e9dfc8"), smooth(0.60, 0.62, HIGH))
    return mix(painted, rgb("d9a33a"), np.clip(line, 0, 1))


def jet():
    """Bare grey like an aircraft's, a red arrow along each flank, dark before the windscreen against the glare."""
    panels = 0.03 * ((np.floor(ALONG * 9) + np.floor(HIGH * 3)) % 2)
    painted = mix(plain("9aa3ad"), rgb("929ba6"), panels / 0.03)
    arrow = smooth(0.012, 0.0, np.abs(HIGH - 0.40) - 0.16 * np.clip((0.86 - ALONG) / 0.5, 0, 1) * (ALONG > 0.2))
    painted = mix(painted, rgb("c8201c"), np.where(TOP | (ALONG > 0.86) | (ALONG < 0.2), 0, arrow))
    return mix(painted, rgb("1c2026"), np.where(TOP & (ALONG > 0.70), 1 - smooth(0.50, 0.52, FROM_MIDDLE), 0))


def derby():
    """White and green in halves, with a broad golden sash from sill to roof."""
    halves = mix(plain("f2f0ea"), rgb("0f6b3a"), smooth(0.496, 0.504, ALONG + 0.10 * HIGH))
    sash = np.abs(ALONG + 0.10 * HIGH - 0.50)
    return mix(halves, rgb("f0b428"), smooth(0.045, 0.038, sash))


for make in (stripes, checks, comet, desert, flames, royal, jet, derby):
    save(f"paint/{make.__name__}.jpg", make())
