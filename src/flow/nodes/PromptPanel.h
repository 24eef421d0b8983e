#pragma once

#include "binding/Command.h"
#include "engine/promises/Promise.h"

namespace merivo {

/// What a prompt offers, option by option, and then the question itself.
class IPromptBuilder {
    INTERFACE(IPromptBuilder)
    virtual IPromptBuilder& WithOption(const std::string& optionName, Action<> onChosen = {}) = 0;
    /// Resolves when the answer has come and the panel is gone. Without options that is ten seconds later.
    virtual Promise<> DoPrompt() = 0;
};

/// The view model of a dialog that asks the learner something.
///
///     panel->Configure("Flow", "Shall we?").WithOption("Yes", Bind<&Walk::Begin>(this)).WithOption("No").DoPrompt();
class PromptPanel final : public ObservableComponent, public IPromptBuilder {
    TYPE(PromptPanel, ObservableComponent)
    static void Describe(TypeBuilder<PromptPanel>& type);

public:
    static constexpr int MaxOptions = 3;

    /// Begins a new prompt.
    IPromptBuilder& Configure(const std::string& newTitle, const std::string& newMessage);
    IPromptBuilder& WithOption(const std::string& optionName, Action<> onChosen = {}) override;
    Promise<> DoPrompt() override;
    /// As the buttons do.
    void ChooseOption(int index);

    // All panels below this object.
    Promise<> Show();
    Promise<> Hide();

    std::string Title() const { return title; }
    std::string Message() const { return message; }
    std::string PrimaryOptionName() const { return primaryOptionName; }
    std::string SecondaryOptionName() const { return secondaryOptionName; }
    std::string TertiaryOptionName() const { return tertiaryOptionName; }
    int OptionsConfigured() const { return optionsConfigured; }
    bool HasPrimaryOption() const { return optionsConfigured > 0; }
    bool HasSecondaryOption() const { return optionsConfigured > 1; }
    bool HasTertiaryOption() const { return optionsConfigured > 2; }
    int ChosenOptionIndex() const { return chosenOptionIndex; }
    bool HasChosenOption() const { return chosenOptionIndex >= 0; }

    const Ref<ButtonCommand>& ChoosePrimaryOptionCommand() { return CommandFor(primary, 0); }
    const Ref<ButtonCommand>& ChooseSecondaryOptionCommand() { return CommandFor(secondary, 1); }
    const Ref<ButtonCommand>& ChooseTertiaryOptionCommand() { return CommandFor(tertiary, 2); }

private:
    const Ref<ButtonCommand>& CommandFor(Ref<ButtonCommand>& command, int index);
    bool CanChoose() const { return !HasChosenOption(); }

    StringObservable title{"PromptPanel - Title"}, message{"Message - Lorem ipsum dolor si amet..."};
    StringObservable primaryOptionName{"YES"}, secondaryOptionName{"NO"}, tertiaryOptionName{"MAYBE"};
    IntObservable optionsConfigured{0,
                                    DependentProperties{"HasPrimaryOption", "HasSecondaryOption", "HasTertiaryOption"}};
    IntObservable chosenOptionIndex{-1, DependentProperties{"HasChosenOption"}};
    std::vector<Action<>> callbacks;
    Ref<ButtonCommand> primary, secondary, tertiary;
    Promise<> answer = nullptr;
};

}
