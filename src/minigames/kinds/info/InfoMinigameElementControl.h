#pragma once

#include "minigames/kinds/info/InfoMinigameElement.h"
#include "minigames/portrait/pages/QuestionPanel.h"

namespace merivo::portrait {

class MediaPanel;

/// A card to read. It can be left after a moment, and nothing is scored.
class InfoMinigameElementControl final : public QuestionPanel {
    TYPE(InfoMinigameElementControl, QuestionPanel)
    static void Describe(TypeBuilder<InfoMinigameElementControl>& type);

public:
    TimeBonusBehaviour GetTimeBonusConfig() const override { return TimeBonusBehaviour::NoTimeBonus; }
    std::string GetWikiWords() const override { return element ? element->info.text.Value() : ""; }
    /// It was there for a moment.
    void CompleteInfo();

    const Ref<InfoMinigameElement>& Element() const { return element; }
    std::string InfoText() const { return infoText; }
    /// Of the picture, once it is there.
    float ImageAspectRatio() const { return imageAspectRatio; }

protected:
    void OnMinigameSet() override;
    void BeginShowMinigameInternal() override;

private:
    Ref<MediaPanel> mediaPanel;
    Ref<LayoutElement> textLayoutElement;
    StringObservable infoText;
    FloatObservable imageAspectRatio;
    Ref<InfoMinigameElement> element;
};

}
