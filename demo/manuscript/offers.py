"""Checks that learners don't pass by what waits for them."""
import re

import nodes
from steps import uncovering

QUICK, ENOUGH = 5, 20  # seconds in which some can have had a talk, and in which all had time for it


def lets_time_pass(step, goals, least=ENOUGH):
    """So that learners can find somebody and talk with them."""
    if step.node == "Wait":
        seconds = step.values.get("Seconds") or "0"
        return not goals.flow.is_covered(step) and not (re.fullmatch(nodes.FORMS["seconds"][0], seconds) and float(seconds) < least)
    return step.lets_learners_walk and not ("Identifier" in step.values and goals.is_idle(step))


class Offer:
    """What a step brings, on every way from there. A talk that is offered must be had; tasks and chats may be left, when there was time."""

    def __init__(self, step, flow, goals):
        self.step, self.flow, self.goals = step, flow, goals
        self.waits = step.brings and not step.plays  # until somebody comes to talk
        self.known = {}  # what `passed` has found, by the chains

    def missed(self):
        """Each place where learners pass by, with the step that ends the scenario then or takes away what was offered."""
        step = self.step
        counts_tasks = step.node == "AddObjective" and "true" not in step.values.values()
        if not (counts_tasks or step.brings or step.node == "StartNpcSpawner"):
            return []
        if any(step.talk in self.goals.ended(each) for each in self.flow.before(step)):
            return []  # who has had a talk may have it again
        beside = self.flow.going_on(step)[1 if step.plays or step.awaits else 0 :]  # its own chain goes on when that talk is over
        return list(dict.fromkeys(filter(None, map(self.passed, beside))))

    def passed(self, steps):
        """Where these steps lead past it, and what happens then; none when learners have had it by then."""
        onward = None
        for i, step in enumerate(steps):
            if self.is_had(step):
                return None
            if step.node == "EndOfFlow" or self.is_taken(step):
                return onward or step, step
            if step.begins and step.begins not in self.known:
                self.known[step.begins] = None
                self.known[step.begins] = self.passed(self.flow.of(step.begins))
            if found := self.known.get(step.begins):
                if step.node == "If":  # it may be meant for some alone
                    found = self.passed(steps[i + 1 :])
                return found and (onward or found[0], found[1])
            if not onward and (step.takes_learner or uncovering(step)) and not self.is_over(step):
                # Who waits for another talk could have done so before that was offered.
                onward = next((each for each in steps[:i] if each.brings and each.talk in self.goals.ended(step)), step)
        return None

    def is_over(self, step):
        """Whether a step waits for what has come before the offer."""
        return any(self.goals.ended(step) & self.goals.ended(each) for each in self.flow.before(self.step))

    def is_had(self, step):
        if self.goals.needs(step, self.step):
            return True
        return not self.waits and lets_time_pass(step, self.goals) and not self.is_over(step)

    def is_taken(self, step):
        offer, person = self.step, self.flow.person
        is_same = self.waits and person(offer.who) and person(step.who) == person(offer.who)
        return is_same and (step.node == "DestroyCharacter" or step.offers and step.talk != offer.talk)
