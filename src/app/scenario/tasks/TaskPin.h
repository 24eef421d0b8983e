#pragma once

#include "engine/solid/SpriteRenderer.h"
#include "services/config/Settings.h"

namespace merivo {

class MeshRenderer;
class Tween;

/// Floats over a task that waits for the learner, with the task's icon on it.
class TaskPin final : public Component {
    TYPE(TaskPin, Component)
    static void Describe(TypeBuilder<TaskPin>& type);

public:
    /// Takes how it moves from the settings.
    void ApplySettings(const Ref<Sprite>& icon);
    void SetIcon(const Ref<Sprite>& icon);
    /// Rises and pops up.
    void Show();
    void Hide();
    void ApplyTheming();

protected:
    void Created() override;
    void Started() override { ApplyTheming(); }

private:
    Ref<Tween> MoveTo(float newHeight, float seconds);

    Ref<MeshRenderer> meshRenderer;
    std::vector<Ref<SpriteRenderer>> spriteRenderers;
    float inAnimDuration = 0, popupForce = 0, outAnimDuration = 0, height = 0;
};

/// What tasks put into the scene to be noticed, packaged as "MerivoSettings/TaskPinSettings".
class TaskPinSettings final : public SettingsAsset {
    TYPE(TaskPinSettings, SettingsAsset)
    static void Describe(TypeBuilder<TaskPinSettings>& type);

public:
    static constexpr float InAnimDuration = 0.4f, PopupForce = 0.3f, OutAnimDuration = 0.2f;
    static constexpr float Height = 1.06f; ///< above what a pin marks

    /// Throws when they are not in the package.
    static TaskPinSettings& Get();
    /// With the particles beside it.
    Ref<TaskPin> Spawn(SceneObject& parent, const Ref<Sprite>& icon) const;

private:
    Ref<SceneObject> pinTemplate, particlesTemplate;
};

}
