#pragma once

#include "engine/ui/Button.h"
#include "minigames/framework/content/MinigameAnswers.h"
#include "minigames/framework/landscape/DraggableAnswer.h"
#include "minigames/portrait/answers/AnswerLook.h"

namespace merivo {

class ConnectMinigamePanel;

/// A piece that lies around until it is joined to its partner.
class SelectableConnectMinigameAnswer final : public DraggableAnswer<SelectableConnectMinigameAnswer> {
    TYPE(SelectableConnectMinigameAnswer, DraggableAnswer<SelectableConnectMinigameAnswer>)
    static void Describe(TypeBuilder<SelectableConnectMinigameAnswer>& type);

public:
    ItemEvent& DragStarted() { return dragStarted; }
    ItemEvent& Dragging() { return dragging; }
    ItemEvent& DragEnded() { return dragEnded; }

    merivo::Rect Rect() const { return Host().Rect()->Rect(); }

    // They take half a second, and take the place of the one before.
    Ref<Tween> RotateTween(float degrees, bool relative = false);
    Ref<Tween> MoveTween(Vector2 position);
    /// Goes to the side of its partner.
    void SnapTween(SelectableConnectMinigameAnswer& target);
    /// Nods to both sides.
    void IndicatorTween();
    /// That of a result, over its own; none stands for the look before that.
    void SetColour(std::optional<Color> colour);
    void SetIsLeft(bool value);
    /// Long texts have smaller letters, so that all of them can be read.
    void FitWords();
    Ref<portrait::AnswerLook> Look() const { return GetComponent<portrait::AnswerLook>(); }

    bool isFinished = false;                      ///< it stays where it is
    bool isLeft = false;                          ///< in its pair
    Ref<SelectableConnectMinigameAnswer> partner; ///< beside which it came to lie
    Vector2 startPosition;
    int startRotation = 0;

protected:
    bool CanBeDragged() const override { return !isFinished; }

private:
    Ref<Tween> moveTween, rotateTween;
    float fontSize = 0; ///< as authored
};

/// The pieces of a connect element, and what happens when one is dropped on another.
class ConnectMinigameSelectionView final : public AnswerList<Ref<CompetenceAnswer>, SelectableConnectMinigameAnswer> {
    using Base = AnswerList<Ref<CompetenceAnswer>, SelectableConnectMinigameAnswer>;
    TYPE(ConnectMinigameSelectionView, Base)
    static void Describe(TypeBuilder<ConnectMinigameSelectionView>& type);

public:
    using Piece = Ref<SelectableConnectMinigameAnswer>;
    /// Strews the pieces about the view.
    void Spawns(const Ref<ConnectMinigamePanel>& panel);
    void HideContinue();
    void UpdateAttempts();
    /// The piece that this one lies on.
    Piece Nearby(const Piece& piece);

protected:
    void OnAfterPopulate() override;
    void RectChanged() override;

private:
    /// Finds a place for each, and leads it there. False where they lie closer than they should.
    bool Strew();
    void HandleDragStarted(const Piece& dragged);
    void HandleDragged(const Piece& dragged);
    void HandleDropped(const Piece& dragged);
    /// The first tap picks a piece, the second one its partner. So do keys: a piece that they carried would hide the
    /// words of the other one.
    void HandleTapped(const Piece& piece);
    void Pick(const Piece& piece);
    void Try(const Piece& piece, const Piece& candidate);
    void Connect(const Piece& dragged, const Piece& candidate);
    void Reject(const Piece& dragged, const Piece& candidate);
    bool BelongTogether(const Piece& piece, const Piece& other) const;
    /// Of the pairs that nobody found; both halves have the same.
    void ShowNumbers();
    /// No attempt is left.
    void Close();

    Ref<RichTextUi> numberOfAnswersText;
    Ref<Button> continueButton;
    Ref<ConnectMinigamePanel> connectMinigamePanel;
    Vector2 strewnOver; ///< the size of the view then
    int mistakes = 0;
    Piece nearby, picked;
};

}
