/*
 * Passes on the loudness of an audio source below its object, searching only while it knows none.
 */
#include "engine/audio/VoiceLevel.h"

#include "engine/audio/AudioSource.h"

namespace merivo {

void VoiceLevel::Describe(TypeBuilder<VoiceLevel>& type) { type.Refers(&VoiceLevel::voice); }

float VoiceLevel::Loudness() const {
    if (!voice) voice = Host().FindBelow<AudioSource>(Inactive::Include);
    return voice ? voice->Loudness() : 0;
}

}
