/*
 * Holds the tree of a dialogue and answers questions about it: its categories, its nodes, their
 * parents and the highest score to be reached. GetAllNodes is the walk that the lookups, the
 * scoring and the link resolution build on. Resolve has to run before the nodes' owning dialogue
 * is relied on; it replaces links by content from other nodes and can change the roots. Nodes can
 * be shared or lead back to earlier ones, so walks must guard against going round in circles.
 */
#include "dialogue/model/Dialog.h"

#include <unordered_map>
#include <unordered_set>

#include "dialogue/model/Dialogs.h"
#include "engine/log/Console.h"
#include "foundation/extensions/Strings.h"
#include "services/backend/Analytics.h"

namespace merivo {

void CameraTransformMeta::Describe(TypeBuilder<CameraTransformMeta>& type) {
    type.Named("CameraTransform")
        .Field("XPos", &CameraTransformMeta::xPos)
        .Field("YPos", &CameraTransformMeta::yPos)
        .Field("ZPos", &CameraTransformMeta::zPos)
        .Field("XRot", &CameraTransformMeta::xRot)
        .Field("YRot", &CameraTransformMeta::yRot)
        .Field("ZRot", &CameraTransformMeta::zRot);
}

void DialogMeta::Describe(TypeBuilder<DialogMeta>& type) {
    type.Field("GameActions", &DialogMeta::spawnGameActions).Field("CameraTransform", &DialogMeta::cameraTransform);
}

std::vector<Ref<GameActionSetProperty>> DialogMeta::GameActionSetProperties() const {
    std::vector<Ref<GameActionSetProperty>> found;
    for (auto& action : spawnGameActions.actions)
        if (auto setProperty = As<GameActionSetProperty>(action)) found.push_back(setProperty);
    return found;
}

std::string DialogMeta::CharacterPortraitText() const {
    for (auto& action : spawnGameActions.actions)
        if (auto portrait = As<GameActionSetCharacterPortraitText>(action)) return portrait->text;
    return {};
}

void Dialog::Describe(TypeBuilder<Dialog>& type) {
    type.Field("id", &Dialog::id)
        .Attribute()
        .Field("Name", &Dialog::name)
        .Field("Description", &Dialog::description)
        .Field("NPCs", &Dialog::npcs)
        .Key("NPCs", "NPC")
        .Field("Requirement", &Dialog::requirement)
        .Field("Roots", &Dialog::roots)
        .Field("Meta", &Dialog::meta)
        .Field("Category", &Dialog::category);
}

// Splits at semicolons and commas, skips empty pieces and trims the rest: "work; home,,shop" gives
// "work", "home" and "shop". The last piece has no separator after it, which is why both cuts are
// limited to what is left.
std::vector<std::string> Dialog::Categories() const {
    std::vector<std::string> categories;
    for (std::string_view rest = category; !rest.empty();) {
        size_t end = std::min(rest.find_first_of(";,"), rest.size());
        if (end > 0) categories.emplace_back(Trim(rest.substr(0, end)));
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return categories;
}

// Depth first, parents before children, with a stack of its own. Pushing in reverse keeps the
// written order: roots A with children B and C, then D, give A, B, C, D. A node reached twice is
// listed once, which also ends loops.
std::vector<Ref<DialogNode>> Dialog::GetAllNodes() const {
    std::vector<Ref<DialogNode>> all, waiting(roots.rbegin(), roots.rend());
    std::unordered_set<const DialogNode*> seen;
    while (!waiting.empty()) {
        auto node = std::move(waiting.back());
        waiting.pop_back();
        if (!seen.insert(node.Get()).second) continue;
        waiting.insert(waiting.end(), node->children.rbegin(), node->children.rend());
        all.push_back(std::move(node));
    }
    return all;
}

// Gives the first parent in the order of GetAllNodes, and none for a root that is nobody's child.
// Each call walks the tree anew.
Ref<DialogNode> Dialog::GetParent(const DialogNode& node) const {
    for (auto& candidate : GetAllNodes())
        if (std::ranges::any_of(candidate->children, [&](auto& child) { return child == &node; })) return candidate;
    return {};
}

Ref<DialogNode> Dialog::GetNodeForId(int nodeId, Linked linked) const {
    // Subtrees taken in by a tree link keep the dialogue that they came from, so an id can occur
    // twice; the comparison with this dialogue tells them apart.
    for (auto& node : GetAllNodes())
        if (node->id == nodeId && (linked == Linked::Include || node->dialog == this)) return node;
    return {};
}

int Dialog::GetMaxScoreByCategory(std::string_view category) const {
    return GetMaxScore([&](auto& node) { return DialogNodeUtils::GetScoreForCategory(node, category); });
}

int Dialog::GetMaxScoreByScoreId(std::string_view id) const {
    return GetMaxScore([&](auto& node) { return DialogNodeUtils::GetScoreForScoreId(node, id); });
}

// Finds the best sum from a root to a node without children. A node is queued again whenever a
// better way to it turns up, so that its descendants are raised as well. With a root of 1,
// children of 2 and 5, and a shared last node of 3, the ways give 6 and 9, and 9 is returned.
int Dialog::GetMaxScore(const std::function<int(const DialogNode&)>& scoreOf) const {
    struct Best {
        int own = 0, total = std::numeric_limits<int>::min();
        const DialogNode* cameFrom = nullptr;
    };
    std::unordered_map<const DialogNode*, Best> best;
    auto nodes = GetAllNodes();
    for (auto& node : nodes) best[node.Get()].own = scoreOf(*node);

    std::vector<const DialogNode*> waiting;
    for (auto& root : roots) {
        best[root.Get()].total = best[root.Get()].own;
        waiting.push_back(root.Get());
    }
    while (!waiting.empty()) {
        auto* node = waiting.back();
        waiting.pop_back();
        std::unordered_set<const DialogNode*> onTheWay;
        // Collects the nodes on the best way to this one. A child among them would close a loop,
        // and a loop with a positive score would raise the totals without end.
        for (auto* step = node; step && onTheWay.insert(step).second;) step = best[step].cameFrom;
        for (auto& child : node->children) {
            auto& next = best[child.Get()];
            int total = best[node].total + next.own;
            if (next.total >= total || onTheWay.contains(child.Get())) continue;
            next.total = total;
            next.cameFrom = node;
            waiting.push_back(child.Get());
        }
    }

    // Starts without a value and not at 0, so that ends of -2 and -5 give -2. Only a dialogue
    // without any end gives 0.
    std::optional<int> highest;
    for (auto& node : nodes)
        if (node->children.empty())
            highest = std::max(highest.value_or(best[node.Get()].total), best[node.Get()].total);
    return highest.value_or(0);
}

void Dialog::Resolve() {
    // Comes first, since the siblings below have to be those of the tree after its links were
    // replaced.
    ResolveLinks();
    auto settings = Settings::TryGet<AnalyticsSettings>();
    if (settings && settings->trackDialogNodeSelection) {
        for (auto& root : roots) {
            root->siblings.clear();
            for (auto& other : roots)
                if (other != root) root->siblings.push_back(other.Get());
            root->ResolveFamily();
        }
    }
    // The children are copied before the assignment, because it can release the very node that
    // owns them. Other roots are dropped: S and R, where S is tagged and has A and B, become A and
    // B.
    if (!roots.empty() && roots.front()->HasTag("skip_node")) roots = std::vector(roots.front()->children);
}

// Works in three passes on one list of nodes. A node link borrows the words and audio of another
// node and leaves the own children in place; a tree link puts the other node, with all below it,
// in place of this one; what still has a link is reported. Only the first link of a node is looked
// at.
void Dialog::ResolveLinks() {
    auto nodes = GetAllNodes();
    for (auto& node : nodes) {
        node->dialog = this;
        if (node->links.empty() || node->links.front().nodeLink.empty()) continue;
        std::string link = node->links.front().nodeLink;
        if (auto lender = Dialogs::GetNodeFor(link)) {
            node->languageSpecifications = lender->languageSpecifications;
            node->audioFileLink = std::move(link);
            node->links.clear();
        } else Console::Log("COULD NOT FIND LINK FOR: " + link);
    }
    for (auto& node : nodes) {
        if (node->links.empty() || node->links.front().treeLink.empty()) continue;
        auto target = Dialogs::GetNodeFor(node->links.front().treeLink);
        if (!target) continue;
        // Asked anew for each node, since earlier replacements have changed the tree. No parent
        // means that the node is a root. The target goes to the end: A, L, B with L linked to T
        // become A, B, T. The list of nodes keeps L alive after it was erased.
        auto parent = GetParent(*node);
        auto& places = parent ? parent->children : roots;
        std::erase(places, node);
        places.push_back(target);
        node->links.clear();
    }
    for (auto& node : nodes)
        if (!node->links.empty())
            Console::Warning("Found unresolved content link after resolve " + node->links.front().treeLink + " " +
                             node->links.front().nodeLink);
}

}
