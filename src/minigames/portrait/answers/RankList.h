#pragma once

#include <optional>

#include "engine/ui/LayoutElement.h"
#include "engine/ui/RichTextUi.h"
#include "engine/ui/Touchable.h"
#include "minigames/portrait/answers/RankTextAlternativeButton.h"

namespace merivo {
class ScrollView;
}

namespace merivo::portrait {

/// Answers that are dragged into an order. They make room for the one under the finger; the numbers of their places
/// stay where they are. A tap picks one, and the next tap tells its place.
class RankList final : public Component, public ICarrier {
    TYPE(RankList, Component)
    static void Describe(TypeBuilder<RankList>& type);

public:
    using Row = Ref<RankTextAlternativeButton>;

    /// What its page says of it.
    struct Parts {
        static void Describe(TypeBuilder<Parts>& type);

        Row buttonTemplate;
        Ref<RichTextUi> numberTemplate;
        Ref<UiRect> buttonsContainer;
        Ref<LayoutElement> answersLayoutElement; ///< gets the height that the list needs
        int buttonHeight = 160;
        float buttonPadding = 20;
        int numberLeftOffset = 50;
    };
    void SetParts(Parts value) { parts = std::move(value); }

    /// Takes the answers in their right order, and shows them in one by chance, which can be the same.
    void Populate(const std::vector<Ref<QuestionAnswer>>& answers);
    /// So many places, each with a row that has no answer yet.
    void CreateElements(int count);
    void ClearElements();
    /// By their present rank.
    const std::vector<Row>& Buttons() const { return buttons; }
    void Lock();
    // What a row that is dragged calls, with its present place.
    void OnStartDragButton(int index);
    void OnDragButton(int index);
    void OnEndDragButton(int index);
    /// The place at that height.
    int GetIndexOfY(float y) const;
    /// None on the very edge of the outermost ones.
    std::optional<int> FindIndexOfY(float y) const;
    void MoveButtons(int index, int newIndex);
    std::vector<Vector2> PlacesFor(const Ref<SceneObject>& carried) override;
    /// Those that weren't in it.
    void MoveToCorrectPositions(float seconds);
    /// What the list lies in, when not all of that fits on the screen.
    Ref<ScrollView> FindScroller() const;
    /// Scrolls there.
    void Reveal(const Row& row, float seconds);

protected:
    void RectChanged() override { Arrange(); }
    /// A row that is held over the edge of the view takes it along.
    void Update() override;

private:
    void OnTapButton(int index);
    void PutDownPicked();

    /// Puts all in their places, each as high as the longest answer needs.
    void Arrange();
    float SlotHeight(int index) const;
    /// So far from the row's edge, whatever the number is anchored to.
    float NumberPlace(const UiRect& number, const UiRect& row) const;

    Ref<SceneObject> frameTemplate; ///< what is seen of a place that is free; or none
    Ref<UiRect> framesContainer;
    Parts parts;

    std::vector<Row> buttons;
    std::vector<Ref<RichTextUi>> numbers;
    std::vector<Ref<UiRect>> frames;
    Row draggedButton, picked;
    float firstHeight = 0, pitch = 0; ///< of the uppermost place, and from one to the next
};

}
