/*
 * Plays a clip on a source and watches it frame by frame until it ends. Play hands its promise to
 * a routine that reports progress through it, and the promise in turn follows the routine: a
 * return resolves it, an exception rejects it. The routine passes through loading and starting,
 * then alternates between playing and paused. It judges what happened by comparing the source's
 * clip, position and playing state from one frame to the next.
 */
#include "foundation/extensions/AudioClips.h"

#include "engine/log/Console.h"
#include "engine/math/Numbers.h"
#include "engine/time/Clock.h"
#include "engine/time/Routine.h"
#include "foundation/execution/Execute.h"

namespace merivo {

namespace {

std::string Fixed(double number, int digits) {
    // The largest double has 309 digits before its point, which leaves room for the sign and the
    // few decimals asked for here.
    char text[400];
    std::snprintf(text, sizeof text, "%.*f", digits, number);
    return text;
}
std::string Text(float number) { return Value(number).ToText(); }
std::string Text(const AudioClip& clip) { return clip.Name() + " (" + Fixed(clip.Length(), 2) + "s)"; }

/// Real time and frames since it was made: "[0.01666667s | 1 frames]".
struct Patience {
    double time = Clock::RealTime();
    int frame = Clock::FrameCount();
    std::string ToText() const {
        return Fixed(Clock::RealTime() - time, 8) + "s | " + std::to_string(Clock::FrameCount() - frame) + " frames";
    }
};

/// Whether a source that plays now was there a frame ago: it has played on since.
bool HasPlayedOnFrom(float start, float time) { return std::abs(time - start) < Clock::UnscaledDeltaTime() + 0.05f; }

Routine Playing(Ref<AudioSource> source, Ref<AudioClip> clip, PlayAudioClipPromise promise) {
    if (source->IsPlaying() || source->Time() > 0) source->Stop();
    // A routine still watching this source can notice a different clip, but not the same one set
    // again. In that case the stop stands until the end of the frame before playing restarts.
    if (source->Clip() == clip) co_await Wait::EndOfFrame();

    Patience loading;
    source->SetClip(clip);
    if (clip->LoadState() != AudioClipLoadState::Loaded) {
        Console::Log("PlayAudioClipPromise - Waiting for clip to be loaded", source);
        // Waits for the end of Loading, not for Loaded, so that a failed load ends the wait too
        // and becomes a cancellation below.
        Wait untilLoaded = Wait::Until([clip] { return clip->LoadState() != AudioClipLoadState::Loading; });
        co_await std::move(untilLoaded);
        if (clip->LoadState() != AudioClipLoadState::Loaded)
            throw CancelledException("Clip " + clip->Name() + " can't be played");
        Console::Log("PlayAudioClipPromise - Clip " + Text(*clip) + " loaded, time taken: [" + loading.ToText() + "]",
                     source);
    }

    source->Play();
    std::string message = "PlayAudioClipPromise - Playing clip '" + clip->Name() + "' (" + Text(clip->Length()) + "s)";
    if (!source->IsPlaying()) {
        Patience starting;
        // Unscaled time runs on at a time scale of zero, so this one second also passes while the
        // game is paused.
        const double latestStart = Clock::UnscaledTime() + 1;
        while (!source->IsPlaying()) {
            // One that is switched off, or whose loudspeakers were unplugged, never begins.
            if (Clock::UnscaledTime() >= latestStart)
                throw CancelledException("Clip " + clip->Name() + " doesn't begin to play");
            co_await Wait::NextFrame();
        }
        message = "Playing clip '" + clip->Name() + "' (" + Text(clip->Length()) + "s) after waiting (" +
                  starting.ToText() + ")";
    }
    Console::Log(message, source);
    promise.ReportProgress(0);

    // Each round is a stretch of playing followed by a pause; only a return or an exception leaves
    // the loop.
    for (float lastTime = source->Time();;) {
        for (; source->IsPlaying(); co_await Wait::NextFrame()) {
            if (source->Clip() != clip) throw CancelledException("Clip was changed.");
            float time = source->Time();
            // A position that moves back is a loop, a replay or an edit. With a frame of 0.02 s,
            // anything below 0.07 s counts as begun again and cancels; a jump back to a later
            // position is only logged and followed.
            if (time < lastTime) {
                if (source->IsLooping()) throw CancelledException("AudioSource is loop-playing");
                if (HasPlayedOnFrom(0, time)) throw CancelledException("Clip was replayed before finishing");
                Console::Warning("AudioSource.time was edited to " + Text(time) + " from " + Text(lastTime), source);
            }
            lastTime = time;
            promise.ReportProgress(time / clip->Length());
        }

        float pausedAt = source->Time();
        // Not playing at position 0, or at the clip's length or beyond, counts as finished.
        // Anything between is a pause.
        if (Approximately(pausedAt, 0)) co_return;
        if (pausedAt >= clip->Length()) {
            Console::Log("PlayAudioClipPromise ~ Clip " + Text(*clip) + " played to end" +
                             (Approximately(pausedAt, clip->Length()) ? "" : "?"),
                         source);
            co_return;
        }

        Console::Warning("Clip " + clip->Name() + " paused @ " + Text(pausedAt), source);
        while (!source->IsPlaying()) {
            if (source->Clip() != clip) break;
            float time = source->Time();
            if (Approximately(time, pausedAt)) {
                co_await Wait::NextFrame();
            } else if (Approximately(time, 0)) {
                throw CancelledException("Clip " + clip->Name() + " stopped while paused at " + Text(pausedAt));
            } else {
                Console::Warning("Source time was changed to " + Text(time) + " while paused", source);
                // The new position becomes the one to compare with, so the edit is logged once and
                // a resume is measured from there.
                pausedAt = time;
            }
        }
        if (source->Clip() != clip) throw CancelledException("AudioSource.clip was changed while paused");
        // Starts the comparison afresh; otherwise a position moved back during the pause would be
        // taken for a replay or an edit.
        lastTime = source->Time();
        if (HasPlayedOnFrom(pausedAt, lastTime))
            Console::Log("Clip " + Text(*clip) + " resumed @ " + Text(lastTime), source);
        else Console::Warning("Clip " + Text(*clip) + " restarted @ " + Text(lastTime), source);
    }
}

}

PlayAudioClipPromise AudioClipExtensions::Play(const Ref<AudioSource>& source, const Ref<AudioClip>& clip) {
    PlayAudioClipPromise promise;
    promise.Follow(Execute::RoutineAsPromise(Playing(source, clip, promise), source));
    return promise;
}

}
