import itertools
import re

from documents import add
from elements import Element, localized
from reader import LANGUAGES


def written(text):
    """With a blank or a hyphen between any two words, and with a mark at the end or none. The first is as authors have it."""
    words = re.split("([ -])", text)
    between = [(mark, " -".replace(mark, "")) for mark in words[1::2]]
    for marks in itertools.product(*between):
        plain = "".join(itertools.chain(*itertools.zip_longest(words[::2], marks, fillvalue="")))
        yield from (plain + end for end in ("", ".", "!"))


def spellings(row):
    """As learners write it, too: the app takes only what is spelled as an answer, whatever its capitals."""
    ways = [list(written(row[short])) for short in LANGUAGES]
    for each in range(max(map(len, ways))):
        yield {short: texts[each % len(texts)] for short, texts in zip(LANGUAGES, ways)}


class Text(Element, kind="text"):
    record = "UserInputMinigameElement"
    needed = {"question", "answer"}
    extra = {"alternative"}
    longest = dict.fromkeys(("answer", "alternative"), 40)
    most_words = 8  # each blank doubles the ways to write it

    def check_content(self, names):
        for row in self.rows("answer", "alternative"):
            for language in LANGUAGES:
                if len(re.split("[ -]", row[language])) > self.most_words:
                    self.wrong(row, f"nobody types more than {self.most_words} words as they stand here: {row[language]}")

    def publish_content(self, element):
        localized(element, "Answer", self.one("answer"))
        accepted = [spelled for row in self.rows("answer", "alternative") for spelled in spellings(row)]
        alternatives = add(element, "Alternatives")
        for i, row in enumerate(accepted[1:], 1):
            if row not in accepted[:i]:
                localized(alternatives, "LocalizedString", row)
