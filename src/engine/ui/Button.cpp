/*
 * Turns a left click or a submit into the clicked event while the button takes input; only a
 * submit calls Flash first.
 */
#include "engine/ui/Button.h"

namespace merivo {

void Button::Describe(TypeBuilder<Button>& type) {
    type.Field("clicked", &Button::clicked)
        .Field("cancels", &Button::cancels)
        .Property("cancels", &Button::Cancels, &Button::SetCancels);
}

void Button::OnPointerClick(PointerData& data) {
    if (data.button == MouseButton::Left && TakesInput()) clicked.Invoke();
}

void Button::OnSubmit() {
    if (!TakesInput()) return;
    Flash();
    clicked.Invoke();
}

}
