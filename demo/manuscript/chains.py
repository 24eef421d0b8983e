"""Checks the flows of the manuscript."""
import functools
import json
import re

import nodes
from documents import CONTENT
from goals import Goals
from names import ASSETS, MOVES, split
from reader import HERE, guess, wrong
from talks import given_by


SEARCHED = {"OnObjectiveCompleted", "OnObjectiveIncremented", "WaitForDialogueEnd"}  # for which learners walk about
SEEN = SEARCHED | {"ModuleIntroPopup", "MessagePopup", "PlayDialogue", "PlayMervMinigame", "PlayMervMinigameContainer"}  # what takes a learner
STROLLING = {"kernel-stroller", "kernel-visitor"}  # who walks on at once, wherever they come from
LEAVING = STROLLING | {"kernel-guest", "kernel-queue"}  # who is on the way out once they had a talk
AT_ONCE = {"SetVariable", "If", "RaiseEvent", "Call"}  # what may happen in each frame


class Moment:
    """What holds when a step comes: it begins with a chain, and goes on with each of its steps."""

    def __init__(self, chain, people):
        self.chain, self.people = chain, dict(people)  # who is there, and what was started, by the names behind @
        self.arrived = set()  # the roles that came since the learner was busy: who came before may have left
        self.places = {}  # of those who come at this very moment
        self.numbers = set()
        self.cover = "HideLoadingScreen" if chain == "start" else None  # the step that uncovers the screen
        self.view, self.is_held, self.is_over = None, False, False

    def after(self, row, values):
        node = row["node"]
        self.numbers.add(row["step"])
        if node == "SwitchCamera":
            self.view = values.get("Camera")
        if node == "SetPlayerMovement":
            self.is_held = values.get("Allowed") == "false"
        if node in SEEN:
            self.arrived = set()
        self.cover = uncovering(row, values) or (None if node == self.cover else self.cover)
        self.is_over = node == "EndOfFlow"


# When a step can't come, and what is said about it.
RULES = (
    (lambda now, row: now.is_over, "nothing happens after EndOfFlow."),
    (lambda now, row: row["step"] in now.numbers, "there is a step {row[step]} already."),
    (lambda now, row: now.cover and row["node"] in SEEN, "the screen is still covered. “{now.cover}” must come before this step."),
    (
        lambda now, row: now.view not in (None, "PlayerCamera") and row["node"] in SEARCHED,
        "the learner still sees “{now.view}”, and can't walk about: SwitchCamera | Camera=PlayerCamera must come before.",
    ),
    (
        lambda now, row: now.is_held and row["node"] in SEARCHED,
        "the learner can't move: SetPlayerMovement | Allowed=true must come before this step.",
    ),
    (
        lambda now, row: now.chain == "tick" and row["node"] not in AT_ONCE,
        f"“tick” happens in each frame, so that its steps must take no time: {', '.join(sorted(AT_ONCE))}.",
    ),
)


def uncovering(row, values):
    """The step that uncovers the screen after this one; none when it doesn't cover it."""
    if row["node"] == "FadeOut" or row["node"] == "PlayVideo" and values.get("UseFades") == "true":
        return "FadeIn"
    return "HideLoadingScreen" if row["node"] == "ShowLoadingScreen" else None


class Chains:
    """The flow of one scenario."""

    def __init__(self, scenario, sections, names):
        self.scenario, self.names = scenario, names
        self.macros = nodes.Macros(names.sections, scenario["file"])
        self.shared, self.own = nodes.variables(names.sections, scenario["file"])
        self.chains = [s for s in sections if s["kind"] == "chain"]
        self.task_rows = [(s, r) for s in sections for r in s["rows"] if r["_kind"] == "task"]
        self.tasks = [task for _, task in self.task_rows]
        self.talks = {s["id"]: s for s in sections if s["kind"] == "dialogue"}
        self.steps = [(c, r, self.values(c, r)) for c in self.chains for r in c["rows"] if r["_kind"] == "step"]
        self.played = set()
        # Whoever a flow brings in, at any time.
        self.present = {names["role"][v["Character"]]["name"] for _, _, v in self.steps if v.get("Character") in names["role"]}
        # Some come by themselves, each with a talk of a category.
        self.chats = {
            id: talk for id, talk in self.talks.items() if talk["facts"].get("category") in self.named("StartNpcSpawner", "DialogueCategory") - {None}
        }
        self.present |= {name for talk in self.chats.values() for name in split(talk["facts"]["cast"])}

    def values(self, chain, row):
        found = nodes.values_of(row)
        for name in [name for name, text in found.items() if text is None or re.search(r", *\w+=", text)]:
            written = name if found[name] is None else f"{name}={found[name]}"
            wrong(chain, row, f"“{written}” isn't written like “Location=Street; Speed=1”.")
            del found[name]
        return found

    def named(self, node, port):
        return {v.get(port) for _, r, v in self.steps if r["node"] == node}

    def check(self):
        ids = [c["id"] for c in self.chains]
        if "start" not in ids:
            return wrong(self.scenario, None, "the flow is missing: a heading “### Chain start” with a table of steps." + guess("start", ids))
        self.beginning(ids)
        self.happening()
        self.circles()
        self.ending()
        self.fading()
        self.reaching()
        self.leaving("start", {}, set(), ())
        self.putting()
        for id, talk in self.talks.items():
            if id not in self.played | set(self.chats) | self.names.quiz_talks:
                wrong(talk, None, f"no step of the flow plays this dialogue (Dialogue=D{id}), and no quiz (- talk: {id}).")

    def beginning(self, ids):
        """Each chain begins, and the scenario ends."""
        raised = {v.get(nodes.RAISES[r["node"]]) for _, r, v in self.steps if r["node"] in nodes.RAISES} - {None}
        for i, chain in enumerate(self.chains):
            if chain["id"] in ids[:i]:
                wrong(chain, None, f"there is a chain “{chain['id']}” already.")
            if chain["id"] not in raised | {"start", "tick"}:
                wrong(chain, None, f"no step raises “{chain['id']}” (RaiseEvent), so this chain never begins." + guess(chain["id"], raised))
        for node, use in (("HideLoadingScreen", "nobody would see anything"), ("EndOfFlow", "the scenario would never end")):
            if not any(r["node"] == node for _, r, _ in self.steps):
                wrong(self.chains[ids.index("start")], None, f"without a step “{node}” {use}.")

    def happening(self):
        """One step after the other, each at its moment."""
        now, raised = Moment(None, {}), {}
        for chain, row, values in self.steps:
            if row is chain["rows"][0]:
                now = Moment(chain["id"], raised.get(chain["id"], now.people))
            for is_broken, said in RULES:
                if is_broken(now, row):
                    wrong(chain, row, said.format(now=now, row=row))
            self.step(chain, row, values, now)
            now.after(row, values)
            if row["node"] in nodes.RAISES:
                raised[values.get(nodes.RAISES[row["node"]])] = dict(now.people)

    def ending(self):
        """Each way through the flow ends the run, whatever “If” finds, unless a clock does (tick)."""
        timed, new = set(), {"tick"}
        while new:
            timed |= new
            new = {v.get(nodes.RAISES.get(r["node"])) for c, r, v in self.steps if c["id"] in new} - timed - {None}
        ends = {c["id"] for c, r, _ in self.steps if r["node"] == "EndOfFlow"}
        if ends and not ends & timed and (stop := self.stop("start", ())):
            wrong(*stop, "a run that comes here never ends: nothing leads on to EndOfFlow.")

    def stop(self, id, before):
        """The last step of a way through a chain that doesn't end the run; none when all do."""
        steps = [step for step in self.steps if step[0]["id"] == id]
        for _, row, values in steps:
            begun = values.get(nodes.RAISES.get(row["node"]))
            found = self.stop(begun, (*before, id)) if begun and begun not in before else None
            if row["node"] == "EndOfFlow" or row["node"] == "RaiseEvent" and not found:
                return None
            if row["node"] == "If" and found:
                return found
        asks_twice = [row["node"] for _, row, _ in steps[-2:]] == ["If", "If"]  # the second one may be the opposite of the first
        return steps[-1][:2] if steps and not asks_twice else None

    def fading(self):
        for chain in self.chains:
            fades = [r for r in chain["rows"] if r.get("node") in ("FadeIn", "HideLoadingScreen", "EndOfFlow") or uncovering(r, nodes.values_of(r))]
            if fades and (opens := uncovering(fades[-1], nodes.values_of(fades[-1]))):
                wrong(chain, fades[-1], f"the screen stays covered: a step “{opens}” must follow in this chain.")

    def reaching(self):
        """What is waited for comes."""
        goals = Goals(self.steps, self.tasks, self.names)
        for step in self.steps:
            node = step[1]["node"]
            if node == "WaitForDialogueEnd":
                self.waiting(*step, goals)
            if node == "AddObjective":
                goals.counting(*step)
            if node == "OnObjectiveCompleted":
                goals.reaching(*step)
            if "SpawnAllAtStart" in [port.name for port in (self.macros.of(node) or [[]])[0]]:
                self.spawning(*step)

    def waiting(self, chain, row, values, goals):
        """Only the end of a talk that another chain plays, or that was offered before, can come while this step waits."""
        talk = values.get("Dialogue")
        for c, r, v in self.steps:
            if c is chain and r["node"] == "OnObjectiveCompleted" and r["_line"] < row["_line"] and talk in goals.needed(c, r, v):
                return wrong(chain, row, f"{talk} is over by then, since “{v['Identifier']}” was waited for. Leave this step out.")
        begun = [(c, r) for c, r, v in self.steps if talk and v.get("Dialogue") == talk and r["node"] != "WaitForDialogueEnd"]
        for gone, who in [(r["_line"], v.get("Character")) for c, r, v in self.steps if c is chain and r["node"] == "DestroyCharacter"]:
            offers = [r["_line"] for c, r, v in self.steps if c is chain and talk and (v.get("Dialogue"), v.get("Character")) == (talk, who)]
            if offers and max(offers) < gone < row["_line"]:
                return wrong(chain, row, f"{who} is gone by then (DestroyCharacter), so {talk} never comes.")
        if not talk or talk[1:] in self.chats or any(c is not chain or r["_line"] < row["_line"] and r["node"] != "PlayDialogue" for c, r in begun):
            return
        if any(r["_line"] < row["_line"] for _, r in begun):
            wrong(chain, row, f"PlayDialogue goes on when {talk} is over, so this step would wait for ever. Leave it out.")
        elif begun:
            wrong(chain, row, f"{talk} comes only after this step, so this one waits for ever.")
        else:
            wrong(chain, row, f"no step plays or offers {talk}, so this one waits for ever.")

    def leaving(self, id, guests, gone, before):
        """Customers leave after their talk: one more can only be played at once. `guests` has the talk that each has had."""
        goals, guests, gone, offered = Goals(self.steps, self.tasks, self.names), dict(guests), set(gone), {}
        for chain, row, values in [step for step in self.steps if step[0]["id"] == id]:
            node, talk, text = row["node"], values.get("Dialogue"), values.get("Character") or ""
            who = text.removeprefix("role-").removeprefix("@")
            if text.startswith("role-"):
                guests.pop(who, None)
                gone.discard(who)
                if values.get("AI") in LEAVING:
                    guests[who] = None
            if node == "Offer" and guests.get(who) or node == "PlayDialogue" and who in gone:
                wrong(chain, row, f"{text} leaves after {guests[who]}, and isn't there for {talk}. Who has several talks is brought in with Staff.")
            if node in SEARCHED:
                gone |= {guest for guest, had in guests.items() if had}
            if talk and who:
                offered[talk] = who
            over = {talk} if node in ("PlayDialogue", "WaitForDialogueEnd") else set()
            if node == "OnObjectiveCompleted":
                over = goals.needed(chain, row, values)
            guests |= {offered[talk]: talk for talk in over if offered.get(talk) in guests}
            begun = values.get(nodes.RAISES.get(node))
            if begun and begun not in (*before, id):
                self.leaving(begun, guests, gone, (*before, id))

    def circles(self):
        """A chain that begins itself anew, without a step between that takes time, never lets the app go on."""
        leads = {}
        for chain, row, values in self.steps:
            if row["node"] not in AT_ONCE:
                leads.setdefault(chain["id"], []).append(None)
            elif row["node"] == "RaiseEvent" and None not in leads.get(chain["id"], []):
                leads.setdefault(chain["id"], []).append(values.get("Name"))
        for chain, row, values in self.steps:
            if row["node"] != "RaiseEvent" or values.get("Name") not in leads.get(chain["id"], []):
                continue
            reached, new = set(), {values.get("Name")}
            while new:
                reached |= new
                new = {name for each in new for name in leads.get(each, []) if name} - reached
            if chain["id"] in reached:
                wrong(chain, row, "this begins its own chain anew, again and again. A step that takes time must come before it, such as Wait.")

    def spawning(self, chain, row, values):
        """What comes, and what it is worth."""
        if values.get("SpawnAllAtStart") != "true" and values.get("SpawnCooldown", "0") == "0":
            wrong(
                chain, row, "what was cleared would be there again at once. Write SpawnAllAtStart=true, or the seconds between as SpawnCooldown=20."
            )
        given = values.get("OnClickedScoreDefinition")
        for section, task in self.task_rows if row["node"] == "StartSpawner" else ():
            if task["task"] == values.get("TaskIdentifier") and task["score"] != given and not (given or "").startswith("$"):
                wrong(
                    chain, row, f"“{task['task']}” has the score “{task['score']}” below “## Tasks”: write OnClickedScoreDefinition={task['score']}."
                )

    def putting(self):
        put = self.named("StartSpawner", "TaskIdentifier")
        for section, task in self.task_rows:
            if not task["at"] and task["score"] != "Eyecontact":
                wrong(section, task, "where does it lie? Only people who are greeted (Eyecontact) have no “at”.")
            elif not task["at"] and task["looks"] not in self.present:
                wrong(section, task, f"{task['looks']} never comes in this scenario, so nobody can greet them." + guess(task["looks"], self.present))
            if task["at"] and task["task"] not in put:
                wrong(section, task, f"no step puts this there (StartSpawner | TaskIdentifier={task['task']})." + guess(task["task"], put - {None}))

    def step(self, chain, row, values, now):
        people = now.people
        inputs, outputs = written(chain, row, values, self.macros)
        for port in inputs:
            if values.get(port.name):
                self.value(chain, row, port, values, people)
        for port in outputs:
            self.comes(port, next(iter(values.values()), ""), people)
        if any(port.meaning == "person" for port in outputs) and (role := next(iter(values.values()), "")) in self.names["role"]:
            name, place = self.names["role"][role]["name"], values.get("Location")
            if role in now.arrived:
                wrong(chain, row, f"{name} is there already, and can't come twice.")
            now.arrived.add(role)
            if place and values.get("AI") not in STROLLING and now.places.setdefault(place, name) != name:
                wrong(chain, row, f"{now.places[place]} and {name} would stand inside of each other. Give {name} another place than “{place}”.")
        else:
            now.places = {}

        if row["node"] == "Call" and values.get("Object") and values.get("Method"):
            self.calling(chain, row, values)
        if row["node"] == "DestroyCharacter":
            people.pop(values.get("Character", "")[1:], None)

    def comes(self, port, called, people):
        """Who was brought in, or what was begun."""
        who = self.names["role"].get(called)
        if port.meaning == "spawner" or who:
            people[called.removeprefix("role-")] = who["name"] if who else None

    def calling(self, chain, row, values):
        objects = called() + list(self.names["role"])
        if values["Object"] not in objects:
            wrong(chain, row, f"nothing is called “{values['Object']}” here." + guess(values["Object"], objects))
        component, _, method = values["Method"].partition(".")
        methods = methods_of(component)
        if not methods:
            wrong(chain, row, f"nothing can be called of a “{component}”. A method is written like “TwoStateObject.MoveToActiveState”.")
        elif method not in methods:
            wrong(chain, row, f"“{component}” has no “{method}”." + (guess(method, methods) or f" It has {', '.join(methods)}."))

    def value(self, chain, row, port, values, people):
        text, meaning = values[port.name], port.meaning
        if read := nodes.reads(text):
            return self.reads(chain, row, port, read, chain["id"])
        if meaning in nodes.FORMS:
            if not re.fullmatch(nodes.FORMS[meaning][0], text):
                hint = f" A variable is written “${text}”." if split(text)[0] in self.own | self.shared else ""
                if port.name == "Condition" and not hint:
                    hint = " Or ask for something, such as “playertag=name” or “$tries >= 3”."
                wrong(chain, row, f"“{port.name}” must be {nodes.FORMS[meaning][1]}, not “{text}”." + hint)
        elif meaning in nodes.LIVE:
            self.live(chain, row, text, meaning, people)
        elif meaning == "dialogue":
            self.dialogue(chain, row, text, values, people)
        elif meaning in ("move", "video", "object", "chain", "category", "objective", "variable"):
            known = {
                "move": lambda: MOVES,
                "video": videos,
                "object": lambda: objects() + [name for name, thing in self.names["thing"].items() if thing["at"]],
                "chain": lambda: [c["id"] for c in self.chains],
                "category": lambda: {t["facts"].get("category") for t in self.talks.values()} - {None},
                "objective": lambda: self.named("AddObjective", "Identifier") - {None},
                "variable": lambda: self.own | self.shared,
            }[meaning]()
            if text in known:
                return
            hint = {"objective": f"no step adds the objective “{text}”, so this one waits for ever."}
            wrong(chain, row, hint.get(meaning, f"there is no {meaning} “{text}”.") + guess(text, known))
        elif meaning == "any":
            variable = values.get("Variable")
            kind = (self.shared | self.own).get(variable)
            if kind not in (None, "String", nodes.type_of(text)):
                wrong(chain, row, f"“{variable}” is {nodes.WORDS[kind]}, “{text}” isn't.")
        elif meaning != "name":
            self.names.expect(meaning, text, chain, row)

    def comes_again(self, id):
        """Whether a chain can happen more than once, since it or one that leads to it begins itself anew, as “tick” does."""

        def following(first):
            found, new = {first} & {"tick"}, {first}
            while new:
                new = {v.get(nodes.RAISES[r["node"]]) for c, r, v in self.steps if c["id"] in new and r["node"] in nodes.RAISES} - found
                found |= new
            return found

        return any({id, c["id"]} <= following(c["id"]) for c in self.chains)

    def earlier(self, talk):
        """The talks that can be over when this one begins. One that is offered waits for the learner, until a step needs its end."""
        goals, name = Goals(self.steps, self.tasks, self.names), f"D{talk}"
        brought = [(c, r) for c, r, v in self.steps if v.get("Dialogue") == name and r["node"] != "WaitForDialogueEnd"]
        last = [(c, r) for c, r in brought if r["node"] == "PlayDialogue"] or [
            (c, r)
            for c, r, v in self.steps
            if r["node"] == "WaitForDialogueEnd"
            and v.get("Dialogue") == name
            or r["node"] == "OnObjectiveCompleted"
            and name in goals.needed(c, r, v)
        ]
        is_once = len(brought) == 1 and last and not self.comes_again(brought[0][0]["id"])
        steps = [step for c, r in last for step in goals.until(c, r)] if is_once else self.steps
        return {v["Dialogue"][1:] for _, _, v in steps if v.get("Dialogue")} | set(self.chats) | self.names.quiz_talks

    def in_order(self, talks):
        """As learners meet them, wherever they stand; as they stand when that is up to the learner."""
        found, left, earlier = [], list(talks), {id: self.earlier(id) for id in talks}
        while left:
            free = [id for id in left if not any(other in earlier[id] and id not in earlier[other] for other in left)]
            found.append((free or left)[0])
            left.remove(found[-1])
        return found

    def reads(self, chain, row, port, read, home):
        """A value that has a name: one of the flow's variables, or in “tick” the seconds since the last frame."""
        if read.left == "playertag":
            given = {id: {name for kind, name in given_in(talk) if kind == "playertag"} for id, talk in self.talks.items()}
            talks = {id for id, tags in given.items() if read.right.lower() in tags}
            before = {(v.get("Dialogue") or "")[1:] for _, _, v in Goals(self.steps, self.tasks, self.names).until(chain, row)}
            before |= set(self.chats) | self.names.quiz_talks
            if not talks:
                wrong(
                    chain,
                    row,
                    f"nobody ever gets the tag “{read.right}” (addplayertag:{read.right})." + guess(read.right, set().union(*given.values())),
                )
            elif not talks & before and not self.comes_again(chain["id"]):
                wrong(
                    chain,
                    row,
                    f"nobody has the tag “{read.right}” by then: dialogue {' '.join(sorted(talks))} gives it, and comes only after this step.",
                )
            return
        known = self.own | self.shared | ({"Seconds": "Float"} if home == "tick" else {})
        if read.left not in known:
            return wrong(chain, row, f"there is no variable “{read.left}”." + guess(read.left, known))
        kind = known[read.left]
        if read.sign:
            if not (found := nodes.operator(kind, read.sign)):
                return wrong(chain, row, f"“{read.sign}” can't be used with “{read.left}”, which is {nodes.WORDS[kind]}.")
            other = nodes.reads(read.right)
            right = known.get(other.left) if other else nodes.type_of(read.right)
            if right != kind and not (kind == "String" and not other):
                hint = f" Write “{read.right[0]}=”." if read.sign == "=" and read.right[0] in "<>" else ""
                return wrong(chain, row, f"“{read.left}” is {nodes.WORDS[kind]}, “{read.right}” isn't." + hint)
            kind = found[1]
        wanted = (
            self.own.get(nodes.values_of(row).get("Variable"), self.shared.get(nodes.values_of(row).get("Variable")))
            if port.meaning == "any"
            else port.type
        )
        if wanted and kind != wanted:
            wrong(
                chain,
                row,
                f"“{port.name}” must be {nodes.WORDS.get(wanted, wanted)}, but “${read.left}{' ' + read.sign if read.sign else ''}” gives {nodes.WORDS[kind]}.",
            )

    def live(self, chain, row, text, meaning, people):
        if not text.startswith("@"):
            what = "somebody who is there already is written with @, such as @mia" if meaning == "person" else "what was started is written with @"
            wrong(chain, row, f"{what}, not “{text}”.")
        elif text[1:] not in people and meaning == "person":
            wrong(
                chain,
                row,
                f"nobody is there as “{text}” by then. A step before it must bring them in, such as Staff or Guest." + guess(text[1:], people),
            )
        elif text[1:] not in people:
            wrong(chain, row, f"nothing was started as “{text}” by then. It is called by what it brings, such as @floor." + guess(text[1:], people))

    def dialogue(self, chain, row, text, values, people):
        id = text.removeprefix("D")
        if id == text:
            return wrong(chain, row, f"a dialogue is written with a D, such as D{id if id.isdigit() else 14}.")
        self.played.add(id)
        if not self.names.expect("dialogue", id, chain, row):
            return
        who = people.get(values.get("Character", "").removeprefix("@").removeprefix("role-"))
        cast = split(self.names["dialogue"][id]["facts"]["cast"])
        if who and cast and who not in cast:
            wrong(chain, row, f"{who} isn't in the cast of dialogue {id}.")
        for name in cast:
            if name in self.names.people and name not in self.present:
                wrong(chain, row, f"{name} speaks in dialogue {id}, but never comes: bring them in, such as with Staff or Guest.")


def written(section, row, values, macros):
    """What goes into a step and comes out of it; its name, and those of its values, are there."""
    node = row["node"]
    if not (known := macros.of(node)):
        wrong(section, row, f"there is no node “{node}”." + guess(node, macros.names()))
        return [], []
    named = [port.name for port in known[0]]
    for name in values:
        if name not in named and node != "Call":
            wrong(section, row, f"“{node}” has no “{name}”." + (guess(name, named) or f" It has {', '.join(named) or 'no values'}."))
    for port in known[0]:
        if port.needed and not values.get(port.name):
            wrong(section, row, f"“{node}” needs “{port.name}=…”.")
    return known


def check_macros(sections, names):
    """What `$Place` means is seen where they are used."""
    for s in sections:
        for row in s["rows"] if s["kind"] == "macro" else ():
            values = nodes.values_of(row)
            inputs, _ = written(s, row, values, nodes.Macros(sections, s["file"]))
            for port in inputs:
                text = values.get(port.name)
                if port.meaning == "dialogue" and text and text[0] == "$" and text != "$Dialogue":
                    wrong(s, row, f"write Dialogue=$Dialogue, and where the macro is used Dialogue=D14: “{text[1:]}” isn't known as a talk.")
                if not text or text[0] in "$@":
                    continue
                if port.meaning in nodes.FORMS and not re.fullmatch(nodes.FORMS[port.meaning][0], text):
                    wrong(s, row, f"“{port.name}” must be {nodes.FORMS[port.meaning][1]}, not “{text}”.")
                if port.meaning in ("place", "role", "behaviour", "camera", "key", "score", "sound", "task", "container", "element"):
                    names.expect(port.meaning, text, s, row)


def objects():
    """What can be put into the shop, or away."""

    def within(thing):
        if isinstance(thing, dict) and "RegisteredSceneObject" in thing.get("components", ()):
            yield thing["name"]
        for part in thing.values() if isinstance(thing, dict) else thing if isinstance(thing, list) else ():
            yield from within(part)

    try:
        return list(within(json.loads(re.sub(r"^\s*//.*", "", (HERE / "shop.json").read_text(encoding="utf-8"), flags=re.M))))
    except ValueError:
        return []  # has been named


def called():
    """What flows can reach in the shop."""
    files = [HERE / "shop.json", *(ASSETS / "Templates" / "World").glob("*.json")]
    return [name for file in files for name in re.findall(r'"uniqueID": "([^"]+)"', file.read_text(encoding="utf-8"))]


@functools.cache
def methods_of(component):
    """Those that a component of the app offers to scenes and flows."""
    sources = ASSETS.parent / "src"
    for file in [*sources.rglob(f"{component}.cpp"), *sources.rglob("*.cpp")] if component.isidentifier() else ():
        described = re.search(rf"void {component}::Describe\(.*?\n}}", file.read_text(encoding="utf-8"), re.S)
        if described:
            return re.findall(r'\.Method\("(\w+)"', described[0])
    return []


def videos():
    return [f.stem for f in (CONTENT / "Videos").glob("*.mp4")]


def given_in(talk):
    """The tags that people get in a talk."""
    return {tag for r in talk["rows"] for t in split(r.get("tags", "")) for tag in given_by(t)}


def given_by_flow(sections):
    """The tags that people get from steps, as `given_by` has those of talks."""
    return {("tag", (nodes.values_of(r).get("Tag") or "").lower()) for s in sections for r in s["rows"] if r.get("node") == "AddTagToCharacter"}


def ways_to_talks(sections):
    """{a dialogue's number: what each way there asks of the learner, as {(a tag, whether they must not have it)}}"""
    chains = {s["id"]: s["rows"] for s in sections if s["kind"] == "chain"}
    given = {s["id"]: given_in(s) for s in sections if s["kind"] == "dialogue"}
    found = {}

    def follow(chain, asked, before):
        for row in chains.get(chain, ()):
            values = nodes.values_of(row)
            talk = (values.get("Dialogue") or "")[1:]
            found.setdefault(talk, []).append(asked)
            asked = {(name, is_not) for name, is_not in asked if ("playertag", name) not in given.get(talk, ())}  # it may be another one now
            begun = values.get(nodes.RAISES.get(row["node"]))
            read = nodes.reads(values.get("Condition"))
            tag = {read.right.lower(): read.sign == "!="} if read and read.left == "playertag" else {}
            if begun and begun not in before:
                follow(begun, asked | set(tag.items()), (*before, begun))
            asked |= {(name, not is_not) for name, is_not in tag.items()}

    follow("start", set(), ("start",))
    return found
