#include "ui/styling/SelectorTree.h"

#include "engine/core/Exceptions.h"
#include "engine/log/Console.h"

namespace merivo::frondle {

SelectorTree::SelectorTree(std::vector<CompoundSelector> given, Ref<StyleSheet> sheet)
    : sheet(std::move(sheet)), rules(std::move(given)), nodes(1) {
    std::unordered_map<std::string, int> known;
    for (auto& rule : rules) Insert(rule, known);
    Index();
}

void SelectorTree::Insert(const CompoundSelector& rule, std::unordered_map<std::string, int>& known) {
    auto& chain = rule.Selectors();
    if (chain.empty()) throw InvalidOperationException("There is nothing to match in " + rule.SelectorString());
    int at = 0;
    for (size_t i = chain.size(); i-- > 0;) {
        // Last selectors are shared whatever combinator follows them.
        std::string key = std::to_string(at) + ' ';
        if (at > 0) key += static_cast<char>(chain[i].followingCombinator);
        for (auto& part : chain[i].parts) key += part.ToText();
        auto [child, isNew] = known.try_emplace(std::move(key), static_cast<int>(nodes.size()));
        if (isNew) {
            nodes[at].children.push_back(child->second);
            nodes.emplace_back().selector = &chain[i];
        }
        at = child->second;
    }
    if (auto* earlier = std::exchange(nodes[at].rule, &rule))
        Console::Warning("CompoundSelector already set: " + earlier->SelectorString());
}

void SelectorTree::Index() {
    for (int child : nodes.front().children) {
        const SelectorPart* rarest = nullptr;
        for (auto& part : nodes[child].selector->parts) {
            const bool canIndex =
                part.type == SelectorType::Id || part.type == SelectorType::Class || part.type == SelectorType::Type;
            if (canIndex && (!rarest || part.type > rarest->type)) rarest = &part;
        }
        if (!rarest) {
            others.push_back(child);
        } else if (rarest->type == SelectorType::Id) {
            byId[rarest->value].push_back(child);
        } else {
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
    std::ranges::sort(candidates);
    candidates.erase(std::ranges::unique(candidates).begin(), candidates.end());
    subjects++;
    for (int child : candidates) Visit(child, subject, subject, matches);
}

void SelectorTree::Visit(int index, const HierarchyElement& subject, const HierarchyElement& current,
                         std::vector<SelectorMatch>& matches) const {
    const Node& node = nodes[index];
    const SelectorCombinator combinator = node.selector->followingCombinator;
    auto record = [&] {
        if (node.rule) matches.push_back({&subject, node.rule});
    };
    auto goOn = [&](const HierarchyElement& next) {
        for (int child : node.children) Visit(child, subject, next, matches);
    };
    // What is found here depends on the subject alone, and applying it again would change nothing. A sheet of nested
    // descendants would take for ever without this.
    if (combinator == SelectorCombinator::Child || combinator == SelectorCombinator::Descendent)
        if (std::exchange(node.enteredFor, subjects) == subjects) return;

    switch (combinator) {
        case SelectorCombinator::None:
            if (!node.selector->Matches(current)) return;
            record();
            goOn(current);
            break;
        case SelectorCombinator::Child:
            if (!subject.Parent() || !node.selector->Matches(*subject.Parent())) return;
            record();
            goOn(*subject.Parent());
            break;
        case SelectorCombinator::Descendent: {
            bool isFirst = true;
            for (auto* ancestor = subject.Parent(); ancestor; ancestor = ancestor->Parent()) {
                if (!node.selector->Matches(*ancestor)) continue;
                if (std::exchange(isFirst, false)) record();
                if (node.children.empty()) return;
                goOn(*ancestor);
            }
            break;
        }
        case SelectorCombinator::AdjacentSibling: {
            auto* before = subject.PreviousSibling();
            if (!before || !node.selector->Matches(*before)) return;
            record();
            goOn(current);
            break;
        }
        case SelectorCombinator::Sibling:
            if (!subject.AnyEarlierSibling([&](auto& before) { return node.selector->Matches(before); })) return;
            record();
            goOn(current);
            break;
    }
}

}
