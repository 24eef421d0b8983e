#pragma once

#include "dialogue/DialogEvents.h"
#include "dialogue/DialogResult.h"
#include "minigames/kinds/dialogue/DialogueMinigameElement.h"
#include "minigames/portrait/actors/BigAssets.h"
#include "minigames/portrait/pages/QuestionPanel.h"

namespace merivo {

class RawImage;

namespace portrait {

class FadeButtonGroup;

/// People who talk with the learner, in the page. What they say and what the learner can answer shows the conversation
/// of the scene, as in any other dialogue, and so do the scores. The page is done when they are.
class DialogueMinigameElementControl final : public QuestionPanel, public IBigAssetConsumer {
    TYPE(DialogueMinigameElementControl, QuestionPanel)
    static void Describe(TypeBuilder<DialogueMinigameElementControl>& type);

public:
    TimeBonusBehaviour GetTimeBonusConfig() const override { return TimeBonusBehaviour::NoTimeBonus; }
    const Ref<DialogueMinigameElement>& Dialogue() const { return dialogue; }
    std::string QuestionText() const { return questionText; }
    bool ShowSkipButton() const { return showSkipButton; }
    bool ShowBubble() const { return showBubble; }
    Event<int>& AlternativeSelected() { return alternativeSelected; }
    /// By the length of a text.
    static int GetFontSize(int maxCharacters);
    /// What the skip button of a template calls: lines are skipped in the conversation.
    void SkipNode() {}
    /// What can be skipped may be so now.
    void OnFadeAnswers();

    // IBigAssetConsumer
    std::string LoadingMessageToken() const override { return "info_starting_dialogue"; }
    std::vector<std::string> GetAssetNames() const override { return BigAssetFacilitator::GetBigAssetsFor(Minigame()); }
    Promise<> PromiseStartWithAssets(const BigAssets& cachedAssets) override;
    Routine UnloadAssetsRoutine(std::vector<std::string> upcomingDependencies) override;
    std::function<bool(const CachedBigAsset&)> GetUnloadKeeperSelector(
        const std::vector<std::string>& upcomingDependencies) const override;

protected:
    void OnMinigameSet() override;
    void BeginShowMinigameInternal() override {} // its people may still be on their way
    void StopMinigameInternal() override;
    void OnUnload() override;

private:
    void SetSubscriptions(bool subscribed);
    bool IsOwn(const DialogEvent& message) const;
    void HandleSelectionRequired(const DialogEvent::NodeSelectionRequired& message);
    void HandleSelected(const DialogEvent::NodeSelected& message);
    void HandleEnd(const DialogEvent::End& message);
    void ShowAlternatives();
    Ref<UiRect> FindContainer();
    /// It is over, or could not begin.
    void EndDialogue(float correctPercent);
    void EndOwnDialog();

    Ref<RawImage> characterImage;
    Ref<DialogueMinigameElement> dialogue;
    DialogResult result;
    std::vector<Ref<DialogNode>> currentAlternatives;
    Ref<FadeButtonGroup> currentFadeGroup;
    Event<int> alternativeSelected; ///< for templates with answers of their own
    StringObservable questionText;
    BoolObservable showSkipButton, showBubble;
    bool isInDialogue = false, isDone = false;
    bool wasLeft = false; ///< perhaps before its people had come
    bool isFadingAnswers = false, shouldShowSkipButton = false;
};

}

}
