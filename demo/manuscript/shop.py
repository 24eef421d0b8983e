"""The shop with its places and tasks, and who can be there: bundles that every app downloads. What its package has is only
named in them, and what lies in `models/` comes along."""
import base64
import json
import re
import xml.etree.ElementTree as xml

from documents import CONTENT, add, keep, write
from names import ASSETS, MODELS, model
from nodes import Macros, values_of
from reader import HERE
from things import belongings, loose

SCENE = "Grocery"

# Shows under a mouse that it can be tapped.
TAPPABLE = ["PointerInteractable", dict(type="HoverCursor", cursorAsset="Interact")]


def lines(thing, indent="\n "):
    """Each object below another one stands on a line of its own, so that one sees what has changed."""
    rest = json.dumps({key: value for key, value in thing.items() if key != "children"}, ensure_ascii=False)
    if "children" not in thing:
        return rest
    return rest[:-1] + ', "children": [' + ",".join(indent + lines(child, indent + " ") for child in thing["children"]) + "]}"


def bundle(folder, name, content):
    own = {asset: MODELS / f"{asset.split('/')[-1]}.glb" for asset in re.findall(r'"(Models/\w+/\w+)"', content)}
    parts = {asset: base64.b64encode(file.read_bytes()).decode() for asset, file in own.items() if file.exists()}
    end = ',\n"parts": ' + json.dumps(parts) if parts else ""
    keep(CONTENT / folder / f"{name}.bundle", f'{{"name": "{name}", {content}{end}}}\n')


def number(text):
    value = float(text.replace("−", "-"))
    return int(value) if value.is_integer() else value


def placed(name, x, z, turn=0, height=0, **more):
    """The manuscript measures in the model, whose left is our right."""
    x, z, turn, height = (number(str(value)) for value in (x, z, turn, height))
    return dict(name=name, position=[0 - x, height, z], rotation=[0, 0 - turn, 0], **more)


def places(rows):
    """Where people stand, by the names that flows use, and where they go by themselves."""
    components = {
        "place": ["Location"],
        "goods": [dict(type="NavigationNode", radius=0.5, maxVisitors=1)],
        "exit": [dict(type="AdvanceNavNode", alias="Exit", radius=0.5, isCustomerExit=True, isCollegeExit=True, isManagerExit=True)],
    }
    children = [
        placed(r[r["_kind"]], r["x"], r["z"], r["turn"], components=components[r["_kind"]]) for r in rows if r["_kind"] in components and "turn" in r
    ]
    for child in children:
        if child["name"] == "Street":
            child["components"] = ["Location", dict(type="SceneSpawnPoint", characterTypes=["Customer", "Colleague", "Manager"])]
    return dict(name="Places", components=["SceneRegion"], children=children)


def extent(thing):
    """The least and the greatest corner of one of the shop's things."""
    data = model("Shop", thing).read_bytes()
    file = json.loads(data[20 : 20 + int.from_bytes(data[12:16], "little")])
    found = [file["accessors"][p["attributes"]["POSITION"]] for m in file["meshes"] for p in m["primitives"]]
    return [[pick(a[side][axis] for a in found) for axis in range(3)] for side, pick in (("min", min), ("max", max))]


def task(row, goals):
    """What is out of order shows up when its time comes, and shrinks away under the learner's finger. The arrow leads to
    it before people who wait (0) when it is a goal, else after them."""
    things, low, high = [], [9] * 3, [-9] * 3
    for index, look in enumerate(row["looks"].split(";")):
        name, *at = look.split()
        thing = placed(f"{name}{index or ''}", *(at or [0, 0]), template="Models/Shop/" + name, components=[dict(type="MeshRenderer", enabled=False)])
        for pick, corner, side in ((min, low, 0), (max, high, 1)):
            mirrored = extent(name)
            mirrored = [[-mirrored[1][0], *mirrored[0][1:]], [-mirrored[0][0], *mirrored[1][1:]]]
            corner[:] = [pick(c, mirrored[side][i] + thing["position"][i]) for i, c in enumerate(corner)]
        things.append(thing)
    size = [max(high[i] - low[i], 0.24) for i in range(3)]
    components = [
        dict(type="BoxCollider", enabled=False, center=[round((low[i] + high[i]) / 2, 2) for i in range(3)], size=[round(s, 2) for s in size]),
        dict(
            type="TwoStateObject",
            useRescaling=True,
            scales=dict(defaultValue=0.2, activeValue=1),
            transitionTime=dict(defaultValue=0.25, activeValue=0.3),
            renderers=[dict(mesh=t["name"], activeState=True) for t in things],
        ),
        *TAPPABLE,
        dict(type="Disorder", identifier=row["task"], priorityLevel=1 if row["task"] in goals else -1),
    ]
    things.append(placed("Signs", 0, 0, height=round(high[1] + 0.35, 2), template="Templates/World/TapSign"))
    return placed(row["task"], *row["at"].split(), components=components, children=things)


def scene(rows, things, goals):
    written = re.sub(r"^\s*//.*", "", (HERE / "shop.json").read_text(encoding="utf-8"), flags=re.M)
    tasks = dict(name="Tasks", children=[task(r, goals) for r in rows if r["_kind"] == "task" and r["at"]])
    # What lies about leaves when a scenario ends, and nothing of it is heard then: not even a jar that broke.
    lying = dict(name="Things", components=["ScenarioSceneObjectEnabler"], children=[loose(r, placed) for r in things if r["at"]])
    objects = ",".join("\n" + lines(thing) for thing in [*json.loads(written), places(rows), tasks, lying])
    bundle("Scenes", SCENE, f'"scene": {{"path": "Scenes/{SCENE}", "objects": [{objects}]}}')

    index = xml.Element("Scenes")
    entry = add(index, "EngineScene")
    for key, value in dict(ResourceId=SCENE, Name=SCENE, Description="The shop that scenarios take place in", AssetBundleName=SCENE).items():
        add(entry, key, value)
    write("Scenes.xml", index)


def asset(person, things, components=()):
    """What is made of somebody's bundle."""
    body = look(person)
    children = body.setdefault("children", [])
    components = [*body.get("components", ()), *components, *belongings(person, things, children)]
    body |= dict(components=components) if components else {}
    return '"assets": ' + json.dumps({person["name"]: body}, ensure_ascii=False)


def look(person):
    name = person["actor"].split(".")[0].title()
    if not (MODELS / f"{name}.glb").exists():
        known = dict(template=f"Templates/People/{name}", name=person["name"])
        # Who looks like somebody else would be taken for them until they have their role.
        return known if name == person["name"] else known | dict(components=[dict(type="Character", archetypeName=person["name"])])
    return dict(template="Templates/People/Person", name=person["name"], children=[dict(template=f"Models/People/{name}", name=name)])


def actor(person, things, called):
    """Somebody with what a scenario needs of them."""
    legs = [dict(type="NavAgent", isGuest=True)] if person["character type"] == "Customer" else []
    parts = TAPPABLE + legs + ["AIAgent", dict(type="TaskNpc", characterType=person["character type"])]
    if person["role"] in called:
        parts.append(dict(type="FlowObject", uniqueID=person["role"]))
    bundle("Actors", "Actor" + person["name"], asset(person, things, parts))


def guests(people, sections, things):
    """Quizzes take people from the package. Who isn't there, or has something to hold, gets a record, as the customers of
    ../art/crowd.py have. Any talk can be looked at as a quiz."""
    cast = {name for s in sections if s["kind"] == "dialogue" for name in s["facts"]["cast"].split()}
    owners = {r["thing"].split(".")[0] for r in things}
    file = CONTENT / "CharacterIndex.xml"
    index = xml.parse(file).getroot() if file.exists() else xml.Element("Characters")
    before = [record for record in index if record.findtext("ResourceId").startswith("role-")]
    for record in before:
        index.remove(record)
    new = [p for name, p in people.items() if name in cast and (name in owners or not (ASSETS / "Demo" / "Characters" / f"{name}.json").exists())]
    for person in new:
        bundle("Actors", "Quiz" + person["name"], asset(person, things))
        record = add(index, "Character")
        for key, value in dict(ResourceId=person["role"], Gender=person["gender"], Name=person["name"], Actor="Quiz" + person["name"]).items():
            add(record, key, value)
    if before or new:
        write("CharacterIndex.xml", index)


def publish(sections):
    rows = [r for s in sections for r in s["rows"]]
    people = {r["name"]: r for r in rows if r["_kind"] == "role"}
    things = [r for r in rows if r["_kind"] == "thing"]
    steps = [(Macros(sections, s["file"]), r) for s in sections if s["kind"] == "chain" for r in s["rows"]]
    done = [each for macros, r in steps for each in macros.done_by(r["node"], values_of(r))]
    scene(rows, things, {values.get("Identifier") for node, values in done if node == "AddObjective"})
    called = {value.strip().removeprefix("Object=") for r in rows if r.get("node") == "Call" for value in r["values"].split(";")}
    for person in people.values():
        actor(person, things, called)
    guests(people, sections, things)
