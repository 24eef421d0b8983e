#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "flow/engine/nodes/NodeFactory.h"
#include "flow/nodes/FlowBehavior.h"
#include "flow/nodes/FlowNodes.h"
#include "flow/nodes/PromptPanel.h"
#include "gui/Fader.h"
#include "services/texts/Texts.h"

namespace merivo {

namespace {

/// Puts a prompt on the screen, and waits for the answer.
class PromptNode : public ExecutionFluxNode {
    TYPE(PromptNode, ExecutionFluxNode)
public:
    explicit PromptNode(NodePorts& ports) : ExecutionFluxNode(ports) {
        RegisterInputHandler("Title", &PromptNode::title);
        RegisterInputHandler("Message", &PromptNode::message);
    }

protected:
    virtual void ConfigureOptions(IPromptBuilder& builder) = 0;
    /// An option that leads to this exit.
    void AddOption(IPromptBuilder& builder, const std::string& token, int exit) {
        builder.WithOption(Texts::Get(token), Bind(this, [this, exit] { SelectExit(exit); }));
    }
    /// Nobody needs the panel any more, also when the flow ends before the answer.
    void Free() override {
        Close();
        ExecutionFluxNode::Free();
    }

private:
    void BeginExecute() override {
        auto canvas = FindCanvas();
        if (!canvas) throw InvalidOperationException("No canvas in the active scene can show a prompt.");
        auto original = Resources::Load<SceneObject>("Templates/UI/[PromptPanel]");
        if (!original) throw InvalidOperationException("The template of the prompt is missing.");
        panel = Instantiate(original, &canvas->Host());
        auto prompt = panel->GetComponent<PromptPanel>();
        auto& builder = prompt->Configure(Texts::Get(title), Texts::Get(message));
        ConfigureOptions(builder);
        builder.DoPrompt().Then(this, [this] {
            Close();
            EndExecute();
        });
    }

    /// The first that lies over the screen: signs in the shop are canvases, too. A place without one has none but them,
    /// and what lies over everything belongs to the app around it.
    static Ref<Canvas> FindCanvas() {
        Ref<Canvas> first, topmost;
        for (auto& root : Scenes::Active()->RootObjects())
            for (auto& canvas : root->FindAllBelow<Canvas>(Inactive::Include)) {
                if (IsOverScreen(*canvas)) return canvas;
                if (!first && !canvas->GetComponent<Fader>()) first = canvas;
            }
        for (auto& canvas : Scenes::FindAllActive<Canvas>())
            if (IsOverScreen(*canvas) && (!topmost || canvas->SortingOrder() > topmost->SortingOrder()))
                topmost = canvas;
        return topmost ? topmost : first;
    }
    /// What lies on the cover of the screen can't be seen once that has opened.
    static bool IsOverScreen(const Canvas& canvas) {
        return canvas.Host().IsActiveInHierarchy() && canvas.Mode() == CanvasMode::Overlay &&
               !canvas.GetComponent<Fader>();
    }
    void Close() {
        if (panel) Destroy(std::exchange(panel, nullptr));
    }

    std::string title, message;
    Ref<SceneObject> panel;
};

class PromptChoiceNode : public PromptNode {
    TYPE(PromptChoiceNode, PromptNode)
public:
    explicit PromptChoiceNode(NodePorts& ports) : PromptNode(ports) {
        RegisterInputHandler("Choice 1", &PromptChoiceNode::first);
        RegisterInputHandler("Choice 2", &PromptChoiceNode::second);
    }

private:
    void ConfigureOptions(IPromptBuilder& builder) override {
        AddOption(builder, first, 0);
        AddOption(builder, second, 1);
    }
    std::string first, second;
};

class PromptInfoNode : public PromptNode {
    TYPE(PromptInfoNode, PromptNode)
public:
    explicit PromptInfoNode(NodePorts& ports) : PromptNode(ports) {
        RegisterInputHandler("Button", &PromptInfoNode::button);
    }

private:
    void ConfigureOptions(IPromptBuilder& builder) override { builder.WithOption(Texts::Get(button)); }
    std::string button;
};

}

void AddPromptNodes() {
    Types::Add<PromptPanel, FlowBehavior>();
    NodeFactory::Add<PromptChoiceNode>("PromptChoice");
    NodeFactory::Add<PromptInfoNode>("PromptInfo");
}

}
