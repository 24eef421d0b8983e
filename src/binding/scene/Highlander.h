#pragma once

#include "binding/ObservableComponent.h"
#include "engine/core/PerRun.h"

namespace merivo {

/// Base of the scene singletons: components of which one instance of each class lives.
class Landerbase : public ObservableComponent {
    TYPE(Landerbase, ObservableComponent)
public:
    /// Comes before all other work of the instance, also before its created hook.
    virtual void Initialize() = 0;
    /// A transient singleton lives and dies with its scene; the others survive the loads of scenes.
    virtual bool IsTransient() const { return true; }

protected:
    static void Initialize(Landerbase& lander) { lander.Initialize(); }
};

/// What `Lowlander` does for all classes alike.
class LowlanderBase : public Landerbase {
    TYPE(LowlanderBase, Landerbase)
public:
    /// Registers the instance. Runs once.
    void Initialize() final;

protected:
    virtual void OnAwake() {}
    virtual void OnStart() {}
    /// Whether the object goes as well when a newer instance takes over.
    virtual bool DestroySceneObjectOnDuplicate() const { return false; }
    /// Overrides call this one first.
    void OnDestroyed() override;

    using Registration = Ref<LowlanderBase>;
    /// Finds the instance in the loaded scenes, or makes one.
    static void Locate(Registration& instance, const Type& type);

private:
    void Created() final;
    void Started() final { OnStart(); }
    virtual Registration& Registered() const = 0;
    virtual void Merge(LowlanderBase& replaced) = 0;
    bool IsDuplicateInstance() const { return Registered() && Registered() != this; }
    void HandleDuplicateInstance();

    bool isInitialized = false;
    bool isSurplus = false; ///< about to be destroyed, perhaps before its created hook: it must not take over then
};

/// A singleton that is found in the loaded scenes, or made when it is first asked for:
/// `class ScoreManager : public Lowlander<ScoreManager>`.
template <class T>
class Lowlander : public LowlanderBase {
    TYPE(Lowlander, LowlanderBase)
public:
    /// Neither looks for one nor makes one.
    static bool Exists() { return instance.Exists() && *instance; }

protected:
    static Ref<T> Self() {
        if (!*instance) Locate(*instance, TypeOf<T>());
        return static_cast<T*>(instance->Get());
    }
    /// A newer instance takes over what it needs from the one that it replaces.
    virtual void OnMergeData(T& replaced) { (void)replaced; }

private:
    Registration& Registered() const final { return *instance; }
    void Merge(LowlanderBase& replaced) final { OnMergeData(static_cast<T&>(replaced)); }

    static inline PerRun<Registration> instance;
};

/// One that everybody may ask for.
template <class T>
class Highlander : public Lowlander<T> {
    TYPE(Highlander, Lowlander<T>)
public:
    static Ref<T> Instance() { return Lowlander<T>::Self(); }
};

/// Placed in a scene, its debug filter decides what the singletons write about their own lives.
class HighlanderDebug final : public Highlander<HighlanderDebug> {
    TYPE(HighlanderDebug, Highlander<HighlanderDebug>)
public:
    static DebugLevel DebugLevelGlobal();

protected:
    void OnAwake() override;
};

}
