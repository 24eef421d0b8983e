#include "ui/components/XuiDialogPanels.h"

#include "dialogue/model/DialogNode.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/Enums.h"
#include "npc/characters/Character.h"
#include "npc/characters/CharacterRole.h"

namespace merivo {

void XuiDialogPanel::OnAwake() {
    BaseClass::OnAwake();
    if (IsEnabled()) SetSubscribed(true);
}

void XuiDialogPanel::OnDestroyed() {
    BaseClass::OnDestroyed();
    SetSubscribed(false);
}

void XuiDialogPanel::SetSubscribed(bool isSubscribed) {
    EventBus::SetSubscribed<DialogEvent::Start>(isSubscribed, Bind<&XuiDialogPanel::HandleBegin>(this));
    EventBus::SetSubscribed<DialogEvent::Pause>(isSubscribed, Bind<&XuiDialogPanel::HandleEnd>(this));
    EventBus::SetSubscribed<DialogEvent::Resume>(isSubscribed, Bind<&XuiDialogPanel::HandleBegin>(this));
    EventBus::SetSubscribed<DialogEvent::End>(isSubscribed, Bind<&XuiDialogPanel::HandleEnd>(this));
}

void XuiNpcDialogPanel::Describe(TypeBuilder<XuiNpcDialogPanel>& type) {
    type.Field("addNpcDisplayName", &XuiNpcDialogPanel::addNpcDisplayName)
        .Field("receiveSelectEvent", &XuiNpcDialogPanel::receiveSelectEvent)
        .Field("selectionRequiredHandling", &XuiNpcDialogPanel::selectionRequiredHandling)
        .Property("BindableBody", &XuiNpcDialogPanel::bindableBody);
}

void XuiNpcDialogPanel::OnAwake() {
    BaseClass::OnAwake();
    SetSubscribed(true);
}

void XuiNpcDialogPanel::OnDestroyed() {
    BaseClass::OnDestroyed();
    SetSubscribed(false);
}

void XuiNpcDialogPanel::SetSubscribed(bool isSubscribed) {
    using Self = XuiNpcDialogPanel;
    EventBus::SetSubscribed(isSubscribed, Bind<&Self::HandleText>(this));
    EventBus::SetSubscribed<DialogEvent::End>(isSubscribed, Bind<&Self::HandleEnd>(this));
    EventBus::SetSubscribed<DialogEvent::NodeSelectionRequired>(isSubscribed,
                                                                Bind<&Self::HandleSelectionRequired>(this));
    EventBus::SetSubscribed(isSubscribed, Bind<&Self::HandleSelected>(this));
}

static std::string DisplayNameOf(const std::optional<DialogNPC>& speaker) {
    if (speaker)
        for (auto& role : Character::Roles())
            if (role->name == speaker->name) return role->displayName.ToText();
    return {};
}

void XuiNpcDialogPanel::HandleText(const DialogTextEvent& message) {
    std::string line = message.Text();
    if (addNpcDisplayName) line = "<b>" + DisplayNameOf(message.VocalizationNodeContext()->Owner()) + ":</b> " + line;
    AfterHiding(Bind(this, [this, line] {
        bindableBody.Set(this, line);
        if (selectionRequiredHandling != SelectionRequiredLogic::ShowThisPanel) Show();
    }));
}

void XuiNpcDialogPanel::HandleEnd() {
    AfterHiding(Bind(this, [this] { bindableBody.Set(this, ""); }));
}

void XuiNpcDialogPanel::HandleSelectionRequired() {
    switch (selectionRequiredHandling) {
        case SelectionRequiredLogic::DoNothing:
            return;
        case SelectionRequiredLogic::HideThisPanel:
            Hide();
            return;
        case SelectionRequiredLogic::ShowThisPanel:
            Show();
            return;
    }
    ThrowUnknown("selectionRequiredHandling", selectionRequiredHandling);
}

void XuiNpcDialogPanel::HandleSelected(const DialogEvent::NodeSelected& message) {
    if (!receiveSelectEvent) return;
    AfterHiding(Bind(this, [this, phrase = message.GetDialogNode()->GetSubPhrase()] {
        bindableBody.Set(this, phrase);
        Show();
    }));
}

void XuiSelectedNodePanel::Describe(TypeBuilder<XuiSelectedNodePanel>& type) {
    type.Property("BindableBody", &XuiSelectedNodePanel::bindableBody);
}

void XuiSelectedNodePanel::OnAwake() {
    BaseClass::OnAwake();
    SetSubscribed(true);
}

void XuiSelectedNodePanel::OnDestroyed() {
    BaseClass::OnDestroyed();
    SetSubscribed(false);
}

void XuiSelectedNodePanel::SetSubscribed(bool isSubscribed) {
    using Self = XuiSelectedNodePanel;
    EventBus::SetSubscribed<DialogEvent::NodeSelectionRequired>(isSubscribed,
                                                                Bind<&Self::HandleSelectionRequired>(this));
    EventBus::SetSubscribed<DialogEvent::End>(isSubscribed, Bind<&Self::HandleEnd>(this));
    EventBus::SetSubscribed(isSubscribed, Bind<&Self::HandleSelected>(this));
}

void XuiSelectedNodePanel::HandleEnd() {
    AfterHiding(Bind(this, [this] { bindableBody.Set(this, ""); }));
}

void XuiSelectedNodePanel::HandleSelected(const DialogEvent::NodeSelected& message) {
    bindableBody.Set(this, message.GetDialogNode()->GetSubPhrase());
    Show();
}

}
