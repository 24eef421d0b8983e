/*
 * Gives the objects of a tree the elements through which style sheets see them, and passes on
 * which branches have changed. A new element adds elements to its children when it is created, so
 * a branch fills itself from the top down. Changes run through `ReportChanged` to the root, which
 * hands them to its listeners unless it is ignoring events. Types and classes are turned into
 * numbers and cached in the element until the generation moves on, while what is known of a
 * component's class is shared by all elements through `library`.
 */
#include "ui/styling/HierarchyElement.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/time/Clock.h"
#include "engine/ui/RichTextUi.h"
#include "engine/ui/Text.h"
#include "ui/styling/Selector.h"
#include "ui/styling/Styler.h"

namespace merivo {

namespace {

/// What selectors can find in a class of components.
struct ComponentFacts {
    std::vector<int> keys; ///< its name and the aliases of that
    bool hasClasses = false, hasId = false;
};

struct Library {
    Library() { aliases[TypeOf<Text>().Name()].push_back(TypeOf<RichTextUi>().Name()); }
    std::map<std::string, std::vector<std::string>> aliases;
    std::unordered_map<const Type*, ComponentFacts> facts;

    // Worked out once per class, as its name, aliases and interfaces are the same for every
    // component of it. The class names and ids themselves differ between components and are read
    // from each one.
    const ComponentFacts& FactsOf(const Component& component) {
        const Type& type = component.GetType();
        auto [known, isNew] = facts.try_emplace(&type);
        if (!isNew) return known->second;
        ComponentFacts& found = known->second;
        found.keys.push_back(frondle::StyleNames::ForType(type.Name()));
        for (auto& alias : aliases[type.Name()]) found.keys.push_back(frondle::StyleNames::ForType(alias));
        found.hasClasses = dynamic_cast<const ICssClass*>(&component);
        found.hasId = dynamic_cast<const ICssId*>(&component);
        return found;
    }
};
PerRun<Library> library;

void AddElement(SceneObject& object) {
    if (!HierarchyElement::Of(object)) object.AddComponent<HierarchyElement>();
}

void AddElements(SceneObject& object) {
    AddElement(object);
    // Goes over a copy, so that the loop stays valid if the callbacks of a new element alter the
    // list of children.
    for (auto& child : std::vector(object.Children())) AddElements(*child);
}

}

void HierarchyRoot::Describe(TypeBuilder<HierarchyRoot>& type) {
    type.Order(-20001)
        .Implements<IHierarchyRoot>()
        .Field("debug", &HierarchyRoot::debug)
        .Refers(&HierarchyRoot::hierarchyBranchChanged);
}

Ref<IHierarchyRoot> HierarchyRoot::Initialize(SceneObject& object) {
    Ref<IHierarchyRoot> root = object.Root().GetOrAddComponent<HierarchyRoot>();
    // A branch that is just coming under an older root hasn't got its elements yet.
    SceneObject* top = nullptr;
    // Climbs through the unbroken row of objects without elements. With A above B above C, where
    // only A has one, a call for C ends with `top` at B. If the object itself has one, `top` stays
    // null and nothing is added.
    for (auto* each = &object; each && !HierarchyElement::Of(*each); each = each->Parent()) top = each;
    if (top) AddElements(*top);
    return root;
}

void HierarchyRoot::Initialize() {
    if (debug) Console::Log("HierarchyRoot ~ Initialize()", this);
    ignoreEvents = true;
    AddElements(Host());
    ignoreEvents = false;
}

void HierarchyRoot::ReportHierarchyBranchChanged(const Ref<HierarchyElement>& element) {
    if (ignoreEvents) return;
    if (debug) Console::Log("HierarchyRoot.HierarchyBranchChanged ~ " + element->Name(), element);
    hierarchyBranchChanged.Invoke(element);
}

void HierarchyElement::Describe(TypeBuilder<HierarchyElement>& type) {
    type.Order(-20000)
        .AtMostOnePerObject()
        .Field("dontReport", &HierarchyElement::dontReport)
        .Field("dontReportChildren", &HierarchyElement::dontReportChildren)
        .Refers(&HierarchyElement::root)
        .Refers(&HierarchyElement::parent);
}

void HierarchyElement::Created() {
    AssignParent();
    AssignChildren();
}

void HierarchyElement::AssignParent() {
    root = Host().FindAbove<IHierarchyRoot>(Inactive::Include);
    SceneObject* above = Host().Parent();
    // The depth builds on that of the parent's element, which has to be right by now: 2 there
    // gives 3 here.
    parent = above ? Of(*above) : nullptr;
    if (!above) hierarchyDepth = 0;
    else if (parent) hierarchyDepth = parent->hierarchyDepth + 1;
}

void HierarchyElement::AssignChildren() {
    // While this is set, new children stay silent in `Enabled`. The loop asks for the size at each
    // step, because adding an element runs callbacks that may alter the list.
    isAssigningChildren = true;
    auto& children = Host().Children();
    for (size_t i = 0; i < children.size(); i++) AddElement(*children[i]);
    isAssigningChildren = false;
}

// Frame 100 and generation 1 give 101; an `Invalidate` in the same frame makes it 102, so an
// element that has already reported may do so again.
uint32_t HierarchyElement::Now() {
    // Both only grow, and each step of either is another moment: what changes after a restyling counts again.
    return static_cast<uint32_t>(Clock::FrameCount()) + generation;
}

void HierarchyElement::Enabled() {
    if (parent && parent->isAssigningChildren) return;
    // The parent's report covers all below it. Noting the same moment here also keeps later calls
    // of `ReportChanged` silent until the next one.
    if (parent && parent->lastReport == Now()) lastReport = Now();
    else ReportChanged();
}

void HierarchyElement::Disabled() {
    // When the parent is inactive too, nothing is reported from here: the change belongs to a
    // branch that starts higher up.
    if (parent && parent->Host().IsActiveInHierarchy()) parent->ReportChanged();
}

void HierarchyElement::ChildrenChanged() {
    if (dontReport || dontReportChildren) return;
    // Elements come first, so that the single report after them already covers the new children.
    AssignChildren();
    ReportChanged();
}

void HierarchyElement::ReportChanged() {
    if (dontReport || lastReport == Now()) return;
    lastReport = Now();
    if (root) root->ReportHierarchyBranchChanged(this);
}

bool HierarchyElement::IsChildOf(const SceneObject& transform) const {
    if (IsAlive()) return Host().IsBelow(transform);
    Console::Log("This hierarchy element transform cache has been destroyed!", &SharedPart());
    return false;
}

void HierarchyElement::Apply(const CssRule& rule) { Styler::ApplyStyle(&Host(), rule); }

void HierarchyElement::CollectKeys() const {
    matchingGeneration = generation;
    keys.clear();
    Library& known = *library;
    for (auto& component : Host().Components()) {
        if (!component) continue;
        auto& facts = known.FactsOf(*component);
        keys.insert(keys.end(), facts.keys.begin(), facts.keys.end());
        if (facts.hasClasses)
            for (auto& name : As<ICssClass>(component.Get())->Class())
                keys.push_back(frondle::StyleNames::ForClass(name));
    }
    // `unique` drops only equal neighbours, hence the sorting: 7, 3, 7 becomes 3, 7, 7 and then 3,
    // 7. Doubles arise when two components share a type or a class name.
    std::ranges::sort(keys);
    keys.erase(std::ranges::unique(keys).begin(), keys.end());
}

bool HierarchyElement::IsTypeMember(std::string_view typeName) const {
    return IsMember(frondle::StyleNames::ForType(typeName));
}

bool HierarchyElement::IsClassMember(std::string_view className) const {
    return IsMember(frondle::StyleNames::ForClass(className));
}

// The views point into the components' own strings, so they hold only while those components and
// their ids stay as they are. Empty ids are left out.
void HierarchyElement::CollectIds(std::vector<std::string_view>& ids) const {
    for (auto& component : Host().Components())
        if (component && library->FactsOf(*component).hasId)
            if (auto& id = As<ICssId>(component.Get())->Id(); !id.empty()) ids.push_back(id);
}

bool HierarchyElement::HasId(std::string_view candidate) const {
    return std::ranges::any_of(Host().Components(), [&](auto& component) {
        return component && library->FactsOf(*component).hasId &&
               CssInterfaceExtensions::IsId(*As<ICssId>(component.Get()), candidate);
    });
}

// The class is final, so comparing the address of the type is enough and no cast has to be tried
// on each component.
HierarchyElement* HierarchyElement::Of(const SceneObject& object) {
    for (auto& component : object.Components())
        if (&component->GetType() == &TypeOf<HierarchyElement>() && component)
            return static_cast<HierarchyElement*>(component.Get());
    return nullptr;
}

HierarchyElement* HierarchyElement::PreviousSibling() const {
    const int index = Host().Parent() ? Host().SiblingIndex() : 0;
    return index > 0 ? Of(*Host().Parent()->Children()[index - 1]) : nullptr;
}

void HierarchyElement::RegisterAlias(const Type& aliased, const std::string& alias) {
    auto& known = library->aliases[aliased.Name()];
    if (std::ranges::find(known, alias) != known.end())
        return Console::Warning("'" + aliased.Name() + "' already has alias '" + alias + "'");
    known.push_back(alias);
    // The facts contain the keys of the aliases and must be built again. Elements that have
    // collected their keys keep them until these are next invalidated.
    library->facts.clear();
}

const std::vector<std::string>& HierarchyElement::GetAliases(const std::string& typeName) {
    static const std::vector<std::string> none;
    auto known = library->aliases.find(typeName);
    return known == library->aliases.end() ? none : known->second;
}

}
