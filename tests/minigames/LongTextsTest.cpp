#include "engine/records/XmlConverter.h"
#include "engine/ui/RichTextUi.h"
#include "minigames/QuizTest.h"

namespace merivo {

namespace {

/// What needs most room: a question and answers with the longest words, in two languages.
constexpr const char* Texts[][2] = {
    {"Welche Mindesthaltbarkeitsdatumskontrolle gehört zur morgendlichen Wareneingangsprüfung?",
     "Lebensmittelunverträglichkeitsberatung am Kühlregal"},
    {"ما الذي يجب أن تتحقق من تاريخ صلاحيته أولاً في الصباح قبل افتتاح المتجر؟",
     "الوجبات الجاهزة والسمك الطازج من شحنة الصباح"}};

struct LongTextsTest : QuizTest, testing::WithParamInterface<std::pair<int, int>> {
    LongTextsTest() : QuizTest(GetParam().first, GetParam().second) {}

    static std::string Text(const std::string& tag, const std::string& text) {
        return "<" + tag + "><Elements><Element><Language>english</Language><Value>" + text +
               "</Value></Element></Elements></" + tag + ">";
    }
    static std::string Media(const std::string& tag, const std::string& text) {
        return "<" + tag + ">" + Text("Text", text) + "</" + tag + ">";
    }
    static std::string Element(const std::string& kind, const std::string& question, const std::string& answer) {
        const std::string card = Media("Alternative", answer),
                          plain = "<CompetenceAnswer>" + card + "</CompetenceAnswer>";
        const std::string choice =
            "<MultipleChoiceAnswer>" + card + "<IsCorrect>true</IsCorrect></MultipleChoiceAnswer>";
        std::string asked = Media("Question", question), answers;
        if (kind == "ConnectMinigameElement") {
            asked = Text("Question", question);
            const std::string pair =
                "<ConnectAnswer><Left>" + card + "</Left><Right>" + card + "</Right></ConnectAnswer>";
            answers = "<Answers>" + pair + pair + pair + "</Answers>";
        } else if (kind == "SwipeMinigameElement") {
            asked = Text("Question", question);
            for (const char* side : {"Left", "Right"})
                answers += std::string("<") + side + ">" + Media("Hint", answer) + "<Answers>" + plain +
                           "</Answers></" + side + ">";
        } else if (kind == "InfoMinigameElement") {
            asked = Media("Info", question);
        } else {
            const bool isChoice = kind.starts_with("Multiple") || kind.starts_with("Bubbles");
            for (int i = 0; i < 4; i++) answers += isChoice ? choice : plain;
            answers = "<Answers>" + answers + "</Answers>";
        }
        return "<" + kind + ">" + asked + answers + "</" + kind + ">";
    }
};

TEST_P(LongTextsTest, NothingIsCutOff) {
    for (auto [question, answer] : Texts)
        for (std::string kind : {"MultipleChoiceTextMinigameElement", "TrueFalseMinigameElement",
                                 "RankingMinigameElement", "ConnectMinigameElement", "SwipeMinigameElement",
                                 "BubblesMinigameElement", "InfoMinigameElement", "SurveyMultipleChoiceMinigame"}) {
            auto container = XmlConverter::Deserialize<MinigameContainer>(
                "<MinigameContainer><Elements>" + Element(kind, question, answer) + "</Elements></MinigameContainer>");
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
    TakeLog();
}

INSTANTIATE_TEST_SUITE_P(Screens, LongTextsTest,
                         testing::Values(std::pair(1280, 800), std::pair(1080, 1920), std::pair(2400, 1080),
                                         std::pair(1024, 768)));

}

}
