"""What people hold or put on, and what comes to lie in the shop, while somebody talks about it."""
import json

from names import ASSETS


def comes_and_goes(name, part, **more):
    """Tags find by archetype who has something to put on, so each thing that they name is a character without a body."""
    return dict(
        name=name.split(".")[-1],
        components=[dict(type="Character", archetypeName=name, virtual=True), dict(type="NpcClothingEnabler", sceneObjects=[part])],
        **more,
    )


def put(children, path, child):
    """Adds an object deep inside a model."""
    for name in path:
        inner = next((c for c in children if c["name"] == name), None)
        if not inner:
            inner = dict(name=name, children=[])
            children.append(inner)
        children = inner.setdefault("children", [])
    children.append(child)


def joint(held):
    """The way to the one that carries something: a hand, or the chest when it takes both arms."""
    part = json.loads((ASSETS / "Templates" / "Held" / f"{held}.json").read_text(encoding="utf-8"))["components"][0]
    body = ["Root", "Hips", "Spine", "Chest"]
    side = "Left" if "left" in part else "Right"
    return body if part.get("hasTargets") else body + [side + bone for bone in ("Shoulder", "UpperArm", "LowerArm", "Hand")]


def belongings(person, things, children):
    """The components of who has something to hold or to put on; its objects are added to `children`. Flows mean the first of it."""
    model, components, first = person["actor"].split(".")[0].title(), [], []
    for row in things:
        (owner, _, name), look = row["thing"].partition("."), row["looks"]
        if owner != person["name"]:
            continue
        if look.startswith("worn "):
            where = f"{model}/{look[5:]}"
            put(children, [model], dict(name=look[5:], active=False))
            children.append(comes_and_goes(row["thing"], where))
        else:
            path, held = [model, *joint(look)], dict(template="Templates/Held/" + look, name="Held" + name, active=False)
            where = "/".join([*path, name, held["name"]])
            if path[-1] == "Chest":
                grips = {side + "HandObject": f"{where}/{side.title()}Grip" for side in ("left", "right")}
                components.append(dict(type="CharacterHandsControllerIK", enabled=False, position=True, rotation=True, **grips))
            put(children, path, comes_and_goes(row["thing"], held["name"], children=[held]))
        first = first or [dict(type="NpcClothingEnabler", sceneObjects=[where])]
    return components + first


def loose(row, placed):
    """Something in the shop that comes with a line of a talk, such as what has just fallen."""
    components = ["RegisteredSceneObject", dict(type="ScenarioSceneObjectEnabler", onModuleStart="Disable")]
    if row["sound"]:
        components.append(
            dict(type="AudioSource", clip="Sounds/" + row["sound"], playAtStart=True, mixer="Sounds/Mixer", group="SoundFX", spatialBlend=0.5)
        )
    thing = dict(template="Models/Shop/" + row["looks"], name=row["thing"], active=False, components=components)
    called = dict(target=row["thing"], method="active", argument=True)
    return placed(
        row["thing"] + "Place", *row["at"].split(), components=[dict(type="TimelineCallback", method=row["thing"], called=[called])], children=[thing]
    )
