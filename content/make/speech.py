"""Reads aloud what the scene Toolkit has to say, with espeak-ng. A person's recording goes into the same place."""
import subprocess

import folders

NARRATOR = folders.SOUNDS / "Narrator"
TEXT = "Read this aloud"
TRANSLATIONS = {
    "EN": ("en-gb", "Read this aloud"),
    "AR": ("ar", "اِقْرَأْ هَذَا بِصَوْتٍ عَالٍ"),
    "UR": ("ur", "یہ بلند آواز سے پڑھیں"),
    "HI": ("hi", "इसे ज़ोर से पढ़ें"),
}

if __name__ == "__main__":
    for language, (voice, words) in TRANSLATIONS.items():
        file = NARRATOR / language / f"{TEXT}.ogg"
        file.parent.mkdir(parents=True, exist_ok=True)
        speech = subprocess.run(["espeak-ng", "-v", voice, "-s", "140", "--stdout", words], check=True, capture_output=True)
        subprocess.run(["oggenc", "-Q", "--serial", "1", "--resample", "44100", "-o", file, "-"], input=speech.stdout, check=True)
