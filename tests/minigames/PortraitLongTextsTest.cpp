#include "engine/records/XmlConverter.h"
#include "engine/ui/RichTextUi.h"
#include "foundation/extensions/Rects.h"
#include "minigames/LongTexts.h"
#include "minigames/PortraitTest.h"

namespace merivo::portrait {

namespace {

struct PortraitLongTextsTest : PortraitTest, testing::WithParamInterface<std::array<int, 2>> {
    PortraitLongTextsTest() : PortraitTest(GetParam()[0], GetParam()[1], 1) {}
};

TEST_P(PortraitLongTextsTest, NothingIsCutOff) {
    for (auto [question, answer] : longtexts::Longest)
        for (std::string kind :
             {"TrueFalseMinigameElement", "InfoMinigameElement", "MultipleChoiceTextMinigameElement",
              "MultipleChoiceImagesMinigameElement", "ImageCarouselMinigameElement", "CodeInputMinigameElement",
              "UserInputMinigameElement", "ChoiceChainMinigameElement", "SwipeMinigameElement",
              "BubblesMinigameElement", "RankingMinigameElement", "ConnectMinigameElement"}) {
            auto container = XmlConverter::Deserialize<MinigameContainer>("<MinigameContainer><Elements>" +
                                                                          longtexts::Element(kind, question, answer) +
                                                                          "</Elements></MinigameContainer>");
            PlayElements({container->elements.at(0)});
            Look();
            const Rect screen{0, 0, Screen::Size().x, Screen::Size().y};
            for (auto& text : Page()->Host().FindAllBelow<TextGraphic>()) {
                const Rect place = GetScreenRect(text->Rect());
                EXPECT_FALSE(text->GetLayout().IsOverflowing()) << kind << " " << text->Host().Path();
                EXPECT_TRUE(screen.Contains(place.Min()) && screen.Contains(place.Max()))
                    << kind << " " << text->Host().Path();
            }
            EventBus::Publish(New<MinigameQuitMessage>());
            Run(0.5);
        }
}

INSTANTIATE_TEST_SUITE_P(Screens, PortraitLongTextsTest,
                         testing::Values(std::array{360, 640}, std::array{390, 844}, std::array{800, 1280},
                                         std::array{1280, 800}));

}

}
