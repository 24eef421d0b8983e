#pragma once

#include "binding/scene/IInitializable.h"
#include "dialogue/DialogEvents.h"
#include "engine/scene/Component.h"

namespace merivo {

class Image;
class Text;

/// Counts down the time for a quick decision: a ring that empties, and the seconds in it.
class DialogSelectionTimer final : public Component, public IInitializable {
    TYPE(DialogSelectionTimer, Component)
    static void Describe(TypeBuilder<DialogSelectionTimer>& type);

public:
    /// In seconds, of whichever timer runs.
    static float TimeLeft();
    void Initialize() override;

protected:
    void Update() override;

private:
    void HandleStart(const DialogEvent::QuickDecisionTimerStarted& message);
    void HandleSelection();
    void HandleEnd();
    void HideSoon();

    Ref<Image> timerCircle;
    Ref<Text> timeLeftText;
    bool isCounting = false;
    float totalTime = 0;
    Ref<DialogContext> dialogContext;
    int decision = 0; ///< counts them
};

}
