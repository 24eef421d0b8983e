/*
 * Keeps requests for cursors in a queue sorted by priority and shows the first, or the default
 * when there is none. Changes of the queue or the mode go through Show(), which either gives the
 * picture to the system's cursor or locks that and draws the picture on a canvas. The mode is kept
 * per run outside the component, so it outlasts a replaced one. While the cursor is locked, the
 * input classes measure from the screen's centre and use their own drag threshold.
 */
#include "world/cursor/MouseCursor.h"

#include "engine/core/PerRun.h"
#include "engine/drawing/Screen.h"
#include "engine/input/Cursor.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RawImage.h"

namespace merivo {

namespace {

struct State {
    Ref<MouseCursor> self;
    MouseCursorMode mode = MouseCursorMode::OperatingSystem;
};
PerRun<State> state;

}

void MouseCursorAsset::Describe(TypeBuilder<MouseCursorAsset>& type) {
    type.Field("cursorTexture", &MouseCursorAsset::cursorTexture)
        .Field("cursorHotspot", &MouseCursorAsset::cursorHotspot);
}

// A 64 by 32 picture with the hotspot (16, 8) gives (16 / 64, (32 - 8) / 32) = (0.25, 0.75). A
// hotspot outside the picture is clamped to its edge, and the size check avoids a division by
// zero.
Vector2 MouseCursorAsset::Pivot() const {
    if (!cursorTexture || cursorTexture->Width() == 0 || cursorTexture->Height() == 0) return {};
    float width = cursorTexture->Width(), height = cursorTexture->Height();
    return {std::clamp(cursorHotspot.x / width, 0.0f, 1.0f),
            std::clamp((height - cursorHotspot.y) / height, 0.0f, 1.0f)};
}

void MouseCursorSettings::Describe(TypeBuilder<MouseCursorSettings>& type) {
    type.Field("defaultCursor", &MouseCursorSettings::defaultCursor);
}

void MouseCursor::CursorContext::Describe(TypeBuilder<CursorContext>& type) {
    type.Refers(&CursorContext::cursorAsset);
}

void MouseCursor::Describe(TypeBuilder<MouseCursor>& type) {
    type.AtMostOnePerObject()
        .Field("defaultCursor", &MouseCursor::defaultCursor)
        .Method("Lock", &MouseCursor::LockFromScene, {"doLock"})
        .Refers(&MouseCursor::cursorPriorityQueue)
        .Refers(&MouseCursor::lockedMouseCursorCanvas)
        .Refers(&MouseCursor::lockedMouseCursorImage);
}

Ref<MouseCursor> MouseCursor::Self() {
    // Created() has to run inside AddComponent(), as it is what fills state->self.
    if (!state->self) SceneObject::Create("[MouseCursor]")->AddComponent<MouseCursor>();
    return state->self;
}

void MouseCursor::Created() {
    // The new one is registered before the former is destroyed, so Destroyed() of the former finds
    // another in state->self and leaves it there.
    if (auto former = std::exchange(state->self, Ref<MouseCursor>(this))) Destroy(former);
    if (state->mode == MouseCursorMode::CenterOfScreen) MakeCenterCursor();
}

void MouseCursor::Destroyed() {
    if (state->self == this) state->self = {};
}

void MouseCursor::LateUpdate() {
    if (Input::Up(Key::Escape) && IsLocked()) Unlock();
}

void MouseCursor::Push(const Ref<MouseCursorAsset>& cursor, int priority) {
    auto self = Self();
    auto& queue = self->cursorPriorityQueue;
    // With 10 in front the new one gets 20; with -30 in front it gets max(-20, 10) = 10.
    if (priority == NoPriority) priority = queue.empty() ? 10 : std::max(queue.front().priority + 10, 10);
    // It goes before the first strictly lower one: into 20, 10, 5 a second 10 comes between 10 and
    // 5.
    queue.insert(std::ranges::find_if(queue, [&](auto& other) { return other.priority < priority; }),
                 {cursor, priority});
    self->ShowTopmost();
    // Has to follow ShowTopmost(), which creates the image if need be. An earlier Pop() or
    // ResetCursor() may have disabled it.
    self->ShowCenterImage(true);
}

void MouseCursor::Pop(const Ref<MouseCursorAsset>& cursor) {
    auto self = Self();
    auto& queue = self->cursorPriorityQueue;
    // A cursor pushed twice loses its entry of higher priority first. In an empty queue both ways
    // give end(), and nothing is erased.
    auto found = cursor ? std::ranges::find(queue, cursor, &CursorContext::cursorAsset) : queue.begin();
    if (found != queue.end()) queue.erase(found);
    self->ShowTopmost();
    if (queue.empty() && cursor) self->ShowCenterImage(false);
}

void MouseCursor::ResetCursor() {
    auto self = Self();
    self->cursorPriorityQueue.clear();
    self->ShowTopmost();
    self->ShowCenterImage(false);
}

Ref<MouseCursorAsset> MouseCursor::Current() {
    auto& queue = Self()->cursorPriorityQueue;
    return queue.empty() ? DefaultCursor() : queue.front().cursorAsset;
}

Ref<MouseCursorAsset> MouseCursor::DefaultCursor() {
    if (state->self && state->self->defaultCursor) return state->self->defaultCursor;
    auto settings = Settings::TryGet<MouseCursorSettings>();
    return settings ? settings->DefaultCursor() : nullptr;
}

void MouseCursor::SetDefaultCursor(Ref<MouseCursorAsset> value) { Self()->defaultCursor = std::move(value); }

MouseCursorMode MouseCursor::Mode() { return state->mode; }

void MouseCursor::SetMode(MouseCursorMode value) {
    // The mode is stored before Created() and Show() read it. Setting the same mode again does
    // nothing.
    if (std::exchange(state->mode, value) != value) Self()->ShowTopmost();
}

bool MouseCursor::IsLocked() { return Cursor::IsLocked(); }

void MouseCursor::Hide() {
    if (state->self && state->self->lockedMouseCursorCanvas) state->self->Host().SetActive(false);
}

void MouseCursor::Unhide() {
    if (state->self && state->self->lockedMouseCursorCanvas) state->self->Host().SetActive(true);
}

void MouseCursor::Show(const Ref<MouseCursorAsset>& cursor) {
    Ref<Texture> picture = cursor ? cursor->Texture() : nullptr;
    if (state->mode == MouseCursorMode::OperatingSystem) {
        Cursor::SetVisible(true);
        Cursor::SetLocked(false);
        if (lockedMouseCursorCanvas) lockedMouseCursorCanvas->SetEnabled(false);
        return Cursor::SetImage(picture, cursor ? cursor->TextureHotspot() : Vector2());
    }
    MakeCenterCursor();
    lockedMouseCursorCanvas->SetEnabled(true);
    Cursor::SetVisible(false);
    Cursor::SetLocked(true);
    lockedMouseCursorImage->SetTexture(picture);
    lockedMouseCursorImage->SetColor(picture ? Color::White() : Color::Clear());
    if (!picture) return;
    // Anchors in the middle, no offset and the pivot at the hotspot put the hotspot itself on the
    // centre. The size is 32 by 32 whatever the texture's.
    auto& rect = *lockedMouseCursorImage->Host().Rect();
    rect.SetAnchorMin({0.5f, 0.5f});
    rect.SetAnchorMax({0.5f, 0.5f});
    rect.SetSizeDelta({32, 32});
    rect.SetPivot(cursor->Pivot());
    rect.SetAnchoredPosition({});
}

// Show() switches the canvas, and this the image on it; the picture needs both. In this mode
// Created() or Show() has made the image before.
void MouseCursor::ShowCenterImage(bool isShown) {
    if (state->mode == MouseCursorMode::CenterOfScreen) lockedMouseCursorImage->SetEnabled(isShown);
}

void MouseCursor::MakeCenterCursor() {
    if (lockedMouseCursorCanvas) return;
    lockedMouseCursorCanvas = Host().GetOrAddComponent<Canvas>();
    lockedMouseCursorCanvas->SetSortingOrder(9999);
    lockedMouseCursorImage = SceneObject::Create("[StaticMouseCursor]", &Host())->AddComponent<RawImage>();
    // Otherwise the picture, lying under the locked pointer, would catch its clicks.
    lockedMouseCursorImage->SetCatchesRays(false);
    lockedMouseCursorImage->SetColor(Color::Clear()); // without a picture it would be a white box
}

Ref<MouseCursorAsset> Cursors::Get(std::string_view name) { return Resources::Load<MouseCursorAsset>(name); }

Vector2 LockedCursorInput::MousePosition() const {
    if (!Cursor::IsLocked()) return Input::PointerPosition();
    // The delta is not summed up: at 1920 by 1080 a delta of (3, -2) gives (963, 538), and the
    // next reading starts from (960, 540) again.
    return Vector2{Screen::Width() * 0.5f, Screen::Height() * 0.5f} + Input::PointerDelta();
}

void LockedCursorInputModule::Describe(TypeBuilder<LockedCursorInputModule>& type) {
    type.Field("lockedMouseDragThreshold", &LockedCursorInputModule::lockedMouseDragThreshold);
}

float LockedCursorInputModule::DragThreshold() const {
    return Cursor::IsLocked() ? lockedMouseDragThreshold : BaseClass::DragThreshold();
}

}
