/*
 * Publishes an event that the app ends and then tells the engine to quit. Signing out is started
 * before that, and its promise is kept in `signOut` so that others can ask whether the answer is
 * still out.
 */
#include "startup/ApplicationQuitter.h"

#include "engine/Engine.h"
#include "engine/core/PerRun.h"
#include "engine/promises/Promise.h"
#include "foundation/events/EventBus.h"
#include "services/config/ApplicationEvents.h"
#include "startup/login/LoginServiceLogic.h"

namespace merivo {

struct SignOut {
    // Null until somebody signs out.
    Promise<> answer = nullptr;
};
static PerRun<SignOut> signOut;

void ApplicationQuitter::Describe(TypeBuilder<ApplicationQuitter>& type) {
    type.Method("Quit", &ApplicationQuitter::Quit)
        .ListenerMethod("ForgetMeAndQuit", &ApplicationQuitter::ForgetMeAndQuit);
}

void ApplicationQuitter::StaticQuit() {
    EventBus::Publish(New<ApplicationQuitEvent>());
    Engine::Quit();
}

void ApplicationQuitter::StaticForgetMeAndQuit() {
    signOut->answer = LoginServiceLogic::LogOut().MarkHandled();
    StaticQuit();
}

bool ApplicationQuitter::IsSigningOut() { return signOut->answer && signOut->answer.IsPending(); }

}
