#pragma once

#include "engine/events/Event.h"

namespace merivo {

/// Has everything on the screen that shows a text of its own show it again when the language changes:
///
///     Localizer::Register(Bind<&LanguageButton::Localize>(this));
class Localizer {
public:
    /// Before the first scene.
    static void AutoInit();

    /// Calls it at once, and after each change of the language until its owner is destroyed.
    static void Register(const Action<>& localize);
    static void Unregister(const Action<>& localize);

    /// How numbers and dates on the screen are written: "nb-NO" or "en-US". Documents have their own rules.
    static const std::string& Culture();
};

}
