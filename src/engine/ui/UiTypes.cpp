#include "engine/ui/UiTypes.h"

#include "engine/input/ClickRelay.h"
#include "engine/input/InputModule.h"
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

namespace merivo {

void AddUiTypes() {
    Types::Add<Button, RippleButton, Toggle, Slider, ScrollView, ScrollBar, InputField, DropDown>();
    Types::Add<EventSystem, InputModule, ClickRelay>();
    Types::Add<UiRect, Canvas, CanvasScaler, CanvasGroup, Mask>();
    Types::Add<Image, RawImage, CornerImage, Text, RichTextUi, Polyline, Particles, Shadow, Outline>();
    Types::Add<RowLayout, ColumnLayout, GridLayout, FlowLayout, LayoutElement, FitToContent, FitAspectRatio>();
}

}
