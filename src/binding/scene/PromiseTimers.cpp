/*
 * Moves a shared list of promise timers on by the frame's delta time. The component that holds the
 * list is made on first use and kept across scenes, and the static functions reach the list
 * through it.
 */
#include "binding/scene/PromiseTimers.h"

#include "engine/core/PerRun.h"
#include "engine/scene/Scene.h"
#include "engine/time/Clock.h"

namespace merivo {

static PerRun<Ref<PromiseTimers>> instance;

void PromiseTimers::Describe(TypeBuilder<PromiseTimers>& type) { type.Refers(&PromiseTimers::promiseTimers); }

Ref<PromiseTimers> PromiseTimers::Instance() {
    if (!*instance) {
        auto object = SceneObject::Create("[PromiseTimers]");
        Scenes::KeepAcrossScenes(*object);
        *instance = object->AddComponent<PromiseTimers>();
    }
    return *instance;
}

Ref<PromiseTimer> PromiseTimers::Create() {
    auto timer = New<PromiseTimer>();
    Add(timer);
    return timer;
}

void PromiseTimers::Add(const Ref<PromiseTimer>& timer) {
    if (!timer) return;
    auto& timers = Instance()->promiseTimers;
    // A timer listed twice would move on twice in each frame.
    if (std::ranges::find(timers, timer) == timers.end()) timers.push_back(timer);
}

void PromiseTimers::Remove(const Ref<PromiseTimer>& timer) {
    if (timer) std::erase(Instance()->promiseTimers, timer);
}

void PromiseTimers::Created() {
    if (!*instance) *instance = this;
    else if (*instance != this) Destroy(this);
}

// One update may remove several timers: if the last of three removes two, index 1 is past the end
// and is skipped. The extra Ref keeps a timer alive while it removes itself.
void PromiseTimers::Update() {
    // From the last to the first, so that one may leave during its own update.
    for (size_t i = promiseTimers.size(); i-- > 0;)
        if (i < promiseTimers.size()) Ref(promiseTimers[i])->Update(Clock::DeltaTime());
}

}
