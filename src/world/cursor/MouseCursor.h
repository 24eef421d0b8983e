#pragma once

#include <limits>

#include "engine/drawing/Texture.h"
#include "engine/input/InputModule.h"
#include "services/config/Settings.h"

namespace merivo {

class Canvas;
class RawImage;

enum class MouseCursorMode { CenterOfScreen, OperatingSystem };

/// A picture for the mouse cursor, and the point of it that clicks.
class MouseCursorAsset final : public Object {
    TYPE(MouseCursorAsset, Object)
    static void Describe(TypeBuilder<MouseCursorAsset>& type);

public:
    const Ref<merivo::Texture>& Texture() const { return cursorTexture; }
    /// In pixels from the upper left corner.
    Vector2 TextureHotspot() const { return cursorHotspot; }
    /// The same in shares of the picture, from the lower left corner.
    Vector2 Pivot() const;

private:
    Ref<merivo::Texture> cursorTexture;
    Vector2 cursorHotspot;
};

class MouseCursorSettings : public SettingsAsset {
    TYPE(MouseCursorSettings, SettingsAsset)
    static void Describe(TypeBuilder<MouseCursorSettings>& type);

public:
    const Ref<MouseCursorAsset>& DefaultCursor() const { return defaultCursor; }

private:
    Ref<MouseCursorAsset> defaultCursor;
};

/// Shows the cursor that the most important of all requests asks for. In the middle of the screen the system's cursor
/// is locked, and the picture stands there.
class MouseCursor final : public Component {
    TYPE(MouseCursor, Component)
    static void Describe(TypeBuilder<MouseCursor>& type);

public:
    static constexpr int NoPriority = std::numeric_limits<int>::min();
    /// Without a priority it comes on top. Among equals the earlier one stays there.
    static void Push(const Ref<MouseCursorAsset>& cursor, int priority = NoPriority);
    /// Takes one request for it back; none takes the one on top.
    static void Pop(const Ref<MouseCursorAsset>& cursor);
    static void ResetCursor();
    static Ref<MouseCursorAsset> Current();
    static Ref<MouseCursorAsset> DefaultCursor();
    static void SetDefaultCursor(Ref<MouseCursorAsset> value);

    static MouseCursorMode Mode();
    static void SetMode(MouseCursorMode value);
    static void Lock(bool doLock) {
        SetMode(doLock ? MouseCursorMode::CenterOfScreen : MouseCursorMode::OperatingSystem);
    }
    static void Unlock() { Lock(false); }
    static bool IsLocked();
    // Of the picture in the middle, once there is one.
    static void Hide();
    static void Unhide();

protected:
    void Created() override;
    void Destroyed() override;
    void LateUpdate() override;

private:
    struct CursorContext {
        Ref<MouseCursorAsset> cursorAsset;
        int priority;
        static void Describe(TypeBuilder<CursorContext>& type);
    };
    static Ref<MouseCursor> Self();
    void LockFromScene(bool doLock) { Lock(doLock); }
    void Show(const Ref<MouseCursorAsset>& cursor);
    void ShowTopmost() {
        Show(cursorPriorityQueue.empty() ? DefaultCursor() : cursorPriorityQueue.front().cursorAsset);
    }
    void ShowCenterImage(bool isShown);
    void MakeCenterCursor();

    Ref<MouseCursorAsset> defaultCursor;
    Ref<Canvas> lockedMouseCursorCanvas;
    Ref<RawImage> lockedMouseCursorImage;
    std::vector<CursorContext> cursorPriorityQueue; ///< the most important first
};

class Cursors {
public:
    /// A packaged one; none when it is missing.
    static Ref<MouseCursorAsset> Get(std::string_view name);
    struct Default {
        static Ref<MouseCursorAsset> Interact() { return Get("Interact"); }
    };
};

/// Keeps the pointer in the middle of the screen while the cursor is locked.
class LockedCursorInput final : public InputSource {
    TYPE(LockedCursorInput, InputSource)
public:
    Vector2 MousePosition() const override;
};

/// Lets a locked cursor point, press and drag.
class LockedCursorInputModule final : public InputModule {
    TYPE(LockedCursorInputModule, InputModule)
    static void Describe(TypeBuilder<LockedCursorInputModule>& type);

protected:
    bool PointsWhileLocked() const override { return true; }
    float DragThreshold() const override;

private:
    float lockedMouseDragThreshold = 0.5f;
};

}
