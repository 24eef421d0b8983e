#!/usr/bin/env python3
"""Makes the documents of the product from the manuscript: scenarios, dialogues, quizzes, the wiki, people, scores, texts and flows.

`publish.py` writes them into ../product/content, and the places into the package, but nothing while the manuscript has a mistake.
`publish.py --lines english` prints the spoken lines for ../sound/voices.py."""
import json
import re
import sys
import xml.etree.ElementTree as xml

import challenges
import check
import flows
import quizzes
import scenarios
from documents import CONTENT, LANGUAGES, add, keep, publish, write
from names import ASSETS
from talks import seconds

SHOP = ASSETS / "Templates" / "World"

# For ../sound/voices.py: pitch in semitones, tempo as a factor.
VOICES = {
    "Grace": {"sex": "female", "age": 45, "pitch": -1, "tempo": 0.97},
    "Mia": {"sex": "female", "age": 24, "pitch": 1, "tempo": 1.06},
    "Jonas": {"sex": "male", "age": 29, "pitch": 0, "tempo": 0.95},
    "Walter": {"sex": "male", "age": 68, "pitch": -2, "tempo": 0.93},
    "Amira": {"sex": "female", "age": 33, "pitch": -0.3, "tempo": 1.03},
    "Ken": {"sex": "male", "age": 21, "pitch": 1, "tempo": 1.05},
    "Ruth": {"sex": "female", "age": 50, "pitch": -1.4},
    "Petter": {"sex": "male", "age": 22, "pitch": 2, "tempo": 1.05},
    "Ingrid": {"sex": "female", "age": 72, "pitch": 0.6, "tempo": 0.9},
    "Omar": {"sex": "male", "age": 64, "pitch": -1, "tempo": 0.95},
}


def number(text):
    value = float(text.replace("−", "-"))
    return int(value) if value.is_integer() else value


class Dialogue:
    def __init__(self, section, people, scores):
        self.section, self.people, self.scores = section, people, scores
        self.id = section["id"]
        self.rows = {r["node"]: r for r in section["rows"] if r["_kind"] == "node"}
        self.tips = {r["tip"]: r for r in section["rows"] if r["_kind"] == "tip"}
        self.written = set()
        self.links = 0

    def publish(self, parent):
        dialog = add(parent, "Dialog", id=self.id)
        add(dialog, "ResourceId", f"dialogue-{self.id}")
        add(dialog, "Name", self.section["name"])
        npcs = add(dialog, "NPCs")
        for name in self.section["facts"]["cast"].split():
            add(npcs, "NPC", name=name, gender=self.people[name]["gender"])
        self.nodes(add(dialog, "Roots"), self.section["facts"]["start"])

    def nodes(self, parent, names):
        for name in names.split():
            if name == "end":
                continue
            if name in self.written:  # what several lines lead to is written once
                self.links += 1
                node = add(parent, "DialogNode", id=1000 + self.links, player="false")
                add(add(node, "Links"), "TreeLink", f"D{self.id}F{name}")
            else:
                self.written.add(name)
                self.node(parent, self.rows[name])

    def node(self, parent, row):
        who = row["who"]
        node = add(parent, "DialogNode", id=row["node"], player="true" if who == "you" else "false")
        speaker = who if who in self.people else self.section["facts"]["cast"].split()[0]
        add(node, "NPC", name=speaker, gender=self.people[speaker]["gender"])
        cues = dict(cue.split("=") for cue in row["cues"].split())
        if "icon" in cues:
            add(node, "Icon", cues.pop("icon"))
        if "to" in cues:
            add(node, "TalkTo", cues.pop("to"))
        if row["score"]:
            scores = add(node, "ScoreDefinitions")
            for score in row["score"].split():
                add(scores, "string", self.scores[score]["resource"])
        if row["tags"]:
            tags = add(node, "Tags")
            for tag in row["tags"].split():
                add(tags, "Tag", name=tag)
        if row["if"]:
            add(add(node, "Requirement"), "Value", row["if"])
        if who in self.people:
            self.stage(add(node, "Meta"), speaker, cues, row["en"])
        elif who == "you":
            add(add(node, "Meta"), "OverrideTime", 1.2)  # the choice shows what it was worth
        words = add(node, "LanguageSpecifications")
        for short, language in LANGUAGES.items():
            if row[short]:
                spoken = add(words, "LanguageSpecification", language=language)
                add(spoken, "Phrase", row[short])
                if row["node"] in self.tips:
                    add(spoken, "Feedback", self.tips[row["node"]][short])
        self.nodes(add(node, "Children"), row["next"])

    @staticmethod
    def stage(meta, speaker, cues, words):
        items = add(add(meta, "Timeline"), "TimelineItems")
        for cue, name in cues.items():
            item = add(items, {"mood": "TimelineItemSetNPCMood", "move": "TimelineItemPlayNPCAnimation"}[cue])
            add(item, "Start", 0)
            add(item, "NPCName", speaker)
            add(item, {"mood": "Mood", "move": "AnimationName"}[cue], name)
        add(meta, "OverrideTime", round(max(3, seconds(words)), 1))


# Shows under a mouse that it can be tapped.
TAPPABLE = ["PointerInteractable", dict(type="HoverCursor", cursorAsset="Interact")]


def actors(people):
    """A bundle for each role: somebody of the package with what a scenario needs of them. Quizzes take the package's."""
    for person in people.values():
        body = dict(template="Templates/People/" + person["actor"].split(".")[0].title())
        keep(ASSETS / "Demo" / "Characters" / f"{person['name']}.json", json.dumps(body) + "\n")
        legs = [dict(type="NavAgent", isGuest=True)] if person["character type"] == "Customer" else []
        actor = dict(**body, name=person["name"],
                     components=TAPPABLE + legs + ["AIAgent", dict(type="TaskNpc", characterType=person["character type"])])
        bundle = dict(name="Actor" + person["name"], assets={person["name"]: actor})
        keep(CONTENT / "Actors" / f"{bundle['name']}.bundle", json.dumps(bundle) + "\n")


def placed(name, x, z, turn=0, height=0, **more):
    """The manuscript measures in the model, whose left is our right."""
    x, z, turn, height = (number(str(value)) for value in (x, z, turn, height))
    return dict(name=name, position=[0 - x, height, z], rotation=[0, 0 - turn, 0], **more)


def template(name, about, components, children):
    lines = ",\n".join("        " + json.dumps(child) for child in children)
    keep(SHOP / f"{name}.json", f"""// {about}
{{
    "name": "{name}", "components": {json.dumps(components)},
    "children": [
{lines}
    ]
}}
""")


def places(rows):
    components = {"place": ["Location"],
                  "goods": [dict(type="NavigationNode", radius=0.5, maxVisitors=1)],
                  "exit": [dict(type="AdvanceNavNode", alias="Exit", radius=0.5, isCustomerExit=True, isCollegeExit=True, isManagerExit=True)]}
    children = [placed(r[r["_kind"]], r["x"], r["z"], r["turn"], components=components[r["_kind"]])
                for r in rows if r["_kind"] in components and "turn" in r]
    for child in children:
        if child["name"] == "Street":
            child["components"] = ["Location", dict(type="SceneSpawnPoint", characterTypes=["Customer", "Colleague", "Manager"])]
    template("Places", "Where people stand in the shop, by the names that flows use, and where they go by themselves.", ["SceneRegion"], children)


def extent(model):
    """The least and the greatest corner of one of the shop's things."""
    data = (ASSETS / "Models" / "Shop" / f"{model}.glb").read_bytes()
    file = json.loads(data[20:20 + int.from_bytes(data[12:16], "little")])
    found = [file["accessors"][p["attributes"]["POSITION"]] for m in file["meshes"] for p in m["primitives"]]
    return [[pick(a[side][axis] for a in found) for axis in range(3)] for side, pick in (("min", min), ("max", max))]


def task(row, goals):
    """What is out of order shows up when its time comes, and shrinks away under the learner's finger. The arrow leads to
    it before people who wait (0) when it is a goal, else after them."""
    things, low, high = [], [9] * 3, [-9] * 3
    for index, look in enumerate(row["looks"].split(";")):
        model, *at = look.split()
        thing = placed(f"{model}{index or ''}", *(at or [0, 0]), template="Models/Shop/" + model,
                       components=[dict(type="MeshRenderer", enabled=False)])
        for pick, corner, side in ((min, low, 0), (max, high, 1)):
            mirrored = extent(model)
            mirrored = [[-mirrored[1][0], *mirrored[0][1:]], [-mirrored[0][0], *mirrored[1][1:]]]
            corner[:] = [pick(c, mirrored[side][i] + thing["position"][i]) for i, c in enumerate(corner)]
        things.append(thing)
    size = [max(high[i] - low[i], 0.24) for i in range(3)]
    components = [
        dict(type="BoxCollider", enabled=False, center=[round((low[i] + high[i]) / 2, 2) for i in range(3)], size=[round(s, 2) for s in size]),
        dict(type="TwoStateObject", useRescaling=True, scales=dict(defaultValue=0.2, activeValue=1),
             transitionTime=dict(defaultValue=0.25, activeValue=0.3), renderers=[dict(mesh=t["name"], activeState=True) for t in things]),
        *TAPPABLE,
        dict(type="Disorder", identifier=row["task"], priorityLevel=1 if row["task"] in goals else -1)]
    things.append(placed("Signs", 0, 0, height=round(high[1] + 0.35, 2), template="Templates/World/TapSign"))
    return placed(row["task"], *row["at"].split(), components=components, children=things)


def main():
    sections, _ = check.check()
    if check.report_problems():
        sys.exit("Nothing was published.")
    rows = [r for s in sections for r in s["rows"]]
    people = {r["name"]: r for r in rows if r["_kind"] == "role"}
    speakers = people | {r["regular"]: r for r in rows if r["_kind"] == "regular"}  # who only talks in quizzes
    scores = {r["score"]: r for r in rows if r["_kind"] == "score"}
    talks = [Dialogue(s, speakers, scores) for s in sections if s["kind"] == "dialogue"]

    if "--lines" in sys.argv:
        short = next(k for k, v in LANGUAGES.items() if v == sys.argv[-1])
        lines = [dict(name=f"D{t.id}F{r['node']}", speaker=r["who"], language=short.replace("nb", "no"), text=r[short])
                 for t in talks for r in t.rows.values() if r["who"] in speakers]
        json.dump(dict(speakers=VOICES, lines=lines), sys.stdout, ensure_ascii=False, indent=1)
        return

    dialogs = xml.Element("Dialogs")
    for talk in talks:
        talk.publish(dialogs)
    write("Dialogs.xml", dialogs)

    flows.publish(sections)
    actors(people)
    places(rows)
    goals = {r["values"].split(";")[0].removeprefix("Identifier=") for r in rows if r.get("node") == "AddObjective"}
    template("Tasks", "What can be out of order in the shop.", [], [task(r, goals) for r in rows if r["_kind"] == "task" and r["at"]])

    characters = xml.Element("Characters")
    for person in people.values():
        role = add(characters, "Character")
        add(role, "ResourceId", person["role"])
        add(role, "Name", person["name"])
        names = add(add(role, "DisplayName"), "Elements")
        for language in LANGUAGES.values():
            element = add(names, "Element")
            add(element, "Language", language)
            add(element, "Value", person["name"])
        add(role, "Gender", person["gender"])
        add(role, "Actor", "Actor" + person["name"])
        add(role, "ActorResourceId", "actor-" + person["name"].lower())
    write("Characters.xml", characters)

    texts = xml.Element("Texts")
    for key, row in (scores | {r["key"]: r for r in rows if r["_kind"] == "key"}).items():
        text = add(texts, "Text", id=key)
        for short, language in LANGUAGES.items():
            add(text, language, row[short])
    write("Texts.xml", texts)

    quizzes.publish(sections)
    challenges.publish(sections)
    scenarios.publish(sections)

    definitions = [dict(resource_id=s["resource"], name=name, category=s["category"], group=s["group"],
                        value=int(s["value"].replace("−", "-")),
                        display_names=[dict(Elements=[dict(Language=v, Value=s[k]) for k, v in LANGUAGES.items()])])
                   for name, s in scores.items()]
    lines = ",\n".join("  " + json.dumps(d, ensure_ascii=False) for d in definitions)
    keep(CONTENT / "ScoringDefinitions.json", f"[\n{lines}\n]\n")
    print("Published:", ", ".join(publish()) or "nothing new")


if __name__ == "__main__":
    main()
