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
    Types::Add<ColorValueAnimator>();
    Types::Add<CommandBinding>();
    Types::Add<CommandReference>();
    Types::Add<EngineEventLoggerHelper>();
    Types::Add<HighlanderDebug>();
    Types::Add<NumericPropertyValueAnimator>();
    Types::Add<ObservableTimer>();
    Types::Add<PlatformDependent>();
    Types::Add<PromiseTimers>();
    Types::Add<PropertyBinder>();
    Types::Add<RichTextLinkHelper>();
    Types::Add<Storyboard>();
    Types::Add<StringChangeEventSwitchCaseHandler>();
    Types::Add<SubmitToCommand>();
    Types::Add<TimeController>();
    Types::Add<TweenPresetAsset>();
}

}
