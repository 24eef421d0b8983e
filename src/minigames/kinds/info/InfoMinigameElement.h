/*
 * Describes a card that has one media element to show and nothing to choose from.
 */
#pragma once

#include "minigames/framework/content/MinigameElementBase.h"
#include "model/records/MediaElement.h"

namespace merivo {

class InfoMinigameElement final : public MinigameElementBase {
    TYPE(InfoMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<InfoMinigameElement>& type);

public:
    /* Counts as one although there is no answer to give. */
    int GetNumAnswers() const override { return 1; }
    std::string PageName() const override { return "info/Page"; }
    bool HasRecording() const override { return info.HasRecording(); }

    MediaElement info;
};

}
