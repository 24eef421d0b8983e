/*
 * Sends each incoming value to one of eleven typed handlers. A valid conversion target, once set,
 * decides the handler; otherwise MapChange takes the type of the value at hand, derives the target
 * from it and resets the other handlers, so later values go straight through. The incoming type is
 * held as a name and turned back into a type whenever it is needed, which is why storing and
 * finding must use the same naming rule.
 */
#include "binding/ValueChangeEventMapper.h"

#include "engine/log/Console.h"

namespace merivo {

void ValueChangeEventMapper::Describe(TypeBuilder<ValueChangeEventMapper>& type) {
    type.Field("incomingTypeAssemblyQualifiedName", &ValueChangeEventMapper::incomingTypeAssemblyQualifiedName)
        .Field("conversionTarget", &ValueChangeEventMapper::conversionTarget)
        .Field("bindingMode", &ValueChangeEventMapper::bindingMode)
        .Field("stringChangeEventHandler", &ValueChangeEventMapper::stringChangeEventHandler)
        .Field("booleanChangeEventHandler", &ValueChangeEventMapper::booleanChangeEventHandler)
        .Field("integerChangeEventHandler", &ValueChangeEventMapper::integerChangeEventHandler)
        .Field("singleChangeEventHandler", &ValueChangeEventMapper::singleChangeEventHandler)
        .Field("colorChangeEventHandler", &ValueChangeEventMapper::colorChangeEventHandler)
        .Field("textureChangeEventHandler", &ValueChangeEventMapper::textureChangeEventHandler)
        .Field("spriteChangeEventHandler", &ValueChangeEventMapper::spriteChangeEventHandler)
        .Field("vector3ChangeEventHandler", &ValueChangeEventMapper::vector3ChangeEventHandler)
        .Field("vector2ChangeEventHandler", &ValueChangeEventMapper::vector2ChangeEventHandler)
        .Field("customChangeEventHandler", &ValueChangeEventMapper::customChangeEventHandler)
        .Field("objectChangeEventHandler", &ValueChangeEventMapper::objectChangeEventHandler)
        .Field("lockConversionTarget", &ValueChangeEventMapper::lockConversionTarget);
}

// Searches take the first match, so this order also settles which handler wins. The pointers lead
// into this mapper and are valid only as long as it is.
std::array<TypedChangeEventHandlerBase*, 11> ValueChangeEventMapper::TypedPropertyChangedEventHandlers() {
    return {&stringChangeEventHandler, &booleanChangeEventHandler, &integerChangeEventHandler,
            &singleChangeEventHandler, &colorChangeEventHandler,   &textureChangeEventHandler,
            &spriteChangeEventHandler, &vector3ChangeEventHandler, &vector2ChangeEventHandler,
            &customChangeEventHandler, &objectChangeEventHandler};
}

// The type that comes in

/// Namespaces tell classes of one name apart.
static std::string StoredName(const Type& type) {
    const Type& plain = type.Referred();
    // Only classes, enums and records without type arguments are stored under their full name.
    // Everything else, such as a number or a generic type, gets its readable name, and that is
    // made from the type itself, not from the one it refers to.
    bool hasOwnName =
        plain.GetKind() == Kind::Class || plain.GetKind() == Kind::Enum || plain.GetKind() == Kind::Record;
    return hasOwnName && plain.Arguments().empty() ? plain.FullName() : ReflectionUtility::GetReadableName(type);
}

/// Those that were stored in this run, whether or not documents know them.
static std::map<std::string, const Type*, std::less<>>& StoredTypes() {
    // Allocated once and never deleted, so that lookups still work while other statics are being
    // destroyed at exit.
    static auto& types = *new std::map<std::string, const Type*, std::less<>>;
    return types;
}

const Type* ValueChangeEventMapper::IncomingType() const {
    const std::string& name = incomingTypeAssemblyQualifiedName;
    if (name.empty()) return nullptr;
    // The name is looked up from the surest source to the widest: types stored in this run, then
    // those with registered conversions, compared under the naming rule of SetIncomingType, and
    // last the general registry.
    if (auto stored = StoredTypes().find(name); stored != StoredTypes().end()) return stored->second;
    for (auto* type : TypedChangeEventHandlerBase::RegisteredConversionTypes())
        if (StoredName(*type) == name) return type;
    return Types::Find(name);
}

void ValueChangeEventMapper::SetIncomingType(const Type& type) {
    incomingTypeAssemblyQualifiedName = StoredName(type);
    // Keeps the address, not a copy, so the type must outlive the map. A later type with the same
    // name replaces the earlier one.
    StoredTypes()[incomingTypeAssemblyQualifiedName] = &type;
}

// The handler for it

TypedChangeEventHandlerBase* ValueChangeEventMapper::GetHandlerForTargetType(const Type* type) {
    if (!type) return nullptr;
    // Types are compared by identity after Referred(), so a reference to a class finds the same
    // handler as the class itself. A type that is given always yields a handler, null never does.
    for (auto* handler : TypedPropertyChangedEventHandlers())
        if (&handler->ConversionTargetType().Referred() == &type->Referred()) return handler;
    return &customChangeEventHandler;
}

TypedChangeEventHandlerBase* ValueChangeEventMapper::GetHandlerForConversionTarget(
    std::optional<ConversionTarget> target) {
    // An empty target equals that of no handler, so the loop finds nothing and the incoming type
    // decides. The result is null only when that type is unknown too.
    for (auto* handler : TypedPropertyChangedEventHandlers())
        if (handler->GetConversionTarget() == target) return handler;
    return GetHandlerForTargetType(IncomingType());
}

ConversionTarget ValueChangeEventMapper::CurrentDefaultConversionTarget() {
    if (auto* handler = GetHandlerForTargetType(IncomingType())) return handler->GetConversionTarget();
    Console::Log("Default");
    return ConversionTarget::Object;
}

// A chosen target need not suit the stored type, so both are looked up separately; if either is
// missing the answer is no.
bool ValueChangeEventMapper::IsIncomingTypeSupportedByCurrentHandler() {
    auto* handler = CurrentTypedChangeEventHandler();
    auto* type = IncomingType();
    return handler && type && handler->SupportsType(*type);
}

std::vector<ConversionTarget> ValueChangeEventMapper::GetCurrentSupportedConversionTargets() {
    std::vector<ConversionTarget> targets;
    const Type* type = IncomingType();
    // Adds one target at most, since the list is no longer empty after the first hit. With no
    // known type this pass adds nothing and the next one lists all eleven.
    for (auto* handler : TypedPropertyChangedEventHandlers())
        if (type && targets.empty() && handler->ConversionTargetType().Accepts(*type))
            targets.push_back(handler->GetConversionTarget());
    for (auto* handler : TypedPropertyChangedEventHandlers())
        if (!type || handler->SupportsType(*type)) targets.push_back(handler->GetConversionTarget());
    return targets;
}

// To the screen

void ValueChangeEventMapper::MapChange(const Value& value, const Type* propertyType, bool isForced,
                                       const Ref<Component>& binder) {
    // Documents can also have a number that is no target, such as -1.
    if (!conversionTarget || !TypeOf<ConversionTarget>().FindMember(static_cast<int64_t>(*conversionTarget))) {
        // The declared type goes before that of the value, and a none value without a declared
        // type counts as text. The order of the three calls matters: the target is derived from
        // the stored name, and the clearing spares only the handler with that target.
        SetIncomingType(propertyType ? *propertyType : value.IsNone() ? TypeOf<std::string>() : value.GetType());
        SetConversionTargetToCurrentIncomingType();
        ClearUnusedPersistentListeners();
    }
    // With a target set beforehand nothing is stored above, so the handler may be given null as
    // the incoming type.
    GetHandlerForConversionTarget(conversionTarget)->HandleChange(value, binder, IncomingType(), isForced);
}

void ValueChangeEventMapper::ShowIn(const Ref<Shared>& target, const Property& property, const std::string& format) {
    auto* handler = GetHandlerForTargetType(&property.type());
    if (handler == &customChangeEventHandler) handler = &objectChangeEventHandler; // as it is
    conversionTarget = handler->GetConversionTarget();
    // Replaces only the authored part of the listeners with a single entry; whatever else the
    // listener object holds stays as it was.
    static_cast<std::vector<AuthoredListener>&>(handler->Listeners()) = {
        {target, std::string(property.name), {}, false}};
    if (format.empty()) return;
    stringChangeEventHandler.formatString = format;
    using Mode = StringChangeEventHandler::ValueTransformationMode;
    // Only a mode that is off is switched on; one that already transforms the text is kept.
    auto& mode = stringChangeEventHandler.valueModification;
    if (mode == Mode::Off) mode = Mode::On;
}

// While no target is set, every handler differs from it and all eleven are reset, so the target
// has to be set first.
void ValueChangeEventMapper::ClearUnusedPersistentListeners() {
    for (auto* handler : TypedPropertyChangedEventHandlers())
        if (handler->GetConversionTarget() != conversionTarget) handler->Reset();
}

}
