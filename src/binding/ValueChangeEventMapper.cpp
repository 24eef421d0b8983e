#include "binding/ValueChangeEventMapper.h"

namespace merivo {

void ValueChangeEventMapper::Describe(TypeBuilder<ValueChangeEventMapper>& type) {
    type.Field("conversionTarget", &ValueChangeEventMapper::conversionTarget)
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
        .Field("objectChangeEventHandler", &ValueChangeEventMapper::objectChangeEventHandler);
}

std::array<TypedChangeEventHandlerBase*, 11> ValueChangeEventMapper::Handlers() {
    return {&stringChangeEventHandler, &booleanChangeEventHandler, &integerChangeEventHandler,
            &singleChangeEventHandler, &colorChangeEventHandler,   &textureChangeEventHandler,
            &spriteChangeEventHandler, &vector3ChangeEventHandler, &vector2ChangeEventHandler,
            &customChangeEventHandler, &objectChangeEventHandler};
}

void ValueChangeEventMapper::MapChange(const Value& value, const Type* propertyType, bool isForced,
                                       const Ref<Component>& binder) {
    const Type& type = propertyType ? *propertyType : value.IsNone() ? TypeOf<std::string>() : value.GetType();
    if (!conversionTarget) {
        conversionTarget = DefaultConversionTarget(type);
        ClearUnusedPersistentListeners();
    }
    for (auto* handler : Handlers())
        if (handler->GetConversionTarget() == *conversionTarget)
            return handler->HandleChange(value, binder, type, isForced);
}

ConversionTarget ValueChangeEventMapper::DefaultConversionTarget(const Type& type) {
    for (auto* handler : Handlers())
        if (&handler->ConversionTargetType().Referred() == &type.Referred()) return handler->GetConversionTarget();
    return ConversionTarget::Custom;
}

void ValueChangeEventMapper::ShowIn(const Ref<Shared>& target, const Property& property, const std::string& format) {
    conversionTarget = DefaultConversionTarget(property.type());
    if (conversionTarget == ConversionTarget::Custom) conversionTarget = ConversionTarget::Object; // as it is
    for (auto* handler : Handlers())
        if (handler->GetConversionTarget() == *conversionTarget)
            static_cast<std::vector<AuthoredListener>&>(handler->Listeners()) = {
                {target, std::string(property.name), {}, false}};
    if (format.empty()) return;
    stringChangeEventHandler.formatString = format;
    auto& mode = stringChangeEventHandler.valueModification;
    if (mode == ValueTransformationMode::Off) mode = ValueTransformationMode::On;
}

std::vector<ConversionTarget> ValueChangeEventMapper::SupportedConversionTargets(const Type* type) {
    std::vector<ConversionTarget> targets;
    for (auto* handler : Handlers())
        if (type && targets.empty() && handler->ConversionTargetType().Accepts(*type))
            targets.push_back(handler->GetConversionTarget());
    for (auto* handler : Handlers())
        if (!type || handler->SupportsType(*type)) targets.push_back(handler->GetConversionTarget());
    return targets;
}

void ValueChangeEventMapper::ClearUnusedPersistentListeners() {
    for (auto* handler : Handlers())
        if (handler->GetConversionTarget() != conversionTarget) handler->Reset();
}

}
