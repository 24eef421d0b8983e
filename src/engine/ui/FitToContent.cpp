#include "engine/ui/FitToContent.h"

namespace merivo {

void FitToContent::Describe(TypeBuilder<FitToContent>& type) {
    type.Field("width", &FitToContent::fitsWidth).Field("height", &FitToContent::fitsHeight);
}

void FitToContent::Fit(Axis axis) {
    float size = Rect().layout.wanted[axis].preferred;
    if (Fits(axis) && size >= 0) Rect().SetSize(axis, size);
}

}
