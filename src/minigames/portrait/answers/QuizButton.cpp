/*
 * Holds the answer of a button and whether it is selected or disabled, and tells its page of a
 * selection. Both setters end in UpdateInteraction, where derived buttons show the new state.
 */
#include "minigames/portrait/answers/QuizButton.h"

#include "engine/text/Utf8.h"
#include "engine/ui/UiRect.h"
#include "minigames/portrait/theme/ThemeColors.h"

namespace merivo::portrait {

void QuizButton::Describe(TypeBuilder<QuizButton>& type) {
    type.Needs<UiRect>()
        .Field("answerSelected", &QuizButton::answerSelected)
        .Refers(&QuizButton::answer)
        .Property("AnswerText", &QuizButton::answerText)
        .Method("OnSelect", &QuizButton::OnSelect);
}

void QuizButton::LoadColors() {
    // Once all three are loaded they stay, even if the theme changes.
    if (correctColor && incorrectColor && neutralColor) return;
    correctColor = ThemeColors::Positive();
    incorrectColor = ThemeColors::Negative();
    neutralColor = ThemeColors::Neutral();
}

void QuizButton::SetQuestionAnswer(const Ref<QuestionAnswer>& questionAnswer) {
    answer = questionAnswer;
    // No answer clears the text. The hook comes last, so overrides find both the answer and its
    // text in place.
    answerText.Set(this, answer ? answer->Alternative().text.Value() : "");
    OnQuestionAnswerSet();
}

// 40 emoji beyond 0xFFFF count as 80 and lead to size 40. An empty list gives 45; the answers
// themselves must not be null.
int QuizButton::FontSizeFor(const std::vector<Ref<QuestionAnswer>>& answers) {
    auto lengthOf = [](const std::string& text) {
        int length = 0;
        for (char32_t character : ToCharacters(text)) length += character > 0xFFFF ? 2 : 1; // emoji are wide
        return length;
    };
    int longest = 0;
    for (auto& answer : answers) longest = std::max(longest, lengthOf(answer->Alternative().text.Value()));
    return GetFontSize(longest);
}

int QuizButton::GetFontSize(int longestAnswer) { return longestAnswer > 130 ? 36 : longestAnswer > 68 ? 40 : 45; }

void QuizButton::OnSelect() {
    if (isDisabled || isSelected) return;
    // Set before the event, so listeners already see it selected and another press does nothing
    // until the page takes it back.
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
    // A right answer gets this whether it was selected or not; a wrong one only has a class when
    // it was selected.
    if (IsAnswerCorrect()) return "positive-score";
    return isSelected ? "negative-score" : "";
}

}
