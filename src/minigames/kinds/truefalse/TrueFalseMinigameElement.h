/*
 * Data of one statement to be judged true or false: the media element that is asked about and the
 * right verdict, with the fixed names and counts that the base class wants.
 */
#pragma once

#include "minigames/framework/content/MinigameElementBase.h"
#include "model/records/MediaElement.h"

namespace merivo {

class TrueFalseMinigameElement final : public MinigameElementBase {
    TYPE(TrueFalseMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<TrueFalseMinigameElement>& type);

public:
    int GetNumAnswers() const override { return 1; }
    std::string PageName() const override { return "truefalse/Page"; }
    std::string IconName() const override { return "TrueFalse"; }
    /* A single null entry, in line with the one answer counted above: the score belongs to no
       resource of its own. */
    std::vector<Ref<ResourceElement>> ScoredAnswers() const override { return {nullptr}; }
    std::string ScoreGroup() const override { return "TrueFalse"; }
    bool HasRecording() const override { return question.HasRecording(); }

    MediaElement question;
    bool answer = false;
};

}
