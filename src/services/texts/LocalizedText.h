#pragma once

#include "binding/Observable.h"
#include "services/texts/Localizer.h"

namespace merivo {

/// A text of the catalogue, wherever a value is wanted. Without a token it is empty.
class LocalizedText {
public:
    LocalizedText(std::string_view localizationToken = {});
    const std::string& LocalizationToken() const { return localizationToken; }
    std::string Localized() const;
    operator std::string() const { return Localized(); }

private:
    std::string localizationToken;
};

/// A value of a view model that is set to a token and shows its text. A change of the language announces it again.
class LocalizedTextObservable : public StringObservable, public ILocalizable {
public:
    LocalizedTextObservable(std::string localizationToken = {}) : StringObservable(std::move(localizationToken)) {}
    ~LocalizedTextObservable() override {
        if (IsAttached()) Detach();
    }

    /// The token until the texts are there.
    std::string Value() const override;
    void Localize() override { NotifyPropertyChanged(); }

protected:
    void OnAttached() override { Localizer::Register(*this); }
    void OnDetached() override { Localizer::Unregister(*this); }
};

}
