/*
 * Plays elements one after another and collects their results. The single and container forms all
 * end in `PlayMany`, which marks a game as active, chooses one stage for the whole series and
 * makes a step of each element. A step plays its element, waits for the result handler and then
 * stores the result. All series share one state, so one has to end before the next begins.
 */
#include "minigames/framework/Minigamer.h"

#include "dialogue/DialogManager.h"
#include "engine/core/PerRun.h"
#include "minigames/framework/Minigame.h"

namespace merivo {

namespace {

struct MinigamerState {
    bool hasActiveGame = false;
    MinigameStage stage = MinigameStage::Panels; ///< of the active game
    Ref<MinigameElementBase> next, current;
};
PerRun<MinigamerState> minigamerState;

/// A series that is played, with what its elements need.
struct Series : Shared {
    std::vector<Ref<MinigameElementBase>> elements;
    // Kept so that the containers live as long as the series; scoring an answer may still look
    // into them.
    std::vector<Ref<MinigameContainer>> containers;
    Minigamer::ResultHandler resultHandler;
    Minigamer::Results results;
};

Promise<> Play(const Ref<Series>& series, size_t index) {
    auto& elements = series->elements;
    // Set before the element starts, so players can already see what follows. Of three elements,
    // index 1 announces the third and index 2 announces null.
    minigamerState->next = index + 1 < elements.size() ? elements[index + 1] : nullptr;
    return Minigamer::PlayInternal(elements[index])
        .Then([series, element = elements[index]](const Minigamer::Result& result) {
            // Changes when the result is in, just before the handler runs. While the first element
            // is played, it is still null.
            minigamerState->current = element;
            // The result is stored once the handler has resolved. If the handler rejects, the
            // result is left out and the step fails.
            return series->resultHandler(result).Then([series, result] { series->results.push_back(result); });
        })
        .Catch<MissingReplyRequestHandlerException>([element = elements[index]] {
            // Logged here because the element is known here. The exception is thrown again so that
            // the series still fails.
            Console::Error("Nobody can play the " + element->GetType().Name() + " " + element->Whereabouts() + ".");
            throw MissingReplyRequestHandlerException();
        });
}

}

bool Minigamer::HasActiveGame() { return minigamerState->hasActiveGame; }
bool Minigamer::IsPlayedOn(MinigameStage stage, const Ref<MinigameElementBase>& element) {
    // During a game the stage of the series counts, even if this element alone would be placed
    // elsewhere.
    return stage == (HasActiveGame() ? minigamerState->stage : MinigamePlayers::ChooseStage({element}));
}
const Ref<MinigameElementBase>& Minigamer::NextElement() { return minigamerState->next; }
const Ref<MinigameElementBase>& Minigamer::CurrentElement() { return minigamerState->current; }

Promise<Minigamer::Results> Minigamer::PlayMany(const std::vector<Ref<MinigameElementBase>>& elements,
                                                ResultHandler resultHandler) {
    auto series = New<Series>();
    series->elements = elements;
    series->resultHandler = std::move(resultHandler);
    minigamerState->hasActiveGame = true;
    DialogManager::SetLearnerBusy(true);
    minigamerState->stage = MinigamePlayers::ChooseStage(elements);
    std::vector<std::function<Promise<>()>> steps;
    for (size_t i = 0; i < elements.size(); i++) {
        if (elements[i]) series->containers.push_back(elements[i]->Container());
        // Steps are functions, so no element starts before its turn.
        steps.push_back([series, i] { return Play(series, i); });
    }
    // Runs after success and failure alike; otherwise one failed series would leave a game active
    // for good. The state is cleared first, so no game counts as active when the learner is free
    // again.
    auto end = [] {
        *minigamerState = {};
        DialogManager::SetLearnerBusy(false);
    };
    // `Finally` stands before `Then`, so whoever receives the results can start another series
    // right away.
    return Promises::Sequence(std::move(steps)).Finally(end).Then([series] { return series->results; });
}

Promise<Minigamer::Results> Minigamer::PlaySingle(const Ref<MinigameElementBase>& element,
                                                  ResultHandler resultHandler) {
    if (!element) return Promise<Results>::Rejected(KeyNotFoundException("Minigame element is null"));
    return PlayMany({element}, std::move(resultHandler));
}

Promise<Minigamer::Results> Minigamer::PlaySingle(const std::string& uniqueName, ResultHandler resultHandler) {
    auto element = Minigame::Elements::GetByUniqueName(uniqueName);
    if (!element) return Promise<Results>::Rejected(KeyNotFoundException(uniqueName + " not found"));
    return PlayMany({element}, std::move(resultHandler));
}

Promise<Minigamer::Results> Minigamer::PlayContainer(const Ref<MinigameContainer>& container,
                                                     ResultHandler resultHandler) {
    return PlayMany(container->elements, std::move(resultHandler));
}

Promise<Minigamer::Results> Minigamer::PlayContainer(const std::string& uniqueName, ResultHandler resultHandler) {
    auto container = Minigame::Containers::Get(uniqueName);
    // Thrown at once and not returned as a rejected promise, unlike an unknown name in
    // `PlaySingle`.
    if (!container) throw ArgumentOutOfRangeException("uniqueName", "Container not found!");
    return PlayContainer(container, std::move(resultHandler));
}

}
