// Whatever the catalogue says, its rules can be checked and its scenarios played.

#include "engine/Engine.h"
#include "engine/log/Console.h"
#include "model/Model.h"
#include "model/scenarios/ScenarioData.h"

using namespace merivo;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Console::SetSink([](const LogLine&) {});
    Engine engine;
    AddModel();
    try {
        // Only a catalogue that was parsed goes further; a FormatException is a proper end for the
        // input.
        ScenarioData::ParseScenarioData({reinterpret_cast<const char*>(data), size});
    } catch (const FormatException&) {
        return 0;
    }
    auto& catalogue = *ScenarioData::Data();
    // All locks are checked in a loop of their own, before the next one changes any player data.
    for (auto& scenario : catalogue.scenarios) scenario->playerData.CheckScenarioLock();
    for (auto& scenario : catalogue.scenarios) {
        scenario->UpdatePlayerData(1, 1, 500, 50);
        scenario->GetFeedbackForStars(3);
    }
    for (auto& category : catalogue.GetAllCategories())
        for (auto& sticker : category->mapStickers) sticker->CheckUnlocked();
    catalogue.UpdateRootScenarioCategories("1", true);
    // The second call repeats the update with a default value in place of "1".
    catalogue.UpdateRootScenarioCategories({}, true);
    return 0;
}
