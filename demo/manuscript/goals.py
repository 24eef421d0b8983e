"""Checks whether learners can reach the goals of a scenario."""
import re
from collections import Counter

import nodes
from reader import LANGUAGES

LETTERS = 60  # of what is to be done, in two or three lines


class Goals:
    def __init__(self, flow):
        self.flow, self.names = flow, flow.names
        self.repeated = {chain for chain, times in Counter(step.begins for step in flow.steps).items() if times > 1}

    def talks(self, goal, steps):
        """Those among these steps that count towards a goal; none when there can be any number. What its chain has played before it is over."""
        found = [step for step in steps if step.talk and step.node != "WaitForDialogueEnd"]
        if any(step.node == "StartNpcSpawner" for step in steps) or any(step.chain["id"] in self.repeated for step in found):
            return None
        return [step.talk for step in found if not (step.node == "PlayDialogue" and goal.follows(step))]

    def cleared(self, name, listens):
        """How many tasks count towards a goal."""
        return 0 if listens else sum(task["task"] == name for _, task in self.flow.tasks)

    def asks(self, step):
        """Whether a step brings a quiz, perhaps within a talk."""
        talk = self.names["dialogue"].get((step.talk or "")[1:], dict(rows=()))
        return "Minigame" in step.node or any(r.get("who") == "quiz" for r in talk["rows"])

    def counting(self, goal):
        """One that listens for nothing counts the tasks of its name that were cleared."""
        name, listens, count = described(goal)
        there = self.cleared(name, listens)
        if count is None:
            return  # has been named
        if count < 1:
            goal.wrong("a goal counts to 1 at least (CompletionCount).")
        words = self.names["key"].get(goal.values.get("Text"), {})
        for text in (words[language] for language in LANGUAGES if len(words.get(language, "")) > LETTERS):
            goal.wrong(f"the text of this goal has {len(text)} characters, {LETTERS} fit: {text}")
        if there:
            if count > there:
                goal.wrong(f"this goal counts to {count}, but there are only {there} of “{name}” below “## Tasks”.")
        elif not listens and name not in self.names["role"]:
            goal.wrong(f"nothing counts towards this goal: there is no task “{name}”, and it listens neither for dialogues nor for minigames.")
        elif listens == {"ListenForDialogues"}:
            talks = self.talks(goal, self.flow.steps)
            if talks is not None and count > len(talks):
                goal.wrong(f"this goal counts to {count}, but only {len(talks)} of the talks can come after it.")

    def waited(self, step):
        """The goals that a step waits for, each with the talks that it can have counted by then."""
        before = self.flow.until(step)
        for goal in before:
            if goal.node == "AddObjective" and goal.values.get("Identifier") == step.values.get("Identifier"):
                yield goal, before, self.talks(goal, before) if described(goal)[1] == {"ListenForDialogues"} else None

    def needed(self, step):
        """The talks without which a step that waits for a goal doesn't end."""
        return {talk for goal, _, talks in self.waited(step) if talks and len(talks) == described(goal)[2] for talk in talks}

    def reaching(self, step):
        """What a step waits for must be there before it."""
        waited, awaited = list(self.waited(step)), step.values.get("Identifier")
        if not waited and any(each.node == "AddObjective" and each.values.get("Identifier") == awaited for each in self.flow.steps):
            step.wrong(f"the objective “{awaited}” is added only after this step, so this one waits for ever.")
        for goal, before, talks in waited:
            name, listens, count = described(goal)
            if self.cleared(name, listens):
                if not any(each.values.get("TaskIdentifier") == name for each in before):
                    step.wrong(f"“{name}” is put there only after this step (StartSpawner), so this one waits for ever.")
            elif listens == {"ListenForMinigames"} and not any(self.asks(each) for each in before):
                step.wrong(
                    f"“{name}” counts quizzes (ListenForMinigames), and none comes before this step. Talks count with ListenForDialogues=true."
                )
            elif talks is not None and count is not None and len(talks) < count <= len(self.talks(goal, self.flow.steps) or ()):
                step.wrong(f"the talks that “{name}” counts come only after this step, so this one waits for ever.")


def described(goal):
    """What a goal is called, what it listens for, and how far it counts; none when that can't be read."""
    count = goal.values.get("CompletionCount") or "1"
    return (
        goal.values.get("Identifier"),
        {name for name, text in goal.values.items() if text == "true"},
        int(count) if re.fullmatch(nodes.FORMS["count"][0], count) else None,
    )
