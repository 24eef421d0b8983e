"""The steps of a scenario's flow, and which of them can have come before another one."""
import functools
import re

import nodes
from names import split
from reader import MINUS, wrong


WALL = -5.6  # x between shop and street
SEARCHED = {"OnObjectiveCompleted", "OnObjectiveIncremented", "WaitForDialogueEnd"}  # for which learners walk about
EARNING = {"PlayMervMinigame": "Minigame", "PlayMervMinigameContainer": "Container", "StartSpawner": "TaskIdentifier"}
SEEN = SEARCHED | {"ModuleIntroPopup", "MessagePopup", "PlayDialogue", "PlayMervMinigame", "PlayMervMinigameContainer"}  # what takes a learner


class Step:
    """A row of a chain, or one of those that a macro does there. `talk` is the one that it plays, offers or waits for, such as “D14”,
    `begins` the chain that it begins, and `earns` the quiz or the tasks that it brings."""

    def __init__(self, chain, row, place=0, done=None):
        self.chain, self.row, self.place = chain, row, (row["_line"], place)
        self.node, self.values = done or (row["node"], nodes.values_of(row))
        for name in [name for name, text in self.values.items() if text is None or re.search(r", *\w+=", text)]:
            written = name if self.values[name] is None else f"{name}={self.values[name]}"
            self.wrong(f"“{written}” isn't written like “Location=Street; Speed=1”.")
            del self.values[name]
        self.talk, self.who = self.values.get("Dialogue", ""), self.values.get("Character")
        self.talk = self.talk if self.talk.startswith("D") else None
        self.begins = self.values.get(nodes.RAISES.get(self.node))
        self.earns = self.values.get(EARNING.get(self.node))
        self.lets_learners_walk, self.takes_learner = self.node in SEARCHED, self.node in SEEN
        self.plays = bool(self.talk) and self.node == "PlayDialogue"
        self.awaits = bool(self.talk) and self.node == "WaitForDialogueEnd"
        self.brings = bool(self.talk) and not self.awaits
        self.offers = self.brings and not self.plays

    def wrong(self, text):
        wrong(self.chain, self.row, text)

    def follows(self, other):
        """In the same chain."""
        return self.chain is other.chain and self.place > other.place


def uncovering(step):
    """The step that uncovers the screen after this one; none when it doesn't cover it."""
    if step.node == "FadeOut" or step.node == "PlayVideo" and step.values.get("UseFades") == "true":
        return "FadeIn"
    return "HideLoadingScreen" if step.node == "ShowLoadingScreen" else None


def metres(*numbers):
    return [float(number.replace(MINUS, "-")) for number in numbers]


class Flow:
    """What happens in one scenario: its steps in their chains, with the talks and tasks that they bring."""

    def __init__(self, scenario, sections, names):
        self.scenario, self.names = scenario, names
        self.macros = nodes.Macros(names.sections, scenario["file"])
        self.shared, self.own = nodes.variables(names.sections, scenario["file"])
        self.chains = nodes.as_begun([s for s in sections if s["kind"] == "chain"])
        written = [Step(c, r) for c in self.chains for r in c["rows"] if r["_kind"] == "step"]
        self.written = {step: self.done_by(step) for step in written}  # each with the steps that a macro stands for
        self.steps = [step for done in self.written.values() for step in done]
        self.tasks = [(s, r) for s in sections for r in s["rows"] if r["_kind"] == "task"]
        self.talks = {s["id"]: s for s in sections if s["kind"] == "dialogue"}
        # Some come by themselves, each with a talk of a category.
        categories = self.named("StartNpcSpawner", "DialogueCategory") - {None}
        self.chats = {id: talk for id, talk in self.talks.items() if talk["facts"].get("category") in categories}
        # Whoever comes, at any time.
        self.present = {names["role"][step.who]["name"] for step in self.steps if step.who in names["role"]}
        self.present |= {name for talk in self.chats.values() for name in split(talk["facts"]["cast"])}

    def done_by(self, step):
        """A step alone, or those that its macro stands for, each with what is said where it is used."""
        if step.node not in self.macros.sections:
            return [step]
        return [Step(step.chain, step.row, place, done) for place, done in enumerate(self.macros.done_by(step.node, step.values))]

    def named(self, node, port):
        return {step.values.get(port) for step in self.steps if step.node == node}

    def of(self, id):
        """The steps of a chain."""
        return [step for step in self.steps if step.chain["id"] == id]

    def talks_of(self, step):
        """Those that a step brings."""
        category = step.values.get("DialogueCategory")
        return [step.talk] if step.talk else [f"D{id}" for id, talk in self.chats.items() if talk["facts"].get("category") == category]

    def at(self, step):
        """x and z of the place that a step names; none when that isn't known."""
        place = self.names["place"].get(step.values.get("Location"))
        return metres(place["x"], place["z"]) if place and not place["_broken"] else None

    @functools.cached_property
    def learners_go_out(self):
        """Whether a step takes them to the street."""
        return any(step.node in ("TeleportPlayer", "WalkPlayer") and (self.at(step) or (0, 0))[0] < WALL for step in self.steps)

    def is_covered(self, step):
        """Whether nobody sees the shop when a step comes."""
        fades = [
            each for each in self.of(step.chain["id"]) if step.follows(each) and (uncovering(each) or each.node in ("FadeIn", "HideLoadingScreen"))
        ]
        return bool(uncovering(fades[-1])) if fades else step.chain["id"] == "start"

    def person(self, text):
        """The name of somebody whom steps call “role-mia” or “@mia”; none for what isn't a role."""
        return self.names["role"].get("role-" + (text or "").removeprefix("@").removeprefix("role-"), {}).get("name")

    def going_on(self, step):
        """What follows a step in its chain, and what follows in those that go on beside it."""
        found, chains = [], [step]
        for each in chains:
            found.append([later for later in self.of(each.chain["id"]) if later.follows(each)])
            chains += [other for other in self.steps if other.begins == each.chain["id"] and other.node == "RaiseEvent" and other not in chains]
        return found

    def leads(self, first, last, stops=lambda step: False):
        """Whether there is a way from one step to another, on which none `stops`."""
        ways, begun = [[step for step in self.of(first.chain["id"]) if step.follows(first)]], set()
        if first.begins:
            ways.append(self.of(first.begins))
        for steps in ways:
            for step in steps:
                if step is last:
                    return True
                if stops(step):
                    break
                if step.begins and step.begins not in begun:
                    begun.add(step.begins)
                    ways.append(self.of(step.begins))
        return False

    def behind(self, steps):
        """These steps, and all that they lead to."""
        found, begun = list(steps), set()
        for step in found:
            if step.begins and step.begins not in begun:
                begun.add(step.begins)
                found += self.of(step.begins)
        return found

    def before(self, last):
        """The steps that are over on every way to this one."""
        id = last.chain["id"]
        begun = [step for step in self.steps if step.begins == id]
        return [step for step in self.steps if last.follows(step)] + (self.before(begun[0]) if len(begun) == 1 and id not in self.repeated else [])

    def fewest(self, last, counted):
        """How many of these steps everybody has met when another one comes, whatever “If” has found."""
        known = {}

        def on(id):
            if id in known:
                return known[id]
            known[id] = 0
            steps = self.of(id)
            for i, step in reversed(list(enumerate(steps))):
                begun = on(step.begins) if step.begins else 0
                if step.node != "If":
                    known[id] += begun + (step in counted)
                    continue
                ways = [(begun, self.of(step.begins)), (known[id], steps[i + 1 :])]
                if not steps[i + 1 :] and i and steps[i - 1].node == "If":
                    ways.pop()  # this one may be the opposite of the one before
                known[id] = min(count for count, _ in [way for way in ways if last in self.behind(way[1])] or ways)
            return known[id]

        return on("start") + on("tick")

    def until(self, last):
        """All steps that can have happened when this one comes: those before it, and the chains that these begin, but for those that “If”
        begins instead of what leads here."""
        begun, new, found = set(), ["start", "tick"], []
        while new:
            id = new.pop()
            begun.add(id)
            steps = [step for step in self.of(id) if id != last.chain["id"] or step.place < last.place]
            for step in steps:
                found.append(step)
                leading = [True, True]
                if step.node == "If" and id not in self.repeated:
                    leading = [last in self.behind(way) for way in (self.of(step.begins), [each for each in self.of(id) if each.follows(step)])]
                if leading != [False, True]:
                    new += {step.begins} - begun - set(new) - {None}
                if leading == [True, False]:
                    break
        return found

    @functools.cached_property
    def repeated(self):
        """The chains that can happen more than once, since they or one that leads to them begins itself anew, as “tick” does."""
        begun = {chain["id"]: {step.begins for step in self.behind(self.of(chain["id"]))} for chain in self.chains}
        return {each for id in begun if id in begun[id] | {"tick"} for each in begun[id] | {id}}
