/*
 * Turns the arguments of a received link into a scenario to play. CheckLearner has to run before
 * Take, because it may drop a link that Take would otherwise consume. Take finds a stored scenario
 * or wraps a talk or quiz in a new one with a single step. Refusals are logged and yield an empty
 * reference, which callers treat as nothing to play.
 */
#include "app/shell/menu/ContentLink.h"

#include <charconv>

#include "app/scenario/lifecycle/Popup.h"
#include "app/shell/menu/ScenarioView.h"
#include "dialogue/DialogResult.h"
#include "dialogue/model/Dialogs.h"
#include "engine/log/Console.h"
#include "minigames/framework/Minigame.h"
#include "minigames/framework/MinigameScorer.h"
#include "model/scenarios/ScenarioData.h"
#include "services/backend/DataStore.h"
#include "services/backend/User.h"
#include "services/config/Deeplink.h"
#include "services/content/ResourceExceptions.h"
#include "services/texts/Texts.h"

namespace merivo {

static Ref<Scenario> Refuse(const std::string& reason) {
    Console::Error("The link can't be followed: " + reason);
    return {};
}

static Ref<Scenario> FindScenario(const std::string& token) {
    auto scenario = ScenarioData::Data()->GetScenario(token);
    if (!scenario) return Refuse("there is no scenario '" + token + "'.");
    if (scenario->IsLocked() && !DataStore::IsForTesters()) {
        if (auto what = ScenarioView::DescribeWhatOpens(*scenario)) Popup::ShowMessage(scenario->GetName(), what);
        return Refuse("'" + token + "' is locked.");
    }
    return scenario;
}

// The member pointer decides both the type of the step and the field that gets the id: with
// &ScenarioStepDialog::dialogId and 14, the result is a scenario whose one step is dialog 14.
template <class Step, class Id>
static Ref<Scenario> PartOf(Id Step::* field, const Id& id) {
    auto step = New<Step>();
    (*step).*field = id;
    auto part = New<Scenario>();
    part->steps = {step};
    return part;
}

// What can be reached counts, so that its stars mean something.

static Ref<Scenario> FindTalk(const std::string& number) {
    int id = 0;
    // Text that doesn't start with a number leaves the id at 0.
    std::from_chars(number.data(), number.data() + number.size(), id);
    auto part = PartOf(&ScenarioStepDialog::dialogId, id);
    if (auto dialog = Dialogs::GetDialog(id)) part->maxScore = DialogResult(*dialog).Best();
    return part;
}

static Ref<Scenario> FindQuiz(const std::string& id) {
    // Containers are looked up first, so an id that both kinds share means the container.
    if (auto container = Minigame::Containers::Get(id)) {
        auto part = PartOf(&ScenarioStepMinigameContainer::containerId, id);
        part->maxScore = MinigameExtensions::GetFullScore(*container);
        return part;
    }
    auto part = PartOf(&ScenarioStepMinigameElement::elementId, id);
    if (auto element = Minigame::Elements::Get(id)) part->maxScore = element->FullScore();
    return part;
}

Promise<> ContentLink::CheckLearner() {
    auto token = Deeplink::PopArgument("access");
    // A link without this argument is open to everyone.
    if (!token) return Promise<>::Resolved();
    return User::IsOfAnother(*token).Then([](bool isOfAnother) {
        if (!isOfAnother) return;
        Forget();
        Refuse("it is for another learner.");
        Popup::ShowMessage({}, Texts::Get("link_of_another"));
    });
}

void ContentLink::Forget() {
    for (auto* part : {"scenario", "talk", "quiz"}) Deeplink::ClearArgument(part);
}

Ref<Scenario> ContentLink::Take() {
    // All three are popped before one is chosen, so that none is left to open later. A scenario
    // goes before a talk, and a talk before a quiz.
    auto scenario = Deeplink::PopArgument("scenario"), talk = Deeplink::PopArgument("talk"),
         quiz = Deeplink::PopArgument("quiz");
    try {
        return scenario ? FindScenario(*scenario) : talk ? FindTalk(*talk) : quiz ? FindQuiz(*quiz) : nullptr;
    } catch (const InvalidResourceException& missing) { // what it needs was published with a mistake
        return Refuse(missing.Message());
    }
}

}
