"""Checks the flows of the manuscript."""
import re

import flows
from names import MOVES, split
from reader import guess, wrong


class Chains:
    """The flow of one scenario."""
    KINDS = {"Location": "place", "Place": "place", "AI": "behaviour", "Camera": "camera", "ResourceId": "sound",
             "MinigameContainer": "container", "Text": "key", "TaskIdentifier": "task", "OnClickedScoreDefinition": "score"}
    OPTIONAL = {"Speed", "Color", "Duration", "SpawnAllAtStart", "SpawnCooldown", "MaxTaskCount", "ChainLength", "Randomize",
                "OnClickedScoreDefinition"}
    SEEN = {"ModuleIntroPopup", "PlayDialogue", "WaitForDialogueEnd", "OnObjectiveCompleted", "OnObjectiveIncremented"}  # what takes a learner
    TYPES = {"Int": (r"-?\d+", "a whole number in digits"), "Float": (r"-?\d+(\.\d+)?", "a number in digits, such as 2 or 0.5"),
             "Boolean": ("true|false", "true or false"), "Color": (r"#[0-9A-Fa-f]{6}", "a color such as #1D2B3E")}

    def __init__(self, scenario, sections, names):
        self.scenario, self.names = scenario, names
        self.chains = [s for s in sections if s["kind"] == "chain"]
        self.talks = {s["id"]: s for s in sections if s["kind"] == "dialogue"}
        self.steps = [(c, r, self.values(c, r)) for c in self.chains for r in c["rows"] if r["_kind"] == "step"]
        self.played, self.raised = set(), {"start": None}
        # Whoever a flow brings in, at any time.
        self.present = {names["role"][v["Character"]]["name"] for _, _, v in self.steps if v.get("Character") in names["role"]}

    def values(self, chain, row):
        found = {}
        for value in filter(None, map(str.strip, row["values"].split(";"))):
            name, sign, text = value.partition("=")
            if not sign:
                wrong(chain, row, f"“{value}” isn't written like “Location=Street; Speed=1”.")
            found[name.strip()] = text.strip()
        return found

    def named(self, node, port):
        return {v.get(port) for _, r, v in self.steps if r["node"] == node}

    def check(self):
        ids = [c["id"] for c in self.chains]
        if "start" not in ids:
            return wrong(self.scenario, None, "the flow is missing: a heading “### Chain start” with a table of steps." + guess("start", ids))
        for i, chain in enumerate(self.chains):
            if chain["id"] in ids[:i]:
                wrong(chain, None, f"there is a chain “{chain['id']}” already.")
        start = self.chains[ids.index("start")]
        for node, use in (("HideLoadingScreen", "nobody would see anything"), ("EndOfFlow", "the scenario would never end")):
            if not any(r["node"] == node for _, r, _ in self.steps):
                wrong(start, None, f"without a step “{node}” {use}.")
        people, raised, ended, cover = {}, {}, None, None
        for chain, row, values in self.steps:
            if row is next(r for r in chain["rows"]):
                people, ended, numbers = dict(raised.get(chain["id"], people)), False, set()
                cover = "HideLoadingScreen" if chain["id"] == "start" else None
            if ended:
                wrong(chain, row, "nothing happens after EndOfFlow.")
            if row["step"] in numbers:
                wrong(chain, row, f"there is a step {row['step']} already.")
            numbers.add(row["step"])
            self.step(chain, row, values, people)
            if cover and row["node"] in self.SEEN:
                wrong(chain, row, f"the screen is still covered. “{cover}” must come before this step.")
            if row["node"] == cover:
                cover = None
            elif row["node"] == "FadeOut":
                cover = "FadeIn"
            ended = row["node"] == "EndOfFlow"
            if row["node"] == "RaiseEvent":
                raised[values.get("Name")] = dict(people)
        for chain in self.chains:
            if chain["id"] != "start" and chain["id"] not in raised:
                wrong(chain, None, f"no step raises “{chain['id']}” (RaiseEvent), so this chain never begins." + guess(chain["id"], filter(None, raised)))
        for chain in self.chains:
            fades = [r for r in chain["rows"] if r.get("node") in ("FadeOut", "FadeIn", "EndOfFlow")]
            if fades and fades[-1]["node"] == "FadeOut":
                wrong(chain, fades[-1], "the screen stays covered: a step “FadeIn” must follow in this chain.")
        for step in self.steps:
            if step[1]["node"] == "WaitForDialogueEnd":
                self.waiting(*step)
        for id, talk in self.talks.items():
            if id not in self.played:
                wrong(talk, None, f"no step of the flow plays this dialogue (Dialogue=D{id}).")

    def waiting(self, chain, row, values):
        """Only the end of a talk that another chain plays, or that was offered before, can come while this step waits."""
        talk = values.get("Dialogue")
        begun = [(c, r) for c, r, v in self.steps if talk and v.get("Dialogue") == talk and r["node"] != "WaitForDialogueEnd"]
        if not talk or any(c is not chain or r["_line"] < row["_line"] and r["node"] != "PlayDialogue" for c, r in begun):
            return
        if any(r["_line"] < row["_line"] for _, r in begun):
            wrong(chain, row, f"PlayDialogue goes on when {talk} is over, so this step would wait for ever. Leave it out.")
        elif begun:
            wrong(chain, row, f"{talk} comes only after this step, so this one waits for ever.")
        else:
            wrong(chain, row, f"no step plays or offers {talk}, so this one waits for ever.")

    def step(self, chain, row, values, people):
        node = row["node"]
        known = {**flows.NODES, **flows.APP_NODES, **{name: macro[0] for name, macro in flows.MACROS.items()}}
        if node not in known:
            return wrong(chain, row, f"there is no node “{node}”." + guess(node, known))
        inputs, outputs = map(dict, flows.ports(known[node]))
        for name in values:
            if name not in inputs:
                wrong(chain, row, f"“{node}” has no “{name}”." + (guess(name, inputs) or f" It has {', '.join(inputs) or 'no values'}."))
        for name, kind in inputs.items():
            if not values.get(name):
                if name not in self.OPTIONAL and not (node == "FadeOut" and name == "Text"):
                    wrong(chain, row, f"“{node}” needs “{name}=…”.")
            elif kind in self.TYPES and not re.fullmatch(self.TYPES[kind][0], values[name]):
                wrong(chain, row, f"“{name}” must be {self.TYPES[kind][1]}, not “{values[name]}”.")
            elif name == "Character":
                self.person(chain, row, values[name], bool(outputs), people)
            elif name == "Dialogue":
                self.dialogue(chain, row, values, people)
            elif name in self.KINDS:
                self.names.expect(self.KINDS[name], values[name], chain, row)
            elif name == "Animation" and values[name] not in MOVES:
                wrong(chain, row, f"there is no move “{values[name]}”." + guess(values[name], MOVES))
        if node == "RaiseEvent" and values.get("Name") and values["Name"] not in [c["id"] for c in self.chains]:
            wrong(chain, row, f"there is no chain “{values['Name']}”." + guess(values["Name"], [c["id"] for c in self.chains]))
        if node.startswith("OnObjective") and values.get("Identifier") not in self.named("AddObjective", "Identifier"):
            wrong(chain, row, f"no step adds the objective “{values.get('Identifier')}”, so this one waits for ever.")

    def person(self, chain, row, value, comes, people):
        if comes:
            if self.names.expect("role", value, chain, row):
                people[value.removeprefix("role-")] = self.names["role"][value]["name"]
        elif not value.startswith("@"):
            wrong(chain, row, f"somebody who is there already is written with @, such as @mia, not “{value}”.")
        elif value[1:] not in people:
            wrong(chain, row, f"nobody has come as “{value}” by then. A step before it must bring them in, such as Staff or Guest."
                  + guess(value[1:], people))

    def dialogue(self, chain, row, values, people):
        id = values["Dialogue"].removeprefix("D")
        self.played.add(id)
        if not self.names.expect("dialogue", id, chain, row):
            return
        who = people.get(values.get("Character", "").removeprefix("@").removeprefix("role-"))
        cast = split(self.names["dialogue"][id]["facts"]["cast"])
        if who and who not in cast:
            wrong(chain, row, f"{who} isn't in the cast of dialogue {id}.")
        for name in cast:
            if name in self.names.people and name not in self.present:
                wrong(chain, row, f"{name} speaks in dialogue {id}, but never comes: bring them in, such as with Staff or Guest.")
