#include "minigames/portrait/answers/QuizButton.h"

#include "engine/text/Utf8.h"
#include "minigames/portrait/theme/ThemeColors.h"

namespace merivo::portrait {

void QuizButton::Describe(TypeBuilder<QuizButton>& type) {
    type.Field("answerSelected", &QuizButton::answerSelected)
        .Refers(&QuizButton::answer)
        .Property("AnswerText", &QuizButton::answerText)
        .Method("OnSelect", &QuizButton::OnSelect);
}

void QuizButton::LoadColors() {
    if (correctColor && incorrectColor && neutralColor) return;
    correctColor = ThemeColors::Positive();
    incorrectColor = ThemeColors::Negative();
    neutralColor = ThemeColors::Neutral();
}

void QuizButton::SetQuestionAnswer(const Ref<QuestionAnswer>& questionAnswer) {
    answer = questionAnswer;
    answerText.Set(this, answer ? answer->Alternative().text.Value() : "");
    OnQuestionAnswerSet();
}

int QuizButton::FontSizeFor(const std::vector<Ref<QuestionAnswer>>& answers) {
    size_t longest = 0;
    for (auto& answer : answers) longest = std::max(longest, ToCharacters(answer->Alternative().text.Value()).size());
    return longest > 130 ? 36 : longest > 68 ? 40 : 45;
}

void QuizButton::OnSelect() {
    if (isDisabled || isSelected) return;
    SetIsSelected(true);
    answerSelected.Invoke(this);
}

void QuizButton::SetIsSelected(bool value) {
    isSelected = value;
    UpdateInteraction();
}

void QuizButton::SetIsDisabled(bool value) {
    isDisabled = value;
    UpdateInteraction();
}

std::string QuizButton::GetStatusClass() const {
    if (IsAnswerCorrect()) return "positive-score";
    return isSelected ? "negative-score" : "";
}

}
