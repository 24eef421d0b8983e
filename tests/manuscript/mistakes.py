#!/usr/bin/env python3
"""Publishes the demo's manuscript with one more scenario, `lunch.md`, and then with one mistake after the other in it."""
import contextlib
import io
import json
import pathlib
import re
import shutil
import subprocess
import sys
import tempfile
import unittest
from unittest import mock

HERE = pathlib.Path(__file__).parent
ROOT = HERE.parents[1]
LUNCH = (HERE / "lunch.md").read_text(encoding="utf-8")
NEW = "9-lunch.md"

# What stands there, what an author writes instead, what is said about it; and the line that is named when it is another one.
MISTAKES = [
    # Flows
    ("| Staff |", "| Staf |", "there is no node “Staf”. Did you mean “Staff”?"),
    ("Location=TillStaff", "Lokation=TillStaff", "“Staff” has no “Lokation”. Did you mean “Location”?"),
    ("Location=TillStaff", "Location=TilStaff", "there is no place “TilStaff”. Did you mean “TillStaff”?"),
    ("Location=TillStaff", "Location TillStaff", "isn't written like “Location=Street; Speed=1”"),
    ("role-mia; Location=TillStaff", "role-mia, Location=TillStaff", "isn't written like “Location=Street; Speed=1”"),
    ("Character=role-mia; ", "", "“Staff” needs “Character=…”"),
    ("Character=role-mia", "Character=role-mie", "there is no role “role-mie”. Did you mean “role-mia”?"),
    ("Character=@ruth", "Character=@ken", "nobody is there as “@ken” by then"),
    ("Character=@ruth", "Character=ruth", "is written with @"),
    ("Seconds=2", "Seconds=two", "“Seconds” must be a number in digits"),
    ("SpawnAllAtStart=true", "SpawnAllAtStart=yes", "must be true or false"),
    ("Camera=PlayerCamera", "Camera=LearnerCamera", "there is no camera “LearnerCamera”. Did you mean “PlayerCamera”?"),
    ("AI=kernel-stroller", "AI=kernel-walker", "there is no behaviour “kernel-walker”"),
    ("Text=goal_lunch", "Text=goal_lonch", "there is no key “goal_lonch”. Did you mean “goal_lunch”?"),
    ("TaskIdentifier=lunch-box", "TaskIdentifier=lunchbox", "there is no task “lunchbox”. Did you mean “lunch-box”?"),
    ("Dialogue=D61", "Dialogue=D16", "there is no dialogue “16”"),
    ("Name=RuthComes", "Name=RuthCome", "there is no chain “RuthCome”. Did you mean “RuthComes”?"),
    (
        "CompletionCount=1; ListenForMinigames=false; ListenForDialogues=true",
        "CompletionCount=2; ListenForMinigames=true; ListenForDialogues=false",
        "“mia” counts to 2, but only 1 of the elements of quizzes can come before this step",
        "| 11 | OnObj",
    ),
    ("| 12 | Wait | Seconds=2 |", "| 12 | OnObjectiveIncremented | Identifier=mia |", "“mia” is reached by then, so that nothing waits here"),
    ("| Identifier=mia |", "| Identifier=mai |", "no step adds the objective “mai”, so this one waits for ever"),
    (  # what only some have to do is waited for by all
        "| 7 | StartSpawner | TaskIdentifier=lunch-box; SpawnAllAtStart=true; MaxTaskCount=0; OnClickedScoreDefinition=Floor.Tidy | |",
        "| 7 | If | Condition=$currentlanguage = english; Then=Box | |\n| 14 | RaiseEvent | Name=Lunch | |\n\n"
        "### Chain Box\n\n| step | node | values |\n|---|---|---|\n"
        "| 1 | StartSpawner | TaskIdentifier=lunch-box; SpawnAllAtStart=true; MaxTaskCount=0; OnClickedScoreDefinition=Floor.Tidy |\n"
        "| 2 | RaiseEvent | Name=Lunch |\n\n### Chain Lunch\n\n| step | node | values | note |\n|---|---|---|---|\n"
        "| 20 | AddObjective | Identifier=lunch-box; Text=goal_lunch; CompletionCount=1; ListenForMinigames=false; ListenForDialogues=false | |\n"
        "| 21 | OnObjectiveCompleted | Identifier=lunch-box | |",
        "“lunch-box” is put there only for some (If), and everybody else would wait here for ever",
        "| 21 |",
    ),
    ("| 13 | EndOfFlow | | |\n", "", "the scenario would never end", "### Chain start"),
    ("| 4 | HideLoadingScreen | | |\n", "", "nobody would see anything", "### Chain start"),
    ("### Chain start", "### Chain begin", "the flow is missing", "# Scenario lunch"),
    ("| 12 | Wait |", "| 11 | Wait |", "there is a step 11 already"),
    ("| 5 | ModuleIntroPopup |", "| 5 | FadeOut |", "the screen is still covered. “FadeIn”", "| 11 | OnObj"),
    (
        "| 4 | HideLoadingScreen | | |\n| 5 | ModuleIntroPopup | | |",
        "| 4 | ModuleIntroPopup | | |\n| 5 | HideLoadingScreen | | |",
        "the screen is still covered",
    ),
    ("| OnObjectiveCompleted | Identifier=mia |", "| WaitForDialogueEnd | Dialogue=D11 |", "so this one waits for ever"),
    (
        "| 4 | HideLoadingScreen | | |",
        "| 4 | HideLoadingScreen | | |\n| 44 | WaitForDialogueEnd | Dialogue=D61 | |",
        "D61 comes only after this step",
        "| 44 |",
    ),
    (
        "| 9 | Offer | Character=@mia; Dialogue=D61 | |",
        "| 9 | PlayDialogue | Character=@mia; Dialogue=D61 | |\n| 99 | WaitForDialogueEnd | Dialogue=D61 | |",
        "PlayDialogue goes on when D61 is over, so this step would wait for ever",
        "| 99 |",
    ),
    ("| 12 | Wait | Seconds=2 |", "| 12 | If | Condition=$hungry >= 3; Then=RuthComes |", "there is no variable “hungry”"),
    (
        "| 12 | Wait | Seconds=2 |",
        "| 12 | StartMinigameSpawner | MinigameContainer=quiz-regulars; SpawnAllAtStart=true |",
        "has no question that a place can ask",
    ),
    (
        "| 12 | Wait | Seconds=2 |",
        "| 12 | If | Condition=$currentlanguage > 3; Then=RuthComes |",
        "“>” can't be used with “currentlanguage”, which is a text",
    ),
    ("| 12 | Wait | Seconds=2 |", "| 12 | SetVariable | Variable=currentlanguage |", "“SetVariable” needs “Value=…”"),
    ("| 12 | Wait | Seconds=2 |", "| 12 | If | Condition=$currentlanguage == english; Then=RuthComes |", "write one “=”, not two"),
    ("Name=RuthComes", "Name=Ruth comes", "the name of a chain is one word"),
    ("| 12 | Wait | Seconds=2 |", "| 12 | Staff | Character=role-ruth; Location=Door |", "Ruth still strolls about for who hasn't greeted them"),
    (
        "| 12 | Wait | Seconds=2 |",
        "| 12 | If | Condition=currentlanguage = english; Then=RuthComes |",
        "A variable is written “$currentlanguage = english”",
    ),
    (
        "| 12 | Wait | Seconds=2 |",
        "| 12 | If | Condition=playertag=miaeats; Then=RuthComes |",
        "a run that comes here never ends",
        "| 2 | WalkCharacter",
    ),
    (
        "| 11 | OnObjectiveCompleted | Identifier=mia | |\n",
        "",
        "the scenario ends before the learner can have D61. A step “WaitForDialogueEnd | Dialogue=D61” must come before this one.",
        "| 13 | EndOfFlow",
    ),
    (
        "| 11 | OnObjectiveCompleted | Identifier=mia |",
        "| 99 | DestroyCharacter | Character=@mia | |\n| 11 | WaitForDialogueEnd | Dialogue=D61 |",
        "@mia is gone before the learner can have D61",
    ),
    (
        "| 4 | HideLoadingScreen | | |",
        "| 4 | HideLoadingScreen | | |\n| 44 | OnObjectiveCompleted | Identifier=mia | |",
        "“mia” is added only after this step",
        "| 44 |",
    ),
    ("CompletionCount=1", "CompletionCount=0", "a goal counts to 1 at least"),
    ("| 12 | Wait | Seconds=2 |", "| 12 | If | Condition=playertag=miaeat; Then=RuthComes |", "nobody ever gets the tag “miaeat”"),
    ("| 12 | Wait | Seconds=2 |", "| 12 | StopSpawner | InstanceID=@box |", "nothing was started as “@box” by then"),
    ("| 12 | Wait | Seconds=2 |", "| 12 | PlayVideo | ResourceId=lift_create |", "there is no video “lift_create”. Did you mean “lift_crate”?"),
    (
        "| 2 | WalkCharacter | Character=@ruth; Location=Bread; Speed=1.2 |",
        "| 2 | ShowLoadingScreen | Color=#000000 |",
        "the screen stays covered: a step “HideLoadingScreen” must follow",
    ),
    ("Dialogue=D61", "Dialogue=61", "a dialogue is written with a D, such as D61"),
    ("TaskIdentifier=lunch-box", "TaskIdentifier=rush-mess", "no step puts this there", "| lunch-box |"),
    ("| lunch-box | Aisle | −1.10 ", "| lunch-box | Aisle | −11.10 ", "lies outside the shop"),
    (
        "| 8 | AddObjective |",
        "| 44 | AddObjective | Identifier=lunch-box; Text=goal_lunch; CompletionCount=2; ListenForMinigames=false; ListenForDialogues=false | |\n"
        "| 8 | AddObjective |",
        "there are only 1 of “lunch-box”",
    ),
    ("| 1 | Guest |", "| 4 | RaiseEvent | Name=RuthComes | |\n| 1 | Guest |", "this begins its own chain anew"),
    ("### Chain RuthComes", "### Chain tick", "“tick” happens in each frame", "| 1 | Guest"),
    ("| 9 | Offer |", "| 8 | DestroyCharacter | Character=@mia | |\n| 9 | Offer |", "nobody is there as “@mia” by then", "| 9 | Offer"),
    ("Camera=PlayerCamera", "Camera=Till", "the learner still sees “Till”", "| 11 | OnObj"),
    ("SpawnAllAtStart=true; ", "", "there again at once"),
    ("; OnClickedScoreDefinition=Floor.Tidy", "", "write OnClickedScoreDefinition=Floor.Tidy"),
    ("ListenForDialogues=true", "ListenForDialogues=false", "nothing counts towards this goal"),
    ("CompletionCount=1", "CompletionCount=2", "only 1 of the talks can come after it"),
    (
        "| 9 | Offer | Character=@mia; Dialogue=D61 | |\n| 10 | RaiseEvent | Name=RuthComes | |\n| 11 | OnObjectiveCompleted | Identifier=mia | |",
        "| 10 | RaiseEvent | Name=RuthComes | |\n| 11 | OnObjectiveCompleted | Identifier=mia | |\n| 14 | Offer | Character=@mia; Dialogue=D61 | |",
        "the talks that “mia” counts come only after this step",
        "| 11 | OnObj",
    ),
    ("Seconds=2", "Seconds=2000", "“Seconds” must be a number in digits below 100"),
    ("−1.10 −1.60 15", "", "where does it lie?"),
    ("−1.10 −1.60 15", "2.60 1.10 15", "Mia stands here, so that a tap on this reaches Mia"),
    ("−1.10 −1.60 15", "−1.10 −1.60 15 4", "nobody reaches a height of 4 m"),
    ("| 12 | Wait | Seconds=2 |", "| 12 | Call | Object=shop-dor; Method=TwoStateObject.MoveToActiveState |", "Did you mean “shop-door”?"),
    (
        "| 12 | Wait | Seconds=2 |",
        "| 12 | Call | Object=shop-door; Method=TwoStateObject.MoveToActive |",
        "“TwoStateObject” has no “MoveToActive”. Did you mean “MoveToActiveState”?",
    ),
    ("| 12 | Wait | Seconds=2 |", "| 12 | WaitForDialogueEnd | Dialogue=D61 |", "D61 is over by then"),
    (
        "ListenForMinigames=false; ListenForDialogues=true | |\n| 9 | Offer | Character=@mia; Dialogue=D61 | |",
        "ListenForMinigames=true; ListenForDialogues=false | |",
        "counts quizzes (ListenForMinigames), and none comes before",
        "| 11 | OnObj",
    ),
    ("| 12 | Wait | Seconds=2 |", "| 12 | EnableSceneObject | Name=WetSing |", "there is no object “WetSing”. Did you mean “WetSign”?"),
    ("| 12 | Wait | Seconds=2 |", "| 12 | If | Condition=playertag=miaeats |", "“If” needs “Then=…”"),
    (
        "| 5 | ModuleIntroPopup | |",
        "| 5 | If | Condition=playertag=miaeats; Then=RuthComes |",
        "nobody has the tag “miaeats” by then: dialogue 61 gives it, and comes only after this step",
    ),
    ("| 5 | ModuleIntroPopup | |", "| 5 | SetPlayerMovement | Allowed=false |", "the learner can't move", "| 11 | OnObj"),
    (
        "| 1 | Staff |",
        "| 0 | Staff | Character=role-mia; Location=TillStaff | |\n| 1 | Staff |",
        "Mia is there already, and can't come twice",
        "| 1 | Staff",
    ),
    (
        "| 1 | Staff |",
        "| 0 | Staff | Character=role-grace; Location=TillStaff | |\n| 1 | Staff |",
        "Grace and Mia would stand inside of each other. Give Mia another place",
        "| 1 | Staff",
    ),
    ("Location=MiddleTill", "Location=TillStaff", "Mia and the learner would stand inside of each other"),
    ("| 12 | Wait | Seconds=2 |", "| 12 | TeleportPlayer | Location=TillStaff |", "Mia and the learner would stand inside of each other"),
    ("| 12 | Wait | Seconds=2 |", "| 12 | Staff | Character=role-ken; Location=TillStaff |", "Mia and Ken would stand inside of each other"),
    (
        "| 3 | SwitchCamera | Camera=PlayerCamera |",
        "| 3 | Staff | Character=role-ken; Location=Middle |",
        "the learner and Ken would stand inside of each other",
    ),
    (
        "| 9 | Offer | Character=@mia; Dialogue=D61 | |",
        "| 9 | Asks | Talk=D61 | |\n\n### Macro Asks\n\n| step | node | values |\n|---|---|---|\n| 1 | PlayDialogue | Dialogue=$Talk |",
        "write Dialogue=$Dialogue",
        "| 1 | PlayDialogue",
    ),
    # Dialogues
    ("- cast: Mia", "- cast: Mia Ken", "Ken speaks in dialogue 61, but never comes", "| 9 | Offer"),
    ("- cast: Mia", "- cast: Mia Grace", "whom does Mia turn to? Where several people talk", "| 1 | Mia |"),
    ("- cast: Mia", "- cast: Maia", "there is nobody called “Maia”. Did you mean “Mia”?"),
    ("| 1 | Mia |", "| 1 | Ruth |", "Ruth isn't in the cast of this dialogue"),
    ("| 2 | you |", "| 2 | yuo |", "Did you mean “you”?"),
    ("| 4 | Team.Together", "| 44 | Team.Together", "the next node is 44, which doesn't exist"),
    ("| 4 | Team.Together", "| | Team.Together", "what comes next?"),
    ("| 4 | Team.Together", "| 4 | Team.Togther", "there is no score “Team.Togther”. Did you mean “Team.Together”?"),
    ("| 4 | Team.Together", "| 4 | ", "a choice needs a score"),
    ("| 4 | Team.Together", "| 1 | Team.Together", "go round in a circle", "| 1 | Mia | I"),
    ("| 2 3 | | mood", "| 2 3 end | | mood", "“end” stands alone"),
    ("mood=Friendly", "mood=Friendly mood=Sad", "a line has one “mood=…” at most"),
    ("PlayContainer:quiz-lunch", "", "a line of “quiz” needs the tag “PlayContainer:quiz-name”"),
    ("| 3 | you |", "| 2 | you |", "there is a node 2 already"),
    ("So could I.", "So could I [laughs].", "what stands in [brackets] is never shown"),
    ("- start: 1", "- start: 0", "it starts with node 0"),
    ("mood=Friendly", "mood=Freindly", "there is no mood “Freindly”. Did you mean “Friendly”?"),
    ("mood=Friendly", "Friendly", "“Friendly” is no cue"),
    ("move=Talk1", "move=Dance", "there is no move “Dance”"),
    ("icon=Hand", "icon=Chat", "there is no icon “Chat”. There are Hand, Arrow, Phone, Info, Leave."),
    ("quick_decision:8", "quick_desicion:8", "there is no tag “quick_desicion”. Did you mean “quick_decision”?"),
    ("quick_decision:8", "quick_decision:0", "must be a whole number in digits, at least 1"),
    ("walkto:Mia,Bread", "walkto:Mia", "this tag is written “walkto:person,place”"),
    ("walkto:Mia,Bread", "walkto:Mia,Bred", "there is no place “Bred”. Did you mean “Bread”?"),
    ("walkto:Mia,Bread", "walkto:Ken,Bread", "Ken never comes in this scenario"),
    ("walkto:Mia,Bread", "enableclothing:Mia.Thermoz", "there is no thing “Mia.Thermoz”. Did you mean “Mia.Thermos”?"),
    ("walkto:Mia,Bread", "enableclothing:Ken.Kettle", "Ken never comes in this scenario"),
    ("PlayContainer:quiz-lunch", "PlayContainer:quiz-lunsj", "there is no container “quiz-lunsj”"),
    ("PlayContainer:quiz-lunch", "PlayContainer:quiz-people", "“quiz-people” has a dialogue, which can't begin within this one"),
    ("| playertag=miaeats", "| playertag=miaeatz", "nobody ever gets the tag “miaeatz”"),
    ("| playertag=miaeats", "| Mia eats", "“Mia eats” can't be asked"),
    ("| playertag!=miaeats", "| mood=negative", "nothing comes next while none of these holds: “playertag=miaeats”, “mood=negative”.", "| 5 | you"),
    ("| playertag!=miaeats", "| ", "Only choices may, others need an “if”", "| 7 | Mia"),
    ("| 6 | Nobody eats", "| 66 | Nobody eats", "a tip for node 66, which doesn't exist"),
    ("| 6 | Nobody eats", "| 7 | Nobody eats", "a tip is shown with a choice"),
    ("| 2 3 | | mood", "| 2 3 3 | | mood", "a node stands twice"),
    ("mood=Friendly move=Talk1 | |", "mood=Friendly move=Talk1 | fadeout |", "“fadein” must follow in this talk"),
    ("mood=Friendly move=Talk1 | |", "mood=Friendly move=Talk1 | pause |", "nothing lets the talk go on after “pause”"),
    ("mood=Friendly move=Talk1 | |", "mood=Friendly move=Talk1 | despawn:Mia |", "Mia speaks later on, and is gone by then"),
    ("mood=Friendly move=Talk1 | |", "mood=Friendly move=Talk1 | light:warm |", "only talks of quizzes have a stage of their own"),
    ("4 | Dialog.Neutral", "4 | Dialog.Friendly", "only this one has points of “Service”", "| 3 | you"),
    ("- start: 1", "- start:", "“start” must be filled in"),
    ("## Dialogue 61", "## Dialogue 11", "there is a dialogue “11” already: 1-first-day.md:"),
    ("| name | Lunch with Mia |", "| name | First day |", "there is a scenario called “First day” already: 1-first-day.md:"),
    ("| lunch-box | Aisle |", "| milk | Aisle |", "the tasks “milk” of 5-new-colleague.md would come here, too"),
    (
        "## Tasks\n",
        "## Roles\n\n| role | name | gender | actor | character type |\n|---|---|---|---|---|\n"
        "| role-cook | Ken | Male | petter.glb | Customer |\n\n## Tasks\n",
        "there is a person “Ken” already: stage.md:",
        "| role-cook |",
    ),
    ("## Dialogue 61", "## Dialog 61", "Did you mean “Dialogue”?"),
    # Texts
    ("and “thank you”", "and “thank you", "“ and ” don't come in pairs"),
    ("Thank you!", "<b>Thank you!", "where does <b> end?"),
    ("Thank you!", "**Thank you!**", "<b>bold</b>"),
    ("Thank you!", "🙂", "the app's letters have no “🙂”"),
    ("Eat faster.", "Eat faster, " * 8, "70 fit"),
    ("Mia got an apple.", "Mia got an apple. " * 5, "72 fit"),
    ("| name | Lunch with Mia |", "| name | Lunch with Mia, Ruth, Walter and everybody else |", "40 fit on its card"),
    # Facts and tables
    ("- minutes: 2", "- minutes: 200", "Learners are told 200"),
    ("# Scenario lunch Lunch with Mia", "# Scenario lunch", "then the title"),
    ("- minutes: 2", "- minutes: two", "“minutes” must be a whole number in digits"),
    ("- minutes: 2", "- minutes: 0", "at least 1"),
    ("# Scenario lunch Lunch", "# Scenario Lunch", "after “Scenario” comes a short name of small letters"),
    ("Mia er sulten, og en eske står i veien.", "Mia is hungry, and a box is in the way.", "all languages say the same"),
    ("- minutes: 2", "- minutes: 2\n- max: 90", "Write “- max: 125”", "- max"),
    (
        "- minutes: 2",
        "- minuts: 2",
        "“minuts” is no fact of “Scenario”. Did you mean “minutes”? There are image, minutes, unlock, max, certify, challenges.",
    ),
    ("- minutes: 2", "minutes: 2", "a fact is written like"),
    ("- minutes: 2\n", "", "“- minutes: …” is missing", "# Scenario lunch"),
    ("intro Played", "intro played", "Played, Certified or Perfected"),
    ("intro Played", "Lunch with Mia Played", "nobody can ever unlock this scenario"),
    ("intro Played", "intro Played and rush Played", "A comma means and, a semicolon or."),
    ("intro Played", "first daze Played", "there is no scenario “first daze”. Did you mean “First day”?"),
    ("- challenges: challenge-talk", "- challenges: challenge-walk", "there is no challenge “challenge-walk”"),
    ("- image: c_rush", "- image: c_lunch", "there is no picture “c_lunch”"),
    ("- image: c_rush", "- image: IMG_1.JPG", "saved as pictures/IMG_1.jpg, and called “IMG_1” here"),
    ("| 5 | Mia got lunch, and “thank you”. | Mia fikk lunsj, og «takk». |\n", "", "from 0 to 5", "# Scenario lunch"),
    ("| 3 | you | So could I. |", "| 3 | you | So could I.", "this row has 8 cells, the table 9 columns"),
    ("| 3 | you | So could I. |", "\n| 3 | you | So could I. |", "A blank line in the middle of a table", "| 3 | you |"),
    ("| key | en | nb |\n|---|---|---|\n", "| key | en | nb |\n", "the second row of a table is |---|---|", "| goal_lunch"),
    ("| goal_lunch | Talk", "| | Talk", "“key” is empty"),
    ("| key | en | nb |", "| key | en | no |", "this table needs a column “nb”"),
    ("−1.10 −1.60 15", "−1,10 −1,60 15", "“at” must be x, z and turn in digits"),
    ("−1.10 −1.60 15", "2.35 −3.05 15", "lies inside of FishCounter, where nobody sees it"),
    ("| Box;", "| Bocks;", "there is no thing “Bocks”"),
    # Quizzes
    ("- kind: carousel", "- kind: karousel", "there is no kind “karousel”. Did you mean “carousel”?"),
    ("| answer | yes |", "| answer | ja |", "the value must be yes or no, not “ja”"),
    ("| answer | no | A chair", "| answer | yes | A chair", "no answer is wrong (no)", "### Element lunch"),
    ("| answer | yes |", "| anser | yes |", "“carousel” has no “anser”. Did you mean “answer”?"),
    ("| q_salmon |", "| q_salami |", "there is no picture “q_salami”"),
    ("| q_salmon |", "| |", "this answer needs a picture"),
    (
        "- kind: carousel",
        "- kind: carousel\n- video: lunch",
        "there is no video “lunch”. A new one is saved as ../product/content/Videos/lunch.mp4.",
        "- video",
    ),
    ("| answer | no | A chair", "| question | | A chair", "there is a row “question” already"),
    ("| answer | no | A chair | En stol | q_chair |", "answer\tno\tA chair\tEn stol\tq_chair", "this row comes from a spreadsheet"),
    ("- kind: carousel", "- kind: swipe", "“hint | left”", "### Element lunch"),
    ("### Element lunch-bread", "### Elements", "this quiz has no elements", "## Container"),
    ("- articles: hello", "- articles: helo", "there is no article “helo”. Did you mean “hello”?"),
]


# The same in a flow where Ken comes for a talk that has a goal of its own, and all speak in the end.
GUESTS = """| 21 | AddObjective | Identifier=ken; Text=goal_lunch; CompletionCount=1; ListenForMinigames=false; ListenForDialogues=true | |
| 22 | Staff | Character=role-grace; Location=Welcome | |
| 23 | Guest | Character=role-ken; Location=Fruit; AI=kernel-guest | |
| 24 | Offer | Character=@ken; Dialogue=D62 | |
| 25 | OnObjectiveCompleted | Identifier=ken | |
| 26 | Offer | Character=@mia; Dialogue=D63 | |
| 27 | WaitForDialogueEnd | Dialogue=D63 | |
"""
THEIR_TALKS = """
## Dialogue 62 Ken
- cast: Ken
- start: 1

| node | who | en | nb | next | score | cues | tags | if |
|---|---|---|---|---|---|---|---|---|
| 1 | Ken | Is it lunch? | Er det lunsj? | end | | mood=Happy | | |

## Dialogue 63 All
- cast: Mia Grace
- start: 1 2

| node | who | en | nb | next | score | cues | tags | if |
|---|---|---|---|---|---|---|---|---|
| 1 | Mia | I ate! | Jeg har spist! | 3 | | to=you view=Face | | playertag=miaeats |
| 2 | Mia | Well. | Tja. | 3 | | to=you view=Face | | playertag!=miaeats |
| 3 | Grace | Good. | Bra. | end | | to=Mia view=Face | | |
"""
WITH_GUESTS = LUNCH.replace("| 12 | Wait |", GUESTS + "| 12 | Wait |").replace("- minutes: 2", "- minutes: 2\n- max: 125") + THEIR_TALKS
COUNTING = "Text=goal_lunch; CompletionCount=1; ListenForMinigames=false; ListenForDialogues=true"
ALL_TALK = "### Chain All\n\n| step | node | values |\n|---|---|---|\n| 1 | Offer | Character=@mia; Dialogue=D63 |"
GUESTS_MISTAKES = [
    (
        "| 24 | Offer |",
        "| 20 | PlayDialogue | Character=@ken; Dialogue=D62 | |\n| 24 | Offer |",
        "@ken leaves after D62, and isn't there for D62",
        "| 24 |",
    ),
    (
        "| 26 | Offer | Character=@mia; Dialogue=D63 |",
        "| 26 | Offer | Character=@ken; Dialogue=D62 |",
        "@ken leaves after D62, and isn't there for D62.",
    ),
    (
        "| 24 | Offer | Character=@ken; Dialogue=D62 | |\n| 25 | OnObjectiveCompleted | Identifier=ken | |",
        "| 25 | OnObjectiveCompleted | Identifier=ken | |\n| 24 | Offer | Character=@ken; Dialogue=D62 | |",
        "the talks that “ken” counts come only after this step",
    ),
    ("| 25 | OnObjectiveCompleted | Identifier=ken |", "| 25 | OnObjectiveCompleted | Identifier=mia |", "“mia” is reached by then"),
    ("| 25 | OnObjectiveCompleted | Identifier=ken |", "| 25 | WaitForDialogueEnd | Dialogue=D61 |", "D61 is over by then"),
    ("| 21 | AddObjective | Identifier=ken;", "| 21 | AddObjective | Identifier=mia;", "no step adds the objective “ken”", "| 25 |"),
    (
        "| 22 | Staff |",
        "| 20 | AddObjective | Identifier=ken; Text=goal_lunch; CompletionCount=1; ListenForMinigames=false; ListenForDialogues=true | |\n| 22 | Staff |",
        "there is a goal “ken” already",
    ),
    (
        "| 25 | OnObjectiveCompleted | Identifier=ken |",
        "| 28 | WaitForDialogueEnd | Dialogue=D61 | |\n| 29 | WaitForDialogueEnd | Dialogue=D62 |",
        "learners can have D62 earlier, while step 28 waits",
        "| 29 |",
    ),
    (
        "| 26 | Offer | Character=@mia; Dialogue=D63 |",
        "| 26 | Offer | Character=@mia; Dialogue=D63 | |\n| 28 | Offer | Character=@mia; Dialogue=D61 |",
        "D61 takes its place before the learner can have D63",
        "| 28 |",
    ),
    ("role-ken; Location=Fruit", "role-ken; Location=Street", "@ken is still outside, and isn't there for D62. WalkCharacter", "| 24 |"),
    ("- cast: Mia Grace", "- cast: Mia Grace Ken", "Ken leaves after D62, and would speak unseen in D63.", "| 26 |"),
    (
        "| 26 | Offer |",
        "| 20 | AddObjective | Identifier=lunch-box; Text=goal_lunch; CompletionCount=1; ListenForMinigames=false; ListenForDialogues=false | |\n"
        "| 26 | Offer |",
        "learners can clear “lunch-box” while step 11 waits, and then never reach this goal",
        "| 20 |",
    ),
    (
        "| 25 | OnObjectiveCompleted | Identifier=ken |",
        "| 25 | OnObjectiveCompleted | Identifier=ken | |\n| 30 | Offer | Character=@mia; Dialogue=D63 | |\n| 31 | Wait | Seconds=60 | |\n"
        "| 28 | AddObjective | Identifier=mia; Text=goal_lunch; CompletionCount=1; ListenForMinigames=false; ListenForDialogues=true | |\n"
        "| 29 | OnObjectiveCompleted | Identifier=mia |",
        "learners can have D63 while step 31 waits, and then never reach this goal",
        "| 28 |",
    ),
    (
        "| 26 | Offer |",
        "| 20 | AddObjective | Identifier=quiz; Text=goal_lunch; CompletionCount=1; ListenForMinigames=true; ListenForDialogues=false | |\n| 26 | Offer |",
        "this goal counts quizzes, but none can come after it",
        "| 20 |",
    ),
    (
        "| 26 | Offer | Character=@mia; Dialogue=D63 | |\n| 27 | WaitForDialogueEnd | Dialogue=D63 | |\n| 12 | Wait | Seconds=2 | |\n| 13 | EndOfFlow | | |",
        "| 26 | If | Condition=playertag=miaeats; Then=All | |\n| 27 | WaitForDialogueEnd | Dialogue=D63 | |\n| 13 | EndOfFlow | | |\n\n" + ALL_TALK,
        "D63 comes only for some (If), and everybody else would wait here for ever",
        "| 27 |",
    ),
    (  # also when another chain offers it
        "| 26 | Offer | Character=@mia; Dialogue=D63 | |\n| 27 | WaitForDialogueEnd | Dialogue=D63 | |\n| 12 | Wait | Seconds=2 | |\n| 13 | EndOfFlow | | |",
        "| 30 | RaiseEvent | Name=All | |\n| 31 | Wait | Seconds=60 | |\n| 28 | AddObjective | Identifier=all; " + COUNTING + " | |\n"
        "| 29 | OnObjectiveCompleted | Identifier=all | |\n| 13 | EndOfFlow | | |\n\n" + ALL_TALK,
        "learners can have D63 while step 31 waits, and then never reach this goal",
        "| 28 |",
    ),
    (  # a chain that goes on beside this one ends the scenario
        "| 26 | Offer | Character=@mia; Dialogue=D63 | |\n| 27 | WaitForDialogueEnd | Dialogue=D63 | |\n| 12 | Wait | Seconds=2 | |\n| 13 | EndOfFlow | | |",
        "| 30 | RaiseEvent | Name=Home | |\n| 26 | Offer | Character=@mia; Dialogue=D63 | |\n| 27 | WaitForDialogueEnd | Dialogue=D63 | |\n\n"
        "### Chain Home\n\n| step | node | values |\n|---|---|---|\n| 1 | EndOfFlow | |",
        "nobody has time for D63",
        "| 26 |",
    ),
    ("walkto:Mia,Bread", "despawn:Mia", "@mia is gone for some after D61 (despawn:Mia), who would wait for D63 for ever", "| 26 |"),
    (
        "| 23 | Guest | Character=role-ken; Location=Fruit; AI=kernel-guest | |\n| 24 | Offer | Character=@ken; Dialogue=D62 |",
        "| 23 | Arrive | Character=role-ken; Dialogue=D61; Place=Fruit; AI=kernel-guest |",
        "Ken isn't in the cast of dialogue 61",
    ),
    (
        "| 12 | Wait | Seconds=2 | |\n| 13 | EndOfFlow | | |",
        "| 12 | If | Condition=playertag=miaeats; Then=Eats | |\n| 13 | EndOfFlow | | |\n\n"
        "### Chain Eats\n\n| step | node | values |\n|---|---|---|\n| 1 | Wait | Seconds=2 |\n| 2 | RaiseEvent | Name=Eats |",
        "a run that comes here never ends",
        "| 2 | RaiseEvent | Name=Eats",
    ),
    (  # what waits for a goal does so in a chain that comes instead
        "| 25 | OnObjectiveCompleted | Identifier=ken | |\n| 26 | Offer | Character=@mia; Dialogue=D63 | |\n| 27 | WaitForDialogueEnd | Dialogue=D63 | |\n"
        "| 12 | Wait | Seconds=2 | |\n| 13 | EndOfFlow | | |",
        "| 30 | If | Condition=playertag=miaeats; Then=Waits | |\n| 26 | Offer | Character=@mia; Dialogue=D63 | |\n| 13 | EndOfFlow | | |\n\n"
        "### Chain Waits\n\n| step | node | values |\n|---|---|---|\n| 1 | OnObjectiveCompleted | Identifier=ken |\n| 2 | EndOfFlow | |",
        "the scenario ends before the learner can have D62 and D63",
        "| 13 |",
    ),
    (
        "| 26 | Offer |",
        "| 20 | Guest | Character=role-ken; Location=Fruit; AI=kernel-guest | |\n| 26 | Offer |",
        "Ken leaves after D62, and is still on the way out",
        "| 20 |",
    ),
    (
        "| 26 | Offer |",
        "| 20 | Staff | Character=role-grace; Location=Bread | |\n| 26 | Offer |",
        "Grace is there already, and can't come twice",
        "| 20 |",
    ),
    (
        "| 26 | Offer |",
        "| 20 | WalkCharacter | Character=@grace; Location=Street; Speed=1.2 | |\n| 26 | Offer |",
        "Grace is outside by then (WalkCharacter), and would speak unseen in D63",
        "| 26 |",
    ),
    ("| 25 | OnObjectiveCompleted | Identifier=ken |", "| 25 | Wait | Seconds=60 |", "learners can go on here without D62", "| 26 |"),
    (
        "| 25 | OnObjectiveCompleted | Identifier=ken | |\n",
        "",
        "learners can go on here without D62, and then the scenario ends. A step “WaitForDialogueEnd | Dialogue=D62” must come before this one.",
        "| 26 |",
    ),
    (
        "| 27 | WaitForDialogueEnd | Dialogue=D63 |",
        "| 28 | Wait | Seconds=10 | |\n| 27 | WaitForDialogueEnd | Dialogue=D63 |",
        "learners can have D63 earlier, while step 28 waits",
        "| 27 |",
    ),
    (
        "| 23 | Guest | Character=role-ken; Location=Fruit; AI=kernel-guest | |\n| 24 | Offer | Character=@ken; Dialogue=D62 | |\n"
        "| 25 | OnObjectiveCompleted | Identifier=ken |",
        "| 24 | Arrive | Character=role-ken; Place=Fruit; AI=kernel-guest; Dialogue=D62 | |\n| 23 | DestroyCharacter | Character=@ken | |\n"
        "| 25 | WaitForDialogueEnd | Dialogue=D62 |",
        "@ken is gone before the learner can have D62",
        "| 23 |",
    ),
    (
        "| 26 | Offer |",
        "| 28 | AddObjective | Identifier=lunch-box; Text=goal_lunch; CompletionCount=1; ListenForMinigames=false; ListenForDialogues=false | |\n"
        "| 29 | StopSpawner | InstanceID=@lunch-box; ResetTasks=true | |\n| 30 | OnObjectiveCompleted | Identifier=lunch-box | |\n| 26 | Offer |",
        "“lunch-box” is taken away in step 29 (StopSpawner)",
        "| 30 |",
    ),
    (
        "| 26 | Offer | Character=@mia; Dialogue=D63 | |\n| 27 | WaitForDialogueEnd | Dialogue=D63 | |\n| 12 | Wait | Seconds=2 | |\n| 13 | EndOfFlow | | |",
        "| 26 | RaiseEvent | Name=All | |\n| 13 | EndOfFlow | | |\n\n" + ALL_TALK,
        "the scenario ends before the learner can have D63",
        "| 13 | EndOfFlow",
    ),
    (  # one step towards a goal isn't all of it
        "| 24 | Offer | Character=@ken; Dialogue=D62 | |\n| 25 | OnObjectiveCompleted | Identifier=ken | |\n"
        "| 26 | Offer | Character=@mia; Dialogue=D63 | |\n| 27 | WaitForDialogueEnd | Dialogue=D63 |",
        f"| 28 | AddObjective | Identifier=both; {COUNTING.replace('1', '2')} | |\n| 24 | Offer | Character=@ken; Dialogue=D62 | |\n"
        "| 26 | Offer | Character=@mia; Dialogue=D63 | |\n| 27 | OnObjectiveIncremented | Identifier=both |",
        "and then the scenario ends. A step “OnObjectiveCompleted | Identifier=both” must come before this one.",
        "| 27 |",
    ),
    ("to=Mia view=Face", "to=Mia", "the learner still sees Mia here, since line 1 has a view."),
]
COME_AND_GO = (
    "### Chain {0}\n\n| step | node | values |\n|---|---|---|\n| 1 | Guest | Character=role-{1}; Location=Street; AI=kernel-stroller |\n"
    "| 2 | Wait | Seconds=40 |\n| 3 | DestroyCharacter | Character=@{1} |\n| 4 | Wait | Seconds=9 |\n| 5 | RaiseEvent | Name={0} |\n\n"
)
LATER = "| 5 | SetVariable | Variable=over; Value=$over + 1 |\n| 6 | If | Condition=$over = 2; Then=Home |\n\n"
MACRO = "### Macro {}\n\n| step | node | values |\n|---|---|---|\n| 1 | {} |\n\n### Chain RuthComes"
CHAIN = "### Chain {}\n\n| step | node | values | note |\n|---|---|---|---|\n"
KEN_COMES, GRACE_COMES = GUESTS[: GUESTS.index("| 25 |")], "| 22 | Staff | Character=role-grace; Location=Welcome | |\n"
# What can be written as well.
INNOCENT = [
    [
        (f"| 21 | AddObjective | Identifier=ken; {COUNTING} |", "| 21 | Goal | Name=ken |"),
        ("### Chain RuthComes", MACRO.format("Goal", f"AddObjective | Identifier=$Name; {COUNTING}")),
    ],
    [  # who is on the way in can be waited for, and values stand in any order
        ("Character=role-ken; Location=Fruit; AI=kernel-guest", "AI=kernel-guest; Location = Street; Character = role-ken"),
        ("| 25 | OnObj", "| 28 | ComeIn | Who=@ken | |\n| 25 | OnObj"),
        ("### Chain RuthComes", MACRO.format("ComeIn", "WalkCharacter | Character=$Who; Location=Fruit")),
    ],
    [
        ("| 11 | OnObj", "| 28 | Remember | What=lunch | |\n| 11 | OnObj"),
        ("### Chain RuthComes", MACRO.format("Remember", "AddTagToCharacter | Character=@mia; Tag=$What")),
        (
            "playertag!=miaeats |\n| 3 | Grace",
            "playertag!=miaeats & tag=lunch |\n| 4 | Mia | Oh. | Å. | 3 | | to=you view=Face | | playertag!=miaeats & tag!=lunch |\n| 3 | Grace",
        ),
        ("- start: 1 2", "- start: 1 2 4"),
    ],
    [  # in a place that somebody leaves at the same moment, or has left in a talk
        (
            "| 12 | Wait | Seconds=2 | |",
            "| 12 | FadeOut | | |\n| 32 | TeleportPlayer | Location=Welcome | |\n| 33 | DestroyCharacter | Character=@grace | |\n"
            "| 34 | FadeIn | | |\n| 35 | Staff | Character=role-jonas; Location=TillStaff | |",
        ),
        ("| 3 | Grace | Good. | Bra. | end | | to=Mia view=Face | |", "| 3 | Grace | Good. | Bra. | end | | to=Mia view=Face | walkto:Mia,Bread |"),
    ],
    [  # a talk on the street
        ("| 2 | TeleportPlayer | Location=MiddleTill |", "| 2 | TeleportPlayer | Location=Street2 |"),
        ("Character=role-ken; Location=Fruit", "Character=role-ken; Location=Street"),
    ],
    [("ListenForMinigames=false; ListenForDialogues=true | |\n| 9 |", "ListenForMinigames=true; ListenForDialogues=false | |\n| 9 |")],
    [("| 11 | OnObjectiveCompleted |", "| 11 | OnObjectiveIncremented |")],
    [  # what another chain waits for is reached by then
        ("| 10 | RaiseEvent | Name=RuthComes | |\n", ""),
        ("| 12 | Wait |", "| 28 | RaiseEvent | Name=RuthComes | |\n| 12 | Wait |"),
        ("| 1 | Guest | Character=role-ruth;", "| 3 | OnObjectiveCompleted | Identifier=mia | |\n| 1 | Guest | Character=role-ruth;"),
    ],
    [  # a chain that is still to be written
        ("| 1 | Guest | Character=role-ruth; Location=Street; AI=kernel-stroller | |\n", ""),
        ("| 2 | WalkCharacter | Character=@ruth; Location=Bread; Speed=1.2 | |\n", ""),
    ],
    [  # people who come and go all the time, and somebody who walks to and fro
        ("| 25 | OnObj", "| 28 | RaiseEvent | Name=Walks | |\n| 29 | RaiseEvent | Name=Petter | |\n| 30 | RaiseEvent | Name=Jonas | |\n| 25 | OnObj"),
        (
            "### Chain RuthComes",
            "### Chain Walks\n\n| step | node | values |\n|---|---|---|\n| 1 | WalkCharacter | Character=@grace; Location=Bread |\n"
            "| 2 | WalkCharacter | Character=@grace; Location=Fridge |\n| 3 | RaiseEvent | Name=Walks |\n\n"
            + "".join(COME_AND_GO.format(name, name.lower()) for name in ("Petter", "Jonas"))
            + "### Chain RuthComes",
        ),
    ],
    [  # of two talks side by side, the later one leads on
        (
            "| 25 | OnObjectiveCompleted | Identifier=ken | |\n| 26 | Offer | Character=@mia; Dialogue=D63 | |\n"
            "| 27 | WaitForDialogueEnd | Dialogue=D63 | |\n| 12 | Wait | Seconds=2 | |\n| 13 | EndOfFlow | | |",
            "| 25 | RaiseEvent | Name=Ken | |\n| 26 | RaiseEvent | Name=All | |",
        ),
        (
            "### Chain RuthComes",
            "### Chain Ken\n\n| step | node | values |\n|---|---|---|\n| 1 | WaitForDialogueEnd | Dialogue=D62 |\n" + LATER + ALL_TALK + "\n"
            "| 4 | WaitForDialogueEnd | Dialogue=D63 |\n"
            + LATER
            + "### Chain Home\n\n| step | node | values |\n|---|---|---|\n| 1 | EndOfFlow | |\n\n"
            "## Variables\n\n| variable | value |\n|---|---|\n| over | 0 |\n\n### Chain RuthComes",
        ),
    ],
    [  # a chain that stands before the one that begins it, and a variable of a name that another scenario has, too
        (
            "### Chain start",
            "## Variables\n\n| variable | value |\n|---|---|\n| outside | 1 |\n\n### Chain Nods\n\n| step | node | values |\n|---|---|---|\n"
            "| 1 | RunAnimation | Character=@mia; Animation=Nod |\n\n### Chain start",
        ),
        ("| 10 | Raise", "| 28 | RaiseEvent | Name=Nods | |\n| 10 | Raise"),
    ],
    [  # two of three are enough, also when something else comes between them
        ("Identifier=ken; Text=goal_lunch; CompletionCount=1", "Identifier=ken; Text=goal_lunch; CompletionCount=2"),
        ("| 25 | OnObjectiveCompleted | Identifier=ken |", "| 25 | MessagePopup | Header=goal_lunch; Message=goal_lunch |"),
        (
            "| 27 | WaitForDialogueEnd | Dialogue=D63 |",
            "| 27 | Offer | Character=@grace; Dialogue=D64 | |\n| 28 | OnObjectiveCompleted | Identifier=ken |",
        ),
        ("## Dialogue 63 All", "## " + THEIR_TALKS.split("\n## ")[1].replace("62 Ken", "64 Grace").replace("Ken", "Grace") + "\n## Dialogue 63 All"),
    ],
    [  # two of three are enough
        ("Identifier=ken; Text=goal_lunch; CompletionCount=1", "Identifier=ken; Text=goal_lunch; CompletionCount=2"),
        ("| 25 | OnObjectiveCompleted | Identifier=ken | |\n", ""),
        (
            "| 27 | WaitForDialogueEnd | Dialogue=D63 |",
            "| 27 | Offer | Character=@grace; Dialogue=D64 | |\n| 25 | OnObjectiveCompleted | Identifier=ken |",
        ),
        ("## Dialogue 63 All", "## " + THEIR_TALKS.split("\n## ")[1].replace("62 Ken", "64 Grace").replace("Ken", "Grace") + "\n## Dialogue 63 All"),
    ],
    [
        ("Identifier=ken; Text=goal_lunch; CompletionCount=1", "Identifier=ken; Text=goal_lunch; CompletionCount=2"),
        ("| 25 | OnObjectiveCompleted | Identifier=ken | |\n", "| 25 | If | Condition=playertag=miaeats; Then=All | |\n"),
        ("| 27 | WaitForDialogueEnd | Dialogue=D63 |", "| 27 | RaiseEvent | Name=Home |"),
        ("| 12 | Wait | Seconds=2 | |\n| 13 | EndOfFlow | | |\n", ""),
        (
            "### Chain RuthComes",
            ALL_TALK + "\n| 2 | RaiseEvent | Name=Home |\n\n### Chain Home\n\n| step | node | values |\n|---|---|---|\n"
            "| 1 | OnObjectiveCompleted | Identifier=ken |\n| 2 | EndOfFlow | |\n\n### Chain RuthComes",
        ),
    ],
    [
        ("| 26 | Offer | Character=@mia; Dialogue=D63 |", "| 26 | RaiseEvent | Name=All |"),
        ("### Chain RuthComes", ALL_TALK + "\n\n### Chain RuthComes"),
    ],
    [  # only some have a goal, for which others don't wait
        (KEN_COMES, "| 28 | If | Condition=playertag=miaeats; Then=Ken | |\n| 29 | RaiseEvent | Name=Rest | |\n\n" + CHAIN.format("Rest")),
        ("| 26 | Offer |", GRACE_COMES + "| 26 | Offer |"),
        (
            "### Chain RuthComes",
            CHAIN.format("Ken") + KEN_COMES.replace(GRACE_COMES, "") + "| 22 | RaiseEvent | Name=Rest | |\n\n### Chain RuthComes",
        ),
    ],
    [  # who has sent somebody away is led past their next talk
        ("walkto:Mia,Bread", "despawn:Mia addplayertag:gone"),
        ("| 26 | Offer |", "| 28 | If | Condition=playertag=gone; Then=Home | |\n| 26 | Offer |"),
        ("### Chain RuthComes", "### Chain Home\n\n| step | node | values |\n|---|---|---|\n| 1 | EndOfFlow | |\n\n### Chain RuthComes"),
        ("- start: 1 2", "- start: 2"),
        ("| 1 | Mia | I ate! | Jeg har spist! | 3 | | to=you view=Face | | playertag=miaeats |\n", ""),
        ("to=you view=Face | | playertag!=miaeats |", "to=you view=Face | | |"),
    ],
    [  # who has had the second talk has had the first one, too
        (f"| 21 | AddObjective | Identifier=ken; {COUNTING} | |\n", ""),
        ("| 25 | OnObjectiveCompleted | Identifier=ken | |\n| 26 | Offer | Character=@mia; Dialogue=D63 |", "| 26 | RaiseEvent | Name=All |"),
        ("### Chain RuthComes", ALL_TALK.replace("| 1 |", "| 1 | WaitForDialogueEnd | Dialogue=D62 |\n| 2 |") + "\n\n### Chain RuthComes"),
    ],
    [("| 25 | OnObjectiveCompleted | Identifier=ken |", "| 25 | WaitForDialogueEnd | Dialogue=D62 |")],
    [("Guest | Character=role-ken; Location=Fruit; AI=kernel-guest", "Staff | Character=role-ken; Location=Fruit"), ("Mia Grace", "Mia Grace Ken")],
    [
        ("| 26 | Offer |", "| 19 | Wait | Seconds=30 | |\n| 20 | Guest | Character=role-ken; Location=Fruit; AI=kernel-guest | |\n| 26 | Offer |"),
        ("Mia Grace", "Mia Grace Ken"),
    ],
    [("| 2 | Mia | Well. | Tja. | 3 | | to=you view=Face", "| 2 | Mia | Well. | Tja. | 3 | | to=you")],
    [
        (
            "| 24 | Offer | Character=@ken; Dialogue=D62 | |\n| 25 | OnObjectiveCompleted | Identifier=ken |",
            "| 24 | Asks | Character=@ken; Dialogue=D62 |",
        ),
        (
            "### Chain RuthComes",
            "### Macro Asks\n\n| step | node | values |\n|---|---|---|\n| 1 | Offer | Character=$Character; Dialogue=$Dialogue |\n"
            "| 2 | WaitForDialogueEnd | Dialogue=$Dialogue |\n\n### Chain RuthComes",
        ),
    ],
    [
        ("| 12 | Wait | Seconds=2 | |\n| 13 | EndOfFlow | | |", "| 12 | FadeOut | | |\n| 13 | RaiseEvent | Name=Home | |"),
        (
            "### Chain RuthComes",
            "### Chain Home\n\n| step | node | values |\n|---|---|---|\n| 1 | FadeIn | |\n| 2 | EndOfFlow | |\n\n### Chain RuthComes",
        ),
    ],
    [
        ("| 25 | OnObj", "| 28 | If | Condition=playertag=miaeats; Then=Home | |\n| 25 | OnObj"),
        ("### Chain RuthComes", "### Chain Home\n\n| step | node | values |\n|---|---|---|\n| 1 | EndOfFlow | |\n\n### Chain RuthComes"),
    ],
]

# The same for elements of other kinds, of which each is tried by itself.
CODE = """### Element lunch-code
- kind: code

| part | value | en | nb | picture |
|---|---|---|---|---|
| question | | What does lunch cost? | Hva koster lunsjen? | |
| answer | | 24 | 24 | |
"""
BLANKS = """### Element lunch-blanks
- kind: blanks

| part | value | en | nb | picture |
|---|---|---|---|---|
| statement | | Bread stays [dry] in [paper]. | Brød holder seg [tørt] i [papir]. | q_bread |
| word | | glass | glass | |
"""
CONNECT = """### Element lunch-connect
- kind: connect

| part | value | en | nb | picture |
|---|---|---|---|---|
| question | | What goes together? | Hva hører sammen? | |
| left | 1 | Flour | Mel | |
| right | 1 | Bread | Brød | |
| left | 2 | Milk | Melk | |
| right | 2 | Cheese | Ost | |
"""
HOTSPOT = """### Element lunch-hotspot
- kind: hotspot

| part | value | en | nb | picture |
|---|---|---|---|---|
| question | | Where is it? | Hvor er det? | q_bread |
| spot | rect .1 .6 .1 .6 | Here | Her | |
| spot | rect .6 .1 .1 .6 | There | Der | |
"""
TEA = """
## Container quiz-tea Tea

### Element lunch-tea
- kind: dialogue
- talk: 62
- background: bg_till

## Dialogue 62 Tea
- cast: Mia
- start: 1

| node | who | en | nb | next | score | cues | tags | if |
|---|---|---|---|---|---|---|---|---|
| 1 | Mia | Tea? | Te? | 2 3 | | mood=Happy | light:warm | |
| 2 | you | Yes, please. | Ja takk. | end | Dialog.Friendly | | | |
| 3 | you | No, thanks. | Nei takk. | end | Dialog.Neutral | | | |
"""
ELEMENTS = [
    (CODE, "| 24 | 24 |", "| 24 | 42 |", "each language has another number"),
    (CODE, "| 24 | 24 |", "| 1234567890 | 1234567890 |", "9 fit here"),
    (
        CODE,
        "| answer | | 24 | 24 |",
        "| prefix | | Account | Konto | |\n| answer | | 123456789 | 123456789 |",
        "6 letters of prefix and postfix fit, not 7",
    ),
    (CODE, "| answer |", "| answer | | 25 | 25 | |\n| answer |", "a code has one answer"),
    (CODE, "- kind: code", "- kind: code\n- scale: yes", "“code” has no “scale”"),
    (CODE, "- kind: code", "- kind: code\n- score: Quiz.Wrong", "nothing to earn with a right answer"),
    (CODE.replace("- kind: code", "- kind: text"), "| 24 |", "| a b c d e f g h i |", "nobody types more than 8 words"),
    (BLANKS, "[dry]", "[]", "each word in its own"),
    (BLANKS, "[dry]", "]dry[", "each word in its own"),
    (CONNECT, "| Cheese | Ost |", "| Bread | Brød |", "“Bread” stands here twice"),
    (HOTSPOT, "rect .6 .1 .1 .6", "rect .2 .6 .2 .6", "this area lies over that of another row"),
    (HOTSPOT, "rect .6 .1 .1 .6", "rect .49 .49 .1 .6", "nobody can tap this area"),
]


def without(text, column):
    """As if nobody had written one language yet."""
    lines, at = [], None
    for line in text.split("\n"):
        cells = line.split("|")
        if f" {column} " in cells or not line.startswith("|"):
            at = cells.index(f" {column} ") if line.startswith("|") else None
        elif at and "---" not in line:
            cells[at] = " "
        lines.append("|".join(cells))
    return "\n".join(lines)


class Mistakes(unittest.TestCase):
    @classmethod
    def setUpClass(cls):
        cls.folder = tempfile.TemporaryDirectory()
        root = pathlib.Path(cls.folder.name)
        cls.manuscript, cls.product = root / "demo" / "manuscript", root / "demo" / "product"
        shutil.copytree(ROOT / "demo" / "manuscript", cls.manuscript, ignore=shutil.ignore_patterns("__pycache__"))
        (cls.product / "backend").mkdir(parents=True)
        shutil.copy(ROOT / "demo" / "product" / "backend" / "product.json", cls.product / "backend")
        (cls.product / "content").mkdir()
        (cls.product / "content" / "Videos").symlink_to(ROOT / "demo" / "product" / "content" / "Videos")
        for part in (
            "assets/Icons",
            "assets/Models",
            "assets/Sounds",
            "assets/Styles",
            "assets/Templates/Held",
            "assets/Templates/People",
            "assets/Templates/UI",
            "assets/Templates/World",
            "src",
        ):
            (root / part).parent.mkdir(parents=True, exist_ok=True)
            (root / part).symlink_to(ROOT / part)
        sys.path.insert(0, str(cls.manuscript))
        sys.dont_write_bytecode = True
        import check
        import publish
        import reader

        cls.check, cls.publish, cls.reader = check, publish, reader

    @classmethod
    def tearDownClass(cls):
        cls.folder.cleanup()

    def problems(self, lunch):
        (self.manuscript / NEW).write_text(lunch, encoding="utf-8")
        self.reader.problems.clear()
        self.check.check()
        return list(self.reader.problems)

    def test_each_is_named_with_its_line(self):
        for whole, mistakes in ((LUNCH, MISTAKES), (WITH_GUESTS, GUESTS_MISTAKES)):
            self.assertEqual(self.problems(whole), [])
            for old, new, message, *place in mistakes:
                with self.subTest(old=old, new=new):
                    self.assertIn(old, whole)
                    text = whole.replace(old, new, 1)
                    at = text.index(place[0]) if place else whole.index(old)
                    line = text.count("\n", 0, at) + 1
                    found = self.problems(text) + self.reader.doubts
                    self.assertTrue(any(file == NEW and line == n and message in said for file, n, said in found), f"line {line}: {found}")

    def test_what_is_right_is_not_named(self):
        for changes in INNOCENT:
            with self.subTest(changes):
                text = WITH_GUESTS
                for old, new in changes:
                    self.assertIn(old, text)
                    text = text.replace(old, new, 1)
                self.assertEqual(self.problems(text), [])

    def test_macros_cannot_do_all_that_flows_can(self):
        own = "## Variables\n\n| variable | value |\n|---|---|\n| tries | 0 |\n\n### Chain start"
        for step, message in (
            ("If | Condition=playertag=miaeats; Then=RuthComes", "“If” can't stand in a macro"),
            ("SetVariable | Variable=tries; Value=$tries + 1", "“tries” is none of them"),
        ):
            text = LUNCH.replace("### Chain start", own).replace("| 12 | Wait | Seconds=2 |", "| 12 | Again | |")
            self.assertIn(message, str(self.problems(text.replace("### Chain RuthComes", MACRO.format("Again", step)))))

    def test_greetings_count_towards_no_goal(self):
        hello = f"| 44 | AddObjective | Identifier=hello; {COUNTING} | |\n| 9 | Offer |".replace("Dialogues=true", "Dialogues=false")
        text = LUNCH.replace("| lunch-box | Aisle", "| hello | Bread | | Ruth | Eyecontact | |\n| lunch-box | Aisle")
        self.assertEqual(self.problems(text), [])
        self.assertIn("greetings (“hello”) count towards no goal", str(self.problems(text.replace("| 9 | Offer |", hello))))

    def test_a_goal_that_counts_one_of_several_talks_is_asked_about(self):
        """Others may be meant to be left out."""
        old = "| 25 | OnObjectiveCompleted | Identifier=ken | |\n| 26 | Offer | Character=@mia; Dialogue=D63 | |\n| 27 | WaitForDialogueEnd | Dialogue=D63 |"
        self.assertIn(old, WITH_GUESTS)
        text = WITH_GUESTS.replace(old, "| 26 | Offer | Character=@mia; Dialogue=D63 | |\n| 25 | OnObjectiveCompleted | Identifier=ken |")
        self.assertEqual(self.problems(text), [])
        self.check.hints(self.check.check()[0])
        self.assertIn(
            "one of 2 talks is enough for “ken”. Who should have all needs CompletionCount=2.", [said for _, _, said in self.reader.problems]
        )

        text = WITH_GUESTS.replace(GRACE_COMES, "").replace(
            "| 11 | OnObj", GRACE_COMES + "| 28 | Offer | Character=@grace; Dialogue=D64 | |\n| 11 | OnObj"
        )
        self.assertEqual(self.problems(text + "\n## " + THEIR_TALKS.split("\n## ")[1].replace("62 Ken", "64 Grace").replace("Ken", "Grace")), [])
        self.assertIn(
            "one of 3 talks is enough for “ken”. Who should have D62 needs “WaitForDialogueEnd | Dialogue=D62” "
            "in place of “OnObjectiveCompleted | Identifier=ken”.",
            [said for _, _, said in self.reader.doubts],
            "Grace may be left over",
        )

    def test_a_scenario_can_have_many_forks(self):
        """Each doubles the ways through it, so that nobody can follow them one by one."""
        chain = "### Chain {}\n\n| step | node | values |\n|---|---|---|\n"
        rows = "| 1 | If | Condition=playertag=miaeats; Then=Eats{0} |\n| 2 | RaiseEvent | Name=Fork{1} |\n\n"
        forks = "".join(
            chain.format(f"Fork{n}") + rows.format(n, n + 1) + chain.format(f"Eats{n}") + f"| 1 | RaiseEvent | Name=Fork{n + 1} |\n\n"
            for n in range(40)
        )
        text = WITH_GUESTS.replace("| 13 | EndOfFlow | |", "| 13 | RaiseEvent | Name=Fork0 |")
        text = text.replace("### Chain RuthComes", forks + chain.format("Fork40") + "| 1 | EndOfFlow | |\n\n### Chain RuthComes")
        self.assertEqual(self.problems(text), [])

    def test_ways_that_are_not_worth_the_same_are_named_where_they_part(self):
        old = "| 3 | Grace | Good. | Bra. | end |"
        asked = "| 4 | you | Sit down, I’ll take the till. | Sitt, jeg tar kassa. | end | {} | | | |\n| 5 | you | Hm. | Hm. | end | Dialog.Neutral | | | |\n"
        text = WITH_GUESTS.replace("| Tja. | 3 |", "| Tja. | 4 5 |").replace("| 3 | Grace |", asked.format("Team.Together") + "| 3 | Grace |")
        said = [message for file, line, message in self.problems(text) + self.reader.doubts if "| 2 | Mia | Well." in text.splitlines()[line - 1]]
        self.assertIn(old, text)
        self.assertEqual(len(said), 1, self.reader.doubts)
        self.assertIn("from this line on, 50 can be earned, and from line 1, which comes instead, 0.", said[0])

    def test_a_language_that_is_still_to_be_written_is_named_and_left_out(self):
        """Where that is the one which the app shows in place of others, it has the words of another one."""
        import documents

        self.enterContext(contextlib.redirect_stdout(io.StringIO()))
        self.enterContext(mock.patch.object(self.publish, "publish", tuple))  # what was made stays in `documents.made`
        self.addCleanup(documents.made.clear)
        sys.argv[1:] = []
        whole = LUNCH + "\n".join(("", CODE, BLANKS, CONNECT))
        for column, published in (
            ("nb", ["<english>Talk to Mia about lunch</english>"]),
            ("en", ["<english>Snakk med Mia om lunsj</english>", "<norwegian>Snakk med Mia om lunsj</norwegian>"]),
        ):
            with self.subTest(column), contextlib.redirect_stderr(io.StringIO()) as said:
                self.assertEqual(self.problems(without(whole, column)), [])
                self.publish.main()
                line = whole.count("\n", 0, whole.index("| goal_lunch |")) + 1
                self.assertIn(f"{NEW}:{line}: the text for “{column}” is missing.", said.getvalue())
                made = {path.name: data.decode() for path, data in documents.made.items() if path.suffix == ".xml"}
                self.assertEqual(re.findall(r"<\w+>.*", made["Texts.xml"].partition('<Text id="goal_lunch">')[2].partition("</Text>")[0]), published)
                talk = made["Dialogs.xml"].partition('<Dialog id="61">')[2].partition("</Dialog>")[0]
                for text in (talk, made["quiz-lunch.xml"]):
                    self.assertEqual("norwegian" in text, column == "en")

    def test_a_talk_that_gets_stuck_is_named_once(self):
        """Whichever choices lead there."""
        found = self.problems(LUNCH.replace("| playertag!=miaeats", "| mood=negative"))
        self.assertEqual(["get stuck" in said for _, _, said in found], [True], found)

    def test_those_in_elements_are_named(self):
        self.assertEqual(self.problems(LUNCH + "\n".join(("", CODE, BLANKS, CONNECT, HOTSPOT))), [])
        for element, old, new, message in ELEMENTS:
            with self.subTest(old=old, new=new):
                self.assertIn(old, element)
                found = self.problems(LUNCH + "\n" + element.replace(old, new, 1))
                self.assertTrue(any(message in said for _, _, said in found), found)

    def test_a_scenario_can_have_talks_of_its_quizzes(self):
        tea = LUNCH.replace("- minutes: 2", "- minutes: 2\n- max: 125") + TEA
        self.assertEqual(self.problems(tea), [])
        found = self.problems(tea.replace("- talk: 62", "- talk: 11"))
        self.assertIn("no step of the flow plays this dialogue (Dialogue=D62), and no quiz (- talk: 62).", [said for _, _, said in found])

    def test_what_has_happened_by_then_is_known(self):
        ruth = "| 1 | Guest | Character=role-ruth; Location=Street; AI=kernel-stroller | |\n"
        ken = ruth.replace("| 1 |", "| 3 |").replace("ruth", "ken")
        self.assertEqual(self.problems(LUNCH.replace(ruth, ken + ruth)), [], "both walk on at once")
        ticks = (
            "### Chain tick\n\n| step | node | values |\n|---|---|---|\n| 1 | If | Condition=playertag=miaeats; Then=RuthComes |\n"
            "| 2 | If | Condition=playertag!=miaeats; Then=Lunch |\n\n"
            "### Chain Lunch\n\n| step | node | values |\n|---|---|---|\n| 1 | PlayDialogue | Dialogue=D61 |\n\n### Chain RuthComes\n"
        )
        text = LUNCH.replace("| 9 | Offer | Character=@mia; Dialogue=D61 | |\n", "").replace("### Chain RuthComes\n", ticks)
        self.assertEqual(self.problems(text), [], "what comes second in a frame is over when the next one begins")

    def test_talks_remember_those_that_came_before_wherever_they_stand(self):
        thanks = (
            "## Dialogue 62 Thanks\n- cast: Walter\n- start: 1 2\n\n| node | who | en | nb | next | score | cues | tags | if |\n"
            "|---|---|---|---|---|---|---|---|---|\n| 1 | Walter | Mia eats! | Mia spiser! | end | | | | playertag=miaeats |\n"
            "| 2 | Walter | Mia is hungry. | Mia er sulten. | end | | | | playertag!=miaeats |\n\n## Dialogue 61"
        )
        text = LUNCH.replace("## Dialogue 61", thanks)
        after, offer = "| 12 | Wait | Seconds=2 | |\n", "| 9 | Offer | Character=@mia; Dialogue=D61 | |\n"
        walter = "| 21 | Guest | Character=role-walter; Location=Door; AI=kernel-guest | |\n| 22 | {} | Character=@walter; Dialogue=D62 | |\n"
        self.assertEqual(self.problems(text.replace(after, walter.format("PlayDialogue"))), [])
        both = text.replace(offer, offer + walter.format("Offer")).replace("CompletionCount=1", "CompletionCount=2")
        self.assertEqual(self.problems(both), [], "learners may talk to Mia first")
        found = self.problems(text.replace("| 8 | AddObj", walter.format("PlayDialogue") + "| 8 | AddObj"))
        self.assertIn("nothing leads to node 1 while “playertag=miaeats” holds.", [said for _, _, said in found])

    def test_the_best_way_misses_nothing_in_a_talk_that_comes_after_a_mistake(self):
        text = LUNCH + TEA[TEA.index("\n## Dialogue") :].replace("light:warm", "")
        for old, new in (
            ("- minutes: 2", "- minutes: 2\n- max: 125"),
            ("| Dialog.Rude | | |", "| Dialog.Rude | | addplayertag:rude |"),
            ("| 13 | EndOfFlow | | |\n", "| 13 | If | Condition=playertag=rude; Then=Tea | |\n| 14 | EndOfFlow | | |\n"),
            (
                "### Chain RuthComes\n",
                "### Chain Tea\n\n| step | node | values |\n|---|---|---|\n| 1 | PlayDialogue | Dialogue=D62; Character=@mia |\n"
                "| 2 | EndOfFlow | |\n\n### Chain RuthComes\n",
            ),
        ):
            self.assertIn(old, text)
            text = text.replace(old, new, 1)
        self.assertEqual(self.problems(text), [])
        for_all = text.replace("| If | Condition=playertag=rude; Then=Tea |", "| RaiseEvent | Name=Tea |").replace("| 14 | EndOfFlow | | |\n", "")
        self.assertIn("= 135", str(self.problems(for_all)))

    def test_the_best_way_leaves_out_what_nobody_can_have_as_well(self):
        """Else the best learners would get three stars."""
        tea = TEA[TEA.index("\n## Dialogue") :].replace("light:warm", "")
        text = (
            LUNCH.replace("- minutes: 2", "- minutes: 2\n- max: 135") + tea.replace("Mia", "Grace") + tea.replace("62", "63").replace("Mia", "Jonas")
        )
        text = text.replace(
            "| 12 | Wait |",
            "| 21 | Staff | Character=role-grace; Location=Welcome | |\n| 22 | Staff | Character=role-jonas; Location=FishStaff | |\n| 12 | Wait |",
        )
        either = "| 13 | If | Condition=$currentlanguage = english; Then=Jonas | |\n| 14 | PlayDialogue | Dialogue=D62; Character=@grace | |\n| 15 | EndOfFlow | | |\n"
        jonas = "### Chain Jonas\n\n| step | node | values |\n|---|---|---|\n| 1 | PlayDialogue | Dialogue=D63; Character=@jonas |\n| 2 | EndOfFlow | |\n\n"
        offered = "| 14 | Offer | Character=@grace; Dialogue=D62 | |\n| 15 | Offer | Character=@jonas; Dialogue=D63 | |\n"
        enough = f"| 16 | AddObjective | Identifier=one; {COUNTING} | |\n{offered}| 17 | OnObjectiveCompleted | Identifier=one | |\n| 13 | EndOfFlow | | |\n"
        for end, chain in ((either, jonas), (enough, "")):
            self.assertEqual(
                self.problems(text.replace("| 13 | EndOfFlow | | |\n", end).replace("### Chain RuthComes", chain + "### Chain RuthComes")), []
            )
        before = enough.replace("| 17 |", "| 18 | WaitForDialogueEnd | Dialogue=D62 | |\n| 17 |")  # there is time for both
        self.assertIn("= 145", str(self.problems(text.replace("| 13 | EndOfFlow | | |\n", before))))
        chat = tea.replace("Mia", "Ken").replace("- start: 1", "- start: 1\n- category: small")
        strangers = "| 21 | StartNpcSpawner | DialogueCategory=small; AI=kernel-visitor; SpawnCooldown=20; MaxTaskCount=1 | |\n| 11 | OnObj"
        self.assertEqual(self.problems(LUNCH.replace("- minutes: 2", "- minutes: 2\n- max: 125").replace("| 11 | OnObj", strangers) + chat), [])

    def test_the_best_way_has_the_quizzes_and_tasks_that_come_on_it(self):
        """Also the talks of quizzes, and nothing that is only for those who made a mistake."""

        def most(then, chain, tea=TEA):
            text = LUNCH.replace("- minutes: 2", "- minutes: 2\n- max: 1") + tea
            text = text.replace("| 13 | EndOfFlow | | |\n", f"{then}| 13 | EndOfFlow | | |\n")
            self.problems(text.replace("| Dialog.Rude | | |", "| Dialog.Rude | | addplayertag:rude |").replace("### Chain RuthComes", chain))
            return int(re.search(r"Write “- max: (\d+)”", str(self.reader.problems))[1])

        plays = "PlayMervMinigameContainer | Container=quiz-tea"
        self.assertEqual(most("", "### Chain RuthComes"), 125)
        self.assertEqual(most(f"| 14 | {plays} | |\n", "### Chain RuthComes"), 135)
        learns = f"### Chain Learns\n\n| step | node | values |\n|---|---|---|\n| 1 | {plays} |\n| 2 | EndOfFlow | |\n\n### Chain RuthComes"
        for tag, points in (("rude", 125), ("miaeats", 135)):
            self.assertEqual(most(f"| 14 | If | Condition=playertag={tag}; Then=Learns | |\n", learns), points)
        talk = TEA[TEA.index("\n## Dialogue") :].replace("light:warm", "").replace("Dialog.Friendly", "Service.Quick")
        learns = learns.replace(plays, "PlayDialogue | Dialogue=D62; Character=@mia")
        self.assertEqual(most("| 14 | If | Condition=playertag=rude; Then=Learns | |\n", learns, talk), 125, "a mistake never pays")

    def test_a_talk_whose_best_answers_can_be_seen_from_afar_is_named(self):
        def said(*answers):
            text = LUNCH
            for old, new in answers:
                self.assertIn(old, text)
                text = text.replace(old, new, 1)
            self.assertEqual(self.problems(text), [])
            self.check.lengths(self.check.check()[0])
            return [message.partition(", so")[0] for file, _, message in self.reader.problems if file == NEW]

        long = "Go and eat!", "Go and eat, I’ll stay at the till!"
        self.assertEqual(said(), [], "one of two says nothing yet")
        self.assertEqual(said(long), ["the longest answer is the best one in 2 of 2 questions of this talk (“en”)"])
        self.assertEqual(said(long, ("So could I.", "So could I, and the stool behind it.")), [])

    def test_opinions_that_would_count_as_perfect_tasks_are_named(self):
        asking = LUNCH.replace("PlayContainer:quiz-lunch", "PlayContainer:quiz-your-week")
        for challenge, count in (("challenge-talk", 0), ("challenge-quiz", 1)):
            self.assertEqual(self.problems(asking.replace("challenge-talk", challenge)), [])
            self.check.opinions(self.check.check()[0])
            self.assertEqual(len(self.reader.problems), count, self.reader.problems)

    def test_a_quiz_that_nothing_plays_is_named(self):
        for text, count in ((LUNCH, 0), (LUNCH.replace("PlayContainer:quiz-lunch", "PlayContainer:quiz-goods"), 1)):
            self.assertEqual(self.problems(text), [])
            self.check.unplayed(self.check.check()[0])
            self.assertEqual([message.partition(":")[0] for *_, message in self.reader.problems], ["nothing plays this quiz"] * count)

    def test_a_scenario_that_moves_keeps_its_stars(self):
        import documents

        known = {each["token"]: each["id"] for each in json.loads(documents.OFFERED.read_text(encoding="utf-8"))["scenarios"]}
        moved = [dict(kind="scenario", id=name) for name in ("picnic", *reversed(known))]
        self.assertEqual(documents.scenario_ids(moved), known | dict(picnic=max(known.values()) + 1))

    def test_what_all_scenarios_share_is_checked_as_well(self):
        stage = self.manuscript / "stage.md"
        text = stage.read_text(encoding="utf-8")
        self.addCleanup(stage.write_text, text, encoding="utf-8")
        for old, new, message in (
            ("| 3 | SetTaskNpcReady |", "| 3 | SetTaskReady |", "there is no node “SetTaskReady”. Did you mean “SetTaskNpcReady”?"),
            ("Location=Street; AI", "Location=Stret; AI", "there is no place “Stret”. Did you mean “Street”?"),
            # And what other tables of the stage say.
            (
                "| Bread | −3.55 |",
                "| Bread | −35.5 |",
                "this place lies outside the shop and its street: x goes from −10 to 5.3, z from −4.5 to 6.5.",
            ),
            ("| Overview |", "| Overvew |", "this table only describes what the app has, and “Overvew” isn't made yet: shop.json has the others."),
            ("| Exit | −9.50 | 5.20 | −90 |\n", "", "guests can't leave: a table of “exit” is missing."),
            ("Trigger Service", "Trigger Servce", "no score has the category “Servce”. Did you mean “Service”?"),
        ):
            self.assertIn(old, text)
            stage.write_text(text.replace(old, new, 1), encoding="utf-8")
            self.assertIn(message, [said for _, _, said in self.problems(LUNCH)])

    def test_a_text_of_the_app_cannot_get_lost(self):
        texts, template = (self.product / "content" / "Texts.xml", self.manuscript.parents[1] / "assets" / "Templates" / "Foot.json")
        texts.write_text('<Texts><Text id="btn_lunch"/><Text id="goal_of_once"/></Texts>')
        template.write_text('{"token": "btn_lunch"}')
        self.addCleanup(texts.unlink)
        found = self.problems(LUNCH.replace("| goal_lunch |", "| btn_lnch | Lunch | Lunsj |\n| goal_lunch |"))
        self.assertEqual([(file, message.partition(",")[0]) for file, _, message in found], [(NEW, "the app shows a text “btn_lunch”")])

    def test_files_that_have_lost_something_are_named(self):
        picture = self.manuscript / "pictures" / "q_salmon.jpg"
        data = picture.read_bytes()
        self.addCleanup(picture.write_bytes, data)
        picture.write_bytes(data[: len(data) // 2])
        self.assertIn(("pictures/q_salmon.jpg", 1, "the end of this picture is missing. Copy it here once more."), self.problems(LUNCH))
        picture.write_bytes(data)
        shop = self.manuscript / "shop.json"
        written = shop.read_text(encoding="utf-8")
        self.addCleanup(shop.write_text, written, encoding="utf-8")
        shop.write_text("")
        self.assertIn("shop.json", [file for file, *_ in self.problems(LUNCH)])
        shop.write_text(written, encoding="utf-8")
        self.assertIn((NEW, 1, "this file is empty. Bring back what stood here, or delete it."), self.problems("\n"))
        for name in ("6-picnic", "6. Picnic in June", "6-picnic.md.txt"):
            other = self.manuscript / name
            other.write_text(LUNCH)
            self.assertIn((name, 1, "only plain text in a file whose name ends with “.md” is read."), self.problems(LUNCH))
            other.unlink()

    def test_colours_that_would_be_magenta_are_named(self):
        theme = self.product / "content" / "Theme.css"
        text = (ROOT / "demo" / "product" / "content" / "Theme.css").read_text(encoding="utf-8")
        self.addCleanup(theme.unlink)
        for old, new, message in (
            (".primary {", ".primry {", "“.primary { background-color: …; color: …; }” is missing. “.primry” is another one."),
            ("#2456B8;", "#2456B;", "“#2456B” is no colour"),
            (text, "", "“.surface {"),
        ):
            theme.write_text(text.replace(old, new, 1), encoding="utf-8")
            found = self.problems(LUNCH)
            self.assertTrue(any(message in said for _, _, said in found), found)
        theme.write_text(text, encoding="utf-8")
        self.assertEqual(self.problems(LUNCH), [])

    def test_what_a_keyboard_has_becomes_what_a_book_has(self):
        for typed, language, printed in (
            ('"I\'m here", (she said) "now..."', "en", "“I’m here”, (she said) “now…”"),
            ('Si "hei"!', "nb", "Si «hei»!"),
            ("It´s Mia`s", "en", "It’s Mia’s"),
        ):
            self.assertEqual(self.reader.typeset(typed, language), printed)
        for old, new in (
            ("- minutes: 2", "-\tminutes:\t2"),
            ("## Dialogue", "## Dialogues\n\n## Dialogue"),
            ("## Dialogue", " ## Dialogue"),
            ("## Dialogue", "1.\tAsk Mia.\n\n## Dialogue"),
            ("| −1.10 −1.60", "| –1.10 –1.60"),
        ):
            self.assertIn(old, LUNCH)
            self.assertEqual(self.problems(LUNCH.replace(old, new)), [])

    def test_authors_find_each_kind_of_element(self):
        import elements

        table = (ROOT / "demo" / "manuscript" / "quizzes.md").read_text(encoding="utf-8").partition("\n## ")[0]
        for kind in elements.KINDS:
            self.assertRegex(table, rf"\n\|[^|]*\b{kind}\b[^|]*\|")

    def test_authors_find_what_lines_and_steps_can_do(self):
        import names
        import nodes
        import talks

        stage = (ROOT / "demo" / "manuscript" / "stage.md").read_text(encoding="utf-8")
        for name in [*names.MOVES, *talks.TAGS, *talks.STAGE_TAGS, *nodes.APP_NODES, *nodes.OWN_STEPS]:
            with self.subTest(name):
                self.assertTrue(re.search(rf"\n\|.*\b{name}\b.*\|", stage))
        for name in talks.PLACES + talks.LIGHTS:
            with self.subTest(name):
                self.assertRegex(stage, rf"\b{name}\b")

    def test_a_recording_is_heard_with_its_own_words_and_speaker_alone(self):
        import voices

        def lost(who, words, node="1"):
            row = dict(_kind="node", _unwritten=[], node=node, who=who, **dict.fromkeys(self.reader.LANGUAGES, words))
            return voices.sort([dict(kind="dialogue", id="1", facts=dict(cast="Mia Ken"), rows=[row] if words else [])])

        file = self.product / "content" / "Sounds" / "english" / "D1F1.ogg"
        file.parent.mkdir(parents=True)
        voices.SPOKEN.parent.mkdir()
        file.write_bytes(b"OggS Mia says hello")
        self.addCleanup(shutil.rmtree, file.parents[1])
        self.addCleanup(shutil.rmtree, voices.SPOKEN.parent)
        self.assertEqual(lost("Mia", "Hello!"), [])
        self.assertEqual((lost("Mia", "Goodbye!"), file.exists()), (["D1F1 (english)"], False))
        file.write_bytes(b"OggS Mia says goodbye")
        self.assertEqual(lost("Mia", "Goodbye!"), [])
        self.assertEqual((lost("Mia", "Hello!"), file.read_bytes()), ([], b"OggS Mia says hello"))
        self.assertEqual((lost("Ken", "Hello!"), file.exists()), (["D1F1 (english)"], False))
        self.assertEqual((lost("Mia", "Hello!"), file.exists()), ([], True))
        self.assertEqual((lost("Mia", ""), file.exists()), ([], False), "the line was taken out")
        self.assertEqual((lost("Mia", "Hello!"), file.read_bytes()), ([], b"OggS Mia says hello"))
        self.assertEqual((lost("Mia", "Hello!", node="2"), file.exists()), ([], False))
        self.assertEqual(file.with_name("D1F2.ogg").read_bytes(), b"OggS Mia says hello", "the line has another number")

    def test_all_is_published_or_nothing(self):
        import photos

        before = sorted(self.product.rglob("*"))
        self.enterContext(contextlib.redirect_stdout(io.StringIO()))
        self.enterContext(contextlib.redirect_stderr(io.StringIO()))
        sys.argv[1:] = []
        self.problems(LUNCH.replace("| q_salmon |", "| q_salami |"))
        with self.assertRaises(SystemExit):
            self.publish.main()
        self.assertEqual(sorted(self.product.rglob("*")), before)

        photo = subprocess.run(["convert", "-size", "2400x1000", "xc:red", "jpg:-"], check=True, stdout=subprocess.PIPE).stdout
        lying = b"Exif\0\0II*\0\x08\0\0\0\x01\0\x12\x01\x03\0\x01\0\0\0\x06\0\0\0\0\0\0\0"  # on its side, as phones save it
        (self.manuscript / "pictures" / "our lunch.jpg").write_bytes(photo[:2] + b"\xff\xe1\0" + bytes([2 + len(lying)]) + lying + photo[2:])
        config = self.product / "content" / "MerivoProjectConfig.json"
        config.write_text('{"languages": ["latin"], "other": 1}')
        others = self.product / "content" / "Flows" / "Other.json"
        others.parent.mkdir()
        others.write_text("{}")
        self.assertEqual(self.problems(LUNCH.replace("intro Played", "Første dag Played\n- certify: 3").replace("| q_salmon |", "| our lunch |")), [])
        self.publish.main()
        self.assertEqual(photos.size((self.product / "content" / "Pictures" / "our lunch.jpg").read_bytes()), (800, 1920))
        self.assertTrue((self.product / "content" / "Flows" / "Lunch.json").exists())
        lunch = (self.product / "content" / "Scenarios.xml").read_text().partition("<ResourceId>scenario-lunch<")[2]
        self.assertIn("<ScenarioId>scenario-intro<", lunch)
        self.assertIn("<OverrideStarsToCertify>3<", lunch)
        self.assertEqual(json.loads(config.read_text()), {"languages": list(self.reader.LANGUAGES.values()), "other": 1})
        self.assertIn('"token": "lunch"', (self.product / "backend" / "product.json").read_text())
        (self.manuscript / NEW).unlink()
        self.reader.problems.clear()
        self.publish.main()
        self.assertFalse((self.product / "content" / "Flows" / "Lunch.json").exists())
        self.assertFalse((self.product / "content" / "Quizzes" / "quiz-lunch.xml").exists())
        self.assertFalse((self.product / "content" / "Pictures" / "our lunch.jpg").exists())
        self.assertTrue(others.exists(), "only what was published from the manuscript goes")

    def test_new_things_and_people_reach_apps_that_lack_their_models(self):
        self.enterContext(contextlib.redirect_stdout(io.StringIO()))
        sys.argv[1:] = []
        models, assets = self.manuscript / "models", self.manuscript.parents[1] / "assets"
        models.mkdir(exist_ok=True)
        self.addCleanup(shutil.rmtree, models)
        shutil.copy(assets / "Models" / "Shop" / "Box.glb", models / "Crate.glb")
        shutil.copy(assets / "Models" / "People" / "Ruth.glb", models / "Nora.glb")
        role = "| role | name | gender | actor | character type |\n|---|---|---|---|---|\n| role-nora | Nora | Female | nora.glb | Customer |\n"
        before = sorted(assets.rglob("*"))
        self.assertEqual(self.problems(LUNCH.replace("| Box;", "| Crate;") + "\n## Guests\n" + role), [])
        self.publish.main()
        self.assertEqual(sorted(assets.rglob("*")), before)
        for name, model, there in (("Scenes/Grocery", "Shop/Crate", "lunch-box"), ("Actors/ActorNora", "People/Nora", "TaskNpc")):
            bundle = (self.product / "content" / f"{name}.bundle").read_text()
            self.assertIn(there, bundle)
            self.assertEqual(list(json.loads(bundle)["parts"]), [f"Models/{model}"])
        self.assertEqual(self.problems(LUNCH), [])
        self.publish.main()
        self.assertFalse((self.product / "content" / "Actors" / "ActorNora.bundle").exists())
        self.assertTrue((self.product / "content" / "Actors" / "ActorRuth.bundle").exists())


if __name__ == "__main__":
    unittest.main()
