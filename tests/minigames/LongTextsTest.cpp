#include "engine/records/XmlConverter.h"
#include "engine/ui/RichTextUi.h"
#include "minigames/LongTexts.h"
#include "minigames/QuizTest.h"

namespace merivo {

namespace {

struct LongTextsTest : QuizTest, testing::WithParamInterface<std::pair<int, int>> {
    LongTextsTest() : QuizTest(GetParam().first, GetParam().second) {}
};

TEST_P(LongTextsTest, NothingIsCutOff) {
    for (auto [question, answer] : longtexts::Longest)
        for (std::string kind : {"MultipleChoiceTextMinigameElement", "TrueFalseMinigameElement",
                                 "RankingMinigameElement", "ConnectMinigameElement", "SwipeMinigameElement",
                                 "BubblesMinigameElement", "InfoMinigameElement", "SurveyMultipleChoiceMinigame"}) {
            auto container = XmlConverter::Deserialize<MinigameContainer>("<MinigameContainer><Elements>" +
                                                                          longtexts::Element(kind, question, answer) +
                                                                          "</Elements></MinigameContainer>");
            Play(container->elements.at(0));
            if (kind.starts_with("Swipe")) {
                Click("Swipe/Cards/Start/Button");
                Run(1);
            }
            Look();
            for (auto& text : panels->FindAllBelow<RichTextUi>()) {
                EXPECT_FALSE(text->IsOverflowing()) << kind << " " << text->Host().Path() << ": " << text->GetText();
                EXPECT_GE(text->Host().ToWorld(text->Rect().Rect().Min()).y, 0) << kind << " " << text->Host().Path();
            }
            Quit();
        }
}

INSTANTIATE_TEST_SUITE_P(Screens, LongTextsTest,
                         testing::Values(std::pair(1280, 800), std::pair(1080, 1920), std::pair(2400, 1080),
                                         std::pair(1024, 768)));

}

}
