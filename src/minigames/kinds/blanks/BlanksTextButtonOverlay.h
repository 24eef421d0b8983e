#pragma once

#include <optional>

#include "engine/promises/Promise.h"
#include "engine/time/Tween.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RichTextUi.h"

namespace merivo::portrait {

class BlanksMinigameElementControl;
class BlanksTextButton;

/// A word as one sees it move, above everything else.
class BlanksTextButtonOverlay final : public Component {
    TYPE(BlanksTextButtonOverlay, Component)
    static void Describe(TypeBuilder<BlanksTextButtonOverlay>& type);

public:
    enum class OverlayState {
        PreInit,             ///< waits beside the screen
        Sleep,               ///< at its place, or on the way there
        Follow,              ///< carried by a finger
        PlacedInPlaceholder, ///< the blank shows the word
        ResolutionAnimation  ///< moved by the solution
    };

    void Init(const Ref<BlanksMinigameElementControl>& page, const Ref<BlanksTextButton>& target);
    OverlayState CurrentOverlayState() const { return state; }
    void SetCurrentOverlayState(OverlayState value);

    /// It would land in a blank, which it hides together with the finger.
    void SetAimed(bool value) { aimedFrame->SetActive(value); }
    void Shake(float duration, float strength, int vibrato);

    // For the solution, which takes the word from where it was.
    /// Its card gets the colour, with letters that can be read on it. In half of the time.
    void AnimateTextColor(Color targetColor, float duration);
    void AnimateFontSize(int newSize, float duration);
    void AppearAt(Vector3 place);
    Promise<> FlyTo(Vector3 place);
    void MoveDown(float distance, float duration);
    void Vanish();

protected:
    void Update() override;

private:
    void MoveTo(Vector2 target);
    void ScaleTowards(const Vector3& target);
    void UpdateColor();
    /// The longest words are wider than the screen.
    void FitText();

    Ref<RichTextUi> text;
    Ref<Graphic> ground;
    Color groundColor, boardColor; ///< of the card over the words, and over the statement
    Ref<CanvasGroup> group;
    Ref<SceneObject> aimedFrame;

    Ref<BlanksMinigameElementControl> owner;
    Ref<BlanksTextButton> targetButton;
    Ref<Tween> shakeTween;
    std::optional<Color> scoreColor;
    float textScale = 1;
    OverlayState state = OverlayState::PreInit;
};

}
