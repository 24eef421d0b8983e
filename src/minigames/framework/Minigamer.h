#pragma once

#include "engine/promises/Promise.h"
#include "foundation/events/Requests.h"
#include "minigames/framework/MinigameResult.h"
#include "minigames/framework/MinigameStage.h"

namespace merivo {

class MinigameContainer;

/// A panel can't show this element, and says why.
MERIVO_EXCEPTION(InvalidMinigameElementException, "The element is invalid.");

/// Plays elements one after another. Where that happens is settled for the whole series when it begins, whatever
/// becomes of the screen meanwhile. It goes on once the result handler is done, which also hides the panel. A rejection
/// ends the whole series, and so does an element that nobody can show.
///
///     Minigamer::PlayContainer("Returns", [](auto& result) { return result->Panel()->HideP(); });
class Minigamer {
public:
    using Result = Ref<MinigameElementResult>;
    using Results = std::vector<Result>;
    using ResultHandler = std::function<Promise<>(const Result&)>;

    static Promise<Results> PlayMany(const std::vector<Ref<MinigameElementBase>>& elements,
                                     ResultHandler resultHandler);
    static Promise<Results> PlaySingle(const Ref<MinigameElementBase>& element, ResultHandler resultHandler);
    static Promise<Results> PlaySingle(const std::string& uniqueName, ResultHandler resultHandler);
    static Promise<Results> PlayContainer(const Ref<MinigameContainer>& container, ResultHandler resultHandler);
    /// By its name or id. Throws when there is none.
    static Promise<Results> PlayContainer(const std::string& uniqueName, ResultHandler resultHandler);
    /// Asks the panels, without a result handler.
    static Promise<Result> PlayInternal(const Ref<MinigameElementBase>& element) {
        return PlayInternal<MinigameElementBase>(element);
    }
    /// Asks those who play just this kind, and answer with this kind of result.
    template <class T, class TResult = MinigameElementResult>
    static Promise<Ref<TResult>> PlayInternal(const std::type_identity_t<Ref<T>>& element) {
        if (!element) return Promise<Ref<TResult>>::Rejected(ArgumentNullException("element"));
        return EventBus::RequestReply<Ref<TResult>>(element);
    }

    static bool HasActiveGame();
    /// Whether an element that is asked for now belongs there.
    static bool IsPlayedOn(MinigameStage stage, const Ref<MinigameElementBase>& element);
    /// After the one that is asked for; none when that is the last.
    static const Ref<MinigameElementBase>& NextElement();
    /// The one whose result came last.
    static const Ref<MinigameElementBase>& CurrentElement();
};

}
