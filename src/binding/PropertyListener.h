#pragma once

#include "binding/PropertyChanged.h"
#include "binding/SameValue.h"
#include "engine/log/Console.h"

namespace merivo {

/// Hands the values of one property on.
template <class T>
class IPropertyListener : public Shared {
    TYPE(IPropertyListener, Shared)
public:
    /// One handler at a time.
    virtual Ref<IPropertyListener> SetChangeHandler(Action<T> handler) = 0;
    /// Nothing comes any more.
    virtual void Release() = 0;
};

/// Watches a value that is read from a view model, and hands it on whenever it differs from the last one read.
template <class Source, class T>
class AnonymousChangeHandler final : public IPropertyListener<T> {
    TYPE(AnonymousChangeHandler, IPropertyListener<T>)
public:
    AnonymousChangeHandler(Source& source, std::function<T(Source&)> accessor)
        : source(&source), accessor(std::move(accessor)) {
        source.PropertyChanged().Subscribe(Bind<&AnonymousChangeHandler::HandleChange>(this));
    }

    Ref<IPropertyListener<T>> SetChangeHandler(Action<T> handler) override {
        if (source != nullptr) changeHandler = std::move(handler);
        return this;
    }
    void Release() override {
        if (source != nullptr) source->PropertyChanged().Unsubcribe(Bind<&AnonymousChangeHandler::HandleChange>(this));
        source = nullptr;
        changeHandler = nullptr;
    }

private:
    void HandleChange(const Ref<Shared>& sender) {
        // Another listener of the same change may have released this. What a destroyed source still says counts.
        if (source == nullptr) return;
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
    using T = std::decay_t<std::invoke_result_t<Accessor&, Source&>>;
    Ref<IPropertyListener<T>> listener;
    if (source) listener = New<AnonymousChangeHandler<Source, T>>(*source, std::move(accessor));
    return listener;
}

}
