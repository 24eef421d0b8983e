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
    Types::Add<Button>();
    Types::Add<Canvas>();
    Types::Add<CanvasGroup>();
    Types::Add<CanvasScaler>();
    Types::Add<ClickRelay>();
    Types::Add<ColumnLayout>();
    Types::Add<CornerImage>();
    Types::Add<DropDown>();
    Types::Add<EventSystem>();
    Types::Add<FitAspectRatio>();
    Types::Add<FitToContent>();
    Types::Add<FlowLayout>();
    Types::Add<GridLayout>();
    Types::Add<Image>();
    Types::Add<InputField>();
    Types::Add<InputModule>();
    Types::Add<KeyCarrier>();
    Types::Add<KeyFocus>();
    Types::Add<KeysOnDemand>();
    Types::Add<LayoutElement>();
    Types::Add<MainControl>();
    Types::Add<Mask>();
    Types::Add<Outline>();
    Types::Add<Particles>();
    Types::Add<Polyline>();
    Types::Add<RawImage>();
    Types::Add<ReadingOrder>();
    Types::Add<RichTextUi>();
    Types::Add<RippleButton>();
    Types::Add<RowLayout>();
    Types::Add<ScrollBar>();
    Types::Add<ScrollView>();
    Types::Add<Shadow>();
    Types::Add<Slider>();
    Types::Add<TakesKeys>();
    Types::Add<Text>();
    Types::Add<Toggle>();
    Types::Add<Touchable>();
    Types::Add<UiRect>();
}

}
