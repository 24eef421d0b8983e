/*
 * Declares the reflection card with its text, image and close command as properties that a view
 * can bind to. Setters go through observables, which get the property's name; it has to match the
 * one in Describe. The close command is enabled separately from the panel's visibility, so the
 * card can be seen before it can be closed.
 */
#pragma once

#include "binding/Command.h"
#include "dialogue/nodes/DialogNodeContext.h"
#include "engine/drawing/Sprite.h"
#include "gui/panels/ObservablePanel.h"

namespace merivo {

/// Gives the learner something to think about. The dialogue goes on when it was closed.
class DialogReflectionPanel final : public ObservablePanel {
    TYPE(DialogReflectionPanel, ObservablePanel)
    static void Describe(TypeBuilder<DialogReflectionPanel>& type);

public:
    std::string ReflectionTitle() const { return reflectionTitle; }
    void SetReflectionTitle(std::string value) { reflectionTitle.Set(this, std::move(value), "ReflectionTitle"); }
    std::string ReflectionText() const { return reflectionText; }
    void SetReflectionText(std::string value) { reflectionText.Set(this, std::move(value), "ReflectionText"); }
    bool HasImage() const { return hasImage; }
    void SetHasImage(bool value) { hasImage.Set(this, value, "HasImage"); }
    Ref<Sprite> Image() const { return image; }
    void SetImage(Ref<Sprite> value) { image.Set(this, std::move(value), "Image"); }

    const Ref<ButtonCommand>& CloseReflectionPanelCommand();
    bool IsClosePanelCommandEnabled() { return CloseReflectionPanelCommand()->Enabled(); }
    // Also creates the command if nobody has asked for it yet.
    void SetIsClosePanelCommandEnabled(bool value) { CloseReflectionPanelCommand()->SetEnabled(value); }
    // Only starts the hiding; the reflection counts as read when that is complete.
    void ClosePanel() { Hide(); }

protected:
    void Created() override;

private:
    void HandleReflection(const DialogReflectionEvent& message);
    void HandleEnd(const DialogEvent::End& message);

    StringObservable reflectionTitle, reflectionText;
    BoolObservable hasImage;
    SpriteObservable image;
    // In seconds, from the panel being fully shown; with 0 there is no extra wait.
    float delayClosingOfPanel = 0;
    Ref<ButtonCommand> closeReflectionPanelCommand;
};

}
