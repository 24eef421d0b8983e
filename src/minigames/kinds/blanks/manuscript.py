from documents import add
from elements import Element, localized
from reader import LANGUAGES


class Blanks(Element, kind="blanks"):
    record = "BlanksMinigameElement"
    needed = {"statement", "word"}
    pictured = "statement"

    def count(self):
        return sum(row[next(iter(LANGUAGES))].count("[") for row in self.rows("statement"))

    def check_content(self, names):
        for row in self.rows("statement"):
            if len({row[language].count(bracket) for language in LANGUAGES for bracket in "[]"}) > 1:
                self.wrong(row, "all languages need the same number of [blanks].")
        if not self.count():
            self.wrong(None, "the words that the learner puts in stand in [brackets].")

    def publish_content(self, element):
        localized(element, "Statement", self.one("statement"))
        words = add(element, "IncorrectAnswers")
        for row in self.rows("word"):
            localized(words, "LocalizedString", row)
        add(element, "Image", self.picture(self.one("statement")["picture"]))
