/*
 * Runs the app's platform: it registers the component types, drives each frame in a fixed order
 * and tears the run down. A frame takes input and network results first, then advances time and
 * physics, runs updates and animation, lays out the UI, draws and ends with the deferred actions.
 * What must start afresh with a run is in a PerRun frame record, while isPlaying is a plain static
 * that constructor and destructor switch.
 */
#include "engine/Engine.h"

#include <malloc.h>

#include "engine/animation/AnimationTypes.h"
#include "engine/animation/Animator.h"
#include "engine/animation/EyesAndHead.h"
#include "engine/audio/AudioTypes.h"
#include "engine/audio/Mixer.h"
#include "engine/cameras/CameraTypes.h"
#include "engine/core/PerRun.h"
#include "engine/drawing/DrawingTypes.h"
#include "engine/drawing/Renderer.h"
#include "engine/files/Preferences.h"
#include "engine/http/HttpRequest.h"
#include "engine/input/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/input/ScreenKeyboard.h"
#include "engine/log/Console.h"
#include "engine/navigation/Navigation.h"
#include "engine/navigation/NavigationTypes.h"
#include "engine/physics/Physics.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/physics2d/Physics2D.h"
#include "engine/promises/Promise.h"
#include "engine/scene/ComponentLoop.h"
#include "engine/scene/SceneLoading.h"
#include "engine/solid/SolidTypes.h"
#include "engine/time/AsyncOperation.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"
#include "engine/time/Tween.h"
#include "engine/ui/DisplayList.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiTypes.h"
#include "engine/video/VideoTypes.h"
#include "engine/web/WebTypes.h"
#include "engine/web/WebView.h"

namespace merivo {

namespace {

struct Frame {
    std::vector<Action<>> atEnd;
    // The clock time up to which fixed steps have been made; it trails Clock::Time by less than
    // one step after the loop in Step.
    double physicsTime = 0;
    bool isLast = false;
};
PerRun<Frame> frame;

}

static bool isPlaying = false;

Engine::Engine() {
    isPlaying = true;
    // Sounds and pictures apart from what is small: else the gaps that they leave stay with the app. Where something is
    // drawn, `MemoryAhead` then decides otherwise.
    [[maybe_unused]] static const int isSet = mallopt(M_MMAP_THRESHOLD, 4 << 20);
    AddAudioTypes();
    AddAnimationTypes();
    AddCameraTypes();
    AddDrawingTypes();
    AddNavigationTypes();
    AddPhysics2DTypes();
    AddPhysicsTypes();
    AddSolidTypes();
    AddUiTypes();
    AddVideoTypes();
    AddWebTypes();
}

Engine::~Engine() {
    // Goes first, so that hooks called during the unloading already see IsPlaying as false. The
    // per-run state ends last, since the steps before it still work with it.
    isPlaying = false;
    Scenes::UnloadAll();
    Destruction::Flush();
    Preferences::Save();
    runs::End();
}

// The order is a contract with the app.
void Engine::Step(double seconds) {
    Input::Step();
    EventSystem::Step();
    AsyncOperations::Step();
    HttpClient::Step();
    WebView::StepAll();

    Clock::Advance(seconds);
    Mixer::Advance(seconds);
    // Catches up in whole steps. With a FixedStep of 0.02 s, physicsTime at 1.00 and the clock at
    // 1.05, it steps twice to 1.04; the remaining 0.01 goes to Show below.
    for (; frame->physicsTime + Clock::FixedStep <= Clock::Time(); frame->physicsTime += Clock::FixedStep) {
        ComponentLoop::Run(ComponentLoop::FixedUpdate);
        Physics::Step();
        Physics2D::Step();
    }
    Physics::Show(Clock::Time() - frame->physicsTime);
    Physics2D::Show(Clock::Time() - frame->physicsTime);

    Canvas::FitAll();
    Layout::Update();
    ComponentLoop::RunStarts();
    ComponentLoop::Run(ComponentLoop::Update);
    Routines::Step();
    Tweens::Step();
    Animator::PlayAll();
    Navigation::Step(Clock::DeltaTime());
    Animator::ReachAll();
    EyesAndHead::StepAll();
    ComponentLoop::Run(ComponentLoop::LateUpdate);
    ScrollView::StepAll();
    Destruction::DropOldReferences();
    Destruction::Flush();
    // Repeats the fitting and layout from before the updates, because updates, scrolling and
    // destruction may have changed what is about to be drawn.
    Canvas::FitAll();
    Layout::Update();
    if (!SceneLoading::HasTakenTheFrame()) {
        DisplayList::BuildMeshes();
        Renderer::Step();
    }
    EndFrame();
}

void Engine::EndFrame() {
    // The list is taken out before the loop, so an action that calls AtEndOfFrame adds to a new
    // list for the next frame and doesn't disturb this one.
    for (auto& action : std::exchange(frame->atEnd, {})) Console::Guard(action.Owner(), action);
    Destruction::Flush();
    Promises::ReportUnhandled();
    Preferences::Step();
}

bool Engine::IsPlaying() { return isPlaying; }

void Engine::Quit() { frame->isLast = true; }
bool Engine::IsQuitting() { return frame->isLast; }

void Engine::AtEndOfFrame(Action<> action) { frame->atEnd.push_back(std::move(action)); }

void Engine::SetPaused(bool isPaused) {
    Clock::SetPaused(isPaused);
    Mixer::SetAside(isPaused);
    for (auto& component : Scenes::FindAllActive<Component>()) component->TellPaused(isPaused);
}

void Engine::SetFocused(bool hasFocus) {
    if (!hasFocus) ScreenKeyboard::LoseFocus();
    for (auto& component : Scenes::FindAllActive<Component>()) component->TellFocused(hasFocus);
}

}
