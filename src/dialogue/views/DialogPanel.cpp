#include "dialogue/views/DialogPanel.h"

#include "dialogue/DialogEvents.h"
#include "engine/scene/SceneObject.h"
#include "foundation/events/EventBus.h"
#include "gui/panels/ISupervisedPanel.h"

namespace merivo {

void DialogPanel::Created() {
    if (IsEnabled()) SetSubscriptions(true);
}

void DialogPanel::Destroyed() { SetSubscriptions(false); }

void DialogPanel::SetSubscriptions(bool subscribed) {
    EventBus::SetSubscribed<DialogEvent::Start>(subscribed, Bind<&DialogPanel::Show>(this));
    EventBus::SetSubscribed<DialogEvent::Resume>(subscribed, Bind<&DialogPanel::Show>(this));
    EventBus::SetSubscribed<DialogEvent::Pause>(subscribed, Bind<&DialogPanel::Hide>(this));
    EventBus::SetSubscribed<DialogEvent::End>(subscribed, Bind<&DialogPanel::Hide>(this));
}

void DialogPanel::Show() {
    if (auto panel = GetComponent<ISupervisedPanel>()) panel->Show();
}

void DialogPanel::Hide() {
    if (auto panel = GetComponent<ISupervisedPanel>()) panel->Hide();
}

}
