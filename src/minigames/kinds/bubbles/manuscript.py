from documents import add
from elements import Choice


class Bubbles(Choice, kind="bubbles"):
    record = "BubblesMinigameElement"
    longest = {"answer": 40}

    def count(self):
        return len(self.right())


class PictureBubbles(Bubbles, kind="picture-bubbles"):
    shows_pictures = True

    def publish_more(self, element):
        add(element, "IsImageAnswers", "true")
