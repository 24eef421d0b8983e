#pragma once

#include "engine/ui/Touchable.h"
#include "minigames/kinds/blanks/BlanksMinigameElement.h"
#include "minigames/kinds/blanks/BlanksPlaceholder.h"
#include "minigames/kinds/blanks/BlanksTextButton.h"
#include "minigames/portrait/pages/QuestionPanel.h"

namespace merivo {

class AudioSource;
class Button;
class FlowLayout;

namespace portrait {

class MediaPanel;

/// A statement with blanks, and below it the words to drag or tap into them.
class BlanksMinigameElementControl final : public QuestionPanel, public ICarrier {
    TYPE(BlanksMinigameElementControl, QuestionPanel)
    static void Describe(TypeBuilder<BlanksMinigameElementControl>& type);

public:
    enum class GameState { Started, Resolving, Resolved };
    enum class ClipType { ExtractClip, InsertClip, PreviewClip, TravelClip };
    /// The words shake when nobody has touched them for so long.
    static constexpr float InactivityTimeBeforeShake = 5;

    /// What the page's own button calls: shows the solution, and ends with it.
    void Commit();
    bool IsPlaceholdersFilled() const;
    /// It can be answered once all blanks are filled.
    void EvaluateSentence();
    void ShowCommitButton(bool show);
    void ShowHintText(bool show);

    // One word is carried at a time, by the finger that has taken it.
    /// A word or a blank with one; none when it was let go.
    void SetInteractable(const Ref<QuizButton>& interactable, const Ref<PointerData>& by = {});
    const Ref<QuizButton>& ActiveInteractable() const { return activeInteractable; }
    const Ref<BlanksTextButton>& SelectedButton() const { return selectedButton; }
    bool IsFree() const { return currentGameState == GameState::Started && !activeInteractable; }
    bool IsHeldBy(const PointerData& by) const { return selectedButton && finger == &by; }
    const Ref<PointerData>& Finger() const { return finger; }
    /// Blanks show that the carried word would land there.
    bool CanPreview() const { return canPreview; }
    void SetCanPreview(bool value) { canPreview = value; }
    Ref<BlanksPlaceholder> HoveredPlaceholder() const;
    /// Where the carried word lands when its finger lets it go now; none for its place below the statement. A tap
    /// brings it to the first free blank, and back.
    Ref<BlanksPlaceholder> FindTarget() const;
    /// The blanks, and where the word comes from.
    std::vector<Vector2> PlacesFor(const Ref<SceneObject>& carried) override;
    void ScoreBlank(const BlanksPlaceholder& blank, bool isCorrect);

    void PlayClip(ClipType type, const Ref<AudioSource>& source) const;
    void PlayClipWithRandomPitch(const Ref<AudioClip>& clip, const Ref<AudioSource>& source, float volume) const;

    const Vector3& ExpandedScale() const { return expandedScale; }
    float ScalingSpeed() const { return scalingSpeed; }
    float ReturnSpeed() const { return returnSpeed; }
    float ShakeDuration() const { return shakeDuration; }
    float ShakeStrength() const { return shakeStrength; }
    int ShakeVibrato() const { return shakeVibrato; }
    float FadeImageLowerBorder() const;
    /// Where the statement is, on the screen; the words lie below it or beside it.
    bool IsOverBoard(Vector3 place) const;
    const Ref<UiRect>& OverlayParent() const { return overlayParent; }
    const Ref<BlanksTextButtonOverlay>& ButtonOverlayTemplate() const { return buttonOverlayTemplate; }
    GameState CurrentGameState() const { return currentGameState; }
    const Ref<BlanksMinigameElement>& Element() const { return element; }
    const std::vector<Ref<BlanksTextButton>>& Buttons() const { return buttons; }
    const std::vector<Ref<BlanksPlaceholder>>& Placeholders() const { return placeholders; }

    float TimeBonusGracePeriod() const override;
    float TimeBonusPeriod() const override;
    TimeBonusBehaviour GetTimeBonusConfig() const override { return TimeBonusBehaviour::DelayedScoring; }

protected:
    void OnMinigameSet() override;
    void BeginShowMinigameInternal() override;
    void Update() override;

private:
    void ShowStatement();
    void ShowWords();
    /// All blanks are equally wide, so that none gives its answer away, and nothing moves when a word comes.
    void SetBlankWidths();
    void LetWordsIn();

    /// Keys find words only where they are.
    void UpdateTouchables();

    Vector3 expandedScale{1, 1, 1};
    float scalingSpeed = 20, returnSpeed = 20;
    float btnTweenInterval = 0.3f, placeholderResolveInterval = 0.5f;
    float minPitch = 1, maxPitch = 1;
    float shakeDuration = 0.8f, shakeStrength = 22;
    int shakeVibrato = 6;
    Ref<DynamicTextWord> wordTemplate;
    Ref<BlanksPlaceholder> placeholderTemplate;
    Ref<BlanksTextButton> buttonTemplate;
    Ref<BlanksTextButtonOverlay> buttonOverlayTemplate;
    Ref<FlowLayout> headerParent, buttonsParent;
    Ref<UiRect> overlayParent;
    Ref<Button> answerButton;
    Ref<SceneObject> hintText;
    Ref<UiRect> fadeImage; ///< the board behind the statement
    Ref<MediaPanel> mediaPanel;
    Ref<AudioClip> extractAudioClip, insertAudioClip, travelAudioClip, previewAudioClip;

    Ref<BlanksMinigameElement> element;
    std::vector<Ref<BlanksTextButton>> buttons;
    std::vector<Ref<BlanksPlaceholder>> placeholders;
    Ref<QuizButton> activeInteractable;   ///< what the finger has taken
    Ref<BlanksTextButton> selectedButton; ///< the word that it carries
    Ref<PointerData> finger;
    bool hasLeftItsPlace = false; ///< what comes back there is no tap
    bool canPreview = false;
    GameState currentGameState = GameState::Started;
    float timeWithoutInteractable = 0;
};

}

}
