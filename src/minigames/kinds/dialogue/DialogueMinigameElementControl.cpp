/*
 * Runs one dialogue as a page of a quiz, from the arrival of its actors to its score. The start
 * subscribes to the dialogue events, waits for the layout and hands the image to the stage player;
 * selections are then counted, and the end of the dialogue completes the page with their
 * percentage. Failure to start completes it with 0. Leaving can happen at any moment, so flags
 * record whether the dialogue runs, whether the page is done and whether it was left, and the
 * asynchronous steps and the clean-up rely on them.
 */
#include "minigames/kinds/dialogue/DialogueMinigameElementControl.h"

#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "dialogue/model/Dialogs.h"
#include "engine/ui/FitAspectRatio.h"
#include "engine/ui/RawImage.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "gui/panels/FullscreenPanelSlideshow.h"
#include "minigames/kinds/dialogue/CompetenceDialogPlayer.h"
#include "minigames/kinds/dialogue/FadeButtonGroup.h"

namespace merivo::portrait {

void DialogueMinigameElementControl::Describe(TypeBuilder<DialogueMinigameElementControl>& type) {
    type.Implements<IBigAssetConsumer>()
        .Field("characterImage", &DialogueMinigameElementControl::characterImage)
        .Field("AlternativeSelected", &DialogueMinigameElementControl::alternativeSelected)
        .Method("SkipNode", &DialogueMinigameElementControl::SkipNode)
        .Property("QuestionText", &DialogueMinigameElementControl::questionText)
        .Property("ShowSkipButton", &DialogueMinigameElementControl::showSkipButton)
        .Property("ShowBubble", &DialogueMinigameElementControl::showBubble)
        .Refers(&DialogueMinigameElementControl::dialogue)
        .Refers(&DialogueMinigameElementControl::currentAlternatives)
        .Refers(&DialogueMinigameElementControl::currentFadeGroup);
}

int DialogueMinigameElementControl::GetFontSize(int maxCharacters) {
    // Both limits belong to the middle size: 71 to 150 characters give 37, 70 give 45 and 151 give
    // 32.
    return maxCharacters > 150 ? 32 : maxCharacters < 71 ? 45 : 37;
}

void DialogueMinigameElementControl::OnMinigameSet() {
    dialogue = MinigameAs<DialogueMinigameElement>();
    if (dialogue) showBubble.Set(this, false);
}

// Life

Ref<UiRect> DialogueMinigameElementControl::FindContainer() {
    // The slideshow is expected exactly two levels up. Anything else falls back to the image's own
    // area, so the dialogue can still start.
    auto* slot = Host().Parent();
    auto* slides = slot ? slot->Parent() : nullptr;
    if (slides && slides->GetComponent<FullscreenPanelSlideshow>()) return slides->Rect();
    Console::Error(
        "Unable to find container for this dialogue minigame in parent's parent, using image as content container",
        this);
    return &characterImage->Rect();
}

Promise<> DialogueMinigameElementControl::PromiseStartWithAssets(const BigAssets& cachedAssets) {
    Console::Log("Starting dialogue minigame with cached actors");
    HideContinueButton();
    if (!dialogue) return Promise<>::Resolved();
    // Subscribed before the dialogue starts, so that no event of its first lines is missed.
    SetSubscriptions(true);
    auto container = FindContainer();
    // Until the layout has run the container has no width, and the picture is to fill it. The end
    // of that frame is awaited as well before the size is used.
    return Execute::Promise::OnCondition([container] { return container && container->Size().x > 0; })
        .Then(this, [] { return Execute::Promise::OnFrameEnd(); })
        .Then(this,
              [=, this] {
                  // The learner may have left during the wait. False then leads to EndDialogue,
                  // which doesn't complete a page that was left.
                  if (wasLeft) return Promise<bool>::Resolved(false);
                  // Set before the start, because IsOwn turns down every message while it is
                  // false.
                  isInDialogue = true;
                  // A fresh result for this dialogue, so that its percentage doesn't include
                  // earlier counts.
                  if (auto talk = Dialogs::GetDialog(dialogue->dialogueId)) result = DialogResult(*talk);
                  return CompetenceDialogPlayer::Instance()->StartDialog(dialogue->dialogueId, characterImage,
                                                                         container, dialogue->background, cachedAssets);
              })
        .Then(this,
              [this](bool hasStarted) {
                  if (!hasStarted) EndDialogue(0);
                  const std::string id = std::to_string(dialogue->dialogueId);
                  Console::Log((hasStarted ? "Started dialog: " : "Failed to start dialog: ") + id);
                  if (!hasStarted) return;
                  // Enabled only after a successful start, when the stage has a picture to give.
                  characterImage->SetEnabled(true);
                  // Turned or resized meanwhile, the screen shows a part of the picture, and nobody wider than they
                  // are.
                  if (auto shape = characterImage->GetComponent<FitAspectRatio>()) {
                      const Vector2 size = characterImage->GetTexture()->Size();
                      shape->SetRatio(size.x / size.y);
                  }
              })
        .Then(
            this, [] {},
            [this](const std::exception_ptr& problem) {
                Console::Exception(problem, this);
                EndDialogue(0); // nobody waits for people who can't come
            });
}

void DialogueMinigameElementControl::StopMinigameInternal() {
    // Comes first, so that nothing which ends the dialogue from here on can complete the page.
    // Unsubscribing before EndOwnDialog also keeps the end it causes from coming back to
    // HandleEnd.
    wasLeft = true;
    SetSubscriptions(false);
    EndOwnDialog();
}

void DialogueMinigameElementControl::OnUnload() {
    // Does nothing when stopping has already ended the dialogue, since the flag is cleared by
    // then.
    EndOwnDialog();
    preparedAssets.clear();
}

void DialogueMinigameElementControl::EndDialogue(float correctPercent) {
    // With the flag cleared, a later EndOwnDialog leaves the dialogue manager alone.
    isInDialogue = false;
    showSkipButton.Set(this, false);
    // Completes once at most: a failed start and an end event can both lead here, and only the
    // first counts.
    if (!std::exchange(isDone, true) && !wasLeft) Complete(correctPercent);
}

/// Another one may run where this one was refused.
void DialogueMinigameElementControl::EndOwnDialog() {
    // The flag is taken and cleared in one step, so a second call returns at once. The manager is
    // asked for only if it exists, as one may be gone or never have been needed.
    if (!std::exchange(isInDialogue, false) || !DialogManager::Exists()) return;
    auto& running = DialogManager::Instance()->Controller()->GetDialogContext();
    // The id decides whether the running dialogue is this page's; any other goes on.
    if (running && running->GetDialog()->id == dialogue->dialogueId) DialogManager::Instance()->EndDialog();
}

Routine DialogueMinigameElementControl::UnloadAssetsRoutine(std::vector<std::string>) {
    // Everybody leaves the stage, whichever assets are needed next. Which of the assets stay
    // loaded is the selector's matter.
    if (CompetenceDialogPlayer::Exists()) co_await CompetenceDialogPlayer::Instance()->CleanUpCharacters();
}

std::function<bool(const CachedBigAsset&)> DialogueMinigameElementControl::GetUnloadKeeperSelector(
    const std::vector<std::string>& upcomingDependencies) const {
    Console::Log("Unloading dialog actors with these big assets being used in the next minigame: " +
                 Join(", ", upcomingDependencies));
    // Also true for an empty list, so universal actors are kept when the next minigame needs no
    // assets. A single other actor in the list makes it false, and then only assets named there
    // are kept.
    const bool allUpcomingActorsAreUniversal =
        std::ranges::all_of(upcomingDependencies, &CompetenceDialogPlayer::IsActorUniversal);
    // Captures by copy, since the selector can be called after the caller's list is gone.
    return [=](const CachedBigAsset& asset) {
        return std::ranges::find(upcomingDependencies, asset.Name()) != upcomingDependencies.end() ||
               (allUpcomingActorsAreUniversal && CompetenceDialogPlayer::IsActorUniversal(asset.Name()));
    };
}

// The dialogue

void DialogueMinigameElementControl::SetSubscriptions(bool subscribed) {
    EventBus::SetSubscribed(subscribed, Bind<&DialogueMinigameElementControl::HandleSelectionRequired>(this));
    EventBus::SetSubscribed(subscribed, Bind<&DialogueMinigameElementControl::HandleSelected>(this));
    EventBus::SetSubscribed(subscribed, Bind<&DialogueMinigameElementControl::HandleEnd>(this));
}

bool DialogueMinigameElementControl::IsOwn(const DialogEvent& message) const {
    // The flag is checked first, so messages from before the start or after the end are refused
    // without a look at their context.
    return isInDialogue && message.GetDialogContext()->GetDialog()->id == dialogue->dialogueId;
}

void DialogueMinigameElementControl::HandleSelected(const DialogEvent::NodeSelected& message) { result.Count(message); }

/// Also of another one that runs meanwhile.
void DialogueMinigameElementControl::HandleEnd(const DialogEvent::End&) { EndDialogue(result.Percent()); }

void DialogueMinigameElementControl::HandleSelectionRequired(const DialogEvent::NodeSelectionRequired& message) {
    if (!IsOwn(message)) return;
    currentAlternatives = message.Alternatives();
    if (!currentFadeGroup || currentFadeGroup->IsComplete()) return ShowAlternatives();
    // Set before ForceFade, which may complete the group at once; the alternatives would otherwise
    // never be shown.
    currentFadeGroup->onComplete = Bind<&DialogueMinigameElementControl::ShowAlternatives>(this);
    currentFadeGroup->ForceFade();
}

void DialogueMinigameElementControl::ShowAlternatives() {
    showSkipButton.Set(this, false);
    // Cleared together with hiding the button, so that a later OnFadeAnswers doesn't bring it back
    // while the learner chooses.
    isFadingAnswers = shouldShowSkipButton = false;
}

void DialogueMinigameElementControl::OnFadeAnswers() {
    isFadingAnswers = false;
    if (shouldShowSkipButton) showSkipButton.Set(this, true);
}

}
