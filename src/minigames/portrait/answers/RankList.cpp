/*
 * Shows answers as shuffled rows that the learner brings into order by dragging, or by tapping a
 * row and then a place. The position of a row in buttons is its place, and MoveButtons keeps that
 * and the index of each button in step. Numbers and frames belong to the places and don't move
 * with the rows. Arrange works out firstHeight and pitch, on which SlotHeight and so every later
 * movement depends. At the end Lock stops the input, and MoveToCorrectPositions shows the
 * solution.
 */
#include "minigames/portrait/answers/RankList.h"

#include <numeric>

#include "engine/time/Clock.h"
#include "engine/ui/ScrollView.h"
#include "foundation/extensions/Rects.h"
#include "foundation/extensions/ScrollReveal.h"
#include "minigames/portrait/Util.h"

namespace merivo::portrait {

void RankList::Parts::Describe(TypeBuilder<Parts>& type) {
    type.Refers(&Parts::buttonTemplate)
        .Refers(&Parts::numberTemplate)
        .Refers(&Parts::buttonsContainer)
        .Refers(&Parts::answersLayoutElement);
}

void RankList::Describe(TypeBuilder<RankList>& type) {
    type.Field("frameTemplate", &RankList::frameTemplate)
        .Field("framesContainer", &RankList::framesContainer)
        .Refers(&RankList::parts)
        .Refers(&RankList::buttons)
        .Refers(&RankList::numbers)
        .Refers(&RankList::frames)
        .Refers(&RankList::draggedButton)
        .Refers(&RankList::picked);
}

// The references go along with the objects, the dragged and the picked row included, so that no
// handler works on a row that was deleted.
void RankList::ClearElements() {
    Util::DeleteChildren(parts.buttonsContainer->Host(), true);
    if (framesContainer) Util::DeleteChildren(framesContainer->Host(), true);
    buttons.clear();
    numbers.clear();
    frames.clear();
    draggedButton = picked = nullptr;
}

void RankList::CreateElements(int count) {
    ClearElements();
    // Rows, numbers and frames are made in equal count, so one index fits all three; without a
    // template, frames stays empty.
    for (int i = 0; i < count; i++) {
        buttons.push_back(Instantiate(parts.buttonTemplate, &parts.buttonsContainer->Host()));
        buttons.back()->SetRank(" "); // until it is held
        if (frameTemplate) frames.emplace_back(Instantiate(frameTemplate, &framesContainer->Host())->Rect());
    }
    for (int i = 0; i < count; i++) { // over the rows
        numbers.push_back(Instantiate(parts.numberTemplate, &parts.buttonsContainer->Host()));
        numbers.back()->SetText(std::to_string(i + 1));
    }
    Arrange();
}

void RankList::Populate(const std::vector<Ref<QuestionAnswer>>& answers) {
    CreateElements(static_cast<int>(answers.size()));
    // A shuffled list of all places. With 2, 0, 1 the first answer goes to row 2, with index 2 and
    // correct index 0.
    std::vector<int> places(answers.size());
    std::iota(places.begin(), places.end(), 0);
    places = Randomized(places);
    const int fontSize = QuizButton::FontSizeFor(answers);
    for (size_t i = 0; i < answers.size(); i++) {
        auto& button = buttons[places[i]];
        button->StartDrag().Subscribe(Bind<&RankList::OnStartDragButton>(this));
        button->Drag().Subscribe(Bind<&RankList::OnDragButton>(this));
        button->EndDrag().Subscribe(Bind<&RankList::OnEndDragButton>(this));
        button->Tapped().Subscribe(Bind<&RankList::OnTapButton>(this));
        button->SetFontSize(fontSize);
        button->SetQuestionAnswer(answers[i]);
        button->SetIndex(places[i]);
        button->SetCorrectIndex(static_cast<int>(i));
    }
    Arrange(); // long answers need higher rows
}

// Places

constexpr float RoomAbove = 30;

void RankList::Arrange() {
    if (buttons.empty()) return;
    const float count = static_cast<float>(buttons.size());
    // With a button height of 100, a padding of 10 and three rows this is 300 + 40 + 20 = 360. The
    // first row is then at (360 - 100) / 2 - 30 = 100 and the pitch is 110, which gives the places
    // 100, -10 and -120.
    auto total = [&](float height) { return count * height + parts.buttonPadding * (count + 1) + 20; };
    float height = static_cast<float>(parts.buttonHeight);
    // The tallest text sets the height of all rows, since a single pitch has to fit every place.
    // At a button height of 100, a text of 90 needs 115.
    for (auto& button : buttons)
        if (auto text = button->Host().FindBelow<RichTextUi>()) {
            const float around = static_cast<float>(parts.buttonHeight) / 4;
            height = std::max(height, text->PreferredSize(Axis::Vertical) + around);
        }
    parts.answersLayoutElement->SetMinSize(Axis::Vertical, total(height));
    firstHeight = (total(height) - height) / 2 - RoomAbove;
    pitch = height + parts.buttonPadding;
    for (size_t i = 0; i < buttons.size(); i++) {
        const float y = SlotHeight(static_cast<int>(i));
        auto& row = *buttons[i]->Host().Rect();
        numbers[i]->Rect().SetAnchoredPosition({NumberPlace(numbers[i]->Rect(), row), y});
        SetHeight(row, height);
        // The row that is being dragged stays where the learner holds it.
        if (buttons[i] != draggedButton) buttons[i]->SlideTo(y, 0);
        if (frames.empty()) continue;
        SetHeight(*frames[i], height);
        frames[i]->SetAnchoredPosition({0, y});
    }
}

float RankList::NumberPlace(const UiRect& number, const UiRect& row) const {
    const float offset = static_cast<float>(parts.numberLeftOffset), anchor = number.AnchorMin().x;
    // Measured from the middle, the left edge is half a width away: an offset of 20 in a row of
    // 600 gives -280.
    if (anchor == 0.5f) return offset - row.Size().x / 2;
    return anchor > 0 ? -offset : offset; // at the right where one reads from there
}

float RankList::SlotHeight(int index) const { return firstHeight - pitch * static_cast<float>(index); }

// Without rows this is -1, so it is of use only when there are some.
int RankList::GetIndexOfY(float y) const { return FindIndexOfY(y).value_or(static_cast<int>(buttons.size()) - 1); }

std::optional<int> RankList::FindIndexOfY(float y) const {
    // A row takes a place a little before it covers half of it on its way up.
    constexpr float overlap = 5;
    const float early = RoomAbove - parts.buttonPadding, reach = (pitch + overlap) / 2;
    const int count = static_cast<int>(buttons.size());
    // From the top down, so where two places overlap the upper one wins. With the places 100, -10
    // and -120, a pitch of 110 and a padding of 10, early is 20 and reach 57.5. A y of 65 is then
    // 55 below the first middle and 55 above the second, and gives 0. Beyond either end it is the
    // first or the last place.
    for (int i = 0; i < count; i++) {
        const float above = y - (SlotHeight(i) + early);
        if (above > reach) return 0;
        if (above > -reach && above < reach) return i;
        if (i == count - 1 && above < -reach) return i;
    }
    return {};
}

// Dragging

void RankList::OnStartDragButton(int index) { draggedButton = buttons.at(index); }

void RankList::OnDragButton(int index) {
    // A copy of the reference, because MoveButtons reorders the vector before the row is used
    // again.
    auto row = buttons.at(index);
    const Rect room = parts.buttonsContainer->Rect();
    const auto wanted = parts.buttonsContainer->Host().ToLocal(row->DesiredPosition());
    if (!wanted || row != draggedButton) return;
    auto& rect = *row->Host().Rect();
    // Only the height follows the pointer, and it stays within the container.
    rect.SetAnchoredPosition({rect.AnchoredPosition().x, std::clamp(wanted->y, room.Min().y, room.Max().y)});
    const int newIndex = GetIndexOfY(rect.AnchoredPosition().y);
    if (newIndex == index) return;
    MoveButtons(index, newIndex);
    row->SetRank(std::to_string(newIndex + 1));
}

void RankList::MoveButtons(int index, int newIndex) {
    auto row = buttons.at(index);
    // The new index counts without the row itself: moving A in A, B, C, D from 0 to 2 first leaves
    // B, C, D and then gives B, C, A, D. The others slide to their places, while the moved row is
    // left to the caller, who may still be dragging it.
    buttons.erase(buttons.begin() + index);
    buttons.insert(buttons.begin() + std::min(newIndex, static_cast<int>(buttons.size())), row);
    for (int i = 0; i < static_cast<int>(buttons.size()); i++) {
        buttons[i]->SetIndex(i);
        if (buttons[i] != row) buttons[i]->SlideTo(SlotHeight(i), 0.4f);
    }
}

void RankList::OnEndDragButton(int index) {
    buttons.at(index)->SlideTo(SlotHeight(index), 0.3f);
    draggedButton = nullptr;
    if (!buttons.at(index)->IsTapped()) PutDownPicked(); // else the tap says what becomes of it
    // The frame already is where the row is still sliding to, so the view scrolls to the final
    // place.
    if (auto view = FindScroller(); view && !frames.empty() && buttons.at(index)->IsCarriedByKeys())
        view->Reveal(*frames.at(index));
}

// Scrolling

Ref<ScrollView> RankList::FindScroller() const {
    // Gives a view only if its scaled content is more than 1 higher than the viewport. Update
    // relies on this when it divides by the hidden height.
    auto view = Host().FindAbove<ScrollView>();
    if (!view || !view->Content()) return {};
    const float height = view->Content()->Size().y * view->Content()->Host().LocalScale().y;
    return height > view->Viewport()->Size().y + 1 ? view : nullptr;
}

void RankList::Update() {
    // Keys say where a row goes on the screen, which would go on for ever.
    if (!draggedButton || draggedButton->IsCarriedByKeys()) return;
    auto view = FindScroller();
    if (!view) return;
    const Rect seen = GetScreenRect(*view->Viewport()), row = GetScreenRect(*draggedButton->Host().Rect());
    // 1 scrolls up and -1 down. The upper edge is checked first, so a row that sticks out at both
    // ends goes up.
    const float direction = row.Max().y > seen.Max().y ? 1 : row.Min().y < seen.Min().y ? -1 : 0;
    if (direction == 0) return;
    constexpr float rowsPerSecond = 4;
    const float scale = view->Content()->Host().LocalScale().y;
    const float hidden = view->Content()->Size().y * scale - view->Viewport()->Size().y;
    // The scroll position runs from 0 to 1 over the hidden part, so the distance is divided by
    // that. With a pitch of 110, a scale of 1, 0.02 seconds and 880 hidden, it is 8.8 / 880 =
    // 0.01.
    const float way = direction * rowsPerSecond * pitch * scale * static_cast<float>(Clock::DeltaTime()) / hidden;
    view->SetVerticalPosition(std::clamp(view->VerticalPosition() + way, 0.0f, 1.0f));
    // The places have moved under a pointer that may be still, so the row's position and index are
    // worked out anew.
    OnDragButton(draggedButton->Index());
}

void RankList::Reveal(const Row& row, float seconds) {
    auto view = FindScroller();
    if (!view) return;
    // Ends the view's own movement, which would otherwise work against the tween.
    view->Stop();
    auto content = view->Content();
    const float way = GetContentRectLocalAxisDeltaToShowItem(*view, row->Host().Rect(), 1);
    Tweens::To<float>(
        content, [content] { return content->AnchoredPosition().y; },
        [content](float y) { content->SetAnchoredPosition({content->AnchoredPosition().x, y}); },
        content->AnchoredPosition().y + way, seconds);
}

// Taps and keys

void RankList::OnTapButton(int index) {
    // The first tap picks a row up. The second puts it down where it was if it hits the same row,
    // or else moves it to the place that was tapped.
    if (!picked) {
        picked = buttons.at(index);
        return picked->SetPicked(true);
    }
    if (index != picked->Index()) {
        buttons.at(index)->SetRank(""); // it leaves that place
        MoveButtons(picked->Index(), index);
    }
    PutDownPicked();
}

void RankList::PutDownPicked() {
    // Emptied first, so a further call finds nothing to put down. The row slides to its current
    // index, which after a move is the new place; MoveButtons itself doesn't slide it there.
    auto row = std::exchange(picked, nullptr);
    if (!row) return;
    row->SetPicked(false);
    row->SlideTo(SlotHeight(row->Index()), 0.3f);
}

std::vector<Vector2> RankList::PlacesFor(const Ref<SceneObject>&) {
    std::vector<Vector2> places;
    // Frames stand still while rows slide, so the places are reliable at any moment; without
    // frames there are none.
    for (auto& frame : frames) places.push_back(Selectable::MiddleOnScreen(frame->Host()));
    return places;
}

// Afterwards

void RankList::Lock() {
    PutDownPicked();
    Touchable::SetAllEnabled(Host(), false);
    // Loops over a copy, so that changes to buttons during the calls can't disturb it.
    for (auto& button : std::vector(buttons)) button->SetLocked(true);
}

// Only moves what is seen: buttons and the indexes stay as the learner left them. A row with index
// 2 and correct index 0 slides to the first place.
void RankList::MoveToCorrectPositions(float seconds) {
    for (auto& button : buttons) {
        if (!button || button->IsInPlace()) continue;
        button->SlideOver(SlotHeight(button->CorrectIndex()), seconds);
    }
}

}
