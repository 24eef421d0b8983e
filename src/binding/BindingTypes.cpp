#include "binding/BindingTypes.h"

#include "binding/CommandBinding.h"
#include "binding/PropertyBinder.h"
#include "binding/ValueAnimators.h"

namespace merivo {

void AddBindingTypes() {
    Types::Add<PropertyBinder, StringChangeEventSwitchCaseHandler, NumericPropertyValueAnimator, ColorValueAnimator>();
    Types::Add<CommandBinding, CommandReference, SubmitToCommand, TweenPresetAsset>();
}

}
