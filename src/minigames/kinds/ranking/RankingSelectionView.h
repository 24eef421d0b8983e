#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Touchable.h"
#include "minigames/framework/landscape/AnswerSignals.h"
#include "minigames/framework/landscape/DraggableAnswer.h"

namespace merivo::minigames {

/// A row that shows its rank.
class SelectableRankingAnswer final : public DraggableAnswer<SelectableRankingAnswer>, public AnswerSignals {
    TYPE(SelectableRankingAnswer, DraggableAnswer<SelectableRankingAnswer>)
    static void Describe(TypeBuilder<SelectableRankingAnswer>& type);

public:
    ItemEvent& OnDragStarted() { return dragStarted; }
    ItemEvent& OnDragged() { return dragging; }
    ItemEvent& OnDragEnded() { return dragEnded; }

    std::string Text() const { return text; }
    void SetText(std::string value) { text.Set(this, std::move(value), "Text"); }
    std::string IndexText() const { return indexText; }
    void SetIndexText(std::string value) { indexText.Set(this, std::move(value), "IndexText"); }
    Color BackgroundColor() const { return backgroundColor; }
    void SetBackgroundColor(Color value) { backgroundColor.Set(this, value, "BackgroundColor"); }

    /// Goes to a rank, counted from 0 at the top.
    void SetIndex(int value);
    int Index() const { return index; }
    void Reveal(bool isCorrect);
    /// It has come to its place after a drag.
    void FinishedMoving() { Host().SetSiblingIndex(0); }

    void OnPointerEnter(PointerData& data) override;
    void OnPointerExit(PointerData& data) override;

    int correctIndex = 0;
    bool isLocked = false;

protected:
    bool CanBeDragged() const override { return !isLocked; }

private:
    int index = 0;
    StringObservable text, indexText;
    ColorObservable backgroundColor;
};

/// Rows that make room for the one under the finger. A tap picks one, and the next tap tells its place.
class RankingSelectionView : public AnswerList<Ref<CompetenceAnswer>, SelectableRankingAnswer>, public ICarrier {
    using Base = AnswerList<Ref<CompetenceAnswer>, SelectableRankingAnswer>;
    TYPE(RankingSelectionView, Base)
    static void Describe(TypeBuilder<RankingSelectionView>& type);

public:
    using Row = Ref<SelectableRankingAnswer>;
    /// In their right order.
    std::vector<Row> GetAnswerList() { return Items(); }
    void MoveToCorrectPositions();
    /// Of a rank, in the view.
    Vector2 GetPosition(int index) const;
    /// The nearest rank.
    int GetIndexOfY(float y) const;
    void MoveAnswers(const Row& dragged, int newIndex);
    std::vector<Vector2> PlacesFor(const Ref<SceneObject>& carried) override;

protected:
    void OnAfterPopulate() override;
    void RectChanged() override { FitRows(); }
    /// As wide as there is room, unless it is said otherwise.
    virtual float RowWidth() const;

private:
    void HandleDragStarted(const Row& row);
    void HandleDragged(const Row& row);
    void HandleDragEnded(const Row& row);
    void HandleTapped(const Row& row);
    void Pick(const Row& row);
    void FitRows();

    int answerHeight = 110, spacing = 4;
    Ref<Image> image; ///< beside the rows; not when there are many
    float totalHeight = 0;
    std::vector<Row> movementHelperList; ///< by their present rank
    Row picked;
};

}
