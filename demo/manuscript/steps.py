"""The steps of a scenario's flow, and which of them can have come before another one."""
import re

import nodes
from names import split
from reader import wrong


class Step:
    """A row of a chain. `talk` is the one that it plays, offers or waits for, such as “D14”, and `begins` the chain that it begins."""

    def __init__(self, chain, row):
        self.chain, self.row, self.node, self.line = chain, row, row["node"], row["_line"]
        self.values = nodes.values_of(row)
        for name in [name for name, text in self.values.items() if text is None or re.search(r", *\w+=", text)]:
            written = name if self.values[name] is None else f"{name}={self.values[name]}"
            self.wrong(f"“{written}” isn't written like “Location=Street; Speed=1”.")
            del self.values[name]
        self.talk, self.who = self.values.get("Dialogue"), self.values.get("Character")
        self.begins = self.values.get(nodes.RAISES.get(self.node))

    def wrong(self, text):
        wrong(self.chain, self.row, text)

    def follows(self, other):
        """In the same chain."""
        return self.chain is other.chain and self.line > other.line


class Flow:
    """What happens in one scenario: its steps in their chains, with the talks and tasks that they bring."""

    def __init__(self, scenario, sections, names):
        self.scenario, self.names = scenario, names
        self.macros = nodes.Macros(names.sections, scenario["file"])
        self.shared, self.own = nodes.variables(names.sections, scenario["file"])
        self.chains = [s for s in sections if s["kind"] == "chain"]
        self.steps = [Step(c, r) for c in self.chains for r in c["rows"] if r["_kind"] == "step"]
        self.tasks = [(s, r) for s in sections for r in s["rows"] if r["_kind"] == "task"]
        self.talks = {s["id"]: s for s in sections if s["kind"] == "dialogue"}
        # Some come by themselves, each with a talk of a category.
        categories = self.named("StartNpcSpawner", "DialogueCategory") - {None}
        self.chats = {id: talk for id, talk in self.talks.items() if talk["facts"].get("category") in categories}
        # Whoever comes, at any time.
        self.present = {names["role"][step.who]["name"] for step in self.steps if step.who in names["role"]}
        self.present |= {name for talk in self.chats.values() for name in split(talk["facts"]["cast"])}

    def named(self, node, port):
        return {step.values.get(port) for step in self.steps if step.node == node}

    def of(self, id):
        """The steps of a chain."""
        return [step for step in self.steps if step.chain["id"] == id]

    def until(self, last):
        """All steps that can have happened when this one comes: those before it, and the chains that these begin."""
        begun, new, found = set(), ["start", "tick"], []
        while new:
            id = new.pop()
            begun.add(id)
            steps = [step for step in self.of(id) if id != last.chain["id"] or step.line < last.line]
            found += steps
            new += {step.begins for step in steps} - begun - set(new) - {None}
        return found

    def comes_again(self, id):
        """Whether a chain can happen more than once, since it or one that leads to it begins itself anew, as “tick” does."""

        def following(first):
            found, new = {first} & {"tick"}, {first}
            while new:
                new = {step.begins for step in self.steps if step.chain["id"] in new} - found - {None}
                found |= new
            return found

        return any({id, chain["id"]} <= following(chain["id"]) for chain in self.chains)
