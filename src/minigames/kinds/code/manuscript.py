import re

from elements import Element, localized
from reader import LANGUAGES


class Code(Element, kind="code"):
    record = "CodeInputMinigameElement"
    needed = {"question", "answer"}
    extra = {"prefix", "postfix"}

    def check_content(self, names):
        for row in self.rows("answer"):
            for language in LANGUAGES:
                if row[language] and not re.fullmatch(r"\d[\d.,]*", row[language]):
                    self.wrong(row, f"a code consists of digits, not of “{row[language]}”. The kind “text” takes words.")

    def publish_content(self, element):
        for row in self.rows("answer", "prefix", "postfix"):
            localized(element, row["part"].capitalize(), row)
