#include "services/texts/Localizer.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "foundation/extensions/Culture.h"
#include "services/config/App.h"

namespace merivo {

namespace {

PerRun<std::vector<Action<>>> localizables; ///< in the order of their first registration

void DropDestroyed() {
    std::erase_if(*localizables, [](auto& localize) { return localize.IsOrphaned(); });
}

void OnLanguageChanged(const std::string& languageName) {
    if (languageName != "norwegian" && languageName != "english")
        Console::Warning("No culture-bridge for " + languageName +
                         " setting default thread culture: English (United States)");
    Culture::SetName(languageName == "norwegian" ? "nb-NO" : "en-US");
    Localizer::LocalizeAll();
}

}

void Localizer::AutoInit() { App::State::OnLanguageChanged().AddListener(&OnLanguageChanged); }

void Localizer::Register(const Action<>& localize) {
    auto& known = *localizables;
    if (std::ranges::find(known, localize) == known.end()) {
        if (known.size() == known.capacity()) DropDestroyed();
        known.push_back(localize);
    }
    localize();
}

void Localizer::Unregister(const Action<>& localize) { std::erase(*localizables, localize); }

void Localizer::LocalizeAll() {
    DropDestroyed();
    for (auto& localize : std::vector(*localizables))
        if (std::ranges::count(*localizables, localize) > 0) localize(); // one before it may have ended it
}

}
