from documents import add
from elements import Element
from reader import NAMES, WHOLE, YES


class Dialogue(Element, kind="dialogue"):
    record = "DialogueMinigameElement"
    needed = set()
    more_facts = {"storybook?": YES, "talk?": WHOLE, "background?": NAMES}

    def count(self):
        return 0

    def check_content(self, names):
        for fact, named in {"talk": "dialogue", "background": "picture"}.items():
            if fact in self.facts:
                names.expect(named, self.facts[fact], self.section, fact)
            else:
                self.wrong(None, f"“- {fact}: …” is missing below this heading.")

    def marks(self):
        return ["IsStorybook"] if "storybook" in self.facts else []

    def publish_content(self, element):
        add(element, "DialogueId", self.facts["talk"])
        add(element, "Background", self.picture(self.facts["background"]))
