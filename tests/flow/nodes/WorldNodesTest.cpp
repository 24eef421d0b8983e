/*
 * Lets nodes act on places, cameras, people and dialogues in a small world, and watches when the
 * flow goes on. Do and Direct put one node before a note that says "end": empty notes mean that
 * the node still holds the flow, "end" that it has let go. Tests move time with Step and Run and
 * look shortly before and after the expected moment. Notes and log lines are gone once taken, so
 * each check covers what has happened since the one before, and expected lines have to be taken
 * before the log is checked strictly.
 */
#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "dialogue/Dialogue.h"
#include "dialogue/model/Dialogs.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/files/Files.h"
#include "engine/navigation/NavAgent.h"
#include "engine/records/JsonConverter.h"
#include "engine/resources/Resources.h"
#include "flow/nodes/Location.h"
#include "flow/nodes/NodesTest.h"
#include "gui/Fader.h"
#include "gui/Gui.h"
#include "model/Model.h"
#include "npc/Npc.h"
#include "npc/behaviour/AIAgent.h"
#include "npc/characters/Character.h"
#include "npc/navigation/NPCNavigator.h"
#include "npc/navigation/TalkSpace.h"
#include "services/config/DeveloperSettings.h"
#include "world/World.h"
#include "world/cameras/VirtualCameraContext.h"
#include "world/cameras/VirtualCameraManager.h"
#include "world/player/Player.h"
#include "world/scenes/SceneController.h"

namespace merivo {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct WorldNodesTest : AuthorTest {
    WorldNodesTest() {
        AddModel();
        AddGui();
        AddWorld();
        AddDialogue();
        AddNpc();
    }

    Ref<Location> Place(const std::string& name, Vector3 position) {
        auto place = Object(name);
        place->SetPosition(position);
        // Turned by a quarter, so that a test can see whether somebody takes over the direction of
        // a place as well as its position.
        place->SetLocalEulerAngles({0, 90, 0});
        return place->AddComponent<Location>();
    }
    /// Runs one node that does something, and notes its end.
    Ref<Flux> Do(const std::string& type, const std::string& inputs) {
        return Start({{"node", type, inputs}, Note("end")}, {"Start > node.In", "node.Out > end.In"});
    }
    /// The same for somebody of the scene, who comes into the flow by an event.
    Ref<Flux> Direct(const Ref<Character>& character, const std::string& type, const std::string& inputs) {
        // Start runs the flow at once, when the variable is still empty. The wait of 0 seconds
        // holds it before the node until the variable is set and the next frame comes.
        auto flux = Start({{"wait", "Wait", "Seconds:Float=0"},
                           Getter("who", "Who"),
                           {"node", type, "Character:Character " + inputs},
                           Note("end")},
                          {"Start > wait.In", "wait.Out > node.In", "node.Out > end.In", "who = node.Character"},
                          "Who:Character");
        // A null character is allowed too; that is how a test sends a node nobody.
        flux->Variables()->SetVariable("Who", Ref<Component>(character));
        // Takes the expected lines so far; what the node logs in the step below is left for the
        // test.
        LogsOnly({"Character.ResolveHeadTransform(", "Variable '", "TeleportCharacterNode ("});
        // Ends the wait, so the node has begun when this returns, and one that needs no time has
        // also finished.
        Step();
        return flux;
    }
    void LoadFloor() {
        // The box is 1 high with its centre half a unit down, so its top lies at height 0. It
        // reaches 10 units from the middle to each side, which keeps places at 3 and 8 on the
        // floor.
        scene.Load(R"({"name": "Floor", "components": [{"type": "BoxCollider", "size": [20, 1, 20],
            "center": [0, -0.5, 0]}, "NavSurface"]})");
    }
};

// Places

TEST_F(WorldNodesTest, PlacesAreFoundByNameWhateverItsCase) {
    // Both names are the same to the lookup, so the later place takes over from the earlier.
    auto counter = Place("Counter", {1, 0, 0}), later = Place("COUNTER", {2, 0, 0});
    EXPECT_EQ(Location::Get("counter"), later);
    DestroyNow(later);
    // The earlier place still exists but doesn't get its name back. Get throws for an unknown
    // name, while Resolve below gives null, which PlaceOf accepts.
    EXPECT_THROW(Location::Get("counter"), KeyNotFoundException);
    DestroyNow(counter);
    EXPECT_FALSE(Location::Resolve("Nowhere"));
    EXPECT_FALSE(Location::PlaceOf(Location::Resolve("Nowhere")));
}

TEST_F(WorldNodesTest, ThereIsAlwaysADefaultPlace) {
    // The first request without a name makes a place, and later ones get the same, also by its own
    // name.
    auto made = Location::Resolve("");
    EXPECT_EQ(Location::Resolve(""), made);
    EXPECT_EQ(Location::Get("[defaultlocation]"), made);
    auto entrance = scene.Load<Location>(
        R"({"name": "Entrance", "components": [{"type": "Location", "registerAsDefault": true}]})");
    EXPECT_EQ(Location::Resolve(""), entrance);
    // Destroying the registered place leaves no default; the one made at first doesn't return.
    DestroyNow(entrance);
    EXPECT_FALSE(Location::Default());
    EXPECT_THAT(TakeLog(), ElementsAre("Overriding Location.Default ([DefaultLocation] -> Entrance)",
                                       "Clearing Location.Default (Entrance)"));
}

// The screen

TEST_F(WorldNodesTest, FadesHoldTheFlowAlsoWhenAnotherTakesOver) {
    Do("FadeOut", "Color:Color=FF112233 Duration:Float=0.5 Text:String=Night");
    // The fade takes half a second, so it is still under way here.
    Run(0.3);
    EXPECT_EQ(Fader::TitleText(), "Night");
    EXPECT_EQ(TakeNotes(), "");
    // Another fade replaces that of the node, whose own end will then not come about; the node has
    // to let the flow go all the same.
    Fader::FadeIn(0.1f);
    Run(0.2);
    EXPECT_EQ(TakeNotes(), "end");
    Do("FadeIn", "Duration:Float=0");
    Run(0.1);
    EXPECT_EQ(TakeNotes(), "end");
    LogsOnly({"Texts.TryGet("});
}

TEST_F(WorldNodesTest, APanelIsOnlyAnnounced) {
    TakeLog(true);
    Do("ShowHidePanel", "Panel:String=Map Show:Boolean=false Duration:Float=5 Easing:Easing=OutQuad");
    EXPECT_THAT(TakeLog(true), testing::Contains("Hide 'Map' over 5 seconds, with easing OutQuad"));
    // The panel asks for 5 seconds, but the node holds the flow for about one, whatever the
    // duration says.
    Run(0.9);
    EXPECT_EQ(TakeNotes(), "");
    Run(0.2);
    EXPECT_EQ(TakeNotes(), "end");
}

TEST_F(WorldNodesTest, TheFlowWaitsUntilTheCameraIsThere) {
    scene.Load(
        R"({"name": "Main", "tag": "MainCamera", "components": ["Camera", {"type": "CameraBrain", "blendTime": 1}]})");
    auto shop = Object("Shop")->AddComponent<VirtualCamera>(), shelf = Object("Shelf")->AddComponent<VirtualCamera>();
    auto far = Object("Far")->AddComponent<VirtualCamera>();
    VirtualCameraManager::ManageAllVirtualCameras();
    VirtualCameraContext::Default()->SetActiveCamera(shop);
    // The camera moves from the default context to one of its own, which is switched off, for the
    // last part of the test.
    VirtualCameraContext::Default()->RemoveCamera(far, false);
    VirtualCameraContext::Create("Close", 5, {far})->Deactivate();
    // Blends take a second, so the one to the first camera is over before the flow asks for
    // another.
    Run(1.1);
    Do("SwitchCamera", "Camera:String=Shelf");
    Run(0.9);
    EXPECT_EQ(TakeNotes(), "");
    Run(0.2);
    EXPECT_EQ(TakeNotes(), "end");
    EXPECT_THAT(TakeLog(), ElementsAre());

    Do("SwitchCamera", "Camera:String=Shop");
    Run(0.5);
    auto map = Object("Map")->AddComponent<VirtualCamera>(); // which the learner opens meanwhile
    // The higher priority takes the view in the middle of the blend. The camera that the flow
    // waits for won't arrive now, so the node logs this and goes on within two frames instead of
    // holding the flow for good.
    map->SetPriority(20);
    Step();
    Step();
    EXPECT_EQ(TakeNotes(), "end");
    EXPECT_THAT(TakeLog(), ElementsAre("Switching to virtual-camera failed: Shop"));
    DestroyNow(map);
    // Lets the view blend back, so that the next switch starts from rest.
    Run(1.1);

    Do("SwitchCamera", "Camera:String=Far");
    // An inactive context is reported but is no obstacle: the switch is made, and the camera is
    // enabled in the end. A name that no context knows is an error.
    EXPECT_THAT(TakeLog().front(), HasSubstr("found in inactive camera-context 'Close'"));
    Run(1.2);
    EXPECT_EQ(TakeNotes(), "end");
    EXPECT_TRUE(far->IsEnabled());
    EXPECT_THAT(Problem([&] { Do("SwitchCamera", "Camera:String=Nowhere"); }), HasSubstr("No camera-context"));
}

// People

TEST_F(WorldNodesTest, PeopleAreMovedAndMarked) {
    Place("Door", {3, 0, 2});
    auto mia = Object("Mia")->AddComponent<Character>();
    Direct(mia, "TeleportCharacter", "Location:String=door");
    EXPECT_EQ(TakeNotes(), "end");
    EXPECT_NEAR(mia->Host().Position().x, 3, 0.01);
    EXPECT_NEAR(mia->Host().EulerAngles().y, 90, 0.1);
    Direct(mia, "AddTagToCharacter", "Tag:String=VIP");
    EXPECT_TRUE(mia->Tags().Contains("vip"));

    // She has no navigator here, so she can't walk; the node says so and lets the flow go on.
    Direct(mia, "WalkCharacter", "Location:String=Door Speed:Float=1");
    EXPECT_THAT(TakeLog(), testing::Contains(HasSubstr("can't walk")));
    Direct({}, "AddTagToCharacter", "Tag:String=VIP");
    EXPECT_THAT(TakeLog(), testing::Contains(HasSubstr("has no character")));
    // Three ends since the notes were last taken: the tag, the walk that couldn't be and the tag
    // for nobody.
    EXPECT_EQ(TakeNotes(), "end end end");
    Direct(mia, "DestroyCharacter", "");
    Step();
    EXPECT_FALSE(mia);
    // The reference is still held but its character is gone, so the node meets a destroyed one and
    // has nothing to do.
    Direct(mia, "DestroyCharacter", "");
    EXPECT_EQ(TakeNotes(), "end end");
}

TEST_F(WorldNodesTest, SomebodyWalksToAPlaceBeforeTheFlowGoesOn) {
    LoadFloor();
    Place("Shelf", {3, 0, 0});
    auto mia = scene.Load<Character>(R"({"name": "Mia", "components": ["Character", "NavAgent", "NPCNavigator"]})");
    mia->GetComponent<NPCNavigator>()->SetApplyAnimationToRoot(false);
    Direct(mia, "WalkCharacter", "Location:String=Shelf Speed:Float=1");
    EXPECT_EQ(TakeNotes(), "");
    // Puts her at the goal from outside. The node looks where she is, not how she came there, so
    // it finishes within a tenth of a second.
    mia->GetComponent<NPCNavigator>()->Teleport(&Location::Get("Shelf")->Host()); // without legs
    Run(0.1);
    EXPECT_EQ(TakeNotes(), "end");
    LogsOnly({"WalkCharacterNode ("});
    Direct(mia, "WalkCharacter", "Location:String=Shelf Speed:Float=1");
    EXPECT_EQ(TakeNotes(), "end") << "at once, for who is there";
    LogsOnly({"WalkCharacterNode ("});
}

TEST_F(WorldNodesTest, APlaceThatNobodyCanReachDoesntHoldTheFlow) {
    LoadFloor();
    // The floor ends at 10, so no path leads to 30, let alone up to 5.
    Place("Roof", {30, 5, 0});
    auto mia = scene.Load<Character>(R"({"name": "Mia", "components": ["Character", "NavAgent", "NPCNavigator"]})");
    scene.Load(R"({"name": "Player", "components": ["Player", "NavMeshAgentController", "NavAgent"]})");
    Direct(mia, "WalkCharacter", "Location:String=Roof Speed:Float=1");
    LogsOnly({"WalkCharacterNode ("});
    Do("WalkPlayer", "Location:String=Roof Speed:Float=1");
    // Both walks hold on at first, and within the next second both give up.
    Run(2.5);
    EXPECT_EQ(TakeNotes(), "");
    Run(1);
    EXPECT_EQ(TakeNotes(), "end end");
    // The two flows give up at about the same time, so the order of their lines is left open.
    EXPECT_THAT(TakeLog(),
                testing::UnorderedElementsAre(HasSubstr("can't get to Roof"), "Nothing leads the player to Roof"));
}

TEST_F(WorldNodesTest, WhoStepsToAndFroBeforeOthersDoesntHoldTheFlow) {
    LoadFloor();
    Place("Shelf", {3, 0, 0});
    auto mia = scene.Load<Character>(
        R"({"name": "Mia", "components": ["Character", {"type": "NavAgent", "speed": 0}, "NPCNavigator"]})");
    Direct(mia, "WalkCharacter", "Location:String=Shelf Speed:Float=1");
    for (int i = 0; i < 60 * 12; i++) {
        // With a speed of 0 she moves only by this line: to and fro by 0.2, once in about 126
        // steps. She is in motion almost all the time but comes no nearer to the goal than 2.8, so
        // a node that took motion for progress would wait forever.
        mia->Host().SetPosition({0.2f * std::sin(0.05f * static_cast<float>(i)), 0, 0});
        Step();
    }
    EXPECT_EQ(TakeNotes(), "end");
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("WalkCharacterNode ("), HasSubstr("can't get to Shelf")));
}

TEST_F(WorldNodesTest, WhoIsHeldUpByATalkOfOthersWaitsForItsEnd) {
    LoadFloor();
    Place("Shelf", {3, 0, 0});
    auto mia = scene.Load<Character>(
        R"({"name": "Mia", "components": ["Character", {"type": "NavAgent", "speed": 0}, "NPCNavigator"]})");
    // The talk keeps its space while it is open, and walkers wait for it.
    TalkSpace::Open({-3, 0, 0}, 1, {}); // somebody else waits for it, before her
    Direct(mia, "WalkCharacter", "Location:String=Shelf Speed:Float=1");
    // She doesn't move, just as in the test before, where the node gave up within its 720 steps.
    // Here standing still has a reason, so it must not give up.
    Run(12);
    EXPECT_EQ(TakeNotes(), "");
    LogsOnly({"WalkCharacterNode ("});
    TalkSpace::Close();
    // With the space closed nothing excuses her any more, and the node gives up as usual.
    Run(12);
    EXPECT_EQ(TakeNotes(), "end");
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("can't get to Shelf")));
}

TEST_F(WorldNodesTest, ACharacterComesWithAPlaceAndABehaviour) {
    std::string folder = Files::DataFolder() + "/package";
    // The package is complete on disk before it is added: a list of scenes and the scene that
    // holds Mia.
    Files::Write(folder + "/Config/Scenes.json", R"({"scenes": ["Scenes/Mia"]})");
    Files::Write(folder + "/Scenes/Mia.json",
                 R"([{"name": "Mia", "components": [{"type": "Character", "archetypeName": "Mia"}]}])");
    Resources::AddFolder(folder);
    // Characters now come from scenes, so spawning her loads the scene with her name and
    // destroying her unloads it, as the end of the first run shows.
    JsonConverter::Populate(R"({"useSceneBasedCharacters": true})", Settings::Get<DeveloperSettings>());
    // The flow names the role by its resource id; the role's name, Mia, leads to the scene and
    // later to the tracked character. The kernel below works alike: "calm" is asked for, and
    // "Calm" is what her brain is called.
    Character::Initialize(
        "<Characters><Character><ResourceId>role-mia</ResourceId><Name>Mia</Name></Character></Characters>");
    AIKernels::InitializeAIKernels(
        "<AIKernels><AIKernel><ResourceId>calm</ResourceId><Name>Calm</Name></AIKernel></AIKernels>");
    Place("Door", {3, 0, 2});
    Run(0.1);
    // Its input and its output have one name, so the output gets another id.
    std::string graph = Graph(
        {Event("Load"),
         {"spawn", "SpawnCharacter", "Character:String=role-mia Location:String=Door AI:String=calm",
          "Character:Character"},
         {"tag", "AddTagToCharacter", "Character:Character Tag:String=new"},
         Data("isNew", "CharacterHasTag", "Character:Character Tag:String=NEW", "Has|Tag:Boolean"),
         {"note", "Note", "Text:Boolean"},
         {"wait", "Wait", "Seconds:Float=1"},
         {"destroy", "DestroyCharacter", "Character:Character"}},
        {"Load > spawn.In", "spawn.Out > tag.In", "tag.Out > note.In", "note.Out > wait.In", "wait.Out > destroy.In",
         "mia = tag.Character", "mia = isNew.Character", "isNew.Has Tag = note.Text", "mia = destroy.Character"});
    std::string output = R"("outputs": [{"resource_id": ")";
    // Finds the id by the text before it, which has to match the output of Graph to the letter,
    // and swaps just this one. The input keeps "spawn.Character", while the links ask for "mia".
    graph.replace(graph.find(output + "spawn.Character") + output.size(), strlen("spawn.Character"), "mia");
    // Activated without Start, whose extra nodes this graph doesn't need. It has no Start event,
    // hence the line about it that is expected below.
    New<Flux>(Read(graph))->Activate();
    // Half a second lies within the wait of one second, so she is still there to be looked at.
    Run(0.5);
    EXPECT_EQ(TakeNotes(), "True");
    auto mia = Character::Tracker::TryGet("Mia");
    ASSERT_TRUE(mia);
    EXPECT_NEAR(mia->Host().Position().x, 3, 0.01);
    EXPECT_EQ(mia->GetComponent<AIAgent>()->Brain()->Name(), "Calm");
    Run(1);
    EXPECT_FALSE(SceneController::IsSceneLoaded("Mia"));
    LogsOnly({"Character.ResolveHeadTransform(", "Adding AIAgent component to Mia (", "AIKernel not found '",
              "EventNode Start not found"});

    // Runs the same graph for a role that doesn't exist. The nodes after it get no character:
    // tagging is skipped with a line in the log, and asking for the tag gives False.
    graph.replace(graph.find("role-mia"), strlen("role-mia"), "nobody");
    New<Flux>(Read(graph))->Activate();
    Run(0.5);
    EXPECT_EQ(TakeNotes(), "False") << "the flow goes on without who can't come";
    LogsOnly({"InvalidOperationException: No role has the resource id 'nobody'.", "AddTagToCharacterNode (tag) has no",
              "CharacterHasTag"});
}

TEST_F(WorldNodesTest, ThePlayerStopsBeforeThePlaceAndTurns) {
    LoadFloor();
    Place("Till", {8, 0, 0});
    auto player =
        scene.Load<Player>(R"({"name": "Player", "components": ["Player", "NavMeshAgentController", "NavAgent"]})");
    Do("WalkPlayer", "Location:String=Till Speed:Float=1");
    Run(1);
    EXPECT_EQ(TakeNotes(), "");
    Run(10);
    EXPECT_EQ(TakeNotes(), "end");
    // Walking ends three units before the place, at 5 instead of 8. Teleporting below goes to the
    // place itself and needs no frame to get there.
    EXPECT_NEAR(player->Host().Position().x, 5, 0.3);
    Do("TeleportPlayer", "Location:String=till");
    EXPECT_NEAR(player->Host().Position().x, 8, 0.01);
    EXPECT_EQ(TakeNotes(), "end");
    player->Tags().Add("manager");
    EXPECT_EQ(Compute("PlayerHasTag", "Tag:String=Manager", "Has|Tag:Boolean"), "True");
    // An unknown place is an error for the teleport, but just a line in the log for the walk.
    EXPECT_NE(Problem([&] { Do("TeleportPlayer", "Location:String=Nowhere"); }), "");
    Do("WalkPlayer", "Location:String=Nowhere Speed:Float=1");
    EXPECT_THAT(TakeLog(), ElementsAre("Could not resolve location 'Nowhere'"));
}

// Conversations

TEST_F(WorldNodesTest, DialoguesOfAFlowFollowOneAnother) {
    // The smallest dialogue that can start: one clerk with one phrase. The third one, without
    // roots, has nothing to begin with.
    auto dialog = [](int id, const std::string& name) {
        return "<Dialog id='" + std::to_string(id) + "'><ResourceId>" + name + "</ResourceId><Name>" + name +
               "</Name><NPCs><NPC name='Clerk' gender='Female'/></NPCs><Roots><DialogNode id='1' player='false'>"
               "<NPC name='Clerk'/><LanguageSpecifications><LanguageSpecification language='english'><Phrase>Hello"
               "</Phrase></LanguageSpecification></LanguageSpecifications></DialogNode></Roots></Dialog>";
    };
    Dialogs::Initialize("<Dialogs>" + dialog(1, "hello") + dialog(2, "bye") +
                        "<Dialog id='3'><ResourceId>empty</ResourceId><Name>empty</Name><Roots/></Dialog></Dialogs>");
    Run(0.1);
    // The dialogues ask for a clerk, so somebody with this archetype has to be in the scene.
    Character::Util::SetArchetype(Object("Clerk")->AddComponent<Character>(), "Clerk");
    Do("PlayDialogue", "Dialogue:String=hello Character:Character");
    Step();
    // The context is null while nobody talks, which gives an empty name.
    auto name = [] {
        auto& context = DialogManager::Instance()->Controller()->GetDialogContext();
        return context ? context->GetDialog()->name : "";
    };
    EXPECT_EQ(name(), "hello");
    // The second flow can't start its dialogue yet. The failure is logged, but the node keeps
    // trying and doesn't disturb the first.
    Do("PlayDialogue", "Dialogue:String=bye Character:Character");
    Step();
    EXPECT_EQ(name(), "hello");
    EXPECT_THAT(TakeLog(), testing::Contains("Failed to start dialog bye")) << "it waits for its turn";
    DialogManager::Instance()->EndDialog();
    // Ending a dialogue lets its own flow go on at once, before a frame; the waiting one starts in
    // the next.
    EXPECT_EQ(TakeNotes(), "end");
    Step();
    EXPECT_EQ(name(), "bye");
    DialogManager::Instance()->EndDialog();
    EXPECT_EQ(TakeNotes(), "end");
    DialogManager::SetLearnerBusy(true);
    Do("PlayDialogue", "Dialogue:String=hello Character:Character");
    // A busy learner holds the node back as a running dialogue does, and it begins shortly after
    // they are free.
    Run(1);
    EXPECT_EQ(name(), "") << "nobody talks into a quiz";
    DialogManager::SetLearnerBusy(false);
    Run(0.1);
    EXPECT_EQ(name(), "hello");
    DialogManager::Instance()->EndDialog();
    EXPECT_EQ(TakeNotes(), "end");
    Do("PlayDialogue", "Dialogue:String=empty Character:Character");
    EXPECT_THAT(TakeLog(), testing::Contains("Failed to start dialog empty"));
    // Unlike a dialogue that waits for its turn, one without roots could never start, so the node
    // gives up immediately.
    EXPECT_EQ(TakeNotes(), "end") << "the flow goes on without it";
    EXPECT_THAT(Problem([&] { Do("PlayDialogue", "Dialogue:String=none Character:Character"); }),
                HasSubstr("Dialog 'none' was not found among 3 dialogs"));
}

TEST_F(WorldNodesTest, OutsideOfAScenarioQuizzesAreOnlyAnnounced) {
    Start({Data("random", "GetRandomMinigame", "Container:String=c1", "Minigame:String"),
           {"play", "PlayMinigame", "Minigame:String"},
           {"process", "PlayProcess", "Process:String=p"},
           Note("end")},
          {"Start > play.In", "play.Out > process.In", "process.Out > end.In", "random.Minigame = play.Minigame"});
    // Each of the two nodes takes a moment for its announcement; together they need between 1.4
    // and 1.6 seconds.
    Run(1.4);
    EXPECT_EQ(TakeNotes(), "");
    Run(0.2);
    EXPECT_EQ(TakeNotes(), "end");
    // The draw comes first in the log: it is made when the play node asks for its input.
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("[MinigameContainer: c1]"), HasSubstr("[MinigameId: Not-Implemented]"),
                                       HasSubstr("[Process: p]")));
}

}

}
