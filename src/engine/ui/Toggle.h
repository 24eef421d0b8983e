#pragma once

#include "engine/events/Event.h"
#include "engine/ui/Selectable.h"

namespace merivo {

/// On or off: each click changes it.
class Toggle final : public Selectable, public IPointerClick, public ISubmit {
    TYPE(Toggle, Selectable)
    static void Describe(TypeBuilder<Toggle>& type);

public:
    bool IsOn() const { return isOn; }
    void SetOn(bool value);
    /// Also when code has changed it.
    Event<bool>& Changed() { return changed; }

    /// Shows only while it is on, with all that is below it.
    const Ref<Graphic>& Mark() const { return mark; }

    void OnPointerClick(PointerData& data) override;
    void OnSubmit() override;

protected:
    void Enabled() override;

private:
    void ShowMark(float seconds);
    float MarkAlpha() const { return mark->TintAlpha(); }
    void SetMarkAlpha(float value);

    bool isOn = false;
    Ref<Graphic> mark;
    Event<bool> changed;
    Ref<Tween> markFade;
};

}
