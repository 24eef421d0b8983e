"""Draws the words of the shop's signs with the app itself, which has the letters for it: `python3 signs.py`, after `./run` has built it.

One picture for each language, from the table of `sign` in ../manuscript/stage.md: boards in two columns, in the order of WORDS in shop.py."""
import json
import pathlib
import subprocess
import sys
import tempfile

HERE = pathlib.Path(__file__).resolve().parent
ROOT = HERE.parents[1]
sys.path[:0] = [str(HERE), str(HERE.parent / "manuscript")]
from reader import LANGUAGES, read  # noqa: E402
from shop import WORDS  # noqa: E402

WIDE, HIGH = 256, 64
TEAL, BLUE, LEAF, CORAL, INK, WHITE, SUN = "#1F8A7C", "#3F74B5", "#4C9150", "#E2603F", "#2C2B35", "#FFFFFF", "#F5BD4F"
LOOKS = {"fish": (TEAL, WHITE), "fruit": (LEAF, WHITE), "bread": (SUN, INK), "till": (CORAL, WHITE), "dairy": (WHITE, TEAL), "drinks": (BLUE, WHITE), "pantry": (LEAF, WHITE),
         "offer": (WHITE, CORAL), "bye": (TEAL, WHITE), "baked": (WHITE, INK), "bag": (WHITE, INK)}


def board(index, name, text):
    ground, ink = LOOKS[name]
    place = {"anchorMin": [0, 1], "anchorMax": [0, 1], "pivot": [0, 1], "position": [index % 2 * WIDE, -(index // 2) * HIGH, 0], "sizeDelta": [WIDE, HIGH]}
    size = min(38, round(400 / max(len(text), 1)))
    words = {"type": "Text", "text": text, "fontSize": size, "style": "Bold", "color": ink, "anchor": "MiddleCenter"}
    return {"name": name, "rect": place, "components": [{"type": "Image", "color": ground}],
            "children": [{"name": "Words", "rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": 0}, "components": [words]}]}


def main():
    rows = {r["sign"]: r for s in read(HERE.parent / "manuscript" / "stage.md") for r in s["rows"] if r["_kind"] == "sign"}
    swaps = []
    for short, language in LANGUAGES.items():
        high = (len(WORDS) + 2) // 2 * HIGH
        boards = [{"name": "Rims", "rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": 0}, "components": [{"type": "Image", "color": WHITE}]},
                  *(board(i, name, rows[name][short]) for i, name in enumerate(WORDS))]
        scene = [{"name": "Eye", "tag": "MainCamera", "components": ["Camera"]},
                 {"name": "Page", "layer": 5, "components": ["Canvas", {"type": "CanvasScaler", "referenceSize": 0}], "children": boards}]
        name = "Signs" + language.title()
        with tempfile.TemporaryDirectory() as folder:
            for file, content in (("Config/Scenes", {"scenes": ["Scenes/Signs"]}), ("Scenes/Signs", scene)):
                path = pathlib.Path(folder, file + ".json")
                path.parent.mkdir(exist_ok=True)
                path.write_text(json.dumps(content), encoding="utf-8")
            size = f"{2 * WIDE}x{high}"
            target = ROOT / "assets" / "Pictures" / f"{name}.png"
            subprocess.run([ROOT / "build/merivo", "--config", folder, "--size", size, "--density", "1", "--after", ".2", "--picture", target], check=True,
                           env={"PATH": "/usr/bin", "XDG_DATA_HOME": folder}, stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL)
            subprocess.run(["convert", target, "-alpha", "off", "-colors", "48", "-strip", f"PNG8:{target}"], check=True)
        swaps.append({"languageToken": language, "texture": f"Pictures/{name}"})
    words = {"template": "Models/Shop/Words", "name": "Words", "components": [
        {"type": "MeshRenderer", "materials": [{"texture": swaps[0]["texture"]}]},
        {"type": "LocalizedTextureProvider", "textureSwaps": [{"id": "signs", "defaultTexture": swaps[0]["texture"], "languageTextures": swaps[1:]}]},
        {"type": "LocalizedRenderer", "swaps": [{"MaterialIndex": 0, "TextureReference": "signs"}]}]}
    about = "// The words on the shop's signs, in the learner's language. demo/art/signs.py writes this.\n"
    (ROOT / "assets" / "Templates" / "World" / "Words.json").write_text(about + json.dumps(words) + "\n", encoding="utf-8")


if __name__ == "__main__":
    main()
