/*
 * Plays the app against a test server and checks what the learner gets to see: a talk with its
 * views, flows that fail or end early, late or absent downloads, a video, notices and the time
 * limit. Tests that need other content write it to the server or remove it there before SignIn, so
 * that the app meets it from the start. Node, Says, Answer and Tag put together dialogues as XML,
 * while TextInput and Chain do the same for flows in JSON. Most tests then enter a scenario, wait
 * for a condition with a time limit and look at the frame, the popups and the log.
 */
#include "PlayTest.h"
#include "app/scenario/characters/CharacterManager.h"
#include "app/scenario/characters/TaskNpc.h"
#include "app/scenario/dialogue/DialogueSelectionView.h"
#include "app/scenario/hud/ChallengeViews.h"
#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/scenario/minigames/MinigameManager.h"
#include "app/scenario/scene/VideoController.h"
#include "app/scenario/tasks/NpcSpawnController.h"
#include "app/shell/overlays/PopupPanel.h"
#include "dialogue/DialogManager.h"
#include "engine/drawing/Screen.h"
#include "engine/files/Files.h"
#include "engine/ui/Text.h"
#include "flow/engine/nodes/EventNodes.h"
#include "foundation/events/EventBus.h"
#include "gui/panels/TwoStatePanel.h"
#include "minigames/framework/Minigame.h"
#include "npc/characters/Character.h"
#include "services/content/VersionHandler.h"
#include "ui/components/LoadingScreen.h"
#include "ui/components/XuiMovable.h"
#include "ui/feedback/FloatyNotification.h"
#include "ui/feedback/StreakBonus.h"
#include "world/audio/AudioManager.h"

namespace merivo {

namespace {

/// The first scenario in the real app, with a talk of the test's own that has every kind of view in it, and words as
/// long as in German.
struct DisplayTest : PlayTest {
    // Phrase, children and more are finished XML and go in unescaped, so a plain & or < in them
    // would break the document. An empty phrase leaves out the language entry: node 5 has nothing
    // to say and only carries its tag.
    static std::string Node(int id, const std::string& phrase, const std::string& children,
                            const std::string& more = "", bool isPlayer = false) {
        return "<DialogNode id=\"" + std::to_string(id) + "\" player=\"" + (isPlayer ? "true" : "false") +
               "\"><NPC name=\"Grace\" gender=\"Female\"/><Meta><OverrideTime>1</OverrideTime></Meta>" + more +
               "<LanguageSpecifications>" +
               (phrase.empty() ? ""
                               : "<LanguageSpecification language=\"english\">" + phrase + "</LanguageSpecification>") +
               "</LanguageSpecifications><Children>" + children + "</Children></DialogNode>";
    }
    static std::string Says(const std::string& phrase, const std::string& tip = "") {
        return "<Phrase>" + phrase + "</Phrase>" + (tip.empty() ? "" : "<Feedback>" + tip + "</Feedback>");
    }
    static std::string Answer(int id, const std::string& phrase, const std::string& children,
                              const std::string& score = "", const std::string& tip = "") {
        return Node(id, Says(phrase, tip), children,
                    score.empty() ? "" : "<ScoreDefinitions><string>" + score + "</string></ScoreDefinitions>", true);
    }
    static std::string Tag(const std::string& name) { return "<Tags><Tag name=\"" + name + "\"/></Tags>"; }
    // Built from the end backwards, since a node takes its children as finished text. The long way
    // is 1, 2, 4, 5, 6, 8, 9: answer 2 brings a score and a tip, 5 is the quick decision, 8 the
    // reflection. Answers 3 and 7 have no children and end the talk there.
    void WriteTalk() {
        auto end = Node(9, Says("Bis bald!"), "");
        auto reflection = Node(8,
                               Says("Was hat dazu geführt, dass Ihnen die Kundin bei der Lebensmittelunverträglichkeit "
                                    "vertraut hat?"),
                               end, Tag("reflection_node"));
        auto hurry = Node(5, "", Answer(6, "Ich helfe sofort!", reflection, "score-quick") + Answer(7, "Gleich.", ""),
                          Tag("quick_decision:6"));
        auto question =
            Node(1, Says("Guten Morgen! Wo finde ich die Lebensmittelunverträglichkeitsinformationen?"),
                 Answer(2, "Was genau verträgt sie nicht?",
                        Node(4, Says("Milch. Und schnell, das Kühlregal läuft aus!"), hurry), "score-listen",
                        "Erst fragen, dann empfehlen: So findet man jede Lebensmittelunverträglichkeit heraus.") +
                     Answer(3, "Die Fertiggerichte stehen da drüben, hinter der Obst- und Gemüseabteilung.", ""));
        std::string talks;
        // The three dialogues share one tree, so the node numbers that Choose looks for are the
        // same in whichever of them is started.
        for (auto* number : {"11", "12", "13"})
            talks += std::string("<Dialog id=\"") + number + "\"><ResourceId>dialogue-" + number +
                     "</ResourceId><Name>Talk " + number +
                     "</Name><NPCs><NPC name=\"Grace\" gender=\"Female\"/></NPCs><Roots>" + question +
                     "</Roots></Dialog>";
        server.Write("content/Dialogs.xml", "<Dialogs>" + talks + "</Dialogs>");
        // The combo count of 3 comes back in the test as three streak icons.
        server.Write("content/Challenges.xml", R"(<Challenges><Challenge><ResourceId>challenge-talk</ResourceId>
            <Identifier>talk</Identifier><PerfectDialogueChallengeTrigger><ScoreCategories><string>Service</string>
            </ScoreCategories></PerfectDialogueChallengeTrigger><HasCombo>true</HasCombo><ComboCount>3</ComboCount>
            </Challenge></Challenges>)");
    }

    static Ref<SceneObject> Hud(const std::string& path) { return Ui("Menu/Area/ScenarioHud/" + path); }
    static bool IsShown(const Ref<SceneObject>& panel) { return panel->GetComponent<XuiShowable>()->IsShown(); }
    // Only lets time pass and touches nothing, in steps of a thirtieth of a second: 20 seconds are
    // about 600 steps. The condition is asked before each step, so one that holds already costs no
    // time, and once more at the end for the result.
    bool Await(const std::function<bool()>& condition, double seconds = 20) {
        for (double time = 0; time < seconds && !condition(); time += 1 / 30.0) Step(1 / 30.0);
        return condition();
    }
    /// On a phone and on a tablet.
    void LookAround() {
        // The step after each resize lets the layout follow before anything is looked at. The
        // screen is left at 360 by 640, and later checks of widths count on that.
        Look();
        Screen::Resize(1280, 800);
        Step();
        Look();
        Screen::Resize(360, 640);
        Step();
    }
    // Waits until the answer with this id is on the screen; an alternative without data is passed
    // over. The ASSERT only leaves this method, so after a failure the calling test goes on.
    void Choose(int id) {
        Ref<Component> line;
        ASSERT_TRUE(Await([&] {
            for (auto& each : Scenes::FindAllActive<SelectableDialogNodeAlternative>())
                if (each->Data() && each->Data()->id == id) line = each;
            return line != nullptr;
        }));
        Run(1.5);
        LookAround();
        Tap(line);
    }
};

TEST_F(DisplayTest, ATalkShowsWhatItIsWorth) {
    WriteTalk();
    greets = tidiesUp = false;
    SignIn();
    Begin("intro");
    ASSERT_TRUE(PlayUntil([] { return DialogManager::Instance()->IsInDialog(); }));
    Choose(2);
    // Answer 2 has both a score and a tip, hence the star and the tip together. They are checked
    // soon after the tap, while they are still up.
    Run(0.3);
    EXPECT_TRUE(IsShown(Hud("Tips/Place/Tip")));
    EXPECT_TRUE(IsShown(Hud("FlyingStar")));
    EXPECT_FALSE(IsShown(Hud("Under"))) << "what there is to do can wait";
    LookAround();
    Run(1);
    LookAround();
    EXPECT_TRUE(Await([] { return IsShown(Hud("Top/Score/Stars/Bar/Star1/Lit")); }));

    Choose(6);
    auto card = Ui("Overlays/Reflection");
    ASSERT_TRUE(Await([&] { return IsShown(card); }));
    // Five seconds without a tap must not close the card; only Continue leads on to node 9 and the
    // end of the talk.
    Run(5);
    LookAround();
    EXPECT_TRUE(IsShown(card)) << "there is time to think";
    Tap("Overlays/Reflection/Dialog/Continue");
    ASSERT_TRUE(Await([] { return !DialogManager::Instance()->IsInDialog(); }));
    EXPECT_EQ(ChallengeViewManager::TryGetView("talk")->TotalCount(), 1);
    EXPECT_EQ(StreakBonusViewManager::TryGetView("talk")->Host().FindAllBelow<StreakBonusIcon>().size(), 3u);
    Run(1);
    LookAround();
    Run(5);
    LookAround();

    ModuleManager::ExitToSummary();
    Run(2);
    LookAround();
    auto summary = Ui("Menu/Area/SummaryPanel/Card");
    EXPECT_EQ(summary->Find("More/Challenges")->Children().front()->Find("Count")->GetComponent<Text>()->GetText(),
              "1");
    EXPECT_LE(summary->Rect()->Size().x, 360);
    // Without its first letter the word matches both Exception and exception.
    for (auto& line : TakeLog()) EXPECT_THAT(line, testing::Not(testing::HasSubstr("xception")));
}

// The name doubles as the resource id. The value goes in unescaped and must hold no quotes or
// backslashes.
static std::string TextInput(const std::string& name, const std::string& value, const std::string& type = "String") {
    return R"({"__type": "FlowStringInput", "resource_id": ")" + name + R"(", "name": ")" + name + R"(", "type": ")" +
           type + R"(", "default_value": ")" + value + "\"}";
}

/// A flow of these steps alone, each with its inputs in JSON. The first one is there for loading.
static std::string Chain(const std::vector<std::pair<std::string, std::string>>& steps) {
    // The first step hangs on the load event, the second on the start event, and each later one on
    // the exit of the step before it. Steps A, B and C give the links load to A.in, start to B.in
    // and B.out to C.in; nothing follows A.out. Names serve as ids too, so a step can't occur
    // twice. Without steps only the two events remain, with no links at all.
    std::string nodes, links, before = "load";
    for (auto& [name, inputs] : steps) {
        nodes += R"({"__type": "CustomFlowNode", "type": "Custom", "resource_id": ")" + name + R"(", "name": ")" +
                 name + R"(", "custom_node_type": ")" + name + R"(", "inputs": [)" + inputs +
                 R"(], "outputs": [], "entries": [{"__type": "FlowExecPort", "resource_id": ")" + name +
                 R"(.in", "name": "In"}], "exits": [{"__type": "FlowExecPort", "resource_id": ")" + name +
                 R"(.out", "name": "Out"}]}, )";
        links += (links.empty() ? "" : ", ") + std::string(R"({"type": "Execution", "resource_id": ")") + name +
                 R"(.link", "from": ")" + before + R"(", "to": ")" + name + R"(.in"})";
        before = before == "load" ? "start" : name + ".out";
    }
    return R"({"resource_id": "flow-intro", "name": "Test", "variables": [], "nodes": [)" + nodes +
           R"({"__type": "EventFlowNode", "resource_id": "load", "type": "LoadEvent"},
            {"__type": "EventFlowNode", "resource_id": "start", "type": "StartEvent"}], "links": [)" +
           links + "]}";
}

TEST_F(DisplayTest, AFlowThatLeadsNowhereLeadsBackToTheMenu) {
    // Both events are there but lead to no step, so nothing ever takes the loading screen away.
    // The scenario has to give up by itself.
    server.Write("content/Flows/Intro.json", Chain({}));
    SignIn();
    EventBus::Publish(New<ModuleEvent::Selected>(FindScenario("intro")));
    ASSERT_TRUE(RunUntil([] { return Frame() == "Scenario"; }));
    ASSERT_TRUE(RunUntil([] { return Frame() == "MainMenu" && !LoadingScreen::IsShown(); }));
    Run(1);
    Look();
    EXPECT_THAT(Scenes::FindActive<PopupPanel>()->Content(), testing::HasSubstr("close the app and open it again"));
    EXPECT_THAT(TakeLog(), testing::Contains(testing::HasSubstr("has failed")));
}

TEST_F(DisplayTest, AFlowThatFailsMidwayLeadsBackToTheMenu) {
    // The screen is uncovered on loading. Then the start event leads to a dialogue that doesn't
    // exist, and the popup behind it is never reached through a step that fails.
    server.Write("content/Flows/Intro.json", Chain({{"HideLoadingScreen", ""},
                                                    {"SetDefaultDialogue", TextInput("Dialogue", "gone")},
                                                    {"ModuleIntroPopup", ""}}));
    SignIn();
    EventBus::Publish(New<ModuleEvent::Selected>(FindScenario("intro")));
    ASSERT_TRUE(RunUntil([] { return Frame() == "Scenario"; }));
    ASSERT_TRUE(RunUntil([] { return Frame() == "MainMenu" && !LoadingScreen::IsShown(); }));
    Run(1);
    EXPECT_THAT(Scenes::FindActive<PopupPanel>()->Content(), testing::HasSubstr("close the app and open it again"));
    LogsOnly({"The scenario intro ends, since its flow has failed."});
}

TEST_F(DisplayTest, AFlowThatEndsWithTheScreenCoveredAgainLeadsBackToTheMenu) {
    // Uncovers the screen on loading and covers it again on start, with no step after that.
    // Nothing has failed here, which is why the log speaks of a flow that leads nowhere.
    std::string inputs = TextInput("Text", "Later that day");
    for (auto color : {"Color", "TextColor", "LoadingBarColor"}) inputs += ", " + TextInput(color, "FF1D2B3E", "Color");
    inputs += R"(, {"__type": "FlowBooleanInput", "resource_id": "w", "name": "ShowWidget", "type": "Boolean"})";
    server.Write("content/Flows/Intro.json", Chain({{"HideLoadingScreen", ""}, {"ShowLoadingScreen", inputs}}));
    SignIn();
    Begin("intro");
    ASSERT_TRUE(RunUntil([] { return Frame() == "MainMenu" && IsMenuReady(); }));
    EXPECT_TRUE(Scenes::FindActive<PopupPanel>());
    EXPECT_THAT(TakeLog(), testing::Contains(testing::HasSubstr("leads nowhere")));
}

TEST_F(DisplayTest, AFlowThatEndsAtOnceBelowTheCoverLeadsBackToTheMenu) {
    // Neither step uncovers the screen, so the flow is over with the cover still up. The popup is
    // awaited first and the menu after it.
    const std::string allowed = R"({"__type": "FlowBooleanInput", "resource_id": "a", "name": "Allowed",
        "type": "Boolean", "default_value": true})";
    server.Write("content/Flows/Intro.json",
                 Chain({{"PlayAmbience", TextInput("ResourceId", "ambience-busy")}, {"SetPlayerMovement", allowed}}));
    SignIn();
    EventBus::Publish(New<ModuleEvent::Selected>(FindScenario("intro")));
    ASSERT_TRUE(RunUntil([] { return IsAlive(Scenes::FindActive<PopupPanel>()); }));
    EXPECT_TRUE(RunUntil([] { return Frame() == "MainMenu" && IsMenuReady(); }));
    EXPECT_THAT(TakeLog(), testing::Contains(testing::HasSubstr("leads nowhere")));
}

TEST_F(DisplayTest, WhoLeavesAShopWhoseFlowHasDoneAllHearsOfNoProblem) {
    // Here the last step uncovers the screen, and that makes the difference to the test above: the
    // flow is over too, but the player may stay and leaves without a popup.
    server.Write("content/Flows/Intro.json",
                 Chain({{"PlayAmbience", TextInput("ResourceId", "ambience-busy")}, {"HideLoadingScreen", ""}}));
    SignIn();
    Begin("intro");
    Run(1);
    EXPECT_EQ(Frame(), "Scenario") << "to look around for as long as one likes";
    ModuleManager::ExitToMainMenu(true, 0);
    ASSERT_TRUE(RunUntil([] { return Frame() == "MainMenu" && IsMenuReady(); }));
    EXPECT_FALSE(Scenes::FindActive<PopupPanel>());
    LogsOnly(FlowLines);
}

TEST_F(DisplayTest, AFlowThatEndsDuringAQuizLeadsToTheSummaryAlsoWhenABranchHasFailed) {
    // Turns the start event into a custom event called Branch but keeps its id, so the link to the
    // failing step still holds and the step runs only when the test publishes Branch. The text
    // searched for must match what Chain writes to the letter; otherwise find returns npos and
    // replace throws.
    std::string flow = Chain({{"HideLoadingScreen", ""}, {"SetDefaultDialogue", TextInput("Dialogue", "gone")}});
    const std::string start = R"("type": "StartEvent")";
    flow.replace(flow.find(start), start.size(), R"("type": "CustomEvent", "properties": [
        {"__type": "FlowStringProperty", "name": "Event Name", "value": "Branch"}])");
    server.Write("content/Flows/Intro.json", flow);
    SignIn();
    Begin("intro");
    // The order matters: the quiz is open first, then the branch fails, then the flow is reported
    // finished. Neither may close the quiz, and the summary comes once it has been played.
    MinigameManager::Play(std::vector<std::string>{"rk-broken"});
    ASSERT_TRUE(RunUntil(&Minigamer::HasActiveGame));
    EventBus::Publish(New<FlowEvent>("Branch"));
    EventBus::Publish(New<FlowFinishedEvent>());
    Run(1);
    EXPECT_TRUE(Minigamer::HasActiveGame());
    ASSERT_TRUE(PlayToSummary());
    EXPECT_FALSE(Scenes::FindActive<PopupPanel>());
    TakeLog();
}

TEST_F(DisplayTest, SoundsOfAShopThatComeLateStayOutOfTheMenu) {
    server.Write("content/Flows/Intro.json", Chain({{"HideLoadingScreen", ""},
                                                    {"PlayAmbience", TextInput("ResourceId", "ambience-busy")},
                                                    {"ModuleIntroPopup", ""}}));
    // The ambience is held back until the player is in the menu again. Waiting for a running
    // download before leaving makes sure that the sound was really asked for; otherwise silence in
    // the menu would prove nothing.
    server.Fail({.path = "*ambience-busy*", .held = true});
    SignIn();
    Begin("intro");
    ASSERT_TRUE(RunUntil([] { return VersionHandler::CurrentDownloadCount() > 0; }));
    ModuleManager::ExitToMainMenu(true, 0);
    ASSERT_TRUE(RunUntil([] { return Frame() == "MainMenu" && IsMenuReady(); }));
    server.Release();
    ASSERT_TRUE(RunUntil([] { return VersionHandler::CurrentDownloadCount() == 0; }));
    Run(0.5);
    EXPECT_FALSE(AudioManager::Instance()->IsPlayingAmbiance());
    LogsOnly(FlowLines);
}

TEST_F(DisplayTest, AScenarioDoesNotBeginWithoutItsPeople) {
    // Without Walter's bundle the scenario still opens its frame, but has to go back to the menu
    // instead of starting without him.
    server.Remove("content/Actors/ActorWalter.bundle");
    SignIn();
    EventBus::Publish(New<ModuleEvent::Selected>(FindScenario("intro")));
    ASSERT_TRUE(RunUntil([] { return Frame() == "Scenario"; }));
    ASSERT_TRUE(RunUntil([] { return Frame() == "MainMenu" && !LoadingScreen::IsShown(); }));
    Run(1);
    Look();
    EXPECT_EQ(Scenes::FindActive<PopupPanel>()->Content(),
              "A part of the shop is missing. Have you got a connection? Try again in a moment, or close the app and "
              "open it again.");
    LogsOnly({"Resource '", "MissingResourceException: ActorWalter", "Somebody of the scenario intro can'"});
}

TEST_F(DisplayTest, EverybodyIsThereBeforeAScenarioBegins) {
    SignIn();
    Begin("petter");
    // Both downloads have to be finished before the server stops, as nothing can be fetched
    // afterwards.
    EXPECT_TRUE(RunUntil([] { return !VersionHandler::ShouldDownloadResource("QuizAmira"); }))
        << "she talks in a page of the quiz";
    EXPECT_TRUE(RunUntil([] { return !VersionHandler::ShouldDownloadResource("q_lemon"); }))
        << "the shop's button asks for it";
    server.Stop();
    for (const char* role : {"role-ruth", "role-ken"}) { // he only comes as somebody who has a talk
        auto guest = Character::InstantiateByRoleId(role);
        // Pending ends with a failure as well as with success, so IsResolved is asked separately.
        EXPECT_TRUE(RunUntil([&] { return !guest.IsPending(); }));
        EXPECT_TRUE(guest.IsResolved()) << role << " comes in much later, when the network has gone";
    }
    LogsOnly({"Retrieving output from a 'Flow", "MacroTemplateFluxNode.SelectExit", "PlayDialogue ",
              "Variable 'outside'",
              // Whatever was just on its way to the server.
              "Saving PlayerPrefs failed", "ApiRequestException<", "CheckApiService ", "CheckContentService "});
}

TEST_F(DisplayTest, WhoIsStillOnTheWayCountsForTheLimitOfASpawner) {
    SignIn();
    Begin("intro");
    // The limit is one. No time passes between SpawnTask and the second CanSpawn, so Walter is
    // only on his way and must count already. The reset then calls him off, and he may not turn up
    // during the second that follows.
    std::vector<Ref<ITask>> customers = {New<TaskNpcProxy>("Walter"), New<TaskNpcProxy>("Ken")};
    auto settings = New<ModuleNpcTaskSettings>();
    settings->spawnSettings.maxTaskCount = 1;
    auto spawner = ModuleManager::CreateTaskSpawner(settings);
    spawner->SetTaskList(customers);
    spawner->StartActivity();
    EXPECT_TRUE(spawner->CanSpawn());
    spawner->SpawnTask(customers[0]);
    EXPECT_FALSE(spawner->CanSpawn());
    spawner->ResetController();
    Run(1);
    EXPECT_FALSE(Character::Tracker::TryGet("Walter")) << "nobody waits any more";
    LogsOnly(FlowLines);
}

TEST_F(DisplayTest, WhomTwoCallForAtOnceComesOnce) {
    SignIn();
    Begin("intro");
    // The second call comes before the first can have finished. Both have to resolve to the same
    // character, with one entry in the tracker.
    auto first = CharacterManager::Spawn("Walter"), second = CharacterManager::Spawn("Walter");
    ASSERT_TRUE(RunUntil([&] { return first.IsResolved() && second.IsResolved(); }));
    EXPECT_EQ(Character::Tracker::Archetypes()["Walter"].size(), 1);
    EXPECT_EQ(first.Value(), second.Value());
    TakeLog();
}

TEST_F(DisplayTest, AVideoIsShownWholeAndCanBeLeft) {
    // The macro and the file name are joined as they stand, so the macro has to end with a
    // separator.
    server.Write("content/count.mp4", *Files::Read(MERIVO_TEST_VIDEOS "count.mp4"));
    server.Write("content/Flows/Intro.json",
                 Chain({{"HideLoadingScreen", ""},
                        {"PlayVideo", TextInput("ResourceId", "count") +
                                          R"(, {"__type": "FlowBooleanInput", "resource_id": "f", "name": "UseFades",
                            "type": "Boolean", "default_value": false})"},
                        {"ModuleIntroPopup", ""}}));
    SignIn();
    Begin("intro");
    auto panel = Ui("Menu/VideoPlayer");
    // Waiting for half a second of video time shows that it is really playing, not just that its
    // panel is open.
    ASSERT_TRUE(RunUntil([&] { return IsShown(panel) && VideoController::VideoTime() > 0.5; }))
        << testing::PrintToString(TakeLog());
    EXPECT_FALSE(IsShown(Ui("Menu/Area/ScenarioHud/Spare"))) << "a quiz would begin over the video";
    LookAround();
    // LookAround has left the screen at 360 by 640, so the picture fills the width but not the
    // height.
    Vector2 size = panel->Find("Picture")->Rect()->Size();
    EXPECT_FLOAT_EQ(size.x, 360);
    EXPECT_LT(size.y, 640) << "it keeps its shape";
    Tap("Menu/Area/ScenarioHud/Top/Leave");
    ASSERT_TRUE(PlayUntil([] { return Frame() == "MainMenu"; }, 1)) << testing::PrintToString(TakeLog());
    EXPECT_FALSE(VideoController::IsPlaying());
    EXPECT_FALSE(IsShown(panel));
    EXPECT_TRUE(RunUntil([] { return !LoadingScreen::IsShown(); }));
    Run(2);
}

TEST_F(DisplayTest, LearnersHearOfFaultsAndOfTheTimeThatIsLeft) {
    // The 3600 seconds of play time are the 01h 00m 00s in the popup. The 20 seconds of the
    // time-out matter at the end of the test.
    server.Write(
        "content/Settings.xml",
        SettingsDocument({{"TotalPlayTime", 3600}, {"TimeOutInSeconds", 20}, {"BlockOutPeriodLengthInHours", 0}}));
    SignIn();
    // Gathers the texts of all active popups, with a bar after each so that two of them can't form
    // a match together. With no popup the result is empty, which is how the test knows that the
    // last one is closed.
    auto words = [] {
        std::string all;
        for (auto& popup : Scenes::FindAllActive<PopupPanel>())
            for (auto& text : popup->Host().FindAllBelow<TextGraphic>()) all += text->GetText() + "|";
        return all;
    };
    EXPECT_TRUE(RunUntil([&] { return words().find("You have 01h 00m 00s left.") != std::string::npos; })) << words();
    Look();
    ASSERT_TRUE(PlayUntil([&] { return words().empty(); }));

    auto notice = Ui("Overlays/Area/Notices/Notice");
    // Used in the menu and again in a scenario, since the notice must appear and close in both.
    // The long words try the layout on both screen sizes.
    auto report = [&] {
        auto error = New<ErrorNotification>("Überprüfen Sie bitte Ihre Datenschutzgrundverordnungseinstellungen.",
                                            "Keine Verbindung");
        EventBus::Publish(error);
        Run(0.5);
        LookAround();
        EXPECT_EQ(notice->GetComponent<TwoStatePanel>()->State(), TransitionState::Shown);
        Tap("Overlays/Area/Notices/Notice/Head/Close");
        Run(0.3);
        EXPECT_EQ(notice->GetComponent<TwoStatePanel>()->State(), TransitionState::Hidden);
    };
    report();
    Begin("intro");
    report();
    EventBus::Publish(New<FloatyScoreNotification>("Friendly!", 10, std::nullopt));
    Run(0.5);
    EXPECT_EQ(notice->GetComponent<TwoStatePanel>()->State(), TransitionState::Hidden) << "scores float elsewhere";

    ASSERT_TRUE(PlayUntil([] { return DialogManager::Instance()->IsInDialog(); }));
    // Await taps nothing, so the talk stands untouched until the time-out of 20 seconds has
    // passed; 40 leave room for the way back to the menu.
    ASSERT_TRUE(Await([&] { return Frame() == "MainMenu"; }, 40)) << "nobody is there any more";
    ASSERT_TRUE(RunUntil([] { return !LoadingScreen::IsShown(); }));
    EXPECT_THAT(words(), testing::HasSubstr("Are you still there?"));
    Look();
    LogsOnly(FlowLines);
}

}

}
