"""python3 bench/start/measure.py: how long it takes from the start of the process to the drawn menu of a learner who has been
here before, and how much memory, beside a browser that draws a page of twelve cards. Needs Debian's chromium, and
`ninja -C build bench-Start merivo-server`. `--pictures FOLDER` keeps what both have drawn."""
import argparse
import json
import os
import shutil
import statistics
import subprocess
import tempfile
import time
import urllib.request

HERE = os.path.dirname(os.path.abspath(__file__))
ROOT = os.path.dirname(os.path.dirname(HERE))
options = argparse.ArgumentParser()
options.add_argument("--rounds", type=int, default=5)
options.add_argument("--pictures")
options = options.parse_args()


def memory(process):
    """Of it and all that it has started, in MB. What several share counts once."""
    total, waiting = 0, [process]
    while waiting:
        one = waiting.pop()
        try:
            waiting += map(int, open(f"/proc/{one}/task/{one}/children").read().split())
            total += int(next(line for line in open(f"/proc/{one}/smaps_rollup") if line.startswith("Pss:")).split()[1])
        except (OSError, StopIteration):
            pass  # it has just ended
    return total / 1024


def measure(words, **settings):
    start, most = time.monotonic(), 0
    process = subprocess.Popen(words, stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL, **settings)
    while process.poll() is None:
        most = max(most, memory(process.pid))
        time.sleep(0.02)
    if process.returncode:
        raise SystemExit(f"{words[0]} has failed.")
    return time.monotonic() - start, most


def access_token(state):
    """As kari, a learner of the demo."""
    settings = json.load(open(os.path.join(state, "settings.json")))
    form = {"grant_type": "password", "company_name_key": "Acme", "username": "kari", "password": settings["passwords"]["kari"]}
    request = urllib.request.Request(settings["apiHost"] + "/api/v1/oauth/token", json.dumps(form).encode(), {"API-Token": settings["apiToken"]})
    return json.load(urllib.request.urlopen(request))["access_token"]


with tempfile.TemporaryDirectory() as folder:
    state, page, pictures = (os.path.join(folder, name) for name in ("state", "page", "drawn"))
    os.makedirs(page)
    os.makedirs(pictures)
    shutil.copy(os.path.join(HERE, "page.html"), page)
    os.symlink(os.path.join(ROOT, "demo", "product", "content", "Pictures"), os.path.join(page, "pictures"))
    server = subprocess.Popen(
        [os.path.join(ROOT, "build", "merivo-server"), "--content", os.path.join(ROOT, "demo", "product"), "--state", state], stdout=subprocess.PIPE
    )
    try:
        server.stdout.readline()
        app = [os.path.join(ROOT, "build", "bench", "bench-Start"), state, os.path.join(pictures, "app.png")]
        browser = [
            "chromium",
            "--headless=new",
            "--no-sandbox",
            f"--user-data-dir={folder}/profile",
            "--hide-scrollbars",
            "--window-size=360,640",
            "--force-device-scale-factor=1.5",
            f"--screenshot={pictures}/browser.png",
            f"file://{page}/page.html",
        ]
        home = {**os.environ, "XDG_DATA_HOME": os.path.join(folder, "data")}
        measure([*app, access_token(state)], env=home)
        measure(browser)  # neither comes from a cold disk
        results = [(measure(app, env=home), measure(browser)) for _ in range(options.rounds)]
    finally:
        server.terminate()
        server.wait()
    if options.pictures:
        shutil.copytree(pictures, options.pictures, dirs_exist_ok=True)

app, browser = ([statistics.median(values) for values in zip(*each)] for each in zip(*results))
print(f"app:     {app[0]:.2f} s, {app[1]:.0f} MB")
print(f"browser: {browser[0]:.2f} s, {browser[1]:.0f} MB")
print(f"share:   {app[0] / browser[0]:.0%} of the time, {app[1] / browser[1]:.0%} of the memory")
