/*
 * Reads surveys from XML and checks which of them are kept and when they are offered. A load
 * replaces the list, drops inactive surveys and logs malformed ones. Offering needs more than a
 * loaded list: the last test first waits for the service check and then for the sign-in.
 * SurveysReadyToTake(true) only looks, while SurveysReadyToTake(false) moves the count of calls
 * on.
 */
#include "model/surveys/Surveys.h"

#include "engine/resources/Resources.h"
#include "model/Model.h"
#include "model/scenarios/ScenarioData.h"
#include "services/backend/User.h"
#include "services/content/ServiceMonitor.h"
#include "support/DemoServer.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

struct SurveysTest : EngineTest {
    SurveysTest() { AddModel(); }

    /// Ready once the learner has so many stars.
    static std::string Survey(const std::string& id, int stars = 0, const std::string& isActive = "true") {
        // The flag is passed as text, so that a test can also write one that is no bool.
        return "<ProjectSurvey n=\"1\"><ResourceId>" + id + "</ResourceId><IsActive>" + isActive +
               "</"
               "IsActive><UnlockRequirements><UnlockRequirementContainer><Requirements><NumberOfStarsUnlockRequirement>"
               "<NumberOfStars>" +
               std::to_string(stars) +
               "</NumberOfStars></NumberOfStarsUnlockRequirement></Requirements></UnlockRequirementContainer>"
               "</UnlockRequirements></ProjectSurvey>";
    }
    static std::vector<std::string> Ids(const std::vector<Ref<ProjectSurvey>>& surveys) {
        std::vector<std::string> ids;
        for (auto& survey : surveys) ids.push_back(survey->resourceId);
        return ids;
    }
    using List = std::vector<std::string>;
};

TEST_F(SurveysTest, DocumentsAreReadWhateverStandsAroundTheirSurveys) {
    std::string one = Survey("a"), two = Survey("b", 0, "false") + Survey("c");
    // Survey "b" is inactive and therefore missing from the first row's result. The second row
    // yields just "a", which shows that a load doesn't add to the one before. A missing end tag or
    // text after the root does no harm.
    for (auto& [text, ids] :
         std::vector<std::pair<std::string, List>>{{"<Surveys>" + one + two + "</Surveys>", {"a", "c"}},
                                                   {"<Surveys>\n\t " + one + "\n</Surveys>\n", {"a"}},
                                                   {"<?xml version=\"1.0\"?><Surveys>" + one, {"a"}},
                                                   {"<Surveys>" + one + "</Surveys> end", {"a"}},
                                                   {"<Surveys></Surveys>", {}},
                                                   {"<Surveys/>", {}}}) {
        Surveys::Initialize(text);
        EXPECT_EQ(Ids(Surveys::GetAllSurveys()), ids) << text;
    }
    EXPECT_TRUE(Surveys::GetAllSurveys().empty());
    EXPECT_THROW(Surveys::Initialize(""), FormatException);
}

TEST_F(SurveysTest, ABadSurveyIsNamedAndLeavesTheOthers) {
    Surveys::Initialize("<?xml version=\"1.0\"?>\n<Surveys>\n" + Survey("a") + "\n" + Survey("bad", 0, "perhaps") +
                        "\n" + Survey("c") + "</Surveys>");
    EXPECT_EQ(Ids(Surveys::GetAllSurveys()), (List{"a", "c"}));
    EXPECT_THAT(TakeLog(),
                testing::ElementsAre(
                    "<Surveys>: the <ProjectSurvey> in line 4 is left out. XML line 4: <IsActive> holds no bool."));
}

TEST_F(SurveysTest, ASurveyThatIsReadyIsOfferedAtEveryFourthCallUntilItWasShown) {
    DemoServer server;
    Resources::AddFolder(server.ConfigFolder());
    ScenarioData::ParseScenarioData("<ScenarioData><ScenarioConfig/></ScenarioData>");
    Surveys::Initialize("<Surveys>" + Survey("ready") + Survey("locked", 5) + "</Surveys>");
    EXPECT_TRUE(Surveys::SurveysReadyToTake(true).empty()) << "without a network";

    ServiceMonitor::Initialize();
    auto services = ServiceMonitor::CheckServicesAvailable();
    ASSERT_TRUE(RunUntil([&] { return services.IsResolved(); }));
    auto user = User::Initialize(server.SignIn("kari"));
    ASSERT_TRUE(RunUntil([&] { return user.IsResolved(); }));
    List offered;
    // Each round looks once and then makes one call that counts. Offers come in rounds 0 and 4; if
    // looking counted too, the rhythm would be another. "locked" wants 5 stars and stays out.
    for (int i = 0; i < 6; i++) {
        EXPECT_EQ(Ids(Surveys::SurveysReadyToTake(true)), List{"ready"}) << "this one doesn't count";
        offered.push_back(Surveys::SurveysReadyToTake(false).empty() ? "no" : "yes");
    }
    EXPECT_EQ(offered, (List{"yes", "no", "no", "no", "yes", "no"}));
    // Index 0 is "ready", the first in the document. Once shown, it is gone even for a call that
    // only looks.
    Surveys::GetAllSurveys()[0]->MarkAsShown();
    EXPECT_TRUE(Surveys::SurveysReadyToTake(true).empty());
}

}

}
