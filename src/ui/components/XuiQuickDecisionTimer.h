#pragma once

#include "dialogue/DialogEvents.h"
#include "ui/components/XuiShowable.h"

namespace merivo {

/// Counts down the time for a decision, and tells when it is over.
class XuiQuickDecisionTimer final : public XuiShowable {
    TYPE(XuiQuickDecisionTimer, XuiShowable)
    static void Describe(TypeBuilder<XuiQuickDecisionTimer>& type);

public:
    /// In seconds, of whichever timer runs.
    static float TimeLeft();
    std::string BindableBody() const { return bindableBody; }
    void SetBindableBody(std::string value) { bindableBody.Set(this, std::move(value)); }
    /// The share of the time that is left.
    float BindableFloat() const { return bindableFloat; }
    void SetBindableFloat(float value) { bindableFloat.Set(this, value); }

protected:
    void OnInitialize() override;
    void Update() override;

private:
    void HandleStarted(const DialogEvent::QuickDecisionTimerStarted& message);
    void HandleSelected();
    void HandleEnd();
    void HideSoon();

    StringObservable bindableBody;
    FloatObservable bindableFloat;
    bool isCountingDown = false;
    float totalTime = 0;
    Ref<DialogContext> dialogContext;
};

}
