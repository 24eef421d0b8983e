"""In which order learners meet the talks of a scenario, and what each way there asks of them."""
import nodes
from goals import Goals, described
from offers import QUICK, lets_time_pass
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

    def left_out(self, worth):
        """The talks that the best way doesn't have room for, by what each is worth (`worth`): “If” leads past them, or a goal is reached
        without them and the scenario ends. Those of strangers come on top, unless something waits for them."""
        awaited = {step.talk[1:] for step in self.flow.steps if step.awaits}
        chats = {id for id in self.flow.chats if id in awaited or self.counts_chats()}
        return set(worth) - self.on_best_way(worth) - chats | self.spared(worth)

    def on_best_way(self, worth):
        flow, known = self.flow, {}

        def on(id):
            if id not in known:
                known[id] = found = frozenset()
                for step in reversed(flow.of(id)):
                    begun = on(step.begins) if step.begins else frozenset()
                    if step.node == "If" and "playertag" not in (step.values.get("Condition") or ""):  # who has which tag is known
                        found = max(found, begun, key=lambda talks: sum(map(worth.get, talks)))
                    else:
                        found |= begun | ({(step.talk or "")[1:]} & worth.keys())
                known[id] = found
            return known[id]

        return on("start") | on("tick")

    def goals_waited_for(self):
        """[(the step that waits, a goal that counts talks, all steps before)]"""
        steps = [(step, self.flow.until(step)) for step in self.flow.steps if step.node == "OnObjectiveCompleted"]
        return [
            (step, goal, before) for step, before in steps for goal in self.goals.waited(step, before) if "ListenForDialogues" in described(goal)[1]
        ]

    def counts_chats(self):
        """Whether a goal can't be reached without strangers."""
        for _, goal, before in self.goals_waited_for():
            most = self.goals.most(goal, [step for step in before if step.node != "StartNpcSpawner"])
            if most is not None and most < (described(goal)[2] or 1):
                return True
        return False

    def spared(self, worth):
        flow, goals, found = self.flow, self.goals, set()
        for step, goal, before in self.goals_waited_for():
            _, listens, count = described(goal)
            most = goals.most(goal, before) if len(listens) == 1 else None
            if not most or any(lets_time_pass(each, goals, QUICK) for each in flow.behind(flow.going_on(step)[0])):
                continue
            sure = [*flow.before(step), step]
            free = {each.talk[1:] for each in goals.talks(goal, before) if each.offers and not any(goals.needs(other, each) for other in sure)}
            found |= set(sorted(free & worth.keys(), key=worth.get)[: max(most - (count or 1), 0)])
        return found


def given_by_flow(flow):
    """The tags that people get from steps, as `given_in` has those of talks."""
    return {("tag", (step.values.get("Tag") or "").lower()) for step in flow.steps if step.node == "AddTagToCharacter"}


def ways_to_talks(flow):
    """{a dialogue's number: what each way there asks of the learner, as {(a tag, whether they must not have it)}}"""
    given = {id: given_in(talk) for id, talk in flow.talks.items()}
    found, followed = {}, set()

    def follow(chain, asked):
        if (chain, asked) in followed:
            return
        followed.add((chain, asked))
        for step in flow.of(chain):
            talk = (step.talk or "")[1:]
            found.setdefault(talk, set()).add(asked)
            asked -= {(name, is_not) for name, is_not in asked if ("playertag", name) in given.get(talk, ())}  # it may be another one now
            read = nodes.reads(step.values.get("Condition"))
            tag = {(read.right.lower(), read.sign == "!=")} if read and read.left == "playertag" else set()
            if step.begins:
                follow(step.begins, asked | tag)
            asked |= {(name, not is_not) for name, is_not in tag}

    follow("start", frozenset())
    return found
