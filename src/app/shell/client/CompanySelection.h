#pragma once

#include "binding/Observable.h"
#include "services/texts/Localizer.h"

namespace merivo {

class XuiButton;
class XuiShowable;

/// For a client whose regions are companies of their own at the backend: which of them the learner belongs to.
/// Remembered as long as the learner stays signed in.
class CompanySelectionLogic {
public:
    static constexpr const char* CompanyPlayerPref = "Brantel_Company";

    static std::optional<std::string> SavedCompany();
    static void SetSavedCompany(const std::string& company);
    static void ListenForEvents();
    static void SetCurrentCompany(const std::string& company);
    static void SaveCompanyPref();
    static void ClearCompanyPref();
};

/// Asks for the region before the sign-in.
class CompanySelection final : public Component {
    TYPE(CompanySelection, Component)
    static void Describe(TypeBuilder<CompanySelection>& type);

public:
    static void SetCompanyAndLoadNextScene(const std::string& company);

protected:
    void Created() override;
    void Started() override;

private:
    void Choose(const char* company);
    void BringTexts();

    Ref<XuiShowable> content;
    Ref<XuiButton> worldButton, northAmericaButton;
    bool hasChosen = false;
};

/// Leads back from the sign-in to that question: who has taken the wrong region is known to nobody there.
class RegionChange final : public ObservableComponent {
    TYPE(RegionChange, ObservableComponent)
    static void Describe(TypeBuilder<RegionChange>& type);

public:
    void Change();

protected:
    void Started() override;

private:
    BoolObservable canChange; ///< the build has that question
};

/// Keeps the game variable "currentlanguage" equal to the learner's language, so that flows can branch on it.
class CurrentLanguageVariable final : public Component, public ILocalizable {
    TYPE(CurrentLanguageVariable, Component)

protected:
    void Created() override;

private:
    void Localize() override;
};

}
