// Whatever dialogues and behaviours a document holds, they can be had, and ended.

#include "dialogue/DialogManager.h"
#include "dialogue/Dialogue.h"
#include "dialogue/model/Dialogs.h"
#include "engine/Engine.h"
#include "engine/log/Console.h"
#include "foundation/events/EventBus.h"
#include "model/Model.h"
#include "npc/Npc.h"
#include "npc/behaviour/AIAgent.h"
#include "npc/characters/Character.h"
#include "world/World.h"

using namespace merivo;

/// The first alternative each time.
static void Choose(const DialogEvent::NodeSelectionRequired& message) {
    // Calling front on an empty list is undefined, so a message without alternatives gets no
    // answer.
    if (message.Alternatives().empty()) return;
    EventBus::Publish(New<DialogEvent::NodeSelected>(message.GetDialogContext(), message.Alternatives().front()));
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Console::SetSink([](const LogLine&) {});
    Engine engine;
    AddModel();
    AddWorld();
    AddDialogue();
    AddNpc();
    // Subscribed before any dialogue starts, since nobody else here answers when a choice is
    // required.
    EventBus::Subscribe<DialogEvent::NodeSelectionRequired>(&Choose);

    std::string text(reinterpret_cast<const char*>(data), size);
    auto loaded = Dialogs::Initialize(text);
    loaded.MarkHandled();
    // The same text is read twice, as dialogues and as behaviours, and either reading may fail
    // without ending the run.
    AIKernels::InitializeAIKernels(text).MarkHandled();
    // Loading may need several steps; after 20 the run goes on with whatever is there.
    for (int i = 0; i < 20 && loaded.IsPending(); i++) engine.Step();

    auto clerk = Character::Create("Clerk", Gender::Female);
    auto agent = clerk->Host().AddComponent<AIAgent>();
    for (auto& dialog : Dialogs::All()) {
        DialogManager::Instance()->StartDialog(dialog);
        // Thirty steps of 0.7 give each dialogue 21 seconds before it is ended, finished or not.
        for (int i = 0; i < 30; i++) engine.Step(0.7);
        DialogManager::Instance()->EndDialog();
    }
    for (int i = 0; i < 10; i++) engine.Step(0.7);
    return 0;
}
