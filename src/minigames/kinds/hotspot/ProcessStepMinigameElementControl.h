#pragma once

#include "foundation/execution/Execute.h"
#include "minigames/kinds/hotspot/HotspotPage.h"

namespace merivo::portrait {

/// One step of several that happen in a picture. The next one comes by itself, so that they play like one task.
class ProcessStepMinigameElementControl final : public HotspotPage {
    TYPE(ProcessStepMinigameElementControl, HotspotPage)
public:
    bool ShouldAutoContinue() const override { return true; }

protected:
    Ref<ResourceElement> GetScoredAnswer(const Ref<HotspotAnswer>&) const override { return {}; }
    void EndGame(float correctPercent, bool hasMissed) override {
        if (hasMissed) ShowNotFoundHotspots();
        // Longer where there is something to learn.
        Execute::Delayed(hasMissed ? 3 : 1, Bind(this, [this, correctPercent] { Complete(correctPercent); }));
    }
};

}
