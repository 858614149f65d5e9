"""The picture behind the game's first screens, as the game itself shows it; python3 splash.py"""
from track_cards import START, photograph

SLIDE = [
    "1 key Return down",
    "1.1 key Return up",
    f"{START} place 140 0.6 190 60 15 34",
    f"{START} throttle 1",
    f"{START} steer 1",
    f"{START + 1.45} view 3.6 0.55 3.8 1.0 1.15 -0.85 56",
]

if __name__ == "__main__":
    # In Arabic it is mirrored, which nobody notices on this plate.
    photograph("SkiVarnoRizid", "StreetComet", SLIDE, "places/drift", size=(1920, 1080), plate="80808")
