"""Paints the number plates of each country, pictures/plates/XX, and those for collectors: pictures/plates/gold and so on.
Code and number are written on them by the game."""
import numpy as np
from PIL import Image, ImageDraw, ImageFilter, ImageFont

import folders

WIDE, HIGH = 768, 162  # a plate is 0.52 m wide and 0.11 m high
STRIP = 128
INK, WHITE = "#14171b", "#f2f0ea"
FONT = ImageFont.truetype(str(folders.CONTENT / "fonts" / "Sora-ExtraBold.otf"), 44 * 2)

# The colour of the strip at the leading edge, and that of its letters.
STRIPS = {
    "RX": ("#ffc21f", INK),
    "AE": ("#0f6d3c", WHITE),
    "SA": ("#14713f", WHITE),
    "QA": ("#7a1f3d", WHITE),
    "KW": ("#1b6b45", WHITE),
    "OM": ("#b3262a", WHITE),
    "BH": ("#b3262a", WHITE),
    "JO": ("#20252c", WHITE),
    "EG": ("#1f5fa8", WHITE),
    "ES": ("#14487f", WHITE),
    "MX": ("#14713f", WHITE),
    "IN": ("#14487f", WHITE),
    "MA": ("#b3262a", WHITE),
    "GH": ("#14713f", WHITE),
}

# What collectors' plates are made of, from above to below; the strip's colour, and the icon on it in the colour of its edge.
METALS = {
    "gold": (["#fbe59a", "#e2b23c", "#f6d77a", "#c08d22"], "#2a2118", "#f0c652", "crown"),
    "chrome": (["#f7fafc", "#aeb9c4", "#eef2f6", "#8f9aa6"], "#1a1e24", "#e6ebf0", "lightning"),
    "carbon": (["#2b2f35", "#1c1f24", "#24282e", "#15171b"], "#ff5547", "#14171b", "flag-checkered"),
    "ruby": (["#c3223f", "#8d1230", "#a81a38", "#650a22"], "#f5f3ed", "#8d1230", "heart"),
    "lagoon": (["#8df0e2", "#22d3be", "#4fdccb", "#159f96"], "#0d3a44", "#8df0e2", "wind"),
    "night": (["#0c1440", "#27246b", "#6a2f7d", "#d1604f"], "#0c1028", "#ffd9a0", "moon-stars"),
}


def metal(name, shades, strip, edge, icon):
    """Brushed, woven or full of stars, with a thin line round it."""
    size = WIDE * 2, HIGH * 2
    stops = np.array([[int(shade[i : i + 2], 16) for i in (1, 3, 5)] for shade in shades], float)
    rows = np.linspace(0, len(shades) - 1, size[1])
    ground = np.stack([np.interp(rows, range(len(shades)), stops[:, i]) for i in range(3)], 1)
    ground = np.repeat(ground[:, None], size[0], 1)
    random = np.random.default_rng(len(name))
    y, x = np.mgrid[: size[1], : size[0]]
    if name == "carbon":
        ground += (((x // 14 + y // 14) % 2) * 2 - 1)[..., None] * (6 + 5 * np.sin((x + y) / 14 * np.pi))[..., None]
    elif name == "night":
        for _ in range(90):
            sx, sy = random.integers(STRIP * 2, size[0]), int(random.random() ** 2 * size[1] * 0.7)
            ground[sy : sy + 4, sx : sx + 4] = 235
    else:
        ground += random.normal(0, 7, (size[1], 1, 1)) + 10 * np.sin(x / 190 + y / 260)[..., None]
    body = Image.fromarray(np.clip(ground, 0, 255).astype("uint8"))
    if name != "carbon":
        body = body.filter(ImageFilter.GaussianBlur(1))
    picture = Image.new("RGB", size, INK)
    mask = Image.new("L", size)
    ImageDraw.Draw(mask).rounded_rectangle((8, 8, size[0] - 9, size[1] - 9), 30, fill=255)
    picture.paste(body, mask=mask)
    draw = ImageDraw.Draw(picture)
    draw.rounded_rectangle((26, 26, STRIP * 2, size[1] - 27), 16, fill=strip)
    draw.rectangle((STRIP, 26, STRIP * 2, size[1] - 27), fill=strip)
    draw.rounded_rectangle((20, 20, size[0] - 21, size[1] - 21), 22, outline=strip, width=6)
    mark = Image.open(folders.PICTURES / "icons" / f"{icon}.png").convert("RGBA").resize((150, 150), Image.LANCZOS)
    middle = (26 + STRIP * 2) // 2
    picture.paste(Image.new("RGB", mark.size, edge), (middle - 75, HIGH - 75), mark.getchannel("A"))
    return picture.resize((WIDE, HIGH), Image.LANCZOS)


def plate(country, strip, letters):
    """Painted twice as large as it is kept."""
    picture = Image.new("RGB", (WIDE * 2, HIGH * 2), INK)
    draw = ImageDraw.Draw(picture)
    draw.rounded_rectangle((8, 8, WIDE * 2 - 9, HIGH * 2 - 9), 30, fill=WHITE)
    draw.rounded_rectangle((20, 20, WIDE * 2 - 21, HIGH * 2 - 21), 22, outline=INK, width=6)
    inner = (26, 26, STRIP * 2, HIGH * 2 - 27)
    draw.rounded_rectangle(inner, 16, fill=strip)
    draw.rectangle((STRIP, 26, STRIP * 2, HIGH * 2 - 27), fill=strip)
    draw.line([(STRIP * 2, 22), (STRIP * 2, HIGH * 2 - 23)], fill=INK, width=6)
    middle = (26 + STRIP * 2) // 2
    if country == "RX":
        mark = Image.open(folders.PICTURES / "word" / "mark.png").convert("RGBA")
        mark.thumbnail((150, 150))
        ink = Image.new("RGBA", mark.size, INK)
        picture.paste(ink, (middle - mark.width // 2, HIGH - mark.height // 2), mark.getchannel("A"))
    else:
        flag = Image.open(folders.PICTURES / "flags" / f"flag_{country}.png").convert("RGB")
        draw.rectangle((middle - 81, 55, middle + 80, 162), fill=WHITE)
        picture.paste(flag.resize((156, 102), Image.LANCZOS), (middle - 78, 58))
        draw.text((middle, 226), country, fill=letters, font=FONT, anchor="mm")
    return picture.resize((WIDE, HIGH), Image.LANCZOS)


(folders.PICTURES / "plates").mkdir(parents=True, exist_ok=True)
for paint, looks in ((plate, STRIPS), (metal, METALS)):
    for name, look in looks.items():
        paint(name, *look).save(folders.PICTURES / "plates" / f"{name}.png", optimize=True)
