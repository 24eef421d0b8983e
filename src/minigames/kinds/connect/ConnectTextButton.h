#pragma once

#include "engine/input/PointerHandlers.h"
#include "engine/ui/RichTextUi.h"
#include "minigames/portrait/answers/QuizButton.h"

namespace merivo::portrait {

class ConnectMinigameElementControl;

/// One half of a pair. Lines are drawn from it, and to it.
class ConnectTextButton final : public QuizButton,
                                public IPointerDown,
                                public IPointerUp,
                                public IPointerClick,
                                public IPointerEnter,
                                public IPointerExit,
                                public IDrag {
    TYPE(ConnectTextButton, QuizButton)
    static void Describe(TypeBuilder<ConnectTextButton>& type);

public:
    enum class Sides { Left, Right };
    enum class ResolvedStates { None, Positive, Negative, NotSelected };

    /// It lies where the placeholder is, and comes along when that moves.
    void Init(Sides newSide, Ref<UiRect> newPlaceholder, Ref<ConnectMinigameElementControl> newOwner);
    Sides Side() const { return side; }
    /// Its place in the column, from the top.
    int Row() const { return placeholder->Host().SiblingIndex(); }
    ResolvedStates ResolvedState() const { return resolvedState; }
    bool HasImage() const { return hasImage; }
    Ref<Sprite> Image() const { return image; }
    bool HasText() const { return hasText; }
    /// That its text needs, in the smallest letters that it can have.
    float LeastHeight();
    std::string Text() const { return text; }
    /// The other half.
    const Ref<ConnectTextButton>& Counterpart() const { return counterpart; }
    static void MakePair(const Ref<ConnectTextButton>& left, const Ref<ConnectTextButton>& right);
    /// At the edge that faces the other column.
    const Ref<UiRect>& ConnectionRect() const {
        return side == Sides::Left ? rightConnectionPoint : leftConnectionPoint;
    }
    /// Where lines end, as seen from the parent.
    Vector2 ConnectionPoint() const;

    /// Its answer, and the ring that faces the other column.
    void ShowCorrectVisuals();
    void SetFillColor(Color color);
    void SetPositive();
    /// A tap has picked it; the next one picks its partner.
    void SetPicked(bool value);
    /// It can be tried again.
    void SetNegative();
    /// Nobody has found its pair. Lines cross, so both halves have its number.
    void SetNotSelected(Color color, int number);

    /// The one that draws a line from it, or did so last.
    const Ref<PointerData>& Finger() const { return finger; }
    void OnPointerDown(PointerData& data) override;
    void OnPointerUp(PointerData& data) override;
    void OnPointerClick(PointerData& data) override;
    void OnPointerEnter(PointerData& data) override;
    void OnPointerExit(PointerData& data) override;
    /// A finger that draws a line doesn't scroll.
    void OnDrag(PointerData&) override {}

protected:
    void Started() override;
    void Update() override;

private:
    bool CanBeJoined() const;
    /// Shows it where lines begin.
    void Mark(bool isRight);
    void Follow(float share);
    /// Long answers get smaller letters when there are many.
    void FitText();
    void Flash(Color color);

    Ref<UiRect> leftConnectionPoint, rightConnectionPoint;
    std::vector<Ref<Graphic>> fillImages;
    Ref<RichTextUi> textField;
    float fontSize = 0; ///< as authored
    Ref<Graphic> imageResultOverlay;
    BoolObservable hasImage, hasText;
    SpriteObservable image;
    StringObservable text;

    Sides side = Sides::Right;
    ResolvedStates resolvedState = ResolvedStates::None;
    Ref<ConnectTextButton> counterpart;
    Ref<UiRect> placeholder;
    Ref<ConnectMinigameElementControl> owner;
    Ref<PointerData> finger;
    bool isFollowing = false, isShaking = false;
};

}
