#include "binding/TypedChangeEventHandler.h"

#include "foundation/logging/Log.h"

namespace merivo {

bool TypedChangeEventHandlerBase::IsConvertible(const Type& type) {
    Kind kind = type.GetKind();
    return (kind >= Kind::Bool && kind <= Kind::Text) || kind == Kind::Enum;
}

ValueEventPlugin* TypedChangeEventHandlerBase::UsablePlugin(const Ref<ValueEventPlugin>& plugin, const Type& target,
                                                            const Type& incomingType, const Ref<Component>& binder) {
    if (plugin == nullptr) {
        Console::Warning("Mode is OnWithPluginbut no modifier assigned", binder);
        return nullptr;
    }
    if (!plugin) return nullptr;
    if (!plugin->IsTypeSupported(target) && !plugin->IsTypeSupported(incomingType)) {
        Console::Error(plugin->GetType().Name() + " does not support " + Log::Source(target).TypeName(), plugin);
        return nullptr;
    }
    return plugin->IsEnabled() ? plugin.Get() : nullptr;
}

void TypedChangeEventHandlerBase::LogUnknownMode(ValueTransformationMode mode, const Ref<Component>& binder) {
    Console::Error("Unhandled ValueTransformationMode value " + std::to_string(static_cast<int>(mode)), binder);
}

}
