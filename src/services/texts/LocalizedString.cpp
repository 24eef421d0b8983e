/*
 * Maps a text in several languages to its record form and chooses the one to show.
 */
#include "services/texts/LocalizedString.h"

#include "engine/records/Scalars.h"
#include "services/config/App.h"

namespace merivo {

void LocalizedStringElement::Describe(TypeBuilder<LocalizedStringElement>& type) {
    type.Field("Language", &LocalizedStringElement::language).Field("Value", &LocalizedStringElement::value);
}

void LocalizedString::Describe(TypeBuilder<LocalizedString>& type) {
    type.Field("Elements", &LocalizedString::elements).Key("Elements", "Element");
}

std::string LocalizedString::Value() const {
    // The language outranks the order of the elements: with "english" listed before "german", a
    // learner with "german" still gets the German text. Case doesn't matter.
    for (auto* language : {&App::State::Language(), &App::Config::FallbackLanguage()})
        for (auto& element : elements)
            if (EqualsIgnoringCase(element.language, *language)) return element.value;
    // Without elements the text is empty.
    return elements.empty() ? "" : elements.front().value;
}

}
