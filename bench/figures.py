"""python3 bench/figures.py: all figures that the product is held to, each beside its limit, in less than five minutes on a quiet
machine without a graphics card. Needs Debian's chromium and npm, and
`ninja -C build bench-Learner bench-Shop bench-Start merivo-server test-app`. Names of figures (start, shop, frames, talk, runs)
measure only those."""
import os
import re
import subprocess
import sys
import time

HERE = os.path.dirname(os.path.abspath(__file__))
BUILD = os.path.join(os.path.dirname(HERE), "build")


def output(*words, **settings):
    # Some end with complaints about what flows log; their figures are there all the same.
    return subprocess.run(words, cwd=BUILD, env={**os.environ, **settings}, stdout=subprocess.PIPE, stderr=subprocess.DEVNULL, text=True).stdout


def numbers(pattern, text):
    found = re.search(pattern, text)
    if not found:
        raise ValueError("nothing was measured")
    return [float(each) for each in found.groups()]


def tell(name, value, limit, unit, atLeast=False):
    isGood = value >= limit if atLeast else value <= limit
    print(f"{'good ' if isGood else 'WORSE'} {name}: {value:.4g}{unit} ({'at least' if atLeast else 'at most'} {limit:g}{unit})", flush=True)


def start():
    text = output("python3", os.path.join(HERE, "start", "measure.py"), "--rounds", "3")
    print(text, end="")
    duration, memory = numbers(r"share: +(\d+)% of the time, (\d+)% of the memory", text)
    tell("from the icon to the menu, of the browser's time", duration, 33, " %")
    tell("memory there, of the browser's", memory, 33, " %")


def shop():
    (theirs,) = numbers(r"([\d.]+) pictures a second", output("python3", os.path.join(HERE, "three", "measure.py")))
    (ours,) = numbers(r"pictures a second=([\d.]+)", output("bench/bench-Shop", "--benchmark_filter=width:540/height:960/walks:1"))
    print(f"pictures of the shop a second: {ours:.1f}, three.js {theirs:.1f}")
    tell("pictures of the shop, of those of three.js", ours / theirs, 5, " times", atLeast=True)


def frames():
    text = output("bench/bench-Learner", "--gtest_filter=*Opens")
    for name in ("the menu comes", "a scenario opens", "walks and talks", "quiz pages", "the summary and the way back"):
        (clock,) = numbers(name + r", longest of \d+ frames by the clock: (\d+)", text)
        (own,) = numbers(name + r", longest of \d+ frames by the main thread's processor: (\d+)", text)
        tell(f"{name}, longest frame ({own:.0f} ms of processor)", clock, 33, " ms")


def talk():
    mean, most = numbers(r"talks that wait: ([\d.]+) of a core, at most ([\d.]+)", output("bench/bench-Learner", "--gtest_filter=*Talks"))
    tell(f"a talk that waits (on average {mean:.2f})", most, 0.2, " of a core")


def runs():
    text = output("tests/test-app", "--gtest_filter=ManyRunsTest.*", RUNS="8")
    memory = [int(each) for each in re.findall(r"^\d+: \d+ \d+ (\d+) ", text, re.M)]
    if len(memory) < 8:
        raise ValueError("the runs did not end")
    each = (min(memory[4:]) - min(memory[:4])) / 4  # some comes and goes
    tell(f"a hundred runs ({each / 1000:.0f} kB more each), of the memory of three", 1 + 97 * max(0, each) / memory[0], 1.05, " times")


wanted = sys.argv[1:] or ["start", "shop", "frames", "talk", "runs"]
for name in wanted:
    begin = time.monotonic()
    try:
        {"start": start, "shop": shop, "frames": frames, "talk": talk, "runs": runs}[name]()
    except ValueError as problem:
        print(f"WORSE {name}: {problem}")
    print(f"      ({name} took {time.monotonic() - begin:.0f} s)", flush=True)
