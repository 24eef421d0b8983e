#pragma once

#include "engine/core/Object.h"

namespace merivo {

/// A part of what is heard: the sources that play into it, and the groups below it. Named like its path:
/// "Master/Dialogue".
class AudioMixerGroup final : public Object {
    TYPE(AudioMixerGroup, Object)
    static void Describe(TypeBuilder<AudioMixerGroup>& type);

public:
    /// What a source's volume and pitch are multiplied with; the groups above have their say.
    float Gain() const;
    float Pitch() const;

private:
    friend class AudioMixer;
    Ref<AudioMixerGroup> parent;
    float volume = 0, pitch = 1;
};

/// Groups of sounds whose volumes and pitches are changed by name. A document lists their paths; "Master/Music" then
/// has the values "MusicVolume", in decibels up from -80, which is silent, and "MusicPitch", a factor.
class AudioMixer final : public Object {
    TYPE(AudioMixer, Object)
    static void Describe(TypeBuilder<AudioMixer>& type);

public:
    /// Those whose path ends like this: "Dialogue" or "Master/Dialogue".
    std::vector<Ref<AudioMixerGroup>> FindGroups(std::string_view path) const;
    /// None when no group has such a value.
    std::optional<float> Get(std::string_view name) const;
    bool Set(std::string_view name, float value);

private:
    void MakeGroups();
    float* Find(std::string_view name) const;

    std::vector<std::string> paths;
    std::map<std::string, float> values; ///< what a document sets at the start
    std::vector<Ref<AudioMixerGroup>> groups;
};

}
