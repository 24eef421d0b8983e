/*
 * Fills the portrait pages with the longest texts there are and checks on several screens that
 * nothing overflows, leaves the screen or gets too small. Elements are put together as XML, read,
 * played and then quit, so that one test can go through many kinds. The parameterised fixture
 * takes its screen size from the list at the end. One further test, on the default screen, checks
 * that signs, numbers and grips change sides with the direction of reading.
 */
#include "engine/records/XmlConverter.h"
#include "engine/ui/RichTextUi.h"
#include "foundation/extensions/Rects.h"
#include "minigames/LongTexts.h"
#include "minigames/PortraitTest.h"
#include "minigames/portrait/answers/QuizButton.h"
#include "minigames/portrait/answers/RankList.h"
#include "minigames/portrait/pages/MediaPanel.h"

namespace merivo::portrait {

namespace {

// The parameter is width and height in this order. The screen is set up in the constructor, before
// a page is laid out.
struct PortraitLongTextsTest : PortraitTest, testing::WithParamInterface<std::array<int, 2>> {
    PortraitLongTextsTest() : PortraitTest(GetParam()[0], GetParam()[1], 1) {}
};

TEST_P(PortraitLongTextsTest, NothingIsCutOff) {
    for (auto [question, answer] : longtexts::Longest)
        for (std::string kind :
             {"TrueFalseMinigameElement", "InfoMinigameElement", "MultipleChoiceTextMinigameElement",
              "MultipleChoiceImagesMinigameElement", "ImageCarouselMinigameElement", "CodeInputMinigameElement",
              "UserInputMinigameElement", "ChoiceChainMinigameElement", "SwipeMinigameElement",
              "BubblesMinigameElement", "RankingMinigameElement", "ConnectMinigameElement", "BlanksMinigameElement"}) {
            auto container = XmlConverter::Deserialize<MinigameContainer>("<MinigameContainer><Elements>" +
                                                                          longtexts::Element(kind, question, answer) +
                                                                          "</Elements></MinigameContainer>");
            PlayElements({container->elements.at(0)});
            // The first letter picks out the bubbles and the blanks. Any kind added later that
            // starts with a B would wait here as well.
            if (kind.starts_with("B")) Run(2); // bubbles and words come once the question was read
            Look();
            const Rect screen{0, 0, Screen::Size().x, Screen::Size().y};
            for (auto& text : Page()->Host().FindAllBelow<TextGraphic>()) {
                const Rect place = GetScreenRect(text->Rect());
                // Two separate conditions: a text can fit its box while the box hangs over the
                // edge, and a box on the screen can be too small for its text.
                EXPECT_FALSE(text->GetLayout().IsOverflowing()) << kind << " " << text->Host().Path();
                EXPECT_TRUE(screen.Contains(place.Min()) && screen.Contains(place.Max()))
                    << kind << " " << text->Host().Path();
            }
            // Closes the page and gives it time to go, so that the next kind isn't measured
            // together with the remains of this one.
            EventBus::Publish(New<MinigameQuitMessage>());
            Run(0.5);
        }
}

TEST_P(PortraitLongTextsTest, APictureStaysLargeEnoughToBeRead) {
    for (std::string kind : {"TrueFalseMinigameElement", "InfoMinigameElement", "MultipleChoiceTextMinigameElement",
                             "ImageCarouselMinigameElement", "CodeInputMinigameElement", "UserInputMinigameElement",
                             "ChoiceChainMinigameElement", "RankingMinigameElement", "BlanksMinigameElement"}) {
        // The question is used twice in a row, which leaves the picture even less room than the
        // longest text alone.
        auto [question, answer] = longtexts::Longest[0];
        PlayElements({XmlConverter::Deserialize<MinigameContainer>(
                          "<MinigameContainer><Elements>" +
                          longtexts::Element(kind, question + std::string(" ") + question, answer, "salmon") +
                          "</Elements></MinigameContainer>")
                          ->elements.at(0)});
        Look();
        // On wide screens it stands beside the rest.
        const float inPoints = Screen::IsUpright() || kind == "InfoMinigameElement" ? 120 : 320;
        // Of the screens listed below only 1280 by 800 is wide, and there 320 is two fifths of the
        // height. The information page is held to 120 even there.
        EXPECT_GE(GetScreenRect(*Page()->Host().FindBelow<MediaPanel>()->Host().Rect()).Size().y, inPoints) << kind;
        // The upper edge of the button in the foot, as heights count from the bottom.
        const float button = GetScreenRect(*host->Host().Find("Foot/Next/Button")->Rect()).Max().y;
        auto list = Page()->Host().FindBelow<RankList>();
        // Only the ranking page has a list. One that doesn't scroll must end above the button,
        // since a row behind it could neither be grabbed nor brought into reach.
        EXPECT_TRUE(!list || list->FindScroller() || GetScreenRect(*list->Host().Rect()).Min().y >= button)
            << "all can be dragged";
        EventBus::Publish(New<MinigameQuitMessage>());
        Run(0.5);
    }
}

TEST_P(PortraitLongTextsTest, ManyLongPairsAreScrolled) {
    std::string pairs = longtexts::Element("ConnectMinigameElement", "Which?", longtexts::Half);
    const size_t begin = pairs.find("<ConnectAnswer>");
    // Everything from the first pair to the end of the answers is inserted again in front of
    // itself, so each round doubles the pairs: n become 2n and then 4n. The start stays valid
    // because the insertion happens right there, while the end is searched anew.
    for (int i = 0; i < 2; i++) pairs.insert(begin, pairs.substr(begin, pairs.find("</Answers>") - begin));
    PlayElements({XmlConverter::Deserialize<MinigameContainer>("<MinigameContainer><Elements>" + pairs +
                                                               "</Elements></MinigameContainer>")
                      ->elements.at(0)});
    Look();
    for (auto& text : Page()->Host().FindAllBelow<TextGraphic>())
        EXPECT_FALSE(text->GetLayout().IsOverflowing()) << text->Host().Path();
}

TEST_F(PortraitTest, BoxesNumbersAndHandlesStandWhereTheirReadersExpectThem) {
    for (int language : {0, 1}) {
        // Quits whatever the previous call left open. In the very first call there is nothing to
        // close yet.
        auto play = [&](const std::string& kind) {
            EventBus::Publish(New<MinigameQuitMessage>());
            Run(0.5);
            auto [question, answer] = longtexts::Longest[language];
            PlayElements({XmlConverter::Deserialize<MinigameContainer>("<MinigameContainer><Elements>" +
                                                                       longtexts::Element(kind, question, answer) +
                                                                       "</Elements></MinigameContainer>")
                              ->elements.at(0)});
            Look();
        };
        auto isAtStart = [&](const Ref<SceneObject>& part) {
            // The first language reads from the left and the second from the right. A sign at x =
            // 40 on a screen 360 wide is at the start for the first, and at the end for the
            // second.
            return (Middle(part->Rect()).x < Screen::Size().x / 2) == (language == 0);
        };
        play("MultipleChoiceTextMinigameElement");
        EXPECT_TRUE(isAtStart(Page()->Host().FindBelow<QuizButton>()->Host().Find("Sign")));
        play("RankingMinigameElement");
        EXPECT_TRUE(isAtStart(PartOfPage("Room/View/All/Answers/Rows/RankNumber")));
        // The grip belongs on the side opposite the number, so it must not be at the start in
        // either language.
        EXPECT_FALSE(isAtStart(PartOfPage("Room/View/All/Answers/Rows/RankRow/Grip")));
        play("SurveyRankingMinigame");
        // A survey is shown in an overlay of its own, so its list is looked up there and not below
        // the page. Number and grip follow the same rule as on the ranking page.
        auto list = Part("SurveyOverlay")->FindBelow<RankList>();
        EXPECT_TRUE(isAtStart(list->Host().Find("Rows/RankNumber")));
        EXPECT_FALSE(isAtStart(list->Host().Find("Rows/RankRow/Grip")));
    }
}

// Width before height. Four are upright, and the last is the only one that reaches the branch for
// wide screens in the picture test.
INSTANTIATE_TEST_SUITE_P(Screens, PortraitLongTextsTest,
                         testing::Values(std::array{320, 568}, std::array{360, 640}, std::array{390, 844},
                                         std::array{800, 1280}, std::array{1280, 800}));

}

}
