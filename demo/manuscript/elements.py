"""The elements that quizzes consist of. Each kind is a class in `../../src/minigames/kinds/`, beside what plays it."""
import importlib.util
import re

from documents import add
from names import whole
from reader import HERE, LANGUAGES, SECTIONS, guess, written, wrong

KINDS = {}  # by the names that authors write
ONCE = ("question", "statement", "info", "from", "to", "prefix", "postfix")
YES = ("yes|no", "yes or no")


def localized(parent, name, row):
    elements = add(add(parent, name), "Elements")
    for short, text in written(row).items():
        element = add(elements, "Element")
        add(element, "Language", LANGUAGES[short])
        add(element, "Value", text)


def worth(options, right):
    for name, score in {"Right": right, "Wrong": "Quiz.Wrong"}.items():
        definition = add(options, "OptionalDataScoreDefinition")
        add(definition, "Name", name)
        add(definition, "Value", score)


class Element:
    """What all kinds do alike: `class Ranking(Element, kind="ranking")` is one, with what it has of its own."""

    record = None  # its class in the app
    needed = {"question"}  # the rows that it must have, by their first column
    extra = set()  # those that it may have
    values = {}  # for a row, how its value looks, and how to say so
    has_unique_values = False  # no two rows of a name have the same one
    longest = {}  # for a row, how many letters fit where it is shown
    pictured = None  # the row that shows nothing without a picture
    more_facts = {}  # that can stand below its heading, as in `reader.SECTIONS`

    def __init_subclass__(cls, kind=None):
        if kind:
            KINDS[kind] = cls
            SECTIONS["element"][1].update(cls.more_facts)

    def __init__(self, section):
        self.section, self.id, self.facts = section, section["id"], section["facts"]
        self.pictures = set()  # those that it was published with

    def count(self):
        """How many answers are scored."""
        return 1

    def check_content(self, names):
        """Names what its rows don't tell one by one."""

    def marks(self):
        """The truth values that the app finds with it."""
        return ()

    def publish_content(self, element):
        """All but its question."""

    def rows(self, *parts):
        return [row for row in self.section["rows"] if row["part"] in parts]

    def one(self, part):
        return self.rows(part)[0]

    def wrong(self, place, text):
        wrong(self.section, place, text)

    # Whether it can be played

    def check(self, names):
        for part in sorted(self.needed - {row["part"] for row in self.section["rows"]}):
            self.wrong(None, f"a row “{part}” is missing.")
        seen = set()
        for row in self.section["rows"]:
            self.check_row(row)
            this = row["part"], "" if row["part"] in ONCE else row["value"]
            if this in seen and (row["part"] in ONCE or self.has_unique_values):
                self.wrong(row, f"there is a row “{' | '.join(filter(None, this))}” already.")
            seen.add(this)
        answers = [(row[next(iter(LANGUAGES))], row["picture"]) for row in self.rows("answer")]
        for i, (row, answer) in enumerate(zip(self.rows("answer"), answers)):
            if answer in answers[:i]:
                self.wrong(row, f"“{answer[0]}” stands here twice.")
        if self.pictured and not any(row["picture"] for row in self.rows(self.pictured)):
            self.wrong(None, f"the {self.pictured} needs a picture.")
        names.expect("video", self.facts.get("video"), self.section, "video")
        score = self.facts.get("score", "Quiz.Correct")
        earned = names["score"].get(score, {}) if names.expect("score", score, self.section, "score") else {}
        if earned and not earned["_broken"] and self.count() and whole(earned["value"]) <= 0:
            self.wrong("score", f"“{score}” is nothing to earn with a right answer.")
        own = {name.rstrip("?") for kind in type(self).__mro__ for name in getattr(kind, "more_facts", ())}
        for fact in self.facts.keys() - own - {"kind", "video", "score"}:
            self.wrong(fact, f"“{self.facts['kind']}” has no “{fact}”.")
        self.check_content(names)

    def check_row(self, row):
        part, known = row["part"], self.needed | self.extra
        if part == "feedback":
            self.wrong(row, "the app shows no feedback after a quiz, so leave this row out.")
        elif part not in known:
            self.wrong(row, f"“{self.facts['kind']}” has no “{part}”." + guess(part, known))
        pattern, form = self.values.get(part, (".*", ""))
        if not re.fullmatch(pattern, row["value"]):
            self.wrong(row, f"the value must be {form}, not “{row['value']}”.")
        for language in LANGUAGES:
            if len(row[language]) > self.longest.get(part, 999):
                self.wrong(row, f"this text has {len(row[language])} characters, {self.longest[part]} fit here: {row[language]}")

    # Its document

    def publish(self, parent):
        element = add(parent, self.record)
        add(element, "ResourceId", self.id)
        options = add(element, "OptionalData")
        if "score" in self.facts:
            worth(options, self.facts["score"])
        # Places in the shop draw questions alone: the others would count there as perfect tasks, or as talks.
        for mark in [*self.marks(), *["NonSelectable"] * (not self.count())]:
            option = add(options, "OptionalDataBool")
            add(option, "Name", mark)
            add(option, "Value", "true")
        add(element, "UniqueName", self.id)
        self.publish_question(element)
        self.publish_content(element)

    def publish_question(self, element):
        if "question" in self.needed:
            self.media(element, "Question", self.one("question"))

    def picture(self, name):
        self.pictures.add(name)
        return name

    def media(self, parent, name, row, words=True):
        media = add(parent, name)
        if words:
            localized(media, "Text", row)
        if row["picture"]:
            add(media, "Image", self.picture(row["picture"]))
        if row["part"] in ("question", "info") and "video" in self.facts:
            add(media, "Video", self.facts["video"])

    def answer(self, parent, name, id, row, words=True):
        answer = add(parent, name)
        add(answer, "ResourceId", f"{self.id}-{id}")
        self.media(answer, "Alternative", row, words)
        return answer

    def answers(self, element, rows):
        answers = add(element, "Answers")
        for i, row in enumerate(rows, 1):
            self.answer(answers, "CompetenceAnswer", i, row)


class Choice(Element):
    """Some of its answers are right."""

    longest = {"answer": 70}
    needed = {"question", "answer"}
    values = {"answer": YES}
    shows_pictures = False  # alone: the names of the answers are for the reader of the manuscript

    def right(self):
        return [row for row in self.rows("answer") if row["value"] == "yes"]

    def check_content(self, names):
        if not self.right():
            self.wrong(None, "no answer is right (yes).")
        if len(self.right()) == len(self.rows("answer")):
            self.wrong(None, "no answer is wrong (no), so there is nothing to choose.")
        for row in self.rows("answer") if self.shows_pictures else ():
            if not row["picture"]:
                self.wrong(row, "this answer needs a picture.")

    def publish_content(self, element):
        add(element, "NumCorrect", len(self.right()))
        self.publish_more(element)
        answers = add(element, "Answers")
        for i, row in enumerate(self.rows("answer"), 1):
            answer = self.answer(answers, "MultipleChoiceAnswer", i, row, not self.shows_pictures)
            add(answer, "IsCorrect", "true" if row["value"] == "yes" else "false")

    def publish_more(self, element):
        """What stands before the answers."""


class PictureChoice(Choice):
    """One of its pictures is right."""

    shows_pictures = True

    def check_content(self, names):
        super().check_content(names)
        if len(self.right()) > 1:
            self.wrong(None, f"exactly one answer must be right (yes), not {len(self.right())}.")


class Pairs(Element):
    """Rows of two names, of which each has its counterpart with the same value."""

    sides = {}  # the names of the rows, each with that of its part of the record
    has_unique_values = True

    def count(self):
        return len(self.rows(next(iter(self.sides))))

    def check_content(self, names):
        first, second = self.sides
        if sorted(row["value"] for row in self.rows(first)) != sorted(row["value"] for row in self.rows(second)):
            self.wrong(None, f"each “{first}” needs a “{second}” with the same value.")
        for rows in map(self.rows, self.sides):
            seen = [[row[next(iter(LANGUAGES))], row["picture"]] for row in rows]
            for i, row in enumerate(rows):
                if seen[i] in seen[:i]:
                    self.wrong(row, f"“{seen[i][0]}” stands here twice, and nobody can know which one is meant.")

    def pairs(self, parent, name):
        first, second = self.sides
        for row in self.rows(first):
            pair = add(parent, name)
            add(pair, "ResourceId", f"{self.id}-{row['value']}")
            other = next(r for r in self.rows(second) if r["value"] == row["value"])
            for (part, side), answer in zip(self.sides.items(), (row, other)):
                self.answer(pair, side, f"{row['value']}-{part}", answer)


for file in sorted((HERE.parents[1] / "src" / "minigames" / "kinds").glob("*/manuscript.py")):
    found = importlib.util.spec_from_file_location(f"kind_{file.parent.name}", file)
    found.loader.exec_module(importlib.util.module_from_spec(found))
