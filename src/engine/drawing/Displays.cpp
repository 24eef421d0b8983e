/*
 * Holds the number of displays and the orientation in one PerRun state, from one upright display
 * on. The setters only store: no real display is asked or turned here.
 */
#include "engine/drawing/Displays.h"

#include "engine/core/PerRun.h"

namespace merivo {

namespace {

struct DisplayState {
    int count = 1;
    ScreenOrientation orientation = ScreenOrientation::Portrait;
};
PerRun<DisplayState> displays;

}

int Displays::Count() { return displays->count; }
void Displays::SetCount(int value) { displays->count = value; }
ScreenOrientation Displays::Orientation() { return displays->orientation; }
void Displays::SetOrientation(ScreenOrientation value) { displays->orientation = value; }

}
