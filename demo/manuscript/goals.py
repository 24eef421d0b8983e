"""Checks whether learners can reach the goals of a scenario."""
import math
import re

import nodes
from names import split
from offers import QUICK, lets_time_pass
from reader import LANGUAGES

LETTERS = 60  # of what is to be done, in two or three lines


class Goals:
    def __init__(self, flow):
        self.flow, self.names = flow, flow.names
        self.known = {}  # what `needed` has found, by the steps
        self.asked = {}  # and `needs`

    def ended(self, step):
        """The talks that have ended once a step is over."""
        return {step.talk} if step.plays or step.awaits else self.needed(step) if step.node == "OnObjectiveCompleted" else set()

    def talks(self, last, steps):
        """Those of these steps whose talks can still end after another one."""

        def is_over(step):
            leads = self.flow.leads
            if not leads(step, last) or leads(last, step):
                return False
            return step.talk in self.ended(step) or not leads(step, last, lambda each: step.talk in self.ended(each))

        return [step for step in steps if step.brings and not is_over(step)]

    def has_talks(self, step):
        """Whether a step plays a quiz in which somebody talks."""
        return self.names.with_talk[step.values.get("Container") or step.values.get("Minigame")]

    def most(self, goal, steps):
        """How many talks a goal can count on one way through these steps, also those in quizzes; none when there can be any number."""
        flow, counted = self.flow, set(self.talks(goal, steps))

        def worth(step):
            return 1 if step in counted else self.has_talks(step) if step in steps and not flow.leads(step, goal) else 0

        known = {}

        def on(id):
            """From the beginning of a chain. “If” leads to another one instead of what follows."""
            if id not in known:
                known[id] = 0
                for step in reversed(flow.of(id)):
                    begun = on(step.begins) if step.begins else 0
                    known[id] = max(known[id], begun) if step.node == "If" else known[id] + begun + worth(step)
            return known[id]

        if any(step.node == "StartNpcSpawner" or worth(step) and step.chain["id"] in flow.repeated for step in steps):
            return None
        return on("start") + on("tick")

    def cleared(self, name, listens):
        """How many tasks count towards a goal."""
        return 0 if listens else sum(task["task"] == name and bool(task["at"]) for _, task in self.flow.tasks)

    def asks(self, step):
        """Whether a step brings a quiz, perhaps within a talk."""
        talk = self.names["dialogue"].get((step.talk or "")[1:], dict(rows=()))
        return "Minigame" in step.node or any(r.get("who") == "quiz" for r in talk["rows"])

    def asking(self, goal, steps):
        """Those of these steps whose quizzes can end after a goal was added."""
        asking = [step for step in steps if self.asks(step)]
        talks = self.talks(goal, asking)
        return [step for step in asking if step in talks or "Spawner" in step.node or not (step.talk or self.flow.leads(step, goal))]

    def elements(self, step):
        """How many elements of quizzes a step plays at most."""
        if "Spawner" in step.node or step.chain["id"] in self.flow.repeated:
            return math.inf
        rows = self.names["dialogue"][step.talk[1:]]["rows"] if step.talk else ()
        played = [tag.partition(":")[2] for r in rows for tag in split(r.get("tags", ""))] or step.values.values()
        return sum(self.names.elements[name] for name in played)

    def counting(self, goal):
        """One that listens for nothing counts the tasks of its name that were cleared."""
        name, listens, count = described(goal)
        there = self.cleared(name, listens)
        if count is None:
            return  # has been named
        if count < 1:
            goal.wrong("a goal counts to 1 at least (CompletionCount).")
        others = [each for each in self.flow.steps if each.node == "AddObjective" and each.values.get("Identifier") == name and each is not goal]
        if any(self.flow.leads(other, goal, lambda each: each.takes_learner or each.node == "Wait") for other in others):
            goal.wrong(f"there is a goal “{name}” already, so that this one isn't added. Give it another name (Identifier).")
        words = self.names["key"].get(goal.values.get("Text"), {})
        for text in (words[language] for language in LANGUAGES if len(words.get(language, "")) > LETTERS):
            goal.wrong(f"the text of this goal has {len(text)} characters, {LETTERS} fit: {text}")
        if there:
            # Some tasks come anew.
            put = [each for each in self.flow.steps if each.values.get("TaskIdentifier") == name and each.values.get("MaxTaskCount") == "0"]
            if early := self.free_before(goal, put):
                goal.wrong(
                    f"learners can clear “{name}” while step {early.row['step']} waits, and then never reach this goal. It must come before that step."
                )
            if count > there:
                goal.wrong(f"this goal counts to {count}, but there are only {there} of “{name}” below “## Tasks”.")
        elif not listens and name in [task["task"] for _, task in self.flow.tasks]:
            goal.wrong(f"greetings (“{name}”) count towards no goal. Leave this one out.")
        elif not listens and name not in self.names["role"]:
            goal.wrong(f"nothing counts towards this goal: there is no task “{name}”, and it listens neither for dialogues nor for minigames.")
        elif listens == {"ListenForMinigames"} and not self.asking(goal, self.flow.steps):
            goal.wrong("this goal counts quizzes, but none can come after it.")
        elif listens == {"ListenForDialogues"}:
            most = self.most(goal, self.flow.steps)
            if most is not None and count > most:
                goal.wrong(f"this goal counts to {count}, but {f'only {most}' if most else 'none'} of the talks can come after it.")

    def free_before(self, goal, brought):
        """A step at which learners walk about when what these steps have brought is there already, and the goal that counts it isn't."""
        leads = self.flow.leads
        walking = [each for each in self.flow.steps if leads(each, goal) and lets_time_pass(each, self, QUICK)]
        waiting = [each for step in brought for steps in self.flow.going_on(step) for each in self.flow.behind(steps)]
        return next((each for each in walking if each in waiting), None)

    def waited(self, step, before):
        """The goals that a step can wait for: each takes the place of one that has the same name."""
        found = [each for each in before if each.node == "AddObjective" and each.values.get("Identifier") == step.values.get("Identifier")]
        return [goal for goal in found if not any(other.follows(goal) for other in found)]

    def needed(self, step):
        """The talks without which a step that waits for a goal doesn't end."""
        if step in self.known:
            return self.known[step]
        self.known[step] = set()  # nothing is sure of a chain that leads to itself
        before, found = self.flow.until(step), []
        for goal in self.waited(step, before):
            _, listens, count = described(goal)
            talks = [each.talk for each in self.talks(goal, before)]
            is_sure = listens == {"ListenForDialogues"} and len(talks) == count == self.most(goal, before)
            found.append(set(talks) if is_sure else set())
        self.known[step] = set.intersection(*found) if found else set()
        return self.known[step]

    def needs(self, step, offer):
        """Whether nobody gets past a step without the talk that another one offers: it waits for that, or for what comes only then."""
        if (step, offer) not in self.asked:
            self.asked[step, offer] = False  # nothing is sure of a chain that leads to itself
            self.asked[step, offer] = self.is_held(step, offer)
        return self.asked[step, offer]

    def is_held(self, step, offer):
        if step.talk == offer.talk and (step.plays or step.awaits):
            return True
        before, needed = self.flow.until(step), None
        if step.awaits:
            awaited = [each for each in self.flow.steps if each.brings and each.talk == step.talk]
        elif step.node in ("OnObjectiveCompleted", "OnObjectiveIncremented"):
            awaited = self.waited(step, before)
            if step.node == "OnObjectiveIncremented":
                needed = 1 + sum(each.node == step.node and each.values == step.values for each in self.flow.before(step))
        else:
            return False
        return bool(awaited) and all(
            each.node == "AddObjective"
            and self.counts_all(each, before, offer, needed)
            or any(self.needs(sure, offer) for sure in self.flow.before(each))
            for each in awaited
        )

    def counts_all(self, goal, steps, offer, needed=None):
        """Whether it takes all the talks of these steps to reach a goal, or already to get so far with it (`needed`), as far as that can be
        told. When it counts quizzes, it takes those of this talk."""
        _, listens, count = described(goal)
        needed = min(needed or count or 1, count or 1)
        if listens == {"ListenForMinigames"}:
            asking = self.asking(goal, steps)
            return offer in asking and sum(self.elements(step) for step in asking if step is not offer) < needed
        counted, most = self.talks(goal, steps), self.most(goal, steps)
        if "ListenForDialogues" not in listens or offer not in counted:
            return False
        if len(listens) > 1 or not count or most is None:
            return True
        repeated = len(counted) - len({step.talk for step in counted})
        return most - repeated <= needed

    def is_open(self, goal, last):
        """Whether a way leads from a goal to another step, on which nothing tells that it was reached."""
        name, listens, count = described(goal)
        counts_one = listens == {"ListenForDialogues"} and count == 1
        return self.flow.leads(goal, last, lambda step: waits_for(step, name) or counts_one and (step.plays or step.awaits))

    def open_to(self, offers, last):
        """The name of a goal that is reached once all these talks are over; none when there is none."""
        steps = self.flow.until(last)
        for goal in (step for step in steps if step.node == "AddObjective" and self.is_open(step, last)):
            if all(self.counts_all(goal, steps, offer) for offer in offers):
                return goal.values.get("Identifier")
        return None

    def counting_too_few(self, step, offers):
        """A goal for which a step waits, and how many talks there are by then; none when it counts them all."""
        steps = self.flow.until(step)
        for goal in self.waited(step, steps):
            _, listens, _ = described(goal)
            if "ListenForDialogues" in listens and set(offers) <= set(self.talks(goal, steps)) and not self.counts_all(goal, steps, offers[0]):
                return goal, self.most(goal, steps)
        return None

    def is_idle(self, step):
        """Whether the goals that a step waits for were reached before."""
        waited = self.waited(step, self.flow.until(step))
        return bool(waited) and all(self.flow.leads(goal, step) and not self.is_open(goal, step) for goal in waited)

    def reaching(self, step):
        """What a step waits for must be there before it."""
        flow, before, awaited = self.flow, self.flow.until(step), step.values.get("Identifier")
        waited = self.waited(step, before)
        if not waited and self.waited(step, flow.steps):
            step.wrong(f"the objective “{awaited}” is added only after this step, so this one waits for ever.")
        if self.is_idle(step) and any(waits_for(each, awaited) and step.follows(each) for each in before):
            step.wrong(f"“{awaited}” is reached by then, so that nothing waits here. Which goal is meant?")
        for goal in waited if step.node == "OnObjectiveCompleted" else ():
            name, listens, count = described(goal)
            # Who doesn't have the goal goes on at once.
            is_for_all = flow.fewest(step, [goal]) and step.chain["id"] not in flow.repeated
            if self.cleared(name, listens):
                put = [each for each in before if each.values.get("TaskIdentifier") == name]
                if not put:
                    step.wrong(f"“{name}” is put there only after this step (StartSpawner), so this one waits for ever.")
                elif is_for_all and not flow.fewest(step, put):
                    step.wrong(f"“{name}” is put there only for some (If), and everybody else would wait here for ever.")
                taken = [each for each in before if takes_away(each, name) and self.is_open(goal, each)]
                if taken := next((each for each in taken if flow.leads(each, step, lambda later: later.values.get("TaskIdentifier") == name)), None):
                    step.wrong(
                        f"“{name}” is taken away in step {taken.row['step']} (StopSpawner), and who hasn't cleared it by then waits here for ever. "
                        "Let StopSpawner come after this step."
                    )
            elif listens == {"ListenForMinigames"} and not any(self.asks(each) for each in before):
                step.wrong(
                    f"“{name}” counts quizzes (ListenForMinigames), and none comes before this step. Talks count with ListenForDialogues=true."
                )
            elif listens == {"ListenForMinigames"} and count is not None:
                if (most := sum(map(self.elements, self.asking(goal, before)))) < count:
                    counted = f"“{name}” counts to {count}, but only {most} of the elements of quizzes can come before this step"
                    step.wrong(f"{counted}, so this one waits for ever.")
            elif listens == {"ListenForDialogues"} and count is not None:
                by_then, ever = self.most(goal, before), self.most(goal, flow.steps)
                if None in (by_then, ever) or count > ever:
                    continue
                early = [each for each in self.talks(goal, before) if each.offers and self.free_before(goal, [each])]
                if by_then < count:
                    counted = f"“{name}” counts to {count}, but only {by_then} of the talks can come before this step" if by_then else ""
                    step.wrong((counted or f"the talks that “{name}” counts come only after this step") + ", so this one waits for ever.")
                elif self.most(goal, [each for each in before if each not in early]) < count:
                    talk, waiting = early[0].talk, self.free_before(goal, early).row["step"]
                    goal.wrong(f"learners can have {talk} while step {waiting} waits, and then never reach this goal. It must come before that step.")
                elif is_for_all and (few := flow.fewest(step, self.talks(goal, before))) < count and not any(map(self.has_talks, before)):
                    step.wrong(f"“{name}” counts to {count}, but some learners have only {few} by then (If), and would wait here for ever.")


def waits_for(step, name):
    return step.node == "OnObjectiveCompleted" and step.values.get("Identifier") == name


def takes_away(step, name):
    return step.node == "StopSpawner" and step.values.get("InstanceID") == f"@{name}" and step.values.get("ResetTasks") == "true"


def described(goal):
    """What a goal is called, what it listens for, and how far it counts; none when that can't be read."""
    count = goal.values.get("CompletionCount") or "1"
    return (
        goal.values.get("Identifier"),
        {name for name, text in goal.values.items() if text == "true"},
        int(count) if re.fullmatch(nodes.FORMS["count"][0], count) else None,
    )
