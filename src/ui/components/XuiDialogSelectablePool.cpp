/*
 * Offers the alternatives of a dialogue, takes one choice and publishes it.
 * `HandleSelectionRequired` decides whether this list is the one to show them, `SetAlternatives`
 * hides the old items, and `Offer` fills and opens the list. A random pick, an expired timer or a
 * passed reading time just selects an item, and `HandleAlternativeSelected` publishes the choice
 * with `currentContext`. `isOpen` is set by `Offer` and cleared by a choice, a new start or a new
 * demand, so a delayed step can tell that its round is over.
 */
#include "ui/components/XuiDialogSelectablePool.h"

#include "dialogue/DialogContext.h"
#include "dialogue/DialogSettings.h"
#include "dialogue/DialogUtility.h"
#include "engine/text/Utf8.h"
#include "engine/time/Tween.h"
#include "engine/ui/FitToContent.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/ReadSpeedGuestimator.h"
#include "foundation/extensions/Sequences.h"
#include "model/scoring/ScoringDefinition.h"
#include "services/config/Settings.h"

namespace merivo {

void XuiDialogSelectablePool::Describe(TypeBuilder<XuiDialogSelectablePool>& type) {
    using Self = XuiDialogSelectablePool;
    type.Field("logic", &Self::logic)
        .Field("letterThreshold", &Self::letterThreshold)
        .Field("scaleEffectOnAlternatives", &Self::scaleEffectOnAlternatives)
        .Refers(&Self::currentContext)
        .Method("SelectRandom", &Self::SelectRandom)
        .Method("Relayout", &Self::Relayout);
}

void XuiDialogSelectablePool::OnAwake() {
    BaseClass::OnAwake();
    using Self = XuiDialogSelectablePool;
    EventBus::Subscribe(Bind<&Self::HandleStart>(this));
    EventBus::Subscribe<DialogEvent::Pause>(Bind<&Self::HandlePause>(this));
    EventBus::Subscribe(Bind<&Self::HandleSelectionRequired>(this));
    EventBus::Subscribe(Bind<&Self::HandleTimerEnded>(this));
    OnAlternativeSelected().Subscribe(Bind<&XuiDialogSelectablePool::HandleAlternativeSelected>(this));
}

void XuiDialogSelectablePool::HandleStart(const DialogEvent::Start& message) {
    currentContext = message.GetDialogContext();
    // A reading wait that is left from an earlier dialogue then selects nothing.
    isOpen = false;
    Show(false, Transition::Instant());
}

bool XuiDialogSelectablePool::Receives(const std::vector<Ref<DialogNode>>& alternatives) const {
    if (logic == Logic::ReceiveAll) return true;
    int letters = 0;
    for (auto& node : alternatives) letters += static_cast<int>(ToCharacters(node->GetPhrase()).size());
    // The threshold itself belongs to the upper side. With 100 and phrases of 60 and 40 characters
    // the sum is 100, so `LetterCountAbove` takes them and `LetterCountBelow` doesn't. Two lists
    // with the same threshold thus never both take or both refuse a set.
    return letters >= letterThreshold ? logic == Logic::LetterCountAbove : logic == Logic::LetterCountBelow;
}

void XuiDialogSelectablePool::HandleSelectionRequired(const DialogEvent::NodeSelectionRequired& message) {
    // One that was paused goes on after another has ended.
    if (currentContext != message.GetDialogContext()) Console::Warning("Dialog context mismatch?...", this);
    // Taken over even after a mismatch, because the choice is published with this context and has
    // to reach the dialogue that asked.
    currentContext = message.GetDialogContext();
    if (Receives(message.Alternatives())) return SetAlternatives(message.Alternatives());
    // The alternatives go to another list, so what this one still shows must no longer be chosen
    // by a wait.
    isOpen = false;
    Hide();
}

void XuiDialogSelectablePool::SetAlternatives(const std::vector<Ref<DialogNode>>& alternatives) {
    isOpen = false;
    Hide(); // what is on its way out makes room at once
    // Copies the vector, as the one in the message may be gone by the time this runs.
    AfterHiding(Bind(this, [this, alternatives] { Offer(alternatives); }));
}

void XuiDialogSelectablePool::Offer(const std::vector<Ref<DialogNode>>& alternatives) {
    Populate(alternatives, [](auto& node) { return DialogUtility::ChoiceText(*node); });
    isOpen = true;
    auto shown = Show();
    auto settings = Settings::TryGet<DialogSettings>();
    // A single alternative is no real choice, so it can be taken automatically. The wait begins
    // when the list has been shown, and without settings it doesn't begin at all.
    if (alternatives.size() == 1 && settings && settings->autoProgessPlayerDialog)
        shown.Then(this, [this, node = alternatives.front()] { SelectAfterReading(node); });
}

void XuiDialogSelectablePool::SelectAfterReading(const Ref<DialogNode>& node) {
    // The override can lengthen the wait but not shorten it: 5 s against an estimate of 3 s gives
    // 5 s, and 1 s gives 3 s.
    float seconds = std::max(node->meta.overrideTime, ReadSpeedGuestimator::Guestimate(node->GetPhrase()));
    Execute::Promise::Wait(seconds).Then(this, [this, node] {
        ModifyItems([&](auto& item) {
            // Much can happen during the wait: the learner may have chosen, or the list may hold
            // other nodes. Both are checked again here.
            if (isOpen && item.Data() == node) item.SetIsSelected(true);
        });
    });
}

void XuiDialogSelectablePool::OnAfterPopulate() {
    Execute::OnEndOfFrame(Bind<&XuiDialogSelectablePool::Relayout>(this));
    if (!scaleEffectOnAlternatives) return;
    float delay = 0;
    // The items start one after another, 0.1 s apart, so the third begins after 0.2 s and is done
    // after 0.3 s.
    for (auto& item : ActiveItems()) {
        Tweens::To(item->Host(), &SceneObject::LocalScale, &SceneObject::SetLocalScale, {}, 0.1f)
            ->From({})
            ->SetEase(Ease::OutBack)
            ->SetDelay(delay);
        delay += 0.1f;
    }
}

void XuiDialogSelectablePool::Relayout() {
    auto fitter = GetComponent<FitToContent>();
    if (fitter) fitter->SetEnabled(false);
    Layout::RebuildNow(RectTransform());
    if (fitter) fitter->SetEnabled(true);
}

void XuiDialogSelectablePool::HandleAlternativeSelected(const Ref<XuiSelectableDialogNode>& selected) {
    isOpen = false;
    ModifyItems([&](auto& item) {
        // The chosen item is left out and stays interactable.
        if (selected != &item) item.SetIsInteractable(false);
    });
    // Comes last, because a listener may ask for the next choice right away. Closing or locking
    // after that could hit the new round.
    EventBus::Publish(New<DialogEvent::NodeSelected>(currentContext, selected->Data()));
}

void XuiDialogSelectablePool::SelectRandom() {
    if (auto items = ActiveItems(); !items.empty()) RandomElement(items)->SetIsSelected(true);
}

void XuiDialogSelectablePool::HandleTimerEnded(const DialogEvent::QuickDecisionTimerEnded& message) {
    // A timer that ended for another reason changes nothing.
    if (!message.outOfTime) return;
    auto score = [](const Ref<XuiSelectableDialogNode>& item) {
        int sum = 0;
        // Adds up the values of the node; one without definitions scores 0.
        for (auto& definition : DialogNodeUtils::GetScoringDefinitions(*item->Data())) sum += definition->Value();
        return sum;
    };
    std::vector<std::pair<int, Ref<XuiSelectableDialogNode>>> items;
    for (auto& item : ActiveItems()) items.emplace_back(score(item), item);
    // Among equals the first one wins: scores of 2, -1 and -1 select the second item. An empty
    // list gives `end()`, and nothing is selected.
    auto worst = std::ranges::min_element(items, {}, [](auto& scored) { return scored.first; });
    if (worst != items.end()) worst->second->SetIsSelected(true);
}

}
