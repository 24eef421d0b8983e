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

    /// What the page's own button calls: shows the solution, and ends with it.
    void Commit();
    bool IsPlaceholdersFilled() const;

    // What the blanks and the words call. One word is carried at a time, by the finger that has taken it.
    void PickUp(Ref<BlanksTextButton> word, PointerData& by);
    void Drop(PointerData& by);
    /// The blanks, and where the word comes from.
    std::vector<Vector2> PlacesFor(const Ref<SceneObject>& carried) override;
    void ScoreBlank(const BlanksPlaceholder& blank, bool isCorrect);
    /// Where the carried word goes.
    Vector2 Finger() const { return finger ? finger->position : Vector2(); }

    const Vector3& ExpandedScale() const { return expandedScale; }
    float ScalingSpeed() const { return scalingSpeed; }
    float ReturnSpeed() const { return returnSpeed; }
    /// Where the statement is, on the screen; the words lie below it or beside it.
    bool IsOverBoard(Vector3 place) const;
    const Ref<UiRect>& OverlayParent() const { return overlayParent; }
    const Ref<BlanksTextButtonOverlay>& ButtonOverlayTemplate() const { return buttonOverlayTemplate; }
    GameState CurrentGameState() const { return currentGameState; }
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

    Ref<BlanksPlaceholder> HoveredPlaceholder() const;
    /// A tap brings a word to the first free blank, and back.
    Ref<BlanksPlaceholder> PlaceAfterTap(const BlanksTextButton& word) const;
    /// The carried word would land there.
    void Aim(const Ref<BlanksPlaceholder>& placeholder);
    /// It can be answered once all blanks are filled.
    void EvaluateSentence();
    void ShowCommitButton(bool show);
    void ShowHintText(bool show);
    /// Keys find words only where they are.
    void UpdateTouchables();
    void PlayClip(ClipType type);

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
    Ref<AudioSource> audioSource;
    Ref<AudioClip> extractAudioClip, insertAudioClip, travelAudioClip, previewAudioClip;

    Ref<BlanksMinigameElement> element;
    std::vector<Ref<BlanksTextButton>> buttons;
    std::vector<Ref<BlanksPlaceholder>> placeholders;
    Ref<BlanksTextButton> selectedButton; ///< the carried one
    Ref<PointerData> finger;
    Ref<BlanksPlaceholder> aimed;
    GameState currentGameState = GameState::Started;
    float timeWithoutInteractable = 0;
};

}

}
