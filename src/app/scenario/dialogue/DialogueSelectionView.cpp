/*
 * Shows the answers of a dialogue and, after a choice, thins the list down to the chosen one.
 * Selecting dims the others, ClearOthers fades them out 1.2 seconds later, and CloseGaps then
 * removes them and lets the chosen answer glide into place. Each step schedules the next, and
 * OnBeforePopulate ends whatever is still under way before new answers arrive. Apart from this,
 * the view works out where points for the chosen answer should appear.
 */
#include "app/scenario/dialogue/DialogueSelectionView.h"

#include "app/AppUtils.h"
#include "engine/drawing/Screen.h"
#include "engine/math/Numbers.h"
#include "engine/scene/Scene.h"
#include "engine/time/Tween.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/LineLayout.h"
#include "foundation/extensions/Colors.h"
#include "foundation/extensions/Rects.h"
#include "foundation/extensions/Strings.h"
#include "model/scoring/ScoringDefinition.h"
#include "ui/feedback/FloatyNotification.h"

namespace merivo {

void DialogueActionIcon::Describe(TypeBuilder<DialogueActionIcon>& type) {
    type.Field("name", &DialogueActionIcon::name).Field("sprite", &DialogueActionIcon::sprite);
}

void DialogueSelectionView::Describe(TypeBuilder<DialogueSelectionView>& type) {
    type.Field("actionIcons", &DialogueSelectionView::actionIcons)
        .Field("onOthersLeave", &DialogueSelectionView::onOthersLeave)
        .Refers(&DialogueSelectionView::clearing)
        .Refers(&DialogueSelectionView::closing);
}

// Nine characters, as in "#80FF0000", are read with alpha first, anything else by the general
// parser. Unreadable text becomes black, and black becomes dark grey, so both end up with the same
// colour.
static Color IconColor(const std::string& text) {
    const bool hasAlpha = text.size() == 9;
    auto color = (hasAlpha ? TryParseArgbHexString(text) : Color::Parse(text)).value_or(Color::Black());
    return color == Color::Black() ? Color(Color32{79, 79, 79, 255}) : color;
}

constexpr float FadeDuration = 0.2f;

// A running fade is stopped first, or two would pull at the same alpha. Full alpha is set without
// delay, lower values take FadeDuration.
static void Fade(SelectableDialogNodeAlternative& item, float alpha) {
    Tweens::Kill(item.GetCanvasGroup());
    Tweens::To(item.GetCanvasGroup(), &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, alpha, alpha < 1 ? FadeDuration : 0);
}

void DialogueSelectionView::OnAwake() {
    BaseClass::OnAwake();
    Listen();
}

void DialogueSelectionView::Come(Action<> onShown) {
    Show().Then(this, [onShown] { onShown(); });
}

void DialogueSelectionView::OnBeforePopulate() {
    BaseClass::OnBeforePopulate();
    // A step still pending would fade or remove the new answers.
    if (clearing) clearing->Cancel();
    // Completed and not cancelled, so the padding reaches its final value. Stopped halfway, the
    // list would stay too wide, and CloseGaps would later take that for its normal padding.
    if (closing) closing->Complete();
}

void DialogueSelectionView::AssignSelectionIndex(SelectableDialogNodeAlternative& item, const DialogNode& node,
                                                 int index) {
    BaseClass::AssignSelectionIndex(item, node, index);
    // Items are used again, and the last round may have left this one inactive and transparent.
    item.Host().SetActive(true);
    Fade(item, 1);
    if (!item.IsActionNode() || node.icon.empty()) return;
    auto icon =
        std::ranges::find_if(actionIcons, [&](auto& each) { return EqualsIgnoringCase(each.Name(), node.icon); });
    if (icon == actionIcons.end()) return;
    const Color color = IconColor(node.iconColor);
    item.SetActionIcon(icon->Sprite());
    item.SetActionIconForegroundColor(color);
    item.SetActionIconBackgroundColor(color.WithAlpha(0.12f));
}

// Gives nothing if no shown view has a selected answer.
std::optional<EventLocation> DialogueSelectionView::PlaceForPoints(int points) {
    // From the place to the middle of the text, half its height when it is tilted, how far it goes, and half the gap
    // between two answers.
    constexpr float Above = 45, Half = 30, Way = 66, Gap = 5, Inset = 80;
    const float density = Screen::Density();
    std::optional<EventLocation> place;
    for (auto& view : Scenes::FindAllActive<DialogueSelectionView>()) {
        if (!view->IsShown()) continue;
        view->ModifyItems([&](auto& item) {
            if (!item.IsSelected()) return;
            const Rect box = GetScreenRect(*item.Host().Rect());
            // At density 1 this asks for more than 101 pixels under the answer. With its lower
            // edge at 300, points of zero or more start at 300 - 5 - 66 = 229, which puts the
            // place at 184. Negative ones start at 295 and get 250.
            const bool hasRoomBelow = box.Min().y > (Gap + Way + Half) * density;
            float start = hasRoomBelow ? box.Min().y - Gap * density : box.Max().y + Gap * density;
            if (hasRoomBelow && points >= 0) start -= Way * density;
            if (!hasRoomBelow && points < 0) start += Way * density; // which sink
            place = EventLocation::Screen({box.Max().x - Inset * density, start - Above * density});
        });
    }
    return place;
}

void DialogueSelectionView::HandleOnItemSelected(const Item& alternative) {
    auto& node = *alternative->Data();
    auto definitions = DialogNodeUtils::GetScoringDefinitions(node);
    // Without this match, a later definition could lend its colour to an answer whose first one
    // was not found.
    if (!definitions.empty() && definitions.front()->ResourceId() == node.scoreDefinitions.front()) {
        const Color color = ScoreExtensions::GetColor(*definitions.front());
        alternative->SetIndicatorColor(color);
        if (definitions.front()->Value() >= 1)
            app::BlingExtensions::BlingMervDotsAtMouse(app::ColorExtensions::Bright(color));
    }
    ModifyItems([&](auto& item) {
        if (alternative != &item) Fade(item, 0.6f);
    });
    // Scheduled before the base class handles the selection. Should that bring new answers at
    // once, OnBeforePopulate can already cancel this.
    clearing = Execute::Delayed(1.2, Bind<&DialogueSelectionView::ClearOthers>(this));
    clearing->MakeStatic(); // the scene may change in the middle of a talk
    BaseClass::HandleOnItemSelected(alternative);
}

void DialogueSelectionView::ClearOthers() {
    onOthersLeave.Invoke();
    ModifyItems([&](auto& item) {
        if (!item.IsSelected()) Fade(item, 0);
    });
    // The same handle serves both steps, so one Cancel stops whichever is pending. The wait lets
    // the fade finish before the rows go.
    clearing = Execute::Delayed(FadeDuration, Bind<&DialogueSelectionView::CloseGaps>(this));
    clearing->MakeStatic();
}

void DialogueSelectionView::CloseGaps() {
    auto list = ItemPool().OriginalParent()->GetComponent<ColumnLayout>();
    if (!list) return;
    const Insets closed = list->Padding();
    Insets open = closed;
    // Rows before the selected one add to the top padding, those after it to the bottom, which
    // relies on the items being visited from top to bottom. With rows 40 high, a spacing of 10 and
    // the second of three selected, each side grows by 50.
    float* gap = &open.top;
    ModifyItems([&](auto& item) {
        if (item.IsSelected()) {
            gap = &open.bottom;
            return;
        }
        *gap += item.Host().Rect()->Size().y + list->Spacing();
        item.Host().SetActive(false);
    });
    auto close = [list, open, closed](float share) {
        Insets padding = closed;
        padding.top = Lerp(open.top, closed.top, share);
        padding.bottom = Lerp(open.bottom, closed.bottom, share);
        list->SetPadding(padding);
    };
    // Applied at once, so the padding takes the place of the removed rows and the chosen answer
    // does not jump before the tween starts.
    close(0);
    closing = Tweens::To<float>(list, [] { return 0.0f; }, close, 1, 0.3f)->SetEase(Ease::OutCubic);
}

}
