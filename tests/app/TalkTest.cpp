#include "PlayTest.h"
#include "app/scenario/dialogue/DialoguePanels.h"
#include "foundation/events/EventBus.h"

namespace merivo {

namespace {

TEST_F(PlayTest, OnlyKnownLinesCanBeSkippedAndWhatWasSaidGoes) {
    SignIn();
    Begin("intro");
    int lines = 0, steps = 0;
    EventBus::Subscribe<DialogTextEvent>([&] { lines++, steps++; });
    EventBus::Subscribe<DialogEvent::NodeSelectionRequired>([&] { steps++; });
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
    EventBus::Subscribe<DialogEvent::NodeSelected>([&] { EXPECT_FALSE(card->IsShownOrInShowTransition()); });
    ASSERT_TRUE(PlayUntil([&] { return lines > 1; }));
    EXPECT_EQ(tap(0.1), 0) << "the second of two quick taps";
    EXPECT_EQ(tap(0.5), 1);
    EndEngine();
    LogsOnly(FlowLines);
}

}

}
