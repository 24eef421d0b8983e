#pragma once

#include "binding/SameValue.h"
#include "foundation/logging/Log.h"
#include "model/variables/ObservableList.h"

namespace merivo {

/// How the content defines a variable.
struct GameVariableModel {
    static void Describe(TypeBuilder<GameVariableModel>& type);
    std::string ToText() const;

    std::string resourceId, token, collectionType;
    std::optional<std::string> type;
    Value defaultValue;
};

/// A named value that flows and the app read and write while it runs. `GameVariable<>` is what all kinds have in
/// common.
template <class T = void>
class GameVariable;

template <>
class GameVariable<void> : public Shared {
    TYPE(GameVariable<void>, Shared)
public:
    explicit GameVariable(const GameVariableModel& model) : name(model.token), resourceId(model.resourceId) {}

    const std::string& Name() const { return name; }
    const std::string& ResourceId() const { return resourceId; }
    virtual const Type& ValueType() const = 0;
    /// Back to the default.
    virtual void Reset() = 0;

private:
    std::string name, resourceId;
};

template <class T>
struct VariableChangedEvent {
    Ref<GameVariable<T>> gameVariable;
    T oldValue, newValue;
};

template <class T>
class GameVariable : public GameVariable<void> {
    TYPE(GameVariable, GameVariable<void>)
public:
    GameVariable(const GameVariableModel& model, T defaultValue)
        : GameVariable<void>(model), value(defaultValue), defaultValue(defaultValue) {}

    const T& GetValue() const { return value; }
    /// Listeners run inside the call and read the new value already. Setting an equal one tells nobody.
    void SetValue(T next) {
        if (IsSameValue(value, next)) return;
        T former = std::exchange(value, std::move(next));
        Tell(std::move(former), value);
    }
    const T& DefaultValue() const { return defaultValue; }
    IEngineEvent<VariableChangedEvent<T>>& Changed() { return changed; }

    const Type& ValueType() const override { return TypeOf<T>().Referred(); }
    void Reset() override { SetValue(defaultValue); }
    std::string ToText() const override {
        const char* quote = std::is_same_v<T, std::string> ? "'" : "";
        return "'" + Name() + "' == " + quote + Value(value).ToText() + quote + " [(" +
               Log::Source(ValueType()).TypeName() + "), " + ResourceId() + "]";
    }

protected:
    void Tell(T former, T next) { changed.Invoke({this, std::move(former), std::move(next)}); }

private:
    T value, defaultValue;
    Event<VariableChangedEvent<T>> changed;
};

/// A variable that holds a list. Each edit of the list is told as a change, too: with lists of the items concerned.
template <class T>
class GameListVariable : public GameVariable<Ref<ObservableList<T>>> {
    using Base = GameVariable<Ref<ObservableList<T>>>;
    TYPE(GameListVariable, Base)
public:
    GameListVariable(const GameVariableModel& model, std::vector<T> defaults)
        : Base(model, New<ObservableList<T>>(defaults)), defaults(std::move(defaults)) {
        this->DefaultValue()->Changed().AddListener(follow);
    }
    ~GameListVariable() override { this->DefaultValue()->Changed().RemoveListener(follow); }

    const std::vector<T>& Values() const { return this->GetValue()->Items(); }
    IEngineEvent<typename ObservableList<T>::Change>& CollectionChanged() { return this->DefaultValue()->Changed(); }

    void Reset() override {
        Base::Reset();
        if (Values() != defaults) this->GetValue()->Assign(defaults);
    }

private:
    void OnCollectionChanged(const typename ObservableList<T>::Change& change) {
        using Action = typename ObservableList<T>::Action;
        Console::Log(ReflectionUtility::GetReadableName(this->GetType()) + ":OnCollectionChanged -> " +
                     Value(change.action).ToText());
        if (change.action == Action::Remove) LogItems("Remove @ ", change.oldIndex, change.oldItems);
        if (change.action == Action::Add) LogItems("Add @ ", change.newIndex, change.newItems);
        this->Tell(New<ObservableList<T>>(change.oldItems), New<ObservableList<T>>(change.newItems));
    }
    static void LogItems(const char* what, int index, const std::vector<T>& items) {
        Console::Log(what + std::to_string(index));
        for (T item : items) Console::Log(Value(item).ToText());
    }

    std::vector<T> defaults;
    // Holds nobody: the list belongs to the variable, and must not keep it in turn.
    const Action<typename ObservableList<T>::Change> follow = [this](const typename ObservableList<T>::Change& change) {
        OnCollectionChanged(change);
    };
};

}
