"""Makes the flows of the scenarios from the chains of the manuscript, with the macros that they share.

Each step becomes a node, with a link to the next one. `@mia` becomes a link from the node that spawned role-mia last."""
import json
import re

from documents import CONTENT, keep

# The nodes that the manuscript uses, with the types of their ports. What stands behind ">" is an output.
NODES = {
    "DestroyCharacter": "Character:Character",
    "EndOfFlow": "",
    "FadeIn": "Duration:Float",
    "FadeOut": "Color:Color Duration:Float Text:String",
    "PlayDialogue": "Dialogue:String Character:Character",
    "RaiseEvent": "Name:String",
    "SpawnCharacter": "Character:String Location:String AI:String > Character:Character",
    "SwitchCamera": "Camera:String",
    "TeleportPlayer": "Location:String",
    "Wait": "Seconds:Float",
    "WalkCharacter": "Character:Character Location:String Speed:Float",
}
APP_NODES = {
    "AddObjective": "Identifier:String Text:String CompletionCount:Int ListenForMinigames:Boolean ListenForDialogues:Boolean",
    "DisableCharacterClothing": "Character:Character",
    "DisableSceneObject": "Name:String",
    "EnableCharacterClothing": "Character:Character",
    "EnableSceneObject": "Name:String",
    "HideLoadingScreen": "",
    "LookAtPlayer": "Character:Character",
    "ModuleIntroPopup": "",
    "OnObjectiveCompleted": "Identifier:String",
    "OnObjectiveIncremented": "Identifier:String",
    "PlayAmbience": "ResourceId:String",
    "RunAnimation": "Character:Character Animation:String",
    "SetCharacterInteractable": "Character:Character",
    "SetDefaultDialogue": "Character:Character Dialogue:String",
    "SetPlayerCanFindTask": "Allowed:Boolean",
    "SetTaskNpcReady": "Character:Character",
    "StartMinigameSpawner": "SpawnAllAtStart:Boolean SpawnCooldown:Int MaxTaskCount:Int MinigameContainer:String ChainLength:Int "
                            "Randomize:Boolean > InstanceID:Int",
    "StartSpawner": "TaskIdentifier:String SpawnAllAtStart:Boolean SpawnCooldown:Int MaxTaskCount:Int "
                    "OnClickedScoreDefinition:String > InstanceID:Int",
    "WaitForDialogueEnd": "Dialogue:String",
}

# `$Place` is an input of the macro itself.
OFFER = [("SetDefaultDialogue", "Character={0}; Dialogue=$Dialogue"), ("SetTaskNpcReady", "Character={0}"),
         ("SetCharacterInteractable", "Character={0}")]
MACROS = {
    "Staff": ("Character:String Location:String > Character:Character",
              [("SpawnCharacter", "Character=$Character; Location=$Location; AI=kernel-staff")]),
    "Guest": ("Character:String Location:String AI:String > Character:Character",
              [("SpawnCharacter", "Character=$Character; Location=$Location; AI=$AI"), ("SetTaskNpcReady", "Character=@")]),
    "Offer": ("Character:Character Dialogue:String", [(node, values.format("$Character")) for node, values in OFFER]),
    "Arrive": ("Character:String Place:String AI:String Dialogue:String > Character:Character",
               # Who has something to say is who the arrow leads to, also on the way.
               [("SpawnCharacter", "Character=$Character; Location=Street; AI=$AI")] + [(node, values.format("@")) for node, values in OFFER[:2]] +
               [("WalkCharacter", "Character=@; Location=$Place; Speed=1.2"), ("LookAtPlayer", "Character=@"),
                ("SetCharacterInteractable", "Character=@")]),
}


def ports(signature):
    """[(name, type)] of the inputs, and of the outputs."""
    inputs, _, outputs = signature.partition(">")
    return [[tuple(port.split(":")) for port in side.split()] for side in (inputs, outputs)]


def typed(value, kind):
    value = value.strip()
    if kind == "Boolean":
        return value == "true"
    if kind in ("Int", "Float"):
        return float(value) if kind == "Float" else int(value)
    if kind == "Color":
        return "FF" + value.lstrip("#")
    return re.sub(r"^D(\d+)$", r"dialogue-\1", value)


def port(id, name, kind, value=None, proxy=False):
    record = dict(__type="Flow" + ("Input" if kind == "Character" else {"Color": "String"}.get(kind, kind) + "Input"),
                  resource_id=id, name=name)
    if proxy:
        record["__type"] += "Proxy"
        record["target_id"] = proxy
    else:
        record["type"] = kind
    if value is not None:
        record["default_value"] = value
    return record


class Graph:
    def __init__(self):
        self.nodes, self.links = [], []
        self.people = {}  # who was spawned, and the output that has them

    def link(self, kind, start, end):
        self.links.append(dict(resource_id=f"{start} > {end}", type=kind, **{"from": start, "to": end}))

    def event(self, id, kind, name=None):
        record = dict(__type="EventFlowNode", resource_id=id, type=kind)
        if name:
            record["properties"] = [dict(__type="FlowStringProperty", name="Event Name", value=name)]
        self.nodes.append(record)
        return id

    def step(self, before, id, node, values, macro_inputs=""):
        """Adds a node behind another one, and returns its exit."""
        values = dict(map(str.strip, value.split("=", 1)) for value in values.split(";") if value.strip())
        macro = MACROS.get(node)
        inputs, outputs = ports(macro[0] if macro else NODES[node] if node in NODES else APP_NODES[node])
        record = dict(__type="ExecutionFlowNode", resource_id=id, type=node)
        if macro:
            record.update(__type="MacroTemplateFlowNode", type="MacroTemplate", template_id=node)
        elif node in APP_NODES:
            record.update(__type="CustomFlowNode", type="Custom", name=node, custom_node_type=node)

        def target(side, name=""):
            return f"{node}.{side}{name}" if macro else False

        record["inputs"] = []
        for name, kind in inputs:
            value, input_id = values.get(name), f"{id}.in {name}"
            if value and value[0] in "@$":
                self.link("Port", self.people[value[1:]] if value[0] == "@" else f"{macro_inputs}.in {value[1:]}", input_id)
                value = None
            record["inputs"].append(port(input_id, name, kind, typed(value, kind) if value else None, target("in ", name)))
        record["outputs"] = []
        for name, kind in outputs:
            output_id = f"{id}.out {name}"
            record["outputs"].append(dict(__type="TemplateOutputPort", resource_id=output_id, name=name, target_id=target("out ", name))
                                     if macro else dict(__type="FlowOutput", resource_id=output_id, name=name, type=kind))
            if kind == "Character":
                self.people[values["Character"].replace("role-", "")] = self.people[""] = output_id
        for side, list_name in (("in", "entries"), ("out", "exits")):
            record[list_name] = [dict(__type="TemplateExecPort", resource_id=f"{id}.{side}", name=side.title(), target_id=target(side))
                                 if macro else dict(__type="FlowExecPort", resource_id=f"{id}.{side}", name=side.title())]
        if node == "EndOfFlow":
            del record["exits"]
        self.nodes.append(record)
        self.link("Execution", before, f"{id}.in")
        return f"{id}.out"


def macro(name):
    signature, steps = MACROS[name]
    graph, (inputs, outputs) = Graph(), ports(signature)
    before = f"{name}.in"
    for number, (node, values) in enumerate(steps, 1):
        before = graph.step(before, f"{name} {number} {node}", node, values, name)
    graph.link("Execution", before, f"{name}.out")
    for output, _ in outputs:
        graph.link("Port", graph.people[""], f"{name}.out {output}")
    return dict(resource_id=name, name=name,
                entries=[dict(__type="FlowExecPort", resource_id=f"{name}.in", name="In")],
                exits=[dict(__type="FlowExecPort", resource_id=f"{name}.out", name="Out")],
                inputs=[port(f"{name}.in {i}", i, kind) for i, kind in inputs],
                outputs=[dict(__type="FlowOutput", resource_id=f"{name}.out {o}", name=o, type=kind) for o, kind in outputs],
                nodes=graph.nodes, links=graph.links, variables=[])


def flow(scenario, chains):
    """The chain "start" sets the stage while the screen is covered, and goes on from there; others begin by their event."""
    graph = Graph()
    people = {}  # at the moment in which an event is raised
    for chain in chains:
        id = chain["id"]
        graph.people = dict(people.get(id, graph.people))
        before = graph.event("load", "LoadEvent") if id == "start" else graph.event(id, "CustomEvent", id)
        for row in chain["rows"]:
            if row["node"] == "HideLoadingScreen":
                before = graph.event("start", "StartEvent")
            if row["node"] == "RaiseEvent":
                people[row["values"].split("=")[1].strip(" ;")] = dict(graph.people)
            before = graph.step(before, f"{id} {row['step']} {row['node']}", row["node"], row["values"])
    return dict(resource_id=f"flow-{scenario['id']}", name=scenario["name"], nodes=graph.nodes, links=graph.links, variables=[])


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
    scenarios = [s for s in sections if s["kind"] == "scenario"]
    index = []
    for scenario in scenarios:
        chains = [s for s in sections if s["kind"] == "chain" and s["file"] == scenario["file"]]
        name = scenario["id"].title()
        keep(CONTENT / "Flows" / f"{name}.json", text(flow(scenario, chains)) + "\n")
        index.append(dict(FlowResourceId=name, FlowName=scenario["name"]))
    lines = ",\n".join("  " + json.dumps(entry, ensure_ascii=False) for entry in index)
    keep(CONTENT / "FlowIndex.json", f'{{"Flows": [\n{lines}\n]}}\n')
    keep(CONTENT / "FlowMacroTemplates.json", "[" + ",\n".join(text(macro(name)) for name in MACROS) + "]\n")
