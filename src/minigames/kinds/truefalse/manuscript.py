from documents import add
from elements import YES, Element


class TrueFalse(Element, kind="true-false"):
    record = "TrueFalseMinigameElement"
    values = {"question": YES}

    def publish_content(self, element):
        add(element, "Answer", "true" if self.one("question")["value"] == "yes" else "false")
