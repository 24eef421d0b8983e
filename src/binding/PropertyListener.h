#pragma once

#include "binding/PropertyChanged.h"
#include "binding/SameValue.h"
#include "engine/log/Console.h"

namespace merivo {

/// Watches a value that is read from a view model, and hands it on whenever it differs from the last one read.
template <class Source, class T>
class PropertyListener : public Shared {
    TYPE(PropertyListener, Shared)
public:
    PropertyListener(Source& source, std::function<T(Source&)> accessor)
        : source(&source), accessor(std::move(accessor)) {
        source.PropertyChanged().Subscribe(Bind<&PropertyListener::HandleChange>(this));
    }

    /// One handler at a time.
    Ref<PropertyListener> SetChangeHandler(Action<T> handler) {
        if (source) changeHandler = std::move(handler);
        return this;
    }
    void Release() {
        if (source) source->PropertyChanged().RemoveListener(Bind<&PropertyListener::HandleChange>(this));
        source = nullptr;
        changeHandler = nullptr;
    }

private:
    void HandleChange(const Ref<Shared>& sender) {
        if (!source) return; // another listener of the same change has released this
        auto changed = As<Source>(sender);
        if (changed == nullptr)
            return Console::Error("Change source is not of the expected type: " + TypeOf<Source>().FullName());
        T value = accessor(*changed);
        if (previousValue && IsSameValue(*previousValue, value)) return;
        previousValue = value;
        Action<T> handler = changeHandler; // it may release this
        handler(value);
    }

    Ref<Source> source;
    std::function<T(Source&)> accessor;
    std::optional<T> previousValue;
    Action<T> changeHandler;
};

/// None without a source: `CreateListener(card, [](Card& source) { return source.Score(); })->SetChangeHandler(…)`
template <class Source, class Accessor>
auto CreateListener(const Ref<Source>& source, Accessor accessor) {
    using Listener = PropertyListener<Source, std::decay_t<std::invoke_result_t<Accessor&, Source&>>>;
    return source ? New<Listener>(*source, std::move(accessor)) : Ref<Listener>();
}

}
