/*
 * Runs the sorting game: it deals cards one at a time, judges each by the side where it is let go,
 * and completes when none is left. OnMinigameSet shuffles the answers, and the release of the
 * start card on a side begins the dealing. From then on, Update counts down to the next card,
 * while the cards report back through OnButtonReleased and OnButtonReachedDestination. Both of
 * these lead to Decide, which keeps the score and the number of cards left. Update also lights the
 * side that lies under a held card.
 */
#include "minigames/kinds/swipe/QuickSwipeElementControl.h"

#include <tuple>

#include "engine/drawing/Screen.h"
#include "engine/time/Clock.h"
#include "engine/ui/CanvasGroup.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Rects.h"
#include "gui/panels/TwoStatePanel.h"
#include "minigames/framework/landscape/MediaElementView.h"
#include "minigames/kinds/swipe/QuickSwipeButton.h"
#include "minigames/portrait/answers/AnswerLook.h"
#include "minigames/portrait/pages/MediaPanel.h"
#include "ui/components/GraphicTweens.h"
#include "world/audio/AudioManager.h"

namespace merivo::portrait {

void QuickSwipeElementControl::Describe(TypeBuilder<QuickSwipeElementControl>& type) {
    using Self = QuickSwipeElementControl;
    type.Needs<UiRect>()
        .Field("centerContainerPanel", &Self::centerContainerPanel)
        .Field("tutorialFadePanel", &Self::tutorialFadePanel)
        .Field("startButton", &Self::startButton)
        .Field("buttonsContainer", &Self::buttonsContainer)
        .Field("spawnPoint", &Self::spawnPoint)
        .Field("inPlayPoint", &Self::inPlayPoint)
        .Field("destination", &Self::destination)
        .Field("textButtonTemplate", &Self::textButtonTemplate)
        .Field("imageButtonTemplate", &Self::imageButtonTemplate)
        .Field("positiveParticleSystem", &Self::positiveParticleSystem)
        .Field("leftCanvasGroup", &Self::leftCanvasGroup)
        .Field("rightCanvasGroup", &Self::rightCanvasGroup)
        .Field("leftImage", &Self::leftImage)
        .Field("rightImage", &Self::rightImage)
        .Property("QuestionText", &Self::questionText)
        .Property("IsOver", &Self::isOver)
        .Property("LeftText", &Self::leftText)
        .Property("RightText", &Self::rightText)
        .Property("ShowLeftText", &Self::showLeftText)
        .Property("ShowRightText", &Self::showRightText)
        .Refers(&Self::element)
        .Refers(&Self::answers)
        .Refers(&Self::buttons)
        .Refers(&Self::leftFadeTween)
        .Refers(&Self::rightFadeTween);
}

// The element

void QuickSwipeElementControl::OnMinigameSet() {
    element = MinigameAs<SwipeMinigameElement>("Unable to parse the Minigame to an QuickSwipeMinigameElement");
    if (!element) return;
    mode = element->isImageAnswers ? Modes::Image : Modes::Text;
    // Some content leaves the times out.
    if (element->travelDuration > 0) travelDuration = element->travelDuration;
    if (element->interval > 0) spawnInterval = element->interval;
    leftText.Set(this, element->left.hint.text.Value());
    rightText.Set(this, element->right.hint.text.Value());
    showLeftText.Set(this, !leftText.Value().empty());
    showRightText.Set(this, !rightText.Value().empty());
    leftImage->SetMediaElement(element->left.hint);
    rightImage->SetMediaElement(element->right.hint);
    questionText.Set(this, element->question.Value());
    Util::DeleteChildren(*buttonsContainer, false);
    const auto all = element->GetRandomizedAnswers();
    answers = Pruned(all);
    if (answers.size() < all.size()) Console::Error("Missing answer", this);
    // Only the answers that are there count, both for the end of the game and for the percentage.
    // Of 5 answers with one missing, this is 4.
    numCards = static_cast<int>(answers.size());
}

// With pictures as answers, the words are those of the question alone.
std::string QuickSwipeElementControl::GetWikiWords() const {
    std::string words = questionText;
    if (element && mode == Modes::Text)
        for (auto* bucket : {&element->left, &element->right})
            for (auto& answer : bucket->answers)
                if (answer) words += " " + answer->alternative.text.Value();
    return words;
}

void QuickSwipeElementControl::BeginShowMinigameInternal() {
    HideContinueButton();
    startButton->SetOwner(this);
    // Without cards Decide would never run, and nothing else here completes the game once it has
    // begun.
    if (numCards == 0) {
        centerContainerPanel->Hide(Transition::Instant());
        tutorialFadePanel->Hide(Transition::Instant());
        isOver.Set(this, true);
        return CompleteEmpty("no cards");
    }
    for (auto& panel : {centerContainerPanel, tutorialFadePanel})
        if (!panel->IsShownOrInShowTransision()) panel->Show();
    TweenAlpha(centerContainerPanel->Host().GetOrAddComponent<CanvasGroup>(), 1,
               centerContainerPanel->TransitionDuration());
}

// The cards

void QuickSwipeElementControl::StartSpawning() {
    constexpr double toLookUp = 0.4;
    hasStarted = true;
    alternativesLeft = numCards;
    tutorialFadePanel->Hide();
    // The first card waits until the panel is hidden and 0.4 seconds more have passed. The start
    // time is set just before it, because CountDown does nothing without one.
    centerContainerPanel->HideP().Then(this, [this] {
        Execute::Delayed(toLookUp, Bind(this, [this] {
                             SetGameStartTimeToNow();
                             CreateAnswer();
                         }));
    });
}

void QuickSwipeElementControl::CreateAnswer() {
    // untilNextCard stays as it is here, so while the page is inactive CountDown tries again in
    // the next frame.
    if (answers.empty() || !IsPanelActive()) return;
    auto answer = answers.front();
    answers.erase(answers.begin());
    auto object = Instantiate(mode == Modes::Image ? imageButtonTemplate : textButtonTemplate, buttonsContainer.Get());
    object->SetSiblingIndex(0);
    auto card = object->GetComponent<IQuickSwipeButton>();
    card->SetQuestionAnswer(New<QuestionAnswer>(answer));
    card->SetOwner(this);
    // The card has to stand at the spawn point first, because its way begins wherever its host is.
    card->SetPosition(spawnPoint->Position().Flat());
    card->SetDestination(inPlayPoint->Position().Flat(), destination->Position().Flat());
    buttons.push_back(card);
    untilNextCard = spawnInterval;
}

// While the page is covered, the cards stand still and the timer keeps its value. If 1.2 seconds
// were left when something came over the page, 1.2 are left when it goes. The cards are told in
// each frame, so they go on by themselves afterwards.
void QuickSwipeElementControl::CountDown() {
    const bool isCovered = IsCovered(*Host().Rect());
    for (auto& card : buttons)
        if (auto travelling = As<QuickSwipeCard>(card)) travelling->SetWaiting(isCovered);
    if (isCovered || !GameStartTime()) return;
    untilNextCard -= Clock::DeltaTime();
    if (untilNextCard <= 0) CreateAnswer();
}

// Two cards can be held at once by different fingers, so the common pointer is asked only when the
// card has no finger of its own.
static float WhereHeld(const Ref<IQuickSwipeButton>& card) {
    auto own = As<QuickSwipeCard>(card);
    return own && own->Finger() ? own->Finger()->position.x : Input::PointerPosition().x;
}

// On a screen 1000 wide, 600 is on the right, 400 on the left and 500 on neither side. The start
// card begins the game on either side and otherwise stays. Another card is judged by its side, and
// if it is dropped in the middle before its way has ended, it simply travels on.
void QuickSwipeElementControl::OnButtonReleased(const Ref<IQuickSwipeButton>& card) {
    const float x = WhereHeld(card);
    const bool isRight = RightAmount(x) > 0, isOnASide = isRight || LeftAmount(x) > 0;
    if (card == startButton) {
        if (!isOnASide) return;
        StartSpawning();
        card->Resolve();
        Instantiate(positiveParticleSystem, &Host())->SetPosition(card->Overlay()->Position());
        AudioManager::Instance()->PlayClipByName("Correct");
    } else if (isOnASide) {
        // A left card that is dropped on the left compares false with false, which is correct.
        const bool isCorrect = isRight == element->IsRight(card->Answer()->CompetenceAnswer());
        if (auto look = LookOfSide(isRight)) look->MarkBriefly(isCorrect);
        if (!isCorrect) ShowWhereItBelongs(card);
        Decide(card, isCorrect);
    } else if (card->DestinationReached()) {
        // Its way ended while it was held, and that is not reported again, so the release has to
        // decide it.
        Miss(card);
    }
}

Ref<AnswerLook> QuickSwipeElementControl::LookOfSide(bool isRight) const {
    return (isRight ? rightCanvasGroup : leftCanvasGroup)->Host().FindAbove<AnswerLook>();
}

Ref<SceneObject> QuickSwipeElementControl::FindCarried(const Ref<SceneObject>&) {
    if (!IsPanelActive()) return {};
    if (!hasStarted) return &startButton->Host();
    // New cards are added at the back, so the front one is the oldest that is still undecided.
    return buttons.empty() ? nullptr : &As<Component>(buttons.front())->Host();
}

std::vector<Vector2> QuickSwipeElementControl::PlacesFor(const Ref<SceneObject>& carried) {
    const float y = carried->Position().y;
    std::vector<Vector2> places;
    // On a screen 1000 wide these are 200, 500 and 800: the left side, the band in the middle and
    // the right side.
    for (float share : {0.2f, 0.5f, 0.8f}) places.push_back({Screen::Size().x * share, y});
    return places;
}

void QuickSwipeElementControl::OnButtonReachedDestination(const Ref<IQuickSwipeButton>& card) {
    // A held card can still be sorted, so OnButtonReleased judges it when the finger lets go.
    if (!card->IsFollowingInput()) Miss(card);
}

void QuickSwipeElementControl::Miss(const Ref<IQuickSwipeButton>& card) {
    ShowWhereItBelongs(card);
    Decide(card, false);
}

// Puts the card's answer into the view of the side where it belongs and shows that side as missed
// for 1.6 seconds. This needs the card's answer, so it runs before Decide resolves the card. A
// side without a look is passed over.
void QuickSwipeElementControl::ShowWhereItBelongs(const Ref<IQuickSwipeButton>& card) {
    constexpr double toRead = 1.6;
    auto look = LookOfSide(element->IsRight(card->Answer()->CompetenceAnswer()));
    if (!look) return;
    if (auto view = look->Host().FindBelow<MediaElementView>(Inactive::Include))
        view->Populate(card->Answer()->Alternative());
    look->ShowMissedBriefly(toRead);
}

void QuickSwipeElementControl::Decide(const Ref<IQuickSwipeButton>& card, bool isCorrect) {
    // A card counts once. One that is decided already is no longer in the list, so a second call
    // ends here, before it can change the score or the number of cards left.
    if (std::erase(buttons, card) == 0) return;
    const Vector3 place = card->Overlay()->Position();
    if (isCorrect) {
        numCorrect++;
        Instantiate(positiveParticleSystem, &Host())->SetPosition(place);
    }
    card->Resolve();
    alternativesLeft--;
    Score(isCorrect, EventLocation::Screen(place.Flat()), card->Answer()->CompetenceAnswer());
    if (alternativesLeft == 0) {
        isOver.Set(this, true);
        Touchable::SetAllEnabled(Host(), false);
        Complete(Util::Percent(numCorrect, numCards));
    } else if (buttonsContainer->Children().size() <= 1) {
        // The card just resolved remains a child until its face has shrunk, so it is the one child
        // that may be left. With no answers to come, this call does nothing.
        CreateAnswer(); // nobody waits for a card: there is only the one that falls away
    }
}

// The sides

bool QuickSwipeElementControl::ItemSelected() const {
    return itemSelected || (startButton && startButton->IsFollowingInput()) ||
           std::ranges::any_of(buttons, [](auto& card) { return card->IsFollowingInput(); });
}

float QuickSwipeElementControl::ScreenDividerPosition() { return Screen::Size().x / 2; }
float QuickSwipeElementControl::ShareOfWidth(float x) { return x / ScreenDividerPosition() - 1; }

float QuickSwipeElementControl::RightAmount(float x) {
    const float start = ScreenDividerPosition() + Deadzone;
    // On a screen 1000 wide the side begins at 550, so 775 is halfway to the edge: 0.5 plus 0.4
    // gives 0.9. At the edge it is 1.4, which HandleVisuals cuts to 1.
    return x > start ? Util::Normalize(x, start, Screen::Size().x) + AlphaPadding : 0;
}

float QuickSwipeElementControl::LeftAmount(float x) {
    const float start = ScreenDividerPosition() - Deadzone;
    // The mirror image of the right side: on the same screen, 225 gives 0.9 too.
    return x < start ? 1 - Util::Normalize(x, 0, start) + AlphaPadding : 0;
}

void QuickSwipeElementControl::Update() {
    CountDown();
    HandleVisuals();
}

// Three cases: a side with a held card over it brightens and the other is left alone; a card held
// in the middle lets both sides sink step by step; with nothing held, tweens take both back to
// MinAlpha. Two cards held over different sides light both in the same frame.
void QuickSwipeElementControl::HandleVisuals() {
    static constexpr float share = 0.2f;
    auto light = [](const Ref<CanvasGroup>& side, float amount) {
        // Each frame covers a fifth of what is left: from 0.4 toward 0.9, the first step gives
        // 0.5.
        side->SetAlpha(Lerp(side->Alpha(), std::clamp(amount, MinAlpha, 1.0f), share));
    };
    const bool isHeld = ItemSelected();
    bool isOverASide = false;
    auto lightBelow = [&](float x) {
        if (const float right = RightAmount(x); right > 0) light(rightCanvasGroup, right);
        else if (const float left = LeftAmount(x); left > 0) light(leftCanvasGroup, left);
        else return;
        isOverASide = true;
    };
    if (itemSelected) lightBelow(Input::PointerPosition().x);
    if (startButton && startButton->IsFollowingInput()) lightBelow(WhereHeld(startButton));
    for (auto& card : buttons)
        if (card->IsFollowingInput()) lightBelow(WhereHeld(card));
    if (isOverASide) return;
    // New fades start below in each frame without a held card, so the earlier ones have to stop
    // first, or they would pile up on the same side.
    if (!isHeld) KillFades();
    for (auto& [side, fade] : {std::tie(leftCanvasGroup, leftFadeTween), std::tie(rightCanvasGroup, rightFadeTween)}) {
        // An amount of 0 is raised to MinAlpha, so the side never goes dark altogether.
        if (isHeld) light(side, 0);
        else fade = TweenAlpha(side, MinAlpha, SelectAnimationDuration);
    }
}

void QuickSwipeElementControl::KillFades() {
    for (auto* fade : {&leftFadeTween, &rightFadeTween})
        if (auto running = std::exchange(*fade, nullptr)) running->Kill();
}

}
