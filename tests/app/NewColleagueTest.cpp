/*
 * Plays the scenario "petter" once well and once badly, and watches the picture as well as the
 * result. While the play goes on, the fixture notes what comes between a person's face and the
 * camera on them, and reads the card that appears after talks. Both are gathered in sets, so a
 * sight that lasts for many frames leaves one entry, and the tests compare these sets at the end.
 */
#include "PlayTest.h"
#include "app/scenario/lifecycle/ScoreManager.h"
#include "app/scenario/scene/VideoController.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/physics/Physics.h"
#include "engine/ui/RichTextUi.h"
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
        // Only takes notes and returns false each time, whatever it finds; the tests judge the
        // notes later.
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
        // Cast from the face towards the camera and no further than it. Hits on a character, the
        // person's own body included, are dropped, so what remains is scenery, noted as "X hides
        // Y".
        auto hit = Physics::RayCast({face, sight.Normalized()}, sight.Length());
        const bool hasBody = hit && !hit->object->FindAbove<Player>(); // the learner is never seen
        if (hasBody && !hit->object->FindAbove<Character>())
            hiding.insert(hit->object->Name() + " hides " + person->Name());
    }

    /// What the card with hearts says after talks.
    bool PlayAndReadCard() {
        return PlayUntil([this] {
            auto streak = Ui("Menu/Area/ScenarioHud/Streak");
            // The card is read only when fully shown, not while it moves in or out.
            if (streak->GetComponent<XuiShowable>()->State() == TransitionState::Shown) {
                auto count = streak->Find("Streak/Words/Count");
                // An inactive count is skipped, which is why a card that praises adds no text to
                // the set.
                if (count->IsActive()) card.insert(count->GetComponent<RichTextUi>()->GetText());
                // Once true it stays true, so a single moment of overlap with a running film is
                // enough to fail the check.
                coversFilm |= VideoController::VideoTime() > 0;
            }
            return Frame() == "Summary";
        });
    }

    std::set<std::string> hiding, card;
    bool coversFilm = false;
};

TEST_F(NewColleagueTest, WhoTeachesWellGetsFiveStars) {
    ASSERT_TRUE(PlayAndReadCard());
    EXPECT_THAT(talks, testing::ElementsAre(51, 52, 53, 54, 56, 57, 58, 92, 91, 59, 93, 60));
    for (auto& [name, percent] : quizzes) EXPECT_EQ(percent, 100) << name;
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 5);
    EXPECT_THAT(card, testing::ElementsAre("1 of 3", "2 of 3")) << "the third is praised";
    EXPECT_FALSE(coversFilm);
    EXPECT_THAT(hiding, testing::IsEmpty());
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

TEST_F(NewColleagueTest, WhoLetsTheMilkGetWarmHearsOfIt) {
    answersWell = false;
    secondsBetweenTaps = 15; // the milk stands about for longer than it may
    ASSERT_TRUE(PlayAndReadCard());
    // Talk 55 is not in the exact list of the good run, which goes from 54 to 56, so it shows that
    // the bad play took another path.
    EXPECT_THAT(talks, testing::Contains(55));
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 0);
    EXPECT_THAT(card, testing::ElementsAre("0 of 3"));
    EXPECT_THAT(hiding, testing::IsEmpty());
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

}

}
