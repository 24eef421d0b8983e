/*
 * Checks that tags on a dialogue line direct people, camera and panels, and that the dialogue
 * waits for them without getting stuck. The fixture builds a small shop, and Play starts a talk of
 * two lines, the first of which carries the tag under test. What has happened is read from told:
 * DialogTextEvent:2 means that the first line has let go, and End that the talk is over. A talk
 * has to be over before the next Play, which insists that Start succeeds.
 */
#include "app/scenario/Scenarios.h"
#include "app/scenario/characters/NpcDialogFocus.h"
#include "app/scenario/characters/TaskNpc.h"
#include "app/scenario/dialogue/DialogCamera.h"
#include "app/scenario/dialogue/DialoguePanels.h"
#include "app/scenario/minigames/DialogueMinigames.h"
#include "app/scenario/minigames/MinigameManager.h"
#include "binding/BindingTypes.h"
#include "dialogue/DialogueTest.h"
#include "flow/engine/FlowEngine.h"
#include "flow/nodes/FlowNodes.h"
#include "gui/Fader.h"
#include "gui/Gui.h"
#include "npc/navigation/NPCNavigator.h"
#include "ui/Ui.h"
#include "world/cameras/VirtualCameraContext.h"
#include "world/cameras/VirtualCameraManager.h"
#include "world/player/Player.h"

namespace merivo {

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// Lines whose tags direct the scene. The clerk stands in the middle of a floor.
struct DirectionTest : DialogueTest {
    DirectionTest() {
        AddBindingTypes();
        AddFlowEngine();
        AddFlowNodes();
        AddGui();
        AddUi();
        AddScenarios();
        scene.Load(R"({"name": "Sounds", "template": "Templates/World/Sounds"})");
        // The floor is 1 high and centred at -0.5, so people walk at height 0. It reaches from -15
        // to 15 along x and z, and a place beyond that cannot be reached on foot.
        scene.Load(R"({"name": "Shop", "components": ["NavSurface"], "children": [
            {"name": "Floor", "position": [0, -0.5, 0], "components": [{"type": "BoxCollider", "size": [30, 1, 30]}]},
            {"name": "Door", "position": [4, 0, 0], "components": ["Location"]}]})");
        player = scene.Load<Player>(R"({"name": "Player", "template": "Templates/World/Learner"})");
        scene.Load(R"({"name": "Eye", "tag": "MainCamera", "components": ["Camera", "CameraBrain"]})");
        scene.Load(R"({"name": "Rig", "components": ["DialogCamera"], "children": [
            {"name": "DialogueCamera", "components": ["VirtualCamera"]}]})");
        scene.Load(
            R"({"name": "Managers", "components": ["ModuleManager", "VirtualCharacterManager", "DialogueListener"]})");
        Person("Clerk");
        Run(0.2);
    }
    void Play(const std::string& tag) {
        Load(Text(1, "Talk", Npc(1, "Wait", Tag(tag) + Then(Npc(2, "Go on")))));
        ASSERT_TRUE(Start("Talk"));
    }
    bool HasCome(std::string_view message) const { return told.find(message) != told.npos; }
    Ref<Player> player;
};

TEST_F(DirectionTest, TheDialogueWaitsForThePlayersWalk) {
    // From -14 to the door at 4 are 18 units, too far for the first 4 seconds but not for the 15
    // after them.
    player->Host().SetPosition({-14, 0, 0});
    Play("WalkTo: Player, Door");
    Run(4);
    EXPECT_TRUE(HasCome("Pause"));
    EXPECT_FALSE(HasCome("DialogTextEvent:2"));
    EXPECT_FALSE(DialogManager::Instance()->StartDialog("Talk")) << "somebody else's would be cut off";
    Run(15);
    EXPECT_TRUE(HasCome("DialogTextEvent:2"));
    EXPECT_TRUE(HasCome("End"));
    EXPECT_NEAR(player->Host().Position().x, 4, 0.3);
    EXPECT_NEAR(player->Host().Forward().z, 1, 0.01) << "as the place says, and not back at the clerk";
}

TEST_F(DirectionTest, WhoTalkedFromFarAwaySeesMoreThanAShelf) {
    Load(Text(1, "Talk", Npc(1, "Hello")));
    auto lookAfterTalk = [&] {
        // Both calls start from the same place and direction. Without rotation Forward().x is 0,
        // and it is 1 when the player faces the clerk along x, so the result tells where the talk
        // has left the player looking.
        player->Host().SetPosition({-5, 0, 0});
        player->Host().SetRotation(Quaternion());
        Run(0.2);
        EXPECT_TRUE(Start("Talk"));
        Run(0.2);
        DialogManager::Instance()->EndDialog();
        return player->Host().Forward().x;
    };
    scene.Load(R"({"name": "Counter", "position": [-1, 0.5, 0], "components": [{
        "type": "BoxCollider", "size": [0.6, 1, 4]}]})");
    EXPECT_NEAR(lookAfterTalk(), 1, 0.01) << "at the clerk behind the counter";
    // The counter's top is at 0.5 + 0.5 = 1, the shelf's at 0.7 + 0.7 = 1.4, and the shelf stands
    // one unit in front of the player. A value below 0.7 means a turn of about 45 degrees or more
    // away from the clerk.
    scene.Load(R"({"name": "Shelf", "position": [-4, 0.7, 0], "components": [{
        "type": "BoxCollider", "size": [0.6, 1.4, 4]}]})");
    EXPECT_LT(lookAfterTalk(), 0.7f) << "the clerk's face is above it";
}

TEST_F(DirectionTest, OnlyWhoCantGetThereIsPutThere) {
    scene.Load(R"({"name": "Far", "position": [14, 0, 14], "components": ["Location"]})");
    scene.Load(R"({"name": "Roof", "position": [20, 5, 0], "components": ["Location"]})");
    player->Host().SetPosition({-14, 0, -14});
    Play("walkto:player,Far");
    Vector3 before = player->Host().Position();
    for (int i = 0; i < 60 * 40 && !HasCome("End"); i++) {
        // std::exchange hands over the former position and keeps the new one, so each step is
        // measured by itself. A jump would break the limit of 0.3. The loop gives up after 60 * 40
        // = 2400 steps.
        Step();
        EXPECT_LT(Distance(std::exchange(before, player->Host().Position()), player->Host().Position()), 0.3f);
    }
    EXPECT_TRUE(HasCome("End"));
    EXPECT_NEAR(player->Host().Position().x, 14, 0.3);
    told.clear();
    Play("walkto:player,Roof");
    Run(10);
    EXPECT_TRUE(HasCome("End"));
    EXPECT_EQ(player->Host().Position().x, 20);
    LogsOnly({"Nothing leads the player to Roof"});
}

TEST_F(DirectionTest, NoTagHoldsADialogueForGood) {
    // A quote inside an entry closes the tag's attribute, so that one entry can put two tags on
    // the same line. Missing arguments and unknown names must let the talk end as well.
    for (auto* tag : {"fadeout", "fadein", "walkto:player", "walkto:player,Nowhere", "walkto:Nobody,Door",
                      "despawn:Nobody", "teleport:player,Door", "setcamera:Nowhere", "lookat:Clerk,player",
                      "stoplookat:Nobody", "enableclothing:Clerk", "disableclothing:Nobody", "PlayContainer:gone", ":,",
                      // twice
                      "fadeout'/><Tag name='fadein", "walkto:player,Door'/><Tag name='walkto:player,Door",
                      // with a pause that begins after the line, when the player is there already
                      "pause'/><Tag name='teleport:player,Door"}) {
        Play(tag);
        Run(20);
        EXPECT_TRUE(HasCome("End")) << tag;
    }
    // Each case disturbs a direction shortly after it has begun. From -4 the player has 8 units to
    // the door and is still walking after 0.1 seconds. The clerk's case stands last because it
    // destroys the speaker of the lines.
    const std::pair<const char*, std::function<void()>> brokenOff[] = {
        {"walkto:player,Door", [&] { player->SetMovementAllowed(false, true); }},
        {"fadeout", [] { Fader::FadeIn(); }},
        {"despawn:Clerk", [] { DestroyNow(&Character::Tracker::Get("Clerk")->Host()); }},
    };
    for (auto& [tag, happens] : brokenOff) {
        player->Host().SetPosition({-4, 0, 0});
        Run(0.1);
        Play(tag);
        Run(0.1);
        happens();
        Run(20);
        EXPECT_TRUE(HasCome("End")) << tag;
    }
    LogsOnly({"The tag '", "DialogueListener ~ Could not find scene point '", "Failed to find virtual-camera '",
              "Cannot resume "});
}

TEST_F(DirectionTest, ALineTurnsItsSpeakerToSomebodyElseOrToNobody) {
    scene.Load(R"({"name": "Events", "components": ["EventSystem", "InputModule"]})");
    auto clerk = Character::Tracker::Get("Clerk"), boss = Person("Boss");
    for (auto& each : {clerk, boss}) each->Host().AddComponent<TaskNpc>();
    clerk->Host().AddComponent<NpcDialogFocus>();
    auto navigator = clerk->GetComponent<NPCNavigator>();
    Play("x");
    Run(1);
    EXPECT_EQ(navigator->LooksAt(), player->Head()) << "the camera of the talk";
    Run(20);
    Play("lookat:Clerk,Boss");
    Run(1);
    EXPECT_EQ(navigator->LooksAt(), boss->Head());
    Run(20);
    Play("stoplookat:Clerk");
    Run(1);
    EXPECT_FALSE(navigator->LooksAt()) << "also while the line is spoken";
}

TEST_F(DirectionTest, WhoIsNotInTheSceneIsAVoiceAlone) {
    DestroyNow(&Character::Tracker::Get("Clerk")->Host());
    Play("x");
    Run(0.2);
    // While the talk lasts the tracker knows a Clerk again, although the scene's own was
    // destroyed. He has to be gone once it ends, or he would stay behind as a leftover.
    ASSERT_TRUE(Character::Tracker::TryGet("Clerk"));
    EXPECT_EQ(VirtualCameraManager::GetCurrentActiveVirtualCamera()->Name(), "PlayerCamera");
    Run(20);
    EXPECT_TRUE(HasCome("End"));
    EXPECT_FALSE(Character::Tracker::TryGet("Clerk"));
    LogsOnly({"Character with archetype not found: Clerk"});
}

TEST_F(DirectionTest, TheSceneThatGoesLeavesTheCameraOfTheNextOne) {
    auto former = VirtualCameraContext::Get("Game")->VirtualCameras().front();
    // The new rig is loaded before the old one is destroyed, so both are there for a moment. The
    // old one's removal must not take the new camera out of the context.
    auto rig = scene.Load<DialogCamera>(R"({"name": "Next rig", "components": ["DialogCamera"], "children": [
        {"name": "DialogueCamera", "components": ["VirtualCamera"]}]})");
    DestroyNow(former->Host().Parent());
    EXPECT_TRUE(VirtualCameraContext::Get("Game")->Contains(rig->Host().FindBelow<VirtualCamera>()));
}

TEST_F(DirectionTest, AThoughtWaitsForItsReaderAlsoWhileTheLastOneLeaves) {
    auto card = scene.Load<DialogueReflectionPanel>(
        R"({"name": "Card", "components": [{"type": "DialogueReflectionPanel", "showOnStart": false}]})");
    scene.Load(R"({"name": "Lines", "components": ["NpcDialoguePanel"]})");
    Run(0.1);
    Play("Reflection_Node");
    Run(0.5);
    DialogManager::Instance()->Controller()->EndDialog();
    Run(0.1);
    EXPECT_EQ(card->State(), TransitionState::HideTransition);
    Play("Reflection_Node");
    Run(1);
    EXPECT_TRUE(card->IsShown());
    EXPECT_FALSE(HasCome("DialogTextEvent:2"));
    card->Hide();
    Run(1);
    EXPECT_TRUE(HasCome("DialogTextEvent:2"));
}

TEST_F(DirectionTest, AQuizStandsInPlaceOfALine) {
    Ref<ISingleDialogNodeContextFactory> factory = New<MinigameDialogNodeContextFactory>();
    DialogNodeContext::RegisterNodeContextFactory(factory);
    Play("playminigame:gone");
    Run(10);
    EXPECT_FALSE(HasCome("DialogTextEvent:1"));
    EXPECT_TRUE(HasCome("DialogTextEvent:2")) << "a quiz that isn't there is passed over";
    EXPECT_THAT(TakeLog(), ElementsAre(HasSubstr("There is no minigame container 'gone'")));
}

}

}
