/*
 * Hands the engine's input, particle and interface types to the type registry in one function. It
 * runs three registrations and keeps no state of its own. A type in these lists needs its
 * declaration from one of the includes above, and several headers declare more than the type they
 * are named after.
 */
#include "engine/ui/UiTypes.h"

#include "engine/input/ClickRelay.h"
#include "engine/input/InputModule.h"
#include "engine/input/KeyCarrier.h"
#include "engine/input/KeyFocus.h"
#include "engine/input/KeysOnDemand.h"
#include "engine/input/MainControl.h"
#include "engine/input/ReadingOrder.h"
#include "engine/input/TakesKeys.h"
#include "engine/particles/Particles.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CornerImage.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/FitAspectRatio.h"
#include "engine/ui/FitToContent.h"
#include "engine/ui/FlowLayout.h"
#include "engine/ui/GridLayout.h"
#include "engine/ui/InputField.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/LineLayout.h"
#include "engine/ui/Mask.h"
#include "engine/ui/MeshEffect.h"
#include "engine/ui/Polyline.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/RichTextUi.h"
#include "engine/ui/RippleButton.h"
#include "engine/ui/ScrollBar.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/Touchable.h"

namespace merivo {

void AddUiTypes() {
    // What takes clicks and keys is registered apart from what is drawn or laid out.
    Types::Add<ClickRelay, EventSystem, InputModule, KeyCarrier, KeyFocus, KeysOnDemand, MainControl, ReadingOrder,
               TakesKeys>();
    Types::Add<Particles>();
    // The lists run in alphabetical order, which makes a missing type easy to spot.
    Types::Add<Button, Canvas, CanvasGroup, CanvasScaler, ColumnLayout, CornerImage, DropDown, FitAspectRatio,
               FitToContent, FlowLayout, GridLayout, Image, InputField, LayoutElement, Mask, Outline, Polyline,
               RawImage, RichTextUi, RippleButton, RowLayout, ScrollBar, ScrollView, Shadow, Slider, Text, Toggle,
               Touchable, UiRect>();
}

}
