/*
 * Binds the content keys "Question" and "Answers" to the fields of the ranking element.
 */
#include "minigames/kinds/ranking/RankingMinigameElement.h"

namespace merivo {

void RankingMinigameElement::Describe(TypeBuilder<RankingMinigameElement>& type) {
    type.Field("Question", &RankingMinigameElement::question).Field("Answers", &RankingMinigameElement::answers);
}

}
