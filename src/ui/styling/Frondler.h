#pragma once

#include <unordered_set>

#include "ui/styling/CssSource.h"
#include "ui/styling/HierarchyElement.h"
#include "ui/styling/StyleSheet.h"

namespace merivo {

namespace frondle {
class SelectorTree;
}

/// Styles its object and all below it by the sheet of the `CssSource` beside it. Whatever changes there is styled anew
/// at the end of the frame's updates; in a frame without changes nothing happens.
///
/// What a rule has set stays when the rule no longer applies.
class Frondler final : public Component {
    TYPE(Frondler, Component)
    static void Describe(TypeBuilder<Frondler>& type);

public:
    /// When styles may be applied. There is no editor here, so that those for its mode alone never are.
    enum class CssApplicationContext { PlayMode, EditMode, Both };

    Frondler();
    ~Frondler() override;

    /// What was parsed last; or none.
    const Ref<merivo::StyleSheet>& StyleSheet() const { return styleSheet; }
    void SetCssSource(const Ref<ICssSource>& source);
    /// One rule that can't be matched is enough for the former sheet to stay. The log says which, and whoever set the
    /// text hears of it by an exception.
    void ParseStyleSheet(const std::string& css);
    /// In the next pass.
    void ApplyStyleSheet();
    void ProcessElementsScheduledForStyling();
    void OnCssChanged(const Ref<ICssSource>& source, const std::string& css);
    void OnHierarchyBranchChanged(const Ref<HierarchyElement>& branch);
    void ApplyStyleSheetFromTree(SceneObject& branch);
    bool IsValidStyleApplicationContext() const { return cssApplicationContext != CssApplicationContext::EditMode; }

protected:
    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override { ProcessElementsScheduledForStyling(); }

private:
    void DropCoveredBranches();
    /// With its place, when there is a source that knows it.
    void Report(const std::string& problem, int line);

    bool debug = false, debugVerbose = false, benchmark = false;
    CssApplicationContext cssApplicationContext = CssApplicationContext::PlayMode;
    Ref<IHierarchyRoot> hierarchyRoot;
    Ref<ICssSource> cssSource;
    Ref<merivo::StyleSheet> styleSheet; // kept: it refers to nobody
    std::unique_ptr<frondle::SelectorTree> selectorTree;
    std::vector<Ref<HierarchyElement>> scheduledForStyling; ///< the tops of branches
    std::unordered_set<const HierarchyElement*> isScheduled;
    Ref<HierarchyElement> styledBranch; ///< while a pass runs
    bool isProcessing = false;
};

}
