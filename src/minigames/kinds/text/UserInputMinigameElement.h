/*
 * Holds a question that is answered by typing, with one main answer and others that count too.
 */
#pragma once

#include "minigames/framework/content/MinigameElementBase.h"
#include "model/records/MediaElement.h"

namespace merivo {

class UserInputMinigameElement final : public MinigameElementBase {
    TYPE(UserInputMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<UserInputMinigameElement>& type);

public:
    int GetNumAnswers() const override { return 1; }
    int FullScore() override { return WorthOf({nullptr}); }
    std::string PageName() const override { return "text/Page"; }

    MediaElement question;
    // This one is written into the field after a wrong try; if it is empty, nothing is.
    LocalizedString answer;
    std::vector<LocalizedString> alternatives; ///< that are right as well
};

}
