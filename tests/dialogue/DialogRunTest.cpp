/*
 * Plays whole conversations through the dialogue manager and checks what the rest of the game
 * hears of them. A test loads a text built from nested Npc and You nodes, starts it by name, lets
 * time pass and makes choices. The events arrive in one string, which shows their order. Around
 * this path the tests cover voices, requirements, scores, pauses, timelines, reflections and the
 * camera, and above all that a dialogue which ends early, oddly or with an exception still lets go
 * of its people.
 */
#include "DialogueTest.h"
#include "dialogue/DialogNodeSelectionTracking.h"
#include "dialogue/DialogueCameraManager.h"
#include "dialogue/timeline/TimelineEvents.h"
#include "dialogue/views/DialogReflectionPanel.h"
#include "engine/audio/AudioSource.h"
#include "engine/drawing/Camera.h"
#include "engine/physics/Collider.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Canvas.h"
#include "gui/panels/TwoStatePanel.h"
#include "model/notifications/FeedbackEventMessage.h"
#include "model/scoring/ScoreEventMessage.h"
#include "services/config/App.h"
#include "services/content/ServiceMonitor.h"
#include "services/content/VersionHandler.h"
#include "support/DemoServer.h"
#include "support/Sounds.h"
#include "world/cameras/VirtualCameraContext.h"
#include "world/player/Player.h"

namespace merivo {

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct DialogRunTest : DialogueTest {
    // The conversations need somebody to talk to. The person is made anew for each test, before
    // its body runs.
    Ref<Character> clerk = Person("Clerk");
    // Looks the manager up at each call, so no test holds on to an old instance.
    DialogManager& Manager() { return *DialogManager::Instance(); }
};

TEST_F(DialogRunTest, AConversationGoesFromLineToChoiceToEnd) {
    Load(Text(1, "Greeting", Npc(1, "Hello", Then(You(2, "Hi", Then(Npc(4, "Bye"))) + You(3, "Go away")))));
    ASSERT_TRUE(Start("Greeting"));
    EXPECT_EQ(TakeTold(), "Start NodeProcessing:1 NpcBeganTalking DialogTextEvent:1 ");
    EXPECT_EQ(clerk->GetDialogContext(), Manager().Controller()->GetDialogContext());
    // A line without a voice lasts 3 seconds here: nothing is told by 2.9, and the choices are
    // there by 3.1.
    Run(2.9);
    EXPECT_EQ(TakeTold(), "");
    Run(0.2);
    EXPECT_EQ(TakeTold(), "NodeSelectionRequired:2:3 ");
    // Choices without a time limit wait. These 5 seconds add nothing to what is told.
    Run(5);
    Choose(2);
    EXPECT_EQ(TakeTold(),
              "NodeProcessing:2 PlayerBeganTalking NodeSelected:2 "); // those of the class itself hear it first
    // The choice itself is told at once, but the node after it begins with the next step.
    Step();
    EXPECT_EQ(TakeTold(), "NodeProcessing:4 NpcBeganTalking DialogTextEvent:4 ");
    Run(3.1);
    EXPECT_EQ(TakeTold(), "End ");
    EXPECT_FALSE(Manager().IsInDialog());
    // The person is released at the end. Otherwise nobody could talk to the clerk again.
    EXPECT_FALSE(clerk->GetDialogContext());
    EXPECT_TRUE(clerk->Tags().Contains(NpcTags::HadTalk));
    EXPECT_EQ(Dialogs::GetDialog(1)->timesStartedCount, 1);
}

TEST_F(DialogRunTest, TagsReachWhomTheyAreFor) {
    auto player = Object("Player")->AddComponent<Player>();
    player->Host().AddComponent<Camera>();
    player->Host().SetTag("MainCamera");
    // One node carries all kinds of tags. They are told in the order in which they are written,
    // before the line itself begins.
    auto all =
        "<Tags><Tag name='addplayertag:Foo'/><Tag name='addtag:met'/><Tag name='mood_up'/>"
        "<Tag name='interaction_node'/><Tag name='tracked_node'/></Tags>";
    Load(Text(1, "A", Npc(1, "x", all)));
    Step();
    int feedbacks = 0;
    EventBus::Subscribe<FeedbackEventMessage>([&] { feedbacks++; });
    ASSERT_TRUE(Start("A"));
    EXPECT_EQ(TakeTold(),
              "Start NodeProcessing:1 TagAddedToPlayer:Foo TagAddedToNpc:met CustomTag:mood_up "
              "Interaction:interaction_node NodeTracked:1 NpcBeganTalking DialogTextEvent:1 ");
    EXPECT_TRUE(player->Tags().Contains("foo"));
    EXPECT_TRUE(clerk->Tags().Contains("met"));
    EXPECT_EQ(clerk->GetMindsets()->GetMindset("MOOD")->Value(), 67);
    // The mood changed silently. Nothing asked for a message to the player.
    EXPECT_EQ(feedbacks, 0);
}

TEST_F(DialogRunTest, ALineLastsAsLongAsItsVoice) {
    DemoServer server;
    // Both voices last 5 seconds, longer than the 3 of a silent line, so the two durations can't
    // be confused.
    for (auto* voice : {"D1F1", "D1F2"}) server.Write("content/" + std::string(voice) + ".wav", Beep(5));
    Resources::AddFolder(server.ConfigFolder());
    ServiceMonitor::Initialize();
    VersionHandler::SelfInit();
    // Waits until the content list knows the voices, since a line started earlier would have none
    // to play.
    ASSERT_TRUE(RunUntil([] { return VersionHandler::HasResourceVersion("D1F2", App::State::Language()); }));
    auto player = scene.Load<Player>(R"({"name": "Player", "tag": "MainCamera", "components": ["Player", "Camera"]})");
    Load(Text(1, "A", Npc(1, "x", Then(You(2, "a", Then(Npc(3, "y")))))));
    ASSERT_TRUE(Start("A"));
    // The text is shown at once, while talking begins when the sound has arrived. A silent line
    // tells the two in the opposite order.
    EXPECT_EQ(TakeTold(), "Start NodeProcessing:1 DialogTextEvent:1 ");
    ASSERT_TRUE(HurryUntil([&] { return !told.empty(); }));
    EXPECT_EQ(TakeTold(), "NpcBeganTalking ");
    // After 4 seconds a silent line would be over, but the voice still has one to go. The next 1.1
    // seconds take it past its end.
    Run(4);
    EXPECT_EQ(TakeTold(), "");
    Run(1.1);
    EXPECT_EQ(TakeTold(), "NpcFinishedTalking NodeSelectionRequired:2 ");
    Choose(2);
    ASSERT_TRUE(HurryUntil([&] { return told.ends_with("PlayerBeganTalking "); }));
    auto voice = player->GetComponent<AudioSource>();
    EXPECT_TRUE(voice->IsPlaying());
    TakeTold();
    // Ending in the middle of the voice stops the sound and tells that the player has finished
    // before it tells the end.
    Manager().EndDialog();
    EXPECT_FALSE(voice->IsPlaying());
    EXPECT_EQ(TakeTold(), "PlayerFinishedTalking End ");
}

TEST_F(DialogRunTest, RequirementsDecideWhatCanBeSaid) {
    // An exclusive requirement that is met pushes aside the alternatives that have none.
    auto when = [](const std::string& text, bool exclusive = false) {
        return "<Requirement><Value>" + text + "</Value><Exclusive>" + (exclusive ? "true" : "false") +
               "</Exclusive></Requirement>";
    };
    // Pairs alternatives with the ids expected on offer, joined by colons. The clerk has no tag
    // "angry", so an equal sign drops node 3 and its opposite keeps it. The neutral mood can be
    // written as a word or as 0. A requirement that can't be read counts as not met, even an
    // exclusive one. Of five alternatives the two random ones are pruned, leaving three, and a
    // reflection gives way to an ordinary choice.
    const struct {
        std::string alternatives;
        const char* offered;
    } cases[] = {
        {You(2, "a") + You(3, "b", when("tag = angry")), "2"},
        {You(2, "a") + You(3, "b", when("tag != angry")) + You(4, "c"), "2:3:4"},
        {You(2, "a") + You(3, "b", when("mood = neutral", true)) + You(4, "c"), "3"},
        {You(2, "a") + You(3, "b", when("mood = 0", true)) + You(4, "c"), "3"},
        {You(2, "a") + You(3, "b", when("(((&", true)), "2"},
        {You(2, "a", Tag("random")) + You(3, "b", Tag("random")) + You(4, "c") + You(5, "d") + You(6, "e"), "4:5:6"},
        {You(2, "a", Tag("reflection_node")) + You(3, "b"), "3"},
    };
    Step();
    for (auto& [alternatives, offered] : cases) {
        // Each case loads its own dialogue under the same id and name, so the one before has to be
        // ended first.
        Load(Text(1, "A", alternatives));
        ASSERT_TRUE(Start("A"));
        EXPECT_EQ(told, "Start NodeSelectionRequired:" + std::string(offered) + " ");
        Manager().EndDialog();
    }
    LogsOnly({"The requirement '", "Pruned 2 nodes with '", "Pruned 1 reflection-nodes before player node selection"});
}

TEST_F(DialogRunTest, AScoreThatTheContentLacksTakesNothingElseAlong) {
    ScoringDefinition::Initialize(R"([{"name": "a", "category": "c", "value": 3, "resource_id": "known"}])");
    // The missing score stands first on purpose. If it stopped the processing, the 3 points of the
    // known one and the line itself would be lost.
    Load(Text(1, "A", Npc(1, "x", "<ScoreDefinitions><string>gone</string><string>known</string></ScoreDefinitions>")));
    int score = 0;
    EventBus::Subscribe([&](const ScoreEventMessage& message) { score += message.Score(); });
    ASSERT_TRUE(Start("A"));
    EXPECT_EQ(score, 3);
    EXPECT_THAT(told, HasSubstr("DialogTextEvent:1"));
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("ScoringDefinition with resourceId gone not found")));
}

TEST_F(DialogRunTest, AChoiceIsReportedWithWhatWouldHaveBeenBest) {
    DemoServer server;
    Resources::AddFolder(server.ConfigFolder());
    Settings::Get<AnalyticsSettings>().trackDialogNodeSelection = true; // asked for as dialogues load
    DialogNodeSelectionTracking::AutoInit();
    ScoringDefinition::Initialize(R"([{"name": "a", "category": "c", "value": 5, "resource_id": "five"},
        {"name": "b", "category": "c", "value": 7, "resource_id": "seven"}])");
    auto worth = [](const std::string& score) {
        return "<ScoreDefinitions><string>" + score + "</string></ScoreDefinitions>";
    };
    // The choices are worth 5, 7 and 7. Whoever takes node 1 is told of node 2, the first of the
    // better ones. Whoever takes node 3 already has the best value, so node 3 is reported as its
    // own best.
    Load(Text(1, "A", You(1, "x", worth("five")) + You(2, "y", worth("seven")) + You(3, "z", worth("seven"))));
    for (auto [chosen, best] : {std::pair(1, 2), {3, 3}}) {
        ASSERT_TRUE(Start("A"));
        Choose(chosen);
        ASSERT_TRUE(RunUntil([&] { return !server.Requests().empty(); }));
        auto event = DemoServer::Json::parse(server.Requests()[0]["body"].get<std::string>());
        // Empties the list, so that index 0 is the request of the next round and not the old one.
        server.ForgetRequests();
        EXPECT_EQ(event["EventName"], "DialogNodeSelection");
        EXPECT_EQ(event["EventData"]["NodeId"], "D1N" + std::to_string(chosen));
        EXPECT_EQ(event["EventData"]["BestSiblingId"], "D1N" + std::to_string(best)) << "the first of equals";
        EXPECT_EQ(event["EventData"]["BestSiblingScores"][0]["Value"], 7);
    }
}

TEST_F(DialogRunTest, APauseHoldsBetweenTwoNodesAndAnotherDialogueMayRun) {
    Load(Text(1, "A", Npc(1, "x", Then(Npc(2, "y")))) + Text(2, "B", Npc(1, "z")));
    Start("A");
    // A pause asked for during a line waits for the end of that line. Until then the promise is
    // pending, a second request gets the same promise, and no other dialogue may start.
    auto paused = Manager().PauseDialog();
    EXPECT_EQ(Manager().PauseDialog(), paused);
    EXPECT_FALSE(Manager().StartDialog("B"));
    Run(3.1);
    EXPECT_TRUE(paused.IsResolved());
    EXPECT_THAT(told, testing::EndsWith("Pause "));
    // The controller will soon belong to dialogue B, so the paused context has to be kept here to
    // resume it later.
    auto first = Manager().Controller()->GetDialogContext();
    ASSERT_TRUE(Start("B"));
    Run(3.1);
    EXPECT_THAT(TakeTold(), testing::EndsWith("End "));
    Manager().ResumeDialog(first);
    Step();
    // The talk goes on with node 2. The line that was finished before the pause is not repeated.
    EXPECT_THAT(told, HasSubstr("Resume NodeProcessing:2"));

    auto cancelled = Manager().PauseDialog();
    // Resuming before the pause has taken hold calls it off, and whoever waits for it learns that
    // through the rejection.
    Manager().ResumeDialog(first);
    EXPECT_TRUE(cancelled.IsRejected());
    cancelled.MarkHandled();
    EXPECT_TRUE(Manager().PauseDialog().Name().empty());
}

TEST_F(DialogRunTest, ATalkThatMakesWayForAResumedOneEnds) {
    Load(Text(1, "A", Npc(1, "x", Then(Npc(2, "y")))) + Text(2, "B", Npc(1, "z")));
    Start("A");
    Manager().PauseDialog().MarkHandled();
    Run(3.1);
    auto first = Manager().Controller()->GetDialogContext();
    Start("B");
    TakeTold();
    // Dialogue B is still in the middle of its line. It is ended within this call, before the
    // first one resumes, without a step between.
    Manager().ResumeDialog(first);
    EXPECT_EQ(TakeTold(), "End Resume ") << "its people would stand still for good";
    EXPECT_EQ(Manager().Controller()->GetDialogContext(), first);
}

TEST_F(DialogRunTest, AJumpArrivesWhateverTheEndOfTheOtherDialogueBrings) {
    Load(Text(1, "A", Npc(1, "x")) + Text(2, "B", Npc(1, "y")) + Text(3, "C", Npc(1, "z")));
    Start("A");
    // The last one ends with the scene, after this function.
    EventBus::Subscribe<DialogEvent::End>([this, isFirst = std::make_shared<bool>(true)] {
        // The flag is cleared before B starts, because the jump ends B as well and this handler
        // then runs again. The path is A, B and finally C, and the jump must not be content with
        // B.
        if (std::exchange(*isFirst, false)) Manager().StartDialog("B");
    });
    EXPECT_TRUE(Manager().Controller()->JumpTo(Dialogs::GetDialog("C")));
    EXPECT_EQ(Manager().Controller()->GetDialogContext()->GetDialog()->name, "C");
}

TEST_F(DialogRunTest, WhoWantsAPauseAtTheEndDoesntWaitForEver) {
    Load(Text(1, "A", Npc(1, "x")));
    Promise<> pause;
    // Asks for a pause while the dialogue is ending. No further node will come at which it could
    // take hold, so it must be rejected instead of staying pending.
    EventBus::Subscribe<DialogEvent::End>([&] { pause = Manager().PauseDialog(); });
    Start("A");
    Manager().EndDialog();
    EXPECT_TRUE(pause.IsRejected());
}

TEST_F(DialogRunTest, ATagPausesTheDialogue) {
    // The tag works like a pause asked for during the line: node 1 is spoken to its end, and node
    // 2 is held back.
    Load(Text(1, "A", Npc(1, "x", Tag("pause") + Then(Npc(2, "y")))));
    ASSERT_TRUE(Start("A"));
    Run(3.1);
    EXPECT_THAT(told, testing::EndsWith("Pause "));
}

TEST_F(DialogRunTest, ALineIsKnownBeforeItPlays) {
    Load(Text(1, "A", Npc(1, "x")));
    ASSERT_TRUE(Start("A"));
    auto line = Dialogs::GetDialog(1)->roots.front();
    // The context is created but not activated, and yet it already names its node.
    auto next = DialogNodeContext::Create(Manager().Controller()->GetDialogContext(), {line});
    EXPECT_EQ(next->GetDialogNode(), line);
}

TEST_F(DialogRunTest, QuickDecisionsAndReflectionsWaitForTheirViews) {
    // Node 1 has no words and just sets the limit of 7 seconds for the choices 2 and 3, so it is
    // not told as processed. Choice 2 leads through the reflection 4 to the summary 5.
    Load(Text(
        1, "A",
        You(1, "",
            Tag("quick_decision: 7") +
                Then(You(2, "a",
                         Then(Npc(4, "think", Tag("Reflection_Node") + Then(Npc(5, "sum", Tag("summary_node")))))) +
                     You(3, "b")))));
    float limit = 0;
    Ref<const DialogReflectionEvent> reflection;
    EventBus::Subscribe([&](const DialogEvent::QuickDecisionTimerStarted& message) { limit = message.timeLimit; });
    // Holds the event beyond its handler, as the test marks it as read later, the way a panel
    // would.
    EventBus::Subscribe([&](const DialogReflectionEvent& message) { reflection = &message; });
    ASSERT_TRUE(Start("A"));
    EXPECT_EQ(limit, 7);
    EXPECT_EQ(TakeTold(), "Start NodeSelectionRequired:2:3 QuickDecisionTimerStarted ");
    Choose(2);
    // A reflection has no time limit. After a whole minute it is still the last thing told.
    Run(60);
    ASSERT_TRUE(reflection);
    EXPECT_THAT(TakeTold(), testing::EndsWith("DialogReflectionEvent:4 "));
    // Being read is what completes the reflection node. The summary follows and ends the dialogue
    // by itself.
    reflection->MarkRead();
    EXPECT_TRUE(reflection->FinishedReading().IsResolved());
    Run(0.1);
    EXPECT_EQ(TakeTold(), "NodeProcessing:5 CustomTag:summary_node DialogSummaryEvent:5 End ");
    // Reading it a second time leaves a log line and no exception.
    EXPECT_NO_THROW(reflection->MarkRead()) << "its panel can be closed after the end";
    LogsOnly({"DialogNodeContext: Already complete!"});
}

TEST_F(DialogRunTest, AReflectionThatNobodySawDoesntDisturbTheNextOne) {
    auto canvas = Object("Canvas")->AddComponent<Canvas>();
    auto card = SceneObject::Create("Thought", &canvas->Host());
    SceneObject::Create("Text", card.Get());
    card->AddComponent<TwoStatePanel>();
    auto panel = card->AddComponent<DialogReflectionPanel>();
    Load(Text(1, "A", Npc(1, "first", Tag("reflection_node"))));
    ASSERT_TRUE(Start("A"));
    Run(0.1);
    // Ends the dialogue before anybody has read the reflection. The card must then close without
    // help.
    Manager().EndDialog();
    Run(1);
    ASSERT_FALSE(card->IsActive());
    // While switched off, the panel must not react to the reflection of B.
    panel->SetEnabled(false);
    Load(Text(2, "B", Npc(2, "second", Tag("reflection_node"))));
    ASSERT_TRUE(Start("B"));
    Run(1);
    EXPECT_FALSE(card->IsActive()) << "it is switched off";
    Manager().EndDialog();
    panel->SetEnabled(true);
    ASSERT_TRUE(Start("B"));
    Run(1);
    // After it is switched on again, the panel shows the text of the current reflection and
    // nothing left over from the first.
    EXPECT_EQ(panel->ReflectionText(), "second");
    // Closing the panel counts as reading. That completes the last node, and with it the dialogue.
    panel->ClosePanel();
    Run(1);
    EXPECT_FALSE(Manager().IsInDialog());
    LogsOnly({"DialogNodeContext: Already complete!"});
}

TEST_F(DialogRunTest, WhatCantBeSaidEndsTheDialogue) {
    // A tag that nobody gives to the clerk, so the requirement fails wherever it is used.
    const std::string never = "<Requirement><Value>tag = never</Value></Requirement>";
    // Four ways of having nothing to say: a root that is not allowed, a decision without choices
    // and with an unreadable time, no roots at all, and a line whose only answer is not allowed.
    Load(Text(1, "Nothing", You(1, "a", never)) + Text(2, "No choices", You(1, "", Tag("quick_decision:soon"))) +
         Text(3, "No roots", "") + Text(4, "Silent", Npc(1, "x", Then(You(2, "a", never)))));
    EXPECT_FALSE(Start("Nothing"));
    // The start is told before the nodes are filtered, so a failed start must also tell its end.
    // Listeners would otherwise wait for it.
    EXPECT_EQ(told, "Start End ");
    EXPECT_FALSE(clerk->GetDialogContext());
    EXPECT_FALSE(Start("No roots"));
    // Without roots the dialogue is refused before anything is told.
    EXPECT_EQ(told, "");
    EXPECT_FALSE(Start("No choices"));
    EXPECT_EQ(told, "Start End ");
    // The first line can be spoken, so this start succeeds. The dialogue ends after it, when no
    // answer remains.
    EXPECT_TRUE(Start("Silent"));
    Run(3.1);
    EXPECT_THAT(told, testing::EndsWith("End "));
    EXPECT_FALSE(Manager().IsInDialog());
    LogsOnly({"Found no suitable dialog-nodes. Dialog: Nothing", "No valid nodes after filtering requirements",
              "Cannot start dialog '", "The quick decision D", "Found no suitable dialog-nodes. Dialog: Silent"});
}

TEST_F(DialogRunTest, CuesComeInTimeAndEndWithTheirTimeline) {
    // The start is given in seconds from the beginning of the node. The name in lower case must
    // still find the clerk.
    auto mood = [](const std::string& name, const std::string& start) {
        return "<Meta><Timeline><TimelineItems><TimelineItemSetNPCMood><Start>" + start + "</Start><Mood>" + name +
               "</Mood><NPCName>clerk</NPCName></TimelineItemSetNPCMood></TimelineItems></Timeline></Meta>";
    };
    Load(Text(1, "A", Npc(1, "x", mood("Happy", "1") + Then(Npc(2, "y", mood("Sad", "0"))))));
    std::vector<std::string> moods;
    EventBus::Subscribe([&](const TimelineItemSetNPCMoodEvent& message) {
        EXPECT_EQ(message.character, clerk);
        moods.push_back(message.mood);
    });
    // The second round shows that the cues are armed anew with each start and that none is left
    // over from the round before.
    for (int round = 0; round < 2; round++) {
        moods.clear();
        Start("A");
        Run(0.9);
        EXPECT_THAT(moods, IsEmpty());
        // Now 1.2 seconds have passed, and the cue at 1 has come.
        Run(0.3);
        EXPECT_THAT(moods, ElementsAre("Happy"));
        // Node 2 begins after about 3 seconds and its cue at 0 comes with it, well within the 4.2
        // reached here.
        Run(3);
        EXPECT_THAT(moods, ElementsAre("Happy", "Sad"));
        Manager().EndDialog();
    }
}

TEST_F(DialogRunTest, ALineCallsWhatHappensInTheScene) {
    // The table listens for the method JarFalls and answers by activating its child, which was
    // loaded inactive.
    auto jar = scene
                   .Load(R"({"name": "Table", "components": [{"type": "TimelineCallback", "method": "JarFalls",
        "called": [{"target": "Jar", "method": "active", "argument": true}]}],
        "children": [{"name": "Jar", "active": false}]})")
                   ->Find("Jar");
    auto call = [](const std::string& name) {
        return "<Meta><Timeline><TimelineItems><TimelineItemCallback><Method>" + name +
               "</Method></TimelineItemCallback></TimelineItems></Timeline></Meta>";
    };
    // Nobody in the scene listens for the first name. It must neither move the jar nor keep the
    // second call from arriving.
    Load(Text(1, "A", Npc(1, "x", call("LampFalls") + Then(Npc(2, "y", call("JarFalls"))))));
    Start("A");
    Run(0.3);
    EXPECT_FALSE(jar->IsActive());
    Run(3);
    EXPECT_TRUE(jar->IsActive());
}

// Does nothing when activated or updated, so it stays current until the dialogue is ended from
// outside. Then it throws, in the middle of the clean-up.
class StubbornNode final : public DialogNodeContext {
public:
    explicit StubbornNode(const Ref<DialogContext>& context) : DialogNodeContext(context) {}

protected:
    void OnActivate() override {}
    void UpdateState() override {}
    void OnComplete() override { throw Exception("stubborn"); }
};

class StubbornNodes final : public Shared, public ISingleDialogNodeContextFactory {
    TYPE(StubbornNodes, Shared)
public:
    // Ignores the node and answers for each one. Once registered, the factory therefore replaces
    // the ordinary contexts, which is why no node is told below.
    Ref<DialogNodeContext> TryCreate(const Ref<DialogContext>& context, const Ref<DialogNode>&) override {
        return New<StubbornNode>(context);
    }
};

TEST_F(DialogRunTest, WhoeverFailsAtTheEndItsPeopleCanBeTalkedToAgain) {
    Load(Text(1, "A", Npc(1, "x")));
    // Kept in a variable because the same object has to be taken out of the register again.
    Ref<ISingleDialogNodeContextFactory> stubborn = New<StubbornNodes>();
    DialogNodeContext::RegisterNodeContextFactory(stubborn);
    ASSERT_TRUE(Start("A"));
    Manager().EndDialog();
    // Comes before the second start, which needs the ordinary contexts to succeed.
    DialogNodeContext::UnregisterNodeContextFactory(stubborn);
    EXPECT_EQ(TakeTold(), "Start End ");
    // The exception is logged, but it must not keep the clerk tied to the dead dialogue.
    EXPECT_FALSE(clerk->GetDialogContext());
    EXPECT_TRUE(Start("A"));
    LogsOnly({"Exception: stubborn"});
}

TEST_F(DialogRunTest, TheViewGoesToWhoTalksAlsoAfterAChangeOfScenes) {
    auto before = Scenes::Active(), shop = Scenes::Create("Shop");
    // What is made from here on belongs to the shop and outlives the unload below. That is why the
    // clerk is made again: the fixture's own one goes with the old scene.
    Scenes::SetActive(shop);
    auto camera = Object("Eye");
    camera->SetTag("MainCamera");
    camera->AddComponent<Camera>();
    clerk = Person("Clerk");
    auto staging = Object("Staging");
    Scenes::SetActive(before);
    // Added while the old scene is active, though its object belongs to the shop. The manager must
    // go on working when the active scene changes.
    staging->AddComponent<DialogueCameraManager>();
    Step();
    Scenes::Unload(before);
    Run(0.1);
    LogsOnly({"A character with Archetype '"});
    Load(Text(1, "A", Npc(1, "x")));
    ASSERT_TRUE(Start("A"));
    EXPECT_EQ(VirtualCameraContext::Current()->Name(), DialogueCameraManager::ContextName);
    Manager().EndDialog();
    // The end of the dialogue gives the view back to the default context.
    EXPECT_TRUE(VirtualCameraContext::Current()->IsDefaultContext());
}

TEST_F(DialogRunTest, TheViewGoesRoundAShelfThatWouldHideAMouth) {
    const Vector3 direct{0, 0, 1};
    auto shelf = Object("Shelf")->AddComponent<BoxCollider>();
    shelf->SetSize({0.2f, 1.6f, 0.2f});
    // The shelf is 1.6 high and centred at 0.8, so it reaches from the floor to 1.6, right in the
    // direct line.
    shelf->Host().SetPosition({0, 0.8f, 0.5f}); // their eyes are above it
    Step();
    EXPECT_NE(DialogueCameraManager::FindFreeView(clerk, direct), direct);
    // Lowered by 0.3, its top is at 1.3. That is below the mouth, and the direct view is free
    // again.
    shelf->Host().SetPosition({0, 0.5f, 0.5f});
    Step();
    EXPECT_EQ(DialogueCameraManager::FindFreeView(clerk, direct), direct);
}

TEST_F(DialogRunTest, HandlersMayEndTheDialogueInTheMiddleOfAnything) {
    Load(Text(1, "A", Npc(1, "x", Then(You(2, "a")))));
    // Runs the same talk once for each moment and ends it from inside the handler of that event.
    for (auto* moment : {"Start", "NodeProcessing", "NpcBeganTalking", "DialogTextEvent", "NodeSelectionRequired",
                         "NodeSelected", "PlayerBeganTalking"}) {
        bool isArmed = true;
        Action<DialogEvent&> end = [&](DialogEvent& message) {
            if (isArmed && message.GetType().Name() == moment) {
                // Disarmed first, because ending the dialogue sends further events to this same
                // handler.
                isArmed = false;
                Manager().EndDialog();
            }
        };
        EventBus::Subscribe(end);
        Start("A");
        Run(3.1);
        // For the earlier moments the dialogue is over by now. Only the last two need a choice to
        // be reached.
        if (Manager().IsInDialog()) Choose(2);
        Run(0.5);
        EXPECT_FALSE(isArmed) << moment;
        EXPECT_FALSE(Manager().IsInDialog()) << moment;
        EXPECT_FALSE(clerk->GetDialogContext()) << moment;
        // Keeps what was told from the first end on. If no end was told, substr throws and the
        // test fails.
        std::string late = told.substr(told.find("End "));
        for (auto* shown : {"DialogTextEvent", "NodeSelectionRequired"})
            EXPECT_THAT(late, testing::Not(HasSubstr(shown))) << moment << ": it would stay on the screen";
        // The handler refers to variables of this round, so it has to go before they do.
        EventBus::Unsubscribe(end);
    }
}

}

}
