/*
 * Gives a layout the height of the scroll view's content, at most `most`. For widths or without
 * content it answers -1, which is below `least` and so passes through `MinSize`.
 */
#include "gui/scrolling/ContentHeight.h"

#include "engine/ui/ScrollView.h"

namespace merivo {

void ContentHeight::Describe(TypeBuilder<ContentHeight>& type) {
    type.Needs<ScrollView>().Field("least", &ContentHeight::least).Field("most", &ContentHeight::most);
}

float ContentHeight::PreferredSize(Axis axis) const {
    auto view = axis == Axis::Vertical ? GetComponent<ScrollView>() : nullptr;
    return view && view->Content() ? std::min(Layout::PreferredSize(*view->Content(), axis), most) : -1;
}

float ContentHeight::MinSize(Axis axis) const { return std::min(PreferredSize(axis), least); }

}
