/*
 * Objects end in stages. `Destroy` only queues them, `Flush` destroys what is queued, and `Die`
 * marks an object as dead and ends what it owns. The `dead` list then holds the object until
 * `DropOldReferences` clears its references in a later frame.
 */
#include "engine/core/Object.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/time/Clock.h"

namespace merivo {

namespace {

struct State {
    std::vector<Ref<Object>> asked;
    std::vector<std::pair<Ref<Object>, int>> dead; ///< with the frame of their end
    ~State() {
        for (auto& [object, frame] : dead) DropReferences(*object);
    }
};
PerRun<State> state;

}

Object::Object() {
    static int lastId = 0;
    instanceId = ++lastId;
}

void Object::Describe(TypeBuilder<Object>& type) { type.Refers(&Object::owned); }

std::string Object::ToText() const { return Name() + " (" + GetType().Name() + ")"; }

void Object::Own(Ref<Owned> wait) {
    if (!IsAlive()) return wait->End();
    // Finished waits are swept out only when the vector would have to grow, so that a long-lived
    // object doesn't collect them and most calls stay cheap.
    if (owned.size() == owned.capacity()) std::erase_if(owned, [](auto& known) { return known->IsOver(); });
    owned.push_back(std::move(wait));
}

void Object::Die() {
    if (!isAlive) return;
    isAlive = false;
    state->dead.emplace_back(this, Clock::FrameCount());
    // The list is taken out first, so that nothing `End` calls can change it during the loop.
    for (auto& wait : std::exchange(owned, {}))
        if (!wait->IsOver()) Console::Guard(this, [&] { wait->End(); });
    Free();
}

void Destroy(const Ref<Object>& object) {
    if (object) state->asked.push_back(object);
}

void DestroyNow(const Ref<Object>& object) {
    if (!object || !object->CanBeDestroyed()) return;
    Ref<Object> kept = object; // the caller's reference may lie in what dies
    kept->BeDestroyed();
}

void Destruction::Flush() {
    // What hooks destroy meanwhile goes in the same pass.
    for (size_t i = 0; i < state->asked.size(); i++) DestroyNow(Ref<Object>(state->asked[i]));
    state->asked.clear();
}

void Destruction::DropOldReferences() {
    // Dropping may end further objects, which then wait for their own turn.
    auto& dead = state->dead;
    // Entries are in the order of their frames. With 7, 7 and 8 in frame 8, the first two go.
    auto young = std::ranges::find_if(dead, [](auto& entry) { return entry.second == Clock::FrameCount(); });
    std::vector old(std::make_move_iterator(dead.begin()), std::make_move_iterator(young));
    dead.erase(dead.begin(), young);
    for (auto& [object, frame] : old) DropReferences(*object);
}

}
