/*
 * Runs an input field for a country's dial code with a list that filters as one types. The
 * countries come from the backend or, failing that, from a packaged file, and fill sourceList;
 * Filter picks displayedOptions from it and decides whether the field's text is a valid selection.
 * A code is settled by choosing a row, by submitting or leaving the field, or by typing a number
 * with its country in nextInput; a new one is then saved as the last used. The flags ignoreInput
 * and isHandlingSelection keep the component from reacting to its own changes.
 */
#include "startup/login/CountryCodeProgressiveDropdown.h"

#include "binding/CommandBinding.h"
#include "engine/files/Preferences.h"
#include "engine/input/Focus.h"
#include "engine/input/Input.h"
#include "engine/resources/Resources.h"
#include "engine/text/Characters.h"
#include "engine/text/Utf8.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"
#include "engine/ui/InputField.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "gui/scrolling/ScrollRectSnapper.h"
#include "services/backend/Api.h"
#include "services/backend/replies/Company.h"
#include "services/config/App.h"

namespace merivo {

static const std::string lastUsedKey = "LastUsedCountryCode";

void CountryCodeInfo::Describe(TypeBuilder<CountryCodeInfo>& type) {
    type.Field("name", &CountryCodeInfo::name).Field("dial_code", &CountryCodeInfo::dialCode);
}

void SelectableCountryCode::Describe(TypeBuilder<SelectableCountryCode>& type) {
    type.Property("DialCode", &SelectableCountryCode::DialCode);
}

void SelectableCountryCode::OnSubmit() {
    Console::Log("Selection from Submit...", this);
    SetIsSelected(true);
}

// A row whose name starts with "---" parts the list in two; without one this is the end of the
// list.
std::vector<CountryCodeInfo>::const_iterator CountryCodeProgressiveDropdown::CountryCodes::Separator() const {
    return std::ranges::find_if(entries, [](auto& entry) { return entry.name.starts_with("---"); });
}

// Steps over the separator itself: of A, B, ---, C only C is left. Without a separator the result
// is empty.
std::vector<CountryCodeInfo> CountryCodeProgressiveDropdown::CountryCodes::Rest() const {
    auto separator = Separator();
    return {separator == entries.end() ? separator : separator + 1, entries.end()};
}

class CountryCodeProgressiveDropdown::CountryCodesRequest : public ApiRequest<std::vector<CountryCodeInfo>> {
    TYPE(CountryCodesRequest, ApiRequest<std::vector<CountryCodeInfo>>)
public:
    CountryCodesRequest() : ApiRequest({"/country_codes", HttpMethod::Get, TokenRequirement::ApiToken}) {}
    bool IsCachingEnabled() const override { return true; }
};

void CountryCodeProgressiveDropdown::Describe(TypeBuilder<CountryCodeProgressiveDropdown>& type) {
    using Self = CountryCodeProgressiveDropdown;
    type.Field("inputField", &Self::inputField)
        .Field("dropdownContainer", &Self::dropdownContainer)
        .Field("textAsset", &Self::textAsset)
        .Field("nextInput", &Self::nextInput)
        .Field("submitCommandReference", &Self::submitCommandReference)
        .Property("IsSelectionValid", &Self::isSelectionValid)
        .Property("SelectedCountryCode", &Self::SelectedCountryCode, &Self::SetSelectedCountryCode)
        .Property("HasCountryCodeContent", &Self::HasCountryCodeContent)
        .Property("IsDropdownActive", &Self::IsDropdownActive, &Self::SetIsDropdownActive)
        .Property("QuickFilter", &Self::quickFilter)
        .Property("IsQuickFilterVisible", &Self::IsQuickFilterVisible)
        .Method("ClearLastUsedCountyCode", &Self::ClearLastUsedCountyCode);
}

// What is remembered

std::string CountryCodeProgressiveDropdown::LastUsedCountryCode() {
    // What was remembered wins over the company's default. The default is kept without a plus, so
    // "49" becomes "+49"; without either the answer is empty.
    if (Preferences::Has(lastUsedKey)) return Preferences::Text(lastUsedKey);
    auto company = App::Info::Company();
    return company && !company->defaultCountryCode.empty() ? "+" + company->defaultCountryCode : "";
}

void CountryCodeProgressiveDropdown::SetLastUsedCountryCode(const std::string& value) {
    // An empty text is deleted, not stored, because LastUsedCountryCode asks only whether the key
    // exists and would otherwise return it instead of the company's default.
    if (value.empty()) Preferences::Delete(lastUsedKey);
    else Preferences::SetText(lastUsedKey, value);
    Preferences::Save();
}

void CountryCodeProgressiveDropdown::SetSelectedCountryCode(std::string value) {
    if (selectedCountryCode.Set(this, std::move(value), "SelectedCountryCode"))
        SetLastUsedCountryCode(selectedCountryCode);
}

// The life of the field

void CountryCodeProgressiveDropdown::Created() {
    inputField->Changed().Subscribe(Bind<&CountryCodeProgressiveDropdown::OnInputFieldChanged>(this));
    inputField->Submitted().Subscribe(Bind<&CountryCodeProgressiveDropdown::OnInputFieldSubmit>(this));
    inputField->Selected().Subscribe(Bind<&CountryCodeProgressiveDropdown::OnInputFieldTextSelect>(this));
    inputField->Deselected().Subscribe(Bind<&CountryCodeProgressiveDropdown::OnInputFieldDeselect>(this));
    inputField->EndedEdit().Subscribe(Bind<&CountryCodeProgressiveDropdown::OnEndEdit>(this));
    inputField->SetKeyboardKind(KeyboardKind::PhonePad);
    inputField->SetNavigationMode(NavigationMode::Explicit);
    if (nextInput) {
        nextInput->Submitted().Subscribe(Bind<&CountryCodeProgressiveDropdown::OnSubmitPhoneNumber>(this));
        // TakeCodeFromNumber writes to nextInput itself, so it runs at the end of the frame and
        // not inside that field's own change event.
        nextInput->Changed().Subscribe(Bind(
            this, [this] { Execute::OnEndOfFrame(Bind<&CountryCodeProgressiveDropdown::TakeCodeFromNumber>(this)); }));
    }
    SetIsDropdownActive(false);
    FetchAndPopulate();
}

void CountryCodeProgressiveDropdown::Enabled() { StartRoutine(Activate(this)); }
void CountryCodeProgressiveDropdown::Disabled() { SetIsDropdownActive(false); }

Routine CountryCodeProgressiveDropdown::Activate(Ref<CountryCodeProgressiveDropdown> self) {
    std::string code = LastUsedCountryCode();
    self->SetFieldText(code);
    self->SetSelectedCountryCode(code);
    self->isSelectionValid.Set(self.Get(), !code.empty());
    // By then whoever shows the form has chosen what is selected in it.
    co_await Wait::EndOfFrame();
    co_await Wait::EndOfFrame();
    if (self->isSelectionValid) {
        self->SetIsDropdownActive(false);
        self->SelectNextInput();
    } else {
        self->inputField->Activate();
    }
}

// Answer and fallback both end in OnCountryCodesResolved. An answer without a list is thrown as an
// exception, so it takes the same way to the packaged file as a failed request.
void CountryCodeProgressiveDropdown::FetchAndPopulate() {
    API::RequestOrCached(New<CountryCodesRequest>())
        .Then(this,
              [this](const auto& answer) {
                  if (!answer.response) throw FormatException("The backend sent no countries.");
                  OnCountryCodesResolved(CountryCodes(*answer.response));
              })
        .Catch(this, [this](const std::exception_ptr& failure) {
            if (Allow(DebugFilter(), DebugLevel::Warning))
                Console::Warning("Failed fetching dynamic-country codes, using local backup. ~ " + MessageOf(failure),
                                 this);
            // A missing file counts as "[]" and text that can't be parsed as an empty list; the
            // field then takes input, but no code is known.
            auto packaged =
                JsonConverter::Deserialize<std::vector<CountryCodeInfo>>(Resources::LoadText(textAsset).value_or("[]"));
            OnCountryCodesResolved(CountryCodes(packaged.value_or(std::vector<CountryCodeInfo>())));
        });
}

// Preferred countries come first and the separator row is left out. Until this has run, IsKnown
// finds nothing, so an open list is filtered again and the number is looked at once more.
void CountryCodeProgressiveDropdown::OnCountryCodesResolved(const CountryCodes& codes) {
    sourceList = codes.Preferred();
    for (auto& country : codes.Rest()) sourceList.push_back(country);
    NotifyPropertyChanged("HasCountryCodeContent");
    displayedOptions = sourceList;
    inputField->SetInteractable(true);
    if (IsDropdownActive()) Filter(inputField->GetText());
    if (nextInput) TakeCodeFromNumber(); // a phone may have filled it in before they came
}

bool CountryCodeProgressiveDropdown::IsDropdownActive() const {
    return dropdownContainer && dropdownContainer->Host().IsActive();
}

void CountryCodeProgressiveDropdown::SetIsDropdownActive(bool value) {
    if (dropdownContainer) dropdownContainer->Host().SetActive(value);
}

void CountryCodeProgressiveDropdown::ApplicationFocused(bool hasFocus) {
    if (!inputField->IsEditing()) return;
    const auto& keyboard = inputField->Keyboard();
    if (!keyboard.Get()) return Console::Warning("The keyboard of the input field is missing.", this);
    if (keyboard->Status() == KeyboardStatus::LostFocus) shouldHandleTouchScreenKeyboardLostFocus = true;
    auto name = [](bool value) { return Value(value).ToText(); };
    Trace("Focus: " + name(hasFocus) + ", visible: " + name(ScreenKeyboard::IsAnyOpen()) + ", active: " +
          name(keyboard->Status() == KeyboardStatus::Visible) + ", status: " + Value(keyboard->Status()).ToText());
}

// What the learner types

void CountryCodeProgressiveDropdown::SetFieldText(const std::string& text) {
    // SetText can raise the change event, and OnInputFieldChanged has to let it pass: a code set
    // from here isn't a filter typed by the learner.
    ignoreInput = true;
    inputField->SetText(text);
    ignoreInput = false;
}

void CountryCodeProgressiveDropdown::OnInputFieldChanged(const std::string& text) {
    Trace("OnInputFieldChanged ~ " + text);
    if (ignoreInput || text == lastFilterString) return;
    lastFilterString = text;
    Filter(text);
}

// Rebuilds the rows from the entries whose dial code contains the filter anywhere: "4" finds both
// +49 and +34. An empty filter fits all. The marked row and the validity go by the field's text,
// not by the filter, because OnInputFieldTextSelect passes "" to list everything while a code is
// in the field.
void CountryCodeProgressiveDropdown::Filter(const std::string& filter) {
    if (isHandlingSelection) return Trace("OnInputChanged ~ HANDLING SELECTION");
    std::string text = inputField->GetText();
    std::vector<CountryCodeInfo> found;
    for (auto& entry : sourceList)
        if (Contains(entry.dialCode, filter, StringComparison::Ordinal)) found.push_back(entry);
    if (!filter.empty()) {
        auto likeness = [&](const CountryCodeInfo& entry) {
            float share = PercentMatchTo(entry.dialCode, text);
            // NaN has no order, and a sort that compared with it could go wrong.
            return std::isnan(share) ? 0 : share;
        };
        // An exact match comes first, so "+1" stands above "+1868", then the closer ones; the
        // stable sort leaves equals in the order of sourceList, with the preferred countries
        // ahead.
        std::ranges::stable_sort(found, [&](auto& a, auto& b) {
            bool isA = a.dialCode == filter, isB = b.dialCode == filter;
            return isA != isB ? isA : likeness(a) > likeness(b);
        });
    }
    if (!found.empty()) displayedOptions = found;
    Populate(
        displayedOptions, [](const CountryCodeInfo& entry) { return entry.name; },
        [&](SelectableCountryCode& item, const CountryCodeInfo& entry) {
            item.SetIsIndicatorVisible(entry.dialCode == text);
        });
    isSelectionValid.Set(this, IsKnown(text));
}

void CountryCodeProgressiveDropdown::OnInputFieldTextSelect(const std::string& text) {
    Console::Log("OnInputFieldTextSelect: " + text);
    Filter("");
    SetIsDropdownActive(true);
    auto item = FindItem([&](auto& entry) { return entry.dialCode == text; });
    auto snapper = dropdownContainer->Host().FindBelow<ScrollRectSnapper>(Inactive::Include);
    if (item && snapper) snapper->RevealElementCentered(item->Host().Rect());
}

void CountryCodeProgressiveDropdown::OnInputFieldSubmit(const std::string& typed) {
    if (isHandlingSelection) return;
    Trace("OnInputFieldSubmit: " + typed);
    const std::string text = WithPlus(typed);
    isSelectionValid.Set(this, IsKnown(text));
    if (isSelectionValid) {
        SetSelectedCountryCode(text);
        SetFieldText(text);
        SetIsDropdownActive(false);
    } else {
        Trace("Reactivate Input Field...");
        inputField->Activate();
    }
}

void CountryCodeProgressiveDropdown::OnInputFieldDeselect(const std::string& text) {
    Console::Log(std::string("OnInputFieldDeselect ~ (Cancelled? ") + (inputField->WasCancelled() ? "True" : "False") +
                 ", HasFocus? " + (inputField->IsEditing() ? "True" : "False") + ") " + text);
}

void CountryCodeProgressiveDropdown::OnEndEdit(const std::string& text) {
    if (isHandlingSelection) return Console::Log("Is handling selection, skip...");
    if (std::exchange(shouldHandleTouchScreenKeyboardLostFocus, false))
        return Console::Warning("Canceling End-Edit Logic, Because Lost Focus", this);
    // The arrow keys lead from the field into the list, which ends the edit without the learner
    // being done.
    if (Input::Down(Key::Up) || Input::Down(Key::Down)) return Trace("is navigating, skip...", LogType::Warning);
    // By the end of the frame the focus has moved, and AfterEndEdit decides by where it went.
    Execute::OnEndOfFrame(Bind(this, [this, text] { AfterEndEdit(text); }));
}

// Three cases: with the focus in the list, choosing a row will settle the code; a known text is
// taken over; an unknown one gives way to the last selected code if the learner went on to the
// number. Otherwise the text stays as it is.
void CountryCodeProgressiveDropdown::AfterEndEdit(const std::string& typed) {
    if (IsFocusInList()) return Console::Log("DropDownElement has focus...");
    const std::string text = WithPlus(typed);
    Trace("OnEndEdit: " + text + ", IsSelectionValid=" + (isSelectionValid ? "True" : "False"));
    if (IsKnown(text)) {
        // What the field shows is what counts, also for who just goes on to the number.
        if (!isSelectionValid) Trace("Resolving from inputField.text " + text, LogType::Warning);
        SetFieldText(text);
        SetSelectedCountryCode(text);
        isSelectionValid.Set(this, true);
        SetIsDropdownActive(false);
        // Only while the field is still selected; who went elsewhere isn't pulled to the number.
        if (inputField->IsSelected()) SelectNextInput();
    } else if (nextInput && nextInput->IsSelected()) {
        SetFieldText(selectedCountryCode); // the number goes there
        isSelectionValid.Set(this, IsKnown(selectedCountryCode));
        SetIsDropdownActive(false);
    }
}

void CountryCodeProgressiveDropdown::OnSubmitPhoneNumber() {
    if (submitCommandReference) submitCommandReference->ExecuteCommand();
}

/// Contacts, and many people, have their number with its country.
void CountryCodeProgressiveDropdown::TakeCodeFromNumber() {
    constexpr size_t leastDigits = 4; // of a number: before them, the code may still become a longer one
    std::string number = nextInput->GetText();
    // The prefix 00 counts as a plus: "0049 170 1234567" is read as "+49 170 1234567".
    if (number.starts_with("00")) number.replace(0, 2, "+");
    if (!number.starts_with('+')) return;
    std::string start, code;
    size_t end = 0;
    // Goes on after the first match to find the longest known code: "+1868 5551234" passes "+1"
    // and settles on "+1868". Spaces don't go into start, while end is an index into number with
    // its spaces, so that the rest can be cut off there.
    for (size_t i = 0; i < number.size(); i++) {
        if (number[i] == ' ') continue;
        start += number[i];
        if (IsKnown(start)) code = start, end = i + 1;
    }
    // In "+49 1701234567" the code ends at 3 and start has 13 characters, more than the 3 + 4
    // asked for, so the field gets "+49" and the number "1701234567". With "+49 170" start has
    // only 6, and it waits for more.
    if (code.empty() || start.size() < code.size() + leastDigits) return;
    SetSelectedCountryCode(code);
    SetFieldText(code);
    isSelectionValid.Set(this, true);
    // Last, for it changes the text the code was read from; the change event this brings normally
    // finds no plus at the start and ends early.
    nextInput->SetText(std::string(Trim(std::string_view(number).substr(end))));
}

void CountryCodeProgressiveDropdown::SelectNextInput() {
    if (nextInput) nextInput->Select();
}

// The list

void CountryCodeProgressiveDropdown::HandleOnItemSelected(const Item& alternative) {
    // Held until the end, so that Filter, OnInputFieldSubmit and OnEndEdit ignore what the base
    // class and the calls below set off.
    isHandlingSelection = true;
    Base::HandleOnItemSelected(alternative);
    ModifyItems([&](SelectableCountryCode& item) { item.SetIsSelected(&item == alternative.Get()); });
    std::string code = alternative->Data().dialCode;
    SetSelectedCountryCode(code);
    SetFieldText(code);
    isSelectionValid.Set(this, true);
    SetIsDropdownActive(false);
    SelectNextInput();
    isHandlingSelection = false;
}

void CountryCodeProgressiveDropdown::OnAfterPopulate() {
    Execute::OnEndOfFrame(Bind<&CountryCodeProgressiveDropdown::SetupNavigation>(this));
}

// Links the rows in a ring and the field to both ends. With rows A, B, C: up from A leads to C,
// down from C to A, and from the field down leads to A and up to C. A single row leads up to
// itself and has nothing set for down.
void CountryCodeProgressiveDropdown::SetupNavigation() {
    std::vector<Ref<Selectable>> rows;
    ModifyItems([&](SelectableCountryCode& item) {
        if (auto row = item.GetComponent<Selectable>()) rows.push_back(row);
    });
    if (rows.empty()) return;
    auto& first = rows.front();
    auto& last = rows.back();
    for (auto& row : rows) row->SetNavigation({NavigationMode::Vertical, {}, {}});
    if (rows.size() > 1) {
        last->SetNavigation({NavigationMode::Explicit, rows[rows.size() - 2], first});
        first->SetNavigation({NavigationMode::Explicit, last, rows[1]});
    } else {
        first->SetNavigation({NavigationMode::Explicit, first, {}});
    }
    inputField->SetNavigation({NavigationMode::Explicit, last, first});
}

void CountryCodeProgressiveDropdown::Update() {
    if (nextInput && nextInput->IsSelected()) SetIsDropdownActive(false);
    if (IsDropdownActive()) StepOpenList();
}

void CountryCodeProgressiveDropdown::StepOpenList() {
    if (inputField->IsEditing())
        for (Key key : {Key::Up, Key::Down})
            if (Input::Down(key)) FollowArrowKey(key == Key::Up);
    TakeTypedLetters();
}

bool CountryCodeProgressiveDropdown::OnCancel() {
    if (!IsDropdownActive() || !IsFocusInList()) return false;
    inputField->Select();
    return true;
}

// Goes to the row of the code in the field if there is one, otherwise to the neighbour that
// SetupNavigation has set: the first row for down, the last for up.
void CountryCodeProgressiveDropdown::FollowArrowKey(bool isUp) {
    std::string text = inputField->GetText();
    if (auto item = FindItem([&](auto& entry) { return entry.dialCode == text; })) Focus::Select(&item->Host());
    else if (auto next = inputField->FindNext(isUp ? Direction::Up : Direction::Down)) next->Select();
}

void CountryCodeProgressiveDropdown::TakeTypedLetters() {
    // Letters typed in quick succession add up: "g" and then "e" within 0.3 seconds look for "ge".
    // A character that isn't a letter restarts the clock but isn't added, and neither is anything
    // else that came in the same frame.
    auto typed = ToCharacters(Input::Typed());
    if (!typed.empty()) {
        timeSinceLastInput = 0;
        if (std::ranges::all_of(typed, &IsLetter) &&
            quickFilter.Set(this, quickFilter.Value() + Input::Typed(), "QuickFilter"))
            SelectByName();
        return;
    }
    timeSinceLastInput += Clock::DeltaTime();
    if (timeSinceLastInput <= 0.3f) return;
    quickFilter.Set(this, "", "QuickFilter");
    timeSinceLastInput = 0;
}

void CountryCodeProgressiveDropdown::SelectByName() {
    std::string start = ToLower(quickFilter.Value());
    auto item = FindItem([&](auto& entry) { return ToLower(entry.name).starts_with(start); });
    if (!item || !item->Host().IsActiveInHierarchy()) return;
    ignoreInput = true;
    Focus::Select(&item->Host());
    ignoreInput = false;
}

/// People leave it out, and phones have it on another page of their keys.
std::string CountryCodeProgressiveDropdown::WithPlus(const std::string& dialCode) const {
    // Changes the text only if it isn't known as it stands but is known with a plus: "49" becomes
    // "+49", while "+49" itself, or a text known neither way, comes back as it is.
    return !IsKnown(dialCode) && IsKnown("+" + dialCode) ? "+" + dialCode : dialCode;
}

// Looks in sourceList, not in the displayed rows, so the filter has no say; the whole code must
// match.
bool CountryCodeProgressiveDropdown::IsKnown(const std::string& dialCode) const {
    return std::ranges::any_of(sourceList, [&](auto& entry) { return entry.dialCode == dialCode; });
}

Ref<SelectableCountryCode> CountryCodeProgressiveDropdown::FindItem(
    const std::function<bool(const CountryCodeInfo&)>& fits) {
    Ref<SelectableCountryCode> found;
    ModifyItems([&](SelectableCountryCode& item) {
        if (!found && fits(item.Data())) found = &item;
    });
    return found;
}

bool CountryCodeProgressiveDropdown::IsFocusInList() const {
    auto selected = Focus::Selected();
    return selected && dropdownContainer && selected->IsBelow(dropdownContainer->Host());
}

void CountryCodeProgressiveDropdown::Trace(const std::string& text, LogType type) const {
    if (!Allow(DebugFilter(), DebugLevel::Verbose)) return;
    if (type == LogType::Warning) Console::Warning(text);
    else Console::Log(text);
}

}
