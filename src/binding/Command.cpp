#include "binding/Command.h"

#include "foundation/extensions/Convert.h"

namespace merivo {

Command::Command(Action<Value> action, Condition canExecute)
    : execute(std::move(action)), canExecute(std::move(canExecute)) {
    if (!execute) throw ArgumentNullException("execute");
    // View models hold their commands, which hold them.
    if (auto owner = As<Object>(execute.Owner())) owner->Own(this);
}

Command::Command(Action<Value> action, std::function<bool(const Value&)> predicate)
    : Command(std::move(action), Condition()) {
    canExecuteWith = std::move(predicate);
}

void Command::End() {
    execute = nullptr;
    canExecute = nullptr;
    canExecuteWith = nullptr;
    canExecuteChanged.Clear();
}

void Command::SetEnabled(bool value) {
    if (isEnabled == value) return;
    isEnabled = value;
    RaiseCanExecuteChanged();
}

bool Command::CanExecute(const Value& parameter) const {
    if (!isEnabled || !execute) return false;
    if (canExecute) return !canExecute.IsOrphaned() && canExecute();
    return !canExecuteWith || canExecuteWith(parameter);
}

void Command::Execute(const Value& parameter) {
    if (!CanExecute(parameter)) return;
    Action<Value> running = execute; // it may be the end of this command
    running(parameter);
}

void Command::Check(const Ref<Command>& cmd, const void* observable) {
    if (!cmd) throw ArgumentNullException("cmd");
    if (!observable) throw ArgumentNullException("observable");
}

ToggleCommand::ToggleCommand(const Action<bool>& execute, bool initialState, Condition canExecute)
    : Command(execute ? Action<Value>(execute.Owner(),
                                      [execute](const Value& parameter) { execute(Convert::ToBool(parameter)); })
                      : nullptr,
              std::move(canExecute)),
      initialState(initialState) {}

}
