#pragma once

#include "foundation/events/EventMessage.h"
#include "gui/panels/ISupervisedPanel.h"
#include "minigames/framework/content/MinigameElementBase.h"

namespace merivo {

/// What an element was played in.
class IMinigameContext {
    INTERFACE(IMinigameContext)
    /// To be hidden by whoever takes the result; none for contexts without one.
    virtual Ref<ISupervisedPanel> Panel() const = 0;
};

/// How the learner did in one element.
class MinigameElementResult : public Shared {
    TYPE(MinigameElementResult, Shared)
public:
    MinigameElementResult(Ref<IMinigameContext> context, Ref<MinigameElementBase> element, float correctPercent,
                          bool isForceQuit)
        : context(std::move(context)),
          element(std::move(element)),
          correctPercent(correctPercent),
          isForceQuit(isForceQuit) {}

    const Ref<MinigameElementBase>& Element() const { return element; }
    Ref<ISupervisedPanel> Panel() const { return context ? context->Panel() : Ref<ISupervisedPanel>(); }
    /// From 0 to 100.
    float CorrectPercent() const { return correctPercent; }
    /// Something else ended it, not the learner.
    bool IsForceQuit() const { return isForceQuit; }
    /// Whether the portrait pages have played it, which hide themselves.
    bool IsVerticalGames() const { return isVerticalGames; }
    void SetIsVerticalGames(bool value) { isVerticalGames = value; }

private:
    Ref<IMinigameContext> context;
    Ref<MinigameElementBase> element;
    float correctPercent;
    bool isForceQuit, isVerticalGames = false;
};

/// The same for whoever knows the kind of the element.
template <class T>
class MinigameElementResultOf : public MinigameElementResult {
    TYPE(MinigameElementResultOf, MinigameElementResult)
public:
    using MinigameElementResult::MinigameElementResult;
    Ref<T> Element() const { return As<T>(MinigameElementResult::Element()); }
};

class MinigameEvent : public EventMessage {
    TYPE(MinigameEvent, EventMessage)
public:
    class Start;
    class End;

    explicit MinigameEvent(Ref<MinigameElementBase> minigame) : minigame(std::move(minigame)) {}
    const Ref<MinigameElementBase>& Minigame() const { return minigame; }

private:
    Ref<MinigameElementBase> minigame;
};

class MinigameEvent::Start final : public MinigameEvent {
    TYPE(Start, MinigameEvent)
public:
    using MinigameEvent::MinigameEvent;
};

/// The learner has played an element to its end.
class MinigameEvent::End final : public MinigameEvent {
    TYPE(End, MinigameEvent)
public:
    End(Ref<MinigameElementBase> minigame, Ref<MinigameElementResult> result)
        : MinigameEvent(std::move(minigame)), result(std::move(result)) {}
    const Ref<MinigameElementResult>& Result() const { return result; }

private:
    Ref<MinigameElementResult> result;
};

/// Ends whatever is played now.
class MinigameQuitMessage final : public EventMessage {
    TYPE(MinigameQuitMessage, EventMessage)
};

}
