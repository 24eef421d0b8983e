"""Checks the values of steps: what goes into one is there, and has the form that it needs."""
import functools
import json
import re

import nodes
from names import ASSETS, MOVES, split
from reader import HERE, guess
from steps import Step
from talks import given_in


def written(step, macros):
    """What goes into a step and comes out of it; its name, and those of its values, are there."""
    if not (known := macros.of(step.node)):
        step.wrong(f"there is no node “{step.node}”." + guess(step.node, macros.names()))
        return [], []
    named = [port.name for port in known[0]]
    for name in step.values:
        if name not in named and step.node != "Call":
            step.wrong(f"“{step.node}” has no “{name}”." + (guess(name, named) or f" It has {', '.join(named) or 'no values'}."))
    for port in known[0]:
        if port.needed and not step.values.get(port.name):
            step.wrong(f"“{step.node}” needs “{port.name}=…”.")
    return known


def check_macros(sections, names):
    """What `$Place` means is seen where they are used."""
    for s in (s for s in sections if s["kind"] == "macro"):
        macros, (shared, _) = nodes.Macros(sections, s["file"]), nodes.variables(sections, s["file"])
        for step in [Step(s, row) for row in s["rows"]]:
            inputs, _ = written(step, macros)
            if step.node == "If":
                step.wrong("“If” can't stand in a macro, which has to go on behind it. Write it where the macro is used.")
                continue
            used = {step.values.get("Variable"), *re.findall(r"\$([a-z][\w-]*)", " ".join(filter(None, step.values.values())))}
            for name in sorted(filter(None, used - set(shared))):
                step.wrong(
                    f"a macro knows only the variables that all scenarios share, and “{name}” is none of them. Write this step where the macro is used."
                    + guess(name, shared)
                )
            for port in inputs:
                text = step.values.get(port.name)
                if port.meaning == "dialogue" and text and text[0] == "$" and text != "$Dialogue":
                    step.wrong(f"write Dialogue=$Dialogue, and where the macro is used Dialogue=D14: “{text[1:]}” isn't known as a talk.")
                if not text or text[0] in "$@":
                    continue
                if port.meaning in nodes.FORMS and not re.fullmatch(nodes.FORMS[port.meaning][0], text):
                    step.wrong(f"“{port.name}” must be {nodes.FORMS[port.meaning][1]}, not “{text}”.")
                if port.meaning in ("place", "role", "behaviour", "camera", "key", "score", "sound", "task", "container", "element"):
                    names.expect(port.meaning, text, step.chain, step.row)


class Values:
    """Those of one flow. `people` are always those who are there when the step comes, and what was started, by the names behind @."""

    def __init__(self, flow):
        self.flow, self.names, self.known = flow, flow.names, flow.shared | flow.own

    def check(self, step, people):
        """Gives what comes out of the step."""
        inputs, outputs = written(step, self.flow.macros)
        for port in inputs:
            if step.values.get(port.name):
                self.value(step, port, people)
        if step.node == "Call" and step.values.get("Object") and step.values.get("Method"):
            self.calling(step)
        return outputs

    def calling(self, step):
        name, objects = step.values["Object"], called() + list(self.names["role"])
        if name not in objects:
            step.wrong(f"nothing is called “{name}” here." + guess(name, objects))
        component, _, method = step.values["Method"].partition(".")
        methods = methods_of(component)
        if not methods:
            step.wrong(f"nothing can be called of a “{component}”. A method is written like “TwoStateObject.MoveToActiveState”.")
        elif method not in methods:
            step.wrong(f"“{component}” has no “{method}”." + (guess(method, methods) or f" It has {', '.join(methods)}."))

    def value(self, step, port, people):
        text, meaning = step.values[port.name], port.meaning
        if read := nodes.reads(text):
            return self.tag(step, read.right) if read.left == "playertag" else self.sum(step, port, read)
        if meaning in nodes.FORMS:
            self.form(step, port, text)
        elif meaning in nodes.LIVE:
            live(step, text, meaning, people)
        elif meaning == "dialogue":
            self.dialogue(step, text)
        elif meaning in ("move", "object", "chain", "category", "objective", "variable"):
            self.name(step, text, meaning)
        elif meaning == "any":
            variable = step.values.get("Variable")
            kind = self.known.get(variable)
            if kind not in (None, "String", nodes.type_of(text)):
                step.wrong(f"“{variable}” is {nodes.WORDS[kind]}, “{text}” isn't.")
        elif meaning != "name":
            self.names.expect(meaning, text, step.chain, step.row)

    def form(self, step, port, text):
        pattern, form = nodes.FORMS[port.meaning]
        if re.fullmatch(pattern, text):
            return
        hint = f" A variable is written “${text}”." if split(text)[0] in self.known else ""
        if port.name == "Condition" and not hint:
            hint = " Or ask for something, such as “playertag=name” or “$tries >= 3”."
        step.wrong(f"“{port.name}” must be {form}, not “{text}”." + hint)

    def name(self, step, text, meaning):
        """What only this flow knows, or the app."""
        flow = self.flow
        known = {
            "move": lambda: MOVES,
            "object": lambda: objects() + [name for name, thing in self.names["thing"].items() if thing["at"]],
            "chain": lambda: [chain["id"] for chain in flow.chains],
            "category": lambda: {talk["facts"].get("category") for talk in flow.talks.values()} - {None},
            "objective": lambda: flow.named("AddObjective", "Identifier") - {None},
            "variable": lambda: self.known,
        }[meaning]()
        if text not in known:
            hint = {"objective": f"no step adds the objective “{text}”, so this one waits for ever."}
            if meaning == "chain" and " " in text:
                hint = {"chain": f"the name of a chain is one word, here and in its heading, and not “{text}”."}
            step.wrong(hint.get(meaning, f"there is no {meaning} “{text}”.") + guess(text, known))

    def tag(self, step, name):
        """A talk gives it to the learner before somebody asks for it."""
        given = {id: {tag for kind, tag in given_in(talk) if kind == "playertag"} for id, talk in self.flow.talks.items()}
        talks = {id for id, tags in given.items() if name.lower() in tags}
        before = {(each.talk or "")[1:] for each in self.flow.until(step)} | set(self.flow.chats) | self.names.quiz_talks
        if not talks:
            step.wrong(f"nobody ever gets the tag “{name}” (addplayertag:{name})." + guess(name, set().union(*given.values())))
        elif not talks & before and step.chain["id"] not in self.flow.repeated:
            step.wrong(f"nobody has the tag “{name}” by then: dialogue {' '.join(sorted(talks))} gives it, and comes only after this step.")

    def sum(self, step, port, read):
        """A value that has a name: one of the flow's variables, or in “tick” the seconds since the last frame."""
        known = self.known | ({"Seconds": "Float"} if step.chain["id"] == "tick" else {})
        if read.left not in known:
            return step.wrong(f"there is no variable “{read.left}”." + guess(read.left, known))
        kind = known[read.left]
        if read.right.startswith("="):
            return step.wrong(f"write one “=”, not two: “${read.left} {read.right}”.")
        if read.sign:
            if not (found := nodes.operator(kind, read.sign)):
                return step.wrong(f"“{read.sign}” can't be used with “{read.left}”, which is {nodes.WORDS[kind]}.")
            other = nodes.reads(read.right)
            right = known.get(other.left) if other else nodes.type_of(read.right)
            if right != kind and not (kind == "String" and not other):
                hint = f" Write “{read.right[0]}=”." if read.sign == "=" and read.right[0] in "<>" else ""
                return step.wrong(f"“{read.left}” is {nodes.WORDS[kind]}, “{read.right}” isn't." + hint)
            kind = found[1]
        wanted = self.known.get(step.values.get("Variable")) if port.meaning == "any" else port.type
        if wanted and kind != wanted:
            made = f"${read.left}{' ' + read.sign if read.sign else ''}"
            step.wrong(f"“{port.name}” must be {nodes.WORDS.get(wanted, wanted)}, but “{made}” gives {nodes.WORDS[kind]}.")

    def dialogue(self, step, text):
        id = text.removeprefix("D")
        if id == text:
            return step.wrong(f"a dialogue is written with a D, such as D{id if id.isdigit() else 14}.")
        if not self.names.expect("dialogue", id, step.chain, step.row):
            return
        who = self.flow.person(step.who)
        cast = split(self.names["dialogue"][id]["facts"]["cast"])
        if who and cast and who not in cast:
            step.wrong(f"{who} isn't in the cast of dialogue {id}.")
        for name in cast if step.brings else ():
            if name in self.names.people and name not in self.flow.present:
                step.wrong(f"{name} speaks in dialogue {id}, but never comes: bring them in, such as with Staff or Guest.")


def live(step, text, meaning, people):
    """Somebody who was brought in, or something that was started."""
    if not text.startswith("@"):
        what = "somebody who is there already is written with @, such as @mia" if meaning == "person" else "what was started is written with @"
        step.wrong(f"{what}, not “{text}”.")
    elif text[1:] not in people and meaning == "person":
        step.wrong(f"nobody is there as “{text}” by then. A step before it must bring them in, such as Staff or Guest." + guess(text[1:], people))
    elif text[1:] not in people:
        step.wrong(f"nothing was started as “{text}” by then. It is called by what it brings, such as @floor." + guess(text[1:], people))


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
