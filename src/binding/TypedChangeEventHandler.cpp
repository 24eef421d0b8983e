#include "binding/TypedChangeEventHandler.h"

#include "foundation/logging/Log.h"

namespace merivo {

static std::vector<const Type*>& RegisteredTypes() {
    static auto& types = *new std::vector<const Type*>;
    return types;
}

const std::vector<const Type*>& TypedChangeEventHandlerBase::RegisteredConversionTypes() { return RegisteredTypes(); }

void TypedChangeEventHandlerBase::RegisterConversionTargetType(const Type& type) {
    auto& types = RegisteredTypes();
    if (std::ranges::find(types, &type) == types.end()) types.push_back(&type);
    else Console::Error("Error: Converter for type " + Log::Source(type).TypeName() + " already defined.");
}

bool TypedChangeEventHandlerBase::IsConvertible(const Type& type) {
    Kind kind = type.GetKind();
    return (kind >= Kind::Bool && kind <= Kind::Text) || kind == Kind::Enum;
}

void TypedChangeEventHandlerBase::ThrowNotSupported(const Value& value, const Type& target) {
    throw ValueConversionNotSupportedException(
        "Cannot convert from " + ReflectionUtility::GetReadableName(value.GetType()) + " to " + target.Name());
}

IValueEventPlugin* TypedChangeEventHandlerBase::UsablePlugin(const Ref<ValueEventPlugin>& plugin, const Type& target,
                                                             const Type* incomingType, const Ref<Component>& binder) {
    if (plugin == nullptr) {
        Console::Warning("Mode is OnWithPluginbut no modifier assigned", binder);
        return nullptr;
    }
    if (!plugin) return nullptr;
    if (!plugin->IsTypeSupported(target) && !(incomingType && plugin->IsTypeSupported(*incomingType))) {
        Console::Error(plugin->GetType().Name() + " does not support " + Log::Source(target).TypeName(), plugin);
        return nullptr;
    }
    return plugin->IsEnabled() ? plugin.Get() : nullptr;
}

void TypedChangeEventHandlerBase::LogUnknownMode(ValueTransformationMode mode, const Ref<Component>& binder) {
    Console::Error("Unhandled ValueTransformationMode value " + std::to_string(static_cast<int>(mode)), binder);
}

}
