/*
 * Checks how commands of a view model reach buttons, toggles and authored events. Quiz offers the
 * commands and notes each run in a list, and Load puts it into the scene with a child that carries
 * the control and its binding. The tests then use the control or change the quiz, and read with
 * Done what has run since they last asked.
 */
#include "binding/BindingTypes.h"
#include "binding/CommandBinding.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Toggle.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

using testing::ElementsAre;

// The view model of these tests. Its commands are made when first asked for and then kept, so a
// binding and a test hold the same object. Bindings find them by the names given in Describe.
class Quiz : public ObservableComponent {
    TYPE(Quiz, ObservableComponent)
    static void Describe(TypeBuilder<Quiz>& type) {
        type.Property("AcceptCommand", &Quiz::AcceptCommand)
            .Property("SoundCommand", &Quiz::SoundCommand)
            .Property("NoCommand", &Quiz::NoCommand)
            .Property("HasAnswer", &Quiz::HasAnswer);
    }

public:
    bool HasAnswer() const { return hasAnswer; }
    void SetHasAnswer(bool value) { hasAnswer.Set(this, value, "HasAnswer"); }
    const Ref<ButtonCommand>& AcceptCommand() {
        // HasAnswer decides whether the command can run. RaiseOnChanged ties the command to the
        // quiz, so a change of the answer reaches the controls that are bound to it.
        if (!accept)
            accept = Command::RaiseOnChanged(
                New<ButtonCommand>(Bind<&Quiz::Accept>(this), Bind<&Quiz::HasAnswer>(this)), this);
        return accept;
    }
    const Ref<ToggleCommand>& SoundCommand() {
        // The last argument is the state in which a bound toggle starts.
        if (!sound)
            sound =
                New<ToggleCommand>(Bind(this, [this](bool isOn) { done.push_back(isOn ? "loud" : "quiet"); }), true);
        return sound;
    }
    // Registered like the others but without a command, for the case where a binding finds its
    // property and gets null from it.
    Ref<ToggleCommand> NoCommand() { return nullptr; }
    // Hands out the list and leaves an empty one, so each check sees only the runs since the last.
    std::vector<std::string> Done() { return std::exchange(done, {}); }

    BoolObservable hasAnswer;

private:
    void Accept() { done.push_back("accepted"); }

    std::vector<std::string> done;
    Ref<ButtonCommand> accept;
    Ref<ToggleCommand> sound;
};

struct CommandTest : EngineTest {
    // The types must be known before Load meets their names in JSON.
    CommandTest() {
        AddBindingTypes();
        Types::Add<Quiz, Button, Toggle>();
    }
    /// A quiz, and an object with these components below it.
    Ref<Quiz> Load(std::string components) {
        // The components go into the middle of a JSON list, so several must be separated by
        // commas.
        return scene.Load<Quiz>(
            R"({"name": "Quiz", "components": ["Quiz"], "children": [{"name": "Control", "components": [)" +
            components + "]}]}");
    }
    // What is in `more` follows the last property directly and must therefore begin with a comma.
    static std::string Binding(std::string_view property, std::string_view more = "") {
        return R"({"type": "CommandBinding", "source": "Quiz", "bindingComponentName": "Quiz", "bindingPropertyName": ")" +
               std::string(property) + '"' + std::string(more) + "}";
    }
};

TEST_F(CommandTest, AButtonRunsItsCommandAndCanBeUsedOnlyWhenThatCanRun) {
    auto quiz = Load(R"("Button", )" + Binding("AcceptCommand"));
    auto button = quiz->Host().FindBelow<Button>();
    EXPECT_FALSE(button->IsInteractable());
    // Raises the click directly, past a button that can't be used. The command itself must refuse,
    // which the empty list below confirms.
    button->Clicked().Invoke();
    quiz->SetHasAnswer(true);
    EXPECT_TRUE(button->IsInteractable());
    EXPECT_THAT(quiz->Done(), ElementsAre());
    button->Clicked().Invoke();
    EXPECT_THAT(quiz->Done(), ElementsAre("accepted"));
    // There still is an answer, so this shows that the condition alone isn't enough: the command
    // must be enabled too.
    quiz->AcceptCommand()->SetEnabled(false);
    EXPECT_FALSE(button->IsInteractable());

    // Without its binding the button keeps the state it had, whatever the command does, and no
    // listener stays behind.
    DestroyNow(button->GetComponent<CommandBinding>());
    quiz->AcceptCommand()->SetEnabled(true);
    EXPECT_FALSE(button->IsInteractable());
    EXPECT_FALSE(button->Clicked().HasListeners());
}

TEST_F(CommandTest, AToggleTakesTheFirstStateWithoutRunningTheCommand) {
    auto quiz = Load(R"("Toggle", )" + Binding("SoundCommand"));
    auto toggle = quiz->Host().FindBelow<Toggle>();
    // The toggle takes its state from the command, and the empty list shows that taking it was no
    // run.
    EXPECT_TRUE(toggle->IsOn());
    EXPECT_THAT(quiz->Done(), ElementsAre());
    toggle->SetOn(false);
    EXPECT_THAT(quiz->Done(), ElementsAre("quiet"));
}

TEST_F(CommandTest, ACommandThatCanNotRunCanHideItsControl) {
    auto quiz = Load(R"("Button", )" + Binding("AcceptCommand", R"(, "canExecuteBehaviour": "Visbility")"));
    // The JSON names no CanvasGroup, yet one must be there, since its alpha is what hides the
    // control. The button itself stays interactable in this mode.
    auto group = quiz->Host().FindBelow<CanvasGroup>();
    EXPECT_EQ(group->Alpha(), 0);
    EXPECT_TRUE(group->GetComponent<Button>()->IsInteractable());
    quiz->SetHasAnswer(true);
    EXPECT_EQ(group->Alpha(), 1);
}

TEST_F(CommandTest, AuthoredEventsRunCommandsWithTheirArgument) {
    // The first entry passes on the toggle's state and the second always TRUE. Switching on thus
    // gives "loud", "loud" and switching off "quiet", "loud".
    auto quiz = Load(R"({"type": "Toggle", "changed": [{"target": "#CommandReference", "method": "ExecuteCommand"},
                                                       {"target": "#CommandReference", "method": "ExecuteCommand", "argument": "TRUE"}]},
        {"type": "CommandReference", "source": "Quiz", "bindingComponentName": "Quiz", "bindingPropertyName": "SoundCommand"})");
    auto toggle = quiz->Host().FindBelow<Toggle>();
    toggle->SetOn(true);
    toggle->SetOn(false);
    EXPECT_THAT(quiz->Done(), ElementsAre("loud", "loud", "quiet", "loud"));
}

TEST_F(CommandTest, WhatABindingMissesIsNamed) {
    Load(R"("Button", {"type": "CommandBinding", "bindingPropertyName": "AcceptCommand"})");
    // The log is taken after each Load, so every list holds only what that one binding had to say.
    EXPECT_THAT(TakeLog(), ElementsAre("CommandBinding: Source missing! (Control)"));
    // Only the first letter differs from the registered name, and that is enough for the property
    // not to be found.
    Load(R"("Button", )" + Binding("acceptCommand"));
    EXPECT_THAT(TakeLog(), ElementsAre("Command Property 'acceptCommand' not found on target Quiz (Quiz)",
                                       "ICommand 'acceptCommand' null!"));
    Load(R"("Button", )" + Binding("NoCommand"));
    EXPECT_THAT(TakeLog(), ElementsAre("ICommand 'NoCommand' null!"));
    // The binding is right this time but has neither a button nor a toggle beside it.
    Load(Binding("AcceptCommand"));
    EXPECT_THAT(TakeLog(), ElementsAre("No Toggle or Button found, command binding will not function."));
    Load(R"("Button", )" + Binding("HasAnswer"));
    EXPECT_THAT(TakeLog(), ElementsAre("InvalidCastException: Cannot read a value of type bool as ICommand."));
}

TEST_F(CommandTest, ACommandAsksAgainWhenItsValueChanges) {
    auto quiz = Load("");
    // The observable itself serves as the condition here, without a method in between.
    auto command = New<ButtonCommand>([] {}, quiz->hasAnswer);
    int raised = 0;
    command->CanExecuteChanged().AddListener([&] { raised++; });
    Command::RaiseOnChanged(command, &quiz->hasAnswer);
    // The same tie a second time must not count twice: one change of the answer raises the event
    // once.
    Command::RaiseOnChanged(command, &quiz->hasAnswer);
    quiz->SetHasAnswer(true);
    EXPECT_EQ(raised, 1);
    EXPECT_TRUE(command->CanExecute());
    // With false the tie is undone. The change below then raises nothing, nor does enabling a
    // command that already is enabled.
    Command::RaiseOnChanged(command, &quiz->hasAnswer, false);
    quiz->SetHasAnswer(false);
    command->SetEnabled(true);
    EXPECT_EQ(raised, 1);
    // The condition is read anew at each question, so the answer is right even though no event
    // told of the change.
    EXPECT_FALSE(command->CanExecute());
    EXPECT_THROW(New<ButtonCommand>(nullptr), ArgumentNullException);
}

TEST_F(CommandTest, ACommandEndsWithItsViewModel) {
    auto quiz = Load("");
    // The test keeps the command beyond the life of its quiz, as a control might do.
    auto command = quiz->AcceptCommand();
    quiz->SetHasAnswer(true);
    EXPECT_TRUE(command->CanExecute());
    DestroyNow(&quiz->Host());
    EXPECT_FALSE(command->CanExecute());
    // Running it now must neither fail nor leave a trace in the list, although its condition held
    // until the quiz was destroyed.
    command->Execute();
    EXPECT_THAT(quiz->Done(), ElementsAre());
}

}

}
