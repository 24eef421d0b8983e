"""Makes the quizzes and the wiki of the product from the manuscript; `publish.py` calls it."""
import xml.etree.ElementTree as xml

from documents import CONTENT, add, copy, scenario_ids, write
from reader import LANGUAGES
from elements import KINDS, localized, worth
from reader import HERE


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
            element = KINDS[section["facts"]["kind"]](section)
            element.publish(elements)
            pictures |= element.pictures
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

    wiki, scenarios = xml.Element("Wiki"), scenario_ids(sections)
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
        add(article, "ScenarioId", scenarios[section["facts"]["scenario"]])
    write("Wiki.xml", wiki)


def publish(sections):
    # Those of elements and articles are added. The first stands behind talks that name none.
    pictures = {"DialogBackground"}
    pictures |= {tag[3:] for s in sections for r in s["rows"] for tag in r.get("tags", "").split() if tag.startswith("bg:")}
    index = xml.Element("MinigameIndex")
    index.append(publish_quizzes(sections, pictures))
    publish_wiki(sections, pictures)
    for picture in pictures:
        copy(HERE / "pictures" / f"{picture}.jpg", f"{picture}.jpg")
    # Who takes all content along before they play has what scenarios show and play, too.
    icons = {s["facts"]["icon"] for s in sections if s["kind"] == "challenge"}
    sounds = {file.stem for file in (CONTENT / "Sounds").glob("*.ogg")}
    resources = add(index, "Resources")
    for kind, names in {"Image": pictures | icons, "Sound": sounds}.items():
        for name in sorted(names):
            resource = add(resources, "MinigameResource")
            add(resource, "VersionName", name)
            add(resource, "Type", kind)
    write("CompetenceIndex.xml", index)
