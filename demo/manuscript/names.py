"""What the manuscript can refer to."""
import functools
import json
import re
from collections import Counter

from documents import CONTENT
from reader import HERE, LANGUAGES, guess, wrong

ASSETS, PICTURES = HERE.parents[1] / "assets", HERE / "pictures"
MODELS = HERE / "models"  # which apps that are installed don't have
MOVES = "Talk1 Talk2 Wave Nod ShakeHead ThumbsUp Point Angry Happy Sad Give Take".split()


@functools.cache
def files_of(folder, ending):
    """The names of what the package has, such as icons."""
    return [f.stem for f in sorted((ASSETS / folder).glob(f"*.{ending}"))]


@functools.cache
def choice_icons():
    """Those that the app shows with a choice."""
    listed = re.search(r'"actionIcons": \[(.*?)\]', (ASSETS / "Templates" / "UI" / "Conversation.json").read_text(encoding="utf-8"), re.S)[1]
    return [name.title() for name in re.findall(r'"name": "(\w+)"', listed)]


def model(room, name):
    own = MODELS / f"{name}.glb"
    return own if own.exists() else ASSETS / "Models" / room / f"{name}.glb"


@functools.cache
def parts_of(actor):
    """The names of all that somebody's model has."""
    file = model("People", actor.split(".")[0].title())
    if not file.exists():
        return []
    data = file.read_bytes()
    return [node["name"] for node in json.loads(data[20 : 20 + int.from_bytes(data[12:16], "little")])["nodes"]]


def split(text):
    return text.split()


def whole(text):
    return int(text.replace("−", "-"))


class Names:
    """All that can be referred to, and whether it is there once."""

    def __init__(self, sections):
        self.sections, self.known, self.where = sections, {}, {}
        lying = {}  # {a task: the file that has it}, since all scenarios share the shop
        for s in sections:
            if s["kind"] in ("dialogue", "container", "element", "article", "challenge", "scenario"):
                self.add(s["kind"], s["id"], s)
            for r in s["rows"]:
                if r["_kind"] in ("score", "place", "role", "mood", "sound", "camera", "view", "behaviour", "key", "thing"):
                    self.add(r["_kind"], r[r["_kind"]], s, r)
                if r["_kind"] == "variable":
                    self.add("variable", r["variable"], s, r, home=s["file"])
                if r["_kind"] == "role":
                    self.add("person", r["name"], s, r)
                if s["kind"] == "scenario" and r.get("part") == "name":
                    self.add("scenario called", r[next(iter(LANGUAGES))], s, r)
                if r["_kind"] == "task" and r["at"] and (first := lying.setdefault(r["task"], s["file"])) != s["file"]:
                    lying[r["task"]] = s["file"]
                    wrong(s, r, f"the tasks “{r['task']}” of {first} would come here, too, and these there. Give these another name.")
        resources = {}
        for name, r in self.known.get("score", {}).items():
            first = resources.setdefault(r["resource"], name)
            if first != name:
                section = next(s for s in sections if r in s["rows"])
                wrong(section, r, f"“{first}” has the resource “{r['resource']}” already.")
        self.known["picture"] = {f.stem: f for f in sorted(PICTURES.glob("*.jpg"))}
        self.known["video"] = {f.stem: f for f in (CONTENT / "Videos").glob("*.mp4")}
        self.known["task"] = {r["task"]: r for s in sections for r in s["rows"] if r["_kind"] == "task"}
        played = {id for s in sections for r in s["rows"] for id in re.findall(r"Dialogue=D(\d+)", r.get("values", ""))}
        self.quiz_talks = {s["facts"].get("talk") for s in sections if s["kind"] == "element"} - played  # which no flow plays
        self.with_talk, self.elements, container = Counter(), Counter(), None  # how many talks and elements quizzes have, and elements of them
        for s in sections:
            if s["kind"] == "container":
                container = s["id"]
            if s["kind"] == "element":
                self.elements.update((container, s["id"]))
            if s["kind"] == "element" and s["facts"].get("kind") == "dialogue":
                self.with_talk.update((container, s["id"]))
        self.people = {r["name"]: r for r in self.known.get("role", {}).values()}
        self.people |= {r["regular"]: r for s in sections for r in s["rows"] if r["_kind"] == "regular"}

    def __getitem__(self, kind):
        return self.known.get(kind, {})

    def add(self, kind, name, section, row=None, home=""):
        """`home` is the file that has names of its own."""
        first = self.known.setdefault(kind + home, {})
        if name in first:
            where = self.where[kind + home, name]
            return wrong(section, row, f"there is {'an' if kind[0] in 'ae' else 'a'} {kind} “{name}” already: {where}.")
        first[name] = row or section
        self.where[kind + home, name] = f"{section['file']}:{row['_line'] if row else section['line']}"

    def thing(self, name):
        """“Ken.Kettle”, also for “Ken” alone when it is the first of his things; none when there is no such thing."""
        return next((thing for thing in self["thing"] if name in (thing, thing.partition(".")[0])), None)

    def expect(self, kind, name, section, place=None, title=None):
        if name in self[kind] or not name:  # what isn't filled in has been named
            return True
        hint = guess(name, self[kind])
        if kind == "video":
            hint = hint or f" A new one is saved as ../product/content/Videos/{name}.mp4."
        if kind == "picture":
            stem = re.sub(r"(?i).*/|\.(jpe?g|png|heic)$", "", name)
            hint = hint or guess(stem, self[kind])
            other = next((f.name for f in PICTURES.glob("*.*") if f.stem.lower() == stem.lower() and f.stem not in self[kind]), None)
            if other:
                hint += f" Save pictures/{other} as {stem}.jpg."
            elif stem not in self[kind]:
                hint += f" A new one is saved as pictures/{stem}.jpg" + (f", and called “{stem}” here." if stem != name else ".")
        wrong(section, place, f"there is no {title or kind} “{name}”." + hint)
        return False
