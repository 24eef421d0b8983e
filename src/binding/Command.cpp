/*
 * Decides whether a command may run, and runs it. `Execute` asks `CanExecute` first and then hands
 * over to the `ExecuteImpl` of the button or toggle kind. Both kinds tie themselves to the owner
 * of their action when they are made, and after `End` the answer of `CanExecute` stays false.
 */
#include "binding/Command.h"

#include "foundation/extensions/Convert.h"

namespace merivo {

void Command::EndWithOwnerOf(const actions::Base& execute) {
    if (!execute) throw ArgumentNullException("execute");
    if (auto owner = As<Object>(execute.Owner())) owner->Own(this);
}

void Command::End() {
    isOver = true;
    // A condition can hold the view model that holds this command, so letting go of it here breaks
    // the circle.
    canExecute = nullptr;
    canExecuteWithParameter = nullptr;
    canExecuteChanged.Clear();
}

void Command::SetEnabled(bool value) {
    if (enabled == value) return;
    enabled = value;
    RaiseCanExecuteChanged();
}

bool Command::CanExecute(const Value& parameter) const {
    if (!enabled || isOver) return false;
    // A condition that has lost its target counts as a no and isn't called. The predicate with the
    // parameter is asked when there is no plain condition, and with neither the answer is yes.
    if (canExecute) return !canExecute.IsOrphaned() && canExecute();
    return !canExecuteWithParameter || canExecuteWithParameter(parameter);
}

void Command::Execute(const Value& parameter) {
    if (CanExecute(parameter)) ExecuteImpl(parameter);
}

void Command::Check(const Ref<Command>& cmd, const void* observable) {
    if (!cmd) throw ArgumentNullException("cmd");
    if (!observable) throw ArgumentNullException("observable");
}

ButtonCommand::ButtonCommand(Action<> action, Condition canExecute)
    : Command(std::move(canExecute)), execute(std::move(action)) {
    EndWithOwnerOf(execute);
}

void ButtonCommand::ExecuteImpl(const Value& /*parameter*/) {
    auto running = execute; // it may be the end of this command
    running();
}

void ButtonCommand::End() {
    Command::End();
    execute = nullptr;
}

ToggleCommand::ToggleCommand(Action<bool> action, bool initialState, Condition canExecute)
    : Command(std::move(canExecute)), initialState(initialState), execute(std::move(action)) {
    EndWithOwnerOf(execute);
}

void ToggleCommand::ExecuteImpl(const Value& parameter) {
    auto running = execute;
    running(Convert::ToBool(parameter));
}

void ToggleCommand::End() {
    Command::End();
    execute = nullptr;
}

}
