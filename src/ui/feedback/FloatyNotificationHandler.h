#pragma once

#include "binding/scene/IInitializable.h"
#include "engine/drawing/Camera.h"
#include "engine/ui/Canvas.h"
#include "foundation/logging/Log.h"
#include "ui/feedback/FloatingTextAnimationSettings.h"
#include "ui/feedback/FloatyNotification.h"

namespace merivo {

/// Shows floating texts on its canvas, one after another.
class FloatyNotificationHandler final : public Component, public IInitializable {
    TYPE(FloatyNotificationHandler, Component)
    static void Describe(TypeBuilder<FloatyNotificationHandler>& type);

public:
    void Initialize() override;
    /// Finds a place for texts that come without one.
    using LocationResolver = std::function<std::optional<EventLocation>()>;
    const LocationResolver& LocationResolverOverride() const { return locationResolver; }
    void SetLocationResolverOverride(LocationResolver value) { locationResolver = std::move(value); }
    void HandleTextNotification(FloatyNotification& notification);
    /// Nothing goes on floating over a page that has come since.
    void Clear();
    static void ClearAll();

protected:
    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    void Spawn(const Ref<FloatyNotification>& notification);
    void Place(SceneObject& text, const EventLocation& location) const;
    void Animate(SceneObject& text, const FloatyNotification& notification);
    /// Losses sink. One that would come to lie on a text below it goes at once.
    void MakeRoomFor(const SceneObject& text);
    Ref<SceneObject> MakeText(const FloatyNotification& notification);
    EventLocation Locate(const FloatyNotification& notification) const;
    Vector3 ToScreen(const EventLocation& location) const;
    void EnsureTextIsOnScreen(UiRect& text) const;

    DebugLevel debugLevel = DebugLevel::Info;
    Ref<SceneObject> defaultPrototype;
    Ref<UiRect> defaultSpawnPosition;
    bool alwaysUseDefaultPosition = false;
    float screenEdgePadding = 15, coolDown = 0.2f;
    FloatingTextAnimationSettings defaultAnimationSettings;

    std::vector<Ref<FloatyNotification>> notificationQueue;
    bool isSpawning = false; ///< or pausing after it
    float untilNext = 0;
    std::vector<Ref<SceneObject>> losses; ///< that are seen
    Ref<UiRect> container;
    Ref<Camera> mainCamera;
    Ref<Canvas> canvas;
    LocationResolver locationResolver;
};

}
