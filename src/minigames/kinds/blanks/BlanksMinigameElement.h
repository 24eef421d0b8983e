/*
 * Holds the content of a task with blanks: the statement carries the right words in brackets, and
 * the wrong ones stand beside it.
 */
#pragma once

#include "minigames/framework/content/MinigameElementBase.h"

namespace merivo {

class BlanksMinigameElement final : public MinigameElementBase {
    TYPE(BlanksMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<BlanksMinigameElement>& type);

public:
    int GetNumAnswers() const override { return 1; }
    int FullScore() override;
    std::string PageName() const override { return "blanks/Page"; }

    LocalizedString statement; ///< "Fish lies on [ice]."
    std::vector<LocalizedString> incorrectAnswers;
    std::string image;
};

}
