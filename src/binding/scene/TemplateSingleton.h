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
    void Destroyed() final;
    virtual Registration& Registered() const = 0;
};

/// For a class whose template has another name than itself: `static constexpr TemplateSingletonNameOverrideAttribute
/// TemplateName{"Curtain"};`
class TemplateSingletonNameOverrideAttribute {
public:
    explicit constexpr TemplateSingletonNameOverrideAttribute(std::string_view name) : name(name) {}
    constexpr std::string_view Name() const { return name; }

private:
    std::string_view name;
};

/// A singleton that is made from the packaged template of its name when it is missing:
/// `class Fader : public TemplateSingleton<Fader>`.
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
        if constexpr (requires { T::TemplateName; }) return T::TemplateName.Name();
        else return TypeOf<T>().Name();
    }
    Registration& Registered() const final { return *instance; }

    static inline PerRun<Registration> instance;
};

}
