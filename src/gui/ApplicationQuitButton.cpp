/*
 * Ties the click of a button to the end of the app for as long as the component is enabled.
 */
#include "gui/ApplicationQuitButton.h"

#include "engine/Engine.h"
#include "engine/ui/Button.h"

namespace merivo {

Ref<Button> ApplicationQuitButton::GetButton() const { return Host().GetOrAddComponent<Button>(); }

void ApplicationQuitButton::Enabled() {
    GetButton()->Clicked().Subscribe(Bind<&ApplicationQuitButton::QuitApplication>(this));
}

void ApplicationQuitButton::Disabled() {
    // Looks without adding: GetButton would make a button just to unsubscribe from it.
    if (auto button = GetComponent<Button>())
        button->Clicked().RemoveListener(Bind<&ApplicationQuitButton::QuitApplication>(this));
}

void ApplicationQuitButton::QuitApplication() { Engine::Quit(); }

}
