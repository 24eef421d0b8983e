/*
 * Puts single characters into a scene, gives them an order and lets frames pass before looking at
 * positions, states and counters. The shop tests share a fixture that brings the grocery scene and
 * one person in; the others build people from JSON or a bundle, or sign in and begin a scenario in
 * the whole app. Several tests check in each frame of the way and not just at its end, because a
 * person who strays and comes back would otherwise go unnoticed.
 */
#include "PlayTest.h"
#include "ScenarioTest.h"

#include "app/scenario/characters/NpcDialogFocus.h"
#include "app/scenario/characters/TaskNpc.h"
#include "dialogue/model/Dialog.h"
#include "engine/animation/Animator.h"
#include "engine/animation/BodyJoints.h"
#include "engine/files/Files.h"
#include "engine/navigation/NavAgent.h"
#include "engine/physics/PhysicsRayCaster.h"
#include "engine/resources/AssetBundle.h"
#include "engine/scene/SceneLoading.h"
#include "flow/nodes/FlowNodes.h"
#include "flow/nodes/Location.h"
#include "npc/behaviour/AIAgent.h"
#include "npc/behaviour/tasks/FlowTasks.h"
#include "npc/characters/Character.h"
#include "npc/navigation/NPCNavigator.h"
#include "npc/navigation/TalkSpace.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo {

namespace {

struct ShopPeopleTest : ScenarioTest {
    // Called first in each test of this fixture, as they look up Walter and the named places
    // straight after it. The bundle is loaded before the scene that is asked for by name, and
    // Walter comes last, when the shop around him is there. It returns void because ASSERT_TRUE
    // can be used only in such functions.
    void BringWalterIntoTheShop() {
        AddFlowNodes();
        player->Host().AddComponent<PhysicsRayCaster>();
        AssetBundle::LoadFile(DemoServer::DemoProduct() / "content/Scenes/Grocery.bundle");
        Step();
        auto shop = Scenes::Load("Grocery", LoadMode::Additive);
        ASSERT_TRUE(RunUntil([&] { return shop->IsDone(); }));
        scene.Load(R"({"template": "Templates/People/Walter"})");
    }
};

TEST_F(ShopPeopleTest, PeopleFindTheirWayThroughTheShop) {
    BringWalterIntoTheShop();
    auto walter = Character::Tracker::Get("Walter")->GetComponent<NPCNavigator>();
    auto go = [&](const char* name) {
        auto place = Location::PlaceOf(Location::Get(name));
        walter->MoveTo(place, true, true);
        // Gives up after 1800 frames, so that somebody who is stuck fails the expectation below
        // and doesn't hang the test.
        for (int i = 0; i < 60 * 30 && !walter->IsAtDestination(); i++) Step();
        EXPECT_TRUE(walter->IsAtDestination()) << name;
        Run(3);
        // Arriving is not enough: after three seconds he must also face the way the place does.
        // The point measured lies ahead of him in the place's own direction, so where exactly he
        // stopped doesn't matter.
        EXPECT_LT(std::abs(NPCNavigator::AngleToPosition(walter->Host(), walter->Host().Position() + place->Forward())),
                  10)
            << name;
    };
    Step();
    // The round ends at the door where it began, so that place is reached both from where he
    // appeared and from the shelf.
    for (auto* name : {"Door", "Welcome", "Fridge", "TillGuest", "Shelf", "Door"}) go(name);
}

TEST_F(ShopPeopleTest, WhoFollowsWithTheEyesAloneKeepsTheirFeetStill) {
    BringWalterIntoTheShop();
    auto walter = Character::Tracker::Get("Walter")->GetComponent<NPCNavigator>();
    walter->MoveTo(Location::PlaceOf(Location::Get("Middle")), true, true);
    ASSERT_TRUE(RunUntil([&] { return walter->IsAtDestination(); }));
    // Lets the turn that belongs to the arrival end, or it would be taken for one caused by the
    // look.
    Run(3);
    auto behind = SceneObject::Create("Behind");
    // Straight behind his back, where following with the whole body would need the largest turn.
    behind->SetPosition(walter->Host().Position() - walter->Host().Forward() * 2);
    walter->LookAt(behind, false);
    for (int i = 0; i < 120; i++) {
        Step();
        // Asked in each of the 120 frames, since a turn could begin and be over before the last
        // one.
        ASSERT_FALSE(walter->GetComponent<Animator>()->CurrentState()->name.starts_with("Turn"));
    }
}

TEST_F(ShopPeopleTest, NobodyWalksThroughThePictureOfATalk) {
    BringWalterIntoTheShop();
    auto walter = Character::Tracker::Get("Walter")->GetComponent<NPCNavigator>();
    auto aside = [&] { return std::abs(walter->Host().Position().x); };
    // Both points of the picture lie at x = 0, which is why the distance from it is simply the
    // size of x in aside().
    auto frame = [&] { TalkSpace::Frame({0, 1.5f, 2}, {0, 0, 3.5f}, 0.2f, {walter->GetComponent<NavAgent>()}); };
    auto from = Location::PlaceOf(Location::Get("Queue2")), to = Location::PlaceOf(Location::Get("Queue5"));
    Step();
    walter->Teleport(from);
    frame();
    walter->MoveTo(to, false, false);
    // For 480 frames he has to stay more than 0.4 from the middle line, although his way leads
    // across it, as the wait after Close() shows.
    for (int i = 0; i < 60 * 8; i++) {
        Step();
        ASSERT_GT(aside(), 0.4f);
    }
    EXPECT_TRUE(walter->WaitsForTalk());
    TalkSpace::Close();
    // Caught in the middle of the line on purpose, so that the next picture begins with him
    // standing in it.
    ASSERT_TRUE(RunUntil([&] { return aside() < 0.1f; }));
    frame();
    // No frame passes between frame() and this check, so Frame() itself has to have moved him;
    // walking out of the way would come too late.
    EXPECT_GT(aside(), 0.4f) << "who was there when it began is past it";
    TalkSpace::Close();
    EXPECT_TRUE(RunUntil([&] { return walter->IsAtDestination(); }));
}

TEST_F(ShopPeopleTest, NobodyStandsInTheLearnersFace) {
    BringWalterIntoTheShop();
    auto learner = scene.Load(R"({"template": "Templates/World/Learner"})");
    auto walter = Character::Tracker::Get("Walter")->GetComponent<NPCNavigator>();
    auto from = Location::PlaceOf(Location::Get("TillGuest")), to = Location::PlaceOf(Location::Get("Queue5"));
    // With 0.5 the learner stands halfway between the two places, with 1.0 exactly on the goal.
    for (float share : {0.5f, 1.0f}) { // on the way, and where he would like to stand
        Step();
        // Both rounds start from the same place, and the learner is put in the way before the walk
        // begins.
        walter->Teleport(from);
        learner->SetPosition(from->Position() + (to->Position() - from->Position()) * share);
        walter->MoveTo(to, true, true);
        float nearest = 10;
        for (int i = 0; i < 60 * 15 && !walter->IsAtDestination(); i++) {
            Step();
            nearest = std::min(nearest, Distance(walter->Host().Position(), learner->Position()));
        }
        EXPECT_TRUE(walter->IsAtDestination());
        // With his place taken he still counts as arrived, but has to say that he found it so; a
        // learner he merely walks round must not set this.
        EXPECT_EQ(walter->HasFoundPlaceTaken(), share == 1);
        EXPECT_GT(nearest, 1);
    }
    LogsOnly({"Function playertag"}); // there are two players
}

TEST_F(ShopPeopleTest, EnterIsATouchForWhoeverIsNext) {
    BringWalterIntoTheShop();
    auto walter = Character::Tracker::Get("Walter");
    auto place = Location::PlaceOf(Location::Get("Queue3"));
    walter->GetComponent<NPCNavigator>()->Teleport(place);
    walter->Host().AddComponent<TaskNpc>()->SetCurrentState(TaskState::Ready);
    walter->SetCanTalk(true);
    player->Host().SetPosition(place->Position() + Vector3{2, 1, 0});
    // The player stands two units along x from him and looks back along it, so he is the one
    // ahead.
    player->Host().SetRotation(Quaternion::Looking({-1, 0, 0}));
    int touches = 0; // by which some begin their talk
    // The key has to reach the agent as the same "MouseDown" that a touch brings, so the listener
    // counts touches and knows nothing of keys.
    walter->Host().AddComponent<AIAgent>()->AddEventListener([&](const std::string&) { touches++; }, "MouseDown");
    FindTaskManager::Instance();
    Run(0.5);
    ScriptedKeyboard keys;
    keys.Tap(Key::Return);
    Run(0.1);
    // Exactly one: the key is neither lost nor passed on twice.
    EXPECT_EQ(touches, 1);
    LogsOnly({"AIKernels have not been loaded."});
}

TEST_F(ScenarioTest, HandsLieOnWhatSomebodyCarries) {
    auto file = (DemoServer::DemoProduct() / "content/Actors/QuizJonas.bundle").string();
    auto jonas = Instantiate(AssetBundle::Load(*Files::Read(file), file)->Assets().Load<SceneObject>("Jonas"));
    auto clothes = jonas->GetComponent<NpcClothingEnabler>();
    // Waits a second, then takes the worse of the two hands, so that one hand off its grip is
    // enough to fail.
    auto farthest = [&] {
        Run(1);
        float far = 0;
        for (std::string side : {"Left", "Right"})
            far = std::max(far, Distance(FindJoint(*jonas, side + "Hand")->Position(),
                                         FindJoint(*jonas, side + "Grip")->Position()));
        return far;
    };
    // Shows that the hands are off the grips by themselves; without it the small distances below
    // would prove nothing.
    EXPECT_GT(farthest(), 0.2f);
    clothes->Show();
    EXPECT_LT(farthest(), 0.02f);
    jonas->GetComponent<Animator>()->SetTrigger("Give"); // the arms would go elsewhere
    EXPECT_LT(farthest(), 0.02f);
    clothes->Hide();
    // Gives the arms time to leave the grips, with another second inside farthest().
    Run(2);
    EXPECT_GT(farthest(), 0.2f);
}

TEST_F(ScenarioTest, AGreetingIsAllOnlyOfThoseWithoutATalk) {
    for (bool hasTalk : {false, true}) {
        auto npc = scene.Load<TaskNpc>(R"({"name": "Guest", "components": ["Character", "AIAgent", "TaskNpc"]})");
        npc->SetCurrentState(TaskState::Ready);
        if (hasTalk) npc->GetCharacter()->SetDefaultDialog(New<Dialog>());
        EventBus::Publish(New<AITaskCallbackEventMessage>("DoGreet", npc->AiAgent()));
        // Checked without a step in between, so the greeting has to be dealt with while the event
        // is published. A person with a dialogue stays Ready, as the talk is still to come.
        EXPECT_EQ(npc->CurrentState(), hasTalk ? TaskState::Ready : TaskState::Finished);
    }
    TakeLog();
}

TEST_F(ScenarioTest, ATapOnSomebodyInTheWayIsForWhoeverStandsBehind) {
    player->Host().SetPosition({0, 1.6f, -3});
    player->Host().AddComponent<PhysicsRayCaster>();
    // Seen from z = -3, the customer at 0 stands before the cashier at 2. The capsule reaches from
    // -0.1 to 1.8 in height, so the front one covers the other.
    auto person = [&](const char* name, float z) {
        auto npc = scene.Load<TaskNpc>(R"({"name": ")" + std::string(name) + R"(", "position": [0, 0, )" +
                                       std::to_string(z) + R"(], "components": [{"type": "CapsuleCollider",
            "center": [0, 0.85, 0], "height": 1.9, "radius": 0.25}, "NavAgent", "TaskNpc"]})");
        npc->SetCurrentState(TaskState::Ready);
        return npc;
    };
    auto customer = person("Customer", 0), cashier = person("Cashier", 2);
    int taps = 0;
    cashier->GetComponent<PointerInteractable>()->OnPointerClick().AddListener(
        [&](const Ref<PointerData>&) { taps++; });
    cashier->SetDialog(New<Dialog>());
    auto tap = [&] {
        Run(0.1);
        pointer.Press(200, 150);
        Step();
        pointer.Release();
        Step();
        // Hands out the count and sets it back to 0, so the second tap is judged by itself.
        return std::exchange(taps, 0);
    };
    EXPECT_EQ(tap(), 1);
    customer->SetDialog(New<Dialog>());
    EXPECT_EQ(tap(), 0) << "the customer wants to talk too";
    pointer.MoveTo({0, 0});
    Step();
    LogsOnly({"Character.ResolveHeadTransform("}); // they have no heads
}

TEST_F(PlayTest, CustomersWalkRoundBrokenGlass) {
    SignIn();
    Begin("intro");
    Ref<TaskNpc> petter;
    CharacterManager::Spawn("Petter").Then([&](const Ref<TaskNpc>& npc) { petter = npc; });
    ASSERT_TRUE(RunUntil([&] { return petter != nullptr; }));
    SceneContent::TryGetSceneObject("WetSign")->SetActive(true);
    auto glass = SceneContent::GetAllTasks({"jam-glass"}).front()->GetSceneObject()->Position();
    auto from = Object("From"), to = Object("To");
    // The straight line between these two points passes the glass at about 0.12, well inside the
    // 0.25 expected below, so only a detour can pass.
    from->SetPosition(glass + Vector3{1.1f, 0, 0.3f});
    to->SetPosition(glass + Vector3{-0.7f, 0, -0.4f});
    petter->EnableNavigation(true);
    petter->NpcNavigator()->Teleport(from);
    petter->NpcNavigator()->MoveTo(to, false, false);
    float nearest = 9;
    ASSERT_TRUE(RunUntil([&] {
        // Measured inside the condition, because that is what runs in each frame of the walk.
        nearest = std::min(nearest, Distance(petter->Host().Position(), glass));
        return Distance(petter->Host().Position(), to->Position()) < 0.4f;
    }));
    EXPECT_GT(nearest, 0.25f);
    TakeLog();
}

TEST_F(PlayTest, WhoeverIsCalledOffOnTheWayStaysAway) {
    SignIn();
    Begin("intro");
    auto petter = New<TaskNpcProxy>("Petter");
    // Waits for a log line that contains the text anywhere, not just at its start.
    auto wait = [&](const char* line) {
        return RunUntil([&] {
            return std::ranges::any_of(TakeLog(true), [&](auto& each) { return each.find(line) != each.npos; });
        });
    };
    auto isHere = [] { return Character::Tracker::TryGet("Petter") != nullptr; };
    petter->Spawn();
    // The proxy's state follows the order at once, before the person is there; DeSpawn() likewise
    // takes it back at once.
    EXPECT_EQ(petter->CurrentState(), TaskState::Ready);
    petter->DeSpawn();
    EXPECT_EQ(petter->CurrentState(), TaskState::Inactive);
    ASSERT_TRUE(wait("Despawning Npc 'Petter'"));
    // Looked at a little after the line was logged, to notice somebody who appears late all the
    // same.
    Run(0.1);
    EXPECT_FALSE(isHere());

    // Three orders without a frame between them: the last one counts, so its callback has to run
    // although the first was called off.
    petter->Spawn();
    petter->DeSpawn();
    int welcomes = 0;
    petter->Spawn([&](TaskNpc& npc) {
        welcomes++;
        EXPECT_TRUE(npc.NpcNavigator()->IsEnabled()) << "or they show the learner their back";
    });
    ASSERT_TRUE(RunUntil([&] { return welcomes == 1; })) << "wanted after all";
    Run(0.1);
    EXPECT_TRUE(isHere());
    petter->DeSpawn();
    Run(0.1);
    // One DeSpawn() has to be enough. Had the first and the last Spawn() each brought somebody,
    // one of them would still be here.
    EXPECT_FALSE(isHere()) << "only one has come";
    TakeLog();
}

}

}
