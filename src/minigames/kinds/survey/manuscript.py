from documents import add
from elements import Element, localized
from reader import YES


class Survey(Element):
    more_facts = {"words?": YES}  # before the first question, and after the last one
    longest = {"question": 100, "answer": 70, "from": 24, "to": 24}

    def count(self):
        return 0

    def publish(self, parent):
        super().publish(parent)
        element = parent[-1]
        add(element, "CanSkip", "true")
        if "words" in self.facts:
            add(element, "HasIntro", "true")
            add(element, "HasOutro", "true")
        add(element, "SpawnOnlyOnce", "true")


class SurveyChoice(Survey, kind="survey-choice"):
    record = "SurveyMultipleChoiceMinigame"
    needed = {"question", "answer"}
    more_facts = {**Survey.more_facts, "scale?": YES}  # its answers stay in their order

    def marks(self):
        return ["NonRandomized"] if self.facts.get("scale") == "yes" else []

    def publish_content(self, element):
        self.answers(element, self.rows("answer"))


class SurveyRanking(SurveyChoice, kind="survey-ranking"):
    record = "SurveyRankingMinigame"


class SurveySlider(Survey, kind="survey-slider"):
    record = "SurveySliderMinigame"
    needed = {"question", "from", "to"}

    def publish_content(self, element):
        for row in self.rows("from", "to"):
            localized(element, row["part"].capitalize(), row)


class SurveyText(Survey, kind="survey-text"):
    record = "SurveyFreeTextMinigame"
