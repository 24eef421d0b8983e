"""Reads the manuscript: all Markdown files of this folder. What can't be understood is named with its file and line."""
import difflib
import pathlib
import re

HERE = pathlib.Path(__file__).parent
MINUS = "−"

# The column of each language, its name in the app, and its quotes. Lines are timed by the first one.
WRITTEN = (("en", "english", "“”"), ("nb", "norwegian", "«»"))
LANGUAGES = {column: name for column, name, _ in WRITTEN}
QUOTES = {column: quotes for column, _, quotes in WRITTEN}

# What numbers and names look like, and how to say so.
WHOLE = (r"[−-]?\d+", "a whole number in digits")
COUNT = (r"[1-9]\d*", "a whole number in digits, at least 1")
NUMBER = (r"[−-]?(\d+(\.\d+)?|\.\d+)", "a number in digits, such as 3 or 2.5")
STARS = (r"[0-5]", "a number from 0 to 5")
CERTIFYING = (r"[1-5]", "a number of stars from 1 to 5")
NAMES = (r"\S.*", "filled in")
WORD = (r"[^\s,;:]+", "one word")
YES = (r"yes", "yes, or left out")
TYPES = (r"Customer|Colleague|Manager|Thief", "Customer, Colleague, Manager or Thief")
LIST = (r"[^,;]*", "divided by blanks, without commas")
SOME = (r"[^,;]+", "filled in, and divided by blanks, without commas")
TRIGGER = (
    r"PerfectDialogueChallengeTrigger( [^\s,;]+)+|PerfectMinigameChallengeTrigger",
    "PerfectDialogueChallengeTrigger and the categories of scores that count, or PerfectMinigameChallengeTrigger",
)
ANY = (r".*", "")

# The first word of a heading, the form of its second one, and the facts below it. Those that end with "?" can be left out.
NUMBERED, NAMED = (r"\d+", "a number"), (r"[A-Za-z0-9-]+", "a name of letters, digits and -")
SHORT = (r"[a-z0-9-]+", "a short name of small letters, digits and -")
SECTIONS = {
    "scenario": (SHORT, {"image": NAMES, "minutes": COUNT, "unlock": NAMES, "max?": WHOLE, "certify?": CERTIFYING, "challenges?": LIST}),
    "dialogue": (NUMBERED, {"cast": SOME, "start": SOME, "category?": NAMES}),
    "container": (SHORT, {"articles?": LIST}),
    "element": (SHORT, {"kind": NAMES, "video?": NAMES, "score?": NAMES}),  # and those of its kind
    "article": (SHORT, {"scenario": NAMES, "priority": WHOLE}),
    "challenge": (SHORT, {"identifier": NAMES, "icon": NAMES, "trigger": TRIGGER, "combo": COUNT, "bonus": NAMES}),
    "chain": (NAMED, {}),
    "macro": (NAMED, {}),
    "summary": (ANY, {}),
    "tasks": (ANY, {}),
}

TITLED = ("scenario", "dialogue", "container", "challenge")

# The name of the first column tells what a table is. The others can stand in any order.
POSITION = {"x": NUMBER, "z": NUMBER, "turn": NUMBER}
TEXT = dict.fromkeys(LANGUAGES, ANY)
TABLES = {
    "score": {"resource": SHORT, "category": NAMES, "group": NAMES, "value": WHOLE, **TEXT},
    "place": {**POSITION, "where?": ANY},
    "goods": POSITION,
    "exit": POSITION,
    "role": {"name": WORD, "gender": (r"Female|Male", "Female or Male"), "actor": NAMES, "character type": TYPES},
    "regular": {"gender": (r"Female|Male", "Female or Male")},
    "part": {"value?": ANY, **TEXT, "picture?": ANY},
    "stars": {"stars": STARS, **TEXT},
    "key": {**TEXT, "picture?": ANY},
    "step": {"step": WHOLE, "node": NAMES, "values": ANY, "note?": ANY},
    "variable": {"value": NAMES, "note?": ANY},
    "task": {
        "place": NAMES,
        "at": (rf"({NUMBER[0]}( {NUMBER[0]}){{2,3}})?", "x, z and turn in digits, and perhaps a height"),
        "looks": NAMES,
        "score": NAMES,
        "note?": ANY,
    },
    "sign": TEXT,
    "thing": {
        "looks": NAMES,
        "at?": (rf"({NUMBER[0]}( {NUMBER[0]}){{2,3}})?", "x, z and turn in digits, and perhaps a height"),
        "sound?": ANY,
        "note?": ANY,
    },
    "node": {"node": WHOLE, "who": NAMES, **TEXT, "next": LIST, "score": LIST, "cues": ANY, "tags": ANY, "if": ANY},
    "tip": {"tip": WHOLE, **TEXT},
}
# Their other columns are for the reader alone.
LISTS = ("person", "camera", "view", "sound", "mood", "behaviour", "picture", "kind", "move", "so that", "to see")
# Where only these stand, and they only there.
BELONGS = {
    "dialogue": ("node", "tip", "regular"),
    "chain": ("step",),
    "macro": ("step",),
    "summary": ("stars",),
    "tasks": ("task",),
    **{section: ("part",) for section in ("scenario", "element", "article", "challenge")},
}

problems = []
doubts = []  # the same of what can be published


def files():
    """What the others refer to comes first, then the scenarios by their numbers."""

    def order(path):
        number = re.match(r"\d+", path.name)
        return path.name not in ("cast.md", "stage.md"), int(number[0]) if number else 999, path.name

    return sorted((f for f in HERE.glob("*.md") if not f.name.startswith(".")), key=order)


def misnamed():
    """Texts that aren't read, since their names end with something else."""
    texts = ("", ".txt", ".md", ".markdown", ".docx", ".odt", ".rtf")
    found = [f for f in HERE.iterdir() if f.is_file() and (f.suffix.lower() in texts or " " in f.suffix)]  # “6. Lunch”
    return [f for f in found if f.suffix != ".md" and not f.name.startswith(".")]


def wrong(section, place, text, problems=problems):
    """`place` is a row, or the name of a fact; without one the heading is meant. One cell too many makes nonsense of all others,
    so that of such a row nothing else is said."""
    is_row = isinstance(place, dict)
    if is_row and place["_broken"]:
        return
    problem = (section["file"], place["_line"] if is_row else section["lines"].get(place, section["line"]), text)
    if problem not in problems:
        problems.append(problem)


def guess(name, known):
    """The end of a message about a name that nobody knows."""
    lower = {k.lower(): k for k in sorted(known)}
    close = [k for k in lower if name and f"-{k}".endswith(f"-{name.lower()}")] or difflib.get_close_matches(name.lower(), lower, 1, 0.6)
    return f" Did you mean “{lower[min(close, key=len)]}”?" if close else ""


def typeset(text, language):
    """Keyboards have ', ´ and ", books have ’ and “…” or «…»."""
    opening, closing = QUOTES[language]
    text = re.sub(r"(?<=\w)['‘´`]", "’", text.replace("...", "…"))
    return re.sub(r'(?<![="])"', closing, re.sub(r'(^|[\s(*])"(?=\S)', rf"\1{opening}", text))


def written(row):
    """{column: text} of what is published. Where a language has none yet, the app shows the first one, which therefore always has some."""
    return {short: row[short] for short in LANGUAGES if short not in row.get("_unwritten", ()) or short == next(iter(LANGUAGES))}


class Reader:
    def __init__(self, path):
        self.file, self.sections, self.line = path.name, [], 0
        self.columns = self.expects_rule = self.is_broken = self.misspelt = None
        data = path.read_bytes()
        try:
            text = data.decode("utf-8-sig")
        except UnicodeDecodeError as problem:
            self.line = data[: problem.start].count(b"\n") + 1
            self.wrong("this letter can't be read. Save the file as UTF-8.")
            text = data.decode("cp1252", "replace")
        if not text.strip():
            self.line = 1
            self.wrong("this file is empty. Bring back what stood here, or delete it.")
        for self.line, line in enumerate(text.split("\n"), 1):
            self.read(self.with_bars(line).rstrip().expandtabs(1))
        for section in self.sections:
            self.finish(section)

    def wrong(self, text):
        problems.append((self.file, self.line, text))

    def with_bars(self, line):
        """Spreadsheets divide the cells of a row with tabs."""
        if line.count("\t") < 2 or not re.match(r"\s*[^\s|#-][^|]*\t\s*\S", line):  # a list in a remark has one
            return line
        self.wrong("this row comes from a spreadsheet: write a | in place of each tab, one before the row, and one behind it.")
        return "|" + line.replace("\t", "|") + "|"

    def read(self, line):
        if self.misspelt and line.strip():
            if re.match(r"\s*(\||- [\w-]+:)", line):  # else it is the headline of what follows, such as “Dialogues”
                problems.append(self.misspelt)
            self.misspelt = None
        if line.lstrip().startswith("|"):
            return self.table(line.strip())
        if self.columns and "|" in line:
            return self.wrong("a row of a table begins with |.")
        if self.columns and self.expects_rule:
            self.wrong("the first row of a table names its columns, the second one is |---|---|, with as many parts.")
        self.columns = None
        head = re.match(r"\s*(#+)\s*(\S+) ?(\S*) ?(.*)", line)
        if head:
            self.sections.append(
                dict(
                    kind=head[2].lower(),
                    id=head[3],
                    name=head[4].strip(),
                    level=len(head[1]),
                    facts={},
                    lines={},  # of the facts
                    rows=[],
                    file=self.file,
                    line=self.line,
                )
            )
            return self.heading(self.sections[-1])
        section = self.sections[-1] if self.sections else None
        if section and SECTIONS.get(section["kind"], (0, 0))[1] and re.match(r"\s*([-*]|\w+\s*:)", line):
            self.fact(section, line)

    def heading(self, section):
        kind = section["kind"]
        if kind not in SECTIONS:
            close = difflib.get_close_matches(kind, SECTIONS, 1, 0.8)
            if close:
                self.misspelt = self.file, self.line, f"nothing is read below “{kind.title()}”. Did you mean “{close[0].title()}”?"
            return
        pattern, form = SECTIONS[kind][0]
        if not re.fullmatch(pattern, section["id"]) or kind in TITLED and not section["name"]:
            self.wrong(f"after “{kind.title()}” comes {form}, then the title.")
            if kind == "dialogue":
                section["id"] = section["id"].removeprefix("D")  # as steps write it

    def fact(self, section, line):
        fact = re.match(r"\s*- ([\w-]+): *(.*)", line)
        if not fact:
            return self.wrong("a fact is written like “- max: 100”, with both blanks.")
        name, value = fact.groups()
        known = {k.rstrip("?"): form for k, form in SECTIONS[section["kind"]][1].items()}
        if name not in known:
            return self.wrong(f"“{name}” is no fact of “{section['kind'].title()}”.{guess(name, known)} There are {', '.join(known)}.")
        if name in section["facts"]:
            return self.wrong(f"“{name}” is there twice.")
        section["facts"][name], section["lines"][name] = value, self.line
        if not re.fullmatch(known[name][0], value):
            section["facts"][name] = ""
            self.wrong(f"“{name}” must be {known[name][1]}, not “{value}”.")

    def finish(self, section):
        self.line = section["line"]
        for name in SECTIONS.get(section["kind"], (0, {}))[1]:
            if not name.endswith("?") and name not in section["facts"]:
                section["facts"][name] = ""
                self.wrong(f"“- {name}: …” is missing below this heading.")

    def table(self, line):
        if not self.sections:
            return self.wrong("a table needs a heading above it.")
        if not line.endswith("|") or len(line) < 2:
            self.wrong("a row of a table ends with |.")
            line += " |"
        cells = [c.strip() for c in line[1:-1].split("|")]
        if self.columns is None:
            return self.head(cells)
        is_rule = bool(re.fullmatch(r"[-: |]*-[-: |]*", line)) and "---" in line
        if self.expects_rule:
            self.expects_rule = False
            if is_rule and len(cells) == len(self.columns):
                return None
            self.wrong("the second row of a table is |---|---|, with as many parts as the first one.")
        if not is_rule:
            self.row(cells)

    def head(self, columns):
        self.columns, self.expects_rule, self.is_broken = columns, True, False
        kind = columns[0]
        section = self.sections[-1]["kind"]
        if kind not in (*TABLES, *LISTS):
            self.is_broken, self.expects_rule = True, False
            return self.wrong(
                f"a table that begins with “{kind}” isn't known."
                + (guess(kind, [*TABLES, *LISTS]) or " A blank line in the middle of a table cuts it in two, and so does one without |.")
            )
        if kind not in BELONGS.get(section, (kind,)):
            self.is_broken = True
            return self.wrong(f"below “{section.title()}” stands a table of “{BELONGS[section][0]}”. This one needs a heading of its own.")
        if kind in LISTS:
            return
        homes = [home for home, tables in BELONGS.items() if kind in tables]
        if homes and section not in homes:
            self.wrong(f"a table of “{kind}” belongs below a heading “{homes[0].title()} …”.")
        known = [kind, *(c.rstrip("?") for c in TABLES[kind])]
        for column in columns:
            if column not in known:
                self.is_broken = True
                self.wrong(f"“{column}” is no column of this table." + guess(column, known))
        for column in TABLES[kind]:
            if not column.endswith("?") and column not in columns:
                self.is_broken = True
                self.wrong(f"this table needs a column “{column}”.")

    def row(self, cells):
        kind = self.columns[0]
        row = dict({c.rstrip("?"): "" for c in TABLES.get(kind, ())}, **dict(zip(self.columns, cells)), _kind=kind, _line=self.line)
        row.setdefault(kind, "")
        row.update({short: typeset(row[short], short) for short in TEXT if short in row})
        row.update({c: re.sub(r"(?<!\S)–(?=[\d.])", MINUS, row[c]) for c in self.columns if c not in TEXT and c in row})  # as text programs write it
        if "values" in row:
            row["values"] = re.sub(r"(^|;)( *\w+) *= *", r"\1\2=", row["values"])
        row["_unwritten"] = [short for short in TEXT if short in row and not row[short] and any(row.get(other) for other in TEXT)]
        row.update({short: next(row[other] for other in TEXT if row.get(other)) for short in row["_unwritten"]})  # until somebody writes them
        row["_broken"] = self.is_broken
        if len(cells) != len(self.columns):
            self.wrong(f"this row has {len(cells)} cells, the table {len(self.columns)} columns. Look for a | too few or too many.")
            row["_broken"] = True
        if kind in BELONGS.get(self.sections[-1]["kind"], (*TABLES, *LISTS)):
            self.sections[-1]["rows"].append(row)
        for column, (pattern, form) in ({kind: NAMES} | TABLES[kind] if kind in TABLES else {}).items():
            column = column.rstrip("?")
            if not row["_broken"] and not re.fullmatch(pattern, row[column]):
                self.wrong(f"“{column}” must be {form}, not “{row[column]}”." if row[column] else f"“{column}” is empty.")
                row["_broken"] = True


def read(path):
    """A list of sections: {kind, id, name, level, facts: {key: text}, rows: [{column: text}]}; the first column's name tells what a row is."""
    return Reader(path).sections
