#pragma once

#include "gui/lists/SelectableListAlternative.h"

namespace merivo {

/// A country with the code that its phone numbers begin with.
struct CountryCodeInfo {
    static void Describe(TypeBuilder<CountryCodeInfo>& type);
    bool operator==(const CountryCodeInfo&) const = default;
    std::string name, dialCode; ///< "+47"
};

/// A row in the list of countries.
class SelectableCountryCode final : public SelectableListAlternative<CountryCodeInfo>, public ISubmit {
    TYPE(SelectableCountryCode, SelectableListAlternative<CountryCodeInfo>)
    static void Describe(TypeBuilder<SelectableCountryCode>& type);

public:
    std::string DialCode() const { return Data().dialCode; }
    void OnSubmit() override;

protected:
    void OnDataSet() override { NotifyPropertyChanged("DialCode"); }
};

}
