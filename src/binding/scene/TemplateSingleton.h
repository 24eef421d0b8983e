#pragma once

#include "binding/scene/Highlander.h"

namespace merivo {

/// What `TemplateSingleton` does for all classes alike.
class TemplateSingletonBase : public Landerbase {
    TYPE(TemplateSingletonBase, Landerbase)
protected:
    virtual void OnAwake() = 0;
    void OnDestroyed() override = 0;

    using Registration = Ref<TemplateSingletonBase>;
    static void Locate(Registration& instance, const Type& type, std::string_view templateName);

private:
    void Created() final;
    virtual Registration& Registered() const = 0;
};

/// A singleton that is made from the packaged template of its name when it is missing:
/// `class Fader : public TemplateSingleton<Fader>`. A class whose template has another name says so in a
/// `static constexpr std::string_view TemplateName`.
template <class T>
class TemplateSingleton : public TemplateSingletonBase {
    TYPE(TemplateSingleton, TemplateSingletonBase)
public:
    /// Neither looks for one nor makes one.
    static bool Exists() { return instance.Exists() && *instance; }

protected:
    static Ref<T> Self() {
        if (!*instance) Locate(*instance, TypeOf<T>(), ResolveTemplateName());
        return static_cast<T*>(instance->Get());
    }

private:
    static std::string_view ResolveTemplateName() {
        if constexpr (requires { T::TemplateName; }) return T::TemplateName;
        else return TypeOf<T>().Name();
    }
    Registration& Registered() const final { return *instance; }

    static inline PerRun<Registration> instance;
};

}
