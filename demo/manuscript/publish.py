#!/usr/bin/env python3
"""Makes the documents of the product from the manuscript: scenarios, dialogues, quizzes, the wiki, people, scores, texts and flows.

`publish.py` writes them into ../product/content, but nothing while the manuscript has a mistake.
`publish.py 14.21` lets dialogue 14 begin at its line 21, to look at it: also when that line has an “if”."""
import argparse
import hashlib
import json
import re
import sys
import xml.etree.ElementTree as xml

import challenges
import check
import flows
import quizzes
import scenarios
import shop
import voices
from documents import CONTENT, add, keep, publish, write
from reader import LANGUAGES, written
from talks import fulfilling, seconds


class Dialogue:
    def __init__(self, section, people, scores, start=None):
        self.section, self.people, self.scores = section, people, scores
        self.id = section["id"]
        self.begun, self.start = start, start or section["facts"]["start"]
        self.first = section["facts"]["cast"].split()[0]
        self.rows = {r["node"]: r for r in section["rows"] if r["_kind"] == "node"}
        self.tips = {r["tip"]: r for r in section["rows"] if r["_kind"] == "tip"}
        self.written = set()
        self.links = 0

    def publish(self, parent):
        dialog = add(parent, "Dialog", id=self.id)
        add(dialog, "ResourceId", f"dialogue-{self.id}")
        add(dialog, "Name", self.section["name"])
        if "category" in self.section["facts"]:
            add(dialog, "Category", self.section["facts"]["category"])
        npcs = add(dialog, "NPCs")
        for name in self.section["facts"]["cast"].split():
            add(npcs, "NPC", name=name, gender=self.people[name]["gender"])
        self.nodes(add(dialog, "Roots"), self.start, self.first)

    def nodes(self, parent, names, last):
        for name in names.split():
            if name == "end":
                continue
            if name in self.written:  # what several lines lead to is written once
                self.links += 1
                node = add(parent, "DialogNode", id=1000 + self.links, player="false")
                add(add(node, "Links"), "TreeLink", f"D{self.id}F{name}")
            else:
                self.written.add(name)
                self.node(parent, self.rows[name], last)

    def node(self, parent, row, last):
        """A line of nobody's, such as a thought, is that of who spoke `last`, since everybody turns to whom it belongs to."""
        who = row["who"]
        node = add(parent, "DialogNode", id=row["node"], player="true" if who == "you" else "false")
        last = who if who in self.people else last
        speaker = self.first if who == "you" else last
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
        names = row["tags"].split() + ["action_node"] * ("icon=" in row["cues"] and "action_node" not in row["tags"])
        is_met = row["node"] == self.begun
        if is_met:  # later lines can ask for the same
            names = fulfilling(row["if"]) + names
        if names:
            tags = add(node, "Tags")
            for tag in names:
                add(tags, "Tag", name=tag)
        if row["if"] and not is_met:
            add(add(node, "Requirement"), "Value", row["if"])
        if who in self.people:
            self.stage(
                add(node, "Meta"), speaker, cues, row[next(iter(LANGUAGES))], walks=f"walkto:{speaker}," in row["tags"] and row["next"] != "end"
            )
        words = add(node, "LanguageSpecifications")
        for short, text in written(row).items():
            if text:
                spoken = add(words, "LanguageSpecification", language=LANGUAGES[short])
                add(spoken, "Phrase", text)
                if row["node"] in self.tips:
                    add(spoken, "Feedback", self.tips[row["node"]][short])
        self.nodes(add(node, "Children"), row["next"], last)

    @staticmethod
    def stage(meta, speaker, cues, words, walks):
        items = add(add(meta, "Timeline"), "TimelineItems")
        for cue, name in cues.items():
            kind, member = {
                "mood": ("SetNPCMood", "Mood"),
                "move": ("PlayNPCAnimation", "AnimationName"),
                "view": ("SetCameraPreset", "CameraAngleName"),
                "shows": ("Callback", "Method"),
            }[cue]
            item = add(items, "TimelineItem" + kind)
            add(item, "Start", 0)
            if cue in ("mood", "move"):
                add(item, "NPCName", speaker)
            add(item, member, name)
        add(meta, "OverrideTime", round(max(6 if walks else 3, seconds(words)), 1))


def slides(keys):
    """{file: (title, text, mark)} of the tutorial's pictures. `pictures/tutorial.py` makes them, and writes into each what it was
    made of."""
    found = {}
    for name in (f"tutorial{number}" for number in range(1, 5) if {f"tutorial{number}_title", f"tutorial{number}_text"} <= set(keys)):
        title, text = keys[f"{name}_title"], keys[f"{name}_text"]
        for short, language in LANGUAGES.items():
            mark = hashlib.sha1(f"{title['picture']} {title[short]} {text[short]}".encode()).hexdigest()
            found[CONTENT / "Pictures" / language / f"{name}.jpg"] = title[short], text[short], mark
    return found


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument("line", nargs="?", default="", help="a dialogue's number, and that of one of its lines: 14.21")
    wanted = parser.parse_args().line
    begun, _, line = wanted.partition(".")
    sections, _ = check.check()
    if check.report_problems():
        sys.exit("Nothing was published.")
    rows = [r for s in sections for r in s["rows"]]
    people = {r["name"]: r for r in rows if r["_kind"] == "role"}
    speakers = people | {r["regular"]: r for r in rows if r["_kind"] == "regular"}  # who only talks in quizzes
    scores = {r["score"]: r for r in rows if r["_kind"] == "score"}
    talks = [Dialogue(s, speakers, scores, line if s["id"] == begun else None) for s in sections if s["kind"] == "dialogue"]
    if begun and not any(begun == talk.id and line in talk.rows for talk in talks):
        sys.exit(f"There is no line “{wanted}”. Line 21 of dialogue 14 is written 14.21.")
    for condition in [talk.rows[line]["if"] for talk in talks if talk.begun and talk.rows[line]["if"]]:
        print(f"Line {line} only comes if {condition}. Here this is taken as met.")

    dialogs = xml.Element("Dialogs")
    for talk in talks:
        talk.publish(dialogs)
    write("Dialogs.xml", dialogs)

    flows.publish(sections)
    shop.publish(sections)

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

    texts, keys = xml.Element("Texts"), {r["key"]: r for r in rows if r["_kind"] == "key"}
    for key, row in (scores | keys).items():
        text = add(texts, "Text", id=key)
        for short, words in written(row).items():
            add(text, LANGUAGES[short], words)
    write("Texts.xml", texts)

    config = CONTENT / "MerivoProjectConfig.json"
    if config.exists():  # what learners can choose from
        languages = json.dumps(list(LANGUAGES.values()))
        keep(config, re.sub(r'"languages": \[[^]]*\]', f'"languages": {languages}', config.read_text(encoding="utf-8")))

    quizzes.publish(sections)
    challenges.publish(sections)
    scenarios.publish(sections)

    definitions = [
        dict(
            resource_id=s["resource"],
            name=name,
            category=s["category"],
            group=s["group"],
            value=int(s["value"].replace("−", "-")),
            display_names=[dict(Elements=[dict(Language=LANGUAGES[short], Value=text) for short, text in written(s).items()])],
        )
        for name, s in scores.items()
    ]
    lines = ",\n".join("  " + json.dumps(d, ensure_ascii=False) for d in definitions)
    keep(CONTENT / "ScoringDefinitions.json", f"[\n{lines}\n]\n")
    print("Published:", ", ".join(publish()) or "nothing new")
    check.hints(sections)
    check.report_problems()
    if lost := voices.sort(sections):
        print("New words have no voice until voices.py speaks them:", ", ".join(lost))
    if any(not file.exists() or mark.encode() not in file.read_bytes() for file, (*_, mark) in slides(keys).items()):
        print("The tutorial's words are drawn into its pictures, and have changed: call pictures/tutorial.py")
    if unheard := voices.unheard(sections):
        print("These recordings are never heard (D14F3.ogg is line 3 of dialogue 14). Rename or delete them:", ", ".join(unheard))


if __name__ == "__main__":
    main()
