#include "PlayTest.h"
#include "app/scenario/lifecycle/ScoreManager.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/physics/Physics.h"
#include "npc/characters/Character.h"
#include "world/cameras/VirtualCameraManager.h"
#include "world/player/Player.h"

namespace merivo {

namespace {

/// The scenario "The new one".
struct NewColleagueTest : PlayTest {
    NewColleagueTest() {
        SignIn();
        Begin("petter");
        habit = [this] {
            NoteWhatHidesFaces();
            return false;
        };
    }

    /// People's own views turn with them, and can end up behind a shelf.
    void NoteWhatHidesFaces() {
        auto view = VirtualCameraManager::GetCurrentActiveVirtualCamera();
        auto person = view ? view->Host().FindAbove<Character>() : nullptr;
        if (!person) return;
        const Vector3 face = person->Head()->Position(), sight = view->Host().Position() - face;
        auto hit = Physics::RayCast({face, sight.Normalized()}, sight.Length());
        const bool hasBody = hit && !hit->object->FindAbove<Player>(); // the learner is never seen
        if (hasBody && !hit->object->FindAbove<Character>())
            hiding.insert(hit->object->Name() + " hides " + person->Name());
    }

    std::set<std::string> hiding;
};

TEST_F(NewColleagueTest, WhoTeachesWellGetsFiveStars) {
    ASSERT_TRUE(PlayToSummary());
    EXPECT_THAT(talks, testing::ElementsAre(51, 52, 53, 54, 56, 57, 58, 92, 91, 59, 93, 60));
    for (auto& [name, percent] : quizzes) EXPECT_EQ(percent, 100) << name;
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 5);
    EXPECT_THAT(hiding, testing::IsEmpty());
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

TEST_F(NewColleagueTest, WhoLetsTheMilkGetWarmHearsOfIt) {
    answersWell = false;
    secondsBetweenTaps = 15; // the milk stands about for longer than it may
    ASSERT_TRUE(PlayToSummary());
    EXPECT_THAT(talks, testing::Contains(55));
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 0);
    EXPECT_THAT(hiding, testing::IsEmpty());
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

}

}
