/*
 * Plays the shop scene on a phone-sized screen against a demo server, mostly by tapping people as
 * a learner would. Taps go from a world position through the main camera to the pointer, start a
 * dialogue, and the tests then watch the dialogue manager, the panels, the voices and the door.
 * Since people, sounds and answers arrive over time, tests wait for a condition or run for a while
 * before they check. The dialogue manager, the player and the active scene are reached through
 * static calls, so a test that needs a fresh start has to end the dialogue or load the scene
 * again.
 */
#include "app/gallery/ShopPage.h"

#include <malloc.h>

#include "app/gallery/Gallery.h"
#include "app/scenario/Scenarios.h"
#include "app/scenario/scene/TwoStateObject.h"
#include "binding/BindingTypes.h"
#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "dialogue/Dialogue.h"
#include "dialogue/views/DialogAlternativeSelectionView.h"
#include "dialogue/views/FeedbackHandlerPanel.h"
#include "dialogue/views/NPCDialogPanel.h"
#include "engine/audio/AudioSource.h"
#include "engine/drawing/Camera.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Graphic.h"
#include "flow/engine/FlowEngine.h"
#include "flow/nodes/FlowNodes.h"
#include "gui/Gui.h"
#include "model/Model.h"
#include "model/notifications/FeedbackEventMessage.h"
#include "npc/Npc.h"
#include "npc/behaviour/AIAgent.h"
#include "npc/characters/Character.h"
#include "services/Services.h"
#include "support/DemoServer.h"
#include "support/ScreenTest.h"
#include "ui/Ui.h"
#include "ui/components/XuiDialogPanels.h"
#include "world/World.h"
#include "world/player/Player.h"

namespace merivo {

namespace {

/// The shop with its people, as `--scene Shop` opens it beside the demo server.
struct ShopPageTest : ScreenTest {
    ShopPageTest() : ScreenTest(360, 640) {
        // The server is a member and so already exists when this body runs. Its folder has to be
        // known before the scene is loaded at the end.
        Resources::AddFolder(server.ConfigFolder());
        AddServices();
        AddModel();
        AddWorld();
        AddDialogue();
        AddNpc();
        AddBindingTypes();
        AddGui();
        AddUi();
        AddFlowEngine();
        AddFlowNodes();
        AddScenarios();
        AddGallery();
        Scenes::Load("Scenes/Shop");
    }

    // Press and release fall in separate frames, and the last step lets the release take effect.
    // Just x and y are used; the depth that comes with a projected point is ignored.
    void Tap(Vector3 at) {
        pointer.Press(at.x, at.y);
        Step();
        pointer.Release();
        Step();
    }
    // Aims 1.2 above the person's position, at the body and not at the feet. The position is read
    // at this moment, so it also works for somebody who is walking, as long as the camera sees
    // them.
    void TapPerson(const std::string& name) {
        Tap(Camera::Main()->WorldToScreen(Character::Tracker::Get(name)->Host().Position() + Vector3{0, 1.2f, 0}));
    }
    // Needs the view with the answers to be active, so tests wait for that view before they ask.
    std::vector<Ref<SelectableDialogNodeAlternative>> Answers() {
        return Scenes::FindActive<DialogAlternativeSelectionView>()
            ->Host()
            .FindAllBelow<SelectableDialogNodeAlternative>();
    }

    DemoServer server;
};

TEST_F(ShopPageTest, TheDoorOpensForWhoeverComes) {
    Run(0.5);
    Ref<SceneObject> door = &Scenes::FindActive<TwoStateObject>()->Host();
    // The angle between the door's rotation and none at all, so a closed door gives about 0 and
    // the direction it swings does not matter.
    auto opening = [&] { return std::abs(AngleBetween(door->Rotation(), Quaternion())); };
    // The door has to open for a customer as well as for the learner, so both take a turn.
    for (Ref<SceneObject> guest : {Ref(&Character::Tracker::Get("Ken")->Host()), Ref(&Player::Instance()->Host())}) {
        EXPECT_LT(opening(), 1);
        Vector3 before = guest->Position();
        guest->SetPosition({3.55f, 0, 3.8f});
        Run(1);
        Look();
        EXPECT_GT(opening(), 80) << guest->Name();
        guest->SetPosition(before);
        // Time to swing shut, which the check at the start of the next round relies on.
        Run(1.5);
    }
    EXPECT_LT(opening(), 1);
}

TEST_F(ShopPageTest, AnswersGoWithTheDialogueAndTheLearnerWalksOn) {
    // The shop is ready once all six agents are there; before that a lookup by name could come too
    // early.
    ASSERT_TRUE(RunUntil([] { return AIAgent::All().size() == 6; }));
    Run(0.5);
    TapPerson("Grace");
    // Waits at most 200 * 0.1 = 20 seconds and stops as soon as there is something to answer.
    for (int i = 0; i < 200 && !Scenes::FindActive<DialogAlternativeSelectionView>(); i++) Run(0.1);
    ASSERT_FALSE(Answers().empty());

    // Ended from outside while the answers are on the screen, which is the case where they could
    // be left behind.
    DialogManager::Instance()->EndDialog();
    Run(3);
    EXPECT_FALSE(Scenes::FindActive<DialogAlternativeSelectionView>()) << "answers to nobody";
    auto walk = PlayerExtensions::WalkTo(Player::Instance(), &Scenes::FindActive<TwoStateObject>()->Host(), false, 1);
    Run(8);
    EXPECT_TRUE(walk.IsResolved());
}

TEST_F(ShopPageTest, WhoComesToTheTillStopsBehindWhoeverPays) {
    ASSERT_TRUE(RunUntil([] { return AIAgent::All().size() == 6; }));
    auto& ken = Character::Tracker::Get("Ken")->Host();
    auto& walter = Character::Tracker::Get("Walter")->Host();
    // Starts above the upper limit checked below, so a run in which the two never come close fails
    // that check.
    float nearest = 10;
    // 600 steps of 0.2 seconds, two minutes in all. The smallest distance must end up between 0.45
    // and 2: close enough to queue, but not inside each other.
    for (int i = 0; i < 120 * 5; i++) {
        Run(0.2);
        nearest = std::min(nearest, Distance(ken.Position(), walter.Position()));
    }
    EXPECT_GT(nearest, 0.45f);
    EXPECT_LT(nearest, 2) << "he never came";
}

TEST_F(ShopPageTest, NobodyTalksOnAfterADialogue) {
    ASSERT_TRUE(RunUntil([] { return AIAgent::All().size() == 6; }));
    Run(0.5);
    TapPerson("Grace");
    auto voice = Character::Tracker::Get("Grace")->GetComponent<AudioSource>();
    ASSERT_TRUE(RunUntil([&] { return voice->IsPlaying(); })); // however late it is decoded
    DialogManager::Instance()->EndDialog();                    // before anybody has heard a word
    Run(0.1);
    EXPECT_FALSE(voice->IsPlaying());
}

TEST_F(ShopPageTest, ADialogueGoesOnWithoutItsSpeaker) {
    ASSERT_TRUE(RunUntil([] { return AIAgent::All().size() == 6; }));
    Run(0.5);
    TapPerson("Grace");
    // Kept from before she is destroyed, as the wait below asks the object itself for its voice.
    Ref<SceneObject> grace = &Character::Tracker::Get("Grace")->Host();
    // Her voice comes when it is decoded, which a busy machine does late.
    ASSERT_TRUE(RunUntil([&] {
        auto voice = grace->GetComponent<AudioSource>();
        return voice && voice->IsPlaying();
    }));
    ASSERT_TRUE(DialogManager::Instance()->IsInDialog());
    DestroyNow(grace);
    Run(20);
    // Either the answers have come or the dialogue is over. Still being in it with nothing to
    // choose would leave the learner stuck.
    EXPECT_TRUE(Scenes::FindActive<DialogAlternativeSelectionView>() || !DialogManager::Instance()->IsInDialog());
    Look();
}

TEST_F(ShopPageTest, LeavingInTheMiddleOfASentenceLeavesNothingBehind) {
    // One visit loads the scene afresh and leaves in the middle of a talk, because the next load
    // comes while the dialogue is still open. A failed ASSERT ends just this lambda, not the whole
    // test.
    auto visit = [this] {
        Scenes::Load("Scenes/Shop");
        Run(0.1);
        ASSERT_TRUE(RunUntil([] { return AIAgent::All().size() == 6; }));
        Run(0.5);
        TapPerson("Grace");
        Run(1);
        ASSERT_TRUE(DialogManager::Instance()->IsInDialog());
    };
    // Bytes in use on the heap plus those in blocks mapped on their own; large allocations show up
    // in the second number alone.
    auto memoryInUse = [] { return mallinfo2().uordblks + mallinfo2().hblkhd; };
    // The first visits fill what is loaded once and kept, so that the measurement starts from a
    // steady state.
    for (int i = 0; i < 4; i++) visit();
    size_t before = memoryInUse();
    // Eight more visits may add less than 1 << 20 bytes, which is 128 KiB for each. Both
    // measurements are taken with a dialogue open, so that part cancels out.
    for (int i = 0; i < 8; i++) visit();
    // What is still being read or decoded goes by itself.
    EXPECT_TRUE(RunUntil([&] { return memoryInUse() < before + (1 << 20); }))
        << memoryInUse() << ", before: " << before;
}

TEST_F(ShopPageTest, OneCanTalkAcrossACounterAndAgain) {
    ASSERT_TRUE(RunUntil([] { return AIAgent::All().size() == 6; }));
    Run(0.5);
    const struct {
        const char* who;
        Vector3 place;
    } talks[] = {{"Mia", {-2.75f, 0, 3.3f}}, {"Mia", {-2.75f, 0, 3.3f}}, {"Jonas", {-2, 0, -1.7f}}};
    // Mia comes twice in a row, so the second round shows that a talk can be begun again after it
    // was ended.
    for (auto& [who, place] : talks) {
        PlayerExtensions::Teleport(Player::Instance(), place);
        Player::Instance()->Host().SetRotation(Quaternion::Euler({0, 180, 0}));
        Run(0.1);
        TapPerson(who);
        Run(3);
        ASSERT_TRUE(DialogManager::Instance()->IsInDialog()) << who;
        Look();
        auto card = Scenes::FindActive<NPCDialogPanel>();
        ASSERT_TRUE(card);
        // Half of the screen's width of 360, with one pixel to spare.
        EXPECT_NEAR(card->Host().ToWorld(Vector3(card->Host().Rect()->Rect().Center())).x, 180, 1)
            << "in the middle of the screen";
        DialogManager::Instance()->EndDialog();
        // Lets the ended dialogue go away, so the next round does not find its card.
        Run(2);
    }
}

TEST_F(ShopPageTest, RemarksHaveTheirHeadlineAndColour) {
    Run(0.5);
    auto remark = New<FeedbackEventMessage>();
    remark->title = "Well done";
    remark->body = "You listened.";
    remark->decoration = MessageDecoration{{}, {}, Color::Blue()};
    EventBus::Publish(remark);
    Run(1);
    auto& card = Scenes::FindActive<FeedbackHandlerPanel>()->Host();
    EXPECT_EQ(card.GetComponent<Graphic>()->GetColor(), Color::Blue());
    EXPECT_TRUE(card.Find("Title")->IsActive());

    // A node made by hand and announced as selected: no dialogue is running, and the panel has to
    // show it from the event alone.
    auto answer = New<DialogNode>();
    auto& words = answer->languageSpecifications.emplace_back();
    words.language = "english";
    words.phrase = "Hi [I say hi and smile]";
    auto talk = New<DialogContext>(nullptr, New<Dialog>(), std::vector<Ref<IDialogParticipant>>());
    EventBus::Publish(New<DialogEvent::NodeSelected>(talk, answer));
    Run(1);
    EXPECT_TRUE(Scenes::FindActive<XuiSelectedNodePanel>()->Host().Find("Plate")->IsActive());
}

TEST_F(ShopPageTest, OneCanTalkWithGrace) {
    ASSERT_TRUE(RunUntil([] { return AIAgent::All().size() == 6; }));
    Run(0.5);
    Look();
    TapPerson("Grace");
    Run(1);
    EXPECT_TRUE(DialogManager::Instance()->IsInDialog());
    Look();
    for (int i = 0; i < 200 && !Scenes::FindActive<DialogAlternativeSelectionView>(); i++) Run(0.1);
    Run(0.5);
    Look();
    // Her own upward direction turned into the world. A height above 0.99 means that she leans by
    // less than about 8 degrees.
    EXPECT_GT((Character::Tracker::Get("Grace")->Host().Rotation() * Vector3{0, 1, 0}).y, 0.99f)
        << "she stands upright";
    ASSERT_EQ(Answers().size(), 3);
    // An answer's position is already in screen coordinates, so unlike a person it needs no
    // camera.
    Tap(Answers()[0]->Host().Position());
    Run(1);
    Look();
    Run(30);
    Look();
}

}

}
