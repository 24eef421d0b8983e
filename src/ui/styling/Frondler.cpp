/*
 * Keeps a branch of the scene styled by a CSS sheet. A new text from the source becomes a selector
 * tree and puts the host's own branch into scheduledForStyling; changes in the hierarchy put
 * theirs there too. Styling waits until ProcessElementsScheduledForStyling is called, which drops
 * branches that need no turn of their own and applies the matching rules to the active elements of
 * the rest. isScheduled goes along with the list, to keep out duplicates and to find covered
 * branches.
 */
#include "ui/styling/Frondler.h"

#include "engine/log/Console.h"
#include "engine/text/Utf8.h"
#include "engine/time/Clock.h"
#include "ui/styling/SelectorTree.h"

namespace merivo {

using frondle::CompoundSelector;

// Defined here, after SelectorTree.h, because destroying a std::unique_ptr needs the complete type
// it points to.
Frondler::Frondler() = default;
Frondler::~Frondler() = default;

void Frondler::Describe(TypeBuilder<Frondler>& type) {
    type.Field("debug", &Frondler::debug)
        .Field("debugVerbose", &Frondler::debugVerbose)
        .Field("benchmark", &Frondler::benchmark)
        .Field("cssApplicationContext", &Frondler::cssApplicationContext)
        .Refers(&Frondler::hierarchyRoot)
        .Refers(&Frondler::cssSource)
        .Refers(&Frondler::scheduledForStyling)
        .Refers(&Frondler::styledBranch);
}

void Frondler::Enabled() {
    if (debug) Console::Log("Enabling Frondler", this);
    hierarchyRoot = HierarchyRoot::Initialize(Host());
    hierarchyRoot->HierarchyBranchChanged().Subscribe(Bind<&Frondler::OnHierarchyBranchChanged>(this));
    auto source = GetComponent<ICssSource>();
    if (!source) source = cssSource; // that code has set before
    if (source) SetCssSource(source);
    else Console::Warning("CSS-Source missing", this);
}

void Frondler::Disabled() {
    if (debug) Console::Log("Disabling Frondler", this);
    if (hierarchyRoot)
        hierarchyRoot->HierarchyBranchChanged().RemoveListener(Bind<&Frondler::OnHierarchyBranchChanged>(this));
    // cssSource itself is kept, so that Enabled can take it up again.
    if (cssSource) cssSource->RemoveCssChangedListener(Bind<&Frondler::OnCssChanged>(this));
}

void Frondler::SetCssSource(const Ref<ICssSource>& source) {
    if (cssSource) cssSource->RemoveCssChangedListener(Bind<&Frondler::OnCssChanged>(this));
    if (debug) Console::Log("Setting Css Source", this);
    cssSource = source;
    if (source) source->AddCssChangedListener(Bind<&Frondler::OnCssChanged>(this));
    else Console::Warning("No css source!", this);
}

void Frondler::OnCssChanged(const Ref<ICssSource>&, const std::string& css) {
    if (debug) Console::Log("OnCssChanged: " + ToUtf8(ToCharacters(css).substr(0, 50)), this);
    ParseStyleSheet(css);
    ApplyStyleSheet();
}

void Frondler::Report(const std::string& problem, int line) {
    cssSource ? cssSource->Report(problem, line) : Console::Error(problem, this);
}

void Frondler::ParseStyleSheet(const std::string& css) {
    auto parsed = merivo::StyleSheet::Parse(css);
    if (!parsed) {
        if (debug) Console::Error("Aint gat nah, staihl man!", this);
        return;
    }
    styleSheet = parsed;
    std::vector<CompoundSelector> rules;
    std::exception_ptr firstProblem;
    for (auto& rule : parsed->StyleRules()) {
        try {
            CompoundSelector selector(rule);
            if (selector.Selectors().empty()) throw InvalidOperationException("There is nothing to match.");
            rules.push_back(std::move(selector));
        } catch (const Exception& problem) {
            // The loop goes on after a bad rule so that each gets its report; the first problem is
            // thrown afterwards.
            if (!firstProblem) firstProblem = std::current_exception();
            Report("The sheet isn't used, because of " + rule.selector.text + ": " + problem.Message(), rule.line);
        }
    }
    // Leaves before selectorTree is replaced, so the former rules stay in use, and OnCssChanged
    // doesn't get to ApplyStyleSheet.
    if (firstProblem) std::rethrow_exception(firstProblem);
    // Less specific rules come first and equal ones keep the order of the sheet, as CSS has the
    // later one win.
    std::ranges::stable_sort(rules, {}, &CompoundSelector::Specificity);
    selectorTree = std::make_unique<frondle::SelectorTree>(std::move(rules), parsed);
}

void Frondler::ApplyStyleSheet() {
    if (!IsValidStyleApplicationContext()) return;
    if (debug) Console::Log("Frondler ~ ApplyStyleSheet()", this);
    if (auto* own = HierarchyElement::Of(Host())) OnHierarchyBranchChanged(own);
}

void Frondler::OnHierarchyBranchChanged(const Ref<HierarchyElement>& branch) {
    if (!branch) return Console::Log("This hierarchy element transform cache has been destroyed!", this);
    if (!branch->Host().IsBelow(Host())) return;
    // Without this a pass could schedule parts of its own branch again and again.
    if (styledBranch && branch->IsChildOf(*styledBranch)) return; // by what its own styles have done
    if (isScheduled.insert(branch.Get()).second) scheduledForStyling.push_back(branch);
}

void Frondler::DropCoveredBranches() {
    std::erase_if(scheduledForStyling, [this](auto& branch) {
        // isScheduled still has all of them here, so their order in the list doesn't matter. With
        // A and C scheduled and C below B below A, the walk from C passes B, finds A and drops C,
        // which is styled in A's turn anyway.
        for (auto* above = branch ? branch->Parent() : nullptr; above; above = above->Parent())
            if (isScheduled.contains(above)) return true;
        return false;
    });
    const size_t before = scheduledForStyling.size();
    std::erase_if(scheduledForStyling, [](auto& branch) { return !branch || !branch->Host().IsActiveInHierarchy(); });
    if (debug && scheduledForStyling.size() < before)
        Console::Log("Pruned " + std::to_string(before - scheduledForStyling.size()) +
                         " objects that were scheduled for style update",
                     this);
}

void Frondler::ProcessElementsScheduledForStyling() {
    if (isProcessing) return Console::Error("Already applying styles!", this);
    if (scheduledForStyling.empty()) return;
    DropCoveredBranches();
    // Cleared only after DropCoveredBranches has used it, and before the styling, so that changes
    // made meanwhile can be scheduled for the next pass.
    isScheduled.clear();
    auto branches = std::exchange(scheduledForStyling, {});
    if (branches.empty()) return;
    HierarchyElement::Invalidate();
    isProcessing = true;
    size_t styled = 0;
    // Runs on both ways out; with isProcessing left set, each later pass would be refused.
    auto end = [&] {
        isProcessing = false;
        styledBranch = nullptr;
        if (debugVerbose) Console::Log("Branches styled " + std::to_string(styled), this);
    };
    try {
        while (styled < branches.size()) {
            // Counts before the call: if the second of three branches throws, styled is 2 and the
            // handler schedules just the third.
            styledBranch = branches[styled++];
            ApplyStyleSheetFromTree(styledBranch->Host());
        }
    } catch (...) {
        end();
        // The others have their turn in the next pass; this one would only fail again.
        for (; styled < branches.size(); styled++) OnHierarchyBranchChanged(branches[styled]);
        throw;
    }
    end();
}

static void CollectActive(const SceneObject& object, std::vector<HierarchyElement*>& elements) {
    // An inactive object leaves out all below it as well. Of the others, parents come before their
    // children.
    if (!object.IsActive()) return;
    if (auto* element = HierarchyElement::Of(object)) elements.push_back(element);
    for (auto& child : object.Children()) CollectActive(*child, elements);
}

void Frondler::ApplyStyleSheetFromTree(SceneObject& branch) {
    if (!IsValidStyleApplicationContext()) return;
    if (!selectorTree) return Console::Error("No Selector tree", this);
    if (!branch.IsActive()) { // since another branch was styled
        if (debug) Console::Warning("Skipping disabled branch: " + branch.Name(), &branch);
        return;
    }
    std::vector<HierarchyElement*> elements;
    // The list is complete before the first style is applied, so styles that change the hierarchy
    // don't disturb the walk.
    CollectActive(branch, elements);
    const double start = benchmark ? Clock::RealTime() : 0;
    double matching = 0;
    std::vector<frondle::SelectorMatch> matches;
    for (auto* element : elements) {
        const double before = benchmark ? Clock::RealTime() : 0;
        // One vector serves all elements, emptied so that no match of the one before stays.
        matches.clear();
        selectorTree->GetMatches(*element, matches);
        if (benchmark) matching += Clock::RealTime() - before;
        StyleTarget target(element->Host());
        for (auto& match : matches) {
            const CompoundSelector& rule = *match.compoundSelector;
            // Logging would count towards the measured time, so it is left out while benchmark is
            // on.
            if (debugVerbose && !benchmark)
                Console::Log("Applying " + rule.SelectorString() + " to " + element->Host().ToText(), element);
            rule.ApplyTo(target, cssSource);
        }
    }
    if (!benchmark) return;
    // Only matching is timed by itself; application is the rest. Of 5 ms in all with 2 for
    // matching, 3 are shown for it.
    const double total = Clock::RealTime() - start;
    auto inMs = [](double seconds) { return std::to_string(seconds * 1000); };
    Console::Log("Selector Matching: " + inMs(matching) + " ms ||| Style Application: " + inMs(total - matching) +
                     " ms || Total " + inMs(total) + " ms || Total Objects " + std::to_string(elements.size()),
                 this);
}

}
