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
    /// The later a rule stands, the later it is applied, but for those that share a last selector with an earlier one.
    /// Throws for a rule without any selector. The rules need the sheet that they come from.
    SelectorTree(std::vector<CompoundSelector> rules, Ref<StyleSheet> sheet);
    SelectorTree(const SelectorTree&) = delete; // its parts point at each other

    /// Appends the rules for this element, in the order in which they are applied.
    void GetMatches(const HierarchyElement& subject, std::vector<SelectorMatch>& matches) const;
    int Size() const { return static_cast<int>(nodes.size()) - 1; }

private:
    struct Node {
        const Selector* selector = nullptr;
        const CompoundSelector* rule = nullptr; ///< the one that ends here
        std::vector<int> children;
        mutable uint64_t enteredFor = 0;
    };
    void Insert(const CompoundSelector& rule, std::unordered_map<std::string, int>& known);
    void Index();
    void Visit(int index, const HierarchyElement& subject, const HierarchyElement& current,
               std::vector<SelectorMatch>& matches) const;

    Ref<StyleSheet> sheet;
    std::vector<CompoundSelector> rules;
    std::vector<Node> nodes;
    // The children of the first node by a type, class or id that they ask for.
    std::vector<std::vector<int>> byKey;
    std::map<std::string, std::vector<int>, std::less<>> byId;
    std::vector<int> others;
    mutable std::vector<int> candidates;
    mutable std::vector<std::string_view> ids;
    mutable uint64_t subjects = 0;
};

}
