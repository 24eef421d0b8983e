/*
 * Runs a question whose answer is the picture that rests in the middle of a carousel when the
 * learner presses the button. OnMinigameSet shuffles the answers and starts to load their
 * pictures; BeginShowMinigameInternal waits for these before Begin offers the button and starts
 * the game time. Continue then scores the selected picture. Its index is used as a position in
 * answers, so the sprites have to be handed over in exactly that order.
 */
#include "minigames/kinds/carousel/ImageCarouselMinigameElementControl.h"

#include "engine/drawing/Sprite.h"
#include "engine/input/Focus.h"
#include "engine/time/Clock.h"
#include "engine/ui/Selectable.h"
#include "foundation/execution/Execute.h"
#include "minigames/kinds/carousel/ImageCarousel.h"
#include "minigames/portrait/answers/QuestionAnswer.h"
#include "minigames/portrait/pages/MediaPanel.h"
#include "services/content/VersionedResources.h"
#include "services/texts/Texts.h"

namespace merivo::portrait {

void ImageCarouselMinigameElementControl::Describe(TypeBuilder<ImageCarouselMinigameElementControl>& type) {
    type.Field("mediaPanel", &ImageCarouselMinigameElementControl::mediaPanel)
        .Field("imageCarousel", &ImageCarouselMinigameElementControl::imageCarousel)
        .Field("questionLayoutElement", &ImageCarouselMinigameElementControl::questionLayoutElement)
        .Property("QuestionText", &ImageCarouselMinigameElementControl::questionText)
        .Refers(&ImageCarouselMinigameElementControl::answers)
        .Refers(&ImageCarouselMinigameElementControl::element);
}

void ImageCarouselMinigameElementControl::OnMinigameSet() {
    element = MinigameAs<ImageCarouselMinigameElement>();
    if (!element) return;
    questionText.Set(this, element->question.text.Value());
    ShowMedia(element->question, mediaPanel, questionLayoutElement);
    answers.clear();
    for (auto& answer : Randomized(Pruned(element->answers)))
        answers.push_back(New<QuestionAnswer>(answer, answer->isCorrect));
    LoadPictures();
}

void ImageCarouselMinigameElementControl::LoadPictures() {
    std::vector<Promise<Ref<Sprite>>> pictures;
    // A picture that fails to load is replaced by a white one. Otherwise one failure would fail
    // the whole set, and sprite i would no longer stand for answers[i].
    for (auto& answer : answers)
        pictures.push_back(VersionedSprite::Get(answer->Alternative().image).Catch([](const std::exception_ptr&) {
            auto white = Texture::White();
            return New<Sprite>(white, Rect{0, 0, white->Size().x, white->Size().y}, Vector2{0.5f, 0.5f});
        }));
    // The flag is set after the carousel has placed the pictures, and also when that failed, so
    // the wait before Begin ends either way.
    Promises::All(pictures)
        .Then(this, [this](const std::vector<Ref<Sprite>>& sprites) { return imageCarousel->SetSprites(sprites); })
        .Finally(this, [this] { spritesReady = true; })
        .MarkHandled();
}

void ImageCarouselMinigameElementControl::BeginShowMinigameInternal() {
    constexpr double longest = 5;
    if (answers.empty()) {
        // Without answers there is nothing to score: the next Continue has to go straight to the
        // base class.
        hasAnswered = true;
        return CompleteEmpty("no answers");
    }
    HideContinueButton();
    const double end = Clock::Time() + longest;
    // Held by the wait: a page that is destroyed meanwhile still has that to say.
    const Ref<ImageCarouselMinigameElementControl> self(this);
    // After five seconds the page starts even without pictures. Continue can deal with that case.
    Execute::OnCondition([self, end] { return self->spritesReady || Clock::Time() >= end; }, [self] { self->Begin(); });
}

void ImageCarouselMinigameElementControl::OnDestroyed() {
    // Noted for Begin, which may still run after this because the wait holds a reference to the
    // page.
    wasDestroyedInPlay = IsPanelActive();
    QuestionPanel::OnDestroyed();
}

void ImageCarouselMinigameElementControl::Begin() {
    // A page that was left in the ordinary way ends silently here. One that was destroyed in play
    // goes on to the warning below.
    if (!IsPanelActive() && !wasDestroyedInPlay) return;
    if (!IsAlive() || !Host().IsActiveInHierarchy())
        return Console::Warning("Image carousel destroyed or not active in hierarchy even though IsPanelActive is true",
                                this);
    imageCarousel->UpdateLayout();
    ShowContinueButton(Texts::Get("btn_answer"));
    SetGameStartTimeToNow();
    // Keys may still be with the button, which led here: it would answer before anybody has looked.
    Execute::OnCondition(
        [this] {
            auto picture = imageCarousel->SelectedImage();
            return !picture || picture->GetComponent<Selectable>()->IsWithinReach();
        },
        Bind<&ImageCarouselMinigameElementControl::OfferKeys>(this));
}

void ImageCarouselMinigameElementControl::OfferKeys() {
    auto picture = imageCarousel->SelectedImage();
    // The learner may have answered with the button during the wait, and then the keys stay where
    // they are.
    if (picture && !hasAnswered && Focus::IsShown()) Focus::Select(&picture->Host());
}

bool ImageCarouselMinigameElementControl::Continue(VerticalMinigameHandlerPanel& host,
                                                   const Ref<QuestionPanel>& upcomingQuestion) {
    // The first press answers and the next one goes on, so this check has to come before all
    // others.
    if (hasAnswered) return QuestionPanel::Continue(host, upcomingQuestion);
    auto selected = imageCarousel->SelectedImage();
    if (!selected && !spritesReady) { // they are still on their way
        ShowContinueButton(Texts::Get("btn_answer"));
        return true;
    }
    hasAnswered = true;
    // Loading is over and still nothing is selected. Completing with 0 keeps the learner from
    // being stuck on this page.
    if (!selected) {
        Console::Error("The pictures of " + element->Whereabouts() + " can't be shown.", this);
        Complete(0);
        return true;
    }
    auto& answer = answers.at(selected->index);
    ScoreAbove(*selected, answer->IsCorrect(), answer->CompetenceAnswer());
    // Several may be right, or none.
    const auto first = std::ranges::find_if(answers, &QuestionAnswer::IsCorrect);
    // With the answers wrong, right, right, this is 1. Whoever took picture 2 is shown 2, since
    // that was right as well; whoever took picture 0 is shown 1. If none is right, -1 goes to the
    // carousel.
    const int right = first == answers.end() ? -1 : static_cast<int>(first - answers.begin());
    imageCarousel->ShowFeedback(answer->IsCorrect() ? selected->index : right);
    Complete(answer->IsCorrect() ? 100 : 0);
    return true;
}

}
