#pragma once

#include "engine/drawing/Screen.h"
#include "engine/input/InputModule.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "support/Devices.h"
#include "support/EngineTest.h"

namespace merivo {

/// A screen of 1000 × 500 pixels with a canvas over all of it, a mouse and a keyboard.
class UiTest : public EngineTest {
protected:
    UiTest() {
        Screen::Resize(1000, 500);
        canvas = Object("Canvas")->AddComponent<Canvas>();
        Object("Events")->AddComponent<InputModule>();
    }

    /// Around the middle of its parent, or of the screen.
    Ref<Image> Box(std::string name, const Ref<SceneObject>& parent = {}, Vector2 position = {},
                   Vector2 size = {100, 100}) {
        auto image = Object(std::move(name), parent ? parent : &canvas->Host())->AddComponent<Image>();
        image->Rect().SetSizeDelta(size);
        image->Rect().SetAnchoredPosition(position);
        return image;
    }

    Ref<Canvas> canvas;
    ScriptedPointer pointer;
    ScriptedKeyboard keys;
};

}
