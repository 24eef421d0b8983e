/*
 * Describes a dialogue page as content: which dialogue runs before which background. It counts as
 * one answer however long the talk is, and a mark chooses between two page templates.
 */
#pragma once

#include "minigames/framework/content/MinigameElementBase.h"

namespace merivo {

class DialogueMinigameElement final : public MinigameElementBase {
    TYPE(DialogueMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<DialogueMinigameElement>& type);

public:
    int GetNumAnswers() const override { return 1; }
    int FullScore() override;
    std::string PageName() const override {
        return IsMarked("IsStorybook") ? "dialogue/StorybookPage" : "dialogue/Page";
    }
    std::string IconName() const override { return "Dialogue"; }

    int dialogueId = 0;
    std::string background;
};

}
