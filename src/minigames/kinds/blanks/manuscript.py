import re

from documents import add
from elements import Element, localized
from reader import LANGUAGES


class Blanks(Element, kind="blanks"):
    record = "BlanksMinigameElement"
    needed = {"statement", "word"}
    pictured = "statement"
    longest = {"word": 24}

    def count(self):
        return sum(row[next(iter(LANGUAGES))].count("[") for row in self.rows("statement"))

    def check_content(self, names):
        for row in self.rows("statement", "word"):
            for language in LANGUAGES:
                left = re.sub(r"\[[^][\s]([^][]*[^][\s])?\]", "", row[language]) if row["part"] == "statement" else row[language]
                if "[" in left or "]" in left:
                    self.wrong(row, f"only what the learner puts in stands in [brackets], each word in its own: {row[language]}")
        for row in self.rows("statement"):
            if len({row[language].count("[") for language in LANGUAGES}) > 1:
                self.wrong(row, "all languages need the same number of [blanks].")
            for word in (word for language in LANGUAGES for word in re.findall(r"\[(.*?)\]", row[language])):
                if len(word) > self.longest["word"]:
                    self.wrong(row, f"“{word}” has {len(word)} characters, {self.longest['word']} fit into a blank.")
        if not self.count():
            self.wrong(None, "the words that the learner puts in stand in [brackets].")

    def publish_content(self, element):
        localized(element, "Statement", self.one("statement"))
        words = add(element, "IncorrectAnswers")
        for row in self.rows("word"):
            localized(words, "LocalizedString", row)
        add(element, "Image", self.picture(self.one("statement")["picture"]))
