#pragma once

#include "binding/Observable.h"
#include "foundation/execution/Condition.h"

namespace merivo {

/// Something that the learner can do, as a view model offers it: whether it can be done now, and doing it. It ends with
/// the object that it acts on.
///
///     const Ref<ButtonCommand>& AcceptCommand() {
///         return ButtonCommand::Once(accept, Bind<&Quiz::Accept>(this), Bind<&Quiz::HasAnswer>(this), this);
///     }
class Command : public Owned {
    TYPE(Command, Owned)

public:
    /// The switch above the condition.
    bool IsEnabled() const { return isEnabled; }
    void SetEnabled(bool value);

    virtual bool CanExecute(const Value& parameter = {}) const;
    /// Does nothing while it can't.
    void Execute(const Value& parameter = {});

    /// Raised when `CanExecute` may have another answer.
    IEngineEvent<>& CanExecuteChanged() { return canExecuteChanged; }
    void RaiseCanExecuteChanged() { canExecuteChanged.Invoke(); }

    /// Raises it whenever anything of the view model changes …
    template <class C>
    static Ref<C> RaiseOnChanged(Ref<C> cmd, INotifyPropertyChanged* observable, bool subscribe = true) {
        Check(cmd, observable);
        observable->PropertyChanged().SetSubscribed(subscribe, Bind<&Command::RaiseCanExecuteChanged>(cmd));
        return cmd;
    }
    /// … or this value of it. False for `subscribe` ends that.
    template <class C>
    static Ref<C> RaiseOnChanged(Ref<C> cmd, ObservableBase* observable, bool subscribe = true) {
        Check(cmd, observable);
        observable->Changed().SetSubscribed(subscribe, Bind<&Command::RaiseCanExecuteChanged>(cmd));
        return cmd;
    }

    bool IsOver() const override { return !execute; }
    void End() override;

protected:
    Command(Action<Value> execute, Condition canExecute);
    /// Where the parameter matters. What the predicate captures, it holds until the command ends.
    Command(Action<Value> execute, std::function<bool(const Value& parameter)> canExecute);

private:
    static void Check(const Ref<Command>& cmd, const void* observable);

    bool isEnabled = true;
    Action<Value> execute;
    Condition canExecute;
    std::function<bool(const Value&)> canExecuteWith;
    Event<> canExecuteChanged;
};

class ButtonCommand : public Command {
    TYPE(ButtonCommand, Command)

public:
    explicit ButtonCommand(Action<Value> execute, Condition canExecute = {})
        : Command(std::move(execute), std::move(canExecute)) {}

    using Command::RaiseOnChanged;
    template <class Source>
    Ref<ButtonCommand> RaiseOnChanged(Source* observable, bool subscribe = true) {
        return Command::RaiseOnChanged(Ref(this), observable, subscribe);
    }

    /// The member of a view model, made when it is first asked for. Whether it can be done is looked at again whenever
    /// `source` changes: the view model, or one value of it.
    template <class Source>
    static const Ref<ButtonCommand>& Once(Ref<ButtonCommand>& member, Action<Value> execute, Condition canExecute,
                                          Source* source) {
        if (!member) member = RaiseOnChanged(New<ButtonCommand>(std::move(execute), std::move(canExecute)), source);
        return member;
    }
    /// Without a source somebody else raises `CanExecuteChanged`, or nothing changes.
    static const Ref<ButtonCommand>& Once(Ref<ButtonCommand>& member, Action<Value> execute,
                                          Condition canExecute = {}) {
        if (!member) member = New<ButtonCommand>(std::move(execute), std::move(canExecute));
        return member;
    }
};

class ToggleCommand : public Command {
    TYPE(ToggleCommand, Command)

public:
    /// The action gets the new state.
    explicit ToggleCommand(const Action<bool>& execute, bool initialState = false, Condition canExecute = {});

    using Command::RaiseOnChanged;
    template <class Source>
    Ref<ToggleCommand> RaiseOnChanged(Source* observable, bool subscribe = true) {
        return Command::RaiseOnChanged(Ref(this), observable, subscribe);
    }

    /// What a toggle shows once it is bound.
    bool InitialState() const { return initialState; }

private:
    bool initialState;
};

}
