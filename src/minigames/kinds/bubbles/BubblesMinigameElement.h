/*
 * Holds the content of one bubbles question, with answers in words or pictures, and derives from
 * it the page to open and the number of answers needed.
 */
#pragma once

#include "minigames/framework/content/MinigameAnswers.h"
#include "minigames/framework/content/MinigameElementBase.h"

namespace merivo {

class BubblesMinigameElement final : public MinigameElementBase {
    TYPE(BubblesMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<BubblesMinigameElement>& type);

public:
    int GetNumAnswers() const override;
    int FullScore() override;
    std::string ScoreGroup() const override { return "Bubbles"; }
    std::string PageName() const override { return isImageAnswers ? "bubbles/PicturePage" : "bubbles/TextPage"; }
    std::string IconName() const override { return "Bubbles"; }
    bool HasRecording() const override { return question.HasRecording(); }
    int CountCorrect() const { return merivo::CountCorrect(answers); }

    MediaElement question;
    /* A numCorrectRequired of 0 stands for as many as there are right answers; with pictures it is
       not looked at. */
    int numCorrect = 0, numCorrectRequired = 0;
    bool isImageAnswers = false;
    std::vector<Ref<MultipleChoiceAnswer>> answers;
};

}
