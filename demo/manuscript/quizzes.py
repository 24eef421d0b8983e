"""Makes the quizzes and the wiki of the product from the manuscript; `publish.py` calls it."""
import xml.etree.ElementTree as xml

from documents import LANGUAGES, add, copy, write
from reader import HERE

KINDS = {
    "true-false": "TrueFalseMinigameElement",
    "choice": "MultipleChoiceTextMinigameElement",
    "pictures": "MultipleChoiceImagesMinigameElement",
    "carousel": "ImageCarouselMinigameElement",
    "ranking": "RankingMinigameElement",
    "connect": "ConnectMinigameElement",
    "chain": "ChoiceChainMinigameElement",
    "hotspot": "HotspotMinigameElement",
    "process": "HotspotMinigameElement",
    "bubbles": "BubblesMinigameElement",
    "picture-bubbles": "BubblesMinigameElement",
    "swipe": "SwipeMinigameElement",
    "blanks": "BlanksMinigameElement",
    "code": "CodeInputMinigameElement",
    "text": "UserInputMinigameElement",
    "info": "InfoMinigameElement",
    "survey-choice": "SurveyMultipleChoiceMinigame",
    "survey-ranking": "SurveyRankingMinigame",
    "survey-slider": "SurveySliderMinigame",
    "survey-text": "SurveyFreeTextMinigame",
    "dialogue": "DialogueMinigameElement",
}
# The answers of these are pictures alone; their names are for the reader of the manuscript.
SHOWS_PICTURES = ("pictures", "carousel", "picture-bubbles")


def localized(parent, name, row):
    elements = add(add(parent, name), "Elements")
    for short, language in LANGUAGES.items():
        element = add(elements, "Element")
        add(element, "Language", language)
        add(element, "Value", row[short])


class Element:
    def __init__(self, section, pictures):
        self.section, self.pictures = section, pictures
        self.id, self.facts, self.kind = section["id"], section["facts"], section["facts"]["kind"]

    def rows(self, *parts):
        return [row for row in self.section["rows"] if row["part"] in parts]

    def one(self, part):
        return self.rows(part)[0]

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

    def publish(self, parent):
        element = add(parent, KINDS[self.kind])
        add(element, "ResourceId", self.id)
        self.options(element)
        add(element, "UniqueName", self.id)
        if self.rows("question") and self.kind not in ("connect", "swipe"):
            self.media(element, "Question", self.one("question"))
        self.content(element)
        if self.kind.startswith("survey"):
            add(element, "CanSkip", "true")
            if "words" in self.facts: # before the first question, and after the last one
                add(element, "HasIntro", "true")
                add(element, "HasOutro", "true")
            add(element, "SpawnOnlyOnce", "true")

    def options(self, element):
        options = add(element, "OptionalData")
        if "score" in self.facts:
            worth(options, self.facts["score"])
        for mark, holds in {"IsProcessStep": self.kind == "process", "IsStorybook": "storybook" in self.facts}.items():
            if holds:
                option = add(options, "OptionalDataBool")
                add(option, "Name", mark)
                add(option, "Value", "true")

    def content(self, element):
        rows = self.rows("answer")
        if self.kind == "true-false":
            add(element, "Answer", "true" if self.one("question")["value"] == "yes" else "false")
        elif self.kind in ("choice", "bubbles", *SHOWS_PICTURES):
            add(element, "NumCorrect", sum(row["value"] == "yes" for row in rows))
            if self.kind == "picture-bubbles":
                add(element, "IsImageAnswers", "true")
            if self.kind == "pictures":
                add(element, "AnswerCount", len(rows))
            answers = add(element, "Answers")
            for i, row in enumerate(rows, 1):
                answer = self.answer(answers, "MultipleChoiceAnswer", i, row, self.kind not in SHOWS_PICTURES)
                add(answer, "IsCorrect", "true" if row["value"] == "yes" else "false")
        elif self.kind in ("ranking", "survey-choice", "survey-ranking"):
            answers = add(element, "Answers")
            if self.kind == "ranking":
                rows.sort(key=lambda row: int(row["value"]))
            for i, row in enumerate(rows, 1):
                self.answer(answers, "CompetenceAnswer", i, row)
        elif self.kind == "connect":
            localized(element, "Question", self.one("question"))
            self.pairs(add(element, "Answers"), "ConnectAnswer", {"Left": "left", "Right": "right"})
        elif self.kind == "chain":
            pairs = add(element, "AnswerPairs")
            self.pairs(pairs, "ChoiceChainAnswerPair", {"Correct": "right", "Incorrect": "wrong"})
        elif self.kind in ("hotspot", "process"):
            self.spots(add(element, "Answers"))
        elif self.kind == "swipe":
            self.sides(element)
        elif self.kind == "blanks":
            localized(element, "Statement", self.one("statement"))
            words = add(element, "IncorrectAnswers")
            for row in self.rows("word"):
                localized(words, "LocalizedString", row)
            add(element, "Image", self.picture(self.one("statement")["picture"]))
        elif self.kind in ("code", "text", "survey-slider"):
            for row in self.rows("answer", "prefix", "postfix", "from", "to"):
                localized(element, row["part"].capitalize(), row)
            if self.rows("alternative"):
                alternatives = add(element, "Alternatives")
                for row in self.rows("alternative"):
                    localized(alternatives, "LocalizedString", row)
        elif self.kind == "info":
            self.media(element, "Info", self.one("info"))
        elif self.kind == "dialogue":
            add(element, "DialogueId", self.facts["talk"])
            add(element, "Background", self.picture(self.facts["background"]))

    def pairs(self, parent, name, sides):
        first, second = sides.values()
        for row in self.rows(first):
            pair = add(parent, name)
            add(pair, "ResourceId", f"{self.id}-{row['value']}")
            other = next(r for r in self.rows(second) if r["value"] == row["value"])
            for (side, part), answer in zip(sides.items(), (row, other)):
                self.answer(pair, side, f"{row['value']}-{part}", answer)

    def spots(self, parent):
        for i, row in enumerate(self.rows("spot"), 1):
            answer = add(parent, "HotspotAnswer")
            add(answer, "ResourceId", f"{self.id}-{i}")
            shape = add(answer, "Hotspot", **{"xsi:type": "HotspotRectangle"})
            for edge, distance in zip(("Left", "Right", "Top", "Bottom"), row["value"].split()[1:]):
                add(shape, edge, float(distance))

    def sides(self, element):
        localized(element, "Question", self.one("question"))
        for side in ("left", "right"):
            bucket = add(element, side.capitalize())
            self.media(bucket, "Hint", next(row for row in self.rows("hint") if row["value"] == side))
            answers = add(bucket, "Answers")
            for i, row in enumerate((row for row in self.rows("answer") if row["value"] == side), 1):
                self.answer(answers, "CompetenceAnswer", f"{side}-{i}", row)
        add(element, "TravelDuration", 9)
        add(element, "Interval", 2.5)


def worth(options, right):
    for name, score in {"Right": right, "Wrong": "Quiz.Wrong"}.items():
        definition = add(options, "OptionalDataScoreDefinition")
        add(definition, "Name", name)
        add(definition, "Value", score)


def publish_quizzes(sections, pictures):
    """Gives what the index says of them."""
    index, elements = xml.Element("Containers"), None
    for section in sections:
        if section["kind"] == "container":
            container = xml.Element("MinigameContainer", {"xmlns:xsi": "http://www.w3.org/2001/XMLSchema-instance"})
            add(container, "ResourceId", section["id"])
            worth(add(container, "OptionalData"), "Quiz.Correct")
            add(container, "UniqueName", section["name"])
            articles = add(container, "RecommendedArticles")
            for article in section["facts"].get("articles", "").split():
                add(articles, "string", article)
            elements = add(container, "Elements")
            entry = add(index, "MinigameContainerIndex")
            add(entry, "ContainerResourceId", section["id"])
            add(entry, "ContainerName", section["name"])
            section["document"] = container
        elif section["kind"] == "element":
            Element(section, pictures).publish(elements)
    for section in sections:
        if "document" in section:
            write(f"Quizzes/{section['id']}.xml", section["document"])
    return index


def publish_wiki(sections, pictures):
    """The text of an article is markup inside its localized string."""
    def markup(rows, short):
        article = xml.Element("Article")
        for row in rows:
            if row["part"] == "image":
                pictures.add(row["picture"])
                add(article, "Image", row[short], name=row["picture"])
            elif row["part"] in ("title", "subtitle", "text"):
                add(article, {"title": "Title", "subtitle": "SubTitle", "text": "Text"}[row["part"]], row[short])
        return "".join(xml.tostring(element, encoding="unicode") for element in article)

    wiki = xml.Element("Wiki")
    for section in sections:
        if section["kind"] != "article":
            continue
        parts = {row["part"]: row for row in section["rows"]}
        article = add(wiki, "Article")
        add(article, "ResourceId", section["id"])
        for part in ("title", "category", "keywords"):
            localized(article, part.capitalize(), parts[part])
        add(article, "Priority", section["facts"]["priority"])
        localized(article, "Text", {short: markup(section["rows"], short) for short in LANGUAGES})
        add(article, "ScenarioId", section["facts"]["scenario"])
    write("Wiki.xml", wiki)


def publish(sections):
    pictures = set()
    index = xml.Element("MinigameIndex")
    index.append(publish_quizzes(sections, pictures))
    publish_wiki(sections, pictures)
    resources = add(index, "Resources")
    for picture in sorted(pictures):
        resource = add(resources, "MinigameResource")
        add(resource, "VersionName", picture)
        add(resource, "Type", "Image")
        copy(HERE / "pictures" / f"{picture}.jpg", f"{picture}.jpg")
    write("CompetenceIndex.xml", index)
