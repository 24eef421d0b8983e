#pragma once

#include <string>
#include <vector>

namespace merivo {

/// Shows texts, and can show them again in another language.
class ILocalizable {
public:
    virtual ~ILocalizable() = default;
    virtual void Localize() = 0;
};

/// When the language changes, everything that shows a text of its own shows it again, and numbers on the screen are
/// written the language's way (`Culture`).
class Localizer {
public:
    /// Before the first scene.
    static void AutoInit();

    /// Localizes it at once, and after each change until it is destroyed. What isn't counted leaves by itself.
    static void Register(ILocalizable& localizable);
    static void Unregister(ILocalizable& localizable);
    /// Those that are still there, the oldest first.
    static std::vector<ILocalizable*> Localizables();

    static void OnLanguageChanged(const std::string& languageName);
    static void SetThreadCulture(const std::string& languageName);
    static void RefreshLocalizedElements();
};

}
