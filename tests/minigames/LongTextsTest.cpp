/*
 * Plays quiz elements with very long texts or many answers on four screen sizes and checks that
 * what is shown fits. Each test builds XML, deserializes it into a container, plays the first
 * element and then walks the texts or controls below the panels. Where a test goes through several
 * kinds, it quits one element before it plays the next.
 */
#include "engine/records/XmlConverter.h"
#include "engine/ui/RichTextUi.h"
#include "minigames/LongTexts.h"
#include "minigames/QuizTest.h"

namespace merivo {

namespace {

// The parameter is the width and height of the screen; a width below the height means upright.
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
            // Swiping begins with a start button, so the cards are looked at after a click on it
            // and a second of running.
            if (kind.starts_with("Swipe")) {
                Click("Swipe/Cards/Start/Button");
                Run(1);
            }
            Look();
            for (auto& text : panels->FindAllBelow<RichTextUi>()) {
                EXPECT_FALSE(text->IsOverflowing()) << kind << " " << text->Host().Path() << ": " << text->GetText();
                // A text can fit its own box while the box hangs below the screen, so the lower
                // edge is checked in world coordinates too.
                EXPECT_GE(text->Host().ToWorld(text->Rect().Rect().Min()).y, 0) << kind << " " << text->Host().Path();
            }
            Quit();
        }
    // Upright, the pieces of pairs lie side by side.
    if (GetParam().first < GetParam().second) LogsOnly({"Not enough screen space?"});
}

TEST_P(LongTextsTest, TheLongestPairsAreReadToTheirEnd) {
    Play(XmlConverter::Deserialize<MinigameContainer>(
             "<MinigameContainer><Elements>" + longtexts::Element("ConnectMinigameElement", "Which?", longtexts::Half) +
             "</Elements></MinigameContainer>")
             ->elements.at(0));
    Look();
    for (auto& text : panels->FindAllBelow<RichTextUi>()) EXPECT_FALSE(text->IsOverflowing()) << text->Host().Path();
    if (GetParam().first < GetParam().second) LogsOnly({"Not enough screen space?"});
}

/// Whoever can't reach the last answer or the button is stuck.
TEST_P(LongTextsTest, ManyAnswersStayOnTheScreen) {
    std::string question;
    // Sixty times eleven characters make a question of 660, which competes with the answers for
    // room.
    for (int i = 0; i < 60; i++) question += "Many words ";
    for (std::string kind :
         {"RankingMinigameElement", "MultipleChoiceTextMinigameElement", "MultipleChoiceImagesMinigameElement",
          "SurveyMultipleChoiceMinigame", "TrueFalseMinigameElement"}) {
        // The survey kind doesn't start with "Multiple", so its answers are CompetenceAnswers
        // without IsCorrect.
        const std::string answer = kind.starts_with("Multiple") ? "MultipleChoiceAnswer" : "CompetenceAnswer";
        std::string answers;
        for (int i = 0; i < 12; i++)
            answers += "<" + answer + ">" + longtexts::Media("Alternative", "A short one") +
                       (answer.starts_with("M") ? "<IsCorrect>true</IsCorrect></" : "</") + answer + ">";
        auto container = XmlConverter::Deserialize<MinigameContainer>(
            "<MinigameContainer><Elements><" + kind + ">" + longtexts::Media("Question", question) +
            (kind.starts_with("True") ? "" : "<Answers>" + answers + "</Answers>") + "</" + kind +
            "></Elements></MinigameContainer>");
        Play(container->elements.at(0));
        Look();
        int count = 0;
        for (auto& control : panels->FindAllBelow<Selectable>()) {
            count++;
            EXPECT_GE(control->Host().ToWorld(control->Host().Rect()->Rect().Min()).y, 0) << control->Host().Path();
        }
        // Guards against a pass with nothing on the panels: true or false needs at least two
        // controls, the others at least one for each of the twelve answers. More are fine, since
        // other controls are counted too.
        EXPECT_GE(count, kind.starts_with("True") ? 2 : 12);
        Quit();
    }
}

// Just 1080 by 1920 is upright, so the log line about screen space is accepted there alone. Four
// sizes with three tests make twelve runs.
INSTANTIATE_TEST_SUITE_P(Screens, LongTextsTest,
                         testing::Values(std::pair(1280, 800), std::pair(1080, 1920), std::pair(2400, 1080),
                                         std::pair(1024, 768)));

}

}
