#include "minigames/framework/landscape/PreferedSizeByAspectRatio.h"

#include <set>

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"

namespace merivo {

void PreferedSizeByAspectRatio::Describe(TypeBuilder<PreferedSizeByAspectRatio>& type) {
    type.Implements<ILayoutElement>()
        .Needs<UiRect>()
        .Field("aspectRatio", &PreferedSizeByAspectRatio::aspectRatio)
        .Field("layoutMode", &PreferedSizeByAspectRatio::layoutMode)
        .Property("AspectRatio", &PreferedSizeByAspectRatio::AspectRatio, &PreferedSizeByAspectRatio::SetAspectRatio);
}

void PreferedSizeByAspectRatio::SetAspectRatio(float value) {
    if (std::abs(value - aspectRatio) <= 0.01f) return;
    aspectRatio = value;
    if (IsActiveAndEnabled()) Layout::MarkForRebuild(*Host().Rect());
}

void PreferedSizeByAspectRatio::CalculateSize(Axis axis) {
    static PerRun<std::set<Axis>> reported; // else it would come with every layout
    if (reported->insert(axis).second)
        Console::Log(axis == Axis::Horizontal ? "CalculateLayoutInputHorizontal" : "CalculateLayoutInputVertical");
    Measure();
}

void PreferedSizeByAspectRatio::Measure() {
    auto* parent = Host().Parent() ? Host().Parent()->Rect() : nullptr;
    const Vector2 size = parent ? parent->Size() : Vector2();
    if (layoutMode == LayoutMode::HeightControlsWidth) preferredSize = {size.y * aspectRatio, size.y};
    else preferredSize = {size.x, aspectRatio > 0 ? size.x / aspectRatio : 0};
}

}
