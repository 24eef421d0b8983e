#pragma once

#include "binding/Observable.h"
#include "engine/drawing/Sprite.h"
#include "engine/promises/Promise.h"
#include "services/config/Settings.h"

namespace merivo {

class XuiShowable;

class Flag {
public:
    static void Describe(TypeBuilder<Flag>& type);
    const std::string& LanguageName() const { return languageName; }
    const Ref<merivo::Sprite>& Sprite() const { return flag; }

private:
    std::string languageName;
    Ref<merivo::Sprite> flag;
};

/// The pictures of flags that a build brings along.
class FlagProvider final : public SettingsAsset {
    TYPE(FlagProvider, SettingsAsset)
    static void Describe(TypeBuilder<FlagProvider>& type);

public:
    /// None when there is no such flag.
    std::optional<Ref<Sprite>> TryGetFlag(std::string_view languageName) const;

private:
    std::vector<Flag> flags;
};

/// Finds out which language the learner wants, asks only when nobody knows, and opens the next scene.
class LanguageInitialization final : public ObservableComponent {
    TYPE(LanguageInitialization, ObservableComponent)
    static void Describe(TypeBuilder<LanguageInitialization>& type);

public:
    static void LoadNextScene();

protected:
    void Started() override;

private:
    /// Resolved once the app speaks it.
    Promise<> ChooseFrom(const std::vector<std::string>& languages);

    Ref<XuiShowable> panel;
};

/// For those who can't read what they see before they are asked for their language.
class LanguageOffer final : public ObservableComponent {
    TYPE(LanguageOffer, ObservableComponent)
    static void Describe(TypeBuilder<LanguageOffer>& type);

public:
    void Change();

protected:
    void Started() override;

private:
    BoolObservable canChange; ///< the product has several
};

}
