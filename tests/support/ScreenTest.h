#pragma once

#include "engine/drawing/Texture.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "support/Devices.h"
#include "support/EngineTest.h"

namespace merivo {

/// A screen with a canvas over it, a mouse and a keyboard, for tests that look at what a learner would see. Each look
/// is kept as a PNG in the folder that the environment variable PICTURES names.
class ScreenTest : public EngineTest {
protected:
    explicit ScreenTest(int width = 400, int height = 300);
    /// The same canvas on a screen with more pixels.
    void SetDensity(float density);

    /// Puts an object below the canvas, from a document such as `{"name": "Box", "components": ["Image"]}`.
    Ref<SceneObject> Show(std::string_view json);
    template <class T>
    Ref<T> Show(std::string_view json) {
        return Show(json)->FindBelow<T>(Inactive::Include);
    }

    /// A square around the middle of its parent, or of the screen.
    Ref<Image> ShowImage(std::string name, const Ref<SceneObject>& parent = {}, Vector2 position = {},
                         Vector2 size = {100, 100});

    /// Steps, and takes a picture.
    const Texture& Look();
    /// Of the last look, counted from the lower left corner.
    Color32 At(int x, int y) const;
    /// Looks, and compares with `tests/pictures/NAME.png` as eyes would. With ACCEPT_PICTURES in the environment that
    /// file is written anew.
    void ExpectPicture(const std::string& name);

    Ref<Canvas> canvas;
    ScriptedPointer pointer;
    ScriptedKeyboard keys;

private:
    int width, height;
    Ref<Texture> picture;
};

}
