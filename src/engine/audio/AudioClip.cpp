/*
 * Holds the samples of a sound only while somebody uses them or heard them lately, and decodes
 * them anew from the file after that. Decode and SetSamples both end in Take, which notes the
 * samples weakly; what keeps them alive is the list that all clips share or, when no file could
 * bring them back, the clip's own pointer. Prepare only starts the decoding on another thread, and
 * Load collects its result.
 */
#include "engine/audio/AudioClip.h"

#include "engine/audio/Sound.h"
#include "engine/core/Exceptions.h"
#include "engine/core/PerRun.h"
#include "engine/log/Console.h"

namespace merivo {

static PerRun<std::vector<std::shared_ptr<const Samples>>> heard;

/// Those heard last, up to so many bytes. Whoever plays one holds it too.
static void KeepHeard(const std::shared_ptr<const Samples>& sound) {
    constexpr size_t most = 8 << 20;
    std::erase(*heard, sound);
    heard->push_back(sound);
    size_t first = heard->size() - 1;
    // Counts back from the newest, which stays whatever its size: of 5, 2 and 4 MiB the last two
    // make 6, and the 5 would exceed the 8, so it goes.
    for (size_t size = sound->Bytes(); first > 0 && (size += (*heard)[first - 1]->Bytes()) <= most;) first--;
    heard->erase(heard->begin(), heard->begin() + static_cast<ptrdiff_t>(first));
}

void AudioClip::Free() {
    if (heard.Exists()) std::erase(*heard, sound.lock());
    own = nullptr;
    sound = {};
    readFile = nullptr;
    decoding = {};
}

bool AudioClip::Decode(std::string_view file) {
    readFile = [file = std::make_shared<const std::string>(file)] { return file; };
    return Load();
}

void AudioClip::Prepare() {
    if (IsHere() || state == AudioClipLoadState::Failed || !readFile || decoding.valid()) return;
    // The file is fetched on this thread, and only the decoding runs on the other.
    decoding = std::async(std::launch::async,
                          [file = readFile()] { return std::make_shared<const Samples>(DecodeSound(file)); });
}

bool AudioClip::IsPreparing() const {
    return decoding.valid() && decoding.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

bool AudioClip::Load() {
    if (!readFile) return false;
    try {
        // Waits for a decoding that still runs, and throws here what was thrown there. It also
        // empties the future, so Prepare can start another one later.
        Take(decoding.valid() ? decoding.get() : std::make_shared<const Samples>(DecodeSound(readFile())));
        return true;
    } catch (const Exception& e) {
        Console::Error("Can't read a sound into " + ToText() + ": " + e.Message(), this);
        state = AudioClipLoadState::Failed;
        return false;
    }
}

void AudioClip::Take(std::shared_ptr<const Samples> samples) {
    sound = samples;
    length = samples->Length();
    state = AudioClipLoadState::Loaded;
    if (readFile) KeepHeard(samples);
    else own = std::move(samples);
}

void AudioClip::SetSamples(Samples samples) {
    readFile = nullptr;
    Take(std::make_shared<const Samples>(std::move(samples)));
}

std::shared_ptr<const Samples> AudioClip::Content() const {
    if (Known().state == AudioClipLoadState::Loaded && !IsHere()) const_cast<AudioClip*>(this)->Load();
    auto found = sound.lock();
    if (found && !own) KeepHeard(found);
    return found;
}

}
