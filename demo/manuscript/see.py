#!/usr/bin/env python3
"""Publishes the manuscript and shows one piece of it in the app.

  ./see.py lunch       a scenario, a quiz or one of its elements by its name, a dialogue by its number; without one the menu
  ./see.py 61 --wait   again after each change of the manuscript

An app that is open already shows it, else one is opened, with a server of its own. `./run` must have built them before."""
import json
import subprocess
import sys
import time
import urllib.request

import reader

ROOT = reader.HERE.parents[1]
BUILD, STATE = ROOT / "build", ROOT / "demo" / "state"


def ask(path, body=None):
    settings = json.loads((STATE / "settings.json").read_text(encoding="utf-8"))
    request = urllib.request.Request(settings["apiHost"] + path, json.dumps(body(settings)).encode() if body else None,
                                     {"API-Token": settings["apiToken"]})
    return json.load(urllib.request.urlopen(request, timeout=2))


def serve():
    """None when a server runs already."""
    try:
        ask("/api/v1/health")
        return None
    except OSError:
        server = subprocess.Popen([BUILD / "merivo-server", "--content", ROOT / "demo" / "product", "--state", STATE], stdout=subprocess.PIPE)
        server.stdout.readline()  # once it says its port, its settings are written
        return server


def link(name):
    """It signs in, and leads past the menu. With `test`, scenarios are open that have to be unlocked."""
    token = ask("/api/v1/oauth/token", lambda settings: dict(grant_type="password", company_name_key="Acme", username="kari",
                                                             password=settings["passwords"]["kari"]))["access_token"]
    kinds = {s["id"]: s["kind"] for f in reader.files() for s in reader.read(f) if s["kind"] in ("scenario", "dialogue", "container", "element")}
    if name and name not in kinds:
        sys.exit(f"There is nothing called “{name}”." + reader.guess(name, kinds))
    part = {"scenario": "scenario", "dialogue": "talk"}.get(kinds.get(name), "quiz")
    return f"merivo-demo://open?test=true&access={token}" + (f"&{part}={name}" if name else "")


def show(name):
    """The app; none when the manuscript has mistakes."""
    if subprocess.run([sys.executable, reader.HERE / "publish.py"]).returncode == 0:
        return subprocess.Popen([BUILD / "merivo", "--config", STATE, link(name)])


def written():
    return {f: f.stat().st_mtime for f in reader.files()}


def main():
    name, waits = next((word for word in sys.argv[1:] if word != "--wait"), None), "--wait" in sys.argv
    server, ours = serve(), None
    try:
        while True:
            before = written()
            app = show(name)
            ours = ours or app  # all others only hand their link over
            while waits and written() == before and not (server and ours and ours.poll() is not None):
                time.sleep(0.1)
            if written() == before:
                break
        if ours:
            ours.wait()
    except KeyboardInterrupt:
        if ours:
            ours.terminate()
    finally:
        if server:
            server.terminate()


if __name__ == "__main__":
    main()
