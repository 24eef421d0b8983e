#!/usr/bin/env python3
"""Speaks the lines that have no voice yet, because they are new or their words have changed; `../sound` has the speakers.

A recording of your own is saved as ../product/content/Sounds/english/D14F3.ogg (dialogue 14, node 3), and is kept for as long as
its line has these words."""
import hashlib
import json
import os
import subprocess
import sys
import tempfile

import check
from documents import CONTENT, SPOKEN
from names import split
from reader import HERE, LANGUAGES

# Old recordings: their words may come back.
REPLACED = HERE.parent / "sound" / "replaced"

# The languages that ../sound can speak, by their columns.
SYNTHETIC = {"en": "en", "nb": "no"}

# What ../sound speaks with.
PACKAGES = ("python3-numpy", "vorbis-tools", "festival", "festvox-us-slt-hts", "flite", "espeak-ng")

# Pitch in semitones, tempo as a factor.
SPEAKERS = {
    "Grace": {"sex": "female", "age": 45, "pitch": -1, "tempo": 0.97},
    "Mia": {"sex": "female", "age": 24, "pitch": 1, "tempo": 1.06},
    "Jonas": {"sex": "male", "age": 29, "pitch": 0, "tempo": 0.95},
    "Walter": {"sex": "male", "age": 68, "pitch": -2, "tempo": 0.93},
    "Amira": {"sex": "female", "age": 33, "pitch": -0.3, "tempo": 1.03},
    "Ken": {"sex": "male", "age": 21, "pitch": 1, "tempo": 1.05},
    "Ruth": {"sex": "female", "age": 50, "pitch": -1.4},
    "Petter": {"sex": "male", "age": 22, "pitch": 2, "tempo": 1.05},
    "Ingrid": {"sex": "female", "age": 72, "pitch": 0.6, "tempo": 0.9},
    "Omar": {"sex": "male", "age": 64, "pitch": -1, "tempo": 0.95},
}


def lines(sections):
    """{language: {name: (speaker, words)}} of all that is said aloud."""
    rows = [
        (s["id"], r) for s in sections if s["kind"] == "dialogue" for r in s["rows"] if r["_kind"] == "node" and r["who"] in split(s["facts"]["cast"])
    ]
    return {
        language: {f"D{id}F{r['node']}": (r["who"], r[short]) for id, r in rows if short not in r["_unwritten"]}
        for short, language in LANGUAGES.items()
    }


def spoken():
    return json.loads(SPOKEN.read_text(encoding="utf-8")) if SPOKEN.exists() else {}


def digest(data):
    return hashlib.sha1(data).hexdigest()[:12]


def kept(name, line):
    """Where an old recording waits for its words to come back."""
    return REPLACED / f"{name}-{digest((line['speaker'] + line['words']).encode())}.ogg"


def waiting(name, line):
    """An old recording of these words, perhaps under the number that the line had before; none when there is none."""
    own = kept(name, line)
    return own if own.exists() else next(own.parent.glob(f"*-{own.stem.rpartition('-')[2]}.ogg"), None)


def put_away(file, name, line):
    kept(name, line).parent.mkdir(parents=True, exist_ok=True)
    os.replace(file, kept(name, line))


def sort(sections):
    """Takes away the voices whose words or speaker have changed or are gone, and brings back those that fit again. Gives the
    names of the lines that have lost theirs."""
    known, changed, lost = spoken(), set(), []
    before = json.dumps(known)
    said = {f"{language}/{name}": dict(speaker=who, words=words) for language, each in lines(sections).items() for name, (who, words) in each.items()}
    for name in list(known):
        file, line = CONTENT / "Sounds" / f"{name}.ogg", said.get(name)
        recorded = known[name] if line else known.pop(name)
        # Another file than the one that is known is a new recording of these words.
        if (not line or not recorded.items() >= line.items()) and file.exists() and recorded["file"] == digest(file.read_bytes()):
            put_away(file, name, recorded)
            changed.add(name)
    for name, line in sorted(said.items()):
        file = CONTENT / "Sounds" / f"{name}.ogg"
        if not file.exists() and (old := waiting(name, line)):
            os.replace(old, file)
        if file.exists():
            known[name] = dict(file=digest(file.read_bytes()), **line)
        elif name in changed:
            lost.append("{1} ({0})".format(*name.split("/")))
    if json.dumps(known) != before:
        text = ",\n".join(f"  {json.dumps(name)}: {json.dumps(known[name], ensure_ascii=False)}" for name in sorted(known))
        SPOKEN.write_text(f"{{\n{text}\n}}\n", encoding="utf-8")
    return lost


def unheard(sections):
    """The names of recordings that no line has, or that are no `.ogg`."""
    return [
        f"{language}/{file.name}"
        for language, said in lines(sections).items()
        for file in sorted((CONTENT / "Sounds" / language).glob("*"))
        if file.stem not in said or file.suffix != ".ogg"
    ]


def speak(new, folder):
    listed = subprocess.run(["dpkg-query", "-W", "-f", "${Package} ${db:Status-Status}\n", *PACKAGES], capture_output=True, text=True).stdout
    if missing := [name for name in PACKAGES if f"{name} installed\n" not in listed]:
        sys.exit(f"Nobody can speak here yet. Install what voices are made with: apt-get install {' '.join(missing)}")
    with tempfile.NamedTemporaryFile("w", suffix=".json") as script:
        json.dump(dict(speakers=SPEAKERS, lines=new), script, ensure_ascii=False)
        script.flush()
        subprocess.run([HERE.parent / "sound" / "voices.py", script.name, folder], check=True, stdout=subprocess.DEVNULL)


def main():
    sections, _ = check.check()
    if check.report_problems():
        sys.exit("Nothing was spoken.")
    sort(sections)
    if silent := {who for said in lines(sections).values() for who, _ in said.values()} - set(SPEAKERS):
        print(f"Nobody speaks for {', '.join(sorted(silent))} yet: add them below SPEAKERS in voices.py, or record what they say.")
    for short, language in LANGUAGES.items():
        if short not in SYNTHETIC:
            print(f"{language}: nothing here speaks it. Record its lines yourself, as Sounds/{language}/D14F3.ogg.")
            continue
        folder = CONTENT / "Sounds" / language
        new = [
            dict(name=name, speaker=who, language=SYNTHETIC[short], text=words)
            for name, (who, words) in lines(sections)[language].items()
            if who in SPEAKERS and not (folder / f"{name}.ogg").exists()
        ]
        if new:
            speak(new, folder)
        print(f"{language}: {len(new)} lines were spoken.")
    sort(sections)


if __name__ == "__main__":
    main()
