/*
 * Queues the floating texts that arrive over the event bus and shows them one at a time. Update
 * takes the oldest, and Spawn copies a prototype, places it and, at the end of the frame, places
 * it again and starts its animation. Initialize has to come before the first Spawn, because it
 * finds the container the texts are put into. Texts of losses are also remembered while they sink,
 * so that a later text can clear them out of its way.
 */
#include "ui/feedback/FloatyNotificationHandler.h"

#include "engine/drawing/Screen.h"
#include "engine/scene/Scene.h"
#include "engine/time/Clock.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RichTextUi.h"
#include "engine/ui/Text.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Rects.h"
#include "ui/components/GraphicTweens.h"

namespace merivo {

void FloatyNotificationHandler::Describe(TypeBuilder<FloatyNotificationHandler>& type) {
    using Self = FloatyNotificationHandler;
    // The location resolver isn't listed; it is a function that code hands over through its
    // setter.
    type.Implements<IInitializable>()
        .Needs<UiRect>()
        .Refers(&Self::notificationQueue)
        .Field("debugLevel", &Self::debugLevel)
        .Field("defaultPrototype", &Self::defaultPrototype)
        .Field("defaultSpawnPosition", &Self::defaultSpawnPosition)
        .Field("alwaysUseDefaultPosition", &Self::alwaysUseDefaultPosition)
        .Field("screenEdgePadding", &Self::screenEdgePadding)
        .Field("coolDown", &Self::coolDown)
        .Field("defaultAnimationSettings", &Self::defaultAnimationSettings)
        .Refers(&Self::losses)
        .Refers(&Self::container)
        .Refers(&Self::mainCamera)
        .Refers(&Self::canvas);
}

void FloatyNotificationHandler::Initialize() {
    mainCamera = Camera::Main();
    canvas = Host().FindAbove<Canvas>(Inactive::Include);
    container = Host().Rect();
}

// Hides the default prototype and whatever lies below the host, so only the copies made later are
// seen. MakeText has to switch each copy on again for that reason.
void FloatyNotificationHandler::Enabled() {
    EventBus::Subscribe(Bind<&FloatyNotificationHandler::HandleTextNotification>(this));
    if (defaultPrototype) defaultPrototype->SetActive(false);
    for (auto& left : std::vector(Host().Children())) left->SetActive(false);
}

// What is already in the queue stays there; only new notifications are no longer heard.
void FloatyNotificationHandler::Disabled() {
    EventBus::Unsubscribe(Bind<&FloatyNotificationHandler::HandleTextNotification>(this));
}

void FloatyNotificationHandler::HandleTextNotification(FloatyNotification& notification) {
    if (Allow(debugLevel, DebugLevel::Verbose))
        Console::Log("Received Text Notification: " + notification.TextContent(), this);
    notificationQueue.push_back(&notification);
    notification.MarkExpired(); // it needs no place among those that stay until they are read
}

// With a pause of 0.2 and frames of 0.1 seconds, a text shown in frame 0 leaves 0.1 after frame 1
// and 0 after frame 2, which ends the pause, so the next text comes in frame 3. Even without a
// pause one frame lies between two texts.
void FloatyNotificationHandler::Update() {
    if (isSpawning) {
        untilNext -= Clock::DeltaTime();
        isSpawning = untilNext > 0;
        return; // the next one comes a frame after the pause
    }
    if (notificationQueue.empty()) return;
    isSpawning = true;
    untilNext = coolDown;
    // This reference keeps the notification alive once it has left the queue. It leaves before
    // Spawn, so a Spawn that throws isn't repeated with the same one.
    Ref<FloatyNotification> next = notificationQueue.front();
    notificationQueue.erase(notificationQueue.begin());
    Spawn(next);
}

static bool HasText(const Ref<SceneObject>& prototype) {
    if (!prototype) return false;
    // A template has no active parts of its own.
    auto inactive = prototype->GetScene() ? Inactive::Skip : Inactive::Include;
    return IsAlive(prototype->FindBelow<TextGraphic>(inactive));
}

Ref<SceneObject> FloatyNotificationHandler::MakeText(const FloatyNotification& notification) {
    // A prototype that can't show text is passed over in favour of the default one.
    auto& prototype = HasText(notification.PrototypeOverride()) ? notification.PrototypeOverride() : defaultPrototype;
    auto text = Instantiate(prototype, &container->Host());
    auto rect = text->GetOrAddComponent<UiRect>();
    // Both anchors go to the same corner, whatever the prototype had.
    rect->SetAnchorMin({0, 0});
    rect->SetAnchorMax({0, 0});
    text->SetActive(true);
    Ref<TextGraphic> graphic = text->FindBelow<Text>(Inactive::Include);
    if (!graphic) graphic = text->FindBelow<RichTextUi>(Inactive::Include);
    if (graphic) graphic->SetText(notification.TextContent());
    else if (Allow(debugLevel, DebugLevel::Error))
        Console::Error(Log::Message(this, "Text object has no component capable of receiving text content"), this);
    Layout::RebuildNow(*rect); // its size decides where it has room
    return text;
}

void FloatyNotificationHandler::Spawn(const Ref<FloatyNotification>& notification) {
    if (!container) throw ArgumentNullException("container");
    container->SetPivot({0.5f, 0.5f});
    FillParent(*container);

    Ref<SceneObject> text = MakeText(*notification);
    // Asked once, so both placements below use the same source. Its position is read anew each
    // time, which lets the text follow something that moves within the frame.
    const EventLocation location = Locate(*notification);
    Place(*text, location); // this frame shows it already
    Execute::OnEndOfFrame(Bind(this, [this, text, notification, location] {
        // The text may have been destroyed before the frame ended.
        if (!text) return;
        Place(*text, location); // what it belongs to may have moved, and the layout is done
        Animate(*text, *notification);
    }));
}

void FloatyNotificationHandler::Place(SceneObject& text, const EventLocation& location) const {
    // The position has to be set first, because the check that follows shifts the text from where
    // it stands.
    text.SetPosition(ToScreen(location));
    EnsureTextIsOnScreen(*text.Rect());
}

static void TakeAway(const Ref<SceneObject>& text) {
    TweenScale(text, 0, 0.12f)->OnComplete(Bind(text.Get(), [gone = text.Get()] { Destroy(Ref(gone)); }));
}

// Inactive children are left alone, and the hidden prototypes are among them. Forgetting the
// losses leaves those that are shrinking to TakeAway.
void FloatyNotificationHandler::Clear() {
    notificationQueue.clear();
    losses.clear();
    for (auto& text : std::vector(Host().Children()))
        if (text->IsActive()) TakeAway(text);
}

void FloatyNotificationHandler::ClearAll() {
    for (auto& each : Scenes::FindAllActive<FloatyNotificationHandler>()) each->Clear();
}

// Only losses are looked at, and distances go from centre to centre. For a text of 200 by 40, a
// loss 150 to the side and 70 above or below is destroyed, since the limits are 200 and 80; at 90
// above or below it stays.
void FloatyNotificationHandler::MakeRoomFor(const SceneObject& text) {
    const Rect place = GetScreenRect(*text.Rect());
    std::erase_if(losses, [&](auto& loss) {
        if (!loss) return true;
        const Vector2 way = GetScreenRect(*loss->Rect()).Center() - place.Center();
        if (std::abs(way.x) > place.Size().x || std::abs(way.y) > 2 * place.Size().y) return false;
        Destroy(loss); // shrinking, it would still be there when the other one is
        return true;
    });
}

void FloatyNotificationHandler::Animate(SceneObject& text, const FloatyNotification& notification) {
    // This must come before the text joins the losses itself; at distance zero it would be the
    // first to be destroyed.
    MakeRoomFor(text);
    if (notification.TweenOverride()) {
        // The override has to return a tween, because the end of that tween destroys the text.
        // Such a text is never entered among the losses.
        notification.TweenOverride()(*text.Rect())->OnComplete(Bind(&text, [object = &text] { Destroy(Ref(object)); }));
        return;
    }
    // Only score notifications carry a number; all others rise.
    auto* score = dynamic_cast<const FloatyScoreNotification*>(&notification);
    const bool isLoss = score && score->Score() < 0;
    if (isLoss) losses.emplace_back(&text);
    defaultAnimationSettings.ApplyTo(text, isLoss);
}

// The first that applies wins: the default spot if it is forced, the notification's own place, the
// resolver's answer, the default spot, and last the centre of the screen.
EventLocation FloatyNotificationHandler::Locate(const FloatyNotification& notification) const {
    auto usual = [this] { // wherever that is once the layout is done
        return EventLocation(EventLocation::LocationType::Screen, [spot = defaultSpawnPosition] {
            return spot ? Vector3(spot->Host().Position().Flat()) : Vector3();
        });
    };
    if (alwaysUseDefaultPosition && defaultSpawnPosition) return usual();
    if (notification.Location()) return *notification.Location();
    if (locationResolver)
        if (auto resolved = locationResolver()) return *resolved;
    return defaultSpawnPosition ? usual() : EventLocation::ScreenCenter();
}

Vector3 FloatyNotificationHandler::ToScreen(const EventLocation& location) const {
    if (location.Type() == EventLocation::LocationType::Screen) return location.Position();
    // The camera found at the start may have gone with its scene, so the current main one stands
    // in. With no camera at all the text goes to the centre of the screen.
    auto camera = mainCamera ? mainCamera : Camera::Main(); // scenes bring their own
    return camera ? Vector3(camera->WorldToScreen(location.Position()).Flat())
                  : EventLocation::ScreenCenter().Position();
}

void FloatyNotificationHandler::EnsureTextIsOnScreen(UiRect& text) const {
    // Sizes and padding are in canvas units, positions in pixels, so the first two are scaled.
    const float scale = canvas ? canvas->ScaleFactor() : 1, padding = screenEdgePadding * scale;
    const Vector2 screen(static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height()));
    Vector3 position = text.Host().Position();
    Vector2 place = position.Flat();
    for (int axis : {0, 1}) {
        const float size = text.Size()[axis] * scale, pivot = text.Pivot()[axis];
        // On a screen 1920 wide, at scale 2 with padding 15, a text 100 wide and centred on 1900
        // ends at 1900 + 100 + 30 = 2030. It moves left by 110 to 1790, which leaves 30 pixels
        // beside it. The far edge is checked first, and only one edge per axis is corrected.
        const float end = place[axis] + (1 - pivot) * size + padding, start = place[axis] - pivot * size - padding;
        if (end > screen[axis]) place[axis] -= end - screen[axis];
        else if (start < 0) place[axis] -= start;
    }
    text.Host().SetPosition(Vector3(place, position.z));
}

}
