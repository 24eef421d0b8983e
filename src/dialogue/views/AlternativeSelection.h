#pragma once

#include "dialogue/DialogContext.h"
#include "dialogue/DialogEvents.h"
#include "dialogue/DialogUtility.h"
#include "dialogue/views/SelectableDialogNodeAlternative.h"
#include "engine/input/Focus.h"
#include "engine/input/Unread.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "gui/lists/SelectableItemsViewPanel.h"

namespace merivo {

/// The answers that a list offers, in their order.
class OfferedAnswers {
public:
    using Items = std::vector<Ref<SelectableDialogNodeAlternative>>;

    /// What the learner chooses by its number in this step. Arrow keys lead to the answers, and Return then takes one.
    static Ref<SelectableDialogNodeAlternative> ReadKeys(const Items& items);
    static Ref<SelectableDialogNodeAlternative> FindWorst(const Items& items);
    /// How long to wait until an only answer is taken by itself; none when the learner takes it.
    static std::optional<float> SecondsUntilTaken(const std::vector<Ref<DialogNode>>& alternatives);
};

/// Base of the lists of what the learner can say, for every kind of panel. When the time for a quick decision is up it
/// chooses the worst.
template <class TPanel>
class AlternativeSelection : public SelectableItemsViewPanel<Ref<DialogNode>, SelectableDialogNodeAlternative, TPanel> {
    using List = SelectableItemsViewPanel<Ref<DialogNode>, SelectableDialogNodeAlternative, TPanel>;
    TYPE(AlternativeSelection, List)
public:
    static void Describe(TypeBuilder<AlternativeSelection>& type) {
        type.Refers(&AlternativeSelection::currentContext)
            .Refers(&AlternativeSelection::deferredAlternativePopulation)
            .Refers(&AlternativeSelection::automaticChoice);
    }

    /// They can be seen, and none was chosen yet.
    bool IsWaiting() const { return !isAnswered && PanelState() == TransitionState::Shown; }

protected:
    using typename List::Item;

    virtual TransitionState PanelState() const = 0;
    virtual void Come(Action<> onShown) = 0;
    virtual void Leave(Transition transition) = 0;
    /// Gives an item what it shows beside the phrase.
    virtual void AssignSelectionIndex(SelectableDialogNodeAlternative& item, const DialogNode& node, int index) {
        item.SetSelectionIndex(index);
        item.SetIsActionNode(DialogUtility::IsActionNode(node));
    }

    void Listen() {
        EventBus::Subscribe(Bind<&AlternativeSelection::HandleStart>(this));
        EventBus::Subscribe(Bind<&AlternativeSelection::HandleEnd>(this));
        EventBus::Subscribe<DialogEvent::Pause>(Bind<&AlternativeSelection::Withdraw>(this));
        EventBus::Subscribe(Bind<&AlternativeSelection::HandleSelectionRequired>(this));
        EventBus::Subscribe(Bind<&AlternativeSelection::HandleTimerEnded>(this));
    }

    void Update() override {
        if (!IsWaiting()) return;
        if (auto chosen = OfferedAnswers::ReadKeys(Items())) chosen->ClickHandler();
    }

    void HandleOnItemSelected(const Item& alternative) override {
        if (automaticChoice) automaticChoice->Cancel(); // its item may soon stand for another answer
        isAnswered = true;
        if (auto selected = Focus::Selected(); selected && selected->IsBelow(this->Host())) Focus::Select(nullptr);
        List::HandleOnItemSelected(alternative);
        for (auto& item : Items()) {
            if (alternative == item) continue;
            item->SetIsInteractable(false);
            item->SetIsResponsive(false);
        }
        EventBus::Publish(New<DialogEvent::NodeSelected>(currentContext, alternative->Data()));
    }

private:
    OfferedAnswers::Items Items() {
        OfferedAnswers::Items items;
        this->ModifyItems([&](auto& item) { items.push_back(&item); });
        return items;
    }

    void HandleStart(const DialogEvent::Start& message) {
        currentContext = message.GetDialogContext();
        if (IsThere()) Dismiss(Transition::Instant()); // else it is on its way out already
        CancelPending();
    }
    void HandleEnd(const DialogEvent::End& message) {
        // One that was put aside can end while another waits for an answer.
        if (message.GetDialogContext() != currentContext) return;
        currentContext = {};
        Withdraw();
    }
    /// Nobody waits for an answer any more.
    void Withdraw() {
        Dismiss(Transition());
        CancelPending();
    }
    /// A finger that comes while they leave, or lies on one, answers nobody.
    void Dismiss(Transition transition) {
        for (auto& item : Items()) item->SetIsResponsive(false);
        Leave(transition);
    }
    /// After it was told to leave: a panel that is turned round has been there for a moment.
    void CancelPending() {
        if (deferredAlternativePopulation) deferredAlternativePopulation->Cancel();
        if (automaticChoice) automaticChoice->Cancel();
    }
    bool IsThere() const {
        return PanelState() == TransitionState::Shown || PanelState() == TransitionState::ShowTransition;
    }

    void HandleSelectionRequired(const DialogEvent::NodeSelectionRequired& message) {
        // One that was paused goes on after another has ended.
        if (currentContext != message.GetDialogContext()) Console::Warning("Dialog context mismatch?...", this);
        currentContext = message.GetDialogContext();
        SetAlternatives(message.Alternatives());
    }
    void SetAlternatives(const std::vector<Ref<DialogNode>>& alternatives) {
        if (IsThere()) Dismiss(Transition());
        CancelPending();
        deferredAlternativePopulation = Execute::OnCondition([this] { return PanelState() == TransitionState::Hidden; },
                                                             Bind(this, [this, alternatives] { Offer(alternatives); }));
        deferredAlternativePopulation->MakeStatic(); // the scene may change in the middle of a talk
    }
    void Offer(const std::vector<Ref<DialogNode>>& alternatives) {
        int index = 0;
        isAnswered = false;
        this->Populate(
            alternatives, [](auto& node) { return DialogUtility::ChoiceText(*node); },
            [&](auto& item, auto& node) { AssignSelectionIndex(item, *node, index++); });
        Come(Bind(this, [this, seconds = OfferedAnswers::SecondsUntilTaken(alternatives)] {
            Unread::Mark(this->Host(), Unread::Kind::Question); // a tap that has hurried a line can come that late
            if (seconds) TakeOnlyAnswer(*seconds);
        }));
    }
    void TakeOnlyAnswer(float seconds) {
        automaticChoice = Execute::Delayed(seconds, Bind(this, [this] {
                                               for (auto& item : Items()) item->SetIsSelected(true);
                                           }));
        automaticChoice->MakeStatic();
    }
    void HandleTimerEnded(const DialogEvent::QuickDecisionTimerEnded& message) {
        if (!message.outOfTime) return;
        if (auto worst = OfferedAnswers::FindWorst(Items())) worst->SetIsSelected(true);
    }

    Ref<DialogContext> currentContext;
    Ref<IDeferredExecution> deferredAlternativePopulation, automaticChoice;
    bool isAnswered = false;
};

}
