#include "minigames/kinds/bubbles/BubblesMinigameElementControl.h"

#include "minigames/kinds/bubbles/BubbleImageAnswerButton.h"
#include "minigames/kinds/bubbles/BubbleTextAnswerButton.h"
#include "minigames/portrait/answers/RemainingAnswersIndicator.h"

namespace merivo::portrait {

void BubblesMinigameElementControl::Describe(TypeBuilder<BubblesMinigameElementControl>& type) {
    type.Field("bubbleAnswersButtonTemplate", &BubblesMinigameElementControl::bubbleTemplate)
        .Field("buttonsContainer", &BubblesMinigameElementControl::buttonsContainer)
        .Field("solutionParent", &BubblesMinigameElementControl::solutionParent)
        .Field("footerText", &BubblesMinigameElementControl::footerText)
        .Field("revealInterval", &BubblesMinigameElementControl::revealInterval)
        .Field("fullness", &BubblesMinigameElementControl::fullness)
        .Property("QuestionText", &BubblesMinigameElementControl::questionText)
        .Refers(&BubblesMinigameElementControl::element)
        .Refers(&BubblesMinigameElementControl::buttons)
        .Refers(&BubblesMinigameElementControl::activeBobble);
}

// The life of the page

void BubblesMinigameElementControl::OnMinigameSet() {
    element = MinigameAs<BubblesMinigameElement>();
    if (!element) return;
    questionText.Set(this, element->question.text.Value());
    InitializeAudio(element->question.audio);
    for (auto& answer : Randomized(Pruned(element->answers))) {
        auto bubble = Instantiate(bubbleTemplate, &buttonsContainer->Host());
        bubble->SetOwner(this);
        bubble->AnswerSelected().AddListener(Bind<&BubblesMinigameElementControl::OnAnswerSelected>(this));
        buttons.push_back(bubble);
        if (answer->isCorrect) OnBubbleMade(*bubble);
        bubble->SetQuestionAnswer(New<QuestionAnswer>(answer, answer->isCorrect));
    }
}

void BubblesMinigameElementControl::BeginShowMinigameInternal() {
    HideContinueButton();
    if (!element) return;
    if (NumberOfRequired() == 0) {
        for (auto& bubble : buttons) bubble->SetIsDisabled(true);
        return CompleteEmpty("no right answer");
    }
    footerText->Set(0, NumberOfRequired(), RemainingAnswersIndicator::HideRule::OneAnswerTotal);
}

void BubblesMinigameElementControl::EndShowMinigame() {
    QuestionPanel::EndShowMinigame();
    if (Has(GetTimeBonusConfig(), TimeBonusBehaviour::GameDelayedStart)) SetGameStartTimeToNow();
}

void BubblesMinigameElementControl::OnUnload() {
    for (auto& bubble : buttons)
        if (bubble) bubble->Unload();
}

std::string BubblesMinigameElementControl::GetWikiWords() const {
    std::string words = questionText;
    if (element)
        for (auto& answer : Pruned(element->answers)) words += " " + answer->alternative.text.Value();
    return words;
}

// The pool

void BubblesMinigameElementControl::Update() {
    // Not before the page has its size.
    if (!IsPanelActive()) return;
    const Vector2 room = buttonsContainer->Size();
    const Vector2 before = std::exchange(pool, room);
    if (before == Vector2()) SpreadBubbles();
    else if (before != room) KeepInside();
}

void BubblesMinigameElementControl::KeepInside() {
    for (auto& bubble : buttons) {
        auto& rect = *bubble->Host().Rect();
        const float radius = bubble->Diameter() * bubble->Host().LocalScale().x / 2;
        const Vector2 most = pool / 2 - Vector2{radius, radius}, place = rect.AnchoredPosition().Flat();
        auto inside = [](float value, float limit) {
            return std::clamp(value, -std::max(0.0f, limit), std::max(0.0f, limit));
        };
        rect.SetAnchoredPosition({inside(place.x, most.x), inside(place.y, most.y), 0});
    }
}

void BubblesMinigameElementControl::SpreadBubbles() {
    LayOut();
    const Vector2 room = pool;
    float area = 1, largest = 1;
    for (auto& bubble : buttons) {
        area += std::numbers::pi_v<float> / 4 * bubble->Diameter() * bubble->Diameter();
        largest = std::max(largest, bubble->Diameter());
    }
    const float scale =
        std::min({1.0f, std::sqrt(fullness * room.x * room.y / area), std::min(room.x, room.y) / largest});

    // Each in a field of its own, which none fills: they begin side by side, but not in rows.
    const int count = static_cast<int>(buttons.size());
    const int columns = std::max(1, static_cast<int>(std::lround(std::sqrt(count * room.x / std::max(room.y, 1.0f)))));
    const int rows = (count + columns - 1) / columns;
    for (int i = 0; i < count; i++) {
        const int row = i / columns, inRow = std::min(columns, count - row * columns);
        const Vector2 field{room.x / static_cast<float>(inRow), room.y / static_cast<float>(rows)};
        const Vector2 middle{(static_cast<float>(i % columns) + 0.5f) * field.x,
                             (static_cast<float>(row) + 0.5f) * field.y};
        const float size = buttons[i]->Diameter() * scale;
        auto stray = [&](float length) { return Random::Range(-0.5f, 0.5f) * std::max(0.0f, length - size); };
        buttons[i]->Appear(middle - room / 2 + Vector2{stray(field.x), stray(field.y)}, scale,
                           revealInterval * static_cast<float>(i));
    }
}

bool BubblesMinigameElementControl::Hold(const Ref<QuizBubblesButton>& bubble) {
    if (activeBobble || !IsPanelActive()) return false;
    activeBobble = bubble;
    return true;
}

// Answers

int BubblesMinigameElementControl::NumberOfRequired() const {
    return NumberOfCorrect() == 0 ? 0 : std::min(CountRequired(), static_cast<int>(buttons.size()));
}

int BubblesMinigameElementControl::NumberOfSelected() const {
    return static_cast<int>(std::ranges::count_if(buttons, &QuizBubblesButton::IsSelected));
}

void BubblesMinigameElementControl::OnAnswerSelected(const Ref<QuizButton>& button) {
    OnPopped(button->IsAnswerCorrect());
    ScoreAbove(*button, button->IsAnswerCorrect(), button->Answer()->CompetenceAnswer());
    const int required = NumberOfRequired(), selected = NumberOfSelected();
    footerText->Set(selected, required, RemainingAnswersIndicator::HideRule::OneAnswerTotal);
    if (selected < required) return;
    footerText->Clear();
    for (auto& bubble : buttons) bubble->ShowCorrectHint();
    const auto correct =
        std::ranges::count_if(buttons, [](auto& bubble) { return bubble->IsSelected() && bubble->IsAnswerCorrect(); });
    Complete(Util::Percent(static_cast<int>(correct), required));
}

// Words

void BubblesTextMinigameElementControl::Describe(TypeBuilder<BubblesTextMinigameElementControl>& type) {
    type.Field("solutionTemplate", &BubblesTextMinigameElementControl::solutionTemplate);
}

int BubblesTextMinigameElementControl::CountRequired() const {
    return element->numCorrectRequired > 0 ? element->numCorrectRequired : NumberOfCorrect();
}

void BubblesTextMinigameElementControl::OnMinigameSet() {
    BubblesMinigameElementControl::OnMinigameSet();
    for (int i = 0; element && i < NumberOfRequired(); i++) Instantiate(solutionTemplate, solutionParent.Get());
}

void BubblesTextMinigameElementControl::LayOut() {
    for (auto& bubble : Buttons()) As<BubbleTextAnswerButton>(bubble)->LayOutText();
}

void BubblesTextMinigameElementControl::OnPopped(bool isCorrect) {
    for (auto& marker : solutionParent->FindAllBelow<BubblesTextSolutionMarker>())
        if (!marker->IsResolved()) return marker->Set(isCorrect);
}

// Pictures

void BubblesImageMinigameElementControl::Describe(TypeBuilder<BubblesImageMinigameElementControl>& type) {
    type.Field("solutionTemplate", &BubblesImageMinigameElementControl::solutionTemplate);
}

void BubblesImageMinigameElementControl::OnBubbleMade(QuizBubblesButton& bubble) {
    dynamic_cast<BubbleImageAnswerButton&>(bubble).SetMarker(Instantiate(solutionTemplate, solutionParent.Get()));
}

}
