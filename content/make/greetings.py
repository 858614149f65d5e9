"""Draws the board that greets drivers, in each language, with rsvg-convert."""
import subprocess

import folders

GREETINGS = {
    "English": "Let’s drive!",
    "Arabic": "هيا ننطلق!",
    "Spanish": "¡Vamos!",
}
YELLOW, INK, WHITE = "#FFC21F", "#14171B", "#F5F3ED"


def tread(y):
    """A tyre's track from one side to the other."""
    return "".join(f'<path d="M{x} {y}l34 30l-34 30h30l34 -30l-34 -30z"/>' for x in range(-20, 980, 58))


def draw(language, words):
    turns, direction = ("translate(960) scale(-1 1)", "rtl") if language == "Arabic" else ("", "ltr")
    svg = f"""<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 960 540" width="960" height="540">
<rect width="960" height="540" fill="{YELLOW}"/>
<g fill="{INK}" transform="{turns}">{tread(28)}{tread(452)}</g>
<rect x="60" y="130" width="840" height="280" rx="34" fill="{WHITE}" stroke="{INK}" stroke-width="12"/>
<text x="480" y="308" text-anchor="middle" font-size="112" font-weight="800" fill="{INK}" direction="{direction}"
 font-family="Sora, Noto Kufi Arabic">{words}</text></svg>"""
    png = folders.PICTURES / "textures" / language / "greeting.png"
    png.parent.mkdir(parents=True, exist_ok=True)
    subprocess.run(["rsvg-convert", "--output", png], input=svg.encode(), check=True)


if __name__ == "__main__":
    for language, words in GREETINGS.items():
        draw(language, words)
