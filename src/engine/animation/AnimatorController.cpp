/*
 * Turns the names that authors write in a controller into numbers, so that playback needs no
 * search by name. Once a document is read, Prepare goes through the layers, their states and
 * exits, fills the lists of parameters and played clips as it meets names, and stores an index for
 * each, with -1 for none. Names that lead nowhere are gathered on the way and thrown as one
 * exception at the very end, after the rest is resolved. Each run clears both lists first, so
 * numbers taken before it may no longer fit.
 */
#include "engine/animation/AnimatorController.h"

#include "engine/core/Exceptions.h"

namespace merivo {

void AnimatorController::Describe(TypeBuilder<AnimatorController>& type) {
    // What Prepare works out, such as lengths and numbers, is no field: it follows from the
    // authored members after reading.
    type.Field("clips", &AnimatorController::clips)
        .Field("root", &AnimatorController::root)
        .Field("layers", &AnimatorController::layers)
        .Refers(&AnimatorController::playedClips)
        .AfterReading(&AnimatorController::Prepare);
}

void AnimatorController::Exit::Describe(TypeBuilder<Exit>& type) {
    type.Field("to", &Exit::to)
        .Field("parameter", &Exit::parameter)
        .Field("above", &Exit::above)
        .Field("below", &Exit::below)
        .Field("fade", &Exit::fade);
}

void AnimatorController::Moment::Describe(TypeBuilder<Moment>& type) {
    type.Field("method", &Moment::method).Field("time", &Moment::time);
}

void AnimatorController::Change::Describe(TypeBuilder<Change>& type) {
    type.Field("object", &Change::object).Field("property", &Change::property).Field("curve", &Change::curve);
}

void AnimatorController::State::Describe(TypeBuilder<State>& type) {
    type.Field("name", &State::name)
        .Field("clip", &State::clip)
        .Field("speed", &State::speed)
        .Field("pace", &State::pace)
        .Field("trigger", &State::trigger)
        .Field("next", &State::next)
        .Field("loops", &State::loops)
        .Field("fade", &State::fade)
        .Field("exits", &State::exits)
        .Field("events", &State::events)
        .Field("changes", &State::changes);
}

void AnimatorController::Layer::Describe(TypeBuilder<Layer>& type) {
    type.Field("name", &Layer::name)
        .Field("weight", &Layer::weight)
        .Field("weightBy", &Layer::weightBy)
        .Field("bones", &Layer::bones)
        .Field("states", &Layer::states)
        .Field("exits", &Layer::exits);
}

int AnimatorController::Layer::Find(std::string_view state) const {
    auto found = std::ranges::find(states, state, &State::name);
    // Of two states with the same name the first wins; the second can't be reached by its name.
    return found != states.end() ? static_cast<int>(found - states.begin()) : -1;
}

int AnimatorController::FindParameter(std::string_view name) const {
    auto found = std::ranges::find(parameters, name);
    return found != parameters.end() ? static_cast<int>(found - parameters.begin()) : -1;
}

int AnimatorController::AddParameter(const std::string& name) {
    // No name means no parameter and gives -1. A known name gets its old number back, so a trigger
    // and a pace that are called the same share one value.
    if (name.empty()) return -1;
    int known = FindParameter(name);
    if (known >= 0) return known;
    parameters.push_back(name);
    return static_cast<int>(parameters.size()) - 1;
}

void AnimatorController::Prepare() {
    parameters.clear();
    playedClips.clear();
    problems.clear();
    for (auto& layer : layers) Prepare(layer);
    // By now all layers have their numbers, so who catches this still has a controller in which
    // just the bad names are -1.
    if (!problems.empty()) throw FormatException(std::exchange(problems, {}));
}

void AnimatorController::Note(const std::string& problem) { problems += (problems.empty() ? "" : "; ") + problem; }

void AnimatorController::Prepare(Layer& layer) {
    layer.weightNumber = AddParameter(layer.weightBy);
    for (auto& state : layer.states) Prepare(layer, state);
    Prepare(layer, layer.exits);
}

void AnimatorController::Prepare(Layer& layer, State& state) {
    state.triggerNumber = AddParameter(state.trigger);
    state.paceNumber = AddParameter(state.pace);
    // Both an empty name and an unknown one end as -1, but only the unknown one is noted below as
    // a mistake.
    state.clipNumber = state.clip.empty() ? -1 : FindClip(state.clip);
    // Lengths only grow further down, so a second Prepare has to start from 0 again.
    state.clipPace = state.length = 0;
    state.startsAgain = false;
    if (state.clipNumber >= 0) {
        auto& clip = *playedClips[state.clipNumber];
        state.length = clip.length;
        state.startsAgain = clip.isLooping;
        state.clipPace = clip.speed;
        auto way = std::ranges::find(clip.tracks, root, &AnimationClip::Track::bone);
        // A clip that tells no speed is measured by its root track, from the first position to the
        // last, along the ground. From (0, 1, 0) to (3, 1, 4) in 2 seconds is 5 / 2 = 2.5 per
        // second. One that ends where it began stays at 0.
        if (state.clipPace == 0 && clip.length > 0 && way != clip.tracks.end() && !way->positions.IsEmpty()) {
            Vector3 covered = way->positions.values.back() - way->positions.values.front();
            state.clipPace = Vector3(covered.x, 0, covered.z).Length() / clip.length;
        }
    } else if (!state.clip.empty()) {
        Note("\"" + state.name + "\" plays \"" + state.clip + "\", which is no clip");
    }
    // The state lasts as long as the longest of its clip, curves and timed events: a clip of 1
    // second with a curve of 1.5 and an event at 2 makes 2. Events at INFINITY belong to the end
    // and must not count, else it would never come.
    for (auto& change : state.changes) state.length = std::max(state.length, change.curve.Duration());
    for (auto& event : state.events)
        if (event.time < INFINITY) state.length = std::max(state.length, event.time);

    state.nextState = layer.Find(state.next);
    if (state.nextState < 0 && !state.next.empty())
        Note("after \"" + state.name + "\" comes \"" + state.next + "\", which is no state");
    // The author's word goes before the clip's, but a next state wins over both, and a length of 0
    // has no round to repeat.
    state.startsAgain = state.loops.value_or(state.startsAgain) && state.nextState < 0 && state.length > 0;
    Prepare(layer, state.exits);
}

// States are looked up in this layer alone, so an exit can't lead into another one. An exit to
// nowhere stays in the list with state -1, and an empty target is noted too.
void AnimatorController::Prepare(Layer& layer, std::vector<Exit>& exits) {
    for (auto& exit : exits) {
        exit.number = AddParameter(exit.parameter);
        exit.state = layer.Find(exit.to);
        if (exit.state < 0) Note("an exit leads to \"" + exit.to + "\", which is no state");
    }
}

// Clips already in use are searched first, so that states with the same clip share a number.
// Otherwise the first model file that has the name provides it; empty entries are passed over.
int AnimatorController::FindClip(const std::string& name) {
    auto known = std::ranges::find(playedClips, name, [](auto& clip) { return clip->Name(); });
    if (known != playedClips.end()) return static_cast<int>(known - playedClips.begin());
    for (auto& file : clips)
        if (auto clip = file ? file->Find(name) : nullptr) {
            playedClips.push_back(clip);
            return static_cast<int>(playedClips.size()) - 1;
        }
    return -1;
}

}
