/*
 * Checks the scenario catalogue: how it is parsed, how categories and scenarios are linked, and
 * how progress, locks and unlock requirements follow from it. Helpers assemble XML fragments and
 * Load parses them into the shared catalogue behind ScenarioData::Data(). Tests then feed runs in
 * through UpdatePlayerData and look at stars, certification and locks. Since that catalogue is
 * shared, a new Load replaces what earlier references point into. The last tests cover map
 * stickers, scenario events and animation settings.
 */
#include "model/scenarios/ScenarioData.h"

#include "engine/device/AppLinks.h"
#include "foundation/events/EventBus.h"
#include "model/Model.h"
#include "model/scenarios/ScenarioEvents.h"
#include "model/scenarios/ScoreUtility.h"
#include "services/content/VersionedResourceDependency.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

/// A scenario "s1" with the id 1 and the token "t1", and so on.
std::string OneScenario(int id, const std::string& more = {}) {
    std::string number = std::to_string(id);
    // The token is written with a blank before it and a line break after it, so each scenario
    // built here also depends on the reader trimming tokens.
    return "<Scenario><ResourceId>s" + number + "</ResourceId><Id>" + number + "</Id><ScenarioToken> t" + number +
           "\n</ScenarioToken>" + more + "</Scenario>";
}

// Both ids and below are ready-made XML: ids is a row of int elements, below a row of whole
// categories.
std::string OneCategory(int id, const std::string& ids, const std::string& below = {}) {
    std::string number = std::to_string(id);
    return "<ScenarioCategory><ResourceId>c" + number + "</ResourceId><Id>" + number + "</Id><SubCategories>" + below +
           "</SubCategories><ScenarioIds>" + ids + "</ScenarioIds></ScenarioCategory>";
}

struct ScenarioDataTest : EngineTest {
    ScenarioDataTest() { AddModel(); }

    // An empty config leaves the configuration element out altogether, which is a different case
    // from an empty element. The returned reference belongs to the current catalogue and must not
    // be used after the next Load.
    static ScenarioData& Load(const std::string& scenarios, const std::string& categories = {},
                              const std::string& config =
                                  "<ScenarioConfig><NumStarsToCertify>4</NumStarsToCertify>"
                                  "</ScenarioConfig>") {
        ScenarioData::ParseScenarioData("<ScenarioData><Categories>" + categories + "</Categories><Scenarios>" +
                                        scenarios + "</Scenarios>" + config + "</ScenarioData>");
        return *ScenarioData::Data();
    }
    static std::vector<std::string> Ids(const auto& records) {
        std::vector<std::string> ids;
        for (auto& record : records) ids.push_back(record->resourceId);
        return ids;
    }
    /// "s2" needs these.
    static ScenarioData& LoadWithRules(const std::string& rules, const std::string& categories = {}) {
        return Load(OneScenario(1) + OneScenario(2, "<Dependencies>" + rules + "</Dependencies>") + OneScenario(3),
                    categories);
    }
    // One container holds dependencies that must be met together. Several containers side by side
    // are alternatives, of which one is enough.
    static std::string All(const std::string& dependencies) {
        return "<ScenarioDependencyContainer><Dependencies>" + dependencies +
               "</Dependencies></ScenarioDependencyContainer>";
    }
    // The element is ScenarioId or CategoryId and decides what the id refers to.
    static std::string On(const std::string& element, const std::string& id, const std::string& type) {
        return "<ScenarioDependency><" + element + ">" + id + "</" + element + "><DependencyType>" + type +
               "</DependencyType></ScenarioDependency>";
    }
    // Places the items in the one sticker of category "c". That category lists just scenario 1,
    // although the catalogue holds three, so category requirements and overall ones count
    // different sets.
    static Ref<UnlockRequirementContainer> Requirements(const std::string& items) {
        return Load(OneScenario(1) + OneScenario(2) + OneScenario(3),
                    "<ScenarioCategory><ResourceId>c</ResourceId><ScenarioIds><int>1</int></ScenarioIds><MapStickers>"
                    "<ScenarioMapSticker><UnlockRequirements><UnlockRequirementContainer><Requirements>" +
                        items +
                        "</Requirements></UnlockRequirementContainer></UnlockRequirements></ScenarioMapSticker>"
                        "</MapStickers></ScenarioCategory>")
            .categories[0]
            ->mapStickers[0]
            ->unlockRequirements[0];
    }
    using enum UnlockRequirementContainer::RequirementOutcome;
};

TEST_F(ScenarioDataTest, ScenariosStandInTheirCategories) {
    auto& data =
        Load(OneScenario(1,
                         "<Image>a.png</Image><Steps><VideoStep><VideoName>v</VideoName></VideoStep>"
                         "<ScenarioStepFlow><FlowId>f</FlowId></ScenarioStepFlow></Steps>") +
                 OneScenario(2) + OneScenario(3),
             OneCategory(0, "<int>2</int><int>9</int><int>2</int>", OneCategory(4, "<int>1</int><int>2</int>")));
    EXPECT_EQ(Ids(data.GetAllCategories()), (std::vector<std::string>{"c0", "c4"}));
    // Id 9 has no scenario and is dropped, while the repeated 2 stays in the list twice.
    EXPECT_EQ(Ids(data.GetCategory(0)->scenarios), (std::vector<std::string>{"s2", "s2"}));
    // What lies below comes first: s1 and s2 from c4, then the category's own two entries. Repeats
    // are kept.
    EXPECT_EQ(Ids(data.GetCategory(0)->GetAllScenarios()), (std::vector<std::string>{"s1", "s2", "s2", "s2"}));
    EXPECT_EQ(data.GetCategory("c4")->scenarios[0], data.GetScenario("t1")) << "tokens have no blanks around them";
    EXPECT_EQ(data.GetParent(data.GetCategory(4)), data.GetCategory(0));
    // Here a scenario appears once however many categories name it, and s3 is left out because it
    // stands in none.
    EXPECT_EQ(Ids(data.GetActiveScenarios()), (std::vector<std::string>{"s1", "s2"}));
    // Steps of different element types share one list in document order, so the flow comes second,
    // after the video.
    EXPECT_EQ(As<ScenarioFlow>(data.GetScenario(1)->steps.at(1))->flowId, "f");
    EXPECT_EQ(data.GetCategory(0)->pivotX, 0.5f);
    // The image is the single resource collected. The video name of the step is not among them.
    ASSERT_EQ(ScenarioData::GetResources().size(), 1u);
    EXPECT_EQ(ScenarioData::GetResources()[0].VersionName(), "a.png");
}

TEST_F(ScenarioDataTest, ABadDocumentLeavesTheCatalogueAndAMissingConfigurationAsksForFourStars) {
    Load(OneScenario(1), "", "");
    // Leaving the configuration out costs one log line and gives the default of four stars.
    EXPECT_EQ(TakeLog().size(), 1u);
    EXPECT_EQ(ScenarioData::Data()->scenarioConfig->numStarsToCertify, 4);
    auto before = ScenarioData::Data();
    // The wrong root element throws before the catalogue is replaced, so the very same object is
    // still in place afterwards.
    EXPECT_THROW(ScenarioData::ParseScenarioData("<Scenes/>"), FormatException);
    EXPECT_EQ(ScenarioData::Data(), before);
    EXPECT_EQ(Load(OneScenario(1) + "<Scenario><Id>x</Id></Scenario>").scenarios.size(), 1u);
    EXPECT_THAT(TakeLog(), testing::ElementsAre(testing::HasSubstr("the <Scenario> in line")));
    // The wrong closing tag spoils the second scenario alone. Reading picks up again behind it, so
    // the third is still found and two remain.
    EXPECT_EQ(Load(OneScenario(1) + "<Scenario><Id>2</Ix></Scenario>" + OneScenario(3)).scenarios.size(), 2u);
    EXPECT_THAT(TakeLog(), testing::ElementsAre(testing::HasSubstr("<Scenario> in line")));
    // An element that is present but empty counts as a configuration, with 0 stars instead of the
    // default.
    EXPECT_EQ(Load("", "", "<ScenarioConfig/>").scenarioConfig->numStarsToCertify, 0);
}

TEST_F(ScenarioDataTest, APartOfTheTreeCanBeShownAlone) {
    // The tree is c1 with c3 below it and c5 below that, and c2 beside c1.
    std::string tree = OneCategory(1, "", OneCategory(3, "", OneCategory(5, ""))) + OneCategory(2, "");
    auto& data = Load("", tree);
    auto shown = [&](std::optional<std::string> root) {
        data.UpdateRootScenarioCategories(root, true);
        return Ids(data.GetAllCategories());
    };
    using List = std::vector<std::string>;
    // A root shows what lies below it and is itself left out; it may be named by number or by
    // resource id. c2 has nothing below it and so is shown itself. The unknown c9 leaves the
    // previous choice standing, and no root brings back the whole tree.
    EXPECT_EQ(shown("3"), List{"c5"});
    EXPECT_EQ(shown("c2"), List{"c2"});
    EXPECT_EQ(shown("c9"), List{"c2"});
    EXPECT_EQ(shown("c1"), (List{"c3", "c5"}));
    EXPECT_EQ(shown({}), (List{"c1", "c3", "c5", "c2"})) << "a root never gets into its own list";
    // Switching roots must leave the links between categories as they were, or later choices would
    // start from a damaged tree.
    EXPECT_EQ(Ids(data.GetCategory(1)->subCategories), List{"c3"});

    // A category named in the launch address is applied while the catalogue loads, without a call
    // to UpdateRootScenarioCategories.
    AppLinks::SetLaunchAddress("acme-demo://open?scenarioCategory=c2");
    EXPECT_EQ(Ids(Load("", tree).categories), List{"c2"});
}

TEST_F(ScenarioDataTest, StarsComeFromPercentages) {
    // The steps lie at 1, 25, 50, 80 and 100 percent, tested on both sides of the limits. Values
    // below 0 or above 100 stay within 0 to 5 stars.
    for (auto [percentage, stars] : std::vector<std::pair<int, int>>{{-5, 0},
                                                                     {0, 0},
                                                                     {1, 1},
                                                                     {24, 1},
                                                                     {25, 2},
                                                                     {49, 2},
                                                                     {50, 3},
                                                                     {79, 3},
                                                                     {80, 4},
                                                                     {99, 4},
                                                                     {100, 5},
                                                                     {150, 5}})
        EXPECT_EQ(ScoreUtility::StarsFromPercentage(percentage), stars) << percentage;
    // 799 of 1000 is 79.9 percent and has to stay at 3 stars; rounding up to 80 would give 4. A
    // threshold of 0 gives no stars instead of a division by zero.
    for (auto [score, threshold, stars] : std::vector<std::array<int, 3>>{
             {799, 1000, 3}, {1000, 1000, 5}, {1500, 1000, 5}, {10, 0, 0}, {0, 0, 0}, {-10, 1000, 0}})
        EXPECT_EQ(ScoreUtility::StarsFromScoreAndMaxStarsThresholdScore(score, threshold), stars) << score;
    EXPECT_EQ(ScoreUtility::PercentageRequiredForStars(4), 80);
    // There is no sixth star, so no percentage belongs to it and the answer is 0.
    EXPECT_EQ(ScoreUtility::PercentageRequiredForStars(6), 0);
}

TEST_F(ScenarioDataTest, ARunChangesTheProgressAtOnce) {
    auto& data = Load(OneScenario(1) + OneScenario(2, "<OverrideStarsToCertify>3</OverrideStarsToCertify>"));
    auto &first = *data.GetScenario(1), &second = *data.GetScenario(2);
    int updates = 0;
    first.PlayerDataUpdated().AddListener([&updates] { updates++; });
    // The last two arguments are the score and the percentage. The best score stays 700 after the
    // weaker run, while the total grows to 700 + 500 = 1200.
    first.UpdatePlayerData(3, 1, 700, 70);
    first.UpdatePlayerData(0, 0, 500, 50);
    EXPECT_EQ(updates, 2);
    EXPECT_EQ(first.playerData.highscore, 700);
    EXPECT_EQ(first.playerData.totalScore, 1200);
    EXPECT_EQ(first.playerData.playCount, 2);
    // The best run reached 70 percent, which lies between 50 and 80 and so gives 3 stars, one
    // short of the 4 the configuration asks for.
    EXPECT_EQ(first.playerData.stars, 3);
    EXPECT_FALSE(first.playerData.IsCertified());
    second.UpdatePlayerData(0, 0, 500, 50);
    // 50 percent gives 3 stars, enough here because this scenario overrides the configured 4.
    EXPECT_TRUE(second.playerData.IsCertified());
    // This is the sum of the best scores, 700 and 500. It matches the first scenario's total score
    // by coincidence.
    EXPECT_EQ(data.GetTotalHighscore(), 1200);
    // 115 percent counts as perfect too, so the test for it cannot be an exact match with 100.
    first.UpdatePlayerData(0, 0, 1150, 115);
    EXPECT_TRUE(ScenarioPlayerData::CheckScenarioDependency(first, DependencyType::Perfected));
}

TEST_F(ScenarioDataTest, AScenarioUnlocksWhenOneOfItsAlternativesHolds) {
    auto& data = LoadWithRules(All(On("ScenarioId", "s1", "Played")) + All(On("ScenarioId", "s3", "Certified")));
    auto &first = *data.GetScenario(1), &locked = *data.GetScenario(2), &third = *data.GetScenario(3);
    // The lock is worked out by this call and not by loading, so tests that expect a lock make it
    // first.
    locked.playerData.CheckScenarioLock();
    EXPECT_TRUE(locked.IsLocked());
    EXPECT_EQ(Ids(locked.GetLockedDependencies()), (std::vector<std::string>{"s1", "s3"}));
    // No lock check is called for s2 here: the update of s3 also refreshes the scenario that
    // depends on it.
    third.UpdatePlayerData(0, 0, 0, 100);
    EXPECT_FALSE(locked.IsLocked()) << "the second alternative is as good as the first";

    // Writing the field directly refreshes nothing, hence the explicit check below. 79 percent is
    // worth 3 stars, so s3 is no longer certified and the lock comes back.
    third.playerData.maxPercentCorrect = 79;
    locked.playerData.CheckScenarioLock();
    EXPECT_TRUE(locked.IsLocked());
    // A run with no points at all still counts as played, which is what the first alternative asks
    // for.
    first.UpdatePlayerData(0, 0, 0, 0);
    EXPECT_FALSE(locked.IsLocked()) << "as soon as the run has ended";
}

TEST_F(ScenarioDataTest, RulesThatAskForNothingLockNothing) {
    // The cases are no rules, an empty container, an unmet container beside an empty one, and
    // references to a scenario and a category that do not exist. An empty container has nothing
    // unmet in it, so as an alternative it opens the scenario by itself.
    for (auto& rules : {std::string(), All(""), All(On("ScenarioId", "s1", "Played")) + All(""),
                        All(On("ScenarioId", "s9", "Played")), All(On("CategoryId", "c9", "Played"))}) {
        auto& scenario = *LoadWithRules(rules).GetScenario(2);
        scenario.playerData.CheckScenarioLock();
        EXPECT_FALSE(scenario.IsLocked()) << rules;
    }
}

TEST_F(ScenarioDataTest, ACategoryCountsWithAllThatLiesBelowIt) {
    // s1 stands in c1 itself and s3 in c2 below it. s2 opens when both are perfect, so s1 alone is
    // not enough and neither is 99 percent for s3.
    auto& data = LoadWithRules(All(On("CategoryId", "c1", "Perfected")),
                               OneCategory(1, "<int>1</int>", OneCategory(2, "<int>3</int>")));
    auto& scenario = *data.GetScenario(2);
    data.GetScenario(1)->UpdatePlayerData(0, 0, 0, 100);
    scenario.playerData.CheckScenarioLock();
    EXPECT_TRUE(scenario.IsLocked());
    data.GetScenario(3)->UpdatePlayerData(0, 0, 0, 99);
    EXPECT_TRUE(scenario.IsLocked());
    data.GetScenario(3)->UpdatePlayerData(0, 0, 0, 100);
    EXPECT_FALSE(scenario.IsLocked());
}

TEST_F(ScenarioDataTest, ScenariosThatWaitForEachOtherStayLockedAndGoWithTheCatalogue) {
    auto& data = Load(OneScenario(1, "<Dependencies>" + All(On("ScenarioId", "s2", "Played")) + "</Dependencies>") +
                      OneScenario(2, "<Dependencies>" + All(On("ScenarioId", "s1", "Played")) + "</Dependencies>"));
    // Each scenario's lock depends on the other, so the check has to come to an end without
    // following that circle round.
    for (auto& scenario : data.scenarios) scenario->playerData.CheckScenarioLock();
    EXPECT_TRUE(data.GetScenario(1)->IsLocked());
    EXPECT_TRUE(data.GetScenario(2)->IsLocked());
    Ref<Scenario> held = data.GetScenario(1);
    Load("");
    // The two scenarios refer to each other through their rules. Once the old catalogue is
    // replaced, held must be the last reference, or the pair would keep itself alive.
    EXPECT_TRUE(held->IsHeldOnce());
}

TEST_F(ScenarioDataTest, RequirementsStopAtTheFirstThatIsNotMet) {
    auto container = Requirements(
        "<NumberOfStarsUnlockRequirement><NumberOfStars>5</NumberOfStars></NumberOfStarsUnlockRequirement>"
        "<ScenarioUnlockRequirement><ScenarioId>s9</ScenarioId></ScenarioUnlockRequirement>");
    // Without stars the first requirement fails and the search ends there, so the missing s9 is
    // neither reported nor logged yet.
    EXPECT_EQ(container->RequirementsAreMetAndValid(), RequirementsNotMet);
    ScenarioData::Data()->GetScenario(1)->UpdatePlayerData(0, 0, 0, 100);
    // 100 percent gives the 5 stars, so the search goes on to s9. A reference that leads nowhere
    // is a result of its own, different from an unmet requirement.
    EXPECT_EQ(container->RequirementsAreMetAndValid(), InvalidRequirements);
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Dependency on a scenario which is null: s9"));
    EXPECT_EQ(container->RequirementsHash(), "c0c7c76d30bd3dcaefc96f40275bdc0a");
}

TEST_F(ScenarioDataTest, AnOddValueInACategoryCostsNothingElse) {
    // How much is lost depends on where the bad value stands. A plain category field keeps its
    // default, a bad list item is skipped, a sticker goes with its unreadable condition, and a
    // scenario goes as a whole.
    auto& data = Load(OneScenario(1) + OneScenario(2, "<MaxScore>many</MaxScore>"),
                      "<ScenarioCategory><ResourceId>c</ResourceId><X>abc</X><Y>7</Y><PivotX>left</PivotX>"
                      "<ScenarioIds><int>one</int><int>1</int></ScenarioIds>"
                      "<MapStickers><ScenarioMapSticker><Width>4</Width></ScenarioMapSticker>"
                      "<ScenarioMapSticker><UnlockRequirements><UnlockRequirementContainer><Requirements>"
                      "<NumberOfStarsUnlockRequirement><NumberOfStars>all</NumberOfStars>"
                      "</NumberOfStarsUnlockRequirement></Requirements></UnlockRequirementContainer>"
                      "</UnlockRequirements></ScenarioMapSticker></MapStickers></ScenarioCategory>",
                      "<ScenarioConfig><NumStarsToCertify>x</NumStarsToCertify></ScenarioConfig>");
    auto& category = *data.categories.at(0);
    EXPECT_EQ(category.x, 0);
    EXPECT_EQ(category.y, 7);
    EXPECT_EQ(category.pivotX, 0.5f);
    EXPECT_EQ(Ids(category.scenarios), std::vector<std::string>{"s1"});
    EXPECT_EQ(category.mapStickers.size(), 1u) << "without its condition it would come too early";
    EXPECT_EQ(Ids(data.scenarios), std::vector<std::string>{"s1"}) << "a scenario is there in full or not at all";
    EXPECT_FALSE(data.scenarios[0]->playerData.IsCertified(3));
    using testing::HasSubstr;
    // The messages come in document order, categories before scenarios and the configuration last.
    // An unreadable star count is logged first and then makes the configuration fall back to its
    // defaults.
    EXPECT_THAT(TakeLog(), testing::ElementsAre(HasSubstr("<X> holds no float"), HasSubstr("<PivotX> holds no float"),
                                                HasSubstr("<int> holds no int"), HasSubstr("<NumberOfStars> holds no"),
                                                HasSubstr("<MaxScore> holds no int"),
                                                HasSubstr("<NumStarsToCertify> holds no int"),
                                                HasSubstr("ScenarioConfig was auto-initialized")));
}

TEST_F(ScenarioDataTest, NothingIsMetBeforeTheScenariosHaveCome) {
    UnlockRequirementContainer container;
    container.requirements.push_back(New<NumberOfStarsUnlockRequirement>());
    // With no catalogue loaded there are no stars to count, so the requirement is unmet and
    // nothing throws.
    EXPECT_FALSE(container.RequirementsAreMet());
    container.requirements.push_back(New<ScenarioUnlockRequirement>());
    EXPECT_EQ(container.RequirementsHash(), "b4b147bc522828731f1a016bfa72c073");
    auto scenario = New<Scenario>();
    // The dependency on s1 cannot be looked up without a catalogue. It is passed over, like one on
    // an unknown scenario, so nothing is locked.
    scenario->dependencies.push_back({{ScenarioDependency{"s1", "", DependencyType::Played}}});
    scenario->playerData.CheckScenarioLock();
    EXPECT_FALSE(scenario->IsLocked());
    EXPECT_TRUE(ScenarioData::GetResources().empty()) << "the other content is fetched all the same";
}

TEST_F(ScenarioDataTest, EachKindOfRequirementIsMet) {
    struct Case {
        std::string requirement;
        bool isMet; ///< with the first two of three scenarios perfect
    };
    auto of = [](const std::string& kind, const std::string& member, const std::string& value) {
        std::string name = kind + "UnlockRequirement";
        // The type Certified is written into each kind of requirement, including those that count
        // stars.
        return "<" + name + "><" + member + ">" + value + "</" + member +
               "><RequirementType>Certified</RequirementType></" + name + ">";
    };
    // Two of three scenarios are 66.67 percent, so 66 is met and 67 is not. At 5 stars apiece they
    // have 10 of 15 stars, the same share. Category "c" holds just scenario 1 and is therefore
    // complete, and an empty list of requirements is met.
    for (auto& [requirement, isMet] :
         {Case{of("Scenario", "ScenarioId", "s2"), true}, Case{of("Scenario", "ScenarioId", "s3"), false},
          Case{of("ScenarioCategory", "ScenarioCategoryId", "c"), true},
          Case{of("NumberOfScenarios", "NumberOfScenarios", "2"), true},
          Case{of("NumberOfScenarios", "NumberOfScenarios", "3"), false},
          Case{of("PercentageOfScenarios", "PercentageOfScenarios", "66"), true},
          Case{of("PercentageOfScenarios", "PercentageOfScenarios", "67"), false},
          Case{of("NumberOfStars", "NumberOfStars", "10"), true},
          Case{of("NumberOfStars", "NumberOfStars", "11"), false},
          Case{of("PercentageOfStars", "PercentageOfStars", "66"), true},
          Case{of("PercentageOfStars", "PercentageOfStars", "67"), false}, Case{"", true}}) {
        // This loads a new catalogue for each case, so it has to come before the runs are entered;
        // no progress carries over from the case before.
        auto container = Requirements(requirement);
        for (int id : {1, 2}) ScenarioData::Data()->GetScenario(id)->UpdatePlayerData(0, 0, 0, 100);
        EXPECT_EQ(container->RequirementsAreMet(), isMet) << requirement;
    }
}

TEST_F(ScenarioDataTest, AStickerUnlocksOnce) {
    Requirements("<NumberOfStarsUnlockRequirement><NumberOfStars>5</NumberOfStars></NumberOfStarsUnlockRequirement>");
    auto& sticker = *ScenarioData::Data()->categories[0]->mapStickers[0];
    EXPECT_FALSE(sticker.CheckUnlocked());
    ScenarioData::Data()->GetScenario(1)->UpdatePlayerData(0, 0, 0, 100);
    EXPECT_TRUE(sticker.CheckUnlocked());
    // CheckUnlocked reports the change from locked to unlocked, so a second call returns false.
    // IsUnlocked gives the lasting state.
    EXPECT_FALSE(sticker.CheckUnlocked());
    EXPECT_TRUE(sticker.IsUnlocked());
}

TEST_F(ScenarioDataTest, WhoListensToStepsHearsOfThoseThatAreBuilt) {
    std::string flow;
    // The listener asks for the base event Step, while what is published below is the derived
    // Step::Build. It must be reached through the base type and find the same step in the data.
    EventBus::Subscribe(Action<ScenarioEvent::Step&>(
        [&flow](ScenarioEvent::Step& event) { flow = As<ScenarioFlow>(event.Data().scenarioStep)->flowId; }));
    auto step = New<ScenarioFlow>();
    step->flowId = "f";
    EventBus::Publish(New<ScenarioEvent::Step::Build>(ScenarioStepEventData{step, {}, 3}));
    EXPECT_EQ(flow, "f");
    EXPECT_EQ(New<ScenarioEvent::Load>(New<Scenario>())->Scenario()->id, 0);
}

TEST_F(ScenarioDataTest, StickersMoveLikeTweens) {
    MoveAnimation animation;
    for (auto [easing, ease] : {std::pair{AnimationEasing::Linear, Ease::Linear},
                                {AnimationEasing::InBack, Ease::InBack},
                                {AnimationEasing::InOutElastic, Ease::InOutElastic}}) {
        animation.easing = easing;
        EXPECT_EQ(animation.GetEase(), ease);
    }
    // Without a setting the loop restarts. PingPong, set below, is the one that maps to Yoyo.
    EXPECT_EQ(animation.GetLoopType(), LoopType::Restart);
    animation.loopType = AnimationLoopType::PingPong;
    EXPECT_EQ(animation.GetLoopType(), LoopType::Yoyo);
}

}

}
