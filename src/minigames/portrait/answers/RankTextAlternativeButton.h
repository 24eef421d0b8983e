#pragma once

#include "engine/input/PointerHandlers.h"
#include "engine/time/Tween.h"
#include "minigames/portrait/answers/QuizButton.h"

namespace merivo {
class Graphic;
class RichTextUi;
class UiRect;
}

namespace merivo::portrait {

/// A row that a finger drags to its rank. The `RankList` moves it.
class RankTextAlternativeButton final : public QuizButton,
                                        public IPotentialDrag,
                                        public IBeginDrag,
                                        public IDrag,
                                        public IEndDrag,
                                        public IPointerClick,
                                        public IPointerUp,
                                        public IPointerDown {
    TYPE(RankTextAlternativeButton, QuizButton)
    static void Describe(TypeBuilder<RankTextAlternativeButton>& type);

public:
    // With the present index.
    IEngineEvent<int>& StartDrag() { return startDrag; }
    IEngineEvent<int>& Drag() { return drag; }
    IEngineEvent<int>& EndDrag() { return endDrag; }
    IEngineEvent<int>& Tapped() { return tapped; }

    /// Its rank, counted from 0 at the top, and the one that would be right.
    int Index() const { return index; }
    void SetIndex(int value) { index = value; }
    int CorrectIndex() const { return correctIndex; }
    void SetCorrectIndex(int value) { correctIndex = value; }
    bool IsInPlace() const { return index == correctIndex; }
    /// Where the finger wants it, in the world.
    Vector2 DesiredPosition() const { return desiredPosition; }
    bool IsCarriedByKeys() const { return carried == Carried::ByKeys; }
    /// The drag that ends was a tap: the finger has hardly moved.
    bool IsTapped() const { return carried == Carried::Hardly; }

    /// No finger moves it then. One that holds it loses it.
    void SetLocked(bool value);
    bool Locked() const { return isLocked; }
    /// While it is held, it covers the number of its place, and shows that itself.
    void SetRank(std::string value) { rank.Set(this, std::move(value)); }
    std::string Rank() const { return rank; }
    /// It lies in its place again, below the numbers.
    void FinishedMoving();
    /// To this height in its list.
    void SlideTo(float y, float seconds);
    /// Over all others and the numbers.
    void SlideOver(float y, float seconds);
    /// A tap has picked it, and the next one moves it. It comes down when it has slid to its place.
    void SetPicked(bool value);

    void SetFontSize(int size) override { fontSize.Set(this, static_cast<float>(size)); }
    float FontSize() const { return fontSize; }
    /// Whether it is in its place.
    void ShowCorrectHint() override;

    void OnPotentialDrag(PointerData& data) override;
    /// Where the list scrolls, a finger does that with all of a row but its grip.
    bool WantsDrag(const PointerData& data) const override;
    void OnBeginDrag(PointerData& data) override;
    void OnDrag(PointerData& data) override;
    void OnEndDrag(PointerData& data) override;
    void OnPointerClick(PointerData& data) override;
    void OnPointerUp(PointerData& data) override;
    void OnPointerDown(PointerData& data) override;

private:
    enum class Hold { None, Pressed, Dragged };
    enum class Carried { Hardly, ByFinger, ByKeys };

    /// Whether it listens to this finger.
    bool Heeds(const PointerData& data, const char* what);
    /// Over the others, with its rank on it.
    void TakeUp();
    void Turn(float degrees);
    Ref<Tween> Resize(float size);
    /// Once it has its own size again, the number of its place is seen in place of its rank.
    void Lower();

    Ref<RichTextUi> answerTextField;
    Ref<Graphic> result; ///< has the colour of the result; without it, the words have
    Ref<UiRect> grip;
    Event<int> startDrag, drag, endDrag, tapped;
    StringObservable rank;
    FloatObservable fontSize{45};
    BoolObservable isHeld; ///< it casts a deeper shadow
    int index = 0, correctIndex = 0;
    bool isLocked = false, isPicked = false;
    Hold hold = Hold::None;
    Carried carried = Carried::ByFinger; ///< by the last drag
    Vector2 desiredPosition;
    Ref<Tween> slide;
};

}
