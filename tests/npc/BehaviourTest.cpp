/*
 * Runs NPC behaviours, written as small XML kernels, through simulated time and checks where they
 * lead. The static builders nest into each other: steps go into states, states into a kernel, and
 * Npc or Walker loads that kernel and gives it to a new agent. Run lets time pass, and the tags on
 * the character tell which steps were reached and in what order. WalkingTest adds a floor,
 * navigation nodes and people who walk, and the conversation tests use the dialogues of
 * DialogueTest to pause and resume a behaviour.
 */
#include "dialogue/DialogueTest.h"
#include "engine/drawing/Camera.h"
#include "engine/math/Random.h"
#include "engine/navigation/NavAgent.h"
#include "model/scoring/ScoreEventMessage.h"
#include "npc/NpcEvents.h"
#include "npc/behaviour/AIAgent.h"
#include "npc/behaviour/AIConditions.h"
#include "npc/behaviour/AIEvents.h"
#include "npc/characters/CharacterIcons.h"
#include "npc/navigation/NPCNavigator.h"
#include "npc/navigation/NavigationNode.h"
#include "world/player/Player.h"

namespace merivo {

namespace {

using testing::AnyOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// NPCs with behaviours in a few lines. What a behaviour does is read from the tags that it leaves.
struct BehaviourTest : DialogueTest {
    // The fields go in unescaped, so that items can be nested. A value that might be read as
    // markup has to bring its own CDATA, as the operators in TasksChangeProperties do.
    static std::string Item(const std::string& name, const std::string& fields = "") {
        return "<" + name + ">" + fields + "</" + name + ">";
    }
    static std::string Mark(const std::string& tag) { return Item("AITaskAddTag", "<Tag>" + tag + "</Tag>"); }
    static std::string Wait(const std::string& seconds) {
        return Item("AITaskWait", "<WaitTime>" + seconds + "</WaitTime>");
    }
    // Leads to a single state; tests that need two targets write the exit out. For an
    // AIStateExitCondition the name is what the condition checks, such as a distance or a tag.
    static std::string Exit(const std::string& name, int next, const std::string& kind = "AIStateExit") {
        return Item(kind,
                    "<Name>" + name + "</Name><StateIds><StateId>" + std::to_string(next) + "</StateId></StateIds>");
    }
    // State 1 is the root, where a behaviour begins, so each kernel that is to run needs a state
    // with that id. The kind turns the same layout into an event state or a condition, and what
    // stands in "more" follows the exits, for example a SequenceEnter.
    static std::string State(int id, const std::string& sequence, const std::string& exits = "",
                             const std::string& kind = "AIState", const std::string& more = "") {
        return Item(kind, "<Id>" + std::to_string(id) + "</Id><Name>S" + std::to_string(id) + "</Name><IsRootState>" +
                              (id == 1 ? "true" : "false") + "</IsRootState><Sequence>" + sequence +
                              "</Sequence><Exits>" + exits + "</Exits>" + more);
    }
    static std::string Kernel(const std::string& name, const std::string& states) {
        return "<AIKernel><Name>" + name + "</Name><ResourceId>id-" + name + "</ResourceId><AllStates>" + states +
               "</AllStates></AIKernel>";
    }
    static void LoadKernels(const std::string& kernels) {
        AIKernels::InitializeAIKernels("<Kernels>" + kernels + "</Kernels>");
    }

    // The kernel is loaded as "Default" before the agent is added, because the agent gets its
    // brain without being told which. The step at the end lets the behaviour begin, so the root
    // state is already running when the test goes on.
    Ref<AIAgent> Npc(const std::string& states, Vector3 place = {}) {
        LoadKernels(Kernel("Default", states));
        auto person = Person("Clerk");
        person->Host().SetPosition(place);
        auto agent = person->Host().AddComponent<AIAgent>();
        Step();
        return agent;
    }
    // The camera and its tag are there for tests that ask Camera::Main() what the learner sees.
    Ref<Player> Learner(Vector3 place = {}) {
        auto player = Object("Player")->AddComponent<Player>();
        player->Host().AddComponent<Camera>();
        player->Host().SetTag("MainCamera");
        player->Host().SetPosition(place);
        return player;
    }
    // A space follows each tag, also the last one. A search for " talked " with a space in front
    // therefore matches only if another tag comes before it, such as the "hadtalk" that a
    // conversation leaves.
    static std::string Tags(const Ref<AIAgent>& agent) {
        std::string tags;
        for (auto& tag : agent->GetComponent<Character>()->Tags()) tags += tag + " ";
        return tags;
    }
};

TEST_F(BehaviourTest, StatesFollowEachOther) {
    // State 1 leaves "a" at once and "b" after 1 s, so 0.9 s shows just "a" and 1.2 s the whole
    // chain. The callback names no method and fails, which leads to state 3; a success would have
    // led back to state 1.
    auto npc = Npc(State(1, Mark("a") + Wait("1") + Mark("b"), Exit("Success", 2)) +
                   State(2, Mark("c") + Item("AITaskCallback"), Exit("Success", 1) + Exit("Failure", 3)) +
                   State(3, Mark("d") + Wait("0")));
    Run(0.9);
    EXPECT_EQ(Tags(npc), "a ");
    Run(0.3);
    EXPECT_EQ(Tags(npc), "a b c d ");
    Run(10);
    ASSERT_EQ(npc->Brain()->RunningStates().size(), 1);
    EXPECT_EQ(npc->Brain()->RunningStates()[0]->Name(), "S3") << "a wait of 0 never ends";
}

TEST_F(BehaviourTest, TheSignOverSomebodyIsInThePictureFromAnywhere) {
    Learner({0, 1.6f, 0});
    auto person = Object("Clerk");
    auto signs = Object("Icons", person);
    signs->SetLocalPosition({0, 2.08f, 0});
    signs->AddComponent<CharacterIcons>();
    // The distances go out and come back to 1, so a sign that was far away has to find its near
    // place again. Two bounds hold at once: the sign stays low enough in the picture and its lower
    // edge stays above the head. That edge is reckoned with the present scale, so a smaller sign
    // may hang lower.
    for (float distance : {1.0f, 1.5f, 2.5f, 8.0f, 1.0f}) {
        person->SetPosition({0, 0, distance});
        Step();
        const Vector3 place = signs->Position();
        EXPECT_LT(Camera::Main()->WorldToViewport(place).y, 0.8f) << "it lies behind the score from " << distance;
        EXPECT_GT(place.y - 0.146f * signs->LocalScale().x, 1.78f) << "it cuts their hair from " << distance;
    }
}

TEST_F(BehaviourTest, SignsOnThePersonThemselvesDontHoldThem) {
    Learner();
    // Here the icons sit on the same object as the character, not on a child as in the test above.
    // Moving or scaling their own object would move or scale the person, so both must stay as they
    // were set.
    auto person = scene.Load<CharacterIcons>(R"({"name": "People", "children": [
        {"name": "Clerk's head", "components": ["Character", "CharacterIcons"]}]})");
    Step();
    person->Host().SetPosition({1, 0, 4});
    Step();
    EXPECT_EQ(person->Host().Position(), Vector3(1, 0, 4));
    EXPECT_EQ(person->Host().LocalScale(), Vector3(1, 1, 1));
}

TEST_F(BehaviourTest, WaysThatPartAndMeetAgainDontMultiply) {
    // State 1 starts 2 and 3, and both lead back to 1 after about 0.2 s. If each arrival began a
    // run of its own, the number of states would double with each round, and 5 s have room for
    // more than twenty rounds.
    auto npc = Npc(State(1, Wait("0.1"),
                         Item("AIStateExit",
                              "<Name>Success</Name><StateIds><StateId>2</StateId><StateId>3</StateId></StateIds>")) +
                   State(2, Wait("0.1"), Exit("Success", 1)) + State(3, Wait("0.1"), Exit("Success", 1)));
    Run(5);
    EXPECT_LE(std::ranges::count(npc->Brain()->DebugText(), '\n'), 3) << "states at once";
}

TEST_F(BehaviourTest, WhoIsSentToWhatTheyDoAlreadyBeginsAnew) {
    auto npc =
        Npc(State(1, Wait("0.1"),
                  Item("AIStateExit",
                       "<Name>Success</Name><StateIds><StateId>2</StateId><StateId>3</StateId></StateIds>")) +
            State(2, Wait("1") + Mark("done") + Wait("0")) +
            State(3, Wait("0"),
                  Item("AIStateExitEvent", "<EventName>Again</EventName><StateIds><StateId>2</StateId></StateIds>")));
    // State 2 begins at about 0.1 s and would be done at about 1.1 s. The event at 0.8 s begins it
    // anew, which moves the end to about 1.8 s: nothing is marked at 1.5 s, but it is at 2 s. One
    // running state at the end means that state 3 was left and state 2 isn't there twice.
    Run(0.8);
    npc->FireEvent("Again");
    Run(0.7);
    EXPECT_EQ(Tags(npc), "");
    Run(0.5);
    EXPECT_EQ(Tags(npc), "done ");
    EXPECT_EQ(npc->Brain()->RunningStates().size(), 1u);
}

TEST_F(BehaviourTest, WhatIsAskedForTwiceBeginsTwiceAndRunsOnce) {
    auto npc =
        Npc(State(1, Wait("0"),
                  Item("AIStateExitEvent", "<EventName>Go</EventName><StateIds><StateId>2</StateId></StateIds>")) +
            State(2, Wait("0"), "", "AIState",
                  "<SequenceEnter><AITaskManipulateProperty><Property>Begun</Property><Operator>+</Operator>"
                  "<Value>1</Value></AITaskManipulateProperty></SequenceEnter>"));
    // No time passes between the two events. The enter sequence runs for each of them, so Begun
    // counts from nothing to 2, although a single run of state 2 is left.
    for (int i = 0; i < 2; i++) npc->FireEvent("Go");
    Run(0.1);
    EXPECT_EQ(npc->GetFloatProperty(GamePropertyType::Character, "Begun"), 2);
    EXPECT_EQ(npc->Brain()->RunningStates().size(), 1u);
}

TEST_F(BehaviourTest, AnEventStateRunsInPlaceOfTheTask) {
    // The AIEventHasTag step doesn't hold up the sequence: it keeps watching while the steps after
    // it run. When the tag appears, state 2 takes over until its AITaskYield, which lets the
    // waiting step of state 1 finish. State 2 itself never ends, because of its wait of 0, so
    // "went on" can't come from its end.
    auto npc = Npc(State(1, Item("AIEventHasTag", "<StateId>2</StateId><Tag>asked</Tag>") + Item("AITaskWaitForYield") +
                                Mark("went on")) +
                   State(2, Mark("listened") + Item("AITaskYield") + Wait("0"), "", "AIEventState"));
    Run(1);
    EXPECT_EQ(Tags(npc), "");
    npc->GetComponent<Character>()->Tags().Add("asked");
    Run(0.2);
    EXPECT_EQ(Tags(npc), "asked listened went on ");
}

TEST_F(BehaviourTest, EventStatesThatNameEachOtherTakeTurns) {
    auto asks = [](int state) {
        return Item("AIEventHasTag", "<StateId>" + std::to_string(state) + "</StateId><Tag>asked</Tag>") + Wait("0.5");
    };
    auto npc = Npc(State(1, asks(2)) + State(2, asks(3) + Mark("two"), "", "AIEventState") +
                   State(3, asks(2) + Mark("three"), "", "AIEventState"));
    // The tag arrives while state 1 waits, and from then on each watch holds: 1 calls 2, 2 calls
    // 3, and 3 names 2 again. If 3 gave way at once, the two would hand over to each other without
    // end. It sits out its 0.5 s instead and leaves "three".
    npc->GetComponent<Character>()->Tags().Add("asked");
    Run(1);
    EXPECT_EQ(Tags(npc), "asked three ");
}

TEST_F(BehaviourTest, EventsOfTheAgentLeadToOtherStates) {
    auto npc =
        Npc(State(1, Item("AITaskStartEventTimer", "<EventName>Bored</EventName><Time>2</Time>") + Wait("0"),
                  Item("AIStateExitEvent", "<EventName>Bored</EventName><StateIds><StateId>2</StateId></StateIds>")) +
            State(2, Mark("left") + Wait("0")));
    Run(1.9);
    EXPECT_EQ(Tags(npc), "");
    // With a time scale of 0 the next 5 s don't count for the timer. It still stands at about 1.9
    // of its 2 s when the scale is set back, so the 0.3 s at the end are enough to fire it.
    Clock::SetTimeScale(0);
    Run(5);
    Clock::SetTimeScale(1);
    EXPECT_EQ(Tags(npc), "");
    Run(0.3);
    EXPECT_EQ(Tags(npc), "left ");
}

TEST_F(BehaviourTest, WhoListensTwiceHearsItTwiceUntilTheyLeave) {
    auto npc = Npc(State(1, Wait("0")));
    int heard = 0;
    // Kept in a variable, so that adding and removing are given the same listener. It is added
    // twice and each removal takes away one entry: the first event adds 2, the second 1 and the
    // third nothing. The last removal finds no entry and has to put up with that.
    const Action<std::string> listener = [&heard](const std::string&) { heard++; };
    for (int i = 0; i < 2; i++) npc->AddEventListener(listener, "Bell");
    for (int expected : {2, 3, 3}) {
        npc->FireEvent("Bell");
        EXPECT_EQ(heard, expected);
        npc->RemoveEventListener(listener, "Bell");
    }
}

TEST_F(BehaviourTest, ConditionsChooseAnExit) {
    // The NPC stands at the origin, so the learner is 5 away on the ground; the height of 50
    // doesn't count. That makes 5.1 the first distance that is large enough, while with 4.9
    // neither number fits and the last exit is taken.
    Learner({3, 50, 4});
    struct Case {
        const char* kind;
        std::vector<std::string> exits;
        // The index of the exit that is expected. Exit i leads to state i + 10, which leaves the
        // tag "took" with that index.
        int taken;
    };
    for (auto& [kind, exits, taken] : std::vector<Case>{
             {"AIConditionDistance", {"2", "5.1", "x"}, 1},
             {"AIConditionDistance", {"2", "4.9", "x"}, 2},
             {"AIConditionTag", {"polite", "rude", "x"}, 1},
             {"AIConditionRandom", {"0", "0%", " 10 %"}, 2},
             {"AIConditionPlayerCanInteract", {"x", "y"}, 0},
             {"AIConditionPlayerInConversation", {"x", "y"}, 1},
             {"AIConditionOr", {"x", "y"}, 0},
         }) {
        std::string states, ways;
        for (size_t i = 0; i < exits.size(); i++) {
            ways += Exit(exits[i], static_cast<int>(i) + 10, "AIStateExitCondition");
            states += State(static_cast<int>(i) + 10, Mark("took" + std::to_string(i)) + Wait("0"));
        }
        // Seeded anew in each round, so that the draw doesn't depend on the cases before it.
        Random::Seed(3);
        auto npc = Npc(State(1, Wait("0.1"), Exit("Success", 2)) + State(2, "", ways, kind) + states);
        // This is still in time: the condition is state 2, which is reached after the 0.1 s that
        // state 1 waits.
        npc->GetComponent<Character>()->Tags().Add("rude");
        Run(0.3);
        EXPECT_THAT(Tags(npc), HasSubstr("took" + std::to_string(taken))) << kind;
        // Removed at once, so that the next round doesn't meet this Clerk beside its own.
        DestroyNow(Ref<SceneObject>(&npc->Host()));
    }
}

TEST_F(BehaviourTest, ComparisonsReadTheWrittenValueFirst) {
    // State 2 is never entered. It is there to be fetched from the brain, so that CheckExit can be
    // asked directly.
    auto npc = Npc(State(1, Wait("0")) + State(2, "", "", "AIConditionProperty"));
    auto& properties = npc->Properties();
    properties.SetProperty("Score", 4.0f);
    properties.SetProperty("Mood", "Moody");
    properties.SetProperty("Seen", true);
    auto* condition = dynamic_cast<AIConditionProperty*>(npc->Brain()->GetState(2));
    ASSERT_TRUE(condition);
    // The number in the text stands on the left when it is compared: with a Score of 4, "Score >=
    // 10" asks whether 10 >= 4 and holds. Equality of numbers allows a small difference. Strings
    // must match in case and have no order, while bools may be written in either case. A property
    // that was never set equals 0, and text without its blanks or its value doesn't hold.
    for (auto& [text, holds] : std::vector<std::pair<const char*, bool>>{
             {"Score >= 10", true},
             {"Score >= 3", false},
             {"Score < 10", false},
             {"Score == 4.00005", true},
             {"Score != 4", false},
             {"Score>=10", false},
             {"Mood == Moody", true},
             {"Mood == moody", false},
             {"Mood != Moody", false},
             {"Mood < Zoo", false},
             {"Seen == TRUE", true},
             {"Seen != false", true},
             {"Other == 0", true},
             {"Other", false},
             {"Other ==", false},
             {"", false},
         })
        EXPECT_EQ(condition->CheckExit(text), holds) << text;
}

TEST_F(BehaviourTest, NestedEventsNoticeWhatHappens) {
    auto custom = [](const char* name) {
        return std::string("<AIEvent xsi:type='AIEventCustomEvent'><EventName>") + name + "</EventName></AIEvent>";
    };
    auto npc =
        Npc(State(1, Item("AIEventAnd", "<StateId>2</StateId><Events>" + custom("A") + custom("B") + "</Events>") +
                         Wait("0")) +
            State(2, Mark("both") + Wait("0"), "", "AIEventState"));
    // B comes first although A is listed first, and 0.1 s pass between them. The And therefore has
    // to remember an event that has already happened; if it wanted both at the same moment, state
    // 2 would never be reached.
    npc->FireEvent("B");
    Run(0.1);
    EXPECT_EQ(Tags(npc), "");
    npc->FireEvent("A");
    Run(0.1);
    EXPECT_EQ(Tags(npc), "both ") << "B waited for its turn";
}

TEST_F(BehaviourTest, PressesFromAfarAreLostAndGlancesWait) {
    auto player = Learner({9, 0, 0});
    auto watch = [](const char* kind, int state) {
        return Item(kind,
                    "<InteractionDistance>2</InteractionDistance><StateId>" + std::to_string(state) + "</StateId>");
    };
    auto npc = Npc(State(1, watch("AIEventMouseDown", 2) + watch("AIEventMouseEnter", 3) + Wait("0")) +
                   State(2, Mark("pressed"), "", "AIEventState") + State(3, Mark("entered"), "", "AIEventState"));
    // Both events come while the learner is 9 away and the limit is 2. When the learner then
    // stands 1 away, just the enter event leads to its state: the press was dropped when it
    // happened out of reach, while the enter was kept.
    npc->FireEvent(AIAgent::EventNames::MouseDown);
    npc->FireEvent(AIAgent::EventNames::MouseEnter);
    Run(0.1);
    EXPECT_EQ(Tags(npc), "");
    player->Host().SetPosition({1, 0, 0});
    Run(0.1);
    EXPECT_EQ(Tags(npc), "entered ");
}

TEST_F(BehaviourTest, WhoGoesFromUnderThePointerComesBackWithoutIt) {
    auto npc = Npc(State(1, Item("AIEventIsMouseOver", "<StateId>2</StateId>") + Wait("0")) +
                   State(2, Mark("looked at") + Wait("0"), "", "AIEventState"));
    npc->OnPointerEnter(*New<PointerData>());
    // No time passes between the pointer's arrival and this, so state 2 has had no chance to
    // begin. Nothing reports that the pointer has left, either. Switching off has to forget the
    // pointer itself, or the NPC would be looked at again as soon as it is back.
    npc->Host().SetActive(false);
    Run(0.1);
    npc->Host().SetActive(true);
    Run(0.1);
    EXPECT_EQ(Tags(npc), "");
}

TEST_F(BehaviourTest, TasksChangeProperties) {
    auto change = [](const char* operation, const char* value) {
        return Item("AITaskManipulateProperty", std::string("<Property>P</Property><Operator><![CDATA[") + operation +
                                                    "]]></Operator><Value>" + value + "</Value>");
    };
    auto set = [](const char* type, const char* value) {
        return Item("AITaskSetProperty", std::string("<PropertyType>") + type +
                                             "</PropertyType><Property>Q</Property><Value>" + value + "</Value>");
    };
    // P runs through 0 + 8 = 8, 8 - 2 = 6, 6 * 4 = 24 and 24 / 3 = 8. The text values then build
    // "hi!" beside the number, since a name can hold a value of each type at the same time. That
    // is also why Q is both true and 3; the 3 is kept as a float, so GetInt finds 0. The type Game
    // puts the value with the properties that the agents share.
    auto npc = Npc(State(1, change("+", "8") + change("-", "2") + change("*", "4") + change("/", "3") +
                                change("+", "hi") + change("+", "!") + set("Character", "True") +
                                set("Character", "3") + set("Game", "x") + Wait("0")));
    Run(0.3);
    EXPECT_FLOAT_EQ(npc->Properties().GetFloat("P"), 8);
    EXPECT_EQ(npc->Properties().GetString("P"), "hi!");
    EXPECT_TRUE(npc->Properties().GetBool("Q"));
    EXPECT_EQ(npc->Properties().GetFloat("Q"), 3);
    EXPECT_EQ(npc->Properties().GetInt("Q"), 0);
    EXPECT_EQ(AIAgent::GameProperties().GetString("Q"), "x");
}

TEST_F(BehaviourTest, ABehaviourCanBeKeptLongerThanItsNpc) {
    auto npc = Npc(State(1, Mark("a") + Wait("0")));
    // This is the brain from before the transplant, and the next one is its successor. Both
    // outlive the NPC here, and letting go of npc drops the test's own hold on the agent. Resuming
    // and ticking them must then work without an owner; the test passes if nothing throws or
    // crashes.
    auto former = npc->Brain();
    npc->PerformBrainTransplant(AIKernels::Get("Default"));
    auto kernel = npc->Brain();
    DestroyNow(Ref<SceneObject>(&npc->Host()));
    npc = {};
    Run(0.1);
    for (auto& each : {former, kernel}) {
        each->ResumeKernel();
        each->Tick();
    }
}

TEST_F(BehaviourTest, StepsCallTheOtherPartsOfTheirNpc) {
    int asked = 0;
    EventBus::Subscribe<Character::DialogRequested>([&asked](auto&) { asked++; });
    // The method is found by its name on the NPC, and the message on the event bus proves that it
    // ran, once. The wait of 0 keeps the state from ending after the call.
    Npc(State(1, Item("AITaskCallback", "<Target>NPC</Target><Method>RequestDialog</Method>") + Wait("0")));
    Run(0.1);
    EXPECT_EQ(asked, 1);
}

TEST_F(BehaviourTest, AnNpcTalksAndGoesOn) {
    // Npc needs its qualifier here, because the Npc of this fixture hides the one of DialogueTest
    // that writes a line of dialogue.
    Load(Text(1, "Greeting", DialogueTest::Npc(1, "Hello")));
    auto npc = Npc(State(1, Item("AITaskStartDialog"), Exit("Success", 2) + Exit("Failure", 3)) +
                   State(2, Mark("talked") + Wait("0")) + State(3, Mark("failed") + Wait("0")));
    Run(1);
    EXPECT_TRUE(DialogManager::Instance()->IsInDialog());
    EXPECT_TRUE(npc->Brain()->IsPaused());
    Run(4);
    EXPECT_THAT(Tags(npc), HasSubstr(" talked "));
    EXPECT_FALSE(npc->Brain()->IsPaused());
}

TEST_F(BehaviourTest, AnNpcGoesOnAfterATalkInWhichAnotherHasTheLastWord) {
    Person("Boss");
    // The Clerk speaks first and the Boss, who has no agent, speaks last. The Clerk's behaviour
    // must go on when the dialogue ends, no matter who had the last line.
    Load("<Dialog id='1'><Name>Shift</Name><NPCs><NPC name='Clerk'/><NPC name='Boss'/></NPCs><Roots>" +
         DialogueTest::Npc(1, "Bye", Then("<DialogNode id='2' player='false'><NPC name='Boss'/></DialogNode>")) +
         "</Roots></Dialog>");
    auto npc = Npc(State(1, Item("AITaskEnableDialog", "<DialogName>Shift</DialogName>") + Item("AITaskStartDialog") +
                                Mark("talked") + Wait("0")));
    Run(10);
    EXPECT_THAT(Tags(npc), HasSubstr(" talked "));
}

TEST_F(BehaviourTest, AnotherConversationWaitsForThePauseOfThePresentOne) {
    Person("Boss");
    auto boss =
        "<Dialog id='2'><ResourceId>r2</ResourceId><Name>Speech</Name><NPCs><NPC name='Boss'/></NPCs>"
        "<Roots><DialogNode id='5' player='false'><NPC name='Boss'/></DialogNode></Roots></Dialog>";
    Load(Text(1, "Greeting", DialogueTest::Npc(1, "Hello")) + boss);
    // Speech is running before the Clerk gets a behaviour, so its very first step meets another
    // conversation. With PauseExistingDialog the step waits until that one is put aside, instead
    // of leaving by the Failure exit.
    ASSERT_TRUE(Start("Speech"));
    auto npc = Npc(State(1, Item("AITaskStartDialog", "<PauseExistingDialog>true</PauseExistingDialog>"),
                         Exit("Success", 2) + Exit("Failure", 3)) +
                   State(2, Mark("talked") + Wait("0")) + State(3, Mark("failed") + Wait("0")));
    Run(10);
    EXPECT_THAT(Tags(npc), HasSubstr(" talked "));
}

TEST_F(BehaviourTest, WhoseTalkIsPutAsideWaitsForItOrLeavesItForGood) {
    Person("Boss");
    Load(Text(1, "Greeting", DialogueTest::Npc(1, "Hello", Then(DialogueTest::Npc(2, "Bye")))) +
         "<Dialog id='2'><Name>Speech</Name><NPCs><NPC name='Boss'/></NPCs>"
         "<Roots><DialogNode id='5' player='false'><NPC name='Boss'/></DialogNode></Roots></Dialog>");
    auto npc = Npc(State(1, Wait("0")));
    ASSERT_TRUE(Start("Greeting"));
    // Fetched while Greeting is the dialogue in progress, to be asked again after Speech has run.
    // Greeting has two lines, so that there is something left of it to pause.
    auto greeting = DialogManager::Instance()->Controller()->GetDialogContext();
    DialogManager::Instance()->PauseDialog().MarkHandled();
    Run(4);
    ASSERT_TRUE(Start("Speech"));
    Run(4);
    ASSERT_THAT(TakeTold(), testing::EndsWith("End "));
    EXPECT_TRUE(npc->Brain()->IsPaused()) << "the other's talk is over, not this one";
    EXPECT_TRUE(greeting->IsPaused());
    // The paused Greeting has lost its speaker and can't be resumed, so it ends now. That is the
    // second "End "; the first one belonged to Speech.
    DestroyNow(Ref<SceneObject>(&npc->Host()));
    EXPECT_EQ(TakeTold(), "End ");
}

TEST_F(BehaviourTest, KernelsComeFromTheContent) {
    LoadKernels("<!-- " + Kernel("A", "") + " -->\n" + Kernel("A", State(1, Mark("x"))) +
                "\n<AIKernel><Name>A</Name><ResourceId>second</ResourceId></AIKernel>" +
                "\n<AIKernel>\n<AllStates><AIState><Id>x</Id></AIState></AllStates></AIKernel><AIKernel />" +
                Kernel("C", ""));
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("Duplicate AIKernel name 'A'"),
                                       AllOf(HasSubstr("AIKernel 3"), HasSubstr("line 5")),
                                       HasSubstr("missing the 'Name'"), HasSubstr("missing the 'ResourceId'")));
    EXPECT_TRUE(AIKernels::Get("C"));
    EXPECT_TRUE(AIKernels::Get("A")->GetState(1));
    EXPECT_NE(AIKernels::Get("A"), AIKernels::Get("A")) << "each NPC has its own";
    // The second "A" loses just its name to the first. It is still found by its resource id, and
    // having no state 1 tells the two apart.
    EXPECT_FALSE(AIKernels::TryGetByResourceId("second")->GetState(1));
    // A document with a root but no kernels leaves the loaded ones in place, so "A" is still
    // found. It goes when a document that does hold a kernel is read further down.
    LoadKernels("");
    EXPECT_TRUE(AIKernels::Get("A"));
    EXPECT_FALSE(AIKernels::InitializeAIKernels("").IsRejected()) << "some products have none";
    EXPECT_THAT(TakeLog(), Contains(HasSubstr("Couldn't load AIKernels xml")));
    AIKernels::LoadKernels(Kernel("B", ""));
    EXPECT_THAT(TakeLog(true), Contains(HasSubstr("No AIKernel nodes"))) << "the root is none itself";
    AIKernels::LoadKernels("\xEF\xBB\xBF<Kernels>" + Kernel("B", "") + "</Kernels>"); // as some editors save it
    EXPECT_FALSE(AIKernels::Get("A"));
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("AIKernel not found 'A'.")));
}

TEST_F(BehaviourTest, BehavioursOfOtherProductsFindTheStepsThatNobodyHereUses) {
    // None of these elements appears in the other tests here. No NPC runs the kernel: what counts
    // is that each name is known when the content is read.
    const std::string steps =
        "<AIEventCallback/><AIEventMouseLeave/><AIEventMouseUp/><AIEventPlayerCanInteract/><AIEventPlayerHasTag/>"
        "<AIEventPlayerInConversation/><AIEventTouchTap/><AITaskChangeMousePointer/><AITaskDisableDialog/>"
        "<AITaskFireEvent/><AITaskFireGlobalEvent/><AITaskIdle/><AITaskModifyMindset/><AITaskModifyScore/>"
        "<AITaskPopMousePointer/><AITaskPushMousePointer/><AITaskRemoveTag/><AITaskSetAnimatorBool/>"
        "<AITaskSetAnimatorFloat/><AITaskShowCombatText/><AITaskShowInfo/><AITaskStopEventTimer/><AITaskTODO/>";
    LoadKernels(Kernel("Other", State(1, steps) + State(2, "", "", "AIConditionAnd"))); // the log names what is unknown
    EXPECT_TRUE(AIKernels::Get("Other"));
}

/// A floor to walk on. Its people have no steps of their own, so that their agents carry them.
struct WalkingTest : BehaviourTest {
    // A member, so the floor is there before a test places anybody. The box is 1 high with its
    // centre at -0.5, which puts its top at height 0, and it reaches from -10 to 10 in x and z.
    Ref<SceneObject> floor = scene.Load(R"({"name": "Floor", "components": ["NavSurface"], "children": [
        {"name": "Ground", "position": [0, -0.5, 0], "components": [{"type": "BoxCollider", "size": [20, 1, 20]}]}]})");
    // The alias is what steps use to name the node, and it serves as the object's name too. A node
    // with the default of 0 visitors still lets somebody come.
    Ref<NavigationNode> Node(const std::string& type, const std::string& alias, Vector3 place, int maxVisitors = 0) {
        return scene.Load<NavigationNode>(R"({"name": ")" + alias + R"(", "position": [)" + std::to_string(place.x) +
                                          ", 0, " + std::to_string(place.z) + R"(], "components": [{"type": ")" + type +
                                          R"(", "alias": ")" + alias + R"(", "maxVisitors": )" +
                                          std::to_string(maxVisitors) + "}]}");
    }
    // The object is inactive while it is put together, so that its parts start when the position,
    // the archetype and the other parts are all there. The name holds x cut to a whole number: 3.9
    // gives "Walker3". Loading replaces the "Default" kernel, but walkers that are already there
    // keep their own.
    Ref<AIAgent> Walker(const std::string& states, Vector3 place) {
        LoadKernels(Kernel("Default", states));
        auto object = Object("Walker" + std::to_string(static_cast<int>(place.x)));
        object->SetActive(false);
        object->SetPosition(place);
        object->AddComponent<NavAgent>();
        auto character = object->AddComponent<Character>();
        character->SetVirtual(true);
        Character::Util::SetArchetype(character, object->Name());
        object->AddComponent(*Types::Find("NPCNavigator", TypeOf<Component>()));
        auto agent = object->AddComponent<AIAgent>();
        object->SetActive(true);
        return agent;
    }
    static std::string GoTo(const std::string& alias) {
        return Item("AITaskSetNavigationTarget", "<NavigationNode>" + alias + "</NavigationNode>") +
               Item("AITaskMoveToTarget");
    }
};

TEST_F(WalkingTest, PeopleOfANewSceneGoOnWalkingWhenTheOneBeforeIsGone) {
    auto shop = Scenes::Active(), before = Scenes::Create("Before");
    auto person = Object("Person");
    person->AddComponent<NavAgent>();
    // The navigator is added while the other scene is the active one, although the person belongs
    // to the shop. Anything it sets up for walking must not hang on the active scene, since that
    // is unloaded before MoveTo is called.
    Scenes::SetActive(before);
    auto navigator = person->AddComponent<NPCNavigator>();
    Scenes::SetActive(shop);
    Scenes::Unload(before);
    Run(0.1);
    navigator->MoveTo(Vector3{5, 0, 0});
    Run(10);
    EXPECT_LT(Distance(person->Position(), {5, 0, 0}), 0.45);
}

TEST_F(WalkingTest, NodesTakeOnlyAsManyAsTheyHaveRoomFor) {
    Node("NavigationNode", "bench", {5, 0, 0}, 1);
    auto states = State(1, GoTo("bench"), Exit("Success", 2) + Exit("Failure", 3)) +
                  State(2, Mark("sits") + Wait("0")) + State(3, Mark("stands") + Wait("0"));
    auto first = Walker(states, {0, 0, 0});
    // One frame lets the first walker claim the only place before the second one asks for it.
    Step();
    auto second = Walker(states, {-3, 0, 0});
    Run(10);
    EXPECT_EQ(Tags(first), "sits ");
    EXPECT_LT(Distance(first->Host().Position(), {5, 0, 0}), 0.45);
    EXPECT_EQ(Tags(second), "stands ");
    // The place of somebody who is destroyed becomes free again. The third walker shows that, and
    // also that the second one, who was turned away, didn't keep a claim.
    DestroyNow(Ref<SceneObject>(&first->Host()));
    auto third = Walker(states, {-5, 0, 0});
    Run(15);
    EXPECT_EQ(Tags(third), "sits ");
}

TEST_F(WalkingTest, WhoFindsTheirPlaceTakenGoesOn) {
    Node("NavigationNode", "shelf", {5, 0, 0});
    auto other = Object("Other");
    other->SetPosition({5, 0, 0});
    other->AddComponent<NavAgent>();
    // The other person stands right on the shelf, so its exact spot can't be reached. The walk has
    // to end all the same, or the sequence would never get to "looks".
    auto walker = Walker(State(1, GoTo("shelf") + Mark("looks") + Wait("0")), {2, 0, 0});
    Run(15);
    EXPECT_EQ(Tags(walker), "looks ");
}

TEST_F(WalkingTest, WhoIsSentToWhereSomebodyStandsStopsBesideThem) {
    auto other = Object("Other");
    other->SetPosition({5, 0, 0});
    other->AddComponent<NavAgent>();
    auto feet = Walker(State(1, Wait("0")), {2, 0, 0})->GetComponent<NPCNavigator>();
    Step();
    feet->MoveTo(Vector3{5, 0, 0});
    Run(15);
    EXPECT_TRUE(feet->IsAtDestination()) << "a flow waits for that";
    // The limit is wider than the 0.45 used elsewhere, because two people can't stand on the same
    // spot.
    EXPECT_LT(Distance(feet->Host().Position(), {5, 0, 0}), 0.9);
}

TEST_F(WalkingTest, WhoWalksToWhatIsTakenAwayOnTheWayGoesOn) {
    auto shelf = Node("NavigationNode", "shelf", {5, 0, 4});
    auto walker = Walker(State(1, GoTo("shelf") + Mark("looks") + Wait("0")), {-3, 0, 4});
    Run(2);
    // The walker has 8 to go and is still on the way. Losing the node must neither stop the walk
    // nor leave the step waiting: they arrive where the shelf was and go on.
    DestroyNow(Ref<SceneObject>(&shelf->Host()));
    Run(10);
    EXPECT_EQ(Tags(walker), "looks ");
    EXPECT_LT(Distance(walker->Host().Position(), {5, 0, 4}), 0.45);
}

TEST_F(WalkingTest, WhoGoesOnMakesRoom) {
    Node("NavigationNode", "bench", {5, 0, 0}, 1);
    Node("NavigationNode", "door", {-5, 0, 3}, 1);
    auto goesOn = State(1, GoTo("bench"), Exit("Success", 2)) +
                  State(2, Mark("sits") + Wait("2") + GoTo("door") + Mark("gone") + Wait("0"));
    auto sits = State(1, GoTo("bench"), Exit("Success", 2) + Exit("Failure", 3)) + State(2, Mark("sits") + Wait("0")) +
                State(3, Mark("stands") + Wait("0"));
    auto first = Walker(goesOn, {3, 0, 0});
    Run(20);
    EXPECT_EQ(Tags(first), "sits gone ");
    // The bench has room for one, and the first visitor wasn't destroyed but walked on to the
    // door. If the claim on the bench outlived that, the second would leave by the Failure exit
    // and be marked "stands".
    auto second = Walker(sits, {2, 0, 0});
    Run(10);
    EXPECT_EQ(Tags(second), "sits ");
}

TEST_F(WalkingTest, AQueueMovesUp) {
    auto till = As<QueueNavigationNode>(Node("QueueNavigationNode", "till", {5, 0, 0}));
    auto queue = [](const char* task) { return Item(task, "<NavigationNode>till</NavigationNode>"); };
    // Entering the queue lasts until the walker is in front, so "first" marks the moment when
    // their turn comes. They hold the till for 4 s and then make room.
    auto states = State(1, queue("AITaskEnterQueueAtNode") + Mark("first") + Wait("4") +
                               queue("AITaskExitQueueFromNode") + Mark("served") + Wait("0"));
    std::string order;
    EventBus::Subscribe<NpcEvent::QueueExited>(
        [&](const NpcEvent::QueueExited& message) { order += message.GetCharacter()->Archetype() + " "; });
    // They start at growing distances from the till, so they arrive in the order a, b, c. Their
    // names are Walker3, Walker0 and Walker-4.
    auto a = Walker(states, {3, 0, 1}), b = Walker(states, {0, 0, 1}), c = Walker(states, {-4, 0, 1});
    Run(9);
    EXPECT_EQ(till->AgentInFront(), b);
    ASSERT_EQ(till->VisitingAgents().size(), 2);
    EXPECT_LT(Distance(c->Host().Position(), {5, 0, -1}), 0.45) << "behind the first";
    // The one in front vanishes without the step that leaves the queue. c has to move up all the
    // same, and since b never left properly, its name is missing from the order of exits.
    DestroyNow(Ref<SceneObject>(&b->Host()));
    Run(12);
    EXPECT_EQ(Tags(c), "first served ");
    EXPECT_EQ(order, "Walker3 Walker-4 ");
    EXPECT_FALSE(till->AgentInFront());
}

TEST_F(WalkingTest, WhoCantGetToTheirPlaceInAQueueHoldsNobodyUp) {
    Node("QueueNavigationNode", "till", {5, 0, 0});
    auto states =
        State(1, Item("AITaskEnterQueueAtNode", "<NavigationNode>till</NavigationNode>") + Mark("first") + Wait("0"));
    auto first = Walker(states, {4, 0, 0});
    Run(2);
    auto second = Walker(states, {3.9f, 0, -1});
    Run(0.1);
    // The second is already in the queue when it loses its way of walking and is set down far off.
    // Once the first is gone, it would be next but can't come. The third, who joined behind it,
    // must get to the front nevertheless.
    second->GetComponent<NavAgent>()->SetEnabled(false);
    second->Host().SetPosition({0, 0, 5});
    auto third = Walker(states, {2, 0, -2});
    Run(5);
    DestroyNow(Ref<SceneObject>(&first->Host()));
    Run(5);
    EXPECT_EQ(Tags(third), "first ");
}

TEST_F(WalkingTest, WalksGoOnAfterAConversation) {
    Load(Text(1, "Greeting", DialogueTest::Npc(1, "Hello")));
    Node("NavigationNode", "bench", {8, 0, 0});
    auto npc = Walker(State(1, GoTo("bench") + Mark("there") + Wait("0")), {-8, 0, 0});
    Run(2);
    // The dialogue looks for a Clerk. The walker gets that archetype on the way, so the talk
    // interrupts a walk that has already begun.
    Character::Util::SetArchetype(npc->GetComponent<Character>(), "Clerk");
    ASSERT_TRUE(Start("Greeting"));
    Run(0.5);
    // Taken half a second into the talk, which leaves time to come to a halt. From then on the
    // walker may move less than 0.1 in 1.5 s.
    Vector3 place = npc->Host().Position();
    Run(1.5);
    EXPECT_LT(Distance(npc->Host().Position(), place), 0.1) << "it stands while it talks";
    Run(18);
    EXPECT_EQ(Tags(npc), "hadtalk there ");
}

TEST_F(WalkingTest, WalksOfEventStatesGoOnAfterAConversation) {
    Load(Text(1, "Greeting", DialogueTest::Npc(1, "Hello")));
    Node("NavigationNode", "bench", {8, 0, 0});
    // The watch in state 1 hands over to the event state, and the walk takes place there. Pausing
    // and resuming therefore has to reach the steps of an event state as well as those of the
    // state beneath it.
    auto npc = Walker(State(1, Item("AIEventProperty", "<StateId>2</StateId>") + Wait("0")) +
                          State(2, GoTo("bench") + Mark("there") + Wait("0"), "", "AIEventState"),
                      {-8, 0, 0});
    Run(2);
    Character::Util::SetArchetype(npc->GetComponent<Character>(), "Clerk");
    ASSERT_TRUE(Start("Greeting"));
    Run(22);
    EXPECT_EQ(Tags(npc), "hadtalk there ");
}

TEST_F(WalkingTest, WhoIsCalledBackMakesRoomWhereTheyWereGoing) {
    Node("NavigationNode", "bench", {8, 0, 0});
    Node("NavigationNode", "door", {-8, 0, 0}, 1);
    // The target is set before the watch and the walk comes after it. A call thus catches the
    // walker with the bench as target, and state 2 sends them to the door, where there is room for
    // one.
    auto first = Walker(State(1, Item("AITaskSetNavigationTarget", "<NavigationNode>bench</NavigationNode>") +
                                     Item("AIEventHasTag", "<StateId>2</StateId><Tag>called</Tag>") +
                                     Item("AITaskMoveToTarget") + Mark("sits") + Wait("0")) +
                            State(2, GoTo("door") + Wait("0"), "", "AIEventState"),
                        {0, 0, 0});
    first->GetComponent<Character>()->Tags().Add("called");
    Run(1);
    // Without the tag the watch no longer holds, so state 1 takes over again and finishes its own
    // walk. The claim on the door has to be given up at that moment; otherwise the second walker
    // would find it taken.
    first->GetComponent<Character>()->Tags().Remove("called");
    Run(10);
    EXPECT_EQ(Tags(first), "sits ");
    auto second = Walker(State(1, GoTo("door") + Mark("leaves") + Wait("0")), {-3, 0, 0});
    Run(10);
    EXPECT_EQ(Tags(second), "leaves ");
}

TEST_F(WalkingTest, WaysLeadOverTheCheapestNodes) {
    auto a = Node("NavigationNode", "a", {-4, 0, 0}), b = Node("NavigationNode", "b", {0, 0, 1}),
         c = Node("NavigationNode", "c", {4, 0, 0});
    scene.Load(
        R"({"name": "Wall", "position": [7, 1, 0], "components": [{"type": "BoxCollider", "size": [1, 2, 20]}]})");
    auto far = Node("NavigationNode", "far", {9, 0, 0});
    // The links between nodes are worked out once the wall and the last node are there, so that
    // the wall counts. It fills the floor from edge to edge in z and cuts off "far".
    for (auto& node : NavigationNodes::Nodes()) node->Process(true);
    EXPECT_THAT(NavigationPathFinder::Search(a, c), ElementsAre(a, b, c));
    // The cost adds up squared distances: a to b is 4 * 4 + 1 * 1 = 17 and b to c is the same, 34
    // together. The straight way from a to c would cost 8 * 8 = 64, which is why the path goes
    // over b. The cost is read before the next search begins.
    EXPECT_FLOAT_EQ(NavigationPathFinder::GetCost(*c), 34);
    EXPECT_THAT(NavigationPathFinder::Search(a, far), IsEmpty());
}

}

}
