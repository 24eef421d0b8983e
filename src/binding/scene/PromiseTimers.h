#pragma once

#include "engine/scene/Component.h"
#include "foundation/execution/PromiseTimer.h"

namespace merivo {

/// Moves promise timers on, in scaled time and across the loads of scenes.
class PromiseTimers final : public Component {
    TYPE(PromiseTimers, Component)
    static void Describe(TypeBuilder<PromiseTimers>& type);

public:
    static Ref<PromiseTimers> Instance();
    static Ref<PromiseTimer> Create();
    static void Add(const Ref<PromiseTimer>& timer);
    static void Remove(const Ref<PromiseTimer>& timer);

protected:
    void Created() override;
    void Update() override;

private:
    std::vector<Ref<PromiseTimer>> promiseTimers;
};

}
