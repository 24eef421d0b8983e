#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/input/PointerHandlers.h"
#include "engine/scene/Component.h"

namespace merivo {

/// Lets clicks on its object be heard, once each: by its own sound or the one that all buttons have.
class ClickSoundBehavior final : public Component, public IPointerClick {
    TYPE(ClickSoundBehavior, Component)
    static void Describe(TypeBuilder<ClickSoundBehavior>& type);

public:
    void OnPointerClick(PointerData& data) override;

protected:
    void Created() override;

private:
    void Play();

    Ref<AudioClip> soundEffect;
    bool isClickEventDelegated = false; ///< somebody else on the object decides what a click is
};

}
