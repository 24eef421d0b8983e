#pragma once

#include "engine/events/Event.h"
#include "engine/ui/Selectable.h"

namespace merivo {

class Button : public Selectable, public IPointerClick, public ISubmit {
    TYPE(Button, Selectable)
    static void Describe(TypeBuilder<Button>& type);

public:
    /// By the pointer, or by Return while it is selected.
    Event<>& Clicked() { return clicked; }
    /// The way back: Escape presses it too.
    bool Cancels() const { return cancels; }
    void SetCancels(bool value) { cancels = value; }

    void OnPointerClick(PointerData& data) override;
    void OnSubmit() override;

private:
    Event<> clicked;
    bool cancels = false;
};

}
