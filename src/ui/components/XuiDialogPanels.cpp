/*
 * Lets the panels of a dialogue follow its events on the bus, to which they subscribe in
 * `OnAwake`. One is visible from start to end except during a pause, one shows the lines of the
 * NPC, and one shows the answer that was chosen. New NPC text is put in through `AfterHiding`, so
 * the old line isn't exchanged in full view, and the bodies are emptied the same way when the
 * dialogue ends.
 */
#include "ui/components/XuiDialogPanels.h"

#include "dialogue/model/DialogNode.h"
#include "foundation/events/EventBus.h"
#include "foundation/extensions/Enums.h"
#include "npc/characters/Character.h"
#include "npc/characters/CharacterRole.h"

namespace merivo {

void XuiDialogPanel::OnAwake() {
    BaseClass::OnAwake();
    // Asked once, here: a panel that is disabled now doesn't subscribe, and enabling it later
    // doesn't make up for that.
    if (!IsEnabled()) return;
    EventBus::Subscribe<DialogEvent::Start>(Bind<&XuiDialogPanel::HandleBegin>(this));
    EventBus::Subscribe<DialogEvent::Pause>(Bind<&XuiDialogPanel::HandleEnd>(this));
    // A pause is handled like an end and a resume like a start, so the panel needs no memory of
    // which one it was.
    EventBus::Subscribe<DialogEvent::Resume>(Bind<&XuiDialogPanel::HandleBegin>(this));
    EventBus::Subscribe<DialogEvent::End>(Bind<&XuiDialogPanel::HandleEnd>(this));
}

void XuiNpcDialogPanel::Describe(TypeBuilder<XuiNpcDialogPanel>& type) {
    type.Field("addNpcDisplayName", &XuiNpcDialogPanel::addNpcDisplayName)
        .Field("receiveSelectEvent", &XuiNpcDialogPanel::receiveSelectEvent)
        .Field("selectionRequiredHandling", &XuiNpcDialogPanel::selectionRequiredHandling)
        .Property("BindableBody", &XuiNpcDialogPanel::bindableBody);
}

void XuiNpcDialogPanel::OnAwake() {
    BaseClass::OnAwake();
    using Self = XuiNpcDialogPanel;
    EventBus::Subscribe(Bind<&Self::HandleText>(this));
    EventBus::Subscribe<DialogEvent::End>(Bind<&Self::HandleEnd>(this));
    EventBus::Subscribe<DialogEvent::NodeSelectionRequired>(Bind<&Self::HandleSelectionRequired>(this));
    EventBus::Subscribe(Bind<&Self::HandleSelected>(this));
}

static std::string DisplayNameOf(const std::optional<DialogNPC>& speaker) {
    // Finds the role by the name of the speaker and gives its display name as text. Without a
    // speaker or a matching role the result is empty.
    if (speaker)
        for (auto& role : Character::Roles())
            if (role->name == speaker->name) return role->displayName.ToText();
    return {};
}

void XuiNpcDialogPanel::HandleText(const DialogTextEvent& message) {
    std::string line = message.Text();
    if (addNpcDisplayName) line = "<b>" + DisplayNameOf(message.VocalizationNodeContext()->Owner()) + ":</b> " + line;
    // Captures the finished line and not the message, which is only borrowed for the length of
    // this call.
    AfterHiding(Bind(this, [this, line] {
        SetBindableBody(line);
        // With `ShowThisPanel` the text is merely made ready here, and `HandleSelectionRequired`
        // shows it when the choice comes up.
        if (selectionRequiredHandling != SelectionRequiredLogic::ShowThisPanel) Show();
    }));
}

void XuiNpcDialogPanel::HandleEnd() {
    AfterHiding(Bind(this, [this] { SetBindableBody(""); }));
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
    // Reached only by a value outside the enum, since each case returns.
    ThrowUnknown("selectionRequiredHandling", selectionRequiredHandling);
}

void XuiNpcDialogPanel::HandleSelected(const DialogEvent::NodeSelected& message) {
    if (!receiveSelectEvent) return;
    // The phrase is read now, so the delayed step needs neither the event nor its node.
    AfterHiding(Bind(this, [this, phrase = message.GetDialogNode()->GetSubPhrase()] {
        SetBindableBody(phrase);
        Show();
    }));
}

void XuiSelectedNodePanel::Describe(TypeBuilder<XuiSelectedNodePanel>& type) {
    type.Property("BindableBody", &XuiSelectedNodePanel::bindableBody);
}

void XuiSelectedNodePanel::OnAwake() {
    BaseClass::OnAwake();
    using Self = XuiSelectedNodePanel;
    EventBus::Subscribe<DialogEvent::NodeSelectionRequired>(Bind<&Self::HandleSelectionRequired>(this));
    EventBus::Subscribe<DialogEvent::End>(Bind<&Self::HandleEnd>(this));
    EventBus::Subscribe(Bind<&Self::HandleSelected>(this));
}

void XuiSelectedNodePanel::HandleEnd() {
    AfterHiding(Bind(this, [this] { SetBindableBody(""); }));
}

void XuiSelectedNodePanel::HandleSelected(const DialogEvent::NodeSelected& message) {
    // Set without waiting for the panel to hide: the demand for a choice has already sent it away.
    SetBindableBody(message.GetDialogNode()->GetSubPhrase());
    Show();
}

}
