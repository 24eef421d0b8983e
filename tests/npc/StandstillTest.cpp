/*
 * Checks the messages that a walking character logs about its progress, and the flags that other
 * code can ask for. The fixture lays a floor, Somebody puts a navigator with a chosen agent on it,
 * and LogOf lets time pass before it takes the log. Each expected list therefore holds what was
 * logged since the log was last taken, in order.
 */
#include "dialogue/DialogueTest.h"
#include "engine/navigation/NavAgent.h"
#include "npc/navigation/NPCNavigator.h"
#include "npc/navigation/TalkSpace.h"

namespace merivo {

namespace {

using testing::ElementsAre;

struct StandstillTest : DialogueTest {
    // The floor reaches from -10 to 10 in x and z, with its top at height 0.
    StandstillTest() {
        scene.Load(R"({"name": "Floor", "components": [{"type": "BoxCollider", "size": [20, 1, 20],
            "center": [0, -0.5, 0]}, "NavSurface"]})");
    }
    // `agent` is pasted in as JSON: either a quoted component name or a whole object with
    // settings.
    Ref<NPCNavigator> Somebody(const std::string& agent) {
        return scene.Load<NPCNavigator>(R"({"name": "Mia", "components": [)" + agent +
                                        R"(, {"type": "NPCNavigator", "debugLevel": "Info"}]})");
    }
    std::vector<std::string> LogOf(double seconds) {
        Run(seconds);
        return TakeLog(true);
    }
};

TEST_F(StandstillTest, TheLogTellsWhySomebodyStands) {
    auto mia = Somebody(R"("NavAgent")");
    mia->MoveTo(Vector3{2, 0, 0});
    EXPECT_THAT(LogOf(4), ElementsAre("Mia is under way.", "Mia has arrived."));
    mia->MoveTo(Vector3{9, 0, 0});
    // Half a second is too short to arrive, and the log is left alone here so that the start and
    // the stop come out together.
    Run(0.5);
    mia->PauseMovement();
    EXPECT_THAT(LogOf(4), ElementsAre("Mia is under way.", "Mia was stopped."));
    // The floor ends at z 10, so no path leads to 50.
    mia->MoveTo(Vector3{0, 0, 50});
    EXPECT_THAT(LogOf(4), ElementsAre("Mia is under way.", "Mia finds no way."));

    auto learner =
        scene.Load(R"({"position": [-5, 0, 0], "components": ["Player", {"type": "NavAgent", "berth": 1}]})");
    mia->MoveTo(learner->Position());
    EXPECT_THAT(LogOf(12), ElementsAre("Mia is under way.", "Mia stands beside a place that is taken."));
    EXPECT_TRUE(mia->HasFoundPlaceTaken());
    // A new goal clears the flag at once, before any time has passed.
    mia->MoveTo(Vector3{2, 0, 0});
    EXPECT_FALSE(mia->HasFoundPlaceTaken());
}

TEST_F(StandstillTest, WhoIsHeldUpWaitsForATalkFirst) {
    // With speed 0 she gets nowhere in any case, so the open talk alone decides which reason is
    // logged.
    auto mia = Somebody(R"({"type": "NavAgent", "speed": 0})");
    TalkSpace::Open({5, 0, 0}, 1, {});
    mia->MoveTo(Vector3{9, 0, 0});
    EXPECT_THAT(LogOf(12), ElementsAre("Mia is under way.", "Mia waits for the end of a talk."));
    EXPECT_FALSE(mia->IsStuck());
    TalkSpace::Close();
    EXPECT_THAT(LogOf(9), ElementsAre("Mia is under way.", "Mia gets no further."));
    // Nine seconds without progress are enough for the message but not yet for the flag, which
    // follows within two more.
    EXPECT_FALSE(mia->IsStuck());
    Run(2);
    EXPECT_TRUE(mia->IsStuck());
}

}

}
