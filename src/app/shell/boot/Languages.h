#pragma once

#include "binding/Observable.h"
#include "engine/drawing/Sprite.h"
#include "services/config/Settings.h"
#include "startup/login/ILanguageChoice.h"

namespace merivo {

class XuiShowable;

/// A language as content names it, as web pages do, and as its speakers do.
struct LanguageData {
    std::string localeToken, languageName, localizedName;
};

/// All languages that the app knows. Names match exactly; what isn't there is logged.
class Languages {
public:
    static const std::vector<LanguageData>& All();
    static std::optional<std::string> GetLocaleFromName(const std::string& languageName);
    static std::optional<std::string> TryGetLanguageNameFromLocale(const std::string& locale);
    static std::optional<std::string> TryGetLocalizedNameFromLanguage(const std::string& languageName);
};

struct Flag {
    static void Describe(TypeBuilder<Flag>& type);
    std::string languageName;
    Ref<Sprite> flag;
};

/// The pictures of flags that a build brings along.
class FlagProvider final : public SettingsAsset {
    TYPE(FlagProvider, SettingsAsset)
    static void Describe(TypeBuilder<FlagProvider>& type);

public:
    /// None when there is no such flag.
    Ref<Sprite> TryGetFlag(std::string_view languageName) const;

private:
    std::vector<Flag> flags;
};

/// Finds out which language the learner wants, asks only when nobody knows, and opens the next scene unless it stands
/// in the sign-in.
class LanguageInitialization final : public ObservableComponent, public ILanguageChoice {
    TYPE(LanguageInitialization, ObservableComponent)
    static void Describe(TypeBuilder<LanguageInitialization>& type);

public:
    Promise<> ChooseLanguage() override;
    /// Asks again.
    void Change();

protected:
    void Started() override;

private:
    Promise<> Choose(const std::vector<std::string>& languages);

    Ref<XuiShowable> panel;
    bool loadsNextScene = true;
    BoolObservable canChange;
};

}
