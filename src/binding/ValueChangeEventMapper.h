#pragma once

#include <array>

#include "binding/ConversionHandlers.h"

namespace merivo {

/// Decides how the values of a binding are shown: one of its eleven handlers gets them all. Where the author chose
/// none, the type of the first value does.
class ValueChangeEventMapper {
public:
    std::optional<ConversionTarget> conversionTarget;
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

    static void Describe(TypeBuilder<ValueChangeEventMapper>& type);

    /// `propertyType` is what the property is declared as.
    void MapChange(const Value& value, const Type* propertyType, bool isForced, const Ref<Component>& binder);

    /// From now on the property of this object shows the values; `format` is for texts, "{0} points".
    void ShowIn(const Ref<Shared>& target, const Property& property, const std::string& format);

    /// Values of other types go to `Custom`.
    ConversionTarget DefaultConversionTarget(const Type& type);
    /// For those who choose: the best one first, then all that make sense, in the order in which handlers are asked.
    std::vector<ConversionTarget> SupportedConversionTargets(const Type* type);
    /// Takes the run-time listeners, and the sprites, from the handlers that are not in use.
    void ClearUnusedPersistentListeners();

private:
    std::array<TypedChangeEventHandlerBase*, 11> Handlers();
};

}
