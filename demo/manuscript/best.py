"""Plays a flow in all ways, to find out which talks, tasks and quizzes the best one has."""
from chains import AT_ONCE
from goals import Goals, described
from offers import QUICK, lets_time_pass

MOST = 8  # talks that are had in any order: of more, the most worthy one comes first, or publishing would take hours


class BestWay:
    """“If” may lead elsewhere or not, and whoever waits to be talked to can have their turn first."""

    def __init__(self, flow, worth):
        """`worth` has what each of them is worth."""
        self.flow, self.goals, self.worth, self.known = flow, Goals(flow), worth, {}
        self.had = set()  # the talks of all ways
        self.waiting = {flow.person(step.who) for step in flow.steps if step.offers}  # with a talk
        # What each chain begins with, and what follows each step, without those that change nothing here. Nobody misses tasks and quizzes
        # by taking their time.
        self.first, self.next, timed = {chain["id"]: () for chain in flow.chains}, {}, set()
        for step in reversed(flow.steps):
            id, leads_to = step.chain["id"], flow.behind([step])
            self.next[step] = self.first[id]
            goes_round = step.node not in AT_ONCE and any(each.begins in flow.repeated for each in self.next[step])
            takes_time = step.lets_learners_walk or lets_time_pass(step, self.goals, QUICK) or goes_round
            if any(map(self.has_part, leads_to)) or takes_time and id in timed:
                timed.add(id)
            elif not any(each.earns for each in leads_to):
                continue
            self.first[id] = (step,)
        self.counting = {step.values.get("Identifier") for step in flow.steps if self.counts_talks(step)}

    def has_part(self, step):
        """Whether it matters for the talks when a step comes."""
        takes_talk = step.node == "DestroyCharacter" and self.flow.person(step.who) in self.waiting
        return takes_talk or step.talk or step.node in ("If", "AddObjective", "EndOfFlow") or self.goals.has_talks(step)

    @staticmethod
    def counts_talks(step):
        _, listens, count = described(step)
        return step.node == "AddObjective" and listens == {"ListenForDialogues"} and count is not None

    def talks(self):
        return self.on(self.first["start"] + self.first.get("tick", ()), frozenset(), frozenset())

    def best(self, ways):
        return max(ways, key=lambda talks: sum(map(self.worth.get, talks)), default=frozenset())

    def on(self, coming, *others):
        now = tuple(dict.fromkeys(coming)), *others
        if now not in self.known:
            self.known[now] = frozenset()  # a chain that begins itself anew brings nothing new
            self.known[now] = self.play(*now)
        return self.known[now]

    def play(self, coming, offered, goals):
        """What can be had from here on. `coming` has the next step of each chain that goes on, the latest first, `offered`
        those whose talks wait for the learner, and `goals` how many talks are missing for each goal, as (its name, the number)."""
        open = dict(goals)
        for i, step in enumerate(coming):
            others, name = coming[:i] + coming[i + 1 :], step.values.get("Identifier")
            onward = self.next[step] + others
            if step.node == "EndOfFlow":
                return frozenset()
            if step.begins:
                begun = self.first[step.begins] + (others if step.node == "If" and step.chain["id"] != "tick" else onward)
                if step.node == "RaiseEvent":
                    return self.on(begun, offered, goals)
                ways = self.on(onward, offered, goals), self.on(begun, offered, goals)
                return frozenset.union(*ways) if "playertag" in step.values["Condition"] else self.best(ways)  # who has which tag is known
            if step.offers or step.node == "DestroyCharacter":
                left = {each for each in offered if self.flow.person(each.who) != self.flow.person(step.who)}
                return self.on(onward, frozenset(left | {step} if step.offers else left), goals)
            if step.node == "AddObjective":
                is_new = self.counts_talks(step) and name not in open
                return self.on(onward, offered, goals | {(name, described(step)[2])} if is_new else goals)
            if step.earns:
                return self.on(onward, offered, nearer(goals, self.goals.has_talks(step))) | {step.earns} & self.worth.keys()
            if name in self.counting and name not in open:
                return self.on(onward, offered, goals)
        # Now all wait: for a talk, or until time has passed.
        talks, ways = [step.talk for step in coming if step.plays], []
        if not talks:
            talks = sorted({step.talk for step in offered}, key=lambda talk: (-self.worth.get(talk[1:], 0), talk))
            self.had.update(talks)
            talks = talks[: None if len(talks) <= MOST else 1]
            passing = [step for step in coming if not step.awaits and step.values.get("Identifier") not in self.counting]
            ways = [self.on(self.without({step}, coming), offered, goals) for step in passing]
            if not talks and not ways:
                talks = [f"D{id}" for id in self.flow.chats]  # strangers come on top, unless nothing goes on without them
        return self.best([self.after(talk, coming, offered, goals) for talk in talks] + ways)

    def without(self, over, coming):
        """What comes next once these steps are over."""
        return tuple(each for step in coming for each in (self.next[step] if step in over else (step,)))

    def after(self, talk, coming, offered, goals):
        """The same, with a talk that comes first."""
        self.had.add(talk)
        counted, left = {name for name, _ in goals}, frozenset(step for step in offered if step.talk != talk)
        over = {step for step in coming if step.talk == talk or step.node == "OnObjectiveIncremented" and step.values.get("Identifier") in counted}
        return self.on(self.without(over, coming), left, nearer(goals)) | {talk[1:]} & self.worth.keys()


def nearer(goals, talks=1):
    """Goals that have counted so many more."""
    return frozenset((name, missing - talks) for name, missing in goals if missing > talks)
