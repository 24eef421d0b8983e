#pragma once

#include "engine/core/Object.h"
#include "engine/log/Console.h"

namespace merivo {

class SceneObject;
class Routine;
class RoutineRun;

/// A part of a scene object that gives it behaviour. Subclasses override the hooks they need; an exception that leaves
/// a hook is logged and ends that call only.
class Component : public Object {
    TYPE(Component, Object)
    static void Describe(TypeBuilder<Component>& type);

public:
    /// There even after the end of both.
    SceneObject& Host() const { return *host; }
    const std::string& Name() const override;
    void SetName(std::string value) override;
    std::string Whereabouts() const override;

    bool IsEnabled() const { return isEnabled; }
    void SetEnabled(bool value);
    bool IsActiveAndEnabled() const;

    /// Its first step runs inside the call. It ends with this component, or when the object is deactivated.
    Ref<RoutineRun> StartRoutine(Routine routine);

    // Calls one of the hooks below from outside, with the care that all of them get.
    void TellPaused(bool isPaused);
    void TellFocused(bool hasFocus);

    // Searches on the same object; `Host()` has the others.
    template <class T>
    Ref<T> GetComponent() const;

protected:
    /// Once, when the object is active for the first time.
    virtual void Created() {}
    /// Whenever the object gets active or the component is switched on …
    virtual void Enabled() {}
    /// … and the reverse. `IsEnabled()` tells which of the two it was.
    virtual void Disabled() {}
    /// Once, before the first update.
    virtual void Started() {}
    /// The component is still alive and has its name.
    virtual void Destroyed() {}

    // Don't call these three from an override: what the base does is to take the component off the list of those that
    // want it.
    virtual void Update();
    virtual void LateUpdate();
    /// In steps of a fiftieth of a second.
    virtual void FixedUpdate();

    virtual void ParentChanged() {}
    virtual void ChildrenChanged() {}
    /// The width or height of the object's rectangle has changed.
    virtual void RectChanged() {}
    virtual void ApplicationPaused(bool isPaused) { (void)isPaused; }
    virtual void ApplicationFocused(bool hasFocus) { (void)hasFocus; }

private:
    friend class SceneObject;
    friend class ComponentLoop;
    friend class UiRect;
    friend struct Cloner;

    void BeDestroyed() override;
    template <class Hook>
    void Guarded(Hook hook) {
        Console::Guard(this, hook);
    }
    void Activate();
    void Deactivate();

    Ref<SceneObject> host;
    bool isEnabled = true;
    bool wasCreated = false, wasEnabled = false, wasStarted = false;
    bool wants[3] = {true, true, true}; // the three kinds of updates, see ComponentLoop
    unsigned enabledAs = 0;             // tells the present place in the order of updates from earlier ones
};

}

#include "engine/scene/SceneObject.h"
