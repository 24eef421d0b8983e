/*
 * Stores only tokens and looks the text up at each read, so a new language needs no update here.
 */
#include "services/texts/LocalizedText.h"

#include "foundation/extensions/Strings.h"
#include "services/texts/Texts.h"

namespace merivo {

// Trimmed, so that a token of mere blanks counts as none.
LocalizedText::LocalizedText(std::string_view localizationToken) : localizationToken(Trim(localizationToken)) {}

std::string LocalizedText::Localized() const { return localizationToken.empty() ? "" : Texts::Get(localizationToken); }

std::string LocalizedTextObservable::Value() const { return Texts::IsReady() ? Texts::Get(value) : value; }

}
