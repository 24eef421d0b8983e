from elements import Element


class Ranking(Element, kind="ranking"):
    record = "RankingMinigameElement"
    needed = {"question", "answer"}
    values = {"answer": (r"\d+", "its place, in digits")}
    has_unique_values = True
    longest = {"answer": 70}

    def check_content(self, names):
        if self.count() == 1:
            self.wrong(None, "a single answer can't be put in order.")

    def count(self):
        return len(self.rows("answer"))

    def publish_content(self, element):
        self.answers(element, sorted(self.rows("answer"), key=lambda row: int(row["value"])))
