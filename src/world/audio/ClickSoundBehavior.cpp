/*
 * Plays a sound for a click on a control that can be used, and takes the click from a provider on
 * the same object if there is one, else from the pointer handler, so that one click isn't heard
 * twice.
 */
#include "world/audio/ClickSoundBehavior.h"

#include "engine/ui/Selectable.h"
#include "world/audio/AudioClipCatalog.h"
#include "world/audio/AudioManager.h"
#include "world/pointer/PointerEvents.h"

namespace merivo {

void ClickSoundBehavior::Describe(TypeBuilder<ClickSoundBehavior>& type) {
    type.Field("soundEffect", &ClickSoundBehavior::soundEffect);
}

void ClickSoundBehavior::Created() {
    auto provider = GetComponent<IPointerClickEventProvider>();
    if (!provider) return;
    isClickEventDelegated = true;
    provider->OnPointerClick().AddListener({this, [this](auto&) { Play(); }});
}

void ClickSoundBehavior::OnPointerClick(PointerData&) {
    if (!isClickEventDelegated) Play();
}

void ClickSoundBehavior::Play() {
    auto control = GetComponent<Selectable>();
    if (control && !control->IsInteractable()) return;
    // The shared sound is kept in the field, so the catalogue is asked only until it gives a clip.
    if (!soundEffect)
        if (auto* entry = AudioClipCatalog::GetLocalClip("ButtonClick")) soundEffect = *entry;
    AudioManager::Instance()->Play(soundEffect);
}

}
