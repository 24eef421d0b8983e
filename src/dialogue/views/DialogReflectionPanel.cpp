/*
 * Shows a reflection as a card and holds its event until the card is gone. An incoming event locks
 * the close command and shows the panel; once it is fully shown the text appears, and after a
 * delay the command is unlocked. Closing, by the learner or by the end of the dialogue, hides the
 * panel, and only the completed hiding marks the event as read.
 */
#include "dialogue/views/DialogReflectionPanel.h"

#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Components.h"

namespace merivo {

void DialogReflectionPanel::Describe(TypeBuilder<DialogReflectionPanel>& type) {
    using Panel = DialogReflectionPanel;
    type.Field("delayClosingOfPanel", &Panel::delayClosingOfPanel)
        .Refers(&Panel::closeReflectionPanelCommand)
        .Property("ReflectionTitle", &Panel::ReflectionTitle, &Panel::SetReflectionTitle)
        .Property("ReflectionText", &Panel::ReflectionText, &Panel::SetReflectionText)
        .Property("HasImage", &Panel::HasImage, &Panel::SetHasImage)
        .Property("Image", &Panel::Image, &Panel::SetImage)
        .Property("CloseReflectionPanelCommand", &Panel::CloseReflectionPanelCommand)
        .Method("ClosePanel", &Panel::ClosePanel);
}

const Ref<ButtonCommand>& DialogReflectionPanel::CloseReflectionPanelCommand() {
    // Made at first use, so it doesn't matter whether a caller comes before or after Created.
    if (!closeReflectionPanelCommand)
        closeReflectionPanelCommand =
            New<ButtonCommand>(Bind<&DialogReflectionPanel::ClosePanel>(this), Bind(this, [this] {
                                   // Closing is possible only while the panel is fully shown, not
                                   // during a transition and not without a panel.
                                   auto panel = Supervised();
                                   return panel && panel->State() == TransitionState::Shown;
                               }));
    return closeReflectionPanelCommand;
}

void DialogReflectionPanel::Created() {
    // Also while the panel is out of sight, or nothing could show it: only who is switched off doesn't react.
    EventBus::Subscribe(Bind<&DialogReflectionPanel::HandleReflection>(this));
    EventBus::Subscribe(Bind<&DialogReflectionPanel::HandleEnd>(this));
    auto panel = Supervised();
    if (!panel) return;
    auto& events = panel->Events();
    // A panel inside this one follows it: it comes when the outer one has arrived and goes as soon
    // as that starts to leave. Hiding it at the start of showing keeps it from being seen too
    // early.
    if (auto inner = GetChildComponent<ISupervisedPanel>(Ref<SceneObject>(&Host()))) {
        auto* object = &inner->SharedPart();
        events.OnShowStart().Subscribe(Bind(object, [inner] { inner->Hide(); }));
        events.OnShowComplete().Subscribe(Bind(object, [inner] { inner->Show(); }));
        events.OnHideStart().Subscribe(Bind(object, [inner] { inner->Hide(); }));
    }
    auto command = CloseReflectionPanelCommand();
    // Whether the command can run depends on the panel's state, so whoever displays the command
    // must be told to ask again when that changes.
    events.OnShowStart().Subscribe(Bind<&Command::RaiseCanExecuteChanged>(command));
    events.OnShowComplete().Subscribe(Bind<&Command::RaiseCanExecuteChanged>(command));
    events.OnHideStart().Subscribe(Bind<&Command::RaiseCanExecuteChanged>(command));
}

void DialogReflectionPanel::HandleEnd(const DialogEvent::End& message) {
    auto& ended = message.GetDialogContext();
    // An end without a context doesn't count as put aside, so it closes the card.
    const bool wasPutAside = ended && ended->IsPaused(); // the card is another's
    if (IsEnabled() && !wasPutAside) ClosePanel();
}

void DialogReflectionPanel::HandleReflection(const DialogReflectionEvent& message) {
    if (!IsEnabled()) return;
    // Clears what the last reflection left, so that its text isn't seen while the panel comes in.
    SetReflectionText("");
    SetIsClosePanelCommandEnabled(false);
    auto panel = Supervised();
    if (!panel) return message.MarkRead(); // nobody could ever close it
    // The event is needed long after this handler has returned, until the card is hidden.
    Ref<const DialogReflectionEvent> reflection = &message;
    panel->Events().OnHideComplete().AddOneTimeListener(Bind(this, [reflection] { reflection->MarkRead(); }));
    // The text now: when the dialogue ends before it can be shown, that still waits for the next one.
    panel->Events().OnShowComplete().AddOneTimeListener(Bind(this, [this, text = message.Text()] {
        SetReflectionText(text);
        // The delay counts from the moment the panel is fully shown: with 3, the learner can close
        // it 3 seconds after that.
        Execute::Promise::Wait(delayClosingOfPanel).Then(this, [this] { SetIsClosePanelCommandEnabled(true); });
    }));
    // Last, so that both listeners are in place even if the panel appears without a transition.
    Show();
}

}
