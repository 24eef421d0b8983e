"""Makes the flows of the scenarios from the chains of the manuscript, with the macros that they share.

Each step becomes a node, with a link to the next one. `@mia` becomes a link from the node that brought role-mia last."""
import json
import re

import nodes
from documents import CONTENT, keep

# What these compare also depends on.
MORE = {"FloatIsEqualToFloat": ("Tolerance", "Float", 0.001), "StringIsEqualToString": ("Ignore Case", "Boolean", True)}


def typed(value, kind):
    if kind == "Boolean":
        return value == "true"
    if kind in ("Int", "Float"):
        return float(value) if kind == "Float" else int(value)
    if kind == "Color":
        return "FF" + value.lstrip("#")
    return re.sub(r"^D(\d+)$", r"dialogue-\1", value)


def port(id, name, kind, value=None, proxy=False):
    is_plain = kind == "Character" or (kind == "Color" and value is None)  # a text that is missing would be no color
    record = dict(__type="Flow" + ("" if is_plain else {"Color": "String"}.get(kind, kind)) + "Input", resource_id=id, name=name)
    if proxy:
        record["__type"] += "Proxy"
        record["target_id"] = proxy
    else:
        record["type"] = kind
    if value is not None:
        record["default_value"] = value
    return record


def output(id, name, kind):
    return dict(__type="FlowOutput", resource_id=id, name=name, type=kind)


def door(id, name):
    return dict(__type="FlowExecPort", resource_id=id, name=name)


def variable(row):
    kind = nodes.type_of(row["value"])
    return dict(__type=f"Flow{kind}Variable", resource_id=row["variable"], name=row["variable"], type=kind, default_value=typed(row["value"], kind))


class Graph:
    """`own` are the variables of the flow, `shared` those of all flows, and `given` the ports whose values have a name here."""

    def __init__(self, macros, own=(), shared=(), given=()):
        self.macros, self.own, self.shared, self.given = macros, own, shared, dict(given)
        self.nodes, self.links = [], []
        self.people = {}  # who came, and the output that has them

    def link(self, kind, start, end):
        self.links.append(dict(resource_id=f"{start} > {end}", type=kind, **{"from": start, "to": end}))

    def node(self, kind, id, type, **more):
        self.nodes.append(dict(__type=kind, resource_id=id, type=type, **more))
        return id

    def event(self, id, kind, name=None):
        more = dict(properties=[dict(__type="FlowStringProperty", name="Event Name", value=name)]) if name else {}
        return self.node("EventFlowNode", id, kind, **more)

    # Values

    def value(self, text, kind, id):
        """What stands in the port itself; none when a link brings it."""
        if text and text[0] == "@":
            self.link("Port", self.people[text[1:]], id)
        elif read := nodes.reads(text):
            self.link("Port", self.result(read, id)[0], id)
        elif text:
            return typed(text, kind)
        return None

    def result(self, read, id):
        """Where the value comes from, and its type."""
        if read.left == "playertag":
            return self.has_tag(read, id)
        source, kind = self.source(read.left, id)
        if not read.sign:
            return source, kind
        node, result = nodes.operator(kind, read.sign)
        self.link("Port", source, f"{id} left")
        inputs = [port(f"{id} left", "Left", kind), port(f"{id} right", "Right", kind, self.value(read.right, kind, f"{id} right"))]
        if node in MORE:
            name, of, value = MORE[node]
            inputs.append(port(f"{id} more", name, of, value))
        self.node("IoFlowNode", f"{id} {read.sign}", node, inputs=inputs, outputs=[output(f"{id} result", "Result", result)])
        return f"{id} result", result

    def has_tag(self, read, id):
        self.node(
            "IoFlowNode",
            f"{id} tag",
            "PlayerHasTag",
            inputs=[port(f"{id} name", "Tag", "String", read.right)],
            outputs=[output(f"{id} has", "Has Tag", "Boolean")],
        )
        if read.sign == "=":
            return f"{id} has", "Boolean"
        self.link("Port", f"{id} has", f"{id} value")
        self.node(
            "IoFlowNode",
            f"{id} not",
            "InvertBoolean",
            inputs=[port(f"{id} value", "Value", "Boolean")],
            outputs=[output(f"{id} result", "Result", "Boolean")],
        )
        return f"{id} result", "Boolean"

    def source(self, name, id):
        if name in self.given:
            return self.given[name]
        home, kind = ("Flow", self.own) if name in self.own else ("Game", self.shared)
        return self.node(f"{home}VariableGetterNode", f"{id} ${name}", "GetVariable", variable_id=name), kind[name]

    # Steps

    def step(self, before, id, node, values):
        """Adds a node behind another one, and returns its exit."""
        if node == "SetVariable":
            name = values["Variable"]
            kind = self.own.get(name) or self.shared[name]
            self.link("Execution", before, id)
            setter = port(f"{id}.in", "Value", kind, self.value(values["Value"], kind, f"{id}.in"))
            return self.node(
                "FlowVariableSetterNode" if name in self.own else "GameVariableSetterNode", id, "SetVariable", variable_id=name, input=setter
            )
        self.link("Execution", before, f"{id}.in")
        if node == "If":
            condition = port(f"{id}.in Condition", "Condition", "Boolean", self.value(values["Condition"], "Boolean", f"{id}.in Condition"))
            self.node(
                "ExecutionFlowNode",
                id,
                "Branch",
                inputs=[condition],
                outputs=[],
                entries=[door(f"{id}.in", "In")],
                exits=[door(f"{id}.yes", "True"), door(f"{id}.out", "False")],
            )
            self.step(f"{id}.yes", f"{id} Then", "RaiseEvent", dict(Name=values["Then"]))
            return f"{id}.out"
        if node == "Call":
            component, _, method = values["Method"].partition(".")
            given = [(name, text, nodes.type_of(text)) for name, text in values.items() if name not in ("Object", "Method")]
            self.node(
                "EngineMethodFlowNode",
                id,
                "EngineMethod",
                scene_object_id=values["Object"],
                component=component,
                method_name=method,
                inputs=[port(f"{id}.in {name}", name, kind, typed(text, kind)) for name, text, kind in given],
                outputs=[],
                entries=[door(f"{id}.in", "In")],
                exits=[door(f"{id}.out", "Out")],
            )
            return f"{id}.out"

        inputs, outputs = self.macros.of(node)
        is_shared = node in self.macros.sections and self.macros.sections[node]["is_shared"]
        record = dict(__type="ExecutionFlowNode", resource_id=id, type=node)
        if is_shared:
            record.update(__type="MacroTemplateFlowNode", type="MacroTemplate", template_id=node)
        elif node in self.macros.sections:
            record.update(__type="MacroFlowNode", type="Macro", name=node)
        elif node in nodes.APP_NODES:
            record.update(__type="CustomFlowNode", type="Custom", name=node, custom_node_type=node)

        def target(side, name=""):
            return f"{node}.{side}{name}" if is_shared else False

        record["inputs"] = [
            port(f"{id}.in {name}", name, each.type, self.value(values.get(name) or each.usual, each.type, f"{id}.in {name}"), target("in ", name))
            for each in inputs
            for name in [each.name]
        ]
        record["outputs"] = []
        for each in outputs:
            output_id = f"{id}.out {each.name}"
            record["outputs"].append(
                dict(__type="TemplateOutputPort", resource_id=output_id, name=each.name, target_id=target("out ", each.name))
                if is_shared
                else output(output_id, each.name, each.type)
            )
            self.people[self.macros.called(node, values)] = output_id
            if each.meaning == "person":
                self.people[""] = output_id
        for side, list_name in (("in", "entries"), ("out", "exits")):
            record[list_name] = [
                dict(__type="TemplateExecPort", resource_id=f"{id}.{side}", name=side.title(), target_id=target(side))
                if is_shared
                else door(f"{id}.{side}", side.title())
            ]
        if node == "EndOfFlow":
            del record["exits"]
        if record["type"] == "Macro":
            record |= inside(node, self.macros, id, self.shared)
        self.nodes.append(record)
        return f"{id}.out"


def inside(name, macros, id, shared):
    """What a macro is made of. Its ports begin with `id`."""
    inputs, outputs = macros.of(name)
    graph = Graph(macros, shared=shared, given={i.name: (f"{id}.in {i.name}", i.type) for i in inputs})
    before = f"{id}.in"
    for number, row in enumerate(macros.sections[name]["rows"], 1):
        before = graph.step(before, f"{id} {number} {row['node']}", row["node"], nodes.values_of(row))
    graph.link("Execution", before, f"{id}.out")
    for each in outputs:
        graph.link("Port", graph.people[""], f"{id}.out {each.name}")
    return dict(nodes=graph.nodes, links=graph.links, variables=[])


def template(name, macros, shared):
    inputs, outputs = macros.of(name)
    return dict(
        resource_id=name,
        name=name,
        entries=[door(f"{name}.in", "In")],
        exits=[door(f"{name}.out", "Out")],
        inputs=[port(f"{name}.in {i.name}", i.name, i.type) for i in inputs],
        outputs=[output(f"{name}.out {o.name}", o.name, o.type) for o in outputs],
        **inside(name, macros, name, shared),
    )


def flow(scenario, chains, macros, own, shared):
    """The chain "start" sets the stage while the screen is covered, and goes on from there; "tick" happens in each frame, others
    begin by their event."""
    graph = Graph(macros, {r["variable"]: nodes.type_of(r["value"]) for r in own}, shared)
    people, is_shown = {}, False  # who is there when an event is raised
    for chain in chains:
        id = chain["id"]
        graph.people = dict(people.get(id, graph.people))
        if id == "tick":
            seconds = output("tick.out Delta Seconds", "Delta Seconds", "Float")
            before = graph.node("EventFlowNode", id, "TickEvent", outputs=[seconds])
            graph.given["Seconds"] = seconds["resource_id"], "Float"
        else:
            before = graph.event("load", "LoadEvent") if id == "start" else graph.event(id, "CustomEvent", id)
        for row in chain["rows"]:
            values = nodes.values_of(row)
            if row["node"] == "HideLoadingScreen" and id == "start" and not is_shown:
                before, is_shown = graph.event("start", "StartEvent"), True
            if row["node"] in nodes.RAISES:
                people[values.get(nodes.RAISES[row["node"]])] = dict(graph.people)
            before = graph.step(before, f"{id} {row['step']} {row['node']}", row["node"], values)
        graph.given.pop("Seconds", None)
    return dict(
        resource_id=f"flow-{scenario['id']}", name=scenario["name"], nodes=graph.nodes, links=graph.links, variables=[variable(r) for r in own]
    )


def text(record, indent=""):
    """One line for each node and link."""
    lines = []
    for key, value in record.items():
        written = json.dumps(value, ensure_ascii=False)
        if key in ("nodes", "links"):
            written = "[\n" + ",\n".join(f"{indent}  {json.dumps(v, ensure_ascii=False)}" for v in value) + f"\n{indent}]"
        lines.append(f"{indent}{json.dumps(key)}: {written}")
    return "{\n" + ",\n".join(lines) + "\n" + indent + "}"


def publish(sections):
    scenarios = {s["file"]: s for s in sections if s["kind"] == "scenario"}
    variables = [(s["file"], r) for s in sections for r in s["rows"] if r["_kind"] == "variable"]
    common = [r for file, r in variables if file not in scenarios]
    shared, _ = nodes.variables(sections, "")
    index = []
    for file, scenario in scenarios.items():
        chains = nodes.as_begun([s for s in sections if s["kind"] == "chain" and s["file"] == file])
        name = scenario["id"].title()
        made = flow(scenario, chains, nodes.Macros(sections, file), [r for home, r in variables if home == file], shared)
        keep(CONTENT / "Flows" / f"{name}.json", text(made) + "\n")
        index.append(dict(FlowResourceId=name, FlowName=scenario["name"]))
    lines = ",\n".join("  " + json.dumps(entry, ensure_ascii=False) for entry in index)
    keep(CONTENT / "FlowIndex.json", f'{{"Flows": [\n{lines}\n]}}\n')
    macros = nodes.Macros(sections)
    keep(CONTENT / "FlowMacroTemplates.json", "[" + ",\n".join(text(template(name, macros, shared)) for name in macros.sections) + "]\n")
    rows = [
        dict(
            ResourceId=f"variable-{r['variable']}",
            Token=r["variable"],
            Type=(kind := nodes.type_of(r["value"])),
            DefaultValue=typed(r["value"], kind),
        )
        for r in common
    ]
    lines = ",\n".join("    " + json.dumps(row, ensure_ascii=False) for row in rows)
    keep(CONTENT / "GameVariables.json", f'{{\n  "Variables": [\n{lines}\n  ]\n}}\n')
