#pragma once

#include "engine/events/Event.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

class HierarchyElement;
struct CssRule;

/// Where an element gets its style classes from …
class ICssClass {
    INTERFACE(ICssClass)
    virtual const std::vector<std::string>& Class() const = 0;
};
/// … and its style id.
class ICssId {
    INTERFACE(ICssId)
    virtual const std::string& Id() const = 0;
};
/// Stands on an object of the screen.
class ITransform {
    INTERFACE(ITransform)
    virtual SceneObject& Transform() const = 0;
};
/// Marks what selectors may ask for.
class ICssSelectable {
    INTERFACE(ICssSelectable)
};

struct CssInterfaceExtensions {
    static bool IsId(const ICssId& element, std::string_view id) { return element.Id() == id; }
    static bool IsClassMember(const ICssClass* element, std::string_view className) {
        return element && std::ranges::find(element->Class(), className) != element->Class().end();
    }
};

/// Tells style sheets which branches of a tree of objects have changed.
class IHierarchyRoot {
    INTERFACE(IHierarchyRoot)
    virtual IEngineEvent<Ref<HierarchyElement>>& HierarchyBranchChanged() = 0;
    virtual void ReportHierarchyBranchChanged(const Ref<HierarchyElement>& element) = 0;
};

/// Stands at the top of that tree.
class HierarchyRoot final : public Component, public IHierarchyRoot {
    TYPE(HierarchyRoot, Component)
    static void Describe(TypeBuilder<HierarchyRoot>& type);

public:
    /// That of the object's topmost ancestor, made when it is missing.
    static Ref<IHierarchyRoot> Initialize(SceneObject& object);
    /// Gives elements to all objects that lack one.
    void Initialize();

    IEngineEvent<Ref<HierarchyElement>>& HierarchyBranchChanged() override { return hierarchyBranchChanged; }
    void ReportHierarchyBranchChanged(const Ref<HierarchyElement>& element) override;

protected:
    void Enabled() override { Initialize(); }

private:
    bool debug = false, ignoreEvents = false;
    Event<Ref<HierarchyElement>> hierarchyBranchChanged;
};

/// What style sheets see of an object: its types, classes and id, and the element above it. Every object below a
/// `HierarchyRoot` gets one by itself.
class HierarchyElement final : public Component {
    TYPE(HierarchyElement, Component)
    static void Describe(TypeBuilder<HierarchyElement>& type);

public:
    HierarchyElement* Parent() const { return parent.Get(); }
    int HierarchyDepth() const { return hierarchyDepth; }
    bool DontReport() const { return dontReport; }
    void SetDontReport(bool value) { dontReport = value; }
    bool DontReportChildren() const { return dontReportChildren; }
    void SetDontReportChildren(bool value) { dontReportChildren = value; }

    /// Once in each frame, and again when a restyling lies between.
    void ReportChanged();

    // Types and classes are those of the last restyling, ids those of the moment.
    bool IsTypeMember(std::string_view typeName) const;
    bool IsClassMember(std::string_view className) const;
    bool HasId(std::string_view candidate) const;
    /// Or that element itself.
    bool IsChildOf(const HierarchyElement& element) const { return Host().IsBelow(element.Host()); }
    bool IsChildOf(const SceneObject& transform) const;
    void Apply(const CssRule& rule);

    /// All elements look at their types and classes again.
    static void Invalidate() { generation++; }
    /// This one does when others have been told to.
    void CheckMatchGeneration() {
        if (matchingGeneration != generation) OnMatchGenerationUpdated();
    }
    void OnMatchGenerationUpdated() { matchingGeneration = 0; }

    /// A text with a plain component is also found by the name of the rich one.
    template <class Aliased, class Alias>
    static void RegisterAlias() {
        RegisterAlias(TypeOf<Aliased>(), TypeOf<Alias>().Name());
    }
    static void RegisterAlias(const Type& aliased, const std::string& alias);
    static const std::vector<std::string>& GetAliases(const std::string& typeName);

    // For selectors.
    /// By number, see `frondle::StyleNames`.
    bool IsMember(int key) const { return std::ranges::find(Keys(), key) != Keys().end(); }
    /// Of its types and classes, each once.
    const std::vector<int>& Keys() const {
        if (matchingGeneration != generation) CollectKeys();
        return keys;
    }
    void CollectIds(std::vector<std::string_view>& ids) const;
    /// The one of an object; none when it isn't below a root.
    static HierarchyElement* Of(const SceneObject& object);
    /// Those of the objects before this one, the nearest last.
    template <class Predicate>
    bool AnyEarlierSibling(Predicate predicate) const {
        if (!Host().Parent()) return false;
        for (auto& sibling : Host().Parent()->Children()) {
            if (sibling == &Host()) return false;
            if (auto* element = Of(*sibling); element && predicate(*element)) return true;
        }
        return false;
    }
    HierarchyElement* PreviousSibling() const;

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void ParentChanged() override { AssignParent(); }
    void ChildrenChanged() override;

private:
    friend class HierarchyRoot;
    void AssignParent();
    void AssignChildren();
    static uint32_t Now();
    void CollectKeys() const;

    bool dontReport = false, dontReportChildren = false;
    Ref<IHierarchyRoot> root;
    Ref<HierarchyElement> parent;
    int hierarchyDepth = 0;
    bool isAssigningChildren = false;
    uint32_t lastReport = 0;

    static inline uint32_t generation = 1; // a plain number: it is compared at each test of a selector
    mutable uint32_t matchingGeneration = 0;
    mutable std::vector<int> keys;
};

}
