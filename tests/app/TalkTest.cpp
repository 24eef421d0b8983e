/*
 * Plays the scenario "intro" and checks how spoken lines and the learner's taps work together.
 * Both tests subscribe to dialogue events before they let the engine play, so that no line goes
 * uncounted, then wait for a certain line and tap.
 */
#include "PlayTest.h"
#include "app/scenario/dialogue/DialoguePanels.h"
#include "engine/ui/RichTextUi.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"

namespace merivo {

namespace {

TEST_F(PlayTest, OnlyKnownLinesCanBeSkippedAndWhatWasSaidGoes) {
    SignIn();
    Begin("intro");
    int lines = 0, steps = 0;
    EventBus::Subscribe<DialogTextEvent>([&] { lines++, steps++; });
    EventBus::Subscribe<DialogEvent::NodeSelectionRequired>([&] { steps++; });
    // Gives the number of steps since before the wait, so a line that comes by itself during
    // `after` counts like one brought by the tap.
    auto tap = [&](double after) {
        const int before = steps;
        Run(after);
        TapAt({180, 300});
        Run(0.1);
        return steps - before;
    };
    ASSERT_TRUE(PlayUntil([&] { return lines > 0; }));
    EXPECT_EQ(tap(0.5), 0) << "the learner has never heard it";

    NpcDialoguePanel::SetCanSkip(true);
    auto card = Scenes::FindAllActive<NpcDialoguePanel>(Inactive::Include).front()->GetComponent<ISupervisedPanel>();
    // Checked inside the event itself: by the time a node is selected, the card must already be
    // hidden or on its way out.
    EventBus::Subscribe<DialogEvent::NodeSelected>([&] { EXPECT_FALSE(card->IsShownOrInShowTransision()); });
    ASSERT_TRUE(PlayUntil([&] { return lines > 1; }));
    EXPECT_EQ(tap(0.1), 0) << "the second of two quick taps";
    EXPECT_EQ(tap(0.5), 1);
    EndEngine();
    LogsOnly(FlowLines);
}

/// Bit by bit while it is said, and at once for who taps. Nobody waits for it.
TEST_F(PlayTest, LinesAppearWhileTheyAreSaid) {
    SignIn();
    Begin("intro");
    int lines = 0;
    EventBus::Subscribe<DialogTextEvent>([&] { lines++; });
    auto seen = [] {
        auto words = Part("Card/Words")->GetComponent<RichTextUi>();
        // A whole percentage: 30 of 120 characters give 25. The smaller of the two numbers keeps
        // it at 100 where the limit lies beyond the text.
        return std::min(words->MaxVisibleCharacters(), words->CharacterCount()) * 100 / words->CharacterCount();
    };
    EventBus::Subscribe<DialogEvent::NodeSelectionRequired>(
        [&] { Execute::OnEndOfFrame([&] { EXPECT_EQ(seen(), 100); }); });
    ASSERT_TRUE(PlayUntil([&] { return lines > 0; }));
    Run(0.4);
    EXPECT_GT(seen(), 5);
    EXPECT_LT(seen(), 80);
    TapAt({180, 300});
    EXPECT_EQ(seen(), 100);
    ASSERT_TRUE(PlayUntil([&] { return lines > 2; }));
    EndEngine();
    LogsOnly(FlowLines);
}

}

}
