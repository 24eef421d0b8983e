"""python3 bench/three/measure.py [options]: how many pictures a second a well-tuned three.js page draws of the shop, in a browser
without a graphics card, and how much processor time each takes. Needs Debian's chromium and npm. `--picture out.png` keeps the
last one."""
import argparse
import base64
import http.server
import json
import os
import subprocess
import tempfile
import threading

HERE = os.path.dirname(os.path.abspath(__file__))
ROOT = os.path.dirname(os.path.dirname(HERE))
options = argparse.ArgumentParser()
options.add_argument("--size", default="540x960")
options.add_argument("--seconds", type=float, default=5)
options.add_argument("--rests", action="store_true", help="the camera")
options.add_argument("--picture")
options = options.parse_args()

modules = os.path.join(ROOT, "build", "three")
if not all(os.path.exists(os.path.join(modules, "node_modules", name)) for name in ("three", "meshoptimizer")):
    os.makedirs(modules, exist_ok=True)
    # With its version, as the bare name would mean a folder "three" that lies here.
    subprocess.run(
        ["npm", "install", "--prefix", modules, "--no-audit", "--no-fund", "three@latest", "meshoptimizer"], check=True, stdout=subprocess.DEVNULL
    )

PLACES = {
    "/meshopt/": os.path.join(modules, "node_modules", "meshoptimizer"),
    "/three/": os.path.join(modules, "node_modules", "three"),
    "/models/": os.path.join(ROOT, "assets", "Models"),
    "/": HERE,
}
result, arrived = {}, threading.Event()


def processor_time(process):
    """Of it and all that it has started, in seconds."""
    total, waiting = 0, [process]
    while waiting:
        one = waiting.pop()
        try:
            for task in os.listdir(f"/proc/{one}/task"):
                waiting += map(int, open(f"/proc/{one}/task/{task}/children").read().split())
            fields = open(f"/proc/{one}/stat").read().rpartition(")")[2].split()
            total += (int(fields[11]) + int(fields[12])) / os.sysconf("SC_CLK_TCK")
        except OSError:
            pass  # it has ended
    return total


class Server(http.server.SimpleHTTPRequestHandler):
    extensions_map = {**http.server.SimpleHTTPRequestHandler.extensions_map, ".js": "text/javascript"}

    def translate_path(self, path):
        start = next(start for start in PLACES if path.startswith(start))
        return os.path.join(PLACES[start], path[len(start) :].partition("?")[0])

    def do_POST(self):
        if self.path == "/start":
            result["before"] = processor_time(browser.pid)
        else:
            result["after"] = processor_time(browser.pid)
            result.update(json.loads(self.rfile.read(int(self.headers["Content-Length"]))))
            arrived.set()
        self.send_response(204)
        self.end_headers()

    def log_message(self, *_):
        pass


server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), Server)
threading.Thread(target=server.serve_forever, daemon=True).start()
width, height = options.size.split("x")
address = (
    f"http://127.0.0.1:{server.server_port}/page.html?width={width}&height={height}&seconds={options.seconds}" f"&walks={int(not options.rests)}"
)
with tempfile.TemporaryDirectory(ignore_cleanup_errors=True) as profile:
    browser = subprocess.Popen(
        [
            "chromium",
            "--headless=new",
            "--no-sandbox",
            f"--user-data-dir={profile}",
            "--use-gl=angle",
            "--use-angle=gl-egl",
            "--ignore-gpu-blocklist",
            "--disable-gpu-watchdog",
            f"--window-size={width},{height}",
            address,
        ],
        stdout=subprocess.DEVNULL,
        stderr=open(os.path.join(modules, "browser.log"), "w"),
    )
    isThere = arrived.wait(60)
    browser.terminate()
    browser.wait()
if not isThere:
    raise SystemExit("The page has not answered; build/three/browser.log may tell why.")
each = (result["after"] - result["before"]) / result["count"] * 1000
print(f"{result['rate']:.1f} pictures a second, {each:.0f} ms of processor time each, {result['driver']}")
if options.picture:
    open(options.picture, "wb").write(base64.b64decode(result["picture"].partition(",")[2]))
