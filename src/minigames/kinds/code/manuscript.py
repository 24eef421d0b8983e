import re

from elements import Element, localized
from reader import LANGUAGES


class Code(Element, kind="code"):
    record = "CodeInputMinigameElement"
    needed = {"question", "answer"}
    extra = {"prefix", "postfix"}
    longest = {"answer": 9, "prefix": 10, "postfix": 10}
    room = 24  # letters in the line of a small phone, where a digit takes that of two

    def check_content(self, names):
        for row in self.rows("answer")[1:]:
            self.wrong(row, "a code has one answer. This one would count as wrong.")
        for row in self.rows("answer"):
            for language in LANGUAGES:
                if row[language] and not re.fullmatch(r"\d+([.,]\d+)*", row[language]):
                    self.wrong(row, f"a code consists of digits, not of “{row[language]}”. The kind “text” takes words.")
                beside = sum(len(other[language]) for other in self.rows("prefix", "postfix"))
                if beside > (room := self.room - 2 * len(row[language])):
                    self.wrong(row, f"beside {len(row[language])} digits, {room} letters of prefix and postfix fit, not {beside}.")
            if len({re.sub(r"\D", "", row[language]) for language in LANGUAGES}) > 1:
                self.wrong(row, "each language has another number. Which one is right?")

    def publish_content(self, element):
        for row in self.rows("answer", "prefix", "postfix"):
            localized(element, row["part"].capitalize(), row)
