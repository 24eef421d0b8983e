/*
 * Finds the rules of a style sheet that fit an element. `Insert` hangs each rule into a tree by
 * its selectors, last one first, and `Index` then files the top nodes under an id, class or type
 * that they ask for. `GetMatches` collects candidates from those lists, and `Visit` walks down
 * from each. Nodes point into `rules` and the lists hold positions among the root's children, so
 * neither may change once the tree is built. Searches share buffers and a counter, so two in one
 * tree must not overlap.
 */
#include "ui/styling/SelectorTree.h"

#include "engine/core/Exceptions.h"
#include "engine/log/Console.h"

namespace merivo::frondle {

SelectorTree::SelectorNode::SelectorNode() {
    static const Selector any({{SelectorType::Wildcard, ""}});
    selector = &any;
}

void SelectorTree::SelectorNode::Insert(const CompoundSelector& rule) {
    if (parent) return Console::Error("Selectors can only inserted into the tree from the root node");
    auto& chain = rule.Selectors();
    if (chain.empty()) throw InvalidOperationException("There is nothing to match in " + rule.SelectorString());
    SelectorNode* at = this;
    for (size_t i = chain.size(); i-- > 0;) {
        // Last selectors are shared whatever combinator follows them.
        auto isSame = [&](auto* child) { return SelectorsEqual(*child->selector, chain[i], at != this); };
        if (auto known = std::ranges::find_if(at->children, isSame); known != at->children.end()) {
            at = *known;
            continue;
        }
        // The root owns new nodes however deep they hang. They are allocated one by one, so
        // pointers to them stay valid when `all` grows.
        all.emplace_back(new SelectorNode(chain[i], *at));
        at->children.push_back(all.back().get());
        at = all.back().get();
    }
    // Rules with equal chains end at the same node, which has room for one: the later stays, and
    // the earlier is no longer found.
    if (auto* earlier = std::exchange(at->compoundSelector, &rule))
        Console::Warning("CompoundSelector already set: " + earlier->SelectorString());
}

SelectorTree::SelectorTree(std::vector<CompoundSelector> given, Ref<StyleSheet> sheet)
    : sheet(std::move(sheet)), rules(std::move(given)) {
    for (auto& rule : rules) root.Insert(rule);
    Index();
}

bool SelectorTree::SelectorsEqual(const Selector& a, const Selector& b, bool includeCombinators) {
    return a.parts == b.parts && (!includeCombinators || a.followingCombinator == b.followingCombinator);
}

void SelectorTree::Index() {
    for (int child = 0; child < static_cast<int>(root.children.size()); child++) {
        const SelectorPart* rarest = nullptr;
        // What is left of a rule that couldn't be read to its end may ask for something above or beside the element.
        if (root[child].FollowingCombinator() != SelectorCombinator::None) {
            others.push_back(child);
            continue;
        }
        for (auto& part : root[child].GetSelector().parts) {
            const bool canIndex =
                part.type == SelectorType::Id || part.type == SelectorType::Class || part.type == SelectorType::Type;
            // Goes by the order of the enum, where an id stands above a class and a class above a
            // type: `button.card` is filed under `card`.
            if (canIndex && (!rarest || part.type > rarest->type)) rarest = &part;
        }
        if (!rarest) {
            others.push_back(child);
        } else if (rarest->type == SelectorType::Id) {
            byId[rarest->value].push_back(child);
        } else {
            // Types have even keys and classes odd ones, so one table serves both.
            if (byKey.size() <= static_cast<size_t>(rarest->key)) byKey.resize(rarest->key + 1);
            byKey[rarest->key].push_back(child);
        }
    }
}

void SelectorTree::GetMatches(const HierarchyElement& subject, std::vector<SelectorMatch>& matches) const {
    candidates = others;
    auto add = [&](const std::vector<int>& found) { candidates.insert(candidates.end(), found.begin(), found.end()); };
    for (int key : subject.Keys())
        if (static_cast<size_t>(key) < byKey.size()) add(byKey[key]);
    if (!byId.empty()) {
        ids.clear();
        subject.CollectIds(ids);
        for (auto id : ids)
            if (auto known = byId.find(id); known != byId.end()) add(known->second);
    }
    // Brings the candidates from several lists back into the order of the root's children, and
    // drops repeats from a key or id that was given twice.
    std::ranges::sort(candidates);
    candidates.erase(std::ranges::unique(candidates).begin(), candidates.end());
    // Has to come before the visits: `enteredFor` starts at 0, so the first subject needs the
    // number 1 to differ from it.
    subjects++;
    for (int child : candidates) Visit(root[child], subject, subject, matches);
}

// Adds the rule that ends at a fitting node before it goes down to the longer ones. `current` is
// tested just for a node without a combinator; the other cases start from `subject`.
void SelectorTree::Visit(const SelectorNode& node, const HierarchyElement& subject, const HierarchyElement& current,
                         std::vector<SelectorMatch>& matches) const {
    const Selector& selector = node.GetSelector();
    const SelectorCombinator combinator = node.FollowingCombinator();
    auto goOn = [&](const HierarchyElement& next) {
        for (auto* child : node.children) Visit(*child, subject, next, matches);
    };
    // What is found here depends on the subject alone, and applying it again would change nothing. A sheet of nested
    // descendants would take for ever without this.
    if (combinator == SelectorCombinator::Child || combinator == SelectorCombinator::Descendent)
        if (std::exchange(node.enteredFor, subjects) == subjects) return;

    const HierarchyElement* next = &current;
    switch (combinator) {
        case SelectorCombinator::None:
            if (!selector.Matches(current)) return;
            break;
        case SelectorCombinator::Child:
            next = subject.Parent();
            if (!next || !selector.Matches(*next)) return;
            break;
        case SelectorCombinator::Descendent: {
            bool isFirst = true;
            GetMatchingAncestors(subject, node, [&](const HierarchyElement& ancestor) {
                // The rule is added once, at the nearest fitting ancestor, while the nodes below
                // are tried from each. Without such nodes the first hit ends the search.
                if (std::exchange(isFirst, false)) AddSelectorIfPresent(subject, node, matches);
                goOn(ancestor);
                return !node.children.empty();
            });
            return;
        }
        case SelectorCombinator::AdjacentSibling: {
            auto* before = subject.PreviousSibling();
            if (!before || !selector.Matches(*before)) return;
            break;
        }
        case SelectorCombinator::Sibling:
            if (!MatchesPreceedingSiblings(subject, selector)) return;
            break;
        // A character that is no combinator stops the rules below this node as well.
        default:
            return;
    }
    AddSelectorIfPresent(subject, node, matches);
    goOn(*next);
}

}
