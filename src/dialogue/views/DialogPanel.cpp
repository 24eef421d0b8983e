/*
 * Ties the visibility of a supervised panel on the same object to the dialogue: start and resume
 * show it, pause and end hide it. Without such a panel the events have no effect.
 */
#include "dialogue/views/DialogPanel.h"

#include "dialogue/DialogEvents.h"
#include "engine/scene/SceneObject.h"
#include "foundation/events/EventBus.h"
#include "gui/panels/ISupervisedPanel.h"

namespace merivo {

void DialogPanel::Created() {
    // Checked only once: a component that is off at this point doesn't subscribe, even if it is
    // enabled later.
    if (!IsEnabled()) return;
    EventBus::Subscribe<DialogEvent::Start>(Bind<&DialogPanel::Show>(this));
    EventBus::Subscribe<DialogEvent::Resume>(Bind<&DialogPanel::Show>(this));
    EventBus::Subscribe<DialogEvent::Pause>(Bind<&DialogPanel::Hide>(this));
    EventBus::Subscribe<DialogEvent::End>(Bind<&DialogPanel::Hide>(this));
}

void DialogPanel::Show() {
    if (auto panel = GetComponent<ISupervisedPanel>()) panel->Show();
}

void DialogPanel::Hide() {
    if (auto panel = GetComponent<ISupervisedPanel>()) panel->Hide();
}

}
