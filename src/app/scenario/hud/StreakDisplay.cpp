#include "app/scenario/hud/StreakDisplay.h"

#include "app/scenario/lifecycle/ScoreManager.h"
#include "app/scenario/scene/VideoController.h"
#include "engine/resources/Resources.h"
#include "foundation/events/EventBus.h"
#include "minigames/framework/Minigamer.h"
#include "model/challenges/Challenges.h"
#include "model/scenarios/ScenarioChallenge.h"
#include "services/content/VersionedResources.h"
#include "services/texts/Texts.h"

namespace merivo {

void StreakDisplay::Describe(TypeBuilder<StreakDisplay>& type) {
    type.Field("panel", &StreakDisplay::panel)
        .Field("movingStar", &StreakDisplay::movingStar)
        .Refers(&StreakDisplay::row)
        .Refers(&StreakDisplay::description)
        .Refers(&StreakDisplay::name)
        .Refers(&StreakDisplay::count);
}

void StreakDisplay::Created() {
    EventBus::Subscribe(Bind<&StreakDisplay::HandleSelected>(this));
    // The summary counts the last talk, and one that was broken off goes wrong without a sound.
    EventBus::Subscribe<ModuleEvent::Ended>(Bind(this, &StreakBonusViewManager::ClearAll));
    EventBus::Subscribe<ModuleEvent::Reset>(Bind(this, &StreakBonusViewManager::ClearAll));
}

void StreakDisplay::HandleSelected(const ModuleEvent::Selected& message) {
    StreakBonusViewManager::ClearAll();
    auto add = [this, selection = ++selections](const Challenge& challenge, const Ref<Sprite>& icon) {
        if (selection == selections) CreateRow(challenge, icon); // else it comes too late, for another scenario
    };
    for (auto& each : message.Scenario()->challenges) {
        auto challenge = Challenges::TryGetByResourceId(each->challengeResourceId);
        if (!challenge || !As<PerfectDialogueChallengeTrigger>(challenge->trigger)) continue;
        VersionedSprite::Get(challenge->icon)
            .Then(
                this, [=](const Ref<Sprite>& icon) { add(*challenge, icon); },
                [=](const std::exception_ptr&) { add(*challenge, Resources::Load<Sprite>("Icons/Heart")); });
        return; // dialogues have one row
    }
}

void StreakDisplay::CreateRow(const Challenge& challenge, const Ref<Sprite>& icon) {
    row = StreakBonusViewManager::CreateView(challenge.identifier, "", icon);
    auto first = row->Host().FindBelow<StreakBonusIcon>();
    for (int i = 1; i < challenge.comboCount; i++) Instantiate(first, first->Host().Parent());
    row->SetDescription(challenge.description.Value());
    row->Init(); // anew, with all its icons
    description = row->Host().Find("Words/Description")->GetComponent<RichTextUi>();
    name = description->Host().Find("Name")->GetComponent<RichTextUi>();
    name->SetText(challenge.description.Value());
    count = row->Host().Find("Words/Count")->GetComponent<RichTextUi>();
    auto& categories = As<PerfectDialogueChallengeTrigger>(challenge.trigger)->scoreCategories;
    PerfectDialogueStreakBonusCatcher::RegisterStreakBonus(categories, row);
}

void StreakDisplay::Update() {
    const bool isCovered = movingStar->IsShown() || Minigamer::HasActiveGame() || VideoController::IsPlaying();
    const bool isWanted = row && row->HasNews() && !isCovered;
    // A film comes out of the dark, where a card that fades would still be seen.
    if (isWanted != panel->IsShown()) panel->Show(isWanted, Transition::InstantIf(VideoController::IsPlaying()));
    // A row that lost its icons says nothing by itself, and an empty line would look like a fault.
    if (!row || !row->HasNews()) return;
    const float said = description->GetColor().a;
    const bool isPraised = said > 0 && description->GetText() != name->GetText();
    name->SetColor(name->GetColor().WithAlpha(isPraised ? 0 : 1 - said));
    count->Host().SetActive(!isPraised);
    count->SetText(Texts::GetFilled("lbl_streak", {std::to_string(row->CurrentCount()), std::to_string(row->Count())}));
}

}
