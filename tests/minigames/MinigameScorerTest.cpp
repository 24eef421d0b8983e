/*
 * Checks which score an answer earns and how many answers an element counts. The fixture sets up a
 * small table of scores and notes the id of each score event, so a test can read a container from
 * XML, score an answer and compare the ids that came out. Scores attached to the answer, the
 * element or the container are tried first, from the inside out, and the defaults in the settings
 * come last.
 */
#include "minigames/framework/MinigameScorer.h"

#include "engine/records/XmlConverter.h"
#include "foundation/events/EventBus.h"
#include "minigames/Minigames.h"
#include "minigames/framework/MinigameSettings.h"
#include "minigames/kinds/bubbles/BubblesMinigameElement.h"
#include "minigames/kinds/carousel/ImageCarouselMinigameElement.h"
#include "minigames/kinds/choice/MultipleChoiceMinigameElements.h"
#include "minigames/kinds/connect/ConnectMinigameElement.h"
#include "minigames/kinds/hotspot/HotspotMinigameElement.h"
#include "minigames/kinds/ranking/RankingMinigameElement.h"
#include "minigames/kinds/swipe/SwipeMinigameElement.h"
#include "model/Model.h"
#include "model/scoring/ScoreEventMessage.h"
#include "services/backend/Analytics.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

using testing::ElementsAre;

struct MinigameScorerTest : EngineTest {
    MinigameScorerTest() {
        AddModel();
        AddMinigames();
        // Leaves the tracking of selections out, so that these tests are about the scores alone.
        Settings::Get<AnalyticsSettings>().trackMinigameSelections = false;
        // Both signs and a zero are there, since the sign decides whether a score fits a right or
        // a wrong answer. The last entry bears the name that the settings look up for a right
        // ranking answer.
        ScoringDefinition::Initialize(R"([
            {"resource_id": "r5", "name": "Five", "category": "A", "value": 5},
            {"resource_id": "r-5", "name": "MinusFive", "category": "A", "value": -5},
            {"resource_id": "r7", "name": "Seven", "category": "B", "value": 7},
            {"resource_id": "r0", "name": "Zero", "category": "B", "value": 0},
            {"resource_id": "rf", "name": "Minigames.Ranking.Correct", "category": "R", "value": 3}])");
        // The event yields the name of a definition as its id, "Five" and not "r5", so the tests
        // compare names.
        EventBus::Subscribe<ScoreEventMessage>(
            [this](const ScoreEventMessage& message) { scores.push_back(message.Definition()->Id()); });
    }

    // Each id serves as both name and value of its entry, so an empty id makes an entry with an
    // empty value.
    static std::string Worth(const std::vector<std::string>& ids) {
        std::string xml;
        for (auto& id : ids)
            xml += "<OptionalDataScoreDefinition><Name>" + id + "</Name><Value>" + id +
                   "</Value></OptionalDataScoreDefinition>";
        return "<OptionalData>" + xml + "</OptionalData>";
    }
    Ref<MinigameContainer> Read(const std::string& xml) {
        auto container =
            XmlConverter::Deserialize<MinigameContainer>("<MinigameContainer>" + xml + "</MinigameContainer>");
        // Done before the container is handed out, because a score that an element lacks is looked
        // for in its container.
        container->LinkElements();
        return container;
    }
    // Clears the list first, so the result holds just the events of this one call. They must
    // arrive during the call, as nothing is run in between. Without an answer the search starts at
    // the element.
    std::vector<std::string> Score(bool correct, const Ref<MinigameElementBase>& element,
                                   const Ref<ResourceElement>& answer = {}) {
        scores.clear();
        MinigameScorer::ScoreAndTrackAnswer(correct, element, answer, EventLocation::ScreenCenter());
        return scores;
    }
    std::vector<std::string> scores;
};

// The first answer has a score for either sign and uses its own. The second has none: when right
// it takes Seven from the element, when wrong it passes over Seven and Zero, as neither is
// negative, and ends at MinusFive of the container.
TEST_F(MinigameScorerTest, TheInnermostDefinitionOfTheRightSignCounts) {
    auto container = Read(Worth({"MinusFive"}) + "<Elements><RankingMinigameElement>" + Worth({"Seven", "Zero"}) +
                          "<Answers><CompetenceAnswer>" + Worth({"Five", "MinusFive"}) +
                          "</CompetenceAnswer><CompetenceAnswer/></Answers></RankingMinigameElement>"
                          "</Elements>");
    auto ranking = As<RankingMinigameElement>(container->elements[0]);
    EXPECT_THAT(Score(true, ranking, ranking->answers[0]), ElementsAre("Five"));
    EXPECT_THAT(Score(false, ranking, ranking->answers[0]), ElementsAre("MinusFive"));
    EXPECT_THAT(Score(true, ranking, ranking->answers[1]), ElementsAre("Seven"));
    EXPECT_THAT(Score(false, ranking, ranking->answers[1]), ElementsAre("MinusFive")) << "that of the container";

    // The best of each answer is added up: 5 from the first and 7, inherited from the element, for
    // the second. In category A just the 5 is left, because Seven belongs to B.
    EXPECT_EQ(MinigameExtensions::GetMaxScore(*container, {}), 12);
    EXPECT_EQ(MinigameExtensions::GetMaxScore(*container, "A"), 5);
}

TEST_F(MinigameScorerTest, AnEmptyValueKeepsNobodyFromTheNextQuestion) {
    auto container =
        Read("<Elements><RankingMinigameElement>" + Worth({"", "Seven"}) + "</RankingMinigameElement></Elements>");
    // The entry with the empty value is passed over and the search goes on to Seven, at the cost
    // of one log entry.
    EXPECT_THAT(Score(true, container->elements[0]), ElementsAre("Seven"));
    EXPECT_EQ(TakeLog().size(), 1u) << "the author is told";
}

TEST_F(MinigameScorerTest, SettingsSayWhatAnswersAreWorthElse) {
    auto ranking = New<RankingMinigameElement>();
    // Nothing is attached to this element, so the definition named after its kind is used, which
    // the table above has.
    EXPECT_THAT(Score(true, ranking), ElementsAre("Minigames.Ranking.Correct"));
    auto& settings = Settings::Get<MinigameSettings>();
    // The default gives the size and the answer gives the sign: -7 stays -7 for a wrong answer and
    // becomes 7 for a right one.
    settings.defaultScoreIfDefinitionDoesNotExist = -7;
    EXPECT_EQ(settings.GetIncorrectDefinitionByElementType(ranking)->Value(), -7);
    auto choice = settings.GetCorrectDefinitionByElementType(New<ImageCarouselMinigameElement>());
    // Id and group are compared in one string: "Minigames.MultipleChoice.Correct" followed by
    // "Multiple Choice". The carousel shares both with multiple choice.
    EXPECT_EQ(choice->Id() + choice->Group(), "Minigames.MultipleChoice.CorrectMultiple Choice");
    EXPECT_EQ(choice->Value(), 7);
    // Zero is not accepted as a default: the lookup yields 10 and also writes 10 back into the
    // settings.
    settings.defaultScoreIfDefinitionDoesNotExist = 0;
    EXPECT_EQ(settings.GetCorrectDefinitionByElementType(New<ConnectMinigameElement>())->Value(), 10);
    EXPECT_EQ(settings.defaultScoreIfDefinitionDoesNotExist, 10);
    // Defaults don't count towards the maximum, so an element without scores of its own adds 0
    // although a right answer would earn 10.
    EXPECT_EQ(MinigameExtensions::GetMaxScore(New<ConnectMinigameElement>(), {}), 0);
    EXPECT_EQ(TakeLog().size(), 3u) << "each is reported";
}

TEST_F(MinigameScorerTest, ElementsCountTheirAnswers) {
    auto count = [this](const std::string& kind, const std::string& more) {
        return Read("<Elements><" + kind + ">" + more + "</" + kind + "></Elements>")->elements[0]->GetNumAnswers();
    };
    const std::string right = "<MultipleChoiceAnswer><IsCorrect>true</IsCorrect></MultipleChoiceAnswer>";
    // Three right answers count as 2 and a question without answers as 1, so the result is not
    // simply the number of right answers.
    EXPECT_EQ(count("MultipleChoiceTextMinigameElement", "<Answers>" + right + right + right + "</Answers>"), 2);
    EXPECT_EQ(count("MultipleChoiceTextMinigameElement", ""), 1);
    EXPECT_EQ(count("BubblesMinigameElement", "<NumCorrectRequired>3</NumCorrectRequired>"), 3);
    EXPECT_TRUE(TakeLog().empty());
    // With images the required 3 can't exceed the right answers there are, so it comes down to 2
    // and is logged. The text bubbles above keep their 3 without any answers listed.
    EXPECT_EQ(count("BubblesMinigameElement",
                    "<IsImageAnswers>true</IsImageAnswers><NumCorrectRequired>3"
                    "</NumCorrectRequired><Answers>" +
                        right + right + "</Answers>"),
              2);
    EXPECT_EQ(TakeLog(true).size(), 1u);
    EXPECT_EQ(count("HotspotMinigameElement", "<Answers><HotspotAnswer/><HotspotAnswer/></Answers>"), 2);
    // The two sides are added up, 1 and 2.
    EXPECT_EQ(count("SwipeMinigameElement",
                    "<Left><Answers><CompetenceAnswer/></Answers></Left><Right><Answers>"
                    "<CompetenceAnswer/><CompetenceAnswer/></Answers></Right>"),
              3);
}

}

}
