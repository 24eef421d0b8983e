"""What a step of a flow can be, with its values.

A value is written `Name:what it stands for`, with a `?` where it can be left out, and behind that what it is then. What stands behind ">" comes out of the step."""
import re
from typing import NamedTuple

ENGINE_NODES = {
    "AddTagToCharacter": "Character:person Tag:name",
    "DestroyCharacter": "Character:person",
    "EndOfFlow": "",
    "FadeIn": "Duration:seconds?0.2",
    "FadeOut": "Color:color?#000000 Duration:seconds?0.2 Text:key?",
    "PlayDialogue": "Dialogue:dialogue Character:person?",
    "RaiseEvent": "Name:chain",
    "SpawnCharacter": "Character:role Location:place AI:behaviour > Character:person",
    "SwitchCamera": "Camera:camera",
    "TeleportCharacter": "Character:person Location:place",
    "TeleportPlayer": "Location:place",
    "Wait": "Seconds:seconds",
    "WalkCharacter": "Character:person Location:place Speed:speed?",
    "WalkPlayer": "Location:place Speed:speed?",
}
APP_NODES = {
    "AddObjective": "Identifier:name Text:key CompletionCount:count ListenForMinigames:yes ListenForDialogues:yes",
    "DisableCharacterClothing": "Character:person",
    "DisableSceneObject": "Name:object",
    "EnableCharacterClothing": "Character:person",
    "EnableSceneObject": "Name:object",
    "HideLoadingScreen": "",
    "LookAtCharacter": "Character:person LookAt:person",
    "LookAtPlayer": "Character:person",
    "MessagePopup": "Header:key Message:key Button:key?",
    "ModuleIntroPopup": "",
    "OnObjectiveCompleted": "Identifier:objective",
    "OnObjectiveIncremented": "Identifier:objective",
    "PlayAmbience": "ResourceId:sound",
    "PlayMervMinigame": "Minigame:element",
    "PlayMervMinigameContainer": "Container:container",
    "PlayVideo": "ResourceId:video UseFades:yes?",
    "PrepareVideo": "VideoResourceId:video",
    "RunAnimation": "Character:person Animation:move",
    "SetCharacterInteractable": "Character:person",
    "SetDefaultDialogue": "Character:person Dialogue:dialogue",
    "SetPlayerCanFindTask": "Allowed:yes",
    "SetPlayerMovement": "Allowed:yes",
    "SetScore": "Score:whole",
    "SetTaskNpcReady": "Character:person",
    "ShowLoadingScreen": "Color:color Text:key? TextColor:color?#FFFFFF LoadingBarColor:color? ShowWidget:yes?",
    "StartMinigameSpawner": "SpawnAllAtStart:yes? SpawnCooldown:count?20 MaxTaskCount:count?6 MinigameContainer:container ChainLength:count?1 "
    "Randomize:yes?true > InstanceID:spawner",
    "StartNpcSpawner": "DialogueCategory:category AI:behaviour SpawnAllAtStart:yes? SpawnCooldown:count?20 MaxTaskCount:count?6 "
    "> InstanceID:spawner",
    "StartSpawner": "TaskIdentifier:task SpawnAllAtStart:yes? SpawnCooldown:count?20 MaxTaskCount:count?6 "
    "OnClickedScoreDefinition:score? > InstanceID:spawner",
    "StopSpawner": "InstanceID:spawner ResetTasks:yes?",
    "SwitchCameraAndFadeOut": "Camera:camera Text:key?",
    "WaitForDialogueEnd": "Dialogue:dialogue",
    "WalkPlayerToCharacter": "Character:person",
    "WalkPlayerToTask": "Identifier:task",
}
# These are written with other nodes. `Call` also takes what its method needs.
OWN_STEPS = {"Call": "Object:name Method:name", "If": "Condition:yes Then:chain", "SetVariable": "Variable:variable Value:any"}

RAISES = {"RaiseEvent": "Name", "If": "Then"}  # what begins another chain, and the value that names it

TYPES = {"yes": "Boolean", "seconds": "Float", "speed": "Float", "color": "Color", "person": "Character"}  # else a text
TYPES |= dict.fromkeys(("whole", "count", "spawner"), "Int")
WORDS = {"Boolean": "true or false", "Int": "a whole number", "Float": "a number with a point", "String": "a text"}
FORMS = {
    "whole": (r"-?\d+", "a whole number in digits"),
    "count": (r"\d+", "a whole number in digits"),
    "seconds": (r"\d{1,2}(\.\d+)?", "a number in digits below 100, such as 2 or 0.5"),
    "speed": (r"(?=.*[1-9])\d(\.\d+)?", "metres a second in digits, such as 1.2"),
    "yes": ("true|false", "true or false"),
    "color": (r"#[0-9A-Fa-f]{6}", "a color such as #1D2B3E"),
}
LIVE = ("person", "spawner")  # they come out of an earlier step, which `@` names
BROUGHT = ("role", "task", "container", "category")  # by whose name it calls them

# What two values can be asked or made: by their type, the node and the type of what comes out.
SIGNS = {"+": "Plus", "-": "Minus", "*": "MultipliedBy", "/": "DividedBy"}
QUESTIONS = {">=": "IsGreaterThanOrEqualTo", "<=": "IsLessThanOrEqualTo", ">": "IsGreaterThan", "<": "IsLessThan", "=": "IsEqualTo"}


class Port(NamedTuple):
    name: str
    meaning: str
    needed: bool = True
    usual: str = ""

    @property
    def type(self):
        return TYPES.get(self.meaning, "String")


class Sum(NamedTuple):
    """`$served + 1`, or `$served` alone."""

    left: str
    sign: str
    right: str


def port_of(text, mark, usual):
    return Port(*text.split(":"), needed=not mark, usual=usual)


def ports(signature):
    """Those that go in, and those that come out."""
    inputs, _, outputs = signature.partition(">")
    return [[port_of(*port.partition("?")) for port in side.split()] for side in (inputs, outputs)]


def values_of(row):
    """{name: text} of a step; those that aren't written like “Speed=1” have None."""
    found = {}
    for value in filter(None, map(str.strip, row["values"].split(";"))):
        name, sign, text = value.partition("=")
        found[name.strip()] = text.strip() if sign else None
    return found


def reads(text):
    """What a value is made of when it begins with $, or asks for a tag of the learner as talks do; none when it stands for itself."""
    if tag := re.fullmatch(r"playertag\s*(!?)=\s*(\w+)", text or ""):
        return Sum("playertag", tag[1] + "=", tag[2])
    found = re.fullmatch(r"\$([\w-]+)(?:\s*(>=|<=|[-+*/<>=])\s*(\S.*))?", text or "")
    return Sum(found[1], found[2] or "", found[3] or "") if found else None


def operator(type, sign):
    """The node, and the type of what comes out of it; none when there is no such."""
    word = {"Int": "Integer"}.get(type, type)
    if sign == "=" and type == "Boolean":
        return "EqualBoolean", "Boolean"
    if sign == "=" or sign in QUESTIONS and type in ("Int", "Float"):
        return word + QUESTIONS[sign] + word, "Boolean"
    return (word + SIGNS[sign] + word, type) if sign in SIGNS and type in ("Int", "Float") else None


def type_of(text):
    """Of a value that stands for itself."""
    if text in ("true", "false"):
        return "Boolean"
    return "Int" if re.fullmatch(r"-?\d+", text) else "Float" if re.fullmatch(r"-?\d+\.\d+", text) else "String"


def variables(sections, file):
    """{name: type} of those that all flows share, and of those of one scenario."""
    scenarios = {s["file"] for s in sections if s["kind"] == "scenario"}
    rows = [(s["file"], r) for s in sections for r in s["rows"] if r["_kind"] == "variable"]
    return [{r["variable"]: type_of(r["value"]) for home, r in rows if belongs(home)} for belongs in (lambda f: f not in scenarios, file.__eq__)]


def as_begun(chains):
    """As they stand, but none before all those that begin it: who is there then is known from them."""
    found, left, begun = [], list(chains), {"start", "tick"}
    while left:
        found.append(next((chain for chain in left if chain["id"] in begun), left[0]))
        left.remove(found[-1])
        begun |= {values_of(row).get(RAISES[row["node"]]) for row in found[-1]["rows"] if row["node"] in RAISES}
    return found


class Macros:
    """Steps with a name of their own. What `$Place` stands for in them must be said where they are used; who came last in them
    is the one whom they bring."""

    def __init__(self, sections, file=None):
        """All flows share those that stand in no scenario; a scenario also has its own."""
        scenarios = {s["file"] for s in sections if s["kind"] == "scenario"}
        self.sections = {
            s["id"]: s | dict(is_shared=s["file"] not in scenarios)
            for s in sections
            if s["kind"] == "macro" and (s["file"] == file or s["file"] not in scenarios)
        }
        self.found = {}

    def signature(self, name):
        """None for one that doesn't exist, or that is made of itself."""
        if name not in self.found and name in self.sections:
            self.found[name] = None
            inputs, outputs = {}, []
            for row in self.sections[name]["rows"]:
                ins, outs = self.of(row["node"]) or ([], [])
                for port in ins:
                    if (read := reads(values_of(row).get(port.name))) and read.left[:1].isupper():
                        inputs.setdefault(read.left, Port(read.left, port.meaning))
                outputs = [port for port in outs if port.meaning == "person"] or outputs
            self.found[name] = list(inputs.values()), outputs
        return self.found.get(name)

    def done_by(self, node, values, outer=()):
        """What a step does, as [(node, values)]: a macro all that it is made of, also within others, with the values that these get there."""
        if node not in self.sections or node in outer:
            return [(node, values)]
        found, last = [], None
        for row in self.sections[node]["rows"]:
            given = {name: (values.get(text[1:]) or text) if text[0] == "$" else text for name, text in values_of(row).items() if text}
            given = {name: last if last and text == "@" else text for name, text in given.items()}
            found += self.done_by(row["node"], given, (*outer, node))
            last = next((f"@{text[5:]}" for text in given.values() if text.startswith("role-")), last)
        return found

    def called(self, node, values):
        """What `@` calls that which comes out of a step: somebody by their role, a spawner by what it brings."""
        for each, given in reversed(self.done_by(node, values)):
            inputs, outputs = self.of(each) or ([], [])
            if name := next((given.get(port.name) for port in inputs if outputs and port.meaning in BROUGHT), None):
                return name.removeprefix("role-")
        return ""

    def of(self, node):
        """([inputs], [outputs]) of any step; none when there is no such."""
        for known in (ENGINE_NODES, APP_NODES, OWN_STEPS):
            if node in known:
                return ports(known[node])
        return self.signature(node)

    def names(self):
        return [*ENGINE_NODES, *APP_NODES, *OWN_STEPS, *self.sections]
