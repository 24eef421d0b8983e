"""python3 bench/styles/measure.py: how long a browser takes to style the tree of bench/Styles.cpp. Needs Debian's chromium."""
import json
import os
import re
import subprocess
import tempfile

HERE = os.path.dirname(os.path.abspath(__file__))
read = lambda name: open(os.path.join(HERE, name)).read()
with tempfile.TemporaryDirectory() as folder:
    page = os.path.join(folder, "page.html")
    open(page, "w").write(read("page.html").replace("/* sheet.css */", read("sheet.css")))
    answer = subprocess.run(
        ["chromium", "--headless=new", "--no-sandbox", f"--user-data-dir={folder}/profile", "--dump-dom", page],
        stdout=subprocess.PIPE,
        stderr=subprocess.DEVNULL,
        timeout=120,
        text=True,
    ).stdout
result = json.loads(re.search("<title>(.*?)</title>", answer)[1])
print(f"{result['elements']} elements: {result['style']:.2f} ms, {result['styleWithNewRules']:.2f} ms with a sheet that is read anew")
