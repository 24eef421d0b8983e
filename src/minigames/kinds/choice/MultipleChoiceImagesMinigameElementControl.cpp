#include "minigames/kinds/choice/MultipleChoiceImagesMinigameElementControl.h"

#include "engine/ui/GridLayout.h"
#include "minigames/kinds/choice/MultipleChoiceAnswerButton.h"

namespace merivo::portrait {

void MultipleChoiceImagesMinigameElementControl::Describe(
    TypeBuilder<MultipleChoiceImagesMinigameElementControl>& type) {
    type.Field("buttonTemplate", &MultipleChoiceImagesMinigameElementControl::buttonTemplate)
        .Field("gridLayoutGroup", &MultipleChoiceImagesMinigameElementControl::gridLayoutGroup);
}

void MultipleChoiceImagesMinigameElementControl::OnMinigameSet() {
    auto element = MinigameAs<MultipleChoiceImagesMinigameElement>();
    if (!element) return;
    SetQuestion(element->question);
    SpreadText(questionLayoutElement);
    // Some content leaves the number out. The right one alone would be no question.
    constexpr int usual = 4;
    const int count = element->answerCount > 0 ? element->answerCount : usual;
    const bool areLarge = count <= 2;
    gridLayoutGroup->SetColumns(areLarge ? 1 : 2);
    gridLayoutGroup->SetCellSize(areLarge ? Vector2{1000, 500} : Vector2{460, 460});
    const int correct = std::min(element->CountCorrect(), 1);
    for (auto& answer : DrawAnswers(*element, correct, count - correct))
        AddButton(Instantiate(buttonTemplate, &gridLayoutGroup->Host()), answer);
}

}
