#pragma once

#include "engine/input/ICancel.h"
#include "engine/promises/Promise.h"
#include "gui/lists/SelectableItemsViewPanel.h"
#include "startup/login/SelectableCountryCode.h"

namespace merivo {

class CommandReference;
class InputField;
class Selectable;
class UiRect;

/// The field for the country code of a phone number, with a list of countries that gets shorter while one types. The
/// code is remembered on the device.
class CountryCodeProgressiveDropdown final : public SelectableItemsViewPanel<CountryCodeInfo, SelectableCountryCode>,
                                             public ICancel {
    using Base = SelectableItemsViewPanel<CountryCodeInfo, SelectableCountryCode>;
    TYPE(CountryCodeProgressiveDropdown, Base)
    static void Describe(TypeBuilder<CountryCodeProgressiveDropdown>& type);

public:
    /// In the order in which they were sent, with a line below those that most learners need.
    class CountryCodes {
    public:
        explicit CountryCodes(std::vector<CountryCodeInfo> entries) : entries(std::move(entries)) {}
        /// Above the first line.
        std::vector<CountryCodeInfo> Preferred() const { return {entries.begin(), Separator()}; }
        std::vector<CountryCodeInfo> Rest() const;

    private:
        std::vector<CountryCodeInfo>::const_iterator Separator() const;
        std::vector<CountryCodeInfo> entries;
    };
    class CountryCodesRequest;

    std::string SelectedCountryCode() const { return selectedCountryCode; }
    void SetSelectedCountryCode(std::string value);
    /// Whether the field has a code that some country has.
    bool IsSelectionValid() const { return isSelectionValid; }
    bool HasCountryCodeContent() const { return !sourceList.empty(); }
    bool IsDropdownActive() const;
    void SetIsDropdownActive(bool value);
    /// The letters by which somebody looks for a country in the list.
    std::string QuickFilter() const { return quickFilter; }
    bool IsQuickFilterVisible() const { return !quickFilter.Value().empty(); }

    /// The one that was used before on this device, else that of the company.
    static std::string LastUsedCountryCode();
    static void SetLastUsedCountryCode(const std::string& value);
    void ClearLastUsedCountyCode() { SetLastUsedCountryCode(""); }

    /// From the list back to the field.
    bool OnCancel() override;

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Update() override;
    void ApplicationFocused(bool hasFocus) override;
    void HandleOnItemSelected(const Item& alternative) override;
    void OnAfterPopulate() override;

private:
    static Routine Activate(Ref<CountryCodeProgressiveDropdown> self);
    void FetchAndPopulate();
    void OnCountryCodesResolved(const CountryCodes& codes);

    void OnInputFieldChanged(const std::string& text);
    void OnInputFieldSubmit(const std::string& typed);
    void OnInputFieldTextSelect(const std::string& text);
    void OnInputFieldDeselect(const std::string& text);
    void OnEndEdit(const std::string& text);
    void AfterEndEdit(const std::string& typed);
    void OnSubmitPhoneNumber();
    void TakeCodeFromNumber();

    void Filter(const std::string& filter);
    void SetFieldText(const std::string& text);
    void SelectNextInput();
    void SetupNavigation();
    void StepOpenList();
    void FollowArrowKey(bool isUp);
    void TakeTypedLetters();
    void SelectByName();

    std::string WithPlus(const std::string& dialCode) const;
    bool IsKnown(const std::string& dialCode) const;
    /// The first visible row that fits.
    Ref<SelectableCountryCode> FindItem(const std::function<bool(const CountryCodeInfo&)>& fits);
    bool IsFocusInList() const;
    void Trace(const std::string& text, LogType type = LogType::Log) const;

    Ref<InputField> inputField, nextInput;
    Ref<UiRect> dropdownContainer;
    std::string textAsset; ///< the packaged list, for when the backend has none
    Ref<CommandReference> submitCommandReference;

    BoolObservable isSelectionValid;
    StringObservable selectedCountryCode;
    bool isHandlingSelection = false;
    std::vector<CountryCodeInfo> displayedOptions, sourceList;
    bool shouldHandleTouchScreenKeyboardLostFocus = false;
    StringObservable quickFilter{{}, DependentProperties{"IsQuickFilterVisible"}};
    float timeSinceLastInput = 0;
    std::string lastFilterString;
    bool ignoreInput = false; ///< the field is written by this component
};

}
