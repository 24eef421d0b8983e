/*
 * Builds a mono WAV file of 16-bit samples in memory, header first, and decodes it into a clip, so
 * that tests need no sound file.
 */
#pragma once

#include <string>

#include "engine/audio/AudioClip.h"

namespace merivo {

/// A WAV file, with 8,000 samples in a second.
inline std::string Beep(double seconds) {
    // Lowest byte first, as WAV has it: 8000 is 0x1F40 and becomes 40 1F 00 00.
    auto number = [](uint32_t value, int bytes) {
        std::string text;
        for (int i = 0; i < bytes; i++) text += static_cast<char>(value >> (8 * i));
        return text;
    };
    std::string samples;
    // Ten samples up and ten down make a square wave of 400 Hz.
    for (int i = 0; i < seconds * 8000; i++) samples += number(i % 20 < 10 ? 5000 : -5000, 2);
    auto size = static_cast<uint32_t>(samples.size());
    return "RIFF" + number(36 + size, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) + number(1, 2) + number(8000, 4) +
           number(16000, 4) + number(2, 2) + number(16, 2) + "data" + number(size, 4) + samples;
}

inline Ref<AudioClip> BeepClip(double seconds, std::string name = "Beep") {
    auto clip = New<AudioClip>();
    clip->SetName(std::move(name));
    clip->Decode(Beep(seconds));
    return clip;
}

}
