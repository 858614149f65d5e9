"""Where things are read and written."""
from pathlib import Path

CONTENT = Path(__file__).resolve().parent.parent
MODELS, PICTURES, SOUNDS = CONTENT / "models", CONTENT / "pictures", CONTENT / "sounds"
TEXTURES = CONTENT.parent / "build" / "textures"  # pictures that only models carry
