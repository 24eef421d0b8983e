#pragma once

#include "binding/Observable.h"
#include "engine/drawing/Sprite.h"
#include "services/config/Settings.h"
#include "startup/login/ILanguageChoice.h"

namespace merivo {

class XuiShowable;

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
