import re

from documents import add
from elements import Element

AREA = r"rect( 0| 0?\.\d+){4}"
FINGER = 0.05  # of the picture


class Hotspot(Element, kind="hotspot"):
    record = "HotspotMinigameElement"
    needed = {"question", "spot"}
    values = {"spot": (AREA, "an area such as “rect .1 .5 .2 .3”")}
    pictured = "question"

    def count(self):
        return len(self.rows("spot"))

    def check_content(self, names):
        seen = []
        for row in self.rows("spot"):
            if not re.fullmatch(AREA, row["value"]):
                continue  # has been named
            left, right, top, bottom = map(float, row["value"].split()[1:])
            if left + right > 1 - FINGER or top + bottom > 1 - FINGER:
                self.wrong(row, "nobody can tap this area: left and right, and top and bottom, must leave more of the picture.")
            if any(left < 1 - r and l < 1 - right and top < 1 - b and t < 1 - bottom for l, r, t, b in seen):
                self.wrong(row, "this area lies over that of another row, and a tap there could mean both.")
            seen.append((left, right, top, bottom))

    def publish_content(self, element):
        answers = add(element, "Answers")
        for i, row in enumerate(self.rows("spot"), 1):
            answer = add(answers, "HotspotAnswer")
            add(answer, "ResourceId", f"{self.id}-{i}")
            shape = add(answer, "Hotspot", **{"xsi:type": "HotspotRectangle"})
            for edge, distance in zip(("Left", "Right", "Top", "Bottom"), row["value"].split()[1:]):
                add(shape, edge, float(distance))


class ProcessStep(Hotspot, kind="process"):
    def marks(self):
        return ["IsProcessStep"]
