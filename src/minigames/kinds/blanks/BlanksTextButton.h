#pragma once

#include "engine/input/PointerHandlers.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RichTextUi.h"
#include "minigames/portrait/answers/QuizButton.h"

namespace merivo {
class AudioSource;
}

namespace merivo::portrait {

class BlanksMinigameElementControl;
class BlanksPlaceholder;
class BlanksTextButtonOverlay;

/// The place of a word below the statement. The word itself is its overlay, which rests there or is somewhere else.
class BlanksTextButton final : public QuizButton, public IPointerDown, public IPointerUp {
    TYPE(BlanksTextButton, QuizButton)
    static void Describe(TypeBuilder<BlanksTextButton>& type);

public:
    void Init(const Ref<BlanksMinigameElementControl>& minigameControl, const std::string& answer);
    void CreateOverlay();

    const std::string& Word() const { return word; }
    std::string ToText() const override { return word; }
    float TextWidth() const { return foundationText->PreferredSize(Axis::Horizontal); }
    const Ref<BlanksTextButtonOverlay>& Overlay() const { return overlay; }
    const Ref<CanvasGroup>& FoundationComponent() const { return foundationComponent; }
    UiRect& RectTransform() const { return *Host().Rect(); }
    UiRect& ParentRectTransform() const { return *Host().Parent()->Rect(); }
    const Ref<AudioSource>& GetAudioSource();
    const Ref<BlanksPlaceholder>& CurrentPlaceholder() const { return currentPlaceholder; }

    void SetPlaceholder(const Ref<BlanksPlaceholder>& placeholder);
    /// Back to its place.
    void ResetState(bool playSound);
    void SetOverlayAsLastSibling();
    /// Writes the word on its place …
    void ShowWord();
    /// … or in the colour of the result, with its mark.
    void EnableIndicator(bool correctTick, float opacity, std::optional<float> overrideTextOpacity = {});

    void OnPointerDown(PointerData& data) override;
    void OnPointerUp(PointerData& data) override;

private:
    Ref<CanvasGroup> foundationComponent; ///< the plate with its word
    Ref<RichTextUi> foundationText;
    Ref<CanvasGroup> correctIndicator, incorrectIndicator;

    Ref<BlanksMinigameElementControl> owner;
    Ref<BlanksTextButtonOverlay> overlay;
    Ref<BlanksPlaceholder> currentPlaceholder;
    Ref<AudioSource> audioSource;
    std::string word;
};

}
