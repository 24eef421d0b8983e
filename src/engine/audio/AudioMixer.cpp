/*
 * Builds a tree of groups from a list of paths, and reads or changes their volumes and pitches by
 * name. MakeGroups runs once a document has been read and applies the starting values through Set,
 * so the groups must exist by then. Gain and Pitch are worked out anew at each call, up to the
 * topmost group.
 */
#include "engine/audio/AudioMixer.h"

#include "engine/log/Console.h"

namespace merivo {

static std::string_view LastName(std::string_view path) { return path.substr(path.rfind('/') + 1); }

void AudioMixerGroup::Describe(TypeBuilder<AudioMixerGroup>& type) { type.Refers(&AudioMixerGroup::parent); }

// Decibels become a factor: -20 gives 0.1, and below a parent that also has -20 it is 0.01. From
// -80 down it is exactly 0.
float AudioMixerGroup::Gain() const {
    float gain = volume > -80 ? std::pow(10.0f, volume / 20) : 0;
    return parent.Get() ? gain * parent->Gain() : gain;
}

float AudioMixerGroup::Pitch() const { return parent.Get() ? pitch * parent->Pitch() : pitch; }

void AudioMixer::Describe(TypeBuilder<AudioMixer>& type) {
    type.Field("groups", &AudioMixer::paths)
        .Field("values", &AudioMixer::values)
        .Refers(&AudioMixer::groups)
        .AfterReading(&AudioMixer::MakeGroups);
}

void AudioMixer::MakeGroups() {
    groups.clear();
    for (auto& path : paths) {
        auto group = New<AudioMixerGroup>();
        group->SetName(path);
        // The last match wins, so parents have to be listed before their children: after "A" and
        // "A/B", the group "A/B/C" ends up below "A/B".
        for (auto& other : groups)
            if (path.starts_with(other->Name() + '/')) group->parent = other;
        groups.push_back(group);
    }
    for (auto& [name, value] : values)
        if (!Set(name, value)) Console::Error(ToText() + " has no group for \"" + name + "\".", this);
}

std::vector<Ref<AudioMixerGroup>> AudioMixer::FindGroups(std::string_view path) const {
    std::vector<Ref<AudioMixerGroup>> found;
    for (auto& group : groups)
        if (group->Name() == path || group->Name().ends_with('/' + std::string(path))) found.push_back(group);
    return found;
}

float* AudioMixer::Find(std::string_view name) const {
    for (auto& group : groups) {
        std::string_view own = LastName(group->Name());
        if (!name.starts_with(own)) continue;
        if (name.substr(own.size()) == "Volume") return &group->volume;
        if (name.substr(own.size()) == "Pitch") return &group->pitch;
    }
    return nullptr;
}

std::optional<float> AudioMixer::Get(std::string_view name) const {
    const float* value = Find(name);
    return value ? std::optional(*value) : std::nullopt;
}

bool AudioMixer::Set(std::string_view name, float value) {
    float* found = Find(name);
    // A value that is not finite is dropped, but the answer still tells that the group was found.
    if (found && std::isfinite(value)) *found = value;
    return found;
}

}
