/*
 * Connects controls and events of a scene to commands that are looked up by name. `FindSource` has
 * to run before `GetCommand`, because it fills in the names and the object that the lookup reads.
 * `CommandBinding` then listens both ways: the control's event runs the command, and the command's
 * event updates the control. `CommandReference` just keeps the command until it is told to run it.
 */
#include "binding/CommandBinding.h"

#include "binding/FindViewModel.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Toggle.h"

namespace merivo {

void CommandBindingBase::Describe(TypeBuilder<CommandBindingBase>& type) {
    type.Field("source", &CommandBindingBase::source)
        .Field("bindingComponentName", &CommandBindingBase::bindingComponentName)
        .Field("bindingPropertyName", &CommandBindingBase::bindingPropertyName)
        .Field("canExecuteBehaviour", &CommandBindingBase::canExecuteBehaviour)
        .Field("runs", &CommandBindingBase::runs);
}

// The last dot divides the short form: "Quiz.AcceptCommand" gives the component "Quiz" and the
// property "AcceptCommand". Without a dot the separately authored fields stay as they are; with
// one they are overwritten, the source included.
void CommandBindingBase::FindSource() {
    size_t dot = runs.rfind('.');
    if (dot == runs.npos) return;
    bindingComponentName = runs.substr(0, dot);
    bindingPropertyName = runs.substr(dot + 1);
    source = FindViewModel(Host(), bindingComponentName);
}

Ref<ICommand> CommandBindingBase::GetCommand() const {
    Ref<Shared> context = &SharedPart();
    if (!source) {
        Console::Error("No command source", context);
        return nullptr;
    }
    auto component = FindCalled(source->Components(), bindingComponentName);
    if (!component) {
        Console::Warning("Component '" + bindingComponentName + "' not found on " + source->ToText() + ".)", context);
        return nullptr;
    }
    auto* property = component->GetType().FindProperty(bindingPropertyName);
    if (!property || !property->get) {
        Console::Error("Command Property '" + bindingPropertyName + "' not found on target " + component->ToText(),
                       context);
        return nullptr;
    }
    // The getter runs once for each lookup. Both kinds of binding look up in `Created` and keep
    // the result, so a property that later returns another command isn't noticed.
    return property->get(*component).Get<Ref<ICommand>>();
}

void CommandBinding::Describe(TypeBuilder<CommandBinding>& type) {
    type.Refers(&CommandBinding::cachedToggle).Refers(&CommandBinding::cachedButton).Refers(&CommandBinding::command);
}

void CommandBinding::Created() {
    FindSource();
    if (!Source()) return Console::Error("CommandBinding: Source missing! (" + Name() + ")", this);
    command = GetCommand();
    if (!command) return Console::Error("ICommand '" + BindingPropertyName() + "' null!", this);
    command->CanExecuteChanged().AddListener(Bind<&CommandBinding::CanExecuteChanged>(this));

    // A button wins when both controls are there, and the toggle then stays unconnected.
    if ((cachedButton = GetComponent<Button>())) {
        cachedButton->Clicked().AddListener(Bind<&CommandBinding::ExecuteCommand>(this));
    } else if ((cachedToggle = GetComponent<Toggle>())) {
        // Before it listens: showing the first state is no command.
        if (auto toggling = As<ToggleCommand>(command)) cachedToggle->SetOn(toggling->InitialState());
        cachedToggle->Changed().AddListener(Bind<&CommandBinding::ExecuteToggleCommand>(this));
    } else Console::Warning("No Toggle or Button found, command binding will not function.", this);

    // The group has to exist before the first update below, or `SetVisible` would fall back to
    // switching the interactability.
    if (CanExecuteMode() == CanExecuteBehaviour::Visbility) Host().GetOrAddComponent<CanvasGroup>();
    // The event only tells of later changes, so the first state is shown by hand.
    CanExecuteChanged();
}

void CommandBinding::Destroyed() {
    if (cachedToggle) cachedToggle->Changed().RemoveAllListeners();
    else if (cachedButton) cachedButton->Clicked().RemoveAllListeners();
}

void CommandBinding::CanExecuteChanged() {
    if (!command) return;
    // Asked without a parameter, so a predicate that looks at its parameter gets an empty value
    // here.
    bool canExecute = command->CanExecute();
    if (CanExecuteMode() == CanExecuteBehaviour::Visbility) SetVisible(canExecute);
    else if (CanExecuteMode() == CanExecuteBehaviour::Interactability) SetInteractable(canExecute);
}

void CommandBinding::SetInteractable(bool isInteractable) {
    if (cachedToggle) cachedToggle->SetInteractable(isInteractable);
    else if (cachedButton) cachedButton->SetInteractable(isInteractable);
}

void CommandBinding::SetVisible(bool isVisible) {
    if (auto group = GetComponent<CanvasGroup>()) group->SetAlpha(isVisible ? 1.0f : 0.0f);
    else SetInteractable(isVisible);
}

void CommandBinding::ExecuteCommand() {
    if (command) command->Execute();
}

void CommandBinding::ExecuteToggleCommand(bool isOn) {
    // The new state travels as the parameter, which `ToggleCommand` turns back into a truth value
    // for its action.
    if (command) command->Execute(isOn);
}

void CommandReference::Describe(TypeBuilder<CommandReference>& type) {
    using Self = CommandReference;
    // The casts choose between the two overloads, as the bare name would be ambiguous. Both are
    // registered under the same name and differ in their parameter.
    type.Refers(&Self::command)
        .Method("ExecuteCommand", static_cast<void (Self::*)()>(&Self::ExecuteCommand))
        .Method("ExecuteCommand", static_cast<void (Self::*)(const Value&)>(&Self::ExecuteCommand), {"parameter"});
}

void CommandReference::Created() {
    FindSource();
    command = GetCommand();
    // `Created` is final, so derived classes do their own set-up in this hook. It runs even when
    // no command was found.
    OnAwake();
}

void CommandReference::ExecuteCommandInternal(const Value& parameter) {
    // `Command::Execute` asks again, so a condition that says yes is evaluated twice for one call
    // and shouldn't change anything.
    if (command && command->CanExecute(parameter)) command->Execute(parameter);
}

}
