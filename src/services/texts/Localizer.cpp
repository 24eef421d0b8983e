#include "services/texts/Localizer.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "foundation/extensions/Culture.h"
#include "services/config/App.h"

namespace merivo {

namespace {

struct State {
    Event<> textsChanged;
};
PerRun<State> state;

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
    state->textsChanged.Subscribe(localize);
    localize();
}

void Localizer::Unregister(const Action<>& localize) { state->textsChanged.RemoveListener(localize); }
void Localizer::LocalizeAll() { state->textsChanged.Invoke(); }

}
