/*
 * Lets PageFinger play series and single elements and checks what results: the percentages and
 * scores, the objects left in the scene, and the check marks on right answers. Each test polls the
 * finger and lets time run between its steps.
 */
#include "minigames/PageFinger.h"

#include "engine/ui/CanvasGroup.h"
#include "minigames/PortraitTest.h"

namespace merivo::portrait {

namespace {

struct PageFingerTest : PortraitTest {
    /// All that is left in the end, once the pages are gone.
    size_t Play(bool answersWell) {
        PlaySeries({"hs-hazards", "ps-sign", "ps-bucket", "ch-oat-drink", "sw-fridge-shelf", "hs-cold"});
        PortraitHand hand{*this};
        PageFinger finger(hand, answersWell);
        // At most 1000 steps of 0.1, so a page that the finger can't finish fails the test instead
        // of blocking it.
        for (int i = 0; i < 1000 && !IsOver(); i++) {
            finger.Play(*host);
            Run(0.1);
        }
        EXPECT_EQ(Percents(), std::vector<float>(6, answersWell ? 100 : 0));
        Run(3);
        // Inactive objects count as well, so pages that are only hidden would show up.
        return Scenes::FindAllActive<Component>(Inactive::Include).size();
    }
};

TEST_F(PageFingerTest, TheBestAndTheWorstRunLeaveNothingBehind) {
    // The first run isn't counted, because it may create things that are kept for later runs.
    Play(true);
    const size_t before = Play(true);
    Play(false);
    EXPECT_EQ(Play(true), before);
}

TEST_F(PageFingerTest, WhoeverDoesAllOfItWrongSeesACheckMarkOnWhatIsRight) {
    for (std::string name : {"mc-avocado", "mp-date-first", "ca-no-milk", "hs-cold", "bt-milk", "picture-cold",
                             "co-change", "tx-salmon", "ch-age"}) {
        PlaySeries({name});
        PortraitHand hand{*this};
        PageFinger finger(hand, false);
        ASSERT_TRUE(RunUntil([&] {
            // Stops before the last button is pressed, while the answered page can still be
            // examined.
            if (host->ContinueText() == Texts::Get("btn_finish_last_task")) return true;
            finger.Play(*host);
            return false;
        })) << name;
        Run(4);
        Look();
        EXPECT_TRUE(std::ranges::any_of(Page()->Host().FindAllBelow<Image>(), [](auto& icon) {
            return icon->GetSprite() == Resources::Load<Sprite>("Icons/Check") &&
                   CanvasGroup::At(icon->Host()).alpha == 1;
        })) << name;
        EventBus::Publish(New<MinigameQuitMessage>());
        Run(0.5);
    }
}

/// What the bar of a quiz counts up to.
TEST_F(PageFingerTest, WhoeverDoesAllOfItRightGetsTheFullScore) {
    LoadQuizzes();
    std::set<std::string> played;
    for (auto& element : Minigame::Elements::All()) {
        const std::string kind = element->PageName().substr(0, element->PageName().find('/'));
        // One element per page name is enough. insert() reports false for a name that was played
        // before.
        if (kind == "dialogue" || kind == "survey" || !played.insert(element->PageName()).second) continue;
        PlayElements({element});
        PortraitHand hand{*this};
        PageFinger finger(hand, true);
        for (int i = 0; i < 1000 && !IsOver(); i++) {
            finger.Play(*host);
            Run(0.1);
        }
        EXPECT_TRUE(IsOver()) << element->uniqueName;
        EXPECT_EQ(std::accumulate(scores.begin(), scores.end(), 0), element->FullScore()) << element->uniqueName;
    }
    // Keeps the test from passing when hardly any quizzes were loaded.
    EXPECT_GT(played.size(), 10u);
}

}

}
