"""Makes the catalogue of scenarios from their first pages in the manuscript; `publish.py` calls it."""
import json
import xml.etree.ElementTree as xml

from documents import HERE, OFFERED, add, copy, keep, scenario_ids, write
from quizzes import localized
from reader import LANGUAGES


def called(page):
    return [*(row[language] for row in page["rows"] if row.get("part") == "name" for language in LANGUAGES), page["name"], page["id"]]


def ways(unlock, pages):
    """[[(scenario, how far)]]: a semicolon divides ways to unlock it, a comma what one of them takes. `pages` are those of all
    scenarios, which authors call by their names in any language, or their short names."""
    short = {name.lower(): each["id"] for each in pages for name in called(each)}

    def needed(text):
        name, _, how = text.strip().rpartition(" ")
        return short.get(name.lower(), name), how

    return [[needed(each) for each in way.split(",")] for way in unlock.split(";") if unlock != "none"]


def dependencies(scenario, found):
    if not found:
        return
    containers = add(scenario, "Dependencies")
    for way in found:
        needed = add(add(containers, "ScenarioDependencyContainer"), "Dependencies")
        for other, kind in way:
            dependency = add(needed, "ScenarioDependency")
            add(dependency, "ScenarioId", f"scenario-{other}")
            add(dependency, "DependencyType", kind)


def publish(sections):
    root = xml.Element("ScenarioData")
    scenarios = add(root, "Scenarios")
    pages = [s for s in sections if s["kind"] == "scenario"]
    numbers = scenario_ids(sections)
    for page in pages:
        facts, parts = page["facts"], {r["part"]: r for r in page["rows"]}
        summary = next(s for s in sections if s["kind"] == "summary" and s["file"] == page["file"])
        scenario = add(scenarios, "Scenario")
        add(scenario, "ResourceId", f"scenario-{page['id']}")
        add(scenario, "Id", numbers[page["id"]])
        add(scenario, "ScenarioToken", page["id"])
        add(scenario, "Image", facts["image"])
        if (picture := HERE / "pictures" / f"{facts['image']}.jpg").exists():
            copy(picture, picture.name)
        localized(scenario, "Name", parts["name"])
        localized(scenario, "Description", parts["description"])
        dependencies(scenario, ways(facts["unlock"], pages))
        feedbacks = add(scenario, "Feedbacks")
        for row in summary["rows"]:
            feedback = add(feedbacks, "ScenarioFeedback")
            add(feedback, "MinStars", row["stars"])
            add(feedback, "MaxStars", row["stars"])
            localized(add(feedback, "Feedback"), "Text", row)
        challenges = add(scenario, "Challenges")
        for challenge in facts.get("challenges", "").split():
            add(add(challenges, "ScenarioChallenge"), "ChallengeResourceId", challenge)
        add(scenario, "MaxScore", facts["max"])
        if "certify" in facts:
            add(scenario, "OverrideStarsToCertify", facts["certify"])
        add(scenario, "DurationInSeconds", 60 * int(facts["minutes"]))
        add(add(add(scenario, "Steps"), "ScenarioStepFlow"), "FlowId", f"flow-{page['id']}")

    category = add(add(root, "Categories"), "ScenarioCategory")
    add(category, "ResourceId", "category-all")
    add(category, "Id", 0)
    localized(category, "Name", next(r for s in sections for r in s["rows"] if r.get("key") == "category_shop"))
    ids = add(category, "ScenarioIds")
    for number in numbers.values():
        add(ids, "int", number)
    add(add(root, "ScenarioConfig"), "NumStarsToCertify", 4)
    write("Scenarios.xml", root)
    offer(pages, numbers)


def offer(pages, numbers):
    """The backend tells learners what they may play. Somebody may have said more about a scenario there."""
    text = OFFERED.read_text(encoding="utf-8")
    known = json.loads(text)["scenarios"]
    if [(each["token"], each["id"]) for each in known] == list(numbers.items()):
        return
    offered = [
        next((each for each in known if each["token"] == page["id"]), {}) | dict(id=numbers[page["id"]], token=page["id"], title=page["name"])
        for page in pages
    ]
    lines = ",\n".join("    " + json.dumps(each, ensure_ascii=False) for each in offered)
    keep(OFFERED, text[: text.index('"scenarios": [')] + f'"scenarios": [\n{lines}\n  ]\n}}\n')
