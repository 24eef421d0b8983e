#include "binding/BindingTypes.h"

#include "binding/CommandBinding.h"
#include "binding/EngineEventLoggerHelper.h"
#include "binding/PlatformDependent.h"
#include "binding/PropertyBinder.h"
#include "binding/RichTextLinkHelper.h"
#include "binding/ValueAnimators.h"
#include "binding/scene/ObservableTimer.h"
#include "binding/scene/PromiseTimers.h"
#include "binding/scene/Storyboard.h"
#include "binding/scene/TimeController.h"

namespace merivo {

void AddBindingTypes() {
    Types::Add<PropertyBinder, StringChangeEventSwitchCaseHandler, NumericPropertyValueAnimator, ColorValueAnimator>();
    Types::Add<CommandBinding, CommandReference, SubmitToCommand, TweenPresetAsset>();
    Types::Add<EngineEventLoggerHelper, PlatformDependent, RichTextLinkHelper>();
    Types::Add<HighlanderDebug, ObservableTimer, PromiseTimers, Storyboard, TimeController>();
}

}
