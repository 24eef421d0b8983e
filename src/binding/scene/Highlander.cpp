/*
 * Keeps one registered instance for each singleton class. An instance comes in through its own
 * created hook, or through Locate, which searches active objects, then inactive ones, and makes
 * one as a last resort. When a second one appears, a transient class lets the newer instance take
 * over, while a persistent class keeps the older. What is logged on the way depends on a debug
 * singleton that is managed by the same code.
 */
#include "binding/scene/Highlander.h"

#include "engine/log/Console.h"
#include "engine/scene/Scene.h"

namespace merivo {

static constexpr const char* sign = "[Highlander] ";

// Asks Exists() first, so that merely tracing never searches for a debug object or creates one.
// That also keeps the traces of Initialize from leading back into Locate.
DebugLevel HighlanderDebug::DebugLevelGlobal() { return Exists() ? Self()->DebugFilter() : DebugLevel::Warning; }

void HighlanderDebug::OnAwake() {
    SetName("[" + GetType().Name() + "]");
    Console::Log(Log::Method(this, "OnAwake"), this);
}

static void Trace(DebugLevel level, const Landerbase& lander, const char* what) {
    if (!Allow(HighlanderDebug::DebugLevelGlobal(), level)) return;
    Console::Log(lander.GetType().Name() + what, &lander.SharedPart());
}

static void Warn(std::string text, const Landerbase& lander) {
    if (Allow(HighlanderDebug::DebugLevelGlobal(), DebugLevel::Warning))
        Console::Warning(std::move(text), &lander.SharedPart());
}

// Looking it up

static std::vector<Ref<LowlanderBase>> FindAll(const Type& type, Inactive inactive) {
    auto found = Scenes::FindAllActive<LowlanderBase>(inactive);
    // The test is on the run-time type, so instances of derived classes count as well.
    std::erase_if(found, [&](auto& lander) { return !lander->GetType().IsA(type); });
    return found;
}

void LowlanderBase::Locate(Registration& instance, const Type& type) {
    auto active = FindAll(type, Inactive::Skip);
    if (!active.empty()) {
        instance = active.front();
    } else if (auto all = FindAll(type, Inactive::Include); !all.empty()) {
        if (all.size() > 1) {
            Console::Error("Detected more than one " + type.Name() + "!");
            for (size_t i = 0; i < all.size(); i++)
                Console::Error("Instance nr. " + std::to_string(i + 1) + " is attached to " + all[i]->Name(), all[i]);
        }
        instance = all.front();
        Console::Log(sign + ("Located " + type.Name()) + ". It is not active in hierarchy.", instance);
    } else {
        auto object = SceneObject::Create({});
        instance = As<LowlanderBase>(object->AddComponent(type));
        object->SetName(sign + type.FullName());
        Console::Log(sign + ("An instance of " + type.FullName()) + " is needed in the scene,\nso '" + object->Name() +
                         "' was created.",
                     instance);
        // The new instance must be ready before the caller gets it. If its created hook has
        // already run, the isInitialized flag turns this call into a no-op.
        Landerbase::Initialize(*instance);
        return;
    }
    if (active.size() < 2) return;
    Console::Error(sign + std::string("Something went really wrong  - there should never be more than 1 Highlander!"
                                      "The others will be destroyed, but you probably did something wrong."));
    // Of three active ones the first stays and two are destroyed, but only as components; their
    // objects remain.
    for (auto& other : active) {
        if (other == instance) continue;
        other->isSurplus = true;
        Destroy(other);
    }
}

// Its life

void LowlanderBase::Created() {
    Trace(DebugLevel::Verbose, *this, ".Created()");
    // Has to come before the duplicate check: it fills an empty registration, so the first
    // instance is not taken for a duplicate. OnAwake then runs for duplicates too.
    Initialize();
    if (IsDuplicateInstance() && !isSurplus) HandleDuplicateInstance();
    OnAwake();
}

void LowlanderBase::Initialize() {
    if (std::exchange(isInitialized, true)) return;
    Trace(DebugLevel::Verbose, *this, ".Initialize()");
    auto& registered = Registered();
    if (!registered) registered = this;
    if (IsTransient()) return;
    // This is the host of the registered instance, not of this one, so a persistent duplicate does
    // not make its own object survive scene loads.
    SceneObject& host = registered->Host();
    if (host.Parent())
        Console::Warning(
            Log::Method(registered, "Immortalize")
                .Warning(GetType().Name() + " is not on a root object. The root object now survives scene loads."),
            registered);
    Scenes::KeepAcrossScenes(host);
}

void LowlanderBase::HandleDuplicateInstance() {
    Trace(DebugLevel::Info, *this, ".HandleDuplicateInstance");
    auto& registered = Registered();
    if (!IsTransient()) {
        Warn("Non-transient " + GetType().Name() +
                 "s must be destroyed explicitly before spawning a new instance, the newly spawned instance will no "
                 "self-destruct",
             *this);
        return Destroy(&Host());
    }
    // The registration changes hands before the old instance is destroyed, so that its OnDestroyed
    // sees a duplicate and leaves the new entry alone. Merge comes in between, while the old data
    // is still there.
    auto replaced = std::exchange(registered, this);
    Merge(*replaced);
    if (Allow(HighlanderDebug::DebugLevelGlobal(), DebugLevel::Verbose))
        Console::Log("Destroying old highlander: " + GetType().Name(), this);
    Destroy(replaced);
    if (DestroySceneObjectOnDuplicate()) Destroy(&replaced->Host());
}

void LowlanderBase::OnDestroyed() {
    if (IsDuplicateInstance()) return Warn("Duplicate " + GetType().Name() + " instance destroyed at runtime.", *this);
    if (!IsTransient()) Console::Warning("Non-transient singleton destroyed... (" + GetType().Name() + ")", this);
    // Only the registered instance gets this far. With the entry empty, the next request searches
    // again.
    Registered() = nullptr;
}

}
