#pragma once

#include <array>

#include "binding/ConversionHandlers.h"

namespace merivo {

enum class BindingMode { OneWay, TwoWay };

/// Decides how the values of a binding are shown: one of its eleven handlers gets them all. Where the author chose
/// none, the type of the first value does.
class ValueChangeEventMapper {
public:
    std::string incomingTypeAssemblyQualifiedName; ///< of the values that come in; empty until one has, or was authored
    std::optional<ConversionTarget> conversionTarget;
    BindingMode bindingMode = BindingMode::OneWay;
    StringChangeEventHandler stringChangeEventHandler;
    BoolChangeEventHandler booleanChangeEventHandler;
    IntChangeEventHandler integerChangeEventHandler;
    FloatChangeEventHandler singleChangeEventHandler;
    ColorChangeEventHandler colorChangeEventHandler;
    TextureChangeEventHandler textureChangeEventHandler;
    SpriteChangeEventHandler spriteChangeEventHandler;
    Vector3ChangeEventHandler vector3ChangeEventHandler;
    Vector2ChangeEventHandler vector2ChangeEventHandler;
    CustomChangeEventHandler customChangeEventHandler;
    ObjectChangeEventHandler objectChangeEventHandler;
    bool lockConversionTarget = false;

    static void Describe(TypeBuilder<ValueChangeEventMapper>& type);

    /// `propertyType` is what the property is declared as.
    void MapChange(const Value& value, const Type* propertyType, bool isForced, const Ref<Component>& binder);

    /// From now on the property of this object shows the values; `format` is for texts, "{0} points".
    void ShowIn(const Ref<Shared>& target, const Property& property, const std::string& format);

    /// None while there is no name, or one that nobody has.
    const Type* IncomingType() const;
    void SetIncomingType(const Type& type);
    /// The one that fits the incoming type best.
    ConversionTarget CurrentDefaultConversionTarget();
    void SetConversionTargetToCurrentIncomingType() { conversionTarget = CurrentDefaultConversionTarget(); }
    /// For those who choose: the best one first, then all that make sense, in the order in which handlers are asked.
    std::vector<ConversionTarget> GetCurrentSupportedConversionTargets();

    /// In the order in which they are asked.
    std::array<TypedChangeEventHandlerBase*, 11> TypedPropertyChangedEventHandlers();
    /// None while nothing is chosen and nothing has come in.
    TypedChangeEventHandlerBase* CurrentTypedChangeEventHandler() {
        return GetHandlerForConversionTarget(conversionTarget);
    }
    bool IsIncomingTypeSupportedByCurrentHandler();
    TypedChangeEventHandlerBase* GetHandlerForConversionTarget(std::optional<ConversionTarget> target);
    /// The custom one takes what no other does.
    TypedChangeEventHandlerBase* GetHandlerForTargetType(const Type* type);

    /// Takes the run-time listeners, and the sprites, from the handlers that are not in use.
    void ClearUnusedPersistentListeners();
};

}
