#pragma once

#include "engine/scene/Component.h"

namespace merivo {

/// Plays a sound on request, to hear what the content has.
class SoundTester final : public Component {
    TYPE(SoundTester, Component)
    static void Describe(TypeBuilder<SoundTester>& type);

public:
    /// A downloaded one, or one of the catalogue.
    void PlayVersionedSoundPromise();
    void PlayClipByName();

private:
    std::string soundName;
};

/// Plays a burst of particles on request, in the middle of the world.
class ParticleTester final : public Component {
    TYPE(ParticleTester, Component)
    static void Describe(TypeBuilder<ParticleTester>& type);

public:
    void Test(const std::string& particleName);
};

}
