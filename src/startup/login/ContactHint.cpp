/*
 * Shows or hides a hint for an input field according to whether its text is a valid address or
 * phone number. Ending the edit can show it, a change of the text can only hide it, and localizing
 * fetches the words again.
 */
#include "startup/login/ContactHint.h"

#include "engine/ui/InputField.h"
#include "engine/ui/TextGraphic.h"
#include "foundation/extensions/Strings.h"
#include "services/texts/Texts.h"
#include "startup/login/EmailValidation.h"

namespace merivo {

void ContactHint::Describe(TypeBuilder<ContactHint>& type) {
    type.Field("kind", &ContactHint::kind).Field("field", &ContactHint::field).Field("hint", &ContactHint::hint);
}

void ContactHint::Created() {
    field->EndedEdit().AddListener({this, [this](auto&) { Show(!IsRight()); }});
    field->Changed().AddListener({this, [this](auto&) {
                                      if (IsRight()) Show(false); // while one types it isn't wrong yet
                                  }});
    Localizer::Register(*this);
}

// A hidden hint stays hidden; a visible one gets its words anew.
void ContactHint::Localize() { Show(hint->Host().IsActive()); }

bool ContactHint::IsRight() const {
    std::string text = RemoveWhiteSpace(field->GetText());
    if (text.empty()) return true; // nothing was said yet
    return kind == Kind::Email ? EmailValidation::IsValid(text) : IsNationalNumber(text);
}

void ContactHint::Show(bool isWrong) {
    if (!isWrong) return hint->Host().SetActive(false);
    auto words = Texts::TryGet(kind == Kind::Email ? "email_incomplete" : "phone_number_incomplete");
    // Without words for the key the hint is hidden rather than shown as an empty line.
    hint->SetText(words.value_or(""));
    hint->Host().SetActive(words.has_value());
}

}
