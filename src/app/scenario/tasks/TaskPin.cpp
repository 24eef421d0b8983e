/*
 * Makes the marker of a task and animates its coming and going. The settings are loaded once, and
 * their `Spawn` puts pin and particles below the task and hands the pin its icon and timings.
 * `Show` and `Hide` first end the tweens still running on the pin, so the latest call wins.
 */
#include "app/scenario/tasks/TaskPin.h"

#include "engine/core/PerRun.h"
#include "engine/resources/Resources.h"
#include "engine/solid/MeshRenderer.h"
#include "ui/components/GraphicTweens.h"
#include "ui/styling/ThemeColors.h"

namespace merivo {

void TaskPin::Describe(TypeBuilder<TaskPin>& type) {
    type.Refers(&TaskPin::meshRenderer).Refers(&TaskPin::spriteRenderers);
}

void TaskPin::Created() {
    meshRenderer = Host().FindBelow<MeshRenderer>();
    spriteRenderers = Host().FindAllBelow<SpriteRenderer>();
}

void TaskPin::ApplySettings(const Ref<Sprite>& icon) {
    inAnimDuration = TaskPinSettings::InAnimDuration;
    popupForce = TaskPinSettings::PopupForce;
    outAnimDuration = TaskPinSettings::OutAnimDuration;
    height = TaskPinSettings::Height;
    SetIcon(icon);
}

void TaskPin::SetIcon(const Ref<Sprite>& icon) {
    for (auto& face : spriteRenderers) face->SetSprite(icon);
}

void TaskPin::ApplyTheming() {
    Color colors[] = {ThemeColors::Surface(), ThemeColors::Primary()};
    // Colours go by material slot, Surface first and Primary second. The smaller count bounds the
    // loop: with one material only Surface is used, and a third keeps its own colour.
    if (meshRenderer)
        for (size_t i = 0; i < std::min(std::size(colors), meshRenderer->Materials().size()); i++)
            meshRenderer->Materials()[i]->SetColor("_BaseColor", colors[i]);
    for (auto& face : spriteRenderers) face->SetColor(ThemeColors::Primary());
}

Ref<Tween> TaskPin::MoveTo(float newHeight, float seconds) {
    return Tweens::To(Host(), &SceneObject::LocalPosition, &SceneObject::SetLocalPosition, {0, newHeight, 0}, seconds);
}

void TaskPin::Show() {
    Ref<SceneObject> object = &Host();
    // An earlier `Hide` may still be shrinking the pin, and its completion would switch the object
    // off in the middle of the rise.
    Tweens::Kill(object);
    object->SetActive(true);
    object->SetLocalScale({});
    object->SetLocalPosition({});
    // With a duration of 0.4 the rise takes 0.2 seconds. Growing takes 0.16 and the punch that
    // follows 0.24, which together fill the 0.4.
    MoveTo(height, inAnimDuration * 0.5f);
    TweenScale(object, 1, inAnimDuration * 0.4f)->OnComplete(Bind(this, [this] {
        PunchScale(&Host(), {popupForce, popupForce, popupForce}, inAnimDuration * 0.6f, 4, 0.2f);
    }));
}

void TaskPin::Hide() {
    Ref<SceneObject> object = &Host();
    Tweens::Kill(object);
    MoveTo(0, outAnimDuration);
    // The object is switched off only on completion, since the shrinking would otherwise not be
    // seen.
    TweenScale(object, 0, outAnimDuration)->OnComplete(Bind(this, [this] { Host().SetActive(false); }));
}

void TaskPinSettings::Describe(TypeBuilder<TaskPinSettings>& type) {
    type.Field("template", &TaskPinSettings::pinTemplate)
        .Field("particlesTemplate", &TaskPinSettings::particlesTemplate);
}

TaskPinSettings& TaskPinSettings::Get() {
    static PerRun<Ref<TaskPinSettings>> settings;
    // A failed load leaves the reference empty, so a later call tries again.
    if (!*settings) *settings = Resources::Load<TaskPinSettings>("MerivoSettings/TaskPinSettings");
    if (!*settings) throw InvalidOperationException("There are no settings for the pins of tasks.");
    return **settings;
}

Ref<TaskPin> TaskPinSettings::Spawn(SceneObject& parent, const Ref<Sprite>& icon) const {
    auto pin = Instantiate(pinTemplate, &parent)->GetComponent<TaskPin>();
    pin->Host().SetLocalPosition({0, Height, 0});
    // Until this call the pin's durations and height are 0, and `Show` would not lift it.
    pin->ApplySettings(icon);
    Instantiate(particlesTemplate, &parent)->SetLocalPosition({});
    return pin;
}

}
