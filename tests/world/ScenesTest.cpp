/*
 * Checks which scenes stay loaded, and what the promises and the loading state tell, when scenes
 * are loaded, replaced or asked for in vain. The fixture writes a small package of three scenes
 * and makes it the packaged folder. Loading takes frames, so the tests call the controller and
 * then run for a moment.
 */
#include "engine/files/Files.h"
#include "support/EngineTest.h"
#include "world/scenes/SceneController.h"

namespace merivo {

namespace {

using testing::ElementsAre;

struct ScenesTest : EngineTest {
    ScenesTest() {
        std::string folder = Files::DataFolder() + "/package";
        // The order matters: the test that loads scene 1 means Menu, as counting starts at 0.
        Files::Write(folder + "/Config/Scenes.json", R"({"scenes": ["Scenes/Main", "Scenes/Menu", "Scenes/Shop"]})");
        for (auto* name : {"Main", "Menu", "Shop"})
            Files::Write(folder + "/Scenes/" + name + ".json", R"([{"name": ")" + std::string(name) + R"("}])");
        Files::SetPackagedFolder(folder);
    }
    std::vector<std::string> Loaded() {
        std::vector<std::string> names;
        for (auto& scene : SceneController::GetLoadedScenes()) names.push_back(scene->Name());
        return names;
    }
};

TEST_F(ScenesTest, TransientScenesGiveWayToTheNextAndPermanentOnesStay) {
    SceneController::UnloadAllTransient();
    Run(0.1);
    auto main = SceneController::LoadPermanent("Main");
    // The loading state is set by the call itself, before a frame has run.
    EXPECT_TRUE(SceneController::IsLoading());
    Run(0.1);
    EXPECT_TRUE(main.IsResolved());
    SceneController::LoadTransient(1, true);
    Run(0.1);
    // Takes the place of Menu, which was transient too, while Main stays.
    SceneController::LoadTransient("shop", true);
    Run(0.1);
    EXPECT_THAT(Loaded(), ElementsAre("Main", "Shop"));
    EXPECT_TRUE(SceneController::IsSceneLoaded("MAIN"));
    EXPECT_FALSE(SceneController::IsLoading());
    auto again = SceneController::LoadTransient("Shop", true);
    // Shop is there already, so the promise is settled without a frame.
    EXPECT_TRUE(again.IsResolved());
}

TEST_F(ScenesTest, AFailedLoadEndsTheLoading) {
    auto missing = SceneController::LoadTransient("Nowhere", false);
    missing.MarkHandled();
    Run(0.1);
    EXPECT_TRUE(missing.IsRejected());
    EXPECT_FALSE(SceneController::IsLoading());
    auto unknown = SceneController::Unload("Nowhere");
    unknown.MarkHandled();
    EXPECT_TRUE(unknown.IsRejected());
}

TEST_F(ScenesTest, AnEmptyNameMeansNoneOfTheScenesThatComeWithTheContent) {
    Scenes::Create("Bakery");
    EXPECT_TRUE(SceneController::IsSceneLoaded("bakery"));
    EXPECT_FALSE(SceneController::IsSceneLoaded(""));
    // An empty name and a negative number both have to match nothing, although Bakery is loaded
    // and is not in the package's list.
    for (const SceneKey& none : {SceneKey(""), SceneKey(-1)}) {
        auto gone = SceneController::Unload(none);
        gone.MarkHandled();
        EXPECT_TRUE(gone.IsRejected());
    }
}

}

}
