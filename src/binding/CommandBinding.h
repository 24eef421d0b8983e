#pragma once

#include "binding/Command.h"
#include "engine/input/PointerHandlers.h"

namespace merivo {

class Button;
class Toggle;

/// Finds a command of a view model by name.
class CommandBindingBase : public Component {
    TYPE(CommandBindingBase, Component)
    static void Describe(TypeBuilder<CommandBindingBase>& type);

public:
    enum class CanExecuteBehaviour { Interactability, Visbility };

    Ref<SceneObject> source;
    std::string bindingComponentName; ///< the class of the view model
    std::string bindingPropertyName;
    CanExecuteBehaviour canExecuteBehaviour = CanExecuteBehaviour::Interactability;
    /// All of the above in short: "Quiz.AcceptCommand", of the nearest view model of this class at or above this
    /// object.
    std::string runs;

protected:
    /// None when it isn't there; the log tells what is missing.
    Ref<Command> GetCommand() const;
    /// Reads the short form, if there is one.
    void FindSource();
};

/// Ties the button or toggle beside it to a command, which also decides whether the control can be used, or seen.
class CommandBinding : public CommandBindingBase {
    TYPE(CommandBinding, CommandBindingBase)
    static void Describe(TypeBuilder<CommandBinding>& type);

protected:
    void Created() override;
    void Destroyed() override;

private:
    void ShowWhetherItCanExecute();
    void ExecuteCommand() { command->Execute(); }
    void ExecuteToggleCommand(bool isOn) { command->Execute(isOn); }

    Ref<Button> button;
    Ref<Toggle> toggle;
    Ref<Command> command;
};

/// Lets authored events run a command, with a parameter if they like.
class CommandReference : public CommandBindingBase {
    TYPE(CommandReference, CommandBindingBase)
    static void Describe(TypeBuilder<CommandReference>& type);

public:
    /// The command gets this component.
    void ExecuteCommand() { ExecuteCommandWith(this); }
    void ExecuteCommandWith(const Value& parameter);

protected:
    void Created() final;
    virtual void OnAwake() {}

private:
    Ref<Command> command;
};

/// Runs a command when the selected control beside it is confirmed by key.
class SubmitToCommand : public CommandReference, public ISubmit {
    TYPE(SubmitToCommand, CommandReference)

public:
    void OnSubmit() override { ExecuteCommand(); }
};

}
