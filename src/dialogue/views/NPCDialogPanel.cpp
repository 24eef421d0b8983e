/*
 * Puts the text of dialogue events on a supervised panel and decides how the dialogue goes on from
 * there. A text event stores its node context, shows the panel and, if so configured, either
 * completes the node at once or offers a skip button. The end of the dialogue hides the panel.
 */
#include "dialogue/views/NPCDialogPanel.h"

#include "engine/log/Console.h"
#include "foundation/events/EventBus.h"
#include "gui/panels/ISupervisedPanel.h"

namespace merivo {

void NPCDialogPanel::Describe(TypeBuilder<NPCDialogPanel>& type) {
    type.Field("autoContinueToPlayerChoices", &NPCDialogPanel::autoContinueToPlayerChoices)
        .Refers(&NPCDialogPanel::nodeContext)
        .Property("Name", &NPCDialogPanel::SpeakerName, &NPCDialogPanel::SetSpeakerName)
        .Property("Text", &NPCDialogPanel::Text, &NPCDialogPanel::SetText)
        .Property("ShowSkipButton", &NPCDialogPanel::ShowSkipButton, &NPCDialogPanel::SetShowSkipButton)
        .Method("SkipNode", &NPCDialogPanel::SkipNode);
}

void NPCDialogPanel::Created() {
    auto panel = GetComponent<ISupervisedPanel>();
    if (!panel) return Console::Error("NPCDialogPanel: Missing panel component (ISupervisedPanel)", this);
    // Cleared when the panel has gone, so the words stay readable while it fades.
    panel->Events().OnHideComplete().Subscribe(Bind(this, [this] { SetText(""); }));
    SetText("");
    EventBus::Subscribe(Bind<&NPCDialogPanel::HandleText>(this));
    EventBus::Subscribe<DialogEvent::NodeSelectionRequired>(Bind<&NPCDialogPanel::HandleSelectionRequired>(this));
    EventBus::Subscribe<DialogEvent::End>(Bind<&NPCDialogPanel::HandleEnd>(this));
}

void NPCDialogPanel::HandleText(const DialogTextEvent& message) {
    nodeContext = message.VocalizationNodeContext();
    SetText(message.Text());
    GetComponent<ISupervisedPanel>()->Show();
    if (autoContinueToPlayerChoices) ContinueToPlayerChoices(*message.GetDialogNode());
}

void NPCDialogPanel::ContinueToPlayerChoices(const DialogNode& node) {
    // Has to come first: all_of is true for an empty list, so a node without children would be
    // completed below.
    if (node.children.empty()) return SetShowSkipButton(false);
    if (!std::ranges::all_of(node.children, [](auto& child) { return child->isPlayer; }))
        return SetShowSkipButton(true);
    // Reached when the children are all the player's. A node with such a tag isn't completed from
    // here.
    if (!node.HasTagStartingWith("start_process:")) nodeContext->Complete();
}

void NPCDialogPanel::HandleEnd() { GetComponent<ISupervisedPanel>()->Hide(); }

void NPCDialogPanel::SkipNode() {
    SetShowSkipButton(false);
    // There is no context before the first text.
    if (auto* shown = nodeContext.Get()) shown->Complete(); // it tells when it is over already
}

}
