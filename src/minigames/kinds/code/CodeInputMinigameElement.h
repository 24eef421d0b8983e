/*
 * Holds a question whose answer is a code, with words before and after it.
 */
#pragma once

#include "minigames/framework/content/MinigameElementBase.h"
#include "model/records/MediaElement.h"

namespace merivo {

class CodeInputMinigameElement final : public MinigameElementBase {
    TYPE(CodeInputMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<CodeInputMinigameElement>& type);

public:
    int GetNumAnswers() const override { return 1; }
    /* The whole code is worth one answer, however many digits it has, so the list has a single
       entry. */
    int FullScore() override { return WorthOf({nullptr}); }
    std::string PageName() const override { return "code/Page"; }

    MediaElement question;
    LocalizedString answer, prefix, postfix;
};

}
