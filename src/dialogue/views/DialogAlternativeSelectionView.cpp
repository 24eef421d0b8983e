#include "dialogue/views/DialogAlternativeSelectionView.h"

#include "dialogue/DialogContext.h"
#include "dialogue/DialogSettings.h"
#include "dialogue/DialogUtility.h"
#include "engine/input/Focus.h"
#include "engine/input/Input.h"
#include "engine/input/Unread.h"
#include "engine/ui/Selectable.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/ReadSpeedGuestimator.h"
#include "model/scoring/ScoringDefinition.h"

namespace merivo {

void SelectableDialogNodeAlternative::Describe(TypeBuilder<SelectableDialogNodeAlternative>& type) {
    type.Property("SelectionIndex", &SelectableDialogNodeAlternative::SelectionIndex)
        .Property("IsActionNode", &SelectableDialogNodeAlternative::isActionNode)
        .Property("ActionIcon", &SelectableDialogNodeAlternative::actionIcon)
        .Property("ActionIconForegroundColor", &SelectableDialogNodeAlternative::actionIconForegroundColor)
        .Property("ActionIconBackgroundColor", &SelectableDialogNodeAlternative::actionIconBackgroundColor);
}

void SelectableDialogNodeAlternative::OnAwake() {
    BaseClass::OnAwake();
    if (auto control = GetComponent<Selectable>()) control->SetNavigationMode(NavigationMode::Automatic);
}

void SelectableDialogNodeAlternative::OnInitialize() {
    BaseClass::OnInitialize();
    selectionIndex = -1;
    SetIsActionNode(false);
    SetActionIcon({}, Color::Black(), Color::White());
}

void SelectableDialogNodeAlternative::SetActionIcon(Ref<Sprite> icon, Color foreground, Color background) {
    actionIcon.Set(this, std::move(icon), "ActionIcon");
    actionIconForegroundColor.Set(this, foreground, "ActionIconForegroundColor");
    actionIconBackgroundColor.Set(this, background, "ActionIconBackgroundColor");
}

void DialogAlternativeSelectionView::Describe(TypeBuilder<DialogAlternativeSelectionView>& type) {
    type.Refers(&DialogAlternativeSelectionView::dialogContext)
        .Refers(&DialogAlternativeSelectionView::pendingPopulation)
        .Refers(&DialogAlternativeSelectionView::automaticChoice);
}

void DialogAlternativeSelectionView::Created() {
    using View = DialogAlternativeSelectionView;
    EventBus::Subscribe(Bind<&View::HandleStart>(this));
    EventBus::Subscribe<DialogEvent::Pause>(Bind<&View::Withdraw>(this));
    EventBus::Subscribe<DialogEvent::End>(Bind<&View::HandleEnd>(this));
    EventBus::Subscribe(Bind<&View::HandleSelectionRequired>(this));
    EventBus::Subscribe(Bind<&View::HandleTimerEnded>(this));
}

void DialogAlternativeSelectionView::HandleStart(const DialogEvent::Start& message) {
    CancelPending();
    dialogContext = message.GetDialogContext();
    auto panel = Supervised();
    if (!panel || panel->IsShownOrInShowTransision()) Hide(Transition::Instant()); // else it is on its way out already
}

void DialogAlternativeSelectionView::CancelPending() {
    if (pendingPopulation) pendingPopulation->Cancel();
    if (automaticChoice) automaticChoice->Cancel();
}

void DialogAlternativeSelectionView::Withdraw() {
    CancelPending();
    Hide();
}

void DialogAlternativeSelectionView::HandleEnd() {
    dialogContext = {};
    Withdraw();
}

void DialogAlternativeSelectionView::HandleSelectionRequired(const DialogEvent::NodeSelectionRequired& message) {
    // One that was paused goes on after another has ended.
    if (dialogContext != message.GetDialogContext()) Console::Warning("Dialog context mismatch?...", this);
    dialogContext = message.GetDialogContext();
    CancelPending();
    auto panel = Supervised();
    if (panel && panel->IsShownOrInShowTransision()) Hide();
    pendingPopulation =
        Execute::OnCondition([panel] { return !panel || panel->State() == TransitionState::Hidden; },
                             Bind(this, [this, alternatives = message.Alternatives()] { Offer(alternatives); }));
    pendingPopulation->MakeStatic(); // the scene may change in the middle of a talk
}

void DialogAlternativeSelectionView::Offer(const std::vector<Ref<DialogNode>>& alternatives) {
    int index = 0;
    isAnswered = false;
    Populate(
        alternatives, [](auto& node) { return DialogUtility::ChoiceText(*node); },
        [&](auto& item, auto& node) {
            item.SetSelectionIndex(index++);
            Prepare(item, *node);
        });
    auto settings = Settings::TryGet<DialogSettings>();
    bool isAutomatic = alternatives.size() == 1 && settings && settings->autoProgessPlayerDialog;
    auto panel = Supervised();
    if (!isAutomatic || !panel) {
        Show();
        if (isAutomatic) SelectAfterReading(alternatives.front());
        return;
    }
    panel->Show(Bind(this, [this, node = alternatives.front()] { SelectAfterReading(node); }));
}

void DialogAlternativeSelectionView::SelectAfterReading(const Ref<DialogNode>& node) {
    float seconds = std::max(node->meta.overrideTime, ReadSpeedGuestimator::Guestimate(node->GetPhrase()));
    automaticChoice = Execute::Delayed(seconds, Bind(this, [this, node] {
                                           ModifyItems([&](auto& item) {
                                               if (item.Data() == node) item.SetIsSelected(true);
                                           });
                                       }));
    automaticChoice->MakeStatic();
}

void DialogAlternativeSelectionView::OnBecameShown() {
    BaseClass::OnBecameShown();
    Unread::Mark(Host()); // a tap that has hurried a line can come that late
}

void DialogAlternativeSelectionView::Update() {
    auto panel = Supervised();
    if (isAnswered || (panel && panel->State() != TransitionState::Shown)) return;
    std::vector<Ref<SelectableDialogNodeAlternative>> items;
    ModifyItems([&](auto& item) { items.push_back(&item); });
    if (items.empty()) return;
    auto controlOf = [](auto& item) { return item->template GetComponent<Selectable>(); };
    for (size_t i = 0; i < std::min<size_t>(items.size(), 9); i++)
        if (Input::Down(static_cast<Key>(static_cast<int>(Key::Digit1) + i)) && controlOf(items[i]) &&
            controlOf(items[i])->IsWithinReach())
            return items[i]->ClickHandler();
    // No answer has the keys before that: Enter hurries lines as well.
    const bool isDown = Input::Down(Key::Down);
    if (Focus::Selected() || (!isDown && !Input::Down(Key::Up))) return;
    Focus::SetShown(true);
    if (auto control = controlOf(isDown ? items.front() : items.back())) control->Select();
}

void DialogAlternativeSelectionView::Prepare(SelectableDialogNodeAlternative& item, const DialogNode& node) {
    item.SetIsActionNode(DialogUtility::IsActionNode(node));
}

void DialogAlternativeSelectionView::HandleOnItemSelected(const Item& alternative) {
    if (automaticChoice) automaticChoice->Cancel(); // its item may soon stand for another answer
    isAnswered = true;
    if (auto selected = Focus::Selected(); selected && selected->IsBelow(Host())) Focus::Select(nullptr);
    BaseClass::HandleOnItemSelected(alternative);
    ModifyItems([&](auto& item) {
        if (alternative == &item) return;
        item.SetIsInteractable(false);
        item.SetIsResponsive(false);
    });
    EventBus::Publish(New<DialogEvent::NodeSelected>(dialogContext, alternative->Data()));
}

void DialogAlternativeSelectionView::HandleTimerEnded(const DialogEvent::QuickDecisionTimerEnded& message) {
    if (!message.outOfTime) return;
    Ref<SelectableDialogNodeAlternative> worst;
    int lowest = 0;
    ModifyItems([&](auto& item) {
        int sum = 0;
        for (auto& definition : DialogNodeUtils::GetScoringDefinitions(*item.Data())) sum += definition->Value();
        if (worst && sum >= lowest) return;
        worst = &item;
        lowest = sum;
    });
    if (worst) worst->SetIsSelected(true);
}

}
