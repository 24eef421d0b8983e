"""What all documents of the product are written with. They are kept until all of them are made."""
import json
import os
import re
import xml.etree.ElementTree as xml

import photos
from reader import HERE

PRODUCT = HERE.parent / "product"
CONTENT = PRODUCT / "content"
OFFERED = PRODUCT / "backend" / "product.json"  # what the backend tells learners
SPOKEN = HERE.parent / "sound" / "spoken.json"  # what each recording says
FIRST_SCENARIO = 2  # its id. The menu's team grows with those that have the ids 2 to 6

made = {}  # the bytes of each file


def scenario_ids(sections):
    """{name: id} in the order of the menu. Learners' stars are kept by these ids, so that a scenario has the same one wherever it stands."""
    known = {each["token"]: each["id"] for each in json.loads(OFFERED.read_text(encoding="utf-8"))["scenarios"]}
    free, found = max([FIRST_SCENARIO - 1, *known.values()]), {}
    for name in (s["id"] for s in sections if s["kind"] == "scenario"):
        if name not in known:
            known[name] = free = free + 1
        found[name] = known[name]
    return found


def add(parent, element_name, text=None, **attributes):
    element = xml.SubElement(parent, element_name, {k: str(v) for k, v in attributes.items()})
    if text is not None:
        element.text = str(text)
    return element


def keep(path, text):
    made[path] = text.encode("utf-8")


def copy(source, name):
    place = CONTENT / "Pictures" / name
    made[place] = photos.fitting(source, place) if source.suffix == ".jpg" else source.read_bytes()


def write(name, root):
    xml.indent(root, " ")
    keep(CONTENT / name, xml.tostring(root, encoding="unicode") + "\n")


def listed():
    """The flows, quizzes, people and pictures that the published documents name. Whatever else lies beside them is somebody else's."""
    found = set()
    for index, pattern, place in (
        ("FlowIndex.json", r'"FlowResourceId": "([\w-]+)"', "Flows/{}.json"),
        ("CompetenceIndex.xml", r"<ContainerResourceId>([\w-]+)<", "Quizzes/{}.xml"),
        ("CompetenceIndex.xml", r"<VersionName>([^<]+)<", "Pictures/{}.jpg"),
        ("Scenarios.xml", r"<Image>([^<]+)<", "Pictures/{}.jpg"),
        ("Challenges.xml", r"<Icon>([\w-]+)<", "Pictures/{}.png"),
        ("Characters.xml", r"<Actor>([\w-]+)<", "Actors/{}.bundle"),
        ("CharacterIndex.xml", r"<Actor>(Quiz[\w-]+)<", "Actors/{}.bundle"),
    ):
        if (CONTENT / index).exists():
            found |= {CONTENT / place.format(name) for name in re.findall(pattern, (CONTENT / index).read_text(encoding="utf-8"))}
    return {file for file in found if file.exists()}


def publish():
    """Puts all files in their places, and takes away those that are gone. Gives the names of what has changed."""
    before = listed()
    changed = {path: data for path, data in made.items() if not path.exists() or path.read_bytes() != data}
    written = {path: path.with_name(f".{path.name}.new") for path in changed}
    try:
        for path, data in changed.items():
            path.parent.mkdir(parents=True, exist_ok=True)
            written[path].write_bytes(data)
        for path, new in written.items():
            os.replace(new, path)
    finally:
        for new in written.values():
            new.unlink(missing_ok=True)
    for old in before - set(made):
        old.unlink(missing_ok=True)
        changed[old] = None
    made.clear()
    return sorted(path.name for path in changed)
