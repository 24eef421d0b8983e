/*
 * Publishes sample notifications on the event bus to try out floating texts by hand: plain ones,
 * scores, fixed and moving places, and overrides of tween and prototype. Most go through Send,
 * which repeats them as often as the settings ask. Nothing is shown here; that is up to whoever is
 * subscribed to the bus.
 */
#include "ui/feedback/FloatyTextTester.h"

#include "foundation/events/EventBus.h"
#include "foundation/extensions/DecoratedString.h"

namespace merivo {

void FloatyTextTester::Describe(TypeBuilder<FloatyTextTester>& type) {
    using Self = FloatyTextTester;
    type.Field("textMessage", &Self::textMessage)
        .Field("color", &Self::color)
        .Field("customLocation", &Self::customLocation)
        .Field("fakeCursor", &Self::fakeCursor)
        .Field("duplicates", &Self::duplicates)
        .Field("prototypeOverrideSceneObject", &Self::prototypeOverrideSceneObject)
        .Method("SendTestMessage", &Self::SendTestMessage)
        .Method("SendPositiveTestMessage", &Self::SendPositiveTestMessage)
        .Method("SendNegativeTestMessage", &Self::SendNegativeTestMessage)
        .Method("SendTestMessageCustomLocation", &Self::SendTestMessageCustomLocation)
        .Method("SendTestMessageCustomLocationMovable", &Self::SendTestMessageCustomLocationMovable)
        .Method("SendTestMessageCustomScreenLocation", &Self::SendTestMessageCustomScreenLocation)
        .Method("SendTestMessageWithTweenOverride", &Self::SendTestMessageWithTweenOverride)
        .Method("SendTestMessageWithPrototypeOverride", &Self::SendTestMessageWithPrototypeOverride)
        .Method("SendTestMessageWithOverrides", &Self::SendTestMessageWithOverrides)
        .Method("AnimateCustomLocation", &Self::AnimateCustomLocation);
}

void FloatyTextTester::Created() {
    for (auto& child : std::vector(Host().Children())) child->SetActive(false);
}

std::string FloatyTextTester::Text() const { return StringFormattingExtensions::C(textMessage, color, true); }

// Without a fake cursor there is no location, and whoever shows the text picks the place.
std::optional<EventLocation> FloatyTextTester::AtCursor() const {
    if (!fakeCursor) return {};
    return EventLocation::Screen(fakeCursor->Host().Position().Flat());
}

// Zero or a negative number still sends one. Each round makes a notification of its own, so 3
// duplicates fill three places in a handler's queue.
void FloatyTextTester::Send(const std::function<Ref<FloatyNotification>()>& make) const {
    for (int i = 0; i < std::max(duplicates, 1); i++) EventBus::Publish(make());
}

void FloatyTextTester::SendTestMessage() {
    Send([this] { return New<FloatyNotification>(Text()); });
}

void FloatyTextTester::SendScore(const char* text, int score) {
    // No colour is given, so the sign of the score decides. Capturing by reference is enough, as
    // Send calls the function before it returns.
    Send([&]() -> Ref<FloatyNotification> { return New<FloatyScoreNotification>(text, score, AtCursor()); });
}

void FloatyTextTester::SendTestMessageCustomLocation() {
    // The position is read now, so the text stays at this point even if the object moves on. The
    // object must be set.
    Send([this] { return New<FloatyNotification>(Text(), EventLocation::World(customLocation->Position())); });
}

void FloatyTextTester::SendTestMessageCustomLocationMovable() {
    // Hands over the object itself instead of its position at this moment. AnimateCustomLocation
    // can keep it moving meanwhile.
    Send([this] { return New<FloatyNotification>(Text(), EventLocation::World(customLocation, {})); });
}

void FloatyTextTester::SendTestMessageCustomScreenLocation() {
    Send([this] { return New<FloatyNotification>(Text(), AtCursor()); });
}

// Punches the local position by 200 upwards. FloatyNotificationHandler destroys the text when this
// tween completes.
static Ref<Tween> Jump(UiRect& text) {
    auto* object = &text.Host(); // kept by the tween
    return Tweens::Punch(
        object, [object] { return object->LocalPosition(); },
        [object](Vector3 value) { object->SetLocalPosition(value); }, {0, 200, 0}, 2, 10, 1);
}

void FloatyTextTester::SendTestMessageWithTweenOverride() {
    // Published directly, so the number of duplicates has no effect here.
    EventBus::Publish(New<FloatyNotification>("Tween Override", AtCursor())->UsingTween(&Jump));
}

void FloatyTextTester::SendTestMessageWithPrototypeOverride() {
    auto withoutText = SceneObject::Create("Empty"); // so the usual prototype is taken
    EventBus::Publish(New<FloatyNotification>("Prototype Override", AtCursor())->UsingPrototype(withoutText));
    // The handler only queues the notification while it is being published and looks at the
    // prototype later. Empty or already destroyed, it has no text to offer, and the default is
    // used in both cases.
    Destroy(withoutText);
}

void FloatyTextTester::SendTestMessageWithOverrides() {
    // Both overrides are independent: if the prototype has no text, the default one is used and
    // still jumps.
    EventBus::Publish(New<FloatyNotification>("Tween & Prototype Override", AtCursor())
                          ->UsingPrototype(prototypeOverrideSceneObject)
                          ->UsingTween(&Jump));
}

void FloatyTextTester::AnimateCustomLocation() {
    const Vector3 place = customLocation->LocalPosition();
    // Only x changes, y and z keep their values. Six loops back and forth are three round trips,
    // so the object ends where it began.
    Tweens::To(customLocation, &SceneObject::LocalPosition, &SceneObject::SetLocalPosition, {3, place.y, place.z}, 1)
        ->SetLoops(6, LoopType::Yoyo);
}

}
