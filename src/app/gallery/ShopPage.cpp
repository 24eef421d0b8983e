/*
 * Gives the shop's characters their dialogues and behaviour once the documents have been read, and
 * holds the player still during a dialogue. The event handlers are subscribed before the reading
 * starts, so they don't depend on its success.
 */
#include "app/gallery/ShopPage.h"

#include "app/gallery/Documents.h"
#include "dialogue/model/Dialogs.h"
#include "engine/log/Console.h"
#include "engine/ui/Text.h"
#include "foundation/events/EventBus.h"
#include "npc/behaviour/AIAgent.h"
#include "npc/characters/Character.h"
#include "world/player/Player.h"

namespace merivo {

void ShopPage::Part::Describe(TypeBuilder<Part>& type) {
    type.Field("who", &Part::who).Field("behaviour", &Part::behaviour).Field("dialogue", &Part::dialogue);
}

void ShopPage::Describe(TypeBuilder<ShopPage>& type) {
    type.Field("parts", &ShopPage::parts).Field("speaker", &ShopPage::speaker);
}

// A shop without a player is allowed, so both handlers check for one first.
void ShopPage::HandleStart() {
    if (Player::Exists()) Player::Instance()->SetMovementAllowed(false, true);
}

void ShopPage::HandleEnd() {
    if (Player::Exists()) Player::Instance()->SetMovementAllowed(true, false);
}

void ShopPage::HandleTalk(const DialogEvent::NpcBeganTalking& message) {
    if (speaker) speaker->SetText(message.Archetype());
}

void ShopPage::Started() {
    EventBus::Subscribe<DialogEvent::Start>(Bind<&ShopPage::HandleStart>(this));
    EventBus::Subscribe<DialogEvent::End>(Bind<&ShopPage::HandleEnd>(this));
    EventBus::Subscribe(Bind<&ShopPage::HandleTalk>(this));
    ReadDocuments({"ScoringDefinitions", "Dialogs", "Kernels"})
        .Then(this, [this] { Begin(); })
        .Catch<CancelledException>([] {}) // the learner has left
        .Catch([](const std::exception_ptr& problem) { Console::Exception(problem); });
}

// Meant to run once per start: another run would add a second AIAgent to each character whose
// kernel is found.
void ShopPage::Begin() {
    for (auto& part : parts) {
        if (!part.who) continue;
        // Dialogue and kernel are looked up independently, so a part that lacks one still gets the
        // other.
        if (auto dialog = Dialogs::GetDialog(part.dialogue)) part.who->SetDefaultDialog(dialog);
        if (auto kernel = AIKernels::TryGetByResourceId(part.behaviour))
            part.who->Host().AddComponent<AIAgent>()->PerformBrainTransplant(kernel);
    }
}

}
