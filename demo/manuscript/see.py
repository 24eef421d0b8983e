#!/usr/bin/env python3
"""Publishes the manuscript and shows one piece of it in the app. One that is open already shows it, else it is opened, with a
server of its own. `./run` must have built them before."""
import argparse
import fcntl
import json
import os
import re
import shutil
import signal
import subprocess
import sys
import time
import urllib.request

import reader

ROOT = reader.HERE.parents[1]
BUILD, STATE = ROOT / "build", ROOT / "demo" / "state"
LOG = STATE / "app.log"
SWITCHES = STATE / "Config" / "DeveloperSettings.json"


def names():
    """Of the company and its product, as the backend has them."""
    company, product = (json.loads((ROOT / "demo/product/backend" / f"{file}.json").read_text(encoding="utf-8")) for file in ("company", "product"))
    return dict(CompanyName=company["name_key"], ProductName=product["token"])


def ask(path, body=None):
    settings = json.loads((STATE / "settings.json").read_text(encoding="utf-8"))
    request = urllib.request.Request(
        settings["apiHost"] + path, json.dumps(body(settings)).encode() if body else None, {"API-Token": settings["apiToken"]}
    )
    direct = urllib.request.build_opener(urllib.request.ProxyHandler({}))  # whatever proxy leads to the web
    return json.load(direct.open(request, timeout=2))


def serve():
    """None when a server runs already."""
    try:
        ask("/api/v1/health")
        return None
    except OSError:
        server = subprocess.Popen([BUILD / "merivo-server", "--content", ROOT / "demo" / "product", "--state", STATE], stdout=subprocess.PIPE)
        if not server.stdout.readline():  # once it says its port, its settings are written
            sys.exit("The server doesn't start.")
        return server


def link(name):
    """It signs in, and leads past the menu. With `test`, scenarios are open that have to be unlocked."""
    token = ask(
        "/api/v1/oauth/token",
        lambda settings: dict(
            grant_type="password", company_name_key=names()["CompanyName"], username="kari", password=settings["passwords"]["kari"]
        ),
    )["access_token"]
    kinds = {s["id"]: s["kind"] for f in reader.files() for s in reader.read(f) if s["kind"] in ("scenario", "dialogue", "container", "element")}
    if name and name not in kinds:
        sys.exit(f"There is nothing called “{name}”." + reader.guess(name, kinds))
    part = {"scenario": "scenario", "dialogue": "talk"}.get(kinds.get(name), "quiz")
    scheme = "-".join(names().values()).lower()  # company and product, as phones know them
    return f"{scheme}://open?test=true&access={token}" + (f"&{part}={name}" if name else "")


def preview():
    """Those of the server, and a way to the menu without the questions that learners are asked at their first start."""
    folder = STATE / "preview"
    shutil.copytree(STATE / "Config", folder / "Config", dirs_exist_ok=True)
    scenes = (ROOT / "assets" / "Config" / "Scenes.json").read_text(encoding="utf-8")
    for question in "Splash", "Region", "Download", "Language":
        scenes = scenes.replace(f'"Scenes/{question}", ', "")
    (folder / "Config" / "Scenes.json").write_text(scenes, encoding="utf-8")
    package = json.loads((ROOT / "assets" / "Config" / "ApplicationConfiguration.json").read_text(encoding="utf-8"))
    (folder / "Config" / "ApplicationConfiguration.json").write_text(json.dumps(package | names()), encoding="utf-8")
    return folder


def device(language):
    """One on which somebody has chosen the language."""
    preferences = STATE / language / "merivo" / "Preferences-later.json"  # what the app adds to those that it has
    preferences.parent.mkdir(parents=True, exist_ok=True)
    preferences.write_text(json.dumps({f"Language_{names()['ProductName']}": language}), encoding="utf-8")
    return dict(os.environ, XDG_DATA_HOME=str(STATE / language))


def publish(*words, **options):
    """In a session of its own, where Ctrl+C doesn't reach it."""
    return subprocess.run([sys.executable, reader.HERE / "publish.py", *words], start_new_session=True, **options).returncode == 0


def name_quizzes(name):
    """A talk that is shown alone has its stage to itself, so that the quizzes within it are left out."""
    for row in (r for f in reader.files() for s in reader.read(f) if s["kind"] == "dialogue" and s["id"] == name for r in s["rows"]):
        for quiz in re.findall(r"\b(?:PlayContainer|PlayMinigame):([\w-]+)", row.get("tags", "")):
            print(f"Line {row['node']} plays a quiz, which is left out here: see.py {quiz} shows it.")


def show(name, line, language):
    """The app; none when the manuscript has mistakes."""
    if publish(*[f"{name}.{line}"] * bool(line)):
        name_quizzes(name)
        with open(LOG, "a") as log:
            return subprocess.Popen([BUILD / "merivo", "--config", preview(), link(name)], stderr=log, env=device(language) if language else None)


def follow():
    """Has the app bring what is published while it runs. False when one that is open may have begun without."""
    known = SWITCHES.exists()
    package = json.loads((ROOT / "assets" / "Config" / SWITCHES.name).read_text(encoding="utf-8"))
    SWITCHES.write_text(json.dumps(package | dict(bringNewContent=True)))
    return known


def watch_alone():
    """Two that publish what is saved would take the app from each other."""
    STATE.mkdir(exist_ok=True)
    watched = os.open(STATE / "watched", os.O_RDWR | os.O_CREAT)  # it stays open, and locked, for as long as this program runs
    try:
        fcntl.flock(watched, fcntl.LOCK_EX | fcntl.LOCK_NB)
    except OSError:
        other = os.read(watched, 999).decode()
        sys.exit(f"“see.py {other}” is running already, and shows what you save. End it first (Ctrl+C), or leave out --wait.")
    os.truncate(watched, 0)
    os.write(watched, " ".join(sys.argv[1:]).encode())


def written():
    """Of pictures and models, too."""
    read = [f for f in reader.HERE.rglob("*") if f.suffix in (".md", ".json", ".jpg", ".glb")]
    return {f: f.stat().st_mtime for f in read + reader.misnamed() if f.exists()}


def explain(app):
    """Why somebody who expected a window sees none."""
    lines = LOG.read_text(encoding="utf-8", errors="replace").splitlines()
    if app.returncode:
        sys.exit("The app has ended: " + "\n".join(lines[-2:]) + f"\nAll that it said stands in {LOG}.")
    if lines and lines[-1].startswith("Merivo runs already"):
        sys.exit("Another app is open, with a server of its own. Close it first.")


def main():
    for end in signal.SIGTERM, signal.SIGINT:  # the app and the server go, too
        signal.signal(end, lambda *_: sys.exit())
    parser = argparse.ArgumentParser(description=__doc__)
    parser.add_argument(
        "name",
        nargs="?",
        help="a scenario, a quiz or one of its elements, or a dialogue's number, also with that of the line "
        "at which it begins (14.21); without one the menu",
    )
    parser.add_argument("--language", choices=reader.LANGUAGES.values(), help="the app opens in this language")
    parser.add_argument("--wait", action="store_true", help="shows it again whenever a file of the manuscript is saved")
    words = parser.parse_args()
    name, _, line = (words.name or "").partition(".")
    if not (BUILD / "merivo").exists():
        sys.exit("Build the app first: ./run")
    if words.wait:
        watch_alone()
    server, ours = serve(), None
    LOG.write_text("")
    follows = follow()
    is_guest = follows and not server  # another one has opened the app, and tidies up when it is closed
    try:
        while True:
            before = written()
            app = show(name, line, words.language)
            ours = ours or app  # all others only hand their link over
            while words.wait and written() == before and not (server and ours and ours.poll() is not None):
                time.sleep(0.1)
            if ours and ours.poll() == 0 and not server and not follows:
                print("The app was open already: close it, and call this again, so that it shows what you change.")
                follows = True
            if written() == before:
                break
        if not ours:
            sys.exit(1)  # what is wrong has been named
        ours.wait()
        if server:
            explain(ours)
    finally:
        signal.signal(signal.SIGINT, signal.SIG_IGN)  # who presses it again
        if not is_guest:
            publish(capture_output=True)  # all talks from their beginning
            SWITCHES.unlink(missing_ok=True)
        for process in filter(None, (ours, server)):
            process.terminate()


if __name__ == "__main__":
    main()
