/*
 * Describes the stored fields of a statement with blanks and works out its full score, which
 * depends on the number of blanks.
 */
#include "minigames/kinds/blanks/BlanksMinigameElement.h"

#include "minigames/kinds/blanks/BlanksPlaceholderData.h"

namespace merivo {

void BlanksMinigameElement::Describe(TypeBuilder<BlanksMinigameElement>& type) {
    type.Field("Statement", &BlanksMinigameElement::statement)
        .Field("IncorrectAnswers", &BlanksMinigameElement::incorrectAnswers)
        .Field("Image", &BlanksMinigameElement::image);
}

int BlanksMinigameElement::FullScore() {
    // Splits the statement just as the page does, so both agree on the blanks: "Fish lies on
    // [ice]." has one.
    const auto parts = portrait::BlanksPlaceholderData::CreateQuestion(statement.Value());
    const auto blanks = std::ranges::count(parts, portrait::BlanksPlaceholderData::DataType::Placeholder,
                                           &portrait::BlanksPlaceholderData::type);
    // Passes a list of null elements, one for each blank, so only its length can carry meaning.
    return WorthOf(std::vector<Ref<ResourceElement>>(blanks));
}

}
