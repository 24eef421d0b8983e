from documents import add
from elements import Pairs


class Chain(Pairs, kind="chain"):
    record = "ChoiceChainMinigameElement"
    needed = {"question", "right", "wrong"}
    sides = {"right": "Correct", "wrong": "Incorrect"}
    values = dict.fromkeys(sides, (r"\w+", "the number of its pair"))
    longest = dict.fromkeys(sides, 70)

    def publish_content(self, element):
        self.pairs(add(element, "AnswerPairs"), "ChoiceChainAnswerPair")
