#pragma once

#include "engine/time/Tween.h"
#include "engine/ui/UiRect.h"
#include "foundation/events/EventLocation.h"
#include "model/notifications/Notification.h"

namespace merivo {

class ScoreEventMessage;
class ScoringDefinition;

/// Animates a floating text in place of the usual way. The text goes when the tween has completed.
using RectTransformTweenApplier = std::function<Ref<Tween>(UiRect& text)>;

/// What a notification decides about its text; the rest is up to whoever shows it.
class IFloatyNotificationOverride {
    INTERFACE(IFloatyNotificationOverride)
    virtual const RectTransformTweenApplier& TweenOverride() const = 0;
    virtual const Ref<SceneObject>& PrototypeOverride() const = 0;
};

/// A short text that appears where something happened, and floats away:
/// `EventBus::Publish(New<FloatyNotification>("Well done!", EventLocation::ScreenClick()))`
class FloatyNotification : public Notification, public IFloatyNotificationOverride {
    TYPE(FloatyNotification, Notification)
    static void Describe(TypeBuilder<FloatyNotification>& type);

public:
    explicit FloatyNotification(std::string textContent, std::optional<EventLocation> location = {},
                                Ref<SceneObject> prototype = {}, RectTransformTweenApplier tweenApplier = {})
        : Notification(std::move(textContent)),
          location(std::move(location)),
          prototype(std::move(prototype)),
          tweenApplier(std::move(tweenApplier)) {}

    Ref<FloatyNotification> UsingPrototype(Ref<SceneObject> value) { return prototype = std::move(value), this; }
    Ref<FloatyNotification> UsingTween(RectTransformTweenApplier value) {
        return tweenApplier = std::move(value), this;
    }

    /// None leaves the place to whoever shows it.
    const std::optional<EventLocation>& Location() const { return location; }
    const Ref<SceneObject>& PrototypeOverride() const override { return prototype; }
    const RectTransformTweenApplier& TweenOverride() const override { return tweenApplier; }
    std::string ToText() const override { return TextContent(); }

private:
    std::optional<EventLocation> location;
    Ref<SceneObject> prototype;
    RectTransformTweenApplier tweenApplier;
};

/// "Friendly +10", in the colour of the score.
class FloatyScoreNotification final : public FloatyNotification {
    TYPE(FloatyScoreNotification, FloatyNotification)
public:
    explicit FloatyScoreNotification(const ScoreEventMessage& scoreEvent);
    FloatyScoreNotification(const std::string& text, int value, std::optional<EventLocation> location,
                            std::optional<Color> color = {});

    int Score() const { return score; }

    static std::string CreateScoreText(const std::string& text, int value, std::optional<Color> overrideColor = {});
    static Color DetermineColorByValue(int score, std::optional<Color> overrideColor = {});
    /// None when the definition's id says neither gain, loss nor neutral.
    static std::optional<Color> DetermineColorByDefinition(const ScoringDefinition& definition);

private:
    int score;
};

struct ScoreExtensions {
    /// By its id, else by what it is worth.
    static Color GetColor(const ScoringDefinition& definition);
};

}
