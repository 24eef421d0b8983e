#include "gui/ApplicationQuitButton.h"

#include "engine/Engine.h"
#include "engine/ui/Button.h"

namespace merivo {

void ApplicationQuitButton::Enabled() {
    Host().GetOrAddComponent<Button>()->Clicked().Subscribe(Bind<&ApplicationQuitButton::QuitApplication>(this));
}

void ApplicationQuitButton::Disabled() {
    if (auto button = GetComponent<Button>())
        button->Clicked().RemoveListener(Bind<&ApplicationQuitButton::QuitApplication>(this));
}

void ApplicationQuitButton::QuitApplication() { Engine::Quit(); }

}
