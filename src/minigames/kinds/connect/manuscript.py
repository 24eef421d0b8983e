from documents import add
from elements import Pairs, localized


class Connect(Pairs, kind="connect"):
    record = "ConnectMinigameElement"
    needed = {"question", "left", "right"}
    sides = {"left": "Left", "right": "Right"}
    values = dict.fromkeys(sides, (r"\w+", "the number of its pair"))

    def publish_question(self, element):
        localized(element, "Question", self.one("question"))

    def publish_content(self, element):
        self.pairs(add(element, "Answers"), "ConnectAnswer")
