from documents import add
from elements import Element, localized


class Blanks(Element, kind="blanks"):
    record = "BlanksMinigameElement"
    needed = {"statement", "word"}
    pictured = "statement"

    def count(self):
        return sum(row["en"].count("[") for row in self.rows("statement"))

    def check_content(self, names):
        for row in self.rows("statement"):
            if row["en"].count("[") != row["nb"].count("[") or any(row[k].count("[") != row[k].count("]") for k in ("en", "nb")):
                self.wrong(row, "both languages need the same number of [blanks].")
        if not self.count():
            self.wrong(None, "the words that the learner puts in stand in [brackets].")

    def publish_content(self, element):
        localized(element, "Statement", self.one("statement"))
        words = add(element, "IncorrectAnswers")
        for row in self.rows("word"):
            localized(words, "LocalizedString", row)
        add(element, "Image", self.picture(self.one("statement")["picture"]))
