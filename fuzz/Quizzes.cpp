// Whatever a container says, its elements can be asked for and played: a panel shows them or refuses.

#include "binding/BindingTypes.h"
#include "engine/Engine.h"
#include "engine/drawing/DrawingTypes.h"
#include "engine/log/Console.h"
#include "engine/physics2d/Physics2D.h"
#include "engine/records/XmlConverter.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Canvas.h"
#include "foundation/events/EventBus.h"
#include "gui/Gui.h"
#include "minigames/Minigames.h"
#include "minigames/framework/Minigame.h"
#include "minigames/framework/MinigameScorer.h"
#include "minigames/framework/Minigamer.h"
#include "model/Model.h"
#include "model/scoring/ScoringDefinition.h"
#include "services/backend/Analytics.h"
#include "ui/Ui.h"
#include "world/World.h"

using namespace merivo;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Console::SetSink([](const LogLine&) {});
    Engine engine;
    // The types are added before the template with the panels is loaded, which is built from them.
    AddDrawingTypes();
    AddPhysics2DTypes();
    AddBindingTypes();
    AddModel();
    AddWorld();
    AddGui();
    AddUi();
    AddMinigames();
    // Gives the scoring one known rule, so the maximum scores asked for below do not depend on the
    // input.
    ScoringDefinition::Initialize(R"([{"resource_id": "r", "name": "Quiz.Correct", "category": "Quiz", "value": 5}])");
    Settings::Get<AnalyticsSettings>().trackMinigameSelections = false;
    Ref<MinigameContainer> container;
    try {
        container = XmlConverter::Deserialize<MinigameContainer>({reinterpret_cast<const char*>(data), size});
    } catch (const FormatException&) {
        return 0;
    }
    if (!container) return 0;
    // Done once for the whole container, before any single element is asked or played.
    container->LinkElements();
    auto canvas = SceneObject::Create("Canvas")->AddComponent<Canvas>();
    // The panels hang below the canvas and get one step before the first element is played.
    Instantiate(Resources::Load<SceneObject>("Templates/Minigames/All"), &canvas->Host());
    engine.Step(0.02);
    for (auto& element : container->elements) {
        try {
            // Questions first: an element that throws on one of them is not played at all, and the
            // loop goes on with the next.
            element->GetNumAnswers();
            element->GetErrorFeedback();
            MinigameExtensions::GetMaxScore(element, {});
        } catch (const Exception&) {
            continue; // two optional values have one name
        }
        // A panel may refuse the element; marking the promise as handled accepts that outcome.
        Minigamer::PlayInternal(element).MarkHandled();
        for (int i = 0; i < 5; i++) engine.Step(0.1);
        // After half a second of steps the element is told to quit, so that the next one does not
        // start on top of it.
        EventBus::Publish(New<MinigameQuitMessage>());
    }
    return 0;
}
