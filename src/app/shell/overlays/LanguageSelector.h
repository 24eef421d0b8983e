#pragma once

#include "app/shell/overlays/OverlayPanel.h"
#include "binding/Observable.h"
#include "binding/scene/IInitializable.h"
#include "engine/ui/ScrollView.h"
#include "services/texts/Localizer.h"
#include "ui/components/XuiButton.h"

namespace merivo {

struct MerivoProjectConfig;

/// A language to choose, by the name that its speakers give it.
class LanguageButton final : public XuiSelectableButton {
    TYPE(LanguageButton, XuiSelectableButton)
    static void Describe(TypeBuilder<LanguageButton>& type);

public:
    const std::string& Language() const { return language; }
    void SetLanguage(std::string value) { language = std::move(value); }
    std::string LocalizedName() const { return localizedName; }
    void SetLocalizedName(std::string value) { localizedName.Set(this, std::move(value)); }
    IEngineEvent<std::string>& SelectLanguage() { return selectLanguage; }

protected:
    void OnAwake() override;

private:
    void HandleClick() { selectLanguage.Invoke(language); }

    std::string language;
    StringObservable localizedName{"Language"};
    Event<std::string> selectLanguage;
};

/// The languages that the product offers.
class LanguageSelector final : public OverlayPanel {
    TYPE(LanguageSelector, OverlayPanel)
    static void Describe(TypeBuilder<LanguageSelector>& type);

public:
    /// Its text in a language is the name of that language.
    static constexpr const char* LanguageGameText = "btn_select_language";
    /// Authors can hide a language of the product.
    static bool IsOffered(const std::string& language);

    /// Once the texts and the project's languages are there.
    void PopulateButtons();
    /// Chooses it in the list, or the first one where it isn't there.
    void HighlightButton(const std::string& language);
    /// The first one where no button has this language. False, and none, in an empty list.
    bool TryFindButtonForLanguage(const std::string& language, Ref<LanguageButton>& button) const;
    void ScrollToButton(const Ref<LanguageButton>& button);
    void OnLanguageButtonClicked(const std::string& language);
    /// From now on the app speaks what was chosen.
    void SaveSelection();

protected:
    void OnAwake() override;
    void OnShow() override;

private:
    void Clear();
    void MakeButtons(const std::vector<std::string>& languages);
    /// The learner's language is one that the product no longer has.
    void FallBack();

    Ref<LanguageButton> buttonTemplate;
    Ref<ScrollView> scrollRect;
    bool asksAtStart = false; ///< the learner is about to choose, so nothing is chosen for them
    std::vector<Ref<LanguageButton>> buttons;
    Ref<LanguageButton> currentSelection;
    std::string previousLanguage;
};

/// Shows the name of the language that the app speaks.
class LanguageSettingsGetter final : public ObservableComponent, public IInitializable, public ILocalizable {
    TYPE(LanguageSettingsGetter, ObservableComponent)
    static void Describe(TypeBuilder<LanguageSettingsGetter>& type);

public:
    void Initialize() override;
    void Localize() override;
    std::string LanguageName() const { return languageName; }

private:
    StringObservable languageName{"Unknown"};
};

}
