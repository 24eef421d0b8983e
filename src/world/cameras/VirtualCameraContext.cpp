/*
 * Keeps named groups of cameras on a shared stack, where the context with the highest priority
 * decides which of its cameras are enabled. Each context remembers a flag for each of its cameras,
 * so it can be switched off and later restored as it was. Changes of the stack run through
 * ChangeStack, which compares the current context before and after and hands the cameras over. The
 * default context is made on first use, collects the cameras of loaded scenes and stays on the
 * stack. The others live until they are destroyed or the scene they belong to is unloaded.
 */
#include "world/cameras/VirtualCameraContext.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "foundation/extensions/Strings.h"
#include "foundation/logging/Log.h"
#include "services/config/App.h"

namespace merivo {

namespace {

using Contexts = std::vector<Ref<VirtualCameraContext>>;

struct State {
    Ref<VirtualCameraContext> standard; ///< "Default"
    Contexts all, stack;                ///< in the order in which they came
};
PerRun<State> state;

/// The highest priority first; among equals the one that came earlier.
Contexts Sorted(Contexts contexts) {
    // Priorities 5, 9, 5 become 9, 5, 5, with the two fives in their old order; an unstable sort
    // could swap them and change the current context for no reason. The vector is a copy, so the
    // stored order stays that of arrival.
    std::ranges::stable_sort(contexts, std::greater(), [](auto& context) { return context->Priority(); });
    return contexts;
}

/// Lets the cameras follow a change of the stack.
template <class Change>
void ChangeStack(Change change) {
    auto before = VirtualCameraContext::Current();
    change();
    auto now = VirtualCameraContext::Current();
    // The old context goes off before the new one comes on, so a camera that belongs to both ends
    // up as the new one wants it.
    if (before && before != now && before->IsActive()) before->Deactivate();
    // This also runs when the current context stayed the same, and then writes its flags to its
    // cameras once more.
    if (now) now->Activate();
}

}

void VirtualCameraContext::CameraState::Describe(TypeBuilder<CameraState>& type) { type.Refers(&CameraState::camera); }

void VirtualCameraContext::Describe(TypeBuilder<VirtualCameraContext>& type) {
    type.Refers(&VirtualCameraContext::states).Refers(&VirtualCameraContext::creationScene);
}

VirtualCameraContext::VirtualCameraContext(std::string name, int priority)
    : priority(priority), originalPriority(priority) {
    SetName(std::move(name));
}

const Ref<VirtualCameraContext>& VirtualCameraContext::Default() {
    if (!state->standard) {
        // Stored before anything below runs, because AddScene calls Default again and would
        // otherwise enter this block a second time.
        state->standard = New<VirtualCameraContext>(std::string(DefaultName), DefaultPriority);
        state->all.push_back(state->standard);
        Scenes::SceneLoaded().AddListener([](const Ref<Scene>& scene, LoadMode) { AddScene(scene); });
        Scenes::SceneUnloaded().AddListener([](const Ref<Scene>& scene) { SceneUnloaded(scene); });
        // On the stack before it is activated, since Activate warns about a context that isn't.
        // ChangeStack isn't needed, as there is no earlier context to switch off.
        state->stack.push_back(state->standard);
        state->standard->Activate();
        for (auto& scene : Scenes::Loaded())
            if (scene->IsLoaded()) AddScene(scene); // the others tell when they are
    }
    return state->standard;
}

void VirtualCameraContext::AddScene(const Ref<Scene>& scene) {
    if (!scene->IsLoaded()) return Console::Warning("Scene not loaded?..." + scene->Name());
    // Cameras on inactive objects are taken too, so the context already knows them when their
    // objects are switched on.
    for (auto& root : scene->RootObjects()) Default()->AddCameras(root->FindAllBelow<VirtualCamera>(Inactive::Include));
}

void VirtualCameraContext::SceneUnloaded(const Ref<Scene>& scene) {
    // Drops the cameras that went with the scene before the contexts that belong to it are
    // destroyed.
    Default()->Prune();
    // The loop runs over a copy, because Destroy erases the context from the list itself.
    for (auto& context : Contexts(state->all))
        if (context->creationScene == scene && !context->IsDefaultContext()) context->Destroy(true);
}

Ref<VirtualCameraContext> VirtualCameraContext::Create(const std::string& name, int priority, const Cameras& cameras) {
    Default();
    if (IsNullOrWhiteSpace(name))
        throw ArgumentException("context name cannot be empty or only be whitespace", "contextName");
    if (priority < 0) throw ArgumentException("Priority must be greater than -1", "contextPriority");
    if (name == DefaultName)
        throw ArgumentException("The context name 'Default' is reserved because it is automatically created.",
                                "contextName");
    if (Exists(name))
        throw ArgumentException("Context '" + name + "' already exists, context names are case-insensitive.", "name");
    auto context = New<VirtualCameraContext>(name, priority);
    // While scenes change, the active one can still be that which is about to go.
    if (!cameras.empty() && cameras.front()) context->creationScene = cameras.front()->Host().GetScene();
    if (!context->creationScene) context->creationScene = Scenes::Active();
    state->all.push_back(context);
    // All given cameras are recorded as on, so a later push shows all of them. The context isn't
    // on the stack yet; pushing it is left to the caller.
    context->AddCameras(cameras, true);
    return context;
}

Ref<VirtualCameraContext> VirtualCameraContext::TryGet(std::string_view name) {
    Default();
    for (auto& context : state->all)
        if (EqualsIgnoringCase(context->Name(), name)) return context;
    return {};
}

Ref<VirtualCameraContext> VirtualCameraContext::Get(const std::string& name) {
    auto context = TryGet(name);
    if (!context) throw ArgumentException("Context does not exist: " + name, "contextName");
    return context;
}

Ref<VirtualCameraContext> VirtualCameraContext::Current() {
    Default();
    // Sorted anew for each call, so a changed priority counts at once and the stack itself needn't
    // be kept in order.
    auto contexts = Sorted(state->stack);
    return contexts.empty() ? nullptr : contexts.front();
}

std::vector<Ref<VirtualCameraContext>> VirtualCameraContext::All() {
    Default();
    return Sorted(state->all);
}

void VirtualCameraContext::Push(const Ref<VirtualCameraContext>& context) {
    if (!TryPush(context)) Console::Warning("Context already present on the stack: " + context->Name());
}

bool VirtualCameraContext::TryPush(const Ref<VirtualCameraContext>& context) {
    if (context == nullptr) throw ArgumentNullException("context");
    if (context->isDestroyed) throw ArgumentException("Destroyed contexts cannot be pushed", "context");
    // A context is on the stack at most once; a second push changes neither its place nor its
    // cameras.
    if (context->IsOnStack()) return false;
    // Being pushed doesn't mean being shown: with 10 as the current priority, a context of 5 waits
    // below it and the cameras of the 10 stay on.
    ChangeStack([&] { state->stack.push_back(context); });
    return true;
}

void VirtualCameraContext::Push(const std::string& name) {
    if (!TryPush(name)) throw ArgumentException("Context does not exist: " + name, "contextName");
}

bool VirtualCameraContext::TryPush(const std::string& name) {
    auto context = TryGet(name);
    // The result tells whether the name is known. A context that is on the stack already brings a
    // warning from Push, and still true.
    if (context) Push(context);
    return context != nullptr;
}

Ref<VirtualCameraContext> VirtualCameraContext::Pop() {
    auto current = Current();
    // The last context stays on the stack but is returned like a popped one, so a loop that pops
    // until it gets null wouldn't end.
    if (state->stack.size() <= 1) return current;
    // What goes is the context with the highest priority, which needn't be the one that was pushed
    // last.
    ChangeStack([&] { std::erase(state->stack, current); });
    return current;
}

void VirtualCameraContext::ClearStack() {
    auto& standard = Default();
    // The other contexts leave the stack but stay in the list of all, so they can be found by name
    // and pushed again.
    ChangeStack([&] { state->stack = {standard}; });
}

std::vector<Ref<VirtualCameraContext>> VirtualCameraContext::PopAllAbove(const Ref<VirtualCameraContext>& context) {
    if (context == nullptr) throw ArgumentNullException("context");
    if (context->isDestroyed) throw ArgumentException("using destroyed context", "context");
    if (!context->IsOnStack()) throw ArgumentException("The supplied context is not the stack.");
    Contexts popped = Sorted(state->stack);
    // Above means earlier in the order of priority, not pushed later: with 9, 5 and 2 on the stack
    // and the 5 given, just the 9 is popped. The context itself stays, and the result has the
    // highest first.
    popped.erase(std::ranges::find(popped, context), popped.end());
    if (!popped.empty())
        ChangeStack([&] {
            for (auto& each : popped) {
                std::erase(state->stack, each);
                // ChangeStack would switch off just the one that was current, while others among
                // these may have been activated below it.
                each->Deactivate();
            }
        });
    return popped;
}

bool VirtualCameraContext::Remove(const Ref<VirtualCameraContext>& context) {
    if (context == nullptr) throw ArgumentNullException("context");
    if (context->IsDefaultContext())
        throw ArgumentException("The default context cannot be removed from the context-stack", "context");
    if (!context->IsOnStack()) return false;
    ChangeStack([&] {
        std::erase(state->stack, context);
        if (context->isActive) context->Deactivate(); // also when it was activated below another one
    });
    return true;
}

bool VirtualCameraContext::Remove(const std::string& name) {
    if (EqualsIgnoringCase(name, DefaultName))
        throw ArgumentException("The default context cannot be removed from the context-stack", "contextName");
    if (auto context = TryGet(name)) return Remove(context);
    Console::Warning("Context does not exist:  " + name);
    return false;
}

void VirtualCameraContext::Destroy(const std::string& name) {
    if (name == DefaultName) throw ArgumentException("The default context cannot be destroyed", "contextName");
    if (auto context = TryGet(name)) context->Destroy(true);
    else Console::Warning("Context does not exist: " + name);
}

bool VirtualCameraContext::TryPushToTop(const std::string& name) {
    auto context = TryGet(name);
    if (context) context->PushToTop();
    return context != nullptr;
}

void VirtualCameraContext::PushToTop(const std::string& name) {
    if (!TryPushToTop(name)) throw ArgumentException("Context does not exist " + name, "contextName");
}

void VirtualCameraContext::LogStackState() {
    Default();
    std::string text = "VirtualCameraContext.StackState:\n";
    for (auto& context : Sorted(state->stack)) text += context->ToText() + "\n";
    Console::Log(text);
}

void VirtualCameraContext::PushToTop() {
    if (IsDefaultContext())
        return Console::Warning("The default context 'Default' cannot be moved around in the context-stack.");
    // With 10 as the current priority a context of 5 is raised to 110, and one that is current
    // itself keeps its own. The raise comes before the push, so the context enters the stack
    // already in front and the cameras change once.
    if (auto current = Current(); current && current->priority != priority) SetPriority(current->priority + 100);
    if (!IsOnStack()) PushSelf();
}

void VirtualCameraContext::SetPriority(int value) {
    if (value == priority) return;
    if (value < 0)
        return Console::Warning(
            "A context's priority cannot be set lower or equal to the default context's priority, which is -1");
    if (IsDefaultContext()) return Console::Warning("The default context's priority cannot be changed.");
    // Read before the new value is set, because Current sorts by priority. If the context isn't on
    // the stack, both answers are the same and no camera is touched.
    auto before = Current();
    priority = value;
    if (auto now = Current(); now != before) {
        before->Deactivate();
        now->Activate();
    }
}

void VirtualCameraContext::Record(const std::function<bool(const CameraState&)>& isOn) {
    // Destroyed cameras have to go first, since the loop and the tests given to it use each camera
    // without asking whether it still exists.
    Prune();
    for (auto& [camera, wasOn] : states) {
        // The flag is written even while the context is inactive, so a selection can be prepared
        // before a push; the cameras follow with the next Activate.
        wasOn = isOn({camera, wasOn});
        if (isActive) camera->SetEnabled(wasOn);
    }
}

void VirtualCameraContext::Activate() {
    if (!IsOnStack()) Console::Warning("Context activated off-stack: " + Name());
    // Set before Record, which touches the cameras only in an active context. The stored flag
    // itself serves as the test there, so the selection stays as it is and is merely applied.
    isActive = true;
    Record(&CameraState::isOn);
}

void VirtualCameraContext::Deactivate() {
    isActive = false;
    Prune();
    // Only the cameras are switched off. Their flags stay, so that Activate can bring back the
    // same selection.
    for (auto& [camera, isOn] : states) camera->SetEnabled(false);
}

void VirtualCameraContext::Destroy(bool deactivate) {
    if (IsDefaultContext()) return Console::Error("The default context cannot be destroyed.");
    // Marked at once, so a second call ends here and TryPush refuses the context from now on.
    if (std::exchange(isDestroyed, true)) return;
    Ref<VirtualCameraContext> self = this;
    // Needs the list of cameras and so comes before that is cleared. Without it the cameras are
    // left as they are.
    if (deactivate) Deactivate();
    states.clear();
    std::erase(state->all, self);
    if (Allow(App::GetDebugLevel(), DebugLevel::Info)) Console::Log("Context destroyed: " + Name());
    // Else every camera would stay off when the current context goes with its scene.
    if (IsOnStack()) ChangeStack([&] { std::erase(state->stack, self); });
    else if (Allow(App::GetDebugLevel(), DebugLevel::Warning))
        Console::Warning("Context '" + Name() + "' already destroyed.");
    // Comes last, because the steps above still use the name of this object and its place on the
    // stack.
    DestroyNow(self);
}

bool VirtualCameraContext::IsOnStack() const {
    return std::ranges::any_of(state->stack, [this](auto& context) { return context == this; });
}

bool VirtualCameraContext::HasActiveCameras() const {
    return std::ranges::any_of(VirtualCameras(), &VirtualCamera::IsActiveAndEnabled, &Ref<VirtualCamera>::operator*);
}

VirtualCameraContext::Cameras VirtualCameraContext::VirtualCameras() const {
    Cameras living;
    // The list isn't pruned in a const method, so destroyed cameras are skipped instead.
    for (auto& [camera, isOn] : states)
        if (camera) living.push_back(camera);
    return living;
}

VirtualCameraContext::CameraState* VirtualCameraContext::Find(const Ref<VirtualCamera>& camera) const {
    for (auto& known : states)
        if (known.camera == camera) return const_cast<CameraState*>(&known);
    return nullptr;
}

void VirtualCameraContext::Prune() {
    // AddCamera refuses null, so an empty entry stands for a camera that was destroyed after it
    // was added.
    std::erase_if(states, [](auto& known) { return !known.camera; });
}

bool VirtualCameraContext::IsCameraActive(const Ref<VirtualCamera>& camera) const {
    auto* known = Find(camera);
    // This is the recorded flag, which can be true while the context is inactive and the camera
    // itself is off.
    return known && known->isOn;
}

void VirtualCameraContext::AddCamera(const Ref<VirtualCamera>& virtualCamera, std::optional<bool> enabled) {
    if (!virtualCamera) throw ArgumentNullException("virtualCamera");
    // Adding a camera again doesn't change its recorded flag, even if another value is given.
    if (Contains(virtualCamera)) return;
    // Without a given value the present state of the camera is recorded and the camera isn't
    // touched. A given value reaches it at once only in an active context, else with the next
    // Activate.
    states.push_back({virtualCamera, enabled.value_or(virtualCamera->IsEnabled())});
    if (isActive && enabled) virtualCamera->SetEnabled(*enabled);
}

void VirtualCameraContext::AddCameras(const Cameras& virtualCameras, std::optional<bool> enabled) {
    for (auto& camera : virtualCameras) AddCamera(camera, enabled);
}

void VirtualCameraContext::RemoveCamera(const Ref<VirtualCamera>& camera, std::optional<bool> enabled) {
    if (!Contains(camera)) return;
    std::erase_if(states, [&](auto& known) { return known.camera == camera; });
    // Without a given value the camera keeps the state it has, since no flag of this context
    // applies to it from here on.
    if (enabled && camera) camera->SetEnabled(*enabled);
}

void VirtualCameraContext::RemoveCameras(const Cameras& virtualCameras, std::optional<bool> enabled) {
    for (auto& camera : virtualCameras) RemoveCamera(camera, enabled);
}

void VirtualCameraContext::SetActiveCameras(const Cameras& virtualCamerasToShow) {
    // The cameras of this context that aren't listed go off, and listed ones that it doesn't know
    // are ignored. An empty list therefore leaves none on.
    Record([&](auto& known) {
        return std::ranges::find(virtualCamerasToShow, known.camera) != virtualCamerasToShow.end();
    });
}

void VirtualCameraContext::SetActiveCameras(const std::vector<std::string>& names) {
    Record([&](auto& known) { return std::ranges::find(names, known.camera->Name()) != names.end(); });
}

void VirtualCameraContext::SetActiveCamera(const Ref<VirtualCamera>& virtualCamera) {
    if (!virtualCamera) throw ArgumentNullException("virtualCamera");
    SetActiveCameras(Cameras{virtualCamera});
}

void VirtualCameraContext::SetActiveCamera(const std::string& cameraName) {
    // The first camera with the name is shown alone, while the overload for a list of names shows
    // all that share it. An unknown name leaves the selection as it was.
    for (auto& camera : VirtualCameras())
        if (camera->Name() == cameraName) return SetActiveCamera(camera);
    Console::Error("VirtualCamera with name " + cameraName + " not found in context " + Name());
}

Ref<VirtualCameraContext> VirtualCameraContext::Clone(const std::string& cloneName) const {
    if (isDestroyed) throw InvalidOperationException("Cannot clone destroyed context");
    if (IsNullOrWhiteSpace(cloneName)) throw ArgumentException("name cannot be null/empty or whitespace", "cloneName");
    if (Exists(cloneName)) throw ArgumentException("name already in use " + cloneName, "cloneName");
    // Created without cameras, because passing them would record each one as on. The loop below
    // copies the flags instead, so a camera that was off in the original stays off in the clone.
    auto clone = Create(cloneName, priority);
    for (auto& [camera, isOn] : states)
        if (camera) clone->states.push_back({camera, isOn});
    return clone;
}

std::string VirtualCameraContext::ToText() const {
    std::vector<std::string> cameras;
    // The dot shows whether the camera is enabled right now, which can differ from the flag
    // recorded here while the context is inactive.
    for (auto& camera : VirtualCameras())
        cameras.push_back(camera->Name() + " ~ (" + (camera->IsEnabled() ? "●" : " ") + ")");
    return ToStringSimple() + " [" + Join(", ", cameras) + "]";
}

std::string VirtualCameraContext::ToStringSimple() const {
    // An active context is green with at least one working camera and red without; an inactive one
    // has no colour.
    std::string name = isActive ? WrapWithTagParam(Name(), "color", HasActiveCameras() ? "green" : "red") : Name();
    return name + " (" + std::to_string(priority) + ")";
}

void VirtualCameraContextBehavior::Describe(TypeBuilder<VirtualCameraContextBehavior>& type) {
    type.Field("contextName", &VirtualCameraContextBehavior::contextName)
        .Field("initialPriority", &VirtualCameraContextBehavior::initialPriority)
        .Refers(&VirtualCameraContextBehavior::context)
        .Method("ActivateContext", &VirtualCameraContextBehavior::ActivateContext)
        .Method("DeactivateContext", &VirtualCameraContextBehavior::DeactivateContext)
        .Method("PushToTop", &VirtualCameraContextBehavior::PushToTop)
        .Method("PushSelf", &VirtualCameraContextBehavior::PushSelf)
        .Method("PopSelf", &VirtualCameraContextBehavior::PopSelf)
        .Method("ResetPriority", &VirtualCameraContextBehavior::ResetPriority)
        .Method("SetPriority", &VirtualCameraContextBehavior::SetPriority, {"priority"});
}

void VirtualCameraContextBehavior::Created() {
    // Create throws if the name is blank or taken, or the priority negative, so behaviours that
    // exist at the same time need different names. The context isn't pushed here and shows nothing
    // until something does that.
    context = VirtualCameraContext::Create(contextName, initialPriority,
                                           Host().FindAllBelow<VirtualCamera>(Inactive::Include));
}

}
