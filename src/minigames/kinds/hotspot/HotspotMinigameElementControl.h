#pragma once

#include "minigames/kinds/hotspot/HotspotPage.h"

namespace merivo::portrait {

/// Places to find in a picture, with a line that counts the taps that are left.
class HotspotMinigameElementControl final : public HotspotPage {
    TYPE(HotspotMinigameElementControl, HotspotPage)
public:
    std::string GetWikiWords() const override { return QuestionText(); }

protected:
    Ref<ResourceElement> GetScoredAnswer(const Ref<HotspotAnswer>& answer) const override { return answer; }
    void EndGame(float correctPercent, bool hasMissed) override {
        Complete(correctPercent);
        if (hasMissed) ShowNotFoundHotspots();
    }
};

}
