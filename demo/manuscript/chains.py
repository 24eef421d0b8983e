"""Checks the flows of the manuscript: each rule is a function of its name."""
import itertools
import math

from goals import Goals
from names import split
from offers import QUICK, Offer, lets_time_pass
from presence import LEAVING, STROLLING, Person, Stay
from reader import doubts, guess, problems, wrong
from steps import SEARCHED, SEEN, metres, uncovering
from talks import Talk
from values import Values

IN_ANY_ORDER = "Count talks that can come in any order with one goal (AddObjective), and wait for that (OnObjectiveCompleted)."
MOVING = {"WalkCharacter", "TeleportCharacter", "DestroyCharacter"}
AT_ONCE = {"SetVariable", "If", "RaiseEvent", "Call"}  # what may happen in each frame


class Moment:
    """What holds when a step comes: it begins with a chain, and goes on with each of its steps."""

    def __init__(self, chain, people):
        self.chain, self.people = chain, dict(people)  # who is there, and what was started, by the names behind @
        self.numbers = set()
        self.cover = "HideLoadingScreen" if chain == "start" else None  # the step that uncovers the screen
        self.view, self.is_held, self.is_over = None, False, False

    def after(self, step):
        if step.node == "SwitchCamera":
            self.view = step.values.get("Camera")
        if step.node == "SetPlayerMovement":
            self.is_held = step.values.get("Allowed") == "false"
        if step.node == "DestroyCharacter":
            self.people.pop((step.who or "")[1:], None)
        self.cover = uncovering(step) or (None if step.node == self.cover else self.cover)
        self.is_over = step.node == "EndOfFlow"

    def bring(self, step, outputs, flow):
        """Who comes with this step, or what it starts."""
        called = flow.macros.called(step.node, step.values)
        who = flow.names["role"].get(f"role-{called}")
        for port in outputs:
            if port.meaning == "spawner" or who:
                self.people[called] = who["name"] if who else None


# When a step can't come, and what is said about it.
RULES = (
    (lambda now, step: now.is_over, "nothing happens after EndOfFlow."),
    (lambda now, step: now.cover and step.node in SEEN, "the screen is still covered. “{now.cover}” must come before this step."),
    (
        lambda now, step: now.view not in (None, "PlayerCamera") and step.node in SEARCHED,
        "the learner still sees “{now.view}”, and can't walk about: SwitchCamera | Camera=PlayerCamera must come before.",
    ),
    (lambda now, step: now.is_held and step.node in SEARCHED, "the learner can't move: SetPlayerMovement | Allowed=true must come before this step."),
    (
        lambda now, step: now.chain == "tick" and step.node not in AT_ONCE,
        f"“tick” happens in each frame, so that its steps must take no time: {', '.join(sorted(AT_ONCE))}.",
    ),
)


def check(flow):
    ids = [chain["id"] for chain in flow.chains]
    if "start" not in ids:
        return wrong(flow.scenario, None, "the flow is missing: a heading “### Chain start” with a table of steps." + guess("start", ids))
    known = len(problems)
    for rules in (
        (the_scenario_is_seen_and_ends,),
        (each_step_comes_at_its_moment,),
        (
            each_chain_begins,
            time_passes_before_a_chain_begins_anew,
            each_way_leads_to_the_end,
            the_screen_is_uncovered,
            what_is_waited_for_comes,
            what_was_cleared_comes_back_later,
            who_talks_is_there,
            nobody_is_put_inside_of_another,
            each_task_can_be_done,
            each_talk_is_played,
        ),
        (learners_have_had_what_waits,),
    ):
        for rule in rules:
            rule(flow)
        if len(problems) > known:
            return None  # what comes next would miss much only because of these
    return None


def each_chain_begins(flow):
    ids, begun = [chain["id"] for chain in flow.chains], {step.begins for step in flow.steps} - {None}
    for i, chain in enumerate(flow.chains):
        if chain["id"] in ids[:i]:
            wrong(chain, None, f"there is a chain “{chain['id']}” already.")
        if chain["id"] not in begun | {"start", "tick"}:
            wrong(chain, None, f"no step raises “{chain['id']}” (RaiseEvent), so this chain never begins." + guess(chain["id"], begun))


def the_scenario_is_seen_and_ends(flow):
    start = next(chain for chain in flow.chains if chain["id"] == "start")
    for node, use in (("HideLoadingScreen", "nobody would see anything"), ("EndOfFlow", "the scenario would never end")):
        if not any(step.node == node for step in flow.steps):
            wrong(start, None, f"without a step “{node}” {use}.")


def each_step_comes_at_its_moment(flow):
    now, begun, values = Moment(None, {}), {}, Values(flow)
    for step, done in flow.written.items():
        id = step.chain["id"]
        if step.row is step.chain["rows"][0]:
            now = Moment(id, begun.get(id, now.people))
        if step.row["step"] in now.numbers:
            step.wrong(f"there is a step {step.row['step']} already.")
        now.numbers.add(step.row["step"])
        now.bring(step, values.check(step, now.people), flow)
        for each in done:
            for is_broken, said in RULES:
                if is_broken(now, each):
                    each.wrong(said.format(now=now))
            now.after(each)
            if each.begins:
                begun[each.begins] = dict(now.people)


def time_passes_before_a_chain_begins_anew(flow):
    """Else the app never goes on."""
    leads = {}  # {a chain: those that it begins at once, and none behind them when time passes}
    for step in flow.steps:
        at_once = leads.setdefault(step.chain["id"], [])
        if step.node not in AT_ONCE:
            at_once.append(None)
        elif step.node == "RaiseEvent" and None not in at_once:
            at_once.append(step.begins)
    for step in flow.steps:
        id = step.chain["id"]
        if step.node != "RaiseEvent" or step.begins not in leads[id]:
            continue
        reached, new = set(), {step.begins}
        while new:
            reached |= new
            new = {name for each in new for name in leads.get(each, []) if name} - reached
        if id in reached:
            step.wrong("this begins its own chain anew, again and again. A step that takes time must come before it, such as Wait.")


def each_way_leads_to_the_end(flow):
    """Whatever “If” finds, unless a clock ends the run (tick)."""
    timed, new = set(), {"tick"}
    while new:
        timed |= new
        new = {step.begins for step in flow.steps if step.chain["id"] in new} - timed - {None}
    ends = {step.chain["id"] for step in flow.steps if step.node == "EndOfFlow"}
    if ends and not ends & timed and (stop := dead_end(flow, "start", {})):
        stop.wrong("a run that comes here never ends: nothing leads on to EndOfFlow.")


def dead_end(flow, id, known):
    """The last step of a way through a chain that doesn't end the run; none when all do. `known` are those of the chains that were followed."""
    if id in known:
        return known[id]
    known[id] = None
    steps = flow.of(id)
    for step in steps:
        found = dead_end(flow, step.begins, known) if step.begins else None
        if step.node == "EndOfFlow":
            return None
        if step.node == "RaiseEvent" and not found and any(each.node == "EndOfFlow" for each in flow.behind([step])):
            return None  # else it only leads back to itself
        if step.node == "If" and found:
            known[id] = found
            return found
    asks_twice = [step.node for step in steps[-2:]] == ["If", "If"]  # the second one may be the opposite of the first
    elsewhere = {step.begins for step in flow.steps if step.node == "If" and step not in steps}
    meets_another = bool(steps) and steps[-1].node == "If" and steps[-1].begins in elsewhere  # of two chains, the later one goes on
    known[id] = steps[-1] if steps and not asks_twice and not meets_another else None
    return known[id]


def the_screen_is_uncovered(flow):
    for chain in flow.chains:
        steps = flow.of(chain["id"])
        fades = [step for step in steps if step.node in ("FadeIn", "HideLoadingScreen", "EndOfFlow") or uncovering(step)]
        if fades and (opens := uncovering(fades[-1])):
            if not any(step.node in (opens, "EndOfFlow") for step in flow.behind([step for step in steps if step.follows(fades[-1])])):
                fades[-1].wrong(f"the screen stays covered: a step “{opens}” must follow.")


def what_is_waited_for_comes(flow):
    goals = Goals(flow)
    for step in flow.steps:
        if step.node == "WaitForDialogueEnd":
            waiting(step, flow, goals)
        if step.node == "AddObjective":
            goals.counting(step)
        if step.node in ("OnObjectiveCompleted", "OnObjectiveIncremented"):
            goals.reaching(step)


def waiting(step, flow, goals):
    """Only the end of a talk that another chain plays, or that was offered before, can come while this step waits."""
    talk, before = step.talk, flow.until(step)
    if not talk or talk[1:] in flow.chats:
        return
    brought = [each for each in flow.steps if each.brings and each.talk == talk]
    begun = [each for each in brought if each in before]
    offers = goals.talks(step, begun)
    for_some = f"{talk} comes only for some (If), and everybody else would wait here for ever. Put this step behind the one that brings it."
    since = [each for each in before if step.follows(each) and offers and all(each.follows(offer) for offer in offers)]
    if earlier := next((each for each in since if lets_time_pass(each, goals, QUICK)), None):
        step.wrong(f"learners can have {talk} earlier, while step {earlier.row['step']} waits, and this one would wait for ever. {IN_ANY_ORDER}")
    elif offers:
        if not flow.fewest(step, begun) and step.chain["id"] not in flow.repeated:
            step.wrong(for_some)
    elif any(each.plays and step.follows(each) for each in begun):
        step.wrong(f"PlayDialogue goes on when {talk} is over, so this step would wait for ever. Leave it out.")
    elif begun:
        step.wrong(f"{talk} is over by then, so this step would wait for ever. Leave it out.")
    elif any(flow.leads(step, each) for each in brought):
        step.wrong(f"{talk} comes only after this step, so this one waits for ever.")
    elif brought:
        step.wrong(for_some)
    else:
        step.wrong(f"no step plays or offers {talk}, so this one waits for ever.")


def what_was_cleared_comes_back_later(flow):
    """And is worth what its table says."""
    for step in flow.steps:
        if "SpawnAllAtStart" not in [port.name for port in (flow.macros.of(step.node) or [[]])[0]]:
            continue
        if step.values.get("SpawnAllAtStart") != "true" and step.values.get("SpawnCooldown", "0") == "0":
            step.wrong("what was cleared would be there again at once. Write SpawnAllAtStart=true, or the seconds between as SpawnCooldown=20.")
        given = step.values.get("OnClickedScoreDefinition")
        for _, task in flow.tasks if step.node == "StartSpawner" else ():
            name, score = task["task"], task["score"]
            if name == step.values.get("TaskIdentifier") and score != given and not (given or "").startswith("$"):
                step.wrong(f"“{name}” has the score “{score}” below “## Tasks”: write OnClickedScoreDefinition={score}.")


def who_talks_is_there(flow):
    goals = Goals(flow)
    for name in sorted(flow.present):
        Person(name, flow, goals).follow("start", Stay("away"))


def learners_have_had_what_waits(flow):
    """Before the scenario ends, or something else takes its place."""
    goals, missed = Goals(flow), {}  # {(where learners pass by, what happens then): the steps that still ask for something}
    for step in flow.steps:
        for place in Offer(step, flow, goals).missed():
            missed.setdefault(place, []).append(step)
    for (onward, end), asking in missed.items():
        waiting = [step for step in flow.until(end) if step.node == "OnObjectiveCompleted"]
        found = next(filter(None, (goals.counting_too_few(step, asking) for step in waiting)), None)
        if not found:
            onward.wrong(passing_by(onward, end, asking, flow, goals))
        elif (goal := found[0]).values.get("CompletionCount") == "1":  # as it is copied from somewhere else
            name, talk = goal.values.get("Identifier"), asking[0].talk
            remedy = (
                f"all needs CompletionCount={found[1]}."
                if len(asking) > 1
                # The others were left over before.
                else f"{talk} needs “WaitForDialogueEnd | Dialogue={talk}” in place of “OnObjectiveCompleted | Identifier={name}”."
            )
            wrong(goal.chain, goal.row, f"one of {found[1]} talks is enough for “{name}”. Who should have {remedy}", doubts)


def passing_by(onward, end, asking, flow, goals):
    """What is said about it."""
    happens = {"EndOfFlow": "the scenario ends", "DestroyCharacter": f"{end.who} is gone"}.get(end.node, f"{end.talk} takes its place")
    talks = list(dict.fromkeys(talk for step in asking for talk in flow.talks_of(step)))
    goal = asking[-1].values.get("Identifier")
    said = f"{happens} before the learner can " + (f"have {' and '.join(talks)}." if talks else f"reach “{goal}”.")
    if onward is not end:
        said = f"learners can go on here without {' or '.join(talks) or f'“{goal}”'}, and then {happens}."
    if len(talks) > 1 or talks and onward.awaits:  # they can come in any order
        goal = goals.open_to(asking, onward)
        if not goal:
            return f"{said} {IN_ANY_ORDER}"
    wait = f"OnObjectiveCompleted | Identifier={goal}" if goal else f"WaitForDialogueEnd | Dialogue={talks[0]}"
    return f"{said} A step “{wait}” must come before this one."


def nobody_is_put_inside_of_another(flow):
    """Who walks stops beside them."""
    goals = Goals(flow)
    put = [step for step in flow.steps if step.node in ("SpawnCharacter", "TeleportCharacter", "TeleportPlayer") and flow.at(step)]
    put = [step for step in put if step.values.get("AI") not in STROLLING]

    def are_both_there(first, last):
        at_once = itertools.takewhile(lambda step: not is_seen(step), flow.going_on(last)[0])
        if flow.at(first) != flow.at(last) or flow.person(first.who) == flow.person(last.who):
            return False
        if any(has_gone(each, step, flow, goals) for step in at_once for each in (first, last)):
            return False
        return flow.leads(first, last, lambda step: has_gone(first, step, flow, goals))

    for step in put:
        if other := next((each for each in put if are_both_there(each, step)), None):
            there, name = (flow.person(each.who) or "the learner" for each in (other, step))
            step.wrong(f"{there} and {name} would stand inside of each other. Give {name} another place than “{step.values['Location']}”.")


def is_seen(step):
    """Whether learners see the shop for a while."""
    return step.takes_learner or step.node in ("Wait", "FadeIn", "HideLoadingScreen")


def has_gone(put, step, flow, goals):
    """Whether somebody isn't where they were put any more when a step is over. Guests leave after their talk."""
    who = flow.person(put.who)
    if not who:
        return is_seen(step) or step.node.startswith(("TeleportPlayer", "WalkPlayer"))
    talks = [Talk(flow.talks[talk[1:]]) for talk in goals.ended(step) if talk[1:] in flow.talks]
    return (
        any(each.node in MOVING and flow.person(each.who) == who for each in flow.behind([step]))
        or (step.takes_learner and put.values.get("AI") in LEAVING)
        or any(who in talk.sent_away("despawn|walkto|teleport") for talk in talks)
    )


def in_the_way(flow, task):
    """Who stays in the place of a task all the time."""
    if task["_broken"] or len(split(task["at"])) != 3:
        return None  # it lies higher, or nowhere
    moving = {flow.person(step.who) for step in flow.steps if step.node in MOVING}
    staff = [step for step in flow.steps if step.values.get("AI") == "kernel-staff" and flow.at(step) and flow.person(step.who) not in moving]
    place = metres(*split(task["at"])[:2])
    return next((flow.person(step.who) for step in staff if math.dist(flow.at(step), place) < 0.5), None)


def each_task_can_be_done(flow):
    put = flow.named("StartSpawner", "TaskIdentifier")
    for section, task in flow.tasks:
        if not task["at"] and task["score"] != "Eyecontact":
            wrong(section, task, "where does it lie? Only people who are greeted (Eyecontact) have no “at”.")
        elif not task["at"] and task["looks"] not in flow.present:
            wrong(section, task, f"{task['looks']} never comes in this scenario, so nobody can greet them." + guess(task["looks"], flow.present))
        if who := in_the_way(flow, task):
            wrong(section, task, f"{who} stands here, so that a tap on this reaches {who}. Half a metre away, it can be seen and tapped.")
        if task["at"] and task["task"] not in put:
            wrong(section, task, f"no step puts this there (StartSpawner | TaskIdentifier={task['task']})." + guess(task["task"], put - {None}))


def each_talk_is_played(flow):
    played = {step.talk[1:] for step in flow.steps if step.talk} | set(flow.chats) | flow.names.quiz_talks
    for id, talk in flow.talks.items():
        if id not in played:
            wrong(talk, None, f"no step of the flow plays this dialogue (Dialogue=D{id}), and no quiz (- talk: {id}).")
