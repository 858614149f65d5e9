"""Speaks what is called in races, with espeak-ng. A person's recording goes into the same place."""
import subprocess

import folders

SPEECH = {
    # When the start lights go on
    "getReady": ("en-gb", "Get ready"),
    "AR/getReady": ("ar", "اِسْتَعِدّ"),
    "ES/getReady": ("es", "Preparados"),
    # What the driver reads at the same time
    "Narrator/EN/Last lap": ("en-gb", "Last lap"),
    "Narrator/AR/Last lap": ("ar", "اَللَّفَّةُ الْأَخِيرَة"),
    "Narrator/ES/Last lap": ("es", "Última vuelta"),
    "Narrator/EN/In the lead": ("en-gb", "In the lead"),
    "Narrator/AR/In the lead": ("ar", "فِي الصَّدَارَة"),
    "Narrator/ES/In the lead": ("es", "En cabeza"),
    # The lift to the garage in the tower
    "themes/Fancy/EN/greeting": ("en-gb", "Top floor"),
    "themes/Fancy/AR/greeting": ("ar", "اَلطَّابِقُ الْأَخِير"),
    "themes/Fancy/ES/greeting": ("es", "Último piso"),
}

if __name__ == "__main__":
    for name, (voice, words) in SPEECH.items():
        file = folders.SOUNDS / f"{name}.ogg"
        file.parent.mkdir(parents=True, exist_ok=True)
        speech = subprocess.run(["espeak-ng", "-v", voice, "-s", "140", "--stdout", words], check=True, capture_output=True)
        subprocess.run(["oggenc", "-Q", "--serial", "1", "--resample", "44100", "-o", file, "-"], input=speech.stdout, check=True)
