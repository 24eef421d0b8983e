/*
 * Lets the learner join halves from two columns and scores each attempt. Placeholders in the
 * columns keep the layout, while the buttons themselves lie in overlayParent. A line is drawn
 * through Select, Attach and Deselect; Tap does the same with two taps and keeps the first in
 * picked. Both ways end in Judge, which pairs up the matching halves, counts the attempt and, on
 * completion, reveals the pairs that are left. connectTextButtons lists left halves only, and
 * their right ones are reached through Counterpart, so these links must stay in step.
 */
#include "minigames/kinds/connect/ConnectMinigameElementControl.h"

#include "engine/input/PointerData.h"
#include "engine/time/Clock.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/ScrollView.h"
#include "foundation/extensions/Rects.h"
#include "minigames/kinds/connect/ConnectAnswerBezierLine.h"
#include "minigames/kinds/connect/ConnectTextButton.h"
#include "minigames/portrait/theme/ThemeColors.h"
#include "services/texts/Texts.h"

namespace merivo::portrait {

void ConnectMinigameElementControl::Describe(TypeBuilder<ConnectMinigameElementControl>& type) {
    type.Field("buttonTemplate", &ConnectMinigameElementControl::buttonTemplate)
        .Field("scrollView", &ConnectMinigameElementControl::scrollView)
        .Field("leftColumn", &ConnectMinigameElementControl::leftColumn)
        .Field("rightColumn", &ConnectMinigameElementControl::rightColumn)
        .Field("overlayParent", &ConnectMinigameElementControl::overlayParent)
        .Field("lineTemplate", &ConnectMinigameElementControl::lineTemplate)
        .Field("lineParent", &ConnectMinigameElementControl::lineParent)
        .Field("effectParent", &ConnectMinigameElementControl::effectParent)
        .Field("positiveParticleSystem", &ConnectMinigameElementControl::positiveParticleSystem)
        .Field("interactionPoint", &ConnectMinigameElementControl::interactionPoint)
        .Field("bezierLineStroke", &ConnectMinigameElementControl::bezierLineStroke)
        .Field("bezierStrokeFill", &ConnectMinigameElementControl::bezierStrokeFill)
        .Field("notSelectedColor", &ConnectMinigameElementControl::notSelectedColor)
        .Field("buttonMovementSpeed", &ConnectMinigameElementControl::buttonMovementSpeed)
        .Field("interactionPointFollowSpeed", &ConnectMinigameElementControl::interactionPointFollowSpeed)
        .Property("QuestionText", &ConnectMinigameElementControl::questionText)
        .Property("CounterText", &ConnectMinigameElementControl::counterText)
        .Refers(&ConnectMinigameElementControl::element)
        .Refers(&ConnectMinigameElementControl::connectTextButtons)
        .Refers(&ConnectMinigameElementControl::selectedButton)
        .Refers(&ConnectMinigameElementControl::attachedButton)
        .Refers(&ConnectMinigameElementControl::picked);
}

std::string ConnectMinigameElementControl::GetWikiWords() const {
    std::string words = questionText;
    // A pair that lacks one half still gives the words of the other.
    if (element)
        for (auto& pair : Pruned(element->answers))
            for (auto& half : {pair->left, pair->right})
                if (half) words += " " + half->alternative.text.Value();
    return words;
}

void ConnectMinigameElementControl::OnMinigameSet() {
    element = MinigameAs<ConnectMinigameElement>("Unable to parse the Minigame to an ConnectMinigameElement");
    // The buttons don't lie in the columns, so they are destroyed by themselves, the right ones by
    // way of the left. Emptying the columns then removes the placeholders.
    for (auto& left : std::exchange(connectTextButtons, {}))
        for (auto& half : {left->Counterpart(), left}) Destroy(&half->Host());
    for (auto& column : {leftColumn, rightColumn}) Util::DeleteChildren(column->Host(), false);
    // This comes before the check of the element, so that without one the page is left empty and
    // holds on to no button of the last question.
    selectedButton = attachedButton = picked = nullptr;
    chosenAnswers.clear();
    selections = 0;
    if (!element) return;
    questionText.Set(this, element->question.Value());
    float readable = 108; // each has the height that the longest one needs
    for (auto& pair : Randomized(element->answers)) {
        if (!pair || !pair->left || !pair->right) continue;
        auto left = CreateButton(true, *pair), right = CreateButton(false, *pair);
        ConnectTextButton::MakePair(left, right);
        connectTextButtons.push_back(left);
        readable = std::max({readable, left->LeastHeight(), right->LeastHeight()});
    }
    // The height is known only when the last button is made, hence a second pass. Halves that need
    // 90 and 150 give 150 to all places; with 90 and 100 it stays at 108.
    for (auto& column : {leftColumn, rightColumn})
        for (auto& place : column->Host().Children())
            if (auto room = place->GetComponent<LayoutElement>()) room->SetMinSize(Axis::Vertical, readable);
    constexpr float highest = 420;
    // With four attempts a column may become 1680 high.
    for (auto& column : {Ref<LineLayout>(leftColumn), Ref<LineLayout>(rightColumn)})
        column->SetMaximumRoom({0, highest * static_cast<float>(Attempts())});
    UpdateCounter();
}

ConnectMinigameElementControl::Button ConnectMinigameElementControl::CreateButton(bool isLeft,
                                                                                  const ConnectAnswer& pair) {
    auto& column = isLeft ? leftColumn->Host() : rightColumn->Host();
    auto placeholder = SceneObject::Create("Placeholder", &column);
    auto room = placeholder->AddComponent<LayoutElement>();
    // Equal flexible sizes let the places in a column share its room evenly.
    room->SetFlexibleSize(Axis::Horizontal, 1);
    room->SetFlexibleSize(Axis::Vertical, 1);
    // Each column is shuffled by itself, so the row of a half doesn't tell where its partner is.
    placeholder->SetSiblingIndex(Random::Range(0, static_cast<int>(column.Children().size())));

    auto button = Instantiate(buttonTemplate, overlayParent.Get());
    // Both halves carry the id of their pair, and Judge compares these ids.
    button->SetQuestionAnswer(
        New<QuestionAnswer>(nullptr, pair.resourceId, (isLeft ? pair.left : pair.right)->alternative, false));
    button->Init(isLeft ? ConnectTextButton::Sides::Left : ConnectTextButton::Sides::Right, placeholder->Rect(), this);
    return button;
}

void ConnectMinigameElementControl::UpdateCounter() {
    // Wrong attempts count too: after one of four, right or wrong, 3 are left.
    counterText.Set(this, Texts::GetFilled("lbl_attempts", {std::to_string(Attempts() - selections)}));
}

void ConnectMinigameElementControl::BeginShowMinigameInternal() {
    HideContinueButton();
    selections = 0;
    interactionPoint->Host().SetActive(false);
    // Without pairs no attempt could be made, and the question would not end.
    if (connectTextButtons.empty()) CompleteEmpty("no pairs");
    else BeginKeysAtTop();
}

void ConnectMinigameElementControl::StopMinigameInternal() {
    // This is cleared first so that Deselect drops the line without judging it.
    attachedButton = nullptr;
    Deselect();
}

// The line that follows the finger

bool ConnectMinigameElementControl::IsDrawnBy(const PointerData& pointer) const {
    // It has to be the very pointer that the selected button holds, so a second finger doesn't
    // count.
    return selectedButton && selectedButton->Finger().Get() == &pointer;
}

void ConnectMinigameElementControl::Select(const Button& button) {
    selectedButton = button;
    // The curve leaves a left half to the right and a right half to the left, towards the other
    // column.
    const float offset = button->Side() == ConnectTextButton::Sides::Left ? HandleOffsetX : -HandleOffsetX;
    for (auto& stroke : {bezierLineStroke, bezierStrokeFill})
        stroke->UpdateHandles({offset, stroke->StartHandle().y}, {-offset, stroke->EndHandle().y});
    // The moving end starts at the button too, so the line grows out of it and doesn't jump from
    // where the last one ended.
    fromVector2 = lerpVector2 = button->ConnectionPoint();
    bezierStrokeFill->UiLineRenderer()->SetColor(ThemeColors::Secondary().value_or(ThemeColors::Primary()));
    interactionPoint->Host().SetActive(true);
}

void ConnectMinigameElementControl::Attach(const Button& button) {
    // A line can't end on the side it came from, which rules out the selected button itself. In
    // that case attachedButton stays as it was.
    if (!selectedButton || button->Side() != selectedButton->Side()) attachedButton = button;
}

void ConnectMinigameElementControl::Update() {
    if (!selectedButton) return;
    auto& finger = selectedButton->Finger(); // none where no press has selected it
    // Keys may hold it for long, and it would lie over the words.
    if (finger && finger->IsByKeys() && !attachedButton &&
        GetScreenRect(*selectedButton->Host().Rect()).Contains(finger->position)) {
        interactionPoint->Host().SetActive(false);
        for (auto& stroke : {bezierLineStroke, bezierStrokeFill}) stroke->ClearLine();
        return;
    }
    if (finger) ScrollToFinger();
    // An attached line ends at the button, so the point that follows the finger is hidden.
    interactionPoint->Host().SetActive(!attachedButton);
    interactionPoint->Host().SetPosition(finger ? Vector3(finger->position) : EventLocation::ScreenClick().Position());
    // The finger would hide its end.
    constexpr Vector2 belowTheFinger{0, -75};
    const Vector2 goal =
        attachedButton ? attachedButton->ConnectionPoint() : interactionPoint->LocalPosition().Flat() + belowTheFinger;
    // The end covers a share of the remaining way each time: at 0.25, a distance of 100 becomes 75
    // and then 56.25. The clamp keeps it from going past the goal.
    lerpVector2 = Lerp(lerpVector2, goal, Clamp01(interactionPointFollowSpeed));
    for (auto& stroke : {bezierLineStroke, bezierStrokeFill}) stroke->UpdateLine(fromVector2, lerpVector2);
}

void ConnectMinigameElementControl::ScrollToFinger() {
    constexpr float edge = 0.1f, speed = 1200;
    const float hidden = scrollView->Content()->Size().y - scrollView->Viewport()->Size().y;
    auto& finger = selectedButton->Finger();
    // If the content fits there is nothing to scroll, and the division by hidden further down
    // would have no sensible result.
    if (hidden <= 0 || finger->IsByKeys()) return;
    const Rect view = GetScreenRect(*scrollView->Viewport());
    const float height = (finger->position.y - view.y) / view.height;
    // The outer tenths of the view scroll, one each way; between them nothing moves.
    const float way = height < edge ? -1 : height > 1 - edge ? 1 : 0;
    // The position is a share from 0 to 1, so the speed is divided by the hidden length: with 600
    // hidden, it takes half a second from end to end.
    if (way != 0)
        scrollView->SetVerticalPosition(
            Clamp01(scrollView->VerticalPosition() + way * speed * Clock::DeltaTime() / hidden));
}

void ConnectMinigameElementControl::Deselect() {
    // Both are emptied before the judging, so a second call finds no line and can't count the same
    // attempt twice.
    const Button from = std::exchange(selectedButton, nullptr), to = std::exchange(attachedButton, nullptr);
    interactionPoint->Host().SetActive(false);
    for (auto& stroke : {bezierLineStroke, bezierStrokeFill}) stroke->ClearLine();
    // A line let go without reaching a button costs no attempt.
    if (from && to) {
        // A button tapped earlier would otherwise stay picked and join up with the next tap.
        Pick(nullptr);
        Judge(from, to);
    }
}

void ConnectMinigameElementControl::Pick(const Button& button) {
    // The old one is unmarked before the new one is marked, so picking the same button again
    // leaves it marked.
    if (auto before = std::exchange(picked, button)) before->SetPicked(false);
    if (button) button->SetPicked(true);
}

void ConnectMinigameElementControl::Tap(const Button& button) {
    // This copy is needed because Pick(nullptr) empties the member before the two are judged.
    const Button first = picked;
    // The first tap picks, and a tap on another half of the same side moves the pick there. A
    // second tap on the same half drops it, and one on the other side makes an attempt.
    if (!first || (first != button && first->Side() == button->Side())) return Pick(button);
    Pick(nullptr);
    if (first != button) Judge(first, button);
}

std::vector<Vector2> ConnectMinigameElementControl::PlacesFor(const Ref<SceneObject>& carried) {
    // The places are on the side opposite the carried half, which must have a ConnectTextButton.
    // The state of the left half speaks for its partner as well.
    const bool isLeft = carried->GetComponent<ConnectTextButton>()->Side() == ConnectTextButton::Sides::Left;
    std::vector<Vector2> places;
    for (auto& left : connectTextButtons)
        if (left->ResolvedState() == ConnectTextButton::ResolvedStates::None)
            places.push_back(Selectable::MiddleOnScreen((isLeft ? left->Counterpart() : left)->Host()));
    return places;
}

// Pairs

void ConnectMinigameElementControl::Judge(const Button& from, const Button& to) {
    // A line may start on either side, but MakePair and the solution line want the left half
    // first.
    const bool isFromLeft = from->Side() == ConnectTextButton::Sides::Left;
    const Button &left = isFromLeft ? from : to, &right = isFromLeft ? to : from;
    const std::string& pairId = left->Answer()->AnswerResourceId();
    // Two empty ids don't make a match, so halves without an id fit only their own partner.
    const bool isCorrect =
        left->Counterpart() == right || (!pairId.empty() && pairId == right->Answer()->AnswerResourceId());
    if (isCorrect) {
        // Of pairs with one id, any two halves match; those that are left then belong together.
        ConnectTextButton::MakePair(right->Counterpart(), left->Counterpart());
        // This has to come second, since the halves left over are found through the old links. If
        // A1 is joined to B2, A2 and B1 become partners first, and then A1 and B2.
        ConnectTextButton::MakePair(left, right);
        left->SetPositive();
        right->SetPositive();
        // A solved half takes no more touches, so it can't be used for another attempt.
        for (auto& half : {left, right}) Touchable::SetAllEnabled(half->Host(), false);
        Instantiate(positiveParticleSystem, effectParent.Get())
            ->SetPosition(Vector3(EventLocation::ScreenClick().Position()));
        // The line finds its other end through Counterpart, so the pair must have been made by
        // now.
        CreateSolutionLine(left, ThemeColors::Positive());
    } else {
        left->SetNegative();
        right->SetNegative();
    }
    // A wrong attempt is kept with an empty id, since it found no pair.
    chosenAnswers.emplace_back(isCorrect ? left->Answer()->AnswerResourceId() : "", isCorrect);
    // The count goes up before the counter is shown, so the text includes this attempt.
    selections++;
    UpdateCounter();
    Score(isCorrect, EventLocation::Screen(from->Host().Position().Flat()));
    if (!IsCompleted()) return;
    Touchable::SetAllEnabled(Host(), false);
    // The share is taken of the attempts: 3 right ones out of 4 give 75.
    Complete(Util::Percent(static_cast<int>(std::ranges::count_if(chosenAnswers, &ChosenAnswer::Correct)), Attempts()));
    RevealMissed();
}

void ConnectMinigameElementControl::CreateSolutionLine(const Button& button, Color color) {
    // Pass the left half, because the handles of the line are set for a start on the left.
    Instantiate(lineTemplate, lineParent.Get())->Init(button, button->Counterpart(), color);
}

void ConnectMinigameElementControl::RevealMissed() {
    int number = 0;
    std::ranges::sort(connectTextButtons, {}, &ConnectTextButton::Row); // one counts from the top
    for (auto& left : connectTextButtons) {
        // Solved pairs get no number and leave no gap: with the second of four rows solved, the
        // others become 1, 2 and 3. Both halves of a pair show the same number.
        if (left->ResolvedState() != ConnectTextButton::ResolvedStates::None) continue;
        number++;
        for (auto& half : {left, left->Counterpart()}) half->SetNotSelected(notSelectedColor, number);
        CreateSolutionLine(left, notSelectedColor);
    }
}

}
