#pragma once

#include "app/scenario/tasks/Task.h"
#include "binding/Observable.h"
#include "binding/scene/Highlander.h"
#include "engine/promises/Promise.h"

namespace merivo {

/// Walks the learner to what is most important.
class FindTaskManager final : public Highlander<FindTaskManager> {
    TYPE(FindTaskManager, Highlander<FindTaskManager>)
    static void Describe(TypeBuilder<FindTaskManager>& type);

public:
    static constexpr float StopDistance = 3;

    /// Whether the learner is offered to be led.
    static bool CanFindTask();
    static void SetCanFindTask(bool value);

    /// Whatever the case of the identifier; among all that the scenes have.
    static Ref<ITask> TryGetTask(std::string_view identifier);
    /// Of those that wait where one can go: the one with the highest priority, then the nearest.
    static Ref<ITask> GetHighestPriorityTaskOnNavmesh();
    /// The same for those who ask all the time, and tell nobody.
    static Ref<ITask> FindNext() { return FindNext({}); }
    /// While such a walk is under way it goes on: only what is more important takes its place.
    static void FindAndWalkToClosestTask();

protected:
    void Update() override;

private:
    static Ref<ITask> FindNext(const Action<>& tellFirst);
    bool BoundValue() const { return canFindTask; }
    void Walk() { FindAndWalkToClosestTask(); }
    /// While no control has them, Enter goes to what comes next, and then begins it.
    void AnswerKeys();
    SceneObject& MarkPlace(Vector3 position);
    /// To where the goal can be seen, when somebody stands before it.
    Promise<> StepAside();
    BoolObservable canFindTask;
    BoolObservable hasWay; ///< it is offered, and what waits is not before the learner yet
    double nextLook = 0, arrivedUntil = 0;
    Ref<SceneObject> place; ///< to go to, where no object of the scene is
    Ref<ITask> goal;        ///< of the last walk
    Promise<> walk = nullptr;
    bool isFree = false; ///< to do something with keys
};

}
