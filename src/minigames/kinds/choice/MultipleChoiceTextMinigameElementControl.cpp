#include "minigames/kinds/choice/MultipleChoiceTextMinigameElementControl.h"

#include "minigames/kinds/choice/MultipleChoiceAnswerButton.h"
#include "minigames/portrait/pages/MediaPanel.h"

namespace merivo::portrait {

void MultipleChoiceTextMinigameElementControl::Describe(TypeBuilder<MultipleChoiceTextMinigameElementControl>& type) {
    type.Field("oneAnswerButtonTemplate", &MultipleChoiceTextMinigameElementControl::oneAnswerButtonTemplate)
        .Field("multipleAnswersButtonTemplate",
               &MultipleChoiceTextMinigameElementControl::multipleAnswersButtonTemplate)
        .Field("buttonsContainer", &MultipleChoiceTextMinigameElementControl::buttonsContainer)
        .Field("mediaPanel", &MultipleChoiceTextMinigameElementControl::mediaPanel)
        .Refers(&MultipleChoiceTextMinigameElementControl::element);
}

std::string MultipleChoiceTextMinigameElementControl::GetWikiWords() const {
    std::string words = Question();
    if (element)
        for (auto& answer : Pruned(element->answers)) words += " " + answer->alternative.text.Value();
    return words;
}

void MultipleChoiceTextMinigameElementControl::OnMinigameSet() {
    element = MinigameAs<MultipleChoiceTextMinigameElement>();
    if (!element) return;
    SetQuestion(element->question);
    ShowMedia(element->question, mediaPanel, questionLayoutElement);

    constexpr int most = 4;
    const int required = element->GetNumAnswers();
    const auto answers = DrawAnswers(*element, required, most - required);
    const int fontSize = QuizButton::FontSizeFor(answers);
    for (auto& answer : answers) {
        auto button = Instantiate(required > 1 ? multipleAnswersButtonTemplate : oneAnswerButtonTemplate,
                                  &buttonsContainer->Host());
        button->SetFontSize(fontSize);
        AddButton(button, answer);
    }
}

}
