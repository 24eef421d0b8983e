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

void CommandBindingBase::FindSource() {
    size_t dot = runs.rfind('.');
    if (dot == runs.npos) return;
    bindingComponentName = runs.substr(0, dot);
    bindingPropertyName = runs.substr(dot + 1);
    source = FindViewModel(Host(), bindingComponentName);
}

Ref<Command> CommandBindingBase::GetCommand() const {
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
    return property->get(*component).Get<Ref<Command>>();
}

void CommandBinding::Describe(TypeBuilder<CommandBinding>& type) {
    type.Refers(&CommandBinding::button).Refers(&CommandBinding::toggle).Refers(&CommandBinding::command);
}

void CommandReference::Created() {
    FindSource();
    command = GetCommand();
    OnAwake();
}

void CommandBinding::Created() {
    FindSource();
    if (!source) return Console::Error("CommandBinding: Source missing! (" + Name() + ")", this);
    command = GetCommand();
    if (!command) return Console::Error("ICommand '" + bindingPropertyName + "' null!", this);
    command->CanExecuteChanged().AddListener(Bind<&CommandBinding::ShowWhetherItCanExecute>(this));

    if ((button = GetComponent<Button>())) {
        button->Clicked().AddListener(Bind<&CommandBinding::ExecuteCommand>(this));
    } else if ((toggle = GetComponent<Toggle>())) {
        // Before it listens: showing the first state is no command.
        if (auto toggling = As<ToggleCommand>(command)) toggle->SetOn(toggling->InitialState());
        toggle->Changed().AddListener(Bind<&CommandBinding::ExecuteToggleCommand>(this));
    } else Console::Warning("No Toggle or Button found, command binding will not function.", this);

    if (canExecuteBehaviour == CanExecuteBehaviour::Visbility) Host().GetOrAddComponent<CanvasGroup>();
    ShowWhetherItCanExecute();
}

void CommandBinding::Destroyed() {
    if (toggle) toggle->Changed().RemoveAllListeners();
    else if (button) button->Clicked().RemoveAllListeners();
}

void CommandBinding::ShowWhetherItCanExecute() {
    bool canExecute = command->CanExecute();
    auto group = canExecuteBehaviour == CanExecuteBehaviour::Visbility ? GetComponent<CanvasGroup>() : nullptr;
    // What can't be seen still takes input, but the command refuses.
    if (group) group->SetAlpha(canExecute ? 1.0f : 0.0f);
    else if (toggle) toggle->SetInteractable(canExecute);
    else if (button) button->SetInteractable(canExecute);
}

void CommandReference::Describe(TypeBuilder<CommandReference>& type) {
    type.Refers(&CommandReference::command)
        .Method("ExecuteCommand", &CommandReference::ExecuteCommand)
        .Method("ExecuteCommand", &CommandReference::ExecuteCommandWith, {"parameter"});
}

void CommandReference::ExecuteCommandWith(const Value& parameter) {
    if (command && command->CanExecute(parameter)) command->Execute(parameter);
}

}
