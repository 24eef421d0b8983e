/*
 * Fills the shop with simulated customers and measures over minutes of engine time whether they
 * get about, get served and keep apart. The fixture builds the scene with a camera looking down
 * and loads the kernels that drive the agents. A test seeds the random numbers, brings people in,
 * gives them the shopper kernel and then samples their positions every quarter of a second. The
 * limits apply to sums over the whole run, so a brief bump or pause does not fail a test.
 */
#include "app/scenario/Scenarios.h"
#include "dialogue/Dialogue.h"
#include "engine/files/Files.h"
#include "engine/math/Random.h"
#include "engine/resources/Resources.h"
#include "flow/engine/FlowEngine.h"
#include "model/Model.h"
#include "npc/Npc.h"
#include "npc/behaviour/AIAgent.h"
#include "npc/characters/Character.h"
#include "npc/navigation/NPCNavigator.h"
#include "npc/navigation/NavigationNode.h"
#include "support/DemoServer.h"
#include "support/ScreenTest.h"
#include "ui/Ui.h"
#include "world/World.h"

namespace merivo {

namespace {

/// More customers than the shop can serve, seen from above.
struct ShopCrowdTest : ScreenTest {
    ShopCrowdTest() : ScreenTest(720, 540) {
        AddModel();
        AddWorld();
        AddDialogue();
        AddNpc();
        AddFlowEngine();
        AddScenarios();
        AddUi();
        scene.Load(R"({"name": "Eye", "tag": "MainCamera", "position": [0, 8.5, 0.5], "rotation": [88, 0, 0],
            "components": [{"type": "Camera", "near": 6, "far": 60, "fieldOfView": 62}]})");
        scene.Load(R"({"components": [{"type": "AmbientLight", "sky": [1, 1, 1, 1], "ground": [0.8, 0.8, 0.8, 1]}]})");
        scene.Load(R"({"template": "Templates/World/Shop"})");
        scene.Load(R"({"template": "Templates/World/Errands"})");
        // The kernels must be loaded before Shop looks one up by its id.
        AIKernels::InitializeAIKernels(*Files::Read((DemoServer::DemoProduct() / "content/Kernels.xml").string()));
    }

    /// The same crowd each time: now and then one has bad luck at a shelf. SEED=7 in the environment looks at another.
    static void SeedCrowd(int usual = 1) {
        // SEED replaces whatever the caller asks for, so with it set both rounds of the test for
        // forty run with the same seed. Text that is not a number counts as 0.
        auto* seed = getenv("SEED");
        Random::Seed(seed ? atoi(seed) : usual);
    }
    // The six bodies repeat, so the seventh customer looks like the first. The first fifteen stand
    // in rows of five, 0.8 apart: i = 7 gives x = 2 * 0.8 + 1 = 2.6 and z = 1 * 0.8 + 1 = 1.8. The
    // others stand in rows of eight: i = 15 gives x = 7 * 0.8 + 3 = 8.6 and z = 1 * 0.6 + 4 = 4.6.
    void Come(int count) {
        const char* bodies[] = {"Mia", "Ken", "Grace", "Walter", "Amira", "Jonas"};
        for (int i = 0; i < count; i++) {
            auto name = "Customer " + std::to_string(i + 1);
            auto person = scene.Load(R"({"template": "Templates/People/Person", "name": ")" + name +
                                     R"(", "components": [{"type": "Character", "archetypeName": ")" + name +
                                     R"("}], "children": [{"template": "Models/People/)" +
                                     bodies[i % std::size(bodies)] + R"("}]})");
            // Whoever has no room in the shop comes from the street.
            person->SetPosition(
                i < 15 ? Vector3(static_cast<float>(i % 5) * 0.8f + 1, 0, static_cast<float>(i / 5) * 0.8f + 1)
                       : Vector3(static_cast<float>(i % 8) * 0.8f + 3, 0, static_cast<float>(i / 8) * 0.6f + 4));
            people.push_back(person);
        }
    }
    // Works on whoever is in the list, so Come has to be called first. Until then the people have
    // no agent and merely stand there.
    void Shop() {
        for (auto& person : people)
            person->AddComponent<AIAgent>()->PerformBrainTransplant(AIKernels::TryGetByResourceId("kernel-shopper"));
    }

    std::vector<Ref<SceneObject>> people;
};

TEST_F(ShopCrowdTest, WhoJustStandsThereTurnsRoundAsWell) {
    Come(3);
    // Has one person look at another for two seconds and returns how many degrees are still
    // missing, whichever way round.
    auto turn = [&](int from, int to) {
        people[from]->GetComponent<NPCNavigator>()->LookAt(people[to], true);
        Run(2);
        return std::abs(NPCNavigator::AngleToPosition(*people[from], people[to]->Position()));
    };
    EXPECT_LT(turn(0, 1), 10);
    people[1]->GetComponent<NPCNavigator>()->SetApplyAnimationToRoot(true);
    EXPECT_LT(turn(1, 0), 10) << "also who speaks with their hands";
    // Starts a walk and pauses it after a second, so the turn is asked of somebody who still has
    // somewhere to go.
    people[2]->GetComponent<NPCNavigator>()->MoveTo(Vector3{-3, 0, 0});
    Run(1);
    people[2]->GetComponent<NPCNavigator>()->PauseMovement();
    EXPECT_LT(turn(2, 1), 10) << "and who was stopped on the way";
}

TEST_F(ShopCrowdTest, TwentyPeopleFindTheirWayAndPayOneAfterTheOther) {
    SeedCrowd();
    Come(20);
    Shop();
    Ref<QueueNavigationNode> till = Scenes::FindActive<QueueNavigationNode>();
    // Distance walked by each person, under the same index as in people; all begin at 0.
    std::vector<float> ways(people.size());
    std::set<std::string> served;
    for (int second = 0; second < 180; second++) {
        // Adds up short pieces of the way, four to a second. Comparing just start and end would
        // miss somebody who walked to a shelf and came back.
        for (int i = 0; i < 4; i++) {
            std::vector<Vector3> before;
            for (auto& person : people) before.push_back(person->Position());
            Run(0.25);
            for (size_t p = 0; p < people.size(); p++) ways[p] += (people[p]->Position() - before[p]).Length();
        }
        // Looks once a second at who is in front; the set counts a name once, however long that
        // person stands there.
        if (till->AgentInFront()) served.insert(till->AgentInFront()->Host().Name());
        // A picture at seconds 29, 59 and so on up to 179, six in all.
        if (second % 30 == 29) Look();
    }
    EXPECT_GT(served.size(), 10);
    EXPECT_GT(*std::ranges::min_element(ways), 10) << "somebody is stuck";
}

TEST_F(ShopCrowdTest, FortyPeopleDontStandInEachOther) {
    for (int seed : {14, 52}) { // they crowd most at the door
        SCOPED_TRACE(seed);
        SeedCrowd(seed);
        Come(40);
        Shop();
        Run(10); // they have come close together
        // Time spent too close, by pair. The inner loop keeps b below a, so a pair is met once per
        // sample and nobody is compared with themselves; a new pair starts at 0.
        std::map<std::pair<size_t, size_t>, float> close;
        float sum = 0, longest = 0;
        // 240 samples of a quarter second make one minute, and forty people for 60 seconds are the
        // 2400 seconds named below.
        for (int i = 0; i < 60 * 4; i++) {
            Run(0.25);
            for (size_t a = 0; a < people.size(); a++)
                for (size_t b = 0; b < a; b++)
                    if (Distance(people[a]->Position(), people[b]->Position()) < 0.35f) {
                        sum += 0.25f;
                        // The addition yields the pair's new total: three close samples give 0.75.
                        // The total goes on after the two have parted, so it is not one unbroken
                        // stretch.
                        longest = std::max(longest, close[{a, b}] += 0.25f);
                    }
        }
        Look();
        EXPECT_LT(sum, 20) << "of 2400 seconds";
        EXPECT_LT(longest, 10);
        // The next seed needs an empty shop. If the list kept the old people, Shop would give them
        // a second agent and the sums would include them.
        for (auto& person : people) DestroyNow(person);
        people.clear();
    }
}

}

}
