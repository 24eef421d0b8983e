"""Films how to lift a heavy crate, in our own shop: `python3 film.py` writes ../product/content/Videos/lift_crate.mp4, in 6 min.

The app draws each frame from a scene of its own, after `./run` has built it, into `build/film`; needs Debian's ffmpeg.
`python3 film.py 4.5 12` draws only these moments. The sounds are those of ../sound.
"""
import json
import math
import os
import pathlib
import subprocess
import sys
import tempfile
from concurrent.futures import ThreadPoolExecutor

import numpy as np

HERE = pathlib.Path(__file__).resolve().parent
ROOT = HERE.parents[1]
sys.path.insert(0, str(HERE))
from clips import AT, REST, UP, channel, pose, turn  # noqa: E402
from held import engine_angles  # noqa: E402

RATE, LENGTH, SIZE = 25, 17.2, (576, 720)
FACE = ["BlinkLeft", "BlinkRight", "Happy", "Sad", "Angry", "Surprised", "MouthA", "MouthE", "MouthI", "MouthO", "MouthU", "MouthM", "MouthF", "Smile", "Frown", "BrowsUp", "BrowsDown"]
CUT = 7.4                                   # until here he does it wrong
SCALE = .985                                # of his model

# Places are those of the body: -y is ahead. The crate's rim, where hands take it, is HANDLE above its bottom.
HANDLE, WIDE = .225, .262
CRATE = [(0, (0, -.62, 0)), (3.3, (0, -.62, 0)), (4.3, (0, -.60, .13)), (CUT - .05, (0, -.60, .10)), (CUT, (0, -.62, 0)), (11.9, (0, -.62, 0)), (12.2, (0, -.53, .02)), (13.8, (0, -.335, .83)), (LENGTH, (0, -.335, .83))]
STEP = [(0, 0), (CUT + .7, 0), (CUT + 1.9, -.17), (LENGTH, -.17)]           # he comes close before he bends
MOVES = {
    "hips": [(0, (0, .01, -.012)), (1.3, (0, .01, -.012)), (2.7, (0, .155, -.075)), (3.3, (0, .165, -.085)), (4.3, (0, .150, -.055)), (CUT - .05, (0, .150, -.060)), (CUT, (0, .01, -.012)),
             (9.4, (0, 0, -.012)), (11.2, (0, .090, -.455)), (12.1, (0, .080, -.455)), (13.9, (0, -.005, -.016)), (LENGTH, (0, 0, -.012))],
    "pelvis": [(0, (0, 0, 0)), (1.3, (0, 0, 0)), (2.7, (60, 0, 0)), (3.3, (63, 0, 0)), (4.3, (56, 0, 0)), (CUT - .05, (56, 0, 0)), (CUT, (0, 0, 0)), (9.4, (0, 0, 0)), (11.2, (33, 0, 0)), (12.1, (32, 0, 0)), (13.9, (-2, 0, 0)), (LENGTH, (-2, 0, 0))],
    "spine": [(0, (0, 0, 0)), (1.3, (0, 0, 0)), (2.7, (16, 0, 0)), (3.3, (18, 0, 0)), (4.3, (20, 0, 0)), (CUT - .05, (20, 0, 0)), (CUT, (0, 0, 0)), (9.4, (0, 0, 0)), (11.2, (3, 0, 0)), (13.9, (-2, 0, 0)), (LENGTH, (-2, 0, 0))],
    "chest": [(0, (0, 0, 0)), (1.3, (0, 0, 0)), (2.7, (33, 0, 0)), (3.3, (36, 0, 0)), (4.3, (38, 0, 0)), (CUT - .05, (38, 0, 0)), (CUT, (0, 0, 0)), (9.4, (0, 0, 0)), (11.2, (2, 0, 0)), (13.9, (-2, 0, 0)), (LENGTH, (-2, 0, 0))],
    "neck": [(0, (6, 0, 0)), (1.5, (6, 0, 0)), (3.0, (-8, 0, 0)), (CUT - .05, (-8, 0, 0)), (CUT, (6, 0, 0)), (11.2, (-8, 0, 0)), (13.9, (2, 0, 0)), (LENGTH, (2, 0, 0))],
    "head": [(0, (14, 0, 0)), (1.5, (14, 0, 0)), (3.0, (-16, 0, 0)), (4.6, (-16, 0, 0)), (5.2, (-16, 0, 32)), (6.9, (-16, 0, 34)), (CUT - .05, (-16, 0, 30)), (CUT, (12, 0, 0)), (9.4, (14, 0, 0)), (11.2, (-12, 0, 0)), (13.9, (-2, 0, 0)),
             (14.6, (-2, 0, 44)), (LENGTH, (-2, 3, 46))],
}
REACH = [(0, 0), (1.5, 0), (3.1, 1), (CUT - .05, 1), (CUT, 0), (9.7, 0), (11.6, 1), (LENGTH, 1)]         # 1: the hands are at the crate
APART = [(0, .105), (CUT - .05, .105), (CUT, .105), (CUT + .6, .105), (CUT + 1.9, .165), (LENGTH, .165)]
HEELS = [(0, 0), (9.6, 0), (11.2, 26), (12.1, 26), (13.6, 0), (LENGTH, 0)]
MOOD = {"Smile": [(0, .5), (1.4, .5), (2.4, .1), (4.4, 0), (CUT - .05, 0), (CUT, .3), (13.4, .3), (14.2, 0)], "Happy": [(0, 0), (13.6, 0), (14.4, .9), (LENGTH, .9)],
        "Sad": [(0, 0), (3.6, 0), (4.5, .85), (CUT - .05, .85), (CUT, 0)], "BrowsDown": [(0, 0), (3.0, 0), (3.6, .5), (4.4, 0), (11.8, 0), (12.6, .35), (13.6, 0)], "MouthE": [(0, 0), (4.1, 0), (4.5, .6), (6.6, .35), (CUT - .05, .3), (CUT, 0)]}
BLINKS = (.9, 2.6, 6.1, 8.3, 10.6, 14.9, 17.2)
GAP = .0001


def at(keys, t):
    """Its value now; two keys closer than a frame are a cut."""
    before = [k for k in keys if k[0] <= CUT - .05 + GAP] if t < CUT else [k for k in keys if k[0] >= CUT - GAP]
    if not before:
        before = [keys[-1] if t >= keys[-1][0] else keys[0]]
    value = channel(before, False, LENGTH)(t)
    return value if len(value) > 1 else float(value[0])


def trunk(v):
    """Where the chest is, and its turn, as in `pose`."""
    place, way = AT["Hips"] + v["hips"], turn(*v["pelvis"])
    for bone in ("Spine", "Chest"):
        place, way = place + way @ (AT[bone] - AT[UP[bone]]), way @ turn(*v[bone.lower()])
    return place, way


def body(t):
    """One moment's values for `pose`, and the crate's place."""
    v = {k: np.array(at(keys, t), float) for k, keys in MOVES.items()}
    step = at(STEP, t)
    v["move"] = np.array([0, 0, 0.0])
    crate = np.array(at(CRATE, t), float)
    place, way = trunk(v)
    v["hips"] = v["hips"] + (0, step, 0)
    near, apart, heel = float(at(REACH, t)), at(APART, t), at(HEELS, t)
    walk = (t - CUT - .7) / 1.2                 # one foot after the other
    for s, first in (("L", 0), ("R", .45)):
        k = np.clip((walk - first) / .55, 0, 1)
        k = k * k * (3 - 2 * k)
        lift = .05 * math.sin(math.pi * k)
        v[s + ".foot"] = np.array([apart, -.005 - .17 * k, .085 + lift + .055 * math.sin(math.radians(heel)) * 1.9, 10, heel, heel * .8])
        hand = crate + (WIDE, .02, HANDLE + .045) - (0, step, 0)
        held = AT["Chest"] + way.T @ (hand - place)
        v[s + ".at"] = np.array(REST["at"]) * (1 - near) + held * near
        down = way.T @ np.array([-.10, -.42, -1.0])
        v[s + ".point"] = np.array(REST["point"]) * (1 - near) + down * near
        v[s + ".palm"] = np.array(REST["palm"]) * (1 - near) + (way.T @ np.array([-1, 0, .1])) * near
        v[s + ".elbow"] = np.array(REST["elbow"]) * (1 - near) + np.array([.9, .6, 0]) * near
        v[s + ".curl"] = np.array(REST["curl"]) * (1 - near) + np.array([62, 66, 20]) * near
    return v, crate


def place_of_engine(p):
    return [round(-float(p[0]), 4), round(float(p[2]), 4), round(-float(p[1]), 4)]


def grown(t, start, end):
    """Pops up, stays, and goes."""
    k = np.clip((t - start) / .28, 0, 1)
    return float((1 + 1.7 * (k - 1) ** 3 + .7 * (k - 1) ** 2) * np.clip((end - t) / .15, 0, 1))


def back_line(v):
    """Points from the hips to the neck, a hand's breadth behind the bones."""
    place, way = AT["Hips"] + v["hips"], turn(*v["pelvis"])
    points = [place + way @ (0, .150, .015)]
    for bone, behind, up in (("Spine", .135, .02), ("Chest", .135, .02), ("Chest", .125, .14), ("Neck", .085, .01)):
        if bone != "Chest" or up < .1:
            place, way = place + way @ (AT[bone] - AT[UP[bone]]), way @ turn(*v[bone.lower()])
        points.append(place + way @ (0, behind, up))
    for _ in range(4):                          # corners cut off again and again make a curve
        points = [points[0], *[.75 * a + .25 * b if near else .25 * a + .75 * b for a, b in zip(points, points[1:]) for near in (True, False)], points[-1]]
    return points


def somebody(t):
    v, crate = body(t)
    R, root, hips = pose(v)
    weights = {k: float(at(keys, t)) for k, keys in MOOD.items()}
    for blink in BLINKS:
        shut = max(0, 1 - abs(t - blink) / .09)
        weights["BlinkLeft"] = weights["BlinkRight"] = max(weights.get("BlinkLeft", 0), shut)

    def joint(name):
        record = {"name": name, "children": [joint(b) for b, up in UP.items() if up == name]}
        if name in R:
            record["rotation"] = engine_angles(R[name])
        if name == "Hips":
            record["position"] = place_of_engine(hips - AT["Root"])
        return record
    model = {"template": "Models/People/Petter", "name": "Body", "children": [joint("Root"), {"name": "Apron", "active": False}, {"name": "Face", "components": [{"type": "SkinnedMesh", "weights": [round(100 * weights.get(n, 0)) for n in FACE]}]}]}
    return model, crate, v


def marks(t, v, seen):
    """The line of his back, and what it is worth."""
    found = []

    def disc(name, x, y, size, colour, children=()):
        return {"name": name, "rect": {"anchorMin": [0, 1], "anchorMax": [0, 1], "position": [round(x, 1), round(-y, 1), 0], "sizeDelta": [round(size, 1)] * 2},
                "components": [{"type": "CornerImage", "color": colour, "cornerRadius": round(size / 2, 1)}], "children": list(children)}
    for start, end, colour, icon in ((3.5, CUT - .2, "#D23F35", "Icons/Close"), (10.6, LENGTH + 1, "#1A8A54", "Icons/Check")):
        if not start < t < end:
            continue
        drawn = np.clip((t - start) / .7, 0, 1)
        fade = "%02X" % round(255 * min(1, (end - t) / .2))
        line = [seen(p) for p in back_line(v)]
        line = line[:max(2, round(len(line) * drawn))]
        for colour_, size in (("#FFFFFF", 17), (colour, 11)):
            found += [disc("Dot", x, y, size, colour_ + fade) for x, y in line]
        size = 118 * grown(t, start + (.9 if start < CUT else 3.1), end)
        if size > 2:
            mark = {"name": "Icon", "rect": {"sizeDelta": [round(size * .56, 1)] * 2}, "components": [{"type": "Image", "sprite": icon, "color": "white"}]}
            found.append(disc("Badge", 470, 110, size * 1.1, "#FFFFFF"))
            found.append(disc("Badge", 470, 110, size, colour, [mark]))
    return {"name": "Marks", "layer": 5, "components": ["Canvas", {"type": "CanvasScaler", "referenceSize": 0}], "children": found}


def scene(t):
    model, crate, v = somebody(t)
    # He looks to the learner's left; what is ahead of him is there, too.
    stand = {"name": "Stand", "position": [.20, 0, 1.72], "rotation": [0, 162, 0], "children": [
        model, {"template": "Models/Shop/FruitCrate", "name": "Crate", "position": place_of_engine(crate)}]}
    push = np.clip(t / CUT, 0, 1) if t < CUT else np.clip((t - CUT) / (LENGTH - CUT), 0, 1)
    far = 3.25 - .30 * push
    look = np.array([.20, .84, 1.54])
    eye = look + np.array([1, .24, .10]) * far
    way = look - eye
    camera = {"name": "Eye", "tag": "MainCamera", "position": [round(float(x), 4) for x in eye],
              "rotation": [-math.degrees(math.atan2(way[1], math.hypot(way[0], way[2]))), math.degrees(math.atan2(way[0], way[2])), 0],
              "components": [{"type": "Camera", "near": .05, "far": 60, "fieldOfView": 36, "background": "#E6EDF2"}]}
    light = {"name": "Light", "components": [{"type": "AmbientLight", "sky": [.885, .895, .92, 1], "ground": [.87, .84, .81, 1]}],
             "children": [{"name": "Sun", "components": [{"type": "Light", "color": [.87, .82, .74, 1]}], "rotation": [41.46, 147.99, 0]}]}

    def seen(p):
        """Where a place of his body is in the picture."""
        a = math.radians(stand["rotation"][1])
        x, y, z = place_of_engine(np.array(p) * SCALE)
        world = np.array(stand["position"]) + (x * math.cos(a) + z * math.sin(a), y, z * math.cos(a) - x * math.sin(a))
        ahead = way / np.linalg.norm(way)
        right = np.cross((0, 1, 0), ahead)
        right /= np.linalg.norm(right)
        rel = world - eye
        unit = SIZE[1] / 2 / math.tan(math.radians(18)) / (rel @ ahead)
        return SIZE[0] / 2 + rel @ right * unit, SIZE[1] / 2 - rel @ np.cross(ahead, right) * unit
    return [light, camera, {"template": "Templates/World/Shop"}, {"template": "Templates/World/Door"}, stand, marks(t, v, seen)]


def draw(t, target):
    with tempfile.TemporaryDirectory() as folder:
        for file, content in (("Config/Scenes", {"scenes": ["Scenes/Film"]}), ("Scenes/Film", scene(t))):
            path = pathlib.Path(folder, file + ".json")
            path.parent.mkdir(exist_ok=True)
            path.write_text(json.dumps(content), encoding="utf-8")
        subprocess.run([ROOT / "build/merivo", "--config", folder, "--size", f"{SIZE[0]}x{SIZE[1]}", "--density", "1", "--after", "1.2", "--picture", target], check=True,
                       env={**os.environ, "XDG_DATA_HOME": folder}, stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL)


# Heard with the pictures: the start in seconds, and how loud in decibels.
SOUNDS = [("ShopAmbience", 0, 10), ("ScenarioMusic", 0, -6), ("Footstep2", .25, 8), ("RankAlternativeDrag", 3.3, 6), ("Incorrect", 4.5, 1), ("Footstep3", CUT + .95, 8), ("Footstep5", CUT + 1.5, 8),
          ("RankAlternativeDrag", 12.0, 6), ("Correct", 13.7, 1)]


def join(frames):
    """Both ways, with a short blend between them."""
    first = round(CUT * RATE)
    inputs = [a for start in (0, first) for a in ("-framerate", str(RATE), "-start_number", str(start), "-i", str(frames / "%04d.png"))]
    inputs += [a for name, _, _ in SOUNDS for a in ("-i", str(ROOT / "assets" / "Sounds" / f"{name}.ogg"))]
    mix = [f"[{i}]aresample=44100,volume={loud}dB,adelay={round(start * 1000)}:all=1[a{i}]" for i, (_, start, loud) in enumerate(SOUNDS, 2)]
    graph = ";".join([f"[0]trim=end_frame={first},fps={RATE}[v0]", f"[1]fps={RATE}[v1]", f"[v0][v1]xfade=duration=0.32:offset={CUT - .34:.2f},format=yuv420p[v]", *mix,
                      "".join(f"[a{i}]" for i in range(2, len(SOUNDS) + 2)) + f"amix={len(SOUNDS)}:normalize=0,afade=d=0.4,afade=out:st={LENGTH - 1.4}:d=1[a]"])
    subprocess.run(["ffmpeg", "-v", "error", "-y", *inputs, "-filter_complex", graph, "-map", "[v]", "-map", "[a]", "-t", str(LENGTH - .36), "-c:v", "libx264", "-crf", "25", "-preset", "veryslow",
                    "-c:a", "aac", "-ac", "1", "-b:a", "48k", "-movflags", "+faststart", str(ROOT / "demo" / "product" / "content" / "Videos" / "lift_crate.mp4")], check=True)


def main():
    frames = ROOT / "build" / "film"            # what is there isn't drawn again
    frames.mkdir(parents=True, exist_ok=True)
    moments = [round(float(a) * RATE) for a in sys.argv[1:]] or range(round(LENGTH * RATE))
    with ThreadPoolExecutor(4) as pool:
        list(pool.map(lambda i: (frames / f"{i:04}.png").exists() or draw(i / RATE, frames / f"{i:04}.png"), moments))
    if len(sys.argv) == 1:
        join(frames)


if __name__ == "__main__":
    main()
