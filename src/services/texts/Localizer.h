#pragma once

#include "engine/events/Event.h"

namespace merivo {

/// When the language changes, numbers on the screen are written its way (`Culture`), and everything that shows a text
/// of its own shows it again:
///
///     Localizer::Register(Bind<&LanguageButton::Localize>(this));
class Localizer {
public:
    /// Before the first scene.
    static void AutoInit();

    /// Calls it at once, and after each change of the language until its owner is destroyed.
    static void Register(const Action<>& localize);
    static void Unregister(const Action<>& localize);
};

}
