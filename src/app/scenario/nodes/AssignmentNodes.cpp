/*
 * Flow nodes for objectives, quizzes and videos, with their registration by name. Constructors
 * bind the input ports to members, BeginExecute() does the work, and EndExecute() lets the flow go
 * on, either at once or when a message or promise arrives. A refused quiz or a failed video still
 * ends its node. A wait for the completion of an objective is different: if the objectives are
 * cleared, it just stops listening and doesn't go on.
 */
#include "app/scenario/lifecycle/Objectives.h"
#include "app/scenario/minigames/MinigameManager.h"
#include "app/scenario/nodes/ScenarioNodes.h"
#include "app/scenario/scene/VideoController.h"
#include "dialogue/DialogContext.h"
#include "dialogue/DialogManager.h"
#include "flow/engine/nodes/NodeFactory.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "minigames/framework/Minigamer.h"
#include "services/content/VersionedResources.h"
#include "services/texts/Texts.h"

namespace merivo {

namespace {

// Objectives

class AddObjectiveNode final : public CustomExecutionFluxNode {
    TYPE(AddObjectiveNode, CustomExecutionFluxNode)
public:
    explicit AddObjectiveNode(NodePorts& ports) : CustomExecutionFluxNode(ports) {
        RegisterInputHandler("Identifier", &AddObjectiveNode::identifier);
        RegisterInputHandler("Text", &AddObjectiveNode::text);
        RegisterInputHandler("CompletionCount", &AddObjectiveNode::completionCount);
        RegisterInputHandler("ListenForMinigames", &AddObjectiveNode::listenForMinigames);
        RegisterInputHandler("ListenForDialogues", &AddObjectiveNode::listenForDialogues);
    }

private:
    void BeginExecute() override {
        // The input may be a text key or the wording itself; what Texts doesn't know is used as it
        // stands.
        ObjectivesManager::AddObjective(identifier, Texts::TryGet(text).value_or(text), completionCount,
                                        listenForMinigames, listenForDialogues);
        EndExecute();
    }
    std::string identifier, text;
    int completionCount = 0;
    bool listenForMinigames = false, listenForDialogues = false;
};

/// Goes on when a message about its objective comes, whatever the case of the identifier. An objective that isn't there
/// was met already.
template <class Event>
class ObjectiveWaitNode : public CustomExecutionFluxNode {
    TYPE(ObjectiveWaitNode, CustomExecutionFluxNode)
public:
    explicit ObjectiveWaitNode(NodePorts& ports) : CustomExecutionFluxNode(ports) {
        RegisterInputHandler("Identifier", &ObjectiveWaitNode::identifier);
    }

private:
    void BeginExecute() override {
        // Asked before subscribing, else the node would wait for a message that has already gone
        // by.
        if (!ObjectivesManager::HasObjective(identifier)) return EndExecute();
        SetSubscribed(true);
    }
    void SetSubscribed(bool subscribed) {
        // One method switches both ways, so that whatever gets subscribed is also unsubscribed.
        EventBus::SetSubscribed(subscribed, Bind<&ObjectiveWaitNode::Handle>(this));
        // Decided at compile time: the wait for ObjectiveEvent::Incremented has no subscription to
        // Cleared.
        if constexpr (std::is_same_v<Event, ObjectiveEvent::Completed>)
            EventBus::SetSubscribed<ObjectiveEvent::Cleared>(subscribed, Bind<&ObjectiveWaitNode::HandleCleared>(this));
    }
    void Handle(const Event& message) {
        if (!EqualsIgnoringCase(message.Identifier(), identifier)) return;
        // Unsubscribes before it ends: what follows in the flow may publish the same event, and
        // this node must not end twice.
        SetSubscribed(false);
        EndExecuteGuarded();
    }
    /// Nobody can meet it any more.
    void HandleCleared() { SetSubscribed(false); }

    std::string identifier;
};

class OnObjectiveCompletedNode final : public ObjectiveWaitNode<ObjectiveEvent::Completed> {
    TYPE(OnObjectiveCompletedNode, ObjectiveWaitNode<ObjectiveEvent::Completed>)
public:
    using ObjectiveWaitNode::ObjectiveWaitNode;
};
class OnObjectiveIncrementedNode final : public ObjectiveWaitNode<ObjectiveEvent::Incremented> {
    TYPE(OnObjectiveIncrementedNode, ObjectiveWaitNode<ObjectiveEvent::Incremented>)
public:
    using ObjectiveWaitNode::ObjectiveWaitNode;
};

/// Comes after the talk that the learner is in: its answers would lie over the questions. While they answer another
/// quiz, it is left out; those that come with the end of a quiz, or wait for the same talk, have their turn.
class QuizNode : public CustomExecutionFluxNode {
    TYPE(QuizNode, CustomExecutionFluxNode)
public:
    using CustomExecutionFluxNode::CustomExecutionFluxNode;

protected:
    // Called when the node's turn has come, which can be long after BeginExecute().
    virtual Promise<bool> Play() const = 0;

private:
    void BeginExecute() override {
        auto& talk = DialogManager::Instance()->Controller()->GetDialogContext();
        const bool isTalkOver = talk && talk->IsClosed(); // who hears of its end is still in it
        // IsAsking() turns false before MinigameEvent::End is published. A node started by that
        // event therefore waits for its turn instead of being left out.
        const bool isLeftOut = MinigameManager::IsAsking() && !isTalkOver;
        // Tests both, so that of two nodes waiting for the same talk the second also waits for the
        // quiz of the first.
        auto isFree = [] { return !DialogManager::Instance()->IsInDialog() && !Minigamer::HasActiveGame(); };
        // A quiz that is left out doesn't wait: its Play() is called while another quiz is
        // running, MinigameManager refuses it with false, and the node ends.
        auto turn = isLeftOut ? Promise<>::Resolved() : Execute::Promise::OnCondition(isFree);
        // The result is dropped, as the flow goes on the same way after right and wrong answers.
        turn.Then(this, [this] { return Play(); }).Then(this, [this](bool) { EndExecute(); });
    }
};

class PlayMervMinigameNode final : public QuizNode {
    TYPE(PlayMervMinigameNode, QuizNode)
public:
    explicit PlayMervMinigameNode(NodePorts& ports) : QuizNode(ports) {
        RegisterInputHandler("Minigame", &PlayMervMinigameNode::minigame);
    }

private:
    // The braces make a std::vector<std::string> with one entry, which picks the overload that
    // looks ids up and warns of unknown ones.
    Promise<bool> Play() const override { return MinigameManager::Play(std::vector{minigame}); }
    std::string minigame;
};

class PlayMervMinigameContainerNode final : public QuizNode {
    TYPE(PlayMervMinigameContainerNode, QuizNode)
public:
    explicit PlayMervMinigameContainerNode(NodePorts& ports) : QuizNode(ports) {
        RegisterInputHandler("Container", &PlayMervMinigameContainerNode::container);
    }

private:
    Promise<bool> Play() const override { return MinigameManager::PlayContainer(container); }
    std::string container;
};

// Videos

/// A video that can't be had or shown is passed over.
class VideoNode : public CustomExecutionFluxNode {
    TYPE(VideoNode, CustomExecutionFluxNode)
public:
    using CustomExecutionFluxNode::CustomExecutionFluxNode;

protected:
    // Fetches the url, passes it to work and ends the node when the promise of work settles. The
    // failure handler stands at the end of the chain, so it covers the fetch as well as the work.
    void Run(const std::string& resourceName, const std::function<Promise<>(const std::string& url)>& work) {
        VersionedVideo::Get(resourceName)
            .Then(this, work)
            .Then(this, [this] { EndExecute(); }, [this](const std::exception_ptr&) { EndExecute(); });
    }
};

class PlayVideoNode final : public VideoNode {
    TYPE(PlayVideoNode, VideoNode)
public:
    explicit PlayVideoNode(NodePorts& ports) : VideoNode(ports) {
        RegisterInputHandler("ResourceId", &PlayVideoNode::resourceId);
        RegisterInputHandler("UseFades", &PlayVideoNode::useFades);
    }

private:
    void BeginExecute() override {
        // useFades is copied, since the lambda runs only once the url has arrived.
        Run(resourceId, [useFades = useFades](auto& url) { return VideoController::Play(url, useFades); });
    }
    std::string resourceId;
    bool useFades = false;
};

class PrepareVideoNode final : public VideoNode {
    TYPE(PrepareVideoNode, VideoNode)
public:
    explicit PrepareVideoNode(NodePorts& ports) : VideoNode(ports) {
        RegisterInputHandler("VideoResourceId", &PrepareVideoNode::videoResourceId);
    }

private:
    // The node stays open until the preparation is done or has failed, so a PlayVideo node placed
    // after it doesn't overtake it.
    void BeginExecute() override { Run(videoResourceId, VideoController::Prepare); }
    std::string videoResourceId;
};

}

// The strings are the names under which the factory knows the nodes. They are independent of the
// class names, so a class can be renamed freely, but a changed string must change wherever a node
// is asked for by that name.
void AddAssignmentNodes() {
    NodeFactory::Add<AddObjectiveNode>("AddObjective");
    NodeFactory::Add<OnObjectiveCompletedNode>("OnObjectiveCompleted");
    NodeFactory::Add<OnObjectiveIncrementedNode>("OnObjectiveIncremented");
    NodeFactory::Add<PlayMervMinigameContainerNode>("PlayMervMinigameContainer");
    NodeFactory::Add<PlayMervMinigameNode>("PlayMervMinigame");
    NodeFactory::Add<PlayVideoNode>("PlayVideo");
    NodeFactory::Add<PrepareVideoNode>("PrepareVideo");
}

}
