from elements import Element, localized


class Code(Element, kind="code"):
    record = "CodeInputMinigameElement"
    needed = {"question", "answer"}
    extra = {"prefix", "postfix"}

    def publish_content(self, element):
        for row in self.rows("answer", "prefix", "postfix"):
            localized(element, row["part"].capitalize(), row)
