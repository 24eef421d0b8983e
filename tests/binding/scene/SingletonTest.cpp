/*
 * Checks two kinds of singleton components: Highlander, which finds or makes its instance on
 * demand, and TemplateSingleton, which builds it from a packaged JSON template. Small classes
 * record what happens to them, and the tests compare these records with the log. The main question
 * is who stays when there are several: a transient class yields to the newest, a non-transient one
 * keeps the first. Registration follows the component's life, so most tests need a step after an
 * unload or a destruction before they look again.
 */
#include "binding/scene/TemplateSingleton.h"
#include "engine/files/Files.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

class Score : public Highlander<Score> {
    TYPE(Score, Highlander<Score>)
public:
    int points = 0;

protected:
    // Called on the newcomer with the instance it replaces, so a score of 5 passes on to one that
    // starts at 0.
    void OnMergeData(Score& replaced) override { points += replaced.points; }
};

class Boot : public Highlander<Boot> {
    TYPE(Boot, Highlander<Boot>)
public:
    // Not being transient means that the instance outlives its scene and wins against later
    // duplicates.
    bool IsTransient() const override { return false; }
};

class Curtain : public TemplateSingleton<Curtain> {
    TYPE(Curtain, TemplateSingleton<Curtain>)
public:
    static Ref<Curtain> Get() { return Self(); }
    void Initialize() override { wasInitialized = true; }
    bool wasInitialized = false, wasCreated = false, wasRegisteredToTheEnd = false;

protected:
    void OnAwake() override { wasCreated = true; }
    // Asks during its own destruction whether an instance is still registered. The test expects
    // false, so that anyone asking at that moment gets a successor and not the dying one.
    void OnDestroyed() override { wasRegisteredToTheEnd = Exists(); }
};

class Early : public Component {
    // Asks for the singleton while the scene is still being created, before the Score components
    // on the children have had their own Created call.
    TYPE(Early, Component)
    void Created() override { Score::Instance(); }
};

struct SingletonTest : EngineTest {
    SingletonTest() { Types::Add<Score, Boot, Curtain, Early, HighlanderDebug>(); }
};

TEST_F(SingletonTest, OneIsMadeWhenItIsFirstAskedForAndGoesWithItsScene) {
    EXPECT_FALSE(Score::Exists());
    auto score = Score::Instance();
    EXPECT_EQ(score->Name(), "[Highlander] " + TypeOf<Score>().FullName());
    EXPECT_EQ(Score::Instance(), score);
    EXPECT_FALSE(Boot::Exists()) << "each class has its own";
    EXPECT_EQ(TakeLog(true).size(), 1);
    // The unload takes effect with the next step. After that, asking again makes a different
    // instance.
    Scenes::Unload(Scenes::Active());
    Step();
    EXPECT_FALSE(Score::Exists());
    EXPECT_NE(Score::Instance(), score);
}

TEST_F(SingletonTest, OneInTheSceneIsFoundAlsoWhenItIsInactive) {
    auto first = Object("First"), second = Object("Second");
    for (auto& object : {first, second}) {
        // Inactive objects are skipped by an ordinary search for active ones, so this shows that
        // the lookup covers them too.
        object->SetActive(false);
        object->AddComponent<Score>();
    }
    // The first in the scene is chosen, and all candidates are listed in the log to help find the
    // surplus one.
    EXPECT_EQ(&Score::Instance()->Host(), first.Get());
    EXPECT_THAT(TakeLog(true),
                testing::ElementsAre("Detected more than one Score!", "Instance nr. 1 is attached to First",
                                     "Instance nr. 2 is attached to Second",
                                     "[Highlander] Located Score. It is not active in hierarchy."));
}

TEST_F(SingletonTest, OfSeveralThatAreFoundBeforeTheyAreCreatedTheFirstStays) {
    // Early sits on the root, so its request comes first and finds three Scores that are not yet
    // created. The first of them is registered, and the other two are destroyed when their turn
    // comes.
    scene.Load(R"({"components": ["Early"], "children": [{"name": "First", "components": ["Score"]},
        {"components": ["Score"]}, {"components": ["Score"]}]})");
    Step();
    EXPECT_EQ(Scenes::FindAllActive<Score>().size(), 1);
    EXPECT_EQ(Score::Instance()->Name(), "First");
    LogsOnly({"[Highlander] Something went really wrong", "Duplicate Score instance destroyed"});
}

TEST_F(SingletonTest, ANewerTransientOneTakesOver) {
    Score::Instance()->points = 5;
    auto old = Score::Instance();
    auto next = Object("Next")->AddComponent<Score>();
    // The change of instance and the merge are complete when AddComponent returns, without a step
    // in between.
    EXPECT_EQ(Score::Instance(), next);
    EXPECT_EQ(next->points, 5);
    Step();
    EXPECT_FALSE(old);
    // Only the old component is destroyed. Its object stays, since it may carry other things.
    EXPECT_TRUE(IsAlive(Ref(&old->Host())));
    EXPECT_TRUE(Score::Exists());
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Duplicate Score instance destroyed at runtime."));
}

TEST_F(SingletonTest, OneThatIsNotTransientSurvivesItsSceneAndItsDuplicates) {
    auto parent = Object("Parent");
    auto boot = Object("Boot", parent)->AddComponent<Boot>();
    // A child would go down with its parent, so a non-transient singleton complains unless it is
    // on a root object. Detaching it below settles that.
    EXPECT_THAT(TakeLog(), testing::ElementsAre(testing::HasSubstr("is not on a root object")));
    boot->Host().SetParent(nullptr);
    auto duplicate = Object("Other")->AddComponent<Boot>();
    Scenes::Unload(Scenes::Active());
    Step();
    EXPECT_TRUE(boot);
    EXPECT_EQ(Boot::Instance(), boot);
    // Contrary to the transient Score, the newcomer loses here and the registered one stays.
    EXPECT_FALSE(duplicate);
    EXPECT_THAT(TakeLog(), testing::ElementsAre(testing::StartsWith("Non-transient Boots must be destroyed explicitly"),
                                                "Duplicate Boot instance destroyed at runtime."));
    // An explicit destruction is allowed, but it is logged as well.
    Destroy(boot);
    Step();
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Non-transient singleton destroyed... (Boot)"));
}

TEST_F(SingletonTest, TheDebugSingletonOpensTheTraces) {
    scene.Load(R"({"components": [{"type": "HighlanderDebug", "debugFilter": "Verbose"}]})");
    // Throws away what loading the scene logged, so that just the traces of Score remain to be
    // compared, in the order of its creation.
    TakeLog(true);
    Object("S")->AddComponent<Score>();
    EXPECT_THAT(TakeLog(true), testing::ElementsAre("Score.Created()", "Score.Initialize()"));
}

TEST_F(SingletonTest, ATemplateSingletonIsMadeFromItsPackagedTemplate) {
    // Pointing the packaged folder at the data folder lets the test write the template itself.
    // Before the file exists, asking throws.
    Files::SetPackagedFolder(Files::DataFolder());
    EXPECT_THROW(Curtain::Get(), InvalidOperationException);
    // The file is named after the class, and it must contain that component.
    Files::Write(Files::DataFolder() + "/Templates/Singletons/Curtain.json", R"({"components": ["Curtain"]})");
    auto curtain = Curtain::Get();
    EXPECT_EQ(curtain->Name(), "Curtain [TemplateSingleton]");
    EXPECT_TRUE(curtain->wasCreated && curtain->wasInitialized);
    EXPECT_EQ(Curtain::Get(), curtain);
    // The second one is reported but not destroyed, and so it can step in once the first is gone.
    auto second = Object("Second")->AddComponent<Curtain>();
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Another 'T' already exists!"));
    DestroyNow(curtain);
    EXPECT_FALSE(curtain->wasRegisteredToTheEnd) << "who asks then gets the next one";
    EXPECT_EQ(Curtain::Get(), second);
    EXPECT_EQ(TakeLog().size(), 1) << "found by a search";
}

}

}
