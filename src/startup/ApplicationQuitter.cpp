#include "startup/ApplicationQuitter.h"

#include "engine/Engine.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "services/config/ApplicationEvents.h"
#include "startup/login/LoginServiceLogic.h"

namespace merivo {

void ApplicationQuitter::Describe(TypeBuilder<ApplicationQuitter>& type) {
    type.Method("Quit", &ApplicationQuitter::Quit)
        .ListenerMethod("ForgetMeAndQuit", &ApplicationQuitter::ForgetMeAndQuit);
}

void ApplicationQuitter::StaticQuit() {
    EventBus::Publish(New<ApplicationQuitEvent>());
    Engine::Quit();
}

// What the learner did is saved while it is known whose it is.
void ApplicationQuitter::StaticForgetMeAndQuit() {
    EventBus::Publish(New<ApplicationQuitEvent>());
    LoginServiceLogic::LogOut().Then([] { Engine::Quit(); }, [](const std::exception_ptr&) { Engine::Quit(); });
    Execute::Delayed(5, &Engine::Quit, TimeScale::Ignore)->MakeStatic();
}

}
