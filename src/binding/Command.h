#pragma once

#include "binding/Observable.h"
#include "foundation/execution/Condition.h"

namespace merivo {

/// Something that the learner can do, as controls see it.
class ICommand {
    INTERFACE(ICommand)
    /// Raised when `CanExecute` may have another answer.
    virtual IEngineEvent<>& CanExecuteChanged() = 0;
    virtual bool CanExecute(const Value& parameter = {}) const = 0;
    /// Does nothing while it can't.
    virtual void Execute(const Value& parameter = {}) = 0;
};

/// Something that the learner can do, as a view model offers it: whether it can be done now, and doing it. It ends with
/// the object that it acts on.
///
///     const Ref<ButtonCommand>& AcceptCommand() {
///         return ButtonCommand::Once(accept, Bind<&Quiz::Accept>(this), Bind<&Quiz::HasAnswer>(this), this);
///     }
class Command : public Owned, public ICommand {
    TYPE(Command, Owned)

public:
    /// The switch above the condition.
    bool Enabled() const { return enabled; }
    void SetEnabled(bool value);

    bool CanExecute(const Value& parameter = {}) const override;
    void Execute(const Value& parameter = {}) override;
    /// The action itself, whether it can be done or not.
    virtual void ExecuteImpl(const Value& parameter) = 0;

    IEngineEvent<>& CanExecuteChanged() override { return canExecuteChanged; }
    void RaiseCanExecuteChanged() { canExecuteChanged.Invoke(); }
    /// The same as a listener of view models.
    void OnPropertyChangedRaiseCanExecuteChanged(const Ref<Shared>&, const PropertyChangedEventArgs&) {
        RaiseCanExecuteChanged();
    }

    /// Raises it whenever anything of the view model changes …
    template <class C>
    static Ref<C> RaiseOnChanged(Ref<C> cmd, INotifyPropertyChanged* observable, bool subscribe = true) {
        Check(cmd, observable);
        observable->PropertyChanged().SetSubscribed(subscribe,
                                                    Bind<&Command::OnPropertyChangedRaiseCanExecuteChanged>(cmd));
        return cmd;
    }
    /// … or this value of it. False for `subscribe` ends that.
    template <class C>
    static Ref<C> RaiseOnChanged(Ref<C> cmd, ObservableBase* observable, bool subscribe = true) {
        Check(cmd, observable);
        observable->Changed().SetSubscribed(subscribe, Bind<&Command::RaiseCanExecuteChanged>(cmd));
        return cmd;
    }

    bool IsOver() const override { return isOver; }
    void End() override;

protected:
    explicit Command(Condition canExecute) : canExecute(std::move(canExecute)) {}
    /// Where the parameter matters. What the predicate captures, it holds until the command ends.
    explicit Command(std::function<bool(const Value& parameter)> canExecute)
        : canExecuteWithParameter(std::move(canExecute)) {}

    /// View models hold their commands, which hold them. Throws when there is no action.
    void EndWithOwnerOf(const actions::Base& execute);

private:
    static void Check(const Ref<Command>& cmd, const void* observable);

    bool enabled = true, isOver = false;
    Condition canExecute;
    std::function<bool(const Value&)> canExecuteWithParameter;
    Event<> canExecuteChanged;
};

class ButtonCommand : public Command {
    TYPE(ButtonCommand, Command)

public:
    explicit ButtonCommand(Action<> execute, Condition canExecute = {});

    void ExecuteImpl(const Value& parameter) override;
    void End() override;

    using Command::RaiseOnChanged;
    template <class Source>
    Ref<ButtonCommand> RaiseOnChanged(Source* observable, bool subscribe = true) {
        return Command::RaiseOnChanged(Ref(this), observable, subscribe);
    }

    /// The member of a view model, made when it is first asked for. Whether it can be done is looked at again whenever
    /// `source` changes: the view model, or one value of it.
    template <class Source>
    static const Ref<ButtonCommand>& Once(Ref<ButtonCommand>& member, Action<> execute, Condition canExecute,
                                          Source* source) {
        if (!member) member = RaiseOnChanged(New<ButtonCommand>(std::move(execute), std::move(canExecute)), source);
        return member;
    }
    /// Without a source somebody else raises `CanExecuteChanged`, or nothing changes.
    static const Ref<ButtonCommand>& Once(Ref<ButtonCommand>& member, Action<> execute, Condition canExecute = {}) {
        if (!member) member = New<ButtonCommand>(std::move(execute), std::move(canExecute));
        return member;
    }

private:
    Action<> execute;
};

class ToggleCommand : public Command {
    TYPE(ToggleCommand, Command)

public:
    /// The action gets the new state.
    explicit ToggleCommand(Action<bool> execute, bool initialState = false, Condition canExecute = {});

    void ExecuteImpl(const Value& parameter) override;
    void End() override;

    using Command::RaiseOnChanged;
    template <class Source>
    Ref<ToggleCommand> RaiseOnChanged(Source* observable, bool subscribe = true) {
        return Command::RaiseOnChanged(Ref(this), observable, subscribe);
    }

    /// What a toggle shows once it is bound.
    bool InitialState() const { return initialState; }

private:
    bool initialState;
    Action<bool> execute;
};

}
