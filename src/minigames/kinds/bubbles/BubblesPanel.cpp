/*
 * Runs one round in which answers are popped. OnPopulate fills the selection view and prepares
 * each bubble, a pop comes back through OnAlternativeSelected, and Progress hands the percentage
 * to Finish. selectedAnswers ties these together: pops add to it, IsOver and GetCorrectPercent
 * count it, and it is emptied at both the start and the end of an element.
 */
#include "minigames/kinds/bubbles/BubblesPanel.h"

#include "foundation/execution/Execute.h"
#include "minigames/framework/MinigameScorer.h"
#include "ui/feedback/BlingMaster.h"

namespace merivo {

void BubblesMinigamePanel::Describe(TypeBuilder<BubblesMinigamePanel>& type) {
    type.Field("maxAnswerWidth", &BubblesMinigamePanel::maxAnswerWidth)
        .Field("imageAnswerWidth", &BubblesMinigamePanel::imageAnswerWidth)
        .Field("mediaElementView", &BubblesMinigamePanel::mediaElementView)
        .Field("bubblesSelectionView", &BubblesMinigamePanel::bubblesSelectionView)
        .Field("continueButton", &BubblesMinigamePanel::continueButton)
        .Refers(&BubblesMinigamePanel::selectedAnswers);
}

void BubblesMinigamePanel::OnAwake() {
    // Subscribed once here and not in OnPopulate, where each further element would add another
    // handler and one pop would count several times.
    bubblesSelectionView->OnAlternativeSelected().Subscribe(Bind<&BubblesMinigamePanel::OnAlternativeSelected>(this));
    ShowContinue(continueButton, false);
}

void BubblesMinigamePanel::OnPopulate(const Ref<BubblesMinigameElement>& element) {
    ShowContinue(continueButton, false);
    // The end of the previous element hid this label, so it has to be shown again.
    if (auto& label = bubblesSelectionView->NumberOfAnswersText()) label->Host().SetActive(true);
    selectedAnswers.clear();
    mediaElementView->PopulateWith(element->question);
    BlingMaster::PlayParticle("BubblesStart", Host().Position());
    const bool isMultipleCorrect = element->CountCorrect() > 1;
    const float width = element->isImageAnswers ? imageAnswerWidth : maxAnswerWidth;
    bubblesSelectionView->Populate(InShownOrder(*element, element->answers), {},
                                   [=](SelectableBubblesMinimageAnswer& bubble, auto& answer) {
                                       bubble.SetMedia(answer->alternative);
                                       bubble.SetIsToggle(isMultipleCorrect);
                                       bubble.SetupBegin();
                                       bubble.Host().SetActive(true);
                                       // Setup measures the content, so it waits for the end of
                                       // the frame. OnPopulate has returned by then, which is why
                                       // width is captured by value.
                                       Execute::OnEndOfFrame(Bind(&bubble, [&bubble, width] { bubble.Setup(width); }));
                                   });
    if (element->answers.empty()) Progress(false); // nobody could end it
}

void BubblesMinigamePanel::OnAlternativeSelected(const Bubble& answer) {
    auto element = CurrentElement();
    if (!element) return Console::Error("Something is wrong!", this);
    PlaySound("bubbles_hitbubble");
    // IsOver goes by the length of this list, so the same bubble must not enter it twice.
    if (std::ranges::find(selectedAnswers, answer) == selectedAnswers.end()) selectedAnswers.push_back(answer);
    answer->Reveal();
    MinigameScorer::ScoreAndTrackAnswer(answer->Data()->isCorrect, element, answer->Data(),
                                        EventLocation::ScreenClick());
    answer->SetIsResponsive(false);
    // Scoring may have moved on to another element, whose end is not for this pop to decide. The
    // comparison comes first because IsOver dereferences the current element.
    if (CurrentElement() != element || !IsOver()) return;
    if (auto& label = bubblesSelectionView->NumberOfAnswersText()) label->Host().SetActive(false);
    bubblesSelectionView->SetResponsive(false);
    WhenContinued(continueButton, 2.5, [this] { Progress(false); });
}

void BubblesMinigamePanel::Progress(bool quit) {
    if (!CurrentElement()) return;
    ShowContinue(continueButton, false);
    // Worked out before the list is cleared, since it counts the bubbles in it.
    const float percent = GetCorrectPercent();
    selectedAnswers.clear();
    Finish(percent, quit);
}

int BubblesMinigamePanel::CountSelectedCorrect() const {
    return static_cast<int>(
        std::ranges::count_if(selectedAnswers, [](auto& bubble) { return bubble->Data()->isCorrect; }));
}

// Needs a current element. With 3 right answers and numCorrectRequired at 2, the round ends at the
// second right pop, or at the third pop of whatever kind. With numCorrectRequired at 0 only the
// number of pops decides.
bool BubblesMinigamePanel::IsOver() const {
    auto& element = *CurrentElement();
    return (element.numCorrectRequired > 0 && CountSelectedCorrect() == element.numCorrectRequired) ||
           static_cast<int>(selectedAnswers.size()) >= element.CountCorrect(); // where none is right, one pop is enough
}

float BubblesMinigamePanel::GetCorrectPercent() const {
    const int count = CurrentElement() ? CurrentElement()->CountCorrect() : 0;
    // Two right pops out of 3 right answers give about 66.7. An element without right answers
    // gives 0 instead of a division by zero.
    return count > 0 ? 100.0f * static_cast<float>(CountSelectedCorrect()) / static_cast<float>(count) : 0;
}

}
