#pragma once

#include "app/scenario/tasks/Task.h"
#include "binding/Observable.h"
#include "binding/scene/Highlander.h"
#include "engine/promises/Promise.h"

namespace merivo {

class XuiMovable;
class XuiShowable;

class ObjectiveEvent : public EventMessage {
    TYPE(ObjectiveEvent, EventMessage)
public:
    explicit ObjectiveEvent(std::string identifier = {}) : identifier(std::move(identifier)) {}
    const std::string& Identifier() const { return identifier; }

    class Incremented;
    class Completed;
    class Cleared; ///< all of them are gone

private:
    std::string identifier;
};

class ObjectiveEvent::Incremented final : public ObjectiveEvent {
    TYPE(Incremented, ObjectiveEvent)
public:
    using ObjectiveEvent::ObjectiveEvent;
};
class ObjectiveEvent::Completed final : public ObjectiveEvent {
    TYPE(Completed, ObjectiveEvent)
public:
    using ObjectiveEvent::ObjectiveEvent;
};
class ObjectiveEvent::Cleared final : public ObjectiveEvent {
    TYPE(Cleared, ObjectiveEvent)
public:
    using ObjectiveEvent::ObjectiveEvent;
};

/// A line that tells the learner what to do, with a count where it takes several times.
class Objective final : public ObservableComponent {
    TYPE(Objective, ObservableComponent)
    static void Describe(TypeBuilder<Objective>& type);

public:
    /// Each end of a quiz or of a talk counts, as wanted. One that listens for neither is to do the task of its name.
    void Initialize(std::string id, std::string description, int objectiveCount, bool listenForMinigames,
                    bool listenForDialogues);
    void AnimateIn();
    /// Unless it is moving.
    void ShowTemporarily();
    Promise<> ShowTemporarilyP();
    Promise<> RunCompleteAnimation();
    void IncrementCount();
    void UpdateCount(int newCount);
    /// Nothing that ends from now on counts.
    void StopCounting() { isCounting = false; }

    std::string Text() const { return text; }
    std::string CountText() const { return countText; }

protected:
    void Created() override;

private:
    void HandleTaskEnded(const TaskEvent::Ended& message);
    void ShowCount();

    StringObservable text{"objectiveText"}, countText;
    BoolObservable isAboutTalks; ///< rather than about things
    Ref<XuiMovable> textMovable;
    Ref<XuiShowable> tick, lightBulb, thisShowable;
    bool isAnimating = false, isCounting = true;
    int taskCount = 0, completionCount = 1;
    std::string identifier;
};

/// The list of what the learner has to do in the running scenario.
class ObjectivesManager final : public Lowlander<ObjectivesManager> {
    TYPE(ObjectivesManager, Lowlander<ObjectivesManager>)
    static void Describe(TypeBuilder<ObjectivesManager>& type);

public:
    static void AddObjective(const std::string& identifier, const std::string& objectiveText, int completionCount,
                             bool listenForMinigames, bool listenForDialogues);
    /// To the letter.
    static bool HasObjective(const std::string& identifier);
    static bool HasObjectives();
    void ClearAllObjectives();

protected:
    void OnAwake() override;

private:
    void HandleCompleted(const ObjectiveEvent::Completed& message) { objectives.erase(message.Identifier()); }

    std::map<std::string, Ref<Objective>> objectives;
    Ref<Objective> objectiveTemplate;
    Ref<SceneObject> content;
};

}
