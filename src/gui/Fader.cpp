/*
 * Covers the screen with a coloured image and lifts it again, and shows titles on top. An alpha of
 * 1 means covered. FadeOut and FadeIn lead to FadeTo, which shares or replaces the fade that runs,
 * and Begin starts the tweens. End puts the result into settledFades, and Deliver settles the
 * promises from there. Titles go their own way: one is current, others wait in queuedTitles, and
 * Hide moves on to the next. Listeners may ask for new fades or titles, so the state is put in
 * order before promises are settled.
 */
#include "gui/Fader.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/execution/Execute.h"
#include "foundation/execution/PromiseAdapters.h"
#include "foundation/extensions/Rects.h"

namespace merivo {

static constexpr float SameAlpha = 0.01f;

static bool IsSameColor(Color a, Color b) {
    const Color d = a - b;
    return std::max({std::abs(d.r), std::abs(d.g), std::abs(d.b), std::abs(d.a)}) < 1e-4f;
}

void Fader::Describe(TypeBuilder<Fader>& type) {
    type.Field("startFadedOut", &Fader::startFadedOut)
        .Refers(&Fader::canvasGroup)
        .Refers(&Fader::textComponent)
        .Refers(&Fader::imageComponent);
}

// Set-up

void Fader::OnAwake() {
    if (!Host().FindAbove<Canvas>(Inactive::Include)) MakeCanvas();
    canvasGroup = Host().GetOrAddComponent<CanvasGroup>();
    imageComponent = Host().GetOrAddComponent<Image>();
    textComponent = Host().FindBelow<Text>(Inactive::Include);
    if (!textComponent) MakeTitle();

    canvasGroup->SetAlpha(startFadedOut ? 1 : 0);
    canvasGroup->SetBlocksRays(startFadedOut);
    imageComponent->SetColor(Defaults::FadeOutColor);
    textComponent->SetColor(Defaults::TitleColor);
    textComponent->SetText({});
}

void Fader::MakeCanvas() {
    auto canvas = SceneObject::Create("[Fader-Canvas]")->AddComponent<Canvas>();
    canvas->SetSortingOrder(1000);
    auto scaler = canvas->Host().AddComponent<CanvasScaler>();
    scaler->SetReferenceSize({1920, 1080});
    Host().SetParent(&canvas->Host(), Keep::LocalPlacement);
    FillParent(*Host().GetOrAddComponent<UiRect>());
}

void Fader::MakeTitle() {
    textComponent = SceneObject::Create("{Fader-Text}", &Host())->AddComponent<Text>();
    FillParent(textComponent->Rect());
    textComponent->SetAnchor(TextAnchor::MiddleCenter);
    textComponent->SetFontSize(32);
}

void Fader::OnDestroyed() {
    // Taken out before it is cancelled, so that a listener who asks finds no fade in progress.
    // Deliver then settles the fades that have ended but still wait.
    if (auto fade = std::exchange(currentFade, {})) fade->Cancel();
    Deliver();
    AbortTitles();
}

// Fades

Promise<> Fader::FadeOut(float duration, std::optional<std::string> titleText, Color toColor,
                         std::optional<Color> fromColor) {
    auto fader = Self();
    fader->AbortTitles();
    if (titleText) fader->ShowTitle(std::move(*titleText), Defaults::TitleColor, Defaults::TitleFadeDuration);
    return fader->FadeTo(duration, 1, toColor, fromColor);
}

Promise<> Fader::FadeIn(float duration, Color toColor, std::optional<Color> fromColor) {
    return Self()->FadeTo(duration, 0, toColor, fromColor);
}

bool Fader::IsFadedOut() {
    auto group = Self()->canvasGroup;
    // True from the first trace of cover, so during a fade in either direction too.
    return group && group->Alpha() > 0;
}

bool Fader::IsInProgress() { return Self()->currentFade.has_value(); }

bool Fader::Fade::LeadsTo(float alpha, Color color) const {
    return std::abs(alpha - targetAlpha) < SameAlpha && IsSameColor(color, targetColor);
}

void Fader::Fade::Cancel() const {
    // Who dropped the promise doesn't care; who waits behind it has a promise of their own.
    promise.MarkHandled();
    promise.Reject(FadeCancelledException(targetAlpha > 0 ? "FadeIn Cancelled" : "FadeOut Cancelled"));
}

Promise<> Fader::FadeTo(float duration, float alpha, Color toColor, std::optional<Color> fromColor) {
    if (!canvasGroup) return Promise<>::Rejected(InvalidOperationException("Missing CanvasGroup"));
    // How much shows through is the business of the group's alpha, so the colour aimed at is
    // opaque.
    const Color color = toColor.WithAlpha(1);
    if (currentFade) {
        // End clears currentFade before Deliver settles the promise, so one that stands here has
        // to be pending.
        if (!currentFade->promise.IsPending()) throw InvalidOperationException("Invalid state");
        // Who asks for the same goal joins the fade that runs; duration and fromColor of the
        // second call have no effect.
        if (currentFade->LeadsTo(alpha, color)) return currentFade->promise;
    }

    const auto cancelled = std::exchange(currentFade, {});
    if (cancelled) {
        Tweens::Kill(canvasGroup);
        Tweens::Kill(imageComponent);
        // Matters where Begin has nothing to do and returns at once, leaving this as it is.
        canvasGroup->SetBlocksRays(canvasGroup->Alpha() >= SameAlpha);
    }
    if (fromColor) imageComponent->SetColor(*fromColor);
    auto promise = Begin(duration, alpha, color);
    // Last, since those who hear it may ask for the next fade.
    if (cancelled) cancelled->Cancel();
    return promise;
}

Promise<> Fader::Begin(float duration, float alpha, Color color) {
    // Already clear and meant to be: an alpha of 0.005 on the way to 0 with the same colour ends
    // at once, without a currentFade. With another colour the tweens run all the same.
    const bool isClear = canvasGroup->Alpha() < SameAlpha && alpha < SameAlpha;
    if (isClear && IsSameColor(imageComponent->GetColor(), color)) {
        canvasGroup->SetAlpha(alpha);
        return Promise<>::Resolved();
    }

    // Input is held off in both directions; End lets it through again when the goal is 0.
    canvasGroup->SetBlocksRays(true);
    const Fade fade{Promise<>(alpha > 0 ? "FadePromise (In)" : "FadePromise (Out)"), alpha, color};
    currentFade = fade;
    auto fadeAlpha = Tweens::To(canvasGroup, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, alpha, duration);
    auto fadeColor = Tweens::To(imageComponent, &Image::GetColor, &Image::SetColor, color, duration);
    Promises::All({AsPromise(fadeAlpha), AsPromise(fadeColor)})
        .Then(
            this, [this, fade] { End(fade, nullptr); },
            [this, fade](const std::exception_ptr& error) { End(fade, error); });
    return fade.promise;
}

void Fader::End(const Fade& fade, const std::exception_ptr& error) {
    if (!error) {
        canvasGroup->SetAlpha(fade.targetAlpha);
        canvasGroup->SetBlocksRays(fade.targetAlpha > 0);
        imageComponent->SetColor(fade.targetColor);
    }
    // Compared, so that a replaced fade that ends late cannot clear the place of its successor.
    if (currentFade && currentFade->promise == fade.promise) currentFade.reset();
    settledFades.push_back({fade.promise, error});
}

void Fader::Deliver() {
    while (!settledFades.empty()) {
        // Taken off the list before it is settled, so that a listener that leads back here does
        // not meet it a second time.
        const Settled settled = std::move(settledFades.front());
        settledFades.erase(settledFades.begin());
        if (settled.error) settled.promise.Reject(settled.error);
        else settled.promise.Resolve();
    }
}

// Titles

void Fader::Title::Abort() const {
    for (auto& promise : {onShown, onHidden}) {
        promise.MarkHandled();
        promise.Reject(CancelledException("Title aborted"));
    }
}

Promise<> Fader::SetTitle(std::string title, Color color, float textFadeTime) {
    return Self()->ShowTitle(std::move(title), color, textFadeTime);
}

Promise<> Fader::ShowTitle(std::string title, Color color, float seconds) {
    textComponent->SetText(std::move(title));
    Tweens::Kill(textComponent);
    textComponent->CrossFade(color, seconds);
    // Counts the time on its own, without a tie to the cross-fade, so it also ends when another
    // title has taken over.
    return Execute::Promise::Wait(seconds).SetName("ShowTitle");
}

Promise<> Fader::HideTitle() {
    auto& text = Self()->textComponent;
    Tweens::Kill(text);
    text->CrossFadeAlpha(0, Defaults::TitleFadeDuration)->SetUnscaled();
    return Execute::Promise::Wait(Defaults::TitleFadeDuration);
}

void Fader::ClearTitles() { Self()->AbortTitles(); }

void Fader::AbortCurrentTitle() {
    if (auto title = std::exchange(currentTitle, nullptr); title.Get()) title->Abort();
}

void Fader::AbortTitles() {
    // The queue is emptied first, so that titles added by a listener during the aborts land in a
    // new one and are not aborted here.
    auto queued = std::exchange(queuedTitles, {});
    AbortCurrentTitle();
    for (auto& title : queued) title->Abort();
    if (currentTitle.Get()) return; // somebody has answered with a new one
    Tweens::Kill(textComponent);
    textComponent->SetTintAlpha(0);
}

Ref<Fader::IQueuedTitle> Fader::QueueTitle(std::string title, float duration) {
    return QueueTitle(New<Title>(std::move(title), duration));
}

Ref<Fader::IQueuedTitle> Fader::QueueTitle(const Ref<Title>& title) {
    auto fader = Self();
    // Makes way for the new title, which comes before those that are queued: with A shown and B
    // waiting, C replaces A at once and B follows it.
    fader->AbortCurrentTitle();
    fader->Enqueue(title);
    return title;
}

Promise<> Fader::QueueTitles(const std::vector<Ref<Title>>& titles) {
    auto fader = Self();
    fader->AbortTitles();
    std::vector<Promise<>> hidden;
    for (auto& title : titles) {
        fader->Enqueue(title);
        hidden.push_back(title->WhenHidden());
    }
    return Promises::All(hidden);
}

Promise<> Fader::QueueTitles(const std::vector<std::pair<std::string, float>>& titles) {
    std::vector<Ref<Title>> made;
    for (auto& [title, duration] : titles) made.push_back(New<Title>(title, duration));
    return QueueTitles(made);
}

void Fader::Enqueue(const Ref<Title>& title) {
    if (currentTitle.Get()) queuedTitles.push_back(title);
    else Activate(title);
}

// With a textFadeTime of 0.5 and a displayTime of 2, onShown resolves at 0.5, the text starts to
// fade at 2.5 and Hide comes at 3.
void Fader::Activate(const Ref<Title>& title) {
    currentTitle = title;
    ShowTitle(title->title, title->color, title->textFadeTime);
    // Each step asks whether the title was taken away since.
    auto after = [this](float seconds, const Promise<>& pending, auto step) {
        Execute::Delayed(seconds, Bind(this, [pending, step] {
                             if (pending.IsPending()) step();
                         }));
    };
    after(title->textFadeTime, title->onShown, [this, title, after] {
        // Set up before onShown resolves: if a listener aborts the title then, onHidden is no
        // longer pending and this step does nothing.
        after(title->displayTime, title->onHidden, [this, title, after] {
            textComponent->CrossFadeAlpha(0, title->textFadeTime);
            after(title->textFadeTime, title->onHidden, [this, title] { Hide(title); });
        });
        title->onShown.Resolve();
    });
}

void Fader::Hide(const Ref<Title>& title) {
    if (currentTitle == title) currentTitle = nullptr;
    else Console::Error("Unexpected state...");
    // The next title starts before onHidden resolves, so those who hear of the end find it as the
    // current one.
    if (!queuedTitles.empty()) {
        auto next = queuedTitles.front();
        queuedTitles.erase(queuedTitles.begin());
        Activate(next);
    }
    title->onHidden.Resolve();
}

std::string Fader::TitleText() { return Self()->textComponent->GetText(); }
// Changes the words alone; visibility, timers and the queue stay.
void Fader::SetTitleText(std::string value) { Self()->textComponent->SetText(std::move(value)); }

}
