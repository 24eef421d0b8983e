#pragma once

#include "engine/ui/Button.h"
#include "minigames/framework/content/MinigameElements.h"
#include "minigames/portrait/blanks/BlanksMinigameElementControl.h"
#include "minigames/portrait/host/VerticalMinigameHandlerPanel.h"
#include "minigames/portrait/toolkit/QuizButton.h"

namespace merivo::portrait {

/// Plays quiz pages as learners do, whole scenarios among them: the next step to the best result, or to the worst. The
/// hand is a fixture with `Tap(component)`, `TapAt(place)` and `Drag(component, component)`. A new kind of page adds a
/// branch to `AnswerPage`, unless its answers are `QuizButton`s that are only tapped.
template <class Hand>
class PageFinger {
public:
    PageFinger(Hand& hand, bool answersWell) : hand(hand), answersWell(answersWell) {}

    /// False when there was nothing to do yet.
    bool Play(const VerticalMinigameHandlerPanel& host) {
        auto page = host.CurrentQuestionPanel();
        if (!page || !page->IsShown()) return false;
        if (AnswerPage(*page)) return true;
        if (host.IsContinueButtonEnabled()) hand.Tap(Ref<Component>(host.Host().Find("Foot/Next")->Rect()));
        return host.IsContinueButtonEnabled();
    }

private:
    /// False when the page has no more to answer.
    bool AnswerPage(QuestionPanel& page) {
        if (auto statement = As<TrueFalseMinigameElement>(page.Minigame()))
            return Press(page, statement->answer == answersWell ? "Answers/True" : "Answers/False");
        if (auto* blanks = dynamic_cast<BlanksMinigameElementControl*>(&page)) return FillBlank(*blanks);
        for (auto& answer : page.Host().template FindAllBelow<QuizButton>())
            if (!answer->IsSelected() && !answer->IsDisabled() && answer->IsAnswerCorrect() == answersWell) {
                hand.Tap(Ref<Component>(answer->Host().Rect()));
                return true;
            }
        return false;
    }

    bool FillBlank(BlanksMinigameElementControl& page) {
        if (page.CurrentGameState() != BlanksMinigameElementControl::GameState::Started) return false;
        for (auto& blank : page.Placeholders())
            for (auto& word : page.Buttons())
                if (!blank->DelegatedButton() && !word->CurrentPlaceholder() &&
                    (word->Word() == blank->CorrectWord()) == answersWell) {
                    hand.Drag(Ref<Component>(word), Ref<Component>(blank));
                    return true;
                }
        return false;
    }

    bool Press(QuestionPanel& page, std::string_view path) {
        auto button = page.Host().Find(path)->template GetComponent<Button>();
        if (!button->TakesInput()) return false;
        hand.Tap(Ref<Component>(button));
        return true;
    }

    Hand& hand;
    bool answersWell;
};

}
