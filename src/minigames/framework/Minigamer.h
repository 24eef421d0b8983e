#pragma once

#include "engine/promises/Promise.h"
#include "minigames/framework/MinigameResult.h"

namespace merivo {

class MinigameContainer;

/// A panel can't show this element, and says why.
MERIVO_EXCEPTION(InvalidMinigameElementException, "The element is invalid.");

/// Plays elements one after another, in whichever panel takes them. It goes on once the result handler is done, which
/// also hides the panel; a rejection ends the whole series. What no panel can show because of its content is left out.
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
    static Promise<Result> PlayInternal(const Ref<MinigameElementBase>& element);

    static bool HasActiveGame();
    /// After the one that is asked for; none when that is the last.
    static const Ref<MinigameElementBase>& NextElement();
    /// The one whose result came last.
    static const Ref<MinigameElementBase>& CurrentElement();
};

}
