"""In which order learners meet the talks of a scenario, and what each way there asks of them."""
import nodes
from goals import Goals
from talks import given_in


class Order:
    def __init__(self, flow):
        self.flow, self.goals = flow, Goals(flow)

    def earlier(self, talk):
        """The talks that can be over when this one begins. One that is offered waits for the learner, until a step needs its end."""
        flow, name = self.flow, f"D{talk}"
        brought = [step for step in flow.steps if step.talk == name and step.node != "WaitForDialogueEnd"]
        last = [step for step in brought if step.node == "PlayDialogue"] or [
            step
            for step in flow.steps
            if step.node == "WaitForDialogueEnd" and step.talk == name or step.node == "OnObjectiveCompleted" and name in self.goals.needed(step)
        ]
        is_once = len(brought) == 1 and last and brought[0].chain["id"] not in flow.repeated
        steps = [step for each in last for step in flow.until(each)] if is_once else flow.steps
        return {step.talk[1:] for step in steps if step.talk} | set(flow.chats) | flow.names.quiz_talks

    def sorted(self, talks):
        """As learners meet them, wherever they stand; as they stand when that is up to the learner."""
        found, left, earlier = [], list(talks), {id: self.earlier(id) for id in talks}
        while left:
            free = [id for id in left if not any(other in earlier[id] and id not in earlier[other] for other in left)]
            found.append((free or left)[0])
            left.remove(found[-1])
        return found


def given_by_flow(flow):
    """The tags that people get from steps, as `given_in` has those of talks."""
    return {("tag", (step.values.get("Tag") or "").lower()) for step in flow.steps if step.node == "AddTagToCharacter"}


def ways_to_talks(flow):
    """{a dialogue's number, or the name of a quiz or of tasks: what each way there asks of the learner, as {(a tag, whether they must not
    have it)}}"""
    given = {id: given_in(talk) for id, talk in flow.talks.items()}
    found, followed = {}, set()

    def follow(chain, asked):
        if (chain, asked) in followed:
            return
        followed.add((chain, asked))
        for step in flow.of(chain):
            talk = (step.talk or "")[1:]
            found.setdefault(talk or step.earns, set()).add(asked)
            asked -= {(name, is_not) for name, is_not in asked if ("playertag", name) in given.get(talk, ())}  # it may be another one now
            read = nodes.reads(step.values.get("Condition"))
            tag = {(read.right.lower(), read.sign == "!=")} if read and read.left == "playertag" else set()
            if step.begins:
                follow(step.begins, asked | tag)
            asked |= {(name, not is_not) for name, is_not in tag}

    follow("start", frozenset())
    return found
