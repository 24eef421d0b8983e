/*
 * Turns the facts gathered at compile time into a run-time description of a type, and answers
 * questions about ancestry, members and references from it. Construction runs in a fixed order:
 * inherited entries are copied in first, then the class's own description adds to them or replaces
 * them. A registry filled through `Types::Add` maps names to these descriptions, which are
 * compared by address throughout. `DropReferences` walks the described fields to empty whatever
 * can lead to objects.
 */
#include "engine/types/Type.h"

#include <algorithm>
#include <map>

#include "engine/types/TypeBuilder.h"

namespace merivo {

void types::ThrowTooFewArguments() { throw ArgumentException("Too few arguments.", "arguments"); }

void types::ThrowWrongClass(const Shared& object, std::string_view wanted) {
    throw InvalidCastException("A " + object.GetType().Name() + " is not a " + std::string(wanted) + ".");
}

const Type& Shared::GetType() const { return TypeOf<Shared>(); }

std::string Shared::ToText() const { return GetType().FullName(); }

Type::Type(const TypeFacts& facts)
    : kind(facts.kind),
      size(facts.size),
      alignment(facts.alignment),
      create(facts.create),
      values(facts.values),
      list(facts.list),
      map(facts.map),
      reference(facts.reference),
      holder(facts.holder) {
    SetNames(facts.name);
    // Has to run before `describe`: `Inherit` assigns whole lists and would wipe out what the
    // class had added.
    if (facts.base) Inherit(facts.base());
    if (facts.arguments) arguments = facts.arguments();
    if (facts.members)
        for (auto& member : facts.members())
            if (!member.name.empty()) members.push_back(member);
    if (facts.describe) facts.describe(*this);
}

// Keeps the getter without calling it. This runs while the static in `TypeOf` is still being
// initialized, and a class with a reference to itself would enter that initialization again.
void Type::AddField(std::string_view name, size_t offset, TypeGetter type, bool isStored) {
    Field field;
    field.name = name;
    field.offset = offset;
    field.type = type;
    field.isStored = isStored;
    fields.push_back(field);
}

void Type::AddProperty(const Property& property) {
    // An inherited property of the same name is removed, not just hidden, because the search by
    // offset goes from the front and would still find it.
    std::erase_if(properties, [&](auto& inherited) { return inherited.name == property.name; });
    properties.push_back(property);
}

void Type::AddMethod(Method method) { methods.push_back(std::move(method)); }

// Template arguments are cut off first, so `merivo::minigames::Card<int>` gets the full name
// `minigames.Card`.
void Type::SetNames(std::string_view qualified) {
    std::string_view plain = qualified.substr(0, qualified.find('<'));
    name = std::string(names::LastPart(plain));
    fullName.clear();
    for (size_t i = 0; i < plain.size(); i++)
        if (plain.substr(i, 2) == "::") fullName += '.', i++;
        else fullName += plain[i];
    if (fullName.starts_with("merivo.")) fullName.erase(0, 7);
    // Comes after the outer namespace is gone, so that `merivo.{anonymous}.Card` ends up as
    // `Card`.
    if (fullName.starts_with("{anonymous}.") || fullName.starts_with("(anonymous namespace)."))
        fullName.erase(0, fullName.find('.') + 1);
}

// Copies the lists as they are now; offsets stay valid because those of shared classes count from
// the `Shared` part. `subtypeName` is left out, or a derived class would be registered under its
// ancestor's document name.
void Type::Inherit(const Type& ancestor) {
    base = &ancestor;
    fields = ancestor.fields;
    properties = ancestor.properties;
    methods = ancestor.methods;
    interfaces = ancestor.interfaces;
    needs = ancestor.needs;
    executionOrder = ancestor.executionOrder;
    isSingle = ancestor.isSingle;
    subtypeKey = ancestor.subtypeKey;
    afterReading = ancestor.afterReading;
}

bool Type::IsA(const Type& other) const {
    return DistanceTo(other) >= 0 ||
           std::ranges::any_of(interfaces, [&](TypeGetter implemented) { return &implemented() == &other; });
}

int Type::DistanceTo(const Type& ancestor) const {
    int distance = 0;
    for (const Type* type = this; type; type = type->base, distance++)
        if (type == &ancestor) return distance;
    return -1;
}

// A reference takes null (`Kind::None`) and references to the same or a derived class, but not to
// a base class. Other kinds need the very same type.
bool Type::Accepts(const Type& given) const {
    if (this == &given || kind == Kind::Any) return true;
    return kind == Kind::Reference && (given.kind == Kind::None || given.Referred().IsA(Referred()));
}

// The last description wins, so that a class can describe an inherited member anew.
template <class Members>
static auto FindLast(const Members& members, std::string_view name) -> decltype(members.data()) {
    for (auto member = members.rbegin(); member != members.rend(); ++member)
        if (member->name == name) return &*member;
    return nullptr;
}

const Field* Type::FindField(std::string_view name) const {
    // Fields described by `Refers` have an empty name, so an empty search must not match one of
    // them.
    const Field* field = name.empty() ? nullptr : FindLast(fields, name);
    return field && field->isStored ? field : nullptr;
}

const Property* Type::FindProperty(std::string_view name) const { return FindLast(properties, name); }

const Property* Type::FindProperty(const Shared& object, const void* member) const {
    // Counts from the `Shared` part, as the builder does. Properties made from getters have the
    // offset `Nowhere`, which no real member has.
    size_t offset = static_cast<const char*>(member) - reinterpret_cast<const char*>(&object);
    auto property = std::ranges::find(properties, offset, &Property::offset);
    return property != properties.end() ? &*property : nullptr;
}

// Searches from the back, so a class's own method is found before an inherited one with the same
// name and parameter count. A negative count matches any number.
const Method* Type::FindMethod(std::string_view name, int parameterCount) const {
    for (auto method = methods.rbegin(); method != methods.rend(); ++method)
        if (method->name == name &&
            (parameterCount < 0 || static_cast<int>(method->parameters.size()) == parameterCount))
            return &*method;
    return nullptr;
}

const EnumMember* Type::FindMember(std::string_view name) const { return FindLast(members, name); }

const EnumMember* Type::FindMember(int64_t value) const {
    auto member = std::ranges::find(members, value, &EnumMember::value);
    return member != members.end() ? &*member : nullptr;
}

void Type::FinishReading(void* record) const {
    for (auto& finish : afterReading) finish(record);
}

// Worked out once and kept: -1 means not asked yet, 0 no, 1 yes. A `Kind::Class` type itself
// answers no; only references and holders, or what contains them, answer yes.
bool Type::LeadsToObjects() const {
    if (leadsToObjects < 0) {
        leadsToObjects = 0; // for records that contain themselves
        auto leads = [](TypeGetter type) { return type().LeadsToObjects(); };
        bool answer = kind == Kind::Reference || kind == Kind::Holder ||
                      ((kind == Kind::List || kind == Kind::Optional || kind == Kind::Map) && leads(arguments[0])) ||
                      (kind == Kind::Record && std::ranges::any_of(fields, leads, &Field::type));
        leadsToObjects = answer;
    }
    return leadsToObjects > 0;
}

static std::multimap<std::string, const Type*, std::less<>>& KnownNames() {
    // Never deleted, so it stays usable while other statics are destroyed. Several types may share
    // a short name, hence the multimap.
    static auto& names = *new std::multimap<std::string, const Type*, std::less<>>;
    return names;
}

static std::vector<const Type*>& KnownTypes() {
    static auto& types = *new std::vector<const Type*>;
    return types;
}

void Types::Add(const Type& type) {
    // A second entry for the same type would make its name look ambiguous to `Find`.
    if (std::ranges::find(KnownTypes(), &type) != KnownTypes().end()) return;
    KnownTypes().push_back(&type);
    KnownNames().emplace(type.SubtypeName(), &type);
    // With no separate document name, a type is known as both `Card` and `minigames.Card`; with
    // one, only by that.
    if (type.SubtypeName() == type.Name() && type.Name() != type.FullName())
        KnownNames().emplace(type.FullName(), &type);
}

static std::vector<const Type*> Candidates(std::string_view name, const Type& base) {
    // The base wins at once, even if it was never added or a derived class has the same name.
    if (name == base.SubtypeName()) return {&base};
    std::vector<const Type*> candidates;
    for (auto [known, end] = KnownNames().equal_range(name); known != end; ++known) {
        if (!known->second->IsA(base)) continue;
        // A full name settles it, whatever was collected before: a `Card` outside any inner
        // namespace is chosen over `minigames.Card`.
        if (name == known->second->FullName()) return {known->second};
        candidates.push_back(known->second);
    }
    return candidates;
}

const Type* Types::Find(std::string_view name, const Type& base) {
    auto candidates = Candidates(name, base);
    // No candidate and several candidates both give null; `WhyNotFound` tells them apart.
    return candidates.size() == 1 ? candidates.front() : nullptr;
}

std::string Types::WhyNotFound(std::string_view name, const Type& base) {
    std::string names;
    for (auto* candidate : Candidates(name, base)) names += (names.empty() ? "" : " or ") + candidate->FullName();
    return names.empty() ? "is no known " + base.Name() : "can be " + names;
}

const std::vector<const Type*>& Types::All() { return KnownTypes(); }

static void DropReferences(const Type& type, void* value) {
    if (!type.LeadsToObjects()) return;
    switch (type.GetKind()) {
        case Kind::Reference:
            type.Reference().set(value, nullptr);
            break;
        case Kind::Holder:
            type.Holder().clear(value);
            break;
        case Kind::Record:
            // A record stays in place and only its fields are emptied, whereas lists and maps lose
            // all their items, plain parts included.
            for (auto& field : type.Fields()) DropReferences(field.type(), field.In(value));
            break;
        case Kind::List:
        case Kind::Optional:
            type.List().clear(value);
            break;
        case Kind::Map:
            type.Map().clear(value);
            break;
        default:
            break;
    }
}

void DropReferences(Shared& object) {
    // Goes through the fields directly, since the overload for values would return at once for a
    // class. Inherited fields and those from `Refers` are among them.
    for (auto& field : object.GetType().Fields()) DropReferences(field.type(), field.In(&object));
}

std::string ReflectionUtility::GetReadableName(const Type& type) {
    switch (type.GetKind()) {
        case Kind::None:
            return "void";
        case Kind::Bool:
            return "bool";
        case Kind::Byte:
            return "byte";
        case Kind::Int32:
            return "int";
        case Kind::Int64:
            return "long";
        case Kind::Float:
            return "float";
        case Kind::Double:
            return "double";
        case Kind::Text:
            return "String";
        case Kind::Reference:
            return GetReadableName(type.Argument(0));
        case Kind::List:
            return "List<" + GetReadableName(type.Argument(0)) + ">";
        case Kind::Map:
            return "Dictionary<String," + GetReadableName(type.Argument(0)) + ">";
        case Kind::Optional:
            return GetReadableName(type.Argument(0));
        default:
            break;
    }
    // `SetNames` cut off the template arguments, so they are put back here: `PromiseEvent` with a
    // bool argument becomes `PromiseEvent<bool>`.
    std::string name = type.Name();
    for (size_t i = 0; i < type.Arguments().size(); i++) name += (i ? "," : "<") + GetReadableName(type.Argument(i));
    return type.Arguments().empty() ? name : name + ">";
}

}
