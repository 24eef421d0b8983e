/*
 * Sets up the app's modules for dialogue tests, builds dialogue XML from nested calls and writes
 * down the events that a dialogue publishes. Node texts are nested with Then, wrapped by Text and
 * handed to Load, which steps the engine until loading is over. Start and Choose then drive the
 * dialogue through the manager and the event bus, while the subscription made in the constructor
 * adds each DialogEvent to `told`. A test therefore loads first, then starts, then chooses.
 */
#pragma once

#include "dialogue/DialogManager.h"
#include "dialogue/Dialogue.h"
#include "dialogue/model/Dialogs.h"
#include "dialogue/nodes/DialogNodeContext.h"
#include "foundation/events/EventBus.h"
#include "model/Model.h"
#include "model/scoring/ScoringDefinition.h"
#include "npc/Npc.h"
#include "npc/characters/Character.h"
#include "npc/characters/Mindset.h"
#include "support/EngineTest.h"
#include "world/World.h"

namespace merivo {

/// Dialogues in a few lines, people to have them with, and what they tell the rest of the app.
struct DialogueTest : EngineTest {
    DialogueTest() {
        AddModel();
        AddWorld();
        AddDialogue();
        AddNpc();
        EventBus::Subscribe<DialogEvent>([this](DialogEvent& message) { told += Describe(message) + " "; });
    }

    /// Nodes are written as `Npc(1, "Hello", …)` and `You(2, "Hi", …)`; what stands behind their text goes into them.
    static std::string Node(int id, bool isPlayer, const std::string& phrase, const std::string& inside) {
        // Phrase and `inside` go in unescaped. That lets `inside` carry whole elements, but a
        // phrase with < or & would break the XML.
        return "<DialogNode id='" + std::to_string(id) + "' player='" + (isPlayer ? "true" : "false") +
               "'><NPC name='Clerk'/><LanguageSpecifications><LanguageSpecification language='english'><Phrase>" +
               phrase + "</Phrase></LanguageSpecification></LanguageSpecifications>" + inside + "</DialogNode>";
    }
    static std::string Npc(int id, const std::string& phrase, const std::string& inside = "") {
        return Node(id, false, phrase, inside);
    }
    static std::string You(int id, const std::string& phrase, const std::string& inside = "") {
        return Node(id, true, phrase, inside);
    }
    static std::string Then(const std::string& nodes) { return "<Children>" + nodes + "</Children>"; }
    static std::string Tag(const std::string& name) { return "<Tags><Tag name='" + name + "'/></Tags>"; }
    // The resource id follows from the id, so 12 gives r12. What is passed as `inside` stands
    // behind the roots, as further children of the dialogue.
    static std::string Text(int id, const std::string& name, const std::string& roots, const std::string& inside = "") {
        return "<Dialog id='" + std::to_string(id) + "'><ResourceId>r" + std::to_string(id) + "</ResourceId><Name>" +
               name + "</Name><NPCs><NPC name='Clerk' gender='Female'/></NPCs><Roots>" + roots + "</Roots>" + inside +
               "</Dialog>";
    }

    Promise<> Load(const std::string& dialogs) {
        auto loaded = Dialogs::Initialize("<Dialogs>" + dialogs + "</Dialogs>\n");
        // Marked before the steps, since the load can be rejected during them and some tests
        // expect just that.
        loaded.MarkHandled();
        // The limit keeps a load that never ends from hanging the test; its promise then comes
        // back pending.
        for (int i = 0; i < 100 && loaded.IsPending(); i++) Step();
        return loaded;
    }

    // The archetype also serves as the name of the object. It is put into the JSON as it is, so it
    // must not contain quotes.
    Ref<Character> Person(const std::string& archetype) {
        return scene.Load<Character>(R"({"name": ")" + archetype + R"(", "components": [{"type": "Character",
            "archetypeName": ")" + archetype +
                                     R"("}], "children": [{"name": "Head", "position": [0, 1.7, 0]},
            {"name": "Attitudes", "components": [{"type": "Mindsets", "mindsets": ["mood"]}]}]})");
    }

    /// Starts the dialogue of this name and forgets what was told before.
    bool Start(const std::string& name) {
        told.clear();
        return DialogManager::Instance()->StartDialog(name);
    }
    /// By id, as the learner does.
    void Choose(int id) {
        auto& context = DialogManager::Instance()->Controller()->GetDialogContext();
        // Needs a running dialogue, because the context comes from the manager's controller. The
        // id is looked up in the whole dialogue, not just among the alternatives.
        EventBus::Publish(New<DialogEvent::NodeSelected>(context, context->GetDialog()->GetNodeForId(id)));
    }
    std::string TakeTold() { return std::exchange(told, {}); }

    /// "Start NodeProcessing:1 …"
    std::string told;

private:
    static std::string Describe(const DialogEvent& message) {
        std::string name = message.GetType().Name();
        // The first cast that fits decides what is added. An event of no kind listed here is told
        // by its type name alone.
        if (auto* tag = dynamic_cast<const DialogTagEvent*>(&message)) return name + ":" + tag->Tag();
        if (auto* node = dynamic_cast<const DialogEvent::DialogNodeEvent*>(&message))
            return name + ":" + std::to_string(node->GetDialogNode()->id);
        if (auto* node = dynamic_cast<const DialogNodeContext::DialogNodeContextEvent*>(&message))
            return name + ":" + std::to_string(node->GetDialogNode()->id);
        if (auto* choice = dynamic_cast<const DialogEvent::NodeSelectionRequired*>(&message)) {
            std::vector<int> ids;
            for (auto& node : choice->Alternatives()) ids.push_back(node->id);
            // Sorted, so that the text doesn't depend on the order of the alternatives: nodes 5
            // and 2 are told as ":2:5".
            std::ranges::sort(ids);
            for (int id : ids) name += ":" + std::to_string(id);
        }
        return name;
    }
};

}
