/*
 * Writes the system's calls about focus and pause into the log, and publishes pauses on the event
 * bus. Init puts the receiving component on an object of its own that outlives scene changes; each
 * call creates another one, so it is meant to be called once.
 */
#include "services/config/ApplicationEvents.h"

#include "engine/device/Device.h"
#include "engine/input/ScreenKeyboard.h"
#include "engine/log/Console.h"
#include "engine/scene/Scene.h"
#include "foundation/events/EventBus.h"

namespace merivo {

void ApplicationEventHelper::Init() {
    if (Device::RunsInBackground()) Console::Warning("Application is configured to run in background.");
    auto helper = SceneObject::Create("[ApplicationEventHelper]");
    Scenes::KeepAcrossScenes(*helper);
    helper->AddComponent<ApplicationEventHelper>();
}

void ApplicationEventHelper::ApplicationFocused(bool hasFocus) {
    // Android gives it to the keyboard whenever somebody writes.
    if (!hasFocus && Device::GetPlatform() == Platform::Android && ScreenKeyboard::IsAnyOpen()) return;
    Console::Warning("ApplicationEventHelper.ApplicationFocused(" + Value(hasFocus).ToText() + ")", this);
}

void ApplicationEventHelper::ApplicationPaused(bool isPaused) {
    Console::Warning("ApplicationEventHelper.ApplicationPaused(" + Value(isPaused).ToText() + ")", this);
    // Published in both directions: Pause() is false when the app comes back, so listeners have to
    // look at it.
    EventBus::Publish(New<ApplicationPauseEvent>(isPaused));
}

}
