#pragma once

#include "dialogue/DialogEvents.h"
#include "dialogue/DialogResult.h"
#include "minigames/kinds/dialogue/DialogueMinigameElement.h"
#include "minigames/portrait/actors/BigAssets.h"
#include "minigames/portrait/pages/QuestionPanel.h"

namespace merivo {

class RawImage;

namespace portrait {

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
    // For templates with a skip button and answers of their own. The conversation has its own ones.
    void SkipNode() {}
    void OnFadeAnswers() {}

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
    void HandleSelected(const DialogEvent::NodeSelected& message) { result.Count(message); }
    /// Also of another one that runs meanwhile.
    void HandleEnd() { EndDialogue(result.Percent()); }
    Ref<UiRect> FindContainer();
    /// It is over, or could not begin.
    void EndDialogue(float correctPercent);
    void EndOwnDialog();

    Ref<RawImage> characterImage;
    Ref<DialogueMinigameElement> dialogue;
    DialogResult result;
    Event<int> alternativeSelected; ///< for templates, as above
    StringObservable questionText;
    BoolObservable showSkipButton, showBubble;
    enum class Stage {
        Coming, ///< its people are on their way
        Talking,
        Over ///< or left, perhaps before they had come
    } stage = Stage::Coming;
};

}

}
