"""Checks that people are there when they talk."""
import itertools
import re
from typing import NamedTuple

import nodes
from names import split
from steps import WALL
from talks import Talk, given_in

STROLLING = {"kernel-stroller", "kernel-visitor"}  # who walks on at once, wherever they come from
LEAVING = STROLLING | {"kernel-guest", "kernel-queue"}  # who is on the way out once they had a talk
WAY_OUT = 30  # seconds, in which guests leave the shop, also past a learner who stands in their way


class Stay(NamedTuple):
    """Whether somebody is “away” before they come, “there”, “outside” on the street, “leaving” or “gone”; “perhaps” is any of these."""

    state: str
    behaviour: str = ""
    is_near: bool = False  # also while they are on the way out: nobody is in the shop twice
    open: frozenset = frozenset()  # the talks that they still have to have
    why: str = "comes only later"  # they can't talk
    missed: str = ""  # the talk in which some learners sent them away, until “If” asks who did

    @property
    def is_guest(self):
        return self.behaviour in LEAVING


class Person:
    """Somebody on every way through a flow."""

    def __init__(self, name, flow, goals):
        self.name, self.flow, self.goals = name, flow, goals
        self.followed = set()

    def is_meant(self, step):
        return self.flow.person(step.who) == self.name

    def speaks(self, id):
        return id in self.flow.talks and self.name in split(self.flow.talks[id]["facts"]["cast"])

    def takes_part(self, step):
        return step.brings and (self.is_meant(step) or self.speaks(step.talk[1:]))

    def comes(self, step):
        return self.is_meant(step) and step.who.startswith("role-") or step.node == "StartNpcSpawner" and any(map(self.speaks, self.flow.chats))

    def goes(self, step):
        return self.is_meant(step) and step.node == "DestroyCharacter"

    def moves(self, step):
        return self.is_meant(step) and step.node in ("WalkCharacter", "TeleportCharacter")

    def comes_in(self, later):
        """Before learners can look for who still stands on the street."""
        return any(map(self.moves, self.flow.behind(itertools.takewhile(lambda step: not step.lets_learners_walk, later))))

    def is_outside(self, step):
        """Whether a step puts somebody on the street, who doesn't come in alone."""
        return (self.flow.at(step) or (0, 0))[0] < WALL and step.values.get("AI") not in STROLLING

    def follow(self, id, stay):
        if (id, stay) in self.followed:
            return
        self.followed.add((id, stay))
        steps = self.flow.of(id)
        for i, step in enumerate(steps):
            if self.comes(step):
                self.check_coming(step, stay)
            if self.takes_part(step) and not (step.offers and stay.state == "outside" and self.comes_in(steps[i + 1 :])):
                self.check(step, stay)
            stay = self.after(step, stay)
            if stay.missed and self.asks_for(step, stay.missed):
                stay = stay._replace(missed="")
            if not step.begins:
                continue
            # What is raised happens beside what follows, and nobody knows which is faster.
            beside = self.flow.behind(self.flow.of(step.begins))
            later = self.flow.behind(steps[i + 1 :]) if step.node == "RaiseEvent" else []
            self.follow(step.begins, Stay("perhaps") if any(map(self.comes, later)) else stay)
            changing = [each for each in beside if self.comes(each) or self.goes(each) or self.takes_part(each) or each.node == "If"]
            if later and len(changing) == 1 and self.is_meant(changing[0]) and self.comes(changing[0]):
                stay = Stay("there", changing[0].values.get("AI"))  # once time has passed
            elif later and any(each.node != "If" for each in changing):
                stay = Stay("perhaps")
            elif stay.state == "outside" and any(map(self.moves, beside)):
                stay = stay._replace(state="there")

    def asks_for(self, step, talk):
        """Whether “If” leads those elsewhere who got a tag in a talk."""
        read = nodes.reads(step.values.get("Condition"))
        return bool(read) and (read.left, read.right.lower()) in given_in(self.flow.talks[talk[1:]])

    def has_left(self, step):
        """Whoever was on the way out."""
        seconds = step.values.get("Seconds") or "0"
        return step.node == "Wait" and not (re.fullmatch(nodes.FORMS["seconds"][0], seconds) and float(seconds) < WAY_OUT)

    def after(self, step, stay):
        if step.node == "StartNpcSpawner" and self.comes(step):
            return Stay("perhaps")
        if self.comes(step):
            stay = Stay("outside" if self.is_outside(step) else "there", step.values.get("AI"), is_near=True, why="is still outside")
        elif self.goes(step):
            return Stay("away", is_near=True, why=f"is gone by then ({step.node})")
        elif step.takes_learner or stay.state == "away" or self.has_left(step) or stay.state == "there" and step.node in ("Wait", "WalkCharacter"):
            stay = stay._replace(is_near=stay.state in ("there", "outside"))
        if step.lets_learners_walk and stay.state == "leaving":
            stay = stay._replace(state="gone")
        if self.moves(step) and stay.state in ("there", "outside"):
            stay = stay._replace(state="outside" if self.is_outside(step) else "there", why=f"is outside by then ({step.node})")
        if self.takes_part(step):
            stay = stay._replace(open=stay.open | {step.talk})
        ended = self.goals.ended(step)
        for talk in sorted(stay.open & ended):
            stay = stay._replace(open=stay.open - {talk})
            dialogue = Talk(self.flow.talks[talk[1:]]) if talk[1:] in self.flow.talks else None
            if dialogue and self.name in dialogue.sent_away():
                stay = Stay("gone", why=f"is gone after {talk} (despawn:{self.name})")
            elif dialogue and self.name in dialogue.sent_away(by_all=False):
                stay = stay._replace(missed=talk)
            elif stay.is_guest and stay.state == "there":
                stay = stay._replace(state="gone" if len(ended) > 1 else "leaving", is_near=True, why=f"leaves after {talk}")
        return stay

    def check_coming(self, step, stay):
        if not stay.is_near or step.node == "StartNpcSpawner":
            return
        if stay.behaviour in STROLLING and stay.state in ("there", "outside"):
            step.wrong(f"{self.name} still strolls about for who hasn't greeted them, and can't come twice. Let somebody else stroll.")
        elif stay.state in ("there", "outside"):
            step.wrong(
                f"{self.name} is there already, and can't come twice. TeleportCharacter puts somebody elsewhere, and WalkCharacter lets them walk."
            )
        elif stay.state == "away":
            step.wrong(f"{self.name} is still there in this very moment. A step that takes time must come after DestroyCharacter, such as Wait.")
        else:
            step.wrong(
                f"{self.name} {stay.why}, and is still on the way out, so that nobody comes. Who has several talks is brought in with Staff the "
                f"first time; else a step “Wait | Seconds={WAY_OUT}” must come before this one."
            )

    def check(self, step, stay):
        """Who is leaving can only talk at once."""
        if stay.missed and step.offers and self.is_meant(step):
            return step.wrong(
                f"{step.who} is gone for some after {stay.missed} (despawn:{self.name}), who would wait for {step.talk} for ever. Give them a tag "
                "there (addplayertag), and let “If” lead them past this step."
            )
        is_there = stay.state in ("there", "perhaps") or stay.state == "leaving" and step.plays
        if stay.state == "outside" and self.flow.learners_go_out:
            return
        if is_there or self.comes(step) or self.is_meant(step) and stay.state == "away":
            return  # that nobody is there by this name has been said
        missed = f"isn't there for {step.talk}" if self.is_meant(step) else f"would speak unseen in {step.talk}"
        remedy = (
            "WalkCharacter lets them come in before."
            if stay.state == "outside"
            else "Who has several talks is brought in with Staff the first time."
            if stay.is_guest
            else "Bring them in before this step, such as with Staff."
        )
        step.wrong(f"{step.who if self.is_meant(step) else self.name} {stay.why}, and {missed}. {remedy}")
