/*
 * Declares a step panel that offers two lists and keeps the chosen entries as indices into them.
 * Views bind to the getters, the index setters and the confirm command. The lists, the indices and
 * canConfirmSelection belong together: a change to one can make the others out of date.
 */
#pragma once

#include "binding/Command.h"
#include "startup/onboarding/OnboardingStepHandlerPanel.h"

namespace merivo {

/// Asks in which department of the company a new learner works, and as what.
class OnboardingUserDepartmentAndPosition final : public OnboardingStepHandlerPanel {
    TYPE(OnboardingUserDepartmentAndPosition, OnboardingStepHandlerPanel)
    static void Describe(TypeBuilder<OnboardingUserDepartmentAndPosition>& type);

public:
    class PatchUserPositionAndDepartmentRequest;
    using StringList = std::vector<std::string>;

    std::string Title() const { return title; }
    std::string Instructions() const { return instructions; }
    bool CanConfirmSelection() const { return canConfirmSelection; }
    const StringList& AvailableDepartments() const { return availableDepartments; }
    // Leaves the selected index as it is, even if the new list is shorter.
    void SetAvailableDepartments(StringList value);
    const StringList& AvailablePositions() const { return availablePositions; }
    void SetAvailablePositions(StringList value);
    int SelectedDepartmentIndex() const { return selectedDepartmentIndex; }
    // A changed index also has the pair checked anew, which may switch the confirm button on or
    // off.
    void SetSelectedDepartmentIndex(int value);
    int SelectedPositionIndex() const { return selectedPositionIndex; }
    void SetSelectedPositionIndex(int value);
    const Ref<ButtonCommand>& ConfirmSelectionCommand();

    /// Fetches the lists, and shows the panel once they are there.
    void StartStep();

protected:
    void HandleStep(const OnboardingStep& step) override;
    std::vector<std::string> HandledSteps() const override { return {"position_and_department"}; }
    void OnLocalize() override {}

private:
    Promise<StringList> Fetch(const std::string& url);
    void ShowWhetherItCanBeConfirmed();
    void ConfirmSelection();

    StringObservable title, instructions;
    // The result of the last check of both indices against their lists; a save switches it off.
    BoolObservable canConfirmSelection;
    IntObservable selectedDepartmentIndex, selectedPositionIndex; ///< -1 while one is to be chosen
    Ref<ButtonCommand> confirmSelectionCommand;
    StringList availableDepartments, availablePositions;
};

}
