/*
 * Runs the custom nodes of scenario flows in awkward cases: things that are missing, waits that
 * are broken off, events that come twice. Play puts a node into a flow whose last node leaves the
 * note "end", so TakeNotes shows how often control has passed it: nothing while it waits, "end"
 * for once. SpawnerFlowTest adds a running scenario with places for quizzes; there a test can have
 * the questions answered at once and find their names in asked. LogsOnly or TakeLog deals with the
 * messages that are expected on the way.
 */
#include "ScenarioTest.h"

#include "app/scenario/lifecycle/Objectives.h"
#include "app/scenario/lifecycle/Popup.h"
#include "app/scenario/scene/VideoController.h"
#include "app/scenario/tasks/MinigameNode.h"
#include "app/scenario/tasks/NpcSpawnController.h"
#include "app/shell/client/TeamScreen.h"
#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "dialogue/model/Dialogs.h"
#include "engine/files/Files.h"
#include "engine/resources/Resources.h"
#include "flow/engine/FlowTest.h"
#include "foundation/events/Requests.h"
#include "gui/Fader.h"
#include "minigames/Minigames.h"
#include "minigames/framework/Minigame.h"
#include "minigames/framework/Minigamer.h"
#include "minigames/kinds/truefalse/TrueFalseMinigameElement.h"
#include "npc/behaviour/AIAgent.h"
#include "npc/characters/Character.h"
#include "services/config/App.h"
#include "services/content/VersionHandler.h"
#include "ui/components/XuiMovable.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo {

namespace {

// Brings a character that the test has chosen into a flow, where other nodes read it from the
// output "Character".
class NextPersonNode final : public ExecutionFluxNode {
    TYPE(NextPersonNode, ExecutionFluxNode)
public:
    explicit NextPersonNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        // The handler is tied to the member and not to a value, so a connected node reads what
        // BeginExecute has stored.
        RegisterOutputHandler("Character", &NextPersonNode::character);
    }
    // Static, since the flow makes the node itself and the test has no hold of it. It outlives the
    // test, which therefore empties it at the end.
    static inline Ref<Character> next;

private:
    void BeginExecute() override {
        // Stored before EndExecute, because the node that comes next reads it.
        character = next;
        EndExecute();
    }
    Ref<Character> character;
};

/// Nothing that a run waits for may hold it up for good: what isn't there, what is broken off, and what comes twice.
struct ScenarioFlowTest : FlowTest {
    ScenarioFlowTest() {
        AddBindingTypes();
        AddModel();
        AddGui();
        AddUi();
        AddMinigames();
        AddWorld();
        AddDialogue();
        AddNpc();
        AddScenarios();
        // This is a copy, so the change takes effect only with SetConfig.
        auto config = App::AppConfig::Get();
        config.isOfflineApp = true;
        App::AppConfig::SetConfig(config);
        VersionHandler::SelfInit();
        scene.Load(R"({"name": "Sounds", "template": "Templates/World/Sounds"})");
        // The floor is 1 high with its centre at -0.5, so its surface lies at height 0. It reaches
        // from -15 to 15, which includes the spill at 9.
        scene.Load(R"({"name": "Shop", "components": ["NavSurface"], "children": [
            {"name": "Floor", "position": [0, -0.5, 0], "components": [{"type": "BoxCollider", "size": [30, 1, 30]}]},
            {"name": "Spill", "position": [9, 0, 0], "components": ["TwoStateObject",
                {"type": "Disorder", "identifier": "spill"}]}]})");
        // Kept for the tests, which take away its movement, give it back and check it.
        player = scene.Load<Player>(R"({"name": "Player", "template": "Templates/World/Learner"})");
        scene.Load(R"({"name": "Eye", "tag": "MainCamera", "components": ["Camera", "CameraBrain"]})");
        scene.Load(R"({"name": "Managers", "components": ["ModuleManager", "VideoController"]})");
        // The line is the template for new objectives and is inactive itself.
        scene.Load(R"({"name": "List", "components": [{"type": "ObjectivesManager", "objectiveTemplate": "Line",
            "content": "Content"}], "children": [{"name": "Content"}, {"name": "Line", "active": false, "components": [
                {"type": "Objective", "textMovable": "Text"}], "children": [
                {"name": "Text", "components": [{"type": "XuiMovable", "movableType": "MultiState"}]}]}]})");
        scene.Load(R"({"name": "Events", "components": ["EventSystem", "InputModule"]})");
        Run(0.2);
        // These two messages belong to the setup. They are dealt with here, so that the tests
        // needn't list them.
        LogsOnly({"No event system detected, clicks will not be detected", "No inputmodule found, spawning"});
    }
    // Puts one node between a start and the note "end". Older notes are thrown away first, so a
    // test sees those from now on. Inputs are written as Name:Type=value, and without the value
    // where nothing is set. The flow is handed back for tests that abort it.
    Ref<Flux> Play(const std::string& type, const std::string& inputs) {
        TakeNotes();
        // Types that begin with Start also give out the number of their spawner: StartSpawner gets
        // this output, StopSpawner doesn't.
        Node node{"node", type, inputs, type.starts_with("Start") ? "InstanceID:Int" : ""};
        node.kind = "CustomFlowNode";
        // The kind is the same for these nodes, so the type itself has to travel in the additional
        // JSON.
        node.more = R"(, "custom_node_type": )" + Quoted(type);
        return Start({Event("Start"), node, Note("end")}, {"Start > node.In", "node.Out > end.In"});
    }
    // The end of a talk that nobody has had. Listeners get a dialog with its resourceId and an
    // empty list of participants, so no talk has to be played for them.
    static Ref<DialogEvent::End> EndOf(const std::string& id) {
        auto dialog = New<Dialog>();
        dialog->resourceId = id;
        return New<DialogEvent::End>(New<DialogContext>(nullptr, dialog, std::vector<Ref<IDialogParticipant>>()));
    }
    Ref<Player> player;
};

// What these nodes name is gone or not set, no scenario is running, and nobody listens for popups.
// Control must nevertheless pass each of them once, within three seconds.
TEST_F(ScenarioFlowTest, FlowsPassOverWhatIsNotThere) {
    // Ends with a space, since further inputs are appended directly.
    const std::string spawner = "SpawnAllAtStart:Boolean=true SpawnCooldown:Int=1 MaxTaskCount:Int=0 ";
    const std::pair<const char*, std::string> nodes[] = {
        {"DisableCharacterClothing", "Character:Character"},
        {"DisableSceneObject", "Name:String=gone"},
        {"EnableCharacterClothing", "Character:Character"},
        {"EnableSceneObject", "Name:String=gone"},
        {"HideLoadingScreen", ""},
        {"LookAtCharacter", "Character:Character LookAt:Character"},
        {"LookAtPlayer", "Character:Character"},
        {"MessagePopup", "Header:String=a Message:String=b Button:String=c"},
        {"ModuleIntroPopup", ""},
        {"OnObjectiveCompleted", "Identifier:String=gone"},
        {"OnObjectiveIncremented", "Identifier:String=gone"},
        {"PlayAmbience", "ResourceId:String=gone"},
        {"PlayMervMinigame", "Minigame:String=gone"},
        {"PlayMervMinigameContainer", "Container:String=gone"},
        {"PlayVideo", "ResourceId:String=gone UseFades:Boolean=true"},
        {"PrepareVideo", "VideoResourceId:String=gone"},
        {"RunAnimation", "Character:Character Animation:String=Wave"},
        {"SetCharacterInteractable", "Character:Character"},
        {"SetTaskNpcReady", "Character:Character"},
        {"ShowLoadingScreen",
         "Color:Color=FF000000 Text:String=a TextColor:Color=FFFFFFFF "
         "LoadingBarColor:Color=FFFFFFFF ShowWidget:Boolean=true"},
        {"StartMinigameSpawner", spawner + "MinigameContainer:String=gone ChainLength:Int=1 Randomize:Boolean=true"},
        {"StartNpcSpawner", spawner + "DialogueCategory:String=gone AI:String=gone"},
        {"StartSpawner", spawner + "TaskIdentifier:String=gone OnClickedScoreDefinition:String"},
        {"StopSpawner", "InstanceID:Int=7 ResetTasks:Boolean=true"},
        {"WalkPlayerToCharacter", "Character:Character"},
        {"WalkPlayerToTask", "Identifier:String=gone"},
    };
    for (auto& [type, inputs] : nodes) {
        Play(type, inputs);
        Run(3);
        // A node that held up the flow would leave no note, and one that went on twice would leave
        // "end end".
        EXPECT_EQ(TakeNotes(), "end") << type;
        // A walk that comes to nothing must not leave the player unable to move.
        EXPECT_TRUE(player->CanMove()) << type;
    }
    // Given in part, so that one entry covers the different names that follow it.
    LogsOnly({"EventNode Load not found", "EnableSceneObjectNode ~ Could not find registered SceneObject '",
              "DisableSceneObjectNode ~ Could not", "Texts.TryGet(", "No listeners for type PromiseEvent<PopupAnswer>",
              "InvalidOperationException: Popup had no subscribers", "There is no minigame '",
              "MinigameManager ~ Tried to play minigames, but none were pro",
              "MinigameManager ~ There is no minigame container '",
              "Can't create spawner while there is no module running!"});
}

TEST_F(ScenarioFlowTest, FlowsGoOnOnceWhateverHappensToWhatTheyWaitFor) {
    // Keeps hold of the latest popup, so that answer can settle it after the message has been
    // delivered.
    Ref<Popup> popup;
    EventBus::Subscribe<Popup>([&](Popup& message) { popup = &message; });
    // A goal of 99 is out of reach: talk is called four times with three ends each, which makes 12
    // at most, so the objective isn't completed by counting.
    ObjectivesManager::AddObjective("talk", "Talk", 99, false, true);
    // The second answer must have no effect, although it differs from the first.
    auto answer = [&] {
        popup->Resolve(PopupAnswer::Accept);
        popup->Resolve(PopupAnswer::Decline);
    };
    auto talk = [] {
        // First comes a talk that nobody waits for, then the right one twice.
        for (auto* id : {"b", "a", "a"}) EventBus::Publish(EndOf(id));
    };
    auto complete = [] {
        // The objective is called talk, so TALK has to match it in spite of its capitals. It comes
        // twice, after one that isn't meant.
        for (auto* id : {"other", "TALK", "TALK"}) EventBus::Publish(New<ObjectiveEvent::Completed>(id));
    };
    // Pairs each node with what it waits for. Taking away the player's movement breaks off the
    // walk to the spill, and the flow has to go on then too.
    const std::tuple<const char*, const char*, std::function<void()>> cases[] = {
        {"MessagePopup", "Header:String=a Message:String=b Button:String=c", answer},
        {"OnObjectiveIncremented", "Identifier:String=talk", talk},
        {"WaitForDialogueEnd", "Dialogue:String=a", talk},
        {"WalkPlayerToTask", "Identifier:String=spill", [&] { player->SetMovementAllowed(false, true); }},
        {"OnObjectiveCompleted", "Identifier:String=talk", complete},
    };
    for (auto& [type, inputs, happens] : cases) {
        auto flux = Play(type, inputs);
        Run(1.5);
        // The node has to be waiting still, otherwise the note below wouldn't show that it was the
        // event that let the flow go on.
        EXPECT_EQ(TakeNotes(), "") << type;
        happens();
        Run(0.5);
        EXPECT_EQ(TakeNotes(), "end") << type;
        // Given back for the rest of the cases, since the walk has ended by losing it.
        player->SetMovementAllowed(true, true);

        // Aborted while it waits. What happens afterwards must not wake the node, or a run that is
        // over would go on.
        Play(type, inputs)->Abort();
        happens();
        Run(0.5);
        EXPECT_EQ(TakeNotes(), "") << type << " after the run";
        player->SetMovementAllowed(true, true);
    }
    LogsOnly({"EventNode Load not found", "Texts.TryGet("});
}

// The end of one talk has three listeners: a flow that fails right after it, a second flow, and an
// objective. The failure must stay with the first, while the second leaves its note and the
// objective counts.
TEST_F(ScenarioFlowTest, WhatFailsAfterATalkKeepsItsEndFromNobody) {
    // Built by hand, since Play would put a note behind the node and not something that fails.
    Node talk{"talk", "WaitForDialogueEnd", "Dialogue:String=a"};
    talk.kind = "CustomFlowNode";
    talk.more = R"(, "custom_node_type": "WaitForDialogueEnd")";
    // The condition isn't set, so the branch fails as soon as control reaches it. This flow is
    // started before the other two listen.
    auto flux = Start({Event("Start"), talk, {"bad", "Branch", "Condition:Boolean", "", "Yes"}},
                      {"Start > talk.In", "talk.Out > bad.In"});
    ObjectivesManager::AddObjective("talk", "Talk", 9, false, true);
    Play("WaitForDialogueEnd", "Dialogue:String=a");
    EventBus::Publish(EndOf("a"));
    EXPECT_TRUE(flux->HasFailed());
    EXPECT_EQ(TakeNotes(), "end");
    EXPECT_EQ(Scenes::FindActive<Objective>()->CountText(), "1/9");
    LogsOnly({"EventNode Load not found", "ArgumentOutOfRangeException: "});
}

TEST_F(ScenarioFlowTest, WhatThereIsToDoCanBeReadAgainAndCountsEachTalkOnce) {
    ObjectivesManager::AddObjective("jo", "Talk to Jo", 9, false, true);
    auto objective = Scenes::FindActive<Objective>();
    auto words = objective->Host().Find("Text")->GetComponent<XuiMovable>();
    // Long enough for a new objective to have hidden its words again. ShowTemporarily brings them
    // back, and they have to be gone once more after a total of six seconds.
    Run(5);
    EXPECT_FALSE(words->IsShown());
    objective->ShowTemporarily();
    Run(1);
    EXPECT_TRUE(words->IsShown());
    Run(5);
    EXPECT_FALSE(words->IsShown());

    auto jo = scene.Load<TaskNpc>(
        R"({"name": "Jo", "components": [{"type": "Character", "archetypeName": "jo"}, "TaskNpc"]})");
    // A finished task and the end of a talk both arrive for one conversation, so the count has to
    // go from 0 to 1 and not to 2.
    jo->FinishTask(true);
    EventBus::Publish(EndOf("talk"));
    EXPECT_EQ(objective->CountText(), "1/9");
    LogsOnly({"Character.ResolveHeadTransform("});
}

/// In a run, with two places for quizzes.
struct SpawnerFlowTest : ScenarioFlowTest {
    SpawnerFlowTest() {
        // Registered before the board is loaded, since the scene names this type.
        Types::Add<TestFrame>();
        scene.Load(R"({"name": "Board", "components": [{"type": "Storyboard", "startFrame": "Scenario"}], "children": [
            {"name": "Scenario", "components": ["TestFrame"]}]})");
        // Neither place has an identifier, so a controller that asks for one by name passes them
        // over.
        scene.Load(R"({"name": "Places", "children": [
            {"name": "A", "components": ["MinigameNode"]}, {"name": "B", "components": ["MinigameNode"]}]})");
        auto scenario = New<Scenario>();
        // A single empty flow is enough for a scenario that can be selected. Spawners depend on
        // this run: without it they are refused with a message in the log.
        scenario->steps.push_back(New<ScenarioFlow>());
        EventBus::Publish(New<ModuleEvent::Selected>(scenario));
        Run(1);
    }
    /// Two questions, packed with the app.
    void LoadQuizzes() {
        // The file has to be written before the folder is added and the index is read, as the
        // index gives just the id of the container and not its questions.
        const std::string folder = Files::DataFolder() + "/package";
        // Id and name are the same, so one word serves both to play a question and to find it in
        // asked.
        auto question = [](const std::string& name) {
            return "<TrueFalseMinigameElement><ResourceId>" + name + "</ResourceId><UniqueName>" + name +
                   "</UniqueName></TrueFalseMinigameElement>";
        };
        Files::Write(folder + "/Versioned/Texts/quiz.xml",
                     "<MinigameContainer><ResourceId>quiz</ResourceId><UniqueName>Quiz</UniqueName><Elements>" +
                         question("one") + question("two") + "</Elements></MinigameContainer>");
        Resources::AddFolder(folder);
        auto loaded = Minigame::Initialize(
            "<MinigameIndex><Containers><MinigameContainerIndex><ContainerResourceId>quiz"
            "</ContainerResourceId></MinigameContainerIndex></Containers></MinigameIndex>");
        while (loaded.IsPending()) Step();
        ASSERT_TRUE(loaded.IsResolved());
    }
    /// All that is asked is answered at once.
    void AnswerQuizzes() {
        using Quiz = ReplyRequestEventMessage<Ref<MinigameElementBase>, Ref<MinigameElementResult>>;
        // Completed inside the message, so a chain runs on without a display. The names are
        // written down in the order in which they are asked, with a space after each. isBrokenOff
        // is read for each question, so a test may switch it in the middle.
        EventBus::Subscribe<Quiz>([this](Quiz& message) {
            message.HandlingRequest();
            asked += message.Input()->uniqueName + " ";
            message.Complete(New<MinigameElementResult>(nullptr, message.Input(), 100, isBrokenOff));
        });
    }
    int ReadyPlaces() {
        return static_cast<int>(std::ranges::count_if(Scenes::FindAllActive<MinigameNode>(), [](auto& place) {
            return place->CurrentState() == TaskState::Ready;
        }));
    }
    std::string asked;
    bool isBrokenOff = false;
};

TEST_F(SpawnerFlowTest, ScenesGiveTheirPlacesQuizzes) {
    AnswerQuizzes();
    LoadQuizzes();
    // Of the three places only this one has the identifier that the controller asks for, hence the
    // single ready place below.
    auto place =
        scene.Load<MinigameNode>(R"({"name": "C", "components": [{"type": "MinigameNode", "identifier": "fridge"}]})");
    // Two lengths are given, 2 on the controller and 5 in its settings. The controller's own wins:
    // two questions are asked.
    auto controller = scene.Load<MinigameSpawnController>(R"({"name": "Quizzes", "components": [
        {"type": "MinigameSpawnController", "minigameChainLength": 2, "minigameSettings": {"identifiers": ["fridge"],
            "minigameContainer": "Quiz", "chainLength": 5, "randomizeOrder": false, "useMinigameGUIButton": true},
        "spawnSettings": {"taskIdentifier": "fridge", "spawnLogic": "AllAtStart"}}]})");
    controller->StartActivity();
    EXPECT_EQ(ReadyPlaces(), 1);
    place->StartTask();
    Run(3);
    EXPECT_EQ(asked, "one two ");
}

TEST_F(SpawnerFlowTest, PlacesGetTheirQuizzes) {
    AnswerQuizzes();
    LoadQuizzes();
    // Three questions are wanted and the container has two, so it starts over: one, two, one. With
    // a MaxTaskCount of 1 just one of the two places is ready at a time.
    Play("StartMinigameSpawner",
         "SpawnAllAtStart:Boolean=false SpawnCooldown:Int=1 MaxTaskCount:Int=1 "
         "MinigameContainer:String=Quiz ChainLength:Int=3 Randomize:Boolean=false");
    EXPECT_EQ(TakeNotes(), "end");
    Run(3);
    EXPECT_EQ(ReadyPlaces(), 1);
    // Goes to both places. The one that isn't ready must not ask anything, otherwise asked would
    // hold a second chain.
    for (auto& place : Scenes::FindAllActive<MinigameNode>()) place->StartTask();
    Run(3);
    EXPECT_EQ(asked, "one two one ");
    EXPECT_EQ(ReadyPlaces(), 1) << "the next one";
    isBrokenOff = true;
    for (auto& place : Scenes::FindAllActive<MinigameNode>()) place->StartTask();
    // Checked without a step in between: the place stops being ready as soon as its quiz is
    // started. The next one follows after the cooldown, well within the three seconds.
    EXPECT_EQ(ReadyPlaces(), 0);
    Run(3);
    EXPECT_EQ(ReadyPlaces(), 1) << "also after one that was broken off";
    // The number is read from the running spawner. ResetTasks then has to take back the quiz that
    // is still on offer, not just keep new ones from coming.
    auto id = std::to_string(ModuleManager::Spawners().front()->InstanceId());
    Play("StopSpawner", "ResetTasks:Boolean=true InstanceID:Int=" + id);
    EXPECT_EQ(ReadyPlaces(), 0);
    LogsOnly({"EventNode Load not found"});
}

// Inputs without a value must not be read as zero or as nothing: the chain has one question all
// the same, and the text of the loading screen is white.
TEST_F(SpawnerFlowTest, WhatIsLeftOutIsAsInTheSettings) {
    AnswerQuizzes();
    LoadQuizzes();
    Play("StartMinigameSpawner",
         "SpawnAllAtStart:Boolean=true SpawnCooldown:Int MaxTaskCount:Int MinigameContainer:String=Quiz "
         "ChainLength:Int Randomize:Boolean");
    Scenes::FindActive<MinigameNode>()->StartTask();
    Run(1);
    // The order isn't given, so either question may come. "one " and "two " both have four
    // characters, so the length fits in both cases.
    EXPECT_EQ(asked.size(), 4u) << "one question";
    Play("ShowLoadingScreen",
         "Color:Color=FF1D2B3E Text:String=Later TextColor:Color LoadingBarColor:Color ShowWidget:Boolean");
    Run(1);
    EXPECT_EQ(Scenes::FindActive<LoadingScreen>()->LoadingTextColor(), Color::White());
    LogsOnly({"EventNode Load not found", "Texts.TryGet("});
}

TEST_F(SpawnerFlowTest, AQuizOfTheFlowWaitsForTheEndOfATalk) {
    AnswerQuizzes();
    LoadQuizzes();
    // A line for the player to say. With two of them to choose from and nobody choosing, the talk
    // stays open until EndDialog.
    auto answer = [](const std::string& id) {
        return "<DialogNode id='" + id +
               "' player='true'><LanguageSpecifications><LanguageSpecification language='english'>"
               "<Phrase>Hello</Phrase></LanguageSpecification></LanguageSpecifications></DialogNode>";
    };
    Dialogs::Initialize("<Dialogs><Dialog id='1'><Name>Talk</Name><Roots>" + answer("1") + answer("2") +
                        "</Roots></Dialog></Dialogs>");
    Run(0.1);
    ASSERT_TRUE(DialogManager::Instance()->StartDialog("Talk"));
    // Both flows ask during the talk and have to wait for its end. The container then brings one
    // and two, the single quiz two again, which adds up to "one two two ".
    Play("PlayMervMinigameContainer", "Container:String=quiz");
    Play("PlayMervMinigame", "Minigame:String=two");
    Run(3);
    EXPECT_EQ(asked, "");
    DialogManager::Instance()->EndDialog();
    Run(5);
    EXPECT_EQ(asked, "one two two ") << "one after the other";
    EXPECT_EQ(TakeNotes(), "end end");
    LogsOnly({"EventNode Load not found"});
}

TEST_F(SpawnerFlowTest, AQuizThatComesWithTheEndOfAnotherIsPlayed) {
    AnswerQuizzes();
    LoadQuizzes();
    // The second quiz is asked for while the first is just ending. Once is essential: the end of
    // the second would otherwise ask for it again, and so on without end.
    EventBus::SubscribeOnce<MinigameEvent::End>([this] { Play("PlayMervMinigame", "Minigame:String=two"); });
    Play("PlayMervMinigame", "Minigame:String=one");
    Run(5);
    EXPECT_EQ(asked, "one two ");
    LogsOnly({"EventNode Load not found"});
}

TEST_F(SpawnerFlowTest, PeopleComeWithABehaviourOfTheirOwn) {
    // Additional data with which a dialog names a behaviour, here by its ResourceId, while the
    // node below names one by its Name. Both ways have to work.
    const std::string busy =
        "<OptionalData><OptionalDataString><Name>AI</Name><Value>busy</Value></OptionalDataString>"
        "</OptionalData>";
    auto dialog = [](const std::string& id, const std::string& who, const std::string& data) {
        return "<Dialog id='" + id + "'><Name>" + id + "</Name><Category>Day</Category><NPCs><NPC name='" + who +
               "' gender='Female'/></NPCs>" + data + "</Dialog>";
    };
    // Three cases: for Ghost no character is loaded, Clerk takes the behaviour of the node, and
    // Boss brings another one along.
    Dialogs::Initialize("<Dialogs>" + dialog("1", "Ghost", "") + dialog("2", "Clerk", "") + dialog("3", "Boss", busy) +
                        "</Dialogs>");
    AIKernels::InitializeAIKernels(
        "<AIKernels><AIKernel><ResourceId>calm</ResourceId><Name>Calm</Name></AIKernel>"
        "<AIKernel><ResourceId>busy</ResourceId><Name>Busy</Name></AIKernel></AIKernels>");
    Run(0.1);
    for (std::string name : {"Clerk", "Boss"})
        scene.Load(R"({"name": ")" + name + R"(", "components": [{"type": "Character", "archetypeName": ")" + name +
                   R"("}, "AIAgent", "TaskNpc"]})");
    // A MaxTaskCount of 0 doesn't keep people away: both who are loaded become ready at the start.
    Play("StartNpcSpawner",
         "SpawnAllAtStart:Boolean=true SpawnCooldown:Int=1 MaxTaskCount:Int=0 "
         "DialogueCategory:String=Day AI:String=Calm");
    EXPECT_EQ(TakeNotes(), "end") << "also when somebody can't come";
    Run(0.2);
    auto brain = [](const char* name) {
        auto npc = CharacterManager::TryGetLoadedNpc(name);
        EXPECT_EQ(npc->CurrentState(), TaskState::Ready) << name;
        return npc->AiAgent()->Brain()->Name();
    };
    EXPECT_EQ(brain("Clerk"), "Calm");
    EXPECT_EQ(brain("Boss"), "Busy") << "as the dialogue says";
    EXPECT_THAT(TakeLog(), testing::Contains(testing::HasSubstr("No role is named 'Ghost'")));
}

TEST_F(ScenarioFlowTest, ATalkThatWasOfferedTwiceIsHadOnce) {
    // One line by Jo and nothing for the learner to answer, so the talk can end by itself.
    Dialogs::Initialize(
        "<Dialogs><Dialog id='1'><Name>Talk</Name><NPCs><NPC name='Jo' gender='Female'/></NPCs><Roots><DialogNode "
        "id='1' player='false'><NPC name='Jo'/></DialogNode></Roots></Dialog></Dialogs>");
    // The flows below find the node under this name, so it has to be added before they start.
    NodeFactory::Add<NextPersonNode>("NextPerson");
    auto jo = scene.Load<Character>(R"({"name": "Jo", "components": [{"type": "Character", "archetypeName": "Jo"}]})");
    NextPersonNode::next = jo;
    Run(0.1);
    jo->SetDefaultDialog(Dialogs::GetDialog("Talk"));
    Node offer{"offer", "SetCharacterInteractable", "Character:Character"};
    offer.kind = "CustomFlowNode";
    offer.more = R"(, "custom_node_type": "SetCharacterInteractable")";
    // Two separate flows make the same offer, one after the other. In the connections ">" passes
    // control and "=" passes a value.
    for (int i = 0; i < 2; i++)
        Start({Event("Start"), {"who", "NextPerson", "", "Character:Character"}, offer, Note("end")},
              {"Start > who.In", "who.Out > offer.In", "who.Character = offer.Character", "offer.Out > end.In"});
    EXPECT_EQ(TakeNotes(), "end end");
    int talks = 0;
    EventBus::Subscribe<DialogEvent::Start>([&] { talks++; });
    for (int i = 0; i < 2; i++) {
        // The first click leads to the talk, which is over within ten seconds. The second has to
        // find the offer used up, although it was made twice, so the count of starts stays at 1.
        jo->GetComponent<PointerInteractable>()->OnPointerClick(*New<PointerData>());
        Run(10);
        EXPECT_FALSE(DialogManager::Instance()->IsInDialog());
    }
    EXPECT_EQ(talks, 1);
    // The static would otherwise hold on to Jo after the test.
    NextPersonNode::next = {};
    TakeLog();
}

TEST_F(ScenarioFlowTest, WhoIsAlsoInAQuizStillHasTheirOwnTalkToOffer) {
    std::string talks;
    // The length of the name serves as the id, 3 for Own and 4 for Quiz, so the two differ.
    for (std::string name : {"Own", "Quiz"})
        talks += "<Dialog id='" + std::to_string(name.size()) + "'><Name>" + name +
                 "</Name><NPCs><NPC name='Jo' gender='Female'/></NPCs><Roots><DialogNode id='1' player='false'>"
                 "<NPC name='Jo'/></DialogNode></Roots></Dialog>";
    Dialogs::Initialize("<Dialogs>" + talks + "</Dialogs>");
    Run(0.1);
    auto jo = scene.Load<TaskNpc>(
        R"({"name": "Jo", "components": [{"type": "Character", "archetypeName": "Jo"}, "TaskNpc"]})");
    jo->SetCurrentState(TaskState::Ready);
    using Quiz = ReplyRequestEventMessage<Ref<MinigameElementBase>, Ref<MinigameElementResult>>;
    Ref<Quiz> quiz;
    // Claimed but not answered, which keeps a quiz open during the talks below. The message is
    // kept, so that it can be completed later.
    EventBus::Subscribe<Quiz>([&](Quiz& message) {
        message.HandlingRequest();
        quiz = &message;
    });
    Minigamer::PlaySingle(New<TrueFalseMinigameElement>(), {});
    // At first the flow has not said yet what it wants of them.
    for (auto& [talk, then] :
         {std::pair("Quiz", TaskState::Ready), {"Quiz", TaskState::Ready}, {"Own", TaskState::Finished}}) {
        // Jo takes part in both talks and is Playing in either. While the quiz is open, a talk
        // that isn't Jo's own leads back to Ready, and the third one, which is, finishes the task.
        ASSERT_TRUE(DialogManager::Instance()->StartDialog(talk));
        EXPECT_EQ(jo->CurrentState(), TaskState::Playing);
        DialogManager::Instance()->EndDialog();
        EXPECT_EQ(jo->CurrentState(), then) << talk;
        Run(0.1);
        // The tag belongs to their own talk and has to be missing after one of the quiz, otherwise
        // they would leave too early.
        EXPECT_EQ(jo->GetCharacter()->Tags().Contains(NpcTags::HadTalk), talk == std::string("Own")) << "they leave";
        // Said at the end of a round, so the first round runs without it and the second and third
        // with it.
        jo->SetDialogue("Own");
    }
    // From here on no quiz is open, so the talk that led back to Ready twice now finishes the
    // task.
    quiz->Complete(New<MinigameElementResult>(nullptr, quiz->Input(), 100, false));
    jo->SetCurrentState(TaskState::Ready);
    ASSERT_TRUE(DialogManager::Instance()->StartDialog("Quiz"));
    DialogManager::Instance()->EndDialog();
    EXPECT_EQ(jo->CurrentState(), TaskState::Finished) << "without a quiz, any talk is what they waited for";
    TakeLog();
}

TEST_F(ScenarioFlowTest, AnotherFadeThatTakesOverHoldsNothingUp) {
    AddClientNodes();
    // The camera doesn't exist, which is logged but doesn't stop the flow. Half a second later
    // another fade takes over, and the node has to go on once even so.
    Play("SwitchCameraAndFadeOut", "Camera:String=gone Text:String=a");
    Run(0.5);
    Fader::FadeIn(0.1f);
    Run(3);
    EXPECT_EQ(TakeNotes(), "end");

    auto video = VideoController::Play(MERIVO_TEST_VIDEOS "count.mp4", false);
    ASSERT_TRUE(RunUntil([] { return VideoController::IsPlaying(); }));
    // A second video is refused at once while one is playing, and the first has to run on.
    EXPECT_TRUE(VideoController::Play("another.mp4", true).IsRejected());
    EXPECT_TRUE(VideoController::IsPlaying());
    // The fade that follows takes over from the stop. The video has to be gone and its promise
    // settled all the same, or a flow would wait for it for good.
    VideoController::Stop(true);
    Run(0.1);
    Fader::FadeIn(0.1f);
    Run(0.1);
    EXPECT_FALSE(VideoController::IsPlaying());
    EXPECT_TRUE(video.IsResolved());
    LogsOnly({"EventNode Load not found", "Texts.TryGet(", "Failed to find virtual-camera 'gone'"});
}

TEST_F(ScenarioFlowTest, AShortVideoIsSeenBetweenItsFades) {
    auto video = VideoController::Play(MERIVO_TEST_VIDEOS "count.mp4", true);
    bool wasClear = false;
    EXPECT_TRUE(RunUntil([&] {
        // Gathered over the frames: one in which the video has begun and the screen isn't covered
        // is enough. Looking just at the end would miss it, since the screen is covered by then.
        wasClear |= VideoController::VideoTime() > 0 && !Fader::IsFadedOut();
        return !video.IsPending();
    }));
    EXPECT_TRUE(wasClear);
    EXPECT_TRUE(Fader::IsFadedOut()) << "the flow uncovers the screen";
}

TEST_F(ScenarioFlowTest, VideosThatCanNotBeShownAreOver) {
    for (bool useFades : {false, true}) {
        auto play = VideoController::Play("file:gone.mp4", useFades);
        // Asked for right after the first, without a step in between, so the two requests meet.
        // Neither may be left pending, but the test leaves open whether they are resolved or
        // rejected.
        auto overtaken = VideoController::Prepare("file:other.mp4");
        Run(5);
        EXPECT_FALSE(play.IsPending());
        EXPECT_FALSE(overtaken.IsPending());
        EXPECT_FALSE(VideoController::IsPlaying());
    }
}

}

}
