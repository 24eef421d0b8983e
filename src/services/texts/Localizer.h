#pragma once

#include "engine/events/Event.h"

namespace merivo {

/// When the language or the catalogue of texts changes, everything that shows a text of its own shows it again, and
/// numbers on the screen are written the language's way (`Culture`):
///
///     Localizer::Register(Bind<&LanguageButton::Localize>(this));
class Localizer {
public:
    /// Before the first scene.
    static void AutoInit();

    /// Calls it at once, and after each change until its owner is destroyed.
    static void Register(const Action<>& localize);
    static void Unregister(const Action<>& localize);
    static void LocalizeAll();
};

}
