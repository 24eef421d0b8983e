/*
 * Flow nodes that fade the screen, announce a panel and switch the virtual camera. Input handlers
 * fill the fields, then BeginExecute starts the effect and returns at once. The flow goes on when
 * EndExecute is called later, from a promise, a delayed call or a routine, so a path that is meant
 * to continue has to reach it.
 */
#include "engine/cameras/CameraBrain.h"
#include "engine/log/Console.h"
#include "engine/time/Routine.h"
#include "flow/engine/nodes/NodeFactory.h"
#include "flow/nodes/FlowNodes.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/CompositeFormat.h"
#include "gui/Fader.h"
#include "services/texts/Texts.h"
#include "world/cameras/VirtualCameraContext.h"
#include "world/cameras/VirtualCameraManager.h"

namespace merivo {

namespace {

std::string Write(float number) { return FormatValue("{0}", number); }

// What both directions of fading share: the duration and the way they end.
class FadeNode : public ExecutionFluxNode {
    TYPE(FadeNode, ExecutionFluxNode)
public:
    explicit FadeNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("Duration", &FadeNode::duration);
    }

protected:
    /// Another fade may take over: the flow goes on then, else it would stand still for ever.
    void EndAfter(const Promise<>& fade) {
        // The order matters: Catch turns a cancelled fade into a normal end, and Then runs after
        // either. The other way round, a cancelled fade would skip EndExecute. Other exceptions
        // aren't caught here.
        fade.Catch<FadeCancelledException>([](auto&) {}).Then(this, [this] { EndExecute(); });
    }
    float duration = 0;
};

class FadeInNode : public FadeNode {
    TYPE(FadeInNode, FadeNode)
public:
    using FadeNode::FadeNode;

private:
    void BeginExecute() override { EndAfter(Fader::FadeIn(duration)); }
};

class FadeOutNode : public FadeNode {
    TYPE(FadeOutNode, FadeNode)
public:
    explicit FadeOutNode(NodePorts& ports) : FadeNode(ports) {
        RegisterInputHandler("Color", &FadeOutNode::color);
        RegisterInputHandler("Text", &FadeOutNode::token);
    }

private:
    void BeginExecute() override {
        // A token without an entry is shown as it stands, so a flow may also give plain text.
        std::string text = Texts::TryGet(token).value_or(token);
        Console::Log("FadeOut ~ duration: " + Write(duration) + ", text: " + text +
                     ", color: " + Value(color).ToText());
        EndAfter(Fader::FadeOut(duration, text, color));
    }
    Color color;
    std::string token;
};

/// Only says so: whoever has the panel listens to something else.
class ShowHidePanelNode : public ExecutionFluxNode {
    TYPE(ShowHidePanelNode, ExecutionFluxNode)
public:
    explicit ShowHidePanelNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("Panel", &ShowHidePanelNode::panel);
        RegisterInputHandler("Show", &ShowHidePanelNode::show);
        RegisterInputHandler("Duration", &ShowHidePanelNode::duration);
        RegisterInputHandler("Easing", &ShowHidePanelNode::easing);
    }

private:
    void BeginExecute() override {
        Console::Log((show ? "Show '" : "Hide '") + panel + "' over " + Write(duration) + " seconds, with easing " +
                     Value(easing).ToText());
        // The delay is fixed; the duration appears in the log line only.
        Execute::Delayed(1, Bind<&ShowHidePanelNode::EndExecute>(this));
    }
    std::string panel;
    bool show = false;
    float duration = 0;
    FlowEasing easing = FlowEasing::Linear;
};

class SwitchCameraNode : public ExecutionFluxNode {
    TYPE(SwitchCameraNode, ExecutionFluxNode)
public:
    explicit SwitchCameraNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("Camera", &SwitchCameraNode::name);
    }

private:
    void BeginExecute() override {
        auto camera = VirtualCameraManager::TryGetCamera(name);
        if (!camera) Console::Error("Failed to find virtual-camera '" + name + "'");
        // For a camera that wasn't found FindContext throws, so neither the switch nor the routine
        // is reached.
        FindContext(camera)->SetActiveCamera(camera);
        Execute::Routine(WaitForBlend(this, camera, CameraBrain::For(camera)));
    }

    /// An active one, or the first that has the camera; that one is active then.
    Ref<VirtualCameraContext> FindContext(const Ref<VirtualCamera>& camera) const {
        auto contexts = VirtualCameraContext::All();
        // Null is tested first, so Contains isn't asked about it; all contexts are dropped then,
        // and the exception below follows.
        std::erase_if(contexts, [&](auto& context) { return !camera || !context->Contains(camera); });
        if (contexts.empty())
            throw InvalidOperationException("No camera-context has the virtual-camera '" + name + "'");
        // An active context wins over an earlier inactive one: of an inactive A and an active B, B
        // is returned and the stack stays as it is. If both are inactive, A is pushed to the top.
        auto active = std::ranges::find_if(contexts, &VirtualCameraContext::IsActive, &Ref<VirtualCameraContext>::Get);
        if (active != contexts.end()) return *active;

        auto& context = contexts.front();
        Console::Warning("Virtual-camera '" + name + "' found in inactive camera-context '" + context->Name() +
                         "', context will be pushed onto the VirtualCameraContext-Stack");
        // Logged before and after the push, so that the log shows what it changed.
        VirtualCameraContext::LogStackState();
        context->PushToTop();
        VirtualCameraContext::LogStackState();
        return context;
    }

    // Static, with references as parameters: these live in the frame of the coroutine, so it
    // doesn't lean on a bare "this" across the frames it waits.
    static Routine WaitForBlend(Ref<SwitchCameraNode> node, Ref<VirtualCamera> camera, Ref<CameraBrain> brain) {
        // Waits for one frame at least, which lets the blend begin before it is asked for. The
        // loop ends when the blend is over, the brain is gone or another camera has taken over.
        do co_await Wait::EndOfFrame();
        while (brain && brain->IsBlending() && brain->IsLive(camera));
        // The node may have ended during the wait, and then there is no flow to continue.
        if (!node->IsAlive()) co_return;
        if (!brain || !brain->IsLive(camera))
            Console::Warning("Switching to virtual-camera failed: " + node->name, camera);
        // Reached after the warning as well: a failed switch doesn't hold up the flow.
        node->EndExecute();
    }
    std::string name;
};

}

void AddScreenNodes() {
    NodeFactory::Add<FadeInNode>("FadeIn");
    NodeFactory::Add<FadeOutNode>("FadeOut");
    NodeFactory::Add<ShowHidePanelNode>("ShowHidePanel");
    NodeFactory::Add<SwitchCameraNode>("SwitchCamera");
}

}
