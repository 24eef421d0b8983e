from documents import add
from elements import Element, localized
from reader import LANGUAGES


def spellings(row):
    """As learners write it, too: the app takes only what is spelled as an answer, whatever its capitals."""
    for old, new in (("", ""), (" ", "-"), ("-", " ")):
        for end in ("", ".", "!"):
            yield {short: (row[short].replace(old, new) if old else row[short]) + end for short in LANGUAGES}


class Text(Element, kind="text"):
    record = "UserInputMinigameElement"
    needed = {"question", "answer"}
    extra = {"alternative"}

    def publish_content(self, element):
        localized(element, "Answer", self.one("answer"))
        accepted = [row for written in self.rows("answer", "alternative") for row in spellings(written)]
        alternatives = add(element, "Alternatives")
        for i, row in enumerate(accepted[1:], 1):
            if row not in accepted[:i]:
                localized(alternatives, "LocalizedString", row)
