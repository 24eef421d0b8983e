from documents import add
from elements import Choice, PictureChoice


class TextChoice(Choice, kind="choice"):
    record = "MultipleChoiceTextMinigameElement"

    def count(self):
        return min(2, max(1, len(self.right())))


class Pictures(PictureChoice, kind="pictures"):
    record = "MultipleChoiceImagesMinigameElement"

    def publish_more(self, element):
        add(element, "AnswerCount", len(self.rows("answer")))
