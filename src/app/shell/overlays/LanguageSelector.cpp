/*
 * Lets the learner choose the language and stores the choice. The list is built once texts and
 * project config have loaded, which may be after the panel was opened; so both MakeButtons and
 * HighlightButton mark the current language. A tap, or FallBack in its place, goes through
 * OnLanguageButtonClicked to SaveSelection, which stores the language if needed and closes the
 * panel. LanguageSettingsGetter offers the name of the current language to other views.
 */
#include "app/shell/overlays/LanguageSelector.h"

#include "app/AppUtils.h"
#include "app/shell/UiEvent.h"
#include "app/shell/boot/MerivoConfig.h"
#include "app/shell/settings/LocalPlayerSettings.h"
#include "engine/input/TakesKeys.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "services/config/App.h"
#include "services/config/Settings.h"
#include "services/texts/Texts.h"

namespace merivo {

void LanguageButton::Describe(TypeBuilder<LanguageButton>& type) {
    type.Field("selectLanguage", &LanguageButton::selectLanguage)
        .Property("LocalizedName", &LanguageButton::localizedName);
}

void LanguageButton::OnAwake() {
    BaseClass::OnAwake();
    OnClicked().Subscribe(Bind<&LanguageButton::HandleClick>(this));
}

void LanguageSelector::Describe(TypeBuilder<LanguageSelector>& type) {
    type.Field("buttonTemplate", &LanguageSelector::buttonTemplate)
        .Field("scrollRect", &LanguageSelector::scrollRect)
        .Field("asksAtStart", &LanguageSelector::asksAtStart)
        .Refers(&LanguageSelector::buttons)
        .Refers(&LanguageSelector::currentSelection);
}

void LanguageSelector::OnAwake() {
    PopulateButtons();
    EventBus::Subscribe<UiEvent::ShowLanguageSelector>(Bind(this, [this] { Show(); }));
}

void LanguageSelector::OnShow() {
    OverlayPanel::OnShow();
    // Kept for SaveSelection, which compares the choice with it.
    previousLanguage = App::State::Language();
    HighlightButton(previousLanguage);
}

void LanguageSelector::Clear() {
    currentSelection = {};
    buttons.clear();
    Utils::DestroyChildren(scrollRect->Content()->Host());
}

void LanguageSelector::PopulateButtons() {
    // The old list goes at once, not only when the new one can be made. The labels are texts
    // themselves, hence the wait for these.
    Clear();
    Texts::Loaded().Then(this, &MerivoProjectConfig::Get).Then(this, [this](const MerivoProjectConfig& config) {
        Clear(); // who asked twice gets one list
        MakeButtons(config.languages);
    });
}

/// As people look for names: without regard to case and accents.
static std::string SortKey(std::string_view label) {
    // The replacements with z put æ, ø and å behind z in this order, as Danish and Norwegian do.
    // All others fall together with their plain letter: "čeština" becomes "cestina" and stands
    // among the names with c.
    static constexpr std::pair<std::string_view, std::string_view> plain[] = {
        {"á", "a"}, {"ä", "a"}, {"å", "zz"}, {"æ", "zx"}, {"č", "c"}, {"ç", "c"}, {"é", "e"}, {"í", "i"},
        {"ñ", "n"}, {"ó", "o"}, {"ö", "o"},  {"ø", "zy"}, {"š", "s"}, {"ú", "u"}, {"ü", "u"}, {"ž", "z"}};
    // Lower case comes first, as the table has small letters only.
    std::string key = ToLower(label);
    // No replacement contains a letter of the table, so the inner loop comes to an end.
    for (auto& [letter, replacement] : plain)
        for (size_t at; (at = key.find(letter)) != std::string::npos;) key.replace(at, letter.size(), replacement);
    return key;
}

// A language without this setting is offered.
bool LanguageSelector::IsOffered(const std::string& language) {
    return !Settings::TryGetValue<bool>("DisableLanguage", language).value_or(false);
}

/// Enter confirms the language that is chosen already.
static void ShowChosen(LanguageButton& button, bool isChosen) {
    button.SetSelected(isChosen);
    button.Host().GetOrAddComponent<TakesKeys>()->SetEnabled(isChosen);
}

void LanguageSelector::MakeButtons(const std::vector<std::string>& languages) {
    struct Entry {
        std::string language, label, sortKey;
    };
    std::vector<Entry> entries;
    for (auto& language : languages) {
        // Each name is looked up in its own language. If it is missing, the key and the language
        // code stand in, so that no button is blank.
        auto label = Texts::TryGet(LanguageGameText, language).value_or(LanguageGameText + (" " + language));
        entries.push_back({language, label, SortKey(label)});
    }
    // Names with equal keys keep the order of the config.
    std::ranges::stable_sort(entries, {}, &Entry::sortKey);

    auto& current = App::State::Language();
    for (auto& entry : entries) {
        if (!IsOffered(entry.language)) continue;
        auto button = Instantiate(buttonTemplate, &scrollRect->Content()->Host());
        button->Host().SetActive(true);
        button->Initialize();
        button->SetLanguage(entry.language);
        button->SetLocalizedName(entry.label);
        button->SelectLanguage().Subscribe(Bind<&LanguageSelector::OnLanguageButtonClicked>(this));
        ShowChosen(*button, entry.language == current);
        buttons.push_back(button);
    }
    // Looks among the configured languages, not among the buttons. A panel with asksAtStart leaves
    // the choice to the learner.
    if (!asksAtStart && std::ranges::find(languages, current) == languages.end()) FallBack();
}

void LanguageSelector::FallBack() {
    auto& config = MerivoConfig::Config();
    const std::string usual = config && !config->languages.empty() ? config->languages.front() : "";
    if (IsNullOrWhiteSpace(usual) || buttons.empty())
        return Console::Error(
            "Unable to select backup language for language selection panel. The user might not be "
            "forced to select a language.",
            this);
    // Takes the way of a tap, so the language is stored and the panel closed. If it has no button,
    // the first button's language is used.
    OnLanguageButtonClicked(usual);
}

// Tells whether there are buttons at all, not whether the language was found. Looking for "fi"
// among "de" and "en" gives the button of "de" and true.
bool LanguageSelector::TryFindButtonForLanguage(const std::string& language, Ref<LanguageButton>& button) const {
    auto found = std::ranges::find(buttons, language, [](auto& each) { return each->Language(); });
    button = found != buttons.end() ? *found : buttons.empty() ? nullptr : buttons.front();
    return !buttons.empty();
}

void LanguageSelector::HighlightButton(const std::string& language) {
    const bool isAny = TryFindButtonForLanguage(language, currentSelection);
    for (auto& button : buttons) ShowChosen(*button, button == currentSelection);
    // The list may still be loading; there is nothing to scroll to then.
    if (!isAny) return;
    // The button is captured, as the selection may change before the frame ends.
    Execute::OnEndOfFrame(Bind(this, [this, button = currentSelection] { ScrollToButton(button); }));
}

void LanguageSelector::ScrollToButton(const Ref<LanguageButton>& button) {
    auto index = static_cast<float>(std::ranges::find(buttons, button) - buttons.begin());
    // Index 2 of 8 buttons is 25 percent, which gives the position 0.75; the first button gives 1,
    // the top.
    scrollRect->SetVerticalPosition(1 - Utils::GetPercentage(index, static_cast<float>(buttons.size())) / 100);
}

void LanguageSelector::OnLanguageButtonClicked(const std::string& language) {
    TryFindButtonForLanguage(language, currentSelection);
    // Enter isn't moved to the new button here: the panel closes next, and OnShow sees to that
    // when it opens again.
    for (auto& button : buttons) button->SetSelected(button == currentSelection);
    SaveSelection();
}

void LanguageSelector::SaveSelection() {
    // With asksAtStart even an unchanged language is stored, because confirming it is a choice
    // too.
    if (currentSelection && (asksAtStart || currentSelection->Language() != previousLanguage)) {
        // Both places get the same lower-case code, "pt-br" for "pt-BR".
        std::string language = ToLower(currentSelection->Language());
        if (Allow(DebugFilter(), DebugLevel::Info))
            Console::Log("Setting language in language select panel: " + language, this);
        App::State::SetLanguage(language);
        LocalPlayerSettings::SetLanguage(language);
    }
    Hide();
}

void LanguageSettingsGetter::Describe(TypeBuilder<LanguageSettingsGetter>& type) {
    type.Implements<IInitializable>().Property("LanguageName", &LanguageSettingsGetter::languageName);
}

// Registering lets the Localizer call Localize, which fetches the name anew.
void LanguageSettingsGetter::Initialize() { Localizer::Register(*this); }

void LanguageSettingsGetter::Localize() {
    languageName.Set(this, Texts::TryGet(LanguageSelector::LanguageGameText).value_or("Unknown"));
}

}
