/*
 * Passes names on to the audio manager and the particle player so that sounds and effects can be
 * tried by hand.
 */
#include "app/scenario/scene/Testers.h"

#include "ui/feedback/BlingMaster.h"
#include "world/audio/AudioManager.h"

namespace merivo {

void SoundTester::Describe(TypeBuilder<SoundTester>& type) {
    type.Field("soundName", &SoundTester::soundName)
        .Method("PlayVersionedSoundPromise", &SoundTester::PlayVersionedSoundPromise)
        .Method("PlayClipByName", &SoundTester::PlayClipByName);
}

void SoundTester::PlayVersionedSoundPromise() { AudioManager::Instance()->PlayVersionedSoundPromise(soundName); }
void SoundTester::PlayClipByName() { AudioManager::Instance()->PlayClipByName(soundName); }

void ParticleTester::Describe(TypeBuilder<ParticleTester>& type) {
    // The braces name the parameter of Test. The sound methods have none, since they read the
    // field soundName instead.
    type.Method("Test", &ParticleTester::Test, {"particleName"});
}

void ParticleTester::Test(const std::string& particleName) { BlingMaster::PlayParticle(particleName); }

}
