#!/usr/bin/env python3
"""Makes the slides of the tutorial, one for each language, from ../texts.md. Needs the same as make.py."""
import make  # first: it finds the others
import check
import publish


def slide(picture, title, text):
    def words(place, size, value, **more):
        return {"name": "Words", "rect": {"anchorMin": [0, 1], "anchorMax": 1, "pivot": [.5, 1], "position": [0, -place, 0], "sizeDelta": [-40, 80]},
                "components": [{"type": "RichTextUi", "text": value, "fontSize": size, "color": "#1D2B3E", **more}]}
    return [{"name": "Slide", "components": ["Canvas", {"type": "CanvasScaler", "referenceSize": 0}, {"type": "Image", "color": "white"}], "children": [
        {"name": "Picture", "rect": {"anchorMin": 0, "anchorMax": 1, "pivot": [.5, 1], "sizeDelta": [0, -112]}, "components": [{"type": "BackgroundImage", "texture": "Pictures/" + picture}]},
        {"name": "Sheet", "rect": {"anchorMin": 0, "anchorMax": [1, 0], "pivot": [.5, 0], "sizeDelta": [0, 140]}, "children": [
            {"template": "Templates/UI/SheetGround"}, words(24, 24, title, style=["Bold"]), words(62, 15, text, lineSpacing=19)]}]}]


def main():
    rows = {r["key"]: r for s in check.read(make.HERE.parent / "texts.md") for r in s["rows"] if r["_kind"] == "key"}
    for target, (title, text, mark) in publish.slides(rows).items():
        picture = rows[f"{target.stem}_title"]["picture"]
        target.parent.mkdir(parents=True, exist_ok=True)
        make.shoot(slide(picture, title, text), target, (360, 760), 0.2, pictures=[make.HERE / f"{picture}.jpg"], change=["-set", "comment", mark])


if __name__ == "__main__":
    main()
