#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Ref.h"
#include "engine/types/Names.h"

namespace merivo {

class Value;
class Type;

/// The one description of a type. Made on first use, never gone.
template <class T>
const Type& TypeOf();

using TypeGetter = const Type& (*)();

enum class Kind : uint8_t {
    None,
    Bool,
    Byte,
    Int32,
    Int64,
    Float,
    Double,
    Text,
    Color,
    Vector2,
    Vector3,
    Time,
    Enum,
    Record,    ///< a value made of fields
    Class,     ///< what `Ref` refers to
    Reference, ///< `Ref<T>`; argument 0 is T
    List,      ///< argument 0 is the type of its items
    Optional,  ///< a list of at most one
    Map,       ///< by text; argument 0 is the type of its values
    Holder,    ///< listeners, actions, promises: what keeps others alive, and has no data of its own
    Any,       ///< a `Value`
    Opaque,    ///< anything else: copied, never read or written
};

/// How to handle the memory of a value without knowing its type.
struct ValueOperations {
    void (*construct)(void* memory) = nullptr;
    void (*destroy)(void* value) = nullptr;
    void (*assign)(void* to, const void* from) = nullptr;
    Value (*box)(const void* value) = nullptr;
    void (*unbox)(void* to, const Value& from) = nullptr; ///< throws when it holds another type
};

struct ListOperations {
    size_t (*size)(const void* list) = nullptr;
    void* (*at)(void* list, size_t index) = nullptr;
    void* (*append)(void* list) = nullptr;
    void (*removeLast)(void* list) = nullptr;
    void (*clear)(void* list) = nullptr;
};

struct MapOperations {
    void (*each)(void* map, const std::function<void(const std::string& key, void* value)>& visit) = nullptr;
    void* (*insert)(void* map, std::string key) = nullptr;
    void (*clear)(void* map) = nullptr;
};

struct ReferenceOperations {
    Shared* (*get)(const void* reference) = nullptr;
    bool (*set)(void* reference, Shared* object) = nullptr; ///< false when it is of another class
};

/// Where an event keeps the listeners that came with its scene or template.
class AuthoredListeners;
struct HolderOperations {
    void (*clear)(void* holder) = nullptr;
    /// None for holders that are no events. Their arguments are those of the event.
    AuthoredListeners* (*authored)(void* holder) = nullptr;
};

/// What JSON documents write for an enumeration.
enum class EnumForm : uint8_t { Number, Word, Name };

struct Field {
    std::string_view name;
    size_t offset = 0; ///< from the start of the record, or of the object's `Shared` part
    TypeGetter type = nullptr;
    bool isStored = true;     ///< else only named so that its references can be dropped
    std::string_view key;     ///< the name in JSON and XML documents, where it is another one
    std::string_view itemKey; ///< the name of a list's items in XML documents
    bool isRequired = false, isNeverNull = false;
    EnumForm enumForm = EnumForm::Number; // all three in JSON documents
    bool isAttribute = false, isUnwrapped = false, isNamedByClass = false, skipsBadItems = false; // in XML documents

    void* In(void* owner) const { return static_cast<char*>(owner) + offset; }
    const void* In(const void* owner) const { return static_cast<const char*>(owner) + offset; }
    std::string_view Key() const { return key.empty() ? name : key; }
};

/// A function that holds no more than a pointer to a member. Thousands of these are described, and a std::function each
/// would cost a good part of every build.
template <class Signature>
class MemberCall;
template <class Result, class... Arguments>
class MemberCall<Result(Arguments...)> {
public:
    MemberCall() = default;
    template <class Function>
        requires(!std::is_same_v<Function, MemberCall>)
    MemberCall(const Function& function)
        : call([](const std::byte* memory, Arguments... arguments) -> Result {
              return (*reinterpret_cast<const Function*>(memory))(static_cast<Arguments>(arguments)...);
          }) {
        static_assert(sizeof function <= sizeof memory && std::is_trivially_copyable_v<Function>);
        new (memory) Function(function);
    }
    explicit operator bool() const { return call; }
    Result operator()(Arguments... arguments) const { return call(memory, static_cast<Arguments>(arguments)...); }

private:
    Result (*call)(const std::byte* memory, Arguments... arguments) = nullptr;
    alignas(void*) std::byte memory[2 * sizeof(void*)]{};
};

struct Property {
    static constexpr size_t Nowhere = SIZE_MAX;

    std::string_view name;
    TypeGetter type = nullptr;
    size_t offset = Nowhere;                     ///< of the member that has the value, when one was named
    MemberCall<Value(Shared&)> get;              ///< none when it can only be written
    MemberCall<void(Shared&, const Value&)> set; ///< none when it can only be read
};

struct Method {
    std::string_view name;
    std::vector<TypeGetter> parameters;
    std::vector<std::string_view> parameterNames;
    TypeGetter result = nullptr;
    bool isForDocuments = false; ///< downloaded flows and behaviours may call it
    MemberCall<Value(Shared&, std::span<const Value>)> call;
};

/// What the compiler knows of a type.
struct TypeFacts {
    Kind kind = Kind::Opaque;
    std::string_view name;
    size_t size = 0, alignment = 0;
    ValueOperations values;
    ListOperations list;
    MapOperations map;
    ReferenceOperations reference;
    HolderOperations holder;
    TypeGetter base = nullptr;
    Ref<Shared> (*create)() = nullptr;
    std::vector<TypeGetter> (*arguments)() = nullptr;
    std::span<const EnumMember> (*members)() = nullptr;
    void (*describe)(Type& type) = nullptr;
};

class Type {
public:
    const std::string& Name() const { return name; }         ///< "ScoreBar"
    const std::string& FullName() const { return fullName; } ///< "minigames.ScoreBar"
    Kind GetKind() const { return kind; }
    size_t Size() const { return size; }
    size_t Alignment() const { return alignment; }

    const Type* Base() const { return base; }
    const std::vector<TypeGetter>& Arguments() const { return arguments; }
    const Type& Argument(size_t index) const { return arguments.at(index)(); }
    /// The class that a reference refers to; all others as they are.
    const Type& Referred() const { return kind == Kind::Reference ? Argument(0) : *this; }
    /// The same type, one derived from it, or one that implements it.
    bool IsA(const Type& other) const;
    /// How many steps up the chain of base classes `ancestor` stands; -1 when it doesn't.
    int DistanceTo(const Type& ancestor) const;
    /// Whether a variable of this type can hold what a value of the other one is. Numbers don't become other numbers.
    bool Accepts(const Type& given) const;

    /// A new object of this class; none for interfaces, abstract classes and values.
    Ref<Shared> Create() const { return create ? create() : nullptr; }
    bool CanCreate() const { return create != nullptr; }

    /// Those of base classes first.
    const std::vector<Field>& Fields() const { return fields; }
    const std::vector<Property>& Properties() const { return properties; }
    const std::vector<Method>& Methods() const { return methods; }
    const Field* FindField(std::string_view name) const;
    const Property* FindProperty(std::string_view name) const;
    /// The property whose value this member of the object has.
    const Property* FindProperty(const Shared& object, const void* member) const;
    /// Methods of one name are told apart by the number of their parameters; -1 takes the first.
    const Method* FindMethod(std::string_view name, int parameterCount = -1) const;
    const std::vector<EnumMember>& Members() const { return members; }
    const EnumMember* FindMember(std::string_view name) const;
    const EnumMember* FindMember(int64_t value) const;

    // What the engine asks of component classes.
    int ExecutionOrder() const { return executionOrder; }
    bool IsSingle() const { return isSingle; }
    const std::vector<TypeGetter>& Needs() const { return needs; }
    /// A record that documents write as its only field alone.
    bool IsTransparent() const { return isTransparent; }
    /// The key under which JSON documents name the derived class that an object is of; empty when they don't.
    std::string_view SubtypeKey() const { return subtypeKey; }
    /// What they write there.
    std::string_view SubtypeName() const { return subtypeName.empty() ? std::string_view(name) : subtypeName; }
    /// Runs what the classes of a record that was just read want to do then, base classes first.
    void FinishReading(void* record) const;

    const ValueOperations& Values() const { return values; }
    const ListOperations& List() const { return list; }
    const MapOperations& Map() const { return map; }
    const ReferenceOperations& Reference() const { return reference; }
    const HolderOperations& Holder() const { return holder; }

    /// Whether a value of this type can lead to objects; plain data is copied without a look inside.
    bool LeadsToObjects() const;

private:
    template <class T>
    friend class TypeBuilder;
    template <class T>
    friend const Type& TypeOf();

    explicit Type(const TypeFacts& facts);
    void SetNames(std::string_view qualified);
    void Inherit(const Type& ancestor);
    // What descriptions add.
    void AddField(std::string_view name, size_t offset, TypeGetter type, bool isStored);
    void AddProperty(const Property& property);
    void AddMethod(Method method);

    std::string name, fullName;
    Kind kind = Kind::Opaque;
    size_t size = 0, alignment = 0;
    const Type* base = nullptr;
    std::vector<TypeGetter> arguments, interfaces, needs;
    Ref<Shared> (*create)() = nullptr;
    std::vector<Field> fields;
    std::vector<Property> properties;
    std::vector<Method> methods;
    std::vector<EnumMember> members;
    int executionOrder = 0;
    bool isSingle = false, isTransparent = false;
    std::string_view subtypeKey, subtypeName;
    std::vector<std::function<void(void* record)>> afterReading;
    mutable int8_t leadsToObjects = -1;
    ValueOperations values;
    ListOperations list;
    MapOperations map;
    ReferenceOperations reference;
    HolderOperations holder;
};

/// The classes that documents may name. Each folder has a function that adds those it contributes.
class Types {
public:
    template <class... T>
    static void Add() {
        (Add(TypeOf<T>()), ...);
    }
    static void Add(const Type& type);
    /// The class of that name among `base` and those derived from it: by short name, or by full name where two
    /// namespaces have the same one. None when nobody added it, and when the short name fits several.
    static const Type* Find(std::string_view name, const Type& base = TypeOf<Shared>());
    /// For messages, after `Find` had none: `is no known Component`, or `can be minigames.Card or dialogue.Card`.
    static std::string WhyNotFound(std::string_view name, const Type& base = TypeOf<Shared>());
    static const std::vector<const Type*>& All();
};

/// Lets go of all that the object's described members refer to; plain data stays.
void DropReferences(Shared& object);

/// Type names as source text writes them: "Dictionary<String,List<int>>", "float", "ScoreBar".
class ReflectionUtility {
public:
    static std::string GetReadableName(const Type& type);
};

}
