#pragma once

#include <functional>
#include <optional>

#include "engine/promises/Promise.h"
#include "engine/time/Tween.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RichTextUi.h"

namespace merivo::portrait {

class AnswerLook;
class BlanksMinigameElementControl;
class BlanksTextButton;

/// A word as one sees it move, above everything else.
class BlanksTextButtonOverlay final : public Component {
    TYPE(BlanksTextButtonOverlay, Component)
    static void Describe(TypeBuilder<BlanksTextButtonOverlay>& type);

public:
    enum class OverlayState {
        PreInit,                ///< waits beside the screen
        Sleep,                  ///< on the way to its place
        Follow,                 ///< carried by a finger
        PlacedInPlaceholder,    ///< the blank shows the word
        InPreviewOnPlaceholder, ///< carried, and would land in a blank
        DeepSleep,              ///< at its place
        ResolutionAnimation     ///< moved by the solution
    };

    void Init(const Ref<BlanksMinigameElementControl>& parent, const Ref<BlanksTextButton>& target,
              const std::string& content);
    std::string ToText() const override { return text->GetText(); }
    const Ref<RichTextUi>& GetText() const { return text; }
    UiRect& RectTransform() const { return *Host().Rect(); }
    OverlayState CurrentOverlayState() const { return state; }
    void SetCurrentOverlayState(OverlayState value);

    /// Whether it can be taken from its place.
    bool IsAsleep() const { return state == OverlayState::Sleep || state == OverlayState::DeepSleep; }

    bool IsCarried() const { return state == OverlayState::Follow || state == OverlayState::InPreviewOnPlaceholder; }
    /// A step on the way there. Whether it has arrived.
    bool MoveTo(Vector2 target);
    /// Dark or light, by what it is over.
    void UpdateColor();

    /// For as long as the page says, unless told otherwise.
    void Shake(std::optional<float> overrideDuration = {});

    // For the solution, which takes the word from where it was.
    void SetTextEnabled(bool textEnabled) { group->SetAlpha(textEnabled ? 1 : 0); }
    /// Its card gets the colour, with letters that can be read on it. In half of the time.
    Promise<> AnimateTextColor(Color targetColor, float duration);
    Promise<> AnimateFontSize(int newSize, float duration);
    /// Where it stays from now on.
    void SetResolutionAnimationTrackTarget(std::function<Vector3()> targetProvider) {
        positionProvider = std::move(targetProvider);
    }
    /// What it lies in is its ground from now on.
    void HideCard(float duration);
    /// Says on the card how it was.
    void Mark(bool isRight);

protected:
    void Update() override;

private:
    void ScaleTowards(const Vector3& target);
    void SetScale(const Vector3& scale);
    /// The longest words are wider than the screen.
    void FitText();

    Ref<RichTextUi> text;
    Ref<Graphic> ground;
    Color groundColor, boardColor; ///< of the card over the words, and over the statement
    Ref<CanvasGroup> group, card;  ///< all of it, and what the word stands on
    Ref<SceneObject> aimedFrame;
    Ref<AnswerLook> look;

    Ref<BlanksMinigameElementControl> owner;
    Ref<BlanksTextButton> targetButton;
    std::function<Vector3()> positionProvider;
    Ref<Tween> shakeTween, fontTween;
    std::optional<Color> scoreColor;
    float textScale = 1;
    OverlayState state = OverlayState::PreInit;
};

}
