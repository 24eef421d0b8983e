from documents import add
from elements import Element, localized

SIDES = ("left", "right")


class Swipe(Element, kind="swipe"):
    record = "SwipeMinigameElement"
    needed = {"question", "hint", "answer"}
    values = dict.fromkeys(("hint", "answer"), ("left|right", "left or right"))
    longest = {"hint": 16, "answer": 45}

    def count(self):
        return len(self.rows("answer"))

    def check_content(self, names):
        if sorted(row["value"] for row in self.rows("hint")) != sorted(SIDES):
            self.wrong(None, "one row “hint | left” and one “hint | right” are needed.")

    def publish_question(self, element):
        localized(element, "Question", self.one("question"))

    def publish_content(self, element):
        for side in SIDES:
            bucket = add(element, side.capitalize())
            self.media(bucket, "Hint", next(row for row in self.rows("hint") if row["value"] == side))
            answers = add(bucket, "Answers")
            for i, row in enumerate((row for row in self.rows("answer") if row["value"] == side), 1):
                self.answer(answers, "CompetenceAnswer", f"{side}-{i}", row)
        add(element, "TravelDuration", 9)
        add(element, "Interval", 2.5)
