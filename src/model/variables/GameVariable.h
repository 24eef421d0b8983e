/*
 * Holds the named values that flows and the app share, and tells listeners when they change. A
 * variable starts with the default that a converter makes from its model, and SetValue is the way
 * to replace the value, also for Reset. List variables add a second source of changes: they listen
 * to their list and pass its edits on through the same Changed event. The interfaces inherit
 * IGameVariable<void> virtually, so a variable has one common base however many of them it
 * implements.
 */
#pragma once

#include "binding/SameValue.h"
#include "foundation/logging/Log.h"
#include "model/variables/ObservableList.h"

namespace merivo {

/// How the content defines a variable.
struct GameVariableModel {
    static void Describe(TypeBuilder<GameVariableModel>& type);
    std::string ToText() const;

    // The token becomes the Name() of the variable. collectionType decides between a single value
    // and a list.
    std::string resourceId, token, collectionType;
    std::optional<std::string> type;
    Value defaultValue;
};

/// A named value that flows and the app read and write while it runs. `IGameVariable<>` is what all kinds have in
/// common.
template <class T = void>
class IGameVariable;

template <>
class IGameVariable<void> {
    INTERFACE(IGameVariable)
    virtual const std::string& ResourceId() const = 0;
    virtual const std::string& Name() const = 0;
    virtual const Type& ValueType() const = 0;
    /// Back to the default.
    virtual void Reset() = 0;
};

// After SetValue these are the whole former and new value. After an edit of a list they are lists
// of only the items concerned, so newValue is then not the variable's content.
template <class T>
struct VariableChangedEvent {
    Ref<IGameVariable<T>> gameVariable;
    T oldValue, newValue;
};

template <class T>
class IGameVariable : public virtual IGameVariable<void> {
    INTERFACE(IGameVariable)
    virtual const T& GetValue() const = 0;
    /// Listeners run inside the call and read the new value already. Setting an equal one tells nobody.
    virtual void SetValue(T next) = 0;
    virtual const T& DefaultValue() const = 0;
    virtual IEngineEvent<VariableChangedEvent<T>>& Changed() = 0;
};

/// One that holds a list. Each edit of the list is told as a change, too: with lists of the items concerned.
template <class T>
class IGameListVariable : public virtual IGameVariable<void> {
    INTERFACE(IGameListVariable)
    virtual const Ref<ObservableList<T>>& Values() const = 0;
    virtual IEngineEvent<VariableChangedEvent<Ref<ObservableList<T>>>>& Changed() = 0;
};

template <class T = void>
class GameVariable;

template <>
class GameVariable<void> : public Shared, public virtual IGameVariable<void> {
    TYPE(GameVariable<void>, Shared)
public:
    explicit GameVariable(const GameVariableModel& model) : name(model.token), resourceId(model.resourceId) {}

    const std::string& ResourceId() const override { return resourceId; }
    const std::string& Name() const override { return name; }

protected:
    friend class GameVariables;
    /// As errors and logs call it.
    static std::string TypeName(const Type& valueType);

private:
    std::string name, resourceId;
};

template <class T>
class GameVariable : public GameVariable<void>, public IGameVariable<T> {
    TYPE(GameVariable, GameVariable<void>)
public:
    /// Makes a value of the definition's default.
    using Converter = std::function<T(const merivo::Value& defaultValue)>;
    // The converter runs once and is not kept. value is declared before defaultValue and copied
    // into it, so when T is a Ref both refer to the same object.
    GameVariable(const GameVariableModel& model, const Converter& converter)
        : GameVariable<void>(model), value(converter(model.defaultValue)), defaultValue(value) {}

    const T& GetValue() const override { return value; }
    // The value is replaced before Tell, so listeners that ask the variable get the new one. Tell
    // takes its arguments by value, so the event keeps its newValue even when a listener sets the
    // variable again.
    void SetValue(T next) override {
        if (IsSameValue(value, next)) return;
        T former = std::exchange(value, std::move(next));
        Tell(std::move(former), value);
    }
    const T& DefaultValue() const override { return defaultValue; }
    IEngineEvent<VariableChangedEvent<T>>& Changed() override { return changed; }

    const Type& ValueType() const override { return TypeOf<T>().Referred(); }
    void Reset() override { SetValue(defaultValue); }
    std::string ToText() const override {
        const char* quote = std::is_same_v<T, std::string> ? "'" : "";
        return "'" + Name() + "' == " + quote + Value(value).ToText() + quote + " [(" + TypeName(ValueType()) + "), " +
               ResourceId() + "]";
    }

protected:
    void Tell(T former, T next) { changed.Invoke({this, std::move(former), std::move(next)}); }

private:
    T value, defaultValue;
    Event<VariableChangedEvent<T>> changed;
};

template <class T>
class GameListVariable : public GameVariable<Ref<ObservableList<T>>>, public IGameListVariable<T> {
    using Base = GameVariable<Ref<ObservableList<T>>>;
    TYPE(GameListVariable, Base)
public:
    // The reader must return a list, not null, as its items are copied at once. That copy is
    // needed because edits change the default list itself.
    GameListVariable(const GameVariableModel& model, const typename Base::Converter& listReader)
        : Base(model, listReader), defaults(Values()->Items()) {
        // The default list is the same object for the whole life of the variable, so the
        // destructor can remove the listener from the list it was added to.
        this->DefaultValue()->Changed().AddListener(follow);
    }
    // Others may hold the list longer than the variable lives, and follow points to this variable.
    ~GameListVariable() override { this->DefaultValue()->Changed().RemoveListener(follow); }

    const Ref<ObservableList<T>>& Values() const override { return this->GetValue(); }
    // Two bases declare Changed, and this one override serves both, so listeners share one event
    // whichever interface they use.
    IEngineEvent<VariableChangedEvent<Ref<ObservableList<T>>>>& Changed() override { return Base::Changed(); }
    IEngineEvent<typename ObservableList<T>::Change>& CollectionChanged() { return this->DefaultValue()->Changed(); }

    // Putting the default list back is not enough, because an edited list is still the same
    // object. With the default 1, 2 and an added 3, SetValue sees no difference and Assign
    // restores 1, 2. The comparison keeps a list that has its default items from being assigned
    // again.
    void Reset() override {
        Base::Reset();
        if (Values()->Items() != defaults) Values()->Assign(defaults);
    }

private:
    void OnCollectionChanged(const typename ObservableList<T>::Change& change) {
        using Action = typename ObservableList<T>::Action;
        Console::Log(ReflectionUtility::GetReadableName(this->GetType()) + ":OnCollectionChanged -> " +
                     Value(change.action).ToText());
        if (change.action == Action::Remove) LogItems("Remove @ ", change.oldIndex, change.oldItems);
        if (change.action == Action::Add) LogItems("Add @ ", change.newIndex, change.newItems);
        // Calls Tell directly, since the variable still refers to the same list and SetValue would
        // tell nobody. The items go into new lists, apart from the live one.
        this->Tell(New<ObservableList<T>>(change.oldItems), New<ObservableList<T>>(change.newItems));
    }
    static void LogItems(const char* what, int index, const std::vector<T>& items) {
        Console::Log(what + std::to_string(index));
        // Copies each item, because a vector<bool> has no bool objects to refer to.
        for (T item : items) Console::Log(Value(item).ToText());
    }

    std::vector<T> defaults;
    // Holds nobody: the list belongs to the variable, and must not keep it in turn.
    const Action<typename ObservableList<T>::Change> follow = [this](const typename ObservableList<T>::Change& change) {
        OnCollectionChanged(change);
    };
};

/// Listeners that are held once, however often they subscribe.
class GameVariableExtensions {
public:
    // type_identity_t keeps the listener out of the deduction of T. The variable alone decides it,
    // so a lambda can be passed without naming T.
    template <class T>
    using Listener = Action<std::type_identity_t<VariableChangedEvent<T>>>;

    template <class T>
    static void Subscribe(IGameVariable<T>& variable, Listener<T> listener) {
        SetSubscribed(variable, true, std::move(listener));
    }
    template <class T>
    static void Unsubscribe(IGameVariable<T>& variable, Listener<T> listener) {
        SetSubscribed(variable, false, std::move(listener));
    }
    template <class T>
    static void SetSubscribed(IGameVariable<T>& variable, bool subscribe, Listener<T> listener) {
        variable.Changed().SetSubscribed(subscribe, std::move(listener));
    }
};

}
