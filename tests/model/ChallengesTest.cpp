/*
 * Checks how challenges, star feedbacks and the scene index are read from XML and looked up
 * afterwards. The tests build short documents, hand them to the Initialize functions and ask for
 * entries by resource ID or identifier. Challenges and scenes are shared state that the next
 * document replaces and an empty string clears. A ScenarioChallenge refers to its definition only
 * by ID, so the definitions must be loaded before it is asked for a feedback.
 */
#include "model/challenges/Challenges.h"

#include "engine/records/XmlConverter.h"
#include "model/Model.h"
#include "model/SceneIndex.h"
#include "model/scenarios/Scenario.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

std::string Text(const std::string& english) {
    return "<Elements><Element><Language>english</Language><Value>" + english + "</Value></Element></Elements>";
}

// The model is added before each test, so the record types in the documents are known when they
// are parsed.
struct ChallengesTest : EngineTest {
    ChallengesTest() { AddModel(); }

    static void Load(const std::string& challenges) {
        Challenges::Initialize("<Challenges>" + challenges + "</Challenges>");
    }
    /// A challenge "talk" with feedbacks that begin at these counts and are called by their places.
    static void LoadWithLimits(const std::vector<int>& limits) {
        std::string feedbacks;
        // The text of a feedback is its place in the list, so a result tells which one was chosen:
        // {0, 3} gives f0 with the text "0" from 0 and f1 with the text "1" from 3.
        for (size_t i = 0; i < limits.size(); i++)
            feedbacks += "<ChallengeFeedback><ResourceId>f" + std::to_string(i) + "</ResourceId><MinLimit>" +
                         std::to_string(limits[i]) + "</MinLimit><Feedback>" + Text(std::to_string(i)) +
                         "</Feedback></ChallengeFeedback>";
        Load("<Challenge><ResourceId>talk</ResourceId><Feedbacks>" + feedbacks + "</Feedbacks></Challenge>");
    }
};

TEST_F(ChallengesTest, ChallengesAreFoundWhateverTheCase) {
    // The triggers stand directly in the challenge or inside a Trigger element, and both forms
    // must be read. "A" and "a" count as the same ID.
    Load(
        "<Challenge><ResourceId>A</ResourceId><Identifier>talk</Identifier><PerfectDialogueChallengeTrigger/></"
        "Challenge>"
        "<Challenge><ResourceId>a</ResourceId><Trigger><ScoreCategoryChallengeTrigger><ScoreCategory>Service"
        "</ScoreCategory></ScoreCategoryChallengeTrigger></Trigger></Challenge>"
        "<Challenge><ResourceId>b</ResourceId><ScoreCategoryChallengeTrigger><ScoreCategory>Sale</ScoreCategory>"
        "</ScoreCategoryChallengeTrigger></Challenge>");
    EXPECT_EQ(Challenges::TryGetByResourceId("a")->identifier, "talk") << "the first one counts";
    EXPECT_TRUE(As<PerfectDialogueChallengeTrigger>(Challenges::TryGetByIdentifier("TALK")->trigger));
    EXPECT_EQ(As<ScoreCategoryChallengeTrigger>(Challenges::TryGetByResourceId("B")->trigger)->scoreCategory, "Sale");
    // An empty document is no error here: it leaves no challenges behind.
    Challenges::Initialize("");
    EXPECT_FALSE(Challenges::TryGetByResourceId("a"));
}

TEST_F(ChallengesTest, ABadOneIsPassedOver) {
    // "many" is no number, so the first challenge can't be read. It costs only itself and a line
    // in the log; the one after it still loads.
    Load(
        "<Challenge><ResourceId>bad</ResourceId><ComboCount>many</ComboCount></Challenge><Challenge><ResourceId>a</"
        "ResourceId></Challenge>");
    EXPECT_TRUE(Challenges::TryGetByResourceId("a"));
    LogsOnly({"<Challenges>: the <Challenge> in line"});
}

TEST_F(ChallengesTest, ATriggerMayStandInAnElementOfItsOwn) {
    Load("<Challenge><ResourceId>a</ResourceId><Trigger><ManualChallengeTrigger/></Trigger></Challenge>");
    EXPECT_TRUE(As<ManualChallengeTrigger>(Challenges::TryGetByResourceId("a")->trigger));
}

TEST_F(ChallengesTest, TheHighestLimitThatWasReachedGivesTheFeedback) {
    ScenarioChallenge challenge;
    challenge.challengeResourceId = "talk";
    struct Case {
        std::vector<int> limits;
        int count;
        std::string text;
    };
    // The highest limit not above the count wins: with {0, 3, 5}, 4 reaches 0 and 3 and gives
    // place 1, while -1 reaches none. The order in the document doesn't matter, as {5, 3} with 10
    // gives the 5 at place 0. Of equal limits the first counts, and a limit of -1 isn't chosen
    // even though 2 is above it.
    for (auto& [limits, count, text] : {Case{{0, 3, 5}, 4, "1"}, Case{{0, 3, 5}, 10, "2"}, Case{{0, 3, 5}, -1, ""},
                                        Case{{5, 3}, 10, "0"}, Case{{2, 2}, 2, "0"}, Case{{-1}, 2, ""}}) {
        LoadWithLimits(limits);
        EXPECT_EQ(challenge.GetFeedbackForChallengeCount(count), text) << count;
    }
    LoadWithLimits({0, 5});
    // The scenario lowers the limit of f1 from 5 to 2, so a count of 3 gives "1" where the
    // definition alone would give "0".
    auto own = New<ScenarioChallengeFeedback>();
    own->feedbackResourceId = "f1";
    own->overrideMinLimit = 2;
    challenge.feedbacks = {own};
    EXPECT_EQ(challenge.GetFeedbackForChallengeCount(3), "1");
    // The override must not be written into the definition, which other scenarios may share.
    EXPECT_EQ(Challenges::TryGetByResourceId("talk")->feedbacks[1]->minLimit, 5);

    // An unknown ID gives an empty text and a log entry rather than an exception.
    challenge.challengeResourceId = "other";
    EXPECT_EQ(challenge.GetFeedbackForChallengeCount(3), "");
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Could not get challenge with resource ID: 'other'"));
}

TEST_F(ChallengesTest, TheFirstRangeOfStarsThatFitsGivesTheFeedback) {
    auto scenario = XmlConverter::Deserialize<Scenario>(
        "<Scenario><Feedbacks><ScenarioFeedback><MaxStars>2</MaxStars><Feedback><Text>" + Text("Again") +
        "</Text></Feedback></ScenarioFeedback><ScenarioFeedback><MinStars>2</MinStars><MaxStars>4</MaxStars><Feedback>"
        "<Text>" +
        Text("Good") + "</Text></Feedback></ScenarioFeedback></Feedbacks></Scenario>");
    // Both ends of a range belong to it, so 2 stars fit both feedbacks and the first in the
    // document is taken. 5 lies beyond the last range and gives an empty text.
    EXPECT_EQ(scenario->GetFeedbackForStars(2), "Again");
    EXPECT_EQ(scenario->GetFeedbackForStars(3), "Good");
    EXPECT_EQ(scenario->GetFeedbackForStars(5), "");
}

TEST_F(ChallengesTest, ScenesAreFoundInTheirBundles) {
    // Asking before anything was loaded gives no value, and it doesn't throw.
    EXPECT_FALSE(SceneIndex::GetAssetBundleName("sc1"));
    SceneIndex::Initialize(
        "<Scenes><EngineScene><ResourceId>sc1</ResourceId><AssetBundleName>shop</AssetBundleName></EngineScene>"
        "<EngineScene><ResourceId>sc1</ResourceId><AssetBundleName>other</AssetBundleName></EngineScene></Scenes>");
    // The first of two entries with the same ID is kept. Unlike the IDs of challenges, those of
    // scenes must match in case.
    EXPECT_EQ(SceneIndex::GetAssetBundleName("sc1"), "shop");
    EXPECT_FALSE(SceneIndex::GetAssetBundleName("SC1"));
    EXPECT_THROW(SceneIndex::Initialize("<Challenges/>"), FormatException);
    EXPECT_TRUE(SceneIndex::Scenes()) << "a bad document leaves what is there";
    // Only an empty string clears the index; a document with the wrong root throws instead.
    SceneIndex::Initialize("");
    EXPECT_FALSE(SceneIndex::Scenes());
}

}

}
