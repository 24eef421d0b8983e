#pragma once

#include "binding/PropertyChanged.h"
#include "binding/SameValue.h"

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
    void SetChangeHandler(Action<T> handler) {
        if (source) changeHandler = std::move(handler);
    }
    void Release() {
        if (source) source->PropertyChanged().RemoveListener(Bind<&PropertyListener::HandleChange>(this));
        source = nullptr;
        changeHandler = nullptr;
    }

private:
    void HandleChange() {
        if (!source) return; // another listener of the same change has released this
        T value = accessor(*source);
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

}
