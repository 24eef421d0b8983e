#include <malloc.h>

#include "app/gallery/Gallery.h"
#include "app/scenario/Scenarios.h"
#include "binding/BindingTypes.h"
#include "dialogue/Dialogue.h"
#include "engine/drawing/Renderer.h"
#include "engine/drawing/Screen.h"
#include "engine/scene/SceneLoading.h"
#include "flow/engine/FlowEngine.h"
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
    static size_t MemoryInUse() { return mallinfo2().uordblks + mallinfo2().hblkhd; }
};

TEST_F(ShopTest, ComingAndGoingLeavesNothingBehind) {
    for (int i = 0; i < 4; i++) Visit();
    size_t before = MemoryInUse();
    for (int i = 0; i < 8; i++) Visit();
    EXPECT_LT(MemoryInUse(), before + (1 << 20)) << "before: " << before;
}

}

}
