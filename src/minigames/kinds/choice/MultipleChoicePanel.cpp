/*
 * Runs the panel for the text and the picture kind. OnAwake subscribes to the selection view, and
 * OnPopulate resets the panel for each element. Each pick is then scored as it comes in, and after
 * the last one the right answers are shown until the player continues. The list of selected
 * answers is the shared state: the count on the screen and the final percentage both come from it.
 */
#include "minigames/kinds/choice/MultipleChoicePanel.h"

#include "engine/ui/GridLayout.h"
#include "minigames/framework/MinigameScorer.h"

namespace merivo {

template <class T>
void MultipleChoicePanel<T>::OnAwake() {
    multipleChoiceSelectionView->OnAlternativeSelected().Subscribe(
        Bind<&MultipleChoicePanel::OnAlternativeSelected>(this));
    multipleChoiceSelectionView->OnAlternativeDeselected().Subscribe(Bind<&MultipleChoicePanel::OnDeselected>(this));
}

template <class T>
bool MultipleChoicePanel<T>::ValidateElement(const Ref<T>& element, std::string& error) {
    // Only the first problem is reported, and an empty text means that the element is valid.
    error = element->answers.empty()       ? "must have at least one answer"
            : element->CountCorrect() == 0 ? "must have at least one correct answer"
                                           : "";
    return error.empty();
}

template <class T>
void MultipleChoicePanel<T>::OnPopulate(const Ref<T>& element) {
    this->ShowContinue(continueButton, false);
    numberOfAnswersText->Host().SetActive(true);
    // Has to come before the count is written, or that would still include the picks of the
    // element before.
    selectedAnswers.clear();
    mediaElementView->PopulateWith(element->question);
    SetNumberOfSelectedString();
    // Only with more than one right answer do the items work as toggles.
    const bool isMultipleCorrect = element->CountCorrect() > 1;
    multipleChoiceSelectionView->Populate(InShownOrder(*element, element->answers), {},
                                          [=](SelectableMultipleChoiceAnswer& item, auto& answer) {
                                              item.SetMedia(answer->alternative);
                                              item.SetIsToggle(isMultipleCorrect);
                                          });
}

template <class T>
int MultipleChoicePanel<T>::Attempts() const {
    if (!this->CurrentElement()) return 0;
    auto& element = *this->CurrentElement();
    // A required number in the content goes first, otherwise there are as many attempts as right
    // answers. The limit keeps it reachable: 5 required out of 3 answers gives 3. Wrong picks use
    // up attempts as well.
    int attempts = element.numCorrectRequired > 0 ? element.numCorrectRequired : element.CountCorrect();
    return std::min(attempts, static_cast<int>(element.answers.size()));
}

template <class T>
void MultipleChoicePanel<T>::SetNumberOfSelectedString() {
    ShowCount(numberOfAnswersText, "a_out_of_b_selected", static_cast<int>(selectedAnswers.size()), Attempts());
}

template <class T>
void MultipleChoicePanel<T>::OnAlternativeSelected(const Answer& answer) {
    auto& element = this->CurrentElement();
    // A pick that arrives after the last one is dropped here, before it can be scored.
    if (!element || Finished()) return;
    // An answer is listed once at most, so it can't weigh twice in the percentage.
    if (std::ranges::find(selectedAnswers, answer) == selectedAnswers.end()) selectedAnswers.push_back(answer);
    SetNumberOfSelectedString();
    answer->Reveal();
    MinigameScorer::ScoreAndTrackAnswer(answer->Data()->isCorrect, element, answer->Data(),
                                        EventLocation::ScreenClick());
    answer->SetIsResponsive(false);
    // Asked again because the pick that was just added may have been the last.
    if (!element || !Finished()) return;

    multipleChoiceSelectionView->ShowTheCorrectOnes();
    multipleChoiceSelectionView->SetResponsive(false);
    // The count makes way for the continue button. Without such a button it stays visible.
    if (continueButton) numberOfAnswersText->Host().SetActive(false);
    this->WhenContinued(continueButton, 2.5, [this] { Progress(); });
}

template <class T>
void MultipleChoicePanel<T>::OnDeselected(const Answer& answer) {
    Console::Log("Deselected: " + answer->Data()->alternative.text.Value());
    std::erase(selectedAnswers, answer);
}

template <class T>
void MultipleChoicePanel<T>::Progress() {
    // Takes the picks and leaves the list empty in one step, so that they can't end up in another
    // result.
    auto picks = std::exchange(selectedAnswers, {});
    auto correct = std::ranges::count_if(picks, [](auto& answer) { return answer->Data()->isCorrect; });
    // Measured against the picks that were made, not against the right answers: two right out of
    // three give about 66.7. Without picks it is 0, which also avoids dividing by zero.
    this->Finish(picks.empty() ? 0 : 100.0f * static_cast<float>(correct) / static_cast<float>(picks.size()));
}

// The member functions are defined in this file only, so each element type that uses the panel has
// to be instantiated here, or it won't link.
template class MultipleChoicePanel<MultipleChoiceTextMinigameElement>;
template class MultipleChoicePanel<MultipleChoiceImagesMinigameElement>;

void MultipleChoicePanelImages::OnPopulate(const Ref<MultipleChoiceImagesMinigameElement>& element) {
    MultipleChoicePanel::OnPopulate(element);
    auto grid = Host().FindBelow<GridLayout>(Inactive::Include);
    if (!grid) return;
    // Goes by the number in the content, not by how many answers there are.
    const bool areTwo = element->answerCount == 2;
    // The height is the measure for both layouts and is never changed, so populating again gives
    // the same cells.
    float height = grid->CellSize().y;
    // One of two pictures is as wide as two squares and the gap between them: a height of 300 and
    // a spacing of 20 make 620 by 300.
    grid->SetCellSize({areTwo ? 2 * height + grid->Spacing().x : height, height});
    grid->SetColumns(areTwo ? 1 : 2);
}

}
