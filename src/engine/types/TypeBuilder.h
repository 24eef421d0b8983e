#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <unordered_map>

#include "engine/types/Names.h"
#include "engine/types/Type.h"
#include "engine/types/Value.h"

/// Opens the body of a class that others refer to: names it for log lines, documents and the event bus. A class with
/// members that scenes store, bindings read or listeners call also declares and defines `static void
/// Describe(TypeBuilder<ScoreBar>& type);`
#define TYPE(Class, ...)                                                                 \
public:                                                                                  \
    using BaseClass = __VA_ARGS__;                                                       \
    const ::merivo::Type& GetType() const override { return ::merivo::TypeOf<Class>(); } \
    ::merivo::Shared& SharedPart() const { return BaseClass::SharedPart(); }             \
                                                                                         \
private:                                                                                 \
    template <class>                                                                     \
    friend class ::merivo::TypeBuilder;

/// Opens the body of an interface that `Ref` and searches may ask for.
#define INTERFACE(Class)                               \
public:                                                \
    using ThisInterface = Class;                       \
    virtual ~Class() = default;                        \
    virtual const ::merivo::Type& GetType() const = 0; \
    virtual ::merivo::Shared& SharedPart() const = 0;

namespace merivo {

template <class T>
class TypeBuilder;

namespace types {

template <class T>
inline constexpr bool isShared = std::is_base_of_v<Shared, T>;
/// Whether the class says itself what it is, rather than its base.
template <class T>
concept Named = std::is_same_v<decltype(&T::GetType), const Type& (T::*)() const>;
template <class T>
concept Interface = requires { typename T::ThisInterface; } && !isShared<T> && std::is_polymorphic_v<T>;

template <class T, template <class...> class Template>
inline constexpr bool isMadeFrom = false;
template <template <class...> class Template, class... Arguments>
inline constexpr bool isMadeFrom<Template<Arguments...>, Template> = true;

/// The arguments of a class template, such as the bool of `PromiseEvent<bool>`; `void` stands for none.
template <class T>
struct TemplateArguments {
    static constexpr bool isTemplate = false;
};
template <template <class...> class Template, class... Arguments>
struct TemplateArguments<Template<Arguments...>> {
    static constexpr bool isTemplate = true;
    static std::vector<TypeGetter> Get() {
        std::vector<TypeGetter> arguments;
        (
            [&] {
                if constexpr (!std::is_void_v<Arguments>) arguments.push_back(&TypeOf<Arguments>);
            }(),
            ...);
        return arguments;
    }
};

/// Events, actions and promises say so by having these.
template <class T>
concept Holder = requires(T& holder) { holder.DropReferences(); };
template <class T>
concept WithAuthoredListeners = requires(T& event) { event.Authored(); };

template <class T>
inline constexpr bool isPairs = false;
template <class T>
inline constexpr bool isPairs<std::vector<std::pair<std::string, T>>> = true;

/// Pairs keep the order of a document, and a key twice when it is there twice.
template <class T>
concept TextMap = isPairs<T> || ((isMadeFrom<T, std::map> || isMadeFrom<T, std::unordered_map>) &&
                                 std::is_same_v<typename T::key_type, std::string>);

template <class T>
constexpr Kind KindOf() {
    if constexpr (std::is_void_v<T>) return Kind::None;
    else if constexpr (std::is_same_v<T, bool>) return Kind::Bool;
    else if constexpr (std::is_same_v<T, uint8_t>) return Kind::Byte;
    else if constexpr (std::is_same_v<T, int32_t>) return Kind::Int32;
    else if constexpr (std::is_same_v<T, int64_t>) return Kind::Int64;
    else if constexpr (std::is_same_v<T, float>) return Kind::Float;
    else if constexpr (std::is_same_v<T, double>) return Kind::Double;
    else if constexpr (std::is_same_v<T, std::string>) return Kind::Text;
    else if constexpr (std::is_same_v<T, Color>) return Kind::Color;
    else if constexpr (std::is_same_v<T, Vector2>) return Kind::Vector2;
    else if constexpr (std::is_same_v<T, Vector3>) return Kind::Vector3;
    else if constexpr (std::is_same_v<T, std::chrono::system_clock::time_point>) return Kind::Time;
    else if constexpr (std::is_same_v<T, Value>) return Kind::Any;
    else if constexpr (std::is_enum_v<T>) return Kind::Enum;
    else if constexpr (isShared<T> || Interface<T>) return Kind::Class;
    else if constexpr (isMadeFrom<T, Ref>) return Kind::Reference;
    else if constexpr (TextMap<T>) return Kind::Map;
    else if constexpr (isMadeFrom<T, std::vector>) return Kind::List;
    else if constexpr (isMadeFrom<T, std::optional>) return Kind::Optional;
    else if constexpr (Holder<T>) return Kind::Holder;
    else if constexpr (TypeBuilder<T>::IsDescribed()) return Kind::Record;
    else return Kind::Opaque;
}

/// What is handed over for a parameter: nobody else keeps the text that a view looks at.
template <class Parameter>
using Passed = std::conditional_t<std::is_same_v<std::remove_cvref_t<Parameter>, std::string_view>, std::string,
                                  std::remove_cvref_t<Parameter>>;

template <class Member>
struct MemberTraits;
template <class Class, class Result, class... Parameters>
struct MemberTraits<Result (Class::*)(Parameters...)> {
    using Owner = Class;
    using ResultType = Result;
    using ParameterTypes = std::tuple<Passed<Parameters>...>;
};
template <class Class, class Result, class... Parameters>
struct MemberTraits<Result (Class::*)(Parameters...) const> : MemberTraits<Result (Class::*)(Parameters...)> {};

[[noreturn]] void ThrowTooFewArguments();
[[noreturn]] void ThrowWrongClass(const Shared& object, std::string_view wanted);

template <class Owner>
Owner& Instance(Shared& object) {
    auto* instance = dynamic_cast<Owner*>(&object);
    if (!instance) ThrowWrongClass(object, names::Simple<Owner>());
    return *instance;
}

}

/// Collects what a class says of itself in `Describe`.
template <class T>
class TypeBuilder {
public:
    /// Asked here, because classes let the builder into their private part.
    static constexpr bool IsDescribed() {
        return requires(TypeBuilder& type) { T::Describe(type); };
    }
    static void Build(Type& type) {
        TypeBuilder builder(type);
        T::Describe(builder);
    }

    explicit TypeBuilder(Type& type) : type(type) {}

    /// A member that scenes, templates and documents store, and that clones take over.
    template <class Member, class Owner>
    TypeBuilder& Field(std::string_view name, Member Owner::* member) {
        return AddField(name, member, true);
    }
    /// The name of the field just described in JSON and XML documents, and that of its items in XML ones.
    TypeBuilder& Key(std::string_view key, std::string_view itemKey = {}) {
        type.fields.back().key = key;
        type.fields.back().itemKey = itemKey;
        return *this;
    }
    // More about the field just described, for records.
    /// JSON documents without it can't be read, and can't be written while it has no value.
    TypeBuilder& Required() {
        type.fields.back().isRequired = true;
        return *this;
    }
    /// JSON documents that write null for it can't be read; they may leave it out.
    TypeBuilder& NeverNull() {
        type.fields.back().isNeverNull = true;
        return *this;
    }
    /// An enumeration that JSON documents write as its name in lower case, in place of its number.
    TypeBuilder& AsWord() {
        type.fields.back().enumForm = EnumForm::Word;
        return *this;
    }
    /// The same with its capitals.
    TypeBuilder& AsName() {
        type.fields.back().enumForm = EnumForm::Name;
        return *this;
    }
    /// XML documents write it as an attribute.
    TypeBuilder& Attribute() {
        type.fields.back().isAttribute = true;
        return *this;
    }
    /// A list whose items stand in the XML element of the record itself, each under the key of the field.
    TypeBuilder& Unwrapped() {
        type.fields.back().isUnwrapped = true;
        return *this;
    }
    /// An unwrapped list whose items need nothing of each other: one that can't be read is logged and left out.
    TypeBuilder& SkipsBadItems() {
        type.fields.back().skipsBadItems = true;
        return *this;
    }
    /// XML documents write it under the name of the object's class, which is one of several.
    TypeBuilder& NamedByClass() {
        type.fields.back().isNamedByClass = true;
        return *this;
    }
    /// A member that is not stored but refers to others: it lets go of them after the object was destroyed.
    template <class Member, class Owner>
    TypeBuilder& Refers(Member Owner::* member) {
        return AddField({}, member, false);
    }

    /// What bindings read, by a getter or as an observable value: `type.Property("Score", &Card::score)`
    template <class Getter>
    TypeBuilder& Property(std::string_view name, Getter getter) {
        if constexpr (std::is_member_object_pointer_v<Getter>) return AddObserved(name, getter);
        else return AddProperty(name, getter, nullptr);
    }
    template <class Getter, class Setter>
    TypeBuilder& Property(std::string_view name, Getter getter, Setter setter) {
        return AddProperty(name, getter, setter);
    }

    /// For authored listeners, and for downloaded flows and NPC behaviour. Flows find its parameters by their names.
    template <class Function>
    TypeBuilder& Method(std::string_view name, Function method, std::vector<std::string_view> parameterNames = {}) {
        return AddMethod(name, method, std::move(parameterNames), true);
    }
    /// For authored listeners alone: what can reach the learner's account, files or addresses is not for a document
    /// that somebody else has written.
    template <class Function>
    TypeBuilder& ListenerMethod(std::string_view name, Function method) {
        return AddMethod(name, method, {}, false);
    }

    template <class... Interfaces>
    TypeBuilder& Implements() {
        (type.interfaces.push_back(&TypeOf<Interfaces>), ...);
        return *this;
    }
    /// Lower numbers are created and updated earlier.
    TypeBuilder& Order(int executionOrder) {
        type.executionOrder = executionOrder;
        return *this;
    }
    TypeBuilder& AtMostOnePerObject() {
        type.isSingle = true;
        return *this;
    }
    template <class... Components>
    TypeBuilder& Needs() {
        (type.needs.push_back(&TypeOf<Components>), ...);
        return *this;
    }
    /// Documents write the record as its only field alone.
    TypeBuilder& Transparent() {
        type.isTransparent = true;
        return *this;
    }
    /// For plain records, which name no base class otherwise.
    template <class Record>
    TypeBuilder& Extends() {
        static_assert(std::is_base_of_v<Record, T> && !types::isShared<T>);
        const Type& base = TypeOf<Record>();
        size_t start = Offset(static_cast<Record*>(Probe()));
        for (auto field : base.Fields()) {
            field.offset += start;
            type.fields.push_back(field);
        }
        for (auto& finish : base.afterReading)
            type.afterReading.push_back([finish, start](void* record) { finish(static_cast<char*>(record) + start); });
        return *this;
    }
    /// Calls the method when a document was read into the record and all that it holds.
    template <class Owner>
    TypeBuilder& AfterReading(void (Owner::*method)()) {
        type.afterReading.push_back([method](void* record) {
            if constexpr (types::isShared<T>) (static_cast<T*>(static_cast<Shared*>(record))->*method)();
            else (static_cast<T*>(record)->*method)();
        });
        return *this;
    }
    /// JSON documents name the class of an object under this key: this one or one derived from it, which `Types` must
    /// know.
    TypeBuilder& SubtypeKey(std::string_view key) {
        type.subtypeKey = key;
        return *this;
    }
    /// What documents call the class, where log lines know it by its own name.
    TypeBuilder& SubtypeName(std::string_view name) {
        type.subtypeName = name;
        return *this;
    }
    /// Where log lines and documents know the class by another name than the source does.
    TypeBuilder& Named(std::string name) {
        type.name = type.fullName = std::move(name);
        return *this;
    }

private:
    template <class Member, class Owner>
    TypeBuilder& AddField(std::string_view name, Member Owner::* member, bool isStored) {
        type.AddField(name, Offset(&(Probe()->*member)), &TypeOf<Member>, isStored);
        return *this;
    }

    // Any aligned address does: nothing is read from it.
    static T* Probe() { return reinterpret_cast<T*>(uintptr_t{1} << 20); }
    static size_t Offset(void* part) {
        char* start;
        if constexpr (types::isShared<T>) start = reinterpret_cast<char*>(static_cast<Shared*>(Probe()));
        else start = reinterpret_cast<char*>(Probe());
        return static_cast<char*>(part) - start;
    }

    /// An observable value, which has the getter and the setter itself. It is stored as a field, too.
    template <class Member, class Owner>
    TypeBuilder& AddObserved(std::string_view name, Member Owner::* member) {
        using Content = std::remove_cvref_t<decltype(std::declval<Member&>().Value())>;
        merivo::Property property;
        property.name = name;
        property.type = &TypeOf<Content>;
        property.offset = Offset(&(Probe()->*member));
        property.get = [member](Shared& object) { return Value((types::Instance<T>(object).*member).Value()); };
        property.set = [member](Shared& object, const Value& value) {
            T& instance = types::Instance<T>(object);
            (instance.*member).Set(&instance, value.Get<Content>());
        };
        type.AddProperty(property);
        return AddField(name, member, true);
    }

    template <class Getter, class Setter>
    TypeBuilder& AddProperty(std::string_view name, Getter getter, Setter setter) {
        merivo::Property property;
        property.name = name;
        if constexpr (!std::is_null_pointer_v<Getter>) {
            using Traits = types::MemberTraits<Getter>;
            property.type = &TypeOf<std::remove_cvref_t<typename Traits::ResultType>>;
            property.get = [getter](Shared& object) { return Value((types::Instance<T>(object).*getter)()); };
        }
        if constexpr (!std::is_null_pointer_v<Setter>) {
            using Parameter = std::tuple_element_t<0, typename types::MemberTraits<Setter>::ParameterTypes>;
            property.type = &TypeOf<Parameter>;
            property.set = [setter](Shared& object, const Value& value) {
                (types::Instance<T>(object).*setter)(value.Get<Parameter>());
            };
        }
        type.AddProperty(property);
        return *this;
    }

    template <class Function>
    TypeBuilder& AddMethod(std::string_view name, Function function, std::vector<std::string_view> parameterNames,
                           bool isForDocuments) {
        using Traits = types::MemberTraits<Function>;
        merivo::Method method;
        method.name = name;
        method.parameterNames = std::move(parameterNames);
        method.isForDocuments = isForDocuments;
        method.result = &TypeOf<std::remove_cvref_t<typename Traits::ResultType>>;
        [&]<class... P>(std::tuple<P...>*) {
            method.parameters = {&TypeOf<P>...};
            method.call = [function](Shared& object, std::span<const Value> arguments) {
                if (arguments.size() < sizeof...(P)) types::ThrowTooFewArguments();
                return [&]<size_t... i>(std::index_sequence<i...>) -> Value {
                    T& instance = types::Instance<T>(object);
                    if constexpr (std::is_void_v<typename Traits::ResultType>) {
                        (instance.*function)(arguments[i].template Get<P>()...);
                        return {};
                    } else return Value((instance.*function)(arguments[i].template Get<P>()...));
                }(std::index_sequence_for<P...>());
            };
        }(static_cast<typename Traits::ParameterTypes*>(nullptr));
        type.AddMethod(std::move(method));
        return *this;
    }

    Type& type;
};

namespace types {

template <class T>
constexpr TypeFacts FactsOf() {
    TypeFacts facts;
    facts.kind = KindOf<T>();
    facts.name = names::Qualified<T>();

    if constexpr (!std::is_void_v<T> && KindOf<T>() != Kind::Class) {
        facts.size = sizeof(T);
        facts.alignment = alignof(T);
        if constexpr (std::is_default_constructible_v<T>)
            facts.values.construct = [](void* memory) { new (memory) T(); };
        facts.values.destroy = [](void* value) { static_cast<T*>(value)->~T(); };
        if constexpr (std::is_copy_assignable_v<T> && std::is_copy_constructible_v<T> && KindOf<T>() != Kind::Holder) {
            facts.values.assign = [](void* to, const void* from) {
                *static_cast<T*>(to) = *static_cast<const T*>(from);
            };
            facts.values.box = [](const void* value) { return Value(*static_cast<const T*>(value)); };
            facts.values.unbox = [](void* to, const Value& from) { *static_cast<T*>(to) = from.Get<T>(); };
        }
    }

    if constexpr (std::is_enum_v<T>) {
        facts.members = []() -> std::span<const EnumMember> {
            static constexpr auto all = names::Enumerators<T>();
            return all;
        };
    } else if constexpr (isMadeFrom<T, Ref>) {
        using Target = std::remove_reference_t<decltype(*std::declval<T>())>;
        facts.arguments = [] { return std::vector<TypeGetter>{&TypeOf<Target>}; };
        facts.reference.get = [](const void* reference) -> Shared* {
            auto* object = static_cast<const T*>(reference)->Get();
            return object ? &object->SharedPart() : nullptr;
        };
        facts.reference.set = [](void* reference, Shared* object) {
            auto* target = dynamic_cast<Target*>(object);
            if (object && !target) return false;
            *static_cast<T*>(reference) = target;
            return true;
        };
    } else if constexpr (TextMap<T>) {
        using Mapped = std::remove_reference_t<decltype(std::declval<T&>().begin()->second)>;
        facts.arguments = [] { return std::vector<TypeGetter>{&TypeOf<Mapped>}; };
        facts.map = {[](void* map, const std::function<void(const std::string&, void*)>& visit) {
                         for (auto& [key, value] : *static_cast<T*>(map)) visit(key, &value);
                     },
                     [](void* map, std::string key) -> void* {
                         if constexpr (isPairs<T>)
                             return &static_cast<T*>(map)->emplace_back(std::move(key), Mapped()).second;
                         else return &(*static_cast<T*>(map))[std::move(key)];
                     },
                     [](void* map) { static_cast<T*>(map)->clear(); }};
    } else if constexpr (isMadeFrom<T, std::vector>) {
        using Item = typename T::value_type;
        static_assert(!std::is_same_v<Item, bool>, "std::vector<bool> has no items to point at: use another type.");
        facts.arguments = [] { return std::vector<TypeGetter>{&TypeOf<Item>}; };
        facts.list = {[](const void* list) { return static_cast<const T*>(list)->size(); },
                      [](void* list, size_t index) -> void* { return &(*static_cast<T*>(list))[index]; },
                      [](void* list) -> void* { return &static_cast<T*>(list)->emplace_back(); },
                      [](void* list) { static_cast<T*>(list)->pop_back(); },
                      [](void* list) { static_cast<T*>(list)->clear(); }};
    } else if constexpr (isMadeFrom<T, std::optional>) {
        facts.arguments = [] { return std::vector<TypeGetter>{&TypeOf<typename T::value_type>}; };
        facts.list = {[](const void* list) { return size_t{static_cast<const T*>(list)->has_value()}; },
                      [](void* list, size_t) -> void* { return &**static_cast<T*>(list); },
                      [](void* list) -> void* { return &static_cast<T*>(list)->emplace(); },
                      [](void* list) { static_cast<T*>(list)->reset(); },
                      [](void* list) { static_cast<T*>(list)->reset(); }};
    } else if constexpr (Holder<T>) {
        facts.holder.clear = [](void* holder) { static_cast<T*>(holder)->DropReferences(); };
        if constexpr (WithAuthoredListeners<T>) {
            facts.holder.authored = [](void* holder) { return &static_cast<T*>(holder)->Authored(); };
            if constexpr (TemplateArguments<T>::isTemplate) facts.arguments = &TemplateArguments<T>::Get;
        }
    } else if constexpr (isShared<T>) {
        static_assert(Named<T> || std::is_abstract_v<T>, "A class that others look up begins with TYPE(Class, Base).");
        if constexpr (TemplateArguments<T>::isTemplate) facts.arguments = &TemplateArguments<T>::Get;
        if constexpr (requires { typename T::BaseClass; }) facts.base = &TypeOf<typename T::BaseClass>;
        else if constexpr (!std::is_same_v<T, Shared>) facts.base = &TypeOf<Shared>;
        if constexpr (std::is_default_constructible_v<T> && !std::is_abstract_v<T>)
            facts.create = []() -> Ref<Shared> { return New<T>(); };
    }
    if constexpr (TypeBuilder<T>::IsDescribed()) facts.describe = &TypeBuilder<T>::Build;
    return facts;
}

}

template <class T>
const Type& TypeOf() {
    using Plain = std::remove_cvref_t<T>;
    if constexpr (!std::is_same_v<T, Plain>) {
        return TypeOf<Plain>();
    } else {
        static constexpr TypeFacts facts = types::FactsOf<T>();
        static const Type& known = *new Type(facts);
        return known;
    }
}

}
