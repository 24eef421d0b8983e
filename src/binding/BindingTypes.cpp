/*
 * Hands the types of the bindings to `Types::Add` in two groups: animators, commands, binders and
 * the like first, then loggers, timers, storyboards and other helpers. A new type has to join one
 * of these lists to be registered by this call.
 */
#include "binding/BindingTypes.h"

#include "binding/CommandBinding.h"
#include "binding/PropertyBinder.h"
#include "binding/ValueAnimators.h"
#include "binding/scene/EngineEventLoggerHelper.h"
#include "binding/scene/ObservableTimer.h"
#include "binding/scene/PlatformDependent.h"
#include "binding/scene/PromiseTimers.h"
#include "binding/scene/RichTextLinkHelper.h"
#include "binding/scene/Storyboard.h"
#include "binding/scene/TimeController.h"

namespace merivo {

void AddBindingTypes() {
    Types::Add<ColorValueAnimator, CommandBinding, CommandReference, NumericPropertyValueAnimator, PropertyBinder,
               StringChangeEventSwitchCaseHandler, SubmitToCommand, TweenPresetAsset>();
    Types::Add<EngineEventLoggerHelper, HighlanderDebug, ObservableTimer, PlatformDependent, PromiseTimers,
               RichTextLinkHelper, Storyboard, TimeController>();
}

}
