"""Checks the dialogues of the manuscript, and plays them in every possible way."""
import functools
import re

from documents import CONTENT
from names import MOVES, choice_icons, split
from reader import COUNT, HERE, LANGUAGES, doubts, guess, wrong

FIRST = next(iter(LANGUAGES))
CLOSE = ("Face", "Profile")  # the views that have room for one person
MOODS = {"negative": -1, "neutral": 0, "positive": 1}

# What a line can do, with the words that belong to it.
TAGS = {
    "mood_up": [],
    "mood_down": [],
    "reflection_node": [],
    "tracked_node": [],
    "pause": [],
    "fadeout": [],
    "fadein": [],
    "quick_decision": ["seconds"],
    "addplayertag": ["name"],
    "removeplayertag": ["name"],
    "addtag": ["name"],
    "removetag": ["name"],
    "PlayContainer": ["container"],
    "PlayMinigame": ["element"],
    "walkto": ["person", "place"],
    "teleport": ["person", "place"],
    "action_node": [],
    "skip_node": [],
    "summary_node": [],
    "random": [],
    "lookat": ["person", "person"],
    "stoplookat": ["person"],
    "despawn": ["person"],
    "setcamera": ["camera"],
    "enableclothing": ["thing"],
    "disableclothing": ["thing"],
}


def stage_names(kind):
    """What the stage of talks in quizzes has, by the names that the app knows."""
    header = HERE.parents[1] / "src/minigames/kinds/dialogue/DialogTagHandler.h"
    return split(re.search(rf"enum class {kind} {{(.*?)}}", header.read_text(encoding="utf-8"), re.S)[1].replace(",", " "))


# Those of talks in quizzes, which have a stage of their own; and how they are written.
STAGE_TAGS = {
    "bg": "bg:picture",
    "spawn": "spawn:mia_posleft:walter_posright",
    "hide": "hide:mia",
    "light": "light:warm",
    "ambientsound": "ambientsound:ambience-busy:loop, or ambientsound:stop",
}
PLACES = stage_names("CharacterSpawnPosition")
LIGHTS = stage_names("LightRotationSetup") + stage_names("LightColorSetup")


def seconds(text):
    return 0.9 + len(text) / 14


def tag(s, row, text, names, cast):
    """What a line of a dialogue can do."""
    command, _, rest = text.partition(":")
    arguments = [a for a in re.split("[:,]", rest) if a]
    if command in STAGE_TAGS:
        return stage_tag(s, row, command, arguments, names)
    if command not in TAGS:
        return wrong(s, row, f"there is no tag “{command}”." + guess(command, [*TAGS, *STAGE_TAGS]))
    if len(arguments) != len(TAGS[command]):
        form = ":" + ",".join(TAGS[command]) if TAGS[command] else ""
        return wrong(s, row, f"this tag is written “{command}{form}”, without blanks.")
    if command in ("PlayContainer", "PlayMinigame") and arguments[0] in names.with_talk:
        wrong(s, row, f"“{arguments[0]}” has a dialogue, which can't begin within this one. Let the flow play it: PlayMervMinigameContainer.")
    for kind, name in zip(TAGS[command], arguments):
        if kind == "seconds" and not re.fullmatch(COUNT[0], name):
            wrong(s, row, f"the seconds in “{text}” must be {COUNT[1]}.")
        elif kind == "person" and name.lower() != "player":
            if name not in names.people:
                wrong(s, row, f"there is nobody called “{name}”." + guess(name, [*names.people, "player"]))
            elif name not in cast:
                wrong(s, row, f"{name} never comes in this scenario, but “{text}” needs them.")
        elif kind == "thing" and names.thing(name):
            owner, _, part = names.thing(name).partition(".")
            if not part:
                wrong(s, row, f"{name} lies in the shop. It comes with the cue “shows={name}”.")
            elif owner not in cast:
                wrong(s, row, f"{owner} never comes in this scenario, but “{text}” needs them.")
        elif kind == "camera" and (name.lower() == "player" or name in cast):
            continue
        elif kind in ("container", "place", "camera", "picture", "thing"):
            names.expect(kind, name, s, row)
        elif kind == "element" and name not in names["container"]:
            names.expect(kind, name, s, row, "quiz")


def stage_tag(s, row, command, arguments, names):
    if s["id"] not in names.quiz_talks:
        return wrong(s, row, f"“{command}” does nothing here: only talks of quizzes have a stage of their own.")
    cast = [name.lower() for name in split(s["facts"]["cast"])]
    sounds = [f.stem for f in (CONTENT / "Sounds").glob("*.ogg")]
    parts = [a.partition("_") for a in arguments]
    known = {
        "bg": lambda: len(arguments) == 1,
        "spawn": lambda: all(who in cast and place in PLACES for who, _, place in parts),
        "hide": lambda: all(a in cast for a in arguments),
        "light": lambda: len(arguments) == 1 and arguments[0] in LIGHTS,
        "ambientsound": lambda: arguments == ["stop"] or len(arguments) == 2 and arguments[0] in sounds and arguments[1] in ("play", "loop"),
    }
    if not arguments or not known[command]():
        words = {"spawn": cast + PLACES, "hide": cast, "light": LIGHTS, "ambientsound": sounds}.get(command, ())
        return wrong(s, row, f"this tag is written like “{STAGE_TAGS[command]}”." + f" There are {', '.join(words)}." * bool(words))
    if command == "bg":
        names.expect("picture", arguments[0], s, row)


class Talk:
    """One dialogue: first whether it is whole, then played in every possible way."""

    def __init__(self, s):
        self.s = s
        self.nodes = {r["node"]: r for r in s["rows"] if r["_kind"] == "node"}
        self.cast = split(s["facts"]["cast"])
        self.seen, self.stuck = set(), {}

    def check(self, names, present, given):
        """`present` are those who come in the scenario, `given` the tags that the learner can get."""
        s, numbers, told = self.s, set(), set()
        for name in self.cast:
            if name not in names.people:
                wrong(s, "cast", f"there is nobody called “{name}”." + guess(name, names.people))
        if not self.nodes:
            wrong(s, None, "this dialogue has no lines: a table of “node” is missing.")
        for n in split(s["facts"]["start"]):
            if n not in self.nodes:
                wrong(s, "start", f"it starts with node {n}, which doesn't exist.")
        for r in s["rows"]:
            if r["_kind"] == "tip":
                self.tip(r, told)
            if r["_kind"] == "node" and r["node"] in numbers:
                wrong(s, r, f"there is a node {r['node']} already.")
            if r["_kind"] == "node":
                numbers.add(r["node"])
                self.line(r, names, present, given)
        self.acyclic()
        if s["id"] not in names.quiz_talks:
            self.faces()

    def tip(self, r, told):
        if r["tip"] not in self.nodes:
            wrong(self.s, r, f"a tip for node {r['tip']}, which doesn't exist.")
        elif self.nodes[r["tip"]]["who"] != "you":
            wrong(self.s, r, f"a tip is shown with a choice, and node {r['tip']} is none.")
        elif r["tip"] in told:
            wrong(self.s, r, f"there is a tip for node {r['tip']} already.")
        told.add(r["tip"])

    def leads(self, r, stops):
        """All lines that can come after this one, but none behind one that `stops`; with “end” when the talk can end so."""
        found, new = set(), split(r["next"])
        while new:
            n = new.pop()
            if n in found or n in self.nodes and stops(self.nodes[n]):
                continue
            found.add(n)
            new += split(self.nodes[n]["next"]) if n in self.nodes else []
        return found

    def aftermath(self, r):
        """What a line does to those that follow."""
        tags = split(r["tags"])
        if "fadeout" in tags and "end" in self.leads(r, lambda later: "fadein" in split(later["tags"])):
            wrong(self.s, r, "the screen stays covered: “fadein” must follow in this talk, whatever is answered.")
        if "pause" in tags and not re.search(r"\b(despawn:|(teleport|walkto):player,)", r["tags"]):
            wrong(self.s, r, "nothing lets the talk go on after “pause”. It belongs to “teleport:player,…” or “despawn:…”.")
        for who in re.findall(r"despawn:(\w+)", r["tags"]):
            if any(self.nodes[n]["who"] == who for n in self.leads(r, lambda _: False) - {"end"} if n in self.nodes):
                wrong(self.s, r, f"{who} speaks later on, and is gone by then (despawn).")

    def faces(self):
        """The view stays with whom a line has shown from close by, whoever speaks."""
        missed = {}
        for r in self.nodes.values():
            if any(f"view={view}" in split(r["cues"]) for view in CLOSE):
                for n in self.leads(r, lambda later: re.search("view=", later["cues"]) or re.search("setcamera:", later["tags"])):
                    if n in self.nodes and self.nodes[n]["who"] in self.cast and self.nodes[n]["who"] != r["who"]:
                        missed.setdefault(n, r)
        for n, r in missed.items():
            wrong(
                self.s,
                self.nodes[n],
                f"the learner still sees {r['who']} here, since line {r['node']} has a view. Give this line one, too: “view=Face”.",
            )

    def sent_away(self, how="despawn", by_all=True):
        """Who is gone after this talk, whatever is answered, or at least after some answers."""

        def sent(r):
            return re.findall(rf"\b(?:{how}):(\w+)", r["tags"])

        first, named = dict(next=self.s["facts"]["start"]), {who for r in self.nodes.values() for who in sent(r)}
        return {who for who in named if not by_all or "end" not in self.leads(first, lambda r: who in sent(r))}

    def line(self, r, names, present, given):
        s, others = self.s, ["you", "clock", "think", "quiz"]
        if self.cast and r["who"] not in self.cast + others:  # a missing cast has been named
            is_known = r["who"] in names.people
            wrong(
                s,
                r,
                f"{r['who']} isn't in the cast of this dialogue."
                if is_known
                else f"“{r['who']}” is neither in the cast nor one of {', '.join(others)}." + guess(r["who"], self.cast + others),
            )
        for n in split(r["next"]):
            if n != "end" and n not in self.nodes:
                wrong(s, r, f"the next node is {n}, which doesn't exist.")
        if "end" in split(r["next"]) and r["next"] != "end":
            wrong(s, r, f"either the talk ends here, or something comes next: “end” stands alone, not in “{r['next']}”.")
        if not r["next"]:
            wrong(s, r, "what comes next? Write the numbers of the nodes, or “end”.")
        if len(set(split(r["next"]))) < len(split(r["next"])):
            wrong(s, r, f"a node stands twice in “{r['next']}”, and would be shown twice.")
        if r["who"] == "you" and not r["score"]:
            wrong(s, r, "a choice needs a score; Dialog.Neutral is worth nothing.")
        if r["who"] != "you" and r["score"]:
            wrong(s, r, "only choices (“you”) can have a score.")
        for d in split(r["score"]):
            names.expect("score", d, s, r)
        cues = split(r["cues"])
        for cue in cues:
            self.cue(r, cue, names)
        for kind in {cue.partition("=")[0] for cue in cues}:
            if sum(cue.startswith(f"{kind}=") for cue in cues) > 1:
                wrong(s, r, f"a line has one “{kind}=…” at most.")
        if r["who"] in self.cast and len(self.cast) > 1 and s["id"] not in names.quiz_talks and not any(cue.startswith("to=") for cue in cues):
            wrong(s, r, f"whom does {r['who']} turn to? Where several people talk, each line has “to=you” or “to=” with a name.")
        if r["who"] != "you" and any(cue.startswith("icon=") for cue in cues):
            wrong(s, r, "only choices (“you”) have an icon.")
        for t in split(r["tags"]):
            tag(s, r, t, names, present | set(self.cast))
        self.aftermath(r)
        own = {"clock": ["quick_decision:8"], "think": ["reflection_node"], "quiz": ["PlayContainer:quiz-name", "PlayMinigame:element"]}
        for who, forms in own.items():
            there = [t for t in (form.partition(":")[0] for form in forms) if t in r["tags"]]
            if there and r["who"] != who:
                wrong(s, r, f"a line with “{there[0]}” has the who “{who}”.")
            if not there and r["who"] == who:
                wrong(s, r, f"a line of “{who}” needs the tag {' or '.join(f'“{form}”' for form in forms)}.")
        for function, is_not, argument in self.requirements(r):
            if function == "mood" and (is_not or argument not in MOODS):
                wrong(s, r, f"a mood is one of {', '.join('mood=' + m for m in MOODS)}.")
            if function != "mood" and not is_not and (function, argument) not in given:
                wrong(
                    s,
                    r,
                    f"nobody ever gets the tag “{argument}” (add{function}:{argument}), so this line never comes."
                    + guess(argument, [name for kind, name in given if kind == function]),
                )

    def cue(self, r, cue, names):
        kind, _, name = cue.partition("=")
        known = {
            "to": [*self.cast, "you"],
            "mood": names["mood"],
            "view": names["view"],
            "move": MOVES,
            "icon": choice_icons(),
            "shows": [thing for thing, row in names["thing"].items() if row["at"]],
        }
        if kind not in known or not name:
            wrong(self.s, r, f"“{cue}” is no cue. Write mood=…, move=…, view=…, to=…, shows=… or icon=….")
        elif name not in known[kind]:
            wrong(self.s, r, f"there is no {kind} “{name}”." + (guess(name, known[kind]) or f" There are {', '.join(known[kind]) or 'none'}."))

    def requirements(self, r):
        """[(function, whether it must not hold, argument)]"""
        found = [re.fullmatch(r"\s*(playertag|tag|mood)\s*(!?)=\s*(\w+)\s*", part) for part in r["if"].split("&")] if r["if"] else []
        if not all(found):
            wrong(self.s, r, f"“{r['if']}” can't be asked. Write playertag=name, playertag!=name or mood=positive, with & between several.")
            return []
        return [(f[1], f[2] == "!", f[3].lower()) for f in found]

    def asked(self, r):
        """The tags without which a line doesn't come."""
        return frozenset((function, argument) for function, is_not, argument in self.requirements(r) if function != "mood" and not is_not)

    def acyclic(self):
        done, open_ = set(), set()

        def walk(n):
            if n in open_:
                wrong(self.s, self.nodes[n], "the talk can come back to this line, and go round in a circle.")
                return
            if n == "end" or n in done or n not in self.nodes:
                return
            open_.add(n)
            for m in split(self.nodes[n]["next"]):
                walk(m)
            open_.discard(n)
            done.add(n)

        for n in split(self.s["facts"]["start"]):
            walk(n)

    # The rest needs a whole talk.

    def holds(self, r, state):
        tags, moods = state
        return all(
            MOODS[argument] == dict(moods).get(self.owner(r), 0) if function == "mood" else ((function, argument) in tags) != is_not
            for function, is_not, argument in self.requirements(r)
        )

    def owner(self, r):
        return r["who"] if r["who"] in self.cast else self.cast[0]

    def after(self, r, state):
        tags, moods = set(state[0]), dict(state[1])
        for t in split(r["tags"]):
            tags |= given_by(t)
            tags -= {(kind, name) for kind, name in tags if t.lower() == f"remove{kind}:{name}"}
            if t in ("mood_up", "mood_down"):
                moods[self.owner(r)] = max(-1, min(1, moods.get(self.owner(r), 0) + (1 if t == "mood_up" else -1)))
        return frozenset(tags), tuple(sorted(moods.items()))

    def ends(self, start, scores):
        """{state after the talk: (points, seconds, choices and quizzes)} for the best way to reach it."""

        @functools.lru_cache(None)
        def go(candidates, state, before):
            if candidates == ("end",):
                return {state: (0, 0, ())}
            left = [n for n in candidates if n != "end" and self.holds(self.nodes[n], state)]
            if not left:
                asked = ", ".join(f"“{self.nodes[n]['if']}”" for n in candidates if n != "end")
                here = self.nodes.get(self.stuck.setdefault(candidates, before))  # several choices can lead to the same lines
                wrong(self.s, here, f"the talk can get stuck here: nothing comes next while none of these holds: {asked}.")
                return {state: (0, 0, ())}
            rows = [self.nodes[n] for n in left]
            if any(r["who"] != "you" for r in rows) and len(rows) > 1:
                wrong(self.s, rows[0], f"the nodes {', '.join(left)} can all come next. Only choices may, others need an “if”.")
            read_all = sum(seconds(r[FIRST]) for r in rows) * (0.75 if rows[0]["who"] == "you" else 1) if rows[0][FIRST] else 1
            best = {}
            for n, r in zip(left, rows):
                self.seen.add(n)
                points = sum(scores[d] for d in split(r["score"]))
                for end, (p, t, path) in go(tuple(split(r["next"])), self.after(r, state), n).items():
                    way = (p + points, t + max(read_all, 3 if r["who"] != "clock" else 0), ((n,) if r["who"] in ("you", "quiz") else ()) + path)
                    if end not in best or way[0] > best[end][0]:
                        best[end] = way
            return best

        return go(tuple(split(self.s["facts"]["start"])), start, None)

    def most_by_category(self, names, scores, start=None, without=None):
        """What the system believes to be the best score: requirements don't count, each category for itself. Also from a line on, or
        as if another one were missing."""
        total = 0
        for category in {d["category"] for d in names["score"].values()}:

            @functools.lru_cache(None)
            def most(n):
                if n == "end":
                    return 0
                own = sum(scores[d] for d in split(self.nodes[n]["score"]) if names["score"][d]["category"] == category)
                return own + best(self.nodes[n]["next"])

            def best(lines):
                return max([most(n) for n in split(lines) if n != without], default=0)

            total += best(start or self.s["facts"]["start"])
        return total

    def find_uneven(self, most, names, scores):
        """Where ways part that exclude each other and aren't worth the same: the line of the better one, and why that matters; none when
        there is no such place."""
        believed, found = self.most_by_category(names, scores), []
        for lines in [self.s["facts"]["start"], *(r["next"] for r in self.nodes.values())]:
            worth = {n: self.most_by_category(names, scores, start=n) for n in split(lines) if n != "end" and self.nodes[n]["if"]}
            for n in worth:
                left = self.most_by_category(names, scores, without=n)
                if left < believed and worth[n] > min(worth.values()):
                    found.append((abs(left - most), n, worth))
        if not found:
            return None
        _, n, worth = min(found, key=lambda each: each[0])
        other = min(worth, key=worth.get)
        return self.nodes[n], (
            f"since it looks at no “if”: from this line on, {worth[n]} can be earned, and from line {other}, which comes instead, {worth[other]}. "
            "Give both the same worth."
        )

    def find_stray(self, names, scores):
        """A choice that earns something of which the best one beside it has less, and why that matters; none when there is none."""

        def worth(r):
            return {names["score"][d]["category"]: scores[d] for d in split(r["score"])}

        for n in self.nodes:
            choices = [r for r in map(self.nodes.get, split(self.nodes[n]["next"])) if r and r["who"] == "you"]
            best = worth(max(choices, key=lambda r: sum(worth(r).values()))) if choices else {}
            for r in choices:
                for category in (c for c, points in worth(r).items() if points > best.get(c, 0)):
                    return r, (
                        f"since it adds up the best answers of each category, and only this one has points of “{category}”. "
                        f"What is half right gets points of the same category as the best answer: {', '.join(best)}."
                    )
        return None

    def check_worth(self, most, names, scores):
        believed = self.most_by_category(names, scores)
        if believed != most:
            row, why = (
                self.find_stray(names, scores)
                or self.find_uneven(most, names, scores)
                or (None, "since it looks at no “if”. Give ways that exclude each other the same worth.")
            )
            wrong(self.s, row, f"nobody has this talk perfect: the app takes {believed} for its best score, but {most} can be had, {why}", doubts)
        for n in set(self.nodes) - self.seen if not self.stuck else ():
            condition = self.nodes[n]["if"]
            wrong(self.s, self.nodes[n], f"nothing leads to node {n}" + (f" while “{condition}” holds." if condition else "."))


def fulfilling(condition):
    """The tags after which an “if” holds."""
    found = re.findall(r"(\w+)\s*(!?)=\s*(\w+)", condition)
    moods = dict(positive=["mood_up"], negative=["mood_down"])
    return [
        tag for kind, is_not, name in found for tag in (moods.get(name, []) if kind == "mood" else [f"{'remove' if is_not else 'add'}{kind}:{name}"])
    ]


def given_by(text):
    command, _, name = text.lower().partition(":")
    return {(command[3:], name)} if command in ("addplayertag", "addtag") else set()


def given_in(talk):
    """The tags that people get in a talk."""
    return {tag for r in talk["rows"] for t in split(r.get("tags", "")) for tag in given_by(t)}
