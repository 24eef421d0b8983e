/*
 * Tests how templates, scenes and bundles are loaded from small JSON documents that the tests
 * write or pass in themselves. Lamps add their name and a mark to one shared string when they are
 * created, started or destroyed, so the order of events can be compared as text. Scenes::Load just
 * begins the work: frames must run through Step before a scene is there. Packaged scenes are
 * listed in Config/Scenes.json, which has to be written before the first load.
 */
#include "engine/files/Files.h"
#include "engine/resources/AssetBundle.h"
#include "engine/resources/Resources.h"
#include "engine/scene/SceneLoading.h"
#include "engine/time/Clock.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

// Collects what the lamps report: "+" for created, "!" for started and "-" for destroyed. Scene
// listeners add their own words in between.
std::string said;

class Lamp : public Component {
    TYPE(Lamp, Component)
    static void Describe(TypeBuilder<Lamp>& type) {
        type.Field("power", &Lamp::power).Field("color", &Lamp::color).Field("spare", &Lamp::spare);
    }

public:
    int power = 10;
    Color color;
    Ref<Lamp> spare;

protected:
    void Created() override { said += Name() + "+ "; }
    void Started() override { said += Name() + "! "; }
    void Destroyed() override { said += Name() + "- "; }
};

// The lower order puts its callbacks before those of plain lamps that wake in the same scene, even
// when it stands later in the document.
class Early : public Lamp {
    TYPE(Early, Lamp)
    static void Describe(TypeBuilder<Early>& type) { type.Order(-1); }
};

// Counts living instances, those inside loaded templates included, which shows whether a template
// was let go.
struct Heavy : Component {
    TYPE(Heavy, Component)
public:
    Heavy() { count++; }
    ~Heavy() override { count--; }
    static inline int count = 0;
};

class Sound : public Object {
    TYPE(Sound, Object)
public:
    std::string bytes;
};

struct ResourcesTest : EngineTest {
    ResourcesTest() {
        Types::Add<Lamp, Early, Heavy>();
        // Makes a Sound from the raw bytes of an asset. This lets a test ask one bundle entry for
        // different types.
        AssetSource::AddLoader({&TypeOf<Sound>(), {".ogg"}, [](const std::string& bytes) {
                                    auto sound = New<Sound>();
                                    sound->bytes = bytes;
                                    return sound;
                                }});
        Files::SetPackagedFolder(Files::DataFolder() + "/package");
        // The string outlives each fixture, so what an earlier test left behind must go.
        said.clear();
    }
    static void Package(const std::string& path, std::string_view content) {
        Files::Write(Files::PackagedFolder() + "/" + path, content);
    }
    // Returns the text and empties it, so a check sees just what happened since the last one.
    static std::string Said() { return std::exchange(said, {}); }
    // Runs frames until the scene is there. The last of them also starts its components, which is
    // why callers find the "!" marks already in the text.
    Ref<Scene> Load(std::string_view name, LoadMode mode = LoadMode::Alone) {
        auto loading = Scenes::Load(name, mode);
        while (!loading->IsDone()) Step();
        return loading->GetScene();
    }
};

// A loaded template is a full object that can be inspected, but its callbacks don't run, not even
// after a frame. A copy made by Instantiate is created within the call, and its start waits for a
// later frame.
TEST_F(ResourcesTest, TemplatesAreRealObjectsThatNeverWake) {
    Package("Templates/Lamp.json", R"({"name": "Lamp", "components": [{"type": "Lamp", "power": 40}]})");
    auto lamp = Resources::Load<SceneObject>("Templates/Lamp");
    EXPECT_EQ(Resources::Load<Lamp>("Templates/Lamp")->power, 40);
    EXPECT_EQ(Resources::Load<SceneObject>("Templates/Lamp"), lamp) << "each is loaded once";
    Step();
    EXPECT_EQ(Said(), "");
    Instantiate(lamp);
    EXPECT_EQ(Said(), "Lamp+ ");

    EXPECT_FALSE(Resources::Load<SceneObject>("Templates/Missing"));
    // The file exists, but a path that climbs out of the folder and back in is not followed.
    EXPECT_FALSE(Resources::Load<SceneObject>("../package/Templates/Lamp"));
    // A folder is no text, so this gives an empty result like a missing file.
    EXPECT_FALSE(Resources::LoadText("Templates"));
    Package("Hello.txt", "Hi");
    EXPECT_EQ(Resources::LoadText("Hello"), "Hi");
}

// Components are matched by type and children by name. Lamp changes the power and keeps the
// inherited red, Early is added, which makes two components, and Bulb is changed in place. With
// Foot inherited and Second new there are three children.
TEST_F(ResourcesTest, ATemplateIsMadeFromAnotherWithChangesOnTop) {
    Package("Lamp.json", R"({"name": "Lamp", "components": [{"type": "Lamp", "power": 40, "color": "red"}],
                             "children": [{"name": "Bulb", "components": ["Lamp"]}, {"name": "Foot"}]})");
    Package("Chandelier.json", R"({"template": "Lamp", "name": "Chandelier",
        "components": [{"type": "Lamp", "power": 90, "spare": "Second"}, "Early"],
        "children": [{"name": "Bulb", "active": false, "components": [{"type": "Lamp", "power": 5}]},
                     {"name": "Second", "template": "Lamp", "components": [{"type": "Lamp", "spare": "Lamp"}]}]})");
    auto made = Resources::Load<SceneObject>("Chandelier");
    auto lamp = made->GetComponent<Lamp>();
    EXPECT_EQ(lamp->power, 90);
    EXPECT_EQ(lamp->color, Color::Red());
    EXPECT_EQ(made->Components().size(), 2);
    ASSERT_EQ(made->Children().size(), 3);
    EXPECT_EQ(made->Children()[0]->GetComponent<Lamp>()->power, 5);
    // Second is made from the plain Lamp and changes just its spare, so it has 40 and not the 90
    // of the chandelier.
    EXPECT_EQ(lamp->spare->power, 40);
    EXPECT_EQ(lamp->spare->spare, Resources::Load<Lamp>("Lamp")) << "no such object here, so the packaged one";
    // The changes on top went into the new template and must not reach the one it was made from.
    EXPECT_EQ(Resources::Load<Lamp>("Lamp")->power, 40);
}

TEST_F(ResourcesTest, TemplatesMayReferToThemselvesButNotBeMadeFromThemselves) {
    // The object is called Line, so "Row" finds nothing within it and means the packaged template,
    // which is still being read at that moment. The reference must lead to that same object, not
    // begin another load.
    Package("Row.json", R"({"name": "Line", "components": [{"type": "Lamp", "spare": "Row"}]})");
    auto row = Resources::Load<Lamp>("Row");
    EXPECT_EQ(row->spare, row);
    // A needs B and B needs A. The circle is cut at B, which is logged once, and A still comes out
    // as an object.
    Package("A.json", R"({"template": "B"})");
    Package("B.json", R"({"template": "A"})");
    EXPECT_TRUE(Resources::Load<SceneObject>("A"));
    EXPECT_THAT(TakeLog(), testing::ElementsAre(
                               "B is made from the template \"A\", which is not there or is made from this one."));
}

TEST_F(ResourcesTest, ASceneWakesAsAWholeBeforeItsEventAndStartsAfterIt) {
    // The place in this list is the build index: Boot is 0 and Menu is 1.
    Package("Config/Scenes.json", R"({"scenes": ["Scenes/Boot", "Scenes/Menu"]})");
    Package("Scenes/Boot.json", R"([{"name": "A", "components": ["Lamp"]}, {"name": "B", "components": ["Early"]}])");
    Package("Scenes/Menu.json", R"([{"name": "M", "components": ["Lamp"]}])");
    Scenes::SceneLoaded().AddListener([](const Ref<Scene>& scene, LoadMode mode) {
        said += scene->Name() + (mode == LoadMode::Alone ? " alone " : " too ");
        EXPECT_TRUE(scene->IsLoaded());
    });
    Scenes::SceneUnloaded().AddListener([](const Ref<Scene>& scene) { said += scene->Name() + " gone "; });
    Scenes::BeforeFirst([] { said += "before " + Scenes::Active()->Name() + " "; });
    Scenes::AfterFirst([] { said += "after "; });

    auto boot = Scenes::Load(0);
    boot->Completed().AddListener([] { said += "done "; });
    EXPECT_EQ(Said(), "") << "never inside the call";
    Step();
    // The whole first load in one line: the hook before it, waking by order (B is Early, so it
    // precedes A), the loaded event, the hook after it, the completion, and at last the starts.
    EXPECT_EQ(Said(), "before Boot B+ A+ Boot alone after done B! A! ");

    // The name is given in other case than in the list and is found all the same.
    auto menu = Load("scenes/menu", LoadMode::Additive);
    EXPECT_EQ(Said(), "M+ Menu too M! ");
    EXPECT_EQ(menu->BuildIndex(), 1);
    // Adding a scene doesn't change which one is active. That takes the explicit call below.
    EXPECT_EQ(Scenes::Active(), boot->GetScene());
    Scenes::SetActive(menu);

    // The second root object is B. It outlives its scene, so there is no "B-" in the next text.
    Scenes::KeepAcrossScenes(*boot->GetScene()->RootObjects()[1]);
    Load("Boot");
    // The old scenes go completely before the new one wakes, and the hooks for the first scene
    // stay silent this time.
    EXPECT_EQ(Said(), "A- M- Boot gone Menu gone B+ A+ Boot alone B! A! ");
    EXPECT_EQ(Scenes::Loaded().size(), 1);
    // The kept B and the one from the newly loaded Boot.
    EXPECT_EQ(Scenes::FindAllActive<Early>().size(), 2);
    EXPECT_FALSE(menu);

    EXPECT_THROW(Scenes::Load("Nowhere"), ArgumentException);
}

// A template used just to build a scene may be dropped afterwards, but one that a component still
// refers to must stay.
TEST_F(ResourcesTest, TemplatesThatOnlyScenesWereMadeFromGoOnceTheSceneIsThere) {
    Package("Config/Scenes.json", R"({"scenes": ["Scenes/Menu"]})");
    Package("Wall.json", R"({"components": ["Heavy"], "children": [{"name": "Part", "components": ["Heavy"]}]})");
    Package("Row.json", R"({"components": ["Heavy", "Lamp"]})");
    Package("Scenes/Menu.json", R"([{"template": "Wall"}, {"template": "Row"},
                                    {"name": "List", "components": [{"type": "Lamp", "spare": "Row"}]}])");
    auto menu = Load("Menu");
    for (int i = 0; i < 3; i++) Step();
    // Wall has two Heavy parts in the scene and Row has one. The template of Row adds the fourth,
    // because the spare of List refers to it. Had the template of Wall stayed, there would be six.
    EXPECT_EQ(Heavy::count, 4) << "two of the wall, two rows: one is in use as a template";
    // List is last in the scene, so the last lamp found is the one whose spare refers to the
    // template.
    auto row = Scenes::FindAllActive<Lamp>().back()->spare;
    ASSERT_TRUE(row);
    EXPECT_TRUE(Instantiate(Ref<SceneObject>(&row->Host()))->GetComponent<Heavy>());
    EXPECT_TRUE(Resources::Load<Heavy>("Wall")) << "it is read again when somebody wants it";
}

TEST_F(ResourcesTest, AMisspeltSceneIsReportedAtTheStart) {
    Package("Scenes/Boot.json", "[]");
    Package("Config/Scenes.json", R"({"scenes": ["Scenes/Boot", "Scenes/Mneu"]})");
    Load("Boot");
    EXPECT_THAT(TakeLog(), testing::ElementsAre("Config/Scenes names the scene Scenes/Mneu, which is missing."));
    Load("Boot");
}

TEST_F(ResourcesTest, TheTimeOfASceneGoesOnWhenOthersAreAdded) {
    Package("Scenes/Shop.json", "[]");
    Package("Scenes/Street.json", "[]");
    Package("Config/Scenes.json", R"({"scenes": ["Scenes/Shop", "Scenes/Street"]})");
    // Lets a second pass before the first scene, so that the time since the start and the time
    // since the scene differ clearly.
    Run(1);
    Load("Shop");
    double start = Clock::Time();
    Load("Street", LoadMode::Additive);
    Clock::SetTimeScale(2);
    Step(0.5);
    // Half a second at double speed makes one second. The time must be a little more, since the
    // frames that loaded Street count too: adding a scene doesn't reset it. The upper bound rules
    // out the second that ran before Shop.
    EXPECT_GT(Clock::TimeSinceSceneLoad(), 1);
    EXPECT_LT(Clock::TimeSinceSceneLoad(), 1.1);
    EXPECT_GE(Clock::TimeSinceSceneLoad(), Clock::Time() - start);
}

TEST_F(ResourcesTest, AHeldSceneWaitsAndOneThatNeverComesLeavesNothing) {
    Package("Config/Scenes.json", R"({"scenes": ["Boot"]})");
    Package("Boot.json", R"([{"name": "A", "components": ["Lamp"]}])");
    // Both loads are held and just the first is let go. The second must wake nothing and show no
    // trace in the text.
    auto loading = Scenes::Load("Boot"), never = Scenes::Load("Boot");
    loading->SetHeld(true);
    never->SetHeld(true);
    Run(0.1);
    // 0.9 means the scene is read and waits to wake. The last tenth comes when it is let go.
    EXPECT_NEAR(loading->Progress(), 0.9, 1e-6);
    EXPECT_EQ(Said(), "");
    loading->SetHeld(false);
    Step();
    EXPECT_EQ(Said(), "A+ A! ");
    EXPECT_EQ(loading->Progress(), 1);
}

TEST_F(ResourcesTest, ALargeSceneIsReadOverSeveralFramesAndComesAsAWhole) {
    std::string lamps;
    for (int i = 0; i < 2500; i++) lamps += (i ? "," : "") + std::string(R"({"components": [{"type": "Lamp"}]})");
    Package("Config/Scenes.json", R"({"scenes": ["Hall"]})");
    Package("Hall.json", "[" + lamps + "]");
    // Time moves on by a second whenever it is asked for, so the reader finds its share of each
    // frame used up at the first look.
    Clock::SetRealTime(
        [time = 0.0]() mutable { return time += 1; }); // each look at the clock finds the frame's time over
    auto loading = Scenes::Load("Hall");
    std::vector<float> progress;
    while (!loading->IsDone()) {
        EXPECT_EQ(Said(), "");
        Step();
        progress.push_back(loading->Progress());
    }
    auto about = [](float value) { return testing::FloatNear(value, 1e-4f); };
    // Of 2,500 objects, 1,000 are read before the clock is looked at: 1000/2500 of 0.9 is 0.36,
    // then 0.72, then the rest brings 0.9. Waking takes a frame of its own.
    EXPECT_THAT(progress, testing::ElementsAre(about(0.36f), about(0.72f), about(0.9f), 1))
        << "it wakes in the last one";
    EXPECT_EQ(Scenes::FindAllActive<Lamp>().size(), 2500);
}

TEST_F(ResourcesTest, ABundleCarriesTemplatesWithWhatTheyReferTo) {
    // What stands under "parts" can be referred to but is not offered by name: AssetNames leaves
    // out Hat, while the spare of Anna finds it. Binary assets are Base64 text, here "Hi!".
    auto bundle = AssetBundle::Load(R"({"name": "anna", "assets": {
        "Anna": {"name": "Anna", "components": [{"type": "Lamp", "power": 7, "spare": "Hat"}]},
        "Hello": "SGkh"}, "parts": {"Hat": {"name": "Hat", "components": ["Lamp"]}}})",
                                    "anna.bundle");
    // The name inside the document decides, so the second text is ignored although it has no
    // assets.
    EXPECT_EQ(AssetBundle::Load(R"({"name": "anna", "assets": {}})", "again"), bundle) << "it is loaded already";
    EXPECT_THAT(bundle->AssetNames(), testing::ElementsAre("Anna", "Hello"));
    EXPECT_FALSE(bundle->IsSceneBundle());

    // The same entry is asked for as two types. Bytes are no scene object, so that request ends
    // with an empty result and a message, while the loader for Sound accepts them.
    auto loading = bundle->LoadAsset<SceneObject>("Anna"), wrong = bundle->LoadAsset<SceneObject>("Hello");
    auto sound = bundle->LoadAsset<Sound>("Hello");
    EXPECT_FALSE(loading->IsDone());
    ASSERT_TRUE(RunUntil([&] { return sound->IsDone(); })) << "one after the other, as frames have time for them";
    EXPECT_FALSE(wrong->Result());
    EXPECT_THAT(TakeLog(), testing::ElementsAre(testing::StartsWith("anna/Hello can't be used")));
    EXPECT_EQ(sound->Result()->bytes, "Hi!");
    auto anna = Instantiate(loading->Result())->GetComponent<Lamp>();
    EXPECT_EQ(anna->spare->Name(), "Hat");

    // Destroy takes the loaded assets along, so references to the sound and to the hat become
    // empty. The copy made from Anna belongs to the scene and stays.
    bundle->Unload(AssetBundle::Objects::Destroy);
    EXPECT_FALSE(sound->Result());
    EXPECT_FALSE(anna->spare);
    EXPECT_TRUE(anna);
    EXPECT_TRUE(AssetBundle::Loaded().empty());
}

TEST_F(ResourcesTest, ABundleWithASceneIsLoadedLikeAPackagedOne) {
    Files::Write(Files::DataFolder() + "/lobby", R"({"name": "lobby", "scene": {"path": "Scenes/Lobby", "objects":
        [{"name": "L", "components": [{"type": "Lamp", "spare": "Shade"}]}]},
        "assets": {"Shade": {"name": "S", "components": ["Lamp"]}}})");
    // Files are loaded over frames as well, and one step is enough for both. The missing one leads
    // to a message, not to an exception.
    auto file = AssetBundle::LoadFile(Files::DataFolder() + "/lobby"), missing = AssetBundle::LoadFile("/nowhere");
    Step();
    EXPECT_THAT(file->Result()->ScenePaths(), testing::ElementsAre("Scenes/Lobby"));
    // Found by its short name although no Config/Scenes.json lists it: the loaded bundle makes the
    // scene known.
    auto scene = Load("Lobby", LoadMode::Additive);
    auto lamp = scene->RootObjects()[0]->GetComponent<Lamp>();
    EXPECT_EQ(lamp->spare->Name(), "S");
    // With Keep the bundle goes, but objects made from it live on, so the reference of the lamp
    // stays valid.
    file->Result()->Unload(AssetBundle::Objects::Keep);
    EXPECT_TRUE(lamp->spare);

    // Valid JSON that has neither assets nor a scene is refused as well.
    EXPECT_FALSE(AssetBundle::Load("{\"name\": \"x\"}", "x"));
    EXPECT_FALSE(AssetBundle::Load("<html>", "page"));
    EXPECT_THAT(TakeLog(),
                testing::ElementsAre("The bundle /nowhere is missing.", testing::StartsWith("x is no bundle"),
                                     testing::StartsWith("page is no JSON document: line 1, column 1")));
}

}

}
