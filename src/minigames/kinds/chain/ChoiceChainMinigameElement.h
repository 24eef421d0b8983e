/*
 * Holds the content of a chain: a question and an ordered list of pairs, each of a right and a
 * wrong answer.
 */
#pragma once

#include "minigames/framework/content/MinigameAnswers.h"
#include "minigames/framework/content/MinigameElementBase.h"

namespace merivo {

/// One step of a chain.
class ChoiceChainAnswerPair : public ResourceData {
    TYPE(ChoiceChainAnswerPair, ResourceData)
    static void Describe(TypeBuilder<ChoiceChainAnswerPair>& type);

public:
    Ref<CompetenceAnswer> correct, incorrect;
};

class ChoiceChainMinigameElement final : public MinigameElementBase {
    TYPE(ChoiceChainMinigameElement, MinigameElementBase)
    static void Describe(TypeBuilder<ChoiceChainMinigameElement>& type);

public:
    // Counts steps, not single answers: four pairs hold eight answers and give 4.
    int GetNumAnswers() const override { return static_cast<int>(answerPairs.size()); }
    int FullScore() override;
    std::string PageName() const override { return "chain/Page"; }

    // Keeps the answers' texts out of the wiki words. Whether a picture is shown depends on each
    // answer itself.
    bool isImageAnswers = false;
    MediaElement question;
    std::vector<Ref<ChoiceChainAnswerPair>> answerPairs;
};

}
