#!/usr/bin/env python3
"""Makes the slides of the tutorial, one for each language, from ../texts.md. Needs Debian's chromium and ffmpeg."""
import html
import pathlib
import subprocess
import sys
import tempfile

HERE = pathlib.Path(__file__).resolve().parent
sys.path.insert(0, str(HERE.parent))
sys.dont_write_bytecode = True
import check  # noqa: E402
import publish  # noqa: E402

PAGE = """<meta charset="utf-8"><style>
@font-face {{ font-family: Inter; src: url({fonts}/Inter-Regular.otf) }}
@font-face {{ font-family: Inter; font-weight: 700; src: url({fonts}/Inter-Bold.otf) }}
* {{ margin: 0; box-sizing: border-box }}
body {{ width: 360px; height: 552px; font: 15px/21px Inter; color: #1D2B3E }}
header {{ height: 440px; background: url({picture}) 50% 50% / cover }}
div {{ position: absolute; left: 0; right: 0; bottom: 0; height: 140px; padding: 24px 20px 0; background: #FFF; border-radius: 28px 28px 0 0 }}
h1 {{ font-size: 24px; line-height: 30px; margin-bottom: 8px }}
</style><header></header><div><h1>{title}</h1><p>{text}</p></div>"""


def main():
    rows = {r["key"]: r for s in check.read(HERE.parent / "texts.md") for r in s["rows"] if r["_kind"] == "key"}
    with tempfile.TemporaryDirectory() as folder:
        for short, language in publish.LANGUAGES.items():
            target = publish.CONTENT / "Pictures" / language
            target.mkdir(parents=True, exist_ok=True)
            for number in range(1, 5):
                title, text = rows[f"tutorial{number}_title"], rows[f"tutorial{number}_text"]
                page, shot = pathlib.Path(folder, "page.html"), pathlib.Path(folder, "shot.png")
                page.write_text(PAGE.format(fonts=HERE.parents[2] / "assets/fonts", picture=HERE / f"{title['picture']}.jpg",
                                            title=html.escape(title[short]), text=html.escape(text[short])), encoding="utf-8")
                subprocess.run(["chromium", "--headless", "--no-sandbox", "--allow-file-access-from-files", "--hide-scrollbars",
                                "--force-device-scale-factor=2", "--window-size=360,552", f"--screenshot={shot}", page],
                               check=True, stderr=subprocess.DEVNULL)
                subprocess.run(["ffmpeg", "-v", "error", "-y", "-i", shot, "-q:v", "4", target / f"tutorial{number}.jpg"], check=True)


if __name__ == "__main__":
    main()
