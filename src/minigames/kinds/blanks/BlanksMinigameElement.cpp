#include "minigames/kinds/blanks/BlanksMinigameElement.h"

namespace merivo {

void BlanksMinigameElement::Describe(TypeBuilder<BlanksMinigameElement>& type) {
    type.Field("Statement", &BlanksMinigameElement::statement)
        .Field("IncorrectAnswers", &BlanksMinigameElement::incorrectAnswers)
        .Field("Image", &BlanksMinigameElement::image);
}

}
