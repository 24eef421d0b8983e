/*
 * Puts a quiz in place of a dialogue line whose tag names one. A factory looks only at the tag's
 * prefix and returns nothing for other nodes. The context it creates reads the id when it is
 * activated, plays the quiz through MinigameManager and then completes the node, whatever the
 * score. The two kinds of context differ only in their tag and in where they look the id up.
 */
#include "app/scenario/minigames/DialogueMinigames.h"

#include "app/scenario/dialogue/DialoguePanels.h"
#include "app/scenario/dialogue/DialogueSelectionView.h"
#include "app/scenario/minigames/MinigameManager.h"
#include "engine/scene/Scene.h"
#include "foundation/extensions/Strings.h"
#include "minigames/framework/Minigame.h"

namespace merivo {

namespace {

constexpr const char *MinigameTag = "PlayMinigame", *ContainerTag = "PlayContainer";

/// What follows the last colon of the first such tag; empty when there is none.
std::string FindContentId(const DialogNode& node, std::string_view prefix) {
    // Case doesn't matter, and the first matching tag decides even if it carries no id:
    // "playminigame:quiz:7" gives "7", a bare "PlayMinigame" gives an empty string.
    for (auto& tag : node.tags) {
        if (!ToLower(tag.name).starts_with(ToLower(prefix))) continue;
        auto colon = tag.name.rfind(':');
        return colon == std::string::npos ? std::string() : tag.name.substr(colon + 1);
    }
    return {};
}

class QuizNodeContext : public DialogNodeContext {
    TYPE(QuizNodeContext, DialogNodeContext)
public:
    QuizNodeContext(Ref<DialogContext> context, Ref<DialogNode> node)
        : DialogNodeContext(std::move(context)), node(std::move(node)) {}

protected:
    void OnActivate() final {
        Play(node);
        // Playing the node may have ended the dialogue; then no quiz is started, and the node
        // isn't completed here.
        if (IsDialogOver()) return;
        std::string id = FindContentId(*node, Tag());
        // No quiz follows that would complete the node later.
        if (id.empty()) return Complete();
        // They would shine through the questions.
        NpcDialoguePanel::HidePanel();
        for (auto& answers : Scenes::FindAllActive<DialogueSelectionView>()) answers->Hide();
        // MinigameManager resolves with false for a failed or refused quiz instead of rejecting,
        // so this one handler is enough.
        PlayContent(id).Then(this, [this](bool) { Complete(); });
    }
    void UpdateState() final {}
    virtual std::string_view Tag() const = 0;
    virtual Promise<bool> PlayContent(const std::string& id) = 0;

private:
    Ref<DialogNode> node;
};

class MinigameDialogNodeContext final : public QuizNodeContext {
    TYPE(MinigameDialogNodeContext, QuizNodeContext)
public:
    using QuizNodeContext::QuizNodeContext;

private:
    std::string_view Tag() const override { return MinigameTag; }
    Promise<bool> PlayContent(const std::string& id) override {
        // A container is looked for only when no single element has the id.
        auto element = Minigame::GetMinigameByResourceId(id);
        return element ? MinigameManager::Play({element}) : MinigameManager::PlayContainer(id);
    }
};

class MinigameContainerDialogNodeContext final : public QuizNodeContext {
    TYPE(MinigameContainerDialogNodeContext, QuizNodeContext)
public:
    using QuizNodeContext::QuizNodeContext;

private:
    std::string_view Tag() const override { return ContainerTag; }
    Promise<bool> PlayContent(const std::string& id) override { return MinigameManager::PlayContainer(id); }
};

}

std::string FindQuizId(const DialogNode& node) {
    // The PlayMinigame tag goes first; if it is absent or has no id, the container tag is tried.
    std::string id = FindContentId(node, MinigameTag);
    return id.empty() ? FindContentId(node, ContainerTag) : id;
}

Ref<DialogNodeContext> MinigameDialogNodeContextFactory::TryCreate(const Ref<DialogContext>& context,
                                                                   const Ref<DialogNode>& node) {
    if (!node->HasTagStartingWith(MinigameTag)) return {};
    return New<MinigameDialogNodeContext>(context, node);
}

Ref<DialogNodeContext> MinigameContainerDialogNodeContextFactory::TryCreate(const Ref<DialogContext>& context,
                                                                            const Ref<DialogNode>& node) {
    if (!node->HasTagStartingWith(ContainerTag)) return {};
    return New<MinigameContainerDialogNodeContext>(context, node);
}

}
