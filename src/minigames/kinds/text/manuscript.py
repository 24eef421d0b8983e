from documents import add
from elements import Element, localized


class Text(Element, kind="text"):
    record = "UserInputMinigameElement"
    needed = {"question", "answer"}
    extra = {"alternative"}

    def publish_content(self, element):
        localized(element, "Answer", self.one("answer"))
        if self.rows("alternative"):
            alternatives = add(element, "Alternatives")
            for row in self.rows("alternative"):
                localized(alternatives, "LocalizedString", row)
