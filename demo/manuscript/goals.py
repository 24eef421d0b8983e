"""Checks whether learners can reach the goals of a scenario."""
import re
from collections import Counter

import nodes
from reader import LANGUAGES, wrong

LETTERS = 60  # of what is to be done, in two or three lines


class Goals:
    """`steps` are all steps of the scenario, each with its chain and its values, `tasks` what lies in its shop."""

    def __init__(self, steps, tasks, names):
        self.steps, self.tasks, self.names = steps, tasks, names
        raised = Counter(v.get(nodes.RAISES[r["node"]]) for _, r, v in steps if r["node"] in nodes.RAISES)
        self.repeated = {chain for chain, times in raised.items() if times > 1}

    def until(self, chain, row):
        """All steps that can have happened when this one comes: those before it, and the chains that these begin."""
        begun, new, found = set(), ["start", "tick"], []
        while new:
            id = new.pop()
            begun.add(id)
            steps = [step for step in self.steps if step[0]["id"] == id and (id != chain["id"] or step[1]["_line"] < row["_line"])]
            found += steps
            new += {v.get(nodes.RAISES[r["node"]]) for _, r, v in steps if r["node"] in nodes.RAISES} - begun - set(new)
        return found

    def talks(self, goal, steps):
        """Those among these steps that count towards a goal; none when there can be any number. What its chain has played before it is over."""
        found = [step for step in steps if step[2].get("Dialogue") and step[1]["node"] != "WaitForDialogueEnd"]
        if any(r["node"] == "StartNpcSpawner" for _, r, _ in steps) or any(c["id"] in self.repeated for c, _, _ in found):
            return None
        return [v["Dialogue"] for c, r, v in found if r["node"] != "PlayDialogue" or c is not goal[0] or r["_line"] > goal[1]["_line"]]

    def cleared(self, name, listens):
        """How many tasks count towards a goal."""
        return 0 if listens else sum(task["task"] == name for task in self.tasks)

    def asks(self, chain, row, values):
        """Whether a step brings a quiz, perhaps within a talk."""
        talk = self.names["dialogue"].get((values.get("Dialogue") or "")[1:], dict(rows=()))
        return "Minigame" in row["node"] or any(r.get("who") == "quiz" for r in talk["rows"])

    def counting(self, chain, row, values):
        """One that listens for nothing counts the tasks of its name that were cleared."""
        name, listens, count = described(values)
        there = self.cleared(name, listens)
        if count is None:
            return  # has been named
        if count < 1:
            wrong(chain, row, "a goal counts to 1 at least (CompletionCount).")
        words = self.names["key"].get(values.get("Text"), {})
        for text in (words[language] for language in LANGUAGES if len(words.get(language, "")) > LETTERS):
            wrong(chain, row, f"the text of this goal has {len(text)} characters, {LETTERS} fit: {text}")
        if there:
            if count > there:
                wrong(chain, row, f"this goal counts to {count}, but there are only {there} of “{name}” below “## Tasks”.")
        elif not listens and name not in self.names["role"]:
            wrong(chain, row, f"nothing counts towards this goal: there is no task “{name}”, and it listens neither for dialogues nor for minigames.")
        elif listens == {"ListenForDialogues"}:
            talks = self.talks((chain, row), self.steps)
            if talks is not None and count > len(talks):
                wrong(chain, row, f"this goal counts to {count}, but only {len(talks)} of the talks can come after it.")

    def waited(self, chain, row, values):
        """The goals that a step waits for, each with the talks that it can have counted by then."""
        before = self.until(chain, row)
        for goal in before:
            if goal[1]["node"] == "AddObjective" and goal[2].get("Identifier") == values.get("Identifier"):
                yield goal, before, self.talks(goal, before) if described(goal[2])[1] == {"ListenForDialogues"} else None

    def needed(self, chain, row, values):
        """The talks without which a step that waits for a goal doesn't end."""
        return {talk for goal, _, talks in self.waited(chain, row, values) if talks and len(talks) == described(goal[2])[2] for talk in talks}

    def reaching(self, chain, row, values):
        """What a step waits for must be there before it."""
        waited = list(self.waited(chain, row, values))
        if not waited and any(r["node"] == "AddObjective" and v.get("Identifier") == values.get("Identifier") for _, r, v in self.steps):
            wrong(chain, row, f"the objective “{values['Identifier']}” is added only after this step, so this one waits for ever.")
        for goal, before, talks in waited:
            name, listens, count = described(goal[2])
            if self.cleared(name, listens):
                if not any(v.get("TaskIdentifier") == name for _, _, v in before):
                    wrong(chain, row, f"“{name}” is put there only after this step (StartSpawner), so this one waits for ever.")
            elif listens == {"ListenForMinigames"} and not any(self.asks(*step) for step in before):
                wrong(
                    chain,
                    row,
                    f"“{name}” counts quizzes (ListenForMinigames), and none comes before this step. Talks count with ListenForDialogues=true.",
                )
            elif talks is not None and count is not None and len(talks) < count <= len(self.talks(goal, self.steps) or ()):
                wrong(chain, row, f"the talks that “{name}” counts come only after this step, so this one waits for ever.")


def described(values):
    """What a goal is called, what it listens for, and how far it counts; none when that can't be read."""
    count = values.get("CompletionCount") or "1"
    return (
        values.get("Identifier"),
        {name for name, text in values.items() if text == "true"},
        int(count) if re.fullmatch(nodes.FORMS["count"][0], count) else None,
    )
