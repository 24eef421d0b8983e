from documents import add
from elements import Pairs, localized


class Connect(Pairs, kind="connect"):
    record = "ConnectMinigameElement"
    needed = {"question", "left", "right"}
    sides = {"left": "Left", "right": "Right"}
    values = dict.fromkeys(sides, (r"\w+", "the number of its pair"))
    longest = dict.fromkeys(sides, 60)

    def check_content(self, names):
        super().check_content(names)
        if self.count() == 1:
            self.wrong(None, "with a single pair there is nothing to find out.")

    def publish_question(self, element):
        localized(element, "Question", self.one("question"))

    def publish_content(self, element):
        self.pairs(add(element, "Answers"), "ConnectAnswer")
