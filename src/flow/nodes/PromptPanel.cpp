/*
 * Asks one question at a time and settles a promise once an option has been chosen and the panels
 * below have hidden. A caller begins anew, adds options in the order of their buttons and then
 * prompts. The choice comes back through a button command as an index into the callbacks.
 * Observables feed the bound view, while the callbacks and the pending answer join the two ends.
 */
#include "flow/nodes/PromptPanel.h"

#include "foundation/execution/Execute.h"
#include "gui/panels/ISupervisedPanel.h"

namespace merivo {

// The names have to match those in the DependentProperties of the header: chosenOptionIndex
// announces "HasChosenOption" by that string, so a new name is needed in both places.
void PromptPanel::Describe(TypeBuilder<PromptPanel>& type) {
    type.Property("Title", &PromptPanel::title)
        .Property("Message", &PromptPanel::message)
        .Property("PrimaryOptionName", &PromptPanel::primaryOptionName)
        .Property("SecondaryOptionName", &PromptPanel::secondaryOptionName)
        .Property("TertiaryOptionName", &PromptPanel::tertiaryOptionName)
        .Property("OptionsConfigured", &PromptPanel::optionsConfigured)
        .Property("HasPrimaryOption", &PromptPanel::HasPrimaryOption)
        .Property("HasSecondaryOption", &PromptPanel::HasSecondaryOption)
        .Property("HasTertiaryOption", &PromptPanel::HasTertiaryOption)
        .Property("ChosenOptionIndex", &PromptPanel::chosenOptionIndex)
        .Property("HasChosenOption", &PromptPanel::HasChosenOption)
        .Property("ChoosePrimaryOptionCommand", &PromptPanel::ChoosePrimaryOptionCommand)
        .Property("ChooseSecondaryOptionCommand", &PromptPanel::ChooseSecondaryOptionCommand)
        .Property("ChooseTertiaryOptionCommand", &PromptPanel::ChooseTertiaryOptionCommand)
        .Refers(&PromptPanel::callbacks)
        .Refers(&PromptPanel::answer)
        .Refers(&PromptPanel::primary)
        .Refers(&PromptPanel::secondary)
        .Refers(&PromptPanel::tertiary);
}

IPromptBuilder& PromptPanel::Configure(const std::string& newTitle, const std::string& newMessage) {
    callbacks.clear();
    title.Set(this, newTitle);
    message.Set(this, newMessage);
    // Back to -1, CanChoose holds again and the commands can be used for the new question. A
    // pending answer is left alone, so whoever waits for it gets the next choice.
    chosenOptionIndex.Set(this, -1);
    optionsConfigured.Set(this, 0);
    return *this;
}

IPromptBuilder& PromptPanel::WithOption(const std::string& optionName, Action<> onChosen) {
    if (optionsConfigured == MaxOptions)
        throw InvalidOperationException("PromptPanel doesn't support more than " + std::to_string(MaxOptions) +
                                        " options");
    // The count before it rises is the slot: with one option present, the second name goes to
    // secondaryOptionName and its callback to index 1. Only then does the count become 2 and
    // HasSecondaryOption true, so the name is there before the button is.
    StringObservable* names[] = {&primaryOptionName, &secondaryOptionName, &tertiaryOptionName};
    names[optionsConfigured]->Set(this, optionName);
    callbacks.push_back(std::move(onChosen));
    optionsConfigured.Set(this, optionsConfigured + 1);
    return *this;
}

Promise<> PromptPanel::DoPrompt() {
    auto shown = Show();
    // A mere notice has nothing to choose, so it leaves "answer" untouched and hides by itself.
    if (callbacks.empty())
        return shown.Then([] { return Execute::Promise::Wait(10); }).Then(this, [this] { return Hide(); });
    if (!answer) answer = Promise<>("PromptPanel").OwedBy(this); // else somebody waits for it already
    return answer;
}

void PromptPanel::ChooseOption(int index) {
    // With two options 0 and 1 are known, -1 and 2 are not.
    const bool isKnown = index >= 0 && index < static_cast<int>(callbacks.size());
    Promise<> asked = nullptr, hidden = nullptr; // the callback may ask the next question
    if (chosenOptionIndex.Set(this, index) && answer) {
        // Taken out before the callback runs, so that a DoPrompt in there makes a promise of its
        // own. Hiding starts earlier, too, and can't close the panels of that next question.
        asked = std::exchange(answer, nullptr);
        Console::Log("Option Chosen: " + std::to_string(index), this);
        hidden = Hide();
    }
    // Who waits for the answer relies on what the callback does.
    if (isKnown) Console::Guard(this, [callback = callbacks[static_cast<size_t>(index)]] { callback(); });
    if (asked) asked.Follow(hidden);
    // Thrown last, so that a pending answer is settled even for an index without an option.
    if (!isKnown) throw ArgumentOutOfRangeException("index");
}

// Inactive ones count, else Show would miss a panel that is switched off while hidden.
static std::vector<Ref<ISupervisedPanel>> PanelsBelow(const SceneObject& object) {
    return object.FindAllBelow<ISupervisedPanel>(Inactive::Include);
}

Promise<> PromptPanel::Show() {
    std::vector<Promise<>> shown;
    for (auto& panel : PanelsBelow(Host())) shown.push_back(panel->ShowP());
    return Promises::All(shown);
}

Promise<> PromptPanel::Hide() {
    std::vector<Promise<>> hidden;
    for (auto& panel : PanelsBelow(Host())) hidden.push_back(panel->HideP());
    return Promises::All(hidden);
}

// Three commands share ChooseOption and differ in the bound index. Their common condition fails as
// soon as one option is chosen, until Configure resets it.
const Ref<ButtonCommand>& PromptPanel::CommandFor(Ref<ButtonCommand>& command, int index) {
    return ButtonCommand::Once(command, Bind(this, [this, index] { ChooseOption(index); }),
                               Bind<&PromptPanel::CanChoose>(this), this);
}

}
