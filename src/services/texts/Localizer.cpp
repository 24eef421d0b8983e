/*
 * Keeps a list of everything that shows localized text and calls Localize on it when it registers
 * and whenever the language changes. AutoInit has to run first for changes to arrive. Objects that
 * are Shared drop out once they are destroyed; others must call Unregister before they go, because
 * only a bare pointer to them is held.
 */
#include "services/texts/Localizer.h"

#include <algorithm>

#include "engine/core/PerRun.h"
#include "engine/core/Ref.h"
#include "engine/log/Console.h"
#include "foundation/extensions/Culture.h"
#include "services/config/App.h"

namespace merivo {

namespace {

struct Registration {
    explicit Registration(ILocalizable& localizable)
        : localizable(&localizable), shared(dynamic_cast<Shared*>(&localizable)) {}
    bool IsOver() const { return shared != nullptr && !IsAlive(shared); }

    ILocalizable* localizable;
    Ref<Shared> shared; ///< the same; none for values of view models, which leave in time
};
PerRun<std::vector<Registration>> localizables; ///< in the order of their first registration

void DropDestroyed() {
    std::erase_if(*localizables, [](auto& each) { return each.IsOver(); });
}

}

void Localizer::AutoInit() { App::State::OnLanguageChanged().AddListener(&OnLanguageChanged); }

void Localizer::Register(ILocalizable& localizable) {
    auto& known = *localizables;
    if (std::ranges::count(known, &localizable, &Registration::localizable) == 0) {
        // Destroyed entries are cleared out just when the vector would have to grow, which spares
        // a sweep at each registration.
        if (known.size() == known.capacity()) DropDestroyed();
        known.emplace_back(localizable);
    }
    // Also done for one that is registered already, so registering again refreshes it.
    localizable.Localize();
}

void Localizer::Unregister(ILocalizable& localizable) {
    std::erase_if(*localizables, [&](auto& each) { return each.localizable == &localizable; });
}

std::vector<ILocalizable*> Localizer::Localizables() {
    DropDestroyed();
    std::vector<ILocalizable*> all;
    for (auto& each : *localizables) all.push_back(each.localizable);
    return all;
}

void Localizer::OnLanguageChanged(const std::string& languageName) {
    // Comes first, so that texts are refreshed under the new culture.
    SetThreadCulture(languageName);
    RefreshLocalizedElements();
}

void Localizer::SetThreadCulture(const std::string& languageName) {
    if (languageName != "norwegian" && languageName != "english")
        Console::Warning("No culture-bridge for " + languageName +
                         " setting default thread culture: English (United States)");
    // Languages other than Norwegian get "en-US": "german" does so with a warning, "english"
    // without one.
    Culture::SetName(languageName == "norwegian" ? "nb-NO" : "en-US");
}

void Localizer::RefreshLocalizedElements() {
    DropDestroyed();
    // Goes through a copy, since a Localize may register or unregister others and so change the
    // vector. For the same reason each entry is looked up again before its pointer is used.
    for (auto& each : std::vector(*localizables)) {
        const bool isStillThere = std::ranges::count(*localizables, each.localizable, &Registration::localizable) > 0;
        if (isStillThere && !each.IsOver()) each.localizable->Localize();
    }
}

}
