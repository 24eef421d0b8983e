#pragma once

#include "engine/input/InputModule.h"
#include "engine/ui/Image.h"
#include "support/Devices.h"
#include "support/ScreenTest.h"

namespace merivo {

/// A screen of 1000 × 500 pixels with a canvas over all of it, a mouse and a keyboard.
class UiTest : public ScreenTest {
protected:
    UiTest() : ScreenTest(1000, 500) { Object("Events")->AddComponent<InputModule>(); }

    /// Around the middle of its parent, or of the screen.
    Ref<Image> Box(std::string name, const Ref<SceneObject>& parent = {}, Vector2 position = {},
                   Vector2 size = {100, 100}) {
        auto image = Object(std::move(name), parent ? parent : &canvas->Host())->AddComponent<Image>();
        image->Rect().SetSizeDelta(size);
        image->Rect().SetAnchoredPosition(position);
        return image;
    }

    ScriptedPointer pointer;
    ScriptedKeyboard keys;
};

}
