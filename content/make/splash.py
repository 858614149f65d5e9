"""The picture behind the game's first screens, as the game itself shows it; python3 splash.py"""
from track_cards import photograph

SLIDE = [
    "1 place -30 0.6 300 139 20 -32",
    "1 throttle 1",
    "1 steer 0.1",
    "2.2 steer 0.9",  # against the slide
    "2.5 view 5.9 0.8 3.3 0.7 1.05 -0.9 40",
]

if __name__ == "__main__":
    photograph("SandDuneDrift", "StreetComet", SLIDE, "places/drift", size=(1920, 1080))
