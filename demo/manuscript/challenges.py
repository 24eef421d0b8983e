"""Makes the challenges of the scenarios from the manuscript; `publish.py` calls it."""
import xml.etree.ElementTree as xml

from documents import add, copy, write
from quizzes import localized
from reader import HERE

ICONS = HERE.parents[1] / "assets" / "Icons"


def challenge(parent, section):
    facts, rows = section["facts"], section["rows"]
    record = add(parent, "Challenge")
    add(record, "ResourceId", section["id"])
    add(record, "Identifier", facts["identifier"])
    for name in ("name", "description"):
        localized(record, name.capitalize(), next(row for row in rows if row["part"] == name))
    add(record, "Icon", facts["icon"])
    feedbacks = add(record, "Feedbacks")
    for row in rows:
        if row["part"] == "feedback":
            feedback = add(feedbacks, "ChallengeFeedback")
            add(feedback, "ResourceId", f"{section['id']}-{row['value']}")
            add(feedback, "MinLimit", row["value"])
            localized(feedback, "Feedback", row)
    kind, *categories = facts["trigger"].split()
    trigger = add(record, kind)
    if categories:
        names = add(trigger, "ScoreCategories")
        for category in categories:
            add(names, "string", category)
    add(record, "HasCombo", "true")
    add(record, "ComboCount", facts["combo"])
    add(record, "ComboBonusScoreDefinition", facts["bonus"])


def publish(sections):
    challenges = xml.Element("Challenges")
    for section in sections:
        if section["kind"] == "challenge":
            challenge(challenges, section)
            icon = f"{section['facts']['icon']}.png"
            copy(ICONS / icon, icon)
    write("Challenges.xml", challenges)
