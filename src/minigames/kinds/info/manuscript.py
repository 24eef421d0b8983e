from elements import Element


class Info(Element, kind="info"):
    record = "InfoMinigameElement"
    needed = {"info"}

    def count(self):
        return 0

    def publish_content(self, element):
        self.media(element, "Info", self.one("info"))
