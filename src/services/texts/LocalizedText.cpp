#include "services/texts/LocalizedText.h"

#include "foundation/extensions/Strings.h"
#include "services/texts/Localizer.h"
#include "services/texts/Texts.h"

namespace merivo {

LocalizedText::LocalizedText(std::string_view localizationToken) : localizationToken(Trim(localizationToken)) {}

std::string LocalizedText::Localized() const { return localizationToken.empty() ? "" : Texts::Get(localizationToken); }

LocalizedTextObservable::LocalizedTextObservable(std::string localizationToken)
    : StringObservable(std::move(localizationToken)), localize([this] { NotifyPropertyChanged(); }) {}

std::string LocalizedTextObservable::Value() const { return Texts::IsReady() ? Texts::Get(value) : value; }

void LocalizedTextObservable::OnAttached() { Localizer::Register(localize); }
void LocalizedTextObservable::OnDetached() { Localizer::Unregister(localize); }

}
