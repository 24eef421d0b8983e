#include <malloc.h>

#include "app/gallery/Gallery.h"
#include "app/scenario/Scenarios.h"
#include "binding/BindingTypes.h"
#include "dialogue/Dialogue.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Screen.h"
#include "engine/scene/SceneLoading.h"
#include "flow/engine/FlowEngine.h"
#include "flow/nodes/FlowNodes.h"
#include "gui/Gui.h"
#include "npc/Npc.h"
#include "support/EngineTest.h"
#include "ui/Ui.h"
#include "world/World.h"

namespace merivo {

namespace {

struct ShopTest : EngineTest {
    ShopTest() {
        AddBindingTypes();
        AddWorld();
        AddDialogue();
        AddNpc();
        AddGui();
        AddUi();
        AddFlowEngine();
        AddFlowNodes();
        AddScenarios();
        AddGallery();
        Screen::Resize(200, 200);
    }
    void Visit() {
        auto loading = Scenes::Load("Shop", LoadMode::Additive);
        while (!loading->IsDone()) Step();
        Renderer::TakePicture();
        Scenes::Unload(loading->GetScene());
        Run(0.1);
        Renderer::TakePicture();
    }
    /// Of some visits the least: what is let go of a little later comes and goes.
    size_t LeastMemoryOfVisits(int count) {
        size_t least = std::numeric_limits<size_t>::max();
        for (int i = 0; i < count; i++) {
            Visit();
            least = std::min(least, MemoryInUse());
        }
        return least;
    }
    static size_t MemoryInUse() { return mallinfo2().uordblks + mallinfo2().hblkhd; }
};

TEST_F(ShopTest, ComingAndGoingLeavesNothingBehind) {
    for (int i = 0; i < 3; i++) Visit();
    // A thread may keep something from its first job on. Only what is left behind by each visit grows on and on.
    std::array<size_t, 3> kept;
    for (size_t& each : kept) each = LeastMemoryOfVisits(3);
    constexpr size_t mostOfAVisit = 128 << 10;
    EXPECT_TRUE(kept[1] < kept[0] + 3 * mostOfAVisit || kept[2] < kept[1] + 3 * mostOfAVisit)
        << kept[0] << ", " << kept[1] << ", " << kept[2];
}

}

}
