/*
 * Sets the reference size and the match of the canvas scaler above it on every update, so that it
 * follows a screen that is turned.
 */
#include "minigames/framework/landscape/WholeOnScreen.h"

#include "engine/drawing/Screen.h"

namespace merivo {

void WholeOnScreen::Fit() {
    auto scaler = Host().FindAbove<CanvasScaler>(Inactive::Include);
    if (!scaler) return;
    // Remembered the first time only, because the scaler's own size is overwritten below.
    if (!wide) wide = scaler->ReferenceSize();
    const Vector2 screen = Screen::Size(), whole = Screen::IsUpright() ? upright : *wide;
    scaler->SetReferenceSize(whole);
    // Compares the proportions without dividing. A screen of 1080 by 2400 against 720 by 1280
    // gives 1382400 > 1728000, which is false, so the width decides.
    scaler->SetMatch(screen.x * whole.y > screen.y * whole.x ? 1 : 0);
}

}
