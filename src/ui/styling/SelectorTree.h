#pragma once

#include "ui/styling/HierarchyElement.h"
#include "ui/styling/Selector.h"

namespace merivo::frondle {

/// The rules of a sheet by their last selectors: rules that end alike share the test of the element itself. Each way
/// from the top down is a selector read from right to left.
///
/// Whatever a combinator asks for counts from the element that is styled, not from the one that fitted the selector
/// before: `A > B > C` is a C whose parent is both A and B.
class SelectorTree {
public:
    /// A selector, and below it those that stand before it in their rules.
    class SelectorNode {
    public:
        /// The first one, which is never tested.
        SelectorNode();
        SelectorNode(const SelectorNode&) = delete; // they point at each other

        /// At the first one only. The rule has to outlive it.
        void Insert(const CompoundSelector& rule);

        const Selector& GetSelector() const { return *selector; }
        /// The rule that ends here, or none.
        const CompoundSelector* GetCompoundSelector() const { return compoundSelector; }
        SelectorCombinator FollowingCombinator() const { return selector->followingCombinator; }
        const SelectorNode* Parent() const { return parent; }
        const std::vector<SelectorNode*>& NextNodes() const { return children; }
        const SelectorNode& operator[](size_t index) const { return *children.at(index); }

    private:
        friend class SelectorTree;
        SelectorNode(const Selector& selector, SelectorNode& parent) : selector(&selector), parent(&parent) {}

        const Selector* selector;
        const CompoundSelector* compoundSelector = nullptr;
        SelectorNode* parent = nullptr;
        std::vector<SelectorNode*> children;
        std::vector<std::unique_ptr<SelectorNode>> all; ///< below the first one, which owns them
        mutable uint64_t enteredFor = 0;
    };

    /// The later a rule stands, the later it is applied, but for those that share a last selector with an earlier one.
    /// Throws for a rule without any selector. The rules need the sheet that they come from.
    SelectorTree(std::vector<CompoundSelector> rules, Ref<StyleSheet> sheet);

    /// Appends the rules for this element, in the order in which they are applied.
    void GetMatches(const HierarchyElement& subject, std::vector<SelectorMatch>& matches) const;
    int Size() const { return static_cast<int>(root.all.size()); }
    const SelectorNode& Root() const { return root; }

    static bool SelectorsEqual(const Selector& a, const Selector& b, bool includeCombinators);
    /// Nearest first, for as long as the visitor wants more.
    template <class Visitor>
    static void GetMatchingAncestors(const HierarchyElement& element, const SelectorNode& node, Visitor wantsMore) {
        for (auto* ancestor = element.Parent(); ancestor; ancestor = ancestor->Parent())
            if (node.GetSelector().Matches(*ancestor) && !wantsMore(*ancestor)) return;
    }
    static bool MatchesPreceedingSiblings(const HierarchyElement& subject, const Selector& selector) {
        return subject.AnyEarlierSibling([&](auto& before) { return selector.Matches(before); });
    }
    static void AddSelectorIfPresent(const HierarchyElement& element, const SelectorNode& node,
                                     std::vector<SelectorMatch>& matches) {
        if (node.compoundSelector) matches.push_back({&element, node.compoundSelector});
    }

private:
    void Index();
    void Visit(const SelectorNode& node, const HierarchyElement& subject, const HierarchyElement& current,
               std::vector<SelectorMatch>& matches) const;

    Ref<StyleSheet> sheet;
    std::vector<CompoundSelector> rules;
    SelectorNode root;
    // Its children by a type, class or id that they ask for.
    std::vector<std::vector<int>> byKey;
    std::map<std::string, std::vector<int>, std::less<>> byId;
    std::vector<int> others;
    mutable std::vector<int> candidates;
    mutable std::vector<std::string_view> ids;
    mutable uint64_t subjects = 0;
};

}
