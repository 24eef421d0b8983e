/*
 * Runs a page of floating answers from its content to its score. OnMinigameSet makes the bubbles,
 * Update fits them into the pool once it has a size, and a popped bubble comes back through
 * OnAnswerSelected, which counts, reveals the rest at the last one and lets OnPopped score and
 * complete. The page for words keeps its bubbles below the screen until their texts are laid out
 * and a reading time has passed; the page for pictures asks for as many pops as there are right
 * answers. Bubbles that have burst keep their place in the list.
 */
#include "minigames/kinds/bubbles/BubblesMinigameElementControl.h"

#include "engine/math/Random.h"
#include "engine/ui/RichTextUi.h"
#include "engine/ui/Touchable.h"
#include "foundation/execution/Execute.h"
#include "minigames/kinds/bubbles/BubbleImageAnswerButton.h"
#include "minigames/kinds/bubbles/BubbleTextAnswerButton.h"
#include "minigames/portrait/answers/RemainingAnswersIndicator.h"
#include "ui/feedback/PunchTween.h"

namespace merivo::portrait {

void BubblesMinigameElementControl::Describe(TypeBuilder<BubblesMinigameElementControl>& type) {
    type.Field("bubbleAnswersButtonTemplate", &BubblesMinigameElementControl::bubbleTemplate)
        .Field("buttonsContainer", &BubblesMinigameElementControl::buttonsContainer)
        .Field("footerText", &BubblesMinigameElementControl::footerText)
        .Field("revealInterval", &BubblesMinigameElementControl::revealInterval)
        .Field("fullness", &BubblesMinigameElementControl::fullness)
        .Property("QuestionText", &BubblesMinigameElementControl::questionText)
        .Property("Image", &BubblesMinigameElementControl::image)
        .Refers(&BubblesMinigameElementControl::solutionParent)
        .Refers(&BubblesMinigameElementControl::spawnPoint)
        .Refers(&BubblesMinigameElementControl::element)
        .Refers(&BubblesMinigameElementControl::buttons)
        .Refers(&BubblesMinigameElementControl::alternatives)
        .Refers(&BubblesMinigameElementControl::activeBobble);
}

// The life of the page

void BubblesMinigameElementControl::OnMinigameSet() {
    constexpr int farthest = 200; // from the middle; from there they drive each other apart
    element = MinigameAs<BubblesMinigameElement>(
        "Unable to parse the Element from a Minigame to an "
        "BubblesTextMinigameElement");
    if (!element) return;
    questionText.Set(this, element->question.text.Value());
    InitializeAudio(element->question.audio);
    Util::DeleteChildren(buttonsContainer->Host(), false);
    buttons.clear();
    // Shuffled once and kept, because GetAnsweredAlternatives looks an answer up by the index of
    // its button.
    alternatives = Randomized(Pruned(element->answers));
    for (auto& answer : alternatives) {
        auto bubble = buttons.emplace_back(Instantiate(bubbleTemplate, &buttonsContainer->Host()));
        // The owner comes before the answer, so that the bubble can find its page while it takes
        // the answer in.
        bubble->SetOwner(this);
        bubble->AnswerSelected().AddListener(Bind<&BubblesMinigameElementControl::OnAnswerSelected>(this));
        bubble->SetQuestionAnswer(New<QuestionAnswer>(answer, answer->isCorrect));
        auto any = [] { return static_cast<float>(Random::Range(-farthest, farthest)); };
        bubble->Host().Rect()->SetAnchoredPosition(Vector3(spawnPoint->Rect().Center() + Vector2{any(), any()}));
    }
}

void BubblesMinigameElementControl::BeginShowMinigameInternal() {
    if (buttons.empty()) return CompleteEmpty("no answers");
    if (NumberOfCorrect() == 0) Console::Warning("There is no right answer in " + element->Whereabouts(), this);
    const int required = CountRequired();
    if (required == 1) footerText->Clear();
    else footerText->Set(0, required, RemainingAnswersIndicator::HideRule::OneAnswerTotal);
    HideContinueButton();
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
    if (!IsPanelActive() || buttonsContainer->Size() == poolSize) return;
    // An old size of zero marks the first fit; a later resize fits the bubbles again without
    // making them appear anew. With a revealInterval of 0.05 the fourth bubble gets a delay of
    // 0.15.
    const bool isFirst = std::exchange(poolSize, buttonsContainer->Size()) == Vector2();
    FitBubbles();
    for (size_t i = 0; isFirst && i < buttons.size(); i++) buttons[i]->Appear(revealInterval * static_cast<float>(i));
}

void BubblesMinigameElementControl::FitBubbles() {
    const Vector2 pool = poolSize;
    if (pool == Vector2()) return;
    // Starting at 1 keeps the divisions below from zero when no bubble is left.
    float area = 1, largest = 1;
    for (auto& bubble : buttons) {
        if (!bubble) continue; // it has burst
        area += std::numbers::pi_v<float> / 4 * bubble->Diameter() * bubble->Diameter();
        largest = std::max(largest, bubble->Diameter());
    }
    // The smallest of three limits: no enlarging, at most the fullness share of the pool by area,
    // and the largest bubble no wider than the shorter side. Four bubbles of 400 in a pool of 1000
    // by 800 with a fullness of 0.5 give sqrt(400000 / 502656), about 0.89.
    const float scale =
        std::min({1.0f, std::sqrt(fullness * pool.x * pool.y / area), std::min(pool.x, pool.y) / largest});
    for (auto& bubble : buttons) {
        if (!bubble) continue;
        bubble->SetRestScale(scale);
        const float radius = bubble->Diameter() * scale / 2;
        const Vector2 most = pool / 2 - Vector2{radius, radius};
        auto inside = [](float value, float limit) {
            // A bubble as wide as the pool leaves a limit of 0 or, by rounding, just under it;
            // raised to 0, the range stays valid for clamp and the bubble sits in the middle.
            return std::clamp(value, -std::max(0.0f, limit), std::max(0.0f, limit));
        };
        auto& rect = *bubble->Host().Rect();
        const Vector2 place = rect.AnchoredPosition().Flat();
        rect.SetAnchoredPosition({inside(place.x, most.x), inside(place.y, most.y), 0});
    }
}

// Answers

int BubblesMinigameElementControl::NumberOfSelected() const {
    return static_cast<int>(std::ranges::count_if(buttons, &QuizBubblesButton::IsSelected));
}

void BubblesMinigameElementControl::OnAnswerSelected(const Ref<QuizButton>& button) {
    button->ShowFeedback();
    // With one or none required, the first pop is the last and the footer is left alone. With
    // three required, the count has to reach three.
    bool isLast = NumberOfRequired() < 2;
    if (!isLast) {
        footerText->Set(NumberOfSelected(), NumberOfRequired(), RemainingAnswersIndicator::HideRule::OneAnswerTotal);
        HideContinueButton();
        isLast = NumberOfSelected() >= NumberOfRequired();
    }
    if (isLast) ShowCorrectHintAll();
    OnPopped(*button, isLast);
}

std::vector<Ref<MultipleChoiceAnswer>> BubblesMinigameElementControl::GetAnsweredAlternatives() const {
    std::vector<Ref<MultipleChoiceAnswer>> answered;
    for (size_t i = 0; i < buttons.size(); i++)
        if (buttons[i]->IsSelected()) answered.push_back(alternatives[i]);
    return answered;
}

float BubblesMinigameElementControl::GetCorrectPercent() const {
    // Wrong pops use up required answers: two right and one wrong with three required give 2 out
    // of 3. The max keeps the total above zero.
    return Util::Percent(merivo::CountCorrect(GetAnsweredAlternatives()), std::max(1, CountRequired()));
}

void BubblesMinigameElementControl::ShowCorrectHintAll() {
    for (auto& bubble : buttons) {
        bubble->ShowCorrectHint();
        if (!bubble->IsSelected()) bubble->SetIsDisabled(true);
    }
}

// Words

void BubblesTextMinigameElementControl::Describe(TypeBuilder<BubblesTextMinigameElementControl>& type) {
    type.Field("playAreaRectTransform", &BubblesTextMinigameElementControl::spawnPoint)
        .Field("solutionParent", &BubblesTextMinigameElementControl::solutionParent)
        .Field("solutionTemplate", &BubblesTextMinigameElementControl::solutionTemplate)
        .Field("positiveTextParent", &BubblesTextMinigameElementControl::positiveTextParent)
        .Field("positiveTextTemplate", &BubblesTextMinigameElementControl::positiveTextTemplate)
        .Field("revealDuration", &BubblesTextMinigameElementControl::revealDuration)
        .Field("minIntroDuration", &BubblesTextMinigameElementControl::minIntroDuration)
        .Refers(&BubblesTextMinigameElementControl::onPopulateTextCompleted);
}

int BubblesTextMinigameElementControl::CountRequired() const {
    if (!element) return 0;
    // Some content asks for more than there are.
    const int wanted = element->numCorrectRequired != 0 ? element->numCorrectRequired : NumberOfCorrect();
    // A wish for five among three bubbles gives 3; more would leave the page waiting for pops that
    // cannot come.
    return std::min(wanted, static_cast<int>(Buttons().size()));
}

void BubblesTextMinigameElementControl::OnMinigameSet() {
    // The base must come first: the number of markers is capped by the bubbles it has made.
    BubblesMinigameElementControl::OnMinigameSet();
    if (element) CreateSolutionMarkers(NumberOfRequired());
}

void BubblesTextMinigameElementControl::BeginShowMinigameInternal() {
    BubblesMinigameElementControl::BeginShowMinigameInternal();
    // The page reaches far below the screen, and so do the bubbles.
    auto& page = *Host().Rect();
    // With a height of 800 the lower edge goes to -1600; ScaleTextContainerToFitTopBar brings it
    // back to 0.
    page.SetOffsetMin({0, -2 * page.Size().y});
    Touchable::SetAllEnabled(Host(), false); // keys would find them there
    // The texts may be ready after the page was left, so it is brought up only while still active.
    PopulateText(Bind(this, [this] {
        if (IsPanelActive()) ScaleTextContainerToFitTopBar();
    }));
}

void BubblesTextMinigameElementControl::PopulateText(Action<> onComplete) {
    onPopulateTextCompleted = std::move(onComplete);
    // One for the timer, and one more for each bubble below: with four bubbles the fifth call of
    // PopulateTextCompleted runs onComplete, whichever comes last. Without bubbles the timer alone
    // decides.
    populateTextCounter = 1;
    Execute::Delayed(minIntroDuration, Bind<&BubblesTextMinigameElementControl::PopulateTextCompleted>(this));
    for (auto& bubble : Buttons()) {
        populateTextCounter++;
        As<BubbleTextAnswerButton>(bubble)->LayOutText(Bind(this, [this] {
            // A laid out text changes the size of its bubble, so the pool must be fitted again.
            FitBubbles();
            PopulateTextCompleted();
        }));
    }
}

void BubblesTextMinigameElementControl::PopulateTextCompleted() {
    if (--populateTextCounter <= 0) onPopulateTextCompleted();
}

void BubblesTextMinigameElementControl::ScaleTextContainerToFitTopBar() {
    // The clock starts here, so waiting for the texts and reading the question cost no time.
    SetGameStartTimeToNow();
    Touchable::SetAllEnabled(Host(), true);
    Tweens::To(Host().Rect(), &UiRect::OffsetMin, &UiRect::SetOffsetMin, {}, revealDuration);
}

void BubblesTextMinigameElementControl::AddPositiveText(const std::string& text) {
    auto found = Instantiate(positiveTextTemplate, positiveTextParent.Get());
    found->FindBelow<RichTextUi>()->SetText(text);
    found->FindBelow<PunchTweenBehaviour>()->Play();
}

void BubblesTextMinigameElementControl::CreateSolutionMarkers(int amount) {
    for (int i = 0; i < amount; i++) Instantiate(solutionTemplate, solutionParent.Get());
}

Ref<BubblesTextSolutionMarker> BubblesTextMinigameElementControl::GetNextSolutionMarker() const {
    for (auto& marker : solutionParent->FindAllBelow<BubblesTextSolutionMarker>())
        if (!marker->IsResolved()) return marker;
    return {};
}

void BubblesTextMinigameElementControl::SetNextSolutionMarkers(bool isCorrect) {
    // Takes the next free marker, whichever bubble was popped: a right one and then a wrong one
    // set two markers in that order.
    if (auto marker = GetNextSolutionMarker()) marker->Set(isCorrect);
    else Console::Error("No valid solution markers found", this);
}

void BubblesTextMinigameElementControl::OnAnswerSelected(const Ref<QuizButton>& button) {
    // The marker is set before the base runs, as that may complete the page within OnPopped.
    SetNextSolutionMarkers(button->IsAnswerCorrect());
    BubblesMinigameElementControl::OnAnswerSelected(button);
}

void BubblesTextMinigameElementControl::OnPopped(const QuizButton& bubble, bool isLast) {
    // Completes before it scores, the reverse of the picture page, so moving both into the base
    // would change one of them.
    if (isLast) Complete(GetCorrectPercent());
    ScoreAbove(bubble, bubble.IsAnswerCorrect(), bubble.Answer()->CompetenceAnswer());
}

// Pictures

void BubblesImageMinigameElementControl::Describe(TypeBuilder<BubblesImageMinigameElementControl>& type) {
    type.Field("spawnPoint", &BubblesImageMinigameElementControl::spawnPoint)
        .Field("solutionMarkersParent", &BubblesImageMinigameElementControl::solutionParent);
}

void BubblesImageMinigameElementControl::OnMinigameSet() {
    // Emptied before the base makes bubbles, as clearing afterwards would also take away what they
    // put there.
    Util::DeleteChildren(*solutionParent, false);
    BubblesMinigameElementControl::OnMinigameSet();
}

// Leaves numCorrectRequired aside as GetNumAnswers of the element does, which keeps the page and
// the full score in step: four right answers mean four pops, even where the element asks for two.
int BubblesImageMinigameElementControl::NumberOfRequired() const {
    Console::Warning("Bypassing proper num required check. Fixing this will alter scores.");
    return NumberOfCorrect();
}

void BubblesImageMinigameElementControl::OnPopped(const QuizButton& bubble, bool isLast) {
    ScoreAbove(bubble, bubble.IsAnswerCorrect(), bubble.Answer()->CompetenceAnswer());
    if (isLast) Complete(GetCorrectPercent());
}

}
