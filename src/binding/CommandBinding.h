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
    enum class CanExecuteBehaviour { Interactability = 0, Visbility = 1 };

    const Ref<SceneObject>& Source() const { return source; }
    void SetSource(Ref<SceneObject> value) { source = std::move(value); }
    const std::string& BindingPropertyName() const { return bindingPropertyName; }
    CanExecuteBehaviour CanExecuteMode() const { return canExecuteBehaviour; }

    /// None when it isn't there; the log tells what is missing.
    Ref<ICommand> GetCommand() const;
    virtual void ExecuteCommand() = 0;

protected:
    /// Reads the short form, if there is one.
    void FindSource();

private:
    Ref<SceneObject> source;
    std::string bindingComponentName; ///< the class of the view model
    std::string bindingPropertyName;
    CanExecuteBehaviour canExecuteBehaviour = CanExecuteBehaviour::Interactability;
    /// All of the above in short: "Quiz.AcceptCommand", of the nearest view model of this class at or above this
    /// object.
    std::string runs;
};

/// Ties the button or toggle beside it to a command, which also decides whether the control can be used, or seen.
class CommandBinding : public CommandBindingBase {
    TYPE(CommandBinding, CommandBindingBase)
    static void Describe(TypeBuilder<CommandBinding>& type);

public:
    /// Shows whether the command can run.
    void CanExecuteChanged();
    void SetInteractable(bool isInteractable);
    /// What can't be seen still takes input, but the command refuses.
    void SetVisible(bool isVisible);
    void ExecuteCommand() override;
    void ExecuteToggleCommand(bool isOn);

protected:
    void Created() override;
    void Destroyed() override;

private:
    Ref<Toggle> cachedToggle;
    Ref<Button> cachedButton;
    Ref<ICommand> command;
};

/// Lets authored events run a command, with a parameter if they like.
class CommandReference : public CommandBindingBase {
    TYPE(CommandReference, CommandBindingBase)
    static void Describe(TypeBuilder<CommandReference>& type);

public:
    /// The command gets this component.
    void ExecuteCommand() override { ExecuteCommandInternal(this); }
    void ExecuteCommand(const Value& parameter) { ExecuteCommandInternal(parameter); }

protected:
    void Created() final;
    virtual void OnAwake() {}

private:
    void ExecuteCommandInternal(const Value& parameter);

    Ref<ICommand> command;
};

/// Runs a command when the selected control beside it is confirmed by key.
class SubmitToCommand : public CommandReference, public ISubmit {
    TYPE(SubmitToCommand, CommandReference)

public:
    void OnSubmit() override { ExecuteCommand(); }
};

}
