/*
 * Connects the model to the content: it tells ResourceProvider which function reads which
 * document, and registers the classes that documents can refer to. AddModel reads nothing itself;
 * the readers named here are handed over to be called with the text of their documents. It also
 * lets colour handlers look up their colours in the settings.
 */
#include "model/Model.h"

#include "binding/ConversionHandlers.h"
#include "model/SceneIndex.h"
#include "model/challenges/Challenges.h"
#include "model/records/OptionalData.h"
#include "model/scenarios/ScenarioData.h"
#include "model/scoring/ScoringDefinition.h"
#include "model/surveys/Surveys.h"
#include "model/variables/GameVariables.h"
#include "services/config/DeveloperSettings.h"
#include "services/config/Settings.h"
#include "services/content/ResourceProvider.h"

namespace merivo {

// Shortens the entry for a reader of one document without further resources. The consumer id comes
// from the class given as Reader, so that class needs a ConsumerId.
template <class Reader>
static void AddReader(std::string name, ResourceDependencyAttribute document, Promise<> (*read)(const std::string&),
                      bool isVital = false) {
    ResourceProvider::AddReader(
        {std::move(name), std::string(Reader::ConsumerId), std::move(document), read, {}, {}, isVital});
}

/// Content can come again, and its flows need the variables that came with them. What others remember stays, but for
/// authors, who see what they have changed.
static Promise<> LoadVariables(const std::string& text) {
    // Variables that are already there are the sign of a repeated load. The first load therefore
    // takes the branch of AddNewVariables whatever the developer setting says, and does not even
    // ask for it.
    const bool comesAgain = !GameVariables::All().empty();
    if (comesAgain && Settings::Get<DeveloperSettings>().bringNewContent) GameVariables::InjectVariables(text);
    else GameVariables::AddNewVariables(text);
    return Promise<>::Resolved();
}

void AddModel() {
    // Written out in full because scenarios also have a second function, for the resources that
    // they need. AddReader leaves those two places empty.
    ResourceProvider::AddReader({"ScenarioData.Initialize", std::string(ScenarioData::ConsumerId), "Scenarios",
                                 &ScenarioData::Initialize, "Scenario Resources", &ScenarioData::GetResources, true});
    // The settings are the one document here that is asked for before the login.
    AddReader<Settings>("Settings.OnSettingsDownloaded", {"Settings", AccessMoment::BeforeLogin, false, false},
                        &Settings::OnSettingsDownloaded);
    AddReader<GameVariables>("GameVariables.LoadVariables", "GameVariables", &LoadVariables, true);
    AddReader<Challenges>("Challenges.Initialize", "Challenges", &Challenges::Initialize);
    AddReader<Surveys>("Surveys.Initialize", "Surveys", &Surveys::Initialize);
    AddReader<SceneIndex>("SceneIndex.Initialize", "Scenes", &SceneIndex::Initialize, true);
    AddReader<ScoringDefinition>("ScoringDefinition.Initialize", "ScoringDefinitions", &ScoringDefinition::Initialize,
                                 true);

    // Asks the settings at the time of each call, so it can be put in place before they are
    // downloaded. The fallback is for a key without a value.
    ColorChangeEventHandler::findSetting = [](std::string_view key, Color fallback) {
        return Settings::GetValueOr(key, fallback);
    };

    AddOptionalData();
    // Challenge describes its trigger as named by class, so a new kind of trigger has to be added
    // here as well as declared.
    Types::Add<ManualChallengeTrigger, PerfectDialogueChallengeTrigger, ScoreCategoryChallengeTrigger,
               PerfectMinigameChallengeTrigger>();
    Types::Add<ScenarioFlow, ScenarioStepVideo, ScenarioStepMultipleChoice, ScenarioStepMultipleChoiceBasket,
               ScenarioStepMinigameElement, ScenarioStepMinigameContainer, ScenarioStepApplication,
               ScenarioStepDialog>();
    Types::Add<ScenarioUnlockRequirement, ScenarioCategoryUnlockRequirement, NumberOfScenariosUnlockRequirement,
               PercentageOfScenariosUnlockRequirement, NumberOfStarsUnlockRequirement,
               PercentageOfStarsUnlockRequirement>();
    Types::Add<MoveAnimation, ScaleAnimation, RotateAnimation, OpacityAnimation>();
}

}
