/*
 * Shows the answers of a ranking as a column of rows in random ranks and lets the learner reorder
 * them by dragging or with two taps. Both ways meet in MoveAnswers, which reorders
 * movementHelperList, renumbers the rows and slides the others aside. GetPosition turns a rank
 * into a place and GetIndexOfY turns a height back into a rank; both need the list and totalHeight
 * that OnAfterPopulate sets. A row's Index must agree with its place in the list, because the
 * handlers compare the two. MoveToCorrectPositions ends the exercise by locking the rows and
 * sliding them to their right ranks.
 */
#include "minigames/kinds/ranking/RankingSelectionView.h"

#include <numeric>

#include "engine/ui/LayoutElement.h"
#include "engine/ui/LineLayout.h"
#include "foundation/extensions/Rects.h"
#include "model/scoring/ScoreColors.h"
#include "ui/components/GraphicTweens.h"
#include "world/audio/AudioManager.h"

namespace merivo::minigames {

static Ref<Tween> MoveTo(SceneObject& row, Vector2 place, float seconds) {
    return Tweens::To(row, &SceneObject::LocalPosition, &SceneObject::SetLocalPosition, place, seconds);
}

// Animates only the height: x is read afresh at each step, so a change of x made meanwhile isn't
// overwritten.
static void MoveToHeight(SceneObject& row, float y, float seconds) {
    auto* object = &row; // kept by the tween
    Tweens::To<float>(
        row, [object] { return object->LocalPosition().y; },
        [object](float value) { object->SetLocalPosition({object->LocalPosition().x, value}); }, y, seconds);
}

static void Resize(SceneObject& row, float size, float seconds) {
    Tweens::To(row, &SceneObject::LocalScale, &SceneObject::SetLocalScale, {size, size, 0}, seconds);
}

/// Belongs to the component: a drag ends the other tweens of the object, when a finger has only begun to turn it.
static void Turn(SelectableRankingAnswer& row, float degrees) {
    auto* object = &row.Host();
    Tweens::To<Quaternion>(
        row, [object] { return object->LocalRotation(); },
        [object](Quaternion value) { object->SetLocalRotation(value); }, Quaternion::Euler({0, 0, degrees}), 0.3f);
}

// The rows

void SelectableRankingAnswer::Describe(TypeBuilder<SelectableRankingAnswer>& type) {
    AddFields(type);
    type.Property("Text", &SelectableRankingAnswer::text)
        .Property("IndexText", &SelectableRankingAnswer::indexText)
        .Property("BackgroundColor", &SelectableRankingAnswer::backgroundColor);
}

// Ranks count from 0 but are shown from 1, so rank 0 reads "1".
void SelectableRankingAnswer::SetIndex(int value) {
    index = value;
    if (Data()) SetText(Data()->alternative.text.Value());
    SetIndexText(std::to_string(value + 1));
}

void SelectableRankingAnswer::OnPointerEnter(PointerData&) {
    if (!isLocked) Turn(*this, 1);
}

void SelectableRankingAnswer::OnPointerExit(PointerData&) {
    if (!isLocked) Turn(*this, 0);
}

void SelectableRankingAnswer::Reveal(bool isCorrect) {
    auto& colors = Settings::Get<ScoreColors>();
    if (isCorrect) ShowSignal(true);
    SetIsIndicatorVisible(true);
    SetIndicatorColor(isCorrect ? colors.positive : colors.negative);
    const bool hasTextBesideIndicator = merivo::IsAlive(GetComponent<RowLayout>());
    // Without a RowLayout on the row the indicator's text is white; with one it takes the colour
    // of the result.
    SetIndicatorTextColor(!hasTextBesideIndicator ? Color::White() : isCorrect ? Color::Green() : Color::Red());
    PunchScale(&Host(), {0.1f, 0.1f, 0}, 0.2f);
}

// The view

void RankingSelectionView::Describe(TypeBuilder<RankingSelectionView>& type) {
    type.Field("answerHeight", &RankingSelectionView::answerHeight)
        .Field("spacing", &RankingSelectionView::spacing)
        .Field("image", &RankingSelectionView::image)
        .Refers(&RankingSelectionView::movementHelperList)
        .Refers(&RankingSelectionView::picked);
}

void RankingSelectionView::OnAfterPopulate() {
    // A row still picked from before would make the first tap move it instead of picking one.
    Pick(nullptr);
    Touchable::SetAllEnabled(Host(), true);
    // Items come in their right order, so the loop below can use i as correctIndex. The list is
    // sorted by rank only afterwards.
    movementHelperList = Items();
    const int count = static_cast<int>(movementHelperList.size());
    // There is a gap between rows but none after the last: 5 rows with the default sizes give 5 *
    // (110 + 4) - 4 = 566.
    totalHeight = static_cast<float>(count * (answerHeight + spacing) - spacing);
    // Only the picture's object is switched off from 7 rows on. The member stays set, so RowWidth
    // and GetPosition still take their branch for an image.
    if (image) image->Host().SetActive(count < 7);
    if (auto element = GetComponent<LayoutElement>()) {
        if (image) element->SetMinSize(Axis::Vertical, totalHeight);
        else element->SetPreferredSize(Axis::Vertical, totalHeight);
    }
    // Entry i is the starting rank of answer i. With {2, 0, 1}, the answer that belongs first
    // starts at rank 2 and shows "3".
    std::vector<int> places(count);
    std::iota(places.begin(), places.end(), 0);
    places = Randomized(places);
    for (int i = 0; i < count; i++) {
        auto& row = *movementHelperList[i];
        row.Host().SetParent(&Host(), Keep::LocalPlacement);
        row.correctIndex = i;
        row.isLocked = false;
        row.HideSignals();
        row.SetIndex(places[i]);
        MoveTo(row.Host(), GetPosition(places[i]), 0.1f);
        row.OnDragStarted().Subscribe(Bind<&RankingSelectionView::HandleDragStarted>(this));
        row.OnDragged().Subscribe(Bind<&RankingSelectionView::HandleDragged>(this));
        row.OnDragEnded().Subscribe(Bind<&RankingSelectionView::HandleDragEnded>(this));
        row.OnTapped().Subscribe(Bind<&RankingSelectionView::HandleTapped>(this));
    }
    // From here on the place in the list is the rank, which MoveAnswers keeps true. With ranks {2,
    // 0, 1} the list becomes answers 1, 2, 0.
    std::ranges::sort(movementHelperList, {}, [](auto& row) { return row->Index(); });
    FitRows();
}

// A parent 700 wide leaves 700 - 4 - 50 = 646 beside an image, or 696 without one. With no parent
// rect the result is 0, and FitRows then leaves the rows as they are.
float RankingSelectionView::RowWidth() const {
    auto* around = Host().Parent() ? Host().Parent()->Rect() : nullptr;
    return around ? around->Size().x - static_cast<float>(spacing) - (image ? 50 : 0) : 0;
}

void RankingSelectionView::FitRows() {
    const float width = RowWidth();
    if (width <= 0) return;
    for (auto& row : movementHelperList)
        if (row) SetSize(*row->Host().Rect(), {width, static_cast<float>(answerHeight)});
}

// Height falls as the rank grows. For 5 rows and a total of 566 the step is 113.2: with an image,
// rank 0 lies at 509.4 and rank 4 at 56.6; without one, they lie at 259 and -193.8.
Vector2 RankingSelectionView::GetPosition(int index) const {
    if (movementHelperList.empty()) return {};
    const float count = static_cast<float>(movementHelperList.size()), step = totalHeight / count;
    if (image) return {0, step * (count - static_cast<float>(index) - 0.5f)};
    return {0, totalHeight * 0.5f - step * static_cast<float>(index) - 6.0f * static_cast<float>(spacing)};
}

// Heights beyond either end give the first or last rank. On a tie the upper rank stays, since only
// a smaller distance replaces it.
int RankingSelectionView::GetIndexOfY(float y) const {
    int nearest = 0;
    for (int i = 1; i < static_cast<int>(movementHelperList.size()); i++)
        if (std::abs(y - GetPosition(i).y) < std::abs(y - GetPosition(nearest).y)) nearest = i;
    return nearest;
}

// The new index counts in the list without the dragged row: moving A to 2 in A, B, C, D gives B,
// C, A, D. The dragged row gets its number here, but its movement is left to the caller. The
// reference is used again after the erase, so it must not point into the list itself.
void RankingSelectionView::MoveAnswers(const Row& dragged, int newIndex) {
    AudioManager::Instance()->PlayClipByName("ranking_rearrange");
    auto& rows = movementHelperList;
    std::erase(rows, dragged);
    rows.insert(rows.begin() + std::clamp<int>(newIndex, 0, static_cast<int>(rows.size())), dragged);
    for (int i = 0; i < static_cast<int>(rows.size()); i++) {
        rows[i]->SetIndex(i);
        if (rows[i] != dragged) MoveToHeight(rows[i]->Host(), GetPosition(i).y, 0.4f);
    }
}

void RankingSelectionView::MoveToCorrectPositions() {
    Pick(nullptr);
    Touchable::SetAllEnabled(Host(), false);
    ModifyItems([this](SelectableRankingAnswer& row) {
        row.isLocked = true;
        // Those in their place as well: a finger may still hold one.
        Resize(row.Host(), 1, 0.2f);
        Turn(row, 0);
        MoveTo(row.Host(), GetPosition(row.correctIndex), 0.4f);
        // Only the shown number changes; Index keeps the rank the learner gave.
        row.SetIndexText(std::to_string(row.correctIndex + 1));
    });
}

// Lets go of the row picked before, if there is one; null does no more than that.
void RankingSelectionView::Pick(const Row& row) {
    if (auto before = std::exchange(picked, row)) Resize(before->Host(), 1, 0.2f);
    if (!row) return;
    DrawLast(row->Host());
    Resize(row->Host(), 1.05f, 0.2f);
}

// A second tap on the picked row just puts it down; a tap on another row sends the picked one to
// that row's rank.
void RankingSelectionView::HandleTapped(const Row& row) {
    if (!picked) return Pick(row);
    const int index = row->Index();
    if (index != picked->Index()) {
        MoveAnswers(picked, index);
        MoveToHeight(picked->Host(), GetPosition(index).y, 0.3f);
    }
    // Comes last because the move above still reads picked.
    Pick(nullptr);
}

std::vector<Vector2> RankingSelectionView::PlacesFor(const Ref<SceneObject>& carried) {
    // A row's position need not be its middle, so this offset is added to each rank's place to
    // tell where the middle would come to lie.
    const Vector2 toMiddle = Selectable::MiddleOnScreen(*carried) - carried->Position().Flat();
    std::vector<Vector2> places;
    for (int i = 0; i < static_cast<int>(movementHelperList.size()); i++)
        places.push_back(Host().ToWorld(Vector3(GetPosition(i))).Flat() + toMiddle);
    return places;
}

void RankingSelectionView::HandleDragStarted(const Row& row) {
    Pick(nullptr);
    DrawLast(row->Host());
    Tweens::Kill(row->Host()); // it may still be on its way from the last drag
    // Has to start after Kill, which would end this tween too.
    Resize(row->Host(), 1.1f, 0.2f);
}

void RankingSelectionView::HandleDragged(const Row& row) {
    int index = GetIndexOfY(row->Host().LocalPosition().y);
    // Without this check the sound and the slides would start again with each drag event, even
    // within the same rank.
    if (index != row->Index()) MoveAnswers(row, index);
}

void RankingSelectionView::HandleDragEnded(const Row& row) {
    Resize(row->Host(), 1, 0.2f);
    // The rank was already settled by the last MoveAnswers, so the row only has to glide from the
    // finger to that place.
    MoveTo(row->Host(), GetPosition(row->Index()), 0.3f)
        ->OnComplete(Bind<&SelectableRankingAnswer::FinishedMoving>(row));
}

}
