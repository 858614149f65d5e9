"""Speaks what developers' scenes have to say, with espeak-ng. A person's recording goes into the same place."""
import subprocess

import folders

SPEECH = {
    # The scene Toolkit
    "Narrator/EN/Read this aloud": ("en-gb", "Read this aloud"),
    "Narrator/AR/Read this aloud": ("ar", "اِقْرَأْ هَذَا بِصَوْتٍ عَالٍ"),
    "Narrator/UR/Read this aloud": ("ur", "یہ بلند آواز سے پڑھیں"),
    "Narrator/HI/Read this aloud": ("hi", "इसे ज़ोर से पढ़ें"),
    # The scene Texts
    "threeLapsLeft": ("en-gb", "Three laps left"),
    "AR/threeLapsLeft": ("ar", "بَقِيَتْ ثَلَاثُ لَفَّاتٍ"),
    "ES/threeLapsLeft": ("es", "Quedan tres vueltas"),
}

if __name__ == "__main__":
    for name, (voice, words) in SPEECH.items():
        file = folders.SOUNDS / f"{name}.ogg"
        file.parent.mkdir(parents=True, exist_ok=True)
        speech = subprocess.run(["espeak-ng", "-v", voice, "-s", "140", "--stdout", words], check=True, capture_output=True)
        subprocess.run(["oggenc", "-Q", "--serial", "1", "--resample", "44100", "-o", file, "-"], input=speech.stdout, check=True)
