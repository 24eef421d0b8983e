#pragma once

#include "engine/scene/Component.h"
#include "services/texts/Localizer.h"

namespace merivo {

class InputField;
class TextGraphic;

/// Says below the field of an address or phone number what is wrong with it, as soon as the learner goes on from there:
/// the button that stays off doesn't tell.
class ContactHint final : public Component, public ILocalizable {
    TYPE(ContactHint, Component)
    static void Describe(TypeBuilder<ContactHint>& type);

public:
    enum class Kind { Email, Phone };

protected:
    void Created() override;

private:
    bool IsRight() const;
    void Show(bool isWrong);
    void Localize() override;

    Kind kind = Kind::Email;
    Ref<InputField> field;
    Ref<TextGraphic> hint;
};

}
